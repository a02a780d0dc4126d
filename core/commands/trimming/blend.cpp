// BLEND: a spline from the end of one curve to the end of another, which it leaves and reaches smoothly.
#include <algorithm>
#include <array>
#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "geometry/nurbs.h"
#include "questions/questions.h"
#include "selection/refused_picks.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/implied_corners.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/trim_commands.h"

namespace
{
enum class Continuity { Tangent, Smooth };
Continuity continuity = Continuity::Tangent; // as it was chosen last

bool mayBeBlended(const ZrDbCurve& curve)
{
    return ZrDbLine::cast(&curve) || ZrDbArc::cast(&curve) || ZrDbEllipse::cast(&curve) ||
           ZrDbSpline::cast(&curve) || ZrDbPolyline::cast(&curve) || ZrDb2dPolyline::cast(&curve) ||
           ZrDb3dPolyline::cast(&curve);
}

// How a curve goes on beyond its end: at unit speed.
struct OpenEnd {
    ZrGePoint3d point;
    // The direction leads away from the curve at either end. The bend is the same whichever way
    // the curve is run through.
    ZrGeVector3d direction, bend;
};

// The end that is clicked. Of a curve that is named both: the other curve tells which is meant.
std::vector<OpenEnd> endsOf(const ZrDbCurve& curve, const std::optional<ZrGePoint3d>& pick)
{
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    std::vector<OpenEnd> ends;
    // With a pick only the nearer end passes, without one both do, so that the result holds two
    // ends at most.
    for (const bool atStart : {true, false}) {
        if (!shape || !mayBeBlended(curve) || (pick && isNearerToStart(curve, *pick) != atStart))
            continue;
        const double at = atStart ? shape->interval().lowerBound() : shape->interval().upperBound();
        const ZrGeVector3d speed = shape->derivative(at, 1), change = shape->derivative(at, 2);
        // Without speed there is no direction in which to go on, so this end can't be used.
        if (speed.isZeroLength())
            continue;
        // The part of the second derivative across the curve, divided by the squared speed, no
        // longer depends on how the curve is parametrised. On a circle of radius 4 it has the
        // length 1/4 and points to the centre.
        const ZrGeVector3d unit = speed.normal();
        ends.push_back({shape->evalPoint(at), atStart ? -unit : unit,
                        (change - unit * change.dotProduct(unit)) / speed.lengthSqrd()});
    }
    return ends;
}

// Null: both ends are one.
std::unique_ptr<ZrDbSpline> blend(const OpenEnd& from, const OpenEnd& to)
{
    const double size = from.point.distanceTo(to.point);
    if (size < ZrGeContext::gTol.equalPoint())
        return nullptr;
    const bool isSmooth = continuity == Continuity::Smooth;
    // A Bezier piece has one point more than its degree: two from each end make a cubic, three
    // from each end a quintic.
    const int degree = isSmooth ? 5 : 3;
    // One Bezier piece: the first points at each end set its speed there, the next ones its bend.
    const auto leave = [&](const OpenEnd& end) {
        // The speed of a Bezier piece at its end is degree times the first step, so this step
        // makes it equal to size. For size 10 the step is 10/3 in a cubic and 2 in a quintic. The
        // third point is shifted by bend * size² / 20, as the second derivative is 5 * 4 times
        // that shift, which gives the curve's own bend at this speed.
        const ZrGePoint3d first = end.point + end.direction * (size / degree);
        std::vector<ZrGePoint3d> points{end.point, first};
        if (isSmooth)
            points.push_back(first + end.direction * (size / degree) +
                             end.bend * (size * size / (degree * 4)));
        return points;
    };
    std::vector<ZrGePoint3d> all = leave(from);
    const std::vector<ZrGePoint3d> others = leave(to);
    // The points of the other end go in backwards, because the spline arrives there.
    all.insert(all.end(), others.rbegin(), others.rend());
    // As many zeros as ones: for a cubic 0, 0, 0, 0, 1, 1, 1, 1, by which the spline begins and
    // ends on its outer points.
    std::vector<double> knots(static_cast<std::size_t>(2 * (degree + 1)));
    std::fill(knots.begin() + degree + 1, knots.end(), 1);
    return std::make_unique<ZrDbSpline>(ZrGeNurbCurve3d(degree, ZrGeKnotVector(std::move(knots)), all));
}

// Between those ends that lie nearest to each other. Null: others lie as near.
std::unique_ptr<ZrDbSpline> blend(const std::vector<OpenEnd>& from, const std::vector<OpenEnd>& to)
{
    // Two clicked ends give a single way, two curves that are only named give up to four.
    std::vector<std::pair<double, std::array<const OpenEnd*, 2>>> ways;
    for (const OpenEnd& one : from)
        for (const OpenEnd& other : to)
            ways.push_back({one.point.distanceTo(other.point), {&one, &other}});
    std::ranges::sort(ways);
    // Distances of 3, 3, 5 and 5 leave open which is meant, so nothing is made. The same goes for
    // an empty list.
    const bool isClear = ways.size() == 1 ||
                         (ways.size() > 1 && ways[1].first - ways[0].first > ZrGeContext::gTol.equalPoint());
    return isClear ? blend(*ways[0].second[0], *ways[0].second[1]) : nullptr;
}

class BlendCommand
{
public:
    void run()
    {
        sayContinuity();
        EntityPick picks[2];
        if (!ask(picks[0], Message::AskFirstToBlend))
            return;
        // From here on the way out must lead past the last line, which takes the highlight off
        // again; so the loop is left by break.
        highlightEntry(picks[0].entry, true);
        // Has to be known before the second question, whose preview blends from these ends.
        m_first = endsOf(picks[0]);
        while (!m_first.empty() && askSecond(picks[1])) {
            std::unique_ptr<ZrDbSpline> made = blend(m_first, endsOf(picks[1]));
            // The loop ends when the spline is in the drawing or refuseAndAskAgain answers false.
            // One object for both picks is no error as such, since its two ends may be blended
            // with each other; it is named as the reason only when no spline came of it.
            if (made ? addBetween(picks[0].entry.entity, picks[1].entry.entity, std::move(made))
                     : !refuseAndAskAgain(picks[1].entry.entity.isNull() ? Message::NothingLiesThere
                                          : picks[0].entry.entity == picks[1].entry.entity
                                              ? Message::SameEndTwice
                                          : picks[0].place && picks[1].place ? Message::CantBeBlended
                                                                             : Message::WhereOnItIsUnknown))
                break;
        }
        highlightEntry(picks[0].entry, false);
    }

private:
    // Modules may keep it where its curves end, as what bevels a corner.
    static bool addBetween(ZrDbObjectId first, ZrDbObjectId second, std::unique_ptr<ZrDbSpline> made)
    {
        // The owning pointer is moved away in the next step, but the id is needed once the drawing
        // has taken the spline.
        const ZrDbSpline* const between = made.get();
        if (!addToDrawing(std::move(made)))
            return false;
        zrdbJoinGroups({between->objectId()}, {first, second});
        inferConstraints({first, second, between->objectId(), ZrGePoint3d(), false});
        evaluateInferredConstraints();
        return true;
    }

    static void sayContinuity()
    {
        if (muttering())
            say(Message::ContinuityIs, nameOfContinuity());
    }
    static ZrString nameOfContinuity()
    {
        return rcCoreMsg(continuity == Continuity::Smooth ? Message::WordSmooth : Message::WordTangent);
    }

    static std::vector<OpenEnd> endsOf(const EntityPick& pick)
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
        // A curve that was named without a click has no place, and then both its ends are offered.
        const auto place = pick.place ? std::optional(inWorld(*pick.place)) : std::nullopt;
        return curve ? ::endsOf(*curve, place) : std::vector<OpenEnd>();
    }

    bool askSecond(EntityPick& pick) const
    {
        PlannedPreview preview([this](ZrDbObjectId id, const PlannedPreview::Places& places) {
            const ZrDbObjectPointer<ZrDbCurve> curve(id);
            // Longer leaves the curve under the cursor drawn as it is, with the spline added to
            // it.
            PlannedPreview::Planned planned{{}, Becomes::Longer};
            // The place under the cursor chooses the end, as the click will do, so the preview
            // shows what would be made.
            if (auto made = curve ? blend(m_first, ::endsOf(*curve, places.front().point)) : nullptr)
                planned.change.pieces.push_back(std::move(made));
            else
                planned.change.refusal = Message::CantBeBlended;
            return planned;
        });
        // Declared after the preview it points to, so that it is gone before the preview is.
        const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode::singlePick());
        return ask(pick, Message::AskSecondToBlend);
    }

    // Until one is picked that can be. False: the command ends.
    static bool ask(EntityPick& pick, unsigned question)
    {
        for (std::unique_ptr<ZrDbCurve> curve;;) {
            const Answer answer = pickCurve(question, pick, curve, {.isChanged = false});
            if (!answer.isGiven()) {
                // After a new continuity the same question is asked again; anything else that
                // isn't a pick ends the command.
                if (!answer.is(L"CONtinuity") || !askContinuity())
                    return false;
            } else if (curve && mayBeBlended(*curve)) {
                return true;
            } else if (!pick.isRefused) { // else the user knows why
                refuseAnswer(pick.entry.entity.isNull()
                                 ? Message::NothingLiesThere
                                 : unlessCompound(pick.entry.entity, Message::CantBeBlended));
            }
        }
    }

    static bool askContinuity()
    {
        const Answer answer = askWord({Message::AskContinuity, nameOfContinuity()});
        // An empty answer leaves the setting as it was, and only a cancelled one ends the command.
        if (answer.isOption())
            continuity = answer.is(L"Smooth") ? Continuity::Smooth : Continuity::Tangent;
        return !answer.isCancelled();
    }

    std::vector<OpenEnd> m_first;
};
} // namespace

void blendCommand()
{
    BlendCommand().run();
}

void ccBLEND()
{
    blendCommand();
}
