/*
 * Keeps solids as trees of steps, each placed by a matrix, and makes their shapes on demand. A
 * request goes from the root down: the step asks for the shapes of its pieces, which ask for
 * theirs, and the kernel joins the results on the way back up. What a step made stays in it
 * without its place, so that pieces sharing the step share the work. Edits build new steps along
 * the changed path and leave the sizes and pieces of old ones as they are, so older histories stay
 * valid. Numbers of pieces count from 1, depth first, through steps that are made of pieces.
 */
#include "modeler/history.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/numbers.h"
#include "modeler/shape/same_parts.h"
#include "modeler/surface_recipe.h"

namespace zr
{
namespace
{

constexpr double mostSides = 1000;
constexpr std::size_t widthOfChamfer = 2; // in its face

// Each with what became of its parts.
ShapeResult intersected(ShapeKernel& kernel, const std::vector<SharedShape>& shapes,
                        std::vector<PartsNow>& parts)
{
    // With a single shape the loop doesn't run, and that shape is the result with its parts
    // unchanged.
    ShapeResult whole{Zorv::eOk, shapes.front()};
    parts = {unchangedParts(*whole.shape)};
    for (std::size_t i = 1; i < shapes.size() && whole.shape; ++i) {
        const std::vector<SharedShape> both{whole.shape, shapes[i]};
        whole = kernel.combined(Combination::Intersect, both[0], both[1]);
        // The first entry tells what became of the whole so far, the second what became of the
        // newcomer. Once the parts couldn't be followed they are empty, and this condition keeps
        // them so for the remaining rounds.
        const std::vector<PartsNow> now =
            whole.shape && !parts.empty() ? partsOfGiven(both, *whole.shape) : std::vector<PartsNow>();
        // Parts known so far are led one step on. With A, B and C, the second round leads those of
        // A and B from their intersection to the final shape and then appends those of C, so the
        // order stays that of the shapes.
        for (PartsNow& each : parts)
            each = now.empty() ? each : led(each, now[0]);
        if (now.empty())
            parts.clear();
        else
            parts.push_back(now[1]);
    }
    return whole;
}

// Needs at least one piece, as the first shape is used unasked. The first piece that can't be made
// ends it, and its error is passed on.
ShapeResult combined(ShapeKernel& kernel, const Step& step)
{
    std::vector<SharedShape> shapes;
    for (const Piece& piece : step.pieces) {
        const ShapeResult shape = shapeOf(piece);
        if (!shape.shape)
            return shape;
        shapes.push_back(shape.shape);
    }
    // One shape alone needs no kernel call, whatever the kind, so it takes this way too.
    if (step.kind == Step::Intersection || shapes.size() == 1)
        return intersected(kernel, shapes, step.parts);
    const ShapeResult whole = step.kind == Step::Union
                                  ? kernel.united(shapes)
                                  : kernel.leftOf(shapes.front(), {shapes.begin() + 1, shapes.end()});
    if (whole.shape)
        step.parts = partsOfGiven(shapes, *whole.shape);
    return whole;
}

// Edges are known by their numbers, which tell nothing once the solid has others.
ShapeResult blended(ShapeKernel& kernel, const Step& step)
{
    const ShapeResult base = shapeOf(step.pieces.front());
    if (!base.shape)
        return base;
    // The first size is the number of edges that the base had when the blend was told. Another
    // number now means that the edge numbers no longer fit, so the blend is refused.
    const auto edgeCount = static_cast<double>(base.shape->tables().edges.size());
    if (edgeCount != step.sizes.front())
        return {Zorv::eNoSuchShape, nullptr};
    const auto isEdge = [&](double edge) { return edge >= 0 && edge < edgeCount; };
    const std::vector<double> rest(step.sizes.begin() + 1, step.sizes.end());
    ShapeResult made{Zorv::eNoSuchShape, nullptr};
    if (step.kind == Step::Fillets) {
        std::vector<EdgeRadius> edges;
        // Pairs of edge and radius: with 12 edges, the sizes 12, 3, 0.5, 7, 0.2 round edge 3 by
        // 0.5 and edge 7 by 0.2. Edges outside the range are skipped, and so is a last number
        // without a partner.
        for (std::size_t i = 0; i + 1 < rest.size(); i += 2)
            if (isEdge(rest[i]))
                edges.push_back({static_cast<int>(rest[i]), rest[i + 1]});
        // For chamfers the rest is a face, two widths and then the edges: 12, 4, 1, 2, 3, 7 bevels
        // edges 3 and 7 from face 4 with 1 and 2. With no edge told, or a face out of range, the
        // refusal from above stays.
        made = kernel.rounded(base.shape, edges);
    } else if (rest.size() > 3 && rest[0] >= 0 &&
               rest[0] < static_cast<double>(base.shape->tables().faces.size())) {
        std::vector<int> edges;
        for (std::size_t i = 3; i < rest.size(); ++i)
            if (isEdge(rest[i]))
                edges.push_back(static_cast<int>(rest[i]));
        made = kernel.bevelled(base.shape, edges, static_cast<int>(rest[0]), rest[1], rest[2]);
    }
    if (made.shape)
        step.parts = partsOfGiven({base.shape}, *made.shape);
    return made;
}

// The sizes are read in order: a direction and one number for an extrusion; a point, an axis and
// one number for a revolution.
ShapeResult ofArea(ShapeKernel& kernel, const Step& step)
{
    const ShapeResult area = shapeOf(step.pieces.front());
    if (!area.shape)
        return area;
    Numbers in(step.sizes);
    if (step.kind == Step::Extrusion) {
        // Read into a variable first, because the order in which arguments are evaluated isn't
        // fixed, and the number after it would otherwise be taken too early.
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
    // Which area failed, and why, is not passed on: one null among them gives the same error for
    // the whole loft.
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
        // The range is tested before the cast, since casting a double that doesn't fit an int is
        // undefined. What is no number fails both comparisons.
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

} // namespace

Piece bodyPiece(const SharedShape& shape)
{
    // The step carries its shape from the start, so shapeOf() takes it as it is and doesn't get to
    // make(), which has no way to make a body.
    return {std::make_shared<const Step>(Step{Step::Body, {}, {}, shape}), {}};
}

Piece pieceOf(Step::Kind kind, std::vector<double> sizes, std::vector<Piece> pieces)
{
    return {std::make_shared<const Step>(Step{kind, std::move(sizes), std::move(pieces), {}}), {}};
}

Piece movedPiece(const Piece& piece, const ZrGeMatrix3d& matrix)
{
    // The matrix acts after the place that the piece already has. The step is shared, so its shape
    // isn't made again.
    return {piece.step, matrix * piece.place};
}

// What was united before goes on as one, and so does what things were cut from.
Piece combinedPieces(Combination how, const std::vector<Piece>& pieces)
{
    // Indexed by the value of Combination, so the order here has to follow that enumeration.
    constexpr Step::Kind kinds[] = {Step::Union, Step::Intersection, Step::Difference};
    const Step::Kind kind = kinds[static_cast<int>(how)];
    std::vector<Piece> all;
    for (const Piece& piece : pieces) {
        // A union of (A, B) with C becomes A, B, C, and so does (A - B) - C. In A - (B - C) the
        // inner difference isn't the first, so it stays a piece of its own: taking it apart would
        // cut away C as well.
        const bool goesOn = piece.step->kind == kind && (kind != Step::Difference || all.empty());
        // The step that held the inner pieces is dropped here, so they take over its place.
        for (const Piece& inner : goesOn ? piece.step->pieces : std::vector<Piece>())
            all.push_back(movedPiece(inner, piece.place));
        if (!goesOn)
            all.push_back(piece);
    }
    return pieceOf(kind, {}, std::move(all));
}

// The sizes come with numbers of faces and edges of `solid`, and leave with those of the shape
// that the history makes, since that is what the blend will be applied to.
Piece blendedPiece(Step::Kind kind, std::vector<double> sizes, const Piece& history, const Shape& solid)
{
    const SharedShape combined = shapeOf(history).shape;
    if (!combined)
        return {};
    // From here on, what the caller gave sits one place further back: the face of a chamfer moves
    // from 0 to 1.
    sizes.insert(sizes.begin(), static_cast<double>(combined->tables().edges.size()));
    const BlendEdges places({kind, {}, {}, {}});
    if (kind == Step::Chamfers)
        sizes[1] = faceLike(*combined, solid, static_cast<int>(sizes[1]));
    for (std::size_t i = places.first; i < sizes.size(); i += places.width) {
        sizes[i] = edgeLike(*combined, solid, static_cast<int>(sizes[i]));
        // The history has no such edge, so the blend can't be recorded on it, and the caller gets
        // an empty piece.
        if (sizes[i] < 0)
            return {};
    }
    return pieceOf(kind, std::move(sizes), {history});
}

ShapeResult shapeOf(const Piece& piece)
{
    ShapeKernel* const kernel = shapeKernel();
    // An empty piece is told as such even where the kernel is missing.
    if (!piece || !kernel)
        return {piece ? Zorv::eModuleMissing : Zorv::eNullObject, nullptr};
    if (!piece.step->shape) {
        // Only success is kept in the step; what failed is tried again with the next call.
        const ShapeResult made = make(*kernel, *piece.step);
        if (!made.shape)
            return made;
        piece.step->shape = made.shape;
    }
    // An unmoved piece hands out the very shape that the step holds. A moved one is transformed
    // anew with each call, so callers that need it often should keep it.
    return piece.place.isEqualTo(ZrGeMatrix3d::kIdentity)
               ? ShapeResult{Zorv::eOk, piece.step->shape}
               : kernel->transformed(piece.step->shape, piece.place);
}

static bool hasBlends(const Piece& history)
{
    return isBlend(*history.step) || std::ranges::any_of(history.step->pieces, hasBlends);
}

bool makes(const Piece& history, const Shape& solid)
{
    // Without blends there are no edges that could have been matched wrongly, so the history
    // counts as right without making anything. It must not be empty.
    if (history.step->isProven || !hasBlends(history))
        return true;
    const SharedShape made = shapeOf(history).shape;
    const auto hasEdge = [&](int edge) {
        // Seams and edges without a curve aren't compared.
        return solid.isSeam(edge) || !solid.edgeCurve(edge) || edgeLike(*made, solid, edge) >= 0;
    };
    const auto edges = std::views::iota(0, static_cast<int>(solid.tables().edges.size()));
    // Where nothing could be made, the test stops before an edge is looked up in the missing
    // shape. Only a positive answer spares the work next time.
    history.step->isProven = made && std::ranges::all_of(edges, hasEdge);
    return history.step->isProven;
}

int pieceCount(const Piece& history)
{
    // A step that isn't made of pieces counts as one, whatever lies below it.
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
    for (const Piece& piece : history.step->pieces) {
        const int count = pieceCount(piece);
        // With pieces that count 2, 3 and 1, number 4 skips the first, leaves 2, and is the second
        // one within the second piece. Each level adds its own place on the way back, so the
        // result is placed as in the whole.
        if (number <= count)
            return movedPiece(pieceAt(piece, number), history.place);
        number -= count;
    }
    return {};
}

// What is left when some have gone. The others of a difference are only cut away from the first.
static Piece combinationOf(const Piece& whole, const std::vector<PieceChange>& changes)
{
    std::vector<Piece> left;
    for (const PieceChange& each : changes)
        if (each.after)
            left.push_back(each.after);
    // Without its first piece a difference has nothing left to cut from.
    if (left.empty() || (whole.step->kind == Step::Difference && !changes.front().after))
        return {};
    // A single piece that is left stands for itself instead of a combination of one. Pieces are
    // placed within the whole, so the place of the whole is added again.
    return movedPiece(left.size() == 1 ? left.front() : pieceOf(whole.step->kind, {}, std::move(left)),
                      whole.place);
}

// Nothing: a blend can't follow.
static std::optional<PieceChange> replaced(const Piece& history, const PieceChanges& changes)
{
    if (changes.empty())
        return unchanged(history);
    // Such a step is one piece, so there can be only one change for it, and that replaces it with
    // its place.
    if (!isMadeOfPieces(*history.step))
        return PieceChange{history, changes.begin()->second};
    std::vector<PieceChange> pieces;
    int number = 0;
    for (const Piece& piece : history.step->pieces) {
        PieceChanges own;
        const int count = pieceCount(piece);
        // Takes the changes from number + 1 to number + count and renumbers them from 1: after a
        // piece that counts 2, change 4 becomes change 2 of the next one. New pieces are given in
        // the space around the whole, so the inverse brings them inside.
        for (auto each = changes.upper_bound(number); each != changes.upper_bound(number + count); ++each)
            own[each->first - number] =
                each->second ? movedPiece(each->second, history.place.inverse()) : each->second;
        number += count;
        const std::optional<PieceChange> now = replaced(piece, own);
        if (!now)
            return {};
        pieces.push_back(*now);
    }
    // A blend may lose edges when a piece goes away, as they can go with it. When pieces only
    // change, a lost edge makes the whole edit fail.
    const bool anyGoes = std::ranges::any_of(changes, [](const auto& each) { return !each.second; });
    if (isBlend(*history.step))
        return blendOn(history, pieces.front(), anyGoes ? LostEdges::Left : LostEdges::Refused);
    return PieceChange{history, combinationOf(history, pieces), pieces};
}

Piece withPieces(const Piece& history, const PieceChanges& changes)
{
    // Both a blend that can't follow and the removal of everything end in an empty piece; callers
    // can't tell them apart.
    const std::optional<PieceChange> now = history ? replaced(history, changes) : std::nullopt;
    return now ? now->after : Piece();
}

Piece withPiece(const Piece& history, int number, const Piece& changed)
{
    return withPieces(history, {{number, changed}});
}

// Of the blends that were made last, one on the other: the edge that lies nearest, and how far off.
static double nearestBlend(const Piece& history, const ZrGePoint3d& middle, int& depth, std::size_t& place)
{
    // Stays infinite where there is no blend on top or its base can't be made, and then `depth`
    // and `place` aren't touched. At equal distances the outer blend wins.
    double least = INFINITY;
    Piece blend = history;
    for (int level = 0; blend && isBlend(*blend.step); ++level) {
        const SharedShape base = shapeOf(blend.step->pieces.front()).shape;
        const BlendEdges edges(*blend.step);
        for (std::size_t i = edges.first; base && i < blend.step->sizes.size(); i += edges.width) {
            const auto edge = base->edgeCurve(static_cast<int>(blend.step->sizes[i]));
            // The edges are those of the base, which doesn't know where the blend was placed, so
            // the point is taken into its space instead.
            const double distance = edge ? edge->distanceTo(blend.place.inverse() * middle) : INFINITY;
            if (distance < least) {
                least = distance;
                depth = level;
                place = i;
            }
        }
        // Adds up the places on the way down, so that the inverse above leads from the outermost
        // space to this level.
        blend = movedPiece(blend.step->pieces.front(), blend.place);
    }
    return least;
}

static std::optional<PieceChange> withoutEdge(const Piece& blend, int depth, std::size_t place)
{
    const Piece& base = blend.step->pieces.front();
    if (depth > 0) {
        // The edge belongs to a blend further down. Each blend above it has to be laid on the
        // changed base again, since its edge numbers were those of the old one.
        const std::optional<PieceChange> below = withoutEdge(base, depth - 1, place);
        return below ? blendOn(blend, *below, LostEdges::Left) : std::nullopt;
    }
    const BlendEdges edges(*blend.step);
    std::vector<double> sizes = blend.step->sizes;
    const auto first = sizes.begin() + static_cast<std::ptrdiff_t>(place);
    sizes.erase(first, first + static_cast<std::ptrdiff_t>(edges.width));
    // When only the leading sizes remain, this was the last edge, and the base takes the place of
    // the blend.
    const Piece left =
        sizes.size() == edges.first ? base : pieceOf(blend.step->kind, std::move(sizes), {base});
    return PieceChange{blend, movedPiece(left, blend.place), {unchanged(base)}};
}

Piece withoutBlends(const Piece& history, const std::vector<ZrGePoint3d>& middles)
{
    Piece left = history;
    for (const ZrGePoint3d& middle : middles) {
        int depth = 0;
        std::size_t place = 0;
        // Each point is looked up in what the round before left, as depths and positions shift
        // with each removal. One point that finds no edge voids the whole result.
        if (!left || !std::isfinite(nearestBlend(left, middle, depth, place)))
            return {};
        left = withoutEdge(left, depth, place).value_or(PieceChange()).after;
    }
    return left;
}

} // namespace zr
