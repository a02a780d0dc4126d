// Web pages that the settings of the computer describe, each with a command that opens it in a window beside
// the drawing and one that closes it: below WebFeatures a key for each page, with its address in ProdUrl, and
// in that the key PALETTE with PaletteCLSID, PaletteCmdGroupName, PaletteCmdOpen and PaletteCmdClose.
#pragma once

#include "runtime/ZrString.h"

void addPageCommands();

// What typing that command does.
void zrediRunWebPaletteCommand(const ZrString& globalName);
