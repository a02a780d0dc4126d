/*
 * Converts places and directions between the world, the display and the logical units of a
 * viewport, for callers that hold the viewport as an untyped handle and coordinates as bare
 * arrays. The functions with a handle cast it, let ZrViewport do the arithmetic and copy the
 * result out; their twins without one pass GetCurVP() on. The bool answers are the handle itself
 * read as true or false, so they tell whether there was a viewport, not whether the place can be
 * seen in it.
 */
#include "modules/views/viewport_conversions.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "display/pixel_conversions.h"
#include "geometry/points.h"
#include "graphics/window.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

static const ZrViewport& viewportOf(const void* handle)
{
    // The cast checks nothing: the handle must have been made from a ZrViewport pointer, and
    // callers test it for null first, since a reference comes out.
    return *static_cast<const ZrViewport*>(handle);
}

template <class Place> static void copyTo(double* numbers, const Place& place)
{
    std::copy_n(place.data(), 3, numbers);
}

bool zredCVWTD(const void* viewport, const double* world, double* display, bool perspective)
{
    // The input is gathered into a point before anything is written, so world and display may be
    // the same array.
    if (viewport)
        copyTo(display, viewportOf(viewport).cvwtd({world[0], world[1], world[2]}, perspective));
    return viewport;
}

bool zredCVWTD(const double* world, double* display, bool perspective)
{
    return zredCVWTD(GetCurVP(), world, display, perspective);
}

bool zredCVWTDV(const void* viewport, const double* world, double* display)
{
    if (viewport)
        copyTo(display, viewportOf(viewport).cvwtdv({world[0], world[1], world[2]}));
    return viewport;
}

bool zredCVWTDV(const double* world, double* display)
{
    return zredCVWTDV(GetCurVP(), world, display);
}

bool zredCVDTW(const void* viewport, const double* display, double* world)
{
    if (viewport)
        copyTo(world, viewportOf(viewport).cvdtw({display[0], display[1], display[2]}));
    return viewport;
}

bool zredCVDTW(const double* display, double* world)
{
    return zredCVDTW(GetCurVP(), display, world);
}

bool zredCVDTSC(const void* viewport, double x, double y, int* unitX, int* unitY)
{
    if (viewport) {
        const ZrPoint<int> place = viewportOf(viewport).cvdtsc({x, y});
        *unitX = place.x;
        *unitY = place.y;
    }
    return viewport;
}

bool zredCVDTSC(double x, double y, int* unitX, int* unitY)
{
    return zredCVDTSC(GetCurVP(), x, y, unitX, unitY);
}

bool zredCVSCTD(const void* viewport, int unitX, int unitY, double* x, double* y)
{
    if (viewport) {
        const ZrGePoint2d place = viewportOf(viewport).cvsctd({unitX, unitY});
        *x = place.x;
        *y = place.y;
    }
    return viewport;
}

bool zredCVSCTD(int unitX, int unitY, double* x, double* y)
{
    return zredCVSCTD(GetCurVP(), unitX, unitY, x, y);
}

double zredCvtDispToWorldAndNormalizeZOnly(const void* viewport, double x, double y)
{
    if (!viewport)
        return 0;
    const ZrViewport& seen = viewportOf(viewport);
    const double deeper = seen.cvdtwv(ZrGeVector3d::kZAxis).z;
    // The world height over the display point at depth 0 has to be brought to 0, and it changes by
    // deeper for each unit of depth. With a height of 6 and deeper at -2 the answer is -6 / -2 =
    // 3. Only an exact 0 counts as seen from the edge; without that test the division would have
    // no finite result.
    return deeper == 0 ? 0 : -seen.cvdtw({x, y, 0}).z / deeper;
}

double zredCvtDispToWorldAndNormalizeZOnly(double x, double y)
{
    return zredCvtDispToWorldAndNormalizeZOnly(GetCurVP(), x, y);
}

void CCvPixel::PixelToLogical(ZrPoint<int>& pixel, const ZrViewport* viewport)
{
    if (viewport)
        pixel = viewport->cvdtsc(viewport->pixelToDisplay(pixel));
}

void CCvPixel::LogicalToWorld(const ZrPoint<int>& logical, ZrGePoint3d& world, const ZrViewport* viewport)
{
    if (!viewport)
        return;
    // Depth is 0 on the way through the display, so the world point lies in that display plane,
    // not necessarily in the plane z = 0 of the world.
    const ZrGePoint2d display = viewport->cvsctd(logical);
    world = viewport->cvdtw({display.x, display.y, 0});
}

void CCvPixel::worldToDisplaySpace(const ZrGePoint3d& world, ZrPoint<int>& logical)
{
    WorldToLogical(GetCurVP(), world, logical);
}

bool CCvPixel::UpperLeftPixel(ZrPoint<int>& pixel)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    int left, bottom, right, top;
    viewport->windowBounds(left, bottom, right, top);
    // One step in from the left and one down from the top: bounds with left 100 and top 500 give
    // column 101 and row 499 from below, which WinNormalizeY then counts from above.
    pixel = {left + 1, WinNormalizeY(top - 1)};
    return true;
}

PixelRect CCvPixel::max2DRect(const std::vector<ZrPoint<int>>& points)
{
    PixelRect rect;
    // The first point, known by its address, starts the rectangle, so the default one never enters
    // a union; it is returned only for an empty list. Points (3, 8) and (5, 2) give columns 3 to 5
    // and rows 2 to 8.
    for (const ZrPoint<int>& p : points)
        rect = &p == &points.front() ? PixelRect{p.x, p.y, p.x, p.y} : rect.united({p.x, p.y, p.x, p.y});
    return rect;
}
