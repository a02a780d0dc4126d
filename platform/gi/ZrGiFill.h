// How an area is filled whose edges a drawable hands over afterwards. Plain: in the colour of the traits.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "gi/colour.h"
#include "runtime/ZrRxObject.h"

class ZrGiFill : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiFill)

public:
    ZrGiFill* clone() const override { return new ZrGiFill(*this); }

    double deviation = 0; // curved edges may leave their chords by that much
};

// Lines: angles in radians, lengths in units of the plane.
class ZrGiHatchPattern : public ZrGiFill
{
    ZR_RX_MEMBERS(ZrGiHatchPattern)

public:
    struct Line {
        double angle = 0;
        double baseX = 0, baseY = 0;
        double offsetX = 0, offsetY = 0; // to the next one
        std::vector<double> dashes;      // below 0: left out

        bool operator==(const Line&) const = default;
    };

    ZrGiHatchPattern* clone() const override { return new ZrGiHatchPattern(*this); }

    std::vector<Line> lines;
};

class ZrGiGradientFill : public ZrGiFill
{
    ZR_RX_MEMBERS(ZrGiGradientFill)

public:
    ZrGiGradientFill* clone() const override { return new ZrGiGradientFill(*this); }

    int type = 1; // 1 to 9
    double angle = 0, shift = 0;
    bool adjustsAspect = false;
    std::vector<ZrCmEntityColor> colors; // only those that name a colour count
    std::vector<ZrGePoint2d> range;      // corners of the whole area, where it is drawn as faces
};
