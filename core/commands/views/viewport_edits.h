// What MVIEW and VPEDIT change of viewports on a sheet.
#pragma once

#include <functional>
#include <vector>

#include "runtime/ZrDbObjectId.h"

class ZrDbViewport;

using SheetViewports = std::vector<ZrDbObjectId>;
SheetViewports selectViewports(); // an outline stands for the viewport that it clips

// Questions. Empty: the user has given up.
using ViewportChange = std::function<void(ZrDbViewport&)>;
ViewportChange askLock();
ViewportChange askHiddenLines(); // of plots
ViewportChange askShadePlot();
void change(const SheetViewports& viewports, const ViewportChange& change);

void switchViewports(const SheetViewports& viewports, bool isOn); // asks before the last one goes
void resetLayersIn(const SheetViewports& viewports);              // they look as everywhere again
