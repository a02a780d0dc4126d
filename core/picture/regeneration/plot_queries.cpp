#include "regeneration/plot_queries.h"

#include "application/ZrRegenGlobals.h"
#include "regeneration/layer_colours.h"
#include "regeneration/PlotState.h"

short plotgen = 0;

PlotState::PlotState() = default;
PlotState::~PlotState() = default;

bool inPlot()
{
    const ZrRegenGlobals* globals = GetRegenGlobals();
    const PlotState* state = globals ? globals->plotState() : nullptr;
    return state && state->isPlot();
}

bool plotting()
{
    return inPlot(); // those of other processes draw nothing here
}

bool inPlotPreview()
{
    const ZrRegenGlobals* globals = GetRegenGlobals();
    const PlotState* state = globals ? globals->plotState() : nullptr;
    return state && state->isPreview();
}

bool plotsTransparency()
{
    const ZrRegenGlobals* globals = GetRegenGlobals();
    const PlotState* state = globals ? globals->plotState() : nullptr;
    return state && state->is_plot_transparency();
}

bool layerPlottingDisabled(int layer, ZrRegenGlobals*)
{
    return plotgen && !layerCache()[layer].isPlottable;
}
