/*
 * Hollows a body by moving its closed faces by the wall thickness and looking for the solid they
 * shut in. Hull first tries roomUpToEnds, which builds this room from moved bent sides and flat
 * lids; if that fails, roomBetweenFaces lets the kernel cut moved, oversized faces by each other
 * and picks the one solid that fits. Both give a Room with the faces of its skin and one opening
 * per open face, in the order of m_sides.open, from which wallsBetween makes the walls. hollowHull
 * scales the body before and the walls after, and tries again with faces that reach farther.
 */
#include "kernel/walls/hulls.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include <BOPAlgo_MakerVolume.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <ShapeUpgrade_ShapeDivideClosed.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"
#include "kernel/walls/moved_patches.h"
#include "kernel/walls/rooms.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-5;

class Hull
{
public:
    // Moved faces reach so many times the thickness beyond their place.
    Hull(const TopoDS_Shape& body, const std::set<int>& openFaces, double beyond)
        : m_body(body), m_beyond(beyond)
    {
        // The numbers in openFaces are positions in this list, counted from 0, so they hold as
        // long as facesOf gives the same order as it did for whoever chose them.
        const std::vector<TopoDS_Face> faces = facesOf(body);
        for (int face = 0; face < std::ssize(faces); ++face)
            (openFaces.contains(face) ? m_sides.open : m_sides.closed)
                .push_back(faces[static_cast<std::size_t>(face)]);
    }

    // Below 0 the walls lie outside.
    TopoDS_Shape hollowed(double thickness)
    {
        // The empty Room is the fallback: its empty skin is the sign that the direct way failed
        // and the slower one has to run.
        const Room direct = guarded([&] { return roomUpToEnds(thickness); }, Room());
        const Room room = direct.skin.IsEmpty() ? roomBetweenFaces(thickness) : direct;
        return wallsBetween(m_sides, room, thickness > 0);
    }

private:
    Room roomBetweenFaces(double thickness) const
    {
        BOPAlgo_MakerVolume maker;
        addMovedFaces(thickness, maker);
        std::vector<TopoDS_Face> ends = m_sides.open;
        // With walls outside, the room is wider than the body, so the open faces are too small to
        // close it. Rectangles in their planes take their place, not moved (0) but wider: with
        // m_beyond 3 and thickness -10 by 30 on each side.
        if (thickness < 0)
            for (TopoDS_Face& end : ends)
                end = movedEnd(end, 0, -m_beyond * thickness);
        for (const TopoDS_Face& end : ends)
            maker.AddArgument(end);
        // The moved faces don't share edges yet; the maker has to cut them by each other before it
        // can find closed cells.
        maker.SetIntersect(true);
        // With walls inside, the ends are faces of m_body itself, which isInside still needs
        // unchanged.
        maker.SetNonDestructive(true);
        maker.Perform();
        if (maker.HasErrors())
            throw Standard_DomainError("no result");
        Room room{skinOfRoom(maker.Shape(), thickness), {}};
        for (const TopoDS_Face& end : ends)
            room.openings.push_back(openingIn(maker.Images().Seek(end), room.skin));
        return room;
    }

    // A flat end with its plane before and after the move. Open faces stay where they are, so both
    // planes are equal; for a closed flat face the opening stays -1.
    struct End {
        gp_Pln before, now;
        int opening = -1; // number of the open face
    };

    // A bent wall between flat ends, as lofts have: it is moved up to where these are then. The kernel takes
    // minutes to find that place.
    Room roomUpToEnds(double thickness) const
    {
        std::vector<TopoDS_Face> sides;
        std::vector<End> ends;
        for (int i = 0; i < std::ssize(m_sides.open); ++i) {
            const gp_Pln plane = planeOf(m_sides.open[static_cast<std::size_t>(i)]);
            ends.push_back({plane, plane, i});
        }
        // Closed flat faces move against their normal: one at height 100 that looks up comes to 95
        // for thickness 5, and to 105 for -5. The bent faces are gathered and moved together
        // below.
        for (const TopoDS_Face& face : m_sides.closed)
            if (BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane)
                ends.push_back(
                    {planeOf(face), planeOf(face).Translated(middleOfFace(face).normal * -thickness)});
            else
                sides.push_back(face);
        // A face that closes on itself meets itself at a seam. Splitting it first gives patches
        // that have separate edges on their sides.
        ShapeUpgrade_ShapeDivideClosed division(together(sides));
        division.Perform();
        // For a border of the unmoved sides, the function finds the end in whose old plane it
        // lies, and answers with the plane where the moved wall has to stop.
        const TopoDS_Shape wall =
            movedPatchesUpTo(division.Result(), -thickness, [&](const TopoDS_Edge& border) {
                return endAt(border, ends, &End::before).now;
            });
        BRepBuilderAPI_Sewing sewing(near);
        sewing.Add(wall);
        std::vector<TopoDS_Shape> openings(m_sides.open.size());
        // The moved wall is open where the flat ends were. Its borders already lie in the new
        // planes, so here the ends are looked up by End::now, and one edge of a wire is enough to
        // tell which end it is.
        const ShapeAnalysis_FreeBounds borders(wall);
        for (TopExp_Explorer border(borders.GetClosedWires(), TopAbs_WIRE); border.More(); border.Next()) {
            const End& end = endAt(TopoDS::Edge(TopExp_Explorer(border.Current(), TopAbs_EDGE).Current()),
                                   ends, &End::now);
            const TopoDS_Face lid = BRepBuilderAPI_MakeFace(end.now, TopoDS::Wire(border.Current()), true);
            sewing.Add(lid);
            // Lids on closed ends merely shut the room; those on open faces are kept under the
            // number of their face.
            if (end.opening >= 0)
                openings[static_cast<std::size_t>(end.opening)] = lid;
        }
        sewing.Perform();
        const TopoDS_Shape room = solidIn(sewing.SewedShape());
        Room found;
        TopExp::MapShapes(room, TopAbs_FACE, found.skin);
        // Sewing may replace a lid by a changed copy, so its successor is looked up. Taking the
        // face out of the skin also gives it the orientation it has there.
        for (const TopoDS_Shape& lid : openings)
            found.openings.push_back(TopoDS::Face(
                found.skin(found.skin.FindIndex(sewing.IsModified(lid) ? sewing.Modified(lid) : lid))));
        return found;
    }

    // A bent open face throws here, which ends the direct way and leads to roomBetweenFaces.
    static gp_Pln planeOf(const TopoDS_Face& face)
    {
        const BRepAdaptor_Surface surface(face);
        if (surface.GetType() != GeomAbs_Plane)
            throw Standard_DomainError("an end is bent");
        return surface.Plane();
    }

    // In whose plane the border lies.
    static const End& endAt(const TopoDS_Edge& border, const std::vector<End>& ends, gp_Pln End::*plane)
    {
        // Three points tell the plane of a curved edge: for parameters 2 to 12 they are at 2, 5
        // and 9. The last point is left out, as on a closed edge it is the first one again. If
        // several ends fit, as they can for a straight edge, the first in the list wins.
        const BRepAdaptor_Curve curve(border);
        const auto isThere = [&](const End& end) {
            return std::ranges::all_of(std::array{0., 0.3, 0.7}, [&](double share) {
                const double first = curve.FirstParameter(), last = curve.LastParameter();
                return (end.*plane).Distance(curve.Value(first + (last - first) * share)) < near;
            });
        };
        const auto end = std::ranges::find_if(ends, isThere);
        if (end == ends.end())
            throw Standard_DomainError("a border is bent");
        return *end;
    }

    // Flat ones without smooth neighbours reach as far as others can meet them.
    void addMovedFaces(double thickness, BOPAlgo_MakerVolume& maker) const
    {
        const double reach = m_beyond * std::fabs(thickness);
        ShapeUpgrade_ShapeDivideClosed division(together(m_sides.closed));
        division.Perform();
        const TopoDS_Shape closed = division.Result();
        // Built from the divided shape, because the faces examined below are those of the division
        // and not the ones in m_sides.
        TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
        TopExp::MapShapesAndUniqueAncestors(closed, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
        std::vector<TopoDS_Face> patches;
        // A flat face that runs smoothly into its neighbour would barely touch it after the move
        // instead of crossing it, so it stays with the patches and keeps a common border.
        for (const TopoDS_Face& face : facesOf(closed))
            if (BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane && !hasSmoothEdge(face, facesOfEdge))
                maker.AddArgument(movedEnd(face, thickness, reach));
            else
                patches.push_back(face);
        if (patches.empty())
            throw Standard_DomainError("nothing is curved");
        // Patches move along their normals and movedEnd moves against them, hence the changed
        // sign: both go the same way.
        maker.AddArgument(movedPatchesBeyond(together(patches), -thickness, reach));
    }

    // Smooth means that the normals differ by less than 0.02, about 1.1 degrees, along a shared
    // edge. The list of an edge holds the face itself, too, which has to be passed over.
    static bool hasSmoothEdge(const TopoDS_Face& face,
                              const TopTools_IndexedDataMapOfShapeListOfShape& facesOfEdge)
    {
        constexpr double smooth = 0.02; // radians
        for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
            for (const TopoDS_Shape& other : facesOfEdge.FindFromKey(each.Current()))
                if (!other.IsSame(face) &&
                    BRepLib::ContinuityOfFaces(TopoDS::Edge(each.Current()), face, TopoDS::Face(other),
                                               smooth) != GeomAbs_C0)
                    return true;
        return false;
    }

    // Parameters of a plane are lengths, so the reach can be added to them directly: u from 0 to
    // 40 with 30 beyond becomes -30 to 70. Shifting the plane keeps its axes, and so the bounds
    // stay valid.
    static TopoDS_Face movedEnd(const TopoDS_Face& face, double thickness, double beyond)
    {
        double u[2] = {}, v[2] = {};
        BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
        gp_Pln plane = BRepAdaptor_Surface(face).Plane();
        plane.Translate(middleOfFace(face).normal * -thickness);
        return BRepBuilderAPI_MakeFace(plane, u[0] - beyond, u[1] + beyond, v[0] - beyond, v[1] + beyond)
            .Face();
    }

    // The maker cuts an end into pieces, and the one that belongs to the skin of the room is the
    // opening. No list, no such piece or more than one of them throws.
    static TopoDS_Face openingIn(const TopTools_ListOfShape* pieces, const TopTools_IndexedMapOfShape& skin)
    {
        TopoDS_Face opening;
        for (const TopoDS_Shape& piece : pieces ? *pieces : TopTools_ListOfShape())
            if (skin.Contains(piece)) {
                if (!opening.IsNull())
                    throw Standard_DomainError("several openings");
                opening = TopoDS::Face(piece);
            }
        if (opening.IsNull())
            throw Standard_DomainError("an end has no opening");
        return opening;
    }

    // The moved faces cross behind their corners and shut in other places, too.
    TopTools_IndexedMapOfShape skinOfRoom(const TopoDS_Shape& rooms, double thickness) const
    {
        TopTools_IndexedMapOfShape skin;
        bool isFound = false;
        for (TopExp_Explorer room(rooms, TopAbs_SOLID); room.More(); room.Next())
            if (thickness > 0 ? isInside(room.Current(), thickness) : holdsBody(room.Current(), -thickness)) {
                // The exchange gives the former value, so a second solid that fits throws instead
                // of mixing its faces into the skin.
                if (std::exchange(isFound, true))
                    throw Standard_DomainError("several rooms");
                TopExp::MapShapes(room.Current(), TopAbs_FACE, skin);
            }
        if (!isFound)
            throw Standard_DomainError("no room inside");
        return skin;
    }

    // Tries a point just under each face of the cell, for thickness 10 at a depth of 0.5. It has
    // to be in the body and more than 9.8 from the closed sides; cells behind corners lie nearer
    // to one of them. One such face is enough.
    bool isInside(const TopoDS_Shape& room, double thickness) const
    {
        constexpr double little = 0.05, almost = 0.98; // of the thickness
        const TopoDS_Shape closed = together(m_sides.closed);
        return std::ranges::any_of(facesOf(room), [&](const TopoDS_Face& face) {
            const auto [border, normal] = middleOfFace(face);
            const gp_Pnt place = border.Translated(normal * (-little * thickness));
            return BRepClass3d_SolidClassifier(m_body, place, near).State() == TopAbs_IN &&
                   BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place).Vertex(), closed).Value() >
                       almost * thickness;
        });
    }

    // Room for outer walls surrounds the body, so it contains a point just under the middle of the
    // first closed side. The thickness comes in as a positive number, and there must be a closed
    // side.
    bool holdsBody(const TopoDS_Shape& room, double thickness) const
    {
        constexpr double little = 0.05; // of the thickness
        const auto [border, normal] = middleOfFace(m_sides.closed.front());
        const gp_Pnt place = border.Translated(normal * (-little * thickness));
        return BRepClass3d_SolidClassifier(room, place, near).State() == TopAbs_IN;
    }

    const TopoDS_Shape m_body;
    const double m_beyond;
    SidesOfSolid m_sides;
};
} // namespace

// Faces that bend freely are followed by steps whose accuracy is a length: small bodies would be followed
// coarsely.
TopoDS_Shape hollowHull(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness)
{
    // The diagonal of the box becomes 5000: a body of 250 grows by 20, its thickness of 2 becomes
    // 40, and the walls shrink by 1/20 again. Scaling about the origin brings them back to their
    // place.
    constexpr double usual = 5000;
    const ZrDbExtents box = boxOf(body);
    const double factor = usual / (box.maxPoint() - box.minPoint()).length();
    const auto scaled = [](const TopoDS_Shape& shape, double by) {
        gp_Trsf scaling;
        scaling.SetScaleFactor(by);
        return BRepBuilderAPI_Transform(shape, scaling, true).Shape();
    };
    // openFaces is applied to this copy, so the transformation has to keep the order of the faces.
    const TopoDS_Shape given = scaled(body, factor);
    const auto hollowed = [&](double beyond) {
        return scaled(Hull(given, openFaces, beyond).hollowed(thickness * factor), 1 / factor);
    };
    constexpr double usually = 3, whereItLeans = 4.5; // such as a hood with its pipe at one side
    // Merely the first try is guarded. If the second fails as well, its exception reaches the
    // caller.
    const TopoDS_Shape walls = guarded([&] { return hollowed(usually); }, TopoDS_Shape());
    return walls.IsNull() ? hollowed(whereItLeans) : walls;
}
} // namespace zr::kernel
