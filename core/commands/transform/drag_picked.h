// What is dragged with a button held can go on into another drawing.
#pragma once

// Takes copies along and ends the drag here. False: nothing is dragged, or it can't leave.
bool takeDraggedAlong();
// The other drawing is in front: they follow the pointer there, unless the button was let go meanwhile.
void goOnDragging();
