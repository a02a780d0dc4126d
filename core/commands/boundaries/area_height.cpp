/*
 * Finds the height along a normal at which an area lies, judged by the objects around it. The work
 * is done in heightsOf, which tries the quick answers first: the seen top of a single object, the
 * user's plane, a height common to all. Failing these, it makes a LevelEdge of each object, adds
 * up how much of the outline lies at each height and takes the one with more than half. Its result
 * keeps apart objects that have no height and heights that contradict each other, and the public
 * functions treat these two cases differently.
 */
#include "boundaries/area_height.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "application/current_drawing.h"
#include "boundaries/traced_area.h"
#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/curves3d.h"
#include "spaceviews/ShadedCopies.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr double near = 1e-4; // of the area's size

// The middle stands for the whole side: what passes through it is taken to bound the side from end
// to end.
struct Side {
    ZrGePoint2d middle;
    double length;
};

std::vector<Side> sidesOf(const ZrDbHatchLoop& outline)
{
    std::vector<Side> sides;
    for (std::size_t i = 0; i < outline.count(); ++i)
        if (const ZrDbHatchLoop::Curve side = outline.piece(i)) {
            const ZrGeInterval range = side->interval();
            sides.push_back({side->evalPoint(std::midpoint(range.lowerBound(), range.upperBound())),
                             side->inSpace().length()});
        }
    return sides;
}

// Of a thick object that hides its foot, and all that lay there.
std::optional<double> seenTop(const ZrGeVector3d& normal, const ZrDbEntity& entity)
{
    // Asks for a view that hides lines and for a rise towards the viewer; without a current
    // viewport there is no seen top.
    const ZrViewport* const viewport = GetCurVP();
    const bool isSeen = viewport && hidesLines(*viewport) &&
                        zr::riseOf(entity).dotProduct(viewport->settings().view.direction) > 0;
    return isSeen ? zr::topAbove(normal, entity) : std::nullopt;
}

std::optional<double> seenHeight(const ZrGeVector3d& normal, const ZrDbEntity& entity, double ofUserPlane)
{
    const std::optional<double> top = zr::topAbove(normal, entity);
    // For a wall from 0 to 3, a user plane at 3 gives 3. With the user plane at 0 it gives 0,
    // unless the view hides the foot behind the top.
    const bool isMeant = top && (zr::areLevel(*top, ofUserPlane) || seenTop(normal, entity));
    return isMeant ? top : zr::heightAbove(normal, entity);
}

// What bounds the area at one height.
class LevelEdge
{
public:
    LevelEdge(const ZrDbEntity& entity, const ZrGeVector3d& normal, double ofUserPlane, double width)
        : m_height(seenHeight(normal, entity, ofUserPlane)), m_width(width)
    {
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        // Without a height the edge stays empty, and heightsOf gives up as soon as it sees that.
        if (!m_height || entity.getEdges(edges) != Zorv::eOk)
            return;
        for (const auto& edge : edges)
            std::ranges::move(zr::seenFromAbove(*edge, {ZrGeMatrix3d::worldToPlane(normal), {}, HUGE_VAL}),
                              std::back_inserter(m_edges));
        for (const auto& edge : m_edges) {
            ZrGePoint2d min, max;
            edge->boundBlock().getMinMaxPoints(min, max);
            // Widened by the tolerance, as the box of a level line has no height of its own and
            // holds would turn away places just beside it.
            m_box.extend(min - ZrGeVector2d(width, width));
            m_box.extend(max + ZrGeVector2d(width, width));
        }
        std::vector<ZrDbHatchLoop> loops;
        // Open curves get no outline, and that is how isClosed tells them apart.
        if (const auto* const curve = ZrDbCurve::cast(&entity); !curve || curve->isClosed())
            zr::joinIntoLoops({&entity}, normal, loops);
        for (const ZrDbHatchLoop& loop : loops)
            m_outlines.push_back(loop.outline(width / 4));
    }

    const std::optional<double>& height() const { return m_height; }
    bool holds(ZrGePoint2d place) const
    {
        double param = 0;
        // The box comes first because it is cheap; the closest point is sought only for places
        // inside it.
        return m_box.contains(place) && std::ranges::any_of(m_edges, [&](const auto& edge) {
                   return edge->closestPointTo(place, param).distanceTo(place) <= m_width;
               });
    }
    bool isClosed() const { return !m_outlines.empty(); }
    // One outline has to enclose all the sides by itself. Lying on its edge counts, since the area
    // is often bounded by that very outline.
    bool surrounds(const std::vector<Side>& sides) const
    {
        return std::ranges::any_of(m_outlines, [&](const auto& outline) {
            return std::ranges::all_of(sides, [&](const Side& side) {
                return zr::contains(outline, side.middle) || zr::isOnEdge(outline, side.middle, m_width);
            });
        });
    }

private:
    const std::optional<double> m_height;
    const double m_width;
    std::vector<std::unique_ptr<ZrGeCurve2d>> m_edges;
    ZrGeBoundBlock2d m_box;
    std::vector<std::vector<ZrGePoint2d>> m_outlines; // none: it is open
};

// Names each height once, so that two lines on top of each other do not count a side twice. All
// edges passed in must have a height.
std::vector<double> heightsAt(ZrGePoint2d place, const std::vector<const LevelEdge*>& edges)
{
    std::vector<double> heights;
    for (const LevelEdge* const edge : edges)
        if (const double height = *edge->height();
            edge->holds(place) &&
            std::ranges::none_of(heights, [=](double other) { return zr::areLevel(other, height); }))
            heights.push_back(height);
    return heights;
}

// Sides of 4 and 3 at height 0 and one of 2 at height 5 add up to 7 at 0 and 2 at 5.
void addLength(double length, const std::vector<double>& heights,
               std::vector<std::pair<double, double>>& lengths)
{
    for (const double height : heights) {
        const auto known =
            std::ranges::find_if(lengths, [=](const auto& each) { return zr::areLevel(each.first, height); });
        if (known == lengths.end())
            lengths.emplace_back(height, length);
        else
            known->second += length;
    }
}

struct Heights {
    bool areKnown = true;
    std::optional<double> meant = {};
};

// Lines on top of a thick object meet it there.
std::optional<double> commonHeight(const ZrGeVector3d& normal, const ZrDbObjectIdArray& outline)
{
    if (const auto common = zr::heightAbove(normal, outline))
        return common;
    // No common height was found, so each object's top is tried in turn, and the first one at
    // which all of them meet is taken.
    for (const ZrDbObjectId id : outline) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const auto top = entity ? zr::topAbove(normal, *entity) : std::nullopt;
        if (top && zr::meetAt(normal, outline, *top))
            return top;
    }
    return {};
}

Heights heightsOf(const ZrDbHatchLoop& outline, const ZrGeVector3d& normal, double ofUserPlane)
{
    if (const ZrDbObjectPointer<ZrDbEntity> only(outline.sources.length() == 1 ? outline.sources[0]
                                                                               : ZrDbObjectId());
        only)
        if (const auto top = seenTop(normal, *only))
            return {true, top};
    const bool mayLieOnTop = zr::haveTopAt(normal, outline.sources, ofUserPlane);
    if (mayLieOnTop && zr::meetAt(normal, outline.sources, ofUserPlane))
        return {true, ofUserPlane};
    // If some top lies in the user's plane but not all objects meet there, a common foot proves
    // nothing, and the lengths below decide.
    if (const auto common = mayLieOnTop ? std::nullopt : commonHeight(normal, outline.sources))
        return {true, common};
    ZrGePoint2d min, max;
    outline.box().getMinMaxPoints(min, max);
    const std::vector<Side> sides = sidesOf(outline);
    std::vector<LevelEdge> edges;
    for (const ZrDbObjectId id : outline.sources) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        // For a box with a diagonal of 50 the tolerance is 0.005. Leaving here at the first
        // missing height is what allows the code below to read each height unchecked.
        if (!entity || !edges.emplace_back(*entity, normal, ofUserPlane, near * min.distanceTo(max)).height())
            return {false};
    }
    std::vector<double> round;             // closed outlines
    std::vector<const LevelEdge*> telling; // a house beside the area has a height of its own
    for (const LevelEdge& edge : edges) {
        const bool isRound = edge.surrounds(sides);
        if (isRound)
            round.push_back(*edge.height());
        // Closed outlines count only if they surround the area; open ones always do.
        if (isRound || !edge.isClosed())
            telling.push_back(&edge);
    }
    constexpr double most = 0.5;
    const double all = outline.length();
    std::vector<std::pair<double, double>> lengths; // at each height
    for (const auto& [middle, length] : sides)
        addLength(length, heightsAt(middle, telling), lengths);
    // Of a length of 20, 12 at height 0 is more than 10 and wins. A side may count at several
    // heights, so two of them can pass; the first one found is taken.
    const auto ofMost =
        std::ranges::find_if(lengths, [=](const auto& each) { return each.second > most * all; });
    const auto isAt = [](double height) { return [=](double other) { return zr::areLevel(other, height); }; };
    // A surrounding outline in the user's plane settles it, whatever the lengths say.
    if (std::ranges::any_of(round, isAt(ofUserPlane)))
        return {true, ofUserPlane};
    // Otherwise the surrounding outlines must all agree with the majority. Most of the length at 0
    // within an outline at 3 gives no height, which isHeightDoubtful reports.
    const bool isMeant = ofMost != lengths.end() && std::ranges::all_of(round, isAt(ofMost->first));
    return {true, isMeant ? std::optional(ofMost->first) : std::nullopt};
}

Heights heightsOf(const TracedLoop& outline)
{
    std::vector<std::unique_ptr<ZrGeCurve2d>> curves;
    // Copied, because the loop takes ownership and the traced outline is still needed.
    for (const auto& curve : outline.curves)
        curves.emplace_back(curve->copy());
    ZrDbHatchLoop loop = ZrDbHatchLoop::ofCurves(std::move(curves));
    loop.sources = outline.objects;
    return heightsOf(loop, planeNormal(), planeElevation());
}

} // namespace

std::optional<double> heightOfArea(const ZrDbHatchLoop& outline, const ZrGeVector3d& normal,
                                   double ofUserPlane)
{
    return heightsOf(outline, normal, ofUserPlane).meant;
}

std::optional<double> heightOfArea(const TracedLoop& outline)
{
    return heightsOf(outline).meant;
}

std::optional<double> heightOfArea(const TracedArea& area)
{
    if (area.isOnTop)
        return area.place.z;
    const Heights heights = heightsOf(area.loops.front());
    // Only the first loop is asked, so there must be one. The area's own height stands in when an
    // object has none, but not when heights contradict each other.
    return heights.areKnown ? heights.meant : area.height;
}

bool isHeightDoubtful(const TracedLoop& outline)
{
    const Heights heights = heightsOf(outline);
    return heights.areKnown && !heights.meant;
}
