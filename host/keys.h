// Keys by name, as scripts write them: F8, Escape, Ctrl+Z, Shift+Left.
#pragma once

#include <string_view>

struct NamedKey {
    int code = 0; // 0: no such key
    int modifiers = 0;
};

NamedKey keyFromName(std::wstring_view name);
