// Pieces that change below the blends that stand on them.
#pragma once

#include <optional>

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

// What a piece has become, and what those that it is made of have. `after`: null, it has gone.
struct PieceChange {
    Piece before, after;
    std::vector<PieceChange> pieces = {};
};
inline PieceChange unchanged(const Piece& piece)
{
    return {piece, piece};
}

// The blend stands on what its piece has become: on the same edges, as the kernel's records tell. Nothing:
// one of them is no more, or has become one with an edge that isn't blended so. Edges may go with a piece
// that has gone.
enum class LostEdges { Refused, Left };
std::optional<PieceChange> blendOn(const Piece& blend, const PieceChange& base,
                                   LostEdges lost = LostEdges::Refused);

int firstFaceAt(const Shape& shape, double edge, int besides = -1); // -1: none ends there
} // namespace zr
