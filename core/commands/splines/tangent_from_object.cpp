/*
 * Finds the direction that a spline's end takes from a touched object. The object's own
 * ZrGetTangentPE extension is asked first; if there is none or it fails, the direction comes from
 * the touched curve, at the point nearest to the spline's end. That tangent, or a vector square to
 * it, is then turned to suit a start or an end.
 */
#include "splines/tangent_from_object.h"

#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "database/classic_print.h"
#include "database/extensions.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "drawing/OpenEnd.h"
#include "geometry/curves3d.h"
#include "snapping/DizuDive.h"
#include "splines/message_names.h"
#include "splines/ZrGetTangentPE.h"

ZR_RX_QUEUED_CLASS(ZrGetTangentPE, L"ZrRxObject", nullptr)

namespace
{
// The shorter way round on a closed one.
bool liesAhead(const ZrGeCurve3d& curve, double from, double to)
{
    if (!curve.isClosed())
        return to >= from;
    const double whole = curve.length();
    // May be negative, hence the whole length added below. On a closed curve 10 long, going from 9
    // to 1 gives -8, then 2, which is at most 5 and so ahead; from 1 to 9 gives 8, which is not.
    const double way =
        curve.length(curve.interval().lowerBound(), to) - curve.length(curve.interval().lowerBound(), from);
    return std::fmod(way + whole, whole) <= whole / 2;
}

ZrGeVector3d squareTo(const ZrGeVector3d& tangent, const ZrGeCurve3d& curve)
{
    ZrGeLine3d line;
    ZrGePlane plane;
    const bool isStraight = curve.isLinear(line);
    ZrGeVector3d normal = inWorld(localUp);
    // A straight line lies in endlessly many planes, so it keeps the local up direction, as does a
    // curve that isn't flat.
    if (!isStraight && curve.isPlanar(plane))
        normal = plane.normal();
    const ZrGeVector3d square = normal.crossProduct(tangent);
    // The cross product is zero if the tangent runs along the normal; then any perpendicular will
    // do. The length is left to the caller to normalise.
    return square.isZeroLength() ? tangent.perpVector() : square;
}
} // namespace

bool getTangentFromEntity(const OpenEnd& touched, bool isStart, const ZrGePoint3d& basePoint,
                          ZrGeVector3d& tangent)
{
    const bool isPerpendicular = touched.snapMode == SnapMode::Perpendicular;
    const ZrDbObjectPointer<ZrDbEntity> entity(touched.object);
    auto* const own =
        entity && entity->blockId() == workedSpaceId() // others lie elsewhere than they are seen
            ? extensionOf<ZrGetTangentPE>(touched.object)
            : nullptr;
    // Its result is returned as it is: the extension is given isStart and has to see to the sign
    // itself.
    if (own &&
        own->getTangent(*entity, touched.pick, isStart, isPerpendicular, basePoint, tangent) == Zorv::eOk)
        return true;
    const ZrGeCurve3d& edge = *touched.curve;
    double base = 0, snapped = 0;
    edge.closestPointTo(basePoint, base);
    edge.closestPointTo(touched.pick, snapped);
    const ZrGeVector3d along = edge.derivative(base, 1);
    if (along.isZeroLength()) {
        say(Message::NoTangentThere);
        return false;
    }
    tangent = (isPerpendicular ? squareTo(along, edge) : along).normal();
    const bool leadsThere =
        isPerpendicular ? tangent.dotProduct(touched.pick - basePoint) >= 0 : liesAhead(edge, base, snapped);
    // An end keeps a tangent that leads to the snapped point and a start has it negated; if it
    // leads away, it is the other way round.
    if (leadsThere == isStart)
        tangent.negate();
    return true;
}
