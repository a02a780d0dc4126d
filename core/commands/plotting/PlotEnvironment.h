// Where plot devices, papers and plot styles are looked for, and who answers for devices.
#pragma once

#include <memory>

#include "runtime/ZrString.h"

class MR_Error_Handler;
class MR_Thin_Plot_Config_Manager;
class ZorvPlotHostAppServices;

class PlotEnvironment
{
public:
    PlotEnvironment();
    ~PlotEnvironment();

    ZrString pc3_search() const;    // folders with device files, split by ";": the user's first
    ZrString pmp_search() const;    // and with papers that users made
    ZrString sty_search() const;    // and with plot styles
    ZrString log_file_path() const; // names of logs are put behind it as they are

    // Devices by name: for new settings, of the last plot, edited last. Where the profile names none: the
    // system's printer, else the last of the device files.
    ZrString default_config_name();
    ZrString last_used_config_name();
    ZrString last_configured_device();
    void set_default_config_name(const ZrString& name);
    void set_last_used_config_name(const ZrString& name);
    void set_last_configured_device(const ZrString& name);

    const std::shared_ptr<MR_Thin_Plot_Config_Manager>& plot_config_manager() const { return m_manager; }
    const std::shared_ptr<MR_Error_Handler>& error_handler() const { return m_errors; }
    ZorvPlotHostAppServices& host_services() { return *m_services; }

private:
    ZrString fallbackDevice() const;
    ZrString named(ZrString& preference) const;

    std::shared_ptr<MR_Error_Handler> m_errors; // tells the user
    std::shared_ptr<MR_Thin_Plot_Config_Manager> m_manager;
    std::unique_ptr<ZorvPlotHostAppServices> m_services;
};

// Made when first asked for: a program that never plots looks for no device.
PlotEnvironment* get_plot_environment();
void kill_plot_environment(); // with the log of the session; whoever asks again gets a new one
