#include "selection/sizes_of_old_unit.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/annotative_objects.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/clone/other_units.h"
#include "database/clone/true_dashes.h"
#include "database/dimensions/lengths_told.h"
#include "database/dimensions/own_values.h"
#include "database/drawing_units.h"
#include "database/header_methods.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewport.h"
#include "geometry/matrices.h"
#include "selected/SSet.h"
#include "selection/message_names.h"

namespace
{

void add(ZrString& list, const ZrString& item)
{
    list += (list.empty() ? L"" : L", ") + item;
}

bool has(ZrDbObjectId space, const ZrRxClass* kind)
{
    const ZrDbObjectIdArray all = zr::entitiesOf(space);
    return std::ranges::any_of(all, [=](ZrDbObjectId id) { return id.objectClass()->isDerivedFrom(kind); });
}

bool hasDimensions(ZrDbObjectId space)
{
    return has(space, ZrDbDimension::desc()) || has(space, ZrDbLeader::desc());
}

bool hasDimensions() // in the model or on sheets
{
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
            block && block->isLayout() && hasDimensions(blocks->idAt(i)))
            return true;
    return false;
}

ZrString textOf(const ZrDbHeaderValue& value)
{
    if (const auto* const text = std::get_if<ZrString>(&value))
        return *text;
    const auto* const whole = std::get_if<short>(&value);
    return ZrString::format(L"%.8g", whole ? *whole : std::get<double>(value));
}

// At which a view showed the model before, if DIMLFAC is there for dimensions on its sheet. 0: it isn't.
// Through an overview the numbers may fit another unit by chance: 100 at 1:1000 are centimeters.
double scaleThatLengthsSuit(int unitBefore)
{
    const ZrDbHeader& look = curDwg->imp()->header();
    const bool suitsModel = hasDimensions(curDwg->modelSpaceId()) && look.dimlfac() > 0 &&
                            zr::tellsTrueLengths(look, unitBefore, 1);
    if (look.dimlfac() == 1 || suitsModel) // where it is 1, dimensions get the factor of their view
        return 0;
    const double growth = zr::metresOfUnit(unitBefore) / zr::metresOfUnit(curDwg->insunits());
    double suitable = 0;
    for (const ZrDbObjectId id : curDwg->getViewportArray()) {
        constexpr double tolerance = 1e-6;
        const ZrDbObjectPointer<ZrDbViewport> view(id);
        const double scale = view ? view->customScale() * growth : 0;
        if (scale <= 0 || !zr::tellsTrueLengths(look, unitBefore, scale))
            continue;
        if (std::abs(scale * look.dimlfac() - 1) < tolerance)
            return scale;
        suitable = suitable > 0 ? suitable : scale;
    }
    return suitable;
}

// As one types them: DIMSCALE 0.001
ZrString variablesToSet(int unitBefore)
{
    const ZrDbHeader& now = curDwg->imp()->header();
    const double onPaper = scaleThatLengthsSuit(unitBefore);
    const bool isForSheets = !hasDimensions(curDwg->modelSpaceId());
    if (isForSheets && onPaper == 0 && now.dimlfac() != 1) // they tell lengths on paper
        return {};
    ZrDbHeader suitable = zr::valuesInNewUnit(now, unitBefore, curDwg->insunits(), onPaper);
    if (isForSheets) // there they are as large as before
        suitable.setDimscale(now.dimscale());
    ZrString list;
    for (const wchar_t* const name : {L"DIMSCALE", L"DIMLFAC", L"DIMLUNIT", L"DIMDEC", L"DIMRND", L"DIMTP",
                                      L"DIMTM", L"DIMTDEC", L"DIMALTF", L"DIMPOST"}) {
        const ZrHdrMethod& variable = *zrdbName2HdrMethod()->lookupHdrMethod(name);
        const ZrDbHeaderValue value = variable.get(suitable);
        if (value == variable.get(now))
            continue;
        add(list, ZrString(name) + L" " + textOf(value));
    }
    return list;
}

// Likewise, of what is drawn as long as its numbers say.
ZrString looksToSet(int unitBefore)
{
    const double growth = zr::metresOfUnit(unitBefore) / zr::metresOfUnit(curDwg->insunits());
    ZrString list;
    const bool areMarks = curDwg->pdmode() > 1; // else dots, or nothing
    if (areMarks && curDwg->pdsize() > 0 && has(curDwg->modelSpaceId(), ZrDbPoint::desc()))
        add(list, ZrString::format(L"PDSIZE %.8g", curDwg->pdsize() * growth));
    if (zr::hasTrueDashes(*curDwg))
        add(list, ZrString::format(L"LTSCALE %.8g", curDwg->ltscale() * growth));
    return list;
}

ZrString stylesOfFixedHeight()
{
    const ZrDbObjectPointer<ZrDbSymbolTable> styles(curDwg->tableId(SymbolKind::TextStyle));
    ZrString list;
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i));
            style && !style->isShapeFile() && style->textSize() > 0 && !zrdbIsAnnotative(style.object()))
            add(list, L"\"" + style->getName() + L"\"");
    return list;
}

// Words become longer or shorter by what they tell, also those of symbols.
double sizeOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (const auto* const symbol = ZrDbBlockReference::cast(entity))
        return std::abs(symbol->blockScale().sx);
    if (const auto* const line = ZrDbText::cast(entity))
        return line->height();
    if (const auto* const paragraphs = ZrDbMText::cast(entity))
        return paragraphs->textHeight();
    ZrDbExtents extents;
    const bool isKnown = entity && entity->getGeomExtents(extents) == Zorv::eOk && extents.isValid();
    return isKnown ? extents.minPoint().distanceTo(extents.maxPoint()) : 0;
}

using ObjectSizes = std::map<ZrDbObjectId, std::vector<double>>;

// What users may have changed by hand in the meantime: letters and arrowheads, and what sheets show.
ObjectSizes sizesOfOthers()
{
    ObjectSizes sizes;
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->modelSpaceId()))
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
            if (const double size = zr::sizeOfLetters(*entity); size > 0)
                sizes[id] = {size};
    for (const ZrDbObjectId id : curDwg->getViewportArray())
        if (const ZrDbObjectPointer<ZrDbViewport> view(id); view) {
            const ZrGePoint3d target = view->target();
            const ZrGePoint2d middle = view->viewCenterPoint();
            sizes[id] = {target.x, target.y, target.z, middle.x, middle.y, view->viewHeight()};
        }
    for (const ZrDbObjectId id : zr::placesInModel(*curDwg))
        sizes[id] = zr::numbersOfPlace(id);
    return sizes;
}

// What was scaled last, as long as nobody takes it back.
struct ScaledModel {
    ZrDbHandle witness;
    double size = 0;
    ZrGeMatrix3d matrix;
    ObjectSizes others{};
    std::set<ZrDbObjectId> left{}; // as they were
    bool hasUnit = false;          // unless U has taken that back
} scaledModel;

void noteScaledModel(const ZrGeMatrix3d& matrix, std::set<ZrDbObjectId> left)
{
    scaledModel = {};
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->modelSpaceId()))
        if (const double size = left.contains(id) ? 0 : sizeOf(id); size > 0) {
            scaledModel = {id.handle(), size, matrix, sizesOfOthers(), std::move(left)};
            return;
        }
}

bool canBeChanged(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    return layer && entity->visibility() == ZrDb::kVisible && !layer->isFrozen() && !layer->isOff() &&
           !layer->isLocked();
}

// None: others that can be changed aren't among the objects either.
std::optional<std::set<ZrDbObjectId>> leftBeside(const SSet& objects)
{
    std::set<ZrDbObjectId> left;
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->modelSpaceId())) {
        if (objects.find(id) >= 0)
            continue;
        if (canBeChanged(id))
            return {};
        left.insert(id);
    }
    return left;
}

void tellSizesOfOldUnit(int unitBefore, std::size_t left)
{
    if (const ZrString variables = variablesToSet(unitBefore); !variables.empty() && hasDimensions())
        sayLoss(Message::DimensionsSuitOldUnit, variables);
    if (const ZrString looks = looksToSet(unitBefore); !looks.empty())
        sayLoss(Message::DashesSuitOldUnit, looks);
    if (const ZrString styles = stylesOfFixedHeight(); !styles.empty())
        sayLoss(Message::TextsSuitOldUnit, styles);
    if (const int fields = zr::fieldsWithSizes(*curDwg, unitBefore))
        sayLoss(Message::FieldsSuitOldUnit, fields);
    if (left > 0)
        sayLoss(Message::HiddenObjectsSuitOldUnit, static_cast<int>(left));
}

} // namespace

void followScaledModel(const SSet& objects, const ZrGeMatrix3d& matrix)
{
    std::optional<std::set<ZrDbObjectId>> left = leftBeside(objects);
    if (!left)
        return;
    if (const auto unitBefore = zr::modelHasBeenScaled(*curDwg, matrix))
        tellSizesOfOldUnit(*unitBefore, left->size());
    else
        noteScaledModel(matrix, std::move(*left));
}

bool isModelScaledBy(double factor)
{
    constexpr double rounding = 1e-6;
    ZrDbObjectId witness;
    return scaledModel.size > 0 && !(scaledModel.hasUnit && scaledModel.others != sizesOfOthers()) &&
           std::abs(scaledModel.matrix.scale() / factor - 1) <= rounding &&
           curDwg->getZrDbObjectId(witness, false, scaledModel.witness) == Zorv::eOk && !witness.isErased() &&
           std::abs(sizeOf(witness) / scaledModel.size - 1) <= rounding;
}

double factorOfScaledModel()
{
    const double factor = scaledModel.matrix.scale();
    return isModelScaledBy(factor) ? factor : 1;
}

void unitFollowsScale(int unitBefore)
{
    scaledModel.hasUnit = true;
    const ScaledModel& scaled = scaledModel;
    const ObjectSizes now = sizesOfOthers();
    const auto isAsBefore = [&](ZrDbObjectId id) {
        const auto before = scaled.others.find(id), after = now.find(id);
        return before != scaled.others.end() && after != now.end() && before->second == after->second;
    };
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->modelSpaceId())) {
        ZrDbEntity* entity = nullptr;
        if (scaled.left.contains(id) || zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        const double annotationFactor = entity->imp()->annotationFactor();
        if (zr::hasBeenScaled(*entity, scaled.matrix.scale()) && isAsBefore(id))
            zr::enlargeAsSeen(*entity, scaled.matrix.scale(), annotationFactor);
        entity->close();
    }
    zr::modelHasBeenScaled(*curDwg, scaled.matrix, isAsBefore);
    tellSizesOfOldUnit(unitBefore, scaled.left.size());
}
