// How viewports are shaded on paper, and what users are asked about it.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewport.h"
#include "layouts/plot_services.h"
#include "pal/View.h"
#include "plotters/config/MR_Plot_Config.h"
#include "ui/QnHostTaskDialog.h"
#include "viewports/graphics_view.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{

template <class Visit> void forEachShownViewport(Visit visit) // the sheet itself shows no model
{
    // Relies on the iterator making each viewport current in turn, so GetCurVP() is asked anew at
    // every step.
    for (ALLWNDSIterHelper each; !each.done(); each.next())
        if (isTileModeOn() || GetCurVP()->isFloating())
            visit(*GetCurVP());
}

// What is kept with a viewport's object tells nothing of what it shows "as displayed": a copy without one
// does.
ZrViewport plottedAs(const ZrViewport& viewport, int type, ZrDbObjectId id)
{
    ZrViewport copy(viewport);
    copy.setShadePlot(type, id);
    return copy;
}

int answerOf(const wchar_t* question)
{
    QnHostTaskDialog dialog;
    // A dialog that can't be loaded counts as Cancel, so both prompts below then return false.
    return dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), question) ? dialog.showDialog({})
                                                                                  : UiButton::Cancel;
}

// What prints as the viewport looks now.
ZorvPlotInternalServices::ShadePlot shownBy(const ZrViewport& viewport)
{
    // The copy is set to "as displayed" first, so that the answers below tell of the viewport's
    // look and not of the shade plot chosen for it.
    const ZrViewport shown = plottedAs(viewport, ZrDbViewport::kAsDisplayed, {});
    if (!shown.plotHidden())
        return {shown.plotAsRaster() ? ZrDbViewport::kRendered : ZrDbViewport::kAsDisplayed, {}};
    const ZrDbObjectId hidden = visualStyleNamed(curDwg, L"Hidden");
    // The visual style is used only for viewports that aren't 2D, and only if the drawing has it;
    // otherwise the plain hidden type does.
    if (VsUtil::is2DViewport(&viewport) || hidden.isNull())
        return {ZrDbViewport::kHidden, {}};
    return {ZrDbViewport::kVisualStyle, hidden};
}

} // namespace

// The first viewport sets the type and id, and the others are measured against it. Ids count only
// for visual styles. After the first mismatch the rest are skipped, so hasSimple covers the
// viewports up to and including that one.
ZorvPlotInternalServices::ShadePlot ZorvPlotInternalServices::sameShadePlot() const
{
    ShadePlot first;
    int count = 0;
    bool hasSimple = false;
    forEachShownViewport([&](const ZrViewport& viewport) {
        const int type = viewport.shadePlot();
        const ZrDbObjectId id = viewport.shadePlotId();
        if (!first.isAlike)
            return;
        if (count++ == 0) {
            first.type = type;
            first.id = id;
        }
        first.isAlike = type == first.type && (type != ZrDbViewport::kVisualStyle || id == first.id);
        hasSimple = hasSimple || type == ZrDbViewport::kAsDisplayed || type == ZrDbViewport::kRendered;
    });
    // With no viewport shown, the setting counts as simple.
    first.isSimple = hasSimple || count == 0;
    return first;
}

// In model space the given type and id are tried on the current viewport; in a layout each
// viewport's own setting is used instead. One viewport is enough to raise a question, and none
// takes it back.
ZorvPlotInternalServices::ShadePlotQuestions
ZorvPlotInternalServices::areShadePlotPromptsNeeded(const MR_Plotter_Definition& device, int type,
                                                    ZrDbObjectId id) const
{
    // A device without known capabilities is taken to paint pictures, so no raster warning comes
    // up for it.
    const bool paintsPictures = !device.capabilities || device.capabilities->paintsPictures;
    ShadePlotQuestions asks;
    const auto add = [&](const ZrViewport& viewport, int its, ZrDbObjectId itsId) {
        const ZrViewport plotted = plottedAs(viewport, its, itsId);
        const bool isPicture = plotted.plotAsRaster();
        asks.save = asks.save || (its == ZrDbViewport::kAsDisplayed && (isPicture || plotted.plotHidden()));
        asks.raster = asks.raster || (!paintsPictures && isPicture);
    };
    if (isTileModeOn() && GetCurVP())
        add(*GetCurVP(), type, id);
    else
        forEachShownViewport(
            [&](const ZrViewport& viewport) { add(viewport, viewport.shadePlot(), viewport.shadePlotId()); });
    return asks;
}

bool ZorvPlotInternalServices::showSaveShadePlotPrompt() const
{
    constexpr int save = 1001;
    return answerOf(L"Plot.ShadePlot") == save;
}

bool ZorvPlotInternalServices::showVectorDeviceWarning() const
{
    return answerOf(L"ZrCore.Rasteroutput") == UiButton::Ok;
}

// Only settings that are still "as displayed" are replaced, so an explicit choice survives. Model
// space keeps the result in the layout, a sheet in each of its viewports.
void ZorvPlotInternalServices::saveShadePlotSetting(ZrDbLayout& layout) const
{
    if (isTileModeOn()) {
        const ZrViewport* const viewport = GetCurVP();
        if (!viewport || layout.shadePlot() != ZrDbViewport::kAsDisplayed)
            return;
        const ShadePlot shown = shownBy(*viewport);
        layout.setShadePlot(shown.type);
        layout.setShadePlotId(shown.id);
        return;
    }
    forEachShownViewport([](ZrViewport& viewport) {
        const ZrDbObjectPointer<ZrDbViewport> entity(viewport.vportEntityId(), ZrDb::kForWrite);
        const ShadePlot shown = shownBy(viewport);
        // A look that comes out as "as displayed" again leaves nothing to write.
        if (!entity || viewport.shadePlot() != ZrDbViewport::kAsDisplayed ||
            shown.type == ZrDbViewport::kAsDisplayed)
            return;
        entity->setShadePlot(static_cast<ZrDbViewport::ShadePlotType>(shown.type), shown.id);
        // The shown viewport must follow its entity: sameShadePlot and areShadePlotPromptsNeeded
        // read the setting here, and would otherwise still find the old one.
        viewport.setShadePlot(shown.type, shown.id);
    });
}
