/*
 * Draws splines and helices by typed commands and compares short descriptions of the result.
 * Helpers walk through model space and turn curves into strings: their kind, number of points,
 * degree and middle, the directions of their ends, the points themselves, or the shape of a helix.
 * Many tests are tables that pair typed input with such a string. Settings that a row changes are
 * often set back in the same row, as they would last into the next. The fixtures for editing and
 * for helices add their own helpers to those of the first one.
 */
#include "modules/commands/command_state.h"
#include "support/CurveDrafting.h"

#include "database/ZrDbCircle.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbSpline.h"
#include "geometry/samples.h"
#include "splines/ZrGetTangentPE.h"
#include "throat/exported_lookup.h"

class Splines : public CurveDrafting
{
protected:
    // Points that it goes through, or its control points; degree; where it is in the middle.
    std::string splines()
    {
        std::ostringstream text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const spline = ZrDbSpline::cast(walk.impEntity())) {
                const ZrGeNurbCurve3d& curve = spline->curve();
                const ZrGeInterval range = curve.interval();
                // The middle of the parameter range, not of the length. For the frame 0,0 4,0 4,4
                // 0,4 of degree 3 the points weigh 1, 3, 3 and 1 eighths, which gives x = 24/8 = 3
                // and y = 16/8 = 2.
                const ZrGePoint3d middle = curve.evalPoint(range.lowerBound() + range.length() / 2);
                // Periodic is asked first, since such a curve closes as well and would otherwise
                // be called closed.
                text << (spline->isPeriodic() ? "periodic "
                         : spline->isClosed() ? "closed "
                                              : "open ")
                     << (spline->isFitted() ? spline->fitPointCount() : spline->numControlPoints())
                     << (spline->isFitted() ? " fit" : " control") << " degree " << spline->degree()
                     << " middle " << rounded(middle.x) << ',' << rounded(middle.y) << '\n';
            }
        return text.str();
    }

    // The direction at its start and its end.
    std::string directions()
    {
        // Nothing separates one spline from the next here, so this suits drawings that hold a
        // single one.
        ZrDbQuickSpaceIterator walk;
        std::ostringstream text;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const spline = ZrDbSpline::cast(walk.impEntity())) {
                ZrGeVector3d start, end;
                spline->getFitTangents(start, end);
                text << rounded(start.x) << ',' << rounded(start.y) << ' ' << rounded(end.x) << ','
                     << rounded(end.y);
            }
        return text.str();
    }
};

TEST_F(Splines, GoThroughPointsOrAlongAFrame)
{
    // The order of the rows matters: the method that M chooses stays in force, so the rows after
    // the first draw frames until another M asks for fit points. SPLPERIODIC and SPLDEGREE are set
    // back within their rows.
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"SPLINE\nM\nC\n0,0\n4,0\n4,4\n0,4\n\n", "open 4 control degree 3 middle 3,2\n"},
        {"SPLINE\n0,0\n4,0\n4,4\n\n", "open 3 control degree 2 middle 3,1\n"},
        {"SPLINE\n0,0\n4,0\n4,4\n0,4\nC\n", "closed 6 control degree 3 middle 3.75,2\n"},
        {"SPLINE\n0,0\n4,0\n4,4\nC\n", "closed 5 control degree 3 middle 3,1\n"},
        {"SPLPERIODIC\n1\nSPLINE\n0,0\n4,0\n4,4\n0,4\nC\nSPLPERIODIC\n0\n",
         "periodic 4 control degree 3 middle 0.667,3.333\n"},
        {"SPLINE\nD\n9\n2\n0,0\n4,0\n4,4\n0,4\n\nSPLDEGREE\n3\n", "open 4 control degree 2 middle 4,2\n"},
        {"SPLINE\nM\nF\n0,0\n4,0\n8,0\n\n", "open 3 fit degree 3 middle 4,0\n"},
        {"SPLINE\n0,0\n0,0\n4,0\n9,9\nU\n8,0\n\n", "open 3 fit degree 3 middle 4,0\n"},
        {"SPLINE\n0,0\n\n", ""},
    };
    // The periodic row is in its middle at a joint next to the corner 0,4, where that corner
    // weighs 4/6 and its neighbours 4,4 and 0,0 weigh 1/6 each: x = 4/6 = 0.667 and y = (16 + 4)/6
    // = 3.333. In the row after it, degree 9 is refused and 2 is taken.
    expectOfEach(cases, [this] { return splines(); });
}

TEST_F(Splines, AreAsSmoothWhereTheyCloseAsElsewhere)
{
    // AREA picks the curve at 0,4 because that is one of the points it goes through, so it lies
    // there whatever its directions are.
    type("SPLINE 8,4 4,9 0,4 4,-1 C\n\nAREA O 0,4\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 61, 1e-6) << "as even as its points";
    // A direction of 45 degrees at the closing point has to spoil the even shape; otherwise the
    // ways back to 61 below would prove nothing.
    type("SPLINEDIT L F EN 45\n\n\nAREA O 0,4\n");
    EXPECT_GT(std::fabs(variable<double>(L"AREA") - 61), 0.01);
    for (const char* const typed :
         {"SPLINEDIT L F EN D\n\n\n", "ERASE ALL \nSPLINE 8,4 4,9 0,4 4,-1\n\nSPLINEDIT L C\n\n",
          "ERASE ALL \nSPLINE 8,4 4,9 0,4 4,-1 C E\n\n"}) { // a letter is no direction
        type(std::string(typed) + "AREA O 0,4\n");
        EXPECT_NEAR(variable<double>(L"AREA"), 61, 1e-6) << typed;
    }
}

TEST_F(Splines, StayClosedWhenTheyAreOffset)
{
    // The zoom comes first so that the points picked for OFFSET lie in view. AREA speaks of a
    // perimeter for a closed curve and of a length for an open one.
    type("ZOOM W -10,-30 220,40\nSPLINE 200,0 100,14 4,6 0,0 4,-5 100,-7 200,0\n\nOFFSET 1 100,14 100,0\n\n"
         "AREA O L\n");
    EXPECT_TRUE(hasSaid("perimeter"));
}

TEST_F(Splines, LeaveTheirEndsAsTheUserPoints)
{
    // After S and E a point gives the direction from the end of the curve towards it: from 0,0 to
    // 0,3 is 0,1. The point asked for after C counts the other way round, from 0,-3 to the start,
    // which is 0,1 too. Angles are taken as they are.
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"SPLINE\n0,0\nS\n0,3\n4,0\n8,0\nE\n8,-5\n", "0,1 0,-1"},
        {"SPLINE\n0,0\n4,0\n8,0\nE\n\n", "1,0 1,0"},
        {"SPLINE\n0,0\n4,4\n8,0\nC\n0,-3\n", "0,1 0,1"},
        {"SPLINE\n0,0\nS\n90\n4,0\n8,0\nE\n180\n", "0,1 -1,0"}, // typed as angles
        {"SPLINE\n0,0\n4,4\n8,0\n\nSPLINEDIT\nL\nF\nEN\n90\n270\n\n\n", "0,1 0,-1"},
    };
    expectOfEach(cases, [this] { return directions(); });
}

// Programs written for the older form answer two more questions.
TEST_F(Splines, AskForTheirDirectionsAtTheEndInTheOlderForm)
{
    inApplication([] { zredInitCommandVersion(1); });
    // After T and its tolerance an empty line ends the points, and the two directions follow. The
    // first runs from 0,-3 to the start and the second from the end to 8,3, so both are 0,1.
    type("SPLINE\n0,0\n4,0\n9,9\nU\n8,0\nT\n0\n\n0,-3\n8,3\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(splines(), "open 3 fit degree 3 middle 4,0\n");
    EXPECT_EQ(directions(), "0,1 0,1");
}

// Through unevenly stretched points another curve would go: it had jumped when one of them was moved.
TEST_F(Splines, GoThroughTheirPointsOnlyUntilTheyAreStretchedUnevenly)
{
    type("SPLINE\n0,0\n4,3\n8,0\n12,9\n\n\n\n-BLOCK\nA\n0,0\nL\n\n");
    // The curve lies flat, so a different factor in Z alone does not distort it and it keeps its
    // fit points. With 2 and 1 in the plane only the control points can describe it.
    for (const auto& [factors, kind] : {std::pair("2\n2\n", " fit "), std::pair("XYZ\n2\n2\n1\n", " fit "),
                                        std::pair("2\n1\n", " control ")}) {
        type(std::string("-INSERT\nA\n0,0\n") + factors + "0\nEXPLODE\nL\n\n");
        EXPECT_NE(splines().find(kind), std::string::npos) << splines() << said();
        type("ERASE\nALL\n\n");
    }
}

// As many as it takes: a frame's curve had lost a sixth of its area.
TEST_F(Splines, KeepTheirShapeWhenTheyGetPointsToGoThrough)
{
    // The return type is deduced without a reference, so the caller gets a copy. That lets
    // "before" outlive the editing of the spline it came from.
    const auto curve = [&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        return ZrDbSpline::cast(walk.impEntity())->curve();
    };
    for (const char* const end : {"\n", "C\n"}) {
        newDrawing();
        type(std::string("SPLINE\nM\nC\n0,0\n1,6\n8,9\n12,3\n20,9\n25,0\n") + end);
        const ZrGeNurbCurve3d before = curve();
        type("SPLINEDIT\nL\nF\nE\nE\n");
        EXPECT_NE(splines().find(" fit "), std::string::npos) << said();
        const ZrGeNurbCurve3d now = curve();
        // The samples below only show that the new curve lies on the old one. The equal length
        // rules out that it covers just a part of it.
        EXPECT_NEAR(now.length(), before.length(), 0.01);
        for (const ZrGePoint3d& place : zr::samplesOf(now, 0.01))
            EXPECT_LT(before.distanceTo(place), 0.01);
        close();
    }
}

TEST_F(Splines, EndAsACurveGoesThatTheUserSnapsTo)
{
    // At the clicked 10,4 the circle runs upright, yet the expected direction is level: the click
    // chooses the curve and which way along it, not the place where the tangent is taken. So the
    // left side gives -1,0 and the right side 1,0.
    for (const auto& [snap, x, y, expected] :
         {std::tuple("TAN", 10., 4., "1,0 1,0"), {"TAN", 6., 4., "1,0 -1,0"}, {"PER", 8., 6., "1,0 0,1"}}) {
        newDrawing();
        type("CIRCLE\n8,4\n2\nSPLINE\n0,0\n4,0\n8,0\nE\n");
        type(snap + std::string("\n"));
        clickAt(x, y);
        EXPECT_EQ(directions(), expected) << snap << x;
        EXPECT_EQ(prompt(), "Command: ");
        close();
    }
}

TEST_F(Splines, EndAsModulesSayOfTheirObjects)
{
    struct Module : ZrGetTangentPE {
        Zorv::ErrorStatus getTangent(const ZrDbEntity&, const ZrGePoint3d&, bool, bool, const ZrGePoint3d&,
                                     ZrGeVector3d& tangent) override
        {
            tangent = ZrGeVector3d(0, 1, 0);
            return Zorv::eOk;
        }
    } module;
    // The descriptor of the class holds the address of a local object, so it has to be removed
    // again before the test ends. Until then it answers for circles, with 0,1 where the circle
    // itself would give 1,0.
    ZrDbCircle::desc()->addX(ZrGetTangentPE::desc(), &module);
    type("CIRCLE\n8,4\n2\nSPLINE\n0,0\n4,0\n8,0\nE\nTAN\n");
    clickAt(10, 4);
    ZrDbCircle::desc()->delX(ZrGetTangentPE::desc());
    EXPECT_EQ(directions(), "1,0 0,1");
}

TEST_F(Splines, AreMadeOfPolylines)
{
    // The first two rows give the same numbers as splines drawn directly along these corners,
    // closed and open. Only a polyline that PEDIT has turned into a spline, or that is drawn under
    // SPLMETHOD 1, can be converted.
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"SPLMETHOD\n1\nPLINE\n0,0\n4,0\n4,4\n0,4\nC\nSPLINE\nO\nALL\n\nSPLMETHOD\n0\n",
         "closed 6 control degree 3 middle 3.75,2\n"},
        {"PLINE\n0,0\n4,0\n4,4\n0,4\n\nPEDIT\n2,0\nS\n\nSPLINE\nO\nALL\n\n",
         "open 4 control degree 3 middle 3,2\n"},
        {"PLINE\n0,0\n4,0\n4,4\n0,4\n\nSPLINE\nO\nALL\n\n", ""}, // shows no spline
    };
    expectOfEach(cases, [this] { return splines(); });
}

// A frame of four points, and a curve through four.
static const char* const alongFrame = "SPLMETHOD\n1\nSPLINE\n0,0\n4,0\n4,4\n0,4\n\nSPLMETHOD\n0\n";
// Counts on SPLMETHOD being 0, to which alongFrame sets it back.
static const char* const throughPoints = "SPLINE\n0,0\n4,0\n8,0\n12,0\n\n";

class SplineEditing : public Splines
{
protected:
    // All points that it goes through, or its control points.
    std::string points()
    {
        std::ostringstream text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const spline = ZrDbSpline::cast(walk.impEntity())) {
                text << (spline->isFitted() ? "fit" : "control");
                ZrGePoint3d point;
                // No count is needed: the loop ends at the first index that is refused. Without
                // any spline the string stays empty.
                for (int i = 0; (spline->isFitted() ? spline->getFitPoint(i, point)
                                                    : spline->getControlPointAt(i, point)) == Zorv::eOk;
                     ++i)
                    text << ' ' << rounded(point.x) << ',' << rounded(point.y);
            }
        return text.str();
    }

    // Starts from a new drawing so that a pick such as 0,0 can only hit what was drawn for it. The
    // prompt is checked too, as an answer too few would leave the command open.
    void expect(const char* drawn, const char* typed, const char* expected)
    {
        newDrawing();
        type(drawn);
        type(typed);
        EXPECT_EQ(points(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
};

TEST_F(SplineEditing, AddsTakesAndSpreadsControlPoints)
{
    // K adds a knot at the middle 3,2 and keeps the shape: the new points are halfway along the
    // sides of the frame, at 2,0 4,2 and 2,4. Without K the frame just gets 4,2 between its
    // corners.
    const struct {
        std::string typed;
        const char* points;
    } cases[] = {
        {std::string(alongFrame) + "CVADD\n0,0\nK\n3,2\n\nCVREMOVE\n0,0\n2.1,0\n\n",
         "control 0,0 4,2 2,4 0,4"},
        {std::string(alongFrame) + "CVADD\n0,0\nK\n3,2\n\n", "control 0,0 2,0 4,2 2,4 0,4"},
        {std::string(alongFrame) + "CVADD\n0,0\n3,2\n\n", "control 0,0 4,0 4,2 4,4 0,4"},
        // Held in its middle: the ends follow least.
        {"LINE\n0,0\n6,0\n\nCVREBUILD\n3,0\n4\n3\n3DEDITBAR\n3,0\n3,0\n3,3\n\n",
         "control 0,1.2 2,3.6 4,3.6 6,1.2"},
        {"LINE\n0,0\n6,0\n\nCVREBUILD\n3,0\n7\n3\n", "control 0,0 0.5,0 1.5,0 3,0 4.5,0 5.5,0 6,0"},
    };
    // In the pulled line the middle rises by 3, shared out by the weights 1, 3, 3 and 1 eighths:
    // the ends rise by 1.2 and the inner points by 3.6, and (1.2 + 10.8 + 10.8 + 1.2)/8 is 3
    // again. With seven points, each lies at the mean of three successive knots, hence 0.5 and 1.5
    // near the end.
    expectOfEach(cases, [this] { return points(); });
}

TEST_F(SplineEditing, StepsAreKeptOrTakenBack)
{
    const char* const before = "control 0,0 4,0 4,4 0,4";
    const char* const turned = "control 0,4 4,4 4,0 0,0";
    // Leaving with E keeps the steps, Escape drops them all, even those finished in a submenu, and
    // U takes back one. One U more than there are steps does no harm.
    expect(alongFrame, "SPLINEDIT\n0,0\nR\nE\n", turned);
    expect(alongFrame, "SPLINEDIT\n0,0\nR\n\x1B", before);
    expect(alongFrame, "SPLINEDIT\n0,0\nR\nM\n5,5\nE\n\x1B", before);
    expect(alongFrame, "SPLINEDIT\n0,0\nR\nM\n5,5\nE\nU\nE\n", turned);
    expect(alongFrame, "SPLINEDIT\n0,0\nR\nU\nU\nE\n", before);
    // The joined line is raised to degree 3, so its points divide it into thirds: -1,4 and -2,4.
    expect(alongFrame, "LINE\n0,4\n-3,4\n\nSPLINEDIT\n0,0\nJ\nALL\n\nE\n",
           "control 0,0 4,0 4,4 0,4 -1,4 -2,4 -3,4");
    expect(alongFrame, "LINE\n0,4\n-3,4\n\nJOIN\nALL\n\n", "control 0,0 4,0 4,4 0,4 -1,4 -2,4 -3,4");
    // What PEDIT made is a spline as soon as it is picked, and Escape leaves it one. A plain line
    // stays a line.
    expect("PLINE\n0,0\n4,0\n4,4\n0,4\n\nPEDIT\n2,0\nS\n\n", "SPLINEDIT\n0,0\n\x1B", before);
    expect("LINE\n0,0\n4,0\n\n", "SPLINEDIT\n2,0\n\x1B", "");
    expect("LINE\n0,0\n4,0\n\n", "CVADD\n2,0\n\x1B", "");
}

TEST_F(SplineEditing, FollowsTheArrowAlongIt)
{
    type("SPLINE\n0,0\n3,2\n6,0\n\n3DEDITBAR\n3,2\n3,2\n");
    const Pixel place = pixelAt(3, 2);
    // Twice the distance from the point doubles the direction there. The points on either side of
    // the middle then stand 8 apart instead of 4, at -1 and 7, while the middle stays at (-1 + 2 *
    // 3 + 7)/4 = 3.
    drag({place.x + 100, place.y}, {place.x + 200, place.y}); // now the direction counts twice
    type("\n");
    double x = 0;
    ASSERT_EQ(std::sscanf(points().c_str(), "control 0,0 %lf,1.333 3,2.667 7,1.333 6,0", &x), 1) << points();
    // The arrow is dragged in pixels, so x is only met approximately.
    EXPECT_NEAR(x, -1, 0.02);
}

TEST_F(SplineEditing, ChangesThePointsThatItGoesThrough)
{
    // A adds after the point that is picked, or before the start if A is not repeated there. M
    // begins at the first point, and N, P and S go to the next, the former and a picked one. C
    // repeats the first point at the end.
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"A\n4,0\n6,1\n7,1\n\n\n", "fit 0,0 4,0 6,1 7,1 8,0 12,0"},
        {"A\n4,0\n6,1\n7,1\nU\n8,0\n\n\n", "fit 0,0 4,0 6,1 8,0 12,0"}, // a neighbour is refused
        {"A\n0,0\n-2,0\n\n\n", "fit -2,0 0,0 4,0 8,0 12,0"},
        {"A\n0,0\nA\n2,0\n\n\n", "fit 0,0 2,0 4,0 8,0 12,0"},
        {"D\n4,0\n8,0\n0,0\n", "fit 0,0 12,0"}, // ends by itself
        {"M\nN\n4,3\nN\nP\nS\n12,0\n12,2\nE\n", "fit 0,0 4,3 8,0 12,2"},
        {"M\nN\n8,0\nE\n", "fit 0,0 8,0 12,0"}, // onto its neighbour
        {"C\n", "fit 0,0 4,0 8,0 12,0 0,0"},
    };
    for (const auto& [typed, expected] : cases)
        expect(throughPoints, (std::string("SPLINEDIT\n2,0\nF\n") + typed + "E\nE\n").c_str(), expected);
    newDrawing();
    type(throughPoints);
    // As points, the directions count from 0,-3 to the start and from the end to 12,3.
    type("SPLINEDIT\n2,0\nF\nEN\n0,-3\n12,3\nE\nE\n");
    EXPECT_EQ(directions(), "0,1 0,1");
}

TEST_F(SplineEditing, ChangesItsFrame)
{
    // O 5 raises the order by one without changing the shape: the second point moves to 3/4 of the
    // way to 4,0, which is 3,0, and the middle one lies halfway between the corners, at 4,2. An
    // order that is lower or too high changes nothing. W changes a weight, which points() does not
    // show.
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"M\nN\n5,-1\nE\n", "control 0,0 5,-1 4,4 0,4"},
        {"D\n", "control 0,0 4,0 4,4 0,4"}, // it needs them all
        {"O\n5\n", "control 0,0 3,0 4,2 3,4 0,4"},
        {"O\n4\nO\n3\nO\n99\n", "control 0,0 4,0 4,4 0,4"},
        {"W\nN\n3\nE\n", "control 0,0 4,0 4,4 0,4"},
        {"K\n3,2\n\n", "control 0,0 2,0 3,1 3,2 3,3 2,4 0,4"},
    };
    // K splits the curve at 3,2 completely, so the frames of both halves appear and share that
    // point.
    for (const auto& [typed, expected] : cases)
        expect(alongFrame, (std::string("SPLINEDIT\n0,0\nV\n") + typed + "E\nE\n").c_str(), expected);
}

TEST_F(SplineEditing, MakesAPolyline)
{
    type(alongFrame);
    type("SPLINEDIT\n0,0\nP\n5\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(points(), "");
    EXPECT_EQ(drawn().substr(0, 9), "open 0,0 ");
}

TEST_F(Splines, WindRoundAnAxis)
{
    // The first row has three turns of radius 2 over a height of 6: its length is the root of (3 *
    // 2 * pi * 2)^2 + 6^2, or 38.174. In the second, 2.25 turns from straight above the centre end
    // a quarter further, to its left, at the top radius of 1.
    const struct {
        const char* typed;
        const char* expected; // start, end, length
    } cases[] = {
        {"HELIX\n5,5\n2\n2\n6\n", "7,5,0 7,5,6 38.174"},
        {"HELIX\n5,5\n5,7\nD\n2\nT\n2.25\n-1\n", "5,7,0 4,5,-1 21.255"}, // begins where the radius ends
        {"HELIX\n0,0\n1\n0\nH\n0.5\nT\n4\n", "1,0,0 0,0,2 12.926"},      // the height follows
        {"HELIX\n0,0\n1\n1\nW\nCW\nT\n1.25\nA\n4,0\n", "0,0,-1 4,-1,0 8.814"},
        {"HELIX\n0,0\n1\n1\nT\n1\nA\n0,0,-2\n", "1,0,0 1,0,-2 6.594"},
        {"HELIX\n0,0\n0\n0\n1\nT\n501\n0\n", "0,0,0 1,0,0 9.534"}, // flat, and with the turns of before
    };
    // Reads the helix as a spline, and only the last object counts: the variable becomes null
    // again if something else follows.
    expectOfEach(cases, [&] {
        const ZrDbSpline* spline = nullptr;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            spline = ZrDbSpline::cast(walk.impEntity());
        std::ostringstream text;
        ZrGePoint3d start, end;
        if (spline && spline->getStartPoint(start) == Zorv::eOk && spline->getEndPoint(end) == Zorv::eOk)
            text << rounded(start.x) << ',' << rounded(start.y) << ',' << rounded(start.z) << ' '
                 << rounded(end.x) << ',' << rounded(end.y) << ',' << rounded(end.z) << ' '
                 << rounded(spline->curve().length());
        return text.str();
    });
}

class Helices : public Splines
{
protected:
    const ZrDbEntity* lastEntity()
    {
        const ZrDbEntity* last = nullptr;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            last = walk.impEntity();
        return last;
    }

    // Helix is asked before spline, since a helix can be cast to a spline as well.
    std::string helix()
    {
        const ZrDbEntity* const last = lastEntity();
        const auto* const helix = ZrDbHelix::cast(last);
        if (!helix)
            return ZrDbSpline::cast(last) ? "spline" : "other";
        const HelixShape& shape = helix->shape();
        std::ostringstream text;
        text << rounded(shape.base.x) << ',' << rounded(shape.base.y) << ',' << rounded(shape.base.z)
             << " radii " << rounded(shape.baseRadius) << ' ' << rounded(shape.topRadius) << " height "
             << rounded(shape.height) << " turns " << rounded(shape.turns)
             << (shape.isClockwise ? " clockwise" : "");
        return text.str();
    }
};

TEST_F(Helices, AreListedWithTheTwistThatWasTyped)
{
    // The typed word has to come back for both signs of the height, as a twist worked out from the
    // direction of the axis could turn over when that points down.
    for (const char* const height : {"8", "-8"})
        for (const auto& [twist, listed] : {std::pair("CW", "Twist: Clockwise"), {"CCW", "Twist: Counter"}}) {
            type("HELIX 5,5 2 2 T 0.5 W " + std::string(twist) + " " + height + "\n");
            said();
            type("LIST L \n");
            EXPECT_TRUE(hasSaid(listed)) << height;
        }
}

TEST_F(Helices, StayWhatTheyAreAsLongAsTheyCan)
{
    // Moving, scaling, mirroring and reversing leave a shape that a helix can describe. Reversed,
    // it begins at its former top, so the base is 0,0,6 and the radii change places. A line that
    // touches its start at 2,0 is joined and makes it a spline; one that begins at 8,0 is not.
    // ERASE L removes the helper line, because helix() looks at the last object.
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"", "0,0,0 radii 2 1 height 6 turns 3"},
        {"MOVE\nALL\n\n0,0\n5,0\n", "5,0,0 radii 2 1 height 6 turns 3"},
        {"COPY\nALL\n\n0,0\n5,0\n\n", "5,0,0 radii 2 1 height 6 turns 3"},
        {"SCALE\nALL\n\n0,0\n2\n", "0,0,0 radii 4 2 height 12 turns 3"},
        {"MIRROR\nALL\n\n5,0\n5,1\nY\n", "10,0,0 radii 2 1 height 6 turns 3 clockwise"},
        {"REVERSE\nALL\n\n", "0,0,6 radii 1 2 height 6 turns 3"},
        {"SPLINEDIT\n2,0\n\x1B", "0,0,0 radii 2 1 height 6 turns 3"},
        {"EXPLODE\nALL\n\n", "spline"},
        {"LINE\n2,0\n9,0\n\nJOIN\nALL\n\n", "spline"},
        {"LINE\n8,0\n9,0\n\nJOIN\nALL\n\nERASE\nL\n\n", "0,0,0 radii 2 1 height 6 turns 3"},
        {"LINE\n0,3\n9,3\n\nEXTEND\nL\n\n1,0\n\nERASE\nL\n\n", "spline"}, // it goes straight on
        {"CVREBUILD\n2,0\n20\n3\n", "spline"},
        {"SCALE\nALL\n\n0,0\n2\nU\n", "0,0,0 radii 2 1 height 6 turns 3"},
    };
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        type("HELIX\n0,0\n2\n1\n6\n");
        type(typed);
        EXPECT_EQ(helix(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

TEST_F(Helices, ChangeAsTheirGripsAreDragged)
{
    // A grip uses only the part of the movement that it is meant for: the start takes the radius
    // and ignores the 5 upwards, the top takes the height and ignores the 1 sideways. The turn
    // grip sets the height of one turn: 2 + 1 = 3 makes 6/3 = 2 turns, while 2 - 1.999 would need
    // 6000.
    const struct {
        int grip;
        ZrGeVector3d way;
        const char* expected;
    } cases[] = {
        {ZrDbHelix::BaseGrip, {1, 2, 3}, "1,2,3 radii 2 2 height 6 turns 3"},
        {ZrDbHelix::StartGrip, {1, 0, 5}, "0,0,0 radii 3 2 height 6 turns 3"},
        {ZrDbHelix::EndGrip, {-1, 0, 5}, "0,0,0 radii 2 1 height 6 turns 3"},
        {ZrDbHelix::TopGrip, {1, 0, 4}, "0,0,0 radii 2 2 height 10 turns 3"},
        {ZrDbHelix::TurnGrip, {1, 0, 1}, "0,0,0 radii 2 2 height 6 turns 2"},
        {ZrDbHelix::TurnGrip, {0, 0, -1.999}, "0,0,0 radii 2 2 height 6 turns 3"}, // too many of them
    };
    for (const auto& [grip, way, expected] : cases) {
        newDrawing();
        type("HELIX\n0,0\n2\n2\n6\n");
        inCommand([this, grip, way] {
            // Closed at the end of the lambda, before helix() reads the object.
            const ZrDbObjectPointer<ZrDbEntity> open(lastEntity()->objectId(), ZrDb::kForWrite);
            open->moveGripPointsAt({grip}, way);
        });
        EXPECT_EQ(helix(), expected) << grip;
    }
}

// Also what SPLINEDIT does to the shape as a whole is taken back.
TEST_F(Splines, UndoOpensWhatWasClosed)
{
    newDrawing();
    type("SPLINE\n0,0\n4,0\n4,4\n0,4\n\n");
    const std::string open = splines();
    type("SPLINEDIT\nL\nC\n\n");
    EXPECT_NE(splines(), open);
    type("U\n");
    EXPECT_EQ(splines(), open);
    type("LIST L \n");
    // The list is asked as well as the helper, and again after closing once more, so that a flag
    // left over from before the U would show.
    EXPECT_TRUE(hasSaid("Closed: No"));
    type("SPLINEDIT\nL\nC\n\nLIST L \n");
    EXPECT_TRUE(hasSaid("Closed: Yes"));
}

// Of a parabola, whose chords are 1 wide where it still rises by 0.9: there the middle of each lies 1/32
// below it, and 0.0235 beside.
TEST_F(Splines, TellHowFarTheirPolylineLiesBeside)
{
    newDrawing();
    // The curve is y = 2x - x^2/8, which peaks at 8,8.
    type("SPLINE\nM\nCV\nD\n2\n0,0\n8,16\n16,0\n\nSPLINEDIT\nL\nP\n0\n");
    EXPECT_TRUE(hasSaid("up to 0.024 beside")) << said();
    // Sets the method back to fit points, as M keeps its choice for later splines; Escape then
    // draws nothing.
    type("SPLINE\nM\nF\n\x1B");
}

TEST_F(Splines, TellHowFarTheyLieBesideTheFormerOne)
{
    newDrawing();
    // The distance told is that between the rebuilt curve and the one that it replaces.
    type("SPLINE 0,0 10,8 20,-5 30,6 40,0 \n\n\n-CVREBUILD L\n");
    EXPECT_TRUE(hasSaid("up to 2.48 beside")) << said();
}

TEST_F(Splines, TellHowFarArcsOfANarrowOutlineLieBeside)
{
    newDrawing();
    // The polyline and the spline together close an outline whose long sides are only 10 apart, so
    // the opposite side is never far when distances are measured. Mode 1 makes arcs and is set
    // back to 0 at the end.
    type("PLINECONVERTMODE\n1\nSPLINE\n0,0\n100,20\n200,0\n\n\n\nPLINE\n200,0\n800,0\n800,-10\n0,-10\n0,"
         "0\n\n");
    type("JOIN\nALL\n\nSPLINEDIT\nL\nP\n1\nPLINECONVERTMODE\n0\n");
    EXPECT_TRUE(hasSaid("up to 0.057 beside")) << said();
}
