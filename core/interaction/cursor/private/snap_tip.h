// What the tip beside the pointer says: the kind of place, or how far along which way it is.
#pragma once

#include "runtime/ZrString.h"

struct SnapPicture;

ZrString snapTip(const SnapPicture& picture); // empty: nothing
