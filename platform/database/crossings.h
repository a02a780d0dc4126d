// Where the edges of one entity meet those of many others, of which only the near ones are looked at.
#pragma once

#include <optional>

#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "geometry/plane.h"

class EntityCrossings
{
public:
    // With a plane: where they seem to meet when seen upright on it.
    EntityCrossings(std::vector<std::unique_ptr<ZrGeCurve3d>> edges, const ZrGePlane* plane);
    ~EntityCrossings();
    EntityCrossings(const EntityCrossings&) = delete;
    EntityCrossings& operator=(const EntityCrossings&) = delete;

    // Places on the own edges, appended; a corner counts once.
    void add(std::vector<std::unique_ptr<ZrGeCurve3d>> others, ZrArray<ZrGePoint3d>& points) const;

private:
    class Edges;
    const std::unique_ptr<const Edges> m_edges;
    const std::optional<ZrGePlane> m_plane;
};
