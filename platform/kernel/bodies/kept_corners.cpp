/*
 * Gives closed sections the same number of edges by pairing the corners that lie in about the same
 * place in all of them. Each wire becomes a ring of sides, curves that run forward along it, and
 * the rings are turned to run the same way before their corners are compared. The paired corners
 * split each ring into stretches, and stretches that belong together are cut until they have
 * equally many sides. New wires replace the given ones at the very end, when nothing can lead to
 * false any more.
 */
#include "kernel/bodies/kept_corners.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <TopoDS.hxx>

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6; // of the way from one corner to the next that both keep

struct Side {
    Handle(Geom_Curve) curve;
    double first = 0, last = 0;

    gp_Pnt start() const { return curve->Value(first); }
    double length() const { return GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve, first, last)); }
    Side reversed() const
    {
        // A reversed curve counts its parameter the other way, so the old end gives the new
        // beginning: on a line, 0 to 2 becomes -2 to 0.
        return {curve->Reversed(), curve->ReversedParameter(last), curve->ReversedParameter(first)};
    }
    std::pair<Side, Side> cutAt(double way) const
    {
        // The way is a length from first, not a parameter. Splines and ellipses don't run at an
        // even pace, so the place has to be searched for.
        const double place = GCPnts_AbscissaPoint(GeomAdaptor_Curve(curve), way, first).Parameter();
        return {{curve, first, place}, {curve, place, last}};
    }
};
using Ring = std::vector<Side>;

Ring ringOf(const TopoDS_Wire& wire)
{
    Ring ring;
    for (BRepTools_WireExplorer edge(wire); edge.More(); edge.Next()) {
        Side side;
        side.curve = BRep_Tool::Curve(edge.Current(), side.first, side.last);
        // The curve of an edge knows nothing of the edge's orientation. Without the turn, a side
        // would start where the next one should.
        ring.push_back(edge.Current().Orientation() == TopAbs_REVERSED ? side.reversed() : side);
    }
    return ring;
}

TopoDS_Wire wireAlong(const Ring& ring)
{
    BRepBuilderAPI_MakeWire wire;
    for (const Side& side : ring)
        wire.Add(BRepBuilderAPI_MakeEdge(side.curve, side.first, side.last).Edge());
    return wire.Wire();
}

// As long as the area.
gp_Vec normalOf(const Ring& ring)
{
    // Triangles from one point of the ring to eight chords of each side add up to the area. In a
    // unit square the two sides away from the base give 1/2 each, the two that touch it give 0.
    gp_Vec area;
    const gp_Pnt base = ring.front().start();
    for (const Side& side : ring)
        for (int i = 0; i < 8; ++i) {
            const auto at = [&](int step) {
                return side.curve->Value(side.first + (side.last - side.first) * step / 8);
            };
            area += gp_Vec(base, at(i)).Crossed(gp_Vec(base, at(i + 1))) / 2;
        }
    return area;
}

void runAlike(std::vector<Ring>& rings)
{
    const gp_Vec normal = normalOf(rings.front());
    for (Ring& ring : rings)
        if (normalOf(ring).Dot(normal) < 0) {
            std::ranges::reverse(ring);
            std::ranges::transform(ring, ring.begin(), &Side::reversed);
        }
}

// Its sides don't go on into each other there.
bool isCorner(const Ring& ring, const Side& side)
{
    constexpr double bend = 0.01;
    // The side must be an element of this ring, not a copy, since the one before it is found by
    // its address.
    const Side& before = &side == &ring.front() ? ring.back() : *(&side - 1);
    gp_Pnt place;
    gp_Vec in, out;
    before.curve->D1(before.last, place, in);
    side.curve->D1(side.first, place, out);
    return in.Angle(out) > bend;
}

// The corner that lies there, seen along the normal. Null: none is clearly the nearest, as where a corner is
// rounded or cut off in the other section.
const Side* cornerAt(const gp_Pnt& place, const Ring& ring, const gp_Vec& normal, double reach)
{
    const Side* nearest = nullptr;
    double least = reach, next = INFINITY;
    for (const Side& side : ring) {
        // The normal has length 1, so this is the distance across it; how far apart the sections
        // lie doesn't count.
        const double gap = gp_Vec(place, side.start()).Crossed(normal).Magnitude();
        if (gap < least && isCorner(ring, side)) {
            // Before the first corner, least is still the reach, which is no rival.
            next = nearest ? least : next;
            least = gap;
            nearest = &side;
        } else {
            next = std::min(next, gap);
        }
    }
    // With gaps 1 and 3 the nearer corner is taken, with 1 and 1.5 neither.
    return next > 2 * least ? nearest : nullptr;
}

std::optional<std::size_t> sameCorner(const Ring& ring, std::size_t corner, const Ring& other, double reach)
{
    const gp_Vec normal = normalOf(ring).Normalized();
    const Side* const there =
        isCorner(ring, ring[corner]) ? cornerAt(ring[corner].start(), other, normal, reach) : nullptr;
    // The search has to lead back to the same corner. Otherwise two corners of one section could
    // claim the same one of the other.
    const bool isSame = there && cornerAt(there->start(), ring, normal, reach) == &ring[corner];
    return isSame ? std::optional(std::size_t(there - other.data())) : std::nullopt;
}

// For each section its corners that all have, in the order of the first one.
std::vector<std::vector<std::size_t>> keptCorners(const std::vector<Ring>& rings)
{
    constexpr double share = 0.1; // of the square root of the area
    // An area of 400 lets a corner move by less than 2.
    const double reach = share * std::sqrt(normalOf(rings.front()).Magnitude());
    std::vector<std::vector<std::size_t>> kept(rings.size());
    for (std::size_t corner = 0; corner < rings.front().size(); ++corner) {
        std::vector<std::size_t> same;
        for (const Ring& ring : rings)
            if (const auto there = sameCorner(rings.front(), corner, ring, reach))
                same.push_back(*there);
        // A section without a match would shift the ones after it in the list, so a corner counts
        // only when every section has found it.
        for (std::size_t i = 0; same.size() == rings.size() && i < rings.size(); ++i)
            kept[i].push_back(same[i]);
    }
    return kept;
}

// From one kept corner to the next.
std::vector<Ring> stretchesOf(const Ring& ring, const std::vector<std::size_t>& kept)
{
    std::vector<Ring> stretches;
    std::size_t sides = 0;
    for (std::size_t i = 0; i < kept.size(); ++i) {
        Ring& stretch = stretches.emplace_back();
        std::size_t side = kept[i];
        do {
            stretch.push_back(ring[side]);
            side = (side + 1) % ring.size();
        } while (side != kept[(i + 1) % kept.size()]);
        sides += stretch.size();
    }
    // Kept corners 0, 2, 3 of five sides give 2 + 1 + 2 = 5. In the order 0, 3, 2 the stretches
    // overlap and give 3 + 4 + 3 = 10.
    return sides == ring.size() ? stretches : std::vector<Ring>(); // they come in another order
}

// Where its sides end, as shares of its length.
std::vector<double> endsWithin(const Ring& stretch)
{
    std::vector<double> ends;
    double whole = 0;
    for (const Side& side : stretch)
        ends.push_back(whole += side.length());
    for (double& end : ends)
        end /= whole;
    // The last end is 1, where the next kept corner lies already. Lengths 1 and 3 leave 0.25.
    ends.pop_back();
    return ends;
}

Ring cutAt(const Ring& stretch, const std::vector<double>& shares)
{
    double whole = 0, from = 0;
    for (const Side& side : stretch)
        whole += side.length();
    Ring cut;
    for (Side side : stretch) {
        const double to = from + side.length();
        // The shares have to ascend, since each cut leaves only the rest of the side for the next
        // one. Nothing is cut where a side ends already: sides of 2 and 2 with shares 0.25 and 0.5
        // become 1, 1 and 2.
        for (const double share : shares)
            if (share * whole > from + near * whole && share * whole < to - near * whole) {
                const auto [before, behind] = side.cutAt(share * whole - from);
                cut.push_back(before);
                side = behind;
                from = share * whole;
            }
        cut.push_back(side);
        from = to;
    }
    return cut;
}

// Straight stretches are cut where the corners of the others are. Where others have different ones, too, each
// leads to its share of the way.
void cutAlike(std::vector<Ring*> stretches)
{
    const std::size_t most =
        (*std::ranges::max_element(stretches, {}, [](const Ring* each) { return each->size(); }))->size();
    // Plain means that each stretch has a single side, which may well be curved, or the largest
    // number. Those with the largest number then match corner by corner and stay uncut.
    const bool isPlain = std::ranges::all_of(
        stretches, [&](const Ring* each) { return each->size() == 1 || each->size() == most; });
    std::vector<double> shares;
    double count = 0;
    for (const Ring* const each : stretches) {
        const std::vector<double> ends = endsWithin(*each);
        if (!isPlain) {
            for (const double end : ends)
                if (std::ranges::none_of(shares, [=](double share) { return std::fabs(share - end) < near; }))
                    shares.push_back(end);
        } else if (each->size() == most) {
            shares.resize(most - 1);
            ++count;
            // A running mean: 0.2 and then 0.4 give 0.2 + (0.4 - 0.2) / 2 = 0.3.
            for (std::size_t i = 0; i < ends.size(); ++i)
                shares[i] += (ends[i] - shares[i]) / count;
        }
    }
    std::ranges::sort(shares);
    for (Ring* const each : stretches)
        if (!isPlain || each->size() < most)
            *each = cutAt(*each, shares);
}
} // namespace

bool keepCorners(std::vector<TopoDS_Wire>& sections)
{
    std::vector<Ring> rings;
    for (const TopoDS_Wire& section : sections) {
        rings.push_back(ringOf(section));
        if (!section.Closed() || rings.back().size() < 2)
            return false;
    }
    // This holds for an empty list as well, so the code below can rely on a first section.
    if (std::ranges::all_of(rings, [&](const Ring& ring) { return ring.size() == rings.front().size(); }))
        return false;
    runAlike(rings);
    const std::vector<std::vector<std::size_t>> kept = keptCorners(rings);
    if (kept.front().size() < 2)
        return false;
    std::vector<std::vector<Ring>> all; // stretches of each section
    for (std::size_t i = 0; i < rings.size(); ++i)
        if (all.emplace_back(stretchesOf(rings[i], kept[i])).empty())
            return false;
    for (std::size_t stretch = 0; stretch < kept.front().size(); ++stretch) {
        std::vector<Ring*> alike;
        for (std::vector<Ring>& stretches : all)
            alike.push_back(&stretches[stretch]);
        cutAlike(alike);
    }
    // The sections change only here, so false leaves them untouched. Each begins at its first kept
    // corner now.
    for (std::size_t i = 0; i < all.size(); ++i) {
        Ring whole;
        for (const Ring& stretch : all[i])
            whole.insert(whole.end(), stretch.begin(), stretch.end());
        sections[i] = wireAlong(whole);
    }
    return true;
}
} // namespace zr::kernel
