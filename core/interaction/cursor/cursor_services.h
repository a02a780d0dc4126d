// The crosshair and the marks of snaps and grips, for applications.
#pragma once

void zredUpdateCursor(); // as if the pointer had moved to where it is

void WaitCursorBegin();
void WaitCursorEnd();
