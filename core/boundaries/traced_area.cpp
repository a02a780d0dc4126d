/*
 * Finds the closed outline around a point, with the loops inside it, from the edges of drawing
 * objects. traceArea collects objects from the octtree in growing boxes around the point and hands
 * each set to traceAmong. That flattens their edges into the plane, builds a curve net and asks it
 * for the loops around the point; texts inside are then added as boxes. The first loop is the
 * outline that the later steps measure against. Each curve carries the index of its object, which
 * leads back to the object ids.
 */
#include "boundaries/traced_area.h"

#include <algorithm>
#include <optional>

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

// Texts pass through this test too, so a hidden text leaves no room in a hatch.
bool mayBound(const ZrDbEntity& entity)
{
    return entity.visibility() == ZrDb::kVisible && !ZrDbHatch::cast(&entity) &&
           !ZrDbDimension::cast(&entity) && !layerCache()[layerCache().indexOf(entity.layerId())].isHidden();
}

// What of them lies level with the plane.
std::vector<zr::NetCurve> curvesOf(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                                   const zr::GivesUp& givesUp)
{
    constexpr int objectsBetweenLooks = 1000;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    std::vector<zr::NetCurve> curves;
    for (int i = 0; i < objects.length(); ++i) {
        // Asked at objects 0, 1000, 2000 and so on, thus three times for 2500 objects. After a
        // break the curves are incomplete, and traceAmong drops them.
        if (i % objectsBetweenLooks == 0 && givesUp())
            break;
        const ZrDbObjectPointer<ZrDbEntity> entity(objects[i]);
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        if (!entity || !mayBound(*entity) || entity->getEdges(edges) != Zorv::eOk)
            continue;
        for (const auto& edge : edges) {
            const std::unique_ptr<ZrGeCurve3d> inPlane(edge->transformedCopy(toPlane));
            // The index is the tag by which traceAmong finds the object again, so both must use
            // the same array in the same order.
            for (auto& flat : zr::flattened(*inPlane))
                curves.emplace_back(std::move(flat), static_cast<std::size_t>(i));
        }
    }
    return curves;
}

// Strings the sample points of the curves together in loop order, as a polygon for the inside
// test. The tolerance grows with the curve: one of length 50 is sampled to 0.05.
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
    // Needs at least one loop, and the first must be the outer outline.
    const std::vector<ZrGePoint2d> outline = outlineOf(loops.front());
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrArray<ZrGePoint3d> corners;
        if (const auto* const text = ZrDbText::cast(entity))
            text->getBoundingPoints(corners);
        else if (const auto* const paragraphs = ZrDbMText::cast(entity))
            paragraphs->getBoundingPoints(corners);
        // An object that couldn't be opened or isn't a text leaves corners empty, so the length
        // test must come before the entity is dereferenced.
        if (corners.length() != 4 || !mayBound(*entity))
            continue;
        std::vector<ZrGePoint2d> box;
        for (const ZrGePoint3d& corner : corners) {
            const ZrGePoint3d flat = toPlane * corner;
            box.emplace_back(flat.x, flat.y);
        }
        // The middle between corners 0 and 2 decides: (0,0) and (4,2) give (2,1). A text that only
        // reaches into the area with its edge is left out.
        if (!zr::contains(outline, box[0] + (box[2] - box[0]) / 2))
            continue;
        TracedLoop& loop = loops.emplace_back();
        loop.isText = true;
        loop.objects.append(id);
        // The remainder closes the box: side 3 runs from corner 3 back to corner 0.
        for (std::size_t i = 0; i < box.size(); ++i)
            loop.curves.push_back(std::make_unique<ZrGeLineSeg2d>(box[i], box[(i + 1) % box.size()]));
    }
}

ZrDbObjectIdArray objectsIn(const DisplayRect& box)
{
    eregion region;
    rejbox(box.xMin, box.yMin, box.xMax, box.yMax, region);
    std::vector<ZrDbStub*> found;
    octtree()->find(region, workingInPaperSpace(), found);
    // Sorting brings equal pointers together, which unique needs to drop repeats. The resulting
    // order is by address, not by drawing order.
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    ZrDbObjectIdArray objects;
    for (ZrDbStub* const each : found)
        objects.append(each);
    return objects;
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
    std::optional<DisplayRect> box;
    // All four corners are converted, since in a turned view two opposite ones needn't span the
    // box on the display. Four rounds also mean that box has a value at the end.
    for (const double x : {min.x, max.x})
        for (const double y : {min.y, max.y}) {
            ZrGePoint3d corner(x, y, elevation);
            cvltd(corner.data());
            const DisplayRect here{corner.x, corner.y, corner.x, corner.y};
            box = box ? box->united(here) : here;
        }
    return *box;
}

} // namespace

TraceResult traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, ZrGePoint2d point,
                       std::vector<TracedLoop>& loops, bool userMayBreak)
{
    // Once set it stays set: the user isn't asked again, and the answer can still be read after
    // the net is built.
    bool isGivenUp = false;
    const auto givesUp = [&] {
        isGivenUp = isGivenUp || (userMayBreak && zrdbHostApplicationServices()->userBreak());
        return isGivenUp;
    };
    const zr::CurveNet net(curvesOf(objects, normal, givesUp), getSysVarReal(L"HPGAPTOL", 0), givesUp);
    loops.clear();
    // Comes before the search, since a net that was broken off may lack curves.
    if (isGivenUp)
        return TraceResult::GivenUp;
    const auto found = net.around(point);
    // No result and an empty result differ: the first means the point is on an object, the second
    // that nothing closes around it.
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

// Most areas are small: what lies near is tried first. An outline that lies in the searched box is the right
// one.
TraceResult traceArea(const ZrGePoint3d& localPoint, std::vector<TracedLoop>& loops)
{
    // A copy, because cvltd converts in place and the tracing below still needs the local point.
    ZrGePoint3d shown = localPoint;
    if (!octtree() || !cvltd(shown.data()))
        return TraceResult::Open;
    const ViewportSettings& settings = GetCurVP()->settings();
    TraceResult result = TraceResult::Open;
    for (const double share :
         {0.03, 0.125, 0.5, 2.0}) { // of the view; the last one is all of it from everywhere
        // These are half sizes. With a view height of 100 and an aspect ratio of 2, the share 0.03
        // gives 3 and 6, so a box 12 wide and 6 high.
        const double height = share * settings.view.height, width = height * settings.aspectRatio;
        const DisplayRect searched{shown.x - width, shown.y - height, shown.x + width, shown.y + height};
        result = traceAmong(objectsIn(searched), planeNormal(), {localPoint.x, localPoint.y}, loops, true);
        // An outline reaching out of the box may be cut by objects that weren't collected, so a
        // larger box is tried. After the last share the result stands as it is.
        if (result == TraceResult::OnObject || result == TraceResult::GivenUp ||
            (result == TraceResult::Found && searched.contains(boxOf(loops.front(), localPoint.z))))
            break;
    }
    return result;
}
