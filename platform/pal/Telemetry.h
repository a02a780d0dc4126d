// Events that say how the program is used. Nothing leaves the machine: only a collector in the same process
// may listen.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace Quenlark::Zorvexa::PAL::Telemetry
{
struct TelemetryEvent {
    std::wstring name;
    std::wstring type;
    std::map<std::wstring, std::wstring> properties;
};

class TelemetryEngine
{
public:
    using Collector = std::function<void(const TelemetryEvent& event, int kind)>;

    bool isEnabled() const { return bool(m_collector); }
    void sendEvent(const TelemetryEvent& event, int kind) const;
    void collect(Collector collector) { m_collector = std::move(collector); } // empty: nobody

private:
    Collector m_collector;
};

TelemetryEngine* getTelemetryEngine();
} // namespace Quenlark::Zorvexa::PAL::Telemetry
