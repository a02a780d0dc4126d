/*
 * Hollows round pipes that meet in balls by building the other side of the wall anew from plain
 * spheres and cylinders. The constructor sorts the faces into balls, pipes and flat lids, and
 * refuses other kinds. From these narrowed() unites a resized sphere for each ball face and a
 * resized cylinder for each pipe face, and hollowFitting subtracts the smaller body from the
 * larger.
 */
#include "kernel/walls/fittings.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <BRepAdaptor_Surface.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepTools.hxx>
#include <gp_Cylinder.hxx>
#include <gp_Lin.hxx>
#include <gp_Sphere.hxx>
#include <Standard_DomainError.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

[[noreturn]] void refuse()
{
    throw Standard_DomainError("that is no fitting");
}

struct Ball {
    gp_Pnt middle;
    double radius;
};

// Tells endOf where a pipe stops; no shape is built from it.
struct Lid { // a flat end
    gp_Pnt place;
    gp_Vec outwards;
    bool isOpen;
};

class Fitting
{
public:
    Fitting(const TopoDS_Shape& body, const std::set<int>& openFaces)
    {
        const std::vector<TopoDS_Face> faces = facesOf(body);
        // The numbers in openFaces count in the order of facesOf, so the index has to follow it.
        for (int i = 0; i < std::ssize(faces); ++i) {
            const TopoDS_Face& face = faces[static_cast<std::size_t>(i)];
            const BRepAdaptor_Surface surface(face);
            const SkinPoint middle = middleOfFace(face);
            const bool isOpen = openFaces.contains(i);
            if (surface.GetType() == GeomAbs_Plane)
                m_lids.push_back({middle.point, middle.normal, isOpen});
            else if (isOpen)
                refuse();
            else if (surface.GetType() == GeomAbs_Sphere)
                m_balls.push_back({surface.Sphere().Location(), surface.Sphere().Radius()});
            else if (surface.GetType() == GeomAbs_Cylinder)
                m_pipes.push_back(face);
            else
                refuse();
            // The normal of a ball that bulges points away from its centre. back() is the ball of
            // this very face, added just above.
            if (surface.GetType() == GeomAbs_Sphere && // a dent
                gp_Vec(m_balls.back().middle, middle.point).Dot(middle.normal) < 0)
                refuse();
        }
        if (m_balls.empty() || m_pipes.size() < 2)
            refuse();
    }

    // All round narrower by that, below 0 wider, and as much shorter at closed ends.
    TopoDS_Shape narrowed(double by) const
    {
        TopoDS_Shape whole;
        const auto add = [&](const TopoDS_Shape& part) {
            whole = whole.IsNull() ? part : combined(Combination::Unite, whole, part);
        };
        for (const Ball& ball : m_balls)
            add(BRepPrimAPI_MakeSphere(ball.middle, radiusWithin(ball.radius, by)).Shape());
        for (const TopoDS_Face& pipe : m_pipes)
            add(narrowedPipe(pipe, by));
        return whole;
    }

private:
    static double radiusWithin(double radius, double by)
    {
        // Radius 10 narrowed by 2 gives 8, by -2 gives 12; radius 2 narrowed by 2 leaves nothing
        // and is refused.
        return radius - by > near ? radius - by : (refuse(), 0);
    }

    TopoDS_Shape narrowedPipe(const TopoDS_Face& face, double by) const
    {
        const gp_Cylinder round = BRepAdaptor_Surface(face).Cylinder();
        const SkinPoint middle = middleOfFace(face);
        const gp_Vec along(round.Axis().Direction());
        if (gp_Vec(round.Location(), middle.point).Dot(middle.normal) < 0) // a bore
            refuse();
        double u[2] = {}, v[2] = {};
        // On a cylinder v is the height along the axis from its location, the same measure that
        // endOf works in.
        BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
        // For a pipe that ends at height 50 and a wall of 2, a closed lid stops the bore at 48,
        // and an open one lets it run to 52, so that the cut passes through. For -2 they give 52
        // and 50: the outer body covers a closed end and is flush with an open one.
        const double start = endOf(round, v[0], -1, by), end = endOf(round, v[1], 1, by);
        if (end - start < near)
            refuse();
        return BRepPrimAPI_MakeCylinder(
                   gp_Ax2(round.Location().Translated(along * start), round.Axis().Direction()),
                   radiusWithin(round.Radius(), by), end - start)
            .Shape();
    }

    // Along the axis. A bore leaves an open end, and begins in the middle of the ball.
    double endOf(const gp_Cylinder& round, double place, double side, double by) const
    {
        const gp_Vec along(round.Axis().Direction());
        const auto heightOf = [&](const gp_Pnt& point) { return gp_Vec(round.Location(), point).Dot(along); };
        // The lid must lie at this height, face out on this side and have its middle within the
        // pipe's radius, which tells it from lids of parallel pipes.
        for (const Lid& lid : m_lids)
            if (std::fabs(heightOf(lid.place) - place) < near && lid.outwards.Dot(along) * side > 1 - near &&
                gp_Lin(round.Axis()).Distance(lid.place) < round.Radius())
                return place + side * (!lid.isOpen ? -by : by > 0 ? by : 0);
        // Without a lid the pipe has to run into a ball. Ball 10 and pipe 6 on one axis meet 8
        // from the centre, which is less than 10.
        const auto ball = std::ranges::find_if(m_balls, [&](const Ball& each) {
            return gp_Lin(round.Axis()).Distance(each.middle) + round.Radius() < each.radius + near &&
                   std::fabs(heightOf(each.middle) - place) < each.radius;
        });
        return ball == m_balls.end() ? (refuse(), 0) : heightOf(ball->middle);
    }

    std::vector<Ball> m_balls;
    std::vector<TopoDS_Face> m_pipes;
    std::vector<Lid> m_lids;
};
} // namespace

TopoDS_Shape hollowFitting(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness)
{
    const TopoDS_Shape other = Fitting(body, openFaces).narrowed(thickness);
    return thickness > 0 ? combined(Combination::Subtract, body, other)
                         : combined(Combination::Subtract, other, body);
}
} // namespace zr::kernel
