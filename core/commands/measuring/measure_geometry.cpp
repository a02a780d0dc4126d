// MEASUREGEOM: one measure after another. Enter measures the same again.
#include <algorithm>
#include <optional>

#include "application/say.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/ZrDbEntity.h"
#include "documents/DocumentActivity.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "measuring/measure.h"
#include "measuring/measured_objects.h"
#include "measuring/MeasuredMarks.h"
#include "measuring/message_names.h"
#include "measuring/quick_measure.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"

namespace
{

// Asks until an arc or circle is picked. False goes back only when cancel() holds after the
// picking ended without a curve, and measureGeometry then ends the whole command.
bool measureRadius(MeasuredMarks& marks)
{
    ZrGePoint3d point;
    bool isBehindSheet = false;
    while (const auto curve = pickCurve(Message::AskRoundObject, point, &isBehindSheet)) {
        if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(curve.get())) {
            say(Message::RadiusReport, arc->radius(), 2 * arc->radius());
            // The centre and the point are then places in the model, not on the sheet, so the
            // report in words is all there is.
            if (isBehindSheet)
                return true;
            marks.addLength(LocalPoint::fromWorld(arc->center()), LocalPoint::fromWorld(point));
            marks.show();
            return true;
        }
        refuseAnswer(Message::NotRound);
    }
    return !cancel();
}

// The legs, and the value in the middle between them.
void markAngle(const LocalPoint& vertex, const LocalPoint& first, const LocalPoint& second, double angle,
               MeasuredMarks& marks)
{
    marks.addLine({first, vertex, second});
    // Both legs are cut to length 1 before they are added, so the sum halves the angle however
    // unequal they are. Legs along (5, 0) and (0, 2) give (1, 1), not (5, 2).
    const LocalVector between = (first - vertex).normal() + (second - vertex).normal();
    // Half the shorter leg keeps the label between both legs: with legs of 10 and 4 it stands 2
    // from the vertex.
    const double size = std::min(first.distanceTo(vertex), second.distanceTo(vertex)) / 2;
    marks.addLabel(vertex + between.normal() * size, angleText(angle));
    marks.show();
}

// No marks: it lies behind the sheet.
void tellAngle(const LocalPoint& vertex, const LocalPoint& first, const LocalPoint& second, double angle,
               MeasuredMarks* marks)
{
    say(Message::AngleReport, angleText(angle));
    if (marks)
        markAngle(vertex, first, second, angle, *marks);
}

// Needs two legs that have a length. Both callers compare the ends with the vertex first.
double angleBetween(const LocalPoint& vertex, const LocalPoint& first, const LocalPoint& second)
{
    return (first - vertex).numbers().angleTo((second - vertex).numbers());
}

// For legs given by points, where the angle has to be computed. Open arcs call the other overload
// with their own sweep.
void tellAngle(const LocalPoint& vertex, const LocalPoint& first, const LocalPoint& second,
               MeasuredMarks* marks)
{
    if (first == vertex || second == vertex)
        say(Message::LegHasNoLength);
    else
        tellAngle(vertex, first, second, angleBetween(vertex, first, second), marks);
}

// The angle is seen while the second leg follows the pointer.
bool askSecondLeg(const LocalPoint& vertex, const LocalPoint& first, LocalPoint& second)
{
    MeasuredMarks soFar;
    // Reads second by reference, so it draws whatever place askPoint has put there by then. The
    // marks are the whole preview, hence no entity is handed back.
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        soFar.clear();
        // While the pointer is still on the vertex the leg has no direction and there is no angle
        // to write.
        if (!(first == vertex || second == vertex))
            markAngle(vertex, first, second, angleBetween(vertex, first, second), soFar);
        return nullptr;
    };
    return askPoint(Message::AskOtherAngleEnd, second, {.from = vertex, .preview = shown}).isGiven();
}

// The legs of the angle lead to those ends of the lines that lie farther from where they meet.
bool measureBetween(const ZrGeLineSeg3d& first, MeasuredMarks* marks)
{
    ZrGePoint3d point;
    bool isBehindSheet = false;
    while (const auto curve = pickCurve(Message::AskSecondLine, point, &isBehindSheet)) {
        const auto* const second = dynamic_cast<const ZrGeLineSeg3d*>(curve.get());
        // A null marks says that the first line lies behind the sheet. If the second lies on it,
        // isBehindSheet is false and !marks true: they differ, and the pick is refused.
        if (!second || isBehindSheet != !marks) { // a line of the sheet and one of the model have none
            refuseAnswer(Message::NoAngleThere);
            continue;
        }
        // Lines without ends, so that segments which stop short of each other still meet where
        // they would if drawn on.
        const ZrGeLine3d lines[] = {{first.startPoint(), first.endPoint()},
                                    {second->startPoint(), second->endPoint()}};
        ZrGePoint3d vertex;
        // Tested in this order because a line without length has no direction to compare, and
        // parallel lines have no single point to meet in. Each of these reports still counts as a
        // finished measure, and the command goes on.
        if (lines[0].givenDirection().isZeroLength() || lines[1].givenDirection().isZeroLength()) {
            say(Message::LineHasNoLength);
        } else if (lines[0].isParallelTo(lines[1])) {
            say(Message::LinesAreParallel);
        } else if (!lines[0].intersectWith(lines[1], vertex, zr::ofSolids)) {
            say(Message::LinesPassEachOther);
        } else {
            // With the vertex at (0, 0), a line from (1, 0) to (5, 0) gives (5, 0). If the lines
            // cross within a segment, its longer side chooses which of the angles is told. Of
            // equal sides the end point wins.
            const auto farther = [&](const ZrGeLineSeg3d& line) {
                return LocalPoint::fromWorld(line.startPoint().distanceTo(vertex) >
                                                     line.endPoint().distanceTo(vertex)
                                                 ? line.startPoint()
                                                 : line.endPoint());
            };
            tellAngle(LocalPoint::fromWorld(vertex), farther(first), farther(*second), marks);
        }
        return true;
    }
    return !cancel();
}

bool measureThreePoints(MeasuredMarks& marks)
{
    LocalPoint vertex, first, second;
    // The first question left without a point skips those after it, and cancel() then tells Enter
    // from a cancelled command.
    const bool isGiven = askPoint(Message::AskAngleVertex, vertex).isGiven() &&
                         askPoint(Message::AskAngleEnd, first, {.from = vertex}).isGiven() &&
                         askSecondLeg(vertex, first, second);
    if (isGiven)
        tellAngle(vertex, first, second, &marks);
    return isGiven || !cancel();
}

bool measureAngle(MeasuredMarks& marks)
{
    ZrGePoint3d point;
    bool isBehindSheet = false;
    const auto curve = pickCurve(Message::AskAngleObject, point, &isBehindSheet);
    // Enter instead of an object leads to the three points; after a cancel they are not asked for.
    if (!curve)
        return !cancel() && measureThreePoints(marks);
    MeasuredMarks* const seen = isBehindSheet ? nullptr : &marks;
    if (const auto* const line = dynamic_cast<const ZrGeLineSeg3d*>(curve.get()))
        return measureBetween(*line, seen);
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(curve.get());
    if (!arc || (arc->isClosed() && isBehindSheet)) { // its second point would lie on the sheet
        refuseAnswer(Message::NoAngleThere);
        return true;
    }
    const LocalPoint centre = LocalPoint::fromWorld(arc->center());
    if (!arc->isClosed()) {
        // The sweep of the arc, not the angle between its legs: from 30 to 270 degrees it tells
        // 240, where the legs alone would give 120.
        tellAngle(centre, LocalPoint::fromWorld(arc->startPoint()), LocalPoint::fromWorld(arc->endPoint()),
                  arc->endAng() - arc->startAng(), seen);
        return true;
    }
    LocalPoint second;
    const LocalPoint first = LocalPoint::fromWorld(point);
    if (!askSecondLeg(centre, first, second))
        return !cancel();
    // The marks can be used directly here: a full circle behind the sheet was refused above.
    tellAngle(centre, first, second, &marks);
    return true;
}

// Each name serves as the answer to look for, as the default of the question and as the name in
// the report, so the three cannot drift apart. The first entry is the default at the start.
constexpr struct {
    const wchar_t* option; // also told to who counts measures
    bool (*measure)(MeasuredMarks& marks);
} measures[] = {{L"Distance", measureDistance},
                {L"Radius", measureRadius},
                {L"Angle", measureAngle},
                {L"ARea", measureAreas},
                {L"Volume", measureVolumes}};

// None: there is nothing to see from above.
std::optional<Answer> askQuickly(MeasuredMarks& marks)
{
    if (canMeasureQuickly())
        return measureQuickly(marks);
    say(Message::NotFromAbove);
    return std::nullopt;
}

std::optional<Answer> askMode(MeasuredMarks& marks)
{
    // A cancelled answer is handed back as it is. It matches no option in measureGeometry and so
    // ends the command, while none would bring up the question again.
    const Answer answer = askYesNo(Message::AskQuickAlways, getSysVarInt(L"MEASUREMODE"));
    if (answer.isCancelled())
        return answer;
    // Stored before anything is measured, so the choice holds even if there is nothing to see from
    // above.
    setSysVarInt(L"MEASUREMODE", answer.is(L"Yes"));
    return answer.is(L"Yes") ? askQuickly(marks) : std::nullopt;
}

} // namespace

void measureGeometry()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    MeasuredMarks marks; // of the last measure, until the next question is answered
    const auto* usual = measures;
    std::optional<Answer> answer;
    // When the activity is automatic, the command begins with the question whatever the variable
    // says.
    if (getSysVarInt(L"MEASUREMODE") && !activity().isAutomatic())
        answer = askQuickly(marks);
    for (;;) {
        // Quick measuring may already have brought the next answer, which is then used without
        // asking again.
        if (!answer)
            answer = askWord(Message::AskWhatToMeasure, {.byDefault = usual->option});
        marks.clear();
        marks.show();
        const auto* const measure =
            std::ranges::find_if(measures, [&](const auto& each) { return answer->is(each.option); });
        if (answer->is(L"Quick")) {
            answer = askQuickly(marks);
        } else if (answer->is(L"Mode")) {
            answer = askMode(marks);
        } else if (measure != std::end(measures)) {
            // Set before measuring, so that Enter at the next question offers this measure.
            usual = measure;
            const bool isDone = measure->measure(marks);
            // Cancelled measures are reported too, hence before the return.
            CanvasActionTelemetryReporter::reportMeasure(measure->option, isDone);
            if (!isDone)
                return;
            // Without this the loop would take the old answer for a new one and measure the same
            // again unasked.
            answer.reset();
        } else {
            // Whatever matches no option, such as a cancelled question, ends the command.
            return;
        }
    }
}
