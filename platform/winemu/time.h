// Moments as the Windows calls hold them: in fields, or in steps of 100 ns since 1601.
#pragma once

#include "winemu/types.h"

struct SYSTEMTIME {
    WORD wYear;
    WORD wMonth;
    WORD wDayOfWeek; // 0 is Sunday
    WORD wDay;
    WORD wHour;
    WORD wMinute;
    WORD wSecond;
    WORD wMilliseconds;
};

struct FILETIME {
    DWORD dwLowDateTime;
    DWORD dwHighDateTime;
};

void GetLocalTime(SYSTEMTIME* time);
BOOL SystemTimeToFileTime(const SYSTEMTIME* time, FILETIME* fileTime); // false for a date that doesn't exist
BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* time);
BOOL FileTimeToLocalFileTime(const FILETIME* fileTime, FILETIME* local);
// The zone is this machine's own: null is passed for it.
BOOL SystemTimeToTzSpecificLocalTime(const void* zone, const SYSTEMTIME* universal, SYSTEMTIME* local);

// As the user's desktop writes them; the length with its end, 0 when it doesn't fit. A null time is now, a
// null picture the usual form. Flag 2 of a date asks for the long form.
int GetDateFormat(DWORD locale, DWORD flags, const SYSTEMTIME* time, const wchar_t* picture, wchar_t* text,
                  int size);
int GetTimeFormat(DWORD locale, DWORD flags, const SYSTEMTIME* time, const wchar_t* picture, wchar_t* text,
                  int size);

// Seconds since 1970.
class CTime
{
public:
    CTime() = default;
    explicit CTime(long long seconds) : m_seconds(seconds) {}
    explicit CTime(const SYSTEMTIME& time); // local time
    static CTime GetCurrentTime();

    long long GetTime() const { return m_seconds; }
    bool GetAsSystemTime(SYSTEMTIME& time) const; // local time
    auto operator<=>(const CTime&) const = default;

private:
    long long m_seconds = 0;
};
