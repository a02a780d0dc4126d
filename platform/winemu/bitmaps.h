// Pointers of the program, by number.
#pragma once

#include "winemu/types.h"

HCURSOR LoadCursor(HINSTANCE module, unsigned number); // the number itself: the host shows it
