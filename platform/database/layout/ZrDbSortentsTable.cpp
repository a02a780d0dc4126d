/*
 * Keeps the draw order of the entities in a block. An entity is drawn by its key, which is its own
 * handle unless the table lists another, so only exceptions take space. Moves either deal existing
 * keys out anew, give several entities one key, or take fresh keys from the drawing's handle seed.
 * Key changes are logged with numbers, and undo stores just such a number, to which goTo() later
 * returns. Meanwhile the table collects which entities moved, until takeMoved() hands them over.
 * Files carry the listed keys, while translated copies carry positions.
 */
#include "database/ZrDbSortentsTable.h"

#include <algorithm>
#include <ranges>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbSpace.h"

ZR_RX_CLASS(ZrDbSortentsTable, L"ZrDbObject", zrrxInstantiateClass<ZrDbSortentsTable>)

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : ZrDbImpObject {
    // An entity that isn't listed counts with its own handle, so there is a key for each one.
    std::uint64_t keyOf(const ZrDbStub* entity) const
    {
        const auto found = keys.find(entity);
        return found == keys.end() ? entity->handle : found->second;
    }
    using Rank = std::tuple<std::uint64_t, bool, std::uint64_t>;
    // Settles ties between equal keys: first the unlisted entity whose handle is the key, then the
    // listed ones by handle. With 70 and 80 both listed under 50, the order is 50, 70, 80. sort()
    // must order the same way, as the moves compare ranks and then rely on its result.
    Rank rankOf(const ZrDbStub* entity) const
    {
        return {keyOf(entity), keys.contains(entity), entity->handle};
    }
    void setKey(const ZrDbStub* entity, std::uint64_t key)
    {
        const std::uint64_t before = keyOf(entity);
        if (key == before)
            return;
        // The record points back to the change that held before, not to the one before it in the
        // vector. After 1, 2, 3 and an undo to 1, the next change is number 4 with 1 as its
        // earlier one; 2 and 3 remain for a redo.
        changes.push_back({entity, before, key, newest});
        newest = changes.size();
        put(entity, key);
    }

    // In the order that the keys tell.
    void useHandlesAsKeys()
    {
        std::vector<std::pair<std::uint64_t, const ZrDbStub*>> order;
        std::vector<std::uint64_t> handles;
        // Takes the keys out and leaves the map empty, as put() fills it again below.
        for (const auto& [entity, key] : std::exchange(keys, {})) {
            order.emplace_back(key, entity);
            handles.push_back(entity->handle);
        }
        std::ranges::sort(order);
        std::ranges::sort(handles);
        // The lowest key gets the lowest handle, and so on. Entities with handles 30, 10 and 20 at
        // positions 0, 1 and 2 end up with keys 10, 20 and 30. This goes through put(), so it
        // isn't logged.
        for (std::size_t i = 0; i < order.size(); ++i)
            put(order[i].second, handles[i]);
    }

    // To where both ways of changes part, and from there to the wanted one.
    void goTo(std::size_t change)
    {
        // The number must be 0 or one of a logged change. A change always has a higher number than
        // its earlier one, so stepping back from the higher of the two sides ends where they meet.
        // In the example at setKey(), going from 3 to 4 takes back 3 and 2, then applies 4.
        std::vector<const Change*> ahead;
        for (std::size_t wanted = change; newest != wanted;) {
            const Change& later = changes[std::max(newest, wanted) - 1];
            if (newest > wanted) {
                put(later.entity, later.before);
                moved.insert(later.entity);
                newest = later.earlier;
            } else {
                ahead.push_back(&later);
                wanted = later.earlier;
            }
        }
        // They were gathered from the wanted change backwards, but have to be applied oldest
        // first, so that the last key of an entity wins.
        for (const Change* const each : std::views::reverse(ahead)) {
            put(each->entity, each->after);
            moved.insert(each->entity);
        }
        newest = change;
    }

    // Makes the present keys the state that number 0 stands for. Numbers given out earlier lose
    // their meaning, so this is only for a table that has just been filled.
    void forgetChanges()
    {
        changes = {};
        newest = 0;
    }

    ZrDbObjectId block;
    // Holds only keys that differ from the entity's handle; put() sees to that. Erased entities
    // may still be in it, so users of the map check for them.
    std::unordered_map<const ZrDbStub*, std::uint64_t> keys;
    std::unordered_set<const ZrDbStub*> moved; // since the display asked
    // Tells that entities beyond those in moved may have new keys as well.
    bool haveOthersNewKeys = false;            // since then, too
    bool wasErased = false;                    // when it did

    // Undo keeps the number of a change in place of all keys: else a thousand hatches, one after the other,
    // would fill it with half a million of them. Changes stay, as undone ones may return.
    struct Change {
        const ZrDbStub* entity;
        // Full keys, with the handle standing for an unlisted entity, so taking a change back also
        // removes its entry from the map.
        std::uint64_t before, after;
        std::size_t earlier; // the one that it came to; counted from 1
    };
    std::vector<Change> changes;
    std::size_t newest = 0; // of those that hold; 0: none

private:
    // Changes the map without logging. Outside this struct setKey() has to be used, or undo would
    // miss the change.
    void put(const ZrDbStub* entity, std::uint64_t key)
    {
        if (key == entity->handle)
            keys.erase(entity);
        else
            keys[entity] = key;
    }
};

Data& data(const ZrDbSortentsTable* table)
{
    // Even a const table gives access to changeable data here. The cast holds because the
    // constructor creates a Data.
    return static_cast<Data&>(*table->imp());
}

// Repeated ids count once, which areNewest() needs when it takes the size as a number of steps.
std::unordered_set<const ZrDbStub*> setOf(const ZrDbObjectIdArray& ids)
{
    std::unordered_set<const ZrDbStub*> set;
    for (const ZrDbObjectId id : ids)
        set.insert(id);
    return set;
}

} // namespace

ZrDbSortentsTable::ZrDbSortentsTable() : ZrDbObject(new Data) {}

ZrDbObjectId ZrDbSortentsTable::blockId() const
{
    return data(this).block;
}
Status ZrDbSortentsTable::setBlockId(ZrDbObjectId block)
{
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).block = block;
    return status;
}

// The result doesn't tell whether the entity is listed; a null id gives 0.
std::uint64_t ZrDbSortentsTable::getSortHandle(ZrDbObjectId entity) const
{
    return entity.isNull() ? 0 : data(this).keyOf(entity);
}

const std::unordered_map<const ZrDbStub*, std::uint64_t>& ZrDbSortentsTable::listedKeys() const
{
    return data(this).keys;
}

Status ZrDbSortentsTable::sortAs(ZrDbObjectId entity, std::uint64_t key)
{
    if (entity.isNull())
        return Zorv::eNullId;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk) {
        data(this).setKey(entity, key);
        // Noted even if the key was the same already, so the display hears of the entity in any
        // case.
        data(this).moved.insert(entity);
    }
    return status;
}

Status ZrDbSortentsTable::swapOrder(ZrDbObjectId first, ZrDbObjectId second)
{
    // Read before the first call overwrites it. Keys 5 and 9 become 9 and 5; if both have the same
    // key, nothing changes place.
    const std::uint64_t key = getSortHandle(first);
    const Status status = sortAs(first, getSortHandle(second));
    return status == Zorv::eOk ? sortAs(second, key) : status;
}

Status ZrDbSortentsTable::remove(ZrDbObjectId entity)
{
    // A key equal to the handle takes the entity off the list. The null test only avoids reading a
    // handle through it; sortAs() then reports the null id.
    return sortAs(entity, entity.isNull() ? 0 : static_cast<ZrDbStub*>(entity)->handle);
}

// Orders

// Most aren't listed and stand in order already: the others are put in among them.
void ZrDbSortentsTable::sort(std::vector<ZrDbStub*>& entities) const
{
    const Data& own = data(this);
    std::vector<std::pair<std::uint64_t, ZrDbStub*>> listed;
    std::vector<ZrDbStub*> others;
    others.reserve(entities.size());
    for (ZrDbStub* const each : entities)
        if (const auto found = own.keys.find(each); found != own.keys.end())
            listed.emplace_back(found->second, each);
        else
            others.push_back(each);
    // Key first, then handle, which is the order of rankOf() among listed entities.
    std::ranges::sort(listed, {},
                      [](const auto& each) { return std::pair(each.first, each.second->handle); });
    if (!std::ranges::is_sorted(others, {}, &ZrDbStub::handle))
        std::ranges::stable_sort(others, {}, &ZrDbStub::handle);
    auto next = entities.begin();
    auto other = others.begin();
    for (const auto& [key, entity] : listed) {
        // Unlisted entities up to and including the key go first, so the one whose handle equals
        // it lies beneath. Others 10, 20, 30 with 50 listed under 20 give 10, 20, 50, 30. As
        // listed keys rise, the search goes on from where it stopped.
        const auto above =
            std::ranges::find_if(other, others.end(), [key](const auto* each) { return each->handle > key; });
        next = std::copy(other, above, next);
        other = above;
        *next++ = entity;
    }
    std::copy(other, others.end(), next);
}

void ZrDbSortentsTable::sortButAttributes(std::vector<ZrDbStub*>& entities) const
{
    std::vector<ZrDbStub*> sorted = entities;
    sort(sorted);
    takeOrderOf(sorted, entities);
}

void ZrDbSortentsTable::takeOrderOf(const std::vector<ZrDbStub*>& sorted, std::vector<ZrDbStub*>& entities)
{
    // Both lists must hold the same entities, each once. Attribute definitions keep the order they
    // have in the second list, while the rest follows the sorted one. This copy is needed because
    // entities is overwritten from its start.
    std::vector<ZrDbStub*> attributes;
    std::ranges::copy_if(entities, std::back_inserter(attributes), [](ZrDbStub* each) {
        return ZrDbObjectId(each).objectClass()->isDerivedFrom(ZrDbAttributeDefinition::desc());
    });
    std::unordered_set<const ZrDbStub*> waiting(attributes.begin(), attributes.end());
    auto next = attributes.begin();
    auto place = entities.begin();
    for (ZrDbStub* const each : sorted)
        if (waiting.erase(each) == 0)
            *place++ = each;
        else
            while (next != attributes.end() && !waiting.contains(*next)) // else others would cover it
                *place++ = *next++;
}

Status ZrDbSortentsTable::getRelativeDrawOrder(ZrDbObjectIdArray& entities) const
{
    // Reorders only the ids given, by their present keys. They must not be null, since handles are
    // read from them.
    std::vector<ZrDbStub*> sorted(entities.begin(), entities.end());
    sort(sorted);
    std::ranges::copy(sorted, entities.begin());
    return Zorv::eOk;
}

Status ZrDbSortentsTable::getFullDrawOrder(ZrDbObjectIdArray& entities, int) const
{
    const ZrDbSpace* const space = zrdbSpaceOf(blockId());
    // Without a space the caller's array stays as it was. The integer argument has no effect.
    if (!space)
        return Zorv::eNoOwner;
    entities.clear();
    for (ZrDbStub* entity = space->first(true); entity; entity = ZrDbSpace::next(entity, true))
        entities.append(entity);
    return getRelativeDrawOrder(entities);
}

Status ZrDbSortentsTable::setRelativeDrawOrder(const ZrDbObjectIdArray& entities)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // Checked for the whole array before the first key changes, so a null id leaves the order as
    // it was.
    if (std::any_of(entities.begin(), entities.end(), [](ZrDbObjectId each) { return each.isNull(); }))
        return Zorv::eNullId;
    shareKeys(entities);
    data(this).moved.insert(entities.begin(), entities.end());
    return Zorv::eOk;
}

void ZrDbSortentsTable::keepOrderOfBlock()
{
    const ZrDbSpace* const space = zrdbSpaceOf(blockId());
    ZrDbObjectIdArray all;
    std::uint64_t newest = 0;
    bool isSorted = true;
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true)) {
        // As long as handles rise along the block, they give the right order by themselves and no
        // keys are needed. A block without a space counts as sorted.
        isSorted &= each->handle > newest;
        newest = each->handle;
        all.append(each);
    }
    if (isSorted)
        return;
    shareKeys(all);
    // The order of the block is the starting point of a new table and not a change to undo.
    data(this).forgetChanges();
}

// Those that they have, in the given order. Where several share one they couldn't keep that order: then all
// from the lowest of them up get new ones.
void ZrDbSortentsTable::shareKeys(const ZrDbObjectIdArray& entities)
{
    Data& own = data(this);
    std::vector<std::uint64_t> keys;
    for (const ZrDbObjectId entity : entities)
        keys.push_back(own.keyOf(entity));
    std::sort(keys.begin(), keys.end());
    // With distinct keys the entities just trade them, and nothing else moves. Asking for 30, 10,
    // 20 with keys 10, 20, 30 gives 30 the key 10, 10 the key 20 and 20 the key 30.
    if (std::ranges::adjacent_find(keys) == keys.end()) {
        for (int i = 0; i < entities.length(); ++i)
            own.setKey(entities[i], keys[static_cast<std::size_t>(i)]);
        return;
    }
    own.haveOthersNewKeys = true;
    ZrDbObjectIdArray all;
    getFullDrawOrder(all);
    const auto sharing = setOf(entities);
    const auto lowest =
        std::find_if(all.begin(), all.end(), [&](ZrDbObjectId each) { return sharing.contains(each); });
    int next = 0;
    // Places held by the given entities are filled again in the wanted order, with the others
    // between them staying put. From a, b, c, d and the wish for d before b comes a, d, c, b; then
    // d, c and b get new keys and a keeps its own.
    for (auto place = lowest; place != all.end(); ++place)
        if (sharing.contains(*place))
            *place = entities[next++];
    giveNewKeys({lowest, all.end()});
}

// New handles are above all others, and below those of entities to come.
void ZrDbSortentsTable::giveNewKeys(const std::vector<ZrDbObjectId>& order)
{
    ZrDbImpDatabase* const drawing = imp()->database();
    if (!drawing)
        return;
    // Keys come from the same counter as handles: with the seed at 256, three entities get 256 to
    // 258 and the seed becomes 259. Writing the seed back keeps later entities from getting a
    // handle that is already a key.
    std::uint64_t key = drawing->handseed();
    for (const ZrDbObjectId entity : order)
        data(this).setKey(entity, key++);
    drawing->setHandseed(key);
}

// So nothing else needs a new key.
Status ZrDbSortentsTable::moveToTop(const ZrDbObjectIdArray& entities)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // giveNewKeys() does nothing without a database and can't report it, so this is tested here.
    if (!imp()->database())
        return Zorv::eNotInDb;
    ZrDbObjectIdArray moved = entities;
    // Sorted first, so the entities keep their order among themselves whatever order they were
    // passed in.
    getRelativeDrawOrder(moved);
    giveNewKeys({moved.begin(), moved.end()});
    data(this).moved.insert(moved.begin(), moved.end());
    return Zorv::eOk;
}

Status ZrDbSortentsTable::moveToBottom(const ZrDbObjectIdArray& entities)
{
    const ZrDbSpace* const space = zrdbSpaceOf(blockId());
    if (!space)
        return Zorv::eNoOwner;
    const auto moved = setOf(entities);
    const Data& own = data(this);
    ZrDbStub* lowest = nullptr;
    const auto look = [&](ZrDbStub* entity) {
        if (!lowest || own.rankOf(entity) < own.rankOf(lowest))
            lowest = entity;
    };
    // The lowest remaining entity is either a listed one or the first unlisted one in the block,
    // so these are the only candidates. Erased entities stay in the map and must not become the
    // target.
    for (const auto& [entity, key] : own.keys)
        if (const ZrDbObjectId id(const_cast<ZrDbStub*>(entity)); !moved.contains(entity) && !id.isErased())
            look(id);
    for (ZrDbStub* each = space->first(true); each; each = ZrDbSpace::next(each, true))
        if (!moved.contains(each) && !own.keys.contains(each)) {
            look(each);
            break; // the others are newer
        }
    if (!lowest)
        return Zorv::eOk; // all of them
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const std::uint64_t key = own.keyOf(lowest);
    // One below the lowest key puts all of them beneath it: if that is 40, they share 39. A key
    // under 2 leaves no room above 0, and older entities need the general way.
    if (key < 2 || !areNewest(entities))
        return move(entities, Place::Below, lowest);
    lay(entities, key - 1);
    return Zorv::eOk;
}

Status ZrDbSortentsTable::moveAbove(const ZrDbObjectIdArray& entities, ZrDbObjectId target)
{
    return move(entities, Place::Above, target);
}
Status ZrDbSortentsTable::moveBelow(const ZrDbObjectIdArray& entities, ZrDbObjectId target)
{
    return move(entities, Place::Below, target);
}

// New objects, such as hatches, need no new keys for all that lies between: of those with one key they lie
// highest.
bool ZrDbSortentsTable::areNewest(const ZrDbObjectIdArray& entities) const
{
    const auto sought = setOf(entities);
    const ZrDbSpace* const space = zrdbSpaceOf(blockId());
    const ZrDbStub* newest = space ? space->last(true) : nullptr;
    // Walks back from the end of the block, one step for each distinct id. With 7, 8, 9 at the
    // end, 8 and 9 pass, but 7 and 9 fail at 8. An empty array passes.
    for (std::size_t i = 0; i < sought.size(); ++i, newest = ZrDbSpace::previous(newest, true))
        if (!newest || !sought.contains(newest))
            return false;
    return true;
}

void ZrDbSortentsTable::lay(const ZrDbObjectIdArray& entities, std::uint64_t key)
{
    // Under a common key they lie in the order of their handles. Callers check write access
    // beforehand, as nothing here does.
    for (const ZrDbObjectId each : entities)
        data(this).setKey(each, key);
    data(this).moved.insert(entities.begin(), entities.end());
}

Status ZrDbSortentsTable::move(const ZrDbObjectIdArray& entities, Place place, ZrDbObjectId target)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const bool isListed = data(this).keys.contains(target); // then others may share its key
    if (!target.isNull() && !target.isErased() && !isListed && !entities.contains(target) &&
        areNewest(entities)) {
        // For a target with handle 80, key 80 lies right over it, as listed entities follow the
        // unlisted one, and key 79 lies beneath it but over an unlisted 79.
        lay(entities, static_cast<ZrDbStub*>(target)->handle - (place == Place::Below));
        return Zorv::eOk;
    }
    ZrDbObjectIdArray all;
    if (const Status status = getFullDrawOrder(all); status != Zorv::eOk)
        return status;
    const auto moving = setOf(entities);
    // What lies outside the stretch that changes keeps its key.
    ZrDbObjectIdArray moved;
    // The stretch runs from the lowest to the highest place of the target and all that moves.
    // Moving b above d in a, b, c, d, e covers b to d and gives c, d, b; a and e aren't touched.
    int first = all.length(), last = -1;
    bool isThere = false;
    for (int i = 0; i < all.length(); ++i) {
        const bool isMoving = moving.contains(all[i]);
        if (isMoving)
            moved.append(all[i]);
        if (isMoving || all[i] == target) {
            first = std::min(first, i);
            last = i;
        }
        isThere |= all[i] == target;
    }
    // Tested before any key changes. Moving entities that aren't in the block are passed over
    // without an error.
    if (moving.contains(target) || !isThere)
        return Zorv::eBadArgument;
    ZrDbObjectIdArray order;
    for (int i = first; i <= last; ++i) {
        const ZrDbObjectId entity = all[i];
        if (entity == target && place == Place::Below)
            order.append(moved);
        if (!moving.contains(entity))
            order.append(entity);
        if (entity == target && place == Place::Above)
            order.append(moved);
    }
    // The stretch holds the same entities as before in another order, so where their keys differ,
    // they are only dealt out anew within it.
    shareKeys(order);
    data(this).moved.insert(moved.begin(), moved.end());
    data(this).haveOthersNewKeys = true;
    return Zorv::eOk;
}

// They share the key of the whole as long as nothing else lies over it with the same one, as its neighbours
// in a block do that was taken apart before. From the lowest of the others up all get new ones, once.
Status ZrDbSortentsTable::layInPlace(const std::vector<PartsOf>& all)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const Data& own = data(this);
    std::vector<PartsOf> lowestFirst = all;
    std::ranges::sort(lowestFirst, {}, [&](const PartsOf& each) { return own.rankOf(each.whole); });
    std::unordered_map<std::uint64_t, Data::Rank> highest; // by key
    // Keeps the topmost rank for each key, to show later whether something lies over a whole with
    // the same key. The wholes are noted as well, since unlisted ones aren't in the map.
    const auto note = [&](const ZrDbStub* entity) {
        Data::Rank& rank = highest[own.keyOf(entity)];
        rank = std::max(rank, own.rankOf(entity));
    };
    for (const auto& [entity, key] : own.keys)
        if (!ZrDbObjectId(const_cast<ZrDbStub*>(entity)).isErased())
            note(entity);
    for (const PartsOf& each : all)
        note(each.whole);
    const auto handleOf = [](ZrDbObjectId id) { return static_cast<const ZrDbStub*>(id)->handle; };
    // Finds the lowest whole that can't simply pass on its key, either because another entity with
    // that key ranks higher or because its parts don't rise by handle. An unlisted whole 20 is
    // crowded if 60 is listed under 20.
    const auto crowded = std::ranges::find_if(lowestFirst, [&](const PartsOf& each) {
        return highest[own.keyOf(each.whole)] > own.rankOf(each.whole) ||
               !std::is_sorted(each.parts.begin(), each.parts.end(),
                               [&](ZrDbObjectId a, ZrDbObjectId b) { return handleOf(a) < handleOf(b); });
    });
    // Copied before the erase below, which invalidates the iterator.
    const std::vector<PartsOf> others(crowded, lowestFirst.end());
    lowestFirst.erase(crowded, lowestFirst.end());
    for (const auto& [whole, parts] : lowestFirst)
        lay(parts, own.keyOf(whole));
    if (!others.empty())
        layInNewPlaces(others);
    return Zorv::eOk;
}

void ZrDbSortentsTable::layInNewPlaces(const std::vector<PartsOf>& lowestFirst)
{
    Data& own = data(this);
    std::unordered_set<const ZrDbStub*> laid;
    for (const auto& [whole, parts] : lowestFirst)
        laid.insert(parts.begin(), parts.end());
    ZrDbObjectIdArray all;
    getFullDrawOrder(all);
    std::vector<ZrDbObjectId> above;
    auto next = lowestFirst.begin();
    for (const ZrDbObjectId entity : all) {
        if (laid.contains(entity))
            continue;
        // Parts go in before the first entity that ranks over their whole, thus right above the
        // whole itself. Only its rank counts, so the whole needn't be in the walk any more.
        for (; next != lowestFirst.end() && own.rankOf(next->whole) < own.rankOf(entity); ++next)
            above.insert(above.end(), next->parts.begin(), next->parts.end());
        // Entities beneath the first parts keep their keys. With a, w, b and the parts p, q of w,
        // only p, q and b get new ones.
        if (next != lowestFirst.begin())
            above.push_back(entity);
    }
    for (; next != lowestFirst.end(); ++next)
        above.insert(above.end(), next->parts.begin(), next->parts.end());
    giveNewKeys(above);
    own.moved.insert(laid.begin(), laid.end());
    own.haveOthersNewKeys = true;
}

ZrDbSortentsTable::Moved ZrDbSortentsTable::takeMoved()
{
    Data& own = data(this);
    // When the table has been erased or brought back since the last call, all its keys stop or
    // start to count, so the listed entities are reported as moved.
    if (const bool isGone = objectId().isErased(); isGone != std::exchange(own.wasErased, isGone)) {
        own.haveOthersNewKeys = true;
        for (const auto& [entity, key] : own.keys)
            own.moved.insert(entity);
    }
    // Hands over what was collected and resets it in one go, so a second call without changes in
    // between returns nothing.
    Moved result{{}, std::exchange(own.haveOthersNewKeys, false)};
    for (const ZrDbStub* const entity : std::exchange(own.moved, {}))
        result.entities.append(const_cast<ZrDbStub*>(entity));
    return result;
}

// Filing. In the order of handles, so that equal drawings make equal files.

void ZrDbSortentsTable::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    const Data& own = data(this);
    if (filer->filerType() == ZrDbDwgFiler::kUndo) {
        filer->writeSoftPointerId(own.block);
        // The number is enough, as the logged changes stay in memory. goTo() gets it back from
        // dwgInFields().
        filer->writeUInt(own.newest);
        return;
    }
    std::vector<std::pair<const ZrDbStub*, std::uint64_t>> rows;
    if (ZrDbObjectIdArray all; filer->filerType() == ZrDbDwgFiler::kTranslation) {
        getFullDrawOrder(all); // copies have other handles: all that stays is who lies above whom
        // The size before adding is the position, so the rows are numbered 0, 1, 2 from the bottom
        // up.
        for (const ZrDbObjectId entity : all)
            rows.emplace_back(entity, rows.size());
    } else {
        for (const auto& row : own.keys)
            if (!(row.first->flags & ZrDbStubFlag::Gone))
                rows.push_back(row);
    }
    // The map has no fixed order, and the translated rows are in draw order; neither may show in
    // the output.
    std::sort(rows.begin(), rows.end(),
              [](const auto& a, const auto& b) { return a.first->handle < b.first->handle; });
    filer->writeSoftPointerId(own.block);
    filer->writeUInt(rows.size());
    for (const auto& [entity, key] : rows) {
        filer->writeSoftPointerId(const_cast<ZrDbStub*>(entity));
        filer->writeUInt(key);
    }
}

Status ZrDbSortentsTable::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    Data& own = data(this);
    own.block = filer->readSoftPointerId();
    if (filer->filerType() == ZrDbDwgFiler::kUndo) {
        own.goTo(filer->readUInt());
        return filer->filerStatus();
    }
    // Has to be asked first, as the steps below fill both.
    const bool isNew = own.keys.empty() && own.changes.empty();
    // Walks over a copy, because setKey() removes entries from the map. Clearing it this way logs
    // the old keys, so they can come back on undo.
    for (const auto& [entity, key] : std::unordered_map(own.keys))
        own.setKey(entity, entity->handle);
    const std::uint64_t count = filer->readUInt();
    // More rows than bytes can't be right; the status set here keeps the loop from starting.
    if (count > filer->bytesLeft())
        filer->setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < count && filer->filerStatus() == Zorv::eOk; ++i) {
        const ZrDbStub* const entity = filer->readSoftPointerId();
        const std::uint64_t key = filer->readUInt();
        // The key has been read even if the entity is null, so the next row starts at the right
        // place.
        if (entity)
            own.setKey(entity, key);
    }
    if (filer->filerType() == ZrDbDwgFiler::kTranslation)
        own.useHandlesAsKeys();
    if (isNew)
        own.forgetChanges();
    return filer->filerStatus();
}

Status ZrDbBlockTableRecord::openSortentsTable(ZrDbSortentsTable*& table, ZrDb::OpenMode mode,
                                               bool createIfMissing)
{
    static constexpr wchar_t key[] = L"ZORV_SORTENTS";
    // Set at once, so a caller finds null after the early failures.
    table = nullptr;
    if (createIfMissing && extensionDictionary().isErased())
        if (const Status status = createExtensionDictionary(); status != Zorv::eOk)
            return status;
    // Opened for read at first, as an existing table needs no change to the dictionary. Only to
    // add one is it closed and opened again for write.
    ZrDbObjectPointer<ZrDbDictionary> attached(extensionDictionary());
    if (attached && attached->has(key))
        return attached->getAt(key, table, mode);
    if (!createIfMissing)
        return Zorv::eKeyNotFound;
    attached.close();
    if (attached.open(extensionDictionary(), ZrDb::kForWrite) != Zorv::eOk)
        return attached.openStatus();
    auto made = std::make_unique<ZrDbSortentsTable>();
    made->setBlockId(objectId());
    ZrDbObjectId id;
    // Until this succeeds the pointer owns the table and deletes it on failure; afterwards it is
    // released and closed, so that it can be opened in the wanted mode.
    if (const Status status = attached->setAt(key, made.get(), id); status != Zorv::eOk)
        return status;
    // Done before anyone else gets the table, so no number of a change that is forgotten here has
    // been handed out.
    made->keepOrderOfBlock();
    made.release()->close();
    return zrdbOpenObject(table, id, mode);
}
