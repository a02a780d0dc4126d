// Tables by place: empty cells show nothing that a pick could meet.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

struct ent_id;

// The one that was picked there, or lies on top of what the viewport shows; world. Null: there is none.
ZrDbObjectId tableAt(const ZrGePoint3d& place, const ent_id& pick);
