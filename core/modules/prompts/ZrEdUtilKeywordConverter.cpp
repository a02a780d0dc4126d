#include "modules/prompts/ZrEdUtilKeywordConverter.h"

namespace
{
// Up to the separator, which goes too.
ZrString takeToken(ZrString& text, wchar_t separator)
{
    const auto end = text.find(separator);
    const ZrString token = text.substr(0, end);
    text = end == ZrString::npos ? ZrString() : text.substr(end + 1);
    return token;
}

ZrString withBlanks(ZrString words)
{
    return words.replaceAll(L"\t", L" ").trim();
}
} // namespace

bool ZrEdUtilKeywordConverter::keywordMatchCommaDelimited(const ZrString& keyword,
                                                          ZrString alternatives) const
{
    while (!alternatives.empty()) {
        const ZrString each = takeToken(alternatives, L',');
        if (each.empty() || each.equalsNoCase(keyword))
            return !each.empty();
    }
    return false;
}

ZrString ZrEdUtilKeywordConverter::localKeywordFromGlobal(const ZrString& globalName) const
{
    const ZrString wanted = ZrString(globalName).trim();
    if (wanted.empty() || m_keywords.empty())
        return {};
    const auto middle = m_keywords.find(L'_');
    if (middle == ZrString::npos)
        return globalName;
    ZrString local = withBlanks(m_keywords.substr(0, middle)),
             global = withBlanks(m_keywords.substr(middle + 1));
    if (local.empty() || global.empty())
        return globalName;
    while (!local.empty() && !global.empty()) {
        ZrString localWord = takeToken(local, L' ');
        const ZrString globalWord = takeToken(global, L' ');
        if (localWord.empty() || globalWord.empty())
            break;
        if (keywordMatchCommaDelimited(wanted, globalWord))
            return takeToken(localWord, L',');
    }
    return {};
}
