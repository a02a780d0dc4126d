// Searches by where objects are.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "regeneration/ReachingSheet.h"
#include "requests/DocumentInput.h"
#include "requests/pointer_questions.h"
#include "selected/document_selections.h"
#include "selected/pointer_highlight.h"
#include "selected/search_context.h"
#include "selection/current_selection.h"
#include "selection/private/query_search.h"
#include "selection/private/ZrSelectionPreviewManager.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

static DisplayRect around(const std::vector<ZrGePoint2d>& places)
{
    // Starts inside out, so that the first place alone becomes the area. Without places it stays
    // inside out.
    DisplayRect area{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const ZrGePoint2d& place : places)
        area = area.united({place.x, place.y, place.x, place.y});
    return area;
}

// Runs one search on the current view and, if the flags ask for it, again through the viewports of
// the sheet. With isOutdated set it counts as a preview: no ReachingSheet is made, and the last
// pick of the document stays as it was.
void ZrQueryEntity::Search::everywhere(const Places& places, const SearchView& search)
{
    std::optional<ReachingSheet> sheetThere;
    // Kept in an optional of the whole method because it has to last until the searches below are
    // over.
    if (GetCurVP() && !isOutdated)
        sheetThere.emplace(around(places));
    const SelectionView sheet;
    if (!sheet)
        return;
    // What the innermost preview has hidden is shown as long as this lives, so that the search can
    // still find it.
    const PreviewedStayFound all;
    const SearchContext context(isOutdated ? SelectionContext::Preview : SelectionContext::Selection, &owner);
    search(sheet, places);
    if (flags & QueryFlag::ThroughViewports && sheet.viewport().isPaperspace())
        throughViewports(sheet, places, search);
    if (DocumentSelections* const selections = documentSelections(); selections && !isOutdated)
        selections->lastPick = selector;
}

void ZrQueryEntity::Search::throughViewports(const SelectionView& sheet, const Places& places,
                                             const SearchView& search)
{
    for (ALLVISWNDSIterHelper each; !each.done(); each.next()) {
        const SelectionView view;
        if (view.viewport().isPaperspace())
            continue;
        // Places are given in the display coordinates of the sheet. By way of the pixel that both
        // views share they become display coordinates of this viewport.
        Places seen;
        for (const ZrGePoint2d& place : places)
            seen.push_back(view.viewport().pixelToDisplay(sheet.viewport().displayToPixel(place)));
        // Remembers where the finds of this viewport begin in the common set. If the sheet gave 3
        // nodes and the viewport adds 2, the entry says 3; a viewport that adds none gets no
        // entry.
        const int firstPlace = found.node_count();
        search(view, seen);
        if (found.node_count() > firstPlace)
            through.push_back({zredGetCurViewportObjectId(), firstPlace});
    }
}

ZrDbObjectIdArray ZrQueryEntity::GetTransVpIds() const
{
    ZrDbObjectIdArray ids;
    // In the same order as GetTransStartInds(), so the same index in both arrays belongs to one
    // viewport.
    for (const Search::Through& each : m->through)
        ids.append(each.viewport);
    return ids;
}

ZrDbObjectId ZrQueryEntity::viewportOfFirst() const
{
    // A start at 0 means that the sheet itself gave nothing and the first find came through a
    // viewport. Otherwise the answer is a null id.
    const auto first = std::ranges::find(m->through, 0, &Search::Through::firstPlace);
    return first == m->through.end() ? ZrDbObjectId() : first->viewport;
}

ZrArray<int> ZrQueryEntity::GetTransStartInds() const
{
    ZrArray<int> places;
    for (const Search::Through& each : m->through)
        places.append(each.firstPlace);
    return places;
}

namespace
{

using Places = std::vector<ZrGePoint2d>;

SelectorPtr areaRecord(const SelectionView& view, Selector::Type type, const Places& places)
{
    const auto record = std::make_shared<Selector>(type);
    record->viewport = view.viewport().windowNumber();
    // The outline stays in display coordinates of the view, while the vertices added below are
    // world points.
    record->outline = places;
    for (const ZrGePoint2d& place : places)
        record->add_vertex(view.viewport().cvdtw({place.x, place.y, 0}));
    return record;
}

Places cornersOf(const ZrGePoint2d& a, const ZrGePoint2d& b)
{
    // Sorted, so the direction of drawing is lost: (5,1) and (2,4) give (2,1), (5,1), (5,4),
    // (2,4), counterclockwise from the lower left.
    const double left = std::min(a.x, b.x), right = std::max(a.x, b.x);
    const double low = std::min(a.y, b.y), high = std::max(a.y, b.y);
    return {{left, low}, {right, low}, {right, high}, {left, high}};
}

} // namespace

SSet& ZrQueryEntity::DoPick(const LocalPoint& point, int flags, int rejectMask, bool touch)
{
    m->begin(flags, rejectMask);
    const ZrViewport* const viewport = GetCurVP();
    const ZrGePoint3d seen = viewport ? viewport->cvltd(point.numbers()) : ZrGePoint3d();
    // Neither a preview nor a drag answers a prompt, so both go without the hint from the
    // highlight. A typed point has no hint either, as the pointer may be elsewhere.
    const bool isAnswer = !m->isOutdated && !GetDocGlobals()->GetDragReturn(),
               isTyped = viewport && !m->isOutdated && documentInput()->tentativeIsTyped;
    // Whether a program has begun the command makes no difference to who clicks.
    const PointerHighlight* const highlight = isAnswer && !isTyped ? pointerHighlight() : nullptr;
    const ZrRolloverEntityChain* const hint = highlight ? highlight->pressedNear(point.numbers()) : nullptr;
    // Copied, and emptied if there is no hint, so that nothing remains from an earlier pick with
    // the same query.
    m->hint = hint ? *hint : ZrRolloverEntityChain();
    m->everywhere({{seen.x, seen.y}}, [&](const SelectionView& view, const Places& places) {
        // Once a view has given something, the later ones are passed over, unless everything under
        // the box is wanted. The sheet is searched first and so goes before its viewports.
        if (!m->found.is_empty() && !(flags & QueryFlag::AllUnderTheBox))
            return;
        const auto record = std::make_shared<Selector>(Selector::PickPoint);
        const bool isHere = &view.viewport() == viewport;
        // The current viewport has the point with its depth; for the others only the flat place is
        // known, and the depth is 0.
        record->set_pick(view.viewport().cvdtw(isHere ? seen : ZrGePoint3d(places[0].x, places[0].y, 0)));
        m->selector = record;
        m->typedAt = isTyped && isHere ? std::optional(point) : std::nullopt;
        if (apbox box; view.pickBox(places[0], touch, box))
            m->pick(view, places[0], box);
    });
    return m->found;
}

SSet& ZrQueryEntity::DoPicks(const std::vector<LocalPoint>& points, int flags, int rejectMask)
{
    // DoPick() returns the query's own set each time, so the finds are gathered apart and put back
    // at the end. Two points on one object would give it twice, hence make_unique(), and the
    // groups are counted anew for the joined set.
    SSet all;
    for (const LocalPoint& point : points)
        all.plus(DoPick(point, flags, rejectMask));
    all.make_unique();
    m->found = std::move(all);
    m->countGroups();
    return m->found;
}

bool ZrQueryEntity::Search::areaOf(const SelectionView& view, const Places& corners, apbox& box) const
{
    return flags & QueryFlag::Exact ? view.exactArea(corners[0], corners[1], box)
                                    : view.area(corners[0], corners[1], box);
}

SSet& ZrQueryEntity::DoWindow(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    m->everywhere({from, to}, [&](const SelectionView& view, const Places& corners) {
        WindowBox shape(view.limits());
        // A view in which the corners give no area is left out, and the selector of an earlier
        // view stays.
        if (!m->areaOf(view, corners, shape.box))
            return;
        m->selector = areaRecord(view, Selector::Window, cornersOf(corners[0], corners[1]));
        m->area(view, shape, LNSEL_WINDOW);
    });
    return m->found;
}

SSet& ZrQueryEntity::DoCrossing(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    m->everywhere({from, to}, [&](const SelectionView& view, const Places& corners) {
        CrossingBox shape;
        if (!m->areaOf(view, corners, shape.box))
            return;
        m->selector = areaRecord(view, Selector::Crossing, cornersOf(corners[0], corners[1]));
        m->area(view, shape, LNSEL_CROSSING);
    });
    return m->found;
}

SSet& ZrQueryEntity::DoBox(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    // Left to right takes what lies inside, right to left also what is crossed. From x 2 to x 5 is
    // a window; from 5 to 2 is a crossing, and so are equal x values.
    return from.x < to.x ? DoWindow(from, to, flags, rejectMask) : DoCrossing(from, to, flags, rejectMask);
}

SSet& ZrQueryEntity::DoBorder(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    const ZrGePoint2d low(std::min(from.x, to.x), std::min(from.y, to.y)),
        high(std::max(from.x, to.x), std::max(from.y, to.y));
    // The corners are sorted first, so unlike in DoBox() the direction of drawing makes no
    // difference.
    return DoBorder({high, {high.x, low.y}, low, {low.x, high.y}}, flags, rejectMask);
}

SSet& ZrQueryEntity::DoBorder(std::vector<ZrGePoint2d> outline, int flags, int rejectMask)
{
    // A fence is open, so the first corner is repeated to close it: four corners become five
    // places with four edges. An empty outline stays empty, and DoFence() then searches nowhere.
    if (!outline.empty())
        outline.push_back(ZrGePoint2d(outline.front()));
    return DoFence(outline, flags | QueryFlag::SortsFence, rejectMask);
}

SSet& ZrQueryEntity::DoFence(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask)
{
    if (oldSelectionModes().fencesInOrder)
        flags = (flags & ~(QueryFlag::RecordsNesting | QueryFlag::LeafOnly)) | QueryFlag::SortsFence;
    m->begin(flags, rejectMask);
    // One point has no edge to cross. begin() has run all the same, so the caller gets the set of
    // this query and not an earlier one.
    if (points.size() > 1)
        m->everywhere(points, [&](const SelectionView& view, const Places& places) {
            Fence shape(view.edges(places, false));
            m->fence(view, places, shape);
        });
    return m->found;
}

SSet& ZrQueryEntity::DoNear(const std::vector<SeenWay>& path, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    // Looks in the current view alone, not through the viewports of a sheet, and needs an open
    // drawing.
    if (const SelectionView view; view && curDwg)
        m->near(view, path);
    return m->found;
}

SSet& ZrQueryEntity::DoWPolygon(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    // Fewer than three corners enclose nothing. The false below asks for objects inside;
    // DoCPolygon() passes true for those that the border crosses as well.
    if (points.size() > 2)
        m->everywhere(points, [&](const SelectionView& view, const Places& places) {
            m->selector = areaRecord(view, Selector::Window, places);
            Polygon shape(view.border(places), view.limits(), false);
            m->area(view, shape, LNSEL_WPOLYGON);
        });
    return m->found;
}

SSet& ZrQueryEntity::DoCPolygon(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    if (points.size() > 2)
        m->everywhere(points, [&](const SelectionView& view, const Places& places) {
            m->selector = areaRecord(view, Selector::Crossing, places);
            Polygon shape(view.border(places), view.limits(), true);
            m->area(view, shape, LNSEL_CPOLYGON);
        });
    return m->found;
}

// The variable exists so that follow() runs at program start. From then on, whoever asks
// objectsAreWantedAt about a local point gets the top-level objects there, appended to what the
// array holds.
[[maybe_unused]] static const bool tellsWatchers =
    objectsAreWantedAt.follow([](const ZrGePoint3d& local, ZrArray<ZrDbObjectId>& found) {
        // The loop walks a set that belongs to this query, so a temporary in the loop header
        // wouldn't do.
        ZrQueryEntity query; // keeps what it finds
        for (const ent_id& each : query.DoPick(LocalPoint::ofNumbers(local), QueryFlag::TopLevel, 0))
            found.append(each.entity);
    });
