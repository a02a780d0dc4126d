/*
 * Compares and hashes text without regard to case, and reduces single characters to a plainer form
 * with ICU. Everything about case goes through fold of one character, so compareFolded and
 * hashFolded agree: texts that compare equal have the same hash.
 */
#include "runtime/fold.h"

#include "runtime/ZrString.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

namespace zr
{

wchar_t fold(wchar_t character)
{
    // ASCII is settled without calling ICU.
    if (static_cast<unsigned>(character) < 0x80)
        return character >= L'A' && character <= L'Z' ? character + (L'a' - L'A') : character;
    return static_cast<wchar_t>(u_foldCase(static_cast<UChar32>(character), U_FOLD_CASE_DEFAULT));
}

ZrString fold(const ZrString& text)
{
    ZrString folded(text);
    // One character folds to one character, so the length and the places stay the same.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (const wchar_t character = fold(text[i]); character != text[i])
            folded.setAt(i, character);
    return folded;
}

int compareFolded(const wchar_t* a, const wchar_t* b)
{
    // Null compares as an empty text.
    a = a ? a : L"";
    b = b ? b : L"";
    for (;; ++a, ++b) {
        // The closing zero must not be skipped here, or equal texts would be read past their end.
        if (*a == *b && *a) // most names are written alike
            continue;
        const wchar_t left = fold(*a), right = fold(*b);
        if (left != right)
            return left < right ? -1 : 1;
        if (!left)
            return 0;
    }
}

std::uint64_t hashFolded(const wchar_t* text, std::size_t length)
{
    std::uint64_t hash = 0xCBF29CE484222325; // FNV-1a
    // Takes in a whole character at a time, not its bytes, so the values differ from those of a
    // bytewise FNV-1a.
    for (std::size_t i = 0; i < length; ++i)
        hash = (hash ^ static_cast<std::uint32_t>(fold(text[i]))) * 0x100000001B3;
    return hash;
}

// Its first letter, when there is one. Null: the forms are missing.
static wchar_t decomposed(const icu::Normalizer2* forms, wchar_t character)
{
    icu::UnicodeString parts;
    const bool hasParts = forms && forms->getRawDecomposition(static_cast<UChar32>(character), parts);
    return hasParts && !parts.isEmpty() ? static_cast<wchar_t>(parts.char32At(0)) : character;
}

wchar_t withoutAccent(wchar_t character)
{
    UErrorCode status = U_ZERO_ERROR;
    static const icu::Normalizer2* const forms = icu::Normalizer2::getNFCInstance(status);
    // A raw decomposition takes one step, so this repeats: U+1EA5 gives U+00E2, and that gives
    // "a". It ends at ASCII or at a character without parts.
    for (wchar_t next; static_cast<unsigned>(character) >= 0x80; character = next)
        if (next = decomposed(forms, character); next == character)
            break;
    return character;
}

wchar_t withUsualWidth(wchar_t character)
{
    UErrorCode status = U_ZERO_ERROR;
    static const icu::Normalizer2* const forms = icu::Normalizer2::getNFKCInstance(status);
    const int kind = u_getIntPropertyValue(static_cast<UChar32>(character), UCHAR_DECOMPOSITION_TYPE);
    // Full-width U+FF21 becomes "A"; other compatibility forms, such as a superscript two, stay.
    return kind == U_DT_WIDE || kind == U_DT_NARROW ? decomposed(forms, character) : character;
}

} // namespace zr
