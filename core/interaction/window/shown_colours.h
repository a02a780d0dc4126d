// What a view shows, and which of the application's colours it has for that. Null: the current view.
#pragma once

#include "base/forward.h"

enum class ViewKind { Model = 1, Layout = 2, BlockEditor = 4, PlotPreview = 8 };
ViewKind viewKind(const ZrApView* view = nullptr);

// Numbers of properties of ZrApColorSettings.
unsigned getPropIdForGfxBkColor(const ZrApView* view = nullptr);
unsigned getPropIdForCrossHairColor(const ZrApView* view = nullptr);
unsigned getPropIdForATrackVecColor(const ZrApView* view = nullptr);
unsigned getPropIdForSnapMarkerColor(const ZrApView* view = nullptr);
// Of the tabs below the drawing, which belong to the layout while one of its viewports fills the window.
unsigned getPropIdForTabBkColor(const ZrApView* view = nullptr);
unsigned getPropIdForTabCrossHairColor(const ZrApView* view = nullptr);

// Windows follow the colours: all of them after a change, else only the one that shows something else than
// before.
bool updateShownColours();
