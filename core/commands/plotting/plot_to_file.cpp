// Whether a device plots to files, and what they are called.
#include <algorithm>

#include "plotting/private/plot_config_data.h"

// Fills output once. After a failure isRead stays false, so the next call tries again, and
// meanwhile output keeps its initial values: off, Never and ".plt".
Zorv::ErrorStatus ZrPlPlotConfig::Data::readOutput()
{
    if (output.isRead)
        return Zorv::eOk;
    const auto capabilities = device_parts::capabilities(device.get());
    const auto configuration = device_parts::configuration(device.get());
    if (!capabilities || !capabilities->io || !configuration || !configuration->io || !configuration->custom)
        return PlotStatus::DeviceFailed;

    // The device's own override wins, even an empty one, which leaves the extension empty. With
    // neither override nor default, ".plt" stays. A missing dot is added: "dwf" becomes ".dwf".
    if (const std::wstring* const own = configuration->custom->find(L"Override_File_Extension"))
        output.extension = *own;
    else if (!capabilities->io->defaultExtension.empty())
        output.extension = capabilities->io->defaultExtension;
    if (!output.extension.empty() && output.extension.front() != L'.')
        output.extension.insert(0, L".");

    const auto& ports = capabilities->io->ports;
    // all_of is also true for no ports at all, so such a device counts as one for files only.
    const bool onlyFiles = std::all_of(ports.begin(), ports.end(),
                                       [](const MR_Port& port) { return port.kind == MR_Port::File; });
    if (!configuration->io->isAlwaysConnected && onlyFiles)
        output.capability = PlotToFileCapability::Always;
    else
        output.capability = capabilities->io->flags.get_flag(MR_Flags::MayPlotToFile)
                                ? PlotToFileCapability::Allowed
                                : PlotToFileCapability::Never;
    output.isOn = configuration->io->plotsToFile;
    output.isRead = true;
    return Zorv::eOk;
}

bool ZrPlPlotConfig::isPlotToFile() const
{
    // The state is fetched from the configuration each time, as it may change after the rest was
    // read.
    if (m_data->readOutput() == Zorv::eOk)
        m_data->output.isOn = device_parts::configuration(m_data->device.get())->io->plotsToFile;
    return m_data->output.isOn;
}

// A device that can't, or must, keeps its state.
Zorv::ErrorStatus ZrPlPlotConfig::setPlotToFile(bool on)
{
    if (const auto status = m_data->readOutput(); status != Zorv::eOk)
        return status;
    // Asking for the state that it already has succeeds whatever the capability, so only a real
    // change can be refused.
    if (on == isPlotToFile())
        return Zorv::eOk;
    if (m_data->output.capability != PlotToFileCapability::Allowed)
        return Zorv::eNotApplicable;
    device_parts::configuration(m_data->device.get())->io->plotsToFile = m_data->output.isOn = on;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrPlPlotConfig::getDefaultFileExtension(ZrString& extension) const
{
    const auto status = m_data->readOutput();
    if (status == Zorv::eOk)
        extension = m_data->output.extension.c_str();
    return status;
}

PlotToFileCapability ZrPlPlotConfig::plotToFileCapability() const
{
    // The status is dropped: a device that can't be read answers Never, the initial value.
    m_data->readOutput();
    return m_data->output.capability;
}
