// While the user shows a factor by a distance: the distance that stands for 1. The box beside the pointer
// shows the factor, too.
#pragma once

double scaleReference(); // of the current document
void setScaleReference(double distance);
