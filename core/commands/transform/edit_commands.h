// MOVE, COPY, ROTATE, SCALE and MIRROR: objects go through one transformation, and are seen at their new
// place before it is chosen.
#pragma once

#include "database/ZrDbObject.h"
#include "geometry/points.h"

void moveCmd();
void stretchCmd();
void copyCmd();
void rotateCmd();
void scaleCmd();
void mirrorCmd();
void dropGeometryCommand(); // of what is dragged with a button held: see window/picked_drag.h

// The same with a gizmo, in views into space: 3DMOVE, 3DROTATE, 3DSCALE.
void moveInSpaceCmd();
void rotateInSpaceCmd();
void scaleInSpaceCmd();

// For modules that show views of a model: the user turns them round a local point, and what else he selects
// stays.
void zredGripRotateViewRep(const ZrGePoint3d& base, const ZrDbObjectIdArray& views);
