// MOVE, STRETCH and COPY: objects go the way between two points.
#include "application/messages.h"
#include "commandloop/exported_lookup.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "dragging/TransformDrag.h"
#include "gizmos/ZrGzTransform.h"
#include "input/CZrGetUserInput.h"
#include "input/edit_requests.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/ZrEdCompletable.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "transform/edit_commands.h"
#include "transform/edit_telemetry.h"
#include "transform/gizmo_on_objects.h"
#include "transform/last_values.h"
#include "transform/message_names.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{

// The way that a layout's user went last with the command.
struct KeptWay {
    const ZrGeVector3d& (ZrDbLayoutLastData::*get)() const;
    void (ZrDbLayoutLastData::*set)(const ZrGeVector3d&);
};
constexpr KeptWay moveWay{&ZrDbLayoutLastData::lastMoveDisp, &ZrDbLayoutLastData::setLastMoveDisp};
constexpr KeptWay copyWay{&ZrDbLayoutLastData::lastCopyDisp, &ZrDbLayoutLastData::setLastCopyDisp};
constexpr KeptWay stretchWay{&ZrDbLayoutLastData::lastStretchDisp, &ZrDbLayoutLastData::setLastStretchDisp};

ZrGePoint3d usersOrigin() // local
{
    ZrGePoint3d origin;
    cvutl(origin.data(), origin.data());
    return origin;
}

class Displacement
{
public:
    Displacement(const KeptWay& kept, unsigned long dragFlags, ObjectChange change)
        : m_kept(kept), m_last((lastValues().*kept.get)()), m_purpose{kDragMoveCopy, dragFlags},
          m_change(change)
    {
    }

    // The first point. Option 1, and Enter, ask for the way itself. UDStatus::Value: go on.
    int askBase(unsigned message, unsigned keywords)
    {
        constexpr int displacement = 1;
        CZrGetUserInput input(static_cast<int>(kPoint | kOptions), rcCoreMsg(keywords));
        input.prompt(rcCoreMsg(message));
        const int status = input.GetPoint(m_base.data());
        m_hasHeight = input.packet().resultBits & InputResult::HasZ;
        m_isTyped = status == UDStatus::Null || status == displacement;
        if (m_isTyped)
            m_base = usersOrigin();
        return m_isTyped ? static_cast<int>(UDStatus::Value) : status;
    }

    void prompt(unsigned message) const
    {
        ZrGeVector3d shown = m_last;
        cvwtuv(shown.data(), shown.data());
        ::prompt(m_isTyped ? ZrString::format(rcCoreMsg(Message::AskDisplacement), shown.x, shown.y, shown.z)
                           : rcCoreMsg(message));
    }

    // The second point, while the objects follow. Enter: the first point is the way, or the last one again;
    // a row stays where it is seen.
    int ask(SSet& objects, bool copies, const wchar_t* keywords, const TransformDrag::Places& places = {})
    {
        setLastInputPoint(m_base);
        way = m_isTyped ? m_last : ZrGeVector3d();
        TransformDrag drag(
            m_purpose,
            [&](ZrGeMatrix3d& matrix) {
                CZrGetUserInput input(
                    static_cast<int>(kPoint | (keywords ? kOptions : InputControl::AllowNull)), keywords);
                ZrGePoint3d point;
                const int status = input.GetPointApplyOrtho(point.data());
                if (status == UDStatus::Value) {
                    way = inWorld(point - m_base);
                    matrix = ZrGeMatrix3d::translation(way);
                }
                return status;
            },
            m_change, places);
        const int status = drag.run(objects, copies);
        if (status == UDStatus::Null && !places)
            way = m_isTyped ? m_last : firstPointAsWay();
        return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
    }

    void setBase(const ZrGePoint3d& local) { m_base = local; }
    ZrGeMatrix3d matrix(double times = 1) const { return ZrGeMatrix3d::translation(way * times); }
    void keep() const { keepLast(m_kept.get, m_kept.set, way); }
    bool isTyped() const { return m_isTyped; }

    ZrGeVector3d way; // in the world

private:
    // The elevation at which points are drawn is no part of it.
    ZrGeVector3d firstPointAsWay() const
    {
        ZrGeVector3d local = m_base - usersOrigin();
        if (!m_hasHeight)
            local.z = 0;
        return inWorld(local);
    }

    const KeptWay& m_kept;
    const ZrGeVector3d m_last;
    const DragPurpose m_purpose;
    const ObjectChange m_change;
    ZrGePoint3d m_base;
    bool m_isTyped = false, m_hasHeight = false;
};

// Each object takes the change as it was selected.
class OneByOne : public ZrSSUpdCallback
{
public:
    OneByOne(const SSet& objects, const ZrGeMatrix3d& matrix, ObjectChange change)
        : m_objects(objects), m_matrix(matrix), m_change(change)
    {
    }
    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override
    {
        m_change(*entity, m_objects.at(m_objects.find(original)), m_matrix);
        return Done;
    }

private:
    const SSet& m_objects;
    const ZrGeMatrix3d m_matrix;
    const ObjectChange m_change;
};

void move(const KeptWay& kept, ObjectChange change, const wchar_t* gizmoKind = nullptr)
{
    constexpr unsigned long dragFlags = 10;
    const CUndoForcer recording;
    EditedObjects objects;
    const wchar_t* const membersAlone = L"g"; // their points are told one by one
    if (!objects.select(change == stretchSelectedPoints ? membersAlone : L""))
        return;
    Displacement displacement(kept, dragFlags,
                              change == takeWhole && objects.has_subents() ? takeSelected : change);
    GizmoOnObjects gizmo(gizmoKind, objects);
    const int answer = gizmo.ask(
        [&] { return displacement.askBase(Message::BasePointOrDisplacement, Message::DisplacementKeyword); });
    if (answer != UDStatus::Value || gizmo.takesOver())
        return;
    if (gizmo && gizmo->isCentreHot())
        displacement.setBase(inLocal(gizmo->position()));
    gizmo.hide();
    EditTelemetry telemetry(L"Move", objects);
    const CursorBadgeScope badge(CursorBadge::Move, BadgePriority::Editing);
    displacement.prompt(Message::SecondPoint);
    const int status = displacement.ask(objects, false, nullptr);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    const OneByOne stretches(objects, displacement.matrix(), change);
    sset_upd(objects, displacement.matrix(), 0, change == takeWhole ? nullptr : &stretches);
    telemetry.tellDone();
    if (displacement.isTyped() || status == UDStatus::Null)
        displacement.keep();
}

// --- COPY

class Copying
{
public:
    void run();

private:
    bool askBase();
    bool askMode();
    void askRow();
    void place(const std::vector<ZrGeMatrix3d>& places);

    static constexpr unsigned long dragFlags = 9;
    const CUndoForcer m_recording;                    // for the option Undo
    const bool m_isOld = zredGetCommandVersion() < 2; // one copy, unless the user asks for several
    bool m_isMultiple = !m_isOld && !getSysVarInt(L"COPYMODE", 0);
    EditedObjects m_objects;
    Displacement m_displacement{copyWay, dragFlags, takeWhole};
    int m_copies = 0;
    int m_items = 0; // of the last row
    std::optional<EditTelemetry> m_telemetry;
};

// False: the user has cancelled.
bool Copying::askMode()
{
    constexpr int single = 1, multiple = 2;
    CZrGetUserInput input(static_cast<int>(kOptions), rcCoreMsg(Message::CopyModeKeywords));
    input.prompt(ZrString::format(rcCoreMsg(Message::AskCopyMode),
                                  rcCoreMsg(m_isMultiple ? Message::ManyCopies : Message::OneCopy)));
    const int answer = input.GetKeyword();
    if (answer == single || answer == multiple) {
        m_isMultiple = answer == multiple;
        setSysVarInt(L"COPYMODE", m_isMultiple ? 0 : 1);
    }
    return answer != UDStatus::Cancelled;
}

bool Copying::askBase()
{
    for (;;) {
        if (!m_isOld && muttering())
            aprintf(L"%s",
                    ZrString::format(rcCoreMsg(Message::CopyModeIs),
                                     rcCoreMsg(m_isMultiple ? Message::ManyCopies : Message::OneCopy)));
        constexpr int several = 2;
        unsigned message = Message::CopyBaseOrMode, keywords = Message::CopyBaseOrModeKeywords;
        if (!m_isMultiple) {
            message = m_isOld ? Message::CopyBaseOrSeveral : Message::CopyBaseOrModeOrSeveral;
            keywords =
                m_isOld ? Message::CopyBaseOrSeveralKeywords : Message::CopyBaseOrModeOrSeveralKeywords;
        } else if (m_isOld) {
            message = Message::BasePointOrDisplacement;
            keywords = Message::DisplacementKeyword;
        }
        const int status = m_displacement.askBase(message, keywords);
        if (status <= UDStatus::Value)
            return status == UDStatus::Value;
        const bool wantsSeveral = !m_isMultiple && status == several;
        if (wantsSeveral)
            m_isMultiple = true;
        else if (!askMode())
            return false;
    }
}

// A row of copies: one step apart, or so that the last one lies at the point.
void Copying::askRow()
{
    constexpr int leastItems = 2, mostItems = 32767, toggles = 1;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    const bool isRepeatable = m_items > leastItems;
    input.prompt(isRepeatable ? ZrString::format(rcCoreMsg(Message::AskItemsAgain), m_items)
                              : rcCoreMsg(Message::AskItems));
    int items = m_items;
    const int answer = input.GetInt(items, leastItems, mostItems);
    if (answer != UDStatus::Value && !(answer == UDStatus::Null && isRepeatable))
        return;
    m_items = items;
    bool fits = false;
    const auto places = [&](const ZrGeMatrix3d& whole) {
        std::vector<ZrGeMatrix3d> all;
        for (int i = 1; i < items; ++i)
            all.push_back(
                ZrGeMatrix3d::translation(whole.translation() * (fits ? double(i) / (items - 1) : i)));
        return all;
    };
    for (;;) {
        ::prompt(rcCoreMsg(fits ? Message::FitPoint : Message::ArrayPoint));
        const int status = m_displacement.ask(
            m_objects, true, rcCoreMsg(fits ? Message::ArrayAgainKeyword : Message::FitKeyword), places);
        if (status == toggles) {
            fits = !fits;
            continue;
        }
        if (status != UDStatus::Value && status != UDStatus::Null)
            return;
        if (!m_displacement.way.isZeroLength())
            place(places(m_displacement.matrix()));
        return;
    }
}

// Undo takes back what came with one answer.
void Copying::place(const std::vector<ZrGeMatrix3d>& places)
{
    curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
    for (const ZrGeMatrix3d& each : places)
        sset_upd(m_objects, each, UpdateFlag::Copies);
    m_telemetry->tellDone(m_copies++);
}

// One copy after another, until Enter.
void Copying::run()
{
    enum Option { Array = 1, Exit, Undo };
    if (!m_objects.select() || !askBase())
        return;
    m_telemetry.emplace(L"Copy", m_objects);
    const CursorBadgeScope badge(CursorBadge::Copy, BadgePriority::Editing);
    for (;;) {
        m_displacement.prompt(m_copies ? Message::NextCopy : Message::SecondPointOrArray);
        if (m_copies)
            ZrEdCompletable::setState(ZrEdCompletable::kRepeat);
        const int status = m_displacement.ask(
            m_objects, true, rcCoreMsg(m_copies ? Message::NextCopyKeywords : Message::ArrayKeyword));
        if (status == Undo && m_copies) {
            undoSubCommand();
            --m_copies;
            continue;
        }
        const bool isFirstPointTheWay = status == UDStatus::Null && !m_copies;
        if (status != UDStatus::Value && status != Array && !isFirstPointTheWay)
            return;
        if (status == Array) {
            askRow();
            if (cancel())
                return;
        } else {
            place({m_displacement.matrix()});
            if (m_displacement.isTyped() || isFirstPointTheWay)
                return m_displacement.keep();
        }
        if (!m_isMultiple && m_copies)
            return;
    }
}

} // namespace

void moveCmd()
{
    move(moveWay, takeWhole, showsGizmo(false) ? ZrGzMove::GizmoName() : nullptr);
}

void moveInSpaceCmd()
{
    move(moveWay, takeWhole, showsGizmo(true) ? ZrGzMove::GizmoName() : nullptr);
}

void stretchCmd()
{
    if (muttering())
        aprint(rcCoreMsg(Message::StretchByCrossing));
    move(stretchWay, stretchSelectedPoints);
}

void copyCmd()
{
    Copying().run();
}
