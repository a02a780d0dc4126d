#include "viewports/command_plane.h"

#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "geometry/points.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"
#include "viewports/ZrViewport.h"

namespace
{
// In a document.
struct CommandPlane {
    const ZrViewport* viewport = nullptr; // where the last place was given; null: there is none yet
    const ZrDbSpaceState* space = nullptr;
    ZrDbUcsPlane last;                // in which that counts
    std::optional<ZrDbUcsPlane> own;  // of the command, once the user works in another one
    std::optional<ZrDbUcsPlane> tile; // while the command's is in use
    bool isAsking = false;
};

CommandPlane* state()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<CommandPlane>() : nullptr;
}

bool isAlike(const ZrDbUcsPlane& a, const ZrDbUcsPlane& b)
{
    return a.xAxis() == b.xAxis() && a.yAxis() == b.yAxis() && a.origin() == b.origin();
}

void holdPlaces(CommandPlane& now)
{
    now.viewport = GetCurVP();
    now.space = csps;
    now.last = *csps;
}

// True: the user has gone to a tile with another system since he gave the first place.
bool hasLeft(CommandPlane& now)
{
    if (now.space != csps) // of the sheet, or of the model
        return false;
    if (!now.own && now.viewport && now.viewport != GetCurVP() && !isAlike(now.last, *csps))
        now.own = now.last;
    return now.own.has_value();
}

// Where points lie that are given without a height: as high as the last one, if the command wants that.
double elevationInTile(bool asLastPoint)
{
    ZrGePoint3d point(0, 0, getSysVarReal(L"ELEVATION"));
    cvutl(point.data(), point.data());
    return asLastPoint ? csps->lastPoint[2] : point.z;
}
} // namespace

AskedInTile::AskedInTile() : m_state(state() && !state()->isAsking ? state() : nullptr)
{
    if (!m_state)
        return;
    CommandPlane& now = *state();
    now.isAsking = true;
    if (!hasLeft(now) || !now.tile)
        return;
    const bool hasOwnElevation = currentElevation() != getSysVarReal(L"ELEVATION");
    turnUcs(*std::exchange(now.tile, std::nullopt), true);
    elevfake(elevationInTile(hasOwnElevation));
    m_hasElevation = true;
}

AskedInTile::~AskedInTile()
{
    if (isCurrent() && state()->isAsking)
        leave();
}

bool AskedInTile::isCurrent() const
{
    return m_state && m_state == state();
}

void AskedInTile::leave()
{
    CommandPlane& now = *state();
    now.isAsking = false;
    if (std::exchange(m_hasElevation, false))
        elevunfake();
    if (!hasLeft(now))
        return;
    now.tile = *csps;
    turnUcs(*now.own, true);
}

void AskedInTile::end(double* point, bool isGiven)
{
    if (!isCurrent())
        return;
    ZrGePoint3d world;
    cvltw(point, world.data());
    leave();
    CommandPlane& now = *state();
    if (hasLeft(now)) {
        cvwtl(world.data(), point);
    } else if (isGiven) {
        holdPlaces(now);
    }
}

void countFromHere()
{
    if (CommandPlane* const now = state(); now && !now->viewport)
        holdPlaces(*now);
}

void returnToTilePlane()
{
    CommandPlane* const now = state();
    const auto tile = now ? std::exchange(now->tile, std::nullopt) : std::nullopt;
    if (tile && now->space == csps)
        turnUcs(*tile, true);
}

void endCommandPlane()
{
    returnToTilePlane();
    if (CommandPlane* const now = state()) {
        now->viewport = nullptr;
        now->own.reset();
    }
}
