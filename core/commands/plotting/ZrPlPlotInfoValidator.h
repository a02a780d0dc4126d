// Checks a sheet before it is plotted: whether its settings fit the layout, and whether the device has the
// paper. What comes of that is kept with the sheet.
#pragma once

#include "plotting/ZrPlPlotConfig.h"

class ZrPlPlotInfo;

class ZrPlPlotInfoValidator : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlPlotInfoValidator)

public:
    enum MatchingPolicy : int {
        kNoMatching = 1,     // then no sheet passes
        kPapersOfDevice = 2, // the one that comes nearest
        kNewPapers = 3,      // where none is near the device gets another one
        kPapersForNow = 4    // the same, in files that go with the sheet
    };

    ZrPlPlotInfoValidator() = default;
    void setMediaMatchingPolicy(MatchingPolicy policy) { m_policy = policy; }
    MatchingPolicy matchingPolicy() const { return m_policy; }
    MatchWeights& matchWeights() { return m_weights; }

    // Not eOk, of PlotStatus or of whoever refuses: nothing of the sheet counts as checked.
    Zorv::ErrorStatus validate(ZrPlPlotInfo& sheet);
    // What of its settings doesn't count, as it was told.
    const std::vector<ZrString>& told() const { return m_told; }

private:
    struct Result {
        std::unique_ptr<ZrDbPlotSettings> settings;
        std::unique_ptr<ZrPlPlotConfig> device;
        ZrString ownDeviceFile, ownPaperFile; // made for this sheet alone
    };

    MatchingPolicy m_policy = kPapersOfDevice;
    MatchWeights m_weights;
    std::vector<ZrString> m_told;

    void tell(const ZrString& words);
    Zorv::ErrorStatus check(ZrPlPlotInfo& sheet, Result& found);
    Zorv::ErrorStatus checkArea(ZrDbPlotSettings& settings, const ZrDbLayout& layout);
    Zorv::ErrorStatus matchMedia(Result& found, int resolution) const;
    Zorv::ErrorStatus makeCustomMedia(Result& found, int resolution, CustomPaper& made) const;
};
