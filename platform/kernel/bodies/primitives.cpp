/*
 * Makes simple bodies about the origin, and moves or stretches bodies by a matrix. Each maker
 * checks its sizes first: too large ones raise a Refusal, too small ones a Standard_DomainError.
 * It then uses the kernel's own primitive where one fits, and otherwise a prism, a loft, a turned
 * outline or sewn faces. Maps that keep angles go through moved and leave the kinds of faces
 * alone; stretched takes uneven ones too, at the price of splines.
 */
#include "kernel/bodies/primitives.h"

#include <cmath>
#include <numbers>
#include <vector>

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRepTools_GTrsfModification.hxx>
#include <BRepTools_Modifier.hxx>
#include <gp_Circ.hxx>
#include <gp_Elips.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>

#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "kernel/forms/as_splines.h"
#include "kernel/forms/flat_faces.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{

using std::numbers::pi;
constexpr double leastSize = 1e-6; // below it the kernel takes two points for one

void demand(bool isFine)
{
    if (!isFine)
        throw Standard_DomainError();
}

// Of larger bodies the kernel makes nonsense, or never finds an end.
void demandSizes(std::initializer_list<double> sizes)
{
    constexpr double largest = 1e12;
    // Put as a negated comparison so that NaN, which fails any comparison, is refused as well.
    for (const double size : sizes)
        if (!(std::abs(size) <= largest))
            throw Refusal(Zorv::eObjectTooLarge);
}

gp_Ax2 axesAt(double z)
{
    return {gp_Pnt(0, 0, z), gp_Dir(0, 0, 1), gp_Dir(1, 0, 0)};
}

// The ellipse with these radii along X and Y, as a loop.
TopoDS_Wire ellipseAt(double z, double xRadius, double yRadius)
{
    // gp_Elips wants the larger radius first, so the axes turn for a tall ellipse: radii 2 and 5
    // give a major radius of 5 along Y.
    const bool isLong = xRadius >= yRadius;
    const gp_Ax2 axes(gp_Pnt(0, 0, z), gp_Dir(0, 0, 1), isLong ? gp_Dir(1, 0, 0) : gp_Dir(0, 1, 0));
    const gp_Elips ellipse(axes, std::max(xRadius, yRadius), std::min(xRadius, yRadius));
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(ellipse));
}

using Corners = std::vector<gp_Pnt>;

// Anticlockwise from the X axis, without repeating the first corner. The radius reaches the
// corners, not the sides: a square of radius 1 has its sides 0.707 from the axis.
Corners polygonAt(double z, int sides, double radius)
{
    Corners corners;
    for (int i = 0; i < sides; ++i)
        corners.emplace_back(radius * std::cos(2 * pi * i / sides), radius * std::sin(2 * pi * i / sides), z);
    return corners;
}

TopoDS_Face flatFace(const Corners& corners)
{
    BRepBuilderAPI_MakePolygon polygon;
    for (const gp_Pnt& corner : corners)
        polygon.Add(corner);
    polygon.Close();
    return BRepBuilderAPI_MakeFace(polygon.Wire(), true);
}

// The faces arrive with no common edges and no agreed front, as makePyramid runs foot and top the
// same way round. Sewing joins them, and OrientClosedSolid then turns the solid so that its inside
// is the finite part.
TopoDS_Shape bodyWithin(const std::vector<Corners>& faces)
{
    BRepBuilderAPI_Sewing sewing;
    for (const Corners& corners : faces)
        sewing.Add(flatFace(corners));
    sewing.Perform();
    TopoDS_Solid body = BRepBuilderAPI_MakeSolid(TopoDS::Shell(sewing.SewedShape()));
    BRepLib::OrientClosedSolid(body);
    return body;
}

// Without a top the loft ends in a point at height tip; with one, tip isn't used. The loops are
// taken as they come, so both must have matching edges and starts.
TopoDS_Shape between(const TopoDS_Wire& base, const TopoDS_Wire* top, double tip)
{
    BRepOffsetAPI_ThruSections loft(true, true);
    loft.AddWire(base);
    if (top)
        loft.AddWire(*top);
    else
        loft.AddVertex(BRepBuilderAPI_MakeVertex(gp_Pnt(0, 0, tip)));
    loft.CheckCompatibility(false);
    return loft.Shape();
}

} // namespace

TopoDS_Shape makeBox(double length, double width, double height)
{
    const double x = std::abs(length), y = std::abs(width), z = std::abs(height);
    demandSizes({x, y, z});
    demand(x > leastSize && y > leastSize && z > leastSize);
    return BRepPrimAPI_MakeBox(gp_Pnt(-x / 2, -y / 2, -z / 2), x, y, z).Solid();
}

// A prism of the triangle that one sees from the side.
TopoDS_Shape makeWedge(double length, double width, double height)
{
    // x and z keep their signs, which mirrors the wedge; across Y it is its own mirror image.
    // Length 4 and height 2 give the corners (-2, -1), (2, -1) and (-2, 1) in X and Z.
    const double x = length / 2, y = std::abs(width) / 2, z = height / 2;
    demandSizes({x, y, z});
    demand(std::abs(x) > leastSize / 2 && y > leastSize / 2 && std::abs(z) > leastSize / 2);
    BRepBuilderAPI_MakePolygon side(gp_Pnt(-x, -y, -z), gp_Pnt(x, -y, -z), gp_Pnt(-x, -y, z), true);
    return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(side.Wire()), gp_Vec(0, 2 * y, 0)).Shape();
}

TopoDS_Shape makeFrustum(double height, double xRadius, double yRadius, double topXRadius)
{
    // The foot lies at -height / 2 for either sign: a height of -10 puts it at 5 and the top at
    // -5.
    const double h = std::abs(height), base = height < 0 ? h / 2 : -h / 2;
    demandSizes({h, xRadius, yRadius, topXRadius});
    demand(h > leastSize && xRadius > leastSize && yRadius > leastSize && topXRadius >= 0);
    const bool isPointed = topXRadius <= leastSize;
    if (std::abs(xRadius - yRadius) <= leastSize) {
        const gp_Ax2 axes(gp_Pnt(0, 0, base), gp_Dir(0, 0, height < 0 ? -1 : 1), gp_Dir(1, 0, 0));
        if (std::abs(xRadius - topXRadius) <= leastSize)
            return BRepPrimAPI_MakeCylinder(axes, xRadius, h).Solid();
        return BRepPrimAPI_MakeCone(axes, xRadius, isPointed ? 0 : topXRadius, h).Solid();
    }
    const TopoDS_Wire bottom = ellipseAt(base, xRadius, yRadius);
    if (std::abs(xRadius - topXRadius) <= leastSize)
        return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(bottom), gp_Vec(0, 0, height)).Shape();
    if (isPointed)
        return between(bottom, nullptr, -base);
    // Y shrinks by the same factor as X: radii 4 and 2 with a top of 2 give 1 in Y. With the
    // proportions kept, both ellipses have their long axis the same way and start at matching
    // points, as between needs.
    const TopoDS_Wire top = ellipseAt(-base, topXRadius, yRadius * topXRadius / xRadius);
    return between(bottom, &top, 0);
}

TopoDS_Shape makeSphere(double radius)
{
    demandSizes({radius});
    demand(radius > leastSize);
    return BRepPrimAPI_MakeSphere(axesAt(0), radius).Solid();
}

// A tube thicker than the ring, or a ring below zero, leaves a lemon or an apple: the outer arc, turned.
TopoDS_Shape makeTorus(double majorRadius, double minorRadius)
{
    demandSizes({majorRadius, minorRadius});
    demand(minorRadius > leastSize && majorRadius + minorRadius > leastSize);
    if (majorRadius > minorRadius)
        return BRepPrimAPI_MakeTorus(axesAt(0), majorRadius, minorRadius).Solid();
    // Half the piece of the Z axis that lies within the circle: radii 3 and 5 give 4. The root is
    // real, since a ring below zero has passed the demand that it is smaller than the tube.
    const double half = std::sqrt(minorRadius * minorRadius - majorRadius * majorRadius);
    demand(half > leastSize || majorRadius > 0);
    // With the normal along -Y the circle runs from +X towards +Z, so the edge from low to high
    // takes the outer arc.
    const gp_Circ circle(gp_Ax2(gp_Pnt(majorRadius, 0, 0), gp_Dir(0, -1, 0), gp_Dir(1, 0, 0)), minorRadius);
    const gp_Pnt low(0, 0, -half), high(0, 0, half);
    BRepBuilderAPI_MakeWire outline(BRepBuilderAPI_MakeEdge(circle, low, high));
    // With equal radii low and high coincide: the circle closes by itself, and an edge along the
    // axis would have no length.
    if (half > leastSize)
        outline.Add(BRepBuilderAPI_MakeEdge(high, low));
    return BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(outline.Wire()), gp::OZ()).Shape();
}

TopoDS_Shape makePyramid(double height, int sides, double radius, double topRadius)
{
    demandSizes({height, radius, topRadius});
    demand(std::abs(height) > leastSize && sides >= 3 && radius > leastSize && topRadius >= 0);
    const bool isPointed = topRadius <= leastSize;
    const Corners bottom = polygonAt(-height / 2, sides, radius),
                  top = polygonAt(height / 2, sides, topRadius);
    std::vector<Corners> faces{bottom};
    if (!isPointed)
        faces.push_back(top);
    for (std::size_t i = 0, last = bottom.size() - 1; i <= last; ++i) {
        const std::size_t next = i < last ? i + 1 : 0;
        faces.push_back(isPointed ? Corners{bottom[i], bottom[next], gp_Pnt(0, 0, height / 2)}
                                  : Corners{bottom[i], bottom[next], top[next], top[i]});
    }
    return bodyWithin(faces);
}

gp_Trsf mapOf(const ZrGeMatrix3d& matrix)
{
    demand(matrix.isUniScaledOrtho() && matrix.scale() > 0);
    gp_Trsf map;
    map.SetValues(matrix(0, 0), matrix(0, 1), matrix(0, 2), matrix(0, 3), matrix(1, 0), matrix(1, 1),
                  matrix(1, 2), matrix(1, 3), matrix(2, 0), matrix(2, 1), matrix(2, 2), matrix(2, 3));
    return map;
}

// The front of a mirrored sheet is where that of the first would be seen in the mirror: both halves of a hull
// get their thickness inside. What the kernel makes of it depends on how the sheet came about.
static bool isTurnedOver(const TopoDS_Shape& sheet, const TopoDS_Shape& mirrored, const gp_Trsf& map)
{
    // The transform keeps the order of faces, so the first ones belong together. Only the sign of
    // the product counts, so a scale in the map does no harm.
    const gp_Vec front = middleOfFace(facesOf(sheet).front()).normal,
                 now = middleOfFace(facesOf(mirrored).front()).normal;
    return now.Dot(front.Transformed(map)) < 0;
}

TopoDS_Shape moved(const TopoDS_Shape& body, const ZrGeMatrix3d& matrix)
{
    const gp_Trsf map = mapOf(matrix);
    const TopoDS_Shape made = BRepBuilderAPI_Transform(body, map, true).Shape();
    // Solids and bare wires stay as they are made. The test for a face also guards front() in
    // isTurnedOver, which needs at least one.
    const bool isSheet =
        !TopExp_Explorer(body, TopAbs_SOLID).More() && TopExp_Explorer(body, TopAbs_FACE).More();
    return map.IsNegative() && isSheet && isTurnedOver(body, made, map) ? made.Reversed() : made;
}

TopoDS_Shape stretched(const TopoDS_Shape& body, const ZrGeMatrix3d& matrix)
{
    // Refuses maps that flatten the body, and very small even scales too: 1e-5 has a determinant
    // of 1e-15.
    demand(std::abs(matrix.det()) > 1e-12);
    // Mirroring twice changes nothing, so matrix * mirror on the mirrored body gives the same as
    // matrix on the first. Its determinant is above zero, so this calls itself only once.
    if (matrix.det() < 0) { // the kernel turns balls inside out
        const ZrGeMatrix3d mirror = ZrGeMatrix3d::mirroring(ZrGePlane::kYZPlane);
        return stretched(moved(body, mirror), matrix * mirror);
    }
    gp_GTrsf map;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            map.SetValue(row + 1, column + 1, matrix(row, column));
    // An uneven map makes an ellipse of a circle, which a cylinder or ball can't hold; a spline
    // follows by its poles. So this must come before the modification.
    const TopoDS_Shape splines = asSplines(body);
    return withPlanes(
        BRepTools_Modifier(splines, new BRepTools_GTrsfModification(map)).ModifiedShape(splines));
}

} // namespace zr::kernel
