/*
 * Turns round surfaces about their own axis where a face touches or crosses the seam, so that the
 * seam comes to lie opposite the face. The constructor looks for a first such face and only then
 * has BRepTools_Modifier rebuild the body, with SeamTurn telling it what to replace. Surfaces and
 * the curves in their parameters change together, while points and edges in space stay put.
 * Afterwards now() leads from a part of the old body to the new one.
 */
#include "kernel/turned_seams.h"

#include <cmath>
#include <numbers>

#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <gp_Ax3.hxx>
#include <Standard_NoSuchObject.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

namespace zr::kernel
{
namespace
{
constexpr double pi = std::numbers::pi;

// What the parameters of a face grow by. 0: it has no seam, runs all round, or lies aside of it.
double turnOf(const TopoDS_Face& face)
{
    constexpr double near = 1e-3;
    const auto surface = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face));
    if (surface.IsNull() || surface->IsKind(STANDARD_TYPE(Geom_Plane)))
        return 0;
    double first = 0, last = 0, low = 0, high = 0;
    BRepTools::UVBounds(face, first, last, low, high);
    // Within 0 and a full turn, with some room at both ends, the seam isn't touched.
    const bool isAside = first > near && last < 2 * pi - near;
    // Brings the middle of the face to pi, farthest from the seam. A face from -0.5 to 1.5 is
    // turned by 2.64 and then runs from 2.14 to 4.14.
    return isAside || last - first > 2 * pi - near ? 0 : pi - (first + last) / 2;
}

class SeamTurn final : public BRepTools_Modification
{
public:
    bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                    double& tolerance, bool& turnsWires, bool& turnsFace) override
    {
        const double turn = turnOf(face);
        if (turn == 0)
            return false;
        // A copy, as other faces may share the surface.
        surface = Handle(Geom_Surface)::DownCast(BRep_Tool::Surface(face)->Copy());
        const auto round = Handle(Geom_ElementarySurface)::DownCast(surface);
        const gp_Ax3 before = round->Position();
        // The X axis goes back by the turn, so that each point keeps its place and its U grows by
        // just that much.
        gp_Ax3 axes(before.Location(), before.Direction(),
                    gp_Dir(gp_Vec(before.XDirection()) * std::cos(turn) -
                           gp_Vec(before.YDirection()) * std::sin(turn)));
        // The constructor of gp_Ax3 makes right-handed axes; on left-handed ones U would otherwise
        // run the wrong way.
        if (!before.Direct())
            axes.YReverse();
        round->SetPosition(axes);
        // BRep_Tool::Surface has already applied the location of the face, which would count twice
        // if kept.
        location = TopLoc_Location();
        tolerance = BRep_Tool::Tolerance(face);
        turnsWires = turnsFace = false;
        return true;
    }
    bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                    Handle(Geom2d_Curve) & curve, double& tolerance) override
    {
        const double turn = turnOf(face);
        if (turn == 0)
            return false;
        double first = 0, last = 0;
        curve = Handle(Geom2d_Curve)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last)->Copy());
        // The same turn as in NewSurface, since both ask turnOf() about the old face. If only one
        // of them moved, the edge would no longer lie on its curve in space.
        curve->Translate(gp_Vec2d(turn, 0));
        tolerance = BRep_Tool::Tolerance(edge);
        return true;
    }
    bool NewCurve(const TopoDS_Edge&, Handle(Geom_Curve) &, TopLoc_Location&, double&) override
    {
        return false;
    }
    bool NewPoint(const TopoDS_Vertex&, gp_Pnt&, double&) override { return false; }
    bool NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, double&, double&) override { return false; }
    GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Face& other,
                             const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override
    {
        return BRep_Tool::Continuity(edge, face, other);
    }
};
} // namespace

TurnedSeams::TurnedSeams(const TopoDS_Shape& body) : m_body(body)
{
    // One face is enough to start, as the modifier goes through the whole body itself. Without
    // one, m_change stays empty and the body is kept as it is.
    for (TopExp_Explorer face(body, TopAbs_FACE); face.More() && !m_change; face.Next())
        if (turnOf(TopoDS::Face(face.Current())) != 0)
            m_change = std::make_unique<BRepTools_Modifier>(body, new SeamTurn);
    if (m_change)
        m_body = m_change->ModifiedShape(body);
}

TopoDS_Shape TurnedSeams::now(const TopoDS_Shape& part) const
{
    try {
        return m_change ? m_change->ModifiedShape(part) : part;
    } catch (const Standard_NoSuchObject&) {
        // The modifier knows only parts of the body it was given; others are handed back
        // unchanged.
        return part;
    }
}
} // namespace zr::kernel
