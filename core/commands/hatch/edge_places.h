// Places on the edges of a hatch.
#pragma once

#include <optional>
#include <vector>

#include "geometry/curves2d.h"
#include "geometry/matrices.h"
#include "hatch/IndexedOutline.h"

class ZrDbCurve;

std::vector<ZrGePoint3d> placesAlong(const ZrDbCurve& curve, int count); // none: it is endless
// As far as this from the place on it that is seen next to another one: an endless curve, too, has some.
std::vector<ZrGePoint3d> placesNear(const ZrDbCurve& curve, int count, const ZrGePoint3d& place,
                                    const ZrGeVector3d& normal, double reach);
bool isOn(const ZrDbCurve& curve, const ZrGePoint3d& place, double width);
// In the plane, whatever the curve's height.
bool isSeenOn(const ZrDbCurve& curve, const ZrGeMatrix3d& toPlane, ZrGePoint2d place, double width);
// For many places: there and back along the curve, as it is seen.
IndexedOutline outlineSeenOf(const ZrDbCurve& curve, const zr::PlaceInPlane& here, double fineness);
// The same of a curve that is asked about thousands of places.
class SeenCurve
{
public:
    SeenCurve(const ZrDbCurve& curve, const zr::PlaceInPlane& here, double width);

    bool holds(ZrGePoint2d place) const { return m_thereAndBack.isOnEdge(place, m_width); }

private:
    const IndexedOutline m_thereAndBack;
    const double m_width;
};
bool liesAlong(const ZrDbCurve& piece, const ZrDbCurve& whole, double width);
bool isCutBack(const ZrDbCurve& now, const ZrDbCurve& before, double width); // it ends earlier

// As far along one shape of a curve as along another.
struct SameShare {
    double param, paramOfOther;
};
std::optional<SameShare> sameShareOf(const ZrGeCurve3d& curve, const ZrGePoint3d& place, // as seen along it
                                     const ZrGeVector3d& normal, const ZrGeCurve3d& other);
