// What a device is and where it stands, in words.
#include "application/messages.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/message_names.h"
#include "plotting/private/plot_config_data.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "plotting/ZrPlSystemInternals.h"
#include "reporting/ZrTelemetryReporter.h"
#include "winemu/printing.h"

namespace
{

using Text = CStdStr<wchar_t>;

struct PrinterInfo {
    Text driver, location, server;
    // While this is false the texts are empty, and describe falls back on what the device's own
    // parts say.
    bool isKnown = false;
};

// The handler is part of the exception's type; getDescriptionFields reads it back to decide
// whether to pass the exception on.
template <MR_Exception::Handler handler> [[noreturn]] void fail(unsigned code, const std::wstring& what)
{
    throw MR_Exception_Type<handler>(ZrPlSystemInternals::plot_resource_handle(), code,
                                     {"get_device_info", "device_description", __LINE__, what});
}

PrinterInfo infoOf(const std::wstring& name)
{
    PrinterInfo info;
    info.isKnown = !name.empty() &&
                   WinAPIPlotUtils::getPrinterInfo(name.c_str(), &info.driver, &info.location, &info.server);
    return info;
}

// Finds the system's data for a device that prints through a printer; other devices get an empty
// result. Reads the model and family without testing them, so describe must have done so.
PrinterInfo printerOf(const MR_Meta_Capabilities& meta, int connection)
{
    const MR_Model& model = *meta.model;
    constexpr wchar_t system[] = L"System";
    // This entry stands for whichever printer is the default now, so its name is asked for at each
    // call and not read from the model.
    if (meta.number == MR_Meta_Capabilities::SystemPrinter && model.isSystemDefault &&
        pcfg::equal_no_case(model.name, system) && pcfg::equal_no_case(meta.family->name, system)) {
        // The returned buffer is owned here. Null becomes an empty name, which infoOf reports as
        // unknown.
        const std::unique_ptr<wchar_t[]> name(WinAPIPlotUtils::getDefaultSystemPrinterName());
        const PrinterInfo info = infoOf(name ? name.get() : L"");
        if (!info.isKnown) {
            zredLogNonFatalCoreErrorHelper(Message::DefaultPrinterUnknown);
            fail<MR_Exception::Error>(Message::DefaultPrinterUnknown, L"");
        }
        return info;
    }
    if (!meta.isSystemPrinter() && connection != MR_Plotter_IO_Configuration::NetworkPrinter)
        return {};
    // The model has two names for its printer; the second is tried when the system doesn't know
    // the first.
    PrinterInfo info = infoOf(model.printers[0]);
    if (!info.isKnown)
        info = infoOf(model.printers[1]);
    // An unknown network printer is no error: it goes back as unknown, and describe shows its name
    // as the server.
    if (!info.isKnown && meta.isSystemPrinter()) {
        zredLogNonFatalCoreErrorHelper(Message::PrinterUnknown);
        fail<MR_Exception::Warning>(Message::PrinterUnknown, model.printers[0]);
    }
    return info;
}

std::wstring firstOf(std::initializer_list<std::wstring> texts)
{
    for (const std::wstring& text : texts)
        if (!text.empty())
            return text;
    return {};
}

ZrPlPlotConfig::Description describe(const MR_Plot_Config* device)
{
    const auto capabilities = device_parts::capabilities(device);
    const auto configuration = device_parts::configuration(device);
    const auto meta = device_parts::meta(device);
    // The order matters, since a part is looked into after the test that it is there. The first
    // gap found is the one named in the error.
    const wchar_t* const missing = !device               ? L"m_plot_config"
                                   : !device->definition ? L"spDef"
                                   : !capabilities       ? L"spPCaps"
                                   : !capabilities->io   ? L"spIOCaps"
                                   : !configuration      ? L"spPlotter_config"
                                   : !configuration->io  ? L"spIOCfg"
                                   : !meta               ? L"spMeta"
                                   : !meta->family       ? L"spFamily"
                                   : !meta->model        ? L"spModel"
                                                         : nullptr;
    if (missing)
        fail<MR_Exception::Error>(Message::DevicePartMissing, missing);

    const MR_Plotter_IO_Configuration& io = *configuration->io;
    const PrinterInfo printer = printerOf(*meta, io.connection);
    std::wstring server = printer.server, port;
    // The port is filled in for a device that is neither a system printer nor on the network; with
    // a known printer it stays empty.
    if (!printer.isKnown && !meta->isSystemPrinter()) {
        if (io.connection == MR_Plotter_IO_Configuration::NetworkPrinter)
            server = firstOf({meta->model->printers[0], meta->model->printers[1]});
        else
            port = io.port;
    }
    // Either the device may plot to a file and is set to do so, or its local port is named
    // "FILE:".
    const bool plotsToFile = (capabilities->io->flags.get_flag(MR_Flags::MayPlotToFile) && io.plotsToFile) ||
                             (io.connection == MR_Plotter_IO_Configuration::LocalPort && port == L"FILE:");

    ZrPlPlotConfig::Description words;
    words.driver = (meta->isSystemPrinter() ? std::wstring(printer.driver) : meta->model->driver).c_str();
    // Plotting to a file outranks a place. Otherwise a device with no location or server shows its
    // port, such as "LPT1:".
    words.location = plotsToFile
                         ? rcCoreMsg(device->namesFolder ? Message::PlotsToFolder : Message::PlotsToFile)
                         : ZrString(firstOf({printer.location, server, port}).c_str());
    words.comment = device->description.c_str();
    words.port = port.c_str();
    words.server = server.c_str();
    words.meta = meta->description.c_str();
    return words;
}

} // namespace

ZrPlPlotConfig::Description ZrPlPlotConfig::getDescriptionFields() const
{
    // No device has no parts to read, so its words come from the messages before describe is
    // tried.
    if (m_data->isNone) {
        Description none;
        none.driver = rcCoreMsg(Message::NoneDevice);
        none.location = rcCoreMsg(Message::NoneDeviceLocation);
        none.comment = rcCoreMsg(Message::NoneDeviceComment);
        return none;
    }
    try {
        return describe(m_data->device.get());
    } catch (const MR_Exception& exception) {
        // Terminal errors go on to the caller. Others are reported, if the handler is still alive,
        // and the caller gets a description with the meta text at most.
        if (exception.preferredHandler() == MR_Exception::TerminalError)
            throw;
        if (const auto errors = zrplPlotConfigManagerPtr()->errorHandler().lock())
            errors->handle_error(exception);
    }
    // describe returns its words complete or throws, so nothing that it had gathered is left; the
    // meta text is fetched again.
    Description partly;
    if (const auto meta = device_parts::meta(m_data->device.get()))
        partly.meta = meta->description.c_str();
    return partly;
}
