#include "support/CurveDrafting.h"

#include "application/current_drawing.h"
#include "database/ZrDbSpline.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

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
                const ZrGePoint3d middle = curve.evalPoint(range.lowerBound() + range.length() / 2);
                text << (spline->isPeriodic() ? "periodic "
                         : spline->isClosed() ? "closed "
                                              : "open ")
                     << (spline->isFitted() ? spline->fitPointCount() : spline->numControlPoints())
                     << (spline->isFitted() ? " fit" : " control") << " degree " << spline->degree()
                     << " middle " << rounded(middle.x) << ',' << rounded(middle.y) << '\n';
            }
        return text.str();
    }

    void clickAt(double x, double y)
    {
        const ZrPoint<int> place = GetCurVP()->displayToPixel({x, y});
        const Pixel pixel{place.x, picture().height() - 1 - place.y};
        move(pixel);
        click(pixel);
    }

    // The direction at its start and its end.
    std::string directions()
    {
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
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"SPLINE\nM\nC\n0,0\n4,0\n4,4\n0,4\n\n", "open 4 control degree 3 middle 3,2\n"},
        {"SPLINE\n0,0\n4,0\n4,4\n\n", "open 3 control degree 2 middle 3,1\n"},
        {"SPLINE\n0,0\n4,0\n4,4\n0,4\nC\n", "closed 6 control degree 3 middle 3.75,2\n"},
        {"SPLPERIODIC\n1\nSPLINE\n0,0\n4,0\n4,4\n0,4\nC\nSPLPERIODIC\n0\n",
         "periodic 4 control degree 3 middle 0.667,3.333\n"},
        {"SPLINE\nD\n9\n2\n0,0\n4,0\n4,4\n0,4\n\nSPLDEGREE\n3\n", "open 4 control degree 2 middle 4,2\n"},
        {"SPLINE\nM\nF\n0,0\n4,0\n8,0\n\n", "open 3 fit degree 3 middle 4,0\n"},
        {"SPLINE\n0,0\n0,0\n4,0\n9,9\nU\n8,0\n\n", "open 3 fit degree 3 middle 4,0\n"},
        {"SPLINE\n0,0\n\n", ""},
    };
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        type(typed);
        EXPECT_EQ(splines(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
}

TEST_F(Splines, LeaveTheirEndsAsTheUserPoints)
{
    const struct {
        const char* typed;
        const char* expected;
    } cases[] = {
        {"SPLINE\n0,0\nS\n0,3\n4,0\n8,0\nE\n8,-5\n", "0,1 0,-1"},
        {"SPLINE\n0,0\n4,0\n8,0\nE\n\n", "1,0 1,0"},
        {"SPLINE\n0,0\n4,4\n8,0\nC\n0,-3\n", "0,1 0,1"},
    };
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        type(typed);
        EXPECT_EQ(directions(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
}

TEST_F(Splines, EndAsACurveGoesThatTheUserSnapsTo)
{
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

TEST_F(Splines, AreMadeOfPolylines)
{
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
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        type(typed);
        EXPECT_EQ(splines(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
}
