#include "modeler/surface_recipe.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <ranges>

#include "database/curve_conversion.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDwgFiler.h"
#include "geometry/curves3d.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/fields.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/numbers.h"
#include "modeler/surface.h"
#include "modeler/surface_trims.h"

namespace zr
{
namespace
{

using Role = SurfaceSource::Role;

// What each number is: a coordinate of a point or a direction, a length, an angle to the left, which in a
// mirror is one to the right, or something that no move changes.
constexpr std::string_view meanings[] = {"",
                                         "dddn",
                                         "pppdddaa",
                                         "nnnnnanpppnddd",
                                         "nnnnnnnnnnnnnpppnppp",
                                         "",
                                         "l",
                                         "",
                                         "nn",
                                         "nnnn",
                                         "",
                                         "pppdddpppdddl",
                                         "",
                                         "nnl"};

struct Pieces { // of one source
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;

    Curves line() const
    {
        Curves line;
        for (const auto& curve : curves)
            line.push_back(curve.get());
        return line;
    }
};

// All that the recipe needs of its sources. They may be gone, or have fewer edges.
class Gathered
{
public:
    explicit Gathered(const SurfaceRecipe& recipe) : m_recipe(recipe)
    {
        for (const SurfaceSource& source : recipe.sources) {
            m_pieces.emplace_back();
            if (source.edge == SurfaceSource::whole)
                gather(source, m_pieces.back());
            else
                takeEdge(source, m_pieces.back());
        }
    }

    bool isComplete() const { return m_isComplete && !m_pieces.empty(); }

    Curves line(std::size_t source) const { return m_pieces[source].line(); }
    std::vector<Curves> lines(Role role, int ofLine = -1) const
    {
        std::vector<Curves> lines;
        for (std::size_t i = 0; i < m_pieces.size(); ++i)
            if (m_recipe.sources[i].role == role && (ofLine < 0 || m_recipe.sources[i].line == ofLine))
                lines.push_back(m_pieces[i].line());
        return lines;
    }
    Curves joined(Role role) const
    {
        Curves all;
        for (const Curves& line : lines(role))
            all.insert(all.end(), line.begin(), line.end());
        return all;
    }
    // Sources with the same line above 0 are one section.
    std::vector<Curves> sections() const
    {
        std::vector<Curves> sections;
        int last = 0;
        for (std::size_t i = 0; i < m_pieces.size(); ++i) {
            const SurfaceSource& source = m_recipe.sources[i];
            if (source.role != Role::Section)
                continue;
            const Curves line = m_pieces[i].line();
            if (source.line > 0 && source.line == last)
                sections.back().insert(sections.back().end(), line.begin(), line.end());
            else
                sections.push_back(line);
            last = source.line;
        }
        return sections;
    }
    // Of the first or the last section; none where it isn't made of edges.
    std::vector<EdgeOfShape> edgesAtEnd(bool isStart) const
    {
        std::vector<EdgeOfShape> edges;
        const SurfaceSource* end = nullptr;
        for (const SurfaceSource& source : m_recipe.sources)
            if (source.role == Role::Section && (!end || !isStart))
                end = &source;
        for (const SurfaceSource& source : m_recipe.sources)
            if (end && source.edge != SurfaceSource::whole &&
                (&source == end || (source.line > 0 && source.line == end->line)))
                edges.push_back({shapeOfSource(source.object), source.edge});
        return edges;
    }
    std::vector<EdgeOfShape> edges(int ofLine = 0) const
    {
        std::vector<EdgeOfShape> edges;
        for (const auto& [line, edge] : m_edges)
            if (line == ofLine)
                edges.push_back(edge);
        return edges;
    }
    std::vector<SharedShape> shapes() const
    {
        std::vector<SharedShape> shapes;
        for (const SurfaceSource& source : m_recipe.sources)
            shapes.push_back(shapeOfSource(source.object));
        return shapes;
    }

private:
    void gather(const SurfaceSource& source, Pieces& pieces)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(source.object);
        if (!entity || entity->isErased() || entity->getEdges(pieces.curves) != Zorv::eOk ||
            pieces.curves.empty())
            m_isComplete = false;
    }
    void takeEdge(const SurfaceSource& source, Pieces& pieces)
    {
        const SharedShape shape = shapeOfSource(source.object);
        const bool isThere =
            shape && source.edge >= 0 && source.edge < static_cast<int>(shape->tables().edges.size());
        m_isComplete &= isThere;
        if (isThere)
            pieces.curves.push_back(shape->edgeCurve(source.edge));
        m_edges.push_back({source.line, {shape, source.edge}});
    }

    const SurfaceRecipe& m_recipe;
    std::vector<Pieces> m_pieces;
    std::vector<std::pair<int, EdgeOfShape>> m_edges;
    bool m_isComplete = true;
};

// From the end where it begins for the surface.
std::unique_ptr<ZrGeCurve3d> pathOf(const SurfaceRecipe& recipe, bool isReversed)
{
    const auto source = std::ranges::find(recipe.sources, SurfaceSource::Path, &SurfaceSource::role);
    if (source == recipe.sources.end())
        return nullptr;
    std::unique_ptr<ZrGeCurve3d> path;
    const ZrDbObjectPointer<ZrDbCurve> curve(source->object);
    if (ZrGeCurve3d* made = nullptr;
        curve && zrdbConvertZrDbCurveToGelibCurve(curve.object(), made) == Zorv::eOk)
        path.reset(made);
    else if (const SharedShape shape = curve ? nullptr : shapeOfSource(source->object);
             shape && source->edge >= 0 && source->edge < static_cast<int>(shape->tables().edges.size()))
        path = shape->edgeCurve(source->edge);
    if (path && isReversed)
        path->reverse();
    return path;
}

ShapeResult revolved(ShapeKernel& kernel, const Curves& line, Numbers& in)
{
    const ZrGePoint3d point = in.point();
    const ZrGeVector3d axis = in.vector();
    const double angle = in.next(), start = in.next();
    const ShapeResult made = kernel.revolvedLine(line, point, axis, angle);
    return made.shape && start != 0
               ? kernel.transformed(made.shape, ZrGeMatrix3d::rotation(start, axis, point))
               : made;
}

Smoothness smoothnessOf(double number)
{
    return number == 0 ? Smoothness::Touches : number == 1 ? Smoothness::Tangent : Smoothness::Curved;
}

bool standsOnPath(const SurfaceRecipe& sweep)
{
    return sweep.numbers[1] == 3;
}

ShapeResult alongPath(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Gathered& given)
{
    const bool isLoft = recipe.kind == SurfaceRecipe::Lofted;
    const auto path = pathOf(recipe, recipe.numbers[0] != 0);
    if (isLoft) {
        LoftWishes wishes = wishesOf(recipe.numbers, 1);
        wishes.path = path ? Curves{path.get()} : Curves();
        wishes.guides = given.lines(SurfaceSource::Guide);
        if (recipe.numbers.size() > loftEnds + 3) {
            const double* const ends = recipe.numbers.data() + loftEnds;
            const auto edgesAt = [&](bool isStart, const auto& tip) {
                return tip ? std::vector<EdgeOfShape>() : given.edgesAtEnd(isStart);
            };
            wishes.start = {edgesAt(true, wishes.startTip), smoothnessOf(ends[0]), ends[1]};
            wishes.end = {edgesAt(false, wishes.endTip), smoothnessOf(ends[2]), ends[3]};
        }
        return kernel.loftedLines(given.sections(), wishes);
    }
    const Curves line = given.joined(SurfaceSource::Section);
    if (!path)
        return {Zorv::eNullObject, nullptr};
    const bool pathGoesToLine = recipe.numbers[1] == 1;
    const ZrGePoint3d start = line.front()->startPoint();
    if (pathGoesToLine)
        path->transformBy(ZrGeMatrix3d::translation(start - path->startPoint()));
    Numbers in(recipe.numbers);
    in.list(2);
    SweepWishes wishes;
    wishes.aligns = in.next() != 0;
    wishes.banks = in.next() != 0;
    wishes.scale = in.next();
    wishes.twist = in.next();
    const bool hasBase = in.next() != 0;
    const ZrGePoint3d base = in.point();
    wishes.base = hasBase ? &base : pathGoesToLine ? &start : nullptr;
    wishes.stands = standsOnPath(recipe);
    wishes.taper = in.next();
    if (const ZrGeVector3d right = in.vector(); !right.isZeroLength()) // older ones have none
        wishes.right = right;
    return kernel.sweptLine(line, {path.get()}, wishes);
}

ShapeResult flat(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Gathered& given)
{
    if (const ZrDbObjectPointer<ZrDbRegion> region(recipe.sources.front().object); region)
        return {region->shape() ? Zorv::eOk : Zorv::eNullObject, region->shape()};
    const std::vector<SharedShape> areas = kernel.areas(given.joined(SurfaceSource::Section));
    return areas.size() == 1 ? ShapeResult{Zorv::eOk, areas.front()}
                             : ShapeResult{Zorv::eNoSuchShape, nullptr};
}

// As they were before it. Without shapes: one of them is gone.
std::array<SeenSheet, 2> sheetsOfFillet(const SurfaceRecipe& recipe)
{
    if (recipe.sources.size() != 2)
        return {};
    Numbers in(recipe.numbers);
    const auto sight = [&] {
        const ZrGePoint3d point = in.point();
        return Sight{point, in.vector()};
    };
    const ZrDbObjectId first = recipe.sources[0].object, second = recipe.sources[1].object;
    const Sight onFirst = sight(), onSecond = sight();
    return {sheetForFillet(first, second, onFirst), sheetForFillet(second, first, onSecond)};
}

ShapeResult fillet(ShapeKernel& kernel, const SurfaceRecipe& recipe)
{
    const auto [one, other] = sheetsOfFillet(recipe);
    const SharedShape made =
        one.shape && other.shape ? kernel.filleted(one, other, recipe.numbers.back()).fillet : nullptr;
    return {made ? Zorv::eOk : Zorv::eNoSuchShape, made};
}

ShapeResult extended(ShapeKernel& kernel, const std::vector<EdgeOfShape>& edges, Numbers& in)
{
    const bool isStraight = in.next() != 0;
    const double piece = in.next(), length = in.next();
    std::vector<int> numbers;
    for (const EdgeOfShape& edge : edges)
        numbers.push_back(edge.edge);
    const std::vector<SharedShape> made =
        kernel.extended(edges.front().shape, numbers, {.length = length, .isStraight = isStraight});
    const bool isThere = piece >= 0 && piece < static_cast<double>(made.size());
    return isThere ? ShapeResult{Zorv::eOk, made[static_cast<std::size_t>(piece)]}
                   : ShapeResult{Zorv::eNoSuchShape, nullptr};
}

std::vector<BlendEnd> edgesBesideNet(const SurfaceRecipe& net)
{
    std::vector<BlendEnd> edges;
    for (std::size_t i = 0; i < std::min(net.numbers.size(), net.sources.size()); ++i)
        if (const SurfaceSource& source = net.sources[i];
            source.edge != SurfaceSource::whole && net.numbers[i] != 0)
            edges.push_back({{{shapeOfSource(source.object), source.edge}}, smoothnessOf(net.numbers[i]), 0});
    return edges;
}

ShapeResult make(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Gathered& given)
{
    const std::vector<double>& numbers = recipe.numbers;
    Numbers in(numbers);
    const auto line = [&] { return given.joined(SurfaceSource::Section); };
    switch (recipe.kind) {
    case SurfaceRecipe::None:
    case SurfaceRecipe::Kept: break;
    case SurfaceRecipe::Extruded: {
        const ZrGeVector3d way = in.vector();
        return kernel.extrudedLine(line(), way, in.next());
    }
    case SurfaceRecipe::Revolved: return revolved(kernel, line(), in);
    case SurfaceRecipe::Swept:
    case SurfaceRecipe::Lofted: return alongPath(kernel, recipe, given);
    case SurfaceRecipe::Flat: return flat(kernel, recipe, given);
    case SurfaceRecipe::Offset: return kernel.offset(given.shapes(), numbers[0]);
    case SurfaceRecipe::OverCurves: return kernel.patchedLine(line());
    case SurfaceRecipe::OverEdges:
        return kernel.patched(given.edges(), smoothnessOf(numbers[0]), numbers.size() > 1 ? numbers[1] : 0.5,
                              given.joined(SurfaceSource::Guide));
    case SurfaceRecipe::Blend:
        return kernel.blended({given.edges(0), smoothnessOf(numbers[0]), numbers[1]},
                              {given.edges(1), smoothnessOf(numbers[2]), numbers[3]});
    case SurfaceRecipe::Net:
        return kernel.net(given.lines(SurfaceSource::Section, 0), given.lines(SurfaceSource::Section, 1),
                          edgesBesideNet(recipe));
    case SurfaceRecipe::Filleted: return fillet(kernel, recipe);
    case SurfaceRecipe::Extended: return extended(kernel, given.edges(), in);
    }
    return {Zorv::eNullObject, nullptr};
}

} // namespace

SharedShape shapeOfSource(ZrDbObjectId source)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(source);
    const auto* const mesh = ZrDbSubDMesh::cast(entity.object());
    ZrDbSurface* surface = nullptr;
    if (mesh && mesh->convertToSurface(false, false, surface) == Zorv::eOk)
        return std::unique_ptr<ZrDbSurface>(surface)->shape();
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
    return shaped ? shaped->shape() : nullptr;
}

static ZrGePoint3d middleOf(const ZrGeCurve3d& curve)
{
    const ZrGeInterval range = curve.interval();
    return curve.evalPoint(range.lowerBound() + range.length() / 2);
}

// The same as long as only its points move.
static std::uint32_t formOf(const Shape& shape)
{
    std::uint32_t form = 1;
    const auto add = [&](std::size_t number) { form = form * 31 + static_cast<std::uint32_t>(number); };
    for (const ShapeTables::Face& face : shape.tables().faces) {
        add(face.loops.size());
        for (const auto& loop : face.loops)
            for (const ShapeTables::Use& use : loop)
                add(static_cast<std::size_t>(use.edge));
    }
    return std::max(form, 1U);
}

// None: there is no such edge.
static std::optional<KnownEdge> placeOf(int edge, const Shape& shape)
{
    const bool isThere = edge >= 0 && edge < std::ssize(shape.tables().edges);
    const std::unique_ptr<ZrGeCurve3d> curve = isThere ? shape.edgeCurve(edge) : nullptr;
    return curve ? std::optional(KnownEdge{curve->startPoint(), middleOf(*curve), curve->endPoint(),
                                           curve->length(), formOf(shape)})
                 : std::nullopt;
}

bool findEdge(int& edge, KnownEdge& place, const Shape& shape)
{
    constexpr double near = 1e-6;
    const auto lieTogether = [](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        return a.distanceTo(b) < near;
    };
    const auto isAsLong = [&](const KnownEdge& other) {
        return std::abs(other.length - place.length) < near;
    };
    const std::optional<KnownEdge> now = placeOf(edge, shape);
    const bool isNew = place.length == 0, isThere = now && (isNew || now->form == place.form);
    if (isThere && (isNew || isAsLong(*now))) { // perhaps all has moved
        place = *now;
        return true;
    }
    for (int i = 0; i < std::ssize(shape.tables().edges); ++i)
        if (const auto other = placeOf(i, shape);
            other && isAsLong(*other) && lieTogether(other->middle, place.middle)) {
            edge = i;
            place = *other;
            return true;
        }
    const auto isCorner = [&](const ZrGePoint3d& point) {
        return std::ranges::any_of(shape.tables().vertices, [&](const ShapeTables::Vertex& each) {
            return lieTogether(each.point, point);
        });
    };
    const auto isBent = [&] {
        return (lieTogether(now->start, place.start) && lieTogether(now->end, place.end)) ||
               (lieTogether(now->start, place.end) && lieTogether(now->end, place.start));
    };
    if (!isThere || (!isBent() && isCorner(place.start) && isCorner(place.end)))
        return false;
    place = *now; // it is stretched
    return true;
}

// Places of a section by which its moves are known.
static KnownEdge marksOf(const Curves& line)
{
    const ZrGeCurve3d &first = *line.front(), &other = *line[line.size() / 2];
    const ZrGeInterval range = other.interval();
    const double share = line.size() > 1 ? 0.5 : 0.25;
    double length = 0;
    for (const ZrGeCurve3d* const piece : line)
        length += piece->length();
    return {first.startPoint(), middleOf(first), other.evalPoint(range.lowerBound() + range.length() * share),
            length};
}

// None: it has got another form.
static std::optional<ZrGeMatrix3d> moveBetween(const KnownEdge& before, const KnownEdge& now)
{
    const double near = 1e-6 * (1 + before.length);
    const auto isAsFar = [&](const ZrGePoint3d KnownEdge::*one, const ZrGePoint3d KnownEdge::*other) {
        return std::abs((before.*one).distanceTo(before.*other) - (now.*one).distanceTo(now.*other)) < near;
    };
    if (std::abs(before.length - now.length) > near || !isAsFar(&KnownEdge::start, &KnownEdge::middle) ||
        !isAsFar(&KnownEdge::start, &KnownEdge::end) || !isAsFar(&KnownEdge::middle, &KnownEdge::end))
        return {};
    const auto frameOf = [&](const KnownEdge& marks) {
        const ZrGeVector3d x = (marks.middle - marks.start).normal(),
                           across = x.crossProduct(marks.end - marks.start);
        const ZrGeVector3d z = across.length() > near ? across.normal() : x.perpVector();
        ZrGeMatrix3d frame;
        frame.setCoordSystem(marks.start, x, z.crossProduct(x), z);
        return frame;
    };
    return frameOf(now) * frameOf(before).inverse();
}

// What of a section hangs on its path goes along with it: who tidies up his plan moves no frame.
static void takeBaseAlong(SurfaceRecipe& sweep)
{
    constexpr std::size_t hasBase = 6, base = 7;
    const auto section = std::ranges::find(sweep.sources, SurfaceSource::Section, &SurfaceSource::role);
    if (sweep.numbers[hasBase] == 0 || section == sweep.sources.end() ||
        section->edge != SurfaceSource::whole)
        return;
    Pieces pieces;
    const ZrDbObjectPointer<ZrDbEntity> entity(section->object);
    if (!entity || entity->getEdges(pieces.curves) != Zorv::eOk || pieces.curves.empty())
        return;
    const KnownEdge now = marksOf(pieces.line());
    if (const auto move = section->place.length > 0 ? moveBetween(section->place, now) : std::nullopt) {
        double* const numbers = sweep.numbers.data() + base;
        const ZrGePoint3d moved = *move * ZrGePoint3d(numbers[0], numbers[1], numbers[2]);
        std::copy_n(moved.data(), 3, numbers);
    }
    section->place = now;
}

bool findPlaces(SurfaceRecipe& recipe)
{
    if (recipe.kind == SurfaceRecipe::Swept)
        takeBaseAlong(recipe);
    return std::ranges::all_of(recipe.sources, [](SurfaceSource& source) {
        const SharedShape shape =
            source.edge == SurfaceSource::whole ? nullptr : shapeOfSource(source.object);
        return !shape || findEdge(source.edge, source.place, *shape);
    });
}

static void writePlace(ZrDbDwgFiler& filer, const KnownEdge& place)
{
    for (const ZrGePoint3d& point : {place.start, place.middle, place.end})
        filer.writePoint(point);
    filer.writeReal(place.length);
    filer.writeUInt(place.form);
}

static void readPlace(ZrDbDwgFiler& filer, KnownEdge& place)
{
    for (ZrGePoint3d* const point : {&place.start, &place.middle, &place.end})
        *point = filer.readPoint();
    place.length = filer.readReal();
    place.form = static_cast<std::uint32_t>(filer.readUInt());
}

void writeEdgePlaces(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceSource& source : recipe.sources)
        writePlace(filer, source.place);
}

void readEdgePlaces(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceSource& source : recipe.sources)
        readPlace(filer, source.place);
}

void writeEndPlaces(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceTrim& trim : recipe.trims)
        for (std::size_t i = 0; i < trim.ends.size(); ++i)
            writePlace(filer, i < trim.places.size() ? trim.places[i] : KnownEdge());
}

void readEndPlaces(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceTrim& trim : recipe.trims) {
        trim.places.resize(trim.ends.size());
        for (KnownEdge& place : trim.places)
            readPlace(filer, place);
    }
}

LoftWishes wishesOf(const std::vector<double>& numbers, std::size_t from)
{
    LoftWishes wishes;
    if (numbers.size() < from + 7)
        return wishes;
    const double* const own = numbers.data() + from;
    wishes.isRuled = own[0] != 0;
    wishes.isClosed = own[1] != 0;
    wishes.normals = static_cast<LoftWishes::Normals>(std::clamp(own[2], 0., double(LoftWishes::Draft)));
    wishes.startAngle = own[3];
    wishes.endAngle = own[4];
    wishes.startMagnitude = own[5];
    wishes.endMagnitude = own[6];
    constexpr std::size_t ends = 7, tips = 11, all = 19;
    if (numbers.size() < from + all)
        return wishes;
    const auto tipAt = [&](std::size_t flag) {
        return own[flag] != 0 ? std::optional(ZrGePoint3d(own[flag + 1], own[flag + 2], own[flag + 3]))
                              : std::nullopt;
    };
    wishes.start = {{}, smoothnessOf(own[ends]), own[ends + 1]};
    wishes.end = {{}, smoothnessOf(own[ends + 2]), own[ends + 3]};
    wishes.startTip = tipAt(tips);
    wishes.endTip = tipAt(tips + 4);
    return wishes;
}

std::vector<double> numbersOf(const LoftWishes& wishes)
{
    std::vector<double> numbers{
        wishes.isRuled ? 1. : 0., wishes.isClosed ? 1. : 0., static_cast<double>(wishes.normals),
        wishes.startAngle,        wishes.endAngle,           wishes.startMagnitude,
        wishes.endMagnitude};
    if (!wishes.startTip && !wishes.endTip)
        return numbers;
    for (const BlendEnd* const end : {&wishes.start, &wishes.end})
        numbers.insert(numbers.end(), {static_cast<double>(end->smoothness), end->bulge});
    for (const auto& tip : {wishes.startTip, wishes.endTip}) {
        const ZrGePoint3d place = tip.value_or(ZrGePoint3d());
        numbers.insert(numbers.end(), {tip ? 1. : 0., place.x, place.y, place.z});
    }
    return numbers;
}

static ShapeResult wholeShape(ShapeKernel& kernel, const SurfaceRecipe& recipe)
{
    if (recipe.kind == SurfaceRecipe::Kept)
        return {recipe.kept ? Zorv::eOk : Zorv::eNullObject, recipe.kept};
    const Gathered given(recipe);
    return given.isComplete() ? make(kernel, recipe, given) : ShapeResult{Zorv::eNullObject, nullptr};
}

ShapeResult shapeOf(const SurfaceRecipe& recipe, ZrDbObjectId self)
{
    SurfaceRecipe own = recipe;
    return followedShape(own, self);
}

ShapeResult followedShape(SurfaceRecipe& recipe, ZrDbObjectId self)
{
    ShapeKernel* const kernel = shapeKernel();
    if (!kernel)
        return {Zorv::eModuleMissing, nullptr};
    ShapeResult result = wholeShape(*kernel, recipe);
    for (SurfaceTrim& trim : recipe.trims)
        if (result.shape)
            result = trimmedShape(result.shape, trim, self);
    return recipe.isTurnedOver && result.shape ? kernel->turnedOver(result.shape) : result;
}

// Its parameter where the line comes nearest to it.
static double crossingOn(const ZrGeCurve3d& guide, const Curves& line)
{
    constexpr int places = 32;
    double crossing = 0, least = HUGE_VAL;
    for (const ZrGeCurve3d* const curve : line)
        for (int i = 0; i <= places; ++i) {
            const ZrGeInterval range = curve->interval();
            const ZrGePoint3d point = curve->evalPoint(range.lowerBound() + range.length() * i / places);
            double parameter = 0;
            const double distance = guide.closestPointTo(point, parameter).distanceTo(point);
            if (distance < least) {
                least = distance;
                crossing = parameter;
            }
        }
    return crossing;
}

static std::vector<SizeHandle> loftHandles(const SurfaceRecipe& loft)
{
    if (loft.kind != SurfaceRecipe::Lofted)
        return {};
    const Gathered given(loft);
    return given.isComplete() ? draftHandles(wishesOf(loft.numbers, 1), given.sections())
                              : std::vector<SizeHandle>();
}

namespace
{
struct LoftEdge {
    std::size_t smoothness; // its number; that of the bulge stands behind it
    Sight way;              // out of the face or aside from the tip, as far as a bulge of 1
};
} // namespace

// Where a smooth loft begins or ends at an edge or a tip.
static std::vector<LoftEdge> edgesOfLoft(const SurfaceRecipe& loft)
{
    std::vector<LoftEdge> edges;
    if (loft.kind != SurfaceRecipe::Lofted || loft.numbers.size() < loftEnds + 4)
        return edges;
    const LoftWishes wishes = wishesOf(loft.numbers, 1);
    const Gathered given(loft);
    if (wishes.isRuled || wishes.normals == LoftWishes::Draft || !given.isComplete())
        return edges;
    const double length = lengthOf(given.sections());
    const std::vector<TipWay> tips = tipWays(wishes, given.sections());
    for (const bool isStart : {true, false}) {
        const std::size_t smoothness = isStart ? loftEnds : loftEnds + 2;
        if (const auto tip = std::ranges::find(tips, isStart, &TipWay::isStart); tip != tips.end()) {
            edges.push_back({smoothness, tip->way});
            continue;
        }
        for (const auto& [shape, edge] : given.edgesAtEnd(isStart)) {
            const int face = firstFaceAt(*shape, edge);
            const Sight inwards = face < 0 ? Sight() : shapeKernel()->intoFace(shape, edge, face);
            if (!inwards.direction.isZeroLength())
                edges.push_back({smoothness, {inwards.point, -inwards.direction.normal() * length}});
            break; // one handle for all of them
        }
    }
    return edges;
}

namespace
{
struct BlendSize {
    double SurfaceTrim::*size;
    Sight corner; // from the edge that was there into a face, as far as the size
};
} // namespace

// At the first edge that was rounded or bevelled last.
static std::vector<BlendSize> blendSizes(const SurfaceRecipe& recipe)
{
    if (recipe.trims.empty() || !recipe.trims.back().isBlend())
        return {};
    const SurfaceTrim& blend = recipe.trims.back();
    SurfaceRecipe before = recipe;
    before.trims.pop_back();
    const SharedShape sheet = shapeOf(before).shape;
    std::vector<BlendSize> sizes;
    const auto add = [&](double SurfaceTrim::*size, int face) {
        const Sight corner = shapeKernel()->intoFace(sheet, blend.ends.front(), face);
        if (!corner.direction.isZeroLength())
            sizes.push_back({size, corner});
    };
    for (int face = 0; sheet && face < std::ssize(sheet->tables().faces); ++face)
        if (std::ranges::count(sheet->edgesOf(face), blend.ends.front()) == 0)
            continue;
        else if (!blend.isChamfer() && sizes.empty())
            add(&SurfaceTrim::radius, face);
        else if (blend.isChamfer())
            add(face == blend.face ? &SurfaceTrim::radius : &SurfaceTrim::beside, face);
    return sizes;
}

static Sight cornerOfFillet(const SurfaceRecipe& recipe)
{
    if (recipe.kind != SurfaceRecipe::Filleted || !recipe.trims.empty())
        return {};
    const auto [one, other] = sheetsOfFillet(recipe);
    return one.shape && other.shape ? cornerBetween(one, other) : Sight();
}

// From the middle of each edge that it joins towards the other one, as far as a bulge of 1.
static std::vector<Sight> endsOfBlend(const SurfaceRecipe& recipe)
{
    if (recipe.kind != SurfaceRecipe::Blend || !recipe.trims.empty())
        return {};
    const Gathered given(recipe);
    std::vector<ZrGePoint3d> middles;
    for (const int end : {0, 1})
        if (const auto lines = given.lines(SurfaceSource::Section, end);
            given.isComplete() && !lines.empty() && !lines.front().empty()) {
            middles.push_back(middleOf(*lines.front().front()));
        }
    if (middles.size() != 2 || middles[0].distanceTo(middles[1]) < 1e-6)
        return {};
    const ZrGeVector3d half = (middles[1] - middles[0]) / 2;
    return {{middles[0], half}, {middles[1], -half}};
}

namespace
{
struct NetEdge {
    std::size_t source;
    ZrGePoint3d middle;
};
} // namespace

// Where it ends at the edges of others: of each direction the first and the last line, as one of the other
// direction meets them.
static std::vector<NetEdge> edgesOfNet(const SurfaceRecipe& net)
{
    std::vector<NetEdge> edges;
    const Gathered given(net);
    if (net.kind != SurfaceRecipe::Net || !net.trims.empty() || !given.isComplete())
        return edges;
    for (const int direction : {0, 1}) {
        const ZrGeCurve3d& guide = *given.lines(SurfaceSource::Section, 1 - direction).front().front();
        std::vector<std::pair<double, std::size_t>> order;
        for (std::size_t i = 0; i < net.sources.size(); ++i)
            if (net.sources[i].line == direction)
                order.push_back({crossingOn(guide, given.line(i)), i});
        std::ranges::sort(order);
        for (const std::size_t i : {order.front().second, order.back().second})
            if (net.sources[i].edge != SurfaceSource::whole)
                edges.push_back({i, middleOf(*given.line(i).front())});
    }
    return edges;
}

std::vector<SizeHandle> sizeHandles(const SurfaceRecipe& recipe)
{
    if (const std::vector<NetEdge> edges = edgesOfNet(recipe); !edges.empty()) {
        std::vector<SizeHandle> places; // nothing is pulled there
        for (const NetEdge& each : edges)
            places.push_back({each.middle, each.middle});
        return places;
    }
    if (const std::vector<Sight> ends = endsOfBlend(recipe); !ends.empty())
        return {{ends[0].point + ends[0].direction * recipe.numbers[1], ends[0].point},
                {ends[1].point + ends[1].direction * recipe.numbers[3], ends[1].point}};
    if (const Sight corner = cornerOfFillet(recipe); !corner.direction.isZeroLength())
        return {{corner.point + corner.direction * recipe.numbers.back(), corner.point, true}};
    std::vector<SizeHandle> handles = loftHandles(recipe);
    for (const auto& [smoothness, way] : edgesOfLoft(recipe))
        handles.push_back({way.point + way.direction * recipe.numbers[smoothness + 1], way.point});
    for (const auto& [size, corner] : blendSizes(recipe)) {
        const SurfaceTrim& blend = recipe.trims.back();
        handles.push_back(
            {corner.point + corner.direction * (blend.*size), corner.point, !blend.isChamfer()});
    }
    return handles;
}

std::vector<std::size_t> smoothnessAt(const SurfaceRecipe& recipe, int handle)
{
    if (recipe.kind == SurfaceRecipe::OverEdges)
        return handle < 0 ? std::vector<std::size_t>{0} : std::vector<std::size_t>();
    std::vector<std::size_t> all;
    if (recipe.kind == SurfaceRecipe::Blend)
        all = {0, 2};
    for (const NetEdge& each : edgesOfNet(recipe))
        all.push_back(each.source);
    for (const LoftEdge& each : edgesOfLoft(recipe))
        all.push_back(each.smoothness);
    if (handle < 0)
        return all;
    const auto held = static_cast<std::size_t>(handle);
    return held < all.size() ? std::vector{all[held]} : std::vector<std::size_t>();
}

SurfaceRecipe withHandleMoved(SurfaceRecipe recipe, int handle, const ZrGeVector3d& way)
{
    if (recipe.kind == SurfaceRecipe::Net && recipe.trims.empty())
        return recipe;
    if (const Sight corner = cornerOfFillet(recipe); !corner.direction.isZeroLength()) {
        const double radius = recipe.numbers.back() + way.dotProduct(corner.direction);
        recipe.numbers.back() = radius > 1e-6 ? radius : recipe.numbers.back();
        recipe.expression = {};
        return recipe;
    }
    if (const std::vector<Sight> ends = endsOfBlend(recipe); !ends.empty()) {
        const auto end = static_cast<std::size_t>(std::clamp(handle, 0, 1));
        double& bulge = recipe.numbers[2 * end + 1];
        bulge = bulgeMoved(bulge, ends[end].direction, way);
        return recipe;
    }
    if (const std::vector<LoftEdge> edges = edgesOfLoft(recipe); !edges.empty()) {
        const std::size_t held = static_cast<std::size_t>(std::max(handle, 0));
        if (held < edges.size()) {
            double& bulge = recipe.numbers[edges[held].smoothness + 1];
            bulge = bulgeMoved(bulge, edges[held].way.direction, way);
            return recipe;
        }
        handle -= static_cast<int>(edges.size());
    }
    const auto ofLoft = loftHandles(recipe).size();
    if (handle < static_cast<int>(ofLoft)) {
        const std::vector<double> numbers =
            numbersOf(withDraftMoved(wishesOf(recipe.numbers, 1), Gathered(recipe).sections(), handle, way));
        std::ranges::copy(numbers, recipe.numbers.begin() + 1);
        return recipe;
    }
    const std::vector<BlendSize> sizes = blendSizes(recipe);
    const std::size_t held = static_cast<std::size_t>(handle) - ofLoft;
    if (held < sizes.size()) {
        SurfaceTrim& blend = recipe.trims.back();
        const double size = blend.*sizes[held].size + way.dotProduct(sizes[held].corner.direction);
        if (size > 1e-6)
            blend.*sizes[held].size = size;
        blend.expression = {};
    }
    return recipe;
}

void setMeasure(SurfaceRecipe& recipe, double measure)
{
    constexpr std::size_t turn = 6, scale = 4;
    std::vector<double>& numbers = recipe.numbers;
    if (recipe.kind == SurfaceRecipe::Extruded) {
        const ZrGeVector3d way = ZrGeVector3d(numbers[0], numbers[1], numbers[2]).normal() * measure;
        std::copy_n(way.data(), 3, numbers.begin());
    } else if (recipe.kind == SurfaceRecipe::Revolved) {
        numbers[turn] = std::copysign(std::min(measure, 360.) * std::numbers::pi / 180, numbers[turn]);
    } else if (recipe.kind == SurfaceRecipe::Swept) {
        numbers[scale] = measure;
    } else if (!numbers.empty()) {
        numbers.back() = std::copysign(measure, numbers.back());
    }
}

void setAngle(SurfaceRecipe& recipe, double degrees)
{
    constexpr std::size_t twist = 5, taperOfSweep = 10, taper = 3;
    const double angle = degrees * std::numbers::pi / 180;
    const bool isSwept = recipe.kind == SurfaceRecipe::Swept;
    if (isSwept && (recipe.numbers[1] == 0 || standsOnPath(recipe)))
        recipe.numbers[twist] = angle;
    else if ((isSwept || recipe.kind == SurfaceRecipe::Extruded) && std::abs(degrees) < 90)
        recipe.numbers[isSwept ? taperOfSweep : taper] = angle;
}

SurfaceRecipe movedRecipe(SurfaceRecipe recipe, const ZrGeMatrix3d& matrix)
{
    const std::string_view meaning = meanings[recipe.kind];
    const bool isMirrored = matrix.det() < 0;
    for (std::size_t i = 0; i < recipe.numbers.size() && i < meaning.size(); ++i) {
        double* const number = &recipe.numbers[i];
        if (meaning[i] == 'l') {
            *number *= matrix.scale();
        } else if (meaning[i] == 'a') {
            *number *= isMirrored ? -1 : 1;
        } else if (meaning[i] != 'n') {
            const ZrGeVector3d before(number[0], number[1], number[2]);
            const ZrGeVector3d now =
                meaning[i] == 'd' ? matrix * before : (matrix * (ZrGePoint3d() + before)).asVector();
            std::copy_n(now.data(), 3, number);
            i += 2;
        }
    }
    if (recipe.kept) // without a kernel it can't be cut anew, and stays as it is
        recipe.kept = shapeKernel() ? shapeKernel()->transformed(recipe.kept, matrix).shape : nullptr;
    const auto moved = [&](const KnownEdge& place) {
        return KnownEdge{matrix * place.start, matrix * place.middle, matrix * place.end,
                         place.length * matrix.scale(), place.form};
    };
    for (SurfaceSource& source : recipe.sources)
        if (source.edge == SurfaceSource::whole)
            source.place = moved(source.place);
    for (SurfaceTrim& trim : recipe.trims) {
        trim.sight = {matrix * trim.sight.point, (matrix * trim.sight.direction).normal()};
        trim.longerBy *= matrix.scale();
        trim.radius *= matrix.scale();
        trim.beside *= matrix.scale();
        for (KnownEdge& place : trim.places)
            place = moved(place);
        for (SurfaceTrim::Cutter& cutter : trim.cutters)
            cutter.way = matrix * cutter.way;
    }
    return recipe;
}

void writeRecipe(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    filer.writeByte(recipe.kind);
    if (recipe.kind == SurfaceRecipe::None)
        return;
    filer.writeUInt(recipe.numbers.size());
    for (const double number : recipe.numbers)
        filer.writeReal(number);
    filer.writeUInt(recipe.sources.size());
    for (const SurfaceSource& source : recipe.sources) {
        filer.writeSoftPointerId(source.object);
        filer.writeByte(source.role);
        filer.writeInt(source.edge);
        filer.writeInt(source.line);
    }
}

// Drawings of a time that wrote a second number for patches, without a sign of it: where the number of
// sources should stand they have the first byte of that, which is 0 for the usual ones.
static std::uint64_t countBehindBulge(ZrDbDwgFiler& filer)
{
    for (std::size_t i = 1; i < sizeof(double); ++i)
        filer.readByte();
    return filer.readUInt();
}

// Drawings keep as many as their time knew.
static std::size_t fewestNumbers(SurfaceRecipe::Kind kind)
{
    constexpr std::size_t untilRight = 11;
    switch (kind) {
    case SurfaceRecipe::Swept: return untilRight;
    case SurfaceRecipe::Lofted: return loftEnds;
    case SurfaceRecipe::OverEdges: return 1;
    default: return meanings[kind].size();
    }
}

SurfaceRecipe readRecipe(ZrDbDwgFiler& filer, bool hasCount)
{
    SurfaceRecipe recipe;
    const std::uint8_t kind = filer.readByte();
    if (kind == SurfaceRecipe::None)
        return recipe;
    if (kind >= std::size(meanings)) {
        filer.setFilerStatus(Zorv::eUnreadable);
        return recipe;
    }
    recipe.kind = static_cast<SurfaceRecipe::Kind>(kind);
    const std::size_t fewest = fewestNumbers(recipe.kind);
    const std::uint64_t numbers = hasCount ? filer.readUInt() : fewest;
    if (numbers > meanings[kind].size() || numbers < fewest) {
        filer.setFilerStatus(Zorv::eUnreadable);
        return {};
    }
    recipe.numbers.resize(numbers);
    for (double& number : recipe.numbers)
        if (number = filer.readReal(); !isSane(number))
            filer.setFilerStatus(Zorv::eUnreadable);
    std::uint64_t count = filer.readUInt();
    if (count == 0 && kind == SurfaceRecipe::OverEdges && !hasCount)
        count = countBehindBulge(filer);
    if (count > filer.bytesLeft() || (count == 0 && kind != SurfaceRecipe::Kept))
        filer.setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < count && filer.filerStatus() == Zorv::eOk; ++i) {
        SurfaceSource source;
        source.object = filer.readSoftPointerId();
        source.role = static_cast<Role>(std::min<std::uint8_t>(filer.readByte(), SurfaceSource::Guide));
        source.edge = static_cast<int>(filer.readInt());
        source.line = static_cast<int>(filer.readInt());
        recipe.sources.push_back(source);
    }
    return filer.filerStatus() == Zorv::eOk ? recipe : SurfaceRecipe();
}

} // namespace zr
