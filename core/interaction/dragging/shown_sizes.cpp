/*
 * Two helpers for the sizes of a drag: one slides a dimension's text along its line into the
 * visible part of the window, the other tells whether a size belongs to the kinds the user chose.
 */
#include "dragging/shown_sizes.h"

#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbDimData.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// It goes along the dimension line to the middle of what is seen of that.
void keepTextInView(ZrDbDimension& dimension)
{
    const auto* const length = dynamic_cast<const ZrDbAlignedDimension*>(&dimension);
    const ZrViewport* const viewport = GetCurVP();
    if (!length || !viewport)
        return;
    // Takes back an earlier shift, so that the position read below is the unmoved one.
    dimension.moveText({});
    constexpr double margin = 0.05; // of the window's height
    const auto& settings = viewport->settings();
    const double halfHeight = settings.view.height * (0.5 - margin),
                 halfWidth = settings.view.height * (settings.aspectRatio / 2 - margin);
    const ZrGeVector3d half = (length->xLine2Point() - length->xLine1Point()) / 2;
    const ZrGePoint3d text = dimension.textPosition(), at = viewport->cvwtd(text);
    const ZrGeVector3d way = viewport->cvwtd(text + half) - at;
    // Clips the line to the window, one axis after the other, in steps of half its length. With
    // the text at 12 from the view's centre, a step of 8 and a reach of 9.5, the seen part is -1
    // to -0.3125, and the text moves by -0.65625 halves to 6.75.
    double from = -1, to = 1; // the part of the line that is seen, its middle at 0
    const auto cut = [&](double place, double step, double reach) {
        // A line that runs square to this axis can't be divided by its step; it is either wholly
        // inside or wholly out.
        if (std::abs(step) < 1e-12) {
            if (std::abs(place) > reach)
                to = -1; // none of it
            return;
        }
        const double a = (-reach - place) / step, b = (reach - place) / step;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
    };
    cut(at.x - settings.view.centre.x, way.x, halfWidth);
    cut(at.y - settings.view.centre.y, way.y, halfHeight);
    // Nothing moves while the middle is in view, or when no part of the line is.
    if (from < to && (from > 0 || to < 0))
        dimension.moveText(half * ((from + to) / 2));
}

bool isSizeWanted(const ZrDbDimData* data, unsigned wanted)
{
    constexpr unsigned all = 31;
    constexpr unsigned kinds[] = {DimDataFlag::Result, DimDataFlag::Change, DimDataFlag::Absolute,
                                  DimDataFlag::Angle, DimDataFlag::Radius};
    if (!data || wanted == all)
        return data;
    // The first kind that matches decides, by the bit of its place: 5 wants Result and Absolute,
    // so a size with both Change and Absolute is refused.
    for (unsigned i = 0; i < std::size(kinds); ++i)
        if (data->has(kinds[i]))
            return wanted & 1U << i;
    return true;
}
