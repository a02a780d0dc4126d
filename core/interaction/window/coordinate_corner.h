// The pointer's coordinates, in the lower right corner of the current viewport.
#pragma once

void startCoordinateCorner();
void stopCoordinateCorner();
int zrGetCoordHeight(); // of the room that it takes from below, in pixels; 0: it isn't seen
