#include "modules/application/CpuTimer.h"

#include "ui/QnHostMessageBox.h"

double microSecsPerTick()
{
    return 0.016;
}

void tickValueToMicroSecs(const long long& ticks, double* microseconds)
{
    constexpr int ticksInStep = 16;
    *microseconds = static_cast<double>(ticks / ticksInStep) * microSecsPerTick();
}

void tickValueToSecs(const long long& ticks, double* seconds)
{
    tickValueToMicroSecs(ticks, seconds);
    *seconds /= 1e6;
}

unsigned long tickValueToAscii(const long long& ticks, wchar_t* buffer, unsigned long size)
{
    const std::wstring digits = std::to_wstring(ticks);
    if (digits.size() >= size)
        return 0;
    digits.copy(buffer, digits.size());
    buffer[digits.size()] = 0;
    return digits.size();
}

void tickValueToCStr(const long long& ticks, ZrString* text)
{
    *text = std::to_wstring(ticks).c_str();
}

void CpuTimer::start()
{
    if (m_isRunning)
        return error(AlreadyStarted);
    m_isRunning = true;
    m_start = std::chrono::steady_clock::now();
}

void CpuTimer::stop()
{
    if (!m_isRunning)
        return error(NotStarted);
    m_isRunning = false;
    m_total += std::chrono::nanoseconds(std::chrono::steady_clock::now() - m_start).count();
}

ZrString CpuTimer::totalStr() const
{
    ZrString text;
    tickValueToCStr(m_total, &text);
    return text;
}

ZrString CpuTimer::totalSecsStr(const wchar_t* format) const
{
    double seconds = 0;
    tickValueToSecs(m_total, &seconds);
    return ZrString::format(format, seconds);
}

ZrString CpuTimer::totalMicroSecsStr(const wchar_t* format) const
{
    double microseconds = 0;
    tickValueToMicroSecs(m_total, &microseconds);
    return ZrString::format(format, microseconds);
}

void CpuTimer::error(TimerError error)
{
    QnHostMessageBox::simple()->show(error == AlreadyStarted ? L"Timer start error:  already started!"
                                                             : L"Timer stop error:  no started!",
                                     MessageBoxStyle::Warning, L"CpuTimer Error");
}
