// The commands that make viewports.
#pragma once

void tilesCmd();            // tiles of model space
bool chooseTilesInDialog(); // false: nobody shows it
void mviewCmd();            // objects on the sheet of a layout; in model space tiles
void vpclipCmd();           // their outlines
