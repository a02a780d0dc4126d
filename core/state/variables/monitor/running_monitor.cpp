// The program's own monitor, and how it hears what happens in the editor.
#include <set>

#include "documents/ZrApDocManager.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "variables/private/monitor_boundary.h"
#include "variables/variable_monitor.h"

namespace
{
// Turns the editor's notices into pairs of start and end for the monitor. It registers itself for
// as long as it lives, so the monitor and the command line action must outlive it.
class ZrEditorReactorSysvarMonitor final : public ZrEditorReactor3ForScript
{
public:
    ZrEditorReactorSysvarMonitor(ZrSysvarMonitor& monitor, ZrSysvarMonitorActionCMLNotify& commandLine)
        : m_monitor(monitor), m_commandLine(commandLine)
    {
        ZrEditorImp::zrEditorObj()->addReactor(this);
    }
    ~ZrEditorReactorSysvarMonitor() override
    {
        // The editor may already be gone when the program closes.
        if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
            editor->removeReactor(this);
    }

    void commandWillStart(const wchar_t* name) override
    {
        // The end tests the same set, so an ignored command sends neither half of the pair.
        if (!ignored.contains(name))
            m_monitor.onOperationWillStart();
    }
    void commandEnded(const wchar_t* name) override
    {
        end(name);
        // Undoes disableCommandLineNotify. It comes after the end is passed on, so the changes
        // made by this command itself are handled while the notices are still off.
        if (ZrString(name) == L"SYSVARMONITOR")
            m_commandLine.setNotifies(true);
    }
    void commandCancelled(const wchar_t* name) override { end(name); }
    void commandFailed(const wchar_t* name) override { end(name); }
    void unknownCommand(const wchar_t*, ZrArray<void*>*) override { check(); }
    void lispWillStart(const wchar_t*) override { m_monitor.onOperationWillStart(); }
    void lispEnded() override { m_monitor.onOperationEnded(); }
    void lispCancelled() override { m_monitor.onOperationEnded(); } // nothing else tells its end
    void scriptActivated(const wchar_t*) override
    {
        // Counted because a script may be reported as both deactivated and discarded; endScript
        // passes on no more ends than there were starts.
        ++m_scripts;
        m_monitor.onOperationWillStart();
    }
    void scriptDeactivated(const wchar_t*) override { endScript(); }
    void scriptDiscarded(const wchar_t*) override { endScript(); }
    void sysVarChanged(const wchar_t* name, bool isChanged) override
    {
        if (!isChanged)
            return;
        m_monitor.onSysvarChanged(name);
        if (ZrString(name) == L"CVPORT")
            check(); // each viewport has values of its own
    }

    // Their ends come to another document, or to none.
    std::set<ZrString> ignored = {L"FILEOPEN", L"CLOSE"};

private:
    void end(const wchar_t* command)
    {
        if (!ignored.contains(command))
            m_monitor.onOperationEnded();
    }
    void endScript()
    {
        if (!m_scripts)
            return;
        --m_scripts;
        m_monitor.onOperationEnded();
    }
    // An operation with nothing in it, which gives the monitor a matching start and end at once.
    void check()
    {
        m_monitor.onOperationWillStart();
        m_monitor.onOperationEnded();
    }

    ZrSysvarMonitor& m_monitor;
    ZrSysvarMonitorActionCMLNotify& m_commandLine;
    int m_scripts = 0;
};

// Each drawing has values of its own.
class ZrApDocManagerReactorSysvarMonitor final : public ZrApDocManagerReactor
{
public:
    explicit ZrApDocManagerReactorSysvarMonitor(ZrSysvarMonitor& monitor) : m_monitor(monitor)
    {
        zrDocManagerPtr()->addReactor(this);
    }
    void documentActivated(ZrApDocument* document) override
    {
        // No document is active, so there are no values to look at.
        if (!document)
            return;
        m_monitor.onOperationWillStart();
        m_monitor.onOperationEnded();
    }

private:
    ZrSysvarMonitor& m_monitor;
};

// The order of the members matters: each is built after those it refers to and destroyed before
// them. The reactors come last, so no notice can reach a monitor that is gone.
struct RunningMonitor {
    RunningMonitor()
    {
        monitor.readMonitoredSysvars(loadMonitoredSysvars());
        monitor.regAction(commandLine);
        monitor.regAction(status);
    }
    // Runs while all members still exist, so the monitor can still be written out.
    ~RunningMonitor() { saveMonitoredSysvars(monitor.writeMonitoredSysvars()); }

    ZrSysvarMonitorBoundaryToCore core;
    ZrSysvarMonitor monitor{core};
    ZrSysvarMonitorActionCMLNotify commandLine;
    ZrSysvarMonitorActionUIStatusUpdate status;
    ZrEditorReactorSysvarMonitor editor{monitor, commandLine};
    ZrApDocManagerReactorSysvarMonitor documents{monitor};
};
// At most one, for the whole program; null before construction and after destruction.
std::unique_ptr<RunningMonitor> running;
} // namespace

void ZrEdSysvarMonitorRegister::constructSysvarMonitor()
{
    // A second call keeps the running monitor and what it has gathered.
    if (!running)
        running = std::make_unique<RunningMonitor>();
}

void ZrEdSysvarMonitorRegister::destroySysvarMonitor()
{
    // Also saves the watched variables, through the destructor.
    running.reset();
}

// The pointer is good only until destroySysvarMonitor, so don't keep it.
ZrSysvarMonitor* ZrEdSysvarMonitorRegister::sysvarMonitor()
{
    return running ? &running->monitor : nullptr;
}

void ZrEdSysvarMonitorRegister::disableCommandLineNotify()
{
    if (running)
        running->commandLine.setNotifies(false);
}

// Without a running monitor the name is dropped, not kept for later. Each new monitor begins again
// with the two built-in names.
void ZrEdSysvarMonitorRegister::regIgnorableCommand(const ZrString& name)
{
    if (running)
        running->editor.ignored.insert(name);
}

// Can take out the built-in names as well, after which their starts and ends are passed on.
void ZrEdSysvarMonitorRegister::unregIgnorableCommand(const ZrString& name)
{
    if (running)
        running->editor.ignored.erase(name);
}
