#include "polylines/private/PolylineFrame.h"

#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "geometry/matrices.h"

namespace
{
template <class Vertex, class Polyline, class Visit>
void forEachVertex(const Polyline& polyline, const Visit& visit)
{
    const std::unique_ptr<ZrDbObjectIterator> walk(polyline.vertexIterator());
    for (; !walk->done(); walk->step())
        if (const auto* const vertex = Vertex::cast(walk->entity()); vertex)
            visit(*vertex);
}
} // namespace

PolylineFrame::PolylineFrame(const ZrDbCurve& polyline) : isClosed(polyline.isClosed())
{
    if (const auto* const inSpace = ZrDb3dPolyline::cast(&polyline)) {
        m_isFlat = false;
        m_fit = inSpace->polyType();
        forEachVertex<ZrDb3dPolylineVertex>(*inSpace, [&](const ZrDb3dPolylineVertex& vertex) {
            if (vertex.vertexType() != ZrDbVertex::kSplineFit)
                corners.push_back({vertex.position(), 0, 0, 0, {}});
        });
        return;
    }
    if (const auto* const light = ZrDbPolyline::cast(&polyline)) {
        m_isLight = true;
        m_normal = light->normal();
        for (unsigned i = 0; i < light->numVerts(); ++i) {
            Corner& corner = corners.emplace_back();
            light->getPointAt(i, corner.place);
            light->getBulgeAt(i, corner.bulge);
            light->getWidthsAt(i, corner.startWidth, corner.endWidth);
        }
        return;
    }
    const ZrDb2dPolyline& old = *ZrDb2dPolyline::cast(&polyline);
    m_fit = old.polyType();
    m_normal = old.normal();
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(m_normal);
    forEachVertex<ZrDb2dVertex>(old, [&](const ZrDb2dVertex& vertex) {
        if (vertex.vertexType() == ZrDbVertex::kCurveFit) // takes half of the segment before it
            corners.back().endWidth = vertex.endWidth();
        if (vertex.vertexType() >= ZrDbVertex::kSplineFit)
            return;
        const ZrGePoint3d at = vertex.position();
        corners.push_back({toWorld * ZrGePoint3d(at.x, at.y, old.elevation()),
                           m_fit == ZrDb2dPolyline::kNoFit ? vertex.bulge() : 0, vertex.startWidth(),
                           vertex.endWidth(),
                           vertex.hasTangent() ? std::optional(vertex.tangent()) : std::nullopt});
    });
}

std::unique_ptr<ZrDbCurve> PolylineFrame::applied(const ZrDbCurve& source) const
{
    if (m_isFlat)
        return flat(source);
    ZrArray<ZrGePoint3d> points;
    for (const Corner& corner : corners)
        points.append(corner.place);
    auto made = std::make_unique<ZrDb3dPolyline>(static_cast<ZrDb3dPolyline::Fit>(m_fit), points, isClosed);
    made->setPropertiesFrom(&source);
    return made;
}

std::unique_ptr<ZrDbCurve> PolylineFrame::flat(const ZrDbCurve& source) const
{
    std::unique_ptr<ZrDbPolyline> light;
    if (const auto* const old = ZrDb2dPolyline::cast(&source))
        light = old->drawnPolyline();
    else
        light.reset(ZrDbPolyline::cast(source.clone()));
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_normal);
    light->reset(false, static_cast<unsigned>(corners.size()));
    for (const Corner& corner : corners) {
        const ZrGePoint3d at = toPlane * corner.place;
        light->addVertexAt(light->numVerts(), {at.x, at.y}, corner.bulge, corner.startWidth, corner.endWidth);
    }
    light->setClosed(isClosed);
    const bool hasDirections =
        std::ranges::any_of(corners, [](const Corner& corner) { return corner.direction.has_value(); });
    ZrDb2dPolyline* made = nullptr;
    if ((m_isLight && !hasDirections) || light->convertTo(made, false) != Zorv::eOk)
        return light;
    std::unique_ptr<ZrDb2dPolyline> old(made);
    auto next = corners.begin();
    const std::unique_ptr<ZrDbObjectIterator> walk(old->vertexIterator());
    for (; !walk->done() && next != corners.end(); walk->step())
        if (auto* const vertex = ZrDb2dVertex::cast(walk->entity()); vertex)
            if (const std::optional<double> direction = next++->direction; direction) {
                vertex->setTangent(*direction);
                vertex->useTangent();
            }
    if (m_fit == ZrDb2dPolyline::kArcs)
        old->curveFit();
    else if (m_fit != ZrDb2dPolyline::kNoFit)
        old->splineFit(static_cast<ZrDb2dPolyline::Fit>(m_fit), 0);
    return old;
}
