// Tables by place: empty cells show nothing that a pick could meet.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

ZrDbObjectId tableAt(const ZrGePoint3d& point); // world; null: there is none that may be edited, in the space
                                                // that is worked in
