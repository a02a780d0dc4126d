// Questions that commands ask of curves at every pointer move.
#include "stopwatch.h"

#include "geometry/intersect.h"
#include "geometry/lines_circles.h"
#include "geometry/nurbs.h"

#include <random>

// Times single questions asked of a spline, arcs and circles, each repeated 20,000 times with
// random or fixed input. Every answer is added to one sum, which is printed at the end so that the
// compiler can't drop the work.
int main()
{
    constexpr int rounds = 20000;
    std::mt19937 engine(3);
    std::uniform_real_distribution<double> random(-10, 10);
    std::vector<ZrGePoint3d> points;
    // Eighteen points at x = 0, 2 up to 34, with random heights.
    for (int i = 0; i < 18; ++i)
        points.push_back({i * 2.0, random(engine), 0});
    ZrGeNurbCurve3d spline;
    spline.interpolate(points, SplineParameters::Chord);
    // The centres are 4.12 apart and both radii are 5, so the full circles cross at two points.
    const ZrGeCircArc3d arc({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 5, 0, 4),
        other({4, 1, 0}, {0, 0, 1}, {1, 0, 0}, 5, 1, 5);
    double sum = 0;

    const auto each = [&](const char* what, auto work) {
        const Taken taken = best([&] {
            for (int i = 0; i < rounds; ++i)
                sum += work();
        });
        // Milliseconds for all rounds become microseconds for one: 40 / 20000 * 1e3 = 2.
        std::printf("%-60s %9.3f us\n", what, taken.worked / rounds * 1e3);
    };
    std::printf("spline with %d control points\n", static_cast<int>(spline.points().size()));
    each("nearest point on the spline", [&] {
        return spline.distanceTo({random(engine) + 15, random(engine), 0});
    });
    each("point at a parameter of the spline", [&] { return spline.evalPoint(random(engine) + 11).x; });
    each("length of the spline", [&] { return spline.length(); });
    each("nearest point on an arc", [&] { return arc.distanceTo({random(engine), random(engine), 0}); });
    each("crossings of two arcs", [&] { return ZrGeCurveCurveInt3d(arc, other).numIntPoints(); });
    each("crossings of the spline and an arc",
         [&] { return ZrGeCurveCurveInt3d(spline, arc).numIntPoints(); });
    int_ent a, b;
    // The full circles of the two arcs above: centre in x1 and y1, radius in x2.
    a.x1 = 0, a.y1 = 0, a.x2 = 5;
    b.x1 = 4, b.y1 = 1, b.x2 = 5;
    each("crossings of two circles, classic", [&] { return intcirc(&a, &b); });
    std::printf("(%g)\n", sum);
}
