/*
 * Types SWEEP, EXTRUDE, LOFT and REVOLVE with their sections and paths into the program and
 * measures what comes of them. Expected volumes mostly follow from simple rules: area times length
 * of path, a factor for scaling, or the way of the section's middle. Other tests look at boxes,
 * edges, areas or the message with which a command refuses. volume() reads a single solid, so
 * tests with several cases undo, erase or open a new drawing between them. Selections such as L
 * and (entlast) mean the newest object, which makes the order of typing matter.
 */
#include <ctime>
#include <functional>
#include <numbers>

#include "database/coordinates.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbMultiModesGripPE.h"
#include "database/ZrDbUcsPlane.h"
#include "geometry/curves3d.h"
#include "support/Surfaces.h"

namespace
{
constexpr double pi = std::numbers::pi;

class SweptSolids : public Surfaces
{
protected:
    double volume() const { return onlyVolumeOf(database()); }
    // Takes the newest object whatever its kind, so it serves surfaces as well as solids. Ask it
    // before anything else is drawn.
    ZrDbObjectId lastEntity() const
    {
        return ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->last(true));
    }
};
} // namespace

TEST_F(SweptSolids, FollowAPath)
{
    type("(setq c (draw '(\"CIRCLE\" \"0,0\" 1)) p (draw '(\"PLINE\" \"20,0\" \"20,10\" \"A\" \"30,20\" "
         "\"\")))\n");
    // The refused circle leaves the question for a path open, so that !p is still an answer to it.
    // The path is 10 straight and a quarter circle of radius 10, which is 5 pi.
    type("SWEEP\n!c\n\n!c\n!p\n"); // the circle itself is no path
    EXPECT_TRUE(hasSaid("swept itself"));
    EXPECT_NEAR(volume(), pi * (10 + 5 * pi), 0.01);
    type("U\n");
    EXPECT_TRUE(volumesOf(database()).empty());
    // Without alignment the circle stays flat on the ground, and moving it within its own plane
    // covers no room.
    type("(command \"SWEEP\" c \"\" \"Alignment\" \"No\" p)\n"); // lies in the path's plane
    EXPECT_TRUE(hasSaid("Nothing could be made"));
}

TEST_F(SweptSolids, FollowNoEdgeThatNobodyHasShown)
{
    type("CIRCLE 0,0 3\nREGION L\n\nSWEEP L\n\nL\n");
    EXPECT_TRUE(hasSaid("swept itself")) << "its own border is no path";
    cancel();
    // The region is picked by a point on its border. L names the whole box, which has many edges,
    // so the command asks for a click on one of them.
    type("BOX 10,10 30,20 5\nZOOM E\nSWEEP 3,0\n\nL\n");
    EXPECT_TRUE(hasSaid("click the edge"));
    cancel();
}

TEST_F(SweptSolids, StayAsTheyWereDrawnWhereTheyAreExtruded)
{
    // The line is 100 long but rises by 80. An extruded circle stays level, so its volume is the
    // area times 80, where a section square to the path would give 100.
    type("CIRCLE 0,0 5\n(setq c (entlast))\nLINE 9,0 69,0,80 \n(command \"EXTRUDE\" c \"\" \"Path\" "
         "(entlast))\n");
    EXPECT_NEAR(volume(), 25 * pi * 80, 0.01) << "the path comes to it";
    // The first pipe is erased before, as this path lies flat in the plane of the circle.
    type("ERASE ALL\n\nCIRCLE 0,0 5\n(setq c (entlast))\nLINE 0,0 100,0 \n(command \"EXTRUDE\" c \"\" "
         "\"Path\" "
         "(entlast))\n");
    EXPECT_TRUE(hasSaid("Nothing could be made")) << "a path that doesn't leave its plane";
}

// As long as their middle, also where that bends in space.
TEST_F(SweptSolids, BecomePipes)
{
    // Three lines of 10, 14.422 and 12.042 make 36.464. Each fillet of radius 4 shortens them by
    // about 0.35, which leaves 35.7606.
    type("LINE 0,0,0 0,0,10 12,0,18 20,9,18 \nVPOINT -1,-1,1\nZOOM E\n");
    type("FILLET\nR 4\n0,0,5\n6,0,14\nFILLET\n6,0,14\n16,4.5,18\nJOIN ALL\n\n");
    type("CIRCLE 0,0 1.5\nSWEEP L\n\n6,0,14\n");
    EXPECT_NEAR(volume(), pi * 1.5 * 1.5 * 35.7605657, 1e-4);
}

TEST_F(SweptSolids, GoRoundCornersBesideBends) // such as the handle of a drawer
{
    type("ZOOM W -10,-10 60,30\n");
    // The arc at the beginning is 13.945 long and meets the straight 30 at a corner. A straight
    // end adds 10.440 and a second corner; the arc instead of it adds 10.590 and goes on smoothly.
    for (const auto& [last, length] : {std::pair("L 50,0", 54.3851), {"A 50,0", 54.5344}}) {
        type(std::string("PLINE 0,0 A D 90 10,3 L 40,3 ") + last + " \nCIRCLE 0,0 0.7\nSWEEP L\n\n25,3\n");
        EXPECT_NEAR(volume(), pi * 0.49 * length, 0.2) << last;
        type("ERASE ALL \n");
    }
}

TEST_F(SweptSolids, OfLoftsEndInATip)
{
    // A cone of radius 2 and height 6 has 4 pi * 6 / 3 = 8 pi.
    type("CIRCLE 5,4 2\nLOFT\nPoint\n5,4,6\nMO\nSO\nL\n\n\n");
    EXPECT_NEAR(volume(), 8 * pi, 1e-3);
}

// Such as railings' spears. Frames of other proportions got twice the sides, and angle irons were refused.
TEST_F(SweptSolids, OfLoftsKeepTheirCornersUpToATip)
{
    constexpr const char *bar = "PLINE -10,-3 10,-3 10,3 -10,3 C\n",
                         *flat = "PLINE -20,-2,40 20,-2,40 20,2,40 -20,2,40 C\n",
                         *angle = "PLINE 0,0 40,0 40,5 5,5 5,40 0,40 C\n"
                                  "PLINE 0,0,40 20,0,40 20,5,40 5,5,40 5,20,40 0,20,40 C\n";
    // Volumes for straight sides come in two parts: up to the upper frame at 40, and the pyramid
    // from there to the point at 120. For the bar that is 17600 / 3 and 160 * 80 / 3; the angle
    // iron has 275 on average over 40, then 175 * 80 / 3.
    const struct {
        std::string frames;
        const char* answers;
        double volume;
    } cases[] = {{std::string(bar) + flat, "R", (17600 + 12800) / 3.},
                 {std::string(bar) + flat, "", 12000},
                 {angle, "R", 11000 + 14000 / 3.}};
    for (const auto& [frames, answers, expected] : cases) {
        // The point is drawn last, so that ALL hands over the frames from below and ends at the
        // tip.
        type("ZOOM W -50,-50 50,50\n" + frames + "POINT 0,0,120\nLOFT MO SO ALL\n\n" + answers + "\n");
        EXPECT_NEAR(volume(), expected, 1e-3) << frames << answers;
        type("ERASE ALL\n\n");
    }
}

// Such as fuselages and bottles. Flat ones alone turn, as blades do.
TEST_F(SweptSolids, OfLoftsAreNotWrungBetweenFlatAndTallEllipses)
{
    // The half axes go evenly from 4 and 2 to 3 and 5, without a turn. Their products at the ends
    // are 8 and 15, the mixed one is 13, and (8 + 15 + 13) / 3 = 12 is the mean over the height of
    // 6.
    type("(setq a (draw '(\"ELLIPSE\" \"C\" \"0,0\" \"4,0\" 2)) b (draw '(\"ELLIPSE\" \"C\" \"0,0,6\" "
         "\"3,0,6\" 5)))\n(command \"LOFT\" a b \"\" \"\")\n");
    EXPECT_NEAR(volume(), 6 * pi * (8 + 15 + (4 * 5 + 3 * 2) / 2.) / 3, 1e-3);
    // Both ellipses are 4 by 0.5 and 60 degrees apart. Points that go straight across such a turn
    // come nearer to the middle, which takes the mean area from 2 pi to 2 pi * 2.5 / 3.
    type("ERASE ALL \n(setq a (draw '(\"ELLIPSE\" \"C\" \"0,0\" \"4,0\" 0.5)) b (draw '(\"ELLIPSE\" \"C\" "
         "\"0,0,6\" "
         "\"@4<60\" 0.5)))\n(command \"LOFT\" a b \"\" \"\")\n");
    EXPECT_NEAR(volume(), 6 * pi * 2 * (2 + std::cos(pi / 3)) / 3, 1e-3);
}

// Such as a propeller's blade. It swelled and shrank between them, as its seam ran from edge to edge.
TEST_F(SweptSolids, OfLoftsJoinTheSameStationsOfTwistedSections)
{
    // Places round the section as shares of its chord and its thickness, so that sections of
    // different size have the same points in the same order.
    constexpr std::pair<double, double> stations[] = {
        {-0.5, 0},  {-0.475, 0.4}, {-0.4, 0.72}, {-0.2, 0.98}, {0, 0.95},     {0.2, 0.68},
        {0.4, 0.3}, {0.5, 0.08},   {0.45, 0},    {0.2, -0.04}, {-0.2, -0.06}, {-0.45, -0.12}};
    // Draws a closed section at x = radius, in a plane square to X, and returns the length of its
    // outline, which AREA leaves in PERIMETER. The turn shrinks outwards: 63.4 degrees at 40, 41.6
    // at 90 and 28.1 at 150.
    const auto section = [&](double radius, double chord, double thickness) {
        const std::string x = std::to_string(radius),
                          turn = std::to_string(std::atan2(80, radius) * 180 / pi);
        type("UCS W\nUCS " + x + ",0,0 " + x + ",1,0 " + x + ",0,1\nUCS Z " + turn + "\nSPLINE\n");
        for (const auto& [along, up] : stations)
            type(std::to_string(along * chord) + "," + std::to_string(up * thickness) + "\n");
        type("C\n\nAREA O L\n");
        return variable<double>(L"PERIMETER");
    };
    type("ZOOM W -200,-200 200,200\n");
    section(40, 90, 28);
    const double inner = section(90, 130, 22), outer = section(150, 170, 15);
    // The cut at 120 is halfway between the sections at 90 and 150, so its outline should be about
    // the mean of both. A seam that wanders would make it longer or shorter.
    type("UCS W\nLOFT MO SO ALL\n\n\nSECTION L\n\nYZ 120,0,0\nAREA O L\n");
    EXPECT_NEAR(variable<double>(L"PERIMETER"), (inner + outer) / 2, 0.02 * inner);

    // The set s is taken before anything but the sections is there. A path drawn afterwards is
    // therefore not in it.
    const auto drawAgain = [&] {
        type("ERASE ALL\n\n");
        section(40, 90, 28);
        section(90, 130, 22);
        section(150, 170, 15);
        type("UCS W\n(setq s (ssget \"X\"))\n");
    };
    drawAgain();
    type("LINE 40,0 150,0 \nLOFT !s\n\nPath L\n");
    EXPECT_GT(volume(), 200000) << "along the line on which they stand";
    drawAgain();
    // The cut goes through the middle section itself, where the loft must have just that outline.
    // Settings answered here would hold for later lofts, hence LOFTNORMALS is put back to 1 at the
    // end.
    type("LOFT !s\n\nSettings Both N\n\nSECTION L\n\nYZ 90,0,0\nAREA O L\n");
    EXPECT_NEAR(variable<double>(L"PERIMETER"), inner, 1e-4 * inner) << "where it leaves the ends squarely";
    set(L"LOFTNORMALS", 1);
}

// Such as those of a propeller, which lie on cylinders: they made an open skin, though closed ones make
// solids.
TEST_F(SweptSolids, OfLoftsHaveBentSectionsToo)
{
    // The area is first taken from a flat curve over the same points on the plan. The bent ones
    // lie 20 apart in height everywhere, so upright lines through the body are all 20 long.
    type("ZOOM W -20,-20 20,20\nSPLINE 10,0 0,10 -10,0 0,-10 C\n\nAREA O L\nERASE L\n\n");
    const double area = variable<double>(L"AREA");
    type("SPLINE 10,0 0,10,2 -10,0 0,-10,2 C\n\nSPLINE 10,0,20 0,10,22 -10,0,20 0,-10,22 C\n\n"
         "LOFT MO SO ALL\n\n\n");
    EXPECT_NEAR(volume(), 20 * area, 1e-3 * area);
}

// As limbs are measured. Wrung by one point the body was up to 3 % too small.
TEST_F(SweptSolids, OfLoftsDontDependOnWhereTheirSectionsBegin)
{
    // The same outline begins at another end: back runs round the other way, and next starts one
    // point later. Only turned changes the shape, as it rotates a copy by 20 degrees.
    const std::string limb = "SPLINE M F 44,4 39,20 29,34 16,46 -2,49 -18,44 -31,34 -41,20 -46,4 -45,-15 "
                             "-35,-30 -18,-36 -2,-38 15,-36 30,-28 40,-14 C\n\nAREA O L\n",
                      back = "SPLINE 40,-14 30,-28 15,-36 -2,-38 -18,-36 -35,-30 -45,-15 -46,4 -41,20 -31,34 "
                             "-18,44 -2,49 16,46 29,34 39,20 44,4 C\n\n",
                      next = "SPLINE 39,20 29,34 16,46 -2,49 -18,44 -31,34 -41,20 -46,4 -45,-15 -35,-30 "
                             "-18,-36 -2,-38 15,-36 30,-28 40,-14 44,4 C\n\n",
                      turned = "COPY L  0,0 0,0\n\nROTATE L  0,0 20\n";
    type("ZOOM W -100,-100 100,100\n");
    // Without a turn the body is a plain prism, 50 times the area. At 20 degrees the factor (2 +
    // 0.9397) / 3 = 0.98 accounts for points that go straight from one outline to the other.
    for (const auto& [other, turn] : {std::pair(back, 0.), {next, 0.}, {turned, 20.}}) {
        type("ERASE ALL \n" + limb);
        const double area = variable<double>(L"AREA");
        type(other + "MOVE L  0,0 0,0,50\nLOFT MO SO ALL\n\n\n");
        EXPECT_NEAR(volume(), area * 50 * (2 + std::cos(turn * pi / 180)) / 3, 1) << other;
    }
    // A circle has no points to go by, so there is no simple volume here. The results for three
    // beginnings are compared with the first of them instead, within 0.2 %.
    std::vector<double> ontoTube;
    for (const std::string& outline : {limb, next, back}) {
        type("ERASE ALL \n" + outline + "CIRCLE 0,0,50 40\nLOFT MO SO ALL\n\n\n");
        ontoTube.push_back(volume());
        EXPECT_NEAR(ontoTube.back(), ontoTube.front(), 0.002 * ontoTube.front()) << outline;
    }
}

TEST_F(SweptSolids, OfLoftsTakeSectionsInTheOrderInWhichTheyWereSelected)
{
    // ALL takes the circles as they were drawn, at 0, 9 and 5, so the loft would go up and come
    // back through itself. Picked from below they make a cylinder of 16 pi * 9.
    type("CIRCLE 0,0 4\nCIRCLE 0,0,9 4\nCIRCLE 0,0,5 4\nZOOM E\nLOFT ALL\n\n\n");
    EXPECT_TRUE(hasSaid("run through itself"));
    EXPECT_TRUE(volumesOf(database()).empty()) << "it would lie over itself";
    type("LOFT 4,0,0 4,0,5 4,0,9\n\n\n");
    EXPECT_NEAR(volume(), 9 * 16 * pi, 1e-3);
}

// Where one frame of nine stands out the hull had been 50 narrower between the first two.
TEST_F(SweptSolids, OfLoftsHardlySwingBesideAFrameThatDiffers)
{
    // Nine frames stand 600 apart, 300 wide and 400 high, and only the one in the middle is 325
    // wide. The cut at 300 lies halfway between the first two and may differ by 15 in width.
    std::string frames = "ZOOM W -100,-100 5000,500\n";
    for (int i = 0; i < 9; ++i) {
        const std::string x = std::to_string(600 * i), wide = i == 4 ? ",325," : ",300,";
        frames += "3DPOLY " + x + ",0,0 " + x + wide + "0 " + x + wide + "400 " + x + ",0,400 C\n";
    }
    type(frames + "LOFT MO SO ALL\n\n\nSECTION L\n\nYZ 300,0,0\nAREA O L\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 300 * 400, 15 * 400) << said();
}

TEST_F(SweptSolids, OfLoftsAreRoundedAtATip)
{
    type("SOLIDHIST\n1\nCIRCLE 5,4 2\nLOFT\nPoint\n5,4,6\nMO\nSO\nL\n\nCONtinuity\nG1\n\n");
    // Half an ellipsoid on the same base holds twice as much as the cone, so a tip rounded in a
    // similar way lies between 1.5 and 2.5 cones.
    const double cone = 8 * pi, round = volume();
    EXPECT_GT(round, 1.5 * cone);
    EXPECT_LT(round, 2.5 * cone);
    // The solid is open for writing only inside the command. Its volume is read after that, when
    // the pointer has closed it.
    const auto change = [this](const std::function<Zorv::ErrorStatus(ZrDb3dSolid&)>& how) {
        inCommand([&] {
            const ZrDbObjectPointer<ZrDb3dSolid> loft(lastEntity(), ZrDb::kForWrite);
            EXPECT_EQ(how(*loft), Zorv::eOk);
        });
        return volume();
    };
    EXPECT_GT(change([](ZrDb3dSolid& loft) { return loft.moveGripPointsAt({1}, {-1, 0, 0}); }), round + 1);
    EXPECT_NEAR(change([](ZrDb3dSolid& loft) {
                    const auto* const ways =
                        ZrDbMultiModesGripPE::cast(loft.isA()->queryX(ZrDbMultiModesGripPE::desc()));
                    ZrDbGripData atTip;
                    // It is the grip that was dragged just before. Its mode 1 takes the rounding
                    // away, and the plain cone comes back.
                    atTip.index = 1;
                    constexpr unsigned touches = 1;
                    return ways->moveGrip(loft, atTip, touches, {});
                }),
                cone, 1e-3);
}

// Each point of an ellipse runs along a parabola to that of the next one.
TEST_F(SweptSolids, OfTurnedEllipsesAreAsEvenAsThese)
{
    // The ellipses have half axes of 3 and 1. As half a turn changes nothing on an ellipse, 240
    // degrees must count as 60, and the three are 30 degrees apart.
    for (const char* const end : {"0,0,0\n@3<0", "0,0,4\n@3<30", "0,0,8\n@3<240"}) // the last begins opposite
        type(std::string("ELLIPSE\nC\n") + end + "\n1\n");
    type("LOFT\nALL\n\n\n");
    // A body of even width would have 3 pi * 8 = 75.398. The parabolas between the turned ellipses
    // run slightly further inside, which leaves 75.2178.
    EXPECT_NEAR(volume(), 75.2178, 1e-3);
    ZrDbExtents box;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getGeomExtents(box); });
    EXPECT_NEAR(box.minPoint().x, -box.maxPoint().x, 1e-6);
}

TEST_F(SweptSolids, GoAlongAPathWhereSectionsAloneWouldCross)
{
    // The circles are made at 0, 180, 90 and 270 degrees, an order in which a loft would cross
    // itself. The path puts them in a row round the ring, whose volume is 2 pi * pi * 9 for a
    // radius of 1.
    type(
        "(setq rings (ssadd))\n"
        "(foreach turn '(0 180 90 270) (command \"UCS\" \"W\" \"UCS\" \"Z\" turn \"UCS\" \"X\" 90 \"CIRCLE\" "
        "\"9,0\" 1) (ssadd (entlast) rings))\nUCS W\nCIRCLE 0,0 9\n"
        "(command \"LOFT\" rings \"\" \"P\" (entlast))\n");
    EXPECT_NEAR(volume(), 2 * pi * pi * 9, 0.1);
}

// Such as blades. Wherever the sections stand, the same body comes of them: the kernel refuses most of them,
// and of others some per cent are missing.
TEST_F(SweptSolids, OfLoftsTurnAndShrinkAlongABentPath)
{
    // The path has two legs of this length, and along it the section shrinks to 0.6 and turns by
    // 0.3 radians.
    constexpr double leg = 15, end = 0.6, turn = 0.3; // at the last section
    // Returns the typed text that draws a section after a given way and adds it to the set. After
    // 18, for example, the share is 0.6: the section is 0.76 as large, turned by 0.18 radians, and
    // stands 3 beyond the corner.
    const auto sectionAt =
        [&](double way) { // drawn square to the path, which turns by 30 degrees at its middle
            const double share = way / (2 * leg);
            const std::string size = std::to_string(1 - (1 - end) * share);
            return "UCS W\nUCS O 0,0," + std::to_string(std::min(way, leg)) +
                   (way > leg ? "\nUCS Y 30" : "") + "\nUCS O 0,0," +
                   std::to_string(std::max(0., way - leg)) + "\nUCS Z " +
                   std::to_string(turn * share * 180 / pi) +
                   "\n(ssadd (draw '(\"SPLINE\" \"4,0\" \"2,0.9\" \"-2,0.9\" \"-4,0\" \"-2,-0.9\" \"2,-0.9\" "
                   "\"C\" \"\")) all)\n(command \"SCALE\" (entlast) \"\" \"0,0\" " +
                   size + ")\nUCS W\n";
        };
    type("(setq all (ssadd))\n" + sectionAt(0) + "EXTRUDE L\n\n1\n");
    // Extruded by 1, the first section gives its own area as a volume. A body that shrinks evenly
    // to 0.6 over 30 then has 30 * (1 + 0.6 + 0.36) / 3 = 19.6 times that.
    const double whole = volume() * 2 * leg * (1 + end + end * end) / 3;
    // The stations lie unevenly, and one row comes from the far end. All lie on the same tapering
    // body, so none may change its volume.
    for (const std::vector<double>& ways :
         {std::vector<double>{0, 12, 18, 30}, {0, 10, 20, 25, 30}, {30, 20, 10, 0}}) {
        std::string sections = "ERASE ALL\n\n(setq all (ssadd))\n";
        for (const double way : ways)
            sections += sectionAt(way);
        type(sections + "(setq p (draw '(\"3DPOLY\" \"0,0,0\" \"0,0,15\" \"@15<0<60\" \"\")))\n"
                        "(command \"LOFT\" all \"\" \"P\" p)\n");
        EXPECT_NEAR(volume(), whole, 1e-4 * whole) << ways[1];
    }
    // One at the corner stands across the first leg: of the second it takes what leans away.
    type("ERASE ALL\n\n(setq all (ssadd))\n" + sectionAt(0) + sectionAt(15) + sectionAt(30) +
         "(setq p (draw '(\"3DPOLY\" \"0,0,0\" \"0,0,15\" \"@15<0<60\" \"\")))\n"
         "(command \"LOFT\" all \"\" \"P\" p)\n");
    // There is no exact volume to expect here, so the test is content with more than nine tenths
    // of the whole.
    EXPECT_GT(volume(), 0.9 * whole);
}

TEST_F(SweptSolids, OfLoftsWaitForThePathOfABentPipe) // both ends of which lie in one plane
{
    // Both circles stand upright in the plane y = 0 and could not be joined straight. The command
    // must say so and go on asking, as P and the half circle of 9 pi are typed afterwards.
    type("ARC 9,0 0,9 -9,0\n(setq p (entlast))\nUCS X 90\nCIRCLE 9,0 1\n(setq a (entlast))\nCIRCLE -9,0 1\n"
         "UCS W\nLOFT !a (entlast)\n\nP !p\n");
    EXPECT_TRUE(hasSaid("need a path or guides"));
    EXPECT_FALSE(hasSaid("would lie in one plane"));
    EXPECT_NEAR(volume(), 9 * pi * pi, 1e-3);
}

TEST_F(SweptSolids, EndAtTheirSectionsWhereThePathGoesOn)
{
    // The path is drawn upright and begins 40 below the first circle. The second circle has the X
    // axis as its normal, which puts it at x = 80, with 40 of the path left beyond it.
    type("UCS X 90\nPLINE 0,-40 0,100 A 50,150 L 120,150 \n(setq p (entlast))\nUCS W\n"
         "(setq a (draw '(\"CIRCLE\" \"0,0\" 10)))\n"
         "(entmake '((0 . \"CIRCLE\") (10 0 150 80) (40 . 10) (210 1 0 0)))\n"
         "(command \"LOFT\" a (entlast) \"\" \"P\" p)\n");
    // Between the circles lie 100 straight up, a quarter circle of radius 50 and 30 of the last
    // line.
    EXPECT_NEAR(volume(), 100 * pi * (100 + 25 * pi + 30), 0.1);
}

TEST_F(SweptSolids, AreRefusedWhereSectionsLieOnEachOther)
{
    // The loft meets the same circle twice before it reaches the third. In the second drawing the
    // doubled line runs the other way, which must be noticed as well.
    type("CIRCLE 0,0 4\nCIRCLE 0,0 4\nCIRCLE 0,0,5 4\nLOFT\nALL\n\n\n");
    EXPECT_TRUE(hasSaid("lie on each other"));
    type("ERASE ALL\n\nPLINE 0,0 4,2 5,3 \nPLINE 5,3 4,2 0,0 \nPLINE 0,0,5 4,2,5 5,3,5 \nLOFT\nALL\n\n\n");
    EXPECT_TRUE(hasSaid("lie on each other"));
}

TEST_F(SweptSolids, AndSurfacesCoverSomething)
{
    struct Case {
        const char *typed, *reason;
    };
    // The places picked belong to the objects typed below: 5,0 and 25,0 are two lines in a row,
    // 0,9 is the top of the circle and 40,5 that of the arc. A taper of 45 degrees over 5 would
    // need more than the radius of 4.
    const Case cases[] = {{"LOFT\n5,0\n25,0\n\n\n", "in one line"},
                          {"EXTRUDE\n5,0\n\nDirection\n0,0\n5,0\n", "in one line"},
                          {"REVOLVE\n5,0\n\n-5,0\n50,0\n\n", "in one line"},
                          {"SWEEP\n5,0\n\nAlignment\nNo\n25,0\n", "in one line"},
                          {"EXTRUDE\n0,9\n\nDirection\n0,0\n5,0\n", "in one plane"},
                          {"REVOLVE\n0,9\n\nZ\n\n", "in one plane"},
                          {"EXTRUDE\n40,5\n\nDirection\n0,0\n5,0\n", "in one plane"},
                          {"EXTRUDE\n0,9\n\nTaper\n45\n5\n", "taper is too steep"}};
    for (const Case& each : cases) {
        newDrawing();
        type("LINE 0,0 10,0\n\nLINE 20,0 30,0\n\nCIRCLE 0,5 4\nARC 36,1 40,5 44,1\nZOOM E\n");
        type(each.typed);
        EXPECT_TRUE(hasSaid(each.reason)) << each.typed;
        EXPECT_TRUE(areas().empty() && volumesOf(database()).empty()) << each.typed;
        close();
    }
    // A piece that goes along itself leaves nothing, and the others their walls.
    type("3DPOLY 0,0 10,0 10,5 10,5,3 \nEXTRUDE\nL\n\nDirection\n0,0\n4,0\n");
    // The first piece runs along the direction and covers nothing. The others are 5 and 3 long and
    // move by 4, which makes 20 + 12.
    EXPECT_EQ(areas(), Areas{32});
}

TEST_F(SweptSolids, AreAsWideBehindACorner)
{
    // The path is 4 up and 3 across. With a mitre the pipe keeps its full section behind the
    // corner, so the volume is the area times 7.
    type("OSMODE 0\n3DPOLY 0,0,0 0,0,4 3,0,4\n\nCIRCLE 0,0 0.3\nEXTRUDE L\n\nP 0,0,2\n");
    EXPECT_NEAR(volume(), pi * 0.09 * 7, 1e-6);
}

// A rail and its seal, drawn beside the corner of a bent front.
TEST_F(SweptSolids, RunFlushWithTheirPathAndBesideEachOther)
{
    // What runs beside the path on the inner side is shorter. The tangent of half the turn is a
    // third, so a section whose middle is 0.5 away goes 15 - 1 / 3, and one at 1.5 goes 14.
    const double turn = std::atan2(3, 4);
    const auto lengthBeside = [&](double distance) { return 15 - 2 * distance * std::tan(turn / 2); };
    // Sections and path are kept by DELOBJ 0, as three commands use them in turn. The sections
    // have areas of 2 and 1 and share the edge at 1.
    type("(setvar \"DELOBJ\" 0)\n"
         "(setq p (draw '(\"PLINE\" \"0,0\" \"10,0\" \"14,3\" \"\")))\nUCS ZA 0,0 1,0\n"
         "(setq a (draw '(\"PLINE\" \"0,0\" \"1,0\" \"1,2\" \"0,2\" \"C\")))\n"
         "(setq b (draw '(\"PLINE\" \"1,0\" \"2,0\" \"2,1\" \"1,1\" \"C\")))\nUCS W\n");
    // The third command picks the path by its far end. The volumes must be the same as from the
    // end where the sections were drawn.
    for (const char* const command :
         {"\"EXTRUDE\" a b \"\" \"P\" p", "\"SWEEP\" a b \"\" p", "\"SWEEP\" a b \"\" '(14 3 0)"}) {
        type("(command " + std::string(command) + ")\n");
        const std::vector<double> volumes = volumesOf(database());
        ASSERT_EQ(volumes.size(), 2U) << command;
        EXPECT_NEAR(volumes[0], 2 * lengthBeside(0.5), 1e-6) << command;
        EXPECT_NEAR(volumes[1], lengthBeside(1.5), 1e-6) << command;
        type("U\n");
    }
}

// A bead in the corner between a pane and its base: nobody sees where a closed path begins, and it had come
// to lie half in the glass, or beside the tank. Open paths bring it to their beginning.
TEST_F(SweptSolids, StayOnTheSideWhereTheyWereDrawnAnywhereOnTheirPath)
{
    // A bead is 6 wide and 3 high. Drawn inwards it leaves the box of its path as it is, drawn
    // outwards it makes that 6 larger on all four sides.
    const std::string tank = "\"PLINE\" \"0,0\" \"90,0\" \"90,50\" \"0,50\" \"C\"",
                      bead = "\"PLINE\" \"0,0\" \"6,0\" \"0,3\" \"C\"",
                      strip = "\"LINE\" \"0,0\" \"6,3\" \"\"", round = "\"CIRCLE\" \"0,0\" 40",
                      oval = "\"ELLIPSE\" \"C\" \"0,0\" \"40,0\" 20";
    const struct {
        std::string path, section;
        const char *place, *inwards;
        ZrGePoint3d low, high;
    } cases[] = {{tank, bead, "30,0", "30,1", {0, 0, 0}, {90, 50, 3}},
                 {tank, bead, "90,20", "89,20", {0, 0, 0}, {90, 50, 3}},
                 {tank, bead, "90,50", "89,50", {0, 0, 0}, {90, 50, 3}},
                 {tank, bead, "30,50", "30,51", {-6, -6, 0}, {96, 56, 3}},
                 {tank, strip, "30,0", "30,1", {0, 0, 0}, {90, 50, 3}},
                 {round, bead, "0,40", "0,41", {-46, -46, 0}, {46, 46, 3}},
                 {round, bead, "0,-40", "0,-39", {-40, -40, 0}, {40, 40, 3}},
                 {oval, bead, "0,20", "0,21", {-46, -26, 0}, {46, 26, 3}},
                 {"\"LINE\" \"0,0\" \"90,0\" \"\"", bead, "30,0", "30,1", {0, 0, 0}, {90, 6, 3}}};
    for (const auto& each : cases)
        for (const char* const command : {"\"SWEEP\" q \"\" p", "\"EXTRUDE\" q \"\" \"P\" p"}) {
            // The command's name follows a quotation mark, so its first letter is at index 1.
            const bool isOpen = each.path.starts_with("\"LINE"), extrudes = command[1] == 'E';
            if (isOpen && extrudes) // it begins at the section
                continue;
            // The plane of the section has its origin on the path, its X axis towards the given
            // side and its Y axis upwards. The bead thus stands where it was drawn, which may be
            // amid a side.
            type("(setq p (draw '(" + each.path + ")))\nUCS 3 " + each.place + " " + each.inwards + " " +
                 each.place + ",1\n(setq q (draw '(" + each.section + ")))\nUCS W\n(command " + command +
                 ")\n");
            ZrDbExtents box;
            inCommand([&] {
                const ZrDbObjectPointer<ZrDbEntity> body(lastEntity());
                body->getGeomExtents(box);
            });
            EXPECT_NEAR(box.minPoint().distanceTo(each.low), 0, 1e-4) << command << each.path << each.place;
            EXPECT_NEAR(box.maxPoint().distanceTo(each.high), 0, 1e-4) << command << each.path << each.place;
            type("ERASE ALL\n\n");
        }
}

TEST_F(SweptSolids, AreExactWhereverTheyWereDrawnOnARing)
{
    Volumes volumes;
    // The bead points inwards at each of these places: at a joint of line and arc, amid a straight
    // side and at the outermost point of an arc.
    for (const char* const place :
         {"0,0 0,1 0,0", "45,0 45,1 45,0", "115,25 114,25 115,25"}) { // the last on an arc
        type("(setq p (draw '(\"PLINE\" \"0,0\" \"90,0\" \"A\" \"90,50\" \"L\" \"0,50\" \"A\" \"CL\")))\nUCS "
             "3 " +
             std::string(place) +
             ",1\n(setq q (draw '(\"PLINE\" \"0,0\" \"6,0\" \"0,3\" \"C\")))\nUCS W\n"
             "(command \"EXTRUDE\" q \"\" \"P\" p)\n");
        volumes.push_back(volume());
        type("ERASE ALL\n\n");
    }
    // No volume is known beforehand. The three only have to agree, whether the body begins on a
    // line or on an arc.
    EXPECT_NEAR(volumes[1], volumes[0], 1e-5);
    EXPECT_NEAR(volumes[2], volumes[0], 1e-5);
}

TEST_F(SweptSolids, AndSurfacesOfOpenLinesFollowTheSamePath)
{
    type("(setvar \"DELOBJ\" 0)\n"
         "(setq p (draw '(\"PLINE\" \"0,0\" \"10,0\" \"14,3\" \"\")))\nUCS ZA 0,0 1,0\n"
         "(setq a (draw '(\"PLINE\" \"-1,0\" \"1,0\" \"1,2\" \"\")))\nUCS W\n");
    // Both surfaces stay in the drawing, so areas() must give two, and they must be the same
    // whichever command made them. The line reaches across its path, from -1 to 1.
    type("(command \"EXTRUDE\" a \"\" \"P\" p)\n(command \"SWEEP\" a \"\" p)\n");
    ASSERT_EQ(areas().size(), 2U);
    EXPECT_NEAR(areas()[0], areas()[1], 1e-6);
}

// A profile that was drawn on the ground in the corner where its path begins.
TEST_F(SweptSolids, AndSurfacesStandUpWhereTheirLineLiesOnThePath)
{
    type("(setvar \"DELOBJ\" 0)\nPLINE 0,0 50,0 50,40 0,40 C\n(setq path (entlast))\n"
         "PLINE 0,-3 0,0 3,0 \nSWEEP L\n\nB 0,0 !path\n");
    ASSERT_EQ(areas().size(), 1U) << "a wall 3 high, and as much beside it";
    // The wall goes round 180 and is 3 high. What lies flat is a border 3 wide outside the path:
    // 56 * 46 - 50 * 40 = 576.
    EXPECT_NEAR(areas()[0], 180 * 3 + 56 * 46 - 50 * 40, 1e-6);
    // The three lines are about 60 long: one falls gently, one turns a little and one climbs
    // steeply. A profile of 9 + 2 must keep its whole length of 11 on them.
    for (const char* const way :
         {"60,0,2", "60,1,0", "48,0,36"}) { // a gutter with a fall had become a flat ribbon
        newDrawing();
        type("PLINE 0,9 0,0 2,0 \n(setq q (entlast))\nLINE 0,0 " + std::string(way) +
             " \nZOOM E\nSWEEP !q\n\nL\n");
        ASSERT_EQ(areas().size(), 1U) << way;
        EXPECT_NEAR(areas()[0], 11 * 60, 1) << way;
    }
}

// A path between the legs had let a coping sink into its wall, or jump aside by half its width.
TEST_F(SweptSolids, AndSurfacesStandAstrideTheirPath)
{
    // The coping is 8 wide and stands over the origin. Paths begin there, end there, run through
    // it or have a corner there, and in each case the lowest y must stay at -4.
    for (const std::string way : {"LINE 0,0 40,0 ", "LINE -40,0 0,0 ", "LINE -40,0 40,0 ",
                                  "PLINE 0,0 40,0 40,30 0,30 C", "ARC -20,3 0,0 20,3"}) {
        newDrawing();
        type("UCS ZA 0,0 1,0\nPLINE -4,0 -4,9 4,9 4,0 \n(setq q (entlast))\nUCS W\n" + way +
             "\nZOOM E\nSWEEP !q  L\n");
        ZrDbExtents box;
        inCommand([&] { ZrDbObjectPointer<ZrDbEntity>(lastEntity())->getGeomExtents(box); });
        EXPECT_NEAR(box.minPoint().y, -4, 1e-6) << way;
        EXPECT_NEAR(box.minPoint().z, 0, 1e-6) << way;
        EXPECT_NEAR(box.maxPoint().z, 9, 1e-6) << way;
    }
}

TEST_F(SweptSolids, OfEllipsesAreMeasuredExactly)
{
    // Half axes of 3 and 1, extruded by 1, give 3 pi. The narrow tolerance leaves no room for an
    // outline made of short lines.
    type("ELLIPSE C 5,3 8,3 1\nEXTRUDE L\n\n1\n");
    EXPECT_NEAR(volume(), 3 * pi, 1e-6);
}

TEST_F(SweptSolids, TurnAboutAnAxisFromWhereTheUserWants)
{
    // The middle of the circle is 3 from the axis and goes a quarter of a turn, 1.5 pi, with an
    // area of pi. From 90 to 180 degrees it ends on the far side, at 5 - 3 - 1 = 1.
    type("CIRCLE\n8,4\n1\nREVOLVE\n9,4\n\n5,0\n5,9\nR\nST\n90\n90\n");
    EXPECT_NEAR(volume(), 1.5 * pi * pi, 1e-3);
    ZrDbExtents box;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getGeomExtents(box); });
    EXPECT_NEAR(box.minPoint().x, 1, 0.01) << "the second quarter of the turn";
}

TEST_F(SweptSolids, TurnAndShrink)
{
    // The square has sides of 4, as 2 is the distance from its middle to a side. Shrinking evenly
    // to a half leaves (1 + 0.5 + 0.25) / 3 of the volume, while a twist leaves all of it.
    type("(setq q (draw '(\"POLYGON\" 4 \"0,0\" \"C\" 2)) p (draw '(\"LINE\" \"9,9\" \"9,9,30\" \"\")))\n");
    type("(command \"SWEEP\" q \"\" \"Scale\" 0.5 p)\n");
    EXPECT_NEAR(volume(), 16 * 30 * (1 + 0.5 + 0.25) / 3, 0.5);
    type("U\n(command \"SWEEP\" q \"\" \"Twist\" 90 p)\n");
    EXPECT_NEAR(volume(), 16 * 30, 5);
    type("U\n(setq a (draw '(\"PLINE\" \"20,0\" \"20,20\" \"A\" \"40,40\" \"\")))\n");
    type("(command \"SWEEP\" q \"\" \"Scale\" 0.5 a)\n");
    // The path is 20 straight and a quarter circle of radius 20, 10 pi long. The same factor
    // holds, as the size follows the length that has been covered.
    EXPECT_NEAR(volume(), 16 * (20 + 10 * pi) * (1 + 0.5 + 0.25) / 3, 5);
    type("U\n(setq a (draw '(\"PLINE\" \"20,0\" \"20,20\" \"40,20\" \"\")))\n");
    type("(command \"SWEEP\" q \"\" \"Twist\" 90 a)\n");
    EXPECT_NEAR(volume(), 16 * 40, 5) << "the corner is mitred";
    // A reference of 4 to 2 is the scale 0.5 put in another way.
    type("U\n(command \"SWEEP\" q \"\" \"Scale\" \"Reference\" 4 2 a)\n");
    EXPECT_NEAR(volume(), 16 * 40 * (1 + 0.5 + 0.25) / 3, 5);
}

// Else some of their room would count twice, and cuts go wrong. What is narrow enough there may be wide
// elsewhere.
TEST_F(SweptSolids, AreRefusedWhereTheirPathBendsMoreTightlyThanTheyAreWide)
{
    // The bends in the first two paths have a radius of 9, so a pipe of 8 fits and one of 12
    // doesn't. The spring has a radius of 5 and turns that rise by 3, which a pipe of 1 just
    // clears.
    const std::string joined = "LINE 0,0,0 60,0,0 60,60,0 60,90,30 \nFILLET R 9 30,0 60,30\n"
                               "FILLET 60,30 60,75,15\nJOIN ALL\n\n",
                      flat = "PLINE 0,0 60,0 A 69,9 L 69,60 \n",
                      spline = "SPLINE 0,0 60,0 64,6 60,12 0,12,20 \n", spring = "HELIX 0,0 5 5 T 3 9\n";
    // With a scale the width at the bend counts. A pipe of 10 that ends half as wide has about 7.6
    // left where the arc begins, and fits; one of 5 that doubles has grown to about 8 where it
    // ends.
    const struct {
        std::string path;
        const char* wishes;
        double fits, isTooWide;
    } cases[] = {{joined, "", 8, 12},       {flat, "", 8, 12},           {spline, "", 3, 9},
                 {flat, "\"T\" 90", 8, 12}, {flat, "\"S\" 0.5", 10, 20}, {flat, "\"S\" 2", 5, 8},
                 {spring, "", 1, 6}};
    for (const auto& each : cases)
        for (const double radius : {each.fits, each.isTooWide}) {
            type(each.path + "(setq p (entlast))\nCIRCLE 0,-90 " + std::to_string(radius) +
                 "\n(command \"SWEEP\" (entlast) \"\" " + each.wishes + " p)\n");
            // The message and the missing solid are checked together, for the narrow pipe as well
            // as for the wide one.
            const bool isRefused = radius == each.isTooWide;
            EXPECT_EQ(hasSaid("bends too tightly"), isRefused) << each.path << each.wishes << radius;
            EXPECT_EQ(volumesOf(database()).empty(), isRefused) << each.path << each.wishes << radius;
            type("ERASE ALL\n\n");
        }
}

TEST_F(SweptSolids, AreRefusedWhereTheirPathCrossesItself)
{
    // On the third path the lines only pass each other, with about 3.5 between their heights, but
    // sections of this size meet there. The last one runs back along its own line.
    for (const char* const path : {"PLINE 0,0 100,100 0,100 100,0 \n", "SPLINE 0,0 100,100 0,100 100,0 \n",
                                   "3DPOLY 0,0 90,0 90,90 0,90,3 0,50,3 190,50,4 \n",
                                   "SPLINE 0,0 100,0 50,0 200,0 \n"}) // the kernel had searched without end
        for (const char* const section : {"CIRCLE 0,-90 5\n", "PLINE 0,-90 9,-90 9,-80 0,-80 C\n"}) {
            type(std::string(path) + "(setq p (entlast))\n" + section +
                 "(command \"SWEEP\" (entlast) \"\" p)\n");
            EXPECT_TRUE(hasSaid("run through itself")) << path << section;
            EXPECT_TRUE(volumesOf(database()).empty()) << path << section;
            type("ERASE ALL\n\n");
        }
}

// Whether their turns cross had taken half a minute to tell.
TEST_F(SweptSolids, WindManyTimesWithoutLongWaits)
{
    // The thread has an area of 0.72, and twenty turns of radius 5 that rise by 30 are 629.0 long:
    // 452.9. The moulding goes round six times while its helix narrows from 20 to 5.
    const std::string moulding = "PLINE 0,0 2,0 2,0.6 1.6,0.6 1.6,1 A 0.4,1 L 0.4,0.6 0,0.6 C\n",
                      thread = "PLINE 0,0 1.2,0 0.8,0.9 0.4,0.9 C\n";
    const struct {
        std::string section;
        const char* path;
        double volume;
    } cases[] = {{thread, "HELIX 0,0 5 5 T 20 30\n", 452.9}, {moulding, "HELIX 0,0 20 5 T 6 30\n", 1061.2}};
    for (const auto& each : cases) {
        // This clock counts the work of the processor, so the limit doesn't depend on what else
        // the computer is doing.
        const std::clock_t start = std::clock();
        type(each.section + "(setq s (entlast))\n" + each.path + "(command \"SWEEP\" s \"\" (entlast))\n");
        EXPECT_NEAR(volume(), each.volume, 0.1) << each.path;
        EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 6) << each.path; // of the processor's time
        type("ERASE ALL\n\n");
    }
}

// Else a part of their room counts twice, and nothing can be combined with them. Sharp ones may overlap at
// their foot, which lies in the bolt.
TEST_F(SweptSolids, AreRefusedWhereTheirTurnsOverlap)
{
    // Turns rise by 2 throughout. A bar 1.98 high leaves a gap, one of 2.02 overlaps, yet passes
    // where there is less than a whole turn. The last section is 2.1 high at its foot alone; its
    // volume is 1.155 times the way of its middle, at 9.9 + 1.1 / 3.
    const struct {
        const char *section, *turns;
        double volume; // 0: refused
    } cases[] = {{"PLINE 9.5,-0.99 10.5,-0.99 10.5,0.99 9.5,0.99 C", "5", 1.98 * 100 * pi},
                 {"PLINE 9.5,-1.01 10.5,-1.01 10.5,1.01 9.5,1.01 C", "5", 0},
                 {"PLINE 9.5,-1.01 10.5,-1.01 10.5,1.01 9.5,1.01 C", "0.9", 2.02 * 18 * pi},
                 {"CIRCLE 10,0 1.04", "5", 0},
                 {"PLINE 9.9,-1.05 11,0 9.9,1.05 C", "5", 1.155 * 10 * pi * (9.9 + 1.1 / 3)}};
    for (const auto& each : cases) {
        // The height is typed as twice the number of turns, which keeps the rise at 2. Profiles
        // are drawn upright and swept without alignment, so their heights can be compared with it
        // directly.
        type("HELIX 0,0 10 10 T " + std::string(each.turns) + " (* 2 " + each.turns +
             ")\n(setq h (entlast))\nUCS X 90\n" + each.section +
             "\n(setq q (entlast))\nUCS W\n(command \"SWEEP\" q \"\" \"A\" \"N\" h)\n");
        EXPECT_EQ(hasSaid("run through itself"), each.volume == 0) << each.section << each.turns;
        if (each.volume == 0)
            EXPECT_TRUE(volumesOf(database()).empty()) << each.section;
        else
            EXPECT_NEAR(volume(), each.volume, 0.1) << each.section;
        type("ERASE ALL\n\n");
    }
}

// Some had left their path after a dozen waves and run straight on, others were refused. Long ones in
// space had never come to an end.
TEST_F(SweptSolids, FollowAllWavesOfTheirPath)
{
    // Builds a typed SPLINE from as many points as wanted. The blank and the line break at the end
    // answer the questions that follow the points.
    const auto spline = [](int count, const std::function<ZrGePoint3d(int)>& placeOf) {
        std::string typed = "SPLINE";
        for (int i = 0; i < count; ++i) {
            const ZrGePoint3d place = placeOf(i);
            typed +=
                " " + std::to_string(place.x) + "," + std::to_string(place.y) + "," + std::to_string(place.z);
        }
        return typed + " \n";
    };
    // Even points lie on one side and odd ones on the other, so each step crosses the middle line.
    // woven lifts a single point by 2, which takes its path out of the plane.
    const auto inAndOut = [](int i) { return i % 2 == 0 ? -7. : 7.; };
    const auto woven = [&](int i) { return ZrGePoint3d(30 * i, inAndOut(i), i == 8 ? 2 : 0); };
    const auto flat = [&](int i) { return ZrGePoint3d(30 * i, inAndOut(i), 0); };
    // Twelve points make a turn, so sixty make five. The radius changes between 104 and 96, and a
    // turn rises by 24, far more than the 4 of the section.
    const auto round = [&](int i) {
        const double radius = 100 - inAndOut(i) * 4 / 7;
        return ZrGePoint3d(radius * std::cos(i * pi / 6), radius * std::sin(i * pi / 6), 2 * i);
    };
    const char* const road = "SPLINE 0,0,0 500000,200000,10000 1100000,50000,25000 1500000,400000,15000 \n";
    const struct {
        std::string path;
        const char* section;
        double volume; // the section's area times the length of the path
    } cases[] = {{road, "CIRCLE 0,-90 50\n", 2500 * pi * 1722792.2},
                 {spline(16, woven), "CIRCLE 0,-90 3\n", 9 * pi * 505.8339},
                 {spline(36, flat), "CIRCLE 0,-90 3\n", 9 * pi * 1177.9656},
                 {spline(60, round), "PLINE 0,-90 4,-90 4,-86 0,-86 C\n", 16 * 3126.5604}};
    for (const auto& each : cases) {
        type(each.path + "(setq p (entlast))\n" + each.section + "(command \"SWEEP\" (entlast) \"\" p)\n");
        // The volumes reach from about 14000 to more than 13000 million, so their ratio is
        // compared, which gives them one tolerance.
        EXPECT_NEAR(volume() / each.volume, 1, 5e-4) << each.path;
        type("ERASE ALL\n\n");
    }
}

TEST_F(SweptSolids, KeepTheTipOfAPointedArch)
{
    // Both arcs have a radius of 12 and meet at 6,10.3923, each about the other's foot.
    type("(setq q (draw '(\"POLYGON\" 4 \"40,0\" \"C\" 2)))\n"
         "(setq a (draw '(\"PLINE\" \"12,0\" \"A\" \"CE\" \"0,0\" \"6,10.3923\" \"CE\" \"12,0\" \"0,0\" "
         "\"\")))\n"
         "(command \"SWEEP\" q \"\" \"Scale\" 0.9 a)\n");
    ZrDbExtents box;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getGeomExtents(box); });
    // Halfway along, the half side of 2 has shrunk by 0.95 to 1.9. The path meets its tip at 30
    // degrees to the level, so the mitre reaches 1.9 / cos(30) = 2.19 above it.
    EXPECT_NEAR(box.maxPoint().y, 10.3923 + 2 * 0.95 / std::cos(pi / 6), 0.01);
}

// Of a trefoil that is drawn in millimeters at its place in the country, on the ground and on a wall. One
// corner had gaped, and arcs had become straight beside the others, in silence.
TEST_F(SweptSolids, MeetAtCornersOfArcsFarFromTheOrigin)
{
    constexpr double radius = 230, middle = 220, width = 30; // of the foils
    // Adds up strips 0.1 wide across the triangular profile, as no simple formula gives the
    // volume. Each runs along six equal half foils and is as high as the profile there, 30 less
    // its distance from the path.
    double expected = 0;
    for (double x = 0.05; x < width; x += 0.1) { // from its path inwards
        // The strip has its own radius and therefore its own cusp. For the path itself the cusp is
        // 110 + 128.84 = 238.84 from the middle, as in the points typed below.
        const double r = radius - x, half = middle * std::sin(pi / 3),
                     tip = middle / 2 + std::sqrt(r * r - half * half);
        const double angle = pi / 2 - std::atan2(tip / 2 - middle, tip * std::sin(pi / 3));
        expected += 6 * r * angle * (width - x) * 0.1;
    }
    for (const std::string place :
         {"3456789123,5412345678", "345678912.3,541234567.8\nUCS Z 23.7\nUCS X 90"}) {
        // The profile stands upright on the top foil and points to the middle. UCS P goes back to
        // the plane of the path before ZOOM and SWEEP, so that the same text serves both places.
        type("UCS W\nUCS O " + place +
             "\nPLINE 206.84236347,119.420493634 A S 0,450 -206.84236347,119.420493634 S -389.711431703,-225 "
             "0,-238.840987267 S 389.711431703,-225 206.84236347,119.420493634\n\n(setq way (entlast))\n"
             "UCS 3 0,450 0,950 0,450,500\nPLINE 0,0 -30,0 0,30 C\nUCS P\nZOOM E\nSWEEP L\n\n!way\n");
        EXPECT_NEAR(volume(), expected, 4e-3 * expected) << place;
        type("ERASE ALL\n\n");
    }
}

TEST_F(SweptSolids, BeginAtTheEndThatIsNearerToTheClick)
{
    // SLICE keeps the half at the circle. Begun there, its size goes from 1 to 0.75, and the
    // squares and their mixed product give 1, 0.75 and 0.5625. Begun at the other end it goes from
    // 0.75 to 0.5.
    for (const auto& [click, half] :
         {std::pair("99,0", (1 + 0.75 + 0.5625) / 3), {"1,0", (0.5625 + 0.375 + 0.25) / 3}}) {
        newDrawing();
        type("LINE 0,0 100,0 \nCIRCLE 100,0 5\nZOOM E\nSWEEP L\n\nScale 0.5 " + std::string(click) +
             "\nSLICE L\n\nYZ 50,0 90,0\n");
        EXPECT_NEAR(volume(), 25 * pi * 50 * half, 0.5) << click;
    }
}

TEST_F(SweptSolids, ShowTheirTwistAndAreGivenUpAtAnyQuestion)
{
    // The angle given first must be offered when Twist is asked again. The command is left in the
    // middle of this question, and the program must be ready for the next one.
    type("CIRCLE\n0,0\n1\nSWEEP\nL\n\nTwist\n-30\nTwist\n");
    EXPECT_NE(prompt().find("<-30>"), std::string::npos) << prompt();
    cancel();
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(SweptSolids, LeanAlongAPath)
{
    type("(setq q (draw '(\"POLYGON\" 4 \"0,0\" \"C\" 2)) a (draw '(\"LINE\" \"9,9,0\" \"9,9,10\" \"\")))\n");
    type("(command \"EXTRUDE\" q \"\" \"Taper\" 5 \"Path\" a)\n");
    // A taper of 5 degrees over 10 takes 10 * tan(5) from both sides of the square, so 4 becomes
    // 2.25. At 45 degrees each side would go in by 10, though it is only 2 from the middle.
    const double side = 4 - 20 * std::tan(pi / 36);
    EXPECT_NEAR(volume(), 10 * (16 + 4 * side + side * side) / 3, 0.01);
    type("U\n(command \"EXTRUDE\" q \"\" \"Taper\" 45 \"Path\" a)\n");
    EXPECT_TRUE(hasSaid("Nothing could be made")) << "its sides meet before the end";
}

// Such as the teeth of wheels: the kernel would never come to an end.
TEST_F(SweptSolids, LeanWhereArcsMeetAtACorner)
{
    // Two arcs over a chord of 10 have a bulge of 0.5: they rise by 2.5, so their radius is 6.25
    // and their centres lie 3.75 from the chord.
    constexpr double radius = 6.25, middle = 3.75;
    // The area of the lens after its sides have moved in. The centres stay where they are and the
    // radius gets smaller, which draws the corners together, too.
    const auto areaAfter = [&](double inwards) {
        const double now = radius - inwards, angle = 2 * std::acos(middle / now);
        return now * now * (angle - std::sin(angle));
    };
    type("(entmake '((0 . \"LWPOLYLINE\") (90 . 2) (70 . 1) (10 0 0) (42 . 0.5) (10 10 0) (42 . 0.5)))\n"
         "EXTRUDE L\n\nTaper 10 2\n");
    const double inwards = 2 * std::tan(pi / 18);
    // Simpson's rule over the height of 2: the areas at both ends and four times the one halfway,
    // times 2 / 6.
    EXPECT_NEAR(volume(), (areaAfter(0) + 4 * areaAfter(inwards / 2) + areaAfter(inwards)) / 3, 1e-3);
}

TEST_F(SweptSolids, LeanNoFurtherThanTheirSidesMeet)
{
    // The circle of radius 3 touches the lower edge of the square. The taper moves that edge up
    // and widens the hole, so nothing would be left between them from the start.
    type("ZOOM W -20,-60 60,20\nPLINE 0,0 20,0 20,20 0,20 C\nCIRCLE 10,3 3\nREGION ALL \nSUBTRACT 20,10 "
         "\n10,6 \n");
    type("EXTRUDE L\n\nTaper 5 3\n"); // the hole would open through the edge that it touches
    EXPECT_TRUE(hasSaid("taper is too steep")) << said();
}

TEST_F(SweptSolids, LeanUpToTheRidgeOfLetters)
{
    type(
        "ZOOM W -20,-20 160,120\nPLINE 0,0 58,0 58,16 16,16 16,42 52,42 52,58 16,58 16,84 58,84 58,100 0,100 "
        "C\nEXTRUDE L\n\nTaper 45 8\n");
    // The strokes are 16 wide, so their sides meet at a height of 8. Of the twelve corners eight
    // stick out and four go in. At a height h the area is 3520 - 472 h + 4 h * h, which is added
    // up from 0 to 8.
    const double area = 3520, border = 472, corners = 4; // that stick out, more than inner ones
    EXPECT_NEAR(volume(), area * 8 - border * 8 * 8 / 2 + corners * 8 * 8 * 8 / 3, 1e-3);

    // The inner corner of a V comes through the side below it.
    type("ERASE ALL \nPLINE 0,20 15,0 21.25,0 36.25,20 30,20 18.125,4.16666666667 6.25,20 C\n");
    // At 45 degrees the side below rises by the height while the inner corner sinks by 1.67 times
    // as much. They are 4.17 apart and would meet at about 1.56, so both heights are too much.
    for (const char* const height : {"2.5", "2"}) {
        type(std::string("EXTRUDE L\n\nTaper 45 ") + height + "\n");
        EXPECT_TRUE(hasSaid("taper is too steep")) << height;
        EXPECT_TRUE(volumesOf(database()).empty()) << height;
    }
}

TEST_F(SweptSolids, BankInSpace)
{
    // The square has an area of 1, so the volume is the length of a single turn of radius 10 that
    // rises by 20.
    type("(setq q (draw '(\"POLYGON\" 4 \"0,0\" \"C\" 0.5)) h (draw '(\"HELIX\" \"0,0\" 10 10 \"Turns\" 1 "
         "20)))\n");
    type("(command \"SWEEP\" q \"\" \"Twist\" \"Bank\" h)\n");
    EXPECT_NEAR(volume(), std::hypot(20 * pi, 20), 0.5);
}

TEST_F(SweptSolids, KeepTheirProfileUprightRoundAThread)
{
    const auto widths = [&] {
        return measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents box;
            solid.getGeomExtents(box);
            return box.maxPoint().x - box.minPoint().x;
        });
    };
    // The triangle is drawn upright where it belongs on the thread: its tip at 8.5 and its flat
    // side at 10.5, with turns that rise by 3.
    type("(setq h (draw '(\"HELIX\" \"0,0,5\" 10 10 \"Turns\" 8 24)))\nUCS\nX\n90\n"
         "(setq v (draw '(\"PLINE\" \"8.5,5\" \"10.5,3.8\" \"10.5,6.2\" \"C\")))\nUCS\nW\n");
    // The middle of the triangle is at 9.83, nearer to the axis than the helix of radius 10. Its
    // own way round counts for the volume, not that of the helix.
    const double area = 2.4, middle = (8.5 + 10.5 + 10.5) / 3, length = 8 * std::hypot(2 * pi * middle, 3);
    type("(command \"SWEEP\" v \"\" \"Scale\" 0.5 h)\n");
    EXPECT_NEAR(volume(), area * length * (1 + 0.5 + 0.25) / 3, 3) << "its middle draws near to the path";
    type("U\n(command \"SWEEP\" v \"\" h)\n");
    EXPECT_NEAR(volume(), area * length, 1);
    ASSERT_EQ(widths().size(), 1U);
    // The flat side is at 10.5 on either side of the axis, which makes 21. A profile that leaned
    // would stick out further.
    EXPECT_NEAR(widths().front(), 21, 0.1) << "the profile's flat side is outside everywhere";

    // Adds up the pieces between the points of each line that is drawn on the body's faces. One of
    // them must follow nearly the whole thread.
    const auto longestLine = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        double longest = 0;
        for (const zr::ShapeTables::Isoline& line : solid.shape()->tables().isolines) {
            double along = 0;
            for (std::size_t i = 1; i < line.points.size(); ++i)
                along += line.points[i - 1].distanceTo(line.points[i]);
            longest = std::max(longest, along);
        }
        return longest;
    });
    EXPECT_GT(longestLine.front(), 0.9 * length) << "whole turns look like a straight bar";
}

TEST_F(SweptSolids, StandUprightOnPathsThatRunAskew)
{
    // Sweeps a profile from the plan along a line from the origin and returns how high the body
    // is. 0 stands for no solid, which fails the comparisons below.
    const auto height = [&](const std::string& profile, const std::string& path) {
        type("(setq q (draw '(\"PLINE\" " + profile + " \"C\")) l (draw '(\"LINE\" \"0,0\" \"" + path +
             "\" \"\")))\n(command \"SWEEP\" q \"\" l)\n");
        const auto heights = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents box;
            solid.getGeomExtents(box);
            return box.maxPoint().z - box.minPoint().z;
        });
        type("ERASE ALL\n\n");
        return heights.empty() ? 0 : heights.front();
    };
    EXPECT_NEAR(height("\"0,0\" \"1,0\" \"1,4\" \"0,4\"", "8,30"), 4, 1e-6) << "its long side rises";
    EXPECT_NEAR(height("\"1,0\" \"2,1\" \"1,2\" \"0,1\"", "30,0"), 2, 1e-6) << "it stays on its corner";
    // Square to a climbing path the profile leans back a little, so its 4 count with the cosine of
    // the slope, and the path's own rise of 1.5 comes on top.
    const double rise = 1.5, way = std::hypot(8, 30);
    EXPECT_NEAR(height("\"0,0\" \"1,0\" \"1,4\" \"0,4\"", "8,30,1.5"), rise + 4 * way / std::hypot(way, rise),
                1e-6)
        << "also where the path climbs";
}

// A carriageway that falls to one side had kept its direction on the plan: narrower than drawn, or nothing.
TEST_F(SweptSolids, MakeRoadsAsWideAsTheLineThatWasDrawn)
{
    for (const std::string path : {"0", "30", "90"}) {
        newDrawing();
        // The line is 10.0031 long for a fall of 0.25, and 50 times that gives 500.1562. The path
        // runs through its middle, hence a height of 0.125 on both sides.
        type("ZOOM C 0,0 200\nLINE 100,0 110,0.25 \n(setq o (entlast))\nLINE 0,0 @50<" + path +
             " \nSWEEP !o  L\nLIST L \n");
        const std::string list = said();
        for (const char* const told : {"Area: 500.1562", "Z=-0.1250", "Z=0.1250"})
            EXPECT_NE(list.find(told), std::string::npos) << path << list;
    }
}

// A pipe had gone elsewhere where a line was picked with it.
TEST_F(SweptSolids, StayInTheirPlaceWhereExtrudeTakesLinesToo)
{
    // The circle lies round the beginning of the path's plane, y = 0, and must remain there
    // although an open line is picked along with it. A shift would show in y.
    type("CIRCLE 0,0 1\n(setq c (entlast))\nLINE 5,0 8,0 \n(setq o (entlast))\nUCS X 90\n"
         "ARC 20,0 17,10 10,17\nUCS W\nZOOM E\nEXTRUDE !c !o  P L\n");
    ZrDbExtents box;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getGeomExtents(box); });
    EXPECT_NEAR(box.minPoint().y, -1, 1e-6);
    EXPECT_NEAR(box.maxPoint().y, 1, 1e-6);
}

// Two lanes had come to lie over each other.
TEST_F(SweptSolids, KeepOpenLinesSideBySide)
{
    for (const char* const system : {"W", "X 90"}) {
        newDrawing();
        // Together the lanes reach from 92 to 104, and their common middle at 98 comes to the
        // path. The first then lies from -6 to 2 and the second from 2 to 6, edge to edge.
        type("ZOOM C 0,0 200\nUCS " + std::string(system) +
             "\nLINE 92,-0.2 100,0 \n(setq a (entlast))\nLINE 100,0 104,-0.1 \n(setq b (entlast))\nUCS W\n"
             "LINE 0,0 0,50 \nSWEEP !a !b  L\nLIST (ssget \"_X\" '((0 . \"SURFACE\"))) \n");
        const std::string list = said();
        for (const char* const told : {"From: X=-6.0000", "To: X=2.0000", "From: X=2.0000", "To: X=6.0000"})
            EXPECT_NE(list.find(told), std::string::npos) << system << list;
    }
}

// A lane had come to lie across its gutter where they were drawn upright, or above the foot of its kerb.
TEST_F(SweptSolids, AreTheSameRoadWhereverTheirLinesWereDrawn)
{
    for (const auto& [section, base] : {std::pair("LINE 92,0 100,0 \nPLINE 100,0 100,0.3 101,0.3 ", ""),
                                        {"LINE 92,0 100,0 \nLINE 100,0 103,2 ", "B 100,0 "}})
        for (const std::string path : {"40,30", "0,-40"}) {
            std::vector<std::string> lists;
            // The section is drawn flat, upright or in a turned plan. UCS Z 0 changes nothing, so
            // in the third case the path is turned along with its section.
            for (const auto& [system, systemOfPath] :
                 {std::pair("W", "W"), {"X 90", "W"}, {"Z 23.7", "Z 0"}}) {
                newDrawing();
                type("ZOOM C 0,0 200\nUCS " + std::string(system) + "\n" + section +
                     "\n(setq s (ssget \"_X\"))\nUCS " + systemOfPath + "\nLINE 0,0 " + path +
                     " \nSWEEP !s  " + base + "L\n");
                said();
                type("LIST (ssget \"_X\" '((0 . \"SURFACE\"))) \n");
                const std::string list = said();
                // Keeps just what follows "X=" in each line of the list. Other details may differ
                // between the drawings, the coordinates may not.
                std::string places;
                for (std::size_t at = list.find("X="); at != std::string::npos; at = list.find("X=", at + 1))
                    places += list.substr(at, list.find('\n', at) - at) + '\n';
                lists.push_back(places);
            }
            EXPECT_FALSE(lists[0].empty());
            EXPECT_EQ(lists[0], lists[1]) << section << ' ' << path;
            EXPECT_EQ(lists[0], lists[2]) << section << ' ' << path << " in a turned plan";
        }
}

// A ditch had lain on its side, or upside down, wherever its path led.
TEST_F(SweptSolids, StandAsTheirSectionWasDrawnBesideThePath)
{
    // The profile is 1 wide at its foot and 3 at its top, 2 above. Measured from the base point,
    // its middle is 13 / 12 to the side and 7 / 6 up.
    const double right = 13 / 12., up = 7 / 6.; // the section's middle, from the base
    for (const ZrGeVector3d& way : {ZrGeVector3d(30, 0, 0), {0, 30, 0}, {-30, 0, 0}, {20, -30, 0}}) {
        type("(setq q (draw '(\"PLINE\" \"50,0\" \"51,0\" \"53,2\" \"50,2\" \"C\")) "
             "l (draw '(\"LINE\" \"0,0\" \"" +
             std::to_string(way.x) + ',' + std::to_string(way.y) +
             "\" \"\")))\n(command \"SWEEP\" q \"\" \"Base\" \"50,0\" l)\n");
        const auto middles = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            zr::MassProperties properties;
            zr::shapeKernel()->massProperties(solid.shape(), properties);
            return properties.centroid;
        });
        ASSERT_EQ(middles.size(), 1U);
        // The direction of the path times the Z axis points to its right. The middle of the body
        // is expected halfway along, then to that side and up, whichever way the path leads.
        const ZrGePoint3d seen = ZrGePoint3d() + way / 2 +
                                 way.crossProduct(ZrGeVector3d::kZAxis).normal() * right +
                                 ZrGeVector3d::kZAxis * up;
        EXPECT_NEAR(middles.front().distanceTo(seen), 0, 1e-6) << way.x << ' ' << way.y;
        type("ERASE ALL\n\n");
    }
}

// On a surveyed slope an ellipse had stood on its end.
TEST_F(SweptSolids, StandOnSlopesAsOnTheGround)
{
    // In the second system the ground is a slope far from the origin. The heights belong to
    // sections that stand with their drawn Y direction upwards: 2 for the ellipse and the square
    // on its corner, 1 for the last.
    for (const std::string system :
         {"W", "3 3456789.1,5678901.4,312.7 3456801.3,5678904.9,314.2 3456785,5678913.5,317.8"})
        for (const auto& [section, height] : {std::pair("ELLIPSE C 5,5 7,5 1", 2.),
                                              {"PLINE 5,4 6,5 5,6 4,5 C", 2.},
                                              {"PLINE 0,0 4,0 3,1 1,1 C", 1.}})
            for (const char* const path :
                 {"PLINE 20,0 30,0 30,10 ", "LINE 20,0 30,0 ", "ARC 20,0 30,10 20,20"}) {
                newDrawing();
                type("UCS " + system + "\n" + section + "\n(setq q (entlast))\n" + path +
                     "\nZOOM E\nSWEEP !q  L\n");
                ZrDbExtents box;
                measuredSolids(database(), [&](const ZrDb3dSolid& solid) {
                    // The box has to be measured in the user's system, since a height on the slope
                    // isn't one along the world's Z axis. The copy made for this belongs to the
                    // caller, who deletes it after the measurement.
                    ZrDbEntity* flat = nullptr;
                    solid.getTransformedCopy(csps->toWorld().inverse(), flat);
                    return std::unique_ptr<ZrDbEntity>(flat)->getGeomExtents(box);
                });
                EXPECT_NEAR(box.maxPoint().z - box.minPoint().z, height, 1e-5)
                    << system << ' ' << section << ' ' << path;
            }
}

// A cornice, drawn on one of the walls: at one corner of four it had gone round the room outside.
TEST_F(SweptSolids, LieOnTheSideWhereTheyWereDrawnOnAWall)
{
    std::vector<std::string> corners{"\"0,0\"", "\"10,0\"", "\"10,8\"", "\"0,8\""};
    for (const std::string wall : {"0,-1", "1,0"})
        for (std::size_t first = 0; first < corners.size(); ++first) {
            // Another corner comes first on each round. After four rounds the list is in its old
            // order again, ready for the second wall.
            std::ranges::rotate(corners, corners.begin() + 1);
            // The base point is turned into world coordinates while the wall's system is still
            // current, as the sweep is typed after UCS W.
            type("UCS ZA 0,0 " + wall +
                 "\n(setq q (draw '(\"PLINE\" \"50,0\" \"49,0\" \"49,1\" \"50,1\" \"C\")) b (trans '(50 0) 1 "
                 "0))\nUCS W\n(setq l (draw '(\"PLINE\" " +
                 corners[0] + corners[1] + corners[2] + corners[3] +
                 " \"C\")))\n(command \"SWEEP\" q \"\" \"Base\" b l)\n");
            // A profile of 1 by 1 that goes round inside takes the room between 10 by 8 and 8 by
            // 6. Outside it would be more.
            EXPECT_NEAR(volume(), 10 * 8 - 8 * 6, 1e-6) << wall << " from " << corners[0];
            type("ERASE ALL\n\n");
        }
}

// Round a sharp corner sheet metal and mouldings had come out narrower, and inside of their frame; or both
// ends had stuck out.
TEST_F(SweptSolids, MeetAtTheCornerWhereTheirRingBegins)
{
    // The profile has an upright and a level leg of 20. For the second ring, 2737.8 long, both
    // come to 109513. The level one lies outside, where the corners add another 2082.
    const struct {
        const char* ring;
        double area;
    } cases[] = {
        {"PLINE 100,0 1000,0 1200,800 C", 126033.9},
        {"PLINE 500,800 100,0 1000,0 C", 111595.1},
        {"3DPOLY 0,0 1000,0,.01 1000,800 800,800 C", 127186.2},
    };
    for (const auto& [ring, area] : cases) {
        newDrawing();
        type("DELOBJ 0\nZOOM C 500,0 3000\n" + std::string(ring) + "\n(setq p (entlast))\n" +
             "PLINE 0,517 0,497 20,497 \n(setq s (entlast))\nSWEEP !s  B 0,517 !p\n");
        EXPECT_NEAR(areas().at(0), area, 1) << ring;
        // Twisted and scaled, the end no longer fits the beginning, so the surface stays open
        // there. It must still be made, as a second one beside the first.
        type("SWEEP !s  B 0,517 T 90 S 0.5 !p\n"); // its ends can't meet
        EXPECT_EQ(areas().size(), 2U) << ring << said();
    }
    newDrawing();
    // The same kind of ring with a closed triangle of area 5000, whose middle lies outside the
    // path. Its way is therefore longer than the ring.
    type("ZOOM C 500,0 3000\nPLINE 100,0 1000,0 1200,800 C\n(setq p (entlast))\n"
         "PLINE 0,500 0,400 100,400 C\nSWEEP L  B 0,500 !p\n");
    EXPECT_NEAR(volume(), 17626571, 5);
}

// Bars with their corner on the ring had been refused, as if they ran through themselves.
TEST_F(SweptSolids, TaperRoundRings)
{
    // The bar of 20 by 20 shrinks to half its width on its way round, so its end can't close with
    // its beginning at the common corner.
    const struct {
        const char* ring;
        double volume;
    } cases[] = {
        {"3DPOLY 0,0 1000,0,150 1000,800 0,800 C", 859512.5},
        {"PLINE 0,0 800,0 A 1000,200 L 1000,600 0,600 C\nROTATE L  0,0 30", 740092.9},
    };
    for (const auto& [ring, expected] : cases) {
        newDrawing();
        type("ZOOM C 500,0 3000\n" + std::string(ring) + "\n(setq p (entlast))\n" +
             "PLINE 0,517 0,497 20,497 20,517 C\nSWEEP L  S 0.5 B 0,517 !p\n");
        EXPECT_NEAR(volume(), expected, 1e-3 * expected) << ring << said();
        // The box takes away what lies left of x = 500. That about half of the volume remains
        // shows that the body can be combined with others.
        type("(setq s (entlast))\nBOX -2000,-2000,-500 500,2000 1000\nSUBTRACT !s  L \n");
        EXPECT_GT(volume(), 0.3 * expected) << ring << said();
        EXPECT_LT(volume(), 0.7 * expected) << ring << said();
    }
}

// One in four had come out inside its frame: the last digits of its outline had told.
TEST_F(SweptSolids, LieOnTheSameSideOfTheirFrameHoweverThatIsTurned)
{
    // The frame is turned, but the profile is drawn in the same way each time. For one direction
    // of the path the area must be the same at all angles, and the reversed path puts the profile
    // on its other side.
    for (const std::string angle : {"0", "30", "210", "330"})
        for (const auto& [reversed, area] : {std::pair("", 3376.8937), {"REVERSE !p \n", 3972.81}}) {
            newDrawing();
            type("ZOOM C 0,0 300\nPLINE 20,70 90,60 80,5 10,5 C\n(setq p (entlast))\nROTATE !p  0,0 " +
                 angle + "\n" + reversed + "ARC 0,50 4,46 0,40\nSWEEP L  B 0,50 !p\n");
            EXPECT_NEAR(areas().at(0), area, 0.01) << angle << reversed;
        }
}

// A bench along a bent wall, drawn from the front, had sunk into the floor.
TEST_F(SweptSolids, StandWhereTheyWereDrawnOnTheirPathWhateverItsDirection)
{
    // The first path starts at the origin, where the profile's corner lies, and leads to the left.
    // The others go straight up the plan, or pass through the origin in the middle of a line.
    for (const std::string way :
         {"LINE 0,0 -18,10 ", "LINE 0,0 0,18 ", "LINE -50,-5 50,5 ", "PLINE -60,-6 60,6 60,50 -60,50 C"})
        for (const auto& [outline, command] : {std::pair("0,0 0,9 -4,9 -4,0 C", "SWEEP !q  L\n"),
                                               {"0,0 0,9 -4,9 -4,0 C", "EXTRUDE !q  P L\n"},
                                               {"0,0 0,9 -4,9 ", "SWEEP !q  L\n"}}) {
            // Whether a solid or a surface is made, and by which command, the foot must stay on
            // the floor and the top at 9.
            newDrawing();
            type("ZOOM C 0,0 160\nUCS X 90\nPLINE " + std::string(outline) + "\n(setq q (entlast))\nUCS W\n" +
                 way + "\n" + command);
            ZrDbExtents box;
            inCommand([&] { ZrDbObjectPointer<ZrDbEntity>(lastEntity())->getGeomExtents(box); });
            EXPECT_NEAR(box.minPoint().z, 0, 1e-6) << way << outline << command;
            EXPECT_NEAR(box.maxPoint().z, 9, 1e-6) << way << outline << command;
        }
}

TEST_F(SweptSolids, StayLevelWhereTheirPathClimbsAndTurns)
{
    type("(setq b (draw '(\"PLINE\" \"0,0\" \"4,0\" \"4,1\" \"0,1\" \"C\")) s (draw '(\"SPLINE\" \"0,0\" "
         "\"30,5,1\" \"40,30,2\" \"20,50,4\" \"-20,50,6\" \"\" \"-10,0,0\" \"-30,50,6\")))\n");
    // The plank is 1 thick and lies about its path, so its top is half of that above the end at 6.
    // Scaled by 0.5 it has 0.25 there. A plank that leaned would reach higher.
    for (const auto& [wishes, half] : {std::pair{"", 0.5}, {"\"Scale\" 0.5 ", 0.25}}) {
        type("(command \"SWEEP\" b \"\" " + std::string(wishes) + "s)\n");
        const auto tops = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents box;
            solid.getGeomExtents(box);
            return box.maxPoint().z;
        });
        ASSERT_EQ(tops.size(), 1U);
        EXPECT_NEAR(tops.front(), 6 + half, 2e-3) << wishes;
        type("U\n");
    }
}

// (road "SPLINE" radius turn fall) draws an axis as it is surveyed.
static const char* const roadFunction =
    "(defun road (how r turn fall / way a i) (setq i 0)\n"
    "  (repeat 26 (setq a (* turn (/ i 25.0)) i (1+ i)\n"
    "    way (cons (list (* r (sin a)) (* r (- 1 (cos a))) (* fall r a)) way)))\n"
    "  (command how) (foreach p (reverse way) (command p)) (if (= how \"SPLINE\") (command \"\" \"\"))\n"
    "  (command \"\") (entlast))\n";

// A frame that only follows the axis leans to one side: by 5 % after a long turn, by 1 % along a short one.
TEST_F(SweptSolids, StayLevelOnRoadsThatClimb)
{
    // The function has to be known to the program before it is called below. It draws 26 points
    // along an arc and returns the new object.
    type(roadFunction);
    // Gives 0 unless there is exactly one solid, so a failed or divided sweep can't pass as a low
    // one.
    const auto top = [&] {
        const auto tops = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents box;
            solid.getGeomExtents(box);
            return box.maxPoint().z;
        });
        return tops.size() == 1 ? tops.front() : 0;
    };
    // The end height is the fall of 0.05 times radius and turn: 100 * 1 gives 5 and 300 * 0.2
    // gives 3.
    const struct {
        const char* road;
        double end;
    } cases[] = {{"\"3DPOLY\" 100 1.0", 5}, {"\"3DPOLY\" 300 0.2", 3}, {"\"SPLINE\" 300 0.2", 3}};
    for (const auto& [road, end] : cases) {
        type("(setq way (road " + std::string(road) +
             " 0.05))\nPLINE 200,0 210,0 210,1 200,1 C\nSWEEP (entlast)\n\n!way\n");
        EXPECT_NEAR(top(), end + 0.5, 3e-3) << road;
        // Divided by the fall, the end height gives the length on the plan, 100 or 60. The slope
        // makes it a little longer, and the section has an area of 10.
        EXPECT_NEAR(volume(), 10 * end / 0.05 * std::hypot(1, 0.05), 0.5) << road;
        type("ERASE ALL\n\n");
    }
    // Forty points go round a circle of radius 30 and wave up and down twice by 1. With a section
    // of 3 by 1 a closed ring has about 3 * 60 pi.
    type("(setq i 0)\n(command \"3DPOLY\") (repeat 40 (setq a (* i (/ pi 20)) i (1+ i))\n"
         "  (command (list (* 30 (cos a)) (* 30 (sin a)) (sin (* 2 a))))) (command \"C\")\n(setq way "
         "(entlast))\n"
         "PLINE 200,0 203,0 203,1 200,1 C\nSWEEP (entlast)\n\n!way\n");
    EXPECT_NEAR(volume(), 3 * 60 * pi, 2) << "it meets its beginning";
    type("ERASE ALL\n\n");
    // The rail of a spiral stair winds between two points, and had got thinner there.
    type("(setq i 0)\n(command \"3DPOLY\") (repeat 17 (setq a (* i (/ pi 8)) i (1+ i))\n"
         "  (command (list (cos a) (sin a) (* 0.9 a)))) (command \"\")\n(setq way (entlast))\n"
         "PLINE 200,0 200.2,0 200.2,0.1 200,0.1 C\nSWEEP (entlast)\n\n!way\n");
    // Sixteen straight pieces, each a chord of an eighth of a half turn with its share of the
    // rise, times the section of 0.02.
    EXPECT_NEAR(volume(), 0.02 * 16 * std::hypot(2 * std::sin(pi / 16), 0.9 * pi / 8), 2e-4);
    type("ERASE ALL\n\n");
    // Nobody draws a section in a plane that falls with the road, and few in one that is turned with it.
    type("LINE 0,0 40,20,2 \n(setq way (entlast))\nUCS Y 90\nUCS Z 90\nPLINE -5,0 5,0 5,-1 -5,-1 C\n"
         "UCS W\nSWEEP (entlast)\n\n!way\n");
    // The section was drawn upright with its top on the path. The highest point must then be the
    // path's own end at 2, without a part that tips above it.
    EXPECT_NEAR(top(), 2, 1e-6);
    type("ERASE ALL\n\nUCS X 30\nPLINE 0,0 100,0 100,60 0,60 C\n(setq way (entlast))\nUCS W\nUCS X 90\n"
         "PLINE -3,0 3,0 3,4 -3,4 C\nUCS W\nSWEEP (entlast)\n\n!way\n");
    // The path is 320 long and the section has 6 * 4 = 24 about it. With true mitres at four
    // corners the volume is just their product.
    EXPECT_NEAR(volume(), 24 * 320, 1e-3) << "a frame that leans has mitres all the same";
}

// Bent by a micrometer, straight edges had become arcs as wide as the globe. Far from the origin their ends
// miss each other, and a hatch finds no area.
TEST_F(SweptSolids, HaveStraightEdgesInSections)
{
    // The section has four straight sides and is cut across the road. The road itself is a spline,
    // so the lines that are counted can only be those of the exploded cut.
    type("(setq o '(4471230.0 5402110.0 312.4))\nUCS O !o\n" + std::string(roadFunction) +
         "(setq way (road \"SPLINE\" 300 0.2 0.02))\nUCS Y 90\nUCS Z 90\nPLINE -6,0 6,0 3,-1 -3,-1 C\nUCS W\n"
         "UCS O !o\nSWEEP (entlast)\n\n!way\nSECTION (entlast)\n\n3 0,300 0,300,9 31,1.606\nEXPLODE "
         "(entlast)\n\n"
         "(strcat \"lines: \" (itoa (sslength (ssget \"X\" '((0 . \"LINE\"))))))\n");
    EXPECT_TRUE(hasSaid("lines: 4"));
}

// Between points that hardly turn the kernel had moved one section to the other: a deck lost 5 cm of its
// width.
TEST_F(SweptSolids, OfLoftsKeepTheirWidthAlongRoads)
{
    // Both sections are 10 by 1 and stand upright at the ends of the road, at its heights of 0 and
    // 3. The volume therefore goes by the length on the plan, 300 * 0.2, not by the slope.
    type(std::string(roadFunction) +
         "(setq way (road \"3DPOLY\" 300 0.2 0.05) set (ssadd))\n"
         "(foreach a '(0 0.2) (setq p (list (* 300 (sin a)) (* 300 (- 1 (cos a))) (* 15 a)))\n"
         "  (command \"UCS\" p (mapcar '+ p (list (sin a) (- (cos a)) 0)) (mapcar '+ p '(0 0 1)))\n"
         "  (command \"PLINE\" '(-5 0) '(5 0) '(5 -1) '(-5 -1) \"C\" \"UCS\" \"W\") (ssadd (entlast) set))\n"
         "(command \"LOFT\" set \"\" \"Path\" way)\n");
    EXPECT_NEAR(volume(), 10 * 300 * 0.2, 0.1);
}

// A flight and the wreath above it: each piece is followed to its end.
TEST_F(SweptSolids, FollowRailsOfLinesAndWindings)
{
    // A sixteenth of a turn is 37.5 pi on the plan and rises by 75. The straight flight is 135 on
    // the plan at the same slope, so its length follows from the proportion.
    const double winding = std::hypot(37.5 * pi, 75), flight = 135 / (37.5 * pi) * winding;
    type("HELIX 0,0,850 300 300 TURNS 0.0625 75\n(setq h (entlast) k (* 135.0 (/ 300.0 (* 150 pi))))\n"
         "LINE 300,0,850 (list 300 -135 (- 850 k))\n\n(setq a (entlast))\n");
    type("JOIN !h !a \n(setq way (entlast))\nPLINE -20,-4 20,-4 20,4 -20,4 C\nSWEEP (entlast)\n\n!way\n");
    EXPECT_NEAR(volume(), 320 * (winding + flight), 100);
    type("SOLIDEDIT B S (entlast)\n\n1\n\n\n"); // its sides go on smoothly
    // Inside a wall of 1 there is room for 38 by 6, and it ends 1 before both ends. The tolerance
    // is a hundredth of what remains, 320 - 228 = 92 for each unit of length.
    EXPECT_NEAR(volume(), 320 * (winding + flight) - 38 * 6 * (winding + flight - 2),
                0.01 * 92 * (winding + flight));
}

// The second flight is steeper than the winding piece before it: its rail lies flat all the same.
TEST_F(SweptSolids, StayLevelWhereOnlyTheSlopeChanges)
{
    // The winding piece rises by 200 over 471 and the flight by 700 over 1000, but on the plan
    // they go on straight. The rail is 40 wide and flat, so it reaches 20 beyond y = 300.
    type("HELIX 0,0 300 300 TURNS 0.25 200\n(setq h (entlast))\nLINE 0,300,200 -1000,300,900\n\n"
         "JOIN ALL \n(setq way (entlast))\nPLINE -20,-4 20,-4 20,4 -20,4 C\nSWEEP (entlast)\n\n!way\n");
    const auto reaches = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        ZrDbExtents box;
        solid.getGeomExtents(box);
        return box.maxPoint().y;
    });
    ASSERT_EQ(reaches.size(), 1U);
    EXPECT_NEAR(reaches.front(), 320, 0.1);
}

// A duct had turned by 90 degrees within its riser as soon as that leaned by a few millimeters.
TEST_F(SweptSolids, DoNotTwistInARiserThatLeans)
{
    for (const char* const lean : {"0", "-0.3", "0.3", "-9"}) {
        newDrawing();
        // The parts are drawn in two planes and joined: along X, up at x = 600 and then on along
        // Y. UCS X 90 is set before ROTATE, so the whole path leans within the plane of its first
        // bend.
        type("LINE 0,0 520,0 \nUCS X 90\nARC C 520,80 520,0 600,80\nLINE 600,80 600,520 \n"
             "UCS ZA 0,0 1,0\nARC C 80,520,600 80,600,600 0,520,600\nLINE 80,600,600 600,600,600 \n"
             "UCS W\nJOIN ALL \n(setq way (entlast))\nUCS X 90\nROTATE !way  0,0 " +
             std::string(lean) +
             "\nUCS W\nPLINE -20,-4 20,-4 20,4 -20,4 C\nSWEEP (entlast)  !way\n"
             "SECTION (entlast)  XY 0,0,300\n");
        ZrDbExtents box;
        inCommand([&] { ZrDbObjectPointer<ZrDbEntity>(lastEntity())->getGeomExtents(box); });
        // The riser is cut at a height of 300. There the duct must still show its thickness of 8
        // along X and its width of 40 along Y; a turn by 90 degrees would exchange them.
        EXPECT_NEAR(box.maxPoint().x - box.minPoint().x, 8, 0.2) << lean;
        EXPECT_NEAR(box.maxPoint().y - box.minPoint().y, 40, 1e-3) << lean;
    }
}

// A rail of 100 m, straight at first: the skin had swung off it by its whole width before the bends.
TEST_F(SweptSolids, FollowLongSplinesThatBendAfterAWhile)
{
    // The counter runs backwards from 159 to -40, as each point is put before the others. Below 0
    // the points lie 500 apart on a straight line, and from there on a falling arc of radius 8000.
    type("(setq i 160 points nil)\n(repeat 200 (setq i (1- i) points (cons (list 'quote (if (< i 0) "
         "(list (* 500 i) 0 0) (list (* 8000 (sin (* i 0.0625))) (- 8000 (* 8000 (cos (* i 0.0625)))) "
         "(* -52.5 i)))) points)))\n(setq way (draw (append '(\"_SPLINE\") points '(\"\" \"\" \"\"))))\n"
         "UCS ZA -20000,0,0 0,0,0\nCIRCLE 0,0,0 45\n(setq c (entlast))\nUCS W\n"
         "SWEEP !c  (list way '(-20000 0 0))\n");
    const auto heights = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        ZrDbExtents box;
        solid.getGeomExtents(box);
        return box.maxPoint().z;
    });
    // Without a solid front() would have nothing to give, so the test stops here and shows what
    // the program said.
    ASSERT_EQ(heights.size(), 1U) << said();
    EXPECT_NEAR(heights.front(), 49.4, 2) << "the spline itself rises by 4.4";
}

// Round the well of winding steps a handrail climbs steeply for a moment.
TEST_F(SweptSolids, StayLevelRoundTheWellOfAStair)
{
    // The part beyond x = 2300 is kept, where the path runs straight along X. The rail is 100 wide
    // there if it lies flat, and less if it has turned.
    type("SPLINE 900,0,1075 900,520,1425 900,1040,1775 900,1300,1950 900,1410,2125 900,1510,2300 "
         "920,1600,2475 1050,1600,2650 1193,1600,2825 1453,1600,3000 1973,1600,3350 2493,1600,3700 \n"
         "(setq way (entlast))\nPLINE 0,0 100,0 100,20 0,20 C\nSWEEP (entlast)\n\n!way\n"
         "SLICE (entlast)\n\nYZ 2300,0 3000,0\n");
    const auto widths = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        ZrDbExtents box;
        solid.getGeomExtents(box);
        return box.maxPoint().y - box.minPoint().y;
    });
    ASSERT_EQ(widths.size(), 1U);
    EXPECT_NEAR(widths.front(), 100, 1) << "flat at its upper end, too";
    // Its straight parts are wavy: who leans with them tumbles.
    type("U\nU\nSWEEP (entlast)\n\nT B !way\n");
    // The two undos bring back the path and its section. With banking the rail may lean, so only
    // its volume is checked, 2000 times the length within 1 %.
    EXPECT_NEAR(volume(), 2000 * 4188, 2000 * 42);
}

TEST_F(SweptSolids, MayBeThinAndLongAndTwisted)
{
    // A bar 12 wide goes along two slopes of 3605.6 and a piece of 1000. A full twist and the
    // corners leave the volume as area times length.
    type("3DPOLY 0,0,0 3000,0,2000 3000,1000,2000 0,1000,4000 \n(setq way (entlast))\n"
         "PLINE -6,-6 6,-6 6,6 -6,6 C\nSWEEP (entlast)\n\nT 360 !way\n");
    EXPECT_NEAR(volume(), 144 * (2 * std::hypot(3000, 2000) + 1000), 200);
}

TEST_F(SweptSolids, GrowEvenlyAlongScrolls) // which go faster outside
{
    // Two turns in one plane widen from 10 to 80. If the size followed the angle, the long outer
    // part would count wrongly; by length it gives the same volume from either end.
    const double length = 571.178;
    for (const char* const turned : {"", "REVERSE !h \n"}) {
        type("HELIX 0,0 10 80 TURNS 2 0\n(setq h (entlast))\n" + std::string(turned));
        type("PLINE -6,-6 6,-6 6,6 -6,6 C\nSWEEP (entlast)\n\nS 0.5 !h\n");
        EXPECT_NEAR(volume(), 144 * length * (1 + 0.5 + 0.25) / 3, 5) << turned;
        type("ERASE ALL \n");
    }
}

// The kernel crashes at some of these, leaves rings open and turns lofts inside out.
TEST_F(SweptSolids, AreWhatTheyShouldBeWhereTheKernelFails)
{
    const double ring = 2 * pi * 9.2;
    struct Case {
        const char* made;
        double volume, slack;
        int edges; // that one sees
    };
    // The edges tell whether a ring has closed. Twisted by two whole turns it meets itself and
    // keeps four edges along it. Shrunk to a half it can't, so the edges of both ends are added, 4
    // + 4 + 4. A round section on a closed path has none.
    const Case cases[] = {
        {"(setq p (draw '(\"HELIX\" \"0,0\" 5 5 \"Turns\" 2 \"H\" 4)) c (draw '(\"CIRCLE\" \"0,0\" 1)))"
         "(command \"SWEEP\" c \"\" \"Scale\" 0.5 p)\n",
         pi * 2 * std::hypot(10 * pi, 4) * 7 / 12, 0.1, 2},
        {"(setq p (draw '(\"CIRCLE\" \"0,0\" 9.2)) c (draw '(\"POLYGON\" 4 \"40,0\" \"C\" 0.7)))"
         "(command \"SWEEP\" c \"\" \"Twist\" 720 p)\n",
         1.96 * ring, 0.05, 4},
        {"(setq p (draw '(\"CIRCLE\" \"0,0\" 9.2)) c (draw '(\"POLYGON\" 4 \"40,0\" \"C\" 0.7)))"
         "(command \"SWEEP\" c \"\" \"Scale\" 0.5 p)\n",
         1.96 * ring * 7 / 12, 0.05, 12},
        {"(setq p (draw '(\"SPLINE\" \"9,0,0\" \"0,8,2\" \"-9,0,0\" \"0,-7,2\" \"C\" \"\"))"
         " c (draw '(\"CIRCLE\" \"40,0\" 1)))(command \"SWEEP\" c \"\" p)\n",
         163.33, 0.1, 0},
        {"(setq p (draw '(\"SPLINE\" \"0,1.2\" \".5,0\" \"0,-1.2\" \"-.5,0\" \"C\" \"\"))"
         " c (draw '(\"SPLINE\" \"0,1.3,3\" \"-.7,-.2,3\" \"0,-.8,3\" \".7,-.2,3\" \"C\" \"\")))"
         "(command \"LOFT\" p c \"\" \"\")\n",
         6.39, 0.1, 2},
    };
    for (const Case& each : cases) {
        type(each.made);
        EXPECT_NEAR(volume(), each.volume, each.slack) << each.made;
        // A second measurement by other means, with a wide tolerance. A body that is open or
        // turned inside out could still have a fair volume in the first.
        EXPECT_NEAR(onlyCutVolumeOf(database()), each.volume, 0.05 * each.volume) << each.made;
        const auto edges = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            std::vector<std::unique_ptr<ZrGeCurve3d>> all;
            solid.getEdges(all);
            return static_cast<int>(all.size());
        });
        EXPECT_EQ(edges, std::vector{each.edges}) << each.made;
        type("ERASE ALL\n\n");
    }
}

// What lies beside a path is as large as OFFSET says. Round the cusps of tracery a seventh had been missing.
TEST_F(SweptSolids, MeetInMitresBesideBends)
{
    // The first two paths have corners between arcs and lines. The third has bulges of 1.5, arcs
    // of more than half a circle that leave narrow cusps, and a profile of 3 finds no way round
    // it.
    const struct {
        const char* path;
        bool isRefused;
    } cases[] = {
        {"PLINE 0,0 52,0 52,40 36,40 A S 26,50 16,40 L 0,40 C\n", false},
        {"PLINE 0,0 52,0 52,28 A S 43.514719,31.514719 40,40 L 0,40 C\n", false},
        {"(entmake '((0 . \"LWPOLYLINE\") (90 . 4) (70 . 1) (10 42 8) (42 . 1.5) (10 42 32) (42 . 1.5) "
         "(10 18 32) (42 . 1.5) (10 18 8) (42 . 1.5)))\n",
         true}};
    for (const auto& [path, isRefused] : cases)
        for (const auto& [side, place] : {std::pair("83", "100,60"), {"77", "25,20"}}) {
            type("ZOOM W -20,-20 120,70\n" + std::string(path) + "(setq path (entlast))\nAREA O L\n");
            const double within = variable<double>(L"AREA");
            type("OFFSET 3 !path " + std::string(place) + "\n\nAREA O L\nERASE L\n\n");
            // The strip between the path and its offset has the profile's width of 3, and the
            // profile is 2 high. As the offset may be the smaller one, the difference is taken
            // without its sign.
            const double volumeBeside = 2 * std::abs(variable<double>(L"AREA") - within);
            type("PLINE 80,0 " + std::string(side) + ",0 @0,2 80,2 C\nSWEEP L\n\nB 80,0 !path\n");
            if (isRefused)
                EXPECT_TRUE(volumesOf(database()).empty()) << path << side;
            else
                EXPECT_NEAR(volume(), volumeBeside, 3e-3 * volumeBeside) << path << side;
            type("ERASE ALL\n\n");
        }
}

TEST_F(SweptSolids, HaveFlatFacesRoundACircle)
{
    // The profile begins on the circle and reaches from 10 to 14, so its middle goes round at 12.
    // UCS F asks for a flat face at 12,1, which the ring must have there.
    type("ZOOM W -20,-20 120,70\nCIRCLE 0,0 10\n(setq path (entlast))\nPLINE 80,0 84,0 84,3 80,3 C\n"
         "SWEEP L\n\nB 80,0 !path\nUCS F 12,1\n\n");
    EXPECT_FALSE(hasSaid("No flat face"));
    EXPECT_NEAR(volume(), 4 * 3 * 2 * pi * 12, 1e-6);
}

// Measured arcs go on almost smoothly; the alcove is twice as deep as the cornice is wide.
TEST_F(SweptSolids, TakeMeasuredProfilesIntoAlcoves)
{
    // The path is 120 + 35 + 150 + 35 + 130 = 470 long. Two of its corners turn left and two
    // right, so what the mitres add on one side they take on the other, and the area times 470 is
    // exact.
    type("PLINE 520,0 520,120 485,120 485,270 520,270 520,400 \n(setq path (entlast))\n"
         "PLINE 0,-16 4.2,-12 A S 4.90711,-11.70711 5.2,-11 L 17,0 0,0 C\n(setq cornice (entlast))\n"
         "ZOOM E\nAREA O !cornice\nSWEEP !cornice\n\nB 0,0 !path\n");
    EXPECT_NEAR(volume(), 470 * variable<double>(L"AREA"), 1);
}

TEST_F(SweptSolids, OfLongTubesHaveFewTrianglesForPrinters)
{
    // The tube narrows to 0.6 along a curved path and is then cut, so it has one flat end that
    // wasn't made by the sweep.
    type("SPLINE 0,0 -120,10,5 -250,30,40 -400,70,60 \n(setq p (entlast))\n"
         "(entmake '((0 . \"CIRCLE\") (10 0 0 0) (40 . 11) (210 -1 0 0)))\n"
         "(command \"SWEEP\" (entlast) \"\" \"Scale\" 0.6 p)\nSLICE (entlast)\n\nYZ -20,0 -90,0\n");
    const auto facets = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        std::size_t count = 0;
        // The corners of the triangles are stored in a row, three for each.
        for (const zr::Facets::Face& face : zr::shapeKernel()->facets(solid.shape(), 0.01).faces)
            count += face.triangles.size() / 3;
        return static_cast<double>(count);
    });
    ASSERT_EQ(facets.size(), 1u);
    EXPECT_LT(facets.front(), 20000);
    EXPECT_NEAR(onlyCutVolumeOf(database(), 40000) / volume(), 1, 2e-3);
}

TEST_F(SweptSolids, OfRoundPipesWithACornerGetWallsAndOtherWidths)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // A shape that couldn't be made gives NAN. Since NAN is near to no number, the comparisons
    // below fail without a check of their own.
    const auto volumeOf = [&](const zr::ShapeResult& made) {
        zr::MassProperties properties;
        return made.shape && kernel.massProperties(made.shape, properties) == Zorv::eOk ? properties.volume
                                                                                        : NAN;
    };
    // The pipe has a radius of 50, and the second leg leaves at 90, about 18 or 45 degrees. The
    // corner is mitred, so the length of the middle line is what counts.
    for (const auto& [end, length] : {std::pair("300,300", 600.),
                                      {"600,100", 300 + std::hypot(300, 100)},
                                      {"600,300", 300 + 300 * std::sqrt(2)}}) {
        type(std::string("(setq p (draw '(\"PLINE\" \"0,0\" \"300,0\" \"") + end +
             "\" \"\")) c (draw '(\"CIRCLE\" \"0,600\" 50)))\n(command \"SWEEP\" c \"\" p)\n");
        measuredSolids(database(), [&, length = length](const ZrDb3dSolid& solid) {
            const zr::ShapeTables& tables = solid.shape()->tables();
            // The flat faces are the two ends of the pipe, and the others form its side. The
            // kernel wants them by their index.
            std::vector<int> ends, sides;
            for (int face = 0; face < static_cast<int>(tables.faces.size()); ++face) {
                const int surface = tables.faces[static_cast<std::size_t>(face)].surface;
                const bool isFlat =
                    tables.surfaces[static_cast<std::size_t>(surface)].kind == zr::Form::Plane;
                (isFlat ? ends : sides).push_back(face);
            }
            // With open ends a wall of 1 leaves a ring of 50 * 50 - 49 * 49 = 99. With closed ones
            // two discs of radius 49 are added. Moved out by 10, the sides have a radius of 60.
            EXPECT_NEAR(volumeOf(kernel.hollowed(solid.shape(), ends, 1)), pi * 99 * length, 5);
            EXPECT_NEAR(volumeOf(kernel.hollowed(solid.shape(), {}, 1)), pi * (99 * length + 2 * 49 * 49),
                        50);
            EXPECT_NEAR(volumeOf(kernel.withFacesOffset(solid.shape(), sides, 10)), pi * 3600 * length, 100);
            return 0;
        });
        type("ERASE ALL\n\n");
    }
}

// Untwisted, the seam of the round thread wanders through its faces, and what a drawing keeps has no round
// splines.
TEST_F(SweptSolids, CutByAThreadCanBeReadAgain)
{
    type("(setq c (draw '(\"CYLINDER\" \"0,0\" 15 60)) h (draw '(\"HELIX\" \"0,0,30\" 15 15 \"Turns\" 6 25))"
         " r (draw '(\"CIRCLE\" \"0,0\" 1.2)))\n");
    // The groove is taken from the cylinder with a twist of 0. The volume after the cut is what
    // the copy must have as well.
    type("(setq s (draw (list \"SWEEP\" r \"\" \"Twist\" 0 h)))\n(command \"SUBTRACT\" c \"\" s \"\")\n");
    const double cut = volume();
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) {
        ZrDbDwgUndoFiler filer;
        filer.beginWriting();
        zr::writeShape(filer, solid.shape());
        // The bytes are copied out before the filer is turned to reading, so it reads from memory
        // of their own.
        const std::vector<unsigned char> bytes(filer.data(), filer.data() + filer.size());
        filer.beginReading(bytes.data(), bytes.size());
        ZrDb3dSolid copy;
        zr::MassProperties properties;
        // The shape must be accepted by a new solid and measured there. A volume near to the old
        // one shows that no face was lost on the way.
        EXPECT_EQ(copy.setShape(zr::readShape(filer)), Zorv::eOk);
        EXPECT_EQ(copy.getMassProp(properties), Zorv::eOk);
        EXPECT_NEAR(properties.volume, cut, 0.01);
        return 0;
    });
}

TEST_F(SweptSolids, JoinSections)
{
    type("(setq a (draw '(\"CIRCLE\" \"0,0\" 4)) b (draw '(\"CIRCLE\" \"0,0,10\" 2)))\n");
    // A single section is refused with a reason. Two with straight sides make a cut cone: 10 * (16
    // + 8 + 4) / 3 times pi, where 8 is the product of both radii.
    type("(command \"LOFT\" a \"\")\n");
    EXPECT_TRUE(hasSaid("two curves at least"));
    type("(command \"LOFT\" a b \"\" \"Ruled\")\n");
    EXPECT_NEAR(volume(), pi * 10 * (16 + 8 + 4) / 3, 0.1);
}

TEST_F(SweptSolids, GiveAndTakeEdges)
{
    // One line crosses the top of the box, the other floats 10 above it. The floating one is
    // picked first, and its refusal must not keep the other from being used.
    type("(setq b (draw '(\"BOX\" \"0,0\" \"10,10\" 10)) l (draw '(\"LINE\" \"0,5,10\" \"10,5,10\" \"\"))"
         " m (draw '(\"LINE\" \"0,5,20\" \"10,5,20\" \"\")))\n");
    type("IMPRINT\n!b\n!m\n!l\nYes\n\n");
    EXPECT_TRUE(hasSaid("parts no face"));
    type("(command \"XEDGES\" b \"\")\n");
    // The line adds an edge on the top and parts the two edges at which it ends: 12 + 1 + 2 = 15.
    // Faces are divided by this, the room inside stays 1000.
    EXPECT_TRUE(hasSaid("Curves made: 15"));
    EXPECT_NEAR(volume(), 1000, 1e-6);
}

TEST_F(SweptSolids, LeaveTheirSectionsAsWished)
{
    type("(setq a (draw '(\"CIRCLE\" \"0,0\" 4)) b (draw '(\"CIRCLE\" \"0,0,10\" 4)))\n");
    // Each loft is undone after it has been measured, so the same two circles serve for the next
    // one.
    const auto lofted = [&](const std::string& answers) {
        type("(command \"LOFT\" a b \"\" " + answers + " \"\")\n");
        const double made = volume();
        type("U\n");
        return made;
    };
    const double straight = 160 * pi;
    EXPECT_NEAR(lofted("\"Settings\" \"Both\" \"\""), straight, 0.01);
    EXPECT_NEAR(lofted("\"Settings\" \"Start\" \"\""), straight, 0.01);
    // At 90 degrees the sides leave a section squarely. At 45 they lean outwards at the start and
    // the body swells, at 135 they lean inwards and it gets a waist.
    EXPECT_GT(lofted("\"Settings\" \"Draft\" 45 1 90 1 \"\""), straight + 50)
        << "it spreads behind its start";
    EXPECT_LT(lofted("\"Settings\" \"Draft\" 135 1 90 1 \"\""), straight - 50);
    // The guide starts and ends on the circles and bends out by 3 between them. Sections of the
    // same width merely move aside, which keeps the volume at 160 pi.
    type("(setq g (draw '(\"SPLINE\" \"4,0,0\" \"7,0,5\" \"4,0,10\" \"\" \"\" \"\")))\n");
    type("(command \"LOFT\" a b \"\" \"Guides\" g \"\")\n");
    EXPECT_NEAR(volume(), straight, 0.1) << "pushed aside, and as wide everywhere";
    // This guide begins at 5,0,0, but the circle has a radius of 4, so it doesn't touch that
    // section.
    type("U\n(setq g (draw '(\"LINE\" \"5,0,0\" \"4,0,10\" \"\")))\n(command \"LOFT\" a b \"\" \"Guides\" g "
         "\"\")\n");
    EXPECT_TRUE(hasSaid("Nothing could be made")) << "it misses a section";
}

TEST_F(SweptSolids, OfLoftsTakeSeveralCurvesForOneSection)
{
    // At both heights two lines of 10 meet at 10,0 and are joined to one section. The surface
    // between them is 20 long and 8 high.
    type("(foreach z '(0 8) (command \"LINE\" (list 0 0 z) (list 10 0 z) (list 10 10 z) \"\"))\n"
         "-VIEW\n_SWISO\nZOOM\nE\nLOFT\nJoin\n5,0\n10,5\n\nJoin\n5,0,8\n10,5,8\n\n\n\n");
    EXPECT_EQ(areas(), Areas{160});
    // Between 4 and 6 there is a gap, so these two lines can't make one section.
    type("ERASE\nALL\n\nLINE\n0,0\n4,0\n\nLINE\n6,0\n9,0\n\nLOFT\nJoin\n1,0\n8,0\n\n\n");
    EXPECT_TRUE(hasSaid("don't go on into each other"));
}

TEST_F(SweptSolids, LeanAsTheirGripsAreDragged)
{
    // Moves one of the three grips within a command, as the loft must be open for writing. The
    // count is checked before a grip is used by its number.
    const auto drag = [&](int grip, const ZrGeVector3d& way) {
        inCommand([=, this] {
            const ZrDbObjectPointer<ZrDbEntity> loft(lastEntity(), ZrDb::kForWrite);
            ZrArray<ZrGePoint3d> grips;
            ZrArray<int> snapModes, geometryIds;
            loft->getGripPoints(grips, snapModes, geometryIds);
            ASSERT_EQ(grips.length(), 3);
            EXPECT_EQ(loft->moveGripPointsAt({grip}, way), Zorv::eOk);
        });
    };
    // The history is switched on before the loft is made, and the sections are joined with a draft
    // of 90 degrees, which leaves straight sides to start from.
    type("SOLIDHIST\n1\n");
    type("(setq a (draw '(\"CIRCLE\" \"0,0\" 4)) b (draw '(\"CIRCLE\" \"0,0,10\" 4)))\n");
    type("(command \"LOFT\" a b \"\" \"Settings\" \"Draft\" 90 1 90 1 \"\" \"\")\n");
    const double straight = volume();
    drag(1, {-2, 0, 0}); // the side's middle lies on -X
    EXPECT_GT(volume(), straight + 20);
    // The way is added to the one before: -2 and 4 put the grip 2 further in than it was at first,
    // so the body gets narrower than the straight one.
    drag(1, {4, 0, 0});
    EXPECT_LT(volume(), straight - 20);
    drag(2, {-4, 0, 0}); // the far end spreads as much
    EXPECT_GT(volume(), straight - 20);
    type("ERASE\nALL\n\n(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) b (draw '(\"LINE\" \"0,0,10\" "
         "\"10,0,10\" \"\")))\n(command \"LOFT\" a b \"\" \"Settings\" \"Draft\" 90 1 90 1 \"\" \"\")\n");
    // Here the loft is a flat surface in the plane y = 0, and its grip is drawn out of that plane.
    // The surface must bend after it, which shows in its box.
    drag(2, {0, 3, 0});
    inCommand([this] {
        const ZrDbObjectPointer<ZrDbSurface> loft(lastEntity());
        EXPECT_GT(loft->shape()->box().maxPoint().y, 0.3);
    });
}

// A slit had gone through a half of the rail, where SECTION then found only a part or nothing.
TEST_F(SweptSolids, CloseWhereTheirPathHasAKinkThatNobodySees)
{
    for (const std::string over : {"0,800", "0,800,300"}) {
        newDrawing();
        // The curve starts towards 1003,1000 and ends towards 1000,1000, so the directions differ
        // by about 0.17 degrees at 1000,0. The cut goes right through this joint and must give two
        // whole circles of radius 20, with 251 round both.
        type("ZOOM -1500,-1500 2500,1500\nSPLINE 1000,0 S 1003,1000 " + over +
             " -1000,0 0,-800 1000,0 E 1000,1000\n(setq p (entlast))\n" +
             "CIRCLE 2000,0 20\nSWEEP L  !p\nSECTION L  ZX 0,0,0\nAREA O L\n");
        EXPECT_TRUE(hasSaid("perimeter = 25")) << over; // of two circles
    }
    newDrawing();
    type("ZOOM C 0,0 300\nLINE 0,0 100,0 \nARC 100,0 120,20 100,40\nLINE 100,40 0,40 \nUCS X 90\n"
         "ARC 0,0,-40 -14.1,-5.9,-40 -20,-20,-40\nARC 0,0 -14.1,-5.9 -20,-20\nUCS W\n" // rounded places
         "LINE -20,40,-20 -20,40,-60 \nLINE -20,0,-20 -20,0,-60 \nUCS 3 -20,0,0 -20,1,0 -20,0,1\n"
         "ARC 0,-60 20,-80 40,-60\nUCS W\nJOIN ALL \n(setq p (entlast))\n"
         "CIRCLE 60,-90 5\nSWEEP L  !p\n");
    // The closed path is about 468.4 long, and the pipe has a section of 25 pi. The cut below
    // meets it twice, which gives 20 pi = 62.83 for two circles of radius 5.
    EXPECT_NEAR(volume(), 36785.2, 2);
    type("SECTION L  YZ 0,0,0\nAREA O L\n");
    EXPECT_TRUE(hasSaid("perimeter = 62.83"));
}

TEST_F(SweptSolids, CloseToRings)
{
    // Eight upright circles stand round the axis at a distance of 10. M and Y in the settings
    // close the loft from the last one to the first, which makes a ring with a section of 4 pi.
    type("UCS\nX\n90\nCIRCLE\n10,0\n2\nUCS\nW\n-ARRAY\nL\n\nP\n0,"
         "0\n8\n360\nY\nLOFT\nALL\n\nSettings\nM\nY\n\n");
    EXPECT_NEAR(volume(), 2 * pi * 10 * 4 * pi, 2);
}

TEST_F(SweptSolids, OfLoftsFollowTheirSectionsCorners)
{
    // A circle has no corners, so those of the square can run out on it. Four corners and five
    // find no partners, and the second loft is refused.
    type("(setq a (draw '(\"POLYGON\" 4 \"0,0\" \"C\" 4)) b (draw '(\"CIRCLE\" \"0,0,10\" 3)))\n");
    type("(command \"LOFT\" a b \"\" \"Settings\" \"Both\" \"\" \"\")\n");
    EXPECT_NEAR(volume(), 453.858, 0.01);
    type("U\n(setq b (draw '(\"POLYGON\" 5 \"0,0,10\" \"C\" 3)))\n(command \"LOFT\" a b \"\" \"Settings\" "
         "\"Both\" \"\" "
         "\"\")\n");
    EXPECT_TRUE(hasSaid("different corners"));
}

TEST_F(SweptSolids, LetLookThroughALoftUntilItIsRight)
{
    type("VSCURRENT\nS\n(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) b (draw '(\"LINE\" \"0,8\" \"10,8\" "
         "\"\")))\n"
         "ZOOM\nC\n5,4\n20\n");
    // The point lies amid the surface that is to come. Its colour is compared three times: on the
    // empty ground, during the command, and when the loft has been accepted.
    const auto middle = [&] { return shownPixel(600, 400); };
    const unsigned behind = middle();
    type("LOFT\nALL\n\n");
    const unsigned faint = middle();
    EXPECT_NE(faint, behind);
    type("\n");
    EXPECT_NE(middle(), behind);
    EXPECT_NE(middle(), faint);
}

// One blade had been lost.
TEST_F(SweptSolids, AreUnitedWithAllTheirCopies)
{
    // The path is picked near 70, its outer end, so the blade is widest there and half as large
    // where it meets the hub. Its copies reach into the cylinder of radius 16.
    type("(command \"UCS\" \"Y\" 90)\n"
         "(setq p (draw '(\"PLINE\" \"-8,-12\" \"8,-10\" \"10,12\" \"-6,10\" \"C\")))\n"
         "(command \"UCS\" \"W\")\n"
         "(setq l (draw '(\"LINE\" \"8,0\" \"70,0\" \"\")))\n"
         "(command \"SWEEP\" p \"\" \"Scale\" 0.5 \"Twist\" 40 (list l '(69 0 0)))\n"
         "(command \"ARRAY\" (entlast) \"\" \"Polar\" \"0,0\" 4 \"\" \"Y\")\n"
         "CYLINDER\n0,0,-14\n16\n28\nZOOM\nE\n");
    // Four blades and the hub must be there before they are united, so that a wrong volume
    // afterwards can be laid to UNION.
    ASSERT_EQ(volumesOf(database()).size(), 5u);
    type("UNION\nALL\n\n");
    EXPECT_NEAR(volumesOf(database()).front(), 69828.995, 0.01);
}
