/*
 * Types commands and clicks into the running program and checks the NURBS surfaces that come of
 * them by control points, height, area or the place on them below a point. Four of the tests start
 * from drawNet(), a flat 5 x 4 net whose corner is at 1,1. last() sums up the newest surface in
 * model space, which lastId() looks up afresh at each call. The steps of a test build on each
 * other in one drawing, so their order counts.
 */
#include "application/current_drawing.h"
#include "gizmos/ZrGzManager.h"
#include "modeler/spline_surface.h"
#include "runtime/ZrPoint.h"
#include "support/Surfaces.h"
#include "support/temporary_folder.h"
#include "viewports/ZrViewport.h"

class SplineSurfaces : public Surfaces
{
protected:
    ZrDbObjectId lastId()
    {
        // Stays null while no such surface is in model space, which last() then answers with an
        // empty string.
        ZrDbObjectId last;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub))
            if (ZrDbObjectPointer<ZrDbNurbSurface>{ZrDbObjectId(stub)})
                last = stub;
        return last;
    }
    // Its rows and columns of control points, and how high its box is.
    std::string last()
    {
        // A flat net of 5 by 4 gives "5 x 4, 0". The height is in rounded hundredths, so that one
        // 7 high reads 700.
        const ZrDbObjectPointer<ZrDbNurbSurface> surface(lastId());
        const auto net = surface ? surface->net() : std::nullopt;
        ZrDbExtents box;
        if (!net || surface->getGeomExtents(box) != Zorv::eOk)
            return "";
        return std::to_string(net->count[0]) + " x " + std::to_string(net->count[1]) + ", " +
               std::to_string(std::lround(100 * (box.maxPoint().z - box.minPoint().z)));
    }
    void drawNet() // 5 x 4 control points over 6 x 4 units
    {
        // The plane has to become a NURBS surface first, which starts as 2 x 2. CVREBUILD then
        // gives it 5 and 4 points.
        type("PLANESURF\n1,1\n7,5\n(command \"CONVTONURBS\" (entlast) \"\")\n");
        EXPECT_EQ(last(), "2 x 2, 0");
        type("(command \"CVREBUILD\" (entlast) 5 4 3 3)\n");
        EXPECT_EQ(last(), "5 x 4, 0");
    }
    static Pixel at(double x, double y)
    {
        // Pixels count downwards from the top: at(1, 2) is 88 across and 799.5 - 177.78, cut to
        // 621, down.
        constexpr double pixels = 88.89; // of a unit
        return {static_cast<int>(x * pixels), static_cast<int>(799.5 - y * pixels)};
    }
};

TEST_F(SplineSurfaces, GetMoreAndFewerControlPoints)
{
    drawNet();
    // The first point adds one across, 4 to 5. After D the direction is the other one, where two
    // points make 7 of 5.
    type("CVADD\nL\n4.1,2.9\nD\n4.1,2.9\n3.1,2.9\n\n");
    EXPECT_EQ(last(), "7 x 5, 0");
    type("CVREMOVE\nL\n4.1,2.9\n\n");
    EXPECT_EQ(last(), "7 x 4, 0");
    EXPECT_EQ(areas(), Areas{24});
    type("CVADD\nL\n9,9\n\n"); // beside it
    EXPECT_TRUE(hasSaid("The surface doesn't lie there"));
    EXPECT_EQ(last(), "7 x 4, 0");
    type("REBUILDOPTIONS\n0\n(command \"-CVREBUILD\" (entlast))\n");
    EXPECT_EQ(areas(), (Areas{24, 24})); // the old shape, too
}

TEST_F(SplineSurfaces, AreBentByTheirControlPoints)
{
    drawNet();
    type("(command \"CVSHOW\" (entlast) \"\")\n");
    click(at(1, 2));
    // The first click meets the border at x = 1, this one the control point in the middle of the
    // length and a third of the way up, at 1 + 4 / 3.
    click(at(4, 2.333));
    type("@0,0,4\n\x1b");
    const std::string bent = last();
    EXPECT_EQ(bent.substr(0, 7), "5 x 4, ");
    EXPECT_GT(std::stoi(bent.substr(7)), 50);

    const TemporaryFolder folder;
    const std::string file = (folder / "net.dwg").string();
    type("SAVEAS\n\n" + file + "\n");
    // The drawing is closed first, so that the bent surface can come from the file alone.
    close();
    type("OPEN\n" + file + "\n");
    EXPECT_EQ(last(), bent);
}

TEST_F(SplineSurfaces, FollowThePointThatTheUserHolds)
{
    drawNet();
    // The point 3,3 goes up by 2, and the normal is led from there through 5,3,5, which makes it
    // (2, 0, 3) as checked below.
    type("3DEDITBAR\nL\n3,3\n3,3,2\nTangent\nNormal\n5,3,5\nStrength\n2\n\n");
    const auto placeAt = [&](const ZrGePoint3d& point) {
        const ZrDbObjectPointer<ZrDbNurbSurface> surface(lastId());
        double uv[2] = {};
        EXPECT_EQ(surface->getParameterOfPoint(point, uv), Zorv::eOk);
        return surface->net()->at(uv[0], uv[1]);
    };
    const zr::SplineNet::Place place = placeAt({3, 3, 2});
    EXPECT_LT(place.point.distanceTo({3, 3, 2}), 1e-6);
    const ZrGeVector3d normal = place.tangents[0].crossProduct(place.tangents[1]).normal();
    EXPECT_LT((normal - ZrGeVector3d(2, 0, 3).normal()).length(), 1e-6);

    // The first Undo takes back the lift to 9, the second finds nothing more, and the earlier lift
    // to 2 stays.
    type("3DEDITBAR\nL\n3,3\n3,3,9\nUndo\nUndo\n\n");
    EXPECT_TRUE(hasSaid("There is nothing to undo"));
    EXPECT_LT(placeAt({3, 3, 2}).point.distanceTo({3, 3, 2}), 1e-6);
}

TEST_F(SplineSurfaces, HaveAMenuWhereTheyAreHeld)
{
    drawNet();
    type("VPOINT\n1,-1,1\nSHADEMODE\n3\nZOOM\nE\n3DEDITBAR\nL\n(trans '(3 3 0) 0 1)\n");
    ASSERT_TRUE(getActiveGizmo());
    // Picks an entry of the gizmo's menu. What to choose is set before the right click, and the
    // click goes to 0.7 of the length of the upright axis. The row is turned round, as Pixel
    // counts from the top.
    const auto choose = [this](int item) {
        const double unit = getActiveGizmo()->axisLength(*GetCurVP());
        const ZrGePoint3d seen =
            GetCurVP()->cvwtd(getActiveGizmo()->position() + ZrGeVector3d(0, 0, 0.7 * unit));
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        const Pixel arrow{place.x, pictureHeight() - 1 - place.y};
        expect(L"menu", item);
        move(arrow);
        click(arrow, MouseButton::Right);
    };
    choose(105); // the normal
    EXPECT_EQ(prompt(), "Where it leads to from the point: ");
    type("\n");
    choose(107); // along the surface, whose first direction is that of X
    EXPECT_TRUE(getActiveGizmo()->axis(0).isParallelTo(ZrGeVector3d::kXAxis));
    choose(static_cast<int>(GizmoItem::Z));
    type("2\n");
    EXPECT_NE(last(), "5 x 4, 0") << "it has been lifted";
    choose(106);
    EXPECT_EQ(prompt(), "Point of it to hold: ");
    cancel();
}

TEST_F(SplineSurfaces, KeepTheirBorder)
{
    // One more control point makes 2 x 3, and the round border still holds 4 pi, rounded to four
    // digits for the exact comparison.
    type("CIRCLE\n4,4\n2\n(command \"PLANESURF\" \"Object\" (entlast) \"\")\n"
         "(command \"CONVTONURBS\" (entlast) \"\")\n(command \"CVADD\" (entlast) \"4,4\" \"\")\n");
    EXPECT_EQ(last(), "2 x 3, 0");
    EXPECT_EQ(areas(), Areas{std::round(4 * M_PI * 1e4) / 1e4});
}

TEST_F(SplineSurfaces, AreMadeWhereverSurfacesAreWhenTheUserWantsThem)
{
    type("SURFACEMODELINGMODE\n1\n(setq l (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")))\n"
         "(command \"EXTRUDE\" l \"\" 7)\n");
    EXPECT_EQ(last(), "2 x 2, 700");

    // Only a line is put into the group. That both walls go with the group shows that they took
    // its place there.
    type("DELOBJ 1\nERASE all \nPLINE 0,0 5,0 5,5 \n-GROUP C WALL\n\nL \nEXTRUDE L \n7\n");
    EXPECT_EQ(areas().size(), 2u);
    type("DELOBJ 3\nERASE G WALL\n\n"); // both walls
    EXPECT_EQ(areas().size(), 0u);
}
