#include "kernel/forms/turned_seams.h"

#include <cmath>
#include <numbers>

#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <gp_Ax3.hxx>
#include <gp_Lin.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/surface_change.h"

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
    const bool isAside = first > near && last < 2 * pi - near;
    return isAside || last - first > 2 * pi - near ? 0 : pi - (first + last) / 2;
}

// Of the same kind and about the same axis, but each from another place on.
bool beginElsewhere(const TopoDS_Face& face, const TopoDS_Face& other)
{
    constexpr double near = 1e-6;
    const auto a = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face)),
               b = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(other));
    if (a.IsNull() || b.IsNull() || a->DynamicType() != b->DynamicType())
        return false;
    const gp_Ax3 &one = a->Position(), &two = b->Position();
    return one.Direction().IsParallel(two.Direction(), near) &&
           gp_Lin(one.Axis()).Distance(two.Location()) < near &&
           !(one.XDirection().IsEqual(two.XDirection(), near) &&
             one.YDirection().IsEqual(two.YDirection(), near));
}

// One face was cut along its seam, as that round the mouth of a branch.
bool meetAtSeam(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Face& other)
{
    constexpr double near = 1e-6;
    const auto placeOn = [&](const TopoDS_Face& own) {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, own, first, last);
        return line.IsNull() ? 0 : line->Value((first + last) / 2).X();
    };
    const auto widthOf = [](const TopoDS_Face& own) {
        double first = 0, last = 0, low = 0, high = 0;
        BRepTools::UVBounds(own, first, last, low, high);
        return last - first;
    };
    return std::fabs(std::fabs(placeOn(face) - placeOn(other)) - 2 * pi) < near &&
           widthOf(face) + widthOf(other) < 2 * pi - near; // else both go on all round
}

TopTools_MapOfShape facesToTurn(const TopoDS_Shape& body)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    TopTools_MapOfShape faces;
    for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
        const TopTools_ListOfShape& both = facesOfEdge(i);
        if (both.Extent() != 2)
            continue;
        const TopoDS_Face &face = TopoDS::Face(both.First()), &other = TopoDS::Face(both.Last());
        if (beginElsewhere(face, other) || meetAtSeam(TopoDS::Edge(facesOfEdge.FindKey(i)), face, other))
            for (const TopoDS_Shape& each : both)
                if (turnOf(TopoDS::Face(each)) != 0)
                    faces.Add(each);
    }
    return faces;
}

class SeamTurn final : public SurfaceChange
{
public:
    explicit SeamTurn(const TopTools_MapOfShape& faces) : m_faces(faces) {}

    bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                    double& tolerance, bool& turnsWires, bool& turnsFace) override
    {
        if (!m_faces.Contains(face))
            return false;
        const double turn = turnOf(face);
        surface = Handle(Geom_Surface)::DownCast(BRep_Tool::Surface(face)->Copy());
        const auto round = Handle(Geom_ElementarySurface)::DownCast(surface);
        const gp_Ax3 before = round->Position();
        gp_Ax3 axes(before.Location(), before.Direction(),
                    gp_Dir(gp_Vec(before.XDirection()) * std::cos(turn) -
                           gp_Vec(before.YDirection()) * std::sin(turn)));
        if (!before.Direct())
            axes.YReverse();
        round->SetPosition(axes);
        location = TopLoc_Location();
        tolerance = BRep_Tool::Tolerance(face);
        turnsWires = turnsFace = false;
        return true;
    }
    bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                    Handle(Geom2d_Curve) & curve, double& tolerance) override
    {
        if (!m_faces.Contains(face))
            return false;
        double first = 0, last = 0;
        curve = Handle(Geom2d_Curve)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last)->Copy());
        curve->Translate(gp_Vec2d(turnOf(face), 0));
        tolerance = BRep_Tool::Tolerance(edge);
        return true;
    }

private:
    const TopTools_MapOfShape m_faces;
};
} // namespace

TurnedSeams::TurnedSeams(const TopoDS_Shape& body) : m_body(body)
{
    if (const TopTools_MapOfShape faces = facesToTurn(body); !faces.IsEmpty())
        m_change = std::make_unique<BRepTools_Modifier>(body, new SeamTurn(faces));
    if (m_change)
        m_body = m_change->ModifiedShape(body);
}

TopoDS_Shape TurnedSeams::now(const TopoDS_Shape& part) const
{
    return m_change ? m_change->ModifiedShape(part) : part;
}
} // namespace zr::kernel
