// What settings get that were never set up: the last plot's, the user's device, or a sheet without a device.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpPlotSettings.h"
#include "layouts/plot_services.h"
#include "plotting/media.h"
#include "plotting/message_names.h"
#include "plotting/plot_files.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlotSetValidator.h"
#include "plotting/ZrPlPlotConfig.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/paper_geometry.h"

using Status = Zorv::ErrorStatus;
using Settings = ZrDbPlotSettings;

namespace
{

constexpr wchar_t isoA4[] = L"ISO_A4_(210.00_x_297.00_MM)";

// Sheets lie across on screens.
void turnIfUpright(ZrPlotSetValidator& validator, Settings& settings)
{
    double width = 0, height = 0;
    settings.getPlotPaperSize(width, height);
    if (height >= width)
        validator.setPlotRotation(&settings, Settings::kQuarterTurn);
    validator.setZoomToPaperOnUpdate(&settings, true);
}

class FlagScope
{
public:
    explicit FlagScope(bool& flag) : m_flag(flag), m_before(std::exchange(flag, true)) {}
    ~FlagScope() { m_flag = m_before; }
    FlagScope(const FlagScope&) = delete;
    FlagScope& operator=(const FlagScope&) = delete;

private:
    bool& m_flag;
    const bool m_before;
};

} // namespace

Status ZrPlotSetValidator::setDefaultPlotConfig(Settings* settings)
{
    if (!settings)
        return Zorv::eBadArgument;
    if (!settings->isWriteEnabled())
        return Zorv::eNotForWrite;
    const FlagScope settingDefault(m_isSettingDefault);
    settings->impSettings()->setInitializing(true);
    settings->setPlotTransparency(true); // as it is seen
    PlotEnvironment& user = *get_plot_environment();
    const bool isLikeLast = prefs().UseMRUConfig;
    ZrString device = settings->getPlotCfgName();
    if (isLikeLast && !user.last_used_config_name().empty())
        device = user.last_used_config_name();
    else if (device.empty())
        device = user.default_config_name();
    setupStyles(false);
    const int index = setupDevices(true, RefreshCode::Devices) ? findDevice(device.c_str()) : -1;
    if (index < 0 || (m_allowsNone && index == 0))
        setNoneDeviceDefaults(settings);
    else if (!isLikeLast || !useLastPlot(*settings))
        useDevice(*settings, device);
    return Zorv::eOk;
}

void ZrPlotSetValidator::setNoneDeviceDefaults(Settings* settings)
{
    const ZrString media =
        m_isSettingDefault && isMetricDrawing() ? ZrString(isoA4) : rcCoreMsg(Message::NoneDeviceMedia);
    setPlotCfgName(settings, rcCoreMsg(Message::NoneDevice).c_str(), media.c_str());
    turnIfUpright(*this, *settings);
}

// A drawing in metres isn't plotted on a sheet in inches because the device begins with one.
static ZrString firstMediaOf(ZrPlPlotConfig& device, const Settings& settings)
{
    const ZrString media = device.defaultMediaName();
    double width = 0, height = 0;
    settings.getPlotPaperSize(width, height);
    const bool isNew = width == 0 && height == 0;
    const auto group = BoundsObj(media.c_str(), L"", device.plotConfig()).getGroup();
    if (media.empty() || !isNew || !isMetricDrawing() || getPlotPaperUnits(group) != Settings::kInches)
        return media;
    constexpr unsigned unitsCountMost = 500;
    device.matchWeights().mediaGroup = unitsCountMost;
    const int resolution = getSysVarInt(L"RASTERDPI");
    MatchedPaper metric;
    return device.matchMediaSize({210, 297, 195, 257, Settings::kMillimetres, false, resolution}, isoA4,
                                 metric)
               ? metric.canonical
               : media;
}

// A printer that isn't there, and a device without papers, are no default for the next time either.
void ZrPlotSetValidator::useDevice(Settings& settings, const ZrString& name)
{
    std::unique_ptr<ZrPlPlotConfig> device;
    const bool isThere = zrplPlotConfigManagerPtr()->setCurrentConfig(device, name.c_str()) == Zorv::eOk;
    const ZrString media = isThere ? firstMediaOf(*device, settings) : ZrString();
    if (media.empty()) {
        if (isThere || !isDeviceFile(name.c_str()))
            prefs().DefaultConfig = rcCoreMsg(Message::NoneDevice);
        return setNoneDeviceDefaults(&settings);
    }
    setPlotCfgName(&settings, name.c_str(), media.c_str());
    turnIfUpright(*this, settings);
}

// An empty drawing has no extents to plot.
static Settings::PlotType typeLike(const Settings& last, const Settings& settings)
{
    if (last.plotType() != Settings::kExtents || ZorvPlotInternalServices::instance()->existExtents(settings))
        return last.plotType();
    return settings.modelType() ? Settings::kDisplay : Settings::kLayout;
}

// False at the first thing that doesn't fit this drawing.
bool ZrPlotSetValidator::useLastPlot(Settings& settings)
{
    ZrPlotSettingsManager& manager = *ZrPlotSettingsManager::getInstance();
    const Settings* const last =
        settings.modelType() ? &manager.getPreviousModelPlot() : &manager.getPreviousLayoutPlot();
    if (last->getPlotCfgName().empty() || last->getCanonicalMediaName().empty())
        return false;
    const auto isDone = [](Status status) { return status == Zorv::eOk; };
    double window[4], numerator = 1, denominator = 1, x = 0, y = 0;
    last->getPlotWindowArea(window[0], window[1], window[2], window[3]);
    last->getCustomPrintScale(numerator, denominator);
    last->getPlotOrigin(x, y);
    const bool isCopied =
        isDone(setPlotCfgName(&settings, last->getPlotCfgName().c_str(),
                              last->getCanonicalMediaName().c_str())) &&
        isDone(setPlotWindowArea(&settings, window[0], window[1], window[2], window[3])) &&
        (last->getPlotViewName().empty() ||
         isDone(setPlotViewName(&settings, last->getPlotViewName().c_str()))) &&
        isDone(setPlotType(&settings, typeLike(*last, settings))) &&
        isDone(setPlotPaperUnits(&settings, last->plotPaperUnits())) &&
        isDone(last->useStandardScale() ? setStdScaleType(&settings, last->stdScaleType())
                                        : setCustomPrintScale(&settings, numerator, denominator)) &&
        (last->getCurrentStyleSheet().empty() ||
         isDone(setCurrentStyleSheet(&settings, last->getCurrentStyleSheet().c_str()))) &&
        isDone(setPlotRotation(&settings, last->plotRotation())) &&
        isDone(last->plotCentered() ? setPlotCentered(&settings, true) : setPlotOrigin(&settings, x, y));
    if (!isCopied)
        return false;
    settings.setShowPlotStyles(last->showPlotStyles());
    settings.setScaleLineweights(last->scaleLineweights());
    settings.setPlotPlotStyles(last->plotPlotStyles());
    settings.setPrintLineweights(last->printLineweights());
    settings.setPlotHidden(last->plotHidden());
    settings.setDrawViewportsFirst(last->drawViewportsFirst());
    setZoomToPaperOnUpdate(&settings, true);
    settings.impSettings()->setPrevPlotInit(true);
    return true;
}
