/*
 * Reads the vertices that shape a polyline, in world coordinates, from three polyline classes.
 * frameOf tries one cast after another: ZrDbPolyline gives its points by index, while the other
 * two share a template that walks their vertex objects. Other curves give an empty optional.
 */
#include "splines/polyline_frame.h"

#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "geometry/matrices.h"

namespace
{
// Without those that a fit has made.
template <class Vertex, class Polyline>
PolylineFrame frameOfVertices(const Polyline& polyline, const ZrGeMatrix3d& toWorld, double elevation)
{
    PolylineFrame frame;
    frame.isClosed = polyline.isClosed();
    const std::unique_ptr<ZrDbObjectIterator> walk(polyline.vertexIterator());
    // The comparison relies on the order of the vertex types. Elevation is added before the
    // transform, as it runs along the polyline's own z axis.
    for (; !walk->done(); walk->step())
        if (const auto* const vertex = Vertex::cast(walk->entity());
            vertex && vertex->vertexType() < ZrDbVertex::kSplineFit)
            frame.points.push_back(toWorld * (vertex->position() + ZrGeVector3d(0, 0, elevation)));
    return frame;
}
} // namespace

std::optional<PolylineFrame> frameOf(const ZrDbCurve& curve)
{
    if (const auto* const light = ZrDbPolyline::cast(&curve)) {
        PolylineFrame frame;
        frame.isClosed = light->isClosed();
        frame.points.resize(light->numVerts());
        for (unsigned i = 0; i < light->numVerts(); ++i)
            light->getPointAt(i, frame.points[i]);
        return frame;
    }
    if (const auto* const flat = ZrDb2dPolyline::cast(&curve)) {
        ZrGeMatrix3d toWorld;
        flat->getEcs(toWorld);
        PolylineFrame frame = frameOfVertices<ZrDb2dVertex>(*flat, toWorld, flat->elevation());
        // From kQuadratic on, the number of the type serves as the degree itself; lower types show
        // no spline and give 0.
        frame.fitDegree = flat->polyType() >= ZrDb2dPolyline::kQuadratic ? flat->polyType() : 0;
        return frame;
    }
    if (const auto* const inSpace = ZrDb3dPolyline::cast(&curve)) {
        PolylineFrame frame = frameOfVertices<ZrDb3dPolylineVertex>(*inSpace, ZrGeMatrix3d::kIdentity, 0);
        // Here the types are numbered one below the degree, so type 1 gives degree 2.
        frame.fitDegree = inSpace->polyType() == ZrDb3dPolyline::kNoFit ? 0 : inSpace->polyType() + 1;
        return frame;
    }
    return {};
}
