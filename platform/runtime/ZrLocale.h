// Language and country of a person or of the program.
#pragma once

#include "runtime/ZrString.h"

class ZrLocale
{
public:
    ZrLocale() : ZrLocale(L"en", L"US") {}
    ZrLocale(const wchar_t* language, const wchar_t* country) : m_language(language), m_country(country) {}
    explicit ZrLocale(const wchar_t* name); // "de-AT", "de_AT.UTF-8", "de"

    const wchar_t* iso2LangName() const { return m_language; }
    const wchar_t* iso2CountryName() const { return m_country; }
    ZrString name() const { return m_country.empty() ? m_language : m_language + L"-" + m_country; }
    bool operator==(const ZrLocale&) const = default;

private:
    ZrString m_language, m_country;
};

namespace ZrLocaleService
{
int getWinLCIDFromLocaleClass(const ZrLocale& locale); // 1033 for en-US, and when unknown
}
