/*
 * Splits names of locales into language and country, and finds the Windows number for them in a
 * fixed table. A locale that the table lacks gets a number of its language, or else that of en-US.
 * The hash for unique strings is here too and depends on none of this.
 */
#include "runtime/ZrLocale.h"
#include "runtime/ZrUniqueString.h"

#include <algorithm>

namespace
{

struct Known {
    const wchar_t* name;
    int number;
};

// By Windows, which others compare with.
constexpr Known locales[] = {
    {L"cs-CZ", 1029}, {L"da-DK", 1030}, {L"de-AT", 3079}, {L"de-CH", 2055}, {L"de-DE", 1031},
    {L"el-GR", 1032}, {L"en-AU", 3081}, {L"en-CA", 4105}, {L"en-GB", 2057}, {L"en-US", 1033},
    {L"es-ES", 3082}, {L"es-MX", 2058}, {L"fi-FI", 1035}, {L"fr-BE", 2060}, {L"fr-CA", 3084},
    {L"fr-CH", 4108}, {L"fr-FR", 1036}, {L"hr-HR", 1050}, {L"hu-HU", 1038}, {L"it-CH", 2064},
    {L"it-IT", 1040}, {L"ja-JP", 1041}, {L"ko-KR", 1042}, {L"nl-BE", 2067}, {L"nl-NL", 1043},
    {L"nb-NO", 1044}, {L"pl-PL", 1045}, {L"pt-BR", 1046}, {L"pt-PT", 2070}, {L"ro-RO", 1048},
    {L"ru-RU", 1049}, {L"sk-SK", 1051}, {L"sv-SE", 1053}, {L"th-TH", 1054}, {L"tr-TR", 1055},
    {L"uk-UA", 1058}, {L"vi-VN", 1066}, {L"zh-CN", 2052}, {L"zh-TW", 1028},
};

} // namespace

// "de_AT.UTF-8" has its end at 5 and its split at 2, which gives "de" and "AT". std::min turns
// "not found" into the length of the text, so missing parts need no branches of their own.
ZrLocale::ZrLocale(const wchar_t* name)
{
    const ZrString text(name);
    const std::size_t end = std::min(text.find_first_of(L".@"), text.size());
    const std::size_t split = std::min(text.find_first_of(L"-_"), end);
    m_language = text.substr(0, split).makeLower();
    m_country = split < end ? text.substr(split + 1, end - split - 1).makeUpper() : ZrString();
    // Languages with three letters end here too and become the default locale.
    if (m_language.size() != 2) // "C", "POSIX", nothing
        *this = ZrLocale();
}

// An exact name wins at once. Otherwise the last row of the language counts, so the order of the
// table matters: "de-LU" passes 3079 and 2055 and ends with 1031.
int ZrLocaleService::getWinLCIDFromLocaleClass(const ZrLocale& locale)
{
    const ZrString language = ZrString(locale.iso2LangName()) + L"-";
    int ofLanguage = 1033;
    for (const auto& [name, number] : locales) {
        if (locale.name() == name)
            return number;
        if (ZrString(name).starts_with(language))
            ofLanguage = number;
    }
    return ofLanguage;
}

// Null and empty texts both give the start value. Only A to Z are folded, so "Ab" and "aB" hash
// alike, but "É" and "é" don't.
std::uint64_t ZrUniqueString::computeHash(const wchar_t* text)
{
    std::uint64_t hash = 0xCBF29CE484222325;
    for (; text && *text; ++text) {
        const unsigned folded = *text >= L'A' && *text <= L'Z' ? *text + 32u : static_cast<unsigned>(*text);
        // Two bytes of each character enter, the lower first: "A" is folded to 0x61 and adds 0x61,
        // then 0.
        for (const unsigned byte : {folded & 0xFF, folded >> 8 & 0xFF})
            hash = (hash ^ byte) * 0x100000001B3;
    }
    return hash;
}
