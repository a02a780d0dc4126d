// Looking at and changing all vertices of an owner, in a drawing or not.
#pragma once

#include <vector>

#include "database/entity/parts.h"
#include "database/open_objects.h"
#include "database/polylines/fitting.h"
#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_data.h"

namespace zr
{

inline bool isCornerOfFit(const ZrDbVertex& vertex)
{
    return vertex.vertexType() < ZrDbVertex::kSplineFit;
}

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

// Of the counted vertices those with these numbers.
template <class Vertex, class IsCounted>
Zorv::ErrorStatus moveCounted(const Parts& parts, const ZrArray<int>& indices, const ZrGeVector3d& offset,
                              const IsCounted& isCounted)
{
    int number = 0;
    return changeEach<Vertex>(parts, [&](Vertex& vertex) {
        if (isCounted(vertex) && indices.contains(number++))
            vertex.setPosition(vertex.position() + offset);
    });
}

template <class Vertex>
Zorv::ErrorStatus moveDrawn(const Parts& parts, const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return moveCounted<Vertex>(parts, indices, offset, [](const Vertex& vertex) {
        return vertex.vertexType() != ZrDbVertex::kFrame;
    });
}

// Those to which a curve was fitted. None: it isn't fitted, or its file lacks them, or doesn't tell them from
// what the fit has made.
template <class Vertex> std::vector<ZrGePoint3d> cornersOfFit(const VertexOwnerData& owner)
{
    std::vector<ZrGePoint3d> corners;
    bool hasOthers = false;
    for (std::size_t i = 0; owner.type != 0 && i < owner.vertices.count(); ++i)
        if (const Vertex* const vertex = Vertex::cast(owner.vertices.at(i)); vertex && isCornerOfFit(*vertex))
            corners.push_back(vertex->position());
        else
            hasOthers = hasOthers || vertex;
    return hasOthers ? corners : std::vector<ZrGePoint3d>();
}

// A fitted curve goes where its corners are taken.
template <class Vertex>
Zorv::ErrorStatus stretch(ZrDbEntity& curve, const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const auto& owner = static_cast<const VertexOwnerData&>(*curve.imp());
    if (cornersOfFit<Vertex>(owner).empty())
        return moveDrawn<Vertex>(owner.vertices, indices, offset);
    const Zorv::ErrorStatus status = moveCounted<Vertex>(owner.vertices, indices, offset, isCornerOfFit);
    return status == Zorv::eOk ? fitAgain(curve) : status;
}

inline void appendLoose(Parts& parts, ZrDbEntity* owner, ZrDbEntity* vertex)
{
    if (parts.insert(owner, parts.count(), vertex) == Zorv::eOk && vertex->database())
        vertex->close();
}

} // namespace zr
