// How pale a drawing is below a trace.
#pragma once

#include "regeneration/fading.h"

void zrediEnableTraceFadeCtl(TraceFadeMode mode);
TraceFadeMode zrediGetEnableTraceFadeCtl();
void zrediSetTraceFadeCtl(unsigned char percent); // 91 and more: unchanged
unsigned char zrediGetTraceFadeCtl();
void zrediDisableTraceFadeCtl();
bool zrediInTraceEdit();
void zrediDimDisplay(bool on, bool isTrace); // all but what is edited in place
// The whole drawing, from one strength to another; 1: as it is.
void zrediDimDisplay(float from, float to, bool isTrace);
bool zrediInTraceView();
