// The crosshair and the marks of snaps and grips, for applications.
#pragma once

void zredUpdateCursor(); // as if the pointer had moved to where it is
void zredClearCursor();
void zredRefreshOsnapCursor();
int zredOsnapMarkerColor();            // the colour number that comes nearest
bool zredIsOsnapOverride();            // a snap mode was chosen for the next point alone
void zrediUpdateSelectedEntityGrips(); // picked objects are marked anew, where they are now

void WaitCursorBegin();
void WaitCursorEnd();
