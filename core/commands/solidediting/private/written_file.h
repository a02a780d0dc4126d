#pragma once

#include <string_view>

#include "runtime/ZrString.h"

// Where the user wants a file; Enter names it as the drawing. Empty: cancelled.
// `all`: the extensions that it may have; null: that one.
ZrString askFileToWrite(unsigned title, unsigned question, const wchar_t* extension,
                        const wchar_t* all = nullptr);

// False: the user reads that it can't be written, and an old file stays as it is.
bool writeWholeFile(const ZrString& path, std::string_view bytes);
