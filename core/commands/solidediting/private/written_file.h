#pragma once

#include "runtime/ZrString.h"

// Where the user wants a file; Enter names it as the drawing. Empty: cancelled.
ZrString askFileToWrite(unsigned title, unsigned question, const wchar_t* extension);
