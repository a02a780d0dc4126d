#include "hatch/hatch_maker.h"

#include "application/current_drawing.h"
#include "application/say.h"
#include "boundaries/body_sections.h"
#include "boundaries/boundary_command.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/hatch/filled_area.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "hatch/compared_areas.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "hatch/ZrHatchTALLY.h"
#include "modeler/region.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "notices/succession.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "regeneration/seen_parts.h"
#include "requests/drawing_face.h"
#include "solids/areas.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

std::unique_ptr<ZrDbHatch> newHatch()
{
    auto hatch = std::make_unique<ZrDbHatch>();
    setEntityDefaultProps(hatch.get());
    hatch->setNormal(planeNormal());
    hatch->setElevation(planeElevation());
    return hatch;
}

static bool addOutlinesOfBody(const ZrDbEntity& entity, ZrDbHatch& hatch)
{
    std::vector<TracedLoop> outlines;
    for (zr::CurveNet::Loop& each :
         outlinesOfBody(entity, ZrGeMatrix3d::worldToPlane(hatch.normal()), hatch.elevation()))
        outlines.push_back({std::move(each.curves), {entity.objectId()}});
    std::vector<ZrDbHatchLoop>& loops = hatch.impHatch()->loops;
    const std::size_t known = loops.size(); // the object may bound some of them
    std::ranges::move(hatchLoops(std::move(outlines)), std::back_inserter(loops));
    return loops.size() > known;
}

// Who selects the outline of an area that is hatched already would cut the area out again.
static void dropKnownOutlines(std::vector<ZrDbHatchLoop>& loops, std::ptrdiff_t known)
{
    const auto added = loops.begin() + known;
    const auto isKnown = [&](const ZrDbHatchLoop& loop) {
        return std::any_of(loops.begin(), added, [&](const ZrDbHatchLoop& each) {
            return each.isOutline() && coincide(each, loop);
        });
    };
    loops.erase(std::remove_if(added, loops.end(), isKnown), loops.end());
}

// Of outlines that lie on each other one is enough: the second one would cut the area out again.
static void dropCopies(std::vector<ZrDbHatchLoop>& loops, std::ptrdiff_t known)
{
    std::vector<zr::FlatBox> corners;
    for (const ZrDbHatchLoop& loop : loops) {
        ZrGePoint2d min, max;
        loop.box().getMinMaxPoints(min, max);
        corners.push_back({min, min});
        corners.back().swell(outlineWidth * min.distanceTo(max));
    }
    const zr::BoxTree tree(std::move(corners));
    std::vector<bool> isCopy(loops.size());
    for (std::size_t i = static_cast<std::size_t>(known); i < loops.size(); ++i)
        tree.visit(tree.box(i), [&](std::size_t j) {
            isCopy[i] = isCopy[i] || (j >= static_cast<std::size_t>(known) && j < i && !isCopy[j] &&
                                      coincide(loops[j], loops[i]));
        });
    std::erase_if(loops, [&, i = std::size_t(0)](const ZrDbHatchLoop&) mutable { return isCopy[i++]; });
}

// Those that close: the open door of a cupboard bounds nothing.
static void addOutlinesOfBlock(const ZrDbEntity& reference, ZrDbHatch& hatch)
{
    std::vector<ZrDbHatchLoop> outlines;
    zr::joinIntoLoops({&reference}, hatch.normal(), outlines);
    std::ranges::move(outlines, std::back_inserter(hatch.impHatch()->loops));
}

void addLoopsOf(const ZrDbObjectIdArray& objects, ZrDbHatch& hatch)
{
    const std::ptrdiff_t known = std::ssize(hatch.impHatch()->loops);
    std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
    ZrArray<const ZrDbEntity*> parts; // of loops
    for (const ZrDbObjectId id : objects) {
        open.emplace_back(id);
        const ZrDbEntity* const entity = open.back().object();
        const auto* const curve = ZrDbCurve::cast(entity);
        if (ZrDbBlockReference::cast(entity))
            addOutlinesOfBlock(*entity, hatch);
        else if (entity && (!curve || curve->isClosed()) && !addOutlinesOfBody(*entity, hatch))
            hatch.impHatch()->appendLoop2({entity}, ZrDbHatch::kDefault, true);
        else if (curve && !curve->isClosed())
            parts.append(entity);
    }
    std::vector<ZrDbHatchLoop> closed; // whatever else was selected
    zr::joinIntoLoops(parts, hatch.normal(), closed, getSysVarReal(L"HPGAPTOL"));
    std::ranges::move(closed, std::back_inserter(hatch.impHatch()->loops));
    dropKnownOutlines(hatch.impHatch()->loops, known);
    dropCopies(hatch.impHatch()->loops, known);
}

static bool isFrozen(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
    if (layer && layer->isFrozen())
        sayLine(Message::LayerIsFrozen, layer->getName());
    return !layer || layer->isFrozen();
}

bool finishHatch(ZrDbHatch& hatch, const fb0data& settings, Failure failure)
{
    if (isFrozen(settings.getLayerId()))
        return false;
    ZrBoundaryHatchCmd::setHatchProperties(hatch, settings);
    const Zorv::ErrorStatus status = hatch.evaluateHatch();
    if (status == Zorv::eOk || failure == Failure::Silent)
        return status == Zorv::eOk;
    using Error = ZrHatchTALLY::ErrorType;
    const auto [message, error] = status == Zorv::eHatchTooDense
                                      ? std::pair(Message::HatchTooDense, Error::TooDense)
                                  : isFilled(hatch) ? std::pair(Message::CannotFill, Error::CannotFill)
                                                    : std::pair(Message::CannotHatch, Error::CannotHatch);
    say(message);
    ZrHatchTALLY::logHatchCommandError(error);
    return false;
}

bool isFilled(const ZrDbHatch& hatch)
{
    return hatch.isSolidFill() || hatch.isGradient();
}

constexpr double littleArea = 1e-6; // of an area: rounding

// The share of its size by which the chords of a bent outline may leave it.
static bool isAreaAt(const ZrDbHatch& hatch, ZrGePoint2d inPlane, double share)
{
    ZrGePoint2d min, max;
    if (!hatch.impHatch()->getGeomExtents2d(min, max) || !ZrGeBoundBlock2d(min, max).contains(inPlane))
        return false;
    const auto outlines = hatch.impHatch()->filledOutlines(share);
    return std::ranges::count_if(outlines, [&](const auto& each) { return zr::contains(each, inPlane); }) % 2;
}

bool isHatched(const std::vector<ZrDbHatchLoop>& area, const ZrDbHatch& hatch)
{
    constexpr double share = 1e-5;
    ZrDbHatch own;
    own.impHatch()->loops = loopsBesideOthers(area, hatch.hatchStyle());
    return isAreaAt(hatch, own.impHatch()->middle(), share) &&
           areaInBoth(loopsBesideOthers(hatch.impHatch()->loops, hatch.hatchStyle()), own.impHatch()->loops) >
               (1 - littleArea) * own.impHatch()->area();
}

ZrDbObjectIdArray addLinesOf(const ZrDbHatch& hatch)
{
    ZrDbObjectIdArray lines;
    ZrArray<void*> made;
    hatch.explode(made);
    for (void* const each : made) {
        auto* const line = static_cast<ZrDbEntity*>(each);
        if (apndrZrDbEntity(line) == Zorv::eOk)
            lines.append(line->objectId());
    }
    return lines;
}

void placeInOrder(const ZrDbObjectIdArray& made, ZrDbObjectIdArray boundary, int order)
{
    const auto place = static_cast<DrawOrderPlace>(order);
    zredDrawOrderInherit(ZrDrawOrderSortIdArray(boundary, place == DrawOrderPlace::Above), made, place);
}

// One object if it can be, else one for each curve.
static std::vector<std::unique_ptr<ZrDbEntity>> outlineOf(const ZrDbHatch& hatch, int loop)
{
    std::vector<std::unique_ptr<ZrDbEntity>> outline;
    int type = 0;
    ZrArray<ZrGePoint2d> corners;
    ZrArray<double> bulges;
    if (hatch.getLoopAt(loop, type, corners, bulges) == Zorv::eOk) {
        auto made = std::make_unique<ZrDbPolyline>();
        made->setNormal(hatch.normal());
        made->setElevation(hatch.elevation());
        for (int i = 0; i < corners.length(); ++i)
            made->addVertexAt(made->numVerts(), corners[i], bulges[i]);
        made->setClosed(true);
        outline.push_back(std::move(made));
        return outline;
    }
    for (const auto& curve : hatch.loopCurvesAt(loop)) {
        std::unique_ptr<ZrDbEntity> made = entityOf(*curve);
        if (made->transformBy(hatch.impHatch()->toWorld()) == Zorv::eOk)
            outline.push_back(std::move(made));
    }
    return outline;
}

static void add(std::unique_ptr<ZrDbEntity> made, ZrDbObjectIdArray& added)
{
    setEntityDefaultProps(made.get());
    ZrDbEntity* const entity = made.release();
    if (apndrZrDbEntity(entity) == Zorv::eOk)
        added.append(entity->objectId());
}

std::vector<ZrDbObjectIdArray> addOutlinesOf(ZrDbObjectId id)
{
    std::vector<ZrDbObjectIdArray> added;
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    for (int i = 0; hatch && i < hatch->numLoops(); ++i) {
        added.emplace_back();
        for (std::unique_ptr<ZrDbEntity>& each : outlineOf(*hatch, i))
            add(std::move(each), added.back());
    }
    return added;
}

static void combine(std::unique_ptr<ZrDbRegion>& whole, ZrDb::BoolOperType how,
                    std::unique_ptr<ZrDbRegion> other)
{
    if (!whole && how == ZrDb::kBoolUnite)
        whole = std::move(other);
    else if (whole && other)
        whole->booleanOper(how, other.get());
}

// All at once: hundreds would take minutes one after the other.
static void combineAll(std::unique_ptr<ZrDbRegion>& whole, ZrDb::BoolOperType how,
                       std::vector<std::unique_ptr<ZrDbRegion>> others)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    std::vector<zr::SharedShape> shapes;
    for (const std::unique_ptr<ZrDbRegion>& each : others)
        if (each)
            shapes.push_back(each->shape());
    if (whole && kernel && shapes.size() > 1) {
        const bool unites = how == ZrDb::kBoolUnite;
        if (unites)
            shapes.insert(shapes.begin(), whole->shape());
        const zr::ShapeResult all = unites ? kernel->united(shapes) : kernel->leftOf(whole->shape(), shapes);
        if (all.status == Zorv::eOk && whole->setShape(all.shape) == Zorv::eOk)
            return;
    }
    for (std::unique_ptr<ZrDbRegion>& each : others)
        combine(whole, how, std::move(each));
}

// What one of them alone surrounds.
static void uniteBesideEachOther(std::unique_ptr<ZrDbRegion>& whole, std::unique_ptr<ZrDbRegion> other)
{
    std::unique_ptr<ZrDbRegion> shared(whole ? static_cast<ZrDbRegion*>(whole->clone()) : nullptr);
    if (shared && other)
        combine(shared, ZrDb::kBoolIntersect,
                std::unique_ptr<ZrDbRegion>(static_cast<ZrDbRegion*>(other->clone())));
    combine(whole, ZrDb::kBoolUnite, std::move(other));
    combine(whole, ZrDb::kBoolSubtract, std::move(shared));
}

static std::unique_ptr<ZrDbRegion> regionWithin(const std::vector<std::unique_ptr<ZrDbEntity>>& outline)
{
    std::vector<const ZrDbEntity*> curves;
    for (const std::unique_ptr<ZrDbEntity>& each : outline)
        curves.push_back(each.get());
    return areaWithin(curves);
}

// Where it touches itself, it is several rings, beside each other or one within the other.
static std::unique_ptr<ZrDbRegion> regionOf(const ZrDbHatch& hatch, const ZrDbHatchLoop* loop)
{
    const int index = static_cast<int>(loop - hatch.impHatch()->loops.data());
    if (std::unique_ptr<ZrDbRegion> simple = regionWithin(outlineOf(hatch, index)))
        return simple;
    const double width = outlineWidth * sizeOf({{*loop}, {}});
    std::unique_ptr<ZrDbRegion> whole;
    std::vector<std::unique_ptr<ZrDbEntity>> open;
    std::vector<ZrGePoint2d> starts;
    for (const auto& curve : hatch.loopCurvesAt(index)) {
        starts.push_back(curve->startPoint());
        open.push_back(entityOf(*curve));
        if (open.back()->transformBy(hatch.impHatch()->toWorld()) != Zorv::eOk)
            return nullptr;
        const auto start = std::ranges::find_if(
            starts, [&, end = curve->endPoint()](ZrGePoint2d each) { return each.distanceTo(end) <= width; });
        if (start == starts.end())
            continue;
        std::vector<std::unique_ptr<ZrDbEntity>> ring;
        std::move(open.begin() + (start - starts.begin()), open.end(), std::back_inserter(ring));
        open.resize(open.size() - ring.size());
        starts.erase(start, starts.end());
        uniteBesideEachOther(whole, regionWithin(ring));
    }
    return whole;
}

std::unique_ptr<ZrDbRegion> filledRegionOf(const ZrDbHatch& hatch)
{
    std::unique_ptr<ZrDbRegion> whole;
    std::vector<ZrDbImpHatch::Shown> shown = hatch.impHatch()->shownLoops();
    if (FilledArea(shown).findMeetings()) {
        std::ranges::stable_partition(shown, std::logical_not(), &ZrDbImpHatch::Shown::cuts);
        for (const auto& [loop, cuts] : shown)
            if (cuts)
                combine(whole, ZrDb::kBoolSubtract, regionOf(hatch, loop));
            else
                uniteBesideEachOther(whole, regionOf(hatch, loop));
        return whole;
    }
    std::vector<std::unique_ptr<ZrDbRegion>> parts;
    for (const ZrDbImpHatch::Region& part : hatch.impHatch()->regions()) {
        std::vector<std::unique_ptr<ZrDbRegion>> holes;
        for (const ZrDbHatchLoop* const each : part.holes)
            holes.push_back(regionOf(hatch, each));
        std::unique_ptr<ZrDbRegion> filled = regionOf(hatch, part.outer);
        combineAll(filled, ZrDb::kBoolSubtract, std::move(holes));
        if (whole)
            parts.push_back(std::move(filled));
        else
            whole = std::move(filled);
    }
    combineAll(whole, ZrDb::kBoolUnite, std::move(parts));
    return whole;
}

// Empty: nothing is left. None: that can't be worked out.
static std::optional<std::vector<ZrDbHatchLoop>> leftOf(const std::vector<ZrDbHatchLoop>& area,
                                                        const std::vector<ZrDbHatchLoop>& taken)
{
    const auto regionWithin = [](std::vector<ZrDbHatchLoop> loops) {
        std::erase_if(loops, &ZrDbHatchLoop::isRoundText);
        ZrDbHatch hatch;
        hatch.impHatch()->loops = std::move(loops);
        return filledRegionOf(hatch);
    };
    const std::unique_ptr<ZrDbRegion> left = regionWithin(area), other = regionWithin(taken);
    std::vector<ZrDbHatchLoop> loops;
    if (!left || !other || left->booleanOper(ZrDb::kBoolSubtract, other.get()) != Zorv::eOk ||
        zr::joinIntoLoops({left.get()}, ZrGeVector3d::kZAxis, loops) != Zorv::eOk)
        return {};
    for (ZrDbHatchLoop& loop : loops) {
        loop.sources = {};
        boundByThoseAlong(loop, area);
        boundByThoseAlong(loop, taken);
    }
    std::ranges::copy_if(area, std::back_inserter(loops), [&](const ZrDbHatchLoop& text) {
        return text.isRoundText() && std::ranges::none_of(taken, [&](const ZrDbHatchLoop& other) {
                   return other.isRoundText() && other.sources == text.sources;
               });
    });
    return loops;
}

// What an added area leaves of others: where both lie, they would cancel each other out.
static std::optional<std::vector<ZrDbHatchLoop>> areasBeside(const std::vector<ZrDbHatchLoop>& added,
                                                             std::vector<ZrDbHatchLoop> areas)
{
    std::vector<zr::FlatBox> boxes;
    std::ranges::transform(added, std::back_inserter(boxes), boxOf);
    ZrDbHatch hatch;
    hatch.impHatch()->loops = std::move(areas);
    std::vector<ZrDbHatchLoop> left;
    for (ZrDbImpHatch::Part& part : hatch.impHatch()->parts()) {
        const zr::FlatBox box = boxOf(part.loops.front()); // of its outline
        std::vector<ZrDbHatchLoop> near;                   // the others surround nothing of it
        for (std::size_t i = 0; i < added.size(); ++i)
            if (boxes[i].meets(box))
                near.push_back(added[i]);
        const double own = near.empty() ? 0 : filledArea(part.loops),
                     shared = near.empty() ? 0 : areaInBoth(part.loops, near);
        if (shared > littleArea * own) {
            if (shared > (1 - littleArea) * own)
                continue;
            std::optional<std::vector<ZrDbHatchLoop>> rest = leftOf(part.loops, near);
            if (!rest)
                return {};
            part.loops = loopsBesideOthers(std::move(*rest), ZrDbHatch::kNormal); // also within a hole
        }
        std::ranges::move(part.loops, std::back_inserter(left));
    }
    return left;
}

bool addArea(const std::vector<ZrDbHatchLoop>& area, ZrDbHatch& hatch)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    std::vector<ZrDbHatchLoop> added = loopsBesideOthers(area, hatch.hatchStyle());
    std::optional<std::vector<ZrDbHatchLoop>> others =
        areasBeside(added, loopsBesideOthers(data.loops, hatch.hatchStyle()));
    if (!others)
        return false;
    data.loops = std::move(*others);
    std::ranges::move(added, std::back_inserter(data.loops));
    return true;
}

std::vector<ZrDbObjectIdArray> addRegionOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    std::unique_ptr<ZrDbRegion> filled = filledRegionOf(*hatch);
    std::vector<ZrDbObjectIdArray> added;
    if (filled && !filled->isNull())
        add(std::move(filled), added.emplace_back());
    return added;
}

void followOutlines(ZrDbObjectId id, const std::vector<ZrDbObjectIdArray>& outlines)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch)
        return;
    hatch->setAssociative(true);
    while (hatch->numLoops() > 0)
        hatch->removeLoopAt(hatch->numLoops() - 1);
    for (const ZrDbObjectIdArray& outline : outlines)
        hatch->appendLoop(ZrDbHatch::kExternal, outline);
    hatch->impHatch()->seedPoints.clear(); // else it would end at what has bounded it there until now
    hatch->evaluateHatch();
}

ZrDbObjectIdArray separateHatch(ZrDbObjectId id)
{
    ZrDbObjectIdArray hatches{id};
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->assertWriteEnabled() != Zorv::eOk) // undo brings the whole one back
        return hatches;
    std::vector<ZrDbImpHatch::Part> parts = hatch->impHatch()->parts();
    const auto take = [](ZrDbHatch& owner, ZrDbImpHatch::Part& part) {
        owner.impHatch()->loops = std::move(part.loops);
        owner.impHatch()->seedPoints = std::move(part.seedPoints);
        owner.evaluateHatch();
    };
    if (parts.size() > 1) { // of thousands each copy would begin with all areas
        hatch->impHatch()->loops.clear();
        hatch->impHatch()->seedPoints.clear();
    }
    for (std::size_t i = 1; i < parts.size(); ++i) {
        auto* const other = static_cast<ZrDbHatch*>(hatch->clone());
        take(*other, parts[i]);
        if (apndrZrDbEntity(other) == Zorv::eOk)
            hatches.append(other->objectId());
    }
    if (parts.size() > 1)
        take(*hatch, parts[0]);
    return hatches;
}

void explodeHatch(ZrDbObjectId id)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || isFilled(*hatch))
        return;
    const ZrDbObjectIdArray lines = addLinesOf(*hatch);
    if (lines.isEmpty())
        return; // its pattern is too wide: nothing would be left
    hatch.close();
    if (delent(id))
        succeed(id, lines);
}

static void keepOriginOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch)
        return;
    const ZrGePoint2d inPlane = hatch->originPoint();
    ZrGePoint3d origin = hatch->impHatch()->toWorld() * ZrGePoint3d(inPlane.x, inPlane.y, 0);
    zrdbWcs2Ucs(origin);
    curDwg->setHpOrigin({origin.x, origin.y});
}

static void makeAnnotative(ZrDbHatch& hatch, const std::vector<ZrDbObjectId>& scales)
{
    ZrDbAnnotativeObjectPE::of(&hatch)->setAnnotative(&hatch, true);
    for (const ZrDbObjectId id : scales)
        if (const std::unique_ptr<ZrDbAnnotationScale> scale = zrdbAnnotationScaleOf(id))
            ZrDbObjectContextPE::getObjectContextPE(&hatch)->addContext(&hatch, scale->collectionName(),
                                                                        scale.get());
}

void tellOfThoseLeftOut(const ZrDbObjectIdArray& selected, const ZrDbHatch& hatch)
{
    int bodies = 0, others = 0; // the edges of most bodies lie above each other, or there are none
    for (const ZrDbObjectId id : selected) {
        const auto isA = [&kind = *id.objectClass()](const ZrRxClass* family) {
            return kind.isDerivedFrom(family);
        };
        if (std::ranges::any_of(hatch.impHatch()->loops,
                                [=](const ZrDbHatchLoop& loop) { return loop.sources.contains(id); }))
            continue;
        bodies += isA(ZrDb3dSolid::desc()) || isA(ZrDbSurface::desc());
        others += isA(ZrDbCurve::desc()) || isA(ZrDbRegion::desc());
    }
    if (bodies > 0)
        sayLoss(Message::BodiesBoundNothing, bodies);
    if (others > 0)
        sayLoss(Message::SelectedBoundNothing, others);
}

void settleHatch(ZrDbObjectId id, const fb0data& settings, const ZrDbPolyline* outline)
{
    ZrDbObjectIdArray boundary;
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch)
        hatch->getAssocObjIds(boundary);
    std::vector<ZrDbObjectIdArray> outlines;
    if (settings.retainBoundaries && outline)
        add(std::unique_ptr<ZrDbEntity>(static_cast<ZrDbEntity*>(outline->clone())), outlines.emplace_back());
    else if (settings.retainBoundaries)
        outlines = getSysVarInt(L"HPBOUND") ? addOutlinesOf(id) : addRegionOf(id);
    if (settings.associative && !outlines.empty())
        followOutlines(id, outlines);
    const ZrDbObjectIdArray hatches = getSysVarInt(L"HPSEPARATE") ? separateHatch(id) : ZrDbObjectIdArray{id};
    for (const ZrDbObjectId each : hatches) {
        zrdbWatchBoundary(each);
        if (const ZrDbObjectPointer<ZrDbHatch> hatch(each, ZrDb::kForWrite); hatch && settings.isAnnotative)
            makeAnnotative(*hatch, settings.scales);
    }
    if (settings.keepsOrigin)
        keepOriginOf(id);
    if (!outlines.empty())
        boundary = {};
    for (const ZrDbObjectIdArray& each : outlines)
        boundary.append(each);
    placeInOrder(hatches, boundary, settings.drawOrder);
    if (!ZrHatchPatternAcquisition::keepsHatch(settings.pattern.name))
        for (const ZrDbObjectId each : hatches)
            explodeHatch(each);
}
