/*
 * Marks polylines and splines as pen strokes by extended data, and gives the marked ones a single
 * grip in the middle of their extents that moves the whole object. One overrule is registered for
 * both classes from startStrokeGrips to stopStrokeGrips; isStroke decides for each object whether
 * it applies, so unmarked ones keep their usual grips.
 */
#include "sketching/sketch_grips.h"

#include "application/current_drawing.h"
#include "database/classic_lists.h"
#include "database/entity_overrules.h"
#include "database/group_lists.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"

namespace
{
constexpr wchar_t mark[] = L"ZrSketch";
constexpr short applicationName = 1001, wholeNumber = 1070;

class StrokeGrips : public ZrDbGripOverrule
{
public:
    bool isApplicable(const ZrRxObject* object) const override { return isStroke(*ZrDbEntity::cast(object)); }
    Status getGripPoints(const ZrDbEntity* entity, std::vector<ZrDbGripData>& grips, const GripLook&) override
    {
        grips.clear();
        if (ZrDbExtents extents; entity->getGeomExtents(extents) == Zorv::eOk)
            grips.push_back({.point = extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2,
                             .appData = std::make_shared<int>()});
        return Zorv::eOk;
    }
    Status moveGripPointsAt(ZrDbEntity* entity, AppData, const ZrGeVector3d& offset) override
    {
        return entity->transformBy(ZrGeMatrix3d::translation(offset));
    }
};

StrokeGrips& strokeGrips()
{
    // One object for the whole run, because removing an overrule takes the same address that was
    // added.
    static StrokeGrips grips;
    return grips;
}
} // namespace

bool isStroke(const ZrDbEntity& entity)
{
    // That there is data under the name is the whole mark; the number stored with it isn't read.
    return ValueList(entity.xData(mark)) != nullptr;
}

void markAsStroke(ZrDbEntity& entity)
{
    curDwg->registerApp(mark);
    entity.setXData(ValueList(zrutBuildList(applicationName, mark, wholeNumber, 1, 0)).get());
}

void startStrokeGrips()
{
    ZrRxOverrule::addOverrule(ZrDbPolyline::desc(), &strokeGrips(), true);
    ZrRxOverrule::addOverrule(ZrDbSpline::desc(), &strokeGrips(), true);
}

void stopStrokeGrips()
{
    ZrRxOverrule::removeOverrule(ZrDbPolyline::desc(), &strokeGrips());
    ZrRxOverrule::removeOverrule(ZrDbSpline::desc(), &strokeGrips());
}
