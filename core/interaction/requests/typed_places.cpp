/*
 * Converts between typed and local coordinates. Usually the system in use decides; while a
 * TypedInOwnSystem lives, the matrix and elevation it saved in the document's globals do. A
 * TurnsRound leaves a second mark there, telling whether angles turn round another axis than the
 * user's Z.
 */
#include "requests/typed_places.h"

#include <optional>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "geometry/matrices.h"
#include "variables/system_variables.h"

namespace
{
// In a document.
struct OwnSystem {
    std::optional<ZrGeMatrix3d> toWorld; // none: it is the one in use
    double elevation = 0;
};

struct TurnOutOfPlane {
    bool isAsked = false;
};

const OwnSystem& own()
{
    static const OwnSystem inUse;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<OwnSystem>() : inUse;
}
} // namespace

ZrGePoint3d localFromTyped(const ZrGePoint3d& typed)
{
    if (own().toWorld)
        return LocalPoint::fromWorld(*own().toWorld * typed).numbers();
    ZrGePoint3d local;
    cvutl(typed.data(), local.data());
    return local;
}

ZrGeVector3d localFromTyped(const ZrGeVector3d& typed)
{
    // The difference of two converted points drops the origin: if typed 0 lies at local 10 and
    // typed 1 at 11, the vector is 1.
    return localFromTyped(ZrGePoint3d() + typed) - localFromTyped(ZrGePoint3d());
}

ZrGePoint3d typedFromLocal(const ZrGePoint3d& local)
{
    // The way back: local to world, then through the inverse of the saved matrix.
    if (own().toWorld)
        return own().toWorld->inverse() * inWorld(LocalPoint::ofNumbers(local));
    ZrGePoint3d typed;
    cvltu(local.data(), typed.data());
    return typed;
}

double typedElevation()
{
    return own().toWorld ? own().elevation : currentElevation();
}

bool isPlaneLent()
{
    return own().toWorld.has_value();
}

bool turnsOutOfPlane()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->part<TurnOutOfPlane>().isAsked;
}

TurnsRound::TurnsRound(const ZrGeVector3d& axis)
{
    // The saved system goes first, since csps may hold the lent plane by now.
    const ZrGeMatrix3d toWorld = own().toWorld.value_or(csps->toWorld());
    GetDocGlobals()->part<TurnOutOfPlane>().isAsked = !axis.isParallelTo(toWorld * ZrGeVector3d::kZAxis);
}

TurnsRound::~TurnsRound()
{
    if (ZrDocGlobals* const globals = GetDocGlobals()) // the drawing may have been closed
        globals->part<TurnOutOfPlane>() = {};
}

TypedInOwnSystem::TypedInOwnSystem()
{
    // Copies what is in use at this moment, so it has to run before the other plane is set.
    GetDocGlobals()->part<OwnSystem>() = {csps->toWorld(), currentElevation()};
}

TypedInOwnSystem::~TypedInOwnSystem()
{
    // The empty record has no matrix, which sends the conversions back to the system in use.
    if (ZrDocGlobals* const globals = GetDocGlobals()) // the drawing may have been closed
        globals->part<OwnSystem>() = {};
}
