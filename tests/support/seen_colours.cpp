#include "support/seen_colours.h"

#include "application/current_drawing.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

std::uint32_t DrawnObjects::colourAt(double x, double y)
{
    const Imvel::Image seen = picture();
    ZrPoint<int> place{};
    inApplication([&] { place = GetCurVP()->displayToPixel({x, y}); });
    const std::uint32_t background = seen.row(0)[0];
    const std::uint32_t pixel = seen.row(place.y)[place.x];
    return pixel == background ? Seen::nothing : pixel & 0xFFFFFF;
}
