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
    // What of its plot styles doesn't count, as it was told. Empty: all do.
    const ZrString& stylesLeft() const { return m_stylesLeft; }

private:
    struct Result {
        std::unique_ptr<ZrDbPlotSettings> settings;
        std::unique_ptr<ZrPlPlotConfig> device;
        ZrString ownDeviceFile, ownPaperFile; // made for this sheet alone
        ZrString stylesLeft;
    };

    MatchingPolicy m_policy = kPapersOfDevice;
    MatchWeights m_weights;
    ZrString m_stylesLeft;

    Zorv::ErrorStatus check(ZrPlPlotInfo& sheet, Result& found) const;
    Zorv::ErrorStatus matchMedia(Result& found, int resolution) const;
    Zorv::ErrorStatus makeCustomMedia(Result& found, int resolution, CustomPaper& made) const;
};
