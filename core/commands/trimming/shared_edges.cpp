// Outlines beside each other, such as rooms or the pieces of a puzzle: a laser cuts the edge between two of
// them twice.
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/box_tree.h"
#include "geometry/curves3d.h"
#include "geometry/samples.h"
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

// The boxes of whole outlines overlap where these lie within each other, as contour lines do. Those of chords
// hardly ever do.
struct Chord {
    std::size_t edge = 0;
    ZrGeLineSeg3d course;
    double near = 0; // no farther from it lies what is on the edge

    zr::FlatBox box() const
    {
        const ZrGePoint3d from = course.startPoint(), to = course.endPoint();
        zr::FlatBox box = zr::FlatBox::around({from.x, from.y}, {to.x, to.y});
        box.swell(near);
        return box;
    }
};

std::vector<Chord> chordsOf(const std::vector<Edge>& edges, double near)
{
    constexpr double accuracy = 1e-3;
    std::vector<Chord> chords;
    for (std::size_t i = 0; i < edges.size() && !zr::isStopped(); ++i) {
        const ZrGeBoundBlock3d room = edges[i].course->orthoBoundBlock();
        const double tolerance = room.minPoint().distanceTo(room.maxPoint()) * accuracy + near;
        const ZrArray<ZrGePoint3d> points = zr::samplesOf(*edges[i].course, tolerance);
        for (int k = 1; k < points.length(); ++k)
            chords.push_back({i, ZrGeLineSeg3d(points[k - 1], points[k]), tolerance + near});
    }
    return chords;
}

class SharedEdges
{
public:
    SharedEdges(std::vector<Edge> edges, double near)
        : m_edges(std::move(edges)), m_near(near), m_chords(chordsOf(m_edges, near)), m_tree(boxes())
    {
    }

    std::set<int> outlines()
    {
        for (std::size_t i = 0; i < m_edges.size() && !zr::isStopped(); ++i)
            findOthersOn(m_edges[i]);
        return m_sharing;
    }

private:
    std::vector<zr::FlatBox> boxes() const
    {
        std::vector<zr::FlatBox> boxes;
        for (const Chord& each : m_chords)
            boxes.push_back(each.box());
        return boxes;
    }

    // Whole or in part. Edges that only cross or touch have one place in common, or some that mirror each
    // other, as where a circle stands on the middle of a side.
    void findOthersOn(const Edge& edge)
    {
        constexpr int parts = 8;
        constexpr double unevenly = 0.382;
        const ZrGeInterval range = edge.course->interval();
        std::map<std::size_t, int> common;
        for (int i = 0; i < parts; ++i) {
            const double place = range.lowerBound() + range.length() * (i + unevenly) / parts;
            for (const std::size_t other : edgesAt(edge.course->evalPoint(place), edge.outline))
                if (++common[other] > 1)
                    m_sharing.insert({edge.outline, m_edges[other].outline});
        }
    }

    std::set<std::size_t> edgesAt(const ZrGePoint3d& point, int outline) const
    {
        std::set<std::size_t> found;
        m_tree.visit(zr::FlatBox::around({point.x, point.y}, {point.x, point.y}), [&](std::size_t i) {
            const Chord& chord = m_chords[i];
            const Edge& edge = m_edges[chord.edge];
            if (edge.outline != outline && !areKnown(outline, edge.outline) && !found.contains(chord.edge) &&
                chord.course.distanceTo(point) <= chord.near && edge.course->distanceTo(point) <= m_near)
                found.insert(chord.edge);
        });
        return found;
    }

    bool areKnown(int one, int other) const { return m_sharing.contains(one) && m_sharing.contains(other); }

    std::vector<Edge> m_edges;
    double m_near;
    std::vector<Chord> m_chords;
    zr::BoxTree m_tree;
    std::set<int> m_sharing;
};
} // namespace

int outlinesSharingEdges(const ZrDbObjectIdArray& ids)
{
    std::vector<Edge> edges;
    for (int i = 0; i < ids.length() && !zr::isStopped(); ++i)
        if (const ZrDbObjectPointer<ZrDbCurve> curve(ids[i]); curve && curve->isClosed())
            if (std::unique_ptr<ZrGeCurve3d> whole(curve->toGeCurve()); whole)
                appendEdges(i, std::move(whole), edges);
    return static_cast<int>(SharedEdges(std::move(edges), roundingOf(ids)).outlines().size());
}
