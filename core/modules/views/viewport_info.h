// All viewports with their places, and who hears when they change.
#pragma once

#include "runtime/ZrArray.h"

struct CiRect;
struct ZREDVIEWPORTINFO;
class ZrViewport;
class ZrEdViewFinalChangeReactor;
class ZrViewportReactor;

bool zredGetCurrentViewportData(ZREDVIEWPORTINFO* info);
bool zredGetViewportBoundsInScreenCoords(int& left, int& bottom, int& right, int& top);

ZrViewport* zredGetViewportHandle(int number);        // null: none has it
void getVisViewport(ZrArray<ZrViewport*>& viewports); // those on the screen
void getAllViewports(ZrArray<ZrViewport*>& viewports);
void getViewportNumbers(ZrArray<int>& numbers); // of those on the screen

void zredZrViewportAddReactor(ZrViewportReactor* reactor);
void zredZrViewportRemoveReactor(ZrViewportReactor* reactor);
void zredViewFinalChangeAddReactor(ZrEdViewFinalChangeReactor* reactor, bool add); // false: it is removed

namespace CVPorts
{
bool InWind(const ZrViewport* viewport, int x, int y); // a pixel, its row counted from below
// What it shows of its sheet, rows up. Its number; 0: none has it, and the limits are those of the last one.
int ViewportLogicalLimits(CiRect& limits, int number); // number 0: the current viewport
bool TopwindIsCurrent();
bool IsFloatingModelView(); // a walk visits it while the user works on the sheet
} // namespace CVPorts
