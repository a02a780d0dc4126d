// Commands that change one object where it was clicked.
#include "base/old_globals.h"
#include "database/classic_names.h"
#include "database/coordinates.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "documents/ZrApDocManager.h"
#include "input/CZrCoreInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/pick_first.h"
#include "selection/private/pick_merge.h"
#include "selection/private/selection_run.h"
#include "selection/ZrEdSelectionSet.h"
#include "throat/CCmdThroat.h"
#include "throat/named_sets.h"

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
        ZrGePoint3d point = placeForPrograms(pick);
        if (m_isNested) {
            const ZrEdSelectedObject found(pick.entry);
            const ZrEdSelectionDetails& place = found.optionalDetails();
            manager->sendNotification(&ZrEdInputContextReactor::endNentsel, answer, pick.entry.leaf, point,
                                      place.transform(), namesOf(place.containers()).get(), keyword);
        } else
            manager->sendNotification(&ZrEdInputContextReactor::endEntsel, answer, pick.entry.entity, point,
                                      keyword);
    }

private:
    const bool m_isNested;
};

// Which may take it out again.
void tellFilters(bool isNested, SSet& found, const ZrGePoint3d& point)
{
    const SelectionFilters filters(SelectionFlag::Single);
    const Zorv::PromptStatus status = found.is_empty() ? Zorv::eError : Zorv::eNormal;
    if (isNested)
        filters.afterNestedPick(status, found, point);
    else
        filters.afterPick(status, found, point);
}

} // namespace

ZrGePoint3d placeForPrograms(const EntityPick& pick)
{
    ZrGePoint3d point;
    cvltu(pick.place.value_or(LocalPoint()).numbers().data(), point.data());
    return point;
}

SSet handedOver(EntityPick* answer)
{
    const InputRequestRecord& record = GetActiveCmdThroat()->requestRecord();
    if (record.hasSelectionSet) {
        const SSet* const members = findSelectionSet(&record.selectionSet);
        return members ? *members : SSet();
    }
    SelectorPtr how = Selector::program();
    if (record.entityPoint) {
        ZrGePoint3d world;
        cvltw(record.entityPoint->data(), world.data());
        const auto pick = std::make_shared<Selector>(Selector::PickPoint);
        pick->set_pick(world);
        how = pick;
        if (answer)
            answer->place = LocalPoint::ofNumbers(*record.entityPoint);
    }
    ZrDbObjectId entity;
    zrdbGetObjectId(entity, record.entity);
    SSet set;
    set.apnd(entity, how, false);
    return set;
}

std::vector<PickedPlace> placesOf(const SSet& set)
{
    std::vector<std::pair<double, PickedPlace>> met;
    for (const ent_id& entry : set) {
        const Selector* pick = entry.selector.get();
        if (pick && pick->type() == Selector::Nested)
            pick = pick->leaf.pick.get();
        if (pick && pick->type() == Selector::PickPoint && !pick->points.empty())
            met.emplace_back(0, PickedPlace{entry.entity, pick->points[0].flat});
        else if (pick && pick->type() == Selector::Fence)
            for (const Selector::Crossed& crossing : pick->crossed)
                met.emplace_back(crossing.along, PickedPlace{entry.entity, crossing.point.flat, false});
    }
    std::ranges::stable_sort(met, {}, &std::pair<double, PickedPlace>::first);
    std::vector<PickedPlace> places;
    for (const auto& [along, place] : met)
        places.push_back(place);
    return places;
}

namespace
{

// The ways to select one object by a word, behind the command's own words, which come first.
class WaysToPick
{
public:
    explicit WaysToPick(const ZrString& ofCommand)
        : m_ways(kWithoutMany, L"", L""),
          m_own(static_cast<int>(splitKeywords(ofCommand.c_str()).local.size()))
    {
        const KeywordHalves own = splitKeywords(ofCommand.c_str()),
                            ways = splitKeywords(m_ways.keywords().c_str());
        const auto line = [](const std::vector<ZrString>& first, const std::vector<ZrString>& second) {
            ZrString text;
            for (const auto* words : {&first, &second})
                for (const ZrString& word : *words)
                    text += word + L" ";
            return text;
        };
        m_keywords = line(own.local, ways.local) + L"_ " + line(own.global, ways.global);
    }

    const ZrString& keywords() const { return m_keywords; }
    std::optional<SelectionWay> chosen(int status) const
    {
        return status > m_own ? std::optional(m_ways.at(status - m_own)) : std::nullopt;
    }

private:
    static constexpr const wchar_t* kWithoutMany = L"agsdmv"; // groups and all

    const SelectionWays m_ways;
    const int m_own;
    ZrString m_keywords;
};

// The first one that it finds. UDStatus
int pickBy(SelectionWay way, int rejectMask, EntityPick& pick)
{
    SSet set;
    ZrEntitySelectorPrompts prompts;
    prompts.modeString = L"g";
    SelectionRun run(set, SelectionFlag::Single | SelectionFlag::IgnoresPickedFirst, rejectMask, prompts);
    if (run.runOnce(way) == Zorv::eCancel)
        return UDStatus::Cancelled;
    pick.isRefused = set.is_empty() && run.hasRefused();
    if (set.is_empty())
        return UDStatus::Value;
    pick.entry = *set.begin();
    const std::vector<PickedPlace> places = placesOf(set);
    if (!places.empty()) {
        pick.entry = set.at(set.find(places.front().entity));
        pick.place = LocalPoint::fromWorld(places.front().point);
    }
    for (const ent_id& each : set)
        if (each.entity != pick.entry.entity)
            pick.others.push_back(each);
    return UDStatus::Value;
}

// The one that was picked before the command, which lets all others go. A viewport goes with its outline.
std::optional<ent_id> takeOnlyPickedFirst()
{
    if (!hasPickedFirst())
        return {};
    std::vector<ent_id> alone;
    ZrQueryEntity query;
    for (const ent_id& each : query.DoImplied(QueryFlag::TopLevel, 0))
        alone.push_back(each);
    std::erase_if(alone, [all = alone](const ent_id& each) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(each.entity);
        return viewport && std::ranges::count(all, viewport->nonRectClipEntityId(), &ent_id::entity) > 0;
    });
    pickedFirst().clear();
    return alone.size() == 1 ? std::optional(alone.front()) : std::nullopt;
}

int pickOnce(EntityPick& pick, const ZrString& text, const ZrString& keywords, int flags, int rejectMask)
{
    pick = {};
    if (const auto only = flags & SelectionFlag::TakesPickedFirst ? takeOnlyPickedFirst() : std::nullopt) {
        pick.entry = *only;
        return UDStatus::Value;
    }
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    CZrGetUserInput input;
    const bool isNested = flags & SelectionFlag::Nested, takesText = flags & SelectionFlag::TakesText;
    std::optional<WaysToPick> ways;
    if ((!isNested && !takesText) || flags & SelectionFlag::TakesWays)
        ways.emplace(keywords);
    preparePick(input.packet(), takesText ? InputControl::ArbitraryText : 0,
                ways ? ways->keywords() : keywords);
    const PickNotices notices(isNested, text, input.packet());
    if (!dragret) // else this goes on with a question that stands there already
        prompt(text);
    LocalPoint clicked;
    int status = input.GetPoint(clicked.numbers().data());
    if (watcher.isDestroyed())
        return UDStatus::Cancelled;
    if (const std::optional<SelectionWay> way = ways ? ways->chosen(status) : std::nullopt; way) {
        status = pickBy(*way, rejectMask, pick);
        if (watcher.isDestroyed())
            return UDStatus::Cancelled;
        notices.end(status, input.packet(), pick);
        return status;
    }
    const bool isSet = status == UDStatus::SelectionSet, isGiven = isSet || status == UDStatus::Entity;
    if (isGiven)
        status = UDStatus::Value;
    if (status == UDStatus::Value) {
        const int through = flags & SelectionFlag::ThroughViewports ? QueryFlag::ThroughViewports : 0;
        const bool takesPart =
            flags & SelectionFlag::OffersParts && input.packet().resultBits & PickKey::Part;
        const int search = (isNested ? QueryFlag::RecordsNesting : QueryFlag::WithoutGroups) | through |
                           (takesPart ? QueryFlag::Parts | QueryFlag::InSpace : 0);
        const int mask = rejectMask | RejectBit::Report;
        ZrQueryEntity query;
        const SSet given = isGiven ? handedOver(&pick) : SSet();
        const bool isOne = !isSet || given.count() == 1; // of several nobody knows which one is meant
        SSet& found =
            isGiven ? query.DoSelection(isOne ? given : SSet(), search, mask)
                    : query.DoPick(clicked, search, mask, input.packet().resultBits & InputResult::Touch);
        if (!isGiven)
            pick.place = clicked;
        tellFilters(isNested, found, placeForPrograms(pick));
        if (!found.is_empty()) {
            pick.entry = *found.begin();
            pick.viewport = query.viewportOfFirst();
        }
        pick.isRefused = found.is_empty() && query.GetRejectHandler().explainedRefusals() > 0;
    }
    notices.end(status, input.packet(), pick);
    return status;
}

} // namespace

int ZrEntitySelector::pickEntity(EntityPick& pick, const ZrString& text, const ZrString& keywords, int flags,
                                 int rejectMask)
{
    int status;
    do // the user knows why already
        status = pickOnce(pick, text, keywords, flags, rejectMask);
    while (status == UDStatus::Value && pick.isRefused && refuseAndAskAgain(ZrString()));
    return status;
}
