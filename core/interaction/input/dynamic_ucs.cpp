// The user's coordinate system lies down on the face under the pointer while a point is asked for, and stays
// there until the command ends. UCSDETECT.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/pointer_position.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "cursor/ZrCursor.h"
#include "database/local_points.h"
#include "dynamicinput/CZrPointerInput.h"
#include "geometry/plane.h"
#include "input/CZrGetUserInput.h"
#include "notices/ZrEdUcsReactor.h"
#include "requests/drawing_face.h"
#include "requests/request_bits.h"
#include "settings/preference_block.h"
#include "snapping/bent_faces.h"
#include "snapping/object_snap.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"
#include "viewaids/grid.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/view_setup.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

// In a document.
struct FollowedFace {
    std::optional<DrawingFace> face;
    std::unique_ptr<OverlayPicture> highlight;
    std::optional<bool> labelsBefore; // of the crosshair, which has its own setting on faces
    std::optional<ZrPoint<int>> rest; // where the pointer was when the question came
    bool hasMoved = false;            // since then
};

FollowedFace& followed()
{
    return GetDocGlobals()->part<FollowedFace>();
}

void highlight(FollowedFace& followed)
{
    const ZrViewport* const viewport = GetCurVP();
    followed.highlight.reset();
    if (!followed.face || !viewport)
        return;
    OverlayPicture::Area area;
    area.colour = ComplexColor::rgb(255, 255, 255);
    area.fill = 40;
    area.isDashed = true;
    for (const ZrGePoint3d& corner : followed.face->outline) {
        const ZrGePoint3d seen = viewport->cvwtd(corner);
        area.corners.emplace_back(seen.x, seen.y);
    }
    followed.highlight = std::make_unique<OverlayPicture>();
    followed.highlight->show({area});
}

ZrGePlane planeOf(const ZrDbUcsPlane& system)
{
    return {system.origin(), system.xAxis(), system.yAxis()};
}

const ZrDbUcsPlane& ownPlane()
{
    const ZrRegenGlobals& regen = *GetRegenGlobals();
    return regen.getRestoreUCS() ? regen.getOrigUCSPlane() : *csps;
}

// Until the command ends. `reach` is that of the grid there; 0: as far as ever.
void layPlane(const ZrDbUcsPlane& plane, double reach)
{
    ZrRegenGlobals& regen = *GetRegenGlobals();
    if (!regen.getRestoreUCS()) {
        regen.setOrigUCSPlane(*csps);
        regen.setRestoreUCS(true);
    }
    turnUcs(plane, true);
    GetDocGlobals()->part<GridOnFace>().reach = reach;
}

// Of faces he sees nothing there: what he draws lies on the ground of his plan.
bool isPlanOfLines()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && !hidesLines(*viewport) && !viewport->projection().isPerspective() &&
           viewport->cvdtwv(ZrGeVector3d::kZAxis).isCodirectionalTo(ownPlane().zAxis());
}

// Whoever snaps to the centre of a hole means the face round it, though nothing of that lies under the
// pointer.
std::optional<DrawingFace> faceMeant(const ZrGePoint3d& local, int snapModes)
{
    std::optional<DrawingFace> under = faceUnder(local);
    const FoundSnap snap = snapModes & SnapMode::Centre ? snapUnder(local, snapModes) : FoundSnap();
    if (snap.mode != SnapMode::Centre || (under && planeOf(under->plane).isOn(snap.point)))
        return under;
    const ZrGeVector3d up = under ? under->plane.zAxis() : ownPlane().zAxis();
    std::optional<DrawingFace> round = faceRoundCentre(snap.point);
    return round && !round->plane.zAxis().isParallelTo(up) ? round : under;
}

// So that what has the current elevation in it goes through the place.
void putAtElevation(ZrDbUcsPlane& plane, const ZrGePoint3d& place)
{
    const ZrGeVector3d up = plane.zAxis();
    const double height = (place - plane.origin()).dotProduct(up) - currentElevation();
    plane.setOrigin(plane.origin() + up * height);
}

bool drawsIn(const ZrDbUcsPlane& plane)
{
    ZrDbUcsPlane own = ownPlane();
    const bool isGround = planeOf(plane).isCoplanarTo(planeOf(own));
    own.setOrigin(own.origin() + own.zAxis() * currentElevation());
    return isGround || planeOf(plane).isCoplanarTo(planeOf(own));
}

// On a face in the plane where he draws anyway the user keeps his axes. So he does on thick flat objects:
// whoever draws these goes on to type places of his plan.
std::optional<DrawingFace> faceToDrawOn(const ZrGePoint3d& local, int snapModes)
{
    std::optional<DrawingFace> face = isPlanOfLines() ? std::nullopt : faceMeant(local, snapModes);
    return face && !face->isGrown && !drawsIn(face->plane) ? face : std::nullopt;
}

} // namespace

bool CZrGetUserInput::GetDUCSMode()
{
    const bool isOn = getSysVarInt(L"UCSDETECT") == 1;
    if (!isOn && followed().face)
        restoreOrigUCS();
    return isOn;
}

// Else it would decide what typed coordinates mean where the user has forgotten it.
bool CZrGetUserInput::hasPointerMoved()
{
    FollowedFace& now = followed();
    const ZrPoint<int> place = zredGetCurrentCursorPos();
    if (!now.rest)
        now.rest = place;
    now.hasMoved = now.hasMoved || place != *now.rest;
    return now.hasMoved;
}

bool CZrGetUserInput::SetTrackedUCS(const double* point, int snapModes)
{
    ZrString typed;
    if (const CZrPointerInput* const boxes = CZrPointerInput::current();
        boxes && boxes->getInputWndContents(typed))
        return false; // coordinates are meant in the system in which they were begun
    ZrRegenGlobals& regen = *GetRegenGlobals();
    FollowedFace& now = followed();
    std::optional<DrawingFace> face = faceToDrawOn({point[0], point[1], point[2]}, snapModes);
    if (!face) {
        if (!regen.getRestoreUCS()) // also one that an earlier point of the command was clicked on
            return false;
        restoreOrigUCS();
        return true;
    }
    if (now.face && now.face->entity == face->entity && now.face->id == face->id)
        return false;
    ZrEdUcsReactorManager& listeners = ZrEdUcsReactorManager::instance();
    if (!listeners.notifyDynamicUcsDetected(face->entity, face->id, planeOf(face->plane)))
        return false;
    ZrDbUcsPlane plane = face->plane;
    putAtElevation(plane, plane.origin());
    layPlane(plane, std::max(face->halfWidth, face->halfHeight));
    now.face = std::move(face);
    if (!now.labelsBefore)
        now.labelsBefore = prefs().CROSSHAIRLABEL;
    zredSetCrosshairLabelDisplay(prefs().CROSSHAIRLABELUCS);
    highlight(now);
    return true;
}

void CZrGetUserInput::UnsetTrackedUCS(bool notify)
{
    FollowedFace& now = followed();
    now.rest.reset();
    now.hasMoved = false;
    now.highlight.reset();
    if (const std::optional<bool> labels = std::exchange(now.labelsBefore, std::nullopt))
        zredSetCrosshairLabelDisplay(*labels);
    const std::optional<DrawingFace> face = std::exchange(now.face, std::nullopt);
    if (face && notify)
        ZrEdUcsReactorManager::instance().notifyDynamicUcsSet(face->entity, face->id, *csps, face->halfWidth,
                                                              face->halfHeight);
}

void CZrGetUserInput::restoreOrigUCS()
{
    ZrRegenGlobals& regen = *GetRegenGlobals();
    UnsetTrackedUCS(false);
    if (!regen.getRestoreUCS())
        return;
    turnUcs(regen.getOrigUCSPlane(), true);
    regen.setRestoreUCS(false);
    ZrEdUcsReactorManager::instance().notifyDynamicUcsRestored();
}

std::optional<ZrGePoint3d> CZrGetUserInput::placeToLiftTo(const ZrGePoint3d& local)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || isPlanOfLines())
        return {};
    if (const std::optional<DrawingFace> face = faceUnder(local))
        return face->isGrown && !drawsIn(face->plane) ? std::optional(face->place) : std::nullopt;
    if (!hidesLines(*viewport))
        return {};
    const ZrGePoint3d pick = inWorld(LocalPoint::ofNumbers(local));
    const std::optional<BentFace> bent = bentFaceUnder(pick);
    const std::optional<ZrGePoint3d> wall = placeOnWallUnder(pick);
    const bool isWallNearer = wall && (!bent || (*wall - bent->place).dotProduct(bent->towardsViewer) > 0);
    return isWallNearer ? wall : bent ? std::optional(bent->place) : std::nullopt;
}

// Typed numbers go on to mean the same.
void CZrGetUserInput::liftPlaneTo(const ZrGePoint3d& place)
{
    ZrDbUcsPlane plane = *csps;
    putAtElevation(plane, place);
    layPlane(plane, 0);
    ud_xset(static_cast<int>(InputExtended::KeepDynamicUcsOrigin));
}

void CZrGetUserInput::beginPlaneAt(const double* point)
{
    ZrRegenGlobals* const regen = GetRegenGlobals();
    if (dragret || !regen || !regen->getRestoreUCS() ||
        ud_xtest(static_cast<int>(InputExtended::KeepDynamicUcsOrigin)))
        return;
    ZrDbUcsPlane plane = *csps;
    const ZrGePoint3d place = inWorld(LocalPoint(point[0], point[1], point[2]));
    plane.moveOrigin(place, csps == &psps);
    putAtElevation(plane, place);
    turnUcs(plane, true);
    ZrEdUcsReactorManager::instance().notifyUcsChangeWasDynamicOriginUpdate();
    regen->setInitialDUCSPick(true);
}
