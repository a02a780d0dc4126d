/*
 * Computes from plot settings how large the sheet is, where it and its printable part lie on the
 * layout, and which scale and offset fit an area into a given room. sheetOf reads size and
 * margins, has asPlotLies turn them and converts them to units of the paper; sheetOnLayout and
 * printableSize build on its result. sheetOnLayout also brings in the plot origin, the stored
 * scale and the system variable PLOTROTMODE.
 */
#include "viewports/paper_geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "database/ZrDbImpPlotSettings.h"
#include "runtime/units.h"
#include "variables/system_variables.h"

using Settings = ZrDbPlotSettings;

namespace
{

// 1 where there is none.
double storedScale(const Settings& settings)
{
    double scale = 1, numerator = 1, denominator = 1;
    if (settings.useStandardScale())
        settings.getStdScale(scale);
    else {
        settings.getCustomPrintScale(numerator, denominator);
        // A custom scale of 1 to 2 gives 0.5. A zero denominator gives 1, and the last line turns
        // zero and negative results into 1, so that sheetOnLayout can divide by it.
        scale = denominator == 0 ? 1 : numerator / denominator;
    }
    return scale > 0 ? scale : 1;
}

double readAgain(const char* format, double value)
{
    char text[400]; // the largest number has 309 places
    std::snprintf(text, sizeof text, format, value);
    return std::strtod(text, nullptr);
}

} // namespace

bool hasPaper(const Settings& settings)
{
    double width = 0, height = 0;
    settings.getPlotPaperSize(width, height);
    return width != 0 || height != 0;
}

Sheet asPlotLies(const Sheet& paper, Settings::PlotRotation rotation)
{
    const auto& [size, low, high] = paper;
    switch (rotation) {
    case Settings::kUpright: break;
    // A paper of 210 by 297 with low margins (5, 10) and high margins (15, 20) becomes 297 by 210
    // with low (20, 5) and high (10, 15): what was the top margin now lies left.
    case Settings::kQuarterTurn: return {{size.y, size.x}, {high.y, low.x}, {low.y, high.x}};
    case Settings::kHalfTurn: return {size, high, low};
    case Settings::kThreeQuarterTurn: return {{size.y, size.x}, {low.y, high.x}, {high.y, low.x}};
    }
    return paper;
}

Sheet sheetOf(const Settings& settings)
{
    double width = 0, height = 0, left = 0, bottom = 0, right = 0, top = 0;
    settings.getPlotPaperSize(width, height);
    settings.getPlotPaperMargins(left, bottom, right, top);
    const Sheet sheet = asPlotLies({{width, height}, {left, bottom}, {right, top}}, settings.plotRotation());
    const double unit = millimetresPerUnit(settings);
    return {sheet.size / unit, sheet.lowMargins / unit, sheet.highMargins / unit};
}

double millimetresPerUnit(const Settings& settings)
{
    return settings.plotPaperUnits() == Settings::kInches ? zr::inch : 1;
}

double inchesPerUnit(const Settings& settings)
{
    return settings.plotPaperUnits() == Settings::kMillimetres ? 1 / zr::inch : 1;
}

bool countsInMillimetres(const Settings& settings)
{
    constexpr double blur = 1e-3;
    const bool isPaperMetric = settings.plotPaperUnits() == Settings::kMillimetres;
    const double ofOtherUnit = isPaperMetric ? zr::inch : 1 / zr::inch;
    // On metric paper a stored scale of 25.4 gives a ratio of 1, so the drawing still counts in
    // inches and the result is false. With a scale of 1 the ratio is about 0.04 and the result is
    // true.
    const bool keepsOtherUnit = std::abs(storedScale(settings) / ofOtherUnit - 1) < blur;
    return isPaperMetric != keepsOtherUnit;
}

bool isTurned(Settings::PlotRotation rotation)
{
    return rotation == Settings::kQuarterTurn || rotation == Settings::kThreeQuarterTurn;
}

SheetBorders sheetOnLayout(const Settings& settings)
{
    constexpr int turnsOriginToo = 2;
    const double scale = storedScale(settings), unit = millimetresPerUnit(settings);
    ZrGePoint2d origin;
    settings.getPlotOrigin(origin.x, origin.y);
    if (isTurned(settings.plotRotation()) && getSysVarInt(L"PLOTROTMODE") == turnsOriginToo)
        std::swap(origin.x, origin.y);
    const ZrGePoint2d image = settings.impSettings()->getPaperImageOrigin();
    const Sheet sheet = sheetOf(settings);

    // In millimetres, with a scale of 0.5, no image origin and a plot origin of (10, 20), the
    // printable part begins at (-20, -40). A left margin of 5 then puts the edge of the sheet at
    // -30.
    const ZrGePoint2d printableLow(-(image.x + origin.x / scale) / unit,
                                   -(image.y + origin.y / scale) / unit);
    const ZrGePoint2d low = printableLow - sheet.lowMargins / scale, high = low + sheet.size / scale,
                      printableHigh = high - sheet.highMargins / scale;
    return {{low.x, low.y, high.x, high.y},
            {printableLow.x, printableLow.y, printableHigh.x, printableHigh.y}};
}

ZrGePoint2d printableSize(const Settings& settings)
{
    const Sheet sheet = sheetOf(settings);
    const ZrGeVector2d size = sheet.size - sheet.lowMargins - sheet.highMargins;
    return {size.x, size.y};
}

bool isEmptyArea(const DisplayRect& area)
{
    return area.width() < 0 || (area.width() == 0 && area.height() == 0);
}

double scaleToFit(const DisplayRect& area, ZrGePoint2d room)
{
    if (isEmptyArea(area))
        return 1;
    const double width = area.width(), height = std::fabs(area.height());
    // A side without extent sets no limit: an area 100 wide and 0 high gets 0.5 in a room of 50 by
    // 20. The check above has excluded the case where both sides are 0, which would leave
    // HUGE_VAL.
    return std::min(width > 0 ? std::fabs(room.x / width) : HUGE_VAL,
                    height > 0 ? std::fabs(room.y / height) : HUGE_VAL);
}

ZrGePoint2d offsetToCentre(const DisplayRect& area, ZrGePoint2d room, double scale)
{
    // Half of the room that is left over: 80 scaled units in a room of 100 give 10. The offset is
    // negative where the scaled area is larger than the room.
    return {(std::fabs(room.x) - scale * std::fabs(area.width())) / 2,
            (std::fabs(room.y) - scale * std::fabs(area.height())) / 2};
}

double roundToNearestHundredth(double value)
{
    return readAgain("%.2f", value);
}

double roundToNearestTenThousandth(double value)
{
    return readAgain("%.4f", value);
}
