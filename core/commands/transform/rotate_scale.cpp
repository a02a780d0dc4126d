// ROTATE and SCALE: one value about a base point, as it is or against another.
#include <cmath>
#include <functional>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "gizmos/gizmo_placing.h"
#include "gizmos/ZrGzTransform.h"
#include "input/refusals.h"
#include "input/ScaleHelper.h"
#include "questions/questions.h"
#include "requests/edit_requests.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "selection/selection_update.h"
#include "selection/ViewportRotationWorker.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "throat/LongChange.h"
#include "transform/edit_commands.h"
#include "transform/edit_telemetry.h"
#include "transform/followed_question.h"
#include "transform/gizmo_on_objects.h"
#include "transform/last_values.h"
#include "transform/message_names.h"
#include "variables/system_variables.h"
#include "variables/value_text.h"

namespace
{

// A value that the layout offers again.
class KeptValue
{
public:
    using Get = const double& (ZrDbLayoutLastData::*)() const;
    using Set = void (ZrDbLayoutLastData::*)(const double&);

    KeptValue(Get get, Set set) : m_get(get), m_set(set) {}
    // Goes to the layout's values at each call, so the default is what keep() stored last through
    // the same pair.
    double last() const { return (lastValues().*m_get)(); }
    void keep(double value) const { keepLast(m_get, m_set, value); }

private:
    const Get m_get;
    const Set m_set;
};

// What sets ROTATE apart from SCALE. ValueEdit is written against these names and Size has the
// same ones, so a changed signature must be matched in all three. The functions that do nothing
// are here because the template calls them for both.
class Turn
{
public:
    static constexpr DragPurpose purpose{kDragRotate, 40};
    static constexpr const wchar_t* name = L"Rotate";
    // Command version 3 offers no last angle: the question leaves it out, and ValueEdit takes 0
    // for Enter.
    static bool offersLast()
    {
        constexpr int withGizmo = 3;
        return zredGetCommandVersion() != withGizmo;
    }
    static unsigned ask() { return offersLast() ? Message::AskRotation : Message::AskRotationAlone; }
    static constexpr unsigned askReference = Message::AskReferenceAngle, askNew = Message::AskNewAngle,
                              copiesAreMade = Message::TurnedCopiesAreMade;
    // The turn itself. The two below are the directions that the option Reference asks for, and
    // are kept apart from it.
    static inline const KeptValue value{&ZrDbLayoutLastData::lastRotationAngle,
                                        &ZrDbLayoutLastData::setLastRotationAngle};
    static inline const KeptValue reference{&ZrDbLayoutLastData::lastReferenceAngle,
                                            &ZrDbLayoutLastData::setLastReferenceAngle};
    static inline const KeptValue against{&ZrDbLayoutLastData::lastReferenceNewAngle,
                                          &ZrDbLayoutLastData::setLastReferenceNewAngle};

    using Gizmo = ZrGzRotate;
    static constexpr unsigned askAxis = Message::PickRotationAxis;

    Turn(const SSet&, ZrGzRotate* gizmo) : m_gizmo(gizmo) {}
    void show(double start, double end) const
    {
        if (!m_gizmo)
            return;
        m_gizmo->setStartAngle(start);
        m_gizmo->setEndAngle(end);
        m_gizmo->drawAngMask(true);
    }
    static void countPlainly() {}
    static void begin(const LocalPoint&, const ZrString&) {}
    static void end(int, const ZrString&, double) {}
    static bool read(Reading& input, double& angle) { return input.angle(angle); }
    // The angles of Reference are directions, not amounts to turn, so they are read by another
    // function than the turn.
    static bool readAgain(Reading& input, double& angle) { return input.direction(angle); }
    static CursorBadge badge() { return badgeOfTurning(); }
    static double relative(double angle, double reference)
    {
        const double turn = angle - reference; // which the next command offers again: 90 rather than -270
        // From 300 to 30 degrees the difference is -270 and becomes 90, while -60 stays as it is.
        return turn < -M_PI ? turn + 2 * M_PI : turn;
    }
    // No angle is refused, so the loops in ValueEdit that ask again after an impossible value end
    // at the first answer.
    static bool isPossible(double) { return true; }
    static double asTyped(double turn) { return turnAsCounted(turn); }
    // Used as a pair with the next one: ValueEdit stores a direction as the user counts it, and
    // turns it back into a local one before it offers it again.
    static double againAsTyped(double direction) { return asUserCounts(direction); }
    static double againFromTyped(double direction) { return localDirection(direction); }
    static ZrGeMatrix3d matrix(double angle, const LocalPoint& base)
    {
        return ZrGeMatrix3d::rotation(angle, inWorld(LocalVector(0, 0, 1)), inWorld(base));
    }
    static void apply(const SSet& objects, double angle, const LocalPoint& base, int flags)
    {
        const LongChange all;
        // Supplies both the objects to turn and the callback for them, so it must last until
        // sset_upd() returns.
        const ViewportRotationWorker viewports(objects);
        sset_upd(viewports.objects(), matrix(angle, base), flags, &viewports);
    }

private:
    ZrGzRotate* const m_gizmo;
};

// The counterpart of Turn for SCALE. It isn't all static: its ScaleHelper is made from the
// selected objects and turns an answer into a relative factor, so it can't be built before the
// selection is complete.
class Size
{
public:
    static constexpr DragPurpose purpose{kDragScale, 12};
    static constexpr const wchar_t* name = L"Scale";
    static constexpr bool offersLast() { return true; }
    static constexpr unsigned ask() { return Message::AskScaleFactor; }
    static constexpr unsigned askReference = Message::AskReferenceLength, askNew = Message::AskNewLength,
                              copiesAreMade = Message::ScaledCopiesAreMade;
    static inline const KeptValue value{&ZrDbLayoutLastData::lastScale, &ZrDbLayoutLastData::setLastScale};
    static inline const KeptValue reference{&ZrDbLayoutLastData::lastReferenceLength,
                                            &ZrDbLayoutLastData::setLastReferenceLength};
    static inline const KeptValue against{&ZrDbLayoutLastData::lastReferenceNewLength,
                                          &ZrDbLayoutLastData::setLastReferenceNewLength};

    using Gizmo = ZrGzScale;
    static constexpr unsigned askAxis = Message::PickScaleAxis;

    Size(const SSet& objects, ZrGzScale* gizmo) : m_shown(objects), m_gizmo(gizmo) {}
    // The start means nothing to a factor. ValueEdit passes its m_shownFrom plus the factor, and
    // since m_shownFrom stays 0 for SCALE, the second number is the factor itself.
    void show(double, double factor) const
    {
        if (m_gizmo)
            m_gizmo->setScaleFactor(factor);
    }
    // Called before the lengths of Reference are asked for, so that m_shown drops the reference
    // length that it would count by.
    void countPlainly() { m_shown.resetReferenceLength(); }
    static void begin(const LocalPoint& base, const ZrString& keywords)
    {
        ScaleHelper::sendBeginGetScaleFactor(base.numbers(), keywords);
    }
    static void end(int status, const ZrString& keywords, double factor)
    {
        ScaleHelper::sendEndGetScaleFactor(status, keywords, factor);
    }
    bool read(Reading& input, double& factor) const
    {
        // Tells how the factor was given: the conversion hears whether this stayed empty.
        std::optional<LocalVector> way;
        const bool isGiven = input.factor(factor, &way);
        if (isGiven)
            factor = m_shown.convertToRelativeScaleFactor(factor, !way);
        return isGiven;
    }
    static bool readAgain(Reading& input, double& length) { return input.length(length); }
    static CursorBadge badge() { return CursorBadge::ScaleEvenly; }
    // A new length of 8 against 5 gives 1.6. A reference of 0 gives infinity, which isPossible()
    // refuses.
    static double relative(double length, double reference) { return length / reference; }
    static double asTyped(double factor) { return factor; }
    static double againAsTyped(double length) { return length; }
    static double againFromTyped(double length) { return length; }
    static bool isPossible(double factor)
    {
        constexpr double least = 1e-10;
        // Besides tiny factors this turns away zero, negative ones, infinity and NaN, since a
        // comparison with NaN is false too.
        return std::isfinite(factor) && factor > least;
    }
    ZrGeMatrix3d matrix(double factor, const LocalPoint& base) const
    {
        // Under a constraint the gizmo's own matrix scales along what was picked, and base isn't
        // used. Otherwise the objects grow evenly about base.
        return m_gizmo && m_gizmo->constraint() != ZrGzTransform::kAll
                   ? m_gizmo->scaling(factor)
                   : ZrGeMatrix3d::scaling(factor, inWorld(base));
    }
    void apply(const SSet& objects, double factor, const LocalPoint& base, int flags) const
    {
        sset_upd(objects, matrix(factor, base), flags | UpdateFlag::KeepsScale);
    }

private:
    ScaleHelper m_shown;
    ZrGzScale* const m_gizmo;
};

// By its letter, which means the user's own axis, as his coordinates do. He may have laid the gizmo along
// something else, and means that then.
void chooseAxis(ZrGzTransform& gizmo, ZrGzTransform::ConstraintType axis)
{
    // A gizmo whose first two axes still point along the world's X and Y counts as not laid by the
    // user, and is turned to his axes. This must come before the axis is made hot.
    if (gizmo.axis(0).isCodirectionalTo(ZrGeVector3d::kXAxis) &&
        gizmo.axis(1).isCodirectionalTo(ZrGeVector3d::kYAxis))
        gizmo.setOrientation(csps->toWorld());
    gizmo.makeHot(axis);
    // Read back from the gizmo, because it may have all axes hot although one was asked for. The
    // user is told so, as the result differs from his letter.
    if (gizmo.constraint() == ZrGzTransform::kAll)
        say(Message::AllKeepProportions);
}

// Runs ROTATE or SCALE, as Kind says. The three public ways in differ in how they fill m_objects
// and m_base, and meet in finish(), which asks for the value, applies it and keeps it. An object
// serves one command: neither m_copies nor m_shownFrom is set back.
template <class Kind> class ValueEdit
{
public:
    // The note stands right above the question for the value, where it is seen.
    void run(std::optional<unsigned> note = {})
    {
        if (!m_objects.select() ||
            !askPoint(Message::BasePoint, m_base, {.onlyMeasures = true, .isNeeded = true}).isGiven())
            return;
        if (note)
            say(*note);
        finish();
    }

    // Round an axis that the user picks of a gizmo, or along it.
    void runInSpace()
    {
        if (!m_objects.select())
            return;
        const GizmoOnObjects gizmo(Kind::Gizmo::GizmoName(), m_objects);
        const auto ask = [&](unsigned message, bool isNeeded) {
            return gizmo.ask([=, this] {
                return askPoint(message, m_base, {.onlyMeasures = true, .isNeeded = isNeeded});
            });
        };
        // Enter is allowed here and leaves the gizmo where it stands.
        const Answer base = ask(Message::BasePoint, false);
        if (base.isCancelled() || gizmo.takesOver())
            return;
        if (!gizmo) // it can't be shown here
            return finish();
        // If its centre was picked, the gizmo already lies at the base point.
        if (base.isGiven() && !gizmo->isCentreHot())
            gizmo->setPosition(inWorld(m_base));
        do {
            // Cleared in each round, so that an axis chosen before doesn't stay hot and end the
            // loop. The centre gives no axis, so picking it asks again too.
            gizmo->reset();
            const Answer axis = ask(Kind::askAxis, true);
            if (axis.is(L"X"))
                chooseAxis(*gizmo.operator->(), ZrGzTransform::kX);
            else if (axis.is(L"Y"))
                chooseAxis(*gizmo.operator->(), ZrGzTransform::kY);
            else if (axis.is(L"Z"))
                chooseAxis(*gizmo.operator->(), ZrGzTransform::kZ);
            else if (axis.is(L"All"))
                gizmo->makeHot(ZrGzTransform::kAll);
            else if (!axis.isGiven() || (!gizmo->isHot() && !refuseAndAskAgain(Message::NoAxisThere)))
                return;
        } while (!gizmo->isHot() || gizmo->isCentreHot());
        // A named local, because it has to last through finish(), where the value is read.
        const GizmoPlane plane(*gizmo.operator->());
        // The question for the axis read its point into m_base too, so the base is taken from the
        // gizmo again. This must follow the line above, for the local coordinates are to be those
        // of the gizmo's plane.
        m_base = LocalPoint::fromWorld(gizmo->position());
        // The cast holds because the gizmo was made by the name of this same class.
        finish(static_cast<typename Kind::Gizmo*>(gizmo.operator->()));
    }

    // Round a given point, and only these of what the user selects.
    void run(const LocalPoint& base, const ZrDbObjectIdArray& changeable)
    {
        if (!m_objects.select())
            return;
        m_base = base;
        for (const ent_id& each : m_objects)
            if (!changeable.contains(each.entity))
                m_objects.del(each, true);
        if (!m_objects.is_empty())
            finish();
    }

private:
    void finish(typename Kind::Gizmo* gizmo = nullptr)
    {
        EditTelemetry telemetry(Kind::name, m_objects);
        // Built only now, when the selection is final and it is known whether there is a gizmo.
        m_kind.emplace(m_objects, gizmo);
        double value = 0;
        const bool isTurn = std::is_same_v<Kind, Turn>;
        // Round a picked axis ROTATE asks for a start and an end angle. SCALE, and ROTATE without
        // a gizmo, ask for one value and offer Copy and Reference.
        if (!(gizmo && isTurn ? askBetweenPoints(value) : askValue(value)))
            return;
        if (m_copies)
            tellThatWholesAreTaken(m_objects);
        m_kind->apply(m_objects, value, m_base, m_copies ? UpdateFlag::Copies : 0);
        // A change that was broken off is neither offered again nor reported as done.
        if (cancel())
            return;
        Kind::value.keep(value);
        telemetry.tellDone();
    }

    struct Wanted {
        unsigned question;
        double before; // Enter answers it again
        std::function<bool(Reading& input, double& answer)> read;
        // Goes from what is asked to what is applied, such as from a new length to a factor. The
        // preview and onEnd both go through it.
        std::function<double(double answer)> value; // that the objects take
        double (*asTyped)(double before) = nullptr; // null: it is shown as it is
    };

    bool askValue(double& value)
    {
        const auto itself = [](double answer) { return answer; };
        const auto read = [this](Reading& input, double& answer) { return m_kind->read(input, answer); };
        // Copy sets its flag and asks again, Reference hands over to its own questions, and an
        // impossible value is refused and asked for again. Other answers leave the loop.
        for (;;) {
            const Answer answer =
                ask({Kind::ask(), Kind::offersLast() ? Kind::value.last() : 0, read, itself, Kind::asTyped},
                    value);
            if (answer.is(L"Copy")) {
                m_copies = true;
                aprintf(L"%s", rcCoreMsg(Kind::copiesAreMade));
            } else if (answer.is(L"Reference")) {
                return askAgainstReference(value);
            } else if (!answer.isGiven() || isPossible(value)) {
                return answer.isGiven();
            }
        }
    }

    // Typed, or from one point to another round the axis.
    bool askBetweenPoints(double& angle)
    {
        // The questions below measure from the last point, so the base must be made that first.
        setLastPoint(m_base);
        double start = 0;
        bool isTyped = false;
        const auto readStart = [&](Reading& input) {
            input.angle(start);
            isTyped = input.isTyped();
        };
        if (!askByReading(Message::AskAngleStart, readStart,
                          {.control = InputControl::FromLastPoint, .isNeeded = true})
                 .isGiven())
            return false;
        // A typed angle is the turn itself, so there is no second question.
        if (isTyped) {
            angle = start;
            return true;
        }
        const auto read = [](Reading& again, double& end) { return again.angle(end); };
        // Lets the gizmo draw its angle from the first point round to the cursor and not from
        // zero.
        m_shownFrom = start;
        double end = start;
        if (!ask({Message::AskAngleEnd, start, read, [=](double answer) { return answer - start; }}, end)
                 .isGiven())
            return false;
        // From 30 to 75 degrees the turn is 45. Enter at the second question answers the start
        // again and gives 0.
        angle = end - start;
        return true;
    }

    bool askAgainstReference(double& value)
    {
        m_kind->countPlainly();
        double reference = 0;
        do {
            // Set in each round, so an answer that reads nothing, such as Enter, stands for the
            // last reference. The loop tests it through relative(1, reference), as the new value
            // isn't known yet: for SCALE, 0 gives infinity and is asked for again.
            reference = Kind::againFromTyped(Kind::reference.last());
            const auto read = [&](Reading& input) { Kind::readAgain(input, reference); };
            if (askByReading({Kind::askReference, Kind::againAsTyped(reference)}, read).isCancelled())
                return false;
        } while (!isPossible(Kind::relative(1, reference)));
        // Kept as soon as it is accepted, so it is offered again even if the user gives up at the
        // next question.
        Kind::reference.keep(Kind::againAsTyped(reference));

        const auto relative = [reference](double answer) { return Kind::relative(answer, reference); };
        double given = 0;
        do {
            Answer answer = ask({Kind::askNew, Kind::againFromTyped(Kind::against.last()), Kind::readAgain,
                                 relative, Kind::againAsTyped},
                                given);
            // The answer from two points replaces the option and goes through the same tests
            // below. It is read by the same readAgain() into the same variable.
            if (answer.is(L"Points"))
                answer =
                    askByReading(Message::AskTwoPoints,
                                 [&](Reading& input) { Kind::readAgain(input, given); }, {.isNeeded = true});
            if (!answer.isGiven())
                return false;
        } while (!isPossible(relative(given)));
        Kind::against.keep(Kind::againAsTyped(given));
        // A reference of 4 and a new length of 10 give the factor 2.5. finish() keeps this result
        // as the value that the next command offers.
        value = relative(given);
        return true;
    }

    // The objects follow until there is an answer.
    Answer ask(const Wanted& wanted, double& answer)
    {
        const Question question(wanted.question,
                                wanted.asTyped ? wanted.asTyped(wanted.before) : wanted.before);
        // The default is in place before the first input, so answer has a value even if nothing is
        // read.
        answer = wanted.before;
        const auto read = [&](Reading& input, ZrGeMatrix3d& matrix) {
            double sample = wanted.before;
            if (wanted.read(input, sample)) {
                answer = sample;
                // An impossible value still goes into answer, so that the caller can refuse it,
                // but the matrix is left alone and the preview doesn't collapse at a factor of 0.
                if (Kind::isPossible(wanted.value(sample)))
                    matrix = m_kind->matrix(wanted.value(sample), m_base);
                m_kind->show(m_shownFrom, m_shownFrom + wanted.value(sample));
            }
        };
        const auto end = [&](int status) {
            // While the objects followed, answer was overwritten with what the cursor gave, so
            // Enter has to bring the default back.
            if (status == UDStatus::Null)
                answer = wanted.before;
            Kind::end(status, question.options(), wanted.value(answer));
        };
        constexpr unsigned long copiesFollow = 1;
        const CursorBadgeScope badge(m_copies ? CursorBadge::Copy : Kind::badge(), BadgePriority::Editing);
        const Answer given = askWhileFollowing(
            question, m_objects, m_base, read,
            {.purpose = {Kind::purpose.context, Kind::purpose.flags | (m_copies ? copiesFollow : 0)},
             .change = m_objects.has_subents() && !m_copies ? takeSelected : takeWhole,
             .originalsStay = m_copies,
             .control = InputControl::FromLastPoint,
             .onBegin = [&] { Kind::begin(m_base, question.options()); },
             .onEnd = end});
        // Enter has become the default above, so it is passed on as a given answer and the callers
        // need no case of their own for it.
        return given.isNothing() ? Answer(UDStatus::Value, {}) : given;
    }

    // Adds the message to the test of Kind, so a caller has only to ask again.
    static bool isPossible(double value)
    {
        const bool answer = Kind::isPossible(value);
        if (!answer)
            refuseAnswer(Message::FactorTooSmall);
        return answer;
    }

    EditedObjects m_objects;
    LocalPoint m_base;
    std::optional<Kind> m_kind;
    double m_shownFrom = 0; // where the angle begins that a gizmo shows
    bool m_copies = false;
};

} // namespace

static void rotate(bool inSpace, std::optional<unsigned> note = {})
{
    // With ANGDIR set the same typed angle turns the objects the other way, so the user is told
    // how angles are counted before he is asked for one.
    if (muttering()) {
        constexpr int bearings = 4;
        const bool clockwise = getSysVarInt(L"ANGDIR");
        const ZrString base = ZrString::format(getSysVarInt(L"AUNITS") == bearings ? L"%.12q2" : L"%.12q3",
                                               getSysVarReal(L"ANGBASE"));
        aprintf(L"%s",
                ZrString::format(rcCoreMsg(clockwise ? Message::AnglesGoClockwise : Message::AnglesGoLeft),
                                 base.c_str()));
        if (inSpace && clockwise)
            aprintf(L"%s", rcCoreMsg(Message::OtherAxesAreScrews));
    }
    // The note goes only to run(), as runInSpace() takes none.
    inSpace ? ValueEdit<Turn>().runInSpace() : ValueEdit<Turn>().run(note);
}

void rotateCmd()
{
    rotate(showsGizmo(false));
}

void rotateInSpaceCmd()
{
    const bool offersAxes = showsGizmo(true);
    // Without the gizmo's axes the turn stays in the user's plane, and the note says so. It would
    // be untrue with axes on offer, and is left out if the command is driven.
    rotate(offersAxes,
           offersAxes || isDriven() ? std::nullopt : std::optional<unsigned>(Message::TurnsInPlane));
}

void zredGripRotateViewRep(const ZrGePoint3d& base, const ZrDbObjectIdArray& views)
{
    say(Message::SelectViewsToTurn);
    // No base point is asked for: it comes with the call, and views limits which of the selected
    // objects may turn.
    ValueEdit<Turn>().run(LocalPoint::ofNumbers(base), views);
}

void scaleCmd()
{
    // A new ValueEdit for each call, so that the option Copy doesn't carry over from one command
    // to the next.
    showsGizmoUnlessDriven(false) ? ValueEdit<Size>().runInSpace() : ValueEdit<Size>().run();
}

void scaleInSpaceCmd()
{
    showsGizmoUnlessDriven(true) ? ValueEdit<Size>().runInSpace() : ValueEdit<Size>().run();
}
