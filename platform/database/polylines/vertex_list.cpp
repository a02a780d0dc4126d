// The vertices of one owner in their order, and the walk from one to the next.
#include "database/entity/parts.h"
#include "database/polylines/vertex_data.h"
#include "database/vertex_walk.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"

using Status = Zorv::ErrorStatus;

// Copies the list, so vertices added to the owner later don't turn up in this walk. A pointer is
// kept just for parts without an id; the others are looked up by id when asked for.
ZrDbObjectIterator::ZrDbObjectIterator(const zr::Parts& parts)
{
    for (std::size_t i = 0; i < parts.count(); ++i) {
        const ZrDbObjectId id = parts.idAt(i);
        m_parts.push_back({id, id.isNull() ? parts.at(i) : nullptr});
    }
    start();
}

ZrDbEntity* ZrDbObjectIterator::entity() const
{
    // Valid only while done() is false, as m_at isn't checked here.
    const Part& part = m_parts[static_cast<std::size_t>(m_at)];
    if (part.loose)
        return part.loose;
    ZrDbStub* const stub = part.id;
    return ZrDbEntity::cast(stub->slowObject());
}

void ZrDbObjectIterator::start(bool atBeginning, bool skipErased)
{
    // The size becomes an int before 1 is taken off, so walking an empty list backwards starts at
    // -1 instead of wrapping round to a huge number.
    m_at = atBeginning ? 0 : static_cast<int>(m_parts.size()) - 1;
    skip(atBeginning, skipErased);
}

void ZrDbObjectIterator::step(bool forward, bool skipErased)
{
    m_at += forward ? 1 : -1;
    skip(forward, skipErased);
}

void ZrDbObjectIterator::skip(bool forward, bool skipErased)
{
    // Testing done() first keeps m_at within the list for the rest of the condition. Loose parts
    // have no id to ask, so they are never skipped.
    while (skipErased && !done() && !m_parts[static_cast<std::size_t>(m_at)].loose && objectId().isErased())
        m_at += forward ? 1 : -1;
}

namespace zr
{

static Status insert(ZrDbEntity* owner, std::size_t index, ZrDbEntity* vertex)
{
    // The owner has to be open for writing, and this is checked before its list is touched.
    if (const Status status = owner->assertWriteEnabled(); status != Zorv::eOk)
        return status;
    return owner->impEntity()->parts()->insert(owner, index, vertex);
}

Status addVertex(ZrDbEntity* owner, ZrDbObjectId after, ZrDbEntity* vertex)
{
    const Parts& parts = *owner->impEntity()->parts();
    // A null id means the front: the vertex goes in at 0.
    std::size_t i = 0;
    if (!after.isNull()) {
        while (i < parts.count() && parts.idAt(i) != after)
            ++i;
        // Compares first and steps afterwards, so an id found at 2 inserts at 3. Reaching the end
        // means that the id isn't in this owner.
        if (i++ == parts.count())
            return Zorv::eKeyNotFound;
    }
    return insert(owner, i, vertex);
}

Status addVertex(ZrDbEntity* owner, const ZrDbEntity* after, ZrDbEntity* vertex)
{
    const Parts& parts = *owner->impEntity()->parts();
    // indexOf() gives count() for a vertex that isn't there. Among 4 vertices a missing one leads
    // to 5, which is refused, and the last one to 4, which appends.
    const std::size_t i = after ? parts.indexOf(after) + 1 : 0;
    return i > parts.count() ? Zorv::eKeyNotFound : insert(owner, i, vertex);
}

Status appendVertex(ZrDbEntity* owner, ZrDbEntity* vertex)
{
    return insert(owner, owner->impEntity()->parts()->count(), vertex);
}

Status removeVertex(ZrDbEntity* owner, const ZrDbEntity* vertex)
{
    if (const Status status = owner->assertWriteEnabled(); status != Zorv::eOk)
        return status;
    Parts& parts = *owner->impEntity()->parts();
    const std::size_t i = parts.indexOf(vertex);
    if (i == parts.count())
        return Zorv::eKeyNotFound;
    parts.remove(i);
    return Zorv::eOk;
}

ZrDbObjectIterator* newVertexIterator(const ZrDbEntity* owner)
{
    // The caller has to delete the iterator.
    return new ZrDbObjectIterator(*owner->impEntity()->parts());
}

ZrDbObjectId sequenceEndOf(const ZrDbEntity* owner)
{
    return owner->impEntity()->parts()->endId();
}

ZrDbEntity* ownerOf(const ZrDbVertex* vertex)
{
    // A vertex in no drawing has no owner id to follow, so its owner is kept as a plain pointer.
    if (!vertex->database())
        return dataOf(vertex).looseOwner;
    ZrDbStub* const owner = vertex->ownerId();
    return owner ? ZrDbEntity::cast(owner->slowObject()) : nullptr;
}

} // namespace zr

using zr::ownerOf;

namespace
{

bool isClosed(const ZrDbEntity* owner)
{
    // An owner that isn't a curve, such as a mesh, counts as open, so Round alone doesn't start
    // over there.
    const auto* const curve = ZrDbCurve::cast(owner);
    return curve && curve->isClosed();
}

} // namespace

// Starts from a vertex, or from the owner itself to get the first one, or the last when going
// backwards. A vertex with an id comes back open for reading and the caller has to close it; a
// loose one is handed out as it is.
Status getNextVertex(const ZrDbEntity* from, ZrDbVertex*& next, int mode, int* flags)
{
    next = nullptr;
    if (flags)
        *flags = 0;
    const ZrDbVertex* const vertex = ZrDbVertex::cast(from);
    const ZrDbEntity* const owner = vertex ? ownerOf(vertex) : from;
    const zr::Parts* const parts = owner ? owner->impEntity()->parts() : nullptr;
    if (!parts)
        return Zorv::eWrongKind;
    // Frame alone wants only frame vertices, Drawn or neither bit only the drawn ones, and both
    // bits together want either. Parts that aren't vertices, such as face records, are never
    // wanted.
    const auto isWanted = [&](std::size_t i) {
        const ZrDbVertex* const candidate = ZrDbVertex::cast(parts->at(i));
        return candidate && (candidate->vertexType() == ZrDbVertex::kFrame
                                 ? mode & VertexWalk::Frame
                                 : mode & VertexWalk::Drawn || !(mode & VertexWalk::Frame));
    };
    const int count = static_cast<int>(parts->count()), step = mode & VertexWalk::Backwards ? -1 : 1;
    const int first = step > 0 ? 0 : count - 1;
    const auto search = [&](int i) {
        while (i >= 0 && i < count && !isWanted(static_cast<std::size_t>(i)))
            i += step;
        return i >= 0 && i < count ? i : -1;
    };
    // From the last of 5 vertices this looks at 4 + 1 = 5, which is outside, and the search gives
    // -1.
    int found = search(vertex ? static_cast<int>(parts->indexOf(vertex)) + step : first);
    // Starting over makes sense only from a vertex; from the owner the whole list has been
    // searched already.
    if (found < 0 && vertex &&
        ((mode & VertexWalk::Round && isClosed(owner)) || mode & VertexWalk::AlwaysRound)) {
        // This can come back to the vertex it started from, if no other is wanted. The flag tells
        // a caller that the walk has begun anew, which it needs to end a loop.
        found = search(first);
        if (flags && found >= 0)
            *flags = 1;
    }
    if (found < 0)
        return Zorv::eNoMoreVertices;
    const ZrDbObjectId id = parts->idAt(static_cast<std::size_t>(found));
    if (!id.isNull())
        return zrdbOpenObject(next, id, ZrDb::kForRead);
    next = ZrDbVertex::cast(parts->at(static_cast<std::size_t>(found)));
    return Zorv::eOk;
}
