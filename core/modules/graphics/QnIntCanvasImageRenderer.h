// Draws a picture that comes as the bytes of a file, such as an icon, into a viewport: for controls of
// modules.
#pragma once

#include <string>
#include <vector>

#include "geometry/points.h"
#include "imaging/ZrGiImageBGRA32.h"

class ZrGiViewportDraw;

class QnIntCanvasImageRenderer
{
public:
    enum Status { Drawn = 0, NotDrawn = 1, NoPicture = 2 };

    explicit QnIntCanvasImageRenderer(std::string bytes) : m_bytes(std::move(bytes)) {}

    // Flat, between its upper left and its lower right corner.
    Status renderImageOnCanvasFromBuffer(ZrGiViewportDraw* draw, const ZrGePoint3d& upperLeft,
                                         const ZrGePoint3d& lowerRight);

private:
    std::string m_bytes; // until it is drawn for the first time
    std::vector<ZrGiPixelBGRA32> m_pixels;
    unsigned m_width = 0, m_height = 0;
};
