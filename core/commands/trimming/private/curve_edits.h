#pragma once

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "input/edit_requests.h"
#include "selection/ZrEntitySelector.h"

// One curve that the user clicks on; null when it wasn't one. False: no click came.
bool pickCurve(unsigned question, EntityPick& pick, std::unique_ptr<ZrDbCurve>& copy, int* keyword = nullptr,
               const wchar_t* keywords = nullptr);

// Of a closed curve, also over its start.
ZrDbCurve* partAround(const ZrDbCurve& curve, double from, double to);

double paramSeenNear(const ZrDbCurve& curve, const ZrGePoint3d& point); // as it lies on the screen
double paramNear(const ZrDbCurve& curve, const ZrGePoint3d& point);
bool isShiftHeld();
