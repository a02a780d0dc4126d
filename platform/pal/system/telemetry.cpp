#include "pal/Telemetry.h"

namespace Quenlark::Zorvexa::PAL::Telemetry
{
void TelemetryEngine::sendEvent(const TelemetryEvent& event, int kind) const
{
    if (m_collector)
        m_collector(event, kind);
}

TelemetryEngine* getTelemetryEngine()
{
    static TelemetryEngine engine;
    return &engine;
}
} // namespace Quenlark::Zorvexa::PAL::Telemetry
