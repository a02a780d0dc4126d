/*
 * Turns the flat vertices, bulges and widths of a polyline into points and curves in space.
 * Vertices are held in the plane of the normal, and elevation lifts them along it. segment()
 * builds one line or arc from a vertex and the next, and getParamsAtPoint() searches these pieces.
 */
#include "database/ZrDbImpPolyline.h"

#include <cmath>
#include <memory>

#include "geometry/curves3d.h"

ZrDbBulgeArc::ZrDbBulgeArc(ZrGePoint2d from, ZrGePoint2d to, double bulge)
{
    const ZrGeVector2d chord = to - from;
    // The bulge is the tangent of a quarter of the sweep, and must not be zero here. From (0,0) to
    // (2,0) with bulge 0.5 the centre is (1,0.75), the radius 1.25 and the sweep about 106
    // degrees. A negative bulge puts the centre on the other side and makes the sweep negative.
    center = from + chord / 2 + chord.perpVector() * ((1 - bulge * bulge) / (4 * bulge));
    radius = chord.length() * (1 + bulge * bulge) / (4 * std::fabs(bulge));
    startAngle = (from - center).angle();
    sweep = 4 * std::atan(bulge);
}

ZrGeMatrix3d ZrDbImpPolyline::toWorld() const
{
    ZrGeMatrix3d matrix = ZrGeMatrix3d::planeToWorld(extruded.normal());
    return matrix.setTranslation(extruded.normal() * elevation);
}

ZrGePoint3d ZrDbImpPolyline::worldPoint(std::size_t i) const
{
    // With this normal the plane's axes are those of the world, so the matrix can be spared.
    if (extruded.normal().z == 1)
        return {points[i].x, points[i].y, elevation};
    return toWorld() * ZrGePoint3d(points[i].x, points[i].y, 0);
}

ZrGePoint2d ZrDbImpPolyline::planePoint(const ZrGePoint3d& world) const
{
    // The height over the plane is dropped, so the elevation plays no part.
    const ZrGePoint3d point = ZrGeMatrix3d::worldToPlane(extruded.normal()) * world;
    return {point.x, point.y};
}

ZrDbImpPolyline::Widths ZrDbImpPolyline::widthsAt(std::size_t i) const
{
    const Widths& own = widths.at(i);
    // A negative width means that the vertex has none of its own; start and end are decided
    // separately.
    return {own.start < 0 ? constantWidth : own.start, own.end < 0 ? constantWidth : own.end};
}

void ZrDbImpPolyline::append(ZrGePoint2d point, double bulge, Widths width)
{
    points.push_back(point);
    // Taken after the point is added, so it is the index of the new vertex in the lists beside the
    // points.
    const std::size_t i = count() - 1;
    bulges.insert(i, bulge, count());
    widths.insert(i, width, count());
    identifiers.insert(i, 0, count());
}

ZrGeCurve3d* ZrDbImpPolyline::segment(std::size_t i) const
{
    const std::size_t j = next(i);
    const double bulge = bulges.at(i);
    // Equal neighbours would give an arc of radius zero, so they become a line without length.
    if (ZrDbBulgeArc::isStraight(bulge) || points[i].isEqualTo(points[j]))
        return new ZrGeLineSeg3d(worldPoint(i), worldPoint(j));
    const ZrDbBulgeArc arc(points[i], points[j], bulge);
    const ZrGeMatrix3d toWorld = this->toWorld();
    const ZrGePoint3d center = toWorld * ZrGePoint3d(arc.center.x, arc.center.y, 0);
    // The arc begins at vertex i and its angle runs upward from 0. A clockwise bulge is therefore
    // expressed by turning the normal over.
    return new ZrGeCircArc3d(center, bulge > 0 ? extruded.normal() : -extruded.normal(),
                             worldPoint(i) - center, arc.radius, 0, std::fabs(arc.sweep));
}

void ZrDbImpPolyline::getParamsAtPoint(const ZrGePoint3d& point, ZrArray<double>& params) const
{
    for (std::size_t i = 0; i < segments(); ++i) {
        const std::unique_ptr<ZrGeCurve3d> piece(segment(i));
        double t = 0;
        if (!piece->isOn(point, t))
            continue;
        // The whole part is the segment, the fraction the share of its range: halfway along
        // segment 2 is 2.5. On a closed outline the first vertex gives both 0 and the number of
        // segments.
        const double param = static_cast<double>(i) + t / piece->interval().upperBound();
        if (params.isEmpty() || std::fabs(params.last() - param) > 1e-9) // a vertex ends one and begins one
            params.append(param);
    }
}
