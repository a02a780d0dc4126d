// Switching perspective on and off: about the same part of the drawing stays in view.
#pragma once

#include "viewports/pview.h"

pview intoPerspective(const pview& view,
                      double aspectRatio); // the eye stands back as far as the view is high
pview outOfPerspective(const pview& view, double aspectRatio);
