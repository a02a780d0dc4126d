#include "modeler/history.h"

#include <algorithm>
#include <cmath>
#include <functional>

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

bool isCombination(const Step& step)
{
    return step.kind >= Step::Union && step.kind <= Step::Difference;
}
bool isMadeOfPieces(const Step& step)
{
    return step.kind >= Step::Union && step.kind <= Step::Chamfers;
}

ShapeResult combined(ShapeKernel& kernel, const Step& step)
{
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
    const auto isEdge = [&](double edge) { return edge >= 0 && edge < edgeCount; };
    std::vector<double> rest(step.sizes.begin() + 1, step.sizes.end());
    if (step.kind == Step::Fillets) {
        std::vector<EdgeRadius> edges;
        for (std::size_t i = 0; i + 1 < rest.size(); i += 2)
            if (isEdge(rest[i]))
                edges.push_back({static_cast<int>(rest[i]), rest[i + 1]});
        return kernel.rounded(base.shape, edges);
    }
    std::vector<int> edges;
    for (std::size_t i = 3; i < rest.size(); ++i)
        if (isEdge(rest[i]))
            edges.push_back(static_cast<int>(rest[i]));
    const bool isFace =
        rest.size() > 3 && rest[0] >= 0 && rest[0] < static_cast<double>(base.shape->tables().faces.size());
    return isFace ? kernel.bevelled(base.shape, edges, static_cast<int>(rest[0]), rest[1], rest[2])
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

Piece withPieces(const Piece& piece, std::vector<Piece> pieces)
{
    return {std::make_shared<const Step>(Step{piece.step->kind, piece.step->sizes, std::move(pieces), {}}),
            piece.place};
}

bool isBlend(const Step& step)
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

// The sizes of a blend, with the names that edges have in another shape. Nothing: it lacks one of them.
using FindPart = std::function<int(const Shape& shape, const Shape& other, int partOfOther)>;
std::vector<double> renamed(const Step& blend, const Shape& before, const Shape& now,
                            const FindPart& findFace, const FindPart& findEdge, bool mayLoseEdges)
{
    const BlendEdges edges(blend);
    std::vector<double> sizes(blend.sizes.begin(),
                              blend.sizes.begin() + static_cast<std::ptrdiff_t>(edges.first));
    sizes[0] = static_cast<double>(now.tables().edges.size());
    if (blend.kind == Step::Chamfers)
        sizes[1] = findFace(now, before, static_cast<int>(sizes[1]));
    for (std::size_t i = edges.first; i < blend.sizes.size(); i += edges.width) {
        const int edge = findEdge(now, before, static_cast<int>(blend.sizes[i]));
        if (edge < 0 && !mayLoseEdges)
            return {};
        if (edge < 0)
            continue;
        sizes.push_back(edge);
        if (edges.width == 2)
            sizes.push_back(blend.sizes[i + 1]);
    }
    return sizes;
}

// The faces of a combined solid come from those of its pieces. Wherever these go, an edge stays the one
// between the same two.
class Origins
{
public:
    Origins(const Piece& whole, const Shape& shape) : m_shape(shape), m_facesAt(shape.tables().edges.size())
    {
        const int count = static_cast<int>(shape.tables().faces.size());
        m_faces.resize(static_cast<std::size_t>(count));
        std::vector<double> nearest(m_faces.size(), INFINITY);
        for (int number = 1; number <= pieceCount(whole); ++number) {
            const Piece piece = pieceAt(whole, number);
            m_places.push_back(piece.place);
            const SharedShape own = shapeOf(piece).shape;
            for (int face = 0; own && face < count; ++face) {
                const int from = faceLike(*own, shape, face);
                const double way =
                    from < 0 ? INFINITY : middleOfFace(*own, from).distanceTo(middleOfFace(shape, face));
                if (way < nearest[at(face)]) {
                    nearest[at(face)] = way;
                    m_faces[at(face)] = {number, from};
                }
            }
        }
        for (int face = 0; face < count; ++face)
            for (const int edge : shape.edgesOf(face))
                m_facesAt[at(edge)].push_back(m_faces[at(face)]);
        for (std::vector<Origin>& each : m_facesAt)
            std::ranges::sort(each);
    }

    // -1: none or several, and nobody can tell.
    int edgeFrom(const Origins& before, int edge) const
    {
        const std::vector<Origin>& wanted = before.m_facesAt[at(edge)];
        if (std::ranges::find(wanted, Origin()) != wanted.end())
            return -1;
        int found = -1;
        double least = INFINITY;
        for (int own = 0; own < std::ssize(m_facesAt); ++own)
            if (m_facesAt[at(own)] == wanted)
                if (const double way = gapBetween(before, edge, own); way < least) {
                    least = way;
                    found = own;
                }
        return found;
    }
    int faceFrom(const Origins& before, int face) const
    {
        const Origin& wanted = before.m_faces[at(face)];
        const auto found = wanted == Origin() ? m_faces.end() : std::ranges::find(m_faces, wanted);
        return found == m_faces.end() ? -1 : static_cast<int>(found - m_faces.begin());
    }

private:
    struct Origin {
        int piece = 0, face = -1; // of none
        auto operator<=>(const Origin&) const = default;
    };
    static std::size_t at(int number) { return static_cast<std::size_t>(number); }

    // As their piece sees them, which may have moved.
    double gapBetween(const Origins& before, int edge, int own) const
    {
        const auto middle = [](const Origins& origins, int number) {
            const std::unique_ptr<ZrGeCurve3d> curve = origins.m_shape.edgeCurve(number);
            if (!curve)
                return ZrGePoint3d();
            const ZrGeInterval range = curve->interval();
            const ZrGeMatrix3d& place = origins.m_places[at(origins.m_facesAt[at(number)].front().piece - 1)];
            return place.inverse() * curve->evalPoint(range.lowerBound() + range.length() / 2);
        };
        return middle(before, edge).distanceTo(middle(*this, own));
    }

    const Shape& m_shape;
    std::vector<ZrGeMatrix3d> m_places; // of the pieces
    std::vector<Origin> m_faces;
    std::vector<std::vector<Origin>> m_facesAt; // beside an edge
};

// What is left when a piece goes. The others of a difference are only cut away from the first.
Piece withoutPiece(const Piece& whole, std::size_t gone)
{
    std::vector<Piece> pieces = whole.step->pieces;
    if (!isCombination(*whole.step) || pieces.size() < 2 ||
        (whole.step->kind == Step::Difference && gone == 0))
        return {};
    pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(gone));
    return pieces.size() == 1 ? movedPiece(pieces.front(), whole.place)
                              : withPieces(whole, std::move(pieces));
}

} // namespace

Piece blendOn(const Piece& blend, const Piece& base, bool mayLoseEdges)
{
    std::vector<double> sizes = blend.step->sizes;
    const SharedShape before = shapeOf(blend.step->pieces.front()).shape, now = shapeOf(base).shape;
    if (!before || !now)
        return {};
    if (!isNumberedAlike(*before, *now)) {
        const Origins old(blend.step->pieces.front(), *before), own(base, *now);
        const auto findFace = [&](const Shape& shape, const Shape& other, int face) {
            const int found = own.faceFrom(old, face);
            return found < 0 ? faceBeyondChange(shape, other, face) : found;
        };
        const auto findEdge = [&](const Shape& shape, const Shape& other, int edge) {
            const int found = own.edgeFrom(old, edge);
            return found < 0 ? edgeBeyondChange(shape, other, edge) : found;
        };
        sizes = renamed(*blend.step, *before, *now, findFace, findEdge, mayLoseEdges);
    }
    if (sizes.empty())
        return {};
    if (sizes.size() == BlendEdges(*blend.step).first)
        return movedPiece(base, blend.place);
    return movedPiece(pieceOf(blend.step->kind, std::move(sizes), {base}), blend.place);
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

// What was united before goes on as one, and so does what things were cut from.
Piece combinedPieces(Combination how, const std::vector<Piece>& pieces)
{
    constexpr Step::Kind kinds[] = {Step::Union, Step::Intersection, Step::Difference};
    const Step::Kind kind = kinds[static_cast<int>(how)];
    std::vector<Piece> all;
    for (const Piece& piece : pieces) {
        const bool goesOn = piece.step->kind == kind && (kind != Step::Difference || all.empty());
        for (const Piece& inner : goesOn ? piece.step->pieces : std::vector<Piece>())
            all.push_back(movedPiece(inner, piece.place));
        if (!goesOn)
            all.push_back(piece);
    }
    return pieceOf(kind, {}, std::move(all));
}

Piece blendedPiece(Step::Kind kind, std::vector<double> sizes, const Piece& history, const Shape& solid)
{
    sizes.insert(sizes.begin(), static_cast<double>(solid.tables().edges.size()));
    const Step blend{kind, std::move(sizes), {}, {}};
    const SharedShape combined = shapeOf(history).shape;
    std::vector<double> names =
        combined ? renamed(blend, solid, *combined, faceLike, edgeLike, false) : std::vector<double>();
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
    for (const Piece& piece : history.step->pieces) {
        const int count = pieceCount(piece);
        if (number <= count)
            return movedPiece(pieceAt(piece, number), history.place);
        number -= count;
    }
    return {};
}

Piece withPiece(const Piece& history, int number, const Piece& changed)
{
    if (!history || !isMadeOfPieces(*history.step))
        return number == 1 ? changed : Piece();
    const Piece within = changed ? movedPiece(changed, history.place.inverse()) : changed;
    std::vector<Piece> pieces = history.step->pieces;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const int count = pieceCount(pieces[i]);
        if (number > count) {
            number -= count;
            continue;
        }
        pieces[i] = withPiece(pieces[i], number, within);
        if (pieces[i] && isBlend(*history.step))
            return blendOn(history, pieces[i], !changed);
        return pieces[i] ? withPieces(history, std::move(pieces)) : withoutPiece(history, i);
    }
    return {};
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
        return below ? blendOn(blend, below, false) : Piece();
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
