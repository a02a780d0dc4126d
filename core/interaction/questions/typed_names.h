// Several names in one answer: "A1, B*".
#pragma once

#include <vector>

#include "runtime/ZrString.h"

// What stands between commas, without blanks and quotes around each.
std::vector<ZrString> typedNames(const ZrString& answer);

// For choosing things by patterns, and telling the user afterwards which of them fit none.
class TypedPatterns
{
public:
    explicit TypedPatterns(const ZrString& answer);

    bool fit(const ZrString& name);
    std::vector<ZrString> unused() const; // that no name has fitted so far

private:
    struct Pattern {
        ZrString text;
        bool isUsed = false;
    };
    std::vector<Pattern> m_patterns;
};
