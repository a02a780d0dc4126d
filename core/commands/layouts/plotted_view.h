// The view of the model that a page shows: named ones keep theirs, and chosen windows while the plan is
// turned. Who looks from elsewhere wants to plot what he sees then.
#pragma once

class ViewProjection;
class ZrDbPlotSettings;
struct ViewportSettings;

void keepViewOfWindow(ZrDbPlotSettings& page); // that was chosen just now
void usePlottedView(const ZrDbPlotSettings& page, ViewportSettings& viewport);
ViewProjection plottedProjection(const ZrDbPlotSettings& page);
