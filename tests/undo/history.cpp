/*
 * Checks undo and redo from the outside: commands are typed as a user would type them, then the
 * drawing, the view, system variables and the replies are compared with what is expected. The
 * fixture registers two small commands, one drawing a line at the next whole x, the other halving
 * the height of the view. Because the counter behind the lines goes back and forth with the
 * history, the list of x positions tells which steps are in force. Most sequences rely on that:
 * after a step back, the next line takes the freed number again.
 */
#include "modules/commands/undo_steps.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "registry/command_registry.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_records.h"
#include "viewports/ZrViewport.h"

namespace
{

// Shared by the whole program and not kept per drawing, so a line drawn in a second drawing
// carries on from the number reached in the first.
double remembered = 0; // what a command keeps for the next one
const UndoMemory rememberedMemory(remembered);

// Draws a line one further to the right each time.
void drawsLine()
{
    // Has to come before the increment: the value handed over is the one a step back returns to.
    // After three DRAWs and one U it is 2 again, so the next line stands at 3, not at 4.
    umode(remembered);
    ++remembered;
    zrdbPostToDb(new ZrDbLine({remembered, 0, 0}, {remembered, 1, 0}));
}

void zooms()
{
    ZrViewport* viewport = GetCurVP();
    // The view is kept before it is halved, for the same reason as the counter above. Repeated
    // runs multiply: three of them leave an eighth of the height.
    keepViewForUndo(&viewport->settings().view);
    viewport->settings().view.height /= 2;
}

class History : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // The counter outlives a single test. Without this the expected positions would depend on
        // which tests had run before.
        remembered = 0;
        commandRegistry()->addCommand(L"TEST", L"DRAW", L"DRAW", 0, drawsLine);
        commandRegistry()->addCommand(L"TEST", L"3DZOOM2", L"3DZOOM2", 0, zooms);
    }

    // Where the lines stand.
    std::vector<int> lines() const
    {
        // Gives the x of each line's start in the order in which model space is walked; other
        // entities are passed over. The cast to int loses nothing for lines of DRAW, which stand
        // at whole numbers. Without a database, or if the walk can't begin, the list is empty.
        std::vector<int> found;
        ZrDbQuickSpaceIterator walk;
        if (!database() || !walk.setSpace(database()->modelSpaceId()))
            return found;
        // The entity is read before the first step, since the walk already stands on one once the
        // space is set.
        do {
            if (const auto* line = ZrDbLine::cast(walk.impEntity()))
                found.push_back(static_cast<int>(line->startPoint().x));
        } while (walk.nextStub());
        return found;
    }
};

using Lines = std::vector<int>;

} // namespace

TEST_F(History, GoesBackAndForth)
{
    type("DRAW\nDRAW\nDRAW\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("U\n");
    EXPECT_EQ(lines(), (Lines{1, 2}));
    EXPECT_EQ(remembered, 2);
    // One UNDO of two steps is one step back for REDO, which brings both lines again.
    type("UNDO\n2\n");
    EXPECT_EQ(lines(), Lines{});
    type("REDO\n");
    EXPECT_EQ(lines(), (Lines{1, 2}));
    EXPECT_EQ(remembered, 2);
    type("U\nDRAW\nREDO\n"); // something new: nothing to bring back
    EXPECT_EQ(lines(), (Lines{1, 2}));
    EXPECT_TRUE(hasSaid("nothing to redo"));
}

TEST_F(History, GoesForthPastExpressionsThatOnlyCalculate)
{
    // Three steps back, then forward one at a time, with an expression between them that leaves
    // the drawing alone. The steps still to come must survive each of these.
    type("LINE 0,0 1,1 \nLINE 0,0 2,2 \nLINE 0,0 3,3 \nU\nU\nU\n");
    type("MREDO 1\n(+ 1 2)\nMREDO 1\n(+ 1 2)\nMREDO 1\n");
    EXPECT_FALSE(hasSaid("nothing to redo"));
    // The entmake adds a point, which is a change of the drawing, so the second MREDO finds
    // nothing although one line was still to come.
    type("U\nU\nMREDO 1\n(entmake '((0 . \"POINT\") (10 1 1 0)))\nMREDO 1\n");
    EXPECT_TRUE(hasSaid("nothing to redo"));
}

TEST_F(History, TellsThatACancelledCommandHadChangedNothing)
{
    // ERASE has its selection but is cancelled before it erases. It still counts as a step, so the
    // first U takes only that and both lines stay.
    type("DRAW\nDRAW\nERASE\nALL\n");
    cancel();
    // Reads off what has been said up to here, so that the check below is about the answer to U.
    said();
    type("U\n");
    EXPECT_TRUE(hasSaid("changed nothing in the drawing: U again takes back the one before"));
    EXPECT_EQ(lines(), (Lines{1, 2}));
    type("U\n");
    EXPECT_FALSE(hasSaid("changed nothing"));
    EXPECT_EQ(lines(), (Lines{1}));
}

TEST_F(History, GoesForthAfterALookAtWhatWasThere)
{
    type("DRAW\nDRAW\nDRAW\nDRAW\nU\nU\nU\n");
    type("DIST\n0,0\n1,1\nREDO\n");
    EXPECT_EQ(lines(), (Lines{1, 2}));
    type("ERASE\nALL\n");
    cancel();
    type("MREDO\n1\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("U\n");
    const double height = GetCurVP()->settings().view.height;
    wheel({300, 200}, 1);
    wait(2000);
    EXPECT_LT(GetCurVP()->settings().view.height, height);
    type("REDO\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    for (const char* const look :
         {"ZOOM 2x\n", "PAN 0,0 1,1\n", "-VIEW SWISO\n", "-VIEW TOP\n", "PLAN \n", "ORTHO ON\n"}) {
        type(std::string("U\n") + look + "REDO\n");
        EXPECT_EQ(lines(), (Lines{1, 2, 3})) << look;
    }
    type("U\n");
    type("\x0F"); // F8
    type("REDO\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("U\nDRAW\nU\n"); // and all is recorded again
    EXPECT_EQ(lines(), (Lines{1, 2}));
}

// The label of the symbol lies in the hatch, which follows it where a command changes its scale.
TEST_F(History, GoesForthAfterAStepBackFromAnotherAnnotationScale)
{
    // The block goes in at 2,6, within the outline from 0,2 to 8,8, which is what puts its label
    // inside the hatch picked at 7,7.
    type("ATTDEF A\n\nNUM\n\n7\n2,6 0.4 0\n-BLOCK SEAT\n2,6\nALL \n-INSERT SEAT\n2,6 1 1 0\n7\n"
         "PLINE 0,2 8,2 8,8 0,8 C\n-HATCH P S\n7,7 \n");
    for (const char* const change : {"CANNOSCALE 1:8\n", "ANNOALLVISIBLE 0\n"}) {
        // The first U takes the line, the second the changed setting. Both must come back singly,
        // even if the hatch was recomputed on the way.
        type(change + std::string("LINE 0,0 1,1 \nU\nU\nMREDO 1\nMREDO 1\n"));
        const std::string told = said();
        EXPECT_EQ(told.find("There is nothing to redo"), told.npos) << told;
    }
    type("ANNOALLVISIBLE 1\nCANNOSCALE 1:1\n");
}

TEST_F(History, GoesForthAfterProgramsThatOnlyLook)
{
    const std::string zoom = R"((command "_ZOOM" "2x"))", set = R"((setvar "LUPREC" 3))";
    type("DRAW\n");
    // Besides plain zooms these cover a setting changed between them, a program that ends itself
    // with exit, and one that wraps its looks in an undo group.
    for (const std::string& look :
         {zoom, zoom + set + zoom + set, zoom + "(exit)",
          R"((command "_UNDO" "_BE"))" + set + zoom + R"((command "_UNDO" "_E"))"}) {
        type("U\n(progn " + look + ")\nREDO\n");
        EXPECT_EQ(lines(), Lines{1}) << look;
    }
    said();
    // A real change between two zooms must still drop what could be redone; the looks around it
    // may not hide it.
    type("U\n(progn " + zoom + "(entmake '((0 . \"POINT\") (10 1 1 0)))" + zoom + ")\nREDO\n");
    EXPECT_TRUE(hasSaid("nothing to redo"));
}

// Whoever wants the drawing as it was an hour ago, too.
TEST_F(History, GoesForthAfterASaveUnderAnotherName)
{
    const TemporaryFolder folder;
    // The file is written while the line is taken back. REDO then makes the drawing differ from
    // it, so DBMOD can't stay 0.
    for (const char* const name : {"before.dwg", "earlier.dwg"}) {
        type("DRAW\nU\nSAVEAS\n\n" + (folder / name).string() + "\nREDO\n");
        EXPECT_EQ(lines(), Lines{1}) << name;
        EXPECT_NE(variable<int>(L"DBMOD"), 0) << "that file hasn't got it";
        type("U\n");
    }
    type("DRAW\nDRAW\nU\nQSAVE\nREDO\n");
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    type("U\nUCS Z 90\nLUPREC 2\nREDO\n");
    EXPECT_EQ(lines().size(), 2U);
    type("SAVETIME 1\nDRAW\nU\n");
    // 70 seconds, to outlast the one minute that SAVETIME has just been set to.
    wait(70'000); // saved by itself
    type("REDO\n");
    EXPECT_EQ(lines().size(), 3U);
    type("U\nSAVETIME 10\n");
    said();
    // Turning the coordinate system above kept the redo, but saving one under a name adds
    // something to the drawing, and that ends it.
    type("U\nUCS S Side\nREDO\n");
    EXPECT_TRUE(hasSaid("nothing to redo"));
}

TEST_F(History, GoesForthAfterALookAtSheets)
{
    type("DRAW\nU\n-LAYOUT _Set Layout1\nMODEL\nREDO\n"); // for the first time it gets its viewport
    EXPECT_EQ(lines(), Lines{1});
    type("U\n");
    for (const char* const look :
         {"-LAYOUT _Set Layout1\nMODEL\n", "-LAYOUT _Set Layout1\nMSPACE\nPSPACE\nMODEL\n"}) {
        type(std::string("DRAW\nU\n") + look);
        EXPECT_EQ(lines(), Lines{}) << look;
        type("REDO\n");
        EXPECT_EQ(lines(), Lines{1}) << look;
        type("U\n");
    }
    EXPECT_FALSE(hasSaid("nothing to redo"));
    // 99 is more than there are steps, so everything goes, the sheet's viewport too. The visit
    // then makes a new one. Had MREDO put the old one beside it, the count would exceed 2.
    type("UNDO 99\n-LAYOUT _Set Layout1\nMODEL\nMREDO All\n"); // which has got its viewport again by now
    EXPECT_EQ(viewportsOfLayout().length(), 2);
    // A new sheet, unlike a visit to one, changes the drawing, so nothing is left to redo.
    type("-LAYOUT _New Other\nREDO\n");
    EXPECT_TRUE(hasSaid("nothing to redo"));
}

// The model and each sheet have a viewport number 2, and a coordinate system.
TEST_F(History, LeavesViewportsAndSystemsOfOtherSheetsAlone)
{
    type("-LAYOUT _New Other\n");
    // Gathers what the looks below can alter in the current viewport and its coordinate system, as
    // one tuple that compares in a single step.
    const auto looks = [] {
        const ViewportSettings& settings = GetCurVP()->settings();
        return std::tuple(settings.view.height, settings.view.direction.x, settings.view.visualStyle,
                          settings.history.count, settings.snapUnit.x, msps.origin().x,
                          activeHeader()->ucsorg().x);
    };
    const std::string model = "MODEL\n", inOther = "-LAYOUT _Set Other\nMSPACE\n";
    for (const std::string& there : {model, inOther})
        for (const char* const look :
             {"ZOOM 2x\n", "VPOINT 1,1,1\n", "VSCURRENT Hidden\n", "UCS 3,3 \n", "SNAP 0.25\n"}) {
            type("-LAYOUT _Set Layout1\nMSPACE\n");
            const auto before = looks();
            // The look is made and undone elsewhere, but redone while Layout1 is current. If redo
            // went by viewport number alone, it would land here and change what was noted before.
            type(there + look + "U\n-LAYOUT _Set Layout1\nREDO\n");
            EXPECT_FALSE(hasSaid("nothing to redo")) << there << look;
            EXPECT_EQ(looks(), before) << there << look;
        }
}

TEST_F(History, TakesBackHowTheDrawingWasShownSinceTheLastStepBack)
{
    const auto looks = [this] {
        const pview& view = GetCurVP()->settings().view;
        return std::tuple(view.height, view.direction.x, variable<int>(L"SNAPMODE"),
                          variable<int>(L"VSFACESTYLE"));
    };
    for (const char* const look :
         {"ZOOM 2x\n", "VPOINT 1,1,1\n", "-VIEW SWISO\n", "SNAP 0.25\n", "VSCURRENT Conceptual\n"}) {
        // Leaves one line to redo, so the look that follows is made while steps forward are
        // waiting.
        type("DRAW\nDRAW\nU\n");
        const Lines before = lines();
        const auto seen = looks();
        type(look);
        // Makes sure that the look did something; otherwise the check after U would pass without
        // proving anything.
        EXPECT_NE(looks(), seen) << look;
        type("U\n");
        EXPECT_EQ(looks(), seen) << look;
        EXPECT_EQ(lines(), before) << look;
        // The two steps are the look and the line taken back before it. The three U after that
        // remove line, look and first line, so the next round starts level.
        type("MREDO 2\n");
        EXPECT_EQ(lines().size(), before.size() + 1) << look;
        type("U\nU\nU\n");
    }
}

TEST_F(History, SwitchesDraftingAidsBackAsTheirKeysHaveSwitchedThem)
{
    // Values are compared with the one before the key and not with 0 or 1, because SNAPISOPAIR has
    // more than two states.
    const std::pair<const char*, const wchar_t*> keys[] = {
        {"\x0F", L"ORTHOMODE"}, {"\x02", L"SNAPMODE"}, {"\x07", L"GRIDMODE"}, {"\x05", L"SNAPISOPAIR"}};
    for (const auto& [key, name] : keys) {
        type("DRAW\n");
        const Lines before = lines();
        const int value = variable<int>(name);
        type(key);
        EXPECT_NE(variable<int>(name), value);
        type("U\n");
        EXPECT_EQ(variable<int>(name), value) << zr::toUtf8(name);
        EXPECT_EQ(lines(), before) << "it is a step of its own";
        type("REDO\n");
        EXPECT_NE(variable<int>(name), value);
    }
}

TEST_F(History, GoesForwardByKeyAsFarAsItWentBack)
{
    type("DRAW\nDRAW\nU\nU\n");
    EXPECT_EQ(lines(), Lines{});
    type(zr::toUtf8(ZrDocUndoController::redoInput()));
    EXPECT_EQ(lines(), Lines{1});
    type(zr::toUtf8(ZrDocUndoController::redoInput()));
    EXPECT_EQ(lines(), (Lines{1, 2}));
}

TEST_F(History, TakesGroupsAndMarksAsAWhole)
{
    type("DRAW\nUNDO\nBEGIN\nDRAW\nDRAW\nUNDO\nEND\nDRAW\n");
    type("U\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("U\n");
    EXPECT_EQ(lines(), Lines{1});
    // BACK returns to the mark however many steps lie between, here two.
    type("UNDO\nMARK\nDRAW\nDRAW\nUNDO\nBACK\n");
    EXPECT_EQ(lines(), Lines{1});
}

TEST_F(History, BelongsToItsDrawing)
{
    // Drawings are numbered from 1 here, so the count is also the number of the newest, and the
    // one opened next is number + 1.
    const int number = documentCount();
    type("DRAW\n");
    newDrawing();
    type("U\n"); // not how the drawing came to be
    EXPECT_TRUE(hasSaid("There is nothing to undo"));
    type("DRAW\n");
    activate(number);
    type("U\n");
    EXPECT_EQ(lines(), Lines{});
    activate(number + 1);
    // It stands at 2 since the first drawing had already used 1; the step back over there must not
    // touch it.
    EXPECT_EQ(lines(), Lines{2});
}

TEST_F(History, CountsARunOfZoomsAsOneStep)
{
    ASSERT_NE(GetCurVP(), nullptr);
    const double height = GetCurVP()->settings().view.height;
    // The three zooms join into one step, named Zoom rather than after the typed command. One U
    // therefore restores the full height and leaves the line.
    type("DRAW\n3DZOOM2\n3DZOOM2\n3DZOOM2\n");
    EXPECT_EQ(curDocUndoController()->getTopUndoItemName(), ZrString(L"Zoom"));
    EXPECT_DOUBLE_EQ(GetCurVP()->settings().view.height, height / 8);
    type("U\n");
    EXPECT_DOUBLE_EQ(GetCurVP()->settings().view.height, height);
    EXPECT_EQ(lines(), Lines{1});
    EXPECT_EQ(curDocUndoController()->getTopUndoItemName(), ZrString(L"Draw"));
}

TEST_F(History, RunsTakeNoOtherStepWithThem)
{
    const double height = GetCurVP()->settings().view.height;
    type("DRAW\n3DZOOM2\n3DZOOM2\nDRAW\nU\nU\nREDO\n"); // the second U took both zooms
    EXPECT_DOUBLE_EQ(GetCurVP()->settings().view.height, height / 4);
    EXPECT_EQ(lines(), Lines{1});
    type("REDO\nMREDO 1\n");
    EXPECT_EQ(lines(), (Lines{1, 2}));
    type("U\nU\nMREDO 1\nREDO\n"); // nothing is left of the last U
    EXPECT_EQ(lines(), Lines{1});
    // The program takes back its own DRAW. It must not reach past it to the zooms, which would
    // double the height twice.
    type("(progn (command \"_DRAW\") (command \"_U\"))\n"); // a step without a name yet
    EXPECT_DOUBLE_EQ(GetCurVP()->settings().view.height, height / 4);
    EXPECT_EQ(lines(), Lines{1});
}

TEST_F(History, NamesWhatItTakesBackAsUsersDo)
{
    // U has to name the wheel's zoom both when it has come to rest and when it follows at once.
    for (const int pause : {2000, 0}) {
        type("DRAW\n"); // nothing is left to redo: looking around is a step
        wheel({300, 200}, 1);
        wait(pause);
        said();
        type("U\n");
        EXPECT_TRUE(hasSaid("ZOOM")) << pause;
    }
    type("_.ID 1,1\n");
    said();
    type("\n");
    EXPECT_TRUE(hasSaid("\nID\n")) << "Enter repeats it";
    // The repeated ID is still waiting for its point.
    cancel();
}

// Nobody is asked to save what is as it was saved.
TEST_F(History, KnowsWhenTheDrawingIsAsItWasSaved)
{
    const auto isChanged = [this] { return variable<int>(L"DBMOD") != 0; };
    newDrawing();
    type("DRAW\nDRAW\nU\n");
    EXPECT_TRUE(isChanged());
    // The last line is gone and the new drawing is as it began, so it counts as unchanged without
    // any save.
    type("U\n");
    EXPECT_FALSE(isChanged());
    type("REDO\n");
    EXPECT_TRUE(isChanged());
    inApplication([] { curDocUndoController()->setDbMod(0); }); // saved now
    // A line drawn and taken back, and a move by nothing, both leave the state that was saved.
    type("DRAW\nU\nMOVE ALL  0,0 0,0\n");
    EXPECT_FALSE(isChanged());
    // The first U takes the move, the second the line that was there at the save. Going back
    // further than the save is a change as well.
    type("U\nU\n");
    EXPECT_TRUE(isChanged()) << "the file has the line";
    type("DRAW\nU\n");
    EXPECT_TRUE(isChanged());

    type("-LAYOUT N Second\n");
    inApplication([] { curDocUndoController()->setDbMod(0); });
    type("-LAYOUT D Layout1\nU\n");
    EXPECT_FALSE(isChanged());
    type("REDO\n");
    EXPECT_TRUE(isChanged()) << "the file still has the sheet";
}

TEST_F(History, LetsTheExtentsShrink)
{
    type("LINE 0,0 3,3 \nLINE 0,0 50,50 \nU\nSETVAR EXTMAX\n");
    EXPECT_TRUE(hasSaid("3.0000,3.0000"));
    type("U\nU\nSTATUS\n");
    EXPECT_TRUE(hasSaid("nothing is drawn"));
    // The line is lifted to z 8 and put back. Had the extents kept that height, their middle would
    // lie at z 4 and not at 0.
    type("LINE 0,0 2,2 \nMOVE L  0,0,0 0,0,8\nU\nDVIEW ALL  TW 30 \nTARGET\n");
    EXPECT_TRUE(hasSaid(",0.0000 (can't be changed)")) << "it turns about the middle of what is there";
}

TEST_F(History, ExtentsFollowWhatIsErasedOrMoved)
{
    type("LINE 0,0 3,3 \nLINE 0,0 50,50 \nERASE L\n\nEXTMAX\n");
    EXPECT_TRUE(hasSaid("EXTMAX = 3.0000,3.0000"));
    // Moving by -50,-50 brings the far end from 60,60 to 10,10, now the largest point. EXTMAX is
    // read within the same program, so the extents have to follow before it ends.
    type("LINE 50,50 60,60 \n(progn (command \"_MOVE\" (entlast) \"\" \"-50,-50\" \"\") (getvar "
         "\"EXTMAX\"))\n");
    EXPECT_TRUE(hasSaid("(10.0 10.0 0.0)"));
}

TEST_F(History, CountsARunOfMovementsOfA3DMouseAsOneStep)
{
    // The same function as 3DZOOM2 under another name, so the different name of the step comes
    // from the command's name alone.
    commandRegistry()->addCommand(L"TEST", L"3DSPACEMOUSEACTION", L"3DSPACEMOUSEACTION", 0, zooms);
    const double height = GetCurVP()->settings().view.height;
    type("DRAW\n3DSPACEMOUSEACTION\n3DSPACEMOUSEACTION\n3DSPACEMOUSEACTION\n");
    ZrStringArray names;
    EXPECT_TRUE(zredGetRecentUndoHistory(names));
    ASSERT_EQ(names.length(), 2);
    EXPECT_EQ(names[0], L"3D Mouse");
    type("U\n");
    EXPECT_DOUBLE_EQ(GetCurVP()->settings().view.height, height);
    EXPECT_EQ(lines(), Lines{1});
}

TEST_F(History, ListsWhatUndoAndRedoWouldTake)
{
    // Joins at most four names, the nearest step first, into one string.
    const auto list = [](bool redo) {
        ZrStringArray names;
        EXPECT_TRUE(zredGetRecentCommandsFromUndo(names, 4, redo));
        ZrString text;
        for (const ZrString& name : names)
            text += name + L";";
        return text;
    };
    type("DRAW\nUNDO\nBE\nDRAW\nDRAW\nUNDO\nE\n3DZOOM2\n3DZOOM2\nDRAW\n");
    EXPECT_EQ(list(false), ZrString(L"Draw;Zoom;Group of Commands;Draw;"));
    type("U\nU\n");
    EXPECT_EQ(list(false), ZrString(L"Group of Commands;Draw;"));
    // The step taken back last comes first, since redo returns it first.
    EXPECT_EQ(list(true), ZrString(L"Zoom;Draw;"));
}

TEST_F(History, TellsWhatLiesBeforeAnOpenGroup)
{
    type("DRAW\nUNDO\nBE\nDRAW\n");
    UndoRedoSkinnyListItemDataArray steps;
    ZrStringArray names;
    EXPECT_TRUE(zredGetRecentCommandsFromUndo(names, 10, false, &steps));
    // Two DRAWs give three entries, because the beginning of the open group is listed as one of
    // its own.
    ASSERT_EQ(steps.length(), 3);
    EXPECT_FALSE(steps[0].isBeforeOpenGroup);
    EXPECT_EQ(steps[1].name, ZrString(L"Open Group"));
    EXPECT_TRUE(steps[1].isBeforeOpenGroup && steps[2].isBeforeOpenGroup);
    type("UNDO\nE\n");
}

TEST_F(History, KeepsOnlyTheNewestStepOrNone)
{
    type("UNDO\nCONTROL\nONE\nDRAW\nDRAW\nU\nU\n");
    EXPECT_EQ(lines(), Lines{1});
    // With NONE the new line can't be taken back. ALL at the end switches recording on again.
    type("UNDO\nCONTROL\nNONE\nDRAW\nU\n");
    EXPECT_EQ(lines(), (Lines{1, 2}));
    EXPECT_TRUE(hasSaid("Undo is switched off"));
    type("UNDO\nALL\n");
}

TEST_F(History, KeepsItsSettingsWhenAQuestionIsCancelled)
{
    const int before = variable<int>(L"UNDOCTL");
    // Escape arrives while the question is open, and no half-given answer may reach UNDOCTL.
    type("UNDO\nCONTROL\nCOMBINE\n\x1b");
    type("UNDO\nCONTROL\nLAYER\n\x1b");
    EXPECT_EQ(variable<int>(L"UNDOCTL"), before);
}

TEST_F(History, LeavesNoStepForALockThatChangedNothing)
{
    type("DRAW\n");
    const int number = documentCount();
    newDrawing();
    inApplication([&] {
        ZrApDocManager* documents = zrDocManagerPtr();
        ZrApDocument* other = nullptr;
        std::unique_ptr<ZrApDocumentIterator> each(documents->newZrApDocumentIterator());
        // Counts from 1 to match the numbers that activate() takes.
        for (int i = 1; !each->done(); each->step(), ++i)
            if (i == number)
                other = each->document();
        EXPECT_EQ(documents->lockDocument(other, ZrAp::kWrite, L"CHANGE", L"CHANGE", false), Zorv::eOk);
        EXPECT_EQ(documents->unlockDocument(other), Zorv::eOk);
    });
    activate(number);
    type("U\n");
    EXPECT_EQ(lines(), Lines{});
}

TEST_F(History, IsSwitchedOffByPrograms)
{
    type("DRAW\nDRAW\n");
    inApplication([&] { disableAndClearUndo(false, database()); });
    type("DRAW\nU\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    inApplication([&] { disableAndClearUndo(true, database()); });
    type("DRAW\nU\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
}

TEST_F(History, LetsGoOfWhatIsPickedWhenAProgramGoesBack)
{
    type("LINE 0,0 5,5 \nLINE 0,5 5,0 \n");
    inApplication([&] {
        SSet first;
        // Picks the first line, whereas the step back removes the second. The selection must be
        // emptied even though the picked line still exists.
        first.add(zrdbSpaceOf(database()->modelSpaceId())->first());
        pickedFirst().replace(first);
        EXPECT_EQ(curDocUndoController()->undoCommand(1), Zorv::eOk);
        EXPECT_TRUE(pickedFirst().objects().is_empty());
    });
}

// So that a host can offer its buttons.
TEST_F(History, TellsWhetherTheRunningCommandCanGoBack)
{
    struct Listener : ZrUndoRedoReactor {
        void undoRedoStackChanged() override { ++changes; }
        int changes = 0;
    } listener;
    ZrDocUndoController& undo = *curDocUndoController();
    undo.addReactor(&listener);
    const auto canGoBack = [&] {
        return undo.isCombinedUndoAvailable(ZrUndoRedoReactorManager::OfRunningCommand);
    };
    // LINE is left running, so the question is whether its own points can be taken back, not whole
    // commands.
    type("LINE 0,0 5,5 ");
    EXPECT_TRUE(canGoBack());
    EXPECT_FALSE(undo.isCombinedRedoAvailable());
    listener.changes = 0;
    type("U U "); // the end, then the beginning
    EXPECT_FALSE(canGoBack());
    EXPECT_GT(listener.changes, 0);
    type("1,1 9,9 \n");
    EXPECT_TRUE(canGoBack()); // the whole command, now
    // The listener lives on this function's stack and has to be removed before it goes, or the
    // controller would call a dead object.
    undo.removeReactor(&listener);
}

TEST_F(History, ProgramsTakeStepsBackAsUsersDo)
{
    type("DRAW\nDRAW\nDRAW\n(command \"_UNDO\" \"2\")\nREDO\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("(progn (command \"_U\") (command \"_DRAW\"))\n"); // both are there to take back
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("U\n");
    EXPECT_EQ(lines(), (Lines{1, 2}));
}

// Who tries something and takes it back keeps the rest; for who comes behind the program it is one step.
TEST_F(History, ProgramsTakeBackTheirLastCommand)
{
    const std::string draw = "(command \"_DRAW\")", back = "(command \"_U\")",
                      begin = "(command \"_UNDO\" \"_BE\")", end = "(command \"_UNDO\" \"_E\")",
                      text = "(entmake '((0 . \"POINT\") (10 0 0 0)))";
    const std::pair<std::string, Lines> rows[] = {
        {draw + draw + back, {1, 2}},
        {draw + draw + "(command \"_UNDO\" 2)" + draw, {1, 2}},
        {draw + begin + draw + draw + end + back + draw, {1, 2, 3}},
        {begin + draw + draw + back + draw + end, {1, 2, 3}},
        {draw + "(command \"_ID\" \"1,1\")" + back, {1, 2}}, // which has changed nothing
        {draw + back + "(command \"_REDO\")" + draw, {1, 2, 3}},
        {text + draw + back + back + draw, {1, 2}}};
    for (const auto& [program, drawn] : rows) {
        type("DRAW\n(progn " + program + ")\n");
        EXPECT_EQ(lines(), drawn) << program;
        // Whatever the program did inside, one U removes all of it and the next the user's own
        // line. That also brings the counter back to 0 for the next row.
        type("U\n");
        EXPECT_EQ(lines(), Lines{1}) << program;
        type("U\n");
        EXPECT_EQ(lines(), Lines{}) << program;
    }
    type("UNDO\nBE\nDRAW\n(progn " + begin + draw + end + ")\nDRAW\nUNDO\nE\n");
    EXPECT_EQ(lines(), (Lines{1, 2, 3}));
    type("U\n"); // the program has left the user's group open
    EXPECT_EQ(lines(), Lines{});
}
