// The frame of all setters, and the choice of a device.
#include "plotting/ZrPlotSetValidator.h"

#include <algorithm>

#include "application/messages.h"
#include "database/ZrDbImpPlotSettings.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/message_names.h"
#include "plotting/paper_orientation.h"
#include "plotting/plot_files.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlSystemInternals.h"
#include "viewports/paper_geometry.h"

using Status = Zorv::ErrorStatus;
using Base = ZrDbPlotSettingsValidator;

// Constructor and destructor are defined here because m_device is a unique_ptr to a class that the
// header merely declares; destroying it needs the full type.
ZrPlotSetValidator::ZrPlotSetValidator() = default;
ZrPlotSetValidator::~ZrPlotSetValidator() = default;

// Settings that were never set up get a device and a paper first, so that there is something to fit to.
Status ZrPlotSetValidator::checked(Settings* settings, const Step& store, const Step& change)
{
    if (!settings)
        return Zorv::eBadArgument;
    if (!settings->isWriteEnabled())
        return Zorv::eNotForWrite;
    if (!m_validates)
        return store();
    if (plotSetupIsUninitialized(settings))
        setDefaultPlotConfig(settings);
    return change();
}

bool ZrPlotSetValidator::plotSetupIsUninitialized(const Settings* settings) const
{
    // While m_isSettingDefault is on, settings without a paper count as set up. Setters that run
    // meanwhile therefore don't call setDefaultPlotConfig() from checked() again.
    return !settings || (!hasPaper(*settings) && !m_isSettingDefault);
}

// Devices

bool ZrPlotSetValidator::setupDevices(bool refresh, RefreshCode code)
{
    ZrPlPlotConfigManager& manager = *zrplPlotConfigManagerPtr();
    if (refresh) {
        // Drops the texts that plotDeviceList() gave out, as those belong to the entries of this
        // list.
        m_devices.clear();
        manager.refreshList(code);
    }
    // A filled list is reused. An empty one is asked for again at the next call, even without a
    // refresh. The papers without a device are set up here just once, while there are none.
    if (m_devices.empty()) {
        ZrArray<ZrPlPlotConfigInfo> devices;
        if (manager.getDevicesList(devices))
            m_devices.assign(devices.begin(), devices.end());
        if (m_noneMedia.empty())
            setupNoneMedia();
    }
    return !m_devices.empty();
}

void ZrPlotSetValidator::refreshLists(Settings* settings, RefreshCode code)
{
    if (code < RefreshCode::All || code > RefreshCode::DeviceFiles)
        return;
    if (code != RefreshCode::Styles) {
        // All stands for devices and styles together; the devices are renewed as Devices here and
        // the styles at the end.
        setupDevices(true, code == RefreshCode::All ? RefreshCode::Devices : code);
        if (settings) {
            const ZrString device = settings->getPlotCfgName(), media = settings->getCanonicalMediaName();
            // Settings open for writing get their device and paper selected anew. Others stay
            // untouched, and only the validator's own list of papers follows them.
            if (settings->isWriteEnabled())
                selectDevice(*settings, device.c_str(), media.c_str());
            else
                listMediaOf(*settings, device.c_str(), media.c_str());
        }
    }
    if (code == RefreshCode::All || code == RefreshCode::Styles)
        setupStyles(true);
}

Status ZrPlotSetValidator::plotDeviceList(ZrArray<const wchar_t*>& devices)
{
    if (!setupDevices(false, RefreshCode::Devices))
        return Zorv::eBadArgument;
    for (const ZrPlPlotConfigInfo& device : m_devices)
        devices.append(device.deviceName());
    return Zorv::eOk;
}

bool ZrPlotSetValidator::justTheNoneDevice()
{
    setupDevices(false, RefreshCode::Devices);
    // Counts entries without a look at their names: an empty list gives true, too.
    return m_devices.size() < 2;
}

// A device file is known by its own name alone, too: drawings travel, folders don't.
int ZrPlotSetValidator::findDevice(const wchar_t* name)
{
    if (!name || !*name || !setupDevices(false, RefreshCode::Devices))
        return -1;
    const auto find = [&](auto test) {
        const auto found = std::find_if(m_devices.begin(), m_devices.end(), test);
        return found == m_devices.end() ? -1 : static_cast<int>(found - m_devices.begin());
    };
    const auto isNamed = [name](const wchar_t* text) { return text && pcfg::equal_no_case(text, name); };
    const int exact = find([&](const ZrPlPlotConfigInfo& device) {
        return isNamed(device.deviceName()) || isNamed(device.fullPath()) || isNamed(device.deviceId());
    });
    // The second search runs only when no entry matches in full, so an exact match further down
    // wins over a mere file name further up. For example "/old/A4.pc3" finds the device file
    // "/plotters/a4.pc3", if no entry has the whole path.
    return exact >= 0 ? exact : find([&](const ZrPlPlotConfigInfo& device) {
        return device.deviceType() == DeviceType::File &&
               pcfg::equal_no_case(fileNameOf(device.fullPath()), fileNameOf(name));
    });
}

bool ZrPlotSetValidator::isNoneDevice(const wchar_t* device) const
{
    return device && pcfg::equal_no_case(device, rcCoreMsg(Message::NoneDevice).c_str());
}

Status ZrPlotSetValidator::getPrinterName(const wchar_t* name, const wchar_t*& device, DeviceType& type)
{
    const int index = findDevice(name);
    // Both results are set before the check, so a caller gets null and NotSet when the name is
    // unknown. Otherwise the text belongs to m_devices and lasts until that entry goes.
    device = nullptr;
    type = DeviceType::NotSet;
    if (index < 0)
        return Zorv::eBadArgument;
    const ZrPlPlotConfigInfo& found = m_devices[static_cast<std::size_t>(index)];
    type = found.deviceType();
    device = type == DeviceType::Printer ? found.deviceName() : found.fullPath();
    return Zorv::eOk;
}

// The papers of a device, without a change to the settings. False: it is not there, or doesn't load.
bool ZrPlotSetValidator::listMediaOf(const Settings& settings, const wchar_t* name, const wchar_t* media)
{
    const int index = findDevice(name);
    if (index < 0)
        return false;
    // The device that plots nothing is recognised by its place, the first in the list, and counts
    // as such only while it is allowed. The empty m_device is what tells selectDevice() about it
    // afterwards.
    if (m_allowsNone && index == 0) {
        listNoneMedia(settings, media);
        m_device.reset();
        return true;
    }

    const ZrPlPlotConfigInfo& wanted = m_devices[static_cast<std::size_t>(index)];
    std::unique_ptr<ZrPlPlotConfig> device;
    {
        // Errors reach the user only when the command line is served and no dialog is; in the
        // other cases they go to the log.
        const QuietDeviceErrors quiet(m_servesDialog || !m_servesCommandLine);
        if (zrplPlotConfigManagerPtr()->setCurrentConfig(device, wanted.fullPath()) != Zorv::eOk) {
            // A device file that doesn't load leaves the list, so later searches don't try it
            // again. Devices of other types stay and can be tried once more. The reference wanted
            // must not be used after the erase.
            if (wanted.deviceType() == DeviceType::File)
                m_devices.erase(m_devices.begin() + index); // until the lists are refreshed
            return false;
        }
    }
    // Replaced only after loading has worked: a failure above leaves the former device and its
    // papers in place.
    m_device = std::move(device);
    m_media.clear();
    ZrArray<ZrString> names;
    m_device->getCanonicalMediaNameList(names);
    for (const ZrString& canonical : names) {
        ZrString local;
        m_device->getLocalMediaName(canonical.c_str(), local);
        m_media.push_back(
            std::make_unique<BoundsObj>(canonical.c_str(), local.c_str(), m_device->plotConfig()));
    }
    return true;
}

// With a paper. Without a name the old one stays as much as it can.
bool ZrPlotSetValidator::selectDevice(Settings& settings, const wchar_t* name, const wchar_t* media)
{
    if (!listMediaOf(settings, name, media))
        return false;
    // A paper asked for by name is taken or refused as it is; the search for a near one and the
    // turn below are for calls without a name.
    if (media && *media)
        return selectMedia(settings, media);
    if (!m_device)
        return selectMedia(settings, rcCoreMsg(Message::NoneDeviceMedia).c_str());
    // The nearest paper and the old orientation must be found before selectMedia(), which puts
    // another paper into the settings.
    const IBoundsObj* const nearest = nearestMedia(settings);
    const bool hadPaper = hasPaper(settings), wasLandscape = isLandscape(settings);
    if (!selectMedia(settings,
                     nearest ? nearest->getCanName().c_str() : m_device->defaultMediaName().c_str()))
        return false;
    // If the old paper was lying and the new one stands, or the reverse, the plot is turned by a
    // quarter to make up for it. Settings that had no paper have no orientation to keep.
    if (hadPaper && isLandscape(settings) != wasLandscape) // printers have their papers standing
        setPlotRotation(&settings, turnedByQuarter(settings));
    return true;
}

static bool isNameOf(const ZrPlPlotConfig& device, const wchar_t* name)
{
    // The last test lets a path match a device whose name is just the file name at its end.
    return pcfg::equal_no_case(device.deviceName(), name) || pcfg::equal_no_case(device.fullPath(), name) ||
           pcfg::equal_no_case(device.deviceName(), fileNameOf(name));
}

// Writes only if the name is that of the none device or of the one loaded now. With any other name
// the description in the settings stays, which can happen when validation is off and no device was
// loaded for this call.
void ZrPlotSetValidator::describeDevice(Settings& settings, const wchar_t* device) const
{
    if (isNoneDevice(device)) {
        const ZrString name = rcCoreMsg(Message::NoneDevice);
        settings.impSettings()->setDeviceData(name.c_str(), name.c_str(),
                                              rcCoreMsg(Message::NoneDeviceLocation).c_str(),
                                              rcCoreMsg(Message::NoneDeviceComment).c_str());
    } else if (m_device && isNameOf(*m_device, device)) {
        const auto words = m_device->getDescriptionFields();
        settings.impSettings()->setDeviceData(device, words.driver.c_str(), words.location.c_str(),
                                              words.comment.c_str());
    }
}

Status ZrPlotSetValidator::setPlotCfgName(Settings* settings, const wchar_t* device, const wchar_t* media)
{
    if (!device || !*device)
        return Zorv::eBadArgument;
    const auto store = [&] {
        // An empty paper name is passed on as null, the same as none given.
        const Status status = Base::setPlotCfgName(settings, device, media && *media ? media : nullptr);
        if (status == Zorv::eOk)
            describeDevice(*settings, device);
        return status;
    };
    // With validation the device is selected first and its name stored last. A device that can't
    // be selected thus returns before its name is written, and describeDevice() finds the new one
    // in m_device.
    return checked(settings, store, [&] {
        if (!selectDevice(*settings, device, media))
            return Zorv::eBadArgument;
        settings->impSettings()->setUpdatePaper(true);
        return store();
    });
}
