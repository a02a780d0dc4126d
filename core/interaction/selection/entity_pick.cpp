// Commands that change one object where it was clicked.
#include "commandloop/CCmdThroat.h"
#include "database/classic_names.h"
#include "database/coordinates.h"
#include "geometry/matrices.h"
#include "input/InputRequestRecord.h"
#include "input/prompts.h"
#include "input/ZrEdImpInputPointManager.h"
#include "scripting/selection_sets.h"
#include "selection/private/selection_run.h"

namespace
{

class PickNotices
{
public:
    PickNotices(bool isNested, const ZrString& prompt, const upacket& packet) : m_isNested(isNested)
    {
        const int bits = getRSGBitsFromUDBits(static_cast<int>(packet.controlBits));
        ZrEdImpInputPointManager* const manager = currentInputPointManager();
        if (manager && isNested)
            manager->sendNotification(&ZrEdInputContextReactor::beginNentsel, prompt.c_str(), true, bits,
                                      packet.keywordList.c_str());
        else if (manager)
            manager->sendNotification(&ZrEdInputContextReactor::beginEntsel, prompt.c_str(), bits,
                                      packet.keywordList.c_str());
    }

    void end(int status, const upacket& packet, const EntityPick& pick) const
    {
        ZrEdImpInputPointManager* const manager = currentInputPointManager();
        if (!manager)
            return;
        Zorv::PromptStatus answer = getPromptStatusFromUDStatus(status, packet.keywordList);
        if (status == UDStatus::Value && pick.entry.entity.isNull())
            answer = Zorv::eError;
        const wchar_t* const keyword = answer == Zorv::eKeyword ? manager->keywordBuffer() : nullptr;
        ZrGePoint3d point;
        cvltu(pick.point.data(), point.data());
        if (m_isNested)
            manager->sendNotification(&ZrEdInputContextReactor::endNentsel, answer, pick.entry.leaf, point,
                                      ZrGeMatrix3d::kIdentity, nullptr, keyword);
        else
            manager->sendNotification(&ZrEdInputContextReactor::endEntsel, answer, pick.entry.entity, point,
                                      keyword);
    }

private:
    const bool m_isNested;
};

// Which may take it out again.
void tellFilters(bool isNested, SSet& found, const ZrGePoint3d& local)
{
    ZrGePoint3d point;
    cvltu(local.data(), point.data());
    const SelectionFilters filters(SelectionFlag::Single);
    const Zorv::PromptStatus status = found.is_empty() ? Zorv::eError : Zorv::eNormal;
    if (isNested)
        filters.afterNestedPick(status, found, point);
    else
        filters.afterPick(status, found, point);
}

} // namespace

SSet handedOver(ZrGePoint3d* point)
{
    const InputRequestRecord& record = GetActiveCmdThroat()->requestRecord();
    if (record.hasSelectionSet) {
        const SSet* const members = psfind(&record.selectionSet);
        return members ? *members : SSet();
    }
    SelectorPtr how = Selector::program();
    if (record.entityPoint) {
        ZrGePoint3d world;
        cvltw(record.entityPoint->data(), world.data());
        const auto pick = std::make_shared<Selector>(Selector::PickPoint);
        pick->set_pick(world);
        how = pick;
        if (point)
            *point = *record.entityPoint;
    }
    ZrDbObjectId entity;
    zrdbGetObjectId(entity, record.entity);
    SSet set;
    set.apnd(entity, how, false);
    return set;
}

int ZrEntitySelector::pickEntity(EntityPick& pick, const ZrString& text, const ZrString& keywords, int flags,
                                 int rejectMask)
{
    pick = {};
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    CZrGetUserInput input;
    preparePick(input.packet(), flags & SelectionFlag::TakesText ? InputControl::ArbitraryText : 0, keywords);
    const bool isNested = flags & SelectionFlag::Nested;
    const PickNotices notices(isNested, text, input.packet());
    prompt(text);
    int status = input.GetPoint(pick.point.data());
    if (watcher.isDestroyed())
        return UDStatus::Cancelled;
    const bool isGiven = status == UDStatus::Entity;
    if (isGiven)
        status = UDStatus::Value;
    if (status == UDStatus::Value) {
        const int flags = isNested ? QueryFlag::RecordsNesting : QueryFlag::WithoutGroups;
        const int mask = rejectMask | RejectBit::Report;
        ZrQueryEntity query;
        SSet& found =
            isGiven ? query.DoSelection(handedOver(&pick.point), flags, mask)
                    : query.DoPick(pick.point, flags, mask, input.packet().resultBits & InputResult::Touch);
        tellFilters(isNested, found, pick.point);
        if (!found.is_empty())
            pick.entry = *found.begin();
    }
    notices.end(status, input.packet(), pick);
    return status;
}
