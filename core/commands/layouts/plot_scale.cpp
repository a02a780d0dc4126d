#include "layouts/plot_scale.h"

#include <string>

#include "database/classic_numbers.h"
#include "database/ZrDbPlotSettings.h"
#include "runtime/ZrString.h"

std::optional<PlotScale> readPlotScale(const ZrString& text)
{
    const auto isLength = [](const std::wstring& part, double& length) {
        return scanrval(part.c_str(), &length, false) && length > 0;
    };
    const std::wstring whole = text.c_str();
    const auto middle = whole.find_first_of(L"=:");
    PlotScale scale;
    if (!isLength(whole.substr(0, middle), scale.paper) ||
        (middle != whole.npos && !isLength(whole.substr(middle + 1), scale.drawing)))
        return {};
    return scale;
}

bool scalesToFit(const ZrDbPlotSettings& settings)
{
    return settings.useStandardScale() && settings.stdScaleType() == ZrDbPlotSettings::kScaleToFit;
}
