#include "modules/commands/module_application.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/own_home.h"

namespace
{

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
        EXPECT_EQ(notes.getDocData(first, false), nullptr);
        Note* const note = notes.getDocData(first, true);
        ASSERT_NE(note, nullptr);
        EXPECT_EQ(note->drawing, first);
        EXPECT_EQ(notes.getDocData(first, true), note);
        notes.setDocReactEnabled(false);
        EXPECT_EQ(living, 0);
        notes.setAutoCreateOpenDocs(true);
        EXPECT_EQ(living, documentCount());
    });
    EXPECT_EQ(living, 0);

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
    type("\x1BSCRIPT\n\n");
    EXPECT_EQ(heightsOf(database()), "1 ");
}

TEST_F(Drafting, ScriptsAloneMeanNoOlderObjectByTheLastOne)
{
    ownHome.write("last.scr", "LINE 0,0 \nERASE L \n");
    type("LINE 0,7 1,7 \nSCRIPT\n" + ownHome.folder + "/last.scr\n");
    EXPECT_EQ(heightsOf(database()), "7 ");
    type("\x1B"
         "ERASE L \n"); // the user sees which one it is
    EXPECT_EQ(heightsOf(database()), "");
}

TEST_F(Drafting, ScriptsAreOneStepForU)
{
    ownHome.write("steps.scr", "LINE 0,1 1,1 \nLINE 0,2 1,2 \nU\nLINE 0,3 1,3 \n");
    type("LINE 0,7 1,7 \nSCRIPT\n" + ownHome.folder + "/steps.scr\n");
    EXPECT_EQ(heightsOf(database()), "7 1 3 ") << "within it U takes back one command";
    type("LINE 0,8 1,8 \nU\n");
    EXPECT_EQ(heightsOf(database()), "7 1 3 ");
    type("U\n");
    EXPECT_EQ(heightsOf(database()), "7 ");
    type("REDO\n");
    EXPECT_EQ(heightsOf(database()), "7 1 3 ");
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
    ownHome.write("batch.scr", "OPEN " + folder + "a.dwg\nLINE 0,1 1,1 \nQSAVE\nCLOSE\n" + "OPEN " + folder +
                                   "b.dwg\nLINE 0,2 1,2 \nRECOVER " + folder +
                                   "missing.dwg\nERASE ALL\n\nQSAVE\nOPEN (strcat \"" + folder +
                                   "\" \"a.dwg\")\nLINE 0,3 1,3 \n");
    type("SCRIPT\n" + folder + "batch.scr\n");
    const std::string told = said();
    EXPECT_NE(told.find("batch.scr, line 7: no drawing was opened"), told.npos) << told;
    EXPECT_NE(told.find("  7: "), told.npos) << told;
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(heightsOf(database()), "0 1 3 ") << "of a.dwg";
    type("CLOSE\nN\n");
    EXPECT_EQ(heightsOf(database()), "0 2 ")
        << "of b.dwg: what was meant for the missing one isn't done here";
    type("RESUME\n");
    EXPECT_TRUE(hasSaid("No script waits"));
    ownHome.write("closing.scr", "OPEN " + folder + "a.dwg\nCLOSE\nLINE 0,9 1,9 \n\nOPEN " + folder +
                                     "a.dwg\nCLOSE\n\nOPEN " + folder + "b.dwg\nLINE 0,8 1,8 \n");
    type("SCRIPT\n" + folder + "closing.scr\n");
    EXPECT_TRUE(hasSaid("line 3 and what follows aren't done")) << "nobody knows which drawing was meant";
    EXPECT_EQ(heightsOf(database()), "0 2 8 ") << "blank lines set off one drawing from the next";
}

// What was to be copied there isn't pasted from older contents, and the script goes on behind that.
TEST_F(Drafting, ScriptsPasteNothingOldBehindAMissingDrawing)
{
    const std::string folder = ownHome.folder + "/";
    type("LINE 0,7 1,7 \nSAVEAS\n2018\n" + folder + "there.dwg\n");
    newDrawing();
    type("LINE 0,2 1,2 \nCOPYCLIP ALL \n");
    ownHome.write("copying.scr", "OPEN " + folder + "gone.dwg\nCOPYCLIP ALL \nOPEN " + folder +
                                     "there.dwg\nPASTECLIP 0,0\nLINE 0,3 1,3 \n");
    type("SCRIPT\n" + folder + "copying.scr\n");
    EXPECT_EQ(heightsOf(database()), "7 3 ");
    ownHome.write("pasting.scr", "PASTEORIG\n");
    type("SCRIPT\n" + folder + "pasting.scr\n");
    EXPECT_EQ(heightsOf(database()), "7 3 2 ") << "a later one means what the user has copied";
}

TEST_F(Drafting, ScriptsGoOnWhereNothingIsOpenAnyMore)
{
    const std::string folder = ownHome.folder + "/";
    type("LINE 0,7 1,7 \nSAVEAS\n2018\n" + folder + "last.dwg\n");
    while (documentCount() > 1)
        close();
    ownHome.write("closing.scr", "CLOSE\nOPEN " + folder + "gone.dwg\nCLOSE\nRECOVER " + folder +
                                     "gone too.dwg\nCLOSE\nQNEW\nCLOSE\nOPEN " + folder + "last.dwg\n");
    type("SCRIPT\n" + folder + "closing.scr\n");
    ASSERT_EQ(documentCount(), 1);
    EXPECT_EQ(heightsOf(database()), "7 ");
}

TEST(ModuleApplications, TellWhatCannotBeLoaded)
{
    RxZorvApplication application;
    EXPECT_EQ(application.initialize(nullptr, L"missing.dll", L"", L"", L""), Zorv::eNotLoaded);
    EXPECT_EQ(application.initialize(nullptr, L"", L"", L"", L""), Zorv::eAlreadyDone);
    ZrxModuleLoader loader;
    EXPECT_EQ(loader.setFileName(L""), Zorv::eNothingYet);
    EXPECT_EQ(loader.setFileName(L"missing.zrx"), Zorv::eNotLoaded);
}
