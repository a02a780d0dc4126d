// Modules ask for faces and edges.
#include "application/current_drawing.h"
#include "database/classic_names.h"
#include "database/open_objects.h"
#include "modeler/solid.h"
#include "modules/selection/ZrSolidSubentitySelector.h"
#include "scripting/selection_sets.h"
#include "support/Drafting.h"

namespace
{
class Selector : public Drafting // two boxes, seen from before, the left and above
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // The boxes are 10 on a side, with x from 0 to 10 and from 20 to 30. The points picked
        // later count on these places, and on this view for what lies in front.
        type("BOX 0,0 10,10 10\nBOX 20,0 30,10 10\nVPOINT -1,-1.5,1\nZOOM E\n");
    }
};
} // namespace

TEST_F(Selector, GathersPartsOfOneSolid)
{
    ZrSubentitySelectionSet faces, edges;
    ZrSolidSubentitySelector selector;
    bool hasFaces = false, hasEdges = false;
    // The answers are typed only after this call, so what the lambda fills has to be declared
    // outside it and outlive it.
    inCommand([&] {
        hasFaces = selector.selectFaceSet(faces);
        hasEdges = selector.selectEdgeSet(edges);
    });
    // The first point lies in the top of the left box, the second in its side at x = 0, and the
    // empty line ends the picking: two faces.
    type("5,5,10\n0,5,5\n\n");
    EXPECT_TRUE(hasFaces);
    EXPECT_EQ(faces.length(), 2);
    said();
    type("20,0,5\n"); // the solid is settled
    EXPECT_TRUE(hasSaid("belongs to another solid"));
    type("ALL\n\n");
    EXPECT_TRUE(hasEdges);
    EXPECT_EQ(edges.length(), 12);
    // The set counts from 0 and the edges from 1, so the last of a box's twelve edges is number 12
    // at place 11.
    EXPECT_EQ(edges[11], ZrDbSubentId(ZrDb::kEdgeSubentType, 12));
}

TEST_F(Selector, LooksThroughAPlace)
{
    inCommand([&] {
        ZrSolidSubentitySelector selector;
        ZrSubentitySelectionSet top, both;
        ZrArray<ZrGePoint3d> points;
        ASSERT_TRUE(selector.selectFaceWithViewpointToPickPointRay({25, 5, 10}, top));
        // Along this view the line goes in through the top at 25,5,10 and comes out through the
        // back, y = 10, near 28.3,10,6.7. By default only the nearer face is given.
        ASSERT_TRUE(selector.selectFaceWithViewpointToPickPointRay(
            {25, 5, 10}, both, ZrSolidSubentitySelector::Hits::All, &points));
        EXPECT_EQ(top.length(), 1);
        EXPECT_EQ(both.length(), 2);
        EXPECT_EQ(both[0], top[0]);
        EXPECT_TRUE(points[0].isEqualTo({25, 5, 10}));
        EXPECT_FALSE(selector.selectFaceWithViewpointToPickPointRay({5, 5, 10}, top)) << "it has its solid";
        int index = 1;
        ZrDbSubentId upper;
        ZrDbUcsPlane plane;
        const ZrDbObjectPointer<ZrDbEntity> open(selector.solid());
        ASSERT_TRUE(getNextFace(&*open, both, points, index, upper, plane)) << "all round";
        EXPECT_EQ(index, 0);
        EXPECT_EQ(upper, both[0]);
        EXPECT_TRUE(plane.origin().isEqualTo({20, 0, 10}));

        zds_name set{};
        ZrDbObjectId solid;
        ZrDbSubentId face;
        ASSERT_EQ(zredSSAdd(nullptr, nullptr, &set), 5100);
        EXPECT_FALSE(zredGetTopmostFaceInSelectionSet(set, {25, 5, 10}, solid, face));
        zds_name box;
        zrdbGetZdsName(box, selector.solid());
        ASSERT_EQ(zredSSAdd(&box, &set, &set), 5100);
        EXPECT_TRUE(zredGetTopmostFaceInSelectionSet(set, {25, 5, 10}, solid, face));
        EXPECT_EQ(solid, selector.solid());
        EXPECT_EQ(face, both[0]);
        zredSSFree(&set);
        ZrGePoint3d hit;
        ZrDbFullSubentPath path;
        // The point lies in the floor, but the hit is the one nearest to the viewer: the line
        // enters at about 21.7,0,3.3, hence a height above 0.
        EXPECT_EQ(zrGetHitPointOnEntities({solid}, {25, 5, 0}, hit, path), Zorv::eOk);
        EXPECT_EQ(path.objectIds()[0], solid);
        EXPECT_GT(hit.z, 0);
        EXPECT_NE(zrGetHitPointOnEntities({solid}, {-25, 5, 0}, hit, path), Zorv::eOk);
    });
}

TEST(SubentitySets, KeepPicksApartAndPartsOnce)
{
    const ZrDbSubentId a(ZrDb::kFaceSubentType, 1), b(ZrDb::kFaceSubentType, 2), c(ZrDb::kEdgeSubentType, 1);
    ZrSubentitySelectionSet first, second, all;
    EXPECT_EQ(first.add(a), Zorv::eOk);
    EXPECT_NE(first.add(a), Zorv::eOk);
    second.add(b);
    second.add(a);
    second.add(c);
    ZrSubentitySelectionSets picks;
    picks.add(first);
    picks.add(second);
    picks.getUniqueSet(all);
    EXPECT_EQ(all, second) << "in any order";
    EXPECT_EQ(all[0], a);
    EXPECT_FALSE(first == second);
    // The first pick held nothing but a and goes once it is empty. The second keeps b and c, with
    // b still in front.
    picks.remove(a);
    EXPECT_EQ(picks.length(), 1);
    EXPECT_EQ(picks.last()[0], b);
}
