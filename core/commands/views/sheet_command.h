// The commands that make viewports.
#pragma once

#include "runtime/ZrString.h"

void tilesCmd();                        // tiles of model space
bool chooseTilesInDialog(int tab = -1); // false: nobody shows it. Below 0: the dialog's own choice
void mviewCmd();                        // objects on the sheet of a layout; in model space tiles
void vpclipCmd();                       // their outlines

// Asks until the answer is the name of saved tiles; "?" lists them. False: the user gave up.
bool askKeptTiles(unsigned question, ZrString& name, const ZrString& usual);
