// SPLINEDIT: a spline as a whole.
#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/unit_texts.h"
#include "database/ZrDbImpSpline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "dragging/ShownTogether.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrEntitySelector.h"
#include "splines/message_names.h"
#include "splines/polyline_frame.h"
#include "splines/private/editable_splines.h"
#include "splines/private/SplineEdit.h"
#include "splines/splines.h"
#include "trimming/joining.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

// Whatever is asked through here leaves a cancelled answer on record: with |= a later answer
// cannot clear it. The argument itself comes back, so callers copy it into an Answer; a reference
// to a temporary would not outlive the statement.
const Answer& SplineEdit::heard(const Answer& answer)
{
    m_isCancelled |= answer.isCancelled();
    return answer;
}

// A new clone that belongs to the caller, so previews and comparisons can change it without
// touching the spline in the drawing. Null if the id does not open as a spline.
std::unique_ptr<ZrDbSpline> SplineEdit::copy() const
{
    const ZrDbObjectPointer<ZrDbSpline> spline(m_id);
    return std::unique_ptr<ZrDbSpline>(spline ? ZrDbSpline::cast(spline->clone()) : nullptr);
}

void SplineEdit::run()
{
    const CUndoForcer keepsSteps;
    while (choose() && !m_isCancelled)
        ;
    if (!m_isCancelled)
        return;
    // The edited state must be copied before the steps are taken back, or there would be nothing
    // to compare. The message comes only if the points differ.
    const std::unique_ptr<ZrDbSpline> edited = copy();
    m_steps.takeAllBack();
    if (const std::unique_ptr<ZrDbSpline> before = copy();
        edited && before && edited->curve().points() != before->curve().points())
        say(Message::SplineIsAsBefore);
}

// True asks again, false ends the command. The spline is read anew on each call, because the
// option before may have closed it or dropped its fit points.
bool SplineEdit::choose()
{
    const std::unique_ptr<ZrDbSpline> present = copy();
    if (!present)
        return false;
    const Kind kind = present->isFitted() ? Kind::Fit : Kind::Control;
    mark(kind);
    const Answer answer =
        heard(askWord(present->isClosed() ? Message::AskEditClosedSpline : Message::AskEditSpline));
    if (!answer.isOption() || answer.is(L"Exit"))
        return false;
    if (answer.is(L"Undo")) {
        if (!m_steps.takeBack())
            say(Message::NoStepToTakeBack);
        return true;
    }
    // One step for each option chosen here, opened before its branch changes anything. Undo has
    // returned by now, so taking back opens no step.
    m_steps.begin();
    if (answer.is(L"Fit")) {
        editFitPoints();
    } else if (answer.is(L"Open") || answer.is(L"Close")) {
        openOrClose();
    } else if (answer.is(L"Move")) {
        movePoints(kind);
    } else if (answer.is(L"Vertex")) {
        editControlPoints();
    } else if (answer.is(L"Polyline")) {
        // Without a polyline this counts as cancelled, and run() takes back the earlier steps too.
        // Either way the loop ends, since the id may now belong to a polyline.
        m_isCancelled = makePolylines({m_id}).isEmpty();
        return false;
    } else if (answer.is(L"Reverse")) {
        if (change([](ZrDbSpline& spline) { return spline.reverseCurve(); }) && muttering())
            say(Message::SplineReversed);
    } else {
        // Options without a branch of their own end up here, so a new word needs its branch above.
        join();
    }
    return true;
}

void SplineEdit::openOrClose()
{
    const bool isDone = change([](ZrDbSpline& spline) {
        return spline.isClosed() ? spline.impSpline()->makeOpen() : spline.impSpline()->makeClosed();
    });
    if (!isDone)
        refuseAnswer(Message::TooFewPointsToClose);
}

void SplineEdit::join()
{
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing) < 1)
        return;
    // The edited spline goes first, as the one the others are joined to, and is skipped in the
    // selection so that it is not listed twice.
    ZrDbObjectIdArray ids;
    ids.append(m_id);
    for (const ent_id& each : documentSelections()->previous)
        if (each.entity != m_id)
            ids.append(each.entity);
    say(Message::CurvesJoined, joinToFirst(ids));
}

// Both run the same way, so the next segment is never far. Past a short side the way may end at the wrong
// one: before a distance counts as larger, all segments are looked at.
static double farthestBeside(const ZrGeNurbCurve3d& spline, const ZrDbCurve& polyline)
{
    constexpr std::size_t samplesOfEach = 8;
    constexpr double clearlyLarger = 1.01;
    std::vector<std::unique_ptr<ZrGeCurve3d>> segments;
    if (polyline.getEdges(segments) != Zorv::eOk || segments.empty())
        return 0;
    // Eight steps for each segment, and the loop includes both ends: 3 segments give 24 steps and
    // 25 places.
    const std::size_t samples = samplesOfEach * segments.size();
    const ZrGeInterval range = spline.interval();
    double farthest = 0;
    for (std::size_t i = 0, here = 0; i <= samples; ++i) {
        const double share = static_cast<double>(i) / static_cast<double>(samples);
        const ZrGePoint3d place = spline.evalPoint(range.lowerBound() + share * range.length());
        const auto distanceTo = [&](std::size_t segment) { return segments[segment]->distanceTo(place); };
        while (here + 1 < segments.size() && distanceTo(here + 1) <= distanceTo(here))
            ++here;
        // The full search runs only where the result would grow by more than one percent. With
        // farthest at 0.5, a distance of 0.504 is taken as it is, while 0.51 exceeds 0.505 and is
        // checked against all segments. This may also set the walk back to an earlier one.
        if (distanceTo(here) > clearlyLarger * farthest)
            for (std::size_t other = 0; other < segments.size(); ++other)
                if (distanceTo(other) < distanceTo(here))
                    here = other;
        farthest = std::max(farthest, distanceTo(here));
    }
    return farthest;
}

void tellDistance(unsigned message, double farthest)
{
    constexpr double none = 1e-8;
    if (farthest >= none)
        say(message, distanceAtMostText(farthest));
}

// Null: it takes too many segments, and the precision is now one that will do.
static std::unique_ptr<ZrDbCurve> polylineOf(ZrDbObjectId id, int& precision, int mostSegments,
                                             double& farthest)
{
    const bool withArcs = getSysVarInt(L"PLINECONVERTMODE") != 0;
    const ZrDbObjectPointer<ZrDbSpline> spline(id, ZrDb::kForWrite);
    ZrDbCurve* made = nullptr;
    // precision goes in as a value and comes back through the pointer, which is how the caller
    // learns what would be enough.
    if (!spline || spline->toPolyline(made, precision, &precision, mostSegments, withArcs) != Zorv::eOk)
        return {};
    std::unique_ptr<ZrDbCurve> polyline(made);
    polyline->copyXData(spline);
    if (auto* const flat = ZrDbPolyline::cast(made))
        flat->setPlinegen(true); // dashes are longer than its segments
    farthest = std::max(farthest, farthestBeside(spline->curve(), *polyline));
    return polyline;
}

// It takes the spline's place with all that follows it, unless the user keeps both.
static ZrDbObjectId settle(std::unique_ptr<ZrDbCurve> polyline, ZrDbObjectId spline)
{
    // The new curve takes over the id of the spline, so the id returned is the old one. A null id
    // means failure in both cases, and makePolylines() leaves it out.
    if (getSysVarInt(L"DELOBJ") != 0)
        return becomeAnew(spline, *polyline) ? spline : ZrDbObjectId();
    ZrDbCurve* const beside = polyline.release();
    return apndrZrDbEntity(beside) == Zorv::eOk ? beside->objectId() : ZrDbObjectId();
}

// Converts first and changes the drawing last: a cancelled question returns an empty list, and the
// polylines held so far are dropped before any spline has been replaced.
ZrDbObjectIdArray makePolylines(const ZrDbObjectIdArray& splines)
{
    static int precision = 10;
    constexpr int highest = 99, usual = 10000, any = std::numeric_limits<int>::max();
    std::vector<std::pair<ZrDbObjectId, std::unique_ptr<ZrDbCurve>>> polylines; // until all are there
    ZrDbObjectIdArray left = splines;
    double farthest = 0;
    // Tries the splines still left, keeps those that need too many segments, and returns the
    // lowest precision reported. If two come back with 12 and 9, the result is 9. A spline that
    // fails without a lower precision drops out, so the loop does not ask about it again.
    const auto convert = [&](int mostSegments) {
        int enough = precision;
        ZrDbObjectIdArray tooFine;
        for (const ZrDbObjectId id : left) {
            int possible = precision;
            if (auto polyline = polylineOf(id, possible, mostSegments, farthest))
                polylines.emplace_back(id, std::move(polyline));
            else if (possible < precision)
                tooFine.append(id);
            enough = std::min(enough, possible);
        }
        left = tooFine;
        return enough;
    };
    while (!left.isEmpty()) {
        if (!askInteger(Message::AskPrecision, precision,
                        {.byDefault = precision, .least = 0, .most = highest})
                 .isGiven())
            return {};
        const int enough = convert(usual);
        if (left.isEmpty())
            break;
        const Answer goesOn = askYesNo({Message::AskManySegments, enough}, false);
        if (goesOn.isCancelled())
            return {};
        // Yes repeats only the splines left over, without the usual limit. Otherwise the lower
        // precision becomes the next default; polylines already made keep theirs.
        if (goesOn.is(L"Yes"))
            convert(any);
        else
            precision = enough;
    }
    ZrDbObjectIdArray made;
    for (auto& [spline, polyline] : polylines)
        if (const ZrDbObjectId id = settle(std::move(polyline), spline); !id.isNull())
            made.append(id);
    tellDistance(Message::PolylineLiesBeside, farthest);
    if (getSysVarInt(L"DELOBJ") == 0 && !made.isEmpty())
        say(Message::SplinesStay, made.length());
    return made;
}

// A knot as often as the degree says: there the curve may have a corner.
void SplineEdit::insertKink()
{
    for (;;) {
        const std::unique_ptr<ZrDbSpline> spline = copy();
        LocalPoint local;
        double param = 0;
        const auto nearest = [&] {
            param = parameterAt(*spline, local);
            return spline->curve().evalPoint(param);
        };
        const auto cross = [&] {
            constexpr double size = 10; // pixels
            const ZrGePoint3d at = nearest();
            const ZrViewport* const view = GetCurVP();
            // At 0.5 drawing units per pixel the half size is 5, so the cross is 10 units wide.
            // Without a viewport it shrinks to nothing.
            const double half = size * (view ? view->scale().displayPerPixel : 0);
            std::vector<std::unique_ptr<ZrDbEntity>> lines;
            for (const int slope : {-1, 1}) {
                const ZrGeVector3d leg = inWorld(LocalVector(half, slope * half, 0));
                lines.push_back(std::make_unique<ZrDbLine>(at - leg, at + leg));
            }
            return shownTogether(std::move(lines));
        };
        if (!heard(askPoint(Message::AskPlaceOnSpline, local, {.preview = cross})).isGiven())
            return;
        // The last preview may have been for another place than the one given, so param is worked
        // out again.
        nearest();
        change([&](ZrDbSpline& changed) {
            for (int i = 0; i < spline->degree(); ++i)
                changed.insertKnot(param); // one that is there already counts
            return Zorv::eOk;
        });
        mark(Kind::Control);
    }
}

// Polylines that show a spline become one, and stay so after Escape.
void splineditCmd()
{
    for (;;) {
        EntityPick pick;
        if (!askObject(Message::AskSplineToEdit, pick, {.flags = SelectionFlag::TakesPickedFirst}).isGiven())
            return;
        ZrDbObjectId id;
        // Only the exact class counts, not one derived from it. The pointer ends with this
        // statement, before makeSpline() works on the same entity.
        if (const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity); entity)
            id = entity->isA() == ZrDbSpline::desc() ? entity->objectId() : ZrDbObjectId();
        // This happens before SplineEdit and its steps exist, which is why taking back all steps
        // does not undo it.
        if (id.isNull())
            id = makeSpline(pick.entry.entity, SplineDesign::Fit, true);
        if (!id.isNull())
            return SplineEdit(id).run();
        say(Message::NoSplineThere);
    }
}
