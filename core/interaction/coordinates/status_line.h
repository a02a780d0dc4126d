// The status line's text and the coordinates in it.
#pragma once

#include "base/forward.h"
#include "base/Notice.h"
#include "runtime/ZrString.h"

inline constexpr unsigned long statusLineWidth = 240; // characters

void modeline();        // the user's own line, from MODEMACRO
ZrString usersLine();   // as it was shown last
void modelupd(int how); // 0: if there is one; 1: the next time it is shown even when it is the same
void coordline(upacket* packet);

// Whoever knows better what they mean now changes the text.
extern Notice<ZrString&> coordinatesAreShown;
