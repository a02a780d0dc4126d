// Plots that another process makes while the user goes on: a module that may not be there.
#include "application/host_hooks.h"
#include "layouts/plot_services.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{

constexpr wchar_t service[] = L"BGPLOT";

bool loadPlotter()
{
    // A registered service means that the module is there already, and it isn't loaded again.
    return zrrxServiceIsRegistered(service) || zrrxLoadModule(L"ZrBGPLOT.zcx", false, true);
}

// Null: the module isn't loaded, or has no such function.
template <class Function> Function* entry(const char* name)
{
    // The cast is unchecked: Function must match the module's own signature exactly. Nothing is
    // loaded here, so callers that need the module call loadPlotter first.
    return zrrxServiceIsRegistered(service)
               ? reinterpret_cast<Function*>(zrrxGetServiceSymbolAddr(service, name))
               : nullptr;
}

using Status = Zorv::ErrorStatus;

} // namespace

bool ZorvPlotInternalServices::shouldPackage() const
{
    // BACKGROUNDPLOT is a sum of bits. With 1 the plot command may go to the background and the
    // publisher may not, with 2 it is the other way round, and below 1 nobody may. A process
    // already in background mode never packages again.
    constexpr int plots = 1, publishes = 2, runsScript = 4, testsPackages = 0x2000;
    const int allowed = prefs().BACKGROUNDPLOT;
    if (allowed < 1 || (m_client == kPlotCommand && !(allowed & plots)) ||
        (m_client == kPublisher && !(allowed & publishes)) || zredIsInBackgroundMode())
        return false;
    // The test flag overrides the conditions on scripts and SDI, but not the refusals above.
    return (prefs().QAFlags & testsPackages) ||
           (!(zredCommandActive() & runsScript) && getSysVarInt(L"SDI") == 0);
}

bool ZorvPlotInternalServices::zrbgDenyPlotLock() const
{
    // Without the module nothing is denied.
    const auto deny = entry<bool()>("zrbgDenyPlotLock");
    return deny && deny();
}

Status ZorvPlotInternalServices::createPackageEngine(ZrPlPlotEngine*& engine) const
{
    // Cleared first, so that the caller finds null if the module can't be loaded or lacks the
    // function.
    engine = nullptr;
    const auto create = loadPlotter() ? entry<Status(ZrPlPlotEngine*&)>("zrbgCreatePackage") : nullptr;
    return create ? create(engine) : Zorv::eBadArgument;
}

// The module answers with a command that does it.
bool ZorvPlotInternalServices::bgPublishDSD(const wchar_t* job) const
{
    const auto publish =
        loadPlotter() ? entry<void(ZrString&, const wchar_t*)>("zrbgPublishDSDString") : nullptr;
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!publish || !throat)
        return false;
    ZrString command;
    publish(command, job);
    // An empty answer queues nothing, yet the result is still true.
    if (!command.empty())
        throat->stuff_keyboard(command, true, true);
    return true;
}

Status ZorvPlotInternalServices::initializeBGPlot(bool flag) const
{
    const auto initialize = loadPlotter() ? entry<Status(bool)>("zrbgInitialize") : nullptr;
    // Unlike a missing engine above, a missing module is no error here.
    return initialize ? initialize(flag) : Zorv::eOk;
}

Status zrbgCancelBGPlot(bool flag, unsigned id)
{
    // Doesn't load the module just to cancel: without it the answer is eOk, as in zrbgKillJob.
    const auto cancel = entry<Status(bool, unsigned)>("zrbgCancelPlot");
    return cancel ? cancel(flag, id) : Zorv::eOk;
}

Status zrbgKillJob()
{
    const auto kill = entry<Status()>("zrbgKillJob");
    return kill ? kill() : Zorv::eOk;
}
