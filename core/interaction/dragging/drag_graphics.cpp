// What a drag shows: the dragged objects as they will look, over the drawing for a moment.
#include <algorithm>
#include <chrono>
#include <cmath>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "dragging/dragger.h"
#include "dragging/private/drag_state.h"
#include "dragging/private/input_watch.h"
#include "dragging/private/ZrEdDraggerImp.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStyleManager.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "runtime/ZrRxClass.h"
#include "selected/SSet.h"
#include "spaceviews/ShadedCopies.h"
#include "undo/undo_scope.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using namespace DragStatus;

namespace
{
constexpr std::chrono::milliseconds longTime{20}; // for a picture that follows the pointer

// The viewports that show the space in which the user works.
std::vector<ZrViewport*> viewportsOnScreen()
{
    std::vector<ZrViewport*> viewports = generationViewports();
    const bool isOnSheet = workingInPaperSpace();
    std::erase_if(viewports, [=](const ZrViewport* each) {
        return !each->display() || !each->isOnScreen() || each->isPaperspace() != isOnSheet;
    });
    return viewports;
}

// Else things change their shape as they move.
bool isSeenInParallel()
{
    return std::ranges::none_of(viewportsOnScreen(),
                                [](const ZrViewport* each) { return each->projection().isPerspective(); });
}

bool boxOfEntity(ZrDbObjectId id, ZrDbExtents& box)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    return entity && entity->getGeomExtents(box) == Zorv::eOk;
}

bool isHidden(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    return layer && (layer->isOff() || layer->isFrozen());
}

// Their picture is edges and faces; to turn each of them takes the modeller long.
bool areBodies(const SSet& objects)
{
    for (const ent_id& each : objects) {
        const ZrRxClass* const kind = each.entity.objectClass();
        if (!kind || !(kind->isDerivedFrom(ZrDb3dSolid::desc()) || kind->isDerivedFrom(ZrDbSurface::desc())))
            return false;
    }
    return true;
}

void drawOriginals(const SSet& objects, ZrGiContextImp& context)
{
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity && !isHidden(*entity))
            context.draw(&*entity);
}

// What a viewport's picture does when the objects in it do that (world). None: it isn't the same for those in
// front and those behind.
std::optional<ZrGeMatrix2d> mapInView(const ZrViewport& viewport, const ZrGeMatrix3d& way)
{
    constexpr double tolerance = 0.5; // pixels
    const ViewScale& scale = viewport.scale();
    const DisplayRect& seen = scale.window;
    const ZrGePoint3d places[] = {{seen.xMin, seen.yMin, 0},
                                  {seen.xMax, seen.yMin, 0},
                                  {seen.xMin, seen.yMax, 0},
                                  {seen.xMin, seen.yMin, seen.width()}};
    ZrGePoint2d from[4], to[4]; // in units of the kept picture
    for (int i = 0; i < 4; ++i) {
        const auto unit = [&](const ZrGePoint3d& p) {
            return ZrGePoint2d((p.x - scale.sheet.xMin) * scale.unitsPerDisplay,
                               (p.y - scale.sheet.yMin) * scale.unitsPerDisplay);
        };
        from[i] = unit(places[i]);
        to[i] = unit(viewport.cvwtd(way * viewport.cvdtw(places[i])));
    }
    if ((to[3] - to[0]).length() > tolerance * scale.displayPerPixel * scale.unitsPerDisplay)
        return {};
    return ZrGeMatrix2d::alignCoordSys(from[0], from[1] - from[0], from[2] - from[0], to[0], to[1] - to[0],
                                       to[2] - to[0]);
}
} // namespace

void ZrDragger::dragclr()
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    if (std::exchange(level().showsOwnGraphics, false))
        for (const ZrViewport* each : viewportsOnScreen())
            display->RemoveDragGraphics(each->index());
    display->RemoveGraphics(kDragMode);
    if (level().styles)
        level().styles->clearPreviewGraphics();
}

// The whole picture of one sample.
void ZrDragger::drugdraw(ZrEdDragger* dragger)
{
    rgbrk = 0;
    if (level().styles)
        level().styles->beginDrawLoop();
    const bool movesPicture = drugmove(); // that of the originals, as they look before
    showLinesOfOriginals(*dragger);
    if (movesPicture)
        return handleMainFrameMoved();
    dragclr();
    const ZrRegenStyleEnabler looksOfViewports;
    if (level().draw)
        level().draw->docallback();
    else if (level().set)
        drawSet(dragger);
    else if (level().entity)
        drawItem(dragger, {}, 0);
    if (level().styles)
        level().styles->endDrawLoop();
    rgbrk = 0;
}

// Once for each drag set.
void ZrDragger::showLinesOfOriginals(const ZrEdDragger& dragger)
{
    if (level().inWireframe || !level().set || m->flags & DragFlag::OriginalsStay ||
        dragger.dragStyle().styleTypeForOriginal() != ZrEdDragStyle::Normal || !hasViewport(true))
        return;
    std::vector<ZrDbObjectId> originals;
    for (const ent_id& each : *level().set)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity && entity->hideMeForDragging())
            originals.push_back(each.entity);
    level().inWireframe = std::make_unique<WireframeEntities>(std::move(originals));
}

void ZrDragger::drawSet(ZrEdDragger* dragger)
{
    const auto start = std::chrono::steady_clock::now();
    ZrDbEntity* const before = level().entity;
    int index = 0;
    for (const ent_id& each : *level().set) {
        ZrDbEntity* clone = nullptr;
        {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            if (!entity || makeClone(*entity, clone, index) != Zorv::eOk) {
                DragNotice::beginProcessItem(dragger, index);
                DragNotice::endProcessItem(dragger, index++, NoDrag);
                continue;
            }
        }
        level().entity = clone;
        drawItem(dragger, each.entity, index++);
        stopForInput();
        if (rgbrk)
            break; // the next sample shows the rest
    }
    level().entity = before;
    level().takesLong = level().takesLong || rgbrk || std::chrono::steady_clock::now() - start > longTime;
}

void ZrDragger::drawItem(ZrEdDragger* dragger, ZrDbObjectId original, int index)
{
    level().original = original;
    DragNotice::beginProcessItem(dragger, index);
    if (updateEntity(dragger, index))
        dragger->callback()->drawEntity(dragger, level().entity, index);
    DragNotice::endProcessItem(dragger, index, rgbrk ? BrokenOff : Normal);
    level().original = {};
}

// False: the entity can't follow this input, so it isn't drawn.
bool ZrDragger::updateEntity(ZrEdDragger* dragger, int index)
{
    const WithoutUndo noChangeOfTheDrawing;
    dragging = 2;
    m->status = dragger->callback()->updateEntity(dragger, level().entity, index);
    dragging = 1;
    if (m->status == NoChange && !dragret)
        m->status = Normal;
    rgbrk = m->status == NoCallback || m->status == Cancelled;
    return !rgbrk;
}

bool ZrDragger::subDrawEntity(ZrDbEntity* entity, int, bool)
{
    if (rgbrk || !entity || isHidden(*entity))
        return !rgbrk;
    if (entity->layerId().isNull()) // it is new, and looks as it will be drawn
        entity->setDatabaseDefaults(curDwg);
    const GenerationListScope seen(viewportsOnScreen());
    if (level().styles)
        level().styles->drawPreviewEntity(level().original, *entity);
    updateDynamicDimension(level().original);
    return !rgbrk;
}

Zorv::ErrorStatus ZrDragger::subCloneEntity(const ZrDbEntity* entity, ZrDbEntity*& clone, int index)
{
    clone = nullptr;
    if (!entity || !level().dragger || !level().dragger->callback())
        return Zorv::eBadArgument;
    if (entity->objectId().isNull())
        return Zorv::eNoDatabase;
    return ZrDbEntity::cast(entity)->cloneMeForDragging() ? makeClone(*entity, clone, index)
                                                          : Zorv::eNotApplicable;
}

// Members of a drag set are copied whether they want it or not: a change of the original, made without undo,
// would stay when the user gives up.
Zorv::ErrorStatus ZrDragger::makeClone(const ZrDbEntity& entity, ZrDbEntity*& clone, int index)
{
    const ZrEdDragger* const dragger = level().dragger;
    std::unique_ptr<ZrDbEntity> made(dragger->callback()->cloneEntity(dragger, &entity, index));
    if (!made)
        return Zorv::eNoViewport; // callers know it as: no copy was made
    clone = made.get();
    level().clones[entity.objectId()] = std::move(made);
    return Zorv::eOk;
}

ZrDbEntity* ZrDragger::copyOf(const ZrDbObjectId& original) const
{
    const auto found = level().clones.find(original);
    return found == level().clones.end() ? nullptr : found->second.get();
}

Zorv::ErrorStatus ZrDragger::setEntityDragStyle(ZrDbObjectId entity, const ZrEdDragStyle& style)
{
    if (level().styles)
        level().styles->setEntityDragStyle(entity, style);
    return Zorv::eOk;
}

void ZrDragger::tellObjects(int status)
{
    if (m->flags & DragFlag::Silent || !level().set)
        return;
    for (const ent_id& each : *level().set)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity)
            entity->dragStatus(static_cast<ZrDb::DragStat>(status));
}

// Objects that only move

void ZrDragger::setDrugmoveOffset(const ZrGeVector3d* offset)
{
    level().place = offset
                        ? std::optional(ZrGeMatrix3d::translation(inWorld(LocalVector::ofNumbers(*offset))))
                        : std::nullopt;
}

void ZrDragger::setDrugmovePlace(const ZrGeMatrix3d* place)
{
    level().place = place ? std::optional(*place) : std::nullopt;
}

void ZrDragger::drawEachObject()
{
    level().drawsEach = true;
}

void ZrDragger::drawCopy(ZrDbObjectId original, ZrDbEntity* copy, int index)
{
    if (!level().dragger || !level().styles)
        return;
    const ZrRegenStyleEnabler looksOfViewports;
    level().styles->beginDrawLoop();
    level().original = original;
    level().dragger->callback()->drawEntity(level().dragger, copy, index);
    level().original = {};
    level().styles->endDrawLoop();
}

void ZrDragger::refresh()
{
    handleMainFrameMoved();
    if (!level().showsOwnGraphics)
        return;
    dragclr(); // the objects may have new graphics by now
    drugmove();
}

// What the drawing shows of them, or what the callback has drawn once, is shown at another place: a million
// of them follow as fast as one.
bool ZrDragger::drugmove()
{
    Level& now = level();
    if (now.drawsEach || !now.place || !(now.set || now.draw) || !now.styles ||
        !now.styles->showsPlainCopies())
        return false;
    const bool isTurned = !now.draw && *now.place != ZrGeMatrix3d::translation(now.place->translation());
    const bool isParallel = isSeenInParallel();
    if (!isParallel || isTurned) {
        if (!now.draw && drawTurned())
            return true;
        if (!isParallel || !now.takesLong) // few are drawn as exactly as they will be
            return false;
    }
    if (!now.showsOwnGraphics || !followPlace()) {
        dragclr();
        now.showsOwnGraphics = true;
        now.drawnAt = now.draw ? *now.place : ZrGeMatrix3d();
        now.draw ? drawOnce() : copyOriginals();
        if (!followPlace() && isTurned)
            return false;
    }
    now.styles->endDrawLoop();
    return true;
}

// Faces and lines are gathered once, and painted wherever they go. False: a viewport shows more than these.
bool ZrDragger::drawTurned()
{
    constexpr std::int64_t ofDrag = 2; // belongs to no object
    const std::vector<ZrViewport*> viewports = viewportsOnScreen();
    const bool showsAll =
        std::ranges::all_of(viewports, [](const ZrViewport* each) { return fillsFaces(*each); });
    if (viewports.empty() || !(showsAll || areBodies(*level().set)))
        return false;
    Level& now = level();
    dragclr();
    if (now.turned.size() != viewports.size()) {
        now.turned.clear();
        for (ZrViewport* const each : viewports)
            now.turned.emplace_back(*each, kDragMode,
                                    [&](ZrGiContextImp& context) { drawOriginals(*now.set, context); });
    }
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.OpenSegment(ofDrag, kDragMode, 0, 1, SegmentHints::Entity);
    for (MovedCopies& each : now.turned)
        each.show(*now.place);
    display.CloseSegment(kDragMode);
    now.styles->endDrawLoop();
    return true;
}

// False: the graphics have to be drawn anew for that place.
bool ZrDragger::followPlace()
{
    constexpr double mostGrowth = 4; // then curves would show their corners
    const ZrGeMatrix3d way = *level().place * level().drawnAt.inverse();
    if (way == ZrGeMatrix3d::translation(way.translation())) {
        offsetDrugmoveVector(way.translation());
        return true;
    }
    return level().takesLong && way.scale() < mostGrowth &&
           std::ranges::all_of(viewportsOnScreen(), [&](const ZrViewport* viewport) {
               const std::optional<ZrGeMatrix2d> seen = mapInView(*viewport, way);
               return seen && ZrDisplay::curDisplay()->ShowDragListMapped(viewport->index(), *seen);
           });
}

// Those of objects are no part of them in the drawing, but of one picture that its viewport keeps.
void ZrDragger::copyFaces()
{
    constexpr std::int64_t ofDrag = 2; // belongs to no object
    std::vector<ZrViewport*> withFaces = viewportsOnScreen();
    std::erase_if(withFaces, [](const ZrViewport* each) { return !hidesLines(*each); });
    ZrDbExtents box;
    for (const ent_id& each : withFaces.empty() ? SSet() : *level().set)
        if (ZrDbExtents own; boxOfEntity(each.entity, own))
            box.grow(own);
    if (!box.isValid())
        return;
    const auto draw = [&](ZrGiContextImp& context) { drawOriginals(*level().set, context); };
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.OpenSegment(ofDrag, kDragMode, 0, 1, SegmentHints::Entity);
    for (ZrViewport* const viewport : withFaces)
        drawFaces(*viewport, kDragMode, box, draw);
    const Vrel::Segment picture = display.CloseSegment(kDragMode);
    if (!picture)
        return;
    display.HideSegment(picture); // only its moved copy is seen
    for (const ZrViewport* const viewport : withFaces)
        display.CopyToDragList(viewport->index(), picture);
}

void ZrDragger::copyOriginals()
{
    copyFaces();
    for (const ZrViewport* viewport : viewportsOnScreen())
        for (const ent_id& each : *level().set)
            if (const auto segment = segmentOf(each.entity))
                ZrDisplay::curDisplay()->CopyToDragList(viewport->index(), segment);
}

void ZrDragger::drawOnce()
{
    constexpr std::int64_t helper = 1; // draws for no object
    const auto start = std::chrono::steady_clock::now();
    const ZrRegenStyleEnabler looksOfViewports;
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.OpenSegment(helper, kDragMode, 0, 1, SegmentHints::Entity);
    level().draw->docallback();
    const Vrel::Segment picture = display.CloseSegment(kDragMode);
    level().takesLong = std::chrono::steady_clock::now() - start > longTime;
    if (!picture)
        return;
    display.HideSegment(picture); // only its moved copy is seen
    for (const ZrViewport* viewport : viewportsOnScreen())
        display.CopyToDragList(viewport->index(), picture);
}

void ZrDragger::offsetDrugmoveVector(const ZrGeVector3d& world)
{
    constexpr double farthest = 1e6; // pixels; nothing that the display keeps comes into sight from there
    for (const ZrViewport* viewport : viewportsOnScreen()) {
        const ZrGeVector3d way = viewport->cvwtdv(world) / viewport->scale().displayPerPixel;
        ZrDisplay& display = *ZrDisplay::curDisplay();
        if (std::abs(way.x) < farthest && std::abs(way.y) < farthest)
            display.ShowDragList(viewport->index(), static_cast<int>(std::lround(way.x)),
                                 static_cast<int>(std::lround(way.y)));
        else
            display.HideDragList(viewport->index());
    }
}

// From a window on a sheet to the sheet itself: what was dragged in the model has no place there.
bool ZrDragger::hasLeftForSheet()
{
    const ZrViewport* const viewport = GetCurVP();
    const short before = level().viewport;
    if (!viewport || !activeHeader())
        return false;
    level().viewport = viewport->windowNumber();
    return before && before != level().viewport && !activeHeader()->tilemode() && viewport->isPaperspace();
}
