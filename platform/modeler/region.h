// Flat areas with straight and curved edges, and with holes.
#pragma once

#include <map>
#include <vector>

#include "modeler/solid.h"

class ZrDbRegion : public ZrDbShapedEntity
{
    ZR_RX_MEMBERS(ZrDbRegion)

public:
    // One for each closed curve, and for each smallest area among open ones that end where others begin. All
    // are full: who wants islands subtracts them. They have the layer and the looks of their curves, and
    // belong to the caller, who may ask which of them each curve bounds. eBadArgument: nothing is closed.
    using BoundedBy =
        std::map<const ZrDbEntity*, std::vector<const ZrDbRegion*>>; // but for what reaches further
    static Zorv::ErrorStatus createFromCurves(const std::vector<const ZrDbEntity*>& curves,
                                              std::vector<std::unique_ptr<ZrDbRegion>>& regions,
                                              BoundedBy* sources = nullptr);

    // Where whoever drew a flat curve stood, whichever way round it runs.
    static ZrGeVector3d frontOf(const ZrDbEntity& curve);

    // Only within one plane. The other one becomes empty.
    Zorv::ErrorStatus booleanOper(ZrDb::BoolOperType operation, ZrDbRegion* other);

    Zorv::ErrorStatus getAreaProp(zr::AreaProperties& properties) const;
    Zorv::ErrorStatus getArea(double& area) const;
    Zorv::ErrorStatus getPerimeter(double& perimeter) const;
    Zorv::ErrorStatus getNormal(ZrGeVector3d& normal) const;
    bool isCoplanarWith(const ZrDbRegion* other) const;

protected:
    bool canHave(const zr::Shape& shape) const override { return !shape.isSolid(); }
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override { return explodeToEdges(pieces); }
};
