// What plot dialogs and modules ask of the editor.
#include "support/Drafting.h"

#include <filesystem>
#include <map>
#include <unistd.h>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "hostui/command_dialogs.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_services.h"
#include "layouts/PlotProgressHelper.h"
#include "modules/commands/command_state.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "support/temporary_folder.h"

namespace
{

using Settings = ZrDbPlotSettings;

// Each test talks to the two shared objects that stand behind plot dialogs, the internal services
// and the validator of plot settings. Both are references to what outlives the test, so whatever a
// test sets in them has to be put back before it ends.
class PlotServices : public Drafting
{
protected:
    ZorvPlotInternalServices& services = *ZorvPlotInternalServices::instance();
    ZrPlotSetValidator& validator = ZrPlotSettingsManager::getInstance()->validator();
};

} // namespace

TEST_F(PlotServices, SettingsDifferByWhatUsersSee)
{
    // Each case changes one field of the second settings and says whether the two still count as
    // the same. The pairs close in on the tolerances: a paper width of 210 equals 209.996 but not
    // 209.994, and a scale of 48 equals 48.00004 but not 48.0002. Names of devices are compared
    // without regard to case.
    const struct {
        void (*change)(ZrDbImpPlotSettings& settings);
        bool isSame;
    } cases[] = {
        {[](auto& its) { its.getPlotCfgName = L"dwg TO pdf.pc3"; }, true},
        {[](auto& its) { its.paperSize.x = 209.996; }, true},
        {[](auto& its) { its.paperSize.x = 209.994; }, false},
        {[](auto& its) { its.customScale.y = 48.00004; }, true},
        {[](auto& its) { its.customScale.y = 48.0002; }, false},
        {[](auto& its) { its.origin.y = 0.5; }, false},
        {[](auto& its) { its.windowHigh.x = 7; }, true}, // no window is plotted
        {[](auto& its) { its.plotRotation = Settings::kHalfTurn; }, false},
    };
    int number = 0;
    for (const auto& [change, isSame] : cases) {
        // Both settings are made anew for each case, so that the change of one case can't leak
        // into the next.
        Settings one(false), other(false);
        for (Settings* const settings : {&one, &other}) {
            ZrDbImpPlotSettings& data = *settings->impSettings();
            data.getPlotCfgName = L"DWG To PDF.pc3";
            data.plotPaperUnits = Settings::kMillimetres;
            data.paperSize = {210, 297};
            data.useStandardScale = false;
            data.customScale = {1, 48};
        }
        change(*other.impSettings());
        EXPECT_EQ(services.isSamePlotSettings(&one, &other), isSame) << number;
        EXPECT_FALSE(services.updateRequiresZoom(one, other))
            << number++; // what the screen shows has no sheet
    }
}

// A layout takes what its page setup says, and forgets the name once it is set up differently.
TEST_F(PlotServices, LayoutsHavePageSetups)
{
    type("-LAYOUT _set Layout1\n");
    inCommand([&] {
        auto* const setup = new Settings(false);
        setup->setPlotSettingsName(L"Large");
        ASSERT_EQ(validator.setPlotCfgName(setup, L"DWG To PDF.pc3", L"ISO_A1_(841.00_x_594.00_MM)"),
                  Zorv::eOk);
        ASSERT_EQ(validator.setPlotType(setup, Settings::kLayout), Zorv::eOk);
        ASSERT_EQ(validator.setCustomPrintScale(setup, 1, 5), Zorv::eOk);
        ASSERT_EQ(setup->addToPlotSettingsDict(database()), Zorv::eOk);
        const ZrDbObjectId setupId = setup->objectId();
        // Once it is in the dictionary the page setup is closed, not deleted, and from here on the
        // test goes by its id.
        setup->close();

        ZrDbLayout* layout = zrdbLayoutManager()->findLayoutNamed(L"Layout1", database());
        const ZrDbObjectId id = layout->objectId();
        // The layout is closed before the services get its id, since they have to open it
        // themselves to write to it.
        layout->close();
        bool zooms = false;
        zredSetLayoutPlotSettings(id, setupId, zooms);
        EXPECT_TRUE(zooms);
        EXPECT_FALSE(services.clearNamedPageSetupRefFromLayoutIfBogus(id));
        {
            // The block closes the layout again before the next service is asked. The layout took
            // paper and setup name from "Large" but kept its own name, because that belongs to the
            // sheet and not to the setup.
            const ZrDbObjectPointer<ZrDbLayout> open(id, ZrDb::kForWrite);
            EXPECT_EQ(open->getLayoutName(), ZrString(L"Layout1"));
            EXPECT_EQ(open->getCanonicalMediaName(), ZrString(L"ISO_A1_(841.00_x_594.00_MM)"));
            EXPECT_EQ(open->getPlotSettingsName(), ZrString(L"Large"));
            // The setup says 1:5. With 1:10 the layout no longer is what "Large" describes, so the
            // next call has to drop the name and return true, where it returned false before.
            validator.setCustomPrintScale(&*open, 1, 10);
        }
        EXPECT_TRUE(services.clearNamedPageSetupRefFromLayoutIfBogus(id));
        services.applyNamedPageSetupToLayout(id, L"Nowhere");
        const ZrDbObjectPointer<ZrDbLayout> open(id);
        EXPECT_TRUE(open->getPlotSettingsName().empty());
    });
}

TEST_F(PlotServices, PlotFilesAreNamedByDrawingAndDevice)
{
    const auto device = services.getPlotConfigFromName(L"DWG To PDF.pc3");
    ASSERT_TRUE(device);
    // Drawing and layout are joined by a hyphen, and the device gives the extension. Without a
    // device it is .plt.
    EXPECT_EQ(services.getPlotFileName(device.get(), L"Plan", L"Layout1"), ZrString(L"Plan-Layout1.pdf"));
    EXPECT_EQ(services.getPlotFileName(nullptr, L"Plan", L"Model"), ZrString(L"Plan-Model.plt"));
    EXPECT_FALSE(services.getPlotConfigFromName(L"Nobody's printer"));
}

TEST_F(PlotServices, UsersDecideWhoPlotsInTheBackground)
{
    using enum ZorvPlotInternalServices::PlotClientType;
    const short before = prefs().BACKGROUNDPLOT;
    // The preference tells by its number who may plot in the background: 0 keeps the publisher
    // from it, 2 lets the publisher but not the plot command do it, and 1 is enough for the plot
    // command.
    const struct {
        short allowed;
        ZorvPlotInternalServices::PlotClientType client;
        bool packs;
    } cases[] = {
        {0, kPublisher, false}, {2, kPublisher, true}, {2, kPlotCommand, false}, {1, kPlotCommand, true}};
    for (const auto& [allowed, client, packs] : cases) {
        prefs().BACKGROUNDPLOT = allowed;
        services.setCurrentClient(client);
        EXPECT_EQ(services.shouldPackage(), packs) << allowed << client;
    }
    prefs().BACKGROUNDPLOT = before;
    services.setCurrentClient(kNoClient);
    ZrPlPlotEngine* engine = nullptr;
    EXPECT_EQ(services.createPackageEngine(engine), Zorv::eBadArgument); // nobody is there who could
}

TEST_F(PlotServices, BrokenOffQuestionsLeadBackToTheDialog)
{
    EXPECT_FALSE(services.clearETXCommandDelimiterIfNecessary());
    wait(1); // what earlier tests have left to do counts as the user's next input
    zredSetCancelState(InputCancelled);
    ASSERT_TRUE(services.isCancelled());
    // The call answers true because there was something to clear, and takes the cancel state away
    // with it. Before, with nothing broken off, it answered false.
    EXPECT_TRUE(services.clearETXCommandDelimiterIfNecessary());
    EXPECT_FALSE(services.isCancelled());
    ZrString folder;
    services.getStartUpDirPath(folder);
    // Dividing by an empty path adds a separator at the end. Paths are compared part by part, so
    // the folder must come back with its trailing slash to be equal.
    EXPECT_EQ(std::filesystem::path(zr::toUtf8(folder)), std::filesystem::current_path() / "");
}

namespace
{

// Writes down what it is told.
class ProgressWindow : public ZrPlPlotProgressDialog, public IZrApHostDialog
{
public:
    std::map<int, std::string> texts;
    // All calls go into one string in the order in which they come, so one comparison checks what
    // was called, how often and in which order.
    std::string calls;
    bool cancels = false;

    int showDialog(ZrApHostDialogParams* params) override
    {
        // The window is host and progress dialog in one and hands itself over as the answer. It
        // stands on the stack of the test, which is why destroy() only writes down that it was
        // called.
        static_cast<ZrApCreatePlotProgressDialogParams*>(params)->setPlotProgressDialog(this);
        return 0;
    }
    PlotCancelStatus plotCancelStatus() const override { return cancels ? kPlotCancelled : kPlotGoesOn; }
    void setPlotCancelStatus(PlotCancelStatus) override {}
    SheetCancelStatus sheetCancelStatus() const override { return kSheetGoesOn; }
    void setSheetCancelStatus(SheetCancelStatus) override {}
    // The status line has no kind of its own among the texts, so it is kept under -1.
    bool setStatusText(const wchar_t* text) override { return setText(Text(-1), text); }
    void setRange(int, int high) override { calls += "range " + std::to_string(high) + " "; }
    void getRange(int& low, int& high) const override
    {
        low = 0;
        high = 100;
    }
    void setPosition(int position) override { calls += "at " + std::to_string(position) + " "; }
    int position() const override { return 0; }
    void beginPlot() override { calls += "plot "; }
    void endPlot() override { calls += "ended "; }
    void beginSheet() override { calls += "sheet "; }
    void endSheet() override { calls += "done "; }
    bool setText(Text which, const wchar_t* text) override
    {
        texts[which] = zr::toUtf8(text);
        return true;
    }
    void setSheetRange(int, int high) override { calls += "sheets " + std::to_string(high) + " "; }
    void setSheetPosition(int sheet) override { calls += "number " + std::to_string(sheet) + " "; }
    void show(bool visible) override { calls += visible ? "shown " : "hidden "; }
    void destroy() override { calls += "destroyed"; }
};

} // namespace

TEST_F(PlotServices, AWindowShowsHowPlotsGetOn)
{
    ProgressWindow window;
    {
        PlotProgressHelper nobody(nullptr, false, 3, nullptr, true); // no host shows one
        EXPECT_FALSE(nobody.SetProgressInfo(L"/a/Plan.dwg", L"A", 0, 3, PlotProgressHelper::kPlot));
    }
    ZrApHostDialogCreatePlotProgress::instance()->setHost(&window);
    {
        PlotProgressHelper plot(nullptr, false, 3, nullptr, true);
        EXPECT_TRUE(plot.SetProgressInfo(L"/a/Plan.dwg", L"A", 0, 3, PlotProgressHelper::kPlot));
        // The helper of the sheet shares the window of the plot. Being declared later it is
        // destroyed first, so "done" is written before "hidden ended destroyed".
        const PlotProgressHelper sheet(true, plot.get_progdlg());
        EXPECT_TRUE(PlotProgressHelper::SetPlotStatus(PlotProgressHelper::kPlots, &window));
        // 4 is no status: the call returns false and leaves the text of the status before, which
        // is checked below.
        EXPECT_FALSE(PlotProgressHelper::SetPlotStatus(PlotProgressHelper::PlotStatus(4), &window));
    }
    EXPECT_EQ(window.calls,
              "plot sheets 3 shown number 0 sheet range 100 at 100 done number 3 hidden ended destroyed");
    EXPECT_EQ(window.texts[0], "Plot: progress");
    EXPECT_EQ(window.texts[1], "A of Plan.dwg");
    // Sheets are passed counted from 0 and shown counted from 1.
    EXPECT_EQ(window.texts[5], "Sheet 1 of 3");
    EXPECT_EQ(window.texts[-1], "Status: Plotting");

    window.calls.clear();
    {
        // Here the caller brings the window, so the helper hides it at the end but doesn't destroy
        // it. With a single sheet nothing is said about the number of sheets.
        PlotProgressHelper plot(nullptr, true, 1, &window, false);
        plot.SetProgressInfo(L"Plan.dwg", L"A", 0, 1, PlotProgressHelper::kPreview);
    }
    EXPECT_EQ(window.calls, "plot shown hidden ended "); // and stays whose it is

    namespace fs = std::filesystem;
    const TemporaryFolder own;
    const fs::path file = own / "shown.pdf";
    const std::string plots = "-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n";
    window.calls.clear();
    // The window now answers that the plot is canceled whenever it is asked. Begin and end of plot
    // and sheet still come in pairs, but no file may be left.
    window.cancels = true;
    type("LINE 1,1 9,1 \n" + plots);
    EXPECT_TRUE(hasSaid("canceled"));
    EXPECT_FALSE(fs::exists(file));
    EXPECT_EQ(window.calls, "plot shown sheet range 100 at 100 done hidden ended destroyed");
    window.cancels = false;
    // With the line these are 300 objects. The positions expected below fit a report after each 80
    // of them: 80, 160 and 240 of 300 are 26, 53 and 80 percent, cut to whole numbers.
    type("(repeat 299 (command \"_POINT\" \"1,1\"))\n");
    window.calls.clear();
    type(plots);
    EXPECT_TRUE(fs::exists(file)) << said();
    EXPECT_EQ(window.calls,
              "plot shown sheet range 100 at 26 at 53 at 80 at 100 done hidden ended destroyed");
    fs::remove(file);
    // The host is a variable of this test, so its pointer must be gone before the next plot asks
    // for a window.
    ZrApHostDialogCreatePlotProgress::instance()->setHost(nullptr);
}
