// Names in answers, of which one may hold several: "A1, B*".
#pragma once

#include <vector>

#include "questions/questions.h"
#include "runtime/ZrString.h"

// What stands between commas, without blanks and quotes around each.
std::vector<ZrString> typedNames(const ZrString& answer);

// A name to the end of the line. Lists show it in quotes, and scripts put names with blanks into them.
Answer askNameInLine(const Question& question, ZrString& name, const TextWishes& wishes = {});

// The name of something in the drawing, or of several: to the end of the line, but a script's ends at a
// blank, if no quotes stand around it.
Answer askForName(const Question& question, ZrString& name, TextWishes wishes = {});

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
