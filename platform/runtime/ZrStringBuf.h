// A text that somebody typed, on its way to become a name.
#pragma once

#include "runtime/ZrString.h"

class ZrStringBuf : public ZrString
{
public:
    using ZrString::operator=;
    using ZrString::ZrString;
    ZrStringBuf() = default;
    ZrStringBuf(const ZrString& text) : ZrString(text) {}

    void trimWhiteSpace() { trim(); }
    // Trims blanks and joins letters with their accents. Names ignore case wherever they are compared, so
    // both forms keep the user's.
    void normalizeInternal(bool strict = false);
    bool isNormalized() const;
};
