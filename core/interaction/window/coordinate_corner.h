#pragma once

void startCoordinateCorner();
void stopCoordinateCorner();
