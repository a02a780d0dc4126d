/*
 * Changes viewports on a sheet, above all their scale, and keeps the annotation scale in step. A
 * scale is a name with a ratio of paper to model units: typed text is looked up in the drawing's
 * list by name, then by ratio, and a readable ratio that is missing there is added. Other edits
 * are functions that the questions return, empty when the user gives up; `change` opens the
 * viewports for writing and runs the function on them. A value typed for CANNOSCALE goes through
 * the same lookup by a hook registered at start-up.
 */
#include "views/viewport_edits.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "commandloop/editing_services.h"
#include "database/annotation_scales.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/drawing_units.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewport.h"
#include "documents/DocumentActivity.h"
#include "hostui/menu_at_pointer.h"
#include "layouts/plot_scale.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "runtime/units.h"
#include "throat/machine.h"
#include "ui/QnHostMenu.h"
#include "ui/UiBackend.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"
#include "viewports/current_paper.h"
#include "viewports/layout_viewports.h"
#include "viewports/listed_scales.h"
#include "viewports/message_names.h"
#include "viewports/paper_geometry.h"
#include "viewports/space_switch.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"
#include "views/style_questions.h"
#include "window/viewport_services.h"

namespace
{
using Viewport = ZrDbObjectPointer<ZrDbViewport>;

// Scales

using Scale = SheetScale;

// Typed ones may be rounded. Those of maps are smaller than that.
bool areSame(double ratio, double other)
{
    // The smaller bound counts. At 1:50 that is 1e-6, as a thousandth of 0.02 would be 2e-5. At
    // 1:100000 it is 1e-8; with 1e-6 alone, 1:110000 would pass for the same scale. A ratio of 0
    // equals nothing.
    constexpr double rounding = 1e-6, part = 1e-3;
    return std::abs(ratio - other) < std::min(rounding, part * ratio);
}

bool isSheetMetric()
{
    const ZrDbObjectPointer<ZrDbLayout> sheet(shownLayout());
    return sheet && countsInMillimetres(*sheet);
}

// Linetypes, texts and symbols count so in the model.
bool isModelMetric()
{
    return getSysVarInt(L"MEASUREMENT") || zr::isMetricUnit(getSysVarInt(L"INSUNITS"));
}

// "0.02", "1:50", "1/50", and 1/4"=1'.
std::optional<double> readRatio(const ZrString& text, bool isPaperMetric)
{
    // Feet come first, since the number reader below would stop at the inch sign and refuse the
    // text.
    if (const auto inFeet = readScaleInFeet(text, isPaperMetric))
        return inFeet->paper / inFeet->drawing;
    wchar_t* end = nullptr;
    const double paper = std::wcstod(text, &end);
    double drawing = 1;
    if (end != text.c_str() && (*end == L':' || *end == L'/'))
        drawing = std::wcstod(end + 1, &end);
    // The whole text must be used up. "1:50" gives 0.02, while "1:" leaves a drawing part of 0 and
    // is refused, as is an empty text.
    return !*end && paper > 0 && drawing > 0 ? std::optional(paper / drawing) : std::nullopt;
}

std::optional<Scale> scaleWith(double ratio)
{
    for (const Scale& each : scalesOfDrawing())
        if (areSame(each.ratio, ratio))
            return each;
    return {};
}

// 1/4"=1' is 1:48 in whatever unit the model counts, though the list has it for inches.
std::optional<Scale> findScale(const ZrString& text, bool isPaperMetric)
{
    const std::optional<double> ratio = readRatio(text, isPaperMetric);
    const bool isInFeet = readScaleInFeet(text, isPaperMetric).has_value();
    // An exact name wins over an equal ratio. A name in feet must also have the ratio that the
    // text means for this paper; otherwise the search by ratio decides. `ratio` is set whenever
    // `isInFeet` is, so reading it here is covered.
    for (const Scale& each : scalesOfDrawing())
        if (each.name == text && (!isInFeet || areSame(each.ratio, *ratio)))
            return each;
    return ratio ? scaleWith(*ratio) : std::nullopt;
}

// Also for texts and dimensions from now on.
std::optional<Scale> addScale(double ratio)
{
    const Scale added{nameOfRatio(ratio), ratio};
    // Neither side falls below 1: a ratio of 0.02 is stored as 1 to 50, a ratio of 2 as 2 to 1.
    const ZrDbAnnotationScale context(ZrDbScale(added.name, std::max(ratio, 1.), std::max(1 / ratio, 1.)));
    if (ZrDbObjectContextCollection(curDwg).addContext(&context) != Zorv::eOk)
        return {};
    say(Message::ScaleIsAdded, added.name);
    return added;
}

ZrString scaleOf(const SheetViewports& viewports)
{
    // 0 means that no scale has been seen yet. At the first difference the text for mixed scales
    // is returned; askScale knows it again as an answer and then changes nothing.
    double ratio = 0;
    for (const ZrDbObjectId id : viewports) {
        const Viewport viewport(id);
        const double own = viewport ? viewport->customScale() : 0;
        if (ratio > 0 && !areSame(own, ratio))
            return rcCoreMsg(Message::ScalesDiffer);
        ratio = own;
    }
    const std::optional<Scale> listed = scaleWith(ratio);
    return listed ? listed->name : nameOfRatio(ratio);
}

void listScales()
{
    more(true);
    aprintf(L"\n");
    for (const Scale& each : scalesOfDrawing())
        aprintf(L"  %-20s %f\n", each.name, each.ratio);
    more(false);
}

void tellOfAnnotationsWithout(const ZrDbAnnotationScale* scale, const ZrString& name)
{
    if (scale && hasObjectWithoutScale(curDwg, *scale))
        sayLoss(Message::AnnotationsLackScale, name);
}

// False: all are locked.
bool apply(const SheetViewports& viewports, const Scale& scale)
{
    const std::unique_ptr<ZrDbAnnotationScale> annotations = annotationScaleNamed(scale.name);
    bool isTaken = false;
    int locked = 0; // also those that were placed as named views, which nobody has locked
    change(viewports, [&](ZrDbViewport& each) {
        if (each.isLocked()) {
            ++locked;
            return;
        }
        updateViewportAnnotationScale(&each, annotations.get());
        each.setCustomScale(scale.ratio);
        isTaken = true;
    });
    // Locked viewports are only counted during the pass, so the user gets one message for all of
    // them.
    if (locked)
        sayLoss(Message::LockedKeepScale, locked);
    redrawAnnotations();
    if (isTaken)
        tellOfAnnotationsWithout(annotations.get(), scale.name);
    return isTaken;
}

ViewportChange plottedAs(ZrDbViewport::ShadePlotType type, ZrDbObjectId style = {})
{
    // The arguments are captured by value, because the function runs after this call has returned.
    return [=](ZrDbViewport& each) { each.setShadePlot(type, style); };
}
} // namespace

std::vector<SheetScale> scalesOfDrawing()
{
    // The list is allocated by the call and has to be freed with the same count, after the rows
    // have been taken over. Rows without drawing units are left out, as they would divide by zero;
    // 1 paper unit to 50 drawing units becomes 0.02.
    ZrScaleEntry* entries = nullptr;
    int count = 0;
    zredLoadAndFilterScaleList(entries, count, getSysVarInt(L"HIDEXREFSCALES"), true, curDwg);
    std::vector<Scale> scales;
    for (int i = 0; i < count; ++i)
        if (entries[i].drawingUnits > 0)
            scales.push_back({entries[i].name, entries[i].paperUnits / entries[i].drawingUnits});
    zredFreeScaleList(entries, count);
    return scales;
}

std::optional<SheetScale> askScale(const ZrString& now)
{
    for (ZrString answer;
         askText(Message::AskViewportScale, answer, {.byDefault = now, .list = listScales}).isGiven();) {
        // Enter on the default for mixed scales arrives here, so the viewports keep their
        // different scales.
        if (answer.empty() || answer == rcCoreMsg(Message::ScalesDiffer))
            return {};
        if (const std::optional<Scale> scale = findScale(answer, isSheetMetric()))
            return scale;
        const std::optional<double> ratio = readRatio(answer, isSheetMetric());
        // A readable ratio that the list lacks becomes a new scale. If it can't be added, the
        // answer is refused like an unreadable one.
        if (const std::optional<Scale> added = ratio ? addScale(*ratio) : std::nullopt)
            return added;
        if (!refuseAndAskAgain(Message::NoSuchScale, answer))
            break;
    }
    return {};
}

static void annotateAt(const std::optional<Scale>& scale)
{
    const auto annotations = scale ? annotationScaleNamed(scale->name) : nullptr,
               now = BagVars::getAnnoScale();
    // Setting the scale that is already current is skipped, and with it the warning about objects
    // that lack it.
    const bool isSame = annotations && now && now->uniqueIdentifier() == annotations->uniqueIdentifier();
    if (annotations && !isSame && BagVars::setAnnoScale(annotations.get(), L"CANNOSCALE"))
        tellOfAnnotationsWithout(annotations.get(), scale->name);
}

void annotateAtScale(double ratio)
{
    const std::optional<Scale> listed = scaleWith(ratio);
    annotateAt(listed ? listed : addScale(ratio)); // also for texts and symbols that are still to come
}

void annotateAtListedScale(double ratio)
{
    annotateAt(scaleWith(ratio));
}

bool isAnnotatedAtScale(double ratio)
{
    double now = 0;
    const auto scale = BagVars::getAnnoScale();
    return ratio > 0 && scale && scale->getScale(now) == Zorv::eOk && areSame(now, ratio);
}

bool zredScaleContextMenu(const ZrGePoint3d& place, SheetScale& scale)
{
    constexpr int current = 0;
    ZrPoint<int> pixel;
    if (activity().scriptAnswers || !uiBackend() || !uiBackend()->showsMenus() ||
        !zredCoordFromWorldToPixel(current, place.data(), pixel))
        return false;
    const std::vector<Scale> scales = scalesOfDrawing();
    // A scale with a name is sought by name, one without by its ratio, so a caller may know only
    // the ratio. The row found gets the check mark.
    const auto now = std::ranges::find_if(scales, [&](const Scale& each) {
        return scale.name.empty() ? areSame(each.ratio, scale.ratio) : each.name == scale.name;
    });
    QnHostMenu menu;
    menu.createContextMenu();
    // Items are numbered from 1 in the order of the list, which leaves 0 for no choice; the chosen
    // number less 1 is the row.
    unsigned id = 0;
    for (auto each = scales.begin(); each != scales.end(); ++each)
        menu.appendItem(QnHostMenuItem(++id, each->name, each == now, true));
    if (const int chosen = showMenuAt(pixel, menu); chosen > 0)
        scale = scales[static_cast<std::size_t>(chosen) - 1];
    // True says only that the menu was shown. When nothing was chosen, `scale` is as it came.
    return true;
}

void change(const SheetViewports& viewports, const ViewportChange& change)
{
    // An empty function turns the list into an empty one, so the result of an abandoned question
    // can be passed on as it is. Viewports that can't be opened are passed over.
    for (const ZrDbObjectId id : change ? viewports : SheetViewports())
        if (const Viewport viewport(id, ZrDb::kForWrite); viewport)
            change(*viewport);
}

void switchViewports(const SheetViewports& viewports, bool isOn)
{
    constexpr int asksNoLonger = 5;
    const auto shown =
        std::ranges::count_if(viewports, [](ZrDbObjectId id) { return findvport(id) != nullptr; });
    // The question comes only if the given viewports include all that are shown, less one in the
    // count for the sheet itself: 3 shown among them with a count of 4. EXPERT at 5 or above
    // suppresses it.
    if (!isOn && shown > 0 && shown == zredNumberOfViewports() - 1 &&
        getSysVarInt(L"EXPERT") < asksNoLonger && !askYesNo(Message::AskLastViewportsOff, false).is(L"Yes"))
        return;
    change(viewports, [&](ZrDbViewport& each) { each.turnOn(isOn); });
}

ViewportChange askLock()
{
    const Answer answer = askWord(Message::AskLock);
    if (!answer.isOption())
        return {};
    return [locks = answer.is(L"ON")](ZrDbViewport& each) {
        locks ? each.setLocked() : each.setUnlocked();
        // Reactors are told after the record has changed, with the displayed viewport that belongs
        // to it.
        ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportLockStatusChanged,
                                                findvport(each.objectId()), locks);
    };
}

ViewportChange askHiddenLines()
{
    const Answer answer = askWord(Message::AskHideplot);
    return answer.isOption() ? plottedAs(answer.is(L"ON") ? ZrDbViewport::kHidden : ZrDbViewport::kWireframe)
                             : ViewportChange();
}

ViewportChange askShadePlot()
{
    constexpr std::pair<const wchar_t*, ZrDbViewport::ShadePlotType> ways[] = {
        {L"Displayed", ZrDbViewport::kAsDisplayed},
        {L"Wireframe", ZrDbViewport::kWireframe},
        {L"Hidden", ZrDbViewport::kHidden},
        {L"Rendered", ZrDbViewport::kRendered}};
    const Answer answer = askWord(Message::AskShadeplot, {.byDefault = L"Displayed"});
    if (const auto* const way = answer.rowIn(ways))
        return plottedAs(way->second);
    // Visualstyle isn't in the table because it needs a second question; no style from there means
    // no change at all.
    const ZrDbObjectId style = answer.is(L"Visualstyle") ? askVisualStyle() : ZrDbObjectId();
    return style.isNull() ? ViewportChange() : plottedAs(ZrDbViewport::kVisualStyle, style);
}

void resetLayersIn(const SheetViewports& viewports)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(curDwg->tableId(SymbolKind::Layer));
    // Each layer is opened once and cleared for all the viewports. Without the table the loop ends
    // at once.
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i), ZrDb::kForWrite); layer)
            for (const ZrDbObjectId viewport : viewports)
                layer->removeViewportOverrides(viewport);
}

void ccVPEDIT()
{
    if (sheetIsOutOfReach())
        return;
    const SheetScope sheet;
    const SheetViewports viewports = selectViewports();
    if (viewports.empty())
        return;
    const Answer answer = askWord(Message::AskViewportEdit, {.byDefault = L"Scale"});
    if (answer.is(L"ON") || answer.is(L"OFF"))
        switchViewports(viewports, answer.is(L"ON"));
    else if (answer.is(L"Lock"))
        change(viewports, askLock());
    else if (answer.is(L"Scale"))
        if (const std::optional<SheetScale> scale = askScale(scaleOf(viewports)); scale)
            apply(viewports, *scale);
}

// A ratio that the drawing doesn't list yet becomes one of its scales.
static short takeRatio(SysvarValue& value)
{
    if (!curDwg)
        return 0;
    // Units of the model decide here, while askScale goes by those of the sheet. Text that is
    // neither a known name nor a ratio stays as typed; any other is replaced by the name in the
    // list.
    std::optional<Scale> scale = findScale(value.text, isModelMetric());
    if (const std::optional<double> ratio = readRatio(value.text, isModelMetric()); ratio && !scale)
        scale = addScale(*ratio);
    if (scale)
        value.text = scale->name;
    return 0;
}
// Its initialiser does the registering; nothing reads the value.
[[maybe_unused]] static const bool hasRules = whenVariableIsSet(L"CANNOSCALE", nullptr, takeRatio);
