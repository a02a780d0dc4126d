// Whether the model is shown, or a layout.
#pragma once

#include "database/stub.h"

bool isTileModeOn(); // the model; also without a drawing

// Where objects are drawn now: on a sheet, or in the model, also through a viewport of a sheet. Null without
// a drawing.
ZrDbObjectId workedSpaceId();
