// MEASUREGEOM: one measure after another. Enter measures the same again.
#include <algorithm>
#include <cmath>

#include "application/messages.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "dragging/line_jig.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "measuring/measure.h"
#include "measuring/measured_objects.h"
#include "measuring/MeasuredMarks.h"
#include "measuring/message_names.h"
#include "measuring/quick_measure.h"
#include "reporting/command_telemetry.h"
#include "variables/system_variables.h"

namespace
{

ZrGePoint3d inLocalPlane(ZrGePoint3d world)
{
    cvwtl(world.data(), world.data());
    return world;
}

bool measureRadius(MeasuredMarks& marks)
{
    ZrGePoint3d point;
    while (const auto curve = pickCurve(Message::AskRoundObject, point)) {
        if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(curve.get())) {
            aprintf(rcCoreMsg(Message::RadiusReport), arc->radius(), 2 * arc->radius());
            marks.addLength(inLocalPlane(arc->center()), inLocalPlane(point));
            marks.show();
            return true;
        }
        refuseAnswer(Message::NotRound);
    }
    return !cancel();
}

// The legs, and the value in the middle between them. Local points.
void tellAngle(const ZrGePoint3d& vertex, const ZrGePoint3d& first, const ZrGePoint3d& second, double angle,
               MeasuredMarks& marks)
{
    aprintf(rcCoreMsg(Message::AngleReport), angleText(angle));
    marks.addLine({first, vertex, second});
    const ZrGeVector3d between = (first - vertex).normal() + (second - vertex).normal();
    const double size = std::min(first.distanceTo(vertex), second.distanceTo(vertex)) / 2;
    marks.addLabel(vertex + between.normal() * size, angleText(angle));
    marks.show();
}

void tellAngle(const ZrGePoint3d& vertex, const ZrGePoint3d& first, const ZrGePoint3d& second,
               MeasuredMarks& marks)
{
    if (first.isEqualTo(vertex) || second.isEqualTo(vertex))
        aprint(rcCoreMsg(Message::LegHasNoLength));
    else
        tellAngle(vertex, first, second, (first - vertex).angleTo(second - vertex), marks);
}

// The legs of the angle lead to those ends of the lines that lie farther from where they meet.
bool measureBetween(const ZrGeLineSeg3d& first, MeasuredMarks& marks)
{
    ZrGePoint3d point;
    while (const auto curve = pickCurve(Message::AskSecondLine, point)) {
        const auto* const second = dynamic_cast<const ZrGeLineSeg3d*>(curve.get());
        if (!second) {
            refuseAnswer(Message::NoAngleThere);
            continue;
        }
        const ZrGeLine3d lines[] = {{first.startPoint(), first.endPoint()},
                                    {second->startPoint(), second->endPoint()}};
        ZrGePoint3d vertex;
        if (lines[0].givenDirection().isZeroLength() || lines[1].givenDirection().isZeroLength()) {
            aprint(rcCoreMsg(Message::LineHasNoLength));
        } else if (lines[0].isParallelTo(lines[1])) {
            aprint(rcCoreMsg(Message::LinesAreParallel));
        } else if (!lines[0].intersectWith(lines[1], vertex)) {
            aprint(rcCoreMsg(Message::LinesPassEachOther));
        } else {
            const auto farther = [&](const ZrGeLineSeg3d& line) {
                return inLocalPlane(line.startPoint().distanceTo(vertex) > line.endPoint().distanceTo(vertex)
                                        ? line.startPoint()
                                        : line.endPoint());
            };
            tellAngle(inLocalPlane(vertex), farther(first), farther(*second), marks);
        }
        return true;
    }
    return !cancel();
}

bool measureThreePoints(MeasuredMarks& marks)
{
    ZrGePoint3d vertex, first, second;
    const bool isGiven =
        askPoint(rcCoreMsg(Message::AskAngleVertex), vertex) == UDStatus::Value &&
        askPoint(rcCoreMsg(Message::AskAngleEnd), first, nullptr, {}, &vertex) == UDStatus::Value &&
        askPoint(rcCoreMsg(Message::AskOtherAngleEnd), second, nullptr, {}, &vertex) == UDStatus::Value;
    if (isGiven)
        tellAngle(vertex, first, second, marks);
    return isGiven || !cancel();
}

bool measureAngle(MeasuredMarks& marks)
{
    ZrGePoint3d point;
    const auto curve = pickCurve(Message::AskAngleObject, point);
    if (!curve)
        return !cancel() && measureThreePoints(marks);
    if (const auto* const line = dynamic_cast<const ZrGeLineSeg3d*>(curve.get()))
        return measureBetween(*line, marks);
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(curve.get());
    if (!arc) {
        refuseAnswer(Message::NoAngleThere);
        return true;
    }
    const ZrGePoint3d centre = inLocalPlane(arc->center());
    if (!arc->isClosed()) {
        tellAngle(centre, inLocalPlane(arc->startPoint()), inLocalPlane(arc->endPoint()),
                  arc->endAng() - arc->startAng(), marks);
        return true;
    }
    ZrGePoint3d second;
    if (askPoint(rcCoreMsg(Message::AskOtherAngleEnd), second, nullptr, {}, &centre) != UDStatus::Value)
        return !cancel();
    tellAngle(centre, inLocalPlane(point), second, marks);
    return true;
}

enum Option { Distance = 1, Radius, Angle, Area, Volume, Quick, Mode, Exit };

constexpr struct {
    unsigned name;
    bool (*measure)(MeasuredMarks& marks);
    const wchar_t* told; // to who counts measures
} measures[] = {{Message::WordDistance, measureDistance, L"Distance"},
                {Message::WordRadius, measureRadius, L"Radius"},
                {Message::WordAngle, measureAngle, L"Angle"},
                {Message::WordArea, measureAreas, L"Area"},
                {Message::WordVolume, measureVolumes, L"Volume"}};

int askOption(int usual)
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::MeasureKeywords));
    input.prompt(ZrString::format(rcCoreMsg(Message::AskWhatToMeasure), rcCoreMsg(measures[usual - 1].name)));
    const int option = input.GetKeyword();
    return option == UDStatus::Null ? usual : option;
}

int quickOption(MeasuredMarks& marks)
{
    if (!canMeasureQuickly()) {
        aprint(rcCoreMsg(Message::NotFromAbove));
        return 0;
    }
    const int option = measureQuickly(marks);
    return option == UDStatus::Null ? Exit : option;
}

int askMode(MeasuredMarks& marks)
{
    const bool isQuick = yorn1(rcCoreMsg(Message::AskQuickAlways), getSysVarInt(L"MEASUREMODE", 0));
    if (cancel())
        return UDStatus::Cancelled;
    setSysVarInt(L"MEASUREMODE", isQuick);
    return isQuick ? quickOption(marks) : 0;
}

} // namespace

void measureGeometry()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    MeasuredMarks marks; // of the last measure, until the next question is answered
    int usual = Distance;
    int option = getSysVarInt(L"MEASUREMODE", 0) && !LineJig::isScriptOrLispActive() ? int{Quick} : 0;
    for (;;) {
        if (option == 0)
            option = askOption(usual);
        marks.clear();
        marks.show();
        if (option == Quick) {
            option = quickOption(marks);
        } else if (option == Mode) {
            option = askMode(marks);
        } else if (option >= Distance && option <= Volume) {
            usual = option;
            const bool isDone = measures[option - 1].measure(marks);
            CanvasActionTelemetryReporter::reportMeasure(measures[option - 1].told, isDone);
            if (!isDone)
                return;
            option = 0;
        } else {
            return;
        }
    }
}
