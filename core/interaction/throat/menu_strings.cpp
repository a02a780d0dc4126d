/*
 * Turns a menu macro into the characters its keys would produce and back, and takes marks out of
 * labels. The way back is not exact: "^c" returns as "^C", and a space added at the end stays.
 */
#include "throat/menu_strings.h"

namespace
{

constexpr wchar_t firstPrintable = L' ';

wchar_t controlCharacter(wchar_t letter)
{
    // Upper and lower case agree: C is 67 and c is 99, and both give 3. @ is 64 and gives 0, which
    // the caller leaves out.
    return letter % 32;
}

} // namespace

ZrString MenuStringUtils::convertToMenuExecString(const ZrString& macro)
{
    ZrString keys;
    bool needsEnd = false; // a name at the end is entered, as if the user had typed a space
    for (std::size_t i = 0; i < macro.size(); ++i) {
        const wchar_t c = macro[i];
        if (c == L'^') {
            // A caret at the very end adds nothing and leaves needsEnd as it was, so "LINE^"
            // becomes "LINE ".
            if (++i == macro.size())
                break;
            if (macro[i] == L' ')
                continue;
            if (const wchar_t control = controlCharacter(macro[i]))
                keys += control;
            needsEnd = false;
        } else {
            keys += c == L';' ? L'\n' : c == L'\t' ? L' ' : c;
            needsEnd = c > firstPrintable && c != L'\\' && c != L';';
        }
    }
    return needsEnd ? keys + L' ' : keys;
}

ZrString MenuStringUtils::convertFromMenuExecString(const ZrString& characters)
{
    ZrString macro;
    for (const wchar_t c : characters) {
        // Must come before the range test: newline is 10 and would otherwise come out as "^J".
        if (c == L'\n')
            macro += L';';
        else if (c < firstPrintable)
            macro += ZrString(L"^") + static_cast<wchar_t>(c + 64);
        else
            macro += c;
    }
    return macro;
}

ZrString MenuStringUtils::stripMnemonic(const ZrString& label)
{
    const std::size_t mark = label.find(L'&');
    // Only the first mark goes, so "&&" leaves "&".
    return mark == ZrString::npos ? label : ZrString(label).erase(mark, 1);
}

ZrString MenuStringUtils::stripDiesel(const ZrString& label)
{
    constexpr const wchar_t* marker = L"$M=";
    const std::size_t found = label.find(marker);
    return found == ZrString::npos ? label : ZrString(label).erase(found, 3);
}
