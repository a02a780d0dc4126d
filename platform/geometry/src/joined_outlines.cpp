/*
 * Joins figures that touch or overlap into common outlines and passes the others on as they are.
 * Figures are first grouped by boxes that hang together, and each group of several goes through
 * Covered. That cuts all edges where they meet, keeps the pieces with something inside on exactly
 * one side, and links these into loops. If nothing in a group really meets or covers another, its
 * loops are copied unchanged.
 */
#include "geometry/joined_outlines.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "geometry/box_tree.h"
#include "geometry/curve_net.h"
#include "geometry/src/inside_test.h"

namespace zr
{

namespace
{

FlatBox boxOf(const FlatFigure& figure) // it has a loop
{
    FlatBox box{figure.front().front(), figure.front().front()};
    for (const auto& loop : figure)
        for (const ZrGePoint2d& corner : loop)
            box.extend({corner, corner});
    return box;
}

// The last corner leads back to the first. Equal neighbours give no edge, as it would have no
// direction to step aside from in isRim().
std::vector<InsideTest::Edge> edgesOf(const FlatFigure& figure)
{
    std::vector<InsideTest::Edge> edges;
    for (const auto& loop : figure)
        for (std::size_t i = 0; i < loop.size(); ++i)
            if (const ZrGePoint2d& from = loop[i], &to = loop[(i + 1) % loop.size()]; from != to)
                edges.emplace_back(from, to);
    return edges;
}

// Figures of which each meets another one.
class Covered
{
public:
    // Figure i is the tag of its edges and the index of its test and of its box, so the three must
    // be filled in step.
    explicit Covered(const std::vector<const FlatFigure*>& figures)
    {
        std::vector<FlatBox> boxes;
        FlatBox all = boxOf(*figures.front());
        for (std::size_t i = 0; i < figures.size(); ++i) {
            const std::vector<InsideTest::Edge> edges = edgesOf(*figures[i]);
            for (const auto& [from, to] : edges)
                m_curves.emplace_back(std::make_shared<ZrGeLineSeg2d>(from, to), i);
            m_insides.emplace_back(edges);
            boxes.push_back(boxOf(*figures[i]));
            all.extend(boxes.back());
        }
        m_boxes = BoxTree(std::move(boxes));
        // Relative to the diagonal of everything: figures that span 1000 units count places within
        // 0.0001 as the same.
        m_allowed = sameness * all.min.distanceTo(all.max);
    }

    // Empty: nothing lies on anything else.
    FlatFigure outlines()
    {
        constexpr double gap =
            10; // what may be left out where edges nearly touch, of what counts as one place
        // Must come before rimPieces(), which cuts the edges at their places. Edges of one figure
        // share a tag, by which the predicate tells them.
        const bool doMeet = findMeetings(m_curves, m_allowed, [](const NetCurve& one, const NetCurve& other) {
            return one.tag == other.tag;
        });
        // Runs before the test below, because it sets m_isAnyInside. Without that flag a figure
        // wholly within another, whose edges meet nothing, would pass as separate.
        std::vector<NetCurve> rims = rimPieces();
        if (!doMeet && !m_isAnyInside)
            return {};
        FlatFigure outlines;
        for (const CurveNet::Loop& loop : CurveNet(std::move(rims), gap * m_allowed).areas()) {
            auto& outline = outlines.emplace_back();
            for (const auto& edge : loop.curves)
                outline.push_back(edge->startPoint());
        }
        return outlines;
    }

private:
    static constexpr double sameness = 1e-7; // of the size

    // Of the edges what has something inside on one side alone.
    std::vector<NetCurve> rimPieces()
    {
        std::vector<NetCurve> rims;
        for (NetCurve& each : m_curves) {
            const double length = each.along.length();
            // Places are shares of the edge, and with both ends added the pieces cover it all.
            // Meetings at 0.25 and 0.75 give 0-0.25, 0.25-0.75 and 0.75-1.
            std::vector<double> places{0, 1};
            std::ranges::copy_if(each.places, std::back_inserter(places),
                                 [](double place) { return place > 0 && place < 1; });
            std::ranges::sort(places);
            for (std::size_t i = 0; i + 1 < places.size(); ++i) {
                // Such a crumb is too short to judge by its sides. The gap it leaves is well below
                // what the net is told to bridge.
                if ((places[i + 1] - places[i]) * length <= m_allowed)
                    continue;
                // One place is enough, since the sides change just where edges meet and the edge
                // is cut there.
                if (isRim(each, std::midpoint(places[i], places[i + 1])))
                    rims.emplace_back(
                        std::make_shared<ZrGeLineSeg2d>(each.pointAt(places[i]), each.pointAt(places[i + 1])),
                        each.tag);
                else
                    m_isAnyInside = true;
            }
        }
        return rims;
    }

    bool isRim(const NetCurve& edge, double place) const
    {
        // Twice the tolerance, to get clear of edges that count as the same place. Where two
        // squares share a side, both sides of it are inside and it is dropped.
        const ZrGeVector2d aside = edge.along.normal().perpVector() * (2 * m_allowed);
        const ZrGePoint2d middle = edge.pointAt(place);
        return holds(middle + aside) != holds(middle - aside);
    }
    bool holds(ZrGePoint2d place) const
    {
        bool isInside = false;
        // The boxes narrow down the figures, and after the first hit no more outlines are tested.
        m_boxes.visit({place, place},
                      [&](std::size_t i) { isInside = isInside || m_insides[i].contains(place); });
        return isInside;
    }

    std::vector<NetCurve> m_curves;
    std::vector<InsideTest> m_insides; // of each figure
    // Built empty and replaced by the constructor once the boxes are known.
    BoxTree m_boxes{{}};
    double m_allowed;
    bool m_isAnyInside = false;
};

// Of boxes that hang together the first one.
std::vector<std::size_t> groupsOf(std::vector<FlatBox> boxes)
{
    std::vector<std::size_t> groups(boxes.size());
    std::iota(groups.begin(), groups.end(), std::size_t{});
    // Follows the links to the first box of a group and shortens the way as it goes, so later
    // searches are quick.
    const auto firstOf = [&](std::size_t i) {
        while (groups[i] != i)
            i = groups[i] = groups[groups[i]];
        return i;
    };
    const BoxTree tree(std::move(boxes));
    for (std::size_t i = 0; i < groups.size(); ++i)
        tree.visit(tree.box(i), [&](std::size_t other) {
            // The smaller index stays the root, on which joinedOutlines() relies. The braces make
            // minmax return values; two plain arguments would give references to temporaries. If
            // box 2 touches 0 and 1, it is linked to 0 first and then takes 1 along.
            const auto [first, second] = std::minmax({firstOf(i), firstOf(other)});
            groups[second] = first;
        });
    // Some entries still point to a box that was itself linked later.
    for (std::size_t i = 0; i < groups.size(); ++i)
        groups[i] = firstOf(i);
    return groups;
}

} // namespace

FlatFigure joinedOutlines(const std::vector<FlatFigure>& figures)
{
    // These point into the argument, and drawn, boxes and groups share one index.
    std::vector<const FlatFigure*> drawn; // blanks have no loops
    std::vector<FlatBox> boxes;
    for (const FlatFigure& each : figures)
        if (!each.empty()) {
            drawn.push_back(&each);
            boxes.push_back(boxOf(each));
        }
    const std::vector<std::size_t> groups = groupsOf(std::move(boxes));
    FlatFigure joined;
    for (std::size_t first = 0; first < drawn.size(); ++first) {
        std::vector<const FlatFigure*> together;
        // Just the first figure of a group gathers it; for the rest the list stays empty and adds
        // nothing. No member comes before the first, so the search can start there.
        for (std::size_t i = first; groups[first] == first && i < drawn.size(); ++i)
            if (groups[i] == first)
                together.push_back(drawn[i]);
        FlatFigure outlines = together.size() > 1 ? Covered(together).outlines() : FlatFigure();
        // Reached by single figures too, which keep their loops corner by corner.
        if (outlines.empty())
            for (const FlatFigure* const each : together)
                outlines.insert(outlines.end(), each->begin(), each->end());
        std::ranges::move(outlines, std::back_inserter(joined));
    }
    return joined;
}

} // namespace zr
