// Flat faces that the user may draw on: his coordinate system lies down on them.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"
#include "database/ZrDbFullSubentPath.h"

// What entities with faces answer. Modules attach theirs to classes of their own (ZrRxClass::addX).
class ZrDbDynamicUCSPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbDynamicUCSPE)

public:
    struct Face {
        ZrDbSubentId id;
        std::vector<ZrGePoint3d> outline; // world
        std::vector<std::vector<ZrGePoint3d>> holes = {};
        std::vector<bool> bends =
            {}; // for each corner: a piece of a bent edge begins there. Empty: none is bent
    };
    virtual void getFaces(const ZrDbEntity& entity, std::vector<Face>& faces) const = 0;
};

namespace zr
{
bool hasFaces(const ZrRxClass& kind);
bool showsFaces(ZrDbObjectId block); // also through other blocks. Kept until the drawing changes
} // namespace zr
