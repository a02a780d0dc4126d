// The sheet that the user has chosen, plotted, shown beforehand, or put into a document of several.
#include "display/ZrDisplay.h"
#include "layouts/plot_command.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "hostui/file_requests.h"
#include "layouts/message_names.h"
#include "layouts/page_picture.h"
#include "layouts/page_run.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_notifiers.h"
#include "layouts/PlotJobLog.h"
#include "layouts/PlotProgressHelper.h"
#include "layouts/preview_window.h"
#include "pal/files_of_run.h"
#include "pal/FileSystem.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotters/pdf.h"
#include "plotting/plot_status.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/spooling.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotEngine.h"
#include "plotting/ZrPlPlotInfo.h"
#include "plotting/ZrPlPlotInfoValidator.h"
#include "references/newer_files.h"
#include "regeneration/PlotState.h"
#include "runtime/file_names.h"
#include "runtime/units.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/paper_geometry.h"

#include <cmath>
#include <filesystem>

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Why a sheet that was checked can't be plotted.
ZrString reasonOf(Zorv::ErrorStatus status)
{
    // Only statuses listed here have words of their own; any other is told as nothing to plot.
    constexpr std::pair<Zorv::ErrorStatus, unsigned> reasons[] = {
        {PlotStatus::DeviceFailed, Message::PlotDeviceFailed},
        {PlotStatus::DeviceFileMissing, Message::PlotDeviceMissing},
        {PlotStatus::NoLayout, Message::PlotHasNoLayout},
        {PlotStatus::SettingsOfOtherSpace, Message::PlotOfOtherSpace},
        {PlotStatus::DevicePlotsNothing, Message::PlotNeedsDevice},
        {PlotStatus::NoSuchPaper, Message::PlotPaperMissing},
        {PlotStatus::ViewOfOtherSpace, Message::PlotViewOfOtherSpace},
        {PlotStatus::EmptyWindow, Message::PlotWindowEmpty},
        {PlotStatus::SheetOfModel, Message::PlotSheetOfModel},
        {PlotStatus::PaperNotMade, Message::PlotPaperNotMade},
        {PlotStatus::LayoutNotCurrent, Message::PlotLayoutHidden}};
    const auto* const known =
        std::ranges::find(reasons, status, &std::pair<Zorv::ErrorStatus, unsigned>::first);
    return known == std::end(reasons) ? wordsOf(Message::NothingToPlot) : rcCoreMsg(known->second);
}
} // namespace

// Plots one sheet as a job of its own. A step runs only if those before it went well, but once
// there is an engine, endDocument and endPlot are called whatever happened. The first error is
// returned, that of endDocument only if nothing failed earlier.
Zorv::ErrorStatus PlotCommandLine::plotSheet(ZrPlPlotInfo& sheet)
{
    ZrPlPlotEngine* made = nullptr;
    Zorv::ErrorStatus status = ZrPlPlotFactory::createPublishEngine(made);
    if (status != Zorv::eOk)
        return status;
    const PlotEnginePointer engine(made);
    constexpr int sheets = 1;
    PlotProgressHelper whole(nullptr, false, sheets, nullptr, false);
    whole.SetProgressInfo(sheet.OrgFilePath(), m_layout, 0, sheets, PlotProgressHelper::kPlot);
    const PlotProgressHelper one(true, whole.get_progdlg());
    status = engine->beginPlot(whole.get_progdlg());
    if (status == Zorv::eOk)
        status = engine->beginDocument(sheet, sheet.OrgFilePath(), nullptr, m_copies, !m_isPrinted, m_file);
    if (status == Zorv::eOk)
        status = plotOnePage(*engine, sheet, true);
    const Zorv::ErrorStatus end = engine->endDocument();
    engine->endPlot();
    return status == Zorv::eOk ? end : status;
}

// Fills the sheet from the members, so layout, settings and device have to be chosen before. The
// validated settings that are read from the sheet later come from this check; callers stop when it
// fails.
Zorv::ErrorStatus PlotCommandLine::checkSheet(ZrPlPlotInfo& sheet)
{
    sheet.setLayout(m_layoutId);
    sheet.setOverrideSettings(m_settings.get());
    sheet.setDeviceOverride(m_device.get());
    sheet.OrgFilePath() = GetCurrentDrawingName();
    // Other programs give their sheets margins and sizes that no device of ours has.
    ZrPlPlotInfoValidator validator;
    // The preference counts from one lower than the enum, hence + 1; clamp brings a stored number
    // outside the range to its nearer end.
    validator.setMediaMatchingPolicy(
        std::clamp(ZrPlPlotInfoValidator::MatchingPolicy{prefs().ValidationPolicy + 1},
                   ZrPlPlotInfoValidator::kPapersOfDevice, ZrPlPlotInfoValidator::kPapersForNow));
    constexpr unsigned refusesWhatCuts = 20; // a printer can't reach the edges of its paper, a file has none
    if (!isSpooled(*m_device))
        validator.matchWeights().printableBounds = refusesWhatCuts;
    const Zorv::ErrorStatus status = validator.validate(sheet);
    m_left = validator.told();
    return status;
}

// With the paper that was found for it.
void PlotCommandLine::remark(const ZrPlPlotInfo& sheet)
{
    Settings plotted(m_settings->modelType());
    plotted.copyFrom(sheet.validatedSettings());
    // Replaces the whole list, so remarks from elsewhere have to be added after this call.
    m_remarks = remarksOnPlot(m_layoutId, plotted, m_paper);
    if (m_isPrinted)
        if (const ZrString waits = whyPrinterWaits(*m_device); !waits.empty())
            m_remarks.push_back({waits});
}

// Devices don't tell why they couldn't write.
static FailureText reasonWhyNotWritten(const ZrString& file)
{
    // Less than 1 << 20 = 1048576 free bytes counts as a full disk. If the space can't be found
    // out, the general message is used.
    constexpr std::uintmax_t hardlyAny = 1 << 20;
    std::error_code error;
    const auto space = std::filesystem::space(std::filesystem::path(zr::toUtf8(file)).parent_path(), error);
    return !error && space.available < hardlyAny ? Message::PlotFillsDisk : Message::PlotNotWritten;
}

// Plots the sheet that is set up in the members and tells the result. The log is made first, so
// that a failed check reaches it too; remarks are made only after a plot that went well.
void PlotCommandLine::plotLayout()
{
    PlotJobLog log(*m_settings, m_setupFile, m_layout, m_isPrinted ? ZrString() : m_file);
    const auto explain = [&](const ZrString& why) {
        const ZrString reason = ZrString(why).trim(L"\n");
        log.fail(reason);
        if (usesPlotDialog())
            return alert(reason); // who has used one doesn't look at the command line
        tellFailure(why);
    };
    const auto fail = [&](FailureText why, const ZrString& name) { explain(wordsOf(why, name)); };
    ZrPlPlotInfo sheet;
    if (const Zorv::ErrorStatus checked = checkSheet(sheet); checked != Zorv::eOk)
        return explain(reasonOf(checked));
    switch (int{plotSheet(sheet)}) {
    case Zorv::eOk: break;
    case PlotStatus::SheetCancelled:
    case PlotStatus::PlotCancelled:
        // A cancelled plot is logged as failed, yet it is only said, even to those who use the
        // dialog.
        log.fail(wordsOf(Message::PlotIsCancelled).trim(L"\n"));
        return say(Message::PlotIsCancelled);
    case PlotStatus::AnotherPlotRuns: return fail(Message::PlotRunsAlready, {});
    case PlotStatus::NotTransferred: return explain(whyNotPrinted(*m_device));
    case Zorv::eNoAccess: return fail(reasonWhyNotWritten(m_file), m_file);
    default: return fail(Message::NothingToPlot, {});
    }
    remark(sheet);
    for (const PlotRemark& each : m_remarks)
        if (each.isMistake)
            tellShortfall(each.text);
        else
            aprint(each.text);
    say(m_isPrinted ? Message::PlotIsPrinted : Message::PlotIsWritten,
        m_isPrinted ? ZrString(m_device->deviceName()) : m_file);
}

// Takes a copy of the given device, or for null the one that the settings name. False means that
// there is none, or that the settings didn't take its name; m_device is replaced even then.
bool PlotCommandLine::useDevice(const ZrPlPlotConfig* device)
{
    m_device =
        device ? std::make_unique<ZrPlPlotConfig>(*device) : plotDeviceNamed(m_settings->getPlotCfgName());
    return m_device && (m_settings->getPlotCfgName().equalsNoCase(m_device->deviceName()) ||
                        setDevice(m_device->deviceName()));
}

// Millimeters, the longer side first.
static ZrGeVector2d paperOf(const ZrDbPlotSettings& settings)
{
    ZrGeVector2d size;
    settings.getPlotPaperSize(size.x, size.y);
    // 210 x 297 and 297 x 210 come out alike, so a turned sheet isn't taken for another paper.
    return size.x < size.y ? ZrGeVector2d(size.y, size.x) : size;
}

// Devices choose what comes nearest to a paper that they haven't got.
void PlotCommandLine::remarkOnPaper(ZrGeVector2d wanted, ZrGeVector2d taken)
{
    constexpr double allowed = 0.05; // A4 for letters
    // A4 wanted and letter taken: 279.4 / 297 = 0.941 is off by 0.059, so it is told, although
    // 215.9 / 210 = 1.028 is within the limit. The first test also keeps zero out of the
    // divisions.
    if (!(wanted.x > 0 && wanted.y > 0) ||
        (std::fabs(taken.x / wanted.x - 1) <= allowed && std::fabs(taken.y / wanted.y - 1) <= allowed))
        return;
    const double unit = m_settings->plotPaperUnits() == Settings::kInches ? zr::inch : 1;
    m_remarks.push_back({ZrString::format(rcCoreMsg(Message::PlotTakesOtherPaper), taken.x / unit,
                                          taken.y / unit, wanted.x / unit, wanted.y / unit),
                         false});
}

// Sheets of one file go to one device. Another that writes such files, too, may know papers of the user's
// that the common one hasn't got.
static std::unique_ptr<ZrPlPlotConfig> ownDeviceLike(const ZrPlPlotConfig& common, const ZrString& name)
{
    std::unique_ptr<ZrPlPlotConfig> own = plotDeviceNamed(name);
    ZrString extension, wanted;
    // Both devices have to tell an extension, compared without regard to case. Null leaves
    // plotInto and Export with the common device.
    const bool writesSuch = own && !isSpooled(*own) && own->isPlotToFile() &&
                            own->getDefaultFileExtension(extension) == Zorv::eOk &&
                            common.getDefaultFileExtension(wanted) == Zorv::eOk &&
                            extension.equalsNoCase(wanted);
    return writesSuch ? std::move(own) : nullptr;
}

// Projects have drawings of the same name, and one folder for all their plots. Empty: it was this drawing's.
static ZrString keepSheetOfAnother(const ZrString& file)
{
    const ZrString backup = file + L".bak";
    const PdfSource source = sourceOfPdf(file, getSysVarString(L"DWGPREFIX") + getSysVarString(L"DWGNAME"));
    // No text comes back either when the copy fails, so nobody is told of a backup that isn't
    // there.
    if (source == PdfSource::Same || !FileSystem::copy_file(file, backup, true))
        return {};
    return ZrString::format(
        rcCoreMsg(source == PdfSource::Another ? Message::PlotReplacesAnother : Message::PlotReplacesUnknown),
        zr::withoutFolder(file), zr::withoutFolder(backup));
}

// Plots one sheet of a job. What lasts from sheet to sheet, such as names used and the open
// document, sits in plot and is changed here. With isTogether all sheets share one document;
// otherwise each gets its own, except that compatible ones for a printer that isn't spooled share
// one.
Zorv::ErrorStatus PlotCommandLine::plotInto(const SheetsOfPlot& plot, const ZrPlDSDEntry& sheet,
                                            ZrString& reason)
{
    // Set ahead of each step that may fail, so that early returns bring a fitting reason.
    reason = rcCoreMsg(Message::PlotHasNoLayout);
    if (!useSheet(sheet, reason))
        return Zorv::eNoLayout;
    reason = wordsOf(Message::NoSuchPlotName, m_settings->getPlotCfgName());
    // Read before the device is set, since device and validator may choose another paper.
    const ZrGeVector2d wanted = paperOf(*m_settings);
    const auto own = plot.device ? ownDeviceLike(*plot.device, m_settings->getPlotCfgName()) : nullptr;
    if (!useDevice(own ? own.get() : plot.device))
        return Zorv::eBadArgument;
    // A shared document is always a file. Otherwise a spooled device counts as printing, and
    // another as writing if it is set to or can't do anything else.
    const bool isToFile =
        plot.isTogether ||
        (!isSpooled(*m_device) &&
         (m_device->isPlotToFile() || m_device->plotToFileCapability() == PlotToFileCapability::Always));
    m_isPrinted = !isToFile;
    const ZrString drawing = getSysVarString(L"DWGPREFIX") + getSysVarString(L"DWGNAME");
    const auto isWritten = [&](const ZrString& path) {
        return plot.files.contains(path) ||
               (scriptHost() && !zr::otherDrawingOfFile(path, drawing).empty()); // of the same job
    };
    // Together, plot.file is the file itself; apart, it is the folder for the sheets. offeredPath
    // gets the test above to learn which names are taken, and a changed name is told after the
    // plot.
    const ZrString usual = plot.isTogether ? plot.file : plot.file + L"/" + fileNameOfSheet(),
                   file = plot.isTogether ? usual : offeredPath(usual, isWritten);
    // Done before plotting, so that the name counts as taken for later sheets even if this one
    // fails.
    plot.files.insert(file);
    if (isToFile && !plot.isTogether)
        zr::noteFileOfRun(file, drawing);
    // Has to run before the document is begun, as the old file may be overwritten from then on.
    const ZrString kept = plot.isTogether || !isToFile ? ZrString() : keepSheetOfAnother(file);
    PlotJobLog log(*m_settings, m_setupFile, m_layout, isToFile ? file : ZrString());
    ZrPlPlotInfo info;
    Zorv::ErrorStatus status = checkSheet(info);
    if (status != Zorv::eOk) {
        reason = reasonOf(status);
        log.fail(ZrString(reason).trim(L"\n"));
        return status;
    }
    // Who collects his sheets at the printer wants them together, and on both sides if he has set that.
    const bool isOneJob = m_isPrinted && !isSpooled(*m_device);
    // An open document of printed sheets is closed when this one can't join it, being for a file,
    // for a spooled device, or incompatible with the first. A new one is begun below only if
    // hasDocument is false by then.
    if (!plot.isTogether && plot.hasDocument &&
        !(isOneJob && plot.printed.first->isCompatibleDocument(&info)))
        plot.printed.end();
    if (status == Zorv::eOk && !plot.hasDocument) {
        if (isOneJob) {
            // A copy, since info ends with this call while later sheets are compared with the
            // first.
            plot.printed.first = std::make_unique<ZrPlPlotInfo>();
            plot.printed.first->copyFrom(&info);
        }
        status = plot.engine.beginDocument(info, info.OrgFilePath(), nullptr, plot.copies, isToFile, file);
        plot.hasDocument = status == Zorv::eOk;
    }
    const PlotProgressHelper one(true, plot.progress);
    // The flag marks the last page of a document. Three sheets in one file pass false, false,
    // true; three files of their own pass true each.
    if (status == Zorv::eOk)
        status = plotOnePage(plot.engine, info, plot.isLast || !(plot.isTogether || isOneJob));
    // exchange clears the flag, so the next sheet begins its own document. endDocument is called
    // even after a failed page, but its error counts only if there was none before.
    if (!plot.isTogether && !isOneJob && std::exchange(plot.hasDocument, false))
        if (const Zorv::ErrorStatus written = plot.engine.endDocument(); status == Zorv::eOk)
            status = written;
    // Runs for eOk too and then leaves the text for nothing to plot, so callers have to go by the
    // status, not by reason.
    switch (int{status}) {
    case PlotStatus::PlotCancelled:
    case PlotStatus::SheetCancelled: reason = wordsOf(Message::PlotIsCancelled); break;
    case PlotStatus::NotTransferred: reason = whyNotPrinted(*m_device); break;
    case Zorv::eNoAccess: reason = wordsOf(reasonWhyNotWritten(file), file); break;
    default: reason = wordsOf(Message::NothingToPlot);
    }
    if (status == Zorv::eOk) {
        remark(info);
        remarkOnPaper(wanted, paperOf(*info.validatedSettings()));
        if (isToFile && file != usual)
            m_remarks.push_back({ZrString::format(rcCoreMsg(Message::PlotHasOtherName),
                                                  zr::withoutFolder(file), zr::withoutFolder(usual)),
                                 false});
        if (!kept.empty())
            m_remarks.push_back({kept, false});
        for (const ZrString& each : m_left) // nobody reads what is told while sheet after sheet comes up
            m_remarks.push_back({each + L"\n"});
    } else
        log.fail(ZrString(reason).trim(L"\n"));
    return status;
}

void PlotCommandLine::Preview()
{
    m_layout = m_startingLayout;
    // Each step runs only if the one before gave true, so a preview that doesn't end in plotting
    // asks for no file.
    if (enterSheet() && preview() && chooseFile(false))
        plotLayout();
}

// On the device of the layout; one that has none is seen on the usual one.
bool PlotCommandLine::preview()
{
    const auto explain = [](const ZrString& why) {
        tellFailure(why);
        return false;
    };
    // Kept before setDevice changes the settings, as the message below names the missing device.
    const ZrString wanted = m_settings->getPlotCfgName();
    m_device = plotDeviceNamed(wanted);
    const ZrString none = zrplPlotConfigManagerPtr()->getStdConfigName(kNoneDevice);
    // A missing device and the none device are both replaced by the default one, but only the
    // missing one is told.
    if (!m_device || wanted.equalsNoCase(none)) {
        const bool isMissing = !m_device;
        m_device = plotDeviceNamed(get_plot_environment()->default_config_name());
        if (!m_device || !setDevice(m_device->deviceName()))
            return explain(rcCoreMsg(Message::PlotNeedsDevice));
        if (isMissing)
            sayShortfall(Message::DeviceIsReplaced, wanted, ZrString(m_device->deviceName()));
    }
    ZrPlPlotInfo sheet;
    if (const Zorv::ErrorStatus checked = checkSheet(sheet); checked != Zorv::eOk)
        return explain(reasonOf(checked));
    Settings settings(m_settings->modelType());
    settings.copyFrom(sheet.validatedSettings());
    PlotState& state = GetDocGlobals()->part<PlotState>();
    // The guard ends the preview state on each way out, also the failed one below.
    const ZrScopeGuard seen([&] { state.set_preview(true); }, [&] { state.set_preview(false); });
    PagePicture page;
    const std::unique_ptr<ZrApPlotReactorInfoImp> info = createPlotReactorInfo();
    const ZrApPlotPreviewNotifier told(*info);
    const Zorv::ErrorStatus status = plotPage(settings, *sheet.validatedConfig(), page, *info, nullptr);
    if (status != Zorv::eOk)
        return explain(
            wordsOf(status == Zorv::eCancelled ? Message::PlotIsCancelled : Message::NothingToPlot));
    const bool plots = showPreview(page) == PreviewEnd::Plots;
    // Ended here ahead of the guard, so that the update below no longer runs as a preview.
    state.set_preview(false);
    ZrDisplay::curDisplay()->ForceUpdateDisplay(true); // a dialog may come back, and would lie over the page
    return plots;
}

// The named device has to exist and settles the kind of file; the layout's own device is taken
// instead if it writes files of the same extension.
void PlotCommandLine::Export(const ZrString& file, const ZrString& device)
{
    m_layout = m_startingLayout;
    if (!enterSheet())
        return;
    const std::unique_ptr<ZrPlPlotConfig> common = plotDeviceNamed(device);
    const auto own = common ? ownDeviceLike(*common, m_settings->getPlotCfgName()) : nullptr;
    if (!common || !useDevice(own ? own.get() : common.get()))
        return say(Message::NothingToPlot);
    if (m_settings->modelType())
        takePlottedModel();
    // Set on the device that useDevice has put into m_device, so it has to come after that call.
    m_device->setPlotToFile(true);
    m_file = file;
    plotLayout();
}

void previewCmd()
{
    if (!curDwg)
        return;
    // Comes before the sheet is drawn, so that the preview shows references as their files are
    // now.
    readChangedReferences(*curDwg);
    PlotCommandLine().Preview();
}
