// What an opened plot device holds.
#pragma once

#include "plotters/config/MR_Plot_Config.h"
#include "plotting/ZrPlPlotConfig.h"

struct ZrPlPlotConfig::Data {
    struct FileOutput { // read once; the state alone may change
        bool isRead = false;
        bool isOn = false;
        PlotToFileCapability capability = PlotToFileCapability::Never;
        std::wstring extension = L".plt";
    };

    ZrString name, path;
    DeviceType type = DeviceType::Printer;
    std::shared_ptr<MR_Plot_Config> device;
    bool isNone = false;
    std::vector<std::shared_ptr<IBoundsObj>> media; // made when first asked for
    MatchWeights weights;
    WantedPaper wanted, converted; // of the last search; the same in the other unit
    FileOutput output;

    void fillMedia();
    const IBoundsObj* find(const wchar_t* canonical);
    Zorv::ErrorStatus readOutput();
};

// Parts of a device. Walks as far as there are any: the names of those that are missing go into errors.
namespace device_parts
{
inline std::shared_ptr<MR_Plotter_Configuration> configuration(const MR_Plot_Config* device)
{
    return device && device->definition ? device->definition->configuration : nullptr;
}
inline std::shared_ptr<MR_Plotter_Capabilities> capabilities(const MR_Plot_Config* device)
{
    return device && device->definition ? device->definition->capabilities : nullptr;
}
inline std::shared_ptr<MR_Meta_Capabilities> meta(const MR_Plot_Config* device)
{
    return device && device->definition ? device->definition->meta : nullptr;
}
inline std::shared_ptr<MR_Model> model(const MR_Plot_Config* device)
{
    const auto its = meta(device);
    return its ? its->model : nullptr;
}
inline std::shared_ptr<MR_Media_Capabilities> media(const MR_Plot_Config* device)
{
    const auto its = capabilities(device);
    return its ? its->media : nullptr;
}
} // namespace device_parts
