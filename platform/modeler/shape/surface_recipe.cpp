/*
 * Builds the shape of a surface from its recipe, and changes recipes so that they give a moved or
 * resized surface. A recipe is a kind, a list of numbers, sources in the drawing and trims.
 * Building picks a kernel operation by kind, runs the trims over the result in their order and
 * turns the surface over last. What a number means follows from its kind and position alone, so
 * the code that reads numbers in sequence, the setters with fixed positions and the moving code
 * must keep to one layout.
 */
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

// Bits beside this one told in which way sections looked back, in drawings of their time.
bool leadsBack(const SurfaceRecipe& recipe)
{
    // Only the lowest bit counts: 1 and 3 lead back, 0 and 2 don't. The bounds come before the
    // cast, because converting a negative or huge double to unsigned is undefined.
    return recipe.numbers[0] > 0 && static_cast<unsigned>(std::min(recipe.numbers[0], 7.)) % 2 == 1;
}

// Reversed, the side that closes a polyline is still its last one. So the surface begins where it did.
std::unique_ptr<ZrGeCurve3d> reversedRing(const ZrGeCurve3d& polyline)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> sides = piecesOf(polyline);
    std::ranges::reverse(sides);
    // Sides A B C D, with D closing, become D C B A and then C B A D. With corners p0 to p3 the
    // ring now starts at p3 and its last side runs from p0 to p3. There must be at least one side.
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
    if (!path || !leadsBack(recipe))
        return path;
    // A closed curve in one piece starts and ends at the same point either way, so plain reversal
    // is enough for it.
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
    // A source that opens as a curve gives the path itself. Otherwise the source is asked for its
    // edge, which is reversed without the care taken for rings.
    if (const ZrDbObjectPointer<ZrDbCurve> curve(source->object); curve)
        return pathAlong(*curve, recipe);
    std::unique_ptr<ZrGeCurve3d> edge = curveOf(*source);
    if (edge && leadsBack(recipe))
        edge->reverse();
    return edge;
}

ShapeResult revolved(ShapeKernel& kernel, const Curves& line, Numbers& in)
{
    const ZrGePoint3d point = in.point();
    const ZrGeVector3d axis = in.vector();
    // Separate declarators are evaluated from left to right, so the angle is number 6 and the
    // start number 7. The setter of the measure counts on the 6.
    const double angle = in.next(), start = in.next();
    // The kernel starts turning at the line itself. Another start angle is reached by rotating the
    // finished shape about the same axis.
    const ShapeResult made = kernel.revolvedLine(line, point, axis, angle);
    return made.shape && start != 0
               ? kernel.transformed(made.shape, ZrGeMatrix3d::rotation(start, axis, point))
               : made;
}

Smoothness smoothnessOf(double number)
{
    // Numbers other than 0 and 1, even odd ones such as -1, count as Curved.
    return number == 0 ? Smoothness::Touches : number == 1 ? Smoothness::Tangent : Smoothness::Curved;
}

ShapeResult lofted(ShapeKernel& kernel, const SurfaceRecipe& recipe, const RecipeSources& given)
{
    const auto path = pathOf(recipe);
    // Number 0 tells which way the path runs, so the wishes begin at 1. The path is held here
    // because the wishes only point to it during the kernel call.
    LoftWishes wishes = wishesOf(recipe.numbers, 1);
    wishes.path = path ? Curves{path.get()} : Curves();
    wishes.guides = given.lines(SurfaceSource::Guide);
    if (recipe.numbers.size() > loftEnds + 3) {
        const double* const ends = recipe.numbers.data() + loftEnds;
        // An end that runs into a tip has no section there, so no edges are given for it to lean
        // on.
        const auto edgesAt = [&](bool isStart, const auto& tip) {
            return tip ? std::vector<EdgeOfShape>() : given.edgesAtEnd(isStart);
        };
        wishes.start = {edgesAt(true, wishes.startTip), smoothnessOf(ends[0]), ends[1]};
        wishes.end = {edgesAt(false, wishes.endTip), smoothnessOf(ends[2]), ends[3]};
    }
    return kernel.loftedLines(given.sections(), wishes);
}

bool isExtrudedAlong(const SurfaceRecipe& sweep)
{
    return sweep.numbers[1] == 1 || sweep.numbers[1] == 2;
}

ShapeResult sweptAlong(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Curves& line,
                       ZrGeCurve3d& path)
{
    // The order of these reads is the layout: 0 path direction, already used by the path, 1 lie, 2
    // aligning, 3 banking, 4 scale, 5 twist, 6 whether there is a base, 7 to 9 base, 10 taper,
    // then two vectors. The setters below use 4, 5 and 10 directly, so a number put in between
    // would shift them.
    Numbers in(recipe.numbers);
    in.next();
    const double lie = in.next();
    SweepWishes wishes{.aligns = in.next() != 0 && !isExtrudedAlong(recipe)};
    wishes.banks = in.next() != 0;
    wishes.scale = in.next();
    wishes.twist = in.next();
    const bool hasBase = in.next() != 0;
    ZrGePoint3d base = in.point();
    wishes.taper = in.next();
    UsersPlane plane;
    if (const ZrGeVector3d right = in.vector(); !right.isZeroLength()) { // older ones have none
        const ZrGeVector3d up = in.vector();
        // Without an up vector it is taken square to both Z and right: right (1, 0, 0) gives up
        // (0, 1, 0).
        plane = {right, up.isZeroLength() ? ZrGeVector3d::kZAxis.crossProduct(right) : up};
    }
    if (!hasBase)
        base = lie == 1 ? line.front()->startPoint() : seatOf({line}, path, plane).base;
    // With lie 1 the path is brought to the base. With other values but 0 the path stays where it
    // is and the kernel is told where the base stands. That pointer leads to a local, good for the
    // call only.
    if (lie == 1)
        path.transformBy(ZrGeMatrix3d::translation(base - path.startPoint()));
    else if (lie != 0)
        wishes.stand = &base;
    if (lie != 0 || !wishes.aligns)
        return kernel.sweptLine(line, {{&path}}, wishes);
    // Left here are sweeps with lie 0 that align: the line is set onto the path first. Copies are
    // moved, so the caller's curves stay in place.
    const ZrGeMatrix3d toPath = placing(line, base, path, plane);
    SourceCurves placed;
    for (const ZrGeCurve3d* const piece : line)
        placed.curves.emplace_back(piece->transformedCopy(toPath));
    return kernel.sweptLine(placed.line(), {{&path}}, wishes);
}

void moveNumbers(SurfaceRecipe& recipe, const ZrGeMatrix3d& matrix)
{
    // One letter for each number: 'l' scales, 'a' changes its sign in a mirror, 'n' stays. Others
    // begin a triple, a direction for 'd' and else a point. Moving by (5, 0, 0) takes a point (1,
    // 0, 0) to (6, 0, 0) and leaves such a direction alone.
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
            // The loop adds the third step, past the whole triple.
            i += 2;
        }
    }
}

ShapeResult sweptInMirror(ShapeKernel& kernel, SurfaceRecipe recipe, const Curves& line, ZrGeCurve3d& path)
{
    // Line, path and numbers are all mirrored, swept, and the result is mirrored back. A mirroring
    // is its own inverse, so one matrix serves both ways. The recipe comes by value because its
    // numbers change here: a twist of 0.5 is swept as -0.5.
    const ZrGeMatrix3d mirror = ZrGeMatrix3d::mirroring(ZrGePlane::kYZPlane);
    SourceCurves asDrawn;
    for (const ZrGeCurve3d* const each : line)
        asDrawn.curves.emplace_back(static_cast<ZrGeCurve3d*>(each->copy()))->transformBy(mirror);
    path.transformBy(mirror);
    moveNumbers(recipe, mirror);
    const ShapeResult made = sweptAlong(kernel, recipe, asDrawn.line(), path);
    return made.shape ? kernel.transformed(made.shape, mirror) : made;
}

ShapeResult swept(ShapeKernel& kernel, const SurfaceRecipe& recipe, const Curves& line)
{
    const auto path = pathOf(recipe);
    if (!path)
        return {Zorv::eNullObject, nullptr};
    return recipe.isMirrored ? sweptInMirror(kernel, recipe, line, *path)
                             : sweptAlong(kernel, recipe, line, *path);
}

ShapeResult flat(ShapeKernel& kernel, const SurfaceRecipe& recipe, const RecipeSources& given)
{
    if (const ZrDbObjectPointer<ZrDbRegion> region(recipe.sources.front().object); region)
        return {region->shape() ? Zorv::eOk : Zorv::eNullObject, region->shape()};
    // The joined sections must bound exactly one area. With none or several it would be unclear
    // which is meant.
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
    // The kernel gets one shape and the numbers of its edges, so the edges must be of the same
    // sheet, and there must be at least one.
    const std::vector<SharedShape> made =
        kernel.extended(edges.front().shape, numbers, {.length = length, .isStraight = isStraight});
    // Extending can give several shapes, and the recipe remembers which one is this surface. The
    // range is tested on the double, before the cast: with two shapes, 1 is found and 2 or -1 is
    // not.
    const bool isThere = piece >= 0 && piece < static_cast<double>(made.size());
    return isThere ? ShapeResult{Zorv::eOk, made[static_cast<std::size_t>(piece)]}
                   : ShapeResult{Zorv::eNoSuchShape, nullptr};
}

std::vector<BlendEnd> edgesBesideNet(const SurfaceRecipe& net)
{
    std::vector<BlendEnd> edges;
    // Number i belongs to source i. At 0 the net need only touch its neighbour, so no edge is
    // passed on.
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
    // Joined on demand, since several kinds have no use for one line.
    const auto line = [&] { return given.joined(SurfaceSource::Section); };
    switch (recipe.kind) {
    case SurfaceRecipe::None:
    case SurfaceRecipe::Kept: break;
    case SurfaceRecipe::Extruded: {
        // Read in a statement of its own: the order in which arguments are evaluated is
        // unspecified, and the taper must be read after the vector.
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
        // A recipe with a single number has no bulge of its own and gets 0.5.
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

void putPathInPlace(SurfaceRecipe& recipe, ZrDbObjectId before, ZrDbObjectId now)
{
    const ZrDbObjectPointer<ZrDbCurve> old(before, ZrDb::kForRead, true), curve(now);
    // If the new curve runs the other way, the flag is turned so that the surface still begins at
    // the same end.
    if (old && curve && runAgainstEachOther(*old, *curve))
        recipe.numbers[0] = leadsBack(recipe) ? 0 : 1;
}

SharedShape shapeOfSource(ZrDbObjectId source)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(source);
    const auto* const mesh = ZrDbSubDMesh::cast(entity.object());
    ZrDbSurface* surface = nullptr;
    // The surface made from the mesh is temporary and deleted here. Its shape is shared and lives
    // on.
    if (mesh && mesh->convertToSurface(false, false, surface) == Zorv::eOk)
        return std::unique_ptr<ZrDbSurface>(surface)->shape();
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
    return shaped ? shaped->shape() : nullptr;
}

LoftWishes wishesOf(const std::vector<double>& numbers, std::size_t from)
{
    LoftWishes wishes;
    // Lists come in three lengths: below 7 numbers the defaults stand, from 7 the general wishes
    // are read, and from 19 the ends and tips too.
    if (numbers.size() < from + 7)
        return wishes;
    const double* const own = numbers.data() + from;
    wishes.isRuled = own[0] != 0;
    wishes.isClosed = own[1] != 0;
    // Clamped before the cast, so 99 becomes Draft and -1 the first value.
    wishes.normals = static_cast<LoftWishes::Normals>(std::clamp(own[2], 0., double(LoftWishes::Draft)));
    wishes.startAngle = own[3];
    wishes.endAngle = own[4];
    wishes.startMagnitude = own[5];
    wishes.endMagnitude = own[6];
    constexpr std::size_t ends = 7, tips = 11, all = 19;
    if (numbers.size() < from + all)
        return wishes;
    // A tip is a flag and three coordinates: numbers 11 to 14 for the start, 15 to 18 for the end.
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
    // Ends are written only together with a tip. The result has 7 or 19 numbers, the lengths the
    // reading side tells apart, and the edges of the ends are not in it.
    if (!wishes.startTip && !wishes.endTip)
        return numbers;
    for (const BlendEnd* const end : {&wishes.start, &wishes.end})
        numbers.insert(numbers.end(), {static_cast<double>(end->smoothness), end->bulge});
    for (const auto& tip : {wishes.startTip, wishes.endTip}) {
        // A missing tip still fills its four places, so that the other one keeps its position.
        const ZrGePoint3d place = tip.value_or(ZrGePoint3d());
        numbers.insert(numbers.end(), {tip ? 1. : 0., place.x, place.y, place.z});
    }
    return numbers;
}

static ShapeResult wholeShape(ShapeKernel& kernel, const SurfaceRecipe& recipe)
{
    // A kept shape has no sources to ask for, so it must be answered before they are collected.
    if (recipe.kind == SurfaceRecipe::Kept)
        return {recipe.kept ? Zorv::eOk : Zorv::eNullObject, recipe.kept};
    const RecipeSources given(recipe);
    return given.isComplete() ? make(kernel, recipe, given) : ShapeResult{Zorv::eNullObject, nullptr};
}

ShapeResult shapeOf(const SurfaceRecipe& recipe, ZrDbObjectId self)
{
    // Trimming gets its trims by reference and not as const. The copy keeps the caller's recipe
    // out of that.
    SurfaceRecipe own = recipe;
    return followedShape(own, self);
}

ShapeResult followedShape(SurfaceRecipe& recipe, ZrDbObjectId self)
{
    ShapeKernel* const kernel = shapeKernel();
    if (!kernel)
        return {Zorv::eModuleMissing, nullptr};
    ShapeResult result = wholeShape(*kernel, recipe);
    // Each trim works on the outcome of the one before. After a failure the others are passed
    // over, and its status is what the caller gets.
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
        // The direction stays and only the length changes: (0, 0, 2) with measure 5 becomes (0, 0,
        // 5).
        const ZrGeVector3d way = ZrGeVector3d(numbers[0], numbers[1], numbers[2]).normal() * measure;
        std::copy_n(way.data(), 3, numbers.begin());
    } else if (recipe.kind == SurfaceRecipe::Revolved) {
        // Degrees become radians, at most one full turn, and the sense of turning is kept: -pi/2
        // with 180 becomes -pi.
        numbers[turn] = std::copysign(std::min(measure, 360.) * std::numbers::pi / 180, numbers[turn]);
    } else if (recipe.kind == SurfaceRecipe::Swept) {
        numbers[scale] = measure;
    } else if (!numbers.empty()) {
        // The other kinds have their measure last. Its sign tells the side, so -2 with 5 becomes
        // -5.
        numbers.back() = std::copysign(measure, numbers.back());
    }
}

void setAngle(SurfaceRecipe& recipe, double degrees)
{
    constexpr std::size_t twist = 5, taperOfSweep = 10, taper = 3;
    const double angle = degrees * std::numbers::pi / 180;
    const bool isSwept = recipe.kind == SurfaceRecipe::Swept;
    // The angle is a twist for a sweep along its path, but a taper for one with lie 1 or 2 and for
    // an extrusion. A taper of 90 degrees or more is ignored, as are other kinds.
    if (isSwept && !isExtrudedAlong(recipe))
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
    // Two axes in the plane are moved and crossed, since a normal moved directly would lean.
    // Stretched twofold in X, normal (1, 1, 0) has to become (1, 2, 0), not (2, 1, 0). A mirror
    // turns the cross product round, hence the sign.
    const ZrGeVector3d moved = (matrix * plane.xAxis()).crossProduct(matrix * plane.yAxis()).normal();
    return matrix.det() < 0 ? -moved : moved;
}

static KnownEdge movedPlace(const KnownEdge& place, const ZrGeMatrix3d& matrix)
{
    return {matrix * place.start, matrix * place.middle, matrix * place.end, place.length * matrix.scale(),
            place.form};
}

static void moveSweep(SurfaceRecipe& sweep, const ZrGeMatrix3d& matrix)
{
    moveNumbers(sweep, matrix);
    // Two mirrorings cancel out, so the flag is toggled and not set. It belongs with the angles
    // whose sign was just changed: sweeping in the mirror changes them back.
    sweep.isMirrored ^= matrix.det() < 0;
    for (SurfaceSource& source : sweep.sources)
        if (source.edge == SurfaceSource::whole)
            source.place = movedPlace(source.place, matrix);
}

static void moveTrim(SurfaceTrim& trim, const ZrGeMatrix3d& matrix)
{
    // For a plane the direction is its normal and must stay square to it. For other tools it is a
    // way to look along and moves like any vector.
    trim.sight = {matrix * trim.sight.point, trim.tool == SurfaceTrim::Plane
                                                 ? movedNormal(trim.sight.direction, matrix)
                                                 : (matrix * trim.sight.direction).normal()};
    trim.longerBy *= matrix.scale();
    trim.radius *= matrix.scale();
    trim.beside *= matrix.scale();
    for (KnownEdge& place : trim.places)
        place = movedPlace(place, matrix);
    // Not brought to unit length, so a scaling changes how far it reaches.
    for (SurfaceTrim::Cutter& cutter : trim.cutters)
        cutter.way = matrix * cutter.way;
    trim.solid = movedShape(trim.solid, matrix);
}

SurfaceRecipe movedRecipe(SurfaceRecipe recipe, const ZrGeMatrix3d& matrix)
{
    // Only the recipe is moved, as a copy. The objects its sources name are not touched here.
    recipe.kind == SurfaceRecipe::Swept ? moveSweep(recipe, matrix) : moveNumbers(recipe, matrix);
    recipe.kept = movedShape(recipe.kept, matrix);
    for (SurfaceTrim& trim : recipe.trims)
        moveTrim(trim, matrix);
    return recipe;
}

} // namespace zr
