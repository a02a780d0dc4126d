// Viewports on a sheet that an object of the sheet borders: MVIEW Object and Polygonal, VPCLIP.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"

std::vector<ZrDbObjectId> selectViewports(); // an outline stands for the viewport that it clips
void makeViewportFromObject();
void makePolygonalViewport();
