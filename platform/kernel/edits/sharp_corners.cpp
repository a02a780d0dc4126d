/*
 * Makes a bar with a three-cornered end that fills the room between a rounding and the corner
 * before it, then adds that bar to the solid or takes it off. The form of the rounding's surface
 * decides: a cylinder gives a straight prism, a torus a triangle turned round its axis, and other
 * forms are refused. The rounding's normal tells whether the bar is missing or is there too much.
 * At the end the rounding's face must be gone without a piece, else the change is refused.
 */
#include "kernel/edits/sharp_corners.h"

#include <cmath>
#include <numbers>

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools.hxx>
#include <gp_Cylinder.hxx>
#include <gp_Pln.hxx>
#include <gp_Torus.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/edits/followed_faces.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// From the axis square to the flat sides between which the rounding lies.
std::vector<gp_Vec> waysToSides(const TopoDS_Face& rounding, const gp_Cylinder& form,
                                const TopoDS_Shape& body)
{
    constexpr double near = 1e-6;
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    std::vector<gp_Vec> ways;
    for (TopExp_Explorer edge(rounding, TopAbs_EDGE); edge.More(); edge.Next())
        for (const TopoDS_Shape& other : facesOfEdge.FindFromKey(edge.Current())) {
            const BRepAdaptor_Surface side(TopoDS::Face(other));
            if (side.GetType() != GeomAbs_Plane)
                continue;
            const gp_Vec normal(side.Plane().Axis().Direction());
            // The foot of the perpendicular from the axis to the plane. The normal occurs twice in
            // the product, so its sign doesn't matter.
            const gp_Vec way = normal * gp_Vec(form.Location(), side.Plane().Location()).Dot(normal);
            // A plane touches the cylinder when it runs along the axis and lies one radius from
            // it. Flat faces at the rounding's ends fail the first test.
            const bool isTouched = std::fabs(normal.Dot(form.Axis().Direction())) < near &&
                                   std::fabs(way.Magnitude() - form.Radius()) < near;
            // Another face in the plane of the first side gives the same way again, and counts
            // once.
            if (isTouched && (ways.empty() || (way - ways.front()).Magnitude() > near))
                ways.push_back(way);
        }
    return ways;
}

struct Bar {
    TopoDS_Shape body;
    bool isMissing = false; // else the rounding fills an inner corner with it
};

TopoDS_Face triangle(const gp_Pnt& one, const gp_Pnt& corner, const gp_Pnt& other)
{
    return BRepBuilderAPI_MakeFace(BRepBuilderAPI_MakePolygon(one, corner, other, true).Wire(), true);
}

// A little longer than the rounding: beyond its ends all is as it was.
Bar straightBar(const TopoDS_Face& rounding, const gp_Cylinder& form, const TopoDS_Shape& body)
{
    const std::vector<gp_Vec> ways = waysToSides(rounding, form, body);
    // The corner is where two planes cross: with one side there is none, with three it isn't clear
    // which.
    if (ways.size() != 2)
        throw Refusal(Zorv::eRoundingStays);
    const double square = form.Radius() * form.Radius(), beyond = form.Radius() / 10;
    // The corner's share along either way must be one radius, so the sum of both is stretched by
    // r² / (r² + a·b). With radius 2 and sides at right angles a·b is 0 and the factor 1: the
    // corner is at (2, 2). With 120 degrees between the ways a·b is -2, the factor 2, and the
    // corner 4 from the axis.
    const gp_Vec toCorner = (ways[0] + ways[1]) * (square / (square + ways[0].Dot(ways[1]))),
                 along(form.Axis().Direction());
    double u[2] = {}, v[2] = {};
    BRepTools::UVBounds(rounding, u[0], u[1], v[0], v[1]);
    // On a cylinder v is the length along the axis from its location, so the bar begins a tenth of
    // the radius before the face does.
    const gp_Pnt start = form.Location().Translated(along * (v[0] - beyond));
    const TopoDS_Face end =
        triangle(start.Translated(ways[0]), start.Translated(toCorner), start.Translated(ways[1]));
    // A rounding that looks towards the corner is an outer one, and lacks the bar. One that looks
    // away from it has filled an inner corner.
    return {BRepPrimAPI_MakePrism(end, along * (v[1] - v[0] + 2 * beyond)).Shape(),
            middleOfFace(rounding).normal.Dot(toCorner) > 0};
}

// Round a hole, a post or an arch, whose wall stands squarely on the flat side. Where these go on straight a
// longer one would stand out.
Bar bentBar(const TopoDS_Face& rounding, const gp_Torus& form)
{
    double u[2] = {}, v[2] = {};
    BRepTools::UVBounds(rounding, u[0], u[1], v[0], v[1]);
    const double middle = (v[0] + v[1]) / 2;
    constexpr double near = 1e-6, quarter = std::numbers::pi / 2;
    // Round the tube the face must cover just a quarter, from straight up or down to straight in
    // or out. From 0 to π/2 the middle is π/4, and cos(π/2) is 0; a quarter that begins elsewhere
    // fails here.
    if (std::fabs(v[1] - v[0] - quarter) > near || std::fabs(std::cos(2 * middle)) > near)
        throw Refusal(Zorv::eRoundingStays);
    // The signs at the middle choose one of the four quarters. At 3π/4 the sine is above 0 and the
    // cosine below: up goes along the axis, and outwards leads towards it.
    const gp_Vec up = gp_Vec(form.Axis().Direction()) * std::copysign(form.MinorRadius(), std::sin(middle));
    const gp_Vec outwards =
        gp_Vec(form.XAxis().Direction()) * std::copysign(form.MinorRadius(), std::cos(middle));
    const gp_Pnt center = form.Location().Translated(gp_Vec(form.XAxis().Direction()) * form.MajorRadius());
    TopoDS_Face end =
        triangle(center.Translated(up), center.Translated(up + outwards), center.Translated(outwards));
    // Where the torus has left-handed axes, u grows against a turn round its axis. The reversed
    // axis makes both agree.
    const gp_Ax1 axis = form.Position().Direct() ? form.Axis() : form.Axis().Reversed();
    const auto turned = [&axis](double angle) {
        gp_Trsf turn;
        turn.SetRotation(axis, angle);
        return turn;
    };
    // The triangle was made at u = 0, so it is turned to where the face begins before it sweeps
    // over the face's range.
    end.Move(turned(u[0]));
    // The way to the corner changes along the bend, so it is taken at half the range to be
    // compared with the normal at the face's middle.
    const gp_Vec toCorner = (up + outwards).Transformed(turned((u[0] + u[1]) / 2));
    return {BRepPrimAPI_MakeRevol(end, axis, u[1] - u[0]).Shape(),
            middleOfFace(rounding).normal.Dot(toCorner) > 0};
}

Bar barAt(const TopoDS_Face& rounding, const TopoDS_Shape& body)
{
    const BRepAdaptor_Surface surface(rounding);
    switch (surface.GetType()) {
    case GeomAbs_Cylinder: return straightBar(rounding, surface.Cylinder(), body);
    case GeomAbs_Torus: return bentBar(rounding, surface.Torus());
    default: throw Refusal(Zorv::eRoundingStays);
    }
}
} // namespace

ChangedSolid withSharpCorner(const SharedShape& solid, int rounding)
{
    const std::size_t number = static_cast<std::size_t>(rounding);
    const Bar bar = barAt(facesOf(bodyOf(*solid)).at(number), bodyOf(*solid));
    const ChangedSolid sharp =
        combinedWithTool(bar.isMissing ? Combination::Unite : Combination::Subtract, solid, bar.body);
    // A piece that is left of the rounding means that the bar didn't cover it, or that its ends
    // don't fit.
    if (!sharp.pieces.at(number).empty())
        throw Refusal(Zorv::eRoundingStays);
    return sharp;
}
} // namespace zr::kernel
