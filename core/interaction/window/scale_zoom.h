#pragma once

// In a layout's viewport the wheel goes from one annotation scale to the next (ANNOSCALEZOOM): the viewport
// shows the drawing at that scale. Beyond the last one nothing happens.
void zoomToNextScale(bool isCloser);
