// Viewports on a sheet that an object of the sheet borders: MVIEW Object and Polygonal, VPCLIP.
#pragma once

void makeViewportFromObject();
void makePolygonalViewport();
