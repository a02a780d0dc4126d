// Looking at and changing all vertices of an owner, in a drawing or not.
#pragma once

#include "database/entity/parts.h"
#include "database/open_objects.h"
#include "database/polylines/vertex_data.h"

namespace zr
{

// visit(vertex) for those that are drawn, in their order.
template <class Vertex, class Visit> void forEachDrawn(const Parts& parts, const Visit& visit)
{
    for (std::size_t i = 0; i < parts.count(); ++i)
        if (Vertex* const vertex = Vertex::cast(parts.at(i));
            vertex && vertex->vertexType() != ZrDbVertex::kFrame)
            visit(*vertex);
}

// change(vertex), each open for writing meanwhile.
template <class Vertex, class Change> Zorv::ErrorStatus changeEach(const Parts& parts, const Change& change)
{
    for (std::size_t i = 0; i < parts.count(); ++i) {
        Vertex* const vertex = Vertex::cast(parts.at(i));
        if (!vertex)
            continue;
        ZrDbObjectPointer<Vertex> open;
        if (vertex->database() && open.open(vertex->objectId(), ZrDb::kForWrite) != Zorv::eOk)
            return open.openStatus();
        change(*vertex);
    }
    return Zorv::eOk;
}

// Of the drawn vertices those with these numbers.
template <class Vertex>
Zorv::ErrorStatus moveDrawn(const Parts& parts, const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    int number = 0;
    return changeEach<Vertex>(parts, [&](Vertex& vertex) {
        if (vertex.vertexType() != ZrDbVertex::kFrame && indices.contains(number++))
            vertex.setPosition(vertex.position() + offset);
    });
}

inline void appendLoose(Parts& parts, ZrDbEntity* owner, ZrDbEntity* vertex)
{
    if (parts.insert(owner, parts.count(), vertex) == Zorv::eOk && vertex->database())
        vertex->close();
}

} // namespace zr
