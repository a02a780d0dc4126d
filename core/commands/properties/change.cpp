// CHANGE: one point moves the ends of lines, sizes a circle, or places a text or a reference. Without it each
// object is asked about.
#include <cmath>
#include <functional>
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
#include "input/prompts.h"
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
    bool changeLetters(ZrDbObjectId id, const ZrDbText& text) const;
    Outcome changeDefinition(ZrDbObjectId id, const ZrDbAttributeDefinition& definition) const;
    Outcome changeReference(ZrDbObjectId id, const ZrDbBlockReference& reference);

    // The new place of what is at `from` (in the world), which stays there after Enter. None: cancelled.
    using Move = std::function<void(ZrDbEntity& object, const ZrGePoint3d& place)>;
    std::optional<ZrGePoint3d> askPlace(unsigned question, unsigned refusal, const ZrDbEntity& object,
                                        const ZrGePoint3d& from, const Move& move);
    std::optional<double> askTurn(unsigned question, const ZrDbEntity& object, const ZrGePoint3d& about,
                                  double angle) const;

    std::optional<ZrGePoint3d> m_point; // local
    bool m_hasHeight = false;           // the user has given it too
    bool m_isOnlyOne = false;
};

// With ORTHOMODE one end stays on an axis through the other one.
ZrGePoint3d straightFrom(const ZrGePoint3d& fixed, ZrGePoint3d moved)
{
    if (getSysVarInt(L"ORTHOMODE", 0)) {
        const bool isLevel = std::abs(moved.x - fixed.x) >= std::abs(moved.y - fixed.y);
        (isLevel ? moved.y : moved.x) = isLevel ? fixed.y : fixed.x;
    }
    return moved;
}

// The nearer end, as it is seen.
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
    ZrGePoint3d moved = straightFrom(movesStart ? end : start, *m_point);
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

std::optional<ZrGePoint3d> ChangeCommand::askPlace(unsigned question, unsigned refusal,
                                                   const ZrDbEntity& object, const ZrGePoint3d& from,
                                                   const Move& move)
{
    if (m_point && m_isOnlyOne)
        return *m_point;
    if (m_point)
        aprint(rcCoreMsg(refusal));
    ZrGePoint3d place = inLocal(from);
    const auto shown = [&] {
        std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(object.clone()));
        move(*copy, place);
        return copy;
    };
    const int status = ::askPoint(rcCoreMsg(question), place, L"", shown);
    if (status == UDStatus::Null)
        return inLocal(from);
    return status == UDStatus::Value ? std::optional(place) : std::nullopt;
}

// It keeps its height over the user's plane.
void moveTo(ZrDbEntity& object, const ZrGePoint3d& from, const ZrGePoint3d& place)
{
    const ZrGeVector3d way = place - inLocal(from);
    object.transformBy(ZrGeMatrix3d::translation(inWorld(ZrGeVector3d(way.x, way.y, 0))));
}

// --- Texts

bool runsBetweenEnds(const ZrDbText& text)
{
    return text.horizontalMode() == ZrDbText::kAligned || text.horizontalMode() == ZrDbText::kFit;
}

ZrGePoint3d anchorOf(const ZrDbText& text)
{
    return text.isJustified() ? text.alignmentPoint() : text.position();
}

// Of a text between two ends the nearer one goes there, and the letters follow.
void moveText(ZrDbText& text, const ZrGePoint3d& place)
{
    if (!runsBetweenEnds(text))
        return moveTo(text, anchorOf(text), place);
    const ZrGePoint3d start = inLocal(text.position()), end = inLocal(text.alignmentPoint());
    const auto distance = [&](const ZrGePoint3d& from) {
        return std::hypot(from.x - place.x, from.y - place.y);
    };
    const bool movesStart = distance(start) <= distance(end);
    ZrGePoint3d moved = straightFrom(movesStart ? end : start, place);
    moved.z = start.z;
    movesStart ? text.setPosition(inWorld(moved)) : text.setAlignmentPoint(inWorld(moved));
    text.realign(curDwg);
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

// Their style, height and direction. False: cancelled.
bool ChangeCommand::changeLetters(ZrDbObjectId id, const ZrDbText& text) const
{
    ZrString name;
    ZrDbObjectId style;
    const auto isMissing = [&](const ZrString& typed) {
        return SymUtil::getSymbolId(SymUtil::kTextStyle, typed, style, curDwg) == Zorv::eOk
                   ? 0
                   : Message::NoSuchTextStyle;
    };
    if (!askFittingName(Message::AskNewTextStyle, name, isMissing,
                        ZrDbSymbolUtilities::getSymbolName(text.textStyle())))
        return !cancel();
    if (style != text.textStyle())
        change(id, [&](ZrDbEntity& object) { takeTextStyle(object, style); });

    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> record(style);
    if (text.horizontalMode() != ZrDbText::kAligned && (!record || record->textSize() == 0)) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero | InputControl::NotNegative,
                              nullptr);
        input.prompt(ZrString::format(rcCoreMsg(Message::AskNewTextHeight), text.height()));
        double height = text.height();
        const int status = input.GetDistance(&height);
        if (status != UDStatus::Value && status != UDStatus::Null)
            return false;
        if (status == UDStatus::Value)
            change(id, [&](ZrDbEntity& object) {
                ZrDbText::cast(&object)->setHeight(height);
                ZrDbText::cast(&object)->realign(curDwg);
            });
    }
    if (runsBetweenEnds(text))
        return true;
    const std::unique_ptr<ZrDbText> now = copyOf<ZrDbText>(id);
    const auto turn = now ? askTurn(Message::AskNewTextAngle, *now, anchorOf(*now), now->rotation())
                          : std::optional<double>();
    if (turn)
        change(id, [&](ZrDbEntity& object) {
            object.transformBy(ZrGeMatrix3d::rotation(*turn, planeNormal(), anchorOf(*now)));
        });
    return turn.has_value();
}

ChangeCommand::Outcome ChangeCommand::changeText(ZrDbObjectId id, const ZrDbText& text)
{
    const auto move = [](ZrDbEntity& object, const ZrGePoint3d& to) {
        moveText(*ZrDbText::cast(&object), to);
    };
    const auto place =
        askPlace(Message::AskNewTextPlace, Message::TextsAskedEach, text, anchorOf(text), move);
    if (!place)
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) { move(object, *place); });
    if (!changeLetters(id, text))
        return Outcome::Cancelled;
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
    const ZrGePoint3d from = reference.position();
    const auto move = [&](ZrDbEntity& object, const ZrGePoint3d& to) { moveTo(object, from, to); };
    const auto place = askPlace(Message::AskNewBlockPlace, Message::BlocksAskedEach, reference, from, move);
    if (!place)
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) { move(object, *place); });
    const std::unique_ptr<ZrDbBlockReference> now = copyOf<ZrDbBlockReference>(id);
    const auto turn = now ? askTurn(Message::AskNewBlockAngle, *now, now->position(), now->rotation())
                          : std::optional<double>();
    if (turn)
        change(id, [&](ZrDbEntity& object) {
            object.transformBy(ZrGeMatrix3d::rotation(*turn, planeNormal(), now->position()));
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
