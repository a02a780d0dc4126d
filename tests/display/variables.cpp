// The screen shows what the drawing holds: whoever changes a variable, REGENALL finds nothing to change.
#include "support/Drafting.h"

#include <filesystem>

class ShownVariables : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // Each variable under test needs something that shows it: a dashed line for LTSCALE, a
        // thick one for LWDISPLAY, a transparent one for TRANSPARENCYDISPLAY, a point for PDMODE
        // and PDSIZE, a donut for FILLMODE, a text for QTEXTMODE, a sphere for ISOLINES and
        // DISPSILH, attributes for ATTMODE and a clipped block for XCLIPFRAME. Without its object,
        // a variable would leave the picture unchanged and the test would fail.
        type("-LINETYPE L DASHED\n\n\nLINE 0,0 3,0 \nCHPROP L  LT DASHED \nLINE 0,0.3 3,0.3 \nCHPROP L  LW 1 "
             "\n"
             "LINE 4,0 7,0 \nCHPROP L  TR 80 \nPOINT 0.5,1\nDONUT 0.2 0.6 1.5,1 \nTEXT 2.5,0.8 0.4 "
             "0\nwords\n\n"
             "SPHERE 5,2 0.8\n"
             "ATTDEF\n\nTAG\n\nvalue\n0,4\n0.4\n0\nATTDEF I\n\nHIDDEN\n\nsecret\n0,5\n0.4\n0\n"
             "-BLOCK SIGN\n0,4\nW -0.5,3.5 4,6 \n-INSERT SIGN\n0,4 1 1 0\nvalue\nsecret\n"
             "CIRCLE 7,5 1\n-BLOCK DISK\n7,5\nL \n-INSERT DISK\n7,5 1 1 0\nXCLIP L \nN\nR 6.5,4 "
             "8,6\nREGENALL\n");
        std::ignore = said();
    }

    // Takes the picture before and after everything is rebuilt; a difference means the change had
    // left something outdated. The text only names the case when that happens.
    void expectToStay(const std::string& way)
    {
        const Imvel::Image shown = picture();
        type("REGENALL\n");
        EXPECT_EQ(shown, picture()) << way;
    }
};

TEST_F(ShownVariables, AreFollowedWhoeverChangesThem)
{
    const std::pair<std::string, std::string> ofDrawing[] = {
        {"ATTMODE", "2"}, {"DISPSILH", "1"}, {"ISOLINES", "9"},  {"LTSCALE", "0.3"},  {"LWDISPLAY", "1"},
        {"PDMODE", "35"}, {"PDSIZE", "0.3"}, {"QTEXTMODE", "1"}, {"XCLIPFRAME", "0"}, {"FILLMODE", "0"}};
    for (const auto& [name, value] : ofDrawing) {
        const Imvel::Image before = picture();
        // The mark lets UNDO B take back just this round. The variable is set three ways: typed,
        // by redo and by a program.
        type("UNDO M\nSETVAR " + name + " " + value + "\n");
        const Imvel::Image changed = picture();
        EXPECT_NE(changed, before) << name;
        expectToStay(name + ", typed");
        type("UNDO B\n");
        EXPECT_EQ(picture(), before) << name << ", taken back";
        type("MREDO A\n");
        EXPECT_EQ(picture(), changed) << name << ", redone";
        // The value stays set after the round, so the next variable is tried on top of it, and the
        // picture saved below shows all ten together.
        type("UNDO B\n(setvar \"" + name + "\" " + value + ")\n");
        EXPECT_EQ(picture(), changed) << name << ", set by a program";
    }
    const Imvel::Image saved = picture();
    const auto file = std::filesystem::temp_directory_path() / "variables.dwg";
    type("SAVEAS\n\n" + file.string() + "\n");
    newDrawing();
    type("OPEN\n" + file.string() + "\n");
    // The drawing is already open, so its picture can no longer depend on the file.
    std::filesystem::remove(file);
    EXPECT_EQ(picture(), saved);
    expectToStay("opened");
}

TEST_F(ShownVariables, OfTheUserShowInAllDrawings)
{
    type("LWDISPLAY 1\n-LAYER LOck 0\n\n"); // paler
    const int first = documentCount();
    newDrawing();
    activate(first);
    // The third value is the usual one. The second is set while another drawing is in front, so
    // the first drawing must catch up when it is activated; the usual one is then set with the
    // first in front.
    for (const auto& [name, value, usual] :
         {std::tuple<std::string, std::string, std::string>{"LWDEFAULT", "100", "25"},
          {"TRANSPARENCYDISPLAY", "0", "1"},
          {"LAYLOCKFADECTL", "0", "50"},
          {"VPCONTROL", "0", "1"},
          {"COLORTHEME", "1", "0"}}) {
        const Imvel::Image before = picture();
        activate(first + 1);
        type("SETVAR " + name + " " + value + "\n");
        activate(first);
        EXPECT_NE(picture(), before) << name;
        expectToStay(name + ", set in another drawing");
        type("SETVAR " + name + " " + usual + "\n");
        EXPECT_EQ(picture(), before) << name;
    }
}

// A sheet shows them at its own scale, and the model afterwards as before.
TEST_F(ShownVariables, LineweightsStayAsTheyWereAfterALookAtASheet)
{
    // Lineweights are in hundredths of a millimetre, so this line is 2.11 mm thick, enough to make
    // a wrong scale visible.
    type("LWDISPLAY 1\nCELWEIGHT 211\nLINE 1,1 9,7 \nCELWEIGHT -1\n");
    const Imvel::Image before = picture();
    type("-LAYOUT S Layout1\nMODEL\n");
    EXPECT_EQ(picture(), before);
}

TEST_F(ShownVariables, BackgroundsAreSeenAtOnce)
{
    // A spot beside the drawn objects; the mask drops the highest byte.
    const auto background = [this] { return picture().row(700)[1100] & 0xFFFFFF; };
    const auto dark = background();
    type("COLORTHEME 1\n");
    EXPECT_EQ(background(), 0xFFFFFF);
    // Red is the lowest byte, so 255 makes the ground pure red. It belongs to theme 1 only: going
    // back to theme 0 brings the dark ground again.
    type("(setenv \"Background\" \"255\")\n");
    EXPECT_EQ(background(), 0x0000FF);
    type("COLORTHEME 0\n");
    EXPECT_EQ(background(), dark);
    type("-VPOINT 1,-1,1\nVSCURRENT Conceptual\nCOLORTHEME 1\n");
    expectToStay("edges of shaded solids");
    type("COLORTHEME 0\n");
}

TEST_F(ShownVariables, LockedLayersArePaleOnTheGroundOfAViewportThatFillsTheWindow)
{
    // The wide polyline lies on a locked layer, whose paleness depends on the ground it is mixed
    // with.
    type("ERASE ALL \n-LAYER M Hall\nLO Hall\n\nPLINE 2,2 W 1 1 8,2 \n-LAYOUT S Layout1\n");
    for (const char* const change : {"VPMAX\n", "VPMIN\n"}) {
        type(change);
        expectToStay(change);
    }
}

TEST_F(ShownVariables, ThemesLeaveTheCrosshairWhereItIs)
{
    for (const char* const theme : {"1", "0"}) {
        move({600, 300});
        type(std::string("COLORTHEME ") + theme + "\n");
        const Imvel::Image seen = picture();
        // Leaving and coming back draws the crosshair afresh at the same place. If the theme had
        // misplaced it or left traces, the pictures would differ.
        move({610, 310});
        move({600, 300});
        EXPECT_EQ(picture(), seen) << theme;
    }
}
