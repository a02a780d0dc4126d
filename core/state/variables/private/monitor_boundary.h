// The monitor's way to this program's own variables.
#pragma once

#include "variables/monitored_variables.h"

class ZrSysvarMonitorBoundaryToCore final : public IZrSysvarMonitorBoundaryToCore
{
public:
    short getSYSMON() const override;
    bool setSYSMON(short level) override;
    ZrMonitoredSysvarValue getVar(const ZrString& name) const override;
    bool setVar(const ZrString& name, const ZrMonitoredSysvarValue& value) override;
    std::optional<ZrRxVariable::Range> getRange(const ZrString& name) const override;
    std::vector<ZrMonitoredSysvar> getAllSysvars() override;
    bool isInputBufferEmpty() const override;
};

// What is watched, in the user's profile. One that has nothing yet gets the usual variables.
std::vector<ZrMonitoredSysvarDef> loadMonitoredSysvars();
bool saveMonitoredSysvars(const std::vector<ZrMonitoredSysvarDef>& variables);
