/*
 * Reads a long stretch of an exchange file ahead of its caller and hands out the objects one at a
 * time. The stretch is split where objects begin, and parallel workers make the plain entities,
 * merely looking things up in the drawing. Other objects, and entities that name something the
 * drawing lacks, stay groups for the caller. Both sides know an object by its offset behind its
 * type group, and the caller has to ask in rising order, since the place in the pieces only moves
 * forward.
 */
#include "database/exchange/objects_ahead.h"

#include <algorithm>
#include <utility>

#include "database/exchange/object_reader.h"
#include "database/exchange/others/originals.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"
#include "pal/workers.h"

namespace zr
{

bool readGroups(GroupReader& in, Group& next, std::vector<Group>& groups)
{
    // Each is read where it stays: a processor waits before it copies what was written just now.
    for (;;) {
        // Comments, the next type and a failed read land in the list as well, and are taken off
        // its end below.
        Group& group = groups.emplace_back();
        const bool isRead = in.next(group);
        if (isRead && group.code != 0 && group.code != commentCode)
            continue;
        next = group;
        groups.pop_back();
        if (!isRead || next.code == 0)
            return isRead;
    }
}

void completeObject(ObjectGroups& object, OwnGroups own)
{
    takeBackOwnObject(object, own);
    object.findParts();
    takeBackOwnGroups(object, own);
}

namespace
{

// Finds what is there already, and makes nothing.
class Lookup : public ObjectFinder
{
public:
    explicit Lookup(ZrDbImpDatabase& drawing) : m_drawing(drawing) {}

    // Asking clears the flag, so it has to be asked after each object, or a miss would be blamed
    // on the next one.
    bool hasMissed() { return std::exchange(m_hasMissed, false); } // something, since it was asked last

    ZrDbStub* byHandle(std::uint64_t handle) override { return note(m_drawing.find(handle)); }
    ZrDbStub* byName(SymbolKind kind, const ZrString& name) override
    {
        ZrDbStub* const table = m_drawing.table(kind);
        ZrDbObjectId id;
        if (table)
            static_cast<const ZrDbSymbolTable*>(table->object)->getAt(name, id);
        return note(id);
    }
    ZrDbStub* layer(std::string_view name) override
    {
        // A null is looked up again rather than taken from here, so that a missing layer can be
        // noted for the next object, too. The name is a view: its text has to outlive this
        // finder's use of it.
        if (!m_layer || name != m_layerName) {
            m_layerName = name;
            m_layer = ObjectFinder::layer(name);
        }
        return m_layer;
    }
    ZrDbDatabase* drawing() override { return m_drawing.database(); }

private:
    ZrDbStub* note(ZrDbStub* found)
    {
        m_hasMissed |= !found;
        return found;
    }

    ZrDbImpDatabase& m_drawing;
    std::string_view m_layerName;
    ZrDbStub* m_layer = nullptr;
    bool m_hasMissed = false;
};

// Their classes only keep what they are given.
bool isPlain(const ObjectGroups& object, bool isForeign)
{
    static constexpr std::string_view types[] = {"LINE", "POINT", "CIRCLE", "ARC", "LWPOLYLINE"};
    return std::ranges::find(types, object.type()) != std::end(types) && !object.extensionDictionary &&
           object.reactors.empty() && object.bodyEnd == object.groups.size() &&
           !(isForeign && (saysMoreThanHeld(object) || hasKeptGroups(object)));
}

void findSpace(const ObjectGroups& object, Lookup& finder, ObjectAhead& ahead)
{
    constexpr int onSheet = 67;
    ahead.handle = object.handle;
    ZrDbStub* const owner = finder.byHandle(object.owner);
    // Asking first keeps a null owner from being followed, and clears the flag for the next
    // object. A missing owner costs the entity its space, not its existence.
    if (!finder.hasMissed() && ZrDbBlockTableRecord::cast(owner->objectInMemory()))
        ahead.space = owner;
    if (const Group* const group = ahead.space ? nullptr : object.find(onSheet))
        ahead.isOnSheet = group->integer;
}

// From the one whose type was read up to the one that begins at `end`.
std::vector<ObjectAhead> readPiece(GroupReader& in, Group type, std::size_t end, ObjectGroups object,
                                   Lookup finder, OwnGroups own, bool isForeign)
{
    std::vector<ObjectAhead> objects;
    constexpr std::size_t usual = 100; // bytes of a small one
    objects.reserve((end - std::min(end, in.offset())) / usual);
    // The offset is behind the type already. For a type that begins at `end` it is greater than
    // `end`, so that object falls to the next piece and isn't read twice.
    while (in.offset() <= end) {
        ObjectAhead& ahead = objects.emplace_back();
        ahead.at = in.offset();
        object.groups.assign(1, type);
        if (!readGroups(in, type, object.groups)) {
            objects.pop_back();
            break;
        }
        ahead.next = type;
        ahead.nextAt = in.offset();
        completeObject(object, own);
        if (isPlain(object, isForeign))
            ahead.entity.reset(makeEntity(object, finder));
        // An entity made with a miss lacks something it refers to: its groups are handed over
        // instead.
        if (finder.hasMissed())
            ahead.entity.reset();
        if (ahead.entity)
            findSpace(object, finder, ahead);
        else
            ahead.groups = std::make_unique<ObjectGroups>(object);
    }
    return objects;
}

} // namespace

void ObjectsAhead::read(const GroupReader& in, const Group& type, const ObjectGroups& like, bool isForeign)
{
    constexpr std::size_t size = 1 << 16, most = 128; // small pieces end at about the same time
    std::vector<std::size_t> ends;
    m_begin = m_end = in.offset();
    // Up to 128 pieces of 65536 bytes, each stretched to where the next object is found: some 8 MB
    // at a time.
    while (ends.size() < most && m_end < in.file().size())
        ends.push_back(m_end = in.findObject(m_end + size));
    // Done here, on one thread, so that the workers' lookups have nothing left to enter.
    for (const ExchangeTable& each : exchangeTables()) // they enter their newest records when somebody looks
        if (ZrDbStub* const table = m_drawing.table(each.kind))
            static_cast<const ZrDbSymbolTable*>(table->object)->has(L"");
    m_pieces.clear();
    m_pieces.resize(ends.size());
    // New readers go behind the old ones, which stay, as groups handed out earlier may refer to
    // their names. They are there before the workers start, so the deque doesn't change under
    // them.
    const std::size_t firstReader = m_readers.size();
    m_readers.resize(firstReader + ends.size(), in);
    parallel(ends.size(), [&](std::size_t i) {
        GroupReader& reader = m_readers[firstReader + i];
        Group first = type;
        if (i > 0)
            reader.moveTo(ends[i - 1]);
        if (i == 0 || reader.next(first))
            m_pieces[i] = readPiece(reader, first, ends[i], like, Lookup(m_drawing), m_own, isForeign);
    });
    m_piece = m_object = 0;
}

ObjectAhead* ObjectsAhead::find(const GroupReader& in, const Group& type, const ObjectGroups& like,
                                bool isForeign)
{
    const std::size_t at = in.offset();
    if (at < m_begin || at > m_end)
        read(in, type, like, isForeign);
    for (; m_piece < m_pieces.size(); ++m_piece, m_object = 0) {
        std::vector<ObjectAhead>& objects = m_pieces[m_piece];
        while (m_object < objects.size() && objects[m_object].at < at)
            ++m_object;
        if (m_object == objects.size())
            continue;
        ObjectAhead& next = objects[m_object];
        // Null, too, if the offset lies between the objects read, or if entity and groups have
        // both been taken.
        return next.at == at && (next.entity || next.groups) ? &next : nullptr;
    }
    return nullptr;
}

} // namespace zr
