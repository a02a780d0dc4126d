// Menus that open over the drawing. Each answers the chosen item; 0: none.
#pragma once

#include "runtime/ZrPoint.h"

class QnHostMenu;

int showMenuAtPointer(const QnHostMenu& menu);
int showMenuAt(const ZrPoint<int>& place, const QnHostMenu& menu); // pixels of the drawing's window
