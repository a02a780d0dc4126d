/*
 * Checks plane axes, angles and transforms by reaching one result along two paths: axes against
 * matrix entries, points against their round trip, a crossing line against both planes. The tests
 * stand alone except for the model transform stack behind mp, which is global, so the nesting test
 * pops what it pushes.
 */
#include "geometry/classic_transforms.h"
#include "geometry/plane.h"

#include <cmath>
#include <numbers>
#include <random>

namespace
{

std::vector<ZrGeVector3d> normals()
{
    std::vector<ZrGeVector3d> all{{0, 0, 1},     {0, 0, -1},     {1, 0, 0}, {0, -1, 0},
                                  {1e-12, 0, 1}, {0, 1e-12, -1}, {0, 0, 5}};
    // The arbitrary axis rule changes its helper axis at 1/64, so these normals lie just below, on
    // and just above that limit.
    for (const double side : {1.0 / 64 - 1e-9, 1.0 / 64, 1.0 / 64 + 1e-9})
        all.push_back({side, 0, std::sqrt(1 - side * side)});
    std::mt19937 random(1);
    std::uniform_real_distribution<double> coordinate(-1, 1);
    for (int i = 0; i < 200; ++i)
        all.push_back({coordinate(random), coordinate(random), coordinate(random)});
    return all;
}

bool identical(const ZrGeVector3d& u, const ZrGeVector3d& v)
{
    // No tolerance here: one differing bit fails, though 0.0 and -0.0 count as equal.
    return u.x == v.x && u.y == v.y && u.z == v.z;
}

} // namespace

// Stored arc angles are counted from the X axis of a plane: one bit apart, and files drift.
TEST(Planes, AllFunctionsAgreeOnTheAxesToTheLastBit)
{
    for (const auto& normal : normals()) {
        const ZrGePlane plane({1, 2, 3}, normal);
        const auto x = plane.xAxis(), y = plane.yAxis();
        ZrGeVector3d axis;
        arbaxis(axis, normal);
        flagmat toWorld, toPlane;
        atwt(toWorld, normal);
        wtat(toPlane, normal);
        EXPECT_TRUE(identical(normal.perpVector(), x));
        EXPECT_TRUE(identical(axis, x));
        // World axes are the columns of toWorld but the rows of toPlane, hence the swapped
        // indices.
        EXPECT_TRUE(identical({toWorld.m[0][0], toWorld.m[1][0], toWorld.m[2][0]}, x));
        EXPECT_TRUE(identical({toPlane.m[1][0], toPlane.m[1][1], toPlane.m[1][2]}, y));

        // Negating the normal reverses X, while Y, the cross product of normal and X, changes sign
        // twice and stays.
        const ZrGePlane flipped({1, 2, 3}, -normal);
        const ZrGePoint3d p(4, -7, 11);
        const auto here = p.convert2d(plane), there = p.convert2d(flipped);
        EXPECT_NEAR(there.x, -here.x, 1e-12);
        EXPECT_NEAR(there.y, here.y, 1e-12);

        ZrGePoint3d back;
        wcs2ecs(back, p, normal);
        // Source and result are the same point, so the conversion must not overwrite a coordinate
        // it still needs.
        ecs2wcs(back, back, normal);
        EXPECT_TRUE(back.isEqualTo(p, ZrGeTol()));
    }
}

TEST(Angles, AreBroughtIntoOneTurn)
{
    const double pi = std::numbers::pi;
    // Adding a turn to -1e-17 rounds to 2 pi itself, which lies outside the half-open range, so 0
    // is wanted. Values without an angle, infinity and NaN, also give 0.
    const struct {
        double given, wanted;
    } rows[] = {{0, 0},      {-pi / 2, 1.5 * pi}, {2 * pi, 0},   {-1e-17, 0},
                {-3e-15, 0}, {7 * pi, pi},        {INFINITY, 0}, {NAN, 0}};
    for (const auto& row : rows)
        EXPECT_NEAR(fixangle(row.given), row.wanted, 1e-14) << row.given;
    EXPECT_LT(fixangle(1e300), 2 * pi);
}

TEST(Transforms, AreUndoneByTheirInverseAlsoWhenTiny)
{
    // The determinant is about 1e-12, so a fixed threshold for singular matrices could wrongly
    // refuse this one.
    const auto m = ZrGeMatrix3d::rotation(0.7, {1, 2, 3}, {5, 5, 5}) * ZrGeMatrix3d::scaling(1e-4, {1, 0, 0});
    EXPECT_TRUE(m.isUniScaledOrtho());
    const ZrGePoint3d p(3, -4, 12);
    EXPECT_TRUE((m.inverse() * (m * p)).isEqualTo(p, [] {
        ZrGeTol tol;
        tol.setEqualPoint(1e-9);
        return tol;
    }()));

    auto flat = ZrGeMatrix3d::scaling({1, 1, 0});
    EXPECT_FALSE(flat.invert());
    EXPECT_EQ(flat.entry[2][2], 0);
}

// A nested block reference: the inner transform applies first, and each pop gives the outer back.
TEST(ModelTransforms, Nest)
{
    const double sizes[3] = {2, 2, 2};
    mp_push(toFlagmat(ZrGeMatrix3d::translation({10, 0, 0})));
    mp_push(idmat);
    // Replaces the top entry without adding one: two pushes match two pops. For (2,1,0), less the
    // base is (1,0,0), doubled (2,0,0), turned (0,2,0), placed (5,7,0), and the outer shift gives
    // (15,7,0).
    mp_new(ZrGePoint3d(1, 1, 0), ZrGePoint3d(5, 5, 0), sizes, ZrGeVector3d(0, 1, 0), ZrGeVector3d(-1, 0, 0));
    ZrGePoint3d p;
    vecxmat(p, ZrGePoint3d(2, 1, 0), mp, 1); // one unit right of the base: two units up from the place
    EXPECT_EQ(p, ZrGePoint3d(15, 7, 0));
    cvwtm(p, p);
    EXPECT_EQ(p, ZrGePoint3d(2, 1, 0));
    EXPECT_TRUE(mp_pop());
    EXPECT_TRUE(mp_pop());
    EXPECT_FALSE(mp_pop());
    EXPECT_EQ(mp.flags & TransformFlag::Elements, 0u);
}

TEST(PlaneCrossings, LieOnBothPlanes)
{
    const ZrGePlane a({1, 2, 3}, {1, 1, 4}), b(2, -1, 0.5, 7);
    ZrGePoint3d point;
    ZrGeVector3d along;
    ASSERT_TRUE(a.intersectPlane(b, point, along));
    // The far point tests the direction: a small tilt hardly shows at 0 but grows with t.
    for (const double t : {0.0, 100.0}) {
        EXPECT_LT(a.distanceTo(point + along * t), 1e-11);
        EXPECT_LT(b.distanceTo(point + along * t), 1e-11);
    }
    EXPECT_FALSE(a.intersectPlane(ZrGePlane({9, 9, 9}, {1, 1, 4}), point, along));
}
