/*
 * Leads a plot from the first question to the output, at the command line, in the dialog or for a
 * sheet of a list. PlotCommandLine works on m_settings, a copy of the layout's settings, and
 * keepInLayout writes that copy back. The order counts: enterSheet fills m_layoutId and
 * m_settings, which the later steps use without checking, then a device is found, and chooseFile
 * needs that device. Steps return false when the user gives up or something can't be had, and
 * their callers stop or ask again. The destructor brings back the layout and viewport in which the
 * user began.
 */
#include "layouts/plot_command.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/DocumentActivity.h"
#include "files/save_path.h"
#include "hostui/file_requests.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/foreign_drawing.h"
#include "layouts/message_names.h"
#include "layouts/page_setups.h"
#include "layouts/plot_dialog.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_services.h"
#include "layouts/plot_style_names.h"
#include "layouts/untouched_viewport.h"
#include "pal/FileSystem.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/spooling.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlDSDEntry.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotEngine.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/newer_files.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "throat/Command.h"
#include "throat/machine.h"
#include "variables/system_variables.h"
#include "viewports/paper_geometry.h"
#include "viewports/space_switch.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

using namespace Quenlark::Zorvexa::PAL;

namespace
{

using Layout = ZrDbObjectPointer<ZrDbLayout>;

CZrLayoutManager& manager()
{
    return *CZrLayoutManager::instance();
}

ZrDbObjectId layoutNamed(const ZrString& name)
{
    ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(name, curDwg);
    // The id is read while the layout is open. It is then closed, as findLayoutNamed hands it over
    // open, and keepInLayout could not open it for writing otherwise.
    const ZrDbObjectId id = layout ? layout->objectId() : ZrDbObjectId();
    if (layout)
        layout->close();
    return id;
}

void listLayouts()
{
    more(true);
    say(Message::ListedLayouts);
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(*curDwg))
        if (const Layout layout(id); layout)
            aprintf(L"%s\n", layout->getLayoutName());
    more(false);
}

// The first one plots nothing.
void listDevices()
{
    ZrArray<const wchar_t*> devices;
    // Refreshed first, so that the list shows the devices there are now.
    plotValidator().refreshLists(nullptr);
    plotValidator().plotDeviceList(devices);
    more(true);
    say(Message::ListedDevices);
    for (int i = 1; i < devices.length(); ++i)
        aprintf(L"  \"%s\"\n", devices[i]);
    more(false);
}

} // namespace

// "-PLOT" and scripts ask at the command line.
bool usesPlotDialog()
{
    return ZrApHostDialogPlot::instance()->isAvailable() && !Command::UseCommandLineUI();
}

std::unique_ptr<ZrPlPlotConfig> plotDeviceNamed(const ZrString& name)
{
    const ZorvPlotInternalServices& services = *ZorvPlotInternalServices::instance();
    auto device = services.getPlotConfigFromName(name);
    // The name is tried as it stands, then with the ending: "Office" also finds "Office.PC3". Null
    // if neither is there.
    return device ? std::move(device) : services.getPlotConfigFromName(name + L".PC3");
}

// The layout shown now is the default of the first question, and the one that the destructor goes
// back to.
PlotCommandLine::PlotCommandLine() : m_startingLayout(manager().getActiveTab()) {}

PlotCommandLine::~PlotCommandLine()
{
    enterLeftViewport();
    // Switches only if another layout is shown by now, so a plot of the starting layout causes no
    // change of layout here.
    if (!manager().getActiveTab().equalsNoCase(m_startingLayout))
        manager().setCurrentLayout(m_startingLayout, nullptr);
}

// While its own layout is still shown: each keeps whether one works on the sheet or in a viewport.
void PlotCommandLine::enterLeftViewport()
{
    // The flag is cleared as it is read, so a second call, as from the destructor after useSheet,
    // does nothing.
    if (std::exchange(m_leftViewport, false))
        enterModel();
}

bool PlotCommandLine::Plot()
{
    // The first step that fails ends the chain. A page setup replaces all of m_settings, so it has
    // to come before the device, whose choice it would overwrite. The detailed form skips page
    // setups and asks for paper, area and scale once the device is known.
    if (!askForm() || !chooseLayout() || !enterSheet() || (!m_isDetailed && !choosePageSetup()) ||
        !chooseDevice(true) || (m_isDetailed && !chooseDetails()) || !chooseFile())
        return false;
    const Answer saves = askYesNo(Message::AskSavePlotSettings, false);
    if (saves.isCancelled())
        return false;
    // Cancelling here only means that nothing is plotted: settings that the user wanted saved are
    // still kept, and the result is true.
    const Answer plots = askYesNo(Message::AskPlotNow, true);
    if (saves.is(L"Yes")) // first, as a viewport may follow the paper
        keepInLayout();
    if (plots.is(L"Yes"))
        plotLayout();
    return true;
}

// Comes back from the drawing until the user is content. False: he gave up.
bool PlotCommandLine::askInDialog(bool plots, bool& keepsSettings)
{
    using Wish = ZrApPlotDialogParams::Wish;
    m_layout = m_startingLayout;
    if (!enterSheet())
        return false;
    // Only a plot needs a device that is there. While a page is set up, the name of a missing one
    // stays in the settings.
    if (plots)
        replaceMissingDevice();
    ZrApPlotDialogParams question(*m_settings, plots);
    question.setMissingDevice(m_missingDevice);
    question.setKeepsSettings(m_settings->modelType()); // a detail, plotted once, shall not set up the sheet
    while (::askInDialog<ZrApHostDialogPlot>(question)) {
        const Wish wish = question.wish();
        // Cleared before it is carried out, so that the next round doesn't start with the old
        // wish.
        question.setWish(Wish::None);
        // Picking a window leads back to the dialog each time. A preview leads back too, unless
        // the user accepts it, which counts as confirming the dialog.
        if (wish == Wish::PickWindow) {
            askPlotWindow(*m_settings);
        } else if (wish != Wish::Preview || preview()) {
            keepsSettings = question.keepsSettings();
            m_copies = question.copies();
            // Setting up a page ends here. For a plot, a missing device or a file name given up
            // leads to another round, which fetches keepsSettings and the copies anew.
            if (!plots || chooseDeviceAndFile())
                return true;
        }
        // Escape in the drawing, or at the file's name, leads back to the dialog, and ends no more than that.
        resetCommandInputToNeutralState();
    }
    return false;
}

bool PlotCommandLine::chooseDeviceAndFile()
{
    // Looked up in each round, as the user may have chosen another device in the dialog.
    m_device = plotDeviceNamed(m_settings->getPlotCfgName());
    if (!m_device)
        say(Message::NoSuchPlotName, m_settings->getPlotCfgName());
    // The order matters, as chooseFile uses m_device without checking it.
    return m_device && chooseFile();
}

void PlotCommandLine::PlotInDialog()
{
    bool keepsSettings = false;
    if (!askInDialog(true, keepsSettings))
        return;
    // Saved before plotting, as in Plot.
    if (keepsSettings)
        keepInLayout();
    plotLayout();
}

// The result belongs to this object: it is gone with it, or as soon as m_settings is replaced. A
// name that isn't found leaves the settings of the shown layout to start from.
const ZrDbPlotSettings* PlotCommandLine::AskSetup(const wchar_t* from)
{
    m_layout = m_startingLayout;
    if (!enterSheet())
        return nullptr;
    if (const ZrDbObjectPointer<Settings> setup(from ? pageSetupNamed(curDwg, from) : ZrDbObjectId());
        setup) {
        // Made for the setup's own space, which need not be that of the shown layout.
        m_settings = std::make_unique<Settings>(setup->modelType());
        m_settings->copyFrom(&*setup);
    }
    return chooseDevice(false) && chooseDetails() ? m_settings.get() : nullptr;
}

bool PlotCommandLine::SetUpPage()
{
    bool isKept = false;
    // What the dialog says about keeping is ignored: confirmed settings go into the layout in any
    // case, since nothing is plotted that they could serve.
    if (usesPlotDialog() ? !askInDialog(false, isKept) : !AskSetup(nullptr))
        return false;
    keepInLayout();
    return true;
}

bool PlotCommandLine::askForm()
{
    const Answer answer = askYesNo(Message::AskDetailedPlot, false);
    m_isDetailed = answer.is(L"Yes");
    return !answer.isCancelled();
}

// Asks until such a layout is there.
bool PlotCommandLine::chooseLayout()
{
    for (;;) {
        // The answer goes straight into m_layout. A request for the list or an unknown name is
        // overwritten by the next answer.
        if (askNameInLine(Message::AskLayoutToPlot, m_layout, {.byDefault = m_startingLayout}).isCancelled())
            return false;
        if (asksForList(m_layout)) {
            listLayouts();
        } else if (!layoutNamed(m_layout).isNull()) {
            // The layout exists, so a failing switch ends the question instead of repeating it.
            return manager().setCurrentLayout(m_layout, nullptr) == Zorv::eOk;
        } else {
            say(Message::NoSuchPlotName, m_layout);
        }
    }
}

void PlotCommandLine::takeWholeModel()
{
    plotValidator().setPlotType(m_settings.get(), Settings::kExtents);
    plotValidator().setStdScaleType(m_settings.get(), Settings::kScaleToFit);
    plotValidator().setPlotCentered(m_settings.get(), true);
}

// Aids far off, on a layer that isn't plotted, would leave the plan tiny.
void PlotCommandLine::takePlottedModel()
{
    // Set first as the fallback: whoever returns early below leaves the extents, fitted and
    // centred.
    takeWholeModel();
    const ZorvPlotInternalServices& services = *ZorvPlotInternalServices::instance();
    const DisplayRect part = services.plottedPartOfModel(*m_settings);
    constexpr double share = 0.01; // for pens, half of which lie outside of what they draw
    // A part of 200 by 100 gets an edge of 2 on each side, which makes a window of 204 by 104.
    const double edge = share * std::max(part.width(), part.height());
    // An empty or inverted part gives no positive edge. A part equal to the full extents needs no
    // window, as nothing would be left out.
    if (!(edge > 0) || part == services.getActiveExtentsInDisplaySpace(*m_settings))
        return;
    // The area comes before the type, so that no old window is in effect in between.
    plotValidator().setPlotWindowArea(m_settings.get(), part.xMin - edge, part.yMin - edge, part.xMax + edge,
                                      part.yMax + edge);
    plotValidator().setPlotType(m_settings.get(), Settings::kWindow);
}

bool PlotCommandLine::enterSheet()
{
    // Extents and views are measured in the current viewport, so the sheet has to be entered
    // first. The flag only adds up: an earlier departure from a viewport isn't forgotten.
    if (!isTileModeOn() && GetCurVP()->isFloating())
        m_leftViewport |= enterSheetOfLayout();
    m_layoutId = layoutNamed(m_layout);
    ZorvPlotInternalServices::instance()->clearNamedPageSetupRefFromLayoutIfBogus(m_layoutId);
    const Layout layout(m_layoutId);
    m_settings = layout ? std::make_unique<Settings>(layout->modelType()) : nullptr;
    // On false, m_settings may be null or incomplete, so callers must not go on.
    if (!m_settings || m_settings->copyFrom(&*layout) != Zorv::eOk)
        return false;
    if (!layout->modelType())
        m_paper = sheetOnLayout(*layout).paper;
    else if (m_settings->plotType() == Settings::kLayout) // so other programs leave a model that has no sheet
        takeWholeModel();
    if (plotValidator().plotSetupIsUninitialized(m_settings.get())) // the layout stays as it is: the user may
        plotValidator().setDefaultPlotConfig(m_settings.get());     // only want to look
    return true;
}

// Page setups

// A copy. They have to fit the space that is plotted.
bool PlotCommandLine::chooseSettings(const Settings& settings, unsigned withoutPaper, const ZrString& name)
{
    // Everything is checked before the copy, so settings that are refused for their space or paper
    // leave m_settings as it was. The message in withoutPaper is the caller's, with name filled
    // in.
    const bool isModel = m_settings->modelType();
    if (settings.modelType() != isModel) {
        say(isModel ? Message::SettingsAreOfLayouts : Message::SettingsAreOfModels);
        return false;
    }
    if (!hasPaper(settings)) {
        say(withoutPaper, name);
        return false;
    }
    return m_settings->copyFrom(&settings) == Zorv::eOk;
}

bool PlotCommandLine::choosePreviousPlot()
{
    ZrPlotSettingsManager& last = *ZrPlotSettingsManager::getInstance();
    // The last settings of the same space are taken. Settings without paper here mean that nothing
    // was plotted before, hence the message.
    return chooseSettings(m_settings->modelType() ? last.getPreviousModelPlot()
                                                  : last.getPreviousLayoutPlot(),
                          Message::NoPreviousPlot, {});
}

bool PlotCommandLine::chooseSettingsOfLayout(const ZrString& name)
{
    // m_settings started as a copy of this very layout, so there is nothing to fetch, and the
    // question counts as answered.
    if (name.equalsNoCase(m_layout)) {
        say(Message::SettingsAreItsOwn, name);
        return true;
    }
    const Layout layout(layoutNamed(name));
    if (!layout) {
        say(Message::NoSuchPlotName, name);
        return false;
    }
    return chooseSettings(*layout, Message::LayoutHasNoPaper, name);
}

bool PlotCommandLine::chooseSettingsOfDrawing(const ZrString& path, const ZrString& name)
{
    ZrString file = path;
    // Declared before the pointers into it, so that they are destroyed first. The drawing itself
    // goes at the end of this method, which is why its setup has to be copied.
    const std::unique_ptr<ZrDbDatabase> drawing = readNamedDrawing(file);
    if (!drawing)
        return false;
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> setups(drawing->plotSettingsDictionaryId());
    const bool isThere = setups && setups->getAt(name, id) == Zorv::eOk;
    const ZrDbObjectPointer<Settings> setup(id);
    if (!isThere || !setup) {
        say(Message::NoSuchPlotName, name);
        return false;
    }
    if (!chooseSettings(*setup, Message::PageSetupHasNoPaper, name))
        return false;
    m_settings->leaveVisualStyle();
    // Set only after the setup was taken, as an empty name stands for this drawing.
    m_setupFile = file;
    return true;
}

bool PlotCommandLine::useSheet(const ZrPlDSDEntry& sheet, ZrString& reason)
{
    // Before the layout changes, as the viewport belongs to the layout that is still shown.
    enterLeftViewport();
    m_layout = sheet.layout();
    if (layoutNamed(m_layout).isNull() || manager().setCurrentLayout(m_layout, nullptr) != Zorv::eOk ||
        !enterSheet()) {
        say(Message::NoSuchPlotName, m_layout);
        return false;
    }
    // The layout itself is asked, not m_settings: enterSheet may have given the copy a default
    // device, and paper with it.
    if (m_settings->modelType() && !hasPaper(*Layout(m_layoutId)))
        takePlottedModel(); // nobody has chosen a part, and its view may have shown any
    // A setup of another drawing, one of this drawing, or, for the other types, the layout's own
    // settings as enterSheet took them.
    if (sheet.setupType() == ZrPlDSDEntry::kNPSSourceDWG)
        return chooseSettingsOfDrawing(sheet.NPSSourceDWG(), sheet.NPS());
    if (sheet.setupType() != ZrPlDSDEntry::kNPS)
        return true;
    const ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, sheet.NPS()));
    if (!setup)
        reason = wordsOf(Message::NoSuchPlotName, sheet.NPS());
    return setup && chooseSettings(*setup, Message::PageSetupHasNoPaper, sheet.NPS());
}

// Enter: those of the layout itself. "File|Name" stands for a page setup of another drawing, "*Name*" stands
// for another layout's, "<Previous plot>" for the last one's.
bool PlotCommandLine::choosePageSetup()
{
    // Compared below without its angle brackets, so that the user may type the name with or
    // without them.
    const ZrString previous = rcCoreMsg(Message::PreviousPlotName);
    const auto bare = [](const ZrString& marked, const wchar_t* marks) {
        return ZrString(marked).trim(marks);
    };
    for (;;) {
        ZrString name;
        // Read again in each round. Without a name of its own the layout offers no default, and
        // Enter gives an empty answer that leaves the settings alone.
        const ZrString own = m_settings->getPlotSettingsName();
        if (askNameInLine(own.empty() ? Message::AskOtherPageSetup : Message::AskPageSetup, name,
                          {.byDefault = own})
                .isCancelled())
            return false;
        if (name.empty())
            return true;
        // The first bar divides: in "a.dwg|Plan" it is at 5, so the path is the first 5 characters
        // and the setup begins at 6. A choice that fails leads to the question again.
        if (const auto bar = std::wstring_view(name.c_str()).find(L'|'); bar != std::wstring_view::npos) {
            const int length = static_cast<int>(bar);
            if (chooseSettingsOfDrawing(name.substr(0, length), name.substr(length + 1)))
                return true;
        } else if (name[0] == L'*') {
            if (chooseSettingsOfLayout(bare(name, L"*")))
                return true;
        } else if (const ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, name)); setup) {
            // Setups of the drawing go before the previous plot, so one that bears the same name
            // wins.
            if (chooseSettings(*setup, Message::PageSetupHasNoPaper, name))
                return true;
        } else if (bare(name, L"<>").equalsNoCase(bare(previous, L"<>"))) {
            if (choosePreviousPlot())
                return true;
        } else {
            say(Message::NoSuchPlotName, name);
        }
    }
}

// Device and file

// Sheets of others name their printers. The user's own takes the place, with the paper that comes closest.
void PlotCommandLine::replaceMissingDevice()
{
    const ZrString wanted = m_settings->getPlotCfgName();
    const bool isNone = wanted.equalsNoCase(zrplPlotConfigManagerPtr()->getStdConfigName(kNoneDevice));
    // Filled anew each time. The device that plots nothing is replaced as well, but doesn't count
    // as missing, so chooseDevice says nothing about it.
    m_missingDevice = isNone || plotDeviceNamed(wanted) ? ZrString() : wanted;
    if (isNone || !m_missingDevice.empty())
        setDevice(get_plot_environment()->default_config_name());
}

bool PlotCommandLine::chooseDevice(bool plots)
{
    const ZrString none = zrplPlotConfigManagerPtr()->getStdConfigName(kNoneDevice);
    plotValidator().refreshLists(nullptr, RefreshCode::DeviceFiles); // somebody may have added one
    if (plots)
        replaceMissingDevice();
    // Read after the replacement: Enter takes the device that stands in, not the missing one.
    const ZrString usual = m_settings->getPlotCfgName();
    if (!m_missingDevice.empty())
        sayShortfall(Message::DeviceIsReplaced, m_missingDevice, usual);
    for (;;) {
        ZrString name;
        if (askNameInLine(Message::AskPlotDevice, name, {.byDefault = usual}).isCancelled())
            return false;
        if (asksForList(name)) {
            listDevices();
            continue;
        }
        // For a plot, the device that plots nothing ends the command. For a page setup it is a
        // choice like others.
        if (const bool isNone = name.equalsNoCase(none); isNone && plots) {
            say(Message::DevicePlotsNothing);
            return false;
        } else if (isNone) {
            return setDevice(none);
        }
        m_device = plotDeviceNamed(name);
        // Only while setting up a page: Enter keeps the name of a device that isn't there now.
        // m_device stays null then.
        if (!m_device && !plots && name.equalsNoCase(usual))
            return true; // it may come back
        if (!m_device) {
            say(Message::NoSuchPlotName, name);
            continue;
        }
        // A device that the settings already have isn't set again, so their paper and scale stay
        // as they are.
        return name.equalsNoCase(m_settings->getPlotCfgName()) || setDevice(m_device->deviceName());
    }
}

bool PlotCommandLine::setDevice(const wchar_t* name)
{
    plotValidator().setCLIValidator(true);
    // Turns the mode off on each way out, also when the device is refused below.
    const ZrScopeGuard end([] {}, [] { plotValidator().setCLIValidator(false); });
    // Read before the device changes the units. Only a change into pixels resets the scale; from
    // one pixel device to another, a chosen scale stays.
    const bool wasInPixels = m_settings->plotPaperUnits() == Settings::kPixels;
    if (plotValidator().setPlotCfgName(m_settings.get(), name) != Zorv::eOk)
        return false;
    // A scale for millimetres would make a speck of the sheet.
    if (!wasInPixels && m_settings->plotPaperUnits() == Settings::kPixels)
        plotValidator().setStdScaleType(m_settings.get(), Settings::kScaleToFit);
    return true;
}

bool PlotCommandLine::chooseDetails()
{
    return askPlotDetails(*m_settings);
}

// Names come from drawings: they lead to no other folder.
ZrString PlotCommandLine::fileNameOfSheet() const
{
    std::wstring drawing = getSysVarString(L"DWGNAME").c_str(), layout = m_layout.c_str();
    // Cuts the last ending only: "Plan.v2.dwg" becomes "Plan.v2". Without a dot, rfind gives npos,
    // and the smaller of the two is the full length.
    drawing.resize(std::min(drawing.size(), drawing.rfind(L'.')));
    // "A/B" becomes "A_B", as the name is put behind a folder in chooseFile, where a slash would
    // start another one.
    std::ranges::replace(layout, L'/', L'_');
    return ZorvPlotInternalServices::instance()->getPlotFileName(m_device.get(), drawing.c_str(),
                                                                 layout.c_str());
}

bool PlotCommandLine::chooseFile(bool asks)
{
    // Needs m_device. On success either m_isPrinted is set or m_file has a name. A spooled device
    // goes the way of paper, without a question.
    if (isSpooled(*m_device)) {
        m_isPrinted = true;
        return true;
    }
    // What the device is set to, or the file where it can do nothing else. This is also the
    // default of the question below.
    bool isToFile =
        m_device->isPlotToFile() || m_device->plotToFileCapability() == PlotToFileCapability::Always;
    // Asked only where both ways are open and no dialog is used.
    if (asks && m_device->plotToFileCapability() == PlotToFileCapability::Allowed && !usesPlotDialog())
        isToFile = askYesNo(Message::AskPlotToFile, isToFile).is(L"Yes");
    // A cancelled question isn't a Yes either, so this has to come before isToFile is taken as a
    // wish for the printer.
    if (cancel())
        return false;
    if (!isToFile) {
        m_isPrinted = true;
        return true;
    }
    m_device->setPlotToFile(true);
    // Proposes the names of drawing and layout in the folder for plot files. Giving up at the
    // prompt makes the whole step fail.
    m_file = get_plot_environment()->host_services().plotToFileLocation() + L"/" + fileNameOfSheet();
    return ZorvPlotInternalServices::instance()->promptPlotFileName(m_device.get(), m_file);
}

void PlotCommandLine::keepInLayout()
{
    // Lives until the end of the method, so it also spans the update of the paper below.
    const UntouchedViewport follower;
    bool zooms = false;
    {
        // Opened for writing in a block of its own, so that it is closed again before the manager
        // updates the paper.
        const Layout layout(m_layoutId, ZrDb::kForWrite);
        if (!layout)
            return;
        // Asked before the copy, while the layout still has its old settings to compare with.
        zooms = ZorvPlotInternalServices::instance()->updateRequiresZoom(*layout, *m_settings);
        layout->copyFrom(m_settings.get());
        layout->impSettings()->zoomToPaperOnUpdate = false; // the same sheet stays where it is seen
    }
    manager().updateCurrentPaper(zooms);
    ensureValidCurrentPlotStyleName();
}

void plotCmd()
{
    // One plot at a time: while another runs in the background, the user gets a message and
    // nothing is asked.
    if (zrplProcessPlotState() == ProcessPlotState::Background) {
        get_plot_environment()->host_services().alertBackgroundPlotInProgress(nullptr);
        return;
    }
    if (!curDwg)
        return;
    readChangedReferences(*curDwg); // first, as previews and extents show them, too
    // The object lasts for this statement only, so its destructor brings the user back before the
    // command ends.
    if (usesPlotDialog())
        PlotCommandLine().PlotInDialog();
    else
        PlotCommandLine().Plot();
}
