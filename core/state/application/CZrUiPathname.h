// A file name as the user gave it, taken apart; it can open what it names.
#pragma once

#include "runtime/CQnUiPathname.h"

class AFILE;

class CZrUiPathname : public CQnUiPathname
{
public:
    CZrUiPathname() = default;
    explicit CZrUiPathname(const wchar_t* text) { Parse(text, false); }

    // True when opened; else `file` is null.
    bool Open(AFILE** file, const wchar_t* mode) const;
};
