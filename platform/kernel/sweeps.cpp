#include "kernel/sweeps.h"

#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_GTransform.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepTools.hxx>
#include <cmath>
#include <GC_MakeArcOfCircle.hxx>
#include <GC_MakeSegment.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <gp_Ax3.hxx>
#include <gp_GTrsf.hxx>
#include <numbers>
#include <optional>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/curves3d.h"
#include "kernel/areas.h"
#include "kernel/booleans.h"
#include "kernel/checks.h"
#include "kernel/guarded.h"
#include "kernel/lofts.h"
#include "kernel/points.h"

namespace zr::kernel
{
static TopoDS_Wire onlyWire(const std::vector<TopoDS_Edge>& edges)
{
    const std::vector<TopoDS_Wire> wires = wiresOf(edges);
    if (wires.size() != 1)
        throw Standard_DomainError("the path has gaps");
    return wires.front();
}

TopoDS_Wire wireOf(const Curves& curves)
{
    return onlyWire(edgesOf(curves));
}

namespace
{
// --- The path ---

// Null: this piece of a spline, which has no knot within, is neither a line nor an arc.
Handle(Geom_TrimmedCurve) plainForm(const Geom_BSplineCurve& spline, double from, double to)
{
    constexpr int samples = 8;
    constexpr double near = 1e-8;
    const gp_Pnt start = spline.Value(from), end = spline.Value(to);
    if (start.Distance(end) < near)
        return nullptr;
    const GC_MakeArcOfCircle bent(start, spline.Value((from + to) / 2), end); // not done: in one line
    const GC_MakeSegment straight(start, end);
    const Handle(Geom_TrimmedCurve) plain = bent.IsDone() ? bent.Value() : straight.Value();
    for (int i = 1; i < samples; ++i) {
        const gp_Pnt place = spline.Value(from + (to - from) * i / samples);
        if (GeomAPI_ProjectPointOnCurve foot(place, plain);
            foot.NbPoints() == 0 || foot.LowerDistance() > near)
            return nullptr;
    }
    return plain;
}

// Lines and arcs that were joined to a spline, such as the middle of a pipe, lead to cylinders and bends:
// walls and roundings need these.
std::vector<TopoDS_Edge> plainPieces(const TopoDS_Edge& edge)
{
    double first = 0, last = 0;
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, first, last));
    if (spline.IsNull())
        return {edge};
    std::vector<TopoDS_Edge> pieces;
    double done = first;
    const auto addUntil = [&](double end) {
        if (done < end)
            pieces.push_back(BRepBuilderAPI_MakeEdge(spline, done, end).Edge());
    };
    for (int knot = 1; knot < spline->NbKnots(); ++knot) {
        const double from = spline->Knot(knot), to = spline->Knot(knot + 1);
        const Handle(Geom_TrimmedCurve) plain =
            from >= first && to <= last ? plainForm(*spline, from, to) : nullptr;
        if (plain.IsNull())
            continue;
        addUntil(from);
        pieces.push_back(BRepBuilderAPI_MakeEdge(plain).Edge());
        done = to;
    }
    addUntil(last);
    return pieces;
}

TopoDS_Wire pathOf(const Curves& curves)
{
    std::vector<TopoDS_Edge> pieces;
    for (const TopoDS_Edge& edge : edgesOf(curves))
        std::ranges::copy(plainPieces(edge), std::back_inserter(pieces));
    return onlyWire(pieces);
}

TopoDS_Shape transformed(const TopoDS_Shape& shape, const gp_Trsf& move)
{
    return BRepBuilderAPI_Transform(shape, move, true).Shape();
}

// Square to the path's beginning, with the base on the path.
TopoDS_Shape placed(const TopoDS_Shape& body, gp_Vec normal, const gp_Pnt& base,
                    const BRepAdaptor_CompCurve& path)
{
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    if (normal.Dot(along) < 0)
        normal.Reverse();
    gp_Trsf move;
    if (const double angle = normal.Angle(along); angle > 1e-9) {
        gp_Vec axis = normal.Crossed(along);
        if (axis.Magnitude() < 1e-9)
            axis = gp_Ax3(base, gp_Dir(normal)).XDirection();
        move.SetRotation(gp_Ax1(base, gp_Dir(axis)), angle);
    }
    gp_Trsf shift;
    shift.SetTranslation(base, start);
    return transformed(body, shift * move);
}

TopoDS_Shape placed(const Shape& area, const BRepAdaptor_CompCurve& path, const SweepWishes& wishes)
{
    constexpr double flat = 1e-6;
    const TopoDS_Shape body = bodyOf(area);
    const AreaProperties properties = areaOf(body);
    const gp_Vec normal = vectorOf(properties.normal);
    if (wishes.aligns)
        return placed(body, normal, pointOf(wishes.base ? *wishes.base : properties.centroid), path);
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    if (std::abs(normal.Dot(along)) < flat * along.Magnitude())
        throw Refusal(Zorv::eNothingThere);
    return body;
}

TopoDS_Shape straightBody(const TopoDS_Wire& path, const TopoDS_Wire& section, const SweepWishes& wishes,
                          bool isSolid)
{
    BRepOffsetAPI_MakePipeShell pipe(path);
    if (wishes.banks)
        pipe.SetMode(true); // as the path bends in space
    pipe.SetTransitionMode(BRepBuilderAPI_RightCorner);
    pipe.Add(section);
    pipe.Build();
    if (!pipe.IsDone() || (isSolid && !pipe.MakeSolid()))
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

// --- Sections that turn and grow along the path ---

struct Course { // at a place of the path; at a corner both directions
    gp_Pnt point;
    gp_Vec before, after;

    Course(const BRepAdaptor_CompCurve& path, double at)
    {
        constexpr double beside = 1e-6;
        gp_Pnt other;
        path.D1(std::max(at - beside, path.FirstParameter()), other, before);
        path.D1(std::min(at + beside, path.LastParameter()), other, after);
        point = path.Value(at);
    }
    double bend() const // 0 where it goes on smoothly
    {
        constexpr double least = 0.01;
        const double angle = before.Angle(after);
        return angle > least ? angle : 0;
    }
};

// Ends and corners of the path.
std::vector<double> cornersOf(const BRepAdaptor_CompCurve& path)
{
    const int pieces = path.NbIntervals(GeomAbs_C1);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_C1);
    std::vector<double> corners{ends(1)};
    for (int i = 2; i <= pieces; ++i)
        if (Course(path, ends(i)).bend() > 0)
            corners.push_back(ends(i));
    corners.push_back(ends(pieces + 1));
    return corners;
}

// Along its way until it lies in the plane that halves the corner: there both sides meet.
TopoDS_Wire mitred(const TopoDS_Wire& section, const Course& corner)
{
    const gp_XYZ way = corner.before.Normalized().XYZ(),
                 normal = (corner.before.Normalized() + corner.after.Normalized()).XYZ();
    const double share = way.Dot(normal);
    gp_Mat project;
    for (int row = 1; row <= 3; ++row)
        for (int column = 1; column <= 3; ++column)
            project.SetValue(row, column,
                             (row == column ? 1 : 0) - way.Coord(row) * normal.Coord(column) / share);
    const gp_XYZ at = corner.point.XYZ();
    return TopoDS::Wire(
        BRepBuilderAPI_GTransform(section, gp_GTrsf(project, at - project * at), true).Shape());
}

TopoDS_Wire narrowed(const TopoDS_Wire& section, double distance)
{
    if (distance == 0)
        return section;
    BRepOffsetAPI_MakeOffset offset(section, GeomAbs_Intersection);
    offset.Perform(-distance);
    const TopoDS_Shape result = offset.IsDone() ? offset.Shape() : TopoDS_Shape();
    if (result.IsNull() || result.ShapeType() != TopAbs_WIRE)
        throw Standard_DomainError("its sides meet before the path ends");
    return TopoDS::Wire(result);
}

class TurningSections
{
public:
    TurningSections(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
        : m_path(path), m_section(section), m_wishes(wishes), m_start(path, path.FirstParameter()),
          m_point(m_start.point), m_along(m_start.after)
    {
        for (TopExp_Explorer corner(section, TopAbs_VERTEX); corner.More(); corner.Next())
            m_width = std::max(m_width, BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).Distance(m_point));
    }

    // How far from a corner sections lean over those beside it.
    double reachAt(const Course& corner) const
    {
        return 1.1 * m_width * std::max(1., m_wishes.scale) * std::tan(corner.bend() / 2);
    }

    // The frame turns no more than the path does.
    TopoDS_Wire at(double place)
    {
        const Course course(m_path, place);
        follow(course.point, course.before);
        if (m_wishes.banks)
            bank(place);
        const double share =
            (place - m_path.FirstParameter()) / (m_path.LastParameter() - m_path.FirstParameter());
        const double inwards = std::tan(m_wishes.taper) *
                               (place - m_path.FirstParameter()); // the path is measured by its length
        gp_Trsf twist, growth;
        twist.SetRotation(gp_Ax1(m_start.point, gp_Dir(m_start.after)), m_wishes.twist * share);
        growth.SetScale(m_start.point, 1 + (m_wishes.scale - 1) * share);
        const TopoDS_Wire section =
            TopoDS::Wire(transformed(narrowed(m_section, inwards), m_frame * twist * growth));
        follow(course.point, course.after);
        return course.bend() > 0 ? mitred(section, course) : section;
    }

private:
    void follow(const gp_Pnt& point, const gp_Vec& along)
    {
        gp_Trsf turn, shift;
        if (const gp_Vec axis = m_along.Crossed(along); axis.Magnitude() > 1e-12)
            turn.SetRotation(gp_Ax1(m_point, gp_Dir(axis)), m_along.Angle(along));
        shift.SetTranslation(m_point, point);
        m_frame = shift * turn * m_frame;
        m_point = point;
        m_along = along;
    }

    // With the path's bend on the same side as at its start; where it runs straight, the frame stays.
    void bank(double place)
    {
        const auto start = bendAt(m_path.FirstParameter()), here = bendAt(place);
        if (start && here)
            m_frame.SetDisplacement(*start, *here);
    }

    std::optional<gp_Ax3> bendAt(double place) const
    {
        gp_Pnt point;
        gp_Vec along, change;
        m_path.D2(place, point, along, change);
        if (along.Crossed(change).Magnitude() < 1e-9 * along.SquareMagnitude())
            return {};
        return gp_Ax3(point, gp_Dir(along), gp_Dir(change));
    }

    const BRepAdaptor_CompCurve& m_path;
    const TopoDS_Wire m_section;
    const SweepWishes& m_wishes;
    const Course m_start;
    gp_Pnt m_point;
    gp_Vec m_along;
    gp_Trsf m_frame; // from the first section to the one before
    double m_width = 0;
};

TopoDS_Shape joined(const std::vector<TopoDS_Shape>& skins, const TopoDS_Wire& first, const TopoDS_Wire& last,
                    bool isSolid)
{
    if (!isSolid && skins.size() == 1)
        return skins.front();
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const TopoDS_Shape& skin : skins)
        sewing.Add(skin);
    for (const TopoDS_Wire& end : {first, last})
        if (isSolid)
            sewing.Add(BRepBuilderAPI_MakeFace(end, true).Face());
    sewing.Perform();
    if (!isSolid)
        return sewing.SewedShape();
    const TopExp_Explorer shell(sewing.SewedShape(), TopAbs_SHELL);
    if (!shell.More() || !BRep_Tool::IsClosed(shell.Current()))
        throw Standard_DomainError("the skin has gaps");
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(shell.Current()));
    BRepLib::OrientClosedSolid(solid);
    return solid;
}

// How far the path turns altogether, however often it winds.
double turnOf(const TopoDS_Wire& wire)
{
    constexpr int samples = 8; // of each piece of a spline
    const BRepAdaptor_CompCurve path(wire);
    const int pieces = path.NbIntervals(GeomAbs_CN);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_CN);
    double turn = 0;
    gp_Pnt point;
    gp_Vec before, after;
    path.D1(ends(1), point, before);
    for (int i = 1; i <= pieces; ++i)
        for (int k = 1; k <= samples; ++k, before = after) {
            path.D1(ends(i) + (ends(i + 1) - ends(i)) * k / samples, point, after);
            turn += before.Angle(after);
        }
    return turn;
}

// From corner to corner a skin of its own.
TopoDS_Shape turningBody(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                         const SweepWishes& wishes, bool isSolid)
{
    constexpr double eighth = std::numbers::pi / 4; // of a turn
    const double turn = std::abs(wishes.twist) + turnOf(path.Wire());
    const int steps = 12 + static_cast<int>(turn / eighth) * 2;
    const double step = (path.LastParameter() - path.FirstParameter()) / steps;
    const std::vector<double> corners = cornersOf(path);
    TurningSections sections(path, section, wishes);
    std::vector<TopoDS_Shape> skins;
    TopoDS_Wire last = section;
    for (std::size_t i = 1; i < corners.size(); ++i) {
        const double from = corners[i - 1] + sections.reachAt(Course(path, corners[i - 1])),
                     to = corners[i] - sections.reachAt(Course(path, corners[i]));
        if (from >= to)
            throw Standard_DomainError("the corners are too close together");
        std::vector<TopoDS_Wire> along{last};
        const int count = std::max(static_cast<int>((to - from) / step), 2);
        for (int part = from > corners[i - 1] ? 0 : 1; part <= count; ++part)
            if (const double at = from + (to - from) * part / count; at < corners[i])
                along.push_back(sections.at(at));
        along.push_back(last = sections.at(corners[i]));
        // Beside a corner the sides run straight; a smooth skin would swing out there.
        auto begin = along.begin(), end = along.end();
        const auto addSkin = [&](auto first, auto behind, bool isRuled) {
            BRepOffsetAPI_ThruSections skin(false, isRuled);
            skin.CheckCompatibility(wishes.taper != 0); // else each begins at the same corner already
            std::for_each(first, behind, [&](const TopoDS_Wire& wire) { skin.AddWire(wire); });
            skin.Build();
            if (!skin.IsDone())
                throw Standard_DomainError("no result");
            skins.push_back(skin.Shape());
        };
        if (from > corners[i - 1]) {
            addSkin(begin, begin + 2, true);
            ++begin;
        }
        if (to < corners[i]) {
            addSkin(end - 2, end, true);
            --end;
        }
        addSkin(begin, end, false);
    }
    return joined(skins, section, last, isSolid);
}

TopoDS_Shape bodyAlong(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                       const TopoDS_Wire& section, const SweepWishes& wishes, bool isSolid)
{
    if (wishes.twist == 0 && wishes.scale == 1 && wishes.taper == 0) {
        const TopoDS_Shape exact = straightBody(path, section, wishes, isSolid);
        const bool hasCorners =
            cornersOf(curve).size() > 2; // beside bends exact faces don't always meet there
        if (!hasCorners || isSound(exact))
            return exact;
    }
    return turningBody(curve, section, wishes, isSolid);
}
} // namespace

TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& wishes)
{
    const TopoDS_Wire line = pathOf(path);
    const BRepAdaptor_CompCurve curve(line, true); // by its length
    const TopoDS_Face face = facesOf(placed(area, curve, wishes)).front();
    const TopoDS_Wire outline = BRepTools::OuterWire(face);
    TopoDS_Shape body = bodyAlong(line, curve, outline, wishes, true);
    for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next())
        if (!loop.Current().IsSame(outline)) {
            const ShapeResult hollow =
                combine(Combination::Subtract, body,
                        bodyAlong(line, curve, TopoDS::Wire(loop.Current()), wishes, true));
            if (!hollow.shape)
                throw Standard_DomainError("no result");
            body = bodyOf(*hollow.shape);
        }
    return body;
}

// Closed flat lines are placed as areas are. Others stay where they are.
TopoDS_Shape sweepLine(const Curves& line, const Curves& path, const SweepWishes& wishes)
{
    const TopoDS_Wire way = pathOf(path);
    const BRepAdaptor_CompCurve curve(way, true);
    TopoDS_Wire section = wireOf(line);
    if (BRepBuilderAPI_MakeFace flat(section, true); wishes.aligns && flat.IsDone() && section.Closed()) {
        const AreaProperties properties = areaOf(flat.Shape());
        section = TopoDS::Wire(placed(section, vectorOf(properties.normal),
                                      pointOf(wishes.base ? *wishes.base : properties.centroid), curve));
    }
    return bodyAlong(way, curve, section, wishes, false);
}

TopoDS_Shape loft(const std::vector<SharedShape>& areas, const LoftWishes& wishes)
{
    const auto outlineOf = [](const SharedShape& area) {
        return BRepTools::OuterWire(facesOf(bodyOf(*area)).front());
    };
    if ((wishes.startTip || wishes.endTip) && (needsOwnSkin(wishes) || !wishes.path.empty()))
        throw Standard_DomainError("no such skin leads to a tip");
    std::vector<TopoDS_Wire> outlines;
    for (const SharedShape& area : areas)
        outlines.push_back(outlineOf(area));
    if (needsOwnSkin(wishes))
        return loftThrough(outlines, wishes, true);
    if (!wishes.path.empty()) {
        BRepOffsetAPI_MakePipeShell pipe(wireOf(wishes.path));
        for (const TopoDS_Wire& outline : outlines)
            pipe.Add(outline);
        pipe.Build();
        if (!pipe.IsDone() || !pipe.MakeSolid())
            throw Standard_DomainError("no result");
        return pipe.Shape();
    }
    return plainSkin(outlines, wishes, true);
}

TopoDS_Shape imprint(const Shape& solid, const Curves& curves)
{
    TopTools_ListOfShape bodies, tools;
    bodies.Append(bodyOf(solid));
    for (const TopoDS_Edge& edge : edgesOf(curves))
        tools.Append(edge);
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(bodies);
    splitter.SetTools(tools);
    splitter.SetNonDestructive(true);
    splitter.Build();
    if (splitter.HasErrors() || facesOf(splitter.Shape()).size() == facesOf(bodyOf(solid)).size())
        throw Standard_DomainError("nothing is parted");
    if (const TopExp_Explorer whole(splitter.Shape(), TopAbs_SOLID); whole.More())
        return whole.Current();
    TopoDS_Shell sheet;
    BRep_Builder builder;
    builder.MakeShell(sheet);
    for (const TopoDS_Face& face : facesOf(splitter.Shape()))
        builder.Add(sheet, face);
    return sheet;
}
} // namespace zr::kernel
