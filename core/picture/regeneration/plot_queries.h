// Whether a plot or its preview runs: it draws differently from the screen.
#pragma once

class ZrRegenGlobals;

extern short drawsForPlotter; // not 0: the regeneration goes to a plotter

inline constexpr double inchesOfPixel = 0.01; // on paper, where a visual style counts in pixels

bool inPlot(); // in the current document
bool inPlotPreview();
bool plotsTransparency();                                       // else it draws all objects opaque
bool layerPlottingDisabled(int layer, ZrRegenGlobals* globals); // what lies on it isn't plotted
