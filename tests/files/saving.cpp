// Drawings are saved by command; whatever goes wrong, the old file stays and the user is told.
#include "modules/documents/files.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/Net.h"
#include "support/temporary_folder.h"

#include <csignal>
#include <deque>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/file.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

#include "base/ZrScopeGuard.h"
#include "database/drawing_files.h"
#include "database/file/output.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/drawing_input.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/crash_save.h"
#include "files/open_questions.h"
#include "files/save_drawing.h"
#include "files/write_drawing.h"
#include "modeler/surface.h"
#include "reporting/crash_handler.h"
#include "runtime/modules.h"
#include "runtime/utf8.h"
#include "ui/UiBackend.h"

namespace fs = std::filesystem;

// Types save and open commands as a user would and then looks at the files, at what the program
// said, and at DBMOD, which is 0 while the drawing agrees with its file. The fixture gives each
// test a folder; linesIn reads a file there into a database of its own, so that it shows what is
// on disk and not what is on screen. Answers to message boxes are lined up with expect() before
// the command that asks. Several tests change limits, locks or file times by hand and depend on
// the order in which these are set and taken back.
class Saving : public Drafting
{
protected:
    std::string pathOf(const char* name) const { return folder / name; }
    Lines linesIn(const char* name) const
    {
        // A separate database, so the open drawing and its DBMOD stay as they are. A failed
        // reading is reported here but doesn't end the test: the lines of whatever was read are
        // returned.
        ZrDbDatabase drawing(false, true);
        EXPECT_EQ(drawing.readDwgFile(zr::fromUtf8(pathOf(name))), Zorv::eOk);
        return linesOf(&drawing);
    }
    std::size_t fileCount() const
    {
        return static_cast<std::size_t>(
            std::distance(fs::directory_iterator(folder.path()), fs::directory_iterator()));
    }

    const TemporaryFolder folder;
};

TEST_F(Saving, KeepsTheDrawingAndItsBackup)
{
    fs::create_directory(pathOf("my plans"));
    set(L"ISAVEBAK", 1);
    set(L"THUMBSIZE", 2);
    type("LINE 0,0 1,0 \n");
    type("SAVEAS\n\n" + pathOf("my plans/a b") + " \n"); // the blank behind is a slip
    EXPECT_EQ(linesIn("my plans/a b.dwg"), linesOf(database()));
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "a b.dwg");
    EXPECT_EQ(variable<std::string>(L"SAVENAME"), pathOf("my plans/a b.dwg"));
    const Imvel::Image shown = zr::decodePng(zrdbThumbnailOf(zr::fromUtf8(pathOf("my plans/a b.dwg"))));
    // The longer side is measured, since the shape of the window decides which one that is.
    // THUMBSIZE 2 gives 256 pixels here, and THUMBSIZE2D 0 brings it down to 180 below.
    EXPECT_EQ(std::max(shown.width(), shown.height()), 256);

    set(L"THUMBSIZE2D", 0);
    type("LINE 1,0 2,0 \nQSAVE\n");
    const Imvel::Image small = zr::decodePng(zrdbThumbnailOf(zr::fromUtf8(pathOf("my plans/a b.dwg"))));
    EXPECT_EQ(std::max(small.width(), small.height()), 180);
    EXPECT_EQ(linesIn("my plans/a b.dwg").size(), 2u);
    // The backup is the file as it was before QSAVE: it has the first line, while the drawing has
    // both.
    EXPECT_EQ(linesIn("my plans/a b.bak").size(), 1u);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);

    type("LINE 2,0 3,0 \nSAVE\n" + pathOf("copy") + "\n");
    EXPECT_EQ(linesIn("copy.dwg").size(), 3u);
    EXPECT_NE(variable<int>(L"DBMOD"), 0) << "its own file lacks the new line";

    close();
    newDrawing();
    type("OPEN\n" + pathOf("my plans/a b.bak") + "\n");
    EXPECT_EQ(linesOf(database()).size(), 1u);
    // Two segments join the one from the backup, which makes 3. The Enter takes the offered name
    // and Yes replaces "a b.dwg", whose former state with 2 lines becomes the new backup.
    type("LINE 1,0 2,0 3,0 \nQSAVE\n\nYes\n"); // in place of the drawing, not of its backup
    EXPECT_EQ(linesIn("my plans/a b.dwg").size(), 3u);
    EXPECT_EQ(linesIn("my plans/a b.bak").size(), 2u);
}

// Not those that differ in capitals, nor their backups.
TEST_F(Saving, OnlyTheFileThatWasNamedIsWritten)
{
    set(L"ISAVEBAK", 1);
    // The same names but for the capital N, each with the 6 bytes of "theirs". The test needs a
    // file system that tells capitals apart.
    for (const char* const ending : {"dwg", "bak", "dxf", "stl", "sat", "eps", "txt"})
        std::ofstream(pathOf("Neu.") + ending) << "theirs";
    type("LINE 0,0 1,0 \nBOX 0,0 1,1 1\n");
    // Two checks for each command: the file in small letters has appeared, so the command did its
    // work, and the neighbour still has its 6 bytes.
    const auto expectOnly = [&](const std::string& script, const std::string& ending) {
        type(script);
        EXPECT_TRUE(fs::exists(pathOf("neu.") + ending)) << said();
        EXPECT_EQ(fs::file_size(pathOf("Neu.") + ending), 6u) << ending;
    };
    expectOnly("-WBLOCK\n" + pathOf("neu.dwg") + "\n*\n", "dwg");
    // Out of the way, so that the existence of the file afterwards proves that SAVEAS wrote it and
    // not -WBLOCK.
    fs::remove(pathOf("neu.dwg"));
    expectOnly("SAVEAS\n\n" + pathOf("neu.dwg") + "\n", "dwg");
    // The second save of the same drawing: now there is an old file to keep, and "neu.bak" must
    // not land on "Neu.bak".
    expectOnly("QSAVE\n", "bak");
    expectOnly("DXFOUT\n" + pathOf("neu.dxf") + "\n16\n", "dxf");
    expectOnly("STLOUT ALL\n\n\n" + pathOf("neu.stl") + "\n", "stl");
    expectOnly("ACISOUT ALL\n\n" + pathOf("neu.sat") + "\n", "sat");
    expectOnly("PSOUT\n" + pathOf("neu.eps") + "\nExtents None Inches Fit\n4,4\n", "eps");
    expectOnly("(close (open \"" + pathOf("neu.txt") + "\" \"w\"))\n", "txt");
}

// As files from other systems are called: Enter saves them, and no twin.
TEST_F(Saving, OffersTheDrawingsOwnNameWhateverItsCapitals)
{
    type("LINE 0,0 1,0 \nSAVEAS\n2018\n" + pathOf("plan.dwg") + "\nSAVEAS\nDXF\n\n" + pathOf("plan.dxf") +
         "\n");
    // Ending and name both become capitals, as in "PLAN.DWG", so a program that puts its own
    // ".dwg" in place of the ending would write a second file.
    for (const char* const ending : {"dwg", "dxf"})
        fs::rename(pathOf("plan.") + ending, pathOf("PLAN.") + zr::toUtf8(zr::fromUtf8(ending).makeUpper()));
    type("OPEN\n" + pathOf("PLAN.DWG") + "\nLINE 1,0 2,0 \nSAVEAS\n\n\n");
    EXPECT_EQ(linesIn("PLAN.DWG").size(), 2U);
    // The drawing came from this exchange file and goes back to it whole, so DXFOUT counts as a
    // save and DBMOD drops to 0.
    type("OPEN\n" + pathOf("PLAN.DXF") + "\nLINE 1,0 2,0 \nDXFOUT\n\ny\n\n");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    EXPECT_FALSE(fs::exists(pathOf("PLAN.dwg")) || fs::exists(pathOf("PLAN.dxf")));
}

// "plan.bak" is the drawing's, and nobody finds what he has lost in that of its exchange file.
TEST_F(Saving, ExchangeFilesLeaveTheDrawingItsBackup)
{
    set(L"ISAVEBAK", 1);
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan.dwg") + "\nLINE 1,0 2,0 \nQSAVE\n");
    type("SAVEAS\n\n" + pathOf("plan.dxf") + "\nLINE 2,0 3,0 \nQSAVE\n");
    // Still the state with 1 line that the first QSAVE set aside. The exchange file had 2 lines
    // when it was replaced, and its backup keeps its full name with ".bak" behind it.
    EXPECT_EQ(linesIn("plan.bak").size(), 1u);
    type("OPEN\n" + pathOf("plan.dxf.bak") + "\n");
    EXPECT_EQ(linesOf(database()).size(), 2u);
    // Opened from its backup, the drawing bears the name of the file that the backup belongs to.
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dxf");
}

// Looks at the entity where the walk stands right after setSpace and doesn't step on, so a test
// must draw its text first. Any other entity there gives an empty string.
static std::string textIn(ZrDbDatabase* drawing)
{
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(drawing->modelSpaceId());
    const auto* const text = ZrDbText::cast(walk.impEntity());
    return text ? zr::toUtf8(text->textString()) : std::string();
}

TEST_F(Saving, TextsThatNameTheDrawingHaveItsNewName)
{
    type("TEXT\n1,1\n0.5\n0\n%<\\ZrVar DWGNAME>%\n\nSAVEAS\n\n" + pathOf("plan") + "\n");
    ZrDbDatabase saved(false, true);
    EXPECT_EQ(saved.readDwgFile(zr::fromUtf8(pathOf("plan.dwg"))), Zorv::eOk);
    EXPECT_EQ(textIn(&saved), "plan.dwg");
    EXPECT_EQ(textIn(database()), "plan.dwg");

    fs::create_directory(pathOf("other.dwg-new")); // nothing can be written there
    // Output goes to a name with "-new" behind it first. A folder of that name can't be opened for
    // writing, and one with something in it can't be removed like an empty one either.
    fs::create_directory(pathOf("other.dwg-new/full"));
    type("SAVEAS\n\n" + pathOf("other") + "\n");
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
    // The text has to be right inside the file, so it must change before the file is written.
    // After a failure it must therefore go back along with DWGNAME.
    EXPECT_EQ(textIn(database()), "plan.dwg");

    type("LINE 5,5 6,6 \nSAVEAS\n\n" + pathOf("third") + "\nUNDO 2\n");
    EXPECT_EQ(textIn(database()), "third.dwg") << "no step takes the name back";
}

TEST_F(Saving, TextsKeepWordsOfTheirOwnThatDrawingsForget)
{
    type("USERS1 Anna\nTEXT\n1,1\n0.5\n0\nJob of %<\\ZrVar USERS1>%\n\nSAVEAS\n\n" + pathOf("plan") + "\n");
    close();
    newDrawing();
    type("OPEN " + pathOf("plan") + "\nREGEN\n");
    // The value that the text last showed comes with the drawing. REGEN must not replace it by the
    // empty variable of the new drawing; below, a new value does replace it.
    EXPECT_EQ(textIn(database()), "Job of Anna");
    type("USERS1 Eva\nREGEN\n");
    EXPECT_EQ(textIn(database()), "Job of Eva");
}

TEST_F(Saving, OpensWhatWasSaved)
{
    type("LINE 0,0 1,0 2,5 \n");
    // Three points make 2 lines. They are kept for the comparison, since the database goes with
    // the drawing when it is closed.
    const Lines drawn = linesOf(database());
    type("SAVEAS\n\n" + pathOf("plan") + "\n");
    close();
    newDrawing();
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
    EXPECT_EQ(linesOf(database()), drawn);
    type("LINE 5,5 6,6 \nQSAVE\n");
    EXPECT_EQ(linesIn("plan.dwg").size(), 3u);
    EXPECT_FALSE(hasSaid("no longer there"));
    fs::rename(pathOf("plan.dwg"), pathOf("hall.dwg")); // by a colleague, who works on there
    type("LINE 6,6 7,7 \nQSAVE\n");
    EXPECT_TRUE(hasSaid("no longer there"));
    // The two lines of the start and one from each of the two additions. The file is written anew
    // under its own name although it had gone, and the user is told.
    EXPECT_EQ(linesIn("plan.dwg").size(), 4u);
}

TEST_F(Saving, OpensWithTheViewThatIsWanted)
{
    type("LINE 0,0 100,100 \nZOOM Window 20,20 30,30\nVIEW Save near\nLAYOUT Set Layout1\nPSPACE\n");
    type("VIEW Save sheet\nMODEL\nZOOM Extents\n");
    // The height of the whole model. It is compared in the cases where the wanted view doesn't
    // apply or where the extents are asked for.
    const double whole = variable<double>(L"VIEWSIZE");
    type("SAVEAS\n\n" + pathOf("model") + "\nLAYOUT Set Layout1\nSAVEAS\n\n" + pathOf("layout") + "\n");
    close();
    // The two files differ in where the user stood when he saved: in the model or on Layout1. The
    // wanted view may lie on the other side. From the model, a view of the sheet is declined; from
    // the sheet, a view of the model is shown inside a viewport.
    const struct {
        const char* drawing;
        const char* view;
        double height; // 0: of the sheet
        bool isInModel;
        const char* told;
    } cases[] = {
        {"model", "NEAR", 10, true, "current format"},
        {"model", "sheet", whole, true, "the drawing looks as it was saved"},
        {"model", "far", whole, true, "There is no view FAR"},
        {"layout", "sheet", 0, false, "current format"},
        {"layout", "near", 10, false, "a viewport is entered"},
        {"layout", "*extents*", whole, true, "current format"},
    };
    for (const auto& [drawing, view, height, isInModel, told] : cases) {
        SCOPED_TRACE(view);
        newDrawing();
        type("OPEN\n" + pathOf(drawing) + " /v " + view + "\n");
        EXPECT_TRUE(hasSaid(told));
        EXPECT_EQ(variable<int>(L"TILEMODE"), isInModel);
        const double shown = variable<double>(L"VIEWSIZE");
        // The height may exceed the wanted one because a view is fitted into a window of another
        // shape: for 10, anything between 9.9 and 12 will do.
        EXPECT_TRUE(height == 0 || (shown > 0.99 * height && shown < 1.2 * height)) << shown;
        // Going to a view while opening is no change, or each drawing opened like this would have
        // to be saved.
        EXPECT_EQ(variable<int>(L"DBMOD"), 0);
        close();
    }
}

// In the model and on a sheet, also where the user works inside a viewport.
TEST_F(Saving, KeepsWhatTheUserSaw)
{
    // One round through the file: save, close, open again. DBMOD is read before closing, to see
    // that the save itself left nothing open.
    const auto reopen = [&](const char* name) {
        type("SAVEAS\n\n" + pathOf(name) + "\n");
        EXPECT_EQ(variable<int>(L"DBMOD"), 0);
        close();
        newDrawing();
        type("OPEN " + pathOf(name) + "\n");
    };
    type("LINE 0,0 1,0 \nZOOM 1,1 2,2\n");
    const double modelHeight = variable<double>(L"VIEWSIZE");
    reopen("model");
    EXPECT_DOUBLE_EQ(variable<double>(L"VIEWSIZE"), modelHeight);

    type("-LAYOUT S Layout1\nMVIEW 1,1 5,5\nMSPACE\nZOOM 3,3 3.5,3.5\n");
    const double height = variable<double>(L"VIEWSIZE");
    // Kept beside the height, because the right height in the wrong viewport, or on the sheet
    // itself, would not be where the user worked.
    const int viewport = variable<int>(L"CVPORT");
    reopen("sheet");
    EXPECT_EQ(variable<int>(L"CVPORT"), viewport);
    EXPECT_DOUBLE_EQ(variable<double>(L"VIEWSIZE"), height);
}

TEST_F(Saving, KeepsTheCoordinateSystem)
{
    // With the axes turned by 90 degrees, the typed 1,0 lies at 0,1 in the world. If the file lost
    // the system, the same input after opening would give a line along the world's x axis, and the
    // comparison would fail.
    type("UCS Z 90\nLINE 1,0 2,0 \n");
    const Lines drawn = linesOf(database());
    type("ERASE ALL \nSAVEAS\n\n" + pathOf("turned") + "\n");
    close();
    newDrawing();
    type("OPEN " + pathOf("turned") + "\nLINE 1,0 2,0 \n");
    EXPECT_EQ(linesOf(database()), drawn);
}

// Full disk, lost folder, a file that changed or that somebody else has: the user hears of it, nothing is
// lost, and the drawing can go elsewhere.
TEST_F(Saving, FailuresLeaveAllAsItWas)
{
    const std::string plan = pathOf("plans/plan.dwg");
    const auto read = [](const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    // Declared up here but opened near the end, where it holds the lock of a second drawing.
    int other = -1;
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const struct {
        const char* says;
        std::function<void()> begin, end;
    } cases[] = {
        {"disk is full",
         [&] {
             // Files may grow to 1024 bytes, less than the drawing needs, so writing stops halfway
             // as on a full disk. The hard limit stays as it was; without privileges a process
             // could not raise it again once lowered.
             const rlimit small{1024, unlimited.rlim_max};
             setrlimit(RLIMIT_FSIZE, &small);
         },
         [&] { setrlimit(RLIMIT_FSIZE, &unlimited); }},
        {"changed by another program", [&] { std::ofstream(plan, std::ios::app) << "more"; },
         [&] { fs::resize_file(plan, fs::file_size(plan) - 4); }},
    };
    fs::create_directory(pathOf("plans"));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + plan + "\nLINE 1,0 2,0 \n");
    // Taken from the disk after the first save. The second line is in the drawing alone, so each
    // failure leaves the file with one line and the drawing with two.
    const std::string before = read(plan);
    for (const auto& c : cases) {
        said();
        c.begin();
        type("QSAVE\n");
        // Undone before the file is compared: "more" adds 4 bytes and the end cuts 4 bytes off.
        // The file equals its former state just if the program has left it alone in between.
        c.end();
        EXPECT_TRUE(hasSaid(c.says)) << c.says;
        EXPECT_TRUE(read(plan) == before) << c.says;
        EXPECT_NE(variable<int>(L"DBMOD"), 0) << c.says;
        // What was written in part is removed as well, so a later save doesn't stumble over it.
        EXPECT_FALSE(fs::exists(plan + "-new")) << c.says;
    }
    cases[1].begin();
    // These commands write a file without being a save of the drawing, and here they aim at the
    // drawing's own file. The same check has to stop them, even after the yes to replacing it.
    for (const std::string& write : {"-WBLOCK\n" + plan + "\ny\n", "-LAYOUT SA Layout1\n" + plan + "\ny\n"}) {
        type(write);
        EXPECT_TRUE(hasSaid(cases[1].says)) << write;
    }
    cases[1].end();
    EXPECT_TRUE(read(plan) == before);

    // Programs don't go on as if the copy were there.
    cases[0].begin();
    type("(progn (command \"_-WBLOCK\" \"" + pathOf("copy.dwg") +
         "\" \"*\") (command \"_ERASE\" \"_ALL\" \"\"))\n");
    cases[0].end();
    // A list that copies objects out and then erases them would lose them if it ran on after the
    // failed copy. Both lines are still there, so the failure ended the whole list.
    EXPECT_EQ(linesOf(database()).size(), 2U);

    // Somebody else works on the file that this drawing is to replace.
    fs::copy_file(plan, pathOf("other.dwg"));
    other = open(pathOf("other.DWL2").c_str(), O_RDWR | O_CREAT, 0666);
    // The lock belongs to this descriptor and lasts until it is closed. The stream that writes the
    // names afterwards opens the same file separately and leaves the lock in place.
    flock(other, LOCK_EX);
    std::ofstream(pathOf("other.DWL2")) << "<username>anna</username>\n<machinename>box-7</machinename>\n";
    type("SAVEAS\n\n" + pathOf("other") + "\ny\n");
    EXPECT_TRUE(hasSaid("in use by anna on box-7"));
    EXPECT_TRUE(read(pathOf("other.dwg")) == before);
    ::close(other);

    fs::remove_all(pathOf("plans"));
    type("QSAVE\n");
    EXPECT_TRUE(hasSaid("There is no folder"));
    // The first name leads to a folder that isn't there, so the command asks again in the same run
    // and takes the second.
    type("SAVEAS\n\n" + pathOf("nowhere/plan") + "\n" + pathOf("safe") + "\n");
    EXPECT_EQ(linesIn("safe.dwg").size(), 2u);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
}

TEST_F(Saving, BeginsWhereTheTemplateWasLeft)
{
    type("ZOOM C 5,5 3\nSAVEAS\nTemplate\nnear\n\n\nNEW\nnear\n");
    // The height that ZOOM Center was given, carried through the template into the new drawing.
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 3);
    type("CTAB Layout1\n");
    const double height = variable<double>(L"VIEWSIZE");
    type("SAVEAS\nTemplate\nframed\n\n\nNEW\nframed\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), height);
    EXPECT_EQ(variable<int>(L"CVPORT"), 1) << "one begins on the sheet";
}

TEST_F(Saving, WritesCopiesTemplatesAndOlderFormats)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    // The GUID marks a saved state. Writing a copy must not renew it, or the open drawing would
    // seem to have been saved when its own file lacks a line.
    const ZrString savedVersion = database()->getVersionGuid();
    type("LINE 1,0 2,0 \nSAVE\n" + pathOf("copy") + "\n");
    EXPECT_EQ(database()->getVersionGuid(), savedVersion); // of the open drawing, not of its copy
    EXPECT_EQ(linesIn("copy.dwg").size(), 2u);
    EXPECT_EQ(linesIn("plan.dwg").size(), 1u);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");

    type("SAVEAS\nTemplate\n" + pathOf("sheet") + "\nMetric\nFor walls\n");
    ZrDbDatabase sheet(false, true);
    EXPECT_EQ(sheet.readDwgFile(zr::fromUtf8(pathOf("sheet.dwt"))), Zorv::eOk);
    EXPECT_EQ(sheet.comments(), L"For walls");
    EXPECT_EQ(sheet.measurement(), true);

    // Without a folder it goes to the user's templates. Only NEW offers it again.
    type("SAVEAS\nTemplate\nwalls\nMetric\n\nNEW\nwalls\n");
    EXPECT_TRUE(hasSaid("The template goes to /"));
    // Escape ends the command at the question for the name; the offered name is all that matters
    // here.
    type("SAVEAS\n\n\x1B");
    EXPECT_TRUE(hasSaid("Save drawing as <" + pathOf("Drawing"))) << "not among the templates";
    EXPECT_EQ(linesOf(database()).size(), 2u);
    // "survey" takes the two lines along, the template brings its own two, and DXFIN adds to them:
    // 4.
    type("DXFOUT\n" + pathOf("survey") + "\n\nNEW\nwalls\nDXFIN\n" + pathOf("survey") + "\n");
    EXPECT_EQ(linesOf(database()).size(), 4u) << "what the template has stays";
    close();
    close();
    newDrawing();
    EXPECT_EQ(linesOf(database()).size(), 0u);
    close();
    type("OPEN\n" + pathOf("sheet.dwt") + "\nLINE 5,5 6,6 \nQSAVE\n");
    EXPECT_EQ(linesIn("sheet.dwt").size(), 3u);
    close();

    type("SAVEAS\n2004\n" + pathOf("old") + "\n");
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto old = ZrDwgFileHandle::open(zr::fromUtf8(pathOf("old.dwg")), 0, status);
    // Version 25 is what SAVEAS 2004 is expected to put into the file; it is read from the file
    // itself, without loading the drawing.
    int version = 0, maintenance = 0;
    ASSERT_TRUE(old && old->getVersion(version, maintenance));
    EXPECT_EQ(version, 25);

    // A name that is taken is asked about; the answer may be no.
    type("SAVE\n" + pathOf("copy") + "\nn\n");
    // After the no, the copy still has its 2 lines. The drawing gains a third before the yes, so
    // the count of 3 shows which of the two answers wrote the file.
    type("LINE 5,5 6,6 \nSAVE\n" + pathOf("copy") + "\ny\n");
    EXPECT_EQ(linesIn("copy.dwg").size(), 3u);
}

// A machine wants two decimals, but the drawing keeps all.
TEST_F(Saving, WritesCoarseCopiesBesideAWholeDrawing)
{
    type("DXFOUT\n" + pathOf("plan") + "\n\nOPEN\n" + pathOf("plan.dxf") + "\n");
    // Two copies in other forms, one with 2 decimals and one in binary, come between opening and
    // QSAVE. The drawing's own file must follow neither.
    type("LINE 0,0 1.23456789,0 \nDXFOUT\n" + pathOf("cut") + "\n2\n-WBLOCK\n" + pathOf("part.dxf") +
         "\nB\n*\nQSAVE\n");
    said();
    type("DXFOUT\n" + pathOf("cut2") + "\n\n");
    // The choices made for the last copies don't become the next offer either.
    EXPECT_TRUE(hasSaid("decimal places = 16, form = text")) << "as Enter writes it";
    close();
    type("OPEN\n" + pathOf("plan.dxf") + "\n");
    // Compared exactly: with 2 decimals the end would be at 1.23.
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {1.23456789, 0}}}));
    close();
}

// Programs save without a word, and once in the format that whoever started them wants.
TEST_F(Saving, IsAlsoDoneForPrograms)
{
    // Gives 0 for a file that can't be opened or has no readable version, which none of the
    // comparisons expects.
    const auto versionOf = [&](const char* name) {
        Zorv::ErrorStatus status = Zorv::eOk;
        int version = 0, maintenance = 0;
        const auto file = ZrDwgFileHandle::open(zr::fromUtf8(pathOf(name)), 0, status);
        return file && file->getVersion(version, maintenance) ? version : 0;
    };
    const auto save = [&](const char* name, Zorv::ErrorStatus expected) {
        inCommand([=, this] {
            EXPECT_EQ(zredSaveCurrentDrawing(zr::fromUtf8(pathOf(name)), zrdbCurrentDwgVersion), expected);
        });
    };
    type("LINE 0,0 1,0 \n");
    // Set once and not taken back here. The first save writes version 25 and the second the
    // current one, so the setting has to be used up by the first.
    setenv("SAVEHOOK_SAVEFORMAT_OVERRIDE", "24", 1);
    save("plan", Zorv::eOk);
    EXPECT_EQ(versionOf("plan.dwg"), 25);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    save("plan.dwg", Zorv::eOk);
    EXPECT_EQ(versionOf("plan.dwg"), zrdbCurrentDwgVersion);
    save("nowhere/plan.dwg", Zorv::eNoAccess);
    // A failed save leaves DBMOD as it found it: 0 here, where nothing was changed, and not 0
    // below, where a line was added.
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);

    type("LINE 1,0 2,0 \n");
    save("nowhere/plan.dwg", Zorv::eNoAccess);
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");

    inCommand([&] {
        // A drawing that belongs to no document. Writing it must not give its name to the one in
        // front, nor leave its line waiting for the screen.
        ZrDbDatabase aside(true, true);
        zrdbPostToDb(new ZrDbLine({0, 0, 0}, {1, 1, 0}), &aside);
        EXPECT_EQ(saveHook(&aside, zr::fromUtf8(pathOf("aside.dwg")), zrdbCurrentDwgVersion), Zorv::eOk);
        const ZrDbSecurityParams secret{ZrDbSecurityParams::Password, L"barley"};
        EXPECT_EQ(saveHook(&aside, zr::fromUtf8(pathOf("secret.dwg")), zrdbCurrentDwgVersion, &secret),
                  Zorv::eOk);
        ZrDbDatabase read(false, true);
        // Tried without the password first: once a password has opened a file, the program knows
        // it, and this reading would succeed.
        EXPECT_EQ(read.readDwgFile(zr::fromUtf8(pathOf("secret.dwg"))), Zorv::ePasswordNeeded);
        EXPECT_EQ(read.readDwgFile(zr::fromUtf8(pathOf("secret.dwg")), L"barley"), Zorv::eOk);
    });
    type("LINE 5,5 6,6 \n"); // nothing of the other drawing waits to be shown
    EXPECT_EQ(linesIn("aside.dwg").size(), 1u);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
}

TEST_F(Saving, HasToHappenAgainWhenSavedWorkIsTakenBack)
{
    // Each U takes back one command. The first one undoes QSAVE, after which drawing and file
    // still agree; the second undoes LINE, and they differ.
    type("SAVEAS\n\n" + pathOf("plan") + "\nLINE 0,0 1,0 \nQSAVE\nU\n");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    type("U\n");
    EXPECT_NE(variable<int>(L"DBMOD"), 0) << "the file has the line";
}

TEST_F(Saving, SendsCopiesToAddresses)
{
    Net net;
    net.copy = pathOf("sent.dwg");
    const wchar_t* const address = L"https://plans.example/plan.dwg";
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\nLINE 1,0 2,0 \n");
    // Sent or not, the result for the drawing is the same: it keeps its name and still needs
    // saving, since an address given by a program receives a copy.
    const auto save = [&](Zorv::ErrorStatus expected) {
        inCommand([=] { EXPECT_EQ(zredSaveCurrentDrawing(address, zrdbCurrentDwgVersion), expected); });
        EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
        EXPECT_NE(variable<int>(L"DBMOD"), 0);
    };
    save(Zorv::eOk);
    EXPECT_EQ(net.sentTo, address);
    EXPECT_EQ(linesIn("sent.dwg").size(), 2u);
    // The file that was written for sending is removed once it has been sent.
    EXPECT_FALSE(fs::exists(net.local));
    net.works = false;
    save(Zorv::eWriteFailed);
}

TEST_F(Saving, TakesAddressesForNames)
{
    Net net;
    net.copy = pathOf("sent.dwg");
    // Here the address is the drawing's own place, so a local file stays behind it from one save
    // to the next.
    net.temporary = pathOf("local.dwg");
    type("LINE 0,0 1,0 \nSAVEAS\n\nhttps://plans.example/plan.dwg\n");
    EXPECT_EQ(linesIn("sent.dwg").size(), 1u);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    type("LINE 1,0 2,0 \nQSAVE\n");
    EXPECT_EQ(linesIn("sent.dwg").size(), 2u);
    // The third line does arrive, but DBMOD stays set: with this answer, what lies at the address
    // can't be taken for the drawing as it is here.
    net.answer = CProxyInetImp::kSentButChanged;
    type("LINE 2,0 3,0 \nQSAVE\n");
    EXPECT_EQ(linesIn("sent.dwg").size(), 3u);
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    net.works = false;
    type("LINE 3,0 4,0 \nQSAVE\n");
    EXPECT_TRUE(hasSaid("plan.dwg can't be written"));
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    type("QSAVE\n"); // the local file isn't mistaken for one that others have changed
    EXPECT_FALSE(hasSaid("changed by another program"));
}

TEST_F(Saving, HappensByItselfBetweenCommands)
{
    type("SETVAR SAVEFILEPATH " + folder.path() + "\nSETVAR SAVETIME 1\n");
    type("LINE 0,0 1,0 \n");
    // Milliseconds: one minute, as SAVETIME says. The next command gives the program the occasion
    // to save.
    wait(60000);
    type("LINE 1,0 2,0 \n");
    const std::string saved = variable<std::string>(L"SAVEFILE");
    ASSERT_TRUE(fs::exists(saved));
    type("LINE 2,0 3,0 \n");
    const auto before = fs::last_write_time(saved);
    // This time no command follows. The file must be renewed during the pause itself, and the
    // prompt must stand as before.
    wait(100000);
    EXPECT_NE(fs::last_write_time(saved), before) << "nobody touches the mouse during a break";
    EXPECT_EQ(prompt(), "Command: ");
    // An automatic save doesn't replace one by the user.
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    expect(L"message", UiButton::No);
    EdInit::offerKeptUnnamed(); // as the next start does behind a power cut
    EXPECT_TRUE(hasSaid(saved));
    type("SAVEAS\n\n" + pathOf("plan") + "\n");
    // Once the drawing has a file of its own, the automatic one has served its purpose and is
    // removed.
    EXPECT_FALSE(fs::exists(saved));
    type("SETVAR SAVETIME 0\n");
}

TEST_F(Saving, OpensOrRecoversDrawingsThatAreInUseOrDamaged)
{
    type("LINE 0,0 1,0 2,5 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const Lines drawn = linesOf(database());
    newDrawing();
    // The new drawing and "plan". Opening "plan" a second time goes to the one that is open and
    // adds none.
    const int open = documentCount();
    type("OPEN " + pathOf("plan") + "\n"); // goes to it
    EXPECT_EQ(documentCount(), open);
    EXPECT_EQ(linesOf(database()), drawn);
    close();

    DrawingInput others;
    // Holds the file as another user would. Until it is closed, the drawing can be opened just for
    // reading.
    ASSERT_EQ(others.open(zr::fromUtf8(pathOf("plan.dwg")), false, false), Zorv::eOk);
    type("OPEN " + pathOf("plan") + "\n"); // nobody agrees to read it only
    // One less than at the start because of the close() above: the refused file has added none.
    EXPECT_EQ(documentCount(), open - 1);
    expect(L"message", UiButton::Yes);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_TRUE(document()->isReadOnly());
    EXPECT_EQ(linesOf(database()), drawn);
    const int withCopy = documentCount();
    // Zooming doesn't count as work, so this copy may be replaced. Erasing further down does
    // count, and then the count grows by one instead.
    type("ZOOM 2x\n");
    expect(L"message", UiButton::Yes);
    type("OPEN " + pathOf("plan") + "\n"); // it takes the place of the copy that was only looked at
    EXPECT_EQ(documentCount(), withCopy);
    EXPECT_EQ(zr::toUtf8(document()->docTitle()), "plan.dwg - Read Only");
    type("ERASE ALL \n");
    expect(L"message", UiButton::Yes);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(documentCount(), withCopy + 1) << "the user has changed that one";
    EXPECT_EQ(linesOf(database()), drawn);

    const auto maySave = [&] {
        // Asks for the right to write. The answer is read from isReadOnly, which changes only if
        // the file could be had.
        inApplication([&] { document()->upgradeDocOpen(); });
        return !document()->isReadOnly();
    };
    EXPECT_FALSE(maySave());
    others.close();
    EXPECT_TRUE(maySave());
    type("LINE 5,5 6,6 \n");
    // With unsaved work, the right to write can't be given back, since the line could then no
    // longer go into its file. U removes the line before closing.
    inApplication([&] { EXPECT_EQ(document()->downgradeDocOpen(false), Zorv::eNotSaved); });
    type("U\n");
    close();

    fs::resize_file(pathOf("plan.dwg"), fs::file_size(pathOf("plan.dwg")) - 8); // its end says where all lies
    newDrawing();
    type("OPEN " + pathOf("plan") + "\n");
    // Without an agreed answer the damaged file stays closed and the empty drawing stays in front.
    // The answer lined up below lets it open.
    EXPECT_TRUE(linesOf(database()).empty());
    expect(L"DWGRecovery.DamagedFile", 1001);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
    close();
    newDrawing();
    type("RECOVER " + pathOf("plan") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
    close();
    // Half the file is gone this time. RECOVER opens what is left, and QSAVE holds back, because
    // the damaged file is all there is of the rest.
    fs::resize_file(pathOf("plan.dwg"), fs::file_size(pathOf("plan.dwg")) / 2);
    newDrawing();
    type("RECOVER " + pathOf("plan") +
         "\nLINE 5,5 6,6 \nQSAVE\n"); // what can't be read may be read elsewhere
    EXPECT_TRUE(hasSaid("may hold more"));
    cancel();

    newDrawing();
    // Circles at x = 0, 1, 2 and so on up to 2999: enough of them that damage in the middle of the
    // file strikes some and leaves others.
    type("(repeat 3000 (entmake (list '(0 . \"CIRCLE\") (list 10 (setq x (if x (1+ x) 0)) 0 0) '(40 . 5))))\n"
         "SAVEAS\n\n" +
         pathOf("rings") + "\n");
    close();
    // Opened for reading and writing so that the rest of the file stays. The literal has seven
    // zeros and its terminator makes the eighth byte.
    std::fstream(pathOf("rings.dwg"), std::ios::in | std::ios::out | std::ios::binary)
        .seekp(static_cast<long>(fs::file_size(pathOf("rings.dwg")) / 2))
        .write("\0\0\0\0\0\0\0", 8);
    newDrawing();
    type("RECOVER " + pathOf("rings") + "\n");
    EXPECT_TRUE(hasSaid("objects were lost: CIRCLE"));
    const auto damaged = fs::last_write_time(pathOf("rings.dwg"));
    type("QSAVE\n");
    EXPECT_TRUE(hasSaid("may hold more"));
    // Enter accepts the offered name, "rings_copy.dwg". The time of the damaged file, taken after
    // the damage was done, shows that nothing has written to it since.
    type("\n\n");
    EXPECT_TRUE(fs::exists(pathOf("rings_copy.dwg")));
    EXPECT_EQ(fs::last_write_time(pathOf("rings.dwg")), damaged);
}

TEST_F(Saving, GoesOnInTheDrawingWithWhatWasKeptAfterACrash)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\nLINE 1,0 2,0 \nSAVEAS\n\n" +
         pathOf("plan_recover") + "\n");
    // "plan" has one line and the kept file has two, so the count tells which of them was opened.
    const Lines kept = linesOf(database());
    close();
    fs::copy_file(pathOf("plan_recover.dwg"), pathOf("plan_recover000.dwg"));
    const auto now = fs::last_write_time(pathOf("plan.dwg"));
    // The times decide which kept file counts: both are later than the drawing, and the one 9
    // seconds later goes before the one 5 seconds later.
    fs::last_write_time(pathOf("plan_recover.dwg"), now + std::chrono::seconds(9));
    fs::last_write_time(pathOf("plan_recover000.dwg"), now + std::chrono::seconds(5));
    newDrawing();
    expect(L"message", UiButton::Yes);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_TRUE(hasSaid("plan_recover000.dwg")) << "the older one isn't forgotten";
    EXPECT_EQ(linesOf(database()), kept);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
    // The kept work is shown under the drawing's name but isn't in its file yet, so it has to be
    // saved.
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    DrawingInput others;
    // The lock is on "plan.dwg" itself although the content came from another file; otherwise a
    // second user could write there before the QSAVE.
    EXPECT_EQ(others.open(zr::fromUtf8(pathOf("plan.dwg")), false, false), Zorv::eFileInUse);
    type("QSAVE\n");
    EXPECT_EQ(linesIn("plan.dwg"), kept);
    close();

    fs::permissions(pathOf("plan_recover.dwg"), fs::perms::owner_read); // as a crash leaves it
    newDrawing();
    type("OPEN " + pathOf("plan_recover.dwg") + "\nERASE ALL \n"); // by its own name
    // The kept file is at 9 seconds and the drawing now at 20, so somebody has saved it since. Set
    // back to 0 below, it is the older one again and may be replaced.
    fs::last_write_time(pathOf("plan.dwg"), now + std::chrono::seconds(20));
    said();
    type("QSAVE\n\nYes\n");
    EXPECT_TRUE(hasSaid("was saved after this work was kept"));
    EXPECT_EQ(linesIn("plan.dwg"), kept) << "somebody else has saved it meanwhile";
    fs::last_write_time(pathOf("plan.dwg"), now);
    type("QSAVE\n\nYes\n");
    EXPECT_EQ(linesIn("plan.dwg").size(), 0U);
}

// A night's script has saved the drawing before he came back to it.
TEST_F(Saving, AsksForKeptWorkUntilSomebodyHasDecided)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\nLINE 1,0 2,0 \n");
    // The call writes the kept file and returns, so the test can go on in the same process.
    zorv_crash(false);
    close();
    const std::string drawing = pathOf("plan.dwg"), kept = pathOf("plan_recover.dwg");
    if (originalOf(zr::fromUtf8(kept)).empty())
        GTEST_SKIP() << "the file system takes no notes";
    // The drawing becomes the later one by 9 seconds, as if it had been saved after the crash. The
    // kept work is still offered, with a warning.
    fs::last_write_time(drawing, fs::last_write_time(kept) + std::chrono::seconds(9));
    const auto rights = fs::status(kept).permissions();
    newDrawing();
    expect(L"message", UiButton::Yes);
    type("OPEN " + drawing + "\n");
    EXPECT_TRUE(hasSaid("was saved since then"));
    EXPECT_EQ(linesOf(database()).size(), 2u);
    type("QSAVE\n");
    // The kept work is in front, with two lines, but QSAVE must not put it over the later file,
    // which has one.
    EXPECT_EQ(linesIn("plan.dwg").size(), 1u) << said();
    type("SAVEAS\n\n" + pathOf("afternoon") + "\n");
    close();
    newDrawing();
    said();
    type("OPEN " + drawing + "\n");
    EXPECT_FALSE(hasSaid("never saved")) << "it has its own name by now";
    EXPECT_EQ(linesOf(database()).size(), 1u);
    // The kept file is still there with its rights as they were; that the work now has a name is
    // what ends the question.
    EXPECT_EQ(fs::status(kept).permissions(), rights);
}

// Colleagues may reach it by another path, too.
TEST_F(Saving, KeptWorkIsFoundWhenItsFolderHasAnotherName)
{
    fs::create_directory(pathOf("hall"));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("hall/plan") + "\nLINE 1,0 2,0 \n");
    zorv_crash(false);
    close();
    // The path that was noted when the work was kept leads nowhere now, so the drawing has to be
    // found beside the kept file.
    fs::rename(pathOf("hall"), pathOf("old hall"));
    newDrawing();
    type("OPEN\n" + pathOf("old hall/plan") + "\n");
    EXPECT_TRUE(hasSaid("never saved"));
    close();
    newDrawing();
    // Opened by its own name, the kept work offers to replace the drawing; the offer must name the
    // present folder, not the old one.
    type("OPEN\n" + pathOf("old hall/plan_recover") + "\nQSAVE\n\nYes\n");
    EXPECT_EQ(linesIn("old hall/plan.dwg").size(), 2u) << said();
}

// He could only read the drawing while she had it, and his program crashed after her last save.
TEST_F(Saving, KeptWorkDoesntReplaceWhatAColleagueHasSavedMeanwhile)
{
    type("LINE 0,0 1,0 2,0 3,0 \nSAVEAS\n\n" + pathOf("hers") + "\nERASE ALL \nLINE 0,0 1,0 \nSAVEAS\n\n" +
         pathOf("plan") + "\nLINE 5,5 6,6 \n");
    // The file goes from one line to three while the drawing is open with two. Each count belongs
    // to one state: 3 is hers, 2 is the kept work, 1 is what he last saved.
    fs::copy_file(pathOf("hers.dwg"), pathOf("plan.dwg"), fs::copy_options::overwrite_existing);
    zorv_crash(false);
    close();
    if (originalOf(zr::fromUtf8(pathOf("plan_recover.dwg"))).empty())
        GTEST_SKIP() << "the file system takes no notes";
    newDrawing();
    expect(L"message", UiButton::Yes);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_TRUE(hasSaid("was saved since then"));
    EXPECT_EQ(linesOf(database()).size(), 2u);
    type("QSAVE\n");
    EXPECT_EQ(linesIn("plan.dwg").size(), 3u) << said();
}

TEST_F(Saving, WhatWasKeptOfAnExchangeFileIsSavedAsOne)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan.dwg") + "\nDXFOUT\n" + pathOf("plan.dxf") +
         "\nV\nR12\n16\nOPEN " + pathOf("plan.dxf") + "\nLINE 1,0 2,0 \n");
    zorv_crash(false);
    const std::string kept = pathOf("plan_recover.dwg");
    if (originalOf(zr::fromUtf8(kept)).empty())
        GTEST_SKIP() << "the file system takes no notes";
    close();
    // The kept file ends in ".dwg" and a "plan.dwg" lies beside it, but the work came from
    // "plan.dxf". The offered name has to follow the origin, not the ending.
    type("OPEN " + kept + "\nQSAVE\n\nYes\n");
    EXPECT_EQ(linesIn("plan.dwg").size(), 1u) << "another drawing";
    close();
    type("OPEN " + pathOf("plan.dxf") + "\n");
    EXPECT_EQ(linesOf(database()).size(), 2u);
    // The form of the exchange file is remembered too: it was R12 before the crash and is R12
    // again.
    EXPECT_EQ(database()->originalFileVersion(), zrdbRelease12);
}

TEST_F(Saving, AsksBeforeItOpensWhatAnotherProgramSaved)
{
    const ZrString path = zr::fromUtf8(pathOf("plan.dwg"));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const Lines drawn = linesOf(database());
    close();
    {
        ZrDbDatabase drawing(false, true);
        ASSERT_EQ(drawing.readDwgFile(path), Zorv::eOk);
        EXPECT_NE(zrdbSavingApplication(&drawing).find(L"registry_version=\"25.0\""), ZrString::npos);
        // The note of the writing program is replaced after reading and before writing, so the
        // file is sound in all else. Both the database and the file end with this block, before
        // the drawing is opened by command.
        zrdbiSetSaveAppInfo(&drawing, L"Another program");
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        ASSERT_EQ(zrdbSaveAsDwg(&drawing, *file), Zorv::eOk);
        ASSERT_EQ(file->close(), Zorv::eOk);
    }
    newDrawing();
    set(L"DWGCHECK", 1);
    expect(L"DrawingOpen.ForeignDWGFile", 1002);
    type("OPEN " + pathOf("plan") + "\n");
    // The first answer leaves the file closed, the second opens it.
    EXPECT_TRUE(linesOf(database()).empty());
    expect(L"DrawingOpen.ForeignDWGFile", 1001);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
}

TEST_F(Saving, AuditsMendTheDrawingInOneStep)
{
    type("LINE 0,0 1,0 2,5 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    set(L"AUDITCTL", 1);
    said();
    type("AUDIT y\n");
    EXPECT_TRUE(hasSaid("Errors found: 0"));
    ZrDbStub* const line = zrdbSpaceOf(database()->modelSpaceId())->first();
    // Returns a reference to the entity's own pointer, so that the test can put a wrong layer
    // there past all checks.
    const auto layerOf = [](ZrDbStub* stub) -> ZrDbStub*& {
        return static_cast<ZrDbEntity*>(stub->slowObject())->impEntity()->layer;
    };
    // The line is its own layer now: an object that exists but is none of the kind that belongs
    // there.
    layerOf(line) = line; // as only a fault of the program could do
    type("AUDIT n\n");
    // Without leave to mend, the fault is counted and stays, which is why the next audit finds it
    // again.
    EXPECT_TRUE(hasSaid("Errors found: 1, mended: 0"));
    type("AUDIT y\n");
    EXPECT_TRUE(hasSaid("Errors found: 1, mended: 1"));
    EXPECT_EQ(layerOf(line), static_cast<ZrDbStub*>(database()->layerZero()));
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    // With AUDITCTL on, the report lies beside the drawing under its name. It was written during
    // the audits, so it can be read here.
    std::ifstream report(pathOf("plan.adt"));
    const std::string text{std::istreambuf_iterator<char>(report), {}};
    EXPECT_NE(text.find("no layer"), text.npos);
    EXPECT_NE(text.find("page 1"), text.npos);
    set(L"AUDITCTL", 0);
}

// Objects are read when they are drawn first, long after the file was found sound.
TEST_F(Saving, FilesStayWhoseObjectsCouldNotBeRead)
{
    type("VSCURRENT Hidden\nLINE 0,0 1,0 \nEXTRUDE L \n2\n");
    {
        const ZrDbObjectPointer<ZrDbSurface> surface(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->last(true)), ZrDb::kForWrite);
        zr::SurfaceRecipe recipe = surface->recipe();
        // The recipe becomes longer than a reader accepts, while the file around it stays sound.
        // The surface is closed at the end of this block, before SAVEAS writes it.
        recipe.numbers.resize(100); // no version knows so many
        ASSERT_EQ(surface->follow(recipe), Zorv::eOk);
    }
    type("SAVEAS\n\n" + pathOf("plan") + "\n");
    const std::string copy = pathOf("copy.dwg");
    fs::copy_file(pathOf("plan.dwg"), copy);
    const auto size = fs::file_size(copy);
    said();
    type("OPEN " + copy + "\n");
    EXPECT_TRUE(hasSaid("One object of this drawing could not be read"));
    // QSAVE turns to a new name by itself, because saving over the copy would drop the surface for
    // good. "rest" has the old line and the new one.
    type("LINE 5,5 6,6 \nQSAVE\n\n" + pathOf("rest") + "\n");
    EXPECT_EQ(fs::file_size(copy), size);
    EXPECT_EQ(linesIn("rest.dwg").size(), 2U);
}

TEST_F(Saving, AuditsFindNothingWrongWhereAFollowerWasErased)
{
    // The loft follows the two lines it was made from. Once it is erased, what they still know of
    // it must not count as an error, neither here nor after a round through the file.
    type("LINE 0,8 3,8.5 \nLINE 0,7,1 3,7.5,2 \nSURFACEASSOCIATIVITY\n1\nLOFT 0,8 0,7,1 \n\nERASE Last \n");
    type("AUDIT n\n");
    EXPECT_TRUE(hasSaid("Errors found: 0"));
    type("SAVEAS\n\n" + pathOf("plan") + "\nOPEN " + pathOf("plan") + "\nAUDIT n\n");
    EXPECT_TRUE(hasSaid("Errors found: 0"));
}

TEST_F(Saving, AuditsLookAtVariablesAndBlocksInThemselves)
{
    type("LINE 0,0 1,0 \n");
    set(L"PDMODE", 0);
    {
        const ZrDbImpDatabase::Quiet quiet(database()->imp());
        // Written straight into the header, past the checks that set() would make.
        database()->imp()->header().setPdmode(5);
        std::array<ZrDbObjectId, 2> blocks;
        for (ZrDbObjectId& id : blocks) {
            auto* const block = new ZrDbBlockTableRecord;
            block->setName(&id == &blocks[0] ? L"A" : L"B");
            const ZrDbObjectPointer<ZrDbSymbolTable> table(database()->tableId(SymbolKind::Block),
                                                           ZrDb::kForWrite);
            ASSERT_EQ(table->add(id, block), Zorv::eOk);
            block->close();
        }
        for (const int i : {0, 1}) { // each shows the other, as only a fault of the program could do
            const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks[i], ZrDb::kForWrite);
            auto* const other = new ZrDbBlockReference({1, 1, 0}, {});
            ASSERT_EQ(block->appendZrDbEntity(other), Zorv::eOk);
            // The reference is appended first and turned to its block afterwards. A shows B and B
            // shows A, so whoever followed them would come to no end.
            static_cast<ZrDbImpBlockReference&>(*other->imp()).block = blocks[1 - i];
            other->close();
        }
    }
    type("AUDIT Yes\n");
    // One error is the variable and the other the ring, which is open as soon as one of the two
    // references is gone.
    EXPECT_TRUE(hasSaid("Errors found: 2, mended: 2"));
    EXPECT_EQ(variable<int>(L"PDMODE"), 0);
    type("AUDIT Yes\n");
    EXPECT_TRUE(hasSaid("Errors found: 0"));
}

TEST_F(Saving, ExchangeFilesAreWrittenAndOpened)
{
    type("LINE 0,0 1,0 2,5 \n");
    const Lines drawn = linesOf(database());
    type("SAVEAS\nDXF\n8\n" + pathOf("plan") + "\n");
    EXPECT_TRUE(fs::exists(pathOf("plan.dxf")));
    type("CIRCLE 3,3 1\nDXFOUT\n" + pathOf("more") + "\n\n");
    EXPECT_TRUE(fs::exists(pathOf("more.dxf")));

    // What can't be written whole leaves the old file.
    const auto size = fs::file_size(pathOf("more.dxf"));
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const rlimit small{1024, unlimited.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    for (const std::string& write : {"SAVEAS\nDXF\nObjects\nall\n\n\n" + pathOf("more") + "\ny\n",
                                     "DXFOUT\n" + pathOf("more") + "\ny\n\n"}) {
        type(write);
        EXPECT_TRUE(hasSaid("disk is full")) << write;
    }
    // Has to come before the attempts below, which must fail for the folder and not for the size.
    setrlimit(RLIMIT_FSIZE, &unlimited);
    type("DXFOUT\n" + pathOf("nowhere/more") + "\n\n");
    EXPECT_TRUE(hasSaid("There is no folder"));
    EXPECT_EQ(fs::file_size(pathOf("more.dxf")), size);
    EXPECT_FALSE(fs::exists(pathOf("more.dxf-new")));
    close();
    newDrawing();
    type("OPEN " + pathOf("plan.dxf") + "\n");
    EXPECT_TRUE(hasSaid("This exchange file has the current format."));
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dxf");
    EXPECT_EQ(linesOf(database()), drawn);
    type("LINE 5,5 6,6 \nU\n");
    EXPECT_EQ(linesOf(database()), drawn);

    // A damaged one: the line is named, and the drawing in front stays.
    fs::resize_file(pathOf("more.dxf"), fs::file_size(pathOf("more.dxf")) / 2);
    const int documents = documentCount();
    said();
    type("OPEN " + pathOf("more.dxf") + "\n");
    EXPECT_TRUE(hasSaid("damaged at line"));
    EXPECT_EQ(documentCount(), documents);
    EXPECT_EQ(linesOf(database()), drawn);
    expect(L"DWGRecovery.DamagedFile", 1001);
    type("OPEN " + pathOf("more.dxf") + "\n");
    EXPECT_EQ(documentCount(), documents + 1);
    close();
}

TEST_F(Saving, FormatsAreChosenByReleaseKindOrPlace)
{
    const struct {
        const char* typed;
        const char* file;
        int version;
    } cases[] = {{"SAVEAS\n2005\n", "a.dwg", 25},
                 {"+SAVEAS\nDrawing\n2010\n\n", "b.dwg", 29},
                 {"+SAVEAS\nNumber\n3\n\n", "c.dwg", 27},
                 {"+SAVEAS\nNumber\n-1\n\n", "d.dwg", 33}};
    type("LINE 0,0 1,0 \n");
    // The same drawing goes through all the formats, so each case also shows that the one before
    // it leaves nothing behind.
    for (const auto& c : cases) {
        type(c.typed + pathOf(c.file) + "\n");
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = ZrDwgFileHandle::open(zr::fromUtf8(pathOf(c.file)), 0, status);
        int version = 0, maintenance = 0;
        ASSERT_TRUE(file && file->getVersion(version, maintenance)) << c.typed;
        EXPECT_EQ(version, c.version) << c.typed;
    }
    type("+SAVEAS\nDXF\n2000\n\n\n" + pathOf("e") + "\n");
    EXPECT_TRUE(fs::exists(pathOf("e.dxf")));
    type("SAVE\n" + pathOf("f.dxf") + "\n8\n"); // the name says it
    EXPECT_TRUE(fs::exists(pathOf("f.dxf")));

    // Exchange files in text form name their version near the start; the search runs through the
    // whole file.
    const auto isOfRelease2000 = [&](const char* name) {
        std::ifstream file(pathOf(name));
        return std::string(std::istreambuf_iterator<char>(file), {}).find("ZR1015") != std::string::npos;
    };
    for (const char* const release : {"2000", "R14"}) { // of which there are no exchange files
        // The drawing goes back to 2018 first, so that the exchange file's format comes from the
        // typed release and not from the last round.
        type("SAVEAS\n2018\n" + pathOf("a") + "\ny\nSAVEAS\n" + release + "\n" + pathOf("h.dxf") + "\ny\n");
        EXPECT_TRUE(isOfRelease2000("h.dxf")) << release;
    }
    EXPECT_TRUE(hasSaid("no exchange files of release R14"));

    type("SAVEAS\n2018\n" + pathOf("g") + "\nSAVEAS\n2000\n" + pathOf("g") + "\nn\n");
    Zorv::ErrorStatus status = Zorv::eOk;
    int version = 0, maintenance = 0;
    ZrDwgFileHandle::open(zr::fromUtf8(pathOf("g.dwg")), 0, status)->getVersion(version, maintenance);
    // The no has left the newer file in place, although it is the drawing's own.
    EXPECT_EQ(version, 33); // an older format knows less, so it asks
}

// Selected objects in an exchange file are no copy of the drawing.
TEST_F(Saving, SomeObjectsDontStandForTheDrawing)
{
    type("LINE 0,0 1,0 \nLINE 5,5 6,6 \nSAVEAS\nDXF\nObjects\nL\n\n8\n" + pathOf("part") + "\n");
    EXPECT_TRUE(fs::exists(pathOf("part.dxf")));
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    EXPECT_NE(variable<std::string>(L"DWGNAME"), "part.dxf");

    // In its own file neither: whoever closes the drawing now would lose the rest.
    const std::string plan = pathOf("plan.dwg"), exchanged = pathOf("plan.dxf");
    for (const auto& [file, write] : {std::pair(plan, "-LAYOUT SA Layout1\n" + plan + "\ny\ny\n"),
                                      {plan, "-WBLOCK\n" + plan + "\ny\n\n0,0\nL\n\ny\nU\n"},
                                      {exchanged, "SAVEAS\nDXF\nObjects\nL\n\n\n" + exchanged + "\ny\n"}}) {
        // Begins with a whole save, so DBMOD is 0 and the file is the drawing's own. Only then
        // does it mean something that the partial write sets DBMOD again.
        type("SAVEAS\n" + std::string(file == plan ? "2018\n" : "DXF\n\n") + file + "\ny\n");
        ASSERT_EQ(variable<int>(L"DBMOD"), 0) << write;
        type(write);
        EXPECT_NE(variable<int>(L"DBMOD"), 0) << write;
        // QSAVE must write the whole drawing over the part; opened again, the file has both lines.
        type("QSAVE\nOPEN\n" + file + "\n");
        EXPECT_EQ(variable<int>(L"DBMOD"), 0) << write;
        EXPECT_EQ(linesOf(database()).size(), 2U) << write;
    }
}

TEST_F(Saving, NeverWritesAProtectedDrawingInTheClearUnasked)
{
    type("LINE 0,0 1,0 \n");
    zrdbSetSecurityParams(database(), {ZrDbSecurityParams::Password, {}});
    type("SAVEAS\n2018\n" + pathOf("plan") + "\n");
    EXPECT_TRUE(hasSaid("protected by a password"));
    type("SAVEAS\n2000\n" + pathOf("plan") + "\n"); // nobody agrees
    // Neither attempt has left a file, not even a partial one: a refusal has to come before
    // anything is written.
    EXPECT_EQ(fileCount(), 0u);
    expect(L"message", UiButton::Yes);
    type("SAVEAS\n2000\n" + pathOf("plan") + "\n");
    EXPECT_EQ(linesIn("plan.dwg").size(), 1u);
    type("SAVEAS\n2018\n" + pathOf("plan") + "\n");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
}

// What somebody types where nobody sees it; other questions have their careful answers.
class Secrets final : public UiBackend
{
public:
    // m_before has its value by now, since members are initialized before this body runs.
    // Otherwise the destructor would put this object back in place of the former backend.
    explicit Secrets(std::deque<const wchar_t*> typed) : m_typed(std::move(typed)) { setUiBackend(this); }
    ~Secrets() { setUiBackend(m_before); }

    int ask(UiQuestion& question) override { return question.unanswered; }
    std::optional<ZrString> askSecret(const ZrString&) override
    {
        // With nothing left to type there is no answer at all, which differs from an empty one.
        if (m_typed.empty())
            return {};
        const ZrString next = m_typed.front();
        m_typed.pop_front();
        return next;
    }
    // Tells whether all the lined-up words were asked for.
    std::size_t left() const { return m_typed.size(); }

private:
    UiBackend* const m_before = uiBackend();
    std::deque<const wchar_t*> m_typed;
};

TEST_F(Saving, DrawingsWithAPasswordOpenWithIt)
{
    const ZrString file = zr::fromUtf8(pathOf("plan.dwg"));
    // A new database for each attempt, so nothing of an earlier reading helps the next.
    const auto open = [](const ZrString& path, const wchar_t* password) {
        return ZrDbDatabase(false, true).readDwgFile(path, password);
    };
    // A file tells strangers something if its facts can be read or if it shows a thumbnail, both
    // without the password.
    const auto tellsStrangers = [&] {
        ZrDwgFacts facts;
        return zrdbReadFacts(file, facts) || !zrdbThumbnailOf(file).empty();
    };
    type("LINE 0,0 1,0 \n");
    {
        const Secrets typed({L"sesame", L"sesam"});
        type("PASSWORD\n");
        EXPECT_TRUE(hasSaid("two different passwords"));
    }
    type("SAVEAS\n\n" + pathOf("plan") + "\n");
    EXPECT_EQ(open(file, nullptr), Zorv::eOk);
    EXPECT_TRUE(tellsStrangers());
    set(L"ISAVEBAK", 1);
    type("LINE 5,5 6,6 \n");
    // Saves the drawing automatically while it has no password yet, so a readable copy lies on the
    // disk when the password is set.
    ASSERT_TRUE(SaveDrawingCommands(kAutoSave, SaveCaller::Command));
    const ZrString automatic = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()->temporaryFile();
    EXPECT_EQ(open(automatic, nullptr), Zorv::eOk);
    {
        const Secrets typed({L"sesame", L"sesame"});
        type("U\nPASSWORD\n");
        // Checked before QSAVE: setting the password has to deal with the automatic copy at once.
        EXPECT_EQ(open(automatic, nullptr), Zorv::ePasswordNeeded);
        type("QSAVE\n");
        EXPECT_EQ(typed.left(), 0u);
    }
    EXPECT_FALSE(tellsStrangers());
    // The attempts with a wrong password must come before the drawing is opened with the right
    // one, since from then on the program knows it.
    EXPECT_EQ(open(file, L"sesam"), Zorv::ePasswordNeeded);
    // The backup was a readable file until this save, and it must not stay one beside the
    // protected drawing.
    EXPECT_EQ(open(zr::fromUtf8(pathOf("plan.bak")), L"sesam"), Zorv::ePasswordNeeded);

    close();
    newDrawing();
    {
        // The question comes again after a word that doesn't fit, and capitals count: the last of
        // these opens the drawing.
        const Secrets typed({L"", L"Sesame", L"sesame"});
        type("OPEN " + pathOf("plan") + "\n");
        EXPECT_EQ(linesOf(database()).size(), 1u);
    }
    EXPECT_EQ(linesIn("plan.bak").size(), 1u);
    type("LINE 1,0 2,0 \nQSAVE\n"); // what was read goes over as it is
    EXPECT_EQ(open(file, nullptr), Zorv::eOk) << "the program knows the password by now";
    EXPECT_FALSE(tellsStrangers());
    fs::copy(pathOf("plan.dwg"), pathOf("damaged.dwg"));
    // One byte near the start is overwritten and the length stays. The file then has to be read in
    // the mode for recovery, where the password is still needed.
    std::fstream(pathOf("damaged.dwg"), std::ios::in | std::ios::out | std::ios::binary).seekp(14) << "x";
    ZrDbDatabase* recovered = nullptr;
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto handle =
        ZrDwgFileHandle::open(zr::fromUtf8(pathOf("damaged.dwg")), ZrDwgFileHandle::kRecover, status);
    ASSERT_TRUE(handle);
    EXPECT_EQ(zrdbReadDrawing(recovered, *handle, nullptr, L"sesame"), Zorv::eOk);
    EXPECT_EQ(linesOf(recovered).size(), 2u);
    // The reading made this database, and the test has to delete it.
    delete recovered;
    {
        const Secrets typed({L""});
        type("PASSWORD\nQSAVE\n");
    }
    EXPECT_TRUE(tellsStrangers());
    EXPECT_EQ(linesIn("plan.dwg").size(), 2u);
}

TEST_F(Saving, NothingOfAProtectedDrawingLeavesItInTheClearUnsaid)
{
    const auto open = [&](const char* name, const wchar_t* password) {
        return ZrDbDatabase(false, true).readDwgFile(zr::fromUtf8(pathOf(name)), password);
    };
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    {
        const Secrets typed({L"Tresor", L"Tresor"});
        type("PASSWORD\n");
    }
    constexpr int convert = 0;
    set(L"WBLOCKCREATEMODE", convert);
    type("-WBLOCK\n" + pathOf("all") + "\n*\n-WBLOCK\n" + pathOf("part") + "\n\n0,0\nALL\n\n");
    EXPECT_TRUE(hasSaid("opens with the password of this drawing"));
    EXPECT_TRUE(linesOf(database()).empty()) << "the written file takes their place, unasked";
    zorv_crash(false);
    // All three are tried without the password before the first is opened with it; in one common
    // loop, the first success could open the others too.
    for (const char* file : {"all.dwg", "part.dwg", "plan_recover.dwg"}) {
        EXPECT_EQ(open(file, nullptr), Zorv::ePasswordNeeded) << file;
        EXPECT_TRUE(zrdbThumbnailOf(zr::fromUtf8(pathOf(file))).empty()) << file;
    }
    for (const char* file : {"all.dwg", "part.dwg", "plan_recover.dwg"}) // the program knows it from now on
        EXPECT_EQ(open(file, L"Tresor"), Zorv::eOk) << file;
    for (const std::string& write :
         {"DXFOUT\n" + pathOf("whole") + "\n\n", "DXFOUT\n" + pathOf("some") + "\nE\nALL\n\n\n",
          "-WBLOCK\n" + pathOf("all.dxf") + "\n\n*\n"}) {
        // Exchange files can't take the password along. They are written all the same, and the
        // user is told.
        type(write);
        EXPECT_TRUE(hasSaid("anybody can read this copy")) << write;
    }
}

TEST_F(Saving, TellsOfObjectsThatAreTooLarge)
{
    using Output = zr::DrawingOutput;
    // The limits are static and would change the tests that follow. The old values are captured
    // here, before they are touched, and come back even if an assertion ends the test early.
    const ZrScopeGuard restore([all = Output::largestObject, old = Output::largestInOldVersions] {
        Output::largestObject = all;
        Output::largestInOldVersions = old;
    });
    std::string path = "PLINE\n";
    for (int i = 0; i < 1000; ++i)
        path += std::to_string(i * 1.37) + "," + std::to_string(i % 7 + 0.1) + "\n";
    type(path + "\n");
    // The thousand points of the polyline take more than 10000 bytes, so this one object is too
    // large for the old format.
    Output::largestInOldVersions = 10000;
    expect(L"Zorvexa.ExceededSizeLimit", 1001);
    type("SAVEAS\n2004\n" + pathOf("plan") + "\n");
    EXPECT_TRUE(hasSaid("ZrDbPolyline: "));
    EXPECT_EQ(fileCount(), 0u);
    ASSERT_EQ(zrdbLargeObjects(database()).size(), 1u);
    // Only 100 bytes above the polyline: it still fits but is near the limit, so the second
    // question comes as well. Both answers must be lined up before the command.
    Output::largestObject = zrdbLargeObjects(database())[0].size + 100;
    expect(L"Zorvexa.ExceededSizeLimit", 1002);
    expect(L"Zorvexa.NearingSizeLimit", 1002);
    type("SAVEAS\n2004\n" + pathOf("plan") + "\n");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    EXPECT_EQ(variable<int>(L"LARGEOBJECTSUPPORT"), 1);
    set(L"LARGEOBJECTSUPPORT", 0);
}

// As a file server does it for one of its clients.
TEST_F(Saving, OpensACopyOfWhatAServerKeepsForSomebodyElse)
{
    type("LINE 0,0 1,0 2,5 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const Lines drawn = linesOf(database());
    close();
    newDrawing();
    const auto open = [&](int answer) {
        // A lease for writing is granted only while nobody else has the file open, which is why
        // the drawing was closed before.
        const int file = ::open(pathOf("plan.dwg").c_str(), O_RDWR);
        // The kernel sends SIGIO when somebody opens a file under a lease; unhandled, it would end
        // the process.
        signal(SIGIO, SIG_IGN);
        ASSERT_EQ(fcntl(file, F_SETLEASE, F_WRLCK), 0);
        std::thread client([&] {
            // The lease is held until the program has run into it, and then given back by the
            // other thread, as the main one is busy with the command.
            std::this_thread::sleep_for(std::chrono::milliseconds(300)); // it writes what it holds
            fcntl(file, F_SETLEASE, F_UNLCK);
        });
        if (answer)
            expect(L"message", answer);
        type("OPEN " + pathOf("plan") + "\n");
        client.join();
        ::close(file);
    };
    open(0);
    // Without an agreed answer nothing is opened; with a yes, a copy is, under a name of its own
    // and open to changes.
    EXPECT_TRUE(linesOf(database()).empty());
    open(UiButton::Yes);
    EXPECT_EQ(linesOf(database()), drawn);
    EXPECT_TRUE(variable<std::string>(L"DWGNAME").starts_with("plan Copy "));
    EXPECT_FALSE(document()->isReadOnly());
    type("QSAVE\n");
    EXPECT_EQ(linesIn(variable<std::string>(L"DWGNAME").c_str()), drawn);
}

TEST_F(Saving, ModulesHearOfIt)
{
    // Static, since the module's entry is a plain function and its lambda can't capture a local
    // variable.
    static int heard;
    zrrxAddBuiltInModule(L"listener.zcx", [](ZrRx::AppMsgCode message, void*) {
        heard += message == ZrRx::DrawingSaved;
        return 0;
    });
    inCommand([] { zrrxLoadModule(L"listener.zcx", false); });
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    // One save is one message, although several steps lead to the finished file.
    EXPECT_EQ(heard, 1);
    inCommand([this] {
        ZrString copy;
        EXPECT_TRUE(SaveCopyOfDWGForMail(zr::fromUtf8(folder.path()), copy));
        EXPECT_TRUE(fs::exists(zr::toUtf8(copy)));
        EXPECT_FALSE(SaveCopyOfDWGForMail(L"/nowhere", copy));
        zrrxUnloadModule(L"listener.zcx");
    });
}
