/*
 * Turns the current viewport for the lifetime of an object, and only if the given corners would
 * otherwise be misplaced. The constructor asks areLost(), keeps the present state in m_before, and
 * shows the view that viewOnto() works out. The destructor shows m_before again. An empty m_before
 * means that nothing was changed, so there is nothing to undo.
 */
#include "selection/FacingPlane.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/Silence.h"
#include "database/local_points.h"
#include "regeneration/regenerate.h"
#include "snapping/grid_and_ortho.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/view_state.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

// Works in two passes. With the twist at 0 it measures at which angle the user's X axis appears,
// and turns the view back by that: an axis seen at 30 degrees gets a twist of -30 and lies level.
// Only then can the corners be measured for centre and height.
pview viewOnto(const std::vector<ZrGePoint3d>& corners, pview view, double aspectRatio)
{
    constexpr double room = 2; // round them
    view.direction = inWorld(localUp);
    view.target = inWorld(LocalPoint::ofNumbers(corners[0]));
    view.twist = 0;
    // Clipping distances are measured along the direction of view, so those set for the old
    // direction could cut off objects in the new one.
    view.mode &= ~(ViewMode::Perspective | ViewMode::FrontClipping | ViewMode::BackClipping);
    const ZrGeVector3d right = ViewProjection(view, aspectRatio).toDisplay(inWorld(UserVector(1, 0, 0)));
    view.twist = -std::atan2(right.y, right.x);
    const ViewProjection projection(view, aspectRatio);
    // An inside-out rectangle: united with the first corner it becomes just that point.
    DisplayRect area{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const ZrGePoint3d& corner : corners) {
        const ZrGePoint3d place = projection.toDisplay(inWorld(LocalPoint::ofNumbers(corner)));
        area = area.united({place.x, place.y, place.x, place.y});
    }
    view.centre = area.centre();
    // The wider need decides. An area 40 wide and 10 high in a window of ratio 2 needs max(10, 20)
    // = 20, doubled to a height of 40.
    view.height = room * std::max(area.height(), area.width() / aspectRatio);
    return view;
}

} // namespace

FacingPlane::FacingPlane(const std::vector<ZrGePoint3d>& corners) : m_viewport(GetCurVP())
{
    if (!areLost(corners))
        return;
    ViewState there;
    m_viewport->SaveView(there);
    // Copied before the view is changed below, as the destructor needs the old one.
    m_before = std::make_unique<const ViewState>(there);
    const DisplayRect& window = there.scale.window;
    there.view = viewOnto(corners, there.view, window.width() / window.height());
    show(there);
}

FacingPlane::~FacingPlane()
{
    if (m_before)
        show(*m_before);
}

// What is clicked lies where a line of sight leads, and typed corners elsewhere in the plane.
bool FacingPlane::areLost(const std::vector<ZrGePoint3d>& corners) const
{
    constexpr double partOfPixel = 1e-3;
    if (!m_viewport || m_viewport->isPaperspace() || corners.empty() || !isSeenFromEdge(*m_viewport))
        return false;
    // The tolerance follows the zoom: at 0.5 units per pixel it is 0.0005 units.
    const double same = m_viewport->scale().displayPerPixel * partOfPixel;
    // The corner goes to the display, loses its depth and is projected back onto the user's plane.
    // A clicked one returns to where it was, others don't.
    const auto isClicked = [&](const ZrGePoint3d& corner) {
        const ZrGePoint3d seen = m_viewport->cvltd(corner);
        return m_viewport->cvuvtl({seen.x, seen.y}).distanceTo(corner) <= same;
    };
    const auto isAtHeight = [&](const ZrGePoint3d& corner) {
        return std::abs(corner.z - corners[0].z) <= same;
    };
    // One view can face the corners only if all have the same height. Clicked corners alone need
    // no change.
    return std::ranges::all_of(corners, isAtHeight) && !std::ranges::all_of(corners, isClicked);
}

void FacingPlane::show(const ViewState& state)
{
    const Silence quiet;
    // The way back is recognised by the address of the state, so the destructor must pass
    // *m_before itself and not a copy.
    const bool isOnItsWay = &state != m_before.get();
    m_viewport->RestoreView(state);
    m_viewport->RecalculateScaling(ScalingFlag::Sheet | (isOnItsWay ? 0 : ScalingFlag::KeepSheet));
    const OnlyViewChanges model;
    regenerate(What::View);
}
