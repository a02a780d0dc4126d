/*
 * Plays a user at the command line: commands and Lisp expressions are typed into a drawing, and
 * what comes of them is compared with texts and pictures. Objects are put into blocks, shown again
 * at other sizes and angles, exploded, arrayed or written to files. The checks read the objects
 * themselves as text, the messages and the open prompt, or count the pixels in which two pictures
 * differ. Steps within a test build on each other, as the same drawing goes on until another is
 * begun or opened. In the typed texts a line break, and mostly a space, ends an answer, so an
 * empty line accepts a default or ends a selection.
 */
#include "support/CurveDrafting.h"
#include "support/own_home.h"
#include "support/pixels.h"
#include "support/solids.h"
#include "support/temporary_folder.h"

using Blocks = CurveDrafting;

// Can't be turned, nor taken apart.
class Rock : public ZrDbLine
{
    ZR_RX_MEMBERS(Rock)

protected:
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override
    {
        // Vectors aren't moved by a matrix, so a plain move leaves the X axis as it is and goes on
        // to the line. A turn by 90 degrees sends X to Y, and the rock refuses.
        const bool isTurn = !(matrix * ZrGeVector3d::kXAxis).isCodirectionalTo(ZrGeVector3d::kXAxis);
        return isTurn ? Zorv::eNoSuchShape : ZrDbLine::subTransformBy(matrix);
    }
};
ZR_RX_QUEUED_CLASS(Rock, L"ZrDbLine", zrrxInstantiateClass<Rock>)

TEST_F(Blocks, ShowObjectsAgainElsewhere)
{
    newDrawing();
    type("LINE\n1,1\n2,1\n\n-BLOCK\ndoor\n1,1\nALL\n\n");
    EXPECT_EQ(drawn(), "");
    // Seen from the base point 1,1 the line runs from 0,0 to 1,0. Doubled and turned by 90 degrees
    // it ends 0,2 from the insertion point, which gives 5,4 to 5,6.
    type("-INSERT\ndoor\n5,4\n2\n\n90\nEXPLODE\nALL\n\n");
    EXPECT_EQ(drawn(), "line 5,4 5,6\n");
    type("ERASE\nALL\n\n-INSERT\n\nS\n3\nR\n0\n2,2\n");
    const Imvel::Image before = picture();
    // The point 1,2 lies on the circle and picks it alone. ALL would take the reference to the
    // door as well, and the block would hold itself, as is tried further down.
    type("CIRCLE\n1,1\n1\n-BLOCK\ndoor\nY\n1,1\n1,2\n\n"); // what shows it follows
    EXPECT_NE(picture(), before);
    type("EXPLODE\nALL\n\n");
    // The circle stands on the new base point, so the reference at 2,2 has it there as its middle,
    // with three times the radius.
    EXPECT_EQ(drawn(), "circle 2,2 r3\n");
    type("-INSERT\ndoor\n5,4\n\n\n\n-BLOCK\ndoor\nY\n0,0\nALL\n\n");
    EXPECT_TRUE(hasSaid("can't show itself"));
    type("-INSERT\nwindow\n");
    EXPECT_TRUE(hasSaid("no block \"window\""));
}

TEST_F(Blocks, AreSeenAsAProgramChangesThem)
{
    newDrawing();
    type("CIRCLE 0,0 1 -BLOCK Knob\n0,0 L \n-INSERT Knob\n4,4 1 1 0\n-INSERT Knob\n8,4 1 0.5 0\n");
    const Imvel::Image before = picture();
    // Group -2 of a block's record names its first object, here the circle, and group 40 is its
    // radius, which grows from 1 to 2. No command touches the references.
    type("(setq g (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"Knob\")))))"
         "(entmod (subst '(40 . 2.0) (assoc 40 g) g))\n");
    const Imvel::Image changed = picture();
    constexpr int rounding = 50;
    EXPECT_GT(differentPixels(changed, before), rounding);
    // A full regeneration draws everything anew. If it changed more than a few pixels, the picture
    // before it had been out of date.
    type("REGENALL\n");
    EXPECT_LT(differentPixels(picture(), changed), rounding);
    type("UNDO 2\n");
    EXPECT_LT(differentPixels(picture(), before), rounding);

    type("PLINE 0,1 11,1 11,7 0,7 C\nHPNAME SOLID\n-HATCH 1,2 \n"); // round the references
    const Imvel::Image hatched = picture();
    // With radius 1.5 the two references reach from 2.5 to 5.5 and from 6.5 to 9.5 along X, so a
    // strip of hatch is left between them. With 2 they would touch at 6,4.
    type("(setq g (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"Knob\")))))"
         "(entmod (subst '(40 . 1.5) (assoc 40 g) g))\n");
    const Imvel::Image followed = picture();
    EXPECT_GT(differentPixels(followed, hatched), rounding);
    type("REGENALL\n");
    EXPECT_LT(differentPixels(picture(), followed), rounding);

    // The circle was all that the block held, so both references now show nothing.
    type("(entdel (cdr (assoc -2 (tblsearch \"BLOCK\" \"Knob\"))))\n");
    const Imvel::Image erased = picture();
    EXPECT_GT(differentPixels(erased, followed), rounding);
    type("REGENALL\n");
    EXPECT_LT(differentPixels(picture(), erased), rounding);
}

TEST_F(Blocks, AreSeenAnewWhereNoReferenceShowsThem)
{
    // Three ways to show a block without a reference to it: as the arrowhead of a dimension, as
    // that of a leader, and as the content of a multileader.
    const char* const shownBy[] = {
        "DIMBLK Knob\n(entmake '((0 . \"DIMENSION\") (70 . 0) (10 2 3 0) (13 2 1 0) (14 7 1 0)))\n",
        "DIMLDRBLK Knob\n(entmake '((0 . \"LEADER\") (100 . \"ZrDbEntity\") (100 . \"ZrDbLeader\") (71 . 1) "
        "(10 6 4 0) "
        "(10 5 6 0)))\n",
        "(entmake (list '(0 . \"MULTILEADER\") '(300 . \"CONTEXT_DATA{\") '(296 . 1) (cons 341 (tblobjname "
        "\"BLOCK\" "
        "\"Knob\")) '(15 8 6 0) '(302 . \"LEADER{\") '(10 7 5 0) '(11 1 0 0) '(304 . \"LEADER_LINE{\") '(10 "
        "2 2 0) "
        "'(305 . \"}\") '(303 . \"}\") '(301 . \"}\") '(170 . 1)))\n"};
    for (const char* const typed : shownBy) {
        newDrawing();
        type(std::string("CIRCLE 0,0 1 -BLOCK Knob\n0,0 L \n") + typed + "ZOOM C 5,4 9\n");
        const Imvel::Image before = picture();
        // The block gets a four-sided outline in place of the circle. Whatever shows it has to be
        // drawn anew at once, which the comparison with REGENALL then confirms.
        type("PLINE 0,0 1,0 1,1 -2,2 C -BLOCK Knob\nY 0,0 L \n");
        const Imvel::Image changed = picture();
        constexpr int rounding = 20;
        EXPECT_GT(differentPixels(changed, before), rounding) << typed;
        type("REGENALL\n");
        EXPECT_LT(differentPixels(picture(), changed), rounding) << typed;
    }
}

TEST_F(Blocks, KeepTheWidthsOfPolylinesWhenTheyAreStretched)
{
    newDrawing();
    type("PLINE 0,0 W 0.2 0.2 3,0 3,2 \n-BLOCK W\n0,0 L \n-INSERT W\n0,0 2 1 0\nEXPLODE L \n");
    EXPECT_FALSE(hasSaid("have no width"));
    // The drawn polyline went into the block and the reference was exploded, so the first object
    // found in the model is the stretched polyline.
    ZrDbQuickSpaceIterator walk;
    ASSERT_TRUE(walk.setSpace(database()->modelSpaceId()));
    const auto* const polyline = ZrDbPolyline::cast(walk.impEntity());
    ASSERT_TRUE(polyline);
    double across = 0, upright = 0, end = 0;
    polyline->getWidthsAt(0, across, end);
    polyline->getWidthsAt(1, upright, end);
    // A width is measured across its segment. That of the level segment lies along Y, where the
    // factor is 1, and stays 0.2; that of the upright one lies along X, where the factor is 2, and
    // becomes 0.4.
    EXPECT_NEAR(across, 0.2, 1e-9);
    EXPECT_NEAR(upright, 0.4, 1e-9);

    // The same shape again as a polyline of the older kind, and exploded by the insertion itself
    // (E, Y) instead of by EXPLODE.
    type("ERASE ALL \nPLINE 0,0 W 0.2 0.2 3,0 3,2 \nCONVERTPOLY H L \n-BLOCK H\n0,0 L \n-INSERT H\nE Y 0,0 2 "
         "1 0\n");
    EXPECT_FALSE(hasSaid("have no width"));
    type("LIST ALL \n");
    EXPECT_TRUE(hasSaid("Width: 0.4000")) << "one with vertices of its own";
}

TEST_F(Blocks, TellThatStretchedRingsBecomeThin)
{
    newDrawing();
    // The ring is made of arcs with a width. PADS holds a reference to it that is turned by 30
    // degrees, so that the stretch also meets it one level down and askew.
    type("DONUT 1 2 0,0 \n-BLOCK PAD\n0,0 L \n-INSERT PAD\n0,0 1 1 30\n-BLOCK PADS\n0,0 L \n");
    for (const char* const way : {"-INSERT PADS\n0,0 2 1 0\nEXPLODE L \n", "-INSERT PAD\nE Y 0,0 2 1 0\n"}) {
        type(way);
        EXPECT_TRUE(hasSaid("have no width")) << way;
    }
    // Equal factors keep arcs round, so the width can stay and there is nothing to tell.
    type("-INSERT PAD\nE Y 0,0 2 2 0\n");
    EXPECT_FALSE(hasSaid("have no width"));
}

// An ellipse would have no height.
TEST_F(Blocks, KeepRoundWallsWhenTheyAreStretched)
{
    newDrawing();
    type(
        "CIRCLE 0,0 1\nCHPROP L \nT 3 \n-BLOCK tank\n0,0 L \n-INSERT tank\n0,0 2 1 0\nEXPLODE L \nLIST L \n");
    const std::string listed = said();
    // Z takes the factor of X when none is given, so the height goes from 3 to 6. The outline has
    // half axes of 2 and 1: its area is 2 pi, or 6.2832, and its circumference 9.6884.
    EXPECT_NE(listed.find("Thickness: 6.0000"), std::string::npos) << listed;
    EXPECT_NE(listed.find("Area: 6.2832"), std::string::npos);
    EXPECT_NE(listed.find("Length: 9.6884"), std::string::npos);
}

TEST_F(Blocks, StretchSolidsThatTheyAreMadeOf)
{
    // The sphere has a volume of 523.6, and the factors multiply to 6, which makes 3141.59. With
    // -3 the solid is mirrored as well, and its volume must not turn negative.
    for (const char* const factors : {"XYZ 3 1 2", "XYZ -3 1 2"}) { // a shoemaker's last in another size
        newDrawing();
        type("SPHERE 0,0 5\n-BLOCK last\n0,0 L \n-INSERT last\n0,0 " + std::string(factors) +
             " 0\nEXPLODE L \nMASSPROP L \nN\n");
        EXPECT_TRUE(hasSaid("3141.59")) << said();
    }
}

TEST_F(Blocks, KeepFlatSidesWithRoundBordersWhenTheyAreStretched)
{
    newDrawing();
    // The box takes a quarter out of the cylinder, but only up to a height of 2 of its 3. The
    // point 3,4 is on the rim of the cylinder, and 9,9 is a corner of the box.
    type("CYLINDER 5,4 2 3\nBOX 5,4 9,9 2\nSUBTRACT 3,4 \n9,9 \n-BLOCK post\n6,4 ALL \n-INSERT post\n6,4 1.3 "
         "0.6 20\n");
    // The first EXPLODE turns the reference into a solid, the second one the solid into its faces.
    type(
        "EXPLODE L \nEXPLODE L \n(strcat \"flat: \" (itoa (sslength (ssget \"_X\" '((0 . \"REGION\"))))))\n");
    // The flat ones are the whole top, the three quarters of the bottom, the ceiling of the notch
    // and its two walls. Their round borders become parts of ellipses, but they have to remain
    // regions.
    EXPECT_TRUE(hasSaid("flat: 5")) << said();
}

// Their faces are splines after the first time.
TEST_F(Blocks, StretchSolidsAgainThatHaveGrown)
{
    struct Case {
        // What is stretched first, what is then united with it, the volume of both together, and
        // that volume after the second stretch.
        const char *first, *second, *volume, *twice;
    };
    for (const Case& each : {Case{"CYLINDER -3,0,0 1.5 3\n", "SPHERE 0,0,0 2\n", "54.42", "108.84"},
                             Case{"SPHERE -3,0,0 1.5\n", "BOX -2,-1,0 2,1,2\n", "29.61", "59.23"}}) {
        newDrawing();
        // The factors 1, 0.5 and 2 multiply to 1: the faces change, the volume doesn't. The
        // cylinder keeps its 21.21, and with the 33.51 of the sphere, less the little that they
        // share, that makes 54.42.
        type("ZOOM C 0,0 20\n" + std::string(each.first) +
             "-BLOCK once\n0,0 L \n-INSERT once\n0,0 XYZ 1 0.5 2 0\nEXPLODE L \n");
        type(std::string(each.second) + "UNION ALL \nMASSPROP L \nN\n");
        EXPECT_TRUE(hasSaid(each.volume)) << said();
        // Only Y is doubled here, so the volume of the union doubles too.
        type("-BLOCK again\n0,0 L \n-INSERT again\n0,0 XYZ 1 2 1 0\nEXPLODE L \nMASSPROP L \nN\n");
        EXPECT_TRUE(hasSaid(each.twice)) << said();
    }
}

// A hand turned in an arm that is turned in a figure of another width.
TEST_F(Blocks, StretchTurnedBlocksInsideOfOthers)
{
    // Builds three levels: the hand, turned by 30 degrees, in an arm that is turned by the given
    // angle, in a man twice as wide as he is high. What is given as clip is typed while the hand
    // is the last object.
    const auto explode = [&](const std::string& clip, const std::string& angle) {
        newDrawing();
        type("CIRCLE 0,0 5\nLINE 0,0 5,0 \n-BLOCK HAND\n0,0 ALL \n-INSERT HAND\n0,0 1 1 30\n" + clip);
        type("-BLOCK ARM\n0,0 ALL \n-INSERT ARM\n0,0 1 1 " + angle + "\n-BLOCK MAN\n0,0 ALL \n");
        type("-INSERT MAN\n0,0 2 1 0\nEXPLODE ALL \nLIST ALL \n");
        return said();
    };
    const std::string listed = explode("", "30");
    // The circle of radius 5 becomes an ellipse with a longer half axis of 10, whichever way it
    // had been turned.
    EXPECT_NE(listed.find("Major axis: 10.0000"), std::string::npos) << listed;
    // After 30 and 30 degrees the line ends at 2.5,4.3301. The stretch comes last and doubles only
    // X, which gives 5,4.3301.
    EXPECT_NE(listed.find("X=5.0000  Y=4.3301"), std::string::npos) << "the line is turned by both";
    // The hand stands at 60 degrees in the first case, askew to the stretch, and at 90 in the
    // second. Either way the clipped one has to be refused.
    for (const char* const angle : {"30", "60"}) // upright, the hand could be stretched whole
        EXPECT_NE(explode("XCLIP L \nN R -9,-9 0,9\n", angle).find("can't be exploded"), std::string::npos)
            << "what is hidden would be seen";
}

// Stakes round an oval stay on their layer.
TEST_F(Blocks, KeepTheLookOfTurnedOnesThatAreStretched)
{
    newDrawing();
    // The stake has one circle on the layer of a new drawing and one on BARK whose color is
    // BYBLOCK. Its turned reference lies on RODS, which has color 30.
    type("CIRCLE 0,0 4\n-LAYER M\nBARK\n\nCIRCLE 0,0 1\nCHPROP L \nC BYBLOCK\n\n-BLOCK\nSTAKE\n0,0 ALL \n"
         "-LAYER M\nRODS\nC\n30\nRODS\n\n-INSERT\nSTAKE\n0,0 1 1 30\n-BLOCK\nPLAN\n0,0 L \n"
         "-INSERT\nPLAN\n0,0 2 1 0\nEXPLODE L \n");
    type("(defun look (e) (list (cdr (assoc 8 (entget e))) (cdr (assoc 62 (entget e)))))\n"
         "(list (look (entnext)) (look (entlast)))\n");
    // The first circle goes to the layer of the reference and needs no color of its own. The
    // second one stays on BARK, where the color of RODS would be lost, so 30 is written into it.
    EXPECT_TRUE(hasSaid("((\"RODS\" nil) (\"BARK\" 30))")) << said();
}

// A turned grid of blocks can't be stretched by itself.
TEST_F(Blocks, KeepInABlockWhatCannotBeStretched)
{
    newDrawing();
    // The order matters: the wide polylines of the grid lie over the first line and under the
    // second one. MINSERT gets two rows, one column and a distance of 2.
    type("PLINE 0,0 W 1 1 1,0 \n-BLOCK part\n0,0 L \nLINE 0,2 5,2 \nMINSERT part\n1,1 1 1 30 2 1 2\nCOLOR "
         "1\nLINE 0,1 5,1 \n");
    type("-BLOCK whole\n0,0 ALL \n-INSERT whole\n0,0 2 1 0\n");
    const Imvel::Image before = picture();
    type("EXPLODE L \n");
    EXPECT_TRUE(hasSaid("can't be exploded: 1")) << said();
    constexpr int rounding = 50;
    EXPECT_LT(differentPixels(picture(), before), rounding); // it covers what it did, and nothing else
    // Two lines, and one reference that holds the grid.
    type("SELECT ALL \n");
    EXPECT_TRUE(hasSaid("3 found"));
    // Two steps back, before the SELECT and the EXPLODE, all of it is a single reference again.
    type("U\nU\nSELECT ALL \n");
    EXPECT_TRUE(hasSaid("1 found"));
}

TEST_F(Blocks, KeepWhatFailsWhereTheyStand)
{
    newDrawing();
    // The rock is made in code, as no command draws one. It goes into the block with the circle,
    // and the reference turns both by 90 degrees, which only the circle accepts.
    inApplication([&] { EXPECT_EQ(zrdbPostToDb(new Rock, database()), Zorv::eOk); });
    type("CIRCLE 0,0 1\n-BLOCK shore\n0,0 ALL \n-INSERT shore\n4,4 1 1 90\nEXPLODE L \n");
    EXPECT_TRUE(hasSaid("can't be exploded: 1")) << said();
    // The circle has come out, and what holds the rock is still there: nothing is lost with the
    // failure.
    type("SELECT ALL \n");
    EXPECT_TRUE(hasSaid("2 found")) << said();
}

// Who selects a part of an object selects the object.
TEST_F(Blocks, TakeWholeObjects)
{
    newDrawing();
    // SU picks a part, here the segment through 1,0. The block takes the whole polyline
    // nevertheless, so nothing is left in the drawing until OOPS brings it back.
    type("PLINE 0,0 3,0 3,2 \n-BLOCK B\n0,0 SU 1,0 \n");
    EXPECT_EQ(drawn(), "");
    type("OOPS\n");
    EXPECT_NE(drawn(), "");
}

// A parts list shows the size of the ring: first of the one in the block, then of the one that is back.
TEST_F(Blocks, GiveFieldsBackToWhatReturns)
{
    newDrawing();
    type(R"(CIRCLE 4,5 2
(setq c (entlast))
(setq area (entmakex (list '(0 . "TEXT") '(10 3 9 0) '(40 . 0.4) (cons 1 (strcat "%<\\ZrObjProp Object(%<\\_ObjId " (cdr (assoc 5 (entget c))) ">%).Area \\f \"%lu2%pr2\">%")))))
-BLOCK
RING
4,5 4,3 
OOPS
SCALE 4,3  4,5 2
REGEN
(princ (cdr (assoc 1 (entget area))))
)");
    // The ring that is back was scaled from radius 2 to 4, so its area is 16 pi, or 50.27. A text
    // that still looked at the one in the block would say 12.57.
    const std::string told = said();
    EXPECT_NE(told.find("50.27"), told.npos) << told;
}

// Programs keep with a lamp which switch it has. What the copy of the line names is a circle, and no
// original.
TEST_F(Blocks, CopiesNameOneAnotherInDataOfPrograms)
{
    // Each way carries the line from 0,0 to 4,0, which is where the search below looks for the
    // copy.
    for (const char* const way :
         {"COPY ALL  0,0 4,0\n\n", "-BLOCK\nB\n0,0 ALL \n-INSERT\nB\n4,0\n\n\n\nEXPLODE L \n",
          "COPYCLIP ALL \nERASE ALL \nCIRCLE 50,0 1\nPASTECLIP 4,0\n"}) {
        newDrawing();
        type(R"((regapp "OFFICE")
CIRCLE 3,3 2
(setq c (entlast))
LINE 0,0 5,1 
(entmod (append (entget (entlast)) (list (list -3 (list "OFFICE" (cons 1005 (cdr (assoc 5 (entget c)))))))))
)");
        type(way);
        // Follows the handle that the copied line keeps for the program. It has to lead to a
        // circle (the first value) that isn't the one drawn first (nil for the second).
        type(R"((setq l (ssname (ssget "_X" '((0 . "LINE") (10 4.0 0.0 0.0))) 0))
(setq named (handent (cdr (assoc 1005 (cdr (cadr (assoc -3 (entget l '("OFFICE")))))))))
(princ (list (cdr (assoc 0 (entget named))) (equal named c)))
)");
        const std::string told = said();
        EXPECT_NE(told.find("(CIRCLE nil)"), told.npos) << told;
    }
}

TEST_F(Blocks, AskForTheirAttributes)
{
    newDrawing();
    type("ATTDEF\n\nNUMBER\nWhich room\n0\n2,2\n0.5\n0\n-BLOCK\nroom\n2,2\nALL\n\n");
    type("-INSERT\nroom\n5,4\n\n\n\n");
    EXPECT_EQ(prompt(), "Which room <0>: ");
    // An attribute's value may hold a space, so here a space must not end the answer as it does at
    // other prompts.
    type("12 b\n");
    said();
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("12 b"));
}

TEST_F(Blocks, AreInsertedInManyWays)
{
    const std::string folder = ownHome.folder;
    newDrawing();
    type("LINE\n0,0\n2,0\n\n-BLOCK\nA\n0,0\nL\n\n");
    // The line of A runs from 0,0 to 2,0. With the corner 7,6 the factors are the distances from
    // 5,5, which are 2 and 1. With B the end 2,0 becomes the base: doubled and turned it goes to
    // 5,5, and the start comes to lie 4 below.
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"-INSERT\nA\n5,5\n2\n1\n90\n", "line 5,5 5,9\n"},
        {"-INSERT\nA\n5,5\n7,6\n0\n", "line 5,5 9,5\n"}, // the opposite corner
        {"-INSERT\nA\n5,5\nXYZ\n-2\n\n\n0\n", "line 5,5 1,5\n"},
        {"-INSERT\nA\nX\n3\nR\n0\n1,1\n", "line 1,1 7,1\n"},
        {"-INSERT\nA\nS\n2\nR\n90\nB\n2,0\n5,5\n", "line 5,1 5,5\n"}, // its end goes to the point
        {"-INSERT\nA\nRE\nY\nN\nN\n1,1\n\n\n0\n1,2\n\n", "line 1,1 3,1\nline 1,2 3,2\n"},
        {"-INSERT\n*A\n5,5\n1\n0\n", "line 5,5 7,5\n"},
        {"MINSERT\n*A\n", ""},
        {"MINSERT\nA\n1,1\n1\n1\n0\n2\n3\n4\n5\n", "3 columns, 5 apart, 2 rows, 4 apart\n"},
    };
    for (const auto& [typed, expected] : cases) {
        type(typed);
        EXPECT_EQ(prompt(), "Command: ") << typed;
        // Exploding shows where the contents of a reference lie. The grid of MINSERT stays whole,
        // so its rows and columns are compared instead.
        type("EXPLODE\nALL\n\n");
        EXPECT_EQ(drawn(), expected) << typed;
        type("ERASE\nALL\n\n");
        cancel();
    }
    EXPECT_EQ(variable<std::string>(L"INSNAME"), "A");

    type("CIRCLE\n0,0\n1\nSAVEAS\n\n" + folder + "/round\nERASE\nALL\n\n");
    // A is there already, so the command asks whether to replace it. N ends it without a question
    // for a point.
    type("-INSERT\nA=" + folder + "/round\nN\n");
    EXPECT_EQ(prompt(), "Command: ");
    type("-INSERT\nA=" + folder + "/round\nY\n"); // the saved drawing has a block A of its own, unused
    type("3,3\n\n\n\nEXPLODE\nALL\n\n");
    EXPECT_EQ(drawn(), "circle 3,3 r1\n");
    // A file that is named by its path becomes a block with the name of the file, here "round". B
    // then holds a reference to it.
    type("ERASE\nALL\n\n-INSERT\n" + folder + "/round.dwg\n4,4\n2\n\n\n-BLOCK\nB\n0,0\nALL\n\n");
    // The file "nested" shows B, and B shows "round". If "round" took its contents from there, it
    // would hold itself.
    type("-INSERT\nB\n0,0\n\n\n\nSAVEAS\n\n" + folder + "/nested\n-INSERT\nround=" + folder + "/nested\nY\n");
    EXPECT_TRUE(hasSaid("can't show itself"));
    type("-INSERT\n?\n\n");
    EXPECT_TRUE(hasSaid("3 blocks"));
    type("-INSERT\n" + folder + "/gone.dwg\n");
    EXPECT_TRUE(hasSaid("no block")) << "and the question comes again";
    type("*" + folder + "/round.dwg\n1,1\n3\n\n");
    EXPECT_NE(drawn().find("circle 1,1 r3"), std::string::npos);
    // The name has a dot of its own: what follows it must not be taken for the ending of the file.
    std::filesystem::copy(folder + "/round.dwg", folder + "/Round v1.2.dwg");
    type("ERASE ALL\n\n-INSERT\n" + folder + "/Round v1.2\n2,2\n1\n1\n0\n");
    EXPECT_EQ(variable<std::string>(L"INSNAME"), "Round v1.2");
    type("EXPLODE ALL\n\n");
    EXPECT_EQ(drawn(), "circle 2,2 r1\n");
}

TEST_F(Blocks, AndOtherObjectsStandInRowsAndCircles)
{
    newDrawing();
    // In the rectangular ones rows come before columns, and so do their distances. A cell given by
    // two corners sets both, so 4,-3 puts the columns 4 apart and the rows 3 downwards. A million
    // copies are refused, and the line stays alone.
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"R\n2\n2\n3\n4\n", "line 1,0 2,0\nline 1,3 2,3\nline 5,0 6,0\nline 5,3 6,3\n"},
        {"\n2\n2\n0,0\n4,-3\n", "line 1,0 2,0\nline 1,-3 2,-3\nline 5,0 6,0\nline 5,-3 6,-3\n"}, // a cell
        {"R\n2\n2\n0\n0,0\n3,0\n3\n4\n", // no row lies on another
         "line 1,0 2,0\nline 1,3 2,3\nline 5,0 6,0\nline 5,3 6,3\n"},
        {"R\n1\n1\n", "line 1,0 2,0\n"},
        {"P\n0,0\n4\n\nY\n", "line 1,0 2,0\nline 0,1 0,2\nline -1,0 -2,0\nline 0,-1 0,-2\n"},
        {"P\n0,0\n3\n180\nY\n", "line 1,0 2,0\nline 0,1 0,2\nline -1,0 -2,0\n"},
        {"P\n0,0\n\n-90\n90\nY\n", "line 1,0 2,0\nline 0,-1 0,-2\n"},
        {"P\n0,0\n2\n0\n90\nN\n", "line 1,0 2,0\nline 0,1 1,1\n"},          // its start goes round
        {"P\nB\n2,0\n0,0\n2\n0\n90\nN\n", "line 1,0 2,0\nline -1,2 0,2\n"}, // its end goes round
        {"C\n0,0\n90\n-180\nY\n", "line 1,0 2,0\nline 0,1 0,2\nline -1,0 -2,0\n"},
        {"C\n0,0\n180\n0\nY\n", "line 1,0 2,0\nline -1,0 -2,0\n"},
        {"R\n1000\n1000\n1\n1\n", "line 1,0 2,0\n"},
    };
    // After C comes the angle between the copies. A negative number after that is the angle to
    // fill, so 90 and -180 make three lines, and 0 fills the circle, so 180 makes two.
    for (const auto& [typed, expected] : cases) {
        type("LINE\n1,0\n2,0\n\nARRAY\nALL\n\n");
        type(typed);
        EXPECT_EQ(drawn(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        type("ERASE\nALL\n\n");
    }
    said();
    type("CIRCLE\n5,0\n1\nARRAY\nL\n\nP\n0,0\n2\n0\n90\nN\n");
    EXPECT_FALSE(hasSaid("not the middle")) << "a ring";
    // Copies that aren't turned go round by one point. For a ring that is its center, but for a
    // line it is the start, which the user is told.
    type("LINE\n1,0\n2,0\n\nARRAY\nL\n\nP\n0,0\n2\n0\n90\nN\n");
    EXPECT_TRUE(hasSaid("not the middle"));
}

// The box along the world's axes has another middle there: a wedge had gone round with that.
TEST_F(Blocks, AndBodiesStandInCirclesOnSlopesAsOnTheGround)
{
    for (const char* const system : {"W", "3 0,0 12,3,1 -4,12,5"}) {
        newDrawing();
        said();
        type("UCS " + std::string(system) + "\nWEDGE 3,0 5,1 2\nARRAY L  P 0,0 2 180 N\n");
        EXPECT_FALSE(hasSaid("not the middle")) << system;
        const auto middles = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            zr::MassProperties properties;
            solid.getMassProp(properties);
            return properties.centroid;
        });
        ASSERT_EQ(middles.size(), 2U);
        // The box round the wedge has its middle at 4,0.5. Half a circle moves that by twice its
        // distance from 0,0. As the copy isn't turned, its centroid moves by just as much,
        // wherever it lies in the wedge.
        EXPECT_NEAR(middles[0].distanceTo(middles[1]), 2 * std::hypot(4, 0.5), 1e-9) << system;
    }
}

// The first dimension in the new file is to look as those in the drawing.
TEST_F(Blocks, WrittenAsFilesBringTheStylesInUse)
{
    const TemporaryFolder folder;
    // The setting decides the units of a new drawing and would last beyond this test, so it is put
    // back as soon as the drawing is there.
    const int before = variable<int>(L"MEASUREINIT");
    set(L"MEASUREINIT", 1);
    newDrawing();
    set(L"MEASUREINIT", before);
    // Only a line is written, which uses neither style. They can be in the new file only if the
    // settings in use are carried too.
    type("(command \"_-STYLE\" \"Office\" \"txt\" 0 1 0 \"_N\" \"_N\" \"_N\")\nLINE 0,0 2,0 \n-WBLOCK\n" +
         folder.path() + "/part.dwg\n\n0,0 ALL \nOPEN\n" + folder.path() + "/part.dwg\n");
    type("(princ (list (getvar \"DIMSTYLE\") (getvar \"TEXTSTYLE\")))\n");
    const std::string told = said();
    EXPECT_NE(told.find("(ISO-25 Office)"), told.npos) << told;
}

TEST_F(Blocks, GoIntoFilesOfTheirOwn)
{
    const std::string folder = ownHome.folder;
    newDrawing();
    // The sign = stands for the block that has the name of the file, here A for a.dwg.
    type("LINE\n0,0\n2,0\n\n-BLOCK\nA\n0,0\nL\n\n-WBLOCK\n" + folder + "/a.dwg\n=\n");
    // The point 3,4 is on the circle and picks it alone. With the base 2,2 its middle 3,3 becomes
    // 1,1 in the file.
    type("CIRCLE\n3,3\n1\nLINE\n5,5\n6,6\n\n-WBLOCK\n" + folder + "/ring.dwg\n\n2,2\n3,4\n\n");
    EXPECT_EQ(drawn(), "line 5,5 6,6\n"); // what was written is gone
    type("-WBLOCK\n" + folder + "/all.dxf\n\n*\n-WBLOCK\n" + folder + "/none.dwg\nnobody\n");
    EXPECT_TRUE(hasSaid("no block \"nobody\""));
    cancel(); // it has asked again
    EXPECT_FALSE(std::filesystem::exists(folder + "/none.dwg"));
    const struct {
        const char* file;
        const char* drawn;
    } cases[] = {{"a.dwg", "line 0,0 2,0\n"}, {"ring.dwg", "circle 1,1 r1\n"}, {"all.dxf", "line 5,5 6,6\n"}};
    for (const auto& [file, expected] : cases) {
        newDrawing();
        type("-INSERT\n*" + folder + "/" + file + "\n0,0\n\n\n");
        EXPECT_EQ(drawn(), expected) << file;
    }
    newDrawing();
    // The line covers 30 by 20 units, millions of units away from 0,0. A view that is between 20
    // and 40 high has been fitted to it.
    type("LINE 4512300,5398700 4512330,5398720 \n-WBLOCK\n" + folder + "/far.dwg\n\n0,0\nALL\n\nOPEN\n" +
         folder + "/far.dwg\n");
    const double height = variable<double>(L"VIEWSIZE");
    EXPECT_TRUE(height > 20 && height < 40) << "whoever opens it sees what is in it: " << height;
    type("TILEMODE 0\nCIRCLE 5,5 1\n-WBLOCK\n" + folder + "/sheet.dwg\n\n0,0\nL\n\nOPEN\n" + folder +
         "/sheet.dwg\n");
    EXPECT_EQ(variable<int>(L"TILEMODE"), 1) << "also what comes from a sheet lies in the model";
}
