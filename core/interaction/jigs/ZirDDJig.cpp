/*
 * Builds and lays out the dimensions that are shown during a drag, and tells input watchers when
 * input begins and ends. The make functions return new records, which belong to the caller until
 * cleanDimData deletes them; the lay functions rearrange a dimension that already exists. Both
 * work in a plane such as getUcsPlane returns and take their number format from the drawing
 * through followUnits. The two notifier classes work by scope: the constructor sends the begin
 * notice and the destructor the end notice.
 */
#include "jigs/ZirDDJig.h"

#include <cmath>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimData.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/DocumentActivity.h"
#include "dynamicinput/CZrDynInput.h"
#include "requests/dynamic_input_mode.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using ZirDDJig::DimOptions;
using ZirDDJig::UcsPlane;

namespace
{

// The common end of the make functions. The drawing's defaults come first, so that they can't
// overwrite what is set after them. The record takes over the dimension, and the caller gets the
// record as a raw pointer, with the index in appData to tell it from others.
template <class Dimension>
ZrDbDimData* recordOf(int index, std::unique_ptr<Dimension> dimension, const UcsPlane& plane,
                      const DimOptions& options)
{
    dimension->setDatabaseDefaults(curDwg);
    dimension->setDynamicDimension(true);
    dimension->setNormal(plane.normal);
    dimension->setElevation(plane.elevation);
    // Measured about the normal, from the perpendicular that the normal itself yields to the
    // plane's X axis. If X stands a quarter turn on from that perpendicular, the value is pi/2.
    dimension->setHorizontalRotation(plane.normal.perpVector().angleTo(plane.xAxis, plane.normal));
    dimension->setDimse1(options.suppressesExtension1);
    dimension->setDimse2(options.suppressesExtension2);
    ZirDDJig::followUnits(*dimension);
    auto data = std::make_unique<ZrDbDimData>();
    data->dimension = std::move(dimension);
    data->set(DimDataFlag::Editable, options.isEditable);
    data->set(DimDataFlag::Focal, options.isFocal);
    data->appData = index;
    return data.release();
}

template <class Dimension>
ZrDbDimData* lengthRecord(int index, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                          const ZrGePoint3d& dimLinePoint, const UcsPlane& plane, const DimOptions& options)
{
    auto dimension = std::make_unique<Dimension>();
    // The points change places: p2 gets the first extension line, so suppressesExtension1 drops
    // the line at p2 and not the one at p1.
    dimension->setXLine1Point(p2);
    dimension->setXLine2Point(p1);
    dimension->setDimLinePoint(dimLinePoint);
    return recordOf(index, std::move(dimension), plane, options);
}

} // namespace

bool ZirDDJig::canUseDynDimJig()
{
    constexpr int showsDimensions = 2, ignored = 1;
    // Bit 1 is masked out, so modes 2 and 3 pass, while 0, 1 and negative modes fail.
    if ((dynamicInputMode() & ~ignored) != showsDimensions)
        return false;
    // Automatic activity shows no dimensions unless it is paused for manual input, or an action
    // macro drives the command and isn't running Lisp.
    return zredIsPausedForManualInput() || !activity().isAutomatic() ||
           (zredIsActionMacroDrivingTheCurrentCommand() && !zredIsActionMacroRunningLisp());
}

UcsPlane ZirDDJig::getUcsPlane()
{
    constexpr int sheet = 1;
    UcsPlane plane;
    ZrGePoint3d origin;
    ZrGeVector3d y;
    zrdbUcsMatrix(plane.toWorld);
    plane.toWorld.getCoordSystem(origin, plane.xAxis, y, plane.normal);
    // The elevation lifts the plane along its normal. Without a working database the plane stays
    // at the origin of the user's coordinates.
    if (const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase())
        origin +=
            plane.normal * (getSysVarInt(L"CVPORT") == sheet ? drawing->pelevation() : drawing->elevation());
    // The signed distance from the world's origin along the normal. With the normal along Z, an
    // origin at height 5 and an elevation of 2, it is 7.
    plane.elevation = plane.normal.dotProduct(origin.asVector());
    plane.yAxis = plane.normal.crossProduct(plane.xAxis);
    return plane;
}

// Far from the origin the difference counts in relation.
bool UcsPlane::contains(const ZrGePoint3d& point) const
{
    // At elevation 1000 a point may be off by 0.001. The lower bound of 1 keeps the tolerance from
    // shrinking to nothing for a plane near the origin.
    constexpr double tolerance = 1e-6;
    const double height = normal.dotProduct(point.asVector());
    return std::abs(height - elevation) < tolerance * std::max(1.0, std::abs(elevation));
}

// Records

ZrDbDimData* ZirDDJig::makeAlnDimData(int index, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                                      const ZrGePoint3d& dimLinePoint, const UcsPlane& plane,
                                      const DimOptions& options)
{
    return lengthRecord<ZrDbAlignedDimension>(index, p1, p2, dimLinePoint, plane, options);
}

ZrDbDimData* ZirDDJig::makeRotateDimData(int index, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                                         const ZrGePoint3d& dimLinePoint, const UcsPlane& plane,
                                         const DimOptions& options)
{
    return lengthRecord<ZrDbRotatedDimension>(index, p1, p2, dimLinePoint, plane, options);
}

ZrDbDimData* ZirDDJig::makeAngDimData(int index, const ZrGePoint3d (&lines)[4], const ZrGePoint3d& arcPoint,
                                      const UcsPlane& plane, const DimOptions& options)
{
    auto dimension = std::make_unique<ZrDb2LineAngularDimension>();
    dimension->setXLine1Start(lines[0]);
    dimension->setXLine1End(lines[1]);
    dimension->setXLine2Start(lines[2]);
    dimension->setXLine2End(lines[3]);
    dimension->setArcPoint(arcPoint);
    return recordOf(index, std::move(dimension), plane, options);
}

ZrDbDimData* ZirDDJig::makeAngDimData(int index, const ZrGePoint3d& centre, const ZrGePoint3d& p1,
                                      const ZrGePoint3d& p2, const ZrGePoint3d& arcPoint,
                                      const UcsPlane& plane, const DimOptions& options)
{
    auto dimension = std::make_unique<ZrDb3PointAngularDimension>();
    dimension->setCenterPoint(centre);
    dimension->setXLine1Point(p1);
    dimension->setXLine2Point(p2);
    dimension->setArcPoint(arcPoint);
    return recordOf(index, std::move(dimension), plane, options);
}

// A vector without length has no direction to normalize, so the caller names the one to use
// instead.
ZrGeVector3d ZirDDJig::unitOr(const ZrGeVector3d& vector, const ZrGeVector3d& whenZero)
{
    return vector.isZeroLength() ? whenZero : vector.normal();
}

// On the side away from the X axis, where the angle isn't. A way that leaves the plane takes its dimension
// along.
void ZirDDJig::layLength(ZrDbAlignedDimension& dimension, const ZrGePoint3d& from, const ZrGePoint3d& to,
                         const UcsPlane& plane, double scale)
{
    constexpr double distance = 0.5;
    const ZrGeVector3d along = ZirDDJig::unitOr(to - from, plane.xAxis);
    // A way parallel to the normal gives a zero product, and the negative X axis steps in. With
    // the normal along Z, a way straight down the Y axis gives +X here, which is turned round to
    // -X below.
    ZrGeVector3d aside = ZirDDJig::unitOr(plane.normal.crossProduct(along), -plane.xAxis);
    if (aside.dotProduct(plane.xAxis) > 0)
        aside.negate();
    ZrGeVector3d normal = along.crossProduct(aside).normal();
    const ZrViewport* const viewport = GetCurVP();
    const ZrGeVector3d towardsEye =
        viewport ? viewport->projection().toWorld(ZrGeVector3d::kZAxis) : plane.normal;
    if (normal.dotProduct(towardsEye) < 0)
        normal.negate(); // else its text is seen from behind
    dimension.setNormal(normal);
    // Taken with the final normal, so it has to follow the turn towards the eye: a point at height
    // 3 gives -3 once the normal points down.
    dimension.setElevation(normal.dotProduct(to.asVector()));
    dimension.setXLine1Point(from);
    dimension.setXLine2Point(to);
    // From (0,0) to (4,0) at scale 2, the dimension line runs through (2,1).
    dimension.setDimLinePoint(from + (to - from) / 2 + aside * (scale * distance));
    followUnits(dimension);
}

static constexpr double gap = 0.00625; // of extension lines

// Whichever way is shorter.
void ZirDDJig::layAngle(ZrDb3PointAngularDimension& dimension, const ZrGePoint3d& from, const ZrGePoint3d& to,
                        const UcsPlane& plane, double scale)
{
    const ZrGeVector3d along = ZirDDJig::unitOr(to - from, plane.xAxis);
    const double length = from.distanceTo(to);
    // The sum of two unit vectors halves the angle between them, so the arc passes through the
    // shorter side: a way along Y puts the point at 45 degrees. A way along -X makes the sum zero,
    // and the Y axis decides which half circle is shown.
    const ZrGePoint3d arcPoint = from + ZirDDJig::unitOr(plane.xAxis + along, plane.yAxis) * length;
    dimension.setCenterPoint(from);
    dimension.setXLine1Point(from + plane.xAxis * (gap * scale));
    // On a length of 100 the second line starts at 99.375, just short of the end point.
    dimension.setXLine2Point(along == plane.xAxis ? arcPoint : from + along * (length * (1 - gap)));
    dimension.setArcPoint(arcPoint);
    dimension.setDimse1(false);
    dimension.setDimse2(false);
    followUnits(dimension);
}

void ZirDDJig::layTurn(ZrDb3PointAngularDimension& dimension, const ZrGePoint3d& from, const ZrGePoint3d& to,
                       const UcsPlane& plane, double scale, const ShownTurn& turn)
{
    layAngle(dimension, from, to, plane, scale);
    const ZrGeVector3d way = to - from;
    if (way.isZeroLength() || turn.typed == 0)
        return;
    // The first line is found by turning the way back by what was typed. For a way at 90 degrees
    // and 90 typed counterclockwise it lies at 0, with the arc point at 45. Halving the typed
    // angle keeps the arc on the right side beyond 180 degrees too: 270 puts the arc point 135
    // degrees back.
    const double back = turn.isClockwise ? turn.typed : -turn.typed;
    const auto turned = [&](double angle) -> ZrGeVector3d {
        return way.normal().rotateBy(angle, plane.normal);
    };
    dimension.setXLine1Point(from + turned(back) * (gap * scale));
    dimension.setArcPoint(from + turned(back / 2) * way.length());
    // The measured value, for which <> stands, has no sign of its own, so a negative entry gets
    // its minus as text.
    dimension.setDimensionText(turn.typed < 0 ? L"-<>" : L"");
}

// Surveyors' angles would not fit beside the pointer.
void ZirDDJig::followUnits(ZrDbDimension& dimension)
{
    constexpr int surveyors = 4, decimalDegrees = 0;
    const ZrDbHeader* const header = activeHeader();
    if (!header)
        return;
    dimension.setDimlunit(header->lunits());
    dimension.setDimdec(header->luprec());
    dimension.setDimaunit(header->aunits() == surveyors ? decimalDegrees : header->aunits());
    dimension.setDimadec(header->auprec());
}

void ZirDDJig::cleanDimData(ZrArray<ZrDbDimData*>& data)
{
    for (const ZrDbDimData* const each : data)
        delete each;
    // Emptied so that no deleted record can be reached; a second call then finds nothing to
    // delete.
    data = {};
}

// Drags

int ZirDDJig::getUserInputControlsFlag(unsigned requestControls)
{
    return ZrEdJig::controlsOf(requestControls & ~InputControl::AtUcsElevation);
}

ZrEdJig::DragStatus ZirDDJig::dragUntilAnswered(ZrEdJig& jig)
{
    constexpr int firstOfOthers = -2, noDrag = -15; // without a window each try would end at once
    for (;;) {
        const ZrEdJig::DragStatus status = jig.drag();
        // Returns -1, 0 and positive statuses, and the three named ones whatever their value. Any
        // other status from -2 down starts the drag again.
        if (status > firstOfOthers || status == ZrEdJig::Cancelled || status == ZrEdJig::EndedByDevice ||
            status == noDrag)
            return status;
    }
}

// The types are deduced from the notice alone. type_identity_t keeps the arguments out of it, so
// that a plain 0 or nullptr can convert to what the notice takes.
template <class Value, class... Arguments>
static void tellWatchers(void (ZrEdInputContextReactorExtended::*notice)(Value, Arguments...),
                         const std::type_identity_t<std::decay_t<Value>>& value,
                         const std::type_identity_t<std::decay_t<Arguments>>&... arguments)
{
    if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
        manager->sendExtendedInputContextNotification(notice, value, arguments...);
}

// Either pointer may be null, and its notices are then left out. What they point to has to outlive
// this object, because the destructor reads the final values through them.
DistancePointNotifier::DistancePointNotifier(const double* distance, const ZrGePoint3d* point)
    : m_distance(distance), m_point(point)
{
    using Watcher = ZrEdInputContextReactorExtended;
    const ZrEdImpInputPointManager* const manager = currentInputPointManager();
    const wchar_t* const prompt = manager ? manager->promptString() : nullptr;
    if (m_distance)
        tellWatchers(&Watcher::beginGetDistanceInterpret, m_distance, prompt, 0, nullptr);
    if (m_point)
        tellWatchers(&Watcher::beginGetPointInterpret, m_point, prompt, 0, nullptr);
}

DistancePointNotifier::~DistancePointNotifier()
{
    using Watcher = ZrEdInputContextReactorExtended;
    // Ends in the reverse order of the beginnings, so the point's notices lie within those of the
    // distance.
    if (m_point)
        tellWatchers(&Watcher::endGetPointInterpret, Zorv::eNormal, *m_point, nullptr);
    if (m_distance)
        tellWatchers(&Watcher::endGetDistanceInterpret, Zorv::eNormal, *m_distance, nullptr);
}

DynDimGetpointNotifyHelper::DynDimGetpointNotifyHelper(const ZrEdJig::DragStatus& status,
                                                       const ZrGePoint3d& point)
    : m_status(status), m_point(point)
{
    if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
        manager->sendExtendedInputContextNotification(&ZrEdInputContextReactorExtended::beginDynDimGetpoint,
                                                      &m_point, manager->promptString(), 0, nullptr);
}

DynDimGetpointNotifyHelper::~DynDimGetpointNotifyHelper()
{
    // Asked for anew, since the manager may have gone during the input; then there is no end
    // notice.
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    if (!manager)
        return;
    // Has to come before the notice: for OtherInput this call also fills the keyword buffer that
    // is passed on below.
    const Zorv::PromptStatus status = GetPromptStatusFromDragStatus(m_status);
    manager->sendExtendedInputContextNotification(
        &ZrEdInputContextReactorExtended::endDynDimGetPoint, status, &m_point,
        status == Zorv::eKeyword ? manager->keywordBuffer() : nullptr);
}

Zorv::PromptStatus DynDimGetpointNotifyHelper::GetPromptStatusFromDragStatus(ZrEdJig::DragStatus status)
{
    switch (status) {
    case ZrEdJig::Normal: return Zorv::eNormal;
    case ZrEdJig::Enter: return Zorv::eNone;
    case ZrEdJig::Cancelled: return Zorv::eCancel;
    case ZrEdJig::OtherInput:
        if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
            manager->setKeywordBuffer(tbfr);
        return Zorv::eKeyword;
    // Positive statuses without a case of their own count as keywords and leave the keyword buffer
    // as it is; the rest are errors.
    default: return status > 0 ? Zorv::eKeyword : Zorv::eError;
    }
}
