// What settings get that were never set up: the last plot's, the user's device, or a sheet without a device.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "layouts/plot_services.h"
#include "plotting/media.h"
#include "plotting/message_names.h"
#include "plotting/plot_files.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlotSetValidator.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/units.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/paper_geometry.h"

using Status = Zorv::ErrorStatus;
using Settings = ZrDbPlotSettings;

namespace
{

constexpr wchar_t isoA4[] = L"ISO_A4_(210.00_x_297.00_MM)";

// Sheets lie across on screens.
void turnIfUpright(ZrPlotSetValidator& validator, Settings& settings)
{
    // Reads the size from the settings, so the paper must be set before. A sheet of 210 x 297 is
    // turned, one of 297 x 210 keeps its rotation, and a square one is turned too.
    double width = 0, height = 0;
    settings.getPlotPaperSize(width, height);
    if (height >= width)
        validator.setPlotRotation(&settings, Settings::kQuarterTurn);
    validator.setZoomToPaperOnUpdate(&settings, true);
}

// The overall viewport of a sheet is as large as the window was.
ZrDbExtents drawnOnSheet(const Settings& settings)
{
    ZrDbExtents all, own;
    const auto* const layout = ZrDbLayout::cast(&settings);
    // Settings that aren't a layout, and the model layout, have no sheet to look at; the extents
    // then stay as they began, and holdWhatIsDrawn tests them with isValid.
    const ZrDbSpace* const space =
        layout && !layout->modelType() ? zrdbSpaceOf(layout->getBlockTableRecordId()) : nullptr;
    for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        const ZrDbObjectPointer<ZrDbEntity> entity(stub);
        if (entity && !isSheetItself(entity.object()) && entity->getGeomExtents(own) == Zorv::eOk)
            all.grow(own);
    }
    return all;
}

} // namespace

// Needs settings that are open for writing. The last used device wins if the user prefers it, even
// over the one in the settings; then comes the settings' own, then the user's default. Past the
// first two checks the result is eOk, even when it ends with no device.
Status ZrPlotSetValidator::setDefaultPlotConfig(Settings* settings)
{
    if (!settings)
        return Zorv::eBadArgument;
    if (!settings->isWriteEnabled())
        return Zorv::eNotForWrite;
    // The old value is put back on leaving, so a nested call doesn't end the outer one's state.
    // setNoneDeviceDefaults reads this flag to choose its paper.
    const ZrScopeGuard settingDefault(
        [this, before = std::exchange(m_isSettingDefault, true)] { m_isSettingDefault = before; });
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
    // findDevice searches the list that setupDevices has just refreshed, so a failed refresh
    // counts as a device that wasn't found. Where none is allowed, the entry at 0 stands for it.
    const int index = setupDevices(true, RefreshCode::Devices) ? findDevice(device.c_str()) : -1;
    if (index < 0 || (m_allowsNone && index == 0))
        setNoneDeviceDefaults(settings);
    else if (!isLikeLast || !useLastPlot(*settings))
        useDevice(*settings, device);
    // Comes last because it replaces the paper and rotation chosen above.
    if (settings->impSettings()->isDrawnOnUnknownPaper())
        holdWhatIsDrawn(*settings);
    return Zorv::eOk;
}

// Old files say nothing of the sheet that they draw on: it is the smallest that holds all of it. Drawings on
// sheets begin at a corner; millimetres and inches are told apart by how far they reach.
void ZrPlotSetValidator::holdWhatIsDrawn(Settings& settings)
{
    const ZrDbExtents drawn = drawnOnSheet(settings);
    if (!drawn.isValid())
        return;
    // A start within the first quarter of the reach is taken as a margin, and the sheet begins at
    // 0: 10 to 400 gives 0. From 100 to 300 it stays at 100, and a negative start is kept.
    const auto start = [](double low, double high) { return low >= 0 && low < high / 4 ? 0 : low; };
    const ZrGePoint3d low = drawn.minPoint(), high = drawn.maxPoint();
    const double left = start(low.x, high.x), bottom = start(low.y, high.y);
    constexpr double mostInches = 60, slack = 1.01;
    // A drawing that reaches 400 is in millimetres; one of 34 x 22 is in inches and is compared as
    // 863.6 x 558.8 mm.
    const bool isMetric = std::max(high.x - left, high.y - bottom) > mostInches;
    const double unit = isMetric ? 1 : zr::inch;
    const double width = (high.x - left) * unit, height = (high.y - bottom) * unit;
    const IBoundsObj* smallest = nullptr;
    const auto areaOf = [](const IBoundsObj& paper) { return paper.getBounds().x * paper.getBounds().y; };
    for (const auto& paper : m_media) {
        // Sides are compared sorted, so a sheet may hold the drawing either way round. The slack
        // of 1% lets a side of 297 hold up to 299.97. For 400 x 280 a sheet of 297 x 420 will do,
        // as 424.2 >= 400 and 299.97 >= 280.
        const auto [shorter, longer] = std::minmax({paper->getBounds().x, paper->getBounds().y});
        const bool holdsAll =
            longer * slack >= std::max(width, height) && shorter * slack >= std::min(width, height);
        // Of the sheets that hold it, the least area wins, and the first one among equals.
        if (holdsAll &&
            paper->getCanName().starts_with(isMetric ? L"ISO_full_bleed_A" : L"ANSI_full_bleed_") &&
            (!smallest || areaOf(*paper) < areaOf(*smallest)))
            smallest = paper.get();
    }
    // With no such sheet on the device, the paper set before stays.
    if (!smallest)
        return;
    const MR_Float_XY size = smallest->getBounds();
    setCanonicalMediaName(&settings, ZrString(smallest->getCanName()).c_str());
    setPlotPaperUnits(&settings, isMetric ? Settings::kMillimetres : Settings::kInches);
    // A drawing of 400 x 280 on a sheet of 297 x 420 lies the other way, so it gets a quarter
    // turn.
    setPlotRotation(&settings,
                    (width > height) == (size.x > size.y) ? Settings::kUpright : Settings::kQuarterTurn);
    // Moves the drawing's start to the corner, in millimetres: a start at -0.5 inches gives an
    // origin of 12.7.
    setPlotOrigin(&settings, -left * unit, -bottom * unit);
}

void ZrPlotSetValidator::setNoneDeviceDefaults(Settings* settings)
{
    // The metric sheet is for defaults only; outside setDefaultPlotConfig the paper named by the
    // message is used in metric drawings too.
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
    // A size of 0 x 0 marks settings that have had no paper yet. With a paper already set, the
    // device's own default is good enough.
    const bool isNew = width == 0 && height == 0;
    const auto group = BoundsObj(media.c_str(), L"", device.plotConfig()).getGroup();
    if (media.empty() || !isNew || !isMetricDrawing() || getPlotPaperUnits(group) != Settings::kInches)
        return media;
    constexpr unsigned unitsCountMost = 500;
    // Raises the weight of the units, so that a metric sheet of another size can beat one in
    // inches. The device belongs to useDevice and is gone when that returns, and the weight with
    // it.
    device.matchWeights().mediaGroup = unitsCountMost;
    const int resolution = getSysVarInt(L"RASTERDPI");
    MatchedPaper metric;
    // If nothing matches, the device's default in inches is taken after all.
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
    // Empty stands for both a device that didn't open and one without papers.
    if (media.empty()) {
        // A device file that can't be opened now stays the user's default; a missing printer, or a
        // device that opened but has no papers, is replaced by none.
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
    // Other types are taken over as they are. Without extents a model falls back to the display
    // and a sheet to its layout.
    if (last.plotType() != Settings::kExtents || ZorvPlotInternalServices::instance()->existExtents(settings))
        return last.plotType();
    return settings.modelType() ? Settings::kDisplay : Settings::kLayout;
}

// False at the first thing that doesn't fit this drawing.
bool ZrPlotSetValidator::useLastPlot(Settings& settings)
{
    ZrPlotSettingsManager& manager = *ZrPlotSettingsManager::getInstance();
    // Model and sheets each have a last plot of their own, so one doesn't pass its window or scale
    // to the other.
    const Settings* const last =
        settings.modelType() ? &manager.getPreviousModelPlot() : &manager.getPreviousLayoutPlot();
    if (last->getPlotCfgName().empty() || last->getCanonicalMediaName().empty())
        return false;
    const auto isDone = [](Status status) { return status == Zorv::eOk; };
    double window[4], numerator = 1, denominator = 1, x = 0, y = 0;
    last->getPlotWindowArea(window[0], window[1], window[2], window[3]);
    last->getCustomPrintScale(numerator, denominator);
    last->getPlotOrigin(x, y);
    // The chain stops at the first setter that fails. Device and paper come first, and window and
    // view come before the type that may refer to them. Empty view and style names are passed over
    // without counting as failures, and a centred plot takes no origin.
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
    // These setters report no status, so they wait until the ones that can fail have gone through.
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
