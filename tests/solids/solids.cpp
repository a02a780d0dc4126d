#include "support/solids.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/ZrDbPolyline.h"
#include "dynamicinput/CZrPointerInput.h"
#include "host/application.h"
#include "modules/solids/walls_of_lines.h"
#include "pal/messages.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

#include <array>
#include <numbers>

namespace
{
class Solids : public Drafting
{
protected:
    Volumes volumes() { return volumesOf(database()); }

    // Corners of the last one's box.
    using Box = std::array<double, 6>;
    Box box()
    {
        const auto boxes = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents extents;
            solid.getGeomExtents(extents);
            Box box;
            for (int i = 0; i < 3; ++i) {
                box[i] = std::round(extents.minPoint()[i] * 1e4) / 1e4 + 0.;
                box[i + 3] = std::round(extents.maxPoint()[i] * 1e4) / 1e4 + 0.;
            }
            return box;
        });
        return boxes.empty() ? Box() : boxes.back();
    }
    void check(const std::vector<std::pair<std::string, double>>& cases)
    {
        for (const auto& [typed, volume] : cases) {
            type(typed);
            const Volumes found = volumes();
            ASSERT_EQ(found.size(), 1U) << typed;
            EXPECT_NEAR(found[0], volume, volume * 1e-5) << typed;
            type("ERASE\nALL\n\n");
        }
    }
};
} // namespace

// Several bends of a smooth closed section had counted as one: the highest was missed.
TEST_F(Solids, LieWithinTheirBoxWhereLobesTurn)
{
    type("ZOOM -20,-20 20,20\n"
         "(defun ring (z turn / i a) (setq i 0) (command \"SPLINE\")\n"
         " (repeat 12 (setq a (* i (/ pi 6)) i (1+ i))\n"
         "  (command (polar (list 0 0 z) (+ a turn) (+ 10 (* 1.5 (cos (* 3 a)))))))\n"
         " (command \"C\" \"\"))\n"
         "(progn (ring 0 0) (ring 15 (/ pi 6)) (ring 30 (/ pi 3)) (ring 45 (/ pi 2)))\n"
         "LOFT MO SO ALL \n\n");
    EXPECT_LE(box()[0], -11.5) << said();
}

TEST_F(Solids, BoxesByCornersCentreAndLengths)
{
    check({{"BOX\n1,1\n5,4\n2\n", 24},
           {"BOX\n1,1\n5,4,2\n", 24}, // its height is given
           {"BOX\n5,4\n1,1\n-2\n", 24},
           {"BOX\n5,4\n_C\n3\n", 27},
           {"BOX\n5,4\n_L\n3\n2\n4\n", 24},
           {"BOX\n5,4\n_L\n3\n2\n\n", 24}, // as high as the last one
           {"BOX\n1,1\n5,4\n_2\n1,1\n1,4\n", 36},
           {"WEDGE\n1,1\n5,4\n2\n", 12}});
    type("BOX\n1,1\n_L\n-3\n-2\n4\n"); // to the other sides
    EXPECT_EQ(box(), (Box{-2, -1, 0, 1, 1, 4}));
    type("ERASE\nALL\n\n");

    type("BOX\n_C\n3,3\n5,4\n2\n");
    EXPECT_EQ(box(), (Box{1, 2, -1, 5, 4, 1}));
    type("BOX\n1,1,3\n5,4\n-2\n"); // stands on its first corner, and hangs
    EXPECT_EQ(box(), (Box{1, 1, 1, 5, 4, 3}));
    type("BOX\n1,1\n1,4\n");
    EXPECT_TRUE(hasSaid("Its length is 0."));
    type("5,1\n");
    EXPECT_TRUE(hasSaid("Its width is 0."));
    type("5,4\n0\n1\n");
    EXPECT_EQ(volumes(), (Volumes{16, 24, 12}));
}

TEST_F(Solids, RoundOnesFromEveryKindOfCircle)
{
    const double pi = M_PI;
    check({{"CYLINDER\n5,4\n2\n3\n", 12 * pi},
           {"CYLINDER\n5,4\n_D\n4\n\n", 12 * pi}, // as high as the last one
           {"CYLINDER\n_2P\n3,4\n3,4\n7,4,1\n3\n", 12 * pi},
           {"CYLINDER\n_3P\n3,4\n7,4\n5,4\n5,6\n3\n", 12 * pi},
           {"CYLINDER\n_E\n3,4\n7,4\n5,5\n3\n", 6 * pi},
           {"CYLINDER\n_E\n_C\n5,4\n2\n5,5\n3\n", 6 * pi},
           {"CONE\n5,4\n2\n3\n", 4 * pi},
           {"CONE\n5,4\n2\n_T\n1\n-3\n", 7 * pi},
           {"CONE\n_E\n3,4\n7,4\n5,5\n_T\n2\n3\n", 6 * pi}, // 2 along the longer axis: as its base
           {"SPHERE\n5,4\n2\n", 32 * pi / 3},
           {"SPHERE\n_2P\n3,4\n7,4,3\n", 125 * pi / 6},
           {"TORUS\n5,4\n3\n1\n", 6 * pi * pi},
           {"TORUS\n5,4\n3\n_2\n0,0\n1,0\n", 6 * pi * pi},
           {"TORUS\n5,4\n3\n_D\n2\n", 6 * pi * pi},
           {"TORUS\n5,4\n-2\n2\n3\n", 7.907990}});
    type("LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\nCYLINDER\n_T\n");
    click({400, 711});
    click({89, 400});
    type("2\n3\n");
    EXPECT_EQ(box(), (Box{1, 1, 0, 5, 5, 3}));
}

TEST_F(Solids, PyramidsByCornersEdgesAndSides)
{
    check({{"PYRAMID\n_S\n4\n5,4\n2\n3\n", 16},
           {"PYRAMID\n_E\n1,1\n3,1\n3\n", 4},
           {"PYRAMID\n5,4\n2\n_T\n1\n3\n", 28},
           {"PYRAMID\n_S\n33\n6\n5,4\n_I\n2\n3\n", 10.392305}});
    type("PYRAMID\n5,4\n\n_A\n5,4,-6\n"); // its corners lie where those of the last one did
    EXPECT_EQ(box(), (Box{3, 2.2679, -6, 7, 5.7321, 0}));
}

TEST_F(Solids, TypedBasesTurnTowardsThePointerOnlyIfItIsMovedForThem)
{
    for (const int boxesAtPointer : {3, 0}) {
        move({500, boxesAtPointer ? 250 : 790}); // beside what is drawn, on its left or right
        set(L"DYNMODE", boxesAtPointer);
        type("PYRAMID\n_S\n4\n5,4\n");
        wait(100); // it is shown meanwhile
        type("2\n3\n");
        EXPECT_EQ(box(), (Box{3, 2, 0, 7, 6, 3}));
        type("BOX\n1,1\n_L\n");
        wait(100);
        type("6\n2\n3\n");
        EXPECT_EQ(box(), (Box{1, 1, 0, 7, 3, 3}));
    }
    type("PYRAMID\n5,4\n");
    move({500, 300});
    type("2\n3\n");
    EXPECT_GT(std::abs(box()[3] - 7), 0.1);
}

TEST_F(Solids, AreFollowedByPlacesThatCountFromTheirCentre)
{
    for (const char* const tube : {"1\n", "_D\n2\n"}) {
        type("TORUS\n5,4\n");
        move({900, 300});
        type(std::string("3\n") + tube + "SPHERE\n@5,0\n1\n");
        EXPECT_EQ(box(), (Box{9, 3, -1, 11, 5, 1})) << tube;
    }
}

TEST_F(Solids, LeanTowardsTheEndOfTheirAxis)
{
    type("CYLINDER\n5,4\n2\n_A\n8,4,4\n");
    zr::MassProperties properties;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getMassProp(properties); });
    EXPECT_NEAR(properties.volume, 20 * M_PI, 1e-6);
    EXPECT_NEAR(properties.centroid.distanceTo({6.5, 4, 2}), 0, 1e-6);
    // On a tilted circle; an ellipse keeps its longer axis level.
    type("ERASE\nALL\n\nCYLINDER\n_3P\n0,0,0\n0,4,0\n2,2,2\n3\n");
    EXPECT_EQ(volumes().size(), 1U);
    type("ERASE\nALL\n\nCYLINDER\n_E\n3,4\n7,4\n5,5\n_A\n5,9\n");
    EXPECT_EQ(box(), (Box{3, 4, -1, 7, 9, 1}));
    // A size alone lies across the first axis, wherever the mouse rests.
    type("ERASE\nALL\n\n:move 900 150\nCYLINDER\n_E\n3,4\n7,4\n1\n2\n");
    EXPECT_EQ(box(), (Box{3, 3, 0, 7, 5, 2}));
}

// Double clicks leave such lines unseen in many drawings. They had ended the program.
TEST_F(Solids, LeaveOutLinesWithoutALength)
{
    type("LINE 1,1 1,1 \nPLINE 1,1 1,1 \nCIRCLE 50,50 5\nREGION ALL \nEXTRUDE ALL \n2\n");
    EXPECT_EQ(volumes().size(), 1U) << said();
    type("PLINE 1,1 1,1 \nOFFSET 1 L 5,5 \n");
    EXPECT_EQ(prompt(), "Command: ");
}

// Closed outlines had become surfaces, and pipes hadn't been made at all.
TEST_F(Solids, TakeOutlinesAndPathsWithACornerThatWasClickedTwice)
{
    check({{"PLINE 0,0 10,0 10,0 10,10 0,10 C EXTRUDE L \n5\n", 500},
           {"3DPOLY 0,0 10,0 10,0 10,10 0,10 C EXTRUDE L \n5\n", 500},
           {"PLINE 0,0 10,0 10,0 A 10,10 L 10,10 0,10 C EXTRUDE L \n2\n", 200 + 25 * std::numbers::pi},
           {"3DPOLY 0,0,0 0,0,50 0,0,50 0,0,90 \nCIRCLE 0,0 2\nSWEEP L \n0,0,25\n", 360 * std::numbers::pi}});
}

TEST_F(Solids, WallsAlongPathsAndObjects)
{
    set(L"PSOLHEIGHT", 2);
    set(L"PSOLWIDTH", 1);
    check({{"POLYSOLID\n1,1\n6,1\n6,5\n\n", 18},
           {"POLYSOLID\n1,1\n6,1\n6,5\n1,5\n_C\n", 36},
           {"POLYSOLID\n1,1\n6,1\n6,5\n1,5\n1,1\n\n", 36},
           {"POLYSOLID\n1,1\n6,1\n1,1\n\n", 10},
           {"PLINE\n1,1\n6,1\n6,5\n1,5\n1,1\n\nPOLYSOLID\nO\nL\n", 36},
           {"POLYSOLID\n1,1\n6,1\n6,5\n3,0\n_U\n\n", 10}, // it can't cross itself
           {"POLYSOLID\n1,1\n9,1\n9,3\n7,3\n7,5\n5,5\n5,0\n\n", 32},
           {"POLYSOLID\n1,1\n5,1\n_A\n5,5\n\n", 8 + 4 * M_PI},
           {"CIRCLE\n5,4\n2\nPOLYSOLID\n\n9,8\n7,4\n", 8 * M_PI},
           {"PLINE\n1,1\n_W\n0.5\n0.5\n6,1\n\nPOLYSOLID\n_O\n3,1.25\n", 5}});
    ZrDbPolyline wide(3);
    wide.addVertexAt(0, {1, 1}, 0, 0.5, 0.5);
    wide.addVertexAt(1, {6, 1}, 0, 0.5, 0.5);
    ZrDb3dSolid* wall = nullptr;
    EXPECT_EQ(zredImpMakePolysolidFromPolyline(&wide, wall), Zorv::eBadArgument) << "how high?";
    wide.setThickness(-2);
    ASSERT_EQ(zredImpMakePolysolidFromPolyline(&wide, wall), Zorv::eOk);
    zr::MassProperties properties;
    wall->getMassProp(properties);
    delete wall;
    EXPECT_NEAR(properties.volume, 5, 1e-6);
    EXPECT_NEAR(properties.centroid.z, -1, 1e-6);
    wide.setWidthsAt(0, 0.5, 1);
    EXPECT_EQ(zredImpMakePolysolidFromPolyline(&wide, wall), Zorv::eBadArgument);

    type("POLYSOLID\n_J\n_L\n1,1\n6,1\n\n"); // its left side
    EXPECT_EQ(box(), (Box{1, 0, 0, 6, 1, 2}));
    type("LINE\n1,5\n6,5\n\nPOLYSOLID\n_J\n_R\n_O\n3,5\n");
    EXPECT_EQ(box(), (Box{1, 5, 0, 6, 6, 2}));
    type("HELIX\n-1e17,8\n1e17\n1e11\n0\nPOLYSOLID\n_O\n_L\n"); // where halves of curves are as long as these
    EXPECT_TRUE(hasSaid("nothing that a wall could stand along"));
    type("\x1b"
         "PLINE\n0,0\n0,9\n5,9\n5,5\n0,5\n\nPOLYSOLID\n_O\n_L\n"); // as a 6 is written
    EXPECT_TRUE(hasSaid("would cross itself")) << said();
}

// The wedge under the heel of an insole that was cut off at its top: its wall has a seam there, which stays.
TEST_F(Solids, FlatFacesTurnAboutLinesFarFromTheSeam)
{
    type("SPLINE\n0,0\n30,20\n45,180\n0,260\n-45,180\n-30,60\nC\n\nEXTRUDE\nL\n\n9\nZOOM E\n"
         "(setq sole (entlast))\nPLANESURF\n-99,-99,5\n99,299,5\n(setq cut (entlast))\n"
         "SLICE\n!sole\n\nSurface\n!cut\nBoth\nERASE !cut \nERASE L \nVPOINT 0,0,-1\nZOOM E\n");
    const double before = volumes().front();
    type("SOLIDEDIT\nF\nR\n0,100\n\n2\n-40,250,0\n40,250,0\n0.5\n");
    const double higher = volumes().front();
    type("R\n0,100\n\n2\n-40,250,0\n40,250,0\n-1\nX\nX\n");
    EXPECT_GT(higher, before * 1.1);
    EXPECT_NEAR(higher + volumes().front(), 2 * before, 1);
}

TEST_F(Solids, StandInTheUsersSystem)
{
    type("UCS\n_X\n90\nUCS\n1,0\n2,0\n\nBOX\n1,1\n5,4\n2\n");
    EXPECT_EQ(box(), (Box{2, -2, 1, 6, 0, 4}));
    type("WEDGE\n5,1\n1,4\n2\n"); // the high side stands at the first corner
    zr::MassProperties properties;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getMassProp(properties); });
    EXPECT_NEAR(properties.centroid.x, 1 + 5 - 4 / 3., 1e-6);
}

TEST_F(Solids, FollowThePointerUntilTheyAreRight)
{
    type("-VIEW\n_SWISO\nZOOM\n0,0\n12,9\nBOX\n1,1\n5,4\n");
    move({600, 400});
    const Imvel::Image lower = picture();
    move({600, 200});
    EXPECT_GT(differentPixels(picture(), lower), 2000) << "more than crosshair and rubber line";
    click({600, 200});
    ASSERT_EQ(volumes().size(), 1U);
    EXPECT_NEAR(volumes()[0], 4 * 3 * 3.368, 0.1);
    type("BOX\n1,1\n5,4\n");
    cancel();
    EXPECT_EQ(volumes().size(), 1U);
    type("U\nU\n");
    EXPECT_EQ(volumes(), Volumes{});
}

TEST_F(Solids, TurnWithThePointer)
{
    type("BOX\n1,1\n_L\n1,5\n"); // its length goes up, its width to the left
    type("0,3\n2\n");
    EXPECT_EQ(box(), (Box{0, 1, 0, 1, 5, 2}));
    type("UCS\n1,0\n2,0\n\nLIST\n_L\n\n");
    EXPECT_TRUE(hasSaid("To: X=0.0000  Y=5.0000  Z=2.0000"));
}

TEST_F(Solids, LieLeftOfTheirLengthWhileThePointerRests)
{
    type("ZOOM\nC\n6,4\n20\n");
    const struct {
        Pixel pointer;
        Box box;
    } rows[] = {{{657, 213}, {-1.297, 1, 0, 3.573, 5.9924, 2}},
                {{585, 674}, {1, -1.5599, 0, 5.9935, 3.3052, 2}},
                {{237, 509}, {-3, -2, 0, 1, 1, 2}}, // to the left along a track, and beside it
                {{421, 392}, {-1.9582, 1, 0, 1.6651, 5.4432, 2}}};
    for (const auto& row : rows) {
        type("BOX\n1,1\n_L\n");
        move(row.pointer);
        type("4\n");
        move(row.pointer);
        type("3\n2\n");
        EXPECT_EQ(box(), row.box) << row.pointer.x;
    }
    for (const int ortho : {0, 1}) {
        set(L"ORTHOMODE", ortho);
        move({900, 300});
        type("BOX\n1,1\n_L\n5,1\n");
        move({900, 600});
        type("3\n2\n"); // to the side where the pointer has gone
        EXPECT_EQ(box(), (Box{1, -2, 0, 5, 1, 2})) << ortho;
    }
    set(L"ORTHOMODE", 0);
}

TEST_F(Solids, GrowOutOfAreasAndFaces)
{
    const std::string rectangle = "PLINE\n1,1\n5,1\n5,4\n1,4\n_C\n";
    check({{rectangle + "IMPLIEDFACEX\n3,2\n2\n", 24},
           {rectangle + "CIRCLE\n3,2.5\n1\nIMPLIEDFACEX\n1.5,1.5\n2\n", 24 - 2 * M_PI}, // not its island
           {"CIRCLE\n5,4\n1\nPRESSPULL\n6,4\n2\n\n", 2 * M_PI},                         // picked itself
           {"BOX\n1,1\n5,4\n2\nPRESSPULL\n3,2\n1\n\n", 36},
           {"CIRCLE\n8,7\n1\nBOX\n1,1\n5,4\n2\n-LAYER\nM\nkept\nLO\nkept\n\nPRESSPULL\n8,7\n3,2\n1\n\n"
            "-LAYER\nS\n0\n\n",
            36}, // the circle would become a solid on the locked layer
           {"BOX\n1,1\n5,4\n2\nPRESSPULL\n3,2\n-1\n3,2\n-0.5\n\n", 6},
           {"BOX\n1,1\n5,4\n2\nUCS\n0,0,2\n\nCIRCLE\n3,2.5\n1\nPRESSPULL\n3,2\n-1\n\nUCS\n_W\n", 24 - M_PI},
           {"BOX\n1,1\n5,4\n2\n-LAYER\nM\nhidden\n\nLINE\n3,1,2\n3,4,2\n\n-LAYER\nS\n0\nOFF\nhidden\n\n"
            "PRESSPULL\n2,2\n1\n\n",
            36}}); // what isn't seen divides no face
    type(rectangle + "CIRCLE\n8,4\n1\nPRESSPULL\n_M\n7,4\n1,2\n7,4\n\n2\n"); // each of them once
    EXPECT_EQ(volumes(), (Volumes{std::round(2e6 * M_PI) / 1e6, 24}));
    type("ERASE\nALL\n\nLINE\n1,1\n4,1\n\nPRESSPULL\n2,1\n5\n\n");
    EXPECT_TRUE(hasSaid("An open line becomes a surface"));
    type("LIST\nL\n\n");
    EXPECT_TRUE(hasSaid("To: X=4.0000  Y=1.0000  Z=5.0000"));
    type("PRESSPULL\n9,8\n\n");
    EXPECT_TRUE(hasSaid("no face or curve, nor a closed area"));
}

// Of a whole gate its bars are as wide as a line.
TEST_F(Solids, GrowOutOfTheAreaWhosePointIsTypedInAnyView)
{
    for (const char* const view : {"E", "0,900 30,1100"}) {
        type("LINE\n0,0\n16,0\n16,2500\n0,2500\nC\nZOOM " + std::string(view) +
             "\nPRESSPULL\n8,1000\n16\n\n");
        EXPECT_EQ(volumes(), Volumes{16 * 16 * 2500}) << view;
        type("ERASE\nALL\n\n");
    }
}

// A part far behind the outline had cut a notch into it.
TEST_F(Solids, GrowOutOfWhatIsDrawnInTheirPlaneAlone)
{
    const std::string rectangle = "PLINE\n1,1\n5,1\n5,4\n1,4\n_C\n";
    type("BOX\n3,0,-9\n9,9,-7\n" + rectangle + "PRESSPULL\n2,2\n2\n\n");
    EXPECT_EQ(volumes(), (Volumes{108, 24}));
    type("ERASE\nALL\n\n" + rectangle + "MOVE\nALL\n\n0,0,5\n\nPRESSPULL\n2,2\n2\n\n"); // seen from above
    EXPECT_EQ(box(), (Box{1, 1, 5, 5, 4, 7}));
}

TEST_F(Solids, AreMadeInTurnedSystemsAtSurveyedPlaces)
{
    const std::string site = "UCS World\nUCS 4512345.678,5398765.432 \nUCS Z 27\nPLAN\n\n";
    check(
        {{site + "BOX 0,0 4,3 2\n", 24},
         {site + "CYLINDER 9,9 1 2\n", 2 * M_PI},
         {site + "PLINE 10,10 20,10 20,30 10,30 C ZOOM E REVOLVE L \n5,0 5,10 \n", 20 * (225 - 25) * M_PI}});
}

TEST_F(Solids, TakeHeightsSeenFromAboveOnlyAlongAxes)
{
    const std::string line = "LINE 5,0,4 5,9,2 \n";
    check({{line + "PLINE 10,1 20,1 20,3 10,3 C\nREVOLVE L \nEND 5,0 END 5,9 \n", 2 * (225 - 25) * M_PI},
           {line + "BOX 0,0 END 5,9 2\n", 90},
           {line + "CYLINDER 3P 0,0 END 5,0 0,5 2\n", 25 * M_PI},
           {"LINE 0,0 5,0 \nUCS X 90\nPLINE 1,2 4,2 4,3 1,3 C\nUCS W\nREVOLVE L \nEND 0,0 END 5,0 \n",
            15 * M_PI}, // an upright profile has no other place for its axis
           {"LINE 0,0 3,0,4 \nCYLINDER END 0,0 1 A END 3,0\n", 5 * M_PI},        // along what slopes
           {"LINE 0,0 3,0,4 \nCYLINDER 9,9 1 2P END 0,0 END 3,0\n", 5 * M_PI}}); // or as long
}

TEST_F(Solids, StandOnTheFacesOfOthers)
{
    type("BOX\n0,0\n8,8\n4\n-VIEW\n_SWISO\nZOOM\n_E\nCYLINDER\n");
    move({450, 500}); // over the side that looks along -X
    click({450, 500});
    type("1\n2\n");
    const Box cylinder = box();
    EXPECT_NEAR(cylinder[0], -2, 1e-4);
    EXPECT_NEAR(cylinder[3], 0, 1e-4);
    EXPECT_NEAR(cylinder[5] - cylinder[2], 2, 1e-4);
    type("ERASE\n_L\n\nCIRCLE\n"); // a hole through it
    click({450, 580});
    type("1\nPRESSPULL\n");
    click({450, 580});
    type("-8\n\nERASE\n_P\n\n");
    EXPECT_NEAR(volumes()[0], 256 - 8 * M_PI, 1e-4);
    type("U\nU\nPRESSPULL\n");
    click({250, 450});
    type("1\n\n");
    EXPECT_EQ(box(), (Box{-1, 0, 0, 8, 8, 4}));
    type("ERASE\nALL\n\nUCS\n_W\nBOX\n0,0\n8,8\n4\nPRESSPULL\n_M\n"); // both sides at once, with the corner
                                                                      // between them
    click({250, 450});
    click({550, 450});
    type("\n1\n");
    EXPECT_EQ(box(), (Box{-1, 0, 0, 8, 8, 5}));
    EXPECT_NEAR(volumes()[0], 9 * 8 * 5, 1e-6);
}

// What would be pulled next is known once the pointer goes on: until then nothing is outlined.
TEST_F(Solids, AreNotOutlinedWhereTheLastPullWas)
{
    type("BOX\n0,0\n8,8\n4\n-VIEW\n_SWISO\nZOOM\n_E\nPRESSPULL\n");
    click({250, 450});
    type("1\n");
    const Imvel::Image still = picture();
    type("\n");
    EXPECT_LT(differentPixels(picture(), still), 600) << "more than crosshair and icon";
}

TEST_F(Solids, LetUsersDrawOnSidesThatLean)
{
    for (const char* const made :
         {"EXTRUDE\nL\n\nT\n45\n1\n", "PLINE\n1,1,1\n7,1,1\n7,3,1\n1,3,1\n_C\nLOFT\nALL\n\n\n"}) {
        type("PLINE\n0,0\n8,0\n8,4\n0,4\n_C\n-VIEW\n_SWISO\nZOOM\n_E\n");
        type(std::string(made) + "UCS\n_F\n4,0.5,0.5\n\n");
        EXPECT_TRUE(csps->zAxis().isEqualTo({0, -M_SQRT1_2, M_SQRT1_2})) << made;
        type("UCS\n_W\nERASE\nALL\n\n");
    }
}

// Inside a viewport of a sheet, too, one works in the model.
TEST_F(Solids, ArePulledAndEditedThroughViewports)
{
    type("BOX\n0,0\n8,8\n4\nSPHERE\n20,20\n1\n-LAYOUT\n_Set\nLayout1\nMSPACE\nPRESSPULL\n4,4\n1\n\n");
    EXPECT_EQ(volumes()[0], 320);
    type("SOLIDEDIT\nF\nE\n4,4\n\n1\n\n\n\n");
    EXPECT_EQ(volumes()[0], 384);
}

TEST_F(Solids, ArePushedWhereLinesDivideTheirFaces)
{
    type("BOX\n1,1\n8,8\n3\n-VIEW\n_SWISO\nCIRCLE\n4,4,3\n1\nZOOM\n_E\nPRESSPULL\n");
    click({600, 310}); // into the circle
    type("-1\n\n");
    EXPECT_NEAR(volumes()[0], 147 - M_PI, 1e-4);
    EXPECT_FALSE(hasSaid("a solid of its own"));
    type("U\nPRESSPULL\n");
    const ZrGePoint3d seen = GetCurVP()->cvwtd({5, 4, 3});
    const ZrPoint<int> rim = GetCurVP()->displayToPixel({seen.x, seen.y});
    click({rim.x, pictureHeight() - 1 - rim.y});
    type("-1\n\n");
    EXPECT_TRUE(hasSaid("a solid of its own"));
    type("U\nPRESSPULL\n");
    host().driver().hold(zr::Key::Control);
    click({600, 310}); // the whole face
    host().driver().release(zr::Key::Control);
    type("1\n\n");
    EXPECT_NEAR(volumes()[0], 147 + 49, 1e-4);
    type("U\nERASE\n4,3,3\n\nLINE\n1,4,3\n8,4,3\n\nPRESSPULL\n");
    click({600, 480}); // before the line
    type("1\n\n");
    EXPECT_NEAR(volumes()[0], 147 + 21, 1e-4);
}

// Lines far from the place aren't looked at; those that enclose it are, with what lies between them.
TEST_F(Solids, ArePushedAmongHundredsOfOutlines)
{
    type("BOX 0,0 100,100 5\nCIRCLE 2.5,2.5,5 1\n-ARRAY L \nR\n20\n20\n5\n5\n"
         "LINE 10,10,5 35,10,5 35,35,5 10,35,5 C\nPRESSPULL 20,20,5 1\n\n");
    const double plate = 5e4, hole = M_PI;
    EXPECT_NEAR(volumes()[0], plate + 625 - 25 * hole, 1e-3);
    type("U\nPRESSPULL M 2.5,2.5,5 52.5,52.5,5 22.5,22.5,5 52.5,52.5,5 \n-2\n");
    EXPECT_NEAR(volumes()[0], plate - 2 * 3 * hole, 1e-3);
}

TEST_F(Solids, AreAsLargeAsTheBoxAtThePointerTells)
{
    set(L"DYNMODE", 1);
    for (const std::string question :
         {"BOX\n5,4\n_L\n", "BOX\n_C\n5,4\n_L\n", "BOX\n5,4\n_L\n2\n", "BOX\n_C\n5,4\n_L\n2\n"}) {
        const std::string rest = question.ends_with("2\n") ? "1\n" : "2\n1\n";
        type(question);
        move({900, 600});
        const std::string shown = zr::toUtf8(CZrPointerInput::current()->fields()[0].value);
        click({900, 600});
        type(rest);
        type(question);
        move({900, 600});
        type(shown + "\n" + rest);
        ASSERT_EQ(volumes().size(), 2U) << question;
        EXPECT_NEAR(volumes()[0], volumes()[1], 1e-3) << question;
        type("ERASE\nALL\n\n");
    }
    set(L"DYNMODE", 0);
    for (const int side : {100, 700}) { // a typed minus leads to the right of the length beside both
        type("BOX\n1,4\n_L\n4\n");
        move({300, side});
        type("-2\n1\n");
        EXPECT_EQ(box(), (Box{1, 2, 0, 5, 4, 1})) << side;
    }
}

TEST_F(Solids, TakeSizesTypedBesideThem)
{
    set(L"DYNMODE", 3);
    type("BOX\n1,1\n");
    move({450, 440});
    type("6\t2\n3\n");
    EXPECT_EQ(box(), (Box{1, 1, 0, 7, 3, 3}));
    type("BOX\n_C\n9,4\n");
    move({900, 500}); // to the right and below
    type("2\t4\n1\n");
    EXPECT_EQ(box(), (Box{8, 2, -0.5, 10, 6, 0.5}));
    type("BOX\n5,4\n");
    move({900, 300});
    type("-2\t3\n1\n"); // against the axis, and towards the pointer
    EXPECT_EQ(box(), (Box{3, 4, 0, 5, 7, 1}));
    type("BOX\n5,4\n");
    move({200, 500});
    type("-2\t-3\n1\n"); // where the pointer is already
    EXPECT_EQ(box(), (Box{3, 1, 0, 5, 4, 1}));
    type("-VIEW\n_SWISO\nZOOM\n0,0\n12,9\nCYLINDER\n5,4\n2\n");
    move({600, 790});
    type("1.5\n"); // up, though the pointer is below
    EXPECT_EQ(box(), (Box{3, 2, 0, 7, 6, 1.5}));
    type("CYLINDER\n5,4\n2\n-1.5\n");
    EXPECT_EQ(box(), (Box{3, 2, -1.5, 7, 6, 0}));
    type("PLAN\n\nBOX\n1,1\n_L\n");
    move({900, 300});
    type("10\t90\n2\n1\n"); // a length and its direction
    EXPECT_EQ(box()[4], 11);
    type("CYLINDER\n5,4\n");
    move({900, 300});
    type("3\t4\n1\n"); // there is nothing else to be typed
    EXPECT_EQ(box(), (Box{1, 0, 0, 9, 8, 1}));
    set(L"DYNMODE", 0);
}

// Behind a notch, and open below a rib.
TEST_F(Solids, GetWallsWhereLittleRoomIsLeft)
{
    const std::string unite = "(command \"_UNION\" a (entlast) \"\")\n",
                      subtract = "(command \"_SUBTRACT\" a \"\" (entlast) \"\")\n";
    type("ZOOM W 0,0 100,80\n");
    check({{"BOX 0,0 60,20 30\n(setq a (entlast))\nBOX 29,0,11 56,9,30\n" + subtract +
                "SOLIDEDIT B S !a  2\nX\nX\n",
            36000 - 27 * 9 * 19 - (56 * 16 * 26 - 31 * 9 * 19)},
           {"BOX 0,0 60,60 40\n(setq a (entlast))\nBOX 47,12,40 55,48,44\n" + unite +
                "SOLIDEDIT B S !a 7,6,40  3\nX\nX\n",
            144000 + 1152 - 54 * 54 * 37 - 2 * 30}});
}

TEST_F(Solids, StayInTheDrawing)
{
    type("KRNOUTVER\n69\n70\n"); // there is one form in which they are written
    EXPECT_EQ(variable<int>(L"KRNOUTVER"), 70);
    type("KRNOUTVER\n0\n");
    const TemporaryFolder folder;
    const std::string file = (folder / "solids.dwg").string();
    type("BOX\n1,1\n5,4\n2\nSAVEAS\n\n" + file + "\n");
    close();
    type("OPEN\n" + file + "\n");
    EXPECT_EQ(volumes(), Volumes{24});
}
