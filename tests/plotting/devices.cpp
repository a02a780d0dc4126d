// Plot devices and their papers.
#include "support/Drafting.h"

#include <algorithm>
#include <filesystem>

#include "database/ZrDbImpPlotSettings.h"
#include "pal/FileSystem.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "plotting/ZrPlSystemInternals.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "support/temporary_folder.h"

namespace
{

class PlotDevices : public Drafting
{
protected:
    // A failure is recorded here but doesn't end the calling test, so callers check the pointer
    // before they use it.
    static std::unique_ptr<ZrPlPlotConfig> open(const wchar_t* name)
    {
        std::unique_ptr<ZrPlPlotConfig> device;
        EXPECT_EQ(zrplPlotConfigManagerPtr()->setCurrentConfig(device, name), Zorv::eOk);
        return device;
    }
    static int paperCount(ZrPlPlotConfig& device)
    {
        ZrArray<ZrString> names;
        device.getCanonicalMediaNameList(names);
        return names.length();
    }
};

} // namespace

TEST_F(PlotDevices, SheetsWithoutDeviceHaveAllPapers)
{
    const auto device = open(L"none"); // whatever its letters
    ASSERT_TRUE(device);
    EXPECT_EQ(paperCount(*device), 72);
    // Asked twice on purpose: reading the list must not add the papers again.
    EXPECT_EQ(paperCount(*device), 72);
    ZrGePoint2d size;
    ZrGeBoundBlock2d printable;
    // Names of papers are found whatever the case of their letters, but only when complete: the
    // short "A4" below finds nothing.
    ASSERT_TRUE(device->getMediaBounds(L"iso_a4_(210.00_x_297.00_MM)", size, printable));
    EXPECT_EQ(size.y, 297);
    ZrGePoint2d low, high;
    printable.getMinMaxPoints(low, high);
    // The margins are 7.5 at the sides and 20 at top and bottom, so the printable area ends at 210
    // - 7.5 = 202.5 and 297 - 20 = 277.
    EXPECT_EQ(low.x, 7.5);
    EXPECT_EQ(low.y, 20);
    EXPECT_EQ(high.x, 202.5);
    EXPECT_EQ(high.y, 277);
    EXPECT_FALSE(device->getMediaBounds(L"A4", size, printable));
    EXPECT_EQ(device->plotToFileCapability(), PlotToFileCapability::Never);
    EXPECT_EQ(device->setPlotToFile(true), PlotStatus::DeviceFailed);
    EXPECT_EQ(device->maxDeviceDPI(), 0u);
}

TEST_F(PlotDevices, FilesMayStandForPrinters)
{
    const auto file = open(L"DWG To PDF.pc3");
    ASSERT_TRUE(file);
    MR_Meta_Capabilities& meta = *file->plotConfig()->definition->meta;
    // Turns the description of a file plotter into that of a system printer, in memory only.
    // Saving and opening it again shows that the kind of device and the name of the printer
    // survive in the file.
    meta.number = MR_Meta_Capabilities::SystemPrinterFile;
    meta.model->printers[0] = L"Office";
    const TemporaryFolder own;
    const std::string path = own / "office.pc3";
    ASSERT_TRUE(file->saveToPC3(zr::fromUtf8(path)));
    const auto printer = open(zr::fromUtf8(path));
    // The opened device has read all that is checked below, so the file can go before the first
    // check that may end the test.
    std::filesystem::remove(path);
    ASSERT_TRUE(printer);
    EXPECT_EQ(printer->plotConfig()->definition->meta->model->printers[0], L"Office");
    EXPECT_FALSE(printer->isPlotToFile());
    // A printer starts out plotting on paper and may be switched to a file. A device that can only
    // write files refuses the opposite switch.
    EXPECT_EQ(printer->setPlotToFile(true), Zorv::eOk);
    EXPECT_TRUE(printer->isPlotToFile());
}

TEST_F(PlotDevices, FilesDescribeDevices)
{
    const auto device = open(L"DWG To PDF.pc3");
    ASSERT_TRUE(device);
    EXPECT_EQ(device->deviceType(), DeviceType::File);
    EXPECT_EQ(paperCount(*device), 66);
    EXPECT_EQ(device->defaultMediaName(), ZrString(L"Letter_(8.50_x_11.00_Inches)"));
    // Copied into a string because setenv may change or free what getenv points to.
    const std::string inInches = getenv("LC_ALL");
    setenv("LC_ALL", "de_DE.UTF-8", 1);
    // The default paper follows the locale at the moment of opening. LC_ALL is put back before the
    // name is read, and the device still says A4. Putting it back ahead of the ASSERT also keeps a
    // failure here from leaving German settings to other tests.
    const auto metric = open(L"DWG To PDF.pc3");
    setenv("LC_ALL", inInches.c_str(), 1);
    ASSERT_TRUE(metric);
    EXPECT_EQ(metric->defaultMediaName(), ZrString(L"ISO_A4_(210.00_x_297.00_MM)"));
    EXPECT_EQ(device->maxDeviceDPI(), 600u);
    ZrString extension;
    EXPECT_EQ(device->getDefaultFileExtension(extension), Zorv::eOk);
    EXPECT_EQ(extension, ZrString(L".pdf"));
    EXPECT_TRUE(device->isPlotToFile());
    EXPECT_EQ(device->setPlotToFile(true), Zorv::eOk);
    // This device writes nothing but files, so turning that off is refused and the state stays as
    // it was.
    EXPECT_EQ(device->setPlotToFile(false), Zorv::eNotApplicable);
    EXPECT_TRUE(device->isPlotToFile());
    EXPECT_EQ(device->getDescriptionFields().driver, ZrString(L"DWG To PDF"));

    std::unique_ptr<ZrPlPlotConfig> other;
    // The ending decides which error comes back: a name with .pc3 is looked for as a file, any
    // other as a printer. In both cases the pointer stays empty.
    EXPECT_EQ(zrplPlotConfigManagerPtr()->setCurrentConfig(other, L"Nowhere.pc3"),
              PlotStatus::DeviceFileMissing);
    EXPECT_EQ(zrplPlotConfigManagerPtr()->setCurrentConfig(other, L"Nobody's printer"), Zorv::eBadArgument);
    EXPECT_FALSE(other);
}

// What is saved under another name is listed after a refresh, with its own settings; a broken file is told.
TEST_F(PlotDevices, UsersKeepDevicesOfTheirOwn)
{
    const ZrString folder = prefs().PrinterConfigDir;
    ASSERT_FALSE(folder.empty());
    Quenlark::Zorvexa::PAL::FileSystem::create_directories(folder.c_str());
    const ZrString mine = folder + L"/Mine.pc3", broken = folder + L"/Broken.pc3";
    const auto device = open(L"PNG.pc3");
    // Stored without a dot, yet the extension comes back as ".plot", so the dot is added on
    // reading.
    device->plotConfig()->definition->configuration->custom->items[L"Override_File_Extension"] = L"plot";
    ASSERT_TRUE(device->saveToPC3(mine.c_str()));
    ASSERT_TRUE(zr::replaceFile(broken.c_str(), "no device\n"));
    // The manager works from a list it has already read, so it must look at the folder again
    // before the new names can be opened.
    zrplPlotConfigManagerPtr()->refreshList(RefreshCode::DeviceFiles);
    ZrString extension;
    open(L"Mine.pc3")->getDefaultFileExtension(extension);
    EXPECT_EQ(extension, ZrString(L".plot"));
    std::unique_ptr<ZrPlPlotConfig> none;
    said();
    // The file exists but can't be read as a device, which is a different error from a missing
    // file.
    EXPECT_EQ(zrplPlotConfigManagerPtr()->setCurrentConfig(none, L"Broken.pc3"), PlotStatus::DeviceFailed);
    EXPECT_TRUE(hasSaid("Broken.pc3"));
    // These files lie in the folder that the settings name, not in a temporary one. Removing them
    // and refreshing the list keeps them out of other tests.
    std::filesystem::remove(zr::toUtf8(mine));
    std::filesystem::remove(zr::toUtf8(broken));
    zrplPlotConfigManagerPtr()->refreshList(RefreshCode::All);
}

TEST_F(PlotDevices, PapersAreMatchedByWhatTheyHold)
{
    const auto device = open(L"DWG To PDF.pc3");
    MR_Media_Capabilities& media = *device->plotConfig()->definition->capabilities->media;
    // Empties the list of papers of this opened device, so the one added below is the only
    // possible match.
    media = {};
    MR_Media_Size size;
    size.canonical = size.description = L"Letter";
    size.group = MR_Media_Group::Millimetres;
    MR_Media_Description description;
    description.canonical = L"Letter";
    description.size = {215.9F, 279.4F};
    // Low and high for x, then low and high for y: 202.2 wide and 265.9 high.
    description.printable = {0, 202.2F, 0, 265.9F};
    media.add(size, description);
    media.defaultSize = L"Letter";

    const WantedPaper wanted{210, 297, 180, 257, ZrDbPlotSettings::kMillimetres, false, 0};
    MatchedPaper found;
    EXPECT_FALSE(device->matchMediaSize(wanted, L"", found));
    // The wanted paper isn't an argument, so the distance is measured from the one in the
    // matchMediaSize call before, and the order of the calls matters. 753 lies beyond the usual
    // threshold, hence no match; at 800 the same paper is accepted.
    EXPECT_EQ(device->FindMediaDistance(size, description), 753);
    device->matchWeights().threshold = 800;
    ASSERT_TRUE(device->matchMediaSize(wanted, L"", found));
    EXPECT_EQ(found.canonical, ZrString(L"Letter"));
    EXPECT_EQ(found.scale, 1);

    // 254 pixels to the inch are 10 to the millimetre, so 2159 x 2794 pixels are exactly this
    // Letter sheet. The scale is the size of a pixel in millimetres, 25.4 / 254 = 0.1.
    const WantedPaper pixels{2159, 2794, 2022, 2659, ZrDbPlotSettings::kPixels, false, 254};
    ASSERT_TRUE(device->matchMediaSize(pixels, L"Letter", found));
    EXPECT_NEAR(found.scale, 0.1, 1e-6);
}

TEST_F(PlotDevices, PapersOfLayoutsBecomeTheDevicesOwn)
{
    const ZrString before = prefs().PrinterDescDir;
    const ZrString folder = Quenlark::Zorvexa::PAL::FileSystem::temp_directory_path() + L"/papers";
    Quenlark::Zorvexa::PAL::FileSystem::create_directories(folder.c_str());
    // Papers made for a device are kept in this folder, so the test points it at a temporary one
    // and puts the old value back at the end.
    prefs().PrinterDescDir = folder;
    ZrDbPlotSettings settings;
    settings.impSettings()->setPlotPaperSize(500, 300);
    // Left, bottom, right and top. The printable area therefore ends at 500 - 30 = 470 and 300 -
    // 40 = 260.
    settings.impSettings()->setPlotPaperMargins(10, 20, 30, 40);
    settings.impSettings()->plotPaperUnits = ZrDbPlotSettings::kMillimetres;
    const ZrString file = folder + L"/of mine.pc3";
    // Works on a copy under a name of its own, so the new paper doesn't end up with the device
    // that other tests open.
    ASSERT_TRUE(open(L"DWG To PDF.pc3")->saveToPC3(file));
    const auto device = open(file);
    CustomPaper made;
    ASSERT_EQ(device->makeCustomMedia(settings, 0, made), Zorv::eOk);
    ZrGePoint2d size, low, high;
    ZrGeBoundBlock2d printable;
    ASSERT_TRUE(device->getMediaBounds(made.canonical.c_str(), size, printable));
    printable.getMinMaxPoints(low, high);
    EXPECT_EQ(size.x, 500);
    EXPECT_EQ(high.x, 470);
    EXPECT_EQ(high.y, 260);

    // Also for the next program that opens the device from its file.
    EXPECT_TRUE(open(file)->getMediaBounds(made.canonical.c_str(), size, printable));
    EXPECT_EQ(size.x, 500);
    // A layout without a paper size gives nothing to make a paper from, and that is reported as
    // missing data.
    settings.impSettings()->setPlotPaperSize(0, 0);
    EXPECT_EQ(device->makeCustomMedia(settings, 0, made), PlotStatus::MissingData);
    std::filesystem::remove_all(zr::toUtf8(folder));
    prefs().PrinterDescDir = before;
}

TEST_F(PlotDevices, NamesOfPrintersBecomeNamesOfFiles)
{
    const ZrString before = prefs().PrinterConfigDir;
    // The setting may list several folders, parted by semicolons; new files go to the first.
    prefs().PrinterConfigDir = L"/a;/b";
    // Of a printer on the network only the part after the server remains.
    EXPECT_EQ(ZrPlSystemInternals::BuildPC3Filename(L"\\\\srv\\Big Plotter"),
              ZrString(L"/a/Big Plotter.PC3"));
    // Characters that don't suit a file name become underscores: the slash, the star and the
    // quote. The ending is added even when the name already has one, so ".pc3" stays as part of
    // the name.
    EXPECT_EQ(ZrPlSystemInternals::BuildPC3Filename(L"A/B*C'.pc3"), ZrString(L"/a/A_B_C_.pc3.PC3"));
    prefs().PrinterConfigDir = before;
}
