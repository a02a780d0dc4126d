// The view of the model that a page shows: named ones and chosen windows keep theirs while the plan is
// turned.
#pragma once

class ViewProjection;
class ZrDbPlotSettings;
struct ViewportSettings;

void keepViewOfWindow(ZrDbPlotSettings& page);           // that was chosen just now
bool hasWindowOfOtherView(const ZrDbPlotSettings& page); // than the model has now
bool isPlottedAsSeen(const ZrDbPlotSettings& page);      // on the screen now
void usePlottedView(const ZrDbPlotSettings& page, ViewportSettings& viewport);
ViewProjection plottedProjection(const ZrDbPlotSettings& page);
