// Names of outline fonts: of typefaces, with their weight ("Arial Bold"), and of files. Drawings keep foreign
// names that this machine has an equivalent for.
#pragma once

#include "runtime/ZrString.h"

class CFontInfo
{
public:
    // All but the last three answer false, and change nothing, for what isn't known here.
    bool FontNameToFullName(const wchar_t* typeface, bool bold, bool italic, ZrString& fullName) const;
    bool FullNameToFontName(const wchar_t* fullName, ZrString& typeface, bool& bold, bool& italic,
                            int& charset, int& pitch, int& family) const;
    bool FileToFontName(const wchar_t* file, ZrString& typeface, bool& bold, bool& italic) const;
    bool FileToFullFontName(const wchar_t* file, ZrString& fullName) const;
    bool FontNameToFile(const wchar_t* typeface, bool bold, bool italic,
                        ZrString& file) const; // that is used
    bool IsInstalledByFullName(const wchar_t* fullName) const;
    // Stroke fonts are read as they are, so no outline font stands in for one.
    bool IsTtfForShxOrProxyTtf(const wchar_t*) const { return false; }

    // Typefaces have one name here, in all languages.
    ZrString TypefaceEnglishToNative(const wchar_t* typeface) const { return typeface; }
    ZrString TypefaceNativeToEnglish(const wchar_t* typeface) const { return typeface; }
    ZrString GetFileNameWithoutPath(const wchar_t* file) const;
};

const CFontInfo& zrFontInfo();
