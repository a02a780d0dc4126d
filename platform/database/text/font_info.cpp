/*
 * Translates between typeface, full name and file of a font by means of the list of installed
 * fonts. Where the list has no matching entry, full names are put together from typeface and
 * style, or taken apart word by word. Methods that return false leave their output parameters as
 * they were.
 */
#include "database/font_info.h"

#include "fonts/font_list.h"
#include "runtime/file_names.h"

namespace
{

// Takes a word off the end of a name.
bool takeWord(ZrString& name, const wchar_t* word)
{
    // The blank makes sure that whole words come off: "Some Bold" becomes "Some", while "Somebold"
    // stays. A name that is nothing but the word stays too, so the rest is never empty.
    const ZrString end = ZrString(L" ") + word;
    if (name.size() <= end.size() || !name.substr(name.size() - end.size()).equalsNoCase(end))
        return false;
    name = name.substr(0, name.size() - end.size());
    return true;
}

} // namespace

const CFontInfo& zrFontInfo()
{
    static const CFontInfo info;
    return info;
}

bool CFontInfo::FontNameToFullName(const wchar_t* typeface, bool bold, bool italic, ZrString& fullName) const
{
    if (!zr::isKnownTypeface(typeface))
        return false;
    for (const zr::InstalledFont& font : zr::installedFonts())
        if (font.typeface.equalsNoCase(typeface) && font.bold == bold && font.italic == italic) {
            fullName = font.fullName;
            return true;
        }
    // The typeface is there but not in this style. Bold goes before Italic, the order that
    // FullNameToFontName can undo.
    fullName = ZrString(typeface) + (bold ? L" Bold" : L"") + (italic ? L" Italic" : L"");
    return true;
}

bool CFontInfo::FullNameToFontName(const wchar_t* fullName, ZrString& typeface, bool& bold, bool& italic,
                                   int& charset, int& pitch, int& family) const
{
    VrelFontDescriptor found;
    // Sets only the first three members; charset, pitch and family keep the descriptor's defaults.
    if (const zr::InstalledFont* const font = zr::findFontByFullName(fullName))
        found = {font->typeface, font->bold, font->italic};
    else {
        found.typeface = fullName;
        // The order matters, as words come off the end: "Some Bold Italic" loses Italic, then
        // Bold. "Some Italic Bold" loses only Bold and is looked up as "Some Italic".
        takeWord(found.typeface, L"Regular");
        found.italic = takeWord(found.typeface, L"Italic");
        found.bold = takeWord(found.typeface, L"Bold");
        if (!zr::isKnownTypeface(found.typeface))
            return false;
    }
    typeface = found.typeface;
    bold = found.bold;
    italic = found.italic;
    charset = found.charset;
    pitch = found.pitch;
    family = found.family;
    return true;
}

bool CFontInfo::FileToFontName(const wchar_t* file, ZrString& typeface, bool& bold, bool& italic) const
{
    const zr::InstalledFont* const font = zr::findFontByFile(file);
    if (!font)
        return false;
    typeface = font->typeface;
    bold = font->bold;
    italic = font->italic;
    return true;
}

bool CFontInfo::FileToFullFontName(const wchar_t* file, ZrString& fullName) const
{
    const zr::InstalledFont* const font = zr::findFontByFile(file);
    if (font)
        fullName = font->fullName;
    return font;
}

bool CFontInfo::FontNameToFile(const wchar_t* typeface, bool bold, bool italic, ZrString& file) const
{
    // An unknown typeface gives false without asking fontUsedFor.
    const zr::InstalledFont* const font =
        zr::isKnownTypeface(typeface) ? zr::fontUsedFor({typeface, bold, italic}) : nullptr;
    if (font)
        file = font->file;
    return font;
}

bool CFontInfo::IsInstalledByFullName(const wchar_t* fullName) const
{
    ZrString typeface;
    bool bold = false, italic = false;
    int charset = 0, pitch = 0, family = 0;
    // Only the answer counts here. A known typeface with "Bold" behind it passes even if the list
    // has no bold font of it.
    return FullNameToFontName(fullName, typeface, bold, italic, charset, pitch, family);
}

ZrString CFontInfo::GetFileNameWithoutPath(const wchar_t* file) const
{
    return zr::withoutFolder(file);
}
