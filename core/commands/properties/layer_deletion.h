// Deleting layers.
#pragma once

#include "database/ZrDbObject.h"

// All that can go. Of each layer that holds objects CURRENTLAYERDELETEENABLE asks the user what becomes of
// them; at 0 such layers stay, and so does the current one.
void deleteLayers(const ZrDbObjectIdArray& layers);
