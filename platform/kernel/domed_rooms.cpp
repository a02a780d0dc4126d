/*
 * Makes the room inside a body that has a flat foot, upright walls and one dome. Each flat face is
 * tried as the foot, and DomedBody judges by the lean of the other faces whether the body is of
 * this kind. Then a plain column over the foot is hollowed by the caller's function, and what lies
 * above the lowered dome is cut from its room. An empty shape means that no foot fits, that a wall
 * is open or that the cut gave nothing.
 */
#include "kernel/domed_rooms.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/booleans.h"
#include "kernel/form_exchange.h"
#include "kernel/measures.h"
#include "kernel/sheets.h"

namespace zr::kernel
{
namespace
{
constexpr double along = 1e-6; // between directions

// The cosine of the steepest and of the flattest place, against the direction.
std::pair<double, double> leanOf(const TopoDS_Face& face, const gp_Vec& direction)
{
    // Seven places each way, 49 in all. The direction must have length 1, or the products are no
    // cosines.
    constexpr int steps = 6;
    double u[2] = {}, v[2] = {};
    BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
    // The wrong way round, so that the first place replaces both.
    std::pair<double, double> lean{1, -1};
    for (int i = 0; i <= steps; ++i)
        for (int k = 0; k <= steps; ++k) {
            gp_Pnt point;
            gp_Vec normal;
            // This normal heeds the orientation of the face, so it points out of the body.
            BRepGProp_Face(face).Normal(std::lerp(u[0], u[1], double(i) / steps),
                                        std::lerp(v[0], v[1], double(k) / steps), point, normal);
            if (normal.Magnitude() < Precision::Confusion())
                continue; // a pole
            const double cosine = normal.Normalized().Dot(direction);
            lean = {std::min(lean.first, cosine), std::max(lean.second, cosine)};
        }
    return lean;
}

class DomedBody
{
public:
    // The foot is flat. What isn't a wall and lies above it is the dome.
    DomedBody(const std::vector<TopoDS_Face>& faces, std::size_t foot)
        : m_foot(faces[foot]), m_up(-middleOfFace(m_foot).normal)
    {
        int domes = 0;
        for (std::size_t i = 0; i < faces.size(); ++i) {
            const auto [least, most] = leanOf(faces[i], m_up);
            const bool isWall = least > -along && most < along;
            if (i == foot || isWall)
                continue;
            // Means something only when there is just one; otherwise it is the last that was
            // found.
            m_dome = i;
            // Only a sum of 1 passes. A cap whose steepest place has a cosine of 0.8 adds 1. A
            // flat lid adds 2, and so does a face that is upright or hangs over at some place; two
            // caps make 2 as well.
            domes += least > along && least < 1 - along ? 1 : 2; // flat ones are easy without this
        }
        m_isOne = domes == 1;
    }

    bool isOne() const { return m_isOne; }
    std::size_t dome() const { return m_dome; }

    // Upwards from so far below its foot, beyond the dome.
    TopoDS_Shape column(double below, double height) const
    {
        gp_Trsf down;
        down.SetTranslation(m_up * -below);
        // With 4 below and a height of 100, it reaches from -4 to 100, counted from the foot.
        return BRepPrimAPI_MakePrism(BRepBuilderAPI_Transform(m_foot, down, true).Shape(),
                                     m_up * (below + height))
            .Shape();
    }

    // All that lies above the dome when that has moved inwards.
    TopoDS_Shape sky(const TopoDS_Face& dome, double thickness, double height) const
    {
        constexpr double beyond = 3; // times the thickness
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(dome);
        double u[2] = {}, v[2] = {}, most[4] = {};
        BRepTools::UVBounds(dome, u[0], u[1], v[0], v[1]);
        surface->Bounds(most[0], most[1], most[2], most[3]);
        gp_Pnt middle;
        gp_Vec alongU, alongV;
        surface->D1((u[0] + u[1]) / 2, (v[0] + v[1]) / 2, middle, alongU, alongV);
        // The surface's own normal may point either way, whatever the orientation of the face, and
        // the offset goes along it. For a thickness of 2 it is -2 when that normal points up, so
        // the dome moves down in both cases.
        const bool isOutwards = alongU.Crossed(alongV).Dot(m_up) > 0;
        const Handle(Geom_OffsetSurface) offset =
            new Geom_OffsetSurface(surface, isOutwards ? -thickness : thickness);
        Handle(Geom_Surface) moved = offset->Surface(); // of the same kind, where there is one
        if (moved.IsNull())
            moved = offset;
        // Lengths become steps of the parameters: 3 times a thickness of 2, where the surface runs
        // 10 for each unit of u, gives 0.6. The speed is taken at the middle only.
        const double moreU = beyond * thickness / alongU.Magnitude(),
                     moreV = beyond * thickness / alongV.Magnitude();
        // Wider than the dome, so that the sky also covers the border of the room, but never
        // beyond the surface's own bounds, such as the poles of a sphere.
        const TopoDS_Face face =
            BRepBuilderAPI_MakeFace(moved, std::max(u[0] - moreU, most[0]), std::min(u[1] + moreU, most[1]),
                                    std::max(v[0] - moreV, most[2]), std::min(v[1] + moreV, most[3]),
                                    Precision::Confusion())
                .Face();
        return BRepPrimAPI_MakePrism(face, m_up * height).Shape();
    }

private:
    // Must stay before m_up, which is worked out from it.
    const TopoDS_Face m_foot;
    const gp_Vec m_up;
    std::size_t m_dome = 0;
    bool m_isOne = false;
};

TopoDS_Shape roomIn(const TopoDS_Shape& walls)
{
    std::vector<TopoDS_Shape> bodies;
    for (TopExp_Explorer skin(walls, TopAbs_SHELL); skin.More(); skin.Next())
        bodies.push_back(solidIn(skin.Current()));
    // A hollowed body has two skins, the outer one and that of the room. Any other number throws,
    // and nothing here catches it.
    if (bodies.size() != 2)
        throw Standard_DomainError("no room inside");
    // Each skin is now a solid of its own, and the room is the smaller.
    return *std::ranges::min_element(bodies, {}, roughVolumeOf);
}
} // namespace

TopoDS_Shape roomUnderDome(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness,
                           const std::function<TopoDS_Shape(const TopoDS_Shape&)>& hollowed)
{
    const std::vector<TopoDS_Face> faces = facesOf(body);
    const ZrDbExtents box = boxOf(body);
    // No place of the body is further from the foot than the diagonal of its box, so twice that
    // ends well above the dome.
    const double height = 2 * (box.maxPoint() - box.minPoint()).length();
    for (std::size_t foot = 0; foot < faces.size(); ++foot) {
        if (BRepAdaptor_Surface(faces[foot]).GetType() != GeomAbs_Plane)
            continue;
        const DomedBody domed(faces, foot);
        if (!domed.isOne())
            continue;
        const auto isOpen = [&](std::size_t face) { return openFaces.contains(static_cast<int>(face)); };
        // Counts how many open faces the foot and the dome account for. With 0 and 3 open, foot 0
        // and dome 5, that is 2 against 1, so 3 is a wall.
        if (std::ssize(openFaces) > isOpen(foot) + isOpen(domed.dome())) // a wall is
            return {};
        // Under an open foot the column begins lower, so that its floor lies below the foot and
        // the room runs out through it.
        const TopoDS_Shape room = roomIn(hollowed(domed.column(isOpen(foot) ? 2 * thickness : 0, height)));
        // The room of the column already goes on past the dome, so leaving it uncut opens the
        // dome.
        if (isOpen(domed.dome()))
            return room;
        // Twice the height, counted from the dome, ends above the column, so nothing of the room
        // is left over the sky.
        const ShapeResult low =
            combine(Combination::Subtract, room, domed.sky(faces[domed.dome()], thickness, 2 * height));
        return low.shape ? bodyOf(*low.shape) : TopoDS_Shape();
    }
    return {};
}
} // namespace zr::kernel
