// Object snap and tracking of one document: what the pointer is drawn to while a point is asked.
#pragma once

#include <memory>

#include "base/forward.h"
#include "geometry/points.h"

struct ie_item;
using PacqExpression = std::shared_ptr<const PacqNode>;

// Which snaps a search may find; the user's own choice of them is OSMODE.
namespace SnapMode
{
inline constexpr int Endpoint = 0x1;
inline constexpr int Midpoint = 0x2;
inline constexpr int Centre = 0x4;
inline constexpr int Node = 0x8;
inline constexpr int Quadrant = 0x10;
inline constexpr int Intersection = 0x20;
inline constexpr int Insertion = 0x40;
inline constexpr int Perpendicular = 0x80;
inline constexpr int Tangent = 0x100;
inline constexpr int Nearest = 0x200;
inline constexpr int GeometricCentre = 0x400;
inline constexpr int ApparentIntersection = 0x800;
inline constexpr int Extension = 0x1000;
inline constexpr int Parallel = 0x2000;
inline constexpr int SwitchedOff = 0x4000; // in OSMODE
inline constexpr int BasePointKnown = 0x10000;
inline constexpr int Custom = 0x2000000;
} // namespace SnapMode

// What a sample has left behind, and what the next one shall do.
namespace DizuDiveControl
{
inline constexpr unsigned Drew = 0x1;
inline constexpr unsigned MarkerShown = 0x2;
inline constexpr unsigned RestartCycle = 0x4;
inline constexpr unsigned SeveralCandidates = 0x8;
inline constexpr unsigned DisplayChanged = 0x20;
inline constexpr unsigned Suppressed = 0x400;
inline constexpr unsigned OffForSample = 0x800;
inline constexpr unsigned TrackingLines = 0x8000;
inline constexpr unsigned TrackedPointUsed = 0x20000;
inline constexpr unsigned SkipPreparation = 0x2000000;
inline constexpr unsigned TemporaryTracking = 0x4000000;
} // namespace DizuDiveControl

class DizuDive
{
public:
    unsigned control() const { return m_control; }
    void SetCtl(unsigned bits) { m_control |= bits; }
    void ClearCtl(unsigned bits) { m_control &= ~bits; }

    void ResetAsnap();

    bool smartsnapOK(double* point); // whether this sample is to be snapped

    bool isOrthoHot() const { return m_orthoHot; }
    void SetOrthoHot(bool hot) { m_orthoHot = hot; }
    bool isAngleOverRide() const { return m_angleOverride; }
    void SetAngleOverRide(bool on) { m_angleOverride = on; }
    double OverRideAng() const { return m_overrideAngle; }
    void SetOverRideAng(double angle) { m_overrideAngle = angle; }
    bool AllowZAngle() const { return m_allowZAngle; }
    void SetAllowZAngle(bool allow) { m_allowZAngle = allow; }

    // Where the segment began that ended in the last point: angles may count from it.
    void SetRelLastPnt(const ZrGePoint3d& local) { m_segmentStart = local; }
    void SetDoRelAng(bool on) { m_hasSegment = on; }
    const ZrGePoint3d* relativeStart() const { return m_hasSegment ? &m_segmentStart : nullptr; }

private:
    unsigned m_control = 0;
    bool m_orthoHot = false;
    bool m_angleOverride = false;
    double m_overrideAngle = 0;
    bool m_allowZAngle = true;
    bool m_hasSegment = false;
    ZrGePoint3d m_segmentStart;
};

// Looks for a snap at the point: 1 when one was found, which then is the point. Where a crossing is wanted
// and one object lies there alone, the item takes it; seeded with it, the next search crosses it with
// another.
int osnap(PacqExpression* expression, int mode, double* point, int, wchar_t**, ie_item* item,
          int seedFromItem, short* detail, bool negZ, bool projectToView);

// Moves of the pointer's point, each telling whether it applied.
class CAuxsnap
{
public:
    int auxsnap_pt(upacket*, double*) { return 0; }
};
int snap_to_grips(upacket* packet, double* point);
int snap_to_osnappt(double* point);
