/*
 * Marks what a window would select while it is still being drawn. The function from follower()
 * passes each new shape to follow(), which only stores it and sees that a timer runs. When that is
 * due, update() searches, lets filters change the result and has mark() adjust the marks. The
 * destructor stops the timer, takes the marks back and lets the rollover highlighting go on, which
 * rests as long as the object lives.
 */
#include "selection/private/SelectionPreview.h"

#include "commandloop/CCmdThroat.h"
#include "commandloop/command_state.h"
#include "commandloop/machine.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "dragging/rollover_filters.h"
#include "dragging/ZrRolloverHighlightingEngine.h"
#include "input/ZrEdImpInputPointManager.h"
#include "regeneration/highlight.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

SelectionPreview::SelectionPreview(const SSet& selected, bool adds, int queryFlags, int rejectMask)
    : m_selected(selected), m_adds(adds), m_flags(queryFlags), m_mask(rejectMask),
      m_rollover(currentRollover())
{
    m_document.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    if (m_rollover)
        m_rollover->setSuspended(true);
}

SelectionPreview::~SelectionPreview()
{
    // If the document has gone, its view and marks must not be touched any more.
    if (m_document.isDestroyed())
        return;
    // The timer holds a bare pointer to this object, and would call into freed memory if it
    // outlived it.
    if (ZrApViewImp* const view = m_timer ? ZrApViewImp::getImp(curView()) : nullptr)
        view->removeTimer(m_timer);
    mark({});
    if (m_rollover)
        m_rollover->setSuspended(false);
}

bool SelectionPreview::isWanted() const
{
    // A limit of 0 or less switches the preview off.
    return m_adds && !zredIsScriptActive() && getSysVarInt(L"SELECTIONPREVIEWLIMIT", 2000) > 0 &&
           isPreviewWanted(zredGetCommandNestedDepth() > 0);
}

WhileDrawn SelectionPreview::follower(PickedWindow::Shape named)
{
    if (!isWanted())
        return {};
    // The function captures this, so it must not be called once the preview is destroyed. A plain
    // box is searched as the shape that was named: with Crossing named, a drawn Box finds what
    // Crossing does. Other drawn shapes stand for themselves.
    return [this, named](PickedWindow::Shape drawn, const std::vector<ZrGePoint2d>& corners) {
        follow(drawn == PickedWindow::Box ? named : drawn, corners);
    };
}

void SelectionPreview::follow(PickedWindow::Shape shape, const std::vector<ZrGePoint2d>& corners)
{
    constexpr int milliseconds = 100;
    m_shape = shape;
    m_corners = corners;
    // While a timer runs only the corners are renewed. Movements at 0, 30 and 60 ms lead to one
    // search at about 100 ms, with the corners of the last.
    ZrApViewImp* const view = m_timer ? nullptr : ZrApViewImp::getImp(curView());
    if (view)
        m_timer = view->addTimer(milliseconds, timerIsDue, this, false);
}

bool SelectionPreview::timerIsDue(void* preview, unsigned long long)
{
    auto* const self = static_cast<SelectionPreview*>(preview);
    // Cleared before the search, so that a later movement can start a new timer and the destructor
    // doesn't remove one that is over.
    self->m_timer = 0;
    self->update();
    return false;
}

SSet& SelectionPreview::search()
{
    m_query.SetMaxWindowOrPolygonSelection(getSysVarInt(L"SELECTIONPREVIEWLIMIT", 2000));
    m_query.GiveUpWhen(mouseHasMovedInCurrentView);
    switch (m_shape) {
    case PickedWindow::Inside: return m_query.DoWPolygon(m_corners, m_flags, m_mask);
    case PickedWindow::Crossing: return m_query.DoCPolygon(m_corners, m_flags, m_mask);
    case PickedWindow::Fence: return m_query.DoFence(m_corners, m_flags, m_mask);
    // The first and third corners lie opposite each other, so a box needs at least three.
    default: return m_query.DoBox(m_corners[0], m_corners[2], m_flags, m_mask);
    }
}

// The pointer may have gone on: the next rest brings the next try.
void SelectionPreview::update()
{
    const SSet& found = search();
    // A search broken off is incomplete, so the old marks stay instead of being reduced to what it
    // found so far.
    if (m_query.HasGivenUp())
        return;
    ZrArray<ZrDbFullSubentPath> paths;
    for (const ent_id& entry : found)
        if (m_selected.find(entry) < 0 && !isLeftOutOfPreviews(entry.entity))
            extractFullSubentPath(entry, paths);
    // Every filter is asked about the same untouched list, while all of them change paths in turn.
    const ZrArray<ZrDbFullSubentPath> asked = paths;
    for (ZrEdSSGetFilter* const filter :
         std::vector(currentInputPointManager()->selectionFilters(SelectionFilterRole::Preview)))
        filter->ssgetPreviewFilter(asked, paths);
    // The key of object, type and index merges paths that lead to the same part. As only the first
    // object of a path counts, nested ones are marked on the outermost object.
    std::map<Part, ZrDbFullSubentPath> wanted;
    for (const ZrDbFullSubentPath& path : paths) {
        if (path.objectIds().isEmpty())
            continue;
        const ZrDbObjectId object = path.objectIds().first();
        const ZrDbSubentId& part = path.subentId();
        wanted.emplace(Part(object, part.type(), part.index()), ZrDbFullSubentPath(object, part));
    }
    mark(wanted);
}

// Changes only the difference: with A and B marked and B and C wanted, A is taken back, B stays
// untouched and C is added. An empty map takes everything back.
void SelectionPreview::mark(const std::map<Part, ZrDbFullSubentPath>& wanted)
{
    const std::size_t gone = std::erase_if(m_marked, [&](const auto& each) {
        const bool goes = !wanted.contains(each.first);
        if (goes)
            each.second.takeBack();
        return goes;
    });
    const std::size_t left = m_marked.size();
    for (const auto& [part, path] : wanted)
        if (!m_marked.contains(part))
            m_marked.emplace(part, path);
    // The display is updated only if a mark went or came, so a search with the same result costs
    // no redrawing.
    if (gone || m_marked.size() > left)
        ZrDisplay::curDisplay()->UpdateDisplay();
}
