// All that depends on Unicode's larger tables. Plain ASCII never reaches them: opening a collator costs
// milliseconds.
#include "runtime/encoded_text.h"
#include "runtime/ZrString.h"
#include "runtime/ZrStringBuf.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

#include <unicode/normalizer2.h>
#include <unicode/ucol.h>
#include <unicode/uloc.h>
#include <unicode/unistr.h>

namespace
{

// True for an empty text. A negative wchar_t ends the loop as well as one from 0x80 up, and then
// the character left at the stop isn't zero, so the answer is false.
bool isAscii(const wchar_t* text)
{
    while (*text > 0 && *text < 0x80)
        ++text;
    return !*text;
}

icu::UnicodeString toIcu(const wchar_t* text)
{
    // The cast below reads wchar_t as UTF-32, which holds only where wchar_t has 32 bits.
    // Elsewhere this stops the build.
    static_assert(sizeof(wchar_t) == sizeof(UChar32));
    return icu::UnicodeString::fromUTF32(reinterpret_cast<const UChar32*>(text),
                                         static_cast<int32_t>(std::wstring_view(text).size()));
}

ZrString fromIcu(const icu::UnicodeString& text)
{
    // ICU keeps UTF-16, where a character beyond U+FFFF takes two units. Counting whole characters
    // gives the exact length in UTF-32.
    std::wstring result(static_cast<std::size_t>(text.countChar32()), L'\0');
    UErrorCode status = U_ZERO_ERROR;
    text.toUTF32(reinterpret_cast<UChar32*>(result.data()), static_cast<int32_t>(result.size()), status);
    return result;
}

// Where ASCII characters stand in the order of most languages: signs, digits, letters.
int placeOf(wchar_t character)
{
    // The place of a sign is its index plus one: space is 1, "$" is 33. So all signs stay below
    // the digits, which keep their codes from 48 up.
    static constexpr char signs[] = " _-,;:!?.'\"()[]{}@*/\\&#%`^+<=>|~$";
    // strchr also finds the zero that ends the list, so the end of a text is excluded here and
    // gets place 0.
    if (const char* sign = std::strchr(signs, static_cast<char>(character)); sign && character)
        return static_cast<int>(sign - signs) + 1;
    if (character >= L'A' && character <= L'Z')
        return character + (L'a' - L'A');
    return character > L' ' ? character : 0;
}

// The first pair with different places decides. "ab" against "aB" gives 0, and "ab" against "abc"
// gives 0 - 99, so the shorter text comes first.
int compareAscii(const wchar_t* a, const wchar_t* b)
{
    for (; *a && placeOf(*a) == placeOf(*b); ++a, ++b)
        ;
    return placeOf(*a) - placeOf(*b);
}

// A process without a language gets one that sorts capitals before small letters.
const char* language()
{
    const char* locale = uloc_getDefault();
    return std::strstr(locale, "POSIX") ? "en" : locale;
}

// Some languages sort pairs of ASCII letters as one.
bool sortsLetterByLetter()
{
    // Found once and kept: a later change of the default locale has no effect. Two letters are
    // compared, so "de_AT" counts as "de".
    static const bool answer = [] {
        for (const char* plain : {"en", "de", "fr", "it", "pt", "nl", "ru", "zh", "ja", "ko"})
            if (std::strncmp(language(), plain, 2) == 0)
                return true;
        return false;
    }();
    return answer;
}

// Opened at the first call and kept until the program ends. Null when ICU can't open it, so
// callers must test for that.
const UCollator* collator()
{
    static const UCollator* const made = [] {
        UErrorCode status = U_ZERO_ERROR;
        UCollator* fresh = ucol_open(language(), &status);
        if (fresh)
            ucol_setStrength(fresh, UCOL_SECONDARY); // accents count, case doesn't
        return fresh;
    }();
    return made;
}

// ICU owns the instance, so nobody may delete it. Null when its data can't be loaded.
const icu::Normalizer2* composer()
{
    UErrorCode status = U_ZERO_ERROR;
    return icu::Normalizer2::getNFCInstance(status);
}

} // namespace

// Joins each character with the one before it where Unicode has a single character for both. It
// neither reorders marks nor trims, unlike normalizeInternal().
ZrString zr::composed(const ZrString& text)
{
    constexpr wchar_t firstMark = 0x300;
    if (std::ranges::none_of(text, [](wchar_t each) { return each >= firstMark; }) || !composer())
        return text;
    std::wstring letters;
    for (const wchar_t each : text) {
        // The last letter may itself be a result, so marks add up: "a" with U+0302 becomes U+00E2,
        // and that with U+0301 becomes U+1EA5. A negative value means that the two don't join.
        const UChar32 both = each < firstMark || letters.empty()
                                 ? U_SENTINEL
                                 : composer()->composePair(letters.back(), static_cast<UChar32>(each));
        both < 0 ? letters.push_back(each) : static_cast<void>(letters.back() = static_cast<wchar_t>(both));
    }
    return letters;
}

int ZrString::collateNoCase(const wchar_t* other) const
{
    // Null compares as an empty text.
    other = other ? other : L"";
    // Both texts must be ASCII, and the language must be one where the simple order holds;
    // otherwise ICU decides.
    if (isAscii(c_str()) && isAscii(other) && sortsLetterByLetter())
        return compareAscii(c_str(), other);
    if (!collator())
        return compareNoCase(other);
    const icu::UnicodeString a = toIcu(c_str()), b = toIcu(other);
    return ucol_strcoll(collator(), a.getBuffer(), a.length(), b.getBuffer(), b.length());
}

// Blanks go in every case, even from ASCII texts. When ICU fails, the text stays trimmed but
// otherwise as it was.
void ZrStringBuf::normalizeInternal(bool)
{
    trimWhiteSpace();
    if (isAscii(c_str()) || !composer())
        return;
    UErrorCode status = U_ZERO_ERROR;
    const icu::UnicodeString composed = composer()->normalize(toIcu(c_str()), status);
    if (U_SUCCESS(status))
        *this = fromIcu(composed);
}

// Works on a copy. As normalizing also trims, a text with blanks around it counts as not
// normalized.
bool ZrStringBuf::isNormalized() const
{
    ZrStringBuf normal(*this);
    normal.normalizeInternal();
    return normal == *this;
}
