/*
 * Reads the mode text of a selection request into names of ways and letters of options, and works
 * out which ways a prompt should not offer. The reader walks the text once, switching between two
 * name tables at signs and colons, and answers nothing as soon as something doesn't fit. A leading
 * sign is kept as the first character of the ways, and waysLeftOut relies on finding it there.
 */
#include "scripting/private/selection_mode.h"

#include <algorithm>
#include <cwchar>

namespace
{

// "CP" has to precede "C", or it would be read as "C" followed by "P".
constexpr const wchar_t* methodNames[] = {L"CP", L"CL", L"WP", L"#", L".", L"A", L"B", L"C", L"D",
                                          L"F",  L"G",  L"I",  L"L", L"M", L"P", L"W", L"X"};
constexpr const wchar_t* optionNames[] = {L"$", L"?", L"A", L"C", L"D", L"E", L"K", L"L",
                                          L"N", L"P", L"R", L"S", L"T", L"U", L"V"};

template <std::size_t count>
const wchar_t* nameAt(const wchar_t* text, const wchar_t* const (&names)[count]) // longer ones stand first
{
    // Case is ignored, and the table's own spelling is returned, so later comparisons need only
    // capitals.
    const auto* const found = std::ranges::find_if(
        names, [text](const wchar_t* name) { return !wcsncasecmp(text, name, std::wcslen(name)); });
    return found == std::end(names) ? nullptr : *found;
}

bool isSign(wchar_t c)
{
    return c == L'+' || c == L'-';
}

} // namespace

// Signs and colons say whether the next names are ways or options; only names without any may follow each
// other directly.
std::optional<SelectionMode> readSelectionMode(const wchar_t* text)
{
    constexpr std::size_t most = 63;
    SelectionMode mode;
    text += *text == L'_';
    const bool hasMarks = isSign(*text) || *text == L':';
    // The first mark binds the rest: "+A-B" is refused, and so is a sign in a text that begins
    // with a colon.
    const wchar_t sign = *text;
    bool inOptions = false, isAfterName = false;
    while (*text) {
        if (isSign(*text) || *text == L':') {
            const bool isColon = *text == L':';
            if (!isColon && (!hasMarks || *text != sign))
                return {};
            // The sign is stored once, however often it is repeated. "+.:L" gives the ways "+."
            // and the options "L".
            if (!isColon && mode.methods.empty())
                mode.methods = ZrString(1, sign);
            inOptions = isColon;
            mode.hasOptions |= isColon;
            isAfterName = false;
            ++text;
            continue;
        }
        const wchar_t* const name = inOptions ? nameAt(text, optionNames) : nameAt(text, methodNames);
        // With marks, each name needs its own: "+A+B" is read, "+AB" isn't.
        if (!name || (isAfterName && hasMarks))
            return {};
        (inOptions ? mode.options : mode.methods) += name;
        text += std::wcslen(name);
        isAfterName = true;
    }
    if (mode.methods.size() + mode.options.size() > most)
        return {};
    if (!hasMarks && mode.hasOptions) {
        // "_W:U" and "_W:V" say how parts count; whole objects come either way.
        if (mode.options != L"U" && mode.options != L"V")
            return {};
        // Cleared so that the mode goes on as the plain way.
        mode.options.clear();
        mode.hasOptions = false;
    }
    return mode;
}

ZrString SelectionMode::waysLeftOut() const
{
    constexpr struct {
        wchar_t named;
        const wchar_t* offers; // besides itself
    } related[] = {{L'b', L".cw"}, {L'#', L"alp"}, {L'a', L"#"}, {L'l', L"#"}, {L'p', L"#"}, {L'g', L"#"}};
    // Without ways nothing is restricted. Otherwise the first character is taken for the sign and
    // skipped.
    if (methods.empty())
        return {};
    ZrString named;
    for (const wchar_t c : methods.substr(1))
        named += static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(c)));
    if (methods[0] == L'-')
        return named;
    ZrString offered = named;
    // "+B" offers "b.cw", which leaves out "afglmp#".
    for (const auto& row : related)
        if (named.find(row.named) != ZrString::npos)
            offered += row.offers;
    ZrString leftOut;
    for (const wchar_t c : ZrString(L"abcfglmpw.#"))
        if (offered.find(c) == ZrString::npos)
            leftOut += c;
    return leftOut;
}
