// What modules ask of the screen between their commands. All answer a ListStatus where they answer at all.
#pragma once

#include "runtime/ZrString.h"

void zds_regen();          // the current viewport
int zds_more(int lines);   // long output pauses from now on; 0: no longer
void zredQueueAutoRegen(); // when the command has ended
int zredUpdate(int viewport, const double* corner, const double* oppositeCorner); // display coordinates
ZrString zredClipFormatName(); // under which drawings lie on the clipboard
