/*
 * Reads polylines of three classes into one SplineFrame of world points and lays splines along it.
 * makeSpline() opens the polyline, splineOf() gets its frame from frameOf() and builds the curve,
 * and makeSpline() then either puts the result in the polyline's place or adds it to the drawing.
 * A curve that is no polyline, or has too few points, comes back as an empty result at each stage.
 */
#include "splines/polyline_frame.h"

#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "geometry/matrices.h"
#include "regeneration/append.h"
#include "trimming/joining.h"
#include "variables/system_variables.h"

namespace
{
// Without those that a fit has made.
template <class Vertex, class Polyline>
SplineFrame frameOfVertices(const Polyline& polyline, const ZrGeMatrix3d& toWorld, double elevation)
{
    SplineFrame frame;
    frame.isClosed = polyline.isClosed();
    const std::unique_ptr<ZrDbObjectIterator> walk(polyline.vertexIterator());
    for (; !walk->done(); walk->step())
        if (const auto* const vertex = Vertex::cast(walk->entity());
            vertex && vertex->vertexType() < ZrDbVertex::kSplineFit)
            frame.points.push_back(toWorld * (vertex->position() + ZrGeVector3d(0, 0, elevation)));
    return frame;
}
} // namespace

std::optional<SplineFrame> frameOf(const ZrDbCurve& curve)
{
    if (const auto* const light = ZrDbPolyline::cast(&curve)) {
        // fitDegree stays 0 for this class, so splineOf() refuses it for the Fit method.
        SplineFrame frame;
        frame.isClosed = light->isClosed();
        frame.points.resize(light->numVerts());
        for (unsigned i = 0; i < light->numVerts(); ++i)
            light->getPointAt(i, frame.points[i]);
        return frame;
    }
    if (const auto* const flat = ZrDb2dPolyline::cast(&curve)) {
        ZrGeMatrix3d toWorld;
        flat->getEcs(toWorld);
        SplineFrame frame = frameOfVertices<ZrDb2dVertex>(*flat, toWorld, flat->elevation());
        // The type's number serves as the degree, and types below kQuadratic count as no spline.
        frame.fitDegree = flat->polyType() >= ZrDb2dPolyline::kQuadratic ? flat->polyType() : 0;
        return frame;
    }
    if (const auto* const inSpace = ZrDb3dPolyline::cast(&curve)) {
        SplineFrame frame = frameOfVertices<ZrDb3dPolylineVertex>(*inSpace, ZrGeMatrix3d::kIdentity, 0);
        // The numbers of the 3D types lie one below the degree, hence the 1 added.
        frame.fitDegree = inSpace->polyType() == ZrDb3dPolyline::kNoFit ? 0 : inSpace->polyType() + 1;
        return frame;
    }
    return {};
}

static std::unique_ptr<ZrDbSpline> splineOf(const ZrDbCurve& polyline, SplineDesign::Method method)
{
    const std::optional<SplineFrame> frame = frameOf(polyline);
    const bool isFit = method == SplineDesign::Fit;
    constexpr int usualDegree = 3;
    // The count is tested before front() and back() are used below, which need at least one point.
    if (!frame || frame->points.size() < 2 || (isFit && frame->fitDegree == 0))
        return nullptr;
    std::vector<ZrGePoint3d> points = frame->points;
    // A closed polyline doesn't repeat its first vertex, but the curve needs it: a square's 4
    // vertices become 5 points. If the ends already meet, a second copy would double the point.
    if (frame->isClosed && !isSamePlace(points.front(), points.back()))
        points.push_back(points.front());
    // SPLPERIODIC counts for control points alone; a fitted spline is periodic whatever it says.
    const bool isPeriodic = isFit || getSysVarInt(L"SPLPERIODIC") != 0;
    auto spline = std::make_unique<ZrDbSpline>(
        curveAlong(std::move(points), isFit ? frame->fitDegree : usualDegree, frame->isClosed, isPeriodic));
    spline->setPropertiesFrom(&polyline);
    spline->copyXData(&polyline);
    return spline->isNull() ? nullptr : std::move(spline);
}

ZrDbObjectId makeSpline(ZrDbObjectId id, SplineDesign::Method method, bool replaces)
{
    std::unique_ptr<ZrDbSpline> spline;
    // The polyline is open just within this statement, so it is closed again before becomeAnew()
    // works on the same id.
    if (const ZrDbObjectPointer<ZrDbCurve> polyline(id, ZrDb::kForWrite); polyline)
        spline = splineOf(*polyline, method);
    if (!spline)
        return {};
    // The object keeps its id here, so references to it still hold.
    if (replaces)
        return becomeAnew(id, *spline) ? id : ZrDbObjectId();
    // The drawing owns an object once it is appended, so the unique_ptr has to let go of it.
    ZrDbSpline* const made = spline.release();
    return apndrZrDbEntity(made) == Zorv::eOk ? made->objectId() : ZrDbObjectId();
}
