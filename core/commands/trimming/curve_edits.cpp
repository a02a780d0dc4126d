#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbExtents.h"
#include "input/CZrCoreInput.h"
#include "regeneration/append.h"
#include "selection/ZrQueryEntity.h"
#include "trimming/private/curve_edits.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

void say(unsigned message)
{
    CZrCoreInput().badinput(rcCoreMsg(message), false);
}

bool pickCurve(unsigned question, EntityPick& pick, std::unique_ptr<ZrDbCurve>& copy, int* keyword,
               const wchar_t* keywords)
{
    copy.reset();
    const int status = ZrEntitySelector().pickEntity(pick, rcCoreMsg(question), keywords);
    if (keyword)
        *keyword = std::max(status, 0);
    if (status > 0)
        return true;
    if (status != UDStatus::Value)
        return false;
    if (const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity); curve)
        copy.reset(ZrDbCurve::cast(curve->clone()));
    return true;
}

bool reshape(ZrDbObjectId entity, const ZrDbCurve& curve)
{
    ZrDbCurve* old = nullptr;
    if (zrdbOpenObject(old, entity, ZrDb::kForWrite) != Zorv::eOk)
        return false;
    Zorv::ErrorStatus status = old->copyFrom(&curve);
    if (status == Zorv::eNotThatClass) { // a construction line becomes a ray
        auto* const successor = ZrDbCurve::cast(curve.clone());
        status = old->handOverTo(successor);
        if (status == Zorv::eDeleteOld) {
            delete old;
            successor->close();
            return true;
        }
        delete successor;
    }
    old->close();
    return status == Zorv::eOk;
}

bool replaceBy(ZrDbObjectId entity, Pieces pieces)
{
    const ZrDbCurve* const first = pieces.empty() ? nullptr : ZrDbCurve::cast(pieces.front().get());
    if (!first || std::ranges::any_of(pieces, [](const auto& each) { return !each; }) ||
        !reshape(entity, *first))
        return false;
    for (std::size_t i = 1; i < pieces.size(); ++i)
        apndrZrDbEntity(pieces[i].release());
    return true;
}

SSet neighboursOf(const ZrDbCurve& curve, ZrDbObjectId entity)
{
    ZrDbExtents extents;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || curve.getGeomExtents(extents) != Zorv::eOk)
        return SSet();
    const ZrGePoint3d ends[] = {extents.minPoint(), extents.maxPoint()};
    ZrGePoint2d from(INFINITY, INFINITY), to(-INFINITY, -INFINITY);
    for (int i = 0; i < 8; ++i) {
        const ZrGePoint3d corner = viewport->cvwtd({ends[i & 1].x, ends[i >> 1 & 1].y, ends[i >> 2].z});
        from = {std::min(from.x, corner.x), std::min(from.y, corner.y)};
        to = {std::max(to.x, corner.x), std::max(to.y, corner.y)};
    }
    const ZrGeVector2d pixel(viewport->scale().displayPerPixel, viewport->scale().displayPerPixel);
    ZrQueryEntity query;
    SSet found = query.DoCrossing(from - pixel, to + pixel, QueryFlag::TopLevel, 0);
    found.del(ent_id(entity), false);
    return found;
}

double paramNear(const ZrDbCurve& curve, const ZrGePoint3d& point)
{
    ZrGePoint3d closest;
    double param = 0;
    if (curve.getClosestPointTo(point, closest) == Zorv::eOk)
        curve.getParamAtPoint(closest, param);
    return param;
}
