// Scales with a number, and how a plain number finds its own.
#include <cmath>

#include "database/ZrDbImpPlotSettings.h"
#include "plotting/ZrPlotSetValidator.h"

using Status = Zorv::ErrorStatus;
using Base = ZrDbPlotSettingsValidator;
using Settings = ZrDbPlotSettings;

bool ZrPlotSetValidator::matchTypeToStdScale(Settings::StdScaleType type, double& scale)
{
    const double found = zrdbStandardPlotScale(type);
    if (found == 0)
        return false;
    scale = found;
    return true;
}

// Several have the same scale: plain ratios go first, then inches for feet.
bool ZrPlotSetValidator::matchScaleToStdType(double scale, Settings::StdScaleType& type)
{
    constexpr double tolerance = 1e-6;
    constexpr int firstRatio = 16, lastRatio = 32, lastFeet = 12;
    const auto matches = [&](int number) {
        const auto candidate = static_cast<Settings::StdScaleType>(number);
        const double its = zrdbStandardPlotScale(candidate);
        if (its == 0 || !(std::fabs(its - scale) < tolerance))
            return false;
        type = candidate;
        return true;
    };
    if (matches(Settings::kScaleToFit))
        return true;
    for (int number = firstRatio; number <= lastRatio; ++number)
        if (matches(number))
            return true;
    for (int number = 1; number <= lastFeet; ++number)
        if (matches(number))
            return true;
    return false;
}

Status ZrPlotSetValidator::setStdScale(Settings* settings, double scale)
{
    return checked(
        settings, [&] { return Base::setStdScale(settings, scale); },
        [&] {
            auto type = Settings::kScaleToFit;
            if (!matchScaleToStdType(scale, type))
                return Zorv::eBadArgument;
            if (m_servesDialog && settings->plotCentered())
                Base::setPlotOrigin(settings, 0, 0);
            Base::setUseStandardScale(settings, true);
            Base::setStdScale(settings, scale);
            Base::setStdScaleType(settings, type);
            settings->impSettings()->setUpdatePaper(true);
            return recompute(*settings);
        });
}

Status ZrPlotSetValidator::setStdScaleType(Settings* settings, Settings::StdScaleType type)
{
    return checked(
        settings, [&] { return Base::setStdScaleType(settings, type); },
        [&] {
            double scale = 0;
            if (!matchTypeToStdScale(type, scale))
                return Zorv::eBadArgument;
            Base::setUseStandardScale(settings, true);
            Base::setStdScale(settings, scale);
            Base::setStdScaleType(settings, type);
            settings->impSettings()->setUpdatePaper(true);
            return recompute(*settings);
        });
}

Status ZrPlotSetValidator::setCustomPrintScale(Settings* settings, double numerator, double denominator)
{
    const auto store = [&] { return Base::setCustomPrintScale(settings, numerator, denominator); };
    return checked(settings, store, [&] {
        if (!(numerator > 0) || !(denominator > 0) || !std::isfinite(numerator / denominator))
            return Zorv::eBadArgument;
        if (m_servesDialog && settings->plotCentered())
            Base::setPlotOrigin(settings, 0, 0);
        Base::setUseStandardScale(settings, false);
        if (const Status status = store(); status != Zorv::eOk)
            return status;
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setUseStandardScale(Settings* settings, bool use)
{
    const auto store = [&] { return Base::setUseStandardScale(settings, use); };
    return checked(settings, store, [&] {
        store();
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}
