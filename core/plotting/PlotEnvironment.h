// Where plot devices, papers and plot styles are looked for, and who answers for devices.
#pragma once

#include <memory>

#include "runtime/ZrString.h"

class MR_Error_Handler;
class MR_Thin_Plot_Config_Manager;

class PlotEnvironment
{
public:
    PlotEnvironment();
    ~PlotEnvironment();

    ZrString pc3_search() const; // folders with device files, split by ";": the user's first
    ZrString pmp_search() const; // and with papers that users made
    const std::shared_ptr<MR_Thin_Plot_Config_Manager>& plot_config_manager() const { return m_manager; }
    const std::shared_ptr<MR_Error_Handler>& error_handler() const { return m_errors; }

private:
    std::shared_ptr<MR_Error_Handler> m_errors; // tells the user
    std::shared_ptr<MR_Thin_Plot_Config_Manager> m_manager;
};

// Made when first asked for: a program that never plots looks for no device.
PlotEnvironment* get_plot_environment();
