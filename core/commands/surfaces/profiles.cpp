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
        if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) <
            1)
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

void makeSolids(const std::vector<Profile>& profiles,
                const std::function<Zorv::ErrorStatus(ZrDb3dSolid& solid, const ZrDbRegion& area)>& make)
{
    const bool replaces = getSysVarInt(L"DELOBJ", 1) != 0;
    int failed = 0;
    for (const Profile& profile : profiles) {
        auto solid = std::make_unique<ZrDb3dSolid>();
        if (make(*solid, *profile.area) != Zorv::eOk || !addToDrawing(std::move(solid))) {
            ++failed;
        } else if (const ZrDbObjectPointer<ZrDbEntity> source(profile.source, ZrDb::kForWrite);
                   source && replaces) {
            source->erase();
        }
        if (usrbrk())
            return;
    }
    if (failed > 0 && muttering())
        aprintf(rcCoreMsg(Message::ProfilesFailed), failed);
}
