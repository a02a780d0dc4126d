#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "application/current_drawing.h"
#include "geometry/curves3d.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/solids.h"
#include "support/temporary_folder.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double pi = std::numbers::pi;
constexpr double corner = 1 - pi / 4; // what a rounding of radius 1 takes away, for each unit of length

// A box of 10 each way, seen from before, the left and above.
class SolidParts : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("BOX 0,0 10,10 10\nVPOINT -1,-1.5,1\nZOOM E\n");
    }
    double volume() const { return volumesOf(database()).front(); }
};
} // namespace

// No face lies under a click that is beside the outline by a hair.
TEST_F(SolidParts, SolidsAreTakenByTheirOutline)
{
    type("PLAN\n\nSOLIDEDIT\nB\nC\n12,5\n");
    EXPECT_TRUE(hasSaid("No solid lies there"));
    type("10.01,5\n");
    EXPECT_TRUE(hasSaid("The solid is sound"));
}

// The hole in it lies behind its front side.
TEST_F(SolidParts, SmallPartsAreMetAtNationalCoordinates)
{
    type("ERASE ALL\n\nUCS O 500000,5400000,0\nBOX 0,0 0.14,0.14 0.02\nVPOINT -0.13,-1,1.3\nZOOM E\n"
         "(setq a (entlast))\nCYLINDER 0.07,0.07 0.01 0.02\nSUBTRACT !a\n\nL\n\nPRESSPULL 0.07,0,0.01 "
         "0.005\n\n");
    type("LUPREC 8\nMASSPROP !a\n\nN\n");
    EXPECT_TRUE(hasSaid("0.0003997")) << said();
}

TEST_F(SolidParts, EdgesAreRounded)
{
    type("FILLETEDGE\nR 2\n10,0,5\n0,0,5\n\n");
    EXPECT_EQ(prompt(), "Enter to accept, or [Radius]: ");
    EXPECT_NEAR(volume(), 1000 - 2 * 10 * (4 - pi), 1e-3); // it is there already
    type("R E\n3 - 2\n\n");
    EXPECT_NEAR(volume(), 1000 - 2 * 10 * (1 - pi / 4), 1e-3);
    type("U\n");
    EXPECT_NEAR(volume(), 1000, 1e-3);

    type("FILLETEDGE\n0,0,5\n\n");
    cancel(); // gives it up
    EXPECT_NEAR(volume(), 1000, 1e-3);
    type("FILLETEDGE\nR 50\n0,0,5\n\n");
    EXPECT_TRUE(hasSaid("can't be filleted"));
    EXPECT_NEAR(volume(), 1000, 1e-3);
    type("2\n\n"); // the edges stay chosen
    EXPECT_NEAR(volume(), 1000 - 10 * (4 - pi), 1e-3);
    type("U\nCHAMFEREDGE\nD 50 50\n0,0,5\n\n1\n2\n\n");
    EXPECT_NEAR(volume(), 1000 - 10, 1e-3);

    type("U\nCHAMFEREDGE\nD 50 50\n0,0,5\n\n\n\n"); // who gives up sees it
    EXPECT_TRUE(hasSaid("The edges stay"));
    type("FILLETEDGE\nR 1\n\nCHAMFEREDGE\nD 3 4\n\n"); // sizes alone are for the next time
    EXPECT_EQ(getSysVarReal(L"FILLETRAD3D"), 1);
    EXPECT_EQ(getSysVarReal(L"CHAMFERB"), 4);
}

// Such as a buoy. Its seam, which ends in the tip, was taken for an edge.
TEST_F(SolidParts, TheFootOfAPointedLoftIsRounded)
{
    type("ERASE ALL\n\nCIRCLE 0,0 34\nCIRCLE 0,0,50 36\nCIRCLE 0,0,100 16\nPOINT 0,0,120\nLOFT MO SO "
         "ALL\n\n\n");
    const double whole = volume();
    type("VPOINT 0,0,-1\nZOOM E\nFILLETEDGE R 3 0,34\n\n\n");
    EXPECT_NEAR(volume(), whole - 217, 5) << said();
}

// Leaves and blades of one closed spline: their sharp edge was the seam of a single face, which nobody can
// pick.
TEST_F(SolidParts, SharpEdgesOfClosedSplinesAreRounded)
{
    type("ERASE ALL\n\nSPLINE 0,0 3,20 12,25 20,15 12,4 0,0 \nEXTRUDE MO SO L\n\n10\nZOOM E\n");
    const double sharp = volume();
    type("FILLETEDGE\nR 1\n0,0,5\n\n\n");
    EXPECT_TRUE(hasSaid("Edges: 1")) << said();
    EXPECT_LT(volume(), sharp - 1);
    EXPECT_GT(volume(), 0.99 * sharp);
}

// From above each edge of the bottom lies below one of the lid. The heights are rounded.
TEST_F(SolidParts, TypedPointsNameTheEdgeOnWhichTheyLie)
{
    type("PLAN\n\nFILLETEDGE\nR 1\n0,5,-0.0004\n5,10,9.9996\n\n\n");
    EXPECT_NEAR(volume(), 1000 - 20 * (1 - pi / 4), 1e-3);
    type("SLICE L\n\nXY\n0,0,5\n0,0,9\n");
    EXPECT_NEAR(volume(), 500 - 10 * (1 - pi / 4), 1e-3);
}

TEST_F(SolidParts, EdgesThatTheViewHasCutAwayArentTaken)
{
    type("PLAN\n\nDVIEW ALL \nPO 5,5,0 5,5,50\nCL F 5\n\nFILLETEDGE\nR 1\n0,5\n\n\n");
    EXPECT_NEAR(volume(), 1000 - 10 * (1 - pi / 4), 1e-3) << said();
    type("SLICE L\n\nXY\n0,0,5\n0,0,9\n"); // the lid is whole
    EXPECT_NEAR(volume(), 500, 1e-3);
}

// One box stands over the other.
TEST_F(SolidParts, TypedPointsNameTheSolidOnWhichTheyLie)
{
    type("PLAN\n\nBOX 0,0,20 10,10 5\nFILLETEDGE\nR 1\n0,5,0\n\n\n");
    EXPECT_NEAR(volume(), 1000 - 10 * (1 - pi / 4), 1e-3);
    type("U\nSOLIDEDIT\nF\nE\n5,5,0\n\n2\n0\nX\nX\n");
    EXPECT_NEAR(volume(), 1200, 1e-3);
    type("PRESSPULL\n5,5,10\n1\n\nPRESSPULL\n5,5,-2\n1\n\nPRESSPULL\n0,5,5\n1\n\n");
    EXPECT_NEAR(volume(), 14 * 110, 1e-3);
    type("ERASE 5,0,20 \n");
    EXPECT_EQ(volumesOf(database()).size(), 1u);
    EXPECT_NEAR(volume(), 14 * 110, 1e-3);
}

// From an earlier measure, or rounded: the lid had sunk in place of the floor.
TEST_F(SolidParts, PlacesTypedNearAFaceNameIt)
{
    type("PLAN\n\nSOLIDEDIT F M 5,5,0.01\n\n0,0,0 0,0,-1\nX\nX\n");
    EXPECT_NEAR(volume(), 1100, 1e-3);
    type("SOLIDEDIT F M 5,5,5\n\n0,0,0 0,0,-1\nX\nX\n"); // what is seen there
    EXPECT_NEAR(volume(), 1000, 1e-3);
    type("MOVE SU 5,5,-1\n\n0,0,0 0,0,-1\n");
    EXPECT_NEAR(volume(), 1100, 1e-3);
    type("MOVE SU 5,0,-2\n\n0,0,0 0,0,-1\n"); // an edge
    EXPECT_NEAR(volume(), 1150, 1e-3);
    type("ERASE ALL\n\nBOX 0,0,-0.5 100,60,-0.15\nPLINE 20,20 30,20 30,28 20,28 C\nZOOM E\nPRESSPULL 25,24,0 "
         "2.5 \n");
    EXPECT_EQ(volumesOf(database()).size(), 2U) << "the outline lies there, the slab only near";
}

// LIST tells 4 digits. Of the sheet's sides the nearer one counts, not the first in the picture.
TEST_F(SolidParts, PlacesTypedAsTheyAreShownNameTheNearestFace)
{
    type("ERASE ALL\n\nBOX 0,0,0 10,2,10\nBOX 0,5.00004,0 10,5.00008,6\nVPOINT 0,-1,0.3\nZOOM E\n"
         "SOLIDEDIT F M 5,5,3\n\n0,0,0 0,-1,0\nX\nX\n");
    EXPECT_NEAR(volumesOf(database()).back(), 60, 0.01);
    type("PRESSPULL 5,5.0001,3 1 \n");
    EXPECT_NEAR(volumesOf(database()).back(), 120, 0.01);
    type("VSCURRENT Hidden\nERASE 5,4,3 \n");
    ASSERT_EQ(volumesOf(database()).size(), 1u);
    EXPECT_NEAR(volume(), 200, 0.01);
}

// In slanted views they had meant the side that is seen before the place.
TEST_F(SolidParts, TwoNumbersMeanWhatLiesStraightAboveThem)
{
    const std::string box = "BOX 0,0 8,4 2\n", bored = box + "CYLINDER 3,2 1 2\nSUBTRACT 0,0 \nL \n";
    const struct {
        std::string drawn, edit;
        double added;
    } cases[] = {{box, "PRESSPULL 3,2 .5\n\n", 16},
                 {box, "SOLIDEDIT F E 3,2  .5 0\nX\nX\n", 16},
                 {bored, "PRESSPULL 3,2 .5\n\n", pi / 2}};
    for (const char* const view : {"PLAN W\n", "VPOINT -1,-1,1\n"})
        for (const auto& [drawn, edit, added] : cases) {
            type("ERASE ALL \n" + drawn + view + "VSCURRENT H\nZOOM E\n");
            const double before = volume();
            type(edit);
            const std::vector<double> volumes = volumesOf(database());
            EXPECT_NEAR(std::accumulate(volumes.begin(), volumes.end(), 0.) - before, added, 1e-3)
                << drawn << view << edit;
        }
    type("VSCURRENT 2\n");
}

TEST_F(SolidParts, CancelledCommandsSayNothingElse)
{
    for (const char* const typed : {"FILLETEDGE\n", "CHAMFEREDGE\n", "FILLETEDGE\n0,0,5\n", "MASSPROP\n",
                                    "THICKEN\n", "SOLIDEDIT\nB\nShell\n0,5,5\n"}) {
        type(typed);
        said();
        cancel();
        const std::string heard = said();
        EXPECT_EQ(std::ranges::count(heard, '\n'), 2) << heard; // the question that was open, and "*Cancel*"
        EXPECT_EQ(prompt(), "Command: ");
    }
}

TEST_F(SolidParts, FilletAndChamferTakeSolids)
{
    type("FILLET\n0,0,5\n0\n2\n\n"); // there was no radius yet: 0 is asked again
    EXPECT_NEAR(volume(), 1000 - 10 * (4 - pi), 1e-3);
    EXPECT_EQ(variable<double>(L"FILLETRAD"), 2);
    type("U\nCHAMFER\n0,0,5\n1\n2\n\nNext\n\n");
    EXPECT_NEAR(volume(), 1000 - 10, 1e-3);
}

TEST_F(SolidParts, SurfacesHaveTheirEdgesRoundedToo)
{
    type("CONVTOSURFACE ALL\n\nFILLETEDGE\nR 2\n0,0,5\n\n");
    cancel();
    type("FILLET\n0,0,5\n2\n\nCONVTOSOLID ALL\n\n");
    EXPECT_NEAR(volume(), 1000 - 10 * (4 - pi), 1e-3);
}

TEST_F(SolidParts, AreImprintedWithAreas)
{
    type("CIRCLE 5,5,10 2\nREGION L\n\nIMPRINT\n0,0,5\n5,3,10\nY\n\n");
    EXPECT_EQ(faceCountsOf(database()), std::vector<std::size_t>{7});
    type("BOX 30,0,0 40,10 10\nZOOM E\nUNION 0,0,5 40,0,5 \nCIRCLE 5,5,10 1\nIMPRINT 0,0,5 5,4,10 Y \n");
    EXPECT_EQ(faceCountsOf(database()), std::vector<std::size_t>{14}); // also of the part that lies apart
}

// The rest of the face stays where it is, and so does the field where it can't go alone.
TEST_F(SolidParts, MarkedFieldsRiseAloneInFlatAndRoundFaces)
{
    const char *flat = "BOX 0,0 40,40 20\nBOX 15,10,10 25,30,30\n",
               *round = "CYLINDER 0,0 20 40\nBOX 0,-10,15 30,10,25\n";
    const double plate = 32000, column = 16000 * pi, sixth = 10 * pi / 6; // of a turn, 10 high
    const struct {
        const char *solid, *edit;
        double volume;
    } cases[] = {{flat, "SOLIDEDIT F O 20,20,20  2\nX\nX\n", plate + 400},
                 {flat, "SOLIDEDIT F O 20,20,20  -2\nX\nX\n", plate - 400},
                 {flat, "SOLIDEDIT F M 20,20,20  0,0,0 1,0,2\nX\nX\n", plate + 400},
                 {flat, "SOLIDEDIT F R 20,20,20  0,20,20 0,21,20 5\nX\nX\n", plate},
                 {round, "SOLIDEDIT F O 20,0,20  2\nX\nX\n", column + sixth * (22 * 22 - 400)},
                 {round, "SOLIDEDIT F E 20,0,20  2 0\nX\nX\n", column + sixth * (22 * 22 - 400)},
                 {round, "PRESSPULL 20,0,20 -2\n\n", column - sixth * (400 - 18 * 18)}};
    for (const auto& [solid, edit, expected] : cases) {
        type("ERASE ALL \n" + std::string(solid) +
             "(setq tool (entlast))\n(command \"_IMPRINT\" (ssname (ssget \"_X\") 0) tool \"_Y\" \"\")\n"
             "VPOINT 1,-0.2,0.6\nZOOM E\n");
        type(edit);
        EXPECT_NEAR(volume(), expected, 1e-3) << solid << edit;
    }
}

TEST_F(SolidParts, BoresArePulledNarrower)
{
    type("CYLINDER 5,5 2 10\nSUBTRACT 0,0,5\n\nL\n\nPRESSPULL\n15.91421,20.66421\n1\n\n");
    EXPECT_NEAR(volume(), 1000 - 10 * pi, 1e-3);
}

// A bore with a chamfer of 1, and a blind hole 3 deep beside it. Aside a flat face stays in its plane.
TEST_F(SolidParts, FacesUseUpChamfersAndHoles)
{
    type("CYLINDER 4,5 2 10\nCYLINDER 8,8,10 1 -3\nSUBTRACT 0,0,5\n\n6,5,10\n9,8,10\n\n");
    type("CHAMFEREDGE\nD 1 1\n6,5,10\n\n\n");
    const double section = 100 - 4 * pi;
    const auto chamfer = [](double width) { return pi * width * width * (2 + width / 3); };
    struct Case {
        const char* way;
        double volume;
    };
    const Case cases[] = {{"-0.5", 9.5 * section - 2.5 * pi - chamfer(0.5)},
                          {"-1", 9 * section - 2 * pi},
                          {"-2", 8 * section - pi},
                          {"-4", 6 * section},
                          {"0.5", 10.5 * section - 3.5 * pi - chamfer(1.5)}};
    for (const auto& [way, expected] : cases)
        for (const auto& [edit, end] : {std::pair("PRESSPULL\n1,1,10\n", "\n"),
                                        {"SOLIDEDIT\nF\nMove\n1,1,10\n\n0,0,0\n0.3,0,", "X\nX\n"}}) {
            type(std::string(edit) + way + "\n" + end);
            EXPECT_NEAR(volume(), expected, 1e-3) << edit << way;
            type("U\n");
        }
}

// The border of a plate with a field in it becomes that of a tray.
TEST_F(SolidParts, FieldsStayWhereTheBorderRoundThemIsPulledPastThem)
{
    for (const char* const edit :
         {"PRESSPULL\n1,1,10\n3\n\n", "SOLIDEDIT\nF\nMove\n1,1,10\n\n0,0,0\n0,0,3\nX\nX\n",
          "SOLIDEDIT\nF\nOffset\n1,1,10\n\n3\nX\nX\n"}) {
        type("ERASE ALL\n\nBOX 0,0 10,10 10\nBOX 3,3,10 7,7,11\nUNION ALL\n\n");
        type(edit);
        EXPECT_NEAR(volume(), 10 * 10 * 13 - 4 * 4 * 2, 1e-6) << edit;
    }
}

TEST_F(SolidParts, FacesLeaveTheTopBeyondAGrooveWhereItIs)
{
    type("CYLINDER 0,5,10 1.5 A 10,5,10\nSUBTRACT 0,0,5\n\nL\n\nFILLETEDGE R 0.4 0,0,5 5,0,10 \n\n");
    const double before = volume();
    type("PRESSPULL 2,1.5,10\n-0.4\n\n");
    EXPECT_NEAR(before - volume(), 0.4 * 3.5 * 10, 0.3) << said();
}

TEST_F(SolidParts, PullsTellWhatStaysBehind)
{
    type("FILLETEDGE\nR 4\n0,0,5\n10,0,5\n\n\nPRESSPULL\n0,7,5\n-1\n\n");
    EXPECT_FALSE(hasSaid("stays as it is"));
    type("PRESSPULL\n1,7,5\n-2\n\n"); // there is no room for both roundings
    EXPECT_TRUE(hasSaid("stays as it is"));
}

TEST_F(SolidParts, LoopsAndChainsAreRoundedTogether)
{
    type("FILLETEDGE\nR 1\n0,0,5\n10,0,5\n\n\n"); // now the upper border has arcs
    type("FILLETEDGE\nChain\n5,0,10\n\n");
    EXPECT_TRUE(hasSaid("Edges: 5"));
    cancel();
    type("FILLETEDGE\nLoop\n0,10,5\nAccept\n\n"); // those above and below go on round the corners
    EXPECT_TRUE(hasSaid("Edges: 12"));
    cancel();
}

// 100 edges round one face: what the kernel asks of that face must not be worked out anew for each.
TEST_F(SolidParts, RimsOfToothedWheelsAreBevelledAndRounded)
{
    type("ERASE ALL \n(setq i 0 p nil)\n"
         "(repeat 100 (setq p (cons (cons 10 (polar '(0 0) (* pi 0.02 i) (if (= (rem i 2) 0) 30 27))) p)"
         " i (1+ i)))\n"
         "(entmake (append '((0 . \"LWPOLYLINE\") (90 . 100) (70 . 1)) p))\nEXTRUDE L  3\nPLAN W\nZOOM E\n");
    const double before = volume(), rim = 100 * std::sqrt(900 + 729 - 2 * 30 * 27 * std::cos(pi / 50));
    const struct {
        const char* blend;
        double gone; // of each unit of length
    } cases[] = {{"CHAMFEREDGE D 0.1 0.1", 0.005}, {"FILLETEDGE R 0.1", 0.01 * corner}};
    for (const auto& [blend, gone] : cases) {
        type(std::string(blend) + " L 28.5<1.8,3 N A\n\n\n");
        EXPECT_NEAR(before - volume(), rim * gone, 0.02 * rim * gone) << blend << said();
        type("U\n");
    }
}

TEST_F(SolidParts, EdgesOfOneFaceAreBevelled)
{
    type("CHAMFEREDGE\nD 1 2\n5,0,10\n0,5,10\n10,10,5\n");
    EXPECT_TRUE(hasSaid("another face"));
    type("\n\n");
    const double corner = 2. / 3; // that both have
    EXPECT_NEAR(volume(), 1000 - 2 * 10 + corner, 1e-3);
    type("U\n");
    EXPECT_NEAR(volume(), 1000, 1e-3);
}

// The lower side has a joint in its middle, as outlines leave it whose lines were drawn in pieces.
TEST_F(SolidParts, SidesWithAJointAreBevelledAsOne)
{
    type("ERASE\nALL\n\nPLINE\n0,0\n5,0\n10,0\n10,10\n0,10\nC\nEXTRUDE\nL\n\n10\nZOOM E\n-VIEW SWISO\n");
    for (const char* const loop : {"Accept\n", "Next\nAccept\n"}) {
        type(std::string("CHAMFEREDGE\nD 1 2\nLoop\n2,0,10\n") + loop + "\n\n");
        EXPECT_NEAR(volume(), 1000 - 2 * (20 - 4. / 3), 1e-3) << loop;
        type("U\n");
    }
}

// Whoever snaps to the end of a straight side means the rim, not the joint below it, which can't be rounded.
TEST_F(SolidParts, RimsAreTakenWhereASideRunsIntoARoundedCorner)
{
    type("ERASE ALL \nPLINE 0,0 40,0 40,30 0,30 C\nFILLET R 5 P L\nEXTRUDE L  10\nZOOM E\n-VIEW SWISO\n");
    const double before = volume(), rim = 100 + 10 * pi - 2 * pi * 2 * (10 - 3 * pi) / (12 - 3 * pi);
    for (const char* const place : {"5,0,10", "35,0,10", "0,25,10"}) {
        type("FILLETEDGE R 2 " + std::string(place) + "  \n");
        EXPECT_NEAR(before - volume(), 4 * corner * rim, 0.01) << place << said();
        type("U\n");
    }
}

// volume() rounds.
double exactVolumeIn(const ZrDbDatabase* drawing)
{
    return measuredSolids(drawing,
                          [](const ZrDb3dSolid& solid) {
                              zr::MassProperties properties;
                              return solid.getMassProp(properties) == Zorv::eOk ? properties.volume : NAN;
                          })
        .front();
}

// A spline in their place would lie off by much of their size. The shaft's cylinders differ in the last
// digits of their direction, as they lie off the origin.
TEST_F(SolidParts, SmallBlendsAreTrueToSize)
{
    const std::string shaft = "UCS O 2345,1234,0\nUCS Z 30\nCYLINDER 0,0,0 0.4 A 0.4,0,0\n"
                              "CYLINDER 0.4,0,0 0.32 A 0.48,0,0\nUNION ALL \n(setq shaft (entlast))\n"
                              "CYLINDER 0,0,0 0.04 A 0.48,0,0\nSUBTRACT !shaft  (entlast) \n",
                      pipes = "CYLINDER 0,0,0 0.02 A 1.5,0,0\nCYLINDER 0.75,0,0 0.012 A 0.75,0.08,0\n"
                              "UNION ALL \n",
                      rim = " 0.48,-0.0144644,0.0372932\n\n\n", seam = " 0.762,0.02,0\n\n\n";
    const double middle = 0.04 + 0.03 * (10 - 3 * pi) / (12 - 3 * pi); // of what the rounding takes
    const struct {
        const std::string &drawn, typed;
        double gone;
    } cases[] = {{shaft, "CHAMFEREDGE D 0.04 0.04" + rim, pi * 4 / 3 * 0.04 * 0.04 * 0.04},
                 {shaft, "FILLETEDGE R 0.03" + rim, 2 * pi * middle * corner * 0.03 * 0.03},
                 {pipes, "FILLETEDGE R 0.002" + seam, -3.46383e-8}}; // a weld, drawn in meters
    for (const auto& [drawn, typed, gone] : cases) {
        type("ERASE ALL \nUCS W\n" + drawn + "ZOOM E\n");
        const double before = exactVolumeIn(database());
        type(typed);
        EXPECT_NEAR(before - exactVolumeIn(database()), gone, 1e-3 * std::abs(gone)) << typed << said();
    }
}

TEST_F(SolidParts, FacesAreEdited)
{
    type("SOLIDEDIT\nFace\nExtrude\n0,5,5\n\n2\n0\n");
    EXPECT_NEAR(volume(), 1200, 1e-3);
    type("Undo\n");
    EXPECT_NEAR(volume(), 1000, 1e-3);
    type("Offset\n0,5,5\n\n-1\n");
    EXPECT_NEAR(volume(), 900, 1e-3);
    type("Taper\n5,0,5\n\n0,0,0\n0,0,1\n10\n");
    EXPECT_NEAR(volume(), 900 - 9 * 10 * 10 * std::tan(pi / 18) / 2, 1e-2);
    type("X\nX\nU\n"); // the whole command
    EXPECT_NEAR(volume(), 1000, 1e-3);
}

TEST_F(SolidParts, FacesAreCopiedFlatOrBent)
{
    const std::pair<const char*, double> cases[] = {{"5,5,10", 100}, {"20,-5,5", 100 * pi}};
    type("CYLINDER 20,0,0 5 10\nZOOM E\n");
    for (const auto& [face, area] : cases) {
        type(std::string("SOLIDEDIT F C ") + face + "  0,0,0 0,0,40 X X\nZOOM E\n");
        said();
        type("AREA O L\n");
        const std::string all = said();
        EXPECT_NEAR(std::stod(all.substr(all.find("= ") + 2)), area, 1e-3) << all;
    }
}

TEST_F(SolidParts, FacesMoveAndTurnUntilTheirNeighboursMeetThem)
{
    struct Case {
        const char* edit;
        double volume;
    };
    const double leaning = 500 * std::tan(pi / 36);
    const Case cases[] = {{"M\n5,0,5\n\n0,0,0\n2,-3,0", 1300},
                          {"M\n5,0,5\n\n0,-3,0\n", 1300}, // Enter: the first point was the way
                          {"R\n5,0,5\n\n0,0,0\n10,0,0\n5", 1000 + leaning},
                          {"R\n5,0,5\n\nX\n0,0,0\nR\n10\n15", 1000 + leaning},
                          {"T\n5,0,5\n\n0,0,0\n0,0,1\n90\n-5", 1000 + leaning}};
    for (const Case& each : cases) {
        type(std::string("SOLIDEDIT\nF\n") + each.edit + "\nX\nX\n");
        EXPECT_NEAR(volume(), each.volume, 1e-3) << each.edit;
        type("U\n");
    }
}

// The outline of an insole: long edges that bend to and fro need more places on the faces than short ones.
TEST_F(SolidParts, FacesMoveAndTurnBetweenWavyWalls)
{
    type("ERASE ALL\n\nPLAN\n\nSPLINE\n0,0\n29,20\n30,75\n46,180\n22,247\n-8,259\n-38,210\n-46,160\n-30,70\n"
         "-27,18\nC\n\nEXTRUDE\nL\n\n5\nZOOM E\n");
    const double before = volume();
    type("SOLIDEDIT\nF\nM\n0,100\n\n0,0,0\n0,0,2\n");
    EXPECT_NEAR(volume(), before * 7 / 5, 1e-2);
    type("R\n0,100\n\n2\n0,0,7\n10,0,7\n1\n"); // rises from the heel on
    const double high = volume();
    type("R\n0,100\n\n2\n0,0,7\n10,0,7\n-2\nX\nX\n");
    EXPECT_GT(high, before * 9 / 5);
    EXPECT_NEAR(high + volume(), 2 * before * 7 / 5, 1e-1);
}

// A face with an edge that isn't one of its own, and the edge of a surface.
TEST_F(SolidParts, ThatCannotFollowStayAndSayIt)
{
    type("PLANESURF 20,0 30,10\n");
    for (const char* const command : {"MOVE SU 5,5,10 0,5,0 \n0,0,0 0,0,2\n", "MOVE SU 25,0 \n0,0,0 0,0,2\n",
                                      "ROTATE SU 25,0 \n0,0 30\n", "SCALE SU 25,0 \n0,0 2\n"}) {
        said();
        type(command);
        EXPECT_TRUE(hasSaid("it stays as it is")) << command;
        EXPECT_NEAR(volume(), 1000, 1e-9);
    }
}

TEST_F(SolidParts, CornersArePickedAndMove)
{
    type("SUBOBJSELECTIONMODE 1\nMOVE SU 0,0,10\n\n0,0\n0,0,6\n");
    EXPECT_NEAR(volume(), 1000 + 50. * 6 / 3, 1e-6) << "the top gets a fold";
    type("MOVE SU 0,0,16\n\n0,0\n0,0,3\n");
    EXPECT_NEAR(volume(), 1000 + 50. * 9 / 3, 1e-6) << "the fold goes along";
    type("MOVE SU 10,10,10\n\n0,0\n0,0,-30\n");
    EXPECT_TRUE(hasSaid("can't follow"));
    type("SUBOBJSELECTIONMODE 0\nFILLETEDGE\nR 2\n10,0,5\n\n\nSUBOBJSELECTIONMODE 1\n"
         "MOVE SU 8,0,10\n\n0,0\n0,0,1\n");
    EXPECT_TRUE(hasSaid("can't follow")) << "a rounding ends there";
}

// Faces go across themselves, edges where they are sent. What can't follow says so.
TEST_F(SolidParts, GoWhereTheyArePutWhenTheyArePickedAlone)
{
    const std::string trapezoid = "ERASE ALL\n\nPLINE 0,0 10,0 10,10 0,5 C\nEXTRUDE L\n\n10\n";
    const auto pipe = [](const char* bore) {
        return std::string("ERASE ALL\n\nCYLINDER 5,5 5 10\nCYLINDER 5,5 ") + bore +
               " 10\nSUBTRACT 0,5\n\nL\n\n";
    };
    const std::string ell = "ERASE ALL\n\nPLINE 0,0 10,0 10,4 6,4 6,10 0,10 C\nEXTRUDE L\n\n10\n";
    const struct {
        std::string drawn, picked, way;
        double volume;
        const char* said = nullptr;
    } cases[] = {{"", "4,0,5", "0,-10,8", 2000},
                 {"", "4,0,5", "0,0,8", 1000},
                 {"", "5,0,10", "0,4,-6", 500},
                 {"", "5,0,10", "2,0,-5", 750},
                 {"", "5,0,10 0,5,10", "0,0,5", 1000 + 250 + 500 / 3.},
                 {trapezoid, "5,0,10", "0,0,6", 750 + 25 * 4 + 50 * 2},
                 {"ERASE ALL\n\nWEDGE 0,0 10,10 10\n", "5,0,0", "0,0,-2", 500 + 2 * 100 / 3.},
                 {ell, "5,0,10", "0,0,-5", 760, "can't be made"},
                 {"CYLINDER 5,5,10 2 3\nUNION ALL\n\n", "5,5,13", "1,0,2", 1000 + 20 * pi},
                 {"CYLINDER 5,5,10 2 3\nUNION ALL\n\n", "5,5,13", "1,0,0", 1000 + 12 * pi, "can't follow"},
                 // The hole would break out.
                 {pipe("4"), "1.464,1.464,5", "2,0,0", 90 * pi, "can't be made"},
                 {pipe("3"), "1.464,1.464,5", "2.5,0,0", 160 * pi, "can't be made"},
                 {pipe("0.5"), "1.464,1.464,5", "5,0,0", 247.5 * pi, "can't be made"}};
    for (const auto& each : cases) {
        type("ERASE ALL\n\nBOX 0,0 10,10 10\n" + each.drawn + "MOVE SU " + each.picked + "\n\n0,0,0\n" +
             each.way + "\n");
        EXPECT_NEAR(volume(), each.volume, 1e-3) << each.drawn << each.picked << " by " << each.way;
        EXPECT_TRUE(!each.said || hasSaid(each.said)) << each.drawn << each.picked << " by " << each.way;
    }
}

TEST_F(SolidParts, SlantedFacesGoAcrossThemselves)
{
    for (const auto& [outline, way, volume] :
         {std::tuple("10,0 30,0 30,10 0,10", "-5,0,0", 3000.), {"10,0 10,10 0,10", "-2,0,0", 720.}})
        for (const auto& [command, end] : {std::pair("MOVE SU", ""), {"SOLIDEDIT F M", "X X\n"}}) {
            type("ERASE ALL\n\nPLINE " + std::string(outline) + " C\nEXTRUDE L\n\n10\n" + command +
                 " 5,5,5\n\n0,0,0\n" + way + "\n" + end);
            EXPECT_NEAR(this->volume(), volume, 1e-3) << outline << command;
        }
}

TEST_F(SolidParts, AreChosenAndLetGoByWords)
{
    type("SOLIDEDIT\nFace\nOffset\nALL\n0,5,5\nALL\nRemove\n5,5,10\nUndo\nADD\n\n1\n");
    EXPECT_TRUE(hasSaid("Choose one first"));
    EXPECT_NEAR(volume(), 12 * 12 * 12, 1e-2);
    type("U\nOffset\n0,5,5\n5,0,5\nR\n0,5,5\n\n1\nX\nX\n");
    EXPECT_NEAR(volume(), 1100, 1e-2);
}

TEST_F(SolidParts, HaveColoursThatStayWithThem)
{
    const TemporaryFolder folder;
    const std::string file = (folder / "red.dwg").string();
    type("SOLIDEDIT\nF\nL\n5,5,10\n\n1\nX\nE\nL\n0,0,5\n\n3\nX\nX\n");
    type("FILLETEDGE\nR 1\n10,0,5\n\n\nCYLINDER 5,5,9 1 5\nSUBTRACT 0,0,5\n\nL\n\nMOVE ALL\n\n0,0 1,1\n");
    type("SAVEAS\n\n" + file + "\n");
    close();
    type("OPEN\n" + file + "\n");
    using Coloured = std::vector<std::pair<double, int>>; // how high the middle lies, and its colour
    const auto coloured = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        Coloured all;
        for (const zr::PartLook& look : solid.partLooks()) {
            if (look.kind == zr::PartLook::Edge) {
                const auto edge = solid.shape()->edgeCurve(look.number);
                all.emplace_back((edge->startPoint().z + edge->endPoint().z) / 2, look.colour.colorIndex());
                continue;
            }
            zr::AreaProperties properties;
            zr::ShapeKernel& kernel = *zr::shapeKernel();
            kernel.areaProperties(kernel.flatFace(solid.shape(), look.number).shape, properties);
            all.emplace_back(properties.centroid.z, look.colour.colorIndex());
        }
        return all;
    });
    EXPECT_EQ(coloured.at(0), (Coloured{{10, 1}, {5, 3}}));
}

// A long bar with a notch, which the kernel gets smaller, and numbers anew. The edge that is picked ends
// there.
TEST_F(SolidParts, EdgesAreKnownAgainInBodiesOfAnySizeAndDirection)
{
    type("ERASE ALL\n\nPLAN\n\nBOX 0,0 2000,40 12\nBOX 900,0 940,20 12\nZOOM E\nSUBTRACT 0,20\n\n900,10\n\n");
    const double whole = 12 * (2000 * 40 - 40 * 20);
    type("FILLETEDGE\nR 3\n500,0\n\n\n");
    EXPECT_NEAR(volume(), whole - 900 * 9 * (1 - pi / 4), 1e-3);
    type("U\nCHAMFEREDGE\nD 3 3\n500,0\n\n\n");
    EXPECT_NEAR(volume(), whole - 900 * 4.5, 1e-3);

    type("U\nSOLIDEDIT\nE\nL\n500,0\n\n1\nX\nX\nMOVE ALL\n\n0,0 5,5\nROTATE ALL\n\n0,0 30\nMIRROR ALL\n\n0,0 "
         "1,0 Y\n");
    const auto lengths = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        return solid.shape()->edgeCurve(solid.partLooks().at(0).number)->length();
    });
    ASSERT_EQ(lengths.size(), 1u);
    EXPECT_NEAR(lengths[0], 900, 1e-6) << "the red one";
}

TEST_F(SolidParts, StayColouredInOtherSolids)
{
    type("BOX\n10,0,0\n14,10,8\nSOLIDEDIT\nF\nL\n12,5,8\n\n1\nX\nX\nUNION\nALL\n\n");
    const auto coloured = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        const zr::PartLooks& looks = solid.partLooks();
        return looks.size() == 1
                   ? zr::shapeKernel()->faceOf(solid.shape(), looks.front().number).shape->box().minPoint()
                   : ZrGePoint3d();
    });
    ASSERT_EQ(coloured.size(), 1u);
    EXPECT_LT(coloured[0].distanceTo({10, 0, 8}), 1e-3);
}

// All that is made of red and blue bodies, or left of them, is as red and blue as they were.
TEST_F(SolidParts, StayColouredInAllThatBecomesOfTheirSolid)
{
    const auto areaIn = [&](short colour) {
        double area = 0;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub)) {
            const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(stub)};
            const auto* const body = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
            for (int face = 0; body && face < std::ssize(body->shape()->tables().faces); ++face) {
                const zr::PartLook* const look = zr::findLook(body->partLooks(), zr::PartLook::Face, face);
                zr::AreaProperties properties;
                zr::shapeKernel()->areaProperties(zr::shapeKernel()->faceOf(body->shape(), face).shape,
                                                  properties);
                if ((look ? look->colour.colorIndex() : body->colorIndex()) == colour)
                    area += properties.area;
            }
        }
        return std::round(area);
    };
    const TemporaryFolder folder;
    const std::string file = (folder / "faces.dwg").string();
    const std::string beside = "BOX 10,0 20,10 10\n", apart = "BOX 30,0 40,10 10\n";
    const struct {
        std::string other, command;
        double red, blue;
    } cases[] = {
        {beside, "UNION ALL \n", 200, 100},
        {beside, "UNION ALL \nCYLINDER 10,5 2 10\nSUBTRACT 0,0,5  L \n", 194, 94},
        {beside, "BOX 0,0,10 4,4 4\nUNION ALL \n", 184, 100}, // its sides lie in those of the red box
        {apart, "UNION ALL \n", 200, 100},
        {apart, "UNION ALL \nSOLIDEDIT B P 0,0,5\nX X\n", 200, 100},
        {beside, "SLICE ALL \nYZ 4,0,0\nB\n", 200, 100},
        {beside, "SLICE ALL \nYZ 4,0,0\n9,5,5\n", 60, 100}, // where it was cut it isn't red
        {beside, "CIRCLE 5,5,10 1\nIMPRINT 0,0,5\n6,5,10\nY\n\nSOLIDEDIT F E 5,5,10\n\n2\n0\nX X\n", 200,
         100},
        {beside, "EXPLODE ALL \n", 200, 100},
        {beside, "CONVTONURBS ALL \n", 200, 100},
        {beside, "CONVTOSURFACE ALL \nSAVEAS\n\n" + file + "\nCLOSE\nOPEN\n" + file + "\n", 200, 100}};
    for (const auto& each : cases) {
        type("ERASE ALL \nBOX 0,0 10,10 10\n" + each.other + "ZOOM E\nSOLIDEDIT F L 5,5,10\n0,5,5\n\n1 L " +
             (each.other == apart ? "35,5,10" : "15,5,10") + "\n\n5 X X\n" + each.command);
        EXPECT_EQ(std::pair(areaIn(1), areaIn(5)), std::pair(each.red, each.blue)) << each.command << said();
    }
}

// The kernel may turn the seams of round faces, and make the solid from its other end.
TEST_F(SolidParts, RoundFacesStayColouredToo)
{
    const std::string spline = "(command \"_SPLINE\" \"10,0\" \"15,5\" \"10,10\" \"_C\" \"\")\n\x1B"
                               "EXTRUDE (entlast)\n\n";
    for (const std::string& drawn : {std::string("CYLINDER 10,5 5 4\n"), std::string("CYLINDER 10,5 5 10\n"),
                                     spline + "10\n", "UCS O 0,0,10\n" + spline + "-10\nUCS W\n"}) {
        type(drawn + "ZOOM E\nSOLIDEDIT F L 15,5,2\n\n1 X X\nUNION ALL \n");
        const auto coloured = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            const zr::PartLooks& looks = solid.partLooks();
            return looks.size() == 1 ? zr::shapeKernel()
                                           ->faceOf(solid.shape(), looks.front().number)
                                           .shape->box()
                                           .maxPoint()
                                           .x
                                     : 0;
        });
        ASSERT_EQ(coloured.size(), 1u) << drawn << said();
        EXPECT_GT(coloured[0], 14) << drawn;
        type("U\nERASE L \n");
    }
}

TEST_F(SolidParts, FacesGoAlongPaths)
{
    type("LINE\n20,0,10\n20,0,13\n\nLINE\n30,0,10\n30,0,6\n\nZOOM\nE\nSOLIDEDIT\nF\nE\n5,5,10\n\nPath\n20,0,"
         "11\n");
    EXPECT_NEAR(volume(), 1300, 1e-3);
    type("U\nE\n5,5,10\n\nPath\n30,0,9\n"); // into the solid
    EXPECT_NEAR(volume(), 600, 1e-3);
    type("X\nX\n");
}

TEST_F(SolidParts, HolesGoAndMove)
{
    type("CYLINDER 5,0,5\n1\nA 5,20,5\nSUBTRACT\n0,0,5\n\nL\n\n");
    EXPECT_NEAR(volume(), 1000 - 10 * pi, 1e-2);
    type("SOLIDEDIT\nF\nMove\n5,1,5\n\n0,0\n2,0\n");
    EXPECT_NEAR(volume(), 1000 - 10 * pi, 1e-2);
    type("Delete\n7,1,5\n\n");
    EXPECT_NEAR(volume(), 1000, 1e-2);
    type("Move\n5,5,10\n\n0,0\n2,0\n"); // the top, along itself
    EXPECT_TRUE(hasSaid("stay where they are"));
    type("X\nX\n");
}

// Only what changes is looked at: the side may come near the holes, but neither cut nor pass them.
TEST_F(SolidParts, SidesOfPlatesStopAtHoles)
{
    type("(setq s (entlast) h (ssadd))\n(foreach x '(2 5 8) (foreach y '(2 5 8)\n"
         "(command \"CYLINDER\" (list x y -1) 1 12) (ssadd (entlast) h)))\n(command \"SUBTRACT\" s \"\" h "
         "\"\")\n");
    const double holes = 90 * pi;
    struct Case {
        const char* way;
        double volume;
    };
    for (const auto& [way, expected] : {Case{"0.9,0,0", 910 - holes}, Case{"-20,0,0", 3000 - holes},
                                        Case{"1.5,0,0", 1000 - holes}, Case{"3.5,0,0", 1000 - holes}}) {
        type(std::string("SOLIDEDIT\nF\nM\n0,5,5\n\n0,0,0\n") + way + "\nX\nX\n");
        EXPECT_NEAR(volume(), expected, 1e-3) << way;
        if (expected != 1000 - holes)
            type("U\n");
    }
}

TEST_F(SolidParts, SolidsGetWalls)
{
    type("SOLIDEDIT\nB\nShell\n5,0,5\n5,0,5\n\n1\nseParate\n5,0.5,0.5\n");
    EXPECT_NEAR(volume(), 1000 - 8 * 8 * 9, 1e-3); // open in front
    EXPECT_TRUE(hasSaid("one piece only"));
    type("Shell\nL\n\n100\n");
    EXPECT_TRUE(hasSaid("can't have such a wall"));
    type("X\nX\nERASE ALL\n\nBOX 0,0 10,10 10\nSOLIDEDIT\nB\nShell\n5,0,5\n\n-1\nX\nX\n");
    EXPECT_NEAR(volume(), 12 * 12 * 12 - 1000, 1e-3); // round it
    type("U\n(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (entlast) \"\" 1 \"_X\" \"_X\")\n");
    EXPECT_NEAR(volume(), 1000 - 8 * 8 * 8, 1e-3) << "by a program";
}

// Drilled and raised, or raised and drilled: that is the same.
TEST_F(SolidParts, FreeTopsMoveWhereRoundWallsMeetThem)
{
    type("PLAN\n\n(setq block (entlast))\nSPLINE -2,-2,5 5,-2,6 12,-2,5 \n(setq a (entlast))\n"
         "SPLINE -2,12,5 5,12,7 12,12,6 \n(setq b (entlast))\nSPLINE -2,-2,5 -2,5,6.5 -2,12,5 \n"
         "(setq c (entlast))\nSPLINE 12,-2,5 12,5,7 12,12,6 \n"
         "(command \"SURFNETWORK\" a b \"\" c (entlast) \"\")\n(setq sheet (entlast))\n"
         "(command \"SLICE\" block \"\" \"Surface\" sheet \"Both\")\n(command \"ERASE\" sheet \"L\" \"\")\n"
         "(defun drill () (command \"CYLINDER\" '(7 7 0) 1 20) (command \"SUBTRACT\" block \"\" (entlast) "
         "\"\"))\n");
    type("SOLIDEDIT F O 3,3,20 \n1.5\nX\nX\n(drill)\n");
    const double raisedFirst = volume();
    type("U\nU\n(drill)\n");
    const double drilled = volume();
    EXPECT_GT(raisedFirst, drilled + 1.5 * (100 - pi)) << "it leans";
    type("SOLIDEDIT F O 3,3,20 \n1.5\nX\nX\n");
    EXPECT_NEAR(volume(), raisedFirst, 1e-3) << said();
    type("U\nSOLIDEDIT F M 3,3,20 \n0,0,0\n0,0,2\nX\nX\n");
    EXPECT_NEAR(volume(), drilled + 2 * (100 - pi), 1e-4) << said();
}

// A dished head, turned from an arc or cut out of a ball: the cylinder below goes on up to it.
TEST_F(SolidParts, VaultsMoveWithTheirTips)
{
    for (const char* const tank :
         {"UCS X 90\nPLINE 0,0 5,0 5,10 A S 2.58819,10.999508 0,11.339746 L C\nREVOLVE L\n\n0,0 0,1\n\nUCS "
          "W\n",
          "CYLINDER 0,0 5 20\n(setq c (entlast))\nSPHERE 0,0,1.339746 10\nINTERSECT !c !(entlast)\n\n"}) {
        type(std::string("ERASE ALL \n") + tank + "VPOINT -1,-1,1\nZOOM E\n");
        const double before = volume();
        type("SOLIDEDIT F M 0,0,11.339746\n\n0,0,0\n0,0,5\nX X\n");
        EXPECT_NEAR(volume() - before, 125 * pi, 1e-3) << tank << said();
    }
}

// A tall box behind a tray, with a round pillar or a round dent in its front. The wall round the dent meets
// the one before the box in a sharp corner. That round a wide pillar comes near the tray's border, and a wide
// dent had been filled.
TEST_F(SolidParts, WallsFollowPillarsAndDents)
{
    const auto half = [](double radius) { return radius * radius * pi / 2; }; // areas seen from above
    const auto beyond = [](double radius, double distance) {                  // a line that cuts the circle
        return radius * radius * std::acos(distance / radius) -
               distance * std::sqrt(radius * radius - distance * distance);
    };
    const double below = 17 * 12 * 3 - 300, above = 7 * 12 * 7 - 300;
    const auto roundPillar = [=](double radius) { return 6 * beyond(radius + 1, 1) - 5 * half(radius); };
    const auto roundDent = [=](double radius) {
        return 5 * half(radius) - 4 * (2 * half(radius - 1) - beyond(radius - 1, 1));
    };
    const char *const pillar = "UNION ALL \n", *const dent = "SUBTRACT !tall  !round \nUNION ALL \n";
    const struct {
        const char *radius, *how;
        double wall;
    } cases[] = {{"3", pillar, below + above + roundPillar(3)},
                 {"3.5", pillar, below + above + roundPillar(3.5)},
                 {"3", dent, below + above + roundDent(3)},
                 {"4.5", dent, below + above + roundDent(4.5)}};
    for (const auto& [radius, how, wall] : cases) {
        type("ERASE ALL \nBOX 0,0,0 10,10,2\nCYLINDER 0,5,2 " + std::string(radius) +
             " 5\n(setq round (entlast))\nBOX 0,0,0 -5,10,8\n(setq tall (entlast))\n" + std::string(how));
        type("(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (ssname (ssget \"_X\") 0) '(10 5 2) \"\" -1 \"_X\" "
             "\"_X\")\n");
        EXPECT_NEAR(volume(), wall, 1e-3) << how << radius;
    }
}

// Strokes of letters that stand out get a room.
TEST_F(SolidParts, WallsFollowReliefs)
{
    const double tin = pi * (30 * 30 * 10 - 29 * 29 * 8);
    const struct {
        const char* relief;
        double volume;
    } cases[] = {{"PLINE -16,-18 16,-18 16,-8 10,0 16,8 16,18 -16,18 -16,8 -10,0 -16,-8 C EXTRUDE L  2\n"
                  "MOVE L  0,0,10  (setq eight (entlast))\nBOX -8,-14,10 8,-4,12 (setq a (entlast))\n"
                  "BOX -8,4,10 8,14,12 (setq b (entlast))\nSUBTRACT !eight  !a !b \n",
                  tin + 736 * 2 - 483.83 * 2},
                 {"BOX -4,-4,10 4,4,12 ", tin + 128 - 6 * 6 * 2}};
    for (const auto& [relief, expected] : cases) {
        type("ERASE ALL \nCYLINDER 0,0 30 10\n(setq tin (entlast))\n" + std::string(relief) + "UNION ALL \n");
        type("(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (ssname (ssget \"_X\") 0) \"\" 1 \"_X\" \"_X\")\n");
        EXPECT_NEAR(volume(), expected, 0.1) << relief;
    }
}

// It isn't a prism, nor does it stand upright on its foot.
TEST_F(SolidParts, DomesOnSlopesAreHollowWithTheirGround)
{
    type("ERASE ALL \nWEDGE 0,0 60,40 20\nSPHERE 25,20,12 9\nUNION ALL \n"
         "(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (ssname (ssget \"_X\") 0) \"\" 2 \"_X\" \"_X\")\n");
    const auto above = [](double radius, double center) { // how high it lies above the slope
        return pi * (2 * std::pow(radius, 3) / 3 + radius * radius * center - std::pow(center, 3) / 3);
    };
    const double slope = std::hypot(60, 20), center = 20 / slope, inner = (80 - slope) / 2;
    const double roof = 600 * (40 - 36 * std::pow(1 - 2 / inner, 2));
    EXPECT_NEAR(volume(), roof + above(9, center) - above(7, center + 2), 1e-3) << said();
}

// The hole was drawn as a circle, which may run either way round.
TEST_F(SolidParts, WallsGoRoundHolesThatWereDrawn)
{
    type("ERASE ALL \nBOX 0,0 10,8 6\n(setq a (entlast))\nCIRCLE 5,4,-1 2\nEXTRUDE MO SO (entlast)\n\n9\n"
         "SUBTRACT !a\n\n(entlast)\n\n"
         "(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (entlast) \"\" 0.5 \"_X\" \"_X\")\n");
    EXPECT_NEAR(volume(), 10 * 8 * 6 - 4 * 6 * pi - (9 * 7 * 5 - 2.5 * 2.5 * 5 * pi), 1e-6);
}

// Profiles like those of towers and vases bend by a few degrees. Walls had gaped there, and weighed up to 4 %
// too much or too little.
TEST_F(SolidParts, WallsCloseWhereTheyBendALittle)
{
    for (const auto& [thickness, expected] : {std::pair("1.5", 3974.057671), {"-1.5", 5089.774269}}) {
        type("ERASE ALL \nPLINE 0,0 15,0 15,8 @8<85 0,15.9695575847 C\nREVOLVE MO SO L\n\n0,0 0,1 \n");
        type("(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (entlast) \"\" " + std::string(thickness) +
             " \"_X\" \"_X\")\n");
        EXPECT_NEAR(volume(), expected, 1e-3) << thickness;
    }
}

TEST_F(SolidParts, SolidsPutTogetherGetWallsToo)
{
    type("BOX\n0,0,10\n10,10,10\n2\nUNION\nALL\n\nSOLIDEDIT\nB\nShell\n5,0,5\n\n1\nX\nX\n");
    EXPECT_NEAR(volume(), 10 * 10 * 12 - 8 * 8 * 10, 1e-3);
}

// The deck of a ship: two mirrored splines and the transom.
TEST_F(SolidParts, WallsFollowOutlinesThatWereJoinedOfSplines)
{
    type("ERASE ALL\n\nZOOM -50,-70 1050,70\nSPLINE 0,36 200,45 400,48 600,48 800,42 900,28 1000,0\n\n"
         "MIRROR L\n\n0,0 10,0 N\nLINE 0,-36 0,36\n\nJOIN ALL\n\nAREA O L\n");
    const double area = variable<double>(L"AREA"), round = variable<double>(L"PERIMETER");
    type("EXTRUDE L\n\n-60\nSOLIDEDIT\nB\nShell\n0,0\n\n1\nX\nX\n");
    constexpr double corners = 10; // where walls meet
    EXPECT_NEAR(volume(), 2 * area + 58 * round, 58 * corners);
}

TEST_F(SolidParts, LinesJoinedWithSplinesGiveFlatSides)
{
    type("ERASE ALL\n\nSPLINE 0,0 10,6 30,11 60,12\n\nLINE 60,12 60,0 0,0\n\nJOIN ALL\n\nREVOLVE ALL\n\nX "
         "360\n"
         "VPOINT 1,-1,1\n");
    const double nose = volume();
    type("SOLIDEDIT B S\nL\n60,2,2\n\n1\nX\nX\n");
    EXPECT_LT(volume(), nose / 3) << "a thin wall, open at its end: " << said();
}

// The outline is joined from lines, arcs and a spline, with a rounded horn.
TEST_F(SolidParts, WallsFollowTheCutawayOfAGuitarWithALeaningBack)
{
    type("ERASE ALL\n\nZOOM W 280,-200 830,200\nSPLINE 315,35 S @0,50 330,90 410,140 500,117.5 570,150 "
         "630,182.5 E @50,0\n"
         "LINE 315,0 315,35 \nLINE 630,182.5 690,182.5 \nARC C 500,0 800,0 A 40\nFILLET R 103.38 660,182.5 "
         "798,30\nMIRROR ALL  0,0 1,0 N\nJOIN ALL \nCIRCLE 330,-118 75\nTRIM 330,-43  330,-90 \n"
         "TRIM 500,-117.5  255,-118 \nFILLET R 12 404,-104 420,-139\nJOIN ALL \nEXTRUDE L  -100\n"
         "SLICE L  3 315,0,-90 315,10,-90 800,0,-98 0,0,0\n");
    constexpr double lids = 2 * 132244, round = 1450 * 89.3; // both in the middle of the wall
    type("SOLIDEDIT B S L  2.5\nX\nX\n");
    EXPECT_NEAR(volume(), 2.5 * (lids + round), 0.01 * 2.5 * lids) << said();
}

TEST_F(SolidParts, StandOutBeforeTheyAreClicked)
{
    const auto markedAt = [this](const ZrGePoint3d& place) {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(place);
        const ZrPoint<int> pixel = GetCurVP()->displayToPixel({seen.x, seen.y});
        move({10, 10}); // to the name of the view: nothing stands out any more
        const Imvel::Image before = picture();
        move({pixel.x, static_cast<int>(pictureHeight()) - 1 - pixel.y});
        wait(100);
        return differentPixels(before, picture());
    };
    type("FILLETEDGE\n");
    const int edge = markedAt({0, 0, 5});
    EXPECT_LT(markedAt({3, 0, 3}), 200) << "no line is there";
    cancel();
    type("FILLET\n");
    EXPECT_EQ(markedAt({0, 0, 5}), edge);
    cancel();
    type("ERASE\n");
    EXPECT_GT(edge, 1000);
    EXPECT_GT(markedAt({0, 0, 5}), 2 * edge) << "the whole solid turns pale";
    cancel();
    type("VSCURRENT R\nERASE\n");
    EXPECT_GT(markedAt({3, 0, 3}), 2 * edge) << "faces can't turn pale, but they are there to be clicked";
    cancel();
    type("VSCURRENT 2\nERASE\n");
    EXPECT_LT(markedAt({3, 0, 3}), 200);
    cancel();
}

TEST_F(SolidParts, EdgesBehindFacesArentTaken)
{
    type("VSCURRENT C\nFILLETEDGE\nR 2\n5,0,5\n"); // in the middle of a face, and before the lower edge at
                                                   // the back
    EXPECT_TRUE(hasSaid("There is no edge"));
    cancel();
}

TEST_F(SolidParts, EdgesAreTakenWhereLinesLieOnThem)
{
    type("LINE 0,0,0 0,0,10 \nFILLETEDGE\nR 2\n0,0,5\n\n\n");
    EXPECT_NEAR(volume(), 1000 - 10 * (4 - pi), 1e-3);
}

TEST_F(SolidParts, LinesOnRoundFacesLeadToNoEdge)
{
    type("ERASE ALL\n\nCYLINDER 0,0 2 10\nFILLETEDGE\n2,0,5\n");
    EXPECT_TRUE(hasSaid("There is no edge"));
    type("2,0,10\n\n");
    EXPECT_TRUE(hasSaid("Edges: 1"));
    cancel();
}

TEST_F(SolidParts, ThatWouldEndTheProgramAreRefused)
{
    type("PLAN\n\nTORUS 50,0 1 5\nZOOM E\nPRESSPULL\n52,1\n1\n"); // a lemon: it crosses itself
    EXPECT_TRUE(hasSaid("can't be offset")) << said();
}

TEST_F(SolidParts, BlendsHaveHandlesUntilTheyAreAccepted)
{
    type("PLAN\n\nZOOM\n-1,-1\n14,9\nFILLETEDGE\nR 2\n0,0,5\n\n");
    const int height = static_cast<int>(pictureHeight());
    const auto pixelAt = [&](double x, double y) {
        const ZrPoint<int> place = GetCurVP()->displayToPixel({x, y});
        return Pixel{place.x, height - 1 - place.y};
    };
    const Pixel alongX[] = {pixelAt(2, 0), pixelAt(3, 0)}, alongY[] = {pixelAt(0, 2), pixelAt(0, 3)};
    drag(alongX[0], alongX[1]);
    drag(alongY[0], alongY[1]);
    EXPECT_NEAR(volume(), 1000 - 9 * 10 * (1 - pi / 4), 0.5);
    type("\n");
    EXPECT_NEAR(volume(), 1000 - 9 * 10 * (1 - pi / 4), 0.5);
}
