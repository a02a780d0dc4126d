// What is told about a command where the pointer rests on its button.
#pragma once

#include <array>

#include "runtime/ZrString.h"

struct ZrCommandToolTipInfo {
    enum Kind : unsigned char { OnlyText, Command };

    ZrCommandToolTipInfo() = default;
    // The main text comes first; what the others say is between the host and who shows them.
    ZrCommandToolTipInfo(const wchar_t* text, const wchar_t* second, const wchar_t* third,
                         const wchar_t* fourth, const wchar_t* fifth, const wchar_t* sixth)
        : kind(Command), texts{L"", text, second, third, fourth, fifth, sixth}
    {
    }
    virtual ~ZrCommandToolTipInfo() = default;

    Kind kind = OnlyText;
    std::array<ZrString, 13> texts; // the main one is the second
};
