// How the model was seen when the window was chosen that is plotted of it. The corners of the window are
// places of that display, and mean others once the plan is turned.
#pragma once

#include <array>
#include <optional>

#include "geometry/points.h"

class ZrDbPlotSettings;

namespace zr
{

struct PlotWindowView {
    ZrGeVector3d direction; // towards the eye
    ZrGePoint3d target;
    double twist = 0;
    double eyeDistance = 0; // from there perspective shows the target in its size; 0: there is none
    double frontClip = 0, backClip = 0;
    int mode = 0; // as editors count it

    bool operator==(const PlotWindowView&) const = default;
    void enlarge(double factor);                        // with the model
    ZrGeVector3d seen(const ZrGeVector3d& world) const; // to the right, up, and towards the eye

    using Numbers = std::array<double, 11>;
    Numbers numbers() const;
    explicit PlotWindowView(const Numbers& numbers);
    PlotWindowView() = default;
};

// None: others have set the window, whose programs don't tell it, or the view is forgotten.
std::optional<PlotWindowView> viewOfPlotWindow(const ZrDbPlotSettings& page);
void noteViewOfPlotWindow(ZrDbPlotSettings& page, const std::optional<PlotWindowView>& view);

} // namespace zr
