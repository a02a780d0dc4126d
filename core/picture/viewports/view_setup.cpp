/*
 * Changes the coordinate system in csps and works out angles that depend on it or on a view. Every
 * change of the plane here goes through turnUcs to establishUcs, which runs estcs1 between the two
 * notices to listeners. csps must hold the new plane before establishUcs is called.
 */
#include "viewports/view_setup.h"

#include <cmath>
#include <numbers>

#include "application/alerts.h"
#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrRegenGlobals.h"
#include "database/coordinates.h"
#include "geometry/classic_vectors.h"
#include "geometry/matrices.h"
#include "notices/ZrEdUcsReactor.h"
#include "viewports/message_names.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using std::numbers::pi;

void establishUcs(bool quiet)
{
    if (!quiet)
        ZrEdUcsReactorManager::instance().notifyUcsWillChange(csps->toWorld());
    estcs1();
    if (!quiet)
        ZrEdUcsReactorManager::instance().notifyUcsChanged();
    statusLineChanges(StatusLinePart::Coordinates);
}

void turnUcs(const ZrDbUcsPlane& plane, bool quiet)
{
    // The last point is kept in user coordinates, so it goes to the world before the plane changes
    // and returns after estcs1. If the origin moves from 0,0,0 to 10,0,0, a last point of 12,0,0
    // becomes 2,0,0.
    double last[3];
    cvltw(csps->lastPoint, last);
    static_cast<ZrDbUcsPlane&>(*csps) = plane;
    establishUcs(quiet);
    cvwtl(last, csps->lastPoint);
}

void estcs1_warning(int code)
{
    constexpr unsigned texts[] = {Message::UcsAxesInLine, Message::UcsOriginTooFar, Message::UcsNotFound};
    // The code is an index into the texts: 0 to 2 give an alert, all others nothing.
    if (code >= 0 && code < static_cast<int>(std::size(texts)))
        alert(rcCoreMsg(texts[code]));
}

bool isUcsWorld()
{
    return csps->isWorld();
}

void keepUcs(ZrDbUcsPlane& saved)
{
    saved = *csps;
}

void putUcsBack(const ZrDbUcsPlane& saved)
{
    turnUcs(saved, false);
}

void useWorldUcs()
{
    putUcsBack({});
}

double calcviewtwist(const ZrGeVector3d& up, const ZrGeVector3d& direction)
{
    constexpr double shortest = 1e-10;
    pview view;
    view.direction = direction;
    const ZrGeVector3d seen = ViewProjection(view, 1).toDisplay(up);
    // Seen along the line of sight, up is a mere point and has no angle.
    if (std::abs(seen.x) <= shortest && std::abs(seen.y) <= shortest)
        return 0;
    // Up that appears along x gives a quarter turn; along y it gives 0.
    return fixangle(pi / 2 - std::atan2(seen.y, seen.x));
}

// Isometric grids have three planes: left, top, right.
SnapAxes dsrot()
{
    constexpr double edgeOn = 0.0175;
    constexpr SnapAxes isometric[] = {{-pi / 6, pi / 2}, {-pi / 6, pi / 6}, {pi / 6, pi / 2}};
    constexpr SnapAxes rectangular{0, pi / 2};
    const ZrViewport* const viewport = GetCurVP();
    // A plane seen almost edge-on would let both axes fall into one line, so the plain right angle
    // serves instead.
    if (!viewport || std::abs(viewport->cvwtdv(csps->zAxis()).z) < edgeOn)
        return rectangular;
    const ViewportSettings& settings = viewport->settings();
    // The remainder keeps the index inside the table: pair 3 is pair 0 again.
    const SnapAxes axes =
        settings.isometricSnap ? isometric[settings.snapIsoPair % std::size(isometric)] : rectangular;
    const auto inPicture = [&](double angle) {
        const ZrGeVector3d user(std::cos(angle + settings.snapAngle), std::sin(angle + settings.snapAngle),
                                0);
        ZrGeVector3d world = user;
        zrdbUcs2Wcs(world);
        const ZrGeVector3d seen = viewport->cvwtdv(world);
        const double direction = fixangle(std::atan2(seen.y, seen.x));
        // A grid line has no front end, so opposite directions count as one: 3/2 pi becomes pi/2.
        return direction > pi ? direction - pi : direction;
    };
    return {inPicture(axes.first), inPicture(axes.second)};
}

void resetDUCS()
{
    ZrRegenGlobals* const regen = GetRegenGlobals();
    if (!regen || !regen->getRestoreUCS())
        return;
    // Quiet, so listeners hear only of the restored dynamic system, once the plane is back and the
    // flag is cleared. A second call then does nothing.
    turnUcs(regen->getOrigUCSPlane(), true);
    regen->setRestoreUCS(false);
    ZrEdUcsReactorManager::instance().notifyDynamicUcsRestored();
}
