// What a viewport sees of the world, now or in another view.
#pragma once

#include <optional>

#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

struct SeenWindow {
    ViewProjection projection;
    DisplayRect window;
    double pixel;                       // display units
    std::optional<double> pixelOnPaper; // as styles count widths, dashes and gaps: devices have finer ones
    bool isMoving = false;              // it is seen for a moment only: borders needn't be smooth
    bool isFine = false;                // a page wants more dots than others
    double closeness = 1;               // of faces to the lines on them, against that on screens
    bool isDrawnOver = false; // by the objects one by one: see-through fills lie over the lines before them

    explicit SeenWindow(const ZrViewport& viewport)
        : projection(viewport.projection()), window(viewport.scale().window),
          pixel(viewport.scale().displayPerPixel)
    {
    }
    SeenWindow(const ZrViewport& viewport, const pview& view)
        : SeenWindow(view, static_cast<double>(viewport.pixelWidth()) / viewport.pixelHeight(),
                     viewport.pixelHeight())
    {
    }
    SeenWindow(const pview& view, double aspectRatio, int pixelHeight)
        : projection(view, aspectRatio),
          window(DisplayRect::around(view.centre, view.height * aspectRatio, view.height)),
          pixel(view.height / pixelHeight)
    {
    }
};
