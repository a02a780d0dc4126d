// Layers as users name them in commands.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

// Of the current drawing, unless another one is given.
ZrDbObjectId layerNamed(const wchar_t* name, ZrDbDatabase* drawing = nullptr); // null: there is none
ZrDbObjectId
makeLayer(const ZrString& name,
          ZrDbDatabase* drawing = nullptr); // null, and the user is told: it can't have that name

// Of a new layer: who types "-LAYER M Walls C 3" in one go has put the colour into its name.
void tellIfNameHoldsOptions(const ZrString& name);

enum class LayerSight { Seen, Off, Frozen, FrozenInViewport };
LayerSight sightOf(ZrDbObjectId layer);                    // in the viewport that the user works in
ZrCmColor colourSeenOf(const ZrDbLayerTableRecord& layer); // the same
// After objects went there: they may have vanished.
void tellIfHidden(ZrDbObjectId layer);

// Names and patterns with commas between them; "=" in front: names alone, whatever is in them. When there is
// no such layer the user is told.
ZrDbObjectIdArray askLayers(unsigned question, const ZrString& byDefault);
// Enter: those of objects that the user selects.
ZrDbObjectIdArray askLayersOrObjects(unsigned question);
ZrString takeTypedLayers();       // what the user typed there last; empty when he is asked again
ZrDbObjectIdArray askNewLayers(); // makes them
