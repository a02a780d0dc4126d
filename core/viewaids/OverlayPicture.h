// Areas shown over one viewport for a moment: a selection window, the shade around a view. Each showing
// replaces the one before; the last goes with the object, or with the document.
#pragma once

#include <optional>

#include "application/document_region.h"
#include "geometry/points.h"
#include "graphics/vrel.h"
#include "runtime/ZrString.h"

class ZrApDocImpDocument;

class OverlayPicture
{
public:
    struct Area {
        std::vector<ZrGePoint2d> corners; // display coordinates
        ComplexColor colour;
        int fill = 0; // 0 to 255: how much it covers
        bool hasOutline = true;
        bool isDashed = false;
        bool isClosed = true;
        std::optional<ComplexColor> outline = {}; // none: as the area
        int pixels = 1;                           // of the outline
    };

    struct Label { // a few words in a box
        ZrString text;
        ZrGePoint2d place; // display coordinates; they stand below it, to the right
    };

    OverlayPicture(); // over the current viewport
    ~OverlayPicture();
    OverlayPicture(const OverlayPicture&) = delete;
    OverlayPicture& operator=(const OverlayPicture&) = delete;

    void show(const std::vector<Area>& areas, const Label& label = {});
    void clear();
    const ZrApDocImpDocument* document() const { return m_document; }

private:
    void addLabel(const ZrViewport& viewport, const Label& label) const;

    DestroyedDocWatcher m_watcher;
    ZrApDocImpDocument* const m_document;
    ZrDisplay* const m_display;
    const short m_window; // its number: the viewport may be closed
    Vrel::Segment m_segment = 0;
};
