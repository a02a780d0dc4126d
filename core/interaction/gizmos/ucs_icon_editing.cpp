// Dragging the user's coordinate system at its icon: the origin, or one of its axes. Ctrl changes how.
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbUcsPlane.h"
#include "dragging/drag_keys.h"
#include "geometry/matrices.h"
#include "gizmos/UcsIconPicture.h"
#include "gizmos/ZrTmTransientJig.h"
#include "gizmos/ZrUcsStateManager.h"
#include "pal/messages.h"
#include "requests/drawing_face.h"
#include "requests/last_point.h"
#include "requests/typed_places.h"
#include "settings/preference_block.h"
#include "snapping/bent_faces.h"
#include "variables/system_variables.h"
#include "viewaids/message_names.h"
#include "viewports/current_ucs.h"

namespace
{
// Left at its defaults it is the world system, which sampleOrigin() relies on for the way back to
// the world.
struct Axes {
    ZrGePoint3d origin;
    ZrGeVector3d x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

    static Axes ofUser()
    {
        const ZrDbUcsPlane& plane = *csps;
        return {plane.origin(), plane.xAxis(), plane.yAxis(), plane.zAxis()};
    }
    UcsData asUcs() const { return {0, origin, x, y, z, 0, {}}; }
    ZrGeMatrix3d toWorld() const
    {
        ZrGeMatrix3d matrix;
        return matrix.setCoordSystem(origin, x, y, z);
    }
};

struct Way {
    unsigned title, prompt;
    wchar_t axis = 0; // around which it turns; 0: it follows the pointer
};

// By handle from X on.
const Way ways[][UcsEdit::ways] = {
    {{Message::PointXAxis, Message::AskAxisDirection},
     {Message::TurnAroundZ, Message::AskUcsRotation, L'Z'},
     {Message::TurnAroundY, Message::AskUcsRotation, L'Y'}},
    {{Message::PointYAxis, Message::AskAxisDirection},
     {Message::TurnAroundZ, Message::AskUcsRotation, L'Z'},
     {Message::TurnAroundX, Message::AskUcsRotation, L'X'}},
    {{Message::PointZAxis, Message::AskAxisDirection},
     {Message::TurnAroundX, Message::AskUcsRotation, L'X'},
     {Message::TurnAroundY, Message::AskUcsRotation, L'Y'}},
    {{Message::MoveAndAlignUcs, Message::AskUcsOriginOrFace},
     {Message::MoveUcsOnly, Message::AskUcsOrigin},
     {Message::UcsToWorld, Message::AskToReturnToWorld}},
};

// The handle picks the row and the way the column, so the handle must not be None;
// ccZrUcsEditAction() returns early in that case.
const Way& wayOf(const UcsEdit& edit)
{
    return ways[edit.handle - UcsHandle::X][edit.way];
}

// Each sample works out m_now afresh from m_start, update() hands it to the preview, and drag()
// makes it the user's system at the end. For some angles another plane is current meanwhile, and
// it has to be taken back before anything else uses the current one.
class ZrUcsEditJig : public ZrTmTransientJig, private IZrEdDraggerKeyHandler
{
public:
    // Both arguments are kept by reference and must outlive the jig. The way in the edit is
    // changed by Ctrl, so a later jig on the same edit goes on with it.
    ZrUcsEditJig(UcsEdit& edit, UcsIconPicture& preview)
        : ZrTmTransientJig(&preview), m_edit(edit), m_preview(preview)
    {
        m_preview.ucs = m_start.asUcs();
        constexpr int byControl = 1;
        if (getSysVarInt(L"GRIPMULTIFUNCTIONAL") & byControl)
            zredRegDraggerKeyHandler(Key{zr::Key::Control}, this);
        begin();
    }
    // For a jig that goes without finishing drag(); after a finished one this does nothing.
    ~ZrUcsEditJig() override { putBackPlane(); }
    bool isElsewhere() const { return GetCurVP() != m_viewport; } // that one may have a system of its own

    bool update() override
    {
        m_preview.ucs = m_now.asUcs();
        return ZrTmTransientJig::update();
    }
    DragStatus drag()
    {
        const DragStatus status = ZrTmTransientJig::drag();
        // Must come before rememberUcs(), or the plane turned for measuring would be current when
        // the user's system is remembered.
        putBackPlane();
        if (ZrDbUcsPlane plane;
            status == Normal && plane.setUcs(m_now.origin, m_now.x, m_now.y) == Zorv::eOk) {
            rememberUcs();
            applyUcs(plane, 1, 0, true);
        }
        return status;
    }
    DragStatus sampler() override
    {
        // Ends this jig once another viewport is current; ccZrUcsEditAction() then begins a new
        // one there.
        if (isElsewhere())
            return Cancelled;
        // The origin is asked first: none of its ways has an axis, so it would otherwise be taken
        // for a direction.
        return m_edit.handle == UcsHandle::Origin ? sampleOrigin()
               : wayOf(m_edit).axis               ? sampleAngle()
                                                  : sampleDirection();
    }

private:
    UcsEdit& m_edit;
    UcsIconPicture& m_preview;
    const ZrViewport* const m_viewport = GetCurVP();
    const Axes m_start = Axes::ofUser();
    // The plane as the jig found it, for putBackPlane().
    const ZrDbUcsPlane m_plane = *csps;
    bool m_isPlaneTurned = false;
    Axes m_now = m_start;

    // Runs at the start and again after each Ctrl, so title, prompt and measuring plane always
    // belong to the current way.
    void begin()
    {
        const Way& way = wayOf(m_edit);
        zrutPrintf(L"\n\n** %s **", rcCoreMsg(way.title));
        const ZrString question = rcCoreMsg(way.prompt);
        const wchar_t edited[] = {L"XYZ"[(m_edit.handle - UcsHandle::X) % 3], 0}, fixed[] = {way.axis, 0};
        // The angle shown is the one sampleAngle() takes on Enter: a setting of 2 gives 90
        // degrees.
        if (way.axis)
            setDispPrompt(question, fixed, 180 / prefs().UCSAXISANG);
        else
            setDispPrompt(question, edited);
        turnPlane(way.axis);
    }

    // Angles are measured in the plane around which it turns.
    void turnPlane(wchar_t axis)
    {
        // Undoes the turn of the previous way first, as Ctrl may lead from one turned plane to
        // another or to none.
        putBackPlane();
        // Angles around Z already lie in the user's own plane.
        if (axis == 0 || axis == L'Z')
            return;
        ZrDbUcsPlane plane;
        // The two axes are chosen so that their normal is the axis of the turn: Y and Z give X, Z
        // and X give Y. Angle 0 then lies on the first of them.
        axis == L'X' ? plane.setUcs(m_start.origin, m_start.y, m_start.z)
                     : plane.setUcs(m_start.origin, m_start.z, m_start.x);
        applyUcs(plane, 0, 0, false);
        m_isPlaneTurned = true;
    }
    void putBackPlane()
    {
        ZrDbUcsPlane plane = m_plane;
        // The flag is cleared as it is read, so a second call changes nothing.
        if (std::exchange(m_isPlaneTurned, false))
            applyUcs(plane, 0, 0, false);
    }

    DragStatus sampleOrigin()
    {
        enum { AlignsToFaces = 0, ToWorld = 2 };
        setUserInputControls(TakesZ | NotNegative | AcceptsEnter);
        const ZrGePoint3d last = lastInputPoint();
        ZrGePoint3d point;
        const DragStatus status = acquirePoint(point, m_start.origin);
        // Asking for a point during the drag must not change the last point the user entered.
        setLastInputPoint(last);
        if (status != Normal)
            return status;
        // Starts over from the old axes, so that a face the pointer has left does not keep its
        // direction.
        m_now = m_start;
        m_now.origin = point;
        // The point only confirms here: origin and axes both become the world's.
        if (m_edit.way == ToWorld)
            m_now = {};
        if (m_edit.way != AlignsToFaces)
            return status;
        ZrGePoint3d local;
        cvwtl(point.data(), local.data());
        // The flat face is looked up with the converted point, the bent one with the point as
        // acquired. If the face's place is equal to that point, the acquired one is kept
        // unchanged.
        if (const std::optional<DrawingFace> face = faceUnder(local))
            m_now = {point.isEqualTo(face->place) ? point : face->place, face->plane.xAxis(),
                     face->plane.yAxis(), face->plane.zAxis()};
        else if (const auto bent = bentFaceUnder(point))
            touch(*bent);
        return status;
    }

    // The plane touches the face; X stays level.
    void touch(const BentFace& face)
    {
        // Without a normal the origin still moves, but the axes stay as they were.
        const std::optional<ZrGeVector3d> up = face.normal();
        if (!up)
            return;
        // The product with the world's Z is horizontal. For a wall facing along X it gives Y, and
        // the new Y axis then points up. A face that looks straight up or down gives zero, so the
        // world's X is taken.
        const ZrGeVector3d level = ZrGeVector3d::kZAxis.crossProduct(*up);
        const ZrGeVector3d x = level.isZeroLength() ? ZrGeVector3d::kXAxis : level.normal();
        m_now = {face.place, x, up->crossProduct(x), *up};
    }

    DragStatus sampleDirection()
    {
        setUserInputControls(TakesZ | NotNegative | AcceptsEnter);
        ZrGePoint3d point;
        const DragStatus status = acquirePoint(point, m_start.origin);
        if (status != Normal)
            return status;
        const ZrGeVector3d way = point - m_start.origin;
        // On the origin itself there is no direction to turn to.
        if (way.isZeroLength())
            return Unchanged;
        // The Z handle also begins with X: X is turned to the pointer first and the axes are
        // exchanged afterwards.
        const ZrGeVector3d& before = m_edit.handle == UcsHandle::Y ? m_start.y : m_start.x;
        const ZrGeVector3d across = before.crossProduct(way);
        // The turn goes the shortest way, around the normal of old and new direction. When both
        // are parallel there is no such normal, and Z serves for a turn of 0 or 180 degrees.
        const ZrGeVector3d axis = across.isZeroLength() ? m_start.z : across.normal();
        turn(before.angleTo(way, axis), axis);
        // The turned X becomes Z, and X becomes the negative old Z, so the system stays
        // right-handed: -Z cross Y is X.
        if (m_edit.handle == UcsHandle::Z) // it goes where X would
            m_now = {m_now.origin, -m_now.z, m_now.y, m_now.x};
        return status;
    }

    DragStatus sampleAngle()
    {
        setUserInputControls(AcceptsEnter | NoLimitsTest);
        const wchar_t letter = wayOf(m_edit).axis;
        const ZrGeVector3d& axis = letter == L'X' ? m_start.x : letter == L'Y' ? m_start.y : m_start.z;
        const TurnsRound counted(axis);
        double angle = 0;
        DragStatus status = acquireAngle(angle, m_start.origin);
        // Enter takes the angle offered in the prompt and counts as a normal answer, otherwise
        // drag() would not apply it.
        if (status == Enter) {
            angle = std::numbers::pi / prefs().UCSAXISANG;
            status = Normal;
        }
        if (status == Normal)
            turn(angle, axis);
        return status;
    }

    void turn(double angle, const ZrGeVector3d& axis)
    {
        // Turns the axes from the start and not those of the last sample, so the angles of
        // successive samples do not add up.
        const ZrGeMatrix3d matrix = ZrGeMatrix3d::rotation(angle, axis, m_start.origin);
        m_now = {m_start.origin, matrix * m_start.x, matrix * m_start.y, matrix * m_start.z};
    }

    bool KeyCountChanged(Key, int) override
    {
        // Goes round through the columns of the table: 0, 1, 2 and back to 0.
        m_edit.way = (m_edit.way + 1) % UcsEdit::ways;
        begin();
        return true;
    }
    void DragSetChanged() const override {}
    bool ProcessPromptStrForDynInput(Key, ZrString& prompt) override
    {
        if (prompt.empty())
            return false;
        prompt += rcCoreMsg(Message::CtrlChangesWay);
        for (const Way& way : ways[m_edit.handle - UcsHandle::X])
            prompt += ZrString(L"\n  - ") + rcCoreMsg(way.title);
        return true;
    }
};
} // namespace

void ccZrUcsEditAction()
{
    ZrUcsStateManager* const state = currentUcsStateManager();
    if (!state || state->edit().handle == UcsHandle::None)
        return;
    // Lives outside the loop because every jig draws through it.
    UcsIconPicture preview;
    state->beginEdit();
    // True when the drag is over. Another viewport with the same state manager gives false, and
    // the next jig starts from the system there; a different manager ends the loop.
    const auto dragHere = [&](ZrEdJig::DragStatus& status) {
        ZrUcsEditJig jig(state->edit(), preview);
        status = jig.drag();
        return !jig.isElsewhere() || currentUcsStateManager() != state; // another drawing
    };
    ZrEdJig::DragStatus status;
    while (!dragHere(status))
        continue;
    // Asked for again, since the current drawing may have changed during the drag and may have no
    // manager. Anything but a normal end is reported as not done.
    if (ZrUcsStateManager* const still = currentUcsStateManager())
        still->endEdit(status == ZrEdJig::Normal);
}
