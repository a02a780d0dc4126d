// Objects look on paper as the plot style table says that belongs to their layout.
#pragma once

#include <map>
#include <optional>

#include "plotters/styles/PlotStyleTable.h"
#include "properties/ZrGiStyleManager.h"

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

// Registers them while a page is plotted.
class PagePlotStyles : public ZrGiStyleProvider
{
public:
    explicit PagePlotStyles(PlotStyleTable table)
        : ZrGiStyleProvider(Kind::PlotStyles), m_engine(std::move(table))
    {
        ZrGiStyleManager::getInstance()->Register(this);
    }
    ~PagePlotStyles() override { ZrGiStyleManager::getInstance()->UnRegister(this); }

    ZrGiStyleEngine* getStyleEngine(ZrGiContext*) override { return &m_engine; }
    bool willParticipate(ZrGiContext*) override { return true; }
    bool priorTo(const ZrGiStyleProvider*) const override { return false; }

private:
    PlotStyleEngine m_engine;
};

class ZrDbPlotSettings;
std::optional<PlotStyleTable> styleTableOf(const ZrDbPlotSettings& settings); // none: they have none
