// The editor for texts in their place, as other code sees it while it may be open.
#pragma once

#include "geometry/points.h"

class CTool;
class ZrTransient;

bool IPEIsActive();
bool IPEGraphicsActive();
bool IPEDeferUpdate();
void IPEAfterZoom(bool full);
void IPESetEditPoint(bool use, const ZrGePoint3d& point); // where a double click puts the caret
ZrTransient* IPECurrentTransient();                       // null: none is shown

bool handleStringInputMessage(unsigned message, unsigned long long wParam, CTool* tool);
int getKeyboardKeyState(int key);
