#include "solidediting/private/made_curves.h"

#include "database/curve_conversion.h"
#include "database/curve_joining.h"
#include "geometry/curves3d.h"

Curve curveOf(const ZrGeCurve3d& curve, const ZrGeVector3d* normal)
{
    ZrDbCurve* made = nullptr;
    zrdbConvertGelibCurveToZrDbCurve(curve, made, normal);
    return Curve(made);
}

std::vector<Curve> curvesOf(const zr::FaceCurves& curves, const ZrGeVector3d* normal)
{
    std::vector<Curve> made;
    for (const auto& each : curves)
        if (Curve curve = curveOf(*each, normal))
            made.push_back(std::move(curve));
    return made;
}

Curve polylineOf(const std::vector<Curve>& curves)
{
    ZrArray<ZrDbEntity*> borrowed;
    for (const Curve& curve : curves)
        borrowed.append(curve.get());
    ZrDbEntity* made = nullptr;
    zrdbJoinEntities(borrowed, made);
    return Curve(ZrDbCurve::cast(made));
}

std::vector<Curve> merged(std::vector<Curve> curves)
{
    if (Curve whole = curves.size() > 1 ? polylineOf(curves) : nullptr) {
        curves.clear();
        curves.push_back(std::move(whole));
    }
    return curves;
}
