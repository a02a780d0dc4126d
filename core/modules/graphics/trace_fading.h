// How pale a drawing is below a trace.
#pragma once

#include "regeneration/fading.h"

void zrediEnableTraceFadeCtl(TraceFadeMode mode);
TraceFadeMode zrediGetEnableTraceFadeCtl();
void zrediSetTraceFadeCtl(unsigned char percent); // 91 and more: unchanged
unsigned char zrediGetTraceFadeCtl();
void zrediDisableTraceFadeCtl();
bool zrediInTraceEdit();
bool zrediInTraceView();
