// FILLET and CHAMFER between all kinds of curves.
#include "support/CurveDrafting.h"
#include "support/solids.h"

#include "database/ZrDbCircle.h"
#include "display/pixel_conversions.h"
#include "host/application.h"
#include "pal/messages.h"
#include "runtime/ZrPoint.h"
#include "selection/ZrEntitySelector.h"
#include "trimming/ZrDbFillet3DPE.h"

using Corners = CurveDrafting;

TEST_F(Corners, AreRoundedOrCutWhereCurvesArePicked)
{
    const struct {
        const char* drawing;
        const char* typed;
        const char* drawn;
    } cases[] = {
        // Each line keeps the part that was picked, also when that is nearer than the arc.
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,7\n\n", "FILLET\nR\n1\n6,3\n4,3.5\n",
         "line 5,3 9,3\nline 4,4 4,7\narc 5,4 r1 180-270\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n1,5\n9,5\n\n", "FILLET\n8,3\n8,5\n",
         "line 1,3 9,3\nline 1,5 9,5\narc 9,4 r1 270-90\n"}, // parallels, whatever the radius
        {"LINE\n1,3\n9,3\n\nLINE\n1,5\n9,5.0001\n\n", "FILLET\n8,3\n8,5\n",
         "line 1,3 9,3\nline 1,5 9,5\narc 9,4 r1 270.001-90.001\n"}, // typed as LIST rounds them
        {"CIRCLE\n3,3\n2\nLINE\n3,1\n10,1\n\n", "FILLET\nR\n0\n4.4142,4.4142\n8,1\n",
         "circle 3,3 r2\nline 3,1 10,1\n"},
        {"CIRCLE\n3,4\n2\nLINE\n1,1\n10,1\n\n", "FILLET\nR\n1\n5,4\n8,1\n",
         "circle 3,4 r2\nline 5.236,1 10,1\narc 5.236,2 r1 138.19-270\n"},
        {"ARC\nC\n3,3\n5,3\n3,5\nARC\nC\n8,3\n8,5\n6,3\n", "FILLET\nR\n1\n4.4142,4.4142\n6.5858,4.4142\n",
         "arc 3,3 r2 33.557-90\narc 8,3 r2 90-146.443\narc 5.5,4.658 r1 213.557-326.443\n"},
        {"ARC\nC\n3,3\n5,3\n3,5\nARC\nC\n9,3\n9,5\n7,3\n", "FILLET\nR\n1\n4.4142,4.4142\n7.5858,4.4142\n",
         "arc 3,3 r2 0-90\narc 9,3 r2 90-180\narc 6,3 r1 180-0\n"}, // half circles go on from what stays
        {"ARC\nC\n3,3\n5,3\n3,5\nLINE\n7,1\n7,6\n\n", "FILLET\nR\n1\n4.4142,4.4142\n7,5\n",
         "arc 3,3 r2 0-90\nline 7,3 7,6\narc 6,3 r1 180-0\n"},
        {"ARC\nC\n5,5\n2,5\n5,2\nLINE\n5,2\n9,4\n\n", // they cross once more before the pick
         "FILLET\nR\n0.5\n2.8787,2.8787\n8.6,3.8\n",
         "arc 5,5 r3 180-267.411\nline 5.111,2.055 9,4\narc 4.887,2.503 r0.5 267.411-296.565\n"},
        {"ARC\nC\n8,5\n5,8\n5,2\nLINE\n4,1\n4,2\n\n", // also where no end is shared
         "FILLET\nR\n0.2\n4.75,7.727\n4,1.5\n",
         "arc 8,5 r4.243 135-199.024\nline 4,1 4,3.552\narc 3.8,3.552 r0.2 0-19.024\n"},
        {"LINE\n1,2\n5,2\n\nARC\nC\n5,5\n8,5\n5,8\n", "FILLET\nR\n0\n3,2\n7.1213,7.1213\n",
         "line 1,2 5,2\narc 5,5 r3 270-90\n"}, // the arc goes on to the line
        {"SPLINE\n1,1\n3,3\n5,1\n\nLINE\n6,4\n6,8\n\n", "FILLET\nR\n0\n3,3\n6,5\n", // straight on
         "spline 1,1 6,-1\nline 6,-1 6,8\n"},
        {"ELLIPSE\nA\nC\n4,4\n7,4\n2\n0\n90\nLINE\n1,6\n1,8\n\n", "FILLET\nR\n0\n4,6\n1,7\n",
         "ellipse 4,4 ratio 0.667 from 7,4 to 1,4\nline 1,4 1,8\n"}, // the shorter way
        {"XLINE\n1,3\n9,3\n\nLINE\n5,4\n5,8\n\n", "FILLET\nR\n1\n9,3\n5,6\n",
         "endless 6,3 1,0\nline 5,4 5,8\narc 6,4 r1 180-270\n"},
        {"XLINE\n1,3\n9,3\n\nXLINE\n9,4\n4009,3\n\n", "FILLET\nR\n0\n8,3\n8,4\n", // a gentle fall
         "endless 4009,3 -1,0\nendless 4009,3 -1,0\n"},
        {"XLINE\n1,3\n9,3\n\nLINE\n1,5\n9,5.0001\n\n", "FILLET\n8,5\n8,3\n", // rounded, as above
         "endless 9,3 -1,0\nline 1,5 9,5\narc 9,4 r1 270-90\n"},
        {"ELLIPSE\nC\n4,4\n7,4\n2\nLINE\n4,1\n10,1\n\n", "FILLET\nR\n1\n7,4\n9,1\n",
         "ellipse 4,4 ratio 0.667\nline 7.004,1 10,1\narc 7.004,2 r1 130.266-270\n"},
        // From the end of the spline the arc would go on at an angle: it has to grow.
        {"LINE\n5,7.3\n5.85,0\n\nSPLINE\n8.2,8\n12.6,8.6\n-2,7.8\n\n",
         "FILLET\nR\n2\n8.34,8.017\n5.12,6.27\n",
         "line 5.195,5.628 5.85,0\nspline 6.936,7.844 -2,7.8\narc 7.181,5.859 r2 97.03-186.642\n"},

        // The last corner of an outline whose ends lie apart.
        {"PLINE\n2,1\n9,1\n9,5\n5,7\n1,5\n1,2\n\n", "FILLET\nR\n0\n5,1\n1,4\n",
         "closed 1,1 9,1 9,5 5,7 1,5\n"},
        {"PLINE\n2,1\n9,1\n9,5\n5,7\n1,5\n1,2\n\n", "CHAMFER\nD\n1\n2\n1,4\n5,1\n",
         "closed 3,1 9,1 9,5 5,7 1,5 1,2\n"},

        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\n", "FILLET\nR\n1\nP\n5,1\n",
         "closed 2,1 8,1~0.414 9,2 9,4~0.414 8,5 2,5~0.414 1,4 1,2~0.414\n"},
        {"(entmake '((0 . \"LWPOLYLINE\") (70 . 1) (10 1 1) (10 9 1) (10 9 5) (10 1 5) (10 1 1)))\n",
         "FILLET\nR\n1\nP\n5,1\n", // others name the first corner twice
         "closed 2,1 8,1~0.414 9,2 9,4~0.414 8,5 2,5~0.414 1,4 1,2~0.414\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\n", "FILLET\nR\n2\nP\n5,1\n", // nothing is left of the short sides
         "closed 3,1 7,1~0.414 9,3~0.414 7,5 3,5~0.414 1,3~0.414\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\n", "FILLET\nR\n1\n5,1\n9,3\n", "closed 1,1 8,1~0.414 9,2 9,5 1,5\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\n", "FILLET\nR\n1\n1,3\n5,1\n", // over its start, and backwards
         "closed 2,1 9,1 9,5 1,5 1,2~0.414\n"},
        {"PLINE\n1,1\n8,1\nA\n9,2\nL\n9,5\n\n", "FILLET\nR\n2\n5,1\n9,4\n", "open 1,1 7,1~0.414 9,3 9,5\n"},
        {"PLINE\n1,1\n8,1\nA\n9,2\nL\n9,5\n\n", "FILLET\nR\n2\nP\n5,1\n", "open 1,1 7,1~0.414 9,3 9,5\n"},
        {"PLINE\n1,1\n8,1\nA\n9,2\nL\n9,5\n\n", "FILLET\nR\n0\n5,1\n9,4\n", "open 1,1 9,1 9,5\n"},
        {"(entmake '((0 . \"LWPOLYLINE\") (10 1 1) (42 . 1e-8) (10 9 1) (42 . 0) (10 9 5)))\n",
         "FILLET\nR\n2\n5,1\n9,4\n", "open 1,1 7,1~0.414 9,3 9,5\n"},  // rounding has left a bulge
        {"PLINE\n1,1\n9,1\n9,2\n1,2\nC\n", "FILLET\nR\n0.6\nP\n5,1\n", // two of them find no room
         "closed 1,1 8.4,1~0.414 9,1.6 9,2 1.6,2~0.414 1,1.4\n"},
        {"PLINE\n1,1\n7,1\nA\nS\n9,3\n7,5\nL\n1,5\nC\n", "FILLET\nR\n1\nP\n3,1\n", // its round end stays
         "closed 2,1 7,1~1 7,5 2,5~0.414 1,4 1,2~0.414\n"},
        {"PLINE\n1,3\n5,3\nA\n4,4\nL\n4,1\n8,1\n\n", "FILLET\nR\n0.5\nP\n2,3\n", // the loop of a hook
         "open 1,3 5,3~2.414 4,4 4,1.5~0.414 4.5,1 8,1\n"},
        {"PLINE\n9,5\nA\nCE\n9,1\n5,1\nCE\n1,1\n1,5\nL\nC\n", "FILLET\nR\n0.5\nP\n5,5\n", // run out to tips
         "closed 6.486,4.111~0.104 5.444,2.832~-0.61 4.556,2.832~0.104 3.514,4.111~-0.707 3.828,5 "
         "6.172,5~-0.707\n"},
        {"PLINE\n1,1\n7,1\nA\nS\n8,3\n7,5\nL\n1,5\nC\n", "FILLET\nR\n0.5\nP\n3,1\n",
         "closed 1.5,1 6.823,1~0.183 7.154,1.125~0.451 7.154,4.875~0.183 6.823,5 1.5,5~0.414 1,4.5 "
         "1,1.5~0.414\n"},
        {"PLINE\n1,1\n7,1\nA\nS\n8,3\n7,5\nL\n1,5\nC\n", "FILLET\nR\n0.5\n3,1\n8,3\n",
         "closed 1,1 6.823,1~0.183 7.154,1.125~0.475 7,5 1,5\n"},
        {"PLINE\n1,8\nA\nCE\n5,8\n5.4,4\nS\n5.6,3.9\n5.4,3.8\nCE\n5,0\n1,0\n\n", // a thin tip makes way
         "FILLET\nR\n0.5\n2.1716,5.1716\n2.2981,2.7019\n",
         "open 1,8~0.294 3.349,4.357~-0.638 3.357,3.45~0.289 1.179,0\n"},
        {"PLINE\n3,3\n6,1\n6,6\n3,4\n\n", "CHAMFER\nD\n0.5\n\n4.5,2\n4.5,5\n", // they meet behind its ends
         "closed 2.666,3.223 6,1 6,6 2.666,3.777\n"},
        {"PLINE\n1,1\n5,1\n\nLINE\n5,1\n5,5\n\n", "FILLET\nR\n1\n2,1\n5,4\n", "open 1,1 4,1~0.414 5,2 5,5\n"},
        {"LINE\n5,5\n5,2\n\nPLINE\n7,0\n4,1\n1,1\n\n", "FILLET\nR\n0\n5,4\n2,1\n", "open 5,5 5,1 1,1\n"},
        {"PLINE\n1,1\n5,1\n\nPLINE\n8,7\n5,5\n5,2\n\n", "FILLET\nR\n1\n2,1\n5,4\n",
         "open 1,1 4,1~0.414 5,2 5,5 8,7\n"},
        {"PLINE\n4,1\n6,1\n6,3\n\nLINE\n5,4\n3,4\n\n", "FILLET\n4.2,1\n3.5,4\n",
         "open 5,4 4,4~1 4,1 6,1 6,3\n"}, // what lies behind the pick stays
        {"PLINE\n1,1\n5,1\n\nARC\nC\n5,4\n7,4\n5,6\n", "FILLET\nR\n1\n2,1\n6.4142,5.4142\n",
         "open 1,1 2.764,1~0.648 3.509,2.667~-1.452 7,4\n"},
        // Splines and circles stay what they are.
        {"SPLINE\n1,1\n6,2\n11,1\n\nPLINE\n5,1.95\n5,6\n3,8\n\n", "FILLET\nR\n1\n5,4\n8,1.8\n",
         "spline 6,2 11,1\nopen 5,3 5,6 3,8\narc 6,3 r1 180-270\n"},
        {"SPLINE\n1,1\n9,1\n\nSPLINE\n1,2\n1,7\n\n", "FILLET\nR\n1\n5,1\n1,5\n", // straight ones
         "spline 2,1 9,1\nspline 1,2 1,7\narc 2,2 r1 180-270\n"},
        {"SPLINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "CHAMFER\nD\n1\n2\n5,1\n1,5\n",
         "spline 2,1 9,1\nline 1,3 1,7\nline 2,1 1,3\n"},
        {"CIRCLE\n3,4\n2\nPLINE\n1,1\n10,1\n10,3\n\n", "FILLET\nR\n1\n5,4\n8,1\n",
         "circle 3,4 r2\nopen 5.236,1 10,1 10,3\narc 5.236,2 r1 138.19-270\n"},
        {"PLINE\n1,1\n5,1\n\nLINE\n7,2,3\n7,6,3\n\n", "FILLET\nR\n1\n2,1\n7,4,3\n",
         "open 1,1 5,1\nline 7,2 7,6\n"}, // above it
        {"LINE\n1,1\n5,1\n\nLINE\n7,2,1e-9\n7,6,1e-9\n\n", "FILLET\nR\n1\n2,1\n7,4\n",
         "line 1,1 6,1\nline 7,2 7,6\narc 6,2 r1 270-0\n"}, // as near as edges of cut solids meet

        {"LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "CHAMFER\nA\n2\n45\n5,1\n1,5\n",
         "line 3,1 9,1\nline 1,3 1,7\nline 3,1 1,3\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\n",
         "CHAMFER\nD\n1\n2\n9,3\n5,1\n", // the first one belongs to the first pick
         "closed 1,1 7,1 9,2 9,5 1,5\n"},
        {"PLINE\n1,1\n9,1\n9,5\n\n", "CHAMFER\nD\n1\n\nP\n5,1\n", "open 1,1 8,1 9,2 9,5\n"},
        {"LINE\n1,1\n3,1\n\nLINE\n1,1\n1,7\n\n", "CHAMFER\nD\n2\n2\n2,1\n1,5\n",
         "line 1,1 3,1\nline 1,1 1,7\n"}, // nothing would be left

        // In one line but for rounding: they had met far away, and lain on each other up to there.
        {"LINE\n1,1\n4,1\n\nLINE\n5,1.001\n9,1\n\n", "FILLET\nR\n0\n2,1\n8,1\n",
         "line 1,1 4,1\nline 5,1.001 9,1\n"},
        {"LINE\n1,1\n4,1\n\nLINE\n5,1.001\n9,1.001\n\n", "CHAMFER\nD\n1\n1\n2,1\n8,1\n",
         "line 1,1 4,1\nline 5,1.001 9,1.001\n"},
        {"LINE\n1,1\n4,1\n\nLINE\n5,1.01\n9,1.09\n\n", "FILLET\nR\n0\n2,1\n8,1.07\n",
         "line 1,1 4.5,1\nline 4.5,1 9,1.09\n"}, // bent, if only a little

        // Programs name the corner itself.
        {"LINE\n1,1\n9,1\n\nLINE\n9,1\n9,7\n\n",
         "FILLET\nR\n2\n\n(command \"_FILLET\" (list (entnext) '(9 1)) (list (entlast) '(9 1)))\n",
         "line 1,1 7,1\nline 9,3 9,7\narc 7,3 r2 270-0\n"},
        {"ARC\nC\n5,1\n9,1\n1,1\nLINE\n9,1\n14,4\n\n",
         "FILLET\nR\n0.5\n\n(command \"_FILLET\" (list (entnext) '(9 1)) (list (entlast) '(9 1)))\n",
         "arc 5,1 r4 10.708-180\nline 9.679,1.407 14,4\narc 9.422,1.836 r0.5 190.708-300.964\n"},

        // Or the objects alone: they meet where they lie nearest.
        {"LINE\n1,1\n9,1\n\nLINE\n2,-1\n2,7\n\n",
         "FILLET\nR\n0\n\n(command \"_FILLET\" (entnext) (entlast))\n", "line 2,1 9,1\nline 2,1 2,7\n"},
        {"ARC\nC\n5,1\n9,1\n1,1\nLINE\n9,1\n14,4\n\n",
         "FILLET\nR\n0.5\n\n(command \"_FILLET\" (entnext) (entlast))\n",
         "arc 5,1 r4 10.708-180\nline 9.679,1.407 14,4\narc 9.422,1.836 r0.5 190.708-300.964\n"},
    };
    for (const auto& [drawing, typed, expected] : cases) {
        newDrawing();
        type(drawing);
        const std::string before = drawn();
        type(typed);
        EXPECT_EQ(drawn(), expected) << typed;
        if (drawn() == before && prompt().starts_with("Second ")) // another object may fit
            cancel();
        EXPECT_EQ(prompt(), "Command: ") << typed;
        if (drawn() != before) {
            type("U\n");
            EXPECT_EQ(drawn(), before) << typed;
        }
        close();
    }
}

TEST_F(Corners, FollowTheOptions)
{
    type("LINE 1,1 9,1 \nLINE 1,1 1,7 \nFILLET\nR\n1\nT\nN\n5,1\n1,5\nTRIMMODE 1 ");
    EXPECT_EQ(drawn(), "line 1,1 9,1\nline 1,1 1,7\narc 2,2 r1 180-270\n");
    type("U\nU\nLINE 9,1 9,7 \nFILLET\nR\n1\nM\n5,1\n1,5\n5,1\n9,5\nU\n\n");
    EXPECT_EQ(drawn(), "line 2,1 9,1\nline 1,2 1,7\nline 9,1 9,7\narc 2,2 r1 180-270\n");

    type("FILLET\n5,1\n");
    host().driver().hold(zr::Key::Shift);
    type("1,5\n");
    host().driver().release(zr::Key::Shift);
    EXPECT_EQ(drawn(), "line 1,1 9,1\nline 1,1 1,7\nline 9,1 9,7\narc 2,2 r1 180-270\n");
    EXPECT_EQ(variable<double>(L"FILLETRAD"), 1);

    newDrawing();
    type("UCS X 90\nLINE 1,1 9,1 \nLINE 1,1 1,7 \nPLAN \nFILLET R 2 5,1 1,5\n"); // where the user draws
    EXPECT_EQ(drawn(), "line 3,0 9,0\nline 1,0 1,0\narc 3,0 r2 180-270\n");
}

// What digits are left there makes them meet a world away.
TEST_F(Corners, BetweenParallelsOfSurveyedPlansAreHalfCircles)
{
    type("UCS O 3500000,5800000 UCS Z 33 PLAN \n");
    for (const char* const apart : {"10", "11", "12", "13", "14", "15", "16", "17", "18", "19"}) {
        const std::string second = std::string("21,") + apart;
        type(std::string("LINE 0,0 20,0 \nLINE -9,") + apart + " " + second + " \nZOOM E CHAMFER 6,0 " +
             second + "\n");
        EXPECT_TRUE(hasSaid("The lines are parallel.")) << apart;
        cancel();
        type("FILLET 6,0 " + second + "\n(if (equal (* 2 (cdr (assoc 40 (entget (entlast))))) " + apart +
             " 1e-6) (strcat \"half \" \"circle\"))\n");
        EXPECT_TRUE(hasSaid("\"half circle\"")) << apart;
        type("ERASE ALL \n");
    }
}

// By their last digit places had passed for lying beside their curve or plane.
TEST_F(Corners, InMillimetersOfNationalGridsKeepWhatWasPicked)
{
    type("UCS O 3456789123,5678901456 PLAN \nZOOM -5000,-5000 20000,15000\nLINE 6037,11023 4037,4023 \n"
         "(setq e (entlast))\nELLIPSE A C 6074,5046 7074,5046 500 20 200\n"
         "FILLET R 400 5237,8223 6074,5546\n(setq l (entget e))\n"
         "(rtos (distance (cdr (assoc 10 l)) (cdr (assoc 11 l))) 2 1)\n");
    EXPECT_TRUE(hasSaid("\"5585.2\""));
}

// Whichever is picked first: between unlike lines it is like new ones.
TEST_F(Corners, LookAsBothCurvesDo)
{
    for (const char* const picks : {"5,1 9,5\n", "9,5 5,1\n"}) {
        type("LINE 1,1 9,1 \nCHPROP L  LW 0.5 TR 40 \nLINE 9,1 9,7 \nCHPROP L  LW 0.5 \nFILLET R 1 " +
             std::string(picks) +
             "(mapcar '(lambda (code) (cdr (assoc code (entget (entlast))))) '(370 440))\n");
        EXPECT_TRUE(hasSaid("(50 nil)")) << picks;
        type("ERASE ALL \n");
    }
}

TEST_F(Corners, AreAskedForUntilTheUserGoesOn)
{
    type("LINE 1,1 9,1 \nLINE 9,2 9,7 \nFILLET\n5,1\nCIRCLE\n5,5\n1\n"); // the name of the next command
    EXPECT_EQ(drawn(), "line 1,1 9,1\nline 9,2 9,7\ncircle 5,5 r1\n");
    EXPECT_EQ(prompt(), "Command: ");

    type("CHAMFER\n6,5\n"); // a circle has no corners that a line could cut
    EXPECT_TRUE(prompt().starts_with("First ")) << prompt();
    cancel();
    type("FILLET\nR\n1\nU\n5,1\n9,5\n");
    EXPECT_EQ(drawn(), "line 1,1 9,1\nline 9,1 9,7\ncircle 5,5 r1\n");
    type("U\nFILLET\nW\n0,0\n10,8\n"); // the first two of the window
    EXPECT_EQ(drawn(), "line 1,1 9,1\nline 9,1 9,7\ncircle 5,5 r1\n");
}

TEST_F(Corners, AreSeenBeforeTheSecondPick)
{
    type("LINE 1,3 9,3 \nLINE 4,1 4,7 \nFILLET R 1 \n");
    type("6,3\n");
    ZrPoint<int> second, nothing;
    CCvPixel::worldToPixel(0, {4, 5, 0}, second);
    CCvPixel::worldToPixel(0, {7, 6, 0}, nothing);
    move({nothing.x, nothing.y});
    const Imvel::Image alone = picture();
    move({second.x, second.y});
    const Imvel::Image shown = picture();
    move({nothing.x, nothing.y});
    EXPECT_EQ(picture(), alone);
    cancel();
    EXPECT_EQ(drawn(), "line 1,3 9,3\nline 4,1 4,7\n");
    int changed = 0; // the arc, a quarter of 6 units
    for (int y = 0; y < shown.height(); ++y)
        for (int x = second.x + 10; x < shown.width(); ++x)
            changed += shown.row(y)[x] != alone.row(y)[x] && x < nothing.x - 60;
    EXPECT_GT(changed, 30);
}

// Where faces are filled, faint copies stand for the lines that are shown.
TEST_F(Corners, AreMadeOfWhatIsShownInViewsWithFaces)
{
    type("VSCURRENT C\nLINE 1,3 9,3 \nLINE 4,1 4,7 \nFILLET R 1 6,3\n");
    ZrPoint<int> second;
    CCvPixel::worldToPixel(0, {4, 5, 0}, second);
    move({second.x, second.y});
    click({second.x, second.y});
    EXPECT_EQ(drawn(), "line 5,3 9,3\nline 4,4 4,7\narc 5,4 r1 180-270\n");
}

// Above and below where pipes meet the ends of one lie: the edge between them is filled, these are cut.
TEST_F(Corners, OfSolidsAreThoseWhosePointIsTyped)
{
    newDrawing();
    type("CYLINDER 0,0,0 25 300\nCYLINDER 0,0,150 15 A 200,0,150\nZOOM E\nUNION ALL\n\n");
    const double pipes = onlyVolumeOf(database());
    for (const char* const meeting : {"25,0,165", "25,0,135", "20,15,150"}) {
        type(std::string("FILLET\n") + meeting + "\n3\n\n");
        EXPECT_GT(onlyVolumeOf(database()), pipes + 90) << meeting;
        type("U\n");
    }
}

TEST_F(Corners, AreLeftToModulesForBodiesOfTheirOwn)
{
    struct Rounding : ZrDbFillet3DPE {
        bool doFillet(const EntityPick& first) override
        {
            return ++count > 1 && !first.entry.entity.isNull();
        }
        int count = 0;
    } rounding;
    struct Bevelling : ZrDbChamfer3DPE {
        bool doChamfer(const EntityPick&) override { return true; }
    } bevelling;
    newDrawing();
    type("CIRCLE\n4,4\n2\n");
    ZrDbCircle::desc()->addX(ZrDbFillet3DPE::desc(), &rounding);
    ZrDbCircle::desc()->addX(ZrDbChamfer3DPE::desc(), &bevelling);
    type("FILLET\n6,4\n"); // it declines
    EXPECT_TRUE(prompt().starts_with("Second object"));
    cancel();
    for (const char* const command : {"FILLET", "CHAMFER"}) {
        type(std::string(command) + "\n6,4\n");
        EXPECT_EQ(prompt(), "Command: ") << command;
    }
    ZrDbCircle::desc()->delX(ZrDbFillet3DPE::desc());
    ZrDbCircle::desc()->delX(ZrDbChamfer3DPE::desc());
    EXPECT_EQ(rounding.count, 2);
}
