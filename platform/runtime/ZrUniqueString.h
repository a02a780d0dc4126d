#pragma once

#include <cstdint>

class ZrUniqueString
{
public:
    // A number for a key; ignores the case of A to Z.
    static std::uint64_t computeHash(const wchar_t* text);
};
