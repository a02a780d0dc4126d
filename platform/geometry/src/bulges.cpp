/*
 * Converts between arcs and bulges, a bulge being the tangent of a quarter of the sweep, positive
 * for counterclockwise. Arcs are given by centre, radius and two angles and run counterclockwise,
 * so the sign of a bulge shows in the order of the angles.
 */
#include "geometry/bulges.h"

#include <cmath>
#include <numbers>

bool bulge_to_arc(In3 p1, In3 p2, double bulge, Out3 centre, double& radius, double& start, double& end)
{
    // The negated comparison also refuses a bulge that is not a number. The results are then left
    // unset.
    if (!(std::fabs(bulge) >= leastBulge) || !std::isfinite(bulge))
        return false;
    const ZrGePoint3d a = p1, b = p2;
    // The centre's distance from the middle of the chord, in half chords: 0 for a bulge of 1, a
    // semicircle.
    const double k = (1 / bulge - bulge) / 2;
    // Relative to the first point: map coordinates would lose the digits that small arcs live in.
    const double dx = b.x - a.x, dy = b.y - a.y;
    const ZrGePoint3d c(a.x + (dx - k * dy) / 2, a.y + (dy + k * dx) / 2, a.z);
    if (dx == 0 && dy == 0)
        return false;
    radius = std::hypot(c.x - a.x, c.y - a.y);
    const double angleA = angle2(c, a), angleB = angle2(c, b);
    start = bulge > 0 ? angleA : angleB;
    end = bulge > 0 ? angleB : angleA;
    centre.set(c.asVector());
    return true;
}

void arc_to_bulge(In3 centre, double radius, double start, double end, Out3 p1, Out3 p2, double& bulge)
{
    const ZrGePoint3d c = centre;
    pconvt(p1, c, start, radius);
    pconvt(p2, c, end, radius);
    // Equal angles mean a full circle, not an empty arc.
    const double sweep = fixangle(end - start);
    bulge = std::tan((sweep > 0 ? sweep : 2 * std::numbers::pi) / 4);
}

std::optional<double> bulgeThrough(const ZrGePoint2d& from, const ZrGePoint2d& point, const ZrGePoint2d& to)
{
    // An arc is seen from all its points under the same angle: the tangent of half of what it lacks to 180°.
    const ZrGeVector2d a = from - point, b = to - point;
    const double lengths = a.length() * b.length(), open = lengths - a.dotProduct(b);
    // Fails if the point coincides with an end or lies on the chord's extension, where no arc
    // passes.
    if (!(open > 1e-12 * lengths))
        return {};
    return (a.y * b.x - a.x * b.y) / open;
}

double g_new_bulge(In3 from, In3 to, double, In3 centre, bool counterClockwise)
{
    const double a = angle2(centre, from), b = angle2(centre, to);
    const double sweep = counterClockwise ? fixangle(b - a) : fixangle(a - b);
    const double size = std::tan(sweep / 4);
    return counterClockwise ? size : -size;
}

// The old bulge supplies just the direction; zero counts as counterclockwise.
double newbulge(In3 from, In3 to, double radius, double cx, double cy, double oldBulge)
{
    return g_new_bulge(from, to, radius, ZrGePoint3d(cx, cy, 0), oldBulge >= 0);
}
