// Filled polygons on their way into all viewports that are being drawn.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "graphics/words.h"

void fillPolygon(const std::vector<ZrGePoint3d>& world);

// Takes them whole, in place of all viewports, for as long as it lives.
class PolygonTakerScope
{
public:
    using Taker = void (*)(const std::vector<ZrGePoint3d>& world);

    explicit PolygonTakerScope(Taker taker);
    ~PolygonTakerScope();
    PolygonTakerScope(const PolygonTakerScope&) = delete;
    PolygonTakerScope& operator=(const PolygonTakerScope&) = delete;

private:
    const Taker m_before;
};

struct ShadedCorner {
    ZrGePoint3d point; // in the world
    ComplexColor colour;
};
void shadeTriangle(const ShadedCorner (&corners)[3]);
