// Areas among curves that cross, touch and end anywhere.
#include "geometry/curve_net.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

using std::numbers::pi;

namespace
{
// Shared by all helpers below, so each test has to clear it before it draws. The tag of a curve is
// the size of the net before it is added, which is its index as long as curves are added at the
// end.
std::vector<zr::NetCurve> net;

void line(ZrGePoint2d p, ZrGePoint2d q)
{
    net.emplace_back(std::make_shared<ZrGeLineSeg2d>(p, q), net.size());
}
void circle(ZrGePoint2d centre, double radius)
{
    net.emplace_back(std::make_shared<ZrGeCircArc2d>(centre, radius), net.size());
}

// Adds the triangles between the first point and the chord of each curve to the area between each
// curve and its chord. For a square of side 1 the triangles give 0, 1/2, 1/2 and 0. A loop in the
// other direction gives a negative value. Measuring from a point of the loop keeps the products
// small when it lies far from the origin.
double areaOf(const zr::CurveNet::Loop& loop, double samePlace = 1e-6)
{
    const ZrGePoint2d origin = loop.curves.front()->startPoint();
    double sum = 0;
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
        const ZrGeCurve2d& curve = *loop.curves[i];
        // The last curve is followed by the first, so this checks that the loop is closed, too.
        const ZrGeCurve2d& next = *loop.curves[(i + 1) % loop.curves.size()];
        EXPECT_LT(curve.endPoint().distanceTo(next.startPoint()), samePlace);
        const ZrGeInterval range = curve.interval();
        sum += curve.area(range.lowerBound(), range.upperBound()) +
               (curve.startPoint() - origin).crossProduct(curve.endPoint() - origin) / 2;
    }
    return sum;
}

// The areas of all loops round a point; islands are below 0.
std::vector<double> areas(ZrGePoint2d point, double gap = 0)
{
    std::vector<double> found;
    // around() gives null for a point on a curve. That ends in an empty list here, just like a
    // point without an outline; a test that must tell them apart has to ask the net itself.
    const auto loops = zr::CurveNet(net, gap).around(point);
    if (loops)
        for (const auto& loop : *loops)
            found.push_back(areaOf(loop));
    return found;
}

// The order counts: the outline comes first, its islands after it. If the number of loops is
// wrong, only this helper ends and the test goes on.
void expectAreas(const std::vector<double>& wanted, ZrGePoint2d point, double gap = 0)
{
    const std::vector<double> found = areas(point, gap);
    ASSERT_EQ(found.size(), wanted.size()) << point.x << ',' << point.y;
    for (std::size_t i = 0; i < found.size(); ++i)
        EXPECT_NEAR(found[i], wanted[i], 1e-6) << point.x << ',' << point.y;
}

// Offers the net as objects that are looked up when needed, for areaAround. The count is fixed at
// the call, so draw everything first and call this again after adding a curve; the functions read
// the net as it is when they run.
zr::PlaceOfCurves placeOfNet()
{
    return {
        static_cast<zr::PlaceOfCurves::Object>(net.size()),
        [](ZrGePoint2d min, ZrGePoint2d max, std::span<const zr::PlaceOfCurves::Object> some,
           zr::PlaceOfCurves::Objects& found) {
            for (const zr::PlaceOfCurves::Object each : some)
                if (const zr::NetCurve& curve = net[each]; curve.min.x <= max.x && curve.max.x >= min.x &&
                                                           curve.min.y <= max.y && curve.max.y >= min.y)
                    found.push_back(each);
        },
        [](zr::PlaceOfCurves::Object object, std::vector<zr::NetCurve>& all) { all.push_back(net[object]); }};
}
} // namespace

TEST(CurveNet, FindsTheCellAroundAPoint)
{
    net.clear();
    for (int i = 0; i <= 4; ++i) { // lines that reach beyond the cells
        line({-1, double(i)}, {5, double(i)});
        line({double(i), -1}, {double(i), 5});
    }
    // The lines are 6 long and cross five others, yet only the pieces round this cell belong to
    // its outline.
    expectAreas({1}, {2.5, 1.5});
    // Beyond the last lines only their loose ends are left, and these enclose nothing.
    expectAreas({}, {4.5, 4.5});
    EXPECT_EQ(zr::CurveNet(net).around({2, 1.5}), nullptr); // on a line
    const auto loops = zr::CurveNet(net).around({0.5, 0.5});
    EXPECT_EQ(loops->front().curves.size(), 4u); // one for each side
    EXPECT_EQ(loops->front().tags.size(), 4u);

    circle({2, 2}, 0.5); // over a corner of four cells
    // A quarter of the circle, pi * 0.25 / 4 = pi / 16, is cut from the cell's corner. The next
    // line asks for that quarter itself.
    expectAreas({1 - pi / 16}, {2.9, 2.9});
    expectAreas({pi / 16}, {2.1, 2.1});
}

TEST(CurveNet, LeavesCostlyCurvesAloneThatLieElsewhere)
{
    net.clear();
    circle({0, 0}, 1);
    circle({0, 20}, 1);
    zr::PlaceOfCurves place = placeOfNet();
    // The circle drawn last, at (0, 20). It is within the reach of 60, but has nothing to do with
    // the outline round the point.
    const zr::PlaceOfCurves::Object costly = place.count - 1;
    place.isCostly = [=](zr::PlaceOfCurves::Object object) { return object == costly; };
    // The capture takes the old function before the new one is stored in its place, so the call
    // below doesn't end up in itself.
    place.appendCurves = [=, append = place.appendCurves](zr::PlaceOfCurves::Object object, auto& all) {
        EXPECT_NE(object, costly);
        append(object, all);
    };
    for (const double reach : {60, 3000}) // the view may show far more than is drawn
        EXPECT_EQ(zr::areaAround({0.1, 0.2}, 20, reach, place, [] { return false; }).loops.size(), 1u);
}

TEST(CurveNet, FindsIslands)
{
    net.clear();
    circle({0, 0}, 10);
    circle({4, 0}, 2);
    line({-6, -1}, {-2, -1}); // a square made of lines, and one that is stuck in it
    line({-2, -1}, {-2, 3});
    line({-2, 3}, {-6, 3});
    line({-6, 3}, {-6, -1});
    line({-6, 0}, {-5, 0});
    circle({-4, 1}, 1); // an island in the island
    // Outside of the large circle, so it must add no loop.
    line({0, 20}, {0, 30});
    const std::vector<double> found = areas({0, 5});
    ASSERT_EQ(found.size(), 4u);
    EXPECT_NEAR(found[0], 100 * pi, 1e-6);
    // Only the sum is compared, as the islands may come in any order. The small circle inside the
    // square counts here as well, although the square parts it from the point.
    EXPECT_NEAR(found[1] + found[2] + found[3], -4 * pi - 16 - pi, 1e-6);
    // Inside the square it is the outline, and the small circle is its only island. The line stuck
    // to its side changes no area.
    expectAreas({16, -pi}, {-2.5, 2.5});
    expectAreas({}, {11, 0});
}

// Rounding parts the ends of a lake's shore in a plan in millimeters.
TEST(CurveNet, FindsLargeIslands)
{
    for (const double radius : {4e5, 5e5, 7e5, 2e6}) {
        net.clear();
        circle({4e6, 4e6}, 8e6);
        // The largest one still lies inside: its centre is about 4.4e6 from that of the lake, plus
        // 2e6 makes 6.4e6 of 8e6. So there are always two loops.
        circle({1e6, 8e5}, radius);
        EXPECT_EQ(areas({5e6, 5e6}).size(), 2u) << radius;
    }
}

TEST(CurveNet, BridgesGapsAndTellsTangentsApart)
{
    net.clear();
    line({0, 0}, {8, 0});
    line({8, 0}, {8, 4});
    // Ends 0.1 short of the corner. Without a gap allowed the rectangle is open; with 0.2 it is
    // closed in a straight line, so the full area of 8 * 4 comes out.
    line({8, 4}, {0.1, 4});
    line({0, 4}, {0, 0});
    expectAreas({}, {1, 1});
    expectAreas({32}, {1, 1}, 0.2);

    net.clear(); // a half circle on a line that it touches at its top
    line({-5, 1}, {5, 1});
    line({5, 1}, {5, -1});
    line({5, -1}, {-5, -1});
    line({-5, -1}, {-5, 1});
    circle({0, 0}, 1);
    // The circle touches the top and the bottom line and so parts the rectangle in two. The right
    // half is 5 * 2 without half the circle.
    expectAreas({10 - pi / 2}, {4, 0});
    expectAreas({pi}, {0, 0});
}

// In a pile: bars inside of a hoop that they touch, and a hexagon round a nut.
TEST(CurveNet, FindsAreasBetweenTangentsInAllDirections)
{
    const ZrGePoint2d centre(150, 100);
    // Both figures look the same again after 60 degrees, so these turns cover all directions.
    for (int degrees = 0; degrees < 60; degrees += 5) {
        const auto at = [&](double radius, double turn) {
            const double angle = degrees * pi / 180 + turn;
            return ZrGePoint2d(centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle));
        };
        // Asks twice, once the net that knows all curves and once areaAround, which looks things
        // up. Both must give the same total. Islands count as negative in the sum, so it is the
        // area without them.
        const auto expectOutline = [&](double area, double islands, ZrGePoint2d point) {
            const std::vector<zr::CurveNet::Loop> whole = std::move(*zr::CurveNet(net).around(point));
            const auto told = zr::areaAround(point, 300, 1000, placeOfNet(), [] { return false; }).loops;
            for (const auto* const found : {&whole, &told}) {
                ASSERT_FALSE(found->empty()) << degrees;
                double sum = 0;
                for (const auto& loop : *found)
                    sum += areaOf(loop);
                EXPECT_NEAR(sum, area - islands, 1e-4) << degrees;
            }
        };
        net.clear();
        circle(centre, 40);
        // The small circles reach from 30 to 40 and so touch the hoop from inside. Touching
        // doesn't part the area: they stay islands, 6 * 25 pi = 150 pi.
        for (int i = 0; i < 6; ++i)
            circle(at(35, i * pi / 3), 5);
        expectOutline(1600 * pi, 150 * pi, at(1, 0.3));
        expectOutline(25 * pi, 0, at(35, 0));

        net.clear();
        circle(centre, 24);
        circle(centre, 12);
        // Far enough out for the middles of the sides to be 24 from the centre, where they touch
        // the circle.
        const double corner = 24 / std::cos(pi / 6);
        for (int i = 0; i < 6; ++i)
            line(at(corner, i * pi / 3), at(corner, (i + 1) * pi / 3));
        expectOutline(576 * pi, 144 * pi, at(18, 0));
        // The corner between hexagon and circle. The kite from the centre has the area 24 * 24 *
        // tan(30 degrees), and a sixth of the circle, 96 pi, goes off. The corner is at 27.7, so a
        // point at 27 lies inside.
        expectOutline(576 * std::tan(pi / 6), 96 * pi, at(27, 0));
    }
}

// Where many things lie the search goes from square to square, and a quadrant may lie on a border of these.
TEST(CurveNet, FindsWhatCutsACircleNearItsQuadrants)
{
    for (const ZrGePoint2d centre : {ZrGePoint2d(7, 9), {102, 203}, {256, 128}, {1000, 2000}})
        for (int degrees = 4; degrees < 360; degrees += 8) {
            const auto at = [&](double radius, double turn) {
                const double angle = turn * pi / 180;
                return ZrGePoint2d(centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle));
            };
            net.clear();
            circle(centre, 1);
            circle(at(1, degrees), 0.2);
            // Only there to make the place crowded. They begin at 1.48 from the centre, while the
            // cutting circle ends at 1.2, so they touch neither of the two.
            for (int i = 0; i < 80; ++i)
                circle(at(1.5 + i % 7 * 0.2, i * 4.5), 0.02);
            const auto found = zr::areaAround(centre, 20, 40, placeOfNet(), [] { return false; }).loops;
            ASSERT_EQ(found.size(), 1u);
            // The net that looks at all curves gives the value to compare with.
            EXPECT_NEAR(areaOf(found.front()), areas(centre).front(), 1e-6) << centre.x << ' ' << degrees;
        }
}

// Lines, circles and squares that cross, touch, end anywhere and lie on each other.
TEST(CurveNet, TellsTheOutlineWithoutLookingAtEverything)
{
    // A fixed seed, so that a scene that fails can be drawn again.
    std::mt19937 engine(5);
    const auto random = [&](double from, double to) {
        return std::uniform_real_distribution<double>(from, to)(engine);
    };
    int found = 0, open = 0;
    for (int scene = 0; scene < 8; ++scene) {
        net.clear();
        for (int i = 0; i < 20 * (scene + 1); ++i) {
            const ZrGePoint2d p(random(0, 20), random(0, 20));
            const double size = random(0.2, 3);
            line(p, {p.x + random(-3, 3), p.y + random(-3, 3)});
            if (i % 5 == 0)
                circle({p.y, p.x}, size);
            if (i % 9 == 0) { // on the grid, so that edges lie on each other
                // Rectangles of height 1 and a width of 1 to 3 with whole coordinates, so many of
                // them share edges or parts of edges.
                const ZrGePoint2d a(std::floor(p.x), std::floor(p.y)), b(a.x + std::ceil(size), a.y + 1);
                line(a, {b.x, a.y}), line({b.x, a.y}, b), line(b, {a.x, b.y}), line({a.x, b.y}, a);
            }
        }
        const zr::CurveNet whole(net);
        zr::PlaceOfCurves place = placeOfNet();
        // Every second scene calls all curves costly. That may change the way of searching, but
        // not what is found.
        if (scene % 2)
            place.isCostly = [](zr::PlaceOfCurves::Object) { return true; };
        for (int i = 0; i < 10; ++i) {
            const ZrGePoint2d point(random(-2, 22), random(-2, 22));
            const auto wanted = whole.around(point);
            const auto told = zr::areaAround(point, 20, 60, place, [] { return false; }).loops;
            // The number of loops must agree even where there is no outline; then both are empty.
            ASSERT_EQ(told.size(), wanted->size()) << scene << ": " << point.x << ',' << point.y;
            (told.empty() ? open : found) += 1;
            if (told.empty())
                continue;
            EXPECT_NEAR(areaOf(told.front()), areaOf(wanted->front()), 1e-6);
            double islands = 0;
            // The islands can come in different orders, so their differences are added up rather
            // than compared one by one.
            for (std::size_t j = 1; j < told.size(); ++j)
                islands += areaOf(told[j]) - areaOf((*wanted)[j]);
            EXPECT_NEAR(islands, 0, 1e-6) << scene << ": " << point.x << ',' << point.y;
        }
    }
    // Makes sure that the random points tested both cases; otherwise the loop above could pass
    // without having compared much.
    EXPECT_GT(found, 10);
    EXPECT_GT(open, 10);
}

// A room, its walls, and what was drawn along them: the outline that was made of the room, copies of a wall.
TEST(CurveNet, TakesWhatLiesOnEachOtherForOne)
{
    std::mt19937 engine(7);
    const auto random = [&](double from, double to) {
        return std::uniform_real_distribution<double>(from, to)(engine);
    };
    for (int scene = 0; scene < 60; ++scene) {
        std::vector<ZrGePoint3d> points;
        constexpr int corners = 12;
        for (int i = 0; i < corners; ++i) {
            const double angle = 2 * pi * i / corners, radius = random(800, 1000);
            // Three times as wide as high and uneven: the wall stays well outside the arch, whose
            // radius is 700.
            points.emplace_back(50000 + 3 * radius * std::cos(angle), radius * std::sin(angle), 0);
        }
        ZrGeNurbCurve3d wall;
        ASSERT_TRUE(wall.interpolateClosed(points, SplineParameters::Chord));
        const auto outline = std::make_shared<ZrGeNurbCurve2d>(wall);
        const auto arch = std::make_shared<ZrGeCircArc2d>(ZrGePoint2d(50000, 0), 700);
        net.clear();
        net.emplace_back(outline, 0);
        net.emplace_back(arch, 1);
        line({50000, -2000}, {50000, 2000});
        // The upright line halves the arch and the room. The first point is in the right half of
        // the arch, the second beside it, 1000 from the centre, but within the wall.
        const ZrGePoint2d inArch(50300, 10), besideIt(51000, 10);
        const auto areaAt = [&](ZrGePoint2d point) {
            const auto loops = zr::areaAround(point, 4000, 1e5, placeOfNet(), [] { return false; }).loops;
            return loops.empty() ? 0 : areaOf(loops.front());
        };
        // Measured before anything is doubled. The copies added below lie on curves that are there
        // already, so both values must stay the same.
        const double arched = areaAt(inArch), rest = areaAt(besideIt);
        EXPECT_NEAR(arched, pi * 700 * 700 / 2, 1e-3);
        EXPECT_GT(rest, 1e5);

        const ZrGeInterval range = outline->interval();
        for (int i = 0; i < 3; ++i) {
            std::unique_ptr<ZrGeCurve2d> part(outline->copy());
            // Leaves at least a twentieth of the curve, so no copy gets too short to matter.
            const double from = random(0, 0.9);
            ASSERT_TRUE(part->setInterval({range.lowerBound() + from * range.length(),
                                           range.lowerBound() + random(from + 0.05, 1) * range.length()}));
            if (i % 2)
                part->reverse();
            // The second and third copy go in front of the original, the first behind it, so the
            // result can't depend on which comes first. From here on tags are still unique, but no
            // longer the indices in the net.
            net.emplace(i % 3 ? net.begin() : net.end(), std::move(part), net.size());
        }
        // Always within the right half, from below the axis to above it, so it lies on the arch
        // where it borders both points. As a spline it is another kind of curve than the circle
        // beneath it.
        const ZrGeCircArc2d half({50000, 0}, 700, random(-1.5, -0.5), random(0.2, 1.5));
        net.emplace_back(std::make_shared<ZrGeNurbCurve2d>(ZrGeNurbCurve3d::fromCurve(half.inSpace())),
                         net.size());
        EXPECT_NEAR(areaAt(inArch), arched, 1e-3) << scene;
        EXPECT_NEAR(areaAt(besideIt), rest, 1e-3) << scene;
    }
}

// A panel and a part of it, each outlined by one spline: the smaller one leaves the other at its corners.
TEST(CurveNet, PartsSplinesWhereACornerLeavesTheSharedSide)
{
    // A slice of a circle as one closed spline: the arc from the given angle to pi, then to the
    // centre and back to the start. Both slices share the end of the arc and one straight side,
    // but begin at different places.
    const auto outline = [](double from) {
        const ZrGePoint3d centre, start(10 * std::cos(from), 10 * std::sin(from), 0), end(-10, 0, 0);
        ZrGeNurbCurve3d all = ZrGeNurbCurve3d::fromCurve(ZrGeCircArc2d({0, 0}, 10, from, pi).inSpace());
        EXPECT_TRUE(all.join(ZrGeNurbCurve3d::fromCurve(ZrGeLineSeg3d(end, centre)), 1e-6));
        EXPECT_TRUE(all.join(ZrGeNurbCurve3d::fromCurve(ZrGeLineSeg3d(centre, start)), 1e-6));
        net.emplace_back(std::make_shared<ZrGeNurbCurve2d>(all), net.size());
    };
    for (const double corner : {0.4, 1.0, 2.0}) {
        net.clear();
        outline(0);
        outline(corner);
        // The smaller slice leaves a sector of the given angle: 10 * 10 / 2 * angle. For an angle
        // of 1 that is 50, and the smaller slice has 50 * (pi - 1), about 107.
        expectAreas({50 * corner}, {5 * std::cos(corner / 2), 5 * std::sin(corner / 2)});
        expectAreas({50 * (pi - corner)}, {-5, 1});
    }
}

// A puzzle: each cut goes through all pieces, and one of them has been outlined along the cuts.
TEST(CurveNet, KeepsToOnePieceBesideTheOutlineOfAnother)
{
    constexpr int pieces = 3;
    constexpr double width = 37.5, height = 40;
    std::mt19937 engine(7);
    const auto flip = [&] { return engine() % 2 == 0; };
    const auto tab = [&](ZrGePoint3d from, ZrGePoint3d to) {
        // The tab stands off by a fraction of the side's length, to the left or right at random.
        // The pairs below are distances along the side and away from it.
        const ZrGeVector3d way = to - from, aside = ZrGeVector3d(-way.y, way.x, 0) * (flip() ? 1 : -1);
        std::vector<ZrGePoint3d> points;
        for (const auto& [along, out] : std::initializer_list<std::pair<double, double>>{{0, 0},
                                                                                         {0.24, -0.03},
                                                                                         {0.42, 0.09},
                                                                                         {0.36, 0.2},
                                                                                         {0.5, 0.29},
                                                                                         {0.64, 0.2},
                                                                                         {0.58, 0.09},
                                                                                         {0.76, -0.03},
                                                                                         {1, 0}})
            points.push_back(from + way * along + aside * out);
        ZrGeNurbCurve3d curve;
        EXPECT_TRUE(curve.interpolate(points, SplineParameters::Chord));
        return curve;
    };
    // Joins the sides into one curve and reverses some of them, so that pieces can't rely on the
    // direction or on the ends of a cut.
    const auto cut = [&](const std::vector<ZrGeNurbCurve3d>& sides) {
        ZrGeNurbCurve3d all = sides.front();
        for (std::size_t i = 1; i < sides.size(); ++i)
            EXPECT_TRUE(all.join(sides[i], 1e-6));
        if (flip())
            all.reverse();
        net.emplace_back(std::make_shared<ZrGeNurbCurve2d>(all), net.size());
    };
    for (int scene = 0; scene < 4; ++scene) {
        net.clear();
        std::vector<ZrGeNurbCurve3d> across[pieces + 1], up[pieces + 1];
        for (int i = 0; i <= pieces; ++i) {
            for (int j = 0; j < pieces; ++j) {
                across[i].push_back(tab({j * width, i * height, 0}, {(j + 1) * width, i * height, 0}));
                up[i].push_back(tab({i * width, j * height, 0}, {i * width, (j + 1) * height, 0}));
            }
            cut(across[i]);
            cut(up[i]);
        }
        // The sides of the middle piece: bottom, right, top, left. The last two were drawn
        // rightward and upward and have to be reversed, so that each begins where the one before
        // it ends.
        std::vector<ZrGeNurbCurve3d> sides{across[1][1], up[2][1], across[2][1], up[1][1]};
        sides[2].reverse();
        sides[3].reverse();
        // Lets the outline begin at another corner in each scene. This has to come after the
        // reversing, which picks the sides by their index.
        std::ranges::rotate(sides, sides.begin() + scene % 4);
        cut(sides);
        for (const ZrGePoint2d place :
             {ZrGePoint2d(1.5, 0.5), {0.5, 1.5}, {1.5, 1.5}, {2.5, 1.5}, {1.5, 2.5}}) {
            const auto loops = zr::CurveNet(net).around({place.x * width, place.y * height});
            ASSERT_TRUE(loops && loops->size() == 1) << scene;
            // The sides of the middle piece lie there twice, yet each piece has four. The other
            // four places are its neighbours, which share one side with it.
            EXPECT_EQ(loops->front().curves.size(), 4u) << scene;
        }
    }
}

// Tiles in rows whose distance was typed with so many decimals: neighbours miss each other, or overlap, by
// what was rounded away.
TEST(CurveNet, KeepsToOneTileWhereNeighboursDifferByRounding)
{
    const struct {
        ZrGePoint2d origin;
        double side;
    } plans[] = {{{0, 0}, 1.5}, {{1000, 1370}, 3}, {{5.6e6, 5.6e6}, 1.5}};
    constexpr int rows = 6;
    // The further apart the neighbours may be, the more the area can differ: with three decimals
    // the tolerance is 0.0301, with eight it is hardly more than 0.0001. Joints get the same
    // 0.0001.
    const auto expectTile = [](const std::vector<zr::CurveNet::Loop>& loops, double area, double rounding) {
        ASSERT_EQ(loops.size(), 1u);
        EXPECT_NEAR(areaOf(loops.front(), 1e-4), area, 1e-4 + 30 * rounding);
    };
    for (const auto& [origin, side] : plans)
        for (int decimals = 3; decimals <= 8; ++decimals)
            for (const bool areRound : {false, true}) {
                const double rounding = std::pow(10, -decimals),
                             height = std::round(std::numbers::sqrt3 * side / rounding) * rounding,
                             width = areRound ? 2 * side : 1.5 * side;
                // Failures are noticed inside the helper, so this tells which plan they belong to.
                SCOPED_TRACE(testing::Message()
                             << decimals << (areRound ? " circles " : " hexagons ") << origin.x);
                std::vector<ZrGePoint2d> centres;
                net.clear();
                for (int i = 0; i < rows * rows; ++i) {
                    const int column = i / rows, row = i % rows;
                    // Circles are shifted in every second row, hexagons in every second column, so
                    // that each fits between its neighbours. With the exact height, two circles in
                    // neighbouring rows are 2 * side apart and just touch.
                    const double aside = areRound ? row % 2 * side : 0,
                                 up = areRound ? 0 : column % 2 * height / 2;
                    const ZrGePoint2d centre(origin.x + column * width + aside, origin.y + row * height + up);
                    centres.push_back(centre);
                    const auto corner = [&](int k) {
                        return centre + ZrGeVector2d(std::cos(k * pi / 3), std::sin(k * pi / 3)) * side;
                    };
                    // Each hexagon draws all of its sides, so those between two tiles lie there
                    // twice, apart by what was rounded.
                    for (int k = 0; k < 6 && !areRound; ++k)
                        line(corner(k), corner(k + 1));
                    if (areRound)
                        circle(centre, side);
                }
                const zr::CurveNet whole(net);
                const zr::PlaceOfCurves place = placeOfNet();
                const double area = (areRound ? pi : 1.5 * std::numbers::sqrt3) * side * side;
                for (const ZrGePoint2d centre : centres) {
                    const ZrGePoint2d point(centre.x - 0.1, centre.y - 0.2);
                    // How much is in view must not change the tile that is found.
                    for (const double view : {12., 200.})
                        expectTile(zr::areaAround(point, view, 400, place, [] { return false; }).loops, area,
                                   rounding);
                    expectTile(*whole.around(point), area, rounding);
                }
            }
}
