// Each viewport has a sun of its own, so new ones get a copy.
#pragma once

#include "runtime/ZrDbObjectId.h"

ZrDbObjectId newSun(ZrDbDatabase* drawing, ZrDbObjectId like); // null: a usual one
