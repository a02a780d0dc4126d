// Objects of a drawing that this program can only keep as they are: users hear of them when they open it.
#pragma once

#include "database/ZrDbProxyObject.h"

// "name: count" in lines, and how many there are in the current drawing.
int getUnsupportedObjectsListAndCount(ZrString& list);
// Asks how they are to be shown: PROXYSHOW.
void zrdbShowProxyInfoDbox(const ZrDbZombieArray& objects);

void disp_zombie_msg(bool dialog); // a line on the command line where nobody answers dialogs
