// How long a save took, and what is recorded of it when the user lets a client do that.
#pragma once

#include <chrono>
#include <ctime>

#include "base/forward.h"
#include "documents/ZrApDocument.h"
#include "files/save_drawing.h"
#include "runtime/ZrString.h"

// Tells how long it lived, on the debug output.
class ZrPerformanceCounter
{
public:
    explicit ZrPerformanceCounter(const wchar_t* name) : m_name(name) {}
    ~ZrPerformanceCounter();
    ZrPerformanceCounter(const ZrPerformanceCounter&) = delete;
    ZrPerformanceCounter& operator=(const ZrPerformanceCounter&) = delete;

private:
    const wchar_t* m_name;
    std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

class SaveRecord
{
public:
    void begin(const ZrDbDatabase& drawing);
    void write(const ZrDbDatabase& drawing, SaveCmdType type, ZrApDocument::SaveFormat format) const;

private:
    std::clock_t m_start = 0;
    ZrString m_fingerprint, m_version;
};
