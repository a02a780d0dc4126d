#include "solidediting/private/face_input.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "requests/typed_places.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/private/kept_size.h"
#include "viewports/ZrViewport.h"

namespace
{
struct Axis {
    ZrGePoint3d point;
    ZrGeVector3d direction;
};

std::optional<Axis> axisFrom(const LocalPoint& first)
{
    LocalPoint second;
    while (askPoint(Message::AskAxisEnd, second, {.from = first, .isNeeded = true}).isGiven()) {
        if (!(second == first)) {
            return Axis{inWorld(first), inWorld(second - first).normal()};
        }
        say(Message::PointsCoincide);
    }
    return {};
}

std::optional<Axis> axisThroughTwoPoints()
{
    LocalPoint first;
    return askPoint(Message::AskAxisStart, first, {.isNeeded = true}).isGiven() ? axisFrom(first)
                                                                                : std::nullopt;
}

template <class Round> std::optional<Axis> axisOfRound(const ZrDbEntity* entity)
{
    const auto* const round = Round::cast(entity);
    return round ? std::optional(Axis{round->center(), round->normal()}) : std::nullopt;
}

std::optional<Axis> axisOf(const ZrDbEntity* entity)
{
    for (const auto& axis :
         {axisOfRound<ZrDbCircle>(entity), axisOfRound<ZrDbArc>(entity), axisOfRound<ZrDbEllipse>(entity)})
        if (axis)
            return axis;
    const ZrDbCurve* const curve = ZrDbCurve::cast(entity);
    ZrGePoint3d start, end;
    const bool hasEnds = curve && curve->getStartPoint(start) == Zorv::eOk &&
                         curve->getEndPoint(end) == Zorv::eOk && !start.isEqualTo(end);
    return hasEnds ? std::optional(Axis{start, (end - start).normal()}) : std::nullopt;
}

std::optional<Axis> axisOfObject()
{
    EntityPick pick;
    while (askObject(Message::AskAxisObject, pick, {.isChanged = false}).isGiven()) {
        const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
        if (const auto axis = axisOf(entity.object()))
            return axis;
        say(Message::NoAxisOfObject);
    }
    return {};
}

// Enter: through the origin of the user's system.
std::optional<Axis> axisAlong(const ZrGeVector3d& direction)
{
    LocalPoint point;
    const Answer answer = askPoint(Message::AskAxisOrigin, point);
    if (answer.isNothing())
        return Axis{inWorld(UserPoint()), direction};
    return answer.isGiven() ? std::optional(Axis{inWorld(point), direction}) : std::nullopt;
}

std::optional<Axis> askAxis()
{
    LocalPoint point;
    const Answer answer = askPoint(Message::AskFaceAxis, point);
    if (answer.isGiven())
        return axisFrom(point);
    if (answer.isNothing() || answer.is(L"2points"))
        return axisThroughTwoPoints();
    if (answer.is(L"Object"))
        return axisOfObject();
    if (answer.is(L"View"))
        return GetCurVP() ? axisAlong(GetCurVP()->cvdtwv(ZrGeVector3d::kZAxis).normal()) : std::nullopt;
    static constexpr std::pair<const wchar_t*, UserVector> axes[] = {
        {L"Xaxis", {1, 0, 0}}, {L"Yaxis", {0, 1, 0}}, {L"Zaxis", {0, 0, 1}}};
    const auto* const chosen = answer.rowIn(axes);
    return chosen ? axisAlong(inWorld(chosen->second)) : std::nullopt;
}

std::optional<double> askTurn()
{
    double angle = 0, reference = 0;
    const Answer answer = askAngle(Message::AskFaceTurn, angle, {.kind = AngleKind::Turn, .isNeeded = true});
    if (!answer.is(L"Reference"))
        return answer.isGiven() ? std::optional(angle) : std::nullopt;
    const bool isGiven =
        askAngle(Message::AskReferenceAngle, reference,
                 {.kind = AngleKind::Direction, .byDefault = angleInPlane(0)})
            .isGiven() &&
        askAngle(Message::AskNewAngle, angle, {.kind = AngleKind::Direction, .isNeeded = true}).isGiven();
    return isGiven ? std::optional(angle - reference) : std::nullopt;
}
} // namespace

std::optional<ZrGeVector3d> askFaceWay()
{
    LocalPoint from, to;
    if (!askPoint(Message::AskMoveFrom, from, {.isNeeded = true}).isGiven())
        return {};
    const Answer answer =
        askPoint(Message::AskMoveTo, to, {.from = from, .height = ClickedHeight::OfFromIfFree});
    if (answer.isNothing()) // the first one was the displacement
        return inWorld(from) - inWorld(UserPoint());
    return answer.isGiven() ? std::optional(inWorld(to) - inWorld(from)) : std::nullopt;
}

std::optional<ZrGeMatrix3d> askFaceTurn()
{
    const auto axis = askAxis();
    if (!axis)
        return {};
    const TurnsRound counted(axis->direction);
    const auto angle = askTurn();
    return angle ? std::optional(ZrGeMatrix3d::rotation(*angle, axis->direction, axis->point)) : std::nullopt;
}

std::optional<FaceTaper> askFaceTaper()
{
    constexpr double least = 1e-6;
    const auto axis = axisThroughTwoPoints();
    double angle = 0;
    while (axis &&
           askAngle(Message::AskFaceAngle, angle, {.kind = AngleKind::Slope, .isNeeded = true}).isGiven()) {
        angle = std::remainder(angle, 2 * M_PI); // 350 degrees are -10
        if (std::fabs(angle) > least && std::fabs(angle) < M_PI / 2 - least)
            return FaceTaper{axis->point, axis->direction, angle};
        say(Message::NoSuchTaper);
    }
    return {};
}

bool askFaceOffset(const zr::Shape& solid, double& distance)
{
    constexpr double least = 1e-6;
    const ZrGeVector3d size = solid.box().maxPoint() - solid.box().minPoint();
    const double farthest = std::max({size.x, size.y, size.z}) / 2;
    while (askSizeAnew(Message::AskOffset, distance, Sign::Any)) {
        if (distance >= least - farthest)
            return true;
        say(Message::OffsetTooFar, -farthest);
    }
    return false;
}
