/*
 * Turns a closed planar curve that crosses itself into a rim and the areas within it. The curve is
 * laid flat and split into pieces, a curve net finds the loops, and each loop goes back to world
 * space and becomes a database curve again. An empty result, with a null rim, stands for every
 * curve that doesn't qualify.
 */
#include "trimming/private/outer_outline.h"

#include "database/curve_conversion.h"
#include "database/curves/curve_pieces.h"
#include "database/ZrDbPolyline.h"
#include "geometry/area.h"
#include "geometry/composite.h"
#include "geometry/curve_net.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"

namespace
{

zr::CurveNet netOf(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    // The net works in plane coordinates, so `wholeOf` has to undo this with the same plane.
    const std::unique_ptr<ZrGeCurve3d> flat(curve.transformedCopy(ZrGeMatrix3d::worldToPlane(plane)));
    std::vector<zr::NetCurve> pieces;
    for (auto& piece : zr::flattened(*flat))
        pieces.emplace_back(std::move(piece), pieces.size());
    return zr::CurveNet(std::move(pieces));
}

ZrGeCompositeCurve3d wholeOf(const zr::CurveNet::Loop& loop, const ZrGePlane& plane)
{
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(plane);
    ZrGeCompositeCurve3d whole;
    for (const auto& each : loop.curves)
        whole.append(std::unique_ptr<ZrGeCurve3d>(each->inSpace().transformedCopy(toWorld)));
    return whole;
}

std::unique_ptr<ZrDbCurve> drawn(const ZrGeCompositeCurve3d& outline, const ZrGeVector3d& normal,
                                 const ZrDbCurve& source)
{
    // The converter hands over a raw pointer, which the caller owns once it is wrapped at the end.
    // Thickness, linetype generation and widths carry over only from polyline to polyline.
    ZrDbCurve* made = nullptr;
    if (zrdbConvertGelibCurveToZrDbCurve(outline, made, &normal) != Zorv::eOk)
        return nullptr;
    auto* const polyline = ZrDbPolyline::cast(made);
    if (const auto* const old = ZrDbPolyline::cast(&source); old && polyline) {
        polyline->setThickness(old->thickness());
        polyline->setPlinegen(old->hasPlinegen());
        zr::takeWidths(*polyline, *old);
    }
    return std::unique_ptr<ZrDbCurve>(made);
}

} // namespace

CrossingOutline crossingOutlineOf(const ZrDbCurve& curve)
{
    const std::unique_ptr<ZrGeCurve3d> shape(curve.isClosed() ? curve.toGeCurve() : nullptr);
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // The order matters: `crossesItself` needs a shape that isn't null and a plane that `getPlane`
    // has filled.
    if (!shape || curve.getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar ||
        !zr::crossesItself(*shape, plane))
        return {};
    const zr::CurveNet net = netOf(*shape, plane);
    const std::vector<zr::CurveNet::Loop> rims = net.rims();
    if (rims.size() != 1)
        return {};
    const ZrGeCompositeCurve3d rim = wholeOf(rims.front(), plane);
    const ZrGeVector3d across = ZrGeMatrix3d::planeToWorld(plane) * ZrGeVector3d::kXAxis;
    // Two points of a closed rim lie at most half its length apart, so a whole length away is
    // outside. A square of side 10 gives 40, against 20 at most.
    CrossingOutline outline{drawn(rim, plane.normal(), curve),
                            {},
                            rim.evalPoint(rim.interval().lowerBound()) + across * rim.length()};
    constexpr double rounding = 1e-6;
    // A rim as long as the curve leaves no parts inside to divide it. With length 100, areas are
    // made only below 99.9999; one that can't be drawn or reversed is left out.
    if (outline.rim && rim.length() < (1 - rounding) * shape->length())
        for (const zr::CurveNet::Loop& area : net.areas())
            if (auto made = drawn(wholeOf(area, plane), plane.normal(), curve);
                made && made->reverseCurve() == Zorv::eOk)
                outline.areas.push_back(std::move(made));
    return outline;
}
