/*
 * Checks CHANGE, CHPROP and COLOR by typing them and looking at the drawing as text, the output of
 * LIST, the entity data or the prompt. CHANGE first takes one point for all selected objects; if
 * Enter is given instead, it asks about them one by one. Tests therefore depend on the order in
 * which objects were drawn and on the order of the answers. Highlighting and warnings are read
 * from the display and from a listener.
 */
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "input/warnings.h"
#include "support/CurveDrafting.h"

using ChangedObjects = CurveDrafting;

TEST_F(ChangedObjects, TakeTheirPlaceFromOnePoint)
{
    // One point serves all lines, whose nearer ends go there; ORTHOMODE keeps the line level, so
    // 6,2 becomes 6,1. A single circle is made to pass through it: from 4,4 to 4,7 is a radius of
    // 3. Two circles are asked about singly, where 2 is taken for the first and Enter keeps the
    // second. The block gets a new place and angle.
    const struct {
        const char* drawing;
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"LINE\n1,1\n5,1\n\nLINE\n1,3\n5,3\n\n", "CHANGE\nALL\n\n6,2\n", "line 1,1 6,2\nline 1,3 6,2\n"},
        {"ORTHOMODE\n1\nLINE\n1,1\n5,1\n\n", "CHANGE\nALL\n\n6,2\nORTHOMODE\n0\n", "line 1,1 6,1\n"},
        {"CIRCLE\n4,4\n1\n", "CHANGE\nALL\n\n4,7\n", "circle 4,4 r3\n"},
        {"CIRCLE\n4,4\n1\nCIRCLE\n8,4\n1\n", "CHANGE\nALL\n\n4,7\n2\n\n", "circle 4,4 r2\ncircle 8,4 r1\n"},
        {"CIRCLE\n0,0\n1\n-BLOCK\nB\n0,0\nALL\n\n-INSERT\nB\n1,1\n\n\n\n",
         "CHANGE\nALL\n\n\n4,4\n90\nEXPLODE\nALL\n\n", "circle 4,4 r1\n"},
    };
    for (const auto& [drawing, typed, expected] : cases) {
        newDrawing();
        type(drawing);
        type(typed);
        EXPECT_EQ(drawn(), expected) << drawing << typed;
        EXPECT_EQ(prompt(), "Command: ") << drawing << typed;
        cancel();
    }
}

TEST_F(ChangedObjects, StandOutAloneWhileTheyAreAskedAbout)
{
    // Gives one digit for each object in the order of drawing, 1 if it is highlighted.
    const auto litOnes = [this] {
        std::string text;
        for (ZrDbStub* each = zrdbSpaceOf(database()->modelSpaceId())->first(); each;
             each = ZrDbSpace::next(each))
            text += ZrDisplay::curDisplay()->SegmentIsHighlighted(segmentOf(each)) ? '1' : '0';
        return text;
    };
    type("CIRCLE 2,2 1\nCIRCLE 6,2 1\nTEXT 1,5 1 0 Hall\n\nCHANGE ALL \n\n");
    EXPECT_EQ(litOnes(), "100");
    type("2\n");
    EXPECT_EQ(litOnes(), "010");
    // Enter keeps the second circle's radius, and 4,5 is the new place of the text.
    type("\n4,5\n"); // its style comes next
    EXPECT_EQ(litOnes(), "001");
    cancel();
    EXPECT_EQ(litOnes(), "000");
}

TEST_F(ChangedObjects, TakeColoursAsProgramsNameThem)
{
    type("COLOR 3\nCOLOR _ByLayer\n");
    EXPECT_EQ(variable<std::string>(L"CECOLOR"), "BYLAYER");
}

TEST_F(ChangedObjects, WarnOfPickedOnesThatAreLocked)
{
    // Signs on and off with its own lifetime, so it is also removed when the ASSERT below leaves
    // the test early.
    struct Listener final : ZrUtWarningReactor {
        Listener() { addReactor(this); }
        ~Listener() { removeReactor(this); }
        void warning(const wchar_t*, const ZrString& message) override { heard.push_back(message); }
        std::vector<ZrString> heard;
    } listener;
    // The second line lies on the locked layer X, the first does not.
    type("LINE\n1,1\n5,1\n\n-LAYER\nM\nX\nLO\nX\n\nLINE\n1,3\n5,3\n\n");
    type("CHPROP\nALL\n\n\n"); // whoever answers the command reads what it says
    EXPECT_TRUE(listener.heard.empty());
    // Here the lines are clicked before the command starts, and the listener must hear one warning
    // for both.
    for (const char* const command : {"CHPROP\n\n", "CHANGE\nP\n\n"}) {
        clickAt(3, 1);
        clickAt(3, 3);
        type(command);
        ASSERT_EQ(listener.heard.size(), 1u) << command;
        EXPECT_EQ(listener.heard[0], L"One object is on a locked layer.\n2 found\n") << command;
        listener.heard.clear();
        cancel();
    }
}

TEST_F(ChangedObjects, AreAskedForTheirTexts)
{
    type("TEXT\n1,1\n0.5\n0\nold\n\n");
    // The answers are: no common point, the new place, Enter for the same style, then height,
    // angle and text.
    type("CHANGE\nALL\n\n\n3,3\n\n1\n90\nnew text\n");
    type("LIST\nALL\n\n");
    const std::string list = said();
    for (const char* const part : {"Text: new text", "X=3.0000  Y=3.0000", "Height: 1.0000", "Rotation: 90"})
        EXPECT_NE(list.find(part), std::string::npos) << part;

    type("CHANGE\nALL\n\nP\nC\n");
    EXPECT_NE(prompt().find("<ByLayer>"), std::string::npos) << prompt();
    // One text is red now and the other still ByLayer, so no single colour can be offered.
    type("red\n\nTEXT\n1,5\n0.5\n0\nother\n\nCHANGE\nALL\n\nP\nC\n");
    EXPECT_NE(prompt().find("<varies>"), std::string::npos) << prompt();
    cancel();
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("Color: 1\n"));
    type("-LAYOUT\nN\nPlan\n-LAYOUT\nS\nPlan\nLINE\n1,1\n2,2\n\nLIST\nL\n\n");
    EXPECT_TRUE(hasSaid("Layout: Plan\n"));
}

TEST_F(ChangedObjects, TextsBetweenTwoEndsFollowTheNearerOne)
{
    newDrawing();
    // 8,1 is nearer to the end at 4,1, so the text now reaches from 0,1 to 8,1. The unknown style
    // is refused and asked for again, where Enter keeps the old one.
    type("TEXT\nJ\nF\n0,1\n4,1\n1\nfitted\n\nCHANGE\nL\n\n8,1\nnobody\n\n\n\n");
    EXPECT_TRUE(hasSaid("no text style nobody"));
    EXPECT_EQ(prompt(), "Command: ");
    const auto text = [this] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        return ZrDbText::cast(walk.impEntity());
    };
    const double width = text()->widthFactor();
    EXPECT_EQ(text()->alignmentPoint(), ZrGePoint3d(8, 1, 0));
    EXPECT_EQ(text()->height(), 1);
    // 4,1 is 4 away from both ends. The first one moves, which halves the length from 8 to 4 while
    // the height doubles from 1 to 2, so the width factor falls to a quarter.
    type("CHANGE\nL\n\n4,1\n\n2\n\n"); // as near to both ends: the first one
    EXPECT_EQ(text()->position(), ZrGePoint3d(4, 1, 0));
    EXPECT_NEAR(text()->widthFactor(), width / 4, 1e-9);
}

TEST_F(ChangedObjects, KeepWhatIsAnsweredWithEnter)
{
    type("-LAYER\nM\na\n\nLINE 0,0 5,5 \n-LAYER\nS\n0\n\n");
    type("CHPROP L \nLT\nDASHED\nTR 50 LW 0.5 E 2 T 1 \n");
    // Drops what was said before, so that two lists can be compared whole.
    const auto list = [&] {
        said();
        type("LIST L \n");
        return said();
    };
    const std::string before = list();
    for (const char* const part : {"Layer: a", "Linetype: DASHED", "Thickness: 1", "Z=2.0000"})
        EXPECT_NE(before.find(part), std::string::npos) << part;
    // Each option is opened and answered with Enter, which must keep the value that was set above.
    type("CHPROP\nL\n\nLA\n\nLT\n\nS\n\nLW\n\nT\n\nTR\n\nE\n\n");
    EXPECT_NE(prompt().find("Change ["), std::string::npos);
    type("\n");
    EXPECT_EQ(list(), before);
}

TEST_F(Drafting, OnlyWhatLiesFlatHasAnElevation)
{
    newDrawing();
    // A box has height and so no single elevation.
    type("BOX\n1,1\n3,3\n2\nCHPROP\nL\n\nE\n5\n\n");
    EXPECT_TRUE(hasSaid("doesn't lie flat"));
    // Group 10 holds the centre; without its code the third number is z.
    type("CIRCLE\n5,5\n1\nCHPROP\nL\n\nE\n5\n\n(caddr (cdr (assoc 10 (entget (entlast)))))\n");
    EXPECT_TRUE(hasSaid("5.0"));
}
