/*
 * Turns the first entry of a selection list into an ent_id with the Selector that tells how the
 * object was picked. readEntityDataFromResbuf() reads the common head, then picks the reader for
 * the rest by the method number. All of them share one Reader, which moves forward through the
 * list and never back, so the order of the calls is the format of the list.
 */
#include "selection/selection_data.h"

#include "application/current_drawing.h"
#include "database/classic_names.h"
#include "database/ZrDbBlockReference.h"
#include "display/ZrDisplay.h"
#include "runtime/ZrRxClass.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr double tolerance = 1e-6; // display units

class Reader
{
public:
    explicit Reader(const resbuf* list) : m_item(list) {}

    bool isAt(int type) const { return m_item && m_item->restype == type; }
    bool pass(int type)
    {
        // Moves on only if the type fits, so a caller can try an optional item and stay in place
        // when it isn't there.
        const bool isIt = isAt(type);
        if (isIt)
            m_item = m_item->next;
        return isIt;
    }
    bool read(short& value)
    {
        const resbuf* const item = m_item;
        return pass(RTSHORT) && (value = item->value.shortValue, true);
    }
    bool read(ZrDbObjectId& id)
    {
        // Kept from before pass(), which moves m_item on. An id without a class is refused, so
        // callers may use objectClass() unchecked.
        const resbuf* const item = m_item;
        return pass(RTENAME) && zrdbGetObjectId(id, item->value.nameValue) == Zorv::eOk &&
               id.objectClass() != nullptr;
    }
    bool read(ZrGePoint3d& point)
    {
        const resbuf* const item = m_item;
        if (!pass(RT3DPOINT))
            return false;
        const double* const at = item->value.pointValue;
        point = {at[0], at[1], at[2]};
        return true;
    }
    // Of any whole type; a list that names something else there has none.
    bool readMarker(long long& marker)
    {
        if (!m_item)
            return false;
        marker = isAt(RTINT64)   ? m_item->value.int64Value
                 : isAt(RTLONG)  ? m_item->value.longValue
                 : isAt(RTSHORT) ? m_item->value.shortValue
                                 : 0;
        m_item = m_item->next;
        return true;
    }

    // With or without brackets around it; the line only tells its direction where it doesn't look down.
    bool read(SelectorPoint& point)
    {
        const bool isList = pass(ItemType::ListBegin);
        short type = 0;
        if (!read(type) || !read(point.point))
            return false;
        point.type = static_cast<SelectorPoint::Type>(type);
        point.flat = point.point;
        // A direction is looked for only inside brackets. After a bare point, another point
        // belongs to the caller: it may be the first row that readNesting() expects.
        if (ZrGePoint3d direction; isList && read(direction))
            point.direction = direction.asVector();
        return !isList || pass(ItemType::ListEnd);
    }

private:
    const resbuf* m_item;
};

// A rectangle in the window is told by its corners from the lower left one on.
void sortCorners(std::vector<ZrGePoint2d>& corners)
{
    if (corners.size() != 4)
        return;
    std::vector<ZrGePoint2d> p = corners;
    std::ranges::sort(p, {}, [](const ZrGePoint2d& corner) { return std::pair(corner.x, corner.y); });
    const auto same = [](double a, double b) { return std::abs(a - b) <= tolerance; };
    // Sorted by x, then y, an upright rectangle comes as lower left, upper left, lower right,
    // upper right. So (4,3) (0,0) (4,0) (0,3) ends as (0,0) (4,0) (4,3) (0,3). Corners of other
    // shapes keep the order of the list.
    if (same(p[0].x, p[1].x) && same(p[2].x, p[3].x) && same(p[0].y, p[2].y) && same(p[1].y, p[3].y))
        corners = {p[0], p[2], p[3], p[1]};
}

bool readOutline(Reader& list, Selector& pick)
{
    // Both numbers are passed over. Between them the object's own list ends and that of the
    // outline begins.
    short number = 0;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !list.read(number) || !list.pass(ItemType::ListEnd) || !list.pass(ItemType::ListBegin) ||
        !list.read(number))
        return false;
    while (list.isAt(ItemType::ListBegin)) {
        SelectorPoint corner;
        if (!list.read(corner))
            return false;
        // Corners are compared in display coordinates, because what is upright in the window may
        // lie askew in the world.
        const ZrGePoint3d seen = viewport->cvwtd(corner.point);
        pick.outline.emplace_back(seen.x, seen.y);
    }
    sortCorners(pick.outline);
    // The vertices come back from the display at depth 0, in the sorted order; the depth of the
    // listed corners is dropped.
    for (const ZrGePoint2d& corner : pick.outline)
        pick.add_vertex(viewport->cvdtw({corner.x, corner.y, 0}));
    pick.viewport = viewport->windowNumber();
    return pick.outline.size() >= 2 && list.pass(ItemType::ListEnd);
}

bool readFence(Reader& list, Selector& pick)
{
    double along = 0;
    ZrGePoint3d before;
    for (SelectorPoint point; !list.isAt(ItemType::ListEnd);) {
        // Also ends the loop when the items run out before a closing bracket.
        if (!list.read(point))
            return false;
        // Length of the fence up to this point: (0,0,0), (3,4,0), (3,10,0) get 0, 5 and 11.
        along += pick.crossed.empty() ? 0 : point.point.distanceTo(before);
        before = point.point;
        pick.crossed.push_back({point, along});
    }
    return list.pass(ItemType::ListEnd);
}

// A pick inside blocks: how their contents lie in the world, then the blocks, the innermost first.
bool readNesting(Reader& list, ent_id& entry)
{
    constexpr int innermost = -4;
    ZrGePoint3d row;
    // The four rows must be there but aren't kept.
    for (int i = 0; i < 4; ++i)
        if (!list.read(row))
            return false;
    elab_stack path;
    const auto add = [&](ZrDbObjectId id, int type) {
        // Each container goes in front of what it contains. For a line in block A in block B the
        // list names A, then B, and the path becomes B, A, line.
        path.entries.insert(path.entries.begin(),
                            {type, reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(id)), 0});
    };
    add(entry.entity, innermost);
    for (ZrDbObjectId container; list.isAt(RTENAME);) {
        if (!list.read(container))
            return false;
        const bool isBlock = container.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
        add(container, isBlock ? SegmentHints::Insert : innermost);
        // Ends as the outermost container, while entry.leaf still holds the object that was picked
        // inside.
        entry.entity = container;
    }
    entry.selector = Selector::set_leaf(entry.selector, path, false);
    // Without a container there was no nesting, and the list is refused.
    return path.entries.size() > 1;
}

} // namespace

bool readEntityDataFromResbuf(const resbuf* items, ent_id& entry)
{
    Reader list(items);
    entry = {};
    short method = 0;
    if (!list.pass(ItemType::ListBegin) || !list.read(method) || !list.read(entry.entity) ||
        !list.readMarker(entry.marker))
        return false;
    // Set before readNesting() can replace entry.entity by a container.
    entry.leaf = entry.entity;
    if (method == 0 || method == Selector::Subentities)
        return list.pass(ItemType::ListEnd);

    const auto pick = std::make_shared<Selector>(static_cast<Selector::Type>(method));
    entry.selector = pick;
    switch (method) {
    case Selector::PickPoint: {
        SelectorPoint point;
        if (!list.read(point))
            return false;
        // Must be in place before readNesting(), which passes this selector on to set_leaf().
        pick->points = {point};
        return (!list.isAt(RT3DPOINT) || readNesting(list, entry)) && list.pass(ItemType::ListEnd);
    }
    case Selector::Window:
    case Selector::Crossing: return readOutline(list, *pick);
    case Selector::Fence: return readFence(list, *pick);
    default: return false;
    }
}
