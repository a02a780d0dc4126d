/*
 * Links dimensions to the constraint variables behind them: a click gives the name of such a
 * variable, and an edited text is applied to it. Both start from get_variable_for_entity, which
 * goes from the entity over its dependency body to the variable and ends in a null id if a step
 * fails.
 */
#include "texteditor/constraint_texts.h"

#include "application/alerts.h"
#include "application/messages.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbEntity.h"
#include "display/pixel_conversions.h"
#include "selection/ZrQueryEntity.h"
#include "texteditor/message_names.h"

ZrDbObjectId get_variable_for_entity(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDbObjectPointer<ZrDbAssocDimDependencyBodyBase> body(
        entity ? ZrDbAssocDimDependencyBodyBase::getFromEntity(entity) : ZrDbObjectId());
    return body ? body->variable() : ZrDbObjectId();
}

ZrString constraintNameAt(const ZrPoint<int>& pixel)
{
    ZrGePoint3d point;
    if (!CCvPixel::pixelToWorld(pixel, point, 0))
        return {};
    ZrQueryEntity query;
    // The pick may hit several entities; the first one with a variable gives the name.
    for (const ent_id& each :
         query.DoPick(LocalPoint::fromWorld(point), QueryFlag::AllUnderTheBox | QueryFlag::WithoutGroups, 0))
        if (const ZrDbObjectPointer<ZrDbAssocVariable> variable(get_variable_for_entity(each.entity));
            variable)
            return variable->name();
    return {};
}

bool validate_constraint(ZrDbObjectId dimension, const ZrString& text)
{
    const ZrDbObjectId id = get_variable_for_entity(dimension);
    // A part equal to what the variable has is emptied, and two empty parts need no change. If the
    // variable is d1=5, the text d1=7 sends just 7, and w=7 sends w=7.
    NamedExpression wanted(text);
    if (const ZrDbObjectPointer<ZrDbAssocVariable> variable(id); variable) {
        if (wanted.name == variable->name())
            wanted.name = {};
        if (wanted.expression == variable->expression())
            wanted.expression = {};
    }
    if (wanted.name.empty() && wanted.expression.empty())
        return true;
    const ZrString change = wanted.name.empty() ? wanted.expression : wanted.name + L"=" + wanted.expression;
    const Zorv::ErrorStatus status = zrdbSetAssocVariableNameAndExpression(id, change);
    if (status != Zorv::eOk)
        alert(ZrString::format(rcCoreMsg(Message::ExpressionIsRefused), text, zorvErrorStatusText(status)));
    return status == Zorv::eOk;
}
