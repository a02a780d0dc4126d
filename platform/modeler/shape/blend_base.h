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

// The same solid, but the blends beside the flush pieces were made before these were combined with them. They
// stand on a union of nothing else, which tells them from those that the user made there.
struct BlendsWithin {
    Piece history; // null: it would be another solid
    const Step* group = nullptr;
};
BlendsWithin withBlendsIn(const Piece& history, const FlushPieces& flush);

// The way back, while the other pieces stand far off: so it is the same wherever they were in between.
struct BlendsOutside {
    Piece history;     // null: there are none
    PieceChanges back; // the others where they belong
};
BlendsOutside withBlendsOut(const Piece& combination, const std::vector<const Step*>& groupsThatStay);

int firstFaceAt(const Shape& shape, double edge, int besides = -1); // -1: none ends there
} // namespace zr
