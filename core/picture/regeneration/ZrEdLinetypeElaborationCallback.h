// Draws the lines whose linetype brings a definition that only a program knows: an entry "DGNLSDEF" in its
// extension dictionary. Register it with zredAddLinetypeElaborationCallback.
#pragma once

#include "base/forward.h"
#include "geometry/edge_records.h"

class ZrDbLinetypeTableRecord;
class ZrGiViewportDraw;

class ZrEdLinetypeElaborationCallback
{
public:
    struct Line {
        const ZrDbLinetypeTableRecord& linetype;
        const ZrDbEntity* entity; // to which it belongs; null: to none
        double length;
    };

    virtual ~ZrEdLinetypeElaborationCallback() = default;

    // Both draw in world coordinates, and what they draw has whole lines.
    // Before the first piece, in each viewport. True: all of the line is drawn.
    virtual bool drawLine(const Line& line, ZrGiViewportDraw& draw) = 0;
    // `position` counts from the start of the line. False: the piece gets the dashes of the linetype.
    virtual bool drawPiece(const Line& line, const glineseg& piece, double position,
                           ZrGiViewportDraw& draw) = 0;
};
