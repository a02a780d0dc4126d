// Languages: the user's, the program's, and how they compare texts.
#pragma once

#include "runtime/ZrLocale.h"

#include <string>
#include <string_view>

namespace Quenlark::Zorvexa::PAL
{
namespace Locale
{
ZrLocale getUserDefaultLocale(); // of the desktop
ZrLocale getProductLocale();     // of the program's texts
int getSystemCodePageIdEx();
bool isMetric(const ZrLocale& locale);
bool usesMetricMeasures(); // the desktop, whatever its language
// Letters of two characters are one to these: "nj" sorts behind "n", so "NJ" and "Nj" are one too.
bool isSpecificLatinLanguage(const ZrLocale& locale);
int getLanguageFromLocale(int locale); // both are the 16-bit numbers of Windows: the low ten bits
} // namespace Locale

namespace String
{
namespace Compare
{
inline constexpr int IgnoreCase = 1;
inline constexpr int IgnoreAccents = 2;
inline constexpr int IgnoreSymbols = 4;
inline constexpr int IgnoreCaseOfLanguage = 8;
} // namespace Compare

// As the language sorts: below 0, 0, above 0.
int compareString(const ZrLocale& locale, int options, const wchar_t* a, const wchar_t* b);

inline constexpr unsigned int ControlType = 0x20;
inline constexpr unsigned int DefinedType = 0x200;
unsigned int getStringType(wchar_t character);
} // namespace String

// Code pages by the numbers of runtime/code_pages.h.
namespace UnicodeConvert
{
std::string wideCharToUtf8(const wchar_t* text);
std::string wideToMultibyte(const wchar_t* text, int codePageId, int flags = 0);
ZrString multibyteToWide(std::string_view bytes, int codePageId, int flags = 0);
bool canInterpretEncoding(int codePageId);
} // namespace UnicodeConvert
} // namespace Quenlark::Zorvexa::PAL
