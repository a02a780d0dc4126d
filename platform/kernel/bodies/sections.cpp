/*
 * Cuts a solid with a plane and checks the kernel's answer before handing it on. Triangles of the
 * faces near the plane give rough areas just below and just above it, which the area of a section
 * has to fit. The common part of plane and solid is tried exactly, then with growing tolerance. If
 * none fits, the solid is cut off at the plane and the flat faces found there must pass the same
 * test.
 */
#include "kernel/bodies/sections.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include <Bnd_Box.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <gp_Pln.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "geometry/plane.h"
#include "kernel/bodies/areas.h"
#include "kernel/facets/facets.h"
#include "kernel/forms/fitted_curves.h"
#include "kernel/forms/points.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// What the triangles of a solid tell of it: where faces touch the plane, or meet in a hair's breadth, the
// kernel loses an outline, or all of them.
class RoughSection
{
public:
    RoughSection(const TopoDS_Shape& solid, double skin, const gp_Pln& plane)
    {
        constexpr double coarse = 2e-3, fine = 1e-4, ofWall = 0.1;
        const ZrDbExtents box = boxOf(solid);
        const double size = box.minPoint().distanceTo(box.maxPoint());
        // Volume over skin is about half the thickness of a thin wall, so the triangles stay
        // within a twentieth of it. A plate of 100 by 100 by 1 gives 0.049, between the bounds
        // 0.014 and 0.28 that come from its diagonal.
        m_deviation = std::clamp(ofWall * std::fabs(roughVolumeOf(solid)) / skin, fine * size, coarse * size);
        std::vector<TopoDS_Shape> crossed; // the others may have thousands of holes
        for (const TopoDS_Face& face : facesOf(solid))
            if (liesIn(plane, face))
                m_hasFaceInPlane = true;
            else if (mayCross(plane, face))
                crossed.push_back(face);
        if (crossed.empty())
            return;
        const TopoDS_Shape sides = together(crossed);
        const Facets facets = facetsOf(sides, m_deviation);
        // Takes the triangulation off the faces again; the loop below reads the lists in facets
        // instead.
        BRepTools::Clean(sides);
        for (const Facets::Face& face : facets.faces)
            for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3)
                add({cornerOf(face, i), cornerOf(face, i + 1), cornerOf(face, i + 2)}, plane);
    }

    // Where the solid has faces in the plane, it may lie on both sides of it.
    bool agreesWith(double area) const
    {
        constexpr double slightly = 0.05;
        // With 100 below and 60 above, a section may have about 95 to 105, or up to 168 if a face
        // lies in the plane, as the two areas may then lie side by side. The border adds what the
        // triangles can miss along the outline.
        const double least = std::max(m_below.area, m_above.area),
                     most = m_hasFaceInPlane ? m_below.area + m_above.area : least,
                     border = m_deviation * std::max(m_below.length, m_above.length);
        return area > (1 - slightly) * least - border && area < (1 + slightly) * most + border;
    }
    bool isEmpty() const { return std::max(m_below.area, m_above.area) <= 0; }

private:
    static constexpr double near = 1e-7;

    static bool liesIn(const gp_Pln& plane, const TopoDS_Face& face)
    {
        const BRepAdaptor_Surface surface(face, false);
        return surface.GetType() == GeomAbs_Plane && plane.Distance(surface.Plane().Location()) < near &&
               plane.Axis().Direction().IsParallel(surface.Plane().Axis().Direction(), near);
    }

    // A box may meet the plane though its face doesn't; such a face does no harm, as its triangles
    // have no corners on both sides.
    static bool mayCross(const gp_Pln& plane, const TopoDS_Face& face)
    {
        Bnd_Box room;
        BRepBndLib::Add(face, room, false);
        return !room.IsOut(plane);
    }

    static gp_Pnt cornerOf(const Facets::Face& face, std::size_t number)
    {
        return pointOf(face.points[static_cast<std::size_t>(face.triangles[number])]);
    }

    using Heights = std::array<double, 3>;

    void add(const std::array<gp_Pnt, 3>& corners, const gp_Pln& plane)
    {
        Heights heights{};
        std::ranges::transform(corners, heights.begin(), [&](const gp_Pnt& corner) {
            const double height = gp_Vec(plane.Location(), corner) * gp_Vec(plane.Axis().Direction());
            return std::fabs(height) < near ? 0 : height;
        });
        // A corner in the plane counts as high for the section below and as low for the one above.
        // So neither sees triangles that lie in the plane, and each outline closes.
        m_below.add(corners, heights, plane, [](double height) { return height < 0; });
        m_above.add(corners, heights, plane, [](double height) { return height <= 0; });
    }

    // Just beside the plane.
    struct Side {
        double area = 0, length = 0;

        // The line in which a triangle crosses the plane runs with the solid at its left.
        template <class IsLow>
        void add(const std::array<gp_Pnt, 3>& corners, const Heights& heights, const gp_Pln& plane,
                 const IsLow& isLow)
        {
            gp_Vec start, end;
            // A triangle is crossed on two edges or none: going up gives the end, going down the
            // start. Heights of -1 and 3 put the point at -1 / (-1 - 3), a quarter along the edge.
            // The divisor isn't zero, as one height is low and the other not. Uncrossed triangles
            // leave both vectors zero and add nothing.
            for (std::size_t i = 0; i < 3; ++i) {
                const std::size_t next = (i + 1) % 3;
                if (isLow(heights[i]) != isLow(heights[next]))
                    (isLow(heights[i]) ? end : start) =
                        gp_Vec(plane.Location(), corners[i]) +
                        gp_Vec(corners[i], corners[next]) * (heights[i] / (heights[i] - heights[next]));
            }
            // Summed over closed outlines these triangles about the plane's origin give the area,
            // in whatever order they come; holes run the other way and subtract.
            area += start.Crossed(end) * gp_Vec(plane.Axis().Direction()) / 2;
            length += (end - start).Magnitude();
        }
    };

    double m_deviation = 0;
    Side m_below, m_above;
    bool m_hasFaceInPlane = false;
};

TopoDS_Shape commonWith(const TopoDS_Shape& solid, const gp_Pln& plane, double gap)
{
    TopTools_ListOfShape faces, solids;
    faces.Append(BRepBuilderAPI_MakeFace(plane));
    solids.Append(solid);
    BRepAlgoAPI_Common common;
    common.SetArguments(faces);
    common.SetTools(solids);
    // Otherwise the kernel may raise tolerances in the caller's solid, and the next, wider try
    // would start from a changed one.
    common.SetNonDestructive(true);
    common.SetFuzzyValue(gap);
    common.Build();
    return common.HasErrors() ? TopoDS_Shape() : common.Shape();
}

// Where the plane runs along a face or touches a round one, lines of the solid part what is one area.
TopoDS_Shape withoutInnerLines(const TopoDS_Shape& section)
{
    // The map ignores orientation, so an edge between two faces is found on its second visit.
    // Sections without such edges return untouched.
    TopTools_MapOfShape seen;
    bool hasInner = false;
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More() && !hasInner; edge.Next())
        hasInner = edge.Current().Orientation() == TopAbs_INTERNAL || !seen.Add(edge.Current());
    if (!hasInner)
        return section;
    ShapeUpgrade_UnifySameDomain merging(section, true, true, false);
    merging.Build();
    TopoDS_Shape merged = merging.Shape();
    BRepTools::RemoveInternals(merged, true);
    return merged;
}

// On which the part before the plane would stand.
TopoDS_Shape footBefore(const TopoDS_Shape& solid, const ZrGePlane& plane)
{
    constexpr double near = 1e-6;
    const ShapeResult part = cutOff(solid, plane);
    std::vector<TopoDS_Shape> foot;
    if (part.shape)
        for (const TopoDS_Face& face : facesOf(bodyOf(*part.shape)))
            if (BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane) {
                // The part's skin looks outwards, so its foot looks against the plane's normal: a
                // product below -1 + 1e-6 allows about 0.0014 radians. The face is reversed to
                // look along the normal.
                const SkinPoint middle = middleOfFace(face);
                if (gp_Pln(pointOf(plane.pointOnPlane()), directionOf(plane.normal()))
                            .Distance(middle.point) < near &&
                    middle.normal * vectorOf(plane.normal()) < near - 1)
                    foot.push_back(face.Reversed());
            }
    return foot.empty() ? TopoDS_Shape() : together(foot);
}
} // namespace

ShapeResult sectionOf(const TopoDS_Shape& solid, const ZrGePlane& plane)
{
    const gp_Pln flat(pointOf(plane.pointOnPlane()), directionOf(plane.normal()));
    // Makes a length of the skin, so that the gaps grow with the solid: a cube of 100 has a skin
    // of 60000, a size of 245 and gaps of 0, 0.00245 and 0.0245.
    const double skin = skinOf(solid), size = std::sqrt(skin);
    const RoughSection expected(solid, skin, flat);
    const auto isRight = [&](const TopoDS_Shape& section) {
        return !section.IsNull() && TopExp_Explorer(section, TopAbs_FACE).More() &&
               expected.agreesWith(skinOf(section));
    };
    // Where faces of old or foreign solids lie apart by a hair, their outline on the plane isn't closed.
    for (const double gap : {0., 1e-5, 1e-4})
        if (const TopoDS_Shape section =
                guarded([&] { return commonWith(solid, flat, gap * size); }, TopoDS_Shape());
            isRight(section))
            return shapeOf(withPlainEdges(withoutInnerLines(section), flat));
    // With no rough area nothing can pass isRight, whose upper bound is then zero, so a plane that
    // misses gets here after the tries above.
    if (expected.isEmpty())
        return {Zorv::ePlaneMisses, nullptr};
    const TopoDS_Shape foot = footBefore(solid, plane);
    return isRight(foot) ? shapeOf(withPlainEdges(withoutInnerLines(foot), flat))
                         : ShapeResult{Zorv::eNoSuchShape, nullptr};
}
} // namespace zr::kernel
