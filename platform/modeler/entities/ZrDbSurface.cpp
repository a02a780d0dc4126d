/*
 * Keeps surfaces in step with what they were made of. A surface may carry a recipe that names its
 * sources, the cutters that trim it and the expressions that measure it; follow stores it and
 * makes the surface a persistent reactor of those objects. When one changes, watchedModified tells
 * the editor's hook, and the extension attached below rebuilds dependent surfaces, each behind
 * what it is made of. A surface moved away from its sources loses its recipe and keeps its shape.
 * The recipe is filed in parts by field version, which are read in the order in which they were
 * written.
 */
#include "modeler/surface.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <set>

#include "database/curve_joining.h"
#include "database/editor_hooks.h"
#include "database/entity/setters.h"
#include "database/field_versions.h"
#include "database/fields/formula.h"
#include "database/follower_changes.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/needed_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbFollowerPE.h"
#include "geometry/curves3d.h"
#include "modeler/entities/entity_data.h"
#include "modeler/surface_trims.h"

ZR_RX_CLASS(ZrDbSurface, L"ZrDbEntity", zrrxInstantiateClass<ZrDbSurface>, 0, L"SURFACE")
ZR_FIELD_VERSION(ZrDbSurface, 15)

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : zr::ShapedData {
    zr::SurfaceRecipe recipe;
    bool isMoved = false; // since it followed its sources; perhaps together with them
};

// The cast holds because the constructor hands a Data to the base class.
Data& data(const ZrDbSurface* surface)
{
    return static_cast<Data&>(*surface->imp());
}

} // namespace

ZrDbSurface::ZrDbSurface() : ZrDbShapedEntity(new Data) {}

Status ZrDbSurface::getArea(double& area) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    zr::AreaProperties properties;
    const Status status = isNull()  ? Zorv::eNullObject
                          : !kernel ? Zorv::eModuleMissing
                                    : kernel->areaProperties(shape(), properties);
    area = properties.area;
    return status;
}

// On success the solid belongs to the caller, and if the kernel fails it is set to null. Without a
// shape or a kernel it isn't touched.
Status ZrDbSurface::thicken(double thickness, ZrDb3dSolid*& solid) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (isNull() || !kernel)
        return isNull() ? Zorv::eNullObject : Zorv::eModuleMissing;
    const zr::ShapeResult result = kernel->thickened(shape(), thickness);
    auto made = std::make_unique<ZrDb3dSolid>();
    const Status status = result.shape ? made->setShape(result.shape) : result.status;
    solid = status == Zorv::eOk ? made.release() : nullptr;
    return status;
}

// --- Following ---

template <class Recipe, class Use> static void forExpressions(Recipe& recipe, const Use& use)
{
    // Takes const and changeable recipes alike, since follow reads the expressions and renamed
    // rewrites them. Empty ones are passed over.
    for (auto* const own : {&recipe.expression, &recipe.angleExpression})
        if (!own->empty())
            use(*own);
    for (auto& trim : recipe.trims)
        if (!trim.expression.empty())
            use(trim.expression);
}

static ZrDbObjectId networkOf(const ZrDbEntity& entity)
{
    return ZrDbAssocNetwork::getInstanceFromObject(entity.blockId(), false);
}

const zr::SurfaceRecipe& ZrDbSurface::recipe() const
{
    return data(this).recipe;
}

// Drawings of earlier days don't tell where the edges lay that others are made of: they must know it before
// this one changes.
static void showEdgesToFollowers(const ZrDbSurface& surface)
{
    // An edge with a place of length 0 hasn't been located yet; whole sources need no place.
    const auto isNew = [](const zr::SurfaceSource& source) {
        return source.edge != zr::SurfaceSource::whole && source.place.length == 0;
    };
    // Goes through a copy of the list, as followers are opened for writing and changed meanwhile.
    for (const ZrDbObjectId id : ZrDbObjectIdArray(surface.reactors())) {
        const bool mayFollow = id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbSurface::desc());
        // A reactor that is no surface becomes a null id, which opens nothing and is skipped
        // below.
        const ZrDbObjectPointer<ZrDbSurface> follower(mayFollow ? id : ZrDbObjectId(), ZrDb::kForWrite);
        if (!follower || std::ranges::none_of(follower->recipe().sources, isNew))
            continue;
        zr::SurfaceRecipe recipe = follower->recipe();
        if (zr::findPlaces(recipe))
            zr::change(follower.object(), true, [&] { data(follower.object()).recipe = recipe; });
    }
}

Status ZrDbSurface::setShape(const zr::SharedShape& shape)
{
    // Asked beforehand, because setting the shape empties the recipe. A surface outside the
    // database has nobody to tell.
    const bool hasFollowed = recipe().kind != zr::SurfaceRecipe::None && !objectId().isNull();
    const Status status = setShape(shape, {});
    if (status == Zorv::eOk && hasFollowed)
        zrdbTellLoss(zr::databaseText(Message::SurfaceWasReshaped));
    return status;
}

// The order counts: followers locate their edges on the old shape, then the shape is replaced, and
// only then is the recipe taken up again. If the shape is refused, the old recipe stays.
Status ZrDbSurface::setShape(const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe)
{
    const zr::SurfaceRecipe followed = recipe; // it may be that of this surface
    showEdgesToFollowers(*this);
    const Status status = ZrDbShapedEntity::setShape(shape);
    if (status == Zorv::eOk)
        data(this).recipe = {};
    return status == Zorv::eOk && followed.kind != zr::SurfaceRecipe::None ? follow(followed) : status;
}

// Changes no shape: it stores the recipe, counts the surface as unmoved and sees to it that it
// hears of each object named there. The shape must already be what the recipe gives.
Status ZrDbSurface::follow(const zr::SurfaceRecipe& recipe)
{
    zr::SurfaceRecipe known = recipe;
    zr::findPlaces(known);
    const Status status = zr::change(this, true, [&] {
        data(this).recipe = known;
        data(this).isMoved = false;
    });
    // Adds the surface once to each object, however often the recipe names it, and not at all if
    // storing failed.
    const auto hear = [&](ZrDbObjectId source) {
        const ZrDbObjectPointer<ZrDbObject> open(source, ZrDb::kForWrite);
        if (status == Zorv::eOk && open && !open->hasPersistentReactor(objectId()))
            open->addPersistentReactor(objectId());
    };
    for (const zr::SurfaceSource& source : recipe.sources)
        hear(source.object);
    for (const zr::SurfaceTrim& trim : recipe.trims)
        for (const zr::SurfaceTrim::Cutter& cutter : trim.cutters)
            hear(cutter.object);
    // Variables are heard as well, so that a new value for one moves the surface as a changed
    // curve does.
    forExpressions(recipe, [&](const ZrString& expression) {
        for (const ZrDbObjectId variable : ZrDbAssocVariable::usedIn(expression, networkOf(*this)))
            hear(variable);
    });
    return status;
}

Status ZrDbSurface::setTrimmed(const zr::SharedShape& shape, const zr::SurfaceTrim& trim)
{
    zr::SurfaceRecipe followed = recipe();
    // A surface that followed nothing takes its present shape as the base, so that the trim can be
    // repeated on it when the cutter moves.
    if (followed.kind == zr::SurfaceRecipe::None)
        followed = {zr::SurfaceRecipe::Kept, {}, {}, this->shape()};
    followed.trims.push_back(trim);
    // Needs the shape from before the trim, which setShape replaces in the next step.
    zr::findEnds(followed.trims.back(), *this->shape());
    return setShape(shape, followed);
}

// A surface that follows nothing is just cut. For others the cut has to go into the recipe, or the
// next rebuilding would undo it.
Status ZrDbSurface::setCut(const zr::SharedShape& shape, const zr::SurfaceTrim& cut)
{
    return recipe().kind == zr::SurfaceRecipe::None ? setShape(shape) : setTrimmed(shape, cut);
}

// The shape is made first, so a recipe that gives none leaves the surface as it was. No reactors
// are added: the callers here hand in altered copies of the recipe that the surface has already.
Status ZrDbSurface::setRecipe(const zr::SurfaceRecipe& recipe)
{
    const zr::ShapeResult made = zr::shapeOf(recipe, objectId());
    return !made.shape ? made.status : zr::change(this, canHave(*made.shape), [&] {
        data(this).shape = made.shape;
        data(this).recipe = recipe;
    });
}

// Boxes of bent surfaces are a little too large, and not always alike.
static bool haveSameCorners(const zr::Shape& one, const zr::Shape& other, double near)
{
    const auto& corners = other.tables().vertices;
    // Looks one way only: each corner of one has to lie near some corner of the other. lieAlike
    // has compared their numbers before.
    return std::ranges::all_of(one.tables().vertices, [&](const zr::ShapeTables::Vertex& corner) {
        return std::ranges::any_of(corners, [&](const zr::ShapeTables::Vertex& each) {
            return corner.point.distanceTo(each.point) <= near;
        });
    });
}

static bool lieAlike(const zr::SharedShape& one, const zr::SharedShape& other)
{
    constexpr double near = 1e-6, bent = 1e-3; // between the same corners a stretched loft bends a hair more
    zr::AreaProperties here, there;
    if (one->tables().vertices.size() != other->tables().vertices.size() ||
        zr::shapeKernel()->areaProperties(one, here) != Zorv::eOk ||
        zr::shapeKernel()->areaProperties(other, there) != Zorv::eOk)
        return false;
    // With the same corners an area of 100 may differ by 0.1. Otherwise the centroids have to lie
    // within 1.1e-5 of each other and the areas within about 1e-4.
    const double difference = std::fabs(here.area - there.area);
    if (haveSameCorners(*one, *other, near))
        return difference <= bent * here.area;
    // Round ones may begin elsewhere.
    return here.centroid.distanceTo(there.centroid) <= near * (1 + std::sqrt(here.area)) &&
           difference <= near * (1 + here.area);
}

// A cutter that was only reversed has the part on its other side now, but nothing has changed.
static zr::ShapeResult shapeAfter(const ZrDbSurface& surface, zr::SurfaceRecipe& recipe)
{
    // Copied before the recipe is followed, which may shift the sight points that tell the side of
    // a cut.
    zr::SurfaceRecipe asSeen = recipe;
    const zr::ShapeResult now = zr::followedShape(recipe, surface.objectId());
    const auto hasSight = [](const zr::SurfaceTrim& a, const zr::SurfaceTrim& b) {
        return a.sight.point == b.sight.point;
    };
    // If no sight point has shifted there is nothing to doubt, and without a present shape nothing
    // to compare with.
    if (!now.shape || surface.isNull() || std::ranges::equal(recipe.trims, asSeen.trims, hasSight))
        return now;
    // Second attempt, with the old sight points and without the sides remembered for the cutters.
    // It counts only if it lies like the present shape; then the recipe goes back to those sight
    // points too.
    for (zr::SurfaceTrim& trim : asSeen.trims)
        for (zr::SurfaceTrim::Cutter& cutter : trim.cutters)
            cutter.sides = zr::CutPart::Unknown;
    const zr::ShapeResult seen = zr::followedShape(asSeen, surface.objectId());
    if (!seen.shape || !lieAlike(seen.shape, surface.shape()))
        return now;
    recipe = asSeen;
    return seen;
}

// What an outline shuts in keeps its front: which way round that runs doesn't matter.
static bool isTurnedOver(const zr::SurfaceRecipe& recipe, const zr::SharedShape& now,
                         const zr::SharedShape& before)
{
    // Normals more than a right angle apart have a product below 0: (0, 0, 1) and (0, 0.1, -1)
    // give -1. Recipes of other kinds are not looked at.
    zr::AreaProperties here, there;
    return (recipe.kind == zr::SurfaceRecipe::Flat || recipe.kind == zr::SurfaceRecipe::OverCurves) &&
           zr::shapeKernel()->areaProperties(now, here) == Zorv::eOk &&
           zr::shapeKernel()->areaProperties(before, there) == Zorv::eOk &&
           here.normal.dotProduct(there.normal) < 0;
}

// Works on a copy of the recipe up to the last step, so that a failure on the way leaves this
// surface's own recipe and shape as they were. Followers have to locate their edges before that
// step, while the old shape is still there.
Status ZrDbSurface::followSources()
{
    showEdgesToFollowers(*this);
    zr::SurfaceRecipe measured = recipe();
    // An empty or invalid expression gives no value, and then the number measured last stays in
    // force.
    const auto valueOf = [&](const ZrString& expression) {
        double value = 0;
        const bool isValid =
            !expression.empty() && zrdbValidateExpression(expression, networkOf(*this), value) == Zorv::eOk;
        return isValid ? std::optional(value) : std::nullopt;
    };
    // An empty optional compares as less than any number, so this is false without a value too.
    // Measures of 0 or below are passed over, while an angle may have any value.
    if (const auto measure = valueOf(measured.expression); measure > 0.)
        zr::setMeasure(measured, *measure);
    if (const auto angle = valueOf(measured.angleExpression))
        zr::setAngle(measured, *angle);
    // The measure of a trim is its radius if it has no ends or is a blend, else the length by
    // which it goes on.
    for (zr::SurfaceTrim& trim : measured.trims)
        if (const auto measure = valueOf(trim.expression); measure > 0.)
            (trim.ends.empty() || trim.isBlend() ? trim.radius : trim.longerBy) = *measure;
    if (!zr::findPlaces(measured))
        return Zorv::eNoSuchShape;
    zr::followMarks(measured, data(this).isMoved);
    zr::ShapeResult now = shapeAfter(*this, measured);
    if (!now.shape || isNull())
        return now.shape ? Zorv::eNullObject : now.status;
    // Settles whether it was moved alone. If it went 5 units along X together with its sources,
    // the rebuilt shape lies where it is now and it goes on following. If it went alone, the
    // rebuilt shape lies 5 units off: it has left them. One of the kind Kept starts from a shape
    // in its own recipe and can't leave it.
    const bool isAlike = data(this).isMoved && lieAlike(now.shape, shape());
    const bool hasLeft = data(this).isMoved && recipe().kind != zr::SurfaceRecipe::Kept && !isAlike;
    if (isAlike && zr::shapeKernel()->isBackOf(now.shape, shape())) {
        // The same place seen from behind: the present shape is kept with its front, and the
        // recipe notes the turn.
        measured.isTurnedOver = !measured.isTurnedOver;
        now = {Zorv::eOk, shape()};
    } else if (isTurnedOver(measured, now.shape, shape())) {
        // Here the new shape is needed, so that one is turned, and the recipe notes it as well.
        measured.isTurnedOver = !measured.isTurnedOver;
        now = zr::shapeKernel()->turnedOver(now.shape);
    }
    return zr::change(this, true, [&] {
        data(this).isMoved = false;
        // One that has left its sources stays where it was put: its recipe goes and its shape
        // isn't replaced.
        data(this).recipe = hasLeft ? zr::SurfaceRecipe() : measured;
        if (!hasLeft)
            data(this).shape = now.shape;
    });
}

Status ZrDbSurface::subTransformBy(const ZrGeMatrix3d& matrix)
{
    const Status status = ZrDbShapedEntity::subTransformBy(matrix);
    if (status == Zorv::eOk && recipe().kind != zr::SurfaceRecipe::None) {
        // The recipe is moved along, and the mark leaves open whether the sources were moved too.
        // followSources finds that out by comparing shapes.
        data(this).recipe = zr::movedRecipe(recipe(), matrix);
        data(this).isMoved = true;
    }
    return status;
}

// Stretched together with what it was made of it goes on following that, or says why not.
Status ZrDbSurface::subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const
{
    const Status status = ZrDbShapedEntity::subGetTransformedCopy(matrix, copy);
    // Concerns matrices that don't scale alike in all directions, such as twice along X alone. The
    // copy is marked as moved, so following decides later whether it still fits its sources.
    if (status == Zorv::eOk && !matrix.isUniScaledOrtho() && recipe().kind != zr::SurfaceRecipe::None) {
        auto* const surface = static_cast<ZrDbSurface*>(copy);
        data(surface).recipe = zr::movedRecipe(recipe(), matrix);
        data(surface).isMoved = true;
    }
    return status;
}

// The surfaces that it rounds end where it does now.
static void trimToFillet(const zr::SurfaceRecipe& fillet)
{
    for (const std::size_t i : {0, 1}) {
        const ZrDbObjectPointer<ZrDbSurface> surface(fillet.sources[i].object, ZrDb::kForWrite);
        // A surface that can't be opened gets an empty recipe. That has no trims, so the check
        // below skips it as well.
        zr::SurfaceRecipe recipe = surface ? surface->recipe() : zr::SurfaceRecipe();
        // Looks for the blend that the other of the two surfaces cuts: for source 0 the first
        // cutter has to be source 1, and the other way round.
        const auto trim = std::ranges::find_if(recipe.trims, [&](const zr::SurfaceTrim& each) {
            return each.radius > 0 && !each.cutters.empty() &&
                   each.cutters.front().object == fillet.sources[1 - i].object;
        });
        if (trim == recipe.trims.end())
            continue;
        // The last number of a fillet's recipe is its radius. The expression has to go, or the
        // next following would put the old measure back.
        trim->radius = fillet.numbers.back();
        trim->expression = {};
        surface->setRecipe(recipe);
    }
}

Status ZrDbSurface::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                     ZrArray<int>& geometryIds) const
{
    const Status status = ZrDbShapedEntity::subGetGripPoints(points, snapModes, geometryIds);
    // Handles come behind the grip of the base class, which has to be exactly one: handle 0 then
    // has index 1, as subMoveGripPointsAt expects.
    for (const zr::SizeHandle& handle : zr::sizeHandles(recipe()))
        points.append(handle.at);
    return status;
}

Status ZrDbSurface::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Grip 0 stands for the whole surface, so a selection that includes it moves everything and
    // leaves the sizes alone.
    if (indices.contains(0) || indices.isEmpty())
        return ZrDbShapedEntity::subMoveGripPointsAt(indices, offset);
    zr::SurfaceRecipe changed = recipe();
    // Each handle is moved in the recipe that the one before has left, so several moved at once
    // add up.
    for (const int index : indices)
        changed = zr::withHandleMoved(changed, index - 1, offset);
    const Status status = setRecipe(changed);
    if (status == Zorv::eOk && changed.kind == zr::SurfaceRecipe::Filleted && !objectId().isNull())
        trimToFillet(changed);
    return status;
}

// The shape stays. The reactors stay as well, but watchedModified passes over a surface without a
// recipe.
static void endFollowing(ZrDbSurface& surface)
{
    zr::change(&surface, true, [&] { data(&surface).recipe = {}; });
}

void ZrDbSurface::watchedModified(const ZrDbObject* object)
{
    // Rebuilds nothing itself: the hook learns which surface has to follow which object.
    const auto tell = zrdbEditorHooks().mustFollow;
    if (tell && recipe().kind != zr::SurfaceRecipe::None)
        tell(objectId(), object->objectId());
}

namespace
{

// All that it was made of, or ends at, is the whole now. True: that is nothing but its path.
bool joinSources(zr::SurfaceRecipe& recipe, const ZrDbObjectIdArray& parts, ZrDbObjectId whole)
{
    bool isPath = true;
    std::vector<zr::SurfaceSource> sources;
    for (zr::SurfaceSource source : recipe.sources) {
        const bool isJoined = parts.contains(source.object);
        // One joined part in another role than that of a path is enough to make this false.
        isPath = isPath && (!isJoined || source.role == zr::SurfaceSource::Path);
        if (isJoined && source.object != whole) {
            // Has to come while the recipe still names the old object.
            if (source.role == zr::SurfaceSource::Path)
                zr::putPathInPlace(recipe, source.object, whole);
            source.object = whole;
        }
        // Two walls that are now one would be listed twice: of joined sources with the same role
        // and line one is kept. Sources that weren't joined are kept without this test.
        const auto isSame = [&](const zr::SurfaceSource& known) {
            return known.object == whole && known.role == source.role && known.line == source.line;
        };
        if (!isJoined || std::ranges::none_of(sources, isSame))
            sources.push_back(source);
    }
    recipe.sources = std::move(sources);
    for (zr::SurfaceTrim& trim : recipe.trims)
        for (zr::SurfaceTrim::Cutter& cutter : trim.cutters)
            if (parts.contains(cutter.object)) {
                // Here the new object may end the surface elsewhere than the part did, so the
                // shape has to be compared.
                cutter.object = whole;
                isPath = false;
            }
    return isPath;
}

bool isMadeOf(const zr::SurfaceRecipe& recipe, ZrDbObjectId object) // or ends where that lies
{
    const auto isIt = [=](const auto& each) { return each.object == object; };
    return std::ranges::any_of(recipe.sources, isIt) ||
           std::ranges::any_of(recipe.trims,
                               [&](const auto& trim) { return std::ranges::any_of(trim.cutters, isIt); });
}

bool isAnyGone(const zr::SurfaceRecipe& recipe)
{
    // Sources and cutters both name their object, so one test serves both. Marks among the sources
    // may be missing, cutters may not.
    const auto isGone = [](const auto& each) { return each.object.isNull() || each.object.isErased(); };
    return std::ranges::any_of(
               recipe.sources,
               [&](const zr::SurfaceSource& each) { return !each.isMark() && isGone(each); }) ||
           std::ranges::any_of(recipe.trims,
                               [&](const auto& trim) { return std::ranges::any_of(trim.cutters, isGone); });
}

struct SurfaceFollowing : ZrDbFollowerPE {
    // Others may have been made of this one, or end where it does.
    void follow(ZrDbObjectId id) const override
    {
        // If B is made of A, and C of both, the order is C, B, A; read backwards, C follows once,
        // after A and B. A surface has its turn only if something that it is made of has followed,
        // so a failure ends that branch.
        std::vector<ZrDbObjectId> order;
        std::set<ZrDbObjectId> known, changed{id};
        addBehindFollowers(id, known, order);
        for (const ZrDbObjectId each : order | std::views::reverse)
            if (changed.contains(each))
                changed.merge(followOne(each));
    }

    void handedOver(ZrDbObjectId id, ZrDbObjectId erased, ZrDbObjectId heir) const override
    {
        // Has to live to the end of the method, while the surface is changed.
        const zr::FollowerChanges evenIfLocked;
        const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
        zr::SurfaceRecipe recipe = surface ? surface->recipe() : zr::SurfaceRecipe();
        const auto isOf = [](ZrDbObjectId object) {
            return [=](const zr::SurfaceSource& source) { return source.object == object; };
        };
        const auto source = std::ranges::find_if(recipe.sources, isOf(erased));
        // Only a source used as a whole can be replaced, as an edge number needn't mean the same
        // edge of the heir. If the heir is a source already, it would be there twice.
        if (source == recipe.sources.end() || source->edge != zr::SurfaceSource::whole ||
            std::ranges::any_of(recipe.sources, isOf(heir)))
            return;
        // Before the source is renamed, as both objects are needed. The shape isn't made again:
        // follow just stores the recipe and listens to the heir.
        if (source->role == zr::SurfaceSource::Path)
            zr::putPathInPlace(recipe, erased, heir);
        source->object = heir;
        surface->follow(recipe);
    }

    // Walls along all sides of a room would each go round it.
    bool joined(ZrDbObjectId id, const ZrDbObjectIdArray& parts, ZrDbObjectId whole) const override
    {
        const zr::FollowerChanges evenIfLocked;
        const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
        // A surface that isn't concerned goes on as before, which counts as success.
        if (!surface ||
            std::ranges::none_of(parts, [&](ZrDbObjectId part) { return isMadeOf(surface->recipe(), part); }))
            return true;
        zr::SurfaceRecipe recipe = surface->recipe();
        const bool goesAlong = joinSources(recipe, parts, whole);
        // A joined path needs no proof. With any other part the surface is made from the new
        // recipe for comparison, and it goes on only if that lies like the present one; else it
        // keeps its shape and stops following.
        const zr::SharedShape now = goesAlong ? nullptr : zr::shapeOf(recipe, id).shape;
        const bool goesOn = goesAlong || (now && surface->shape() && lieAlike(now, surface->shape()));
        goesOn ? (void)surface->follow(recipe) : endFollowing(*surface);
        return goesOn;
    }

    // Of the first piece alone it would lose the rest.
    void parted(ZrDbObjectId id, ZrDbObjectId curve) const override
    {
        const zr::FollowerChanges evenIfLocked;
        const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
        zr::SurfaceRecipe recipe = surface ? surface->recipe() : zr::SurfaceRecipe();
        // Taken out of a copy only, so that a parted axis doesn't end the following. The empty
        // recipe of a surface that can't be opened names nothing and leaves by the return below.
        std::erase_if(recipe.sources, [](const auto& each) { return each.isMark(); }); // an axis runs on
        if (!isMadeOf(recipe, curve))
            return;
        endFollowing(*surface);
        zrdbTellLoss(zr::databaseText(Message::SurfaceStaysWhole));
    }

    void renamed(ZrDbObjectId id, const ZrString& from, const ZrString& to) const override
    {
        const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
        if (!surface)
            return;
        // Only the wording changes and not the value, so neither the shape nor the reactors are
        // touched.
        zr::change(surface.object(), true, [&] {
            forExpressions(data(surface.object()).recipe, [&](ZrString& expression) {
                expression = zr::withOtherName(expression, from, to);
            });
        });
    }

private:
    static std::set<ZrDbObjectId> followersOf(const ZrDbSurface& surface)
    {
        std::set<ZrDbObjectId> followers;
        // Answers with a set of its own, which stays good when the surface has been closed or
        // changed.
        for (const ZrDbObjectId other : surface.reactors())
            if (other.objectClass() && other.objectClass()->isDerivedFrom(ZrDbSurface::desc()))
                followers.insert(other);
        return followers;
    }

    // Read backwards, the order has each surface behind all that it was made of.
    static void addBehindFollowers(ZrDbObjectId id, std::set<ZrDbObjectId>& known,
                                   std::vector<ZrDbObjectId>& order)
    {
        // Noted before going on to the followers, so that surfaces made of each other don't lead
        // round for ever and none is listed twice.
        if (!known.insert(id).second)
            return;
        std::set<ZrDbObjectId> followers;
        // The surface is open only for this statement and closed again before its followers are
        // visited.
        if (const ZrDbObjectPointer<ZrDbSurface> surface(id); surface)
            followers = followersOf(*surface);
        for (const ZrDbObjectId each : followers)
            addBehindFollowers(each, known, order);
        order.push_back(id);
    }

    // Answers who has to follow now.
    static std::set<ZrDbObjectId> followOne(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
        if (!surface || surface->recipe().kind == zr::SurfaceRecipe::None)
            return {};
        const bool hasFollowed = surface->followSources() == Zorv::eOk;
        // Following went well but emptied the recipe: it had been moved away from its sources.
        const bool hasLeft = hasFollowed && surface->recipe().kind == zr::SurfaceRecipe::None;
        // After a failure the recipe is kept as long as all its objects exist, since a later
        // change may make it work again. With one of them gone it is given up.
        if (!hasFollowed && isAnyGone(surface->recipe()))
            endFollowing(*surface);
        if (hasLeft || !hasFollowed)
            zrdbTellLoss(zr::databaseText(hasLeft ? Message::SurfaceWasMoved : Message::SurfaceStaysBehind));
        // Followers are named also when the surface has just left its sources, but not after a
        // failure, when its shape is the old one.
        return hasFollowed ? followersOf(*surface) : std::set<ZrDbObjectId>();
    }
};

const SurfaceFollowing following;

// Runs while the static objects are set up. The extension has to stand above it, so that it is
// made first.
[[maybe_unused]] const bool attached = [] {
    ZrDbSurface::rxInit()->addX(ZrDbFollowerPE::rxInit(), const_cast<SurfaceFollowing*>(&following));
    return true;
}();

} // namespace

// --- Filing ---

static bool wasCutByTools(const ZrDbSurface& surface)
{
    const auto isTool = [](zr::SurfaceTrim::Tool tool) { return tool != zr::SurfaceTrim::Objects; };
    return std::ranges::any_of(surface.recipe().trims, isTool, &zr::SurfaceTrim::tool);
}
static bool isMirroredOrMarked(const ZrDbSurface& surface) // programs of before took marks for guides
{
    return surface.recipe().isMirrored ||
           std::ranges::any_of(surface.recipe().sources, &zr::SurfaceSource::isMark);
}
static bool hasPartLooks(const ZrDbSurface& surface)
{
    return !surface.partLooks().empty();
}
// Ties these field versions to the surfaces for which the test holds. A test must therefore be
// true for each surface that has something of that kind to file.
ZR_FIELDS_OF_SOME(ZrDbSurface, 12, wasCutByTools)
ZR_FIELDS_OF_SOME(ZrDbSurface, 13, isMirroredOrMarked)
ZR_FIELDS_OF_SOME(ZrDbSurface, 15, hasPartLooks)

void ZrDbSurface::dwgOutFields(ZrDbDwgFiler* filer) const
{
    // New fields may be added only at the end and under a higher version, as the filer knows no
    // names, just the order. Those up to version 11 are written without asking, later ones if the
    // filer has them.
    ZrDbShapedEntity::dwgOutFields(filer);
    zr::writeRecipe(*filer, recipe());
    filer->writeBool(data(this).isMoved);
    zr::writeTrims(*filer, recipe());
    filer->writeText(recipe().expression);
    // No number of texts is written: reading takes as many as there are trims, which have to be
    // filed before.
    for (const zr::SurfaceTrim& trim : recipe().trims)
        filer->writeText(trim.expression);
    filer->writeText(recipe().angleExpression);
    zr::writeEnds(*filer, recipe());
    zr::writeChamfers(*filer, recipe());
    zr::writeSides(*filer, recipe());
    zr::writeEdgePlaces(*filer, recipe());
    zr::writeEndPlaces(*filer, recipe());
    filer->writeBool(recipe().isTurnedOver);
    if (filer->hasFields(desc(), 12))
        zr::writeTools(*filer, recipe());
    if (filer->hasFields(desc(), 13))
        filer->writeBool(recipe().isMirrored);
    if (filer->hasFields(desc(), 14))
        zr::writeMoves(*filer, recipe());
    if (filer->hasFields(desc(), 15))
        zr::writeLooks(*filer, partLooks());
}

Status ZrDbSurface::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbShapedEntity::dwgInFields(filer);
    const bool hasRecipe = filer->hasFields(desc(), 2);
    // Version 6 changed something within the recipe itself, so the reader of the recipe is told
    // whether it is there.
    data(this).recipe = hasRecipe ? zr::readRecipe(*filer, filer->hasFields(desc(), 6)) : zr::SurfaceRecipe();
    // Without the fields nothing may be read, or all that follows would be shifted. The condition
    // stands first for that reason, here and for the two flags below.
    data(this).isMoved = hasRecipe && filer->readBool();
    if (filer->hasFields(desc(), 3))
        zr::readTrims(*filer, data(this).recipe);
    if (filer->hasFields(desc(), 4)) {
        data(this).recipe.expression = filer->readText();
        // The trims have to be there by now, since each one takes the next text.
        for (zr::SurfaceTrim& trim : data(this).recipe.trims)
            trim.expression = filer->readText();
    }
    if (filer->hasFields(desc(), 5)) {
        data(this).recipe.angleExpression = filer->readText();
        zr::readEnds(*filer, data(this).recipe);
    }
    if (filer->hasFields(desc(), 7))
        zr::readChamfers(*filer, data(this).recipe);
    if (filer->hasFields(desc(), 8))
        zr::readSides(*filer, data(this).recipe);
    if (filer->hasFields(desc(), 9))
        zr::readEdgePlaces(*filer, data(this).recipe);
    if (filer->hasFields(desc(), 10))
        zr::readEndPlaces(*filer, data(this).recipe);
    data(this).recipe.isTurnedOver = filer->hasFields(desc(), 11) && filer->readBool();
    if (filer->hasFields(desc(), 12))
        zr::readTools(*filer, data(this).recipe);
    data(this).recipe.isMirrored = filer->hasFields(desc(), 13) && filer->readBool();
    if (filer->hasFields(desc(), 14))
        zr::readMoves(*filer, data(this).recipe);
    // Needs the shape, which the base class has read at the start.
    data(this).looks = filer->hasFields(desc(), 15) ? zr::readLooks(*filer, shape()) : zr::PartLooks();
    return filer->filerStatus();
}
