// A view as commands, the view history and undo keep it: a plain value that can be copied and compared.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

// Bits of a view's mode.
namespace ViewMode
{
inline constexpr short Perspective = 1;
inline constexpr short FrontClipping = 2;
inline constexpr short BackClipping = 4;
inline constexpr short UcsFollow = 8; // belongs to the viewport and doesn't travel with a view
inline constexpr short FrontClipNotAtEye = 16;
} // namespace ViewMode

struct pview {
    double height = 1;               // display units
    ZrGePoint2d centre;              // display coordinates
    ZrGeVector3d direction{0, 0, 1}; // from the target towards the eye, world coordinates
    ZrGePoint3d target;
    double lensLength = 50; // millimetres
    double twist = 0;       // radians
    double frontClip = 0;
    double backClip = 0;
    short renderMode = 0;
    short mode = 0;
    bool compassShown = false;
    ZrDbObjectId visualStyle;
    ZrDbObjectId namedView; // the one that this view shows, if any
    ZrDbObjectId background;
};

bool isShadedAlike(const pview& a, const pview& b);
bool isSeenAlike(const pview& a, const pview& b);      // moved or enlarged it is the same picture
bool isPviewIdentical(const pview& a, const pview& b); // as far as a user can see
