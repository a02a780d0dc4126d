/*
 * Finds the room inside a body with straight walls and a bent end above or below. It tries
 * directions in which the walls might run, and DomedBody sorts the faces for each into walls and
 * two ends. For the first that fits, a straight column with the same outline is hollowed by the
 * given function, and its room is cut off where each closed end lies after moving inwards. So the
 * bent ends never have to be hollowed together with the walls. An empty shape tells that the body
 * is of another kind or that a cut failed.
 */
#include "kernel/walls/domed_rooms.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <gp_Ax3.hxx>
#include <gp_Pln.hxx>
#include <Precision.hxx>
#include <ShapeFix_Face.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
constexpr double along = 1e-6; // between directions

// The cosine of the steepest and of the flattest place, against the direction.
std::pair<double, double> leanOf(const TopoDS_Face& face, const gp_Vec& direction)
{
    constexpr int steps = 6;
    double u[2] = {}, v[2] = {};
    BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
    std::pair<double, double> lean{1, -1};
    // Seven by seven places over the parameters of the face, with normals that follow its
    // orientation. A wall gives about 0 for both ends of the range, a flat top 1 and 1, a shallow
    // dome perhaps 0.8 and 1.
    for (int i = 0; i <= steps; ++i)
        for (int k = 0; k <= steps; ++k) {
            gp_Pnt point;
            gp_Vec normal;
            BRepGProp_Face(face).Normal(std::lerp(u[0], u[1], double(i) / steps),
                                        std::lerp(v[0], v[1], double(k) / steps), point, normal);
            if (normal.Magnitude() < Precision::Confusion())
                continue; // a pole
            const double cosine = normal.Normalized().Dot(direction);
            lean = {std::min(lean.first, cosine), std::max(lean.second, cosine)};
        }
    return lean;
}

// Beyond its tip the side of a cone would open again, as that of another one. The foot lies on the right
// side.
void endAtTip(const Handle(Geom_Surface) & surface, double foot, double& from, double& to)
{
    const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface);
    if (cone.IsNull())
        return;
    // The radius is RefRadius + v * sin(angle), which is 0 here. With a radius of 10 and 30
    // degrees the tip lies at -20, and a foot at 0 keeps only what is above that.
    const double tip = -cone->RefRadius() / std::sin(cone->SemiAngle());
    foot > tip ? void(from = std::max(from, tip)) : void(to = std::min(to, tip));
}

// Walls that run straight up, and an end above and below, at least one of them bent.
class DomedBody
{
public:
    DomedBody(const std::vector<TopoDS_Face>& faces, const gp_Vec& up) : m_faces(faces), m_up(up)
    {
        bool isBent = false, areAllKnown = true;
        for (std::size_t i = 0; i < faces.size(); ++i) {
            const auto [least, most] = leanOf(faces[i], up);
            // Square to the direction everywhere: a wall.
            if (least > -along && most < along)
                continue;
            // An end has to lean to one side all over. A dome that meets its walls smoothly has a
            // cosine of 0 at its foot, so it is neither above nor below, and the body isn't taken.
            const bool isAbove = least > along, isFlat = isAbove ? least > 1 - along : most < along - 1;
            // A second end on the same side rules the body out as well.
            areAllKnown &= (isAbove || most < -along) && !m_ends[isAbove];
            m_ends[isAbove] = i;
            if (isFlat)
                m_flatEnd = i;
            isBent |= !isFlat;
        }
        m_isOne = isBent && areAllKnown && m_ends[0] && m_ends[1];
    }

    bool isOne() const { return m_isOne; }
    // Only when isOne() holds, as either end may be missing otherwise.
    std::array<std::size_t, 2> ends() const { return {*m_ends[0], *m_ends[1]}; }

    // The same outline all along, a little beyond both ends.
    TopoDS_Shape column(const TopoDS_Shape& body, double height, double beyond) const
    {
        // A flat end already shows the outline. With both ends bent it has to be cut out of the
        // walls.
        const TopoDS_Shape outline = m_flatEnd ? inPlainPieces(m_faces[*m_flatEnd]) : halfway(body, height);
        const double start = heightOf(middleOfFace(TopoDS::Face(outline)).point);
        gp_Trsf turn, down;
        // Into axes whose Z is the direction, so that the box tells heights along it even if the
        // body lies askew.
        turn.SetTransformation(gp_Ax3(gp::Origin(), gp_Dir(m_up)));
        const ZrDbExtents box = boxOf(BRepBuilderAPI_Transform(body, turn, true).Shape());
        const double low = box.minPoint().z - beyond, high = box.maxPoint().z + beyond;
        // From the height of the outline to the lower end of the column, whichever end it came
        // from. With a body from 0 to 50 and 6 beyond, the column runs from -6 to 56.
        down.SetTranslation(m_up * (low - start));
        return BRepPrimAPI_MakePrism(BRepBuilderAPI_Transform(outline, down, true).Shape(),
                                     m_up * (high - low))
            .Shape();
    }

    // All that lies beyond an end when that has moved inwards.
    TopoDS_Shape beyond(std::size_t end, double thickness, double height) const
    {
        constexpr double wider = 3; // times the thickness
        const TopoDS_Face& face = m_faces[end];
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
        double u[2] = {}, v[2] = {}, most[4] = {};
        BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
        surface->Bounds(most[0], most[1], most[2], most[3]);
        gp_Pnt middle;
        gp_Vec alongU, alongV;
        surface->D1((u[0] + u[1]) / 2, (v[0] + v[1]) / 2, middle, alongU, alongV);
        const gp_Vec outwards = end == m_ends[1] ? m_up : -m_up;
        // The normal of the bare surface, as the offset follows that and not the orientation of
        // the face. Its sign is chosen so that the end moves into the body.
        const bool isOutwards = alongU.Crossed(alongV).Dot(outwards) > 0;
        const Handle(Geom_OffsetSurface) offset =
            new Geom_OffsetSurface(surface, isOutwards ? -thickness : thickness);
        // Surface() gives nothing where the offset is of no simpler kind; the offset itself does
        // then.
        Handle(Geom_Surface) moved = offset->Surface(); // of the same kind, where there is one
        if (moved.IsNull())
            moved = offset;
        // The lid must reach past the walls, or a rim of the room would stay. Lengths become
        // parameters by the speed at the middle: on a cylinder with radius 20, a thickness of 2
        // asks for 6 more, or 0.3 in U.
        const double moreU = wider * thickness / alongU.Magnitude(),
                     moreV = wider * thickness / alongV.Magnitude();
        // Never past the bounds of the surface itself, as beyond the poles of a sphere.
        double from = std::max(v[0] - moreV, most[2]), to = std::min(v[1] + moreV, most[3]);
        const auto width = [&](double place) {
            return surface->DN((u[0] + u[1]) / 2, place, 1, 0).Magnitude();
        };
        // On a cone the circle is wider at the foot, which is how that is told from the tip. The
        // tip is that of the moved cone, which isn't where the given one had it.
        endAtTip(moved, width(v[0]) > width(v[1]) ? v[0] : v[1], from, to);
        const TopoDS_Face lid =
            BRepBuilderAPI_MakeFace(moved, std::max(u[0] - moreU, most[0]), std::min(u[1] + moreU, most[1]),
                                    from, to, Precision::Confusion())
                .Face();
        return BRepPrimAPI_MakePrism(lid, outwards * height).Shape();
    }

private:
    double heightOf(const gp_Pnt& point) const { return gp_Vec(gp::Origin(), point).Dot(m_up); }

    // Among the sides of a joined outline are planes and cylinders, which are moved exactly.
    static TopoDS_Face inPlainPieces(const TopoDS_Face& face)
    {
        const TopoDS_Wire outer = BRepTools::OuterWire(face);
        // The name is spelled out in full because this method hides the function of the same name.
        BRepBuilderAPI_MakeFace plain(BRepAdaptor_Surface(face).Plane(), kernel::inPlainPieces(outer));
        for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next())
            if (!loop.Current().IsSame(outer))
                plain.Add(kernel::inPlainPieces(TopoDS::Wire(loop.Current())));
        // Holes must run against the outer border, whichever way their wires came.
        ShapeFix_Face inside(plain.Face());
        inside.FixOrientation();
        return inside.Face();
    }

    // Between the borders of both ends.
    TopoDS_Shape halfway(const TopoDS_Shape& body, double size) const
    {
        // The highest border below and the lowest above; between them there are walls all round.
        // With 5 and 18 the cut goes at 11.5.
        double low = -INFINITY, high = INFINITY;
        for (const bool isAbove : {false, true})
            for (TopExp_Explorer each(m_faces[*m_ends[isAbove]], TopAbs_EDGE); each.More(); each.Next()) {
                const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
                // Poles and seams run over the end, not around it, and would spoil the heights.
                if (BRep_Tool::Degenerated(edge) || BRep_Tool::IsClosed(edge, m_faces[*m_ends[isAbove]]))
                    continue;
                const BRepAdaptor_Curve curve(edge);
                constexpr int steps = 8;
                for (int i = 0; i <= steps; ++i) {
                    const double place =
                        std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps);
                    const double height = heightOf(curve.Value(place));
                    isAbove ? void(high = std::min(high, height)) : void(low = std::max(low, height));
                }
            }
        // Where the ends overlap in height, no flat cut meets walls alone.
        if (!(low < high))
            throw Standard_DomainError("the walls end nowhere at the same height");
        const gp_Vec middle(gp::Origin(), middleOfFace(m_faces[*m_ends[0]]).point);
        // Moved only along the direction, from the middle of the lower end to the height of the
        // cut.
        const gp_Pnt center = gp::Origin().Translated(middle + m_up * ((low + high) / 2 - middle.Dot(m_up)));
        BRepAlgoAPI_Common section(
            BRepBuilderAPI_MakeFace(gp_Pln(center, gp_Dir(m_up)), -size, size, -size, size).Face(), body);
        const TopExp_Explorer face(section.Shape(), TopAbs_FACE);
        if (!face.More())
            throw Standard_DomainError("no section");
        return face.Current();
    }

    const std::vector<TopoDS_Face>& m_faces;
    const gp_Vec m_up;
    std::optional<std::size_t> m_ends[2], m_flatEnd; // below and above
    bool m_isOne = false;
};

// In which walls may run: square to a flat face, or along what isn't flat or where two flat ones meet.
std::vector<gp_Vec> directionsIn(const std::vector<TopoDS_Face>& faces)
{
    std::vector<gp_Vec> normals, all;
    const auto add = [](std::vector<gp_Vec>& list, const gp_Vec& direction) {
        // Parallel counts for opposite ones too, so that each line is tried once.
        if (std::ranges::none_of(list, [&](const gp_Vec& each) { return each.IsParallel(direction, along); }))
            list.push_back(direction.Normalized());
    };
    for (const TopoDS_Face& face : faces) {
        const BRepAdaptor_Surface surface(face);
        switch (surface.GetType()) {
        case GeomAbs_Plane: add(normals, surface.Plane().Axis().Direction()); break;
        case GeomAbs_Cylinder: add(all, surface.Cylinder().Axis().Direction()); break;
        case GeomAbs_SurfaceOfExtrusion: add(all, surface.Direction()); break;
        default: break;
        }
    }
    // Axes of bent walls come first in the list, then the normals. The order matters, as the first
    // direction that fits is taken.
    for (const gp_Vec& normal : normals)
        add(all, normal);
    // Walls of flat faces only run along the line in which two of them meet. The normals in the
    // list aren't parallel, so the product isn't zero.
    if (normals.size() > 1)
        add(all, normals[0].Crossed(normals[1]));
    return all;
}

TopoDS_Shape roomIn(const TopoDS_Shape& walls)
{
    std::vector<TopoDS_Shape> bodies;
    for (TopExp_Explorer skin(walls, TopAbs_SHELL); skin.More(); skin.Next())
        bodies.push_back(solidIn(skin.Current()));
    // One skin outside and one around the room. With one, there is no room; with more, it fell
    // apart.
    if (bodies.size() != 2)
        throw Standard_DomainError("no room inside");
    // The room lies within the other, so it is the smaller one.
    return *std::ranges::min_element(bodies, {}, roughVolumeOf);
}
} // namespace

TopoDS_Shape roomUnderDome(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness,
                           const std::function<TopoDS_Shape(const TopoDS_Shape&)>& hollowed)
{
    const std::vector<TopoDS_Face> faces = facesOf(body);
    const ZrDbExtents box = boxOf(body);
    // Twice the diagonal, so that cuts and prisms of this size reach past the body from anywhere
    // in it.
    const double height = 2 * (box.maxPoint() - box.minPoint()).length();
    for (const gp_Vec& up : directionsIn(faces)) {
        const DomedBody domed(faces, up);
        if (!domed.isOne())
            continue;
        // The column needs to be longer than the body, as hollowing closes its ends too. With a
        // thickness of 2 it stands out by 6, and its room still by 4, so that the ends cut it and
        // not those caps.
        TopoDS_Shape room = roomIn(hollowed(domed.column(body, height, 3 * thickness)));
        std::size_t openEnds = 0;
        for (const std::size_t end : domed.ends()) {
            if (openFaces.contains(static_cast<int>(end))) {
                // Nothing is cut here, so the room goes on through the open end and out of the
                // body.
                ++openEnds;
                continue;
            }
            const ShapeResult rest =
                combine(Combination::Subtract, room, domed.beyond(end, thickness, 2 * height));
            // Without a result there is no telling which part of the room would be wrong, so none
            // is given.
            if (!rest.shape)
                return {};
            room = bodyOf(*rest.shape);
        }
        // Each open face has to be one of the two ends.
        return openEnds == openFaces.size() ? room : TopoDS_Shape(); // else a wall is open
    }
    return {};
}
} // namespace zr::kernel
