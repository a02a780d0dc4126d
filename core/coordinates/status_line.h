// The status line's text and the coordinates in it.
#pragma once

#include "base/forward.h"

void modeline();
void modelupd(int how);
void coordline(upacket* packet);
