/*
 * Changes a drawing between the usual sizes in inches and the metric ones. A value is exchanged if
 * it is still exactly the usual one of the other measurement, so what somebody has set stays. The
 * header comes first, then the patterns of hatches, and last the current styles, if nothing in the
 * drawing can depend on them. Header and dimension style share one table and one comparison.
 */
#include "database/usual_sizes.h"

#include <numbers>

#include "database/hatch_patterns.h"
#include "database/header_methods.h"
#include "database/open_objects.h"
#include "database/symbol_records.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMLeaderStyle.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTableStyle.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "runtime/units.h"

namespace
{

// A header variable by name, with its usual metric value. The one in inches isn't listed: it comes
// from a fresh header.
struct MetricValue {
    const wchar_t* variable;
    ZrDbHeaderValue value;
};

const std::vector<MetricValue>& metricValues()
{
    using Whole = short;
    // Each value needs the type of its variable, or the comparison with the header's can't match;
    // hence Whole, as a plain 2 would be an int. Each name has to be known to
    // zrdbName2HdrMethod(), whose answer is used unchecked.
    static const std::vector<MetricValue> values = {
        {L"TEXTSIZE", 2.5},
        {L"CMLSCALE", 20.0},
        {L"SKETCHINC", 1.0},
        {L"TRACEWID", 1.0},
        {L"PSOLHEIGHT", 80.0},
        {L"PSOLWIDTH", 5.0},
        {L"CENTEREXE", 3.5},
        {L"CENTERLTYPEFILE", ZrString(L"zorviso.lin")},
        {L"DIMTXT", 2.5},
        {L"DIMASZ", 2.5},
        {L"DIMCEN", 2.5},
        {L"DIMDLI", 3.75},
        {L"DIMEXE", 1.25},
        {L"DIMEXO", 0.625},
        {L"DIMGAP", 0.625},
        {L"DIMALTF", 1 / zr::inch},
        {L"DIMJOGANG", std::numbers::pi / 2},
        {L"DIMDSEP", ZrString(L",")},
        {L"DIMDEC", Whole{2}},
        {L"DIMTDEC", Whole{2}},
        {L"DIMALTD", Whole{3}},
        {L"DIMALTTD", Whole{3}},
        {L"DIMZIN", Whole{8}},
        {L"DIMTZIN", Whole{8}},
        {L"DIMTAD", Whole{1}},
        {L"DIMTOLJ", Whole{0}},
        {L"DIMTOFL", true},
        {L"DIMTIH", false},
        {L"DIMTOH", false},
    };
    return values;
}

// Each value that is the usual one of the other measurement.
template <class Change> void eachUnchanged(const ZrDbHeader& header, bool isMetric, const Change& change)
{
    // A header as constructed holds the values in inches, so changing its defaults changes these
    // too.
    static const ZrDbHeader inches;
    for (const MetricValue& metric : metricValues()) {
        const ZrHdrMethod& variable = *zrdbName2HdrMethod()->lookupHdrMethod(metric.variable);
        const ZrDbHeaderValue inInches = variable.get(inches);
        // Going metric, TEXTSIZE becomes 2.5 if it equals the default in inches. Going back, 2.5
        // becomes that default, while 3 is left alone both ways.
        if (variable.get(header) == (isMetric ? inInches : metric.value))
            change(variable, isMetric ? metric.value : inInches);
    }
}

// What is still in its file may be anything.
template <class... Kinds> bool has(ZrDbDatabase& drawing)
{
    bool isFound = false;
    drawing.imp()->stubs().forEach([&](const ZrDbStub& stub) {
        const ZrDbObject* const object = stub.objectInMemory();
        // An object that isn't in memory counts as found, so the answer errs towards yes.
        // forEach() can't be stopped, but after the first find nothing more is cast.
        isFound = isFound || (!stub.isErased() && (!object || (Kinds::cast(object) || ...)));
    });
    return isFound;
}

void useInStyles(ZrDbDatabase& drawing, bool isMetric)
{
    // Each style is closed at the end of its if, before the next is opened. One that can't be
    // opened for write is passed over.
    if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(drawing.dimstyle(), ZrDb::kForWrite); style)
        eachUnchanged(style->values(), isMetric,
                      [&](const ZrHdrMethod& variable, const ZrDbHeaderValue& value) {
                          style->setValue(variable.undo.name, value);
                      });
    if (const ZrDbObjectPointer<ZrDbTableStyle> style(drawing.ctablestyle(), ZrDb::kForWrite); style)
        zr::useSizes(*style, isMetric);
    if (const ZrDbObjectPointer<ZrDbMLeaderStyle> style(drawing.cmleaderstyle(), ZrDb::kForWrite); style)
        zr::useSizes(*style, isMetric);
}

} // namespace

void zr::useSizes(ZrDbHeader& header, bool isMetric,
                  const std::function<bool(const ZrString& variable)>& mayChange)
{
    eachUnchanged(header, isMetric, [&](const ZrHdrMethod& variable, const ZrDbHeaderValue& value) {
        // An empty function lets all of them change; otherwise it is asked for just those that
        // still have their usual value.
        if (!mayChange || mayChange(variable.undo.name))
            variable.set(header, value);
    });
}

static void useScalesOfPatterns(ZrDbDatabase& drawing)
{
    // The ids are gathered first, so no hatch is opened or changed while the stubs are being
    // walked over.
    ZrDbObjectIdArray hatches;
    drawing.imp()->forEachOf<ZrDbHatch>([&](ZrDbStub& stub) {
        if (!stub.isErased())
            hatches.append(&stub);
    });
    for (const ZrDbObjectId id : hatches) {
        ZrDbHatch* hatch = nullptr;
        // Locked layers don't matter here, since the measurement is the whole drawing's. A hatch
        // that can't be opened keeps its scale and the others go on.
        if (zrdbForceOpenObjectOnLockedLayer(hatch, id) != Zorv::eOk)
            continue;
        zr::useScaleOfMeasurement(*hatch);
        hatch->close();
    }
}

void zr::useSizes(ZrDbDatabase& drawing, bool isMetric)
{
    useSizes(drawing.imp()->header(), isMetric);
    useScalesOfPatterns(drawing);
    // Existing dimensions, tolerances, leaders and tables take sizes from these styles and would
    // change their looks. One of them is enough to leave all three styles alone, and so is one
    // object that isn't in memory.
    if (!has<ZrDbDimension, ZrDbFcf, ZrDbLeader, ZrDbMLeader, ZrDbTable>(drawing))
        useInStyles(drawing, isMetric);
}

double zr::heightOfNewTexts(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(drawing.textstyle());
    // A style with a size of 0 doesn't fix the height, so the drawing's current text size is used,
    // as it is when the style can't be opened.
    return style && style->textSize() > 0 ? style->textSize() : drawing.textsize();
}
