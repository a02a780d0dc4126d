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

// Nothing: there are several, or some of the curve lies inside.
std::unique_ptr<ZrGeCurve3d> rimOf(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    const std::unique_ptr<ZrGeCurve3d> flat(curve.transformedCopy(ZrGeMatrix3d::worldToPlane(plane)));
    std::vector<zr::NetCurve> pieces;
    for (auto& piece : zr::flattened(*flat))
        pieces.emplace_back(std::move(piece), pieces.size());
    const std::vector<zr::CurveNet::Loop> rims = zr::CurveNet(std::move(pieces)).rims();
    if (rims.size() != 1)
        return nullptr;
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(plane);
    auto rim = std::make_unique<ZrGeCompositeCurve3d>();
    for (const auto& each : rims.front().curves)
        rim->append(std::unique_ptr<ZrGeCurve3d>(each->inSpace().transformedCopy(toWorld)));
    constexpr double rounding = 1e-6;
    return rim->length() < (1 - rounding) * curve.length() ? nullptr : std::move(rim);
}

} // namespace

std::unique_ptr<ZrDbCurve> outerOutlineOf(const ZrDbCurve& curve)
{
    const std::unique_ptr<ZrGeCurve3d> shape(curve.isClosed() ? curve.toGeCurve() : nullptr);
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (!shape || curve.getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar ||
        !zr::crossesItself(*shape, plane))
        return nullptr;
    const std::unique_ptr<ZrGeCurve3d> rim = rimOf(*shape, plane);
    const ZrGeVector3d normal = plane.normal();
    ZrDbCurve* made = nullptr;
    if (!rim || zrdbConvertGelibCurveToZrDbCurve(*rim, made, &normal) != Zorv::eOk)
        return nullptr;
    auto* const polyline = ZrDbPolyline::cast(made);
    if (const auto* const source = ZrDbPolyline::cast(&curve); source && polyline) {
        polyline->setThickness(source->thickness());
        polyline->setPlinegen(source->hasPlinegen());
        zr::takeWidths(*polyline, *source);
    }
    return std::unique_ptr<ZrDbCurve>(made);
}
