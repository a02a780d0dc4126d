// Switching perspective on and off: about the same part of the drawing stays in view.
#pragma once

#include <optional>

#include "viewports/pview.h"

// The target moves to the middle of the picture: views turn about it. It lies as deep as is given, from where
// it was towards the eye, else as the drawing does.
pview aboutItsTarget(const pview& view, double aspectRatio, std::optional<double> depth = {});
// The eye stands back as far as the view is high, or farther: a drawing that was seen whole stays so.
pview intoPerspective(const pview& view, double aspectRatio);
pview outOfPerspective(const pview& view, double aspectRatio);

pview withoutCuts(const pview& view); // for measuring: what a plane cuts off isn't behind the eye
pview throughLens(const pview& view, double millimetres); // the eye stays: a longer lens shows less
