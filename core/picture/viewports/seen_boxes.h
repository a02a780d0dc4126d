// Where boxes lie in the picture of a view.
#pragma once

#include "viewports/view_scale.h"

class ViewProjection;
class ZrDbExtents;

DisplayRect seenIn(const ViewProjection& projection,
                   const ZrDbExtents& box); // in the world; round its corners
