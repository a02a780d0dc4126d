/*
 * Follows faces and edges of a shape built from pieces through a change, by naming each face after
 * the piece and the face there that it comes from. The constructor walks the tree of pieces:
 * simple pieces name their own faces, combined ones inherit by surface, and blends get names made
 * of the two faces they lie between. An edge is then known by the names on its two sides. Later
 * queries compare these sides between an older and a newer object, and use the places of the
 * pieces to tell apart edges that have the same sides.
 */
#include "modeler/shape/named_parts.h"

#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/piece_numbers.h"
#include "modeler/shape/same_parts.h"

namespace zr
{
namespace
{

constexpr double near = 1e-6;

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

bool meet(const FaceSources& one, const FaceSources& other)
{
    // One common source is enough, as a face in which several pieces are flush has the names of
    // all of them.
    return std::ranges::any_of(one, [&](const FaceSource& each) { return std::ranges::count(other, each); });
}

// Just inside of its border.
std::vector<ZrGePoint3d> placesIn(const SharedShape& shape, int face)
{
    // Keeps the points off the border, where neighbouring faces would be found too. For a diagonal
    // of 200 the step inwards is 0.002.
    const double beside = shape->box().minPoint().distanceTo(shape->box().maxPoint()) * 1e-5;
    std::vector<ZrGePoint3d> places;
    for (const int edge : shape->edgesOf(face)) {
        const Sight inwards = shapeKernel()->intoFace(shape, edge, face);
        places.push_back(inwards.point + inwards.direction * beside);
    }
    return places;
}

bool haveCommonPlace(const SharedShape& one, int faceOfOne, const SharedShape& other, int faceOfOther)
{
    const auto reaches = [](const SharedShape& from, int face, const SharedShape& to, int faceOfThat) {
        return std::ranges::any_of(placesIn(from, face), [&](const ZrGePoint3d& place) {
            return std::ranges::count(facesAt(to, place), faceOfThat) > 0;
        });
    };
    // Asked in both directions, because a small face may lie wholly within a large one: then no
    // point beside the border of the large one is in the small one, but the other way round they
    // are.
    return reaches(one, faceOfOne, other, faceOfOther) || reaches(other, faceOfOther, one, faceOfOne);
}

// What the faces of the shape are parts of. Surfaces tell it, unless several faces lie in one.
void inherit(NamedFaces& made, const std::vector<NamedFaces>& sources)
{
    struct Source {
        const NamedFaces* from;
        int face;
    };
    for (int face = 0; face < std::ssize(made.faces); ++face) {
        std::vector<Source> found;
        for (const NamedFaces& from : sources)
            for (const int each : facesInSurface(*from.shape, *made.shape, face))
                found.push_back({&from, each});
        // The places are compared only if there is a choice, since they cost several queries for
        // each edge. A single candidate is taken by its surface alone.
        if (found.size() > 1)
            std::erase_if(found, [&](const Source& each) {
                return !haveCommonPlace(made.shape, face, each.from->shape, each.face);
            });
        for (const Source& each : found)
            std::ranges::copy(each.from->faces[at(each.face)], std::back_inserter(made.faces[at(face)]));
    }
}

FaceSource between(const FaceSource& a, const FaceSource& b)
{
    // Sorted first, so that the same two faces give the same name whichever side comes first.
    const auto& [one, other] = std::minmax(a, b);
    // Negative numbers mark where a part begins, and the number of its piece follows. Face 4 of
    // piece 1 and face 0 of piece 2 give the path -1, 1, 4, -2, 2, 0. addPieces reads the pieces
    // back from this form.
    FaceSource both{one.piece, {-1, one.piece}};
    std::ranges::copy(one.path, std::back_inserter(both.path));
    both.path.insert(both.path.end(), {-2, other.piece});
    std::ranges::copy(other.path, std::back_inserter(both.path));
    return both;
}

// A face that is new lies between those that met in an edge of the base. Those at corners get no name.
void nameBlends(NamedFaces& made, const Step& blend, const NamedFaces& base)
{
    const std::vector<EdgeSides> sides = base.sidesOfEdges(), now = made.sidesOfEdges();
    // A copy, so that the names given in the loop don't decide which faces count as new.
    const std::vector<FaceSources> inherited = made.faces;
    const std::vector<EdgeRadius> edges = blendedEdges(blend, *base.shape);
    for (int face = 0; face < std::ssize(inherited); ++face) {
        if (!inherited[at(face)].empty())
            continue;
        // True if a neighbour of the new face comes from that side. Asking for both sides keeps an
        // edge that happens to be near from lending its name.
        const auto touches = [&](const FaceSources& side) {
            return std::ranges::any_of(made.shape->edgesOf(face), [&](int edge) {
                return meet(now[at(edge)].one, side) || meet(now[at(edge)].other, side);
            });
        };
        const ZrGePoint3d middle = middleOfFace(*made.shape, face);
        double least = INFINITY;
        const EdgeSides* nearest = nullptr;
        for (const auto& [edge, radius] : edges) {
            const auto curve = base.shape->edgeCurve(edge);
            const double way = curve ? curve->distanceTo(middle) : INFINITY;
            // Several blended edges may lie between the same faces, so the one closest to the
            // middle of the new face decides.
            if (way < least && touches(sides[at(edge)].one) && touches(sides[at(edge)].other)) {
                least = way;
                nearest = &sides[at(edge)];
            }
        }
        // With flush pieces a side has several sources, and the face gets a name for each
        // combination: two on one side and one on the other make two names.
        for (const FaceSource& one : nearest ? nearest->one : FaceSources())
            for (const FaceSource& other : nearest->other)
                made.faces[at(face)].push_back(between(one, other));
    }
}

// The whole curve of which the edge is a part, where it has one.
std::unique_ptr<ZrGeCurve3d> wholeCurve(const ZrGeCurve3d& edge)
{
    std::unique_ptr<ZrGeCurve3d> whole(edge.extendedCopy());
    // A curve that can't be extended stands for itself, so the result is there in both cases.
    return whole ? std::move(whole) : std::unique_ptr<ZrGeCurve3d>(edge.copy());
}

bool liesIn(const ZrGeCurve3d& edge, const ZrGeCurve3d& whole)
{
    // The middle is needed too: the ends of an arc lie on the line of its chord, but its middle
    // doesn't.
    return std::ranges::all_of(
        std::initializer_list<ZrGePoint3d>{edge.startPoint(), middleOf(edge), edge.endPoint()},
        [&](const ZrGePoint3d& each) { return whole.distanceTo(each) < near; });
}

// An edge of a piece, and where its faces go from there.
struct Ridge {
    std::unique_ptr<ZrGeCurve3d> curve;
    ZrGeVector3d ways[2];
};
std::vector<Ridge> ridgesOn(const SharedShape& piece, const ZrGeCurve3d& line)
{
    std::vector<Ridge> found;
    // A piece without a shape has no ridges; callers may pass such a one.
    for (int edge = 0; piece && edge < std::ssize(piece->tables().edges); ++edge) {
        auto curve = piece->edgeCurve(edge);
        if (!curve || !liesIn(*curve, line))
            continue;
        // The second call leaves out the face found by the first. An edge with fewer than two
        // faces is no ridge.
        const int one = firstFaceAt(*piece, edge), other = firstFaceAt(*piece, edge, one);
        if (one >= 0 && other >= 0)
            found.push_back({std::move(curve),
                             {shapeKernel()->intoFace(piece, edge, one).direction,
                              shapeKernel()->intoFace(piece, edge, other).direction}});
    }
    return found;
}

// Of the part that is no farther from the other's box than that. Where the other begins at its end, that is
// as long as it may be far.
double lengthBeside(const ZrGeCurve3d& edge, const Shape& other, double distance)
{
    constexpr int places = 256;
    const ZrGeVector3d around(distance, distance, distance);
    const ZrGePoint3d least = other.box().minPoint() - around, most = other.box().maxPoint() + around;
    const ZrGeInterval range = edge.interval();
    // Counts gaps, so it is one less than the places inside. For an edge of 100 and a distance of
    // 5, a box that begins at its end holds 13 places: 12 gaps make 4.7, while 13 would make 5.1
    // and pass for more than 5. With no place inside, the result is below zero.
    int count = -1; // what is left between two places
    for (int i = 0; i < places; ++i) {
        const ZrGePoint3d place = edge.evalPoint(range.lowerBound() + range.length() * (i + 0.5) / places);
        count += place.x >= least.x && place.y >= least.y && place.z >= least.z && place.x <= most.x &&
                         place.y <= most.y && place.z <= most.z
                     ? 1
                     : 0;
    }
    return edge.length() * count / places;
}

bool isInnerCorner(const SharedShape& solid, int edge)
{
    const int one = firstFaceAt(*solid, edge), other = firstFaceAt(*solid, edge, one);
    if (one < 0 || other < 0)
        return false;
    const Sight first = shapeKernel()->intoFace(solid, edge, one);
    const ZrGeVector3d second = shapeKernel()->intoFace(solid, edge, other).direction;
    // Points into the space between both faces. The uneven weights and the part across turn it out
    // of the symmetric directions, in which a ray could run into another edge and be counted
    // wrongly.
    const ZrGeVector3d between = // and aslant, to no other edge
        (first.direction + second * 0.6137 + first.direction.crossProduct(second) * 0.2719).normal();
    const double beside = solid->box().minPoint().distanceTo(solid->box().maxPoint()) * 1e-5;
    // A ray from outside of a solid crosses its faces an even number of times. So an even count
    // means that there is no material between the two faces, as in an inner corner.
    return shapeKernel()->rayHits(solid, first.point + between * beside, between).size() % 2 == 0;
}

// Of two on one line.
bool areFlush(const Ridge& one, const Ridge& other)
{
    const auto endsAt = [](const ZrGeCurve3d& ends, const ZrGeCurve3d& curve) {
        return std::min(curve.distanceTo(ends.startPoint()), curve.distanceTo(ends.endPoint())) < near;
    };
    const auto goAlike = [&](int first, int second) {
        return one.ways[0].isEqualTo(other.ways[first]) && one.ways[1].isEqualTo(other.ways[second]);
    };
    // The faces have to go the same ways from both edges, in either order, and one edge has to end
    // on the other. Two that lie on one line with a gap between them aren't flush.
    return (goAlike(0, 1) || goAlike(1, 0)) &&
           (endsAt(*one.curve, *other.curve) || endsAt(*other.curve, *one.curve));
}

void addPairs(std::vector<EdgeSides>& pairs, const EdgeSides& sides)
{
    // If some piece is on both sides, the edge is that piece's own, and only pairs within a piece
    // are made. With pieces 1 and 3 on one side and 1 on the other, that leaves 1 with 1.
    const bool isOfPiece = std::ranges::any_of(sides.one, [&](const FaceSource& each) {
        return std::ranges::count(sides.other, each.piece, &FaceSource::piece) > 0;
    });
    for (const FaceSource& one : sides.one)
        for (const FaceSource& other : sides.other) {
            const EdgeSides pair{{one}, {other}};
            if ((!isOfPiece || one.piece == other.piece) && !std::ranges::count(pairs, pair))
                pairs.push_back(pair);
        }
}

void addPieces(std::vector<int>& pieces, const EdgeSides& sides)
{
    const auto add = [&](int piece) {
        if (!std::ranges::count(pieces, piece))
            pieces.push_back(piece);
    };
    for (const FaceSources* const side : {&sides.one, &sides.other})
        for (const FaceSource& each : *side) {
            add(each.piece);
            // Starts at 1, as each number is judged by the one before it. In -1, 1, 4, -2, 2, 0
            // those after a negative one are 1 and 2, the pieces.
            for (std::size_t i = 1; i < each.path.size(); ++i)
                if (each.path[i - 1] < 0) // as `between` names them
                    add(each.path[i]);
        }
}

// They keep the numbers that they had before one has gone.
std::vector<int> numbersBeside(std::vector<int> numbers, int gone)
{
    for (int& number : numbers)
        number += gone > 0 && number >= gone ? 1 : 0;
    return numbers;
}

} // namespace

bool EdgeSides::meet(const EdgeSides& sides) const
{
    // Which face of an edge comes first is chance, so both orders are tried. The qualified name is
    // needed because this method hides the free function.
    return (zr::meet(one, sides.one) && zr::meet(other, sides.other)) ||
           (zr::meet(one, sides.other) && zr::meet(other, sides.one));
}

std::vector<EdgeSides> NamedFaces::sidesOfEdges() const
{
    // One entry for each edge, by its number. Without a shape the list is empty.
    std::vector<EdgeSides> sides(shape ? shape->tables().edges.size() : 0);
    std::vector<int> count(sides.size());
    for (int face = 0; shape && face < std::ssize(faces); ++face)
        for (const int edge : shape->edgesOf(face))
            (count[at(edge)]++ == 0 ? sides[at(edge)].one : sides[at(edge)].other) = faces[at(face)];
    return sides;
}

// Pieces count from 1, so the lists have an unused place at 0, and one more for a piece that has
// gone. Naming the whole writes into these lists, so they need their sizes before m_whole is made;
// members are initialised in the order of their declaration.
NamedParts::NamedParts(const Piece& whole, const NamedParts* before, int gone)
    : m_before(before), m_numbers(numbersBeside(numbersByPlace(whole), gone)),
      m_pieces(m_numbers.size() + (gone > 0 ? 2 : 1)), m_shapes(m_pieces.size()),
      m_areHollows(m_pieces.size()), m_whole(named(whole)), m_sides(m_whole.sidesOfEdges())
{
}

NamedFaces NamedParts::ofNextPiece(const Piece& piece)
{
    // Numbers are handed out in the order of the walk, so each simple piece has to come through
    // here once, in the order in which m_numbers was made.
    const int number = m_numbers[m_named++];
    m_pieces[at(number)] = piece;
    NamedFaces own{shapeOf(piece).shape, {}};
    m_shapes[at(number)] = own.shape;
    const Piece old =
        m_before && number < std::ssize(m_before->m_pieces) ? m_before->m_pieces[at(number)] : Piece();
    // A piece whose step is the same object as before hasn't changed its form, so no old shape is
    // needed and its faces keep their numbers.
    const SharedShape oldShape = !old || old.step == piece.step ? nullptr : shapeOf(old).shape;
    const int count = own.shape ? static_cast<int>(own.shape->tables().faces.size()) : 0;
    // With other sizes it keeps its numbers, unless a face has come or gone.
    const bool isLikeOld =
        !oldShape || (old.step->kind == piece.step->kind && piece.step->kind != Step::Body &&
                      count == std::ssize(oldShape->tables().faces));
    // In a changed piece a face takes the number of the old face it goes on from, so that names of
    // both versions can be compared. One without an old counterpart stays unnamed, but keeps its
    // entry so that the list still matches the face numbers.
    for (int face = 0; face < count; ++face)
        if (const int known = isLikeOld ? face : faceBeyondChange(*oldShape, *own.shape, face); known >= 0)
            own.faces.push_back({{number, {known}}});
        else
            own.faces.emplace_back();
    return own;
}

NamedFaces NamedParts::named(const Piece& piece)
{
    if (!isMadeOfPieces(*piece.step))
        return ofNextPiece(piece);
    // A combination of one piece adds nothing of its own, so the piece is named directly, moved to
    // where the combination stands.
    if (isCombination(*piece.step) && piece.step->pieces.size() == 1)
        return named(movedPiece(piece.step->pieces.front(), piece.place));
    std::vector<NamedFaces> sources;
    for (const Piece& each : piece.step->pieces) {
        const bool isCutAway = piece.step->kind == Step::Difference && !sources.empty();
        const std::size_t first = m_named;
        sources.push_back(named(movedPiece(each, piece.place)));
        // Applies to the simple pieces named since the walk entered this one. Flipping, not
        // setting, makes a part that is cut from a cutting piece count as solid again.
        for (std::size_t i = first; isCutAway && i < m_named; ++i)
            m_areHollows[at(m_numbers[i])].flip();
    }
    NamedFaces made{shapeOf(piece).shape, {}};
    // If the result or one of its sources has no shape, nothing can be inherited. All pieces have
    // been walked by then, so the numbers of those that follow still fit.
    if (!made.shape || std::ranges::find(sources, nullptr, &NamedFaces::shape) != sources.end())
        return {};
    made.faces.resize(made.shape->tables().faces.size());
    // Inheriting comes before the blends: only a face that found no source counts as new there.
    inherit(made, sources);
    if (isBlend(*piece.step))
        nameBlends(made, *piece.step, sources.front());
    return made;
}

bool NamedParts::isAtPiece(int edge, int number) const
{
    const auto isOfPiece = [=](const FaceSources& side) {
        // Looks at the piece that a source is filed under; the second piece within the name of a
        // blend isn't searched here.
        return std::ranges::count(side, number, &FaceSource::piece) > 0;
    };
    return isOfPiece(m_sides[at(edge)].one) || isOfPiece(m_sides[at(edge)].other);
}

bool NamedParts::isBesideBlend(int edge) const
{
    // A face without any name is taken for new as well, such as one at a corner between blends.
    const auto isNew = [](const FaceSources& side) { return side.empty() || side.front().isBlend(); };
    return isNew(m_sides[at(edge)].one) || isNew(m_sides[at(edge)].other);
}

// Where faces are flush, an edge goes along with each of the pieces that have it there, and not to where they
// meet now; one that only came to be where pieces met has sides of several.
std::vector<EdgeSides> NamedParts::pairsAt(int edge) const
{
    const EdgeSides& sides = m_sides[at(edge)];
    const auto curve = shape()->edgeCurve(edge);
    // With one source on each side there is nothing to sort out, so the sampling is spared.
    if (!curve || sides.one.size() * sides.other.size() == 1)
        return {sides};
    std::vector<EdgeSides> pairs;
    constexpr int places = 16;
    const ZrGeInterval range = curve->interval();
    for (int i = 0; i < places; ++i) {
        const ZrGePoint3d place = curve->evalPoint(range.lowerBound() + range.length() * (i + 0.5) / places);
        // The first number in the path of a plain source is the face in its piece, so the piece
        // can be asked whether it has that face at this place. Names of blends have no such face
        // and pass.
        const auto isThere = [&](const FaceSource& each) {
            return each.isBlend() ||
                   std::ranges::count(facesAt(m_shapes[at(each.piece)], place), each.path.front());
        };
        EdgeSides there;
        std::ranges::copy_if(sides.one, std::back_inserter(there.one), isThere);
        std::ranges::copy_if(sides.other, std::back_inserter(there.other), isThere);
        addPairs(pairs, there);
    }
    // If no place gave a pair, as with an unnamed side, the sides go back as they are, so the
    // result has at least one entry.
    return pairs.empty() ? std::vector{sides} : pairs;
}

std::vector<NamedParts::Line> NamedParts::linesBetween(const EdgeSides& sides) const
{
    std::vector<Line> lines;
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;
    for (int edge = 0; edge < std::ssize(m_sides); ++edge) {
        const auto curve = m_sides[at(edge)].meet(sides) ? shape()->edgeCurve(edge) : nullptr;
        if (!curve)
            continue;
        // Edges that are parts of one curve make one line, even with gaps between them. Both lists
        // grow together, so a curve and its line have the same index.
        const auto found =
            std::ranges::find_if(curves, [&](const auto& whole) { return liesIn(*curve, *whole); });
        if (found != curves.end()) {
            lines[static_cast<std::size_t>(found - curves.begin())].push_back(edge);
            continue;
        }
        lines.push_back({edge});
        curves.push_back(wholeCurve(*curve));
    }
    return lines;
}

ZrGeMatrix3d NamedParts::wayOf(int piece, const NamedParts& before) const
{
    const bool isThere = piece < std::ssize(m_pieces) && m_pieces[at(piece)];
    // Undoes the old place and applies the new one, so it takes a point of the piece from where it
    // was to where it is. A piece that is gone counts as unmoved.
    return isThere ? m_pieces[at(piece)].place * before.m_pieces[at(piece)].place.inverse() : ZrGeMatrix3d();
}

std::vector<double> NamedParts::growthSince(const NamedParts& before) const
{
    std::vector<double> growth(before.m_pieces.size(), 1);
    for (int piece = 1; piece < std::ssize(growth); ++piece) {
        // A piece that is gone or has another form keeps the factor 1, as the scale of its place
        // wouldn't tell how it grew.
        if (piece >= std::ssize(m_pieces) || m_pieces[at(piece)].step != before.m_pieces[at(piece)].step)
            continue;
        const double own = wayOf(piece, before).scale();
        // Factors that differ merely by rounding get the value that came first, so that they can
        // be compared exactly: 2.0000000001 after 2 becomes 2.
        const auto alike = std::ranges::find_if( // radii of one line have to be the same
            growth, [=](double other) { return std::abs(other - own) < own * 1e-9; });
        growth[at(piece)] = alike == growth.end() ? own : *alike;
    }
    return growth;
}

// Several lines may lie between two faces, such as a plane and a bore. They go along with one of the two
// pieces: with that one beside which the least has changed.
NamedParts::Line NamedParts::lineFrom(const NamedParts& before, const std::vector<Line>& old,
                                      std::size_t wanted, const EdgeSides& sides) const
{
    const std::vector<Line> own = linesBetween(sides);
    using Ways = std::vector<std::vector<double>>; // from each own line to each old one
    const auto waysBeside = [&](int piece) {
        // Brings the new lines back to where the piece stood before. If the line went with this
        // piece, it then falls onto an old one and its distance is about 0.
        const ZrGeMatrix3d back = wayOf(piece, before).inverse();
        Ways ways(own.size());
        for (std::size_t i = 0; i < own.size(); ++i)
            for (const Line& each : old)
                ways[i].push_back(wholeCurve(*before.shape()->edgeCurve(each.front()))
                                      ->distanceTo(back * middleOf(*shape()->edgeCurve(own[i].front()))));
        return ways;
    };
    Ways ways;
    double least = INFINITY;
    for (const FaceSources* const side : {&sides.one, &sides.other})
        for (const FaceSource& each : *side) {
            const Ways beside = waysBeside(each.piece);
            double sum = 0;
            // For each new line the distance to the closest old one; the piece with the least sum
            // is followed. The rows have an entry for each old line, so there has to be at least
            // one.
            for (const std::vector<double>& row : beside)
                sum += std::ranges::min(row);
            if (sum < least) {
                least = sum;
                ways = beside;
            }
        }
    Line found;
    double nearest = INFINITY;
    for (const std::vector<double>& row : ways)
        nearest = std::min(nearest, row[wanted]);
    // A line has to be among the nearest to the wanted one and have none that is closer to itself.
    // With the rows (0, 10) and (12, 2) and the second one wanted, the second line is taken: 2 is
    // the least in its column and in its row.
    for (std::size_t i = 0; i < own.size(); ++i)
        if (ways[i][wanted] <= nearest + near && ways[i][wanted] <= std::ranges::min(ways[i]) + near)
            std::ranges::copy(own[i], std::back_inserter(found));
    return found;
}

// Where others are flush on both sides of a piece's edge, an inner corner may lie in its stead.
bool NamedParts::isTurned(int edge, const NamedParts& before, int edgeBefore) const
{
    const EdgeSides& sides = m_sides[at(edge)];
    // Asked only where both sides have several sources, as it is flush neighbours that can fill up
    // an outer corner.
    return sides.one.size() > 1 && sides.other.size() > 1 &&
           isInnerCorner(shape(), edge) != isInnerCorner(before.shape(), edgeBefore);
}

NamedParts::Line NamedParts::edgesBetween(const NamedParts& before, const EdgeSides& sides, int edge,
                                          const std::vector<double>& radii) const
{
    const std::vector<Line> lines = before.linesBetween(sides);
    const auto wanted =
        std::ranges::find_if(lines, [&](const Line& each) { return std::ranges::count(each, edge); });
    if (wanted == lines.end())
        return {};
    Line old = *wanted,
         own = lineFrom(before, lines, static_cast<std::size_t>(wanted - lines.begin()), sides);
    // Both faces are of one piece here, so the edge has a kind of corner to keep, and parts of the
    // line with the other kind are dropped. The edge itself always stays in the old line, as it is
    // compared with itself.
    if (sides.one.front().piece == sides.other.front().piece) {
        std::erase_if(old, [&](int each) { return before.isTurned(each, before, edge); });
        std::erase_if(own, [&](int each) { return isTurned(each, before, edge); });
    }
    // With one radius along the whole line it doesn't matter which part became which, so all new
    // parts are returned.
    if (std::ranges::all_of(old, [&](int each) { return radii[at(each)] == radii[at(edge)]; }))
        return own;
    // Different radii need a match one by one. If the number of parts has changed, that can't be
    // told, and nothing is better than a wrong radius.
    if (own.size() != old.size())
        return {};
    const ZrGeVector3d along =
        middleOf(*before.shape()->edgeCurve(old.back())) - middleOf(*before.shape()->edgeCurve(old.front()));
    const auto sort = [](Line& line, const Shape& shape, const ZrGeVector3d& way) {
        std::ranges::sort(
            line, {}, [&](int each) { return middleOf(*shape.edgeCurve(each)).asVector().dotProduct(way); });
    };
    sort(old, *before.shape(), along);
    // The direction turns with the piece, so that the order stays the same after a rotation. Then
    // the third part before is the third part now.
    sort(own, *shape(), wayOf(sides.one.front().piece, before) * along);
    return {own[static_cast<std::size_t>(std::ranges::find(old, edge) - old.begin())]};
}

std::vector<int> NamedParts::edgesFrom(const NamedParts& before, int edge,
                                       const std::vector<double>& radii) const
{
    const EdgeSides& sides = before.m_sides[at(edge)];
    // An unnamed side can't be matched by sources, so the edge is looked for by its geometry.
    if (sides.one.empty() || sides.other.empty()) {
        const int same = edgeLike(*shape(), *before.shape(), edge);
        return same < 0 ? Line() : Line{same};
    }
    std::vector<int> found;
    for (const EdgeSides& each : before.pairsAt(edge))
        for (const int own : edgesBetween(before, each, edge, radii))
            if (!std::ranges::count(found, own))
                found.push_back(own);
    return found;
}

std::vector<int> NamedParts::piecesAt(int edge) const
{
    std::vector<int> pieces;
    if (edge < 0 || edge >= std::ssize(m_sides)) // in a damaged drawing
        return pieces;
    for (const EdgeSides& pair : pairsAt(edge))
        addPieces(pieces, pair);
    return pieces;
}

// Where several edges lay between the same faces, one of them is enough.
std::optional<bool> NamedParts::wasBlendedAlike(const EdgeSides& pair, int edge,
                                                const std::vector<double>& radii) const
{
    std::optional<bool> isAlike;
    for (int each = 0; each < std::ssize(m_sides); ++each) {
        // The cheap test on all sources goes first. The second one asks whether the pair really is
        // at some place of the edge, which needs the pieces to be sampled.
        if (!m_sides[at(each)].meet(pair) ||
            std::ranges::none_of(pairsAt(each), [&](const EdgeSides& own) { return own.meet(pair); }))
            continue;
        if (radii[at(each)] == radii[at(edge)])
            return true;
        // Remembered but not final, since a later edge between the same faces may have the wanted
        // radius. With no such edge at all the result stays empty, which the caller treats in
        // another way.
        isAlike = false;
    }
    return isAlike;
}

bool NamedParts::hasMoved(int piece, const NamedParts& before, int besides) const
{
    // Relative to the other piece: if both went the same way, neither has moved as far as their
    // common edge is concerned.
    return !wayOf(piece, before).isEqualTo(wayOf(besides, before));
}

// An edge that wasn't there before, of other pieces, one of which stood elsewhere.
bool NamedParts::hasCome(const EdgeSides& pair, const NamedParts& before, const std::vector<int>& own) const
{
    if (pair.one.empty() || pair.other.empty() || own.empty())
        return false;
    std::vector<int> pieces;
    addPieces(pieces, pair);
    // The pair must have none of the pieces that were at the old edge. Movement is measured
    // against the first of these.
    return std::ranges::find_first_of(pieces, own) == pieces.end() &&
           std::ranges::any_of(pieces, [&](int piece) { return hasMoved(piece, before, own.front()); });
}

std::vector<int> NamedParts::piecesBeyond(const std::vector<int>& own, const NamedParts& before, int edge,
                                          const std::vector<double>& radii) const
{
    const std::vector<int> piecesBefore = before.piecesAt(edge);
    std::vector<int> pieces;
    for (const int each : own)
        for (const EdgeSides& pair : pairsAt(each))
            if (!before.wasBlendedAlike(pair, edge, radii)
                     .value_or(!hasCome(pair, before, piecesBefore))) // what others only bare had no radius
                addPieces(pieces, pair);
    return pieces;
}

std::vector<int> NamedParts::piecesHiddenBeyond(int own, const NamedParts& before) const
{
    std::vector<int> hidden;
    const std::vector<int> seen = piecesAt(own);
    const auto curve = shape()->edgeCurve(own);
    if (seen.empty() || !curve)
        return hidden;
    const auto line = wholeCurve(*curve);
    // The first piece at the edge stands for all of them: its ridges on this line are what the
    // hidden ones have to go on from.
    const std::vector<Ridge> ridges = ridgesOn(m_shapes[at(seen.front())], *line);
    const auto goesOn = [&](const Ridge& each) {
        return std::ranges::any_of(ridges, [&](const Ridge& one) { return areFlush(one, each); });
    };
    for (int piece = 1; piece < std::ssize(m_pieces); ++piece)
        if (!std::ranges::count(seen, piece) && m_areHollows[at(piece)] == m_areHollows[at(seen.front())] &&
            hasMoved(piece, before, seen.front()) &&
            std::ranges::any_of(ridgesOn(m_shapes[at(piece)], *line), goesOn))
            hidden.push_back(piece);
    return hidden;
}

std::vector<int> NamedParts::piecesOnBlend(const NamedParts& before, int edge, int own, double width) const
{
    const std::vector<int> pieces = before.piecesAt(edge);
    std::vector<std::unique_ptr<ZrGeCurve3d>> parts;
    for (const int each : shapeKernel()->roundedWith(before.shape(), {edge}))
        if (auto curve = before.shape()->edgeCurve(each)) {
            // The old edges are brought to where the first piece stands now, so that they can be
            // compared with the new shapes.
            curve->transformBy(wayOf(pieces.front(), before));
            parts.push_back(std::move(curve));
        }
    const auto line = wholeCurve(*shape()->edgeCurve(own));
    for (const int piece : pieces) // which others may have hidden before
        for (Ridge& each : ridgesOn(m_shapes[at(piece)], *line))
            parts.push_back(std::move(each.curve));
    std::vector<int> found;
    for (int piece = 1; piece < std::ssize(m_pieces); ++piece)
        if (m_shapes[at(piece)] && !std::ranges::count(pieces, piece) &&
            std::ranges::any_of(parts, [&](const auto& each) {
                // A piece that merely touches the end of a part is beside it for no more than the
                // width, so it has to be longer than that to count. The box of the piece is
                // compared, not its faces.
                return lengthBeside(*each, *m_shapes[at(piece)], width) > width;
            }))
            found.push_back(piece);
    return found;
}

std::vector<int> NamedParts::facesFrom(const NamedParts& before, int face) const
{
    std::vector<int> found;
    if (face < 0 || face >= std::ssize(before.m_whole.faces)) // in a damaged drawing
        return found;
    for (int own = 0; own < std::ssize(m_whole.faces); ++own)
        if (meet(m_whole.faces[at(own)], before.m_whole.faces[at(face)]))
            found.push_back(own);
    return found;
}

} // namespace zr
