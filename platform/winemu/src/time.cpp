/*
 * Converts between SYSTEMTIME, FILETIME and Unix time, and writes dates and times in the user's
 * locale. std::tm is the common middle form: split() and fieldsOf() lead from it to SYSTEMTIME,
 * partsOf() leads back. A SYSTEMTIME doesn't say whether it is local or universal, so each
 * function has to choose the matching calendar call. GetDateFormat and GetTimeFormat share
 * format(), which takes its fields as local.
 */
#include "winemu/time.h"

#include "pal/user_locale.h"
#include "winemu/src/file_time.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <unicode/udat.h>

namespace
{
constexpr long NanosecondsPerMillisecond = 1'000'000;

timespec now()
{
    timespec time;
    clock_gettime(CLOCK_REALTIME, &time);
    return time;
}

SYSTEMTIME fieldsOf(const std::tm& time, int thousandths)
{
    // The cast is needed because braces don't allow an int to be narrowed to a WORD.
    const auto word = [](int number) { return static_cast<WORD>(number); };
    return {word(time.tm_year + 1900), word(time.tm_mon + 1), word(time.tm_wday), word(time.tm_mday),
            word(time.tm_hour),        word(time.tm_min),     word(time.tm_sec),  word(thousandths)};
}

// The calendar function decides the zone: localtime_r gives local fields, gmtime_r universal ones.
SYSTEMTIME split(const timespec& time, std::tm* (*calendar)(const std::time_t*, std::tm*))
{
    std::tm parts{};
    calendar(&time.tv_sec, &parts);
    return fieldsOf(parts, static_cast<int>(time.tv_nsec / NanosecondsPerMillisecond));
}

std::tm partsOf(const SYSTEMTIME& time)
{
    std::tm parts{};
    parts.tm_year = time.wYear - 1900;
    parts.tm_mon = time.wMonth - 1;
    parts.tm_mday = time.wDay;
    parts.tm_hour = time.wHour;
    parts.tm_min = time.wMinute;
    parts.tm_sec = time.wSecond;
    // Lets mktime find out itself whether summer time applies.
    parts.tm_isdst = -1;
    return parts;
}

// Days of the week and halves of the day have other letters in our library's pictures.
std::u16string pictureFor(const wchar_t* picture)
{
    std::u16string text;
    for (std::size_t i = 0; picture[i];) {
        std::size_t end = i;
        while (picture[end] == picture[i])
            ++end;
        // Runs of one or two d are the day of the month, longer ones the weekday: "ddd, dd MMM tt"
        // becomes "EEE, dd MMM aa".
        const bool isWeekday = picture[i] == L'd' && end - i > 2;
        const wchar_t letter = isWeekday ? L'E' : picture[i] == L't' ? L'a' : picture[i];
        text.append(end - i, static_cast<char16_t>(letter));
        i = end;
    }
    return text;
}

int format(UDateFormatStyle date, UDateFormatStyle time, const SYSTEMTIME* moment, const wchar_t* picture,
           wchar_t* text, int size)
{
    // The fields are local already, so nothing may shift them once more.
    std::tm parts = partsOf(moment ? *moment : split(now(), localtime_r));
    // timegm reads the local fields as if they were UTC, and the formatter below is set to UTC
    // too, so 14:30 comes out as 14:30.
    const double milliseconds = static_cast<double>(timegm(&parts)) * 1000;
    const std::u16string form = picture ? pictureFor(picture) : std::u16string();
    // ICU uses the picture only with this style; otherwise the caller's styles decide.
    if (picture)
        date = time = UDAT_PATTERN;

    UErrorCode status = U_ZERO_ERROR;
    UDateFormat* formatter = udat_open(time, date, zr::userLocale("LC_TIME").c_str(), u"UTC", -1, form.data(),
                                       static_cast<int>(form.size()), &status);
    if (U_FAILURE(status))
        return 0;
    char16_t units[256];
    const int length = udat_format(formatter, milliseconds, units, 256, nullptr, &status);
    udat_close(formatter);
    // ICU reports the full length even if the text didn't fit, so 256 or more means it is
    // incomplete.
    if (U_FAILURE(status) || length >= 256)
        return 0;
    // Dates hold no character beyond the first plane.
    if (text && length < size) {
        std::copy_n(units, length, text);
        text[length] = 0;
    }
    // The count includes the end: "12:30" gives 6. Without a buffer it is the size needed; with
    // one that is too small the result is 0 and the buffer stays as it was.
    return !text || length < size ? length + 1 : 0;
}
} // namespace

void GetLocalTime(SYSTEMTIME* time)
{
    *time = split(now(), localtime_r);
}

BOOL SystemTimeToFileTime(const SYSTEMTIME* time, FILETIME* fileTime)
{
    using namespace std::chrono;
    const year_month_day date = year{time->wYear} / time->wMonth / time->wDay;
    // date.ok() refuses days such as 30 February, which timegm would silently turn into a day in
    // March. FILETIME counts from 1601, hence the lower limit.
    if (!date.ok() || time->wYear < 1601 || time->wHour > 23 || time->wMinute > 59 || time->wSecond > 59)
        return FALSE;
    std::tm parts = partsOf(*time);
    *fileTime = zr::fileTimeOf({timegm(&parts), time->wMilliseconds * NanosecondsPerMillisecond});
    return TRUE;
}

BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* time)
{
    *time = split(zr::unixTimeOf(*fileTime), gmtime_r);
    return TRUE;
}

BOOL FileTimeToLocalFileTime(const FILETIME* fileTime, FILETIME* local)
{
    timespec time = zr::unixTimeOf(*fileTime);
    std::tm parts{};
    localtime_r(&time.tv_sec, &parts);
    // The offset is the one in force at that moment, summer time included: one hour east of UTC
    // adds 3600.
    time.tv_sec += parts.tm_gmtoff;
    *local = zr::fileTimeOf(time);
    return TRUE;
}

BOOL SystemTimeToTzSpecificLocalTime(const void*, const SYSTEMTIME* universal, SYSTEMTIME* local)
{
    FILETIME time;
    // The same FILETIME can be source and target, because FileTimeToLocalFileTime reads it into
    // its own variable before writing.
    return SystemTimeToFileTime(universal, &time) && FileTimeToLocalFileTime(&time, &time) &&
           FileTimeToSystemTime(&time, local);
}

int GetDateFormat(DWORD, DWORD flags, const SYSTEMTIME* time, const wchar_t* picture, wchar_t* text, int size)
{
    constexpr DWORD Long = 2;
    return format(flags & Long ? UDAT_LONG : UDAT_SHORT, UDAT_NONE, time, picture, text, size);
}

int GetTimeFormat(DWORD, DWORD, const SYSTEMTIME* time, const wchar_t* picture, wchar_t* text, int size)
{
    return format(UDAT_NONE, UDAT_MEDIUM, time, picture, text, size);
}

CTime::CTime(const SYSTEMTIME& time)
{
    std::tm parts = partsOf(time);
    // mktime takes the fields as local time; the milliseconds are dropped.
    m_seconds = std::mktime(&parts);
}

CTime CTime::GetCurrentTime()
{
    return CTime(std::time(nullptr));
}

bool CTime::GetAsSystemTime(SYSTEMTIME& time) const
{
    const std::time_t whole = m_seconds;
    std::tm parts{};
    // On failure the caller's time is left untouched.
    if (!localtime_r(&whole, &parts))
        return false;
    // Only whole seconds are stored, so the thousandths are 0.
    time = fieldsOf(parts, 0);
    return true;
}
