#pragma once

#include "modeler/history.h"

namespace zr
{
inline bool isMadeOfPieces(const Step& step)
{
    return step.kind >= Step::Union && step.kind <= Step::Chamfers;
}
inline bool isCombination(const Step& step)
{
    return step.kind >= Step::Union && step.kind <= Step::Difference;
}
inline bool isBlend(const Step& step)
{
    return step.kind == Step::Fillets || step.kind == Step::Chamfers;
}

// Some things are made earlier than the user did it. Unions of one piece tell where they belong: blends that
// stand on these, to the combination so many levels further up; any other piece, behind so many cuts.
inline bool isUnionOfOne(const Piece& piece)
{
    return piece.step->kind == Step::Union && piece.step->pieces.size() == 1;
}
Piece inUnionsOfOne(Piece piece, int times);
bool isRearranged(const Piece& history);           // it holds some of them
constexpr Step::Kind emptied = Step::Intersection; // of one piece: this still counts as a level
Piece innerPiece(const Piece& piece);              // the first one, in its place

// Where the sizes of a blend name its edges: after the number of edges, and after face and distances of a
// chamfer.
struct BlendEdges {
    explicit BlendEdges(const Step& blend)
        : first(blend.kind == Step::Fillets ? 1 : 4), width(blend.kind == Step::Fillets ? 2 : 1)
    {
    }
    std::size_t first, width;
};

// A damaged drawing may name others, too: they are left out. All of a chamfer have the same width.
std::vector<EdgeRadius> blendedEdges(const Step& blend, const Shape& base);

// A blend is made on the whole, and ends where a flush piece begins that is blended otherwise or not at all.
// The kernel would take both edges or none: so there it is made on its own pieces and all that stand on it,
// before the flush ones are joined.
struct FlushPieces {
    std::vector<int> own, beyond, on; // by their numbers; none beyond: there is no such edge
};
struct BlendElsewhere {
    Piece piece; // null: it can't
    // With a piece: others hide these as yet. The blend would run on along them once they are bared.
    FlushPieces flush = {};
};
// The blend stands on another solid now, which has its coordinates, and may lack one of the pieces (0: it has
// all).
BlendElsewhere blendOn(const Piece& blend, const Piece& base, int gone = 0);

// The same solid, but the blends beside the flush pieces were made before these were combined with them. The
// changes that come tell what else may be.
struct BlendsWithin {
    Piece history; // null: it would be another solid
    const Step* group = nullptr;
};
BlendsWithin withBlendsIn(const Piece& history, const FlushPieces& flush, const PieceChanges& changes);

// A cut that came before such a blend takes all of it away, or nothing. Of a strip the rounding would stay
// beside it, where there was no edge any more.
bool meetCutsAsBefore(const Piece& history);

// The way back, while the other pieces stand far off: so it is the same wherever they were in between.
struct BlendsOutside {
    Piece history;     // null: there are none
    PieceChanges back; // the others where they belong
};
BlendsOutside withBlendsOut(const Piece& combination, const std::vector<const Step*>& groupsThatStay);

// The pieces that change, where none of them stands on another one.
PieceChanges farApart(const Piece& history, const PieceChanges& changes);

int firstFaceAt(const Shape& shape, double edge, int besides = -1); // -1: none ends there
} // namespace zr
