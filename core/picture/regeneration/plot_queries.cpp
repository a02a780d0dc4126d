/*
 * Answers questions about plotting from the PlotState of the current document, and with false
 * where there is no document.
 */
#include "regeneration/plot_queries.h"

#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "regeneration/layer_colours.h"
#include "regeneration/PlotState.h"

short drawsForPlotter = 0;

static const PlotState* currentPlot()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<PlotState>() : nullptr;
}

PlotState::PlotState() = default;
PlotState::~PlotState() = default;

bool inPlot()
{
    const PlotState* const state = currentPlot();
    return state && state->isPlot();
}

bool inPlotPreview()
{
    const PlotState* const state = currentPlot();
    return state && state->isPreview();
}

bool plotsTransparency()
{
    const PlotState* const state = currentPlot();
    return state && state->is_plot_transparency();
}

bool layerPlottingDisabled(int layer, ZrRegenGlobals*)
{
    // This goes by the global number, not by the document's PlotState; while that is 0, the layer
    // isn't even looked up.
    return drawsForPlotter && !layerCache()[layer].isPlottable;
}
