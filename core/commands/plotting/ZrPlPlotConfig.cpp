/*
 * Describes one plot device to the plot classes: its name, path and type, its configuration, and
 * the papers it offers. The papers are fetched when first asked for and kept in Data;
 * getCanonicalMediaNameList, getLocalMediaName and getMediaBounds all work from that list until
 * refreshMediaNameList empties it. Other answers are read from the device's configuration at each
 * call, with a fallback where a part of it is absent.
 */
#include "plotting/ZrPlPlotConfig.h"

#include <cwchar>
#include <utility>

#include "application/messages.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/message_names.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/private/plot_config_data.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(ZrPlPlotConfig, L"ZrPlObject", nullptr)

ZrPlPlotConfig::ZrPlPlotConfig(const wchar_t* deviceName, const wchar_t* fullPath, DeviceType type,
                               std::shared_ptr<MR_Plot_Config> device)
    : m_data(std::make_unique<Data>())
{
    m_data->name = deviceName;
    m_data->path = fullPath;
    m_data->type = type;
    m_data->device = std::move(device);
    // The name is compared with the translated one, ignoring case. fillMedia relies on this flag
    // to offer the papers for plotting without a device.
    m_data->isNone = pcfg::equal_no_case(deviceName, rcCoreMsg(Message::NoneDevice).c_str());
}

ZrPlPlotConfig::ZrPlPlotConfig(const ZrPlPlotConfig& other) : ZrPlObject(), m_data(std::make_unique<Data>())
{
    // Data is new at this point, so copyFrom keeps its initial wanted and converted, not those of
    // the source. The device is shared, not duplicated: both objects point to the same
    // MR_Plot_Config.
    copyFrom(&other);
}

// Defaulted here, since unique_ptr can delete Data only where that type is complete.
ZrPlPlotConfig::~ZrPlPlotConfig() = default;

std::unique_ptr<ZrPlPlotConfig> CreateZrPlPlotConfig(std::shared_ptr<MR_Plot_Config> device,
                                                     const wchar_t* deviceName, const wchar_t* fullPath,
                                                     DeviceType type)
{
    return std::make_unique<ZrPlPlotConfig>(deviceName, fullPath, type, std::move(device));
}

// The last search is this one's own.
Zorv::ErrorStatus ZrPlPlotConfig::copyFrom(const ZrRxObject* other)
{
    const ZrPlPlotConfig* const config = cast(other);
    // An object of another class is turned down before anything has changed.
    if (!config)
        return Zorv::eWrongKind;
    // The assignment overwrites all of Data, so these two are set aside first and put back
    // afterwards.
    const WantedPaper wanted = m_data->wanted, converted = m_data->converted;
    *m_data = *config->m_data;
    m_data->wanted = wanted;
    m_data->converted = converted;
    return Zorv::eOk;
}

const wchar_t* ZrPlPlotConfig::deviceName() const
{
    return m_data->name.c_str();
}

const wchar_t* ZrPlPlotConfig::fullPath() const
{
    return m_data->path.c_str();
}

DeviceType ZrPlPlotConfig::deviceType() const
{
    return m_data->type;
}

// The reference points into this object and follows a later copyFrom; whoever needs the device
// longer must copy the shared_ptr.
const std::shared_ptr<MR_Plot_Config>& ZrPlPlotConfig::plotConfig() const
{
    return m_data->device;
}

MatchWeights& ZrPlPlotConfig::matchWeights()
{
    return m_data->weights;
}

unsigned ZrPlPlotConfig::maxDeviceDPI() const
{
    const auto configuration = device_parts::configuration(m_data->device.get());
    const auto resolution = configuration ? configuration->resolution : nullptr;
    // Zero means that the resolution is unknown, as any link of the chain may be absent.
    return resolution && resolution->settings ? static_cast<unsigned>(resolution->settings->largestResolution)
                                              : 0;
}

int ZrPlPlotConfig::customNumber(const wchar_t* name, int otherwise) const
{
    const auto configuration = device_parts::configuration(m_data->device.get());
    const std::wstring* const text =
        configuration && configuration->custom ? configuration->custom->find(name) : nullptr;
    wchar_t* end = nullptr;
    // Base 0 lets the prefix choose: "16" and "0x10" both give 16, while "010" gives 8.
    const long number = text ? std::wcstol(text->c_str(), &end, 0) : 0;
    // The whole text must be a number: "12mm" stops at the m and yields otherwise, as does an
    // empty text. The range check matters where long is wider than int; there 5000000000 yields
    // otherwise instead of a cut value. Testing text first also keeps end from being read while it
    // is null.
    return text && !text->empty() && !*end && std::in_range<int>(number) ? static_cast<int>(number)
                                                                         : otherwise;
}

bool ZrPlPlotConfig::saveToPC3(const wchar_t* path) const
{
    return path && *path && m_data->device &&
           get_plot_environment()->plot_config_manager()->save(*m_data->device, path);
}

// Papers

void ZrPlPlotConfig::Data::fillMedia()
{
    // An empty list stands for "not fetched yet", so a device without papers is asked again at
    // each call.
    if (!media.empty())
        return;
    if (isNone)
        for (const NoneMediaInfo& info : noneDeviceMedia())
            media.push_back(std::make_shared<NoneMediaBoundsObj>(info));
    std::vector<MR_Media_Names> names;
    // Each paper holds a share of the device. If the names can't be had, the list just stays as it
    // is.
    if (device && get_plot_environment()->plot_config_manager()->mediaNames(*device, names))
        for (const MR_Media_Names& name : names)
            media.push_back(std::make_shared<BoundsObj>(name.canonical.c_str(), name.local.c_str(), device));
}

// The first match wins, ignoring case; a null or empty name matches nothing. The pointer belongs
// to the list, so it mustn't be kept beyond a refreshMediaNameList or copyFrom.
const IBoundsObj* ZrPlPlotConfig::Data::find(const wchar_t* canonical)
{
    fillMedia();
    for (const auto& paper : media)
        if (canonical && *canonical && pcfg::equal_no_case(paper->getCanName().c_str(), canonical))
            return paper.get();
    return nullptr;
}

void ZrPlPlotConfig::getCanonicalMediaNameList(ZrArray<ZrString>& list)
{
    m_data->fillMedia();
    // Appends to what the caller's list already holds.
    for (const auto& paper : m_data->media)
        list.append(paper->getCanName());
}

Zorv::ErrorStatus ZrPlPlotConfig::getLocalMediaName(const wchar_t* canonical, ZrString& local)
{
    const IBoundsObj* const paper = m_data->find(canonical);
    // On failure the caller's text is emptied, whereas getMediaBounds leaves its outputs
    // untouched.
    local = paper ? paper->getLocalName() : ZrString();
    return paper ? Zorv::eOk : Zorv::eKeyNotFound;
}

bool ZrPlPlotConfig::getMediaBounds(const wchar_t* canonical, ZrGePoint2d& size, ZrGeBoundBlock2d& printable)
{
    const IBoundsObj* const paper = m_data->find(canonical);
    if (!paper)
        return false;
    const MR_Float_XY sheet = paper->getBounds();
    const MR_Float_Rectangle area = paper->getPrintable();
    size = {sheet.x, sheet.y};
    printable.set(ZrGePoint2d(area.xmin, area.ymin), ZrGePoint2d(area.xmax, area.ymax));
    return true;
}

void ZrPlPlotConfig::refreshMediaNameList()
{
    // Only empties the list; the next question about papers fetches them anew.
    m_data->media.clear();
}

ZrString ZrPlPlotConfig::defaultMediaName() const
{
    return m_data->device
               ? ZrString(
                     get_plot_environment()->plot_config_manager()->defaultMedia(*m_data->device).c_str())
               : ZrString();
}

ZrString ZrPlPlotConfig::PMPPath() const
{
    const auto model = device_parts::model(m_data->device.get());
    return model ? ZrString(model->path.c_str()) : ZrString();
}

void ZrPlPlotConfig::setPMPPath(const wchar_t* path)
{
    // Null is stored as an empty path. Without a model the call has no effect.
    if (const auto model = device_parts::model(m_data->device.get()))
        model->path = path ? path : L"";
}
