/*
 * Asks the user for the plane of a section, or for the plane or surface that slices solids.
 * askPlane() puts one question whose answer is a first point or a word, and hands over to the
 * function for that way of giving a plane. These work in world coordinates, ask again where an
 * answer settles no plane, and return an empty result when the user gives up, so callers must test
 * what they get.
 */
#include "solidediting/private/cutting_plane.h"

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "requests/typed_sizes.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "viewports/ZrViewport.h"

namespace
{

using Plane = std::optional<ZrGePlane>;

enum class PlaneUse { Slice, Section };

bool tell(FailureText why)
{
    say(why);
    return false;
}

// In the world. With a band from the point before, if there is one. None: anything but a point.
std::optional<ZrGePoint3d> askPlace(unsigned question, const ZrGePoint3d* from = nullptr,
                                    bool enterIsOrigin = false)
{
    LocalPoint point;
    PointWishes wishes{.isNeeded = !enterIsOrigin};
    if (from)
        wishes.from = LocalPoint::fromWorld(*from);
    const Answer answer = askPoint(question, point, wishes);
    // Enter stands for the user's origin; questions without enterIsOrigin mark the point as
    // needed.
    if (answer.isNothing())
        return inWorld(UserPoint());
    return answer.isGiven() ? std::optional(inWorld(point)) : std::nullopt;
}

// Another one than the first; asked until it is.
std::optional<ZrGePoint3d> askOther(unsigned question, const ZrGePoint3d& first, FailureText whenEqual)
{
    auto point = askPlace(question, &first);
    while (point && point->isEqualTo(first)) {
        tell(whenEqual);
        point = askPlace(question, &first);
    }
    return point;
}

Plane byThreePoints(std::optional<ZrGePoint3d> first)
{
    if (!first)
        first = askPlace(Message::AskPlaneFirst);
    const auto second =
        first ? askOther(Message::AskPlaneSecond, *first, Message::PointsCoincide) : std::nullopt;
    while (second) {
        const auto third = askPlace(Message::AskPlaneThird, &*first);
        if (!third)
            return {};
        // The order of the points settles which way the normal looks: (0,0,0), (1,0,0), (0,1,0)
        // give (0,0,1). Points in a line give no normal, and just the third is asked again.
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
    // Turns the user's upright into world coordinates in place, as both points are in the world as
    // well.
    cvutwv(up.data(), up.data());
    while (const auto second = askOther(Message::AskPlaneSecond, first, Message::PointsCoincide)) {
        // From (0,0,0) to (1,0,0) with up (0,0,1) this is (0,-1,0). A second point straight above
        // or below the first gives zero, since any upright plane through one would hold both.
        const ZrGeVector3d normal = (*second - first).crossProduct(up);
        if (!normal.isZeroLength())
            return ZrGePlane(first, normal.normal());
        tell(Message::LineIsUpright);
    }
    return {};
}

Plane byAxis()
{
    const auto origin = askPlace(Message::AskPlanePoint);
    const auto onAxis =
        origin ? askOther(Message::AskAxisPoint, *origin, Message::PointsCoincide) : std::nullopt;
    // askOther() has ruled out equal points, so the difference has a direction.
    return onAxis ? Plane(ZrGePlane(*origin, (*onAxis - *origin).normal())) : std::nullopt;
}

// A number says how high it lies from the user's origin on.
Plane across(unsigned question, const ZrGeVector3d& normal)
{
    // Has to exist before the question, as it takes in a number typed there; given() is read
    // afterwards.
    const NumbersAreSizes heights(NumbersAreSizes::Sign::Counts);
    const auto point = askPlace(question, nullptr, true);
    if (!point)
        return {};
    // Brought to length one, or a typed height would be multiplied: 5 along (0,0,2) would end at
    // 10.
    const ZrGeVector3d up = normal.normal();
    const std::optional<double> height = heights.given();
    return ZrGePlane(height ? inWorld(UserPoint()) + up * *height : *point, up);
}
Plane acrossUsersAxis(unsigned question, const UserVector& axis)
{
    return across(question, inWorld(axis));
}

Plane ofView()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    // The cross product of the view's two axes, both turned into the world, stands perpendicular
    // to the screen.
    return across(
        Message::AskViewPlanePoint,
        viewport->cvdtwv(ZrGeVector3d::kXAxis).crossProduct(viewport->cvdtwv(ZrGeVector3d::kYAxis)));
}

Plane ofObject(PlaneUse use)
{
    EntityPick pick;
    const unsigned question = use == PlaneUse::Slice ? Message::AskSliceObject : Message::AskSectionObject;
    while (askObject(question, pick, {.isChanged = false}).isGiven()) {
        const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
        ZrGePlane plane;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        // Regions and curves may serve, but they must settle their plane: any planarity other than
        // kPlanar is refused and the question comes again.
        const bool mayServe = ZrDbRegion::cast(entity) || ZrDbCurve::cast(entity);
        if (mayServe && entity->getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar)
            return plane;
        tell(Message::NoPlaneOfObject);
    }
    return {};
}

// Null when the user gives up; a surface without a shape is refused and another one asked for.
zr::SharedShape askSurface()
{
    EntityPick pick;
    while (askObject(Message::AskSliceSurface, pick, {.isChanged = false}).isGiven()) {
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
    LocalPoint point;
    const Answer answer = askPoint(isSlice ? Message::AskSlicePlane : Message::AskSectionPlane, point);
    // A point given at once is the first of two for a slice, whose plane then stands upright, but
    // the first of three for a section.
    if (answer.isGiven())
        return {isSlice ? byTwoPoints(inWorld(point)) : byThreePoints(inWorld(point)), nullptr};
    if (answer.isNothing() || answer.is(L"3points"))
        return {byThreePoints({}), nullptr};
    if (answer.is(L"Object"))
        return {ofObject(use), nullptr};
    if (answer.is(L"Zaxis"))
        return {byAxis(), nullptr};
    if (answer.is(L"View"))
        return {ofView(), nullptr};
    if (answer.is(L"XY"))
        return {acrossUsersAxis(Message::AskXYPoint, {0, 0, 1}), nullptr};
    if (answer.is(L"YZ"))
        return {acrossUsersAxis(Message::AskYZPoint, {1, 0, 0}), nullptr};
    if (answer.is(L"ZX"))
        return {acrossUsersAxis(Message::AskZXPoint, {0, 1, 0}), nullptr};
    // Any other answer, a cancel too, ends with neither plane nor surface.
    return {{}, answer.is(L"Surface") ? askSurface() : nullptr};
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
