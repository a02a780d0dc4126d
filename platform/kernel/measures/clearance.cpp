/*
 * Proves that two curves or faces keep clear of each other, without working out their distance.
 * Sampled first and second derivatives bound how far a part strays from its corners. areApart()
 * takes pairs of parts from a stack: a pair with a proven gap is dropped, otherwise the larger
 * part is halved and both new pairs go back. Clearance is proven once the stack is empty.
 */
#include "kernel/measures/clearance.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include <TColStd_Array1OfReal.hxx>

namespace zr::kernel
{
constexpr double surely = 1.1, turnsSurely = 1.5; // between the places where derivatives are looked at

// Neighbours share a border, so the last end alone is added separately: ends 0, 1, 3 give 0, 0.25,
// 0.5, 0.75, 1, 1.5, 2, 2.5, 3.
static std::vector<double> placesIn(const TColStd_Array1OfReal& ends) // of smooth pieces
{
    constexpr int each = 4;
    std::vector<double> places;
    for (int i = ends.Lower(); i < ends.Upper(); ++i)
        for (int k = 0; k < each; ++k)
            places.push_back(std::lerp(ends(i), ends(i + 1), double(k) / each));
    places.push_back(ends(ends.Upper()));
    return places;
}

// Holds a reference to the curve, which must outlive this object. The second range stays empty:
// from == to there tells part() that this is a line.
Patches::Patches(const BRepAdaptor_Curve& line)
    : m_at([&line](double at, double) { return line.Value(at); }), m_used{{{line.FirstParameter(),
                                                                            line.LastParameter()},
                                                                           {}}}
{
    TColStd_Array1OfReal ends(1, line.NbIntervals(GeomAbs_CN) + 1),
        kinks(1, line.NbIntervals(GeomAbs_C1) + 1);
    line.Intervals(ends, GeomAbs_CN);
    // A jump in the second derivative does no harm, as the largest one counts. A jump in the first
    // breaks the bound on the bend, so part() needs these places.
    line.Intervals(kinks, GeomAbs_C1);
    for (const double at : placesIn(ends)) {
        m_speeds[0] = std::max(m_speeds[0], surely * line.DN(at, 1).Magnitude());
        m_turns[0] = std::max(m_turns[0], turnsSurely * line.DN(at, 2).Magnitude());
    }
    m_kinks[0].assign(kinks.begin(), kinks.end());
}

Patches::Patches(const BRepAdaptor_Surface& face)
    : m_at([&face](double u, double v) { return face.Value(u, v); }),
      m_used{
          {{face.FirstUParameter(), face.LastUParameter()}, {face.FirstVParameter(), face.LastVParameter()}}}
{
    TColStd_Array1OfReal uEnds(1, face.NbUIntervals(GeomAbs_CN) + 1),
        vEnds(1, face.NbVIntervals(GeomAbs_CN) + 1), uKinks(1, face.NbUIntervals(GeomAbs_C1) + 1),
        vKinks(1, face.NbVIntervals(GeomAbs_C1) + 1);
    face.UIntervals(uEnds, GeomAbs_CN);
    face.VIntervals(vEnds, GeomAbs_CN);
    face.UIntervals(uKinks, GeomAbs_C1);
    face.VIntervals(vKinks, GeomAbs_C1);
    const std::vector<double> across = placesIn(vEnds);
    for (const double u : placesIn(uEnds))
        for (const double v : across) {
            gp_Pnt place;
            gp_Vec alongU, alongV, uu, vv, uv;
            face.D2(u, v, place, alongU, alongV, uu, vv, uv);
            m_speeds[0] = std::max(m_speeds[0], surely * alongU.Magnitude());
            m_speeds[1] = std::max(m_speeds[1], surely * alongV.Magnitude());
            // uv isn't needed: the surface spanned between four corners follows a twist by itself.
            m_turns[0] = std::max(m_turns[0], turnsSurely * uu.Magnitude());
            m_turns[1] = std::max(m_turns[1], turnsSurely * vv.Magnitude());
        }
    m_kinks = {std::vector(uKinks.begin(), uKinks.end()), std::vector(vKinks.begin(), vKinks.end())};
}

std::array<Patches::Part, 2> Patches::halves(const Part& of) const
{
    // Compared by length in space, not in parameters. A line has no reach the second way, so it is
    // split the first way.
    const std::size_t longer = reach(of.used[0], 0) < reach(of.used[1], 1) ? 1 : 0;
    std::array<Range, 2> first = of.used, second = of.used;
    first[longer].to = second[longer].from = std::midpoint(of.used[longer].from, of.used[longer].to);
    return {part(first), part(second)};
}

// No point is farther than half the range from the nearer end: speed 2 over 0 to 3 gives 3.
double Patches::reach(const Range& used, std::size_t way) const
{
    return m_speeds[way] * (used.to - used.from) / 2;
}

Patches::Part Patches::part(const std::array<Range, 2>& used) const
{
    const auto& [u, v] = used;
    Part part{used, {m_at(u.from, v.from), m_at(u.to, v.from)}, reach(u, 0) + reach(v, 1)};
    const bool isLine = v.from == v.to;
    part.corners[2] = isLine ? part.corners[0] : m_at(u.from, v.to);
    part.corners[3] = isLine ? part.corners[1] : m_at(u.to, v.to);
    for (std::size_t way = 0; way < used.size(); ++way) {
        const auto kink = std::ranges::upper_bound(m_kinks[way], used[way].from);
        const bool isSmooth = kink == m_kinks[way].end() || *kink >= used[way].to;
        // A smooth stretch leaves its chord by at most turn times width squared / 8: turn 2 gives
        // 1 over a width of 2, but 0.25 over half of it. Across a kink only the size holds.
        part.bend += isSmooth ? m_turns[way] * std::pow(used[way].to - used[way].from, 2) / 8 : part.size;
    }
    part.bend = std::min(part.bend, part.size);
    return part;
}

static bool isGapAlong(const gp_Vec& way, const Patches::Part& one, const Patches::Part& other, double least)
{
    const auto rangeOf = [&](const Patches::Part& part) {
        Patches::Range range{RealLast(), RealFirst()};
        for (const gp_Pnt& corner : part.corners) {
            const double at = way.Dot(gp_Vec(corner.XYZ()));
            range = {std::min(range.from, at), std::max(range.to, at)};
        }
        return range;
    };
    const Patches::Range a = rangeOf(one), b = rangeOf(other);
    // The direction isn't of unit length, so least is scaled with it. A zero one, as from the
    // crossed sides of a line, compares 0 > 0 and proves nothing.
    return std::max(a.from - b.to, b.from - a.to) > least * way.Magnitude();
}

static bool areSurelyApart(const Patches::Part& one, const Patches::Part& other)
{
    constexpr double touching = 1e-6;
    // A part lies within its bend of the hull of its corners, so the gap between the corners must
    // exceed both bends.
    const double least = one.bend + other.bend + touching;
    const auto sidesOf = [](const Patches::Part& part) {
        return std::array{gp_Vec(part.corners[0], part.corners[1]), gp_Vec(part.corners[0], part.corners[2])};
    };
    const auto a = sidesOf(one), b = sidesOf(other);
    const gp_Vec between(one.corners[0].XYZ() + one.corners[3].XYZ() - other.corners[0].XYZ() -
                         other.corners[3].XYZ());
    // One direction with a gap is enough. False only means that none of these shows it; smaller
    // parts still may.
    return std::ranges::any_of(
        std::array{between, a[0].Crossed(a[1]), b[0].Crossed(b[1]), a[0].Crossed(b[0]), a[0].Crossed(b[1])},
        [&](const gp_Vec& way) { return isGapAlong(way, one, other, least); });
}

bool areApart(const Patches& one, const Patches& other)
{
    constexpr int most = 100000; // a tenth of a second
    struct Pair {
        Patches::Part ofOne, ofOther;
    };
    std::vector<Pair> open{{one.whole(), other.whole()}};
    for (int asked = 0; !open.empty(); ++asked) {
        // Parts that touch are never proven apart, however small, so the halving needs an end.
        // False thus means touching or undecided.
        if (asked == most)
            return false;
        const auto [ofOne, ofOther] = open.back();
        open.pop_back();
        if (areSurelyApart(ofOne, ofOther))
            continue;
        if (ofOne.size > ofOther.size)
            for (const Patches::Part& half : one.halves(ofOne))
                open.push_back({half, ofOther});
        else
            for (const Patches::Part& half : other.halves(ofOther))
                open.push_back({ofOne, half});
    }
    return true;
}
} // namespace zr::kernel
