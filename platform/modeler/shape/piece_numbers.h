// Pieces keep their numbers when some are combined before the others, and so no longer stand in that order.
#pragma once

#include "modeler/history.h"

namespace zr
{
// What a combination is made of, with the numbers of its own pieces there, which go up.
struct NumberedPiece {
    Piece piece;
    std::vector<int> numbers;

    bool hasAnyOf(const std::vector<int>& pieces) const;
};
using NumberedPieces = std::vector<NumberedPiece>;

NumberedPieces numberedPieces(const Step& step);
std::vector<int> allNumbers(const NumberedPieces& pieces); // one piece after the other
std::vector<int> sortedNumbers(const NumberedPieces& pieces);
// Numbers may be missing: those behind them move up.
Piece combinationOf(Step::Kind kind, NumberedPieces pieces);
NumberedPiece asOne(Step::Kind kind, const NumberedPieces& pieces); // a single one as it is
// It was combined in the same way: its pieces take its place.
void takeApart(NumberedPieces& pieces, std::size_t combined);

int placeOf(const Step& step, int number);             // from 1 on, as the pieces stand below the step
std::vector<int> numbersByPlace(const Piece& history); // of all its pieces
bool hasSoundNumbers(const Step& step);                // not so in a damaged drawing
} // namespace zr
