#include "selection/sizes_of_old_unit.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/annotative_objects.h"
#include "database/clone/cloner.h"
#include "database/clone/other_units.h"
#include "database/dimensions/lengths_told.h"
#include "database/header_methods.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "selection/message_names.h"

namespace
{

void add(ZrString& list, const ZrString& item)
{
    list += (list.empty() ? L"" : L", ") + item;
}

bool hasDimensions()
{
    const ZrDbObjectIdArray all = zr::entitiesOf(curDwg->modelSpaceId());
    return std::ranges::any_of(all, [](ZrDbObjectId id) {
        return id.objectClass()->isDerivedFrom(ZrDbDimension::desc()) ||
               id.objectClass()->isDerivedFrom(ZrDbLeader::desc());
    });
}

ZrString textOf(const ZrDbHeaderValue& value)
{
    if (const auto* const text = std::get_if<ZrString>(&value))
        return *text;
    const auto* const whole = std::get_if<short>(&value);
    return ZrString::format(L"%.8g", whole ? *whole : std::get<double>(value));
}

// As one types them: DIMSCALE 0.001
ZrString variablesToSet(int unitBefore)
{
    const ZrDbHeader& now = curDwg->imp()->header();
    const ZrDbHeader suitable = zr::valuesInNewUnit(now, unitBefore, curDwg->insunits());
    ZrString list;
    for (const wchar_t* const name :
         {L"DIMSCALE", L"DIMLFAC", L"DIMDEC", L"DIMRND", L"DIMTP", L"DIMTM", L"DIMALTF", L"DIMPOST"}) {
        const ZrHdrMethod& variable = *zrdbName2HdrMethod()->lookupHdrMethod(name);
        const ZrDbHeaderValue value = variable.get(suitable);
        if (value == variable.get(now))
            continue;
        add(list, ZrString(name) + L" " + textOf(value));
    }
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

// What was scaled last, as long as nobody takes it back.
struct ScaledModel {
    ZrDbHandle witness;
    double size = 0, factor = 0;
} scaledModel;

double sizeOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents extents;
    const bool isKnown = entity && entity->getGeomExtents(extents) == Zorv::eOk && extents.isValid();
    return isKnown ? extents.minPoint().distanceTo(extents.maxPoint()) : 0;
}

bool isScaledBy(double factor)
{
    constexpr double rounding = 1e-6;
    ZrDbObjectId witness;
    return std::abs(scaledModel.factor / factor - 1) <= rounding &&
           curDwg->getZrDbObjectId(witness, false, scaledModel.witness) == Zorv::eOk && !witness.isErased() &&
           std::abs(sizeOf(witness) / scaledModel.size - 1) <= rounding;
}

} // namespace

void noteScaledModel(double factor)
{
    scaledModel = {};
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->modelSpaceId()))
        if (const double size = sizeOf(id); size > 0) {
            scaledModel = {id.handle(), size, factor};
            return;
        }
}

void unitFollowsScale(int unitBefore, double factor)
{
    if (!isScaledBy(factor))
        return;
    scaledModel = {};
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->modelSpaceId())) {
        ZrDbEntity* entity = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        zr::hasBeenScaled(*entity, factor);
        entity->close();
    }
    tellSizesOfOldUnit(unitBefore);
}

void tellSizesOfOldUnit(int unitBefore)
{
    if (const ZrString variables = variablesToSet(unitBefore); !variables.empty() && hasDimensions())
        sayLoss(Message::DimensionsSuitOldUnit, variables);
    if (const ZrString styles = stylesOfFixedHeight(); !styles.empty())
        sayLoss(Message::TextsSuitOldUnit, styles);
}
