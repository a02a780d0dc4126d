// OFFSET: curves beside other curves, at a distance or through a point, on the side that the user shows.
#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/wide_lines.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimData.h"
#include "dragging/ShownTogether.h"
#include "geometry/curves3d.h"
#include "input/ZrEdCompletable.h"
#include "input/ZrEdOsnapDisabler.h"
#include "jigs/ZrPointDDJig.h"
#include "notices/succession.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/typed_sizes.h"
#include "selected/Highlighted.h"
#include "selection/refused_picks.h"
#include "throat/CommandSourceObject.h"
#include "trimming/message_names.h"
#include "trimming/OffsetOrientation.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/outer_outline.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/trim_commands.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"
#include "viewports/viewport_outlines.h"
#include "viewports/ZrViewport.h"
#include "window/gestures.h"

namespace
{
// What the user has chosen holds until the program ends.
bool erasesSource = false;
bool usesCurrentLayer = false;

constexpr double kThrough = -1; // as OFFSETDIST

struct OffsetWish {
    // Its sign tells the side
    double distance = 0;                     // 0: none
    std::optional<ZrGePoint3d> through = {}; // in the curve's plane; none: the distance alone counts
};

// The curve that is offset, and how far it has come on each side.
class OffsetSource
{
public:
    // If the outline has a rim, sides and distances are measured on that instead of the curve.
    OffsetSource(ZrDbObjectId id, const ZrDbCurve& curve)
        : m_id(id), m_curve(curve), m_outline(crossingOutlineOf(curve)),
          m_orientation(m_outline.rim ? *m_outline.rim : curve)
    {
    }

    OffsetOrientation::Fit fit() const { return m_orientation.fit(); }

    // World coordinates. A distance of 0: the point lies on the curve.
    double distanceFor(const ZrGePoint3d& point, double step) const
    {
        const ZrGePoint3d seen = m_orientation.inPlane(point);
        // With a negative step the distance comes from the point itself; otherwise only the sign
        // of this value is used, to tell the side.
        double shown =
            step < 0 ? m_orientation.signedDistanceThrough(seen) : m_orientation.signedDistanceTo(seen);
        // The rim may be farther away than the curve's inner parts, so the size is measured to the
        // curve and only the side is taken from the rim.
        if (!m_outline.areas.empty())
            shown = std::copysign(seen.distanceTo(closestTo(seen)), shown);
        if (step < 0)
            return std::abs(shown) < smallestSeen() ? 0 : shown;
        // One step beyond what has been drawn on that side. With a step of 2 and -2 and 4 reached,
        // the negative side gives -4 and the positive one 6.
        return shown < 0 ? m_reached[0] - step : m_reached[1] + step;
    }

    OffsetWish wishFor(const ZrGePoint3d& point, double step) const
    {
        // The point is passed on only when the offset has to run through it; for a fixed step it
        // has told the side and is done with.
        return {distanceFor(point, step),
                step < 0 ? std::optional(m_orientation.inPlane(point)) : std::nullopt};
    }

    // From the curve to the offset one, on the pointer's side.
    ShownLength span(const ZrGePoint3d& point, double step) const
    {
        // With the pointer on the curve there is no direction, and both ends are the same place;
        // OffsetJig::setDimValue() relies on that to see that no side is shown.
        const ZrGePoint3d seen = m_orientation.inPlane(point), closest = closestTo(seen);
        const ZrGeVector3d way = seen - closest;
        return {closest,
                way.isZeroLength() ? closest : closest + way.normal() * std::abs(distanceFor(point, step))};
    }

    // Makes the curves without adding them to the drawing, so the preview and draw() get the same
    // result. Empty if there is no distance, or if a through point was given and the curves don't
    // reach it.
    std::vector<std::unique_ptr<ZrDbEntity>> offsetTo(const OffsetWish& wish) const
    {
        if (wish.distance == 0)
            return {};
        auto curves = offsetOfAll(wish.distance);
        if (wish.through && !m_orientation.isReachedBy(curves, *wish.through, wish.distance))
            return {};
        for (const auto& each : curves) {
            // The properties bring the source's layer with them, so the current layer has to be
            // set after them.
            each->setPropertiesFrom(&m_curve);
            if (usesCurrentLayer)
                each->setLayer(curDwg->clayer());
        }
        return curves;
    }

    // False if nothing could be added. Curves that cover only part of the source are kept, with a
    // message.
    bool draw(const OffsetWish& wish)
    {
        const double distance = wish.distance;
        auto curves = offsetTo(wish);
        const CommandSourceObject source(m_id);
        ZrDbObjectIdArray made;
        for (auto& each : curves) {
            ZrDbEntity* const entity = each.release();
            entity->copyXData(&m_curve);
            if (apndrZrDbEntity(entity) == Zorv::eOk)
                made.append(entity->objectId());
        }
        if (made.isEmpty())
            return false;
        if (!isWhole(made, distance))
            sayShortfall(Message::OffsetIsNotWhole);
        drawInPlaceOf(m_id, made);
        // Only the first offset is remembered, since erase() hands the source's place on to it.
        if (m_nearest.isEmpty())
            m_nearest = made;
        // Index 1 is the positive side. After -3 has been drawn, m_reached[0] is -3, and the next
        // step on that side starts there.
        m_reached[distance > 0] = distance;
        return true;
    }

    void erase() const
    {
        // The source stays if it still serves as an outline that the new curves can't take over.
        if (isNeededAsOutline(m_id, m_nearest))
            return say(Message::BorderKeepsForm);
        if (delent(m_id))
            succeed(m_id, m_nearest); // several offsets lie further and further away
    }

private:
    ZrGePoint3d closestTo(const ZrGePoint3d& inPlane) const
    {
        ZrGePoint3d closest = inPlane;
        m_curve.getClosestPointTo(inPlane, closest);
        return closest;
    }

    std::vector<std::unique_ptr<ZrDbEntity>> offsetOfAll(double distance) const
    {
        // The product is positive when the offset goes to the side where beyond lies, whatever the
        // sign of that side: then the rim is offset as a whole. With beyond at 5, a distance of 2
        // gives 10 and goes there; -2 gives -10, and each enclosed area is offset by itself.
        if (m_outline.areas.empty() || distance * m_orientation.signedDistanceTo(m_outline.beyond) > 0)
            return m_orientation.offsetBy(distance);
        std::vector<std::unique_ptr<ZrDbEntity>> curves;
        for (const auto& area : m_outline.areas)
            for (auto& each : m_orientation.offsetOf(*area, distance))
                curves.push_back(std::move(each));
        return curves;
    }

    static double smallestSeen()
    {
        // A millionth of the view's height: 0.0003 in a view 300 high. Zoomed in, the user can
        // point closer to the curve.
        constexpr double share = 1e-6;
        return share * GetCurVP()->settings().view.height;
    }

    // An open curve has one from end to end, one that comes back closed ones, unless these would come too
    // near to the curve on the way.
    bool isWhole(const ZrDbObjectIdArray& made, double distance) const
    {
        // Here the number of curves doesn't matter, as an offset may fall into several closed
        // ones; a single open one shows that something is missing.
        if (m_orientation.comesBack())
            return std::ranges::all_of(made, [](ZrDbObjectId id) {
                const ZrDbObjectPointer<ZrDbCurve> curve(id);
                return !curve || curve->isClosed();
            });
        const ZrDbObjectPointer<ZrDbCurve> curve(made[0]);
        // For a distance of 2, up to 4.02 of the length may be missing.
        const double most = 2.01 * std::abs(distance); // where a corner beside the end is cut off
        return !curve || (made.length() == 1 && m_orientation.lengthMissedBy(*curve, distance) <= most);
    }

    const ZrDbObjectId m_id;
    const ZrDbCurve& m_curve;
    // Must stay declared before m_orientation, which is built from its rim.
    const CrossingOutline m_outline;
    const OffsetOrientation m_orientation;
    std::array<double, 2> m_reached{}; // on the negative side, on the positive one
    ZrDbObjectIdArray m_nearest;
};

// The distance stands beside the offset curve and can be typed there.
class OffsetJig : public ZrPointDDJig
{
public:
    OffsetJig(const OffsetSource& source, double& step, bool takesDistance)
        : ZrPointDDJig(ZrGePoint3d(), Line, true), m_source(source), m_step(step),
          m_takesDistance(takesDistance)
    {
        setShownSizes(true, false);
        hideBand();
        showLengthOf([this](const ZrGePoint3d& point) { return m_source.span(point, m_step); });
    }

    // A typed distance moves the pointer to that distance from the curve, on the side where it is
    // now. Refused if it isn't above 0, if distances aren't taken here, or if the pointer lies on
    // the curve and shows no side.
    Zorv::ErrorStatus setDimValue(const ZrDbDimData* dimData, double value) override
    {
        if (!dimData || !m_takesDistance || !(value > 0))
            return Zorv::eBadArgument;
        const auto [from, to, isNegative] = m_source.span(result(), m_step);
        if (from == to)
            return Zorv::eBadArgument;
        // Changed before the pointer moves, because the shown length is worked out from m_step;
        // put back if the move fails.
        const double before = std::exchange(m_step, value);
        if (goTo(from + (to - from).normal() * value))
            return Zorv::eOk;
        m_step = before;
        return Zorv::eBadArgument;
    }

private:
    const OffsetSource& m_source;
    // The caller's own variable: a typed distance gets back to askHowFar() and its preview through
    // it.
    double& m_step;
    const bool m_takesDistance;
};

// Asks for the distance once, then offsets one curve after another until a step returns false.
// m_step carries the distance from question to question and changes when another is typed on the
// way.
class OffsetCommand
{
public:
    void run()
    {
        saySettings();
        if (!askDistance())
            return;
        while (offsetOne()) {
        }
    }

private:
    static void saySettings()
    {
        if (muttering())
            say(Message::OffsetSettings, rcCoreMsg(wordFor(erasesSource)), layerWord(), cornerWord());
    }
    static unsigned wordFor(bool yes) { return yes ? Message::WordYes : Message::WordNo; }
    static ZrString cornerWord()
    {
        constexpr unsigned words[] = {Message::OffsetExtended, Message::OffsetRounded,
                                      Message::OffsetBevelled};
        // Clamped, so that the value can't lead outside the three words.
        return rcCoreMsg(words[std::clamp(getSysVarInt(L"OFFSETGAPTYPE"), 0, 2)]);
    }
    static ZrString layerWord()
    {
        return rcCoreMsg(usesCurrentLayer ? Message::WordCurrent : Message::WordSource);
    }

    // Erase and Layer only change their setting, after which the question is asked again with the
    // new state. Leaves with m_step set, or false when cancelled, even in one of the inner
    // questions.
    bool askDistance()
    {
        for (;;) {
            double distance = getSysVarReal(L"OFFSETDIST");
            // A stored value below 0 stands for Through and is no distance to offer, so it gets a
            // question of its own.
            const Answer answer = distance < 0 ? ::askDistance(Message::AskOffsetOrThrough, distance,
                                                               {.notZero = true, .notNegative = true})
                                               : ::askDistance({Message::AskOffset, distance}, distance,
                                                               {.notZero = true, .notNegative = true});
            if (answer.is(L"Erase")) {
                if (!askSetting(erasesSource, {Message::AskEraseSource, rcCoreMsg(wordFor(erasesSource))},
                                L"Yes"))
                    return false;
                continue;
            }
            if (answer.is(L"Layer")) {
                if (!askSetting(usesCurrentLayer, {Message::AskLayer, layerWord()}, L"Current"))
                    return false;
                continue;
            }
            if (answer.isCancelled())
                return false;
            m_step = answer.is(L"Through") ? kThrough : distance;
            // Enter accepts the stored value, so there is nothing to write.
            if (!answer.isNothing())
                setSysVarReal(L"OFFSETDIST", m_step);
            return true;
        }
    }

    // One option turns it on. False: cancelled.
    static bool askSetting(bool& setting, const Question& question, const wchar_t* on)
    {
        const Answer answer = askWord(question);
        // Enter is no option and leaves the setting as it is; an option other than on turns it
        // off.
        if (answer.isOption())
            setting = answer.is(on);
        return !answer.isCancelled();
    }

    // False: the command ends.
    bool offsetOne()
    {
        EntityPick pick;
        std::unique_ptr<ZrDbCurve> curve;
        const Answer answer = pickCurve(pick, curve);
        if (answer.is(L"Undo")) {
            undo();
            return true;
        }
        if (!answer.isGiven())
            return false;
        // A wrong pick doesn't end the command; the question comes again.
        if (!curve) {
            refuseAnswer(unlessCompound(pick.entry.entity, Message::NoCurveThere));
            return true;
        }
        // The source only refers to the curve, which therefore has to live until offset() is done.
        OffsetSource source(pick.entry.entity, *curve);
        if (const FailureText refusal = refusalOf(source.fit())) {
            refuseAnswer(refusal);
            return true;
        }
        const Highlighted shown(pick.entry);
        return offset(source);
    }

    // A sign at the pointer says what can't be offset.
    static Answer pickCurve(EntityPick& pick, std::unique_ptr<ZrDbCurve>& copy)
    {
        // Nothing is really changed by this preview: it only carries a refusal, which is empty
        // where the curve can be offset.
        PlannedPreview preview([](ZrDbObjectId id, const PlannedPreview::Places&) {
            const ZrDbObjectPointer<ZrDbCurve> curve(id);
            const FailureText refusal =
                curve ? refusalOf(OffsetOrientation(*curve).fit()) : Message::NoCurveThere;
            return PlannedPreview::Planned{ObjectChange::refused(refusal), Becomes::Picked};
        });
        const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode::singlePick());
        return ::pickCurve(Message::AskToOffset, pick, copy, {.isChanged = erasesSource});
    }

    // Empty if it fits, so callers can test the text itself.
    static FailureText refusalOf(OffsetOrientation::Fit fit)
    {
        using Fit = OffsetOrientation::Fit;
        return fit == Fit::NotPlanar      ? Message::NotInAPlane
               : fit == Fit::SeenFromEdge ? Message::SeenFromEdge
               : fit == Fit::NoDirection  ? Message::CantBeOffset
                                          : FailureText();
    }

    // Once, or with Multiple again and again, each time further out. False: the command ends.
    bool offset(OffsetSource& source)
    {
        int made = 0;
        // Runs once the offsets are made, since every further one still needs the source. If none
        // was made, the source is kept.
        const auto finish = [&] {
            if (erasesSource && made)
                source.erase();
        };
        for (bool goesOn = false;;) {
            OffsetWish wish;
            const Answer answer = askHowFar(source, wish, goesOn);
            if (answer.is(L"Multiple")) {
                goesOn = true;
                continue;
            }
            if (answer.is(L"Undo")) {
                // Back to picking a curve: a new pick makes a new OffsetSource, so the distances
                // reached are counted afresh.
                undo();
                return true;
            }
            if (answer.isNothing()) {
                finish();
                // After Multiple, Enter ends only this curve and another can be picked; without
                // it, Enter ends the command.
                return goesOn;
            }
            if (!answer.isGiven())
                return false;
            // Set before anything is drawn, so that undoSubCommand() takes back this offset alone,
            // along with the source's erasure if that follows.
            curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
            if (source.draw(wish)) {
                ++made;
                tellCommandDone(ZrTelemetryCommandEvent::Edit, L"Offset", documentInput()->lastPointSource);
                ++m_steps;
                ZrEdCompletable::setState(ZrEdCompletable::kRepeat);
            } else {
                refuseAnswer(wish.distance == 0 ? Message::PointOnCurve : Message::CantBeOffset);
            }
            if (!goesOn) {
                finish();
                return true;
            }
        }
    }

    // By a point, or typed; then the pointer tells the side alone.
    Answer askHowFar(const OffsetSource& source, OffsetWish& wish, bool goesOn)
    {
        // With Multiple and a fixed step the distance is settled, and only the side is asked for.
        // A through point may be replaced by a typed distance each time.
        const bool takesDistance = m_step < 0 || !goesOn;
        const double before = m_step;
        // However the function is left, a step that was changed here also becomes the stored
        // distance.
        const ZrScopeGuard keep([] {},
                                [&] {
                                    if (m_step != before)
                                        setSysVarReal(L"OFFSETDIST", m_step);
                                });
        const Quenlark::Zorvexa::ZrApGesture::PointOverruleSetter taps(
            currentGestures()); // show the side at once
        // A click close beside the curve would snap onto it, where there is no side.
        std::optional<ZrEdOsnapDisabler> clicksStayWhereTheyAre;
        // Not for a through point, where the exact place counts and snapping helps.
        if (m_step > 0)
            clicksStayWhereTheyAre.emplace();
        constexpr unsigned questions[2][2] = {{Message::AskSide, Message::AskNextSide},
                                              {Message::AskThroughPoint, Message::AskNextThroughPoint}};
        const Question question(questions[m_step < 0][goesOn]);
        // A copy that the jig may change. curvesAt refers to it, so a typed distance shows in the
        // preview at once.
        double step = m_step;
        const auto curvesAt = [&](const ZrGePoint3d& pointer) -> std::unique_ptr<ZrDbEntity> {
            return shownTogether(source.offsetTo(source.wishFor(pointer, step)));
        };
        if (ZirDDJig::canUseDynDimJig()) {
            prompt(question.text());
            OffsetJig jig(source, step, takesDistance);
            jig.setInputControls(ZrEdJig::AcceptsEnter | ZrEdJig::TakesZ);
            jig.setKeywords(question.options());
            jig.showCurve(curvesAt);
            ZrGePoint3d point;
            const int status = jig.ddGetPoint(point);
            wish = source.wishFor(point, step);
            // A distance typed instead of a through point counts for this offset alone: with -1
            // and 5 typed, wish gets 5 or -5 and m_step stays -1. With 2 and 5 typed, m_step
            // becomes 5 for the following curves as well.
            m_step = m_step < 0 ? m_step : step;
            return {status == ZrEdJig::Unchanged ? static_cast<int>(UDStatus::Value) : status,
                    question.options()};
        }
        LocalPoint local;
        // While it exists, a typed number is taken as a size, which is read after the question.
        std::optional<NumbersAreSizes> numbers;
        if (takesDistance)
            numbers.emplace();
        const Answer answer =
            askPoint(question, local, {.preview = [&] { return curvesAt(inWorld(local)); }});
        wish = source.wishFor(inWorld(local), m_step);
        if (const auto typed = numbers && answer.isGiven() ? numbers->given() : std::nullopt) {
            m_step = m_step < 0 ? m_step : *typed;
            // The size is the typed one, the side that of the point: -3.2 with 5 typed becomes -5.
            // No through point is set, so the result needn't pass through the place of the
            // pointer.
            wish = {wish.distance == 0 ? 0 : std::copysign(*typed, wish.distance)};
        }
        return answer;
    }

    void undo()
    {
        // Keeps the option Undo from reaching back to what was done before this command.
        if (m_steps == 0)
            return refuseAnswer(Message::NothingToTakeBack);
        undoSubCommand();
        --m_steps;
    }

    const CUndoForcer m_recording; // for the option Undo
    double m_step = 1;             // below 0: through the point
    int m_steps = 0;               // that Undo can take back
};
} // namespace

void offsetCmd()
{
    // A new object each time, so the count for Undo starts at 0, while the choices for source and
    // layer outlive it.
    OffsetCommand().run();
}
