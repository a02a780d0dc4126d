/*
 * Builds a wall round a body by moving the skins of simpler pieces of it, uniting these and taking
 * the body out again. The body is first parted at the level of each open face, then, unless it is
 * to be parted by open faces only, cut through its inner corners. Each part remembers on which
 * side of the open faces its wall may lie, and is trimmed to that before the parts are united. A
 * null result means that this way doesn't suit the body.
 */
#include "kernel/walls/stepped_walls.h"

#include <algorithm>
#include <optional>
#include <vector>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepOffset_Analyse.hxx>
#include <BRepOffset_ListOfInterval.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <gp_Pln.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double same = 1e-6; // lengths, and between directions

std::optional<gp_Pln> planeOf(const TopoDS_Shape& face)
{
    const BRepAdaptor_Surface surface(TopoDS::Face(face));
    return surface.GetType() == GeomAbs_Plane ? std::optional(surface.Plane()) : std::nullopt;
}

// Planes that look in opposite directions count as one, too.
bool areOne(const gp_Pln& a, const gp_Pln& b)
{
    return a.Axis().IsParallel(b.Axis(), same) && a.Distance(b.Location()) < same;
}

bool liesIn(const TopoDS_Edge& edge, const gp_Pln& plane)
{
    const BRepAdaptor_Curve curve(edge);
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    // On a curve from 0 to 10 the points at 0, 3 and 10 are checked. The one between catches an
    // arc that has both ends in the plane but bulges out of it.
    return std::ranges::all_of(std::vector{0., 0.3, 1.}, [&](double share) {
        return plane.Distance(curve.Value(first + share * (last - first))) < same;
    });
}

class Edges
{
public:
    explicit Edges(const TopoDS_Shape& body) : m_kinds(body, 0.01)
    {
        TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_faces);
    }

    // Through each inner corner, as few as do for all.
    std::vector<gp_Pln> cuts() const
    {
        std::vector<gp_Pln> cuts;
        // The four inner edges round a block on a plate all lie in the plate's top, so a cut there
        // does for all of them. An edge without a flat face gets no cut.
        forEach(ChFiDS_Concave, [&](const TopoDS_Edge& edge, const std::vector<gp_Pln>& planes) {
            const bool isCut =
                std::ranges::any_of(cuts, [&](const gp_Pln& cut) { return liesIn(edge, cut); });
            if (!isCut && !planes.empty())
                cuts.push_back(planes.front());
        });
        return cuts;
    }

    // Where a cut meets an outer corner the skins of both pieces would stand out beside each other.
    bool areWholeBeside(const gp_Pln& cut) const
    {
        bool areWhole = true;
        // An outer edge in the cut does no harm if one of its own faces lies in that plane, as the
        // cut only runs along that face there.
        forEach(ChFiDS_Convex, [&](const TopoDS_Edge& edge, const std::vector<gp_Pln>& planes) {
            areWhole = areWhole && (!liesIn(edge, cut) || std::ranges::any_of(planes, [&](const gp_Pln& own) {
                           return areOne(own, cut);
                       }));
        });
        return areWhole;
    }

private:
    template <class Take> void forEach(ChFiDS_TypeOfConcavity kind, const Take& take) const
    {
        for (int i = 1; i <= m_faces.Extent(); ++i) {
            const TopoDS_Edge& edge = TopoDS::Edge(m_faces.FindKey(i));
            // The kind at the start of the edge stands for the whole edge.
            const BRepOffset_ListOfInterval& parts = m_kinds.Type(edge);
            if (parts.IsEmpty() || parts.First().Type() != kind)
                continue;
            // Only flat faces give a plane, so the list may be shorter than that of the faces, or
            // empty.
            std::vector<gp_Pln> planes;
            for (const TopoDS_Shape& face : m_faces(i))
                if (const std::optional<gp_Pln> plane = planeOf(face))
                    planes.push_back(*plane);
            take(edge, planes);
        }
    }

    BRepOffset_Analyse m_kinds;
    TopTools_IndexedDataMapOfShapeListOfShape m_faces;
};

// An empty list means that a cut would spoil the skins; a body without inner corners comes back as
// its only piece. The cuts are all found on the whole body, before it is split.
std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, double size)
{
    const Edges edges(body);
    std::vector<TopoDS_Shape> pieces{body};
    for (const gp_Pln& cut : edges.cuts()) {
        if (!edges.areWholeBeside(cut))
            return {};
        const TopoDS_Shape sheet = BRepBuilderAPI_MakeFace(cut, -size, size, -size, size).Shape();
        std::vector<TopoDS_Shape> parted;
        for (const TopoDS_Shape& piece : pieces)
            for (const SharedShape& part : splitBy(piece, sheet))
                parted.push_back(bodyOf(*part));
        pieces = std::move(parted);
    }
    return pieces;
}

// A part of the solid, and where its wall may lie: up to the planes of the open faces, or from there on.
struct Part {
    TopoDS_Shape body;
    std::vector<TopoDS_Shape> within, outOf;
};

// All that lies beyond an open face, as far as the wall may reach. Null: it isn't flat.
TopoDS_Shape roomBeyond(const TopoDS_Face& face, double size)
{
    // The direction comes from the normal in the middle of the face, because the plane alone
    // doesn't tell which side is outside.
    const std::optional<gp_Pln> plane = planeOf(face);
    return plane ? BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(*plane, -size, size, -size, size).Shape(),
                                         middleOfFace(face).normal.Normalized() * size)
                       .Shape()
                 : TopoDS_Shape();
}

// What rises beside an open face, as a pillar does in a pool, has a wall that stands on the face's level.
std::vector<Part> partedAt(const TopoDS_Shape& room, const std::vector<Part>& parts)
{
    std::vector<Part> parted;
    for (const Part& part : parts)
        for (const Combination side : {Combination::Subtract, Combination::Intersect}) {
            const ShapeResult result = combine(side, part.body, room);
            if (!result.shape && result.status != Zorv::eNothingThere)
                throw Refusal(result.status);
            if (!result.shape)
                continue;
            // The copy takes over the limits from earlier open faces, so they add up.
            Part& own = parted.emplace_back(part);
            own.body = bodyOf(*result.shape);
            (side == Combination::Subtract ? own.outOf : own.within).push_back(room);
        }
    return parted;
}

// The first part has nothing to be united with and is taken as it is.
TopoDS_Shape united(const TopoDS_Shape& whole, const TopoDS_Shape& part)
{
    return whole.IsNull() ? part : combined(Combination::Unite, whole, part);
}
} // namespace

// movedSkin is called once for each piece and has to return a solid that also holds the piece,
// since the body is subtracted only at the end.
TopoDS_Shape wallRoundPieces(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness,
                             PartedBy kind, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& movedSkin)
{
    const ZrDbExtents box = boxOf(body);
    // A box of 3 by 4 by 12 has a diagonal of 13, so with a thickness of 1 the size is 42. The
    // sheets and rooms made from it have to reach past the body and its wall.
    const double size = 3 * (box.minPoint().distanceTo(box.maxPoint()) + thickness);
    const std::vector<TopoDS_Face> faces = facesOf(body);
    std::vector<Part> parts{{body, {}, {}}};
    // A single open face that isn't flat ends the attempt, and a number out of range throws.
    for (const int face : openFaces) {
        const TopoDS_Shape beyond = roomBeyond(faces.at(static_cast<std::size_t>(face)), size);
        if (beyond.IsNull())
            return {};
        parts = partedAt(beyond, parts);
    }
    TopoDS_Shape whole;
    std::size_t count = 0;
    for (const Part& part : parts) {
        const std::vector<TopoDS_Shape> pieces =
            kind == PartedBy::OpenFaces ? std::vector{part.body} : piecesOf(part.body, size);
        count += pieces.size();
        TopoDS_Shape skin;
        for (const TopoDS_Shape& piece : pieces)
            skin = united(skin, movedSkin(piece));
        // This is also where a cut that can't be made ends, since no piece came back.
        if (skin.IsNull())
            return {};
        // Trimming has to come before the parts are united: the limits of a pool would otherwise
        // cut the wall off the pillar that rises from it.
        for (const TopoDS_Shape& room : part.outOf)
            skin = combined(Combination::Subtract, skin, room);
        for (const TopoDS_Shape& room : part.within)
            skin = combined(Combination::Intersect, skin, room);
        whole = united(whole, skin);
    }
    // Open faces count as parting even if a single part came out. Otherwise there must be at least
    // two pieces, or nothing was made simpler and the result is null.
    const bool isParted = kind == PartedBy::OpenFaces ? !openFaces.empty() : count > 1;
    return isParted ? combined(Combination::Subtract, whole, body) : TopoDS_Shape();
}
} // namespace zr::kernel
