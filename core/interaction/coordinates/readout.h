// The coordinates that the status line shows for the pointer.
#pragma once

#include "base/forward.h"

class ZrString;

bool blcart(ZrString& text, upacket* packet); // false: they are as before
void forgetReadout();                         // whatever comes next is shown
