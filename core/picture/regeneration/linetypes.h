// Lines with a pattern: dashes, dots, and texts and shapes between them. Patterns keep their size however the
// object is scaled that is drawn with them.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/old_globals.h"
#include "geometry/edge_records.h"
#include "regeneration/ZrLineTypeHandler.h"

class ZrDbLinetypeTableRecord;

struct EndlessLine {
    ZrGePoint3d base;
    bool bothWays = true; // else it begins at its base
};

// One pattern that goes on over several pieces. All of them are measured first and drawn afterwards, in the
// same order. Coordinates are those of the model transform.
class ZrLineTypeEngine
{
public:
    // Null: everything is drawn whole. Where styles give the object another linetype, that one counts.
    ZrLineTypeEngine(ZrDbStub* linetype, double scale,
                     ZrLineTypeHandler::Fit fit = ZrLineTypeHandler::Fit::Ends);

    void measure(const ZrGePoint3d& from, const ZrGePoint3d& to);
    void segment(const ZrGePoint3d& from, const ZrGePoint3d& to);

    // Of a line without end only a piece is seen: the pattern lies as the line's base says.
    void measureFrom(const EndlessLine& line, const glineseg& piece);

    // For whoever knows lengths without measuring pieces, and leaves out what isn't seen. One viewport alone.
    bool isSeenLength() const { return m_isSeenLength; } // else they are those of the world
    void lengthen(double length);
    void ltskip(double length);

    // The same for a line with a width: each dash as shares of the piece, 0 at its start and 1 at its end.
    // Equal shares: a dot.
    using Painter = std::function<void(double start, double end)>;
    void paint(const ZrGePoint3d& from, const ZrGePoint3d& to, const Painter& painter);

private:
    // Viewports differ in what they show of it, and on a sheet in its size.
    struct InViewport {
        ZrViewport* viewport;
        const ZrDbLinetypeTableRecord* linetype; // null: whole
        bool asksProgram;
        double scale;
        double length = 0;
        double position = 0;
        std::optional<ZrLineTypeHandler> walk = {}; // once it has begun
        bool isDrawn = false;                       // by a program, from end to end
        bool isVeryLong = false;                    // only what lies near the window has dashes
    };

    // The one that is drawn. What has no pattern is like a dash from end to end.
    struct Dash {
        bool isFirst = true, isLast = true; // of the line
        bool isInPiece = true;              // all of it
        double middle = 0.5;                // as a share of the piece, which may lie elsewhere
    };

    double lengthIn(const ZrViewport& viewport, const glineseg& piece) const;
    void begin(InViewport& in) const;
    void walk(InViewport& in, const glineseg& piece, const Painter& painter);
    bool findDashedPart(const InViewport& in, const glineseg& piece, const Painter& painter, double& from,
                        double& to) const;
    bool leaveToProgram(InViewport& in, const glineseg& piece) const; // false: it doesn't draw that
    void drawFigure(const InViewport& in, int element, const glineseg& piece, double share) const;
    void drawUndashed(const ZrGePoint3d& from, const ZrGePoint3d& to) const;
    void drawDash(double start, double end, const Painter& draw) const;
    void drawInHalves(double start, double end, const Painter& draw) const;

    ZrLineTypeHandler::Fit m_fit;
    bool m_isSeenLength = false; // measured as it is seen, not as it lies in space
    std::vector<InViewport> m_viewports;
    Dash m_dash;
};

// What one viewport shows of a line without end, in world coordinates. It doesn't count for what the object
// covers.
void ltendless(const EndlessLine& line, const glineseg& piece, ZrViewport& viewport, ZrDbStub* linetype,
               double scale);

// In a layout dashes may keep their size on the sheet, whatever the scale of the viewports on it.
bool keepsSizeOnSheet();
double dashesInModel(); // how long they are there: as LTSCALE says, and the scale that the user draws for
double lineTypeGlobalScale(const ZrViewport& viewport);
