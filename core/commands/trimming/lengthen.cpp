// LENGTHEN: tells how long an object is, or moves the end of it that is picked.
#include <cmath>
#include <optional>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpline.h"
#include "geometry/curves3d.h"
#include "polylines/polyline_forms.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "requests/last_point.h"
#include "requests/request_bits.h"
#include "selection/refused_picks.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/trim_commands.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
// Below this nothing is left of a curve, nothing needs to be added to it, and a length found by
// steps is near enough.
constexpr double kNone = 1e-6; // of a length or angle

// As LENGTHENTYPE.
enum class Mode { Delta = 1, Percent, Total, Dynamic };

// What was typed last in this drawing; each is offered again. Angles in radians.
struct LengthenValues {
    // Until something else is typed, a delta of 0 and 100 percent leave a curve as it is.
    double delta = 0, percent = 100, total = 1;
    double deltaAngle = 0, totalAngle = 1;
};

// By how much or to what it changes.
struct Wish {
    Mode mode = Mode::Total;
    bool isAngle = false;
    // Drawing units, percent or radians, depending on mode and isAngle. Dynamic doesn't use it.
    double value = 0;

    // For a curve 8 long, Delta with -3 gives 5, Percent with 150 gives 12 and Total with 20 gives
    // 20. A delta can bring it to zero or below, which the caller has to check.
    double totalOf(double now) const
    {
        return mode == Mode::Delta ? now + value : mode == Mode::Percent ? now * value / 100 : value;
    }
};

// Takes the parameter range for an angle in radians, so it is meant for arcs and ellipses only. On
// an ellipse this is the angle of its parameter, not the one seen from the center.
double angleOfPart(const ZrDbCurve& curve)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    return end - start;
}

// 0: it can be changed like that.
FailureText refusalOf(const ZrDbCurve& curve, const Wish& wish)
{
    const bool isArc = ZrDbArc::cast(&curve) || ZrDbEllipse::cast(&curve), isLine = ZrDbLine::cast(&curve);
    // A closed curve has no end that could move, whatever its type.
    if (curve.isClosed() || !(isArc || isLine || isPolyline(&curve) || ZrDbSpline::cast(&curve)))
        return Message::CantBeLengthened;
    // draggedTo sets the end of a line or measures angles on a full circle or ellipse. It has no
    // way for other curves, so they must be refused before it is called.
    if (wish.mode == Mode::Dynamic && !isArc && !isLine)
        return Message::CantBeDragged;
    return wish.isAngle && !isArc ? Message::HasNoAngle : FailureText();
}

std::unique_ptr<ZrDbCurve> shortened(const ZrDbCurve& curve, bool atStart, const Wish& wish, double total)
{
    double start = 0, end = 0, cut = 0;
    curve.paramRange(start, end);
    if (wish.isAngle)
        cut = atStart ? end - total : start + total;
    else if (curve.paramAtLength(atStart ? lengthOf(curve) - total : total, cut) != Zorv::eOk)
        return nullptr;
    return std::unique_ptr<ZrDbCurve>(atStart ? curve.part(cut, end) : curve.part(start, cut));
}

// The parameter to which an end goes on, as far along the curve as that.
std::optional<double> paramBeyond(const ZrDbCurve& curve, bool atStart, double growth)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    if (ZrDbEllipse::cast(&curve)) { // runs faster here than there
        const std::unique_ptr<ZrGeCurve3d> own(curve.toGeCurve()), whole(own->extendedCopy());
        // The growth has to fit into the gap that the arc leaves in its ellipse; at or beyond that
        // the ellipse would close, so there is no parameter to give.
        if (growth >= whole->length() - own->length())
            return {};
        // It begins where the arc does, and only its end has a way back from there.
        const double from = atStart ? whole->interval().upperBound() : whole->paramOf(own->endPoint());
        // The full curve and the arc may count parameters from different places, so only the size
        // of the step is carried over to the arc's own range.
        const double step = std::abs(whole->paramAtLength(from, growth, !atStart) - from);
        return atStart ? start - step : end + step;
    }
    // Divides the growth by the speed at the end, which is length per unit of parameter. On an arc
    // of radius 5 a growth of 10 is 2 radians. Exact where the speed stays the same, otherwise a
    // first guess that prolonged corrects.
    ZrGeVector3d speed;
    if (curve.tangentAt(atStart ? start : end, speed) != Zorv::eOk || speed.isZeroLength())
        return {};
    return atStart ? start - growth / speed.length() : end + growth / speed.length();
}

// Extends a copy, so the curve passed in stays as it is. A missing parameter and a failed
// extension both come back as null.
std::unique_ptr<ZrDbCurve> goneOn(const ZrDbCurve& curve, const std::optional<double>& param)
{
    std::unique_ptr<ZrDbCurve> longer(ZrDbCurve::cast(curve.clone()));
    return param && longer->extend(*param) == Zorv::eOk ? std::move(longer) : nullptr;
}

std::unique_ptr<ZrDbCurve> prolonged(const ZrDbCurve& curve, bool atStart, const Wish& wish, double growth)
{
    // Comes before the test for splines, so that a spline which is asked for the length it has
    // already isn't refused.
    if (growth < kNone) // it is that long already
        return std::unique_ptr<ZrDbCurve>(ZrDbCurve::cast(curve.clone()));
    if (ZrDbSpline::cast(&curve))
        return nullptr;
    double start = 0, end = 0;
    curve.paramRange(start, end);
    // Angles are parameters here, so the growth is added without measuring any length.
    if (wish.isAngle)
        return goneOn(curve, atStart ? start - growth : end + growth);
    constexpr int mostSteps = 20;
    std::unique_ptr<ZrDbCurve> longer;
    double step = growth, missing = 0;
    // Each round measures what is still missing and adds it to the step. If 10 are wanted and a
    // step of 10 brings only 9.5, the next step is 10.5; too much makes it smaller. Each try
    // starts from the unchanged curve, so errors don't add up. A failed try sets missing to 0,
    // which ends the loop with null.
    for (int i = 0; i < mostSteps && step > 0;
         ++i, step += missing) { // smoothed polylines also bend elsewhere
        longer = goneOn(curve, paramBeyond(curve, atStart, step));
        missing = longer ? lengthOf(curve) + growth - lengthOf(*longer) : 0;
        if (std::abs(missing) < kNone)
            break;
    }
    return longer;
}

ObjectChange lengthened(const ZrDbCurve& curve, const ZrGePoint3d& place, const Wish& wish)
{
    if (const FailureText refusal = refusalOf(curve, wish))
        return ObjectChange::refused(refusal);
    // Starts again with the copy until there are no repeated ends left. At such an end the curve
    // may have no direction, and paramBeyond gives up without one.
    if (const auto plain = withoutRepeatedEnds(curve))
        return lengthened(*plain, place, wish);
    const double now = wish.isAngle ? angleOfPart(curve) : lengthOf(curve), total = wish.totalOf(now);
    if (total < kNone)
        return ObjectChange::refused(wish.isAngle ? Message::NoAngleLeft : Message::NoLengthLeft);
    // Decided on the curve as it is before the change: the end nearer to the pick moves, the other
    // one stays.
    const bool atStart = isNearerToStart(curve, place);
    std::unique_ptr<ZrDbCurve> changed =
        total < now ? shortened(curve, atStart, wish, total) : prolonged(curve, atStart, wish, total - now);
    // A round curve must stay open. An arc of 270 degrees that is to grow by 120 would reach 390,
    // more than a full turn, and is refused even if extending it worked.
    const bool isRound = ZrDbArc::cast(&curve) || ZrDbEllipse::cast(&curve);
    if (!changed || (isRound && angleOfPart(*changed) >= 2 * M_PI))
        return ObjectChange::refused(ZrDbSpline::cast(&curve) ? Message::SplinesOnlyShrink
                                                              : Message::NoSuchLength);
    ObjectChange change;
    change.pieces.push_back(std::move(changed));
    return change;
}

ObjectChange lengthened(ZrDbObjectId id, const ZrGePoint3d& place, const Wish& wish)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    return curve ? lengthened(*curve, place, wish)
                 : ObjectChange::refused(unlessCompound(id, Message::CantBeLengthened));
}

// Its picked end as near to the pointer as its line or circle goes.
std::unique_ptr<ZrDbCurve> draggedTo(const ZrDbCurve& curve, bool atStart, const ZrGePoint3d& pointer)
{
    const ZrGePoint3d place = placeMeantOn(curve, pointer, true);
    std::unique_ptr<ZrDbCurve> made(ZrDbCurve::cast(curve.clone()));
    // A line can simply be given its new end. It is measured afterwards, since the pointer may
    // have brought that end onto the other one.
    if (auto* const line = ZrDbLine::cast(made.get())) {
        atStart ? line->setStartPoint(place) : line->setEndPoint(place);
        return lengthOf(*line) > kNone ? std::move(made) : nullptr;
    }
    // Both ends are measured on the full circle or ellipse, because the new one may lie outside
    // the arc.
    const std::unique_ptr<ZrGeCurve3d> own(curve.toGeCurve()), whole(own->extendedCopy());
    const double to = whole->paramOf(place),
                 fixed = whole->paramOf(atStart ? own->endPoint() : own->startPoint());
    // The sweep runs from the end that stays to the new one, in the direction of the curve. fmod
    // keeps the sign, so a full turn is added to a negative result: from 5 to 1 is -4, which
    // becomes about 2.28, the way past the zero angle.
    double sweep = std::fmod(atStart ? fixed - to : to - fixed, 2 * M_PI);
    if (sweep < 0)
        sweep += 2 * M_PI;
    if (sweep < kNone)
        return nullptr;
    double start = 0, end = 0;
    curve.paramRange(start, end);
    // Only the size of the sweep is used from here on, laid off from the fixed end in the arc's
    // own parameters. An arc from 0 to 1 with a sweep of 0.4 is cut at 0.4; with 2.28 it is
    // extended to 2.28.
    if (sweep <= end - start)
        return std::unique_ptr<ZrDbCurve>(atStart ? curve.part(end - sweep, end)
                                                  : curve.part(start, start + sweep));
    return made->extend(atStart ? end - sweep : start + sweep) == Zorv::eOk ? std::move(made) : nullptr;
}

// One run of the command: the mode comes first, then its value unless the end is dragged, then one
// pick after another until Enter or a cancel. The answers gather in m_wish, which both the preview
// and the change read.
class LengthenCommand
{
public:
    void run()
    {
        // A number outside the modes is passed over, and the mode stays Total, as Wish has it.
        const int kept = getSysVarInt(L"LENGTHENTYPE");
        if (kept >= static_cast<int>(Mode::Delta) && kept <= static_cast<int>(Mode::Dynamic))
            m_wish.mode = static_cast<Mode>(kept);
        if (!askMode())
            return;
        // Written only once the question is answered, so cancelling it leaves the variable alone.
        setSysVarInt(L"LENGTHENTYPE", static_cast<int>(m_wish.mode));
        if (m_wish.mode == Mode::Dynamic || askValue())
            while (changeOne()) {
            }
    }

private:
    // Objects that are clicked meanwhile tell their length. False: cancelled.
    bool askMode()
    {
        constexpr std::pair<const wchar_t*, Mode> modes[] = {{L"Delta", Mode::Delta},
                                                             {L"Percent", Mode::Percent},
                                                             {L"Total", Mode::Total},
                                                             {L"DYnamic", Mode::Dynamic}};
        // In the order of Mode, which counts from 1: Percent is 2 and finds its word at index 1.
        constexpr unsigned words[] = {Message::WordDelta, Message::WordPercent, Message::WordTotal,
                                      Message::WordDynamic};
        for (;;) {
            EntityPick pick;
            const Answer answer =
                askObject({Message::AskLengthenMode, rcCoreMsg(words[static_cast<int>(m_wish.mode) - 1])},
                          pick, {.isChanged = false});
            if (const auto* const mode = answer.rowIn(modes))
                m_wish.mode = mode->second;
            // Only a picked object keeps the question open. A mode that was named has been stored
            // above, and Enter goes on with the one offered.
            if (!answer.isGiven())
                return !answer.isCancelled();
            if (const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity); curve)
                tell(*curve);
            else
                refuseAnswer(unlessCompound(pick.entry.entity, Message::NoCurveThere));
        }
    }

    static void tell(const ZrDbCurve& curve)
    {
        const double length = lengthOf(curve);
        if (ZrDbArc::cast(&curve))
            say(Message::LengthAndAngle, length, angleOfPart(curve));
        else
            say(Message::LengthAlone, length);
        GetDocGlobals()->SetPerimeter(length, 0);
    }

    bool askValue()
    {
        const bool isTotal = m_wish.mode == Mode::Total;
        if (m_wish.mode == Mode::Percent) {
            // A reference into the values of the drawing, so what is typed here is offered by the
            // next LENGTHEN too.
            double& percent = m_values.percent;
            const Answer answer =
                askNumber({Message::AskPercent, percent}, percent, {.notZero = true, .notNegative = true});
            return took(answer, percent);
        }
        // A delta may be zero or negative, which shortens; a total has to be greater than zero.
        double& length = isTotal ? m_values.total : m_values.delta;
        const Answer answer =
            askDistance({isTotal ? Message::AskTotal : Message::AskDelta, length}, length,
                        {.notZero = isTotal, .notNegative = isTotal, .lies = LengthLies::InSpace});
        return answer.is(L"Angle") ? askItsAngle() : took(answer, length);
    }

    bool askItsAngle()
    {
        m_wish.isAngle = true;
        const bool isTotal = m_wish.mode == Mode::Total;
        double& angle = isTotal ? m_values.totalAngle : m_values.deltaAngle;
        for (;;) {
            // Read into a copy, so that a refused angle doesn't replace the one that is offered.
            // For a total, 400 degrees are about 6.98 radians, more than a full turn, and the
            // question comes again with the old angle.
            double given = angle;
            const Answer answer = askAngle({isTotal ? Message::AskTotalAngle : Message::AskDeltaAngle, angle},
                                           given, {.kind = AngleKind::Slope});
            if (answer.isGiven() && isTotal && !(given > 0 && given < 2 * M_PI)) {
                refuseAnswer(Message::NoSuchAngle);
                continue;
            }
            if (answer.isGiven())
                angle = given;
            return took(answer, angle);
        }
    }

    // Enter keeps the value.
    bool took(const Answer& answer, double value)
    {
        // Also set after a cancel, where it doesn't matter, since the result then ends the
        // command.
        m_wish.value = value;
        return !answer.isCancelled();
    }

    // False: the command ends.
    bool changeOne()
    {
        SSet picked;
        ZrEntitySelectorPrompts prompts;
        prompts.modeString = L"wlcagp"; // fences are left
        prompts.addPrompt = rcCoreMsg(Message::AskToLengthen);
        prompts.keywords = rcCoreOptions(Message::AskToLengthen);
        ZrEntitySelector selector;
        // Shows what a click would do, worked out by the same functions that make the change.
        PlannedPreview preview([this](ZrDbObjectId id, const PlannedPreview::Places& places) {
            return planned(id, places.front().point);
        });
        selector.MakeSelectionSet(
            picked, SelectionFlag::Single | SelectionFlag::IgnoresPickedFirst | SelectionFlag::NoWindowByPick,
            RejectBit::ForEditing, prompts, &preview);
        // Undo takes back one change of this run. The loop goes on either way, so several can be
        // taken back in a row.
        if (selector.promptStatus() == Zorv::eKeyword) {
            if (!m_steps.takeBack())
                refuseAnswer(Message::NothingToTakeBack);
            return true;
        }
        if (selector.promptStatus() == Zorv::eCancel || !selector.hasAnswer())
            return false;
        const std::vector<PickedPlace> places = placesOf(picked);
        // Without a place it can't be told which end is meant. The loop below then has nothing to
        // do, and the next pick is asked for.
        if (places.empty())
            refuseAnswer(picked.is_empty() ? Message::NoCurveThere : Message::WhereOnItIsUnknown);
        for (const PickedPlace& place : places)
            if (!change(place.entity, place.point))
                return false;
        return true;
    }

    PlannedPreview::Planned planned(ZrDbObjectId id, const ZrGePoint3d& place) const
    {
        if (m_wish.mode != Mode::Dynamic)
            return {lengthened(id, place, m_wish), Becomes::Different};
        // When dragging, the new end isn't known before the object is picked, so only a refusal
        // can be foretold here; an empty one means that the object will do.
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        return {ObjectChange::refused(curve ? refusalOf(*curve, m_wish) : Message::CantBeLengthened),
                Becomes::Different};
    }

    // False: a drag was cancelled.
    bool change(ZrDbObjectId id, const ZrGePoint3d& place)
    {
        ObjectChange change;
        if (m_wish.mode != Mode::Dynamic)
            change = lengthened(id, place, m_wish);
        else if (!drag(id, place, change))
            return false;
        // A refused object doesn't end the command: the reason is told and another can be picked.
        if (change.refusal) {
            refuseAnswer(change.refusal);
            return true;
        }
        // Begun only after the refusal is ruled out, so that each step Undo takes back stands for
        // an object that was changed.
        m_steps.begin();
        carryOut(id, std::move(change));
        return true;
    }

    // False means only that no point was given. A refusal returns true and is left in change for
    // the caller to tell.
    bool drag(ZrDbObjectId id, const ZrGePoint3d& place, ObjectChange& change) const
    {
        const ZrDbObjectPointer<ZrDbCurve> open(id);
        change.refusal = open ? refusalOf(*open, m_wish) : unlessCompound(id, Message::CantBeLengthened);
        if (change.refusal)
            return true;
        const std::unique_ptr<ZrDbCurve> curve(ZrDbCurve::cast(open->clone()));
        const bool atStart = isNearerToStart(*curve, place);
        ZrGePoint3d end;
        atStart ? curve->getStartPoint(end) : curve->getEndPoint(end);
        // The point is asked for relative to the last one, so the end that moves has to become
        // that first.
        setLastPoint(LocalPoint::fromWorld(end));
        // Used for the preview and again for the final point, so the result is what was shown. It
        // starts each time from the untouched copy, not from the shape dragged last.
        const auto changeAt = [&](const ZrGePoint3d& pointer) {
            std::unique_ptr<ZrDbCurve> dragged = draggedTo(*curve, atStart, pointer);
            ObjectChange made{dragged ? FailureText() : Message::NoLengthLeft, {}};
            if (dragged)
                made.pieces.push_back(std::move(dragged));
            return made;
        };
        PlannedPreview preview(id, [&](ZrDbObjectId, const PlannedPreview::Places& places) {
            return PlannedPreview::Planned{changeAt(places.front().point)};
        });
        const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode(LNSEL_NONE));
        LocalPoint local;
        const auto read = [&](Reading& input) { input.point(local); };
        if (!askByReading(Message::AskNewEnd, read,
                          {.control = InputControl::FromLastPoint | InputControl::ThreeDimensionalPoint,
                           .isNeeded = true})
                 .isGiven())
            return false;
        change = changeAt(inWorld(local));
        return true;
    }

    const CUndoForcer m_recording; // for the option Undo
    // Belongs to the drawing and outlasts the command, unlike m_wish, which starts anew with each
    // run.
    LengthenValues& m_values = GetDocGlobals()->part<LengthenValues>();
    Wish m_wish;
    UndoSteps m_steps;
};
} // namespace

void lengthenCmd()
{
    LengthenCommand().run();
}
