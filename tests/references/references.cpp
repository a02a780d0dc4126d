// Drawings that show others, as a user sees them.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <thread>

#include "application/current_drawing.h"
#include "blocks/insertion.h"
#include "commandtable/core_commands.h"
#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbXrefGraph.h"
#include "modules/commands/editing_services.h"
#include "modules/references/engine_questions.h"
#include "modules/references/inserting.h"
#include "modules/references/reference_changes.h"
#include "modules/references/watched_references.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "references/reference_changes.h"
#include "references/reference_command.h"
#include "references/reference_drop.h"
#include "references/watch_data.h"
#include "reporting/usage_client.h"
#include "runtime/utf8.h"
#include "runtime/ZrPoint.h"
#include "selection/preview_filter.h"
#include "settings/projects.h"
#include "support/pixels.h"
#include "support/seen_colours.h"
#include "support/temporary_folder.h"
#include "viewports/ZrViewport.h"

// What a module that is gone has drawn.
class DrawnByModule : public ZrDbLine
{
    // Declares the runtime type members that ZR_RX_CLASS below defines. They give the tests
    // rxInit() and desc(), with which the kind is made known and taken away again while the
    // program runs.
    ZR_RX_MEMBERS(DrawnByModule)
};
// The kind is described as a child of ZrDbLine, with a creator for new instances. This alone
// doesn't make it known: a test calls rxInit() first, posts an object, saves the file, and calls
// deleteZrRxClass() before that file is read again. Only in this order does the reader meet an
// object whose class nobody knows.
ZR_RX_CLASS(DrawnByModule, L"ZrDbLine", zrrxInstantiateClass<DrawnByModule>)

namespace
{
// The fixture of all tests here. Googletest builds a new one for each test, and with it a new
// TemporaryFolder, so names such as "site.dwg" can be used again and again without one test
// meeting the files of another. Most tests follow one path: type a drawing, put it away with
// keepAs(), attach it in the drawing that comes then, change something, and look at the picture or
// at what was said.
class References : public DrawnObjects
{
protected:
    // The name may lead through folders, as "refs/sub/pipes.dwg" does, but nothing is created
    // here: a test makes such folders itself before it saves into them.
    std::string pathOf(const std::string& name) const { return folder.path() + "/" + name; }

    // Where a point of the drawing lies in the picture, for tests that click.
    Pixel pixelAt(double x, double y)
    {
        // The viewport counts rows from the other edge than the picture does, so the row is turned
        // round. In a picture 400 rows high, row 0 becomes 399 and row 399 becomes 0; without the
        // "- 1" the first one would lie just outside.
        const auto place = GetCurVP()->displayToPixel({x, y});
        return {place.x, pictureHeight() - 1 - place.y};
    }

    // The drawing in front becomes that file, and a new one comes.
    void keepAs(const std::string& name)
    {
        // The empty answer takes what SAVEAS offers before it asks for the name. The file is
        // closed before the new drawing comes, so what a test types next goes into an empty
        // drawing and not into the file just written.
        type("SAVEAS\n\n" + pathOf(name) + "\n");
        close();
        newDrawing();
    }

    // Somebody else works on the file.
    void lengthen(const std::string& name)
    {
        // The file is read into a database of its own, not opened as a drawing of the session, and
        // is written back to the same path. So the session learns of the change only by looking at
        // the file. An ASSERT that fails here leaves just this helper; the test that called it
        // goes on.
        const ZrString path = zr::fromUtf8(pathOf(name));
        ZrDbDatabase drawing(false, true);
        ASSERT_EQ(drawing.readDwgFile(path), Zorv::eOk);
        // The line runs at the height of the one in most test files but to 20 instead of 10. A
        // test can thus tell old content from new by looking beyond x = 10.
        ASSERT_EQ(zrdbPostToDb(new ZrDbLine({0, 5, 0}, {20, 5, 0}), &drawing), Zorv::eOk);
        // The name comes back in the notice, as in "Changed: Site - anna".
        drawing.setLastSavedBy(L"anna");
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        ASSERT_EQ(zrdbSaveAsDwg(&drawing, *file), Zorv::eOk);
        ASSERT_EQ(file->close(), Zorv::eOk);
    }

    // To the drawing before the newest one.
    std::string noticeAfterReturn(int patience)
    {
        // The newest drawing comes to the front first, so that the second call is a real change of
        // drawing even if the older one was in front already. With two drawings open, this goes to
        // 2 and then to 1.
        activate(documentCount());
        activate(documentCount() - 1);
        return notice(patience);
    }

    // Workers look at the files, so it may take a moment. Empty: none came.
    std::string notice(int patience)
    {
        std::string all;
        // Each round lets the program work and then sleeps for 10 ms, because the workers need
        // real time as well. A patience of 20 therefore lasts at least 0.2 seconds and suits tests
        // that expect silence; 500 allows 5 seconds or more, but the loop ends as soon as a notice
        // is there.
        for (int i = 0; i < patience && all.find("Changed: ") == std::string::npos; ++i) {
            wait(1);
            // Texts are gathered over the rounds, since said() also takes away what it returns. A
            // notice that came among other messages is still found in the sum.
            all += said();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        const std::size_t start = all.find("Changed: ");
        // Just the line of the notice is returned, without its end. If no line end follows, find()
        // gives npos and substr() stops at the end of the text.
        return start == std::string::npos ? "" : all.substr(start, all.find('\n', start) - start);
    }

    const TemporaryFolder folder;
};

TEST_F(References, AreBoundBeforeTheirLinesAreUsed)
{
    // The offset is picked at 5,5, which lies on this line from 0,5 to 10,5. It belongs to the
    // reference by then, so OFFSET has no line of this drawing to work on and has to name the way
    // out.
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    // After the point, three empty answers take the defaults of the questions that follow. Other
    // tests write the same in one line, "0,0 1 1 0", which gives both scales and the rotation.
    type("-XREF\nA\n" + pathOf("site.dwg") + "\n0,0\n\n\n\n");
    type("OFFSET 1 5,5\n");
    EXPECT_TRUE(hasSaid("-XREF Bind"));
}

TEST_F(References, KeepTheirFilesWhenTheDrawingThatShowsThemIsSaved)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("-XREF\nA\n" + pathOf("site.dwg") + "\n0,0\n\n\n\n");
    keepAs("plan.dwg");
    // The drawing in front now shows plan.dwg, and site.dwg only through that. The refusal must
    // therefore look at references within references and not just at those attached here.
    type("-XREF\nA\n" + pathOf("plan.dwg") + "\n0,0\n\n\n\n");
    const std::string site = pathOf("site.dwg");
    const auto before = std::filesystem::file_size(site);
    // Three commands can write to a path that the user names, and each must refuse. The escape at
    // the end leaves whatever question is still open, so that the next round starts at the command
    // prompt.
    for (const std::string& typed : {"SAVEAS\n\n" + site + "\n\x1B", "SAVE\n" + site + "\n\x1B",
                                     "-WBLOCK\n" + site + "\nYes\n*\n\x1B"}) {
        said();
        type(typed);
        EXPECT_TRUE(hasSaid("is shown here as a reference")) << typed;
        // The message alone would not prove that nothing was written, so the size of the file is
        // compared as well.
        EXPECT_EQ(std::filesystem::file_size(site), before) << typed;
    }
}

TEST_F(References, AreDrawnWithTheirLayersAndFollowThemHere)
{
    // Two lines tell the layers apart: the level one lies on Walls, which is red, the upright one
    // on layer 0. What is done to Site|Walls below must show at 2,5 and leave 5,2 as it is.
    type("-LAYER Make Walls\nColor 1 Walls\n\n");
    type("LINE 0,5 10,5 \nCLAYER 0\nLINE 5,0 5,10 \n");
    keepAs("site.dwg");
    inCommand([&] {
        ZrDbObjectId block;
        EXPECT_EQ(zrdbAttachXref(block, database(), zr::fromUtf8(pathOf("site.dwg")), L"Site"), Zorv::eOk);
        pinsrt({}, L"Site");
    });
    type("-INSERT Site\n");
    EXPECT_TRUE(hasSaid("XREF attaches it once more"));
    // References are faded at first, so the red of the file doesn't come out as pure red. With
    // XDWGFADECTL at 0 the exact colours can be compared from here on.
    EXPECT_NE(colourAt(2, 5), Seen::red); // paler
    type("XDWGFADECTL 0\n");
    EXPECT_EQ(colourAt(2, 5), Seen::red);
    type("-LAYER Color 3 Site|Walls\n\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);
    EXPECT_EQ(colourAt(5, 2), Seen::white);
    type("-LAYER Freeze Site|Walls\n\nREGEN\n");
    EXPECT_EQ(colourAt(2, 5), Seen::nothing);
    type("-LAYER Thaw Site|Walls\n\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);
    // The reset takes the colour of the layer from the file again. It counts one layer, as
    // Site|Walls is the only one whose colour was changed here.
    type("-LAYER RESet Ltype\n\nColor 0,Site*\n\n\n");
    EXPECT_TRUE(hasSaid("reset: 1"));
    EXPECT_EQ(colourAt(2, 5), Seen::red);
    // Set to green once more, which differs from the red in the file. When plan.dwg is opened
    // again and shows green, the colour can only come from what plan.dwg itself has kept.
    type("-LAYER Color 3 Site|Walls\n\n");

    keepAs("plan.dwg");
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);

    close();
    // The file goes while no drawing shows it. Opening plan.dwg must still work and name the
    // reference that wasn't reached.
    std::filesystem::remove(pathOf("site.dwg"));
    said();
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_TRUE(hasSaid("Not reached: Site"));
}

// What lies on layer 0 of their drawing is seen where they are.
TEST_F(References, TakeNoRoomInTheViewWhereTheirLayerIsOff)
{
    type("LINE 50,50 90,90 \n");
    keepAs("site.dwg");
    // The layer SITE is current while the reference is attached, so the reference lies on it; its
    // content lies on layer 0 of its own file. That content has to vanish with SITE, although
    // layer 0 itself stays on.
    type("LINE 0,0 1,1 \n-LAYER M SITE\n\n-XREF A " + pathOf("site.dwg") +
         "\n0,0 1 1 0\n-LAYER S 0\nOFF SITE\n\nZOOM E\n");
    // With SITE off, only the line from 0,0 to 1,1 counts for the extents, and the view is less
    // than 2 high. With SITE on, the line up to 90,90 counts too, and the view must be higher than
    // 80.
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 2);
    type("-LAYER ON SITE\n\nZOOM E\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 80);
}

TEST_F(References, AreListedAmongTheBlocks)
{
    ZrDbObjectId block;
    // Each call puts the block it has attached into the same variable. After both calls it holds
    // that of Plan, which is the one unloaded further down.
    const auto attach = [&](const std::string& file, const wchar_t* name) {
        inCommand([&] {
            EXPECT_EQ(zrdbAttachXref(block, database(), zr::fromUtf8(pathOf(file)), name), Zorv::eOk);
            pinsrt({}, name);
        });
    };
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    attach("site.dwg", L"Site");
    keepAs("plan.dwg");
    attach("plan.dwg", L"Plan");
    said();
    type("-BLOCK\n?\n\n");
    std::string list = said();
    EXPECT_NE(list.find("\"Plan\": reference, shown"), std::string::npos) << list;
    EXPECT_NE(list.find("\"Site\": reference, shown"), std::string::npos) << list;
    ZrDbXrefGraph graph;
    EXPECT_EQ(zredGetCurDwgXrefGraph(graph), Zorv::eOk);
    // The three nodes are the drawing, Plan, and Site, which Plan brings along. Site isn't
    // attached here, yet it has a block of its own in this drawing and is listed as shown.
    EXPECT_EQ(graph.numNodes(), 3u) << "with the drawing itself";
    inCommand([&] { EXPECT_EQ(zrdbUnloadXref(block), Zorv::eOk); });
    type("-BLOCK\n?\n\n");
    list = said();
    EXPECT_NE(list.find("\"Plan\": reference, unloaded"), std::string::npos) << list;
    // Once Plan is unloaded, nothing refers to Site any longer. It is then listed as unused, not
    // as unloaded, since nobody unloaded it.
    EXPECT_NE(list.find("\"Site\": reference, unused"), std::string::npos) << list;
}

TEST_F(References, ChangeWhatIsSeenAndComeBackByUndo)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    ZrDbObjectId block;
    inCommand([&] {
        zrdbAttachXref(block, database(), zr::fromUtf8(pathOf("site.dwg")), L"Site");
        pinsrt({}, L"Site");
    });
    // Unloading, reloading and detaching each run within a command of their own, so that one U
    // takes back just one of them. The picture is looked at after each step, as it must follow the
    // database without a REGEN.
    inCommand([&] { EXPECT_EQ(zrdbUnloadXref(block), Zorv::eOk); });
    EXPECT_FALSE(isDrawnNear(2, 5));
    type("U\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    type("REDO\n");
    EXPECT_FALSE(isDrawnNear(2, 5));
    inCommand([&] { EXPECT_EQ(zrdbReloadXref(block), Zorv::eOk); });
    EXPECT_TRUE(isDrawnNear(2, 5));
    inCommand([&] { EXPECT_EQ(zrdbDetachXref(block), Zorv::eOk); });
    EXPECT_FALSE(isDrawnNear(2, 5));
    type("U\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    // EXPLODE must leave a reference alone. The line would be seen in either case, so the check
    // after it asks whether the block still has the database of the other drawing.
    type("EXPLODE all\n\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    EXPECT_FALSE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->xrefDatabase() == nullptr);
}

TEST_F(References, AreToldOnceWhenTheirFileHasChanged)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    ZrDbObjectId block;
    inCommand([&] { zrdbAttachXref(block, database(), zr::fromUtf8(pathOf("site.dwg")), L"Site"); });
    // A second drawing is needed, as the notice is looked for when the user comes back to the
    // older one. The reference was attached without being inserted, and its file is watched all
    // the same.
    newDrawing();
    EXPECT_EQ(noticeAfterReturn(20), "");
    lengthen("site.dwg");
    EXPECT_EQ(noticeAfterReturn(500), "Changed: Site - anna");
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->isXrefNotified());
    // The block is marked as notified by now, so a second return stays silent although the file is
    // still newer than what is shown. Reloading brings both to the same state again, and that is
    // silent as well.
    EXPECT_EQ(noticeAfterReturn(20), "");
    inCommand([&] { EXPECT_EQ(zrdbReloadXref(block), Zorv::eOk); });
    EXPECT_EQ(noticeAfterReturn(20), "");

    lengthen("site.dwg"); // by a program that says so
    // The program declares the change known before the user returns, so the state of the file at
    // this moment counts as told. The next change would be told again; that is why XREFNOTIFY is
    // switched off for the last check.
    inCommand([&] { EXPECT_EQ(zredSkipXrefNotification(database(), L"Site"), Zorv::eOk); });
    EXPECT_EQ(noticeAfterReturn(20), "");
    lengthen("site.dwg");
    type("XREFNOTIFY 0\n");
    EXPECT_EQ(noticeAfterReturn(20), "");
    type("XREFNOTIFY 2\n");
}

// They are left there when a symbol has been taken apart.
TEST_F(References, AskNothingForLooseAttributesOfTheOtherDrawing)
{
    // The definition of an attribute is left loose in the file, not made part of a block there.
    // When that file is attached, the definition must not lead to a question for a value: after
    // place, scales and rotation the command has to be over.
    type("ATTDEF \nPART\nPart\nA1\n1,1 1 0\nLINE 0,0 5,5 \n");
    keepAs("parts.dwg");
    type("-XREF Attach " + pathOf("parts.dwg") + "\n0,0 1 1 0\n");
    EXPECT_EQ(prompt(), "Command: ") << said();
}

TEST_F(References, AreLookedAtAgainWhileTheUserStaysInOneDrawing)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    lengthen("site.dwg");
    EXPECT_EQ(notice(20), "");
    // Three ways to put the drawing on paper, each with a file that has changed just before. The
    // references must be read anew for each without a remark that they are shown as they were.
    for (const std::string& plot : {"-PLOT\n\n\n\n\n" + pathOf("site.pdf") + "\n\n\n",
                                    "PSOUT\n" + pathOf("site.eps") + "\nE N M\nF\nA4\n",
                                    "-PUBLISH\nModel\nO\n" + pathOf("sheets.pdf") + "\n"}) {
        lengthen("site.dwg");
        type(plot);
        EXPECT_EQ(prompt(), "Command: ");
        EXPECT_FALSE(hasSaid("as they were")) << plot << said();
    }
    // The window from 11,4 to 13,6 touches nothing of the line as it was first drawn, which ends
    // at 10. It finds something only if the longer line has arrived in the open drawing too, not
    // just in the output.
    type("(if (ssget \"_C\" '(11 4) '(13 6)) (princ \"It is as long as on paper\"))\n");
    EXPECT_TRUE(hasSaid("It is as long")) << said();
    lengthen("site.dwg");
    // The waiting time is given in milliseconds: 6 times 60 times 1000. The user changes no
    // drawing here, so the passing of time is what makes the program look at the file again.
    constexpr int sixMinutes = 360'000;
    std::string told;
    for (int i = 0; i < 5 && told.empty(); ++i) { // one time finds it, the next one tells
        wait(sixMinutes);
        told = notice(100);
    }
    // The name is written small as in the file name, because no other one was given when it was
    // attached.
    EXPECT_EQ(told, "Changed: site - anna");
}

TEST_F(References, AreAttachedWhereTheyAreDropped)
{
    type("LINE 0,0 4,0 \n");
    keepAs("site.dwg");
    const ZrString path = zr::fromUtf8(pathOf("site.dwg"));
    // Stores the drawing with its place and scale, then runs the command that uses them, and
    // returns the extents of what came last into model space. The prompts say which of the stored
    // values the user is asked for instead.
    const auto drop = [&](unsigned prompts, const std::string& typed) {
        inCommand([&] {
            const ZrGePoint3d point(3, 4, 0);
            const ZrGeScale3d scale(2, 2, 2);
            zredXrefDrgpreset(L"Plan", path, &point, &scale, 0, prompts);
            zredUnZapDrginsert(1);
        });
        type("XDRGINSERT\n" + typed);
        EXPECT_EQ(prompt(), "Command: ");
        ZrDbExtents seen;
        const ZrDbObjectPointer<ZrDbEntity> last(zrdbSpaceOf(database()->modelSpaceId())->last());
        EXPECT_TRUE(last && last->getGeomExtents(seen) == Zorv::eOk);
        return seen;
    };
    // The line from 0,0 to 4,0 is doubled and placed at 3,4, so it ends at 3 + 2 * 4 = 11. When
    // the place is asked for and 1,1 is typed, the scale stays as stored, and the end is 1 + 8 =
    // 9.
    EXPECT_EQ(drop(0, "").maxPoint(), ZrGePoint3d(11, 4, 0));
    EXPECT_EQ(drop(InsertPrompt::Place, "1,1\n").maxPoint(), ZrGePoint3d(9, 1, 0));
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("Plan"));
    said();
    // The command has used up what was stored, so its name is unknown until the next drop.
    type("XDRGINSERT\n"); // only after a drop
    EXPECT_TRUE(hasSaid("Unknown command \"XDRGINSERT\""));
}

TEST_F(References, AreAttachedChangedAndBoundByTyping)
{
    type("-LAYER Make Walls\n\nLINE 0,5 10,5 \nCIRCLE 5,5 1\n");
    keepAs("site.dwg");
    // The drawing has a layer Walls of its own before the file with a Walls comes, which matters
    // for the two ways of binding below. Nobody made the layer Others: attaching has to create it.
    type("-LAYER Make Walls\n\nCLAYER 0\nXREFLAYER Others\n");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    const auto layerOfLast = [this] {
        said();
        type("LIST Last\n\n");
        return hasSaid("Others");
    };
    EXPECT_TRUE(layerOfLast());
    said();
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("\"site\"                            Attachment   " + pathOf("site.dwg")));

    type("-BLOCK ?\n\n");
    EXPECT_TRUE(hasSaid("\"site\": reference, shown"));
    type("-INSERT ?\n\n");
    EXPECT_TRUE(hasSaid("0 blocks"));
    type("(princ (tblsearch \"BLOCK\" \"site\"))\n"); // programs tell it from blocks, too
    EXPECT_TRUE(hasSaid("(70 . 4) (10 0.0 0.0 0.0) (1 . " + pathOf("site.dwg") + ")"));
    // A new block "site", or an insertion that redefines it from a file, would replace the
    // definition that holds the path. Both are refused.
    type("-BLOCK site\n"); // would lose the way to the file
    EXPECT_TRUE(hasSaid("can't be replaced"));
    type("-INSERT site=" + pathOf("site.dwg") + "\n");
    EXPECT_TRUE(hasSaid("can't be replaced"));

    // The top of the circle around 5,5 with radius 1. Clicking there with the centre snap must
    // give 5,5, so the snap has gone through the reference to the circle inside. The position is
    // worked out before LINE starts.
    const Pixel rim = pixelAt(5, 6);
    type("LINE CEN\n"); // snaps go into references
    click(rim);
    type("0,0 \nLIST Last\n\n");
    EXPECT_TRUE(hasSaid("From: X=5.0000  Y=5.0000"));
    type("ERASE Last\n\n");

    // A layer of a reference can't become the current one. The cancel leaves the question that
    // stays open after the refusal.
    type("CLAYER site|Walls\n");
    cancel();
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "0");

    type("-XREF Unload *\n");
    EXPECT_FALSE(isDrawnNear(2, 5));
    type("-XREF Reload site\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    type("-XREF pathType site\nNone\n-XREF ? \n");
    EXPECT_TRUE(hasSaid("Attachment   site.dwg"));

    // Binding works with what has been loaded. The file is removed first to show that it isn't
    // read again.
    std::filesystem::remove(pathOf("site.dwg"));
    type("-XREF Bind site\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("References: 0"));
    type("-LAYER ? \n\n");
    EXPECT_TRUE(hasSaid("site$0$Walls"));
    // The four steps taken back are the list of layers, the list of references, the binding, and
    // the list before that. Then the reference is there again, still loaded although its file is
    // gone, and can be bound in the other way.
    type("U\nU\nU\nU\n"); // the lists are steps too
    type("BINDTYPE 1\n-XREF Bind site\n-LAYER ? \n\n");
    const std::string layers = said();
    EXPECT_EQ(layers.find("site|"), std::string::npos) << layers;
    // Bound, it is a block like others, so EXPLODE takes it apart and the lines remain.
    type("EXPLODE all\n\n");
    EXPECT_TRUE(isDrawnNear(2, 5));

    type("-XREF Attach nowhere.dwg\n");
    cancel();
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("References: 0"));
}

// Programs keep with a wall on which layer its doors belong.
TEST_F(References, BoundNameTheirLayersInDataOfProgramsAsTheyAreNow)
{
    // The line carries the name of its layer twice: as its own layer and, under group 1003, in the
    // data of the application DOORS. Group 1003 is the one for layer names in such data, so
    // binding can find it there and rename it along with the layer.
    type("(regapp \"DOORS\")\n-LAYER N Walls\n\n(entmake '((0 . \"LINE\") (8 . \"Walls\") (10 0 0 0) (11 9 9 "
         "0) (-3 "
         "(\"DOORS\" (1003 . \"Walls\")))))\n");
    keepAs("site.dwg");
    // BINDTYPE 0 gives layers the name of the reference as a prefix, BINDTYPE 1 brings them in
    // under their own names. The data must follow in both cases.
    for (const auto& [kind, layer] : {std::pair("0", "site$0$Walls"), {"1", "Walls"}}) {
        type("BINDTYPE " + std::string(kind) + "\n-XREF Attach " + pathOf("site.dwg") +
             "\n0,0 1 1 0\n-XREF Bind site\nEXPLODE all\n\n(entget (entlast) '(\"DOORS\"))\n");
        EXPECT_TRUE(hasSaid("(1003 . \"" + std::string(layer) + "\")")) << said();
        // The pieces and the blocks are removed, so that the next round can attach a reference
        // named "site" again.
        type("ERASE all\n\nPURGE B *\nN\n");
    }
    type("BINDTYPE 0\n");
}

// Exchange files bring layers "EG/OG", which nobody could type.
TEST_F(References, GiveAwayLayersWithWhateverLettersTheseHave)
{
    // The smallest file that does it: one line from 0,5 to 9,5 and no table of layers. The layer
    // comes into being because the line names it, and so no check of typed names ever sees the
    // slash.
    std::ofstream(pathOf("plan.dxf")) << "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\nEG/OG\n10\n0\n20\n5\n11\n9\n"
                                         "21\n5\n0\nENDSEC\n0\nEOF\n";
    type("DXFIN\n" + pathOf("plan.dxf") + "\n");
    keepAs("site.dwg");
    // The reference is renamed as well, so its layer is "hall|EG/OG" when it is bound. New names
    // must be built from the present name of the reference, not from that of the file.
    type("-XREF A " + pathOf("site.dwg") + "\n0,0 1 1 0\n-RENAME B\nsite\nhall\n");
    const std::pair<const char*, const char*> cases[] = {{"-XREF B hall\n", "\"hall$0$EG/OG\""},
                                                         {"-XBIND LA\nhall|EG/OG\n", "\"hall$0$EG/OG\""},
                                                         {"BINDTYPE 1\n-XREF B hall\n", "\"EG/OG\""}};
    for (const auto& [typed, layer] : cases) {
        said();
        // The mark is set before each case and gone back to after it, so that each case starts
        // with the same loaded reference.
        type("UNDO M\n" + std::string(typed) + "-LAYER ? \n\n");
        EXPECT_TRUE(hasSaid(layer)) << typed;
        type("UNDO B\n");
    }
}

TEST_F(References, GiveAwayTheBlockThatIsNamedWhole)
{
    type("CIRCLE 0,0 1\n-BLOCK\nDoor [1]\n0,0\nL\n\nCIRCLE 0,0 2\n-BLOCK\nDoor 1\n0,0\nL\n\n");
    keepAs("site.dwg");
    // In a pattern, [1] stands for the single character 1, so "Door [1]" read as a pattern would
    // match the block "Door 1". A block that bears exactly the typed name goes first, and the
    // other one must not come along.
    type("-XREF A " + pathOf("site.dwg") + "\n0,0 1 1 0\n-XBIND B\nsite|Door [1]\n");
    ZrDbObjectId id;
    EXPECT_EQ(SymUtil::getSymbolId(SymUtil::kBlock, L"site$0$Door [1]", id, curDwg), Zorv::eOk);
    EXPECT_NE(SymUtil::getSymbolId(SymUtil::kBlock, L"site$0$Door 1", id, curDwg), Zorv::eOk);
}

// The drawing may show the same file elsewhere, under the name that the overlay has.
TEST_F(References, AreBoundWithoutTheOverlaysThatNobodySaw)
{
    type("LINE 0,0 5,5 \n");
    keepAs("overlay.dwg");
    const std::string overlay = pathOf("overlay.dwg"), place = "\n0,0 1 1 0\n";
    // The block takes in both the circle and the overlay. The overlay is thus hidden inside a
    // block of the middle drawing, where binding must leave it out too.
    type("CIRCLE 2,7 1\n-XREF _Overlay " + overlay + place + "-BLOCK mark\n0,0\nALL\n\n-INSERT mark" + place);
    keepAs("middle.dwg");
    // The other way to the same block: it is bound alone, its reference is detached, and the block
    // is inserted under its new name. That name has the prefix with BINDTYPE 0 and none with
    // BINDTYPE 1.
    const std::string bindMark = "-XBIND _Block middle|mark\n-XREF _Detach middle\n-INSERT ";
    const std::string cases[] = {"BINDTYPE 0\n-XREF _Bind middle\n", "BINDTYPE 1\n-XREF _Bind middle\n",
                                 "BINDTYPE 0\n" + bindMark + "middle$0$mark" + place,
                                 "BINDTYPE 1\n" + bindMark + "mark" + place};
    for (const std::string& bind : cases) {
        newDrawing();
        // The same overlay file is attached here itself, moved by 5. Its line then runs from 5,0
        // to 10,5 and through 7,2. The overlay in the middle drawing would run through 2,2, where
        // nothing may appear; the circle around 2,7 passes through 3,7.
        type("-XREF _Attach " + overlay + "\n5,0 1 1 0\n-XREF _Attach " + pathOf("middle.dwg") + place +
             bind);
        EXPECT_TRUE(isDrawnNear(3, 7)) << bind;
        EXPECT_TRUE(isDrawnNear(7, 2)) << bind;
        EXPECT_FALSE(isDrawnNear(2, 2)) << bind;
        said();
        type("-XREF ?\n\n");
        // The one that is left is the drawing's own attachment of overlay.dwg. It must not be
        // merged with the overlay of the same name that was dropped.
        EXPECT_TRUE(hasSaid("References: 1")) << bind;
    }
    type("BINDTYPE 0\n");
}

TEST_F(References, KeepTheLinetypesOfTheirLayersWhereTheDrawingHasThese)
{
    type("-LINETYPE L\nDASHED,GAS_LINE\n\n\n-LAYER M\nWALL\nL DASHED\n\n\nLINE 0,5 10,5 \n");
    keepAs("site.dwg");
    // DASHED exists on both sides, so the layer WALL that comes in has to be led to the linetype
    // that is already here. GAS_LINE comes along as new.
    type("-LINETYPE L\nDASHED\n\n\nBINDTYPE 1\n-XREF A " + pathOf("site.dwg") +
         "\n0,0 1 1 0\n-XREF B site\nBINDTYPE 0\n");
    said();
    type("(cdr (assoc 6 (entget (tblobjname \"LAYER\" \"WALL\"))))\n");
    EXPECT_TRUE(hasSaid("\"DASHED\""));
    // GAS_LINE contains letters, and group 340 leads to the text style they are written in. After
    // merging, that must be a style of this drawing; a pointer into the other drawing would give
    // no name here.
    type("(cdr (assoc 2 (entget (cdr (assoc 340 (entget (tblobjname \"LTYPE\" \"GAS_LINE\")))))))\n");
    EXPECT_TRUE(hasSaid("\"Standard\"")) << "that of its letters";
}

TEST_F(References, KeepWhatViewsMakeOfTheirLayersOnceTheyAreBound)
{
    type("-LAYER\nM\nFURN\n\nCIRCLE 5,4 2\n");
    keepAs("site.dwg");
    // Both ways to bring a layer in are tried, the whole reference and the single layer, each with
    // a free and a used layer of the same name in the drawing.
    for (const std::string bind : {"-XREF B site\n", "-XBIND LA\nsite|FURN\n"})
        for (const bool isFree : {true, false}) {
            newDrawing();
            // Each round makes its own FURN, and unless it is to be free, a line is drawn on it.
            // The viewport then freezes site|FURN and gives it colour 1, and these settings hang
            // on the layer of the reference that is about to be merged away.
            type("-LAYER\nM\nFURN\n\n" + std::string(isFree ? "" : "LINE 0,0 1,1 \n") + "CLAYER 0\n-XREF A " +
                 pathOf("site.dwg") +
                 "\n0,0 1 1 0\n-LAYOUT S Layout1\nMVIEW 1,1 9,7\nVPLAYER F\nsite|FURN\nA\n\n"
                 "VPLAYER C 1\nsite|FURN\nA\n\nBINDTYPE 1\n" +
                 bind + "BINDTYPE 0\n");
            ZrDbObjectId own;
            SymUtil::getSymbolId(SymUtil::kLayer, L"FURN", own, curDwg);
            const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(own);
            ASSERT_TRUE(layer);
            // If nothing lay on the drawing's own layer, it takes over what the viewports had set
            // for that of the reference. If the drawing uses it already, it stays without
            // overrides and unfrozen, as its own objects would change their looks otherwise.
            EXPECT_EQ(layer->hasAnyOverrides(), isFree) << bind;
            EXPECT_EQ(std::ranges::any_of(
                          curDwg->getViewportArray(),
                          [&](ZrDbObjectId view) {
                              return ZrDbObjectPointer<ZrDbViewport>(view)->isLayerFrozenInViewport(own);
                          }),
                      isFree)
                << bind;
        }
}

TEST_F(References, AreBoundWithThoseThatOnlyTheyShow)
{
    type("-LAYER M WOOD\nC 1 WOOD\n\nLINE 0,0 5,5 \n");
    keepAs("table.dwg");
    type("CIRCLE 5,5 2\n-XREF _Attach " + pathOf("table.dwg") + "\n0,0 1 1 0\n");
    keepAs("house.dwg");
    type("-XREF _Attach " + pathOf("house.dwg") + "\n0,0 1 1 0\n");
    said();
    // Table is shown only by house, so binding house takes it along. When the star then comes to
    // table itself, that one is no reference any more and must not be reported as missing.
    type("-XREF _Bind *\n");
    EXPECT_FALSE(hasSaid("isn't loaded")) << "it came with the house";
    // The picture is taken after the binding, when the fading of references is gone. Undo and redo
    // must lead back to exactly this one.
    const Imvel::Image bound = picture(); // nothing is pale any more
    type("U\nREDO\n");
    EXPECT_EQ(picture(), bound);
    type("-XREF ?\n\n");
    EXPECT_TRUE(hasSaid("References: 0"));
}

TEST_F(References, AreBoundThoughTheyShowTheDrawingItself)
{
    const std::string first = pathOf("first.dwg"), second = pathOf("second.dwg"), place = "\n0,0 1 1 0\n";
    type("LINE 0,0 5,5 \n");
    keepAs("first.dwg");
    type("CIRCLE 5,5 2\n-XREF _Attach " + first + place + "SAVEAS\n\n" + second + "\n");
    close();
    // This closes the ring: second.dwg shows first.dwg already, and now first.dwg shows
    // second.dwg. Binding first in second.dwg comes across second.dwg again and has to end there,
    // with no reference left.
    type("OPEN\n" + first + "\n-XREF _Attach " + second + place + "QSAVE\n");
    close();
    type("OPEN\n" + second + "\n-XREF _Bind first\n");
    said();
    type("-XREF ?\n\n");
    EXPECT_TRUE(hasSaid("References: 0"));
}

// From the folder of the file, which may lie anywhere; and so do those that only these show.
TEST_F(References, AreFoundFromExchangeFiles)
{
    std::filesystem::create_directories(pathOf("refs/sub"));
    type("LINE 0,0 5,5 \n");
    keepAs("refs/sub/pipes.dwg");
    // Three levels are built: site.dwg shows refs/house.dwg, and that one shows
    // refs/sub/pipes.dwg. Each lies in another folder, so a path taken from the wrong folder finds
    // nothing.
    type("SAVEAS\n\n" + pathOf("refs/house.dwg") + "\n-XREF _Attach " + pathOf("refs/sub/pipes.dwg") +
         "\n0,0 1 1 0\nQSAVE\n");
    close();
    newDrawing();
    type("SAVEAS\n\n" + pathOf("site.dwg") + "\n-XREF _Attach " + pathOf("refs/house.dwg") +
         "\n0,0 1 1 0\nDXFOUT " + pathOf("site.dxf") + "\n\n");
    close();
    newDrawing();
    said();
    type("DXFIN " + pathOf("site.dxf") + "\n");
    EXPECT_FALSE(hasSaid("can't be found"));
    type("-XREF ?\n\n");
    const std::string list = said();
    EXPECT_NE(list.find(pathOf("refs/house.dwg")), std::string::npos)
        << "this drawing has no folder yet: " << list;
    // House and the pipes within it. Since the new drawing has never been saved, it has no folder
    // to start a relative path from, and house is listed with its whole path.
    EXPECT_NE(list.find("References: 2"), std::string::npos) << list;

    // Unloading is a choice of the user and has to survive the exchange file. The reference comes
    // back marked as unloaded and isn't read.
    type("-XREF _Unload house\nDXFOUT " + pathOf("hidden.dxf") + "\n\n");
    close();
    newDrawing();
    type("DXFIN " + pathOf("hidden.dxf") + "\n-XREF ?\n\n");
    EXPECT_TRUE(hasSaid("(unloaded)")) << "the user doesn't want to see it";
}

TEST_F(References, ComeAlongWithLayoutsOfTemplates)
{
    type("CIRCLE 5,5 2\n");
    keepAs("title.dwg");
    type("-LAYOUT _Rename Layout1\nSheet\n-LAYOUT _Set Sheet\n-XREF _Attach " + pathOf("title.dwg") +
         "\n0,0 1 1 0\n");
    keepAs("sheets.dwg");
    type("-LAYOUT _Template " + pathOf("sheets.dwg") + "\nSheet\n-LAYOUT _Set Sheet\n");
    // The picture is taken right after the layout has come from the template. If reloading changes
    // next to nothing, the reference was loaded along with the layout. The unloading at the end
    // proves that the circle was seen at all, since otherwise both pictures could be equally
    // empty.
    const Imvel::Image seen = painted();
    type("-XREF _Reload title\nREGENALL\n");
    EXPECT_LT(differentPixels(seen, painted()), 10) << "it is there at once";
    type("-XREF _Unload title\n");
    EXPECT_GT(differentPixels(seen, painted()), 100);
}

TEST_F(References, StandInOldFilesAsTheyAreClipped)
{
    type("-LAYER M WALL\n\nLINE 0,0 10,0 \nLINE 0,9 10,9 \n");
    keepAs("part.dwg");
    newDrawing();
    // The clip runs from -1,-1 to 4,5. Of the line on 0 it leaves the part up to x = 4, and the
    // line on 9 falls outside it.
    type("-XREF _Attach " + pathOf("part.dwg") + "\n0,0 1 1 0\nXCLIP ALL \nN\nR -1,-1 4,5\nDXFOUT " +
         pathOf("old.dxf") + "\nV R12\n16\n");
    EXPECT_FALSE(hasSaid("Bind them first")) << "nothing is left out";
    newDrawing();
    type("DXFIN " + pathOf("old.dxf") + "\n");
    said();
    type("LIST ALL \n");
    const std::string listed = said();
    EXPECT_NE(listed.find("1 found"), std::string::npos) << listed;
    EXPECT_NE(listed.find("PART_WALL"), std::string::npos) << listed;
    // What the old format gets is the visible geometry: a single object of length 4, not the whole
    // line of 10. Its layer is written with "_" in place of the bar.
    EXPECT_NE(listed.find("Length: 4"), std::string::npos) << listed;
}

TEST_F(References, TellWhatCantBeBound)
{
    DrawnByModule::rxInit();
    inApplication([&] {
        EXPECT_EQ(zrdbPostToDb(new DrawnByModule, database()), Zorv::eOk);
        EXPECT_EQ(zrdbPostToDb(new ZrDbLine({0, 5, 0}, {10, 5, 0}), database()), Zorv::eOk);
    });
    keepAs("site.dwg");
    // The class may go only after the file is written, as saving needs it, and must go before the
    // file is attached, so that the object is read without its class.
    deleteZrRxClass(DrawnByModule::desc());
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    // With this flag a program learns by the status that something was left out, yet the binding
    // is done and the line of a known kind is there. The typed command decides otherwise: it
    // leaves the reference as it is, which is why the list still ends with the file.
    inCommand(
        [] { EXPECT_EQ(zredXrefBind(L"site", false, true, BindFlag::TellsUnknown), Zorv::eProxiesSkipped); });
    EXPECT_TRUE(isDrawnNear(2, 5));
    type("U\n-XREF Bind site\n-XREF ? \n");
    EXPECT_TRUE(hasSaid("site.dwg\n")) << "who types it loses nothing";
}

TEST_F(References, TellWhatStaysAsItsModuleIsMissing)
{
    DrawnByModule::rxInit();
    inApplication([&] { EXPECT_EQ(zrdbPostToDb(new DrawnByModule, database()), Zorv::eOk); });
    type("LINE 0,0 5,5 \n");
    keepAs("site.dwg");
    deleteZrRxClass(DrawnByModule::desc());
    // The object is still in the drawing but can't be moved without its module. MOVE goes on with
    // the line and counts the one that stays behind.
    type("OPEN " + pathOf("site.dwg") + "\nMOVE ALL\n\n0,0 0,1\n");
    EXPECT_TRUE(hasSaid("doesn't know their kind: 1"));
}

TEST_F(References, HaveNamesAndPlacesAsTheUserWants)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    std::filesystem::create_directory(pathOf("later"));
    type("LINE 5,0 5,10 \n");
    keepAs("later/site.dwg");
    std::ofstream(pathOf("x.dxf")) << "no drawing";

    // The name before the equals sign is given to the reference instead of that of the file. Two
    // points follow on the next line, so it is placed twice.
    type("XREFLAYER Others\n-XREF Attach north=" + pathOf("site.dwg") + "\nREpeat Yes No No\n");
    type("0,0 1 1 0 0,3 \n");
    // Without an ending, the drawing of that name is found.
    type("-XREF Attach " + pathOf("site") + "\n0,1 1 1 0\n");
    said();
    type("-XREF Attach " + pathOf("later/site.dwg") + "\n"); // its name is taken
    // The reference "site" leads to another file than later/site.dwg, so the second one can't
    // share its block. The user is asked for a name and gives "south".
    EXPECT_TRUE(hasSaid("has a block \"site\" of its own"));
    type("south\nExplode\n"); // there is no such option
    type("0,0 1 1 0\n");
    EXPECT_TRUE(isDrawnNear(5, 2));
    said();
    type("-XREF ? \nLIST ALL\n\n");
    const std::string all = said();
    for (const char* name : {"\"north\"", "\"site\"", "\"south\""})
        EXPECT_NE(all.find(name), all.npos) << name << all;
    int onLayer = 0;
    for (std::size_t at = all.find("Layer: Others"); at != all.npos; at = all.find("Layer: Others", at + 1))
        ++onLayer;
    // North lies there twice, site and south once each. All four are on the layer that XREFLAYER
    // names.
    EXPECT_EQ(onLayer, 4) << all;

    type("-XREF Attach " + pathOf("x.dxf") + "\n");
    EXPECT_TRUE(hasSaid("/x.dxf\" can't be attached"));
    type("DXFOUT\n" + pathOf("part.dxf") + "\n\n");
    newDrawing();
    said();
    type("-XREF Attach " + pathOf("part.dxf") + "\n0,0 1 1 0\n-XREF ? \n");
    EXPECT_TRUE(hasSaid("/part.dxf\n"));
}

TEST_F(References, KeepTheLooksOfTheirLayersWhileAnInnerFileIsMissing)
{
    type("-LAYER\nM\nTREES\n\nLINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    type("-XREF Attach " + pathOf("inner.dwg") + "\n0,0 1 1 0\n");
    keepAs("outer.dwg");
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n-LAYER\nC\n6\ninner|TREES\n\n");
    std::filesystem::rename(pathOf("inner.dwg"), pathOf("away.dwg"));
    // Outer can be read again, but what it shows can't. The inner one is reported and keeps the
    // content loaded before; if its layers were dropped here, the colour 6 set in this drawing
    // would be lost for good.
    type("-XREF Reload *\n");
    EXPECT_TRUE(hasSaid("Reference \"inner\""));
    EXPECT_TRUE(isDrawnNear(2, 5)) << "as it was loaded";
    std::filesystem::rename(pathOf("away.dwg"), pathOf("inner.dwg"));
    type("-XREF Reload *\n(cdr (assoc 62 (tblsearch \"LAYER\" \"inner|TREES\")))\n");
    EXPECT_TRUE(hasSaid("\n6\n"));
    EXPECT_TRUE(isDrawnNear(2, 5));
}

TEST_F(References, KeepTheLooksOfLayersAsLongAsOneOfSeveralUnloadedNamesThem)
{
    type("-LAYER\nM\nTREES\n\nLINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    for (const std::string plan : {"north", "south"}) {
        type("-XREF Attach " + pathOf("inner.dwg") + "\n0,0 1 1 0\n");
        keepAs(plan + ".dwg");
    }
    // The colour is set while both are loaded, and the file is saved with both unloaded. What the
    // layer looks like is then known only to host.dwg, and it has to stay as long as either of the
    // two could bring the layer back.
    type("-XREF Attach " + pathOf("north.dwg") + "\n0,0 1 1 0\n-XREF Attach " + pathOf("south.dwg") +
         "\n0,0 1 1 0\n-LAYER\nC\n6\ninner|TREES\n\n-XREF Unload *\n");
    keepAs("host.dwg");
    // Both orders are tried, as the layer might otherwise hang on the one that was attached first.
    // Host.dwg is closed unsaved at the end of each round, so the second one opens the same state.
    for (const auto& [gone, left] : {std::pair("north", "south"), std::pair("south", "north")}) {
        type("OPEN\n" + pathOf("host.dwg") + "\n-XREF Detach " + gone + "\n-XREF Reload " + left + "\n");
        EXPECT_TRUE(isDrawnNear(2, 5)) << "what it shows comes back with " << left;
        said();
        type("(cdr (assoc 62 (tblsearch \"LAYER\" \"inner|TREES\")))\n");
        EXPECT_TRUE(hasSaid("\n6\n")) << gone;
        type("-XREF Detach " + std::string(left) + "\n(tblsearch \"LAYER\" \"inner|TREES\")\n");
        // With the last one gone, nobody can bring the layer back, and it has to leave the
        // drawing.
        EXPECT_TRUE(hasSaid("\nnil\n")) << gone;
        close();
    }
}

// Who draws on them would be left without a layer.
TEST_F(References, LeaveTheirLayersToObjectsThatUseThem)
{
    // Tells three things at once: the layer of the line, the linetype of that layer, and how many
    // layers there are. The number shows whether layers that nobody uses have gone.
    const std::string layers =
        "(progn (setq names nil row nil) (while (setq row (tblnext \"LAYER\" (not row))) (setq names (cons "
        "(cdr (assoc 2 row)) names))) (list (cdr (assoc 8 (entget line))) (cdr (assoc 6 (tblsearch \"LAYER\" "
        "(cdr (assoc 8 (entget line)))))) (length names)))\n";
    type("-LINETYPE\nL\nDASHED\n\n\n-LAYER\nM\nROADS\nM\nTREES\nL\nDASHED\n\n\nLINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("LINE 0,0 9,0 \n(setq line (entlast))\n-XREF Attach " + pathOf("site.dwg") +
         "\n0,0 1 1 0\nCHPROP 5,0\n\nLA\nsite|TREES\n\n");
    // Neither a layer nor a linetype of a reference may be made current, although an object can be
    // put on such a layer, as CHPROP has just done.
    for (const char* const command : {"-LAYER\nS\nsite|TREES\n", "-LINETYPE\nS\nsite|DASHED\n"}) {
        said();
        type(command);
        EXPECT_TRUE(hasSaid("belongs to a reference")) << command;
        cancel();
    }
    said();
    type("-XREF Detach site\n" + layers);
    // The layer in use becomes one of the drawing and takes its linetype along. With layer 0 that
    // makes two; ROADS, which nothing here uses, is gone. After U it is three again: 0, site|ROADS
    // and site|TREES.
    EXPECT_TRUE(hasSaid("(\"site$0$TREES\" \"site$0$DASHED\" 2)"));
    type("U\n" + layers);
    EXPECT_TRUE(hasSaid("(\"site|TREES\" \"site|DASHED\" 3)"));
    // Now the drawing has a TREES of its own, and with BINDTYPE 1 the line moves to that one. The
    // drawing's own layer decides the linetype, hence Continuous. The three are 0, TREES and
    // ROADS.
    type("-LAYER\nM\nTREES\n\nBINDTYPE 1\n-XREF Bind site\nBINDTYPE 0\n" + layers);
    EXPECT_TRUE(hasSaid("(\"TREES\" \"Continuous\" 3)")) << "merged with the one that is there";
}

// Each floor has its own "furniture.dwg": the second one had taken the layers of the first.
TEST_F(References, KeepTheirLayersApartFromOthersOfTheSameName)
{
    for (const std::string floor : {"north", "south"}) {
        std::filesystem::create_directory(pathOf(floor));
        type("-LAYER\nM\nSOFAS\nM\nof " + floor + "\n\nLINE 0,5 10,5 \n");
        keepAs(floor + "/furniture.dwg");
        // The attached name has no folder and is found beside the drawing just saved. Both floors
        // thus name their file alike but mean different ones.
        type("SAVEAS\n\n" + pathOf(floor + "/" + floor + ".dwg") +
             "\n-XREF Attach furniture.dwg\n0,0 1 1 0\nQSAVE\n");
        close();
        newDrawing();
    }
    // The second furniture gets the name furniture$1, and its layers get that prefix. Different
    // colours for the two SOFAS layers show whether each setting finds its own layer again after
    // saving and opening.
    type("-XREF Attach " + pathOf("north/north.dwg") + "\n0,0 1 1 0\n-XREF Attach " +
         pathOf("south/south.dwg") +
         "\n0,0 1 1 0\n-LAYER\nC\n3\nfurniture|SOFAS\nC\n4\nfurniture$1|SOFAS\n\n");
    keepAs("house.dwg");
    type("OPEN\n" + pathOf("house.dwg") + "\n");
    const auto colourOf = [&](const std::string& layer) {
        said();
        type("(cdr (assoc 62 (tblsearch \"LAYER\" \"" + layer + "\")))\n");
        return said();
    };
    EXPECT_NE(colourOf("furniture|SOFAS").find("\n3\n"), std::string::npos);
    // Each file has one layer that the other lacks. If the two were mixed up, "of north" or "of
    // south" would be missing under its prefix; both still have the colour 7 with which they were
    // made.
    EXPECT_NE(colourOf("furniture|of north").find("\n7\n"), std::string::npos);
    EXPECT_NE(colourOf("furniture$1|SOFAS").find("\n4\n"), std::string::npos);
    EXPECT_NE(colourOf("furniture$1|of south").find("\n7\n"), std::string::npos);
}

TEST_F(References, ShowTheLayersWithinThemAsTheirUserSetThem)
{
    type("-LINETYPE\nL\nDASHED\n\n\n-LAYER\nM\nTREES\nL\nDASHED\n\n\nLINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    type("-XREF Attach " + pathOf("inner.dwg") + "\n0,0 1 1 0\n-LAYER\nC\n1\ninner|TREES\n\n");
    keepAs("middle.dwg");
    type("-XREF Attach " + pathOf("middle.dwg") +
         "\n0,0 1 1 0\n-LAYER\nC\n4\ninner|TREES\nF\ninner|TREES\n\n");
    keepAs("outer.dwg");
    const auto looks = [&](const char* expected) {
        // Group 62 is the colour, group 70 holds 1 if the layer is frozen, and group 6 is the
        // linetype.
        type("(setq l (tblsearch \"LAYER\" \"inner|TREES\"))"
             "(list (cdr (assoc 62 l)) (cdr (assoc 70 l)) (cdr (assoc 6 l)))\n");
        return hasSaid(expected);
    };
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n");
    // The nearest drawing below wins: outer says colour 4 and frozen, middle had said colour 1.
    // The linetype comes from the innermost file, as nobody changed it on the way.
    EXPECT_TRUE(looks("(4 1 \"inner|DASHED\")"));
    type("-LAYER\nC\n6\ninner|TREES\nT\ninner|TREES\n\n-XREF Reload *\n");
    EXPECT_TRUE(looks("(6 0 ")) << "as set here";
    type("-LAYER\nRESet\nAll\n*\n\n\n");
    // A reset drops what was set here but not what outer has set, so it falls back to 4 and frozen
    // and not to the red of middle.
    EXPECT_TRUE(looks("(4 1 "));
    close();
    type("OPEN\n" + pathOf("outer.dwg") + "\n");
    // With VISRETAIN at 0, outer no longer keeps what it set for layers of others. A drawing that
    // attaches it then sees what middle has set: colour 1 and thawed.
    type("VISRETAIN 0\nQSAVE\n");
    close();
    newDrawing();
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n");
    EXPECT_TRUE(looks("(1 0 ")) << "the next one within keeps its own";
}

TEST_F(References, KeepTheirNamesWhenAnInnerFileHasMoved)
{
    type("-LAYER\nM\nTREES\n\nLINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    type("-XREF Attach " + pathOf("inner.dwg") + "\n0,0 1 1 0\n");
    keepAs("outer.dwg");
    std::filesystem::create_directories(pathOf("away/plans"));
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n-LAYER\nC\n6\ninner|TREES\n\n");
    keepAs("away/plans/sheets.dwg");

    const auto expectAsItWas = [this] {
        said();
        type("(cdr (assoc 62 (tblsearch \"LAYER\" \"inner|TREES\")))\n");
        EXPECT_TRUE(hasSaid("\n6\n"));
        EXPECT_TRUE(isDrawnNear(2, 5));
    };
    std::filesystem::rename(pathOf("inner.dwg"), pathOf("away/inner.dwg"));
    type("OPEN\n" + pathOf("away/plans/sheets.dwg") + "\n");
    EXPECT_FALSE(isDrawnNear(2, 5));
    // The inner file isn't attached here but by outer, so the new place is something that only
    // sheets.dwg knows. It has to be kept with the nested reference and be used again on opening.
    type("-XREF Path inner\n" + pathOf("away/inner.dwg") + "\n");
    EXPECT_TRUE(hasSaid("stored whole")) << "it is lost if both move";
    type("-XREF pathType inner\nRelative\nQSAVE\n");
    close();
    type("OPEN\n" + pathOf("away/plans/sheets.dwg") + "\n"); // the place that was named here
    expectAsItWas();
    close();

    std::filesystem::rename(pathOf("away/inner.dwg"), pathOf("last.dwg"));
    // Now the file moves once more, and the new path is given in outer.dwg instead. The path kept
    // in sheets.dwg leads nowhere by then, so the one that outer names must be tried as well.
    type("OPEN\n" + pathOf("outer.dwg") + "\n-XREF Path inner\n" + pathOf("last.dwg") + "\nQSAVE\n");
    close();
    type("OPEN\n" + pathOf("away/plans/sheets.dwg") + "\n"); // the place that the drawing between names
    expectAsItWas();
}

TEST_F(References, StayWithThoseWhoStillReferToThem)
{
    type("LINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    type("-XREF Attach " + pathOf("inner.dwg") + "\n0,0 1 1 0\n");
    keepAs("outer.dwg");
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n");
    type("-XREF Attach " + pathOf("inner.dwg") + "\n0,2 1 1 0\n");
    inCommand([] {
        ZorvXrefDetach detaching;
        detaching.names.append(L"outer");
        // Inner is also shown by the drawing itself, so detaching only outer leaves a reference
        // that others still use. When both are named, nothing is left outside the list.
        EXPECT_TRUE(detaching.checkForMultipleRefs());
        detaching.names.append(L"inner");
        EXPECT_FALSE(detaching.checkForMultipleRefs());
    });
    type("-XREF Detach outer\n");
    EXPECT_FALSE(isDrawnNear(2, 5));
    // Inner was attached here with a shift of 2, so its line lies at 7, and through outer it lies
    // at 5. Each detaching may remove just the one way by which the line is shown.
    EXPECT_TRUE(isDrawnNear(2, 7));
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n-XREF Detach inner\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    EXPECT_FALSE(isDrawnNear(2, 7));

    // What isn't loaded can't be bound, and then nothing is.
    type("-XREF Unload inner\n-XREF Bind outer\n");
    EXPECT_TRUE(hasSaid("Reference \"inner\" isn't loaded"));
    type("-XREF Reload inner\n");
    EXPECT_TRUE(isDrawnNear(2, 5));

    // The erased reference is remembered for OOPS, but its block is gone after the detaching. OOPS
    // must not bring back a reference that points to nothing.
    type("ERASE Last\n\n-XREF Detach outer\nOOPS\n");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("0 found")); // no reference without a block
    // The three steps taken back are LIST, OOPS and Detach. Now the block exists again, and the
    // same OOPS restores the erased reference.
    type("U\nU\nU\nOOPS\n");         // with the block it comes back
    EXPECT_TRUE(isDrawnNear(2, 5));
}

TEST_F(References, AreNamedAsByTheDrawingThatStillShowsThem)
{
    type("LINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    std::filesystem::create_directory(pathOf("plans"));
    type("SAVEAS\n\n" + pathOf("plans/outer.dwg") + "\n-XREF Attach ../inner.dwg\n0,0 1 1 0\nQSAVE\n");
    close();
    newDrawing();
    type("-XREF Attach " + pathOf("plans/outer.dwg") + "\n0,0 1 1 0\n-XREF Attach " + pathOf("inner.dwg") +
         "\n0,2 1 1 0\n-XREF Detach inner\n");
    said();
    type("-XREF ? \n");
    // The path given in this drawing went away with the detaching. The one listed now is outer's
    // own, relative to the folder of outer and not to that of this drawing.
    EXPECT_TRUE(hasSaid("in outer     ../inner.dwg"));
}

TEST_F(References, AndBlocksOnLockedLayersFollowTheirLayersWhilePaler)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("-LAYER New Wall,Locked\nMake Sites\n\nXDWGFADECTL 50\nLAYLOCKFADECTL 50\n-XREF Attach " +
         pathOf("site.dwg") + "\n0,0 1 1 0\nCLAYER Wall\nLINE 0,2 10,2 \n-BLOCK Door\n0,2\nL\n\n" +
         "CLAYER Locked\n-INSERT Door\n0,2 1 1 0\nCLAYER 0\n-LAYER LOck Locked\n\n");
    // One change reaches the reference on Sites, the other the line inside the block that lies on
    // the locked layer. Both are drawn paler, so their shown colours are mixed ones and have to be
    // mixed anew. A picture equal to that after REGENALL shows that the quick update has missed
    // nothing.
    for (const char* const change : {"-LAYER Color 3 Sites\n\n", "-LAYER Color 3 Wall\n\n"}) {
        const Imvel::Image before = picture();
        type(change);
        const Imvel::Image after = picture();
        EXPECT_NE(after, before) << change;
        type("REGENALL\n");
        EXPECT_EQ(picture(), after) << change;
    }
    type("XDWGFADECTL 70\nLAYLOCKFADECTL 50\n");
}

TEST_F(References, LookAsTheirLayersWhenTheUserWants)
{
    type("CECOLOR 1\nLINE 0,5 10,5 \n");
    keepAs("site.dwg");
    // The reference gets colour 3 itself, which must not count in either mode: what lies in it has
    // a colour of its own, or takes that of its layer once XREFOVERRIDE is 1.
    type("XDWGFADECTL 0\nCECOLOR 3\n-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    EXPECT_EQ(colourAt(2, 5), Seen::red);
    type("XREFOVERRIDE 1\n");
    EXPECT_EQ(colourAt(2, 5), Seen::white);
    type("XREFOVERRIDE 0\n");
    EXPECT_EQ(colourAt(2, 5), Seen::red);
}

TEST_F(References, TellWhatHappensToThem)
{
    // Writes down each call with its number, so that order and completeness can be compared as one
    // text.
    struct Listener : ZrEditorReactor {
        void note(const char* what, int activity) { heard += what + std::to_string(activity) + ' '; }
        void xrefSubcommandUnloadItem(ZrDbDatabase*, int activity, ZrDbObjectId) override
        {
            note("unload", activity);
        }
        void xrefSubcommandReloadItem(ZrDbDatabase*, int activity, ZrDbObjectId) override
        {
            note("reload", activity);
        }
        void xrefSubcommandDetachItem(ZrDbDatabase*, int activity, ZrDbObjectId) override
        {
            note("detach", activity);
            // The veto comes at activity 2. The calls after it are then 5 and 6 instead of 3 and
            // 4, and the reference stays as it was.
            if (activity == 2 && refuses)
                veto();
        }
        std::string heard;
        bool refuses = true;
    } listener;
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    ZrEditorImp::zrEditorObj()->addReactor(&listener);
    type("-XREF Unload site\n-XREF Reload site\n-XREF Detach site\n");
    EXPECT_EQ(std::exchange(listener.heard, {}),
              "unload0 unload2 unload3 unload4 "
              "reload0 reload2 reload3 reload4 detach0 detach2 detach5 detach6 ");
    EXPECT_TRUE(isDrawnNear(2, 5));
    listener.refuses = false;
    type("-XREF Detach site\n");
    // The editor was given the address of a local object, so it has to let go of it before the
    // test ends.
    ZrEditorImp::zrEditorObj()->removeReactor(&listener);
    EXPECT_EQ(listener.heard, "detach0 detach2 detach3 detach4 ");
    EXPECT_FALSE(isDrawnNear(2, 5));
}

TEST_F(References, TellWhenTheirFilesAreRead)
{
    struct Listener : ZrEditorReactor {
        // Asked before the file is touched. A veto here means that no other call comes at all, and
        // the reference keeps its content.
        void preXrefLockFile(ZrDbObjectId) override
        {
            if (refuses)
                veto();
        }
        void beginAttach(ZrDbDatabase*, const wchar_t*, ZrDbDatabase*) override { heard += "attach "; }
        void endAttach(ZrDbDatabase*) override { heard += "attached "; }
        void beginRestore(ZrDbDatabase*, const wchar_t* name, ZrDbDatabase*) override
        {
            heard += zr::toUtf8(name);
        }
        void endRestore(ZrDbDatabase*) override { heard += " restored "; }
        void wblockNotice(ZrDbDatabase*) override { heard += "written "; }
        std::string heard;
        bool refuses = false;
    } listener;
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    ZrEditorImp::zrEditorObj()->addReactor(&listener);
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n-XREF Reload site\n");
    type("-WBLOCK " + pathOf("part") + "\n\n0,0\nLast\n\nOOPS\n");
    // Attaching and reloading have calls of their own: the first gives "attach attached", the
    // second the name of the block and then "restored". Writing out a part adds one more word.
    EXPECT_EQ(std::exchange(listener.heard, {}), "attach attached site restored written ");
    listener.refuses = true;
    type("-XREF Reload site\n");
    ZrEditorImp::zrEditorObj()->removeReactor(&listener);
    EXPECT_EQ(listener.heard, "");
    EXPECT_TRUE(isDrawnNear(2, 5)); // as it was
}

TEST_F(References, GiveAwaySingleSymbolsWithAllThatTheseNeed)
{
    type("-LAYER Make Walls\nColor 1 Walls\n\nLINE 0,5 10,5 \nLINE 5,2 6,2 \n");
    // The block has its base at 5,2 and holds the line from there to 6,2, which lies on Walls. To
    // give the block away means to give that layer away too.
    type("-BLOCK door\n5,2\nLast\n\n");
    keepAs("site.dwg");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    const auto layers = [this] {
        said();
        type("-LAYER ? \n\n");
        return said();
    };
    type("-XBIND LAyer nowhere|*\n");
    EXPECT_TRUE(hasSaid("No reference has a layer \"nowhere|*\""));

    type("XDWGFADECTL 0\n-XBIND Block site|door\n");
    EXPECT_NE(layers().find("site$0$Walls"), std::string::npos);
    type("-INSERT site$0$door\n8,8 1 1 0\n");
    // Inserted at 8,8, the line runs from there to 9,8, so 8.5,8 lies on its middle. The reference
    // itself stays red too, as its layer has only changed its name to site$0$Walls.
    EXPECT_EQ(colourAt(8.5, 8), Seen::red);
    EXPECT_EQ(colourAt(2, 5), Seen::red);
    // The three steps are the insertion, the list of layers and the binding. After them site|Walls
    // exists again and can be coloured.
    type("U\nU\nU\n-LAYER Color 3 site|Walls\n\n"); // the lists are steps too
    EXPECT_EQ(colourAt(2, 5), Seen::green);

    type("-LAYER New Walls\nColor 5 Walls\n\nBINDTYPE 1\n-XBIND LAyer *|walls\n");
    // With BINDTYPE 1 the name Walls is taken, so nothing new comes and the drawing's own layer
    // takes the place of that of the reference. The line in the reference turns blue with it.
    EXPECT_TRUE(hasSaid("already: 1 (Walls)\n"));
    EXPECT_EQ(layers().find("site|Walls"), std::string::npos);
    EXPECT_EQ(colourAt(2, 5), Seen::blue); // the drawing's own layer counts
    type("U\nU\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);
    type("CIRCLE 0,0 1\n-BLOCK door\n0,0\nLast\n\n-XBIND Block site|door\n");
    // The block and the layer that it needs are both there already. The drawing's own door, a
    // circle, remains, and the reference must still be readable afterwards.
    EXPECT_TRUE(hasSaid("already: 2 (door, Walls)\n"));
    type("BINDTYPE 0\n-XREF Reload site\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
}

TEST_F(References, ShowTheFileThatTheirPathNamesAfterUndoAndRedo)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("-LAYER Make Later\n\nLINE 5,0 5,10 \n");
    keepAs("later.dwg");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    type("-XREF Path site\n" + pathOf("later.dwg") + "\n");
    EXPECT_TRUE(isDrawnNear(5, 2));
    // The path is in the undo record, but the content of the file isn't. Undo and redo therefore
    // have to see to it that the picture fits the path that holds now.
    type("U\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    EXPECT_FALSE(isDrawnNear(5, 2));
    type("REDO\n");
    EXPECT_TRUE(isDrawnNear(5, 2));
    EXPECT_FALSE(isDrawnNear(2, 5));
}

TEST_F(References, AreFoundInTheFoldersOfTheProjectAndWhereModulesKeepThem)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("LINE 5,0 5,10 \n");
    keepAs("upright.dwg");
    type("LINE 0,0 10,10 \n");
    keepAs("steep.dwg");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    EXPECT_TRUE(isDrawnNear(2, 5));

    std::filesystem::remove(pathOf("site.dwg"));
    std::filesystem::create_directory(pathOf("project"));
    // The file comes to the project folder under the name that the reference looks for. Its line
    // is upright, so the picture tells which file was found.
    std::filesystem::rename(pathOf("upright.dwg"), pathOf("project/site.dwg"));
    inCommand([this] { addPathToCurrentProjectPath(zr::fromUtf8(pathOf("project"))); });
    type("-XREF Reload site\n");
    EXPECT_TRUE(isDrawnNear(5, 2));

    // Static, because the callback has to be a plain function and can't capture anything.
    static ZrString kept;
    kept = zr::fromUtf8(pathOf("steep.dwg"));
    const ZrDbMapFileCallback map = [](ZrString& file, const wchar_t*, int, void*) {
        file = kept;
        return Zorv::eOk;
    };
    zrdbHostApplicationServices()->registerMapFileCallback(L"store", map);
    type("-XREF Reload site\n");
    // The last argument takes the callback away again. The project folder still had a site.dwg
    // during the reload, so the slanted line shows that the answer of the callback goes first.
    zrdbHostApplicationServices()->registerMapFileCallback(L"store", map, true);
    EXPECT_TRUE(isDrawnNear(2, 2));
}

TEST_F(References, KeepRelativePathsThatStartAtTheirDrawing)
{
    const auto storedPath = [this] {
        said();
        type("-XREF ? \n");
        const std::string list = said();
        const std::size_t start = list.find("Attachment");
        // "Attachment" and the three blanks behind it are 13 characters; the path follows up to
        // the end of the line. If there is no attachment the whole list is returned, so that a
        // failed comparison shows it.
        return start == std::string::npos ? list
                                          : list.substr(start + 13, list.find('\n', start) - start - 13);
    };
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("REFPATHTYPE 1\n-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    EXPECT_EQ(storedPath(), pathOf("site.dwg")); // there is no folder yet
    std::filesystem::create_directories(pathOf("a"));
    // A file written to another folder must have the path as seen from there, "../site.dwg",
    // whether all is exported or written as a part. The open drawing stays where it is, so its own
    // path may not change with that.
    const auto expectFoundFromAside = [this] {
        type("DXFOUT\n" + pathOf("a/whole.dxf") + "\n\n-WBLOCK\n" + pathOf("a/part.dxf") + "\n\n*\n");
        for (const char* const each : {"a/whole.dxf", "a/part.dxf"}) {
            std::ifstream file(pathOf(each));
            const std::string written(std::istreambuf_iterator<char>(file), {});
            EXPECT_NE(written.find("\n../site.dwg"), std::string::npos) << each;
            std::filesystem::remove(pathOf(each));
        }
    };
    expectFoundFromAside();
    EXPECT_EQ(storedPath(), pathOf("site.dwg"));
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\n");
    // With the first saving the drawing gets a folder, and the whole path becomes the relative one
    // that REFPATHTYPE asked for.
    EXPECT_EQ(storedPath(), "./site.dwg");

    expect(L"Zorv.UpdateXRefRelativePathOnSave", 1002);
    type("SAVEAS\n\n" + pathOf("a/plan.dwg") + "\n");
    // The prepared answer leaves the path as it was, although the drawing now lies one folder
    // deeper. The next line sets it right by hand, giving "../site.dwg".
    EXPECT_EQ(storedPath(), "./site.dwg");
    type("-XREF Path site\n" + pathOf("site.dwg") + "\n-XREF pathType site\nRelative\n");
    EXPECT_EQ(storedPath(), "../site.dwg");
    type("SAVEAS\n\n" + pathOf("plan2.dwg") + "\n"); // nobody answers
    // Without an answer the paths are adapted. From the folder a back to the one above,
    // "../site.dwg" becomes "./site.dwg".
    EXPECT_EQ(storedPath(), "./site.dwg");

    expectFoundFromAside();
    EXPECT_EQ(storedPath(), "./site.dwg");

    std::filesystem::create_directories(pathOf("A")); // another one
    std::filesystem::copy(pathOf("site.dwg"), pathOf("a/near.dwg"));
    type("SAVEAS\n\n" + pathOf("a/plan3.dwg") + "\n-XREF Path site\n./near.dwg\nSAVEAS\n\n" +
         pathOf("A/plan.dwg") + "\n");
    // The names "a" and "A" stand for different folders. If they were compared without regard to
    // case, the path would stay "./near.dwg" and lead to a place where no such file lies.
    EXPECT_EQ(storedPath(), "../a/near.dwg");
}

TEST_F(References, AreChangedByPrograms)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("-XREF Attach " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    inCommand([] {
        // The statuses differ by cause: no name at all, a name that no reference has, and a
        // reference in a state that doesn't allow the step, such as binding one that isn't loaded.
        EXPECT_EQ(zredXrefUnload(L""), Zorv::eBadArgument);
        EXPECT_EQ(zredXrefUnload(L"other"), Zorv::eWrongKind);
        EXPECT_EQ(zredXrefUnload(L"site"), Zorv::eOk);
        EXPECT_EQ(zredXrefBind(L"site", false), Zorv::eBadArgument); // it isn't loaded
        EXPECT_EQ(zredXrefResolve(curDwg), Zorv::eBadArgument);
        EXPECT_EQ(zredXrefReload(L"site"), Zorv::eOk);
        EXPECT_EQ(zredXrefDetach(L"site"), Zorv::eOk);
    });
    EXPECT_FALSE(isDrawnNear(2, 5));
    // The origin is moved up by 1. The place 1,0 given further down is read in these coordinates
    // and lies at 1,1 in the world, so the line runs from 1,6 to 11,6. Hence the look at 10.5,6,
    // which an unmoved line would not reach.
    type("UCS 0,1\n\n");
    inCommand([this] {
        const ZrString file = zr::fromUtf8(pathOf("site.dwg"));
        EXPECT_EQ(zredXrefAttach(file, L""), Zorv::eBadArgument);
        EXPECT_EQ(zredXrefOverlay(L"/nowhere.dwg", L"site"), Zorv::eNotFound);
        ZrDbObjectId block, reference;
        EXPECT_EQ(zredXrefOverlay(file, L"site", &block, &reference, {{1, 0, 0}}), Zorv::eOk);
        EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->isFromOverlayReference());
        EXPECT_TRUE(isLeftOutOfPreviews(reference)); // the usual PREVIEWFILTER
        ZorvXrefChangeType attachment(block, false);
        ZorvXrefRename renaming(L"site", L"plot");
        // The changes are applied in the given order, and each must find what the one before has
        // left. The renaming can't be applied twice, since no reference is called "site" after the
        // first time.
        applyXrefDialogChanges({&attachment, &renaming});
        EXPECT_FALSE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->isFromOverlayReference());
        EXPECT_EQ(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getName(), L"plot");
        EXPECT_FALSE(renaming.applyChanges());
        std::filesystem::rename(pathOf("site.dwg"), pathOf("moved.dwg"));
        ZorvXrefChangePath moving;
        moving.paths[L"plot"] = L"/nowhere.dwg";
        // A path that leads nowhere is refused. The same object is then used again with the right
        // path, which replaces the wrong one under the same name.
        EXPECT_FALSE(moving.applyChanges());
        moving.paths[L"plot"] = zr::fromUtf8(pathOf("moved.dwg"));
        EXPECT_TRUE(moving.applyChanges());
        EXPECT_EQ(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->pathName(),
                  zr::fromUtf8(pathOf("moved.dwg")));
    });
    type("UCS World\n");
    EXPECT_TRUE(isDrawnNear(10.5, 6));
    // Declared outside of the command, because the place is typed only afterwards.
    ZrDbObjectId asked;
    inCommand([&] {
        EXPECT_EQ(zredXrefUserAttach(zr::fromUtf8(pathOf("moved.dwg")), L"asked", nullptr, &asked),
                  Zorv::eOk);
    });
    type("0,-3\n");
    // The line at 5 is placed 3 lower and is seen at 2.
    EXPECT_TRUE(isDrawnNear(2, 2));
    EXPECT_EQ(ZrDbObjectPointer<ZrDbBlockReference>(asked)->position(), ZrGePoint3d(0, -3, 0));
}

TEST_F(References, AreNamedByProgramsWithoutBeingRead)
{
    type("LINE 0,5 10,5 \n");
    keepAs("inner.dwg");
    type("LINE 5,0 5,4 \n");
    keepAs("outer.dwg");
    type("-XREF Attach " + pathOf("outer.dwg") + "\n0,0 1 1 0\n");
    const ZrString inner = zr::fromUtf8(pathOf("inner.dwg"));
    ZrDbObjectId within;
    inCommand([&] {
        ZrDbObjectId outer, block;
        ASSERT_EQ(ZrDbSymbolUtilities::getBlockId(outer, L"outer", curDwg), Zorv::eOk);
        // Inner is attached into the block of outer, not into the space of this drawing, and shows
        // because outer does. The other call asks for a reference that isn't read yet: its block
        // exists and is marked as unloaded, and it draws nothing until it is reloaded.
        EXPECT_EQ(zredXrefAttach(outer, inner, nullptr, &within), Zorv::eOk);
        EXPECT_EQ(zredXrefAttach(inner, L"later", true, &block, nullptr, {{0, 3, 0}}), Zorv::eOk);
        EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->isUnloaded());
    });
    EXPECT_TRUE(isDrawnNear(2, 5)) << "through the other one";
    EXPECT_FALSE(isDrawnNear(2, 8));
    type("-XREF Reload later\n");
    // Its place was stored with the first call. Placed at 0,3, the line at 5 appears at 8.
    EXPECT_TRUE(isDrawnNear(2, 8));
    said();
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("in outer"));
}

TEST_F(References, AreLegibleOnHatchesAsSoonAsTheyAreLoaded)
{
    type("TEXT 3,3 1 0\nHall\n\n");
    keepAs("hall.dwg");
    newDrawing();
    // The solid hatch is drawn over the text of the reference. How the letters must look depends
    // on what lies behind them, so they have to be looked at again when the reference goes or
    // comes, without waiting for a REGENALL.
    type("-XREF Attach " + pathOf("hall.dwg") + "\n0,0 1 1 0\nPLINE 1,1 9,1 9,7 1,7 C\n" +
         "-HATCH P Solid\n8,2 \n");
    for (const char* const change : {"Unload", "Reload"}) {
        type(std::string("-XREF ") + change + " hall\n");
        const Imvel::Image shown = picture();
        type("REGENALL\n");
        EXPECT_EQ(picture(), shown) << change;
    }
}

TEST_F(References, AreAttachedWithoutWhatLeadsBackIfTheUserWants)
{
    type("LINE 0,5 10,5 \n");
    keepAs("plan v1.dwg");
    type("-XREF Attach \"" + pathOf("plan v1.dwg") + "\"\n0,0 1 1 0\n");
    keepAs("site.dwg");
    type("OPEN\n" + pathOf("plan v1.dwg") + "\n");
    type("-XREF Attach " + pathOf("site.dwg") + "\n");
    // Site shows the drawing that is open, so attaching it makes a ring. The user decides: after
    // No there is no reference at all, and after Yes there is one, as the way back isn't followed.
    EXPECT_NE(prompt().find("leads back to this drawing"), std::string::npos);
    type("No\n-XREF ? \n");
    EXPECT_TRUE(hasSaid("References: 0"));
    type("-XREF Attach " + pathOf("site.dwg") + "\nYes\n0,3 1 1 0\n-XREF ? \n");
    EXPECT_TRUE(hasSaid("References: 1"));
    newDrawing();
    said();
    // The ".2" is a part of the name and no ending, so ".dwg" is added to the whole. Cutting it
    // off would give "plan v1.dwg", which exists, and the wrong file would be attached in silence.
    type("-XREF Attach \"" + pathOf("plan v1.2") + "\"\n");
    EXPECT_TRUE(hasSaid("plan v1.2.dwg\" can't be attached")) << "no other one is";
}

TEST_F(References, LieWhereTheyBelongWhenAHostDropsThem)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    // The place must be the origin of the world whatever UCS is set. The layer named "site"
    // belongs to the user, so the reference gets another one, "site (2)".
    type("-LAYER New site\n\nUCS 3,3\n\n"); // neither counts
    ZrDbObjectId block, first, again, moved, layer;
    const auto drop = [&](ZrDbObjectId& reference) {
        inCommand([&] {
            EXPECT_EQ(
                zredInsertXrefDrawingOnDrop(database(), zr::fromUtf8(pathOf("site.dwg")), block, reference),
                Zorv::eOk);
        });
    };
    drop(first);
    EXPECT_TRUE(isDrawnNear(2, 5));
    drop(again);
    // The same file at the same place is already there, so the second drop returns the existing
    // reference. After the move that place is empty, and the third drop makes a new one.
    EXPECT_EQ(again, first);
    EXPECT_EQ(ZorvGetXrefInsertionLayer(database(), block, layer), Zorv::eOk);
    EXPECT_EQ(ZrDbObjectPointer<ZrDbLayerTableRecord>(layer)->getName(), L"site (2)");
    type("MOVE ALL\n\n0,0 0,3\n");
    drop(moved);
    EXPECT_NE(moved, first);
    EXPECT_TRUE(isDrawnNear(2, 5));
    EXPECT_TRUE(isDrawnNear(2, 8));
    inCommand([&] {
        ZrDbObjectIdArray all;
        ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getBlockReferenceIds(all);
        EXPECT_EQ(all.length(), 2);
    });
}

TEST_F(References, AreSeenThroughOneViewportWhenAHostDropsThemOnASheet)
{
    type("LINE 0,0 10,5 \n-VIEW Window corner\n0,0 10,5\n");
    keepAs("site.dwg");
    type("LINE 0,5 10,0 \n");
    const std::string path = pathOf("site.dwg");
    ZrDbObjectId sheetView, viewport;
    const auto drop = [&](const wchar_t* view, double scale) {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] {
            status = zredCreateEnhancedViewportOnDrop(zr::fromUtf8(path), view, {{1, 1}, scale}, sheetView,
                                                      viewport);
        });
        return status;
    };
    // Three refusals come first: in model space, with a scale of 0, and for a view that the file
    // doesn't have. The last is found out only after the file is read, so the check behind it
    // makes sure that no block was left.
    EXPECT_EQ(drop(L"corner", 0.5), Zorv::eNotApplicable); // in model space
    type("TILEMODE 0\n");
    EXPECT_EQ(drop(L"corner", 0), Zorv::eBadArgument);
    EXPECT_NE(drop(L"attic", 0.5), Zorv::eOk);
    ZrDbObjectId block;
    EXPECT_NE(SymUtil::getSymbolId(SymUtil::kBlock, L"site", block, database()), Zorv::eOk)
        << "nothing stays of it";
    ASSERT_EQ(drop(L"corner", 0.5), Zorv::eOk);
    {
        const ZrDbObjectPointer<ZrDbViewport> made(viewport);
        ASSERT_TRUE(made);
        // The view is 10 by 5 and becomes 5 by 2.5 at scale 0.5. Its lower left corner is put at
        // 1,1, so the middle lies at 1 + 2.5 and 1 + 1.25.
        EXPECT_EQ(made->centerPoint(), ZrGePoint3d(3.5, 2.25, 0));
        EXPECT_EQ(made->customScale(), 0.5);
        const ZrDbObjectPointer<ZrDbViewTableRecord> view(sheetView);
        ASSERT_TRUE(view && view->isPaperspaceView());
    }
    type("ZOOM 0,0 8,5\n");
    // On the sheet, 2,1.5 stands for 2,1 in the model, a point of the dropped line. The point 2,3
    // stands for 2,4 and lies on the line of this drawing, which must be hidden in this viewport.
    EXPECT_TRUE(isDrawnNear(2, 1.5)); // the dropped drawing
    EXPECT_FALSE(isDrawnNear(2, 3));  // not this one
}

TEST_F(References, LieInOtherDrawingsOnTheLayerThatIsWantedToo)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("XREFLAYER Others\n");
    inCommand([this] {
        // A database that isn't the one in front. The wanted layer doesn't exist there and has to
        // be created in that database, where the reference lies.
        ZrDbDatabase other(true, true);
        ZrDbObjectId reference;
        EXPECT_EQ(
            zredXrefAttach(zr::fromUtf8(pathOf("site.dwg")), L"site", nullptr, &reference, {}, true, &other),
            Zorv::eOk);
        const ZrDbObjectPointer<ZrDbEntity> shown(reference);
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->layer(), L"Others");
    });
}

TEST_F(References, AreCountedWhenTheirDrawingOpens)
{
    // Signs in when it is made and out when it goes, so the program never keeps the address of a
    // client that is gone.
    struct Client : ZrTallyUtil {
        Client() { zredRegisterZrTALLY(this); }
        ~Client() override { zredRegisterZrTALLY(nullptr); }
        bool isOperational() override { return true; }
        void addIntAttToStateTrans(Text name, int value) override { counts[zr::toUtf8(name)] = value; }
        bool canLogDocumentOpenEvent() const override { return true; }
        void logDocumentOpenEvent(const ZrTallyDocumentInfo& info) const override
        {
            for (const auto& [name, value] : info.variables)
                variables[zr::toUtf8(name)] = zr::toUtf8(value);
        }
        std::map<std::string, int> counts;
        // Mutable, as the call that fills it is const.
        mutable std::map<std::string, std::string> variables;
    };
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("LINE 0,5 10,5 \n");
    keepAs("gone.dwg");
    for (const char* name : {"site.dwg", "gone.dwg"})
        type("-XREF Attach " + pathOf(name) + "\n0,0 1 1 0\n");
    type("-XREF pathType site\nNone\n-VIEW Save front\nLTSCALE 3\n");
    keepAs("plan.dwg");
    std::filesystem::remove(pathOf("gone.dwg"));
    // Made after all the drawings are saved, so what it counts comes from the one that is opened
    // next.
    Client client;
    constexpr int namesPlace = 1001;
    expect(L"Zorv.UnresolvedReferenceFilesWithPathMap", namesPlace);
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    // Site and gone are both counted, though only one is found: gone is the missing one, and site
    // is the one stored without a path.
    EXPECT_EQ(client.counts["Attribute.DwgXRefNumberInDrawing"], 2);
    EXPECT_EQ(client.counts["Attribute.MissingDwgXRefNumberInDrawing"], 1);
    EXPECT_EQ(client.counts["Attribute.DwgNoPathTypeXrefNumber"], 1);
    EXPECT_EQ(client.counts["Attribute.ModelNamedViewCount"], 1);
    EXPECT_EQ(client.variables["LTSCALE"], "3.0000");
    EXPECT_FALSE(client.variables.contains("LOGINNAME")) << "that's no matter of the drawing";
    // Answers the question about the missing file: first the name of the reference, then the file
    // to take instead. From then on the old path is listed no more.
    type("gone\n" + pathOf("site.dwg") + "\n"); // its new place
    said();
    type("-XREF ? \n");
    EXPECT_FALSE(hasSaid("gone.dwg"));
}

TEST_F(References, KeepALogBesideTheDrawing)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\nXREFCTL 1\n");
    type("-XREF Overlay " + pathOf("site.dwg") + "\n0,0 1 1 0\n");
    // The file is moved away for a moment so that the reload fails, because the log must also tell
    // what went wrong. It is put back before the list is asked for.
    std::filesystem::rename(pathOf("site.dwg"), pathOf("away.dwg"));
    type("-XREF Reload site\nXREFCTL 0\n");
    std::filesystem::rename(pathOf("away.dwg"), pathOf("site.dwg"));
    std::ifstream file(pathOf("plan.xlg"));
    const std::string log((std::istreambuf_iterator<char>(file)), {});
    for (const char* line : {"Step: Overlay", "Step: Reload", "site.dwg\" can't be found"})
        EXPECT_NE(log.find(line), std::string::npos) << log;
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("Overlay      ./site.dwg")); // as seen from the drawing
}

TEST_F(References, ThatAreAnotherDrawingNowLetGoOfDimensions)
{
    type("PLINE 0,0 12,0 12,2 0,2 C\n");
    keepAs("later.dwg");
    type("PLINE 0,0 8,0 8,2 0,2 C\n");
    keepAs("wall.dwg");
    // The wall is placed at 2,0, so its corners 0,0 and 8,0 lie at 2,0 and 10,0. These are the
    // points of the dimension, and both are tied to the reference through the association made
    // after it.
    type(
        "ZOOM C 10,0 60\n-XREF A " + pathOf("wall.dwg") +
        "\n2,0 1 1 0\n(setq a (entlast))\n(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 -3 0) (13 2 0 0) (14 "
        "10 0 0)))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 "
        ". 3) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
        "a)))\n");
    // The other drawing comes under the name of the first. Its rectangle also has a corner at 2,0,
    // but it is another object in another drawing, so the dimension must let go instead of being
    // tied to whatever lies near.
    std::filesystem::rename(pathOf("later.dwg"), pathOf("wall.dwg"));
    said();
    type("-XREF Reload wall\n");
    EXPECT_TRUE(hasSaid("as what they measured there is gone: 1")) << said();
}

// Another one may have come to the place where theirs was.
TEST_F(References, TakeDimensionsAlongWithTheirOwnCorner)
{
    const std::string desks = "PLINE 0,0 4,0 4,1 0,1 C\nPLINE 10,0 14,0 14,1 10,1 C\n",
                      lines = "LINE 0,0 4,0 \nLINE 10,0 14,0 \n",
                      symbols = "PLINE 0,0 4,0 4,1 0,1 C\n-BLOCK desk\n0,0 L \n-INSERT desk\n0,0 1 1 0\n"
                                "-INSERT desk\n10,0 1 1 0\n",
                      all = "MOVE ALL \n0,0\n-10,0\n";
    // Moves all to the left by 10. The corner at 4,0 goes to -6,0, and that of the second desk, at
    // 14,0, arrives exactly at 4,0. Looking for the nearest corner would find the wrong desk.
    const struct {
        std::string drawn, changed;
        // In the rotation about 2,0.5 by 90 degrees, the corner is 2 right and 0.5 below the
        // centre, then 0.5 right and 2 above it: 2.5,2.5. In the mirroring at x = 7 it goes from 4
        // to 10. In the stretching it first goes to 5,0, and turning all by 90 degrees brings it
        // to 0,5.
        const char* corner; // that was at 4,0
    } cases[] = {
        {desks, all, "-6.0 0.0"},
        {desks, "ROTATE 2,0 \n2,.5\n90\n", "2.5 2.5"},
        {desks, "MIRROR ALL \n7,0 7,1 Y\n", "10.0 0.0"},
        {desks, "MIRROR ALL \n0,5 1,5 Y\n", "4.0 10.0"}, // as if moved, and running the other way round
        {desks, "MIRROR 2,0 \n4,0 4,1 Y\n", "4.0 0.0"},  // alone
        {desks, "MIRROR 12,0 \n2,0 2,1 Y\n", "4.0 0.0"}, // that one lies alike on both sides
        {desks, "STRETCH C 3,-1 5,2 \n0,0 1,0\nROTATE ALL \n0,0 90\n", "0.0 5.0"},
        {lines, all, "-6.0 0.0"},
        {lines, "MIRROR 2,0 \n7,0 7,1 Y\n", "10.0 0.0"},
        {desks + "LINE 4,0.00000001 4,9 \n", all, "-6.0 0.0"}, // as near as ends meet on surveyed plans
        {symbols, all, "-6.0 0.0"},
        {"PLINE 0,0 1000,0 1000,1000 0,1000 C\n-BLOCK panel\n0,0 L \n-INSERT panel\n4.0000001,0 .001 .001 0\n"
         "-INSERT panel\n14,0 .001 .001 0\n",
         all, "-6.0 0.0"}, // drawn in millimeters, on a surveyed plan
    };
    for (int i = 0; const auto& [drawn, changed, corner] : cases) {
        // Each case has a file of its own, since the drawings of earlier rounds stay open.
        const std::string file = "desks" + std::to_string(++i) + ".dwg";
        type("ZOOM C 5,0 40\n" + drawn);
        keepAs(file);
        // The dimension runs from a line far away at -50, which nothing changes, to the corner at
        // 4,0 in the reference. The same text then opens the referred file, changes it and saves
        // it; closing that one leads back to the drawing with the dimension.
        type("-XREF A " + pathOf(file) +
             "\n0,0 1 1 0\n(setq a (entlast))\nLINE -50,0 -50,9 \n(setq w (entlast))\n"
             "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 -3 0) (13 -50 0 0) (14 4 0 0)))\n"
             "(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
             " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 w) '(1 . \"ZrDbPointRef\") '(72 . 1)"
             " (cons 331 a)))\nOPEN\n" +
             pathOf(file) + "\nZOOM C 5,0 40\n" + changed + "QSAVE\n");
        close();
        said();
        // Group 14 is the second point of the dimension. It is printed with one decimal, so tiny
        // differences in the position don't matter here.
        type("-XREF R *\n(apply 'strcat (mapcar '(lambda (x) (strcat (rtos x 2 1) \" \")) (cdr (assoc 14 "
             "(entget d)))))\n");
        const std::string told = said();
        EXPECT_NE(told.find("\n\"" + std::string(corner) + " 0.0"), told.npos) << drawn << changed << told;
        newDrawing();
    }
}

// Through another file, or a block: hatches and sizes stay tied to the room in the file that changes.
TEST_F(References, AreFollowedWhereverTheirFileIsShown)
{
    const std::string place = "\n0,0 1 1 0\n";
    // In one round the changing file is reached through another reference, in the other through a
    // block of this drawing. In both, the object picked lies one level deeper than the one
    // inserted here.
    for (const std::string through : {"site", "block"}) {
        type("PLINE 0,0 8,0 8,2 0,2 C\nCIRCLE 12,0 1\n");
        keepAs("in " + through + ".dwg");
        type("-XREF A " + pathOf("in " + through + ".dwg") + place);
        if (through == "block") {
            type("-BLOCK house\n0,0 L \n-INSERT house" + place);
        } else {
            keepAs("site.dwg");
            type("-XREF A " + pathOf("site.dwg") + place);
        }
        // Two dimensions start at the corner 8,0. The one to 12,0 ends at the centre of the
        // circle; at 20,0 there is nothing to be tied to. The hatch fills the room around 1,1.
        type(
            "(setq a (entlast))\n(foreach x '(12 20) (entmake (list '(0 . \"DIMENSION\") '(70 . 0) '(10 0 -3 "
            "0) '(13 8 0 0) (list 14 x 0 0)))\n"
            "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
            " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
            "a))))\nZOOM C 4,1 20\n-HATCH\nP\nS\n1,1\n\n");
        keepAs("with " + through + ".dwg");
        type("OPEN\n" + pathOf("in " + through + ".dwg") +
             "\nZOOM E\nSTRETCH C 7,-1 9,3 \n0,0 3,0\nMOVE 13,0 \n0,0\n5,0\n"
             "LINE 5,0 5,2 \nQSAVE\n");
        close();
        type(
            "OPEN\n" + pathOf("with " + through + ".dwg") +
            "\n(foreach i '(0 1) (print (cdr (assoc 42 (entget (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) "
            "i))))))\nAREA O 1,1\n");
        const std::string told = said();
        // The corner is stretched by 3 to 11 and the circle is moved by 5 to 17, which leaves 6
        // between them.
        EXPECT_NE(told.find("\n6.0"), told.npos) << "to a column: " << through << told;
        // The new line at x = 5 divides the room. The hatch was started at 1,1, so it keeps the
        // left part, 5 by 2.
        EXPECT_NEAR(variable<double>(L"AREA"), 10, 1e-6) << "to a new partition: " << through << told;
        newDrawing();
    }
}

TEST_F(References, SavedByOthersMeanwhileAreToldWhereTheyAreBoundAsTheyWere)
{
    type("-LAYER N Walls\n\nCIRCLE 0,0 1\n");
    keepAs("room.dwg");
    type("-XREF A " + pathOf("room.dwg") + "\n0,0 1 1 0\n");
    lengthen("room.dwg");
    // What is bound is the content loaded before the file was changed. Afterwards no reference is
    // left that could report the change, so it has to be said now, also when just one layer is
    // bound.
    for (const char* const typed : {"-XBIND LAyer room|Walls\n", "-XREF Bind room\n"}) {
        type(typed);
        EXPECT_TRUE(hasSaid("is bound as it was")) << "nothing tells it later: " << typed;
        type("U\n");
    }
    // Both ways of reading the file again make the loaded state the newest one, and the warning
    // must not come any more.
    for (const char* const typed : {"-XREF Reload room\n", "-XREF Unload room\n-XREF Reload room\n"}) {
        lengthen("room.dwg");
        type(std::string(typed) + "-XREF Bind room\n");
        EXPECT_FALSE(hasSaid("is bound as it was")) << typed;
        type("U\n");
    }
}

// Partners' files keep the date of their last save.
TEST_F(References, ThatAreExchangeFilesAreFollowedWhateverTheirDate)
{
    const std::string room = pathOf("room.dxf");
    type("PLINE 1,1 5,1 5,4 1,4 _c\nDXFOUT\n" + room + "\n16\n");
    close();
    newDrawing();
    type("-XREF A " + room + "\n0,0 1 1 0\nZOOM C 3,3 9\n-HATCH\nP\nS\n2,2\n\n");
    keepAs("plan.dwg");
    type("PLINE 1,1 7,1 7,4 1,4 _c\nDXFOUT\n" + room + "\nYes\n16\n");
    const auto now = std::filesystem::last_write_time(room);
    // The new file looks three days older than it is, and so older than the plan. A comparison
    // that only asks whether the file is newer would miss the change; the hatch must still grow
    // from 4 by 3 to 6 by 3.
    std::filesystem::last_write_time(room, now - std::chrono::hours(72));
    type("OPEN\n" + pathOf("plan.dwg") + "\nAREA O 2,2\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 18, 1e-6) << said();
}

// Whoever exports a plan anew for each issue gives its rooms other handles.
TEST_F(References, KeepTheirHatchesInTheirRoomsWhenAnotherDrawingReplacesTheirs)
{
    // The same two rooms, of 24 and 36, are drawn in the opposite order in the two files. The
    // handle that the left room has in hall.dwg thus belongs to the right one in next.dwg, and
    // going by handles would let the hatch jump to 36.
    const std::string first = "PLINE 0,0 4,0 4,6 0,6 C\n", second = "PLINE 4,0 10,0 10,6 4,6 C\n";
    type(second + first);
    keepAs("next.dwg");
    type(first + second);
    keepAs("hall.dwg");
    type("-XREF A " + pathOf("hall.dwg") + "\n0,0 1 1 0\nZOOM C 5,3 20\nHATCH 1,1\n\n(setq h (entlast))\n");
    std::filesystem::rename(pathOf("next.dwg"), pathOf("hall.dwg"));
    type("-XREF R hall\nAREA O !h\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 24, 1e-6) << said();
    // The file is now saved as the same drawing once more. The hatch must have learned the handles
    // of the new drawing by then; with the old ones still kept, it would go to the other room at
    // this step.
    type("OPEN\n" + pathOf("hall.dwg") + "\nLINE 20,0 20,1 \nQSAVE\n");
    close();
    type("-XREF R hall\nAREA O !h\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 24, 1e-6) << "the next save of that one: " << said();
}

TEST_F(References, KeepTheirHatchesBesideWhatHasTurnedOrGrownInANewExport)
{
    const std::string hall = "PLINE 0,0 60,0 60,40 0,40 C\n", gangway = "PLINE -1,27 61,27 61,30 -1,30 C\n",
                      wider = "PLINE -1,26.8 61,26.8 61,30.2 -1,30.2 C\n";
    const struct {
        std::string now, way; // in which all of it lies
        double area;
    } cases[] = {{gangway + "ZOOM E\nROTATE 9,27 \n30,28.5 0.5\n", "0", 60 * 27}, {wider, "12", 60 * 26.8}};
    // The hatch fills the hall below the gangway, 60 by 27. In the first case the gangway is
    // turned by half a degree about its middle, which leaves the mean height and so the area
    // nearly the same; hence the tolerance of 0.01. In the second it is wider, and the edge moves
    // to 26.8.
    for (const auto& [now, way, area] : cases) {
        const std::string turn = "ROTATE ALL \n30,9 " + way + "\n";
        type(hall + now + turn);
        keepAs("next.dwg");
        type(hall + gangway + turn);
        keepAs("hall.dwg");
        type("-XREF A " + pathOf("hall.dwg") + "\n0,0 1 1 0\nZOOM E\nHATCH 30,9\n\n(setq h (entlast))\n");
        std::filesystem::rename(pathOf("next.dwg"), pathOf("hall.dwg"));
        type("-XREF R hall\nAREA O !h\n");
        EXPECT_NEAR(variable<double>(L"AREA"), area, 0.01) << "it had filled the gangway: " << said();
        newDrawing();
        // The name has to be free when the next round saves a drawing under it.
        std::filesystem::remove(pathOf("hall.dwg"));
    }
}

// Files of some programs don't tell which drawing they are, and count its objects anew each time.
TEST_F(References, KeepHatchesAndSizesOnExportsThatNumberTheirObjectsAnew)
{
    const std::string hall = pathOf("hall.dxf"),
                      rooms = "PLINE 0,0 4,0 4,6 0,6 C\nPLINE 14,0 20,0 20,6 14,6 C\n",
                      measure =
                          "(apply 'strcat (mapcar '(lambda (x) (strcat (rtos x 2 1) \" \")) (cdr (assoc 14 "
                          "(entget (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) 0))))))\n";
    // The old format is written first, then the same drawing is kept as hall.dwg, so that it can
    // be changed later and exported with the numbers it already had.
    type(rooms + "DXFOUT\n" + hall + "\nV R12\n16\n");
    keepAs("hall.dwg");
    type("-XREF A " + hall + "\n0,0 1 1 0\n(setq a (entlast))\nZOOM C 5,3 40\nHATCH 1,1\n\n" +
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 -3 0) (13 0 0 0) (14 4 0 0)))\n(setq d (entlast))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) '(1 . "
         "\"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a)))\n");
    keepAs("plan.dwg");
    std::filesystem::remove(hall);
    type("OPEN\n" + pathOf("hall.dwg") + "\nMOVE ALL \n0,0 0,9\nDXFOUT\n" + hall + "\nV R12\n16\n");
    close();
    newDrawing();
    type("OPEN\n" + pathOf("plan.dwg") + "\n" + measure);
    // All was moved up by 9 in the same drawing, so the corner at 4,0 is now at 4,9. This must be
    // recognized by the numbers, as nothing is left at the old place.
    EXPECT_TRUE(hasSaid("\n\"4.0 9.0 0.0 \"")) << "the same drawing, which keeps its numbers: " << said();
    close();
    newDrawing();
    // Now a new drawing is exported with another room in front, so each number belongs to a
    // different object than before. The place has to decide here: the hatch goes to the room of 4
    // by 6 and not to the one that took its number.
    type("PLINE 30,0 33,0 33,6 30,6 C\n" + rooms + "DXFOUT\n" + hall + "\nYes\nV R12\n16\n");
    close();
    newDrawing();
    type("OPEN\n" + pathOf("plan.dwg") + "\n" + measure +
         "AREA O (ssname (ssget \"_X\" '((0 . \"HATCH\"))) 0)\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 24, 1e-6);
}

// Lines of walls have no numbers there: who has remembered one finds its neighbour once something was erased.
TEST_F(References, KeepHatchesWhereExportsLeaveSomeObjectsWithoutNumbers)
{
    const std::string hall = pathOf("hall.dxf"), write = "DXFOUT\n" + hall + "\nV R12\n16\n",
                      room = "PLINE 0,0 4,0 4,6 0,6 C\n";
    // In the first case the first wall is erased, and those behind it move up by one. In the
    // second, a room is added in front and the wall that had no number is left out. Each time the
    // count alone would lead to a neighbour.
    const std::pair<std::string, std::string> cases[] = {
        {"MLINE S 0.2 30,0 30,6 34,6 34,0 C\nMLINE 0,0 0,6 4,6 4,0 C\nMLINE 14,0 14,6 20,6 20,0 C\n",
         "OPEN\n" + pathOf("house.dwg") + "\n(entdel (entnext))\n"},
        {room + "MLINE 40,0 41,0 \n", "PLINE 30,0 33,0 33,6 30,6 C\n" + room}}; // all have numbers by now
    for (const auto& [before, now] : cases) {
        for (const char* const file : {"hall.dxf", "house.dwg", "plan.dwg"})
            std::filesystem::remove(pathOf(file));
        type(before + write);
        keepAs("house.dwg");
        type("-XREF A " + hall + "\n0,0 1 1 0\nZOOM C 5,3 40\nHATCH 1,1\n\nAREA O L\n");
        // The area is measured and not calculated, as it depends on the width of the walls. It has
        // to be the same after the new export.
        const double area = variable<double>(L"AREA");
        keepAs("plan.dwg");
        std::filesystem::remove(hall);
        type(now + write);
        close();
        newDrawing();
        type("OPEN\n" + pathOf("plan.dwg") + "\nAREA O (ssname (ssget \"_X\" '((0 . \"HATCH\"))) 0)\n");
        EXPECT_NEAR(variable<double>(L"AREA"), area, 1e-6) << now << said();
        close();
        newDrawing();
    }
}

// It is a drawing of its own each time, whose objects are numbered anew.
TEST_F(References, KeepHatchesOnPartsOfADrawingThatAreWrittenAgain)
{
    const std::string part = pathOf("part.dwg"),
                      write = "OPEN\n" + pathOf("house.dwg") + "\n-WBLOCK\n" + part + "\n\n0,0,0\n";
    type("PLINE 30,0 33,0 33,6 30,6 C\nPLINE 0,0 4,0 4,6 0,6 C\nPLINE 14,0 20,0 20,6 14,6 C\n"
         "ZOOM -1,-1 40,10\n");
    keepAs("house.dwg");
    // The first part holds two rooms. The second is written with the room at 30 picked first, so
    // the same rooms come with other numbers, and the hatch has to find the one of 4 by 6 by its
    // shape and place.
    type(write + "0,3 14,3 \n");
    close();
    newDrawing();
    type("-XREF A " + part + "\n0,0 1 1 0\nZOOM C 5,3 40\nHATCH 1,1\n\n");
    keepAs("plan.dwg");
    std::filesystem::remove(part);
    type(write + "30,3 0,3 14,3 \n");
    close();
    newDrawing();
    type("OPEN\n" + pathOf("plan.dwg") + "\nAREA O (ssname (ssget \"_X\" '((0 . \"HATCH\"))) 0)\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 24, 1e-6) << said();
}

TEST_F(References, OfReleaseTwelveKeepTheirHiddenLayersWhenOthersCome)
{
    const std::string hall = pathOf("hall.dxf"), write = "\n\nDXFOUT\n" + hall + "\nV R12\n16\n";
    type("-LAYER N DOORS,WALLS" + write);
    close();
    newDrawing();
    type("-XREF A " + hall + "\n0,0 1 1 0\n-LAYER F hall|DOORS\n\n");
    keepAs("plan.dwg");
    std::filesystem::remove(hall);
    // ARCHES comes to the front, and the other layers move down by one. The frozen state must go
    // with the name DOORS; by position it would hit another layer.
    type("-LAYER N ARCHES,DOORS,WALLS" + write);
    close();
    newDrawing();
    type("OPEN\n" + pathOf("plan.dwg") +
         "\n(mapcar '(lambda (x) (cdr (assoc 70 (tblsearch \"LAYER\" (strcat \"hall|\" x))))) '(\"ARCHES\" "
         "\"DOORS\" \"WALLS\"))\n");
    EXPECT_TRUE(hasSaid("\n(0 1 0)")) << said();
}

// Rounding there is larger than what else tells one plane from another.
TEST_F(References, AreFollowedByHatchesOnSurveyedRoofs)
{
    // Coordinates in the millions leave a double steps of about 1e-9, and the plane is tilted as
    // well, so points of one roof don't lie exactly in one plane after the calculation. The test
    // takes such a place to see that the tolerance is wide enough.
    const std::string roof = "UCS 3 392140,5819210,37.2 392149.7814760073,5819212.0791169082,37.2 "
                             "392139.1683532367,5819213.9125904029,40.2\nPLAN C\nZOOM C 5,2.5 16\n";
    type(roof + "PLINE 0,0 10,0 10,5 0,5 C\nPLINE 8,0 10.89,0 10.89,3 8,3 C\nUCS W\n");
    keepAs("roof.dwg");
    type("-XREF A " + pathOf("roof.dwg") + "\n0,0 1 1 0\n" + roof +
         "HPNAME SOLID\nHATCH 10.3,2.5\n\nUCS W\n");
    keepAs("plan.dwg");
    type("OPEN\n" + pathOf("roof.dwg") + "\n" + roof +
         "STRETCH C 5.26,-3 14,9 \n0,0 1,0\nMIRROR ALL \n8.78,1.27 2.5,4 Y\nUCS W\nQSAVE\n");
    type("OPEN\n" + pathOf("plan.dwg") + "\nAREA O (ssname (ssget \"_X\" '((0 . \"HATCH\"))) 0)\n");
    // The second rectangle sticks out beyond the first by 10.89 - 10 = 0.89 and is 3 high. The
    // stretching moves both right edges by 1, so that strip keeps its size while its place
    // changes.
    EXPECT_NEAR(variable<double>(L"AREA"), 0.89 * 3, 1e-4) << "it fills the area beside that: " << said();
}

// All that they show has other names then, also what is hatched over.
TEST_F(References, LeaveHatchesAsTheyAreWhenTheyAreBound)
{
    type("CIRCLE 3,3 2\nLINE 0,0 6,6 \nTEXT 1,5 0.5 0\nreferred\n\nLINE 0,6 6,0 \n");
    keepAs("site.dwg");
    // The reference is clipped, and the hatch has its border partly from what is inside it and
    // partly from an ellipse here. Binding turns all of these into other objects with other names;
    // the hatch must not take that for a change of its border.
    type("-XREF A " + pathOf("site.dwg") +
         "\n1,1 1 1 0\nXCLIP L \nN R 2.2,2.3 5.8,5.6\nELLIPSE C 6,5 9,6 2\n-HATCH P BRICKS 1 30 6,5 \nAREA O "
         "L\n");
    const double before = variable<double>(L"AREA");
    type("-XREF B *\nAREA O L\n");
    EXPECT_NEAR(variable<double>(L"AREA"), before, 1e-6) << said();
}

TEST_F(References, AreFollowedByHatchesAlsoIfTheirFileChangedMeanwhile)
{
    type("PLINE 1,1 9,1 9,4 1,4 _c\n");
    keepAs("hall.dwg");
    type("PLINE 1,1 5,1 5,4 1,4 _c\n");
    keepAs("room.dwg");
    type("-XREF A " + pathOf("room.dwg") + "\n0,0 1 1 0\nZOOM C 3,3 9\n-HATCH\nP\nS\n2,2\n\n");
    keepAs("plan.dwg");
    type("OPEN\n" + pathOf("room.dwg") + "\nSTRETCH C 4,0 6,6\n\n0,0 2,0\n");
    keepAs("room.dwg");
    std::filesystem::last_write_time(pathOf("room.dwg"),
                                     std::filesystem::last_write_time(pathOf("plan.dwg")) -
                                         std::chrono::hours(72)); // what partners send keeps its date
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    // The hatch has followed the file on opening, but that doesn't count as a change by the user.
    // The drawing closes without a question and simply follows again the next time. U must not
    // take it back either, as the area of 6 by 3 shows.
    EXPECT_EQ(variable<int>(L"DBMOD"), 0) << "it follows again the next time";
    type("U\nAREA O 2,2\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 18, 1e-6) << said();

    std::filesystem::rename(pathOf("hall.dwg"), pathOf("room.dwg"));
    type("-XREF Reload room\n");
    // The reload brings the hall of 8 by 3. Undo could bring back the old border of the hatch but
    // not the old file, so the area has to stay at 24 through undo and redo and keep to what is
    // seen.
    for (const char* const typed : {"", "UNDO 2\n", "REDO\n"}) { // these bring no file back
        type(typed + std::string("AREA O 2,2\n"));
        EXPECT_NEAR(variable<double>(L"AREA"), 24, 1e-6) << typed << said();
    }
}

TEST_F(References, ShowTheirAnnotationsAtTheScaleOfThisDrawing)
{
    const struct {
        const char *unit, *file, *way, *scale, *other;
    } cases[] = {{"4", "marks.dwg", "-XREF Attach ", "1:1", "1:4"},
                 {"5", "centimeters.dwg", "-XREF Attach ", "1:10", "1:40"},
                 {"5", "block.dwg", "-INSERT ", "1:10", "1:40"}};
    for (const auto& [unit, file, way, scale, other] : cases) {
        set(L"ANNOAUTOSCALE", 4);
        // While ANNOAUTOSCALE is on, choosing 1:4 adds that scale to the text, so it has two sizes
        // to show. It is then switched off, so that the changes of scale below don't add any more.
        type("INSUNITS " + std::string(unit) +
             "\nTEXT 1,5\n0.5\n0\nnote\n\nCHPROP ALL\n\nA\nY\n\n"
             "CANNOSCALE 1:4\nCANNOSCALE 1:1\n");
        set(L"ANNOAUTOSCALE", 0);
        keepAs(file);
        // The host is in another unit than two of the files. Ten units here are one there, so 1:10
        // in this drawing has to show what the file has for 1:1, and 1:40 what it has for 1:4.
        type("INSUNITS 4\nCANNOSCALE " + std::string(scale) + "\n" + way + pathOf(file) +
             "\n0,0 1 1 0\nZOOM E\n");
        const Imvel::Image seen = picture();
        type("CANNOSCALE " + std::string(other) + "\n");
        EXPECT_NE(picture(), seen) << file;
        type("CANNOSCALE " + std::string(scale) + "\n");
        // The change to the other scale and back must lead to the same picture, so nothing of the
        // other size may be left over.
        EXPECT_EQ(picture(), seen) << file;
        type("-XREF D *\nINSUNITS 4\nCANNOSCALE 1:1\n");
    }
}

} // namespace

TEST_F(References, AreReadByProgramsButChangedInTheirOwnDrawing)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    type("LINE 0,9 3,9 \n"); // with the same handle
    // The pick at 5,5 goes through the reference and returns the line within it. The line of this
    // drawing at 9 has the same handle, so a program that is led by the handle alone would change
    // the wrong one.
    type("-XREF\nA\n" + pathOf("site.dwg") + "\n0,0\n\n\n\n(setq e (car (nentselp '(5 5 0))))\n");
    // Each call would alter the other drawing, hang something onto its object, or replace the
    // definition of the reference. They fail with an error number and have no effect here.
    const std::pair<const char*, const char*> refused[] = {
        {"(entmod (entget e))", "ERRNO 2"},
        {"(entdel e)", "ERRNO 2"},
        {"(dictadd (namedobjdict) \"OURS\" e)", "ERRNO 2"},
        {"(entmakex (list '(0 . \"XRECORD\") '(100 . \"ZrDbXrecord\") (cons 330 e)))", "ERRNO 2"},
        {"(entmake '((0 . \"BLOCK\") (2 . \"site\") (70 . 0) (10 0 0 0)))", "ERRNO 55"},
    };
    for (const auto& [typed, why] : refused) {
        type(std::string(typed) + "\n");
        EXPECT_TRUE(hasSaid(why)) << typed;
    }
    // Reading is allowed, and the data that was read can be used to make a new line in this
    // drawing. It ends at 10,5 like the one in the reference, not at 3,9 like the one drawn here.
    type("(entmake (entget e))\nLIST L \n");
    EXPECT_TRUE(hasSaid("To: X=10.0000  Y=5.0000")) << "a copy is ours";
}
