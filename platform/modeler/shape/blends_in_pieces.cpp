// Blends that are made before pieces are combined end where these meet, also where the others are flush.
#include <algorithm>
#include <cmath>
#include <functional>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/later_pieces.h"
#include "modeler/shape/named_parts.h"
#include "modeler/shape/piece_numbers.h"

namespace zr
{
namespace
{

// What a blend is made on, and what is combined with that afterwards.
struct Parted {
    NumberedPieces members, others;
};

// Each piece goes to exactly one side and keeps its order there.
Parted partedBy(const Step& combination, const std::function<bool(const NumberedPiece&)>& isMember)
{
    Parted parted;
    for (NumberedPiece& each : numberedPieces(combination))
        (isMember(each) ? parted.members : parted.others).push_back(std::move(each));
    return parted;
}

// Where own pieces lie together with flush ones, that combination comes first, and is parted in turn.
// Nothing: others that stand on the blend would leave a groove.
Parted partedBeside(const Step& combination, const FlushPieces& flush)
{
    const auto isOwn = [&](const NumberedPiece& each) { return each.hasAnyOf(flush.own); };
    const auto isFlush = [&](const NumberedPiece& each) { return each.hasAnyOf(flush.beyond); };
    const auto isOn = [&](const NumberedPiece& each) { return each.hasAnyOf(flush.on); };
    const Parted own = partedBy(combination, isOwn);
    // A piece can hold both own and flush numbers when it was joined from several. An empty result
    // has no members, which withBlendsIn takes as a refusal.
    if (std::ranges::any_of(own.members, isFlush))
        return combination.kind == Step::Union && std::ranges::any_of(own.others, isOn) ? Parted() : own;
    return partedBy(combination,
                    [&](const NumberedPiece& each) { return isOwn(each) || (isOn(each) && !isFlush(each)); });
}

// What is cut away together is as if it were united before.
Piece joined(const Piece& combination, const Parted& parted)
{
    // Numbers start at 1, and in a difference 1 is what the rest is cut from. If the members are 2
    // and 3, they are united, as 1 - 2 - 3 is the same as 1 - (2 + 3). With 1 among them, they
    // stay a difference. There has to be at least one member.
    const bool isCutAway =
        combination.step->kind == Step::Difference && parted.members.front().numbers.front() > 1;
    return movedPiece(asOne(isCutAway ? Step::Union : combination.step->kind, parted.members).piece,
                      combination.place);
}

Piece withMembers(const Piece& combination, const Parted& parted, const Piece& changed)
{
    NumberedPieces pieces = parted.others;
    // `changed` is placed as seen from outside, so the combination's place is undone here before
    // it is applied to the whole again. The new piece stands for the numbers of all the members.
    pieces.push_back({movedPiece(changed, combination.place.inverse()), sortedNumbers(parted.members)});
    return movedPiece(combinationOf(combination.step->kind, std::move(pieces)), combination.place);
}

// The blend's sizes with those of its edges alone, or all others. None: it has none of them.
std::vector<double> sizesAt(const Step& blend, const NamedParts& base, const std::vector<int>& group,
                            bool isWithin)
{
    // std::ranges::includes needs both lists sorted, and `group` comes from sortedNumbers. An edge
    // for which no pieces are known counts as not within.
    const auto hasAll = [&](std::vector<int> pieces) {
        std::ranges::sort(pieces);
        return !pieces.empty() && std::ranges::includes(group, pieces);
    };
    const BlendEdges edges(blend);
    const auto sizes = blend.sizes.begin();
    // The number of edges is left out, as blendedLike takes sizes without it. For a chamfer this
    // keeps the face and the distances, which alone don't make a blend, so `none` remembers how
    // long that beginning is.
    std::vector<double> found(sizes + 1, sizes + static_cast<std::ptrdiff_t>(edges.first));
    const std::size_t none = found.size();
    // With fillet sizes {12, 3, 2.5, 7, 1}, edge 3 at piece 1, edge 7 at pieces 1 and 2 and a
    // group of {1}, the result is {3, 2.5} within and {7, 1} otherwise.
    for (std::size_t i = edges.first; i + edges.width <= blend.sizes.size(); i += edges.width)
        if (hasAll(base.piecesAt(static_cast<int>(blend.sizes[i]))) == isWithin)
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
    // The tolerance grows with the solid: a box with a diagonal of 200 allows 0.0002.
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
    // Both directions are needed, since a corner that just one of the solids has would pass unseen
    // in the other. The numbers of corners aren't compared, because extra ones may lie along an
    // edge.
    return one.tables().faces.size() == other.tables().faces.size() && reachesAll(one, other) &&
           reachesAll(other, one);
}

struct Blended {
    std::vector<Piece> blends; // the first one first
    // Unions of a single piece below the blends serve as this count: a fillet on two such unions
    // round a + b has 2 levels and a + b as its base.
    int levels = 0;            // that they belong further up
    Piece base;
};
// Goes from the outermost blend inwards and stops at the first step that is neither a blend nor,
// after the blends, a union of one. Blends below such a union stay in the base. innerPiece hands
// on the place, so the results share the coordinates of `piece`.
Blended withoutItsBlends(const Piece& piece)
{
    Blended parted{{}, 0, piece};
    for (; isBlend(*parted.base.step); parted.base = innerPiece(parted.base))
        parted.blends.push_back(parted.base);
    for (; isUnionOfOne(parted.base); parted.base = innerPiece(parted.base))
        ++parted.levels;
    std::ranges::reverse(parted.blends);
    return parted;
}

// Null: it can't. The blend's own coordinates may have another scale.
Piece blendedLike(const Piece& blend, const Shape& itsBase, std::vector<double> sizes, const Piece& piece)
{
    // The sizes use the edge numbers of `itsBase`. The piece is brought into the blend's
    // coordinates so that its distances keep their meaning, and is moved back afterwards.
    return movedPiece(
        blendedPiece(blend.step->kind, std::move(sizes), movedPiece(piece, blend.place.inverse()), itsBase),
        blend.place);
}

} // namespace

Piece inUnionsOfOne(Piece piece, int times)
{
    for (; times > 0; --times)
        piece = pieceOf(Step::Union, {}, {piece});
    return piece;
}

bool isRearranged(const Piece& history)
{
    return isUnionOfOne(history) ||
           (isMadeOfPieces(*history.step) && std::ranges::any_of(history.step->pieces, isRearranged));
}

Piece innerPiece(const Piece& piece)
{
    return movedPiece(piece.step->pieces.front(), piece.place);
}

// Moves blends from a combination down to the group of pieces that they belong to, leaves those on
// other edges on top, and gives the result only if the solid stays the same.
BlendsWithin withBlendsIn(const Piece& history, const FlushPieces& flush, const PieceChanges& changes)
{
    const auto [blends, levels, whole] = withoutItsBlends(history);
    if (!isCombination(*whole.step))
        return {};
    const Piece combination = withLaterOnesBeforeCuts(whole, flush, changes);
    const Parted parted = partedBeside(*combination.step, flush);
    // If all the pieces of a larger combination were members, nothing would be left for the blends
    // to end at.
    if (parted.members.empty() || (parted.others.empty() && combination.step->pieces.size() > 1))
        return {};

    const std::vector<int> group = sortedNumbers(parted.members);
    // One level more than before, since the blends now sit one combination further in.
    Piece same = inUnionsOfOne(joined(combination, parted), levels + 1);
    // Works on `same` as it is when called: first the group alone, later the whole combination.
    // Once a blend can't be made, `same` is null and the rest are skipped.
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
    // Taken now, because `same` is wrapped in further steps below.
    const Step* const blended = same.step.get();
    if (same) {
        const Piece withoutOthers = withMembers(combination, parted, same);
        same = inUnionsOfOne(withoutOthers, levels);
        addBlends(false);
        // Where no blend was left for the outside, the added unions of one would count levels for
        // nothing, so they are dropped.
        if (same && !isBlend(*same.step))
            same = withoutOthers;
    }
    const SharedShape before = cleaned(history), now = cleaned(same);
    return before && now && isSameSolid(*before, *now) ? BlendsWithin{same, blended} : BlendsWithin();
}

// What is cut away that many combinations further up.
struct CutAbove {
    Piece piece;
    int levels = 1;
};

// Tells whether it matters that the piece was blended before the cut and not after it. Shapes
// missing at the start count as no difference, but if one of the two results can't be built at the
// end, that counts as one.
static bool takesStripOff(const Piece& blended, const Blended& own, const Piece& cut)
{
    const SharedShape sharp = shapeOf(own.base).shape, now = shapeOf(blended).shape,
                      tool = shapeOf(cut).shape;
    if (!sharp || !now || !tool)
        return false;
    // What the blends took off the sharp base. A cut that doesn't reach it can't change how they
    // end, which saves the costly comparison below.
    const SharedShape corner = shapeKernel()->combined(Combination::Subtract, sharp, now).shape;
    if (!corner || !shapeKernel()->combined(Combination::Intersect, corner, tool).shape)
        return false;
    // The opposite order: cut the sharp base, then blend it. A blend that can't be made there is
    // passed over.
    Piece cutFirst = combinedPieces(Combination::Subtract, {own.base, cut});
    for (const Piece& blend : own.blends)
        if (const Piece made = blendOn(blend, movedPiece(cutFirst, blend.place.inverse())).piece)
            cutFirst = made;
    const SharedShape before = cleaned(cutFirst),
                      after = cleaned(combinedPieces(Combination::Subtract, {blended, cut}));
    return !before || !after || !isSameSolid(*before, *after);
}

// Carries the cuts from above down to the blended pieces. `cuts` comes by value, so that what one
// branch adds doesn't show in its neighbours.
static bool meetAll(const Piece& piece, std::vector<CutAbove> cuts)
{
    const Blended own = withoutItsBlends(piece);
    if (!own.blends.empty())
        return std::ranges::none_of(cuts, [&](const CutAbove& cut) {
            // A blend is tested against the cuts up to the level it belongs to. With 0 levels it
            // belongs to its own piece, and later cuts may run through it as they like.
            return cut.levels <= own.levels && takesStripOff(piece, own, cut.piece);
        });
    if (!isCombination(*piece.step))
        return true;
    const std::vector<Piece>& pieces = piece.step->pieces;
    // The cuts from above are one level farther off for the pieces. This has to come before the
    // new ones are added, which start at 1.
    for (CutAbove& cut : cuts)
        ++cut.levels;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        std::vector<CutAbove> here = cuts;
        // In a difference, just the first piece is cut by the others.
        if (i == 0 && piece.step->kind == Step::Difference)
            for (std::size_t k = 1; k < pieces.size(); ++k)
                here.push_back({movedPiece(pieces[k], piece.place)});
        if (!meetAll(movedPiece(pieces[i], piece.place), std::move(here)))
            return false;
    }
    return true;
}

bool meetCutsAsBefore(const Piece& history)
{
    return meetAll(history, {});
}

// Farther than all of them are wide, and along no face that several may lie in.
static ZrGeVector3d wayOff(const Piece& combination)
{
    ZrDbExtents box;
    for (const Piece& piece : combination.step->pieces)
        if (const SharedShape shape = shapeOf(movedPiece(piece, combination.place)).shape)
            box.grow(shape->box());
    const double width = box.minPoint().distanceTo(box.maxPoint());
    // Each component is larger than the width, and the whole way is about 2.5 times as long:
    // pieces with a diagonal of 100 move by some 251.
    return ZrGeVector3d(1.1352, 1.3719, 1.7713) * width;
}

PieceChanges farApart(const Piece& history, const PieceChanges& changes)
{
    const ZrGeVector3d way = wayOff(history);
    PieceChanges apart;
    // The numbers in `changes` pick the pieces, which are taken from `history` as they stand
    // there. The right side of the assignment is evaluated first, so size() doesn't count the new
    // entry yet: the first piece moves by one way and the second by two, so they don't land
    // together.
    for (const auto& [number, changed] : changes)
        apart[number] = movedPiece(pieceAt(history, number),
                                   ZrGeMatrix3d::translation(way * static_cast<double>(apart.size() + 1)));
    return apart;
}

// A blend with levels above 0 belongs to a combination round its piece. The search goes down
// through combinations but not below a blend.
static bool holdsBlendsFromAbove(const Piece& piece)
{
    const Blended own = withoutItsBlends(piece);
    return own.blends.empty()
               ? isCombination(*piece.step) && std::ranges::any_of(piece.step->pieces, holdsBlendsFromAbove)
               : own.levels > 0;
}

// One of its pieces without the blends that belong to the whole, and the others but for what these were cut
// from far off.
static BlendsOutside partedAt(const Piece& combination, std::size_t blended, const Piece& base)
{
    const Step& step = *combination.step;
    // The way is measured outside, while the pieces are moved within the combination, so it is
    // turned into the combination's own coordinates.
    const ZrGeMatrix3d away =
        combination.place.inverse() * ZrGeMatrix3d::translation(wayOff(combination)) * combination.place;
    BlendsOutside parted;
    NumberedPieces pieces = numberedPieces(step);
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        // The first piece of a difference stays, since the others are cut from it.
        if (i == blended || (i == 0 && step.kind == Step::Difference))
            continue;
        // A joined piece stands for several numbers, and each gets its own entry with the place it
        // had.
        for (const int number : pieces[i].numbers)
            parted.back[number] = pieceAt(combination, number);
        pieces[i].piece = movedPiece(pieces[i].piece, away);
    }
    pieces[blended].piece = base;
    // Taking the base apart must not change the solid: (A - B) - C is A - B - C, so a first piece
    // may be a difference, and A - (B + C) is the same too, so what is cut away may be a union.
    if (base.step->kind == (step.kind == Step::Difference && blended > 0 ? Step::Union : step.kind) &&
        !holdsBlendsFromAbove(base)) // which would miss their combination
        takeApart(pieces, blended);  // as it was before they were joined
    parted.history = movedPiece(combinationOf(step.kind, std::move(pieces)), combination.place);
    return parted;
}

// They stand on the combination, or are a level nearer to the one that they belong to.
static BlendsOutside withBlendsAbove(const Piece& combination, std::size_t blended, const Blended& own)
{
    BlendsOutside parted = partedAt(combination, blended, own.base);
    // The caller makes sure of at least one level. With 1, the blends stand right on this
    // combination; with 2, one union of one still tells that they belong further up.
    parted.history = inUnionsOfOne(withLaterOnesBehindCuts(parted.history), own.levels - 1);
    for (const Piece& blend : own.blends) {
        // The blend's edge numbers refer to the shape it stood on before, so that shape is needed
        // to find the edges again on the new history.
        const SharedShape itsBase = shapeOf(blend.step->pieces.front()).shape;
        if (parted.history && itsBase)
            parted.history =
                blendedLike(movedPiece(blend, combination.place), *itsBase,
                            {blend.step->sizes.begin() + 1, blend.step->sizes.end()}, parted.history);
    }
    return parted;
}

// What one of its pieces has become.
static BlendsOutside withPieceParted(const Piece& combination, std::size_t changed,
                                     const BlendsOutside& piece)
{
    NumberedPieces pieces = numberedPieces(*combination.step);
    BlendsOutside parted;
    // The inner numbers count from 1 within the changed piece. If that piece stands for numbers
    // {2, 4}, its number 2 is 4 out here. The places were found inside this combination, so its
    // own place is added.
    for (const auto& [number, back] : piece.back)
        parted.back[pieces[changed].numbers[static_cast<std::size_t>(number - 1)]] =
            movedPiece(back, combination.place);
    pieces[changed].piece = piece.history;
    parted.history = movedPiece(combinationOf(combination.step->kind, std::move(pieces)), combination.place);
    return parted;
}

// The first ones that belong so many levels further up than its pieces, or more, by one level.
static BlendsOutside withBlendsRaised(const Piece& combination,
                                      const std::vector<const Step*>& groupsThatStay, int levels)
{
    if (isUnionOfOne(combination))
        return {};
    // Stops at the first piece where it succeeds, so one call raises the blends of one piece.
    for (std::size_t i = 0; i < combination.step->pieces.size(); ++i) {
        const Piece& piece = combination.step->pieces[i];
        if (std::ranges::count(groupsThatStay, piece.step.get()))
            continue;
        BlendsOutside parted;
        // `levels` grows on the way down, so a blend two combinations deep needs at least 2 to be
        // raised. Those that belong to a combination in between stay where they are.
        if (const Blended own = withoutItsBlends(piece); !own.blends.empty() && own.levels >= levels)
            parted = withBlendsAbove(combination, i, own);
        else if (isCombination(*piece.step))
            if (const BlendsOutside below = withBlendsRaised(piece, groupsThatStay, levels + 1);
                below.history)
                parted = withPieceParted(combination, i, below);
        if (parted.history)
            return parted;
    }
    return {};
}

// If there is nothing to raise and no group has to stay, the pieces may still be put in another
// order. An empty history means that nothing has changed.
BlendsOutside withBlendsOut(const Piece& combination, const std::vector<const Step*>& groupsThatStay)
{
    const BlendsOutside parted = withBlendsRaised(combination, groupsThatStay, 1);
    if (parted.history || !groupsThatStay.empty())
        return parted;
    const Piece ordered = withLaterOnesBehindCuts(combination);
    return {ordered.step == combination.step ? Piece() : ordered, {}};
}

} // namespace zr
