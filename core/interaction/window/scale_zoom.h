#pragma once

// In a layout's viewport the wheel goes from one annotation scale to the next (ANNOSCALEZOOM): the viewport
// shows the drawing at that scale. False: there is none that way, and the view zooms as elsewhere.
bool zoomToNextScale(bool isCloser);
