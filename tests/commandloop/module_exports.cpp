// What modules call: tasks for the main thread, the state of commands, menus, suns and backgrounds.
#include <algorithm>
#include <thread>

#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "commandloop/context_menus.h"
#include "commandloop/editing_services.h"
#include "commandloop/main_thread_tasks.h"
#include "commandloop/ZrEdUIContext.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbViewport.h"
#include "gi/colour.h"
#include "modules/commands/command_state.h"
#include "modules/commands/editing_services.h"
#include "modules/dragging/cursor.h"
#include "modules/panels/context_menus.h"
#include "modules/prompts/old_prompts.h"
#include "modules/views/mode_queries.h"
#include "modules/views/viewport_services.h"
#include "reporting/ZrTelemetryReporter.h"
#include "requests/read_status.h"
#include "support/Drafting.h"
#include "throat/application_services.h"
#include "throat/command_state.h"
#include "throat/lisp_context.h"
#include "viewports/backgrounds.h"
#include "viewports/suns.h"
#include "window/view_change.h"
#include "window/viewport_services.h"

class ModuleExports : public Drafting
{
};

namespace
{
// Holds the numbers of the tasks in the order in which they ran. Both kinds of task write to it,
// and only once the main thread gets to them, so it needs no lock.
std::vector<long long> ran;
// Set by the plain functions alone, not by Task::execute, so it ends up naming the thread of the
// last even number.
std::thread::id runner;

// A task as an object. Its count of living objects shows that a task is deleted both after it has
// run and when it is taken back unrun. The count is a plain int: the worker changes it while the
// main thread waits in join, and the main thread changes it afterwards.
struct Task : IZrEdRunLoopTask {
    static inline int living = 0;
    explicit Task(long long number) : number(number) { ++living; }
    ~Task() override { --living; }
    void execute() override { ran.push_back(number); }
    long long number;
};
} // namespace

// Even numbers are sent as functions and odd ones as objects, in turn, so a sorted result shows
// that both kinds share one queue.
TEST_F(ModuleExports, TasksOfOtherThreadsRunInOrderOnTheMainThread)
{
    constexpr int count = 1000;
    ran.clear();
    // The lambda can read count without capturing it because count is constexpr.
    std::thread worker([] {
        for (long long i = 0; i < count; i += 2) {
            // The number travels in the pointer itself, so nothing has to be allocated or freed
            // for it.
            zredExecuteOnMainThread(
                [](void* number) {
                    ran.push_back(reinterpret_cast<long long>(number));
                    runner = std::this_thread::get_id();
                },
                reinterpret_cast<void*>(i), false);
            // The last round has i = 998 and sends 999, which makes 1000 tasks numbered from 0 to
            // 999.
            zredExecuteOnMainThread(new Task(i + 1), false);
        }
        // Number 1000 is taken back with the handle that sending it returned. If it ran all the
        // same, ran would hold 1001 numbers.
        EXPECT_TRUE(zredRemoveRunLoopTask(zredExecuteOnMainThread(new Task(count), false)));
    });
    worker.join();
    // Everything has been sent by now, but sending alone runs nothing.
    EXPECT_TRUE(ran.empty());
    // The waiting tasks run while the main thread handles this input.
    type("\n");
    ASSERT_EQ(ran.size(), count);
    EXPECT_TRUE(std::ranges::is_sorted(ran));
    EXPECT_EQ(runner, std::this_thread::get_id());
    // Covers the 500 objects that ran and the one that was taken back.
    EXPECT_EQ(Task::living, 0);
}

// A class without menus gives null until its first menu is added. After the last one is removed it
// gives an empty list instead, so callers have to expect both.
TEST_F(ModuleExports, MenusBelongToOneClassAndStandThereOnce)
{
    ZrEdUIContext menu;
    ZrRxClass* const lines = ZrDbLine::desc();
    EXPECT_FALSE(zredRemoveObjectContextMenu(lines, &menu));
    EXPECT_EQ(zredGetObjectContextMenus(lines), nullptr);
    EXPECT_TRUE(zredAddObjectContextMenu(lines, &menu, nullptr));
    // Adding the same menu again is refused, and the length below stays 1.
    EXPECT_FALSE(zredAddObjectContextMenu(lines, &menu, nullptr));
    EXPECT_EQ(zredGetObjectContextMenus(lines)->length(), 1);
    // What is added for lines doesn't appear under the entity class.
    EXPECT_EQ(zredGetObjectContextMenus(ZrDbEntity::desc()), nullptr);
    // The menu is a local variable, so it has to leave the list before the test ends.
    EXPECT_TRUE(zredRemoveObjectContextMenu(lines, &menu));
    EXPECT_TRUE(zredGetObjectContextMenus(lines)->isEmpty());
}

// The first half follows the stack of calls inside one context. The second half checks which
// context is the current one when two stackers end out of order.
TEST_F(ModuleExports, ListProgramsKnowWhichOfTheirFunctionsAreActive)
{
    ZrSlContext context;
    // The result is null here as it is for the accepted calls below, so only the call level of -1
    // tells that nothing was entered.
    EXPECT_EQ(context.incrementCallLevel(7), nullptr); // idle
    EXPECT_EQ(context.callLevel(), -1);
    context.setContextState(ZrSlContext::Evaluates);
    // 7 calls 8, which calls 9, and every level gets a function state of its own.
    for (const int id : {7, 8, 9}) {
        EXPECT_EQ(context.incrementCallLevel(id), nullptr);
        context.setFunctionState(std::make_unique<ZrSlFuncState>(id));
    }
    // With 9 gone, 8 is the active function, 7 is its caller and 9 is remembered as the one that
    // returned.
    context.decrementCallLevel(9);
    EXPECT_EQ(context.callerId(), 7);
    EXPECT_EQ(context.functionState()->functionId(), 8);
    EXPECT_EQ(context.returnerId(), 9);
    // The new call takes the level that 9 had, so the note of who returned goes back to 0.
    EXPECT_EQ(context.incrementCallLevel(5), nullptr); // in place of 9
    EXPECT_EQ(context.returnerId(), 0);
    // 3 isn't one of the states, so the context keeps the one it has.
    context.setContextState(static_cast<ZrSlContext::State>(3));
    EXPECT_EQ(context.contextState(), ZrSlContext::Evaluates);

    // This one sits on the heap so that it can end before the inner one, against the usual order
    // of nesting.
    auto outer = std::make_unique<ZrSlContextStacker>();
    const ZrSlContextStacker inner;
    ZrSlContext* const applies = zredVVC();
    applies->setContextState(ZrSlContext::InputPending);
    // Ending the outer stacker must not change which context applies, since the inner one is still
    // alive.
    outer.reset();
    EXPECT_EQ(zredVVC(), applies);
    // Follows from the InputPending that was set above on the current context.
    EXPECT_TRUE(zredPendingCmdCTokens());
}

TEST_F(ModuleExports, TellWhatRunsAndWhetherTheViewHasChanged)
{
    // Asking also clears the answer. This call throws away whatever changed before the test, and
    // of the two calls after the zoom only the first says true.
    zredViewHasChanged();
    // The zoom runs inside LINE and ends there, so LINE is the current command again while it
    // waits for its next point.
    type("LINE 0,0 'ZOOM 2x\n");
    EXPECT_TRUE(zredViewHasChanged());
    EXPECT_FALSE(zredViewHasChanged());
    EXPECT_EQ(zrediGetLocalizedCurrentCommand(), L"LINE");
    // Case doesn't matter in the name.
    EXPECT_TRUE(zredIsCommandActive(L"line"));
    EXPECT_FALSE(zredIsCommandReEntered(L"LINE"));
    cancel();
    EXPECT_TRUE(zrediGetLocalizedCurrentCommand().empty());
    inApplication([] {
        zredSetCancelState(CancelRequested);
        EXPECT_EQ(zredGetCancelState(), CancelRequested);
        // The state is put back so that nothing later takes it for a wish to cancel.
        zredSetCancelState(NotCancelled);
    });
}

TEST_F(ModuleExports, TellHowFarASelectionIs)
{
    // Three points make two lines, and ERASE is still selecting when the length is read, hence 2.
    // Cancelling the command sets it back to 0.
    type("LINE 0,0 1,0 2,0 \nERASE ALL\n");
    EXPECT_EQ(zredGetLastNotifiedSSLength(), 2);
    cancel();
    EXPECT_EQ(zredGetLastNotifiedSSLength(), 0);
}

// Setting a background gives the viewport a copy of its own, and a sky's copy comes with a copy of
// its sun. A refused background may clear the old one or leave it, depending on what was wrong.
TEST_F(ModuleExports, EachViewGetsItsOwnBackgroundAndSun)
{
    type("TILEMODE 0\n");
    addSheetViewport();
    // Goes into the viewport on the sheet, so that the active viewport is the one just added.
    type("MSPACE\n");
    inApplication([&] {
        ZrDbObjectId white, day, night;
        auto* const solid = new ZrDbSolidBackground;
        ASSERT_TRUE(ViewportBackground::appendBackground(database(), solid, L"white", white));
        const ZrDbObjectPointer<ZrDbViewport> viewport(zredActiveViewportId(), ZrDb::kForWrite);
        ASSERT_TRUE(viewport);
        EXPECT_TRUE(zrInternalSetBackground(viewport, white));
        const ZrDbObjectId own = viewport->background();
        // A copy was made: a change to this viewport's background leaves the shared one named
        // white alone.
        EXPECT_NE(own, white);
        EXPECT_FALSE(own.isNull());
        // Setting the background that the viewport already owns must neither copy it nor remove
        // it.
        EXPECT_TRUE(zrInternalSetBackground(viewport, own)); // it has that already
        EXPECT_EQ(viewport->background(), own);
        // An id that leads to something other than a background is refused, and the viewport loses
        // the background it had.
        EXPECT_FALSE(zrInternalSetBackground(viewport, viewport->objectId())); // no background
        EXPECT_TRUE(viewport->background().isNull());

        day = newSun(database(), {});
        night = newSun(database(), {});
        // The pointer lives only as long as the if, so the sun is closed again before it is
        // copied.
        if (const ZrDbObjectPointer<ZrDbSun> sun(day, ZrDb::kForWrite); sun)
            sun->setSunColor(ZrCmEntityColor(255, 200, 0));
        EXPECT_EQ(zredCopyZrDbSun(day, night), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbSun> copy(night);
        EXPECT_EQ(copy->sunColor().green(), 200);
        // Without a sun to copy to, the result is an error.
        EXPECT_NE(zredCopyZrDbSun(day, {}), Zorv::eOk);

        ZrDbObjectId sky;
        auto* const blue = new ZrDbSkyBackground;
        ASSERT_TRUE(ViewportBackground::appendBackground(database(), blue, L"sky", sky));
        EXPECT_TRUE(zrInternalSetBackground(viewport, white));
        // Remembered to show that the refusal below changes nothing, unlike the one for an id that
        // isn't a background.
        const ZrDbObjectId before = viewport->background();
        EXPECT_FALSE(zrInternalSetBackground(viewport, sky)); // no sun
        EXPECT_EQ(viewport->background(), before);
        // The temporary closes the sky at the end of this statement, so the next one can open it.
        ZrDbObjectPointer<ZrDbSkyBackground>(sky, ZrDb::kForWrite)->setSunId(day);
        EXPECT_TRUE(zrInternalSetBackground(viewport, sky));
        const ZrDbObjectPointer<ZrDbSkyBackground> above(viewport->background());
        ASSERT_TRUE(above);
        EXPECT_NE(above->objectId(), sky);
        // The copied sky points to the viewport's own sun, not to the one it was made with. The
        // two suns are different objects with equal contents.
        EXPECT_NE(above->sunId(), day);
        EXPECT_EQ(above->sunId(), viewport->sunId());
        EXPECT_TRUE(
            zredIsEqualSun(ZrDbObjectPointer<ZrDbSun>(day), ZrDbObjectPointer<ZrDbSun>(above->sunId())));
    });
}

TEST_F(ModuleExports, PasteWhatTheUserHasCopied)
{
    // The line is copied with 0,0 as its base point and then erased, so whatever LIST finds later
    // can only come from the paste.
    type("LINE 0,0 1,0 \nCOPYBASE 0,0 ALL \nERASE ALL \n");
    bool isPasted = false;
    // Pasting asks for a point, so the function is still waiting when this returns. It sets
    // isPasted once the next line has given the answer.
    inCommand([&] { isPasted = zredPasteItem(); });
    // With the base point at 5,5 the end that was at 1,0 comes to 6,5, which LIST shows as X=6.
    type("5,5\nLIST ALL \n");
    EXPECT_TRUE(isPasted && hasSaid("X=6"));
}

TEST_F(ModuleExports, KeepWhatTheBlockEditorSays)
{
    ZrCmColor colour;
    // The kind is checked as well as the colour: 4 is refused with a colour that kind 1 accepts.
    EXPECT_EQ(zredSetBeditConstraintColor(4, ZrCmColor::fromIndex(3)), Zorv::eBadArgument);
    EXPECT_EQ(zredSetBeditConstraintColor(1, ZrCmColor::fromIndex(256)), Zorv::eBadArgument); // by layer
    EXPECT_EQ(zredSetBeditConstraintColor(1, ZrCmColor::fromIndex(3)), Zorv::eOk);
    EXPECT_EQ(zredGetBeditConstraintColor(1, colour), Zorv::eOk);
    EXPECT_EQ(colour.colorIndex(), 3);
    zredSetBlockEditMode(BlockEditing::IsOpen);
    EXPECT_EQ(variable<int>(L"BLOCKEDITOR"), 1);
    type("TILEMODE 0\n");
    EXPECT_EQ(variable<int>(L"TILEMODE"), 1); // its block must be closed first
    // Closes the editor again, or TILEMODE would stay locked.
    zredSetBlockEditMode(0);
}

// Errors reach a reporter only while one is installed. The caller gives a number and texts, and
// the helper adds the name of the source by itself.
TEST_F(ModuleExports, ErrorsThatUsersDontSeeReachTheHostsReporter)
{
    struct Reporter : ZrTelemetryReporter {
        void reportNonCriticalErrorWithParams(const wchar_t* source, int id, Texts texts) override
        {
            // Keeps only the first text, so the list must not be empty.
            heard = ZrString::format(L"%s %d %s", source, id, *texts.begin());
        }
        ZrString heard;
    } reporter;
    // Without a reporter the error is simply dropped.
    zredLogNonFatalCoreErrorHelperEx(1, {L"nobody hears it"});
    ZrTelemetryReporter::install(&reporter);
    zredLogNonFatalCoreErrorHelperEx(12, {L"torn file"});
    // The reporter is a local variable and has to be uninstalled before it goes out of scope.
    ZrTelemetryReporter::install(nullptr);
    EXPECT_EQ(reporter.heard, L"zrresource.hx 12 torn file");
}

// The choice becomes the next default even when it leads to nothing but a message that it isn't
// available. The first default holds only while nothing has been chosen before.
TEST_F(ModuleExports, MemoryDiagnosticsOfferWhatWasChosenLast)
{
    type("DUMPMEMALLOC\n");
    EXPECT_NE(prompt().find("<MemDump>"), std::string::npos) << prompt();
    type("CRTFreq\n");
    EXPECT_TRUE(hasSaid("Not Available"));
    type("DUMPMEMALLOC\n");
    EXPECT_NE(prompt().find("<CRTFreq>"), std::string::npos) << prompt();
    type("Affinity\n");
    EXPECT_TRUE(hasSaid("SetAffinity command not available."));
}

TEST_F(ModuleExports, AskForAColourThatTheyOfferOrTheDrawingHas)
{
    bool isGiven = false;
    ZrCmColor colour;
    // The colour is both the default offered and the place for the answer, so one question's
    // result is the next one's default.
    const auto ask = [&] { isGiven = zredSetColorPrompt(nullptr, colour, true); };
    // With no colour given, the default comes from the drawing's CECOLOR, which is 3 here.
    colour.reset();
    type("CECOLOR 3\n");
    inCommand(ask);
    EXPECT_EQ(prompt(), "New color [Truecolor/COlorbook] <3 (green)>: ");
    type("\n");
    EXPECT_TRUE(isGiven);
    EXPECT_EQ(colour.colorIndex(), 3);
    inCommand(ask);
    type("ByLayer\n");
    EXPECT_TRUE(isGiven && colour.isByLayer());
    inCommand(ask);
    // The colour has a value now, and it goes before CECOLOR, which is still 3.
    EXPECT_EQ(prompt(), "New color [Truecolor/COlorbook] <ByLayer>: ");
    cancel();
    // It was true after the last answer, so the cancelled question has set it anew. The colour
    // stays as it was.
    EXPECT_FALSE(isGiven);
    EXPECT_TRUE(colour.isByLayer());
}

TEST_F(ModuleExports, AskForPatternsOfNames)
{
    ZrString name;
    int status = 0;
    const auto ask = [&] { status = zrediGetCompatibleSymbolString(L"Doors", name, database()); };
    inCommand(ask);
    EXPECT_EQ(prompt(), "Doors <*>: ");
    // The space belongs to the answer and doesn't end it.
    type("wide d*\n");
    EXPECT_EQ(status, UDStatus::Value);
    EXPECT_EQ(name, L"wide d*");
    inCommand(ask);
    type("\n");
    // Enter doesn't fill in the offered star. The name comes back empty and only the status tells
    // what happened, so the caller has to supply the star.
    EXPECT_EQ(status, UDStatus::Null);
    EXPECT_TRUE(name.empty());
}

TEST_F(ModuleExports, ChangeHowOneDraws)
{
    inApplication([] {
        EXPECT_EQ(zredSetIsoDraftState(1), Zorv::eOk);
        // 3 is out of range. It is refused without touching the 1 set before, as SNAPISOPAIR shows
        // further down.
        EXPECT_EQ(zredSetIsoDraftState(3), Zorv::eBadArgument);
        EXPECT_TRUE(zredIsScrollingEnabled());
        zredSetScrollingEnabled(false);
        EXPECT_FALSE(zredIsScrollingEnabled());
        // Scrolling is left on, as it was found.
        zredSetScrollingEnabled(true);
    });
    EXPECT_EQ(variable<int>(L"SNAPISOPAIR"), 1);
    // Makes a view 10 high, which is then put on the stack. After the zoom to a height of 3, going
    // back to the previous view must give 10 again.
    type("ZOOM C 5,5 10\n");
    inApplication([this] { zrediWriteViewToViewStack(variable<int>(L"CVPORT")); });
    type("ZOOM C 0,0 3\nZOOM P\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 10, 1e-6);
}

TEST_F(ModuleExports, MarkThePointer)
{
    inApplication([] {
        const ZrGiImageBGRA32* const editing = ZrSymbolLibrary::cursorBadge(CursorBadge::Erase);
        // A missing image is refused, and nothing is shown for it.
        EXPECT_FALSE(zrediAddSupplementalCursorImage(nullptr, BadgePriority::Editing, false));
        EXPECT_TRUE(zrediAddSupplementalCursorImage(editing, BadgePriority::Editing, false));
        EXPECT_EQ(zrediGetCurrentCursorImage(), editing);
        // The image's address is what identifies it when it is removed.
        zredRemoveSupplementalCursorImage(editing);
        EXPECT_FALSE(zrediGetCurrentCursorImage());

        ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
        // The colour settings outlast the test, so the old value is kept and put back at the end.
        const unsigned before = colours.getDwordProperty(InterfaceColour::ModelSpaceSnapMarker);
        colours.setDwordProperty(InterfaceColour::ModelSpaceSnapMarker, 0x0000FF); // red
        // Red comes back as colour index 1. The other marker's colour doesn't turn red with this
        // setting.
        EXPECT_EQ(zred3dOsnapMarkerColor(), 1);
        EXPECT_NE(zredOsnapMarkerColor2(), 1);
        colours.setDwordProperty(InterfaceColour::ModelSpaceSnapMarker, before);
    });
}
