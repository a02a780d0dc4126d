/*
 * Warns the user when objects end up where he can't see them. The free functions test an object's
 * extents against the current view, and for drawing they keep a state per document, so that one
 * warning does for a run of places. ViewsLeftBehind looks after the viewports on layouts: when
 * most of the model is carried, it notes beforehand what they show, then compares that with their
 * present state and says where to point them. It is hooked into objectsAreCarried, which hands
 * over the set, the matrix and a slot for what is to run afterwards.
 */
#include "transform/out_of_sight.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewport.h"
#include "documents/DocumentCommands.h"
#include "geometry/box_tree.h"
#include "regeneration/layer_colours.h"
#include "selected/SSet.h"
#include "selection/selection_update.h"
#include "throat/CCmdThroat.h"
#include "transform/message_names.h"
#include "viewports/layout_viewports.h"
#include "window/view_extents.h"

// Errs toward true: an object that can't be opened, has no extents or has no box in the view
// counts as seen, so there is no false alarm. The change is applied to the extents alone, so a
// place can be tested where no object lies yet.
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

bool isMostOfModel(const SSet& objects, int forEachOther = 1)
{
    const auto isFew = [&](int others) { return others * forEachOther < objects.count(); };
    // Starts below zero because the walk counts the moved objects too: with 60 of 100 moved it
    // ends at 40, and 40 < 60 holds. With forEachOther at 10 that fails, while 91 of 100 pass, as
    // 9 * 10 < 91. The count is right only if the moved objects lie in model space.
    int others = -objects.count();
    ZrDbQuickSpaceIterator walk;
    // Breaks off once there are too many others, so a small selection in a big model costs little:
    // 60 moved objects end the walk after 120.
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub() && isFew(others); walk.nextStub())
        ++others;
    return isFew(others);
}

// Viewports on layouts that will no longer show what they do, or cut a part of it off. Who brings a whole
// site to its coordinates, or turns it, finds his sheets empty, or with another street.
class ViewsLeftBehind
{
public:
    // Must run before the objects move, for it reads where they lie and what the viewports show of
    // them. tell() belongs after the change.
    ViewsLeftBehind(const SSet& moved, const ZrGeMatrix3d& change) : m_moved(moved), m_change(change)
    {
        constexpr int nearlyAll = 10; // who arranges a few parts knows that the rest stays
        // Viewports that keep most of what they show are watched only after a mirroring, or when
        // nearly the whole model goes.
        m_mayCutOff = isMirrored() || isMostOfModel(moved, nearlyAll);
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
        // Only cutsOff() reads the boxes, and it is asked only about such views. Without one, the
        // extents needn't be gathered.
        if (std::ranges::any_of(m_views, &View::isPartlyThere))
            keepBoxes();
    }

    void tell() const
    {
        // One message for each distance, with the number of viewports. A positive key means that
        // the model came toward the eye, a negative one that it went away.
        for (const auto& [way, count] : m_cuts)
            say(way > 0 ? Message::CutsStayBehind : Message::CutsStayBeyond, count, std::abs(way));
        tellOfViews();
    }

private:
    struct View {
        // Ids and not pointers, because tell() opens the viewports again after the change, when
        // some may be gone.
        ZrDbObjectId id;
        ZrGePoint3d middle; // of what it shows, in the model
        ZrDbObjectId sheet; // its layout
        ZrGeMatrix3d fromModel;
        bool isPartlyThere; // what it shows may still be seen in it
    };

    void tellOfViews() const
    {
        // A viewport that was erased or has followed in the meantime drops out here. The rest are
        // split into those that a new middle would help and those that need a greater height too.
        std::vector<View> behind, needingScale;
        for (const View& each : m_views)
            if (const ZrDbObjectPointer<ZrDbViewport> view(each.id); view && isBehind(*view, each))
                (needsScale(*view, each) ? needingScale : behind).push_back(each);
        const auto isLocked = [](const View& each) {
            return ZrDbObjectPointer<ZrDbViewport>(each.id)->isLocked();
        };
        if (const auto locked =
                std::ranges::count_if(behind, isLocked) + std::ranges::count_if(needingScale, isLocked))
            say(Message::LockedViewsStay, static_cast<int>(locked));
        if (!needingScale.empty())
            say(Message::ViewsNeedAnotherScale, static_cast<int>(needingScale.size()));
        for (const View& each : needingScale)
            tellPlace(each, written(each) + ZrString::format(L" %.6g", heightForAll(each)));
        const auto count = static_cast<int>(behind.size());
        const ZrGeVector3d way = m_change.translation();
        if (count == 0)
            return;
        // Writes the way back: a move by 1000,500 gives -1000,-500, with a height only if the move
        // had one. One displacement serves these viewports together, so their places needn't be
        // listed.
        if (isMove())
            return say(Message::ViewsStayBehind, count, written(ZrGePoint3d() - way, way.z != 0));
        // If the views have the same middle, one message with one place will do. The comparison
        // relies on the rounding in placeNow().
        if (const ZrGePoint3d first = placeNow(behind.front());
            std::ranges::all_of(behind, [&](const View& each) { return placeNow(each).isEqualTo(first); }))
            return say(Message::ViewsStayWhereModelWas, count, written(behind.front()));
        say(Message::ViewsStayWhereTheirsWas, count);
        for (const View& each : behind)
            tellPlace(each, written(each));
    }

    static void tellPlace(const View& each, const ZrString& place)
    {
        const ZrDbObjectPointer<ZrDbViewport> view(each.id);
        const ZrDbObjectPointer<ZrDbLayout> sheet(each.sheet);
        const ZrGePoint3d onSheet = view->centerPoint();
        say(Message::ViewWasElsewhere, sheet->getLayoutName(), onSheet.x, onSheet.y, place);
    }

    // Some have followed a model of another unit.
    bool isBehind(const ZrDbViewport& view, const View& before) const
    {
        // Judged by the viewport as it is now: one that has followed has its old subject near the
        // middle again and isn't counted.
        return isBeside(view, m_change * before.middle) || (before.isPartlyThere && cutsOff(view, before));
    }

    bool needsScale(const ZrDbViewport& view, const View& before) const
    {
        constexpr double rounding = 1e-6;
        // Asked only of views that are behind. If the scale is the same and the middle still lies
        // in the middle, pointing the view elsewhere wouldn't help, so it must be the height that
        // is too small.
        return std::abs(m_change.scale() - 1) > rounding || !isElsewhere(view, m_change * before.middle);
    }

    // In the model, of a view that has all in it that was seen.
    double heightForAll(const View& before) const
    {
        const ZrDbObjectPointer<ZrDbViewport> view(before.id);
        const zr::FlatBox frame = frameOf(*view);
        ZrDbExtents seen({frame.min.x, frame.min.y, 0}, {frame.max.x, frame.max.y, 0});
        // Read from right to left: the old frame goes from the sheet into the model, moves with
        // the change, and comes back to the sheet as the viewport looks now.
        seen.transformBy(zr::fromModel(*view) * m_change * before.fromModel.inverse());
        const ZrGeVector3d size = seen.maxPoint() - seen.minPoint();
        // The width is turned into a height by the frame's proportions. A frame of 200 by 100 at
        // scale 0.01 whose model was turned by 90 degrees needs 100 by 200 on the sheet: the
        // greater of 200 and 50, divided by 0.01, is 20000 in the model.
        return std::max(size.y, size.x * view->height() / view->width()) / view->customScale();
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
        // Adding 0.0 turns a negative zero into a plain one, which would otherwise be written as
        // -0.
        for (int axis = 0; axis < 3; ++axis)
            place[axis] = std::round(place[axis] / fineness) * fineness + 0.0;
        return place;
    }

    void add(const ZrDbViewport& view, ZrDbObjectId sheet)
    {
        const ZrGeMatrix3d fromModel = zr::fromModel(view);
        const ZrGePoint3d middle = fromModel.inverse() * view.centerPoint(), newMiddle = m_change * middle;
        const bool isOut = isBeside(view, newMiddle);
        // A view that loses its middle counts if it showed a moved object, another one only if
        // parts may be cut off. In a frame of 200 by 100, a move by 120 sideways on the sheet is
        // out, one by 30 is partly there, and one by 1 is too little to mention.
        if (isOut ? shows(view) : m_mayCutOff && (!isMove() || isElsewhere(view, newMiddle)))
            m_views.push_back({view.objectId(), middle, sheet, fromModel, !isOut});
    }

    void addCut(const ZrDbViewport& view)
    {
        const ZrGeVector3d way = m_change.translation();
        // The part of the move along the line of sight, across which the clipping planes lie. Seen
        // from above, raising the model by 3 gives 3, and a level move gives 0 and is passed over.
        const double towardEye = way.dotProduct(view.viewDirection().normal());
        if ((view.frontClipEnabled() || view.backClipEnabled()) && std::abs(towardEye) > 1e-9 && isMove() &&
            shows(view))
            ++m_cuts[towardEye];
    }

    bool isMirrored() const { return m_change.det() < 0; }
    // Compares the matrix with its own translation alone, so a turn, a mirroring or another scale
    // makes this false.
    bool isMove() const { return m_change.isEqualTo(ZrGeMatrix3d::translation(m_change.translation())); }

    // Less than half of what it showed would still be in its frame.
    static bool isBeside(const ZrDbViewport& view, const ZrGePoint3d& place)
    {
        const ZrGeVector3d shift = zr::fromModel(view) * place - view.centerPoint();
        return std::abs(shift.x) > view.width() / 2 || std::abs(shift.y) > view.height() / 2;
    }

    static double little(const ZrDbViewport& view) // on the sheet, so that nobody misses it
    {
        return 0.02 * std::min(view.width(), view.height());
    }

    static bool isElsewhere(const ZrDbViewport& view, const ZrGePoint3d& place)
    {
        const ZrGeVector3d shift = zr::fromModel(view) * place - view.centerPoint();
        return std::hypot(shift.x, shift.y) >= little(view);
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

    // Takes the box by value, so the caller's own stays in model coordinates.
    static zr::FlatBox onSheet(const ZrGeMatrix3d& fromModel, ZrDbExtents box)
    {
        box.transformBy(fromModel);
        return {{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}};
    }

    void keepBoxes()
    {
        for (const ent_id& each : m_moved) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            if (ZrDbExtents box; entity && entity->getGeomExtents(box) == Zorv::eOk)
                m_boxes.emplace_back(each.entity, box);
        }
    }

    bool shows(const ZrDbViewport& view) const
    {
        const zr::FlatBox frame = frameOf(view);
        const ZrGeMatrix3d fromModel = zr::fromModel(view);
        // Compares bounding boxes, so an object counts if its box reaches into the frame, even
        // where none of its lines does.
        for (const ent_id& each : m_moved) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            ZrDbExtents box;
            if (entity && !isHidden(*entity, view) && entity->getGeomExtents(box) == Zorv::eOk &&
                frame.meets(onSheet(fromModel, box)))
                return true;
        }
        return false;
    }

    // Who mirrors a house about a line through it, or draws it larger, looks for all of it where it was.
    bool cutsOff(const ZrDbViewport& view, const View& before) const
    {
        const ZrGeMatrix3d fromModel = zr::fromModel(view);
        // The viewport has followed exactly: what it showed lies on the sheet where it lay before.
        if ((fromModel * m_change).isEqualTo(before.fromModel))
            return false;
        // Two tolerances: an object must have been inside the frame almost exactly, and must now
        // stick out noticeably. In a frame of 200 by 100 these are 0.002 and 2. Objects that the
        // frame cut before don't count.
        zr::FlatBox frame = frameOf(view), margin = frame;
        frame.swell(little(view) / 1000); // for rounding
        margin.swell(little(view));
        return std::ranges::any_of(m_boxes, [&](const auto& each) {
            const auto& [id, box] = each;
            if (!frame.contains(onSheet(before.fromModel, box)))
                return false;
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            ZrDbExtents now;
            return entity && entity->getGeomExtents(now) == Zorv::eOk &&
                   !margin.contains(onSheet(fromModel, now)) && !isHidden(*entity, view);
        });
    }

    // Read only while the constructor runs. tell() works from m_boxes, so it doesn't depend on the
    // set.
    const SSet& m_moved;
    const ZrGeMatrix3d m_change;
    bool m_mayCutOff = false;
    std::vector<View> m_views;
    std::vector<std::pair<ZrDbObjectId, ZrDbExtents>> m_boxes; // where all lay, if that matters
    std::map<double, int> m_cuts; // of views that cut the model, by how far it comes toward the eye
};

// Initialising this constant is what hooks the function in. Nothing reads its value.
[[maybe_unused]] const bool tellsOfViews = objectsAreCarried.follow(
    [](const SSet& objects, const ZrGeMatrix3d& change, std::function<void()>& afterwards) {
        // Otherwise afterwards stays as it was passed. The closure owns what was gathered, so it
        // is still there when the change is done.
        if (muttering() && isTileModeOn() && isMostOfModel(objects))
            afterwards = [views = ViewsLeftBehind(objects, change)] { views.tell(); };
    });

} // namespace

namespace
{
struct DrawnOutOfSight {
    bool isTold = false, isPushedAway = false; // by what comes before the next question
};
} // namespace

void tellIfDrawnOutOfSight(ZrDbObjectId drawn)
{
    DrawnOutOfSight& last = GetDocGlobals()->part<DrawnOutOfSight>();
    // A place in sight clears both flags, so the next one out of sight is told again.
    if (mayBeSeen(drawn, {})) {
        last = {};
        return;
    }
    if (!last.isTold && muttering()) {
        say(Message::OutOfSight);
        // Under a repeating command the next prompts push the message away, so it is marked for
        // tellAgainBehindMany().
        last.isPushedAway = documentCommands()->multiple == MultipleCommand::Repeats;
    }
    last.isTold = true;
}

void tellAgainBehindMany()
{
    DrawnOutOfSight& last = GetDocGlobals()->part<DrawnOutOfSight>();
    const bool isRead = !ZrApAppImp::theApp()->hasTypedAhead() && GetActiveCmdThroat()->bufferSize() == 0;
    // The order matters: the flag is taken and cleared only when no input is waiting, so it
    // survives a run of pasted places until the user can read the message.
    if (isRead && std::exchange(last.isPushedAway, false) && muttering())
        say(Message::OutOfSight);
}
