/*
 * Tilts the plane of a polyline when corners are led out of it, and counts flat objects that
 * stayed in theirs. turnWithCorners works on a copy of the corners in world coordinates and
 * changes the polyline once a new plane is certain, so wherever it returns false the object is
 * untouched. HeldInPlane gathers over many objects and speaks once, in tell.
 */
#include "selection/turned_outlines.h"

#include <cmath>

#include "application/say.h"
#include "database/ZrDbPolyline.h"
#include "geometry/composite.h"
#include "requests/meant_places.h"
#include "selection/message_names.h"
#include "selection/ways_on_slopes.h"

static std::vector<ZrGePoint3d> cornersOf(const ZrDbPolyline& polyline)
{
    std::vector<ZrGePoint3d> corners(polyline.numVerts());
    for (unsigned i = 0; i < corners.size(); ++i)
        polyline.getPointAt(i, corners[i]);
    return corners;
}

static bool hasArcs(const ZrDbPolyline& polyline)
{
    double bulge = 0;
    for (unsigned i = 0; i < polyline.numVerts(); ++i)
        if (polyline.getBulgeAt(i, bulge) == Zorv::eOk && bulge != 0)
            return true;
    return false;
}

// As near to the old one as it can be. None: they lie in no plane.
static std::optional<ZrGeVector3d> normalThrough(const std::vector<ZrGePoint3d>& corners,
                                                 const ZrGeVector3d& before)
{
    ZrGeTol rounding; // far from the origin
    rounding.setEqualPoint(1e-6);
    ZrGeCompositeCurve3d outline;
    for (std::size_t i = 1; i < corners.size(); ++i)
        outline.append(std::make_unique<ZrGeLineSeg3d>(corners[i - 1], corners[i]));
    ZrGeLine3d line;
    ZrGePlane plane;
    ZrGeVector3d normal;
    // Corners in one line fit many planes. Taking the part of the old normal along the line away
    // leaves the nearest: (0, 0, 1) with a line along (0.8, 0, 0.6) gives (-0.48, 0, 0.64), and
    // (-0.6, 0, 0.8) at length 1. A line along the old normal leaves nothing, hence none.
    if (outline.numCurves() > 0 && outline.isLinear(line, rounding))
        normal = before - line.direction() * before.dotProduct(line.direction());
    else if (outline.numCurves() > 0 && outline.isPlanar(plane, rounding))
        normal = plane.normal() * (plane.normal().dotProduct(before) < 0 ? -1 : 1);
    return normal.isZeroLength() ? std::nullopt : std::optional(normal.normal());
}

bool turnWithCorners(ZrDbEntity& object, const ZrArray<int>& moved, const ZrGeMatrix3d& matrix)
{
    auto* const polyline = ZrDbPolyline::cast(&object);
    if (!polyline || facesUser(polyline->normal()) || hasArcs(*polyline))
        return false;
    std::vector<ZrGePoint3d> corners = cornersOf(*polyline);
    bool isLedOff = false;
    for (const int index : moved) {
        ZrGePoint3d& corner = corners[static_cast<std::size_t>(index)];
        const ZrGePoint3d before = corner;
        corner.transformBy(matrix);
        isLedOff = isLedOff || !keepsSlope(polyline->normal(), corner - before);
    }
    if (!isLedOff)
        return false;
    const std::optional<ZrGeVector3d> normal = normalThrough(corners, polyline->normal());
    if (!normal || normal->isParallelTo(polyline->normal()))
        return false;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(*normal);
    polyline->setNormal(*normal);
    // The corners lie in one plane, so the first one's height above it holds for all.
    polyline->setElevation((toPlane * corners[0]).z);
    // Corners that weren't moved are written too, because their coordinates in the new plane
    // differ from those in the old.
    for (unsigned i = 0; i < corners.size(); ++i) {
        const ZrGePoint3d corner = toPlane * corners[i];
        polyline->setPointAt(i, {corner.x, corner.y});
    }
    return true;
}

void HeldInPlane::count(const std::optional<ZrGePlane>& before, const ZrDbEntity& now,
                        const ZrGeVector3d& way)
{
    // Without a plane the zero vector makes isLedOff false, so the method returns before `before`
    // is read again below.
    const ZrGeVector3d normal = before ? before->normal() : ZrGeVector3d();
    const bool isLedOff =
        std::fabs(way.dotProduct(normal)) > ZrGeContext::gTol.equalPoint() && !keepsSlope(normal, way);
    // Who snaps to something above a floor plan means what lies below it.
    if (!isLedOff || (facesUser(normal) && !isHeightTyped()))
        return;
    const std::optional<ZrGePlane> plane = planeOfFlat(now);
    m_count += plane && plane->isCoplanarTo(*before);
}

void HeldInPlane::tell() const
{
    if (m_count > 0)
        sayLoss(Message::HeldInTheirPlane, m_count);
}
