/*
 * Adapts objects to a drawing that counts in another unit, so that they look, plot and tell
 * lengths as before. changeOfUnit gives two ratios, one for the numbers of the model and one for
 * annotations, which also depends on the paper. keepSizes works on a copy beside its original,
 * hasNewUnit on an entity already scaled. Objects that keep their old numbers for now carry the
 * unit as a note in their extended data; when a scale comes that just makes up for a noted unit,
 * hasBeenScaled and modelHasBeenScaled adapt them and delete the note.
 */
#include "database/clone/other_units.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <vector>

#include "database/annotation_scales.h"
#include "database/annotative/annotation_data.h"
#include "database/annotative_objects.h"
#include "database/blocks/block_contents.h"
#include "database/blocks/marks_in_blocks.h"
#include "database/cells/cell_fields.h"
#include "database/cells/table_data.h"
#include "database/classic_lists.h"
#include "database/clone/cloner.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/lengths_told.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/typed_lengths.h"
#include "database/drawing_units.h"
#include "database/editor_hooks.h"
#include "database/fields/field_code.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/plot_window_view.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbPlotSettings.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "geometry/matrices.h"
#include "runtime/units.h"

// How many times larger the numbers of the paper become. Between two metric units, or two others,
// the paper stays the same. From inches to millimeters it is zr::inch; from millimeters to inches
// its reciprocal, unless the paper of the drawing is metric, which gives 1.
double zr::paperFactor(int unitBefore, int unit, bool isPaperMetric)
{
    if (zr::isMetricUnit(unitBefore) == zr::isMetricUnit(unit))
        return 1;
    return zr::isMetricUnit(unit) ? zr::inch : isPaperMetric ? 1 : 1 / zr::inch;
}

double zr::paperFactor(int unitBefore, const ZrDbDatabase& drawing)
{
    return paperFactor(unitBefore, drawing.insunits(), drawing.measurement() != 0);
}

// A drawing that is metric by measurement but tells inches has symbols in millimeters. A drawing
// that tells no unit still gives 0.
int zr::unitOfSymbols(const ZrDbDatabase& drawing)
{
    constexpr int millimetres = 4;
    const int unit = drawing.insunits();
    return unit && drawing.measurement() && !isMetricUnit(unit) ? millimetres : unit;
}

static void enlargeDashes(ZrDbLinetypeTableRecord& linetype, double factor)
{
    if (factor == 1)
        return;
    ZrArray<double> dashes;
    // Gaps are negative dashes and keep their sign.
    for (int i = 0; i < linetype.dashCount(); ++i)
        dashes.append(linetype.dashAt(i) * factor);
    linetype.setDashes(dashes);
    for (int i = 0; i < dashes.length(); ++i)
        if (const auto* const figure = linetype.figureAt(i)) {
            // figureAt gives a figure that can't be changed in place, so a copy is enlarged and
            // set as a whole.
            ZrDbLinetypeTableRecord::Figure larger = *figure;
            larger.scale *= factor;
            larger.offset = {larger.offset.x * factor, larger.offset.y * factor};
            linetype.setFigureAt(i, larger);
        }
}

static void keepSizesOfNote(const ZrDbMLeader& original, ZrDbMLeader& copy)
{
    const ZrMLeaderLook theirs = original.look();
    ZrMLeaderLook look = copy.look();
    if (theirs.scale == 0 || look.scale == 0) // annotative
        return;
    look.gap = theirs.gap;
    look.landingLength = theirs.landingLength;
    look.arrowheadSize = theirs.arrowheadSize;
    look.textHeight = theirs.textHeight;
    look.blockScale = theirs.blockScale;
    look.scale = theirs.scale;
    copy.setLook(look);
}

// The user says what a drawing counts in that tells no unit.
static int unitOr(int unit, const wchar_t* usual)
{
    ZrString value;
    const auto ask = zrdbEditorHooks().variableText;
    // Asks only if no unit is told and the editor offers an answer. Otherwise 0 stays, and
    // changeOfUnit then finds no change.
    return !unit && ask && ask(usual, L"", value) ? static_cast<int>(std::wcstol(value, nullptr, 10)) : unit;
}

namespace
{
struct UnitChange {
    int before = 0, now = 0;
    double factor = 1; // numbers are so many times larger now
    double ofAnnotations = 1;
};
} // namespace

// None: both count alike.
static std::optional<UnitChange> changeOfUnit(int unitBefore, const ZrDbDatabase& drawing)
{
    const int before = unitOr(unitBefore, L"INSUNITSDEFSOURCE");
    const int now = unitOr(drawing.insunits(), L"INSUNITSDEFTARGET");
    const double length = zr::metresOfUnit(now), lengthBefore = zr::metresOfUnit(before);
    // A unit without a length can't be converted, so it is treated like an unchanged one.
    if (length == 0 || lengthBefore == 0 || length == lengthBefore)
        return {};
    const double factor = lengthBefore / length;
    // From meters to millimeters the paper stays as it is and both factors are 1000. From inches
    // to millimeters the numbers grow 25.4 times, but so do those of the paper, and annotations
    // keep a factor of 1.
    return UnitChange{before, now, factor, factor / zr::paperFactor(before, now, drawing.measurement() != 0)};
}

double zr::growthOfUnit(int unit, const ZrDbDatabase& drawing)
{
    const std::optional<UnitChange> change = changeOfUnit(unit, drawing);
    return change ? change->factor : 1;
}

ZrDbHeader zr::valuesForLengths(const ZrDbHeader& look, int unit, const ZrDbDatabase& drawing)
{
    const std::optional<UnitChange> change = changeOfUnit(unit, drawing);
    return change ? valuesInNewUnit(look, change->before, change->now, 0) : look;
}

double zr::growthOfAnnotations(int unit, const ZrDbDatabase& drawing)
{
    const std::optional<UnitChange> change = changeOfUnit(unit, drawing);
    return change ? change->ofAnnotations : 1;
}

// The one at which the sheet is so large beside the model; a new one if the drawing has none.
static ZrDbObjectId scaleOf(const ZrDbDatabase& drawing, double size)
{
    constexpr double rounding = 1e-9;
    // Compared as a ratio, so the tolerance fits very small scales as well as large ones.
    for (const ZrDbObjectId id : zrdbScaleIds(&drawing))
        if (const ZrDbObjectPointer<ZrDbScale> scale(id);
            scale && std::abs(scale->scale() / size - 1) < rounding)
            return id;
    // One side is always 1: a size of 20 gives 20:1, and 0.02 gives 1:50.
    const double paper = std::max(size, 1.0), model = std::max(1 / size, 1.0);
    ZrString name = ZrString::format(L"%g:%g", paper, model), free;
    // The name may be taken by a scale of another size, for those of this size were returned
    // above.
    if (ZrDbScale::nameExists(name, free, &drawing))
        name = free;
    ZrDbObjectContextCollection& scales =
        *drawing.objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
    const ZrDbAnnotationScale made(ZrDbScale(name, paper, model));
    scales.addContext(&made);
    // The id is asked of the collection, since the scale made above is just a local object.
    const std::unique_ptr<ZrDbObjectContext> added(scales.getContext(name));
    return added ? added->uniqueIdentifier() : ZrDbObjectId();
}

// What was shown at 20:1 in a plan that counts in meters is shown at 1:50 where millimeters count.
static ZrDbObjectId scaleNow(ZrDbObjectId before, const ZrDbDatabase& drawing, double factor)
{
    const ZrDbObjectPointer<ZrDbScale> scale(before);
    // For the plan in meters that is 20 / 1000 = 0.02, hence 1:50. An id that opens no scale comes
    // back as it was.
    return scale && factor != 1 ? scaleOf(drawing, scale->scale() / factor) : before;
}

static bool countsInWorld(const ZrDbViewport& view)
{
    return view.ucsOrigin().isEqualTo({}) && view.ucsXAxis().isEqualTo(ZrGeVector3d::kXAxis) &&
           view.ucsYAxis().isEqualTo(ZrGeVector3d::kYAxis);
}

// It shows the same part of the model, as large on paper, after that has grown.
static void keepView(ZrDbViewport& view, const UnitChange& unit, const ZrGeMatrix3d& larger)
{
    // The viewport with this number stands for the sheet, which counts on paper and doesn't grow
    // with the model.
    constexpr int sheetItself = 1;
    if (view.number() == sheetItself)
        return;
    const double factor = unit.factor;
    const auto larger2d = [=](const ZrGePoint2d& each) {
        return ZrGePoint2d(each.x * factor, each.y * factor);
    };
    // The target is a place in the model and takes the whole matrix, with any move. The center
    // lies in the plane of the view, relative to the target, so that and the distances are merely
    // multiplied.
    view.setTarget(larger * view.target());
    if (view.perspectiveEnabled()) // the eye stands at its end
        view.setViewDirection(view.viewDirection() * factor);
    view.setViewCenterPoint(larger2d(view.viewCenterPoint()));
    view.setViewHeight(view.viewHeight() * factor);
    view.setFrontClipDistance(view.frontClipDistance() * factor);
    view.setBackClipDistance(view.backClipDistance() * factor);
    view.setSnapBase(larger2d(view.snapBase()));
    view.setSnapIncrements(larger2d(view.snapIncrements()));
    view.setGridIncrements(larger2d(view.gridIncrements()));
    // The matrix may also move things, which would push the world system off its origin.
    if (!countsInWorld(view))
        view.setUcsOrigin(larger * view.ucsOrigin());
    view.setElevation(view.elevation() * factor);
    // Annotations have their own factor, because part of the change may be that of the paper.
    view.setAnnotationScale(scaleNow(view.annotationScale(), *view.database(), unit.ofAnnotations));
}

void zr::keepPage(ZrDbPlotSettings& page, int unitBefore, const ZrDbDatabase& drawing)
{
    // Who names no unit mostly draws in that of his other plans: a guess would plot a thousandth of them.
    const bool isKnown = unitBefore && drawing.insunits();
    const std::optional<UnitChange> unit = isKnown ? changeOfUnit(unitBefore, drawing) : std::nullopt;
    if (!unit || !page.modelType())
        return;
    const double factor = unit->factor;
    ZrDbPlotSettingsValidator settings;
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0, onPaper = 0, inModel = 0;
    page.getPlotWindowArea(x0, y0, x1, y1);
    // Fetched before the window is set, and noted again afterwards in its enlarged form.
    std::optional<PlotWindowView> view = viewOfPlotWindow(page);
    settings.setPlotWindowArea(&page, x0 * factor, y0 * factor, x1 * factor, y1 * factor);
    if (view) {
        view->enlarge(factor);
        noteViewOfPlotWindow(page, view);
    }
    page.getCustomPrintScale(onPaper, inModel);
    // The list of standard scales needn't hold the new one, so it becomes a custom scale: 1:2 is 1
    // and 2 here, and with a factor of 1000 it ends as 1:2000.
    if (page.useStandardScale()) {
        const double scale = zrdbStandardPlotScale(page.stdScaleType());
        if (!(scale > 0)) // as large as the paper allows
            return;
        onPaper = std::max(scale, 1.0);
        inModel = std::max(1 / scale, 1.0);
        settings.setUseStandardScale(&page, false);
    }
    settings.setCustomPrintScale(&page, onPaper, inModel * factor);
}

// It counts in another unit than it tells for now.
static const ZrDbDatabase* drawingOfPlainNumbers = nullptr;

// While it lives, the source claims the unit of the destination, so comparisons of the two find no
// change and numbers are copied as they stand. keepSizes knows the source by
// drawingOfPlainNumbers. There is one such pointer, which the destructor sets to null, so two of
// these mustn't overlap.
zr::NumbersAsTheyAre::NumbersAsTheyAre(ZrDbDatabase& source, const ZrDbDatabase& destination)
    : m_source(source), m_unit(source.insunits())
{
    if (m_unit && destination.insunits() && m_unit != destination.insunits()) {
        drawingOfPlainNumbers = &source;
        // Made while the source still tells its own unit, which the next statement replaces.
        m_dashes.emplace(source, destination); // as the user will scale it
    }
    source.setInsunits(destination.insunits());
}

zr::NumbersAsTheyAre::~NumbersAsTheyAre()
{
    m_source.setInsunits(m_unit);
    drawingOfPlainNumbers = nullptr;
}

// Objects keep the numbers of another unit until they are scaled. That stands in their extended data, so that
// copies, files and U know it as well.
static constexpr wchar_t unitMark[] = L"ZORV_UNIT";
// Types of extended data. The name of the application has to stand first, and whole numbers have
// 16 bits.
static constexpr int nameOfScale = 1000, programName = 1001, wholeNumber = 1070;

// There may be several, since note adds to those already there.
static std::vector<int> unitsNoted(const ZrDbObject& object)
{
    std::vector<int> units;
    const ValueList noted(object.xData(unitMark));
    for (const resbuf* item = noted.get(); item; item = item->next)
        if (item->restype == wholeNumber)
            units.push_back(item->value.shortValue);
    return units;
}

static bool isNoted(const ZrDbObject& object, int unit)
{
    const std::vector<int> units = unitsNoted(object);
    return std::ranges::find(units, unit) != units.end();
}

// That of the model's annotations (CANNOSCALE) when its unit changed.
static ZrString scaleNoted(const ZrDbObject& model)
{
    const ValueList noted(model.xData(unitMark));
    for (const resbuf* item = noted.get(); item; item = item->next)
        if (item->restype == nameOfScale)
            return item->value.stringValue;
    return {};
}

static ZrString nameOfCurrentScale(const ZrDbDatabase& drawing)
{
    ZrString name;
    if (const auto scale = drawing.cannoscale())
        scale->getName(name);
    return name;
}

// Replaces the whole note of the object. With no units and no scale the application name stands
// alone, which deletes its extended data; this is how a note is cleared. Units {6} and scale
// "1:50" give 1001 with the mark, 1000 "1:50" and 1070 6.
static void mark(ZrDbObject& object, const std::vector<int>& units, const ZrString& scale = {})
{
    ValueListBuilder list;
    list.add(programName).stringValue = strsave(unitMark);
    if (!scale.empty())
        list.add(nameOfScale).stringValue = strsave(scale);
    for (const int unit : units)
        list.add(wholeNumber).shortValue = static_cast<short>(unit);
    object.setXData(list.take().get());
}

// A drawing that began in inches and counts millimeters now has styles with letters of 0.3 mm, until
// MEASUREMENT or the user changes them. Tables there that are legible have a scale of their own.
static bool hasLettersOfOtherUnit(const ZrDbTable& original, const ZrDbTable& copy)
{
    const auto suitsUnit = [](const ZrDbDatabase& drawing) {
        return (drawing.measurement() != 0) == zr::isMetricUnit(drawing.insunits());
    };
    const bool suitsFrom = suitsUnit(*original.database()), suitsTo = suitsUnit(*copy.database());
    const int unit = copy.database()->insunits();
    const double factor = zr::isMetricUnit(unit) ? zr::inch : 1 / zr::inch;
    // If both drawings suit their unit, or neither does, the letters come from styles of the same
    // kind. Without a unit there is nothing to judge by.
    if (!unit || suitsFrom == suitsTo || (suitsTo && zr::dataOf(&original).scale == 1))
        return false;
    // The letters from the drawing that suits its unit come first, as the ones expected to be
    // larger by about this factor.
    return suitsFrom ? zr::isRatherLarger(zr::letterHeight(original), zr::letterHeight(copy), factor)
                     : zr::isRatherLarger(zr::letterHeight(copy), zr::letterHeight(original), factor);
}

static void keepSizesOfEntity(const ZrDbEntity& original, ZrDbEntity& copy)
{
    // The casts of the original rely on a copy having the same class as what it was copied from.
    if (auto* const table = ZrDbTable::cast(&copy))
        zr::keepLetters(*table, zr::letterHeight(static_cast<const ZrDbTable&>(original)));
    else if (auto* const note = ZrDbMLeader::cast(&copy))
        keepSizesOfNote(static_cast<const ZrDbMLeader&>(original), *note);
    else
        zr::keepSizesOfDimension(original, copy);
}

// Called for a copy beside its original, both of them still in their drawings. Linetypes are
// settled first, and the rest depends on whether the drawings tell the same unit. A source held by
// NumbersAsTheyAre takes the path of equal units, because it tells the unit of the destination for
// that time.
void zr::keepSizes(const ZrDbObject& original, ZrDbObject& copy)
{
    const ZrDbDatabase &from = *original.database(), &to = *copy.database();
    if (auto* const linetype = ZrDbLinetypeTableRecord::cast(&copy))
        return enlargeDashes(*linetype, dashFactor(from, to));
    // The units look equal now, so the end of this method, where sizes are otherwise kept, isn't
    // reached.
    if (auto* const entity = &from == drawingOfPlainNumbers ? ZrDbEntity::cast(&copy) : nullptr)
        keepSizesOfEntity(static_cast<const ZrDbEntity&>(original), *entity);
    // A block that tells another unit than its drawing keeps what it says.
    if (auto* const block = ZrDbBlockTableRecord::cast(&copy);
        block && zrdbIsAnnotative(&original) && block->blockInsertUnits() == from.insunits())
        block->setBlockInsertUnits(unitOfSymbols(from));
    // Even with equal units the styles of the drawings may differ, so the numbers of dimensions
    // and the letters of some tables still need care.
    if (from.insunits() == to.insunits()) {
        if (auto* const dimension = ZrDbDimension::cast(&copy))
            keepNumbersShown(static_cast<const ZrDbDimension&>(original), *dimension);
        if (auto* const table = ZrDbTable::cast(&copy);
            table && hasLettersOfOtherUnit(static_cast<const ZrDbTable&>(original), *table))
            keepLetters(*table, letterHeight(static_cast<const ZrDbTable&>(original)));
        return;
    }
    if (auto* const block = ZrDbBlockTableRecord::cast(&copy); block && !unitsNoted(*block).empty())
        mark(*block, {}); // what the other drawing counted in at first says nothing here
    else if (auto* const view = ZrDbViewport::cast(&copy)) {
        // Viewports are entities too and have to be asked for before them. The copy grows about
        // the origin, so the matrix has no move in it.
        if (const std::optional<UnitChange> unit = changeOfUnit(from.insunits(), to))
            keepView(*view, *unit, ZrGeMatrix3d::scaling(unit->factor));
    } else if (auto* const entity = ZrDbEntity::cast(&copy))
        keepSizesOfEntity(static_cast<const ZrDbEntity&>(original), *entity);
    else if (auto* const page = ZrDbPlotSettings::cast(&copy))
        keepPage(*page, from.insunits(), to);
}

static void keepNumbersOf(ZrDbEntity& text, double factor)
{
    ZrDbField* field = nullptr;
    if (ZrDbField::getField(&text, L"TEXT", field, ZrDb::kForWrite) != Zorv::eOk)
        return;
    field->keepNumbers(factor);
    zr::mustTellAnew(*field);
    field->close();
}

// Its texts with fields go on telling what they told, though the objects are so many times larger.
static void keepNumbersIn(ZrDbEntity& entity, double factor)
{
    if (auto* const table = ZrDbTable::cast(&entity)) {
        zr::keepNumbersOfCells(*table, factor);
        // Cells are treated here; a field of the table itself, or of any other entity, comes at
        // the end of the method.
        zr::mustTellAnew(*table);
    } else if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        for (int i = 0; i < reference->numAttributes(); ++i)
            if (const ZrDbAttribute* const attribute = reference->attributeAt(i))
                keepNumbersOf(const_cast<ZrDbAttribute&>(*attribute), factor);
    keepNumbersOf(entity, factor);
}

// Its texts go on telling the same place of it, such as a level.
static void keepNumbersOfSymbol(const ZrDbBlockReference& symbol, double factor)
{
    for (int i = 0; i < symbol.numAttributes(); ++i) {
        ZrDbField* field = nullptr;
        if (ZrDbField::getField(symbol.attributeAt(i), L"TEXT", field, ZrDb::kForWrite) != Zorv::eOk)
            continue;
        field->keepNumbersOfSymbol(factor);
        zr::mustFollow(*field, symbol);
        field->close();
    }
}

// Blocks and notes tell how large they are on the sheet, and have been scaled as if they were in the model.
static void reduceOnSheet(ZrDbObject& object, double factor)
{
    // A block shown at scale 2 and enlarged 1000 times with the model stands at 2000; divided by
    // the factor it is as large on the sheet as before.
    if (auto* const reference = ZrDbBlockReference::cast(&object)) {
        const ZrGeScale3d scale = reference->blockScale();
        reference->setBlockScale({scale.sx / factor, scale.sy / factor, scale.sz / factor});
    } else if (auto* const note = ZrDbMLeader::cast(&object)) {
        ZrMLeaderLook look = note->look();
        // A scale of 0 or less counts as 1, so that there is something to divide.
        look.scale = (look.scale > 0 ? look.scale : 1) / factor;
        note->setLook(look);
    }
}

static void keepAnnotationScales(ZrDbObject& object, double factor)
{
    // A changed copy of the data is put back as a whole. Objects without scales end here and
    // aren't reduced either.
    zr::AnnotationData data = zr::annotationOf(object);
    if (data.contexts.empty() || factor == 1)
        return;
    const auto now = [&](ZrDbObjectId before) { return scaleNow(before, *object.database(), factor); };
    for (ZrDbObjectContextData& each : data.contexts)
        each.scale = now(each.scale);
    data.shown = now(data.shown);
    // The scale shrinks as the factor grows, so their product stays: 20 with a factor of 1 becomes
    // 0.02 with a factor of 1000.
    data.factor *= factor;
    zr::setAnnotation(object, std::move(data));
    reduceOnSheet(object, factor);
}

// None: it counts as it did.
static std::optional<UnitChange> changeOfUnit(const ZrDbEntity& entity, int unitBefore)
{
    if (!zr::sheetOf(&entity).isNull()) // sheets count on paper, whatever unit their drawing has
        return {};
    return changeOfUnit(unitBefore, *entity.database());
}

// Undoes in advance what hasNewUnit will do once the entity is scaled. An entity that keeps its
// meters among millimeters goes from 1:50 to 20:1 now, and the later factor of 1000 brings it back
// to 1:50.
void zr::countsStillIn(ZrDbEntity& entity, int unit)
{
    if (const std::optional<UnitChange> toCome = changeOfUnit(entity, unit))
        keepAnnotationScales(entity, 1 / toCome->ofAnnotations);
}

// Changes what is told and not the size, so the entity must have its new size already. Entities on
// sheets are left alone, since changeOfUnit gives none for them.
void zr::tellLengthsAnew(ZrDbEntity& entity, int unitBefore)
{
    const std::optional<UnitChange> unit = changeOfUnit(entity, unitBefore);
    if (!unit)
        return;
    if (auto* const dimension = ZrDbDimension::cast(&entity))
        tellLengthsAnew(*dimension, unit->before, unit->now);
    else if (auto* const tolerance = ZrDbFcf::cast(&entity))
        tolerance->setText(frameNamingUnit(tolerance->text(), unit->before, unit->now));
    keepNumbersIn(entity, unit->factor);
    // Attributes have been through keepNumbersIn already. This pass is for fields that tell where
    // the symbol itself stands.
    if (const auto* const symbol = ZrDbBlockReference::cast(&entity))
        keepNumbersOfSymbol(*symbol, unit->factor);
}

// Paper of one drawing counts in millimeters, and of another in inches, whatever unit their models have.
static void tellLengthsOnPaper(ZrDbEntity& entity, double scale)
{
    constexpr int inches = 1, millimetres = 4;
    constexpr double blur = 1e-6;
    auto* const dimension = zr::sheetOf(&entity).isNull() ? nullptr : ZrDbDimension::cast(&entity);
    // A sheet scaled by 1 / 25.4 has gone from millimeters to inches, and one scaled by 25.4 the
    // other way. Other scales change nothing here.
    if (dimension && std::abs(scale * zr::inch - 1) < blur)
        zr::tellLengthsAnew(*dimension, millimetres, inches);
    else if (dimension && std::abs(scale / zr::inch - 1) < blur)
        zr::tellLengthsAnew(*dimension, inches, millimetres);
}

void zr::hasNewUnit(ZrDbEntity& entity, int unitBefore, double scale)
{
    if (const std::optional<UnitChange> unit = changeOfUnit(entity, unitBefore)) {
        // The size of the entity is already right, so just the share of the annotations is left to
        // settle.
        const double enlargement = unit->ofAnnotations;
        if (zrdbIsAnnotative(&entity))
            enlargeWords(entity, enlargement);
        keepAnnotationScales(entity, enlargement);
        // Attributes carry annotation data of their own, which the call for the reference doesn't
        // reach.
        const auto* const reference = ZrDbBlockReference::cast(&entity);
        for (int i = 0; reference && i < reference->numAttributes(); ++i)
            if (const ZrDbAttribute* const attribute = reference->attributeAt(i))
                keepAnnotationScales(const_cast<ZrDbAttribute&>(*attribute), enlargement);
    }
    // Both calls stand outside the condition: the first looks for a change of unit itself, and the
    // second is for sheets, where changeOfUnit finds none.
    tellLengthsAnew(entity, unitBefore);
    tellLengthsOnPaper(entity, scale);
}

// --- Objects that keep the numbers of another unit until they are scaled ---

// It tells lengths, has letters and arrowheads as large as its style says, or is shown at scales that another
// unit names otherwise.
static bool dependsOnUnit(const ZrDbEntity& entity)
{
    // A reference depends on the unit as soon as one of its attributes does.
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    for (int i = 0; reference && i < reference->numAttributes(); ++i)
        if (dependsOnUnit(*reference->attributeAt(i)))
            return true;
    return ZrDbDimension::cast(&entity) || ZrDbLeader::cast(&entity) || ZrDbFcf::cast(&entity) ||
           ZrDbTable::cast(&entity) || ZrDbViewport::cast(&entity) || ZrDbField::hasFields(&entity) ||
           !zr::annotationOf(entity).contexts.empty();
}

// Whoever has only corrected what the drawing tells may scale it into a third unit later: each may be the
// true one.
static void note(ZrDbObject& object, int unit, const ZrString& scale = {})
{
    std::vector<int> units = unitsNoted(object);
    units.push_back(unit);
    // Extended data are accepted only under a registered application, so this has to come before
    // mark.
    object.database()->registerApp(unitMark);
    mark(object, units, scale);
}

static bool mustBeNoted(ZrDbObjectId id, int unit)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    return entity && dependsOnUnit(*entity) && !isNoted(*entity, unit);
}

void zr::noteOtherUnit(const ZrDbObjectIdArray& entities, int unit)
{
    for (const ZrDbObjectId id : entities) {
        ZrDbEntity* entity = nullptr;
        // The test opens the entity for reading and closes it again before it is opened for
        // writing, even on a locked layer.
        if (!mustBeNoted(id, unit) || zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        note(*entity, unit);
        entity->close();
    }
}

void zr::noteOtherUnitOfModel(ZrDbDatabase& drawing, int unit)
{
    const ZrDbObjectIdArray all = entitiesOf(drawing.modelSpaceId());
    if (unit) { // else nothing there tells lengths in it
        noteOtherUnit(all, unit);
        noteOtherUnit(drawing.getViewportArray(), unit);
    }
    const ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing.modelSpaceId(), ZrDb::kForWrite);
    // The model is noted even for unit 0, so that modelHasBeenScaled later knows to look at the
    // blocks. The name of the current scale goes with it, to show whether somebody has chosen
    // another one since.
    if (model && !all.isEmpty() && !isNoted(*model, unit))
        note(*model, unit, nameOfCurrentScale(drawing));
}

void zr::noteOtherUnitOfBlock(ZrDbBlockTableRecord& block, int unit)
{
    if (!isNoted(block, unit))
        note(block, unit);
}

// Finds the unit whose numbers such a scale turns into those of the unit now. In millimeters, a
// factor of 1000 fits meters: 1000 * 0.001 / 1 = 1; for inches it gives about 39.4 and doesn't
// fit. The first match counts. A unit without length makes the quotient infinite or no number at
// all, which fails the test.
static std::optional<int> findUnitLeftBy(std::span<const int> units, double factor, int now)
{
    constexpr double rounding = 1e-6;
    const auto left = std::ranges::find_if(units, [&](int unit) {
        const double size = factor * zr::metresOfUnit(now) / zr::metresOfUnit(unit);
        return std::abs(size - 1) <= rounding;
    });
    return left == units.end() ? std::nullopt : std::optional(*left);
}

// In which it has counted so far, if such a scale brings it to its true size.
static std::optional<int> unitLeftBy(const ZrDbObject& object, double factor)
{
    return findUnitLeftBy(unitsNoted(object), factor,
                          unitOr(object.database()->insunits(), L"INSUNITSDEFTARGET"));
}

std::optional<int> zr::unsaidUnitLeftBy(int said, double factor, int now)
{
    constexpr int inches = 1, usual[] = {4, 5, 6, 2}; // millimeters, centimeters, meters, feet
    // Asked for drawings that tell nothing or inches. With a factor of 1000 and millimeters now,
    // the quotients are 1000 for millimeters, 100 for centimeters and 1 for meters, so the answer
    // is meters.
    return said <= inches && factor != 1 ? findUnitLeftBy(usual, factor, now) : std::nullopt;
}

// Feet and inches have counted inches, though old files tell no unit, and go on telling the same length.
static void keepFeet(ZrDbEntity& entity, double factor)
{
    constexpr int inches[] = {1}, millimetres = 4;
    // A drawing without a unit is taken to count millimeters, so a factor of 25.4 fits inches.
    const int told = entity.database()->insunits(), now = told ? told : millimetres;
    auto* const dimension = factor != 1 ? ZrDbDimension::cast(&entity) : nullptr;
    if (dimension && zr::countsInches(*dimension) && findUnitLeftBy(inches, factor, now))
        zr::tellLengthsAnew(*dimension, inches[0], now);
}

bool zr::hasBeenScaled(ZrDbEntity& entity, double factor)
{
    // Viewports are left to modelHasBeenScaled: what matters for them is the scale of the model,
    // not their own on the sheet.
    const std::optional<int> unit = ZrDbViewport::cast(&entity) ? std::nullopt : unitLeftBy(entity, factor);
    if (!unit) {
        keepFeet(entity, factor);
        return false;
    }
    // The scale is given as 1, so the check for a change of paper finds nothing.
    hasNewUnit(entity, *unit, 1);
    // All noted units go at once, for the scale has shown which was the true one.
    mark(entity, {});
    return true;
}

// Only their references have been scaled: new ones are to be as large.
static void giveBlocksTheirUnitBack(const ZrDbDatabase& drawing, double factor)
{
    ZrDbObjectIdArray scaled;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        if (!block || block->isLayout())
            continue;
        // The unit noted for the block comes first. If the scale doesn't fit it, the usual units
        // are tried in place of a noted 0 or inches, and the first that fits stays.
        std::optional<int> unit = unitLeftBy(*block, factor);
        for (const int said : unitsNoted(*block))
            unit = unit ? unit : zr::unsaidUnitLeftBy(said, factor, drawing.insunits());
        // Opened for reading so far, and for writing only if there is something to change.
        if (!unit || block->upgradeOpen() != Zorv::eOk)
            continue;
        block->setBlockInsertUnits(*unit);
        mark(*block, {});
        scaled.append(blocks->idAt(i));
    }
    // Done after the loop, when the blocks are closed again.
    zr::takeMarksAsHere(scaled);
}

static bool hasFields(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const auto* const reference = ZrDbBlockReference::cast(entity);
    for (int i = 0; reference && i < reference->numAttributes(); ++i)
        if (ZrDbField::hasFields(reference->attributeAt(i)))
            return true;
    // A table counts without a closer look, since its cells may have fields that hasFields isn't
    // asked about here.
    return ZrDbTable::cast(entity) || (entity && ZrDbField::hasFields(entity.object()));
}

// Lists of parts stand there, and tell of the model.
static void keepNumbersOnSheets(const ZrDbDatabase& drawing, double factor)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(blocks->idAt(i));
        // Model space is a layout as well, but its texts are adapted along with its own entities.
        if (!sheet || !sheet->isLayout() || blocks->idAt(i) == drawing.modelSpaceId())
            continue;
        for (const ZrDbObjectId id : zr::entitiesOf(blocks->idAt(i))) {
            ZrDbEntity* entity = nullptr;
            if (!hasFields(id) || zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
                continue;
            keepNumbersIn(*entity, factor);
            entity->close();
        }
    }
}

// Gathers what shows or marks a part of the model without being an entity in it: the base point,
// the layout and the page setups, named views and coordinate systems. keepPlace knows how to treat
// each kind.
ZrDbObjectIdArray zr::placesInModel(const ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray places;
    places.append(drawing.modelSpaceId()); // with its base point
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing.modelSpaceId()); model)
        places.append(model->getLayoutId());
    const ZrDbObjectPointer<ZrDbDictionary> setups(drawing.plotSettingsDictionaryId());
    for (ZrDbDictionaryIterator setup(setups); setups && !setup.done(); setup.next())
        places.append(setup.objectId());
    for (const SymbolKind kind : {SymbolKind::View, SymbolKind::Ucs}) {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(drawing.tableId(kind));
        for (int i = 0; table && i < table->recordCount(); ++i)
            places.append(table->idAt(i));
    }
    return places;
}

// Gives the numbers that tell where a place lies or how much it shows. The list is empty for a
// kind that isn't handled.
std::vector<double> zr::numbersOfPlace(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbObject> place(id);
    if (const auto* const page = ZrDbPlotSettings::cast(place)) {
        double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
        page->getPlotWindowArea(x0, y0, x1, y1);
        return {x0, y0, x1, y1};
    }
    if (const auto* const view = ZrDbViewTableRecord::cast(place))
        return {view->target().x, view->target().y, view->centerPoint().x, view->centerPoint().y,
                view->height()};
    // The record of the model stands for the base point of the drawing and its current annotation
    // scale, with 1 if there is none.
    if (ZrDbBlockTableRecord::cast(place)) {
        const ZrGePoint3d base = place->database()->insbase();
        double scale = 1;
        if (const auto current = place->database()->cannoscale())
            current->getScale(scale);
        return {base.x, base.y, base.z, scale};
    }
    const auto* const system = ZrDbUCSTableRecord::cast(place);
    return system ? std::vector{system->origin().x, system->origin().y, system->origin().z}
                  : std::vector<double>();
}

static void keepNamedView(ZrDbViewTableRecord& view, double factor, const ZrGeMatrix3d& larger)
{
    // Views of a sheet count on paper and stay as they are.
    if (view.isPaperspaceView())
        return;
    view.setTarget(larger * view.target());
    if (view.perspectiveEnabled())
        view.setViewDirection(view.viewDirection() * factor);
    view.setCenterPoint({view.centerPoint().x * factor, view.centerPoint().y * factor});
    view.setHeight(view.height() * factor);
    view.setWidth(view.width() * factor);
    view.setFrontClipDistance(view.frontClipDistance() * factor);
    view.setBackClipDistance(view.backClipDistance() * factor);
    view.setElevation(view.elevation() * factor);
    if (!view.ucsOrigin().isEqualTo({}))
        view.setUcsOrigin(larger * view.ucsOrigin());
}

// It shows, or lies at, the same part of the model.
static void keepPlace(ZrDbObjectId id, int unitBefore, const ZrGeMatrix3d& larger)
{
    const ZrDbObjectPointer<ZrDbObject> place(id, ZrDb::kForWrite);
    if (auto* const page = ZrDbPlotSettings::cast(place.object()); page && page->modelType()) {
        // keepPage enlarges about the origin, so the move in the matrix still has to be added.
        // With a scale of 1000 and a move of 5000 in x, a window from 2 to 4 becomes 2000 to 4000
        // and then 7000 to 9000.
        zr::keepPage(*page, unitBefore, *page->database());
        double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
        page->getPlotWindowArea(x0, y0, x1, y1);
        const std::optional<zr::PlotWindowView> view = zr::viewOfPlotWindow(*page);
        // The window lies in the plane of its view, so the move is turned into that plane first.
        // Without a view it is taken as it is in the world.
        const ZrGeVector3d inWorld = larger.translation(), moved = view ? view->seen(inWorld) : inWorld;
        ZrDbPlotSettingsValidator().setPlotWindowArea(page, x0 + moved.x, y0 + moved.y, x1 + moved.x,
                                                      y1 + moved.y);
        if (view && view->eyeDistance == 0)
            zr::noteViewOfPlotWindow(*page, view);
    } else if (auto* const view = ZrDbViewTableRecord::cast(place.object())) {
        keepNamedView(*view, larger.scale(), larger);
    } else if (auto* const system = ZrDbUCSTableRecord::cast(place.object())) {
        // The axes are directions and don't grow; only the origin goes along.
        system->setUcs(larger * system->origin(), system->xAxis(), system->yAxis());
    } else if (ZrDbBlockTableRecord::cast(place.object())) {
        ZrDbDatabase& drawing = *place->database();
        if (!drawing.insbase().isEqualTo({})) // else nobody has chosen one
            drawing.setInsbase(larger * drawing.insbase());
    }
}

// Called after everything in the model was scaled by the matrix. If that makes up for a noted
// unit, viewports, sheets and places are brought along, and the unit in which the model counted
// before is returned; otherwise none. A view or place is adapted only if `follows` says so.
std::optional<int> zr::modelHasBeenScaled(ZrDbDatabase& drawing, const ZrGeMatrix3d& matrix,
                                          const std::function<bool(ZrDbObjectId view)>& follows)
{
    for (const ZrDbObjectId id : drawing.getViewportArray()) {
        ZrDbViewport* view = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(view, id) != Zorv::eOk)
            continue;
        // Viewports carry notes of their own, but are tested with the scale of the model.
        const std::optional<int> before = unitLeftBy(*view, matrix.scale());
        if (const auto unit = before ? changeOfUnit(*before, drawing) : std::nullopt) {
            if (follows(id)) {
                // Comes before keepView, which changes the height of the view and with it the
                // custom scale read here.
                tellLengthsThrough(*view, view->customScale(), unit->before, unit->now);
                keepView(*view, *unit, matrix);
            }
            // Cleared even if the viewport doesn't follow, since the noted unit no longer holds
            // for the model.
            mark(*view, {});
        }
        view->close();
    }
    ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing.modelSpaceId(), ZrDb::kForWrite);
    const std::optional<int> before = model ? unitLeftBy(*model, matrix.scale()) : std::nullopt;
    // Both are read before mark deletes the note. An unchanged name means that nobody has chosen
    // another annotation scale since the unit was noted.
    const bool hadOtherUnit = model && !unitsNoted(*model).empty(),
               hasOldScale = before && scaleNoted(*model) == nameOfCurrentScale(drawing);
    if (before)
        mark(*model, {});
    // The functions below open the model again, keepPlace even for writing, so it mustn't stay
    // open.
    model.close();
    // Tried even if the unit of the model didn't fit, because blocks have notes of their own and
    // fall back on the usual units.
    if (hadOtherUnit)
        giveBlocksTheirUnitBack(drawing, matrix.scale());
    if (before) {
        if (const std::optional<UnitChange> unit = changeOfUnit(*before, drawing)) {
            keepNumbersOnSheets(drawing, unit->factor);
            if (hasOldScale && follows(drawing.modelSpaceId())) // else it was chosen for the new unit
                drawing.setCannoscaleId(scaleNow(drawing.cannoscaleId(), drawing, unit->ofAnnotations));
            for (const ZrDbObjectId place : placesInModel(drawing))
                if (follows(place))
                    keepPlace(place, *before, matrix);
        }
    }
    return before;
}
