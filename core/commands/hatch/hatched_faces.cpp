/*
 * Finds out which edges of a solid or surface end a hatch, so that others seen over it don't bound
 * it. The constructor takes the hatch and the edges from before a change and keeps, per body, one
 * flag for each edge. EdgesAround does the measuring: it lays the edges into the plane of the
 * hatch and samples them against the filled area. Afterwards edgesAmong applies the flags to the
 * old edges, while edgesFor starts from the bodies as they are now.
 */
#include "hatch/hatched_faces.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <memory>

#include "boundaries/body_sections.h"
#include "boundaries/traced_area.h"
#include "database/open_objects.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/box_tree.h"
#include "geometry/curves2d.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "hatch/turned_outline.h"
#include "modeler/solid.h"
#include "modeler/surface.h"

namespace
{

using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

bool isBody(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDb3dSolid::desc()) || kind->isDerivedFrom(ZrDbSurface::desc()));
}

Edges edgesNow(ZrDbObjectId id, const ZrGeMatrix3d& move = {})
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    Edges own, edges;
    if (entity)
        entity->getEdges(own);
    for (const auto& edge : own)
        edges.emplace_back(edge->transformedCopy(move));
    return edges;
}

// Where a move is known, its inverse takes today's edges back: after a move by 5 along X, an edge
// now at x = 12 is returned at x = 7. Otherwise copies of the edges kept with the change are
// returned.
Edges edgesBefore(ZrDbObjectId id, const ChangedBoundary& changed)
{
    const auto known = changed.find(id);
    const std::optional<ZrGeMatrix3d> move = known == changed.end() ? changed.others : known->second.move;
    Edges edges;
    if (move)
        edges = edgesNow(id, move->inverse());
    else if (known->second.edges)
        for (const auto& edge : *known->second.edges)
            edges.emplace_back(edge->copy());
    return edges;
}

zr::PlaceInPlane planeOf(const ZrDbHatch& hatch)
{
    return {ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL, hatch.elevation()};
}

// The edges of a solid, as the hatch lies among them.
class EdgesAround
{
public:
    EdgesAround(const ZrDbHatch& hatch, const Edges& edges)
        : m_width(outlineWidth * sizeOf({hatch.impHatch()->loops, {}})),
          m_area(hatch.impHatch()->loops, m_width / 4)
    {
        const zr::PlaceInPlane plane = planeOf(hatch);
        zr::PlaceInPlane anywhere = plane;
        anywhere.height.reset();
        // Both lists of flags get one entry per edge, even if nothing of it is seen, so an index
        // means the same edge there as in the list passed in.
        for (const auto& edge : edges) {
            auto inPlane = zr::seenFromAbove(*edge, plane);
            m_areInPlane.push_back(!inPlane.empty());
            std::ranges::move(inPlane, std::back_inserter(m_inPlane));
            const std::size_t ends = m_ends.size();
            for (const auto& seen : zr::seenFromAbove(*edge, anywhere))
                add(*seen);
            m_endHatch.push_back(m_ends.size() > ends);
        }
        std::vector<zr::FlatBox> boxes;
        for (const auto& edge : m_inPlane) {
            zr::FlatBox& box = boxes.emplace_back();
            edge->boundBlock().getMinMaxPoints(box.min, box.max);
            // Swollen, so that a lookup with a single point still meets an edge up to m_width away
            // from it.
            box.swell(m_width);
        }
        m_boxes = zr::BoxTree(std::move(boxes));
    }

    bool goOnWithin() const { return m_goOnWithin; }
    // Those of them in its plane do so wherever others do.
    bool endHatchInPlane(const EdgesAround& others) const
    {
        return !others.m_ends.empty() && std::ranges::all_of(others.m_ends, [this](ZrGePoint2d place) {
            bool isThere = false;
            m_boxes.visit({place, place}, [&](std::size_t edge) {
                double param = 0;
                isThere =
                    isThere || m_inPlane[edge]->closestPointTo(place, param).distanceTo(place) <= m_width;
            });
            return isThere;
        });
    }
    const std::vector<bool>& thoseInPlane() const { return m_areInPlane; }
    const std::vector<bool>& thoseThatEndHatch() const { return m_endHatch; }

private:
    // Looks at 29 places, from 1/30 to 29/30 of the parameter range, and so leaves out both ends,
    // where edges usually meet. Three or more on the border make it an edge that ends the hatch,
    // three or more inside one that goes on within it. With 2 on the border and 27 inside it is
    // only the latter, and the 2 are dropped.
    void add(const ZrGeCurve2d& edge)
    {
        constexpr int count = 30, few = 3; // less are places where it meets an edge
        const ZrGeInterval all = edge.interval();
        int within = 0;
        std::vector<ZrGePoint2d> ends;
        for (int i = 1; i < count; ++i) {
            const double share = static_cast<double>(i) / count;
            const ZrGePoint2d place = edge.evalPoint(std::lerp(all.lowerBound(), all.upperBound(), share));
            if (m_area.ends(place, m_width))
                ends.push_back(place);
            else if (m_area.holds(place))
                ++within;
        }
        m_goOnWithin = m_goOnWithin || within >= few;
        if (ends.size() >= few)
            std::ranges::copy(ends, std::back_inserter(m_ends));
    }

    // Has to stand before m_area, which is built with a quarter of it: members are initialised in
    // the order of declaration.
    const double m_width;
    const FilledPlaces m_area;
    std::vector<std::unique_ptr<ZrGeCurve2d>> m_inPlane;
    zr::BoxTree m_boxes{{}};         // of these
    std::vector<ZrGePoint2d> m_ends; // where they end the hatch
    std::vector<bool> m_areInPlane, m_endHatch;
    bool m_goOnWithin = false;
};

// Laid into the plane, in the order in which the solid has them: so each can be told again.
Edges edgesAlongOutline(const ZrDbEntity& body, const ZrDbHatch& hatch)
{
    zr::PlaceInPlane plane = planeOf(hatch);
    std::vector<TracedLoop> outlines;
    Edges whole, along;
    const auto addInPlane = [toWorld = hatch.impHatch()->toWorld()](const ZrGeCurve2d& edge, Edges& edges) {
        edges.emplace_back(edge.inSpace().transformedCopy(toWorld));
    };
    for (zr::CurveNet::Loop& each : outlinesOfBody(body, plane.toPlane, hatch.elevation())) {
        for (const auto& edge : each.curves)
            addInPlane(*edge, whole);
        outlines.push_back({std::move(each.curves), {body.objectId()}});
    }
    if (whole.empty())
        return whole;
    ZrDbHatch filled;
    filled.setNormal(hatch.normal());
    filled.setElevation(hatch.elevation());
    filled.impHatch()->loops = hatchLoops(std::move(outlines));
    const Edges edges = edgesNow(body.objectId());
    const std::vector<bool> end = EdgesAround(filled, edges).thoseThatEndHatch();
    // The edges that make the outline may lie above or below the hatch, so height no longer counts
    // from here on.
    plane.height.reset();
    for (std::size_t i = 0; i < edges.size(); ++i)
        if (end[i])
            for (const auto& seen : zr::seenFromAbove(*edges[i], plane))
                addInPlane(*seen, along);
    // Equal counts are taken to mean that the solid's own edges make up the whole outline, as 4
    // along 4. With 3 along 4 the outline itself is returned, in its own order.
    return along.size() == whole.size() ? std::move(along) : std::move(whole); // round sides have no edges
}

// Of an outline one was made that stands on it, or its sides are slanted now: there may be edges over the
// hatch.
bool hasRisen(ZrDbObjectId id, const Edges& before, const EdgesAround& edges, const ZrDbHatch& hatch,
              bool wasFlat)
{
    // For what was flat, edges now in the plane have to run wherever the old ones ended the hatch.
    // Otherwise the number of edges must be the same as before, and some must now run across the
    // hatch.
    const Edges now = edgesNow(id);
    const EdgesAround around(hatch, now);
    return wasFlat ? around.endHatchInPlane(edges) : now.size() == before.size() && around.goOnWithin();
}

bool boundsAlone(ZrDbObjectId id, const ZrDbHatch& hatch)
{
    return std::ranges::all_of(hatch.impHatch()->loops, [=](const ZrDbHatchLoop& loop) {
        return !loop.sources.contains(id) || loop.sources.length() == 1;
    });
}

} // namespace

HatchedFaces::HatchedFaces(const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    for (const ZrDbObjectId id : edgesOfOutline(hatch)) {
        const Edges before = isBody(id) ? edgesBefore(id, changed) : Edges();
        if (before.empty())
            continue;
        const EdgesAround edges(hatch, before);
        const auto change = changed.find(id);
        const bool wasFlat = change != changed.end() && change->second.before, goOn = edges.goOnWithin();
        // Asked of itself, this holds if the places where edges end the hatch, at whatever height,
        // are also met by edges in its plane. On the foot of a tapered column, 10 wide below and 6
        // above, the lower edges do so and the upper ones run inside: it is a face. A body that
        // passes neither branch gets no entry, so all its edges go on counting.
        if (edges.endHatchInPlane(edges) && (goOn || hasRisen(id, before, edges, hatch, wasFlat)))
            m_faces[id] = {edges.thoseInPlane(), true};
        else if (goOn && boundsAlone(id, hatch))
            m_faces[id] = {edges.thoseThatEndHatch(), false};
    }
}

zr::SharedEdges HatchedFaces::edgesAmong(const zr::SharedEdges& before, ZrDbObjectId id) const
{
    const auto face = m_faces.find(id);
    // The flags go by position, so with another number of edges they would pick the wrong ones.
    if (face == m_faces.end() || !before || before->size() != face->second.edges.size())
        return {};
    auto edges = std::make_shared<Edges>();
    for (std::size_t i = 0; i < before->size(); ++i)
        if (face->second.edges[i])
            edges->emplace_back((*before)[i]->copy());
    return edges;
}

SomeEdgesSeen::Edges HatchedFaces::edgesFor(const ZrDbHatch& hatch) const
{
    SomeEdgesSeen::Edges all;
    const zr::PlaceInPlane plane = planeOf(hatch);
    for (const auto& [id, face] : m_faces) {
        Edges& edges = all[id];
        if (face.isInPlane) {
            edges = edgesNow(id);
            // Asked anew instead of taken from the flags, as the change may have altered the
            // number and order of the edges.
            std::erase_if(edges, [&](const auto& edge) { return zr::seenFromAbove(*edge, plane).empty(); });
        } else if (const ZrDbObjectPointer<ZrDbEntity> body(id); body) {
            edges = edgesAlongOutline(*body, hatch);
        }
    }
    return all;
}
