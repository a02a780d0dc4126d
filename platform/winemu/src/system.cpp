/*
 * Answers a few system questions and requests: the list separator from the user's number format,
 * opening a file with the desktop, and locking a file through its read-only attribute.
 */
#include "winemu/system.h"

#include "pal/Process.h"
#include "pal/user_locale.h"
#include "winemu/files.h"
#include "winemu/strings.h"

#include <unicode/unum.h>

namespace
{
// Where numbers have a comma, lists need something else.
const wchar_t* listSeparator()
{
    UErrorCode status = U_ZERO_ERROR;
    UNumberFormat* format =
        unum_open(UNUM_DECIMAL, nullptr, 0, zr::userLocale("LC_NUMERIC").c_str(), nullptr, &status);
    // If ICU can't give the symbol, this point stays and the separator is a comma.
    char16_t point[8] = u".";
    unum_getSymbol(format, UNUM_DECIMAL_SEPARATOR_SYMBOL, point, 8, &status);
    unum_close(format);
    return point[0] == u',' ? L";" : L",";
}
} // namespace

int GetLocaleInfo(DWORD, DWORD what, wchar_t* text, int size)
{
    constexpr DWORD ListSeparator = 12;
    if (what != ListSeparator || wcscpy_s(text, static_cast<std::size_t>(size), listSeparator()) != 0)
        return 0;
    // Counts the separator and its end.
    return 2;
}

bool OpenFile(const wchar_t* path)
{
    return zr::openWithDesktop(path);
}

bool CocoaLockFile(const wchar_t* path, int lock)
{
    return SetFileAttributes(path, lock ? FileAttribute::ReadOnly : FileAttribute::Normal);
}
