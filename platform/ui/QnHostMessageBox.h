// A box with a text and the usual buttons.
#pragma once

#include "ui/UiBackend.h"

namespace MessageBoxStyle
{
inline constexpr int Ok = 0;
inline constexpr int OkCancel = 1;
inline constexpr int YesNoCancel = 3;
inline constexpr int YesNo = 4;
inline constexpr int Stop = 16;
inline constexpr int Question = 32;
inline constexpr int Warning = 48;
inline constexpr int Information = 64;
inline constexpr int SecondIsDefault = 256;
} // namespace MessageBoxStyle

class QnHostMessageBox
{
public:
    static QnHostMessageBox* simple();

    // The button. Name the one that counts when nobody answers if the careful one would do harm.
    int show(const wchar_t* text, int style = MessageBoxStyle::Ok, const wchar_t* caption = L"",
             int unanswered = 0);
};
