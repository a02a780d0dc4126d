// What is dragged with a button held can go on into another drawing.
#pragma once

#include <string>
#include <string_view>

#include "imaging/image.h"
#include "runtime/ZrPoint.h"

// Takes copies along and ends the drag here. False: nothing is dragged, or it can't leave.
bool takeDraggedAlong();
// The other drawing is in front: they follow the pointer there, unless the button was let go meanwhile.
void goOnDragging();

// What is dragged leaves the window, as other runs of the program take it and as a picture for all others.
struct DraggedOut {
    std::string drawing; // empty: as above
    Imvel::Image picture;
};
DraggedOut takeDraggedOut();
void dropObjects(std::string_view drawing, const ZrPoint<int>& place); // pixels of the window, y down
