// A view with all that belongs to it, taken before a command tries others, and put back when it gives up.
#pragma once

#include "viewports/pview.h"
#include "viewports/view_scale.h"

struct ViewState {
    pview view;
    ViewScale scale;
    short ucsIcon = 0;
    short gridDisplay = 0;
    short gridMajor = 0;
};
