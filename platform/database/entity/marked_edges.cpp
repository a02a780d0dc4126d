#include "database/entity/marked_edges.h"

#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "geometry/curves3d.h"

namespace
{

std::unique_ptr<ZrGeCurve3d> segmentOf(const ZrDbPolyline& polyline, unsigned index)
{
    ZrGeLineSeg3d line;
    ZrGeCircArc3d arc;
    if (polyline.segType(index) == ZrDbPolyline::kStraight && polyline.getLineSegAt(index, line) == Zorv::eOk)
        return std::make_unique<ZrGeLineSeg3d>(line);
    if (polyline.segType(index) == ZrDbPolyline::kCurved && polyline.getArcSegAt(index, arc) == Zorv::eOk)
        return std::make_unique<ZrGeCircArc3d>(arc);
    return nullptr;
}

} // namespace

std::vector<std::unique_ptr<ZrGeCurve3d>> zr::edgesAt(const ZrDbEntity& entity, long long marker)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if (marker > 0) {
        if (const auto* const old = ZrDb2dPolyline::cast(&entity))
            return edgesAt(*old->drawnPolyline(), marker);
        const auto* const polyline = ZrDbPolyline::cast(&entity);
        if (auto segment = polyline ? segmentOf(*polyline, static_cast<unsigned>(marker - 1)) : nullptr) {
            edges.push_back(std::move(segment));
            return edges;
        }
    }
    entity.getEdges(edges);
    return edges;
}

bool zr::drawsEdgesApart(const ZrDbEntity& entity)
{
    return entity.isKindOf(ZrDbPolyline::desc()) || entity.isKindOf(ZrDb2dPolyline::desc());
}
