// The commands that make viewports.
#pragma once

void tilesCmd();  // tiles of model space
void mviewCmd();  // objects on the sheet of a layout; in model space tiles
void vpclipCmd(); // their outlines
