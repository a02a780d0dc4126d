#pragma once

#include "runtime/ZrString.h"

// Where the user wants a file; Enter names it as the drawing. Empty: cancelled.
// `all`: the extensions that it may have; null: that one.
ZrString askFileToWrite(unsigned title, unsigned question, const wchar_t* extension,
                        const wchar_t* all = nullptr);
