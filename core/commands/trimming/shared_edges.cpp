// Outlines beside each other, such as rooms or the pieces of a puzzle: a laser cuts the edge between two of
// them twice.
#include <memory>
#include <set>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/box_tree.h"
#include "geometry/curves3d.h"
#include "throat/LongChange.h"
#include "trimming/joining.h"

namespace
{
struct Edge {
    int outline = 0;
    std::unique_ptr<const ZrGeCurve3d> course;
};

void appendEdges(int outline, std::unique_ptr<ZrGeCurve3d> whole, std::vector<Edge>& edges)
{
    ZrArray<ZrGeCurve3d*> parts;
    ZrArray<int> isNew;
    if (!whole->explode(parts, isNew))
        return edges.push_back({outline, std::move(whole)});
    for (int i = 0; i < parts.length(); ++i)
        edges.push_back({outline, std::unique_ptr<ZrGeCurve3d>(isNew[i] ? parts[i] : parts[i]->copy())});
}

zr::FlatBox boxOf(const Edge& edge, double margin)
{
    const ZrGeBoundBlock3d room = edge.course->orthoBoundBlock();
    const ZrGePoint3d &low = room.minPoint(), &high = room.maxPoint();
    zr::FlatBox box = zr::FlatBox::around({low.x, low.y}, {high.x, high.y});
    box.swell(margin);
    return box;
}

// Whole or in part. Edges that only cross or touch have one place in common.
bool liesOn(const ZrGeCurve3d& edge, const ZrGeCurve3d& other, double near)
{
    constexpr int parts = 8;
    const ZrGeInterval range = edge.interval();
    int common = 0;
    for (int i = 1; i < parts && common < 2; ++i)
        common += other.distanceTo(edge.evalPoint(range.lowerBound() + range.length() * i / parts)) <= near;
    return common > 1;
}
} // namespace

int outlinesSharingEdges(const ZrDbObjectIdArray& ids)
{
    const double near = roundingOf(ids);
    std::vector<Edge> edges;
    for (int i = 0; i < ids.length() && !zr::isStopped(); ++i)
        if (const ZrDbObjectPointer<ZrDbCurve> curve(ids[i]); curve && curve->isClosed())
            if (std::unique_ptr<ZrGeCurve3d> whole(curve->toGeCurve()); whole)
                appendEdges(i, std::move(whole), edges);
    std::vector<zr::FlatBox> boxes;
    for (const Edge& each : edges)
        boxes.push_back(boxOf(each, near));
    const zr::BoxTree tree(std::move(boxes));
    std::set<int> sharing;
    for (std::size_t i = 0; i < edges.size() && !zr::isStopped(); ++i)
        tree.visit(tree.box(i), [&](std::size_t other) {
            const int one = edges[i].outline, two = edges[other].outline;
            if (one != two && !(sharing.contains(one) && sharing.contains(two)) &&
                liesOn(*edges[i].course, *edges[other].course, near))
                sharing.insert({one, two});
        });
    return static_cast<int>(sharing.size());
}
