// Object snap and tracking of one document: what the pointer is drawn to while a point is asked.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "database/local_points.h"
#include "runtime/ZrDbObjectId.h"
#include "snapping/snap_modes.h"

// What a sample has left behind, and what the next one shall do.
namespace DizuDiveControl
{
inline constexpr unsigned Drew = 0x1;
inline constexpr unsigned DisplayChanged = 0x20;
inline constexpr unsigned GaveUp = 0x40; // the pointer went on during the search: the sample says nothing
inline constexpr unsigned Suppressed = 0x400;
inline constexpr unsigned TrackingLines = 0x8000;
} // namespace DizuDiveControl

class ZrGeCurve3d;

class DizuDive
{
public:
    unsigned control() const { return m_control; }
    void SetCtl(unsigned bits) { m_control |= bits; }
    void ClearCtl(unsigned bits) { m_control &= ~bits; }

    void ResetAsnap(); // another point is asked for

    bool smartsnapOK(double* point); // whether this sample is to be snapped

    bool isOrthoHot() const { return m_orthoHot; }
    void SetOrthoHot(bool hot) { m_orthoHot = hot; }
    bool isAngleOverRide() const { return m_angleOverride; }
    void SetAngleOverRide(bool on) { m_angleOverride = on; }
    double OverRideAng() const { return m_overrideAngle; }
    void SetOverRideAng(double angle) { m_overrideAngle = angle; }
    bool AllowZAngle() const { return m_allowZAngle; }
    void SetAllowZAngle(bool allow) { m_allowZAngle = allow; }
    bool mayGoBelow() const { return m_mayGoBelow; } // the face that the user draws on
    void setMayGoBelow(bool may) { m_mayGoBelow = may; }

    // Where the segment began that ended in the last point: angles may count from it.
    void SetRelLastPnt(const ZrGePoint3d& local) { m_segmentStart = local; }
    void SetDoRelAng(bool on) { m_hasSegment = on; }
    // The same, of the straight edge on which an object snap has put the point.
    void adraft_relative(int mode, const double* place);
    const ZrGePoint3d* relativeStart() const { return m_hasSegment ? &m_segmentStart : nullptr; }

    const ZrDbCustomOsnapMode* CustomOsnapMode() const { return m_custom; } // by which a place was found
    void setCustomOsnapMode(const ZrDbCustomOsnapMode* mode) { m_custom = mode; }

    // The curve that the last point only touches, as it is seen: where, the next point decides. Null: none.
    const std::shared_ptr<const ZrGeCurve3d>& openCurve() const { return m_openCurve; }
    void setOpenCurve(std::shared_ptr<const ZrGeCurve3d> curve) { m_openCurve = std::move(curve); }

    // Centres lie where nothing is drawn: those of curves that the pointer has passed are remembered.
    struct Centre {
        ZrGePoint3d point; // in the world
        ZrDbObjectId entity;
        long long marker = 0;
        bool isCentroid = false;
    };
    bool AddToCenterPtList(const Centre& centre); // false: it is known
    const std::vector<Centre>& centres() const { return m_centres; }

    // Places that a command offers while it asks for points. Local; modes of SnapMode.
    struct ArbitraryOsnapPoint {
        ZrGePoint3d point;
        int modes;
        bool operator==(const ArbitraryOsnapPoint&) const = default;
    };
    void AddArbitraryOsnapPoint(const double* point, int modes);
    void RemoveArbitraryOsnapPoint(const double* point, int modes);
    const std::vector<ArbitraryOsnapPoint>& ArbitraryOsnapPoints() const { return m_offered; }

private:
    const ZrDbCustomOsnapMode* m_custom = nullptr;
    std::shared_ptr<const ZrGeCurve3d> m_openCurve;
    std::vector<Centre> m_centres;
    std::vector<ArbitraryOsnapPoint> m_offered;
    unsigned m_control = 0;
    bool m_orthoHot = false;
    bool m_angleOverride = false;
    double m_overrideAngle = 0;
    bool m_mayGoBelow = false;
    bool m_allowZAngle = true;
    bool m_hasSegment = false;
    ZrGePoint3d m_segmentStart;
};

// Whether tracking offers the ways along the user's Y (0) and X (1), in all drawings; it does at the start.
void setDizuDiveAlwaysAlignXY(int axis, bool offered); // other numbers change nothing
bool isDizuDiveAlwaysAlignXY(int axis);

// Polar tracking may count its angles from the segment that goes from this point to the last one. Null: there
// is none.
void countAnglesFrom(const LocalPoint* start);

// Moves of the pointer's point, each telling whether it applied.
int snap_to_grips(upacket* packet, double* point);
int snap_to_osnappt(double* point);
