// All viewports with their places, and who hears when they change.
#pragma once

#include "runtime/ZrArray.h"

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
