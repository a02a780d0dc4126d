/*
 * Keeps the state of objects taken out of one block to be edited in another: both places, the
 * members of the work set and the object each member came from. createWorkSet fills the members
 * from the id map of the copying, and entities that appear in the destination afterwards count as
 * new by handle and owner. The lookup tables beside the member list are derived from it and must
 * follow each change of it. Living transactions stand in one static set, through which the free
 * functions ask all of them at once.
 */
#include "database/ZrDbLongTransaction.h"

#include <algorithm>
#include <limits>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "database/clone/cloner.h"
#include "database/held_fields.h"
#include "database/symbol_tables.h"
#include "database/ZrDbImpObject.h"
#include "runtime/ZrString.h"

ZR_RX_CLASS(ZrDbLongTransaction, L"ZrDbObject", zrrxInstantiateClass<ZrDbLongTransaction>)

namespace
{

class Data : public ZrDbImpObject
{
public:
    // The set holds the address of this object, which is why it can't be copied.
    Data() { living().insert(this); }
    ~Data() override { living().erase(this); }
    Data(const Data&) = delete;
    Data& operator=(const Data&) = delete;

    // One sequence of calls also serves for reading, so moving or inserting a field changes how
    // stored data are understood. The active map and the locked reference aren't among them and
    // don't outlast the object.
    void fields(zr::Fields& f) override
    {
        f(0, type);
        f(zr::watched(), origin);
        f(zr::watched(), destination);
        f(0, name);
        f(0, disallowsDrawOrder);
        f.count(0, firstNewHandle);
        f.list(members, [&](ZrDbLongTransaction::Member& member) {
            f(zr::watched(), member.id);
            f(zr::watched(), member.origin);
            f(0, member.isPrimary);
            f(0, member.isRemoved);
        });
        // places and origins aren't stored, so they have to be built again from the members just
        // read.
        if (f.reads())
            noteMembers();
    }

    void noteMembers()
    {
        places.clear();
        origins.clear();
        for (std::size_t i = 0; i < members.size(); ++i) {
            const ZrDbLongTransaction::Member& member = members[i];
            places[member.id] = i;
            // Members that are their own origin were left where they are, so nothing was taken out
            // for them.
            if (member.isPrimary && member.origin != member.id)
                origins.insert(member.origin);
        }
    }
    // The pointer leads into the vector and doesn't survive a call of add.
    ZrDbLongTransaction::Member* find(ZrDbObjectId id)
    {
        const auto place = places.find(id);
        return place == places.end() ? nullptr : &members[place->second];
    }
    // Keeps places in step, but not origins: it is called for entities that have no origin.
    void add(const ZrDbLongTransaction::Member& member)
    {
        places[member.id] = members.size();
        members.push_back(member);
    }
    // If the next handle was 2A0 when the work set was made, an entity of the destination block
    // with handle 2A0 or higher is new, unless it is a member already. Before that the limit is
    // the largest number, so practically nothing counts.
    bool isNew(const ZrDbStub* entity) const
    {
        return entity && entity->handle >= firstNewHandle && ZrDbObjectId(entity->owner) == destination &&
               !places.contains(entity);
    }

    static std::set<const Data*>& living()
    {
        static std::set<const Data*> all;
        return all;
    }

    ZrDbLongTransaction::Source type = ZrDbLongTransaction::kOwnDrawing;
    ZrDbObjectId origin, destination;
    ZrString name;
    std::vector<ZrDbLongTransaction::Member> members;
    std::unordered_map<const ZrDbStub*, std::size_t> places; // of the members
    std::unordered_set<const ZrDbStub*> origins;
    std::uint64_t firstNewHandle = std::numeric_limits<std::uint64_t>::max(); // nothing is out yet
    bool disallowsDrawOrder = false;
    // Borrowed: it is neither copied nor deleted here.
    ZrDbIdMapping* activeMap = nullptr;
    const ZrDbStub* lockedReference = nullptr;
};

// Gives changeable data even for a const transaction, so callers that change something filed must
// call assertWriteEnabled themselves. The cast holds because the constructor puts in a Data.
Data& data(const ZrDbLongTransaction* transaction)
{
    return static_cast<Data&>(*transaction->imp());
}

} // namespace

ZrDbLongTransaction::ZrDbLongTransaction() : ZrDbObject(new Data) {}

ZrDbLongTransaction::Source ZrDbLongTransaction::type() const
{
    return data(this).type;
}
ZrDbObjectId ZrDbLongTransaction::originBlock() const
{
    return data(this).origin;
}
ZrDbObjectId ZrDbLongTransaction::destinationBlock() const
{
    return data(this).destination;
}
Zorv::ErrorStatus ZrDbLongTransaction::getLongTransactionName(ZrString& name) const
{
    name = data(this).name;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbLongTransaction::setPlaces(Source type, ZrDbObjectId origin, ZrDbObjectId destination,
                                                 const wchar_t* name)
{
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status != Zorv::eOk)
        return status;
    data(this).type = type;
    data(this).origin = origin;
    data(this).destination = destination;
    data(this).name = name;
    return Zorv::eOk;
}

// The work set

Zorv::ErrorStatus ZrDbLongTransaction::createWorkSet(const ZrDbIdMapping& map,
                                                     const ZrDbObjectIdArray& secondary)
{
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    Data& mine = data(this);
    // An earlier work set is replaced, not added to.
    mine.members.clear();
    for (const ZrDbIdPair& pair : map.pairs()) {
        const bool isSymbol = pair.value.objectClass()->isDerivedFrom(ZrDbSymbolTableRecord::desc());
        // Symbols such as layers are members too, though not primary. What was mapped without
        // being cloned is entered with its origin, but marked as removed, so workSetHas denies it.
        if (!pair.key.isNull() && (pair.isPrimary || isSymbol)) // others are parts of them
            mine.members.push_back({pair.value, pair.key, pair.isPrimary, !pair.isCloned});
    }
    // Secondary objects stay where they are and are therefore their own origin. Those in the map
    // have been dealt with above.
    for (const ZrDbObjectId id : secondary)
        if (map.find(id).isNull())
            mine.members.push_back({id, id, false});
    // The next handle to be given out. Whatever the destination gets from now on has this one or a
    // higher one.
    mine.firstNewHandle = imp()->database()->handseed();
    mine.noteMembers();
    return Zorv::eOk;
}

// Removed members are in the result too, with their mark. New entities follow without an origin;
// isNew passes over members, so none is listed twice.
std::vector<ZrDbLongTransaction::Member> ZrDbLongTransaction::workSet() const
{
    const Data& mine = data(this);
    std::vector<Member> all = mine.members;
    for (const ZrDbObjectId entity : zr::entitiesOf(mine.destination))
        if (mine.isNew(entity))
            all.push_back({entity, {}});
    return all;
}

Zorv::ErrorStatus ZrDbLongTransaction::addToWorkSet(ZrDbObjectId entity)
{
    if (entity.isErased() || workSetHas(entity))
        return entity.isErased() ? Zorv::eErased : Zorv::eAlreadyInDb;
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status != Zorv::eOk)
        return status;
    // A member removed before comes back with its origin intact.
    if (Member* const known = data(this).find(entity))
        known->isRemoved = false;
    else
        data(this).add({entity, {}});
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbLongTransaction::removeFromWorkSet(ZrDbObjectId entity)
{
    if (!workSetHas(entity))
        return Zorv::eKeyNotFound;
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status != Zorv::eOk)
        return status;
    // A new entity isn't in the list yet. It must be entered to be marked as removed, or isNew
    // would go on counting it.
    if (!data(this).find(entity))
        data(this).add({entity, {}});
    // Looked up afresh, because add may have moved the members.
    data(this).find(entity)->isRemoved = true;
    return Zorv::eOk;
}

bool ZrDbLongTransaction::workSetHas(ZrDbObjectId id) const
{
    const Member* const member = data(this).find(id);
    return member ? !member->isRemoved : data(this).isNew(id);
}

ZrDbObjectId ZrDbLongTransaction::originObject(ZrDbObjectId id) const
{
    const Member* const member = data(this).find(id);
    return member ? member->origin : ZrDbObjectId();
}

void ZrDbLongTransaction::lockReference(ZrDbObjectId reference)
{
    data(this).lockedReference = reference;
}

bool zr::isLockedReference(const ZrDbStub* reference)
{
    return std::ranges::any_of(Data::living(), [=](const Data* each) {
        // An erased transaction can still be in memory and so in the set, and one that isn't in a
        // drawing has no stub. Neither locks anything.
        return each->lockedReference == reference && each->stub() && !each->stub()->isErased();
    });
}

bool zr::isTakenOut(const ZrDbStub* origin)
{
    return std::ranges::any_of(Data::living(), [=](const Data* each) {
        return each->stub() && !each->stub()->isErased() && each->origins.contains(origin);
    });
}

// State

ZrDbIdMapping* ZrDbLongTransaction::activeIdMap() const
{
    return data(this).activeMap;
}
void ZrDbLongTransaction::setActiveIdMap(ZrDbIdMapping* map)
{
    data(this).activeMap = map;
}
bool ZrDbLongTransaction::disallowDrawOrder() const
{
    return data(this).disallowsDrawOrder;
}
Zorv::ErrorStatus ZrDbLongTransaction::setDisallowDrawOrder(bool disallow)
{
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).disallowsDrawOrder = disallow;
    return status;
}
