#include "modules/graphics/trace_fading.h"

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
    traceFade().mode = kTraceOff;
}

bool zrediInTraceEdit()
{
    return traceFade().mode == kTraceEdit;
}

bool zrediInTraceView()
{
    return traceFade().mode == kTraceView;
}
