// POINT and CIRCLE.
#include <cmath>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_print.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPoint.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/private/tangent_circles.h"
#include "geometry/classic_vectors.h"
#include "hatch/hatch_band.h"
#include "input/temporary_variable.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "snapping/DizuDive.h"
#include "variables/system_variables.h"

namespace
{
enum class CircleLook { Outline, Filled };

std::unique_ptr<ZrDbEntity> circle(const LocalPoint& centre, double radius)
{
    // Also refuses NaN and infinity. Null is the sign for "no such circle" that untilPossible and
    // the drawing functions go by.
    if (!(radius > 0) || !std::isfinite(radius))
        return nullptr;
    auto made = std::make_unique<ZrDbCircle>(inWorld(centre), planeNormal(), radius);
    made->setThickness(activeHeader()->thickness());
    return made;
}

// While it is dragged; null, an outline alone, where nothing can fill it.
std::unique_ptr<ZrDbEntity> shown(std::unique_ptr<ZrDbEntity> circle, CircleLook look)
{
    ZrDbHatch* filled = nullptr;
    if (look == CircleLook::Filled && circle)
        zrediMakeHatchWithCircle(ZrDbCircle::cast(circle.get()), filled);
    // The hatch that was made belongs to the caller from here on, and the outline is deleted with
    // the parameter. If no hatch came out, the outline itself is handed on, or null if there was
    // none.
    return filled ? std::unique_ptr<ZrDbEntity>(filled) : std::move(circle);
}

// The last point may lie on a curve that the circle shall touch.
void touchCurve(const LocalPoint& centre, double& radius)
{
    // To be called right after the answer, as it asks what the last point was left open on. The
    // radius to a place where the circle touches a curve meets the curve squarely, hence the
    // perpendicular. Without a curve or such a place the radius stays as it was given.
    OpenEnd end = OpenEnd::ofLastPoint(inWorld(osnpoint.point));
    end.snapMode = SnapMode::Perpendicular;
    const auto place = !end.curve ? std::nullopt : end.placeFrom(inWorld(centre));
    if (!place)
        return;
    const LocalVector way = LocalPoint::fromWorld(*place) - centre;
    // Measured in the plane, whatever the height of the place: (3,4) off the centre gives 5.
    radius = std::hypot(way.x, way.y);
}

// The radius, or with the option twice of it. False: nothing was given.
bool askRadius(const LocalPoint& centre, double& radius, CircleLook look)
{
    const double last = getSysVarReal(L"CIRCLERAD");
    // One question for both sizes: `share` is how much of the asked length is the radius, 1 or
    // 0.5. CIRCLERAD holds a radius, so a last value of 5 is offered as 10 when the diameter is
    // asked. With none stored there is no default.
    const auto ask = [&](unsigned question, double share, const LengthSpan& span) {
        return askDistance(question, radius,
                           {.byDefault = last > 0 ? std::optional(last / share) : std::nullopt,
                            .notZero = true,
                            .notNegative = true,
                            .from = centre,
                            .preview = [&, share] { return shown(circle(centre, radius * share), look); },
                            .span = span,
                            .lies = LengthLies::InPlane});
    };
    {
        // The block ends this before the diameter is asked, so that length is not taken from a
        // touched curve.
        const OpenEndsAllowed allowed(TangentToLineMayWait);
        const Answer answer = ask(Message::AskRadius, 1, {});
        if (answer.isGiven())
            touchCurve(centre, radius);
        if (!answer.is(L"Diameter"))
            return answer.isGiven();
    }
    // The diameter is shown as a line centred on the centre, and not as one from the centre to the
    // cursor: half the way to the point on either side.
    const auto across = [&](const ZrGePoint3d& point) {
        const ZrGeVector3d half = (point - inWorld(centre)) / 2;
        return ShownLength{inWorld(centre) - half, inWorld(centre) + half};
    };
    const Answer answer = ask(Message::AskDiameter, 0.5, across);
    // Until here `radius` holds the diameter. It is halved without an answer too, but the caller
    // drops it then.
    radius /= 2;
    return answer.isGiven();
}

std::unique_ptr<ZrDbEntity> between(const LocalPoint& a, const LocalPoint& b)
{
    // The height of b is left out, so the circle stays at that of a. From (0,0) to (6,8) half is
    // (3,4): centre (3,4), radius 5.
    const LocalVector half(LocalVector(b.x - a.x, b.y - a.y, 0) / 2);
    return circle(a + half, half.length());
}

std::unique_ptr<ZrDbEntity> through(const LocalPoint& a, const LocalPoint& b, const LocalPoint& c)
{
    const auto arc = arcThrough(a, b, c);
    return arc ? circle(arc->centre, arc->radius) : nullptr;
}

// `ask` puts the last question; false: the user has ended. It comes again until there is such a circle.
template <class Ask, class Make> std::unique_ptr<ZrDbEntity> untilPossible(const Ask& ask, const Make& make)
{
    while (ask()) {
        std::unique_ptr<ZrDbEntity> made = make();
        // A failed try leads to the next question as long as refuseAndAskAgain says so; otherwise
        // null is returned, just as when the user ends.
        if (made || !refuseAndAskAgain(Message::NoSuchCircle))
            return made;
    }
    return nullptr;
}

// A point on the circle, or a curve that it shall touch.
bool askEnd(unsigned question, OpenEnd& end, const std::optional<LocalPoint>& from = {})
{
    const OpenEndsAllowed allowed(TangentToLineMayWait);
    LocalPoint point;
    // The first point, which has none to start from, lays the plane; later ones are asked from the
    // point before.
    const Answer answer = askPoint(question, point, {.from = from, .layPlane = !from, .isElsewhere = true});
    // Read while the last point is still this one. Without an answer `end` is left untouched.
    if (answer.isGiven())
        end = OpenEnd::ofLastPoint(inWorld(point));
    return answer.isGiven();
}

LocalPoint localPlace(const OpenEnd& end)
{
    return LocalPoint::fromWorld(end.pick);
}

std::unique_ptr<ZrDbEntity> inPlaneOf(const OpenEnd& end, const std::optional<PlaneCircle>& found)
{
    // The circle was found in the plane, without a height; it takes that of the given end.
    return found ? circle({found->centre.x, found->centre.y, localPlace(end).z}, found->radius) : nullptr;
}

// A diameter meets squarely what the circle touches at its ends. Two straight curves leave it open.
std::unique_ptr<ZrDbEntity> acrossFrom(OpenEnd from, OpenEnd to)
{
    // An end that nothing can touch counts as straight too, so two of them give no circle.
    const auto isStraight = [](const OpenEnd& end) {
        const auto touched = Touched::by(end);
        return !touched || touched->kind == Touched::Line || touched->kind == Touched::CentreLine;
    };
    if (isStraight(from) && isStraight(to))
        return nullptr;
    // Both are copies, so the caller's ends keep their own modes for the next try.
    from.snapMode = to.snapMode = SnapMode::Perpendicular;
    const auto ends = lineBetween(from, to);
    if (!ends)
        return nullptr;
    return between(LocalPoint::fromWorld(ends->from), LocalPoint::fromWorld(ends->to));
}

std::unique_ptr<ZrDbEntity> circleByTwoPoints(CircleLook look)
{
    OpenEnd first;
    if (!askEnd(Message::FirstEndOfDiameter, first))
        return nullptr;
    const LocalPoint a = localPlace(first);
    LocalPoint b = a;
    const OpenEndsAllowed allowed(TangentToLineMayWait);
    // With a curve at the first end the circle is not known from a and b alone, so nothing is
    // previewed. With a plain point the preview runs from a to the cursor, and acrossFrom decides
    // after the answer.
    const CurveMaker seen =
        !first.curve ? CurveMaker([&] { return shown(between(a, b), look); }) : CurveMaker();
    return untilPossible(
        [&] {
            return askPoint(Message::SecondEndOfDiameter, b,
                            {.from = a, .preview = seen, .leavesPlane = false})
                .isGiven();
        },
        [&] { return acrossFrom(first, OpenEnd::ofLastPoint(inWorld(b))); });
}

std::unique_ptr<ZrDbEntity> touchingAll(const OpenEnd (&ends)[3])
{
    // The picks enter as well, by way of Touched: of several circles that touch all three, they
    // are what tells which is meant.
    std::optional<Touched> touched[3];
    for (int i = 0; i < 3; ++i)
        if (touched[i] = Touched::by(ends[i]); !touched[i])
            return nullptr;
    return inPlaneOf(ends[0], circleTouching(*touched[0], *touched[1], *touched[2]));
}

std::unique_ptr<ZrDbEntity> circleByThreePoints(CircleLook look)
{
    OpenEnd ends[3];
    if (!askEnd(Message::FirstPointOnCircle, ends[0]))
        return nullptr;
    const LocalPoint a = localPlace(ends[0]);
    if (!askEnd(Message::SecondPointOnCircle, ends[1], a))
        return nullptr;
    const LocalPoint b = localPlace(ends[1]);
    LocalPoint c = b;
    // Known before the third question and settles the preview: three plain points can be shown at
    // once, curves are left until the answer.
    const bool isOpen = ends[0].curve || ends[1].curve;
    const CurveMaker seen = isOpen ? CurveMaker() : CurveMaker([&] { return shown(through(a, b, c), look); });
    const OpenEndsAllowed allowed(TangentToLineMayWait);
    return untilPossible(
        [&] {
            return askPoint(Message::ThirdPointOnCircle, c,
                            {.from = b, .preview = seen, .leavesPlane = false})
                .isGiven();
        },
        [&] {
            // Set anew at each try, as the loop may ask for the third point again.
            ends[2] = OpenEnd::ofLastPoint(inWorld(c));
            // One curve among the three is enough to need touchingAll; the third may be the first
            // to bring one. Plain points go straight to arcThrough.
            return isOpen || ends[2].curve ? touchingAll(ends) : through(a, b, c);
        });
}

// Whatever is picked or typed is touched, also where the user's own snaps are others.
bool askTouched(unsigned message, OpenEnd& end)
{
    // Both last for the whole loop, so they hold for repeated questions as well.
    const TemporaryVariable tangents(L"OSMODE", SnapMode::Tangent), typedToo(L"OSNAPCOORD", 0);
    for (;;) {
        if (!askEnd(message, end))
            return false;
        // True therefore means that `end` has a curve. A point on none is refused and the same
        // question comes again.
        if (end.curve)
            return true;
        refuseAnswer(Message::NothingToTouch);
    }
}

std::unique_ptr<ZrDbEntity> askCircle(CircleLook look)
{
    LocalPoint centre;
    // The options replace the centre by other ways to give a circle. Whichever is taken, the
    // result is a ZrDbCircle or null; `look` changes nothing but the previews.
    const Answer answer = askPoint(Message::AskCentre, centre, {.layPlane = true});
    if (answer.is(L"2P"))
        return circleByTwoPoints(look);
    if (answer.is(L"3P"))
        return circleByThreePoints(look);
    if (answer.is(L"Ttr"))
        return askTouchingCircle(getSysVarReal(L"CIRCLERAD"));
    double radius = 0;
    return answer.isGiven() && askRadius(centre, radius, look) ? circle(centre, radius) : nullptr;
}
} // namespace

std::unique_ptr<ZrDbEntity> askTouchingCircle(double usualRadius)
{
    OpenEnd first, second;
    if (!askTouched(Message::FirstTouched, first) || !askTouched(Message::SecondTouched, second))
        return nullptr;
    double radius = usualRadius;
    const auto askRadius = [&] {
        return askDistance(Message::AskTouchingRadius, radius,
                           {.byDefault = usualRadius > 0 ? std::optional(usualRadius) : std::nullopt,
                            .notZero = true,
                            .notNegative = true})
            .isGiven();
    };
    // Worked out once, since just the radius is asked again. It may be too small to reach both
    // curves, and then another is asked for.
    const auto a = Touched::by(first), b = Touched::by(second);
    return untilPossible(askRadius,
                         [&] { return a && b ? inPlaneOf(first, circleTouching(*a, *b, radius)) : nullptr; });
}

std::unique_ptr<ZrDbPoint> pointAt(const ZrGePoint3d& place)
{
    auto made = std::make_unique<ZrDbPoint>(place);
    made->setNormal(planeNormal());
    made->setThickness(activeHeader()->thickness());
    made->setMarkAngle(fixangle(-angleInPlane(0)));
    return made;
}

void drawPoints()
{
    if (muttering())
        say(Message::PointSettings, getSysVarInt(L"PDMODE"), getSysVarReal(L"PDSIZE"));
    LocalPoint point;
    if (askPoint(Message::AskPoint, point, {.layPlane = true}).isGiven())
        addToDrawing(pointAt(inWorld(point)));
}

void drawCircle()
{
    std::unique_ptr<ZrDbEntity> made = askCircle(CircleLook::Outline);
    if (!made)
        return;
    // The cast holds because askCircle returns outlines alone, also after filled previews. The
    // radius is read before the circle is given away, and becomes the default of the next one.
    setSysVarReal(L"CIRCLERAD", static_cast<ZrDbCircle*>(made.get())->radius());
    addToDrawing(std::move(made));
    tellCommandDone(ZrTelemetryCommandEvent::Draw, L"CIRCLE", documentInput()->lastPointSource);
}

ZrDbObjectId drawHatchedCircle()
{
    // The outline is just the pattern for the hatch: it is not added here and is deleted on
    // return. If the user ends, the id stays null.
    const std::unique_ptr<ZrDbEntity> outline = askCircle(CircleLook::Filled);
    ZrDbObjectId hatch;
    if (outline)
        zrediMakeHatchWithCircle(ZrDbCircle::cast(outline.get()), hatch);
    return hatch;
}
