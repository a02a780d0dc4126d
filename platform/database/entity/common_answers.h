// What entities of many classes answer alike.
#pragma once

#include <memory>
#include <vector>

#include "database/curves/snap_points.h"
#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

namespace zr
{

// All of it lies in that plane.
inline Zorv::ErrorStatus answerPlane(const ZrGePlane& own, ZrGePlane& plane, ZrDb::Planarity& planarity)
{
    plane = own;
    planarity = ZrDb::kPlanar;
    return Zorv::eOk;
}

// It snaps with its place alone.
inline Zorv::ErrorStatus answerInsertion(const ZrGePoint3d& place, int mode, ZrArray<ZrGePoint3d>& points)
{
    if (mode == SnapInsertion)
        points.append(place);
    return Zorv::eOk;
}

using StraightEdges = std::vector<std::unique_ptr<ZrGeCurve3d>>;
inline bool drawEdges(ZrGiWorldDraw& draw, const StraightEdges& edges)
{
    for (const auto& edge : edges) {
        const ZrGePoint3d ends[] = {edge->startPoint(), edge->endPoint()};
        draw.geometry().polyline(2, ends);
    }
    return true;
}

} // namespace zr
