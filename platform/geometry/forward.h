// Names of the geometry classes, for headers that only point at them.
#pragma once

class ZrGeCircArc2d;
class ZrGeCircArc3d;
class ZrGeCompositeCurve3d;
class ZrGeCurve2d;
class ZrGeCurve3d;
class ZrGeEllipArc3d;
class ZrGeInterval;
class ZrGeLine3d;
class ZrGeLinearEnt3d;
class ZrGeLineSeg2d;
class ZrGeLineSeg3d;
class ZrGeMatrix2d;
class ZrGeMatrix3d;
class ZrGeNurbCurve3d;
class ZrGeOffsetCurve3d;
class ZrGePlane;
class ZrGePolyline3d;
class ZrGeRay3d;
class ZrGeTol;
struct ZrGePoint2d;
struct ZrGePoint3d;
struct ZrGeScale3d;
struct ZrGeVector2d;
struct ZrGeVector3d;

namespace ZrGe
{

enum EntityId : int {
    kCircArc3d = 11,
    kEllipArc3d = 17,
    kLine2d = 18,
    kLine3d = 19,
    kLineSeg2d = 22,
    kLineSeg3d = 23,
    kCompositeCrv3d = 47,
    kCurve3d = 101, // families
    kLinearEnt3d,
    kRay3d,
    kNurbCurve3d,
    kPolyline3d,
    kOffsetCurve3d,
    kCurve2d,
    kCircArc2d,
    kEllipArc2d,
    kNurbCurve2d
};

// What fills the gap at an outer corner of an offset.
enum OffsetCrvExtType : int { kFillet = 0, kChamfer = 1, kExtend = 2 };

} // namespace ZrGe
