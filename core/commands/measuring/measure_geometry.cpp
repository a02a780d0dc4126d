// MEASUREGEOM: one measure after another. Enter measures the same again.
#include <algorithm>
#include <cmath>

#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/unit_texts.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "measuring/measure.h"
#include "measuring/message_names.h"
#include "selection/ZrEntitySelector.h"
#include "variables/system_variables.h"

namespace
{
// Null: the user has ended, or pressed Enter.
std::unique_ptr<ZrDbEntity> pickOne(unsigned question, EntityPick& pick)
{
    while (ZrEntitySelector().pickEntity(pick, rcCoreMsg(question), {}, 0, 0) == UDStatus::Value)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity); entity)
            return std::unique_ptr<ZrDbEntity>(ZrDbEntity::cast(entity->clone()));
    return nullptr;
}

void measureRadius()
{
    EntityPick pick;
    while (const auto entity = pickOne(Message::AskRoundObject, pick)) {
        const auto* const arc = ZrDbArc::cast(entity.get());
        const auto* const circle = ZrDbCircle::cast(entity.get());
        if (arc || circle) {
            const double radius = arc ? arc->radius() : circle->radius();
            aprintf(rcCoreMsg(Message::RadiusReport), radius, 2 * radius);
            return;
        }
        CZrCoreInput().badinput(rcCoreMsg(Message::NotRound), false);
    }
}

void reportAngle(double angle)
{
    aprintf(rcCoreMsg(Message::AngleReport),
            angleText(angle, {getSysVarInt(L"AUNITS", 0), getSysVarInt(L"AUPREC", 0)}));
}

void reportAngle(const ZrGePoint3d& vertex, const ZrGePoint3d& first, const ZrGePoint3d& second)
{
    reportAngle((first - vertex).angleTo(second - vertex));
}

// Of the legs to the ends that lie farther from where the lines meet.
void measureBetween(const ZrDbLine& first)
{
    EntityPick pick;
    while (const auto entity = pickOne(Message::AskSecondLine, pick)) {
        const auto* const second = ZrDbLine::cast(entity.get());
        if (!second) {
            CZrCoreInput().badinput(rcCoreMsg(Message::NoAngleThere), false);
            continue;
        }
        const ZrGeVector3d ways[] = {first.endPoint() - first.startPoint(),
                                     second->endPoint() - second->startPoint()};
        ZrGePoint3d vertex;
        if (ways[0].isZeroLength() || ways[1].isZeroLength() ||
            !ZrGeLine3d(first.startPoint(), ways[0])
                 .intersectWith(ZrGeLine3d(second->startPoint(), ways[1]), vertex)) {
            aprint(rcCoreMsg(Message::LinesAreParallel));
            return;
        }
        const auto farther = [&](const ZrDbLine& line) {
            return line.startPoint().distanceTo(vertex) > line.endPoint().distanceTo(vertex)
                       ? line.startPoint()
                       : line.endPoint();
        };
        reportAngle(vertex, farther(first), farther(*second));
        return;
    }
}

void measureThreePoints()
{
    ZrGePoint3d vertex, first, second;
    if (askPoint(rcCoreMsg(Message::AskAngleVertex), vertex) == UDStatus::Value &&
        askPoint(rcCoreMsg(Message::AskAngleEnd), first, nullptr, {}, &vertex) == UDStatus::Value &&
        askPoint(rcCoreMsg(Message::AskOtherAngleEnd), second, nullptr, {}, &vertex) == UDStatus::Value)
        reportAngle(vertex, first, second);
}

void measureAngle()
{
    EntityPick pick;
    const auto entity = pickOne(Message::AskAngleObject, pick);
    if (!entity && cancel())
        return;
    if (!entity)
        return measureThreePoints();
    if (const auto* const arc = ZrDbArc::cast(entity.get())) {
        const double sweep = std::fmod(arc->endAngle() - arc->startAngle() + 4 * M_PI, 2 * M_PI);
        reportAngle(sweep);
    } else if (const auto* const circle = ZrDbCircle::cast(entity.get())) {
        ZrGePoint3d centre = circle->center(), second;
        cvwtl(centre.data(), centre.data());
        if (askPoint(rcCoreMsg(Message::AskOtherAngleEnd), second, nullptr, {}, &centre) == UDStatus::Value)
            reportAngle(centre, pick.point, second);
    } else if (const auto* const line = ZrDbLine::cast(entity.get())) {
        measureBetween(*line);
    } else {
        CZrCoreInput().badinput(rcCoreMsg(Message::NoAngleThere), false);
    }
}

void measureVolume()
{
    double height = 0;
    const std::optional<double> area = measureArea();
    if (!area)
        return;
    CZrGetUserInput input(InputControl::NotNegative, nullptr);
    input.prompt(rcCoreMsg(Message::AskHeight));
    if (input.GetDistance(&height) == UDStatus::Value)
        aprintf(rcCoreMsg(Message::VolumeReport), std::abs(*area * height));
}
} // namespace

void measureGeometry()
{
    constexpr struct {
        unsigned name;
        void (*measure)();
    } options[] = {{Message::WordDistance, distcm},
                   {Message::WordRadius, measureRadius},
                   {Message::WordAngle, measureAngle},
                   {Message::WordArea, area},
                   {Message::WordVolume, measureVolume}};
    constexpr int exit = static_cast<int>(std::size(options)) + 1;
    for (int usual = 1;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::MeasureKeywords));
        input.prompt(
            ZrString::format(rcCoreMsg(Message::AskWhatToMeasure), rcCoreMsg(options[usual - 1].name)));
        const int option = input.GetKeyword();
        if (option == exit || (option < 1 && option != UDStatus::Null))
            return;
        usual = option == UDStatus::Null ? usual : option;
        options[usual - 1].measure();
        if (cancel())
            return;
    }
}
