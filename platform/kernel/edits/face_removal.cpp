/*
 * Takes faces off a solid and has the kernel's defeaturing close the gap with what lies around it.
 * Several ways are tried in turn, from plain removal to cutting the solid along one of its planes,
 * and the first result that keeps the flat sides elsewhere is taken. A way that yields nothing
 * makes room for the next, and the refusal comes when none is left. A single direct attempt is
 * offered too, which also tells what became of each face.
 */
#include "kernel/edits/face_removal.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepGProp.hxx>
#include <Geom_Plane.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/reshaping.h"
#include "kernel/edits/roundings.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
namespace
{
using Faces = std::vector<int>;
using Way = SharedShape (*)(const SharedShape& solid, const Faces& faces);

bool has(const Faces& all, int one)
{
    return std::ranges::find(all, one) != all.end();
}

// A missing shape, one that isn't a solid and one that fails the check end in the same refusal, so
// what is returned is never null.
SharedShape soundSolid(const ShapeResult& result)
{
    if (!result.shape || !result.shape->isSolid() || !isSound(bodyOf(*result.shape)))
        throw Refusal(Zorv::eNothingClosesGap);
    return result.shape;
}

// The maker belongs to the caller, who can still ask it for the history of the faces once it is
// built.
void closeOver(BRepAlgoAPI_Defeaturing& maker, const TopoDS_Shape& body,
               const std::vector<TopoDS_Face>& faces)
{
    maker.SetShape(body);
    for (const TopoDS_Face& face : faces)
        maker.AddFaceToRemove(face);
    maker.Build();
    if (maker.HasErrors() || maker.HasWarnings()) // a warning: some of them are still there
        throw Refusal(Zorv::eNothingClosesGap);
}

TopoDS_Shape closedBody(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces)
{
    BRepAlgoAPI_Defeaturing maker;
    closeOver(maker, body, faces);
    return maker.Shape();
}

std::vector<TopoDS_Face> facesAt(const SharedShape& solid, const Faces& numbers)
{
    // Numbers are places in the order of facesOf; one beyond its end throws.
    const std::vector<TopoDS_Face> all = facesOf(bodyOf(*solid));
    std::vector<TopoDS_Face> wanted;
    for (const int number : numbers)
        wanted.push_back(all.at(static_cast<std::size_t>(number)));
    return wanted;
}

double areaOf(const TopoDS_Face& face)
{
    GProp_GProps measured;
    BRepGProp::SurfaceProperties(face, measured);
    // Without a density the mass of a surface is its area.
    return measured.Mass();
}

// The gap is closed by what lies round it: flat sides elsewhere stay. Where the kernel reaches farther, the
// end of a boss leaves a hole through the plate below, and one wall of a hollow box fills that.
bool losesOtherSides(const SharedShape& solid, const Faces& faces, const SharedShape& made)
{
    constexpr double little = 1e-6, apart = 1e-6;
    Faces edges;
    for (const int face : faces)
        std::ranges::copy(solid->edgesOf(face), std::back_inserter(edges));
    const auto isBeside = [&](int face) {
        return std::ranges::any_of(solid->edgesOf(face), [&](int edge) { return has(edges, edge); });
    };
    const auto planeOf = [](const SharedShape& shape, int face) {
        return Handle(Geom_Plane)::DownCast(surfaceOfFace(*shape, face));
    };
    const std::vector<TopoDS_Face> before = facesOf(bodyOf(*solid)), after = facesOf(bodyOf(*made));
    for (int face = 0; face < std::ssize(before); ++face) {
        // Chosen faces and those that share an edge with them may change, so they aren't looked
        // at; nor are faces that aren't flat.
        const auto plane = has(faces, face) || isBeside(face) ? nullptr : planeOf(solid, face);
        if (plane.IsNull())
            continue;
        // A side may come back in several faces, so the areas of all that lie in its plane are
        // added up. A side of 100 that is now 60 and 40 has stayed; one with less than 99.9999
        // left is lost.
        const double area = areaOf(before[static_cast<std::size_t>(face)]);
        double left = 0;
        for (int now = 0; now < std::ssize(after) && left < area; ++now)
            if (const auto other = planeOf(made, now);
                !other.IsNull() && plane->Pln().Position().IsCoplanar(other->Pln().Position(), apart, little))
                left += areaOf(after[static_cast<std::size_t>(now)]);
        if (left < (1 - little) * area)
            return true;
    }
    return false;
}

SharedShape atOnce(const SharedShape& solid, const Faces& faces)
{
    return kernel::closedOver(solid, faces).shape;
}

// A rounding that seams have parted goes as a whole: the kernel looks for ever for what closes the gap of one
// piece.
Faces withOtherPieces(const SharedShape& solid, Faces faces)
{
    const std::vector<Rounding> all = roundingsOf(*solid);
    // The size is read anew each time, so pieces that were added are looked at as well: from one
    // end of a chain of three the middle one is found, and from that the other end. Supports may
    // be in either order, {3, 7} or {7, 3}. Faces that aren't roundings add nothing.
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const auto own = std::ranges::find(all, faces[i], &Rounding::face);
        for (const Rounding& each : all)
            if (own != all.end() && has(own->ends, each.face) && !has(faces, each.face) &&
                std::ranges::is_permutation(own->supports, each.supports))
                faces.push_back(each.face);
    }
    return faces;
}

// A hole goes with its rounded rim, a boss with its rounded foot.
SharedShape withTheirRoundings(const SharedShape& solid, const Faces& faces)
{
    Faces all = faces;
    // Supports are looked up among the faces asked for, not among those added, so a rounding that
    // rests only on an added one stays out.
    for (const Rounding& each : roundingsOf(*solid))
        if (!has(all, each.face) &&
            std::ranges::any_of(each.supports, [&](int support) { return has(faces, support); }))
            all.push_back(each.face);
    // With nothing added this would repeat the plain removal.
    if (all.size() == faces.size())
        throw Refusal(Zorv::eNothingClosesGap);
    return atOnce(solid, all);
}

// --- Part by part ---

// What stands on a plate, as if the plate weren't there.
std::optional<TopoDS_Shape> cutApart(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces,
                                     const gp_Pln& plane)
{
    TopTools_ListOfShape bodies, tools;
    bodies.Append(body);
    // A face made from a bare plane has no bounds, so it cuts through the whole body.
    tools.Append(BRepBuilderAPI_MakeFace(plane).Face());
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(bodies);
    splitter.SetTools(tools);
    // The body is still that of the solid, which is needed unchanged when the next plane is tried.
    splitter.SetNonDestructive(true);
    splitter.Build();
    // Fewer than two parts: the plane cuts nothing off, and closing them one by one would gain
    // nothing.
    if (splitter.HasErrors() || splitter.Shape().NbChildren() < 2)
        return {};
    // The cut may have split the chosen faces, so their pieces are what has to go. A face without
    // an entry in the history came through as it was and stands for itself.
    TopTools_ListOfShape wanted;
    for (const TopoDS_Face& face : faces) {
        TopTools_ListOfShape now = splitter.Modified(face);
        if (now.IsEmpty())
            now.Append(face);
        wanted.Append(now);
    }
    TopoDS_Shape whole;
    for (TopExp_Explorer piece(splitter.Shape(), TopAbs_SOLID); piece.More(); piece.Next()) {
        std::vector<TopoDS_Face> own;
        for (const TopoDS_Face& face : facesOf(piece.Current()))
            if (contains(wanted, face))
                own.push_back(face);
        // Each part closes its own gap before it is joined to the others, so the faces of one
        // can't reach into another. A part without chosen faces is taken as it is. The first part
        // starts the whole, and every union after it has to be a sound solid again.
        const TopoDS_Shape part = own.empty() ? piece.Current() : closedBody(piece.Current(), own);
        const ShapeResult united = whole.IsNull() ? shapeOf(part) : combine(Combination::Unite, whole, part);
        whole = bodyOf(*soundSolid(united));
    }
    return whole;
}

SharedShape partByPart(const SharedShape& solid, const Faces& faces)
{
    Faces edges;
    for (const int face : faces)
        std::ranges::copy(solid->edgesOf(face), std::back_inserter(edges));
    for (int face = 0; face < std::ssize(solid->tables().faces); ++face) {
        const auto plane = Handle(Geom_Plane)::DownCast(surfaceOfFace(*solid, face));
        const Faces own = solid->edgesOf(face);
        // A plane is worth a cut where it meets a chosen face at an edge with a crease. Where they
        // run smoothly into each other, as a flat side does into its rounding, the edge doesn't
        // count.
        const auto meets = [&](int edge) {
            return has(edges, edge) && std::ranges::none_of(faces, [&](int other) {
                       return has(solid->edgesOf(other), edge) && isSmooth(*solid, edge, face, other);
                   });
        };
        if (has(faces, face) || plane.IsNull() || std::ranges::none_of(own, meets))
            continue;
        // An empty result sends the loop on to the next plane; the first one whose parts close and
        // unite ends it.
        const auto whole =
            guarded([&] { return cutApart(bodyOf(*solid), facesAt(solid, faces), plane->Pln()); },
                    std::optional<TopoDS_Shape>());
        if (whole)
            return soundSolid(shapeOf(*whole));
    }
    throw Refusal(Zorv::eNothingClosesGap);
}
} // namespace

ChangedSolid closedOver(const SharedShape& solid, const Faces& faces)
{
    BRepAlgoAPI_Defeaturing maker;
    closeOver(maker, bodyOf(*solid), facesAt(solid, faces));
    // Braces are evaluated from left to right, so an unsound result is refused before the history
    // is read. The outer list follows the faces of the old solid, the numbers within count those
    // of the new shape.
    return {soundSolid(shapeOf(maker.Shape())),
            piecesAfter(maker, facesOf(bodyOf(*solid)), facesOf(maker.Shape()))};
}

SharedShape withoutFaces(const SharedShape& solid, const Faces& chosen)
{
    const Faces faces = withOtherPieces(solid, chosen);
    // Every way starts from the unchanged solid, with the widened choice of faces. A result that
    // closed the gap but lost a flat side elsewhere is dropped like a failed one.
    for (const Way way : {atOnce, withTheirRoundings, withoutRoundings, partByPart})
        if (const SharedShape made = guarded([&] { return way(solid, faces); }, {});
            made && !losesOtherSides(solid, faces, made))
            return made;
    throw Refusal(Zorv::eNothingClosesGap);
}
} // namespace zr::kernel
