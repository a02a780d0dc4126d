// The small square around the pointer in which object snaps look, as one viewport shows it.
#pragma once

#include "geometry/points.h"

class ZrGeCurve3d;
class ZrViewport;

class Aperture
{
public:
    // As large as APERTURE says.
    Aperture(const ZrViewport& viewport, const ZrGePoint2d& centre, bool seesAll = false);

    const ZrViewport& viewport() const { return m_viewport; }
    const ZrGePoint2d& centre() const { return m_centre; } // display coordinates
    double half() const { return m_half; }
    const ZrGeVector3d& sight() const { return m_towards; } // from what is under the pointer to the eye
    bool hidesLines() const { return m_hidesLines; }        // behind faces

    // Of points in the world. Distances rank: they are cheap, in pixels, and the same as ever.
    ZrGePoint2d seen(const ZrGePoint3d& world) const;
    double distanceTo(const ZrGePoint3d& world) const { return distanceToSeen(seen(world)); }
    double distanceToSeen(const ZrGePoint2d& display) const;
    bool contains(const ZrGePoint3d& world) const;
    bool hides(const ZrGePoint3d& world) const; // cut away, or under the pointer and behind a face

    ZrGePoint3d nearestOn(const ZrGeCurve3d& curve) const { return nearestTo(m_sight, curve); } // as seen
    // It passes there, and isn't hidden by faces.
    bool meets(const ZrGeCurve3d& curve) const;
    bool showsPartOf(const ZrGeCurve3d& curve) const; // a face hides the rest of what passes there

private:
    ZrGePoint3d nearestTo(const ZrGePoint3d& sight, const ZrGeCurve3d& curve) const;

    const ZrViewport& m_viewport;
    ZrGePoint2d m_centre;
    double m_half;
    bool m_seesAll, m_hidesLines;
    ZrGePoint3d m_sight; // what lies under the pointer
    ZrGeVector3d m_towards;
};
