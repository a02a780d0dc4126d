// What users choose in the menu of a gizmo while somebody asks them for something else.
#pragma once

#include "gizmos/ZrGzTransform.h"

// True: the last answer came from the menu, and what was chosen there is done. Who asked may ask again.
bool followGizmoChoice();

// The user drags the gizmo to another place; with it alone nothing else moves. False: he didn't.
bool relocateGizmo(ZrGzTransform& gizmo);

// As if the user had chosen it in the gizmo's own menu.
void chooseForGizmo(ZrGzTransform& gizmo, GizmoItem item);
