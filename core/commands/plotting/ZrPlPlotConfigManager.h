// Which plot devices and plot style tables there are. Lists are made when first asked for, and kept until
// somebody refreshes them: devices may be far away.
#pragma once

#include <memory>
#include <vector>

#include "plotting/ZrPlPlotConfigInfo.h"
#include "runtime/ZrArray.h"

class MR_Error_Handler;
class MR_Thin_Plot_Config_Manager;
class ZrPlPlotConfig;

enum class RefreshCode : int { All = 0, Devices = 1, Styles = 2, Printers = 3, DeviceFiles = 4 };

// Standard devices by number. The first plots nothing.
enum StdConfigs : int { kNoneDevice = 0, kDefaultPrinter = 1, kPdfDevice = 2, kStdConfigCount = 15 };

class ZrPlPlotConfigManager
{
public:
    ZrPlPlotConfigManager();
    virtual ~ZrPlPlotConfigManager();

    virtual bool getDevicesList(ZrArray<ZrPlPlotConfigInfo>& list); // false: the lists can't be had
    // Names are added to the list. Kinds 7: all.
    virtual bool getStyleList(ZrArray<ZrString>& list, long kinds);
    virtual void refreshList(RefreshCode code);
    // The caller owns the device.
    virtual Zorv::ErrorStatus getCurrentConfig(std::unique_ptr<ZrPlPlotConfig>& config);
    // By name, path, identifier or file name. Nothing is changed when there is no such device.
    virtual Zorv::ErrorStatus setCurrentConfig(std::unique_ptr<ZrPlPlotConfig>& config, const wchar_t* name);
    virtual const wchar_t* getStdConfigName(int which); // empty for other numbers; kept as long as this lives

    int FindPrinterName(const wchar_t* name);    // place in the list of devices, or -1
    void setStyleFolder(const ZrString& folder); // of the drawing: its tables count after the user's
    std::shared_ptr<MR_Thin_Plot_Config_Manager> thinZrDevConfMgr() const;
    std::weak_ptr<MR_Error_Handler> errorHandler() const;     // of devices
    std::weak_ptr<MR_Error_Handler> zorvErrorHandler() const; // of the program

private:
    void addDevice(const wchar_t* name, DeviceType type, const wchar_t* path, const wchar_t* identifier);
    ZrString pathOfFile(const wchar_t* name, int index) const;

    ZrString m_standardNames[kStdConfigCount];
    std::vector<ZrPlPlotConfigInfo> m_devices;
    std::vector<std::wstring> m_printers, m_printerIds, m_deviceFiles, m_styles;
    long m_styleKinds = -1;
    ZrString m_extraFolder, m_styleFolder, m_listedStyleFolders;
};

ZrPlPlotConfigManager* zrplPlotConfigManagerPtr(); // the only one
