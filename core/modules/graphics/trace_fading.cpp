/*
 * Sets how strongly and in which mode a drawing fades beneath a trace, in the state that
 * traceFade() shares, and dims what is shown. The two overloads of zrediDimDisplay take different
 * ways: one asks the long transaction manager, the other sets the current display and updates it.
 */
#include "modules/graphics/trace_fading.h"

#include "display/ZrDisplay.h"
#include "references/ZrApLongTransactionManager.h"
#include "regeneration/fading.h"
#include "regeneration/private/output_state.h"

void zrediEnableTraceFadeCtl(TraceFadeMode mode)
{
    traceFade().mode = mode;
}

TraceFadeMode zrediGetEnableTraceFadeCtl()
{
    return traceFade().mode;
}

void zrediSetTraceFadeCtl(unsigned char percent)
{
    constexpr unsigned char most = 90;
    if (percent <= most)
        traceFade().percent = percent;
}

unsigned char zrediGetTraceFadeCtl()
{
    return static_cast<unsigned char>(traceFade().percent);
}

void zrediDisableTraceFadeCtl()
{
    // The percentage stays, so it is still there when a mode is set again.
    traceFade().mode = kTraceOff;
}

bool zrediInTraceEdit()
{
    return traceFade().mode == kTraceEdit;
}

void zrediDimDisplay(bool on, bool isTrace)
{
    if (ZrApLongTransactionManager* const manager = zrapLongTransactionManagerPtr())
        manager->dimDisplay(on, isTrace);
}

// Only `to` counts: the display is set to it in one step.
void zrediDimDisplay(float, float to, bool)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    display->DimDisplay(to);
    display->UpdateDisplay();
}

bool zrediInTraceView()
{
    return traceFade().mode == kTraceView;
}
