/*
 * Lists the plot devices and style tables that can be reached, finds a device by name and opens
 * it. m_devices is merged from m_printers and m_deviceFiles when it is found empty; refreshList
 * empties these vectors, and the next request fills them again. FindPrinterName fills m_devices if
 * need be and answers with a place in it, which holds only until a refresh. The device that plots
 * nothing has place 0, and setCurrentConfig relies on that.
 */
#include "plotting/ZrPlPlotConfigManager.h"

#include <algorithm>

#include "application/host_hooks.h"
#include "application/messages.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/message_names.h"
#include "plotting/plot_files.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/file_names.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "winemu/printing.h"

namespace
{

// Messages that name the standard devices; the others aren't there.
constexpr unsigned standardNames[kStdConfigCount] = {Message::NoneDevice, Message::DefaultPrinterDevice,
                                                     Message::PdfDevice};

bool hasDefaultPrinter()
{
    const std::unique_ptr<wchar_t[]> name(WinAPIPlotUtils::getDefaultSystemPrinterName());
    return name && *name.get();
}

} // namespace

ZrPlPlotConfigManager::ZrPlPlotConfigManager() = default;
ZrPlPlotConfigManager::~ZrPlPlotConfigManager() = default;

ZrPlPlotConfigManager* zrplPlotConfigManagerPtr()
{
    static ZrPlPlotConfigManager manager;
    return &manager;
}

std::shared_ptr<MR_Thin_Plot_Config_Manager> ZrPlPlotConfigManager::thinZrDevConfMgr() const
{
    return get_plot_environment()->plot_config_manager();
}

std::weak_ptr<MR_Error_Handler> ZrPlPlotConfigManager::errorHandler() const
{
    return thinZrDevConfMgr()->errorHandler();
}

std::weak_ptr<MR_Error_Handler> ZrPlPlotConfigManager::zorvErrorHandler() const
{
    return get_plot_environment()->error_handler();
}

void ZrPlPlotConfigManager::addDevice(const wchar_t* name, DeviceType type, const wchar_t* path,
                                      const wchar_t* identifier)
{
    m_devices.emplace_back(name, path, type);
    m_devices.back().setDeviceId(identifier);
}

bool ZrPlPlotConfigManager::getDevicesList(ZrArray<ZrPlPlotConfigInfo>& list)
{
    // A failure returns before m_devices gets its first entry, so the next call tries again.
    // Printers that were already found stay in m_printers and needn't be asked for twice.
    if (m_devices.empty()) {
        const auto manager = thinZrDevConfMgr();
        // Offices that give their users device files may not want them to plot past these.
        if (prefs().HideSystemPrinters)
            refreshList(RefreshCode::Printers);
        else if (m_printers.empty() && !manager->listPrinters(m_printers, m_printerIds))
            return false;
        std::wstring folders = get_plot_environment()->pc3_search().c_str();
        if (!m_extraFolder.empty())
            folders += L";" + std::wstring(m_extraFolder.c_str());
        if (m_deviceFiles.empty() && !manager->listConfigurations(folders, m_deviceFiles))
            return false;

        // This entry comes first so that its index is 0. It also keeps m_devices from being empty
        // once the list is made.
        const wchar_t* const none = getStdConfigName(kNoneDevice);
        addDevice(none, DeviceType::Printer, none, nullptr);
        for (std::size_t i = 0; i < m_printers.size(); ++i)
            addDevice(m_printers[i].c_str(), DeviceType::Printer, m_printers[i].c_str(),
                      i < m_printerIds.size() ? m_printerIds[i].c_str() : nullptr);
        // A device file that bears the standard name of the default printer is listed only if the
        // system has a default printer.
        const bool leavesOutDefault = !hasDefaultPrinter();
        for (const std::wstring& file : m_deviceFiles) {
            const std::wstring name = fileNameOf(file);
            if (!leavesOutDefault || !pcfg::equal_no_case(name, getStdConfigName(kDefaultPrinter)))
                addDevice(name.c_str(), DeviceType::File, file.c_str(), nullptr);
        }
    }
    list = ZrArray<ZrPlPlotConfigInfo>(m_devices.begin(), m_devices.end());
    return true;
}

bool ZrPlPlotConfigManager::getStyleList(ZrArray<ZrString>& list, long kinds)
{
    ZrString folders = get_plot_environment()->sty_search();
    if (!m_styleFolder.empty())
        folders += L";" + m_styleFolder;
    // The tables found hold for one set of kinds and folders. A change in either drops them, so
    // asking for kinds 7 after kinds 1 searches the folders again.
    if (m_styleKinds != kinds || m_listedStyleFolders != folders)
        m_styles.clear();
    if (m_styles.empty() && !thinZrDevConfMgr()->listStyleTables(folders.c_str(), kinds, m_styles))
        return false;
    m_styleKinds = kinds;
    m_listedStyleFolders = folders;
    for (const std::wstring& style : m_styles)
        list.append(style.c_str());
    return true;
}

void ZrPlPlotConfigManager::setStyleFolder(const ZrString& folder)
{
    // refreshList also empties m_styleFolder, so the new folder has to be stored after the call.
    if (m_styleFolder != folder)
        refreshList(RefreshCode::Styles);
    m_styleFolder = folder;
}

void ZrPlPlotConfigManager::refreshList(RefreshCode code)
{
    // m_devices is merged from printers and files, so a refresh of either empties it too. Printers
    // leaves m_deviceFiles alone, and the next getDevicesList can reuse them.
    const auto isOneOf = [code](std::initializer_list<RefreshCode> codes) {
        return std::find(codes.begin(), codes.end(), code) != codes.end();
    };
    using enum RefreshCode;
    if (isOneOf({All, Devices, Printers, DeviceFiles}))
        m_devices.clear();
    if (isOneOf({All, Devices, Printers})) {
        m_printers.clear();
        m_printerIds.clear();
    }
    if (isOneOf({All, Devices, DeviceFiles}))
        m_deviceFiles.clear();
    if (isOneOf({All, Styles})) {
        m_styles.clear();
        m_styleFolder = {};
    }
}

int ZrPlPlotConfigManager::FindPrinterName(const wchar_t* name)
{
    if (!name)
        return -1;
    if (m_devices.empty()) {
        if (zredIsInBackgroundMode()) // nobody has set folders there: the device's own one counts
            m_extraFolder = zr::folderOf(name);
        ZrArray<ZrPlPlotConfigInfo> all;
        getDevicesList(all);
        // The folder counts only while the list is made; files found there stay listed until a
        // refresh.
        m_extraFolder = {};
    }
    const auto find = [&](auto test) {
        const auto found = std::find_if(m_devices.begin(), m_devices.end(), test);
        return found == m_devices.end() ? -1 : static_cast<int>(found - m_devices.begin());
    };
    const auto isSame = [](const wchar_t* text, const std::wstring& wanted) {
        return text && pcfg::equal_no_case(text, wanted);
    };
    // Name, path and identifier are tried on the whole list before bare file names are. So
    // /old/a.pc3 still finds a listed /new/a.pc3, but only when nothing matches it in full.
    const int index = find([&](const ZrPlPlotConfigInfo& device) {
        return isSame(device.deviceName(), name) || isSame(device.fullPath(), name) ||
               isSame(device.deviceId(), name);
    });
    return index >= 0 ? index : find([&](const ZrPlPlotConfigInfo& device) {
        return isSame(device.deviceName(), fileNameOf(name));
    });
}

Zorv::ErrorStatus ZrPlPlotConfigManager::getCurrentConfig(std::unique_ptr<ZrPlPlotConfig>& config)
{
    // Emptied first, so the failures below leave the caller without a device.
    config.reset();
    const auto manager = thinZrDevConfMgr();
    const std::wstring& name = manager->currentName();
    if (!manager->currentConfig() || name.empty())
        return Zorv::eNull;
    const int index = FindPrinterName(name.c_str());
    // An unlisted device file must exist and then counts as File; other unlisted names stay
    // NameOnly. A File /plot/a.pc3 is shown as a.pc3, but keeps its whole path.
    DeviceType type = DeviceType::NameOnly;
    if (index >= 0)
        type = m_devices[static_cast<std::size_t>(index)].deviceType();
    else if (isDeviceFile(name)) {
        if (!CShlwapi::PathFileExists(name))
            return PlotStatus::DeviceFileMissing;
        type = DeviceType::File;
    }
    const std::wstring shown = type == DeviceType::File ? fileNameOf(name) : name;
    config = CreateZrPlPlotConfig(manager->currentConfig(), shown.c_str(), name.c_str(), type);
    return Zorv::eOk;
}

// The first that exists: as given, as listed, along the folders of devices.
ZrString ZrPlPlotConfigManager::pathOfFile(const wchar_t* name, int index) const
{
    if (CShlwapi::PathFileExists(name))
        return name;
    // A negative index arrives here as 0, but setCurrentConfig has then already found that the
    // name exists, so the test above returns first.
    if (const wchar_t* const listed = m_devices[static_cast<std::size_t>(index)].fullPath();
        listed && CShlwapi::PathFileExists(listed))
        return listed;
    const std::wstring folders = get_plot_environment()->pc3_search().c_str();
    std::wstring path;
    // The <= lets an only folder or the last one through without a semicolon behind it. With
    // folders /a/;/b and the name x.pc3 this tries /a/x.pc3, then /b/x.pc3; then at is 7, past the
    // size 6, and the loop ends.
    for (std::size_t at = 0; at <= folders.size();) {
        const auto end = std::min(folders.find(L';', at), folders.size());
        path = folders.substr(at, end - at);
        path.erase(path.find_last_not_of(L'/') + 1);
        path += L"/" + fileNameOf(name);
        if (CShlwapi::PathFileExists(path))
            break;
        at = end + 1;
    }
    // If no folder has the file, this is the path in the last folder, and openFile gets that.
    return path.c_str();
}

Zorv::ErrorStatus ZrPlPlotConfigManager::setCurrentConfig(std::unique_ptr<ZrPlPlotConfig>& config,
                                                          const wchar_t* name)
{
    int index = FindPrinterName(name);
    if (index < 0 && name && !isDeviceFile(name)) { // a printer that was off may be back
        refreshList(RefreshCode::Printers);
        index = FindPrinterName(name);
    }
    // A null name has index -1, so the comparison isn't reached with it. The device that plots
    // nothing is made without a plot configuration.
    if (index == 0 && pcfg::equal_no_case(name, getStdConfigName(kNoneDevice))) {
        config = CreateZrPlPlotConfig(nullptr, name, name, DeviceType::Printer);
        return Zorv::eOk;
    }
    if (!name)
        return Zorv::eBadArgument;
    const bool isFile = isDeviceFile(name);
    // A device file may be unlisted as long as it exists, but a printer has to be listed. A
    // missing device file also empties config, while an unknown printer leaves it as it was.
    if (index < 0 && !(isFile && CShlwapi::PathFileExists(name))) {
        if (isFile)
            config.reset();
        return isFile ? PlotStatus::DeviceFileMissing : Zorv::eBadArgument;
    }
    const ZrString path = isFile ? pathOfFile(name, std::max(index, 0)) : ZrString(name);
    const auto manager = thinZrDevConfMgr();
    MR_Thin_Plot_Config_Manager::Config device;
    try {
        device = isFile ? manager->openFile(path.c_str()) : manager->openPrinter(path.c_str());
    } catch (const MR_Exception& exception) {
        // The handler of devices gets the exception itself; the caller gets just a status, and
        // config keeps its former device.
        if (const auto& errors = manager->errorHandler())
            errors->handle_error(exception);
        return PlotStatus::DeviceFailed;
    }
    if (!device)
        return Zorv::eNull;
    const std::wstring shown = isFile ? fileNameOf(path.c_str()) : std::wstring(name);
    config = CreateZrPlPlotConfig(device, shown.c_str(), path.c_str(),
                                  isFile ? DeviceType::File : DeviceType::Printer);
    return Zorv::eOk;
}

const wchar_t* ZrPlPlotConfigManager::getStdConfigName(int which)
{
    // The range test guards both m_standardNames and standardNames, which have kStdConfigCount
    // entries each.
    if (which < 0 || which >= kStdConfigCount)
        return L"";
    ZrString& name = m_standardNames[which];
    if (name.empty())
        name = rcCoreMsg(standardNames[which]);
    return name.c_str();
}
