// Objects look on paper as the plot style table says that belongs to their layout.
#pragma once

#include <map>
#include <optional>

#include "gi/ZrGiStyleEngine.h"
#include "plotters/styles/PlotStyleTable.h"

class PlotStyleEngine : public ZrGiStyleEngine
{
public:
    explicit PlotStyleEngine(PlotStyleTable table) : m_table(std::move(table)) {}

    bool activate(ZrGiContext*) override { return true; }
    Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>&, const ZrArray<ZrDbObjectId>&,
                                           const wchar_t*) override
    {
        return Zorv::eOk; // all viewports are on the same paper
    }
    Zorv::ErrorStatus setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                           const ZrGiDrawableTraits& traits,
                                           const ZrDbObjectId& layer) override;

private:
    const PlotStyle* styleOf(const ZrGiStyleAttributes& attributes);

    const PlotStyleTable m_table;
    std::map<ZrDbObjectId, const PlotStyle*> m_named; // that were met already
};

class ZrDbPlotSettings;
std::optional<PlotStyleTable> styleTableOf(const ZrDbPlotSettings& settings); // none: they have none
