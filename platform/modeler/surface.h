// Surfaces: flat or bent, without a thickness.
#pragma once

#include "modeler/solid.h"

class ZrDbSurface : public ZrDbShapedEntity
{
    ZR_RX_MEMBERS(ZrDbSurface)

public:
    Zorv::ErrorStatus getArea(double& area) const;
    // A solid as thick as the surface isn't; below 0: on its other side. The caller's.
    Zorv::ErrorStatus thicken(double thickness, ZrDb3dSolid*& solid) const;

protected:
    bool canHave(const zr::Shape& shape) const override { return !shape.isSolid(); }
    Zorv::ErrorStatus
    subExplode(ZrArray<void*>& pieces) const override; // as solids; one bent face into its edges
};
