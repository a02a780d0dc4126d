#include "modeler/surface_recipe.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/composite.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/seat.h"
#include "modeler/shape/numbers.h"
#include "modeler/shape/recipe_sources.h"
#include "modeler/surface.h"
#include "modeler/surface_trims.h"

namespace zr
{
namespace
{

enum Course : unsigned { LeadsBack = 1, LooksBack = 2, HangsByEnd = 4 }; // first number of those with a path

unsigned courseOf(const SurfaceRecipe& recipe)
{
    return recipe.numbers[0] > 0 ? static_cast<unsigned>(std::min(recipe.numbers[0], 7.)) : 0;
}

// Reversed, the side that closes a polyline is still its last one. So the surface begins where it did.
std::unique_ptr<ZrGeCurve3d> reversedRing(const ZrGeCurve3d& polyline)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> sides = piecesOf(polyline);
    std::ranges::reverse(sides);
    std::ranges::rotate(sides, sides.begin() + 1);
    auto ring = std::make_unique<ZrGeCompositeCurve3d>();
    for (auto& side : sides) {
        side->reverse();
        ring->append(std::move(side));
    }
    return ring;
}

const SurfaceSource* firstOf(const SurfaceRecipe& recipe, SurfaceSource::Role role) // null: it has none
{
    const auto source = std::ranges::find(recipe.sources, role, &SurfaceSource::role);
    return source == recipe.sources.end() ? nullptr : &*source;
}

// From the end where it begins for the surface. Null: it has no such form.
std::unique_ptr<ZrGeCurve3d> pathAlong(const ZrDbCurve& curve, const SurfaceRecipe& recipe)
{
    std::unique_ptr<ZrGeCurve3d> path = curveOf(curve);
    if (!path || !(courseOf(recipe) & LeadsBack))
        return path;
    if (curve.isClosed() && piecesOf(*path).size() > 1)
        return reversedRing(*path);
    path->reverse();
    return path;
}

std::unique_ptr<ZrGeCurve3d> pathOf(const SurfaceRecipe& recipe)
{
    const SurfaceSource* const source = firstOf(recipe, SurfaceSource::Path);
    if (!source)
        return nullptr;
    if (const ZrDbObjectPointer<ZrDbCurve> curve(source->object); curve) {
        const std::unique_ptr<ZrDbCurve> made = broughtBack(*curve, source->move);
        return made ? pathAlong(*made, recipe) : nullptr;
    }
    std::unique_ptr<ZrGeCurve3d> edge = curveOf(*source);
    if (edge)
        edge->transformBy(source->move.inverse());
    if (edge && (courseOf(recipe) & LeadsBack))
        edge->reverse();
    return edge;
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

bool pathComesToLine(const SurfaceRecipe& sweep)
{
    return sweep.numbers[1] == 1;
}

ShapeResult lofted(ShapeKernel& kernel, const SurfaceRecipe& recipe, const RecipeSources& given)
{
    const auto path = pathOf(recipe);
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

// Where its path comes to it. The side that closes an outline stays the last one, whichever way that runs.
ZrGePoint3d startOf(const Curves& line, const SurfaceRecipe& recipe)
{
    const ZrGePoint3d start = line.front()->startPoint(), end = line.back()->endPoint();
    const bool isRing = line.size() > 1 && start.isEqualTo(end);
    return !(courseOf(recipe) & HangsByEnd) ? start : isRing ? line.back()->startPoint() : end;
}

ShapeResult sweptAlong(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Curves& line,
                       ZrGeCurve3d& path)
{
    const ZrGePoint3d start = startOf(line, recipe);
    if (pathComesToLine(recipe))
        path.transformBy(ZrGeMatrix3d::translation(start - path.startPoint()));
    Numbers in(recipe.numbers);
    in.list(2);
    SweepWishes wishes;
    const double aligned = in.next();
    wishes.aligns = aligned != 0;
    wishes.isOlder = aligned != SurfaceRecipe::alignedNow;
    wishes.banks = in.next() != 0;
    wishes.scale = in.next();
    wishes.twist = in.next();
    const double hasBase = in.next();
    wishes.isOneOfSeveral = hasBase == SurfaceRecipe::sharedBase;
    const ZrGePoint3d base = in.point();
    wishes.base = hasBase != 0 ? &base : pathComesToLine(recipe) ? &start : nullptr;
    wishes.stands = standsOnPath(recipe);
    wishes.taper = in.next();
    if (const ZrGeVector3d right = in.vector(); !right.isZeroLength()) // older ones have none
        wishes.right = right;
    wishes.looksBack = courseOf(recipe) & LooksBack;
    return kernel.sweptLine(line, {&path}, wishes);
}

SurfaceSource::Role leaderOf(const SurfaceRecipe& sweep)
{
    return goesWithPath(sweep) ? SurfaceSource::Path : SurfaceSource::Section;
}

void moveNumbers(SurfaceRecipe& recipe, const ZrGeMatrix3d& matrix)
{
    const std::string_view meaning = meaningsOfNumbers(recipe.kind);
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
}

ShapeResult sweptInMirror(ShapeKernel& kernel, SurfaceRecipe recipe, const Curves& line, ZrGeCurve3d& path)
{
    const ZrGeMatrix3d mirror = ZrGeMatrix3d::mirroring(ZrGePlane::kYZPlane);
    SourceCurves asDrawn;
    for (const ZrGeCurve3d* const each : line)
        asDrawn.curves.emplace_back(static_cast<ZrGeCurve3d*>(each->copy()))->transformBy(mirror);
    path.transformBy(mirror);
    moveNumbers(recipe, mirror);
    const ShapeResult made = sweptAlong(kernel, recipe, asDrawn.line(), path);
    return made.shape ? kernel.transformed(made.shape, mirror) : made;
}

// A section stands upright on its path, has a right side and a place along it. None of that can be told from
// a path that was turned or mirrored since.
ShapeResult swept(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Curves& line)
{
    const auto path = pathOf(recipe);
    if (!path)
        return {Zorv::eNullObject, nullptr};
    const ShapeResult made = recipe.isMirrored ? sweptInMirror(kernel, recipe, line, *path)
                                               : sweptAlong(kernel, recipe, line, *path);
    const SurfaceSource* const leader = firstOf(recipe, leaderOf(recipe));
    const ZrGeMatrix3d move = leader ? leader->move : ZrGeMatrix3d();
    return made.shape && !move.isEqualTo(ZrGeMatrix3d::kIdentity) ? kernel.transformed(made.shape, move)
                                                                  : made;
}

ShapeResult flat(ShapeKernel& kernel, const SurfaceRecipe& recipe, const RecipeSources& given)
{
    if (const ZrDbObjectPointer<ZrDbRegion> region(recipe.sources.front().object); region)
        return {region->shape() ? Zorv::eOk : Zorv::eNullObject, region->shape()};
    const std::vector<SharedShape> areas = kernel.areas(given.joined(SurfaceSource::Section));
    return areas.size() == 1 ? ShapeResult{Zorv::eOk, areas.front()}
                             : ShapeResult{Zorv::eNoSuchShape, nullptr};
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

ShapeResult make(ShapeKernel& kernel, const SurfaceRecipe& recipe, const RecipeSources& given)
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
    case SurfaceRecipe::Swept: return swept(kernel, recipe, line());
    case SurfaceRecipe::Lofted: return lofted(kernel, recipe, given);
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

bool liesBesidePath(const SurfaceRecipe& recipe)
{
    return recipe.kind == SurfaceRecipe::Swept && recipe.numbers[1] == 0;
}

bool goesWithPath(const SurfaceRecipe& recipe)
{
    return liesBesidePath(recipe) || (recipe.kind == SurfaceRecipe::Swept && standsOnPath(recipe));
}

void reversePath(SurfaceRecipe& recipe)
{
    recipe.numbers[0] = courseOf(recipe) ^ LeadsBack;
}

void reverseSection(SurfaceRecipe& recipe)
{
    if (recipe.kind == SurfaceRecipe::Swept)
        recipe.numbers[0] = courseOf(recipe) ^ HangsByEnd;
}

static bool isRing(const ZrGeCurve3d& path)
{
    constexpr double near = 1e-6;
    return path.startPoint().distanceTo(path.endPoint()) <= near;
}

// Beside an open path a section looks along that, beside a ring the same way round whichever way that runs.
static void keepLook(SurfaceRecipe& sweep, ZrGeCurve3d& before, ZrGeCurve3d& now)
{
    if (sweep.isMirrored)
        for (ZrGeCurve3d* const path : {&before, &now})
            path->transformBy(ZrGeMatrix3d::mirroring(ZrGePlane::kYZPlane));
    if (runsClockwise(before).value_or(false) != runsClockwise(now).value_or(false))
        sweep.numbers[0] = courseOf(sweep) ^ LooksBack;
}

PathChange keepSideOfPath(SurfaceRecipe& recipe, const ZrDbCurve& before, const ZrDbCurve& now)
{
    constexpr double near = 1e-6;
    const SurfaceSource* const source = firstOf(recipe, SurfaceSource::Path);
    const std::unique_ptr<ZrDbCurve> first = source ? broughtBack(before, source->move) : nullptr,
                                     second = source ? broughtBack(now, source->move) : nullptr;
    if (!first || !second)
        return PathChange::None;
    const unsigned course = courseOf(recipe);
    const std::unique_ptr<ZrGeCurve3d> old = pathAlong(*first, recipe);
    if (runAgainstEachOther(*first, *second))
        reversePath(recipe);
    const std::unique_ptr<ZrGeCurve3d> path = pathAlong(*second, recipe);
    if (recipe.kind == SurfaceRecipe::Swept && old && path && isRing(*old) != isRing(*path)) {
        const bool beginsElsewhere = old->startPoint().distanceTo(path->startPoint()) > near;
        if (isRing(*old) && beginsElsewhere && pathComesToLine(recipe))
            return PathChange::Unclear;
        keepLook(recipe, *old, *path);
    }
    return courseOf(recipe) == course ? PathChange::None : PathChange::Followed;
}

bool keepStartOfMoved(SurfaceRecipe& recipe, const SurfaceSource& source, const ZrDbCurve& before,
                      const ZrGeMatrix3d& move)
{
    constexpr double near = 1e-6;
    const bool isLed = recipe.kind == SurfaceRecipe::Swept || recipe.kind == SurfaceRecipe::Lofted;
    const std::unique_ptr<ZrGeCurve3d> now = isLed ? curveOf(source) : nullptr, old = curveOf(before);
    if (!now || !old || isRing(*now) || now->startPoint().distanceTo(move * old->startPoint()) <= near)
        return false;
    source.role == SurfaceSource::Path ? reversePath(recipe) : reverseSection(recipe);
    return true;
}

// What of a section lies on its path, where the section lies now; 0,0,0 where there is nothing of the kind.
static ZrGePoint3d heldPoint(const SurfaceRecipe& sweep, const SurfaceSource& source)
{
    constexpr std::size_t base = 7;
    const double* const numbers = sweep.numbers.data() + base;
    return source.move * ZrGePoint3d(numbers[0], numbers[1], numbers[2]);
}

ZrGeMatrix3d moveWithPath(const SurfaceRecipe& recipe, const ZrGeMatrix3d& moveOfPath)
{
    const ZrGePoint3d held = heldPoint(recipe, *firstOf(recipe, SurfaceSource::Path));
    return moveOfPath * ZrGeMatrix3d::scaling(1 / moveOfPath.scale(), held);
}

std::optional<ZrGeMatrix3d> moveApart(const SurfaceRecipe& recipe, const SurfaceSource& source,
                                      const ZrGeMatrix3d& move)
{
    constexpr double near = 1e-9;
    const bool isLed = goesWithPath(recipe);
    if (move.isEqualTo(ZrGeMatrix3d::translation(move.translation())))
        return isLed || (recipe.kind == SurfaceRecipe::Swept && pathComesToLine(recipe)) ? std::optional(move)
                                                                                         : std::nullopt;
    if (!isLed || source.role != SurfaceSource::Section || std::abs(move.scale() - 1) < near)
        return {};
    const ZrGePoint3d held = heldPoint(recipe, source);
    return ZrGeMatrix3d::translation(move * held - held);
}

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
    const RecipeSources given(recipe);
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

// Without a kernel what it is for can't be made anew, and stays as it is.
static SharedShape movedShape(const SharedShape& shape, const ZrGeMatrix3d& matrix)
{
    ShapeKernel* const kernel = shape ? shapeKernel() : nullptr;
    return !kernel                     ? nullptr
           : matrix.isUniScaledOrtho() ? kernel->transformed(shape, matrix).shape
                                       : kernel->stretched(shape, matrix).shape;
}

// Of a plane that is stretched, too.
static ZrGeVector3d movedNormal(const ZrGeVector3d& normal, const ZrGeMatrix3d& matrix)
{
    const ZrGePlane plane({}, normal);
    const ZrGeVector3d moved = (matrix * plane.xAxis()).crossProduct(matrix * plane.yAxis()).normal();
    return matrix.det() < 0 ? -moved : moved;
}

static KnownEdge movedPlace(const KnownEdge& place, const ZrGeMatrix3d& matrix)
{
    return {matrix * place.start, matrix * place.middle, matrix * place.end, place.length * matrix.scale(),
            place.form};
}

// Stretched, it is made where it lies from now on.
static void stretchSweep(SurfaceRecipe& sweep, const ZrGeMatrix3d& matrix)
{
    const SurfaceSource* const section = firstOf(sweep, SurfaceSource::Section);
    const ZrGeMatrix3d whole = section ? matrix * section->move : matrix;
    moveNumbers(sweep, whole);
    sweep.isMirrored ^= whole.det() < 0;
    for (SurfaceSource& source : sweep.sources) {
        source.place = movedPlace(source.place, source.edge == SurfaceSource::whole ? whole : ZrGeMatrix3d());
        source.move = {};
    }
}

static void moveTrim(SurfaceTrim& trim, const ZrGeMatrix3d& matrix)
{
    trim.sight = {matrix * trim.sight.point, trim.tool == SurfaceTrim::Plane
                                                 ? movedNormal(trim.sight.direction, matrix)
                                                 : (matrix * trim.sight.direction).normal()};
    trim.longerBy *= matrix.scale();
    trim.radius *= matrix.scale();
    trim.beside *= matrix.scale();
    for (KnownEdge& place : trim.places)
        place = movedPlace(place, matrix);
    for (SurfaceTrim::Cutter& cutter : trim.cutters)
        cutter.way = matrix * cutter.way;
    trim.solid = movedShape(trim.solid, matrix);
}

// On which side of its cutter a part lies has changed in a mirror. The sight tells it anew.
static void moveTrims(SurfaceRecipe& recipe, const ZrGeMatrix3d& move, const GoesAlong& goesAlong)
{
    for (SurfaceTrim& trim : recipe.trims)
        if (goesAlong(trim)) {
            moveTrim(trim, move);
            for (SurfaceTrim::Cutter& cutter : trim.cutters)
                cutter.sides = CutPart::Unknown;
        }
}

void moveSource(SurfaceRecipe& recipe, SurfaceSource& source, const ZrGeMatrix3d& move,
                const GoesAlong& goesAlong)
{
    source.move = move * source.move;
    if (source.role == leaderOf(recipe))
        moveTrims(recipe, move, goesAlong);
}

// The outline has moved, and the way has stayed.
static ZrGeMatrix3d moveOfExtruded(const SurfaceRecipe& recipe, const ZrGeMatrix3d& move)
{
    const SourceCurves outline = edgesOf(recipe.sources.front());
    if (outline.curves.empty())
        return {};
    const ZrGeVector3d way = Numbers(recipe.numbers).vector();
    const ZrGePoint3d now = outline.curves.front()->startPoint();
    const ZrGePlane across(move.inverse() * now, way);
    const ZrGeVector3d x = across.xAxis(), y = across.yAxis();
    return ZrGeMatrix3d::alignCoordSys(across.pointOnPlane(), x, y, way, now, move * x, move * y, way);
}

// The outline has moved, and the axis has stayed.
static ZrGeMatrix3d moveOfRevolved(const SurfaceRecipe& recipe, const ZrGeMatrix3d& move)
{
    const ZrGeVector3d way = move.translation();
    Numbers in(recipe.numbers);
    in.point();
    const ZrGeVector3d axis = in.vector().normal();
    return move.isEqualTo(ZrGeMatrix3d::translation(way))
               ? ZrGeMatrix3d::translation(axis * way.dotProduct(axis))
               : ZrGeMatrix3d();
}

ZrGeMatrix3d takeTrimsAlong(SurfaceRecipe& recipe, const ZrGeMatrix3d& moveOfSources,
                            const GoesAlong& goesAlong)
{
    constexpr double flat = 1e-6;
    const ZrGeMatrix3d move = recipe.kind == SurfaceRecipe::Extruded   ? moveOfExtruded(recipe, moveOfSources)
                              : recipe.kind == SurfaceRecipe::Revolved ? moveOfRevolved(recipe, moveOfSources)
                                                                       : moveOfSources;
    const bool isAsWhole = move.isEqualTo(moveOfSources);
    if (std::fabs(move.det()) < flat) // the outline lies along the way now
        return {};
    moveTrims(recipe, move, [&](const SurfaceTrim& trim) {
        return (isAsWhole || trim.cutters.empty()) && goesAlong(trim);
    });
    return move;
}

SurfaceRecipe movedRecipe(SurfaceRecipe recipe, const ZrGeMatrix3d& matrix)
{
    if (recipe.kind != SurfaceRecipe::Swept)
        moveNumbers(recipe, matrix);
    else if (matrix.isUniScaledOrtho())
        for (SurfaceSource& source : recipe.sources)
            source.move = matrix * source.move;
    else
        stretchSweep(recipe, matrix);
    recipe.kept = movedShape(recipe.kept, matrix);
    for (SurfaceTrim& trim : recipe.trims)
        moveTrim(trim, matrix);
    return recipe;
}

} // namespace zr
