// How large regions and surfaces are, for fields and listings.
#include "database/body_extensions.h"
#include "modeler/region.h"
#include "modeler/surface.h"

namespace
{

template <class Body> struct AreaOf : ZrDbComputeAreaPE {
    AreaOf() { Body::rxInit()->addX(ZrDbComputeAreaPE::rxInit(), this); }
    Zorv::ErrorStatus computeArea(const ZrDbEntity& body, double& area) const override
    {
        return static_cast<const Body&>(body).getArea(area);
    }
};

[[maybe_unused]] AreaOf<ZrDbRegion> ofRegions;
[[maybe_unused]] AreaOf<ZrDbSurface> ofSurfaces;

} // namespace
