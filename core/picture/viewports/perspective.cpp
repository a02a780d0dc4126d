#include "viewports/perspective.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbHeader.h"
#include "geometry/corners.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Where along the line of sight the drawing lies, from the target. What is far off in depth is no reason to
// leave the place that the user looks at.
double depthOfDrawing(const ViewProjection& flat, double eyeDistance)
{
    const ZrDbHeader* const header = activeHeader();
    if (!header || header->extmin().x > header->extmax().x)
        return 0;
    double least = HUGE_VAL, most = -HUGE_VAL;
    for (const ZrGePoint3d& corner : zr::cornersOf(header->extmin(), header->extmax())) {
        const double depth = flat.toDisplay(corner).z;
        least = std::min(least, depth);
        most = std::max(most, depth);
    }
    return most - least < eyeDistance ? (least + most) / 2 : std::clamp(0., least, most);
}
} // namespace

pview aboutItsTarget(const pview& before, double aspectRatio, std::optional<double> given)
{
    pview view = before;
    if (view.mode & ViewMode::Perspective || view.direction.isZeroLength())
        return view;
    const ViewProjection flat(view, aspectRatio);
    const double depth = given ? *given : depthOfDrawing(flat, eyeDistance(view, aspectRatio));
    view.target = flat.toWorld(ZrGePoint3d(view.centre.x, view.centre.y, depth));
    view.centre = {};
    view.frontClip -= depth;
    view.backClip -= depth;
    return view;
}

pview withoutCuts(const pview& view)
{
    pview whole = view;
    whole.mode = static_cast<short>(view.mode & ~(ViewMode::FrontClipping | ViewMode::BackClipping));
    return whole;
}

// How far the drawing reaches from the middle of the window, in half windows: up to 1 it is seen whole.
static double reachInWindow(const pview& view, double aspectRatio)
{
    const ZrDbHeader& header = *activeHeader();
    const ViewProjection projection(withoutCuts(view), aspectRatio);
    double reach = 0;
    for (const ZrGePoint3d& corner : zr::cornersOf(header.extmin(), header.extmax())) {
        if (projection.isBehindEye(corner))
            return HUGE_VAL;
        const ZrGePoint3d seen = projection.toDisplay(corner);
        reach = std::max({reach, std::abs(seen.x - view.centre.x) * 2 / (view.height * aspectRatio),
                          std::abs(seen.y - view.centre.y) * 2 / view.height});
    }
    return reach;
}

pview intoPerspective(const pview& before, double aspectRatio)
{
    pview view = aboutItsTarget(before, aspectRatio);
    if (view.mode & ViewMode::Perspective || view.direction.isZeroLength())
        return view;
    constexpr double nearlyWhole = 1.3; // the box round all has empty corners, which may lie outside
    const double reach = activeHeader() ? reachInWindow(view, aspectRatio) : HUGE_VAL;
    view.mode |= ViewMode::Perspective;
    constexpr int mostSteps = 50; // what is near looks larger now
    constexpr double step = 1.05;
    for (int i = 0; i < mostSteps; ++i, view.height *= step) {
        view.direction = view.direction.normal() * eyeDistance(view, aspectRatio);
        if (reach > nearlyWhole || reachInWindow(view, aspectRatio) <= std::max(reach, 1.))
            break;
    }
    return view;
}

pview outOfPerspective(const pview& before, double aspectRatio)
{
    pview view = before;
    if (!(view.mode & ViewMode::Perspective))
        return view;
    const double smaller = view.direction.length() / eyeDistance(view, aspectRatio);
    view.height *= smaller;
    view.mode = static_cast<short>(view.mode & ~ViewMode::Perspective);
    // Without perspective any target serves; most views have theirs at the origin.
    view.target = {};
    const ZrGePoint3d target = ViewProjection(view, aspectRatio).toDisplay(before.target);
    view.centre = {target.x + view.centre.x * smaller, target.y + view.centre.y * smaller};
    view.frontClip += target.z;
    view.backClip += target.z;
    return view;
}

pview throughLens(const pview& before, double millimetres)
{
    pview view = before;
    view.height *= before.lensLength / millimetres;
    view.lensLength = millimetres;
    return view;
}

void ZrViewport::setPerspective(bool isOn)
{
    pview& view = settings().view;
    const double aspectRatio = settings().aspectRatio;
    view = isOn ? intoPerspective(view, aspectRatio) : outOfPerspective(view, aspectRatio);
    EstablishViewTransform();
}
