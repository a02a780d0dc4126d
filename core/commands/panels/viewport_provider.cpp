// The camera of the current viewport, as panels show and move it.
#include <algorithm>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "display/display_services.h"
#include "panels/providers.h"
#include "viewports/layout_viewports.h"
#include "viewports/perspective.h"
#include "viewports/view_parameters.h"
#include "viewports/ZrViewport.h"
#include "window/locked_viewport.h"
#include "window/view_change.h"
#include "window/viewport_services.h"

ZrDbObjectId ZrDataItemViewportHost::activeViewportId() const
{
    return zredActiveViewportId();
}

ZrDbObjectId ZrDataItemViewportHost::currentViewportId() const
{
    return zredGetCurViewportObjectId();
}

bool ZrDataItemViewportHost::compareToCurrentViewport(const ZrDbViewTableRecord* view) const
{
    return zredCompareToCurrentViewport(view);
}

Zorv::ErrorStatus ZrDataItemViewportHost::restoreCurrentView(ZrDbObjectId view) const
{
    return zredRestoreCurrentView(view);
}

ZrCmColor ZrDataItemViewportHost::viewportOverrideBackgroundColor() const
{
    return zredGetVpOvrBackgColor();
}

// No current viewport counts as locked. The members that change the view rely on this: once this
// has returned false they use GetCurVP() without a test of their own.
bool ZrDataItemViewportHost::isViewportLocked() const
{
    return !GetCurVP() || activeViewportIsLocked();
}

bool ZrDataItemViewportHost::isPaperSpace() const
{
    return workingInPaperSpace();
}

// Without a current viewport the answer is a default point, which a caller can't tell from a real
// location.
ZrGePoint3d ZrDataItemViewportHost::getCurrentLocation(Camera end) const
{
    if (!GetCurVP())
        return {};
    const auto camera = ZrViewParameters::extract(*GetCurVP());
    return end == Camera::Position ? camera.eye : camera.target;
}

// Moves one end of the camera and keeps the other where it was. Returns false, with the view
// unchanged, if the viewport is locked or missing or if both ends would meet, as no direction is
// left then.
bool ZrDataItemViewportHost::updateView(const ZrGePoint3d& point, Camera end) const
{
    if (isViewportLocked())
        return false;
    const auto before = ZrViewParameters::extract(*GetCurVP());
    const ZrGePoint3d eye = end == Camera::Position ? point : before.eye;
    const ZrGePoint3d target = end == Camera::Target ? point : before.target;
    if (eye.isEqualTo(target))
        return false;
    ViewChange change;
    change.view.target = target;
    // The direction runs from the target to the eye, so the order of this subtraction matters.
    change.view.direction = eye - target;
    change.view.centre = {};
    change.view.twist = 0;
    // The height grows with the distance between eye and target: if that goes from 10 to 20, a
    // height of 50 becomes 100. It has to be multiplied and not set, since it starts from the
    // height already in the change.
    change.view.height *= eye.distanceTo(target) / before.eye.distanceTo(before.target);
    return change.show();
}

// Zero stands for no current viewport; setLensLength() never asks for a length that small.
double ZrDataItemViewportHost::getLensLength() const
{
    return GetCurVP() ? GetCurVP()->settings().view.lensLength : 0;
}

bool ZrDataItemViewportHost::setLensLength(double length) const
{
    constexpr double shortest = 0.786, longest = 100'000;
    if (isViewportLocked())
        return false;
    ViewChange change;
    // Lengths out of range are moved to the nearest limit and not refused: 0.5 becomes 0.786 and
    // 200'000 becomes 100'000.
    change.view = throughLens(change.view, std::clamp(length, shortest, longest));
    return change.show();
}

// Without a current viewport the caller's tone is left untouched, so check the status before
// reading it.
Zorv::ErrorStatus ZrDataItemViewportHost::toneOperatorParameters(ZrGiToneOperatorParameters& tone) const
{
    return GetCurVP() ? GetCurVP()->toneOperatorParameters(tone) : ViewportStatus::NoCurrentViewport;
}

Zorv::ErrorStatus
ZrDataItemViewportHost::setToneOperatorParameters(const ZrGiToneOperatorParameters& tone) const
{
    return GetCurVP() ? GetCurVP()->setToneOperatorParameters(tone) : ViewportStatus::NoCurrentViewport;
}
