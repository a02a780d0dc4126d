/*
 * Lets the user draw an outline step by step and works out its length, its area and the points to
 * show it by. askPath adds to the DrawnPath until it ends or is cancelled; the other functions
 * only read it. They can be called between two questions as well, and lengthOf and outlineOf take
 * a next point that isn't part of the path yet. enclosedBy measures a flat sloping outline of
 * straight lines in its own plane and anything else as a polyline.
 */
#include "measuring/measured_path.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/ZrDbPolyline.h"
#include "drawing/DrawnPath.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/curves3d.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "geometry/samples.h"
#include "input/ZrEdCompletable.h"
#include "measuring/message_names.h"
#include "questions/questions.h"

namespace
{

struct Segment {
    double length = 0, area = 0; // the area between it and its chord, to its left above 0
};

// The bulge is the tangent of a quarter of the arc's angle, negative if it turns clockwise. Bulge
// 1 over a chord of 2 gives a sweep of pi, a radius of 1, a length of pi and an area of pi / 2.
Segment segment(const LocalPoint& from, const LocalPoint& to, double bulge)
{
    const double chord = from.distanceTo(to);
    if (bulge == 0)
        return {chord, 0};
    const double sweep = 4 * std::atan(std::fabs(bulge)), radius = chord / 2 / std::sin(sweep / 2),
                 area = radius * radius * (sweep - std::sin(sweep)) / 2;
    return {std::fabs(radius * sweep), bulge > 0 ? area : -area};
}

} // namespace

double lengthOf(const DrawnPath& path, const LocalPoint* next)
{
    const std::vector<DrawnPath::Vertex>& vertices = path.vertices();
    double length = next ? path.last().distanceTo(*next) : 0;
    // A bulge is kept with the vertex where its segment begins, so the closing segment takes that
    // of the last one. The way to next counts as straight.
    for (std::size_t i = 1; i < vertices.size(); ++i)
        length += segment(vertices[i - 1].point, vertices[i].point, vertices[i - 1].bulge).length;
    if (path.isClosed())
        length += segment(path.last(), path.first(), vertices.back().bulge).length;
    return length;
}

// None if a segment is an arc or the corners lie in no common plane; enclosedBy then goes on with
// the polyline.
static std::optional<EnclosedByPath> inSlopingPlane(const DrawnPath& path)
{
    std::vector<ZrGePoint3d> corners; // distances are the same in the user's system
    for (const DrawnPath::Vertex& vertex : path.vertices()) {
        if (vertex.bulge != 0)
            return {};
        corners.emplace_back(vertex.point.x, vertex.point.y, vertex.point.z);
    }
    corners.push_back(corners.front());
    const ZrGePolyline3d outline(corners);
    constexpr double typed = 1e-5; // of its length: corners of a roof are rounded in lists
    ZrGeTol rounded;
    // An outline 100 long may stray 0.001 from its plane. The usual tolerance stays the least.
    rounded.setEqualPoint(std::max(rounded.equalPoint(), typed * outline.length()));
    ZrGePlane plane;
    if (!outline.isPlanar(plane, rounded))
        return {};
    const double area = zr::enclosedArea(outline, plane);
    // Seen from above, a slope shrinks by the upright part of its normal: an area of 10 with a
    // normal of z 0.5 covers 5.
    return EnclosedByPath{area, outline.length(), area * std::fabs(plane.normal().z)};
}

EnclosedByPath enclosedBy(const DrawnPath& path)
{
    const auto isAsHigh = [&](const DrawnPath::Vertex& vertex) {
        return std::fabs(vertex.point.z - path.first().z) <= zr::ofSolids.equalPoint();
    };
    const bool isLevel = std::ranges::all_of(path.vertices(), isAsHigh);
    if (const auto sloping = isLevel ? std::nullopt : inSlopingPlane(path))
        return *sloping;
    const std::unique_ptr<ZrDbPolyline> outline = path.polyline();
    if (!path.isClosed()) { // with a straight line
        // The last vertex may hold the bulge of an arc that was never drawn on. Closing would bend
        // the last side by it.
        outline->setBulgeAt(outline->numVerts() - 1, 0);
        outline->setClosed(true);
    }
    EnclosedByPath enclosed;
    outline->getArea(enclosed.area);
    enclosed.areaFromAbove = enclosed.area;
    enclosed.perimeter = lengthOf(*outline);
    // True only for corners at different heights that inSlopingPlane declined.
    enclosed.isSeenFromAbove = !isLevel;
    return enclosed;
}

std::vector<LocalPoint> outlineOf(const DrawnPath& path, const LocalPoint* next)
{
    constexpr double tolerance = 1e-3; // of the whole
    std::vector<LocalPoint> outline;
    const std::unique_ptr<ZrDbPolyline> polyline = path.polyline(next);
    // A single point makes no curve, so the outline is then just that point.
    const std::unique_ptr<ZrGeCurve3d> curve(polyline->numVerts() > 1 ? polyline->toGeCurve() : nullptr);
    if (!curve)
        return {path.first()};
    for (const ZrGePoint3d& point : zr::samplesOf(*curve, tolerance * curve->length()))
        outline.push_back(LocalPoint::fromWorld(point));
    return outline;
}

namespace
{

enum class Next { GoesOn, Ends, Cancelled };

Next ask(DrawnPath& path, const PathQuestions& questions)
{
    LocalPoint point = path.last();
    // Holds point by reference, so moved and the polyline both get the place where the pointer is.
    const auto shown = [&] {
        if (questions.moved)
            questions.moved(point);
        return path.polyline(&point);
    };
    const Answer answer =
        path.askNext(path.drawsArcs() ? Question(Message::AskArcOfOutline) : questions.nextPoint(path), point,
                     {.preview = shown});
    // Both end the path as it stands, closed or not.
    if (answer.isNothing() || answer.is(L"Total"))
        return Next::Ends;
    if (answer.isGiven())
        path.add(point);
    else if (!path.takeOption(answer))
        return Next::Cancelled;
    // A point as well as an option may have closed the path, and then nothing is left to ask.
    return path.isClosed() ? Next::Ends : Next::GoesOn;
}

} // namespace

bool askPath(DrawnPath& path, const PathQuestions& questions)
{
    // Holds for the whole row of questions. The loop has no other way out, so the state is set
    // back after a cancel too.
    ZrEdCompletable::setState(ZrEdCompletable::kRepeat);
    Next next = Next::GoesOn;
    while (next == Next::GoesOn)
        next = ask(path, questions);
    ZrEdCompletable::setState(ZrEdCompletable::kNone);
    return next == Next::Ends;
}
