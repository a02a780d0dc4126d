#include "drawing/line.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLine.h"
#include "dragging/entity_drag.h"
#include "dragging/line_jig.h"
#include "dragging/ZrPointDDJig.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/private/CLineCmdHandler.h"
#include "geometry/classic_vectors.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/ZrEdCompletable.h"
#include "input/ZrEdImpInputPointManager.h"
#include "regeneration/append.h"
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

Zorv::ErrorStatus enterLine(const double* from, const double* to)
{
    ZrGePoint3d start, end;
    cvltw(from, start.data());
    cvltw(to, end.data());
    if (fuzzeqpt(start, end))
        aprintf(rcCoreMsg(Message::LineHasNoLength), start.x, start.y, start.z);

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
    countAnglesFrom(nullptr);
    rememberLastSegment();
}

CLineCmdHandler::Next CLineCmdHandler::askNext()
{
    if (m_points.empty())
        return askFirstPoint();
    ZrEdCompletable::setState(m_points.size() > 1 ? ZrEdCompletable::kSequence : ZrEdCompletable::kNone);
    if (m_points.size() > 1)
        return askNextPoint();
    return m_leavesArc ? askLength() : m_start.curve.isNull() ? askNextPoint() : askFromCurve();
}

CLineCmdHandler::Next CLineCmdHandler::askFirstPoint()
{
    m_leavesArc = false;
    m_start = {};
    const OpenEndsAllowed allowed;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::ThreeDimensionalPoint, nullptr);
    input.ud_xset(InputExtended::DynamicUcs);
    input.prompt(rcCoreMsg(Message::FirstPoint));
    ZrGePoint3d point;
    switch (input.GetPoint(point.data())) {
    case UDStatus::Value:
        m_points.push_back(point);
        m_start = OpenEnd::ofLastPoint(inWorld(point));
        m_telemetry.set_start_point(documentInput()->lastPointSource);
        m_telemetry.SendEvent(ZrTelemetryCommandEvent::Start, ZrTelemetryCommandEvent::StartPoint);
        break;
    case UDStatus::Null:
        if (goOnFromLastCurve() == Next::Ends)
            return Next::Goes; // asks again
        break;
    default: return Next::Ends;
    }
    beginStep();
    return Next::Goes;
}

CLineCmdHandler::Next CLineCmdHandler::goOnFromLastCurve()
{
    const LastCurve& last = *lastCurve();
    if (last.kind != LastCurveKind::Line && last.kind != LastCurveKind::Arc) {
        refuseAnswer(Message::NothingToGoOnFrom);
        return Next::Ends;
    }
    ZrGePoint3d point;
    cvwtl(last.end, point.data());
    setLastInputPoint(point);
    m_points.push_back(point);
    m_leavesArc = last.kind == LastCurveKind::Arc;
    return Next::Goes;
}

// The line leaves the arc without a corner, so only its length is open.
CLineCmdHandler::Next CLineCmdHandler::askLength()
{
    const LastCurve arc = *lastCurve();
    const ZrGePoint3d start(arc.end[0], arc.end[1], arc.end[2]);
    const ZrGeVector3d direction(arc.direction[0], arc.direction[1], arc.direction[2]);
    double length = 0;
    prompt(rcCoreMsg(Message::LengthOfLine));
    const int status = askWithPreview(
        [&] { return CZrGetUserInput(InputControl::FromLastPoint, nullptr).GetDistance(&length); },
        [&] { return std::make_unique<ZrDbLine>(start, start + direction * length); });
    if (status != UDStatus::Value)
        return Next::Ends;
    ZrGePoint3d end = start + direction * length;
    cvwtl(end.data(), end.data());
    return draw(end);
}

// Where the line leaves the curve depends on where it goes.
CLineCmdHandler::Next CLineCmdHandler::askFromCurve()
{
    constexpr unsigned control =
        InputControl::AllowNull | InputControl::MatchKeywords | InputControl::ThreeDimensionalPoint;
    constexpr int undoes = 1;
    prompt(rcCoreMsg(Message::NextPoint));
    std::optional<LineEnds> ends;
    const auto ask = [&] {
        const OpenEndsAllowed allowed;
        ZrGePoint3d point;
        CZrGetUserInput input(control, rcCoreMsg(Message::Undo));
        const int status = input.GetPoint(point.data());
        if (status != UDStatus::Value)
            return status;
        ends.reset();
        if (input.packet().resultBits & InputResult::Relative)
            ends = lineAlong(m_start, inWorld(point) - inWorld(m_points.front()));
        if (!ends)
            ends = lineBetween(m_start, OpenEnd::ofLastPoint(inWorld(point)));
        return status;
    };
    const auto show = [&]() -> std::unique_ptr<ZrDbEntity> {
        return ends ? std::make_unique<ZrDbLine>(ends->from, ends->to) : nullptr;
    };
    const int status = askWithPreview(ask, show);
    if (status == undoes)
        return undo();
    if (status != UDStatus::Value)
        return Next::Ends;
    if (!ends) {
        refuseAnswer(Message::NoSuchLine);
        return Next::Goes;
    }
    ZrGePoint3d to;
    cvwtl(ends->from.data(), m_points.front().data());
    cvwtl(ends->to.data(), to.data());
    return draw(to);
}

CLineCmdHandler::Next CLineCmdHandler::askNextPoint()
{
    enum { FirstOption = 1, SecondOption = 2 };
    prompt(rcCoreMsg(canClose() ? Message::NextPointOrClose : Message::NextPoint));
    ZrGePoint3d point;
    switch (acquire(point, rcCoreMsg(canClose() ? Message::CloseUndo : Message::Undo))) {
    case UDStatus::Value: return draw(point);
    case FirstOption: return canClose() ? close() : undo();
    case SecondOption: return undo();
    default: return Next::Ends;
    }
}

int CLineCmdHandler::acquire(ZrGePoint3d& point, const wchar_t* keywords)
{
    constexpr unsigned control =
        InputControl::AllowNull | InputControl::MatchKeywords | InputControl::ThreeDimensionalPoint;
    if (LineJig::isScriptOrLispActive())
        return CZrGetUserInput(control, keywords).GetPointApplyOrtho(point.data());

    constexpr int controls = ZrEdJig::OrthoApplies | ZrEdJig::AcceptsEnter | ZrEdJig::TakesZ;
    const ZrGePoint3d start = inWorld(m_points.back());
    int status = UDStatus::Value;
    if (ZirDDJig::canUseDynDimJig()) {
        ZrPointDDJig jig(start, ZrPointDDJig::Line, true);
        jig.setInputControls(controls);
        jig.setKeywords(keywords);
        status = jig.ddGetPoint(point);
    } else {
        LineJig jig(start, controls, true);
        jig.setKeywords(keywords);
        status = jig.getPoint(point);
    }
    cvwtl(point.data(), point.data());
    return status;
}

CLineCmdHandler::Next CLineCmdHandler::draw(const ZrGePoint3d& to)
{
    beginStep();
    if (enterLine(m_points.back().data(), to.data()) != Zorv::eOk)
        return Next::Ends;
    m_points.push_back(to);
    setLastInputPoint(to);
    showLastSegment();
    tellSegment();
    return Next::Goes;
}

void CLineCmdHandler::tellSegment()
{
    using Event = ZrTelemetryCommandEvent;
    m_telemetry.set_repeat_count(static_cast<int>(m_points.size()) - 2);
    m_telemetry.set_end_point(documentInput()->lastPointSource);
    m_telemetry.SendEvent(Event::Success,
                          Event::MidPoint | Event::EndPoint | Event::RepeatCount | Event::TimeFromStart);
}

// Polar tracking may count its angles from it.
void CLineCmdHandler::showLastSegment() const
{
    countAnglesFrom(m_points.size() > 1 ? &m_points[m_points.size() - 2] : nullptr);
}

CLineCmdHandler::Next CLineCmdHandler::close()
{
    const ZrGePoint3d first = m_points.front(); // a copy: the points grow
    draw(first);
    return Next::Ends;
}

CLineCmdHandler::Next CLineCmdHandler::undo()
{
    undoSubCommand(1);
    m_points.pop_back();
    const bool isChain = !m_points.empty();
    const ZrGePoint3d current = isChain ? inWorld(m_points.back()) : ZrGePoint3d();
    currentInputPointManager()->sendNotification(&ZrEdInputContextReactor::undoLastPoint,
                                                 isChain ? &current : nullptr);
    if (isChain)
        setLastInputPoint(m_points.back());
    else
        refuseAnswer(Message::NothingToUndo);
    showLastSegment();
    return Next::Goes;
}

void CLineCmdHandler::rememberLastSegment() const
{
    if (m_points.size() < 2 || !lastCurve())
        return;
    const ZrGePoint3d end = inWorld(m_points.back());
    ZrGeVector3d direction = end - inWorld(m_points[m_points.size() - 2]);
    if (direction.isZeroLength())
        cvutwv(ZrGeVector3d::kXAxis.data(), direction.data());
    setLastCurve(LastCurveKind::Line, end, direction.normal());
}
