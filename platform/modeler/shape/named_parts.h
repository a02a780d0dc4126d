// Faces and edges of a solid by what they come from: so they are found again when its pieces have moved or
// changed, though the kernel may number all parts anew.
#pragma once

#include <optional>

#include "modeler/history.h"

namespace zr
{

// A face of a piece, or what a blend has put between two faces.
struct FaceSource {
    int piece;             // of a blend's face: of one of the two
    std::vector<int> path; // the face there; of a blend's face: both sources

    bool isBlend() const { return path.size() > 1; }
    auto operator<=>(const FaceSource&) const = default;
};
using FaceSources = std::vector<FaceSource>; // several where they are flush; none: nobody can tell

// Of one or two faces, as a seam has the same on both sides.
struct EdgeSides {
    FaceSources one, other;
    bool meet(const EdgeSides& sides) const;
    bool operator==(const EdgeSides&) const = default;
};

struct NamedFaces {
    SharedShape shape; // null: it can't be made
    std::vector<FaceSources> faces;
    std::vector<EdgeSides> sidesOfEdges() const;
};

class NamedParts
{
public:
    explicit NamedParts(const Piece& whole) : NamedParts(whole, nullptr, 0) {}
    // What the other one has become, perhaps without one of its pieces (0: with all).
    NamedParts(const Piece& whole, const NamedParts& before, int gone) : NamedParts(whole, &before, gone) {}

    const SharedShape& shape() const { return m_whole.shape; }
    bool isAtPiece(int edge, int number) const;
    bool isBesideBlend(int edge) const;

    // Empty: it has gone, or nobody can tell. Several: it was parted since. Parts of a line that have other
    // radii than the rest (0: none) are found as long as there are as many.
    std::vector<int> edgesFrom(const NamedParts& before, int edge, const std::vector<double>& radii) const;
    std::vector<int> facesFrom(const NamedParts& before, int face) const;

    // How many times as large each piece is now, by its number; 1 for those that aren't what they were.
    std::vector<double> growthSince(const NamedParts& before) const;

    std::vector<int> piecesAt(int edge) const; // whose faces meet there; none: nobody can tell
    // With which one of these edges is flush now, though theirs had another radius than `edge` had, or none.
    std::vector<int> piecesBeyond(const std::vector<int>& own, const NamedParts& before, int edge,
                                  const std::vector<double>& radii) const;
    // Which have come so that an edge of theirs goes on from this one, though others hide it.
    std::vector<int> piecesHiddenBeyond(int own, const NamedParts& before) const;
    // Others that stand on a blend of that width, or beside it: it runs along an edge that was there before
    // and is one of its own now, and on round smooth corners.
    std::vector<int> piecesOnBlend(const NamedParts& before, int edge, int own, double width) const;

private:
    using Line = std::vector<int>; // edges between the same faces, on one curve

    NamedParts(const Piece& whole, const NamedParts* before, int gone);
    NamedFaces named(const Piece& piece);
    NamedFaces ofNextPiece(const Piece& piece);
    ZrGeMatrix3d wayOf(int piece, const NamedParts& before) const; // from there; one that has gone stays
    std::vector<EdgeSides> pairsAt(int edge) const; // one source a side, each at least at a part of the edge
    std::optional<bool> wasBlendedAlike(const EdgeSides& pair, int edge, // nothing: it wasn't seen
                                        const std::vector<double>& radii) const;
    bool isTurned(int edge, const NamedParts& before, int edgeBefore) const;
    bool hasMoved(int piece, const NamedParts& before, int besides) const;
    bool hasCome(const EdgeSides& pair, const NamedParts& before, const std::vector<int>& own) const;
    std::vector<Line> linesBetween(const EdgeSides& sides) const;
    Line edgesBetween(const NamedParts& before, const EdgeSides& sides, int edge,
                      const std::vector<double>& radii) const;
    Line lineFrom(const NamedParts& before, const std::vector<Line>& old, std::size_t wanted,
                  const EdgeSides& sides) const;

    const NamedParts* const m_before;  // while it is made; null: there is none
    const std::vector<int> m_numbers;  // of the pieces, as they stand in the whole
    std::size_t m_named = 0;           // so many of them already
    std::vector<Piece> m_pieces;       // by their numbers from 1 on; null: it has gone
    std::vector<SharedShape> m_shapes; // theirs
    std::vector<bool> m_areHollows;    // they are cut away from others
    const NamedFaces m_whole;
    const std::vector<EdgeSides> m_sides;
};

} // namespace zr
