// The commands that make viewports.
#pragma once

#include <optional>

#include "application/FailureText.h"
#include "runtime/ZrString.h"
#include "viewports/tile_sets.h"

void tilesCmd(); // tiles of model space
// Tiles of model space, or viewports on the sheet. False: nobody shows it. Below 0: the dialog's own choice.
bool chooseViewportsInDialog(int tab = -1);
void mviewCmd();  // objects on the sheet of a layout; in model space tiles
void vpclipCmd(); // their outlines

std::optional<TileArea> askSheetArea(); // Enter takes all of it; none: the user made no choice
FailureText messageOf(mviews::Refusal refusal);

// Asks until the answer is the name of saved tiles; "?" lists them. False: the user gave up.
bool askKeptTiles(unsigned question, ZrString& name, const ZrString& usual);
