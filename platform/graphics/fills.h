// Areas and curves that a zoom draws anew, as the drawing code hands them over. The device owns them then.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "geometry/matrices.h"
#include "imaging/image.h"
#include "runtime/ZrArray.h"

class ZrGeCurve2d;
class ZrGeCurve3d;

// From the plane of the object to the device.
struct VrelTransformDefinition {
    double acceptedMin[2] = {0, 0}, acceptedMax[2] = {0, 0}; // display coordinates
    double scale[2] = {0, 0};                                // logical units for one of display coordinates
    double windowMin[2] = {0, 0}, windowMax[2] = {0, 0};     // of what the device keeps; logical 0, 0 is its
                                                             // lower left corner
    ZrGeMatrix3d worldToDisplay, model;
    bool hasWorldToDisplay = false, hasModel = false;

    void setTransform(const double (&acceptedMin)[2], const double (&acceptedMax)[2],
                      const double (&windowMin)[2], const double (&windowMax)[2], const double (&scale)[2],
                      const ZrGeMatrix3d* worldToDisplay, const ZrGeMatrix3d* model);
};

struct VrelFillEdgeLoops {
    using Loop = ZrArray<const ZrGeCurve2d*>;

    ZrArray<Loop> loops;                 // borrowed curves: they are read while the record is added
    ZrArray<std::uint32_t> textBoundary; // of each loop; above 0: cut out
};

struct VrelFillDefinition : VrelTransformDefinition {
    VrelFillEdgeLoops edges;
    std::int64_t reserved = 0;

    virtual ~VrelFillDefinition() = default;
    virtual int type() const = 0;
};

struct VrelHatchPatLine { // angles in radians, all else in units of the plane
    double angle = 0, baseX = 0, baseY = 0, offsetX = 0, offsetY = 0;
    ZrArray<double> dashes; // below 0: left out
};

struct VrelHatchTesseDefinition : VrelFillDefinition {
    std::vector<VrelHatchPatLine> lines;
    std::int32_t mostLines = 100000;

    int type() const override { return 0; }
};

struct VrelGradientFillDefinition : VrelFillDefinition {
    std::int64_t isGradient = 0; // 0: one colour, that of the call
    double deviation = 0;
    std::int64_t gradientType = 0; // 1 to 9
    double angle = 0, shift = 0;
    bool adjustsAspect = false;
    std::vector<std::uint32_t> colours;
    std::vector<ZrGePoint2d> range; // what they run over, where that is more than the edges surround

    int type() const override { return 1; }
};

// How it fills a square, for lists to choose from. Its edges don't count.
Imvel::Image pictureOf(const VrelGradientFillDefinition& fill, int pixels);

struct VrelCurve3dDefinition : VrelTransformDefinition {
    std::shared_ptr<const ZrGeCurve3d> curve;
    double tolerance = 0;

    virtual ~VrelCurve3dDefinition() = default;
};
