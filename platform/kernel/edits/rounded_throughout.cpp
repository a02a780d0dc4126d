/*
 * Tells whether a rounding has really replaced the sharp corner, by asking points in the body
 * before and after. For each chosen edge the borders that come close to the rounding are boxed,
 * and only places of the edge near these boxes are tried. There the arc that the rounding should
 * have is worked out, and points on both sides of it are classified in both bodies. The first
 * point that shows a rest of the corner ends the search with false; what can't be told counts as
 * rounded.
 */
#include "kernel/edits/rounded_throughout.h"

#include <algorithm>

#include <Bnd_Box.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/rounding_arcs.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// Of what is cut away, or built on, beside the edge. What stands above a rim, and holes beside a foot, go on
// into the rounding: there is no telling then.
std::vector<Bnd_Box> roomsOfStops(const FlatRim& rim, const ChosenLines& lines)
{
    std::vector<Bnd_Box> rooms;
    for (const TopoDS_Face& face : {rim.flat, rim.side})
        for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
            // The edge itself, and those that go on in the same line, are rounded with it and
            // can't stop it.
            const TopoDS_Edge& border = TopoDS::Edge(each.Current());
            if (lines.lineOf(border) == lines.lineOf(rim.edge))
                continue;
            const FlatRim::Border met = rim.borderAt(border, face, lines);
            // With no boxes no place counts as near, so this edge passes without being probed.
            if (met == FlatRim::Border::Gap)
                return {};
            if (met != FlatRim::Border::OutOfReach)
                rooms.push_back(roomAround(border));
        }
    return rooms;
}

// Asks for places close to a rounding, where its corner was.
class Probes
{
public:
    Probes(const Shape& now, const Shape& before, bool isAlone)
        : m_now(bodyOf(now)), m_before(bodyOf(before)), m_isAlone(isAlone)
    {
    }

    // Tries the middles of 24 equal shares, from 0.021 to 0.979 of the edge, so never its very
    // ends. A place where no arc can be found is passed over.
    bool isRoundedBeside(const std::vector<Bnd_Box>& rooms, const FlatRim& rim, double radius)
    {
        const auto isNear = [&](const gp_Pnt& place) {
            return std::ranges::any_of(
                rooms, [&](const Bnd_Box& room) { return room.Distance(Bnd_Box(place, place)) < rim.reach; });
        };
        constexpr int steps = 24;
        const FaceBorder border(rim.edge, rim.flat), otherBorder(rim.edge, rim.side);
        const TouchedSide one(border), other(otherBorder);
        for (int i = 0; i < steps; ++i) {
            const double share = (i + 0.5) / steps;
            const FaceBorder::Place place = border.at(share);
            if (!isNear(place.point))
                continue;
            const SharpCorner corner{place.point, -place.outwards, -otherBorder.at(share).outwards};
            // At a hollow edge the middle of the ball lies outside the material, where the normals
            // point; at a rim it lies within, hence the minus.
            const auto arc = arcIn(corner, one, other, rim.isHollow ? radius : -radius);
            if (arc && !isRoundedAt(*arc, one, other, rim.isHollow))
                return false;
        }
        return true;
    }

private:
    bool isRoundedAt(const RoundingArc& arc, const TouchedSide& one, const TouchedSide& other, bool isHollow)
    {
        const gp_Vec from(arc.middle, arc.onOne), to(arc.middle, arc.onOther);
        for (const double turn : {0.25, 0.5, 0.75}) {
            // A mix of both ways is shorter than the radius, so it is stretched to it again and
            // ends on the arc.
            const gp_Vec way = (from * (1 - turn) + to * turn).Normalized() * from.Magnitude();
            if (!isRoundedBelow(turn < 0.5 ? one : other, arc.middle.Translated(way), isHollow))
                return false;
        }
        return true;
    }

    // Goes from the arc 15% of the way to the face, and as far back. With radius 10 at a square
    // corner the middle of the arc is 2.93 from the face, so the points lie 0.44 to either side.
    // Unless the old body had a corner there, with the face as its border, the place tells nothing
    // and passes. The point towards the face must have changed sides; the other one must not, or
    // there is a ridge or a groove.
    bool isRoundedBelow(const TouchedSide& side, const gp_Pnt& onArc, bool isHollow)
    {
        constexpr double nearArc = 0.15;
        const gp_Pnt onSide = side.footOf(onArc);
        const gp_Vec little = gp_Vec(onArc, onSide) * nearArc;
        const gp_Pnt below = onArc.Translated(little), above = onArc.Translated(-little);
        const bool wasCorner =
            isIn(m_before, below) != isHollow && isIn(m_before, onSide.Translated(little)) == isHollow;
        return !wasCorner || (isIn(m_now, below) == isHollow &&
                              (!m_isAlone || isIn(m_now, above) == isIn(m_before, above)));
    }

    static bool isIn(BRepClass3d_SolidClassifier& body, const gp_Pnt& place)
    {
        // A place this close to the skin is neither in nor out for the classifier, and counts as
        // not in.
        constexpr double onSkin = 1e-7;
        body.Perform(place, onSkin);
        return body.State() == TopAbs_IN;
    }

    // Not const, as each question leaves its answer in them.
    BRepClass3d_SolidClassifier m_now, m_before;
    const bool m_isAlone; // else another rounding may go on there
};
} // namespace

bool areRoundedThroughout(const Shape& now, const Shape& before, const std::vector<EdgeRadius>& edges)
{
    const ChosenLines lines(before, edges);
    // Where two lines are rounded, the second may rightly change what lies above the arc of the
    // first.
    Probes probes(now, before, lines.all().size() == 1);
    for (const ChosenLines::Line& line : lines.all())
        for (const TopoDS_Edge& edge : line.edges) {
            const TopTools_ListOfShape& both = lines.facesAt(edge);
            const TopoDS_Face &one = TopoDS::Face(both.First()), &other = TopoDS::Face(both.Last());
            const FlatRim rim(edge, one, other, line.radius);
            if (!probes.isRoundedBeside(roomsOfStops(rim, lines), rim, line.radius))
                return false;
        }
    return true;
}
} // namespace zr::kernel
