/*
 * Splits a command prompt into its text, options and default, and finds what to type for an
 * option. "Next point or [Arc/Undo] <Arc>" gives "Next point or", the options "Arc" and "Undo",
 * and the default "Arc".
 */
#include "dynamicinput/prompt_parts.h"

#include <cwctype>

#include "requests/DocumentInput.h"

namespace
{
ZrString between(const ZrString& text, wchar_t open, wchar_t close)
{
    // Both are the first in the text; if one is missing or they stand in the wrong order, the
    // result is empty.
    const std::size_t from = text.find(open), to = text.find(close);
    return from == ZrString::npos || to == ZrString::npos || to < from
               ? ZrString()
               : ZrString(text.substr(from + 1, to - from - 1));
}
} // namespace

PromptParts partsOf(const ZrString& prompt)
{
    PromptParts parts{ZrString(prompt.substr(0, prompt.find(L'['))).trim(), {}, between(prompt, L'<', L'>')};
    const ZrString list = between(prompt, L'[', L']');
    // Commas separate only where there is no slash, so "A,B/C" is two options.
    const wchar_t separator = list.find(L'/') == ZrString::npos ? L',' : L'/';
    for (std::size_t from = 0; from < list.size();) {
        // The last option has no separator behind it and ends with the list.
        const std::size_t end = std::min(list.find(separator, from), list.size());
        parts.options.push_back(ZrString(list.substr(from, end - from)).trim());
        from = end + 1;
    }
    return parts;
}

// Takes all from the first capital to the last: "eXit" gives "X", "LType" gives "LT". A word with
// a digit, such as "2P", or without capitals is kept whole.
ZrString typedFormOf(const ZrString& option)
{
    const ZrString word = option.substr(0, option.find(L' '));
    std::size_t first = ZrString::npos, last = 0;
    for (std::size_t i = 0; i < word.size(); ++i) {
        if (std::iswdigit(static_cast<wint_t>(word[i])))
            return word;
        if (!std::iswupper(static_cast<wint_t>(word[i])))
            continue;
        first = std::min(first, i);
        last = i;
    }
    return first == ZrString::npos ? word : ZrString(word.substr(first, last - first + 1));
}

ZrString currentPrompt()
{
    const DocumentInput& input = *documentInput();
    return input.secondaryPrompt.empty() ? input.mainPrompt : input.secondaryPrompt;
}
