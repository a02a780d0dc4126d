/*
 * Turns a scale that a user types into a PlotScale, a length on paper and the length in the
 * drawing that it stands for. The text first has its thousands separators and decimal commas
 * settled; then the form with feet or inches is tried, and plain numbers are read where that form
 * doesn't fit. Either way the text is cut at the first = or :, and both lengths must be above
 * zero, or there is no result.
 */
#include "layouts/plot_scale.h"

#include <algorithm>
#include <string>

#include "blocks/block_units.h"
#include "database/classic_numbers.h"
#include "database/ZrDbPlotSettings.h"
#include "runtime/resbuf.h"
#include "runtime/units.h"
#include "runtime/ZrString.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

// Both sides of it. `isLength` reads one.
template <class IsLength>
static std::optional<PlotScale> readSides(const ZrString& text, const IsLength& isLength)
{
    const std::wstring whole = text.c_str();
    const auto middle = whole.find_first_of(L"=:");
    PlotScale scale;
    // Without = or : the whole text is the paper side and drawing keeps its 1, so "0.5" reads as
    // 0.5 to 1.
    if (!isLength(whole.substr(0, middle), scale.paper) ||
        (middle != whole.npos && !isLength(whole.substr(middle + 1), scale.drawing)))
        return {};
    return scale;
}

// "1:1,000" and "1:1'000" have a thousand, "0,5:1" a half.
static ZrString withPoints(const ZrString& text)
{
    constexpr const wchar_t* digits = L"0123456789";
    const std::wstring typed = text.c_str();
    std::wstring plain;
    for (std::size_t i = 0; i < typed.size(); ++i) {
        const std::size_t first = typed.find_last_not_of(digits, i ? i - 1 : 0) + 1,
                          end = std::min(typed.find_first_not_of(digits, i + 1), typed.size());
        // In "1:1,000" the comma is at 3, its digits begin at 2 and the next ones end at 7, which
        // is 3 + 4: it is dropped. A leading 0, or other than three digits after it, makes the
        // comma a point; an apostrophe then stays, as a foot mark.
        const bool isBetweenThousands = first < i && typed[first] != L'0' && end == i + 4;
        if ((typed[i] == L',' || typed[i] == L'\'') && isBetweenThousands)
            continue;
        plain += typed[i] == L',' ? L'.' : typed[i];
    }
    return plain.c_str();
}

// Of the drawing; 1: it has none.
static double unitsInInch()
{
    constexpr int inches = 1; // INSUNITS
    double units = 1;
    if (getSysVarInt(L"INSUNITS"))
        zredGetUnitsConversion(inches, units);
    return units;
}

std::optional<PlotScale> readScaleInFeet(const ZrString& typed, bool isPaperMetric)
{
    constexpr int engineering = 3, architectural = 4; // LUNITS: there a unit is an inch
    const ZrString text = withPoints(typed);
    if (text.find_first_of(L"'\"") == ZrString::npos || text.find_first_of(L"=:") == ZrString::npos)
        return {};
    // Both sides come out in inches: 1/4"=1' gives 0.25 and 12.
    std::optional<PlotScale> scale = readSides(text, [](const std::wstring& part, double& length) {
        return zrdbDisToF(ZrString(part.c_str()).trim().c_str(), architectural, &length) ==
                   ListStatus::Normal &&
               length > 0;
    });
    const int shown = getSysVarInt(L"LUNITS");
    if (scale) {
        scale->paper *= isPaperMetric ? zr::inch : 1;
        // Where a unit isn't an inch, the drawing side goes from inches to units: with 25.4 of
        // them in an inch, 12 becomes 304.8.
        if (shown != engineering && shown != architectural)
            scale->drawing *= unitsInInch();
    }
    return scale;
}

std::optional<PlotScale> readPlotScale(const ZrString& typed, bool isPaperMetric)
{
    const ZrString text = withPoints(typed);
    const std::optional<PlotScale> inFeet = readScaleInFeet(text, isPaperMetric);
    // Plain numbers are taken as they are, whatever the paper is measured in.
    return inFeet ? inFeet : readSides(text, [](const std::wstring& part, double& length) {
        return scanrval(part.c_str(), &length, false) && length > 0;
    });
}

bool scalesToFit(const ZrDbPlotSettings& settings)
{
    // The type counts only while a standard scale is in use.
    return settings.useStandardScale() && settings.stdScaleType() == ZrDbPlotSettings::kScaleToFit;
}
