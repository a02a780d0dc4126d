// Services that pass requests and notices between modules.
#include <filesystem>

#include "application/coordinate_notices.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/ZrDbHostApplicationServices.h"
#include "modules/application/CpuTimer.h"
#include "modules/application/markup_brokers.h"
#include "modules/application/settings.h"
#include "modules/application/small_services.h"
#include "modules/application/ui_services.h"
#include "modules/documents/document_state.h"
#include "modules/graphics/highlight_settings.h"
#include "modules/panels/palette_states.h"
#include "modules/plotting/plot_settings.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "support/Drafting.h"
#include "support/own_home.h"
#include "ui/QnHostMenu.h"
#include "window/shown_colours.h"

namespace
{
// Registers itself for as long as it lives and gives one fixed answer to each request. Only image
// requests are counted.
struct Finder : ZrMsgMarkupDetectionReactor {
    explicit Finder(bool answers) : answers(answers)
    {
        ZrMsgMarkupDetectionManager::instance()->addReactor(this);
    }
    // The manager was given a plain pointer, which must not outlive this object.
    ~Finder() { ZrMsgMarkupDetectionManager::instance()->removeReactor(this); }
    bool imageDetect(const ZrMarkupParams&) override
    {
        ++asked;
        return answers;
    }
    bool assistFeedback(const ZrFeedbackParams&) override { return answers; }
    bool answers;
    int asked = 0;
};

// Joins the ids of the image results it receives, so one text shows which came and in what order.
struct Asker : ZrMsgMarkupDetectionHandler {
    void handleImageDetectionResult(const ZrMarkupResponse& response) override { heard += response.id; }
    void handleFeedbackResult(const ZrMarkupResponse&) override {}
    ZrString heard;
};

struct Download : IZrVylMarkupDownloadHandler {
    bool getFileInfo(VylPdfLoadParams&) override { return true; }
    void setMarkupsResult(bool, std::filesystem::path, const std::vector<VylMarkupRawInfo>&) override {}
    void imageGenerated(std::filesystem::path, int, int) override {}
    // Removes its own entry while abortDownload is still calling it, so the manager has to cope
    // with an entry that vanishes during the call.
    void abort() override { ZrVylMarkupDownloadManager::instance()->unregisterHandler(L"a"); }
};

// Keeps the latest coordinate text, but the whole sequence of notices about leaving and entering
// the active viewport.
struct Readout : ZrCoordinateSystemReactor {
    Readout() { ZrCoordinateSystemManager::instance()->addReactor(this); }
    ~Readout() { ZrCoordinateSystemManager::instance()->removeReactor(this); }
    void coordinateChanged(const ZrString& text) override { last = text; }
    void outsideOfActiveViewport(bool isOutside) override { places.push_back(isOutside); }
    void crosshairHidden(bool) override {}
    ZrString last;
    std::vector<bool> places;
};
} // namespace

TEST(Brokers, BringMarkupsToWhoAskedForThem)
{
    ZrMsgMarkupDetectionManager& manager = *ZrMsgMarkupDetectionManager::instance();
    // Without a reactor there is nobody to ask, and the request fails.
    EXPECT_FALSE(manager.imageDetect({L"1", {}}));
    Finder first(true), second(false);
    EXPECT_TRUE(manager.ready());
    EXPECT_TRUE(manager.imageDetect({L"1", {L"picture"}}));
    EXPECT_EQ(second.asked, 1) << "also after the first has said yes";
    manager.handleImageDetectionResult({L"1", 7, L"lost"}); // nobody waits
    // The result that came without a handler was dropped: the value is still 0 and not 7.
    EXPECT_EQ(manager.getMarkupResponse(L"1")->value, 0);
    Asker asker;
    manager.registerMarkupDetectionHandler(&asker);
    manager.handleImageDetectionResult({L"1", 7, L"found"});
    // No request had the id "2", yet the handler is told of it, which makes the joined text "12".
    // It doesn't create parameters for that id, as the last check shows.
    manager.handleImageDetectionResult({L"2", 8, L"unknown"});
    manager.unregisterMarkupDetectionHandler();
    EXPECT_EQ(asker.heard, L"12");
    EXPECT_EQ(manager.getMarkupResponse(L"1")->text, L"found");
    EXPECT_EQ(manager.getMarkupParams(L"2"), nullptr);
}

TEST(Brokers, KeepOneHandlerForEachDownload)
{
    ZrVylMarkupDownloadManager& manager = *ZrVylMarkupDownloadManager::instance();
    auto handler = std::make_shared<Download>();
    EXPECT_TRUE(manager.registerHandler(L"a", handler));
    EXPECT_FALSE(manager.registerHandler(L"a", std::make_shared<Download>()));
    manager.abortDownload(L"a"); // it takes itself off
    EXPECT_TRUE(manager.registerHandler(L"a", handler));
    handler.reset();
    // The manager doesn't keep a handler alive. Once the last owner has let go, the name is free
    // again without being unregistered.
    EXPECT_TRUE(manager.registerHandler(L"a", std::make_shared<Download>()));
    manager.unregisterHandler(L"a");
}

TEST_F(Drafting, TellsReadoutsWhereThePointerIs)
{
    Readout readout;
    type("VPORTS 2 Vertical\nLINE 0,0 ");
    // The first point lies in the left viewport, outside the current one, and gives true; the
    // second enters the right one and gives false. The third stays there, so three moves make only
    // two notices.
    move({100, 100});
    move({700, 100});
    move({650, 100});
    EXPECT_FALSE(readout.last.empty());
    EXPECT_EQ(readout.places, (std::vector<bool>{true, false})) << "the right half is the current one";
}

TEST_F(Drafting, RemembersWhichColoursHaveChanged)
{
    ZrApAppImp& application = *ZrApAppImp::theApp();
    ZrApColorSettings& colours = *application.getColorSettings();
    ColorSettingsReactor& changes = *application.GetColorSettingsReactor();
    // Settles any earlier change, so that dirty starts out false and the next change can be seen.
    updateShownColours();
    EXPECT_FALSE(changes.dirty());
    newDrawing();
    // A copy, to compare with after the background has been put back.
    const ZrApColorSettings usual = colours;
    colours.setDwordProperty(InterfaceColour::ModelBackground, 0x0000FF);
    EXPECT_TRUE(changes.dirty());
    EXPECT_TRUE(changes.bScale());
    updateShownColours();
    activate(documentCount() - 1);
    // The mask leaves out the top byte, so just the 24 bits of the colour are compared.
    EXPECT_EQ(picture().row(5)[5] & 0xFFFFFF, 0x0000FFu) << "other windows follow too";
    colours.setDwordProperty(InterfaceColour::ModelBackground, ZrApColorSettings::defaults().getDwordProperty(
                                                                   InterfaceColour::ModelBackground));
    updateShownColours();
    EXPECT_TRUE(colours == usual);
}

TEST_F(Drafting, ModulesFindFilesOfTheUser)
{
    ZrString actions;
    ASSERT_TRUE(getDefaultActionDir(actions));
    EXPECT_TRUE(actions.ends_with(L"/support/actions"));
    EXPECT_TRUE(std::filesystem::is_directory(zr::toUtf8(actions)));
    // The extension is added to the name that lacks one, so both mean plan.dwg.
    EXPECT_TRUE(samefile(L"/tmp/plan", L"/tmp/plan.dwg", L"dwg"));
    EXPECT_FALSE(samefile(L"/tmp/plan", L"/tmp/plan2", L"dwg"));
    const std::filesystem::path plan = ownHome.write("plan.dwg", "");
    // The link gives one file two different paths, so comparing the texts alone would not find
    // them the same.
    std::filesystem::create_symlink(plan, ownHome.folder + "/again.dwg");
    const ZrString first = zr::fromUtf8(plan.string()), again = zr::fromUtf8(ownHome.folder + "/again.dwg");
    EXPECT_TRUE(zrutAreFilesSame(first, again));
    EXPECT_FALSE(zrutAreFilesSame(first, nullptr));
    EXPECT_FALSE(zrutAreFilesSame(first, zr::fromUtf8(ownHome.folder + "/Plan.dwg"))) << "another one";
    ZrString folder;
    EXPECT_TRUE(zredGetDocumentPrefixStr(database(), folder));
    EXPECT_EQ(folder, cGetDocumentPrefixStr());
    EXPECT_FALSE(zredGetDocumentPrefixStr(nullptr, folder));
    const auto isCode = [](std::initializer_list<const wchar_t*> names) {
        ValueListBuilder list;
        for (const wchar_t* const name : names)
            list.add(zrutBuildList(RTSTR, name, 0));
        // The owner returned by take lives until the end of this statement, so the raw pointer
        // stays valid during the call.
        return zrIsCodeFile(list.take().get());
    };
    // One code file among the names is enough, and its extension also counts in capitals.
    EXPECT_EQ(isCode({L"notes.txt", L"Doors.LSP"}), 1);
    EXPECT_EQ(isCode({L"notes.txt"}), 0);
    ZrString device, styles;
    zrdbHostApplicationServices()->getDefaultPlotCfgInfo(device, styles);
    EXPECT_EQ(device, L"DWG To PDF.pc3");
}

TEST_F(Drafting, ModulesLendBadgesTheirMenu)
{
    QnHostMenu menu;
    QnHostMenu* found = nullptr;
    AnnoBadgeCallback callback = nullptr;
    // A menu without a callback is refused and leaves nothing behind, as the next check shows.
    EXPECT_FALSE(zredSetAnnoBadgeContextMenu(&menu, nullptr));
    EXPECT_FALSE(zredGetAnnoBadgeContextMenu(found, callback));
    EXPECT_TRUE(zredSetAnnoBadgeContextMenu(&menu, [](unsigned) {}));
    EXPECT_TRUE(zredGetAnnoBadgeContextMenu(found, callback));
    // The pointer that was lent comes back, not a copy of the menu.
    EXPECT_EQ(found, &menu);
}

TEST_F(Drafting, ModulesKeepPalettesOpaque)
{
    const auto opaque = [] { return ZrRxVariablesDictionary::getInt16(L"PALETTEOPAQUE"); };
    set(L"PALETTEOPAQUE", 1);
    // Forcing adds 2 to the 1 set before, which gives 3; while it lasts, a value without that 2 is
    // refused.
    EXPECT_EQ(ForceTransparencyOff(true), Zorv::eOk);
    EXPECT_EQ(opaque(), 3);
    EXPECT_FALSE(ZrRxVariablesDictionary::setInt16(L"PALETTEOPAQUE", 1)) << "nobody else ends it";
    // This keeps the 2 and drops the 1, so it is accepted. When the forcing ends, the 2 goes as
    // well and 0 remains.
    EXPECT_TRUE(ZrRxVariablesDictionary::setInt16(L"PALETTEOPAQUE", 2));
    EXPECT_EQ(ForceTransparencyOff(false), Zorv::eOk);
    EXPECT_EQ(opaque(), 0);
    set(L"PALETTEOPAQUE", 1);
}

TEST_F(Drafting, ModulesKeepWhatTheyNeedInEachDrawing)
{
    inCommand([] {
        ZrDbIdMapping map;
        addSavedBlockIdMap(&map);
        EXPECT_EQ(getSavedBlockIdMaps().size(), 1u);
    });
    newDrawing();
    // The saved maps belong to a drawing, so a command in the new one finds none.
    inCommand([] { EXPECT_TRUE(getSavedBlockIdMaps().empty()); });

    constexpr int unknownPattern = 17, dots = 2;
    int colour = 0, pattern = 0, pixels = 0;
    ZrGiHighlightStyle style = kHighlightNone;
    inCommand([&] {
        // Reads the present settings first, so that the calls below change only the pattern and
        // can put the usual one back.
        getHighlightProperties(colour, pattern, pixels, style);
        const int usual = pattern;
        setHighlightProperties(colour, unknownPattern, pixels, style);
        getHighlightProperties(colour, pattern, pixels, style);
        setHighlightProperties(colour, usual, pixels, style);
    });
    // The unknown 17 was read back as 2. Restoring the usual pattern afterwards doesn't touch this
    // variable, which keeps what was read before.
    EXPECT_EQ(pattern, dots);
}

TEST(CpuTimer, CountsInDigitsSecondsAndMicroseconds)
{
    wchar_t digits[6];
    // The result counts the digits without the terminator: 12345 fills all six places and gives 5.
    EXPECT_EQ(tickValueToAscii(12345, digits, 6), 5u);
    EXPECT_STREQ(digits, L"12345");
    EXPECT_EQ(tickValueToAscii(12345, digits, 5), 0u) << "no room for its end";
    double seconds = 0, microseconds = 0;
    // A tick is a nanosecond here: 3,200,000,000 of them make 3.2 seconds or 3,200,000
    // microseconds. The count is too large for a signed 32-bit integer.
    tickValueToSecs(3'200'000'000, &seconds);
    tickValueToMicroSecs(3'200'000'000, &microseconds);
    EXPECT_NEAR(seconds, 3.2, 1e-9);
    EXPECT_NEAR(microseconds, 3.2e6, 1e-3);
}
