// Objects look on paper as the plot style table says that belongs to their layout.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "drawcontext/ZrGiStyleManager.h"
#include "plotters/styles/PlotStyleTable.h"

class ZrDbPlotSettings;

class PlotStyleEngine : public ZrGiStyleEngine
{
public:
    explicit PlotStyleEngine(PlotStyleTable table);

    bool activate(ZrGiContext*) override
    {
        m_named.clear(); // names may have got other meanings
        return true;
    }
    Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>&, const ZrArray<ZrDbObjectId>&,
                                           const wchar_t*) override
    {
        return Zorv::eOk; // all viewports are on the same paper
    }
    Zorv::ErrorStatus setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                           const ZrGiDrawableTraits& traits,
                                           const ZrDbObjectId& layer) override;

private:
    const PlotStyle* styleOf(const ZrGiStyleAttributes& attributes, bool isBehindOthers);
    const PlotStyle* styleNamed(const ZrDbObjectId& style);

    const PlotStyleTable m_table;
    const std::vector<PlotStyle> m_ofAreasBehindOthers; // for each one of the table
    std::map<ZrDbObjectId, const PlotStyle*> m_named;   // that were met already
};

// Objects have them on the page that is being plotted, and on the screen in layouts that show them.
class PlotStyleProvider : public ZrGiStyleProvider
{
public:
    PlotStyleProvider() : ZrGiStyleProvider(Kind::PlotStyles) {}
    static PlotStyleProvider& instance();

    void setPage(const ZrDbPlotSettings* page); // borrowed; null: the screen

    ZrGiStyleEngine* getStyleEngine(ZrGiContext*) override { return m_engine ? &*m_engine : nullptr; }
    bool willParticipate(ZrGiContext*) override; // reads the table when it is another one
    bool priorTo(const ZrGiStyleProvider*) const override { return false; }

private:
    const ZrDbPlotSettings* m_page = nullptr;
    ZrString m_table; // that the engine has
    std::optional<PlotStyleEngine> m_engine;
};
