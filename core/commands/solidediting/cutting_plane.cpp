#include "solidediting/private/cutting_plane.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "viewports/ZrViewport.h"

namespace
{

using Plane = std::optional<ZrGePlane>;

enum class PlaneUse { Slice, Section };
enum Method { Object = 1, ZAxis, View, XY, YZ, ZX, ThreePoints, Surface };

bool tell(unsigned message)
{
    aprint(rcCoreMsg(message));
    return false;
}

// In the world. With a band from the point before, if there is one. None: anything but a point.
std::optional<ZrGePoint3d> askPoint(unsigned question, const ZrGePoint3d* from = nullptr,
                                    bool enterIsOrigin = false)
{
    constexpr unsigned inSpace = InputControl::ThreeDimensionalPoint;
    CZrGetUserInput input(enterIsOrigin ? inSpace | InputControl::AllowNull : inSpace, nullptr);
    input.prompt(rcCoreMsg(question));
    ZrGePoint3d point;
    if (from)
        setLastInputPoint(inLocal(*from));
    const int status = from ? input.GetPointApplyOrtho(point.data()) : input.GetPoint(point.data());
    if (enterIsOrigin && status == UDStatus::Null) {
        cvutw(ZrGePoint3d().data(), point.data());
        return point;
    }
    return status == UDStatus::Value ? std::optional(inWorld(point)) : std::nullopt;
}

// Another one than the first; asked until it is.
std::optional<ZrGePoint3d> askOther(unsigned question, const ZrGePoint3d& first, unsigned whenEqual)
{
    auto point = askPoint(question, &first);
    while (point && point->isEqualTo(first)) {
        tell(whenEqual);
        point = askPoint(question, &first);
    }
    return point;
}

Plane byThreePoints(std::optional<ZrGePoint3d> first)
{
    if (!first)
        first = askPoint(Message::AskPlaneFirst);
    const auto second =
        first ? askOther(Message::AskPlaneSecond, *first, Message::PointsCoincide) : std::nullopt;
    while (second) {
        const auto third = askPoint(Message::AskPlaneThird, &*first);
        if (!third)
            return {};
        const ZrGeVector3d normal = (*second - *first).crossProduct(*third - *first);
        if (!normal.isZeroLength())
            return ZrGePlane(*first, normal.normal());
        tell(Message::PointsInLine);
    }
    return {};
}

// Through both points, upright on the user's plane.
Plane byTwoPoints(const ZrGePoint3d& first)
{
    ZrGeVector3d up = ZrGeVector3d::kZAxis;
    cvutwv(up.data(), up.data());
    while (const auto second = askOther(Message::AskPlaneSecond, first, Message::PointsCoincide)) {
        const ZrGeVector3d normal = (*second - first).crossProduct(up);
        if (!normal.isZeroLength())
            return ZrGePlane(first, normal.normal());
        tell(Message::LineIsUpright);
    }
    return {};
}

Plane byAxis()
{
    const auto origin = askPoint(Message::AskPlanePoint);
    const auto onAxis =
        origin ? askOther(Message::AskAxisPoint, *origin, Message::PointsCoincide) : std::nullopt;
    return onAxis ? Plane(ZrGePlane(*origin, (*onAxis - *origin).normal())) : std::nullopt;
}

Plane across(unsigned question, const ZrGeVector3d& normal)
{
    const auto point = askPoint(question, nullptr, true);
    return point ? Plane(ZrGePlane(*point, normal.normal())) : std::nullopt;
}
Plane acrossUsersAxis(unsigned question, ZrGeVector3d axis)
{
    cvutwv(axis.data(), axis.data());
    return across(question, axis);
}

Plane ofView()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    return across(
        Message::AskViewPlanePoint,
        viewport->cvdtwv(ZrGeVector3d::kXAxis).crossProduct(viewport->cvdtwv(ZrGeVector3d::kYAxis)));
}

Plane ofObject(PlaneUse use)
{
    EntityPick pick;
    const unsigned question = use == PlaneUse::Slice ? Message::AskSliceObject : Message::AskSectionObject;
    while (ZrEntitySelector().pickEntity(pick, rcCoreMsg(question)) == UDStatus::Value) {
        const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
        ZrGePlane plane;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        const bool mayServe = ZrDbRegion::cast(entity) || ZrDbCurve::cast(entity);
        if (mayServe && entity->getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar)
            return plane;
        tell(Message::NoPlaneOfObject);
    }
    return {};
}

zr::SharedShape askSurface()
{
    EntityPick pick;
    while (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskSliceSurface)) == UDStatus::Value) {
        const ZrDbObjectPointer<ZrDbSurface> surface(pick.entry.entity);
        if (surface && !surface->isNull())
            return surface->shape();
        tell(Message::NoSliceSurface);
    }
    return nullptr;
}

Cutter askPlane(PlaneUse use)
{
    const bool isSlice = use == PlaneUse::Slice;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords |
                              InputControl::ThreeDimensionalPoint,
                          rcCoreMsg(isSlice ? Message::SliceKeywords : Message::PlaneKeywords));
    input.prompt(rcCoreMsg(isSlice ? Message::AskSlicePlane : Message::AskSectionPlane));
    ZrGePoint3d point;
    switch (input.GetPoint(point.data())) {
    case UDStatus::Value:
        return {isSlice ? byTwoPoints(inWorld(point)) : byThreePoints(inWorld(point)), nullptr};
    case UDStatus::Null:
    case ThreePoints: return {byThreePoints({}), nullptr};
    case Object: return {ofObject(use), nullptr};
    case ZAxis: return {byAxis(), nullptr};
    case View: return {ofView(), nullptr};
    case XY: return {acrossUsersAxis(Message::AskXYPoint, ZrGeVector3d::kZAxis), nullptr};
    case YZ: return {acrossUsersAxis(Message::AskYZPoint, ZrGeVector3d::kXAxis), nullptr};
    case ZX: return {acrossUsersAxis(Message::AskZXPoint, ZrGeVector3d::kYAxis), nullptr};
    case Surface: return {{}, askSurface()};
    default: return {};
    }
}

} // namespace

Plane askSectionPlane()
{
    return askPlane(PlaneUse::Section).plane;
}

Cutter askSliceCutter()
{
    return askPlane(PlaneUse::Slice);
}
