// The user takes a gizmo elsewhere, or turns it.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "gizmos/gizmo_menu.h"
#include "gizmos/message_names.h"
#include "gizmos/private/gizmo_input.h"
#include "gizmos/ZrGzManager.h"
#include "questions/questions.h"
#include "requests/input_records.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/preference_block.h"
#include "viewports/current_ucs.h"

namespace
{
// Moves the gizmo with the pointer for as long as it lives. A drawing must be current when it is
// made, as it holds a reference to that drawing's input point manager.
class Follower : public ZrEdInputPointMonitor
{
public:
    Follower(ZrGzTransform& gizmo, bool followsFaces)
        : m_gizmo(gizmo), m_followsFaces(followsFaces), m_points(*currentInputPointManager())
    {
        m_points.addPointMonitor(this);
        m_points.disableSystemCursorGraphics();
    }
    ~Follower() override
    {
        if (!GetDocGlobals())
            return; // the drawing was closed
        m_points.enableSystemCursorGraphics();
        m_points.removePointMonitor(this);
    }
    Follower(const Follower&) = delete;
    Follower& operator=(const Follower&) = delete;

    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override
    {
        // Without a computed point the gizmo stays where it was last.
        if (!input.pointComputed())
            return Zorv::eOk;
        if (m_followsFaces) // the user's system lies down on them
            m_gizmo.setOrientation(csps->toWorld());
        m_gizmo.setPosition(pointUnderPointer(input));
        return Zorv::eOk;
    }

private:
    ZrGzTransform& m_gizmo;
    const bool m_followsFaces;
    ZrEdInputPointManager& m_points;
};

bool realign(ZrGzTransform& gizmo)
{
    LocalPoint origin;
    if (!askPoint(Message::AskGizmoOrigin, origin, {.onlyMeasures = true, .isNeeded = true}).isGiven())
        return false;
    setLastPoint(origin);
    // Kept because the gizmo moves to the new origin before the axes are asked for. If they aren't
    // given it goes back, and its orientation hasn't been touched by then.
    const ZrGePoint3d before = gizmo.position();
    gizmo.setPosition(inWorld(origin));
    // A copy, so that the answers go into it and the user's own system stays as it is.
    ZrDbUcsPlane plane = *csps;
    const bool isDone = askAxes(plane, gizmo.position());
    if (isDone)
        gizmo.setOrientation(plane.toWorld());
    else
        gizmo.setPosition(before);
    return isDone;
}
} // namespace

bool relocateGizmo(ZrGzTransform& gizmo)
{
    ZrGzManager* const gizmos = currentGizmos();
    const bool followsFaces = gizmos && gizmos->alignment().followsFaces();
    // The frame holds both place and orientation, and the follower can change both.
    const ZrGeMatrix3d before = gizmo.frame();
    gizmo.makeHot(ZrGzTransform::kNone); // a click on it is an answer, too
    LocalPoint place;
    // The follower lives only inside this lambda, so it is gone and the cursor is back before the
    // gizmo gets its final place.
    const auto ask = [&] {
        const Follower follower(gizmo, followsFaces);
        return askPoint(Message::AskGizmoPlace, place,
                        {.layPlane = followsFaces, .onlyMeasures = true, .isNeeded = true})
            .isGiven();
    };
    const bool isDone = ask();
    // The drawing may have been closed during the question, and its gizmo and manager must not be
    // used after that.
    if (!GetDocGlobals())
        return false;
    // The orientation found on a face is kept only if a place was given, faces are followed and
    // UCSDETECT is on.
    if (!isDone || !followsFaces || !prefs().UCSDETECT)
        gizmo.setOrientation(before);
    // The old place is the world origin moved by the translation of the saved frame.
    gizmo.setPosition(isDone ? inWorld(place) : ZrGePoint3d() + before.translation());
    gizmo.reset();
    // An abandoned move isn't kept as the chosen place.
    if (gizmos && isDone)
        gizmos->keepPlace();
    return isDone;
}

bool followGizmoChoice()
{
    ZrGzManager* const gizmos = currentGizmos();
    ZrGzTransform* const gizmo = getActiveGizmo();
    const GizmoItem item = gizmos ? gizmos->takeChoice() : GizmoItem::None;
    // A choice without an active gizmo has nothing to act on and is dropped here.
    if (item == GizmoItem::None || !gizmo)
        return false;
    gizmo->reset();
    if (item == GizmoItem::Relocate)
        relocateGizmo(*gizmo);
    else if (item != GizmoItem::Realign)
        gizmos->turn(*gizmo);
    else if (realign(*gizmo))
        gizmos->keepPlace();
    // True even if the user gave up the new place or the axes: the choice has been dealt with, and
    // the question may be put again.
    return true;
}
