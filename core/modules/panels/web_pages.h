// Web pages beside the drawing that programs open. Pages have the names of their keys, and identities: their
// PaletteCLSID.
#pragma once

#include "runtime/ZrString.h"

bool isWebFeatureInitialized(const ZrString& name);
bool zrediIsWebPaletteCommand(const ZrString& globalName);
void zrediShowWebPalette(const ZrString& identity, bool isShown);         // one that has been opened before
void zrediRunWebPaletteInZerodoc(const ZrString& identity, bool isShown); // also one that hasn't
void zrediRefreshWebPalette(const ZrString& identity);
