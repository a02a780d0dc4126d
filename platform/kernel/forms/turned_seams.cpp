/*
 * Gives round faces new parameters without moving anything in space, so that surfaces that meet
 * agree in axis and sense and the seam lies away from the face. The constructor runs up to three
 * kinds of change, each on the body that the former left: the turns of rings, a common handedness,
 * then the seams. Each change is told to Journal, applied to m_body and kept in m_changes. With
 * these, now() follows a part of the given body through to the present one.
 */
#include "kernel/forms/turned_seams.h"

#include <cmath>
#include <memory>
#include <numbers>

#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <gp_Ax3.hxx>
#include <gp_Lin.hxx>
#include <ShapeCustom_DirectModification.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/journal.h"
#include "kernel/forms/points.h"
#include "kernel/forms/rings_in_line.h"
#include "kernel/forms/surface_change.h"

namespace zr::kernel
{
namespace
{
constexpr double pi = std::numbers::pi;

// How a face gets its new parameters.
struct Turn {
    double growth = 0;   // of those round the axis. 0: there is no seam, or the face runs all round, or
                         // lies aside of it
    bool isOver = false; // the axis looks the other way then, and both count backwards
    bool changesNothing() const { return growth == 0 && !isOver; }
};
Turn turnOf(const TopoDS_Face& face)
{
    constexpr double near = 1e-3;
    const auto surface = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face));
    if (surface.IsNull() || surface->IsKind(STANDARD_TYPE(Geom_Plane)))
        return {};
    double first = 0, last = 0, low = 0, high = 0;
    BRepTools::UVBounds(face, first, last, low, high);
    // A face that runs all round has no free side to which the seam could go.
    if (last - first > 2 * pi - near)
        return {};
    const double middle = (first + last) / 2;
    // Mirrored, u becomes growth - u: a face from 1 to 2 gets a growth of 4.64 and lies from 2.64
    // to 3.64. Only cylinders are turned over, since a cone widens along its axis and would become
    // another one.
    if (surface->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)) && !looksUp(surface->Axis().Direction()))
        return {pi + middle, true};
    const bool isAside = first > near && last < 2 * pi - near;
    return {isAside ? 0 : pi - middle};
}

// Of the same kind and about the same axis, but each from another place on.
bool beginElsewhere(const TopoDS_Face& face, const TopoDS_Face& other)
{
    constexpr double near = 1e-6;
    const auto a = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face)),
               b = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(other));
    if (a.IsNull() || b.IsNull() || a->DynamicType() != b->DynamicType())
        return false;
    // Parallel includes opposite directions. The axes must be one line, but the positions along it
    // may differ. Equal X and Y directions mean that the parameters round the axis already agree.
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
    // The same edge lies at u = 0 on one face and at 2 pi on the other. Together they must leave a
    // gap, for only there is a place for the seam.
    return std::fabs(std::fabs(placeOn(face) - placeOn(other)) - 2 * pi) < near &&
           widthOf(face) + widthOf(other) < 2 * pi - near; // else both go on all round
}

// Where two faces meet.
template <class Work> void forEachBorder(const TopoDS_Shape& body, const Work& work)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    for (int i = 1; i <= facesOfEdge.Extent(); ++i)
        if (facesOfEdge(i).Extent() == 2)
            work(TopoDS::Edge(facesOfEdge.FindKey(i)), TopoDS::Face(facesOfEdge(i).First()),
                 TopoDS::Face(facesOfEdge(i).Last()));
}

bool haveOppositeTurns(const TopoDS_Shape& body)
{
    const auto isDirect = [](const TopoDS_Face& face) {
        return Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face))->Position().Direct();
    };
    bool areOpposite = false;
    forEachBorder(body, [&](const TopoDS_Edge&, const TopoDS_Face& face, const TopoDS_Face& other) {
        // beginElsewhere comes first because it is false for surfaces that aren't elementary, for
        // which isDirect would follow a null handle.
        areOpposite |= beginElsewhere(face, other) && isDirect(face) != isDirect(other);
    });
    return areOpposite;
}

TopTools_MapOfShape facesToTurn(const TopoDS_Shape& body)
{
    TopTools_MapOfShape faces;
    forEachBorder(body, [&](const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Face& other) {
        // Both faces of a border are looked at, but one whose seam is well aside already stays as
        // it is.
        if (beginElsewhere(face, other) || meetAtSeam(edge, face, other))
            for (const TopoDS_Face& each : {face, other})
                if (!turnOf(each).changesNothing())
                    faces.Add(each);
    });
    return faces;
}

// Turns the surface and the flat curves of the chosen faces by the same amount, so that each edge
// keeps its place in space. Both overrides ask turnOf for the same untouched face and so get the
// same answer. False means that the face or curve stays.
class SeamTurn final : public SurfaceChange
{
public:
    explicit SeamTurn(const TopTools_MapOfShape& faces) : m_faces(faces) {}

    bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                    double& tolerance, bool& turnsWires, bool& turnsFace) override
    {
        if (!m_faces.Contains(face))
            return false;
        const Turn turn = turnOf(face);
        // A copy, because SetPosition below would otherwise change the surface of the old face.
        surface = Handle(Geom_Surface)::DownCast(BRep_Tool::Surface(face)->Copy());
        const auto round = Handle(Geom_ElementarySurface)::DownCast(surface);
        const gp_Ax3 before = round->Position();
        const double sense = turn.isOver ? -1 : 1;
        // Turning the X direction back by growth makes every u larger by growth. When turned over,
        // X goes to the old angle growth and the axis is reversed, so u becomes growth - u and v
        // becomes -v.
        gp_Ax3 axes(before.Location(), before.Direction().XYZ() * sense,
                    gp_Dir(gp_Vec(before.XDirection()) * std::cos(turn.growth) -
                           gp_Vec(before.YDirection()) * (sense * std::sin(turn.growth))));
        // gp_Ax3 is right-handed when built like this, so a left-handed one has to be restored or
        // the u's would run the wrong way.
        if (!before.Direct())
            axes.YReverse();
        round->SetPosition(axes);
        // BRep_Tool::Surface has already put the face's location into the surface; keeping it
        // would apply it twice.
        location = TopLoc_Location();
        tolerance = BRep_Tool::Tolerance(face);
        // Turning over reverses u and v alike, so the normal keeps its side and neither wires nor
        // face need turning.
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
        const Turn turn = turnOf(face);
        // Mirroring at the point growth / 2 takes u to growth - u and v to -v, just as the new
        // axes do.
        if (turn.isOver)
            curve->Mirror(gp_Pnt2d(turn.growth / 2, 0));
        else
            curve->Translate(gp_Vec2d(turn.growth, 0));
        tolerance = BRep_Tool::Tolerance(edge);
        return true;
    }

private:
    const TopTools_MapOfShape m_faces;
};
} // namespace

TurnedSeams::TurnedSeams(const TopoDS_Shape& body) : m_body(body)
{
    for (const Handle(BRepTools_ReShape) & turn : turnsOfRings(body))
        change([turn](const TopoDS_Shape& part) { return turn->Apply(part); });
    if (haveOppositeTurns(m_body))
        modify(new ShapeCustom_DirectModification);
    // Looked for in m_body as it is now, since the map finds faces by identity and those of an
    // earlier body would not be found.
    if (const TopTools_MapOfShape faces = facesToTurn(m_body); !faces.IsEmpty())
        modify(new SeamTurn(faces));
}

void TurnedSeams::change(const Change& change)
{
    // Told before m_body is replaced, so that Journal gets the body to which the change applies.
    Journal::tell(m_body, change);
    m_body = change(m_body);
    m_changes.push_back(change);
}

void TurnedSeams::modify(const Handle(BRepTools_Modification) & modification)
{
    // The modifier does its work here, on m_body; later calls only look up what became of a part.
    // It is shared because the function kept in m_changes needs it after this method has ended.
    const auto modifier = std::make_shared<BRepTools_Modifier>(m_body, modification);
    change([modifier](const TopoDS_Shape& part) { return modifier->ModifiedShape(part); });
}

TopoDS_Shape TurnedSeams::now(const TopoDS_Shape& part) const
{
    TopoDS_Shape now = part;
    // In the order in which they were made, since each change knows only the shapes that the one
    // before it left. The part must therefore come from the body given to the constructor.
    for (const Change& change : m_changes)
        now = change(now);
    return now;
}
} // namespace zr::kernel
