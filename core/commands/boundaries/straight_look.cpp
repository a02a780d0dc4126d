/*
 * Works out what is seen from straight before the user's plane in the current viewport. Heights
 * run along the plane's normal, and sideOfViewer() tells which way along it leads to the viewer.
 * StraightLook keeps the present view or makes one that faces the plane, and faces() fetches what
 * hides things within its window, which reachOver() widens. coversOver() pierces the model
 * instead, with a line from the place towards the viewer, and sorts what it meets.
 */
#include "boundaries/straight_look.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "application/ZrRegenGlobals.h"
#include "database/local_points.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "geometry/corners.h"
#include "regeneration/extents.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/seen_surfaces.h"
#include "requests/meant_places.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShadedCopies.h"
#include "spaceviews/SpaceModel.h"
#include "variables/system_variables.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

bool isSeenStraight()
{
    const ZrViewport& viewport = *GetCurVP();
    return !viewport.projection().isPerspective() &&
           viewport.cvdtwv(ZrGeVector3d::kZAxis).isParallelTo(planeNormal());
}

// A plane parallel to the world's XY plane counts only while getRestoreUCS() is set, a tilted one
// in whatever view isn't straight.
bool isOnWallSeenAslant()
{
    return !isSeenStraight() &&
           (GetRegenGlobals()->getRestoreUCS() || !planeNormal().isParallelTo(ZrGeVector3d::kZAxis));
}

bool mayMeanTops()
{
    return hidesLines(*GetCurVP()) && getSysVarInt(L"UCSDETECT") == 1 && currentElevation() == 0;
}

// Counted from the world's origin, as planeElevation() is, so the two can be subtracted.
static double heightOf(const ZrGePoint3d& place)
{
    return place.asVector().dotProduct(planeNormal());
}

// In perspective the height of the eye decides, as directions of sight differ from place to place;
// in a parallel view the one direction does. Amounts up to 1e-6 count as on edge and give 0, which
// is no direction, so callers test for it before they multiply the normal by it.
double sideOfViewer()
{
    constexpr double edgeOn = 1e-6;
    const ViewProjection& projection = GetCurVP()->projection();
    const double side = projection.isPerspective()
                            ? heightOf(projection.eye()) - planeElevation()
                            : projection.toWorld(ZrGeVector3d::kZAxis).dotProduct(planeNormal());
    return std::fabs(side) > edgeOn ? std::copysign(1, side) : 0;
}

// Over a place. Who stands in a room doesn't see its roof from above, nor does who has cut it away.
static double highestSeen(const ZrGePoint3d& ground)
{
    const ViewProjection& projection = GetCurVP()->projection();
    const double toEye = projection.isPerspective() ? std::fabs(heightOf(projection.eye()) - heightOf(ground))
                                                    : HUGE_VAL,
                 nearer = projection.toDisplay(planeNormal() * sideOfViewer()).z, // for each unit higher
        toCut = projection.nearest() - projection.toDisplay(ground, false).z;
    // The depth left before the front cut, divided by the depth that each unit of height gains: 30
    // left at 0.5 for each unit allows 60, unless the eye is lower. Ground already before the cut
    // gives 0. In a parallel view toEye is infinite, so the cut alone limits it.
    return nearer > 0 ? std::clamp(toCut / nearer, 0., toEye) : toEye;
}

// From as high as the viewer is, or as he has said that he works.
static pview viewFromBefore(const ZrGePoint3d& local, bool isHeightSaid)
{
    pview view = GetCurVP()->settings().view;
    // The place becomes the target, so a centre of zero has it in the middle, and the front clip,
    // counted from the target, is a height over the place.
    view.target = inWorld(LocalPoint::ofNumbers(local));
    view.direction = planeNormal() * sideOfViewer();
    view.centre = {};
    view.twist = 0;
    view.mode = ViewMode::FrontClipping;
    view.frontClip = isHeightSaid ? shownStep() : highestSeen(view.target);
    return view;
}

StraightLook::StraightLook(const ZrGePoint3d& local) : m_height(local.z)
{
    const ZrViewport& viewport = *GetCurVP();
    // A typed place has its height said if a level was typed with it, or if the view is one where
    // tops can't be meant.
    const bool isTyped = documentInput()->tentativeIsTyped,
               isHeightSaid = isTyped && (isLevelTyped() || !mayMeanTops());
    // Three outcomes: a straight view is taken as it is unless a height was said; typed numbers
    // get a view made for them; otherwise, as for a point picked aslant or a plane seen on edge,
    // m_view stays empty. Then faces() gives null and reachOver() false.
    if (isSeenStraight() && !isHeightSaid) {
        m_view = viewport.settings().view;
        m_seen = viewport.scale().window;
    } else if (isTyped && !isOnWallSeenAslant() && sideOfViewer() != 0) {
        m_view = viewFromBefore(local, isHeightSaid);
        m_seen = SeenWindow(viewport, *m_view).window;
    }
}

std::shared_ptr<const DepthPicture> StraightLook::faces() const
{
    return m_view ? hidingFaces(*GetCurVP(), *m_view, m_seen) : nullptr;
}

bool StraightLook::reachOver(ZrGePoint2d min, ZrGePoint2d max)
{
    if (!m_view)
        return false;
    const ViewProjection projection(*m_view, GetCurVP()->settings().aspectRatio);
    DisplayRect both = m_seen;
    for (const double x : {min.x, max.x})
        for (const double y : {min.y, max.y}) {
            const ZrGePoint3d seen = projection.toDisplay(inWorld(LocalPoint::ofNumbers({x, y, m_height})));
            both = both.united({seen.x, seen.y, seen.x, seen.y});
        }
    // True tells the caller that the window has grown, so a picture that faces() gave before is
    // too small and has to be fetched again.
    if (m_seen.contains(both))
        return false;
    // If corners stretch a window of 10 to 14, the new one is 28 wide round the middle of those
    // 14. An area that grows in small steps thus doesn't need new faces at each of them.
    m_seen = DisplayRect::around(both.centre(), 2 * both.width(), 2 * both.height()); // it may go on there
    return true;
}

static bool isLevel(const SpaceModel::Pierced& each)
{
    return !each.isBent && std::ranges::all_of(each.face, [&](const ZrGePoint3d& corner) {
        return zr::areLevel(heightOf(corner), heightOf(each.face[0]));
    });
}

std::vector<Cover> coversOver(const ZrGePoint3d& local)
{
    // Changes are followed before the bare pointer to the model is taken, so that it is the
    // current one which gets pierced.
    followChangedFaces();
    const SpaceModel* const model = GetCurVP()->regenMarks().model.get();
    const xtstruc all = spaceExtents(workingInPaperSpace());
    if (!model || all.isEmpty() || sideOfViewer() == 0)
        return {};
    const ZrGePoint3d ground = inWorld(LocalPoint::ofNumbers(local));
    const ZrGeVector3d up = planeNormal() * sideOfViewer();
    double highest = 0;
    for (const ZrGePoint3d& corner : zr::cornersOf(all.min, all.max))
        highest = std::max(highest, (corner - ground).dotProduct(up));
    // One unit beyond the farthest corner of the extents, so that a top lying right there is still
    // crossed, but no higher than can be seen: with corners up to 12 over the place and a limit of
    // 8, the line ends at 8.
    const ZrGePoint3d sky = ground + up * std::min(highest + 1, highestSeen(ground));
    std::vector<Cover> covers;
    // What is met at the height of the place itself doesn't cover it and is skipped. A level face
    // gives the height of its first corner, the same number wherever it is pierced; a slope gives
    // that of the pierced place.
    for (const SpaceModel::Pierced& each : model->piercedBy(ground, sky, model->objectsIn({ground, sky})))
        if (!zr::areLevel(heightOf(each.place), heightOf(ground)))
            covers.push_back({ZrDbObjectId(each.entity), heightOf(isLevel(each) ? each.face[0] : each.place),
                              isLevel(each), each.isSeenThrough});
    // Multiplied by the side, the highest is the one nearest to the viewer: from below, heights of
    // -3 and -8 count as 3 and 8, and -8 comes first.
    std::ranges::stable_sort(covers, std::greater(),
                             [&](const Cover& each) { return each.height * sideOfViewer(); });
    return covers;
}
