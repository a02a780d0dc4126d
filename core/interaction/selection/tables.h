// Tables by place: empty cells show nothing that a pick could meet.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

ZrDbObjectId tableAt(const ZrGePoint3d& point); // world; of the space that is worked in; null: there is none
