#include "kernel/measures/clearance.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include <TColStd_Array1OfReal.hxx>

namespace zr::kernel
{
constexpr double surely = 1.1; // between the places where speeds are looked at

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

BallsAround::BallsAround(const BRepAdaptor_Curve& line)
    : m_at([&line](double at, double) { return line.Value(at); }), m_used{{{line.FirstParameter(),
                                                                            line.LastParameter()},
                                                                           {}}}
{
    TColStd_Array1OfReal ends(1, line.NbIntervals(GeomAbs_CN) + 1);
    line.Intervals(ends, GeomAbs_CN);
    for (const double at : placesIn(ends))
        m_speeds[0] = std::max(m_speeds[0], surely * line.DN(at, 1).Magnitude());
}

BallsAround::BallsAround(const BRepAdaptor_Surface& face)
    : m_at([&face](double u, double v) { return face.Value(u, v); }),
      m_used{
          {{face.FirstUParameter(), face.LastUParameter()}, {face.FirstVParameter(), face.LastVParameter()}}}
{
    TColStd_Array1OfReal uEnds(1, face.NbUIntervals(GeomAbs_CN) + 1),
        vEnds(1, face.NbVIntervals(GeomAbs_CN) + 1);
    face.UIntervals(uEnds, GeomAbs_CN);
    face.VIntervals(vEnds, GeomAbs_CN);
    const std::vector<double> across = placesIn(vEnds);
    for (const double u : placesIn(uEnds))
        for (const double v : across) {
            gp_Pnt place;
            gp_Vec alongU, alongV;
            face.D1(u, v, place, alongU, alongV);
            m_speeds[0] = std::max(m_speeds[0], surely * alongU.Magnitude());
            m_speeds[1] = std::max(m_speeds[1], surely * alongV.Magnitude());
        }
}

BallsAround::Part BallsAround::whole() const
{
    return part(m_used);
}

std::array<BallsAround::Part, 2> BallsAround::halves(const Part& of) const
{
    const std::size_t longer = reach(of.used[0], 0) < reach(of.used[1], 1) ? 1 : 0;
    std::array<Range, 2> first = of.used, second = of.used;
    first[longer].to = second[longer].from = std::midpoint(of.used[longer].from, of.used[longer].to);
    return {part(first), part(second)};
}

double BallsAround::reach(const Range& used, std::size_t way) const
{
    return m_speeds[way] * (used.to - used.from) / 2;
}

BallsAround::Part BallsAround::part(const std::array<Range, 2>& used) const
{
    return {used, m_at(std::midpoint(used[0].from, used[0].to), std::midpoint(used[1].from, used[1].to)),
            reach(used[0], 0) + reach(used[1], 1)};
}

bool areApart(const BallsAround& one, const BallsAround& other)
{
    constexpr double touching = 1e-6;
    constexpr int most = 1000000; // a tenth of a second
    struct Pair {
        BallsAround::Part ofOne, ofOther;
    };
    std::vector<Pair> open{{one.whole(), other.whole()}};
    for (int asked = 0; !open.empty(); ++asked) {
        if (asked == most)
            return false;
        const auto [ofOne, ofOther] = open.back();
        open.pop_back();
        if (ofOne.middle.Distance(ofOther.middle) > ofOne.radius + ofOther.radius + touching)
            continue;
        if (ofOne.radius > ofOther.radius)
            for (const BallsAround::Part& half : one.halves(ofOne))
                open.push_back({half, ofOther});
        else
            for (const BallsAround::Part& half : other.halves(ofOther))
                open.push_back({ofOne, half});
    }
    return true;
}
} // namespace zr::kernel
