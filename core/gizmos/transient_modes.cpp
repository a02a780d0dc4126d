/*
 * Translates transient drawing modes and their orders into display modes and back, by one table
 * that is searched from the top. Rows for single orders or short ranges must stand above the row
 * that covers all orders of the same mode, or they would never be found.
 */
#include "gizmos/transient_modes.h"

namespace
{
// One less than the largest 32-bit int, so 2147483647 fits no row, and neither does a negative
// order.
constexpr int lastOrder = 2147483646;

// The first row that fits counts. Owned: short strokes of programs, which nobody takes off one by one.
constexpr struct {
    ZrGiTransientDrawingMode mode;
    int from, to; // orders
    DrawingMode shown;
    bool isOrdered = false, isOwned = false;
} places[] = {
    {kTransientAmongObjects, 0, lastOrder, kMainMode, true},
    {kTransientPreview, 1, 1, kImageMode, false, true},
    {kTransientPreview, 127, 127, kDirectMode},
    {kTransientPreview, lastOrder - 1, lastOrder - 1, kRenderMode, true, true},
    {kTransientPreview, 0, lastOrder, kPreviewMode, true},
    {kTransientHighlight, 1, 1, kHighlightDragMode},
    {kTransientHighlight, 3, 3, kHighlightStrokeMode, false, true},
    {kTransientHighlight, 0, lastOrder, kHighlightMode},
    {kTransientTopmost, lastOrder - 2, lastOrder, kGripMode},
    {kTransientTopmost, 0, lastOrder, kTopmostMode, true},
    {kTransientFeedback, 1, 1, kContrastMode},
    {kTransientFeedback, 2, 2, kFirstContrastMode, false, true},
    {kTransientFeedback, lastOrder - 2, lastOrder - 2, kCursorAidMode},
    {kTransientFeedback, lastOrder - 1, lastOrder - 1, kStrokeMode, false, true},
    {kTransientFeedback, lastOrder, lastOrder, kDragMode},
    {kTransientFeedback, 0, lastOrder, kFeedbackMode},
};

const auto* placeOf(ZrGiTransientDrawingMode mode, int order)
{
    // kTransientPreview with order 127 stops at the row for kDirectMode; 128 falls through to
    // kPreviewMode.
    for (const auto& place : places)
        if (place.mode == mode && order >= place.from && order <= place.to)
            return &place;
    // Both returns must have the same type for auto, hence the cast.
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
    for (const auto& place : places)
        if (place.shown == shown) {
            mode = place.mode;
            // kGripMode gives back order 2147483644, where its row starts; kTopmostMode, whose row
            // starts at 0, gives the usual order. If no row shows the mode, the caller's values
            // stay as they were.
            order = place.from > 0 ? place.from : TransientOrder::Usual;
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
