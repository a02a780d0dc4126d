#include "modeler/history.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/named_parts.h"
#include "modeler/shape/numbers.h"
#include "modeler/shape/piece_numbers.h"
#include "modeler/shape/same_parts.h"
#include "modeler/surface_recipe.h"

namespace zr
{
namespace
{

constexpr double mostSides = 1000;
constexpr std::size_t widthOfChamfer = 2; // in its face

ShapeResult combined(ShapeKernel& kernel, const Step& step)
{
    if (step.pieces.size() == 1)
        return shapeOf(step.pieces.front());
    std::vector<SharedShape> shapes;
    for (const Piece& piece : step.pieces) {
        const ShapeResult shape = shapeOf(piece);
        if (!shape.shape)
            return shape;
        shapes.push_back(shape.shape);
    }
    if (step.kind == Step::Union)
        return kernel.united(shapes);
    if (step.kind == Step::Difference)
        return kernel.leftOf(shapes.front(), {shapes.begin() + 1, shapes.end()});
    ShapeResult whole{Zorv::eOk, shapes.front()};
    for (std::size_t i = 1; i < shapes.size() && whole.shape; ++i)
        whole = kernel.combined(Combination::Intersect, whole.shape, shapes[i]);
    return whole;
}

// Edges are known by their numbers, which tell nothing once the solid has others.
ShapeResult blended(ShapeKernel& kernel, const Step& step)
{
    const ShapeResult base = shapeOf(step.pieces.front());
    if (!base.shape)
        return base;
    const auto edgeCount = static_cast<double>(base.shape->tables().edges.size());
    if (edgeCount != step.sizes.front())
        return {Zorv::eNoSuchShape, nullptr};
    const std::vector<EdgeRadius> edges = blendedEdges(step, *base.shape);
    if (step.kind == Step::Fillets)
        return kernel.rounded(base.shape, edges);
    std::vector<int> numbers;
    std::ranges::transform(edges, std::back_inserter(numbers), &EdgeRadius::edge);
    const std::vector<double> rest(step.sizes.begin() + 1, step.sizes.end());
    const bool isFace =
        rest.size() > 3 && rest[0] >= 0 && rest[0] < static_cast<double>(base.shape->tables().faces.size());
    return isFace ? kernel.bevelled(base.shape, numbers, static_cast<int>(rest[0]), rest[1], rest[2])
                  : ShapeResult{Zorv::eNoSuchShape, nullptr};
}

ShapeResult ofArea(ShapeKernel& kernel, const Step& step)
{
    const ShapeResult area = shapeOf(step.pieces.front());
    if (!area.shape)
        return area;
    Numbers in(step.sizes);
    if (step.kind == Step::Extrusion) {
        const ZrGeVector3d way = in.vector();
        return kernel.extruded(area.shape, way, in.next());
    }
    const ZrGePoint3d point = in.point();
    const ZrGeVector3d axis = in.vector();
    return kernel.revolved(area.shape, point, axis, in.next());
}

ShapeResult lofted(ShapeKernel& kernel, const Step& step)
{
    std::vector<SharedShape> areas;
    for (const Piece& piece : step.pieces)
        areas.push_back(shapeOf(piece).shape);
    const bool areThere = std::ranges::find(areas, nullptr) == areas.end();
    return areThere ? kernel.lofted(areas, wishesOf(step.sizes, 0)) : ShapeResult{Zorv::eNullObject, nullptr};
}

ShapeResult make(ShapeKernel& kernel, const Step& step)
{
    Numbers in(step.sizes);
    const double a = in.next(), b = in.next(), c = in.next(), d = in.next(); // 0 where there are fewer
    switch (step.kind) {
    case Step::Body: return {Zorv::eNullObject, nullptr};
    case Step::Box: return kernel.box(a, b, c);
    case Step::Wedge: return kernel.wedge(a, b, c);
    case Step::Frustum: return kernel.frustum(a, b, c, d);
    case Step::Sphere: return kernel.sphere(a);
    case Step::Torus: return kernel.torus(a, b);
    case Step::Pyramid: // a damaged drawing may claim any number of sides
        return b >= 3 && b <= mostSides ? kernel.pyramid(a, static_cast<int>(b), c, d)
                                        : ShapeResult{Zorv::eBadArgument, nullptr};
    case Step::Extrusion:
    case Step::Revolution: return ofArea(kernel, step);
    case Step::Union:
    case Step::Intersection:
    case Step::Difference: return combined(kernel, step);
    case Step::Fillets:
    case Step::Chamfers: return blended(kernel, step);
    case Step::Loft: return lofted(kernel, step);
    }
    return {Zorv::eNullObject, nullptr};
}

using FindParts = std::function<std::vector<int>(int part)>;
using MayGo = std::function<bool(int edge)>;

bool isAtAll(const Shape& solid, const std::vector<int>& faces, const std::vector<int>& edges)
{
    std::vector<int> border;
    for (const int face : faces)
        std::ranges::copy(solid.edgesOf(face), std::back_inserter(border));
    return std::ranges::all_of(edges, [&](int edge) { return std::ranges::count(border, edge); });
}

// The first distance is measured in a face that may have been parted since: the kernel starts at the first
// edge, and finds the other parts by their direction. Where the chamfer runs on round smooth corners, the
// face on its other side holds all edges. False: some lie elsewhere.
bool chooseBase(std::vector<double>& chamfer, const SharedShape& solid, const std::vector<int>& parts,
                const std::vector<int>& edges)
{
    const int first = edges.front(), one = firstFaceAt(*solid, first),
              other = firstFaceAt(*solid, first, one);
    const bool isOne = std::ranges::count(parts, one);
    if (!isOne && !std::ranges::count(parts, other))
        return false;
    const int base = isOne ? one : other, beyond = isOne ? other : one;
    chamfer[1] = base;
    if (isAtAll(*solid, parts, edges))
        return true;
    if (beyond >= 0 && isAtAll(*solid, {beyond}, edges)) {
        chamfer[1] = beyond;
        std::swap(chamfer[2], chamfer[3]);
        return true;
    }
    const std::vector<int> line = shapeKernel()->roundedWith(solid, {first});
    return std::ranges::all_of(edges, [&](int edge) { return std::ranges::count(line, edge); });
}

// The sizes of a blend, with the names that its parts have in another shape. Nothing: it lacks one of them.
std::vector<double> renamed(const Step& blend, const Shape& before, const SharedShape& now,
                            const FindParts& findFaces, const FindParts& findEdges, const MayGo& mayGo)
{
    std::vector<double> sizes(blend.sizes.begin(),
                              blend.sizes.begin() + static_cast<std::ptrdiff_t>(BlendEdges(blend).first));
    sizes[0] = static_cast<double>(now->tables().edges.size());
    std::vector<int> all;
    for (const EdgeRadius& old : blendedEdges(blend, before)) {
        const std::vector<int> found = findEdges(old.edge);
        if (found.empty() && !mayGo(old.edge))
            return {};
        for (const int each : found) {
            if (std::ranges::count(all, each))
                continue;
            all.push_back(each);
            sizes.push_back(each);
            if (blend.kind == Step::Fillets)
                sizes.push_back(old.radius);
        }
    }
    if (blend.kind == Step::Fillets || all.empty())
        return sizes;
    return chooseBase(sizes, now, findFaces(static_cast<int>(sizes[1])), all) ? sizes : std::vector<double>();
}

// How many times as large each radius becomes: as often as all pieces that it lies at, if these grow alike.
std::vector<double> growthOfEdges(const Step& blend, const NamedParts& before, const NamedParts& now)
{
    const std::vector<double> growth = now.growthSince(before);
    const auto growthOf = [&](int piece) { return growth[static_cast<std::size_t>(piece)]; };
    const bool isAnyOther = std::ranges::count(growth, 1) < std::ssize(growth);
    const BlendEdges edges(blend);
    std::vector<double> found;
    for (std::size_t i = edges.first; i + edges.width <= blend.sizes.size(); i += edges.width) {
        const std::vector<int> pieces =
            isAnyOther ? before.piecesAt(static_cast<int>(blend.sizes[i])) : std::vector<int>();
        const double first = pieces.empty() ? 1 : growthOf(pieces.front());
        found.push_back(std::ranges::count(pieces, first, growthOf) == std::ssize(pieces) ? first : 1);
    }
    return found;
}

// All edges of a chamfer have the same distances: those that grow otherwise than the first become one that
// stands on it. Null: they can't.
Piece partedChamfer(const Piece& chamfer, const std::vector<double>& growth)
{
    const std::vector<double>& sizes = chamfer.step->sizes;
    const auto edges = sizes.begin() + static_cast<std::ptrdiff_t>(BlendEdges(*chamfer.step).first);
    std::vector<double> like(sizes.begin(), edges), others(sizes.begin() + 1, edges);
    for (std::size_t i = 0; i < growth.size(); ++i)
        (growth[i] == growth.front() ? like : others).push_back(edges[static_cast<std::ptrdiff_t>(i)]);
    const Piece& base = chamfer.step->pieces.front();
    return movedPiece(blendedPiece(Step::Chamfers, std::move(others),
                                   pieceOf(Step::Chamfers, std::move(like), {base}), *shapeOf(base).shape),
                      chamfer.place);
}

double widthAt(const Step& blend, double radius)
{
    return blend.kind == Step::Fillets ? radius : std::max(blend.sizes[2], blend.sizes[3]);
}

Step grown(const Step& blend, const std::vector<double>& growth)
{
    Step step{blend.kind, blend.sizes, {}, {}};
    for (std::size_t i = 0; i < growth.size() && blend.kind == Step::Fillets; ++i)
        step.sizes[2 * i + 2] *= growth[i];
    for (std::size_t i = widthOfChamfer; blend.kind == Step::Chamfers && i < BlendEdges(blend).first; ++i)
        step.sizes[i] *= growth.empty() ? 1 : growth.front();
    return step;
}

// What was united before goes on as one, and so does what things were cut from, unless something in it
// belongs to that combination alone.
Piece combinedAsOne(Step::Kind kind, NumberedPieces all)
{
    for (std::size_t i = kind == Step::Difference ? 1 : all.size(); i-- > 0;)
        if (all[i].piece.step->kind == kind && !isRearranged(all[i].piece))
            takeApart(all, i);
    return combinationOf(kind, std::move(all));
}

// What is left when some have gone. The others of a difference are only cut away from the first.
Piece withoutGone(const Step& whole, NumberedPieces pieces)
{
    if (whole.kind == Step::Difference && !pieces.front().piece)
        return {};
    const bool wasOne = pieces.size() == 1;
    std::erase_if(pieces, [](const NumberedPiece& each) { return !each.piece; });
    if (pieces.size() > 1)
        return combinedAsOne(whole.kind, std::move(pieces));
    const Piece last = pieces.empty() ? Piece() : pieces.front().piece;
    const bool stillCounts = last && (wasOne || isRearranged(last));
    return stillCounts ? pieceOf(wasOne ? whole.kind : emptied, {}, {last}) : last;
}

} // namespace

std::vector<EdgeRadius> blendedEdges(const Step& blend, const Shape& base)
{
    const BlendEdges places(blend);
    std::vector<EdgeRadius> edges;
    for (std::size_t i = places.first; i + places.width <= blend.sizes.size(); i += places.width)
        if (const double edge = blend.sizes[i];
            edge >= 0 && edge < static_cast<double>(base.tables().edges.size()))
            edges.push_back(
                {static_cast<int>(edge), blend.sizes[blend.kind == Step::Fillets ? i + 1 : widthOfChamfer]});
    return edges;
}

BlendElsewhere blendOn(const Piece& blend, const Piece& base, int gone)
{
    const NamedParts before(blend.step->pieces.front()), now(base, before, gone);
    if (!before.shape() || !now.shape())
        return {};
    const std::vector<double> growth = growthOfEdges(*blend.step, before, now);
    if (blend.step->kind == Step::Chamfers &&
        std::ranges::adjacent_find(growth, std::not_equal_to()) != growth.end()) {
        const Piece outer = partedChamfer(blend, growth);
        const BlendElsewhere inner =
            outer ? blendOn(outer.step->pieces.front(), base, gone) : BlendElsewhere();
        return inner.piece ? blendOn(outer, inner.piece, gone) : inner;
    }
    std::vector<double> radii(before.shape()->tables().edges.size()); // 0: it isn't blended
    for (const EdgeRadius& each : blendedEdges(*blend.step, *before.shape()))
        radii[static_cast<std::size_t>(each.edge)] = each.radius;
    const auto findFaces = [&](int face) { return now.facesFrom(before, face); };
    FlushPieces flush, hidden;
    const auto findEdges = [&](int edge) {
        std::vector<int> found = now.edgesFrom(before, edge, radii);
        const std::vector<int> own = before.piecesAt(edge);
        if (found.empty() || own.empty() || !flush.beyond.empty())
            return found;
        const auto beside = [&](std::vector<int> beyond) {
            const double width = widthAt(*blend.step, radii[static_cast<std::size_t>(edge)]);
            std::vector<int> on =
                beyond.empty() ? std::vector<int>() : now.piecesOnBlend(before, edge, found.front(), width);
            return FlushPieces{own, std::move(beyond), std::move(on)};
        };
        flush = beside(now.piecesBeyond(found, before, edge, radii));
        if (hidden.beyond.empty())
            hidden = beside(now.piecesHiddenBeyond(found.front(), before));
        return found;
    };
    // Blends run on by themselves: round the end of another one, and where a slot comes back from beyond a
    // side.
    const auto goesWithOther = [&](int edge, int other) {
        const auto radiusOf = [&](int each) { return radii[static_cast<std::size_t>(each)]; };
        return radiusOf(other) == radiusOf(edge) && !before.isBesideBlend(other) && !findEdges(other).empty();
    };
    const auto mayGo = [&](int edge) {
        return before.isAtPiece(edge, gone) || (gone > 0 && before.isBesideBlend(edge)) ||
               std::ranges::any_of(shapeKernel()->roundedWith(before.shape(), {edge}),
                                   [&](int other) { return goesWithOther(edge, other); });
    };
    std::vector<double> sizes =
        renamed(grown(*blend.step, growth), *before.shape(), now.shape(), findFaces, findEdges, mayGo);
    if (!flush.beyond.empty())
        return {{}, std::move(flush)};
    if (sizes.empty())
        return {};
    if (sizes.size() == BlendEdges(*blend.step).first)
        return {movedPiece(base, blend.place)};
    return {movedPiece(pieceOf(blend.step->kind, std::move(sizes), {base}), blend.place), std::move(hidden)};
}

Piece bodyPiece(const SharedShape& shape)
{
    return {std::make_shared<const Step>(Step{Step::Body, {}, {}, shape}), {}};
}

Piece pieceOf(Step::Kind kind, std::vector<double> sizes, std::vector<Piece> pieces)
{
    return {std::make_shared<const Step>(Step{kind, std::move(sizes), std::move(pieces), {}}), {}};
}

Piece movedPiece(const Piece& piece, const ZrGeMatrix3d& matrix)
{
    return {piece.step, matrix * piece.place};
}

Piece combinedPieces(Combination how, const std::vector<Piece>& pieces)
{
    constexpr Step::Kind kinds[] = {Step::Union, Step::Intersection, Step::Difference};
    const Step::Kind kind = kinds[static_cast<int>(how)];
    return combinedAsOne(kind, numberedPieces(*pieceOf(kind, {}, pieces).step));
}

Piece blendedPiece(Step::Kind kind, std::vector<double> sizes, const Piece& history, const Shape& solid)
{
    sizes.insert(sizes.begin(), static_cast<double>(solid.tables().edges.size()));
    const Step blend{kind, std::move(sizes), {}, {}};
    const SharedShape combined = shapeOf(history).shape;
    const auto find = [&](int (*like)(const Shape&, const Shape&, int)) {
        return [=, &combined, &solid](int part) {
            const int found = like(*combined, solid, part);
            return found < 0 ? std::vector<int>() : std::vector{found};
        };
    };
    std::vector<double> names =
        combined ? renamed(blend, solid, combined, find(faceLike), find(edgeLike), [](int) { return false; })
                 : std::vector<double>();
    return names.empty() ? Piece() : pieceOf(kind, std::move(names), {history});
}

ShapeResult shapeOf(const Piece& piece)
{
    ShapeKernel* const kernel = shapeKernel();
    if (!piece || !kernel)
        return {piece ? Zorv::eModuleMissing : Zorv::eNullObject, nullptr};
    if (!piece.step->shape) {
        const ShapeResult made = make(*kernel, *piece.step);
        if (!made.shape)
            return made;
        piece.step->shape = made.shape;
    }
    return piece.place.isEqualTo(ZrGeMatrix3d::kIdentity)
               ? ShapeResult{Zorv::eOk, piece.step->shape}
               : kernel->transformed(piece.step->shape, piece.place);
}

int pieceCount(const Piece& history)
{
    if (!history || !isMadeOfPieces(*history.step))
        return history ? 1 : 0;
    int count = 0;
    for (const Piece& piece : history.step->pieces)
        count += pieceCount(piece);
    return count;
}

Piece pieceAt(const Piece& history, int number)
{
    if (!history || number < 1 || !isMadeOfPieces(*history.step))
        return number == 1 ? history : Piece();
    number = placeOf(*history.step, number);
    for (const Piece& piece : history.step->pieces) {
        const int count = pieceCount(piece);
        if (number <= count)
            return movedPiece(pieceAt(piece, number), history.place);
        number -= count;
    }
    return {};
}

// Null: nothing is left. None: blends of pieces that were combined can't follow.
using MaybePiece = std::optional<Piece>;
using Steps = std::vector<const Step*>;
// Blends that were made in a piece since another one is flush go out to the whole first, unless they stay.
static MaybePiece replaced(const Piece& history, const PieceChanges& changes, const Steps& staying = {});

// The blend ends where the flush pieces begin: it is made before these are joined.
static MaybePiece replacedBesideFlush(const Piece& history, const PieceChanges& changes,
                                      const FlushPieces& flush, Steps staying)
{
    const auto changesAny = [&](const std::vector<int>& pieces) {
        return std::ranges::any_of(pieces, [&](int each) { return changes.contains(each); });
    };
    BlendsWithin same = withBlendsIn(history, flush, changes);
    if (!same.history && (changesAny(flush.own) || changesAny(flush.beyond))) // another may have stood on it
        if (const MaybePiece apart = replaced(history, farApart(history, changes), staying); apart && *apart)
            same = withBlendsIn(*apart, flush, changes);
    if (!same.history)
        return {};
    staying.push_back(same.group);
    const MaybePiece now = replaced(same.history, changes, staying);
    return now && *now && !meetCutsAsBefore(*now) ? MaybePiece() : now;
}

// With the numbers of one of its pieces, and in the coordinates there.
static PieceChanges changesWithin(const PieceChanges& all, const NumberedPiece& piece,
                                  const ZrGeMatrix3d& place)
{
    PieceChanges own;
    for (std::size_t i = 0; i < piece.numbers.size(); ++i)
        if (const auto each = all.find(piece.numbers[i]); each != all.end())
            own[static_cast<int>(i) + 1] =
                each->second ? movedPiece(each->second, place.inverse()) : each->second;
    return own;
}

static MaybePiece replaced(const Piece& history, const PieceChanges& changes, const Steps& staying)
{
    if (changes.empty())
        return history;
    if (!isMadeOfPieces(*history.step))
        return changes.contains(1) ? changes.at(1) : Piece();
    if (isCombination(*history.step))
        if (BlendsOutside parted = withBlendsOut(history, staying); parted.history) {
            PieceChanges all = changes;
            all.merge(parted.back);
            return replaced(parted.history, all, staying);
        }
    const auto gone = std::ranges::find_if(changes, [](const auto& each) { return !each.second; });
    const int goneNumber = gone == changes.end() ? 0 : gone->first;
    NumberedPieces pieces = numberedPieces(*history.step);
    for (NumberedPiece& each : pieces) {
        const MaybePiece now = replaced(each.piece, changesWithin(changes, each, history.place), staying);
        if (!now)
            return {};
        each.piece = *now;
        std::erase(each.numbers, goneNumber);
        each.numbers.resize(static_cast<std::size_t>(pieceCount(*now))); // others may have gone with it
    }
    if (!isBlend(*history.step)) {
        const Piece whole = goneNumber > 0 ? withoutGone(*history.step, std::move(pieces))
                                           : combinationOf(history.step->kind, std::move(pieces));
        return whole ? movedPiece(whole, history.place) : whole;
    }
    if (!pieces.front().piece)
        return Piece();
    const BlendElsewhere blend = blendOn(history, pieces.front().piece, goneNumber);
    if (!blend.flush.beyond.empty())
        if (const MaybePiece within = replacedBesideFlush(history, changes, blend.flush, staying))
            return within;
    return blend.piece ? MaybePiece(blend.piece) : std::nullopt;
}

Piece withPieces(const Piece& history, const PieceChanges& changes)
{
    return history ? replaced(history, changes).value_or(Piece()) : Piece();
}

Piece withPiece(const Piece& history, int number, const Piece& changed)
{
    return withPieces(history, {{number, changed}});
}

// Of the blends that were made last, one on the other: the edge that lies nearest, and how far off.
static double nearestBlend(const Piece& history, const ZrGePoint3d& middle, int& depth, std::size_t& place)
{
    double least = INFINITY;
    Piece blend = history;
    for (int level = 0; blend && isBlend(*blend.step); ++level) {
        const SharedShape base = shapeOf(blend.step->pieces.front()).shape;
        const BlendEdges edges(*blend.step);
        for (std::size_t i = edges.first; base && i < blend.step->sizes.size(); i += edges.width) {
            const auto edge = base->edgeCurve(static_cast<int>(blend.step->sizes[i]));
            const double distance = edge ? edge->distanceTo(blend.place.inverse() * middle) : INFINITY;
            if (distance < least) {
                least = distance;
                depth = level;
                place = i;
            }
        }
        blend = movedPiece(blend.step->pieces.front(), blend.place);
    }
    return least;
}

static Piece withoutEdge(const Piece& blend, int depth, std::size_t place)
{
    const Piece& base = blend.step->pieces.front();
    if (depth > 0) {
        const Piece below = withoutEdge(base, depth - 1, place);
        return below ? blendOn(blend, below).piece : Piece();
    }
    const BlendEdges edges(*blend.step);
    std::vector<double> sizes = blend.step->sizes;
    const auto first = sizes.begin() + static_cast<std::ptrdiff_t>(place);
    sizes.erase(first, first + static_cast<std::ptrdiff_t>(edges.width));
    return sizes.size() == edges.first
               ? movedPiece(base, blend.place)
               : movedPiece(pieceOf(blend.step->kind, std::move(sizes), {base}), blend.place);
}

Piece withoutBlends(const Piece& history, const std::vector<ZrGePoint3d>& middles)
{
    Piece left = history;
    for (const ZrGePoint3d& middle : middles) {
        int depth = 0;
        std::size_t place = 0;
        if (!left || !std::isfinite(nearestBlend(left, middle, depth, place)))
            return {};
        left = withoutEdge(left, depth, place);
    }
    return left;
}

} // namespace zr
