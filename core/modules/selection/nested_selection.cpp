/*
 * Lets the user gather entities at a chosen depth inside nested block references. One prompt
 * follows another; a point, window or polygon becomes a shape, which is tested against the
 * displayed strokes of the outermost container, and the entities it meets are added or removed.
 * Each such change, and each switch between adding and removing, is kept as a step that Undo can
 * reverse. The document may be closed during a prompt, so the watcher is asked after each one,
 * before the selection or the display is touched again.
 */
#include "modules/selection/nested_selection.h"

#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "modules/dragging/rollover.h"
#include "regeneration/highlight.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/selection_filters.h"
#include "selection/message_names.h"
#include "selection/private/outline_input.h"
#include "selection/private/selection_run.h"
#include "selection/private/selection_view.h"
#include "selection/private/shapes.h"
#include "viewports/ZrViewport.h"

namespace
{
// Under the pointer stands out what a click takes: the object at the level that is asked for, whole.
class ShownAtLevel : public ZrEdSSGetFilter
{
public:
    // A path to an entity at the level holds level + 1 containers and the entity itself. For level
    // 0 that makes 2: the block reference and what lies right inside it.
    ShownAtLevel(ZrApDocument* document, int level) : m_length(level + 2)
    {
        addSSgetFilterInputContextReactor(document, this, SelectionFilterRole::Rollover);
        zredEnableRollover(true);
    }
    ~ShownAtLevel() override { zredEnableRollover(false); } // and leaves the document

    using ZrEdSSGetFilter::ssgetRolloverFilter;
    void ssgetRolloverFilter(const ZrDbFullSubentPath& found, ZrDbFullSubentPath& shown) override
    {
        // Ids are cut off from the deep end. At level 0 a path of four ids loses two, so the
        // nested block stands out and not the line in it; a path that is short enough stays whole.
        shown = found;
        while (shown.objectIds().length() > m_length)
            shown.objectIds().removeLast();
    }

private:
    const int m_length; // of the path to it, its container included
};

// Holds the state of one question from the first prompt to the last: what is selected, whether
// answers add, and the steps for Undo.
class NestedEntitySelector
{
public:
    NestedEntitySelector(const ZrDbObjectIdArray& containers, int level)
        : m_containers(containers), m_level(static_cast<std::size_t>(level))
    {
        m_watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    }

    ZrDbObjectIdArray run()
    {
        // Starts as Value only to enter the loop. Null ends it with the selection, Cancelled
        // without one, and any other status asks again.
        int status = UDStatus::Value;
        while (status != UDStatus::Null && status != UDStatus::Cancelled)
            status = ask();
        // This has to come before the highlights are taken away, because the entities belong to
        // the document that is gone.
        if (m_watcher.isDestroyed())
            return {};
        // Done before the check for Cancelled, since a cancelled selection has highlighted
        // entities too.
        for (const ent_id& entry : m_selected)
            show(entry.entity, false);
        if (status == UDStatus::Cancelled)
            return {};
        report(Message::NestedInAll, m_selected.count());
        return m_selected.ids();
    }

private:
    // As the keywords are numbered.
    enum Word { Window = 1, Crossing, WindowPolygon, CrossingPolygon, Add, Remove, Undo };

    // Undo puts back the objects that one answer has changed, or whether answers add.
    struct Step {
        // Empty for a step that only switched between adding and removing.
        std::vector<ZrDbObjectId> changed;
        // What m_adds was before the step, not after it.
        bool added;
    };

    int ask()
    {
        m_input.packet() = {};
        preparePick(m_input.packet(), 0, rcCoreMsg(Message::NestedKeywords));
        prompt(rcCoreMsg(m_adds ? Message::SelectNested : Message::RemoveNested));
        ZrGePoint3d point;
        const int status = m_input.GetPoint(point.data());
        if (m_watcher.isDestroyed())
            return UDStatus::Cancelled;
        // Keywords arrive as statuses numbered like Word, so one switch serves them and the
        // input's own results.
        switch (status) {
        case UDStatus::Value: return pick(point);
        case Window:
        case Crossing: return window(status == Crossing);
        case WindowPolygon:
        case CrossingPolygon: return polygon(status == CrossingPolygon);
        case Add:
        // The exchange sets the new mode and hands the old one to the step. Choosing Add while
        // answers add already still leaves a step.
        case Remove: m_steps.push_back({{}, std::exchange(m_adds, status == Add)}); return UDStatus::Value;
        case Undo: takeBack(); return UDStatus::Value;
        default: return status;
        }
    }

    // Tries the pick box at the point first. If it meets nothing, the same point becomes the first
    // corner of a window.
    int pick(const ZrGePoint3d& point)
    {
        const SelectionView view;
        const ZrGePoint3d seen = view.viewport().cvltd(point);
        CrossingBox shape;
        std::vector<ZrDbObjectId> under;
        if (view.pickBox({seen.x, seen.y}, m_input.packet().resultBits & InputResult::Touch, shape.box))
            under = met(shape);
        if (under.empty())
            return windowFrom(point);
        change({under.back()}); // it lies on top
        return UDStatus::Value;
    }

    // Where nothing lies.
    int windowFrom(const ZrGePoint3d& point)
    {
        // The first corner stands in as the last input point while the window is asked for. The
        // former one comes back afterwards, also when the user gave no second corner.
        const ZrGePoint3d lastPoint = lastInputPoint();
        setLastInputPoint(point);
        upacket packet;
        packet.controlBits = openWindow();
        PickedWindow corners;
        const int status = m_input.GetWindowWithTransparency(&packet, corners);
        if (m_watcher.isDestroyed())
            return UDStatus::Cancelled;
        setLastInputPoint(lastPoint);
        // The direction decides: from x = 4 to x = 10 is a window, from 10 to 4 a crossing, and
        // equal x counts as a crossing too.
        if (status == UDStatus::Value)
            takeBox(corners, corners.to.x <= corners.from.x);
        // Leaving the window unfinished gives up only this answer; the selection goes on.
        return UDStatus::Value;
    }

    int window(bool isCrossing)
    {
        upacket packet;
        packet.controlBits = typedWindow();
        PickedWindow corners;
        corners.meaning = isCrossing ? PickedWindow::Crossing : PickedWindow::Inside;
        const int status = m_input.GetWindowWithTransparency(&packet, corners);
        if (m_watcher.isDestroyed())
            return UDStatus::Cancelled;
        if (status == UDStatus::Value)
            takeBox(corners, isCrossing);
        return UDStatus::Value;
    }

    void takeBox(const PickedWindow& corners, bool isCrossing)
    {
        const SelectionView view;
        CrossingBox crossing;
        WindowBox window(view.limits());
        // Both shapes exist, and the reference chooses the one whose box is filled and tested. The
        // cast gives both branches the common type Shape.
        Shape& shape = isCrossing ? static_cast<Shape&>(crossing) : window;
        change(view.area(corners.from, corners.to, shape.box) ? met(shape) : std::vector<ZrDbObjectId>());
    }

    int polygon(bool isCrossing)
    {
        std::vector<ZrGePoint3d> corners;
        const auto way = isCrossing ? SelectionWay::CrossingPolygon : SelectionWay::WindowPolygon;
        // Null is how a finished outline ends. With fewer than three corners there is no area, so
        // nothing changes and no step is kept.
        if (askOutline(m_input, m_watcher, way, corners) != UDStatus::Null || corners.size() < 3)
            return m_watcher.isDestroyed() ? UDStatus::Cancelled : UDStatus::Value;
        const SelectionView view;
        std::vector<ZrGePoint2d> places;
        for (const ZrGePoint3d& corner : corners) {
            const ZrGePoint3d seen = view.viewport().cvltd(corner);
            places.emplace_back(seen.x, seen.y);
        }
        Polygon shape(view.edges(places, true), view.limits(), isCrossing);
        change(met(shape));
        return UDStatus::Value;
    }

    // In drawing order. The strokes of each follow one another.
    std::vector<ZrDbObjectId> met(Shape& shape) const
    {
        std::vector<ZrDbObjectId> all;
        const SelectionView view;
        generateQueuedGraphics(true);
        ZorvVectorIterator vectors;
        vectors.start(*ZrDisplay::curDisplay(), segmentOf(m_containers[0]), view.viewport().index());
        ZrDbStub* current = nullptr;
        Verdict verdict = Verdict::GoOn;
        // Settles the entity whose strokes have just ended. If none of them decided the matter,
        // the verdict is still GoOn and the shape itself says whether that is enough.
        const auto finish = [&] {
            if (current &&
                (verdict == Verdict::Take || (verdict == Verdict::GoOn && shape.takesWhatRemains())))
                all.emplace_back(current);
        };
        for (; !vectors.atEnd(); vectors.next()) {
            ZrDbStub* const entity = entityAtLevel(vectors.nesting());
            // A new entity closes the one before and resets the shape, which works because the
            // strokes of one entity are adjacent. Strokes that belong to no entity at the level
            // give null and are neither tested nor listed.
            if (entity != current) {
                finish();
                shape.begin();
                current = entity;
                verdict = Verdict::GoOn;
            }
            const LogicalVector& v = vectors.segment();
            if (entity && verdict == Verdict::GoOn)
                verdict = shape.test({v.x1, v.y1, v.x2, v.y2});
        }
        // No further stroke follows to close the last entity.
        finish();
        return all;
    }

    // Finds the entity right below the container at the level. For level 1, places 0 and 1 must be
    // the containers and place 2 is the entity; deeper strokes also answer place 2, the block that
    // they are in.
    ZrDbStub* entityAtLevel(const std::vector<ZorvVectorIterator::Level>& nesting) const
    {
        if (nesting.size() < m_level + 2 || nesting[m_level + 1].hint == SegmentHints::OwnStrokes)
            return nullptr;
        // The whole chain is compared, so the same block reached through another reference isn't
        // taken.
        for (std::size_t i = 0; i <= m_level; ++i)
            if (nesting[i].key != segmentKey(m_containers[static_cast<int>(i)]))
                return nullptr;
        return entityOfKey(nesting[m_level + 1].key);
    }

    // Changing

    void change(const std::vector<ZrDbObjectId>& found)
    {
        Step step{{}, m_adds};
        // Only entities whose state differs from the wanted one are toggled and recorded. With A
        // selected, adding A and B records just B, so Undo leaves A selected. An id listed twice
        // is toggled once, as the selection is looked up anew for each.
        for (const ZrDbObjectId id : found)
            if ((m_selected.find(id) < 0) == m_adds) {
                toggle(id);
                step.changed.push_back(id);
            }
        report(m_adds ? Message::NestedAdded : Message::NestedRemoved, static_cast<int>(step.changed.size()));
        m_steps.push_back(std::move(step));
    }

    // Toggling twice restores the former state, which is why change and takeBack can share this.
    void toggle(ZrDbObjectId id)
    {
        const bool isSelected = m_selected.del(ent_id(id), false) >= 0;
        if (!isSelected)
            m_selected.add(id);
        show(id, !isSelected);
    }

    void takeBack()
    {
        if (m_steps.empty())
            return say(Message::NoNestedSteps);
        const Step step = std::move(m_steps.back());
        m_steps.pop_back();
        m_adds = step.added;
        for (const ZrDbObjectId id : step.changed)
            toggle(id);
    }

    void show(ZrDbObjectId id, bool highlighted) const
    {
        ZrDbObjectIdArray path;
        // Containers beyond the level may be in the array; they don't belong to the path.
        for (std::size_t i = 0; i <= m_level; ++i)
            path.append(m_containers[static_cast<int>(i)]);
        path.append(id);
        highlightPath(ZrDbFullSubentPath(path, {}), highlighted);
    }

    static void report(unsigned message, int count)
    {
        aprintf(L"%s", ZrString::format(rcCoreMsg(message), count));
    }

    const ZrDbObjectIdArray m_containers;
    const std::size_t m_level;
    CZrGetUserInput m_input;
    DestroyedDocWatcher m_watcher;
    SSet m_selected;
    std::vector<Step> m_steps;
    bool m_adds = true;
};
} // namespace

bool zrdbSsgetAtLevelInternal(const ZrDbObjectIdArray& containers, int level, ZrDbObjectIdArray& selected)
{
    selected.clear();
    // The level is an index into the containers, so it must be below their number. This check also
    // ensures that containers[0] exists before it is opened.
    if (level < 0 || level >= containers.length() || !ZrDisplay::curDisplay() ||
        !ZrDbObjectPointer<ZrDbBlockReference>(containers[0]))
        return false;
    // Has to be a named object: its destructor turns the rollover off, which must not happen
    // before the run is over.
    const ShownAtLevel shown(zrDocManagerPtr()->curDocument(), level);
    selected = NestedEntitySelector(containers, level).run();
    return !selected.isEmpty();
}
