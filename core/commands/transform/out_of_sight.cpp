#include "transform/out_of_sight.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewport.h"
#include "geometry/box_tree.h"
#include "regeneration/layer_colours.h"
#include "selected/SSet.h"
#include "selection/selection_update.h"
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

namespace
{

bool isMostOfModel(const SSet& objects)
{
    int others = -objects.count();
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub() && others < objects.count();
         walk.nextStub())
        ++others;
    return others < objects.count();
}

// Viewports on layouts that will show nothing any more of what they do. Who brings a whole site to its
// coordinates, or turns it, finds his sheets empty, or with another street.
class ViewsLeftBehind
{
public:
    ViewsLeftBehind(const SSet& moved, const ZrGeMatrix3d& change) : m_moved(moved), m_change(change)
    {
        if (isMirrored())
            m_room = roomOfAll();
        const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block));
        for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
            const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(blocks->idAt(i));
            ZrDbQuickSpaceIterator walk;
            if (!sheet || !sheet->isLayout() || sheet->objectId() == curDwg->modelSpaceId() ||
                !walk.setSpace(sheet->objectId()))
                continue;
            for (; walk.currentStub(); walk.nextStub())
                if (const auto* const view = ZrDbViewport::cast(walk.impEntity());
                    view && !isSheetItself(view) && !view->perspectiveEnabled()) {
                    add(*view, sheet->getLayoutId());
                    addCut(*view);
                }
        }
    }

    void tell() const
    {
        for (const auto& [way, count] : m_cuts)
            say(way > 0 ? Message::CutsStayBehind : Message::CutsStayBeyond, count, std::abs(way));
        tellOfViews();
    }

private:
    struct View {
        ZrDbObjectId id;
        ZrGePoint3d middle; // of what it shows, in the model
        ZrDbObjectId sheet; // its layout
    };

    void tellOfViews() const
    {
        std::vector<View> behind = m_views;
        std::erase_if(behind, [this](const View& each) { // some have followed a model of another unit
            const ZrDbObjectPointer<ZrDbViewport> view(each.id);
            return !view || (!isMirrored() && !isBeside(*view, m_change * each.middle));
        });
        const auto count = static_cast<int>(behind.size());
        const ZrGeVector3d way = m_change.translation();
        if (count == 0)
            return;
        if (m_change.isEqualTo(ZrGeMatrix3d::translation(way)))
            return say(Message::ViewsStayBehind, count, written(ZrGePoint3d() - way, way.z != 0));
        if (const ZrGePoint3d first = placeNow(behind.front());
            std::ranges::all_of(behind, [&](const View& each) { return placeNow(each).isEqualTo(first); }))
            return say(Message::ViewsStayWhereModelWas, count, written(behind.front()));
        say(Message::ViewsStayWhereTheirsWas, count);
        for (const View& each : behind) {
            const ZrDbObjectPointer<ZrDbViewport> view(each.id);
            const ZrDbObjectPointer<ZrDbLayout> sheet(each.sheet);
            const ZrGePoint3d onSheet = view->centerPoint();
            say(Message::ViewWasElsewhere, sheet->getLayoutName(), onSheet.x, onSheet.y, written(each));
        }
    }

    static ZrString written(const ZrGePoint3d& place, bool withHeight)
    {
        return ZrString::format(L"%.12g,%.12g", place.x, place.y) +
               (withHeight ? ZrString::format(L",%.12g", place.z) : ZrString());
    }

    // Seen from the side, the height counts.
    ZrString written(const View& behind) const
    {
        const ZrDbObjectPointer<ZrDbViewport> view(behind.id);
        return written(placeNow(behind), !view->viewDirection().isParallelTo(ZrGeVector3d::kZAxis));
    }

    ZrGePoint3d placeNow(const View& view) const
    {
        constexpr double fineness = 1e-6; // else a turn leaves 5.7e-14 in place of 0
        ZrGePoint3d place = m_change * view.middle;
        for (int axis = 0; axis < 3; ++axis)
            place[axis] = std::round(place[axis] / fineness) * fineness + 0.0;
        return place;
    }

    void add(const ZrDbViewport& view, ZrDbObjectId sheet)
    {
        const ZrGePoint3d middle = zr::fromModel(view).inverse() * view.centerPoint();
        if (isBeside(view, m_change * middle) ? shows(view)
                                              : isMirrored() && cutsOff(view, m_change * middle))
            m_views.push_back({view.objectId(), middle, sheet});
    }

    void addCut(const ZrDbViewport& view)
    {
        const ZrGeVector3d way = m_change.translation();
        const double towardEye = way.dotProduct(view.viewDirection().normal());
        if ((view.frontClipEnabled() || view.backClipEnabled()) && std::abs(towardEye) > 1e-9 &&
            m_change.isEqualTo(ZrGeMatrix3d::translation(way)) && shows(view))
            ++m_cuts[towardEye];
    }

    bool isMirrored() const { return m_change.det() < 0; }

    // Less than half of what it showed would still be in its frame.
    static bool isBeside(const ZrDbViewport& view, const ZrGePoint3d& place)
    {
        const ZrGeVector3d shift = zr::fromModel(view) * place - view.centerPoint();
        return std::abs(shift.x) > view.width() / 2 || std::abs(shift.y) > view.height() / 2;
    }

    // A symbol on a layer that is off still shows what lies on others.
    static bool isHidden(const ZrDbEntity& entity, const ZrDbViewport& view)
    {
        const LayerLook& layer = layerCache()[layerCache().indexOf(entity.layerId())];
        return layer.isFrozen || view.isLayerFrozenInViewport(entity.layerId()) ||
               (layer.isOff && !ZrDbBlockReference::cast(&entity));
    }

    static zr::FlatBox frameOf(const ZrDbViewport& view)
    {
        const ZrGePoint3d middle = view.centerPoint();
        return {{middle.x - view.width() / 2, middle.y - view.height() / 2},
                {middle.x + view.width() / 2, middle.y + view.height() / 2}};
    }

    static zr::FlatBox onSheet(const ZrDbViewport& view, ZrDbExtents box)
    {
        box.transformBy(zr::fromModel(view));
        return {{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}};
    }

    ZrDbExtents roomOfAll() const // then
    {
        ZrDbExtents room;
        for (const ent_id& each : m_moved) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            ZrDbExtents box;
            if (entity && entity->getGeomExtents(box) == Zorv::eOk)
                room.grow(box);
        }
        room.transformBy(m_change);
        return room;
    }

    template <class Is> bool isAnyInView(const ZrDbViewport& view, const Is& is) const
    {
        for (const ent_id& each : m_moved) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            ZrDbExtents box;
            if (entity && !isHidden(*entity, view) && entity->getGeomExtents(box) == Zorv::eOk && is(box))
                return true;
        }
        return false;
    }

    bool shows(const ZrDbViewport& view) const
    {
        const zr::FlatBox frame = frameOf(view);
        return isAnyInView(view, [&](const ZrDbExtents& box) { return frame.meets(onSheet(view, box)); });
    }

    // Who mirrors a house about a line through it looks for all of it where it was. A view of the same middle
    // would show no more.
    bool cutsOff(const ZrDbViewport& view, const ZrGePoint3d& newMiddle) const
    {
        constexpr double little = 0.02;
        const ZrGeVector3d shift = zr::fromModel(view) * newMiddle - view.centerPoint();
        if (std::hypot(shift.x, shift.y) < little * std::min(view.width(), view.height()))
            return false;
        const zr::FlatBox frame = frameOf(view);
        zr::FlatBox margin = frame;
        margin.swell(little * std::min(view.width(), view.height()));
        if (margin.contains(onSheet(view, m_room)))
            return false;
        return isAnyInView(view, [&](ZrDbExtents box) {
            const bool wasWhole = frame.contains(onSheet(view, box));
            box.transformBy(m_change);
            return wasWhole && !margin.contains(onSheet(view, box));
        });
    }

    const SSet& m_moved;
    const ZrGeMatrix3d m_change;
    ZrDbExtents m_room; // of all that is mirrored, where it comes to lie
    std::vector<View> m_views;
    std::map<double, int> m_cuts; // of views that cut the model, by how far it comes toward the eye
};

[[maybe_unused]] const bool tellsOfViews = objectsAreCarried.follow(
    [](const SSet& objects, const ZrGeMatrix3d& change, std::function<void()>& afterwards) {
        if (muttering() && isTileModeOn() && isMostOfModel(objects))
            afterwards = [views = ViewsLeftBehind(objects, change)] { views.tell(); };
    });

} // namespace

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
