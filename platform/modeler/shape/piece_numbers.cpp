/*
 * Keeps track of the numbers by which the pieces of a combination are known when they no longer
 * stand in that order. A combination holds these numbers in its sizes, or nothing there if they
 * simply count up from 1. numberedPieces reads them, combinationOf writes them, and takeApart puts
 * the pieces of a combined one back among the others under the numbers they had outside.
 */
#include "modeler/shape/piece_numbers.h"

#include <algorithm>
#include <numeric>

#include "modeler/shape/blend_base.h"

namespace zr
{
namespace
{

bool areNumbered(const Step& step)
{
    return isCombination(step) && !step.sizes.empty();
}

} // namespace

bool NumberedPiece::hasAnyOf(const std::vector<int>& pieces) const
{
    return std::ranges::find_first_of(numbers, pieces) != numbers.end();
}

std::vector<int> allNumbers(const NumberedPieces& pieces)
{
    std::vector<int> all;
    for (const NumberedPiece& each : pieces)
        all.insert(all.end(), each.numbers.begin(), each.numbers.end());
    return all;
}

std::vector<int> sortedNumbers(const NumberedPieces& pieces)
{
    std::vector<int> all = allNumbers(pieces);
    std::ranges::sort(all);
    return all;
}

NumberedPieces numberedPieces(const Step& step)
{
    NumberedPieces pieces;
    // Runs on across the pieces: with counts 2 and 1 and sizes {1, 3, 2}, the first piece gets {1,
    // 3} and the second {2}. Without sizes they get {1, 2} and {3}.
    std::size_t place = 0;
    for (const Piece& piece : step.pieces) {
        std::vector<int> numbers(static_cast<std::size_t>(pieceCount(piece)));
        for (int& number : numbers) {
            ++place;
            number = static_cast<int>(areNumbered(step) ? step.sizes[place - 1] : static_cast<double>(place));
        }
        pieces.push_back({piece, std::move(numbers)});
    }
    return pieces;
}

Piece combinationOf(Step::Kind kind, NumberedPieces pieces)
{
    // The first number of each piece decides the order, so none may come without numbers.
    std::ranges::sort(pieces, {}, [](const NumberedPiece& each) { return each.numbers.front(); });
    const std::vector<int> byPlace = allNumbers(pieces), sorted = sortedNumbers(pieces);
    std::vector<double> numbers;
    // Ranks close the gaps: {2, 7} and {5} are written as 1, 3, 2. Numbers that go up already,
    // such as {2, 5} and {7}, leave the list empty, which is read as 1, 2, 3.
    if (byPlace != sorted)
        for (const int number : byPlace)
            numbers.push_back(
                static_cast<double>(std::ranges::lower_bound(sorted, number) - sorted.begin() + 1));
    std::vector<Piece> inOrder;
    for (NumberedPiece& each : pieces)
        inOrder.push_back(std::move(each.piece));
    return pieceOf(kind, std::move(numbers), std::move(inOrder));
}

NumberedPiece asOne(Step::Kind kind, const NumberedPieces& pieces)
{
    return {pieces.size() == 1 ? pieces.front().piece : combinationOf(kind, pieces), sortedNumbers(pieces)};
}

void takeApart(NumberedPieces& pieces, std::size_t combined)
{
    const NumberedPiece whole = std::move(pieces[combined]);
    NumberedPieces own = numberedPieces(*whole.piece.step);
    for (NumberedPiece& each : own) {
        each.piece = movedPiece(each.piece, whole.piece.place);
        // Numbers within the whole count from 1 and pick from its outer ones: if it has {2, 5, 6},
        // its piece with {1, 3} gets {2, 6}.
        for (int& number : each.numbers)
            number = whole.numbers[static_cast<std::size_t>(number - 1)];
    }
    const auto place = pieces.begin() + static_cast<std::ptrdiff_t>(combined);
    pieces.insert(pieces.erase(place), own.begin(), own.end());
}

int placeOf(const Step& step, int number)
{
    // With sizes {1, 3, 2}, number 3 stands at place 2. A number that isn't among them gives one
    // more than the last place.
    return areNumbered(step)
               ? static_cast<int>(std::ranges::find(step.sizes, number) - step.sizes.begin()) + 1
               : number;
}

std::vector<int> numbersByPlace(const Piece& history)
{
    if (!isMadeOfPieces(*history.step))
        return {1};
    // Each level translates the numbers from the level below into its own: a piece with {2, 5}
    // whose own order is {2, 1} adds 5, then 2.
    std::vector<int> numbers;
    for (const NumberedPiece& each : numberedPieces(*history.step))
        for (const int number : numbersByPlace(each.piece))
            numbers.push_back(each.numbers[static_cast<std::size_t>(number - 1)]);
    return numbers;
}

bool hasSoundNumbers(const Step& step)
{
    if (!areNumbered(step))
        return true;
    std::size_t count = 0;
    for (const Piece& piece : step.pieces)
        count += static_cast<std::size_t>(pieceCount(piece));
    // Each number from 1 to count must occur exactly once: for three pieces {1, 3, 2} will do, but
    // neither {1, 1, 3} nor {1, 2}.
    std::vector<double> all(count), numbers = step.sizes;
    std::iota(all.begin(), all.end(), 1);
    std::ranges::sort(numbers);
    return numbers == all;
}

} // namespace zr
