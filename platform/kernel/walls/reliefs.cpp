/*
 * Finds the numbers of faces that belong to raised or sunken details, in three ways. reliefFacesOf
 * only follows which faces share edges, starting from the inner loops of flat faces. dentFacesOf
 * and lugFacesOf group faces by the kind of corner between them, then close the body over a group
 * on trial and compare volumes: a dent makes the body larger when it is gone, a lug makes it
 * smaller. A trial that fails in the kernel counts as no.
 */
#include "kernel/walls/reliefs.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include <BRepOffset_Analyse.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/edits/face_removal.h"
#include "kernel/edits/roundings.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
using Loop = std::vector<ShapeTables::Use>;

// Looks up the faces on both sides of an edge in the tables of a shape. It keeps a reference to
// these, so they must outlive it.
class Neighbours
{
public:
    explicit Neighbours(const ShapeTables& tables) : m_tables(tables)
    {
        for (std::size_t face = 0; face < tables.faces.size(); ++face)
            for (const Loop& loop : tables.faces[face].loops)
                for (const ShapeTables::Use& use : loop)
                    m_facesOfEdge[use.edge].insert(static_cast<int>(face));
    }

    std::set<int> across(const Loop& loop, int ground) const
    {
        std::set<int> faces;
        for (const ShapeTables::Use& use : loop)
            faces.insert(m_facesOfEdge.at(use.edge).begin(), m_facesOfEdge.at(use.edge).end());
        faces.erase(ground);
        return faces;
    }

    // All that hangs together with them, but not over the ground.
    std::set<int> reachedFrom(std::set<int> faces, int ground) const
    {
        // A face is queued only when it is new to the set, so rings of faces come to an end. The
        // ground can't be entered, as across() takes it out each time.
        for (std::vector<int> open(faces.begin(), faces.end()); !open.empty();) {
            const int face = open.back();
            open.pop_back();
            for (const Loop& loop : m_tables.faces[static_cast<std::size_t>(face)].loops)
                for (const int next : across(loop, ground))
                    if (faces.insert(next).second)
                        open.push_back(next);
        }
        return faces;
    }

private:
    const ShapeTables& m_tables;
    std::map<int, std::set<int>> m_facesOfEdge;
};

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

// Which faces meet, and in what way.
class Borders
{
public:
    // The faces must be all those of the body, in the order whose numbers the caller uses. One
    // that is left out would get the number -1 below and index outside the lists.
    Borders(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces)
        : m_smooth(faces.size()), m_inCorner(faces.size()), m_all(faces.size())
    {
        // Faces whose directions differ by less than 0.01 radians at their edge count as going on
        // smoothly.
        const BRepOffset_Analyse kinds(body, 0.01);
        TopTools_IndexedMapOfShape numbers;
        for (const TopoDS_Face& face : faces)
            numbers.Add(face);
        TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
        TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
        for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
            // The map counts from 1, the face numbers from 0.
            const int one = numbers.FindIndex(facesOfEdge(i).First()) - 1,
                      other = numbers.FindIndex(facesOfEdge(i).Last()) - 1;
            // A seam, or an edge with one face, has the same face first and last, and borders on
            // nothing else.
            if (one == other)
                continue;
            connect(m_all, one, other);
            // The kind can change along one edge, so a pair of faces may be noted both as smooth
            // and as an inner corner.
            for (const BRepOffset_Interval& part : kinds.Type(TopoDS::Edge(facesOfEdge.FindKey(i)))) {
                if (part.Type() == ChFiDS_Tangential)
                    connect(m_smooth, one, other);
                if (part.Type() == ChFiDS_Concave)
                    connect(m_inCorner, one, other);
            }
        }
    }

    // All that goes on into each other without a corner.
    std::set<int> groundAt(int face) const { return reachedFrom({face}, m_smooth, {}); }

    // What meets it in inner corners, and all that hangs together with that; or only up to what borders on
    // the ground otherwise.
    std::array<std::set<int>, 2> standingOn(const std::set<int>& ground) const
    {
        // A lug on the side of a housing meets that side in inner corners, so its own sides are
        // the foot. The housing's top meets the side in an outer corner and goes into the border.
        // If the lug's top is that same face, the first set runs over it into the whole housing,
        // while the second stops before it.
        std::set<int> foot, border = ground;
        for (const int face : ground)
            for (const int other : m_all[at(face)])
                (m_inCorner[at(face)].contains(other) ? foot : border).insert(other);
        std::erase_if(foot, [&](int face) { return ground.contains(face); });
        return {reachedFrom(foot, m_all, ground), reachedFrom(foot, m_all, border)};
    }

private:
    using Neighbourhood = std::vector<std::set<int>>; // of each face

    static void connect(Neighbourhood& faces, int one, int other)
    {
        faces[at(one)].insert(other);
        faces[at(other)].insert(one);
    }

    // The border only stops the spreading: faces given at the start stay in, even if they are part
    // of it.
    static std::set<int> reachedFrom(std::set<int> faces, const Neighbourhood& next,
                                     const std::set<int>& border)
    {
        for (std::vector<int> open(faces.begin(), faces.end()); !open.empty();) {
            const int face = open.back();
            open.pop_back();
            for (const int each : next[at(face)])
                if (!border.contains(each) && faces.insert(each).second)
                    open.push_back(each);
        }
        return faces;
    }

    Neighbourhood m_smooth, m_inCorner, m_all;
};
} // namespace

// The numbers come back in ascending order, each once.
std::vector<int> reliefFacesOf(const Shape& solid)
{
    const ShapeTables& tables = solid.tables();
    const Neighbours neighbours(tables);
    std::set<int> relief;
    for (int ground = 0; ground < std::ssize(tables.faces); ++ground) {
        const ShapeTables::Face& face = tables.faces[static_cast<std::size_t>(ground)];
        // Faces already found are skipped as grounds, because what stands on them was reached
        // along with them.
        if (relief.contains(ground) || face.loops.size() < 2 ||
            tables.surfaces[static_cast<std::size_t>(face.surface)].kind != Form::Plane)
            continue;
        // The first loop is taken as the outer one, the others as feet of details.
        const std::set<int> beside = neighbours.across(face.loops.front(), ground);
        for (auto inner = std::next(face.loops.begin()); inner != face.loops.end(); ++inner) {
            const std::set<int> part = neighbours.reachedFrom(neighbours.across(*inner, ground), ground);
            // A letter on a plate reaches its sides and its top, but none of the faces round the
            // plate. A hole that goes through reaches the far side of the plate and from there the
            // faces beside the ground, so it is left out.
            if (std::ranges::none_of(part, [&](int each) { return beside.contains(each); }))
                relief.insert(part.begin(), part.end());
        }
    }
    return {relief.begin(), relief.end()};
}

std::vector<int> dentFacesOf(const SharedShape& solid)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const std::vector<TopoDS_Face> all = facesOf(body);
    TopTools_ListOfShape parts; // which outer corners part
    BRepOffset_Analyse(body, 0.01).Explode(parts, ChFiDS_Concave, ChFiDS_Tangential);
    std::vector<int> dents;
    for (const TopoDS_Shape& part : parts) {
        std::vector<int> faces;
        for (const TopoDS_Face& face : facesOf(part))
            for (int number = 0; number < std::ssize(all); ++number)
                if (all[static_cast<std::size_t>(number)].IsSame(face))
                    faces.push_back(number);
        const auto isDent = [&] {
            return roughVolumeOf(bodyOf(*closedOver(solid, faces).shape)) > roughVolumeOf(body);
        };
        // A box with a square pocket has 11 faces. The pocket's floor and four sides form one
        // group of 5, which is tried; each outer side of the box is alone in its group and is
        // passed over without a trial.
        if (faces.size() > 1 && faces.size() < all.size() && guarded(isDent, false))
            dents.insert(dents.end(), faces.begin(), faces.end());
    }
    return dents;
}

std::vector<int> lugFacesOf(const SharedShape& solid)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const std::vector<TopoDS_Face> all = facesOf(body);
    const Borders borders(body, all);
    const auto isLug = [&](const std::set<int>& faces) {
        const auto isSmaller = [&] {
            const ChangedSolid without = closedOver(solid, {faces.begin(), faces.end()});
            return roughVolumeOf(bodyOf(*without.shape)) < roughVolumeOf(body);
        };
        // The cheap tests come first, since closing the body is costly. With 20 faces a lug may
        // have 9 at most, which keeps the rest of the body from being taken for one.
        return !faces.empty() && 2 * faces.size() < all.size() && guarded(isSmaller, false);
    };
    std::set<int> seen, lugs;
    for (int face = 0; face < std::ssize(all); ++face) {
        if (seen.contains(face))
            continue;
        const std::set<int> ground = borders.groundAt(face);
        // Each face of a smooth ground leads to the same ground, so one look at it is enough.
        seen.insert(ground.begin(), ground.end());
        const std::array parts = borders.standingOn(ground);
        // The wider set is tried first, and the one that stops at the border only if that is no
        // lug.
        if (const auto lug = std::ranges::find_if(parts, isLug); lug != parts.end())
            lugs.insert(lug->begin(), lug->end());
    }
    return {lugs.begin(), lugs.end()};
}
} // namespace zr::kernel
