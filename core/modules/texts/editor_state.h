// The editor of texts in their place, while a module draws or zooms.
#pragma once

#include "runtime/ZrString.h"

class ZrApViewImp;
class ZrTransient;

bool IPEGraphicsActive();
bool IPEDeferUpdate();
void IPEAfterZoom(bool full);
ZrTransient* IPECurrentTransient(); // null: none is shown

ZrApViewImp* curViewImp(); // of the current document; null: there is none
