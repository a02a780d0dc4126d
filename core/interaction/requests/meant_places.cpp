/*
 * Works out which place in space a given point stands for, from how it came about and how the
 * current viewport shows it. Clicks are judged along the line of sight, typed numbers along the up
 * direction of the user's coordinates. The state is read from the document's input and from the
 * history of the current point, so answers hold only until the next one is given.
 */
#include "requests/meant_places.h"

#include <cmath>

#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "requests/drawing_face.h"
#include "requests/input_records.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"

bool saysHeight()
{
    ZrEdImpInputPointManager* const points = currentInputPointManager();
    const bool isFiltered = points && points->pointInfo().history & PointHistory::FilteredCoordinates;
    return isHeightTyped() || isFiltered || !GetCurVP() ||
           !GetCurVP()->settings().view.direction.isParallelTo(inWorld(localUp));
}

bool liesStraightFrom(const ZrGePoint3d& typed, const ZrGePoint3d& other)
{
    // The cross product drops the part along up, so only the distance beside that line counts.
    // From (1,2,0) to (1,2,5) it is zero with up along Z.
    return (other - typed).crossProduct(inWorld(localUp)).length() <= zr::roundingOnCurves(typed);
}

// Needs a current viewport, which isn't tested here. For typed places, up is turned round only if
// it clearly points away from the viewer; seen from the edge, it stays as it is.
ZrGeVector3d wayToWhatIsMeant()
{
    constexpr double edgeOn = 1e-6;
    const ZrGeVector3d up = inWorld(localUp), towardsViewer = GetCurVP()->settings().view.direction.normal();
    if (!documentInput()->tentativeIsTyped)
        return towardsViewer;
    return towardsViewer.dotProduct(up) < -edgeOn ? -up : up;
}

double shownStep()
{
    constexpr int architectural = 4; // from there on lengths have fractions
    // With LUPREC at 4, decimal units give 0.0001 and fractional ones 1/16.
    return std::pow(getSysVarInt(L"LUNITS") < architectural ? 10. : 2., -getSysVarInt(L"LUPREC"));
}

bool isMeantNearer(const ZrGePoint3d& click, const ZrGePoint3d& first, const ZrGePoint3d& second)
{
    const bool isNearerInSpace = click.distanceTo(first) < click.distanceTo(second);
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || isHeightTyped())
        return isNearerInSpace;
    if (documentInput()->tentativeIsTyped) {
        const ZrGeVector3d up = wayToWhatIsMeant();
        const auto beside = [&](const ZrGePoint3d& place) {
            return (place - click).crossProduct(up).length();
        };
        // Positive if the first is nearer. Differences within rounding say nothing, as with two
        // places straight above each other, so the distance in space decides.
        const double less = beside(second) - beside(first);
        return std::abs(less) < zr::roundingAt(click) ? isNearerInSpace : less > 0;
    }
    const ViewProjection& projection = viewport->projection();
    // Such places have no usable position on the screen. The first wins if only the second is
    // behind the eye, and loses in both other cases.
    if (projection.isBehindEye(first) || projection.isBehindEye(second))
        return !projection.isBehindEye(first);
    const auto seen = [&](const ZrGePoint3d& place) {
        const ZrGeVector3d way = viewport->cvwtd(place) - viewport->cvwtd(click);
        return std::hypot(way.x, way.y);
    };
    const double less = seen(second) - seen(first);
    // Less than a pixel apart nobody can tell them by eye, so space decides here, too.
    return std::abs(less) < viewport->scale().displayPerPixel ? isNearerInSpace : less > 0;
}

bool isClickedFreely()
{
    // Snapping to the grid, ortho and polar tracking aren't among these: such points still count
    // as clicked freely.
    constexpr int hasOwnPlace = PointHistory::Typed | PointHistory::Distance | PointHistory::ObjectSnapped |
                                PointHistory::ObjectTracked | PointHistory::GivenByProgram;
    ZrEdImpInputPointManager* const points = currentInputPointManager();
    return GetCurVP() && points && !documentInput()->tentativeIsTyped &&
           !(points->pointInfo().history & hasOwnPlace);
}

bool isSnappedTo()
{
    ZrEdImpInputPointManager* const points = currentInputPointManager();
    return points && points->pointInfo().history & PointHistory::ObjectSnapped;
}

ZrGePoint3d seenIn(const ZrGePlane& plane, const ZrGePoint3d& given)
{
    constexpr double edgeOn = 1e-6;
    // Also makes sure that there is a viewport, which is used without a test below.
    if (!isClickedFreely())
        return given;
    const ZrViewport& viewport = *GetCurVP();
    const ZrGeVector3d way = sightThrough(viewport, viewport.cvwtd(given)).towardsViewer;
    const double share = way.dotProduct(plane.normal());
    // Follows the line of sight to the plane. With the plane at Z 0, the place (0,0,5) and the way
    // (0.6,0,0.8), the share is 0.8, the step 6.25 and the result (-3.75,0,0). Close to edge-on
    // the step would grow without bounds, so the place is kept.
    return std::abs(share) > edgeOn ? given - way * (plane.signedDistanceTo(given) / share) : given;
}

ZrGePoint3d seenLevelWith(const ZrGePoint3d& other, const ZrGePoint3d& given)
{
    return seenIn(ZrGePlane(other, inWorld(localUp)), given);
}
