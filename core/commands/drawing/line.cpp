/*
 * Runs LINE as a loop of questions, and adds single lines to the drawing. The handler's list of
 * points is its state: its length decides which question comes next, and each line drawn adds one
 * point while each Undo takes one away. Undo boundaries are written in step with the points, so
 * list and drawing stay together. When the loop ends, the last segment is stored for the next
 * command to go on from.
 */
#include "drawing/line.h"

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLine.h"
#include "documents/DocumentActivity.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/private/CLineCmdHandler.h"
#include "geometry/classic_vectors.h"
#include "input/ZrEdCompletable.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "snapping/DizuDive.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

namespace
{

// Undo inside the command goes back to the last of these.
void beginStep()
{
    curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
}

} // namespace

void drawLines()
{
    CLineCmdHandler().DoLineCmd();
}

Zorv::ErrorStatus enterLine(const LocalPoint& from, const LocalPoint& to)
{
    const ZrGePoint3d start = inWorld(from), end = inWorld(to);
    // A line without length is reported but still made and added.
    if (fuzzeqpt(start, end)) {
        const UserPoint place = inUserSystem(from);
        say(Message::LineHasNoLength, place.x, place.y, place.z);
    }

    auto line = std::make_unique<ZrDbLine>(start, end);
    setEntityDefaultProps(line.get());
    line->setNormal(planeNormal());
    line->setThickness(activeHeader()->thickness());
    return apndrZrDbEntity(line.release());
}

void CLineCmdHandler::DoLineCmd()
{
    curDocUndoController()->startTrackingCommandUndoState();
    while (askNext() == Next::Goes) {
    }
    // The pointer given by showLastSegment leads into m_points, which goes away with the handler.
    countAnglesFrom(nullptr);
    rememberLastSegment();
}

// No points: ask for the first. One point: the question depends on what the line starts from. More
// than one: a plain chain. Undo shortens the list, so it also leads back to the earlier questions.
CLineCmdHandler::Next CLineCmdHandler::askNext()
{
    if (m_points.empty())
        return askFirstPoint();
    ZrEdCompletable::setState(m_points.size() > 1 ? ZrEdCompletable::kSequence : ZrEdCompletable::kNone);
    if (m_points.size() > 1)
        return askNextPoint();
    return m_leavesArc ? askLength() : m_start.curve ? askFromCurve() : askNextPoint();
}

CLineCmdHandler::Next CLineCmdHandler::askFirstPoint()
{
    // Undo can bring the user back here, so what the former first point left behind has to go.
    m_leavesArc = false;
    m_start = {};
    const OpenEndsAllowed allowed;
    LocalPoint point;
    const Answer answer = askPoint(Message::FirstPoint, point, {.layPlane = true});
    if (answer.isGiven()) {
        m_points.push_back(point);
        m_start = OpenEnd::ofLastPoint(inWorld(point));
        m_telemetry.set_start_point(documentInput()->lastPointSource);
        m_telemetry.SendEvent(ZrTelemetryCommandEvent::Start, ZrTelemetryCommandEvent::StartPoint);
    } else if (!answer.isNothing()) {
        return Next::Ends;
    } else if (goOnFromLastCurve() == Next::Ends) {
        // There was nothing to go on from. No point was added, so the loop asks for the first one
        // again, and no step begins.
        return Next::Goes;
    }
    // The first point is a step too, although it draws nothing: undo takes back one boundary for
    // each point.
    beginStep();
    return Next::Goes;
}

// Ends here means that no point was found, not that the command is over: askFirstPoint turns it
// into another question.
CLineCmdHandler::Next CLineCmdHandler::goOnFromLastCurve()
{
    const LastCurve* const last = curveToGoOnFrom();
    if (!last)
        return Next::Ends;
    const LocalPoint point = LocalPoint::fromWorld(last->end);
    setLastPoint(point);
    m_points.push_back(point);
    m_leavesArc = last->kind == LastCurveKind::Arc;
    return Next::Goes;
}

// The line leaves the arc without a corner, so only its length is open.
CLineCmdHandler::Next CLineCmdHandler::askLength()
{
    // There is a record, because m_leavesArc is set only after curveToGoOnFrom has returned one.
    const LastCurve arc = *lastCurve();
    double length = 0;
    const auto line = [&] { return std::make_unique<ZrDbLine>(arc.end, arc.end + arc.direction * length); };
    const Answer answer =
        askDistance(Message::LengthOfLine, length,
                    {.from = m_points.back(), .preview = line, .showsSize = false, .isNeeded = true});
    // The end is read from the same line that the preview shows. Any answer other than a length
    // ends the command.
    return answer.isGiven() ? draw(LocalPoint::fromWorld(line()->endPoint())) : Next::Ends;
}

// Where the line leaves the curve depends on where it goes.
CLineCmdHandler::Next CLineCmdHandler::askFromCurve()
{
    LocalPoint point;
    unsigned how = 0;
    // Worked out anew at each call from the current point and how, so the preview and the final
    // line follow one rule.
    const auto ends = [&] { return lineToLastPoint(m_start, inWorld(point), how); };
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        const std::optional<LineEnds> line = ends();
        return line ? std::make_unique<ZrDbLine>(line->from, line->to) : nullptr;
    };
    const OpenEndsAllowed allowed;
    const Answer answer =
        askPoint(Message::NextPoint, point, {.preview = shown, .mayGoBelow = true, .how = &how});
    if (answer.is(L"Undo"))
        return undo();
    if (!answer.isGiven())
        return Next::Ends;
    const std::optional<LineEnds> line = ends();
    // No line fits this point. Nothing has changed yet, so the same question can come again.
    if (!line) {
        refuseAnswer(Message::NoSuchLine);
        return Next::Goes;
    }
    // The start moves to where the line really leaves the curve. It must be set before draw, which
    // starts from the last point, here also the first; Close returns to it later.
    m_points.front() = LocalPoint::fromWorld(line->from);
    return draw(LocalPoint::fromWorld(line->to));
}

CLineCmdHandler::Next CLineCmdHandler::askNextPoint()
{
    LocalPoint point;
    const Answer answer = askPoint(canClose() ? Message::NextPointOrClose : Message::NextPoint, point,
                                   {.from = m_points.back(), .looksLikeLine = true, .mayGoBelow = true});
    if (answer.is(L"Close"))
        return close();
    if (answer.is(L"Undo"))
        return undo();
    if (!answer.isGiven())
        return Next::Ends;
    return draw(point);
}

CLineCmdHandler::Next CLineCmdHandler::draw(const LocalPoint& to)
{
    // The boundary stands before the new line, so one Undo removes exactly that line.
    beginStep();
    // The point is added only after the line is in the drawing. On failure the list still
    // describes what was drawn.
    if (enterLine(m_points.back(), to) != Zorv::eOk)
        return Next::Ends;
    m_points.push_back(to);
    setLastPoint(to);
    showLastSegment();
    tellSegment();
    return Next::Goes;
}

void CLineCmdHandler::tellSegment()
{
    using Event = ZrTelemetryCommandEvent;
    // Counts the lines after the first: two points give 0, three give 1.
    m_telemetry.set_repeat_count(static_cast<int>(m_points.size()) - 2);
    m_telemetry.set_end_point(documentInput()->lastPointSource);
    m_telemetry.SendEvent(Event::Success,
                          Event::MidPoint | Event::EndPoint | Event::RepeatCount | Event::TimeFromStart);
}

// Polar tracking may count its angles from it.
void CLineCmdHandler::showLastSegment() const
{
    // The start of the last segment, or null while there is none. It is set again after each draw
    // and undo, since the list has changed by then.
    countAnglesFrom(m_points.size() > 1 ? &m_points[m_points.size() - 2] : nullptr);
}

CLineCmdHandler::Next CLineCmdHandler::close()
{
    const LocalPoint first = m_points.front(); // a copy: the points grow
    // The result does not matter, as the command ends either way. draw adds the first point again
    // at the end of the list, so the closing line counts as the last segment.
    if (!endsWhereItBegan(m_points.size(), first, m_points.back()))
        draw(first);
    return Next::Ends;
}

// Needs at least one point, which holds because the questions that offer Undo come only after the
// first. Taking back that first point empties the list, and the command starts over with
// askFirstPoint.
CLineCmdHandler::Next CLineCmdHandler::undo()
{
    undoSubCommand(1);
    m_points.pop_back();
    const bool isChain = !m_points.empty();
    const ZrGePoint3d current = isChain ? inWorld(m_points.back()) : ZrGePoint3d();
    // Listeners get the point that is now last, or null when none is left.
    currentInputPointManager()->sendNotification(&ZrEdInputContextReactor::undoLastPoint,
                                                 isChain ? &current : nullptr);
    if (isChain)
        setLastPoint(m_points.back());
    else
        refuseAnswer(Message::NothingToUndo);
    showLastSegment();
    return Next::Goes;
}

void CLineCmdHandler::rememberLastSegment() const
{
    // Fewer than two points mean that no line was drawn, so the older record stays.
    if (m_points.size() < 2 || !lastCurve())
        return;
    const ZrGePoint3d end = inWorld(m_points.back());
    ZrGeVector3d direction = end - inWorld(m_points[m_points.size() - 2]);
    // A segment without length has no direction to normalise, so the user's X axis stands in for
    // it.
    if (direction.isZeroLength())
        direction = inWorld(UserVector(1, 0, 0));
    setLastCurve(LastCurveKind::Line, end, direction.normal());
}
