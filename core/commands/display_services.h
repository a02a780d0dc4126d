// The current document's screen, for applications.
#pragma once

void zredUpdateDisplay();
void zredUpdateDisplayNoForce(); // only what is pending
bool zredUpdateDisplayPause(bool pause);

float zredGetDpiScalingValue(); // pixels a user sees as one
