/*
 * Adds entities from modules to the drawing and converts the user's coordinates to the world.
 */
#include "modules/graphics/ShareZR.h"

#include "database/ZrDbEntity.h"
#include "regeneration/append.h"
#include "scripting/coordinate_systems.h"

Zorv::ErrorStatus ShareZR::appendEntities(std::vector<std::unique_ptr<ZrDbEntity>> entities)
{
    Zorv::ErrorStatus first = Zorv::eOk;
    for (std::unique_ptr<ZrDbEntity>& each : entities) {
        each->setColorIndex(ZrCm::indexByLayer);
        // Ownership passes on here, so the pointers in the list are null afterwards. None may be
        // null before.
        const Zorv::ErrorStatus status = apndrZrDbEntity(each.release());
        first = first == Zorv::eOk ? status : first;
    }
    return first;
}

bool ShareZR::uc2wc(const double* in, double* out, bool isDisplacement)
{
    resbuf from{}, to{};
    from.restype = to.restype = RTSHORT;
    from.value.shortValue = CoordinateSystem::User;
    to.value.shortValue = CoordinateSystem::World;
    // A displacement is turned but not shifted by the origin of the coordinate system.
    return zredTrans(in, &from, &to, isDisplacement, out) == ListStatus::Normal;
}
