/*
 * Keeps a moment as a Julian day number plus the milliseconds into that day. Conversions go
 * through one signed count of milliseconds from 1970: sinceEpoch makes it and fromMilliseconds
 * splits it again. toLocal and toUniversal shift the value without checking which of the two it
 * holds, so the caller has to know.
 */
#include "database/ZrDbDate.h"

#include <algorithm>
#include <chrono>
#include <cmath>

using namespace std::chrono;

namespace
{

constexpr int dayMilliseconds = 86400000;
constexpr int epoch = 2440588; // Julian day of 1 January 1970

ZrDbDate fromMilliseconds(long long time)
{
    // Rounds down for negative times too, which keeps the milliseconds within 0 to 86399999: -1
    // gives day -1 and 86399999, where plain division would give day 0 and -1.
    const long long day = time >= 0 ? time / dayMilliseconds : -((-time - 1) / dayMilliseconds) - 1;
    return {static_cast<int>(day) + epoch, static_cast<int>(time - day * dayMilliseconds)};
}

long long sinceEpoch(const ZrDbDate& date)
{
    return static_cast<long long>(date.julianDay() - epoch) * dayMilliseconds + date.milliseconds();
}

// Of local time, from universal time, at that moment.
long long zoneOffset(std::time_t seconds)
{
    std::tm local{};
    localtime_r(&seconds, &local);
    return local.tm_gmtoff * 1000LL;
}

year_month_day calendar(const ZrDbDate& date)
{
    return sys_days(days(date.julianDay() - epoch));
}

} // namespace

ZrDbDate::ZrDbDate(InitialValue value)
{
    if (value == kZero)
        return;
    const auto now = duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
    *this = fromMilliseconds(now);
    if (value == kLocalNow)
        toLocal();
}

ZrDbDate ZrDbDate::fromJulianFraction(double days)
{
    constexpr double last = 1e9; // files may hold any number
    // NaN and the infinities become 0, and the clamp keeps the cast to int below in range.
    days = std::isfinite(days) ? std::clamp(days, -last, last) : 0;
    // floor keeps the fraction from being negative: -0.25 becomes day -1 and 64800000 ms.
    const double whole = std::floor(days);
    ZrDbDate date(static_cast<int>(whole), static_cast<int>(std::lround((days - whole) * dayMilliseconds)));
    return date += ZrDbDate(); // a whole day's milliseconds become a day
}

int ZrDbDate::year() const
{
    return static_cast<int>(calendar(*this).year());
}
int ZrDbDate::month() const
{
    return static_cast<int>(static_cast<unsigned>(calendar(*this).month()));
}
int ZrDbDate::day() const
{
    return static_cast<int>(static_cast<unsigned>(calendar(*this).day()));
}

void ZrDbDate::toLocal()
{
    *this = fromMilliseconds(sinceEpoch(*this) + zoneOffset(getTime()));
}
void ZrDbDate::toUniversal()
{
    // The offset holds at the universal moment, which the local one comes close to.
    const std::time_t guess = getTime() - zoneOffset(getTime()) / 1000;
    *this = fromMilliseconds(sinceEpoch(*this) - zoneOffset(guess));
}

std::time_t ZrDbDate::getTime() const
{
    // Rounds down, so -1 ms lies in second -1; integer division would give second 0.
    return static_cast<std::time_t>(std::floor(static_cast<double>(sinceEpoch(*this)) / 1000));
}
void ZrDbDate::setTime(std::time_t seconds)
{
    *this = fromMilliseconds(seconds * 1000LL);
}

ZrDbDate& ZrDbDate::operator+=(const ZrDbDate& other)
{
    const long long sum = static_cast<long long>(m_milliseconds) + other.m_milliseconds;
    // Carries whole days: 50000000 + 50000000 ms adds one day and leaves 13600000.
    m_day += other.m_day + static_cast<int>(sum / dayMilliseconds);
    m_milliseconds = static_cast<int>(sum % dayMilliseconds);
    return *this;
}

ZrDbDate& ZrDbDate::operator-=(const ZrDbDate& other)
{
    m_day -= other.m_day;
    m_milliseconds -= other.m_milliseconds;
    // One borrow is enough while both operands hold less than a day: 1000 - 2000 ms gives 86399000
    // on the day before.
    if (m_milliseconds < 0) {
        m_milliseconds += dayMilliseconds;
        --m_day;
    }
    return *this;
}
