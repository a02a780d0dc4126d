/*
 * Sets user coordinate systems in many ways and then mostly draws a short line in them, whose ends
 * in the world show how the system lies: 0,0 gives its origin and 1,0 its X axis. The lines come
 * back as text from drawn, or with their heights from linesOf. Some tests take one drawing through
 * all their rows, so that the previous system and undoing count; others begin a new one for each
 * row. Names and views are read from variables instead.
 */
#include "support/CurveDrafting.h"
#include "support/lines.h"

#include "draftingaids/ZrEdCPlaneObjectPE.h"

using UserSystems = CurveDrafting;

TEST_F(UserSystems, PlaceWhatIsTyped)
{
    newDrawing();
    // Each row goes on from the one before: Z turns the system about its origin 2,3, and P brings
    // back the one without the turn. In that, 1,0 and 1,1 are 3,3 and 3,4 of the world.
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"UCS\n2,3\n\n", "line 2,3 3,3\n"},
        {"UCS\nZ\n90\n", "line 2,3 2,4\n"}, // from the one before
        {"UCS\nP\n", "line 2,3 3,3\n"},
        {"UCS\n1,0\n1,1\n\n", "line 3,3 3,4\n"},
        {"U\nU\n", "line 2,3 3,3\n"}, // the line, and the system
        {"UCS\n\n", "line 0,0 1,0\n"},
        {"UCS\nX\n90\n", "line 0,0 1,0\n"},
        {"UCS\nW\n", "line 0,0 1,0\n"},
        {"UCS\n3\n1,0\n1,0\n1,1\n1,3\n2,0\n", "line 1,0 1,1\n"}, // points that give no direction come again
        {"UCS\n?\n*\nW\n", "line 0,0 1,0\n"},
    };
    for (const auto& [typed, expected] : cases) {
        type(typed);
        type("LINE\n0,0\n1,0\n\n");
        const std::string all = drawn();
        // The search begins ahead of the closing line end, so it finds the one before the last
        // line. With a single line there is none, and the whole text is compared.
        const std::size_t last = all.rfind('\n', all.size() - 2);
        EXPECT_EQ(last == std::string::npos ? all : all.substr(last + 1), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

TEST_F(UserSystems, LieAlongTwoPointsWhereverBearingsBegin)
{
    for (const char* const bearings : {"ANGBASE 0\nANGDIR 0\n", "ANGBASE 90\nANGDIR 1\n"}) {
        newDrawing();
        type(bearings);
        // From 1,1 to 4,5 is 3,4, which is 5 long, so 5,0 of the turned system is 3,4 of the
        // world. The settings for bearings mustn't change that.
        type("UCS Z 1,1 4,5\nLINE 0,0 5,0 \n");
        EXPECT_EQ(drawn(), "line 0,0 3,4\n") << bearings;
        // Character 8 is the first digit after ANGBASE; it is 9 in the second round, where the
        // note is due.
        EXPECT_EQ(hasSaid("not from north"), bearings[8] == '9');
    }
}

TEST_F(UserSystems, LeadArraysMarksAndQuadrants)
{
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"CIRCLE 2,0 1\nARRAY L \nR 1 2 2\n", "circle 1.414,1.414 r1\ncircle 2.828,2.828 r1\n"},
        {"CIRCLE 4,0 2\nLINE 4,0 QUA 6,0.1 \n", "circle 2.828,2.828 r2\nline 2.828,2.828 4.243,4.243\n"},
        {"PLINE 1,0 3,0 5,0 \nPEDIT L\nE\nT\n0\nE\nF\n\n",
         "old 0.707,0.707~0 1.414,1.414~0 2.121,2.121 2.828,2.828 3.536,3.536\n"},
        {"LINE 0,0 1,0 \n-BLOCK b\n0,0 L\n\nCIRCLE 4,0 2\nDIVIDE 6,0\nB\nb\nN\n2\nEXPLODE L \n",
         "circle 2.828,2.828 r2\n\nline 1.414,1.414 2.121,2.121\n"},
    };
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        // At 45 degrees 2,0 becomes 1.414,1.414 in the world. Columns, tangents and marks have to
        // follow the user's X, and so do quadrants: the one near 6,0.1 is 6,0, or 4.243,4.243.
        type("UCS Z 45\n");
        type(typed);
        EXPECT_EQ(drawn(), expected) << typed;
    }
}

TEST_F(UserSystems, BelongToTheirDrawing)
{
    newDrawing();
    type("UCS\n2,3\n\n");
    newDrawing();
    type("LINE\n0,0\n1,0\n\n");
    EXPECT_EQ(drawn(), "line 0,0 1,0\n");
    // Back in the first drawing, its own system is still in force.
    close();
    type("LINE\n0,0\n1,0\n\n");
    EXPECT_EQ(drawn(), "line 2,3 3,3\n");
}

TEST_F(UserSystems, HoldThePointerAndKeepTheLastPoint)
{
    newDrawing();
    type("UCS\n0,0,5\n\nLINE\n1,1\n");
    // A click has no height of its own and takes that of the user's plane, 5.
    click({300, 300});
    type("\nUCS\nW\n");
    const Lines lines = linesOf(database());
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NEAR(lines[0].to.z, 5, 1e-9);

    // A lone @ is the last point, 4,5,6 of the world, although the system was turned after it was
    // typed. Turning about X leaves X as it is, so @1,0 leads to 5,5,6.
    type("LINE\n1,2,3\n4,5,6\n\nUCS\nX\n90\nLINE\n@\n@1,0\n\nUCS\nW\n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{4, 5, 6}, {5, 5, 6}}));
}

TEST_F(UserSystems, LieOnObjectsAndStandOnCurves)
{
    const struct {
        const char *drawing, *typed;
        PlainPoint origin, x; // of the world
    } cases[] = {{"LINE 3,3 3,8 \n", "OB L", {3, 3}, {3, 4}},
                 {"CIRCLE 4,4 1\n", "OB L", {4, 4}, {5, 4}},
                 {"PLINE 2,2 2,6 5,6 \n", "OB L", {2, 2}, {2, 3}},
                 {"TEXT 2,3 1 90 up\n\n", "OB L", {2, 3}, {2, 4}},
                 {"(entmake '((0 . \"TRACE\") (10 0 2 0) (11 0 4 0) (12 9 2 0) (13 9 4 0)))\n",
                  "OB L",
                  {0, 3},
                  {1, 3}},
                 {"BOX 1,1 4,4 2\n", "OB 2,1", {1, 1, 2}, {2, 1, 2}},
                 {"BOX 1,1 4,4 2\n", "OB 4,2", {1, 1, 2}, {2, 1, 2}},
                 {"", "M Z 3", {0, 0, 3}, {1, 0, 3}},
                 {"LINE 3,3 3,8 \n", "ZA O L", {3, 3}, {4, 3}},
                 {"", "ZA 1,1 1,2", {1, 1}, {2, 1}},
                 {"", "G Front", {0, 0}, {1, 0}},
                 {"UCS Z 90\n", "M 2,0", {0, 2}, {0, 3}}};
    for (const auto& c : cases) {
        newDrawing();
        // In the last row X points up after the turn by 90 degrees, so moving by 2,0 puts the
        // origin at 0,2.
        type(std::string(c.drawing) + "UCS " + c.typed + "\n");
        EXPECT_EQ(prompt(), "Command: ") << c.typed;
        type("LINE 0,0 1,0 \n");
        const PlainLine drawn = linesOf(database()).back();
        EXPECT_NEAR(drawn.from.x, c.origin.x, 1e-9) << c.typed;
        EXPECT_NEAR(drawn.from.y, c.origin.y, 1e-9) << c.typed;
        // What counts is how far X leads in each direction: either sense along a curve passes, and
        // heights aren't compared.
        EXPECT_NEAR(std::abs(drawn.to.x - drawn.from.x), std::abs(c.x.x - c.origin.x), 1e-9) << c.typed;
        EXPECT_NEAR(std::abs(drawn.to.y - drawn.from.y), std::abs(c.x.y - c.origin.y), 1e-9) << c.typed;
    }
    newDrawing();
    type("SPLINE 3,3 8,3 \nUCS OB 5,3\nLINE 0,0 0,1 \n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{3, 3}, {3, 4}})) << "level, as on a line";
}

TEST_F(UserSystems, LieOnFacesOneBehindTheOther)
{
    newDrawing();
    // Seen from above, 5,5 is on the top at 3 and on the bottom at 0. The top is offered first,
    // and Next goes to the one behind it.
    type("BOX 2,2 8,8 3\nUCS F 5,5\n\nLINE 0,0 1,0 \nUCS W\nUCS F 5,5\nNext\n\nLINE 0,0 1,0 \n");
    type("UCS W\nUCS F 5,5\nN\nN\n\nLINE 0,0 1,0 \n"); // all round
    const Lines lines = linesOf(database());
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_NEAR(lines[0].from.z, 3, 1e-9);
    EXPECT_NEAR(lines[1].from.z, 0, 1e-9);
    EXPECT_EQ(lines[2], lines[0]);
}

// Clicks on a flange were drawn to its center, where there is no face.
TEST_F(UserSystems, LieOnNarrowRings)
{
    newDrawing();
    // The picture is taken for its size: with as many units as pixels in the height, one pixel is
    // one unit, and 52 beside the middle falls between the radii 50 and 60.
    const Imvel::Image seen = picture();
    const int middle = seen.width() / 2, height = seen.height();
    type("CYLINDER 0,0 60 20\n(setq a (entlast))\nCYLINDER 0,0 50 20\n(setq b (entlast))\n"
         "SUBTRACT !a\n\n!b\n\nZOOM C 0,0 " +
         std::to_string(height) + "\nUCS F ");
    // A miss mustn't end the question, since the next click answers it.
    click({5, 5}); // beside it
    click({middle + 52, height / 2});
    type("\nLINE 0,0 1,0 \n");
    const Lines lines = linesOf(database());
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NEAR(lines[0].from.z, 20, 1e-9);
}

// Y of a side that is seen from its edge leads up.
TEST_F(UserSystems, LieOnBothFacesOfAClickedEdge)
{
    newDrawing();
    // The edge at x = 8 belongs to the top and to a side. On the top the origin is 2,2,3; on the
    // side it is 8,2,0, and 0,1 leads to 8,2,1.
    type("BOX 2,2 8,8 3\nZOOM E\nUCS F 8,5\n\nLINE 0,0 1,0 \nUCS W\nUCS F 8,5\nN\n\nLINE 0,0 0,1 \n");
    const Lines lines = linesOf(database());
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].to, (PlainPoint{3, 2, 3}));
    EXPECT_EQ(lines[1], (PlainLine{{8, 2, 0}, {8, 2, 1}}));
}

// Measures from the corner of a slanted board began beside it, in the air.
TEST_F(UserSystems, BeginAtACornerOfTheFace)
{
    const struct {
        const char* outline;
        PlainPoint corner;
    } cases[] = {{"0,0 8,0 10,4 -3,4", {0, 0}},    // wider at the top
                 {"0,0 8,0 6,4 1,4", {0, 0}},      // narrower
                 {"0,4 8,4 3,0", {0, 4}},          // X lies along its top
                 {"0,1 8,0 8,4 0,4", {0, 1}},      // a sloping bottom
                 {"1,0 8,0 8,4 0,4 0,1", {0, 0}}}; // cut off: where the sides would meet
    for (const auto& [outline, corner] : cases) {
        newDrawing();
        // 4,2 is inside all five outlines and a corner of none, so the origin has to come from the
        // edges of the face and not from the pick.
        type(std::string("PLINE ") + outline + " C\nREGION L \nZOOM E\nUCS F 4,2 \nLINE 0,0 1,0 \n");
        EXPECT_EQ(linesOf(database()).back().from, corner) << outline;
    }
}

TEST_F(UserSystems, LieOnObjectsOfModulesAsTheseWant)
{
    struct Plane : ZrEdCPlaneObjectPE {
        bool getPlane(const ZrDbEntity&, const ZrGePoint3d*, ZrDbUcsPlane& plane) override
        {
            // Far from the center 4,4 of the circle, so the line below shows whose plane was
            // taken.
            plane.setOrigin({7, 1, 0});
            return true;
        }
    } plane;
    ZrDbCircle::desc()->addX(ZrEdCPlaneObjectPE::desc(), &plane);
    type("CIRCLE 4,4 1\nUCS OB L\nLINE 0,0 1,0 \n");
    // Has to come before the end of the test: plane is a local object, and circles would keep a
    // pointer to it.
    ZrDbCircle::desc()->delX(ZrEdCPlaneObjectPE::desc());
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{7, 1}, {8, 1}}));
}

TEST_F(UserSystems, AreKeptByName)
{
    type("UCS 2,3 \nUCS\nS\nsite\nUCS W\nUCS\nR\nsite\n");
    EXPECT_EQ(variable<std::string>(L"UCSNAME"), "site");
    // Once turned, the system is no longer the one that was saved, so its name goes.
    type("UCS Z 90\n");
    EXPECT_EQ(variable<std::string>(L"UCSNAME"), "");
    // N declines to replace the saved system. With the turned one in its place, the line would
    // lead to 2,4.
    type("UCS\nS\nsite\nN\nUCS\nR\nsite\nLINE 0,0 1,0 \n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{2, 3}, {3, 3}})) << "it wasn't replaced";
    type("UCS\nD\n*\nUCS\nR\nsite\n");
    EXPECT_TRUE(hasSaid("1 deleted"));
    // The deleted name can't be restored, so the command is cancelled.
    cancel();
}

TEST_F(UserSystems, AreSeenStraightOnWithoutPerspective)
{
    newDrawing();
    type("BOX 0,0 4,4 3\n-VIEW SWISO\nPERSPECTIVE 1\nPLAN W\n");
    EXPECT_EQ(variable<int>(L"PERSPECTIVE"), 0);
}

TEST_F(UserSystems, TurnTheViewWhereTheUserWantsThat)
{
    type("UCSAXISANG 30\nUCSFOLLOW 1\nUCS Z \n");
    // The empty answer turns by UCSAXISANG, 30 degrees. The view turns along, which is a twist of
    // 360 - 30 = 330 degrees.
    EXPECT_NEAR(variable<double>(L"VIEWTWIST"), 2 * M_PI - M_PI / 6, 1e-9);
    type("UCSAXISANG 90\n");
}
