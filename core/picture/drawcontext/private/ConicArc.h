// An arc of a circle or an ellipse on its way to the screen. Its two half-diameters needn't be perpendicular,
// so it goes through any transform.
#pragma once

#include <utility>
#include <vector>

#include "geometry/points.h"

struct DisplayRect;

struct ConicArc {
    ZrGePoint3d centre;
    ZrGeVector3d u, v;         // from there to the places of the angles 0 and a quarter turn
    double start = 0, end = 0; // in this order, a full turn apart at most

    static ConicArc over(const ZrGePoint3d& centre, const ZrGeVector3d& u, const ZrGeVector3d& v,
                         double start,
                         double sweep); // a negative sweep too
    template <class Transform> ConicArc mapped(const Transform& map) const
    {
        return {map(centre), map(u), map(v), start, end};
    }

    ZrGePoint3d at(double angle) const;
    bool isWhole() const;
    double sweep() const { return end - start; }
    double radius() const; // the larger half-diameter
    double length() const { return length(start, end); }
    double length(double from, double to) const;
    std::pair<ZrGePoint3d, ZrGePoint3d> box() const; // the least and the largest coordinates

    // The same with half-diameters that are perpendicular, the first one being the larger.
    ConicArc alongAxes() const;

    // As seen: angles between which it runs in the rectangle.
    std::vector<std::pair<double, double>> partsIn(const DisplayRect& rectangle) const;
};

// Of the ellipse with these radii.
double esmart(double a, double b, double start, double end);
