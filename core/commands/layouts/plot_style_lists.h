// What panels offer: the plot styles of a table, and the tables. Fixed names come in the user's language.
#pragma once

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

// The drawing knows the current name from then on. Its entry; null for ByLayer and ByBlock. False: there was
// nothing to do, or it can't be done.
bool ensureCurrentPlotStyleName(ZrDbObjectId& id);

// Each answers how many there are. Empty names stand for the current table and layout, and are filled in.
// Drawings whose colours choose the styles have no names.
int GetListOfPlotStyles(ZrArray<ZrString>& names, ZrString& table, ZrString& layout,
                        bool withoutByLayerByBlock);
int GetListOfPlotStyleTables(ZrArray<ZrString>& tables, bool byDrawingMode, bool namedTables); // "None" first

enum class PlotStyleTableType : int { None = 0, ByColour = 1, ByName = 2 };
PlotStyleTableType GetPlotStyleTableType(const wchar_t* table); // null: the current one
