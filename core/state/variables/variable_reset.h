// The dialog in which the user chooses what the monitor watches, and sets variables back.
#pragma once

#include <set>

#include "variables/variable_monitor.h"

// What the dialog works on.
class IZrSysvarMonitorExtend : public IZrSysvarMonitor
{
public:
    virtual std::vector<const ZrMonitoredSysvar*> getNonMonitoredSysvars() const = 0;
    // One that is watched already gets the preferred value.
    virtual ZrMonitoredSysvar& addMonitoredSysvarExtend(const ZrMonitoredSysvar& variable) = 0;

protected:
    ~IZrSysvarMonitorExtend() = default;
};

// Hears what has become of the user's wishes.
class ZrResetSysvarsCommandOutput
{
public:
    virtual ~ZrResetSysvarsCommandOutput() = default;
    virtual void added(const ZrString& name, bool isDone) = 0;
    virtual void removed(const ZrString& name, bool isDone) = 0;
    virtual void reset(const ZrString& name, bool isDone) = 0;
};

// A copy of the monitor's state, which changes the monitor only when the user accepts it:
//
//     ZrResetSysvarsCommandHandler copy(monitor);
//     parameters.setSysvarMonitor(&copy);
//     if (dialog accepted)
//         copy.apply();
//
// Variables that are set back are so at once.
class ZrResetSysvarsCommandHandler final : public IZrSysvarMonitorExtend
{
public:
    explicit ZrResetSysvarsCommandHandler(ZrSysvarMonitor& monitor,
                                          ZrResetSysvarsCommandOutput* output = nullptr);
    void apply(); // one step of undo brings the watched variables back

    // Removed ones stay to be found until the end.
    ZrMonitoredSysvarGroup::iterator begin() override { return m_variables.begin(); }
    ZrMonitoredSysvarGroup::iterator end() override { return m_variables.end(); }
    ZrMonitoredSysvar* findMonitoredSysvar(const ZrString& name) override;
    bool isSysvarMonitored(const ZrString& name) const override;
    void addMonitoredSysvar(const ZrMonitoredSysvar& variable) override
    {
        addMonitoredSysvarExtend(variable);
    }
    void removeMonitoredSysvar(const ZrString& name) override;
    bool resetMonitoredSysvar(const ZrString& name) override;
    int differenceNumber() override { return m_monitor.differenceNumber(); }
    std::vector<const ZrMonitoredSysvar*> getNonMonitoredSysvars() const override;
    ZrMonitoredSysvar& addMonitoredSysvarExtend(const ZrMonitoredSysvar& variable) override;

    bool isEnabled() const override { return m_isEnabled; }
    void enable() override { m_isEnabled = true; }
    void disable() override { m_isEnabled = false; }
    bool isBalloonAlertEnabled() const override { return m_hasBalloon; }
    void enableBalloonAlert() override { m_hasBalloon = true; }
    void disableBalloonAlert() override { m_hasBalloon = false; }

private:
    void applyTo(const ZrString& name, const ZrMonitoredSysvar& variable);
    void applyLevel();

    ZrSysvarMonitor& m_monitor;
    ZrResetSysvarsCommandOutput* const m_output;
    ZrMonitoredSysvarGroup m_variables;
    std::set<ZrString> m_removed, m_reset;
    const std::vector<ZrMonitoredSysvar> m_all;
    bool m_isEnabled, m_hasBalloon;
};
