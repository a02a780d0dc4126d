/*
 * Measures how far the turns of a section swept along a helix run into one another. Winding
 * carries each point of the section along the helix into one half plane, where the next turn is
 * the same outline moved up. That outline is cut into thin upright strips, and in each the stretch
 * shared with the turn above is summed, weighted by its distance from the axis.
 */
#include "kernel/bodies/overlapping_turns.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include <BRepAdaptor_Curve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
namespace
{
// Each point of a section winds round the axis as the helix does, and passes the half plane in which that
// begins: there all turns are alike, one above the other.
class Winding
{
public:
    explicit Winding(const BRepAdaptor_CompCurve& helix) : m_axis(*uprightOf(helix))
    {
        gp_Pnt start;
        gp_Vec along, bend; // by the length
        helix.D2(helix.FirstParameter(), start, along, bend);
        // For a tangent of length one, the bend is the squared part of it across the axis, divided
        // by the radius. So the helix must have its length as parameter.
        const double climb = along.Dot(m_axis), round = 1 - climb * climb, radius = round / bend.Magnitude();
        m_out = -bend.Normalized();
        m_middle = start.Translated(m_out * -radius);
        // Below zero for a left-handed helix, so that passing takes points back the right way for
        // either hand.
        m_climb = radius * climb / along.Dot(m_axis ^ m_out);
        m_turns = (helix.LastParameter() - helix.FirstParameter()) * std::sqrt(round) / radius /
                  (2 * std::numbers::pi);
    }

    gp_XY passing(const gp_Pnt& point) const // the distance from the axis, and the height
    {
        const gp_Vec way(m_middle, point);
        const double out = way.Dot(m_out), aside = way.Dot(m_axis ^ m_out);
        // With a rise of 2 for each radian, a point a quarter turn on comes down by about 3.14.
        return {std::hypot(out, aside), way.Dot(m_axis) - std::atan2(aside, out) * m_climb};
    }
    double turns() const { return m_turns; }
    double betweenTurns() const { return 2 * std::numbers::pi * std::fabs(m_climb); }

private:
    const gp_Vec m_axis;
    gp_Vec m_out;
    gp_Pnt m_middle;
    double m_climb = 0, m_turns = 0; // for each radian; of the helix
};

using Line = std::vector<gp_XY>;
std::vector<Line> outlineOf(const TopoDS_Wire& section, const Winding& winding)
{
    constexpr int steps = 64;
    std::vector<Line> lines;
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More(); edge.Next()) {
        const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
        Line& line = lines.emplace_back();
        for (int i = 0; i <= steps; ++i)
            line.push_back(winding.passing(
                curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps))));
    }
    return lines;
}

// Where the section begins and ends by turns, at that distance from the axis.
std::vector<double> heightsAt(double distance, const std::vector<Line>& outline)
{
    // A point exactly at the distance counts as outside. So a corner isn't met twice, upright
    // pieces never divide by zero, and a closed outline gives an even number of heights.
    std::vector<double> heights;
    for (const Line& line : outline)
        for (std::size_t i = 1; i < line.size(); ++i)
            if (const gp_XY& from = line[i - 1], &to = line[i]; (from.X() < distance) != (to.X() < distance))
                heights.push_back(std::lerp(from.Y(), to.Y(), (distance - from.X()) / (to.X() - from.X())));
    std::ranges::sort(heights);
    return heights;
}
} // namespace

double shareCountedTwice(const BRepAdaptor_CompCurve& helix, const TopoDS_Wire& section)
{
    constexpr int steps = 256;
    const Winding winding(helix);
    if (winding.turns() <= 1)
        return 0;
    const std::vector<Line> outline = outlineOf(section, winding);
    double least = INFINITY, most = 0;
    for (const Line& line : outline)
        for (const gp_XY& point : line) {
            least = std::min(least, point.X());
            most = std::max(most, point.X());
        }
    double whole = 0, twice = 0;
    for (int i = 0; i < steps; ++i) {
        const double distance = std::lerp(least, most, (i + 0.5) / steps);
        const std::vector<double> heights = heightsAt(distance, outline);
        // Sorted heights pair up as bottom and top. A stretch from 0 to 3 with turns 2 apart meets
        // the next one, from 2 to 5, over a height of 1.
        for (std::size_t own = 1; own < heights.size(); own += 2) {
            whole += distance * (heights[own] - heights[own - 1]);
            for (std::size_t next = 1; next < heights.size(); next += 2)
                twice +=
                    distance *
                    std::max(0., std::min(heights[own], heights[next] + winding.betweenTurns()) -
                                     std::max(heights[own - 1], heights[next - 1] + winding.betweenTurns()));
        }
    }
    // The last turn has none above it: with 4 turns, a share of 0.2 becomes 0.15.
    return twice / whole * (1 - 1 / winding.turns());
}
} // namespace zr::kernel
