// Solids that remember how they were made.
#include "host/application.h"
#include "modules/selection/selection_rules.h"
#include "support/Drafting.h"
#include "support/solids.h"
#include "support/temporary_folder.h"

namespace
{
constexpr double pi = M_PI;

class SolidHistory : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"SOLIDHIST", 1);
    }
    Volumes volumes() { return volumesOf(database()); }
    // Turns drawing units into pixels for the view from above that a new drawing starts with; it
    // doesn't fit once a test has turned or zoomed the view. Pixels count downward and fractions
    // are cut off: 5,4 becomes 444,443.
    static Pixel at(double x, double y)
    {
        constexpr double pixels = 88.89; // of a unit
        return {static_cast<int>(x * pixels), static_cast<int>(799.5 - y * pixels)};
    }
    // Control is held for this one click, which picks a part of a solid instead of the whole, and
    // is let go before the grips are used, where the key has another meaning.
    void clickPiece(double x, double y)
    {
        host().driver().hold(zr::Key::Control);
        click(at(x, y));
        host().driver().release(zr::Key::Control);
    }
    // The click takes hold of a grip, so the solid or piece has to be picked before. The text may
    // be a point, a way with @ or a bare number.
    void dragGrip(Pixel from, const char* to)
    {
        click(from);
        type(std::string(to) + "\n");
        key(zr::Key::Escape); // lets the selection go
    }
};
} // namespace

TEST_F(SolidHistory, GripsChangeTheSizesOfAPiece)
{
    // The box of 4 by 3 by 2 drawn out to x = 7 has 6 * 3 * 2 = 36. The torus, its tube of radius
    // 1 now running at 3 from the middle, has 2 * pi * pi * 3.
    struct Case {
        const char* typed;
        Pixel edge, grip;
        const char* to;
        double volume;
    };
    const Case cases[] = {{"BOX\n1,1\n5,4\n2\n", at(2, 1), at(5, 2.5), "7,2.5", 36},
                          {"BOX\n1,1\n5,4\n2\n", at(2, 1), at(1, 2.5), "3,2.5", 12},
                          {"CYLINDER\n5,4\n2\n3\n", at(5, 2), at(7, 4), "8,4", 27 * pi},
                          // from above nobody sees the height change: it moves
                          {"CYLINDER\n5,4\n2\n3\n", at(5, 2), at(5, 4), "6,5,1", 12 * pi},
                          {"CONE\n5,4\n2\n3\n", at(5, 2), at(3, 4), "2,4", 9 * pi},
                          {"SPHERE\n5,4\n2\n", at(5, 2), at(5, 6), "5,7", 36 * pi},
                          {"TORUS\n5,4\n2\n1\n", at(8, 4), at(3, 4), "2,4", 6 * pi * pi}};
    for (const Case& each : cases) {
        type(each.typed);
        click(each.edge);
        dragGrip(each.grip, each.to);
        ASSERT_EQ(volumes().size(), 1U) << each.typed;
        EXPECT_NEAR(volumes()[0], each.volume, 1e-3) << each.typed << each.to;
        type("ERASE\nALL\n\n");
    }
}

// Ctrl goes through what the grip in the middle can do.
TEST_F(SolidHistory, LoftsChangeHowTheyLeaveTheirSections)
{
    type("CIRCLE\n5,4,0\n3\nCIRCLE\n5,4,5\n1\nCIRCLE\n5,4,10\n3\nLOFT\nALL\n\n\n");
    const double smooth = volumes().at(0), ruled = 2 * 5 * pi * (9 + 3 + 1) / 3;
    // The smooth loft has to hold clearly less than two cut cones, or the last check would pass
    // without the key having done anything.
    ASSERT_LT(smooth, ruled - 1);
    click(at(8, 4));
    click(at(5, 4));
    constexpr int control = 17;
    key(control);
    click(at(5, 4));
    EXPECT_NEAR(volumes().at(0), ruled, 0.01);
}

TEST_F(SolidHistory, SizesAreTypedWhileAGripIsHeld)
{
    set(L"DYNMODE", 3);
    type("CYLINDER\n5,4\n2\n3\n");
    click(at(5, 2));
    click(at(7, 4));
    // The grip is drawn 0.5 away, but the number typed next is the new radius itself, not an
    // addition to 2: 9 * 3 * pi.
    move(at(7.5, 4));
    type("3\n"); // the radius
    set(L"DYNMODE", 0);
    EXPECT_NEAR(volumes().at(0), 27 * pi, 1e-6);
}

TEST_F(SolidHistory, PartsArePickedWhereNoLineIs)
{
    // The boxes have 32 and 24 and share 8. Without the second one 32 are left, and 48 after the
    // move is the first box with its top raised from 2 to 3: 4 * 4 * 3.
    type("BOX\n1,1\n5,5\n2\nBOX\n3,2\n7,4\n3\nUNION\nALL\n\n");
    clickPiece(6, 3);
    type("ERASE\n");
    EXPECT_EQ(volumes(), Volumes{32});
    set(L"SOLIDHIST", 0);
    type("BREP\nALL\n\n");
    clickPiece(3, 3); // now a face
    type("MOVE\n0,0,0\n0,0,1\n");
    EXPECT_EQ(volumes(), Volumes{48});
    clickPiece(3, 3);
    // The way asks for 2 to the side and 1 up, of which the face takes just the part square to
    // itself: the top goes from 3 to 4.
    dragGrip(at(3, 3), "@2,0,1");
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("To: X=5.0000  Y=5.0000  Z=4.0000")) << "only across itself";
    type("U\nU\n");
    clickPiece(3, 3);
    type("ERASE\n");
    EXPECT_TRUE(hasSaid("One object")) << "without it nothing is closed";
    EXPECT_EQ(volumes(), Volumes{48});
}

TEST_F(SolidHistory, ABoreMovesByItsMiddleAlsoFromAbove)
{
    // The bore is 1 deep and open at the top. Erasing it at its new place gives back the full 7 *
    // 4 * 2 = 56.
    type("BOX\n1,1\n8,5\n2\nCYLINDER\n3,3,2\n0.5\n-1\nSUBTRACT\n1,2\n\n3,2.5\n\n");
    clickPiece(3, 2.5);
    dragGrip(at(3, 3), "6,3");
    clickPiece(6, 2.5);
    type("ERASE\n");
    EXPECT_EQ(volumes(), Volumes{56}) << said();
}

TEST_F(SolidHistory, PiecesGiveTheirFacesToTheNextClick)
{
    type("BOX\n1,1\n5,5\n2\nBOX\n3,2\n7,4\n3\nUNION\nALL\n\n");
    clickPiece(6, 3);
    clickPiece(2, 2); // a second piece
    clickPiece(6, 3); // neither is meant alone
    type("MOVE\n0,0,0\n0,0,1\n");
    EXPECT_EQ(volumes(), Volumes{48}) << "both have moved, whole";
    type("U\n");
    // No other piece is picked between these two clicks, so the second goes on to the top of this
    // one. Raising its 4 by 2 by 1 adds 8 to 48.
    clickPiece(6, 3);
    clickPiece(6, 3);
    clickPiece(2, 2); // of the other one
    type("MOVE\n0,0,0\n0,0,1\n");
    EXPECT_EQ(volumes(), Volumes{56}) << "only the top of the higher one";
    type("U\n");
    zredSetAutoDrillDownSelection(true); // a module wants faces
    clickPiece(6, 3);
    zredSetAutoDrillDownSelection(false);
    type("MOVE\n0,0,0\n0,0,1\n");
    EXPECT_EQ(volumes(), Volumes{56}) << "at the first click";
}

TEST_F(SolidHistory, StaysInDrawingsAndEndsWithBrep)
{
    const TemporaryFolder folder;
    const std::string file = (folder / "pieces.dwg").string();
    type("BOX\n1,1\n5,5\n2\nCYLINDER\n3,3\n1\n2\nSUBTRACT\n1,2\n\n3,2\n\nSAVEAS\n\n" + file + "\n");
    close();
    type("OPEN\n" + file + "\n");
    EXPECT_NEAR(volumes().at(0), 32 - 2 * pi, 1e-6);
    clickPiece(3, 2);
    // The rim goes from 1 to 1.5 away from the middle of the bore, so 2 * 2.25 * pi is taken out
    // instead of 2 * pi. That there is a grip shows that the pieces came back from the file.
    dragGrip(at(3, 2), "3,1.5");
    EXPECT_NEAR(volumes().at(0), 32 - 4.5 * pi, 1e-6);
    clickPiece(3, 1.5);
    dragGrip(at(3, 1.5), "3,3"); // no radius is left
    EXPECT_TRUE(hasSaid("can't be made in that shape"));
    EXPECT_NEAR(volumes().at(0), 32 - 4.5 * pi, 1e-6);
    type("BREP\nALL\n\n");
    clickPiece(3, 1.5);
    type("ERASE\n");
    EXPECT_NEAR(volumes().at(0), 32 - 4.5 * pi, 1e-6);
}

TEST_F(SolidHistory, FilletsGoAlong)
{
    type("BOX\n1,1\n5,5\n2\nFILLETEDGE\nR\n1\n1,1,1\n\n\n");
    // What a rounding of radius 1 takes from a square corner, for a length of 1. It grows with the
    // square of the radius, hence 2.25 for 1.5 and 4 for 2.
    const double cut = 1 - pi / 4;
    ASSERT_NEAR(volumes().at(0), 32 - 2 * cut, 1e-6);
    click(at(3, 1));
    dragGrip(at(5, 3), "7,3");
    EXPECT_NEAR(volumes().at(0), 48 - 2 * cut, 1e-6);
    click(at(4, 1));
    dragGrip(at(1, 2), "1.5"); // where the rounding begins
    EXPECT_NEAR(volumes().at(0), 48 - 2 * 2.25 * cut, 1e-6) << "a bare number is the radius";
    click(at(4, 1));
    dragGrip(at(1, 2.5), "1,3");
    EXPECT_NEAR(volumes().at(0), 48 - 2 * 4 * cut, 1e-6);
}

TEST_F(SolidHistory, ChamfersRoundASmoothCornerGoAlong)
{
    type("BOX 1,1 5,4 2\nFILLETEDGE R 1 1,1,1  \nCHAMFEREDGE D 0.5 0.5 1,3,2  \n");
    const double before = volumes().at(0);
    click(at(4, 1));
    dragGrip(at(5, 2.5), "7,2.5");
    // Drawn out by 2, the box gains that length of its section of 3 by 2, less the chamfer's
    // triangle of 0.5 * 0.5 / 2 = 0.125 at the front.
    const double wider = before + 2 * (3 * 2 - 0.125);
    EXPECT_NEAR(volumes().at(0), wider, 1e-4);
    click(at(4, 1));
    dragGrip(at(1.5, 3), "9");
    EXPECT_TRUE(hasSaid("distance is too large"));
    EXPECT_NEAR(volumes().at(0), wider, 1e-4);
    type("VPOINT -1,-2,1.5\nZOOM E\nSOLIDEDIT F D 1.293,1.293,1  X X\n");
    // The chamfer now runs into a sharp corner along 6 and 3. Its two parts overlap there in 0.5 *
    // 0.5 * 0.5 / 3, which was subtracted twice and is added once.
    EXPECT_NEAR(volumes().at(0), 6 * 3 * 2 - (6 + 3) * 0.125 + 0.125 / 3, 1e-4) << "without the rounding";
}

// Without a click on the whole solid, also where the rounded piece was cut from another one since.
TEST_F(SolidHistory, RadiiChangeAtTheRoundingThatIsPicked)
{
    const double cut = 1 - pi / 4;
    type("BOX 1,1 5,5 2\nFILLETEDGE R 1 1,1,1  \n");
    clickPiece(3, 1);
    dragGrip(at(1, 2), "1.5");
    EXPECT_NEAR(volumes().at(0), 32 - 2 * 2.25 * cut, 1e-6) << "of the piece";
    // The middle of the arc is now 1.5 * (1 - sqrt(0.5)), or about 0.44, from the corner at 1,1 in
    // both directions. The first click picks the piece there and the second goes on to its face.
    clickPiece(1.44, 1.44);
    clickPiece(1.44, 1.44);
    dragGrip(at(1, 2.5), "1");
    EXPECT_NEAR(volumes().at(0), 32 - 2 * cut, 1e-6) << "of the face or its edge";
    type("BOX 0,0 8,7 2\nSUBTRACT 8,3  3,1  ");
    ASSERT_NEAR(volumes().at(0), 112 - 32 + 2 * cut, 1e-6);
    clickPiece(3, 1);
    dragGrip(at(1, 2), "1.5");
    EXPECT_NEAR(volumes().at(0), 112 - 32 + 2 * 2.25 * cut, 1e-6) << "of a hole";

    // The same rim is built with 0.25 and with 0.5, and the wanted volume is measured rather than
    // reckoned, as the rounding also follows the rounded corner.
    const char* const rim = "ERASE ALL \nBOX 1,1 7,5 2\nFILLETEDGE R 1 1,1,1  \nFILLETEDGE R ";
    type(rim + std::string("0.25 4.5,1,2  \n"));
    const double wanted = volumes().at(0);
    type(rim + std::string("0.5 4.5,1,2  \n"));
    ASSERT_LT(volumes().at(0), wanted - 0.1);
    clickPiece(3, 1);
    dragGrip(at(4.5, 1.5), "0.25");
    EXPECT_NEAR(volumes().at(0), wanted, 1e-6) << "all along the rim";
}

// The pocket changes how the edges are numbered, and an upright one comes to lie where the rounded one was.
TEST_F(SolidHistory, FilletsStayAtTheirEdgesWhenPiecesMove)
{
    type("BOX 0,0,0 20,12,0 6\nBOX 9,3,3 13,7,3 9\nVPOINT 1,-2,1.5\nZOOM E\nSUBTRACT 0,0,0\n\n9,3,12\n\n"
         "FILLETEDGE R 1.5 0,6,6\n\n\n");
    const double cut = (1 - pi / 4) * 2.25 * 12;
    ASSERT_NEAR(volumes().at(0), 1440 - 48 - cut, 1e-4);
    // Moves the block and not the pocket, which now overlaps it only from y = 6 to 7: 4 * 1 * 3 =
    // 12 are cut out where it was 48.
    type("VSCURRENT E\nZOOM E\nMOVE SU 1,0,0.7\n\n0,0 0,6\n");
    EXPECT_NEAR(volumes().at(0), 1440 - 12 - cut, 1e-4);

    type("ERASE ALL \nVSCURRENT 2\nBOX 0,0,0 30,20,0 2\nBOX 5,5,0 10,10,0 9\nZOOM E\nUNION ALL \n"
         "FILLETEDGE R 1 7.5,5,2  \n");
    const double before = volumes().at(0);
    type("MOVE SU 0,10,0 SU 7.5,5,9  0,0,0 0,0,5\n");
    EXPECT_FALSE(hasSaid("can't be made in that shape")) << "both at once: one alone would leave the other";
    EXPECT_NEAR(volumes().at(0), before, 1e-4);
}

// In both parts of an edge where a pocket has come between them, and nowhere else.
TEST_F(SolidHistory, FilletsNeitherSpreadNorEndWherePocketsComeOut)
{
    const double cut = 1 - pi / 4;
    const std::string block =
        "BOX 0,0,0 20,12,0 6\nBOX 8,4,3 12,8,3 6\nVPOINT 1,-2,1.5\nZOOM E\nSUBTRACT 0,0,0  8,4,9 \n";
    // The pocket comes to stand across the front edge and takes 4 of its 20, so the rounding is
    // left along 16. Of the pocket itself 4 * 2 * 3 = 24 lie in the block.
    type(block + "FILLETEDGE R 1.2 2,0,6  \nVSCURRENT C\nZOOM E\nMOVE SU 10,6,3  0,0 0,-6\n");
    EXPECT_NEAR(volumes().at(0), 1440 - 24 - 16 * 1.44 * cut, 1e-4);

    type("ERASE ALL \nVSCURRENT 2\n" + block +
         "FILLETEDGE R 1 2,0,0  \nFILLETEDGE R 1.5 20,0,2  \nVSCURRENT C\nZOOM E\nMOVE SU 2.5,0,2  0,0 "
         "10,0\n");
    const double moved = volumes().at(0);
    type("ERASE ALL \nVSCURRENT 2\nBOX 10,0,0 30,12,0 6\nBOX 8,4,3 12,8,3 6\nZOOM E\nSUBTRACT 10,0,0  8,4,9 "
         "\nFILLETEDGE R 1 12,0,0  \nFILLETEDGE R 1.5 30,0,2  \n");
    EXPECT_NEAR(moved, volumes().at(0), 1e-4) << "as if it had been built there";
}

TEST_F(SolidHistory, PiecesStayWhereTheirFilletsWouldLoseAnEdge)
{
    type("BOX 0,0,0 10,7 2\nPLINE 3,2 5,2 A 5,4 L 3,4 A CL\nEXTRUDE L  2\nSUBTRACT 0,0,0  4,2,0 \n"
         "FILLETEDGE R 0.2 4,2,2  \n");
    const double before = volumes().at(0);
    // The slot reaches from x = 2 to 6. Moved by 3 it would break out through the side at x = 0
    // and lose its round end; moved by 0.5 it stays inside and keeps the volume.
    type("MOVE SU 4,2  0,0 -3,0\n");
    EXPECT_TRUE(hasSaid("can't be made in that shape: it stays as it is"));
    EXPECT_EQ(volumes().at(0), before);
    type("MOVE SU 4,2  0,0 -0.5,0\n");
    EXPECT_NEAR(volumes().at(0), before, 1e-4) << "moved";
}

// It is a corner of the tower's, one of both blocks', whose chamfer then lies in two tops, or where both meet
// a third.
TEST_F(SolidHistory, BlendsStayWithFlushPiecesThatPart)
{
    const double cut = 1 - pi / 4;
    const std::string tower = "BOX 0,0,0 20,12,0 6\nBOX 8,0,0 12,4,0 9\n",
                      row = "BOX 0,0,0 10,5,0 5\nBOX 10,0,0 20,5,0 5\n",
                      moveRight = "MOVE SU 20,2.5,0  0,0,0 ";
    // The volumes are those after the move: the tower, shifted by 1, shares 4 * 3 * 6 = 72 with
    // the block, which makes 1440 + 144 - 72 = 1512. In the last case the rounding fills an inner
    // corner, so it adds.
    const struct {
        std::string pieces, blend, moved;
        double volume;
    } cases[] = {
        {tower, "FILLETEDGE R 1 12,0,7.5  \n", "MOVE SU 8,0,7.5  0,0 0,-1\n", 1512 - 9 * cut},
        {row, "FILLETEDGE R 1 10,0,5  \n", moveRight + "0,-2,0\n", 500 - 20 * cut},
        {row, "CHAMFEREDGE D 1 2 10,0,5  \n", moveRight + "0,0,2\n", 500 - 20},
        {row + "BOX 4,1,0 16,3,0 9\n", "FILLETEDGE R 0.5 10,1,5  \n", moveRight + "0,0,2\n",
         596 + 12 * 0.25 * cut},
    };
    for (const auto& each : cases) {
        type(each.pieces + "VPOINT 1,-2,1.5\nZOOM E\nUNION ALL \n" + each.blend + each.moved);
        EXPECT_NEAR(volumes().at(0), each.volume, 1e-4) << each.blend << each.moved;
        type("ERASE ALL \n");
    }
}

TEST_F(SolidHistory, FilletsGoWithTheirPieceAndNotToAnother)
{
    // The rounding belongs to the first box alone, so what is left is the second one, whole: 4 * 2
    // * 3 = 24.
    type("BOX 1,1 5,5 2\nBOX 4,2 8,4 3\nUNION ALL \nFILLETEDGE R 0.5 1,1,1  \n");
    clickPiece(1, 3);
    type("ERASE\n");
    EXPECT_NEAR(volumes().at(0), 24, 1e-6);

    type("ERASE ALL \nBOX 1,1 9,5 2\nBOX 4,0 6,2 2\nSUBTRACT 1,3  5,0 \nFILLETEDGE R 0.5 2,1,2  \n");
    clickPiece(5, 2);
    type("ERASE\n");
    EXPECT_TRUE(hasSaid("One object doesn't give up")) << "half of the edge is sharp";
    type("BOX 9,6 10,7 2\nUNION ALL \n");
    const double before = volumes().at(0);
    clickPiece(5, 2);
    type("ERASE\n");
    EXPECT_EQ(volumes().at(0), before) << "nor does it take the rounded piece along";
}

TEST_F(SolidHistory, EarlierFilletsChangeUnderLaterOnes)
{
    const double cut = 1 - pi / 4;
    type("BOX\n1,1\n7,5\n2\nFILLETEDGE\nR\n1\n1,1,1\n\n\nFILLETEDGE\nR\n0.5\n7,5,1\n\n\n");
    ASSERT_NEAR(volumes().at(0), 48 - 2 * 1.25 * cut, 1e-6);
    click(at(4, 1));
    dragGrip(at(1, 2), "1.5");
    // The squares of both radii add up, 2.25 + 0.25 = 2.5, so the later rounding has been made
    // again unchanged.
    EXPECT_NEAR(volumes().at(0), 48 - 2 * 2.5 * cut, 1e-6);
}

TEST_F(SolidHistory, PiecesGoAndStayWithoutTheirFillets)
{
    const double cut = 1 - pi / 4;
    type("BOX\n1,1\n5,5\n2\nCYLINDER\n3,3\n1\n2\nSUBTRACT\n1,2\n\n3,2\n\nFILLETEDGE\nR\n1\n1,1,1\n\n\n");
    clickPiece(3, 2);
    type("ERASE\n");
    EXPECT_NEAR(volumes().at(0), 32 - 2 * cut, 1e-6);
    type("U\n-VIEW\nSWISO\nSOLIDEDIT\nF\nD\n1.293,1.293,1\n\nX\nX\n");
    EXPECT_NEAR(volumes().at(0), 32 - 2 * pi, 1e-6);
}

TEST_F(SolidHistory, BareNumbersAreRadiiAndWaysOfFaces)
{
    // A bare number means two things here: for the box 3 is how far the side goes, from 4 to 7
    // long, while for the cylinder 1 is the new radius, though the cursor was moved outward.
    type("BOX\n1,1\n5,5\n2\nCYLINDER\n9,4\n2\n3\n");
    click(at(3, 1));
    click(at(5, 3));
    move(at(6, 3.2));
    type("3\n");
    key(zr::Key::Escape);
    click(at(9, 2));
    click(at(11, 4));
    move(at(11.5, 4));
    type("1\n");
    EXPECT_NEAR(volumes().at(0), 7 * 4 * 2, 1e-6);
    EXPECT_NEAR(volumes().at(1), 3 * pi, 1e-6);
}

TEST_F(SolidHistory, PiecesAreSeenWithinTheWholeWhereTheUserWantsIt)
{
    const auto hasLineAt = [&](Pixel place) {
        const Imvel::Image seen = picture();
        // The picture's rows count from the bottom and a click's from the top, hence the turned
        // row. A line is taken to be there if one of five pixels around the place differs from the
        // one 20 to the right, which must itself be bare.
        const Imvel::ImagePixel* const row = seen.row(seen.height() - 1 - place.y) + place.x;
        return std::any_of(row - 2, row + 3, [&](Imvel::ImagePixel pixel) { return pixel != row[20]; });
    };
    type("BOX\n1,1\n5,5\n2\nBOX\n3,2\n7,4\n2\nUNION\nALL\n\n");
    // The second box's side at x = 3 lies inside the first, and their tops are level, so a line
    // here can only come from the pieces.
    const Pixel sideOfSecond = at(3, 3);
    for (const char* const form : {"", "-BLOCK\nJoined\n0,0\nALL\n\n-INSERT\nJoined\n0,0\n1\n1\n0\n"}) {
        type(form);
        EXPECT_FALSE(hasLineAt(sideOfSecond)) << form;
        type("SHOWHIST\n2\n");
        EXPECT_TRUE(hasLineAt(sideOfSecond)) << form;
        type("U\n");
        EXPECT_FALSE(hasLineAt(sideOfSecond)) << form;
    }
}

TEST_F(SolidHistory, PiecesWithRoundWallsAreFoundInSmallSolids)
{
    set(L"OSMODE", 0);
    type("CYLINDER\n0,0,0\n5\n3\nBOX\n-1,-1,-1\n1,1,-1\n9\nVPOINT 1,-2,1.5\nZOOM E\n"
         "SUBTRACT 5,0,0\n\n1,1,8\n\nVSCURRENT E\nZOOM E\nMOVE SU\n3,-4,1.5\n\n0,0\n1,0\n");
    EXPECT_FALSE(hasSaid("nothing but its faces"));
    set(L"OSMODE", 4133);
}

TEST_F(SolidHistory, PiecesAreChangedWithinTheWhole)
{
    type("BOX\n1,1\n5,5\n2\nBOX\n3,2\n7,4\n2\nUNION\nALL\n\n");
    EXPECT_EQ(volumes(), Volumes{40});
    clickPiece(7, 3);
    dragGrip(at(7, 3), "8,3");
    EXPECT_EQ(volumes(), Volumes{44});
    clickPiece(1, 3);
    type("MOVE\n0,0\n0,9\n"); // apart from the other one now
    EXPECT_EQ(volumes(), Volumes{52});
    type("U\n");
    clickPiece(1, 3);
    type("ERASE\n");
    EXPECT_EQ(volumes(), Volumes{20});
    type("U\n");
    EXPECT_EQ(volumes(), Volumes{44});
    set(L"SOLIDHIST", 0);
    // Joined while the history is off, so the solid keeps its faces but no pieces, and the erasing
    // leaves its 44 + 1.
    type("BOX\n8,7\n9,8\n1\nUNION\nALL\n\n");
    clickPiece(1, 3);
    type("ERASE\n");
    EXPECT_EQ(volumes(), Volumes{45}) << "now it is nothing but its faces";
}

TEST_F(SolidHistory, AHoleIsPickedAtItsRim)
{
    type("BOX\n1,1\n5,5\n2\nCYLINDER\n3,3,-1\n1\n4\nSUBTRACT\n1,2\n\n3,2\n\n");
    clickPiece(3, 2);
    type("ERASE\n");
    EXPECT_EQ(volumes(), Volumes{32});
    type("U\nERASE\nSU\n3,2,2\n\n");
    EXPECT_EQ(volumes(), Volumes{32}) << "typed with its height, too";
}

TEST_F(SolidHistory, FlushPiecesArePickedWhereTheyLieAtTheirCommonEdge)
{
    type("BOX 1,1,1 5,5,1 2\nBOX 5,1,1 7,5,1 3\nUNION ALL \n");
    // The fronts of both boxes lie in one plane at y = 1. The first ends at x = 5, so at 6 it is
    // the second that goes.
    clickPiece(6, 1);
    type("ERASE\n");
    EXPECT_EQ(volumes(), Volumes{32});
    type("U\nERASE\nSU\n6,1,1\n\n");
    EXPECT_EQ(volumes(), Volumes{32}) << "typed";
}

TEST_F(SolidHistory, CopiesThatCutAreNotPickedInPlaceOfWhatIsSeen)
{
    type("CYLINDER\n3,4\n2\n3\nCYLINDER\n3,4\n1\n3\nSUBTRACT\n3,2\n\n3,3\n\n"); // a pipe
    type("COPY\nALL\n\n0,0\n5,0\n\nBOX\n9,3.5\n11,4.5\n2\nINTERSECT\n8,2\n11,4\n\n");
    // The door is cut from a copy of the outer cylinder, which thus lies under the click as well.
    // It reaches only to the old radius 2, so growing the wall to 3 adds the full ring.
    type("MOVE\nL\n\n5,0\n0,0\nSUBTRACT\n3,2\n\nL\n\n"); // its door
    const double before = volumes().at(0);
    clickPiece(3, 2);
    dragGrip(at(3, 2), "3,1");
    EXPECT_NEAR(volumes().at(0), before + 3 * pi * (9 - 4), 1e-3);
}

TEST_F(SolidHistory, PiecesAreChangedWhereTheWholeHasGone)
{
    type("BOX\n1,1\n5,5\n2\nBOX\n3,2\n7,4\n2\nUNION\nALL\n\nMOVE\nALL\n\n0,0\n0,3\n");
    // The move of the whole has to carry its pieces: the grip that was at 7,3 is now at 7,6, and
    // the volume goes from 40 to 44 as it does without the move.
    clickPiece(7, 6);
    dragGrip(at(7, 6), "8,6");
    EXPECT_EQ(volumes(), Volumes{44});
}

TEST_F(SolidHistory, WhatOthersAreCutFromStays)
{
    type("BOX\n1,1\n5,5\n2\nBOX\n3,2\n7,4\n2\nSUBTRACT\n1,2\n\n7,3\n\n");
    // Of the second box just the 2 * 2 * 2 inside the first is taken away: 32 - 8 = 24.
    ASSERT_EQ(volumes(), Volumes{24});
    clickPiece(1, 3);
    said();
    type("ERASE\n");
    EXPECT_TRUE(hasSaid("One object doesn't give up"));
    EXPECT_EQ(volumes(), Volumes{24});
}
