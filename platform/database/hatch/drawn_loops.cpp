/*
 * Lists the loops that a hatch shows and adds further cutting loops for what its boxes share.
 * Where cutting loops are counted as odd or even, two over one spot would cancel out; the shared
 * piece makes three. Pieces join the known boxes, so a third box is also cut with the piece of the
 * first two: 3 boxes, 3 pairs and 1 piece common to all make 7, odd again. m_all points into
 * m_shared for the added loops, so both must live together.
 */
#include "database/hatch/drawn_loops.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbHatch.h"
#include "geometry/box_tree.h"

namespace
{

using Outline = std::vector<ZrGePoint2d>;

// Adds up the triangles between the first corner and the other sides, so the sign tells the
// direction: above 0 to the left. Fewer than three corners give 0.
double areaOf(const Outline& outline)
{
    double area = 0;
    for (std::size_t i = 1; i + 1 < outline.size(); ++i)
        area += (outline[i] - outline[0]).crossProduct(outline[i + 1] - outline[0]) / 2;
    return area;
}

// Running to the left. Nothing: it isn't one, as those of texts are.
Outline boxOf(const ZrDbHatchLoop& loop)
{
    constexpr std::size_t corners = 4;
    Outline outline(loop.points.begin(), loop.points.end());
    if (outline.size() != corners || std::ranges::any_of(loop.bulges, [](double each) { return each != 0; }))
        return {};
    if (areaOf(outline) < 0)
        std::ranges::reverse(outline);
    // Four turns that are all to the left make the box convex, which sharedBy needs. A corner in
    // line with its neighbours fails, and so does a NaN.
    for (std::size_t i = 0; i < corners; ++i)
        if (!((outline[(i + 1) % corners] - outline[i])
                  .crossProduct(outline[(i + 2) % corners] - outline[(i + 1) % corners]) > 0))
            return {};
    return outline;
}

// Of two that are convex and run to the left.
Outline sharedBy(Outline one, const Outline& other)
{
    // Cuts one down by the line through each side of other in turn, keeping what is on that line
    // or left of it. Boxes that lie apart end up empty.
    for (std::size_t i = 0; i < other.size() && !one.empty(); ++i) {
        const ZrGePoint2d from = other[i];
        const ZrGeVector2d edge = other[(i + 1) % other.size()] - from;
        Outline inside;
        for (std::size_t k = 0; k < one.size(); ++k) {
            const ZrGePoint2d &a = one[k], &b = one[(k + 1) % one.size()];
            const double atA = edge.crossProduct(a - from), atB = edge.crossProduct(b - from);
            if (atA >= 0)
                inside.push_back(a);
            // The signs differ here, so the divisor can't be 0. With 3 at a and -1 at b the
            // crossing lies 3 / 4 of the way to b.
            if ((atA < 0) != (atB < 0))
                inside.push_back(a + (b - a) * (atA / (atA - atB)));
        }
        one = std::move(inside);
    }
    return one;
}

struct Cut {
    Outline outline;
    double area;
    zr::FlatBox box;
    bool isIsland; // else a text

    // Rooms of a house that reaches over the edge: what lies in one is filled again.
    bool isNestedWith(const Cut& other, double shared) const
    {
        constexpr double all = 1 - 1e-6;
        const auto [smaller, larger] = std::minmax(area, other.area);
        // An island of 4 wholly in one of 10 is nested and gets no shared loop. Two of equal size
        // on each other fail the last test, and their shared part is cut once more.
        return isIsland && other.isIsland && shared > all * smaller && smaller < all * larger;
    }
};

Cut cutOf(Outline outline, bool isIsland)
{
    zr::FlatBox box{outline[0], outline[0]};
    for (const ZrGePoint2d& corner : outline)
        box.extend({corner, corner});
    // Has to come before the return, which moves the outline away.
    const double area = areaOf(outline);
    return {std::move(outline), area, box, isIsland};
}

} // namespace

zr::DrawnLoops::DrawnLoops(const ZrDbImpHatch& hatch, bool heedsTexts) : m_all(hatch.shownLoops())
{
    if (!heedsTexts)
        std::erase_if(m_all, [](const ZrDbImpHatch::Shown& each) { return each.loop->isRoundText(); });
    constexpr std::ptrdiff_t most = 2000; // each is held against all before it
    const std::ptrdiff_t cuts = std::ranges::count_if(m_all, &ZrDbImpHatch::Shown::cuts);
    if (cuts > 1 && cuts < most)
        cutOnce();
}

// Each further one shares something with those before it, and with what these share.
void zr::DrawnLoops::cutOnce()
{
    constexpr std::size_t mostShared = 10'000; // of many that all lie at one place
    constexpr double least = 1e-9;             // of their area
    std::vector<Cut> known;
    // Taken before the loop, as m_all grows in it. The pieces added behind are met through known
    // instead.
    const std::size_t count = m_all.size();
    for (std::size_t i = 0; i < count && m_shared.size() < mostShared; ++i) {
        Outline outline = m_all[i].cuts ? boxOf(*m_all[i].loop) : Outline();
        if (outline.empty())
            continue;
        Cut cut = cutOf(std::move(outline), !m_all[i].loop->isRoundText());
        // The end is fixed first: pieces that this box adds to known must not be cut with the same
        // box again.
        for (std::size_t k = 0, before = known.size(); k < before; ++k) {
            if (!known[k].box.meets(cut.box))
                continue;
            Outline shared = sharedBy(known[k].outline, cut.outline);
            const double area = areaOf(shared);
            if (!(area > least * cut.area) || cut.isNestedWith(known[k], area))
                continue;
            ZrDbHatchLoop& loop = m_shared.emplace_back();
            loop.type = ZrDbHatch::kPolyline | ZrDbHatch::kTextbox;
            loop.points.assign(shared.begin(), shared.end());
            // A deque leaves its elements in place when it grows at the end, so the pointer stays
            // good.
            m_all.push_back({&loop, true});
            known.push_back(cutOf(std::move(shared), false));
        }
        known.push_back(std::move(cut));
    }
}
