/*
 * Makes lines in an area available that the current sheet doesn't reach. The constructor does
 * nothing if there are some already. Otherwise it either regenerates with the view in place or,
 * for an area beyond the widest sheet, moves the view. Only the move fills m_before, so only then
 * does the destructor have a view to bring back.
 */
#include "regeneration/ReachingSheet.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/Silence.h"
#include "display/display_queue.h"
#include "regeneration/extents.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/regenerate.h"
#include "spaceviews/SpaceModel.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/view_state.h"
#include "viewports/ZrViewport.h"

ReachingSheet::ReachingSheet(DisplayRect area) : m_viewport(*GetCurVP())
{
    if (getSysVarInt(L"SELECTIONOFFSCREEN") < 1 || !curDwg)
        return;
    // Both come before the question below, which is about lines that are already there.
    generateQueuedGraphics(true);
    followChangedFaces();
    if (m_viewport.hasLinesIn(area))
        return;
    // Cut to what the drawing covers, a huge area may still fit the widest sheet, and the view
    // needn't move.
    if (s_wnd all; windowOfAll(all, 0, m_viewport))
        area = area.sharedWith(DisplayRect::around(all.centre, all.width, all.height));
    const Silence quiet;
    widestSheet().contains(area) ? regenerate(What::FarAway) : goTo(area);
}

ReachingSheet::~ReachingSheet()
{
    if (!m_before)
        return;
    const Silence quiet;
    show(*m_before);
}

// On which pixels can still be told apart.
DisplayRect ReachingSheet::widestSheet() const
{
    const DisplayRect& window = m_viewport.scale().window;
    const double times = ViewScale::largestUnit / std::max(m_viewport.pixelWidth(), m_viewport.pixelHeight());
    return DisplayRect::around(window.centre(), window.width() * times, window.height() * times);
}

// No more is drawn there than a search needs.
void ReachingSheet::goTo(const DisplayRect& area)
{
    constexpr double room = 2; // round it, as lines end at the border of the sheet
    const DisplayRect widest = widestSheet(), window = m_viewport.scale().window;
    ViewState there;
    m_viewport.SaveView(there);
    m_before = std::make_unique<const ViewState>(there);
    there.view.centre = area.centre();
    // The view only grows: an area three times as wide as the widest sheet makes it three times as
    // high, a smaller one leaves the height alone.
    there.view.height *= std::max({1., area.width() / widest.width(), area.height() / widest.height()});
    // For an area 100 wide and a window 40 wide the sheet becomes 200 wide, with 50 to spare on
    // either side.
    there.scale.sheet = DisplayRect::around(area.centre(), room * std::max(area.width(), window.width()),
                                            room * std::max(area.height(), window.height()));
    show(there);
}

void ReachingSheet::show(const ViewState& state)
{
    m_viewport.RestoreView(state);
    m_viewport.RecalculateScaling(ScalingFlag::Sheet | ScalingFlag::KeepSheet);
    const OnlyViewChanges model;
    regenerate(What::View);
}
