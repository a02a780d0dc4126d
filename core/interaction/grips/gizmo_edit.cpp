/*
 * Lets the user move, turn or scale objects by dragging a gizmo. editWithGizmo checks what the
 * gizmo is asked to do and then runs a GizmoEditor, which reuses the loop of GripEditor and
 * overrides its steps so that the kind of gizmo decides the mode and its constraint decides the
 * direction. While the objects follow, the sample methods read the input, fill the matrix for the
 * objects and make the gizmo show the same change. A drawing can be closed during a drag, so the
 * document's data is asked for anew before the gizmo or the session counter is touched again. That
 * counter tells others whether such an edit is under way.
 */
#include "grips/gizmo_edit.h"

#include <bit>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "gizmos/gizmo_menu.h"
#include "gizmos/ZrGzManager.h"
#include "grips/message_names.h"
#include "grips/private/GripEditor.h"
#include "questions/Reading.h"
#include "requests/DocumentInput.h"
#include "requests/edit_requests.h"
#include "snapping/ZrEdOsnapHelper.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr unsigned valueControl = InputControl::FromLastPoint | InputControl::AllowNull;

// It works from the place of the gizmo instead of a grip, and listens to the gizmo while a drag
// goes on, since the constraint can change in the middle of it.
class GizmoEditor : public GripEditor, private ZrGzTransformReactor
{
public:
    GizmoEditor(ZrGzManager& manager, const SSet& objects)
        : GripEditor(manager.current()->position(), objects), m_manager(manager)
    {
    }
    bool run();

private:
    // Asked of the manager at each use, because changeTo puts another gizmo in its place. The cast
    // relies on the current gizmo being one that transforms; editWithGizmo starts no edit without
    // an active one.
    ZrGzTransform& gizmo() const { return static_cast<ZrGzTransform&>(*m_manager.current()); }
    template <class Kind> Kind* gizmoAs() const { return Kind::cast(&gizmo()); }
    // The constraint is a set of bits, one for each axis: 1, 2 and 4 are single axes, whereas 3
    // joins two of them and 0 is none.
    bool isAlongAxis() const { return std::has_single_bit(static_cast<unsigned>(gizmo().constraint())); }

    const Mode& modeOfGizmo() const;
    const Mode* changeTo(const Mode& mode) override;
    const Mode* after(const Mode& mode) override;
    void beforeDrag() override;
    MoveWords moveWords() const override;
    int drag(const Mode& mode) override;
    ZrString furtherKeywords() const override { return rcCoreMsg(Message::GizmoKeywords); }
    int followKeyword(int status) override;

    int samplePoint(ZrGeMatrix3d& matrix) override;
    int sampleAngle(ZrGeMatrix3d& matrix) override;
    int sampleFactor(ZrGeMatrix3d& matrix) override;
    double screenUnits(const LocalVector& local) const;

    void constraintModified(int) override;

    ZrGzManager& m_manager;
    std::optional<GizmoPlane> m_plane; // while objects follow
    bool m_hasChanged = false;
};

bool GizmoEditor::run()
{
    ZrEdOsnapHelper::current(); // it must be there before the first drag, which it watches
    // The first mode comes from the gizmo that is shown, not from the start of the table. A null
    // mode ends the edit.
    for (const Mode* mode = &modeOfGizmo(); mode;)
        mode = GripEditor::run(*mode);
    // The document is asked for first: once it has gone, the manager must not be touched.
    if (GetDocGlobals() && m_manager.current())
        gizmo().reset();
    return m_hasChanged;
}

const GripEditor::Mode& GizmoEditor::modeOfGizmo() const
{
    // What is neither a rotating nor a scaling gizmo counts as a moving one, so Stretch and Mirror
    // are not run here.
    return modes[gizmoAs<ZrGzRotate>() ? Rotate : gizmoAs<ZrGzScale>() ? Scale : Move];
}

// What was chosen of one gizmo is chosen of the next one, too.
const GripEditor::Mode* GizmoEditor::changeTo(const Mode& mode)
{
    // There is no gizmo for mirroring, so choosing it ends the edit.
    if (&mode == &modes[Mirror])
        return nullptr;
    ZrGzTransform& before = gizmo();
    ZrGzGizmo* next = nullptr;
    const wchar_t* const name = &mode == &modes[Rotate]  ? ZrGzRotate::GizmoName()
                                : &mode == &modes[Scale] ? ZrGzScale::GizmoName()
                                                         : ZrGzMove::GizmoName();
    // The mode is taken from the gizmo that is still there, so a refused change simply goes on
    // with the old one.
    if (!before.isTransferEnabled() || m_manager.getGizmo(name, next) != Zorv::eOk || next == &before)
        return &modeOfGizmo();
    // Read before the old gizmo is hidden. The new one gets its frame and place before it is
    // shown, and its constraint after that, when gizmo() already means the new one.
    const ZrGzTransform::ConstraintType constraint = before.constraint();
    m_manager.hide();
    next->setOrientation(before.frame());
    next->setPosition(m_base);
    m_manager.show(next);
    gizmo().makeHot(constraint);
    return &modeOfGizmo();
}

const GripEditor::Mode* GizmoEditor::after(const Mode& mode)
{
    // Enter leads from Move to Rotate, to Scale and back to Move. The step by one relies on the
    // order of the table.
    return changeTo(&mode == &modes[Scale] ? modes[Move] : *(&mode + 1));
}

void GizmoEditor::beforeDrag()
{
    // The user may have given another base point since the last drag.
    gizmo().setPosition(m_base);
}

GripEditor::MoveWords GizmoEditor::moveWords() const
{
    const MoveWords usual = GripEditor::moveWords();
    const ZrGzPromptScheme& own = m_manager.promptScheme();
    return {own.moveAction.empty() ? usual.action : own.moveAction,
            own.moveOption.empty() ? usual.option : own.moveOption};
}

int GizmoEditor::drag(const Mode& mode)
{
    gizmo().addReactor(this);
    // It exists for the length of the drag, and constraintModified takes its presence as the sign
    // that one is going on.
    m_plane.emplace(gizmo());
    const int status = GripEditor::drag(mode);
    // With the document closed, the gizmo may have gone too, so nothing below may run.
    if (!GetDocGlobals())
        return UDStatus::Cancelled;
    m_plane.reset();
    gizmo().removeReactor(this);
    if (auto* const turned = gizmoAs<ZrGzRotate>())
        turned->drawAngMask(false);
    if (auto* const scaled = gizmoAs<ZrGzScale>())
        scaled->setScaleFactor(1);
    // samplePoint has carried the gizmo along with the pointer; without an answer it goes back to
    // where the drag began.
    if (status != UDStatus::Value)
        gizmo().setPosition(m_base);
    // A choice from the gizmo's menu ends the edit, and the drag then does not count as a change.
    if (followGizmoChoice())
        return UDStatus::Cancelled;
    m_hasChanged = m_hasChanged || status == UDStatus::Value;
    return status;
}

int GizmoEditor::followKeyword(int status)
{
    // The places of the two keywords in what furtherKeywords returns.
    enum { Relocate = 1, Realign = 2 };
    if (status != Relocate && status != Realign)
        return status;
    m_manager.setChoice(status == Relocate ? GizmoItem::Relocate : GizmoItem::Realign);
    followGizmoChoice();
    // As furtherKeywords is not empty here, GripEditor::run ends on this instead of beginning
    // another drag.
    return UDStatus::Cancelled;
}

// From the menu, while objects follow.
void GizmoEditor::constraintModified(int)
{
    if (m_plane)
        m_plane.emplace(gizmo());
}

// A typed length goes to the side where the pointer is, but for a sign that is typed: that one counts along
// the axis.
int GizmoEditor::samplePoint(ZrGeMatrix3d& matrix)
{
    int status = UDStatus::Value;
    if (!isAlongAxis()) {
        status = GripEditor::samplePoint(matrix);
    } else {
        Reading input({valueControl | kPoint}, rcCoreMsg(Message::GripKeywords));
        double length = 0;
        std::optional<LocalVector> way;
        const bool isGiven = input.length(length, &way);
        status = input.status();
        // A place that is pointed at gives the whole way; the sides are sorted out below for typed
        // numbers.
        if (way) {
            matrix = ZrGeMatrix3d::translation(inWorld(*way));
        } else if (isGiven) {
            const ZrGeVector3d axis =
                gizmo().axis(std::countr_zero(static_cast<unsigned>(gizmo().constraint())));
            // With the pointer on the negative side, a typed 3 becomes -3. A typed -3 stays -3 on
            // either side, as fabs keeps two minus signs from cancelling out.
            const ZrGeVector3d toPointer = inWorld(documentInput()->drawingPoint) - m_base;
            const bool isBelow = length < 0 || toPointer.dotProduct(axis) < 0;
            matrix = ZrGeMatrix3d::translation(axis * (isBelow ? -std::fabs(length) : length));
        }
    }
    if (status == UDStatus::Value)
        gizmo().setPosition(m_base + matrix.translation());
    return status;
}

int GizmoEditor::sampleAngle(ZrGeMatrix3d& matrix)
{
    // Without a chosen ring there is no axis to turn about.
    if (!gizmo().constraint())
        return UDStatus::Cancelled;
    const int status = GripEditor::sampleAngle(matrix);
    if (status != UDStatus::Value)
        return status;
    // The cast finds a gizmo, since modeOfGizmo picks Rotate for this kind alone. The wedge runs
    // from the reference to the direction now given: with a reference of 30 degrees and a turn of
    // 45, from 30 to 75.
    auto* const rings = gizmoAs<ZrGzRotate>();
    rings->setStartAngle(m_reference.value_or(0));
    rings->setEndAngle(m_reference.value_or(0) + m_value);
    rings->drawAngMask(true);
    return status;
}

// A vector on the screen, in lengths of an axis.
double GizmoEditor::screenUnits(const LocalVector& local) const
{
    const ZrViewport* const viewport = GetCurVP();
    // Both ends are projected before they are subtracted, so the result is a length as seen.
    // Divided by the display size of a pixel it is in pixels: if an axis were 50 pixels long, a
    // way of 100 would give the factor 2.
    const ZrGeVector3d seen = viewport->cvwtd(m_base + inWorld(local)) - viewport->cvwtd(m_base);
    return std::hypot(seen.x, seen.y) / (viewport->scale().displayPerPixel * ZrGzTransform::unitInPixels());
}

int GizmoEditor::sampleFactor(ZrGeMatrix3d& matrix)
{
    Reading input({valueControl | InputControl::NotZero | InputControl::NotNegative},
                  rcCoreMsg(Message::GripValueKeywords));
    double length = 0;
    std::optional<LocalVector> way;
    if (!input.length(length, &way))
        return input.status();
    // A way that is pointed out is judged by its size on the screen, so zooming does not change
    // the factor. A typed number is the factor itself, and with a reference lengths are compared:
    // 6 against 3 gives 2.
    m_value = way && !m_reference ? screenUnits(*way) : length / m_reference.value_or(1);
    // A way that has no extent on the screen gives 0; the matrix and the gizmo then stay as they
    // were.
    if (m_value <= 0)
        return input.status();
    auto* const cubes = gizmoAs<ZrGzScale>();
    cubes->setScaleFactor(m_value);
    matrix = cubes->scaling(m_value);
    return input.status();
}

// Kept with the document, so each drawing counts its own edits. A count, unlike a flag, survives
// an edit that starts inside another one.
struct GizmoSession {
    int depth = 0;
};
GizmoSession& session()
{
    return GetDocGlobals()->part<GizmoSession>();
}
} // namespace

bool editWithGizmo(const SSet& objects)
{
    ZrGzManager* const manager = currentGizmos();
    ZrGzTransform* const gizmo = getActiveGizmo();
    // A choice that was waiting is carried out now and takes the place of the drag.
    if (!manager || !gizmo || followGizmoChoice())
        return false;
    // Moving the gizmo itself needs no objects, so it comes before the test for an empty
    // selection.
    if (gizmo->isCentreHot() && gizmo->isRepositionEnabled()) {
        relocateGizmo(*gizmo);
        return false;
    }
    if (objects.is_empty())
        return false;
    ++session().depth;
    const bool hasChanged = GizmoEditor(*manager, objects).run();
    // A closed document has taken its counter with it, and session() would have nothing to refer
    // to.
    if (GetDocGlobals()) // the drawing may have been closed
        --session().depth;
    return hasChanged;
}

void ZrGzService::DraggerAction()
{
    ZrGzManager* const gizmos = currentGizmos();
    if (!gizmos || !getActiveGizmo())
        return;
    const SSet objects = gizmos->objects(); // others may be selected meanwhile
    editWithGizmo(objects);
}

bool isInGizmoEditSession()
{
    // The order matters: session() needs a document.
    return GetDocGlobals() && session().depth > 0;
}
