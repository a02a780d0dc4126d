#include "selection/zero_points.h"

#include <cmath>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "selection/message_names.h"

static bool isDimension(ZrDbObjectId id)
{
    return ZrDbObjectPointer<ZrDbDimension>(id);
}

namespace
{

class Carried
{
public:
    Carried(const ZrDbObjectIdArray& objects, const ZrGeMatrix3d& back) : m_objects(objects), m_back(back) {}

    bool leaveZeroOf(const ZrDbOrdinateDimension& dimension)
    {
        if (!m_box) {
            const ZrGeBoundBlock3d box = boxOfMeasured();
            m_box = isAmongOthers(box, dimension.ownerId()) ? box : ZrGeBoundBlock3d();
        }
        return !m_box->isEmpty() && keepsAxes(dimension) && !hasZeroWithin(dimension);
    }

private:
    // Beside all that is drawn lies a detail, which shows the places of what it was copied from, also once it
    // is moved on or made larger there.
    bool isAmongOthers(const ZrGeBoundBlock3d& box, ZrDbObjectId space) const
    {
        if (box.isEmpty())
            return false;
        ZrGeBoundBlock3d before = box, others;
        before.transformBy(m_back);
        const std::set<ZrDbObjectId> known(m_objects.begin(), m_objects.end());
        const ZrDbSpace* const objects = zrdbSpaceOf(space);
        // The newest first, as copies mostly lie among these.
        for (ZrDbStub* each = objects ? objects->last(true) : nullptr; each;
             each = ZrDbSpace::previous(each, true)) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each);
            ZrDbExtents own;
            if (!entity || known.contains(entity->objectId()) || isDimension(each) ||
                entity->getGeomExtents(own) != Zorv::eOk)
                continue;
            others.extend(own.box());
            ZrGeBoundBlock3d drawn = others;
            drawn.extend(before);
            if (!others.isDisjoint(before) && !drawn.isDisjoint(box))
                return true;
        }
        return false;
    }

    // Dimensions reach beyond what they measure, often as far as the zero point.
    ZrGeBoundBlock3d boxOfMeasured() const
    {
        ZrDbExtents all;
        for (const ZrDbObjectId each : m_objects)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(each); entity && !isDimension(each))
                if (ZrDbExtents own; entity->getGeomExtents(own) == Zorv::eOk)
                    all.grow(own);
        constexpr double rounding = 1e-6; // of what was turned far from the origin
        ZrGeBoundBlock3d box = all.box();
        return all.isValid() ? box.swell(rounding * box.minPoint().distanceTo(box.maxPoint())) : box;
    }

    // Seen from above: dimensions often lie on the ground, below what they measure.
    bool hasZeroWithin(const ZrDbOrdinateDimension& dimension) const
    {
        const ZrGePoint3d zero = dimension.origin();
        const ZrGeVector3d normal = dimension.normal();
        const auto onLevelOf = [&](const ZrGePoint3d& place) {
            return zero + normal * normal.dotProduct(place - zero);
        };
        return m_box->contains(onLevelOf(dimension.definingPoint())) ||
               m_box->contains(onLevelOf(m_box->minPoint() + (m_box->maxPoint() - m_box->minPoint()) / 2));
    }

    // Else it would tell neither of its coordinates.
    bool keepsAxes(const ZrDbOrdinateDimension& dimension) const
    {
        const ZrGeVector3d now = dimension.direction(), before = m_back * now;
        return before.isParallelTo(now) || before.isPerpendicularTo(now);
    }

    const ZrDbObjectIdArray& m_objects;
    const ZrGeMatrix3d& m_back;
    std::optional<ZrGeBoundBlock3d> m_box; // of what they measure; empty where all zero points go along
};

} // namespace

void keepZeroPoints(const ZrDbObjectIdArray& carried, const ZrGeMatrix3d& way, bool areCopies)
{
    if (way.isEqualTo({}) || workingInPaperSpace()) // views go with dimensions that tell places of the model
        return;
    const ZrGeMatrix3d back = way.inverse();
    Carried all(carried, back);
    int changed = 0;
    for (const ZrDbObjectId each : carried) {
        if (const ZrDbObjectPointer<ZrDbOrdinateDimension> dimension(each);
            !dimension || !all.leaveZeroOf(*dimension))
            continue;
        const ZrDbObjectPointer<ZrDbOrdinateDimension> dimension(each, ZrDb::kForWrite);
        if (!dimension)
            continue;
        const double told = dimension->measurement();
        dimension->setOrigin(back * dimension->origin());
        changed += std::fabs(dimension->measurement() - told) > ZrGeContext::gTol.equalPoint();
    }
    if (changed > 0 && !areCopies)
        say(Message::OrdinatesTellNewPlace, changed);
}
