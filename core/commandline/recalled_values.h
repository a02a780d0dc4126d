// Earlier answers to a prompt of the same kind, for the arrow keys and for menus.
#pragma once

#include "runtime/ZrString.h"

bool zrpiMoveNext(int steps); // false: nothing is offered
void zrpiResetPosition();
ZrString zrpiGetCurrentString();
int zrpiItemCount();
ZrString zrpiItemLabel(int index);
void zrpiExecuteItem(int index);
// True: the line was replaced by the exact value of what it shows.
bool zrpiOnAccepted(ZrString& line);
