// Small pictures beside the pointer, and its own look.
#pragma once

#include "cursor/cursor_badges.h"

void zredClearCursor();
void zredRefreshOsnapCursor();
int zredOsnapMarkerColor();            // the colour number that comes nearest
int zredOsnapMarkerColor2();           // the same in the current viewport: views in space have their own
int zred3dOsnapMarkerColor();          // likewise, of snaps to faces and vertices of solids
bool zredIsOsnapOverride();            // a snap mode was chosen for the next point alone
void zrediUpdateSelectedEntityGrips(); // picked objects are marked anew, where they are now

bool zredHasSupplementalCursorImage();
const ZrGiImageBGRA32* zrediGetCurrentCursorImage(); // null: none is shown
// As zredAddSupplementalCursorImage does, but it is seen only when the pointer moves.
bool zrediAddSupplementalCursorImage(const ZrGiImageBGRA32* image, int priority, bool checkEnabled);
void zredSetSupplementalCursorOffset(int x, int y);
void zredGetSupplementalCursorOffset(int& x, int& y);
