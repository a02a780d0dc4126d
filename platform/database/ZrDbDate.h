// A moment as a Julian day and the milliseconds since its midnight, or an elapsed time as days and
// milliseconds.
#pragma once

#include <compare>
#include <cstdint>
#include <ctime>

class ZrDbDate
{
public:
    enum InitialValue : int { kZero = 1, kLocalNow = 2, kUniversalNow = 3 };

    constexpr ZrDbDate() = default;
    explicit ZrDbDate(InitialValue value);
    constexpr ZrDbDate(int day, int milliseconds) : m_day(day), m_milliseconds(milliseconds) {}
    static ZrDbDate fromJulianFraction(double days);

    constexpr int julianDay() const { return m_day; }
    constexpr int milliseconds() const { return m_milliseconds; }
    double julianFraction() const { return m_day + m_milliseconds / 86400000.0; }

    int year() const;
    int month() const; // 1 to 12
    int day() const;   // 1 to 31
    int hour() const { return m_milliseconds / 3600000; }
    int minute() const { return m_milliseconds / 60000 % 60; }
    int second() const { return m_milliseconds / 1000 % 60; }
    int millisecond() const { return m_milliseconds % 1000; }

    void getLocalTime() { *this = ZrDbDate(kLocalNow); } // now
    void takeUniversalTime() { *this = ZrDbDate(kUniversalNow); }
    void toUniversal();
    void toLocal();
    std::time_t getTime() const; // seconds since 1970, of a universal time
    void setTime(std::time_t seconds);

    ZrDbDate& operator+=(const ZrDbDate& other);
    ZrDbDate& operator-=(const ZrDbDate& other);
    constexpr auto operator<=>(const ZrDbDate&) const = default;

private:
    int m_day = 0;
    int m_milliseconds = 0;
};
