#include "properties/change_properties.h"

#include <functional>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbText.h"
#include "input/CZrGetUserInput.h"
#include "input/warnings.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "selection/message_names.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrRejEntHandler.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"

namespace
{
using Change = std::function<void(ZrDbEntity&)>;

// What all selected objects have. Null: they differ.
std::optional<ZrCmColor> sharedColour()
{
    std::optional<ZrCmColor> shared;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr()) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (entity && shared && *shared != entity->color())
            return {};
        if (entity)
            shared = entity->color();
    }
    return shared;
}

// Each asks for a value. An empty change: nothing was given.
Change colour()
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    const std::optional<ZrCmColor> shared = sharedColour();
    input.GetColorPromptHelper(rcCoreMsg(Message::AskLayerColour), shared ? &*shared : nullptr, !shared);
    ZrCmColor wanted;
    if (input.GetColor(ColourChoice::ByBlock | ColourChoice::ByLayer, wanted) != UDStatus::Value)
        return {};
    return [=](ZrDbEntity& entity) { entity.setColor(wanted); };
}

Change layer()
{
    ZrString name;
    ZrDbObjectId id;
    if (!askText(Message::AskNewLayer, name, getSysVarString(L"CLAYER")))
        return {};
    if (SymUtil::getSymbolId(SymUtil::kLayer, name, id, curDwg) == Zorv::eOk)
        return [=](ZrDbEntity& entity) { entity.setLayer(id); };
    aprint(rcCoreMsg(Message::NoSuchLayer));
    return {};
}

Change linetype()
{
    const auto wanted = askLinetype(Message::AskNewLinetype, L"ByLayer");
    return wanted ? Change([=](ZrDbEntity& entity) { entity.setLinetype(*wanted); }) : Change();
}

Change linetypeScale()
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero | InputControl::NotNegative,
                          nullptr);
    input.prompt(rcCoreMsg(Message::AskNewScale));
    double scale = 1;
    return input.GetReal(&scale) == UDStatus::Value
               ? Change([=](ZrDbEntity& entity) { entity.setLinetypeScale(scale); })
               : Change();
}

Change weight()
{
    const auto wanted = askLineWeight(Message::AskNewWeight, rcCoreMsg(Message::WeightKeywords));
    return wanted ? Change([=](ZrDbEntity& entity) { entity.setLineWeight(*wanted); }) : Change();
}

Change transparency()
{
    const auto wanted = askTransparency(Message::AskTransparency);
    return wanted ? Change([=](ZrDbEntity& entity) { entity.setTransparency(*wanted); }) : Change();
}

template <class... Kinds> bool setThickness(ZrDbEntity& entity, double thickness)
{
    const auto set = [&](auto* object) { return object && object->setThickness(thickness) == Zorv::eOk; };
    return (set(Kinds::cast(&entity)) || ...);
}

Change thickness()
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskNewThickness));
    double wanted = 0;
    if (input.GetDistance(&wanted) != UDStatus::Value)
        return {};
    return [wanted, isTold = false](ZrDbEntity& entity) mutable {
        if (setThickness<ZrDbLine, ZrDbCircle, ZrDbArc, ZrDbPolyline, ZrDbText>(entity, wanted) || isTold)
            return;
        aprint(rcCoreMsg(Message::NoThickness));
        isTold = true;
    };
}

// In the order of their keywords.
constexpr Change (*properties[])() = {colour, layer,     linetype,    linetypeScale,
                                      weight, thickness, transparency};
} // namespace

// Who picked the objects before the command may not look at the command line: listeners hear of those that
// stay as they are.
static void warnOfLocked(const RejectErrorHandling::ErrorResources& results)
{
    const auto locked = results.rejectCounts.find(RejectBit::LockedLayer);
    if (!results.wasPickedFirst || locked == results.rejectCounts.end())
        return;
    ZrString text;
    for (const ZrString& line : locked->second)
        text += line;
    zrutWarning(rcCoreMsgId(Message::RejectedLocked), false, L"%s", text + results.message);
}

bool selectToChange()
{
    const RejectErrorHandling::ZrRejectEntityReactor reactor(warnOfLocked);
    return ZrEidSelHandler().MakeEntitySelection() > 0;
}

void cprop()
{
    if (selectToChange())
        changeSelectedProperties();
}

void changeSelectedProperties()
{
    std::vector<Change> changes;
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::PropertyKeywords));
        input.prompt(rcCoreMsg(Message::AskProperty));
        const int property = input.GetKeyword();
        if (property == UDStatus::Cancelled)
            return;
        if (property < 1)
            break;
        if (Change change = properties[property - 1]())
            changes.push_back(std::move(change));
    }
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity, ZrDb::kForWrite); entity)
            for (const Change& change : changes)
                change(*entity);
}
