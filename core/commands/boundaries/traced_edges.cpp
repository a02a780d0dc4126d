/*
 * Turns the edges of objects into flat curves on a plane, each with a tag that leads back to its
 * object. curvesOf() goes through the objects and addCurvesOf() through the parts of one: it
 * fetches edges or a section, flattens them, cuts splines where they cross themselves, takes out
 * what the caller doesn't want and drops repeated bends. Giving up is asked about between objects
 * and between parts, so the curves may then be incomplete.
 */
#include "boundaries/private/traced_edges.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "application/current_drawing.h"
#include "boundaries/body_sections.h"
#include "database/drawing_faces.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbPolyline.h"
#include "geometry/area.h"
#include "geometry/intersect.h"
#include "geometry/matrices.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "regeneration/seen_surfaces.h"
#include "viewports/ZrViewport.h"

bool isOf(ZrDbObjectId object, const ZrRxClass* family) // without building it
{
    const ZrRxClass* const own = object.objectClass();
    return own && own->isDerivedFrom(family);
}

bool isBody(ZrDbObjectId object)
{
    return isOf(object, ZrDb3dSolid::desc()) || isOf(object, ZrDbSurface::desc());
}

void visitParts(ZrDbObjectId id, Depths depths, const LeftOut& isLeftOut,
                const std::function<bool(const SeenPart&)>& visit)
{
    // Without isLeftOut a hidden part is passed over by answering true, which goes on to the next.
    // With it, hidden parts are visited too, so that it can decide about their curves.
    if (depths == Depths::Shown)
        forEachSeenPart(id, visit);
    else
        forEachPart(
            id, [&](const SeenPart& part) { return (!isLeftOut && !part.hiddenBy.isNull()) || visit(part); });
}

namespace
{

// A curve that crosses itself surrounds something by itself: its parts meet there.
void addParted(std::unique_ptr<ZrGeCurve2d> curve, std::size_t tag, std::vector<zr::NetCurve>& curves)
{
    std::vector<double> places;
    // Each crossing gives two places on the curve. One at 2 and 5 in a range from 0 to 8 leaves
    // the parts 0 to 2, 2 to 5 and 5 to 8, and the middle one is closed.
    if (dynamic_cast<const ZrGeNurbCurve2d*>(curve.get()))
        for (const SelfCrossing& crossing : selfCrossings(curve->inSpace()))
            places.insert(places.end(), {crossing.first, crossing.second});
    std::ranges::sort(places);
    const ZrGeInterval range = curve->interval();
    double from = range.lowerBound();
    for (const double to : places) {
        std::unique_ptr<ZrGeCurve2d> part(curve->copy());
        // Crossings may share a place or lie at the start; parts without length are left out.
        if (to > from && part->setInterval({from, to}))
            curves.emplace_back(std::move(part), tag);
        from = to;
    }
    // The last part takes the curve itself, which is why the others had to be copies made before.
    // A curve without crossings goes on uncut.
    if (places.empty() || curve->setInterval({from, range.upperBound()}))
        curves.emplace_back(std::move(curve), tag);
}

// Links of a chain that hangs have theirs on each other: where each of them meets all others would take long
// to tell.
void dropSameBends(std::vector<zr::NetCurve>& curves, std::ptrdiff_t first)
{
    constexpr double fineness = 1e-7; // of its size
    std::set<std::vector<double>> known;
    const auto isKnown = [&](const zr::NetCurve& each) {
        const double size = std::max(each.max.x - each.min.x, each.max.y - each.min.y);
        if (each.isStraight || !(size > 0))
            return false;
        // Rounded to a power of two, so that twins whose sizes differ in the last digits still
        // share a unit: a size of 10 counts as 8 and gives 8e-7.
        const double unit = fineness * std::exp2(std::round(std::log2(size)));
        const ZrGeInterval range = each.curve->interval();
        std::vector<double> places{unit}; // rings round the origin differ in it alone
        // Points are taken in the direction of the curve, so a twin that runs the other way isn't
        // matched.
        for (const double share : {0., 0.3, 0.6, 1.}) {
            const ZrGePoint2d place =
                each.curve->evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share));
            places.insert(places.end(), {std::round(place.x / unit), std::round(place.y / unit)});
        }
        // The first of several equal bends stays, since its numbers are new to the set; later ones
        // find them there.
        return !known.insert(std::move(places)).second;
    };
    // Starts at first, so that curves of earlier objects stay: the same bend in another object has
    // its own tag.
    curves.erase(std::remove_if(curves.begin() + first, curves.end(), isKnown), curves.end());
}

} // namespace

void addCurvesOf(ZrDbObjectId id, std::size_t tag, const TracedPlace& plane, const zr::GivesUp& givesUp,
                 std::vector<zr::NetCurve>& curves, const LeftOut& isLeftOut)
{
    const std::ptrdiff_t first = std::ssize(curves);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    visitParts(id, plane.depths, isLeftOut, [&](const SeenPart& part) {
        edges.clear();
        zr::PlaceInPlane here = plane;
        // Hatches and dimensions bound nothing here; true goes on to the next part.
        if (ZrDbHatch::cast(&part.entity) || ZrDbDimension::cast(&part.entity))
            return true;
        if (!part.limits.empty())
            edges = part.edges();
        else if (part.entity.getEdges(edges) == Zorv::eOk) {
            // These edges are in the part's own coordinates, so they go to the world first and
            // then onto the plane. Those of a part with limits need only the second step. The copy
            // in here keeps one part's matrix from reaching the next.
            here.toPlane = plane.toPlane * part.toWorld;
            if (auto section = sectionBeyondEdges(part.entity, edges, here.toPlane, plane.level);
                !section.empty())
                edges = std::move(section);
        }
        const auto others = static_cast<std::ptrdiff_t>(curves.size());
        for (const auto& edge : edges)
            for (auto& flat : zr::seenFromAbove(*edge, here))
                addParted(std::move(flat), tag, curves);
        // Only the curves that this part has added are tested, as hiddenBy and the part handed
        // over belong to them alone.
        if (isLeftOut)
            curves.erase(std::remove_if(curves.begin() + others, curves.end(),
                                        [&](const zr::NetCurve& each) {
                                            return isLeftOut({id, *each.curve, part.hiddenBy, &part});
                                        }),
                         curves.end());
        return !givesUp();
    });
    // Has to follow the leaving out: otherwise, of two equal bends, the one kept might be hidden
    // and then removed, and the seen one would be lost with it.
    dropSameBends(curves, first);
}

// No height means that edges count at all heights, as in a plan; on a tilted plane they are held
// to that of the point.
std::optional<double> heightOfEdges(const ZrGeVector3d& normal, const ZrGePoint3d& point)
{
    return normal.isParallelTo(ZrGeVector3d::kZAxis) ? std::nullopt : std::optional(point.z);
}

TracedPlace placeIn(const ZrGeVector3d& normal, const ZrGePoint3d& point, double size,
                    std::optional<double> height, Depths depths)
{
    // A size of 20 lets curves reach 2e7 units and forgives 2e-4 in height.
    constexpr double longest = 1e6, unseen = 1e-5; // sizes. Who types the plane of a roof rounds its numbers
    return {{ZrGeMatrix3d::worldToPlane(normal), {point.x, point.y}, longest * size, height, unseen * size},
            point.z,
            depths};
}

std::vector<zr::NetCurve> curvesOf(const ZrDbObjectIdArray& objects, const TracedPlace& plane,
                                   const zr::GivesUp& givesUp, const LeftOut& isLeftOut)
{
    std::vector<zr::NetCurve> curves;
    // The tag is the index in this list, by which areaOf() finds the object again.
    for (int i = 0; i < objects.length() && !givesUp(); ++i)
        addCurvesOf(objects[i], static_cast<std::size_t>(i), plane, givesUp, curves, isLeftOut);
    return curves;
}
