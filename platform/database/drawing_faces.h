// Flat faces that the user may draw on: his coordinate system lies down on them.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbFullSubentPath.h"

class ZrDbPolyline;
class ZrGeCurve3d;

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
bool hasFaces(const ZrDbEntity& entity); // by its class, or grown by its thickness

// Of a block, in its coordinates: an object with faces, or a reference that shows some.
struct PartWithFaces {
    ZrDbStub* entity;
    ZrDbExtents box;
    bool isReference;
};
using PartsWithFaces = std::shared_ptr<const std::vector<PartWithFaces>>;
PartsWithFaces partsWithFaces(ZrDbObjectId block); // kept until the drawing changes

// What has grown out of a flat object by its thickness. Lids lie above what it covers in its plane; thin
// lines have none.
struct GrownFaces {
    ZrGeVector3d rise;                                 // from floors to lids
    std::vector<ZrDbDynamicUCSPE::Face> floors, walls; // bent walls aren't among them
};
GrownFaces grownFaces(const ZrDbEntity& entity);
std::vector<std::unique_ptr<ZrGeCurve3d>> sidesOf(const ZrDbPolyline& wide); // both of each segment
} // namespace zr
