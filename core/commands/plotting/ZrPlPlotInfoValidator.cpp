/*
 * Checks a sheet's settings against its layout and finds a device and paper for them, working on
 * copies so that the layout and the override stay as they are. validate starts the run, and check
 * takes the steps in order: plot styles, plotted area, device, paper. The steps share one Result,
 * and the first status other than eOk ends the run. Only a full pass hands the Result to the
 * sheet; otherwise the files noted in it are removed and the sheet's earlier results cleared.
 */
#include "plotting/ZrPlPlotInfoValidator.h"

#include <algorithm>
#include <cmath>
#include <unistd.h>

#include "application/messages.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewportTableRecord.h"
#include "geometry/classic_vectors.h"
#include "gi/lineweight.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/plot_services.h"
#include "pal/FileSystem.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/message_names.h"
#include "plotting/paper_orientation.h"
#include "plotting/plot_files.h"
#include "plotting/style_tables.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotInfo.h"
#include "plotting/ZrPlPlotLogger.h"
#include "plotting/ZrPlSystemInternals.h"
#include "reporting/ZrTelemetryReporter.h"
#include "runtime/file_names.h"
#include "runtime/units.h"
#include "variables/system_variables.h"

ZR_RX_QUEUED_CLASS(ZrPlPlotInfoValidator, L"ZrPlObject", nullptr)

using Status = Zorv::ErrorStatus;
using Settings = ZrDbPlotSettings;
namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{

// A table of the other kind, or one that isn't there, is no reason not to plot. Empty: all of it counts.
ZrString leaveUnusableStyles(Settings& settings, const ZrDbDatabase& drawing)
{
    const ZrString name = settings.getCurrentStyleSheet();
    if (!settings.plotPlotStyles() || name.empty())
        return {};
    // A .ctb table fits a drawing whose plotStyleMode isn't 0, any other extension one where it is
    // 0. A table of the wrong kind isn't even read.
    const bool isByColour = pcfg::equal_no_case(CShlwapi::PathFindExtension(name.c_str()), L".CTB");
    const bool isOfKind = isByColour == (drawing.imp()->header().plotStyleMode() != 0);
    if (const std::optional<PlotStyleTable> table = isOfKind ? readStyleTable(name) : std::nullopt) {
        // The table stays in use in this case and the next; only one message comes back, and an
        // unread line goes before a rounded weight.
        if (const std::wstring& line = table->unreadLine(); !line.empty())
            return ZrString::format(rcCoreMsg(Message::StyleLineLeft), name, line.c_str());
        const auto rounded = std::ranges::find_if(table->styles(), [](const PlotStyle& style) {
            return style.weight && !zrgiIsValidLineWeight(*style.weight);
        });
        return rounded == table->styles().end()
                   ? ZrString()
                   : ZrString::format(rcCoreMsg(Message::StyleWeightRounded), name, *rounded->weight / 100.,
                                      0.01 * int{zrgiNearestLineWeight(*rounded->weight)});
    }
    // The flag and the name go together, in the copy alone. The name was taken at the top, so the
    // message can still give it.
    settings.setPlotPlotStyles(false);
    plotValidator().setCurrentStyleSheet(&settings, L"");
    zredLogNonFatalCoreErrorHelper(Message::StyleTableLeft);
    return ZrString::format(rcCoreMsg(Message::StyleTableLeft), name);
}

Status checkView(const Settings& settings, const ZrDbDatabase& drawing, bool& isThere)
{
    ZrDbObjectId id;
    SymUtil::getSymbolId(SymUtil::kView, settings.getPlotViewName(), id, &drawing);
    const ZrDbObjectPointer<ZrDbViewTableRecord> view(id);
    isThere = view;
    // Equal flags mean a mismatch: a paper space view with model settings, or a model view with
    // those of a layout. A view that isn't found gives eOk, and the caller decides by isThere.
    return view && view->isPaperspaceView() == settings.modelType() ? PlotStatus::ViewOfOtherSpace
                                                                    : Zorv::eOk;
}

bool isWindowEmpty(const Settings& settings)
{
    constexpr double least = 1e-6;
    double xMin = 0, yMin = 0, xMax = 0, yMax = 0;
    settings.getPlotWindowArea(xMin, yMin, xMax, yMax);
    // One flat side is enough: corners (2, 3) and (2, 8) have a width of 0. The corners may come
    // in either order.
    return std::fabs(xMax - xMin) < least || std::fabs(yMax - yMin) < least;
}

Status openDevice(const ZrPlPlotInfo& sheet, const Settings& settings,
                  std::unique_ptr<ZrPlPlotConfig>& device)
{
    ZrPlPlotConfigManager& devices = *zrplPlotConfigManagerPtr();
    const ZrString name = settings.getPlotCfgName();
    // The sheet's own device goes before the name in the settings, and is copied because later
    // steps change the device.
    if (sheet.deviceOverride())
        device = std::make_unique<ZrPlPlotConfig>(*sheet.deviceOverride());
    else if (name.empty())
        return PlotStatus::DeviceFileMissing;
    else if (const Status status = devices.setCurrentConfig(device, name); status != Zorv::eOk)
        return status;
    // The device that stands for none can be opened like others, so it is told by its name and
    // refused here.
    return pcfg::equal_no_case(device->deviceName(), devices.getStdConfigName(kNoneDevice))
               ? PlotStatus::DevicePlotsNothing
               : Zorv::eOk;
}

int resolutionOf(const ZrDbLayout& layout)
{
    const int own = layout.impSettings()->getRasterDPI();
    return own > 0 ? own : getSysVarInt(L"RASTERDPI");
}

WantedPaper paperOf(const Settings& settings, int resolution)
{
    WantedPaper paper;
    double left = 0, low = 0, right = 0, high = 0;
    settings.getPlotPaperSize(paper.width, paper.height);
    settings.getPlotPaperMargins(left, low, right, high);
    // A paper 210 wide with margins of 5 on the left and right leaves 200.
    paper.printableWidth = paper.width - left - right;
    paper.printableHeight = paper.height - low - high;
    paper.units = settings.plotPaperUnits();
    paper.resolution = resolution;
    return paper;
}

// The plot stays as large as it was, also where the device counts pixels and the layout doesn't.
Status usePaper(Settings& settings, const ZrPlPlotConfig& device, const MatchedPaper& paper)
{
    const ZorvPlotInternalServices& services = *ZorvPlotInternalServices::instance();
    // Units, scale and orientation have to be read before setPlotCfgName puts another paper into
    // the settings; the steps below compare with them to restore the plot.
    const Settings::PlotPaperUnits units = settings.plotPaperUnits();
    const double scale = services.getActiveScale(settings);
    const bool wasLandscape = isLandscape(settings);
    {
        const ValidatorScope dialog(plotValidator(), true, true);
        const Status status = plotValidator().setPlotCfgName(&settings, device.fullPath(), paper.canonical);
        if (status != Zorv::eOk)
            return status;
    }
    // The validator got the full path to find the file; the settings are to carry the device's
    // name.
    settings.impSettings()->setPlotCfgName(device.deviceName());
    if (isLandscape(settings) != wasLandscape)
        plotValidator().setPlotRotation(&settings, turnedByQuarter(settings));
    const Settings::PlotPaperUnits now = settings.plotPaperUnits();
    constexpr double toFit = -1;
    if (paper.scale != 1 && scale != toFit) {
        // With the same units before and after, the inches cancel out: a paper scale of 2 and a
        // plot scale of 0.5 give 1 to 1. A plot that is scaled to fit is left out, since it has no
        // fixed scale to carry over.
        const double factor = paper.scale * (units == Settings::kInches ? zr::inch : 1) /
                              (now == Settings::kInches ? zr::inch : 1);
        plotValidator().setUseStandardScale(&settings, false);
        return plotValidator().setCustomPrintScale(&settings, factor * scale, 1);
    }
    // The paper brought other units but left the scale alone, so the layout's units can be put
    // back without changing the plot's size.
    if (paper.scale == 1 && now != units && fuzzeq(scale, services.getActiveScale(settings))) {
        const ValidatorScope asGiven(plotValidator(), false, false);
        return plotValidator().setPlotPaperUnits(&settings, units);
    }
    return Zorv::eOk;
}

// Empty: all that were tried are taken.
ZrString freeDeviceFile()
{
    constexpr int tries = 101;
    // Process 500 tries TMP$500 to TMP$600; starting at the process number keeps programs that run
    // side by side mostly apart.
    for (int number = ::getpid(), end = number + tries; number < end; ++number) {
        const ZrString file = ZrPlSystemInternals::BuildPC3Filename(ZrString::format(L"TMP$%d", number));
        if (!CShlwapi::PathFileExists(file.c_str()))
            return file;
    }
    return {};
}

} // namespace

// The device is opened once more: a printer of the system has got a file of its own.
Status ZrPlPlotInfoValidator::makeCustomMedia(Result& found, int resolution, CustomPaper& made) const
{
    // matchMedia has already turned kNoMatching away, so this stops kPapersOfDevice, which may
    // choose among papers but not add one.
    if (m_policy < kNewPapers)
        return PlotStatus::NoSuchPaper;
    ZrPlPlotConfigManager& devices = *zrplPlotConfigManagerPtr();
    if (m_policy == kPapersForNow) {
        const ZrString file = freeDeviceFile();
        if (file.empty() || !found.device->saveToPC3(file))
            return PlotStatus::PaperNotMade;
        // Noted before anything else can fail, so that validate removes the file if a later step
        // does.
        found.ownDeviceFile = file;
        if (const Status status = devices.setCurrentConfig(found.device, file); status != Zorv::eOk)
            return status;
        found.device->setPMPPath(L""); // the user's own papers stay as they are
    }
    const Status status = found.device->makeCustomMedia(*found.settings, resolution, made);
    if (status != Zorv::eOk)
        return status;
    // The path was emptied above, so what it holds now belongs to the new paper. Under kNewPapers
    // nothing is noted, and the paper stays with the device.
    if (m_policy == kPapersForNow)
        found.ownPaperFile = found.device->PMPPath();
    plotValidator().refreshLists(nullptr, RefreshCode::DeviceFiles);
    return devices.setCurrentConfig(found.device, made.deviceFile);
}

Status ZrPlPlotInfoValidator::matchMedia(Result& found, int resolution) const
{
    // Under kNoMatching this fails even if the device has the very paper that the settings name.
    if (m_policy < kPapersOfDevice)
        return PlotStatus::NoSuchPaper;
    Settings& settings = *found.settings;
    // The weights steer matchMediaSize, so they must be in the device before it is called.
    found.device->matchWeights() = m_weights;
    MatchedPaper paper;
    if (!found.device->matchMediaSize(paperOf(settings, resolution), settings.getCanonicalMediaName(),
                                      paper)) {
        CustomPaper made;
        // This can put another device into found, so usePaper below has to take it from there and
        // not from a reference kept earlier. The settings object remains the same.
        if (const Status status = makeCustomMedia(found, resolution, made); status != Zorv::eOk)
            return status;
        paper = made;
    }
    return usePaper(settings, *found.device, paper);
}

// Keeps the words for told(), shows them to the user and, where there is a host, logs them as a
// warning. The status of the check isn't touched.
void ZrPlPlotInfoValidator::tell(const ZrString& words)
{
    m_told.push_back(words);
    tellShortfall(words + L"\n");
    if (ZrPlHostAppServices* const host = ZrPlGetHostAppServices())
        host->getPlotLogger()->logWarning(words);
}

Status ZrPlPlotInfoValidator::checkArea(Settings& settings, const ZrDbLayout& layout)
{
    Settings::PlotType type = settings.plotType();
    if (type == Settings::kView) {
        bool isThere = false;
        if (const Status status = checkView(settings, *layout.database(), isThere); status != Zorv::eOk)
            return status;
        // A view that is gone doesn't stop the plot: the display is plotted instead, and the later
        // tests see that type.
        if (!isThere) {
            tell(ZrString::format(rcCoreMsg(Message::PlottedViewIsGone), settings.getPlotViewName()));
            type = Settings::kDisplay;
        }
    }
    if (type == Settings::kWindow && isWindowEmpty(settings))
        return PlotStatus::EmptyWindow;
    if (type == Settings::kLayout && layout.modelType())
        return PlotStatus::SheetOfModel;
    // Limits are kept for the model only; on a paper layout the whole layout is plotted in their
    // place.
    if (type == Settings::kLimits && !layout.modelType())
        type = Settings::kLayout;
    const ValidatorScope strict(plotValidator(), true, true);
    return plotValidator().setPlotType(&settings, type);
}

Status ZrPlPlotInfoValidator::check(ZrPlPlotInfo& sheet, Result& found)
{
    if (sheet.layout().isNull())
        return PlotStatus::NoLayout;
    const ZrDbObjectPointer<ZrDbLayout> layout(sheet.layout());
    if (!layout)
        return layout.openStatus();
    // Only the layout that is active now can be checked, so the caller has to switch to it first.
    if (layout->getBlockTableRecordId() != CZrLayoutManager::instance()->getActiveLayoutBTRId())
        return PlotStatus::LayoutNotCurrent;
    // An override replaces the layout's settings as a whole; nothing is mixed from both.
    const Settings& wanted = sheet.overrideSettings() ? *sheet.overrideSettings() : *layout;
    if (wanted.modelType() != layout->modelType())
        return PlotStatus::SettingsOfOtherSpace;

    found.settings = std::make_unique<Settings>(wanted.modelType());
    Status status = found.settings->copyFrom(&wanted);
    if (status == Zorv::eOk) {
        // Has to come before the styles are looked at, as readStyleTable gets a bare name and the
        // folder is that of the sheet's drawing.
        zrplPlotConfigManagerPtr()->setStyleFolder(zr::folderOf(sheet.OrgFilePath()));
        if (const ZrString left = leaveUnusableStyles(*found.settings, *layout->database()); !left.empty())
            tell(left);
        status = checkArea(*found.settings, *layout);
    }
    if (status == Zorv::eOk)
        status = openDevice(sheet, *found.settings, found.device);
    // The resolution comes from the layout even where an override supplies the settings.
    return status == Zorv::eOk ? matchMedia(found, resolutionOf(*layout)) : status;
}

Status ZrPlPlotInfoValidator::validate(ZrPlPlotInfo& sheet)
{
    Result found;
    // told() thus speaks of the last sheet alone.
    m_told.clear();
    const Status status = check(sheet, found);
    if (status == Zorv::eOk) {
        sheet.setValidatedSettings(found.settings.get());
        // From here on the sheet answers for the files made for it and deletes them when it goes.
        sheet.setValidatedConfig(found.device.get(), found.ownDeviceFile, found.ownPaperFile);
        return status;
    }
    for (const ZrString& file : {found.ownDeviceFile, found.ownPaperFile})
        if (!file.empty())
            FileSystem::remove(file);
    // A sheet that passed earlier must not keep those results after it has failed.
    sheet.setValidatedSettings(nullptr);
    sheet.setValidatedConfig(nullptr);
    return status;
}
