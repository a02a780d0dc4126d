#pragma once

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "questions/questions.h"
#include "selection/ZrEntitySelector.h"

// One curve that the user clicks on; null when it wasn't one.
Answer pickCurve(unsigned question, EntityPick& pick, std::unique_ptr<ZrDbCurve>& copy,
                 const ObjectWishes& wishes = {});

// Of a closed curve, also over its start.
ZrDbCurve* partAround(const ZrDbCurve& curve, double from, double to);

// Whether two parameters stand for one place: where curves cross, the last digits of coordinates are open.
bool isSamePlaceOn(const ZrDbCurve& curve, double a, double b);
// Whether both have the same parameters: then the shape is made once for all questions.
bool countsAs(const ZrDbCurve& curve, const ZrGeCurve3d& shape);
double paramSeenNear(const ZrDbCurve& curve, const ZrGePoint3d& point); // as it lies on the screen
std::vector<double> paramsSeenNear(const ZrDbCurve& curve, const std::vector<ZrGePoint3d>& points);
double paramNear(const ZrDbCurve& curve, const ZrGePoint3d& point);
// A place that was just given, on the curve, or on the line or circle that it goes on along.
ZrGePoint3d placeMeantOn(const ZrDbCurve& curve, const ZrGePoint3d& given, bool extends = false);
bool isShiftHeld();
