// In which plane a curve is offset, and on which side of it a point lies there.
#pragma once

#include "database/ZrDbCurve.h"

class OffsetOrientation
{
public:
    enum class Fit { Good, NotPlanar, SeenFromEdge, NoDirection };

    explicit OffsetOrientation(const ZrDbCurve& curve); // borrowed
    Fit fit() const { return m_fit; }

    // Where the user means the point in the plane. World coordinates.
    ZrGePoint3d inPlane(const ZrGePoint3d& point) const;
    ZrGePoint3d closestTo(const ZrGePoint3d& inPlane) const;
    // Above 0 on the side of tangent x normal, as curves count it.
    double signedDistanceTo(const ZrGePoint3d& inPlane) const;
    // Of the offset that runs through the place, or would if it went on: where it ends in an arc, round.
    double signedDistanceThrough(const ZrGePoint3d& inPlane) const;
    // Also where it is open, but ends where it begins.
    bool comesBack() const;
    // How much of the open curve has nothing beside it at an end of its offset; of both ends the most.
    double lengthMissedBy(const ZrDbCurve& offset, double signedDistance) const;

    // Made for that place and distance, they run through it, or would if they went on.
    bool isReachedBy(const std::vector<std::unique_ptr<ZrDbEntity>>& offsets, const ZrGePoint3d& inPlane,
                     double signedDistance) const;

    std::vector<std::unique_ptr<ZrDbEntity>> offsetBy(double signedDistance) const
    {
        return offsetOf(m_curve, signedDistance);
    }
    // Of another one in this plane.
    std::vector<std::unique_ptr<ZrDbEntity>> offsetOf(const ZrDbCurve& curve, double signedDistance) const;

private:
    Fit findPlane();
    Fit layLine();
    struct OpenEnd {
        std::unique_ptr<ZrGeCurve3d> piece; // the line, arc or spline that ends there; null: no end
        double place = 0;                   // its parameter
    };

    OpenEnd endBefore(const ZrGePoint3d& inPlane) const; // that the place lies beyond
    const ZrGeVector3d& normal() const;                  // for the place that was given last

    const ZrDbCurve& m_curve;
    const std::unique_ptr<ZrGeCurve3d> m_shape;
    const ZrGeVector3d m_view; // towards the user
    ZrGePoint3d m_origin;
    ZrGeVector3d m_normal, m_normalOfNumbers; // a line lies in many planes
    bool m_isLine = false;                    // which lies in many planes
    Fit m_fit;
};
