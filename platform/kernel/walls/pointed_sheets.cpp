/*
 * Thickens a sheet of one face with three sides, whose fourth border has shrunk to a point, into a
 * solid. Points of the face are moved along their normals, a spline surface is laid through them,
 * and walls between matching sides are sewn to both. At the tip the normal can't be computed, so
 * it is derived from those nearby. Sheets of another form and those bent too sharply end in an
 * exception.
 */
#include "kernel/walls/pointed_sheets.h"

#include <array>
#include <cmath>
#include <optional>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFill.hxx>
#include <BRepTools.hxx>
#include <Geom_Surface.hxx>
#include <Standard_DomainError.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/grid_spline.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
// Serves as a length between points, as the tolerance of a face and as a share of its area.
constexpr double tipSize = 1e-6;

// A surface between four borders of its parameters, one of which may be a point.
class PointedFace
{
public:
    PointedFace(const Handle(Geom_Surface) & surface, const std::array<double, 4>& borders)
        : m_surface(surface), m_borders(borders)
    {
    }

    gp_Pnt at(double u, double v) const { return m_surface->Value(atU(u), atV(v)); } // 0 to 1
    gp_Vec normalAt(double u, double v) const
    {
        // The other parameter is held at its middle for all points of the tip, so they share one
        // normal and the moved tip stays a point. With u = 1 the normals are taken at 0.999 and
        // 0.998.
        if ((u == 0 || u == 1) && isPointAtU(u))
            return normalOfTip([&](double inwards) { return plainNormalAt(std::fabs(u - inwards), 0.5); });
        if ((v == 0 || v == 1) && isPointAtV(v))
            return normalOfTip([&](double inwards) { return plainNormalAt(0.5, std::fabs(v - inwards)); });
        return plainNormalAt(u, v);
    }

    TopoDS_Face face() const
    {
        const auto [lowU, highU, lowV, highV] = m_borders;
        return BRepBuilderAPI_MakeFace(m_surface, lowU, highU, lowV, highV, tipSize).Face();
    }
    // Without the one that is a point.
    std::vector<TopoDS_Edge> sides() const
    {
        const auto [lowU, highU, lowV, highV] = m_borders;
        // The order is fixed: low v, low u, high v, high u, less the tip. thickenPointed() pairs
        // the sides of two faces by it.
        std::vector<TopoDS_Edge> sides;
        for (const double end : {0., 1.}) {
            if (!isPointAtV(end))
                sides.push_back(BRepBuilderAPI_MakeEdge(m_surface->VIso(atV(end)), lowU, highU).Edge());
            if (!isPointAtU(end))
                sides.push_back(BRepBuilderAPI_MakeEdge(m_surface->UIso(atU(end)), lowV, highV).Edge());
        }
        return sides;
    }

private:
    gp_Vec plainNormalAt(double u, double v) const
    {
        gp_Pnt point;
        gp_Vec inU, inV;
        m_surface->D1(atU(u), atV(v), point, inU, inV);
        // At a tip the derivative along the shrunken border vanishes, and no direction would be
        // left to normalize.
        return inU.Crossed(inV).Normalized();
    }
    // As it goes on from those beside. Lines that begin in one point do so to some ten-millionths.
    template <class NormalAt> static gp_Vec normalOfTip(const NormalAt& normalBeside)
    {
        constexpr double step = 1e-3;
        // A straight line through both values, read at 0: a component of 0.102 at one step and
        // 0.104 at two gives 0.1.
        return (normalBeside(step) * 2 - normalBeside(2 * step)).Normalized();
    }
    bool isPointAtU(double end) const { return isPoint(at(end, 0), at(end, 0.5), at(end, 1)); }
    bool isPointAtV(double end) const { return isPoint(at(0, end), at(0.5, end), at(1, end)); }
    static bool isPoint(const gp_Pnt& start, const gp_Pnt& middle, const gp_Pnt& end)
    {
        // The middle is needed too, as a closed border also starts and ends in one place.
        return start.Distance(middle) < tipSize && start.Distance(end) < tipSize;
    }
    double atU(double share) const { return m_borders[0] + (m_borders[1] - m_borders[0]) * share; }
    double atV(double share) const { return m_borders[2] + (m_borders[3] - m_borders[2]) * share; }

    Handle(Geom_Surface) m_surface;
    std::array<double, 4> m_borders; // low and high u, then v
};

PointedFace pointedFaceOf(const TopoDS_Shape& sheet)
{
    const std::vector<TopoDS_Face> faces = facesOf(sheet);
    if (faces.size() != 1)
        throw Standard_DomainError("several faces");
    std::array<double, 4> borders{};
    BRepTools::UVBounds(faces[0], borders[0], borders[1], borders[2], borders[3]);
    const PointedFace sheetFace(BRep_Tool::Surface(faces[0]), borders);
    const double area = skinOf(faces[0]);
    // Three sides mean exactly one tip. A trimmed face is smaller than the full rectangle of its
    // parameters; at an area of 200 they may differ by 0.0002.
    if (sheetFace.sides().size() != 3 || std::fabs(skinOf(sheetFace.face()) - area) > tipSize * area)
        throw Standard_DomainError("no tip, or trimmed");
    return sheetFace;
}

// Through so many points each way; none: it isn't there everywhere.
std::optional<PointedFace> movedThrough(int steps, const PointedFace& sheetFace, double distance)
{
    constexpr double accuracy = 5e-3; // of the distance
    const auto movedAt = [&](double u, double v) {
        return sheetFace.at(u, v).Translated(sheetFace.normalAt(u, v) * distance);
    };
    TColgp_Array2OfPnt points(1, steps + 1, 1, steps + 1);
    for (int i = 0; i <= steps; ++i)
        for (int k = 0; k <= steps; ++k)
            points(i + 1, k + 1) = movedAt(double(i) / steps, double(k) / steps);
    const SplineAxis axis(steps + 1, 3);
    const PointedFace made(surfaceThrough(points, axis, axis), {0, 1, 0, 1});
    for (int i = 0; i < steps; ++i)
        for (int k = 0; k < steps; ++k) {
            // Checked halfway between the points, where the spline is free to stray. At a distance
            // of 2 it may be off by 0.01 along the normal; sideways drift doesn't count. A normal
            // that points backwards means that the surface has folded.
            const double u = (i + 0.5) / steps, v = (k + 0.5) / steps;
            const gp_Vec normal = sheetFace.normalAt(u, v);
            const double gap = gp_Vec(movedAt(u, v), made.at(u, v)).Dot(normal);
            if (std::fabs(gap) > accuracy * std::fabs(distance) || made.normalAt(u, v).Dot(normal) <= 0)
                return {};
        }
    return made;
}

// With few points others cut and unite it in a second, with many in a minute.
PointedFace movedFace(const PointedFace& sheetFace, double distance)
{
    for (const int steps : {12, 24, 48})
        if (const auto made = movedThrough(steps, sheetFace, distance))
            return *made;
    throw Standard_DomainError("bent too sharply");
}
} // namespace

TopoDS_Shape thickenPointed(const TopoDS_Shape& sheet, double thickness)
{
    const PointedFace sheetFace = pointedFaceOf(sheet);
    // The surface knows nothing of the face's orientation, so a reversed face needs the other
    // sign.
    const bool isReversed = facesOf(sheet).front().Orientation() == TopAbs_REVERSED;
    const PointedFace other = movedFace(sheetFace, isReversed ? -thickness : thickness);
    const std::vector<TopoDS_Edge> here = sheetFace.sides(), there = other.sides();
    if (there.size() != here.size())
        throw Standard_DomainError("the tip becomes a side");
    BRepBuilderAPI_Sewing sewing(1e-5);
    sewing.Add(sheetFace.face());
    sewing.Add(other.face());
    // No wall is needed at the tip, where the two neighbouring walls meet in one line: three walls
    // and two faces enclose the solid.
    for (std::size_t i = 0; i < here.size(); ++i)
        sewing.Add(BRepFill::Face(here[i], there[i]));
    sewing.Perform();
    return solidIn(sewing.SewedShape());
}
} // namespace zr::kernel
