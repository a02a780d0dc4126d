/*
 * Turns a viewport's view into a camera in world coordinates and writes such a camera back into a
 * view. Both ways rest on one relation: the distance of the eye is to the diagonal of the field as
 * the lens length is to that of the film. extract solves it for the distance, applyTo for the
 * lens.
 */
#include "viewports/view_parameters.h"

#include <cmath>

#include "settings/preference_block.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double least = 1e-10, usualLens = 50, filmDiagonal = 42; // millimetres
}

ZrViewParameters ZrViewParameters::extract(const ZrViewport& viewport)
{
    constexpr double wholeWay = 1e6; // the setting counts ten-thousandths of a percent
    const pview view = viewport.to_pview();
    const double aspectRatio = viewport.owdsar();
    const ZrGeVector3d direction =
        view.direction.length() > least ? view.direction.normal() : ZrGeVector3d::kZAxis;
    const double lens = view.lensLength > least ? view.lensLength : usualLens;

    ZrViewParameters camera;
    // The centre is an offset in the picture, so it is turned into the world and added. applyTo
    // can then set it to zero.
    camera.target = view.target + viewport.cvdtwv({view.centre.x, view.centre.y, 0});
    // With aspect ratio 0.75, height 10 and lens 50 the diagonal is 12.5 and the eye stands 12.5 *
    // 50 / 42 = 14.88 away.
    camera.eye = camera.target + direction * (std::hypot(aspectRatio, 1) * lens * view.height / filmDiagonal);
    camera.up = viewport.cvdtwv(ZrGeVector3d::kYAxis);
    camera.fieldWidth = aspectRatio * view.height;
    camera.fieldHeight = view.height;
    camera.isPerspective = view.mode & ViewMode::Perspective;
    camera.isFrontClipped = view.mode & ViewMode::FrontClipping;
    camera.isBackClipped = view.mode & ViewMode::BackClipping;
    const bool isClippedAtEye = camera.isFrontClipped && !(view.mode & ViewMode::FrontClipNotAtEye);
    // A plane at the eye has no distance of its own, so it gets that of the eye. applyTo keeps it
    // as a fixed distance.
    camera.frontClip = isClippedAtEye ? camera.eye.distanceTo(camera.target) : view.frontClip;
    camera.backClip = view.backClip;
    camera.perspectiveClip = camera.isPerspective ? prefs().PERSPECTIVECLIP / wholeWay : 0;
    return camera;
}

void ZrViewParameters::applyTo(pview& view, double aspectRatio) const
{
    const ZrGeVector3d towardsEye = eye - target;
    const double distance = towardsEye.length();
    // Without a direction or a height the view stays wholly as it was; written this way round, the
    // tests also catch NaN.
    if (!(distance > least) || !(fieldHeight > 0))
        return;
    const ZrGeVector3d direction = towardsEye / distance, right = direction.perpVector();
    view.target = target;
    view.centre = {};
    view.direction = towardsEye;
    // The angle is zero when up equals direction x right, and a quarter turn when it equals right.
    view.twist = std::atan2(up.dotProduct(right), up.dotProduct(direction.crossProduct(right)));
    // The whole field has to fit: 20 x 5 in a window of ratio 2 needs height 10, not 5.
    view.height = std::max(fieldHeight, fieldWidth / aspectRatio);
    if (isPerspective)
        view.lensLength = distance * filmDiagonal / (std::hypot(aspectRatio, 1) * view.height);
    view.frontClip = frontClip;
    view.backClip = backClip;
    view.mode =
        static_cast<short>((view.mode & ViewMode::UcsFollow) | (isPerspective ? ViewMode::Perspective : 0) |
                           (isFrontClipped ? ViewMode::FrontClipping | ViewMode::FrontClipNotAtEye : 0) |
                           (isBackClipped ? ViewMode::BackClipping : 0));
}
