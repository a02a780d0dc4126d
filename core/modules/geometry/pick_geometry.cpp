/*
 * Works out distances, angles, feet of perpendiculars, tangents and nearest points for picks, and
 * clips segments to a pixel window. The functions share no state here. A pick on an arc or circle
 * entity is first moved to world coordinates; then the circle is treated as the ellipse that the
 * view shows, and the nearest angle on that is found step by step. The last two functions ask the
 * faces that are drawn.
 */
#include "modules/geometry/pick_geometry.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "geometry/classic_vectors.h"
#include "geometry/plane.h"
#include "regeneration/seen_surfaces.h"
#include "requests/drawing_face.h"
#include "viewports/ZrViewport.h"

namespace
{

using std::numbers::pi;

// The angle on an ellipse with these half axes whose point is nearest to (x, y).
double nearestOnEllipse(double a, double b, double x, double y)
{
    constexpr int mostSteps = 12;
    constexpr double closeEnough = 1e-6;
    const double px = std::fabs(x), py = std::fabs(y);
    // Symmetry folds the point into the first quadrant. The first guess already fits a circle: for
    // a = b = 5 and (3, 4) it is atan2(20, 15), the slope is about 0 and one round is enough.
    double angle = std::atan2(py * a, px * b);
    for (int i = 0; i < mostSteps; ++i) {
        const double c = std::cos(angle), s = std::sin(angle);
        const double slope = (a * a - b * b) * s * c - px * a * s + py * b * c;
        const double change = (a * a - b * b) * (c * c - s * s) - px * a * c - py * b * s;
        // Newton's step on the derivative of the squared distance. The clamp keeps it in the
        // folded quadrant; where the second derivative is 0 the angle stays.
        const double next = change ? std::clamp(angle - slope / change, 0.0, pi / 2) : angle;
        const bool done = std::fabs(next - angle) < closeEnough;
        angle = next;
        if (done)
            break;
    }
    if (x < 0)
        angle = pi - angle;
    return y < 0 ? -angle : angle;
}

int sides(int x, int y, const PixelWindow& window)
{
    // One bit for each side, so two ends that share a bit lie beyond the same side. Pixels on the
    // border are inside.
    return (x < window.left ? 1 : 0) | (x > window.right ? 2 : 0) | (y < window.bottom ? 4 : 0) |
           (y > window.top ? 8 : 0);
}

} // namespace

double ga2p(In3 from, In3 to)
{
    return fixangle(std::atan2(to[1] - from[1], to[0] - from[0]));
}

double gdpl(In3 point, const lineq& line)
{
    return std::fabs(line.a * point[0] + line.b * point[1] + line.c) / std::hypot(line.a, line.b);
}

bool gl2p(In3 a, In3 b, lineq& line)
{
    return flineq(line, a, b);
}

bool g2atpcs(In3 point, const CircleEquation& circle, double (&angles)[2])
{
    const double dx = circle.x - point[0], dy = circle.y - point[1];
    const double distance = std::hypot(dx, dy);
    if (circle.radius > distance)
        return false;
    const double direction = std::atan2(dy, dx);
    // Tangent, radius and the way to the centre form a right triangle. From (0, 0) to a circle of
    // radius 1 about (2, 0), asin(1/2) puts the tangents 30 degrees to either side of the X axis.
    const double half = distance > 0 ? std::asin(circle.radius / distance) : 0;
    angles[0] = fixangle(direction + half);
    angles[1] = fixangle(direction - half);
    return true;
}

bool gpqpls(In3 point, In3 a, In3 b, Out3 foot)
{
    constexpr double upright = 1e-6;
    const double dx = b[0] - a[0], dy = b[1] - a[1], dz = b[2] - a[2];
    const double square = dx * dx + dy * dy;
    // Seen from above, an upright line is a point: the foot takes its x and y and the height of
    // the given point.
    if (square == 0) {
        foot.set(a[0], a[1], point[2]);
        return std::fabs(dz) >= upright;
    }
    // x and y alone decide, and the height follows the line. From (0, 0, 0) to (4, 0, 8) and for
    // the point (1, 3, 0), this is 4/16 and the foot (1, 0, 2). It may leave 0 to 1, so the foot
    // can lie beyond the ends.
    const double along = ((point[0] - a[0]) * dx + (point[1] - a[1]) * dy) / square;
    foot.set(a[0] + along * dx, a[1] + along * dy, a[2] + along * dz);
    return true;
}

bool g3dpqpls(In3 point, In3 a, In3 b, Out3 foot)
{
    const ZrGePoint3d start = a;
    const ZrGeVector3d line = ZrGePoint3d(b) - start;
    if (line.isZeroLength()) {
        foot.set(start.x, start.y, start.z);
        return false;
    }
    const ZrGePoint3d found =
        start + line * ((ZrGePoint3d(point) - start).dotProduct(line) / line.lengthSqrd());
    foot.set(found.x, found.y, found.z);
    return true;
}

int fintcirc(const int_ent* first, const int_ent* second)
{
    return intcirc(first, second);
}

int fintlcirc(const lineq& line, const CircleEquation& circle)
{
    return intconic(line, circle);
}

int gpsel(int ways, int parts, const CGpselCallback& callback)
{
    int best = -1;
    double least = std::numeric_limits<double>::max();
    for (int way = 0; way < ways; ++way) {
        double sum = 0;
        bool isWhole = true;
        // A way is given up once it can't win or the callback refuses a part. Squares favour even
        // parts: 3 and 3 make 18, 1 and 5 make 26. Among equals the first stays.
        for (int part = 0; part < parts && isWhole && sum < least; ++part) {
            ZrGePoint3d from, to;
            isWhole = callback(way, part, from, to);
            sum += (to - from).lengthSqrd();
        }
        if (isWhole && sum < least) {
            least = sum;
            best = way;
        }
    }
    return best;
}

bool dNearCircle(const ZrGePoint3d& pick, const SeenArc& arc, const ZrGeVector3d& viewDirection,
                 ZrGePoint3d& nearest)
{
    constexpr double edgeOn = 1e-6;
    const ZrGeVector3d view = viewDirection.normal(), normal = arc.normal.normal(),
                       offset = pick - arc.centre;
    ZrGeVector3d major = normal.crossProduct(view); // seen in its full length
    major = major.isZeroLength() ? normal.perpVector() : major.normal();
    const ZrGeVector3d minor = normal.crossProduct(major);
    const ZrGeVector3d up = view.crossProduct(major);
    // The cosine between normal and view, by which the short axis shrinks. When it is negative,
    // that axis points against `up`, so y is turned round below.
    const double tilt = minor.dotProduct(up);
    const double x = offset.dotProduct(major), y = offset.dotProduct(up);

    const auto at = [&](double angle) {
        return arc.centre + (major * std::cos(angle) + minor * std::sin(angle)) * arc.radius;
    };
    ZrGeVector3d xAxis;
    arbaxis(xAxis, normal);
    const auto isOnArc = [&](const ZrGePoint3d& point) {
        const double angle = xAxis.angleTo(point - arc.centre, normal);
        // Counting from the start lets arcs pass angle 0: from 350 to 10 degrees, 5 is 15 after
        // the start and within the 20. Equal start and end mean a whole circle.
        return arc.start == arc.end || fixangle(angle - arc.start) <= fixangle(arc.end - arc.start);
    };

    if (std::fabs(tilt) < edgeOn) {
        // Edge-on, the circle looks like a stroke, and the points at `angle` and `-angle` coincide
        // in the view; the second is tried if the first isn't on the arc.
        const double angle = std::acos(std::clamp(arc.radius > 0 ? x / arc.radius : 0, -1.0, 1.0));
        nearest = at(angle);
        if (!isOnArc(nearest))
            nearest = at(-angle);
    } else {
        nearest = at(nearestOnEllipse(arc.radius, arc.radius * std::fabs(tilt), x, tilt < 0 ? -y : y));
    }
    return isOnArc(nearest);
}

int dnearcir(const ZrDbEntity* entity, const ZrGePoint3d& pick, ZrGePoint3d& nearest)
{
    SeenArc seen;
    if (const auto* arc = ZrDbArc::cast(entity))
        seen = {arc->center(), arc->normal(), arc->radius(), arc->startAngle(), arc->endAngle()};
    else if (const auto* circle = ZrDbCircle::cast(entity))
        seen = {circle->center(), circle->normal(), circle->radius()};
    else
        return -1;
    const ZrViewport* const viewport = GetCurVP();
    ZrGePoint3d there = pick;
    zrdbUcs2Wcs(there);
    const bool isOnArc = dNearCircle(
        there, seen, viewport ? viewport->settings().view.direction : ZrGeVector3d::kZAxis, nearest);
    zrdbWcs2Ucs(nearest);
    return isOnArc;
}

bool iclip(PixelSegment& segment, const PixelWindow& window)
{
    const double dx = static_cast<double>(segment.x2) - segment.x1,
                 dy = static_cast<double>(segment.y2) - segment.y1;
    const double x = segment.x1, y = segment.y1;
    const auto onto = [&](int side, int& px, int& py) {
        // Both formulas start from the original ends, so rounding doesn't add up. Neither divides
        // by 0: an upright segment left or right of the window has both ends there and was
        // rejected before.
        if (side & 3) {
            px = side & 1 ? window.left : window.right;
            py = static_cast<int>(std::lround(y + (px - x) * dy / dx));
        } else {
            py = side & 4 ? window.bottom : window.top;
            px = static_cast<int>(std::lround(x + (py - y) * dx / dy));
        }
    };
    // A corner that rounding keeps missing ends on the window's own corner.
    constexpr int passesWithSlope = 4;
    for (int pass = 0;; ++pass) {
        if (pass == passesWithSlope) {
            segment.x1 = std::clamp(segment.x1, window.left, window.right);
            segment.x2 = std::clamp(segment.x2, window.left, window.right);
            segment.y1 = std::clamp(segment.y1, window.bottom, window.top);
            segment.y2 = std::clamp(segment.y2, window.bottom, window.top);
        }
        // In a window from 0 to 10, (-5, 0) to (15, 20) gets the new ends (0, 5), (10, 15) and (5,
        // 10) in turn, which leaves (0, 5) to (5, 10). Ends may have moved even when the answer is
        // false.
        const int first = sides(segment.x1, segment.y1, window),
                  second = sides(segment.x2, segment.y2, window);
        if (first & second)
            return false;
        if (!first && !second)
            return true;
        if (first)
            onto(first, segment.x1, segment.y1);
        else
            onto(second, segment.x2, segment.y2);
    }
}

ZrGePoint3d zrediGetFirstHitPoint(const ZrViewport& viewport, const ZrPoint<int>& pixel)
{
    return placeOnSeenFace(viewport, viewport.pixelToDisplay(pixel)).value_or(ZrGePoint3d());
}

bool zrediGetDUCSPlane(const ZrGePoint3d& local, ZrDbObjectId& entity, ZrGePlane& plane)
{
    const std::optional<DrawingFace> face = faceUnder(local);
    // Without a face both outputs keep their values.
    if (!face)
        return false;
    entity = face->entity;
    plane = ZrGePlane(face->plane.origin(), face->plane.xAxis(), face->plane.yAxis());
    return true;
}
