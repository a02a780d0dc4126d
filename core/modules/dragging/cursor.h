// Small pictures beside the pointer, and its own look.
#pragma once

#include "cursor/cursor_badges.h"

void zredClearCursor();
void zredRefreshOsnapCursor();
int zredOsnapMarkerColor();            // the colour number that comes nearest
bool zredIsOsnapOverride();            // a snap mode was chosen for the next point alone
void zrediUpdateSelectedEntityGrips(); // picked objects are marked anew, where they are now

bool zredHasSupplementalCursorImage();
void zredSetSupplementalCursorOffset(int x, int y);
void zredGetSupplementalCursorOffset(int& x, int& y);
