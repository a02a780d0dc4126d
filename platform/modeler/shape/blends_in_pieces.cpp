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

} // namespace

Piece withBlendsIn(const Piece& history, int firstPiece, int lastPiece)
{
    std::vector<Piece> blends; // the last one first
    Piece combination = history;
    for (; isBlend(*combination.step);
         combination = movedPiece(combination.step->pieces.front(), combination.place))
        blends.push_back(combination);
    std::ranges::reverse(blends);
    if (!isCombination(*combination.step))
        return {};
    const Group group = groupWith(*combination.step, firstPiece, lastPiece);
    if (group.count == 0 || group.count == combination.step->pieces.size())
        return {};

    Piece same = groupOf(combination, group);
    const auto addBlends = [&](bool isWithin) {
        for (const Piece& blend : blends) {
            const NamedParts base(blend.step->pieces.front());
            std::vector<double> sizes =
                same && base.shape() ? sizesAt(*blend.step, base, group, isWithin) : std::vector<double>();
            if (!sizes.empty()) // in its own coordinates, which may have another scale
                same = movedPiece(blendedPiece(blend.step->kind, std::move(sizes),
                                               movedPiece(same, blend.place.inverse()), *base.shape()),
                                  blend.place);
        }
    };
    addBlends(true);
    if (same)
        same = withGroup(combination, group, same);
    addBlends(false);
    const SharedShape before = cleaned(history), now = cleaned(same);
    return before && now && isSameSolid(*before, *now) ? same : Piece();
}

} // namespace zr
