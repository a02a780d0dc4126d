// CHANGE: one point moves the ends of lines, sizes a circle, or places a text or a reference. Without it each
// object is asked about.
#include <cmath>
#include <functional>
#include <optional>
#include <tuple>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "display/display_queue.h"
#include "dragging/ShownTogether.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "properties/change_properties.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/text_styles.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "selected/document_selections.h"
#include "selected/Highlighted.h"
#include "selection/selection_update.h"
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

// More is asked about it, so it goes on standing out.
template <class Change> void changeAmongQuestions(ZrDbObjectId id, const Change& how)
{
    change(id, how);
    generateQueuedGraphics(true);
    highlightEntry(ent_id(id), true);
}

class ChangeCommand
{
public:
    void run();

private:
    enum class Outcome { Changed, NotConcerned, Cancelled };

    Outcome changeObject(ZrDbObjectId id);
    Outcome changeLine(ZrDbObjectId id) const;
    Outcome changeCircle(ZrDbObjectId id, const ZrDbCircle& circle);
    Outcome changeText(ZrDbObjectId id, const ZrDbText& text);
    bool changeLetters(ZrDbObjectId id, const ZrDbText& text) const;
    Outcome changeDefinition(ZrDbObjectId id, const ZrDbAttributeDefinition& definition) const;
    Outcome changeReference(ZrDbObjectId id, const ZrDbBlockReference& reference);

    // The new place of what is at `from` (in the world), which stays there after Enter. None: cancelled.
    using Move = std::function<void(ZrDbEntity& object, const LocalPoint& place)>;
    std::optional<LocalPoint> askPlace(unsigned question, unsigned message, const ZrDbEntity& object,
                                       const ZrGePoint3d& from, const Move& move);
    std::optional<double> askTurn(unsigned question, const ZrDbEntity& object, const ZrGePoint3d& about,
                                  double angle) const;

    std::optional<LocalPoint> m_point;
    bool m_hasHeight = false; // the user has given it too
    bool m_isOnlyOne = false;
};

// With ORTHOMODE one end stays on an axis through the other one.
LocalPoint straightFrom(const LocalPoint& fixed, LocalPoint moved)
{
    if (getSysVarInt(L"ORTHOMODE")) {
        const bool isLevel = std::abs(moved.x - fixed.x) >= std::abs(moved.y - fixed.y);
        (isLevel ? moved.y : moved.x) = isLevel ? fixed.y : fixed.x;
    }
    return moved;
}

// The nearer end, as it is seen. Without a height of its own the point leaves it where it is.
void moveEnd(ZrDbLine& line, const LocalPoint& point, bool hasHeight)
{
    const LocalPoint start = LocalPoint::fromWorld(line.startPoint()),
                     end = LocalPoint::fromWorld(line.endPoint());
    const auto distance = [&](const LocalPoint& place) {
        const ZrGePoint3d a = GetCurVP()->cvltd(place.numbers()), b = GetCurVP()->cvltd(point.numbers());
        return std::hypot(a.x - b.x, a.y - b.y);
    };
    const bool movesStart = distance(start) < distance(end);
    LocalPoint moved = straightFrom(movesStart ? end : start, point);
    if (!hasHeight)
        moved.z = (movesStart ? start : end).z;
    movesStart ? line.setStartPoint(inWorld(moved)) : line.setEndPoint(inWorld(moved));
}

ChangeCommand::Outcome ChangeCommand::changeLine(ZrDbObjectId id) const
{
    if (!m_point)
        return Outcome::NotConcerned;
    change(id, [&](ZrDbEntity& object) { moveEnd(*ZrDbLine::cast(&object), *m_point, m_hasHeight); });
    return Outcome::Changed;
}

// As they would run to the point. Null: there is none among them.
std::unique_ptr<ZrDbEntity> linesTo(const LocalPoint& point,
                                    const std::vector<std::unique_ptr<ZrDbLine>>& lines)
{
    std::vector<std::unique_ptr<ZrDbEntity>> moved;
    for (const auto& each : lines) {
        std::unique_ptr<ZrDbLine> line(ZrDbLine::cast(each->clone()));
        moveEnd(*line, point, false);
        moved.push_back(std::move(line));
    }
    return shownTogether(std::move(moved));
}

ChangeCommand::Outcome ChangeCommand::changeCircle(ZrDbObjectId id, const ZrDbCircle& circle)
{
    const LocalPoint centre = LocalPoint::fromWorld(circle.center());
    double radius = circle.radius();
    if (m_point && m_isOnlyOne) {
        radius = std::hypot(m_point->x - centre.x, m_point->y - centre.y);
    } else {
        if (m_point)
            say(Message::CirclesAskedEach);
        const auto shown = [&] {
            std::unique_ptr<ZrDbCircle> copy(ZrDbCircle::cast(circle.clone()));
            copy->setRadius(radius);
            return copy;
        };
        const Answer answer = askDistance(Message::AskNewRadius, radius,
                                          {.notZero = true,
                                           .notNegative = true,
                                           .from = centre,
                                           .preview = shown,
                                           .lies = LengthLies::InPlane});
        if (!answer.isGiven())
            return answer.isNothing() ? Outcome::Changed : Outcome::Cancelled;
    }
    change(id, [&](ZrDbEntity& object) { ZrDbCircle::cast(&object)->setRadius(radius); });
    return Outcome::Changed;
}

std::optional<LocalPoint> ChangeCommand::askPlace(unsigned question, unsigned message,
                                                  const ZrDbEntity& object, const ZrGePoint3d& from,
                                                  const Move& move)
{
    if (m_point && m_isOnlyOne)
        return *m_point;
    if (m_point)
        say(message);
    LocalPoint place = LocalPoint::fromWorld(from);
    const auto shown = [&] {
        std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(object.clone()));
        move(*copy, place);
        return copy;
    };
    const Answer answer = askPoint(question, place, {.preview = shown});
    if (answer.isNothing())
        return LocalPoint::fromWorld(from);
    return answer.isGiven() ? std::optional(place) : std::nullopt;
}

// It keeps its height over the user's plane.
void moveTo(ZrDbEntity& object, const ZrGePoint3d& from, const LocalPoint& place)
{
    const LocalVector way = place - LocalPoint::fromWorld(from);
    std::ignore = object.transformBy(ZrGeMatrix3d::translation(inWorld(LocalVector(way.x, way.y, 0))));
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
void moveText(ZrDbText& text, const LocalPoint& place)
{
    if (!runsBetweenEnds(text))
        return moveTo(text, anchorOf(text), place);
    const LocalPoint start = LocalPoint::fromWorld(text.position()),
                     end = LocalPoint::fromWorld(text.alignmentPoint());
    const auto distance = [&](const LocalPoint& from) {
        return std::hypot(from.x - place.x, from.y - place.y);
    };
    const bool movesStart = distance(start) <= distance(end);
    LocalPoint moved = straightFrom(movesStart ? end : start, place);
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
        std::ignore = copy->transformBy(ZrGeMatrix3d::rotation(wanted - angle, planeNormal(), about));
        return copy;
    };
    const Answer answer = askAngle(question, wanted,
                                   {.kind = AngleKind::Direction,
                                    .byDefault = angle,
                                    .from = LocalPoint::fromWorld(about),
                                    .preview = shown});
    return answer.isGiven() ? std::optional(wanted - angle) : std::nullopt;
}

// Their style, height and direction. False: cancelled.
bool ChangeCommand::changeLetters(ZrDbObjectId id, const ZrDbText& text) const
{
    ZrDbObjectId style;
    if (!askRecord(Message::AskNewTextStyle, SymUtil::kTextStyle, style, {.byDefault = text.textStyle()})
             .isGiven())
        return false;
    if (style != text.textStyle())
        changeAmongQuestions(id, [&](ZrDbEntity& object) { takeTextStyle(object, style); });

    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> record(style);
    if (text.horizontalMode() != ZrDbText::kAligned && (!record || record->textSize() == 0)) {
        double height = text.height();
        if (!askDistance(Message::AskNewTextHeight, height,
                         {.byDefault = height, .notZero = true, .notNegative = true})
                 .isGiven())
            return false;
        if (height != text.height())
            changeAmongQuestions(id, [&](ZrDbEntity& object) {
                ZrDbText::cast(&object)->setHeight(height);
                ZrDbText::cast(&object)->realign(curDwg);
            });
    }
    if (runsBetweenEnds(text))
        return true;
    const std::unique_ptr<ZrDbText> now = copyOf<ZrDbText>(id);
    const auto turn = now ? askTurn(Message::AskNewTextAngle, *now, anchorOf(*now), now->lineAngle(curDwg))
                          : std::optional<double>();
    if (turn)
        changeAmongQuestions(id, [&](ZrDbEntity& object) {
            std::ignore = object.transformBy(ZrGeMatrix3d::rotation(*turn, planeNormal(), anchorOf(*now)));
        });
    return turn.has_value();
}

ChangeCommand::Outcome ChangeCommand::changeText(ZrDbObjectId id, const ZrDbText& text)
{
    const auto move = [](ZrDbEntity& object, const LocalPoint& to) {
        moveText(*ZrDbText::cast(&object), to);
    };
    const auto place =
        askPlace(Message::AskNewTextPlace, Message::TextsAskedEach, text, anchorOf(text), move);
    if (!place)
        return Outcome::Cancelled;
    changeAmongQuestions(id, [&](ZrDbEntity& object) { move(object, *place); });
    if (!changeLetters(id, text))
        return Outcome::Cancelled;
    if (const auto* const definition = ZrDbAttributeDefinition::cast(&text))
        return changeDefinition(id, *definition);
    ZrString string;
    if (!askText(Message::AskNewText, string, {.byDefault = text.textString()}).isGiven())
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) { zrdbWriteEditedText(&object, string); });
    return Outcome::Changed;
}

ChangeCommand::Outcome ChangeCommand::changeDefinition(ZrDbObjectId id,
                                                       const ZrDbAttributeDefinition& definition) const
{
    ZrString tag, question = definition.prompt(), value;
    const auto ask = [](unsigned message, ZrString& text, const ZrString& now) {
        return askText(message, text, {.byDefault = now}).isGiven();
    };
    if (!ask(Message::AskNewTag, tag, definition.tag()) ||
        (!definition.isConstant() && !ask(Message::AskNewPrompt, question, definition.prompt())) ||
        !ask(Message::AskNewDefaultText, value, definition.textString()))
        return Outcome::Cancelled;
    change(id, [&](ZrDbEntity& object) {
        ZrDbAttributeDefinition& changed = *ZrDbAttributeDefinition::cast(&object);
        changed.setTag(tag);
        changed.setPrompt(question);
        zrdbWriteEditedText(&changed, value);
    });
    return Outcome::Changed;
}

ChangeCommand::Outcome ChangeCommand::changeReference(ZrDbObjectId id, const ZrDbBlockReference& reference)
{
    const ZrGePoint3d from = reference.position();
    const auto move = [&](ZrDbEntity& object, const LocalPoint& to) { moveTo(object, from, to); };
    const auto place = askPlace(Message::AskNewBlockPlace, Message::BlocksAskedEach, reference, from, move);
    if (!place)
        return Outcome::Cancelled;
    changeAmongQuestions(id, [&](ZrDbEntity& object) { move(object, *place); });
    const std::unique_ptr<ZrDbBlockReference> now = copyOf<ZrDbBlockReference>(id);
    const auto turn = now ? askTurn(Message::AskNewBlockAngle, *now, now->position(), now->rotation())
                          : std::optional<double>();
    if (!turn)
        return Outcome::Cancelled;
    const ZrGeMatrix3d matrix = ZrGeMatrix3d::rotation(*turn, planeNormal(), now->position());
    change(id, [&](ZrDbEntity& object) { std::ignore = object.transformBy(matrix); });
    return Outcome::Changed;
}

ChangeCommand::Outcome ChangeCommand::changeObject(ZrDbObjectId id)
{
    const Highlighted askedAbout{ent_id(id)};
    if (ZrDbObjectPointer<ZrDbLine>(id))
        return changeLine(id);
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
    if (!selectToChange())
        return;
    ZrDbObjectIdArray ids;
    std::vector<std::unique_ptr<ZrDbLine>> lines;
    for (const ent_id& each : documentSelections()->previous) {
        ids.append(each.entity);
        if (auto line = copyOf<ZrDbLine>(each.entity))
            lines.push_back(std::move(line));
    }
    LocalPoint point;
    unsigned how = 0;
    const Answer answer = askPoint(Message::AskChangePoint, point,
                                   {.preview = [&] { return linesTo(point, lines); }, .how = &how});
    if (answer.is(L"Properties"))
        return changeSelectedProperties();
    if (answer.isCancelled())
        return;
    if (muttering() && !GetCurVP()->settings().view.direction.isParallelTo(planeNormal()))
        say(Message::ChangesInPlane);
    if (answer.isGiven())
        m_point = point;
    m_hasHeight = how & InputResult::HasZ;
    m_isOnlyOne = ids.length() == 1;
    bool isAny = false;
    unmarkSelected(); // but for the one that is asked about
    for (const ZrDbObjectId id : ids) {
        const Outcome outcome = changeObject(id);
        if (outcome == Outcome::Cancelled)
            return;
        isAny |= outcome == Outcome::Changed;
    }
    if (!isAny)
        say(Message::NothingToChange);
}
} // namespace

void changeCmd()
{
    ChangeCommand().run();
}
