// The commands that make viewports.
#pragma once

void cchVPORTS(); // tiles of model space: -VPORTS
void mviewCmd();  // objects on the sheet of a layout
void vpclipCmd(); // their outlines
