// VIEWRES: into how many straight pieces circles are cut in the current viewport.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "questions/questions.h"
#include "undo/undo_records.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/ZrViewport.h"

// Of the viewport that is current then: steps back lead through the same ones.
static const UndoMemory mayBeUndone([](ZrApDocument* document) -> UndoMemory::Block {
    ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    ZrViewport* const viewport = globals ? globals->currentViewport() : nullptr;
    if (!viewport)
        return {};
    short& percent = viewport->settings().circleZoomPercent;
    return {&percent, sizeof percent};
});

void viewres()
{
    constexpr int roughest = 1, smoothest = 20000;
    ZrViewport* const viewport = GetCurVP();
    // Old scripts answer it; zooms are always fast.
    if (askYesNo(Message::AskFastZooms, true).isCancelled() || !viewport)
        return;
    short& percent = viewport->settings().circleZoomPercent;
    int wanted = percent;
    if (!askInteger(Message::AskCirclePercent, wanted,
                    {.byDefault = percent, .least = roughest, .most = smoothest})
             .isGiven() ||
        wanted == percent)
        return;
    umode(percent);
    percent = static_cast<short>(wanted);
}
