// How PSOUT wrote its last page: the next one begins with that, as long as the program runs.
#pragma once

#include "regeneration/PlotState.h"
#include "runtime/ZrString.h"

class CPSConfig : public WhatToPlot, public HowToPlot
{
public:
    enum Preview : int {
        kNoPreview = 0,
        kInterchange = 1,
        kBitmap = 2
    }; // formats of the picture in the file

    void setupdf();   // the first time alone: what the user changes stays
    void updatecfg(); // after each page

    // As prompts show them.
    ZrString display_plot_scale() const;    // in units of the paper
    ZrString display_drawing_scale() const; // in units of the drawing

    bool isMetric = false; // the paper; its size is kept in inches
    ZrString paperName;
    Preview preview = kNoPreview;
    int previewSize = 1; // 1 to 3: 128, 256, 512 pixels

private:
    bool m_isSetUp = false;
};
