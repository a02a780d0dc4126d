// What becomes of hatches when the objects change that bound them.
#include <ctime>
#include <iomanip>
#include <numbers>
#include <sstream>

#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "documents/ZrAxDocLock.h"
#include "hatch/compared_areas.h"
#include "hatch/filled.h"
#include "modules/documents/waiting_followers.h"
#include "scripting/application_input.h"
#include "support/CurveDrafting.h"
#include "support/own_home.h"
#include "support/temporary_folder.h"

namespace
{
class FollowingHatches : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        type("HPGAPTOL 0\nHPNAME SOLID\n");
    }

    std::string hatch() { return hatch(first()); }

    // "area", and "alone" when it follows nothing any more.
    static std::string hatch(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbHatch> hatch(id);
        if (!hatch)
            return "none";
        double area = 0;
        hatch->getArea(area);
        std::ostringstream text;
        text << area << (hatch->associative() ? "" : " alone");
        return text.str();
    }

    std::string hatchBesideTexts()
    {
        std::ostringstream text;
        text << hatch() << ", covers " << std::setprecision(3) << filledBy(first());
        return text.str();
    }

    ZrDbObjectId first() { return first(database()->modelSpaceId()); }
    static ZrDbObjectId first(ZrDbObjectId space)
    {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(space); walk.currentStub(); walk.nextStub())
            if (ZrDbHatch::cast(walk.impEntity()))
                return walk.currentStub();
        return {};
    }
};

const std::string rectangle = "PLINE 0,0 10,0 10,4 0,4 _c\n";
const std::string lines = "LINE 0,0 10,0 \nLINE 10,0 10,4 \nLINE 10,4 0,4 \nLINE 0,4 0,0 \n";
const std::string loops = // crossing each other, and one itself
    "SPLINE 1,1 3,4 5,1 8,5 C\n\nPLINE 0.5,0.5 3.5,0.5 A 3.5,3.5 L 0.5,3.5 C\n";
const std::string roundabout = // at the end of a road, 4 wide, within a plot
    "PLINE 0,0 40,0 40,30 0,30 C\nLINE 10,0 10,15 \nLINE 14,0 14,15 \nARC 14,15 12,25 10,15\n";
const std::string tree = "CIRCLE 0,0 1\nLINE -2,0.2 2.2,-0.2 \n-BLOCK tree\n0,0\n0,1 0,0 \n"
                         "-INSERT tree\n8.2,3.2 1 1 0\n";
const std::string thickWall = rectangle + "PLINE 6.9,-1 7.1,-1 7.1,5 6.9,5 _c\n";
const std::string booth = // closed by itself, and its room by what stands in its opening
    rectangle + "PLINE 2,1 6,1 6,3 2,3 2,2.8 5,2.8 5,1.2 2,1.2 C\n";
const std::string strip = rectangle + "LINE 4,0 4,4 \nLINE 6,0 6,4 \n";
} // namespace

TEST_F(FollowingHatches, NeverRunOutIntoTheNextRoom)
{
    const struct {
        std::string drawn, typed;
        const char* hatch;
    } cases[] = {
        {strip + "HATCH 5,2\n\n", "ERASE 6,2 \n", "8 alone"},
        {strip + "HATCH 5,2\n\n", "MOVE 6,2 \n0,0\n20,0\n", "8 alone"},
        {strip + "HATCH 5,2\n\n", "OFFSET _E _Y 1 6,2 7,2 \n", "12"},
        {strip + "HATCH 5,2\n\n", "MOVE 6,2 \n0,0\n2,0\n", "16"},
        {strip + "HATCH 5,2\n\n", "MIRROR 6,2 \n7,0\n7,4\nY\n", "16"}, // the next room is as large
        {strip + "HATCH 5,2\n\n", "ROTATE 6,2 \n7,2\n180\n", "16"},
        {thickWall + "HATCH 2,2\n\n", "MIRROR 6.9,-1 \n6,0\n6,4\nY\n", "19.6"},
        {thickWall + "HATCH 5,2\n\n", "MOVE 6.9,-1 \n0,0\n-2,0\n", "19.6"}, // onto the clicked place
        {rectangle + "LINE 4,0 4,4 \nARC 6,0 6.3,2 6,4\nHATCH 5,2\n\n", "MIRROR 6.3,2 \n7,0\n7,4\nY\n",
         "15.1964"},
        {rectangle + "LINE 4,0 4,4 \nHATCH 2,2\n\n", "MOVE 4,2 \n0,0\n-3,0\n", "4"}, // over its point
        {rectangle + "(entmake '((0 . \"DIMENSION\") (13 6 1 0) (14 9 1 0) (10 7 2 0)))\n"
                     "LINE 5,-1 5,5 \n(setq wall (entlast))\nHATCH 8,3\n\nSTRETCH C 7,-9 99,99  0,0 2,0\n",
         "ERASE !wall \n", "28 alone"}, // a size was stretched in part
        {lines + "HATCH 5,2\n\n", "BREAK 3,0 5,0\n", "40 alone"},
        {lines + "HATCH 5,2\n\n", // nor into a cupboard
         "(command \"PLINE\" \"0,0\" \"1,0\" \"1,1\" \"0,1\" \"C\" \"BREAK\" \"5,4\" \"F\" \"6,4\" "
         "\"7,4\")\n",
         "40 alone"},
        {lines + "HATCH .5,.5\n\n",
         "(command \"ERASE\" \"10,2\" \"\" \"PLINE\" \"0,0\" \"1,0\" \"1,4\" \"0,4\" \"C\")\n", "40 alone"},
        {strip + "HATCH 5,2\n\n", "(command \"ERASE\" \"6,2\" \"\" \"LINE\" \"4,1\" \"5,1\" \"5,0\" \"\")\n",
         "8 alone"},
        {lines + "HATCH 5,2\n\n",
         "(command \"PLINE\" \"0,0\" \"1,0\" \"1,1\" \"0,1\" \"C\" \"ERASE\" \"10,2\" \"\" "
         "\"LINE\" \"10,0\" \"10,4\" \"\")\n",
         "40"},
        {rectangle + "HATCH 5,2\n\n",
         "(command \"LINE\" \"4,0\" \"4,1\" \"5,1\" \"5,0\" \"C\" \"ERASE\" \"10,2\" \"\")\n", "40 alone"},
        {lines + "HATCH 5,2\n\n", // it was drawn before, as if by hand
         "(command \"LINE\" \"7,0\" \"7,4\" \"\" \"FILLET\" \"R\" \"1\" \"FILLET\" \"8,0\" \"10,2\")\n",
         "39.7854"},
        {rectangle + "PLINE 1,1 9,1 9,3 1,3 C\nHATCH .5,.5\n\nPLINE 1,1 2,1 2,2 1,2 C\n", // nor from a wall
                                                                                          // into the room
         "BREAK 9,2 F 9,1.8 9,2.2\n", "24 alone"},
        {rectangle + "PLINE 1,1 2,1 2,2 1,2 C\nPLINE 2,1 3,1 3,2 2,2 C\nHATCH 8,2\n\n", // or a table
         "BREAK 1.5,1 F 1.2,1 1.8,1\n", "38 alone"},
        {strip + "HATCH 5,2\n\n", // this is a new wall
         "(command \"ERASE\" \"6,2\" \"\" \"LINE\" \"4.5,0\" \"4.5,4\" \"\")\n", "2"},
        {lines + "HATCH 5,2\n\n", // nor behind a partition that was drawn before
         "(command \"LINE\" \"7,0\" \"7,4\" \"\" \"MOVE\" \"0,3\" \"\" \"0,0\" \"-1,0\")\n", "40 alone"},
        {lines + "HATCH 5,2\n\n",
         "(command \"LINE\" \"7,0\" \"7,4\" \"\" \"BREAK\" \"10,2\" \"F\" \"10,1.5\" \"10,2.5\" \"LINE\" "
         "\"10,1.5\" \"10.3,1.5\" \"10.3,2.5\" \"10,2.5\" \"\")\n",
         "40 alone"},
        {rectangle + "PLINE 2,1 4,1 4,2 2,2 C\nHATCH 8,2\n\n", "BREAK 3,1 F 2.2,1 3.8,1\n", "38 alone"},
        {rectangle + "LINE 2,1 4,1 4,2 2,2 2,1 \nHATCH 8,2\n\n", "ERASE 3,1 \n", "38 alone"},
        // Room and booth may be one plan, of which a line of one's own closes the booth.
        {rectangle + "PLINE 2,1 1,1 1,2 2,2 \n-BLOCK PLAN\n0,0\nALL\n\n-INSERT PLAN\n0,0\n1\n1\n0\nLINE 2,1 "
                     "2,2 \nHATCH 8,2\n\n",
         "MOVE 2,1.5 \n0,0\n.5,0\n", "39 alone"},
        // Something else that it fills or leaves out has never bounded that area.
        {rectangle + "LINE 0,1 10,1 \nPLINE 4,1 5,1 5,2 4,2 C\nCIRCLE 8,3 .5\nHATCH 1,2\n\n",
         "MOVE 2,1 \n0,0\n.1,0\n", "28.2146 alone"},
        {rectangle + "LINE 0,2 10,2 \nPLINE 4,2 5,2 5,3 4,3 C\nHATCH 5,1 4.5,2.5\n\n",
         "MOVE 2,2 \n0,0\n.1,0\n", "21"},
        {booth + "LINE 2,1.2 2,2.8 \nHATCH 8,2\n\n", "MOVE 2,2 \n0,0\n-.5,0\n", "32 alone"},
        {booth + "LINE 2,1.2 2,2.8 \nHATCH 8,2\n\n", "ERASE 2,2 \n", "32 alone"},
        {booth + "LINE 2,1.2 2,2.8 \nHATCH 8,2\n\n", "BREAK 2,1.5 F 2,1.6 2,2.4\n", "32 alone"},
        {booth + "PLINE 2,1.2 2.1,1.2 2.1,2.8 2,2.8 C\nHATCH 8,2\n\n", "MOVE 2,2 \n0,0\n-1,0\n", "32 alone"},
        {booth + "LINE 6,1.5 7,1.5 7,2.5 6,2.5 \nHATCH 8,2\n\n", "ERASE 6.5,1.5 7,2 6.5,2.5 \n",
         "36.8"}, // a cupboard that stood beside
        {lines + "LINE 3,0 3,1 \nARC C 3,0 4,0 3,1\nHATCH 8,2\n\n", "ERASE 3,.5 3.7071,.7071 \n",
         "40"}, // a door
        {rectangle + "PLINE 0.2,-1 0.2,5 5,5 5,-1 _c\nHATCH 0.1,2\n\n", "MOVE 8,0 \n0,0\n0.5,0\n",
         "0.8 alone"},
        {strip + "PLINE 5,1 6,1 6,2 5,2 _c\nHATCH 4.5,3\n\n", "BREAK 6,3.5\nF\n6,3.5\n@\n",
         "7"}, // with a table against it
        {strip + "PLINE 5,1 6,1 6,2 5,2 _c\nHATCH 4.5,3\n\n", "LENGTHEN _DE -.5 6,3.9 \n", "7 alone"},
        {loops + "HATCH 2,2\n\n", "STRETCH C 3,-90 90,90  0,0 0.5,0.25\n", "5.37294"},
        {"PLINE 0,0 40,0 40,30 0,30 C\nPLINE 10,0 10,15 14,15 14,0 \nHATCH 12,12\n\n",
         "STRETCH C 16,16 8,12  0,0 15,0\n", "60"},
        {"PLINE 0,0 40,0 40,30 0,30 C\nLINE 10,-1 10,31 \nLINE 14,-1 14,31 \nHATCH 12,15\n\n",
         "STRETCH C 16,32 8,30.5  0,0 20,0\n", "120"},
        {roundabout + "HATCH 8,21\n\n", "STRETCH C 39,12 1,29  0,0 12,-1\n", "139.874"},
        {strip + "TEXT 3.5,.4 3 0 WC\n\nHATCH 4.1,3.9\n\n", "MOVE 6,3.9 \n0,0\n1,0\n",
         "12"}, // mostly below it
        {rectangle + "3DPOLY 3,-1 3,5 \nHATCH 1,1\n\n", "MIRROR ALL _R L \n5,0\n5,4\nY\n",
         "12"}, // all but it
        {rectangle + "3DMESH 2 2 3,-1 3,5 12,-1 12,5\nHATCH 9,1\n\n", "ROTATE ALL _R L \n5,2\n180\n", "28"},
        {rectangle + "PLINE 4,0 6,0 6,4 4,4 C\nLINE 6,0 6,4 \nHATCH 8,2\n\n", "SCALE 4,2 \n5,2\n.9\n",
         "16"}, // a line stands on that edge, too
        {tree + "CIRCLE 10,3 1.5\nPLINE 7,2 10,2 A 10,4 L 7,4 A CL\nHATCH 10,3\n\n",
         "SCALE 10,2 10,4.5 \n4,4\n1.25\n", "6.76675"}, // away from the tree
        {rectangle + "PLINE 4,0 6,0 6,4 4,4 C\nHATCH 2,2\n\n", "MOVE 4,2 \n0,0\n0,-.5\n",
         "16 alone"}, // its corner has left the other wall
        {rectangle + "CIRCLE 5,2 2\n-BLOCK PILLAR\n5,0\nL\n\n-INSERT PILLAR\n5,0\n\n\n\nHATCH 2,2\n\n",
         "SCALE 3,2 \n5,0\n.9\n", "13.7168 alone"},
        {rectangle + "3DMESH 2 2 4,0 4,4 6,0 6,4\nHATCH 2,2\n\n", "STRETCH C 3,3 7,5  0,0 0,-.5\n",
         "16 alone"},
        {rectangle + "BOX 4,0 6,4 1\nHATCH 2,2\n\n", "PRESSPULL 5,4,.5 -.5 \n", "16 alone"},
        {"PLINE 0,0 10,0 10,8 0,8 C\nPLINE 0,3 9,1 10,5 0,5 C\nHATCH 5,7\n\n",
         "STRETCH C -1,4 11,9  0,0 -.5,0\n", "30 alone"}, // all of its own corners go along
        {"CIRCLE 5,4 3\nPLINE 0,0 6,0 6,8 0,8 C\nHATCH 7,4\n\n", "SCALE 0,4 \n0,4\n2\n",
         "8.25021 alone"}, // the next one is all that is left there
        {"CIRCLE 5,4 3\nLINE -9,6.5 19,6.5 \nLINE 4,-9 4,19 \nHATCH 6,4\n\n", "MOVE 10,6.5  0,0 0,1\n",
         "19.018 alone"}, // it ends beyond the others now
        {rectangle + "LINE 8,0 10,2 \nHATCH 1,1\n\n", "MOVE 9,1 \n0,0\n40,0\n", "38 alone"},
        {rectangle + "PLINE 1,0 3,0 3,1 1,1 C\nPLINE 6,3 8,3 8,4 6,4 C\nHATCH 9,2\n\n",
         "MOVE 1,.5 8,3.5 \n0,0\n0,1\n", "38"}, // one comes off its wall, the other goes through
        {rectangle + "PLINE 2,0 3,0 3,4 2,4 C\nPLINE 7,0 8,0 8,4 7,4 C\nHATCH 1,1 4,1 9.5,1\n\n",
         "STRETCH C 5,-1 20,5  0,0 1,0\n", "36"}, // a window comes over half of a piece of wall
        {lines + "PLINE 4,0 5,0 5,4 4,4 C\nPLINE 8,0 9,0 9,4 8,4 C\nHATCH 2,1 9.5,1\n\n",
         "STRETCH C 7,-1 20,5  0,0 5,0\n", "20"}, // a piece goes further than it is long
        {lines + "LINE 7,0 7,4 \nHATCH 5,2\n\n", "CHAMFER D 2 2 0,1 5,4\n", "26"}, // the corner is cut off
        {rectangle + "PLINE 5,0 5,2 10,2 \nHATCH 1,1\n\n", "CHAMFER D 1 1 5,1 8,2\n", "30.5"},
        {lines + "LINE 4,0 4,4 \nLINE 4,2 10,2 \nHATCH 6,1\n\n", "FILLET R 1 4,.5 7,2\n", "11.7854"},
        {"CIRCLE 0,0 50\nCIRCLE 0,0 20\nPLINE -3,15 3,15 3,23 -3,23 C\nZOOM E\nHATCH 0,21\n\n",
         "ROTATE 3,21  0,0 90\n", "18.4515"}, // a key goes round its shaft
        {"PLINE 0,0 24,0 24,16 0,16 C\nPLINE 9.3,-1 9.3,7.5 26,7.5 \nPLINE 16,3 18,3 18,4 16,4 C\nHATCH "
         "23,1\n\n",
         "MOVE 9.3,5 17,3  0,0 1.2,1.9\n",
         "108.25 alone"}, // a way comes off its border, and a bed is no lawn
        {rectangle + "PLINE 5,0 7,0 7,4 5,4 C\nHATCH 4,2\n\n", "MOVE 5,2  0,0 -2,0\n",
         "12"}, // by its own width
        {rectangle + "PLINE 0,2 3,2 3,0 \nHATCH 5,3\n\nHATCH 1,1\n\n", "ERASE 3,1 \n",
         "34 alone"}, // tiles lie in the corner room
        {rectangle + "PLINE 0,2.5 4,2.5 4,0 \nHATCH 5,3\n\n", "MOVE 4,1  0,0 .5,0\n",
         "30 alone"}, // a large one
        {rectangle + "LINE 0,1.5 1.5,1.5 \nLINE 1.5,1.5 1.5,0 \nTEXT .2,.5 .3 0 WC\n\nHATCH 5,3\n\n",
         "ERASE 1,1.5 1.5,1 \n", "37.75 alone"},
        {rectangle + "PLINE 5,-1 5,2 11,2 \nHATCH 1,1\n\n", "MOVE 5,1  0,0 -1.5,.5\n",
         "30 alone"}, // a way comes off its border
        {rectangle + "PLINE 0,1 1,1 1,0 \nHATCH .5,.5\n\n", "MIRROR 1,.5  5,0 5,1 Y\n", "1"}, // a corner bed
        {rectangle + "PLINE 0,1 1,1 1,0 \nHATCH 5,3\n\nHATCH .5,.5\n\n", "MIRROR 1,.5  5,0 5,1 Y\n", "39"},
        {rectangle + "CIRCLE 7,2 1.5\nCIRCLE 7,2 .5\nHATCH 1,1\n\n", "MOVE 7,1.5  0,0 5,0\n", "32.9314"},
        {rectangle + "PLINE 4,0 5,0 5,4 4,4 C\nPLINE 8,0 9,0 9,4 8,4 C\nHATCH 6,1 9.5,1\n\n",
         "STRETCH C 7,-1 20,5  0,0 5,0\n", "36"},
        {"PLINE 14,4 0,4 0,0 5,0 5,-1 10,-1 10,0 14,0 \nPLINE 10,0 10,4 9.6,4 9.6,-.2 C\nHATCH 3,2\n\n",
         "ROTATE 9.6,2 \n10,0\n90\n", "43.36 alone"}, // a gate into its niche
        {"PLINE 0,0 1,0 1,9 0,9 C\n-BLOCK POST\n0,0 L \n-INSERT POST\n0,0 1 1 0\n-INSERT POST\n10,0 1 1 0\n"
         "LINE -5,1 20,1 \nLINE -5,8 20,8 \nHATCH 2,5\n\n",
         "MOVE 0,5 10,5 \n0,0\n1.5,0\n", "63"}, // a post lies over the clicked place
        {rectangle + "PLINE 2,0 9,0 9,.6 2,.6 C\nHATCH 1,2\n\n", "STRETCH C -1,-1 11,.5 R 3,0  0,0 0,-.1\n",
         "36.8"}, // behind furniture there is no room
        {"LINE 0,400 1600,400 \nLINE 0,0 1600,0 \nLINE 0,0 0,400 \nLINE 1300,0 1300,400 \nLINE 1600,0 "
         "1600,400 \n"
         "PLINE 740,10 800,10 800,50 740,50 C\nCIRCLE 900,30 50\nHATCH 100,100\n\n",
         "STRETCH C 700,-100 2000,500  0,0 -60,0\n", "486864"}, // its walls run on along the next room
        {"LINE 0,400 1300,400 \nLINE 0,0 1300,0 \nLINE 0,0 0,400 \nLINE 1300,0 1300,400 \nLINE 1240,-50 "
         "1240,0 \n"
         "PLINE 740,10 800,10 800,50 740,50 C\nCIRCLE 900,30 50\nHATCH 100,100\n\n",
         "STRETCH C 700,-10 1310,100 R 1300,200 1240,-40  0,0 -60,0\n",
         "510864 alone"}, // it opens at a corner: the table that went along is no floor
        {"LINE 0,60 5260,60 \nLINE 0,2540 5260,2540 \nLINE 2660,0 2660,2600 \nLINE 5200,0 5200,2600 \n"
         "LINE 5260,0 5260,2600 \nZOOM E\nHATCH 2760,2440\n\n",
         "STRETCH C 3160,-500 8200,5000  0,0 -100,0\n", "6.0512e+06"}, // nor its outer wall
        {rectangle + "LINE 1,0 0,1 \nHATCH 5,2\n\n", "ROTATE .5,.5  5,2 180\n",
         "39.5 alone"}, // nor does the floor jump behind a board in the corner
    };
    for (const auto& [drawn, typed, expected] : cases) {
        type("ERASE ALL \n" + drawn);
        const std::string before = hatch();
        type(typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
        type("U\n");
        EXPECT_EQ(hatch(), before) << typed;
        type("MREDO 1\n");
        EXPECT_EQ(hatch(), expected) << typed;
    }
}

// Axes run across it. What was clicked between them ends there.
TEST_F(FollowingHatches, FillChosenOutlinesOfBlocksThatAreMadeAnew)
{
    const std::string axes = "LINE 4,-1 4,5 \nLINE 7,-1 7,5 \n",
                      axesBeside = "LINE 24,-1 24,5 \nLINE 27,-1 27,5 \nCIRCLE 38,1 1\n";
    const struct {
        std::string hatched, room;
        const char *before, *now;
    } cases[] = {
        {"HATCH S L \n\n", "30", "40", "40"},
        {"HATCH S L \n\n", "32", "40", "48"},
        {"HATCH 1,1\n\n", "30", "16", "16"},
    };
    for (const auto& [hatched, room, before, now] : cases) {
        SCOPED_TRACE(hatched + room);
        type("HPPICKMODE 0\nERASE ALL \nPURGE B *\n" + rectangle + axes +
             "-BLOCK PLAN\n0,0\nALL\n\n-INSERT PLAN\n0,0\n1\n1\n0\n" + hatched);
        EXPECT_EQ(hatch(), before);
        type("PLINE 20,0 " + room + ",0 " + room + ",4 20,4 C\n" + axesBeside +
             "-BLOCK PLAN\nY\n20,0\n_W 19,-2 40,6 \n");
        EXPECT_EQ(hatch(), now);
    }
}

TEST_F(FollowingHatches, StayInTheirRoomAlsoAfterUWhateverHasMovedThere)
{
    const std::string table = "PLINE 1,1 2,1 2,2 1,2 C\n",
                      room = rectangle + "LINE 4,0 4,4 \n(setq wall (entlast))\n";
    for (const std::string& thing :
         {std::string("TEXT 1,1 1 0 I\n\n"), table + "-BLOCK TABLE\n1,1 L \n-INSERT TABLE\n1,1 1 1 0\n",
          table + "REGION L \n", std::string("BOX 1,1 2,2 1\n")}) {
        type("ERASE ALL \n" + room + thing + "(setq thing (entlast))\nHATCH 3,3\n\n");
        const std::string before = hatch();
        type("MOVE !thing  0,0 .5,0\nCIRCLE 50,50 1\nU\nERASE !wall \n");
        EXPECT_EQ(hatch(), before + " alone") << thing << said();
    }
    type("ERASE ALL \n" + rectangle +
         "BOX 3,1.5 7,2.5 1\n(setq thing (entlast))\nHATCH 1,1\n\n"
         "ROTATE !thing  5,2 90\nCIRCLE 50,50 1\nU\nROTATE !thing  4.5,2 90\n");
    EXPECT_EQ(hatch(), "36") << "whole again, around what has parted it: " << said();
}

TEST_F(FollowingHatches, TakeInTheCornerBehindWhatLeavesIt)
{
    const struct {
        std::string drawn, picked;
    } things[] = {
        {"CIRCLE 1.2,1.2 1.2\n", "2.4,1.2 "},                                           // a round table
        {"PLINE 0,1.5 1.5,0 2.5,1 1,2.5 C\n", "2,.5 "},                                 // a fireplace aslant
        {"LINE 0,1 1,1 \nLINE 1,1 1,0 \n", ".5,1 1,.5 "},                               // a shower
        {"ARC C 0,0 2,0 0,2\n", "1.41421,1.41421 "},                                    // a bed
        {"PLINE 2,0 2,.6 .6,.6 .6,2 0,2 \n", "1,.6 "},                                  // a kitchen
        {"PLINE 0,1 2,1 2,1.5 0,1.5 C\nPLINE 1,0 1.5,0 1.5,2 1,2 C\n", "2,1.2 1.2,2 "}, // cupboards
        {"PLINE -.1,1 1,1 1,-.1 \n", "1,.5 "}, // drawn over the walls
    };
    for (const std::string& room : {rectangle, lines})
        for (const auto& [drawn, picked] : things)
            for (const std::string& change :
                 {"ERASE " + picked + "\n", "MOVE " + picked + " 0,0 2,.5\n",
                  "MIRROR " + picked + " 5,0 5,1 Y\n", "ROTATE " + picked + " 5,2 180\n"}) {
                type("ERASE ALL \n" + room + drawn + "HATCH 5,3.9\n\n" + change);
                const std::string followed = hatch();
                type("(entdel (ssname (ssget \"X\" '((0 . \"HATCH\"))) 0))\nHATCH 5,3.9\n\n");
                EXPECT_EQ(followed, hatch()) << drawn << change;
            }
}

// Whoever hatches on a surveyor's plan has it locked meanwhile; later a border moves.
TEST_F(FollowingHatches, FollowWhatWasLockedWhenTheyWereDrawn)
{
    type(strip + "HATCH 2,2\n\nHATCH 8,2\n\n-LAYER N free\n\nCHPROP 5,0 \nLA free\n\n-LAYER LO free\n\n");
    type("MOVE 4,2 6,2 \n0,0\n1,0\n-LAYER U free\n\n");
    EXPECT_TRUE(hasSaid("on a locked or frozen layer: 2")) << "both stay: " << said();
    for (const char* const drawn : {"HATCH 5,2\n\n", "HATCH S 10,2 \n\n"}) {
        type("ERASE ALL \n" + rectangle + "-LAYER M free\nLO 0\n\n" + drawn + "-LAYER U 0\nS 0\n\n");
        type("STRETCH C 9,-1 11,5 \n0,0 5,0\n");
        EXPECT_EQ(hatch(), "60") << drawn;
    }
}

TEST_F(FollowingHatches, HaveMissedNothingWhenUTakesItBackBeforeTheLayerOpens)
{
    type(rectangle + "-LAYER N free\n\nCHPROP L \nLA free\n\n"
                     "CIRCLE 20,0 1\nATTDEF\n\nN\n\n\n20,0\n.3\n0\n-BLOCK SIGN\n20,0 _W 18,-2 22,2 \n"
                     "-INSERT SIGN\n5,2 1 1 0\n7\nHATCH 1,1\n\n");
    const std::string before = hatch();
    type("-LAYER LO free\n\nMOVE ALL \n0,0\n20,0\nU\n-LAYER U free\n\n");
    EXPECT_EQ(hatch(), before) << said();
}

TEST_F(FollowingHatches, CatchUpWhenTheirOwnLayerOpens)
{
    for (const auto& [close, open] : {std::pair("LO", "U"), std::pair("F", "T")}) {
        const std::string opened = std::string("-LAYER ") + open + " own\n\n";
        type("ERASE ALL \n" + rectangle + "-LAYER M own\n\nHATCH 5,2\n\n-LAYER S 0\n" + close +
             " own\n\nSTRETCH C 9,-1 11,5 \n0,0 5,0\n");
        EXPECT_EQ(hatch(), "40") << close;
        type(opened);
        EXPECT_EQ(hatch(), "60") << open;
        type("U\n");
        EXPECT_EQ(hatch(), "40") << "it is closed again";
        type(opened);
        EXPECT_EQ(hatch(), "60") << open;
    }
}

TEST_F(FollowingHatches, AndTheirLikeCatchUpWhenTheyComeBack)
{
    type(rectangle +
         "(setq outline (entlast))\nHATCH 5,2\n\n(setq hatch (entlast))\n(command \"_TEXT\" '(0 6) "
         "0.5 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget outline))) "
         "\">%).Area>%\"))\n(setq text (entlast))\nLINE 0,5 10,5 \nEXTRUDE L \n2\n(setq surface "
         "(entlast))\n");
    const auto expect = [&](const std::string& area, const char* wall, const std::string& when) {
        EXPECT_EQ(hatch(), area) << when;
        said();
        type("(cdr (assoc 1 (entget text)))\nLIST !surface \n");
        const std::string told = said();
        EXPECT_NE(told.find('"' + area + ".0000"), std::string::npos) << when << told;
        EXPECT_NE(told.find(wall), std::string::npos) << when << told;
    };
    const std::string back = "(foreach each (list hatch text surface) (entdel each))\n";
    for (const std::string& way : {std::string("OOPS\n"), back, "OOPS\nU\n" + back}) {
        type("UNDO M\nERASE !hatch !text !surface \nSTRETCH C 9,-1 11,5.5  0,0 5,0\n" + way);
        expect("60", "Area: 30", way);
        type("UNDO B\n");
        expect("40", "Area: 20", "U");
    }
}

TEST_F(FollowingHatches, DontEndAtWhatWasDrawnOverThemWhenTheyComeBackWithTheirBoundary)
{
    for (const char* const way : {"ERASE ALL \nOOPS\n", "CUTCLIP ALL \nPASTEORIG\n"})
        for (const char* const disc : {"CIRCLE 4,4 3\n", "CIRCLE 4,4 3\nREGION L \n"}) {
            type("ERASE ALL \nPLINE 1,1 7,1 8,5 2,6 C\nTEXT J F 1,4.5 9,5 .8\nfitted between\n\n" +
                 std::string(disc) + "HATCH 2,4\n\nPLINE 1,1 9,1 9,5 1,5 C\n");
            const std::string before = hatchBesideTexts();
            type(way);
            EXPECT_EQ(hatchBesideTexts(), before) << way << disc << said();
        }
}

TEST_F(FollowingHatches, CatchUpThoughTheDrawingWasClosedMeanwhile)
{
    const TemporaryFolder folder;
    const std::string wall = rectangle + "LINE 5,-1 5,5 \nHATCH 2,2\n\n", moved = "MOVE 5,3 \n0,0\n3,0\n",
                      frozen = "-LAYER M own\n\nCHPROP L \nLA own\n\n-LAYER S 0\nF own\n\n";
    const struct {
        std::string drawn, path, next; // day
        const char* hatch;
    } cases[] = {
        {rectangle + "HATCH 5,2\n\n" + frozen + "STRETCH C 9,-1 11,5 \n0,0 5,0\n", folder / "a.dwg", "",
         "60"},
        {rectangle + "HATCH 5,2\n\n" + frozen + "CHAMFER D 1 1 P 5,0\n", folder / "corners.dwg", "", "38"},
        {"LINE 0,0 10,0 10,4 0,4 C\nHATCH 5,2\n\n" + frozen + "FILLET R 1 9,0 10,1\nCHAMFER D 1 1 1,4 0,3\n",
         folder / "lines.dwg", "", "39.2854"},
        {wall + frozen + moved, folder / "b.dxf", "", "32"},
        {wall + frozen + moved, folder / "c.dwg", "MOVE ALL \n0,0\n0,30\n", "32"},
        {wall + frozen + moved, "", "CIRCLE 50,50 1\nU\nMOVE ALL \n0,0\n0,30\n", "32"}, // open all the time
    };
    for (const auto& [drawn, path, next, expected] : cases) {
        type("ERASE ALL \n-LAYER T *\n\nERASE ALL \n" + drawn);
        if (path.ends_with("dxf"))
            type("DXFOUT\n" + path + "\n\n");
        else if (!path.empty())
            type("SAVEAS\n\n" + path + "\n");
        if (!path.empty()) {
            close();
            newDrawing();
            type("OPEN " + path + "\nZOOM E\n");
        }
        type(next + "-LAYER T own\n\n");
        EXPECT_EQ(hatch(), expected) << path << next << said();
    }
}

TEST_F(FollowingHatches, StayWhereTextsLieAcrossTheirEdges)
{
    for (const char* const text : {"TEXT 8,3.5 1 90 edge\n\n", "TEXT 2,1 1 0 overhole\n\n"}) {
        type("ERASE ALL \n" + rectangle + "CIRCLE 5,2 1\n" + text + "HATCH 1,3.5\n\n");
        const std::string before = hatchBesideTexts();
        EXPECT_NE(hatch(), "none");
        type("COPYBASE 0,0 ALL \nERASE ALL \nPASTECLIP 0,0\n");
        EXPECT_EQ(hatchBesideTexts(), before) << text;
    }
    type("ERASE ALL \nCIRCLE 4,4 3\nCIRCLE 4,4 1\nTEXT 2,3 0.8 0 over both\n\nHATCH 2,5\n\n");
    const std::string ring = hatchBesideTexts();
    type("STRETCH _C -9,-9 99,99 \n0,0 1,0\n");
    EXPECT_EQ(hatchBesideTexts(), ring);
    type("ERASE ALL \nCIRCLE 4,4 3\n(entmake '((0 . \"DIMENSION\") (70 . 70) (10 0 0 0) (13 6 4 0) (14 6.5 5 "
         "0)))\n"
         "HATCH 2,4\n\nMIRROR ALL \n6,0 7,9 _Y\n"); // the number stays legible
    const std::string before = hatchBesideTexts();
    for (const char* const way : {"PASTECLIP 0,0\n", "PASTEBLOCK 0,0\nEXPLODE L \n"}) {
        type(std::string("COPYBASE 0,0 ALL \nERASE ALL \n") + way);
        EXPECT_EQ(hatchBesideTexts(), before) << way;
    }
}

TEST_F(FollowingHatches, LeaveNoRoomForLaterTextsOnTheirEdges)
{
    type("LINE 0,1 10,1 \nLINE 9,0 9,6 \nLINE 10,5 0,5 \nLINE 1,6 1,0 \nHATCH 5,3\n\nTEXT 2,1 0.5 0 "
         "floor\n\n");
    const double before = filledBy(first());
    type("REVERSE ALL \n");
    EXPECT_NEAR(filledBy(first()), before, 1e-6);
    type("ERASE ALL \n" + strip +
         "(setq wall (entlast))\nHATCH 5,3\n\nTEXT 3,1 1 0 across\n\nMOVE !wall  2,0 \n");
    EXPECT_EQ(hatchBesideTexts(), "16, covers 16") << said();
}

TEST_F(FollowingHatches, OnLeaningFacesLeaveNoRoomForTextsOfThePlan)
{
    type("TEXT 2,2 1 0 room\n\nUCS 3 3,2,1 4,2,2 3,3,1\nCIRCLE 0,0 2\nHATCH 0,1\n\nUCS W\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(first())->numLoops(), 1) << said();
}

// Those of dimensions stay as large as they were, and a label in a block tells another area.
TEST_F(FollowingHatches, LeaveRoomForTextsAsTheseHaveBecome)
{
    const char* const texts[] = {
        "(entmake '((0 . \"DIMENSION\") (70 . 5) (13 6 1 0) (14 1 5 0) (15 1 1 0) (10 3 3 0)))\n",
        "CIRCLE 4,4 30\n(entmake (list '(0 . \"TEXT\") '(10 3 4 0) '(40 . 0.4) (cons 1 (strcat "
        "\"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget (entlast)))) \">%).Area>%\"))))\n"
        "-BLOCK label\n0,0\nL\n\n-INSERT label\n0,0 1 1 0\n",
    };
    for (const std::string text : texts) {
        type("ERASE ALL \nCIRCLE 4,4 3\n" + text + "HATCH 4,6.5\n\n");
        ASSERT_NE(hatch(), "none") << said();
        const double before = filledBy(first());
        type("SCALE ALL \n4,4\n0.3\n");
        const double followed = filledBy(first());
        type("(command \"ERASE\" (ssget \"_X\" '((0 . \"HATCH\"))) \"\")\nHATCH 4,4.75\n\n");
        EXPECT_NEAR(followed, filledBy(first()), 1e-3) << text;
        type("U\nU\nU\n");
        EXPECT_NEAR(filledBy(first()), before, 1e-9) << text;
    }
}

TEST_F(FollowingHatches, LeaveRoomForTextsWhoseStyleHasChanged)
{
    const char* const wider = "-STYLE Standard\ntxt\n0\n2\n0\nN\nN\nN\n";
    const struct {
        const char *text, *change;
    } cases[] = {
        {"(entmake '((0 . \"MTEXT\") (10 2 4 0) (40 . 0.5) (71 . 1) (1 . \"room\")))\n", wider},
        {"(entmake '((0 . \"MTEXT\") (10 2 4 0) (40 . 0.5) (71 . 1) (1 . \"room\")))\n"
         "-BLOCK label\n0,0\nL\n\n-INSERT label\n0,0 1 1 0\n",
         wider},
        {"(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 4 0) (13 2 3 0) (14 6 3 0)))\n",
         "(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(entmod (append s '((140 . 0.4))))\n"},
    };
    for (const auto& [text, change] : cases) {
        newDrawing();
        type("CIRCLE 4,4 3\n" + std::string(text) + "HPNAME SOLID\nHATCH 4,6.5\n\n");
        const double before = filledBy(first());
        type(change);
        const double followed = filledBy(first());
        EXPECT_LT(followed, before - 0.1) << text;
        type("U\n");
        EXPECT_NEAR(filledBy(first()), before, 1e-9) << text;
        type("REDO\n(command \"ERASE\" (ssget \"_X\" '((0 . \"HATCH\"))) \"\")\nHATCH 4,6.5\n\n");
        EXPECT_NEAR(filledBy(first()), followed, 1e-3) << text;
        close();
    }
}

// Each further text takes as much as it reaches beyond the others.
TEST_F(FollowingHatches, LeaveOutTextsThatLieOverEachOther)
{
    const auto besideTexts = [this](std::initializer_list<const char*> places) {
        type("ERASE ALL \n" + rectangle);
        for (const char* const place : places)
            type(std::string("TEXT ") + place + " 1 0 HHHH\n\n");
        type("HATCH 9.8,3.8\n\n");
        return filledBy(first());
    };
    const double one = besideTexts({"1,1"}), twice = besideTexts({"1,1", "1,1"}),
                 higher = besideTexts({"1,1", "1,1.5"}), three = besideTexts({"1,1", "1,1.5", "1,1.25"}),
                 text = 40 - one;
    EXPECT_GT(text, 2);
    EXPECT_NEAR(twice, one, 1e-3);
    EXPECT_LT(higher, one);
    EXPECT_GT(higher, 40 - 2 * text);
    EXPECT_NEAR(three, higher, 1e-3);
}

TEST_F(FollowingHatches, GoOnAlongEdgesThatWereMadeIntoOthers)
{
    const struct {
        std::string drawn, typed;
    } cases[] = {
        {lines, "JOIN 5,0 10,2 5,4 0,2 \n"},
        {lines, "PEDIT 5,0 _Y _J 10,2 5,4 0,2 \n\n"},
        {lines, "BREAK 5,0 _F 5,0 @\n"},
        {rectangle, "EXPLODE 5,0 \n"},
    };
    for (const auto& [drawn, typed] : cases) {
        type("ERASE ALL \n" + drawn + "HATCH 5,2\n\n" + typed + "STRETCH _C 9,-1 11,5 \n0,0\n2,0\n");
        EXPECT_EQ(hatch(), "48") << typed << said();
    }
    // The left one belongs to the lower one then, which doesn't bound the hatch.
    type("ERASE ALL \n" + lines + "LINE 0,2 10,2 \nHATCH 5,3\n\nJOIN 5,0 0,1 \n");
    EXPECT_EQ(hatch(), "20") << said();

    // What was drawn across the area since goes on bounding nothing.
    type("ERASE ALL \nARC 3,-1 5,1 7,-1\n(setq arc (entlast))\n" + rectangle +
         "HATCH 1,3\n\nPLINE 8,-1 12,-1 12,5 8,5 C\n");
    const std::string before = hatch();
    type("BREAK !arc\nF\n5,1\n@\nJOIN !arc\n(entlast)\n\n");
    EXPECT_EQ(hatch(), before);
}

// Whatever crosses it: safety areas overlap, paths run on.
TEST_F(FollowingHatches, GoWithTheCurveThatTakesThePlaceOfTheirOutline)
{
    const std::string hourglass = "PLINE 0,0 4,0 4,1.5 6,1.5 6,0 10,0 10,4 6,4 6,2.5 4,2.5 4,4 0,4 _c\n";
    const struct {
        std::string outline, typed;
        const char *hatch, *wider;
    } cases[] = {
        {rectangle, "OFFSET _E _Y 1 !o -5,2 ", "72", "84"},
        {rectangle, "OFFSET _E _Y 1 !o 5,2 ", "16", "20"},
        {rectangle, "OFFSET _E _Y 1 !o _M -5,2 -5,2  ", "72", "84"}, // the next one
        {hourglass, "OFFSET _E _Y 1 !o 1,2 ", "8", "12"},            // in two pieces
        {rectangle, "REGION !o ", "40", "40"},
        {rectangle, "EXPLODE !o ", "40", "48"},
    };
    for (const char* const across : {"", "LINE 8,-20 8,20 \n", "CIRCLE 10,4 2\n"})
        for (const auto& [outline, typed, expected, wider] : cases) {
            type("ERASE ALL \n" + outline + "(setq o (entlast))\n" + across +
                 "HPPICKMODE 0\nHATCH S !o \n\n" + typed + "\n");
            EXPECT_EQ(hatch(), expected) << across << typed << said();
            type("STRETCH _C 8.5,-9 99,9 \n0,0\n2,0\n");
            EXPECT_EQ(hatch(), wider) << across << typed;
        }
    type("OFFSET _E _N 1 \nHPPICKMODE 0\n");
}

// Not what took its place for a while.
TEST_F(FollowingHatches, FollowTheirHoleAgainOnceItIsBack)
{
    for (const std::string replaced : {"OFFSET _E _Y .5 7,2 9,2 ", "REGION 7,2 "}) {
        type("ERASE ALL \n" + rectangle + "PLINE 3,1 7,1 7,3 3,3 C\nHATCH 1,1\n\n" + replaced + "\nU\n");
        EXPECT_EQ(hatch(), "32") << said();
        type("STRETCH _C 6,.5 8,3.5 \n0,0\n1,0\n");
        EXPECT_EQ(hatch(), "30") << replaced << said();
        type("ERASE 8,2 \n");
        EXPECT_EQ(hatch(), "40") << replaced << said();
    }
    type("OFFSET _E _N 1 \n");
    // A larger one in its place is the same thing.
    type("ERASE ALL \nCIRCLE 0,0 .5\n-BLOCK SMALL\n0,0\nL\n\nCIRCLE 0,0 1\n-BLOCK LARGE\n0,0\nL\n\n" +
         rectangle + "-INSERT SMALL\n5,2\n1\n1\n0\nHATCH 8,2\n\nERASE 5.5,2 \n-INSERT LARGE\n5,2\n1\n1\n0\n");
    EXPECT_EQ(hatch(), "36.8584") << said();
}

TEST_F(FollowingHatches, FollowTheWallThatTheyShareWithWhatTheyWereCopiedFrom)
{
    type("ERASE ALL \nLINE 0,0 10,0 \nPLINE 1,-1 1,2 3,2 3,-1 \nHATCH 2,1\n\nCOPY C 0.9,0.2 3.1,2.1 "
         "\n0,0\n4,0\n\n"
         "MOVE 0.2,0 \n0,0\n0,.5\nERASE 2,1 \n");
    EXPECT_EQ(hatch(), "3") << said();
}

TEST_F(FollowingHatches, GoOnInTheRegionThatTakesTheirsIn)
{
    for (const auto& [typed, expected] : {std::pair{"INTERSECT !b !a \n", "8"}, {"UNION !b !a \n", "52"}}) {
        type("ERASE ALL \n" + rectangle + "REGION L \n(setq a (entlast))\nHATCH 1,1\n\n" +
             "PLINE 8,0 13,0 13,4 8,4 C\nREGION L \n(setq b (entlast))\n" + typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
}

TEST_F(FollowingHatches, StayOnTheirSideOfARegionHoweverLittleIsLeftThere)
{
    const std::string cut = "LINE 3,-9 3,10 \nHATCH 9,1\n\n";
    for (const auto& [around, other, typed, expected] :
         {std::tuple{"", "2,1 3.1,1 3.1,2 2,2", "INTERSECT !a !b \n", "0.1"},
          {"", "3.1,-1 11,-1 11,5 3.1,5", "SUBTRACT !a \n!b \n", "0.4"},
          {"PLINE 3,-5 15,-5 15,9 3,9 C\n", "2,-4 14,-4 14,8 2,8", "UNION !a !b \n", "36"}}) {
        type("ERASE ALL \nPLINE 0,0 " + std::string(*around ? "8,0 8,4" : "10,0 10,4") +
             " 0,4 C\nREGION L \n(setq a (entlast))\n" + around + cut);
        type("PLINE " + std::string(other) + " C\nREGION L \n(setq b (entlast))\n" + typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
}

TEST_F(FollowingHatches, FillAllPiecesOfTheRegionThatTheyHaveFilled)
{
    const std::string slot = "PLINE 6,-1 7,-1 7,5 6,5 C\nREGION L \n",
                      plug = "PLINE 6,0 7,0 7,4 6,4 C\nREGION L \n";
    type(rectangle + "REGION L \n(setq a (entlast))\nPLINE 1,1 3,1 3,2 1,2 C\nHATCH .5,.5\n\n");
    type(slot + "SUBTRACT !a \n(entlast)\n\n");
    EXPECT_EQ(hatch(), "34") << said();
    type(plug + "UNION !a (entlast)\n\n");
    EXPECT_EQ(hatch(), "38") << said();
}

TEST_F(FollowingHatches, KeepTheirPiecesOfARegionThatHasTakenInOthers)
{
    const auto region = [](const std::string& corners) {
        return "PLINE " + corners + " C\nREGION (entlast)\n\n";
    };
    const std::string apart = region("20,0 25,0 25,4 20,4") + "(setq b (entlast))\n",
                      beside = region("10,0 15,0 15,4 10,4") + "(setq b (entlast))\n",
                      common = "HATCH S !a !b \n\n", two = "HATCH S !a \n\nHPPICKMODE 0\nHATCH S !b \n\n",
                      slot = region("6,-1 7,-1 7,5 6,5") + "SUBTRACT !b \n(entlast)\n\n";
    const struct {
        std::string typed;
        const char *first, *last;
    } cases[] = {
        {apart + common + "UNION !a !b \n", "60", "60"},
        {apart + two + "UNION !a !b \n", "40", "20"},
        {apart + two + "UNION !b !a \n" + slot, "36", "20"},
        {beside + common + "UNION !a !b \n", "60", "60"},
        {beside + two + "UNION !a !b \n", "40 alone", "20 alone"},
        {apart + common + region("1,1 2,1 2,2 1,2") + "SUBTRACT !a \n(entlast)\n\n", "59", "59"},
        {beside + region("15,0 20,0 20,4 15,4") + "(setq c (entlast))\nHATCH S !a !b !c \n\nUNION !a !b \n",
         "80", "80"},
    };
    for (const auto& [typed, first, last] : cases) {
        type("ERASE ALL \nHPPICKMODE 0\n" + region("0,0 10,0 10,4 0,4") + "(setq a (entlast))\n" + typed);
        std::vector<std::string> hatches;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (ZrDbHatch::cast(walk.impEntity()))
                hatches.push_back(hatch(walk.currentStub()));
        EXPECT_EQ(hatches.front(), first) << typed << said();
        EXPECT_EQ(hatches.back(), last) << typed;
    }
    type("HPPICKMODE 0\n");
}

TEST_F(FollowingHatches, GoOnEndingAtAnIslandThatTookAnotherForm)
{
    for (const char* const typed : {"EXTRUDE !i  2\n", "REGION !i \n"}) {
        type("ERASE ALL \n" + rectangle + "PLINE 3,1 5,1 5,3 3,3 _c\n(setq i (entlast))\nHATCH 1,1\n\n" +
             typed);
        EXPECT_EQ(hatch(), "36") << typed << said();
        type("MOVE 3,2 \n0,0\n6,0\n");
        EXPECT_EQ(hatch(), "38") << typed;
    }
    type("ERASE ALL \n" + rectangle + "LINE 3,1 5,1 5,3 3,3 C\nHATCH S ALL \n\nFILLET R 1 4.5,1 5,2.5\n");
    EXPECT_EQ(hatch(), "36.2146") << said();
}

TEST_F(FollowingHatches, FillCrossingOutlinesThatBecomeSolidsAsBefore)
{
    const std::string crossing = rectangle +
                                 "(setq a (entlast))\nPLINE 3,-2 5,-2 5,7 3,7 C\n(setq b (entlast))\n"
                                 "HPPICKMODE 0\nHATCH S !a !b \n\n";
    for (const char* const typed :
         {"EXTRUDE !a !b  2\n", "EXTRUDE !a !b  T -5 2\n", "REVOLVE !a !b  0,-5 10,-5 360\n",
          "REGION !a !b \nEXTRUDE 0,2 3,-2  2\n"}) {
        type("ERASE ALL \n" + crossing + typed);
        EXPECT_EQ(hatch(), "42") << typed << said();
    }
    type("ERASE ALL \n" + crossing + "EXTRUDE !a !b  T 5 2\n");
    EXPECT_EQ(hatch(), "42 alone") << "it would end at the upper edges with the next change";
    type("ERASE ALL \n" + crossing + "EXTRUDE !a !b  2\nMOVE 0,2 \n0,0\n0,1\n");
    EXPECT_EQ(hatch(), "42") << said();
    type("MOVE 0,3 \n0,0\n4,0\n");
    EXPECT_EQ(hatch(), "50") << "reaches beyond one side only";
}

TEST_F(FollowingHatches, StayWhereOtherEdgesOfTheirSolidWouldEndThem)
{
    const std::string foot = "HPPICKMODE 0\nERASE ALL \nPLINE 0,0 10,0 10,2 0,2 C\n",
                      other = "PLINE 6,-2 12,-2 12,4 6,4 C\n", pull = "PRESSPULL 5,1,0.5 0.2\n\n";
    for (const auto& [typed, area] :
         {std::pair(foot + "EXTRUDE 0,0  T 45 0.5\nHATCH S ALL \n\n" + pull, "20"),
          {"UCS X 90\n" + foot + "EXTRUDE 0,0  T 45 0.5\nHATCH S ALL \n\n" + pull + "UCS W\n", "20"},
          {foot + other + "HATCH 8,1\n\nEXTRUDE 0,0 12,4  T 10 1\n", "8 alone"},
          {foot + other + "HATCH S ALL \n\nREVOLVE 0,0 12,4  0,0 0,2 360\n", "40 alone"}}) {
        type(typed);
        EXPECT_EQ(hatch(), area) << typed << said();
    }
}

TEST_F(FollowingHatches, StayOnTheFaceOfTheirSolidWhateverElseOfItIsSeenFromAbove)
{
    const std::string hole = "BOX 7.5,0.5 8.5,1.5 2\nSUBTRACT 0,0 \nL \n",
                      slot = "BOX 4,-1 5,3 2\nSUBTRACT 0,0 \nL \n",
                      slice = "SLICE 0,0 \n3 9,0,0 9,1,0 8,0,2 ", taper = "SOLIDEDIT F T ";
    for (const auto& [change, area] : {std::pair(taper + "10,1,1  5,0,0 5,0,2 10\n\n\n", "20"),
                                       {taper + "10,1,1  5,0,2 5,0,0 -10\n\n\n", "20.7053"},
                                       {"CHAMFEREDGE D 0.5 0.5 10,1,2\n\n\n", "20"},
                                       {hole, "19"},
                                       {slot, "10"}, // on the side that was clicked
                                       {slice + "1,1,0\n", "18"},
                                       {slice + "B\n", "20 alone"}}) { // now on another solid
        type("HPPICKMODE 0\nERASE ALL \nBOX 0,0 10,2 2\nHATCH 8.2,1\n\n" + change);
        EXPECT_EQ(hatch(), area) << change << said();
    }
}

TEST_F(FollowingHatches, StayOnTheFaceOfTheirSolidWhateverElseBoundsThem)
{
    for (const char* const other :
         {"BOX 4,0 8,5 2\n", "BOX 4,-1 8,5 4\n", "LINE 4,0,2 4,3,2 \n", "LINE 4,-1 4,4 \n"})
        for (const auto& [side, area] : {std::pair("2,0,2 2,0,0 10", "12"), {"2,0,0 2,0,2 -10", "13.058"}}) {
            said();
            type(std::string("HPPICKMODE 0\nERASE ALL \nBOX 0,0 6,3 2\n") + other +
                 "UCS M 0,0,2\nHATCH 2,1\n\nUCS W\nSOLIDEDIT F T 0,1,1  " + side + "\n\n\n");
            EXPECT_EQ(said().find("was parted"), std::string::npos) << other << side;
            EXPECT_EQ(hatch(), area) << other << side;
        }
}

TEST_F(FollowingHatches, OnABoardStayWholeWhateverIsDoneToItsUnderside)
{
    const std::string unite = "(setq c (entlast))\nUNION !a !c \n",
                      cut = "(setq c (entlast))\nSUBTRACT !a \n!c \n", leg = "BOX 1,1,-7 2,2,0\n" + unite,
                      groove = "BOX 3,1,0 5,2,1\n" + cut, wider = "SOLIDEDIT F M 10,2,1  0,0,0 1,0,0\n\n\n",
                      thicker = "SOLIDEDIT F M 5,2,2  0,0,0 0,0,1\n\n\n";
    for (const auto& [change, area] : {std::pair(leg, "40"),
                                       {groove, "40"},
                                       {"BOX 0,0,-7 1,4,0\n" + unite, "40"}, // flush with its edge
                                       {leg + groove + wider, "44"},
                                       {leg + groove + thicker + wider, "44"},
                                       {groove + "BOX 4,1.5,1.5 6,3,3\n" + cut, "37"}}) {
        said();
        type("HPPICKMODE 0\nERASE ALL \nBOX 0,0 10,4 2\n(setq a (entlast))\nUCS M 0,0,2\nHATCH 8,3\n\nUCS "
             "W\n" +
             change);
        EXPECT_EQ(said().find("was parted"), std::string::npos) << change;
        EXPECT_EQ(hatch(), area) << change;
    }
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(first())->elevation(), 2) << "not in the pocket in its middle";
}

TEST_F(FollowingHatches, InAPlanLeaveOutWhatIsCutOutOfTheirBoardFromAbove)
{
    const std::string cut = "\n(setq c (entlast))\nSUBTRACT !a \n!c \n", rebate = "BOX 9,-1,1 12,5,3" + cut,
                      pocket = "BOX 2,1,1 4,2,3" + cut, bevel = "CHAMFEREDGE D 0.5 0.5 10,1,2\n\n\n";
    for (const auto& [change, area] : {std::pair(rebate, "36"),
                                       {rebate + pocket, "34"},
                                       {pocket + rebate, "34"},
                                       {bevel + pocket, "38"}}) { // which leaves its foot whole
        type("HPPICKMODE 0\nERASE ALL \nBOX 0,0 10,4 2\n(setq a (entlast))\nHATCH 7,3\n\n" + change);
        EXPECT_EQ(hatch(), area) << change << said();
    }
}

TEST_F(FollowingHatches, TellThatOneOfTheirBoardsLiesElsewhere)
{
    type("HPPICKMODE 0\nERASE ALL \nVSCURRENT Hidden\nBOX 0,0 4,4 2\nBOX 5,0 9,4 2\nHATCH S ALL \n\n");
    type("MOVE 5,0 \n0,0\n0,0,1\n");
    EXPECT_TRUE(hasSaid("Not all areas of a hatch lie on their solids"));
    type("HATCHEDIT L \nH\nVSCURRENT 2\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(first())->elevation(), 2);
    type("(cdr (assoc 10 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("(0.0 0.0 3.0)"));
}

TEST_F(FollowingHatches, GoWithTheWallBetweenTwoRoomsOfOneSolid)
{
    const std::string first = "BOX 1,1 10,8 3\nSUBTRACT 0,0 \n10,8 \n",
                      second = "BOX 11,1 20,8 3\nSUBTRACT 0,0 \n20,8 \n";
    for (const std::string& rooms :
         {first + second, second + first}) // the kernel numbers their edges otherwise
        for (const auto& [click, way, area] : {std::tuple("2,5", "3", "84"),
                                               {"2,5", "-3", "42"},
                                               {"2,5", "1", "70"},
                                               {"19,5", "3", "42"},
                                               {"19,5", "-3", "84"},
                                               {"19,5", "-1", "70"}}) {
            said();
            type("HPPICKMODE 0\nERASE ALL \nBOX 0,0 21,9 3\n" + rooms + "HATCH " + click +
                 "\n\nSOLIDEDIT F M 10,4,1 11,4,1  0,0 " + way + ",0\n\n\n");
            EXPECT_EQ(said().find("was parted"), std::string::npos) << click << way;
            EXPECT_EQ(hatch(), area) << click << ' ' << way;
        }
}

TEST_F(FollowingHatches, GoWithTheWindowThatTheyFillHoweverFarItMovesWithinItsSolid)
{
    for (const std::string way : {"2,0", "3,0", "7,2", "-3,0"}) {
        type("ERASE ALL \nBOX 0,0 20,9 3\nBOX 4,2 7,5 3\nSUBTRACT 0,0 \n7,5 \nHATCH 5,4\n\n");
        type("SOLIDEDIT F M 4,3,1 7,3,1 5,2,1 5,5,1  0,0 " + way + "\n\n\n");
        EXPECT_EQ(hatch(), "9") << way << said();
    }
}

TEST_F(FollowingHatches, DontRunOverASolidThatBecomesOneWithTheirs)
{
    const std::string beside = "BOX 8,0 16,2 3\nHATCH 2,1\n\n",
                      hole = "BOX 7,.5 9,1.5 2\nSUBTRACT 0,0 16,0 \nL \n";
    for (const std::string& drawn : {"BOX 0,0 8,3 3\n" + beside + hole, "BOX 0,0 8,2 3\n" + beside + hole,
                                     "BOX 0,0 8,2 3\n" + beside + "HATCH 12,1\n\nUNION 0,0 16,0 \n"}) {
        said();
        type("HPPICKMODE 0\nERASE ALL \n" + drawn);
        EXPECT_NE(said().find(" lost "), std::string::npos) << drawn;
        EXPECT_NE(hatch().find(" alone"), std::string::npos) << drawn << hatch();
    }
}

// Its foot and its upper edge run against each other.
TEST_F(FollowingHatches, EndAtABentWallThatStandsAcrossTheirEdge)
{
    type("ZOOM 0,0 12,9\nARC 2,2 4,4 6,2\nEXTRUDE L  3\nPLINE 0.5,2.5 8.5,2.5 8.5,7.5 0.5,7.5 C\nHATCH "
         "0.7,2.7\n\n");
    said();
    type("AREA O L\n");
    EXPECT_TRUE(hasSaid("Area = 35.6958")) << said();
}

// As list programs exchange plants: the new one has other pieces.
TEST_F(FollowingHatches, LeaveOutTheSymbolThatAProgramPutsInPlaceOfAnother)
{
    type("HPPICKMODE 0\nCIRCLE 0,0 1\n-BLOCK\nball\n0,0 L \nPLINE 0,0 2,0 2,2 0,2 C\nLINE 0,0 2,2 \n-BLOCK\n"
         "cube\n1,1 W 0,0 2,2 \nPLINE 0,0 10,0 10,10 0,10 C\n-INSERT\nball\n5,5 1 1 0\n(setq s (entlast))\n"
         "HATCH 1,1\n\n(entmod (subst '(2 . \"cube\") '(2 . \"ball\") (entget s)))\n");
    EXPECT_EQ(hatch(), "96") << said();
}

TEST_F(FollowingHatches, LeaveOutTheHolesOfARowWhereAProgramPutsThem)
{
    type("PLINE 0,0 1,0 1,1 0,1 C\n-BLOCK\nHOLE\n0,0 L \nMINSERT\nHOLE\n1,1 1 1 0 1 2 3\n(setq m "
         "(entlast))\n" +
         rectangle + "HATCH 0.5,0.5\n\n(entmod (subst '(44 . 20.0) (assoc 44 (entget m)) (entget m)))\n");
    EXPECT_EQ(hatch(), "39") << said();
}

TEST_F(FollowingHatches, EndAtBallsAndDrumsWhereTheirPlaneCutsThem)
{
    const std::string aside = "MOVE !i  0,0 4,0\n";
    const std::string island = "PLINE 3,1 5,1 5,3 3,3 _c\n(setq i (entlast))\n";
    const struct {
        std::string typed;
        const char *beside, *acrossTheEdge;
    } cases[] = {
        {"SPHERE 6,2 1\n(setq i (entlast))\nHATCH 1,1\n\n", "36.8584", "38.4292"},
        {"CYLINDER 5,2 1 _A 7,2\n(setq i (entlast))\nHATCH 1,1\n\n", "36", "38"},
        {island + "HATCH 1,1\n\nREVOLVE !i  5,0 5,4 360\n(setq i (entlast))\n", "32", "34"},
    };
    for (const auto& [typed, beside, acrossTheEdge] : cases) {
        type("ERASE ALL \n" + rectangle + typed);
        EXPECT_EQ(hatch(), beside) << typed << said();
        type(aside);
        EXPECT_EQ(hatch(), acrossTheEdge) << typed << said();
    }
    type("ERASE ALL \nELEV 5 0\n" + rectangle + "SPHERE 6,2 1\nCONE 3,2,4 1 2\nHATCH 1,1\n\nELEV 0 0\n");
    EXPECT_EQ(hatch(), "33.7168") << "at its height, and no ring in the cone" << said();
}

// Seen from above, the edge where its spoke meets the ring encloses nothing.
TEST_F(FollowingHatches, GoRoundAMachineAndNotIntoItsHandwheel)
{
    type("PLINE 0,0 6000,0 6000,3500 0,3500 C\nTORUS 1250,1300,1140 200 12\n"
         "CYLINDER 1250,1300,1140 8 A 1450,1300,1140\nUNION ALL \nBOX 1000,1000,0 1500,1600,0 30\n"
         "ZOOM E\nHATCH 50,50\n\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(first())->numLoops(), 2) << said();
    type("(setq m (ssget \"_X\" '((0 . \"3DSOLID\"))))\nROTATE !m  1250,1300 30\n");
    EXPECT_EQ(hatch(), "2.07e+07") << said();
}

TEST_F(FollowingHatches, StayWholeWhereAnIslandGoesAndOthersCrossThem)
{
    for (const char* const across :
         {"CIRCLE 10,2 1\n", "LINE -5,2 15,2 \n", "LINE 9,2 15,2 \nLINE 9,2 9,9 \n"}) {
        type("ERASE ALL \n" + rectangle + "CIRCLE 3,2 1\nHATCH 8,1\n\n" + across + "ERASE 3,1 \n");
        EXPECT_EQ(hatch(), "40") << across << said();
    }
    type(
        "ERASE ALL \nLINE -1,0 11,0 \nLINE 10,-1 10,5 \nLINE 11,4 -1,4 \nLINE 0,5 0,-1 \nCIRCLE 3,2 1\nHATCH "
        "8,1\n\nCIRCLE 10,2 1\nREGION 3,1 10,1 \n");
    EXPECT_EQ(hatch(), "36.8584") << "nor by what was made of them" << said();
    type("ERASE ALL \nPLINE -1,0 10,0 10,5 \nPLINE 11,4 0,4 0,-1 \nHATCH 8,1\n\nPLINE 5,-1 5,2 12,2 \n"
         "EXPLODE ALL \n");
    EXPECT_EQ(hatch(), "40") << "nor by their pieces, when its edges come apart, too" << said();
    // Nor is an edge that is missing made up for by them, or by a gap, when the edges were selected.
    for (const char* const typed :
         {"LINE 6,-1 6,5 \nERASE 10,2 \n",
          "(command \"LINE\" \"7,0\" \"7,4\" \"\" \"MOVE\" \"0,3\" \"\" \"0,0\" \"-1,0\")\n"}) {
        type("ERASE ALL \nHPPICKMODE 0\n" + lines + "HATCH S ALL \n\n" + typed);
        EXPECT_EQ(hatch(), "40 alone") << typed << said();
    }
    type("HPPICKMODE 0\n");
}

// A block with two outlines, one in the other, and a line.
const std::string seesaw =
    "PLINE 20,0 24,0 24,2 20,2 _c\nPLINE 21,.5 22,.5 22,1.5 21,1.5 _c\nLINE 22,1 23,1 \n"
    "-BLOCK SEESAW\n20,0\n_W 19,-1 25,3 \n-INSERT SEESAW\n2,1\n\n\n\n";

TEST_F(FollowingHatches, LeaveTheFormerBoundaryForTheOneThatIsMadeAnew)
{
    type("-LAYER M site\n\n" + rectangle + "(setq former (entlast))\n-LAYER S 0\nLO site\n\nHATCH 5,2\n\n" +
         "HATCHEDIT L \n_B _P Y\n(setq made (entlast))\n-LAYER U site\n\n");
    for (const char* const typed : {"STRETCH C 9,-1 11,5 R !former\n\n0,0 2,0\n", "MOVE !former  0,0 3,0\n",
                                    "MOVE !made  0,0 1,0\n", "ERASE !former \n"}) {
        type(typed);
        EXPECT_EQ(hatch(), "48") << typed << said();
    }
}

TEST_F(FollowingHatches, LoseIslandsThatAreNamed)
{
    type("PLINE 0,0 9,0 9,9 0,9 C\nPLINE 1,1 3,1 3,3 1,3 C\n(setq b (entlast))\n-HATCH P\nSOLID\n5,5 \n"
         "HATCHEDIT L \n_R !b \n");
    said();
    type("AREA O L\n");
    EXPECT_TRUE(hasSaid("Area = 81.0000"));
}

TEST_F(FollowingHatches, LoseAreasThatAreClickedWhereTheirBoundaryIsGone)
{
    type("PLINE 20,0 25,0 25,4 20,4 C\n(setq b (entlast))\n" + rectangle +
         "CIRCLE 23,2 1\nHPNAME SOLID\nHATCH 5,2 21,1\n\nERASE !b \n");
    said();
    type("HATCHEDIT 5,2 \n_R 5,2 21,1 U 21,1 \n");
    EXPECT_EQ(hatch(), "40") << said();
}

// It reaches a little farther into them than before.
TEST_F(FollowingHatches, GoOnAcrossALaterEdgeThatComesAlong)
{
    for (const char* const centre : {"15,-5", "15.45,-5", "15.8,-5"}) {
        type("ERASE ALL \nPLINE 0,0 20,0 20,10 0,10 C\nLINE 10,-5 10,15 \nHATCH 5,3\n\nCIRCLE " +
             std::string(centre) + " 8\nMOVE 15,10 15,3 \n0,0\n-.2,0\n");
        EXPECT_EQ(hatch(), "102") << centre << said();
    }
}

TEST_F(FollowingHatches, StayFilledAcrossIslandsThatTheUserHasRemoved)
{
    type(rectangle + seesaw + "HATCH .5,.5\n\n");
    EXPECT_EQ(hatch(), "32");
    type("HATCHEDIT .5,.5 \n_R 5,1 \n");
    EXPECT_EQ(hatch(), "39");
    type("STRETCH _C 9,-1 11,5 \n0,0\n2,0\n"); // the outline
    EXPECT_EQ(hatch(), "47");
    type("MOVE 5,1 \n0,0\n1,.5\nROTATE 6,1.5 \n5,2.5\n180\n"); // the block
    EXPECT_EQ(hatch(), "47") << said();
    type("MOVE 6,1.5 \n0,0\n5,0\n"); // across the outline
    EXPECT_EQ(hatch(), "47") << said();
    type("MOVE 11,1.5 \n0,0\n-5,0\n");
    EXPECT_EQ(hatch(), "47") << said();
    type("STRETCH _C -9,-9 99,99 \n0,0\n50,0\nMOVE 56,1.5 \n0,0\n0,1\n"); // all, then the block alone
    EXPECT_EQ(hatch(), "47") << said();

    // A region with two holes, of which one was filled.
    type("ERASE ALL \n" + rectangle +
         "PLINE 1,1 2,1 2,2 1,2 _c\nPLINE 4,1 6,1 6,2 4,2 _c\nREGION ALL \nSUBTRACT 0,2 \n1,1 4,1 \n"
         "HATCH 8,2\n\n");
    EXPECT_EQ(hatch(), "37");
    type("HATCHEDIT .5,.5 \n_R 1,1.5 \n");
    EXPECT_EQ(hatch(), "38");
    for (const char* const way :
         {"MOVE 0,2 \n0,0\n1,7\n", "ROTATE 1,9 \n1,9\n30\n", "MIRROR 1,9 \n0,0\n1,5\n_Y\n"}) {
        type(way);
        EXPECT_EQ(hatch(), "38") << way << said();
    }
}

TEST_F(FollowingHatches, KeepTheIslandsOfOneBlockWhenAllIsStretchedElsewhere)
{
    type("CIRCLE .2,.3 .3\n-BLOCK KNOB\n0,0\nL\n\nMINSERT KNOB\n1,4\n1\n1\n10\n2\n4\n.9\n1.1\n"
         "CIRCLE 4,4 3\nCIRCLE 4,4 1\nHATCH 2,4\n\n"); // some of them cross the circles
    const std::string area = hatch();
    type("STRETCH _C -5,-5 30,9 \n0,0\n1,2\n");
    EXPECT_EQ(hatch(), area) << said();
    // Its outline goes, and the block stays.
    type("ERASE ALL \n" + seesaw + "CIRCLE 4,2 4\nHATCH 4,4\n\n");
    const std::string round = hatch();
    type("STRETCH _C 3,-5 30,9 \n0,0\n.5,.2\n");
    EXPECT_EQ(hatch(), round) << said();
}

TEST_F(FollowingHatches, StayOnTheFacesOfSolidsThatAreLiftedOrTurned)
{
    type("ERASE ALL \nBOX 1,1 5,4 2\n(setq box (entlast))\nUCS Move 0,0,2\nHATCH 2,2 \nUCS World\n");
    type("MOVE !box  0,0,0 0,0,3\n(cdr (assoc 10 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("(0.0 0.0 5.0)"));
    type(
        "UCS X 90\nROTATE !box  0,0 -90\nUCS World\n(cdr (assoc 210 (entget (entlast))))\n"); // onto its side
    EXPECT_TRUE(hasSaid("\n(1.0 ")) << said();
}

TEST_F(FollowingHatches, OnLeaningPlanesGoWithAllThatBoundsThem)
{
    type("LINE 2,6 2,0 \nUCS 3 3,2,1 4,2,2 3,3,1\nCIRCLE 0,0 2\nHATCH 0,0\n\nUCS W\n");
    const std::string before = hatch();
    const auto normal = [&] { return ZrDbObjectPointer<ZrDbHatch>(first())->normal(); };
    const ZrGeVector3d leaning = normal();
    const std::string curves = "(ssget \"_X\" '((0 . \"LINE,CIRCLE\")))",
                      turn = "(command \"_.ROTATE\" " + curves;
    type(turn + " \"\" \"4,4\" 20)\n");
    EXPECT_EQ(hatch(), before) << said();
    EXPECT_FALSE(normal().isEqualTo(leaning));
    type("(progn " + turn + " \"\" \"4,4\" 20)" + turn + " \"\" \"4,4\" -40))\n");
    EXPECT_EQ(hatch(), before) << said();
    EXPECT_TRUE(normal().isEqualTo(leaning));
}

TEST_F(FollowingHatches, RiseWithTheOutlineThatBearsThemWhateverEndsThemBelow)
{
    type("POLYGON 5 7,6 I 2\nTEXT 5.5,4.5 .3 0\nroom\n\nCIRCLE 6,4.6 .1\nELEVATION 2\nPLINE 4,4 8,4 6,7 C\n"
         "(setq plate (entlast))\nHPNAME ANSI31\nHATCH 6,5 \nELEVATION 0\n");
    const std::string before = hatch();
    const std::string curves = "(ssget \"_X\" '((0 . \"LWPOLYLINE,CIRCLE\")))";
    const auto change = [&](const std::string& typed) {
        type("(command " + typed + ")\n");
        const ZrDbObjectPointer<ZrDbHatch> hatch(first());
        EXPECT_DOUBLE_EQ(hatch->patternScale(), 1) << typed;
        return hatch->elevation();
    };
    EXPECT_DOUBLE_EQ(change("\"SCALE\" " + curves + " \"\" \"4,4\" 1.25"), 2.5);
    EXPECT_DOUBLE_EQ(change("\"SCALE\" " + curves + " \"\" \"4,4\" 0.8"), 2);
    EXPECT_DOUBLE_EQ(change("\"MOVE\" plate \"\" \"0,0,0\" \"0,0,3\""), 5);
    EXPECT_EQ(hatch(), before) << said();
    type("UCS X 90\n(command \"ROTATE\" " + curves + " \"\" \"0,0\" 30)\nUCS W\n");
    EXPECT_EQ(hatch(), before) << said();
    EXPECT_NEAR(ZrDbObjectPointer<ZrDbHatch>(first())->normal().z, std::cos(std::numbers::pi / 6), 1e-9);
}

TEST_F(FollowingHatches, GoOnAcrossAnEdgeThatHasTrimmedThemElsewhere)
{
    const std::string court = "PLINE 0,0 10,0 10,8 7,8 7,2 3,2 3,8 0,8 C\nHATCH 5,1\n\n";
    for (const std::string edge :
         {"LINE -1,5 11,5 \n", "XLINE -1,5 11,5 \n", "PLINE -1,5 11,5 11,9 -1,9 C\n"}) {
        type("ERASE ALL \n" + court + edge + "(setq e (entlast))\nTRIM !e  1,7 \n");
        EXPECT_EQ(hatch(), "47") << edge << said();
        type("MOVE !e  0,0 0,.5\n");
        EXPECT_EQ(hatch(), "48.5") << edge << said();
        type("STRETCH C 9,-1 10.5,9  0,0 1,0\n");
        EXPECT_EQ(hatch(), "56.5") << edge << said();
        type("STRETCH C 10.5,-1 99,99  0,0 1,0\n"); // the edge, too, but for some corners
        EXPECT_EQ(hatch(), "64.5") << edge << said();
    }
}

TEST_F(FollowingHatches, StayWholeAcrossAnEdgeThatIsBentAfterItHasTrimmedThem)
{
    for (const auto& [edge, expected] : {std::pair{"LINE -1,5 11,5 \n", "47.625"},
                                         {"ARC -1,5 5,6 11,5\n", "49.6013"},
                                         {"SPLINE -1,5 5,6 11,5 \n\n\n", "48.5906"}}) {
        type("ERASE ALL \nZOOM W -2,-2 14,12\nPLINE 0,0 10,0 10,8 7,8 7,2 3,2 3,8 0,8 C\nHATCH 5,1\n\n");
        type(std::string(edge) + "(setq e (entlast))\nTRIM !e  1,7 \nSTRETCH C 10.5,4 12,6  0,0 0,1\n");
        EXPECT_EQ(hatch(), expected) << edge << said();
    }
}

// Its right wing is as it was, whatever becomes of the edge that has cut off the left one.
TEST_F(FollowingHatches, KeepTheirOtherWingWhereATrimmingEdgeIsAnotherOne)
{
    for (const auto& [edge, typed, expected] :
         {std::tuple{"LINE -1,5 13,5 \n", "COPY !e  0,0 0,0 \nERASE P \n", "63"},
          {"XLINE -1,5 13,5 \n", "COPY !e  0,0 0,0 \nERASE P \n", "63"},
          {"PLINE -1,5 9,5 13,5 \n", "MOVE !e  0,0 0,.5\n", "64.5"},
          {"ARC -1,5 5,6 13,5\n", "BREAK 5,6 F 5,6 @\n", "64.7635"},
          {"PLINE -1,5 13,5 13,9 -1,9 C\n", "ERASE !e \nOOPS\n", "63"},
          {"LINE -1,5 13,5 \n", "BREAK 5,5 F -1,5 5,5\n", "63 alone"}}) {
        type("ERASE ALL \nZOOM W -2,-2 14,12\nPLINE 0,0 12,0 12,8 7,8 7,2 3,2 3,8 0,8 C\nHATCH 5,1\n\n");
        type(std::string(edge) + "(setq e (entlast))\nTRIM !e  1,7 \n" + typed);
        EXPECT_EQ(hatch(), expected) << edge << typed << said();
    }
}

TEST_F(FollowingHatches, OnWallsAreNotBoundByWhatStandsBehind)
{
    type("VPOINT 1,-2,1\nUCS X 90\n" + lines + "COPY ALL \n0,0,0\n0,0,-8\n\nHATCH 5,2\n\n");
    type("FILLET R 1 3,0 0,2\n");
    EXPECT_EQ(hatch(), "39.7854") << said();
    type("ERASE 10,2 \n");
    EXPECT_EQ(hatch(), "39.7854 alone") << said();
}

TEST_F(FollowingHatches, GoWithTheFaceOfASolidThatIsPulled)
{
    type("ERASE ALL \nVPOINT -1,-1.5,1\nBOX 1,1 5,4 2\nBOX 7,1 9,4 2\nUNION ALL \n");
    type("UCS Move 0,0,2\nHATCH 2,2 \nUCS World\n");
    const auto height = [this] { return ZrDbObjectPointer<ZrDbHatch>(first())->elevation(); };
    type("PRESSPULL 2,1,1 1 \nPRESSPULL 8,2,2 3 \n"); // other faces, of which one bounds it
    EXPECT_EQ(height(), 2);
    EXPECT_EQ(hatch(), "16");
    type("PRESSPULL 2,2,2 5 \n");
    EXPECT_NEAR(height(), 7, 1e-9);
    EXPECT_EQ(hatch(), "16");
}

TEST_F(FollowingHatches, GoOnBelowTextsThatTellAnotherSizeMeanwhile)
{
    type("ERASE ALL \nPLINE 0,0 3,0 A 3,3 L 0,3 C\nCIRCLE 2.5,2.5 1\nHATCH 1.5,1.5\n\nPLINE 0,-2 8,-2 8,5 "
         "0,5 C\n"
         "(entmake (list '(0 . \"TEXT\") '(10 1.3 2.8 0) '(40 . 0.4) (cons 1 (strcat \"%<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget (entlast)))) \">%).Area>% of floor\"))))\n");
    type("STRETCH C 2.5,-9 20,9  0,0 .5,.25\nSTRETCH C 2.6,-9 20,9  0,0 -.5,-.25\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(first())->numLoops(), 1) << "no room for the text: " << said();
}

TEST_F(FollowingHatches, KeepTheirHolesWhereBlocksAreTakenApart)
{
    type("PLINE 20,0 24,0 24,2 20,2 _c\nTEXT 22,2.5 .5 0 ABC\n\n-BLOCK DESK\n20,0\n_W 19,-1 29,4 \n" +
         rectangle + "-INSERT DESK\n2,1\n\n\n\nHATCH .5,.5\n\n");
    const std::string before = hatchBesideTexts();
    EXPECT_LT(filledBy(first()), 31.9) << "the text has a hole, too";
    type("EXPLODE 4,1 \n");
    EXPECT_EQ(hatchBesideTexts(), before) << said();
    for (const std::string outline :
         {"", "REGION 9,0 \n", "-BLOCK ROOM\n0,0\n9,0 \n-INSERT ROOM\n0,0\n\n\n\n"}) {
        type("ERASE ALL \n" + rectangle + outline + "PLINE 4,1 5,1 5,3 4,3 C\nHATCH 1,1\n\n");
        type("STRETCH _C 3,2 6,3.5 \n0,0\n0,2\nSTRETCH _C 3,.5 6,1.5 \n0,0\n0,-2\nEXPLODE 9,0 \n");
        EXPECT_EQ(hatch(), "36") << "a plank parts the room: " << outline << said();
    }
    type("ERASE ALL \n" + rectangle + seesaw + "HATCH .5,.5\n\nHATCHEDIT .5,.5 \n_R 5,1 \nEXPLODE 5,1 \n");
    EXPECT_EQ(hatch(), "39") << said();
    type("ERASE ALL \nPLINE 0,0 10,0 0,6 10,6 C\nCIRCLE 5,1 .5\nHATCH _S 8,0 5.5,1 \n\nEXPLODE 8,0 \n");
    EXPECT_EQ(hatch(), "29.2146") << "it crosses itself: " << said();
}

TEST_F(FollowingHatches, LeaveOutTheSameOfBlocksAfterTheRoomWasStretchedThereAndBack)
{
    const std::string desk =
        "PLINE 0,0 2,0 2,1 0,1 C\nLINE 0,0 2,1 \nTEXT 0.1,0.4 0.3 0\nhall\n\n-BLOCK Desk\nY\n0,0 "
        "ALL \n-INSERT Desk\n7,1 1 1 0\n";
    for (const char* const clip : {"", "XCLIP L \nN\nR 7.05,1.2 8.5,1.9\n"}) {
        type("ERASE ALL \n" + desk + clip + rectangle + "HATCH 1,2\n\n");
        const std::string before = hatchBesideTexts();
        EXPECT_LT(filledBy(first()), 39.9) << clip;
        type("STRETCH C 5,-9 20,9  0,0 1,0.25\nSTRETCH C 6,-9 20,9  0,0 -1,-0.25\n");
        EXPECT_EQ(hatchBesideTexts(), before) << clip << said();
    }
}

// A pool with tiles on its floor and on the rim around it: a line, or the solid of its steps, parts the
// floor.
TEST_F(FollowingHatches, KeepTheFloorThatWasPickedBesideTheRimAroundIt)
{
    const std::string pool = "PLINE 0,0 8,0 8,4 0,4 0,3 -1,3 -1,1 0,1 C\n"
                             "PLINE -.3,-.3 8.3,-.3 8.3,4.3 -.3,4.3 -.3,3.3 -1.3,3.3 -1.3,.7 -.3,.7 C\n";
    for (const std::string steps : {"LINE 0,1 0,3 \n", "BOX -1,1,-1 0,3,-2\n"})
        for (const std::string picks : {"4,-0.15 4,2\n\n", "4,2 4,-0.15\n\n"}) {
            type("ERASE ALL \n" + pool + steps + "HATCH " + picks);
            EXPECT_EQ(hatch(), "40.16") << steps << picks;
            type("STRETCH C 7,-1 9,5 \n0,0 1,0\n");
            EXPECT_EQ(hatch(), "44.76") << steps << picks;
        }
    { // as older drawings have it
        const ZrDbObjectPointer<ZrDbHatch> hatch(first(), ZrDb::kForWrite);
        int& floor = hatch->impHatch()->loops.front().type;
        floor = (floor & ~ZrDbHatch::kExternal) | ZrDbHatch::kOutermost;
    }
    type("STRETCH C 8,-1 10,5 \n0,0 1,0\n");
    EXPECT_EQ(hatch(), "49.36");
}

TEST_F(FollowingHatches, FollowBlocksThatShowSomethingElse)
{
    type(rectangle + seesaw +
         "HATCH .5,.5\n\nPLINE 20,0 25,0 25,2 20,2 _c\n-BLOCK SEESAW\n_Y 20,0 _W 19,-1 26,3 \n");
    EXPECT_EQ(hatch(), "30") << said();
    type("U\n");
    EXPECT_EQ(hatch(), "32");

    // The attributes of the reference change with its block.
    const auto lamp = [](const std::string& radius, const std::string& height) {
        return "CIRCLE 20,0 " + radius + "\nATTDEF\n\nNUMBER\n\n\n20,0\n" + height + "\n0\n-BLOCK LAMP\n";
    };
    type("ERASE ALL \n" + rectangle + lamp(".5", ".2") + "20,0 _W 18,-2 22,2 \n-INSERT LAMP\n5,2 1 1 0\n7\n" +
         "HATCH 1,1\n\n" + lamp("1", ".3") + "_Y 20,0 _W 18,-2 22,2 \n");
    EXPECT_EQ(hatch(), "36.8584") << said();

    const auto roomForText = [this] {
        ZrGePoint2d low, high;
        const ZrDbObjectPointer<ZrDbHatch> room(first());
        room->impHatch()->loops.back().box().getMinMaxPoints(low, high);
        return high.x - low.x;
    };
    type("ERASE ALL \n" + rectangle +
         "ATTDEF\n\nN\n\n\n20,0\n.5\n0\n-BLOCK SIGN\n20,0 _W 18,-2 22,2 \n-INSERT SIGN\n5,2 1 1 0\n7\n"
         "HATCH 1,1\n\n");
    const double room = roomForText();
    type("-ATTEDIT _N _N SIGN\nN\n\n7\n7777\n");
    EXPECT_GT(roomForText(), 3 * room) << said();

    // A column has gone halfway into the wall.
    type("ERASE ALL \n" + rectangle +
         "CIRCLE 3,2 1\n-BLOCK ROOM\n0,0 ALL \n-INSERT ROOM\n0,0 1 1 0\nHATCH 9,1\n\n"
         "PLINE 20,0 30,0 30,4 20,4 _c\nCIRCLE 30,2 1\n-BLOCK ROOM\n_Y 20,0 _W 19,-1 32,5 \n");
    EXPECT_EQ(hatch(), "38.4292") << said();
}

TEST_F(FollowingHatches, StayWhereTheUserHasPointedWhenTheirAreaIsParted)
{
    for (const char* const point : {"1,2", "9,2"}) {
        type("ERASE ALL \n" + rectangle + "CIRCLE 4,4 2.2\nCIRCLE 4,-.2 2.2\nHATCH " + point + "\n\n");
        const std::string before = hatch();
        type("MOVE 4,1.8 \n0,0\n0,1\n");
        EXPECT_NE(hatch(), before);
        type("MOVE 4,2.8 \n0,1\n0,0\n");
        EXPECT_EQ(hatch(), before) << point << said();
    }
    const std::string walls = "LINE -5,0 15,0 \nLINE -5,4 15,4 \nLINE 0,0 0,4 \nLINE 10,0 10,4 \n",
                      longer = "STRETCH _C 3,2 6,3.5 \n0,0\n0,1\n";
    for (const auto& [goes, whole] : {
             std::pair("ERASE 5,1 \n", "40"),
             {"STRETCH _C 3,3.5 6,4.5 \n0,0\n0,-.5\n", "36.5"},
             {"MOVE 10,2 \n0,0\n2,0\nMOVE 0,2 \n0,0\n-2,0\nERASE 5,1 \n", "56"}, // walls meanwhile
             {"MOVE 10,2 \n0,0\n-2,0\nERASE 5,1 \n", "32"},
         }) {
        type("ERASE ALL \n" + walls + "PLINE 4,0 5,0 5,3 4,3 C\nHATCH 1,1\n\n" + longer);
        EXPECT_EQ(hatch(), "16");
        EXPECT_TRUE(hasSaid("area of a hatch was parted")) << said();
        type("CIRCLE 50,50 1\nU\n");
        type(goes);
        EXPECT_EQ(hatch(), whole) << "nothing parts it now: " << said();
    }
    type("ERASE ALL \n" + walls + "PLINE 4,.5 5,.5 5,3 4,3 C\nHATCH 1,1\n\n" + longer +
         "STRETCH _C 3,.2 6,1 \n0,0\n0,-1\n");
    EXPECT_EQ(hatch(), "36") << "an island takes away what it covers: " << said();

    const std::string vine = "PLINE 2,0 2,3 8,3 8,0 \nPLINE 3,0 3,2 7,2 7,0 \n";
    type("ERASE ALL \n" + rectangle + vine + "HATCH 2.5,1\n\nSTRETCH _C 1,1.5 9,3.5 \n0,0\n0,4\n");
    EXPECT_EQ(hatch(), "4");
    EXPECT_TRUE(hasSaid("area of a hatch was parted")) << "it has grown through its frame: " << said();

    type("ERASE ALL \n" + rectangle + "PLINE 3,1 5,1 5,3 3,3 C\nPLINE 5,1 7,1 7,3 5,3 C\nHATCH .5,.5\n\n");
    type("ROTATE W 2.5,.5 7.5,3.5  5,2 90\n");
    EXPECT_EQ(hatch(), "16");
    EXPECT_TRUE(hasSaid("area of a hatch was parted")) << "two desks from wall to wall: " << said();

    type("ERASE ALL \nPLINE 0,0 10,0 10,4 9.6,4 9.5,4 9.4,4 0,4 C\nHATCH 5,1\n\n");
    type("STRETCH C 9.45,3 9.55,5  0,0 0,-5\n");
    EXPECT_TRUE(hasSaid("area of a hatch was parted")) << "a corner alone: " << said();

    type("ERASE ALL \nPLINE -500,4.5 300,4.5 1000,4.5 \nPLINE -500,0 0,0 0,-500 \nPLINE 4.5,-500 4.5,0 300,0 "
         "1000,0 \n"
         "LINE -500,0 -500,4.5 \nLINE 1000,0 1000,4.5 \nLINE 0,-500 4.5,-500 \nHATCH 2,-100\n\n"
         "STRETCH C 290,-1 310,6  0,0 0,-10\n");
    EXPECT_TRUE(hasSaid("area of a hatch was parted")) << "a road, thin as a hair in its box: " << said();
}

TEST_F(FollowingHatches, GoOnOnBothSidesOfAnOpeningInTheirWall)
{
    const std::string jambs = "LINE 4,0 4,4 \nLINE 6,0 6,4 \n", opened = "TRIM  5,0 5,4 \n",
                      inner = "PLINE 2,1 8,1 8,3 2,3 C\n";
    const struct {
        std::string drawn, typed;
        const char *hatch, *longer;
    } cases[] = {
        {lines, jambs + opened, "32", "52"},
        {rectangle, jambs + "BREAK 3,0 _F 4,0 6,0\nBREAK 3,4 _F 4,4 6,4\n", "32", "52"},
        {rectangle, "PLINE 4,-1 6,-1 6,5 4,5 C\n-BLOCK door\n0,0 L \n-INSERT door\n0,0 1 1 0\n" + opened,
         "32", "52"},
        {rectangle,
         "(command \"LINE\" \"4,0\" \"4,4\" \"\" \"LINE\" \"6,0\" \"6,4\" \"\" \"TRIM\" \"\" \"5,0\" \"5,4\" "
         "\"\")\n",
         "32", "52"},
        {rectangle + inner, "LINE 4,-1 4,2 \nLINE 6,-1 6,2 \nTRIM  5,1 \nTRIM  5,0 \n", "26", "46"},
        {lines,
         "PLINE 4,-1 6,-1 6,5 4,5 C\nCIRCLE 3.5,2 .3\n-BLOCK bolted\n0,0 W 3,-2 7,6 \n"
         "-INSERT bolted\n0,0 1 1 0\n" +
             opened,
         "32", "52"},
        {lines, "LINE 4,0 4,4 \nBREAK 3,0 _F 4,0 6,0\nBREAK 3,4 _F 4,4 6,4\n", "40 alone", "60 alone"},
    };
    for (const auto& [drawn, typed, expected, longer] : cases) {
        type("ERASE ALL \n" + drawn + "HATCH 1,.5\n\n" + typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
        type("STRETCH _C 9,-1 11,5  5,0 \n");
        EXPECT_EQ(hatch(), longer) << typed << said();
    }
    type("ERASE ALL \n" + rectangle + inner + "(setq inner (entlast))\nHATCH 1,.5\n\n" + jambs +
         "TRIM  5,0 5,1 \nERASE !inner \n");
    EXPECT_EQ(hatch(), "26 alone") << "not the room: " << said();
    type("ERASE ALL \n" + lines + "HATCH 1,.5\n\nPLINE 3,0 4,0 4,4 3,4 C\n(setq frame (entlast))\n" + jambs +
         opened + "ERASE !frame \n");
    EXPECT_EQ(hatch(), "32") << "a frame beside the door: " << said();
    type("ERASE ALL \n" + rectangle +
         "HATCH 1,.5\n\nPLINE 2,0 3,0 3,4 2,4 C\n-BLOCK leaf\n2,0 L \n"
         "-INSERT leaf\n2,0 1 1 0\nTRIM  2.5,0 2.5,4 \n" +
         jambs + opened);
    EXPECT_EQ(hatch(), "28") << "a second one beside a door: " << said();
    type("ERASE ALL \nPLINE 0,0 20,0 20,6 0,6 C\nPLINE .4,.4 19.6,.4 19.6,5.6 .4,5.6 C\nZOOM E\nHATCH "
         "10,.2\n\n"
         "LINE 2,0 2,.4 \nLINE 3.2,0 3.2,.4 \nTRIM  2.6,0 2.6,.4 \n"
         "PLINE 17,0 17.8,0 17.8,.4 17,.4 C\n-BLOCK hatchway\n17,0 L \n-INSERT hatchway\n17,0 1 1 0\n"
         "BREAK 16.8,0 F 17,0 17.8,0\nBREAK 16.8,.4 F 17,.4 17.8,.4\n");
    EXPECT_EQ(hatch(), "19.36") << "one side after the other: " << said();
}

TEST_F(FollowingHatches, KeepWhatIsFilledWithinAWallThatOpens)
{
    const std::string wall = rectangle + "PLINE 1,1 9,1 9,3 1,3 C\n",
                      letter = "PLINE 2,1.2 4,1.2 4,2.8 2,2.8 C\nPLINE 2.5,1.5 3.5,1.5 3.5,2.5 2.5,2.5 C\n",
                      jambs = "LINE 6,-1 6,2 \nLINE 8,-1 8,2 \n";
    type("HPISLANDDETECTION 0\n");
    for (const std::string filled : {"HATCH .5,.5\n\n", "HATCH S ALL \n\n"})
        for (const std::string opened : {"TRIM  7,0 7,1 \n", "TRIM  7,0 \n", "BREAK 5,1 F 6,1 8,1\n"}) {
            type("ERASE ALL \nHPPICKMODE 0\n" + wall + letter + filled + jambs + opened);
            EXPECT_EQ(hatch(), "24.2") << filled << opened << said();
            type("MOVE 2,2 2.5,2 \n0,0\n.5,0\nSTRETCH C 3.7,1.1 4.7,2.9  0,0 .5,0\n");
            EXPECT_EQ(hatch(), "24.5") << "it follows its own edge: " << filled << opened << said();
        }
}

TEST_F(FollowingHatches, GoWithTheirWallsWhereTheyIgnoreWhatStandsTogether)
{
    for (const auto& [typed, expected] : {std::pair{"STRETCH C 9,-1 11,5  0,0 2,0\n", "48"},
                                          {"STRETCH C 9,-1 11,5  0,0 -2.5,0\n", "30"},
                                          {"STRETCH C 9,-1 11,5  0,0 -4,0\n", "24"}, // into a desk
                                          {"MOVE 3,3  0,0 0,9\n", "40"},
                                          {"MOVE 3,3 7,3  0,0 0,1\n", "40"}, // to the wall
                                          {"MOVE 3,3 7,3  0,0 0,1.5\n", "40"},
                                          {"MOVE 3,3  0,0 0,1.5\n", "40"},
                                          {"BREAK 10,2 F 10,1 10,3\n", "40 alone"}}) {
        type("ERASE ALL \nHPPICKMODE 0\nHPISLANDDETECTION 2\n" + rectangle +
             "PLINE 3,1 5,1 5,3 3,3 C\nPLINE 5,1 7,1 7,3 5,3 C\nHATCH 1,2\n\n" + typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
}

TEST_F(FollowingHatches, LeaveOutWhatComesIntoTheOpenWithWhatHasHiddenIt)
{
    const std::string out = "MOVE !shower !basin  3,1 \n", back = "MOVE !shower !basin  -3,-1 \n",
                      nudged = "MOVE !basin  .1,0 \nU\n";
    for (const auto& [basin, area] :
         {std::pair{"PLINE .5,.5 1,.5 1,1 .5,1 C\n", .25}, {"CIRCLE 1,1 .5\nREGION L \n", .7854}})
        for (const auto& [typed, expected] : {std::pair{out, 40 - area},
                                              {out + back, 36},
                                              {out + nudged + back, 36},
                                              {out + "MOVE !shower  -3,-1 \n", 36 - area},
                                              {out + "ERASE !basin \n", 40}}) {
            type("ERASE ALL \nHPPICKMODE 0\n" + rectangle + "PLINE 0,2 2,2 2,0 \n(setq shower (entlast))\n" +
                 basin + "(setq basin (entlast))\nHATCH 8,3\n\n" + typed);
            EXPECT_NEAR(std::stod(hatch()), expected, 1e-3) << basin << typed << said();
        }
}

TEST_F(FollowingHatches, LeaveOutWhatGoesIntoTheNextCornerWithTheWallBeside)
{
    for (const char* const thing : {"PLINE 0,2 2,2 2,0 \n", "PLINE .5,1 2.5,1 2.5,3 .5,3 C\n"}) {
        type("ERASE ALL \n" + rectangle + thing + "(setq shower (entlast))\nLINE 7,0 7,4 \n");
        type("(setq wall (entlast))\nHATCH 9,3.5\n\nMIRROR !shower !wall  5,0 5,1 Y\n");
        EXPECT_EQ(hatch(), "24") << thing << said();
    }
}

TEST_F(FollowingHatches, TellThatAGateWhichSwingsInwardTakesSomethingAway)
{
    const std::string gate = "ARC C 4,0 6,0 4,2\nLINE 4,0 4,2 \n", jambs = "LINE 4,0 4,4 \nLINE 6,0 6,4 \n",
                      behind = "CIRCLE 5.2,.7 .3\n", inItsWay = "CIRCLE 5.4,1.4 .3\n",
                      room = "PLINE 3,.5 7,.5 7,3.5 3,3.5 C\n";
    for (const auto& [inside, stands, expected, isTold] :
         {std::tuple{behind, gate, "36.8584", true},
          {inItsWay, gate, "36.7246", true},
          {behind, jambs, "32", false},
          {room, "LINE 4,0 4,.5 \nLINE 6,0 6,.5 \n", "27", false}}) {
        type("ERASE ALL \nHPPICKMODE 0\n" + rectangle + inside + "TEXT 7,3 .5 0 field\n\n" + "HATCH 1,3\n\n" +
             stands + "BREAK 8,0 F 4,0 6,0\n");
        EXPECT_EQ(hatch(), expected) << inside << stands << said();
        EXPECT_EQ(hasSaid("has become smaller"), isTold) << inside << stands;
    }
}

TEST_F(FollowingHatches, GoWithTheSquareOfAGridThatTheyFill)
{
    const std::string grid = "LINE 0,0 0,4 \nLINE 2,0 2,4 \nLINE 4,0 4,4 \nLINE 0,0 4,0 \nLINE 0,2 4,2 \n"
                             "LINE 0,4 4,4 \nPLINE 0,0 2,0 2,2 0,2 C\n(setq a (entlast))\n"
                             "PLINE 2,2 4,2 4,4 2,4 C\n(setq b (entlast))\n",
                      moved = "MOVE !a !b  6,0 \nSTRETCH C 9.5,-1 10.5,5  1,0 \n";
    for (const std::string view : {"ZOOM E\n", "ZOOM W 0,0 100,40\n"})
        for (const std::string clicked : {"HATCH 1,1 3,3\n\n", "HATCH 1,1\n\n-HATCHEDIT L \n_AD\n3,3\n\n"}) {
            type("ERASE ALL \nHPPICKMODE 0\n" + grid + view + clicked + moved);
            EXPECT_EQ(hatch(), "10") << view << clicked << said();
        }
}

TEST_F(FollowingHatches, StayOnBoardsThatCloseUpWhereOneWasErased)
{
    type("PLINE 0,0 1,0 1,2 0,2 C\nCOPY L  0,0 1,0 \nCOPY L  0,0 1,0 \nCOPY L  0,0 1,0 \nHATCH S ALL \n\n");
    type("ERASE W .9,-1 2.1,3 \n");
    EXPECT_TRUE(hasSaid("has lost its boundary"));
    type("MOVE W 1.9,-1 4.1,3  0,0 -1,0\n");
    EXPECT_EQ(hatch(), "6") << said();
    EXPECT_FALSE(hasSaid("has lost its boundary"));
    type("MOVE W 1.9,-1 4.1,3  0,0 5,0\n");
    EXPECT_EQ(hatch(), "6") << said();
}

TEST_F(FollowingHatches, GoWithBothOutlinesWhereOneWasAddedOverTheOther)
{
    for (const auto& [typed, expected] : {std::pair{"MOVE 0,2 12,2  0,0 0,.1\n", "44"},
                                          {"MOVE 12,2  0,0 0,.1\n", "44"},
                                          {"MOVE 12,2  0,0 5,0\n", "46"},
                                          {"STRETCH C -1,3.5 11,5  0,0 0,1\n", "54"},
                                          {"ERASE 12,2 \n", "44 alone"}}) {
        type("ERASE ALL \n" + rectangle +
             "HATCH 5,2\n\nPLINE 9,1 12,1 12,3 9,3 C\n-HATCHEDIT 5,2 \n_AD\nS\n12,2\n\n\n");
        ASSERT_EQ(hatch(), "44") << said();
        type(typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
    type("ERASE ALL \n" + rectangle +
         "HATCH 1,2\n\nPLINE 4,-2 6,-2 6,6 4,6 C\n-HATCHEDIT 1,2 \n_AD\nS\n4,6\n\n\n"
         "MOVE 4,6  0,0 0,5\nMOVE 4,11  0,0 0,-5\n");
    EXPECT_EQ(hatch(), "48") << "a strip across it, there and back\n" << said();
}

TEST_F(FollowingHatches, StayInTheWallsWhenATableInTheRoomIsCut)
{
    const std::string round = "CIRCLE 5,2 .5\n", square = "PLINE 4,1.5 6,1.5 6,2.5 4,2.5 C\nCIRCLE 5,2 .2\n",
                      halved = "LINE 5,1.2 5,2.8 \nTRIM  5.5,2 \n", opened = "BREAK 6,2 F 6,1.8 6,2.2\n",
                      closed = opened + "LINE 6,1.8 6,2.2 \nJOIN 6,1.6 6,2 6,2.3 \n",
                      pair = "PLINE 4,1.2 5,1.2 5,2 4,2 C\nPLINE 5,1.2 6,1.2 6,2 5,2 C\n",
                      two = "LINE 4,1.2 5,1.2 5,2 4,2 C\nPLINE 4.5,2 5.5,2 5.5,2.8 4.5,2.8 C\n";
    const struct {
        int islands;
        std::string table, typed;
        const char *hatch, *longer;
        bool isTold = false;
    } cases[] = {{1, round, halved, "24", "28"},
                 {0, round, halved, "24.3927", "28.3927"},
                 {0, square, opened, "25.8743", "29.8743", true},
                 {0, square, closed, "25.8743", "29.8743", true},
                 {0, two, "ERASE 4,1.6 \n", "25.6", "29.6", true}, // the one beside is whole
                 {0, two, "ERASE 4,1.6 \nOOPS\n", "25.6", "29.6", true},
                 {0, pair, "SCALE 5.5,2  5,1.2 .5\n", "25", "29"},
                 {0, round, "ERASE 5.5,2 \n", "24", "28"}};
    for (const std::string filled : {"HATCH S ALL \n\n", "HATCH .5,.5\n\n"})
        for (const auto& [islands, table, typed, expected, longer, isTold] : cases) {
            type("ERASE ALL \nHPPICKMODE 0\nHPISLANDDETECTION " + std::to_string(islands) + "\n" + rectangle +
                 "PLINE 1,1 9,1 9,3 1,3 C\n" + table + filled + typed);
            EXPECT_EQ(hasSaid("part of a hatch has lost its boundary"), isTold) << filled << typed;
            EXPECT_EQ(hatch(), expected) << filled << table << typed;
            type("STRETCH C 9.5,-1 11,5  1,0 \n");
            EXPECT_EQ(hatch(), longer) << filled << table << typed << said();
        }
    type("ERASE ALL \nHPISLANDDETECTION 0\n" + rectangle + "PLINE 1,1 9,1 9,3 1,3 C\n" +
         "LINE 4,1.2 5,1.2 5,2 4,2 C\nPLINE 5,1.2 6,1.2 6,2 5,2 C\nHATCH .5,.5\n\nSCALE 5.5,2  5,1.2 .5\n");
    EXPECT_EQ(hatch(), "25.6") << "of lines, the one beside stays filled, too";
}

TEST_F(FollowingHatches, StayWholeWhereAnEdgeIsCutInTwoWhateverElseBoundsThem)
{
    const std::string disc = "CIRCLE 4,4 2\n", region = disc + "REGION 2,4 \n",
                      block = region + "-BLOCK disc\n0,0 2,4 \n-INSERT disc\n0,0 1 1 0\n";
    const struct {
        std::string edge, later;
        const char* opened;
    } cases[] = {{region, "", "9.10963"},
                 {block, "", "9.10963"},
                 {"SPHERE 4,4 2\n", "", "10.1096 alone"},
                 {disc, "CHPROP 2,4 \nLA AIDS\n\n-LAYER OF AIDS\n\n", "10.1096 alone"}};
    type("LINE 1,1 7,7 \nLINE 1,7 7,1 \n-BLOCK cross\n0,0 ALL \n-LAYER N AIDS\n\n");
    for (const auto& [edge, later, opened] : cases) {
        type("ERASE ALL \n" + edge + "LINE 9,5 1,5 \nHATCH 4,3\n\n" + later +
             "-INSERT cross\n0,0 1 1 0\nBREAK 8,5 F 5,5 @\n");
        EXPECT_EQ(hatch(), "10.1096") << edge << later << said();
        type("JOIN 8,5 1.5,5 \nBREAK 8,5 F 5,5 3,5\n");
        EXPECT_EQ(hatch(), opened) << edge << later << said();
    }
}

TEST_F(FollowingHatches, GoRoundANotchThatTrimAndJoinMake)
{
    type("ERASE ALL \nLINE 0,0 10,0 \n" + rectangle +
         "HATCH 1,3\n\nPLINE 4,0 4,2 5,2 5,0 \nTRIM L \n4.5,0\n\n");
    EXPECT_EQ(hatch(), "40") << "the floor lies there still" << said();
    type("JOIN 10,2 4,1 \n");
    EXPECT_EQ(hatch(), "38") << said();
}

// What lies between its lines has come along.
TEST_F(FollowingHatches, ArentPartedByADoubleWallThatMoves)
{
    for (const std::string wall : {"CMLSCALE .3\nMLINE J Z 5.15,0 5.15,4 \n",
                                   "LINE 5,0 5,4 \nLINE 5.3,0 5.3,4 \n-BLOCK WALL\n5,0 5,2 5.3,2 \n"
                                   "-INSERT WALL\n5,0 1 1 0\n"}) {
        type("ERASE ALL \n" + rectangle + wall + "HATCH 2,2\n\nMOVE 5,2 \n0,0\n-1,0\n");
        EXPECT_EQ(hatch(), "16") << wall;
        EXPECT_FALSE(hasSaid("parted")) << wall << said();
    }
}

TEST_F(FollowingHatches, GoWithEachLegOfAWallOfSeveralLines)
{
    type("HPPICKMODE 0\nPLINE 0,0 12,0 12,8 0,8 C\nCMLSCALE .2\nMLINE J Z 3,0 3,4 6,4 6,0 \nHATCH 3,2\n\n");
    EXPECT_EQ(hatch(), "2.2");
    for (const auto& [typed, expected] : {std::pair{"STRETCH C 2,-1 4,9  0,0 1,0\n", "2"},
                                          {"STRETCH C 3,3 7,5  0,0 0,2\n", "2.8"},
                                          {"STRETCH C 5,-1 7,9  0,0 5,0\n", "3.8"}}) {
        type(typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
}

// They end at what such an edge has kept from them, as new ones would.
TEST_F(FollowingHatches, LeaveOutWhatLiesBehindAnEdgeThatMoves)
{
    const std::string corner = rectangle +
                               "PLINE 0,0 1,0 1,1 0,1 C\nPLINE 1,0 2,0 2,2 0,2 0,1 1,1 C\nHATCH 5,3\n\n",
                      cross = rectangle +
                              "PLINE 4,1 5,1 5,2 4,2 C\nPLINE 3,1 4,1 4,2 3,2 C\nPLINE 5,1 6,1 6,2 5,2 C\n"
                              "PLINE 4,0 5,0 5,1 4,1 C\nPLINE 4,2 5,2 5,3 4,3 C\nHATCH 9,3\n\n";
    const struct {
        std::string drawn, typed;
        const char* hatch;
    } cases[] = {
        {corner, "MOVE 2,1.5 \n0,0\n4,0\n", "36"},
        {corner, "SCALE 2,1.5 \n2,2\n.5\n", "38.25"},
        {corner, "MOVE 2,1.5 \n0,0\n20,0\n", "39"},
        {cross, "MOVE 4.5,3 \n0,0\n3,0\n", "35"},
    };
    for (const auto& [drawn, typed, expected] : cases) {
        type("ERASE ALL \n" + drawn + typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
}

TEST_F(FollowingHatches, LeaveOutWhatStandsInTheRoomThatTheirsGrowsInto)
{
    const std::string furnished = rectangle +
                                  "LINE 4,0 4,4 \nPLINE 5,1 6,1 6,2 5,2 C\nPLINE 5.5,1.5 7,1.5 7,3 "
                                  "5.5,3 C\nLINE 8,1 9,1 9,2 8,2 8,1 \nHATCH 1,1\n\n",
                      rug =
                          rectangle + "PLINE 1,.5 6,.5 6,3.5 1,3.5 C\nPLINE 3,2 4,2 4,3 3,3 C\nHATCH 9,3\n\n",
                      border = rectangle +
                               "LINE 0,1 10,1 \nLINE 0,2 10,2 \nPLINE 5,2.2 6,2.2 6,3 5,3 C\nHATCH 1,1.5\n\n",
                      wall = rectangle + "PLINE 2,0 3,0 3,4 2,4 C\nPLINE 6,0 7,0 7,4 6,4 C\nHATCH 1,1\n\n";
    const struct {
        std::string drawn, typed;
        const char* hatch;
    } cases[] = {
        {furnished, "MOVE 4,3 \n0,0\n3.5,0\n", "27"}, // two of them stand over each other
        {furnished, "OFFSET E Y 5.5 4,3 9,3 \n", "34"},
        {furnished, "MOVE 4,3 \n0,0\n3.5,0\nMOVE 7.5,3 \n0,0\n-3.5,0\n", "16"},
        {rug, "ERASE 1,1 \n", "39"},
        {border, "MOVE 1,1 1,2 \n0,0\n0,1.5\n", "9.5"}, // nowhere as it was
        {wall, "MOVE 2,1 \n0,0\n6,0\n", "24"},          // a door, beyond the next one
    };
    for (const auto& [drawn, typed, expected] : cases) {
        type("ERASE ALL \n" + drawn + typed);
        EXPECT_EQ(hatch(), expected) << typed << said();
    }
    for (const char* const view : {"PLAN W\n", "VPOINT -1,-1.5,1\n", "VPOINT 1,0,.3\n"}) {
        type("ERASE ALL \nPLINE 5,1 7,1 7,3 5,3 C\nELEVATION 9\n" + rectangle +
             "LINE 4,0,9 4,4,9 \n(setq wall (entlast))\nHATCH 1,1\n\nELEVATION 0\n");
        type(std::string(view) + "ZOOM E\nMOVE !wall  4,0 \nPLAN W\n");
        EXPECT_EQ(hatch(), "28") << view << said();
    }
}

TEST_F(FollowingHatches, OfAWallTellWhenADoorMovesBeyondTheNext)
{
    const std::string
        outlines = "PLINE 2,0 3,0 3,4 2,4 C\n(setq door (entlast))\nPLINE 6,0 7,0 7,4 6,4 C\n",
        jambs = "LINE 2,0 2,4 \nLINE 3,0 3,4 \n-BLOCK jambs\n2,0 2,1 3,1 \n-INSERT jambs\n2,0 1 1 0\n"
                "(setq door (entlast))\n-INSERT jambs\n6,0 1 1 0\n",
        move = "MOVE !door  0,0 ";
    for (const std::string& doors : {outlines, jambs}) {
        type("ERASE ALL \n" + rectangle + doors + "HATCH 4,1\n\n" + move + "6,0\n");
        EXPECT_EQ(hatch(), "12 alone") << "not in the piece behind both";
        type("U\nU\nHATCH 1,1 4,1 8,1\n\n");
        said();
        for (const auto& [way, isBeyond] : {std::pair("1,0", false), {"-1.5,0", false}, {"6.5,0", true}}) {
            type(move + way + "\n");
            EXPECT_EQ(hatch(), "32") << doors << way;
            EXPECT_EQ(hasSaid("has lost its boundary"), isBeyond) << doors << way;
        }
    }
}

TEST_F(FollowingHatches, GoOnBelowWhatStandsAtAWallThatMovesInwards)
{
    const std::string sink = "PLINE 8,0 10,0 10,2 8,2 C\n";
    for (const std::string& standing :
         {sink, sink + "CIRCLE 9,1 .5\n-BLOCK basin\n0,0 W 7.9,-.1 10.1,2.1 \n-INSERT basin\n0,0 1 1 0\n",
          sink + "TEXT 8.4,.7 .5 0 12\n\n-BLOCK lock\n0,0 W 7.9,-.1 10.1,2.1 \n-INSERT lock\n0,0 1 1 0\n"}) {
        type("ERASE ALL \n" + lines + "HATCH 1,1\n\n" + standing + "(setq standing (entlast))\n");
        for (const auto& [way, expected] : {std::pair("-1,0", "36, covers 36"),
                                            {"1,0", "40, covers 40"},
                                            {"2,0", "48, covers 48"},
                                            {"-2,0", "40, covers 40"}}) {
            type(std::string("STRETCH C 6.5,-1 13,5  0,0 ") + way + "\n");
            EXPECT_EQ(hatchBesideTexts(), expected) << standing << way << said();
        }
        type("STRETCH C 6.5,-1 13,5  0,0 -1,0\nERASE !standing \n");
        EXPECT_EQ(hatchBesideTexts(), "36, covers 36") << standing << said();
    }
}

TEST_F(FollowingHatches, GoOnBesideAnOpeningAlsoWhereTheWallWasSelected)
{
    type("PLINE 0,0 100,0 100,60 80,60 80,20 20,20 20,80 80,80 80,70 100,70 100,100 0,100 C\n");
    type("ZOOM E\nHATCH _S L \n\nLINE 0,40 20,40 \nLINE 0,50 20,50 \nTRIM\n\n0,45 20,45 \n");
    EXPECT_EQ(hatch(), "6000") << said();
}

TEST_F(FollowingHatches, GoRoundWhatReachesAcrossEitherSideOfALane)
{
    type("PLINE 0,0 20,0 20,10 0,10 C\nPLINE 2,3 18,3 18,7 2,7 C\nPLINE 2.1,3.1 17.9,3.1 17.9,6.9 2.1,6.9 C\n"
         "PLINE 6,4 8,4 8,6 6,6 C\n(setq loop (entlast))\nZOOM E\nHATCH 1,1\n\n");
    for (const char* const typed : {"MOVE !loop  0,2 \n", "MOVE !loop  0,-4 \n", "MOVE !loop  11,2 \n"}) {
        type(typed);
        EXPECT_EQ(hatch(), "134") << typed << said();
    }
}

TEST_F(FollowingHatches, LeaveRoomForWhatMovesFromOneOfTheirAreasIntoAnother)
{
    for (const char* const thing : {"PLINE 1,1 3,1 3,2 1,2 C\n",
                                    "PLINE 1,1 3,1 3,2 1,2 C\n-BLOCK tent\n1,1 L \n-INSERT tent\n1,1 1 1 0\n",
                                    "TEXT 1,1 1 0 tent\n\n"}) {
        type("ERASE ALL \n" + rectangle + "LINE 5,0 5,4 \n" + thing +
             "(setq tent (entlast))\nHATCH .5,3.5 9.5,3.5\n\n");
        const double before = filledBy(first());
        EXPECT_LT(before, 39);
        for (const char* const way : {"MOVE !tent  5,0 \n", "MOVE !tent  0,1 \n", "MOVE !tent  -5,0 \n"}) {
            type(way);
            EXPECT_NEAR(filledBy(first()), before, 0.01) << thing << way << said();
        }
    }
}

TEST_F(FollowingHatches, StayOnBothSidesOfAWindmillThatIsTakenAwayForAWhile)
{
    type("PLINE 35,-2 47,-2 47,11 35,11 C\nLINE 31,-4.5 51,13.5 \n-BLOCK mill\n0,0 35,0 51,13.5 \n"
         "-INSERT mill\n0,0 1 1 0\nPLINE 0,0 70,0 70,9 0,9 C\n(setq lane (entlast))\nZOOM E\n"
         "HATCH 10,4 60,4\n\n");
    for (const char* const typed : {"ERASE 47,10 \n", "OOPS\n", "MOVE 47,10  0,30 \n", "MOVE 47,40  0,-30 \n",
                                    "MOVE !lane  90,0 \n", "MOVE !lane  -90,0 \n"}) {
        type(typed);
        EXPECT_EQ(hatch().substr(0, 3), "522") << typed << said();
    }
    EXPECT_EQ(hatch(), "522") << "it follows again";
    said();
    type("MOVE 47,10  -11.5,0 \n");
    EXPECT_EQ(hatch(), "522");
    EXPECT_FALSE(hasSaid("parted"));
}

// Which may be filled again, and goes on being so.
TEST_F(FollowingHatches, KeepWhatLiesInAnIslandThatReachesAcrossTheirOutline)
{
    for (const auto& [islands, expected] : {std::pair("0", "155.752"), {"1", "152.61"}, {"2", "314.159"}}) {
        type("ERASE ALL \nHPISLANDDETECTION " + std::string(islands) +
             "\nCIRCLE 0,0 10\nCIRCLE 0,0 7.5\n(setq i (entlast))\nCIRCLE 0,0 1\nHATCH 9,0\n\nMOVE !i  4,0 "
             "\n");
        EXPECT_EQ(hatch(), expected) << islands << said();
    }
    type("HPISLANDDETECTION 1\n");
}

TEST_F(FollowingHatches, LeaveRoomAgainForWhatTheyComeBackTo)
{
    type(rectangle + "PLINE 8,-1 12,-1 12,1 8,1 _c\nHATCH 1,3\n\nMOVE 5,4 \n0,0\n0,9\n");
    EXPECT_EQ(hatch(), "40") << said();
    type("MOVE 5,13 \n0,9\n0,0\n");
    EXPECT_EQ(hatch(), "38") << said();

    // The text of a dimension keeps its size, and lies beside the area while that is larger.
    type("ERASE ALL \nLINE 1,1 9,1 \nLINE 8,0 8,6 \nLINE 9,5 1,5 \nLINE 2,6 2,0 \nCIRCLE 5,2 .5\n"
         "(entmake (list '(0 . \"TEXT\") '(10 3 3 0) '(40 . 0.5) (cons 1 (strcat \"%<\\\\ZrObjProp Object("
         "%<\\\\_ObjId \" (cdr (assoc 5 (entget (entlast)))) \">%).Area \\\\f \\\"%lu2%pr0\\\">%\"))))\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 5.06 0) (13 3 6 0) (14 7 6 0)))\nHATCH 4,4\n\n");
    const std::string before = hatchBesideTexts();
    type("SCALE ALL _R L \n5,4\n2\nSCALE ALL _R L \n5,4\n.5\n");
    EXPECT_EQ(hatchBesideTexts(), before) << said();
}

TEST_F(FollowingHatches, LeaveRoomAgainForBodiesThatHaveLeftThemForAWhile)
{
    for (const char* const body : {"PLINE 4,1 6,1 6,3 4,3 C\nREGION L \n", "BOX 4,1 6,3 1\n"}) {
        type("HPPICKMODE 0\nERASE ALL \nPLINE 0,0 10,0 10,4 0,4 C\n" + std::string(body) +
             "(setq body (entlast))\nHATCH 1,2\n\nSCALE !body \n40,0\n.1\nSCALE !body \n40,0\n10\n");
        EXPECT_EQ(hatch(), "36") << body << said();
    }
}

TEST_F(FollowingHatches, KeepTheirPointOutOfAnIslandThatHasJustCoveredIt)
{
    type(rectangle + "CIRCLE 3,2 1\nHATCH 3.973,2.422\n\nMOVE 2,2 \n0,0\n0.1,0\n");
    ZrGePoint2d point;
    ZrDbObjectPointer<ZrDbHatch>(first())->getSeedPointAt(0, point);
    EXPECT_GT(point.distanceTo({3.1, 2}), 1);
}

// Where a room is parted later, it tells which half is meant.
TEST_F(FollowingHatches, KeepTheirPointInALabelThatWasClicked)
{
    type(rectangle + "TEXT 1,2 .8 0 Room\n\nHATCH 1.3,2.3\n\nSTRETCH C 9,-1 11,5 \n0,0\n2,0\n");
    EXPECT_EQ(hatch(), "48");
    ZrGePoint2d point;
    ZrDbObjectPointer<ZrDbHatch>(first())->getSeedPointAt(0, point);
    EXPECT_TRUE(point.isEqualTo({1.3, 2.3})) << said();
}

TEST_F(FollowingHatches, LeaveOutCornersAgainThatALineHasCutOff)
{
    type(rectangle + "LINE 0,.5 1,.5 \nLINE 1,-1 1,2 \nTEXT .5,1.7 .6 0 abc\n\nHATCH 8,2\n\n");
    EXPECT_EQ(hatch(), "39.5");
    type("MOVE 1,1 \n0,0\n.3,0\n");
    EXPECT_EQ(hatch(), "39.5 alone");
    type("MOVE 1.3,1 \n.3,0\n0,0\n");
    EXPECT_EQ(hatch(), "39.5") << said();
}

TEST_F(FollowingHatches, GoWithAWallThatIsMovedBetweenOthers)
{
    type(strip + "HATCH 5,2\n\nMOVE W 3,-1 7,5 \n0,0\n2,0\n");
    EXPECT_EQ(hatch(), "8") << said();
    type("MOVE 8,2 \n0,0\n1,0\n"); // one side of it
    EXPECT_EQ(hatch(), "12") << said();
    type("MOVE W 5,-1 10.5,5 \n0,0\n0,1\n");
    EXPECT_EQ(hatch(), "12 alone") << "half of it lies beside the others";
}

TEST_F(FollowingHatches, StayInTheirWallThoughTheNextOneComesToLieWhereItWas)
{
    type("PLINE 0,0 40,0 40,50 30,50 30,10 10,10 10,50 0,50 C\n(setq p (entlast))\nLINE -80,24 80,24 \n"
         "ZOOM C 0,25 150\nHATCH 5,40\n\nMOVE !p\n\n0,0 -28,0\n");
    ZrDbExtents extents;
    ZrDbObjectPointer<ZrDbEntity>(first())->getGeomExtents(extents);
    EXPECT_NEAR(extents.minPoint().distanceTo({-28, 24, 0}), 0, 1e-6) << said();
}

TEST_F(FollowingHatches, StayWhereAPlanShowedAWallThatHasGoneElsewhere)
{
    const std::string room = "PLINE 0,50 20,50 20,54 0,54 _c\n", insert = "-INSERT PLAN\n0,0\n\n\n\n",
                      before = room + "PLINE 8,50 8.4,50 8.4,54 8,54 _c\n-BLOCK PLAN\n",
                      after = room + "PLINE 10,50 10.4,50 10.4,54 10,54 _c\n-BLOCK PLAN\n_Y ",
                      objects = "0,50 _W -1,49 21,55 \n";
    type(before + objects + insert + "HATCH 8.2,1\n\n");
    EXPECT_EQ(hatch(), "1.6");
    type(after + objects);
    EXPECT_EQ(hatch(), "1.6 alone") << "that may be another wall: " << said();
    type("UNDO 4\nHATCH 3,1\n\n"); // the room beside it
    EXPECT_EQ(hatch(), "32");
    type(after + objects);
    EXPECT_EQ(hatch(), "40") << said();
}

TEST_F(FollowingHatches, StayInTheirRoomThoughABlockMadeAnewHasItsFormerSizeElsewhere)
{
    const std::string lines = "LINE 20,0 30,0 30,4 20,4 C\n", room = "PLINE 20,0 30,0 30,4 20,4 C\n";
    const struct {
        std::string before, now;
        const char* area;
    } cases[] = {
        {"PLINE 20,0 24,0 24,4 20,4 C\nPLINE 24,0 29,0 29,4 24,4 C\n",
         "PLINE 20,0 25,0 25,4 20,4 C\nPLINE 25,0 29,0 29,4 25,4 C\n", "20"},
        {room + "CIRCLE 25,2 .5\n", room + "CIRCLE 25,2 1\n", "36.8584"}, // a thicker column
        {room + "PLINE 24,1 26,1 26,3 24,3 C\n", room + "PLINE 23.5,1 26.5,1 26.5,3 23.5,3 C\n", "34"},
        {room, lines, "40"},
        {"PLINE 20,0 24,0 24,4 20,4 C\nPLINE 24,0 28,0 28,4 24,4 C\n", "PLINE 24,0 28,0 28,4 24,4 C\n",
         "16 alone"}, // it isn't the next room now
        {"PLINE 20,0 24,0 24,4 20,4 C\nPLINE 24,0 28,0 28,4 24,4 C\n",
         "PLINE 21,0 25,0 25,4 21,4 C\nPLINE 25,0 29,0 29,4 25,4 C\n", "16"},
    };
    for (const std::string insert : {"-INSERT PLAN\n0,0\n\n\n\n", "MINSERT PLAN\n-40,0\n\n\n\n1\n3\n40\n"})
        for (const auto& [before, now, area] : cases) {
            const std::string made = "20,0 _W 19,-1 31,5 \n";
            type("ERASE ALL \nPURGE B *\n" + before + "-BLOCK PLAN\n" + made + insert + "HATCH .5,.5\n\n" +
                 now + "-BLOCK PLAN\n_Y " + made);
            EXPECT_EQ(hatch(), area) << insert << before << now << said();
        }
}

// By just one room: each seems to have stayed. Rooms that were added in front look as if all had moved.
TEST_F(FollowingHatches, GoWithTheirRoomWhenAllEqualOnesOfABlockMove)
{
    const auto rooms = [](int from, int to) {
        std::string typed;
        for (int x = from; x < to; x += 5)
            typed += "PLINE " + std::to_string(x) + ",0 " + std::to_string(x + 5) + ",0 " +
                     std::to_string(x + 5) + ",4 " + std::to_string(x) + ",4 C\n";
        return typed;
    };
    const std::string made = "20,0 _W 9,-1 99,15 \n";
    const struct {
        int from, to;
        double middle;
    } cases[] = {{25, 45, 12.5}, {15, 35, 2.5}, {20, 45, 7.5}, {15, 40, 7.5}, {25, 40, 7.5}};
    for (const std::string around : {"", "-BLOCK SITE\n0,0 L \n-INSERT SITE\n0,0\n\n\n\n"})
        for (const auto& [from, to, middle] : cases) {
            type("ERASE ALL \nPURGE B *\nPURGE B *\n" + rooms(20, 40) + "-BLOCK PLAN\n" + made +
                 "-INSERT PLAN\n0,0\n\n\n\n" + around + "HATCH 7,2\n\n" + rooms(from, to) +
                 "-BLOCK PLAN\n_Y " + made);
            ZrDbExtents box;
            ZrDbObjectPointer<ZrDbHatch>(first())->getGeomExtents(box);
            EXPECT_NEAR((box.minPoint().x + box.maxPoint().x) / 2, middle, 1e-6) << around << from << said();
            EXPECT_EQ(hatch(), "20");
        }
}

TEST_F(FollowingHatches, LeaveOutWhatABlockMadeAnewBringsIntoTheirRoom)
{
    const std::string room = "PLINE 20,0 30,0 30,6 20,6 C\n", insert = "-INSERT PLAN\n0,0\n\n\n\n",
                      made = "20,0 _W 19,-9 45,15 \n", removed = "CIRCLE 22,3 1\n",
                      remove = "HATCHEDIT L\n\n_R 3,3\n\n",
                      outside = "PLINE 19.7,-.3 30.3,-.3 30.3,6.3 19.7,6.3 C\n",
                      patch = "(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") "
                              "(10 24 3 0) (11 2 0 0) (12 0 2 0)))\n";
    const struct {
        std::string before, edited, now;
        const char* area;
        bool isTold = false;
    } cases[] = {
        {"", "", "CIRCLE 25,3 1\n", "56.8584"},
        {"", "", "CIRCLE 30,3 1\n", "58.4292"},  // half of it is in the wall
        {"", "", "CIRCLE 21,1 .5\n", "59.2146"}, // where the user has clicked
        {"", "", "CIRCLE 21,1 .5\nLINE 20,3 22,3 \n", "59.2146"},
        {"", "", "LINE 24,3 25,3 25,4 24,4 C\n", "59"},
        {"", "", "BOX 24,3,0 25,4,3\n", "59"},
        {"", "", patch, "56"},
        {"", "", patch + "PLINE 24,3 26,3 26,5 24,5 C\n", "56"},         // and its outline
        {"", "", "LINE 24,-1 24,7 \n", "60"},                            // an axis
        {"", "", "PLINE 20.1,.1 29.9,.1 29.9,5.9 20.1,5.9 C\n", "60"},   // the area of the room
        {"", "", "PLINE 24,-5 40,-5 40,12 24,12 C\n", "60"},             // a roof
        {"", "", "PLINE 24.9,-1 25.1,-1 25.1,7 24.9,7 C\n", "60", true}, // a wall
        {"", "", "LINE 24,0 24,2 \nLINE 24,2 30,2 \n", "60", true},      // one of single lines
        {"", "", "LINE 24,0 24,7 \n", "60", true},                       // one that runs on into the wall
        {outside, "", outside + "LINE 24,-.2 24,6.2 \n", "60", true},    // to within it
        {outside, "", outside + "LINE 24,-1 24,7 \n", "60"},             // an axis of the same room
        {"", "", "LINE 24,0 24,2 \n", "60"},                             // that ends in the room
        {removed, remove, removed + "CIRCLE 27,3 1\n", "56.8584"},       // only the new one
    };
    for (const auto& [before, edited, now, area, isTold] : cases) {
        type("ERASE ALL \nPURGE B *\n" + room + before + "-BLOCK PLAN\n" + made + insert + "HATCH 1,1\n\n" +
             edited);
        EXPECT_EQ(hatch(), "60") << before;
        said();
        type(room + now + "-BLOCK PLAN\n_Y " + made);
        EXPECT_EQ(hasSaid("lies across a hatch"), isTold) << now;
        EXPECT_EQ(hatch(), area) << now;
        ZrGePoint2d point; // from which others look for the area
        const ZrDbObjectPointer<ZrDbHatch> hatch(first());
        EXPECT_EQ(hatch->getSeedPointAt(0, point), Zorv::eOk);
        EXPECT_TRUE(filledPlacesOf(*hatch->impHatch()).holds(point)) << now;
    }
}

TEST_F(FollowingHatches, SayNothingOfAxesThatEndBelowTheEavesInABlockMadeAnew)
{
    const std::string walls = "PLINE 20,0 30,0 30,.3 20,.3 C\nPLINE 20,5.7 30,5.7 30,6 20,6 C\n"
                              "PLINE 20,.3 20.3,.3 20.3,5.7 20,5.7 C\nPLINE 29.7,.3 30,.3 30,5.7 29.7,5.7 C\n"
                              "LINE 19,-.8 31,-.8 \nLINE 19,6.8 31,6.8 \n",
                      made = "20,0 _W 19,-9 45,15 \n";
    type(walls + "-BLOCK PLAN\n" + made + "-INSERT PLAN\n0,0\n\n\n\nHATCH 3,3\n\n");
    for (const auto& [line, isTold] :
         {std::pair("LINE 24,-.6 24,6.6 \n", false), {"LINE 24,.2 24,5.8 \n", true}}) {
        said();
        type(walls + line + "-BLOCK PLAN\n_Y " + made);
        EXPECT_EQ(hasSaid("lies across a hatch"), isTold) << line;
    }
}

// A lawn round a house: its rooms are outlines of the hatch, too, but not filled.
TEST_F(FollowingHatches, SayNothingOfPartitionsInAHouseThatTheyLeaveOut)
{
    const std::string house = "PLINE 40,0 52,0 52,8 40,8 C\nPLINE 40.3,.3 51.7,.3 51.7,7.7 40.3,7.7 C\n",
                      made = "40,0 _W 39,-1 53,9 \n";
    type("PLINE -2,-2 14,-2 14,10 -2,10 C\n" + house + "-BLOCK HOUSE\n" + made +
         "-INSERT HOUSE\n0,0\n\n\n\nHATCH -1.5,-1.5\n\n");
    said();
    type(house + "LINE 46,.3 46,7.7 \n-BLOCK HOUSE\n_Y " + made);
    EXPECT_FALSE(hasSaid("lies across a hatch"));
    EXPECT_EQ(hatch(), "96");
}

TEST_F(FollowingHatches, StayOnATableThatHidesTilesInABlockMadeAnew)
{
    const std::string table = "(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") "
                              "(10 22 2 0) (11 6 0 0) (12 0 4 0)))\nPLINE 22,2 28,2 28,6 22,6 C\n",
                      made = "20,0 _W 19,-9 45,15 \n";
    type("LINE 26,0 26,9 \n" + table + "-BLOCK PLAN\n" + made + "-INSERT PLAN\n0,0\n\n\n\nHATCH 3,3\n\n");
    EXPECT_EQ(hatch(), "24");
    type("LINE 25,0 25,9 \n" + table + "-BLOCK PLAN\n_Y " + made);
    EXPECT_EQ(hatch(), "24") << said();
}

// Programs and other drawings leave such ones, and STRETCH does where it moves one corner onto another.
TEST_F(FollowingHatches, FollowAWallThoughTheyBeginWithACornerTwice)
{
    type("LINE 0,0 10,0 10,8 0,8 C\nHATCH 5,5\n\n");
    {
        const ZrDbObjectPointer<ZrDbHatch> hatch(first(), ZrDb::kForWrite);
        std::vector<ZrGePoint2d>& corners = hatch->impHatch()->loops.front().points;
        corners.insert(corners.begin(), corners.front());
    }
    type("MOVE 10,4 \n0,0 -2,0\n");
    EXPECT_EQ(hatch(), "64") << said();
}

// Whose edge lies on that of the patch, so the hatch hears of its changes.
TEST_F(FollowingHatches, NeverEndAtATableBelowTheirPatch)
{
    for (const std::string made : {"", "-BLOCK PATCH\n0,0\nL \n-INSERT PATCH\n0,0\n\n\n\n"}) {
        type("ERASE ALL \n(setq numbers (entmakex '((0 . \"TABLE\") (10 1 7 0) (91 . 3) (92 . 2) (141 . 0.6) "
             "(141 . 1.0) (141 . 1.0) (142 . 3.0) (142 . 2.0) (171 . 1) (175 . 2) (1 . \"Title\") (171 . 1) "
             "(171 . 1) (1 . \"2\") (171 . 1) (302 . \"=A2*2\") (171 . 1) (1 . \"window\") (171 . 1) "
             "(1 . \"7\"))))\n(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") "
             "(10 3 3 0) (11 3 0 0) (12 0 3 0)))\n" +
             made + "CIRCLE 5,5 2\nHATCH 5,5\n\n");
        const std::string area = hatch();
        const auto rooms = [this] { return ZrDbObjectPointer<ZrDbHatch>(first())->numLoops() - 1; };
        EXPECT_EQ(rooms(), 0) << "a number has one that ends where the patch does";
        type("(entmod (subst '(1 . \"3\") '(1 . \"2\") (entget numbers)))\n");
        EXPECT_EQ(hatch(), area) << said();
        type("UCS _X 90\n(entmod (subst '(1 . \"4\") '(1 . \"3\") (entget numbers)))\nUCS _W\n");
        EXPECT_EQ(hatch(), area) << said();
        type("MOVE 5,7 \n0,0 0.1,0\n");
        EXPECT_EQ(rooms(), 0) << "a hidden number has one";
        type("MOVE 5.1,7 \n0,0 -0.1,0\n");
        EXPECT_EQ(hatch(), area) << said();
    }
}

TEST_F(FollowingHatches, GoOnCoveringWhatTheyCoveredInAPartnersFile)
{
    const TemporaryFolder folder;
    const std::string room = "PLINE 20,0 30,0 30,6 20,6 C\nCIRCLE 22,3 1\n", made = "20,0 _W 19,-9 45,15 \n",
                      path = folder / "plan.dxf";
    type(room + "-BLOCK PLAN\n" + made +
         "-INSERT PLAN\n0,0\n\n\n\nHATCH 5,1\n\nHATCHEDIT L\n\n_R 3,3\n\nDXFOUT\n" + path + "\n\n");
    close();
    newDrawing();
    type("OPEN " + path + "\nZOOM E\n" + room + "CIRCLE 27,3 1\n-BLOCK PLAN\n_Y " + made);
    EXPECT_EQ(hatch(), "56.8584") << said();
}

TEST_F(FollowingHatches, KeepToTheirWallsInABlockMadeAnew)
{
    const std::string outline = "PLINE 20,0 36,0 36,10 20,10 C\n",
                      walls = "LINE 23,0 23,10 \nLINE 29,0 29,10 \n", made = "20,0 _W 19,-1 45,11 \n";
    const struct {
        std::string picks, now;
        const char* area;
    } cases[] = {
        // All but the first wall has moved to the right, nearly to where the next one was.
        {"12.5,1",
         "PLINE 20,0 37.6,0 37.6,10 20,10 C\nLINE 24.6,0 24.6,10 \nLINE 30.6,0 30.6,10 \n"
         "LINE 33.6,0 33.6,10 \n",
         "40"},
        {"12.5,1", "PLINE 21,0 35,0 36,1 36,9 35,10 21,10 20,9 20,1 C\nLINE 32,0 32,10 \n" + walls, "39"},
        {"3.5,1 12.5,1", outline + "LINE 23,0 23,9 \nLINE 29,0 29,10 \nLINE 32,0 32,10 \n", "100"}, // a gap
        {"14,1", outline + walls, "40 alone"}, // the next wall was there before
    };
    for (const auto& [picks, now, area] : cases) {
        type("ERASE ALL \nPURGE B *\n" + outline + walls + "LINE 32,0 32,10 \n-BLOCK PLAN\n" + made +
             "-INSERT PLAN\n0,0\n\n\n\nHATCH " + picks + "\n\n" + now + "-BLOCK PLAN\n_Y " + made);
        EXPECT_EQ(hatch(), area) << now << said();
    }
}

TEST_F(FollowingHatches, KeepToTheirRoomWhenItsDoorMovesInABlockMadeAnew)
{
    const auto plan = [](const std::string& left, const std::string& right, const std::string& top) {
        return "LINE 20,0 20,4 30,4 30,0 \nLINE 20,0 " + left + ",0 \nLINE " + right + ",0 30,0 \nLINE " +
               left + ",0 " + right + ",0 \nLINE " + left + ",0 " + left + "," + top + " \nARC " + right +
               ",0 E " + left + "," + top + " A 90\n";
    };
    const std::string made = "-BLOCK PLAN\n_Y 20,0 _W 19,-1 45,11 \n";
    const struct {
        std::string left, right, top;
        const char* area;
    } cases[] = {{"24", "25", "1", "39.2146"}, {"23", "24", "1", "39.2146"}, {"23", "25", "2", "36.8584"}};
    for (const auto& [left, right, top, area] : cases) {
        type("ERASE ALL \nPURGE B *\n" + plan("24", "25", "1") +
             "-BLOCK PLAN\n20,0 _W 19,-1 45,11 \n-INSERT PLAN\n0,0\n\n\n\nHATCH 9,3\n\n");
        said();
        type(plan(left, right, top) + made);
        EXPECT_FALSE(hasSaid("lost")) << left << ' ' << right;
        EXPECT_EQ(hatch(), area) << left << ' ' << right;
    }
}

TEST_F(FollowingHatches, KeepToWallsThatAreHidden)
{
    const std::string wall = "-LAYER M WALL\n\nLINE 4,0 4,4 \n", grid = "-LAYER M GRID\n\nLINE 11,-1 11,5 \n",
                      block = "-LAYER S 0\n\n-BLOCK PLAN\n0,0 ALL \n-INSERT PLAN\n0,0\n\n\n\n",
                      room = "-LAYER S 0\n\n" + rectangle + "HATCH 7,2\n\n",
                      larger = "STRETCH C 9,-1 10.5,5 \n0,0 2,0\n";
    const struct {
        std::string drawn, typed;
        const char* hatch;
    } cases[] = {
        {wall + room, "-LAYER OF WALL\n\n" + larger, "32"},
        {wall + room, "-LAYER F WALL\n\n" + larger, "24"}, // waits
        {wall + block + room, "-LAYER F WALL\n\n" + larger, "32"},
        {wall + grid + block + "-LAYER F GRID\n\n" + room, larger, "32"}, // hidden before
        {wall + grid + "-LAYER S 0\nF GRID\n\n" + room, larger, "32"},
        {"-LAYER M WALL\n\nLINE 3,1 9,1 \nLINE 9,1 9,3 \nLINE 9,3 3,3 \nLINE 3,3 3,1 \n" + block +
             "LINE 0,0 0,4 \nLINE 0,4 9,4 \nLINE 9,4 9,0 \nLINE 9,0 0,0 \nHATCH 1,1\n\n",
         "-LAYER F WALL\n\nMOVE 9,.5 \n0,0\n-2,0\n", "20"},                   // across furniture
        {wall + block + room, "STRETCH C -1,3 11,5 \n0,0 0,1\n", "24 alone"}, // the block's wall is too short
    };
    for (const auto& [drawn, typed, expected] : cases) {
        newDrawing();
        type("HPNAME SOLID\n" + drawn);
        EXPECT_EQ(hatch(), "24") << drawn;
        type(typed);
        EXPECT_EQ(hatch(), expected) << drawn << typed;
    }
}

TEST_F(FollowingHatches, DontEndAtWhatWasHiddenWhereTheyWereMade)
{
    const TemporaryFolder folder;
    const std::string file = folder / "plan.dwg", cut = "ZOOM E\nCHPROP L \nLA CUT\n\n",
                      plan = rectangle + "LINE 5,-1 5,5 \n" + cut,
                      block = plan + "-BLOCK P\n0,0 ALL \n-INSERT P\n0,0\n\n\n\n",
                      blockAnew = "PLINE 20,0 32,0 32,4 20,4 C\nLINE 25,-1 25,5 \n" + cut +
                                  "-BLOCK P\nY\n20,0 W 19,-2 33,6 \n",
                      reference =
                          plan + "-WBLOCK " + file + "\n\n0,0 ALL \n-XREF A " + file + "\n0,0\n\n\n\n",
                      view =
                          "CTAB Layout1\nERASE ALL \nMVIEW 0,0 200,80\nMSPACE\nZOOM E\nVPLAYER F *CUT\nC\n\n",
                      model = "CTAB Model\nZOOM E\n", fill = "HATCH 2,2\n\n",
                      fillAlone = "-LAYER F *CUT\n\n" + fill + "-LAYER T *CUT\n\n";
    const struct {
        std::string drawn, typed;
        const char *before, *after;
    } cases[] = {
        {block + view + fill, blockAnew, "40", "48"},
        {block + view + model + fill, blockAnew, "20", "20"}, // where it is seen
        {rectangle + "CIRCLE 12,2 .5\n" + cut + view + fill, "STRETCH C 9,-1 10.5,5 \n0,0 5,0\n", "40", "60"},
        {reference + view + fill, "-XREF R *\n", "40", "40"},
        {block + fillAlone, blockAnew, "40", "48"}, // and by now it is seen everywhere
        {block + "-LAYER OFF CUT\n\n" + fill + "-LAYER ON CUT\n\n",
         "PLINE 20,0 32,0 32,4 20,4 C\nLINE 26,-1 26,5 \n-BLOCK P\nY\n20,0 W 19,-2 33,6 \n", "40", "48"},
    };
    int count = 0;
    for (const auto& [drawn, typed, before, after] : cases) {
        const std::string kept = folder / (std::to_string(++count) + ".dwg");
        newDrawing();
        type("HPNAME SOLID\n-LAYER N CUT\n\n" + drawn);
        EXPECT_EQ(hatch(), before) << drawn;
        type("SAVEAS\n\n" + kept + "\n" + model + typed);
        EXPECT_EQ(hatch(), after) << drawn << typed << said();
        close();
        newDrawing();
        type("OPEN " + kept + "\n" + model + typed);
        EXPECT_EQ(hatch(), after) << "opened again: " << drawn << typed << said();
    }
}

TEST_F(FollowingHatches, GoRoundASolidThatHadPartedThemInAStoredDrawing)
{
    const TemporaryFolder folder;
    const std::string kept = folder / "parted.dwg";
    type("HPNAME SOLID\n" + rectangle +
         "BOX 3,1.5 7,2.5 1\nHATCH 1,1\n\n(setq b (ssname (ssget \"_X\" '((0 . "
         "\"3DSOLID\"))) 0))\nROTATE !b  5,2 90\n");
    EXPECT_EQ(hatch(), "18") << said();
    type("SAVEAS\n\n" + kept + "\n");
    close();
    newDrawing();
    type("OPEN " + kept + "\n(setq b (ssname (ssget \"_X\" '((0 . \"3DSOLID\"))) 0))\nROTATE !b  5,2 90\n");
    EXPECT_EQ(hatch(), "36") << said();
}

TEST_F(FollowingHatches, GoOnAcrossHiddenLinesThatSomethingHasLeft)
{
    const std::string plan = rectangle + "-LAYER M BARS\n\nLINE 0,2 10,2 \n-BLOCK PLAN\n0,0 ALL \n" +
                             "-LAYER S 0\nF BARS\n\n-INSERT PLAN\n0,0\n\n\n\n",
                      bench = "PLINE 2,2 2,1 2.2,1 2.2,1.8 7.8,1.8 7.8,1 8,1 8,2 C\n";
    for (const std::string& drawn : {bench, bench + "-BLOCK BENCH\n0,0 L \n-INSERT BENCH\n0,0\n\n\n\n"})
        for (const std::string moved :
             {"MOVE !b  0,1 \n", "ROTATE !b  5,2 10\n", "MOVE !b  0,.2 \nMOVE !b  0,.8 \n"}) {
            newDrawing();
            type("HPNAME SOLID\n" + plan + drawn + "(setq b (entlast))\nHATCH 1,1\n\n" + moved);
            EXPECT_EQ(hatch(), "38.48") << drawn << moved << said();
        }
}

TEST_F(FollowingHatches, GoOnAcrossHiddenLinesUnderRoomNames)
{
    type(
        "HPNAME SOLID\nPLINE 0,0 35750,0 35750,17510 0,17510 C\n-LAYER M OLD\n\nCIRCLE 5000,8700 500\n"
        "-BLOCK PLAN\n0,0 ALL \n-LAYER S 0\nF OLD\n\n-INSERT PLAN\n0,0\n\n\n\n"
        "TEXT 4900,8650 250 0 Kitchen\n\nCIRCLE 20000,9000 1000\n(setq post (entlast))\nHATCH 30000,460\n\n");
    const std::string before = hatch();
    type("MOVE !post  0,-100 \n");
    EXPECT_EQ(hatch(), before) << said();
}

TEST_F(FollowingHatches, StayAndSayItWhereAPartedFloorIsPartedElsewhere)
{
    type("HPPICKMODE 0\nHPNAME SOLID\nPLINE 0,0 10,0 10,8 0,8 C\nPLINE 0,4 4,4 4,0 \n"
         "PLINE 10,2 5,2 5,3 10,3 C\n(setq a (entlast))\nPLINE 9,0 8,0 8,5 9,5 C\n(setq b (entlast))\n"
         "HATCH 5,4\n\nROTATE !a !b  5,4 180\n");
    const std::string parted = hatch();
    EXPECT_TRUE(hasSaid("was parted")) << said();
    type("LINE 20,0 21,0 \nU\nMIRROR !a !b  0,4 1,4 Y\n");
    EXPECT_EQ(hatch(), parted + " alone") << "it had jumped into a cupboard: " << said();
}

TEST_F(FollowingHatches, GoWithTheFrameOfAViewHoweverThatIsTurned)
{
    for (const std::string turned : {"ROTATE ALL \n0,0 30\n", "MIRROR ALL \n0,0 3,1 Y\n"}) {
        newDrawing();
        type("HPNAME SOLID\nCTAB Layout1\nERASE ALL \nMVIEW 0,0 10,8\nCIRCLE 10,3 1\n(setq c (entlast))\n"
             "HATCH 9.5,3\n\n" +
             turned + "U\nREDO\nPOINT 20,20\n");
        const ZrDbObjectId onSheet = first(database()->paperSpaceId());
        EXPECT_EQ(hatch(onSheet), "1.5708") << turned << said();
        type("SCALE !c  (cdr (assoc 10 (entget c)))\n2\n");
        EXPECT_EQ(hatch(onSheet), "6.28319") << turned << said();
        type("-LAYER LO 0\n\nMSPACE\nZOOM .5x\nPSPACE\n");
        EXPECT_FALSE(hasSaid("doesn't follow")) << "the frame is where it was";
    }
}

TEST_F(FollowingHatches, GoWithWallsWhoseEndsMissAnotherByAHair)
{
    const std::string house = "LINE 0,0 10,.0005 10,6 0,6 C\nLINE 4,.0002 4,6 \nLINE 4.3,.000215 4.3,6 \n";
    for (const auto& [clicked, expected] : {std::pair{"2,3", 12.}, {"4.1,3", 1.8}, {"8,3", 46.2}}) {
        newDrawing();
        type("HPPICKMODE 0\nHPNAME SOLID\n" + house + "HATCH " + clicked +
             "\n\nSTRETCH C 3,-1 5,7  0,0 -1,0\nSTRETCH C 3,-1 5,7  0,0 1,0\nSTRETCH C 3,-1 5,7  0,0 -2,0\n");
        EXPECT_NEAR(std::stod(hatch()), expected, .01) << clicked << said();
        EXPECT_FALSE(hasSaid("lost its boundary")) << clicked;
    }
    newDrawing(); // a hull that is made longer aft swells by half a millimeter at the bulkheads of this tank
    type("HPPICKMODE 0\nHPNAME SOLID\nSPLINE 0,1.9 2,2.2 4,2.4 8,2.46 12,2.46 17,2.3 24,0 \n\n\nLINE 0,0 "
         "24,0 \n"
         "LINE 7,0 7,4 \nLINE 12,0 12,4 \nTRIM  7,3 12,3 \nHATCH 9,1\n\nSTRETCH C -1,-1 4.5,3  0,0 -.6,0\n");
    EXPECT_FALSE(hasSaid("lost its boundary"));
    EXPECT_NEAR(std::stod(hatch()), 12.283, .01);
}

TEST_F(FollowingHatches, AreTakenAlongByStretchAndEndAtWhatIsThere)
{
    const auto areaNow = [&] {
        double area = 0;
        ZrDbObjectPointer<ZrDbHatch>(first())->getArea(area);
        return area;
    };
    // The hull above the room is refitted a little.
    type("HPPICKMODE 0\nSPLINE 0,3000 2000,3600 4000,3900 6000,4000 8000,4000 10000,3900 12000,3600 "
         "14000,3000 \n\n\nLINE 0,0 14000,0 \nLINE 2500,0 2500,5000 \nLINE 8500,0 8500,5000 \n"
         "LINE 12500,0 12500,5000 \nZOOM E\nHATCH 9500,1000 \nSTRETCH C 3000,-100 15000,9000  0,0 400,0\n");
    const double followed = areaNow();
    type("ERASE L \nHATCH 9900,1000 \n");
    EXPECT_NEAR(followed, areaNow(), 1);

    // A bunk that stays comes through the partition, or was in the next room until then.
    const auto cabins = [](const std::string& bunk) {
        return "HPPICKMODE 0\nHPNAME SOLID\nPLINE 0,0 " + bunk + ",0 " + bunk +
               ",800 0,800 C\n-BLOCK BUNK\n0,0 ALL \nPLINE 0,0 6000,0 6000,3000 0,3000 C\nLINE 2000,0 "
               "2000,3000 \nLINE 4000,0 4000,3000 \n-INSERT BUNK\n100,1900 1 1 0\n";
    };
    newDrawing();
    type(cabins("1800") + "ZOOM E\nHATCH 3000,1000 \nSTRETCH C 1950,-100 7000,3100  0,0 -250,0\n");
    EXPECT_EQ(hatch(), "5.88e+06");
    newDrawing();
    type(cabins("2000") + "-INSERT BUNK\n2100,1900 1 1 0\nZOOM E\nHATCH 1000,1000 3000,1000 5000,1000 \n" +
         "STRETCH C 1900,-100 7000,3100  0,0 250,0\n");
    EXPECT_EQ(hatch(), "1.487e+07") << "the first room is longer, whatever has become of the second one";
}

TEST_F(FollowingHatches, FillEachSecondRoomAlsoWhereTheyReachOverTheEdge)
{
    type("HPPICKMODE 0\nHPISLANDDETECTION 0\n" + rectangle + "PLINE 3,1 7,1 7,3 3,3 C\n(setq a (entlast))\n" +
         "PLINE 3.5,1.5 6.5,1.5 6.5,2.5 3.5,2.5 C\n(setq b (entlast))\nCIRCLE 4,2 .3\n(setq c (entlast))\n" +
         "HATCH 1,1\n\n");
    EXPECT_EQ(hatch(), "34.7173");
    type("MOVE !a !b !c  5,0 \n"); // 2 x 2 m of the house are left inside, with 1.5 x 1 m of its room
    EXPECT_EQ(hatch(), "37.2173") << said();
    type("MOVE !a !b !c  -5,0 \n");
    EXPECT_EQ(hatch(), "34.7173") << said();
    type("HPISLANDDETECTION 2\nERASE L \nHATCH 1,1\n\nMOVE !a !b !c  50,0 \n"); // islands are ignored
    EXPECT_EQ(hatch(), "40") << said();
    type("HPISLANDDETECTION 1\n");
}

TEST_F(FollowingHatches, WaitForReferencesThatAreNotLoaded)
{
    const std::string file = ownHome.folder + "/plan.dwg";
    type("LINE 4,0 4,4 \n-WBLOCK " + file + "\n\n0,0 L \n-XREF A " + file + "\n0,0\n\n\n\n" + rectangle +
         "HATCH 7,2\n\n-XREF U plan\nSTRETCH C 9,-1 10.5,5 \n0,0 2,0\n");
    EXPECT_EQ(hatch(), "24") << said();
    EXPECT_TRUE(hasSaid("isn't loaded"));
    type("-XREF R plan\n");
    EXPECT_EQ(hatch(), "32") << said();
}

// The bench stands at the wall, on the hatch's edge from the beginning.
TEST_F(FollowingHatches, LeaveOutFurnitureOfReferencesThatWasHiddenBefore)
{
    const std::string file = ownHome.folder + "/bench.dwg";
    type(rectangle + "-LAYER M BENCH\n\nPLINE 2,0 6,0 6,1 2,1 _c\n-WBLOCK " + file +
         "\n\n0,0 ALL \n-XREF A " + file + "\n0,0\n\n\n\n-LAYER F *|BENCH\n\nHATCH 7,3\n\n-XREF R bench\n");
    EXPECT_EQ(hatch(), "40") << said();
    type("-LAYER T *|BENCH\n\nERASE 7,3 \nHATCH 7,3\n\n-LAYER F *|BENCH\n\n-XREF R bench\n");
    EXPECT_EQ(hatch(), "36") << "hidden later: " << said();
    const std::string furniture = ownHome.folder + "/furniture.dwg";
    type("ERASE ALL \n-LAYER T *|BENCH\n\n-LAYER M BENCH\n\nPLINE 2,0 6,0 6,1 2,1 _c\n-LAYER S 0\n\nCIRCLE "
         "8,3 .5\n"
         "-WBLOCK " +
         furniture + "\n\n0,0 ALL \n" + rectangle + "-XREF A " + furniture +
         "\n0,0\n\n\n\n-LAYER F furniture|BENCH\n\nHATCH 1,3\n\n");
    EXPECT_EQ(hatch(), "39.2146") << said();
    type("-XREF R furniture\n");
    EXPECT_EQ(hatch(), "39.2146") << "its walls are drawn here: " << said();
    const std::string plate = ownHome.folder + "/plate.dwg";
    type("ERASE ALL \n-LAYER M INSIDE\n\nPLINE 0,0 10,0 10,8 0,8 _c\nLINE 0,.6 10,.6 \n-LAYER S 0\n\n"
         "PLINE 0,0 10,0 10,7 A 9,8 L 0,8 _c\n-WBLOCK " +
         plate + "\n\n0,0 ALL \n-XREF A " + plate +
         "\n0,0\n\n\n\n-LAYER F plate|INSIDE\n\nHATCH 5,6\n\n-XREF R plate\n");
    EXPECT_EQ(hatch(), "79.7854") << "round ones, too: " << said();
}

// Whose ends lie where the walls cross, as those of a wall that was drawn anew.
TEST_F(FollowingHatches, LeaveOutPolylinesThatCameLaterWhenASymbolIsClipped)
{
    const std::string walls = "LINE 1,1 9,1 \nLINE 8,0 8,6 \nLINE 9,5 1,5 \nLINE 2,6 2,0 \nZOOM E\n";
    type("CIRCLE 0,0 1.5\n-BLOCK TREE\n0,0 L \n-INSERT TREE\n1,1 1 1 0\n" + walls + "HATCH 4,3\n\n");
    EXPECT_EQ(hatch(), "23.6128") << said();
    type("PLINE 1,1 5,1 A 8,4 L 2,6 \nXCLIP 1,2.5  N R 3,3 5,5\n");
    EXPECT_EQ(hatch(), "24") << said();
}

TEST_F(FollowingHatches, FillNothingBesideWhereIslandsLeaveThem)
{
    type(rectangle + "PLINE 2,1 4,1 4,2 2,2 _c\nHATCH 8,2\n\nMOVE 3,1 \n0,0\n7,0\n"); // half of it
    EXPECT_EQ(hatch(), "39");
    type("MOVE 10,1 \n0,0\n10,0\n");
    EXPECT_EQ(hatch(), "40");
    type("MOVE 20,1 \n0,0\n-17,0\n");
    EXPECT_EQ(hatch(), "38");

    type("ERASE ALL \n" + rectangle + seesaw + "HATCH .5,.5\n\nMOVE 5,1 \n0,0\n20,0\n");
    EXPECT_EQ(hatch(), "40");
    type("MOVE 25,1 \n0,0\n-19,0\n");
    EXPECT_EQ(hatch(), "32") << said();
}

TEST_F(FollowingHatches, ShrinkWithARoomWhoseWallIsMovedAcrossFurniture)
{
    type(rectangle + "LINE 4,0 4,4 \nLINE 0,1 3,1 3,2 0,2 \nHATCH 3.5,3\n\nMOVE 4,3 \n0,0\n-2,0\n");
    EXPECT_EQ(hatch(), "4") << said();
}

TEST_F(FollowingHatches, DontShrinkIntoFurnitureWhenTheirRoomIsErased)
{
    type("HPNAME SOLID\n" + rectangle + "PLINE 1,.5 9,.5 9,3.5 1,3.5 _c\nPLINE 1.5,1 8.5,1 8.5,3 1.5,3 _c\n");
    for (const char* const islands : {"0", "1"}) {
        type(std::string("HPISLANDDETECTION ") + islands + "\nHATCH .5,2\n\n");
        const std::string before = hatch();
        type("ERASE 0,2 \n");
        EXPECT_EQ(hatch(), before + " alone") << said();
        type("UNDO 2\n");
    }
}

TEST_F(FollowingHatches, HaveHolesAgainThatSeveralObjectsMakeTogether)
{
    type(rectangle + "PLINE 2,1 4,1 4,2 \nPLINE 2,1 2,2 4,2 \nHATCH 8,2\n\nMOVE 3,1 \n0,0\n1,0\n");
    EXPECT_EQ(hatch(), "38 alone") << said();
    type("MOVE 4.5,1 \n1,0\n0,0\n");
    EXPECT_EQ(hatch(), "38") << said();
}

TEST_F(FollowingHatches, FillWhatClippedBlocksHideUntilTheyShowIt)
{
    type("ERASE ALL \n" + rectangle + seesaw +
         "HATCH .5,.5\n\n(setq b (ssget \"_X\" '((0 . \"INSERT\"))))\n");
    const char* const areas[][2] = {
        {"_N\n_R 2.9,.9 4.1,4", "39"}, {"_OFF", "32"}, {"_ON", "39"}, {"_D", "32"},
        {"_N\n_R 50,50 60,60", "40"},  {"_D", "32"}};
    for (const auto& [option, area] : areas) {
        type(std::string("XCLIP !b \n") + option + "\n");
        EXPECT_EQ(hatch(), area) << option << said();
    }
}

// Walls with a post, that end the hatch together with a table.
TEST_F(FollowingHatches, FillTheSameAgainWhenBlocksShowWhatTheyDid)
{
    type("LINE 0,0 0,9 \nCIRCLE 0.8,2 0.4\n-BLOCK WALL\n0,0 ALL \nPLINE 0,0 8,0 8,7 0,7 _c\n"
         "PLINE 1.66,0.92 1.66,2.92 0.66,2.92 0.66,0.92 _c\n-INSERT WALL\n1.22,1.03 1 1 0\n"
         "(setq b (entlast))\n-INSERT WALL\n0.87,0.98 1 1 15\nZOOM E\nHATCH 7.46,6.3\n\n");
    const std::string before = hatch();
    for (const std::string back : {"_D", "_OFF"}) {
        type("XCLIP !b \n_N\n_R -0.98,1.91 6.8,6.33\n");
        EXPECT_NE(hatch(), before);
        type("XCLIP !b \n" + back + "\n");
        EXPECT_EQ(hatch(), before) << back << said();
    }
}

TEST_F(FollowingHatches, TakeInWhatHasChangedOutOfSightOnceItIsSeen)
{
    type("ERASE ALL \n-LAYER M TABLE\n\nPLINE 3,1 5,1 5,2 3,2 C\n-BLOCK TABLE\n3,1 L \n-INSERT "
         "TABLE\n3,1\n1\n1\n0\n"
         "-LAYER S 0\n\n" +
         rectangle + "HATCH .5,.5\n\n(setq b (ssget \"_X\" '((0 . \"INSERT\"))))\n");
    EXPECT_EQ(hatch(), "38");
    type("MOVE !b \n0,0\n0,20\n-LAYER F TABLE\n\n(command \"MOVE\" b \"\" '(0 0) '(0 -20))\n");
    EXPECT_TRUE(hasSaid("doesn't follow its boundary"));
    EXPECT_EQ(hatch(), "40");
    type("-LAYER T TABLE\n\n");
    EXPECT_EQ(hatch(), "38") << said();
    type("U\n");
    EXPECT_EQ(hatch(), "40") << "with its layer";
    const std::string wall = "LINE 0,0 0,7 \n", block = "0,0\n0,3.5 L \n";
    type("ERASE ALL \n" + wall + "PLINE 2,2 4,2 4,4 2,4 C\n-BLOCK WALL\n" + block +
         "PLINE 0,7 8,7 8,0 0,0\n\n-INSERT WALL\n0,0 1 1 0\n(setq b (entlast))\nHATCH 7,1\n\n");
    type("XCLIP !b \n_N\n_R 20,20 21,21\n");
    EXPECT_EQ(hatch(), "52 alone") << said();
    type(wall + "PLINE 4,2 6,2 6,5 4,5 C\n-BLOCK WALL\nY\n" + block + "XCLIP !b \n_D\n");
    EXPECT_EQ(hatch(), "50") << "the table in the block is longer, and elsewhere" << said();
}

TEST_F(FollowingHatches, AreNotStretchedAwayFromABoundaryThatStays)
{
    type(rectangle + "HATCH 5,2\n\nSTRETCH _C 9,-1 11,5 _R 0,2 \n0,0\n2,0\n");
    EXPECT_EQ(hatch(), "40") << said();
    // Nor towards one that breaks: the right side is a block, and stays.
    type("ERASE ALL \nLINE 10,0 10,4 \n-BLOCK SIDE\n10,0\nL\n\n-INSERT SIDE\n10,0\n1\n1\n0\nLINE 10,0 0,0 "
         "0,4 10,4 "
         "\nHATCH 5,2\n\nSTRETCH _C 9,3 11,5 \n0,0\n1,2\n");
    EXPECT_TRUE(hasSaid("stays as it is"));
    EXPECT_EQ(hatch(), "40 alone") << said();
    // Unless it was picked by itself.
    type("ERASE ALL \n" + rectangle + "HATCH 5,2\n\n");
    said();
    type("STRETCH L \n0,0 50,0\n");
    EXPECT_TRUE(hasSaid("no longer follows"));
    EXPECT_EQ(hatch(), "40 alone");
    type("U\n(sssetfirst nil (ssadd (entlast)))\n");
    clickAt(5, 2); // its grip
    said();
    type("50,2\n(sssetfirst nil nil)\n");
    EXPECT_TRUE(hasSaid("no longer follows"));
    EXPECT_EQ(hatch(), "40 alone");
    // All of its own corners are in the window, but the block stays.
    type("ERASE ALL \n" + seesaw + "HATCH 3.5,2\n\nSTRETCH _C 2.5,0 9,9 \n0,0\n1,2\n");
    ZrDbExtents extents;
    ZrDbObjectPointer<ZrDbEntity>(first())->getGeomExtents(extents);
    EXPECT_EQ(extents.minPoint(), ZrGePoint3d(3, 1.5, 0)) << said();
}

TEST_F(FollowingHatches, TakeTheirPatternAlongAlsoWhereTextsLieAcrossThem)
{
    type(
        "TEXT 1,3 .8 0 backward or not\n\nTEXT 1,3 .8 10 tall\n\nCIRCLE 4,4 3\nHPNAME ANSI31\nHATCH 4,6\n\n");
    const auto origin = [this] { return ZrDbObjectPointer<ZrDbHatch>(first())->originPoint(); };
    const ZrGePoint2d before = origin();
    type("STRETCH _C 3,-9 99,99 \n0,0\n1,2\n");
    EXPECT_EQ(origin(), before + ZrGeVector2d(1, 2));
    type("STRETCH _C 3,-9 99,99 \n0,0\n-1,-2\n");
    EXPECT_EQ(origin(), before);
    // The circles go as a whole, but a corner of what they share lies beside the window.
    type("ERASE ALL \nCIRCLE 4,4 3\nCIRCLE 6,4 3\nHATCH 5,4\n\nSTRETCH _C 3.5,4 99,99 \n0,0\n1,2\n");
    EXPECT_EQ(origin(), before + ZrGeVector2d(1, 2));
    // It becomes another area, though all of its corners go elsewhere.
    type("ERASE ALL \n" + rectangle + "LINE 4,-1 4,5 \nHATCH 8,1\n\nSTRETCH _C 3.9,-9 99,99 \n0,0\n1,1\n");
    EXPECT_EQ(origin(), before);
}

TEST_F(FollowingHatches, DontRunOutWhereABlockMovesAwayFromTheWall)
{
    type("LINE 0,1 3,1 \nLINE 3,1 3,0 \n-BLOCK CORNER\n0,1\nW -1,-1 4,2 \n" + rectangle +
         "-INSERT CORNER\n0,1\n\n\n\nHATCH 1,.5\n\n");
    EXPECT_EQ(hatch(), "3");
    type("MOVE 2,1 \n0,0\n.5,0\n"); // beside it there is a way into the room
    EXPECT_EQ(hatch(), "3 alone") << said();
}

TEST_F(FollowingHatches, DontGoWithAnEdgeThatHasOnlyJustReachedIntoThem)
{
    type(rectangle + "PLINE -5,-9 15,-9 15,3.95 -5,3.95 C\nHATCH 5,1\n\n");
    EXPECT_EQ(hatch(), "39.5");
    type("MOVE 12,3.95 \n0,0\n0,.5\n");
    EXPECT_EQ(hatch(), "40") << said();
}

TEST_F(FollowingHatches, FillTheSameAgainWhenAllIsBackWhereItWas)
{
    const std::pair<std::string, std::string> cases[] = {
        // what is drawn, and where one of it is clicked
        {"LINE 0,6.1 8,2.3 \nCIRCLE 4,4.3 2.3\nCIRCLE 2.1,5 1\nLINE 0,7 8,1 \nHATCH 3.3,2.2\n\n", "0,6.1"},
        {"LINE 4.3,0 6.1,8 \nCIRCLE 5.8,3.5 1.9\nCIRCLE 4.8,2.9 2.9\nCIRCLE 2.5,3.8 2.7\nHATCH 4.7,4.3\n\n",
         "4.3,0"}};
    for (const auto& [drawn, place] : cases) {
        type("ERASE ALL \n" + drawn);
        const std::string before = hatch();
        type("MOVE " + place + " \n0,0\n.7,.4\n");
        EXPECT_NE(hatch(), before) << said();
        type("MOVE P \n.7,.4\n0,0\n");
        EXPECT_EQ(hatch(), before) << said();
    }
    type("ERASE ALL \nCIRCLE 2.3,4.2 1.6\nCIRCLE 4,4.1 1.3\nPLINE 2,3 6,3 6,7 2,7 C\nHATCH 3.8,5\n\n");
    const std::string before = hatch();
    type("STRETCH _C 3,-9 99,99 \n0,0\n1.3,0\nSTRETCH _C 4.3,-9 99,99 \n0,0\n-1.3,0\n");
    EXPECT_EQ(hatch(), before) << said();
    type("ERASE ALL \nLINE -.5,0 .5,0 \n-BLOCK Lamp\n0,0\nALL \n");
    type("-INSERT Lamp\n2,1 1 .5 30\n-BLOCK Lamps\n0,0\nALL \n");
    for (const auto& [between, expected] : {std::pair{"", "5.79156"}, {"MOVE !lamps  0,0 0,.3\n", "6"}}) {
        type("ERASE ALL \n-INSERT Lamps\n3,2 2 2 0\n(setq lamps (entlast))\n"
             "(entmake '((0 . \"DIMENSION\") (70 . 70) (10 0 0 0) (13 6 4 0) (14 6.5 5 0)))\n"
             "PLINE 4,4 8,4 6,7 C\nHATCH 6,4.5\n\n");
        EXPECT_EQ(hatch(), "5.79156") << said();
        type("STRETCH _C 3.1,-9 99,99  0,0 .5,.25\n" + std::string(between) +
             "STRETCH _C 3.1,-9 99,99  0,0 -.5,-.25\n");
        EXPECT_EQ(hatch(), expected) << "it came along, and a dimension in part: " << between << said();
    }
    type("ERASE ALL \n(entmake '((0 . \"DIMENSION\") (13 5 3 0) (14 7 3 0) (10 6 4 0)))\nCIRCLE 5.6,3.3 2.6\n"
         "REGION L \nCIRCLE 6,5 4\nHATCH 6,4.6\n\n");
    const std::string both = hatch();
    type("STRETCH _C 5.8,-9 99,99  0,0 .5,-1\nSTRETCH _C 6.3,-9 99,99  0,0 -.5,1\n");
    EXPECT_EQ(hatch(), both) << "it came along only on the way back" << said();
    type("ERASE ALL \nTEXT 0,0 .5 0\nin a block\n\n-BLOCK Words\n0,0\nALL \n-INSERT Words\n1,1 1.5 .7 20\n"
         "PLINE 1,1 5,1 8,4 2,6 C\nCIRCLE 4,4 3\nCIRCLE 4,4 1\nHATCH 2,4\n\nPLINE .5,2.5 8.5,2.5 8.5,7.5 "
         ".5,7.5 C\n");
    const std::string ring = hatch();
    type("ROTATE 4,1 5,4 3,1 .5,5 \n4,4 20\nROTATE P \n4,4 -20\n");
    EXPECT_EQ(hatch(), ring) << "the hole was turned about its middle" << said();
    type("ERASE ALL \nPLINE 0,0 4,0 4,5 0,5 C\nPLINE 3,0 8,0 8,3 3,3 C\nPLINE 2,1 4,1 4,3 2,3 C\nHATCH "
         "6.5,.5\n\n");
    type("MOVE 7,0 2,2 \n0,0\n2,3\n");
    EXPECT_EQ(hatch(), "13") << "the small one bounds it there" << said();
    type("MOVE P \n2,3\n0,0\n");
    EXPECT_EQ(hatch(), "12") << said();
    type("ERASE ALL \nPLINE 2,4 9,4 9,9 2,9 C\nPLINE 4,0 9,0 9,5 4,5 C\nCIRCLE 7,2 1\nHATCH 5.5,.5\n\n");
    const std::string besideColumn = hatch();
    type("ROTATE 5.5,.5 2,8 9,1 \n8,6 90\n");
    EXPECT_EQ(hatch(), "20") << "the column stays" << said();
    type("ROTATE P \n8,6 -90\n");
    EXPECT_EQ(hatch(), besideColumn) << said();
    type("ERASE ALL \n" + rectangle + "CIRCLE 5,2 1\nHATCH 1,1\n\nSTRETCH _C 9,-1 11,5 \n0,0\n2,0\n");
    type("SCALE 6,2 \n5,2\n.5\nSTRETCH _C 11,-1 13,5 \n0,0\n-2,0\n");
    EXPECT_EQ(hatch(), "39.2146") << "the circle is another one: " << said();
}

TEST_F(FollowingHatches, LeaveAnIslandOutWhereTheirOutlineReachesIntoItBetweenItsCorners)
{
    type(rectangle + "PLINE 2,1 7,1 7,3 2,3 C\nPLINE 9,1.5 14,1.5 14,2.5 9,2.5 C\n(setq o (entlast))\n");
    type("HATCH 1,1\n\nMOVE !o  -3,0 \n");
    EXPECT_EQ(hatch(), "27") << said();
    type("MOVE !o  3,0 \n");
    EXPECT_EQ(hatch(), "29") << said();
}

TEST_F(FollowingHatches, StayOnTheirRoofWhenItLeavesTheWallsBelow)
{
    type("BOX 0,0,2.9 12,9,3\n(setq walls (entlast))\nBOX 0,0,3 12,8,7\nSLICE L  3 0,0,3 12,0,3 0,4,7 "
         "6,4,3.5\n"
         "(setq roof (entlast))\nUCS 3 0,0,3 12,0,3 0,4,7\nPLAN C\nZOOM E\nHATCH 6,2\n\nUCS W\n");
    const std::string before = hatch();
    for (const char* const typed : {"MOVE !roof  0,0 0,0,1\n", "MOVE !walls  0,0 0,0,1\n"}) {
        type(typed);
        EXPECT_EQ(hatch(), before) << typed << said();
    }
}

TEST_F(FollowingHatches, LeaveATankOfTwoLinesOutWhereverItLiesAcrossTheEdge)
{
    type(rectangle + "CIRCLE 5,2 1.5\n(setq a (entlast))\nCIRCLE 5,2 1\n(setq b (entlast))\nHATCH 9,1\n\n");
    for (const auto& [way, expected] : {std::pair("-4.5", "34.994"), {"-.5", "36.4657"}, {".5", "34.994"}}) {
        type(std::string("MOVE !a !b  0,0 ") + way + ",0\n");
        EXPECT_EQ(hatch(), expected) << way << said();
    }
    type("MOVE !b  0,0 .5,0\n");
    EXPECT_EQ(hatch(), "34.994") << "the lines touch: " << said();
}

TEST_F(FollowingHatches, GoRoundSelectedIslandsThatComeToLieOnEachOther)
{
    type(rectangle +
         "PLINE 1,1 3,1 3,3 1,3 C\nPLINE 6,1 8,1 8,3 6,3 C\n(setq o (entlast))\nHATCH S ALL \n\n");
    for (const auto& [way, expected] : {std::pair("-4,.5", "33.5"), {"3,0", "32"}, {"-2.5,0", "32.75"}}) {
        type(std::string("MOVE !o  ") + way + " \n");
        EXPECT_EQ(hatch(), expected) << way << said();
    }
}

TEST_F(FollowingHatches, GoRoundIslandsThatPartAlongTheirEdges)
{
    type(rectangle +
         "PLINE 1,1 2,1 2,2 1,2 C\nPLINE 4,1 6,1 6,2.5 4,2.5 C\nPLINE 1.2,1.2 4.2,1.2 4.2,2 1.2,2 C\n"
         "PLINE 4.5,1.5 7.5,1.5 7.5,3.5 4.5,3.5 C\n(setq o (entlast))\nHATCH .5,.5\n\n");
    EXPECT_EQ(hatch(), "29.9") << said();
    type("MOVE !o  2,0 \n");
    EXPECT_EQ(hatch(), "28.4") << said();
}

TEST_F(FollowingHatches, GoOnWhereAnIslandReachesAcrossTheirOutline)
{
    type(rectangle + "PLINE .6,.6 9.7,.6 9.7,3.7 .6,3.7 C\nHATCH .2,2\n\nCHAMFER D .8 .8 P 5,0\n");
    const std::string before = hatch();
    type("EXPLODE 5,0 5,.6 \n");
    EXPECT_EQ(hatch(), before) << said();
}

TEST_F(FollowingHatches, AreWholeAgainWhenFurnitureLeavesThatStoodAcrossAWall)
{
    for (const char* const drawn :
         {"CIRCLE 0,2 1\n", "CIRCLE 0,2 1\n-BLOCK TABLE\nY\n0,0\nL\n\n-INSERT TABLE\n0,0\n\n\n\n"}) {
        for (const char* const leaves : {"MOVE 1,2 \n0,0\n-5,0\n", "ERASE 1,2 \n"}) {
            type("ERASE ALL \n" + rectangle + drawn + "HATCH 9,1\n\n" + leaves);
            EXPECT_EQ(hatch(), "40") << drawn << said();
        }
        type("OOPS\n");
        EXPECT_EQ(hatch(), "38.4292") << "half of it stands in the room again: " << drawn << said();
    }
    type("ERASE ALL \n" + lines +
         "PLINE 0,.5 2,.5 2,2.5 0,2.5 C\n-BLOCK DESK\n0,0\nL\n\n-INSERT DESK\n0,0\n\n\n\n");
    type("HATCH 9,1\n\nMOVE 2,1.5 \n0,0\n-1.3,.5\nMOVE .7,2 \n0,0\n-.7,.5\n");
    EXPECT_EQ(hatch(), "40") << "it stands against the wall, from outside: " << said();
}

TEST_F(FollowingHatches, AreWholeAgainAlsoInTurnedPlansWhenFurnitureStandsBesideTheWall)
{
    type("UCS Z 30\n" + rectangle + "PLINE 8,-1 9,-1 9,1 8,1 _c\nHATCH 1,3\n\n");
    EXPECT_EQ(hatch(), "39");
    type("MOVE 8.5,-1 \n0,0\n0,-1\n");
    EXPECT_EQ(hatch(), "40") << said();
    type("UCS W\n");
}

TEST_F(FollowingHatches, AreWholeAgainWhenARoundRoomHasGrownAndItsWallsAreTrimmed)
{
    type("LINE -2.5,-6 -2.5,-12 -20,-12 -20,12 -2.5,12 -2.5,6 \nARC C 0,0 -2.5,-6 -2.5,6\n");
    type("LINE -3.6,-4.8 -3.6,-11 -19,-11 -19,11 -3.6,11 -3.6,4.8 \nARC C 0,0 -3.6,-4.8 -3.6,4.8\n");
    type("ZOOM E\nHATCH -10,11.5\n\nSCALE 6.5,0 6,0 \n0,0\n1.5\n");
    EXPECT_EQ(hatch(), "60.8398") << "that of the house, not where the walls cross";
    for (const std::string side : {",", ",-"}) // above and below
        type("TRIM\n\n-3.6" + side + "5\n-5" + side + "7.48331\n-2.5" + side + "6.2\n-3.7" + side +
             "9.02067\n-2.5" + side + "9\n-3" + side + "9.27699\n\n");
    EXPECT_EQ(hatch(), "88.4718") << said();
}

TEST_F(FollowingHatches, LeaveRoomForAllOfATextAlsoWhereMostOfItLiesBeside)
{
    type(rectangle + "LINE 5,0 5,4 \nTEXT 1,1 1 0 across\n\nTEXT 1,1.5 1 10 across\n\nHATCH 9,3\n\n");
    const std::string before = hatchBesideTexts();
    EXPECT_LT(filledBy(first()), 19.9);
    type("MOVE 5,.5 \n0,0\n.7,0\nMOVE 5.7,.5 \n.7,0\n0,0\n");
    EXPECT_EQ(hatchBesideTexts(), before) << said();
    type("STRETCH _C 4.9,-1 11,5 \n0,0\n2,0\nSTRETCH _C 6.9,-1 19,5 \n0,0\n-2,0\n");
    EXPECT_EQ(hatchBesideTexts(), before) << said();
}

// Turned over its middle, it fills the same box, but reaches across the slanting edge.
TEST_F(FollowingHatches, LeaveRoomForATextThatAListProgramTurns)
{
    type("PLINE 0,0 8,0 0,8 C\nTEXT J MC 3.4,3.4 0.5 -45 turned\n\n(setq e (entget (entlast)))\nHATCH "
         "1,1\n\n");
    const std::string before = hatchBesideTexts();
    type("(entmod (subst (cons 50 (/ pi 4)) (assoc 50 e) e))\n");
    const std::string followed = hatchBesideTexts();
    EXPECT_NE(followed, before) << said();
    type("ERASE L \nHATCH 1,1\n\n");
    EXPECT_EQ(followed, hatchBesideTexts()) << said();
}

TEST_F(FollowingHatches, LeaveRoomAgainForSizesThatHaveLainBesideWhileAllWasLarger)
{
    type("CIRCLE 5,4 3\nPLINE 0,0 10,0 10,8 0,8 C\nLINE -1,2 11,2 \nDIMTXT 1\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 1 5.7 0) (13 1 4.9 0) (14 8.9 4.9 0)))\nHATCH 1,7\n\n");
    type("SCALE ALL \n0,0\n2\nMOVE 0,4 \n0,0\n0,1\nSCALE ALL \n0,0\n.5\nMOVE 0,2.5 \n0,0\n0,.1\n");
    const std::string followed = hatchBesideTexts();
    type("ERASE L \nHATCH 1,7\n\n");
    EXPECT_EQ(followed, hatchBesideTexts()) << said();
}

TEST_F(FollowingHatches, LoseOneAreaAndFollowWithTheOthers)
{
    type(rectangle + "PLINE 20,0 30,0 30,4 20,4 _c\nHATCH _S ALL \n\nERASE 5,0 \n");
    EXPECT_TRUE(hasSaid("rest goes on"));
    type("STRETCH _C 29,-1 31,5 \n0,0\n5,0\n");
    EXPECT_EQ(hatch(), "100");
    type("U\nU\nERASE 5,0 \nOOPS\nSTRETCH _C 9,-1 11,5 \n0,0\n5,0\n");
    EXPECT_EQ(hatch(), "100") << said();
}

TEST_F(FollowingHatches, FollowAgainOnceWhatTheyHaveLostIsThere)
{
    const std::string grid = "LINE -1,0 11,0 \nLINE 10,-1 10,5 \nLINE 11,4 -1,4 \nLINE 0,5 0,-1 \n";
    const std::string narrower = "STRETCH _C 9.5,-2 10.5,6 \n0,0\n-2,0\n";
    const struct {
        std::string drawn, lost, back;
        const char *hatch, *narrower;
    } cases[] = {
        {lines, "ERASE 10,2 ", "CIRCLE 30,0 2\nHATCH 30,0\n\nMOVE 32,0 \n0,0\n1,0\nOOPS\n", "40", "32"},
        {lines, "MOVE 10,2 \n0,0\n20,0", "MOVE 30,2 \n20,0\n0,0\n", "40", "32"},
        {lines, "MOVE 10,2 \n0,0\n20,0", "MOVE 30,2 \n20,0\n1,0\n", "40 alone", "32 alone"},
        {rectangle, "CUTCLIP 10,2 ", "PASTEORIG\n", "40", "32"},
        {rectangle, "ERASE 10,2 ", "LINE 10,4 10,0 \nLINE 0,0 0,4 10,4 \nLINE 10,0 0,0 \nU\nREDO\n", "40",
         "32"},
        {rectangle, "MOVE 5,2 \n0,0\n3,30", "MOVE 5,32 \n3,30\n0,0\n", "40", "32"},
        {rectangle, "COPY 5,2 \n0,0\n3,30\n\nERASE 5,2 ", "MOVE 5,32 \n3,30\n0,0\n", "40 alone", "32 alone"},
        {grid, "ERASE 10,2 ", "LINE 10,5 10,-1 \n", "40", "32"},
        {"LINE 10,0 0,0 0,4 10,4 \nXLINE 10,0 10,1 \n", "ERASE 10,2 ", "XLINE 10,3 10,2 \n", "40", "32"},
        {lines, "ERASE 10,2 ", "PLINE 10,0 20,0 20,4 10,4 C\nLINE 10,0 10,6 \n", "40 alone", "32 alone"},
        {lines, "ERASE 10,2 ", "-HATCHEDIT 5,2 \nDI\nOOPS\n", "40 alone", "32 alone"},
    };
    for (const auto& each : cases) {
        type("ERASE ALL \n" + each.drawn + "HATCH 5,2\n\n" + each.lost + "\n");
        EXPECT_EQ(hatch(), "40 alone") << each.lost;
        type(each.back);
        EXPECT_EQ(hatch(), each.hatch) << each.back << said();
        type(narrower);
        EXPECT_EQ(hatch(), each.narrower) << each.back;
    }
}

TEST_F(FollowingHatches, HaveTheirHolesAgainAfterOops)
{
    type(rectangle + "PLINE 2,1 4,1 4,2 2,2 _c\nHATCH 8,2\n\nERASE 3,1 \n");
    EXPECT_EQ(hatch(), "40");
    type("OOPS\n");
    EXPECT_EQ(hatch(), "38");
    type("SCALE 3,1 \n2,1\n0.5\n");
    EXPECT_EQ(hatch(), "39.5");
    type("ERASE 2.5,1 \nPLINE 3,1.5 2,1.5 2,1 3,1 _c\n");
    EXPECT_EQ(hatch(), "39.5") << "drawn again";
}

TEST_F(FollowingHatches, LeaveOutFurnitureWhereverItHasGoneWhileAWallWasAway)
{
    const char* const ways[] = {
        "MOVE !w  20,0 \nMOVE 3,1  4,0 \nMOVE !w  -20,0 \n", "ERASE !w \nMOVE 3,1  4,0 \nLINE 10,0 10,4 \n",
        "LINE 10,0 10,4 \nMOVE !w 3,1  4,0 \n", // another one stands there
    };
    for (const char* const way : ways) {
        type("ERASE ALL \nLINE 10,4 0,4 0,0 10,0 \nLINE 10,0 10,4 \n(setq w (entlast))\nPLINE 2,1 4,1 4,2 "
             "2,2 _c\nHATCH 1,3\n\n");
        type(way);
        EXPECT_EQ(hatch(), "38") << way << said();
    }
}

TEST_F(FollowingHatches, LeaveOutAllThatFurnitureCoversTogether)
{
    const std::string chair = "PLINE 20,0 22,0 22,1 20,1 _c\n",
                      chairs =
                          "-BLOCK chair\n20,0\n21,0 \n-INSERT chair\n1,1 1 1 0\n-INSERT chair\n5,1 1 1 0\n",
                      outlines = "COPY 21,0 \n20,0\n1,1\n\nMOVE 21,0 \n20,0\n5,1\n";
    const struct {
        const char *typed, *hatch;
    } steps[] = {
        {"MOVE 6,1 \n0,0\n-3,0\n", "37"}, // half over the other
        {"ERASE 4,1 \n", "38"},
        {"OOPS\n", "37"},
        {"MOVE 4,1 \n0,0\n-1,0\n", "38"}, // just on it
        {"MOVE 1.5,1 \n0,0\n5,0\n", "36"},
    };
    for (const std::string& drawn : {chairs, outlines}) {
        type("ERASE ALL \n" + chair + drawn + rectangle + "HATCH 9,3\n\n");
        EXPECT_EQ(hatch(), "36");
        for (const auto& [typed, expected] : steps) {
            type(typed);
            EXPECT_EQ(hatch(), expected) << typed << said();
        }
    }
    type("ERASE ALL \n" + chair + chairs + rectangle + "HATCH 9,3\n\n" +
         "PLINE 20,0 25,0 25,1 20,1 _c\n-BLOCK chair\n_Y 20,0 21,0 \n");
    EXPECT_EQ(hatch(), "31") << said();
}

TEST_F(FollowingHatches, ThatStayBehindAreToldOfTogether)
{
    type(rectangle +
         "PLINE 20,0 30,0 30,4 20,4 _c\nHPSEPARATE 1\nHATCH _S ALL \n\nHPSEPARATE 0\nERASE 5,0 25,0 \n");
    EXPECT_TRUE(hasSaid("lost their boundary, and stay as they are: 2"));
}

// Some programs write edges twice. Of a slit to an island each is needed.
TEST_F(FollowingHatches, FillWhatTheirEdgesEncloseHoweverOftenTheseAreThere)
{
    const std::string bottom = "(72 . 1) (10 0 0) (11 9 0) ", right = "(72 . 1) (10 9 0) (11 9 6) ",
                      rest = "(72 . 1) (10 9 6) (11 0 6) (72 . 1) (10 0 6) (11 0 0) ",
                      slit =
                          "(72 . 1) (10 0 0) (11 2 2) (72 . 1) (10 2 2) (11 2 4) (72 . 1) (10 2 4) (11 4 4) "
                          "(72 . 1) (10 4 4) (11 2 2) (72 . 1) (10 2 2) (11 0 0) ";
    const struct {
        int count;
        std::string edges;
        const char* area;
    } cases[] = {{6, bottom + bottom + right + right + rest, "54 alone"},
                 {8, bottom + right + rest + bottom + right + rest, "54 alone"},
                 {9, bottom + right + rest + slit, "52 alone"}};
    for (const auto& [count, edges, area] : cases) {
        type("ERASE ALL \n(entmake '((0 . \"HATCH\") (100 . \"ZrDbEntity\") (100 . \"ZrDbHatch\") (10 0 0 0) "
             "(2 . \"SOLID\") (70 . 1) (91 . 1) (92 . 1) (93 . " +
             std::to_string(count) + ") " + edges + "(97 . 0) (75 . 0) (76 . 1) (98 . 1) (10 0 0)))\n");
        EXPECT_EQ(hatch(), area) << edges << said();
    }
}

TEST_F(FollowingHatches, AreMadeOfOutlinesByPrograms)
{
    type("(setq p (entmakex '((0 . \"CIRCLE\") (10 0 0 0) (40 . 1.0))))\n");
    type("(entmake (list '(0 . \"HATCH\") '(100 . \"ZrDbEntity\") '(100 . \"ZrDbHatch\") '(10 0 0 0) "
         "'(210 0 0 1) '(2 . \"SOLID\") '(70 . 1) '(71 . 1) '(91 . 1) '(92 . 1) '(93 . 1) '(72 . 2) '(10 0 0 "
         "0) "
         "'(40 . 1.0) '(50 . 0.0) '(51 . 6.283185) '(73 . 1) '(97 . 1) (cons 330 p) '(75 . 0) '(76 . 1)))\n");
    type("SCALE !p \n0,0\n2\n");
    EXPECT_EQ(hatch(), "12.5664");
}

TEST_F(FollowingHatches, FollowWhatModulesChange)
{
    type("CIRCLE 0,0 1\nHATCH 0,0\n\n");
    {
        const ZrAxDocLock lock(database(), L"GROW");
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbCircle> circle(ZrDbObjectId(walk.currentStub()), ZrDb::kForWrite);
        circle->setRadius(2);
    }
    EXPECT_EQ(hatch(), "12.5664");
    type("U\n");
    EXPECT_EQ(hatch(), "3.14159");
}

// What it still has open follows later.
TEST_F(FollowingHatches, FollowWhatACommandOfAModuleHasChangedBeforeItAsks)
{
    type("CIRCLE 0,0 1\nHATCH 0,0\n\n");
    inCommand([&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const auto grow = [circle = ZrDbObjectId(walk.currentStub())](double radius) {
            ZrDbObjectPointer<ZrDbCircle>(circle, ZrDb::kForWrite)->setRadius(radius);
        };
        int number = 0;
        grow(2);
        zredGetInt(L"Rooms: ", number);
        const ZrDbObjectPointer<ZrDbHatch> filled(first(), ZrDb::kForWrite);
        grow(3);
        zredGetInt(L"Doors: ", number);
    });
    EXPECT_EQ(hatch(), "12.5664");
    type("1\n1\n");
    EXPECT_EQ(hatch(), "28.2743");
    type("U\n");
    EXPECT_EQ(hatch(), "3.14159");
}

TEST_F(FollowingHatches, StayWhereARegionHasTakenInTheOneThatEndedThem)
{
    type(
        "PLINE 0,0 10,0 10,8 0,8 C\nREGION L \n(setq a (entlast))\nPLINE 6,-1 12,-1 12,9 6,9 C\nREGION L \n");
    type("(setq b (entlast))\nHATCH 1.5,1.5\n\nUNION !a !b \n");
    EXPECT_EQ(hatch(), "48 alone") << said();
}

// Else one would run over the other and cancel it out, or fill both rooms where the outline has gone.
TEST_F(FollowingHatches, KeepTheirTwoRoomsWhileAWallIsTurnedAway)
{
    for (const char* const turned : {"a", "b"}) {
        const std::string object = "ROTATE !" + std::string(turned) + "  ";
        type("ERASE ALL \nPLINE 0,0 12,0 12,12 0,12 C\n(setq a (entlast))\nLINE 9,0 9,12 \n(setq b "
             "(entlast))\n");
        type("HATCH 1,1 10,1\n\n" + object + "0,0 90\n" + object + "0,0 -90\n");
        EXPECT_EQ(hatch().substr(0, 3), "144") << turned << said();
    }
}

TEST_F(FollowingHatches, LeaveOutWhatComesBackWhileItsLayerIsOff)
{
    type("-LAYER M F\n\nPLINE 0,0 2,0 2,1 0,1 C\n-BLOCK\nDESK\n0,0 L \n-LAYER S 0\n\nPLINE 0,0 8,0 8,4 0,4 "
         "C\n");
    type("-INSERT\nDESK\n0,1 1 1 0\n(setq w (entlast))\nHATCH 5,3\n\n-LAYER OF F\n\nERASE !w \nOOPS\n");
    EXPECT_EQ(hatch(), "30") << said();
}

TEST_F(FollowingHatches, OfWallsDontCareForTheFurnitureInTheRoom)
{
    type("PLINE 0,0 200,0 200,200 0,200 C\nPLINE 10,10 190,10 190,190 10,190 C\n(setq room (entlast))\n"
         "PLINE 20,50 60,50 60,100 20,100 C\nPLINE 60,50 100,50 100,100 60,100 C\n(setq desk (entlast))\n"
         "HATCH 5,100\n\nPLINE 60,50 100,50 100,80 60,80 C\nERASE !desk \n");
    EXPECT_FALSE(hasSaid("lost its boundary")) << said();
    type("SCALE !room \n10,10 0.5\n");
    EXPECT_EQ(hatch(), "31900") << said();
}

// Where both lie they would cancel each other out.
TEST_F(FollowingHatches, TellWhenOneOfTheirAreasComesToLieOnAnother)
{
    type("PLINE 0,0 10,0 10,10 0,10 C\n(setq a (entlast))\nPLINE 20,0 30,0 30,10 20,10 C\n");
    type("HATCH 5,5 25,5\n\nMOVE !a  0,0 20,0\n");
    EXPECT_TRUE(hasSaid("lost its boundary")) << said();
    EXPECT_EQ(hatch(), "200");
    type("ERASE ALL \nCIRCLE 0,0 5\nCIRCLE 20,0 1\nHATCH 0,0 20,0\n\nMOVE 21,0  0,0 -20,0\n"); // into the
                                                                                               // larger one
    EXPECT_TRUE(hasSaid("lost its boundary")) << said();
    EXPECT_EQ(hatch(), "81.6814");
}

// Turned, a construction line parts the room somewhere else. The hatch had gone on beside the clicked place.
TEST_F(FollowingHatches, DontGoIntoTheNextRoomWithALineThatIsTurnedAcrossTheirs)
{
    const struct {
        const char *clicked, *turned, *expected;
        bool isLost = false;
    } cases[] = {{"42,90", "60,50 90", "2000 alone", true},
                 {"42,90", "60,50 -10", "2000"},
                 {"42,90", "60,50 30", "2068.1"},
                 {"42,10", "60,50 90", "3000"}};
    for (const auto& [clicked, turned, expected, isLost] : cases) {
        type("ERASE ALL \nZOOM 0,0 100,100\nPLINE 0,0 100,0 100,100 0,100 C\nLINE 40,0 40,100 \nXLINE V 60,0 "
             "\n"
             "(setq x (entlast))\nHATCH " +
             std::string(clicked) + "\n\nROTATE !x  " + turned + "\n");
        EXPECT_EQ(hatch(), expected) << clicked << turned;
        EXPECT_EQ(hasSaid("lost its boundary"), isLost) << clicked << turned;
    }
}

// They had jumped there from the middle of the room, in silence.
TEST_F(FollowingHatches, DontGoIntoACornerThatAnotherEdgeOfTheirObjectCutsOff)
{
    const std::string frame = "PLINE 0,0 8,0 8,5 0,5 C\n",
                      outline = "PLINE 2,-1 2,2 -1,2 -1,9 4,9 4,6 6,4 9,1 9,-1 C\n",
                      symbol = outline + "-BLOCK way\n0,0 L \n-INSERT way\n0,0 1 1 0\n";
    for (const std::string& drawn : {outline, symbol})
        for (const auto& [way, expected] : {std::pair("-4.7,-4.7", "4 alone"), {"-1.5,-1.5", "0.25"}}) {
            newDrawing();
            type(frame + drawn + "(setq e (entlast))\nHATCH 0.7,0.7\n\nMOVE !e  0,0 " + way + "\n");
            EXPECT_EQ(hatch(), expected) << drawn << way << said();
        }
}

TEST_F(FollowingHatches, FollowAtOnceOrNotAtAllIfAModuleWants)
{
    type("CIRCLE 0,0 1\nHATCH 0,0\n\n");
    inCommand([&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbObjectId circle(walk.currentStub());
        walk.nextStub();
        const ZrDbObjectId filled(walk.currentStub());
        const auto grow = [&](double radius) {
            ZrDbObjectPointer<ZrDbCircle>(circle, ZrDb::kForWrite)->setRadius(radius);
        };
        EXPECT_EQ(zredHatchCmdWatcherGetFromId(filled), nullptr);
        grow(2);
        const void* const watcher = zredHatchCmdWatcherGetFromId(filled);
        ASSERT_TRUE(watcher);
        EXPECT_EQ(zredHatchCmdWatcherGetHatchId(watcher), filled);
        EXPECT_EQ(hatch(), "3.14159");
        EXPECT_TRUE(zredHatchCmdWatcherCommandEnded(watcher, L"GROW"));
        EXPECT_EQ(hatch(), "12.5664");
        EXPECT_FALSE(zredHatchCmdWatcherCommandEnded(watcher, L"GROW"));
        EXPECT_EQ(zredManageHatchEditorReactor(filled, ZrHatchEdReact::FollowNow, {}), Zorv::eNothingThere);
        grow(3);
        EXPECT_EQ(zredManageHatchEditorReactor(filled, ZrHatchEdReact::Stop, {}), Zorv::eOk);
        EXPECT_EQ(zredManageHatchEditorReactor(circle, ZrHatchEdReact::Stop, {}), Zorv::eBadArgument);
    });
    EXPECT_EQ(hatch(), "12.5664");
}

TEST_F(FollowingHatches, HaveFollowedBeforeAProgramReads)
{
    type(rectangle + "HATCH 5,2\n\n(setq p (entnext) h (entlast))\n");
    type("(defun wide (x) (entmod (mapcar '(lambda (g) (if (and (= 10 (car g)) (> (cadr g) 0))"
         " (list 10 x (caddr g)) g)) (entget p))))\n");
    type("(progn (wide 20) (command \"_AREA\" \"_O\" h) (rtos (getvar \"AREA\")))\n");
    EXPECT_TRUE(hasSaid("\"80.0000\""));
    type("U\n");
    EXPECT_EQ(hatch(), "40");
    type("(progn (wide 15) (setq s (assoc 10 (cdr (member '(93 . 4) (entget h))))) (princ))\n");
    EXPECT_EQ(hatch(), "60");
    type("LINE 0,0 (progn (wide 30) '(1 1)) \nU\n"); // what is typed within a command belongs to it
    EXPECT_EQ(hatch(), "60");
    type("(progn (wide 25) (entdel p) (princ))\n");
    EXPECT_EQ(hatch(), "100 alone") << "it also follows what is erased then";
    type("CIRCLE 9,30 3\n(setq p (entlast))\nPLANESURF O !p \n(setq s (entlast))\n"
         "(progn (entmod (subst '(40 . 2.0) (assoc 40 (entget p)) (entget p))) (entmake (entget s)))\n"
         "(progn (command \"_AREA\" \"_O\" (entlast)) (rtos (getvar \"AREA\")))\n");
    EXPECT_TRUE(hasSaid("\"12.5664\""));

    // Between two of its changes the outline is open.
    type("ERASE ALL \n" + lines + "HATCH 5,2\n\n");
    type("(progn (command \"_MOVE\" \"10,2\" \"\" '(0 0) '(2 0)) (command \"_LENGTHEN\" \"_DE\" 2 \"9,0\" "
         "\"9,4\" \"\"))\n");
    EXPECT_EQ(hatch(), "48") << said();
}

TEST_F(FollowingHatches, FollowEachStepOfAProgramWhileOthersWaitForTheLast)
{
    type("CIRCLE 4,14 3\nCIRCLE 4,14 1\nLINE 1,11 11,13 \nHATCH 2,14\n\n" + lines + "HATCH 5,2\n\n");
    EXPECT_EQ(hatch(), "23.4906");
    type("(setq s (ssget \"_C\" '(1 11) '(7 17) '((0 . \"LINE,CIRCLE\"))))\n"
         "(progn (command \"_MOVE\" \"10,2\" \"\" '(0 0) '(2 0)) (command \"_SCALE\" s \"\" \"4,14\" 2)"
         " (command \"_MOVE\" s \"\" '(0 0) '(90 0)) (command \"_SCALE\" s \"\" \"94,14\" 0.5))\n");
    EXPECT_EQ(hatch(), "23.4906") << said();
}

// By hand these are several commands.
TEST_F(FollowingHatches, StayWhereAProgramHasMovedThemAlone)
{
    type(rectangle + "HATCH 5,2\n\n(setq p (entnext) h (entlast) away '(20 0))\n"
                     "(defun move (what) (command \"_MOVE\" what \"\" '(0 0) away))\n"
                     "(defun place () (cadr (assoc 10 (cdr (member '(93 . 4) (entget h))))))\n");
    type("(progn (move h) (command \"_CHPROP\" p \"\" \"_C\" 1 \"\"))\n");
    EXPECT_EQ(hatch(), "40 alone");
    type("(place)\n");
    EXPECT_TRUE(hasSaid("\n30.0\n")) << "its first corner was at 10";
    type("U\n(progn (move h) (command \"_CHPROP\" p \"\" \"_C\" 1 \"\") (move p))\n");
    EXPECT_EQ(hatch(), "40") << "they are together again";
}

// It had ended the program.
TEST_F(FollowingHatches, StayWhenOnlyTheirOutlineIsTurnedOutOfTheirPlane)
{
    type("CIRCLE 5,5 2\n(setq p (entlast))\nCIRCLE 5,5 1\nHATCH 5,6.5\n\nUCS X 90\n");
    said();
    type("ROTATE !p  5,0 60\n");
    EXPECT_TRUE(hasSaid("A hatch has lost its boundary, and stays as it is."));
    EXPECT_EQ(hatch(), "9.42478 alone");
}

TEST_F(FollowingHatches, StayLevelBelowWhatLeans)
{
    newDrawing();
    type("UCS 3 3,2,1 4,2,2 3,3,1\nCIRCLE 0,0 2\nTEXT 0,0 0.5 0\nleaning\n\nUCS W\nCIRCLE 4,4 3\nREGION L \n"
         "CIRCLE 4,4 1\nREGION L \nSUBTRACT 7,4 \n5,4 \nZOOM C 6,4 11\nHATCH 2,4 \n(setq h "
         "(entlast))\n"
         "ERASE ALL \nOOPS\n");
    said();
    type("(cdr (assoc 210 (entget h)))\n");
    const std::string normal = said();
    EXPECT_NE(normal.find("(0.0 0.0 1.0)"), normal.npos) << normal;
}

// The index of objects gives them in another order from 33 on.
TEST_F(FollowingHatches, FollowTheSameEdgesHoweverMuchIsDrawn)
{
    for (const char* const columns : {"9", "31"}) {
        newDrawing();
        type("HPPICKMODE 0\nZOOM W 0,-100 1000,600\nCIRCLE 500,500 5\nARRAY L  R 1 " + std::string(columns) +
             " 10\nPLINE 0,0 90,0 90,60 0,60 C\nPLINE 40,-30 300,-30 300,0 40,0 C\nLINE 60,-20 60,80 \n"
             "(setq e (entlast))\nHATCH 20,20 \n");
        said();
        type("ERASE !e \n");
        EXPECT_TRUE(hasSaid("lost its boundary")) << columns << said();
        EXPECT_EQ(hatch(), "3600 alone") << columns;
        close();
    }
}

// What looked at all holes or areas anew for each of them took half a minute here.
TEST_F(FollowingHatches, FollowVeryManyHolesAndAreasAtOnce)
{
    constexpr int seconds = 5;
    const std::string pads =
        "DONUT 2 3 0,0 \n-BLOCK pad\n0,0\nALL \n-INSERT pad\n0,0 1 1 0\nARRAY L  R 30 30 12 "
        "12\nPLINE -10,-10 500,-10 500,500 -10,500 C\nHPNAME SOLID\nHATCH -5,-5 \n";
    const struct {
        const char* side;
        std::string drawn;
        const char* typed;
    } cases[] = {
        {"40",
         "-BLOCK holes\n0,0\nALL \nPLINE -10,-10 500,-10 500,500 -10,500 C\n-INSERT holes\n0,0 1 1 0\n"
         "HATCH S ALL  \n",
         "MOVE 0,4 \n0,0\n1,0\n"},
        {"40", "HATCH S ALL  \n", "ERASE W -5,-5 200,500 \n"}, // each area stays filled
        {"10", "LINE -10,-10 500,-10 500,500 -10,500 C\nHATCH -5,-5 \n", "MOVE 500,200 \n0,0\n5,0\n"},
        {"40",
         "TEXT 5,0 2 0 A\n\nARRAY L  R 40 40 12 12\n-BLOCK seats\n0,0\nALL \n"
         "PLINE -10,-10 500,-10 500,500 -10,500 C\n-INSERT seats\n0,0 1 1 0\n"
         "HATCH -5,-5 \n",
         "ERASE L \nHATCH -5,-5 \n"},
        {"1", pads, "ERASE L \nHATCH -5,-5 \n"}, // which tells that it reaches to the middle of their rings
        {"1", pads, "EXPLODE ALL \n"},
    };
    for (const auto& [side, drawn, typed] : cases) {
        newDrawing();
        type("HPPICKMODE 0\nZOOM C 250,250 600\nCIRCLE 0,0 4\nARRAY L  R " + std::string(side) + " " + side +
             " 12 12\n" + drawn);
        const std::string before = hatch();
        const std::clock_t start = std::clock();
        type(typed);
        EXPECT_LT(std::clock() - start, seconds * CLOCKS_PER_SEC) << typed;
        EXPECT_EQ(hatch().substr(0, before.length()), before) << typed;
        close();
    }
}

// Each of them had been held against the whole hatch.
TEST_F(FollowingHatches, TakeVeryManyHolesBetweenThoseThatTheyHave)
{
    constexpr int seconds = 5, holes = 800;
    type("HPPICKMODE 0\nZOOM C 0,0 2000\nCIRCLE 0,0 900\nCIRCLE -285,-285 5\nARRAY L  R 20 20 30 30\nHATCH "
         "800,0 \n"
         "(setq h (entlast))\nCIRCLE -270,-270 5\nARRAY L  R 20 20 30 30\n");
    const std::clock_t start = std::clock();
    type("HATCHEDIT !h \n_AD _S W -280,-280 310,310  \n");
    EXPECT_LT(std::clock() - start, seconds * CLOCKS_PER_SEC);
    EXPECT_NEAR(ZrDbObjectPointer<ZrDbHatch>(first())->impHatch()->area(),
                std::numbers::pi * (900 * 900 - holes * 25), 1e-3)
        << said();
}

TEST_F(FollowingHatches, GiveARegionWithAllTheirAreasAndHolesAsTheirBoundary)
{
    type("ZOOM W -1,-1 30,11\nPLINE 0,0 10,0 10,10 0,10 C\nPLINE 20,0 30,0 30,10 20,10 C\nPLINE 2,2 3,2 3,3 "
         "2,3 C\n"
         "PLINE 5,5 7,5 7,7 5,7 C\nPLINE 22,2 25,2 25,5 22,5 C\nHATCH 1,1 21,1 \nHATCHEDIT L \n_B _R Y\n"
         "(setq r (entlast))\nAREA O !r\n");
    EXPECT_TRUE(hasSaid("Area = 186.0000, perimeter = 104.0000")) << said();
    for (const auto& [holes, made] : {std::pair("CIRCLE 2,2 1\nCIRCLE 4,2 1\n", "REGION33.72"),
                                      {"CIRCLE 9,2 1\n", "REGION36.86"}, // that touch each other, or the edge
                                      {"CIRCLE 9,2 1\nCIRCLE 7,2 1\nCIRCLE 3,2 1\n", "REGION30.58"}}) {
        type("ERASE ALL \n" + rectangle + holes + "HATCH .2,.2\n\nHATCHEDIT L \n_B _R Y\nAREA O L\n" +
             "(strcat (cdr (assoc 0 (entget (entlast)))) (rtos (getvar \"AREA\") 2 2))\n");
        EXPECT_TRUE(hasSaid(made)) << holes;
    }
    type("ERASE ALL \nPLINE 0,0 4,4 4,0 0,4 C\nHATCH S L \n\nHATCHEDIT L \n_B _R N\n");
    EXPECT_TRUE(hasSaid("No such boundary could be made")) << "it crosses itself";
}
