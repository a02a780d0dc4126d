/*
 * Types commands into a drafting session and checks the prompt, the printed text and the heights
 * of the lines left in the drawing. The first test follows data objects attached to drawings by
 * counting those alive, the last asks two loaders for their error codes, and the others run
 * scripts. A script is written to ownHome before the command that has to find it is typed, since
 * its presence alone can change what SCRIPT offers.
 */
#include "modules/commands/module_application.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/own_home.h"

namespace
{

// Counts the notes alive, so that a test sees data being made and deleted without looking into the
// container.
int living = 0;
struct Note {
    explicit Note(ZrApDocument* document) : drawing(document) { ++living; }
    ~Note() { --living; }
    ZrApDocument* drawing;
};

class Notes : public RxZorvApplicationWithDocData<Note>
{
public:
    Note* createDocData(ZrApDocument* document) override { return new Note(document); }
};

} // namespace

TEST_F(Drafting, EachDrawingHasDataOfItsOwn)
{
    inApplication([this] {
        Notes notes;
        ZrApDocument* const first = zrDocManagerPtr()->mdiActiveDocument();
        // With false the call only looks, so there is nothing yet; true below makes the note, and
        // a second true returns the same one.
        EXPECT_EQ(notes.getDocData(first, false), nullptr);
        Note* const note = notes.getDocData(first, true);
        ASSERT_NE(note, nullptr);
        EXPECT_EQ(note->drawing, first);
        EXPECT_EQ(notes.getDocData(first, true), note);
        // This deletes the data held so far, so note must not be used from here on.
        notes.setDocReactEnabled(false);
        EXPECT_EQ(living, 0);
        // Drawings that are open already get their data at once, not when they are next asked for.
        notes.setAutoCreateOpenDocs(true);
        EXPECT_EQ(living, documentCount());
    });
    EXPECT_EQ(living, 0);

    // This one lives outside inApplication and so is there while commands run: a new drawing adds
    // a note and CLOSE takes one away.
    Notes notes;
    notes.setAutoCreateOpenDocs(true);
    newDrawing();
    EXPECT_EQ(living, documentCount());
    type("CLOSE\n");
    EXPECT_EQ(living, documentCount());
}

TEST_F(Drafting, ScriptsAreToldTheWholeNamesOfCommands)
{
    ownHome.write("short.scr", "M\n");
    // At the keyboard the short name starts MOVE. The escape sent before SCRIPT then cancels its
    // open question.
    type("M\n");
    EXPECT_EQ(prompt(), "Select objects: ");
    type("\x1BSCRIPT\n" + ownHome.folder + "/short.scr\n");
    EXPECT_TRUE(hasSaid("need its whole name: MOVE"));
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Drafting, OffersNoScriptThatIsNotThere)
{
    type("SAVEAS\n\n" + ownHome.folder + "/house.dwg\nSCRIPT\n");
    EXPECT_EQ(prompt(), "Script file: ");
    ownHome.write("house.scr", "LINE 0,1 1,1 \n");
    // The empty answer takes the offered house.scr, which exists only now and is named like the
    // drawing.
    type("\x1BSCRIPT\n\n");
    EXPECT_EQ(heightsOf(database()), "1 ");
}

TEST_F(Drafting, ScriptsAreOneStepForU)
{
    ownHome.write("steps.scr", "LINE 0,1 1,1 \nLINE 0,2 1,2 \nU\nLINE 0,3 1,3 \n");
    type("LINE 0,7 1,7 \nSCRIPT\n" + ownHome.folder + "/steps.scr\n");
    EXPECT_EQ(heightsOf(database()), "7 1 3 ") << "within it U takes back one command";
    // The first U takes back the line at 8, the next one the whole script.
    type("LINE 0,8 1,8 \nU\n");
    EXPECT_EQ(heightsOf(database()), "7 1 3 ");
    type("U\n");
    EXPECT_EQ(heightsOf(database()), "7 ");
    type("REDO\n");
    EXPECT_EQ(heightsOf(database()), "7 1 3 ");

    // Also where it has stopped, at a command or in a question.
    for (const auto& [refused, undone] :
         {std::pair<std::string, const char*>("NOSUCH\n", "U\n"),
          {"CIRCLE 2,2 X\n", "U\nU\n"}}) { // the circle that was given up is a step
        // The script stops at the refused line, so the line at 6 is not drawn.
        ownHome.write("stops.scr", "LINE 0,4 1,4 \nLINE 0,5 1,5 \n" + refused + "LINE 0,6 1,6 \n");
        type("SCRIPT\n" + ownHome.folder + "/stops.scr\n");
        cancel();
        EXPECT_EQ(heightsOf(database()), "7 1 3 4 5 ") << refused;
        type(undone);
        EXPECT_EQ(heightsOf(database()), "7 1 3 ") << refused;
    }
}

TEST_F(Drafting, ScriptsGoFromDrawingToDrawing)
{
    const std::string folder = ownHome.folder + "/";
    for (const char* name : {"a", "b"}) {
        newDrawing();
        type("LINE 0,0 1,0 \nSAVEAS\n2018\n" + folder + name + ".dwg\n");
        close();
    }
    newDrawing();
    // RECOVER fails on the missing file and stops the script in b.dwg. RESUME goes on with the
    // line after it, where a Lisp expression gives the name of a.dwg. That file holds 0 and,
    // through QSAVE, 1; the script then adds 3.
    ownHome.write("batch.scr", "OPEN " + folder + "a.dwg\nLINE 0,1 1,1 \nQSAVE\nCLOSE\n\nOPEN " + folder +
                                   "b.dwg\nLINE 0,2 1,2 \nRECOVER " + folder +
                                   "missing.dwg\nOPEN (strcat \"" + folder +
                                   "\" \"a.dwg\")\nLINE 0,3 1,3 \n");
    type("SCRIPT\n" + folder + "batch.scr\n");
    EXPECT_EQ(heightsOf(database()), "0 2 ") << "of b.dwg, where it stops as the next one is missing";
    type("RESUME\n");
    EXPECT_EQ(heightsOf(database()), "0 1 3 ") << "of a.dwg";
}

TEST(ModuleApplications, TellWhatCannotBeLoaded)
{
    RxZorvApplication application;
    EXPECT_EQ(application.initialize(nullptr, L"missing.dll", L"", L"", L""), Zorv::eNotLoaded);
    // The failed attempt counts: a second call is turned away before its empty name matters.
    EXPECT_EQ(application.initialize(nullptr, L"", L"", L"", L""), Zorv::eAlreadyDone);
    ZrxModuleLoader loader;
    EXPECT_EQ(loader.setFileName(L""), Zorv::eNothingYet);
    EXPECT_EQ(loader.setFileName(L"missing.zrx"), Zorv::eNotLoaded);
}
