// Jigs that show the size of what they draw, and take a typed size.
#pragma once

#include "geometry/matrices.h"
#include "requests/prompt_status.h"
#include "requests/ZrEdJig.h"
#include "runtime/ZrArray.h"

class ZrDb3PointAngularDimension;
class ZrDbAlignedDimension;
class ZrDbDimData;
class ZrDbDimension;

namespace ZirDDJig
{

bool canUseDynDimJig(); // sizes are shown, and a person answers

// The plane that the user draws in; the elevation is along its normal.
struct UcsPlane {
    ZrGeMatrix3d toWorld;
    ZrGeVector3d normal, xAxis, yAxis;
    double elevation = 0;

    bool contains(const ZrGePoint3d& point) const;
};
UcsPlane getUcsPlane();

ZrGeVector3d unitOr(const ZrGeVector3d& vector, const ZrGeVector3d& whenZero); // 1 long

// Records for a jig's sizes, which it knows by their index.
struct DimOptions {
    bool isFocal = false;
    bool isEditable = true;
    bool suppressesExtension1 = false, suppressesExtension2 = false;
};
ZrDbDimData* makeAlnDimData(int index, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                            const ZrGePoint3d& dimLinePoint, const UcsPlane& plane,
                            const DimOptions& options);
ZrDbDimData* makeRotateDimData(int index, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                               const ZrGePoint3d& dimLinePoint, const UcsPlane& plane,
                               const DimOptions& options);
// Between two lines, from their first points to their second ones; or round a centre.
ZrDbDimData* makeAngDimData(int index, const ZrGePoint3d (&lines)[4], const ZrGePoint3d& arcPoint,
                            const UcsPlane& plane, const DimOptions& options);
ZrDbDimData* makeAngDimData(int index, const ZrGePoint3d& centre, const ZrGePoint3d& p1,
                            const ZrGePoint3d& p2, const ZrGePoint3d& arcPoint, const UcsPlane& plane,
                            const DimOptions& options);
// Beside the way between two places, and from the X axis to it; at the scale of calcDimScale.
void layLength(ZrDbAlignedDimension& dimension, const ZrGePoint3d& from, const ZrGePoint3d& to,
               const UcsPlane& plane, double scale);
void layAngle(ZrDb3PointAngularDimension& dimension, const ZrGePoint3d& from, const ZrGePoint3d& to,
              const UcsPlane& plane, double scale);
// The same where the angle alone is typed: all of the turn that leads there, from where it counts.
struct ShownTurn {
    double typed = 0;
    bool isClockwise = false;
};
void layTurn(ZrDb3PointAngularDimension& dimension, const ZrGePoint3d& from, const ZrGePoint3d& to,
             const UcsPlane& plane, double scale, const ShownTurn& turn);
void followUnits(ZrDbDimension& dimension);     // of the drawing
void cleanDimData(ZrArray<ZrDbDimData*>& data); // deletes them with their dimensions

int getUserInputControlsFlag(unsigned requestControls); // of InputControl for ZrEdJig::UserInputControls

// Asks until there is an answer that a command can use.
ZrEdJig::DragStatus dragUntilAnswered(ZrEdJig& jig);

} // namespace ZirDDJig

// Tells them what the pointer shows by now. Null: there is none.
class DistancePointNotifier
{
public:
    DistancePointNotifier(const double* distance, const ZrGePoint3d* point);
    ~DistancePointNotifier();
    DistancePointNotifier(const DistancePointNotifier&) = delete;
    DistancePointNotifier& operator=(const DistancePointNotifier&) = delete;

private:
    const double* const m_distance;
    const ZrGePoint3d* const m_point;
};

// Tells those who watch the input of a drag that it asks for a point.
class DynDimGetpointNotifyHelper
{
public:
    DynDimGetpointNotifyHelper(const ZrEdJig::DragStatus& status, const ZrGePoint3d& point);
    ~DynDimGetpointNotifyHelper();
    DynDimGetpointNotifyHelper(const DynDimGetpointNotifyHelper&) = delete;
    DynDimGetpointNotifyHelper& operator=(const DynDimGetpointNotifyHelper&) = delete;

    static Zorv::PromptStatus GetPromptStatusFromDragStatus(ZrEdJig::DragStatus status);

private:
    const ZrEdJig::DragStatus& m_status;
    const ZrGePoint3d& m_point;
};
