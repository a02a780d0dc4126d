// CHANGE: one point moves the ends of lines, sizes a circle, or places a text or a reference. Without it each
// object is asked about.
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/edit_requests.h"
#include "properties/change_properties.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/text_styles.h"
#include "selection/document_selections.h"
#include "selection/SSet.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
// To ask with: the object stays closed meanwhile.
template <class Kind> std::unique_ptr<Kind> copyOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> object(id);
    ZrDbEntity* copy = nullptr;
    return object && Kind::cast(object) && object->getTransformedCopy({}, copy) == Zorv::eOk
               ? std::unique_ptr<Kind>(Kind::cast(copy))
               : nullptr;
}

template <class Change> void change(ZrDbObjectId id, const Change& change)
{
    if (const ZrDbObjectPointer<ZrDbEntity> object(id, ZrDb::kForWrite); object)
        change(*object);
}

class ChangeCommand
{
public:
    void run();

private:
    enum class Outcome { Changed, NotConcerned, Cancelled };

    Outcome changeObject(ZrDbObjectId id);
    Outcome changeLine(ZrDbObjectId id, const ZrDbLine& line) const;
    Outcome changeCircle(ZrDbObjectId id, const ZrDbCircle& circle);
    Outcome changeText(ZrDbObjectId id, const ZrDbText& text);
    Outcome changeDefinition(ZrDbObjectId id, const ZrDbAttributeDefinition& definition) const;
    Outcome changeReference(ZrDbObjectId id, const ZrDbBlockReference& reference);

    // The way to the new place. None: cancelled.
    std::optional<ZrGeVector3d> askWay(unsigned question, unsigned refusal, const ZrDbEntity& object,
                                       const ZrGePoint3d& from);
    std::optional<double> askTurn(unsigned question, const ZrDbEntity& object, const ZrGePoint3d& about,
                                  double angle) const;

    std::optional<ZrGePoint3d> m_point; // local
    bool m_hasHeight = false;           // the user has given it too
    bool m_isOnlyOne = false;
};

// The nearer end, as it is seen. With ORTHOMODE it stays on an axis through the other one.
ChangeCommand::Outcome ChangeCommand::changeLine(ZrDbObjectId id, const ZrDbLine& line) const
{
    if (!m_point)
        return Outcome::NotConcerned;
    const ZrGePoint3d start = inLocal(line.startPoint()), end = inLocal(line.endPoint());
    const auto distance = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d a = GetCurVP()->cvltd(place), b = GetCurVP()->cvltd(*m_point);
        return std::hypot(a.x - b.x, a.y - b.y);
    };
    const bool movesStart = distance(start) < distance(end);
    ZrGePoint3d moved = *m_point;
    if (getSysVarInt(L"ORTHOMODE", 0)) {
        const ZrGePoint3d& fixed = movesStart ? end : start;
        const bool isLevel = std::abs(moved.x - fixed.x) >= std::abs(moved.y - fixed.y);
        (isLevel ? moved.y : moved.x) = isLevel ? fixed.y : fixed.x;
    }
    if (!m_hasHeight)
        moved.z = (movesStart ? start : end).z;
    change(id, [&](ZrDbEntity& object) {
        ZrDbLine& changed = *ZrDbLine::cast(&object);
        movesStart ? changed.setStartPoint(inWorld(moved)) : changed.setEndPoint(inWorld(moved));
    });
    return Outcome::Changed;
}

ChangeCommand::Outcome ChangeCommand::changeCircle(ZrDbObjectId id, const ZrDbCircle& circle)
{
    const ZrGePoint3d centre = inLocal(circle.center());
    double radius = circle.radius();
    if (m_point && m_isOnlyOne) {
        radius = std::hypot(m_point->x - centre.x, m_point->y - centre.y);
    } else {
        if (m_point)
            aprint(rcCoreMsg(Message::CirclesAskedEach));
        const auto shown = [&] {
            std::unique_ptr<ZrDbCircle> copy(ZrDbCircle::cast(circle.clone()));
            copy->setRadius(radius);
            return copy;
        };
        const int status = askDistance(rcCoreMsg(Message::AskNewRadius), radius, nullptr, shown, centre);
        if (status == UDStatus::Null)
            return Outcome::Changed;
        if (status != UDStatus::Value)
            return Outcome::Cancelled;
    }
    change(id, [&](ZrDbEntity& object) { ZrDbCircle::cast(&object)->setRadius(radius); });
    return Outcome::Changed;
}

std::optional<ZrGeVector3d> ChangeCommand::askWay(unsigned question, unsigned refusal,
                                                  const ZrDbEntity& object, const ZrGePoint3d& from)
{
    const auto wayTo = [&](const ZrGePoint3d& local) {
        const ZrGeVector3d way = local - inLocal(from);
        return inWorld(ZrGeVector3d(way.x, way.y, 0));
    };
    if (m_point && m_isOnlyOne)
        return wayTo(*m_point);
    if (m_point)
        aprint(rcCoreMsg(refusal));
    ZrGePoint3d place = inLocal(from);
    const auto shown = [&] {
        std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(object.clone()));
        copy->transformBy(ZrGeMatrix3d::translation(wayTo(place)));
        return copy;
    };
    CZrGetUserInput input(static_cast<int>(kPoint | InputControl::AllowNull), nullptr);
    const int status = ::askPoint(rcCoreMsg(question), place, L"", shown);
    if (status == UDStatus::Null)
        return ZrGeVector3d();
    return status == UDStatus::Value ? std::optional(wayTo(place)) : std::nullopt;
}

// By how much it turns from the angle that it has.
std::optional<double> ChangeCommand::askTurn(unsigned question, const ZrDbEntity& object,
                                             const ZrGePoint3d& about, double angle) const
{
    double wanted = angle;
    const auto shown = [&] {
        std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(object.clone()));
        copy->transformBy(ZrGeMatrix3d::rotation(wanted - angle, planeNormal(), about));
        return copy;
    };
    const int status = askAngle(ZrString::format(rcCoreMsg(question), angleFromPlane(angle)), wanted,
                                AngleKind::Direction, inLocal(about), shown);
    if (status == UDStatus::Null)
        return 0;
    return status == UDStatus::Value ? std::optional(wanted - angle) : std::nullopt;
}

ChangeCommand::Outcome ChangeCommand::changeText(ZrDbObjectId id, const ZrDbText& text)
{
    const ZrGePoint3d place = text.isJustified() ? text.alignmentPoint() : text.position();
    const auto way = askWay(Message::AskNewTextPlace, Message::TextsAskedEach, text, place);
    if (!way)
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) { object.transformBy(ZrGeMatrix3d::translation(*way)); });

    ZrString name;
    ZrDbObjectId style;
    if (!askText(Message::AskNewTextStyle, name, ZrDbSymbolUtilities::getSymbolName(text.textStyle())))
        return Outcome::Cancelled;
    if (SymUtil::getSymbolId(SymUtil::kTextStyle, name, style, curDwg) == Zorv::eOk)
        change(id, [&](ZrDbEntity& object) {
            if (ZrDbText::cast(&object)->textStyle() != style)
                takeTextStyle(object, style);
        });
    else
        aprintf(rcCoreMsg(Message::NoSuchTextStyle), name);

    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> record(text.textStyle());
    if (!record || record->textSize() == 0) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero | InputControl::NotNegative,
                              nullptr);
        input.prompt(ZrString::format(rcCoreMsg(Message::AskNewTextHeight), text.height()));
        double height = text.height();
        const int status = input.GetDistance(&height);
        if (status != UDStatus::Value && status != UDStatus::Null)
            return Outcome::Cancelled;
        change(id, [&](ZrDbEntity& object) { ZrDbText::cast(&object)->setHeight(height); });
    }
    const auto turn = askTurn(Message::AskNewTextAngle, text, place + *way, text.rotation());
    if (!turn)
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) {
        object.transformBy(ZrGeMatrix3d::rotation(*turn, planeNormal(), place + *way));
    });
    if (const auto* const definition = ZrDbAttributeDefinition::cast(&text))
        return changeDefinition(id, *definition);
    ZrString string;
    if (!askText(Message::AskNewText, string, text.textString()))
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) { ZrDbText::cast(&object)->setTextString(string); });
    return Outcome::Changed;
}

ChangeCommand::Outcome ChangeCommand::changeDefinition(ZrDbObjectId id,
                                                       const ZrDbAttributeDefinition& definition) const
{
    ZrString tag, question = definition.prompt(), value;
    if (!askText(Message::AskNewTag, tag, definition.tag()) ||
        (!definition.isConstant() && !askText(Message::AskNewPrompt, question, definition.prompt())) ||
        !askText(Message::AskNewDefaultText, value, definition.textString()))
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) {
        ZrDbAttributeDefinition& changed = *ZrDbAttributeDefinition::cast(&object);
        changed.setTag(tag);
        changed.setPrompt(question);
        changed.setTextString(value);
    });
    return Outcome::Changed;
}

ChangeCommand::Outcome ChangeCommand::changeReference(ZrDbObjectId id, const ZrDbBlockReference& reference)
{
    const auto way =
        askWay(Message::AskNewBlockPlace, Message::BlocksAskedEach, reference, reference.position());
    if (!way)
        return Outcome::Cancelled;
    const ZrGePoint3d place = reference.position() + *way;
    const auto turn = askTurn(Message::AskNewBlockAngle, reference, place, reference.rotation());
    change(id, [&](ZrDbEntity& object) {
        object.transformBy(ZrGeMatrix3d::rotation(turn.value_or(0), planeNormal(), place) *
                           ZrGeMatrix3d::translation(*way));
    });
    return turn ? Outcome::Changed : Outcome::Cancelled;
}

ChangeCommand::Outcome ChangeCommand::changeObject(ZrDbObjectId id)
{
    if (const auto line = copyOf<ZrDbLine>(id))
        return changeLine(id, *line);
    if (const auto circle = copyOf<ZrDbCircle>(id))
        return changeCircle(id, *circle);
    if (const auto text = copyOf<ZrDbText>(id))
        return changeText(id, *text);
    if (const auto reference = copyOf<ZrDbBlockReference>(id))
        return changeReference(id, *reference);
    return Outcome::NotConcerned;
}

void ChangeCommand::run()
{
    constexpr int properties = 1;
    if (!selectToChange())
        return;
    ZrDbObjectIdArray ids;
    for (const ent_id& each : documentSelections()->previous)
        ids.append(each.entity);
    CZrGetUserInput input(static_cast<int>(kPoint | kOptions), rcCoreMsg(Message::ChangeKeywords));
    input.prompt(rcCoreMsg(Message::AskChangePoint));
    ZrGePoint3d point;
    const int status = input.GetPoint(point.data());
    if (status == properties)
        return changeSelectedProperties();
    if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    if (status == UDStatus::Value)
        m_point = point;
    m_hasHeight = input.packet().resultBits & InputResult::HasZ;
    m_isOnlyOne = ids.length() == 1;
    bool isAny = false;
    for (const ZrDbObjectId id : ids) {
        const Outcome outcome = changeObject(id);
        if (outcome == Outcome::Cancelled)
            return;
        isAny |= outcome == Outcome::Changed;
    }
    if (!isAny)
        aprint(rcCoreMsg(Message::NothingToChange));
}
} // namespace

void changeCmd()
{
    ChangeCommand().run();
}
