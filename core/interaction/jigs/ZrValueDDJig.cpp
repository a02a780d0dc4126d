/*
 * Asks for a length or an angle by way of the base class's point drag. sample gets the number from
 * m_read and placeOf turns it into a point, because the drag follows points; value() then gives a
 * size typed into the dimension, or else the last number read. Just one of the two sizes is shown,
 * which makes the base class take a typed angle as it is, whichever side the pointer is on.
 */
#include "jigs/ZrValueDDJig.h"

#include <cmath>

#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/local_points.h"
#include "database/ZrDbDimData.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/CZrPointerInput.h"
#include "input/CZrGetUserInput.h"
#include "requests/last_point.h"
#include "requests/request_bits.h"

ZrValueDDJig::ZrValueDDJig(const ZrGePoint3d& basePoint, Kind kind, Read read, unsigned controls)
    : ZrPointDDJig(basePoint, Other, true), m_kind(kind), m_read(std::move(read)), m_controls(controls)
{
    setShownSizes(kind == Kind::Length, kind == Kind::Angle);
}

ZrEdJig::DragStatus ZrValueDDJig::ddGetValue(double& value)
{
    ZrGePoint3d point;
    const DragStatus status = ddGetPoint(point);
    value = this->value();
    return status;
}

double ZrValueDDJig::value() const
{
    return (m_kind == Kind::Length ? heldLength() : heldAngle()).value_or(m_value);
}

ZrEdJig::DragStatus ZrValueDDJig::sample(ZrGePoint3d& point)
{
    ZrGePoint3d local;
    cvwtl(base().data(), local.data());
    // FromLastPoint makes the request count from this point, so it is set first, in the user's
    // coordinates.
    setLastInputPoint(local);
    CZrGetUserInput input(static_cast<int>(m_controls | InputControl::FromLastPoint),
                          keywords().empty() ? nullptr : keywords().c_str());
    double value = m_value;
    const int status = m_read(input, value);
    // Other statuses leave both the last value and the point as they were.
    if (status == Normal) {
        m_value = value;
        point = placeOf(value);
    }
    return static_cast<DragStatus>(status);
}

ZirDDJig::ShownTurn ZrValueDDJig::turn() const
{
    const CZrPointerInput* const input = CZrPointerInput::current();
    if (!input)
        return ZrPointDDJig::turn();
    const CZrPointerInput::Turn turn = input->turnTo(LocalPoint::fromWorld(result()).numbers());
    return {turn.typed, turn.isClockwise};
}

// On the pointer's side, or as far away as it is. A typed value says nothing about that.
ZrGePoint3d ZrValueDDJig::placeOf(double value) const
{
    const ZrGeVector3d way = inWorld(osnpoint.point) - base();
    if (m_kind == Kind::Angle && dragret && !way.isZeroLength())
        return base() + way; // the value may count from another direction than the X axis
    // A pointer on the first point gives no distance, so the dimension scale keeps the segment
    // from shrinking to nothing.
    if (m_kind == Kind::Angle)
        return pointAtAngle(value, way.isZeroLength() ? ZrDynamicDimManager::calcDimScale() : way.length());
    // With the pointer at (3, 4) from the base, 10 and -10 both lead to (6, 8).
    return way.isZeroLength() ? pointAtAngle(0, value) : base() + way.normal() * std::abs(value);
}

Zorv::ErrorStatus ZrValueDDJig::setDimValue(const ZrDbDimData* dimData, double value)
{
    // A null record goes on to the base class, which refuses it. Angles aren't checked against the
    // controls.
    const bool isLength = dimData && dimData->appData == Length;
    const bool isRefused = isLength && ((m_controls & InputControl::NotZero && value == 0) ||
                                        (m_controls & InputControl::NotNegative && value < 0));
    return isRefused ? Zorv::eBadArgument : ZrPointDDJig::setDimValue(dimData, value);
}
