#include "surfaces/private/profiles.h"

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/machine.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "drawing/new_curves.h"
#include "modeler/surface.h"
#include "selection/ZrEidSelHandler.h"
#include "solids/areas.h"
#include "surfaces/message_names.h"
#include "variables/system_variables.h"

Line Profile::line() const
{
    Line line;
    for (const auto& piece : pieces)
        line.push_back(piece.get());
    return line;
}

std::vector<Profile> askProfiles(unsigned question, Takes takes)
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(question);
    std::vector<Profile> profiles;
    while (profiles.empty()) {
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) < 1)
            return {};
        int refused = 0;
        for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr()) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            Profile profile{each.entity, entity ? areaOf(*entity) : nullptr};
            if (!profile.area && takes == Takes::OpenToo && ZrDbCurve::cast(entity.object()))
                entity->getEdges(profile.pieces);
            profile.area || !profile.pieces.empty() ? profiles.push_back(std::move(profile))
                                                    : void(++refused);
        }
        if (refused > 0 && muttering())
            aprintf(rcCoreMsg(Message::ProfilesRefused), refused);
        if (profiles.empty() && usrbrk())
            return {};
    }
    return profiles;
}

static void eraseSource(const Profile& profile)
{
    if (const ZrDbObjectPointer<ZrDbEntity> source(profile.source, ZrDb::kForWrite);
        source && getSysVarInt(L"DELOBJ", 1) != 0)
        source->erase();
}

static void tellFailures(int count)
{
    if (count > 0 && muttering())
        aprintf(rcCoreMsg(Message::ProfilesFailed), count);
}

static bool make(const Profile& profile, const MakeSolid& makeSolid, const MakeSurface& makeSurface)
{
    if (profile.area) {
        auto solid = std::make_unique<ZrDb3dSolid>();
        return makeSolid(*solid, *profile.area) == Zorv::eOk && addToDrawing(std::move(solid));
    }
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const zr::ShapeResult result = kernel ? makeSurface(*kernel, profile.line()) : zr::ShapeResult();
    auto surface = std::make_unique<ZrDbSurface>();
    return result.shape && surface->setShape(result.shape) == Zorv::eOk && addToDrawing(std::move(surface));
}

void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid, const MakeSurface& surface)
{
    int failed = 0;
    for (const Profile& profile : profiles) {
        make(profile, solid, surface) ? eraseSource(profile) : void(++failed);
        if (usrbrk())
            return;
    }
    tellFailures(failed);
}

void makeSolid(const std::vector<Profile>& profiles,
               const std::function<Zorv::ErrorStatus(ZrDb3dSolid&)>& make)
{
    auto solid = std::make_unique<ZrDb3dSolid>();
    if (make(*solid) != Zorv::eOk || !addToDrawing(std::move(solid)))
        return tellFailures(static_cast<int>(profiles.size()));
    for (const Profile& profile : profiles)
        eraseSource(profile);
}
