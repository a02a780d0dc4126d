/*
 * Types PEDIT, JOIN, CONVERTPOLY and other commands as a user would and checks what becomes of
 * polylines, lines, arcs and splines. A test types a script, in which line ends and many blanks
 * answer prompts, and then compares the drawing written out as text, the messages, the prompt or
 * the rendered picture. Scripts depend on variables such as PLINETYPE and PLINEGEN, so tests that
 * change these set them again before they end. Some tests go below the commands to the database,
 * to see whether an object kept its identity or its class, or whether a module's hook took over.
 */
#include <sstream>

#include "polylines/ZrEdPEditHook.h"
#include "support/CurveDrafting.h"

using PolylineEditing = CurveDrafting;

TEST_F(PolylineEditing, ChangesPolylinesAsAWhole)
{
    const struct {
        const char* typed;
        // Corners are written as x,y. "=a>b" gives the start and end width of the segment that
        // begins there, and "~b" its bulge, the tangent of a quarter of the arc's angle: 1 is a
        // half circle, 0.414 a quarter. In the third case the half circle ends at 5,5 heading
        // left, so the closing arc to 1,1 turns by 90 degrees and gets 0.414. "old" marks the form
        // that PLINETYPE 0 makes.
        const char* drawn;
    } cases[] = {
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nC\n\n", "closed 1,1 5,1 5,4\n"},
        {"PLINE\n1,1\nW\n0.5\n\n5,1\n5,4\n\nPEDIT\n3,1.2\nC\n\n",
         "closed 1,1=0.5>0.5 5,1=0.5>0.5 5,4=0.5>0.5\n"},
        {"PLINETYPE\n0\nPLINE\n1,1\n5,1\nA\n5,5\n\nPEDIT\n3,1\nC\n\nPLINETYPE\n2\n",
         "old closed 1,1 5,1~1 5,5~0.414\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nC\nR\nU\nU\n\n", "open 1,1 5,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nR\nU\nU\nU\n\n", "open 1,1 5,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nR\n\n", "open 5,4 5,1 1,1\n"},
        {"LINE\n1,1\n5,1\n\nLINE\n5,1\n5,4\n\nPEDIT\n3,1\nY\nJ\nALL\n\n\n", "open 1,1 5,1 5,4\n"},
        {"LINE\n1,1\n5,1\n\nPEDIT\n3,1\nN\n\n", "line 1,1 5,1\n"},
        {"PLINE\n1,1\n5,1\n\nPEDIT\n3,1\nW\n0.5\n\n", "open 1,1=0.5>0.5 5,1=0.5>0.5\n"},
        {"CIRCLE\n5,5\n2\nARC\nC\n5,1\n6,1\n5,2\nPEDIT\n7,5\n6,1\nY\n\nPEDIT\nM\nALL\n\n\n",
         "circle 5,5 r2\nopen 6,1~0.414 5,2\n"}, // a circle has no ends
        {"LINE\n1,1\n5,1\n\nPEDIT\nL\nY\n\n", "open 1,1 5,1\n"},
    };
    // Two of the scripts end with U: after C and R two of them bring back the open outline, and
    // after R alone the surplus ones change nothing.
    expectOfEach(cases, [this] { return drawn(); });
}

// Areas in tables and texts, groups and dimensions go on with what has taken a curve's place.
TEST_F(PolylineEditing, KeepsTheObjectThatBecomesAnotherOne)
{
    // The percent sign marks the moment just before the object is turned into another kind; there
    // its handle is stored in h.
    for (const char* const typed : {"SPLINE\n1,1\n5,1\n5,4\n\n%\nPEDIT\nL\nY\n1\n\n",
                                    "PLINE\n1,1\n5,1\n5,4\n\nPEDIT\nL\nS\n\n%\nSPLINEDIT\nL\n\n",
                                    "LINE\n1,1\n5,1\n\n%\nLINE\n5,1\n5,4\n\nJOIN\nALL\n\n"}) {
        // Each script needs one percent sign: without it find() gives npos and replace() throws.
        std::string all = typed;
        all.replace(all.find('%'), 1, "(setq h (cdr (assoc 5 (entget (entlast)))))");
        // Group 5 is the handle. If the last object still has the one kept in h, the conversion
        // replaced the object in its place instead of adding a new one.
        type("ERASE ALL\n\n" + all +
             "(if (equal h (cdr (assoc 5 (entget (entlast))))) \"It is the same\")\n");
        EXPECT_TRUE(hasSaid("\"It is the same\"\n")) << typed << said();
    }
}

TEST_F(PolylineEditing, LetsLinetypesRunOnOverVertices)
{
    // Form 2 is the light polyline, 0 the old one. The second L asks again, and the ON it offers
    // shows that the first answer was stored.
    for (const char* const form : {"2", "0"}) {
        newDrawing();
        type(std::string("PLINETYPE\n") + form + "\nPLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nL\nON\nL\n");
        EXPECT_TRUE(prompt().ends_with("<ON>: ")) << form << prompt();
        cancel();
    }
    // The loop ends with PLINETYPE 0, so the light form is chosen again.
    type("PLINETYPE\n2\n");
}

// Dashes of a joined line had begun anew at each joint.
TEST_F(PolylineEditing, MakesOutlinesWhoseLinetypesRunOnAsTheUserWants)
{
    // The triangle encloses 4,2, the point where -BOUNDARY looks for an outline; the two open
    // sides would give it none.
    const std::string sides = "LINE\n1,1\n5,1\n5,4\n\n", triangle = "LINE\n1,1\n5,1\n5,4\nC\n";
    set(L"PLINEGEN", 1);
    for (const std::string& typed :
         {sides + "JOIN\nALL\n\n", sides + "PEDIT\nL\nY\n\n", triangle + "-BOUNDARY\n4,2\n\n",
          std::string("SPLINE\n1,1\n5,1\n5,4\n\nPEDIT\nL\nY\n1\n\n"),
          std::string("PLINETYPE\n0\nPLINE\n1,1\n5,1\n5,4\n\nPLINETYPE\n2\n")}) {
        type("ERASE ALL\n\n" + typed);
        said();
        // Bit 128 of group 70 says that the linetype runs on over the vertices, so logand yields
        // 128 when it is set and 0 otherwise.
        type("(logand 128 (cdr (assoc 70 (entget (entlast)))))\n");
        EXPECT_TRUE(hasSaid("128\n")) << typed;
    }
    set(L"PLINEGEN", 0);
    // With PLINEGEN 0 a polyline made from a spline gets the flag all the same.
    type("ERASE ALL\n\nSPLINE\n1,1\n5,1\n5,4\n\nPEDIT\nL\nY\n1\n\n");
    said();
    type("(logand 128 (cdr (assoc 70 (entget (entlast)))))\n");
    EXPECT_TRUE(hasSaid("128\n")); // its segments are shorter than dashes
}

TEST_F(PolylineEditing, LeavesJoinedSegmentsTheirWidths)
{
    // The pieces meet at 5,1 and 9,4. The result starts at the free end of the plain line, 9,7, so
    // that line is turned round, while both polylines keep their direction and with it the order
    // of their widths, such as 0.6>0.1.
    const std::string three =
        "PLINE\n5,1\nW\n0.2\n0.2\n1,1\n\nPLINE\n9,4\nW\n0.6\n0.1\n5,4\nW\n0.3\n0.4\n5,1\n\n"
        "LINE\n9,4\n9,7\n\n";
    for (const char* const join : {"PEDIT\n3,1.1\nJ\nALL\n\n\n", "JOIN\nALL\n\n"}) {
        newDrawing();
        type(three + join);
        EXPECT_EQ(drawn(), "open 9,7 9,4=0.6>0.1 5,4=0.3>0.4 5,1=0.2>0.2 1,1=0.2>0.2\n") << join;
        close();
    }
}

TEST_F(PolylineEditing, BendsAndStraightens)
{
    newDrawing();
    type("PLINE\n1,1\n5,7\n9,1\n\n");
    const Imvel::Image corners = picture();
    type("PEDIT\n1,1\nS\n\n");
    const Imvel::Image smooth = picture();
    // Without this check the comparison at the end would also hold if S had done nothing.
    EXPECT_NE(smooth, corners);
    type("PEDIT\n1,1\nD\n\n");
    // Straightening must bring back the very same pixels, so no corner may have moved while the
    // curve was shown.
    EXPECT_EQ(picture(), corners);
}

TEST_F(PolylineEditing, ChangesSingleVertices)
{
    // Both scripts stop inside vertex editing with the mark on the first vertex, 1,1. N then steps
    // to 5,1, and the E that each case adds leaves vertex editing again.
    const std::string open = "PLINE\n1,1\n5,1\n5,4\n1,4\n\nPEDIT\n3,1\nE\n";
    const std::string closed = "PLINE\n1,1\n5,1\n5,4\n1,4\nC\nPEDIT\n3,1\nE\n";
    // S and B remember the marked vertex, N moves on, and G acts on what lies between. From 1,1
    // with two steps S drops 5,1. A break from 5,1 to 5,4 in the closed outline takes out that
    // side and leaves two open parts, the second running over the old closing side to 1,1. In the
    // last case G comes without a step, so the arc after 5,1 is straightened, but the closing arc
    // keeps its bulge of 0.236.
    const struct {
        std::string typed;
        const char* drawn;
    } cases[] = {
        {open + "N\nM\n6,0\nE\n\n", "open 1,1 6,0 5,4 1,4\n"},
        {open + "P\nI\n3,0\nE\n\n", "open 1,1 3,0 5,1 5,4 1,4\n"},
        {open + "S\nN\nN\nG\nE\n\n", "open 1,1 5,4 1,4\n"},
        {open + "N\nB\nG\nE\n\n", "open 1,1 5,1\nopen 5,1 5,4 1,4\n"},
        {open + "N\nB\nN\nN\nG\nE\n\n", "open 1,1 5,1\n"},
        {open + "B\nN\nN\nN\nG\nE\n\n", "open 1,1 5,1 5,4 1,4\n"}, // nothing would be left
        {closed + "N\nB\nN\nG\nE\n\n", "open 1,1 5,1\nopen 5,4 1,4 1,1\n"},
        {open + "W\n1\n\nE\n\n", "open 1,1=1>1 5,1 5,4 1,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nSELECT\nL\n\nPEDIT\nC\n\n", "closed 1,1 5,1 5,4\n"}, // picked first
        {"PLINE\n1,1\n5,1\nA\n5,3\n\nPEDIT\n3,1\nC\nE\nN\nS\nG\nE\n\n", "closed 1,1 5,1 5,3~0.236\n"},
    };
    expectOfEach(cases, [this] { return drawn(); });
}

// The user's plane lies far below.
TEST_F(PolylineEditing, PutsVerticesWhereTheyAreSeenUnderThePointer)
{
    // The polyline lies at height 300 and the user's plane at 0. In a slanted view one click meets
    // these planes at different places, so the wrong plane would give a wrong vertex. OSMODE 0
    // keeps object snap from moving the click.
    type("OSMODE 0\nELEVATION 300\nPLINE 0,0 100,0 100,100 \nELEVATION 0\nVPOINT 1,-1,1\nZOOM E\nZOOM .5X\n"
         "PEDIT L E I\n");
    // The expected place, at the polyline's own height, is turned into the view's coordinates to
    // find where to click.
    const ZrGePoint3d seen = GetCurVP()->cvwtd({50, -20, 300});
    clickAt(seen.x, seen.y);
    // The first group 10 is the old start; member and cdr skip it, so the next assoc finds the
    // inserted vertex. fix cuts off decimals, so 0.5 is added to round, and abs lets this work for
    // -20 too: hence 50 and 20 after the group code 10.
    type("E\n\n(setq all (entget (entlast)) second (assoc 10 (cdr (member (assoc 10 all) all))))\n"
         "(mapcar (quote (lambda (n) (fix (+ 0.5 (abs n))))) second)\n");
    EXPECT_TRUE(hasSaid("(10 50 20)"));
    type("OSMODE 4133\nPLAN W\n");
}

TEST_F(PolylineEditing, ChangesVerticesInSpaceAndUnderFittedCurves)
{
    // Exploding leaves plain lines, whose ends show the corners; a polyline in space is otherwise
    // written only with its number of corners.
    const auto places = [this] {
        type("CONVERTPOLY\nL\nALL\n\nEXPLODE\nALL\n\n");
        return drawn();
    };
    // In the first case the mark stays on the moved vertex when 8,8 is put in after it, so the
    // second M moves 7,1 on to 7,2. In the last two the edit is made while a curve is shown, and D
    // reveals that it reached the corners beneath.
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"3DPOLY\n1,1\n5,1,3\n5,4\n\nPEDIT\n3,1\nE\nN\nM\n7,1,9\nI\n8,8\nM\n7,2\nW\nE\n\n",
         "line 1,1 7,2\nline 7,2 8,8\nline 8,8 5,4\n"},
        {"3DPOLY\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nE\nN\nB\nG\nE\n\n", "line 1,1 5,1\nline 5,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nS\nE\nN\nM\n7,1\nE\nD\n\n", "line 1,1 7,1\nline 7,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,5\n\nPEDIT\n3,1\nF\nE\nI\n3,3\nE\nD\n\n",
         "line 1,1 3,3\nline 3,3 5,1\nline 5,1 5,5\n"},
    };
    expectOfEach(cases, places);
}

TEST_F(PolylineEditing, FitsCurvesAlongTheDirectionsOfVertices)
{
    // The first script points the start at 1,1 upwards, the second the end at 5,1 downwards.
    // Either way the fit is a half circle about 3,1 with radius 2, made of two arcs that meet at
    // 3,3. The second also removes 3,0 and fits in a later PEDIT, so the direction must stay with
    // its vertex.
    const char* const cases[] = {
        "PLINE\n1,1\n5,1\n\nPEDIT\n3,1\nE\nT\n90\nE\nF\n\n",
        // Vertices go before it, and the command ends meanwhile.
        "PLINE\n1,1\n3,0\n5,1\n\nPEDIT\n1,1\nE\nN\nN\nT\n270\nP\nP\nS\nN\nN\nG\nE\n\nPEDIT\n3,1\nF\n\n",
    };
    for (const char* const typed : cases) {
        newDrawing();
        type(std::string(typed) + "EXPLODE\nALL\n\n");
        EXPECT_EQ(drawn(), "arc 3,1 r2 90-180\narc 3,1 r2 0-90\n") << typed;
        close();
    }
    newDrawing();
    // At 5,1 the line goes straight back, so the average of both directions is nothing. The curve
    // passes that corner at a right angle instead: a lower half circle to 5,1, then an upper one
    // to 3,1.
    type("PLINE\n1,1\n5,1\n3,1\n\nPEDIT\nL\nF\n\nEXPLODE\nALL\n\n"); // it turns back on itself
    EXPECT_EQ(drawn(), "arc 3,1 r2 180-270\narc 3,1 r2 270-0\narc 4,1 r1 0-90\narc 4,1 r1 90-180\n");
    newDrawing();
    // Diameters 1 and 3 give a middle line of radius 1. Its two vertices lie opposite each other,
    // and the fitted arcs must follow the same circle.
    type("DONUT\n1\n3\n4,4\n\nPEDIT\nL\nF\n\nEXPLODE\nALL\n\n"); // two corners all round
    EXPECT_EQ(drawn(), "arc 4,4 r1 180-270\narc 4,4 r1 270-0\narc 4,4 r1 0-90\narc 4,4 r1 90-180\n");
}

// Other programs write such corners, with arcs without length between them.
TEST_F(PolylineEditing, TakesACornerThatIsThereTwiceForOne)
{
    // Puts the given groups before the corner 1,1 of a closed outline, so that this corner is
    // there once more. With an empty string it makes the plain outline to compare with; the Lisp
    // variable p holds the object for the edit.
    const auto drawnAfter = [this](const std::string& corners, const char* edit) {
        newDrawing();
        type("(setq p (entmakex '((0 . \"LWPOLYLINE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbPolyline\") (70 . "
             "1) " +
             corners + "(10 1 1) (10 9 1) (10 9 5) (42 . 0.3) (10 1 5))))\n" + edit);
        return drawn();
    };
    // No expected text is needed, as the same edit of the plain outline supplies it. The doubles
    // come without a bulge, with a half circle of no length, and as three equal corners in a row.
    for (const char* const edit :
         {"PEDIT !p F \nEXPLODE !p \n", "EXPLODE !p \n", "OFFSET 1 !p 20,20 \nERASE !p \n",
          "OFFSET 1 !p 5,3 \nERASE !p \n", "FILLET R 1 P !p\n", "CHAMFER D 1 1 P !p\n"})
        for (const char* const twice : {"(10 1 1) ", "(10 1 1) (42 . 1.0) ", "(10 1 1) (10 1 1) "})
            EXPECT_EQ(drawnAfter(twice, edit), drawnAfter("", edit)) << twice << edit << said();
}

TEST_F(PolylineEditing, ChangesSeveralAtOnce)
{
    // The gap from 5,1 to 5.2,1 is 0.2, so a distance of 0.1 leaves it and 1 closes it.
    const std::string two = "PLINE\n1,1\n5,1\n\nPLINE\n5.2,1\n5.2,6\n\nPEDIT\nM\nALL\n\n";
    // These two are parallel and 0.5 apart at both ends. Lengthening them finds no common point,
    // so a distance of 0.6 alone isn't enough; B puts in segments where that fails.
    const std::string beside = "PLINE\n1,1\n5,1\n\nPLINE\n5,1.5\n1,1.5\n\nPEDIT\nM\nALL\n\n";
    const struct {
        std::string typed;
        const char* drawn;
    } cases[] = {
        {two + "R\n\n", "open 5,1 1,1\nopen 5.2,6 5.2,1\n"},
        {two + "J\n0.1\n\n", "open 1,1 5,1\nopen 5.2,1 5.2,6\n"},
        {two + "J\n1\n\n", "open 1,1 5.2,1 5.2,6\n"}, // both ends go to where they meet
        {two + "J\nJ\nA\n1\n\n", "open 1,1 5,1 5.2,1 5.2,6\n"},
        {beside + "J\n0.6\n\n", "open 1,1 5,1\nopen 5,1.5 1,1.5\n"}, // which is nowhere
        {beside + "J\nJ\nB\n0.6\n\n", "closed 1,1 5,1 5,1.5 1,1.5\n"},
        {"PLINETYPE\n0\nPLINE\n1,1\n5,1\n\nPLINETYPE\n2\nPLINE\n5.2,4\n5.2,1.2\n\nLINE\n5,4.2\n1.2,4.2\n\n"
         "LINE\n1.1,4\n1.1,1.2\n\nPEDIT\nM\nALL\n\n\nJ\n0.5\n\n",
         "closed 5.2,4.2 1.1,4.2 1.1,1 5.2,1\n"},
        {"LINE\n1,1\n5,1\n\nARC\nC\n7,1\n7,3\n5.03,1.35\nPEDIT\nM\nALL\n\n\nJ\n0.5\n\n",
         "open 1,1 5,1~-0.414 7,3\n"},
        {"LINE\n1,1\n5,1\n\nLINE\n5,1\n5,6\n\nPEDIT\nM\nALL\n\nY\nJ\n0\n\n", "open 1,1 5,1 5,6\n"},
        {"ARC\n3,1\n5,3\n3,5\nARC\n3,5\n1,3\n3,1\nPEDIT\nM\nALL\n\nY\nJ\n0\n\n", "closed 3,1~1 3,5~1\n"},
        {"LINE\n1,1\n5,1\n\nPEDIT\nM\nALL\n\nN\n", "line 1,1 5,1\n"},
        {"PLINE\n1,1\n5,1\n5,6\n\nPEDIT\n3,1\nF\nD\n\n", "open 1,1 5,1 5,6\n"}, // light again
        {"PLINE\n1,1\nW\n0.2\n0.6\n5,1\nW\n0.6\n0.4\n5,6\n\nPEDIT\n3,1\nF\nD\n\n",
         "open 1,1=0.2>0.6 5,1=0.6>0.4 5,6=0.4>0.4\n"},
    };
    // In the line and arc case the gap is about 0.35. The arc about 7,1 with radius 2 is carried
    // on to 5,1, where it meets the line, and becomes a full quarter; it is passed clockwise from
    // there, hence -0.414.
    expectOfEach(cases, [this] { return drawn(); });
}

// Round leads would stay thin beside wide ones.
TEST_F(PolylineEditing, TellsWhatCantBeAPolyline)
{
    // One thing is counted as left out, the circle; the line beside it is a polyline already.
    type("PLINE 0,0 9,0 \nCIRCLE 5,5 2\nPEDIT\nM\nALL\n\nW\n1\n\n");
    EXPECT_TRUE(hasSaid("are left out: 1"));
    // 7,5 lies on the circle of radius 2 about 5,5, so this erases it and only the polyline is
    // left to select.
    type("ERASE 7,5 \nPEDIT\nM\nALL\n\nW\n1\n\n");
    EXPECT_FALSE(hasSaid("left out"));
}

TEST_F(PolylineEditing, AsksOnceHowPreciseSplinesBecome)
{
    const std::string two = "SPLINE 1,1 3,3 5,1 \n\n\nSPLINE 1,5 3,7 5,5 \n\n\nPEDIT M ALL \nY\n";
    // One answer has to serve both splines: the next prompt is already that for options, and no
    // spline is left.
    type(two + "0\n");
    EXPECT_TRUE(prompt().ends_with("<end>: ")) << prompt();
    EXPECT_EQ(drawn().find("spline"), std::string::npos) << drawn();
    cancel();
    newDrawing();
    // Cancelling at the question for precision must also leave the plain line as it was, though it
    // could have been converted without an answer.
    type("LINE 0,0 0,-5 \n" + two);
    cancel();
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_TRUE(drawn().starts_with("line 0,0 0,-5")) << "all or none: " << drawn();
}

TEST_F(PolylineEditing, ClosesWhatEndsWhereItBeganWithoutAnotherCorner)
{
    // The last point repeats the first. Closing has to drop it, or a side without length would
    // remain: five points give four corners. For LINE, C adds no fourth line.
    const std::string points = " 0,0 4,0 4,3 0,3 0,0 ";
    const std::pair<std::string, const char*> cases[] = {
        {"PLINE" + points + "\nPEDIT L C \n", "closed 0,0 4,0 4,3 0,3\n"},
        {"PLINE" + points + "C\n", "closed 0,0 4,0 4,3 0,3\n"},
        {"PLINE 0,0 A D 90 4,0 0,0 CL\n", "closed 0,0~-1 4,0~-1\n"},
        {"PLINETYPE 0\nPLINE" + points + "\nPEDIT L C \nPLINETYPE 2\n", "old closed 0,0 4,0 4,3 0,3\n"},
        {"3DPOLY" + points + "\nPEDIT L C \n", "polyline in space: 4 closed\n"},
        {"LINE 0,0 4,0 4,3 0,0 C\n", "line 0,0 4,0\nline 4,0 4,3\nline 4,3 0,0\n"},
        {"3DPOLY" + points + "C\n", "polyline in space: 4 closed\n"},
    };
    expectOfEach(cases, [this] { return drawn(); });
}

// A joined outline keeps its corners; with PLINECONVERTMODE 1 its round sides stay round.
TEST_F(PolylineEditing, HasNoArcsRoundTheWorld)
{
    // The arc would start in the direction 4,-1 and end at -8,2 from there, exactly behind it,
    // which only a circle of endless radius could do. In a tilted plane with such large
    // coordinates rounding hides this, and it must still be refused.
    type("UCS 3 0,0,5 1,0.2,5.3 0,1,6\nPLINE 451210,5412006 451214,5412005 A 451206,5412007 L 451214,5412008 "
         "C\n");
    EXPECT_TRUE(hasSaid("There is no such arc."));
}

TEST_F(PolylineEditing, GoesOnWithWhatASplineHasBecome)
{
    type("PLINECONVERTMODE 1\nSPLINE 0,0 5,3 9,0 \nARC 9,0 7,-2 5,0\nJOIN ALL \n");
    // C and W come in the same PEDIT that turned the spline into a polyline, so they must reach
    // the new object. The arc of radius 2 about 7,0 has to be found again in the list as an arc.
    type("PEDIT 5,3 Y 10 C W 0.5 \nPLINECONVERTMODE 0\nLIST ALL \n");
    const std::string list = said();
    EXPECT_NE(list.find("Closed: Yes"), list.npos) << list;
    EXPECT_NE(list.find("Width: 0.5000"), list.npos) << list;
    EXPECT_NE(list.find("Arc, radius: 2.0000"), list.npos) << list;
}

// JOIN and PEDIT lay each above all others: the search for what lies below had gone round for ever.
TEST_F(PolylineEditing, MakesPolylinesOfJoinedSplinesAndTheirCopies)
{
    // LIST has to find two objects, the joined outline and its copy 5 higher, and begin with a
    // polyline.
    type("SPLINE 0,0 5,2 9,0 \nLINE 0,0 9,0 \nJOIN ALL \nCOPY L \n0,0 0,5 \nPEDIT M ALL \nY 3 \nLIST ALL \n");
    EXPECT_TRUE(hasSaid("2 found\nSelect objects:\n        LWPOLYLINE")) << said();
}

// Both are seen as one line.
TEST_F(PolylineEditing, TellsWhichSplinesStay)
{
    // DELOBJ 0 keeps the source objects, so the spline remains beneath its polyline and is counted
    // in the message; with 3 it goes and nothing is said.
    type("SPLINE 0,0 5,3 9,0 \nDELOBJ 0\nPEDIT 5,3 Y 3 \nDELOBJ 3\n");
    EXPECT_TRUE(hasSaid("stay below their polylines (DELOBJ 0): 1"));
    type("ERASE ALL \nSPLINE 0,0 5,3 9,0 \nPEDIT 5,3 Y 3 \n");
    EXPECT_FALSE(hasSaid("stay below"));
}

TEST_F(PolylineEditing, CountsTheSegmentsThatComeToAPolyline)
{
    // Three segments come from the second polyline and one from the line.
    type("PLINE 0,0 5,0 \nPLINE 5,0 5,5 9,5 9,9 \nLINE 0,0 0,9 \nPEDIT 2,0 J ALL \n");
    EXPECT_TRUE(hasSaid("Segments added to it: 4")) << said();
    // Two segments of the second polyline and the new one from 5,0 to 5,1 make three. The leading
    // Enter ends the PEDIT that is still open.
    type("\nERASE ALL \nPLINE 0,0 5,0 \nPLINE 5,1 5,5 9,5 \nPEDIT M ALL \nJ J A 1 \n");
    EXPECT_TRUE(hasSaid("Segments added to it: 3")) << said(); // with the one that closes the gap
    // The outline's own ends meet at 0,0 and the other line touches nothing, so no message about
    // planes may come.
    type("ERASE ALL \nPLINE 0,0 5,0 5,5 0,0 \nLINE 7,7 9,9 \nPEDIT 2,0 J ALL \n");
    EXPECT_FALSE(hasSaid("outside the plane")); // it meets itself alone
}

TEST_F(PolylineEditing, TellsWhichGapsItCantClose)
{
    // The gap between 5,3 and 5,3.001 is well within 0.01, so distance isn't what keeps it open.
    // The arc arrives there level, like the line.
    type("LINE 1,1 5,1 \nARC 5,1 6,2 5,3\nLINE 5,3.001 1,3 \nPEDIT M ALL \nY\nJ\n0.01\n");
    EXPECT_TRUE(hasSaid("Gaps left")) << said(); // line and arc run side by side there
    type("J\nJ\nB\n0.01\n");
    EXPECT_FALSE(hasSaid("Gaps left"));
    type("\n");
}

// Lines that were one before their ends were rounded hardly tell where they meet.
TEST_F(PolylineEditing, GoesStraightOverGapsInOneLine)
{
    // A gap of up to 6 is closed with a segment where the lines are nearly one, and at their
    // meeting point where they cross clearly. In the third case the line rises 0.16 over 8, or
    // 0.02 per unit, and so reaches height 1 at 10 - 0.01 / 0.02 = 9.5.
    const struct {
        const char *lines, *joined;
    } cases[] = {{"LINE 1,1 @20<14 \nLINE 25.262,7.049 40,10.723 \n",
                  "open 1,1 20.406,5.838 25.262,7.049 40,10.723\n"},
                 {"LINE 1,1 9,1 \nLINE 10,1.01 18,1.01 \n", "open 1,1 9,1 10,1.01 18,1.01\n"},
                 {"LINE 1,1 9,1 \nLINE 10,1.01 18,1.17 \n", "open 1,1 9.5,1 18,1.17\n"}, // there they do
                 {"LINE 6,1 9,1 9,9 1,9 1,1 4,1.001 \n", "closed 6,1 9,1 9,9 1,9 1,1 4,1.001\n"}};
    for (const auto& [lines, joined] : cases) {
        newDrawing();
        type(lines);
        type("PEDIT M ALL \nY J 6 \n");
        EXPECT_EQ(drawn(), joined);
    }
}

TEST_F(PolylineEditing, ConvertsBetweenTheFormsOfPolylines)
{
    newDrawing();
    type("PLINE\n1,1\n5,1\n5,6\n\n");
    const std::string light = drawn();
    type("CONVERTPOLY\nH\nALL\n\n");
    // The form shows in the text, so a difference proves that H did convert; the empty answer
    // below then follows PLINETYPE.
    EXPECT_NE(drawn(), light);
    type("CONVERTPOLY\n\nALL\n\n"); // PLINETYPE: light
    EXPECT_EQ(drawn(), light);
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(PolylineEditing, JoinsOthersToBothEndsOfAnOldPolyline)
{
    newDrawing();
    type("PLINETYPE 0\nPLINE 5,1 9,1 \nLINE 1,4 5,1 \nPLINE 9,5 A 9,1 \n");
    // The first object in model space is the old polyline. Its id is kept through all commands
    // below, so each check also proves that the same object lives on.
    const ZrDbObjectId old(zrdbSpaceOf(database()->modelSpaceId())->first());
    // Opens the object anew for each reading. If that fails an empty polyline is read, and the
    // comparison fails instead of the test crashing.
    const auto corners = [&] {
        const ZrDbObjectPointer<ZrDb2dPolyline> polyline(old);
        const auto light = polyline ? polyline->drawnPolyline() : std::make_unique<ZrDbPolyline>();
        std::ostringstream all;
        for (unsigned i = 0; i < light->numVerts(); ++i) {
            ZrGePoint2d at;
            light->getPointAt(i, at);
            all << at.x << ',' << at.y << ' ';
        }
        return all.str();
    };
    // The line ends at the polyline's start, and the arc runs towards its end, so one is put in
    // front and the other is added backwards.
    type("PEDIT 7,1 J ALL \n\n");
    EXPECT_TRUE(hasSaid("Segments added to it: 2\n"));
    EXPECT_EQ(corners(), "1,4 5,1 9,1 9,5 ");
    type("LINE 9,5 1,4 \nPEDIT 7,1 J ALL \n\n");
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbCurve>(old)->isClosed());
    // Takes back the closing PEDIT, the LINE and the first PEDIT.
    type("U\nU\nU\n");
    EXPECT_EQ(corners(), "5,1 9,1 ");
    set(L"PLINETYPE", 2);
}

TEST_F(PolylineEditing, TellsWhyPolylinesKeepTheirForm)
{
    newDrawing();
    // Of two equal old polylines only the last is fitted, so CONVERT can make just the other one
    // light.
    type("PLINETYPE 0\nPLINE 1,1 5,1 5,6 \nPLINE 1,1 5,1 5,6 \nPEDIT L F\n\nPLINETYPE 2\n");
    type("CONVERT P\n\n");
    EXPECT_TRUE(hasSaid("Polylines converted: 1\nPolylines with fitted curves, left as they are: 1\n"));
    // U takes back the conversion. With all layers locked both are counted there, the fitted one
    // too, and no longer as fitted.
    type("U\n-LAYER LO *\n\nCONVERT P\n\n");
    EXPECT_TRUE(hasSaid("Polylines converted: 0\nPolylines on locked layers, left as they are: 2\n"));
}

TEST_F(PolylineEditing, LeavesBordersOfViewportsTheirForm)
{
    newDrawing();
    // The closed outline becomes the border of a viewport. Then a smooth curve and the old form
    // are asked for, and it must take neither.
    type("TILEMODE\n0\nPLINE\n1,1\n5,1\n5,4\n1,4\nC\nMVIEW\nO\nL\n");
    type("PEDIT\n3,1\nS\n\nCONVERTPOLY\nH\nALL\n\n");
    int light = 0;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->paperSpaceId()); walk.currentStub(); walk.nextStub())
        light += ZrDbPolyline::cast(walk.impEntity()) ? 1 : 0;
    EXPECT_EQ(light, 1);
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(PolylineEditing, IsLeftToModulesForObjectsOfTheirOwn)
{
    // Returning true tells PEDIT that the module has done the work. The first single polyline is
    // declined and later ones are taken; for several, a length other than 0 counts as true.
    struct Hook : ZrEdPEditHook {
        bool editPolyline(ZrDbObjectId) override { return ++alone > 1; }
        bool editPolylines(const ZrDbObjectIdArray& selected) override
        {
            return (several = selected.length());
        }
        int alone = 0, several = 0;
    } hook;
    // The class keeps a pointer to this local object, so it has to be taken off again before the
    // test ends.
    ZrDbPolyline::desc()->addX(ZrEdPEditHook::desc(), &hook);
    type("LINE 1,1 5,1 \nPLINE 1,3 5,3 5,5 \nPEDIT L\n"); // it declines
    EXPECT_NE(prompt(), "Command: ");
    type("\nPEDIT L\n");
    EXPECT_EQ(prompt(), "Command: ");
    // The plain line is handed over together with the polyline, hence 2.
    type("PEDIT M ALL \n");
    ZrDbPolyline::desc()->delX(ZrEdPEditHook::desc());
    EXPECT_EQ(hook.several, 2);
    EXPECT_EQ(prompt(), "Command: ");
}
