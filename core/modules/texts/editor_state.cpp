/*
 * Tells modules whether a text is open and finds the current view's implementation; the other
 * answers are fixed, and a zoom changes nothing.
 */
#include "modules/texts/editor_state.h"

#include "texteditor/IPE_Editor.h"
#include "texteditor/texteditor.h"
#include "window/ZrApViewImp.h"
#include "winemu/messages.h"

bool IPEGraphicsActive()
{
    return IPEIsActive();
}

bool IPEDeferUpdate()
{
    return false;
}

void IPEAfterZoom(bool) {}

ZrTransient* IPECurrentTransient()
{
    return nullptr;
}

ZrApViewImp* curViewImp()
{
    ZrApView* const view = curView();
    return view ? ZrApViewImp::getImp(view) : nullptr;
}
