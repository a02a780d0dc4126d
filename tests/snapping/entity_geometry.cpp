// Modules ask for the geometry of what was clicked on.
#include "modules/geometry/entity_geometry.h"

#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "snapping/snap_modes.h"

#include <gtest/gtest.h>

namespace
{
constexpr double quarter = 1.57079632679489661923;

TEST(EntityGeometry, EdgesOfAPolylineAndObjectsThatAreOne)
{
    // The bulge of -1 on the second vertex bends the way to the third into a clockwise half
    // circle: from (4, 0) by (7, -3) to (4, -6), so around (4, -3) with radius 3.
    ZrDbPolyline outline; // straight, then half a circle down
    outline.addVertexAt(0, {0, 0});
    outline.addVertexAt(1, {4, 0}, -1);
    outline.addVertexAt(2, {4, -6});
    const auto line = getCurrentLineEdgeGeometry(outline, 1, {1, 0, 0});
    ASSERT_TRUE(line);
    EXPECT_EQ(line->endPoint(), ZrGePoint3d(4, 0, 0));
    const auto arc = getCurrentArcEdgeGeometry(outline, 2, {7, -3, 0});
    ASSERT_TRUE(arc);
    EXPECT_EQ(arc->center(), ZrGePoint3d(4, -3, 0));
    EXPECT_FALSE(getCurrentLineEdgeGeometry(outline, 2, {7, -3, 0}));
    // Edges count from 1. The 0 suits an object that is a single edge, as the line below, and
    // gives nothing for a polyline of two.
    EXPECT_FALSE(getCurrentLineEdgeGeometry(outline, 0, {1, 0, 0})) << "it has two edges";
    EXPECT_TRUE(getCurrentLineEdgeGeometry(ZrDbLine({0, 0, 0}, {1, 2, 3}), 0, {}));
    // The straight edge adds 4 and the half circle pi times 3, which is six quarters.
    EXPECT_NEAR(getEntityPerimeter(outline), 4 + 6 * quarter, 1e-9);
    EXPECT_FALSE(zrdbIsSelfIntersectEntity(&outline));
    // The new edge from (4, -6) to (1, 3) passes (2, 0), which lies on the first edge.
    outline.addVertexAt(3, {1, 3});
    EXPECT_TRUE(zrdbIsSelfIntersectEntity(&outline));
}

TEST(EntityGeometry, AnglesAndNormalsOfTurnedArcs)
{
    ZrDbArc arc({1, 1, 0}, 2, 0, quarter);
    arc.transformBy(ZrGeMatrix3d::rotation(quarter, {0, 0, 1}, {1, 1, 0}));
    const auto turned = getCurrentArcEdgeGeometry(arc, 0, {});
    ASSERT_TRUE(turned);
    EXPECT_NEAR(turned->startAng(), quarter, 1e-9);
    EXPECT_NEAR(turned->endAng(), 2 * quarter, 1e-9);
    // A quarter turn around (1, 1) takes the start from (3, 1) to (1, 3); the angles have to move
    // with it.
    EXPECT_TRUE(turned->startPoint().isEqualTo({1, 3, 0}));
    const ZrDbCircle upright({0, 0, 0}, {0, 1, 0}, 1);
    EXPECT_EQ(getEntityNormal(upright), ZrGeVector3d(0, 1, 0));
    EXPECT_FALSE(getEntityNormal(ZrDbLine({0, 0, 0}, {1, 0, 0})));
}

TEST(EntityGeometry, WhereLinesMeetAndComeClose)
{
    int_3d_ent line, circle;
    line.kind = EdgeKind::Line;
    line.p1[0] = -5;
    line.p2[0] = 1;
    circle.kind = EdgeKind::Circle;
    circle.p1[2] = 3; // above the line
    circle.p2[0] = 2;
    circle.normal[2] = 1;
    EXPECT_TRUE(projIntZrDbEntity(line, circle, false, false).empty());
    const ZrGePlane ground;
    // On the plane the height of 3 drops out. The circle then meets the x axis on both sides of
    // zero, but the line stops at 1, so the right crossing needs the line to be extended.
    EXPECT_EQ(projIntZrDbEntity(line, circle, false, false, &ground).size(), 1U);
    EXPECT_EQ(projIntZrDbEntity(line, circle, true, false, &ground).size(), 2U);

    ZrGePoint3d seen, near;
    const ZrDbLine rising({0, 0, 0}, {4, 0, 4});
    // Along the view the line is met at (1, 0, 1). In space the nearest place is (2, 0, 2), since
    // (1, 0, 3) projected on (1, 0, 1) gives a factor of 2.
    EXPECT_EQ(getEntityNearestPoint(rising, {1, 0, 3}, {0, 0, 1}, seen, &near), Zorv::eOk);
    EXPECT_TRUE(seen.isEqualTo({1, 0, 1}));
    EXPECT_TRUE(near.isEqualTo({2, 0, 2}));
    ZrGeVector3d direction;
    EXPECT_TRUE(getXlineOrRayGeometry(ZrDbRay({1, 2, 3}, {0, 5, 0}), seen, direction));
    EXPECT_EQ(direction, ZrGeVector3d(0, 1, 0));
    EXPECT_FALSE(getXlineOrRayGeometry(rising, seen, direction));
}

TEST(EntityGeometry, PlacesForSnaps)
{
    const ZrDbLine line({0, 0, 0}, {4, 0, 0});
    // A single line has no crossing to offer, so two places remain: its middle, and the foot of
    // (3, 5, 0).
    const auto snaps = getEntitySnapInfo(
        line, SnapMode::Midpoint | SnapMode::Perpendicular | SnapMode::Intersection, {1, 0, 0}, {3, 5, 0});
    ASSERT_EQ(snaps.length(), 2);
    EXPECT_EQ(snaps[0].mode, SnapMode::Midpoint);
    EXPECT_EQ(snaps[0].point, ZrGePoint3d(2, 0, 0));
    EXPECT_EQ(snaps[1].point, ZrGePoint3d(3, 0, 0));
}
} // namespace
