// What polylines and meshes with vertices of their own let one do with them. An added vertex stays open for
// writing when the owner is in a drawing.
#pragma once

#include "database/open_objects.h"
#include "database/ZrDbObjectIterator.h"
#include "database/ZrDbSequenceEnd.h"

namespace zr
{

// These functions take plain entities, so the template below only forwards to them and the work
// isn't repeated for every pair of owner and vertex types.
Zorv::ErrorStatus addVertex(ZrDbEntity* owner, ZrDbObjectId after, ZrDbEntity* vertex); // null: first
Zorv::ErrorStatus addVertex(ZrDbEntity* owner, const ZrDbEntity* after, ZrDbEntity* vertex);
Zorv::ErrorStatus appendVertex(ZrDbEntity* owner, ZrDbEntity* vertex);
Zorv::ErrorStatus removeVertex(ZrDbEntity* owner, const ZrDbEntity* vertex);
ZrDbObjectIterator* newVertexIterator(const ZrDbEntity* owner);
ZrDbObjectId sequenceEndOf(const ZrDbEntity* owner);

} // namespace zr

// The owner derives from this and names itself as Owner, so calls reach it without virtual
// functions. Vertex narrows what may be passed in: a polyline's vertex can't be put into a mesh by
// mistake, although the functions above would accept any entity.
template <class Owner, class Vertex> class ZrDbVertexOwner
{
public:
    ZrDbObjectIterator* vertexIterator() const { return zr::newVertexIterator(self()); } // the caller's
    Zorv::ErrorStatus appendVertex(Vertex* vertex) { return zr::appendVertex(self(), vertex); }
    Zorv::ErrorStatus appendVertex(ZrDbObjectId& id, Vertex* vertex)
    {
        const Zorv::ErrorStatus status = appendVertex(vertex);
        // The vertex is asked for its id only after it was added. On failure the caller's id
        // becomes null, so an old value can't be mistaken for the new vertex.
        id = status == Zorv::eOk ? vertex->objectId() : ZrDbObjectId();
        return status;
    }
    // Null: before the first.
    Zorv::ErrorStatus insertVertexAt(ZrDbObjectId after, Vertex* vertex)
    {
        return zr::addVertex(self(), after, vertex);
    }
    Zorv::ErrorStatus insertVertexAt(ZrDbObjectId& id, ZrDbObjectId after, Vertex* vertex)
    {
        const Zorv::ErrorStatus status = insertVertexAt(after, vertex);
        id = status == Zorv::eOk ? vertex->objectId() : ZrDbObjectId();
        return status;
    }
    Zorv::ErrorStatus insertVertexAt(const Vertex* after, Vertex* vertex)
    {
        return zr::addVertex(self(), after, vertex);
    }
    Zorv::ErrorStatus removeVertex(const Vertex* vertex) { return zr::removeVertex(self(), vertex); }
    Zorv::ErrorStatus openSequenceEnd(ZrDbSequenceEnd*& end, ZrDb::OpenMode mode) const
    {
        return zrdbOpenObject(end, zr::sequenceEndOf(self()), mode);
    }

private:
    // With a private constructor and Owner as the only friend, a class that names another one as
    // Owner can't construct this base. That keeps the casts in self() valid.
    friend Owner;
    ZrDbVertexOwner() = default;

    const Owner* self() const { return static_cast<const Owner*>(this); }
    Owner* self() { return static_cast<Owner*>(this); }
};
