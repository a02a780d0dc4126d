/*
 * Brings a page into order after a program has written some of its groups. The page is compared
 * with its state before: a paper named anew is looked up by the validator, and a changed scale is
 * set as a standard or a custom one. The wanted scale is read before the paper is settled, and
 * applied after it. If either step fails, the whole page goes back to what it was.
 */
#include "scripting/listed_page.h"

#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"

using Page = ZrDbImpPlotSettings;
using Status = Zorv::ErrorStatus;

namespace
{
constexpr auto areSame = [](const Page& a, const Page& b, auto... fields) {
    return ((a.*fields == b.*fields) && ...);
};

bool isSamePaper(const Page& a, const Page& b)
{
    return areSame(a, b, &Page::getPlotCfgName, &Page::getCanonicalMediaName);
}

Status settlePaper(ZrDbPlotSettings& page, const Page& before)
{
    const Page& now = *page.impSettings();
    // Nothing to look up when the names are the same. Where the size of the paper was changed as
    // well, the program's own values stay.
    if (isSamePaper(now, before) || !areSame(now, before, &Page::paperSize))
        return Zorv::eOk;
    const ZrString device = now.getPlotCfgName, media = now.getCanonicalMediaName;
    ZrDbPlotSettingsValidator& sound = *zrdbHostApplicationServices()->plotSettingsValidator();
    const Status status =
        device == before.getPlotCfgName // which a sheet that was never shown doesn't have yet
            ? sound.setCanonicalMediaName(&page, media.c_str())
            : sound.setPlotCfgName(&page, device.c_str(), media.c_str());
    // A device or paper that the validator doesn't know is reported as a name that wasn't found.
    return status == Zorv::eBadArgument ? Zorv::eKeyNotFound : status;
}

struct Scale {
    explicit Scale(const Page& page)
        : isStandard(page.useStandardScale), type(page.stdScaleType), own(page.customScale)
    {
    }
    bool operator==(const Scale&) const = default;

    bool isStandard;
    ZrDbPlotSettings::StdScaleType type;
    ZrGePoint2d own;
};

Status settleScale(ZrDbPlotSettings& page, const Scale& wanted, const Scale& before)
{
    // What was changed decides. A changed flag counts first, then a changed type means a standard
    // scale. On a page with a standard scale whose custom ratio alone goes from 1:1 to 1:50, the
    // custom one wins.
    const bool isStandard =
        wanted.isStandard != before.isStandard
            ? wanted.isStandard
            : wanted.type != before.type || (wanted.isStandard && wanted.own == before.own);
    ZrDbPlotSettingsValidator& sound = *zrdbHostApplicationServices()->plotSettingsValidator();
    return isStandard ? sound.setStdScaleType(&page, wanted.type)
                      : sound.setCustomPrintScale(&page, wanted.own.x, wanted.own.y);
}
} // namespace

Status settlePage(ZrDbPlotSettings& page, const ZrDbPlotSettings& before)
{
    const Page& old = *before.impSettings();
    // A layout takes all that a named setup holds, or keeps its own.
    if (ZrDbLayout::cast(&page) && isSamePaper(*page.impSettings(), old))
        page.impSettings()->getPlotSettingsName = old.getPlotSettingsName;
    const Scale wanted(*page.impSettings()); // another paper begins with one of its own
    Status status = settlePaper(page, old);
    // With flag, type and ratio as before, a factor that the program wrote alone is taken back.
    if (wanted == Scale(old))
        page.impSettings()->stdScale = old.stdScale; // which the others tell
    else if (status == Zorv::eOk)
        status = settleScale(page, wanted, Scale(old));
    if (status != Zorv::eOk)
        page.copyFrom(&before);
    return status;
}
