// The model transform: drawables say where they are, also in terms of the screen.
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "drawcontext/private/context_state.h"
#include "graphics/window.h"
#include "regeneration/clip_boundaries.h"
#include "runtime/ZrPoint.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// Places, scales, turns and clips what a context draws. Model transforms lie on the stack mp: a
// push adds one matrix and popModelTransform takes one off, so successful pushes and pops have to
// pair up. The pushes that take a behaviour work out their matrix from the current viewport and
// return that matrix alone; without a viewport they use plain model terms. Clip boundaries have a
// list of their own, but take over the transform that holds when they are pushed.
void ZrGiContextImp::pushModelTransform(const ZrGeVector3d& normal)
{
    pushModelTransform(ZrGeMatrix3d::planeToWorld(normal));
}

bool ZrGiContextImp::pushModelTransform(const ZrGeVector3d& normal, const ZrGeVector3d& offset)
{
    // No plane follows from a zero normal. Nothing is pushed then, so after false the caller must
    // not pop.
    if (normal.isZeroLength())
        return false;
    ZrGeMatrix3d matrix = ZrGeMatrix3d::planeToWorld(normal);
    // The offset goes into the matrix as it is: the normal doesn't turn it.
    pushModelTransform(matrix.setTranslation(offset));
    return true;
}

void ZrGiContextImp::pushModelTransform(const ZrGeMatrix3d& matrix)
{
    mp_push(toFlagmat(matrix));
}

void ZrGiContextImp::popModelTransform()
{
    mp_pop();
}

namespace
{
// The plane that the view looks at, or the nearest that it doesn't cut off. Icons are bodies and need room.
double depthOnScreen(const ViewProjection& projection, double room)
{
    // Depths grow towards the eye. From 300 to 100 with room 20, 120 to 280 is left and 0 is
    // clamped to 120. From 130 to 100 the limits would cross (110 and 120), which std::clamp
    // doesn't allow, so the middle is taken, 115.
    const double nearest = projection.nearest() - room, farthest = projection.farthest() + room;
    return nearest < farthest ? (projection.nearest() + projection.farthest()) / 2
                              : std::clamp(0., farthest, nearest);
}

// A pixel's middle, where the view shows it. They count from the corner of the viewport.
ZrGeMatrix3d pixelsToWorld(const ZrViewport& viewport)
{
    const double size = viewport.scale().displayPerPixel;
    // Half a pixel leads from the corner to the middle. With 0.5 units per pixel and xMin 10,
    // pixel 0 lies at 10.25 and pixel 3 at 11.75.
    const ZrGePoint2d origin(viewport.scale().window.xMin + size / 2,
                             viewport.scale().window.yMin + size / 2);
    const ViewProjection& projection = viewport.projection();
    constexpr int iconPixels = 100;
    const double depth = depthOnScreen(projection, iconPixels * size);
    // What one display unit measures at this depth, as perspective makes it vary. All three axes
    // get the same step, so bodies keep their proportions.
    const double step = size * projection.unprojected({1, 0, depth}).x;
    ZrGeMatrix3d matrix;
    return matrix.setCoordSystem(projection.toWorld(projection.unprojected({origin.x, origin.y, depth})),
                                 projection.toWorld(ZrGeVector3d::kXAxis) * step,
                                 projection.toWorld(ZrGeVector3d::kYAxis) * step,
                                 projection.toWorld(ZrGeVector3d::kZAxis) * step);
}

bool isShare(double value)
{
    return value >= 0 && value <= 1;
}

ZrGePoint2d pixelsPerUnit(const ZrGiViewport& viewport)
{
    ZrGePoint3d target;
    viewport.getCameraTarget(target);
    ZrGePoint2d pixels;
    viewport.getNumPixelsInUnitSquare(target, pixels, true);
    // The scale is divided by these, so neither may be zero.
    return {pixels.x > 0 ? pixels.x : 1, pixels.y > 0 ? pixels.y : 1};
}
} // namespace

ZrGeMatrix3d ZrGiContextImp::pushPositionTransform(ZrGiPositionTransformBehavior behavior,
                                                   const ZrGePoint3d& position)
{
    ZrGeMatrix3d matrix = ZrGeMatrix3d::translation(position.asVector());
    if (const ZrViewport* const viewport = GetCurVP()) {
        const ZrGeMatrix3d toWorld = pixelsToWorld(*viewport);
        int left, bottom, right, top;
        viewport->windowBounds(left, bottom, right, top);
        if (behavior == kPositionInViewport && isShare(position.x) && isShare(position.y)) {
            // The shorter side measures both directions: in 800 by 600 pixels, (0.5, 0.5) lies at
            // pixel (300, 300), and a model unit then covers 600 pixels.
            const double size = std::min(right - left, top - bottom);
            matrix = toWorld * ZrGeMatrix3d::scaling(size) * matrix;
        } else if (behavior == kPositionOnScreen)
            matrix = toWorld * matrix;
        else if (behavior == kPositionOnScreenAtTarget)
            matrix = ZrGeMatrix3d::translation(
                (toWorld * ZrGePoint3d(std::round(position.x), std::round(position.y), 0)).asVector());
        else if (behavior == kPositionBesideOrigin) {
            // Where the current transform puts its origin. This has to be read before mp_set below
            // replaces that transform.
            const ZrGePoint3d seen = viewport->cvwtd(toMatrix(mp) * ZrGePoint3d());
            const ZrPoint<int> pixel = viewport->displayToPixel({seen.x, seen.y});
            // Window pixels become pixels from the viewport's corner, as pixelsToWorld counts
            // them: origin at 420, left at 100 and position 12 give 332.
            matrix = toWorld * ZrGeMatrix3d::translation(
                                   {pixel.x - left + position.x, pixel.y - bottom + position.y, 0});
        }
    }
    // Set, not pushed onto the former transform, for the matrix leads to the world already. It
    // still takes a pop to undo.
    mp_set(toFlagmat(matrix));
    return matrix;
}

ZrGeMatrix3d ZrGiContextImp::pushScaleTransform(ZrGiScaleTransformBehavior behavior,
                                                const ZrGePoint3d& factors)
{
    // Equal factors have to stay equal, so both are then multiplied and divided by the same
    // number, whatever the viewport's proportions.
    const bool isUniform = factors.x == factors.y;
    ZrGeScale3d scale{factors.x, factors.y, factors.z};
    const ZrViewport* const viewport = GetCurVP();
    if (viewport && (behavior == kScaleOfViewport || behavior == kScaleOfViewportInPixels)) {
        const double width = viewport->pixelWidth(), height = viewport->pixelHeight();
        const double least = std::min(width, height);
        scale.sx *= isUniform ? least : width;
        scale.sy *= isUniform ? least : height;
        // From here on the third factor given no longer counts; it does only if neither branch is
        // taken.
        scale.sz = scale.sx;
    }
    if (viewport && behavior != kScaleInWorld && behavior != kScaleOfViewport) {
        // kScaleOfViewportInPixels passes through both branches: 0.5 twice in 800 by 600 pixels,
        // at 2 pixels per unit, gives 0.5 * 600 / 2 = 150.
        const ZrGePoint2d pixels = pixelsPerUnit(m->viewportDraw.viewport());
        const double most = std::max(pixels.x, pixels.y);
        scale.sx /= isUniform ? most : pixels.x;
        scale.sy /= isUniform ? most : pixels.y;
        scale.sz = scale.sx;
    }
    const ZrGeMatrix3d matrix = ZrGeMatrix3d::scaling(scale);
    mp_push(toFlagmat(matrix));
    return matrix;
}

ZrGeMatrix3d ZrGiContextImp::pushOrientationTransform(ZrGiOrientationTransformBehavior behavior)
{
    ZrGeMatrix3d matrix;
    const ZrViewport* const viewport = GetCurVP();
    // Otherwise the identity is pushed, so that the caller's pop still has its match.
    if (viewport && behavior != kOrientationOfModel) {
        const ViewProjection& projection = viewport->projection();
        const ZrGeVector3d towardsEye = projection.toWorld(ZrGeVector3d::kZAxis);
        matrix.setCoordSystem({}, projection.toWorld(ZrGeVector3d::kXAxis),
                              projection.toWorld(ZrGeVector3d::kYAxis),
                              behavior == kOrientationToScreen ? towardsEye : ZrGeVector3d::kZAxis);
    }
    mp_push(toFlagmat(matrix));
    return matrix;
}

// Clip boundaries

bool ZrGiContextImp::pushClipBoundary(const ZrGiClipBoundary& boundary)
{
    ClipBoundary pushed(boundary, toMatrix(mp));
    if (!pushed.isValid())
        return false;
    // Fills that still wait belong to the clipping so far and have to go out before it changes.
    flushFill();
    if (boundary.isDrawn && !boundary.points.empty()) {
        const std::vector<ZrGePoint3d> outline = pushed.outline();
        // The outline has been through the model transform already, in the constructor above; the
        // identity keeps it from being applied twice. It is drawn before the boundary joins the
        // list, and so isn't clipped by it.
        mp_set(idmat);
        polyline(static_cast<unsigned>(outline.size()), outline.data(), nullptr, true, -1);
        mp_pop();
    }
    regenBoundaryList().push_back(std::move(pushed));
    return true;
}

bool ZrGiContextImp::popClipBoundary()
{
    flushFill();
    if (isBoundaryClipping())
        regenBoundaryList().pop_back();
    // Tells whether another boundary remains, not whether one was removed: with two pushed, the
    // first call answers true and the second false.
    return isBoundaryClipping();
}

bool ZrGiContextImp::isBoundaryClipping() const
{
    return !regenBoundaryList().empty();
}
