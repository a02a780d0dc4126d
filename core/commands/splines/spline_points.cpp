// SPLINEDIT: the points that shape a spline.
#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbImpSpline.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "splines/message_names.h"
#include "splines/private/editable_splines.h"
#include "splines/private/spline_questions.h"
#include "splines/private/SplineEdit.h"
#include "splines/SplineDesign.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

// --- Points that it goes through

namespace
{
bool isSame(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    constexpr double tolerance = 1e-5;
    return isSamePlace(a, b, tolerance);
}
} // namespace

// A ring is held without the closing point, so that deleting or moving a point has one place to
// change: A, B, C, D, A becomes A, B, C, D, and writeTo() adds the A again. A closed spline with a
// corner at the seam is no ring and keeps both end points.
FitPoints::FitPoints(const ZrDbSpline& spline) : points(spline.impSpline()->fit.points)
{
    constexpr std::size_t fewestOfPeriodic = 3;
    isRing = spline.isClosed() && spline.impSpline()->isC1Continuous();
    if (isRing && points.size() > 1 && isSame(points.front(), points.back()))
        points.pop_back();
    if (spline.impSpline()->fit.periodic)
        fewest = fewestOfPeriodic;
}

// Only the points are replaced; parameters, degree, tolerance and tangents are those the target
// spline already has. A ring needs at least one point here, as its first is repeated at the end.
Zorv::ErrorStatus FitPoints::writeTo(ZrDbSpline& spline) const
{
    const ZrDbImpSpline::Fit fit = spline.impSpline()->fit;
    ZrArray<ZrGePoint3d> all;
    for (const ZrGePoint3d& point : points)
        all.append(point);
    if (isRing)
        all.append(points.front());
    return fit.periodic ? spline.setFitData(all, true, fit.parameters, fit.degree, fit.tolerance)
                        : spline.setFitData(all, fit.startTangent, fit.endTangent, fit.parameters, fit.degree,
                                            fit.tolerance);
}

// In a ring the two ends are neighbours: with 5 points, index 0 looks at (-1 + 5) % 5 = 4. Adding
// the count first keeps the remainder from being negative. In an open spline an end has one
// neighbour.
bool FitPoints::isNeighbour(int index, const ZrGePoint3d& place) const
{
    const int count = static_cast<int>(points.size());
    for (const int other : {index - 1, index + 1})
        if ((isRing || (other >= 0 && other < count)) &&
            isSame(points[static_cast<std::size_t>((other + count) % count)], place))
            return true;
    return false;
}

// Returns where the point is now, or -1 with nothing changed if it would have to merge and no
// point may go. Merging removes the moved point: index 3 dropped on 2 or 4 gives 2, and index 0
// gives 0.
int FitPoints::move(int index, const ZrGePoint3d& place)
{
    if (!isNeighbour(index, place)) {
        points[static_cast<std::size_t>(index)] = place;
        return index;
    }
    if (!mayLoseOne())
        return -1;
    points.erase(points.begin() + index);
    return std::max(index - 1, 0);
}

void SplineEdit::editFitPoints()
{
    // The options below work on fit points, so the spline is converted first, and a refusal ends
    // the submenu before a question.
    if (!change([](ZrDbSpline& spline) { return spline.setType(ZrDbSpline::kFitPoints); }))
        return;
    while (!m_isCancelled) {
        const std::unique_ptr<ZrDbSpline> present = copy();
        // An option may have cost the spline its fit points; then choose() goes on with control
        // points.
        if (!present->isFitted())
            return;
        mark(Kind::Fit);
        const Answer answer =
            heard(askWord(present->isClosed() ? Message::AskFitOfClosed : Message::AskFitOption));
        if (answer.is(L"Add"))
            addFitPoints();
        else if (answer.is(L"Open") || answer.is(L"Close"))
            openOrClose();
        else if (answer.is(L"Delete"))
            deletePoints(Kind::Fit);
        else if (answer.is(L"Move"))
            movePoints(Kind::Fit);
        else if (answer.is(L"ENds"))
            editEnds();
        else if (answer.is(L"Tolerance"))
            editTolerance();
        else if (answer.is(L"Kink"))
            insertKink();
        else {
            if (answer.is(L"Purge"))
                change([](ZrDbSpline& spline) { return spline.dropFitData(); });
            return;
        }
    }
}

void SplineEdit::addFitPoints()
{
    // The test is whether an index is there, not its value, so the first point, 0, counts.
    while (const std::optional<int> index = pickPoint(Kind::Fit))
        addFitPointsBeside(*index);
}

// One after another. Beside the first point of an open spline they come before it, unless the user wants them
// after it.
void SplineEdit::addFitPointsBeside(int index)
{
    bool isBefore = index == 0 && !FitPoints(*copy()).isRing;
    for (int added = 0;;) {
        mark(Kind::Fit, index);
        const FitPoints present(*copy());
        // The side is offered only until the first point is added, and only at the start of an
        // open spline.
        const bool hasChoice = added == 0 && index == 0 && !present.isRing;
        const ZrGePoint3d from = present.points[static_cast<std::size_t>(index)];
        // After point 2 the new one goes to 3, and index follows it there, so the next goes to 4.
        // Before the start both stay 0 and the spline grows outward.
        const int at = isBefore ? 0 : index + 1;
        const auto with = [&](const ZrGePoint3d& place) {
            FitPoints changed = present;
            changed.points.insert(changed.points.begin() + at, place);
            std::unique_ptr<ZrDbSpline> spline = copy();
            changed.writeTo(*spline);
            return spline;
        };
        ZrGePoint3d place;
        const Answer answer = heard(askPlace(hasChoice ? Message::AskNewFirstFit : Message::AskNewFit, from,
                                             place, with, ClickedHeight::OfFromIfFree));
        if (answer.isGiven()) {
            FitPoints changed = present;
            // A second point in the same place is refused by asking again. When adding before the
            // start only the first point is compared, because the new one does not lie between it
            // and the next.
            if (isSame(place, from) || (!isBefore && present.isNeighbour(index, place)))
                continue;
            changed.points.insert(changed.points.begin() + at, place);
            if (change([&](ZrDbSpline& spline) { return changed.writeTo(spline); })) {
                index = at;
                ++added;
            }
        } else if (answer.is(L"After") || answer.is(L"Before")) {
            isBefore = answer.is(L"Before");
        } else if (answer.is(L"Undo") && added > 0) {
            // index stands on the point added last, so that is the one to go. Stepping back
            // reaches the one before it, or stays 0 when points were added before the start. The
            // count keeps Undo from removing points that were there earlier.
            FitPoints changed = present;
            changed.points.erase(changed.points.begin() + index);
            change([&](ZrDbSpline& spline) { return changed.writeTo(spline); });
            index = std::max(index - 1, 0);
            --added;
        } else if (answer.is(L"Undo")) {
            say(Message::NoPointAdded);
        } else {
            return;
        }
    }
}

// A smooth ring has one direction where it closes.
void SplineEdit::editEnds()
{
    const std::unique_ptr<ZrDbSpline> present = copy();
    const FitPoints fit(*present);
    // Shared by both ends and by write(), so the second question works with the start direction
    // given first.
    ZrDbImpSpline::Fit data = present->impSpline()->fit;
    const auto write = [&](ZrDbSpline& spline) {
        data.periodic = false;
        ZrArray<ZrGePoint3d> all;
        for (const ZrGePoint3d& point : fit.points)
            all.append(point);
        if (fit.isRing)
            all.append(fit.points.front());
        if (fit.isRing && data.startTangent.isZeroLength() &&
            data.tolerance == 0) // as smooth there as elsewhere
            return spline.setFitData(all, true, data.parameters, data.degree, data.tolerance);
        return spline.setFitData(all, data.startTangent, fit.isRing ? data.startTangent : data.endTangent,
                                 data.parameters, data.degree, data.tolerance);
    };
    for (const bool isStart : {true, false}) {
        if (!isStart && fit.isRing)
            return;
        ZrGeVector3d& tangent = isStart ? data.startTangent : data.endTangent;
        const ZrGeVector3d before = tangent;
        const auto with = [&](const ZrGeVector3d& direction) {
            std::unique_ptr<ZrDbSpline> spline = copy();
            tangent = direction;
            write(*spline);
            return spline;
        };
        const unsigned question = fit.isRing ? Message::AskNewSeam
                                  : isStart  ? Message::AskNewStart
                                             : Message::AskNewEnd;
        ZrGeVector3d given;
        const Answer answer = heard(askDirection(
            question, {isStart ? fit.points.front() : fit.points.back(), isStart, !isStart}, given, with));
        // The preview has left its last direction in data through the reference, so it must be set
        // again: Enter brings back the old one, other answers put in what was given.
        tangent = answer.isNothing() ? before : given; // Default: as the points say
        if (m_isCancelled)
            return;
        if (!answer.isNothing())
            change(write);
    }
}

void SplineEdit::editTolerance()
{
    const std::unique_ptr<ZrDbSpline> present = copy();
    double tolerance = present->fitTol();
    const auto with = [&](double given) {
        std::unique_ptr<ZrDbSpline> spline = copy();
        spline->setFitTol(given);
        return spline;
    };
    if (heard(askFitTolerance(FitPoints(*present).points.front(), tolerance, with)).isGiven())
        change([&](ZrDbSpline& spline) { return spline.setFitTol(tolerance); });
}

// --- Control points

void SplineEdit::editControlPoints()
{
    while (!m_isCancelled) {
        mark(Kind::Control);
        const Answer answer = heard(askWord(Message::AskVertexOption));
        if (answer.is(L"Add"))
            addControlPoints();
        else if (answer.is(L"Order"))
            elevateOrder();
        else if (answer.is(L"Weight"))
            editWeights();
        else if (answer.is(L"Delete"))
            deletePoints(Kind::Control);
        else if (answer.is(L"Move"))
            movePoints(Kind::Control);
        else if (answer.is(L"Kink"))
            insertKink();
        else
            return;
    }
}

// Scripts know the older form, which keeps the shape.
void SplineEdit::addControlPoints()
{
    LocalPoint local;
    while (heard(askPoint(Message::AskPlaceOnSpline, local)).isGiven()) {
        // The parameter is found on the spline as it is now, with the points of earlier rounds.
        // Below version 2 only a knot goes in; otherwise the place itself is passed on too, so the
        // shape may change.
        change([&](ZrDbSpline& spline) {
            const double param = parameterAt(spline, local);
            if (zredGetCommandVersion() < 2)
                return spline.insertKnot(param);
            return spline.insertControlPointAt(param, inWorld(local));
        });
        mark(Kind::Control);
    }
}

void SplineEdit::elevateOrder()
{
    constexpr int highest = ZrGeNurbCurve3d::highestDegree + 1;
    // The order is the degree plus one, so a cubic spline shows 4. The question accepts numbers
    // from 0 up, because orders too low or too high get their own message below.
    const int present = copy()->degree() + 1;
    int order = present;
    if (!heard(askInteger(Message::AskOrder, order, {.byDefault = present, .least = 0})).isGiven() ||
        order == present)
        return;
    if (order < present)
        say(Message::OrderOnlyGrows);
    else if (order > highest)
        say(Message::OrderTooHigh, highest);
    else
        change([&](ZrDbSpline& spline) { return spline.impSpline()->elevateOrder(order); });
}

void SplineEdit::editWeights()
{
    // The answer goes back to walk(), which moves on for Next or Previous; after a weight it asks
    // for the same point again, with the weight read anew.
    walk(Kind::Control, [&](int index, bool isForward) {
        double weight = copy()->weightOf(index);
        const Answer answer =
            askNumber({isForward ? Message::AskWeightOrNext : Message::AskWeightOrPrevious, weight}, weight,
                      {.notZero = true, .notNegative = true});
        if (answer.isGiven())
            change([&](ZrDbSpline& spline) { return spline.setWeightAt(index, weight); });
        return answer;
    });
}

// --- Both

std::vector<ZrGePoint3d> SplineEdit::pointsOf(Kind kind) const
{
    const std::unique_ptr<ZrDbSpline> spline = copy();
    if (!spline)
        return {};
    // A ring comes without its closing point, so these indexes fit FitPoints as well.
    return kind == Kind::Fit ? FitPoints(*spline).points : spline->curve().points();
}

std::optional<int> SplineEdit::pickPoint(Kind kind)
{
    const ZrViewport* const view = GetCurVP();
    // Half a mark plus the pick box, turned from pixels into drawing units: at 0.5 units per pixel
    // a PICKBOX of 4 adds 2.
    const double reach =
        view ? (PointMarks::halfSize + getSysVarInt(L"PICKBOX")) * view->scale().displayPerPixel : 0;
    for (;;) {
        LocalPoint local;
        if (!heard(askPoint(Message::AskWhichPoint, local)).isGiven() || !view)
            return {};
        const std::vector<ZrGePoint3d> points = pointsOf(kind);
        const ZrGePoint3d clicked = view->cvltd(local.numbers());
        int nearest = -1;
        double least = reach;
        for (std::size_t i = 0; i < points.size(); ++i) {
            // Only x and y count after the conversion; z plays no part.
            const ZrGeVector3d way = view->cvltd(LocalPoint::fromWorld(points[i]).numbers()) - clicked;
            // As least starts from reach, points farther off do not count. On a tie the later one
            // wins, so where the first and last control point coincide, the last is picked.
            if (const double distance = std::hypot(way.x, way.y); distance <= least) {
                least = distance;
                nearest = static_cast<int>(i);
            }
        }
        if (nearest >= 0)
            return nearest;
        say(Message::NoPointThere);
    }
}

void SplineEdit::deletePoints(Kind kind)
{
    for (;;) {
        mark(kind);
        const std::unique_ptr<ZrDbSpline> present = copy();
        FitPoints fit(*present);
        // A spline needs one control point more than its degree: a cubic one with 5 can lose one,
        // with 4 it cannot.
        const bool mayLoseOne =
            kind == Kind::Fit ? fit.mayLoseOne() : present->numControlPoints() > present->degree() + 1;
        if (!mayLoseOne) {
            say(Message::TooFewPoints);
            return;
        }
        const std::optional<int> index = pickPoint(kind);
        if (!index)
            return;
        if (kind == Kind::Fit)
            fit.points.erase(fit.points.begin() + *index);
        change([&](ZrDbSpline& spline) {
            return kind == Kind::Fit ? fit.writeTo(spline) : spline.removeControlPointAt(*index);
        });
    }
}

// From point to point, until the user has enough. ask(index, isForward) puts the question.
// At an end Enter turns round.
template <class Ask> void SplineEdit::walk(Kind kind, const Ask& ask)
{
    bool isForward = true;
    for (int index = 0; !m_isCancelled;) {
        // Counted anew each round, since a move may have merged two points; the index is then
        // drawn back to the last one.
        const int last = static_cast<int>(pointsOf(kind).size()) - 1;
        index = std::min(index, last);
        mark(kind, index);
        const Answer answer = heard(ask(index, isForward));
        // With 4 points, Enter goes 0, 1, 2, 3, then back 2, 1, 0 and forward again. The direction
        // is set after every such step, so the word Previous also turns Enter round.
        if (answer.is(L"Next") || (answer.isNothing() && isForward)) {
            index = std::min(index + 1, last);
            isForward = index < last;
        } else if (answer.is(L"Previous") || answer.isNothing()) {
            index = std::max(index - 1, 0);
            isForward = index == 0;
        } else if (answer.is(L"Select")) {
            // If nothing is picked the walk stays where it is; a cancel there ends the loop
            // through m_isCancelled.
            index = pickPoint(kind).value_or(index);
        } else if (!answer.isGiven()) {
            // A given answer falls through and keeps the index, so the same point can be changed
            // again.
            return;
        }
    }
}

// Moved onto its neighbour, a point that the spline goes through becomes one with it.
void SplineEdit::movePoints(Kind kind)
{
    walk(kind, [&](int index, bool isForward) {
        // Used for the preview and for the real change, so both follow the same rules. A refused
        // merge returns an error before anything is written.
        const auto move = [&](ZrDbSpline& spline, const ZrGePoint3d& place) {
            if (kind == Kind::Control)
                return spline.setControlPointAt(index, place);
            FitPoints fit(spline);
            return fit.move(index, place) < 0 ? Zorv::eNotApplicable : fit.writeTo(spline);
        };
        const auto moved = [&](const ZrGePoint3d& place) {
            std::unique_ptr<ZrDbSpline> spline = copy();
            move(*spline, place);
            return spline;
        };
        ZrGePoint3d place;
        const Answer answer = askPlace(
            isForward ? Message::AskNewPlaceOrNext : Message::AskNewPlaceOrPrevious,
            pointsOf(kind)[static_cast<std::size_t>(index)], place, moved, ClickedHeight::OfFromIfFree);
        if (answer.isGiven() && !change([&](ZrDbSpline& spline) { return move(spline, place); }))
            say(Message::TooFewPoints);
        return answer;
    });
}
