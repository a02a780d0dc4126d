#include "transform/out_of_sight.h"

#include <cmath>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbViewport.h"
#include "geometry/box_tree.h"
#include "selected/SSet.h"
#include "transform/message_names.h"
#include "viewports/layout_viewports.h"
#include "window/view_extents.h"

static bool mayBeSeen(ZrDbObjectId id, const ZrGeMatrix3d& change)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents extents;
    if (!entity || entity->getGeomExtents(extents) != Zorv::eOk)
        return true; // who knows
    extents.transformBy(change);
    const std::optional<DisplayRect> box = boxInView(extents);
    return !box || isInWindow(*box);
}

void tellIfOutOfSight(const SSet& objects, const ZrGeMatrix3d& toCopies)
{
    if (!muttering() || objects.is_empty())
        return;
    for (const ent_id& each : objects)
        if (mayBeSeen(each.entity, toCopies))
            return;
    say(Message::OutOfSight);
}

void tellIfOutOfSight(ZrDbObjectId placed)
{
    if (muttering() && !mayBeSeen(placed, {}))
        say(Message::OutOfSight);
}

static bool isMostOfModel(const SSet& objects)
{
    int others = -objects.count();
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub() && others < objects.count();
         walk.nextStub())
        ++others;
    return others < objects.count();
}

static bool hasShown(const ZrDbViewport& view, const SSet& moved, const ZrGeVector3d& way)
{
    const ZrGeMatrix3d onSheet = zr::fromModel(view) * ZrGeMatrix3d::translation(-way);
    const ZrGePoint3d middle = view.centerPoint();
    const zr::FlatBox frame{{middle.x - view.width() / 2, middle.y - view.height() / 2},
                            {middle.x + view.width() / 2, middle.y + view.height() / 2}};
    for (const ent_id& each : moved) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        ZrDbExtents box;
        if (!entity || entity->getGeomExtents(box) != Zorv::eOk)
            continue;
        box.transformBy(onSheet);
        if (frame.meets({{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}}))
            return true;
    }
    return false;
}

// Of viewports in which nothing of it stands any more where it stood.
static int countViewsThatLose(const SSet& moved, const ZrGeVector3d& way)
{
    int count = 0;
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(blocks->idAt(i));
        ZrDbQuickSpaceIterator walk;
        if (!sheet || !sheet->isLayout() || sheet->objectId() == curDwg->modelSpaceId() ||
            !walk.setSpace(sheet->objectId()))
            continue;
        for (; walk.currentStub(); walk.nextStub()) {
            const auto* const view = ZrDbViewport::cast(walk.impEntity());
            if (!view || isSheetItself(view) || view->perspectiveEnabled())
                continue;
            const ZrGeVector3d shift = zr::fromModel(*view) * way;
            const bool hasLeft = std::abs(shift.x) > view->width() || std::abs(shift.y) > view->height();
            count += hasLeft && hasShown(*view, moved, way);
        }
    }
    return count;
}

void tellOfViewsLeftBehind(const SSet& moved, const ZrGeVector3d& way)
{
    if (!muttering() || !isTileModeOn() || !isMostOfModel(moved))
        return;
    if (const int count = countViewsThatLose(moved, way))
        say(Message::ViewsStayBehind, count, 0 - way.x, 0 - way.y);
}

void tellIfDrawnOutOfSight(ZrDbObjectId drawn)
{
    struct Told {
        bool isTold = false;
    };
    bool& isTold = GetDocGlobals()->part<Told>().isTold;
    const bool isSeen = mayBeSeen(drawn, {});
    if (!isSeen && !isTold && muttering())
        say(Message::OutOfSight);
    isTold = !isSeen;
}
