/*
 * Turns typed answers into names and patterns. An answer is split at its commas, and each piece is
 * matched against the names that exist before it serves as a pattern. Calls of fit then mark the
 * patterns that matched, so unused tells something only after all names have been through fit.
 */
#include "questions/typed_names.h"

#include <algorithm>

#include "database/classic_print.h"
#include "database/meant_names.h"
#include "hostui/file_requests.h"

std::vector<ZrString> typedNames(const ZrString& answer)
{
    std::vector<ZrString> names;
    // "A1, B*" gives "A1" up to the comma at 2, then "B*" from 3 to the end, where npos ends the
    // loop. Empty pieces are dropped.
    for (std::size_t start = 0, end = 0; end != ZrString::npos; start = end + 1) {
        end = answer.find(L',', start);
        if (ZrString name = answer.substr(start, end == ZrString::npos ? end : end - start).trim(L"\" ");
            !name.empty())
            names.push_back(std::move(name));
    }
    return names;
}

Answer askNameInLine(const Question& question, ZrString& name, const TextWishes& wishes)
{
    const Answer answer = askText(question, name, wishes);
    name = withoutQuotes(ZrString(name).trim()); // a blank behind is a slip
    return answer;
}

Answer askForName(const Question& question, ZrString& name, TextWishes wishes)
{
    wishes.kind = TextKind::Name;
    return askText(question, name, wishes);
}

TypedPatterns::TypedPatterns(const ZrString& answer, const std::vector<ZrString>& names)
{
    const auto isThere = [&](const ZrString& typed) {
        return std::ranges::any_of(names, [&](const ZrString& name) { return name.equalsNoCase(typed); });
    };
    for (const ZrString& each : typedNames(answer))
        m_patterns.push_back({each, meantNames(each, isThere)});
}

bool TypedPatterns::fit(const ZrString& name)
{
    bool isWanted = false;
    // No stop at the first match: a name counts for each pattern that it fits, else unused would
    // list the later ones.
    for (Pattern& each : m_patterns)
        if (wcmatch(name, each.meant, true))
            isWanted = each.isUsed = true;
    return isWanted;
}

std::vector<ZrString> TypedPatterns::unused() const
{
    std::vector<ZrString> left;
    for (const Pattern& each : m_patterns)
        if (!each.isUsed)
            left.push_back(each.typed);
    return left;
}
