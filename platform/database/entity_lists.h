// What an object is, as a list of group codes and values. Angles are in degrees, points as exchange files
// have them: those of flat entities in the coordinates of their plane.
#pragma once

#include <memory>

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

class ZrDbObject;

struct FreeList {
    void operator()(resbuf* list) const;
};
using ValueList = std::unique_ptr<resbuf, FreeList>;

ZrString zrdbTypeName(const ZrDbObject& object);   // "LINE"
ValueList zrdbFieldList(const ZrDbObject& object); // of its own class, also fields with their usual values
