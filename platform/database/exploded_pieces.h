// What goes over from an object to the pieces that explode() makes of it, beside what these show.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

class ZrDbEntity;

// Before they are in the drawing: they are seen at its annotation scales, as it is there. False: they can't,
// and stay as they are now.
bool zrdbHandScalesToPieces(const ZrDbEntity& whole, const ZrArray<void*>& pieces);

int zrdbCountFields(ZrDbObjectId whole); // that are plain text in its pieces
