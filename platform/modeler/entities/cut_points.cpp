// Where dimensions measure bodies from which something was cut off.
#include "database/body_extensions.h"
#include "modeler/region.h"
#include "modeler/shape/carried_on.h"
#include "modeler/solid.h"
#include "modeler/surface.h"

namespace
{

template <class Body> struct CutPointsOf : ZrDbCutPointsPE {
    // The class of Body gets the bare address of this object, which is why the instances below are
    // static.
    CutPointsOf() { Body::rxInit()->addX(ZrDbCutPointsPE::rxInit(), this); }
    std::optional<ZrGePoint3d> pointAt(const ZrDbEntity& body, int kind, const ZrGePoint3d& place,
                                       const ZrGeVector3d& sight) const override
    {
        // The cast holds because the constructor attached this object to the class of Body and to
        // no other.
        const zr::SharedShape& shape = static_cast<const Body&>(body).shape();
        if (!shape)
            return {};
        // If no point is seen, the answer is empty; of several, the first is taken.
        const std::vector<ZrGePoint3d> seen = zr::CarriedOnFaces(*shape).pointsSeen(kind, place, sight);
        return seen.empty() ? std::nullopt : std::optional(seen.front());
    }
};

[[maybe_unused]] CutPointsOf<ZrDb3dSolid> ofSolids;
[[maybe_unused]] CutPointsOf<ZrDbRegion> ofRegions;
[[maybe_unused]] CutPointsOf<ZrDbSurface> ofSurfaces;

} // namespace
