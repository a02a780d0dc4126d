/*
 * Answers where a transient lies in the picture, and what follows from that, out of one constant
 * table. A mode and an order lead to the first row that fits them, and that row gives the
 * DrawingMode, whether the order counts there and whether the manager owns what is shown. The way
 * back searches the same rows by DrawingMode. Nothing here keeps state.
 */
#include "transients/transient_modes.h"

namespace
{
// One below the largest 32-bit int. No row reaches 2147483647 or a negative order, so placeOf
// finds nothing for them.
constexpr int lastOrder = 2147483646;

// The first row that fits counts. Owned: short strokes of programs, which nobody takes off one by one.
constexpr struct {
    ZrGiTransientDrawingMode mode;
    int from, to; // orders
    DrawingMode shown;
    bool isOrdered = false, isOwned = false;
    int usual = from; // the order that stands for all of them
} places[] = {
    {kTransientAmongObjects, 0, lastOrder, kMainMode, true, false, TransientOrder::Usual},
    {kTransientPreview, 1, 1, kImageMode, false, true},
    {kTransientPreview, 127, 127, kDirectMode},
    {kTransientPreview, lastOrder - 1, lastOrder - 1, kRenderMode, false, true},
    {kTransientPreview, 0, lastOrder, kPreviewMode, true, false, TransientOrder::Usual},
    {kTransientHighlight, 1, 1, kHighlightDragMode},
    {kTransientHighlight, 3, 3, kHighlightStrokeMode, false, true},
    {kTransientHighlight, 0, lastOrder, kHighlightMode, false, false, 2},
    {kTransientTopmost, lastOrder - 2, lastOrder, kGripMode, false, false, lastOrder - 1},
    {kTransientTopmost, 0, lastOrder, kTopmostMode, true, false, TransientOrder::Usual},
    {kTransientFeedback, 1, 1, kContrastMode},
    {kTransientFeedback, 2, 2, kFirstContrastMode, false, true},
    {kTransientFeedback, lastOrder - 2, lastOrder - 2, kCursorAidMode},
    {kTransientFeedback, lastOrder - 1, lastOrder - 1, kStrokeMode, false, true},
    {kTransientFeedback, lastOrder, lastOrder, kDragMode},
    {kTransientFeedback, 0, lastOrder, kFeedbackMode, false, false, TransientOrder::Usual},
    {kTransientIn3d, 0, lastOrder, kPreviewMode, true, false, TransientOrder::Usual}, // not in flat views
};

const auto* placeOf(ZrGiTransientDrawingMode mode, int order)
{
    // Narrow rows must stand above the wide row of their mode. In kTransientPreview, order 127
    // stops at kDirectMode, while 126 passes the three single orders and ends at kPreviewMode.
    for (const auto& place : places)
        if (place.mode == mode && order >= place.from && order <= place.to)
            return &place;
    return static_cast<decltype(&places[0])>(nullptr);
}
} // namespace

DrawingMode mapTransientDMtoVrelDM(ZrGiTransientDrawingMode mode, int order)
{
    const auto* const place = placeOf(mode, order);
    return place ? place->shown : kNoMode;
}

bool MapVrelModeToZrGiDrawingMode(DrawingMode shown, ZrGiTransientDrawingMode& mode, int& order)
{
    // kPreviewMode stands in two rows; the upper one wins, so it leads back to kTransientPreview
    // and not to kTransientIn3d. Without a match, mode and order stay as they were.
    for (const auto& place : places)
        if (place.shown == shown) {
            mode = place.mode;
            order = place.usual;
            return true;
        }
    return false;
}

bool needSubDrawingOrder(ZrGiTransientDrawingMode mode, int order)
{
    const auto* const place = placeOf(mode, order);
    return place && place->isOrdered;
}

bool isAnonymousSubDrawingMode(ZrGiTransientDrawingMode mode, int order)
{
    const auto* const place = placeOf(mode, order);
    return place && place->isOwned;
}

// Rubber lines, strokes and what follows the pointer: it would lie over all that can be picked.
bool IsSkipSelectionDrawingMode(ZrGiTransientDrawingMode mode, int order)
{
    constexpr int besidePointer = 127;
    if (order == besidePointer || isAnonymousSubDrawingMode(mode, order))
        return true;
    switch (mode) {
    case kTransientAmongObjects: return order == 1;
    // Grips begin at lastOrder - 2, and that one order can still be picked.
    case kTransientTopmost: return order >= lastOrder - 1;
    case kTransientFeedback: return order == 1 || order >= lastOrder - 2;
    default: return false;
    }
}

bool isErasedAsWhole(DrawingMode shown)
{
    return shown != kMainMode && shown != kPreviewMode && shown != kTopmostMode && shown != kFeedbackMode;
}
