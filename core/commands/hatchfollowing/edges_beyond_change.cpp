/*
 * Pairs the edges that an entity had before a change with those that it has now: by their place in
 * the list if it has no body, else by comparing its two shapes.
 */
#include "hatchfollowing/edges_beyond_change.h"

#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "modeler/shaped_entity.h"

// Such as those of a wall that was drawn with several: each keeps its place among them.
static std::vector<zr::FollowedEdge> inTheirOrder(const ZrDbEntity& now, const zr::SharedEdges& before)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    std::vector<zr::FollowedEdge> followed;
    // Another number of edges means that some came or went. Places don't match then, and the list
    // stays empty.
    if (before && now.getEdges(edges) == Zorv::eOk && edges.size() == before->size())
        for (std::size_t i = 0; i < edges.size(); ++i)
            followed.emplace_back(std::unique_ptr<ZrGeCurve3d>((*before)[i]->copy()), std::move(edges[i]));
    return followed;
}

std::vector<zr::FollowedEdge> edgesBeyondChange(const ZrDbEntity& now, const BoundaryChange& change)
{
    // A body without an earlier or a present shape gives no pairs; the order of its edges is not
    // used instead.
    const auto* const body = dynamic_cast<const ZrDbShapedEntity*>(&now);
    if (!body)
        return inTheirOrder(now, change.edges);
    return change.shape && body->shape() ? zr::edgesBeyondChange(*change.shape, *body->shape())
                                         : std::vector<zr::FollowedEdge>();
}
