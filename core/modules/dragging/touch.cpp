/*
 * Passes questions about finger and pen input on to the current window, the packet of the last
 * answered request or the current gesture processor. Nothing is stored here, and a missing window,
 * packet or processor counts as no. The sources can disagree: a point given by finger stays the
 * last answer while a pen already moves the pointer.
 */
#include "modules/dragging/touch.h"

#include "input/ZrEdJigInputHelper.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "scripting/application_input.h"
#include "throat/command_state.h"
#include "window/gestures.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

bool zredIsLastDraggerSampleFromTouch()
{
    const DrawingView* const window = currentWindow();
    return window && window->isFinger();
}

bool zredIsLastDraggerSampleFromStylus()
{
    const DrawingView* const window = currentWindow();
    return window && window->isPen();
}

bool zredIsLastDraggerSampleFromTouchOrStylus()
{
    return zredIsLastDraggerSampleFromTouch() || zredIsLastDraggerSampleFromStylus();
}

static bool wasLastAnswerFrom(unsigned devices)
{
    const upacket* const answer = zredGetInputData().packet;
    // One shared bit is enough, so several devices can be asked for at once by joining their bits.
    return answer && answer->resultBits & devices;
}

bool zredIsLastSampleFromTouch()
{
    return wasLastAnswerFrom(InputResult::Touch);
}

bool zredIsLastSampleFromTouchOrStylus()
{
    return wasLastAnswerFrom(InputResult::Touch | InputResult::Stylus);
}

void zredsetRepositionTouchCursorOnCommandWillStart(const ZrString& command)
{
    // The names belong to the gesture class, not to a window, so this needs no open drawing.
    Quenlark::Zorvexa::ZrApGesture::commandsWithOwnCursor().insert(command);
}

void zredSetNoMouseAvailable()
{
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    if (view && !zredCommandActive())
        view->drop_crosshairs();
}

bool zredIsPointerInContact()
{
    const Quenlark::Zorvexa::ZrApGesture::Processor* const gestures = currentGestures();
    return gestures && gestures->isPointerInContact();
}

bool zredIsPointerInRange()
{
    const Quenlark::Zorvexa::ZrApGesture::Processor* const gestures = currentGestures();
    return gestures && gestures->isPointerInRange();
}

bool zredHideCursorForGestureInput()
{
    const Quenlark::Zorvexa::ZrApGesture::Processor* const gestures = currentGestures();
    return gestures && gestures->hideCursorForGestureInput();
}
