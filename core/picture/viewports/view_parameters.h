// The view of a viewport as a camera, for programs that make pictures of their own.
#pragma once

#include "geometry/points.h"

class ZrViewport;
struct pview;

struct ZrViewParameters {
    ZrGePoint3d eye, target; // world
    ZrGeVector3d up;
    double fieldWidth = 1, fieldHeight = 1; // at the target
    bool isPerspective = false;
    bool isFrontClipped = false, isBackClipped = false;
    double frontClip = 0, backClip = 0; // distances from the target, towards the eye
    double perspectiveClip = 0;         // what lies nearer to the eye than this share of the way isn't seen

    bool operator==(const ZrViewParameters&) const = default;
    static ZrViewParameters extract(const ZrViewport& viewport);
    // The view with this camera, in a window of that shape. All else of it stays.
    void applyTo(pview& view, double aspectRatio) const;
};
