/*
 * Measures bodies and faces: areas, boxes, volumes, mass properties, and where a ray meets a body.
 * skinOf and massOf take each face through sumsOf, and massOf adds up the faces of closed shells
 * in a RoomWithin, while the rough and finer volumes are left to the kernel. massOf and hitsOf
 * first shift the body near the origin, where coordinates are small and lose fewer digits, and
 * then shift the results back.
 */
#include "kernel/measures/measures.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <numbers>
#include <optional>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Domain.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepGProp_Vinert.hxx>
#include <BRepTools.hxx>
#include <GProp_GProps.hxx>
#include <GProp_PrincipalProps.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "geometry/matrices.h"
#include "kernel/forms/points.h"
#include "kernel/measures/face_sums.h"

namespace zr::kernel
{

gp_Pnt firstCornerOf(const TopoDS_Shape& body)
{
    const TopExp_Explorer corners(body, TopAbs_VERTEX);
    return corners.More() ? BRep_Tool::Pnt(TopoDS::Vertex(corners.Current())) : gp_Pnt();
}

double skinOf(const TopoDS_Shape& body)
{
    double area = 0;
    for (const TopoDS_Face& face : facesOf(body))
        area += sumsOf(face).area;
    return area;
}

Bnd_Box roomAround(const TopoDS_Shape& part)
{
    // Eight places about a tube can fall short of it by about 0.076 of its radius, or 0.76 for a
    // radius of 10. The largest of these is enough, as the box grows on all sides alike.
    const double beyondCircles = 1 - std::cos(std::numbers::pi / 8); // of the tube: it takes eight about that
    Bnd_Box room;
    BRepBndLib::Add(part, room, false);
    double leftOut = 0;
    for (TopExp_Explorer face(part, TopAbs_FACE); face.More(); face.Next())
        if (const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()), false);
            surface.GetType() == GeomAbs_Torus)
            leftOut = std::max(leftOut, beyondCircles * surface.Torus().MinorRadius());
    room.Enlarge(leftOut);
    return room;
}

double roughVolumeOf(const TopoDS_Shape& body)
{
    GProp_GProps volume;
    // The last argument leaves out shells that are not closed, which bound no volume.
    BRepGProp::VolumeProperties(body, volume, true);
    return volume.Mass();
}

double finerVolumeOf(const TopoDS_Shape& body)
{
    constexpr double fine = 1e-3;
    GProp_GProps volume;
    BRepGProp::VolumeProperties(body, volume, fine, true);
    return volume.Mass();
}

bool isFlat(const TopoDS_Shape& face)
{
    // Goes by the kind of surface: a spline that happens to be flat does not count.
    return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane;
}

bool hasPlainFaces(const TopoDS_Shape& body)
{
    // Planes, cylinders, cones, spheres and tori, which come first in the enumeration. A body
    // without faces gives true.
    return std::ranges::all_of(facesOf(body), [](const TopoDS_Face& face) {
        return BRepAdaptor_Surface(face).GetType() <= GeomAbs_Torus;
    });
}

MassProperties massOf(const TopoDS_Shape& body)
{
    const gp_Vec corner(firstCornerOf(body).XYZ());
    gp_Trsf toOrigin;
    toOrigin.SetTranslation(-corner);
    const TopoDS_Shape near = BRepBuilderAPI_Transform(body, toOrigin, true).Shape();
    // What lies between one point and all faces adds up to the room inside.
    RoomWithin volume;
    MassProperties all;
    for (TopExp_Explorer shell(near, TopAbs_SHELL); shell.More(); shell.Next()) {
        // An open shell adds to the area but bounds no room, so its sums would spoil the volume.
        const bool isShut = BRep_Tool::IsClosed(shell.Current());
        for (const TopoDS_Face& face : facesOf(shell.Current())) {
            const FaceSums sums = sumsOf(face);
            all.area += sums.area;
            if (isShut)
                volume.add(sums);
        }
    }
    volume.finish();
    all.volume = volume.Mass();
    const gp_Pnt centre = volume.CentreOfMass().Translated(corner);
    all.centroid = {centre.X(), centre.Y(), centre.Z()};

    // The kernel's moments are about the centre; the user's about the axes of the world.
    const gp_Mat about = volume.MatrixOfInertia();
    const double x = centre.X(), y = centre.Y(), z = centre.Z(), mass = all.volume;
    // Moves the moments from the centre to the world's axes: mass 2 at (1, 3, 0) adds 18 to the
    // first. Shifting the body does not change the matrix about its own centre, so only the centre
    // had to be shifted back.
    all.moments[0] = about(1, 1) + mass * (y * y + z * z);
    all.moments[1] = about(2, 2) + mass * (x * x + z * z);
    all.moments[2] = about(3, 3) + mass * (x * x + y * y);
    // The matrix holds the products with a minus sign, hence the subtraction. Where about(1, 2) is
    // 0, mass 2 at (1, 3, 0) gives 6.
    all.products[0] = mass * x * y - about(1, 2);
    all.products[1] = mass * x * z - about(1, 3);
    all.products[2] = mass * y * z - about(2, 3);
    const GProp_PrincipalProps principal = volume.PrincipalProperties();
    principal.Moments(all.principalMoments[0], all.principalMoments[1], all.principalMoments[2]);
    const gp_Vec axes[] = {principal.FirstAxisOfInertia(), principal.SecondAxisOfInertia(),
                           principal.ThirdAxisOfInertia()};
    for (int i = 0; i < 3; ++i) {
        all.principalAxes[i] = {axes[i].X(), axes[i].Y(), axes[i].Z()};
        // From the moments about the world's axes, not the principal ones: a moment of 50 with
        // mass 2 gives 5.
        all.radii[i] = mass > 0 ? std::sqrt(all.moments[i] / mass) : 0;
    }
    return all;
}

SkinPoint middleOfFace(const TopoDS_Face& face)
{
    double u[2] = {}, v[2] = {};
    BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
    SkinPoint middle;
    // The middle in u and v, which may lie in a hole of the face.
    BRepGProp_Face(face).Normal((u[0] + u[1]) / 2, (v[0] + v[1]) / 2, middle.point, middle.normal);
    middle.normal.Normalize();
    return middle;
}

// In whole numbers, so that nothing is rounded on the way there. Nothing for what lies near it already.
static gp_Vec wayToOrigin(const ZrGePoint3d& place)
{
    constexpr double usual = 1000;
    // 12345.6 gives -12000, which leaves 345.6; at most about 500 remain on each axis.
    const auto whole = [](double each) { return -std::round(each / usual) * usual; };
    return {whole(place.x), whole(place.y), whole(place.z)};
}

std::vector<RayHit> hitsOf(const TopoDS_Shape& body, const ZrGePoint3d& start, const ZrGeVector3d& direction)
{
    constexpr double farthest = 1e100, farthestStart = 1e15;
    // Written with a not, so that NAN is turned away as well.
    if (!(start.asVector().length() < farthestStart)) // the search would never end
        return {};
    // Far off the ray would miss faces of small parts.
    const gp_Vec offset = wayToOrigin(start);
    gp_Trsf toOrigin;
    toOrigin.SetTranslation(offset);
    const TopoDS_Shape near = offset.Magnitude() > 0 ? body.Moved(toOrigin) : body;
    // Taken from the shifted body: IsSame compares locations too, so the faces of body itself
    // would not match after a shift.
    const std::vector<TopoDS_Face> faces = facesOf(near);
    IntCurvesFace_ShapeIntersector search;
    search.Load(near, 1e-7);
    // The line's direction has length 1, so the parameter of a hit is its distance from the start.
    // Beginning at 0 leaves out what lies behind.
    search.Perform(gp_Lin(pointOf(start).Translated(offset), directionOf(direction)), 0, farthest);
    std::vector<RayHit> hits;
    for (int i = 1; search.IsDone() && i <= search.NbPnt(); ++i) {
        const auto face =
            std::ranges::find_if(faces, [&](const TopoDS_Face& each) { return each.IsSame(search.Face(i)); });
        const gp_Pnt at = search.Pnt(i).Translated(-offset);
        hits.push_back(
            {static_cast<int>(face - faces.begin()), search.WParameter(i), {at.X(), at.Y(), at.Z()}});
    }
    std::ranges::sort(hits, {}, &RayHit::distance);
    return hits;
}

} // namespace zr::kernel
