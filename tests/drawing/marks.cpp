/*
 * Types drawing commands, lets DIVIDE and MEASURE put points or blocks on curves, and checks where
 * these land and how they stand. Placement tests turn the model space into one text and compare
 * it, while the others read what the program said or look at the entities themselves. Tests that
 * read back the whole drawing more than once, or rely on its first entity, begin a new one.
 */
#include "support/CurveDrafting.h"

#include "database/ZrDbBlockReference.h"
#include "database/ZrDbPoint.h"

class Marks : public CurveDrafting
{
protected:
    // Writes points and blocks in the order of the walk, with a space after each, so an expected
    // text ends with one. Other entities leave no trace, and erased marks give an empty text.
    std::string marks()
    {
        std::ostringstream text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            if (const auto* const point = ZrDbPoint::cast(walk.impEntity()))
                text << rounded(point->position().x) << ',' << rounded(point->position().y) << ' ';
            if (const auto* const block = ZrDbBlockReference::cast(walk.impEntity()))
                text << "block " << rounded(block->position().x) << ',' << rounded(block->position().y)
                     << " at " << rounded(block->rotation() * 180 / M_PI)
                     << (block->blockScale().sx == 1 ? "" : " scaled") << ' ';
        }
        return text.str();
    }
};

TEST_F(Marks, LieAlongCurves)
{
    // DIVIDE by 4 leaves three marks on a line from 1 to 9, as 8 / 4 = 2 gives 3, 5 and 7. MEASURE
    // counts from the end nearer to the pick: picked at 8,1 with steps of 3 it gives 9 - 3 = 6 and
    // then 3.
    const struct {
        const char* typed;
        const char* marks;
    } cases[] = {
        {"LINE\n1,1\n9,1\n\nDIVIDE\n5,1\n4\n", "3,1 5,1 7,1 "},
        {"CIRCLE\n5,4\n2\nDIVIDE\n7,4\n2\n", "7,4 3,4 "},
        {"LINE\n1,1\n9,1\n\nMEASURE\n2,1\n3\n", "4,1 7,1 "},
        {"LINE\n1,1\n9,1\n\nMEASURE\n8,1\n3\n", "6,1 3,1 "},
        {"LINE\n-9,1\n-1,1\n\nMEASURE\n(entlast)\n3\n", "-6,1 -3,1 "}, // from its start, wherever 0,0 lies
        {"LINE\n1,1\n9,1\n\nMEASURE\n8,1\n9\n0.0001\n4\n", "5,1 1,1 "},
        {"LINE\n1,1\n9,1\n\nMEASURE\n2,1\n4\nERASE\nP\n\n", ""},
        {"CIRCLE\n0,0\n1\n-BLOCK\nB\n0,0\nL\n\nLINE\n1,1\n1,9\n\nDIVIDE\n1,2\nB\nB\nY\n2\n",
         "block 1,5 at 90 "},
        {"CIRCLE\n0,0\n1\n-BLOCK\nB\n0,0\nL\n\nLINE\n1,1\n1,9\n\nMEASURE\n1,2\nB\nB\nN\n4\n",
         "block 1,5 at 0 block 1,9 at 0 "},
        {"CIRCLE\n0,0\n1\n-BLOCK\nB\n0,0\nL\n\nINSUNITS\n4\nLINE\n1,1\n1,9\n\nDIVIDE\n1,2\nB\nB\nN\n2\n",
         "block 1,5 at 0 scaled "}, // it was made in inches
        // Splines that bend to the right first would turn them over.
        {"CIRCLE\n0,0\n1\n-BLOCK\nB\n0,0\nL\n\nSPLINE\n1,5\n5,7\n9,5\n\n\n\nDIVIDE\nL\nB\nB\nY\n2\n",
         "block 5,7 at 0 "},
        // Straight up there is no way along.
        {"CIRCLE\n0,0\n1\n-BLOCK\nB\n0,0\nL\n\nUCS\nX\n90\nPLINE\n1,1\n1,9\n\nUCS\nW\nUCS\nZ\n30\nDIVIDE\nL\n"
         "B\nB\nY\n2\n",
         "block 1,0 at 30 "},
    };
    expectOfEach(cases, [this] { return marks(); });
}

TEST_F(Marks, MeasuredAllAroundTellWhatIsLeftBeforeTheStart)
{
    // The way around is 3 + 2 + 3 + 2 = 10. Steps of 4 end at 8 and leave 2, but steps of 2.5 come
    // out even.
    type("PLINE 0,0 3,0 3,2 0,2 C\nMEASURE 0,1 4\n");
    EXPECT_TRUE(hasSaid("The last one lies 2.0000 before the start"));
    type("MEASURE 0,1 2.5\n");
    EXPECT_FALSE(hasSaid("before the start"));
}

TEST_F(Marks, ReachTheEndInNationalCoordinates)
{
    // The line is 10 long, so the fourth step of 2.5 falls on its very end. With coordinates in
    // the millions, rounding could make it fall just beyond and lose that point.
    type("(entmake '((0 . \"LINE\") (10 3456789.123 5432100.456 0) (11 3456796.771421873 5432106.898176872 "
         "0)))\n"
         "MEASURE (entlast) 2.5\n");
    EXPECT_TRUE(hasSaid("Points: 4"));
}

TEST_F(Marks, BlocksStandPlumbAlongStairsAndSlopes)
{
    for (const char* const curve : {"3DPOLY 0,0 9,0,6 9,9,6 \n",             // a stair with one landing
                                    "3DPOLY 0,0 9,0,6 9,9,6 0,9,9 \n",       // with a second flight
                                    "UCS X 90\nPLINE 0,0 4,1 9,3 \nUCS W\n", // a fence on the ground
                                    "UCS X 90\nSPLINE 0,0 4,1 9,3 \n\n\nUCS W\n"}) {
        newDrawing();
        type("LINE 0,0 0,0,9 \n-BLOCK BAR\n0,0 L \n" + std::string(curve));
        type("DIVIDE L B BAR\nY 4\n");
        EXPECT_TRUE(hasSaid("Blocks: 3"));
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            const auto* const bar = ZrDbBlockReference::cast(walk.impEntity());
            // The cast gives null for the curve, which passes; a block must keep the world's Z
            // axis as its normal.
            EXPECT_TRUE(!bar || bar->normal().isEqualTo(ZrGeVector3d::kZAxis));
        }
    }
}

// The plane of a spline is worked out from places that have few digits behind the point.
TEST_F(Marks, BlocksLieInSlopesOfSurveyedPlaces)
{
    // The LISP line turns the last block's normal, group 210, into the user's system as a
    // direction. Its third value is 1 if the block lies flat in that sloping plane.
    type("LINE 0,0 0,0,9 \n-BLOCK BAR\n0,0 L \n"
         "UCS 3 4500000,5700000,0 4500020,5700010,20 4499980,5700020,10\n"
         "SPLINE 0,0 1,1 2,0 3,1 \n\n\nZOOM E\nDIVIDE L B BAR\nN 3\n"
         "(strcat \"upright: \" (rtos (caddr (trans (cdr (assoc 210 (entget (entlast)))) 0 1 T)) 2 4))\n");
    EXPECT_TRUE(hasSaid("upright: 1.0000")) << said();
}

TEST_F(Marks, SymbolsHaveTheirNames)
{
    newDrawing();
    type("ATTDEF\n\nNAME\nName\nK1\n0,0\n1\n0\n-BLOCK\nRELAY\n0,0\nALL\n\nLINE\n1,1\n9,1\n\n");
    type("DIVIDE\n5,1\nB\nRELAY\nN\n2\n");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("NAME: K1"));
}

// Its mark lies as the user draws. Files keep the angle back from there.
TEST_F(Marks, PointsFollowTheUsersSystem)
{
    newDrawing();
    type("UCS\nZ\n30\nPOINT\n2,2\n");
    const auto angle = [this] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        // The cast isn't checked, so the point has to be the first entity in the drawing.
        return rounded(ZrDbPoint::cast(walk.impEntity())->markAngle() * 180 / M_PI);
    };
    // The system is turned by 30, and 360 - 30 = 330. Rotating the point by 30 more leaves 300.
    EXPECT_EQ(angle(), 330);
    type("ROTATE\nL\n\n0,0\n30\n");
    EXPECT_EQ(angle(), 300);
}
