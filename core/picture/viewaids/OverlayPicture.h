// Areas shown over one viewport for a moment: a selection window, the shade around a view. Each showing
// replaces the one before; the last goes with the object, or with the document.
#pragma once

#include <optional>

#include "gi/ZrGiTransientManager.h"
#include "graphics/words.h"
#include "imaging/image.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"
#include "transients/text_and_pictures.h"

class OverlayPicture : public ZrTransient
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
        int ink = 255;                            // 0 to 255: how much the outline covers
    };

    struct Label { // a few words in a box
        ZrString text;
        ZrGePoint2d place;                     // display coordinates; they stand below it, to the right
        Imvel::Image picture = Imvel::Image(); // in place of the words
        int away = 18;                         // pixels from the place
        bool isCentred = false;                // there instead
    };

    explicit OverlayPicture(ZrGiTransientDrawingMode layer = kTransientFeedback); // of the current viewport
    ~OverlayPicture() override;
    OverlayPicture(const OverlayPicture&) = delete;
    OverlayPicture& operator=(const OverlayPicture&) = delete;

    void show(std::vector<Area> areas) { show(std::move(areas), Label()); }
    void show(std::vector<Area> areas, const Label& label);
    void clear();
    // From the upper left corner of the label to a pixel of the window, which counts from its lower left one.
    ZrPoint<int> inLabel(const ZrPoint<int>& pixel) const
    {
        return {pixel.x - m_labelCorner.x, m_labelCorner.y - pixel.y};
    }

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    const ZrApDocument* const m_document;
    const ZrGiTransientDrawingMode m_layer;
    const short m_window; // its number: the viewport may be closed
    std::vector<Area> m_areas;
    ZrDcTransparentImage m_label;
    ZrPoint<int> m_labelCorner{};

    ZrGiTransientManagerImp* transients() const; // null: the document has been closed
    void setLabel(const Label& label);
};
