// Names in answers, of which one may hold several: "A1, B*".
#pragma once

#include <vector>

#include "documents/missed_names.h"
#include "hostui/names_in_scripts.h"
#include "questions/questions.h"
#include "runtime/ZrString.h"

// What stands between commas, without blanks and quotes around each.
std::vector<ZrString> typedNames(const ZrString& answer);

// A name to the end of the line. Lists show it in quotes, and scripts put names with blanks into them.
Answer askNameInLine(const Question& question, ZrString& name, const TextWishes& wishes = {});

// The name of something new. Where a script's line goes on with a number, that may belong to it: the script
// hears it, and the answer is cancelled.
Answer askNameOfNew(const Question& question, ZrString& name, const TextWishes& wishes = {});

// The name of something that is there, or of several. Where a script's line goes on with what can't stand
// behind it, that may belong to the name: the same holds.
Answer askKnownName(const Question& question, ZrString& name, const TextWishes& wishes = {},
                    const BehindName& next = {});

// Whether an old one gives way to the new one. A script that leaves this open doesn't mean the old one
// afterwards.
bool mayReplace(Named kind, const ZrString& name, const Question& question);

// For choosing things by patterns, and telling the user afterwards which of them fit none.
class TypedPatterns
{
public:
    TypedPatterns(const ZrString& answer, const std::vector<ZrString>& names); // of all things

    bool fit(const ZrString& name);
    std::vector<ZrString> unused() const; // that no name has fitted so far

private:
    struct Pattern {
        ZrString typed, meant;
        bool isUsed = false;
    };
    std::vector<Pattern> m_patterns;
};
