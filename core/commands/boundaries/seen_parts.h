// What can be seen of an object, also inside of the blocks that it shows.
#pragma once

#include <functional>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"

class ZrDbEntity;
struct DisplayRect;

ZrDbObjectIdArray objectsIn(const DisplayRect& box); // of the space that the user works in; more may come

// Hands on each part with the matrix that leads from it to the world. Layers and visibility count as they do
// on the screen. Clipped references show too little to bound anything: they are passed over. False: the
// function answered so, and wants no more.
bool forEachSeenPart(ZrDbObjectId object,
                     const std::function<bool(const ZrDbEntity& part, const ZrGeMatrix3d& toWorld)>& visit);
