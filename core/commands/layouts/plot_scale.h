// How large the drawing comes out on paper, as users type it.
#pragma once

#include <optional>

class ZrDbPlotSettings;
class ZrString;

struct PlotScale {
    double paper = 1, drawing = 1; // so much there for so much here
};

// "1=50", "1:1,000", 1/4"=1', or the length on paper of one unit of the drawing.
std::optional<PlotScale> readPlotScale(const ZrString& text, bool isPaperMetric);
// Such as 1/4"=1'-0". Nothing: it names neither feet nor inches.
std::optional<PlotScale> readScaleInFeet(const ZrString& text, bool isPaperMetric);
bool scalesToFit(const ZrDbPlotSettings& settings); // as large as the paper allows
