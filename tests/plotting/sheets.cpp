// Sheets are checked before they are plotted.
#include "support/Drafting.h"

#include <filesystem>
#include <fstream>

#include "application/current_drawing.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "pal/FileSystem.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotInfo.h"
#include "plotting/ZrPlPlotInfoValidator.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "support/temporary_folder.h"

namespace
{

using Settings = ZrDbPlotSettings;

// Sets up a plot of the model on A4 that passes the check. The tests then change one thing about
// it and look at the status and at what the sheet holds afterwards.
class PlotSheets : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("LINE 0,0 20,10 \n");
        settings.impSettings()->setPlotPaperSize(210, 297);
        ASSERT_EQ(validator.setPlotCfgName(&settings, L"DWG To PDF.pc3", L"ISO_A4_(210.00_x_297.00_MM)"),
                  Zorv::eOk);
        ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
        // The sheet takes the id, not the pointer, so the layout can be closed at once.
        sheet.setLayout(model->objectId());
        model->close();
    }
    // Checks the sheet with other settings in place of those of its layout. The sheet stays as the
    // check left it, and the tests read isValidated and validatedSettings from it.
    Zorv::ErrorStatus check(const Settings& wanted)
    {
        sheet.setOverrideSettings(&wanted);
        return checker.validate(sheet);
    }

    ZrPlotSetValidator& validator = ZrPlotSettingsManager::getInstance()->validator();
    Settings settings{true};
    ZrPlPlotInfo sheet;
    ZrPlPlotInfoValidator checker;
};

} // namespace

TEST_F(PlotSheets, AreRefusedForWhatIsWrong)
{
    // Each case spoils one thing in settings that are otherwise good. The first changes nothing
    // and shows that the others fail for their own change.
    const struct {
        void (*change)(ZrDbImpPlotSettings& settings);
        Zorv::ErrorStatus status;
    } cases[] = {
        {[](auto&) {}, Zorv::eOk},
        {[](auto& its) { its.modelType = false; }, PlotStatus::SettingsOfOtherSpace},
        {[](auto& its) { its.getPlotCfgName = L""; }, PlotStatus::DeviceFileMissing},
        {[](auto& its) { its.getPlotCfgName = L"none"; }, PlotStatus::DevicePlotsNothing},
        {[](auto& its) { its.plotType = Settings::kLayout; }, PlotStatus::SheetOfModel},
        {[](auto& its) {
             its.plotType = Settings::kWindow;
             its.windowHigh = {0, 5};
         },
         PlotStatus::EmptyWindow},
        {[](auto& its) {
             // The paper keeps its A4 name but not its size. The same 500 by 300 is accepted
             // further down, under another matching policy.
             its.paperSize = {500, 300};
         },
         PlotStatus::NoSuchPaper},
    };
    for (const auto& [change, status] : cases) {
        Settings wanted(true);
        // A fresh copy for each case, so that changes don't pile up.
        wanted.copyFrom(&settings);
        change(*wanted.impSettings());
        EXPECT_EQ(check(wanted), status);
        // The sheet is used for all the cases, so a refusal has to take back the validation that
        // the first case gave it.
        EXPECT_EQ(sheet.isValidated(), status == Zorv::eOk);
    }
}

TEST_F(PlotSheets, TakeStyleTablesThatLieBesideTheirDrawing)
{
    // The drawing's mode decides which kind of table is used, and a table of the other kind would
    // not do.
    const std::string type = variable<int>(L"PSTYLEMODE") ? ".ctb" : ".stb";
    const TemporaryFolder own;
    const std::filesystem::path folder = own / "with styles";
    std::filesystem::create_directories(folder);
    ZrArray<ZrString> known;
    zrplPlotConfigManagerPtr()->getStyleList(known, 7);
    // Each table of the right kind is copied over the one before. Which one is left doesn't
    // matter, as long as it can be read.
    for (const ZrString& each : known)
        if (const std::filesystem::path table(zr::toUtf8(each)); table.extension() == type)
            std::filesystem::copy_file(table, folder / ("mine" + type),
                                       std::filesystem::copy_options::overwrite_existing);
    settings.impSettings()->getCurrentStyleSheet = zr::fromUtf8("mine" + type).c_str();
    settings.impSettings()->plotPlotStyles = true;
    ASSERT_EQ(check(settings), Zorv::eOk); // without one it is plotted all the same
    // The wish to plot with styles is dropped in the validated settings. The wanted ones still
    // have it, so the next check can grant it.
    EXPECT_FALSE(sheet.validatedSettings()->plotPlotStyles());
    // The folder of this path is what counts; plan.dwg itself is never written.
    sheet.OrgFilePath() = zr::fromUtf8((folder / "plan.dwg").string()).c_str();
    ASSERT_EQ(check(settings), Zorv::eOk);
    EXPECT_TRUE(sheet.validatedSettings()->plotPlotStyles());
    // A bad entry at the end doesn't stop the plot, but the user is shown the line. It also proves
    // that the table is read again after it changed on disk.
    std::ofstream(folder / ("mine" + type), std::ios::app) << "\n[Color_9]\ncolor = reddish\n";
    ASSERT_EQ(check(settings), Zorv::eOk);
    EXPECT_TRUE(hasSaid("color = reddish"));
    std::filesystem::remove_all(folder);
    // The manager outlives this test and must not go on with a folder that has just been removed.
    zrplPlotConfigManagerPtr()->setStyleFolder({});
}

TEST_F(PlotSheets, MayBringPapersThatTheDeviceDoesNotHave)
{
    const PreferenceBlock before = prefs();
    const ZrString folder = Quenlark::Zorvexa::PAL::FileSystem::temp_directory_path() + L"/sheets";
    Quenlark::Zorvexa::PAL::FileSystem::create_directories(folder.c_str());
    prefs().PrinterDescDir = folder;
    // The test's folder comes first, and the former ones stay behind it so that the PDF device is
    // still found.
    prefs().PrinterConfigDir = folder + L";" + before.PrinterConfigDir;
    // Makes a new iterator for each count, because a directory iterator can be walked through
    // once.
    const auto files = [&] {
        const std::filesystem::directory_iterator all(zr::toUtf8(folder));
        return std::distance(begin(all), end(all));
    };
    settings.impSettings()->setPlotPaperSize(500, 300);
    settings.impSettings()->getCanonicalMediaName = L"Banner";
    // With this policy a size that the device lacks is brought along and not refused.
    checker.setMediaMatchingPolicy(ZrPlPlotInfoValidator::kPapersForNow);
    EXPECT_EQ(check(settings), Zorv::eOk);
    if (const Settings* const checked = sheet.validatedSettings()) {
        double width = 0, height = 0;
        checked->getPlotPaperSize(width, height);
        EXPECT_EQ(width, 500);
        // The paper takes two files, which stay for as long as the sheet has these settings.
        EXPECT_EQ(files(), 2);
    }
    sheet.setOverrideSettings(nullptr);
    // Letting go of the settings has removed both files, before the test clears its folder itself.
    EXPECT_EQ(files(), 0);
    std::filesystem::remove_all(zr::toUtf8(folder));
    prefs() = before;
    // The list is read again after the old folders are back in the preferences; the other way
    // round it would still be that of the test.
    zrplPlotConfigManagerPtr()->refreshList(RefreshCode::All);
}
