// Searches by where objects are.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "commandline/Silence.h"
#include "documents/ZrApDocManager.h"
#include "regeneration/extents.h"
#include "regeneration/regenerate.h"
#include "requests/pointer_questions.h"
#include "selected/document_selections.h"
#include "selected/pointer_highlight.h"
#include "selected/search_context.h"
#include "selection/current_selection.h"
#include "selection/private/query_search.h"
#include "selection/private/ZrSelectionPreviewManager.h"
#include "spaceviews/SpaceModel.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/view_scale.h"
#include "viewports/view_state.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// Objects are found by their lines, and these end where the viewport's sheet does. While this lives, the
// sheet reaches as far as the places do: where they lie too far from the view for that, the view goes there.
class ReachingSheet
{
public:
    explicit ReachingSheet(const std::vector<ZrGePoint2d>& places) : m_viewport(*GetCurVP())
    {
        DisplayRect area{INFINITY, INFINITY, -INFINITY, -INFINITY};
        for (const ZrGePoint2d& place : places)
            area = area.united({place.x, place.y, place.x, place.y});
        if (getSysVarInt(L"SELECTIONOFFSCREEN") < 1 || !curDwg)
            return;
        followDrawing();
        if (m_viewport.hasLinesIn(area))
            return;
        if (s_wnd all; windowOfAll(all, 0, m_viewport))
            area = area.sharedWith(DisplayRect::around(all.centre, all.width, all.height));
        const Silence quiet;
        widestSheet().contains(area) ? regenerate(What::FarAway) : goTo(area);
    }

    ReachingSheet(const ReachingSheet&) = delete;

    ~ReachingSheet()
    {
        if (!m_before)
            return;
        const Silence quiet;
        show(*m_before);
    }

private:
    // On which pixels can still be told apart.
    DisplayRect widestSheet() const
    {
        const DisplayRect& window = m_viewport.scale().window;
        const double times =
            ViewScale::largestUnit / std::max(m_viewport.pixelWidth(), m_viewport.pixelHeight());
        return DisplayRect::around(window.centre(), window.width() * times, window.height() * times);
    }

    // No more is drawn there than the search needs.
    void goTo(const DisplayRect& area)
    {
        constexpr double room = 2; // round it, as lines end at the border of the sheet
        const DisplayRect widest = widestSheet(), window = m_viewport.scale().window;
        m_viewport.SaveView(m_before.emplace());
        ViewState there = *m_before;
        there.view.centre = area.centre();
        there.view.height *= std::max({1., area.width() / widest.width(), area.height() / widest.height()});
        there.scale.sheet = DisplayRect::around(area.centre(), room * std::max(area.width(), window.width()),
                                                room * std::max(area.height(), window.height()));
        show(there);
    }

    void show(const ViewState& state)
    {
        m_viewport.RestoreView(state);
        m_viewport.RecalculateScaling(ScalingFlag::Sheet | ScalingFlag::KeepSheet);
        const OnlyViewChanges model;
        regenerate(What::View);
    }

    ZrViewport& m_viewport;
    std::optional<ViewState> m_before;
};

} // namespace

void ZrQueryEntity::Search::everywhere(const Places& places, const SearchView& search)
{
    std::optional<ReachingSheet> sheetThere;
    if (GetCurVP() && !isOutdated)
        sheetThere.emplace(places);
    const SelectionView sheet;
    if (!sheet)
        return;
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
        Places seen;
        for (const ZrGePoint2d& place : places)
            seen.push_back(view.viewport().pixelToDisplay(sheet.viewport().displayToPixel(place)));
        const int firstPlace = found.node_count();
        search(view, seen);
        if (found.node_count() > firstPlace)
            through.push_back({zredGetCurViewportObjectId(), firstPlace});
    }
}

ZrDbObjectIdArray ZrQueryEntity::GetTransVpIds() const
{
    ZrDbObjectIdArray ids;
    for (const Search::Through& each : m->through)
        ids.append(each.viewport);
    return ids;
}

ZrDbObjectId ZrQueryEntity::viewportOfFirst() const
{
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
    record->outline = places;
    for (const ZrGePoint2d& place : places)
        record->add_vertex(view.viewport().cvdtw({place.x, place.y, 0}));
    return record;
}

Places cornersOf(const ZrGePoint2d& a, const ZrGePoint2d& b)
{
    const double left = std::min(a.x, b.x), right = std::max(a.x, b.x);
    const double low = std::min(a.y, b.y), high = std::max(a.y, b.y);
    return {{left, low}, {right, low}, {right, high}, {left, high}};
}

} // namespace

SSet& ZrQueryEntity::DoPick(const ZrGePoint3d& point, int flags, int rejectMask, bool touch)
{
    m->begin(flags, rejectMask);
    const ZrViewport* const viewport = GetCurVP();
    const ZrGePoint3d seen = viewport ? viewport->cvltd(point) : ZrGePoint3d();
    const PointerHighlight* const highlight =
        !m->isOutdated && zredManualInputProvided(zrDocManagerPtr()->curDocument()) ? pointerHighlight()
                                                                                    : nullptr;
    const ZrRolloverEntityChain* const hint = highlight ? highlight->pressedNear(point) : nullptr;
    m->hint = hint ? *hint : ZrRolloverEntityChain();
    m->everywhere({{seen.x, seen.y}}, [&](const SelectionView& view, const Places& places) {
        if (!m->found.is_empty() && !(flags & QueryFlag::AllUnderTheBox))
            return;
        const auto record = std::make_shared<Selector>(Selector::PickPoint);
        const bool isHere = &view.viewport() == viewport;
        record->set_pick(view.viewport().cvdtw(isHere ? seen : ZrGePoint3d(places[0].x, places[0].y, 0)));
        m->selector = record;
        if (apbox box; view.pickBox(places[0], touch, box))
            m->pick(view, box);
    });
    return m->found;
}

SSet& ZrQueryEntity::DoWindow(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    m->everywhere({from, to}, [&](const SelectionView& view, const Places& corners) {
        WindowBox shape(view.limits());
        if (!view.area(corners[0], corners[1], shape.box))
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
        if (!view.area(corners[0], corners[1], shape.box))
            return;
        m->selector = areaRecord(view, Selector::Crossing, cornersOf(corners[0], corners[1]));
        m->area(view, shape, LNSEL_CROSSING);
    });
    return m->found;
}

SSet& ZrQueryEntity::DoBox(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    return from.x < to.x ? DoWindow(from, to, flags, rejectMask) : DoCrossing(from, to, flags, rejectMask);
}

SSet& ZrQueryEntity::DoBorder(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask)
{
    const ZrGePoint2d low(std::min(from.x, to.x), std::min(from.y, to.y)),
        high(std::max(from.x, to.x), std::max(from.y, to.y));
    return DoBorder({high, {high.x, low.y}, low, {low.x, high.y}}, flags, rejectMask);
}

SSet& ZrQueryEntity::DoBorder(std::vector<ZrGePoint2d> outline, int flags, int rejectMask)
{
    if (!outline.empty())
        outline.push_back(ZrGePoint2d(outline.front()));
    return DoFence(outline, flags | QueryFlag::SortsFence, rejectMask);
}

SSet& ZrQueryEntity::DoFence(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask)
{
    if (oldSelectionModes().fencesInOrder)
        flags = (flags & ~(QueryFlag::RecordsNesting | QueryFlag::LeafOnly)) | QueryFlag::SortsFence;
    m->begin(flags, rejectMask);
    if (points.size() > 1)
        m->everywhere(points, [&](const SelectionView& view, const Places& places) {
            Fence shape(view.edges(places, false));
            m->fence(view, shape);
        });
    return m->found;
}

SSet& ZrQueryEntity::DoNear(const std::vector<SeenWay>& path, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    if (const SelectionView view; view && curDwg)
        m->near(view, path);
    return m->found;
}

SSet& ZrQueryEntity::DoWPolygon(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    if (points.size() > 2)
        m->everywhere(points, [&](const SelectionView& view, const Places& places) {
            m->selector = areaRecord(view, Selector::Window, places);
            Polygon shape(view.edges(places, true), view.limits(), false);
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
            Polygon shape(view.edges(places, true), view.limits(), true);
            m->area(view, shape, LNSEL_CPOLYGON);
        });
    return m->found;
}

[[maybe_unused]] static const bool tellsWatchers =
    objectsAreWantedAt.follow([](const ZrGePoint3d& local, ZrArray<ZrDbObjectId>& found) {
        ZrQueryEntity query; // keeps what it finds
        for (const ent_id& each : query.DoPick(local, QueryFlag::TopLevel, 0))
            found.append(each.entity);
    });
