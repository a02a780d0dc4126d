/*
 * Finds the flat faces on which a body stands as a straight prism, with the vector from each to
 * its other end. waysToStand tries each face as a foot; standingOn accepts it only if the
 * remaining faces are walls along the foot's normal and exactly one flat end.
 */
#include "kernel/bodies/standing_bodies.h"

#include <cmath>
#include <optional>

#include <BRepAdaptor_Surface.hxx>
#include <gp_Pln.hxx>
#include <TopExp_Explorer.hxx>

#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double sameWay = 1e-9; // radians. In coordinates of a whole country no two faces agree better
constexpr double samePlace = 1e-7;

bool runsAlong(const gp_Vec& one, const gp_Vec& other)
{
    // The cross product's length is both lengths times the sine of the angle, so the vectors
    // needn't be unit ones. Opposite directions pass, too.
    return one.Crossed(other).Magnitude() <= sameWay * one.Magnitude() * other.Magnitude();
}

bool isWallAlong(const BRepAdaptor_Surface& face, const gp_Vec& up)
{
    switch (face.GetType()) {
    case GeomAbs_Plane: return std::abs(gp_Vec(face.Plane().Axis().Direction()).Dot(up)) <= sameWay;
    case GeomAbs_Cylinder: return runsAlong(face.Cylinder().Axis().Direction(), up);
    case GeomAbs_SurfaceOfExtrusion: return runsAlong(face.Direction(), up);
    default: return false;
    }
}

std::size_t edgesAround(const TopoDS_Face& face)
{
    std::size_t count = 0;
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        ++count;
    return count;
}

// Walls that go up from each of the foot's edges to a flat end, and nothing else.
std::optional<StandingBody> standingOn(const TopoDS_Face& foot, const std::vector<TopoDS_Face>& faces)
{
    // One wall for each edge, the foot and the end: a box has 4 + 2 faces, a cylinder 1 + 2.
    if (BRepAdaptor_Surface(foot).GetType() != GeomAbs_Plane || faces.size() != edgesAround(foot) + 2)
        return {};
    const SkinPoint below = middleOfFace(foot);
    const gp_Vec up = -below.normal;
    std::optional<gp_Vec> height;
    for (const TopoDS_Face& face : faces) {
        const BRepAdaptor_Surface surface(face);
        if (face.IsSame(foot) || isWallAlong(surface, up))
            continue;
        if (height || surface.GetType() != GeomAbs_Plane || edgesAround(face) != edgesAround(foot) ||
            !runsAlong(surface.Plane().Axis().Direction(), up))
            return {};
        // The plane's origin may lie anywhere on it, so only its part along up counts: with up (0,
        // 0, 1), an offset (30, 40, 5) gives (0, 0, 5).
        height = up * gp_Vec(below.point, surface.Plane().Location()).Dot(up);
    }
    return height && height->Dot(up) > samePlace ? std::optional(StandingBody{foot, *height}) : std::nullopt;
}
} // namespace

std::vector<StandingBody> waysToStand(const TopoDS_Shape& body)
{
    const std::vector<TopoDS_Face> faces = facesOf(body);
    std::vector<StandingBody> ways;
    for (const TopoDS_Face& face : faces)
        if (const std::optional<StandingBody> way = standingOn(face, faces))
            ways.push_back(*way);
    return ways;
}
} // namespace zr::kernel
