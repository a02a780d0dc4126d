// Web pages that the settings of the computer describe, each with a command that opens it in a window beside
// the drawing and one that closes it: below WebFeatures a key for each page, with its address in ProdUrl, and
// in that the key PALETTE with PaletteCLSID, PaletteCmdGroupName, PaletteCmdOpen and PaletteCmdClose.
#pragma once

#include "runtime/ZrString.h"

void addPageCommands();

// For programs. Pages have the names of their keys, and identities: their PaletteCLSID.
bool isWebFeatureInitialized(const ZrString& name);
bool zrediIsWebPaletteCommand(const ZrString& globalName);
void zrediRunWebPaletteCommand(const ZrString& globalName);
void zrediShowWebPalette(const ZrString& identity, bool isShown);         // one that has been opened before
void zrediRunWebPaletteInZerodoc(const ZrString& identity, bool isShown); // also one that hasn't
void zrediRefreshWebPalette(const ZrString& identity);
