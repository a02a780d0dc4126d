// Layers as users name them in commands.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

ZrDbObjectId layerNamed(const wchar_t* name); // null: there is none
ZrDbObjectId makeLayer(const ZrString& name); // null, and the user is told: it can't have that name

// Names and patterns with commas between them; "=" in front: names alone, whatever is in them. When there is
// no such layer the user is told.
ZrDbObjectIdArray askLayers(unsigned question, const ZrString& byDefault);
ZrDbObjectIdArray askNewLayers(); // makes them
