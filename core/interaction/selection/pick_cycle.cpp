// Objects that lie on each other, offered one after the other.
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "documents/ZrApDocManager.h"
#include "input/temporary_variable.h"
#include "selection/message_names.h"
#include "selection/private/Offered.h"
#include "selection/private/query_search.h"
#include "selection/private/selection_run.h"

// The objects stay highlighted as long as this lives. The document is watched so that the
// destructor leaves them alone once it is gone.
Offered::Offered(const SSet& objects, const SSet* selected) : m_objects(objects), m_selected(selected)
{
    m_document.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    for (const ent_id& entry : m_objects)
        highlightEntry(entry, true);
}

Offered::~Offered()
{
    if (m_document.isDestroyed())
        return;
    for (const ent_id& entry : m_objects) {
        highlightEntry(entry, false);
        // Ending the offer's highlight would also darken what had been selected before, so that is
        // lit again.
        if (const int place = m_selected ? m_selected->find(entry) : -1; place >= 0)
            m_selected->highlight(place, true);
    }
}

namespace
{

std::vector<SSet> partsOf(const ent_id& entry)
{
    // Reads entry.parts without a test, so callers ask hasParts first.
    std::vector<SSet> each;
    for (const subent_id& part : *entry.parts) {
        ent_id alone = entry;
        alone.marker = part.marker;
        alone.parts = std::make_shared<const std::vector<subent_id>>(std::vector{part});
        each.emplace_back().grow(alone);
    }
    return each;
}

} // namespace

std::vector<SSet> ZrQueryEntity::Search::offers(const SSet& under)
{
    // Each offer is one choice: a single part, an entity without groups, or a whole group. If A
    // and B belong to one group and C to none, two offers result.
    std::vector<SSet> all;
    ZrDbObjectIdArray known;
    for (const ent_id& entry : under) {
        if (entry.hasParts()) {
            std::ranges::move(partsOf(entry), std::back_inserter(all));
            continue;
        }
        ZrDbObjectIdArray groupsOfEntity;
        if (wantsGroups())
            entityToGroups(ZrDbObjectPointer<ZrDbEntity>(entry.entity), groupsOfEntity, true);
        if (groupsOfEntity.isEmpty())
            all.emplace_back().grow(entry);
        for (const ZrDbObjectId id : groupsOfEntity) {
            // A group that another member has brought already becomes a null id here and is
            // skipped.
            const ZrDbObjectPointer<ZrDbGroup> group(known.contains(id) ? ZrDbObjectId() : id);
            if (!group)
                continue;
            known.append(id);
            ZrDbObjectIdArray members;
            group->allEntityIds(members);
            const auto record = std::make_shared<Selector>(Selector::Group);
            SSet& offer = all.emplace_back();
            // The object under the box keeps its own entry with the way it was picked; the other
            // members are recorded as coming with the group.
            for (const ZrDbObjectId member : members)
                if (comesWithGroup(member))
                    offer.grow(member == entry.entity ? entry : ent_id(member, record));
        }
    }
    return all;
}

const SSet* ZrQueryEntity::Search::choose(const std::vector<SSet>& offers) const
{
    const TemporaryVariable menu(L"SHORTCUTMENU", 0); // the right button is Enter
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    CZrGetUserInput input;
    // A point goes on to the next offer, Enter takes the one shown, and anything else takes none.
    // Three offers come as 0, 1, 2, 0. There must be at least one, and the result points into the
    // caller's vector.
    for (std::size_t next = 0;; next = (next + 1) % offers.size()) {
        const Offered offered(offers[next], selected);
        input.packet() = {};
        preparePick(input.packet(), 0, {});
        ZrGePoint3d anywhere;
        const int status = input.GetPoint(anywhere.data());
        if (watcher.isDestroyed() || status == UDStatus::Null)
            return watcher.isDestroyed() ? nullptr : &offers[next];
        if (status != UDStatus::Value)
            return nullptr;
    }
}

std::vector<SSet> ZrQueryEntity::DoOffers(const ZrGePoint3d& point, int flags, int rejectMask)
{
    const SSet under = DoPick(LocalPoint::ofNumbers(point),
                              flags | QueryFlag::AllUnderTheBox | QueryFlag::WithoutGroups, rejectMask);
    // The pick ran with WithoutGroups, under which wantsGroups says no. The caller's flags have to
    // be back before offers asks it.
    m->flags = flags;
    return m->offers(under);
}

SSet& ZrQueryEntity::DoWhichPick(const ZrGePoint3d& point, int flags, int rejectMask)
{
    aprintf(L"%s", rcCoreMsg(Message::CyclingOn));
    const std::vector<SSet> offers = DoOffers(point, flags, rejectMask);
    const SSet* const chosen = offers.size() > 1 ? m->choose(offers)
                               : offers.empty()  ? nullptr
                                                 : &offers.front();
    // A copy, since the offers end with this call.
    m->found = chosen ? *chosen : SSet();
    // Parts and lone entities are offered singly, so several objects in one choice come from a
    // group.
    m->groups = chosen && chosen->count() > 1;
    aprintf(L"%s", rcCoreMsg(Message::CyclingOff));
    return m->found;
}
