// The fonts of this machine, by the names that people and files give them.
#pragma once

#include <vector>

#include "fonts/ZrFontHandle.h"

namespace zr
{

struct InstalledFont {
    ZrString typeface; // "Liberation Sans"
    ZrString fullName; // "Liberation Sans Bold Italic"
    ZrString file;
    bool bold = false, italic = false;
};

const std::vector<InstalledFont>& installedFonts(); // sorted by full name
// Letter case doesn't count. Null: there is none.
const InstalledFont* findFontByFullName(const wchar_t* fullName);
const InstalledFont* findFontByFile(const wchar_t* file); // with or without its folder
bool isOutlineFile(const ZrString& file);                 // by its ending
// Of typefaces that have no file of their own here, but a usual one on other machines.
ZrString fileElsewhere(const VrelFontDescriptor& font);
// Installed, or a foreign name that the system has an equivalent for ("Arial"); names of files are taken,
// too.
bool isKnownTypeface(const wchar_t* typeface);
// The font that is used for a typeface; foreign file names ("arialbd.ttf") are understood too.
const InstalledFont* fontUsedFor(const VrelFontDescriptor& wanted);

} // namespace zr
