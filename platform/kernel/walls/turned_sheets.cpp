/*
 * Rebuilds a sheet of revolution from its profile, so that moving or thickening it becomes a task
 * in one plane. The constructor gathers the line behind each face, turns these lines into a common
 * plane through the axis and joins them to one open wire, then proves by area that turning this
 * wire gives the sheet again. Both public functions build such an object for one call, offset its
 * wire through profileAt, and turn the result by the same angle. Whatever doesn't fit throws
 * Standard_DomainError, so no half-made shape is returned.
 */
#include "kernel/walls/turned_sheets.h"

#include <cmath>
#include <numbers>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <gp_Ax1.hxx>
#include <gp_Pln.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/turned_faces.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// One tolerance serves for lengths, for angles in radians and, multiplied by the area, for the
// comparison of areas.
constexpr double near = 1e-6, fullTurn = 2 * std::numbers::pi;

// As it doesn't return, profileAt may end in it without a value.
[[noreturn]] void refuse(const char* why)
{
    throw Standard_DomainError(why);
}

// All faces have one axis, and go round it equally far.
class TurnedSheet
{
public:
    explicit TurnedSheet(const TopoDS_Shape& sheet) : m_sheet(sheet), m_faces(facesOf(sheet))
    {
        m_axis = axisOfTurn(m_faces.front());
        std::vector<Turn> turns;
        for (const TopoDS_Face& face : m_faces)
            turns.push_back(turnOf(face, m_axis));
        m_angle = turns.front().angle;
        // The normal is square to the axis and to the start of the first turn, so the plane holds
        // both. startOfProfile gets that start back from it.
        m_plane = gp_Pln(m_axis.Location(), gp_Vec(m_axis.Direction()).Crossed(turns.front().start));
        TopTools_ListOfShape lines;
        for (const Turn& turn : turns) {
            // Signed angle about the axis from the first face's start to this one's. Faces that go
            // all round may begin anywhere, as their lines are turned back by it; those of a part
            // turn must begin together, or the sheet would have steps at its sides.
            const double aside = turns.front().start.AngleWithRef(turn.start, m_axis.Direction());
            if (std::fabs(turn.angle - m_angle) > near || (!isWhole() && std::fabs(aside) > near))
                refuse("its faces turn differently");
            gp_Trsf back;
            back.SetRotation(m_axis, -aside);
            lines.Append(turn.line.Moved(back));
        }
        BRepBuilderAPI_MakeWire profile;
        profile.Add(lines);
        // A closed profile, such as the circle of a torus, has no two ends for thickened to join.
        if (!profile.IsDone() || profile.Wire().Closed())
            refuse("its profile isn't one open line");
        m_profile = profile.Wire();
        if (!isFlat(m_profile))
            refuse("its ends stand askew");
        // The lines tell nothing of holes or trimmed borders. A sheet with a window has less skin
        // than its profile sweeps, and is found out here.
        const double area = skinOf(sheet);
        if (std::fabs(skinOf(turned(m_profile)) - area) > near * area)
            refuse("it was cut");
    }

    TopoDS_Shape moved(double distance) const
    {
        const TopoDS_Shape made = turned(profileAt(distance));
        // Which way the turned faces look depends on the direction of the wire, which the offset
        // may change. So the middles of both first faces are compared, and the result is flipped
        // where they disagree.
        const SkinPoint before = middleOfFace(m_faces.front()), now = middleOfFace(facesOf(made).front());
        return looksAway(now) == looksAway(before) ? made : made.Reversed();
    }

    TopoDS_Shape thickened(double thickness) const
    {
        const TopoDS_Wire other = profileAt(thickness);
        TopoDS_Vertex start, end, otherStart, otherEnd;
        TopExp::Vertices(m_profile, start, end);
        TopExp::Vertices(other, otherStart, otherEnd);
        const auto gap = [](const TopoDS_Vertex& from, const TopoDS_Vertex& to) {
            return BRep_Tool::Pnt(from).Distance(BRep_Tool::Pnt(to));
        };
        // The offset wire may run the other way. Joined without this swap, the two straight edges
        // would cross between the lines.
        if (gap(start, otherStart) > gap(start, otherEnd))
            std::swap(otherStart, otherEnd);
        TopTools_ListOfShape border;
        for (const TopoDS_Wire& each : {m_profile, other})
            for (TopExp_Explorer edge(each, TopAbs_EDGE); edge.More(); edge.Next())
                border.Append(edge.Current());
        border.Append(BRepBuilderAPI_MakeEdge(start, otherStart).Edge());
        border.Append(BRepBuilderAPI_MakeEdge(end, otherEnd).Edge());
        BRepBuilderAPI_MakeWire outline;
        outline.Add(border);
        TopoDS_Solid solid =
            TopoDS::Solid(turned(BRepBuilderAPI_MakeFace(m_plane, outline.Wire(), true).Face()));
        // Turning the area may leave the skin facing inwards; this makes the solid enclose a
        // finite space.
        BRepLib::OrientClosedSolid(solid);
        return solid;
    }

private:
    bool isWhole() const { return m_angle > fullTurn - near; }

    // Sections that are turned aslant to their path leave its plane.
    bool isFlat(const TopoDS_Wire& line) const
    {
        // Looks at 17 places on each edge, both ends included.
        constexpr int samples = 16;
        for (TopExp_Explorer edge(line, TopAbs_EDGE); edge.More(); edge.Next()) {
            const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
            for (int i = 0; i <= samples; ++i)
                if (m_plane.Distance(curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(),
                                                           double(i) / samples))) > near)
                    return false;
        }
        return true;
    }

    gp_Vec awayFromAxis(const gp_Pnt& place) const { return awayFrom(m_axis, place); }

    template <class Line> TopoDS_Shape turned(const Line& line) const
    {
        // A bool as third argument means to copy the line and go all round; a number there would
        // be the angle. The closed form leaves no two end sides that merely touch.
        return isWhole() ? BRepPrimAPI_MakeRevol(line, m_axis, true).Shape()
                         : BRepPrimAPI_MakeRevol(line, m_axis, m_angle, true).Shape();
    }

    // Seen from the axis.
    bool looksAway(const SkinPoint& skin) const { return awayFromAxis(skin.point) * skin.normal > 0; }

    // Finds the offset by a point it must pass through: the middle of the first face, moved along
    // its normal and turned into the plane of the profile.
    TopoDS_Wire profileAt(double distance) const
    {
        const SkinPoint middle = middleOfFace(m_faces.front());
        gp_Trsf intoPlane;
        intoPlane.SetRotation(m_axis,
                              -startOfProfile().AngleWithRef(awayFromAxis(middle.point), m_axis.Direction()));
        const gp_Pnt wanted = middle.point.Translated(middle.normal * distance).Transformed(intoPlane);
        BRepOffsetAPI_MakeOffset maker(BRepBuilderAPI_MakeFace(m_plane, m_profile, false),
                                       GeomAbs_Intersection, true);
        // The sign that means "along the normal" depends on how the wire runs, so both are tried.
        // On a cylinder of radius 10 that looks outwards, a distance of 2 wants radius 12; the
        // wrong side gives 8 and misses the point by 4. An offset that falls into several wires is
        // passed over.
        for (const double side : {distance, -distance}) {
            maker.Perform(side);
            if (!maker.IsDone() || maker.Shape().ShapeType() != TopAbs_WIRE)
                continue;
            const TopoDS_Wire moved = TopoDS::Wire(maker.Shape());
            const BRepExtrema_DistShapeShape off(BRepBuilderAPI_MakeVertex(wanted).Vertex(), moved);
            if (off.IsDone() && off.Value() < near && staysBeside(moved))
                return moved;
        }
        refuse("it bends too sharply");
    }

    gp_Vec startOfProfile() const { return gp_Vec(m_plane.Axis().Direction()).Crossed(m_axis.Direction()); }

    // It doesn't cross the axis. Where the sheet ends there, it does, too.
    bool staysBeside(const TopoDS_Wire& moved) const
    {
        // A negative product lies beyond the axis, where turning would make the sheet run through
        // itself.
        constexpr int samples = 16;
        const gp_Vec away = startOfProfile();
        for (TopExp_Explorer edge(moved, TopAbs_EDGE); edge.More(); edge.Next()) {
            const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
            for (int i = 0; i <= samples; ++i)
                if (awayFromAxis(curve.Value(
                        std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / samples))) *
                        away <
                    -near)
                    return false;
        }
        return endsAtAxis(m_profile) == endsAtAxis(moved);
    }

    // Counts 0, 1 or 2 ends. A dome has one at its top; were the moved line to stop short of the
    // axis, a hole would open there.
    int endsAtAxis(const TopoDS_Wire& line) const
    {
        TopoDS_Vertex start, end;
        TopExp::Vertices(line, start, end);
        const auto isAtAxis = [&](const TopoDS_Vertex& corner) {
            return awayFromAxis(BRep_Tool::Pnt(corner)).Magnitude() < near;
        };
        return isAtAxis(start) + isAtAxis(end);
    }

    const TopoDS_Shape m_sheet;
    const std::vector<TopoDS_Face> m_faces;
    gp_Ax1 m_axis;
    gp_Pln m_plane; // of the profile, where the turn begins
    double m_angle = 0;
    TopoDS_Wire m_profile;
};
} // namespace

TopoDS_Shape moveTurned(const TopoDS_Shape& sheet, double distance)
{
    return TurnedSheet(sheet).moved(distance);
}

TopoDS_Shape thickenTurned(const TopoDS_Shape& sheet, double thickness)
{
    return TurnedSheet(sheet).thickened(thickness);
}
} // namespace zr::kernel
