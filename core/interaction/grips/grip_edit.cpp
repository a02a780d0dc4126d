/*
 * Runs the editing that starts with a click on a grip: stretching, and with each Enter moving,
 * rotating, scaling or mirroring. clickGrip notes the place and types the command, and ccGripEdit
 * takes that place over and runs a GripEditor. For each mode, run calls drag, which lets the
 * objects follow while a sample method turns input into m_matrix, and then place, which applies
 * that matrix to the real objects. What was clicked lives with the document in ClickedGrip, where
 * heldGrip and moveHotGrips find it. Because the drawing may be closed while the user is asked,
 * code that runs after a drag must get the document's data again.
 */
#include "grips/grip_edit.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <tuple>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbPolyline.h"
#include "documents/ZrApDocManager.h"
#include "dragging/application_grips.h"
#include "dynamicinput/CZrPointerInput.h"
#include "geometry/plane.h"
#include "gizmos/ZrTmManager.h"
#include "grips/grips.h"
#include "grips/message_names.h"
#include "grips/private/GripEditor.h"
#include "grips/ZrEdGripCommandModeServices.h"
#include "input/CZrCoreInput.h"
#include "input/message_names.h"
#include "input/refusals.h"
#include "jigs/MirrorTransform.h"
#include "jigs/TransformDrag.h"
#include "notices/editor_notices.h"
#include "questions/Reading.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/edit_requests.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selection/message_names.h"
#include "selection/selection_update.h"
#include "selection/ViewportRotationWorker.h"
#include "snapping/CAuxsnap.h"
#include "snapping/TrackingPoints.h"
#include "snapping/ZrEdOsnapHelper.h"
#include "throat/LongChange.h"
#include "undo/undo_records.h"
#include "undo/undo_scope.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"
#include "viewports/current_ucs.h"
#include "viewports/OtherUcs.h"

namespace
{
// controlHeld covers two bits, and either of them is enough.
constexpr unsigned shiftHeld = 0x8, controlHeld = 0x30; // in upacket::resultBits

// Where the user has clicked a grip.
struct ClickedGrip {
    std::optional<ZrGePoint3d> place; // until the command takes it
    std::optional<ZrGePoint3d> held;  // until it ends
    const GripModes* modes = nullptr;
};

// Places among an object's extended data that lie at its grips.
class PlacesAtGrips
{
public:
    explicit PlacesAtGrips(const ZrDbEntity& object) : m_data(object.xData())
    {
        // Most of the work is skipped for objects without such places, which keep m_grips empty
        // and so make follow return at once.
        bool isAny = false;
        forEach([&](double*) { isAny = true; });
        if (isAny)
            getGripPoints(object, m_grips);
    }

    // They go along with the moved ones; all do where the whole object has gone.
    void follow(ZrDbEntity& object, const ZrArray<int>& moved, const ZrGeVector3d& way)
    {
        if (m_grips.isEmpty())
            return;
        ZrArray<ZrGePoint3d> now;
        getGripPoints(object, now);
        // If each grip has shifted by exactly the drag, the object has moved as a whole. Lists of
        // different lengths are not equal, so an object that gained or lost grips does not count.
        const bool isWhole = std::ranges::equal(
            m_grips, now, [&](const ZrGePoint3d& a, const ZrGePoint3d& b) { return (a + way).isEqualTo(b); });
        forEach([&](double* place) {
            const ZrGePoint3d before(place[0], place[1], place[2]);
            // A place follows if it lay on one of the moved grips. The index is checked because it
            // comes from the caller and not from this list.
            const auto isThere = [&](int grip) {
                return grip < m_grips.length() && m_grips[grip].isEqualTo(before);
            };
            if (isWhole || std::ranges::any_of(moved, isThere))
                std::copy_n((before + way).data(), 3, place);
        });
        // The visits changed the values in m_data, not in the object, so the list is written back.
        object.setXData(m_data.get());
    }

private:
    template <class Visit> void forEach(const Visit& visit) const
    {
        constexpr short position = 1011;
        for (resbuf* item = m_data.get(); item; item = item->next)
            if (item->restype == position)
                visit(item->value.pointValue);
    }

    const ValueList m_data;
    ZrArray<ZrGePoint3d> m_grips; // before they move; none: no place is there
};

// A copy has no grips of its own: those of `original` say which points move.
void moveHotGrips(ZrDbEntity& object, ZrDbObjectId original, const ZrGeVector3d& way)
{
    const auto tellRefusal = [&](Zorv::ErrorStatus status) {
        // The same function serves the copies shown during a drag, where a message would come with
        // each move of the pointer. The real object has the id of the original.
        if (object.objectId() != original) // while a copy is dragged
            return;
        if (status == Zorv::eBadArgument) // such as a radius too small for the ends of an arc
            say(Message::GripShapeIsImpossible);
        tellImpossibleShape(status);
    };
    const GripModes* const modes = GetDocGlobals()->part<ClickedGrip>().modes;
    // A way chosen for the grip, such as lengthening, has the first word. Without an answer from
    // it the grips move in the ordinary manner below.
    if (const auto status = modes ? modes->change(object, original, way) : std::nullopt)
        return tellRefusal(*status);
    ZrArray<int> indices, indicesInParts;
    ZrArray<ZrDbFullSubentPath> parts;
    std::vector<std::shared_ptr<void>> appData;
    for (const gripee& claim : hotGripees(original)) {
        // This claim covers the object with all its other grips, so nothing else may move it a
        // second time.
        if (claim.index == gripee::wholeObject) {
            std::ignore = object.transformBy(ZrGeMatrix3d::translation(way)); // what refuses stays
            return;
        }
        if (!claim.isKnownByIndex()) {
            // Such grips are known by the data of the application that made them; they are
            // gathered and handed over in one call.
            appData.push_back(claim.data->appData);
            continue;
        }
        if (claim.part.isNull()) {
            indices.append(claim.index);
            continue;
        }
        // The two arrays run side by side: entry i of one belongs to entry i of the other.
        indicesInParts.append(claim.index);
        parts.append(ZrDbFullSubentPath(original, claim.part));
    }
    if (!appData.empty())
        moveGripData(object, original, appData, way);
    if (!indices.isEmpty()) {
        // It must be built before the grips move, or the places could no longer be matched with
        // them.
        PlacesAtGrips places(object);
        tellRefusal(moveGripPoints(object, original, indices, way));
        places.follow(object, indices, way);
    }
    if (!parts.isEmpty())
        tellRefusal(movePartGripPoints(object, original, parts, indicesInParts, way));
}

// Of the matrix just the translation counts, as grips are moved and not turned or scaled.
void stretch(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    moveHotGrips(object, entry.entity, matrix.translation());
}

// A tool that has lent the gizmo may have a way of its own.
template <ObjectChange usual>
void takeAsToolsWant(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    // The usual change is a template argument, so each variant is a plain function that drag can
    // pass to TransformDrag.
    if (!ZrTmManager::GetInstance()->transformEntity(&object, entry.entity, matrix))
        usual(object, entry, matrix);
}

// It keeps a reference to the matrix, which must outlive it; in applyWhole it is a member of the
// editor.
class AsToolsWant : public ZrSSUpdCallback
{
public:
    explicit AsToolsWant(const ZrGeMatrix3d& matrix) : m_matrix(matrix) {}
    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override
    {
        // A 0 says that no tool has dealt with the object, which leaves it to sset_upd.
        return ZrTmManager::GetInstance()->transformEntity(entity, original, m_matrix) ? Done : 0;
    }

private:
    const ZrGeMatrix3d& m_matrix;
};

// Applies to the stored objects what stretch shows during the drag. Both go through moveHotGrips,
// so the result matches what was seen.
class Stretching : public ZrSSUpdCallback
{
public:
    explicit Stretching(const ZrGeVector3d& way) : m_way(way) {}
    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override
    {
        if (entity->objectId() != original) // at other scales the copy would lie on it
            zrdbKeepShownScaleOnly(*entity);
        moveHotGrips(*entity, original, m_way);
        // Done even if the shape was refused: otherwise the matrix could still be applied to the
        // object as a whole.
        return Done;
    }

private:
    const ZrGeVector3d m_way;
};

} // namespace

// The order is relied on in many places: the keywords are numbered by it, ToldWay and tellCounter
// name the modes by their index, drag adds the index to a grip status, and the step from one mode
// to the next adds one. Mirroring shares applyMove with moving, since the matrix alone makes the
// difference. A null askReference means that the mode knows no reference.
const GripEditor::Mode GripEditor::modes[kinds] = {{Message::StretchHeading,
                                                    Message::StretchCopies,
                                                    Message::AskStretchPoint,
                                                    0,
                                                    {kDragMoveCopy, 0x48},
                                                    &GripEditor::samplePoint,
                                                    &GripEditor::applyStretch,
                                                    nullptr},
                                                   {Message::MoveHeading,
                                                    Message::MoveCopies,
                                                    Message::AskMovePoint,
                                                    0,
                                                    {kDragMoveCopy, 10},
                                                    &GripEditor::samplePoint,
                                                    &GripEditor::applyMove,
                                                    nullptr},
                                                   {Message::RotateHeading,
                                                    Message::RotateCopies,
                                                    Message::AskGripAngle,
                                                    Message::AskGripNewAngle,
                                                    {kDragRotate, 40},
                                                    &GripEditor::sampleAngle,
                                                    &GripEditor::applyRotation,
                                                    &GripEditor::askReferenceAngle},
                                                   {Message::ScaleHeading,
                                                    Message::ScaleCopies,
                                                    Message::AskGripFactor,
                                                    Message::AskGripNewLength,
                                                    {kDragScale, 12},
                                                    &GripEditor::sampleFactor,
                                                    &GripEditor::applyScale,
                                                    &GripEditor::askReferenceLength},
                                                   {Message::MirrorHeading,
                                                    Message::MirrorCopies,
                                                    Message::AskMirrorEnd,
                                                    0,
                                                    {kDragMirror, 0},
                                                    &GripEditor::sampleMirror,
                                                    &GripEditor::applyMove,
                                                    nullptr}};

void GripEditor::run()
{
    ZrEdOsnapHelper::current(); // it must be there before the first drag, which it watches
    if (const grip* const held = heldGrip())
        take(*held);
    // It points to a member of this editor, so it must be cleared on each way out, provided that
    // the document is still there.
    const ZrScopeGuard letGo([] {
        if (ZrDocGlobals* const globals = GetDocGlobals())
            globals->part<ClickedGrip>().modes = nullptr;
    });
    for (const Mode* mode = &modes[0]; mode;) {
        mode = run(*mode);
        // A way chosen for the grip belongs to the stretching it was chosen in and must not reach
        // into the next mode.
        m_modes.reset();
    }
    coolAllGrips();
}

void GripEditor::take(const grip& held)
{
    m_modes.take(held);
    GetDocGlobals()->part<ClickedGrip>().modes = &m_modes;
    // Data of its own counts when a single object claims the grip; with several it would be
    // unclear whose base and words to use.
    if (held.gripees.size() != 1 || !held.gripees.front().data)
        return;
    m_held = held.gripees.front();
    m_base = m_held.data->base.value_or(m_base);
}

// Null: it lies in no plane.
static ZrGeVector3d normalOfFlat(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrGePlane plane;
    ZrDb::Planarity planarity{};
    // An object that cannot be opened, has no plane or fits more than one gives the null vector,
    // which callers test for.
    const bool isFlat =
        entity && entity->getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    return isFlat ? plane.normal() : ZrGeVector3d();
}

// Flat objects stay in their plane: there the pointer shows what becomes of them.
static ZrGePoint3d seenInPlaneOfHeld(const ZrGePoint3d& place)
{
    if (const grip* const held = heldGrip())
        for (const gripee& each : held->gripees)
            if (const ZrGeVector3d normal = normalOfFlat(each.ent); !normal.isZeroLength())
                return seenIn(ZrGePlane(held->pt, normal), place);
    return place;
}

static bool isSeenFromEdge(const ZrGeVector3d& normal)
{
    constexpr double edgeOn = 1e-6;
    const ZrViewport* const viewport = GetCurVP();
    // For a normal of unit length the product is the cosine between the two directions. Seen
    // straight from above, an upright plane gives 0 and is seen from its edge, while a level one
    // gives 1 or -1. Without a viewport the answer is no.
    return viewport && std::fabs(viewport->settings().view.direction.normal().dotProduct(normal)) < edgeOn;
}

// What lies askew is stretched in its own plane, unless he sees only the edge of that: nothing that he clicks
// lies there.
void useObjectPlane(const grip& held, OtherUcs& ucs)
{
    const ZrGeVector3d normal = held.xAxis.crossProduct(held.yAxis);
    // A copy of the current plane is changed, so nothing has happened yet if setUcs refuses.
    ZrDbUcsPlane plane = *csps;
    // Several owners could lie in different planes. Axes without a length give no normal, and a
    // normal parallel to the current one needs no other plane.
    if (held.gripees.size() == 1 && !normal.isZeroLength() && !normal.isParallelTo(plane.zAxis()) &&
        !isSeenFromEdge(normal) && !getSysVarInt(L"GRIPLEGACY") &&
        plane.setUcs(held.pt, held.xAxis, held.yAxis) == Zorv::eOk)
        ucs.use(plane);
}

// Each way is a command to those who listen. Stretching is the one that runs.
class ToldWay
{
public:
    explicit ToldWay(std::ptrdiff_t way) : m_name(names[way])
    {
        if (m_name)
            zredSendCommandWillStart(m_name);
    }
    ~ToldWay()
    {
        if (m_name)
            zredSendCommandEnded(m_name);
    }
    // A copy would tell the end twice.
    ToldWay(const ToldWay&) = delete;
    ToldWay& operator=(const ToldWay&) = delete;

private:
    // Indexed like GripEditor::modes; null stands for stretching, which tells nothing here.
    static constexpr const wchar_t* names[] = {nullptr, L"GRIP_MOVE", L"GRIP_ROTATE", L"GRIP_SCALE",
                                               L"GRIP_MIRROR"};
    const wchar_t* const m_name;
};

void GripEditor::tellCounter(const Mode& mode, bool isDone) const
{
    constexpr const wchar_t* ways[kinds] = {L"Stretch", L"Move", L"Rotate", L"Scale", L"Mirror"};
    // Called once when a mode begins and again for each placing, after a drag that may have closed
    // the drawing.
    if (isTelemetryWanted() && documentInput()) // the drawing may have been closed
        CanvasActionTelemetryReporter::reportGripEdit(ways[&mode - modes], m_objects.ids(),
                                                      documentInput()->lastPointSource, isDone);
}

// Returns the mode to go on with, or null if the editing is over. The loop goes round for each
// copy, option or new base point within one mode.
const GripEditor::Mode* GripEditor::run(const Mode& mode)
{
    const ToldWay told(&mode - modes);
    tellCounter(mode, false);
    // Copies and references are chosen for one mode and do not carry over into the next.
    m_copies = m_hasCopied = false;
    m_reference.reset();
    m_shown.reset();
    const ZrScopeGuard endRaster([] {
        if (GetDocGlobals()) // the drawing may have been closed
            CAuxsnap::current().auxsnap_none();
    });
    for (;;) {
        const int status = drag(mode);
        // Both ends of the mirror line on one place leave the matrix as the identity, and
        // mirroring by it would change nothing.
        if (status == UDStatus::Value && mode.purpose.context == kDragMirror &&
            m_matrix == ZrGeMatrix3d::kIdentity) {
            if (!refuseAndAskAgain(Message::GripMirrorIsPoint)) // the other point is the same
                return nullptr;
        } else if (status == UDStatus::Value) {
            place(mode);
            tellCounter(mode, true);
            // Without copies one placing ends the command; with them the loop asks for the next
            // place.
            if (!m_copies)
                return nullptr;
        } else if (status >= 1 && status <= static_cast<int>(std::size(modes))) {
            return changeTo(modes[status - 1]);
        } else if (status == Base) {
            // A new base point goes back to the drag, and so does a cancelled one where there are
            // no further keywords.
            if (askBase() == UDStatus::Cancelled && !furtherKeywords().empty())
                return nullptr; // he has done something else there
        } else if (status == Copy) {
            m_copies = true;
        } else if (status == Undo) {
            // Until something has been copied, Undo does nothing and the drag begins again.
            if (m_hasCopied)
                undoSubCommand();
        } else if (status == Reference && mode.askReference) {
            if ((this->*mode.askReference)() == UDStatus::Cancelled)
                return nullptr;
        } else if (status == UDStatus::Null && !m_copies) {
            return after(mode);
        } else {
            return nullptr;
        }
    }
}

const GripEditor::Mode* GripEditor::after(const Mode& mode)
{
    if (holds(GripFlag::NoKeywords))
        return nullptr;
    // After mirroring, or when the cycle is switched off, Enter leads back to stretching instead
    // of ending the command.
    const bool goesOn = !getSysVarInt(L"NOGRIPEDITCYCLE") && &mode != std::end(modes) - 1;
    return goesOn ? &mode + 1 : &modes[0];
}

std::optional<CursorBadge> GripEditor::badgeOf(const Mode& mode) const
{
    if (m_copies)
        return CursorBadge::Copy;
    switch (mode.purpose.context) {
    case kDragRotate: return badgeOfTurning();
    case kDragScale: return CursorBadge::ScaleEvenly;
    case kDragMoveCopy:
        // Stretching and moving share this context, so the apply method tells them apart;
        // stretching shows no badge.
        return mode.apply == &GripEditor::applyMove ? std::optional(CursorBadge::Move) : std::nullopt;
    default: return {};
    }
}

void GripEditor::ask(const Mode& mode) const
{
    ZrString heading = rcCoreMsg(m_copies ? mode.copiesHeading : mode.heading),
             question = rcCoreMsg(m_reference ? mode.againstReference : mode.question);
    // The words are settled in steps, each overriding the one before: the table, then a grip that
    // moves its object, then the grip's own data, then the chosen way. An empty text overrides
    // nothing.
    if (&mode == &modes[Stretch]) {
        const auto take = [](ZrString& text, const ZrString& own) {
            if (!own.empty())
                text = own;
        };
        if (holds(GripFlag::MovesObject)) {
            heading = rcCoreMsg(Message::MoveHeading);
            question = rcCoreMsg(Message::AskMovePoint);
        }
        if (m_held.data && m_held.data->heading)
            take(heading, m_held.data->heading(*m_held.data));
        if (m_held.data && m_held.data->question)
            take(question, m_held.data->question(*m_held.data));
        if (const GripMode* const chosen = m_modes.chosen()) {
            take(heading, chosen->heading);
            take(question, chosen->question);
        }
    }
    const MoveWords words = moveWords();
    aprintf(L"%s", ZrString::format(heading, words.action));
    prompt(ZrString::format(question, words.option));
}

// The objects follow until there is an answer.
int GripEditor::drag(const Mode& mode)
{
    std::optional<CursorBadgeScope> badge;
    // The badge lasts until drag returns, since its scope object is declared out here.
    if (const auto wanted = badgeOf(mode))
        badge.emplace(*wanted, BadgePriority::Editing);
    beforeDrag();
    // The plane has to be in use before the question and the last point, because local coordinates
    // are counted in it from here on.
    OtherUcs ucs;
    if (const grip* const held = mode.apply == &GripEditor::applyStretch ? heldGrip() : nullptr)
        useObjectPlane(*held, ucs);
    const bool scales = mode.purpose.context == kDragScale;
    ask(mode);
    setLastPoint(LocalPoint::fromWorld(m_base));
    // Nothing may be left over from the drag before, should this one end without a sample.
    m_matrix = {};
    const bool stretches = mode.apply == &GripEditor::applyStretch;
    constexpr unsigned long copiesFollow = 1;
    TransformDrag follower(
        {mode.purpose.context, mode.purpose.flags | (m_copies ? copiesFollow : 0)},
        [&](ZrGeMatrix3d& matrix) {
            const int status = (this->*mode.sample)(matrix);
            m_matrix = matrix;
            return status;
        },
        stretches  ? stretch
        : m_copies ? takeAsToolsWant<takeWhole>
                   : takeAsToolsWant<takeSelected>);
    // Stretching takes the objects that have a hot grip; the other modes take the whole selection.
    SSet objects = stretches ? stretched() : m_objects;
    // Objects that are being stretched are named to the object snap for the length of the drag.
    // With copies the originals stay where they are, so none are named.
    ZrEdOsnapHelper::current()->pulled = stretches && !m_copies ? objects.ids() : ZrDbObjectIdArray();
    const ZrScopeGuard letGo([] {
        if (GetDocGlobals()) // the drawing may have been closed
            ZrEdOsnapHelper::current()->pulled = {};
    });
    const ZrString keywords = rcCoreMsg(Message::GripValueKeywords);
    if (scales)
        ScaleHelper::sendBeginGetScaleFactor(LocalPoint::fromWorld(m_base).numbers(), keywords);
    using GripStatus = ZrDbGripOperations::GripStatus;
    tellHotGrips(GripStatus::Starts);
    // The status values for the modes follow Stretches in table order, so the index is added to
    // it.
    tellHotGrips(static_cast<GripStatus>(static_cast<int>(GripStatus::Stretches) + (&mode - modes)));
    // Other ways of the grip can be chosen while the originals are stretched, but not while copies
    // are made.
    m_modes.listen(stretches && !m_copies);
    m_sizes.reset();
    if (stretches)
        measure();
    const int status = follow(follower, objects);
    // It goes before the sizes and the line that it reads. The steps below take back in turn what
    // was set up for the drag.
    showSizeAtPointer(false);
    m_sizes.reset();
    if (holds(GripFlag::FollowsPointer))
        dragFigures({});
    m_modes.listen(false);
    // Unchanged means that the answer equals what was shown last. It counts as a success here, for
    // the scale notice and for the caller, who gets Value.
    tellHotGrips(status == ZrEdJig::Unchanged || status == UDStatus::Value ? GripStatus::Ends
                                                                           : GripStatus::Aborts);
    if (scales)
        ScaleHelper::sendEndGetScaleFactor(status == ZrEdJig::Unchanged ? UDStatus::Value : status, keywords,
                                           m_value);
    return status == ZrEdJig::Unchanged ? static_cast<int>(UDStatus::Value) : status;
}

void GripEditor::measure()
{
    const GripMode* const chosen = m_modes.chosen();
    const unsigned mode = chosen ? chosen->id : 0;
    m_line.reset();
    m_sizes.reset();
    // Sizes belong to the place of the grip. Once the user has given another base point they would
    // be counted from the wrong place, so there are none.
    if (const grip* const held = m_isBaseGiven ? nullptr : heldGrip()) {
        m_line = SizeLine::of(*held, mode);
        m_sizes.emplace(*held, GripSizes::WhileDragged, mode);
    }
    // Called with false too, so that a display left from the former way is taken down.
    showSizeAtPointer(m_line.has_value());
}

// In place of the way from the grip: a bare number is taken for it.
void GripEditor::showSizeAtPointer(bool on)
{
    // The lambda reads m_line when the pointer moves, so it has to be replaced whenever the line
    // is gone; measure and drag see to that.
    CZrPointerInput::measureBy(
        on ? [this](
                 const ZrGePoint3d& local) {
                 return m_line->measured(seenInPlaneOfHeld(inWorld(LocalPoint::ofNumbers(local))));
             }
           : CZrPointerInput::Measure());
}

void GripEditor::changeMode()
{
    // Another way of the grip was chosen during the drag: the question and the sizes change, while
    // the drag itself goes on.
    ask(modes[Stretch]);
    measure();
    if (m_sizes)
        m_sizes->show(true);
}

// A size that the user types ends the drag, or holds while he goes on to the next one.
int GripEditor::follow(TransformDrag& follower, SSet& objects)
{
    for (;;) {
        // The size fields show while the jig runs and are hidden before its answer is looked at.
        if (m_sizes)
            m_sizes->show(true);
        const int status = follower.run(objects, m_copies);
        if (m_sizes)
            m_sizes->show(false);
        if (const auto place = m_sizes && status == UDStatus::Null ? m_sizes->held() : std::nullopt) {
            // The matrix leads from the base to the place: from (2, 0) to a typed place at (7, 0)
            // it shifts by (5, 0).
            m_matrix = ZrGeMatrix3d::translation(*place - m_base);
            return UDStatus::Value; // Enter takes what is typed
        }
        // Only the two answers that come from a size field go further; the rest is for the caller.
        if (!m_sizes || (status != ZrEdJig::TypedSize && status != ZrEdJig::PointByTypedSize))
            return status;
        nvalid = 0;
        // The drag so far is passed along, as a single size does not fix a place by itself.
        const auto place = m_sizes->takeTyped(m_matrix.translation());
        m_matrix = place ? ZrGeMatrix3d::translation(*place - m_base) : ZrGeMatrix3d();
        // If no place fits the size, the identity goes back as a value and nothing moves. A size
        // typed on the way to the next one lets the loop run on.
        if (status == ZrEdJig::PointByTypedSize || !place)
            return UDStatus::Value;
    }
}

void GripEditor::beforeDrag()
{
    // The first drag finds the grips as they were clicked. Later ones follow a change that may
    // have moved the objects, so the grips are made anew.
    if (std::exchange(m_hasDragged, true))
        makeGripsOfPicked(); // where the objects are now
    else
        showGripsAgain(); // one of them has just been clicked
}

GripEditor::MoveWords GripEditor::moveWords() const
{
    return {rcCoreMsg(Message::MoveAction), rcCoreMsg(Message::MoveOption)};
}

int GripEditor::askBase()
{
    prompt(rcCoreMsg(Message::AskGripBase));
    Reading input({kPoint}, furtherKeywords());
    LocalPoint point;
    input.point(point);
    // An editor with further keywords deals with them here and turns them into a status that run
    // understands.
    const int status = followKeyword(input.status());
    if (status == UDStatus::Value) {
        m_base = inWorld(point);
        // From here on measure offers no sizes. The new base holds for the modes that follow, too.
        m_isBaseGiven = true;
    }
    return status;
}

void GripEditor::place(const Mode& mode)
{
    // Control held at the click switches copying on for good, not just for this place, so run asks
    // for further ones.
    m_copies = m_copies || m_copiesThisOne;
    if (m_copies)
        curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
    (this->*mode.apply)(m_copies ? UpdateFlag::Copies : 0);
    m_hasCopied = m_copies;
    if (m_copies)
        keepRaster(mode);
}

// Remembers the spacing between the original and its first copies, so that later ones can snap to
// multiples of it. Mirroring uses the branch of rotation, with the angle of the mirror line.
void GripEditor::keepRaster(const Mode& mode) const
{
    CAuxsnap& raster = CAuxsnap::current();
    switch (mode.purpose.context) {
    case kDragMoveCopy: raster.auxsnap_offset(m_base, m_base + m_matrix.translation()); break;
    case kDragScale: raster.auxsnap_scale(m_base, m_value); break;
    default: raster.auxsnap_rotate(m_base, m_value);
    }
}

// --- What the user answers

int GripEditor::samplePoint(ZrGeMatrix3d& matrix)
{
    // A chosen way that asks for an angle or a length has no use for a place.
    if (const GripMode* const mode = m_modes.chosen(); mode && mode->answer != GripMode::Place)
        return sampleValue(*mode, matrix);
    // With a line to go by, the grip either slides with freedom to the sides or is bound to the
    // line. In the bound case a number answers at once and must come back as text to be read here.
    const bool isStretched = m_line && m_sizes, isSliding = isStretched && m_line->hasSides(),
               isOnLine = isStretched && !isSliding; // a number says how far, wherever the pointer is
    // A click beside all objects keeps these at their height.
    Reading input({.control = kPoint | InputControl::AtUcsElevation | InputControl::AllowNull |
                              (isOnLine ? InputControl::ArbitraryText : 0),
                   .extended = isOnLine ? InputExtended::NumberIsAnswer : 0},
                  takesOptions() ? rcCoreMsg(Message::GripKeywords) : ZrString());
    LocalPoint point;
    // The rubber band leads from the last point, which drag has set to the base.
    const bool isPlace = holds(GripFlag::NoRubberBand) ? input.point(point) : input.nextPoint(point);
    // Where no options are taken, control does not mean a copy.
    m_copiesThisOne = takesOptions() && input.how() & controlHeld;
    double distance = 0;
    const bool isText = input.status() == UDStatus::Text,
               isDistance = isText && scanDistance(tbfr, &distance);
    // Text that is no distance is refused, and the same question stands again.
    if (isText && !isDistance) {
        refuseAnswer(Message::GivePointOrOption);
        prompt2(nullptr);
        return UDStatus::Invalid;
    }
    // Neither a place nor a number: Enter, a keyword or a cancellation goes to the caller with the
    // matrix untouched.
    if (!isPlace && !isDistance)
        return input.status();
    if (isDistance)
        nvalid = 0;
    ZrGePoint3d place = m_sizes ? seenInPlaneOfHeld(inWorld(point)) : inWorld(point);
    const int history = currentInputPointManager()->pointInfo().history;
    // m_line is there, because text is asked for in the bound case alone. A number is counted
    // along it wherever the pointer is, while a place that was typed as coordinates is taken as it
    // stands.
    if (isDistance)
        place = m_line->typed(distance);
    else if (isOnLine && !documentInput()->tentativeIsTyped)
        place = m_line->follow(place, history & PointHistory::ObjectSnapped);
    else if (isSliding && history & PointHistory::Distance && !currentTrackingPoints()->leadsFromElsewhere())
        place = m_line->slid(place);
    // The grip's own data may put the place elsewhere. It comes before the sizes, so that a size
    // which the user has typed still holds in the end.
    if (m_held.data && m_held.data->inputPoint)
        place = m_held.data->inputPoint(*m_held.data, m_held.ent, place).value_or(place);
    if (m_sizes) {
        place = m_sizes->constrained(place);
        m_sizes->follow(place);
    }
    if (holds(GripFlag::FollowsPointer))
        dragFigures(place);
    // Counted from the base and not from the grip: the two differ once another base point is
    // given.
    matrix = ZrGeMatrix3d::translation(place - m_base);
    return UDStatus::Value;
}

int GripEditor::sampleValue(const GripMode& mode, ZrGeMatrix3d& matrix)
{
    Reading input({InputControl::FromLastPoint | InputControl::AllowNull});
    double value = 0;
    const bool isAngle = mode.answer == GripMode::Angle;
    // A drag can hand over nothing but a translation, so the value travels as one: 90 degrees as
    // the unit vector (0, 1, 0), a length of 2.5 as (2.5, 0, 0). The way's move method reads the
    // direction or the length back from it.
    if (isAngle ? input.direction(value) : input.length(value))
        matrix = ZrGeMatrix3d::translation(
            inWorld(isAngle ? LocalVector(std::cos(value), std::sin(value), 0) : LocalVector(value, 0, 0)));
    return input.status();
}

int GripEditor::sampleAngle(ZrGeMatrix3d& matrix)
{
    Reading input({InputControl::FromLastPoint | InputControl::AllowNull},
                  rcCoreMsg(Message::GripValueKeywords));
    double angle = 0;
    // Against a reference the answer is a direction, otherwise it is the turn itself. With a
    // reference of 30 degrees and a direction of 90, the objects turn by 60.
    const bool isGiven = m_reference ? input.direction(angle) : input.angle(angle);
    m_copiesThisOne = input.how() & controlHeld;
    if (isGiven) {
        m_value = angle - m_reference.value_or(0);
        matrix = ZrGeMatrix3d::rotation(m_value, inWorld(localUp), m_base);
    }
    return input.status();
}

int GripEditor::sampleFactor(ZrGeMatrix3d& matrix)
{
    Reading input({InputControl::FromLastPoint | InputControl::NotZero | InputControl::NotNegative |
                   InputControl::AllowNull},
                  rcCoreMsg(Message::GripValueKeywords));
    // Built at the first sample and kept for the mode, as sampling is repeated with each move of
    // the pointer. A reference makes it unnecessary.
    if (!m_reference && !m_shown)
        m_shown.emplace(m_objects);
    double length = 1;
    std::optional<LocalVector> way;
    const bool isGiven = m_reference ? input.length(length, &way) : input.factor(length, &way);
    m_copiesThisOne = input.how() & controlHeld;
    if (isGiven && length > 0) {
        // With a reference of 4, a length of 10 gives the factor 2.5. Without one, the factor is
        // taken relative to the scale that the objects show; the flag tells whether it was typed
        // or pointed out.
        m_value = m_reference ? length / *m_reference : m_shown->convertToRelativeScaleFactor(length, !way);
        matrix = ZrGeMatrix3d::scaling(m_value, m_base);
    }
    return input.status();
}

int GripEditor::sampleMirror(ZrGeMatrix3d& matrix)
{
    Reading input({kPoint | InputControl::AllowNull}, rcCoreMsg(Message::GripKeywords));
    const LocalPoint base = LocalPoint::fromWorld(m_base);
    LocalPoint end;
    MirrorTransform mirror;
    // Without a point the transform stays as it was built. run recognises a mirror line without
    // length by the identity.
    if (input.nextPoint(end))
        mirror.set_mirror_xform(base.numbers(), end.numbers());
    m_copiesThisOne = input.how() & controlHeld;
    // The direction of the mirror line is not needed for the matrix but for keepRaster.
    m_value = std::atan2(end.y - base.y, end.x - base.x);
    matrix = mirror.matrix();
    return input.status();
}

int GripEditor::askReferenceAngle()
{
    prompt(rcCoreMsg(Message::AskGripReference));
    Reading input({InputControl::AllowNull}, furtherKeywords());
    double angle = 0;
    input.direction(angle);
    const int status = followKeyword(input.status());
    // Enter takes the 0 that angle starts with. As soon as m_reference has a value, even 0, ask
    // puts the other question and sampleAngle reads directions.
    if (status == UDStatus::Value || status == UDStatus::Null)
        m_reference = angle;
    return status;
}

int GripEditor::askReferenceLength()
{
    prompt(rcCoreMsg(Message::AskGripLength));
    // The length will be a divisor in sampleFactor, so zero and negative answers are ruled out;
    // Enter stands for 1.
    Reading input({InputControl::AllowNull | InputControl::NotZero | InputControl::NotNegative},
                  furtherKeywords());
    // From now on lengths are compared with each other, and the scale that the objects show no
    // longer matters.
    m_shown.reset();
    double length = 1;
    input.length(length);
    const int status = followKeyword(input.status());
    if (status == UDStatus::Value || status == UDStatus::Null)
        m_reference = length;
    return status;
}

// --- What happens to the objects

SSet GripEditor::stretched() const
{
    SSet held;
    const std::set<ZrDbObjectId> hot = ownersOfHotGrips();
    // The order of the selection is kept, and objects without a hot grip are left out.
    for (const ent_id& each : m_objects)
        if (hot.contains(each.entity))
            held.apnd(each, each.selector, false);
    return held;
}

void GripEditor::applyStretch(int flags)
{
    const Stretching change(m_matrix.translation());
    // Found before the change, so that the same objects are told afterwards that their grips are
    // done.
    const SSet objects = stretched();
    sset_upd(objects, m_matrix, flags, &change);
    for (const ent_id& each : objects)
        tellGripStatus(each.entity, ZrDb::kGripsDone);
}

void GripEditor::applyWhole(int flags)
{
    const AsToolsWant change(m_matrix);
    // Without a lent gizmo no callback is needed, and the matrix is applied in the usual way.
    sset_upd(m_objects, m_matrix, flags, ZrTmManager::GetInstance()->hasLentGizmo() ? &change : nullptr);
}

void GripEditor::applyRotation(int flags)
{
    // A tool that has lent its gizmo comes first. Otherwise the viewport worker supplies both the
    // objects to be turned and the callback that turns them, so the two must come from the same
    // worker.
    if (ZrTmManager::GetInstance()->hasLentGizmo())
        return applyWhole(flags);
    const LongChange all;
    const ViewportRotationWorker viewports(m_objects);
    sset_upd(viewports.objects(), m_matrix, flags, &viewports);
}

GripClick clickGrip(const upacket& packet)
{
    grip* const clicked = gripUnder(inWorld(documentInput()->drawingPoint));
    if (!clicked)
        return GripClick::Beside;
    // The click is used up, though nothing happens, so it does not go through to what lies under
    // the grip.
    if (clicked->has(GripFlag::Disabled))
        return GripClick::Acted;
    // Shift comes before the menu and the editing: it changes which grips are hot and starts
    // nothing.
    if (packet.resultBits & shiftHeld) {
        toggleGrip(*clicked);
        return GripClick::Toggled;
    }
    if (clicked->has(GripFlag::OpensMenu)) {
        // A copy, because the menu may change the object and with it the grips. After renewGrips,
        // clicked must no longer be used.
        const gripee claim = clicked->gripees.front();
        showGripMenu(*claim.data, claim.ent);
        renewGrips();
        return GripClick::Acted;
    }
    // If some grips are hot already, they stay so and this one serves as the base for all of them.
    // If none is, this one has to become hot, and when it refuses there is nothing to edit.
    if (!isAnyGripHot() && !heatGrip(*clicked))
        return GripClick::Acted;
    // The place must be there before the command runs, as ccGripEdit ends at once without it.
    GetDocGlobals()->part<ClickedGrip>().place = clicked->pt;
    setTypedText(L"GRIP_STRETCH");
    return GripClick::BeginsEdit;
}

Zorv::ErrorStatus ZrEdGripCommandModeServices::sendBackToGripStretching(const ZrGePoint3d& place)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return Zorv::eNoDocument;
    // It has to be the exact place of a grip: heldGrip compares without tolerance, and the command
    // ends if it finds none.
    globals->part<ClickedGrip>().place = place;
    return zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"_GRIP_STRETCH\n", true,
                                                  false, false);
}

bool isGripClicked()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // True between the click and the start of the command, which takes the place away.
    return globals && globals->part<ClickedGrip>().place;
}

void ccGripEdit()
{
    ClickedGrip& clicked = GetDocGlobals()->part<ClickedGrip>();
    // Emptied and handed over in one step, so the next start of the command cannot use an old
    // click. It must happen before heldGrip is called, which looks for held.
    clicked.held = std::exchange(clicked.place, {});
    grip* const place = heldGrip();
    // No grip is found if no place was handed over, so held has a value when it is used below.
    if (!place || (!isAnyGripHot() && !heatGrip(*place)))
        return clicked.held.reset();
    GripEditor(*clicked.held, documentSelections()->picked).run();
    // The reference from above may belong to a closed document, so it is fetched again and not
    // reused.
    if (ZrDocGlobals* const globals = GetDocGlobals()) // the drawing may have been closed
        globals->part<ClickedGrip>().held.reset();
}

// Found by place at each call and not kept as a pointer, since the grips are made anew between
// drags. Once none lies there any more, the answer is null, as it is outside the command.
grip* heldGrip()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    const auto held = globals ? globals->part<ClickedGrip>().held : std::nullopt;
    if (held)
        for (grip* const each : allGrips())
            if (each->pt == *held)
                return each;
    return nullptr;
}
