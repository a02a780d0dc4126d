// SPLINE draws a smooth curve through points, or along a frame of control points, or makes one of a polyline.
#include <algorithm>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/wide_lines.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbSpline.h"
#include "dragging/ShownTogether.h"
#include "drawing/new_curves.h"
#include "input/message_names.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "splines/message_names.h"
#include "splines/polyline_frame.h"
#include "splines/private/spline_questions.h"
#include "splines/SplineDesign.h"
#include "splines/splines.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

namespace
{
ZrString nameOfKnots(int knots)
{
    // In the order of SPLKNOTS: 1 is the square root and 2 uniform, while 0 and numbers out of
    // range give chord.
    constexpr unsigned names[] = {Message::WordChord, Message::WordSquareRoot, Message::WordUniform};
    return rcCoreMsg(names[knots > 0 && knots < 3 ? knots : 0]);
}

// --- Polylines become splines

void convertSelected(SplineDesign::Method method)
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt =
        rcCoreMsg(method == SplineDesign::Fit ? Message::AskFittedPolylines : Message::AskFramePolylines);
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) < 1) {
        if (!cancel())
            sayShortfall(Message::NothingSelected);
        return;
    }
    ZrDbObjectIdArray ids;
    // The ids are copied first, so the loop doesn't walk the selection while makeSpline() changes
    // the drawing.
    for (const ent_id& each : documentSelections()->previous)
        ids.append(each.entity);
    const bool replaces = getSysVarInt(L"DELOBJ") != 0;
    int failures = 0;
    bool isWidthLost = false;
    for (const ZrDbObjectId id : ids) {
        // The width is read before makeSpline(), as afterwards the id may stand for a spline. It
        // matters just where the polyline is replaced; otherwise the wide one is still in the
        // drawing.
        const bool isWide = replaces && zrdbIsWide(id), isMade = !makeSpline(id, method, replaces).isNull();
        failures += !isMade;
        isWidthLost |= isMade && isWide;
    }
    if (isWidthLost)
        sayLoss(Message::SplinesAreThin);
    if (failures == 0)
        return;
    say(Message::SomeNotConverted);
    if (failures == 1)
        say(Message::OneNotConverted);
    else
        say(Message::SeveralNotConverted, failures);
}

// --- Settings

void askMethod()
{
    // The place in this list is the value of SPLMETHOD, both for the default and for what is
    // stored, so the order must stay. An answer outside the list gives a place below 0 and changes
    // nothing.
    constexpr const wchar_t* methods[] = {L"Fit", L"CV"};
    const Answer answer =
        askWord(Message::AskSplineMethod, {.byDefault = methods[getSysVarInt(L"SPLMETHOD") != 0]});
    if (const int method = answer.placeIn(methods); method >= 0)
        setSysVarInt(L"SPLMETHOD", method);
}

void askKnots()
{
    // The order is that of nameOfKnots(), since the place is stored as SPLKNOTS.
    constexpr const wchar_t* knots[] = {L"Chord", L"Square", L"Uniform"};
    const Answer answer = askWord({Message::AskSplineKnots, nameOfKnots(getSysVarInt(L"SPLKNOTS"))});
    if (const int chosen = answer.placeIn(knots); chosen >= 0)
        setSysVarInt(L"SPLKNOTS", chosen);
}

// Until it is one that splines can have.
void askDegree()
{
    int degree = 0;
    do {
        // The limits are wide, those of a 16-bit integer, because setSysVarInt() judges the
        // degree: if it refuses, the question comes again.
        if (!askInteger({Message::AskSplineDegree, getSysVarInt(L"SPLDEGREE")}, degree,
                        {.least = -32768, .most = 32767})
                 .isGiven())
            return;
    } while (!setSysVarInt(L"SPLDEGREE", degree));
}

// --- One new spline

void tellPointsAreOne() // a script goes on
{
    sayLine(Message::PointsAreOne);
}

// Gathers one SplineDesign through a chain of questions and draws it at the end. The previews work
// on copies of the design, so moving the pointer leaves m_design as the answers made it.
class NewSpline
{
public:
    void run()
    {
        // A step that answers false stops the chain and nothing is drawn. The points are counted
        // again because Undo in askOthers() can leave just the first one.
        if (askFirst() && askSecond() && askOthers() && m_design.points.size() > 1)
            addToDrawing(m_design.make());
    }

private:
    bool askFirst();
    bool askSecond();
    bool askOthers();
    bool close();
    bool askTangent(bool isStart, unsigned question);
    bool askTolerance();
    std::unique_ptr<ZrDbEntity> shown(const SplineDesign& design) const;

    // As scripts know it: it goes through its points, and asks for its directions at the end.
    const bool m_isOld = zredGetCommandVersion() < 2;
    SplineDesign m_design;
};

// Control points with their frame.
std::unique_ptr<ZrDbEntity> NewSpline::shown(const SplineDesign& design) const
{
    std::vector<std::unique_ptr<ZrDbEntity>> parts;
    // While the points don't make a spline yet, the frame can still be shown alone.
    if (std::unique_ptr<ZrDbSpline> spline = design.make())
        parts.push_back(std::move(spline));
    if (design.method == SplineDesign::ControlPoints) {
        constexpr int grey = 8;
        ZrArray<ZrGePoint3d> frame;
        for (const ZrGePoint3d& point : design.points)
            frame.append(point);
        parts.push_back(std::make_unique<ZrDb3dPolyline>(ZrDb3dPolyline::kNoFit, frame));
        parts.back()->setColorIndex(grey);
    }
    return shownTogether(std::move(parts));
}

// False: there is nothing more to draw.
bool NewSpline::askFirst()
{
    for (;;) {
        // Read anew in each round, so a changed option shows in the next prompt. The settings are
        // fixed for this spline once the first point is given. The old command takes a plain
        // SplineDesign instead and ignores the variables.
        const SplineDesign settings = m_isOld ? SplineDesign() : SplineDesign::fromSettings();
        const bool isFit = settings.method == SplineDesign::Fit;
        if (!m_isOld && isFit) {
            say(Message::FitSettings, nameOfKnots(static_cast<int>(settings.knots)));
        } else if (!m_isOld) {
            say(Message::ControlSettings, settings.degree);
        }
        LocalPoint point;
        const Answer answer = askPoint(m_isOld ? Message::AskOldSplineStart
                                       : isFit ? Message::AskFitStart
                                               : Message::AskControlStart,
                                       point, {.layPlane = true});
        if (answer.isGiven()) {
            m_design = settings;
            m_design.points = {inWorld(point)};
            return true;
        }
        if (answer.is(L"Method")) {
            askMethod();
        } else if (answer.is(L"Knots")) {
            askKnots();
        } else if (answer.is(L"Degree")) {
            askDegree();
        } else {
            // Converting polylines is a job of its own: false ends run() before it asks for more
            // points.
            if (answer.is(L"Object"))
                convertSelected(settings.method);
            return false;
        }
        // Escape within an option's own question ends the command too, instead of asking for the
        // start again.
        if (cancel())
            return false;
    }
}

bool NewSpline::askSecond()
{
    const bool hasOptions = !m_isOld && m_design.method == SplineDesign::Fit;
    const ZrGePoint3d first = m_design.points.front();
    for (;;) {
        ZrGePoint3d point;
        const Answer answer =
            askPlace(hasOptions ? Message::AskFitSecond : Message::AskSecondPoint, first, point, {});
        if (answer.isGiven()) {
            // A second point on the first is told and asked again, so a script with a doubled
            // point doesn't lose the command.
            if (isSamePlace(point, first)) {
                tellPointsAreOne();
                continue;
            }
            m_design.points.push_back(point);
            return true;
        }
        // An option other than Start is taken for the tolerance. The loop goes on unless that
        // inner question was cancelled.
        if (!answer.isOption() ||
            !(answer.is(L"Start") ? askTangent(true, Message::AskStartTangent) : askTolerance()))
            return false;
    }
}

// False: cancelled.
bool NewSpline::askOthers()
{
    constexpr unsigned fit[] = {Message::AskFitNext, Message::AskFitNextOrClose};
    constexpr unsigned control[] = {Message::AskControlNext, Message::AskControlNextOrClose};
    std::vector<ZrGePoint3d>& points = m_design.points;
    for (;;) {
        // Closing is offered from three points on; the flag picks the second wording in the lists
        // above.
        const bool closes = points.size() > 2;
        const unsigned question = m_isOld                                ? Message::AskOldSplineNext
                                  : m_design.method == SplineDesign::Fit ? fit[closes]
                                                                         : control[closes];
        const ZrGePoint3d last = points.back();
        ZrGePoint3d next;
        const auto withNext = [&](const ZrGePoint3d& place) {
            SplineDesign design = m_design;
            // With the pointer still on the last point, the preview leaves it out, as a doubled
            // point would be refused below as well.
            if (!isSamePlace(place, last))
                design.points.push_back(place);
            return shown(design);
        };
        const Answer answer = askPlace(question, last, next, withNext);
        if (answer.isGiven()) {
            if (isSamePlace(next, last)) {
                tellPointsAreOne();
                continue;
            }
            points.push_back(next);
        } else if (answer.isNothing()) {
            // Enter finishes the new command at once. The old one first asks for both directions,
            // but not when a single point is left, for which run() draws nothing anyway.
            return !m_isOld || points.size() < 2 ||
                   (askTangent(true, Message::AskBeforeStart) && askTangent(false, Message::AskEndTangent));
        } else if (answer.is(L"End")) {
            // The end direction completes the spline, so no further point is asked for.
            return askTangent(false, Message::AskEndTangent);
        } else if (answer.is(L"Undo")) {
            // The first point stays, because points.back() and the start's direction need one.
            if (points.size() > 1)
                points.pop_back();
            else
                say(Message::NothingToUndo);
        } else if (answer.is(L"Close")) {
            // A periodic curve needs three points to close. With fewer, nothing happens and the
            // question comes again; one that isn't periodic may close with two.
            if (!m_design.isPeriodic || points.size() > 2)
                return close();
        } else if (!answer.is(L"Tolerance") || !askTolerance()) {
            // After a tolerance the loop goes on. Other answers, Escape among them, end the
            // command without a spline.
            return false;
        }
    }
}

bool NewSpline::close()
{
    m_design.isClosed = true;
    // Control points and periodic curves close without a question. For a fitted curve that isn't
    // periodic, the user gives a direction at the seam, which is kept as the start tangent.
    return m_design.method == SplineDesign::ControlPoints || m_design.isPeriodic ||
           askTangent(true, Message::AskSeamTangent);
}

// Enter: as the points suggest. False: cancelled.
bool NewSpline::askTangent(bool isStart, unsigned question)
{
    const std::vector<ZrGePoint3d>& points = m_design.points;
    // A reference into m_design, so askDirection() writes the answer straight into the design.
    ZrGeVector3d& tangent = isStart ? m_design.startTangent : m_design.endTangent;
    // With one point the spline will leave it towards the pointer. Once there are more, they lie
    // on the other side, so the spline is seen as coming from the pointer into its start. An end
    // leads towards the pointer in either case.
    const bool comesFromThere = isStart && points.size() > 1; // the first point alone: it leads there
    const auto withTangent = [&](const ZrGeVector3d& direction) {
        SplineDesign design = m_design;
        (isStart ? design.startTangent : design.endTangent) = direction;
        return shown(design);
    };
    // Enter isn't a cancel, so it counts as true and the caller goes on.
    return !askDirection(question, {isStart ? points.front() : points.back(), isStart, !comesFromThere},
                         tangent, withTangent)
                .isCancelled();
}

bool NewSpline::askTolerance()
{
    const auto withTolerance = [&](double tolerance) {
        SplineDesign design = m_design;
        design.tolerance = tolerance;
        return shown(design);
    };
    // The tolerance is measured from the latest point and written straight into m_design; the
    // preview tries its values on a copy.
    return !askFitTolerance(m_design.points.back(), m_design.tolerance, withTolerance).isCancelled();
}
} // namespace

void splineCmd()
{
    NewSpline().run();
}
