/*
 * Types whole dialogues of the drawing commands and compares a short text about the drawing with
 * what is expected. A long table covers the options and the refused answers of each command. The
 * tests after it use clicks, a resting pointer, held keys and pictures of the screen for what
 * typing alone can't show. System variables outlast a test's drawings here, so tests that change
 * DYNMODE and the like set them back at their end.
 */
#include "support/CurveDrafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include "fonts/shape_compiler.h"
#include "host/application.h"
#include "pal/messages.h"

using Curves = CurveDrafting;

// Many cases contain an answer that has to be refused, followed by a good one. If the bad one were
// taken, the rest of the input would answer the wrong questions, and figure or prompt would
// differ.
TEST_F(Curves, AreDrawnAsTheyAreAskedFor)
{
    const struct {
        // Each line break is one Enter, so an empty line accepts what is offered or ends a chain.
        // One too many or too few shifts all answers after it.
        const char* typed;
        // After a vertex, "~" gives the bulge of the segment that begins there and "=a>b" its
        // widths at both ends. The bulge is the tangent of a quarter of the arc's angle, negative
        // if it runs clockwise: 90 degrees give 0.414, a half circle 1, 270 degrees 2.414. So a
        // chord of -2 at radius 2 leaves 300 of 360 degrees, and tan 75 is 3.732. Arcs show their
        // angles counterclockwise, whichever way they were drawn. In faces of a PFACE a negative
        // number hides the edge that starts at that point.
        const char* drawn;
    } cases[] = {
        {"CIRCLE\n3,4\n3,4\n2\n", "circle 3,4 r2\n"}, // two points on one place are no length
        {"CIRCLE\n3,4\nD\n2\nCIRCLE\n5,5\n\n", "circle 3,4 r1\ncircle 5,5 r1\n"}, // as large as the last one
        {"CIRCLE\n3,4\n3,4.0000000001\n2\n", "circle 3,4 r2\n"}, // nor where rounding parts them
        {"CIRCLE\n0,0\n4,0,3\n", "circle 0,0 r4\n"},             // it lies flat
        {"LINE 0,3,2 9,3,2 \nCIRCLE 0,0 PER 1,3\n", "line 0,3 9,3\ncircle 0,0 r3\n"},
        {"LINE 4,0,3 4,9,3 \nLINE 0,0 0,9 \nOFFSET 0,0 END 4,0 0,5 1,5 \n", // nobody sees the height
         "line 4,0 4,9\nline 0,0 0,9\nline 4,0 4,9\n"},
        {"CIRCLE\n2P\n1,1\n5,1\n", "circle 3,1 r2\n"},
        {"CIRCLE\n3P\n0,0\n4,0\n0,3\n", "circle 2,1.5 r2.5\n"},
        {"CIRCLE\n3P\n0,0\n4,0\n8,0\n0,4\n", "circle 2,2 r2.828\n"},
        {"CIRCLE\n3P\n0,0\n0,0\n4,0\n0,3\n", "circle 2,1.5 r2.5\n"}, // two points on one place lead nowhere
        {"ARC\n2,0\n2,0\n0,2\n-2,0\n", "arc 0,0 r2 0-180\n"},
        {"ARC\n2,0\n0,2\n-2,0\n", "arc 0,0 r2 0-180\n"},
        {"ARC\n-2,0\n0,2\n2,0\n", "arc 0,0 r2 0-180\n"},
        {"ARC\nC\n0,0\n2,0\n0,5\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nC\n0,0\nA\n-90\n", "arc 0,0 r2 270-0\n"},
        {"ARC\n2,0\nC\n0,0\nL\n2\n", "arc 0,0 r2 0-60\n"},
        {"ARC\n2,0\nC\n0,0\nL\n-2\n", "arc 0,0 r2 0-300\n"},
        {"ARC\n2,0\nC\n0,0\nL\n5\n0,2\n", "arc 0,0 r2 0-90\n"}, // longer than the circle is wide
        {"ARC\n2,0\nE\n0,2\n0,0\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nE\n0,2\nA\n90\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nE\n0,2\nA\n-90\n", "arc 2,2 r2 180-270\n"},
        {"ARC\n2,0\nE\n0,2\nD\n90\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nE\n0,2\nR\n2\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nE\n0,2\nR\n-2\n", "arc 2,2 r2 270-180\n"},
        {"ARC\n2,0\nE\n0,2\nR\n1\nR\n2\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nC\n0,0\nA\n-90\nLINE\n\n3\n\n", "arc 0,0 r2 270-0\nline 0,-2 -3,-2\n"},
        {"ARC\n2,0\nE\n0,5\n0,0\nLINE\n\n3\n\n", "arc 0,0 r2 0-90\nline 0,2 -3,2\n"}, // only its direction
        {"ARC\n2,0\nE\n0,2\n@0,-2\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n2,0\nE\n0,2\n0,2\n0,0\n", "arc 0,0 r2 0-90\n"}, // no arc ends in its centre
        {"ARC\n2,0\nC\n0,0\n0,0\n0,2\n", "arc 0,0 r2 0-90\n"},
        {"ARC\n0.3,0.1\nC\n0,0\n0.9,0.3\n-1,3\n", "arc 0,0 r0.316 18.435-108.435\n"}, // nor at its start
        {"ARC\n0,-2\n2,0\n0,2\nARC\n\n-4,2\n0,-2\n",
         "arc 0,0 r2 270-90\narc 0,0 r2 90-270\n"}, // straight on: no arc
        {"PLINE\n0,0\nW\n1\n2\n10,0\nA\n10,10\nL\n0,10\nC\n",
         "closed 0,0=1>2 10,0~1=2>2 10,10=2>2 0,10=2>2\n"},
        {"PLINEWID\n0\nPLINE\n0,0\n4,0\n4,4\nU\nL\n2\nA\nS\n7,1\n8,0\n\n", "open 0,0 4,0 6,0~-1 8,0\n"},
        {"PLINE\n0,0\n\n", ""},
        {"PLINE\n0,0\nA\nA\n-90\n2,2\n\n", "open 0,0~-0.414 2,2\n"},
        {"PLINE\n2,0\nA\nA\n90\nCE\n0,0\n\n", "open 2,0~0.414 0,2\n"},
        {"PLINE\n0,0\nA\nA\n90\nR\n2\n\n\n", "open 0,0~0.414 2.828,0\n"}, // straight on
        {"PLINE\n2,0\nA\nCE\n0,0\n0,5\n\n", "open 2,0~0.414 0,2\n"},      // only its direction
        {"PLINE\n2,0\nA\nCE\n0,0\nA\n-90\n\n", "open 2,0~-0.414 0,-2\n"},
        {"PLINE\n2,0\nA\nCE\n0,0\nL\n-2\n\n", "open 2,0~3.732 1,-1.732\n"}, // the larger part
        {"PLINE\n0,0\nA\nD\n90\n2,0\n\n", "open 0,0~-1 2,0\n"},
        {"PLINE\n2,0\nA\nR\n2\n0,2\n\n", "open 2,0~0.414 0,2\n"},
        {"PLINE\n2,0\nA\nR\n-2\n0,2\n\n", "open 2,0~2.414 0,2\n"},
        {"PLINE\n2,0\nA\nR\n2\nA\n90\n90\n\n", "open 2,0~0.414 2,2.828\n"},
        {"PLINE\n2,0\nA\nR\n1\n0,2\n\n", ""}, // too small
        {"PLINE\n2,0\nA\nS\n3,0\n4,0\n\n", ""},
        {"POLYGON\n4\nE\n0,0\n0,0\n10,0\n", "closed 0,0 10,0 10,10 0,10\n"},
        {"POLYGON\n4\n0,0\nC\n1\n", "closed -1,-1 1,-1 1,1 -1,1\n"},
        {"ELLIPSE\n0,0\n10,0\n3\n", "ellipse 5,0 ratio 0.6\n"},
        {"ELLIPSE\nC\n0,0\n1,0\n4\n", "ellipse 0,0 ratio 0.25\n"},
        {"ELLIPSE\n0,0\n0,0\n10,0\n3\nELLIPSE\nC\n0,0\n0,0\n1,0\n4\n",
         "ellipse 5,0 ratio 0.6\nellipse 0,0 ratio 0.25\n"}, // no axis without a length
        {"ELLIPSE\n0,0\n10,0\nR\n60\n", "ellipse 5,0 ratio 0.5\n"},
        {"ELLIPSE\n0,0\n10,0\nR\n90\n3\n", "ellipse 5,0 ratio 0.6\n"}, // only a line would be seen
        {"ELLIPSE\nA\nC\n0,0\n0,10\n4\n0\n90\n", "ellipse 0,0 ratio 0.4 from 0,10 to -4,0\n"},
        {"ELLIPSE\nA\nC\n0,0\n4,0\n10\n0\nI\n\n", "ellipse 0,0 ratio 0.4 from 0,10 to 0,-10\n"},
        {"ELLIPSE\nA\nC\n0,0\n10,0\n4\nP\n0\n45\n", "ellipse 0,0 ratio 0.4 from 10,0 to 7.071,2.828\n"},
        {"ELLIPSE\nA\nC\n0,0\n10,0\n5\n45\nP\n180\n", "ellipse 0,0 ratio 0.5 from 4.472,4.472 to -10,0\n"},
        {"ELLIPSE\nA\nC\n0,0\n10,0\n5\nP\n45\nA\nI\n180\n",
         "ellipse 0,0 ratio 0.5 from 7.071,3.536 to -7.071,-3.536\n"},
        {"ELLIPSE\nA\nC\n0,0\n10,0\n4\n20\n20\n", "ellipse 0,0 ratio 0.4\n"}, // no empty arc
        {"ELLIPSE\nA\nC\n0,0\n0,10\n4\n0\nI\n-90\n", "ellipse 0,0 ratio 0.4 from 4,0 to 0,10\n"},
        {"ANGDIR\n1\nELLIPSE\nA\nC\n0,0\n0,10\n4\n0\n90\nELLIPSE\nA\nC\n0,0\n0,10\n4\n0\nI\n90\nANGDIR\n0\n",
         "ellipse 0,0 ratio 0.4 from 4,0 to 0,10\nellipse 0,0 ratio 0.4 from 4,0 to 0,10\n"}, // a quarter
        {"ELLIPSE\nA\nC\n0,0\n8,-6\n5\n0\n90\nLINE\n0,0\n@5<0\n\n", // angles count as before
         "ellipse 0,0 ratio 0.5 from 8,-6 to 3,4\nline 0,0 5,0\n"},
        {"SNAPSTYL\n1\nSNAPISOPAIR\n1\nELLIPSE\nI\n0,0\n10\nSNAPSTYL\n0\n", "ellipse 0,0 ratio 0.577\n"},
        {"DONUT\n10\n2\n5,5\n\n", "closed 2,5~1=4>4 8,5~1=4>4\n"},
        {"SOLID\n0,0\n4,0\n0,2\n4,2\n2,4\n\n\n", "solid 0,0 4,0 0,2 4,2\nsolid 0,2 4,2 2,4 2,4\n"},
        {"3DFACE\nI\n0,0\n4,0\nI\n4,3\n0,3\n4,6\n\n\n",
         "face 0,0 hidden 4,0 4,3 hidden 0,3\nface 4,3 hidden 0,3 4,6 4,6\n"},
        {"3DFACE\n0,0\n4,0\nI\n4,3\n\n\n", "face 0,0 4,0 4,3 hidden 4,3 hidden\n"},
        {"XLINE\n1,1\n1,5\n4,1\n\n", "endless 1,1 0,1\nendless 1,1 1,0\n"},
        {"XLINE\nH\n1,1\n2,5\n\nXLINE\nV\n1,1\n\n", "endless 1,1 1,0\nendless 2,5 1,0\nendless 1,1 0,1\n"},
        {"XLINE\nA\n30\n1,1\n\nXLINE\nA\n\n2,1\n\n", "endless 1,1 0.866,0.5\nendless 2,1 0.866,0.5\n"},
        {"LINE\n1,1\n5,5\n\nXLINE\nA\nR\n3,3\n45\n1,1\n\n", "line 1,1 5,5\nendless 1,1 0,1\n"},
        {"XLINE\nB\n0,0\n10,0\n0,10\n-5,0\n\n", "endless 0,0 0.707,0.707\nendless 0,0 0,1\n"},
        {"PLINE\n1,1\n9,1\n9,5\n\nXLINE\nO\n2\n5,1\n5,4\n9,4\n5,4\n\n",
         "open 1,1 9,1 9,5\nendless 5,3 1,0\nendless 7,4 0,1\n"},
        {"LINE\n1,1\n9,1\n\nXLINE\nO\nT\n5,1\n5,4\n\nOFFSETDIST\n1\n", "line 1,1 9,1\nendless 5,4 1,0\n"},
        {"3DPOLY\n0,0\n1,0,1\n1,1,2\n5,5\nU\nC\nLINE\n\n4,0\n\n",
         "polyline in space: 3 closed\nline 0,0 4,0\n"},
        {"3DPOLY\n0,0\nU\n1,0\nU\n2,2\n\n", "polyline in space: 2\n"},
        {"CIRCLE\n0,0\n5\n3DPOLY\n2,2\n\n", "circle 0,0 r5\n"}, // nobody would see a single point
        {"3DMESH\n1\n2\n3\n0,0\n1,0\n2,0\n0,1,1\n1,1,1\n2,1\n", "grid of 2 x 3\n"},
        {"PFACE\n0,0\n2,0\n3,1\n2,2\n0,2\n-1,1\n\n1\n2\n0\n3\n4\n5\n-6\n\n\n",
         "faces on 6 points: 1,2,3,-4 -1,4,-5,0 -1,5,-6,0\n"},
        {"PFACE\n0,0\n2,0\n3,1\n\n1\n-2\nC\nRED\n3\n\n\n", "faces on 3 points: 1,-2,3,0\n"},
        {"RAY\n1,1\n1,5\n4,1\n\n", "endless 1,1 0,1\nendless 1,1 1,0\n"},
        {"POLYGON\n4\n4,4\nI\n5\nPOLYGON\n\n4,4\n\n6,4\nPOLYGON\n\n4,4\nC\n6,4\nPLINETYPE\n0\nPOLYGON\n\n4,"
         "4\n\n1\n"
         "PLINETYPE\n2\nPOLYGON\n\n4,4\nI\n1\n",
         "closed 0.464,0.464 7.536,0.464 7.536,7.536 0.464,7.536\nclosed 6,4 4,6 2,4 4,2\n"
         "closed 6,2 6,6 2,6 2,2\nold closed 3,3 5,3 5,5 3,5\n"
         "closed 3.293,3.293 4.707,3.293 4.707,4.707 3.293,4.707\n"},
        {"LINE\n0,0\n4,0\n\nPLINE\n\n4,4\nA\n2,4\nU\n8,4\nA\n8,6\n0,6\nU\nL\n9,9\nU\nCL\n",
         "line 0,0 4,0\nclosed 4,0 4,4 8,4~1 8,6~0.535\n"}, // from the line's end; Undo draws on as before
        {"PLINE\n0,0\n4,0\nA\n0,0\n4,4\n\n", "open 0,0 4,0~1 4,4\n"}, // none leads straight back
        {"-LAYER\nLO\n0\n\n3DPOLY\n0,0\n1,1\n3,3\nU\n2,1\nC\n", "polyline in space: 3 closed\n"},
    };
    // The same input has to draw the same figure whether or not input fields are shown at the
    // pointer.
    for (const int sizesShown : {0, 3}) {
        set(L"DYNMODE", sizesShown);
        set(L"DYNPICOORDS", 1); // what is typed isn't relative
        for (const auto& [typed, expected] : cases) {
            newDrawing();
            type(typed);
            EXPECT_EQ(drawn(), expected) << typed << sizesShown;
            // A case whose figure is right still fails if its command goes on asking, or if it
            // ended early and a left-over Enter has started it again.
            EXPECT_EQ(prompt(), "Command: ") << typed << sizesShown;
            close();
        }
    }
    set(L"DYNMODE", 0);
    set(L"DYNPICOORDS", 0);
}

// With TAN or PER as the first point, the click names only the circle. Where the line begins is
// settled by the second point, whose direction the line must keep.
TEST_F(Curves, AreLeftAsFarAndInTheDirectionThatIsTyped)
{
    newDrawing();
    type("CIRCLE\n5,5\n2\nLINE\nPER\n");
    clickAt(7, 5);
    type("@5<45\n\nLINE\nTAN\n");
    clickAt(7, 5);
    type("@0,3\n\n");
    // At 45 degrees the perpendicular line leaves at 5 + 2 * 0.7071 = 6.414 and ends 5 further on,
    // at 9.95. A line straight up touches the circle at 7,5.
    EXPECT_EQ(drawn(), "circle 5,5 r2\nline 6.414,6.414 9.95,9.95\nline 7,5 7,8\n");
    type("ERASE L \nERASE L \nLINE\nTAN\n");
    clickAt(6.2, 6.6); // the circle has two such tangents: the nearer one
    type("@3,0\n\n");
    EXPECT_EQ(drawn(), "circle 5,5 r2\nline 5,7 8,7\n");
    type("ERASE L \nLINE\nTAN\n");
    // The same direction as before, but a click on the lower half: the line now touches at 5,3
    // instead of 5,7.
    clickAt(6.2, 3.4);
    type("@3,0\n\n");
    EXPECT_EQ(drawn(), "circle 5,5 r2\nline 5,3 8,3\n");
    type("ERASE L \nCIRCLE\n8,3\n2\nPLINE\nTAN\n");
    clickAt(5.2, 7);
    type("W 0.5 0.5 TAN\n"); // the belt begins where its first line touches
    clickAt(8.2, 5);
    type("9,8\n\n");
    // Both circles have radius 2, so the belt runs parallel to the line between the centres, along
    // 3,-2 or 0.832,-0.555. The points of contact lie 2 across from the centres: 5 + 2 * 0.555 =
    // 6.109 and 5 + 2 * 0.832 = 6.664.
    EXPECT_EQ(drawn(),
              "circle 5,5 r2\ncircle 8,3 r2\nopen 6.109,6.664=0.5>0.5 9.109,4.664=0.5>0.5 9,8=0.5>0.5\n");
    type("ERASE L \nRAY\nTAN\n");
    clickAt(5.2, 7);
    type("TAN\n");
    clickAt(8.2, 5);
    type("\n");
    EXPECT_EQ(drawn(), "circle 5,5 r2\ncircle 8,3 r2\nendless 6.109,6.664 0.832,-0.555\n");
}

// A line can't begin as a tangent of another line, so LINE asks for its first point again. A
// circle can touch one: its diameter then stands upright on the line, from 4,1 to 4,5, which gives
// the centre 4,3.
TEST_F(Curves, OnlyCirclesTouchLines)
{
    newDrawing();
    type("LINE\n1,1\n9,1\n\nLINE\nTAN\n");
    clickAt(4, 1);
    EXPECT_EQ(prompt(), "First point: ");
    key(zr::Key::Escape);
    type("CIRCLE\n2P\nTAN\n");
    clickAt(4, 1);
    type("4,5\n");
    EXPECT_EQ(drawn(), "line 1,1 9,1\ncircle 4,3 r2\n");
}

TEST_F(Curves, TellWhatIsLeftOfAnglesWithWholeTurns)
{
    // Each entry stops where its command asks for an included angle.
    for (const char* const typed :
         {"ARC 2,0 C 0,0 A ", "ARC 2,0 E 0,2 A ", "PLINE 2,0 A CE 0,0 A ", "ELLIPSE A 0,0 4,0 1 0 I "})
        for (const bool isMore : {false, true}) {
            // 2321 is 6 * 360 + 161. The message must name the 161 degrees that are left, and must
            // not appear when 161 itself is typed.
            type(typed + std::string(isMore ? "2321" : "161") + "\n");
            EXPECT_EQ(hasSaid("less than once. This one turns by 161."), isMore) << typed;
            key(zr::Key::Escape);
        }
}

TEST_F(Curves, GoOnAtTheHeightOfAnArc)
{
    newDrawing();
    // The half circle lies at height 5 and ends at 3,5. Enter at LINE's first question takes that
    // end, and LIST shows whether its height came along.
    type("ARC\n7,5,5\n5,7\n3,5\nLINE\n\n3\n\nLIST\nL\n\n");
    EXPECT_TRUE(hasSaid("From: X=3.0000  Y=5.0000  Z=5.0000"));
}

TEST_F(Curves, StayInThePlaneOfTheirFirstPoint)
{
    newDrawing();
    // The later points have no height of their own and would get 1 from ELEV, 4 below the first.
    // Measured in space, the first radius would be 5 instead of 3, and the second 2.828 instead of
    // 2.
    type("ELEV\n1\n0\nCIRCLE\n0,0,5\n3,0\nCIRCLE\n2P\n0,0,5\n4,0\nELLIPSE\n0,0,5\n4,0\n2,1\n");
    EXPECT_EQ(drawn(), "circle 0,0 r3\ncircle 2,0 r2\nellipse 2,0 ratio 0.5\n");
}

TEST_F(Curves, AreSeenBeforeTheyAreDrawn)
{
    for (const char* typed :
         {"CIRCLE\n3,3\n", "PLINE\n1,1\n3,3\n", "ARC\n1,1\n2,2\n", "ELLIPSE\n1,1\n5,1\n"}) {
        // Taken before the command starts, so that its preview is part of the difference.
        const Imvel::Image before = picture();
        type(typed);
        move({700, 300});
        EXPECT_NE(picture(), before) << typed;
        cancel();
        // A cancelled command may keep what it has drawn so far. Without this the next case would
        // begin with it in the picture.
        type("ERASE\nALL\n\n");
    }
}

TEST_F(Curves, AreSeenAsFarAsTheyAreTypedWhereverThePointerIs)
{
    for (const char* const command : {"PLINE", "SPLINE", "MLINE", "POLYSOLID", "SOLID"}) {
        type(std::string(command) + " 2,2 ");
        // Taken after the first point and without moving the pointer, so that what differs later
        // comes from the two typed points.
        const Imvel::Image before = picture();
        type("6,2 6,6 ");
        constexpr int littleLessThanOneSide = 300;
        EXPECT_GT(differentPixels(before, picture()), littleLessThanOneSide) << command;
        cancel();
    }
}

TEST_F(Curves, StayInSightWhileMoreIsAskedThanTheNextPoint)
{
    type("ZOOM 0,0 12,8\n");
    // Each entry draws two sides and then stops at a question that isn't about the next point: an
    // option's value, a centre or a radius.
    for (const char* const typed :
         {"PLINE 2,2 10,2 10,5 A\nS\n", "PLINE 2,2 10,2 10,5 A\nR\n", "PLINE 2,2 10,2 10,5 W\n",
          "PLINE 2,2 10,2 10,5 L\n", "HATCH W 2,2 10,2 10,5 A\nCE\n", "AREA 2,2 10,2 10,5 A\nA\n"}) {
        type(typed);
        move({700, 300});
        // One pixel is to lie on the outline and the other beside it, so they differ as long as it
        // is shown. The comparison after ERASE is the counter-check: without an outline both must
        // be alike.
        EXPECT_NE(shownPixel(600, 200), shownPixel(600, 250)) << typed;
        cancel();
        type("ERASE ALL \n");
        EXPECT_EQ(shownPixel(600, 200), shownPixel(600, 250)) << typed;
    }
}

TEST_F(Curves, AndShapesOutOfFiles)
{
    // The shape has the number 5 and the name BOX. Users type the name, while the text about the
    // drawing shows the number.
    const std::string file =
        ownHome.write("marks.shx", zr::compileShapes("*5,5,BOX\n024,020,02C,028,0\n").bytes);
    type("SHAPE\nBOX\n");
    EXPECT_TRUE(hasSaid("No loaded file has a shape \"BOX\""));
    cancel();
    type("LOAD\n" + file + "\nLOAD\n?\n");
    EXPECT_TRUE(hasSaid("marks.shx"));
    type("SHAPE\n?\n\n");
    EXPECT_TRUE(hasSaid("BOX"));
    // The name is found in small letters too. The second SHAPE takes the name from the first by
    // Enter, but is offered size 1 and angle 0, not the 2 and 90 used before.
    type("SHAPE\nbox\n3,4\n2\n90\nSHAPE\n\n5,5\n\n\n");
    EXPECT_EQ(drawn(), "shape 5 3,4 size 2 turned 90\nshape 5 5,5 size 1 turned 0\n");
    // No file was written under this name. What is said about it isn't checked; the cancel ends
    // the command whatever it asks next.
    type("LOAD\n" + file + "x\n");
    cancel();
}

TEST_F(Curves, AreAsSmoothAsAskedFor)
{
    // The first Enter passes the question before the percentage. 20001 is one above the limit, so
    // the same question comes again with its offer unchanged.
    type("VIEWRES\n\n20001\n");
    EXPECT_EQ(prompt(), "Smoothness of circles in percent, 1 to 20000 <1000>: ");
    // U has to take the 50 back too, which shows in the next offer being 1000 again.
    type("50\nU\nVIEWRES\n\n");
    EXPECT_EQ(prompt(), "Smoothness of circles in percent, 1 to 20000 <1000>: ");
    cancel();
}

// Ctrl turns an arc into the rest of its circle. From 2,0 to 0,2 it then runs clockwise through
// 270 degrees and arrives heading right, so the line that follows goes to 3,2 and not to -3,2. In
// the polyline the 90 degrees between the points become 270, with a bulge of -2.414.
TEST_F(Curves, AreTheRestOfTheCircleWithCtrlHeld)
{
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"ARC\n2,0\nC\n0,0\n0,2\nLINE\n\n3\n\n", "arc 0,0 r2 90-0\nline 0,2 3,2\n"},
        {"ARC\n2,0\nE\n0,2\nR\n2\n", "arc 0,0 r2 90-0\n"},
        {"ARC\n2,0\n0,2\n-2,0\n", "arc 0,0 r2 0-180\n"}, // that goes through the second point
        {"PLINE\n0,0\nA\n2,2\nR\n2\n0,4\n\n", "open 0,0~-2.414 2,2~-2.414 0,4\n"},
    };
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        // Held during the whole dialogue and let go before the drawing is read, so that the next
        // case starts without it.
        host().driver().hold(zr::Key::Control);
        type(typed);
        host().driver().release(zr::Key::Control);
        type("");
        EXPECT_EQ(drawn(), expected) << typed;
        close();
    }
}

// The second point decides the direction: 9,7 lies level with the point of contact at 5,7, and 5,9
// straight above it.
TEST_F(Curves, EndlessLinesTouchWhatTheUserSnapsTo)
{
    const struct {
        const char* first;
        double x, y;
        const char* then;
        const char* expected;
    } cases[] = {
        {"TAN", 5, 7, "9,7\n\n", "circle 5,5 r2\nendless 5,7 1,0\n"},
        {"PER", 5, 7, "5,9\n\n", "circle 5,5 r2\nendless 5,7 0,1\n"},
    };
    for (const auto& each : cases) {
        newDrawing();
        type("CIRCLE\n5,5\n2\nXLINE\n" + std::string(each.first) + "\n");
        clickAt(each.x, each.y);
        type(each.then);
        EXPECT_EQ(drawn(), each.expected) << each.first;
        close();
    }
}

TEST_F(Curves, TouchWhatIsClickedButNotWhereTheMouseRests)
{
    newDrawing();
    type("LINE 9,1 11,1 \nOSMODE 128\n"); // perpendicular to whatever is clicked
    // Draws a circle around 5,5 with the pointer resting on the line and returns its radius as
    // text. The circle is the last object, so the last "r" is the one before the radius. CIRCLERAD
    // is set anew each time, since each circle drawn changes what is offered next.
    const auto radius = [this](int sizesShown, const std::string& typed, bool clicks) {
        set(L"DYNMODE", sizesShown);
        set(L"CIRCLERAD", 3.);
        type("CIRCLE 5,5\n");
        moveTo(10, 1);
        type(typed);
        if (clicks)
            clickAt(10, 1);
        const std::string all = drawn();
        type("ERASE L \n");
        return all.substr(all.rfind('r'));
    };
    for (const int sizesShown : {0, 3}) {
        // The foot of the perpendicular from 5,5 to the line's level is 5,1, which gives 4. The
        // clicked place itself would be 6.4 away.
        EXPECT_EQ(radius(sizesShown, "", true), "r4\n");
        EXPECT_EQ(radius(sizesShown, "2\n", false), "r2\n");
        EXPECT_EQ(radius(sizesShown, "\n", false), "r3\n") << "as large as the last one";
    }
    // Tab fixes the typed size, so the click after it no longer changes the radius.
    EXPECT_EQ(radius(3, "2\t", true), "r2\n");
    set(L"DYNMODE", 0);
    set(L"OSMODE", 0);
}

TEST_F(Curves, EndWhereTheirSizesSayInWhateverOrderTheseAreTyped)
{
    set(L"DYNMODE", 3);
    // Tab leads from the length to the angle and back. Both orders mean 5 backwards at 30 degrees:
    // 5 - 5 * 0.866 = 0.67 and 5 - 2.5 = 2.5.
    for (const char* const typed : {"-5\t30\n\n", "\t30\t-5\n\n"}) {
        newDrawing();
        type("LINE 5,5\n");
        moveTo(8, 7);
        type(typed);
        EXPECT_EQ(drawn(), "line 5,5 0.67,2.5\n") << typed;
        close();
    }
    set(L"DYNMODE", 0);
}

// Only who clicks shows a direction. Elsewhere the mouse has just been left.
TEST_F(Curves, DontTurnToARestingMouseWhenTheirSizeIsTypedOrOffered)
{
    for (const int sizesShown : {0, 3}) {
        set(L"DYNMODE", sizesShown);
        for (const char* const size : {"2\n", "2\t\n"}) {
            type("POLYGON\n4\n4,4\nI\n");
            // Lies off the axes of the figure, so a polygon or helix that followed the pointer
            // would come out turned.
            move({700, 150});
            type(sizesShown ? size : "2\n");
            // The lower edge is level: the corners lie 2 * 0.7071 = 1.414 to each side of 4,4.
            EXPECT_EQ(drawn(), "closed 2.586,2.586 5.414,2.586 5.414,5.414 2.586,5.414\n") << sizesShown;
            type("ERASE ALL\n\n");
        }
        for (const char* const radius : {"1\n", "\n"}) { // which is offered
            type("HELIX\n5,5\n");
            move({700, 150});
            type(radius + std::string("1\n3\nLIST\nL\n\n"));
            // LIST shows where the helix starts: radius 1 to the right of 5,5, though the pointer
            // rests elsewhere.
            EXPECT_TRUE(hasSaid("X=6.0000  Y=5.0000")) << sizesShown << radius << said();
            type("ERASE ALL\n\n");
        }
    }
    set(L"DYNMODE", 0);
}
