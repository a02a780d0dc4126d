#include "boundaries/traced_area.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/curve_net.h"
#include "geometry/matrices.h"
#include "regeneration/extents.h"
#include "regeneration/layer_colours.h"
#include "regeneration/ZrOcttree.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{

bool mayBound(const ZrDbEntity& entity)
{
    return entity.visibility() == ZrDb::kVisible && !ZrDbHatch::cast(&entity) &&
           !ZrDbDimension::cast(&entity) && !layerCache()[layerCache().indexOf(entity.layerId())].isHidden();
}

// What of it lies level with the plane.
void addCurvesOf(ZrDbObjectId id, std::size_t tag, const ZrGeMatrix3d& toPlane,
                 std::vector<zr::NetCurve>& curves)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if (!entity || !mayBound(*entity) || entity->getEdges(edges) != Zorv::eOk)
        return;
    for (const auto& edge : edges) {
        const std::unique_ptr<ZrGeCurve3d> inPlane(edge->transformedCopy(toPlane));
        for (auto& flat : zr::flattened(*inPlane))
            curves.emplace_back(std::move(flat), tag);
    }
}

std::vector<zr::NetCurve> curvesOf(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                                   const zr::GivesUp& givesUp)
{
    constexpr int objectsBetweenLooks = 1000;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    std::vector<zr::NetCurve> curves;
    for (int i = 0; i < objects.length(); ++i) {
        if (i % objectsBetweenLooks == 0 && givesUp())
            break;
        addCurvesOf(objects[i], static_cast<std::size_t>(i), toPlane, curves);
    }
    return curves;
}

std::vector<ZrGePoint2d> outlineOf(const TracedLoop& loop)
{
    constexpr double tolerance = 1e-3; // of each curve
    std::vector<ZrGePoint2d> outline;
    for (const auto& curve : loop.curves) {
        const ZrGeInterval range = curve->interval();
        ZrArray<ZrGePoint2d> points;
        ZrArray<double> places;
        curve->getSamplePoints(range.lowerBound(), range.upperBound(),
                               tolerance * curve->length(range.lowerBound(), range.upperBound()), points,
                               places);
        outline.insert(outline.end(), points.begin(), points.end());
    }
    return outline;
}

// Hatches leave room for them.
void addTextsInside(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                    std::vector<TracedLoop>& loops)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    const std::vector<ZrGePoint2d> outline = outlineOf(loops.front());
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrArray<ZrGePoint3d> corners;
        if (const auto* const text = ZrDbText::cast(entity))
            text->getBoundingPoints(corners);
        else if (const auto* const paragraphs = ZrDbMText::cast(entity))
            paragraphs->getBoundingPoints(corners);
        if (corners.length() != 4 || !mayBound(*entity))
            continue;
        std::vector<ZrGePoint2d> box;
        for (const ZrGePoint3d& corner : corners) {
            const ZrGePoint3d flat = toPlane * corner;
            box.emplace_back(flat.x, flat.y);
        }
        if (!zr::contains(outline, box[0] + (box[2] - box[0]) / 2))
            continue;
        TracedLoop& loop = loops.emplace_back();
        loop.isText = true;
        loop.objects.append(id);
        for (std::size_t i = 0; i < box.size(); ++i)
            loop.curves.push_back(std::make_unique<ZrGeLineSeg2d>(box[i], box[(i + 1) % box.size()]));
    }
}

eregion regionOf(const DisplayRect& box)
{
    eregion region;
    rejbox(box.xMin, box.yMin, box.xMax, box.yMax, region);
    return region;
}

ZrDbObjectIdArray objectsIn(const DisplayRect& box)
{
    std::vector<ZrDbStub*> found;
    octtree()->find(regionOf(box), workingInPaperSpace(), found);
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    ZrDbObjectIdArray objects;
    for (ZrDbStub* const each : found)
        objects.append(each);
    return objects;
}

DisplayRect shownBox(ZrGePoint2d min, ZrGePoint2d max, double elevation)
{
    std::optional<DisplayRect> box;
    for (const double x : {min.x, max.x})
        for (const double y : {min.y, max.y}) {
            ZrGePoint3d corner(x, y, elevation);
            cvltd(corner.data());
            const DisplayRect here{corner.x, corner.y, corner.x, corner.y};
            box = box ? box->united(here) : here;
        }
    return *box;
}

DisplayRect boxOf(const TracedLoop& loop, double elevation)
{
    ZrGeBoundBlock2d all;
    for (const auto& curve : loop.curves) {
        ZrGePoint2d min, max;
        curve->boundBlock().getMinMaxPoints(min, max);
        all.extend(min);
        all.extend(max);
    }
    ZrGePoint2d min, max;
    all.getMinMaxPoints(min, max);
    return shownBox(min, max, elevation);
}

} // namespace

TraceResult traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, ZrGePoint2d point,
                       std::vector<TracedLoop>& loops, bool userMayBreak)
{
    bool isGivenUp = false;
    const auto givesUp = [&] {
        isGivenUp = isGivenUp || (userMayBreak && zrdbHostApplicationServices()->userBreak());
        return isGivenUp;
    };
    const zr::CurveNet net(curvesOf(objects, normal, givesUp), getSysVarReal(L"HPGAPTOL", 0), givesUp);
    loops.clear();
    if (isGivenUp)
        return TraceResult::GivenUp;
    const auto found = net.around(point);
    if (!found)
        return TraceResult::OnObject;
    for (zr::CurveNet::Loop& each : *found) {
        TracedLoop& loop = loops.emplace_back();
        loop.curves = std::move(each.curves);
        for (const std::size_t tag : each.tags)
            loop.objects.append(objects[static_cast<int>(tag)]);
    }
    if (loops.empty())
        return TraceResult::Open;
    addTextsInside(objects, normal, loops);
    return TraceResult::Found;
}

namespace
{

// What is looked at: twice as far as the view reaches, from everywhere in it.
class SearchedPlace
{
public:
    explicit SearchedPlace(const ZrGePoint3d& localPoint) : m_point(localPoint)
    {
        ZrGePoint3d shown = localPoint;
        cvltd(shown.data());
        m_shown = {shown.x, shown.y};
    }

    TraceResult trace(std::vector<TracedLoop>& loops) const
    {
        return getSysVarReal(L"HPGAPTOL", 0) > 0 ? traceByAndBy(loops) : traceAtOnce(loops);
    }

private:
    DisplayRect around(double share) const // of the view
    {
        const ViewportSettings& settings = GetCurVP()->settings();
        const double height = share * settings.view.height;
        return DisplayRect::around(m_shown, 2 * height * settings.aspectRatio, 2 * height);
    }

    TraceResult traceIn(const DisplayRect& searched, std::vector<TracedLoop>& loops) const
    {
        return traceAmong(objectsIn(searched), planeNormal(), {m_point.x, m_point.y}, loops, true);
    }

    // Ends that are to be joined can lie anywhere. Most areas are small, so what lies near is tried first: an
    // outline that lies in the searched box is the right one.
    TraceResult traceByAndBy(std::vector<TracedLoop>& loops) const
    {
        TraceResult result = TraceResult::Open;
        for (const double share : {0.03, 0.125, 0.5, all}) {
            const DisplayRect searched = around(share);
            result = traceIn(searched, loops);
            if (result == TraceResult::OnObject || result == TraceResult::GivenUp ||
                (result == TraceResult::Found && searched.contains(boxOf(loops.front(), m_point.z))))
                break;
        }
        return result;
    }

    // First what the outline covers, then what it is made of and what lies in it.
    TraceResult traceAtOnce(std::vector<TracedLoop>& loops) const
    {
        const eregion searched = regionOf(around(all));
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(planeNormal());
        std::unordered_set<const ZrDbStub*> known;
        std::vector<ZrDbStub*> found;
        const auto fetch = [&](ZrGePoint2d min, ZrGePoint2d max, std::vector<zr::NetCurve>& curves) {
            found.clear();
            octtree()->find(regionOf(shownBox(min, max, m_point.z)), workingInPaperSpace(), found);
            for (ZrDbStub* const each : found)
                if (known.insert(each).second && !ZrOcttree::entityDisjoint(searched, each))
                    addCurvesOf(each, 0, toPlane, curves);
        };
        bool isGivenUp = false;
        const auto givesUp = [&isGivenUp, looks = 0]() mutable {
            constexpr int between = 256;
            if (++looks % between == 0)
                isGivenUp = isGivenUp || zrdbHostApplicationServices()->userBreak();
            return isGivenUp;
        };
        loops.clear();
        const ZrGeBoundBlock2d box = zr::findOutline(
            {m_point.x, m_point.y}, GetCurVP()->settings().view.height, reach(), fetch, givesUp);
        if (isGivenUp || box.isEmpty())
            return isGivenUp ? TraceResult::GivenUp : TraceResult::Open;
        ZrGePoint2d min, max;
        box.getMinMaxPoints(min, max);
        return traceIn(shownBox(min, max, m_point.z), loops);
    }

    double reach() const // to the farthest corner of the drawing
    {
        const xtstruc extents = spaceExtents(workingInPaperSpace());
        double farthest = all * GetCurVP()->settings().view.height;
        for (int i = 0; i < 8 && !extents.isEmpty(); ++i) {
            const ZrGePoint3d corner(i & 1 ? extents.max.x : extents.min.x,
                                     i & 2 ? extents.max.y : extents.min.y,
                                     i & 4 ? extents.max.z : extents.min.z);
            farthest = std::max(farthest, inLocal(corner).distanceTo(m_point));
        }
        return farthest;
    }

    static constexpr double all = 2;
    const ZrGePoint3d m_point;
    ZrGePoint2d m_shown;
};

} // namespace

TraceResult traceArea(const ZrGePoint3d& localPoint, std::vector<TracedLoop>& loops)
{
    ZrGePoint3d shown = localPoint;
    if (!octtree() || !cvltd(shown.data()))
        return TraceResult::Open;
    return SearchedPlace(localPoint).trace(loops);
}
