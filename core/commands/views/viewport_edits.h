// What MVIEW and VPEDIT change of viewports on a sheet.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbViewport;

using SheetViewports = std::vector<ZrDbObjectId>;
SheetViewports selectViewports(); // an outline stands for the viewport that it clips

// Questions. Empty: the user has given up.
using ViewportChange = std::function<void(ZrDbViewport&)>;
ViewportChange askLock();
ViewportChange askHiddenLines(); // of plots
ViewportChange askShadePlot();
void change(const SheetViewports& viewports, const ViewportChange& change);

struct SheetScale {
    ZrString name;
    double ratio = 1; // units of the sheet for one of the model
};
std::vector<SheetScale> scalesOfDrawing();
// In the current viewport: texts are as large on the sheet as elsewhere.
void annotateAtScale(double ratio);
void annotateAtListedScale(double ratio); // if it is one of the drawing's
bool isAnnotatedAtScale(double ratio);
std::optional<SheetScale> askScale(const ZrString& now); // none: it stays
// The same by a menu at that place, in world coordinates. False: none can be shown, or a
// script answers.
bool zredScaleContextMenu(const ZrGePoint3d& place, SheetScale& scale);

void switchViewports(const SheetViewports& viewports, bool isOn); // asks before the last one goes
void resetLayersIn(const SheetViewports& viewports);              // they look as everywhere again

// A viewport fills the window (VPMAX): the user hears of it.
bool sheetIsOutOfReach();
