/*
 * Turns places of the drawing into pixels of the current viewport and reads the picture there. The
 * pixel at 0,0 is taken for the background, so nothing may be drawn in that corner.
 */
#include "support/seen_colours.h"

#include "application/current_drawing.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

static ZrPoint<int> placeInPicture(double x, double y)
{
    return GetCurVP()->displayToPixel({x, y});
}

bool DrawnObjects::isDrawnNear(double x, double y)
{
    ZrPoint<int> place{};
    inApplication([&] { place = placeInPicture(x, y); });
    const std::uint32_t background = shownPixel(0, 0);
    for (int row = place.y - 1; row <= place.y + 1; ++row)
        for (int column = place.x - 1; column <= place.x + 1; ++column)
            if (shownPixel(column, row) != background)
                return true;
    return false;
}

std::uint32_t DrawnObjects::colourAt(double x, double y)
{
    ZrPoint<int> place{};
    inApplication([&] { place = placeInPicture(x, y); });
    const std::uint32_t pixel = shownPixel(place.x, place.y);
    // An object in the background's own colour gives Seen::nothing as well.
    return pixel == shownPixel(0, 0) ? Seen::nothing : pixel;
}

Pixel DrawnObjects::pixelOf(double x, double y)
{
    const ZrPoint<int> place = placeInPicture(x, y);
    // Counts the rows from the opposite edge: in a picture 100 high, row 0 becomes 99.
    return {place.x, pictureHeight() - 1 - place.y};
}
