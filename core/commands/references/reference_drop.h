// Drawings that a host lets fall on a window: they are attached where they lie in the world.
#pragma once

#include "runtime/forward.h"
#include "runtime/status.h"

// As large as it is and not turned, on a layer of its own that layouts don't show. XREFTYPE 1 makes an
// overlay. What lies there already is used again.
Zorv::ErrorStatus zredInsertXrefDrawingOnDrop(ZrDbDatabase* drawing, const wchar_t* path, ZrDbObjectId& block,
                                              ZrDbObjectId& reference);

// The layer of such a reference. eNoIterator: the block is shown nowhere like that; eNotLoaded: its file
// isn't.
Zorv::ErrorStatus ZorvGetXrefInsertionLayer(ZrDbDatabase* drawing, ZrDbObjectId block, ZrDbObjectId& layer);
