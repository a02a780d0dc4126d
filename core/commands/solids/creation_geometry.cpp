#include "solids/creation_geometry.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>

#include "application/messages.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "input/short_questions.h"
#include "modeler/mesh.h"
#include "modeler/spline_surface.h"
#include "notices/succession.h"
#include "questions/questions.h"
#include "solids/message_names.h"
#include "variables/system_variables.h"
#include "viewports/viewport_outlines.h"

namespace
{
// On a locked layer it stays, as does a path that cuts a viewport out.
bool erase(ZrDbObjectId id)
{
    if (isNeededAsOutline(id, {}))
        return false;
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite);
    return entity && entity->erase() == Zorv::eOk;
}

// A surface can't follow what goes.
void eraseSource(const CreationGeometry::Used& each)
{
    if (isNeededAsOutline(each.source, {each.made}))
        return;
    const ZrDbObjectPointer<ZrDbEntity> source(each.source, ZrDb::kForWrite);
    if (!source)
        return;
    if (const ZrDbObjectPointer<ZrDbSurface> surface(each.made, ZrDb::kForWrite); surface)
        surface->follow({});
    source->erase();
}

// Sections that have become one body hand on what they have in common. Several surfaces of one curve are its
// heirs together: each would take the place of the one before in its groups.
void handOn(const std::vector<CreationGeometry::Used>& profiles)
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> sources, heirs;
    for (const auto& [source, made] : profiles)
        if (!source.isNull() && !made.isNull() && source.isErased())
            sources[made].append(source);
    for (const auto& [made, from] : sources)
        if (from.length() == 1)
            heirs[from[0]].append(made);
        else
            succeed(from, made);
    for (const auto& [source, made] : heirs)
        succeed(source, made);
}

// Surfaces may follow what they were made of. Those that solids and meshes were turned into don't, nor do
// those with control points that surfaces were turned into.
bool isStillNeeded(const CreationGeometry::Used& each)
{
    const auto is = [](ZrDbObjectId id, const ZrRxClass* kind) {
        return id.objectClass() && id.objectClass()->isDerivedFrom(kind);
    };
    const bool isOfFaces = std::ranges::any_of(std::array{ZrDb3dSolid::desc(), ZrDbSubDMesh::desc(),
                                                          ZrDbPolygonMesh::desc(), ZrDbPolyFaceMesh::desc()},
                                               [&](const ZrRxClass* kind) { return is(each.source, kind); });
    const bool isRebuilt = is(each.source, ZrDbSurface::desc()) && is(each.made, ZrDbNurbSurface::desc());
    return is(each.made, ZrDbSurface::desc()) && !isOfFaces && !isRebuilt;
}
} // namespace

int zredDelObjPrompt(bool& del)
{
    static bool deletesByDefault = true;
    constexpr int cancelled = 180;
    const Answer answer =
        askWord(Message::AskDeleteSources, {.byDefault = deletesByDefault ? L"Yes" : L"No"});
    if (answer.isCancelled())
        return cancelled;
    del = deletesByDefault = answer.is(L"Yes");
    return 0;
}

void deleteCreationGeometry(CreationGeometry geometry)
{
    enum { Profiles = 1, PathsToo = 2, OfSolidsOnly = 3 };
    const int setting = getSysVarInt(L"DELOBJ"), scope = std::abs(setting);
    if (scope == OfSolidsOnly)
        std::erase_if(geometry.profiles, isStillNeeded);
    if (scope < Profiles || geometry.profiles.empty())
        return;
    bool isErased = true;
    if (setting < 0 && zredDelObjPrompt(isErased) != 0) {
        for (const CreationGeometry::Used& each : geometry.profiles)
            erase(each.made);
        return;
    }
    if (!isErased)
        return;
    std::ranges::for_each(geometry.profiles, eraseSource);
    handOn(geometry.profiles);
    if (scope < PathsToo)
        return;
    // They are often lines of the drawing, and nobody sees them go: the new body covers them.
    if (std::ranges::count_if(geometry.paths, erase) > 0)
        sayLoss(Message::PathsAreErased);
}
