/*
 * Asks for points and distances with an optional preview, computes arcs in the plane of the
 * drawing and adds finished entities to it. askPoint and askDistance write into the caller's
 * variable, and the preview's maker reads the same variable. A PlaneArc runs counterclockwise from
 * start to end, so arcs going the other way have their ends swapped. Its angles say nothing about
 * the drawing direction, which callers must keep themselves.
 */
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/ZrDbEntity.h"
#include "dragging/entity_drag.h"
#include "drawing/eacq.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/ZrEdJig.h"
#include "regeneration/append.h"

ZrGeVector3d planeNormal()
{
    return inWorld(ZrGeVector3d::kZAxis);
}

namespace
{
// Enter is accepted every time and comes back as Null, which the caller has to handle.
unsigned controlOf(const wchar_t* keywords)
{
    return InputControl::AllowNull | (keywords ? InputControl::MatchKeywords : 0);
}

int ask(const ZrString& question, const std::function<int()>& read, const CurveMaker& make)
{
    prompt(question);
    const int status = make ? askWithPreview(read, make) : read();
    // Callers then need to test only for Value; keyword numbers and Null pass through.
    return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
}
} // namespace

int askPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords, const CurveMaker& make,
             const ZrGePoint3d* from)
{
    if (from)
        setLastInputPoint(*from);
    const auto read = [&] {
        CZrGetUserInput input(static_cast<int>(controlOf(keywords) | InputControl::ThreeDimensionalPoint),
                              keywords);
        // Ortho needs a point to align with, so it applies only when from is given.
        return from ? input.GetPointApplyOrtho(point.data()) : input.GetPoint(point.data());
    };
    return ask(question, read, make);
}

int askDistance(const ZrString& question, double& distance, const wchar_t* keywords, const CurveMaker& make,
                const ZrGePoint3d& from, Signed mayBeNegative)
{
    // Set in every call, unlike in askPoint: a distance shown by a point is counted from here.
    // Zero is refused below, negative numbers only without Signed::Yes.
    setLastInputPoint(from);
    const unsigned sign = mayBeNegative == Signed::Yes ? 0 : InputControl::NotNegative;
    const auto read = [&] {
        CZrGetUserInput input(static_cast<int>(controlOf(keywords) | InputControl::FromLastPoint |
                                               InputControl::NotZero | sign),
                              keywords);
        return input.GetDistance(&distance);
    };
    return ask(question, read, make);
}

// Takes the entity over even when adding fails. Null gives false, so a maker's result can be
// passed in unchecked.
bool addToDrawing(std::unique_ptr<ZrDbEntity> entity)
{
    if (!entity)
        return false;
    setEntityDefaultProps(entity.get());
    return apndrZrDbEntity(entity.release()) == Zorv::eOk;
}

double angleInPlane(double angle)
{
    ZrGeVector3d direction(std::cos(angle), std::sin(angle), 0);
    cvutlv(direction.data(), direction.data());
    return angleOf(direction);
}

// Within -pi to pi, ignoring z; a vector of length 0 gives 0.
double angleOf(const ZrGeVector3d& direction)
{
    return std::atan2(direction.y, direction.x);
}

std::optional<PlaneArc> arcThrough(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c)
{
    constexpr double inLine = 1e-12;
    const ZrGeVector3d ab = b - a, ac = c - a;
    // Positive if a, b, c turn counterclockwise. For (1, 0), (0, 1), (-1, 0) it is 4, and the step
    // from a to the centre becomes (-1, 0): centre (0, 0), radius 1.
    const double area = 2 * (ab.x * ac.y - ab.y * ac.x);
    const double bb = ab.x * ab.x + ab.y * ab.y, cc = ac.x * ac.x + ac.y * ac.y;
    // Measured against the lengths, so the test works at any scale; it also catches equal points.
    if (std::abs(area) <= inLine * std::sqrt(bb * cc))
        return {};
    const ZrGeVector3d toCentre((ac.y * bb - ab.y * cc) / area, (ab.x * cc - ac.x * bb) / area, 0);
    PlaneArc arc{a + toCentre, std::hypot(toCentre.x, toCentre.y)};
    arc.start = angleOf((area > 0 ? a : c) - arc.centre);
    arc.end = angleOf((area > 0 ? c : a) - arc.centre);
    return arc;
}

std::optional<PlaneArc> arcAlong(const ZrGePoint3d& from, double direction, const ZrGePoint3d& to)
{
    const ZrGeVector3d chord = to - from;
    // The angle between tangent and chord is half the sweep. From (0, 0) in direction 0 to (1, 1)
    // it is pi/4, so the radius is 1 and the centre (0, 1).
    const double half = angleOf(chord) - direction;
    const double length = std::hypot(chord.x, chord.y);
    // Straight ahead or straight back there is no arc.
    if (length == 0 || std::abs(std::sin(half)) < 1e-10)
        return {};
    const double radius = length / (2 * std::sin(half)); // below 0: clockwise
    const double across = direction + std::numbers::pi / 2;
    PlaneArc arc{from + ZrGeVector3d(std::cos(across), std::sin(across), 0) * radius, std::abs(radius)};
    arc.start = angleOf((radius > 0 ? from : to) - arc.centre);
    arc.end = angleOf((radius > 0 ? to : from) - arc.centre);
    return arc;
}
