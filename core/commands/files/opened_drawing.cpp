/*
 * Gathers usage figures once a drawing has been opened. The entry point leaves at once when usage
 * isn't being recorded or the document has no database; otherwise it writes the opening time and
 * lets one helper after another count styles, views, viewports and proxy settings. The helpers
 * read objects and change nothing in the drawing. Some of them ask for the current viewport, the
 * scales or system variables without naming a drawing, so the opened one has to be current by
 * then. The document event comes last and has a permission of its own.
 */
#include "files/opened_drawing.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbPlotSettings.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "documents/ZrApDocument.h"
#include "references/statistics.h"
#include "reporting/usage_record.h"
#include "variables/system_variables.h"
#include "variables/value_text.h"
#include "viewports/graphics_view.h"
#include "viewports/ZrViewport.h"
#include "views/viewport_edits.h"

namespace
{
// Cuts off the fraction, so 2 of 3 gives 66%. With nothing to count it gives 0% instead of
// dividing by zero.
ZrString percentage(int part, int whole)
{
    return ZrString::format(L"%d%%", whole ? part * 100 / whole : 0);
}

void recordStyles(const ZrDbDatabase& drawing)
{
    // The style's name is looked up just when the record is wanted and there is a viewport to ask.
    // This record ends with the if, before the next one begins.
    if (UsageRecord record(L"WLQCurrentVisualStyle", L"SLQCurrentVisualStyle"); record && GetCurVP())
        record.add(L"ALQCurrentVisualStyle", visualStyleName(GetCurVP()->visualStyleId()));
    UsageRecord record(L"WDisplayPlotStyles", L"SDisplayPlotStyles");
    int on = 0, off = 0;
    // Layouts and saved page setups are both read as plot settings, so one loop counts them
    // together. Entries that can't be opened as such count neither as on nor as off.
    for (const ZrDbObjectId id : {drawing.layoutDictionaryId(), drawing.plotSettingsDictionaryId()})
        for (ZrDbDictionaryIterator each(ZrDbObjectPointer<ZrDbDictionary>(id).object()); !each.done();
             each.next())
            if (const ZrDbObjectPointer<ZrDbPlotSettings> settings(each.objectId()); settings)
                ++(settings->showPlotStyles() ? on : off);
    record.add(L"ADisplayPlotStylesOn", ZrString::format(L"%d", on));
    record.add(L"ADisplayPlotStylesOff", ZrString::format(L"%d", off));
}

void recordViews(const ZrDbDatabase& drawing)
{
    int views[2] = {}, withLayers[2] = {}; // of the model, of sheets
    for (SymUtil::Iterator each(SymUtil::kView, &drawing, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step())
        if (const ZrDbObjectPointer<ZrDbViewTableRecord> view(each.getRecordId()); view) {
            // The bool serves as the index: false counts for the model, true for sheets. The next
            // line adds 1 when the view has a layer state, so of 4 model views with 1 such state
            // 25% are recorded.
            ++views[view->isPaperspaceView()];
            withLayers[view->isPaperspaceView()] += !view->layerState().empty();
        }
    UsageRecord record(L"WayPoint.DwgNamedViewAnalysis", L"State.DwgNamedViewAnalysis");
    record.add(L"Attribute.ModelNamedViewCount", views[0]);
    record.add(L"Attribute.PaperNamedViewCount", views[1]);
    record.add(L"Attribute.PercentModelLayerSnapShotView", percentage(withLayers[0], views[0]));
    record.add(L"Attribute.PercentPaperLayerSnapShotView", percentage(withLayers[1], views[1]));
}

void recordViewports(const ZrDbDatabase& drawing)
{
    // Lets a scale written as 0.333333 pass for 1:3, as the two differ by about 0.0000003.
    constexpr double tolerance = 1e-6;
    const std::vector<SheetScale> scales = scalesOfDrawing();
    int all = 0, ownScales = 0;
    for (const ZrDbObjectId id : drawing.getViewportArray()) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id);
        // Uses the viewport without a check, so it must not be called before the test below has
        // passed.
        const auto isItsScale = [&](const SheetScale& each) {
            return std::abs(each.ratio - viewport->customScale()) < tolerance;
        };
        // Number 1 is left out of both counts, or each sheet that has one would raise the total
        // and shift the percentage.
        if (!viewport || viewport->number() == 1)
            continue;
        ++all;
        // Adds 1 when no scale of the list fits. With 2 such viewports out of 8, 25% are recorded.
        ownScales += std::ranges::none_of(scales, isItsScale);
    }
    UsageRecord record(L"WayPoint.DwgViewportAnalysis", L"State.DwgViewportAnalysis");
    record.add(L"Attribute.PaperSpaceViewportCount", all);
    record.add(L"Attribute.PercentCustomScaleViewport", percentage(ownScales, all));
}

void recordProxies()
{
    UsageRecord record(L"WayPoint.Purge", L"State.Purge");
    // The variable's name becomes part of the attribute's, so each of the three has an entry of
    // its own.
    for (const wchar_t* const variable : {L"PROXYNOTICE", L"PROXYSHOW", L"PROXYGRAPHICS"})
        record.add(L"Attribute.ProxySysvar" + ZrString(variable), getSysVarInt(variable, 1));
}

// What the drawing keeps tells of the drawing; other variables tell of its user.
void tellDocument(const ZrApDocument& document, const ZrDbDatabase& drawing)
{
    // Asked before anything is collected, as going through all the variables would be wasted
    // otherwise.
    if (!zrtallyUtil()->canLogDocumentOpenEvent())
        return;
    ZrTallyDocumentInfo info{drawing.getFingerprintGuid(), document.fileName(), {}};
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        SysvarValue value;
        // The storage type is tested first, so values of the user's own variables aren't even
        // fetched. A variable that yields no value is left out.
        if (variable.storageType() == ZrRxVariable::Drawing && variable.getValue(value))
            info.variables.emplace_back(variable.name(), edval(variable, value));
        return true;
    });
    zrtallyUtil()->logDocumentOpenEvent(info);
}
} // namespace

void recordOpenedDrawing(const ZrApDocument& document, std::chrono::duration<double> time)
{
    const ZrDbDatabase* const drawing = document.database();
    if (!zrtallyUtil()->isOperational() || !drawing)
        return;
    {
        // The braces end this record before the helpers begin theirs.
        UsageRecord record(L"WPerformanceInfo", L"SPerformanceInfo");
        // The duration counts in seconds, so 1234 milliseconds are recorded as 1.23.
        record.add(L"RequiredOpenTime", ZrString::format(L"%.2f", time.count()));
        record.add(L"ADwgFilePath", document.fileName());
    }
    recordStyles(*drawing);
    Quenlark::Zorvexa::Core::Xrefs::recordReferences();
    recordViews(*drawing);
    recordViewports(*drawing);
    recordProxies();
    tellDocument(document, *drawing);
}
