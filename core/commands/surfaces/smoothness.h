// How smoothly a surface goes on from its neighbours.
#pragma once

#include "modeler/shape_kernel.h"

// Enter keeps it. False: cancelled.
bool askSmoothness(unsigned question, zr::Smoothness& smoothness);
