// What -PLOT asks besides the device: paper, orientation, area, scale and place.
#include <algorithm>
#include <array>
#include <cmath>
#include <cwchar>
#include <string_view>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "documents/DocumentActivity.h"
#include "layouts/message_names.h"
#include "layouts/plot_command.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_scale.h"
#include "layouts/plot_services.h"
#include "layouts/plot_style_lists.h"
#include "layouts/plot_style_names.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/paper_orientation.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "runtime/file_names.h"
#include "runtime/units.h"
#include "throat/machine.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

using Settings = ZrDbPlotSettings;

namespace
{

// Returns false in every case, so that accept() can report and fail in one expression. askOffset()
// uses it only for the message and asks again.
bool refuse()
{
    say(Message::PlotSettingRefused);
    return false;
}

// Wraps each change made through the validator: eOk gives true without a word, any other status is
// told to the user and gives false, which either repeats the question or ends it.
bool accept(Zorv::ErrorStatus status)
{
    return status == Zorv::eOk || refuse();
}

// "A3" stands for "ISO A3 (297.00 x 420.00 MM)": how it lies is asked next.
bool isShortFor(const ZrString& typed, const ZrString& shown)
{
    // Without " (" in the name, find() gives npos and substr() keeps all of it. With "ISO A3
    // (297.00 x 420.00 MM)" bare is "ISO A3": a typed "A3" fails the first comparison and matches
    // the second one, as "ISO A3".
    const std::wstring whole = shown.c_str(), bare = whole.substr(0, whole.find(L" ("));
    return typed.equalsNoCase(bare.c_str()) || (L"ISO " + typed).equalsNoCase(bare.c_str());
}

// Users know papers by the names that lists show, programs by the others.
ZrString findPaper(Settings& settings, const ZrString& name)
{
    ZrArray<const wchar_t*> papers;
    plotValidator().canonicalMediaNameList(&settings, papers);
    ZrString alike;
    for (const wchar_t* const canonical : papers) {
        const wchar_t* shown = L"";
        plotValidator().getLocaleMediaName(&settings, canonical, shown);
        if (name.equalsNoCase(shown) || name.equalsNoCase(canonical))
            return canonical;
        // Only the first paper with a fitting short name is remembered, and the search goes on,
        // since a full name further down the list must win over it. If nothing fits, the result is
        // empty.
        if (alike.empty() && isShortFor(name, shown))
            alike = canonical;
    }
    return alike;
}

void listPapers(Settings& settings)
{
    ZrArray<const wchar_t*> papers;
    plotValidator().canonicalMediaNameList(&settings, papers);
    more(true);
    // The array only gives the number of papers here; the shown names are fetched by index, and
    // those that can't be had are left out.
    for (int i = 0; i < papers.length(); ++i)
        if (const wchar_t* shown = L""; plotValidator().getLocaleMediaName(&settings, i, shown) == Zorv::eOk)
            aprintf(L"\n  \"%s\"", shown);
    aprintf(L"\n");
    more(false);
}

bool askPaper(Settings& settings)
{
    const wchar_t* shown = L"";
    plotValidator().refreshLists(&settings, RefreshCode::DeviceFiles);
    plotValidator().getLocaleMediaName(&settings, settings.getCanonicalMediaName(), shown);
    const ZrString current = shown;
    for (;;) {
        ZrString name;
        if (askNameInLine(Message::AskPaper, name, {.byDefault = current}).isCancelled())
            return false;
        if (asksForList(name)) {
            listPapers(settings);
            continue;
        }
        // Enter brings the default back, which must not go through changePaper(). If the current
        // paper has no shown name, this way out is closed and even an empty answer is looked up.
        if (!current.empty() && name.equalsNoCase(current))
            return true; // its units stay, too
        // The settings are touched only once a paper is found. An unknown name and a refused paper
        // both lead back to the question.
        if (const ZrString paper = findPaper(settings, name); paper.empty())
            say(Message::NoSuchPlotName, name);
        else if (accept(changePaper(settings, paper)))
            return true;
    }
}

// A sheet that was drawn in inches doesn't shrink to millimetres, as the scale counts in the new units.
bool keepSizeOfSheet(Settings& settings)
{
    if (scalesToFit(settings))
        return true;
    double paper = 1, drawing = 1;
    // The new units must already be set here. From millimetres to inches, 1=1 becomes 1=25.4: an
    // inch of paper now holds what 25.4 millimetres held. The other way 1=1 becomes 25.4=1. A
    // sheet scaled to fit has no such numbers to keep.
    settings.getCustomPrintScale(paper, drawing);
    (settings.plotPaperUnits() == Settings::kInches ? drawing : paper) *= zr::inch;
    return accept(plotValidator().setCustomPrintScale(&settings, paper, drawing));
}

// Scripts answer the same questions for all papers of a device.
bool makesPictures(const Settings& settings)
{
    // A device that isn't found, or has no configuration, counts as one that makes no pictures, so
    // the units are asked.
    const auto device = plotDeviceNamed(settings.getPlotCfgName());
    return device && device->plotConfig() && device->plotConfig()->driver == MR_Plot_Config::Driver::Png;
}

bool askUnits(Settings& settings)
{
    // Pixels have no entry in the table below, so they must leave before it is indexed.
    if (settings.plotPaperUnits() == Settings::kPixels || makesPictures(settings))
        return true;
    // The order has to be that of PlotPaperUnits: its value picks the default from here, and the
    // place of the answer is cast back to it.
    constexpr const wchar_t* units[] = {L"Inches", L"Millimeters"};
    const Settings::PlotPaperUnits before = settings.plotPaperUnits();
    const Answer answer = askWord(Message::AskPaperUnits, {.byDefault = units[before]});
    if (!answer.isOption())
        return false;
    const auto chosen = static_cast<Settings::PlotPaperUnits>(answer.placeIn(units));
    // keepSizeOfSheet() reads the units to choose which side of the scale to multiply, so it has
    // to come after they are set. Unchanged units must not get there, or the scale would grow by
    // an inch's worth each time.
    return accept(plotValidator().setPlotPaperUnits(&settings, chosen)) &&
           (settings.modelType() || chosen == before || keepSizeOfSheet(settings));
}

// The rotation counts quarter turns relative to how the paper itself lies, so the words for the
// orientation have to be translated with the paper's width and height.
bool askOrientation(Settings& settings)
{
    double width = 0, height = 0;
    settings.getPlotPaperSize(width, height);
    const bool isUpright = height >= width;
    const Answer answer =
        askWord(Message::AskOrientation, {.byDefault = isLandscape(settings) ? L"Landscape" : L"Portrait"});
    if (!answer.isOption())
        return false;
    // Rotations 2 and 3 are the upside-down ones, hence the division by 2 for the default.
    const bool isUpsideDown = askYesNo(Message::AskUpsideDown, settings.plotRotation() / 2 != 0).is(L"Yes");
    // One turn is needed when the wish and the sheet differ: landscape on an upright sheet, or
    // portrait on a wide one. Upside down adds two. Landscape on an upright sheet, upside down,
    // gives 1 + 2 = 3; portrait on the same sheet gives 0.
    const int turns = (answer.is(L"Landscape") == isUpright) + 2 * isUpsideDown;
    // askYesNo() is only compared with "Yes" above, so a cancelled question looks like a no.
    // cancel() tells them apart before anything is stored.
    return !cancel() &&
           accept(plotValidator().setPlotRotation(&settings, static_cast<Settings::PlotRotation>(turns)));
}

bool askWindow(Settings& settings)
{
    DisplayRect window;
    ZorvPlotInternalServices& services = *ZorvPlotInternalServices::instance();
    const Answer answer = services.getWindow(false, window);
    if (answer.isCancelled())
        services.setCommandCancelledState(true); // there is no dialog to go back to
    // This sets only the corners; the plot type is left to askArea(), which sets it afterwards.
    return answer.isGiven() && accept(plotValidator().setPlotWindowArea(&settings, window.xMin, window.yMin,
                                                                        window.xMax, window.yMax));
}

bool askArea(Settings& settings)
{
    constexpr std::pair<const wchar_t*, Settings::PlotType> types[] = {
        {L"Display", Settings::kDisplay}, {L"Extents", Settings::kExtents}, {L"Limits", Settings::kLimits},
        {L"View", Settings::kView},       {L"Window", Settings::kWindow},   {L"Layout", Settings::kLayout}};
    for (;;) {
        const auto* now =
            std::ranges::find(types, settings.plotType(), [](const auto& each) { return each.second; });
        // The end of the table must be tested before now is read. Layout isn't offered for model
        // space nor Limits for a layout, so a type that doesn't fit, or isn't in the table, is
        // replaced by the first row, Display.
        if (now == std::end(types) ||
            now->second == (settings.modelType() ? Settings::kLayout : Settings::kLimits))
            now = types;
        const auto* const chosen =
            askWord(settings.modelType() ? Message::AskModelArea : Message::AskLayoutArea,
                    {.byDefault = now->first})
                .rowIn(types);
        if (!chosen)
            return false;
        const Settings::PlotType type = chosen->second;
        // A window that isn't given or is refused ends the questions, whereas a refused view name
        // below starts again with the area.
        if (type == Settings::kWindow && !askWindow(settings))
            return false;
        if (ZrString view; type == Settings::kView) {
            if (askNameInLine(Message::AskPlottedView, view, {.byDefault = settings.getPlotViewName()})
                    .isCancelled())
                return false;
            if (!accept(plotValidator().setPlotViewName(&settings, view))) {
                continue;
            }
        }
        // The type comes last, when the window or the view name it refers to is already in the
        // settings.
        if (accept(plotValidator().setPlotType(&settings, type)))
            return true;
    }
}

// Takes any beginning of a word, in either case: "f" or "_f" will do for "_Fit". An empty answer
// and a lone "_" would be the start of such words too, so they are ruled out. An answer longer
// than the word never matches.
bool isStartOf(const ZrString& answer, const ZrString& word)
{
    return !answer.empty() && answer != L"_" && word.substr(0, answer.length()).equalsNoCase(answer);
}

bool askScale(Settings& settings)
{
    double paper = 1, drawing = 1;
    settings.getCustomPrintScale(paper, drawing);
    // The default is written as it can be typed: 1 on paper for 50 in the drawing is shown as
    // "1=50". If it is accepted with Enter, it is read again like any other answer.
    const ZrString fit = rcCoreMsg(Message::FitWord),
                   current = scalesToFit(settings) ? fit : ZrString::format(L"%.6g=%.6g", paper, drawing);
    for (;;) {
        ZrString answer;
        if (askText(Message::AskPlotScale, answer, {.byDefault = current}).isCancelled())
            return false;
        // The word is accepted in the language of the messages and, with the underscore, in
        // English.
        const bool fits = isStartOf(answer, fit) || isStartOf(answer, L"_Fit");
        const std::optional<PlotScale> scale =
            fits ? std::nullopt : readPlotScale(answer, settings.plotPaperUnits() != Settings::kInches);
        // Past this test there is either the word for fitting or a scale that could be read, so
        // scale may be dereferenced below whenever fits is false.
        if (!fits && !scale)
            say(Message::PlotScaleHelp);
        else if (accept(fits ? plotValidator().setStdScaleType(&settings, Settings::kScaleToFit)
                             : plotValidator().setCustomPrintScale(&settings, scale->paper, scale->drawing)))
            return true;
    }
}

bool askOffset(Settings& settings)
{
    if (settings.plotType() == Settings::kLayout)
        return true; // the sheet has its place
    // The settings keep the origin in millimetres, while people see and type it in the units of
    // the paper: 1 in inches is stored as 25.4, and divided by the same factor to be shown.
    const double unit = settings.plotPaperUnits() == Settings::kInches ? zr::inch : 1;
    double x = 0, y = 0;
    settings.getPlotOrigin(x, y);
    const ZrString centre = rcCoreMsg(Message::CentreWord),
                   current =
                       settings.plotCentered() ? centre : ZrString::format(L"%.2f,%.2f", x / unit, y / unit);
    for (;;) {
        ZrString answer;
        if (askText(Message::AskPlotOffset, answer, {.byDefault = current}).isCancelled())
            return false;
        // The words are tried before the comma is looked for, as they contain none and would be
        // refused as numbers.
        if (isStartOf(answer, centre) || isStartOf(answer, L"_Center"))
            return accept(plotValidator().setPlotCentered(&settings, true));
        const std::wstring text = answer.c_str();
        const auto comma = text.find(L',');
        // "10,20" is split at its first comma, and both halves have to be numbers. Anything else
        // is refused and asked again.
        if (comma != text.npos && scanrval(text.substr(0, comma).c_str(), &x, false) &&
            scanrval(text.substr(comma + 1).c_str(), &y, false))
            return accept(plotValidator().setPlotOrigin(&settings, x * unit, y * unit));
        refuse();
    }
}

// Plots take them from there, too.
void lookForStylesBesideDrawing()
{
    // The folder belongs to the shared configuration manager and follows the current drawing, so
    // it is set anew before style tables are asked for or listed.
    zrplPlotConfigManagerPtr()->setStyleFolder(zr::folderOf(GetCurrentDrawingName()));
}

void listStyleTables()
{
    more(true);
    for (const ZrString& table : plotStyleTables())
        aprintf(L"\n  \"%s\"", table);
    aprintf(L"\n");
    more(false);
}

// Users leave out the ending.
ZrString fileOfStyles(const ZrString& name)
{
    // With colour-dependent styles "mono" is tried as "mono.ctb", else as "mono.stb". If there is
    // no such table the name is returned as typed, which also covers names that already have their
    // ending.
    const ZrString file = name + (curDwg->plotStyleMode() ? L".ctb" : L".stb");
    return GetPlotStyleTableType(file) == PlotStyleTableType::None ? name : file;
}

// What the styles do; "." or the word for none: objects are plotted as they look.
bool askStyles(Settings& settings)
{
    lookForStylesBesideDrawing();
    // A table that is named in the settings but switched off counts as none.
    const ZrString none = zrdbGetReservedString(ZrDb::kNoneName, true),
                   table = settings.getCurrentStyleSheet(),
                   current = settings.plotPlotStyles() && !table.empty() ? table : none;
    for (;;) {
        ZrString name;
        if (askNameInLine(Message::AskStyleTable, name, {.byDefault = current}).isCancelled())
            return false;
        if (name == current)
            return true; // also one that isn't on this computer: the plot tells it
        if (asksForList(name)) {
            listStyleTables();
            continue;
        }
        const ZrString file = fileOfStyles(name);
        const bool isNone = name == L"." || name.equalsNoCase(none) || name.equalsNoCase(L"_None");
        // This is tested before the search for the file, so that a table of the wrong kind gets
        // the message about its kind and not the one about unknown names.
        if (isTableOfOtherKind(name)) {
            say(curDwg->plotStyleMode() ? Message::StylesAreByColour : Message::StylesAreByName);
        } else if (!isNone && GetPlotStyleTableType(file) == PlotStyleTableType::None) {
            say(Message::NoSuchPlotName, file);
        } else if (accept(plotValidator().setCurrentStyleSheet(&settings, isNone ? L"" : file.c_str()))) {
            // A chosen table has to be switched on, or it would be kept without effect. For none
            // the flag stays as it is, since the empty name already means none above.
            if (!isNone)
                settings.setPlotPlotStyles(true);
            return true;
        }
    }
}

bool askWeights(Settings& settings)
{
    // The answer is stored at once, and cancel() then decides whether the questions go on.
    settings.setPrintLineweights(askYesNo(Message::AskPlotWeights, settings.printLineweights()).is(L"Yes"));
    return !cancel();
}

bool printsInLines(const ZrViewport& viewport)
{
    return !viewport.plotAsRaster() && !viewport.plotHidden();
}
bool isShaded(const ZrViewport& viewport)
{
    return viewport.plotAsRaster();
}

// Visits each viewport window and asks the predicate about the current one. With tiled viewports
// all count; on a layout only the floating ones do, so the sheet itself is left out.
template <class Are> bool hasViewsThat(Are are)
{
    bool isAny = false;
    for (ALLWNDSIterHelper each; !each.done(); each.next())
        isAny |= (isTileModeOn() || GetCurVP()->isFloating()) && are(*GetCurVP());
    return isAny;
}

// This is for what lies on the sheet itself; its views have their own.
bool askHidden(Settings& settings)
{
    settings.setPlotHidden(askYesNo(Message::AskPlotHidden, settings.plotHidden()).is(L"Yes"));
    // The hint is needed only if the sheet is to hide lines while some view on it is printed
    // neither hidden nor shaded.
    if (!cancel() && settings.plotHidden() && !settings.modelType() && hasViewsThat(printsInLines))
        say(Message::ViewsShowHiddenLines);
    return !cancel();
}

bool askQuality(Settings& settings)
{
    if (!hasViewsThat(isShaded))
        return true; // then nobody has to choose how fine they are printed
    // The place in this table is the level stored in the settings, so the order must stay. The
    // capital E sets the short form of prEsentation apart from that of Preview.
    constexpr const wchar_t* qualities[] = {L"Draft",        L"Preview", L"Normal",
                                            L"prEsentation", L"Maximum", L"Custom"};
    // A stored level outside 0 to 5 is clamped, or it would read beyond the table.
    const Answer answer = askWord(Message::AskShadeQuality,
                                  {.byDefault = qualities[std::clamp(settings.shadePlotResLevel(), 0, 5)]});
    // Starts with the stored value, so that any quality but Custom writes the old number back
    // unchanged.
    int dots = settings.shadePlotCustomDPI();
    if (!answer.isOption() ||
        (answer.is(L"Custom") &&
         !askInteger(Message::AskShadeDots, dots, {.byDefault = dots, .least = 1, .most = 10'000}).isGiven()))
        return false;
    // Level and dots are stored only after both questions are answered; a cancelled one leaves
    // both as they were.
    settings.setShadePlotResLevel(answer.placeIn(qualities));
    settings.setShadePlotCustomDPI(dots);
    return true;
}

} // namespace

// The first question that returns false ends the chain, and what was answered before stays in the
// settings. The order matters: the orientation needs the size of the paper, scale and offset count
// in the chosen units, and the offset isn't asked when the area is the layout.
bool askPlotDetails(Settings& settings)
{
    return askPaper(settings) && askUnits(settings) && askOrientation(settings) && askArea(settings) &&
           askScale(settings) && askOffset(settings) && askStyles(settings) && askWeights(settings) &&
           askHidden(settings) && askQuality(settings);
}

// Unlike askWindow() it leaves the cancelled state of the command alone, and it also sets the
// type, after the corners that the type refers to.
bool askPlotWindow(Settings& settings)
{
    DisplayRect window;
    return ZorvPlotInternalServices::instance()->getWindow(false, window).isGiven() &&
           accept(plotValidator().setPlotWindowArea(&settings, window.xMin, window.yMin, window.xMax,
                                                    window.yMax)) &&
           accept(plotValidator().setPlotType(&settings, Settings::kWindow));
}

// Gives the tables of the kind that the drawing uses, with copies of their names, so the result
// doesn't depend on the validator's list.
std::vector<ZrString> plotStyleTables()
{
    lookForStylesBesideDrawing();
    ZrArray<const wchar_t*> all;
    plotValidator().plotStyleSheetList(all);
    std::vector<ZrString> tables;
    for (const wchar_t* const table : all)
        if (!isTableOfOtherKind(table))
            tables.emplace_back(table);
    return tables;
}
