// PLINE: lines and arcs, one after the other, that become one polyline at the end.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "drawing/DrawnPath.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/ZrEdCompletable.h"
#include "variables/system_variables.h"

namespace
{
class PolylineCommand
{
public:
    explicit PolylineCommand(const ZrGePoint3d& start) : m_path(start)
    {
        m_path.setWidths(activeHeader()->plinewid(), activeHeader()->plinewid());
    }

    void run()
    {
        while (!m_path.isClosed() && step()) {
        }
        if (m_path.vertices().size() > 1 && addToDrawing(m_path.polyline()))
            m_path.remember();
    }

private:
    // False: this was the last one.
    bool step()
    {
        enum LineOption { Arc = 1, CloseLine, HalfWidthOfLine, Length, UndoLine, WidthOfLine };
        enum ArcOption {
            Angle = 1,
            Centre,
            CloseArc,
            Direction,
            HalfWidthOfArc,
            Line,
            Radius,
            Second,
            UndoArc,
            WidthOfArc
        };
        using ArcBy = DrawnPath::ArcBy;
        ZrEdCompletable::setState(ZrEdCompletable::kSequence);
        const bool isArc = m_path.drawsArcs();
        ZrGePoint3d point = m_path.last();
        const int status = askPoint(
            rcCoreMsg(isArc ? Message::AskArcSegment : Message::AskLineSegment), point,
            rcCoreMsg(isArc ? Message::ArcSegmentKeywords : Message::LineSegmentKeywords),
            [&] { return m_path.polyline(&point); }, &m_path.last());
        if (status == UDStatus::Value)
            m_path.add(point);
        if (status <= 0)
            return status == UDStatus::Value;
        if (isArc)
            switch (status) {
            case Angle: m_path.askArc(ArcBy::Angle); break;
            case Centre: m_path.askArc(ArcBy::Centre); break;
            case CloseArc: m_path.close(); break;
            case Direction: m_path.askArc(ArcBy::Direction); break;
            case HalfWidthOfArc: askWidths(2); break;
            case Line: m_path.setDrawsArcs(false); break;
            case Radius: m_path.askArc(ArcBy::Radius); break;
            case Second: m_path.askArc(ArcBy::SecondPoint); break;
            case UndoArc: m_path.undo(); break;
            case WidthOfArc: askWidths(1); break;
            }
        else
            switch (status) {
            case Arc: m_path.setDrawsArcs(true); break;
            case CloseLine: m_path.close(); break;
            case HalfWidthOfLine: askWidths(2); break;
            case Length: m_path.askLength(); break;
            case UndoLine: m_path.undo(); break;
            case WidthOfLine: askWidths(1); break;
            }
        return !cancel();
    }

    void askWidths(double share)
    {
        double start = m_path.width() / share;
        const auto question = [](unsigned message, double value) {
            return ZrString::format(rcCoreMsg(message), value);
        };
        if (askWidth(question(share == 1 ? Message::AskStartWidth : Message::AskStartHalfWidth, start),
                     start))
            return;
        double end = start;
        if (askWidth(question(share == 1 ? Message::AskEndWidth : Message::AskEndHalfWidth, end), end))
            return;
        m_path.setWidths(start * share, end * share);
        setSysVarReal(L"PLINEWID", end * share);
    }

    // True: cancelled. Enter keeps the value.
    static bool askWidth(const ZrString& question, double& width)
    {
        CZrGetUserInput input(
            InputControl::AllowNull | InputControl::NotNegative | InputControl::FromLastPoint, nullptr);
        input.prompt(question);
        const int status = input.GetDistance(&width);
        return status != UDStatus::Value && status != UDStatus::Null;
    }

    DrawnPath m_path;
};

// Where the last line or arc ends.
int goOnFromLastCurve(ZrGePoint3d& first)
{
    const LastCurve* const last = lastCurve();
    if (!last || last->kind == LastCurveKind::None) {
        refuseAnswer(Message::NothingToGoOnFrom);
        return UDStatus::Invalid;
    }
    cvwtl(last->end, first.data());
    return UDStatus::Value;
}

void drawFrom(const ZrGePoint3d& first)
{
    if (muttering())
        aprintf(rcCoreMsg(Message::PolylineWidthIs), activeHeader()->plinewid());
    PolylineCommand(first).run();
}
} // namespace

void drawPolyline()
{
    ZrGePoint3d first;
    int status = UDStatus::Invalid;
    while (status == UDStatus::Invalid) {
        status = askFirstPoint(rcCoreMsg(Message::FirstPoint), first);
        if (status == UDStatus::Null)
            status = goOnFromLastCurve(first);
    }
    if (status == UDStatus::Value)
        drawFrom(first);
}

void drawOutline()
{
    ZrGePoint3d first;
    if (askFirstPoint(rcCoreMsg(Message::FirstPoint), first) == UDStatus::Value)
        drawFrom(first);
}
