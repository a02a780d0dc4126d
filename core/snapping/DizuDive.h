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
    void ClearCtlAll() { m_control = 0; }

    void ResetAsnap();
    void ClearASCursor() {}

    // One sample, in this order. All points are local.
    bool smartsnapOK(double* point);
    void Settpc(const double* point);
    void SetApwidth(bool touch);
    void adraft_align(int mask, double* point);
    void adraft_relative(int snapMode, double* point);
    int FilterOsret(double* point);
    bool adraft_modify(double* point, int* snapResult);
    void SSCurDraw(double* point, int snapFound);
    void adraft_acquire(double* point, int snapResult, int mask);

    int SmartSnapInx() const { return m_snap; }
    void SetSmartSnapInx(int mode) { m_snap = mode; }
    int Umode() const { return m_uMode; }
    void SetUmode(int mode) { m_uMode = mode; }
    int Vmode() const { return m_vMode; }
    void SetVmode(int mode) { m_vMode = mode; }
    int Saved_osmask() const { return m_savedMask; }
    void SetSaved_osmask(int mask) { m_savedMask = mask; }

    int CrossHairX() const { return m_crossHairX; }
    int CrossHairY() const { return m_crossHairY; }
    void SetCrossHairX(int x) { m_crossHairX = x; }
    void SetCrossHairY(int y) { m_crossHairY = y; }
    const ZrGePoint3d& ADraftPos() const { return m_trackedPoint; }
    void SetADraftPos(const ZrGePoint3d& point) { m_trackedPoint = point; }

    bool isOrthoHot() const { return m_orthoHot; }
    void SetOrthoHot(bool hot) { m_orthoHot = hot; }
    bool isAngleOverRide() const { return m_angleOverride; }
    void SetAngleOverRide(bool on) { m_angleOverride = on; }
    double OverRideAng() const { return m_overrideAngle; }
    void SetOverRideAng(double angle) { m_overrideAngle = angle; }

    // What ortho did last; its direction and ends lie in the user's plane.
    void SetOrtho(const ZrGePoint3d& from, const ZrGePoint3d& to);
    double OrthoAng() const { return m_orthoAngle; }
    const ZrGePoint3d& Orthodroppnt() const { return m_orthoFrom; }
    const ZrGePoint3d& Orthotkpnt() const { return m_orthoTo; }
    bool IsZAngle() const { return m_isZAngle; } // it went along the Z axis
    void SetIsZAngle(bool is) { m_isZAngle = is; }
    bool IsPositiveZ() const { return m_isPositiveZ; }
    void SetIsPositiveZ(bool is) { m_isPositiveZ = is; }

    bool DoRelAng() const { return m_relativeAngles; }
    void SetDoRelAng(bool on) { m_relativeAngles = on; }
    double RelAng() const { return m_relativeAngle; }
    void SetRelAng(double angle) { m_relativeAngle = angle; }
    const ZrGePoint3d& RelLastPnt() const { return m_relativeStart; }
    void SetRelLastPnt(const double* point);
    bool AllowZAngle() const { return m_allowZAngle; }
    void SetAllowZAngle(bool allow) { m_allowZAngle = allow; }
    int MoveGripPointsFlags() const { return m_gripFlags; }
    void SetMoveGripPointsFlags(int flags) { m_gripFlags = flags; }

private:
    unsigned m_control = 0;
    int m_snap = 0;
    int m_uMode = 0;
    int m_vMode = 0;
    int m_savedMask = 0;
    int m_crossHairX = 0;
    int m_crossHairY = 0;
    ZrGePoint3d m_trackedPoint;
    bool m_orthoHot = false;
    bool m_angleOverride = false;
    double m_overrideAngle = 0;
    double m_orthoAngle = 0;
    ZrGePoint3d m_orthoFrom, m_orthoTo;
    bool m_isZAngle = false;
    bool m_isPositiveZ = false;
    bool m_relativeAngles = false;
    double m_relativeAngle = 0;
    ZrGePoint3d m_relativeStart;
    bool m_allowZAngle = true;
    int m_gripFlags = 0;
};

// Looks for a snap at the point: 1 when one was found, which then is the point.
int osnap(PacqExpression* expression, int mode, double* point, int, wchar_t**, ie_item* item,
          int seedFromItem, short* detail, bool negZ, bool projectToView);
int osmodes(int matchFlag, char* index, int persistent); // the modes that tbfr names

// Moves of the pointer's point, each telling whether it applied.
class CAuxsnap
{
public:
    int auxsnap_pt(upacket*, double*) { return 0; }
};
int snap_to_grips(upacket* packet, double* point);
int snap_to_osnappt(double* point);
