// One opened plot device: its papers, where it plots to, and which of its papers comes closest to a layout's.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbPlotSettings.h"
#include "geometry/boxes.h"
#include "plotting/media.h"
#include "plotting/plot_status.h"
#include "plotting/ZrPlObject.h"
#include "plotting/ZrPlPlotConfigInfo.h"
#include "runtime/ZrArray.h"

struct MR_Media_Description;
struct MR_Media_Size;

enum class PlotToFileCapability : int { Never = 0, Allowed = 1, Always = 2 };

// How much a difference between two papers counts.
struct MatchWeights {
    unsigned mediaGroup = 50, sheetMediaGroup = 10;
    unsigned mediaBounds = 100, printableBounds = 10;
    unsigned dimensional = 50, sheetDimensional = 10;
    unsigned threshold = 500; // the largest distance that counts as a match
};

// The paper that is looked for. Millimetres, or pixels where the units are these.
struct WantedPaper {
    double width = 0, height = 0, printableWidth = 0, printableHeight = 0;
    ZrDbPlotSettings::PlotPaperUnits units = ZrDbPlotSettings::kMillimetres;
    bool isSheet = false;
    int resolution = 0; // dots per inch between pixels and millimetres; 0: they aren't converted
};

struct MatchedPaper {
    ZrString canonical, local;
    double scale = 1; // between pixels and millimetres, where the device measures the other way
};

struct CustomPaper : MatchedPaper {
    ZrString deviceFile; // the device keeps the paper there from now on
};

class ZrPlPlotConfig : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlPlotConfig)

public:
    ZrPlPlotConfig(const wchar_t* deviceName, const wchar_t* fullPath, DeviceType type,
                   std::shared_ptr<MR_Plot_Config> device = nullptr);
    ZrPlPlotConfig(const ZrPlPlotConfig& other);
    ~ZrPlPlotConfig() override;
    Zorv::ErrorStatus copyFrom(const ZrRxObject* other) override;

    const wchar_t* deviceName() const;
    const wchar_t* fullPath() const; // of its file, or a printer's name
    DeviceType deviceType() const;
    unsigned maxDeviceDPI() const; // 0: unknown
    // What the device file says below \\custom. The other value: nothing, or no number.
    int customNumber(const wchar_t* name, int otherwise = 0) const;
    bool mergesLines() const { return customNumber(L"Merge_Lines") == 1; } // where they cross: the darker one
    const std::shared_ptr<MR_Plot_Config>& plotConfig() const; // null for the device that plots nothing
    bool saveToPC3(const wchar_t* path) const;
    // Empty where the device has nothing to say.
    struct Description {
        ZrString driver, location, comment, port, server, meta;
    };
    Description getDescriptionFields() const;

    // Papers
    void getCanonicalMediaNameList(ZrArray<ZrString>& list); // adds
    Zorv::ErrorStatus getLocalMediaName(const wchar_t* canonical, ZrString& local);
    bool getMediaBounds(const wchar_t* canonical, ZrGePoint2d& size,
                        ZrGeBoundBlock2d& printable); // millimetres
    void refreshMediaNameList();
    ZrString defaultMediaName() const;

    // Plots to files
    bool isPlotToFile() const;
    Zorv::ErrorStatus setPlotToFile(bool on);
    Zorv::ErrorStatus getDefaultFileExtension(ZrString& extension) const; // with its dot
    PlotToFileCapability plotToFileCapability() const;
    ZrString PMPPath() const; // of the file with papers that users made
    void setPMPPath(const wchar_t* path);

    // False: no paper comes near enough. Sizes that aren't above 0 stay as they were asked for last.
    bool matchMediaSize(const WantedPaper& wanted, const wchar_t* mediaName, MatchedPaper& found);
    MatchWeights& matchWeights();
    int FindMediaDistance(const MR_Media_Size& size, const MR_Media_Description& description) const;
    // The device gets the paper of a layout as one of its own.
    Zorv::ErrorStatus makeCustomMedia(const ZrDbPlotSettings& settings, int resolution, CustomPaper& made);

private:
    struct Data;
    std::unique_ptr<Data> m_data;
};

std::unique_ptr<ZrPlPlotConfig> CreateZrPlPlotConfig(std::shared_ptr<MR_Plot_Config> device,
                                                     const wchar_t* deviceName, const wchar_t* fullPath,
                                                     DeviceType type);
