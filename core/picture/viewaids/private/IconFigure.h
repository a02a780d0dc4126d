// The icon of a coordinate system as strokes in pixels, y up.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "geometry/points.h"
#include "graphics/window.h"
#include "graphics/words.h"
#include "runtime/ZrPoint.h"

struct IconStroke {
    std::vector<int> xy;
    ComplexColor colour;
    bool isDashed = false;
    int width = 1;
    bool isFilled = false;

    bool operator==(const IconStroke&) const = default;
};
using IconStrokes = std::vector<IconStroke>;

struct IconView {
    PixelRect window;
    ZrGePoint2d origin;                  // of the system; it may lie far outside
    std::array<ZrGeVector2d, 3> axes;    // how long one pixel along each axis is on the screen
    std::array<double, 3> towardsUser{}; // a unit vector in the system
    bool isPerspective = false;
    bool isOfBodies = false; // which the axes are, too, then: shaded arrows in colours of their own
    enum Place { InCorner, AtOriginIfSeen, AtOrigin } place = AtOriginIfSeen;
};

struct IconLook {
    bool isSheet = false; // of a layout
    bool isWorld = false;
    bool isPale = false;         // it isn't the system that the user works in
    bool isUnderPointer = false; // a click would select it
    bool hasHandles = false;
    bool isCovered = false; // something else stands at the origin: it isn't drawn there
};

struct IconFigure {
    IconStrokes strokes;
    std::array<std::optional<ZrPoint<int>>, 4> handles; // ends of X, Y and Z as far as they are seen; origin

    bool operator==(const IconFigure&) const = default;
};

IconFigure iconFigure(const IconView& view, const IconLook& look);
