// Watches system variables for the user: after each command whoever wants to know hears how many aren't as
// they should be. SYSMON switches it.
#pragma once

#include <functional>

#include "base/listeners.h"
#include "variables/monitored_variables.h"

class IZrSysvarMonitor
{
public:
    // The variables in the order of their names:
    //
    //     for (auto& [name, variable] : monitor) …
    virtual ZrMonitoredSysvarGroup::iterator begin() = 0;
    virtual ZrMonitoredSysvarGroup::iterator end() = 0;
    virtual ZrMonitoredSysvar* findMonitoredSysvar(const ZrString& name) = 0; // null: it isn't watched
    virtual bool isSysvarMonitored(const ZrString& name) const = 0;
    virtual void addMonitoredSysvar(const ZrMonitoredSysvar& variable) = 0; // unless it is watched already
    virtual void removeMonitoredSysvar(const ZrString& name) = 0;
    virtual bool resetMonitoredSysvar(const ZrString& name) = 0; // to what it should be
    virtual int differenceNumber() = 0;                          // that aren't as they should be

    virtual bool isEnabled() const = 0;
    virtual void enable() = 0; // without balloons
    virtual void disable() = 0;
    virtual bool isBalloonAlertEnabled() const = 0;
    virtual void enableBalloonAlert() = 0; // and with it the monitor
    virtual void disableBalloonAlert() = 0;

protected:
    ~IZrSysvarMonitor() = default;
};

// Hears when an operation has ended, or a watched variable has changed outside one. Often nothing has
// changed.
class IZrSysvarMonitorAction
{
public:
    virtual ~IZrSysvarMonitorAction() = default;
    virtual void onOperationEnded(IZrSysvarMonitor& monitor) = 0;
};

class ZrSysvarMonitor final : public IZrSysvarMonitor
{
public:
    explicit ZrSysvarMonitor(IZrSysvarMonitorBoundaryToCore& core) : m_core(core) {}

    ZrMonitoredSysvarGroup::iterator begin() override { return m_variables.begin(); }
    ZrMonitoredSysvarGroup::iterator end() override { return m_variables.end(); }
    ZrMonitoredSysvar* findMonitoredSysvar(const ZrString& name) override;
    bool isSysvarMonitored(const ZrString& name) const override { return m_variables.contains(name); }
    void addMonitoredSysvar(const ZrMonitoredSysvar& variable) override;
    void removeMonitoredSysvar(const ZrString& name) override { m_variables.erase(name); }
    bool resetMonitoredSysvar(const ZrString& name) override;
    int differenceNumber() override;

    bool isEnabled() const override { return m_core.getSYSMON() >= On; }
    void enable() override { m_core.setSYSMON(On); }
    void disable() override { m_core.setSYSMON(Off); }
    bool isBalloonAlertEnabled() const override { return m_core.getSYSMON() >= WithBalloon; }
    void enableBalloonAlert() override { m_core.setSYSMON(WithBalloon); }
    void disableBalloonAlert() override { m_core.setSYSMON(On); }

    void regAction(IZrSysvarMonitorAction& action) { m_actions.add(&action); }
    void unregAction(IZrSysvarMonitorAction& action) { m_actions.remove(&action); }

    IZrSysvarMonitorBoundaryToCore& core() const { return m_core; }
    // For the user's profile and for undo.
    std::vector<ZrMonitoredSysvarDef> writeMonitoredSysvars() const;
    void readMonitoredSysvars(const std::vector<ZrMonitoredSysvarDef>& variables); // in place of the present

    // What happens in the editor. Operations may lie in each other: the outermost counts.
    void onOperationWillStart() { ++m_operations; }
    void onOperationEnded();
    void onSysvarChanged(const ZrString& name);

    // A test that runs inside a command hears at once what happens.
    void markTestBegin();
    void markTestEnd();

private:
    enum Level : short { Off, On, WithBalloon };

    void takeActions();

    IZrSysvarMonitorBoundaryToCore& m_core;
    ZrMonitoredSysvarGroup m_variables;
    ListenerList<IZrSysvarMonitorAction*> m_actions;
    int m_operations = 0;               // in progress
    std::optional<int> m_besideTheTest; // operations; only while a test runs
};

// Tells the number on the command line when it has changed.
class ZrSysvarMonitorActionCMLNotify final : public IZrSysvarMonitorAction
{
public:
    void onOperationEnded(IZrSysvarMonitor& monitor) override;
    void setNotifies(bool notifies) { m_notifies = notifies; } // else it only remembers it

private:
    bool m_notifies = true;
    int m_told = 0;
};

// Passes the number on to the host, and asks for a notice when it has grown.
class ZrSysvarMonitorActionUIStatusUpdate final : public IZrSysvarMonitorAction
{
public:
    void onOperationEnded(IZrSysvarMonitor& monitor) override;
};

// The program's own monitor. Hosts that a person sits at start it after the core, which ends it. For others
// it runs once SYSVARMONITOR asks for it.
class ZrEdSysvarMonitorRegister
{
public:
    static void constructSysvarMonitor();
    static void destroySysvarMonitor();      // keeps what is watched, in the profile
    static ZrSysvarMonitor* sysvarMonitor(); // null: it doesn't run, and nothing below has an effect
    static void disableCommandLineNotify();  // until SYSVARMONITOR ends
    // Commands that don't count as operations.
    static void regIgnorableCommand(const ZrString& name);
    static void unregIgnorableCommand(const ZrString& name);
};
