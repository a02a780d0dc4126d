// A part of the model becomes a viewport on the sheet, as large as a scale of the drawing makes it. Its view
// is locked.
#pragma once

#include "geometry/points.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

void insertPartOfModel(); // which the user shows in the model
void insertNamedView();

// For programs: on the sheet in front, which has to be that of the host. eNotApplicable: another space is;
// eBadArgument: the scale isn't above 0; eNotMade: there is no room.
struct ShownDrawing {
    ZrDbDatabase* host;
    ZrDbObjectId
        layer{};     // of the host's reference to another drawing, whose layers alone are shown; null: all
    double size = 1; // of that drawing in the host's unit
};
struct SheetPlace {
    ZrGePoint2d lowerLeft;
    double scale; // units of the sheet for one of the model
};
Zorv::ErrorStatus checkSheet(const ZrDbDatabase* host, double scale); // the same answers, and nothing else
Zorv::ErrorStatus zredCreateViewportByView(const ShownDrawing& drawing,
                                           ZrDbObjectId view, // eWrongKind: it shows a sheet
                                           const SheetPlace& place, ZrDbObjectId& viewport);
Zorv::ErrorStatus zredCreateViewportByDatabase(const ShownDrawing& drawing, const ZrDbExtents& extents,
                                               const SheetPlace& place, ZrDbObjectId& viewport);
