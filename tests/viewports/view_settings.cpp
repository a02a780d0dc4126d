// Named views are changed without being made anew.
#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "runtime/utf8.h"
#include "viewports/ZrApViewStateImp.h"
#include "viewports/ZrViewport.h"

// The view A spans 6 units, from 2,2 to 8,8, and editing it shows 12, twice its height. Two
// windows are then given, and the later one counts: 20,3 to 24,5 has its middle at 22,4, while the
// first would give 12,4.
TEST_F(Drafting, ChangesWhatANamedViewShows)
{
    type("-VIEW W\nA\n2,2 8,8\nZOOM C 50,50 9\n-VIEW E O\nA\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 12, 1e-6) << "with its surroundings";
    type("10,3 14,5\n20,3 24,5\n\n\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    type("ZOOM C 50,50 9\n-VIEW R\nA\n");
    EXPECT_TRUE(GetCurVP()->settings().view.centre.isEqualTo({22, 4}));

    // This window would move the middle to 32,4. Cancelling has to drop it, so restoring A below
    // still finds 22,4.
    type("-VIEW E O\nA\n30,3 34,5\n");
    cancel(); // nothing has changed
    type("-VIEW SE V\nA\nShaded\n\n\n-VIEW R\nA\n");
    EXPECT_TRUE(GetCurVP()->settings().view.centre.isEqualTo({22, 4}));
    EXPECT_TRUE(VsUtil::showsBodies(GetCurVP()));
}

TEST_F(Drafting, TellsAListOfViewsWhichOneIsSeen)
{
    // The list is the host from its construction to its destruction, so the pointer that is handed
    // over doesn't outlive it.
    struct List : IZrApViewStateHost {
        List() { ZrApViewStateImp::current()->setHost(this); }
        ~List() override { ZrApViewStateImp::current()->setHost(nullptr); }
        void select(const wchar_t* name) override { heard += zr::toUtf8(name) + " "; }
        void select(int preset) override { heard += std::to_string(preset) + " "; }
        void clear() override { heard += "none "; }
        std::string heard;
    } list;
    type("-VIEW FRONT\n-VIEW S\nA\nZOOM 2X\n-VIEW R\nA\n-VIEW SEISO\n");
    // Saving A and zooming lead to one "none" between them, and restoring A names it again.
    EXPECT_EQ(list.heard, "2 none A 7 ");
}

TEST_F(Drafting, ListsTheCategoriesOfViewsAlsoOfTheOneThatChanges)
{
    type("-VIEW S A\n-VIEW S B\n-VIEW CA A\nFloor\n\n-VIEW CA B\nRoof\n\n");
    // The result is dropped so that the texts compared below start with the next command.
    said();
    type("-VIEW CA A\n?\n\n");
    const std::string all = said();
    EXPECT_NE(all.find("Floor\nRoof\n"), std::string::npos) << all;
    // Floor belongs to A, so a list asked for B alone must leave it out, although the command is
    // changing A.
    type("?\nB\n");
    const std::string ofB = said();
    EXPECT_EQ(ofB.find("Floor\n"), std::string::npos) << ofB;
    type("Cellar\n\n");
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Drafting, TellsTheStyleOfAViewAndTakesItOff)
{
    // A star stands for no category, so a name that contains one is refused and the same question
    // comes again.
    type("-VIEW S A\n-VIEW CA A\na*b\n");
    EXPECT_EQ(prompt(), "Category of the view, * for none, or ? <>: ") << "no name";
    type("Floor\n-VIEW SE V\nA\nShaded\nV\nA\n");
    EXPECT_EQ(prompt(), "Visual style of the view, * for none, or ? <Shaded>: ");
    said();
    type("?\nSh*\n");
    const std::string listed = said();
    EXPECT_NE(listed.find("\n Shaded"), std::string::npos) << listed;
    EXPECT_EQ(listed.find("\n Realistic"), std::string::npos) << listed;
    // The star takes the style off A, so restoring A leaves the style set by VSCURRENT in place.
    type("*\n\n\nVSCURRENT Hidden\n-VIEW R\nA\n");
    EXPECT_TRUE(VsUtil::showsBodies(GetCurVP())) << "it shows in the style that is there";
}
