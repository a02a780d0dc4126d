/*
 * Keeps groups of entities in order and carries them along when entities are copied or replaced.
 * Membership is noted on both sides: the group lists the entity, and the entity has the group
 * among its reactors. join(), remove() and erase() keep the two in step, while entityToGroups()
 * finds the way back from an entity. A group's name is its key in the dictionary that owns it.
 * group_copy() builds new groups from a finished mapping and enters them there before it fills
 * them.
 */
#include "database/ZrDbGroup.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/StubSet.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbGroup, L"ZrDbObject", zrrxInstantiateClass<ZrDbGroup>)

namespace
{

class Data : public ZrDbImpObject
{
public:
    // One list of fields serves for reading and writing, so its order is the format.
    void fields(zr::Fields& f) override
    {
        f(0, description);
        f(0, selectable);
        f.list(members, [&](ZrDbStub*& each) { f(zr::watched(), each); });
        // A member that can't be found again reads as null. It must go, as the methods below ask
        // each member for isErased() without a check.
        if (f.reads())
            std::erase(members, nullptr);
    }

    // In the order that setOrder() gives. Erased entities stay in it and are skipped, so they are
    // members again at their old place once they come back.
    std::vector<ZrDbStub*> members;
    ZrString description;
    bool selectable = true;
};

Data& data(const ZrDbGroup* group)
{
    return static_cast<Data&>(*group->imp());
}

// An entity knows its groups as those who watch it.
template <class Change> Zorv::ErrorStatus changeMember(ZrDbObjectId member, const Change& change)
{
    // Opened by force, so that an entity on a locked layer can join or leave too. It is closed
    // right after change, which mustn't keep the reference.
    ZrDbEntity* entity = nullptr;
    const Zorv::ErrorStatus status = zrdbForceOpenObjectOnLockedLayer(entity, member, true);
    if (status == Zorv::eOk) {
        change(*entity);
        entity->close();
    }
    return status;
}

// Takes in what isn't a member yet.
Zorv::ErrorStatus join(ZrDbGroup& group, ZrDbObjectId entity)
{
    // The entity remembers the group by its id, so the group must be in a drawing first.
    if (!group.database())
        return Zorv::eNotInDb;
    // A null id ends up here too and is told apart as eNullId.
    if (entity.isErased() || entity.database() != group.database())
        return entity.isNull() ? Zorv::eNullId : Zorv::eOtherDatabase;
    if (const Zorv::ErrorStatus status = group.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // The entity's side comes first: if it can't be opened, the list isn't touched and neither
    // side knows of the other.
    const Zorv::ErrorStatus status =
        changeMember(entity, [&](ZrDbEntity& member) { member.addPersistentReactor(group.objectId()); });
    if (status == Zorv::eOk)
        data(&group).members.push_back(entity);
    return status;
}

} // namespace

ZrDbGroup::ZrDbGroup() : ZrDbObject(new Data) {}

ZrDbGroup::ZrDbGroup(const wchar_t* description, bool selectable) : ZrDbGroup()
{
    // Goes through the setter for the sake of its limit on the length.
    setDescription(description);
    data(this).selectable = selectable;
}

// The group holds no name itself. It asks its owner, so renaming is done in the dictionary, and a
// group that is in none has an empty name and doesn't count as anonymous.
ZrString ZrDbGroup::getName() const
{
    ZrString name;
    const ZrDbObjectPointer<ZrDbDictionary> groups(ownerId());
    if (groups)
        groups->nameAt(objectId(), name);
    return name;
}

bool ZrDbGroup::isAnonymous() const
{
    return getName().starts_with(L"*");
}
const ZrString& ZrDbGroup::description() const
{
    return data(this).description;
}
bool ZrDbGroup::isSelectable() const
{
    return data(this).selectable;
}

Zorv::ErrorStatus ZrDbGroup::setDescription(const wchar_t* text)
{
    const Zorv::ErrorStatus status = assertWriteEnabled();
    // Longer texts are cut without an error.
    if (status == Zorv::eOk)
        data(this).description = ZrString(text).substr(0, longestDescription);
    return status;
}

Zorv::ErrorStatus ZrDbGroup::setSelectable(bool selectable)
{
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).selectable = selectable;
    return status;
}

int ZrDbGroup::numEntities() const
{
    const auto& members = data(this).members;
    return static_cast<int>(std::count_if(members.begin(), members.end(),
                                          [](const ZrDbStub* member) { return !member->isErased(); }));
}

// Replaces what ids held and keeps the order of the members.
int ZrDbGroup::allEntityIds(ZrDbObjectIdArray& ids) const
{
    ids.clear();
    for (ZrDbStub* member : data(this).members)
        if (!member->isErased())
            ids.append(member);
    return ids.length();
}

// An erased entity is no member, though it may still be in the list.
bool ZrDbGroup::has(ZrDbObjectId entity) const
{
    const auto& members = data(this).members;
    return !entity.isErased() &&
           std::find(members.begin(), members.end(), static_cast<ZrDbStub*>(entity)) != members.end();
}

Zorv::ErrorStatus ZrDbGroup::append(ZrDbObjectId entity)
{
    return has(entity) ? Zorv::eAlreadyInDb : join(*this, entity);
}

Zorv::ErrorStatus ZrDbGroup::append(const ZrDbObjectIdArray& entities)
{
    ZrDbObjectIdArray members;
    allEntityIds(members);
    // One set for the whole call. Asking has() for each would go through the list every time: 1000
    // new entities for a group of 1000 would take more than a million comparisons.
    StubSet known(members);
    for (const ZrDbObjectId entity : entities)
        if (known.insert(entity))
            if (const Zorv::ErrorStatus status = join(*this, entity); status != Zorv::eOk)
                return status;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbGroup::remove(ZrDbObjectId entity)
{
    return has(entity) ? remove(ZrDbObjectIdArray{entity}) : Zorv::eKeyNotFound;
}

// Ids that aren't members are ignored, and the result is still eOk.
Zorv::ErrorStatus ZrDbGroup::remove(const ZrDbObjectIdArray& entities)
{
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const StubSet leaving(entities);
    std::vector<ZrDbStub*>& members = data(this).members;
    // Moves the leaving ones to the end and keeps the order in both parts: A B C D without B and D
    // becomes A C, B D. Erased members stay even when they are named.
    const auto gone = std::stable_partition(members.begin(), members.end(), [&](const ZrDbStub* member) {
        return member->isErased() || !leaving.contains(member);
    });
    // Copied before the list is cut, as they are still needed to reach the entities.
    const std::vector<ZrDbStub*> removed(gone, members.end());
    members.erase(gone, members.end());
    Zorv::ErrorStatus result = Zorv::eOk;
    // They are out of the list already, so one that can't be opened mustn't keep the others from
    // forgetting the group. The last failure is the one that is returned.
    for (ZrDbStub* const member : removed)
        if (const auto status = changeMember(
                member, [this](ZrDbEntity& entity) { entity.removePersistentReactor(objectId()); });
            status != Zorv::eOk)
            result = status;
    return result;
}

Zorv::ErrorStatus ZrDbGroup::setOrder(const ZrDbObjectIdArray& entities)
{
    const std::vector<ZrDbStub*> wanted(entities.begin(), entities.end());
    ZrDbObjectIdArray members;
    allEntityIds(members);
    // Compared without regard to order, but with the number of times each occurs: A B C may become
    // C A B, whereas A B or A A B C gives eBadArgument.
    if (std::multiset<ZrDbObjectId>(members.begin(), members.end()) !=
        std::multiset<ZrDbObjectId>(entities.begin(), entities.end()))
        return Zorv::eBadArgument;
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).members = wanted;
    return status;
}

Zorv::ErrorStatus ZrDbGroup::erase(bool erasing)
{
    const Zorv::ErrorStatus status = ZrDbObject::erase(erasing);
    if (status != Zorv::eOk)
        return status;
    // The list itself stays, which is how the members are found again when the group comes back. A
    // member that can't be opened doesn't change the result.
    for (ZrDbStub* member : data(this).members)
        changeMember(member, [=, this](ZrDbEntity& entity) {
            erasing ? entity.removePersistentReactor(objectId()) : entity.addPersistentReactor(objectId());
        });
    return status;
}

// Groups of entities

bool entityToGroups(const ZrDbEntity* entity, ZrDbObjectIdArray& groups, bool selectableOnly)
{
    groups.clear();
    const ZrDbStub* const stub = entity ? entity->objectId() : ZrDbObjectId();
    // The flag spares entities that nobody watches the look through their reactors.
    if (!stub || !stub->has(ZrDbStubFlag::HasReactors))
        return false;
    for (const ZrDbObjectId watcher : entity->reactors()) {
        ZrDbStub* const watching = watcher;
        // Others than groups may watch an entity, and for those the cast gives null.
        const ZrDbGroup* const group = watcher.isErased() ? nullptr : ZrDbGroup::cast(watching->slowObject());
        if (group && (!selectableOnly || group->isSelectable()))
            groups.append(watcher);
    }
    return !groups.isEmpty();
}

// Starts with the groups of the first and strikes out what each next one lacks: G1 G2, then G2 G3,
// leaves G2. Something that is no entity has no groups, so nothing is left then.
static ZrDbObjectIdArray commonGroups(const ZrDbObjectIdArray& of)
{
    ZrDbObjectIdArray common, groups;
    for (int i = 0; i < of.length(); ++i) {
        ZrDbStub* const member = of[i];
        entityToGroups(member ? ZrDbEntity::cast(member->slowObject()) : nullptr, groups, false);
        if (i == 0)
            common = groups;
        // Backwards, so that a removal doesn't shift those still to be looked at.
        for (int k = common.length() - 1; k >= 0; --k)
            if (!groups.contains(common[k]))
                common.removeAt(k);
    }
    return common;
}

void zrdbJoinGroups(const ZrDbObjectIdArray& added, const ZrDbObjectIdArray& of)
{
    zrdbJoinGroups({{of, added}});
}

// Heirs join just the groups that all they come from have in common: if one of two joined lines is
// in G1 and G2 and the other in G2, the new one goes to G2.
void zrdbJoinGroups(const std::vector<Succession>& all)
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> joining; // each group is changed once: it may have many members
    for (const Succession& each : all)
        for (const ZrDbObjectId group : commonGroups(each.from))
            joining[group].append(each.heirs);
    // Starts when all groups are known, so an heir that joins one doesn't alter what a later
    // succession finds.
    for (const auto& [id, added] : joining)
        if (const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite); group)
            group->append(added);
}

void cleanItOfAllGroups(ZrDbObject* entity)
{
    // Collected first, as the reactors change while they are removed.
    ZrDbObjectIdArray groups;
    entityToGroups(ZrDbEntity::cast(entity), groups, false);
    for (const ZrDbObjectId group : groups)
        entity->removePersistentReactor(group); // a copy is in none of their lists
}

ZrString zrdbNameForUnnamed(const ZrDbDictionary& groups)
{
    // Begins one beyond the number of living entries and goes up while the name is taken: with
    // three entries it tries *4, then *5. Gaps below aren't filled.
    for (int number = groups.numEntries() + 1;; ++number)
        if (const ZrString key = ZrString::format(L"*%d", number); !groups.has(key))
            return key;
}

// False also for an entity that can't be opened.
static bool liesInBlock(ZrDbObjectId entity)
{
    const ZrDbObjectPointer<ZrDbEntity> open(entity);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(open ? open->ownerId() : ZrDbObjectId());
    return block && !block->isLayout();
}

namespace
{

// A group yet to be entered. It belongs to the pointer until add() has put it into the dictionary;
// members are the ids of the copies.
struct CopiedGroup {
    std::unique_ptr<ZrDbGroup> group;
    ZrDbObjectIdArray members;
    ZrString name;         // empty: it has none
    bool comesOut = false; // of a block: it takes the name along, as nobody can pick what lies there
};

// Comes to the groups through the cloned entities that have watchers. done sees to it that a group
// with many copied members is looked at once.
std::vector<CopiedGroup> copiedGroups(const ZrDbIdMapping& map)
{
    std::vector<CopiedGroup> copied;
    std::set<ZrDbObjectId> done;
    ZrDbObjectIdArray groups, members;
    for (const ZrDbIdPair& pair : map.pairs()) {
        if (pair.key.isNull() || !pair.isCloned ||
            !static_cast<ZrDbStub*>(pair.key)->has(ZrDbStubFlag::HasReactors))
            continue;
        const ZrDbObjectPointer<ZrDbEntity> original(pair.key, ZrDb::kForRead, true);
        entityToGroups(original, groups, false);
        for (const ZrDbObjectId id : groups) {
            if (!done.insert(id).second)
                continue;
            const ZrDbObjectPointer<ZrDbGroup> group(id);
            group->allEntityIds(members);
            // A group is copied when all its living members were: 3 of 3 will do, 2 of 3 won't,
            // unless the mapping says that it leaves unseen ones out.
            ZrDbObjectIdArray copies;
            for (const ZrDbObjectId member : members)
                if (const ZrDbObjectId copy = map.find(member); !copy.isErased())
                    copies.append(copy);
            // In damaged files groups may lack those that name them.
            if (copies.isEmpty() || (copies.length() != members.length() && !map.leavesUnseen()))
                continue;
            // There is at least one copy here, and so one member, which makes index 0 valid.
            // comesOut needs the old group to be in the dictionary that the copy goes to, hence a
            // copy within one drawing, and looks at the first member for the rest.
            copied.push_back({std::make_unique<ZrDbGroup>(group->description(), group->isSelectable()),
                              copies, group->isAnonymous() ? ZrString() : group->getName(),
                              group->ownerId() == copies[0].database()->groupDictionaryId() &&
                                  liesInBlock(members[0]) && !liesInBlock(copies[0])});
        }
    }
    return copied;
}

Zorv::ErrorStatus addGroup(ZrDbDictionary& groups, ZrDbGroup* group, const ZrString& name)
{
    const ZrString key = name.empty() ? zrdbNameForUnnamed(groups) : name;
    // setAt() would replace the group of that name and erase it, so a taken name is refused
    // before.
    if (groups.has(key))
        return Zorv::eKeyExists;
    ZrDbObjectId id;
    return groups.setAt(key, group, id);
}

Zorv::ErrorStatus add(CopiedGroup& copied, ZrDbDictionary& groups)
{
    const ZrString& name = copied.name;
    // The last step renames the group that has the name, and is reached only if the name is taken:
    // when DOORS comes out of a block, the old group becomes something like *7 and the copy is
    // DOORS. Otherwise the copy goes unnamed.
    const bool isFree = name.empty() || !groups.has(name) ||
                        (copied.comesOut && groups.setName(name, zrdbNameForUnnamed(groups)) == Zorv::eOk);
    if (const auto status = addGroup(groups, copied.group.get(), isFree ? name : ZrString());
        status != Zorv::eOk)
        return status;
    // Given up only after it was entered; until then a failure lets the pointer delete it.
    // append() must wait for this too, as join() refuses a group that is in no drawing.
    ZrDbGroup* const copy = copied.group.release();
    const Zorv::ErrorStatus status = copy->append(copied.members);
    // Entering it left it open, and no pointer closes it any more.
    copy->close();
    return status;
}

} // namespace

Zorv::ErrorStatus group_copy(const ZrDbIdMapping& map)
{
    std::vector<CopiedGroup> copied = copiedGroups(map);
    // Each entry has at least one member, which the look at members[0] below relies on.
    if (copied.empty())
        return Zorv::eOk;
    // Opened once: undo keeps all of the list each time.
    const ZrDbObjectPointer<ZrDbDictionary> groups(copied[0].members[0].database()->groupDictionaryId(),
                                                   ZrDb::kForWrite);
    Zorv::ErrorStatus status = groups.openStatus();
    // Stops at the first failure. Groups that were entered stay, and the rest are deleted with the
    // vector.
    for (auto each = copied.begin(); each != copied.end() && status == Zorv::eOk; ++each)
        status = add(*each, *groups);
    return status;
}

// Without a name the group gets the next free one, such as *4; a name that is taken gives
// eKeyExists. On failure the group still belongs to the caller.
Zorv::ErrorStatus zrdbAddGroup(ZrDbDatabase* database, ZrDbGroup* group, const wchar_t* name)
{
    if (!database || !group)
        return database ? Zorv::eNullObject : Zorv::eNoDatabase;
    const ZrDbObjectPointer<ZrDbDictionary> groups(database->groupDictionaryId(), ZrDb::kForWrite);
    if (!groups)
        return groups.openStatus();
    return addGroup(*groups, group, name ? name : L"");
}
