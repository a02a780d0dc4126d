// Zooming and panning with wheel, middle button and trackpad.
#pragma once

bool getQnlZoomInProgress();
void killIntelliTimer(); // ends an open group of wheel zooms, so that U doesn't take it with what follows
