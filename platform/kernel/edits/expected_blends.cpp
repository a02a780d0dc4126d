/*
 * Tells whether a blend changed the volume of a solid by more than its edges can account for.
 * Along each chosen line the cross-section of what is cut off or filled in is worked out at many
 * places and multiplied by the length it stands for, and the sums get an allowance for what the
 * sections leave out. The real change of volume is then held against them. That catches too much,
 * not too little; for roundings a second check looks at whether the edges are rounded throughout.
 */
#include "kernel/edits/expected_blends.h"

#include <cmath>
#include <numbers>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/rounded_throughout.h"
#include "kernel/edits/rounding_arcs.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
// Across an edge, with the middle of the area seen from there.
struct Section {
    double area;
    gp_Vec middle;
};

// A triangle with its tip in the corner: reaches of 2 and 3 in a square corner give an area of 3,
// and its middle lies a third of the way along the sum of both sides.
Section bevelledAt(const SharpCorner& corner, const BevelReach& reach)
{
    return {reach.inFace * reach.beside * std::sin(corner.intoOne.Angle(corner.intoOther)) / 2,
            (corner.intoOne * reach.inFace + corner.intoOther * reach.beside) / 3};
}

Section roundedAt(const SharpCorner& corner, double radius)
{
    constexpr double middle = 0.2234; // of the reach, in a square corner
    const double reach = corner.reach(radius),
                 turn = std::numbers::pi - corner.intoOne.Angle(corner.intoOther);
    // Two right-angled triangles between the corner and the middle of the arc, less the sector:
    // for a radius of 1 in a square corner 1 - pi / 4, about 0.215.
    return {radius * (reach - radius * turn / 2), (corner.intoOne + corner.intoOther) * (middle * reach)};
}

// Between round sides. Nothing: the ball finds no room.
std::optional<Section> roundedBetween(const SharpCorner& corner, const TouchedSide& one,
                                      const TouchedSide& other, double above)
{
    constexpr int steps = 24;
    const std::optional<RoundingArc> arc = arcIn(corner, one, other, above);
    if (!arc)
        return {};
    const auto& [middle, from, to] = *arc;
    const auto bulge = [](const TouchedSide& side, const gp_Pnt& a, const gp_Pnt& b) { // a parabola's share
        const gp_Pnt half((a.XYZ() + b.XYZ()) / 2);
        // A parabola over a chord has two thirds of chord times height, a triangle half: raised by
        // 4 / 3 the one point encloses as much. Chord 6 and height 0.3 give 1.2 both ways.
        return half.Translated(gp_Vec(half, side.footOf(half)) * (4. / 3));
    };
    std::vector<gp_Pnt> outline{corner.place, bulge(one, corner.place, from), from};
    const gp_Vec start(middle, from), end(middle, to);
    const double angle = start.Angle(end);
    // Both ends are equally far from the middle, so these points lie on the arc, at even angles.
    for (int i = 1; i < steps; ++i)
        outline.push_back(middle.Translated(
            (start * std::sin(angle * (steps - i) / steps) + end * std::sin(angle * i / steps)) /
            std::sin(angle)));
    outline.push_back(to);
    outline.push_back(bulge(other, corner.place, to));
    gp_Vec moment;
    const gp_Vec square = corner.intoOne.Crossed(corner.intoOther).Normalized();
    double whole = 0;
    // A fan of triangles from the corner. Their areas have signs, so hollow parts of the outline
    // count off; if it runs the other way round, area and moment both turn and the middle stays.
    for (std::size_t i = 1; i + 1 < outline.size(); ++i) {
        const gp_Vec a(corner.place, outline[i]), b(corner.place, outline[i + 1]);
        const double part = a.Crossed(b).Dot(square) / 2;
        whole += part;
        moment += (a + b) * (part / 3);
    }
    return Section{std::fabs(whole), whole == 0 ? moment : moment / whole};
}

// How much longer the line is there, as it bends away from it.
double growthAt(const BRepAdaptor_Curve& curve, double place, const gp_Vec& way)
{
    gp_Pnt point;
    gp_Vec along, bend;
    curve.D2(place, point, along, bend);
    const double square = along.SquareMagnitude();
    // The part of the second derivative across the line, over the square of the speed, is its
    // curvature: on a circle of radius 10 a middle 0.5 outside gives 1 + 0.05.
    return 1 - (bend - along * (bend.Dot(along) / square)).Dot(way) / square;
}

struct Expected {
    double cut = 0, filled = 0, inexact = 0;
    bool hasRoom = true;
};

class Judge
{
public:
    Judge(const ChosenLines& lines, const BevelReach* bevel) : m_lines(lines), m_bevel(bevel)
    {
        for (const ChosenLines::Line& line : lines.all()) {
            double reach = 0;
            for (const TopoDS_Edge& edge : line.edges)
                reach = std::max(reach, addAlong(edge, line.radius));
            // The allowance for the ends grows with the cube of the reach, so the farthest along
            // the whole line has to be known first.
            for (const TopoDS_Vertex& end : line.ends)
                m_expected.inexact += mostAtEnd(line, end) * std::pow(reach, 3);
        }
    }
    const Expected& expected() const { return m_expected; }

private:
    // Of the cube of the reach. There is more round a corner, and before an end that leans, the sharper these
    // are.
    double mostAtEnd(const ChosenLines::Line& line, const TopoDS_Vertex& end) const
    {
        constexpr double inLine = 1e-3;
        double most = 1;
        for (const TopoDS_Edge& edge : line.edges) {
            const std::optional<gp_Vec> way = wayFrom(end, edge);
            for (const TopoDS_Shape& face : way ? m_lines.facesAt(edge) : TopTools_ListOfShape())
                for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
                    if (const auto other = wayFrom(end, TopoDS::Edge(each.Current()))) {
                        // At a right angle the factor is 1, at 30 degrees 1.866 / 0.5, about 3.7.
                        // Edges in line, the edge itself among them, would divide by nearly 0.
                        const double angle = way->Angle(*other);
                        if (std::sin(angle) > inLine)
                            most = std::max(most, (1 + std::fabs(std::cos(angle))) / std::sin(angle));
                    }
        }
        return most * (m_bevel ? 0.25 : 0.1);
    }

    static std::optional<gp_Vec> wayFrom(const TopoDS_Vertex& end, const TopoDS_Edge& edge)
    {
        // The tangent is turned to lead away from the vertex. On a closed edge, where both ends
        // are the same, the start counts.
        const bool isFirst = TopExp::FirstVertex(edge).IsSame(end);
        if (BRep_Tool::Degenerated(edge) || (!isFirst && !TopExp::LastVertex(edge).IsSame(end)))
            return {};
        return BRepAdaptor_Curve(edge).DN(BRep_Tool::Parameter(end, edge), 1) * (isFirst ? 1 : -1);
    }

    // Returns how far it reaches.
    double addAlong(const TopoDS_Edge& edge, double radius)
    {
        const TopTools_ListOfShape& both = m_lines.facesAt(edge);
        const FaceBorder one(edge, TopoDS::Face(both.First())), other(edge, TopoDS::Face(both.Last()));
        const TouchedSide side(one), otherSide(other);
        const bool areFlat = isFlat(one.face()) && isFlat(other.face()),
                   areRound = !isFlat(one.face()) && !isFlat(other.face());
        const BRepAdaptor_Curve curve(edge);
        constexpr int steps = 16;
        constexpr double usually = 0.03, betweenRoundSides = 0.15;
        const double step = (curve.LastParameter() - curve.FirstParameter()) / steps;
        double reach = 0;
        for (int i = 0; i < steps; ++i) {
            // In the middle of each step, at 1/32, 3/32 and so on, so the ends themselves are
            // never asked for.
            const double share = (i + 0.5) / steps, place = curve.FirstParameter() + (i + 0.5) * step;
            const FaceBorder::Place inOne = one.at(share);
            const SharpCorner corner{inOne.point, -inOne.outwards, -other.at(share).outwards};
            const bool isHollow = corner.intoOther.Dot(inOne.normal) * side.sense > 0;
            const std::optional<Section> found =
                m_bevel   ? bevelledAt(corner, *m_bevel)
                : areFlat ? roundedAt(corner, radius)
                          : roundedBetween(corner, side, otherSide, isHollow ? radius : -radius);
            if (!found) {
                m_expected.hasRoom = false;
                return reach;
            }
            const Section& section = *found;
            // Growth falls below 0 where the middle lies beyond the centre of the line's bend, and
            // would then take volume away.
            const double volume = section.area * curve.DN(place, 1).Magnitude() * step *
                                  std::max(0., growthAt(curve, place, section.middle));
            (isHollow ? m_expected.filled : m_expected.cut) += volume;
            m_expected.inexact += volume * (areRound && !m_bevel ? betweenRoundSides : usually);
            reach =
                std::max(reach, m_bevel ? std::max(m_bevel->inFace, m_bevel->beside) : corner.reach(radius));
        }
        return reach;
    }

    const ChosenLines& m_lines;
    const BevelReach* const m_bevel;
    Expected m_expected;
};

// Less may change where other things are near.
bool changeTooMuch(const Shape& now, const Shape& before, const std::vector<EdgeRadius>& edges,
                   const BevelReach* bevel)
{
    const ChosenLines lines(before, edges);
    const Expected most = Judge(lines, bevel).expected();
    if (!most.hasRoom)
        return true;
    const double change = massOf(bodyOf(now)).volume - massOf(bodyOf(before)).volume;
    // With 2 to cut, nothing to fill and 0.1 inexact, a loss of 1.5 passes and one of 2.2 doesn't.
    return change > most.filled + most.inexact || -change > most.cut + most.inexact;
}
} // namespace

bool isBlendedWrongly(const Shape& now, const Shape& before, const std::vector<EdgeRadius>& edges,
                      const BevelReach* bevel)
{
    return changeTooMuch(now, before, edges, bevel) || (!bevel && !areRoundedThroughout(now, before, edges));
}
} // namespace zr::kernel
