/*
 * Changes the order of building steps, so that pieces united after a cut come before it, and puts
 * them back again. On the way in, a piece goes into what the cut is taken from, wrapped in a union
 * of one by which the way back knows it. Both ways flatten a combination into numbered pieces,
 * open its differences into the part cut from and the parts cut away, and join them anew. The
 * kernel is asked beforehand whether a piece would reach into a cut, as it would then lose
 * material.
 */
#include "modeler/shape/later_pieces.h"

#include <algorithm>

#include "modeler/shape/piece_numbers.h"

namespace zr
{
namespace
{

// Some of the first have a part in common with some of the others, once all have changed.
bool willOverlap(const Piece& history, const std::vector<int>& pieces, const std::vector<int>& others,
                 const PieceChanges& changes)
{
    // The changed piece where there is one, else the one in the history.
    const auto shapeThen = [&](int number) {
        const auto changed = changes.find(number);
        return shapeOf(changed == changes.end() ? pieceAt(history, number) : changed->second).shape;
    };
    // Any status but eNothingThere counts as an overlap, a failure too: in doubt the piece stays
    // behind the cut.
    return std::ranges::any_of(pieces, [&](int piece) {
        const SharedShape shape = shapeThen(piece); // null: it has gone
        return shape && std::ranges::any_of(others, [&](int other) {
                   const SharedShape second = shapeThen(other);
                   return second && shapeKernel()->combined(Combination::Intersect, shape, second).status !=
                                        Zorv::eNothingThere;
               });
    });
}

NumberedPieces partsOf(const NumberedPiece& whole)
{
    NumberedPieces parts{whole};
    takeApart(parts, 0);
    return parts;
}

// What the others are cut from.
NumberedPieces unitedFirst(const NumberedPieces& partsOfCut)
{
    const NumberedPiece& first = partsOfCut.front();
    // A union of one stays closed, or the sign that its piece came later would be lost.
    const bool isUnion = first.piece.step->kind == Step::Union && !isUnionOfOne(first.piece);
    return isUnion ? partsOf(first) : NumberedPieces{first};
}

} // namespace

Piece withLaterOnesBeforeCuts(const Piece& combination, const FlushPieces& flush, const PieceChanges& changes)
{
    if (combination.step->kind != Step::Union)
        return combination;
    NumberedPieces pieces = numberedPieces(*combination.step);
    const auto cut = std::ranges::find_if(pieces, [&](const NumberedPiece& each) {
        return each.piece.step->kind == Step::Difference && each.hasAnyOf(flush.own) &&
               each.hasAnyOf(flush.beyond);
    });
    if (cut == pieces.end())
        return combination;

    NumberedPieces parts = partsOf(*cut), united = unitedFirst(parts);
    const std::vector<int> cutAway = allNumbers({parts.begin() + 1, parts.end()});
    // The cut has some of the blend's own numbers, so it can't be chosen to go into itself.
    const auto comesBefore = [&](const NumberedPiece& each) {
        return each.hasAnyOf(flush.on) && !each.hasAnyOf(flush.own) &&
               !willOverlap(combination, each.numbers, cutAway, changes);
    };
    NumberedPieces left;
    for (NumberedPiece& each : pieces)
        if (comesBefore(each))
            united.push_back({inUnionsOfOne(each.piece, 1), each.numbers});
        else if (&each != &*cut)
            left.push_back(each);
    // Only the cut is missing from what is left, so no piece has come before it.
    if (left.size() + 1 == pieces.size())
        return combination;
    parts.front() = asOne(Step::Union, united);
    left.push_back(asOne(Step::Difference, parts));
    // A cut left alone doesn't become a union of one, which would read as a later piece. (A - B) +
    // C thus turns into an emptied combination of (A + [C]) - B.
    const Step::Kind kind = left.size() > 1 ? Step::Union : emptied;
    return movedPiece(combinationOf(kind, std::move(left)), combination.place);
}

// Out of one of a combination's pieces.
static NumberedPieces laterOnesTaken(NumberedPiece& cut)
{
    if (cut.piece.step->kind != Step::Difference)
        return {};
    NumberedPieces parts = partsOf(cut), united, later;
    for (NumberedPiece& each : unitedFirst(parts))
        if (isUnionOfOne(each.piece))
            later.push_back({innerPiece(each.piece), std::move(each.numbers)});
        else
            united.push_back(std::move(each));
    // With nothing else left to cut from, the cut stays whole. Only copies were changed so far.
    if (later.empty() || united.empty())
        return {};
    // One wrapping came off each later piece; one wrapped twice is still marked for the next
    // combination outwards.
    parts.front() = asOne(Step::Union, united);
    cut = asOne(Step::Difference, parts);
    return later;
}

Piece withLaterOnesBehindCuts(const Piece& combination)
{
    if (!isCombination(*combination.step))
        return combination;
    NumberedPieces pieces = numberedPieces(*combination.step), later;
    const bool wasEmptied = combination.step->kind == emptied && pieces.size() == 1;
    bool isSame = true;
    // From the inside out, so that pieces set free further in can be passed on by the cuts around
    // them.
    for (NumberedPiece& each : pieces) {
        const Piece ordered = withLaterOnesBehindCuts(each.piece);
        isSame = isSame && ordered.step == each.piece.step;
        each.piece = ordered;
        if (wasEmptied || combination.step->kind == Step::Union)
            std::ranges::move(laterOnesTaken(each), std::back_inserter(later));
    }
    // Must come before the test for sameness, which would keep the needless combination around a
    // lone piece.
    if (wasEmptied && later.empty() && !isRearranged(pieces.front().piece))
        return movedPiece(pieces.front().piece, combination.place);
    if (isSame && later.empty())
        return combination;
    const Step::Kind kind = later.empty() ? combination.step->kind : Step::Union;
    std::ranges::move(later, std::back_inserter(pieces));
    return movedPiece(combinationOf(kind, std::move(pieces)), combination.place);
}

} // namespace zr
