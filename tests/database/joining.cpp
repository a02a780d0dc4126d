/*
 * Joins curves at four levels: entities into one polyline, entities into a source through its
 * class's protocol, angles into one arc, and a drawing's curves into chains. The inputs are given
 * out of order and partly reversed, so the results depend on where ends meet and not on how curves
 * were drawn. Angles are compared modulo a full turn, as a joined arc may start a turn earlier or
 * later. Apart from the chains, the curves live on the stack and need no drawing.
 */
#include "database/curve_joining.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbPolyline.h"
#include "drawing.h"

TEST(JoinedCurves, BecomeOnePolylineWhateverTheirDirection)
{
    ZrDbLine first({0, 0, 0}, {10, 0, 0}), third({0, 5, 0}, {10, 5, 0}), far({0, 9, 0}, {1, 9, 0});
    // A half circle that bulges to the right, from (10, 0) to (10, 5), and so links the right ends
    // of two of the lines.
    ZrDbArc second({10, 2.5, 0}, 2.5, -M_PI / 2, M_PI / 2);
    ZrDbLine last({0, 0, 0}, {0, 5, 0});
    ZrDbEntity* joined = nullptr;
    // Going round the outline, the third and the last line are passed from end to start.
    ASSERT_EQ(zrdbJoinEntities({&first, &last, &third, &second}, joined), Zorv::eOk);
    // The new polyline belongs to the caller.
    const std::unique_ptr<ZrDbEntity> owned(joined);
    const auto* const outline = ZrDbPolyline::cast(joined);
    EXPECT_TRUE(outline->isClosed());
    EXPECT_EQ(outline->numVerts(), 4u);
    double area = 0;
    outline->getArea(area);
    // A rectangle of 10 by 5 and half a circle of radius 2.5: about 59.8. A bulge with the wrong
    // sign would take the half circle away.
    EXPECT_NEAR(area, 50 + M_PI * 2.5 * 2.5 / 2, 1e-9);
    ZrDbEntity* none = nullptr;
    EXPECT_EQ(zrdbJoinEntities({&first, &far}, none), Zorv::eNotApplicable);
}

TEST(JoinedCurves, KeepWhatTheProtocolOfTheirClassCantTake)
{
    // Returns the sorted indexes of the others that were taken in. A class without the protocol
    // gives an empty list, just as one that takes nothing.
    const auto join = [](ZrDbEntity& source, const ZrArray<ZrDbEntity*>& others) {
        const auto* const protocol = ZrDbJoinEntityPE::cast(source.queryX(ZrDbJoinEntityPE::desc()));
        ZrArray<int> joined;
        if (protocol)
            protocol->joinEntities(&source, others, joined);
        std::sort(joined.begin(), joined.end());
        return std::vector<int>(joined.begin(), joined.end());
    };
    ZrDbLine line({0, 0, 0}, {1, 0, 0}), onIt({5, 0, 0}, {3, 0, 0}), beside({1, 0, 0}, {1, 4, 0});
    // The first touches the line's end but leaves at a right angle. The second lies on the same
    // straight line, so it is taken in spite of the gap from 1 to 3, and the line then reaches to
    // 5.
    EXPECT_EQ(join(line, {&beside, &onIt}), (std::vector{1}));
    EXPECT_EQ(line.endPoint(), ZrGePoint3d(5, 0, 0));

    ZrDb3dPolyline chain(ZrDb3dPolyline::kNoFit, {{0, 0, 0}, {1, 0, 1}});
    ZrDbLine next({2, 2, 2}, {1, 0, 1}), back({0, 0, 0}, {2, 2, 2});
    // The second is reversed and continues the chain from (1, 0, 1) to (2, 2, 2); the third leads
    // back to the start and closes it. The first begins at (1, 0, 0), which is no end of the
    // chain.
    EXPECT_EQ(join(chain, {&beside, &next, &back}), (std::vector{1, 2}));
    EXPECT_TRUE(chain.isClosed());

    ZrDbCircle circle({}, ZrGeVector3d::kZAxis, 1);
    EXPECT_EQ(join(circle, {&line}), std::vector<int>());

    double start = M_PI / 2, end = M_PI; // an arc that ends where this one begins
    zrdbiJoinExpandArc(start, end, {{0, M_PI / 2}});
    EXPECT_NEAR(std::remainder(start, 2 * M_PI), 0, 1e-12);
    EXPECT_NEAR(end - start, M_PI, 1e-12);
}

// In whatever order they come, one gap stays open: the widest.
TEST(JoinedArcs, AreAsLongAsThePiecesTogether)
{
    // Together with 3.1 to 5.1 these leave one gap, from 2.2 to 3.1. They are listed in ascending
    // order because next_permutation then goes through all six orders.
    std::vector<std::pair<double, double>> others{{0.6, 2.2}, {5.1, 5.4}, {5.4, 0.6 + 2 * M_PI}};
    do {
        double start = 3.1, end = 5.1;
        zrdbiJoinExpandArc(start, end, others);
        EXPECT_NEAR(start, 3.1, 1e-12);
        EXPECT_NEAR(end, 2.2 + 2 * M_PI, 1e-12);
    } while (std::next_permutation(others.begin(), others.end()));

    double start = 1, end = 2; // the widest gap lies between two others
    // The gaps are 0.5 (2 to 2.5), 3 (3 to 6) and about 0.28 (7 to 1 and a turn). The arc
    // therefore runs from 6 round to 3, and the gap next to the original arc is filled.
    zrdbiJoinExpandArc(start, end, {{2.5, 3}, {6, 7}});
    EXPECT_NEAR(std::remainder(start - 6, 2 * M_PI), 0, 1e-12);
    EXPECT_NEAR(end - start, 2 * M_PI - 3, 1e-12);
}

TEST_F(Drawing, CurvesAreSortedIntoChains)
{
    // The line b shares (1, 0) with a and (1, 1) with c, so it must end up between them though it
    // is given last.
    const ZrDbObjectId a = addLine(0, 0, 1, 0), alone = addLine(50, 0, 60, 0), b = addLine(1, 1, 1, 0),
                       c = addLine(1, 1, 7, 7);
    ZrArray<ZrDbObjectIdArray> chains;
    ZrDbObjectIdArray single, others;
    ASSERT_EQ(zrdbGetCurveChains({c, a, alone, b}, ZrGeContext::gTol, chains, single, others), Zorv::eOk);
    ASSERT_EQ(chains.length(), 1);
    EXPECT_EQ(chains[0].length(), 3);
    EXPECT_EQ(chains[0][1], b); // in the middle
    EXPECT_EQ(single, ZrDbObjectIdArray{alone});
}
