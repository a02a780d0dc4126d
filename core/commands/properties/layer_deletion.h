// Deleting layers.
#pragma once

#include "application/FailureText.h"
#include "database/ZrDbObject.h"

// All that can go. Of each layer that holds objects CURRENTLAYERDELETEENABLE asks the user what becomes of
// them; at 0 such layers stay, and so does the current one.
void deleteLayers(const ZrDbObjectIdArray& layers);

// Why it has to stay, if so, whatever is on it.
FailureText reasonToStay(ZrDbObjectId layer, bool mayBeCurrent);
bool isUsedInBlocks(ZrDbObjectId layer);
void eraseObjectsOn(ZrDbObjectId layer); // in the model and on all sheets, also where it is locked
