// Device, paper, area and scale of a plot fit together, whichever of them changes.
#include "support/Drafting.h"

#include "database/plot_window_view.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "pal/Settings.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "settings/preference_block.h"
#include "winemu/printing.h"

namespace
{

using Settings = ZrDbPlotSettings;
constexpr wchar_t letter[] = L"Letter_(8.50_x_11.00_Inches)";

// Works on settings of the model with the validator that the whole program shares. Drawings start
// in inches here, and the one test that wants millimetres changes MEASUREMENT itself.
class PlotSettings : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"MEASUREMENT", 0);
    }
    // Paper units for one drawing unit: 0.08 when 100 units are plotted on 8 inches.
    double scale() const
    {
        double value = 0;
        settings.getStdScale(value);
        return value;
    }
    ZrGePoint2d origin() const
    {
        ZrGePoint2d point;
        settings.getPlotOrigin(point.x, point.y);
        return point;
    }
    // What would be plotted with the settings as they are, measured on the paper in paper units. A
    // failure is reported, and the test goes on with what was filled in.
    ZrPlotSetValidator::Area plottedArea()
    {
        ZrPlotSetValidator::Area area;
        EXPECT_EQ(validator.calcPrintScaleOffsetsAndEffectiveArea(&settings, settings.plotType(), area),
                  Zorv::eOk);
        return area;
    }
    // A window of 100 by 50 units, upright, centred and as large as the paper allows. A failed
    // ASSERT leaves this helper but not the test that called it, so the checks after it would run
    // on half-made settings.
    void plotWindowOnLetter()
    {
        ASSERT_EQ(validator.setPlotCfgName(&settings, L"None", letter), Zorv::eOk);
        // The window is there before the plot type that needs it is chosen.
        ASSERT_EQ(validator.setPlotWindowArea(&settings, 0, 0, 100, 50), Zorv::eOk);
        ASSERT_EQ(validator.setPlotType(&settings, Settings::kWindow), Zorv::eOk);
        ASSERT_EQ(validator.setStdScaleType(&settings, Settings::kScaleToFit), Zorv::eOk);
        ASSERT_EQ(validator.setPlotRotation(&settings, Settings::kUpright), Zorv::eOk);
        ASSERT_EQ(validator.setPlotCentered(&settings, true), Zorv::eOk);
    }

    ZrPlotSetValidator& validator = ZrPlotSettingsManager::getInstance()->validator();
    Settings settings{true}; // of the model
};

} // namespace

TEST_F(PlotSettings, PlotsFillTheSheet)
{
    plotWindowOnLetter();
    EXPECT_NEAR(scale(), 0.08, 1e-7); // 8 of 8.5 inches can be printed
    EXPECT_NEAR(origin().x, 0, 1e-4);
    // The plot is 50 * 0.08 = 4 inches high on the 10.5 that can be printed. Half of the rest is
    // 3.25 inches, and the origin is kept in millimetres: 82.55.
    EXPECT_NEAR(origin().y, 82.55, 1e-4);
    EXPECT_EQ(validator.setPlotRotation(&settings, Settings::kQuarterTurn), Zorv::eOk);
    // Now the 100 units lie along the 10.5 inches. The other side takes 5.25 of 8 inches, and half
    // of the rest, 1.375 inches, is 34.925 mm. It shows up in x, since the origin doesn't turn
    // with the plot.
    EXPECT_NEAR(scale(), 0.105, 1e-7);
    EXPECT_NEAR(origin().x, 34.925, 1e-4);
    EXPECT_NEAR(origin().y, 0, 1e-4);

    // What can't be plotted yet keeps its scale for later.
    EXPECT_EQ(validator.setStdScale(&settings, 0.5), Zorv::eOk);
    // The drawing is empty and has no extents. The type is accepted all the same, and the scale is
    // left alone.
    EXPECT_EQ(validator.setPlotType(&settings, Settings::kExtents), Zorv::eOk);
    EXPECT_EQ(scale(), 0.5);
    EXPECT_EQ(validator.setPlotType(&settings, Settings::kWindow), Zorv::eOk);

    // A larger scale plots the part that fits.
    EXPECT_EQ(validator.setPlotOrigin(&settings, 0, 0), Zorv::eOk);
    EXPECT_EQ(validator.setCustomPrintScale(&settings, 1, 5), Zorv::eOk);
    // At 1:5 the window would be 20 inches wide, and the turned sheet has room for 10.5.
    EXPECT_NEAR(plottedArea().width, 10.5, 1e-6);
    // A denominator of zero is refused, and the scale stays at 1 / 5 = 0.2.
    EXPECT_EQ(validator.setCustomPrintScale(&settings, 1, 0), Zorv::eBadArgument);
    EXPECT_NEAR(plottedArea().scale, 0.2, 1e-12);
}

TEST_F(PlotSettings, ScalesFindTheirNumber)
{
    plotWindowOnLetter();
    const struct {
        double scale;
        // A scale need not match to the last digit: 5e-7 beside 1/48 is still taken for it, 2e-6
        // is not.
        int type; // -1: refused
    } cases[] = {{1, 16}, {0.125, 20}, {1 / 48.0 + 5e-7, 8}, {1 / 48.0 + 2e-6, -1}, {0.3, -1}};
    for (const auto& [wanted, type] : cases) {
        // A refused scale must leave the number that was there, so it is noted before each try.
        const int before = settings.stdScaleType();
        EXPECT_EQ(validator.setStdScale(&settings, wanted), type < 0 ? Zorv::eBadArgument : Zorv::eOk)
            << wanted;
        EXPECT_EQ(settings.stdScaleType(), type < 0 ? before : type) << wanted;
    }
    // 19 lies between two numbers that the table above accepts, 16 and 20, and is refused
    // nevertheless.
    EXPECT_EQ(validator.setStdScaleType(&settings, static_cast<Settings::StdScaleType>(19)),
              Zorv::eBadArgument);
}

TEST_F(PlotSettings, WhatDoesNotFitIsRefused)
{
    plotWindowOnLetter();
    // False makes these settings of a layout. Limits belong to the model, just as the type of a
    // whole layout in the next check belongs to layouts.
    Settings layout(false);
    EXPECT_EQ(validator.setPlotType(&layout, Settings::kLimits), Zorv::eBadArgument);
    EXPECT_EQ(validator.setPlotType(&settings, Settings::kLayout), Zorv::eBadArgument);
    // No view has been named yet, so there is nothing that this type could plot.
    EXPECT_EQ(validator.setPlotType(&settings, Settings::kView), Zorv::eBadArgument);
    EXPECT_EQ(validator.setPlotViewName(&settings, L"Nowhere"), Zorv::eBadArgument);
    EXPECT_EQ(validator.setPlotPaperUnits(&settings, Settings::kPixels), Zorv::eBadArgument);
    EXPECT_EQ(validator.setPlotCfgName(&settings, L"Nobody's printer"), Zorv::eBadArgument);
    EXPECT_EQ(validator.setCanonicalMediaName(&settings, L"Napkin"), Zorv::eBadArgument);
    EXPECT_EQ(validator.setCurrentStyleSheet(&settings, L"missing.ctb"), Zorv::eBadArgument);
    // None of the refusals may leave a trace: device, paper and type are still those that the
    // helper set.
    EXPECT_EQ(settings.getPlotCfgName(), ZrString(L"None"));
    EXPECT_EQ(settings.getCanonicalMediaName(), ZrString(letter));
    EXPECT_EQ(settings.plotType(), Settings::kWindow);
}

// A view belongs to the space that it was saved in.
TEST_F(PlotSettings, ViewsArePlottedInTheirSpace)
{
    // The view is saved while the model is current, so it can be used for settings of the model
    // and not for those of a layout.
    type("LINE 0,0 40,20 \n-VIEW _window Part\n0,0 40,20\n");
    Settings layout(false);
    EXPECT_EQ(validator.setPlotViewName(&layout, L"Part"), Zorv::eBadArgument);
    // The name has to come first. Once it is set, the same call is accepted.
    EXPECT_EQ(validator.setPlotType(&settings, Settings::kView), Zorv::eBadArgument);
    // Names of views are compared without regard to case.
    EXPECT_EQ(validator.setPlotViewName(&settings, L"PART"), Zorv::eOk);
    EXPECT_EQ(validator.setPlotType(&settings, Settings::kView), Zorv::eOk);
    EXPECT_EQ(validator.setCustomPrintScale(&settings, 1, 8), Zorv::eOk);
    // 40 units at 1:8 are 5, and 20 are 2.5.
    EXPECT_NEAR(plottedArea().width, 5, 1e-9);
    EXPECT_NEAR(plottedArea().height, 2.5, 1e-9);
}

// New settings get a sheet before the first change; another device keeps the paper as far as it can.
TEST_F(PlotSettings, DevicesBringPapers)
{
    set(L"MEASUREMENT", 1);
    // Any change would do. It is the first one, so device, paper and units are filled in before it
    // is carried out, and metric drawings get A4.
    EXPECT_EQ(validator.setPlotCentered(&settings, true), Zorv::eOk);
    EXPECT_EQ(settings.getCanonicalMediaName(), ZrString(L"ISO_A4_(210.00_x_297.00_MM)"));
    EXPECT_EQ(settings.plotRotation(), Settings::kQuarterTurn);
    EXPECT_EQ(settings.plotPaperUnits(), Settings::kMillimetres);

    EXPECT_EQ(validator.setCanonicalMediaName(&settings, L"ISO_A1_(841.00_x_594.00_MM)"), Zorv::eOk);
    EXPECT_EQ(validator.setPlotCfgName(&settings, L"DWG To PDF.pc3"), Zorv::eOk);
    // The PDF device has this paper too, so changing the device didn't fall back to another sheet.
    EXPECT_EQ(settings.getCanonicalMediaName(), ZrString(L"ISO_A1_(841.00_x_594.00_MM)"));
    // The text for the device is its name without the extension.
    EXPECT_EQ(settings.impSettings()->deviceTexts[0], ZrString(L"DWG To PDF"));
    ZrArray<const wchar_t*> devices, papers;
    EXPECT_EQ(validator.plotDeviceList(devices), Zorv::eOk);
    // Devices differ from one machine to the next, so this is a lower bound. The papers come from
    // the device's own file and can be counted exactly.
    EXPECT_GE(devices.length(), 3);
    EXPECT_EQ(validator.canonicalMediaNameList(&settings, papers), Zorv::eOk);
    EXPECT_EQ(papers.length(), 66);
}

// A sheet that no device knows goes with its layout, whatever another layout left in the system's papers.
TEST_F(PlotSettings, LayoutsKeepTheirOwnPaper)
{
    ASSERT_EQ(validator.setPlotCfgName(&settings, L"None", letter), Zorv::eOk);
    // The first round leaves a paper 300 wide under this name in the system. The second has to
    // keep its 500 although the name is the same.
    for (const double width : {300.0, 500.0}) {
        settings.impSettings()->setPlotPaperSize(width, 200);
        settings.impSettings()->setPlotPaperMargins(5, 5, 5, 5);
        EXPECT_EQ(validator.setCanonicalMediaName(&settings, L"none_user_media"), Zorv::eOk);
        // Refreshing is the moment when the system's paper could take the place of the one in the
        // settings.
        validator.refreshNoneMedia();
        double kept = 0, height = 0;
        settings.getPlotPaperSize(kept, height);
        EXPECT_EQ(kept, width);
    }
    // Papers of the system outlast the test and would be found by the next ones.
    print_utils::remove_system_custom_paper(L"none_user_media");
}

TEST_F(PlotSettings, DevicesAreFoundByWhatDrawingsKnowOfThem)
{
    const wchar_t* device = nullptr;
    auto type = DeviceType::NotSet;
    // Neither case nor folder counts: the file name finds the device, and the path that comes back
    // is where it really lies.
    for (const wchar_t* const name : {L"dwg to pdf.PC3", L"/elsewhere/DWG To PDF.pc3"}) {
        EXPECT_EQ(validator.getPrinterName(name, device, type), Zorv::eOk);
        EXPECT_EQ(type, DeviceType::File);
        EXPECT_TRUE(std::wstring_view(device).ends_with(L"/DWG To PDF.pc3"));
    }
    EXPECT_EQ(validator.getPrinterName(L"Nobody's printer", device, type), Zorv::eBadArgument);
    // A failed search clears the pointer. The loop above had left it on a device that was found.
    EXPECT_FALSE(device);
}

// Those who ask for it begin with what they plotted last.
TEST_F(PlotSettings, NewSettingsAreLikeTheLastPlot)
{
    ASSERT_EQ(validator.setPlotCfgName(&settings, L"DWG To PDF.pc3", letter), Zorv::eOk);
    ASSERT_EQ(validator.setPlotWindowArea(&settings, 1, 2, 30, 40), Zorv::eOk);
    ASSERT_EQ(validator.setPlotType(&settings, Settings::kWindow), Zorv::eOk);
    ASSERT_EQ(validator.setCustomPrintScale(&settings, 1, 7), Zorv::eOk);
    ZrPlotSettingsManager::getInstance()->updatePreviousPlot(&settings);
    // Switched on for this one call. The preferences belong to the whole program, and the fixture
    // doesn't restore them.
    prefs().UseMRUConfig = true;
    Settings next(true);
    EXPECT_EQ(validator.setDefaultPlotConfig(&next), Zorv::eOk);
    prefs().UseMRUConfig = false;
    double numerator = 0, denominator = 0;
    next.getCustomPrintScale(numerator, denominator);
    EXPECT_EQ(next.getPlotCfgName(), ZrString(L"DWG To PDF.pc3"));
    EXPECT_EQ(next.getCanonicalMediaName(), ZrString(letter));
    EXPECT_EQ(next.plotType(), Settings::kWindow);
    EXPECT_EQ(denominator, 7);

    // Written past the validator, straight into the settings, to get a last plot that the new
    // settings can't repeat.
    settings.impSettings()->plotType = Settings::kExtents; // of an empty drawing
    ZrPlotSettingsManager::getInstance()->updatePreviousPlot(&settings);
    prefs().UseMRUConfig = true;
    Settings another(true);
    EXPECT_EQ(validator.setDefaultPlotConfig(&another), Zorv::eOk);
    prefs().UseMRUConfig = false;
    // An empty drawing has no extents to plot, so the display is taken in their place.
    EXPECT_EQ(another.plotType(), Settings::kDisplay);
}

// The next run knows how the last one plotted.
TEST_F(PlotSettings, TheLastPlotIsKeptInTheProfile)
{
    ZrPlotSettingsManager& manager = *ZrPlotSettingsManager::getInstance();
    plotWindowOnLetter();
    ASSERT_EQ(validator.setCustomPrintScale(&settings, 1, 7), Zorv::eOk);
    zr::PlotWindowView view;
    view.direction = {0, 0, 1};
    // A third has no finite form in decimals or in binary. The comparison below is exact, so it
    // would notice a twist that was rounded on its way through the profile.
    view.twist = 1 / 3.;
    zr::noteViewOfPlotWindow(settings, view);
    // Null is refused and leaves the manager usable, as the next call shows.
    EXPECT_EQ(manager.updatePreviousPlot(nullptr), Zorv::eNullObject);
    EXPECT_EQ(manager.updatePreviousPlot(&settings), Zorv::eOk);
    manager.writePreviousPlotSettings();
    // The last plot in memory is replaced after writing. What the checks find after reading can
    // then have come from the profile alone.
    settings.impSettings()->plotType = Settings::kDisplay;
    zr::noteViewOfPlotWindow(settings, {});
    manager.updatePreviousPlot(&settings);
    manager.readPreviousPlotSettings();
    const ZrDbImpPlotSettings& last = *manager.getPreviousModelPlot().impSettings();
    EXPECT_EQ(last.plotType, Settings::kWindow);
    // The scale is kept as a pair, here 1 and 7, with the denominator in y.
    EXPECT_EQ(last.customScale.y, 7);
    EXPECT_EQ(last.windowHigh.x, 100);
    EXPECT_EQ(zr::viewOfPlotWindow(manager.getPreviousModelPlot()), view);
    // 8.5 inches, kept as 8.5 * 25.4 mm.
    EXPECT_NEAR(last.paperSize.x, 215.9, 1e-4);
    EXPECT_TRUE(last.modelType);

    // What can't be is passed over.
    auto stored = Quenlark::Zorvexa::PAL::Settings::write().currentProfile(L"Previous plot settings\\Model");
    // Three kinds of damage: a number that is no rotation, a text that is no usable number, and a
    // value that is gone. Reading still succeeds, with an upright plot and an origin of 0.
    stored.setUInt32(L"Plot rotation", 77);
    stored.setString(L"Origin X", L"nan");
    stored.removeValue(L"Origin Y");
    manager.readPreviousPlotSettings();
    EXPECT_EQ(manager.getPreviousModelPlot().plotRotation(), Settings::kUpright);
    EXPECT_EQ(manager.getPreviousModelPlot().impSettings()->origin.x, 0);
}

// In a dialog the plot stays as large as it was when its units change.
TEST_F(PlotSettings, DialogsConvertScales)
{
    plotWindowOnLetter();
    ASSERT_EQ(validator.setStdScale(&settings, 1), Zorv::eOk);
    // Holds until the end of the test. Scales are converted within this scope, so it must be there
    // before the units change.
    const ValidatorScope dialog(validator, true, true);
    EXPECT_EQ(validator.setPlotPaperUnits(&settings, Settings::kMillimetres), Zorv::eOk);
    EXPECT_FALSE(settings.useStandardScale());
    // One inch for each unit is 25.4 mm for each unit. That is no longer the standard scale that
    // was chosen, so the settings now hold a custom one.
    EXPECT_NEAR(scale(), 25.4, 1e-9);
}
