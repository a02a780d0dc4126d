/*
 * Links the plot classes with the application that hosts them: a single pointer to its services,
 * set from outside and not owned, answers both the static methods and the free functions. Beside
 * that it gives plot objects their implementation, builds names of device files and hands device
 * errors to the handler of the plot environment. Quiet mode is a flag of that shared handler, so
 * the guard notes the old value and puts it back.
 */
#include "plotting/ZrPlSystemInternals.h"

#include <algorithm>

#include "application/messages.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/PlotEnvironment.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(ZrPlObject, L"ZrRxObject", nullptr)

ZrPlObject::~ZrPlObject() = default;

namespace
{
ZrPlHostAppServices* hostServices = nullptr;
}

void ZrPlSystemInternals::setZrPlObjectImp(ZrPlObject* object, std::unique_ptr<ZrPlObjectImp> imp)
{
    if (object && imp)
        object->m_imp = std::move(imp);
}

void ZrPlSystemInternals::setHostAppServices(ZrPlHostAppServices* services)
{
    hostServices = services;
}

ZrPlHostAppServices* ZrPlSystemInternals::getHostAppServices()
{
    return hostServices;
}

int ZrPlSetHostAppServices(ZrPlHostAppServices* services)
{
    ZrPlSystemInternals::setHostAppServices(services);
    return 0;
}

ZrPlHostAppServices* ZrPlGetHostAppServices()
{
    return hostServices;
}

ZrRxResourceInstance* ZrPlSystemInternals::getResourceInstance()
{
    return zredGetCoreResourceInstance();
}

unsigned long ZrPlSystemInternals::plot_resource_handle()
{
    return 0; // all messages are in one place
}

ZrString ZrPlSystemInternals::GetPlottersDirectory()
{
    return get_plot_environment()->pc3_search();
}

ZrString ZrPlSystemInternals::BuildPC3Filename(const ZrString& device)
{
    std::wstring name = device.c_str();
    for (const wchar_t* const server : {L"\\\\", L"//"}) // of a network printer only its own name counts
        if (name.starts_with(server)) {
            // Cuts after the last separator: "//office/Plot*A" becomes "Plot*A", and the
            // replacement below makes it "Plot_A".
            name = name.substr(name.rfind(server[0]) + 1);
            break;
        }
    std::replace_if(
        name.begin(), name.end(),
        [](wchar_t c) { return std::wstring_view(L"/*+=\"'\\").find(c) != std::wstring_view::npos; }, L'_');
    std::wstring folder = GetPlottersDirectory().c_str();
    // Of several folders the first counts: "/plotters;/more" gives "/plotters/Plot_A.PC3". The
    // name is only built; nobody looks whether the file exists.
    folder = folder.substr(0, folder.find(L';'));
    if (!folder.ends_with(L'/'))
        folder += L'/';
    return (folder + name + L".PC3").c_str();
}

void ZrPlSystemInternals::log_error(const MR_Exception& exception)
{
    // Has to stand before the call, so that the handler is quiet already when it gets the error.
    const QuietDeviceErrors quiet;
    if (const auto& handler = get_plot_environment()->plot_config_manager()->errorHandler())
        handler->handle_error(exception);
}

QuietDeviceErrors::QuietDeviceErrors(bool quiet)
    : m_handler(quiet ? get_plot_environment()->plot_config_manager()->errorHandler() : nullptr)
{
    if (!m_handler)
        return;
    // Guards may nest: the inner one finds true and leaves true behind, and the outer one restores
    // what was there before both.
    m_wasQuiet = m_handler->get_quiet_mode();
    m_handler->set_quiet_mode(true);
}

QuietDeviceErrors::~QuietDeviceErrors()
{
    if (m_handler)
        m_handler->set_quiet_mode(m_wasQuiet);
}
