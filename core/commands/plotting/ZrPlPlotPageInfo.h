// How much there is to plot: what blocks hold counts as often as they are placed, and all of it once for each
// viewport.
#pragma once

#include "plotting/ZrPlObject.h"

class ZrPlPlotPageInfo : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlPlotPageInfo)

public:
    ZrPlPlotPageInfo();

    int entityCount() const { return m_entities; }
    int gradientCount() const { return m_gradients; } // each once
    void prescan();                                   // of the current drawing

private:
    int m_entities = 0, m_gradients = 0;
};
