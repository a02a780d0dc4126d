// Page setups, and the layouts that have them.
#include "layouts/page_setups.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "layouts/message_names.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_scale.h"
#include "layouts/plot_services.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlSystemInternals.h"
#include "viewports/layout_viewports.h"
#include "viewports/paper_geometry.h"

using Settings = ZrDbPlotSettings;

ZrDbObjectId pageSetupNamed(const ZrDbDatabase* database, const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbDictionary> setups(database ? database->plotSettingsDictionaryId()
                                                            : ZrDbObjectId());
    ZrDbObjectId id;
    return setups && name && *name && setups->getAt(name, id) == Zorv::eOk ? id : ZrDbObjectId();
}

std::vector<ZrString> pageSetupsFor(bool isModel)
{
    std::vector<ZrString> names;
    const ZrDbObjectPointer<ZrDbDictionary> setups(curDwg->plotSettingsDictionaryId());
    if (setups)
        for (ZrDbDictionaryIterator each(&*setups); !each.done(); each.next())
            if (const ZrDbObjectPointer<Settings> setup(each.objectId());
                setup && setup->modelType() == isModel)
                names.push_back(each.name());
    return names;
}

static bool take(Settings& settings, const Settings& others)
{
    double width = 0, height = 0;
    others.getPlotPaperSize(width, height);
    return others.modelType() == settings.modelType() && width > 0 && height > 0 &&
           settings.copyFrom(&others) == Zorv::eOk;
}

bool takePageSetup(Settings& settings, const wchar_t* name)
{
    const ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, name));
    return setup && take(settings, *setup);
}

bool takePreviousPlot(Settings& settings)
{
    ZrPlotSettingsManager& last = *ZrPlotSettingsManager::getInstance();
    return take(settings, settings.modelType() ? last.getPreviousModelPlot() : last.getPreviousLayoutPlot());
}

ZrString ZorvPlotInternalServices::getPlotCfgName(const Settings* settings) const
{
    return settings ? settings->getPlotCfgName() : ZrString();
}

std::unique_ptr<ZrPlPlotConfig> ZorvPlotInternalServices::getPlotConfigFromName(const ZrString& device) const
{
    const QuietDeviceErrors quiet;
    std::unique_ptr<ZrPlPlotConfig> config;
    const bool isThere = zrplPlotConfigManagerPtr()->setCurrentConfig(config, device) == Zorv::eOk;
    return isThere ? std::move(config) : nullptr;
}

void ZorvPlotInternalServices::initLayout(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite); layout)
        validator().setDefaultPlotConfig(&*layout);
}

// Nothing is changed when the user doesn't want pictures from a device that draws lines. He is asked about
// the viewports that he sees: those of other layouts show nothing yet.
void ZorvPlotInternalServices::applyNamedPageSetupToLayout(ZrDbObjectId id, const wchar_t* name)
{
    const ZrDbObjectPointer<Settings> setup(pageSetupNamed(id.database(), name));
    if (!setup)
        return;
    bool savesShading = false;
    const bool isShown = id == zrdbLayoutManager()->findActiveLayout(true, id.database());
    if (const auto device = isShown ? getPlotConfigFromName(setup->getPlotCfgName()) : nullptr;
        device && device->plotConfig() && device->plotConfig()->definition) {
        const ShadePlotQuestions asks = areShadePlotPromptsNeeded(*device->plotConfig()->definition,
                                                                  setup->shadePlot(), setup->shadePlotId());
        savesShading = asks.save && showSaveShadePlotPrompt();
        if (asks.raster && !showVectorDeviceWarning())
            return;
    }
    const ZrDbObjectPointer<Settings> layout(id,
                                             ZrDb::kForWrite); // now: its tab is read while the user is asked
    if (!layout)
        return;
    const bool isModel = layout->modelType();
    if (layout->copyFrom(&*setup) != Zorv::eOk)
        return;
    layout->impSettings()->setModelType(isModel);

    const ValidatorScope validated(validator(), true, true);
    if (scalesToFit(*layout) && validator().setStdScaleType(&*layout, Settings::kScaleToFit) != Zorv::eOk)
        return;
    if (layout->plotCentered() && validator().setPlotCentered(&*layout, true) != Zorv::eOk)
        return;
    if (ZrDbLayout* const itself = ZrDbLayout::cast(&*layout); itself && savesShading)
        saveShadePlotSetting(*itself);
}

bool ZorvPlotInternalServices::clearNamedPageSetupRefFromLayoutIfBogus(ZrDbObjectId id) const
{
    const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite);
    if (!layout || layout->getPlotSettingsName().empty())
        return false;
    const ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, layout->getPlotSettingsName()));
    return !(setup && isSamePlotSettings(&*setup, &*layout)) &&
           layout->setPlotSettingsName(ZrString()) == Zorv::eOk;
}

void zredSetLayoutPlotSettings(ZrDbObjectId layoutId, ZrDbObjectId pageSetup, bool& zoomNeeded)
{
    ZorvPlotInternalServices& services = *ZorvPlotInternalServices::instance();
    ZrString name;
    {
        const ZrDbObjectPointer<Settings> setup(pageSetup), layout(layoutId);
        if (!setup || !layout)
            return;
        name = setup->getPlotSettingsName();
        zoomNeeded = services.updateRequiresZoom(*layout, *setup);
    }
    services.applyNamedPageSetupToLayout(layoutId, name);
}
