/*
 * Puts a fillet or chamfer back on a piece that has changed, by finding the edges of the new shape
 * that come from those the blend names. blendOn has partsOf walk down the tree of changes and
 * compose, level by level, a map from old to new faces, edges and corners. edgesNow then
 * translates the blend's edges through that map, and setBase does so for the face of a chamfer.
 * New edges of uncertain origin are kept in Followed::others, and a blend that would reach one of
 * them is refused. The shapes have to exist before partsOf runs, as it dereferences them.
 */
#include "modeler/shape/blend_base.h"

#include <algorithm>
#include <cstddef>
#include <map>
#include <set>

#include "modeler/parts_now.h"

namespace zr
{
namespace
{

using NewNumbers = PartsNow::Numbers;

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

bool has(const std::vector<int>& all, int one)
{
    return std::ranges::find(all, one) != all.end();
}

void add(std::vector<int>& all, const std::vector<int>& others)
{
    for (const int each : others)
        if (!has(all, each))
            all.push_back(each);
}

// A number that several parts lead to is kept once: parts {1, 2} with now[1] = {4} and now[2] =
// {4, 6} give {4, 6}.
std::vector<int> allOf(const NewNumbers& now, const std::vector<int>& parts)
{
    std::vector<int> all;
    for (const int part : parts)
        add(all, now[at(part)]);
    return all;
}

struct Followed {
    PartsNow now;
    std::set<int> others = {}; // edges that come, at least in part, from what nobody saw before
};

// From a piece to what was made of it, before and after the piece has changed.
struct Way {
    PartsNow before, after;
    Followed piece;
};

// Edges that come from one of a piece, or lie between the same two faces of different ones.
struct Edges {
    std::vector<int> before, after;
};

// The faces beside each edge: two, or one at a seam.
std::vector<std::vector<int>> sidesOfEdges(const Shape& shape)
{
    std::vector<std::vector<int>> sides(shape.tables().edges.size());
    // Faces come in rising order, so the two sides of an edge are sorted and can serve as a map
    // key in edgesBetweenPieces.
    for (int face = 0; face < std::ssize(shape.tables().faces); ++face)
        for (const int edge : shape.edgesOf(face))
            add(sides[at(edge)], {face});
    return sides;
}

std::vector<Edges> edgesOfPieces(const std::vector<Way>& ways)
{
    std::vector<Edges> all;
    for (const Way& way : ways) {
        // Goes up into the old whole and, through the changed piece, up into the new one. If the
        // piece's edge 3 is edge 7 of the old whole and has become 5 and 6, which are 9 and 10 of
        // the new whole, this gives {{7}, {9, 10}}.
        for (std::size_t edge = 0; edge < way.before.edges.size(); ++edge)
            all.push_back({way.before.edges[edge], allOf(way.after.edges, way.piece.now.edges[edge])});
        // An empty `before` makes partsOfWhole count these as edges of unknown origin.
        for (const int edge : way.piece.others)
            all.push_back({{}, way.after.edges[at(edge)]});
    }
    return all;
}

// Edges where two pieces meet belong to neither piece, so they are matched by the faces beside
// them. That is why `faces` has to be complete for the whole before this is called.
std::vector<Edges> edgesBetweenPieces(const Shape& before, const Shape& after, const NewNumbers& faces,
                                      const std::vector<Edges>& known)
{
    std::vector<bool> isKnown(before.tables().edges.size()), isKnownNow(after.tables().edges.size());
    for (const Edges& each : known) {
        for (const int edge : each.before)
            isKnown[at(edge)] = true;
        for (const int edge : each.after)
            isKnownNow[at(edge)] = true;
    }
    std::map<std::vector<int>, Edges> all;
    const auto sides = sidesOfEdges(before), sidesNow = sidesOfEdges(after);
    for (int edge = 0; edge < std::ssize(sides); ++edge)
        if (!isKnown[at(edge)] && sides[at(edge)].size() == 2)
            all[sides[at(edge)]].before.push_back(edge);
    Edges others;
    for (int edge = 0; edge < std::ssize(sidesNow); ++edge) {
        const std::vector<int>& now = sidesNow[at(edge)];
        if (isKnownNow[at(edge)] || now.size() != 2)
            continue;
        // With faces[2] = {3} and faces[5] = {8, 9}, a new edge between 3 and 9 continues the old
        // ones between 2 and 5, in whichever order its sides are listed. If several old pairs fit,
        // the first in the order of the map gets it.
        const auto own = std::ranges::find_if(all, [&](const auto& each) {
            const std::vector<int>&one = faces[at(each.first[0])], &other = faces[at(each.first[1])];
            return (has(one, now[0]) && has(other, now[1])) || (has(one, now[1]) && has(other, now[0]));
        });
        (own == all.end() ? others : own->second).after.push_back(edge);
    }
    // These have no edge before them, so their origin stays unknown to partsOfWhole.
    std::vector<Edges> found{others};
    for (const auto& [faceNumbers, edges] : all)
        found.push_back(edges);
    return found;
}

// Of an edge that was parted before: its ends tell which part is which.
bool endAlike(const Shape& before, int edge, const Shape& after, int now, const NewNumbers& corners)
{
    const ShapeTables::Edge &old = before.tables().edges[at(edge)], &own = after.tables().edges[at(now)];
    return std::ranges::any_of(std::vector{old.start, old.end}, [&](int corner) {
        // A negative number stands for no corner and can't be used as an index.
        return corner >= 0 && (has(corners[at(corner)], own.start) || has(corners[at(corner)], own.end));
    });
}

// Faces and corners are followed first, since matching the edges between pieces needs the faces
// and telling parted edges from each other needs the corners.
Followed partsOfWhole(const Shape& before, const Shape& after, const std::vector<Way>& ways)
{
    const ShapeTables& tables = before.tables();
    Followed all{{NewNumbers(tables.faces.size()), NewNumbers(tables.edges.size()),
                  NewNumbers(tables.vertices.size()), NewNumbers(tables.edges.size())}};
    const auto follow = [](NewNumbers& whole, const NewNumbers& old, const NewNumbers& piece,
                           const NewNumbers& now) {
        for (std::size_t part = 0; part < old.size(); ++part)
            for (const int each : old[part])
                add(whole[at(each)], allOf(now, piece[part]));
    };
    for (const auto& [old, now, piece] : ways) {
        follow(all.now.faces, old.faces, piece.now.faces, now.faces);
        // The face that a blend made is listed under the piece's edge, so it is followed through
        // the edges and not through the faces.
        follow(all.now.faces, old.blends, piece.now.edges, now.blends);
        follow(all.now.corners, old.corners, piece.now.corners, now.corners);
    }
    std::vector<Edges> edges = edgesOfPieces(ways);
    const std::vector<Edges> between = edgesBetweenPieces(before, after, all.now.faces, edges);
    edges.insert(edges.end(), between.begin(), between.end());
    for (const Edges& each : edges)
        for (const int now : each.after) {
            bool isFound = false;
            // A single old edge takes the new one without a test. Of several, those that share an
            // end with it do, which may be more than one; if none does, its origin is unknown.
            for (const int old : each.before)
                if (each.before.size() == 1 || endAlike(before, old, after, now, all.now.corners)) {
                    add(all.now.edges[at(old)], {now});
                    isFound = true;
                }
            if (!isFound)
                all.others.insert(now);
        }
    return all;
}

// With empty lists, the old edges count as lost, so edgesNow gives up at the first one it looks up
// unless lost edges may be left out.
Followed unknownParts(const Shape& before, const Shape& after)
{
    const ShapeTables& tables = before.tables();
    Followed none{{NewNumbers(tables.faces.size()), NewNumbers(tables.edges.size()),
                   NewNumbers(tables.vertices.size()), NewNumbers(tables.edges.size())}};
    for (int edge = 0; edge < std::ssize(after.tables().edges); ++edge)
        none.others.insert(edge);
    return none;
}

// All of them have their shapes by now.
Followed partsOf(const PieceChange& change)
{
    const Step &old = *change.before.step, &now = *change.after.step;
    // Without changed pieces to follow, or with the same step on both sides, the two shapes are
    // compared directly.
    if (change.pieces.empty() || &old == &now) {
        const std::optional<PartsNow> same = partsNow(*old.shape, *now.shape);
        return same ? Followed{*same} : unknownParts(*old.shape, *now.shape);
    }
    std::vector<Way> ways;
    // Counts the pieces that are still there, as now.parts has no entry for one that has gone. If
    // the second of three has gone, old.parts[2] goes with now.parts[1].
    std::size_t left = 0;
    for (std::size_t i = 0; i < change.pieces.size(); ++i) {
        if (!change.pieces[i].after)
            continue;
        const bool isWhole = change.pieces[i].after.step == change.after.step; // nothing else is left
        if (old.parts.size() <= i || (!isWhole && now.parts.size() <= left))
            return unknownParts(*old.shape, *now.shape);
        // If the piece is now the whole, its numbers are those of the whole, so the shape is
        // mapped to itself.
        ways.push_back({old.parts[i], isWhole ? *partsNow(*now.shape, *now.shape) : now.parts[left++],
                        partsOf(change.pieces[i])});
    }
    return partsOfWhole(*old.shape, *now.shape, ways);
}

// Their new numbers, as long as all that have become one were blended in the same way.
std::optional<std::vector<double>> edgesNow(const Step& blend, const Followed& parts, LostEdges lost)
{
    const BlendEdges places(blend);
    std::map<int, double> sizes; // of the edges before
    // Fillet sizes {12, 3, 2.5, 7, 1} name edge 3 with 2.5 and edge 7 with 1. The edges of a
    // chamfer share its distances, so 0 does for them in the comparison below.
    for (std::size_t i = places.first; i + places.width <= blend.sizes.size(); i += places.width)
        sizes[static_cast<int>(blend.sizes[i])] = blend.kind == Step::Fillets ? blend.sizes[i + 1] : 0;
    std::map<int, double> now;
    for (const auto& [edge, size] : sizes) {
        if (edge < 0 || edge >= std::ssize(parts.now.edges))
            continue; // a damaged drawing may name others
        const std::vector<int>& own = parts.now.edges[at(edge)];
        if (own.empty() && lost == LostEdges::Refused)
            return {};
        for (const int each : own)
            now[each] = size;
    }
    const auto isBlendedSo = [&](std::size_t edge, double size) {
        const auto own = sizes.find(static_cast<int>(edge));
        return own != sizes.end() && own->second == size;
    };
    std::vector<double> numbers;
    for (const auto& [edge, size] : now) {
        // If edges 3 and 7 have both become 5 but had sizes 2.5 and 1, now[5] is 1 and edge 3
        // doesn't agree, so there is no result. The same goes for an old edge that wasn't blended.
        for (std::size_t old = 0; old < parts.now.edges.size(); ++old)
            if (has(parts.now.edges[old], edge) && !isBlendedSo(old, size))
                return {};
        if (parts.others.contains(edge))
            return {};
        numbers.push_back(edge);
        if (blend.kind == Step::Fillets)
            numbers.push_back(size);
    }
    return numbers;
}

// The face in which the first distance is measured. Where a chamfer ran on round a smooth corner that has
// gone, it may lie at one of the edges alone: the one on their other side has all.
void setBase(std::vector<double>& chamfer, const Shape& solid, const std::vector<int>& faces,
             const std::vector<double>& edges)
{
    const auto hasAll = [&](int face) {
        const std::vector<int> own = solid.edgesOf(face);
        return std::ranges::all_of(edges, [&](double edge) { return has(own, static_cast<int>(edge)); });
    };
    // Of the two faces at the first edge, the base is the one that came from the old base, or else
    // the first one found. At a seam there is no other face, so `beyond` is -1 and must not be
    // asked for its edges.
    const int first = static_cast<int>(edges.front()), one = firstFaceAt(solid, first),
              other = firstFaceAt(solid, first, one), base = has(faces, other) ? other : one,
              beyond = base == one ? other : one;
    const bool isTurned = !hasAll(base) && beyond >= 0 && hasAll(beyond);
    chamfer[1] = isTurned ? beyond : base;
    // Each distance belongs to a side, so they change places when the base does.
    if (isTurned)
        std::swap(chamfer[2], chamfer[3]);
}

} // namespace

std::optional<PieceChange> blendOn(const Piece& blend, const PieceChange& base, LostEdges lost)
{
    const auto become = [&](const Piece& after) { return PieceChange{blend, after, {base}}; };
    // The same step has the same edge numbers, so the sizes can stay as they are. If the base has
    // gone, so has the blend.
    if (!base.after || base.after.step == base.before.step)
        return become(
            base.after ? movedPiece(pieceOf(blend.step->kind, blend.step->sizes, {base.after}), blend.place)
                       : base.after);
    const SharedShape now = shapeOf(base.after).shape;
    if (!now || !shapeOf(base.before).shape)
        return {};
    const Followed parts = partsOf(base);
    const std::optional<std::vector<double>> edges = edgesNow(*blend.step, parts, lost);
    if (!edges)
        return {};
    // With no edge left, the base itself takes the blend's place. This also keeps setBase from
    // reading the front of an empty list.
    if (edges->empty())
        return become(movedPiece(base.after, blend.place));
    // Keeps what stands before the edges: one number for a fillet, four for a chamfer. The first
    // is then replaced by the new shape's number of edges.
    std::vector<double> sizes(blend.step->sizes.begin(),
                              blend.step->sizes.begin() +
                                  static_cast<std::ptrdiff_t>(BlendEdges(*blend.step).first));
    sizes[0] = static_cast<double>(now->tables().edges.size());
    if (blend.step->kind == Step::Chamfers) {
        const NewNumbers& faces = parts.now.faces;
        if (sizes[1] < 0 || sizes[1] >= static_cast<double>(faces.size())) // in a damaged drawing
            return {};
        setBase(sizes, *now, faces[static_cast<std::size_t>(sizes[1])], *edges);
    }
    sizes.insert(sizes.end(), edges->begin(), edges->end());
    return become(movedPiece(pieceOf(blend.step->kind, std::move(sizes), {base.after}), blend.place));
}

} // namespace zr
