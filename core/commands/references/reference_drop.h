// Drawings that a host lets fall on a window: they are attached where they lie in the world.
#pragma once

#include "geometry/points.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

// As large as it is and not turned, on a layer of its own that layouts don't show. XREFTYPE 1 makes an
// overlay. What lies there already is used again.
Zorv::ErrorStatus zredInsertXrefDrawingOnDrop(ZrDbDatabase* drawing, const wchar_t* path, ZrDbObjectId& block,
                                              ZrDbObjectId& reference);

// A viewport on the sheet in front shows a named view of the dropped drawing, or all of it; null paths stand
// for the current drawing. The viewport gets a view of the sheet for its place, and what labels it. All or
// nothing happens. As zredCreateViewportByView; eKeyNotFound: the drawing has no such view.
struct DropOnSheet {
    ZrGePoint2d point; // the lower left corner
    double scale = 1;  // units of the sheet for one of the model
    ZrDbObjectId labelBlock{};
};
Zorv::ErrorStatus zredCreateEnhancedViewportOnDrop(const wchar_t* path, const wchar_t* view,
                                                   const DropOnSheet& drop, ZrDbObjectId& sheetView,
                                                   ZrDbObjectId& viewport);
// Null extents: those of the drawing, with a margin.
Zorv::ErrorStatus zredCreateEnhancedViewportOnDropDWG(const wchar_t* path, const ZrDbExtents* extents,
                                                      const DropOnSheet& drop, ZrDbObjectId& sheetView,
                                                      ZrDbObjectId& viewport);

// The whole drawing, at the largest scale of the list at which it fits between that corner and the edge of
// the paper; the user hears of the scale.
Zorv::ErrorStatus showDrawingOnSheet(const wchar_t* path, const ZrGePoint2d& lowerLeft);

// The layer of such a reference. eNoIterator: the block is shown nowhere like that; eNotLoaded: its file
// isn't.
Zorv::ErrorStatus ZorvGetXrefInsertionLayer(ZrDbDatabase* drawing, ZrDbObjectId block, ZrDbObjectId& layer);
