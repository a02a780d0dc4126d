/*
 * Answers questions about languages, compares texts by a language's rules and converts between
 * wide, UTF-8 and code page texts. ICU does the comparing and knows the measuring systems and
 * character classes. A comparison takes its collator from a cache shared by all threads, keyed by
 * locale name and options, and turns both texts into UTF-16 first; without a collator it falls
 * back to one that ignores case.
 */
#include "pal/Locale.h"

#include "pal/folders.h"
#include "pal/user_locale.h"
#include "runtime/code_pages.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <unicode/uchar.h>
#include <unicode/ucol.h>
#include <unicode/ulocdata.h>
#include <unicode/unistr.h>

namespace Quenlark::Zorvexa::PAL
{
namespace
{
icu::UnicodeString toIcu(const wchar_t* text)
{
    static_assert(sizeof(wchar_t) == sizeof(UChar32));
    const std::wstring_view view = text ? text : L"";
    return icu::UnicodeString::fromUTF32(reinterpret_cast<const UChar32*>(view.data()),
                                         static_cast<int>(view.size()));
}

void setOptions(UCollator* collator, int options)
{
    using namespace String::Compare;
    UErrorCode status = U_ZERO_ERROR;
    const bool ignoresCase = options & (IgnoreCase | IgnoreCaseOfLanguage);
    const bool ignoresAccents = options & IgnoreAccents;
    // Primary strength compares base letters, secondary adds accents and tertiary adds case:
    // ignoring case makes "a" equal "A" but not "á".
    ucol_setStrength(collator, ignoresAccents ? UCOL_PRIMARY : ignoresCase ? UCOL_SECONDARY : UCOL_TERTIARY);
    // Primary strength drops case along with the accents; the extra case level brings it back, so
    // "a" equals "á" but not "A".
    if (ignoresAccents && !ignoresCase)
        ucol_setAttribute(collator, UCOL_CASE_LEVEL, UCOL_ON, &status);
    // Shifted handling skips spaces and punctuation at these strengths: "co-op" equals "coop".
    if (options & IgnoreSymbols)
        ucol_setAttribute(collator, UCOL_ALTERNATE_HANDLING, UCOL_SHIFTED, &status);
}

// Making one takes 2 ms, so each language keeps its own; null without data for it.
const UCollator* collatorFor(const ZrLocale& locale, int options)
{
    static std::mutex mutex;
    // Never freed, and no entry is removed, so a returned pointer stays valid after the lock is
    // released.
    static auto& collators = *new std::map<std::pair<std::string, int>, UCollator*>;
    const std::lock_guard lock(mutex);
    UCollator*& collator = collators[{zr::toUtf8(locale.name()), options}];
    if (!collator) {
        UErrorCode status = U_ZERO_ERROR;
        collator = ucol_open(zr::toUtf8(locale.name()).c_str(), &status);
        if (collator)
            setOptions(collator, options);
    }
    return collator;
}
} // namespace

ZrLocale Locale::getUserDefaultLocale()
{
    return ZrLocale(zr::fromUtf8(zr::userLocale("LC_COLLATE")));
}

ZrLocale Locale::getProductLocale()
{
    return ZrLocale(zrudGetProductUILanguage());
}

int Locale::getSystemCodePageIdEx()
{
    return CodePageId::System;
}

bool Locale::isMetric(const ZrLocale& locale)
{
    UErrorCode status = U_ZERO_ERROR;
    // Whatever isn't the US system counts as metric, the British one too.
    return ulocdata_getMeasurementSystem(zr::toUtf8(locale.name()).c_str(), &status) != UMS_US;
}

bool Locale::usesMetricMeasures()
{
    return isMetric(ZrLocale(zr::fromUtf8(zr::userLocale("LC_MEASUREMENT"))));
}

bool Locale::isSpecificLatinLanguage(const ZrLocale& locale)
{
    static constexpr std::wstring_view languages[] = {L"hu", L"hr", L"bs", L"sr", L"cs", L"sk", L"sq"};
    return std::ranges::find(languages, std::wstring_view(locale.iso2LangName())) != std::end(languages);
}

int Locale::getLanguageFromLocale(int locale)
{
    // The low ten bits hold the language, those above tell its variant: 0x0407 and 0x0807 both
    // give 0x07.
    return locale & 0x3FF;
}

int String::compareString(const ZrLocale& locale, int options, const wchar_t* a, const wchar_t* b)
{
    const UCollator* collator = collatorFor(locale, options);
    if (!collator)
        return ZrString(a).compareNoCase(b);
    const icu::UnicodeString first = toIcu(a);
    const icu::UnicodeString second = toIcu(b);
    // The lengths go along, as getBuffer promises no closing NUL.
    return ucol_strcoll(collator, first.getBuffer(), first.length(), second.getBuffer(), second.length());
}

unsigned int String::getStringType(wchar_t character)
{
    const auto point = static_cast<UChar32>(character);
    // The flags add up: a tab is both defined and a control character.
    return (u_isdefined(point) ? DefinedType : 0) | (u_iscntrl(point) ? ControlType : 0);
}

std::string UnicodeConvert::wideCharToUtf8(const wchar_t* text)
{
    return zr::toUtf8(text);
}

std::string UnicodeConvert::wideToMultibyte(const wchar_t* text, int codePageId, int)
{
    return zr::toCodePage(text, codePageId);
}

ZrString UnicodeConvert::multibyteToWide(std::string_view bytes, int codePageId, int)
{
    return zr::fromCodePage(bytes, codePageId);
}

bool UnicodeConvert::canInterpretEncoding(int codePageId)
{
    return zr::knowsCodePage(codePageId);
}
} // namespace Quenlark::Zorvexa::PAL
