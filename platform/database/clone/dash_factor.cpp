#include "database/clone/dash_factor.h"

#include <cmath>
#include <optional>

#include "database/clone/other_units.h"
#include "database/dash_scale.h"
#include "database/drawing_units.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbSpace.h"
#include "runtime/units.h"

namespace zr
{
namespace
{

// The geometric mean of the lengths that linetypes tell.
class UsualPattern
{
public:
    void add(double length)
    {
        if (length > 0) {
            m_logarithms += std::log(length);
            ++m_count;
        }
    }
    double length() const { return m_count ? std::exp(m_logarithms / m_count) : 0; } // 0: there are none

private:
    double m_logarithms = 0;
    int m_count = 0;
};

double patternOfObjects(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    UsualPattern usual;
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        if (!block || (block->isLayout() && blocks->idAt(i) != drawing.modelSpaceId()))
            continue;
        for (ZrDbStub* stub = block->space()->first(true); stub; stub = ZrDbSpace::next(stub, true))
            if (const auto* const entity = ZrDbEntity::cast(stub->slowObject()))
                usual.add(patternOf(*entity, drawing) * entity->linetypeScale());
    }
    return usual.length();
}

// As they have stood there so far.
double patternOfReferences(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbLinetypeTable> linetypes(drawing.tableId(SymbolKind::Linetype));
    UsualPattern usual;
    for (int i = 0; linetypes && i < linetypes->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLinetypeTableRecord> linetype(linetypes->idAt(i));
            linetype && linetype->isDependent())
            usual.add(linetype->patternLength());
    return usual.length();
}

// 1250 has three, 1219.2 five. People type the scales of their plots, and those have few.
int digitsOf(double number)
{
    constexpr double rounding = 5e-4; // 0.03937 stands for 1 / 25.4
    constexpr int most = 7;
    for (int digits = 1; digits < most; ++digits) {
        const double unit = std::pow(10, std::floor(std::log10(number)) + 1 - digits);
        if (std::abs(std::round(number / unit) * unit / number - 1) < rounding)
            return digits;
    }
    return most;
}

// In millimetres 1219.2 is 48 for linetypes in inches: so LTSCALE stays with them when the model is scaled.
bool isLtscaleOfOtherUnit(const ZrDbDatabase& drawing)
{
    const double scale =
        zrdbDashScaleOfModel(drawing.imp()->header()) * metresOfUnit(drawing.insunits()) * 1000;
    if (!(scale > 0))
        return false;
    const int inMillimetres = digitsOf(scale), inInches = digitsOf(scale / inch);
    return isMetricUnit(drawing.insunits()) ? inInches < inMillimetres : inMillimetres < inInches;
}

// By MEASUREMENT linetypes were chosen, and they stay when the model is scaled. After that from inches into
// millimetres the owner makes LTSCALE 25.4 times as large.
bool mayHaveBeenConverted(const ZrDbDatabase& drawing)
{
    const double scale = drawing.ltscale();
    if (scale == 1) // nobody has set it
        return false;
    if (isLtscaleOfOtherUnit(drawing))
        return true;
    if (!isMetricUnit(drawing.insunits()))
        return drawing.measurement();
    const bool isForPaper = zrdbDashScaleOfModel(drawing.imp()->header()) != scale; // with CANNOSCALE
    const double millimetres = isForPaper ? 1 : metresOfUnit(drawing.insunits()) * 1000;
    constexpr double largestPlot = 5; // to 1
    return scale * millimetres * largestPlot >= inch;
}

constexpr double longestInInches = 3; // DASHED is 0.75 long in inches, 19 in millimetres

// Else in millimetres. None: what has dashes there doesn't tell it for sure.
std::optional<bool> haveDashesInInches(const ZrDbDatabase& drawing)
{
    const bool isInInches = !isMetricUnit(drawing.insunits()), beganInInches = !drawing.measurement();
    const double pattern = usualPattern(drawing);
    if (pattern == 0)
        return isInInches != (mayHaveBeenConverted(drawing) && isLtscaleOfOtherUnit(drawing));
    constexpr double shortestInMillimetres = 1.5; // fine lines may be as short there as others in inches
    const bool looksSo = pattern < (isInInches || beganInInches ? longestInInches : shortestInMillimetres);
    return looksSo == isInInches || mayHaveBeenConverted(drawing) ? std::optional(looksSo) : std::nullopt;
}

// A drawing in millimetres that began in inches may have LTSCALE as others have, though its own dashes are
// too short with it.
bool areDashesAsMeant(const ZrDbDatabase& drawing, bool areInInches)
{
    const bool areOfOtherUnit = areInInches == isMetricUnit(drawing.insunits());
    return areOfOtherUnit == isLtscaleOfOtherUnit(drawing);
}

// They come out as long as where they are from.
bool isLtscaleSetFor(double factor, const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    constexpr double alike = 1.1; // as 1:48 is like 1:50
    const double longer = lengtheningOfDashes(factor, from, to);
    return longer < alike && longer > 1 / alike;
}

// A model in feet may have dashes in millimetres on metric sheets (MEASUREMENT). Those in inches stay when
// somebody sets that later.
bool hasDashesForMetricPaper(const ZrDbDatabase& drawing)
{
    if (!drawing.measurement() || isMetricUnit(drawing.insunits()))
        return false;
    const double pattern = usualPattern(drawing);
    return pattern == 0 || pattern >= longestInInches;
}

double findFactor(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    constexpr int millimetres = 4;
    if (!from.insunits() || !to.insunits())
        return 1;
    const int unit = from.measurement() ? millimetres : from.insunits();
    const double usual = paperFactor(unit, to.insunits(), hasDashesForMetricPaper(to));
    if (!mayHaveBeenConverted(from) && !mayHaveBeenConverted(to))
        return usual;
    const std::optional<bool> theirs = haveDashesInInches(from), ours = haveDashesInInches(to);
    if (!theirs || !ours)
        return usual;
    const bool areAsMeant = areDashesAsMeant(from, *theirs) && areDashesAsMeant(to, *ours);
    if (!areAsMeant && isLtscaleSetFor(usual, from, to))
        return usual;
    return theirs == ours ? 1 : *theirs ? inch : 1 / inch;
}

double findGrowth(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    const double theirs = metresOfUnit(from.insunits()), ours = metresOfUnit(to.insunits());
    return theirs > 0 && ours > 0 ? theirs / ours : 1;
}

const SettledDashFactor* settled = nullptr;

} // namespace

SettledDashFactor::SettledDashFactor(const ZrDbDatabase& from, const ZrDbDatabase& to)
    : m_outer(settled), m_from(from), m_to(to), m_factor(dashFactor(from, to)),
      m_growth(growthOfNumbers(from, to))
{
    settled = this;
}

SettledDashFactor::~SettledDashFactor()
{
    settled = m_outer;
}

const SettledDashFactor* SettledDashFactor::between(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    const SettledDashFactor* each = settled;
    while (each && !(&each->m_from == &from && &each->m_to == &to))
        each = each->m_outer;
    return each;
}

double dashFactor(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    if (const auto* const known = SettledDashFactor::between(from, to))
        return known->m_factor;
    if (&from == &to)
        return 1;
    return from.imp()->dashesInHost ? *from.imp()->dashesInHost : findFactor(from, to);
}

double growthOfNumbers(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    const auto* const known = SettledDashFactor::between(from, to);
    return known ? known->m_growth : findGrowth(from, to);
}

double lengtheningOfDashes(double factor, const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    return factor * zrdbDashScaleOfModel(to.imp()->header()) / zrdbDashScaleOfModel(from.imp()->header()) /
           growthOfNumbers(from, to);
}

double usualPattern(const ZrDbDatabase& drawing)
{
    const double own = patternOfObjects(drawing);
    return own > 0 ? own : patternOfReferences(drawing);
}

double patternOf(const ZrDbEntity& entity, const ZrDbDatabase& drawing)
{
    const auto actual = [](ZrDbStub* stub) { return stub ? stub->actual() : nullptr; };
    ZrDbObjectId linetype = entity.linetypeId();
    if (actual(linetype) == actual(entity.database()->byLayerLinetype()))
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId()); layer)
            linetype = layer->linetypeObjectId();
    const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(linetype);
    if (!record)
        return 0;
    const bool standsForIt = record->database() != &drawing; // in the host
    return record->patternLength() / (standsForIt ? drawing.imp()->dashesInHost.value_or(1) : 1);
}

} // namespace zr
