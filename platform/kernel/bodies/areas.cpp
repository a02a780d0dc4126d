#include "kernel/bodies/areas.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <ranges>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Curve.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_HSequenceOfShape.hxx>

#include "geometry/area.h"
#include "geometry/composite.h"
#include "geometry/corner_loops.h"
#include "geometry/corners.h"
#include "geometry/fronts.h"
#include "geometry/intersect.h"
#include "geometry/matrices.h"
#include "geometry/nurbs.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/leaning_outlines.h"
#include "kernel/edits/edits.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double fullTurn = 2 * std::numbers::pi;

// Null: it is none, or its second radius is the longer one, which the kernel doesn't take.
const ZrGeEllipArc3d* asEllipse(const ZrGeCurve3d& curve)
{
    const auto* const ellipse =
        curve.type() == ZrGe::kEllipArc3d ? static_cast<const ZrGeEllipArc3d*>(&curve) : nullptr;
    return ellipse && ellipse->majorRadius() >= ellipse->minorRadius() ? ellipse : nullptr;
}

// As the tables write a curve; a spline takes what has no form of its own.
Form formOf(const ZrGeCurve3d& curve)
{
    Form form;
    const auto add = [&](const auto& triple) {
        form.numbers.insert(form.numbers.end(), {triple.x, triple.y, triple.z});
    };
    if (curve.type() == ZrGe::kCircArc3d) {
        const auto& arc = static_cast<const ZrGeCircArc3d&>(curve);
        form.kind = Form::Circle;
        add(arc.center());
        add(arc.normal());
        add(arc.refVec());
        form.numbers.push_back(arc.radius());
        return form;
    }
    if (const ZrGeEllipArc3d* const ellipse = asEllipse(curve)) {
        form.kind = Form::Ellipse;
        add(ellipse->center());
        add(ellipse->normal());
        add(ellipse->majorAxis());
        form.numbers.insert(form.numbers.end(), {ellipse->majorRadius(), ellipse->minorRadius()});
        return form;
    }
    const ZrGeNurbCurve3d spline = ZrGeNurbCurve3d::fromCurve(curve);
    form.kind = Form::Spline;
    form.numbers = {static_cast<double>(spline.degree()), spline.isRational() ? 1.0 : 0.0,
                    static_cast<double>(spline.points().size())};
    const std::vector<double>& knots = spline.knots().values();
    form.numbers.insert(form.numbers.end(), knots.begin(), knots.end());
    for (const ZrGePoint3d& point : spline.points())
        add(point);
    form.numbers.insert(form.numbers.end(), spline.weights().begin(), spline.weights().end());
    return form;
}

// Holds all of the body that lies on the side to which the normal points. The kernel cuts worse with half of
// space.
TopoDS_Shape blockBefore(const ZrGePlane& plane, const TopoDS_Shape& body)
{
    const ZrDbExtents box = boxOf(body);
    const ZrGePoint3d middle = box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
    const double reach = (box.maxPoint() - box.minPoint()).length() * 1.1;
    const ZrGeVector3d normal = plane.normal();
    const gp_Ax2 axes(pointOf(middle - normal * plane.signedDistanceTo(middle)), directionOf(normal));
    const gp_Pnt corner =
        axes.Location().Translated((gp_Vec(axes.XDirection()) + gp_Vec(axes.YDirection())) * -reach);
    return BRepPrimAPI_MakeBox(gp_Ax2(corner, axes.Direction(), axes.XDirection()), 2 * reach, 2 * reach,
                               reach)
        .Solid();
}

// How far the body reaches before and behind the plane.
void reachOf(const TopoDS_Shape& body, const ZrGePlane& plane, double& behind, double& before)
{
    gp_Trsf toPlane;
    toPlane.SetTransformation(gp_Ax3(pointOf(plane.pointOnPlane()), directionOf(plane.normal())));
    const ZrDbExtents box = boxOf(body.Moved(toPlane));
    behind = std::min(0.0, box.minPoint().z);
    before = std::max(0.0, box.maxPoint().z);
}

// Without the rest of the curve: its corners would count for the faces that are made of the piece, and so
// would knots that only say that there might be one.
Handle(Geom_BSplineCurve) pieceOf(const Handle(Geom_BSplineCurve) & spline, double from, double to)
{
    constexpr double allowed = 1e-7;
    const Handle(Geom_BSplineCurve) piece = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
    if (from > spline->FirstParameter() || to < spline->LastParameter())
        piece->Segment(from, to);
    for (int knot = piece->NbKnots() - 1; knot > 1; --knot)
        for (int least = 1; least < piece->Degree() && piece->Multiplicity(knot) >= piece->Degree(); ++least)
            piece->RemoveKnot(knot, least, allowed);
    return piece;
}

// Where curves were joined, the parameter may run a hundred times as fast behind a knot as before it: there
// the kernel misses what crosses. The shape doesn't depend on how long a span is between two such knots.
void evenSpeed(const Handle(Geom_BSplineCurve) & spline)
{
    TColStd_Array1OfReal knots = spline->Knots();
    double scale = 1;
    for (int knot = 2; knot <= spline->NbKnots(); ++knot) {
        knots(knot) = knots(knot - 1) + (spline->Knot(knot) - spline->Knot(knot - 1)) * scale;
        if (knot == spline->NbKnots() || spline->Multiplicity(knot) < spline->Degree())
            continue;
        const double here = spline->Knot(knot), before = spline->LocalDN(here, knot - 1, knot, 1).Magnitude(),
                     behind = spline->LocalDN(here, knot, knot + 1, 1).Magnitude();
        if (before > 0 && behind > 0)
            scale *= behind / before;
    }
    spline->SetKnots(knots);
}

// Lines that were joined with a spline: its faces are flat there.
bool isStraight(const Geom_BSplineCurve& piece)
{
    constexpr double near = 1e-9; // of its length
    const gp_Pnt start = piece.StartPoint();
    const gp_Vec way(start, piece.EndPoint());
    const double length = way.Magnitude();
    double reached = 0;
    for (int i = 1; i <= piece.NbPoles(); ++i) {
        const gp_Vec there(start, piece.Pole(i));
        const double along = length > 0 ? there * way / length : -1;
        if (along < reached - near * length || there.CrossMagnitude(way) > near * length * length)
            return false;
        reached = along;
    }
    return true;
}

// The kernel takes an edge for smooth: one that has corners becomes several.
void addPieces(const Handle(Geom_BSplineCurve) & spline, std::vector<TopoDS_Edge>& edges)
{
    evenSpeed(spline);
    constexpr double smooth = 1e-6; // radians
    double from = spline->FirstParameter();
    for (int knot = 2; knot <= spline->NbKnots(); ++knot) {
        const double here = spline->Knot(knot);
        if (knot < spline->NbKnots()) {
            const bool mayBend = spline->Multiplicity(knot) >= spline->Degree();
            if (!mayBend ||
                spline->LocalDN(here, knot - 1, knot, 1).Angle(spline->LocalDN(here, knot, knot + 1, 1)) <
                    smooth)
                continue;
        }
        const Handle(Geom_BSplineCurve) piece = pieceOf(spline, from, here);
        edges.push_back(isStraight(*piece)
                            ? BRepBuilderAPI_MakeEdge(piece->StartPoint(), piece->EndPoint()).Edge()
                            : BRepBuilderAPI_MakeEdge(piece).Edge());
        from = here;
    }
}

// A piece of an arc may lie beyond a full turn where the arc is cut: what such a piece is turned to can't be
// cut any more. So its angles begin at 0.
ZrGeCircArc3d fromZero(const ZrGeCircArc3d& arc)
{
    return {arc.center(),
            arc.normal(),
            (arc.startPoint() - arc.center()).normal(),
            arc.radius(),
            0,
            std::min(arc.interval().length(), fullTurn)};
}

// The kernel makes no edge where two of its points lie at one place, as a double click leaves them.
bool hasDoubledPoint(const ZrGeCurve3d& curve)
{
    const auto* const polyline = dynamic_cast<const ZrGePolyline3d*>(&curve);
    for (int i = 1; polyline && i < polyline->numFitPoints(); ++i)
        if (polyline->fitPointAt(i).isEqualTo(polyline->fitPointAt(i - 1)))
            return true;
    return false;
}

// Edges for the curve; a composite one gives one for each piece.
void addEdge(const ZrGeCurve3d& curve, std::vector<TopoDS_Edge>& edges)
{
    if (hasDoubledPoint(curve)) {
        for (const auto& piece : piecesOf(curve))
            addEdge(*piece, edges);
        return;
    }
    if (curve.type() == ZrGe::kCompositeCrv3d) {
        const auto& all = static_cast<const ZrGeCompositeCurve3d&>(curve);
        for (int i = 0; i < all.numCurves(); ++i)
            addEdge(all.curveAt(i), edges);
        return;
    }
    const gp_Pnt start = pointOf(curve.startPoint()), end = pointOf(curve.endPoint());
    if (curve.type() == ZrGe::kLineSeg3d) {
        if (start.Distance(end) > 1e-7)
            edges.push_back(BRepBuilderAPI_MakeEdge(start, end).Edge());
        return;
    }
    const ZrGeInterval range = curve.interval();
    if (curve.type() == ZrGe::kCircArc3d && (range.lowerBound() < 0 || range.upperBound() > fullTurn))
        return addEdge(fromZero(static_cast<const ZrGeCircArc3d&>(curve)), edges);
    const Handle(Geom_Curve) shape = curveOf(formOf(curve));
    if (curve.type() == ZrGe::kCircArc3d)
        edges.push_back(BRepBuilderAPI_MakeEdge(shape, range.lowerBound(), range.upperBound()).Edge());
    else if (const ZrGeEllipArc3d* const ellipse = asEllipse(curve))
        edges.push_back(BRepBuilderAPI_MakeEdge(shape, ellipse->startAng(), ellipse->endAng()).Edge());
    else
        addPieces(Handle(Geom_BSplineCurve)::DownCast(shape), edges);
}

} // namespace

std::vector<TopoDS_Edge> edgesOf(const Curves& curves)
{
    std::vector<TopoDS_Edge> edges;
    for (const ZrGeCurve3d* const curve : curves)
        addEdge(*curve, edges);
    return edges;
}

// Far from the origin coordinates have fewer digits, and the ends of arcs are worked out.
static double gapAmong(const std::vector<TopoDS_Edge>& edges)
{
    constexpr double usual = 1e-6;
    double farthest = 0;
    for (const TopoDS_Edge& edge : edges)
        for (const TopoDS_Shape& end : {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)}) {
            const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(end));
            farthest = std::max({farthest, std::abs(place.X()), std::abs(place.Y()), std::abs(place.Z())});
        }
    return std::max(usual, ZrGeContext::gTol.computed(farthest));
}

std::vector<TopoDS_Wire> wiresOf(const std::vector<TopoDS_Edge>& edges, double least)
{
    const double gap = std::max(least, gapAmong(edges));
    Handle(TopTools_HSequenceOfShape) loose = new TopTools_HSequenceOfShape,
                                      joined = new TopTools_HSequenceOfShape;
    for (const TopoDS_Edge& edge : edges)
        loose->Append(edge);
    ShapeAnalysis_FreeBounds::ConnectEdgesToWires(loose, gap, false, joined);
    std::vector<TopoDS_Wire> wires;
    for (const TopoDS_Shape& wire : *joined)
        wires.push_back(TopoDS::Wire(wire));
    return wires;
}

namespace
{
// The kernel compares each edge with each other one. In long outlines that go round in their order it
// needn't.
bool goesRoundWithoutCrossing(const Curves& curves, double gap)
{
    constexpr std::size_t few = 100;
    if (curves.size() < few)
        return false;
    ZrGeCompositeCurve3d outline;
    ZrGePoint3d end = curves.back()->endPoint();
    for (const ZrGeCurve3d* const curve : curves) {
        if (curve->startPoint().distanceTo(end) > gap)
            return false;
        end = curve->endPoint();
        outline.append(std::unique_ptr<ZrGeCurve3d>(curve->copy()));
    }
    return selfCrossings(outline).empty();
}

// At a sharp tip, edges whose ends are off by a hair cross some way before it.
void widenTips(const TopoDS_Wire& loop, double gap)
{
    constexpr double sharpest = 1e-3; // radians
    for (TopExp_Explorer tip(loop, TopAbs_VERTEX); tip.More(); tip.Next())
        BRep_Builder().UpdateVertex(TopoDS::Vertex(tip.Current()), gap / sharpest);
}

// Far from the origin the corners of a slope are rounded off its plane.
BRepBuilderAPI_MakeFace flatFaceWithin(const TopoDS_Wire& loop, double rounding)
{
    BRepBuilderAPI_MakeFace flat(loop, true); // only if it is
    if (flat.IsDone() || rounding == 0)
        return flat;
    for (TopExp_Explorer edge(loop, TopAbs_EDGE); edge.More(); edge.Next())
        BRep_Builder().UpdateEdge(TopoDS::Edge(edge.Current()), rounding);
    for (TopExp_Explorer corner(loop, TopAbs_VERTEX); corner.More(); corner.Next())
        BRep_Builder().UpdateVertex(TopoDS::Vertex(corner.Current()), rounding);
    return BRepBuilderAPI_MakeFace(loop, true);
}

// Which way round an outline was drawn says nothing: panes that stand beside each other get their thickness
// on the same side.
TopoDS_Face turnedTo(const ZrGeVector3d& front, const TopoDS_Face& face)
{
    const gp_Pln plane = BRepAdaptor_Surface(face).Plane();
    const gp_Dir along = plane.Axis().Direction(),
                 looks = face.Orientation() == TopAbs_REVERSED ? along.Reversed() : along;
    const gp_Dir wished = directionOf(facing({looks.X(), looks.Y(), looks.Z()}, front));
    return wished.Dot(looks) > 0 ? face : TopoDS::Face(face.Reversed());
}
} // namespace

// What lies within another loop is a hole, what lies beside it another piece: the kernel would take some of
// each for the other. Empty: they cross.
static std::vector<SharedShape> areaOfLoops(const std::vector<Curves>& loops, double gap,
                                            const ZrGeVector3d& front)
{
    std::vector<SharedShape> areas;
    for (const Curves& loop : loops)
        for (const SharedShape& area : areasOf(loop, gap, front))
            areas.push_back(area);
    const auto sizeOf = [](const SharedShape& area) { return skinOf(bodyOf(*area)); };
    if (areas.size() != loops.size())
        return {};
    std::ranges::sort(areas, std::ranges::greater(), sizeOf);
    SharedShape all = areas.front();
    double size = sizeOf(all);
    const double near = 1e-6 * size;
    for (const SharedShape& area : areas | std::views::drop(1)) {
        const auto becomes = [&](double expected, Combination how) {
            const SharedShape made = combine(how, bodyOf(*all), bodyOf(*area)).shape;
            const bool isRight = made && std::abs(sizeOf(made) - expected) <= near;
            if (isRight) {
                all = made;
                size = expected;
            }
            return isRight;
        };
        const double own = sizeOf(area);
        if (!becomes(size - own, Combination::Subtract) && !becomes(size + own, Combination::Unite))
            return {};
    }
    return {all};
}

// The kernel doesn't see it where the spline begins, and takes one half off the other.
static bool isCrossedSpline(const Curves& outline)
{
    ZrGePlane plane;
    return outline.size() == 1 && outline.front()->type() == ZrGe::kNurbCurve3d &&
           outline.front()->isPlanar(plane) && crossesItself(*outline.front(), plane);
}

// Along a side that was joined of several curves the kernel rounds no edge.
static std::vector<TopoDS_Edge> edgesOfOutline(const Curves& curves)
{
    std::vector<TopoDS_Edge> edges;
    for (const ZrGeCurve3d* const curve : curves) {
        const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(curve);
        const auto pieces = spline ? joinedPiecesOf(*spline) : std::vector<std::unique_ptr<ZrGeCurve3d>>();
        for (const auto& piece : pieces)
            addEdge(*piece, edges);
        if (pieces.empty())
            addEdge(*curve, edges);
    }
    return edges;
}

std::vector<SharedShape> areasOf(const Curves& given, double gap, const ZrGeVector3d& front)
{
    constexpr double usual = 1e-6;
    const double tips = gap;
    gap = std::max(gap, usual);
    std::vector<std::unique_ptr<ZrGeCurve3d>> own;
    for (const ZrGeCurve3d* const curve : given)
        std::ranges::move(piecesOf(*curve), std::back_inserter(own));
    cutSidesAtCorners(own, gap);
    Curves pieces;
    for (const auto& piece : own)
        pieces.push_back(piece.get());
    const std::vector<Curves> loops = loopsAtCorners(pieces, gap);
    if (loops.empty())
        return {};
    if (loops.size() > 1)
        return guarded([&] { return areaOfLoops(loops, tips, front); }, {});
    const bool isShorter = loops.front().size() < pieces.size();
    const Curves& curves = isShorter ? loops.front() : given;
    if (isCrossedSpline(curves))
        return {};
    const bool isSimple = goesRoundWithoutCrossing(curves, gap);
    std::vector<SharedShape> areas;
    for (const TopoDS_Wire& loop : wiresOf(edgesOfOutline(curves), gap)) {
        if (!BRep_Tool::IsClosed(loop))
            continue;
        BRepBuilderAPI_MakeFace flat = flatFaceWithin(loop, tips);
        if (!flat.IsDone())
            continue;
        const TopoDS_Face face = turnedTo(front, flat);
        if (isSimple)
            takeAsSound(face);
        if (!isSound(face))
            widenTips(loop, tips);
        if (!isSound(face))
            continue; // it crosses itself
        if (const ShapeResult area = shapeOf(face); area.status == Zorv::eOk)
            areas.push_back(area.shape);
    }
    return areas;
}

TopoDS_Shape flatFaceOf(const TopoDS_Shape& body, int face)
{
    const TopoDS_Face found = facesOf(body).at(static_cast<std::size_t>(face));
    if (BRepAdaptor_Surface(found).GetType() != GeomAbs_Plane)
        throw Standard_DomainError("the face is bent");
    return found.Oriented(TopAbs_FORWARD);
}

// The kernel's own sum measures a whole ellipse in one go, and flat ones come out longer.
static double borderOf(const TopoDS_Shape& area)
{
    constexpr double exact = 1e-10;
    TopTools_IndexedMapOfShape edges;
    TopExp::MapShapes(area, TopAbs_EDGE, edges);
    double length = 0;
    for (int i = 1; i <= edges.Extent(); ++i)
        if (const TopoDS_Edge edge = TopoDS::Edge(edges(i)); !BRep_Tool::Degenerated(edge))
            length += GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge), exact);
    return length;
}

static GProp_GProps surfaceFrom(const gp_Vec& place, const TopoDS_Shape& area)
{
    gp_Trsf toOrigin;
    toOrigin.SetTranslation(-place);
    TopoDS_Compound moved; // the kernel's sum begins where the origin of what it is given has been moved to
    BRep_Builder().MakeCompound(moved);
    BRep_Builder().Add(moved, area.Moved(toOrigin));
    GProp_GProps surface;
    BRepGProp::SurfaceProperties(moved, surface, 1e-9);
    return surface;
}

AreaProperties areaOf(const TopoDS_Shape& area)
{
    const gp_Vec corner(firstCornerOf(area).XYZ());
    const GProp_GProps surface = surfaceFrom(corner, area);
    const gp_Pnt centre = surface.CentreOfMass().Translated(corner);
    AreaProperties properties{skinOf(area), borderOf(area), {centre.X(), centre.Y(), centre.Z()}, {}};
    const gp_Mat inertia = surface.MatrixOfInertia();
    for (int i = 0; i < 3; ++i)
        properties.moments[i] = inertia(i + 1, i + 1);
    properties.products[0] = -inertia(1, 2);
    properties.products[1] = -inertia(1, 3);
    properties.products[2] = -inertia(2, 3);
    const std::vector<TopoDS_Face> faces = facesOf(area);
    if (!faces.empty()) {
        double u0, u1, v0, v1;
        BRepTools::UVBounds(faces.front(), u0, u1, v0, v1);
        gp_Pnt at;
        gp_Vec normal;
        BRepGProp_Face(faces.front()).Normal((u0 + u1) / 2, (v0 + v1) / 2, at, normal);
        properties.normal = ZrGeVector3d(normal.X(), normal.Y(), normal.Z()).normal();
    }
    return properties;
}

TopoDS_Shape extrude(const TopoDS_Shape& area, const ZrGeVector3d& way, double taper)
{
    if (std::abs(areaOf(area).normal.dotProduct(way)) < 1e-6)
        throw Refusal(Zorv::eNothingThere);
    const gp_Vec direction = vectorOf(way);
    return taper == 0 ? BRepPrimAPI_MakePrism(area, direction).Shape()
                      : standingOn(facesOf(area).front(), direction, taper);
}

// Moved so far, no border crosses itself or another one. Corners go farther than sides: that within a V soon
// reaches the side below it.
static bool staysWhole(const TopoDS_Face& area, double inwards)
{
    const gp_Pln plane = BRepAdaptor_Surface(area).Plane();
    const TopoDS_Wire outer = BRepTools::OuterWire(area);
    BRepBuilderAPI_MakeFace smaller(plane, widenedOutline(outer, plane, -inwards));
    for (TopExp_Explorer border(area, TopAbs_WIRE); border.More(); border.Next())
        if (!border.Current().IsSame(outer))
            smaller.Add(widenedOutline(TopoDS::Wire(border.Current()), plane, inwards));
    return isSound(smaller.Face());
}

bool meetsBelowTop(const TopoDS_Shape& area, const ZrGeVector3d& way, double taper)
{
    const AreaProperties properties = areaOf(area);
    const double inwards = std::abs(properties.normal.dotProduct(way)) * std::tan(taper);
    if (inwards > properties.area / properties.perimeter) // of a circle: half its radius
        return true;
    constexpr int most = 100; // each is compared with each other one
    TopTools_IndexedMapOfShape edges;
    TopExp::MapShapes(area, TopAbs_EDGE, edges);
    const TopoDS_Face face = TopoDS::Face(facesOf(area).front().Oriented(TopAbs_FORWARD));
    return edges.Extent() <= most && !guarded([&] { return staysWhole(face, inwards); }, false);
}

TopoDS_Shape turned(const TopoDS_Shape& profile, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                    double angle)
{
    const gp_Ax1 line(pointOf(point), directionOf(axis));
    if (std::abs(angle) >= fullTurn - 1e-9)
        return BRepPrimAPI_MakeRevol(profile, line).Shape();
    return BRepPrimAPI_MakeRevol(profile, line, angle).Shape();
}

TopoDS_Shape revolve(const TopoDS_Shape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                     double angle)
{
    const ZrGeVector3d aside = areaOf(area).normal.crossProduct(axis.normal());
    if (aside.length() < 1e-6) // it would turn within its plane
        throw Refusal(Zorv::eNothingThere);
    // An axis that crosses the area would turn it through itself.
    const ZrGePlane across(point, aside);
    double behind = 0, before = 0;
    reachOf(area, across, behind, before);
    if (behind < -1e-6 && before > 1e-6)
        throw Refusal(Zorv::eOutlineCrosses);
    return turned(area, point, axis, angle);
}

ShapeResult cutOff(const TopoDS_Shape& body, const ZrGePlane& plane)
{
    double behind = 0, before = 0;
    reachOf(body, plane, behind, before);
    if (behind > -1e-6 || before < 1e-6)
        return {Zorv::ePlaneMisses, nullptr};
    const ShapeResult part = combine(Combination::Intersect, body, blockBefore(plane, body));
    return part.status == Zorv::eNothingThere ? ShapeResult{Zorv::ePlaneMisses, nullptr} : part;
}

} // namespace zr::kernel
