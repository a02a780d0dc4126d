#include <algorithm>
#include <cmath>

#include "database/coordinates.h"
#include "graphics/window.h"
#include "variables/system_variables.h"
#include "viewports/private/viewport_state.h"

ZrGePoint3d ZrViewport::cvwtd(const ZrGePoint3d& world, bool perspective) const
{
    return m->projection.toDisplay(world, perspective);
}

ZrGePoint3d ZrViewport::cvdtw(const ZrGePoint3d& display) const
{
    return m->projection.toWorld(display);
}

ZrGeVector3d ZrViewport::cvwtdv(const ZrGeVector3d& world) const
{
    return m->projection.toDisplay(world);
}

ZrGeVector3d ZrViewport::cvdtwv(const ZrGeVector3d& display) const
{
    return m->projection.toWorld(display);
}

ZrGePoint3d ZrViewport::cvltd(const ZrGePoint3d& local) const
{
    ZrGePoint3d world;
    cvltw(local.data(), world.data());
    return cvwtd(world);
}

ZrGePoint3d ZrViewport::cvuvtl(const ZrGePoint2d& display) const
{
    double plane[] = {0, 0, currentElevation()};
    cvutl(plane, plane); // the user's origin may lie higher
    return cvuvtl(display, plane[2]);
}

// Cuts the line of sight with the plane. Seen from its edge, or above its horizon, there is no such point:
// the one before the target counts.
ZrGePoint3d ZrViewport::cvuvtl(const ZrGePoint2d& display, double elevation) const
{
    constexpr double edgeOn = 1e-10, atEye = -1 + 1e-6;
    const auto at = [&](double depth) { return m->projection.unprojected({display.x, display.y, depth}); };
    const bool isPerspective = m->projection.isPerspective();
    const double farther = isPerspective ? -m->projection.cameraDistance() : -1;
    ZrGePoint3d near = cvdtw(at(0));
    cvwtl(near.data(), near.data());
    // As long as the way from the eye. Between two places of the drawing it would be rounded, and the plane
    // may be as far off as the origin is.
    ZrGeVector3d sight = cvdtwv(at(farther) - at(0));
    cvwtlv(sight.data(), sight.data());
    const double share = (elevation - near.z) / sight.z;
    if (std::abs(sight.z) <= edgeOn * sight.length() || (isPerspective && share <= atEye))
        return near;
    ZrGePoint3d point = near + sight * share;
    point.z = elevation;
    return point;
}

ZrPoint<int> ZrViewport::cvdtsc(const ZrGePoint2d& display) const
{
    return m->scale.logical(display.x, display.y);
}

ZrGePoint2d ZrViewport::cvsctd(const ZrPoint<int>& logical) const
{
    return m->scale.display(logical);
}

ZrGePoint2d ZrViewport::pixelToDisplay(const ZrPoint<int>& pixel) const
{
    const ViewScale& scale = m->scale;
    return {scale.window.xMin + (pixel.x - m->left + 0.5) * scale.displayPerPixel,
            scale.window.yMin + (pixel.y - m->bottom + 0.5) * scale.displayPerPixel};
}

ZrPoint<int> ZrViewport::displayToPixel(const ZrGePoint2d& display) const
{
    const ViewScale& scale = m->scale;
    constexpr double farthest = 1e9; // far beyond any window, and sums of it are still numbers
    const auto pixel = [&](double distance) {
        const double pixels = std::floor(distance / scale.displayPerPixel);
        return static_cast<int>(pixels > -farthest ? std::min(pixels, farthest) : -farthest);
    };
    return {m->left + pixel(display.x - scale.window.xMin), m->bottom + pixel(display.y - scale.window.yMin)};
}

PixelRect ZrViewport::logicalView() const
{
    const DisplayRect& window = m->scale.window;
    const ZrPoint<int> from = m->scale.logical(window.xMin, window.yMin);
    const ZrPoint<int> to = m->scale.logical(window.xMax, window.yMax);
    return {from.x, from.y, to.x - 1, to.y - 1};
}
