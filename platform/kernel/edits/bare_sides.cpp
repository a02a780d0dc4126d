/*
 * Rounds edges beside parts that get in the way by taking these off, rounding the bare solid and
 * then putting them back. FeetFinder looks along the sides of the chosen edges for borders with
 * such parts and gathers the faces that may belong to each. withoutParts takes the parts off one
 * after another, each from the solid that the last left, while lists of pieces lead from the first
 * face numbers to the present ones. Rounding goes through roundMeanwhile, which gets the bare
 * solid and a step that cuts the holes and fills in the rest.
 */
#include "kernel/edits/bare_sides.h"

#include <algorithm>
#include <set>

#include <BRepTools.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/face_changes.h"
#include "kernel/edits/features.h"
#include "kernel/edits/meanwhile.h"
#include "kernel/edits/reshaping.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
namespace
{
using Faces = std::vector<int>;

// Where a rounding meets one.
struct Foot {
    // Both are numbers in the solid as it was given, even after other parts have been taken off.
    int face, side;                         // of the part, and of what it stands on
    bool isHole, goesOnBeyond, isAtOutline; // of a flat side
    double reach;
};

class FeetFinder
{
public:
    FeetFinder(const Shape& solid, const ChosenLines& lines, RimReach reach)
        : m_solid(solid), m_lines(lines), m_reach(reach), m_faces(facesOf(bodyOf(solid))),
          m_facesAt(solid.tables().edges.size())
    {
        // Turns the edges of each face round into the faces at each edge, which the searches below
        // go through again and again.
        for (int face = 0; face < std::ssize(m_faces); ++face)
            for (const int edge : solid.edgesOf(face))
                m_facesAt[static_cast<std::size_t>(edge)].push_back(face);
    }

    std::vector<Foot> feet() const
    {
        std::vector<Foot> found;
        for (const ChosenLines::Line& line : m_lines.all())
            for (const TopoDS_Edge& edge : line.edges) {
                const TopTools_ListOfShape& both = m_lines.facesAt(edge);
                const TopoDS_Face &one = TopoDS::Face(both.First()), &other = TopoDS::Face(both.Last());
                // At a seam both sides are one face, so there is no second one to look along.
                if (one.IsSame(other))
                    continue;
                // Each face is once the side that is searched and once the other, as things may
                // stand on either.
                findAround({edge, one, other, line.radius, m_reach}, found);
                findAround({edge, other, one, line.radius, m_reach}, found);
            }
        return found;
    }

    // What may hang together with it. None: the chosen edges do, too.
    std::vector<Faces> facesWith(const Foot& foot) const
    {
        // The faces that share an edge with the side. Those are where a part starts, but a
        // neighbour of the side needn't belong to it.
        std::set<int> beside;
        for (const int edge : m_solid.edgesOf(foot.side))
            beside.insert(facesAt(edge).begin(), facesAt(edge).end());
        const auto isBeside = [&](int, int next) { return beside.contains(next); };
        const auto isBesideAlone = [&](int, int next) {
            return beside.contains(next) && !isBesideLine(next);
        };
        const auto isAny = [](int, int) { return true; };
        const auto goesOn = [&](int face, int next) {
            return isBeside(face, next) && meetSmoothly(face, next);
        };
        const auto isApart = [&](int face, int next) { return goesOn(face, next) || !isBeside(face, next); };
        // Guesses in the order they are to be tried. A post's walls lead on to its top and the
        // search ends there, but a hole that goes through leads on to faces beyond it, so for
        // holes the narrow guess comes first.
        std::vector<Faces> all;
        if (foot.isAtOutline)
            all = {foot.isHole ? reached(foot, goesOn) : reached(foot, isApart)};
        else if (foot.isHole)
            all = {reached(foot, isBesideAlone), reached(foot, isAny)};
        else
            all = {reached(foot, isAny), reached(foot, isBesideAlone)};
        // A guess that took in a face at a chosen edge would take that edge off, too.
        std::erase_if(all, [&](const Faces& faces) {
            return std::ranges::any_of(faces, [&](int face) { return isBesideLine(face); });
        });
        return all;
    }

private:
    template <class Condition> Faces reached(const Foot& foot, const Condition& leadsOn) const
    {
        // The side counts as known from the start, so the search can't cross it and come out
        // elsewhere.
        std::set<int> known{foot.side, foot.face};
        Faces found{foot.face};
        // Goes by index, since the list grows while it is walked: each face found is searched in
        // turn.
        for (std::size_t i = 0; i < found.size(); ++i)
            for (const int edge : m_solid.edgesOf(found[i]))
                for (const int next : facesAt(edge))
                    if (!known.contains(next) && leadsOn(found[i], next)) {
                        known.insert(next);
                        found.push_back(next);
                    }
        return found;
    }

    // In flat sides only what is open at their outline: others know better about holes and posts within.
    void findAround(const FlatRim& rim, std::vector<Foot>& found) const
    {
        const bool isAtOutline = isFlat(rim.flat);
        const TopoDS_Shape borders =
            isAtOutline ? TopoDS_Shape(BRepTools::OuterWire(rim.flat)) : TopoDS_Shape(rim.flat);
        for (TopExp_Explorer each(borders, TopAbs_EDGE); each.More(); each.Next()) {
            const TopoDS_Edge& border = TopoDS::Edge(each.Current());
            // The chosen edges are what gets rounded, not something in its way.
            if (m_lines.lineOf(border))
                continue;
            const FlatRim::Border met = rim.borderAt(border, rim.flat, m_lines);
            const bool isStop = met == FlatRim::Border::Stop;
            if (isStop || (met == FlatRim::Border::Gap && !isAtOutline))
                for (const TopoDS_Shape& next : m_lines.facesAt(border))
                    if (const int face = numberOf(next), side = numberOf(rim.flat);
                        face != side && !meetSmoothly(face, side) && !(isAtOutline && isFlat(next)))
                        found.push_back(
                            {face, side, rim.isHollow != isStop, !isStop, isAtOutline, rim.reach});
        }
    }

    int numberOf(const TopoDS_Shape& face) const
    {
        // IsSame ignores orientation, which can differ between the lists. The face must be one of
        // this solid: for another the count of faces would come back.
        const auto same = [&](const TopoDS_Face& each) { return each.IsSame(face); };
        return static_cast<int>(std::ranges::find_if(m_faces, same) - m_faces.begin());
    }

    const Faces& facesAt(int edge) const { return m_facesAt[static_cast<std::size_t>(edge)]; }

    bool meetSmoothly(int face, int other) const
    {
        // One smooth edge between them is enough, even if others are sharp.
        return std::ranges::any_of(m_solid.edgesOf(other), [&](int edge) {
            return std::ranges::count(facesAt(edge), face) > 0 && isSmooth(m_solid, edge, face, other);
        });
    }

    bool isBesideLine(int face) const
    {
        for (TopExp_Explorer each(m_faces[static_cast<std::size_t>(face)], TopAbs_EDGE); each.More();
             each.Next())
            if (m_lines.lineOf(TopoDS::Edge(each.Current())))
                return true;
        return false;
    }

    // The solid and the lines are only referred to, so they must outlive the finder.
    const Shape& m_solid;
    const ChosenLines& m_lines;
    const RimReach m_reach;
    // In the order of the face numbers, so that an index is a number.
    const std::vector<TopoDS_Face> m_faces;
    std::vector<Faces> m_facesAt; // each edge
};

// As far as a rounding may reach into it.
TopoDS_Shape withBeyond(const Feature& part, const Foot& foot, const Shape& solid)
{
    constexpr double beyond = 1.1; // of the reach
    // Ends are faces of the part that lie in the surface of the side but aren't its own: there it
    // was closed when it was taken off. Moving them by 1.1 times the reach, 2.2 for 2, carries the
    // part past where the rounding may get.
    Faces ends = facesInSurface(*part.body, solid, foot.side);
    std::erase_if(ends, [&](int face) { return std::ranges::count(part.faces, face) > 0; });
    const SharedShape longer = offsetFaces(part.body, ends, beyond * foot.reach);
    // Trimmed by the first solid: a hole cuts only where there was no material, and a post fills
    // only where there was some.
    return combined(part.isHole ? Combination::Subtract : Combination::Intersect, bodyOf(*longer),
                    bodyOf(solid));
}

// One that only meets the rounding needn't, but where it ended in that side the kernel might miss that they
// meet.
TopoDS_Shape backAfterwards(const Feature& part, const Foot& foot, const Shape& solid)
{
    const auto longer = [&] { return withBeyond(part, foot, solid); };
    // If this fails, the error goes up to takeOff, and the part stays on. Below, a post that can't
    // be made longer is used as it is.
    if (foot.goesOnBeyond)
        return longer();
    return part.isHole ? bodyOf(*part.body) : guarded(longer, bodyOf(*part.body));
}

// The solid without them.
struct Bare {
    // The pieces list, for each face of the first solid, what it has become in this one. It is
    // empty for a face that has gone.
    ChangedSolid solid;
    std::vector<std::pair<TopoDS_Shape, bool>> parts; // true: a hole
};

// Stays as it is where the others can't close the gap.
void takeOff(const Foot& foot, const FeetFinder& finder, const Shape& solid, Bare& bare)
{
    for (const Faces& faces : finder.facesWith(foot)) {
        Faces now;
        // The guess has the first numbers, but earlier parts may have split, renumbered or removed
        // these faces.
        for (const int face : faces)
            std::ranges::copy(bare.solid.pieces[static_cast<std::size_t>(face)], std::back_inserter(now));
        const auto take = [&] {
            const Feature part = featureOf(bare.solid.shape, now);
            // What was found must be of the kind that the border showed, and the volumes must bear
            // out that it came off cleanly; else the next guess is tried.
            if (part.isHole != foot.isHole || !differBy(bodyOf(*part.body), bodyOf(*part.plain.shape),
                                                        bodyOf(*bare.solid.shape), foot.reach))
                return false;
            // Made before the solid changes, so that a failure here leaves both as they were.
            bare.parts.emplace_back(backAfterwards(part, foot, solid), part.isHole);
            // The new pieces are chained to the old ones, so that the list can still be asked by
            // first numbers.
            bare.solid = {part.plain.shape, piecesOfPieces(bare.solid.pieces, part.plain.pieces)};
            return true;
        };
        // The first guess that works ends the search. If none does, the part stays on.
        if (!now.empty() && guarded(take, false))
            return;
    }
}

Bare withoutParts(const SharedShape& solid, const std::vector<EdgeRadius>& edges, RimReach reach)
{
    const ChosenLines lines(*solid, edges);
    const FeetFinder finder(*solid, lines, reach);
    Bare bare{{solid, unchangedPieces(*solid)}, {}};
    // A square post has a foot for each wall at the side. The first one takes off all its faces,
    // and then the others have no pieces left and are skipped.
    for (const Foot& foot : finder.feet())
        if (!bare.solid.pieces[static_cast<std::size_t>(foot.face)].empty())
            takeOff(foot, finder, *solid, bare);
    return bare;
}
} // namespace

TopoDS_Shape roundWithBareSides(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                                const RoundBody& roundUsually, RimReach reach)
{
    // If anything fails on the way, this is as if no parts had been found.
    const Bare bare = guarded([&] { return withoutParts(solid, edges, reach); }, {});
    if (bare.parts.empty())
        return {};
    // The numbers of the edges belong to the first solid, so that is handed over along with the
    // bare one.
    return roundMeanwhile(*solid, edges, bare.solid.shape, roundUsually, [&](WeighedBody& rounded) {
        for (const auto& [part, isHole] : bare.parts)
            isHole ? rounded.cut(part) : rounded.fill(part);
    });
}
} // namespace zr::kernel
