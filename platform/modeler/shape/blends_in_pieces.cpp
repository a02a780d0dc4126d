// Blends that are made before pieces are combined end where these meet, also where the others are flush.
#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/named_parts.h"

namespace zr
{
namespace
{

// Pieces of a combination that stand side by side, as one.
struct Group {
    std::size_t first = 0, count = 0;
    int firstPiece = 0, lastPiece = 0;

    bool hasAll(const std::vector<int>& pieces) const
    {
        return !pieces.empty() && std::ranges::min(pieces) >= firstPiece &&
               std::ranges::max(pieces) <= lastPiece;
    }
};

// The smallest one that has them.
Group groupWith(const Step& combination, int firstPiece, int lastPiece)
{
    Group group;
    int number = 1;
    for (std::size_t i = 0; i < combination.pieces.size(); ++i) {
        const int next = number + pieceCount(combination.pieces[i]);
        if (next > firstPiece && number <= lastPiece) {
            if (group.count++ == 0) {
                group.first = i;
                group.firstPiece = number;
            }
            group.lastPiece = next - 1;
        }
        number = next;
    }
    return group;
}

// What is cut away together is as if it were united before.
Piece groupOf(const Piece& combination, const Group& group)
{
    const Step& step = *combination.step;
    const auto first = step.pieces.begin() + static_cast<std::ptrdiff_t>(group.first);
    const Step::Kind kind = step.kind == Step::Difference && group.first > 0 ? Step::Union : step.kind;
    return movedPiece(group.count == 1
                          ? *first
                          : pieceOf(kind, {}, {first, first + static_cast<std::ptrdiff_t>(group.count)}),
                      combination.place);
}

Piece withGroup(const Piece& combination, const Group& group, const Piece& changed)
{
    std::vector<Piece> pieces = combination.step->pieces;
    const auto first = pieces.begin() + static_cast<std::ptrdiff_t>(group.first);
    *first = movedPiece(changed, combination.place.inverse());
    pieces.erase(first + 1, first + static_cast<std::ptrdiff_t>(group.count));
    return movedPiece(pieceOf(combination.step->kind, {}, std::move(pieces)), combination.place);
}

// The blend's sizes with those of its edges alone, or all others. None: it has none of them.
std::vector<double> sizesAt(const Step& blend, const NamedParts& base, const Group& group, bool isWithin)
{
    const BlendEdges edges(blend);
    const auto sizes = blend.sizes.begin();
    std::vector<double> found(sizes + 1, sizes + static_cast<std::ptrdiff_t>(edges.first));
    const std::size_t none = found.size();
    for (std::size_t i = edges.first; i + edges.width <= blend.sizes.size(); i += edges.width)
        if (group.hasAll(base.piecesAt(static_cast<int>(blend.sizes[i]))) == isWithin)
            found.insert(found.end(), sizes + static_cast<std::ptrdiff_t>(i),
                         sizes + static_cast<std::ptrdiff_t>(i + edges.width));
    return found.size() == none ? std::vector<double>() : found;
}

// Where a blend began before, a line may stay within a face.
SharedShape cleaned(const Piece& piece)
{
    const SharedShape shape = shapeOf(piece).shape;
    return shape ? shapeKernel()->cleaned(shape).shape : nullptr;
}

// A groove below another piece, or a further edge that is blended, would show in corners off the edges.
// Somewhere on these the kernel may leave corners that part nothing.
bool isSameSolid(const Shape& one, const Shape& other)
{
    const double near = one.box().minPoint().distanceTo(one.box().maxPoint()) * 1e-6;
    const auto reachesAll = [=](const Shape& edges, const Shape& corners) {
        return std::ranges::all_of(corners.tables().vertices, [&](const ShapeTables::Vertex& corner) {
            for (int edge = 0; edge < std::ssize(edges.tables().edges); ++edge)
                if (const auto curve = edges.edgeCurve(edge);
                    curve && curve->distanceTo(corner.point) <= near)
                    return true;
            return false;
        });
    };
    return one.tables().faces.size() == other.tables().faces.size() && reachesAll(one, other) &&
           reachesAll(other, one);
}

// In its place.
Piece innerPiece(const Piece& piece)
{
    return movedPiece(piece.step->pieces.front(), piece.place);
}

// A union of one piece, on which blends stand that belong to more.
bool isGroup(const Piece& piece)
{
    return piece.step->kind == Step::Union && piece.step->pieces.size() == 1;
}

struct Blended {
    std::vector<Piece> blends; // the first one first
    Piece base;
};
Blended withoutItsBlends(const Piece& piece)
{
    Blended parts{{}, piece};
    for (; isBlend(*parts.base.step); parts.base = innerPiece(parts.base))
        parts.blends.push_back(parts.base);
    std::ranges::reverse(parts.blends);
    return parts;
}

// Null: it can't. The blend's own coordinates may have another scale.
Piece blendedLike(const Piece& blend, const Shape& itsBase, std::vector<double> sizes, const Piece& piece)
{
    return movedPiece(
        blendedPiece(blend.step->kind, std::move(sizes), movedPiece(piece, blend.place.inverse()), itsBase),
        blend.place);
}

} // namespace

BlendsWithin withBlendsIn(const Piece& history, int firstPiece, int lastPiece)
{
    const auto [blends, whole] = withoutItsBlends(history);
    const Piece combination = isGroup(whole) ? innerPiece(whole) : whole;
    if (!isCombination(*combination.step))
        return {};
    const Group group = groupWith(*combination.step, firstPiece, lastPiece);
    if (group.count == 0 || group.count == combination.step->pieces.size())
        return {};

    Piece same = pieceOf(Step::Union, {}, {groupOf(combination, group)});
    const auto addBlends = [&](bool isWithin) {
        for (const Piece& blend : blends) {
            const NamedParts base(blend.step->pieces.front());
            std::vector<double> sizes =
                same && base.shape() ? sizesAt(*blend.step, base, group, isWithin) : std::vector<double>();
            if (!sizes.empty())
                same = blendedLike(blend, *base.shape(), std::move(sizes), same);
        }
    };
    addBlends(true);
    const Step* const blended = same.step.get();
    if (same)
        same = withGroup(combination, group, same);
    addBlends(false);
    const SharedShape before = cleaned(history), now = cleaned(same);
    return before && now && isSameSolid(*before, *now) ? BlendsWithin{same, blended} : BlendsWithin();
}

// Farther than all of them are wide, and along no face that several may lie in.
static ZrGeMatrix3d wayOff(const Piece& combination)
{
    ZrDbExtents box;
    for (const Piece& piece : combination.step->pieces)
        if (const SharedShape shape = shapeOf(movedPiece(piece, combination.place)).shape)
            box.grow(shape->box());
    const double width = box.minPoint().distanceTo(box.maxPoint());
    return ZrGeMatrix3d::translation(ZrGeVector3d(1.1352, 1.3719, 1.7713) * width);
}

// One of its pieces without the blends that belong to the whole, and the others but for what these were cut
// from far off.
static BlendsOutside partedAt(const Piece& combination, std::size_t blended, const Piece& base)
{
    const Step& step = *combination.step;
    const ZrGeMatrix3d away = combination.place.inverse() * wayOff(combination) * combination.place;
    BlendsOutside parted;
    std::vector<Piece> pieces;
    int number = 1;
    for (std::size_t i = 0; i < step.pieces.size(); ++i) {
        const int next = number + pieceCount(step.pieces[i]);
        const bool stays = i == blended || (i == 0 && step.kind == Step::Difference);
        for (int each = number; each < next && !stays; ++each)
            parted.back[each] = pieceAt(combination, each);
        pieces.push_back(i == blended ? base : stays ? step.pieces[i] : movedPiece(step.pieces[i], away));
        number = next;
    }
    const Step::Kind kind = step.kind == Step::Difference && blended > 0 ? Step::Union : step.kind;
    if (base.step->kind == kind) { // as groupOf joined them
        const auto place = pieces.begin() + static_cast<std::ptrdiff_t>(blended);
        std::vector<Piece> own;
        for (const Piece& each : base.step->pieces)
            own.push_back(movedPiece(each, base.place));
        pieces.insert(pieces.erase(place), own.begin(), own.end());
    }
    parted.history = movedPiece(pieceOf(step.kind, {}, std::move(pieces)), combination.place);
    return parted;
}

BlendsOutside withBlendsOut(const Piece& combination, const std::vector<const Step*>& groupsThatStay)
{
    for (std::size_t i = 0; i < combination.step->pieces.size(); ++i) {
        const Piece& piece = combination.step->pieces[i];
        const auto [blends, base] = withoutItsBlends(piece);
        if (blends.empty() || !isGroup(base) || std::ranges::count(groupsThatStay, piece.step.get()))
            continue;
        BlendsOutside parted = partedAt(combination, i, innerPiece(base));
        for (const Piece& blend : blends) {
            const SharedShape itsBase = shapeOf(blend.step->pieces.front()).shape;
            if (parted.history && itsBase)
                parted.history =
                    blendedLike(movedPiece(blend, combination.place), *itsBase,
                                {blend.step->sizes.begin() + 1, blend.step->sizes.end()}, parted.history);
        }
        if (parted.history)
            return parted;
    }
    return {};
}

} // namespace zr
