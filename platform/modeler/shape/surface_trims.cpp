/*
 * Carries out one step in the making of a sheet, and saves and loads the list of such steps.
 * trimmedShape picks the way: edges moved, rounded or bevelled, a cut by a plane or solid, a
 * fillet with another surface, or a trim by other objects. After the last two it writes the
 * kernel's new sight and sides back into the trim, so that the next call starts from there.
 * Writers and readers come in pairs that must go through the fields in the same order. readTrims
 * makes the trims and the other readers only fill them in, so it has to run first.
 */
#include "modeler/surface_trims.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDwgFiler.h"
#include "geometry/curves3d.h"
#include "geometry/lighter_splines.h"
#include "modeler/shape/fields.h"
#include "modeler/surface.h"

namespace zr
{
namespace
{

// Longer there, rounded or bevelled.
ShapeResult changedAt(const SharedShape& sheet, SurfaceTrim& trim)
{
    // The three ways below hand trim.ends to the kernel, so the edges must first be found in this
    // very sheet.
    if (!findEnds(trim, *sheet))
        return {Zorv::eNoSuchShape, nullptr};
    if (trim.isChamfer()) {
        // readChamfers takes the face number as it comes, so its range is tested here: of 6 faces,
        // 0 to 5 pass, while -1 and 6 give eNoSuchShape.
        const bool isThere = trim.face >= 0 && trim.face < std::ssize(sheet->tables().faces);
        return isThere ? shapeKernel()->bevelled(sheet, trim.ends, trim.face, trim.radius, trim.beside)
                       : ShapeResult{Zorv::eNoSuchShape, nullptr};
    }
    if (trim.isBlend()) {
        std::vector<EdgeRadius> rounded;
        for (const int end : trim.ends)
            rounded.push_back({end, trim.radius});
        return shapeKernel()->rounded(sheet, rounded);
    }
    // The kernel answers with a list, of which the first shape counts; an empty list means that it
    // failed.
    const std::vector<SharedShape> longer = shapeKernel()->extended(
        sheet, trim.ends, {.length = trim.longerBy, .isStraight = trim.isStraight, .merges = true});
    return longer.empty() ? ShapeResult{Zorv::eNoSuchShape, nullptr} : ShapeResult{Zorv::eOk, longer.front()};
}

// Null if the object is gone, erased or has no shape; trimmedShape then gives up the whole trim. A
// way that is not zero makes a curtain of the object, otherwise its own shape cuts.
SharedShape shapeOfCutter(const SurfaceTrim::Cutter& cutter)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(cutter.object);
    if (!entity || entity->isErased())
        return nullptr;
    if (!cutter.way.isZeroLength())
        return curtainOf(*entity, cutter.way);
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
    return shaped ? shaped->shape() : nullptr;
}

// Sides go by position: part.sides[i] belongs to trim.cutters[i], so the part must list them in
// the order of the cutters. With fewer sides than cutters, at() throws.
void learn(SurfaceTrim& trim, const CutPart& part)
{
    trim.sight = part.sight;
    for (std::size_t i = 0; i < trim.cutters.size(); ++i)
        trim.cutters[i].sides = part.sides.at(i);
}

// It may have moved away from there since: then it is whole, or there is nothing left of it.
ShapeResult cutByTool(const SharedShape& sheet, const SurfaceTrim& trim)
{
    if (trim.tool == SurfaceTrim::Solid)
        return trim.solid ? shapeKernel()->combined(Combination::Subtract, sheet, trim.solid)
                          : ShapeResult{Zorv::eNullObject, nullptr};
    // The sight serves as the plane here: its point lies on it and its direction is the normal, as
    // cutAlong stored them.
    const ZrGePlane plane(trim.sight.point, trim.sight.direction);
    const ShapeResult left = shapeKernel()->cut(sheet, plane);
    const ZrDbExtents& box = sheet->box();
    const ZrGePoint3d middle = box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
    // If the plane misses, the middle of the box tells the side. With the plane z = 0 and its
    // normal up, a box from z 2 to 4 has its middle at +3 and the sheet stays whole; from -4 to -2
    // it is at -3 and ePlaneMisses is passed on.
    return left.status == Zorv::ePlaneMisses && plane.signedDistanceTo(middle) > 0
               ? ShapeResult{Zorv::eOk, sheet}
               : left;
}

// Rings of surfaces that trim each other occur in damaged drawings alone.
class Descent
{
public:
    Descent() { ++depth; }
    ~Descent() { --depth; }
    // A copy would lower the counter on its end without ever having raised it.
    Descent(const Descent&) = delete;
    Descent& operator=(const Descent&) = delete;
    // The constructor has already counted this one, so 20 nested calls go through and the 21st
    // gives up.
    bool isTooDeep() const { return depth > 20; }

private:
    // Shared by all descents of a thread, as nested calls know nothing of each other; other
    // threads count for themselves.
    static inline thread_local int depth = 0;
};

} // namespace

// readEnds brings edge numbers without places, so the places are first made as many as the ends.
// Stops at the first edge that is not found.
bool findEnds(SurfaceTrim& trim, const Shape& sheet)
{
    trim.places.resize(trim.ends.size());
    for (std::size_t i = 0; i < trim.ends.size(); ++i)
        if (!findEdge(trim.ends[i], trim.places[i], sheet))
            return false;
    return true;
}

// Extends a sheet at its whole border. Border edges are those used once: two squares side by side
// have 7 edges, the common one is used twice and the other 6 are extended.
SharedShape longerSheet(const SharedShape& sheet, double length)
{
    std::vector<int> uses(sheet->tables().edges.size());
    for (const ShapeTables::Face& face : sheet->tables().faces)
        for (const auto& loop : face.loops)
            for (const ShapeTables::Use& use : loop)
                ++uses[static_cast<std::size_t>(use.edge)];
    std::vector<int> ends;
    // A seam, where a face meets itself, is used twice by the same face and so is no border
    // either.
    for (std::size_t edge = 0; edge < uses.size(); ++edge)
        if (uses[edge] == 1)
            ends.push_back(static_cast<int>(edge));
    const std::vector<SharedShape> longer =
        shapeKernel()->extended(sheet, ends, {.length = length, .merges = true});
    // A cutter that can't be extended still cuts as it is.
    return longer.empty() ? sheet : longer.front();
}

// The shadow that a line or circle on uneven ground throws along the way is plain again, and cuts where the
// hundreds of points on the ground lead to nothing. A line reaches a little farther: the ground's border may
// lie at its very end.
static std::unique_ptr<ZrGeCurve3d> plainShadow(const ZrGeCurve3d& curve, const ZrGeVector3d& way)
{
    constexpr double closeness = 3e-6, more = 1e-4; // to its length; thrown curves are off by 1e-6
    // Null leaves the curve as it is. No point of a curve is farther from its start than its
    // length, so one no longer than the way stays within the curtain, which reaches one way up and
    // one way down.
    if (curve.type() != ZrGe::kNurbCurve3d || curve.length() > way.length())
        return nullptr;
    const ZrGePoint3d start = curve.startPoint();
    // The plane goes through the start, so the start stays where it is and can be used with the
    // shadow's end below.
    const std::unique_ptr<ZrGeCurve3d> shadow(
        curve.transformedCopy(ZrGeMatrix3d::projection(ZrGePlane(start, way), way)));
    ZrGeTol tolerance;
    // Relative to the length: a curve 100 long may stray 0.0003 from a straight line and still
    // counts as one.
    tolerance.setEqualPoint(closeness * curve.length());
    ZrGeLine3d line;
    if (!shadow->isLinear(line, tolerance))
        return std::make_unique<ZrGeNurbCurve3d>(lighterSpline(*shadow, closeness));
    const ZrGeVector3d end = (shadow->endPoint() - start) * more;
    return std::make_unique<ZrGeLineSeg3d>(start - end, shadow->endPoint() + end);
}

// Closed, and clockwise as seen against the way.
static bool turnsRight(const std::vector<std::unique_ptr<ZrGeCurve3d>>& pieces, const ZrGeVector3d& way)
{
    // The caller must have ruled out an empty list. An open line has no inside, so it never turns
    // right.
    const ZrGePoint3d start = pieces.front()->startPoint();
    if (!start.isEqualTo(pieces.back()->endPoint()))
        return false;
    constexpr int steps = 8;
    // Adds up twice the area as seen along the way, from 8 points on each piece. A unit square
    // that runs counterclockwise about the way gives 2, the other way round -2; the pieces must
    // follow each other for this.
    double area = 0;
    ZrGeVector3d last;
    for (const auto& piece : pieces) {
        const ZrGeInterval range = piece->interval();
        for (int i = 1; i <= steps; ++i) {
            const ZrGeVector3d next =
                piece->evalPoint(range.lowerBound() + range.length() * i / steps) - start;
            area += last.crossProduct(next).dotProduct(way);
            last = next;
        }
    }
    return area < 0;
}

// A wall through the curve along the way, or null if the object is no curve or yields no edges.
SharedShape curtainOf(const ZrDbEntity& curve, const ZrGeVector3d& way)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces;
    if (!ZrDbCurve::cast(&curve) || curve.getEdges(pieces) != Zorv::eOk)
        return nullptr;
    if (pieces.empty())
        return nullptr;
    const ZrGeVector3d up = turnsRight(pieces, way) ? -way : way; // faces of closed ones look outwards
    Curves line;
    for (auto& piece : pieces) {
        if (auto plain = plainShadow(*piece, way))
            piece = std::move(plain);
        // Moved back by one way and then extruded by two, the wall reaches equally far to both
        // sides: with the way (0, 0, 5) a curve at z 0 gets one from -5 to 5. The line holds bare
        // pointers, so the pieces must live until the kernel is done.
        line.push_back(&piece->transformBy(ZrGeMatrix3d::translation(-up)));
    }
    return shapeKernel()->extrudedLine(line, up * 2).shape;
}

// The order of the tests matters: a radius means rounded edges if the trim has ends, and a fillet
// with the first cutter if it has none. Without a sheet the result is eNullObject.
ShapeResult trimmedShape(const SharedShape& sheet, SurfaceTrim& trim, ZrDbObjectId self)
{
    if (sheet && !trim.ends.empty())
        return changedAt(sheet, trim);
    if (sheet && trim.tool != SurfaceTrim::Objects)
        return cutByTool(sheet, trim);
    if (!sheet || trim.cutters.empty())
        return {Zorv::eNullObject, nullptr};
    if (trim.radius > 0) {
        // Passing self lets the other surface be taken as it was before its own fillet with this
        // one.
        const SeenSheet other = sheetForFillet(trim.cutters.front().object, self, {});
        if (!other.shape)
            return {Zorv::eNoSuchShape, nullptr};
        const SeenSheet own{sheet, trim.sight, trim.cutters.front().sides};
        const FilletedSheets made = shapeKernel()->filleted(own, other, trim.radius);
        // After a failure the trim keeps its old sight and sides, so a later call can try again
        // from them.
        if (made.first)
            learn(trim, made.partOfFirst);
        return {made.first ? Zorv::eOk : Zorv::eNoSuchShape, made.first};
    }
    std::vector<SharedShape> cutters;
    CutPart part{trim.sight};
    for (const SurfaceTrim::Cutter& cutter : trim.cutters) {
        const SharedShape shape = shapeOfCutter(cutter);
        if (!shape)
            return {Zorv::eNullObject, nullptr};
        // Here the length makes the cutters longer, not the sheet as in changedAt.
        cutters.push_back(trim.longerBy > 0 ? longerSheet(shape, trim.longerBy) : shape);
        part.sides.push_back(cutter.sides);
    }
    const TrimmedSheet made = shapeKernel()->trimmed(sheet, cutters, part);
    if (made.left.shape)
        learn(trim, made.part);
    return made.left;
}

SurfaceTrim cutAlong(const ZrGePlane& plane)
{
    return {.sight = {plane.pointOnPlane(), plane.normal()}, .tool = SurfaceTrim::Plane};
}

// Holds the shape itself, not the id of an object, which is why writeTools stores it in full.
SurfaceTrim cutWith(const SharedShape& solid)
{
    return {.sight = {}, .tool = SurfaceTrim::Solid, .solid = solid};
}

// The surface as it was before its fillet with the other one, for that fillet has already cut away
// what the kernel needs. Of the trims A, fillet, C only A remains, and sight and side come from
// the fillet. Without such a fillet it is the present shape with the clicked sight.
SeenSheet sheetForFillet(ZrDbObjectId surface, ZrDbObjectId other, const Sight& clicked)
{
    const Descent descent;
    const ZrDbObjectPointer<ZrDbShapedEntity> sheet(surface);
    if (!sheet || sheet->isErased() || descent.isTooDeep())
        return {};
    const ZrDbSurface* const follower = ZrDbSurface::cast(sheet.object());
    // A copy, so that dropping trims leaves the surface's own recipe alone.
    SurfaceRecipe before = follower ? follower->recipe() : SurfaceRecipe();
    const auto trim = std::ranges::find_if(before.trims, [&](const SurfaceTrim& each) {
        return each.radius > 0 && !each.cutters.empty() && each.cutters.front().object == other;
    });
    if (trim == before.trims.end())
        return {sheet->shape(), clicked};
    // Sight and side must be taken out before erase, which makes the iterator invalid.
    const Sight sight = trim->sight;
    const int side = trim->cutters.front().sides;
    before.trims.erase(trim, before.trims.end());
    return {shapeOf(before, surface).shape, sight, side};
}

// The middle of the first crossing line, with a direction square to it towards the spot where the
// first sheet was clicked. Empty if the sheets don't cross or the click hits nothing.
Sight cornerBetween(const SeenSheet& first, const SeenSheet& second)
{
    ShapeKernel& kernel = *shapeKernel();
    const FaceCurves lines = kernel.crossings(first.shape, second.shape);
    const auto hits = kernel.rayHits(first.shape, first.sight.point, first.sight.direction);
    if (lines.empty() || hits.empty())
        return {};
    const ZrGeInterval range = lines.front()->interval();
    const auto at = [&](double share) {
        return lines.front()->evalPoint(range.lowerBound() + range.length() * share);
    };
    // Two points close to the middle give the line's direction, and the part of way along it is
    // taken off: along (1, 0, 0) turns (3, 4, 0) into (0, 4, 0), then (0, 1, 0).
    const ZrGeVector3d along = (at(0.51) - at(0.49)).normal(), way = hits.front().point - at(0.5);
    return {at(0.5), (way - along * way.dotProduct(along)).normal()};
}

// Ends, sides, tools and chamfers are left to the writers below.
void writeTrims(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    if (recipe.kind == SurfaceRecipe::Kept)
        writeShape(filer, recipe.kept);
    filer.writeUInt(recipe.trims.size());
    for (const SurfaceTrim& trim : recipe.trims) {
        filer.writePoint(trim.sight.point);
        filer.writeVector(trim.sight.direction);
        filer.writeReal(trim.longerBy);
        filer.writeReal(trim.radius);
        filer.writeUInt(trim.cutters.size());
        for (const SurfaceTrim::Cutter& cutter : trim.cutters) {
            filer.writeSoftPointerId(cutter.object);
            filer.writeVector(cutter.way);
        }
    }
}

void readTrims(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    const auto isFine = [&] { return filer.filerStatus() == Zorv::eOk; };
    const auto count = [&] {
        const std::uint64_t number = filer.readUInt();
        // The number is handed back even so, but the loops ask isFine before their first round and
        // don't start.
        if (number > filer.bytesLeft())
            filer.setFilerStatus(Zorv::eUnreadable);
        return number;
    };
    // The kind is not read here; the caller must have set it.
    if (recipe.kind == SurfaceRecipe::Kept)
        recipe.kept = readShape(filer);
    for (std::uint64_t left = count(); left > 0 && isFine(); --left) {
        SurfaceTrim trim;
        // Braces evaluate from left to right, so the point is surely read before the vector.
        trim.sight = {filer.readPoint(), filer.readVector()};
        trim.longerBy = filer.readReal();
        trim.radius = filer.readReal();
        for (std::uint64_t cutters = count(); cutters > 0 && isFine(); --cutters) {
            const ZrDbObjectId object = filer.readSoftPointerId();
            trim.cutters.push_back({object, filer.readVector()});
        }
        // One bad coordinate spoils the sum, so a single test serves for six numbers.
        const double reach = trim.sight.point.asVector().length() + trim.sight.direction.length();
        if (!isSane(reach) || !isSane(trim.longerBy) || !isSane(trim.radius))
            filer.setFilerStatus(Zorv::eUnreadable);
        recipe.trims.push_back(std::move(trim));
    }
    // Without trims the other readers have nothing to go through.
    if (!isFine())
        recipe = {};
}

// Doesn't write how many trims there are: readEnds takes that from the trims already read.
void writeEnds(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceTrim& trim : recipe.trims) {
        filer.writeBool(trim.isStraight);
        filer.writeUInt(trim.ends.size());
        for (const int end : trim.ends)
            filer.writeInt(end);
    }
}

void readEnds(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceTrim& trim : recipe.trims) {
        trim.isStraight = filer.readBool();
        const std::uint64_t count = filer.readUInt();
        if (count > filer.bytesLeft())
            return filer.setFilerStatus(Zorv::eUnreadable);
        for (std::uint64_t i = 0; i < count; ++i)
            trim.ends.push_back(static_cast<int>(filer.readInt()));
    }
}

// One number for each cutter and no count, so reading needs the same trims and cutters in the same
// order.
void writeSides(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceTrim& trim : recipe.trims)
        for (const SurfaceTrim::Cutter& cutter : trim.cutters)
            filer.writeInt(cutter.sides);
}

void readSides(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceTrim& trim : recipe.trims)
        for (SurfaceTrim::Cutter& cutter : trim.cutters)
            cutter.sides = static_cast<int>(filer.readInt());
}

// The tool goes first, as it tells the reader whether a solid follows.
void writeTools(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceTrim& trim : recipe.trims) {
        filer.writeInt(trim.tool);
        if (trim.tool == SurfaceTrim::Solid)
            writeShape(filer, trim.solid);
    }
}

void readTools(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceTrim& trim : recipe.trims) {
        const auto tool = filer.readInt();
        // Tested before the cast, and by the first and last tool: one added beyond Solid would be
        // refused here.
        if (tool < SurfaceTrim::Objects || tool > SurfaceTrim::Solid)
            return filer.setFilerStatus(Zorv::eUnreadable);
        trim.tool = static_cast<SurfaceTrim::Tool>(tool);
        if (trim.tool == SurfaceTrim::Solid)
            trim.solid = readShape(filer);
    }
}

void writeChamfers(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceTrim& trim : recipe.trims) {
        filer.writeReal(trim.beside);
        filer.writeInt(trim.face);
    }
}

// The face number can't be judged without the sheet, so changedAt does that.
void readChamfers(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceTrim& trim : recipe.trims) {
        trim.beside = filer.readReal();
        trim.face = static_cast<int>(filer.readInt());
        if (!isSane(trim.beside))
            return filer.setFilerStatus(Zorv::eUnreadable);
    }
}

} // namespace zr
