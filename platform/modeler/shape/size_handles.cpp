// Where pieces of solids can be taken hold of, and which size follows.
#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/same_parts.h"
#include "modeler/surface_recipe.h"

namespace zr
{
namespace
{

// A handle is known to callers by its index in the list. Showing and moving both build the list
// anew from the step, so the order must follow from its kind and sizes alone.
struct Handle {
    ZrGePoint3d at; // in the step's coordinates, as the direction
    ZrGeVector3d along;
    std::vector<std::size_t> sizes; // that grow as it moves
    double growth = 1;              // -1: it moves against the direction of growth
    double centreShare = 0;         // of its way that the middle goes along, so that the other end stays
};
using Handles = std::vector<Handle>;

constexpr double same = 1e-9;

// Both ends share one direction and differ in growth. If a box 10 wide is pulled by 2 at its high
// end, it becomes 12 wide and its middle goes 1 along, so the low end stays at -5. Pulling the low
// end by -2 gives 12 as well and leaves the high end at 5.
void addEnds(Handles& handles, const ZrGePoint3d& low, const ZrGePoint3d& high, int axis, std::size_t size)
{
    ZrGeVector3d along;
    along[axis] = 1;
    handles.push_back({high, along, {size}, 1, 0.5});
    handles.push_back({low, along, {size}, -1, 0.5});
}

Handles ofBox(const std::vector<double>& size)
{
    Handles handles;
    for (int axis = 0; axis < 3; ++axis) {
        ZrGePoint3d end;
        // The sizes are whole lengths about a middle at the origin, so an end lies at half of one.
        end[axis] = size[static_cast<std::size_t>(axis)] / 2;
        addEnds(handles, ZrGePoint3d() - end.asVector(), end, axis, static_cast<std::size_t>(axis));
    }
    return handles;
}

Handles ofWedge(const std::vector<double>& size)
{
    // The two handles of one size needn't face each other in a straight line: only the axis steers
    // the move, and the points may lie wherever suits the body.
    const double x = size[0] / 2, y = size[1] / 2, z = size[2] / 2;
    Handles handles;
    addEnds(handles, {-x, 0, 0}, {x, 0, -z}, 0, 0);
    addEnds(handles, {0, -y, -z}, {0, y, -z}, 1, 1);
    addEnds(handles, {0, 0, -z}, {-x, 0, z}, 2, 2);
    return handles;
}

// Radii that are alike stay so.
Handles ofFrustum(const std::vector<double>& size)
{
    // The height comes first, then the two radii of the base, then the radius at the top.
    const double z = size[0] / 2, x = size[1], y = size[2], top = size[3];
    const bool isRound = std::abs(x - y) < same, isStraight = std::abs(x - top) < same;
    Handles handles;
    addEnds(handles, {0, 0, -z}, {0, 0, z}, 2, 0);
    // The sizes that one pull changes together. A round, straight body lists 1, 2 and 3 and so
    // stays a cylinder. A round one that tapers lists 1 and 2, and its top is left alone.
    std::vector<std::size_t> radii{1};
    if (isRound)
        radii.push_back(2);
    if (isStraight)
        radii.push_back(3);
    // These have no share for the middle: a radius grows to both sides, and the axis must stay.
    for (const double side : {1., -1.}) {
        handles.push_back({{side * x, 0, -z}, {side, 0, 0}, radii});
        // If the radii of the base differ, this side changes the second one alone.
        handles.push_back({{0, side * y, -z}, {0, side, 0}, isRound ? radii : std::vector<std::size_t>{2}});
        // A straight body needs no handle at the top, which follows the base, and a pointed one
        // has no radius there to hold.
        if (!isStraight && top > same)
            handles.push_back({{side * top, 0, z}, {side, 0, 0}, {3}});
    }
    return handles;
}

Handles ofSphere(const std::vector<double>& size)
{
    Handles handles;
    for (int axis = 0; axis < 3; ++axis)
        for (const double side : {1., -1.}) {
            ZrGeVector3d along;
            along[axis] = side;
            // Each direction points outwards, so pulling away from the middle makes the radius
            // grow on all six sides.
            handles.push_back({ZrGePoint3d() + along * size[0], along, {0}});
        }
    return handles;
}

Handles ofTorus(const std::vector<double>& size)
{
    // The first handle changes the radius of the ring, the other two that of its tube, held at the
    // top and at the outer side. With 10 and 2 they lie at (-10, 0, 0), (10, 0, 2) and (12, 0, 0).
    return {{{-size[0], 0, 0}, {-1, 0, 0}, {0}},
            {{size[0], 0, size[1]}, {0, 0, 1}, {1}},
            {{size[0] + size[1], 0, 0}, {1, 0, 0}, {1}}};
}

Handles ofPyramid(const std::vector<double>& size)
{
    const double z = size[0] / 2;
    Handles handles;
    // Both ends of the height, then the radius below and the one above, unless it comes to a
    // point. The second number has no handle.
    addEnds(handles, {0, 0, -z}, {0, 0, z}, 2, 0);
    handles.push_back({{size[2], 0, -z}, {1, 0, 0}, {2}});
    if (size[3] > same)
        handles.push_back({{size[3], 0, z}, {1, 0, 0}, {3}});
    return handles;
}

ZrGeVector3d wayOf(const std::vector<double>& size)
{
    return {size[0], size[1], size[2]};
}

// At the middle of its far end.
Handles ofExtrusion(const Step& step)
{
    // If the area can't be made there is nothing to hold. The handle names no sizes, as the three
    // numbers of an extrusion are one vector and have to change together.
    const ShapeResult area = shapeOf(step.pieces.front());
    if (!area.shape)
        return {};
    const ZrGePoint3d low = area.shape->box().minPoint(), high = area.shape->box().maxPoint();
    return {{low + (high - low) / 2 + wayOf(step.sizes), wayOf(step.sizes).normal(), {}}};
}

Handles handlesOf(const Step& step)
{
    switch (step.kind) {
    case Step::Box: return ofBox(step.sizes);
    case Step::Wedge: return ofWedge(step.sizes);
    case Step::Frustum: return ofFrustum(step.sizes);
    case Step::Sphere: return ofSphere(step.sizes);
    case Step::Torus: return ofTorus(step.sizes);
    case Step::Pyramid: return ofPyramid(step.sizes);
    case Step::Extrusion: return ofExtrusion(step);
    default: return {};
    }
}

// --- Lofts ---

class LoftBorders
{
public:
    explicit LoftBorders(const Step& loft)
    {
        for (const Piece& piece : loft.pieces) {
            // Added before anything can fail, so that section and piece keep the same index even
            // if the section stays empty.
            Curves& section = m_sections.emplace_back();
            const SharedShape area = shapeOf(piece).shape;
            if (!area || area->tables().faces.empty() || area->tables().faces.front().loops.empty())
                continue;
            // The first loop of a plane face is its outline, because the shape has put it there.
            // Holes are left out.
            for (const ShapeTables::Use& use : area->tables().faces.front().loops.front())
                if (std::unique_ptr<ZrGeCurve3d> edge = area->edgeCurve(use.edge)) {
                    // The section gets a bare pointer and the list beside it keeps the curve
                    // alive. Growing that list moves the owners but not the curves, so earlier
                    // pointers stay valid.
                    section.push_back(edge.get());
                    m_curves.push_back(std::move(edge));
                }
        }
    }
    // Good for as long as this object lives, since it owns the curves behind the pointers.
    const std::vector<Curves>& sections() const { return m_sections; }

private:
    std::vector<std::unique_ptr<ZrGeCurve3d>> m_curves;
    std::vector<Curves> m_sections;
};

bool isLoft(const Piece& piece)
{
    return piece && piece.step->kind == Step::Loft;
}

constexpr std::size_t ends = loftEnds - 1; // in the sizes

std::vector<SizeHandle> loftHandles(const Piece& loft)
{
    const LoftWishes wishes = wishesOf(loft.step->sizes, 0);
    const LoftBorders borders(*loft.step);
    std::vector<SizeHandle> places = draftHandles(wishes, borders.sections());
    for (const auto& [isStart, way] : tipWays(wishes, borders.sections()))
        places.push_back(
            {way.point + way.direction * (isStart ? wishes.start : wishes.end).bulge, way.point});
    // All were worked out in the loft's own coordinates and are brought to its place together.
    for (SizeHandle& place : places)
        place = {loft.place * place.at, loft.place * place.from};
    return places;
}

Piece withLoftHandleMoved(const Piece& loft, int handle, const ZrGeVector3d& way)
{
    const LoftBorders borders(*loft.step);
    // Turned into the loft's coordinates, where its wishes and borders are measured.
    const ZrGeVector3d within = loft.place.inverse() * way;
    LoftWishes wishes = withDraftMoved(wishesOf(loft.step->sizes, 0), borders.sections(), handle, within);
    const std::vector<TipWay> tips = tipWays(wishes, borders.sections());
    if (handle >= 0 && handle < std::ssize(tips)) {
        const TipWay& held = tips[static_cast<std::size_t>(handle)];
        // A reference into the wishes, so that the new bulge is part of the numbers from which the
        // loft is built again.
        double& bulge = (held.isStart ? wishes.start : wishes.end).bulge;
        bulge = bulgeMoved(bulge, held.way.direction, within);
    }
    return movedPiece(pieceOf(Step::Loft, numbersOf(wishes), loft.step->pieces), loft.place);
}

// --- Fillets and chamfers ---

struct BlendSize {
    std::size_t size; // in the step's sizes
    Sight corner;     // from the edge that was there into a face, as far as the size
};

bool isBlend(const Piece& piece)
{
    return piece && isBlend(*piece.step);
}

// Below the last step, in their places: what a blend stands on, and the pieces of a combination.
std::vector<Piece> blendedPieces(const Piece& history, bool alsoInPieces)
{
    // The place of the step above is put on each piece, so that whatever is read from them is in
    // the same coordinates as the history. An empty history gives no pieces.
    std::vector<Piece> pieces;
    if (isBlend(history) || (alsoInPieces && history && isCombination(*history.step)))
        for (const Piece& piece : history.step->pieces)
            pieces.push_back(movedPiece(piece, history.place));
    return pieces;
}

// A chamfer shows its sizes at its first edge, a fillet at each.
std::vector<BlendSize> blendSizes(const Step& step)
{
    std::vector<BlendSize> sizes;
    const SharedShape base = shapeOf(step.pieces.front()).shape;
    // Edge numbers are stored among the sizes as floating point numbers and are checked against
    // the table before they are used. A size whose corner can't be found is left out, which is why
    // each entry carries its own index into the sizes.
    const auto add = [&](std::size_t size, double edge, int face) {
        if (!base || face < 0 || edge < 0 || edge >= static_cast<double>(base->tables().edges.size()))
            return;
        const Sight corner = shapeKernel()->intoFace(base, static_cast<int>(edge), face);
        if (!corner.direction.isZeroLength())
            sizes.push_back({size, corner});
    };
    if (step.kind == Step::Fillets) {
        // From the second number on, edge and radius take turns. Of five numbers, 1 and 3 are
        // edges, 2 and 4 their radii. An edge at the end without a radius is passed over.
        for (std::size_t i = 1; base && i + 1 < step.sizes.size(); i += 2)
            add(i + 1, step.sizes[i], firstFaceAt(*base, step.sizes[i]));
    } else if (base && step.sizes.size() > 4) {
        // A chamfer names its face at 1, the two distances at 2 and 3 and its first edge at 4. The
        // first distance goes into the named face, the second into another face at that edge.
        const double claimed = step.sizes[1], edge = step.sizes[4];
        const bool isFace = claimed >= 0 && claimed < static_cast<double>(base->tables().faces.size());
        const int face = isFace ? static_cast<int>(claimed) : -1;
        add(2, edge, face);
        add(3, edge, firstFaceAt(*base, edge, face));
    }
    return sizes;
}

} // namespace

std::vector<std::size_t> smoothnessAt(const Piece& loft, int handle)
{
    if (!isLoft(loft) || handle < 0)
        return {};
    const std::vector<TipWay> tips =
        tipWays(wishesOf(loft.step->sizes, 0), LoftBorders(*loft.step).sections());
    if (handle >= std::ssize(tips))
        return {};
    // Indices into the sizes of the loft. The entry for its end lies two behind the one for its
    // start.
    return {tips[static_cast<std::size_t>(handle)].isStart ? ends : ends + 2};
}

int firstFaceAt(const Shape& shape, double edge, int besides)
{
    // The lowest number wins. The edge is compared as a floating point number, so one that isn't
    // whole belongs to no face. The face to pass over lets a caller ask for the one on the other
    // side.
    for (int face = 0; face < std::ssize(shape.tables().faces); ++face)
        if (face != besides && std::ranges::count(shape.edgesOf(face), edge))
            return face;
    return -1;
}

// The blends that were made last, one on the other: those of the last one first.
std::vector<SizeHandle> blendHandles(const Piece& history, bool alsoInPieces)
{
    std::vector<SizeHandle> places;
    // A radius of 5 puts the handle 5 into the face from the edge that was there, and the size is
    // measured from that edge.
    for (const BlendSize& each : isBlend(history) ? blendSizes(*history.step) : std::vector<BlendSize>())
        places.push_back(
            {history.place * (each.corner.point + each.corner.direction * history.step->sizes[each.size]),
             history.place * each.corner.point, true});
    // The handles below follow piece by piece. Counting and resizing walk the tree in this same
    // order, so a change here must be made there as well.
    for (const Piece& piece : blendedPieces(history, alsoInPieces)) {
        const std::vector<SizeHandle> before = blendHandles(piece, alsoInPieces);
        places.insert(places.end(), before.begin(), before.end());
    }
    return places;
}

static void addHandlesOf(const Piece& history, const Shape& solid, int face, int& count,
                         std::vector<int>& found)
{
    if (isBlend(history)) {
        const SharedShape base = shapeOf(movedPiece(history.step->pieces.front(), history.place)).shape,
                          made = shapeOf(history).shape;
        // The face was made by this blend if its surface appears in the result but not yet in what
        // the blend stands on.
        const bool isOwn =
            base && made && faceLike(*base, solid, face) < 0 && faceLike(*made, solid, face) >= 0;
        const std::vector<BlendSize> sizes = blendSizes(*history.step);
        const auto wayTo = [&](const BlendSize& size) {
            return (history.place * size.corner.point).distanceTo(middleOfFace(solid, face));
        };
        // With no sizes this is the end of the list, but then the loop that reads it doesn't run
        // either.
        const auto nearest = std::ranges::min_element(sizes, {}, wayTo);
        for (const BlendSize& each : sizes) {
            // Both distances of a chamfer may start at the same corner and are then equally near,
            // so both are reported.
            if (isOwn && wayTo(each) <= wayTo(*nearest) + same)
                found.push_back(count);
            // Counted whether it fits or not, since the count must stay equal to the handle's
            // index. It is shared through all levels.
            ++count;
        }
    }
    for (const Piece& piece : blendedPieces(history, true))
        addHandlesOf(piece, solid, face, count, found);
}

std::vector<int> blendHandlesOf(const Piece& history, const Shape& solid, int face)
{
    // The results are indices into the list of blend handles that includes the pieces of
    // combinations.
    int count = 0;
    std::vector<int> found;
    addHandlesOf(history, solid, face, count, found);
    return found;
}

// Edges that go on into each other smoothly keep one radius.
static void setRadius(std::vector<double>& sizes, const SharedShape& base, std::size_t size, double radius)
{
    // Kept apart, because the held radius itself is overwritten while the others are still being
    // compared with it.
    const double before = sizes[size];
    const std::vector<int> line = shapeKernel()->roundedWith(base, {static_cast<int>(sizes[size - 1])});
    // With the pairs (4, 5), (6, 5) and (9, 3), setting the first radius to 8 also sets that of
    // edge 6, if the two edges are in one line. Edge 9 keeps its 3, as does any edge that had a
    // radius of its own.
    for (std::size_t i = 2; i < sizes.size(); i += 2)
        if (i == size || (sizes[i] == before && std::ranges::count(line, static_cast<int>(sizes[i - 1]))))
            sizes[i] = radius;
}

static std::optional<PieceChange> withBlendSized(const Piece& history, int handle, const ZrGeVector3d& way)
{
    const std::vector<BlendSize> own =
        isBlend(history) ? blendSizes(*history.step) : std::vector<BlendSize>();
    const ZrGeVector3d within = history.place.inverse() * way;
    // The blend's own handles come first in the list, so a smaller index is one of them. It must
    // not be negative, which the caller has checked.
    if (handle < std::ssize(own)) {
        const BlendSize& held = own[static_cast<std::size_t>(handle)];
        const Piece& base = history.step->pieces.front();
        std::vector<double> sizes = history.step->sizes;
        // Only the part of the move along the size's direction counts: 5, moved by (3, 4, 0) along
        // X, becomes 8.
        const double size = sizes[held.size] + within.dotProduct(held.corner.direction);
        if (history.step->kind == Step::Fillets)
            setRadius(sizes, shapeOf(base).shape, held.size, size);
        else
            sizes[held.size] = size;
        // What lies below stays as it is and is reported as unchanged.
        return PieceChange{history,
                           movedPiece(pieceOf(history.step->kind, std::move(sizes), {base}), history.place),
                           {unchanged(base)}};
    }
    handle -= static_cast<int>(own.size());
    PieceChange whole{history, {}, {}};
    std::vector<Piece> pieces;
    for (const Piece& piece : history.step->pieces) {
        // Each piece takes as many indices as it has handles. With 2 in the first and 3 in the
        // second, handle 3 is number 1 of the second.
        const int count = static_cast<int>(blendHandles(piece, true).size());
        const bool isHeld = handle >= 0 && handle < count;
        // The pieces are taken without the place of the step above, so they get the move in that
        // step's coordinates.
        const std::optional<PieceChange> now =
            isHeld ? withBlendSized(piece, handle, within) : unchanged(piece);
        // One blend that can't be made again stops the whole change, up to the top.
        if (!now)
            return {};
        whole.pieces.push_back(*now);
        pieces.push_back(now->after);
        // Below zero once the held piece is behind, so that no later piece is taken for it.
        handle -= count;
    }
    // A blend names edges of its base by number, and these may differ on the new base. So it is
    // made again from the whole change and not only from the new piece.
    if (isBlend(history))
        return blendOn(history, whole.pieces.front());
    whole.after = movedPiece(pieceOf(history.step->kind, {}, std::move(pieces)), history.place);
    return whole;
}

Piece withBlendHandleMoved(const Piece& history, int handle, const ZrGeVector3d& way)
{
    if (handle < 0 || handle >= std::ssize(blendHandles(history, true)))
        return history;
    // An unknown handle gives the history back, but a change that fails gives the piece of an
    // empty change, which callers must tell apart.
    return withBlendSized(history, handle, way).value_or(PieceChange()).after;
}

std::vector<SizeHandle> sizeHandles(const Piece& piece)
{
    if (isLoft(piece))
        return loftHandles(piece);
    std::vector<SizeHandle> places;
    for (const Handle& handle : piece ? handlesOf(*piece.step) : Handles()) {
        const std::vector<double>& sizes = piece.step->sizes;
        // An extrusion's handle names no size, so the length of its way stands in for one.
        const double size = handle.sizes.empty() ? wayOf(sizes).length() : sizes[handle.sizes.front()];
        // Going back by the size gives the point it is measured from: the opposite end of a box,
        // the centre of a sphere, the middle of a torus's tube. The last value is true for sizes
        // measured from a middle, such as radii.
        places.push_back({piece.place * handle.at,
                          piece.place * (handle.at - handle.along * (handle.growth * size)),
                          !handle.sizes.empty() && handle.centreShare == 0});
    }
    return places;
}

Piece withHandleMoved(const Piece& piece, int handle, const ZrGeVector3d& way)
{
    if (isLoft(piece))
        return withLoftHandleMoved(piece, handle, way);
    const Handles handles = piece ? handlesOf(*piece.step) : Handles();
    if (handle < 0 || handle >= static_cast<int>(handles.size()))
        return piece;
    const Handle& held = handles[static_cast<std::size_t>(handle)];
    // A move across the handle's direction does nothing. For a piece that is turned, the move is
    // turned back first.
    const double length = (piece.place.inverse() * way).dotProduct(held.along);
    std::vector<double> sizes = piece.step->sizes;
    for (const std::size_t size : held.sizes)
        sizes[size] += held.growth * length;
    // The handle's direction is that of the way with length 1, so this makes the way longer or
    // shorter without tilting it: (0, 0, 10) pulled by 2 becomes (0, 0, 12).
    if (piece.step->kind == Step::Extrusion)
        for (int axis = 0; axis < 3; ++axis)
            sizes[static_cast<std::size_t>(axis)] += held.along[axis] * length;
    // Measured in the step's coordinates, so it is applied before the place, on its right. It is
    // nothing for handles that leave the middle where it is.
    const ZrGeMatrix3d shift = ZrGeMatrix3d::translation(held.along * (length * held.centreShare));
    return movedPiece(pieceOf(piece.step->kind, std::move(sizes), piece.step->pieces), piece.place * shift);
}

} // namespace zr
