#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <numbers>
#include <numeric>
#include <thread>

#include <sys/resource.h>

#include "application/current_drawing.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "support/solids.h"
#include "support/temporary_folder.h"
#include "viewports/ZrViewport.h"

namespace
{
class SolidCommands : public Drafting
{
protected:
    // Boxes of 4 x 3 x 2 with their lower corner there.
    void addBox(const ZrGePoint3d& corner)
    {
        inCommand([=] {
            auto solid = std::make_unique<ZrDb3dSolid>();
            ASSERT_EQ(solid->createBox(4, 3, 2), Zorv::eOk);
            solid->transformBy(ZrGeMatrix3d::translation(corner - ZrGePoint3d(-2, -1.5, -1)));
            ASSERT_TRUE(addToDrawing(std::move(solid)));
        });
    }
    Volumes volumes() { return volumesOf(database()); }
    // All of them, as triangles that leave no gap.
    bool areWrittenClosed()
    {
        const TemporaryFolder folder;
        said();
        type("STLOUT ALL\n\n\n" + (folder / "all.stl").string() + "\n");
        const std::string told = said();
        return told.find("Written to") != told.npos && told.find("don't close") == told.npos;
    }
};
} // namespace

TEST_F(SolidCommands, UniteIntersectAndSubtract)
{
    addBox({1, 1, 0});
    addBox({3, 1, 0});
    type("UNION\nALL\n\n");
    EXPECT_EQ(volumes(), Volumes{36});
    type("U\n");
    EXPECT_EQ(volumes(), (Volumes{24, 24}));
    type("INTERSECT\nALL\n\n");
    EXPECT_EQ(volumes(), Volumes{12});
    type("U\nSUBTRACT\n1,2\n\n7,2\n\n");
    EXPECT_EQ(volumes(), Volumes{12});
    type("U\nLINE\n0,0\n9,9\n\nSUBTRACT\n1,2\n\n1,2\n\n"); // the same solid twice
    EXPECT_TRUE(hasSaid("selected first: 1"));
    EXPECT_EQ(volumes(), (Volumes{24, 24}));
    type("UNION\n1,2\n\n");
    EXPECT_TRUE(hasSaid("at least 2 solids"));
    addBox({9, 1, 0});
    type("SUBTRACT\n1,2\n\nL\n\n");
    EXPECT_TRUE(hasSaid("lies apart")) << said();
    type("TORUS\n30,0\n5\n1\n(setq ring (entlast))\nCYLINDER\n30,0\n1\n1\n");
    type("SUBTRACT\n!ring\n\n(entlast)\n\n"); // in the ring's hole
    EXPECT_TRUE(hasSaid("lies apart")) << said();
    type("ERASE\nALL\n\n");
    for (const double x : {1., 6., 11.})
        addBox({x, 1, 0});
    type("(setq staves (ssget \"X\"))\nBOX\n0,0,1\n20,2,9\nSUBTRACT\n!staves\n\nL\n\n");
    EXPECT_TRUE(hasSaid("one solid now, in 3 pieces")) << said();
    EXPECT_EQ(volumes(), Volumes{60});
}

TEST_F(SolidCommands, PiecesOfAPuzzleAreAPlateAgain)
{
    type("LINE 0,10 0,0 10,0 20,0 30,0 30,10 20,10 10,10 0,10 \n"
         "SPLINE 10,0 13,3 7,7 10,10 \nSPLINE 20,0 16,4 24,6 20,10 \n"
         "REGION ALL \nEXTRUDE ALL \n2\nBOX 12,3 18,7 5\nUNION ALL \n");
    EXPECT_EQ(faceCountsOf(database()),
              std::vector<std::size_t>{11}); // the plate's and those of a block on it
    EXPECT_EQ(volumes(), Volumes{672});
    type("ERASE ALL \nBOX 15,15 20,35 10\nBOX 20,10 25,30 10\nUNION ALL \nMASSPROP ALL \nN\n");
    EXPECT_TRUE(hasSaid("X: 20.0000\n                      Y: 22.5000")) << said();
}

// The kernel finds no way there, or crashes: both bodies stay as they are.
TEST_F(SolidCommands, AreRefusedWhereTheyOnlyGrazeEachOther)
{
    for (const char* const grazing :
         {"TORUS 0,0 5 1\nTORUS 0,1 5 1\nUNION ALL\n\n",
          "CYLINDER 10,0,-10 10 10\n(setq pin (entlast))\nCYLINDER 0,5,0 5 A 10,5,0\nSUBTRACT !pin\n\nL\n\n",
          "TORUS 0,0,0 60 20\n(setq ring (entlast))\nUCS X 90\nROTATE !ring\n\n0,0 10\nUCS W\n"
          "BOX -100,-100,30.218891 100,100,90\nINTERSECT ALL\n\n"}) {
        type(grazing);
        EXPECT_TRUE(hasSaid("can't be combined")) << grazing;
        EXPECT_EQ(volumes().size(), 2U) << grazing;
        type("ERASE ALL\n\n");
    }
}

// A side cuts the cone in a hyperbola. The others touch a side without crossing it.
TEST_F(SolidCommands, KeepTheirVolumeWhereConesAreCutAndSidesAreTouched)
{
    const double box = 48000, coneInside = 311.161335, cylinder = 125 * M_PI, ring = 216 * M_PI * M_PI;
    struct Case {
        const char* tool;
        double inside;
    };
    for (const auto& [tool, inside] :
         {Case{"CONE 1,23,10 10 5\n", coneInside}, Case{"CYLINDER 31,35,10 5 5\n", cylinder},
          Case{"TORUS 41,15,10 12 3\n", ring}}) {
        type("BOX 0,0 60,40 20\n(setq a (entlast))\n" + std::string(tool) + "(setq b (entlast))\n");
        type("(command \"INTERSECT\" a b \"\")\n");
        EXPECT_NEAR(onlyVolumeOf(database()), inside, 1e-3) << tool;
        type("U\n(command \"SUBTRACT\" a \"\" b \"\")\n");
        EXPECT_NEAR(onlyVolumeOf(database()), box - inside, 1e-3) << tool;
        type("ERASE ALL\n\n");
    }
}

// The kernel takes each for done, with parts lost, doubled or not cut. Volumes as counted point by point.
TEST_F(SolidCommands, AreRightWhereTheKernelMissesWhatMeets)
{
    struct Case {
        const char* drawn;
        double volume;
    };
    const Case cases[] = {
        {"BOX 0.5,0.5,2.5 3.5,2.5,3.5\nPYRAMID E -1.5,1,2 0,1,2 3\nBOX -2,2,1 0,4,4\nUNION ALL\n\n",
         19.666667},
        {"TORUS 0,1,-2 1 0.5\nTORUS 0.5,0.5,-1 2 1\nINTERSECT ALL\n\n", 0.9296},
        {"TORUS -1,-2 2 1\nBOX 2,-1,-1 4,1,4\nUNION ALL\n\nSLICE L\n\nXY 0,0,1 0,0,-1\n", 47.478418},
        {"UCS 3,1\n\nUCS X 180\nSPHERE 0,0 1\nUCS W\nSLICE L\n\nXY 0,0,0.5 0,0,-1\n", 3.534292},
        {"(foreach x '(0 3 6 9 12) (command \"CYLINDER\" (list x 0 0) 0.3 \"A\" (list (- 130 x) 0 160)))\n"
         "UNION ALL\n\n",
         257.4789},                                                   // thin rods that cross in one place
        {"CYLINDER 0,0 2 5\nCONE 0,0 2 5\nUNION ALL\n\n", 62.831853}, // on one foot, but not side by side
    };
    for (const auto& [drawn, volume] : cases) {
        type(drawn);
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 1e-3) << drawn;
        type("ERASE ALL\n\n");
    }
}

// UNION and STLOUT had taken half a minute and more to see that bent cuts fit.
TEST_F(SolidCommands, PiecesOfAVaseAreAVaseAgain)
{
    type("SPLINE 10,0 12,10 9,20 \n\n\nREVOLVE L\n\n0,0 0,1 \nTHICKEN L\n\n0.5\n(setq vase (entlast))\n");
    const double whole = onlyVolumeOf(database());
    type("CIRCLE 0,9,-50 6\nEXTRUDE MO SU L \n100\nSLICE !vase\n\nS\n(entlast)\nB\nEXTRUDE MO SO\n\n");
    ASSERT_EQ(volumesOf(database()).size(), 3U) << said();
    type("UNION ALL\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()), whole, 1e-3);
}

// The strip of wall between them goes round more than once. Twenty seconds went by until all faces were left
// in parts.
TEST_F(SolidCommands, UniteWindingStairsWithTheWallRoundThem)
{
    type("CYLINDER 0,0 42 60\n(setq a (entlast))\nCYLINDER 0,0 19 60\nSUBTRACT !a\n\n(entlast)\n\n"
         "PLINE 2,0 19,0 A CE 0,0 A 61 L @17<241 A CE 0,0 A -61 CL\nEXTRUDE (entlast)\n\n2\n");
    type("(setq step (entlast) lower (ssadd a) upper (ssadd a) n 0)\n(ssadd step lower)\n"
         "(repeat 29 (setq n (1+ n)) (command \"COPY\" step \"\" '(0 0) (list 0 0 (* 2 n)))"
         " (command \"ROTATE\" (entlast) \"\" '(0 0) (* 60 n))"
         " (ssadd (entlast) (if (< n 15) lower upper)))\nUNION !lower\n\nUNION !upper\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()),
                M_PI * ((42 * 42 - 19 * 19) * 60 + 30 * 2 * (19 * 19 - 2 * 2) * 61 / 360.), 1e-3);
}

// A road of straights and bends that were joined, and the plot that it crosses.
TEST_F(SolidCommands, CombineAreasAlongJoinedCurves)
{
    type("ZOOM W -10,-10 300,400\nLINE 0,0 120,0 \nARC C 120,100 120,0 220,100\nLINE 220,100 220,250 \n"
         "SPLINE 220,250 215,300 200,350   \nJOIN ALL\n\n"
         "OFFSET 5 L 100,50 60,0 100,-50 \nERASE 60,0 \nLINE 0,-5 0,5 \n"
         "(defun end (p) (cdr (assoc 10 (reverse (entget (ssname (ssget p) 0))))))\n"
         "(command \"LINE\" (end '(60 5)) (end '(60 -5)) \"\")\nREGION ALL\n\n"
         "PLINE 200,120 240,120 240,170 200,170 C\nREGION L\n\nINTERSECT ALL\n\nAREA O L\n");
    EXPECT_TRUE(hasSaid("Area = 500.0000")) << said();
}

// The kernel misses some of the turns where a thread runs out over the end of a bolt. Of small ones that lean
// the sides did not meet.
TEST_F(SolidCommands, CutThreadsThatRunOutOfABolt)
{
    type("(defun place (x y) (list (* x size) (* y size)))\n"
         "(defun bolt (size / path)\n"
         " (command \"UCS\" \"Y\" 8 \"CYLINDER\" '(0 0) (* size 10) (* size 40))\n"
         " (setq bar (entlast))\n"
         " (command \"HELIX\" (list 0 0 (* size 34)) (* size 10) (* size 10) \"T\" 4 (* size 12))\n"
         " (setq path (entlast))\n"
         " (command \"UCS\" \"X\" 90)\n"
         " (command \"PLINE\" (place 8.5 34) (place 10.5 32.8) (place 10.5 35.2) \"C\")\n"
         " (command \"SWEEP\" (entlast) \"\" path)\n"
         " (command \"SUBTRACT\" bar \"\" (entlast) \"\" \"UCS\" \"W\"))\n");
    constexpr double section = 1.35, middle = 9.5, turns = 2;
    const double left = 4000 * M_PI - section * turns * std::hypot(2 * M_PI * middle, 3);
    for (const double size : {1., 0.01}) {
        type("(bolt " + std::to_string(size) + ")\n(command \"SCALE\" bar \"\" '(0 0) " +
             std::to_string(1 / size) + ")\n");
        EXPECT_NEAR(onlyVolumeOf(database()), left, 0.5) << size;
        type("ERASE ALL\n\n");
    }
}

// Each flank is one face, without lines across the thread. Between its turns the bolt shows its seam.
TEST_F(SolidCommands, ThreadsFromEndToEndHaveSmoothFlanks)
{
    type("CYLINDER 0,0 6 8\n(setq bar (entlast))\nHELIX 0,0,-1 6 6 T 10 10\n(setq path (entlast))\n"
         "UCS X 90\nPLINE 5.6,-1 6.2,-1.3 6.2,-0.7 C\nUCS W\n"
         "(command \"SWEEP\" (entlast) \"\" path)\n(command \"SUBTRACT\" bar \"\" (entlast) \"\")\n");
    constexpr double section = 0.4 * 0.4 / 2, middle = 6 - 0.4 / 3, turns = 8;
    EXPECT_NEAR(onlyVolumeOf(database()), 288 * M_PI - section * turns * std::hypot(2 * M_PI * middle, 1),
                0.05);
    EXPECT_EQ(faceCountsOf(database()), std::vector<std::size_t>{2 + 2 + 9});
}

// To find whether hole and countersink cross in the wood, the kernel had searched the whole thread at each
// place.
TEST_F(SolidCommands, HaveHolesBesideTheirThreads)
{
    type("PLINE 140,8 140,10.75 170,10.75 170,13.5 440,12 440,6.5 C\n"
         "(command \"REVOLVE\" (entlast) \"\" '(0 0) '(100 0) \"\")\n(setq wood (entlast))\n"
         "UCS ZA 145,0,0 200,0,0\nHELIX 0,0 10.75 10.75 H 1.5 4.5\n(setq path (entlast))\n"
         "CIRCLE 10.75,0,0 0.45\n(command \"SWEEP\" (entlast) \"\" path)\nUCS W\n"
         "(command \"SUBTRACT\" wood \"\" (entlast) \"\")\n"
         "CYLINDER 232,0,0 3.5 20\n(setq hole (entlast))\nCONE 232,0,6.5 5 T 3.5 3.5\n");
    type("(command \"SUBTRACT\" wood \"\" hole (entlast) \"\")\n");
    EXPECT_NEAR(onlyVolumeOf(database()), 98892.61, 0.1);
}

// The kernel had kept the thread beside the bolt that it was cut from.
TEST_F(SolidCommands, FineThreadsNeedNoRoomBetweenTheirTurns)
{
    type("CYLINDER 0,0,0 5 18\n(setq bar (entlast))\nHELIX 0,0,10 5 5 T 10 10\n(setq path (entlast))\n"
         "UCS X 90\nPLINE 4.4,10 5.1,9.55 5.1,10.45 C\nUCS W\n"
         "(command \"SWEEP\" (entlast) \"\" path)\n(command \"SUBTRACT\" bar \"\" (entlast) \"\")\n");
    constexpr double section = 0.6 * 0.6 / 0.7 * 0.9 / 2, middle = 4.8, turns = 8;
    EXPECT_NEAR(onlyVolumeOf(database()), 450 * M_PI - section * 2 * M_PI * middle * turns, 0.3);
}

// The binding of a guitar: between a spline and an arc the bar had left its path, and couldn't be taken away.
TEST_F(SolidCommands, LoseAChannelAlongAnEdgeWithSharpCorners)
{
    type("ZOOM W -50,-50 150,150\nPLINE 60,0 100,0 100,100 50,100 \nSPLINE 50,100 20,90 0,40 \nARC 0,40 "
         "40,30 60,0\nJOIN ALL \n"
         "(setq o (entlast))\nCOPY !o  0,0 0,0 \nEXTRUDE L  -50\n(setq b (entlast))\n"
         "UCS ZA 100,20,0 100,21,0\nPLINE 0,1 0,-6 4,-6 4,1 C\n(setq p (entlast))\nUCS W\n");
    const double body = onlyVolumeOf(database());
    type("SWEEP !p  B 100,20 !o\n(setq w (entlast))\n");
    const double bar = volumes().back();
    type("SUBTRACT !b  !w \n");
    EXPECT_NEAR(onlyVolumeOf(database()), body - bar * 6 / 7, 0.01);
}

// Where a round groove closes, its surface ends.
TEST_F(SolidCommands, RoundGroovesHaveNoLinesAcross)
{
    type(
        "CYLINDER 0,0 20 200\n(setq bar (entlast))\nHELIX 0,0,-5 20 20 T 1.5 210\n(setq path (entlast))\n"
        "CIRCLE 20,0,-5 1\n(command \"SWEEP\" (entlast) \"\" path)\n(command \"SUBTRACT\" bar \"\" (entlast) "
        "\"\")\n");
    EXPECT_EQ(faceCountsOf(database()),
              std::vector<std::size_t>{2 + 3 + 2}); // ends, the bar's sides, the groove's
}

// All spoke holes of a rim begin at the hub, where they cross.
TEST_F(SolidCommands, AreDrilledManyTimesFromOnePlace)
{
    type(
        "CYLINDER 0,0 10 2\n(setq rim (entlast))\nCYLINDER 0,0 9 2\n(command \"SUBTRACT\" rim \"\" (entlast) "
        "\"\")\n(setq holes (ssadd) i 0)\n"
        "(repeat 8 (setq i (1+ i) a (* i (/ pi 4))) (command \"CYLINDER\" '(0 0 1) 0.2 \"A\" "
        "(list (* 12 (cos a)) (* 12 (sin a)) 1)) (ssadd (entlast) holes))\n"
        "(command \"SUBTRACT\" rim \"\" holes \"\")\n");
    EXPECT_NEAR(onlyVolumeOf(database()), (2 * 19 - 8 * 0.04) * M_PI, 1e-3);
}

TEST_F(SolidCommands, LoseTheSameToManyAtOnceAsToOneAfterTheOther)
{
    for (const char* const tools : {
             "CYLINDER 0,0 1 A 7,0,0\nCYLINDER 0,0 0.5 A 8,0,0\n",              // one within the other
             "CYLINDER 0,0 0.5 A 7,0,0\nCYLINDER 0,0,0.4 0.5 A 7,0.3,0\n",      // they cross in the wall
             "CYLINDER 0,0 0.5 A 4.5,0,0\nCYLINDER 4.4,0 1 A 7,0,0\n",          // one ends in the other
             "CYLINDER 0,0 0.5 A 7,0,0\nBOX -6,-6,-1 6,6 9\nSPHERE 0,0,-4 3\n", // gone with an end
         }) {
        type("ERASE ALL\n\nCYLINDER 0,0,-5 5 10\n(setq pipe (entlast))\nCYLINDER 0,0,-5 4 10\n"
             "(command \"SUBTRACT\" pipe \"\" (entlast) \"\")\n" +
             std::string(tools) +
             "(setq tools (ssget \"X\"))\n(ssdel pipe tools)\n(command \"SUBTRACT\" pipe \"\" tools \"\")\n");
        const double atOnce = onlyVolumeOf(database());
        type("U\n(repeat (setq i (sslength tools)) "
             "(command \"SUBTRACT\" pipe \"\" (ssname tools (setq i (1- i))) \"\"))\n");
        EXPECT_NEAR(atOnce, onlyVolumeOf(database()), 1e-4) << tools;
    }
}

// They touch, bent as they are, and one is missing.
TEST_F(SolidCommands, StavesAreABarrel)
{
    type("PLINE 6,0 A S 8,10 6,20 L 5.4,20 A S 7.4,10 5.4,0 L C\nREVOLVE L  0,0 0,1 15\n");
    const double stave = onlyVolumeOf(database());
    type("UCS X -90\nARRAY L  P 0,0 24  \nUCS W\nERASE L \nUNION ALL \n");
    EXPECT_NEAR(onlyVolumeOf(database()), 23 * stave, 1e-4 * stave);
}

// An edge of the thread lay a wire's width beside its faces, which no longer met there.
TEST_F(SolidCommands, CloseRoundCoarseThreads)
{
    type("CYLINDER 0,0 4880 8160\n(setq bar (entlast))\nHELIX 0,0,4080 4880 4880 T 4 8160\n(setq path "
         "(entlast))\n"
         "UCS X 90\nPLINE 3860,4080 5220,3264 5220,4896 C\nUCS W\n"
         "(command \"SWEEP\" (entlast) \"\" path)\n(command \"SUBTRACT\" bar \"\" (entlast) \"\")\n");
    EXPECT_TRUE(areWrittenClosed());
}

// Two rows of boxes: some meet one of the other row, one meets two of them, and some meet none.
TEST_F(SolidCommands, TakeRowsOfSolidsWhereTheyMeet)
{
    type("(defun row (all / boxes) (setq boxes (ssadd))\n"
         " (foreach x all (command \"BOX\" (list x 0) (list (+ x 4) 3) 2) (ssadd (entlast) boxes))\n"
         " (command \"UNION\" boxes \"\") (entlast))\n"
         "(setq a (row '(0 10 20 30)) b (row '(2 17 23 50)))\n");
    ASSERT_EQ(volumes(), (Volumes{96, 96}));
    type("(command \"UNION\" a b \"\")\n");
    EXPECT_EQ(volumes(), Volumes{192 - 24});
    type("U\n(command \"INTERSECT\" a b \"\")\n");
    EXPECT_EQ(volumes(), Volumes{24});
    type("U\n(command \"SUBTRACT\" a \"\" b \"\")\n");
    EXPECT_EQ(volumes(), Volumes{96 - 24});
}

// As if the kernel had crashed, or the memory had been full.
TEST_F(SolidCommands, AreRefusedWhereTheProcessOfTheKernelDies)
{
    const auto killProcesses = [] {
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            std::ifstream children(thread.path() / "children");
            for (pid_t child = 0; children >> child;)
                kill(child, SIGKILL);
        }
    };
    type("(setq i 0)\n(while (< i 60) (command \"BOX\" (list (* i 3) 0) (list (+ (* i 3) 4) 3) 2) (setq i "
         "(1+ i)))\n");
    const Volumes before = volumes();
    ASSERT_EQ(before.size(), 60u);
    std::atomic<bool> isOver = false;
    std::thread killer([&] {
        while (!isOver) {
            killProcesses();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    });
    said();
    type("UNION ALL\n\n");
    isOver = true;
    killer.join();
    EXPECT_EQ(volumes(), before) << said();
    killProcesses(); // also one that has nothing to do
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    type("UNION ALL\n\n");
    ASSERT_EQ(volumes().size(), 1u);
    EXPECT_NEAR(volumes()[0], (60 * 3 + 1) * 3 * 2, 1e-6);
}

// A slanted wall and its wing, in coordinates of the whole country.
TEST_F(SolidCommands, BecomeOneFaceFarFromTheOrigin)
{
    type("UCS O 482314.4439,5553302.1676\nUCS Z 47.2155\nBOX 0,0 4,3 2\n"
         "UCS X 90\nPLINE 4,0 8,0 8,2 4,2 C\nEXTRUDE (entlast)\n\n-3\nUNION ALL\n\nXEDGES ALL\n\n");
    type("(sslength (ssget \"X\" '((0 . \"LINE\"))))\n");
    EXPECT_TRUE(hasSaid("\n12\n")) << said();
}

// Coordinates are a millionth of a millimeter apart there, more than the modeller takes for one place.
TEST_F(SolidCommands, MeetOnSlopesInMillimetersFarFromTheOrigin)
{
    type("UCS 3 3456789123,5678901456,312789 3456801347,5678904912,314202 3456785038,5678913571,317846\n"
         "PLAN C\nBOX 8000,5000 3000,2000 1000\nSPHERE 4000,3000 4000\nINTERSECT ALL \n");
    ASSERT_EQ(volumes().size(), 1u) << said();
    EXPECT_NEAR(volumes()[0] / 14480107480, 1, 1e-6);
    type("ERASE ALL \nCYLINDER 5000,3000 2000 1000\nSLICE ALL  5000,7000 5000,8000 B\n");
    EXPECT_EQ(volumes().size(), 2u) << said();
}

TEST_F(SolidCommands, WhatHasNothingInCommonGoes)
{
    addBox({1, 1, 0});
    addBox({10, 1, 0});
    type("INTERSECT\nALL\n\n");
    EXPECT_TRUE(hasSaid("nothing in common"));
    EXPECT_EQ(volumes(), Volumes{});
    type("U\n");
    EXPECT_EQ(volumes(), (Volumes{24, 24}));
}

TEST_F(SolidCommands, TellTheirMassInTheUsersCoordinates)
{
    const TemporaryFolder folder;
    addBox({1, 1, 0});
    type("UCS\n1,1\n\nMASSPROP\nALL\n\nYes\n" + (folder / "report.mpr").string() + "\n");
    const std::string report = said();
    EXPECT_NE(report.find("Volume:                  24.0000"), std::string::npos) << report;
    EXPECT_NE(report.find("Bounding box:         X: 0.0000  --  4.0000"), std::string::npos) << report;
    std::ifstream file(folder / "report.mpr");
    const std::string written{std::istreambuf_iterator<char>(file), {}};
    EXPECT_NE(written.find("Centroid:             X: 2.0000"), std::string::npos) << written;
}

TEST_F(SolidCommands, KeepOldFilesWhereTheDiskIsFull)
{
    const TemporaryFolder folder;
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const rlimit none{0, unlimited.rlim_max};
    addBox({1, 1, 0});
    for (const auto& [command, name] : {std::pair("MASSPROP ALL \nYes\n", "old.mpr"),
                                        {"STLOUT ALL \n\n", "old.stl"},
                                        {"ACISOUT ALL \n", "old.sat"}}) {
        std::ofstream(folder / name) << "yesterday's";
        setrlimit(RLIMIT_FSIZE, &none);
        type(command + (folder / name).string() + "\nYes\n"); // it may go
        setrlimit(RLIMIT_FSIZE, &unlimited);
        EXPECT_TRUE(hasSaid("can't be written")) << command;
        EXPECT_EQ(std::filesystem::file_size(folder / name), 11u) << command;
    }
}

TEST_F(SolidCommands, TellTheSkinAndRoomOfBentProfiles)
{
    // Its outline is 11.0517 long.
    const std::string ellipse = "ERASE\nALL\n\nELLIPSE\nC\n0,0\n2,0\n1.5\n";
    type(ellipse + "EXTRUDE\nMO\nSU\nL\n\n4\nAREA\nO\nL\n");
    EXPECT_TRUE(hasSaid("Area = 44.2070"));
    type(ellipse + "EXTRUDE\nMO\nSO\nL\n\n4\nAREA\nO\nL\n");
    EXPECT_TRUE(hasSaid("Area = 63.0565"));
    type("MASSPROP\nL\n\nN\n");
    EXPECT_TRUE(hasSaid("Volume:                  37.6991"));
}

TEST_F(SolidCommands, ReachAsFarAsTheirPlanesLetThem)
{
    const struct {
        const char* drawn; // then cut
        const char* reach;
    } cases[] = {
        {"PLINE\n5,0\n6,0\nA\n6,1\nL\n5,1\nC\nREVOLVE\nL\n\n0,0\n0,1\n\nSLICE\nL\n\nYZ\n0.4,0,0\n0,0,0\n",
         "X: -6.5000  --  0.4000"},
        {"HELIX\n0,0\n3\n3\nT\n4\n6\nCIRCLE\n3,0\n0.4\nSWEEP\nL\n\n3,0\nSLICE\nL\n\nXY\n0,0,5.8\n0,0,3\n",
         "Z: -0.3987  --  5.8000"},
    };
    for (const auto& [drawn, reach] : cases) {
        type(std::string(drawn) + "MASSPROP\nL\n\nN\n");
        const std::string report = said();
        EXPECT_NE(report.find(reach), std::string::npos) << report;
        type("ERASE\nALL\n\n");
    }
}

TEST_F(SolidCommands, AndRegionsAreToldWhereNoRegionComesOfThem)
{
    type("CIRCLE 0,0 2\nCYLINDER 0,0 2 5\nREGION ALL\n\n");
    EXPECT_TRUE(hasSaid("Left out: 1")) << said();
    type("REGION ALL\n\n");
    EXPECT_TRUE(hasSaid("Left out: 2. Regions come of lines")) << said();
    type("ERASE ALL \nSPLINE 5,4 8,7 11,4 8,1 5,4 2,7 -1,4 2,1 C \nREGION ALL \n"); // an 8
    EXPECT_TRUE(hasSaid("No area is shut in")) << said();
}

// The outline of such a plate comes back to where the hole touches its edge.
TEST_F(SolidCommands, LeavesHolesOutThatTouchTheEdge)
{
    for (const auto& [drawn, inside, size] :
         {std::tuple("CIRCLE 5,4 3\nCIRCLE 5,3 2\n", "5,6", "Area = 15.7080"),
          {"PLINE 0,0 10,0 10,8 0,8 C\nCIRCLE 5,1 1\n", "5,6", "Area = 76.8584"},
          // Saws cut in and come back; others' programs lead to holes and back on the same line.
          {"PLINE 0,0 10,0 10,10 5,10 5,5 5,10 0,10 C\n", "", "Area = 100.0000"},
          {"PLINE 0,0 10,0 10,10 0,10 0,0 3,3 3,6 6,6 6,3 3,3 C\n", "", "Area = 91.0000"},
          // Halves that meet at a corner, wherever the outline begins
          {"PLINE 5,4 10,8 10,0 5,4 0,8 0,0 C\n", "", "Area = 40.0000"},
          {"PLINE 5,8 1,8 1,4 5,4 5,0 9,0 9,4 5,4 C\n", "", "Area = 32.0000"},
          {"3DPOLY 10,0 10,10 0,10 0,0 3,1 1,3 0,0 C\n", "", "Area = 96.0000"},
          // A corner that touches the middle of another side, alone or with others
          {"PLINE 0,0 10,0 10,10 6,10 5,0 4,10 0,10 C\n", "", "Area = 90.0000"},
          {"PLINE 0,0 20,0 20,20 12,20 10,0 9,10 8,10 10,0 5,20 0,20 C\n", "", "Area = 335.0000"}}) {
        newDrawing();
        type(drawn + (*inside ? std::string("-BOUNDARY ") + inside + " \n" : "") + "REGION L \n");
        said();
        type("AREA O L\n");
        EXPECT_TRUE(hasSaid(size)) << drawn << said();
        close();
    }
}

// Lines run either way.
TEST_F(SolidCommands, CountAnAreaOfLinesOnceWhereASmallOneLiesInItsCorner)
{
    type("LINE 0,0 10,0 10,10 0,10 C\nLINE 0,0 3,1 1,3 C\nREGION ALL \nUNION ALL \n");
    said();
    type("AREA O L\n");
    EXPECT_TRUE(hasSaid("Area = 100.0000")) << said();
}

TEST_F(SolidCommands, AndRegionsTellTheirAreas)
{
    type("PLINE\n1,1\n7,1\n7,3\n1,3\nC\nCIRCLE\n1,1,5\n1\nREGION\nALL\n\nMASSPROP\nALL\n\nN\n");
    const std::string report = said();
    for (const char* const line :
         {"other planes, left out: 1", "Area:                    12.0000", "Perimeter:               16.0000",
          "Centroid:             X: 4.0000", "Moments of inertia:   X: 52.0000",
          "Products of inertia: XY: 96.0000", "I: 36.0000 along 0.0000, 1.0000", "J: 4.0000 along"})
        EXPECT_NE(report.find(line), std::string::npos) << line << report;
    type("UCS\nX\n90\nMASSPROP\n1,0,-1\n\nN\n"); // askew there are no moments
    EXPECT_TRUE(hasSaid("Moments are left out"));
    type("UCS\n\nERASE\nALL\n\nSPLINE\n0,0\n5,0\n5,5\n0,5\nC\n\nREGION\nALL\n\nMASSPROP\nALL\n\nN\n");
    const std::string curved = said();
    EXPECT_NE(curved.find("Moments of inertia"), std::string::npos) << curved;
}

TEST_F(SolidCommands, AndRegionsTellTheMomentsOfSmallSectionsFarFromTheOrigin)
{
    // As one outline, and in two parts whose moments are added up
    for (const char* const drawn :
         {"PLINE 450000,5400000 @0.2,0 @0,0.1 @-0.1,0 @0,0.2 @-0.1,0 C\n",
          "PLINE 450000,5400000 @0.2,0 @0,0.1 @-0.2,0 C\nPLINE 450000,5400000.1 @0.1,0 @0,0.2 @-0.1,0 C\n"}) {
        newDrawing();
        type("LUPREC 6\n" + std::string(drawn) + "REGION ALL \nMASSPROP ALL  N\n");
        const std::string report = said();
        EXPECT_NE(report.find("I: 0.000333333 along 0.948683, 0.316228"), report.npos) << report;
        EXPECT_NE(report.find("J: 0.0000833333 along"), report.npos) << report;
        close();
    }
}

// In coordinates of a country sharp panes seemed to cross themselves, and leaning ones to be bent.
TEST_F(SolidCommands, RegionsAreMadeOfPanesFarFromTheOrigin)
{
    const std::string
        sharp = "@1,0 @0,1 ARC 0,0 6.265667,0.005348 12.531334,0\nARC 0,0 6.265667,0.010696 12.531334,0\n",
        leaning = "@1,2,0 @-2,1,1.3 LINE 0,0 0.01,0.003 9,1 7,6 \nARC 7,6 3,7 0,0\n";
    const std::string inMillimetres =
        "4500000000,5700000000 @24000,18000,0 @-34800,-3600,24000\nPLINE 15000,0 17000,0 17000,2000 "
        "15000,2000 C\nZOOM E\nCHAMFER D 100 100\nCHAMFER P L\n";
    for (const std::string& pane :
         {"3512000.123,5401000.377 " + sharp, "3512000.123,5401000.377 " + leaning, inMillimetres}) {
        type("UCS 3 " + pane + "REGION ALL \n");
        EXPECT_TRUE(hasSaid("Regions made: 1")) << pane;
        type("ERASE ALL \nUCS W\n");
    }
    type("UCS 3 3512000.123,5401000.377 @1,2,0 @-2,1,1.3\nLINE 0,0 0.1,0 5,0 5,5 0,5 C\nLINE 3,3 7,3 7,7 3,7 "
         "C\n"
         "REGION ALL \nUNION ALL \nZOOM E\nAREA O L\nUCS W\n");
    EXPECT_TRUE(hasSaid("Area = 37.0000")) << "both lie in one plane";
}

TEST_F(SolidCommands, TellTheirMassHoweverLargeOrFarTheyAre)
{
    type("CYLINDER\n0,0\n1e9\n1e9\nMASSPROP\nALL\n\nN\n");
    EXPECT_TRUE(hasSaid("Volume:                  3.1416E+27")) << said();
    type("ERASE\nALL\n\nCYLINDER\n1e9,1e9\n5\n3\nMASSPROP\nALL\n\nN\n");
    EXPECT_TRUE(hasSaid("I: 2945.24")) << said();
}

TEST_F(SolidCommands, TellTheMomentsOfAllOfThemTogether)
{
    type("BOX\n0,0\n1,1\n1\nBOX\n3,3\n4,4\n1\nMASSPROP\nALL\n\nN\n");
    const std::string report = said();
    // Each has 1/6 about its own axes; their centres are 3 * sqrt(2) apart.
    for (const char* const line :
         {"I: 9.3333 along 0.7071, -0.7071, 0.0000", "J: 0.3333 along 0.7071, 0.7071, 0.0000",
          "K: 9.3333 along 0.0000, 0.0000, 1.0000"})
        EXPECT_NE(report.find(line), std::string::npos) << line << report;
    type("LUPREC\n0\nMASSPROP\nALL\n\nN\n");
    EXPECT_TRUE(hasSaid("along 0.7071, -0.7071, 0.0000")) << "lengths without decimals";
}

TEST_F(SolidCommands, AreSlicedAndHaveSections)
{
    addBox({1, 1, 0});
    type("SECTION\nALL\n\nYZ\n2,0\nLIST\nL\n\n");
    EXPECT_TRUE(hasSaid("REGION"));
    type("ERASE\nL\n\nSLICE\nALL\n\n2,0\n2,9\n5,0\n"); // an upright cut, its right side stays
    EXPECT_EQ(volumes(), Volumes{18});
    type("U\nSLICE\nALL\n\nXY\n0,0,0.5\n\n"); // both sides stay
    EXPECT_EQ(volumes(), (Volumes{18, 6}));
    type("U\n-LAYER\nM\nOTHER\n\nSLICE\nALL\n\nXY\n0,0,0.5\n\n(cdr (assoc 8 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\n\"0\"\n")); // the new half is on the layer of the old one
    type("U\nSLICE\nALL\n\nYZ\n20,0\n0,0\n");
    EXPECT_TRUE(hasSaid("doesn't cut: 1"));
    EXPECT_EQ(volumes(), Volumes{24});
    type("BOX\n30,0,0\n31,1,1\nSLICE\nALL\n\nYZ\n20,0\n0,0\n");
    EXPECT_TRUE(hasSaid("doesn't cut: 2"));
}

TEST_F(SolidCommands, HaveSectionsOfOnePieceAlsoAlongTheirFaces)
{
    type("MODEL\nBOX 0,0 10,10 5\n(setq body (entlast))\nBOX 0,0,3 10,4,5\nSUBTRACT !body\n\nL\n\n"
         "CYLINDER 5,7 1 1.5\nSUBTRACT !body\n\nL\n\n");
    const struct {
        const char *plane, *length;
    } cases[] = {{"ZX 0,4,0", "perimeter = 30.0000"},  // along the riser
                 {"XY 0,0,3", "perimeter = 40.0000"},  // along the tread
                 {"ZX 0,8,0", "perimeter = 30.0000"}}; // touching the hole
    for (const auto& [plane, length] : cases) {
        type(std::string("SECTION !body\n\n") + plane + "\n");
        said();
        type("AREA O L\nERASE L \n");
        const std::string answer = said();
        EXPECT_NE(answer.find(length), std::string::npos) << plane << answer;
    }
}

TEST_F(SolidCommands, ThatLeanAreUnitedWithWhatIsInsideThemAndNotWithTheirNeighbours)
{
    type("BOX\n0,0,0\n20,2,2\nBOX\n0,4,0\n20,6,2\nSPHERE\n10,1,1\n0.5\nROTATE\nALL\n\n0,0\n45\n");
    type("UNION\nALL\n\n(setq beams (entlast))\n");
    EXPECT_EQ(volumes(), Volumes{160});
    type("SPHERE\n0,0,1\n1\nSUBTRACT\n!beams\n\nL\n\n"); // only a corner of the first
    EXPECT_EQ(volumes().size(), 1u);
    EXPECT_NEAR(volumes().front(), 160 - std::numbers::pi / 3, 1e-3);
}

TEST_F(SolidCommands, TurnedSplinesAreRoundWhereTheyAreCutAcross)
{
    type("SPLINE\n0,3\n5,5\n9,3\n\nREVOLVE\nL\n\n0,0\n9,0\n90\nSECTION\nL\n\nYZ\n4,0\nLIST\nL\n\n");
    EXPECT_TRUE(hasSaid("ARC")) << said();
    type("ERASE\nALL\n\nSPLINE\n0,3\n5,5\n9,3\n\nLINE\n0,3\n0,0\n9,0\n9,3\n\nREGION\nALL\n\n");
    type("REVOLVE\nL\n\n0,0\n9,0\n\nSECTION\nL\n\nYZ\n4,0\nEXPLODE\nL\n\nLIST\nL\n\n");
    EXPECT_TRUE(hasSaid("CIRCLE")) << said();
    type("ERASE\nL\n\nSLICE\nALL\n\nYZ\n4,0\n0,0\nXEDGES\nALL\n\n(sslength (ssget \"X\" '((0 . "
         "\"CIRCLE\"))))\n");
    EXPECT_TRUE(hasSaid("\n2\n")) << said(); // both ends
}

// The kernel's own lines there leave the plane by a hair.
TEST_F(SolidCommands, SectionsThroughRoundedJointsLieInTheirPlane)
{
    for (const char* const across : {"XY ", "3 0,0 10<30 0,0,9"}) {
        type("OSMODE 0\nZOOM W -100,-100 100,100\nDELOBJ 1\nCYLINDER 0,0,-20 20 40\n(setq c (entlast))\n");
        type("LINE 0,0 40,0 \n(setq w (entlast))\nCIRCLE 90,0 5\nSWEEP L  !w\nUNION !c L \n");
        type("VPOINT 1,0,0\nFILLETEDGE R 2 20,0,5  PLAN \nROTATE !c  0,0 30\nSECTION !c  " +
             std::string(across) + "\n");
        type("(setq cut (entlast))\nMASSPROP !cut  N\n");
        const std::string told = said(), area = told.substr(told.find("Area:"), 40);
        type("COPY !cut  0,0 0,0 \nMASSPROP L  N\n");
        EXPECT_TRUE(hasSaid(area)) << "its copy is another one, or none: " << said();
        type("ERASE !c L \nEXPLODE !cut \nJOIN ALL \n(cdr (assoc 0 (entget (entlast))))\n");
        EXPECT_TRUE(hasSaid("\"LWPOLYLINE\"")) << across;
        type("ERASE ALL \n");
    }
}

// Whoever takes their outlines needs axes and a centre: the kernel knows splines there.
TEST_F(SolidCommands, EllipticOnesGiveEllipses)
{
    const std::string leaning = "3 0,0,4 1,0,5 0,1,4.5",
                      axes = "Major axis: 3.9594\n        Minor axis: 2.8414";
    for (const std::string& made :
         {"SECTION L  " + leaning + "\nEXPLODE L \n", "SLICE L  " + leaning + " 0,0,0\nXEDGES L \n",
          "SLICE L  " + leaning +
              " 0,0,0\n(setq body (entlast))\nELLIPSE 0,0,20 5,0,20 3\nPROJECTGEOMETRY L  !body\nU\n"}) {
        type("OSMODE 0\nELLIPSE 0,0 5,0 3\nEXTRUDE L  10\n" + made + "LIST ALL \n");
        const std::string listed = said();
        EXPECT_NE(listed.find(axes), listed.npos) << listed;
        EXPECT_EQ(listed.find("SPLINE"), listed.npos) << listed;
        type("ERASE ALL \n");
    }
}

// Simple routers know no other direction, and drill the rest mirrored.
TEST_F(SolidCommands, TheirLevelCurvesLookUp)
{
    const std::string plate = "BOX 0,0,0 90,90 18\nCYLINDER 30,20,30 5 -60\nSUBTRACT 45,0 \n30,25 \n",
                      half = "ELLIPSE A 0,0 90,0 20 180 360\nLINE 0,0 90,0 \nREGION ALL \nEXTRUDE L  -9\n";
    for (const std::string& made :
         {plate + "SECTION ALL  XY 0,0,9\nEXPLODE L \n", plate + "XEDGES ALL \n", half + "XEDGES ALL \n",
          std::string("CIRCLE 30,20 5\nEXTRUDE MO SU L  -9\nSECTION L  3 0,0,-3 0,9,-3 9,0,-3\n")}) {
        newDrawing();
        type("OSMODE 0\nZOOM W -9,-30 99,99\nDELOBJ 1\n" + made);
        int round = 0;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            const auto* const circle = ZrDbCircle::cast(walk.impEntity());
            const auto* const ellipse = ZrDbEllipse::cast(walk.impEntity());
            round += circle || ellipse;
            if (circle || ellipse) {
                EXPECT_GT((circle ? circle->normal() : ellipse->normal()).z, 0.9) << made;
            }
            if (ZrDbExtents room; ellipse && ellipse->getGeomExtents(room) == Zorv::eOk) {
                EXPECT_LT(room.maxPoint().y, 1e-6) << made;
            }
        }
        EXPECT_GT(round, 0) << made << said();
        close();
    }
    type("EXTRUDE MO SO\n\n"); // as other tests need it
}

TEST_F(SolidCommands, WhatIsOpenHasLinesForASection)
{
    type("CIRCLE\n5,5\n2\nEXTRUDE\nMO\nSU\nL\n\n6\nSECTION\nALL\n\nXY\n0,0,3\n(cdr (assoc 0 (entget "
         "(entlast))))\n");
    EXPECT_TRUE(hasSaid("\"CIRCLE\"")) << said();
    type("EXTRUDE\n");
    EXPECT_TRUE(hasSaid("Closed curves become surfaces")); // it stays so until somebody chooses anew
    type("MO\nSO\n\x1b"
         "ERASE\nALL\n\nMESHTYPE\n1\nLINE\n0,0\n6,0\n\nLINE\n0,4\n6,4\n\nRULESURF\n1,0\n1,4\n"
         "SECTION\nL\n\nYZ\n2,0\nLENGTHEN\n2,1\n\n");
    EXPECT_TRUE(hasSaid("4.0000")) << said();
    type("\x1b\x1b"
         "ERASE\nALL\n\nUCS\nX\n30\nPLINE\n1,1\n5,1\n5,5\n\nEXTRUDE\nL\n\n3\nSECTION\nL\n\nXY\n0,0,"
         "1\n"
         "(cdr (assoc 0 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"LWPOLYLINE\"")) << "in one piece in a plane that leans";
    type("ERASE ALL \nUCS W\nPFACE 0,0,0 10,-5,0 10,5,0 -10,20,0 -10,5.000001,0 \n1 2 3 \n3 4 5 \n\n"
         "CONVTOSURFACE ALL \n");
    said();
    type("SECTION ALL \nYZ 0.000002,0,0\nSELECT ALL \n");
    EXPECT_TRUE(hasSaid("2 found")) << "the surface and one line, without a speck at the corner";
}

// One that cuts off a corner, comes back in and ends there: it had left a slit, and the piece had no
// triangles.
TEST_F(SolidCommands, AreWholeWhereASurfaceEndsWithinThem)
{
    type(
        "BOX 0,0 100,60 20\nZOOM -20,-20 120,90\nPLINE -10,40,-10 20,70 60,70 60,30\n\nEXTRUDE MO SU L \n40\n"
        "SLICE 100,0  S L B\nERASE 60,70 \nSOLIDEDIT B C 100,0\nX X\n");
    EXPECT_TRUE(hasSaid("The solid is sound"));
    Volumes pieces = volumesOf(database());
    std::ranges::sort(pieces);
    ASSERT_EQ(pieces.size(), 2U);
    EXPECT_NEAR(pieces[0], 1000, 1e-3);
    EXPECT_NEAR(pieces[1], 119000, 1e-3);
    type("EXTRUDE MO SO\n\n");
}

TEST_F(SolidCommands, AreSlicedBySurfaces)
{
    addBox({1, 1, 0});
    type("LINE\n2,0,-1\n2,6,-1\n\nEXTRUDE\nL\n\n9\nSLICE\n1,2\n\nSurface\n1,2\n2,0.5\n");
    EXPECT_TRUE(hasSaid("no surface"));
    type("4,1\n"); // the piece on that side
    EXPECT_EQ(volumes(), Volumes{18});
    type("U\nSLICE\n1,2\n\nSurface\n2,0.5\nBoth\n");
    EXPECT_EQ(volumes(), (Volumes{6, 18}));
    type("SLICE\n5,2\n\nSurface\n2,0.5\n");
    EXPECT_TRUE(hasSaid("can't part: 1"));
    type("ERASE\nALL\n\nBOX\n0,0\n2,2\n2\nBOX\n4,0\n6,2\n2\n(setq both (ssget \"X\"))\nPLANESURF\n-1,-1,1\n"
         "9,9,1\nSLICE\n!both\n\nSurface\n(entlast)\n\n\x1b(getvar \"CMDNAMES\")\n");
    EXPECT_TRUE(hasSaid("\"\"")) << "Escape ends it: " << said();
    EXPECT_EQ(volumes(), (Volumes{4, 8, 4})) << "one is cut, the other stays whole";
    type("ERASE\nALL\n\nBOX\n1,1\n5,4\n2\n(setq box (entlast))\nPLANESURF\n0,0,0.5\n9,9,0.5\n"
         "SLICE\n!box\n\nSurface\n0,3\n0,3\n");
    EXPECT_TRUE(hasSaid("none of the pieces")) << said();
    type("1,2\n(cdr (assoc 0 (entget box)))\n");
    EXPECT_TRUE(hasSaid("\"3DSOLID\"")) << "it is still that object: " << said();
    EXPECT_EQ(volumes(), Volumes{18}) << "the upper one, as seen from above";
}

TEST_F(SolidCommands, RegionsComeFromClosedCurves)
{
    type("PLINE\n1,1\n5,1\n5,4\n1,4\nC\nCIRCLE\n3,2.5\n1\nCIRCLE\n3,2.5\n1\nLINE\n9,9\n10,9\n\n");
    type("REGION\nALL\n\n");
    EXPECT_TRUE(hasSaid("Regions made: 2")) << "equal ones count once";
    type("SUBTRACT\n1,2\n\n4,2.5\n\nLIST\nALL\n\n");
    const std::string listed = said();
    EXPECT_NE(listed.find("REGION"), std::string::npos);
    EXPECT_NE(listed.find("LINE"), std::string::npos) << "what bounds nothing stays";
    EXPECT_EQ(listed.find("CIRCLE"), std::string::npos);
    type("ERASE ALL \nCIRCLE 0,0 2\n(sssetfirst nil (ssget \"L\"))\nREGION\n");
    EXPECT_TRUE(hasSaid("Regions made: 1")) << "of what was clicked first";
}

TEST_F(SolidCommands, RegionsStayOnTheLayersOfTheCurvesThatTheyReplace)
{
    type("(defun layers () (apply 'strcat (mapcar '(lambda (l) (if (ssget \"_X\" (list '(0 . \"REGION\") "
         "(cons 8 "
         "l))) l \"-\")) '(\"CUT\" \"HIDE\" \"NOW\"))))\n"
         "-LAYER M CUT\n\nCIRCLE 2,2 1\n-LAYER M HIDE\n\nLINE 5,5 9,5 9,9 \nLINE 9,9 5,5 \n-LAYER M NOW\n\n"
         "REGION ALL \n(layers)\n");
    EXPECT_TRUE(hasSaid("\"CUTHIDE-\"")) << said();
    type("U\nDELOBJ 0\nREGION ALL \n(layers)\n");
    EXPECT_TRUE(hasSaid("\"--NOW\"")) << "beside its curve each is a new object: " << said();
}

// Neighbours may be outlines of their own, or share a line; what goes on beyond them isn't used up.
TEST_F(SolidCommands, RegionsOfNeighboursAreAllThere)
{
    const struct {
        const char* drawn;
        const char* made;
        const char* area;
    } cases[] = {
        {"PLINE 0,0 2,0 2,3 0,3 C PLINE 2,0 4,0 4,3 2,3 C PLINE 4,0 6,0 6,3 4,3 C PLINE 0,3 2,3 2,6 0,6 C ",
         "Regions made: 4", "24.0000"},
        {"LINE 0,0 2,0 4,0 4,3 2,3 0,3 0,0 \nLINE 2,0 2,3 \n", "Regions made: 2", "12.0000"},
        // Halves that end where they begin, at the same place.
        {"PLINE 0,0 3,3 0,3 0,0 \nMIRROR L \n0,0 0,1 N\n", "Regions made: 2", "9.0000"},
        {"LINE 0,0 2,0 4,0 4,3 0,3 0,0 \nLINE 2,0 2,2 \n", "Regions made: 1", "12.0000"},
        {"CIRCLE 0,0 2 LINE 2,0 5,0 \n", "Regions made: 1", "12.5664"},
        {"LINE 0,0,5 2,0,5 2,3,5 0,3,5 0,0,5 \nLINE 0,0 2,0 2,3 0,3 0,0 \n", "Regions made: 2", "6.0000"},
        // Millimeters of a country: the ends of short arcs are exact to one of a thousand only.
        {"(entmake '((0 . \"LWPOLYLINE\") (90 . 4) (70 . 1) (10 4532000000.42 5400000000.71) (42 . 0) "
         "(10 4532001000.32 5400000000.71) (42 . 0.41421356) (10 4532001000.37 5400000000.76) (42 . 0) "
         "(10 4532001000.37 5400000500.71)))\n",
         "Regions made: 1", "249"},
        {"PLINE 4532000000.5,5400000000 4532000004,5400000000 4532000004,5400000003 4532000000,5400000003 "
         "4532000000,5400000000.5 A S 4532000000.1464,5400000000.1464 4532000000.5,5400000000 \n",
         "Regions made: 1", "11.946"},
        // Drawn twice, and not exactly so.
        {"PLINE 468500,5432100 468504,5432101 468502,5432104 C COPY L  0,0 0,0 \nROTATE L  468510,5432100 31 "
         "ROTATE L  468510,5432100 -31 ",
         "Regions made: 1", "7.0000"},
        // A wheel that is turned both ways about its middle.
        {"PLINE 0,0 10,0 10,2 0,2 C ROTATE L  5,1 30 PLINE 0,0 10,0 10,2 0,2 C ROTATE L  5,1 -30 ",
         "Regions made: 2", "40.0000"},
    };
    for (const auto& [drawn, made, area] : cases) {
        type("ERASE ALL \n" + std::string(drawn) + "REGION ALL \n");
        EXPECT_TRUE(hasSaid(made)) << drawn;
        type("MASSPROP ALL \nN\n");
        EXPECT_TRUE(hasSaid(area)) << drawn;
    }
    type("ERASE ALL \nLINE 0,0 5,0 5,5 \nREGION ALL \n");
    EXPECT_TRUE(hasSaid("leave a gap"));
    type("CIRCLE 0,0 2\nREGION ALL \n");
    EXPECT_TRUE(hasSaid("left as they are: 2")) << "beside those that did";
}

TEST_F(SolidCommands, GoToTheProgramThatPrintsThem)
{
    type("3DPRINT\n");
    EXPECT_TRUE(hasSaid("No program"));
    const TemporaryFolder folder;
    const std::string program = folder / "slicer", copy = folder / "copy";
    std::ofstream(program) << "#!/bin/sh\ncp \"$1\" '" << copy << "-new'; mv '" << copy << "-new' '" << copy
                           << "'\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    addBox({0, 0, 0});
    set(L"INSUNITS", 5); // centimetres
    type("(setenv \"ZORV3DPRINT\" \"" + program + "\")\n3DPRINT\nALL\n\n");
    type("(setenv \"ZORV3DPRINT\" \"\")\n");
    for (int tries = 0; tries < 500 && !std::filesystem::exists(copy); ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::ifstream file(copy, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    ASSERT_EQ(bytes.size(), 84u + 12 * 50) << said();
    float highest = 0;
    for (std::size_t triangle = 84; triangle < bytes.size(); triangle += 50)
        for (std::size_t number = 3; number < 12; ++number) {
            float value = 0;
            std::memcpy(&value, &bytes[triangle + number * sizeof value], sizeof value);
            highest = std::max(highest, value);
        }
    EXPECT_NEAR(highest, 40, 1e-3) << "in millimetres";
}

// Parts of blocks had been missing in the file, and others were in it that the clip hides.
TEST_F(SolidCommands, AreWrittenAsTheirReferencesShowThem)
{
    const TemporaryFolder folder;
    const auto boxesWritten = [&] {
        std::filesystem::remove(folder / "a.stl");
        type("STLOUT ALL\n\n\n" + (folder / "a.stl").string() + "\n");
        return (std::filesystem::file_size(folder / "a.stl") - 84) / 50. / 12;
    };
    type("-LAYER M Other\n\nBOX 0,0 5,5 5\n-LAYER S 0\n\nBOX 10,0 15,5 5\nBOX 20,0 25,5 5\n"
         "-BLOCK part\n0,0 ALL\n\n-LAYER M Own\n\n-INSERT part\n0,0 XYZ 1 1 2 0\n-LAYER LO Other\nOFF 0\n\n");
    EXPECT_EQ(boxesWritten(), 3) << "stretched, on a locked layer, on layer 0";
    type("XCLIP ALL\n\nN R -1,-1 12,6\n");
    EXPECT_EQ(boxesWritten(), 2);
    EXPECT_FALSE(hasSaid("Left out"));
    type("-LAYER ON 0\nS 0\n\nERASE ALL\n\nSURFTAB1 24\nPLINE 2,0 3,0 3,10 2,10 C\nLINE 0,0 0,1\n\n"
         "REVSURF 2,2 0,.5\n\n\nPLANESURF 20,0 25,5\n"
         "-BLOCK mixed\n0,0 ALL\n\n-INSERT mixed\n0,0 1 1 0\nSTLOUT ALL\n\n\n" +
         (folder / "b.stl").string() + "\nSURFTAB1 6\n");
    const std::string told = said();
    EXPECT_NE(told.find("nor closed meshes, or are hidden or locked: 1\n"), told.npos) << "the sheet";
    EXPECT_NE(told.find("Converted meshes are smooth"), told.npos);
    EXPECT_NE(told.find("smaller than drawn, by up to 8.3 percent"), told.npos) << told;
}

TEST_F(SolidCommands, AreWrittenAsTriangles)
{
    const TemporaryFolder folder;
    addBox({-2, 1, 0});
    const auto write = [&](const char* form, const char* name) {
        type(std::string("STLOUT\nALL\n\n") + form + "\n" + (folder / name).string() + "\n");
        std::ifstream file(folder / name, std::ios::binary);
        return std::string{std::istreambuf_iterator<char>(file), {}};
    };
    EXPECT_EQ(write("", "a.stl").size(), 84u + 12 * 50);
    EXPECT_FALSE(hasSaid("round faces"));
    type("INSUNITS 6\n");
    const std::string text = write("T", "b.stl");
    EXPECT_TRUE(hasSaid("scale it by 1000 there"));
    EXPECT_TRUE(text.starts_with("solid"));
    EXPECT_EQ(text.find("vertex -"), std::string::npos) << "printers take only places above 0";
    // Also in blocks, in their rows, and joined where they touch.
    type("-BLOCK\npart\n0,0\nALL\n\nMINSERT\npart\n10,0\n1\n1\n0\n1\n2\n20\nLINE 0,0 1,0 \n");
    EXPECT_EQ(write("", "c.stl").size(), 84u + 2 * 12 * 50);
    EXPECT_TRUE(hasSaid("hidden or locked: 1")) << "the line";
    type("STLOUT\nLast\n\n");
    EXPECT_TRUE(hasSaid("no solid and no closed mesh"));
    cancel();
    type("STLOUT\nALL\n\n\n/nowhere/a.stl\n");
    cancel();
    EXPECT_TRUE(hasSaid("/nowhere/a.stl can't be written"));
    type("ERASE ALL \nCYLINDER 0,0 16 6\n");
    const std::size_t sides = (write("", "round.stl").size() - 84) / 50 / 4 + 1;
    EXPECT_NEAR(16 * (1 - std::cos(M_PI / static_cast<double>(sides))), 0.011, 0.0005);
    EXPECT_TRUE(hasSaid("up to 0.012 off round faces. FACETRES, now 1 of 10")) << said();
    // Each edge of a spring is run along as often in one direction as in the other: there are no gaps.
    type("ERASE\nALL\n\nHELIX\n0,0\n3\n3\nTurns\n3\n6\nCIRCLE\n8,8\n0.5\nSWEEP\nMOde\nSOlid\n8.5,8\n\n3,0\n");
    const std::string spring = write("", "d.stl");
    using Corner = std::array<float, 3>;
    std::map<std::pair<Corner, Corner>, int> loose;
    for (std::size_t triangle = 84; triangle < spring.size(); triangle += 50) {
        std::array<Corner, 3> corners;
        std::memcpy(corners.data(), &spring[triangle + sizeof(Corner)], sizeof corners);
        for (std::size_t i = 0; i < 3; ++i) {
            const Corner &from = corners[i], &to = corners[(i + 1) % 3];
            loose[std::minmax(from, to)] += (from < to) - (to < from);
        }
    }
    EXPECT_GT(loose.size(), 1000u);
    EXPECT_TRUE(std::ranges::all_of(loose, [](const auto& each) { return each.second == 0; }));
}

// In a file's seven digits both sides of the wall had fallen together.
TEST_F(SolidCommands, KeepTheirThicknessAsTrianglesWhereTheMapHasThem)
{
    const TemporaryFolder folder;
    const auto volumeWritten = [&](const char* name) {
        type("STLOUT ALL\n\n\n" + (folder / name).string() + "\n");
        std::ifstream file(folder / name, std::ios::binary);
        file.seekg(84);
        double volume = 0;
        for (std::array<float, 13> numbers; file.read(reinterpret_cast<char*>(numbers.data()), 50);) {
            const auto corner = [&](std::size_t at) {
                return ZrGeVector3d(numbers[at], numbers[at + 1], numbers[at + 2]);
            };
            volume += corner(3).dotProduct(corner(6).crossProduct(corner(9))) / 6;
        }
        return volume;
    };
    type("BOX 3512340.1,5412340.1 @10,0.24 2.75\n");
    EXPECT_NEAR(volumeWritten("a.stl"), 10 * 0.24 * 2.75, 1e-3);
    EXPECT_TRUE(hasSaid("Moved by -3512340.1000, -5412340.1000, 0.0000 in the file: so far"));
    type("ERASE ALL\n\nBOX 3000,3000,1 @10,10 10\n");
    EXPECT_NEAR(volumeWritten("b.stl"), 1000, 1);
    EXPECT_FALSE(hasSaid("Moved by")) << "parts of one thing are printed where they belong";
}

// The kernel leaves out parts of such faces, or covers their holes, and reports success.
TEST_F(SolidCommands, HaveWholeFacesInShadedViewsAndFiles)
{
    const char* const drawn[] = {
        "TORUS 0,0,0 8 1\nCYLINDER 8,0,1 2 1\nUNION ALL\n\n",
        "SPHERE 0,0,0 2\n(setq ball (entlast))\nWEDGE 0,-1,-2 1,0.5,-2 4\n(command \"SUBTRACT\" ball \"\" "
        "(entlast) \"\")\n",
        "WEDGE 0,0 5,7 6\nSPHERE 0,6,0 6\nUNION ALL\n\n", // their edges meet at the pole
        "UCS X 90\nSPLINE 9,0 10,1 11,0 10,-1 C\n\nUCS W\n(command \"REVOLVE\" (entlast) \"\" \"0,0\" "
        "\"0,0,1\" 360)\n",
        "(setq rings (ssadd) turn 0)\n"
        "(repeat 4 (command \"UCS\" \"W\" \"UCS\" \"Z\" (setq turn (+ turn 90)) \"UCS\" \"X\" 90 \"CIRCLE\" "
        "\"9,0\" 1) (ssadd (entlast) rings))\nUCS W\nCIRCLE 0,0 9\n"
        "(command \"LOFT\" rings \"\" \"P\" (entlast))\n",
    };
    for (const char* const each : drawn) {
        type(each);
        const double volume = onlyVolumeOf(database());
        EXPECT_GT(volume, 25) << each;
        for (const double fineness : {1000, 3000})
            EXPECT_NEAR(onlyCutVolumeOf(database(), fineness), volume, 0.05 * volume) << each << fineness;
        type("ERASE ALL\n\n");
    }
}

// The kernel would make ten times as many of a pipe, and take a minute for one with a thin wall.
TEST_F(SolidCommands, HaveNoMoreTrianglesThanTheyNeedWhereTheyBend)
{
    const TemporaryFolder folder;
    type("PLINE 0,0 20,0 A 30,10 L 30,20 \n(setq path (entlast))\nCIRCLE 0,0 0.4\n"
         "(command \"SWEEP\" (entlast) \"\" \"Scale\" 1.5 path)\n");
    type("STLOUT ALL\n\n\n" + (folder / "pipe.stl").string() + "\n");
    EXPECT_LT(std::filesystem::file_size(folder / "pipe.stl"), 84 + 50 * 5000);
    const double volume = onlyVolumeOf(database());
    EXPECT_NEAR(onlyCutVolumeOf(database(), 10000), volume, 0.02 * volume);
}

// A hood from a rectangle to a circle: the finer it was cut, the fewer triangles were left within its sides.
TEST_F(SolidCommands, AreCutInsideTheirTwistedFaces)
{
    type("PLINE 0,0 12,0 12,8 0,8 C\n(setq a (entlast))\nCIRCLE 6,4,5 1.5\nLOFT MO SO !a (entlast)\n\nR\n");
    const double volume = onlyVolumeOf(database());
    for (const double fineness : {1e3, 1e4, 3e4})
        EXPECT_NEAR(onlyCutVolumeOf(database(), fineness), volume, 2e-3 * volume) << fineness;
}

// Triangles from end to end of a straight border lay off the roof that rises from it: by a tenth of its wall.
TEST_F(SolidCommands, AreCutAlongTheStraightBordersOfTwistedFaces)
{
    for (const char* const roof : {"3DPOLY 0,0,0 10,0,3 10,10,0 0,10,3 C SURFPATCH CU L\n\n",
                                   "ARC -5,0,0 0,3,0 5,0,0\n(setq a (entlast))\nLINE -5,0,8 5,0,8 \n"
                                   "LOFT MO SU !a (entlast)\n\n\n"}) {
        type(std::string(roof) + "THICKEN L\n\n0.1\n");
        const double volume = onlyVolumeOf(database());
        EXPECT_NEAR(onlyCutVolumeOf(database(), 3e4), volume, 1e-3 * volume) << roof;
        type("ERASE ALL\n\n");
    }
    type("EXTRUDE MO SO\n\n"); // as other tests need it
}

// The kernel left out the last triangle of a tiny dome. A larger one ends in a flat ring, whose two borders a
// line joins.
TEST_F(SolidCommands, CloseWhereTheyEndInDomes)
{
    for (const char* const dome :
         {"(entmakex '((0 . \"LWPOLYLINE\")(90 . 3)(70 . 1)(10 0.02018645962 0.004470588591)(42 . -0.1)"
          "(10 -0.01078817083 0.007482110631)(42 . 0.0)(10 0.002102940985 -0.01237701917)(42 . -0.1)))\n"
          "EXTRUDE L\n\n0.0243\nSPHERE 0,0,-0.0902 0.1145\nINTERSECT ALL\n\n",
          "CIRCLE 0,0 30 ZOOM E\nEXTRUDE MO SU L\n\n20\nVPOINT 1,1,1 ZOOM E\nSURFPATCH E 30,0,20\n\nCON "
          "G1\n\n"
          "THICKEN L\n\n-1\n"}) {
        type(dome);
        EXPECT_TRUE(areWrittenClosed()) << dome;
        type("ERASE ALL\n\nFACETRES 0.5\nEXTRUDE MO SO\n\n"); // as other tests need it
    }
}

// A ball as wide as its bar, a groove up to the rim of a pin, a ring that lies against a wall: they touch in
// a point besides. Skins had been torn there, though each solid was called sound.
TEST_F(SolidCommands, CloseWhereTheyAlsoTouchInAPoint)
{
    struct Case {
        const char *one, *other, *command;
        double volume;
    };
    for (const auto& [one, other, command, volume] :
         // The kernel crashes as it cuts this one into triangles. It had hung at the next solid but one.
         {Case{"SPHERE -10,10,0 5", "BOX -10,0,-10 10,10,-10 10", "INTERSECT ALL\n\n", 65.44985},
          {"BOX 0,0 10,10 20", "SPHERE 5,5,10 5", "SUBTRACT !a\n\n!b\n\n", 1476.4012},
          {"BOX -10,2.5,-15 10,7.5,-15 20", "TORUS 0,10,-5 10 2.5", "UNION ALL\n\n", 3037.682}}) {
        type(std::string(one) + "\n(setq a (entlast))\n" + other + "\n(setq b (entlast))\n" + command);
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 1e-3) << other;
        EXPECT_TRUE(areWrittenClosed()) << other;
        type("ERASE ALL\n\n");
    }
}

// A branch of a pipe, cut off where the pipe's seam runs through its mouth.
TEST_F(SolidCommands, HaveNoLineWhereTheirCutterHadItsSeam)
{
    type("CYLINDER 0,0,-4 1 8\n(setq pipe (entlast))\nCYLINDER 0,0,0 0.75 A 5,0,5\n(setq branch (entlast))\n"
         "SUBTRACT !branch\n\n!pipe\n\nXEDGES !branch\n\n(if (ssget \"X\" '((0 . \"LINE\"))) \"It has "
         "one\")\n");
    EXPECT_TRUE(hasSaid("nil")) << said();
}

// As the back of a coin, which is turned over. The step that stayed couldn't be removed, and no edge beside
// it was rounded.
TEST_F(SolidCommands, HaveNoLineWhereTurnedOnesLieFlush)
{
    struct Case {
        const char *below, *above;
        std::size_t faces;
    };
    const Case cases[] = {
        {"CYLINDER 0,0 20 -16", "CYLINDER 0,0 20 3", 3},
        {"CONE 0,0 10 T 8 10", "CONE 0,0,10 8 T 6 10", 3},
        {"SPHERE 0,0 10\nSLICE L \nXY 0,0,4\n0,0,-5", "SPHERE 0,0 10\nSLICE L \nXY 0,0,4\n0,0,5", 1},
        {"(command \"SUBTRACT\" (progn (command \"CYLINDER\" '(0 0) 10 -5) (entlast)) \"\""
         " (progn (command \"CYLINDER\" '(0 0) 6 -5) (entlast)) \"\")",
         "CYLINDER 0,0 10 5\n(setq whole (entlast))\nCYLINDER 0,0 6 5\nSUBTRACT !whole \nL ", 4},
    };
    for (const auto& [below, above, faces] : cases) {
        type(below + std::string("\n(setq below (entlast))\n") + above +
             "\nROTATE L \n0,0 17\n(command \"UNION\" below (entlast) \"\")\n");
        EXPECT_EQ(faceCountsOf(database()), std::vector{faces}) << below;
        type("ERASE ALL \n");
    }
    type("CYLINDER 0,0 20 -16\nCYLINDER 0,0 20 3\nROTATE L \n0,0 17\nUNION ALL \nVPOINT 1,-1,1\nZOOM E\n");
    const double sharp = onlyVolumeOf(database());
    type("FILLETEDGE R 2 (polar '(0 0 3) -0.7 20)   \n");
    EXPECT_NEAR(sharp - onlyVolumeOf(database()), 105.4, 0.1) << said();
}

// Half a plate is drawn, mirrored and united: no line may stay between the halves.
TEST_F(SolidCommands, UniteARegionWithItsMirrorImage)
{
    type("PLINE 0,0 5,0 5,4 0,4 C REGION ALL \nMIRROR ALL  0,0 0,1 No\nUNION ALL \nAREA Object 5,2\n");
    EXPECT_TRUE(hasSaid("Area = 40.0000, perimeter = 28.0000"));
}

TEST_F(Drafting, SlicesLoseNothingWhereTheyGrazeAHole)
{
    set(L"DELOBJ", 0);
    set(L"OSMODE", 0);
    type(R"((setq slab (progn (command "BOX" "0,0,0" "12700,5080,0" 650) (entlast)))
(setq hole (progn (command "CYLINDER" "3810,1270,0" 254 650) (entlast)))
(command "CYLINDER" "1270,3810,0" 254 650)
(command "SUBTRACT" slab "" hole (entlast) "")
(command "SPLINE" "-60000,15" "-6000,2902" "0,4866" "6000,-610" "15000,5718" "60000,1385" "" "" "")
(command "MOVE" (entlast) "" "0,0,0" "0,0,-30000")
(command "EXTRUDE" "MO" "SU" (entlast) "" 90000)
)");
    const auto volume = [&] {
        const Volumes all = volumesOf(database());
        return std::accumulate(all.begin(), all.end(), 0.);
    };
    const double whole = volume();
    type("(command \"SLICE\" slab \"\" \"S\" (entlast) \"B\")\n");
    EXPECT_NEAR(volume(), whole, 1e-6 * whole);
    EXPECT_EQ(volumesOf(database()).size(), 3U);
    set(L"DELOBJ", 3);
    type("EXTRUDE MO SO\n\n");
}

// One that lies wholly inside is cut out as it is, and with it a smaller room that was there before.
TEST_F(SolidCommands, TakeRoomsOutOfHulls)
{
    type("(foreach s '((8 9 9) (90 36 35) (300 48 45) (510 30 32) (592 8 12))\n"
         "(command \"_UCS\" \"_O\" (list (car s) 0 0) \"_UCS\" \"_Y\" 90 \"_ELLIPSE\" \"_C\" '(0 0 0)\n"
         "(list 0 (cadr s) 0) (list (last s) 0 0) \"_UCS\" \"_W\"))\nZOOM E\nLOFT ALL\n\n\n(setq hull "
         "(entlast))\n");
    const double whole = onlyVolumeOf(database());
    for (const double size : {0.9, 0.95}) {
        type("COPY !hull  0,0 0,0 \nSCALE (entlast)  300,0 " + std::to_string(size) +
             "\nSUBTRACT !hull  (entlast) \n");
        EXPECT_NEAR(onlyVolumeOf(database()), whole * (1 - std::pow(size, 3)), 1e-2) << size << said();
    }
}

// The frame of a folding bicycle, cut at its joint. That its walls cross there had been missed, and both were
// gone; and what was left of the one had gaps at its corners, and more volume than before.
TEST_F(SolidCommands, ShareAndLoseWhatTheHalvesOfAFoldedTubeTakeOfEachOther)
{
    type("CIRCLE 0,-500 11\nCIRCLE 0,-500 9.5\nREGION ALL \n"
         "(setq s (ssget \"X\" '((0 . \"REGION\"))) wall (ssname s 0))\nSUBTRACT !wall\n\n(ssname s 1)\n\n"
         "VPOINT 1,-1,0.8\nLINE 700,0,300 200,0,300 -185,0,960 -185,580,960 \nZOOM E\nFILLET R 60\n"
         "FILLET 600,0,300 25,0,600\nFILLET 25,0,600 -185,300,960\nJOIN ALL \n"
         "SWEEP !wall\n\n(ssname (ssget \"X\" '((0 . \"SPLINE\"))) 0)\n"
         "(command \"_SLICE\" (entlast) \"\" \"_3points\" '(20 0 608.571428) '(20 100 608.571428)"
         " '(26 0 612.071428) \"_Both\")\n"
         "(setq two (ssget \"X\" '((0 . \"3DSOLID\"))) lower (ssname two 0) upper (ssname two 1))\n"
         "UCS 3 20,0,608.571428 20,0,700 120,0,608.571428\nROTATE !upper\n\n0,0 90\nUCS W\n");
    const Volumes halves = volumes();
    ASSERT_EQ(halves.size(), 2U) << said();
    constexpr double shared = 126.807;
    type("INTERSECT !lower !upper \n");
    EXPECT_NEAR(onlyVolumeOf(database()), shared, 0.01) << said();
    type("U\nSUBTRACT !upper\n\n!lower\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()), std::ranges::max(halves) - shared, 0.01) << said();
}

// A pin that is pressed into a hole with a rounded mouth, and ends where the rounding does.
TEST_F(SolidCommands, MeetFlushWithTheBorderOfARounding)
{
    constexpr double shared = 11.955638;
    type("BOX 0,0,24 60,60,40\nZOOM E\n(setq plate (entlast))\nCYLINDER 30,30 8 60\nSUBTRACT !plate\n\nL\n\n"
         "FILLETEDGE R 4 30,22,24\n\n\n");
    const double plate = onlyVolumeOf(database());
    type("CYLINDER 30,30 8.25 28\nUNION ALL\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()), plate + 28 * 8.25 * 8.25 * std::numbers::pi - shared, 1e-3)
        << said();
}

// What reaches through the skin by a tenth of a millimeter had been taken for a room within.
TEST_F(SolidCommands, TellARoomInAHullFromOneThatReachesThroughItsSkin)
{
    type("(defun ribs (all) (setq set (ssadd)) (foreach s all (ssadd (entmakex (list '(0 . \"ELLIPSE\")"
         " (list 10 (car s) 0 0) (list 11 0 (cadr s) 0) (cons 40 (/ (caddr s) (cadr s)))"
         " '(210 1.0 0.0 0.0))) set)))\n"
         "(ribs '((0 30. 14) (40 36. 16) (80 34. 15) (120 28. 12)))\nZOOM E\nLOFT !set\n\n\n"
         "(setq hull (entlast))\n(ribs '((1 30. 14) (40 36.1 16.1) (80 33.9 14.9) (119 27.9 12)))\n"
         "LOFT !set\n\n\n(setq room (entlast))\n");
    const double whole = volumes().front();
    type("INTERSECT !hull !room\n\n");
    const double within = onlyVolumeOf(database());
    type("U\nSUBTRACT !hull\n\n!room\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()), whole - within, 1);
}

// At its corners six tubes end in each other. The kernel made a body that had neither weight nor triangles.
TEST_F(SolidCommands, UniteTheTubesOfAMast)
{
    type("(defun corner (k h / a r) (setq a (/ (* k pi) 1.5) r (- 700 (/ h 50.0)))\n"
         "(list (* r (cos a)) (* r (sin a)) h))\n"
         "(defun tube (p r q / a) (command \"CYLINDER\" p r \"A\" q) (setq a (entlast))\n"
         "(command \"CYLINDER\" p (- r 3) \"A\" q) (command \"SUBTRACT\" a \"\" (entlast) \"\"))\n"
         "(foreach k '(0 1 2) (tube (corner k 0) 30 (corner k 1500))\n"
         "(tube (corner k 0) 17 (corner (1+ k) 1500)) (tube (corner (1+ k) 0) 17 (corner k 1500)))\n");
    const Volumes tubes = volumes();
    ASSERT_EQ(tubes.size(), 9U);
    type("UNION ALL \n");
    ASSERT_EQ(volumes().size(), 1U);
    const double sum = std::accumulate(tubes.begin(), tubes.end(), 0.);
    EXPECT_NEAR(volumes().front(), 0.9935 * sum, 1e-4 * sum); // less where they cross
    EXPECT_TRUE(areWrittenClosed());
}

// A paddle's blade, and a body of its own outline, which runs along its skin less than 1 mm away.
class Blades : public SolidCommands
{
protected:
    void draw(const std::string& ribs)
    {
        type("SPLINE 0,80.5 80,93.5 180,97.5 300,84.5 400,51.25 500,14.5 E 0\nLINE 500,14.5 600,14.5\n\n"
             "LINE 0,0 0,80.5\n\nLINE 600,14.5 600,0\n\nMIRROR ALL\n\n0,0 100,0 N\nJOIN ALL\n\n"
             "(setq outline (entlast) all (ssadd))\n"
             "(defun rib (x w h) (ssadd (entmakex (list '(0 . \"ELLIPSE\") (list 10 x 0 0) (list 11 0 w 0)"
             " (cons 40 (/ h w)) '(210 1.0 0.0 0.0))) all))\n" +
             ribs + "\nZOOM E\nLOFT !all\n\n\n(setq body (entlast))\n");
        m_volume = volumes().front();
        type(
            "(command \"_MOVE\" outline \"\" '(0 0 0) '(0 0 -20))\n(command \"_EXTRUDE\" outline \"\" 40)\n");
    }
    double volume() const { return m_volume; }

private:
    double m_volume = 0;
};

TEST_F(Blades, KeepTheirVolumeWhereTheyAreCutWithTheirOutline)
{
    draw("(rib 40 88.118790467 3.18) (rib 120 96.660095050 4.54) (rib 200 96.792929423 5.9)");
    type("(command \"_INTERSECT\" body (entlast) \"\")\n");
    ASSERT_EQ(volumes().size(), 1U);
    EXPECT_NEAR(volumes().front(), volume(), 1e-3 * volume());
}
