#include "files/save_record.h"

#include "database/ZrDbDatabase.h"
#include "files/save_formats.h"
#include "pal/Process.h"
#include "reporting/usage_record.h"

ZrPerformanceCounter::~ZrPerformanceCounter()
{
    using namespace std::chrono;
    const auto time = duration_cast<microseconds>(steady_clock::now() - m_start).count();
    Quenlark::Zorvexa::PAL::Diagnostics::outputDebugString(
        ZrString::format(L"Time spent on %s: %lld(microsecond)\n", m_name, static_cast<long long>(time)));
}

void SaveRecord::begin(const ZrDbDatabase& drawing)
{
    m_start = std::clock();
    m_fingerprint = drawing.getFingerprintGuid();
    m_version = drawing.getVersionGuid();
}

void SaveRecord::write(const ZrDbDatabase& drawing, SaveCmdType type, ZrApDocument::SaveFormat format) const
{
    UsageRecord record(L"WPerformanceInfo", L"SPerformanceInfo");
    if (!record)
        return;
    static constexpr const wchar_t* commands[] = {L"SAVE", L"SAVEAS", L"AUTOSAVE", L"QSAVE"};
    const SaveFormatInfo* const known = SaveCpp::findFormat(format);
    const double seconds = static_cast<double>(std::clock() - m_start) / CLOCKS_PER_SEC;
    const std::pair<const wchar_t*, ZrString> attributes[] = {
        {L"SaveCommand", commands[type]},
        {L"SaveFormat", known && known->label ? known->label : L"UNKNOWN"},
        {L"RequiredSaveTime", ZrString::format(L"%.2f", seconds)},
        {L"AZrDbDwgPreSaveFingerprintGuid", m_fingerprint},
        {L"AZrDbDwgPreSaveVersionGuid", m_version},
        {L"AZrDbFingerprint", drawing.getFingerprintGuid()},
        {L"AZrDbDwgVersionGuid", drawing.getVersionGuid()},
    };
    for (const auto& [key, value] : attributes)
        record.add(key, value);
}
