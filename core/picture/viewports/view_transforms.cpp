/*
 * Converts points between world, local, user, display and pixel coordinates by way of the current
 * viewport. The functions on three doubles pass a small function to convert, which looks up the
 * viewport, calls it and writes the result back in place.
 */
#include "viewports/view_transforms.h"

#include <cstdlib>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "runtime/ZrPoint.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
ZrGePoint3d pointAt(const double* point)
{
    return {point[0], point[1], point[2]};
}

// The function gets its result before the first coordinate is written, so it may read the same
// three doubles that are then overwritten.
template <class Function> bool convert(double* point, const Function& function)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    const auto result = function(*viewport);
    point[0] = result.x;
    point[1] = result.y;
    point[2] = result.z;
    return true;
}
} // namespace

bool cvwtd(double* point, bool perspective)
{
    return convert(point,
                   [&](const ZrViewport& viewport) { return viewport.cvwtd(pointAt(point), perspective); });
}

bool cvdtw(double* point)
{
    return convert(point, [&](const ZrViewport& viewport) { return viewport.cvdtw(pointAt(point)); });
}

bool cvltd(double* point)
{
    return convert(point, [&](const ZrViewport& viewport) { return viewport.cvltd(pointAt(point)); });
}

ZrGePoint2d inPicture(ZrGePoint3d local)
{
    // The answer is ignored: without a current viewport the local x and y come back as they were.
    cvltd(local.data());
    return {local.x, local.y};
}

bool cvdtwv(double* vector)
{
    return convert(vector, [&](const ZrViewport& viewport) {
        return viewport.projection().toWorld(pointAt(vector).asVector());
    });
}

bool userToDisplay(double* point)
{
    // Has to come before cvutl, which already overwrites the point; testing in cvltd alone would
    // leave it half converted on failure.
    if (!GetCurVP())
        return false;
    cvutl(point, point);
    return cvltd(point);
}

bool pixelToLocal(int x, int y, double* point)
{
    return convert(point, [&](const ZrViewport& viewport) {
        return viewport.cvuvtl(viewport.pixelToDisplay({x, y}));
    });
}

bool localToPixel(const double* point, int* x, int* y)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    // Goes through display coordinates and drops their z, since a pixel has no depth.
    const ZrGePoint3d display = viewport->cvltd(pointAt(point));
    const ZrPoint<int> pixel = viewport->displayToPixel({display.x, display.y});
    *x = pixel.x;
    *y = pixel.y;
    return true;
}
