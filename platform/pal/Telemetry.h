// What an event says about how the program is used. The client that a host installs hears of them; nothing
// else does.
#pragma once

#include <map>
#include <string>

namespace Quenlark::Zorvexa::PAL::Telemetry
{
struct TelemetryEvent {
    std::wstring name;
    std::wstring type;
    std::map<std::wstring, std::wstring> properties;
};
} // namespace Quenlark::Zorvexa::PAL::Telemetry
