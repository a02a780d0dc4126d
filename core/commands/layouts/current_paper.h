// The sheet of the layout that is shown: paper with a shadow, the room around it, and the lines within which
// the device can print.
#pragma once

class ZrDisplay;

// Draws it anew where it doesn't look as it should: the view, the page setup or a preference has changed.
// Called before each picture.
void showPaper(ZrDisplay& display);
