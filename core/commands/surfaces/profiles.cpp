#include "surfaces/private/profiles.h"

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/machine.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "selection/ZrEidSelHandler.h"
#include "solids/areas.h"
#include "surfaces/message_names.h"
#include "variables/system_variables.h"

std::vector<Profile> askProfiles(unsigned question)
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
            auto area = entity ? areaOf(*entity) : nullptr;
            area ? profiles.push_back({each.entity, std::move(area)}) : void(++refused);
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

void makeSolids(const std::vector<Profile>& profiles,
                const std::function<Zorv::ErrorStatus(ZrDb3dSolid& solid, const ZrDbRegion& area)>& make)
{
    int failed = 0;
    for (const Profile& profile : profiles) {
        auto solid = std::make_unique<ZrDb3dSolid>();
        const bool isMade = make(*solid, *profile.area) == Zorv::eOk && addToDrawing(std::move(solid));
        isMade ? eraseSource(profile) : void(++failed);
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
