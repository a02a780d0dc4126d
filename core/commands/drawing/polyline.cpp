// PLINE: lines and arcs, one after the other, that become one polyline at the end.
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "documents/DocumentActivity.h"
#include "drawing/DrawnPath.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"
#include "input/ZrEdCompletable.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"
#include "transients/ShownMeanwhile.h"
#include "transients/ZrTmTransient.h"
#include "variables/system_variables.h"

namespace
{
// A small cross where the line began, so that the way back is found.
class StartMark : public ZrTmTransient
{
public:
    explicit StartMark(const ZrGePoint3d& place) : m_place(place) { show(); }

private:
    // Runs for each viewport by itself, so the cross keeps its size on the screen at every zoom.
    void viewportDraw(ZrGiViewportDraw* draw) override
    {
        constexpr double arm = 3; // pixels
        ZrGeVector3d up;
        ZrGePoint2d perUnit;
        draw->viewport().getCameraUpVector(up);
        draw->viewport().getNumPixelsInUnitSquare(m_place, perUnit);
        // Perpendicular to both the upward and the viewing direction, so both strokes lie flat on
        // the screen.
        const ZrGeVector3d right = up.crossProduct(draw->viewport().viewDir()).normal();
        // Pixels become drawing units, across and upwards separately. At 12 pixels per unit an arm
        // is 3 / 12 = 0.25 units long, and a stroke goes that far to both sides of the place.
        for (const ZrGeVector3d& way : {right * (arm / perUnit.x), up.normal() * (arm / perUnit.y)}) {
            const ZrGePoint3d ends[] = {m_place - way, m_place + way};
            draw->geometry().polyline(2, ends);
        }
    }
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }

    const ZrGePoint3d m_place;
};

// An outline has no width.
struct Questions {
    unsigned line, arc;
};
constexpr Questions ofPolyline = {Message::AskLineSegment, Message::AskArcSegment};
constexpr Questions ofOutline = {Message::AskOutlineLine, Message::AskOutlineArc};

// Gathers the whole polyline in m_path and puts it into the drawing only when the questions are
// over. Until then the user sees previews.
class PolylineCommand
{
public:
    PolylineCommand(const LocalPoint& start, double width, const Questions& questions,
                    const OpenEnd& touched = {})
        : m_path(start), m_start(inWorld(start)), m_questions(questions), m_touched(touched)
    {
        m_path.setWidths(width, width);
    }

    void run()
    {
        while (!m_path.isClosed() && step()) {
        }
        // Reached after cancelling too, so what was drawn up to then is kept. A lone start point
        // gives no polyline, and the path is remembered only if it went into the drawing.
        if (m_path.vertices().size() > 1 && addToDrawing(m_path.polyline()))
            m_path.remember();
    }

private:
    // False: this was the last one.
    bool step()
    {
        ZrEdCompletable::setState(ZrEdCompletable::kSequence);
        LocalPoint point = m_path.last();
        // Reads point through a reference: while arcs are drawn, askNext puts the arc's computed
        // end there before it calls this.
        const auto shown = [&] { return m_path.polyline(&point); };
        const Answer answer = m_path.isOpen(m_touched)
                                  ? m_path.askNextFrom(m_touched, m_questions.line, point, shown)
                                  : m_path.askNext(m_path.drawsArcs() ? m_questions.arc : m_questions.line,
                                                   point, {.preview = shown, .leavesPlane = false});
        if (answer.isGiven()) {
            m_path.add(point);
        } else if (!answer.isOption()) {
            // Neither a point nor an option, such as Enter, ends the polyline without closing it.
            return false;
        } else if (answer.is(L"Halfwidth")) {
            askWidths(2);
        } else if (answer.is(L"Width")) {
            askWidths(1);
        } else {
            m_path.takeOption(answer);
        }
        return !cancel();
    }

    // The share is 2 for half widths and 1 for whole ones. The path holds whole widths: a path 6
    // wide offers 3 as its half width, and an answer of 4 is stored as 8.
    void askWidths(double share)
    {
        const ShownMeanwhile soFar(m_path.polyline());
        double start = m_path.width() / share;
        if (!askWidth(share == 1 ? Message::AskStartWidth : Message::AskStartHalfWidth, start))
            return;
        // Enter at the second question therefore gives an even width.
        double end = start;
        if (!askWidth(share == 1 ? Message::AskEndWidth : Message::AskEndHalfWidth, end))
            return;
        // Set only after both answers, so cancelling the second one leaves both widths as they
        // were.
        m_path.setWidths(start * share, end * share);
        // The whole end width, also after Halfwidth; it is the width with which drawFrom begins
        // the next polyline.
        setSysVarReal(L"PLINEWID", end * share);
    }

    // The current value is the default, and both widths are measured from the path's last point.
    bool askWidth(unsigned question, double& width) const
    {
        return askDistance(
                   question, width,
                   {.byDefault = width, .notNegative = true, .from = m_path.last(), .showsSize = false})
            .isGiven();
    }

    DrawnPath m_path;
    const StartMark m_start;
    const Questions m_questions;
    const OpenEnd m_touched; // by the first line
};

// Compared before and after a command, this tells whether the command added anything to the
// current space.
ZrDbObjectId lastDrawn()
{
    return zrdbSpaceOf(workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId())->last(true);
}

// Where the last line or arc ends.
bool goOnFromLastCurve(LocalPoint& first)
{
    const LastCurve* const last = curveToGoOnFrom();
    if (!last)
        return false;
    // The last curve is kept in world coordinates, while the path is drawn in those of the user's
    // plane.
    first = LocalPoint::fromWorld(last->end);
    return true;
}

void drawFrom(const LocalPoint& first, const OpenEnd& touched)
{
    const double width = activeHeader()->plinewid();
    if (muttering())
        say(Message::PolylineWidthIs, width);
    const ZrDbObjectId before = lastDrawn();
    PolylineCommand(first, width, ofPolyline, touched).run();
    // A polyline that was given up is not reported.
    if (lastDrawn() != before)
        tellCommandDone(ZrTelemetryCommandEvent::Draw, L"PLINE", documentInput()->lastPointSource);
}
} // namespace

// Enter goes on from the last curve; if there is none, the question is repeated. Any other answer
// without a point ends the command.
void drawPolyline()
{
    for (;;) {
        LocalPoint first;
        std::optional<OpenEndsAllowed> mayTouch(std::in_place);
        const Answer answer = askPoint(Message::FirstPoint, first, {.layPlane = true});
        // Open ends are allowed for the first point only. Without this they would stay allowed
        // throughout drawFrom, which runs before the variable goes out of scope.
        mayTouch.reset();
        if (answer.isGiven())
            return drawFrom(first, OpenEnd::ofLastPoint(inWorld(first)));
        // The empty OpenEnd makes isOpen false, so the first line starts exactly at the last
        // curve's end.
        if (answer.isNothing() && goOnFromLastCurve(first))
            return drawFrom(first, {});
        if (!answer.isNothing())
            return;
    }
}

// Gives the id of the new outline, or a null id if the user gave up or nothing was added. The
// width is 0, whatever PLINEWID says.
ZrDbObjectId drawOutline()
{
    LocalPoint first;
    if (!askPoint(Message::FirstPoint, first, {.layPlane = true}).isGiven())
        return {};
    const ZrDbObjectId before = lastDrawn();
    PolylineCommand(first, 0, ofOutline).run();
    const ZrDbObjectId drawn = lastDrawn();
    return drawn == before ? ZrDbObjectId() : drawn;
}
