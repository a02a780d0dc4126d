#pragma once

#include <string_view>

// What a script or a program types into the current drawing reaches its command line at once, in place of one
// key after the other. False: somebody reads single keys now, so it has to come as keys.
bool typeWord(std::wstring_view word);
