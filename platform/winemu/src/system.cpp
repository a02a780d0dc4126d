#include "winemu/system.h"

#include "pal/Process.h"
#include "pal/Settings.h"
#include "pal/Thread.h"
#include "pal/user_locale.h"
#include "runtime/utf8.h"
#include "winemu/files.h"
#include "winemu/strings.h"

#include <algorithm>
#include <cerrno>
#include <unicode/unum.h>
#include <utility>
#include <vector>

using Quenlark::Zorvexa::PAL::Thread::ZrEventObj;

namespace
{
UINT errorMode = 0;

ZrEventObj* eventOf(HANDLE handle)
{
    return static_cast<ZrEventObj*>(handle);
}

// Where numbers have a comma, lists need something else.
const wchar_t* listSeparator()
{
    UErrorCode status = U_ZERO_ERROR;
    UNumberFormat* format =
        unum_open(UNUM_DECIMAL, nullptr, 0, zr::userLocale("LC_NUMERIC").c_str(), nullptr, &status);
    char16_t point[8] = u".";
    unum_getSymbol(format, UNUM_DECIMAL_SEPARATOR_SYMBOL, point, 8, &status);
    unum_close(format);
    return point[0] == u',' ? L";" : L",";
}
} // namespace

BOOL SetEvent(HANDLE event)
{
    if (event)
        eventOf(event)->signal();
    return event != nullptr;
}

BOOL ResetEvent(HANDLE event)
{
    if (event)
        eventOf(event)->reset();
    return event != nullptr;
}

DWORD WaitForSingleObject(HANDLE event, DWORD milliseconds)
{
    return WaitForMultipleObjects(1, &event, FALSE, milliseconds);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds)
{
    std::vector<ZrEventObj*> events(count);
    std::transform(handles, handles + count, events.begin(), eventOf);
    const int first =
        zr::waitForEvents(events.data(), static_cast<int>(count), all ? zr::Await::All : zr::Await::One,
                          static_cast<int>(milliseconds)); // for ever is negative there
    return first < 0 ? WAIT_TIMEOUT : WAIT_OBJECT_0 + static_cast<DWORD>(first);
}

UINT SetErrorMode(UINT mode)
{
    return std::exchange(errorMode, mode);
}

UINT GetErrorMode()
{
    return errorMode;
}

DWORD GetLastError()
{
    return static_cast<DWORD>(errno);
}

BOOL SetEnvironmentVariable(const wchar_t* name, const wchar_t* text)
{
    auto variables = Quenlark::Zorvexa::PAL::Settings::envVars();
    return text ? variables.setString(name, text) : variables.removeValue(name);
}

int GetLocaleInfo(DWORD, DWORD what, wchar_t* text, int size)
{
    constexpr DWORD ListSeparator = 12;
    if (what != ListSeparator || wcscpy_s(text, static_cast<std::size_t>(size), listSeparator()) != 0)
        return 0;
    return 2;
}

const wchar_t* _wsetlocale(int, const wchar_t* locale)
{
    return locale ? locale : L"C";
}

int MultiByteToWideChar(UINT codePage, DWORD, const char* bytes, int count, wchar_t* text, int size)
{
    constexpr UINT System = 0;
    constexpr UINT Utf8 = 65001;
    if (!bytes || (codePage != System && codePage != Utf8))
        return 0;
    // A count of -1 takes the end along.
    const ZrString wide = zr::fromUtf8(count < 0 ? std::string_view(bytes)
                                                 : std::string_view(bytes, static_cast<std::size_t>(count)));
    const int length = static_cast<int>(wide.size()) + (count < 0);
    if (size == 0)
        return length;
    if (length > size)
        return 0;
    std::copy_n(wide.c_str(), length, text);
    return length;
}

BOOL IsDBCSLeadByte(BYTE)
{
    return FALSE;
}

bool OpenURL(const wchar_t* address)
{
    return zr::openWithDesktop(address);
}

bool OpenFile(const wchar_t* path)
{
    return zr::openWithDesktop(path);
}

ZrStringArray getHKLMBaseProductGlobalRootKeys()
{
    return {Quenlark::Zorvexa::PAL::Settings::Roots::roamingRootName()};
}

bool CocoaLockFile(const wchar_t* path, int lock)
{
    return SetFileAttributes(path, lock ? FileAttribute::ReadOnly : FileAttribute::Normal);
}
