// The current drawing's viewports, views and coordinate systems, for applications. Statuses tell why nothing
// was done; nothing has changed then.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrDbViewTableRecord;
class ZrGeMatrix3d;
template <class T> struct ZrPoint;

namespace ViewportStatus
{
inline constexpr auto NoneToEnter = static_cast<Zorv::ErrorStatus>(140);
inline constexpr auto CannotChange = static_cast<Zorv::ErrorStatus>(151);
inline constexpr auto NoCurrentViewport = static_cast<Zorv::ErrorStatus>(511);
inline constexpr auto ViewNotRestored = NoCurrentViewport;
} // namespace ViewportStatus

// Viewports by number (CVPORT) or entity. Another one can't be entered from the sheet of a layout.
Zorv::ErrorStatus zredSetCurrentVPort(int number);
Zorv::ErrorStatus zredSetCurrentVPort(const ZrDbViewport* viewport);
ZrDbObjectId zredActiveViewportId(); // record of a tile, entity in a layout
ZrDbObjectId zredViewportIdFromNumber(int number);
Zorv::ErrorStatus zredPspace(); // to the sheet
Zorv::ErrorStatus zredPspace(const ZrDbDatabase* database);
Zorv::ErrorStatus zredMspace(); // into a viewport on it
Zorv::ErrorStatus zredMspace(const ZrDbDatabase* database);
// How smooth circles are in the current viewport, as VIEWRES has it: percent; 0 without a viewport.
short zredGetCurVportCircleSides();
Zorv::ErrorStatus zredSetCurVportCircleSides(short percent);

// The user's coordinate system.
Zorv::ErrorStatus zredGetCurUCSInfo(ZrString& name, ZrDbObjectId& id);

// The view of the current viewport.
Zorv::ErrorStatus zredGetCurrentView(ZrDbViewTableRecord& view);
Zorv::ErrorStatus zredSetCurrentView(const ZrDbViewTableRecord* view, const ZrDbViewport* viewport);
Zorv::ErrorStatus zredRestoreCurrentView(ZrDbObjectId namedView);
// What it shows of the layers, in one viewport of a sheet; null: in the whole drawing.
void restoreLayersOfView(const ZrString& layerState, ZrDbObjectId viewport);
bool zredCompareToCurrentViewport(const ZrDbViewTableRecord* view); // not its target, twist and lens
bool vec_eq(const double* a, const double* b);

// Between pixels of the window and the drawing. Rows go down here, as the host counts them.
// To pixels from the lower left corner of the current viewport, or of the one with the number. Z becomes 0.
bool zredCoordFromPixelToWorld(const ZrPoint<int>& pixel, double* world);
bool zredCoordFromPixelToWorld(int viewport, const ZrPoint<int>& pixel, double* world);
bool zredCoordFromWorldToPixel(int viewport, const double* world, ZrPoint<int>& pixel);

// After properties of layers have changed: draws what lies on them anew, unless the user has switched that
// off.
namespace LayerRegen
{
inline constexpr int DrawEntities = 1;
inline constexpr int ForgetKeptLayouts = 0x1000; // also on layouts that aren't shown
} // namespace LayerRegen
void zredRegenLayers(const ZrArray<ZrDbObjectId>& layers, int keepRegenPending,
                     int flags = LayerRegen::DrawEntities);
// In one viewport of a layout; null: the active one. `onlyOverridden`: not for layers that look there as
// everywhere.
void zredRegenLayersForOneVP(const ZrArray<ZrDbObjectId>& layers, ZrDbObjectId viewport, int,
                             bool onlyOverridden);
bool zredRegenPending();
