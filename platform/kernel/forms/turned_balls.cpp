/*
 * Rebuilds each spherical face that is a dome on the same ball with other axes, so that neither
 * pole nor seam lies in it. The borders stay and only the surface under them is new. A face is
 * left alone if it has no seam or pole, reaches too near the ball's equator as seen from its own
 * top, or can't be rebuilt as exactly one face. The replacements are gathered first and applied to
 * a copy of the body in one go.
 */
#include "kernel/forms/turned_balls.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepTools_ReShape.hxx>
#include <Geom_SphericalSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/forms/round_faces.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
bool hasSeamOrPole(const TopoDS_Face& face)
{
    std::size_t all = 0;
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
        ++all;
    return realEdgesOf(face).size() < all;
}

gp_Vec middleOf(const std::vector<TopoDS_Edge>& edges, const gp_Pnt& center)
{
    // The end of each edge is left out, as the next one, or the same one if it is closed, begins
    // there. For a full circle the four places lie a quarter turn apart, so their sideways parts
    // cancel and the sum points through the circle's middle.
    gp_Vec sum;
    for (const TopoDS_Edge& edge : edges) {
        const BRepAdaptor_Curve curve(edge);
        for (const double share : {0., 0.25, 0.5, 0.75})
            sum +=
                gp_Vec(center, curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), share)));
    }
    return sum;
}

// Null where the face is more than a dome.
TopoDS_Face turned(const TopoDS_Face& face)
{
    constexpr double lowest = 0.1; // of the radius, above the ball's middle
    const auto ball = Handle(Geom_SphericalSurface)::DownCast(BRep_Tool::Surface(face));
    if (ball.IsNull() || !hasSeamOrPole(face))
        return {};
    const std::vector<TopoDS_Edge> edges = realEdgesOf(face);
    if (edges.empty())
        return {};
    const gp_Pnt center = ball->Location();
    const gp_Vec up = middleOf(edges, center);
    // A border near a great circle gives no clear direction. Where the face's middle lies opposite
    // to the border, as on a ball that has lost only a cap, the face is more than a dome.
    if (up.Magnitude() < lowest * ball->Radius() || gp_Vec(center, middleOfFace(face).point).Dot(up) <= 0)
        return {};
    const gp_Dir top(up);
    // Nine places of each edge, both ends included, must lie at least a tenth of the radius above
    // the ball's middle.
    const bool isDome = std::ranges::all_of(edges, [&](const TopoDS_Edge& edge) {
        const BRepAdaptor_Curve curve(edge);
        constexpr int steps = 8;
        for (int i = 0; i <= steps; ++i)
            if (gp_Vec(center, curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(),
                                                     static_cast<double>(i) / steps)))
                    .Dot(top) < lowest * ball->Radius())
                return false;
        return true;
    });
    if (!isDome)
        return {};
    // The new pole is square to the top, so both poles lie at height 0, below any border let
    // through. The X direction, where the seam runs, points straight down.
    gp_Ax3 axes(center, gp_Ax3(center, top).XDirection(), top.Reversed()); // the seam lies opposite
    // Left-handed axes turn the surface's normal round, so the new ball keeps the handedness of
    // the old one.
    if (!ball->Position().Direct())
        axes.YReverse();
    const std::vector<TopoDS_Face> made =
        roundFaces(new Geom_SphericalSurface(axes, ball->Radius()), bordersOf(edges));
    return made.size() == 1 ? made.front() : TopoDS_Face();
}
} // namespace

TopoDS_Shape withTurnedBalls(const TopoDS_Shape& body)
{
    const TopoDS_Shape own = BRepBuilderAPI_Copy(body).Shape(); // edges learn where they lie on the new faces
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    bool isAnyTurned = false;
    for (TopExp_Explorer each(own, TopAbs_FACE); each.More(); each.Next()) {
        const TopoDS_Face face = TopoDS::Face(each.Current().Oriented(TopAbs_FORWARD));
        const TopoDS_Face other = turned(face);
        if (other.IsNull())
            continue;
        changes->Replace(face, other);
        isAnyTurned = true;
    }
    // Where nothing was turned the copy is dropped, so shapes taken from the body before still
    // belong to the result.
    return isAnyTurned ? changes->Apply(own) : body;
}
} // namespace zr::kernel
