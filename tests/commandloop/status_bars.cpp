/*
 * Checks the bars, tray items, messages and command pictures that the application shows with the
 * help of a host or a program. Small fakes play the host; the tests act through the public calls
 * and then look at a system variable, the printed text or the address of whichever fake answered.
 * The application gets plain pointers to fakes that are locals of a test, so the former value or
 * null is put back before such a local ends.
 */
#include "modules/panels/status_bars.h"
#include "application/current_drawing.h"
#include "application/tray_items.h"
#include "application/ZrDocGlobals.h"
#include "commandline/command_line.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/drawing_origin.h"
#include "modules/panels/tray_items.h"
#include "support/Drafting.h"
#include "ui/UiBackend.h"
#include "ui/ZrCommandToolTipInfo.h"

namespace
{
// One object is the window, the bar and the host of the document at once, so a test can tell by
// its address that the bar was found through the host.
struct Tray : IZrApStatusBar, IZrApZorvDoc {
    void* window() override { return this; }
    bool showDrawingIcon(bool) override { return true; }
    bool hideDrawingIcon() override { return true; }
    // Only the fifth text decides: five empty ones are refused, "a" to "e" are accepted. This lets
    // the test reach both outcomes with one fake.
    bool showCloudDrawing(const ZrString (&texts)[5]) override { return !texts[4].empty(); }
    bool hideCloudDrawing() override { return true; }
    bool showCloudAware(const ZrString&, bool) override { return true; }
    bool hideCloudAware() override { return true; }
    bool showTrace(const ZrString&, const ZrString&) override { return true; }
    bool hideTrace() override { return true; }
    bool showTraceBubble(int, const std::vector<ZrString>&, const ZrString&, const ZrString&) override
    {
        return false;
    }
    void SetCurrentDb(ZrDbDatabase*) override {}
    IZrApStatusBar* drawingStatusBarInternal() const override { return const_cast<Tray*>(this); }
};
} // namespace

class StatusBars : public Drafting
{
};

TEST_F(StatusBars, ComeAndGoByThemselves)
{
    // Neither bar has a bit of its own. 0 shows none, 1 the application's, 2 both and 3 the
    // drawing's alone, so turning the drawing's bar over leads from 0 to 3 and from 1 to 2.
    const struct {
        int before;
        bool application, drawing;
        int afterApplication, afterDrawing; // each turned over
    } cases[] = {
        {0, false, false, 1, 3}, {1, true, false, 0, 2}, {2, true, true, 3, 1}, {3, false, true, 2, 0}};
    inApplication([&] {
        for (const auto& each : cases) {
            set(L"STATUSBAR", each.before);
            EXPECT_EQ(zredIsApplicationStatusBarVisible(), each.application) << each.before;
            EXPECT_EQ(zredDrawingStatusBarsVisible(), each.drawing) << each.before;
            zredShowApplicationStatusBar(!each.application);
            EXPECT_EQ(variable<int>(L"STATUSBAR"), each.afterApplication) << each.before;
            set(L"STATUSBAR", each.before);
            // The variable has its first value again, since the toggle above changed it; both
            // toggles are measured from the same state.
            EXPECT_TRUE(zredShowDrawingStatusBars(!each.drawing));
            EXPECT_EQ(variable<int>(L"STATUSBAR"), each.afterDrawing) << each.before;
        }
        set(L"STATUSBAR", 1);
    });
}

TEST_F(StatusBars, ShowTheTextWindowOfTheHost)
{
    struct TextWindow : IZrApCommandLineTextWindow {
        void cursorChanged() override {}
        void show(int mode) override { isShown = mode != 0; }
        void toggle() override { isShown = !isShown; }
        bool isShown = false;
    } window;
    type("TEXTSCR\n"); // there is none
    // The manager gets a pointer to a local, which must be taken back at the end of the test.
    ZrApCommandLineManager::current()->setTextWindow(&window);
    type("TEXTSCR\n");
    EXPECT_TRUE(window.isShown);
    type("GRAPHSCR\n");
    EXPECT_FALSE(window.isShown);
    ZrApCommandLineManager::current()->setTextWindow(nullptr);
}

TEST_F(StatusBars, ShowWhereTheCurrentDrawingComesFrom)
{
    inApplication([&] {
        // Nobody shows it: what was asked for isn't there, and there is nothing to take away.
        EXPECT_FALSE(zrediAddZrTraceTrayItem(L"Review", L""));
        EXPECT_TRUE(zrediRemoveZrTraceTrayItem());
        EXPECT_EQ(AddDwgIconToStatusBar(*GetDocGlobals(), true), Zorv::eOk);

        Tray tray;
        // The host can be set only on the implementation class, hence the cast down from what
        // document() returns.
        auto* const drawing = static_cast<ZrApDocImpDocument*>(document());
        drawing->setZorvHost(&tray);
        EXPECT_EQ(GetDrawingOrApplicationStatusBar(*GetDocGlobals()), &tray);
        EXPECT_FALSE(zrediAddCloudSourceDwgTrayItem(L"", L"", L"", L"", L"")) << "the bar refuses";
        // A refusal by the bar must leave no record of the item behind.
        EXPECT_FALSE(zrediHasCloudSourceDwgTrayItem());
        EXPECT_TRUE(zrediAddCloudSourceDwgTrayItem(L"a", L"b", L"c", L"d", L"e"));
        EXPECT_TRUE(zrediHasCloudSourceDwgTrayItem());
        EXPECT_TRUE(zrediRemoveCloudSourceDwgTrayItem());
        EXPECT_FALSE(zrediHasCloudSourceDwgTrayItem());
        EXPECT_FALSE(zrediShowBubbleZrTraceTrayItem(1, {}, L"", L""));
        // The tray ends with this block, so the document has to let go of it here.
        drawing->setZorvHost(nullptr);
    });
}

TEST_F(StatusBars, WhoHasSavedADrawingIsSaidOnce)
{
    inApplication([&] {
        ZrDocGlobals& drawing = *GetDocGlobals();
        // Of the four rounds only one prints the message: a foreign product with DWGCHECK at 1.
        for (const bool ownProduct : {true, false})
            for (const int check : {0, 1}) {
                set(L"DWGCHECK", check);
                // Drops what was printed before, so that an older message can't satisfy the check
                // below.
                said();
                noteWhoSavedDrawing(drawing, ownProduct);
                DisplayTrustedOrUntrustedDWGMessage(drawing);
                EXPECT_EQ(hasSaid("last saved by"), check == 1 && !ownProduct) << "our own are no news";
                // The first display uses the note up, so a second one stays silent even in the
                // round that had something to say.
                DisplayTrustedOrUntrustedDWGMessage(drawing);
                EXPECT_FALSE(hasSaid("last saved by"));
            }
    });
}

TEST_F(StatusBars, ShowCommandsAsProgramsAndTheHostKnowThem)
{
    struct Menus : UiBackend {
        int ask(UiQuestion& question) override { return question.unanswered; }
        void* pictureOf(const wchar_t* command, unsigned size) override
        {
            // Answers with its own address, which differs from that of the picture below and so
            // shows which source was asked.
            return *command == L'L' && size == 16 ? this : nullptr;
        }
        bool tell(const wchar_t* command, ZrCommandToolTipInfo& info) override
        {
            info = ZrCommandToolTipInfo(command, L"", L"", L"", L"", L"");
            return true;
        }
    } menus;
    static int picture;
    // The picture is static, so the lambda reaches it without a capture.
    const CommandBitmapQuery query = [](const wchar_t* command, const unsigned&) -> void* {
        return *command == L'L' ? &picture : nullptr;
    };
    UiBackend* const before = uiBackend();
    setUiBackend(&menus);
    const unsigned size = 16;
    EXPECT_EQ(zredGetBitmapForCommand(L"LINE", size), &menus);
    EXPECT_TRUE(zredRegisterCommandBitmapQuery(query));
    // The same query is taken only once; one removal is then enough.
    EXPECT_FALSE(zredRegisterCommandBitmapQuery(query));
    // Both sources know LINE at size 16, and the registered query wins over the backend.
    EXPECT_EQ(zredGetBitmapForCommand(L"LINE", size), &picture);
    EXPECT_EQ(zredGetBitmapForCommand(L"ARC", size), nullptr);
    EXPECT_TRUE(zredRemoveCommandBitmapQuery(query));
    ZrCommandToolTipInfo info;
    EXPECT_TRUE(zredGetToolTipInfoForCommand(L"LINE", &info));
    EXPECT_EQ(info.texts[1], L"LINE");
    EXPECT_FALSE(zredGetToolTipInfoForCommand(L"LINE", nullptr));
    setUiBackend(before);
}
