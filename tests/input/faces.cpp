// The user's coordinate system lies down on the face that he sees under the pointer, and on no other.
#include "support/Drafting.h"
#include "support/lines.h"

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "viewports/view_transforms.h"

class FacesToDrawOn : public Drafting
{
protected:
    static Pixel at(double x, double y, double z)
    {
        const double local[3] = {x, y, z};
        Pixel p;
        localToPixel(local, &p.x, &p.y);
        // localToPixel counts rows from the bottom, the pointer from the top: with a height of
        // 600, row 0 becomes 599.
        p.y = ZrDisplay::curDisplay()->height() - 1 - p.y;
        return p;
    }
    // Of a line that begins there.
    PlainPoint drawnFrom(double x, double y, double z)
    {
        const Pixel p = at(x, y, z);
        type("LINE\n");
        // Comes from 40 pixels away, so that the pointer really moves onto the face even if it
        // rested there before.
        move({p.x + 40, p.y + 40});
        move(p);
        click(p);
        type("@1,0\n\n");
        const Lines lines = linesOf(database());
        // Minus one is none of the expected coordinates, so a line that wasn't drawn fails the
        // test instead of passing by chance.
        return lines.empty() ? PlainPoint{-1, -1, -1} : lines.back().from;
    }
};

TEST_F(FacesToDrawOn, AreThoseThatAreSeen)
{
    set(L"OSMODE", 0);
    // Back on layer 0 before anything is drawn, because the box's own layer is hidden later.
    type("-LAYER M top\n\nBOX 0,0,800 600,560,840\n-LAYER S 0\n\nZOOM W -100,-100 700,660\n");
    EXPECT_NEAR(drawnFrom(300, 200, 0).z, 0, 1e-9); // a plan of lines shows no faces
    type("VSCURRENT S\n");
    EXPECT_NEAR(drawnFrom(300, 200, 0).z, 840, 1e-9);
    for (const char* const hides : {"OFF", "F"}) {
        for (const char* const style : {"S", "2"}) {
            // The round before left the layer off or frozen, so it is switched on and thawed
            // before the view is set to the box again.
            type(std::string("-LAYER ON top\nT top\n\nVSCURRENT ") + style +
                 "\n-VIEW SWISO\nZOOM E\nZOOM 0.3x\n-LAYER " + hides + " top\n\n");
            EXPECT_NEAR(drawnFrom(300, 200, 0).z, 0, 1e-9) << hides << style;
        }
    }
}

// Others stand behind him, and the ground ends at the horizon.
TEST_F(FacesToDrawOn, StandBeforeTheViewerOfARoom)
{
    set(L"OSMODE", 0);
    // Two nested boxes leave walls 100 thick. The viewer stands at x = -1000 and looks towards
    // 2000, so the wall before him has its inner side at 4900.
    type("BOX -5000,-5000 5000,5000 3000\n(setq room (entlast))\nBOX -4900,-4900 4900,4900 3000\n"
         "(command \"_SUBTRACT\" room \"\" (entlast) \"\")\nVSCURRENT S\n"
         "DVIEW ALL \nPO 2000,0,1200 -1000,0,1200 D 3000 \n");
    // One place below his eyes at 1200 and one above, where no ground could be met.
    for (const double z : {500., 2000.})
        EXPECT_NEAR(drawnFrom(4900, 100, z).x, 4900, 1e-6) << z;
    type("OFFSETEDGE\n");
    click(at(4900, 100, 2000));
    // The wall begins at y = -4900, so an outline 100 further in has a corner at -4800.
    type("D\n100\n4900,0,1000\n\n");
    type("LIST L \n");
    EXPECT_TRUE(hasSaid("X=4900.0000  Y=-4800.0000")) << said();
}

TEST_F(FacesToDrawOn, HaveHoles)
{
    set(L"OSMODE", 0);
    type("BOX 0,0 600,400 10\nBOX 0,0,100 600,400,110\n(setq plate (entlast))\n"
         "BOX 150,100,90 450,300,120\n(command \"_SUBTRACT\" plate \"\" (entlast) \"\")\n"
         "-VIEW SWISO\nVSCURRENT E\nZOOM E\n");
    // Seen from the southwest, the sight line to this point passes the plate at about 250,150,
    // inside the hole, and so reaches the lower box. The next point lies on the plate beside the
    // hole.
    EXPECT_NEAR(drawnFrom(350, 250, 10).z, 10, 1e-9);
    EXPECT_NEAR(drawnFrom(50, 50, 110).z, 110, 1e-9);
}

// Typed widths and depths aren't exchanged, however its outline was drawn.
TEST_F(FacesToDrawOn, KeepTheUsersAxesWhereTheyCan)
{
    // The outlines start at different corners, have rounded ones or none at all; the x axis has to
    // stay the same.
    for (const char* const outline :
         {"PLINE 0,0 600,0 600,400 0,400 C\n", "PLINE 600,0 600,400 0,400 0,0 C\n",
          "FILLETRAD 50\nPLINE 0,0 600,0 600,400 0,400 C\nFILLET P L\n", "CIRCLE 300,200 150\n"}) {
        // The world system is set again first, or the axes of the round before would carry over.
        type(std::string("ERASE ALL\n\nUCS W\n") + outline +
             "EXTRUDE L\n\n40\n-VIEW SWISO\nZOOM E\nUCS F 300,200,40\n\n");
        type("(getvar \"UCSXDIR\")\n");
        EXPECT_TRUE(hasSaid("(1.0 0.0 0.0)")) << outline;
    }
}

TEST_F(FacesToDrawOn, AreLeftAgainWithinACommand)
{
    type("BOX 0,0 600,560 860\nPLINE 2000,0 2600,0 2600,560 2000,560 C\n-VIEW SWISO\nZOOM E\nZOOM 0.5x\n");
    const Pixel front = at(300, 0, 700), area = at(2300, 300, 0);
    type("PRESSPULL\n");
    // The pointer passes over the outline and then to the front, so the system has to change faces
    // before the click.
    move(area);
    move(front);
    click(front);
    type("200\n");
    move(area);
    click(area);
    type("300\n\n(sslength (ssget \"_X\" '((0 . \"3DSOLID\"))))\n");
    // The box that was pulled stays one solid, and the raised outline is the second.
    EXPECT_TRUE(hasSaid("\n2\n"));
}

// Whoever types the height first had moved the face that lay so far from the last point.
TEST_F(FacesToDrawOn, AreShownByPlacesNotByNumbers)
{
    type("BOX 0,0 100,120 300\n-VIEW SWISO\nZOOM E\n");
    for (const char* const command : {"PRESSPULL\n", "UCS F\n", "-HATCH\n", "FILLETEDGE\n"}) {
        // Sets the last point on another face than the one under the pointer, so a bare number
        // would have something to be measured from.
        type("ID 50,0,150\n"); // on the front
        type(command);
        move(at(0, 60, 150));
        // Clears what was said so far, so that the check hears just the answer to the number.
        said();
        type("-10\n");
        EXPECT_TRUE(hasSaid("Give a point")) << command;
        type("\x1b");
    }
}
