/*
 * Runs a drag from a fixed point and lets typed sizes override the pointer. In ddGetPoint the drag
 * calls sampler for a new place, then update, which stores it as m_pointer, derives m_result
 * through constrained, moves the curve and lays out the dimensions. setDimValue records a typed
 * size and recomputes the result from the same m_pointer. Subclasses change the sizes and their
 * rules through the virtual methods, while m_base and m_plane stay as the constructor set them.
 */
#include "jigs/ZrPointDDJig.h"

#include <cmath>

#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/local_points.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimData.h"
#include "database/ZrDbPolyline.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrDynamicDimManager.h"
#include "jigs/line_jig.h"
#include "requests/meant_places.h"

using ZirDDJig::DimOptions;

namespace
{
// At the height of the other point, in the user's plane.
ZrGePoint3d levelWith(const ZrGePoint3d& point, const ZrGePoint3d& other)
{
    ZrGePoint3d local, otherLocal;
    cvwtl(point.data(), local.data());
    cvwtl(other.data(), otherLocal.data());
    local.z = otherLocal.z;
    return inWorld(LocalPoint::ofNumbers(local));
}
} // namespace

ZrPointDDJig::ZrPointDDJig(const ZrGePoint3d& basePoint, Mode mode, bool drawsLine)
    : m_plane(ZirDDJig::getUcsPlane()), m_mode(mode), m_segment(makeRubberSegment(basePoint, drawsLine)),
      m_base(basePoint), m_pointer(basePoint), m_result(basePoint), m_current(basePoint)
{
}

ZrPointDDJig::~ZrPointDDJig()
{
    ZirDDJig::cleanDimData(m_sizes);
}

ZrEdJig::DragStatus ZrPointDDJig::ddGetPoint(ZrGePoint3d& point)
{
    DragStatus status = Normal;
    // Keeps references to status and point, so it is declared after status and both must outlive
    // it.
    const DynDimGetpointNotifyHelper watchersHear(status, point);
    addDimData();
    status = ZirDDJig::dragUntilAnswered(*this);
    // Enter accepts what the typed sizes give, as though a point had been picked.
    if (status == Enter && holdsSizes()) {
        status = Normal;
        osnpoint.typed = true;
    }
    if (holdsSizes())
        osnpoint.deferred = false; // it lies where the sizes say, whatever the pointer rests on
    point = m_result;
    return status;
}

void ZrPointDDJig::setStartEndwidth(double start, double end)
{
    if (auto* const polyline = ZrDbPolyline::cast(m_segment.get()))
        polyline->setWidthsAt(0, start, end);
}

// Before the drag begins there is no curve yet, but something has to be dragged.
void ZrPointDDJig::showCurve(CurveTo curveTo)
{
    m_curveTo = std::move(curveTo);
    // entity() goes on returning the segment until a curve exists. Hiding it also lets sample()
    // draw a rubber band.
    m_segment->setVisibility(ZrDb::kInvisible);
}

void ZrPointDDJig::setShownSizes(bool length, bool angle)
{
    m_showsLength = length;
    m_showsAngle = angle;
}

// The drag

ZrEdJig::DragStatus ZrPointDDJig::sampler()
{
    constexpr int usual = OrthoApplies | AcceptsEnter | NotZero | NotNegative | TakesZ;
    if (m_inputControls <= 0)
        m_inputControls = usual;
    if (holdsSizes())
        m_inputControls |= AcceptsEnter;

    ZrGePoint3d point;
    if (const DragStatus status = sample(point); status != Normal)
        return status;
    // goTo stores the constrained place in m_current, so after a typed size even a resting pointer
    // can count as moved, and update runs again.
    if (point == m_current)
        return Unchanged;
    m_current = point;
    return Normal;
}

ZrEdJig::DragStatus ZrPointDDJig::sample(ZrGePoint3d& point)
{
    setUserInputControls(m_inputControls);
    if (!m_keywords.empty())
        setKeywordList(m_keywords);
    const bool showsItself = m_segment->visibility() == ZrDb::kVisible && (m_mode == Line || m_mode == Other);
    // The band would end at the pointer, while typed sizes put the result elsewhere.
    const bool showsBand = !m_hidesBand && !holdsSizes() && !showsItself;
    return showsBand ? acquirePoint(point, m_base) : acquirePoint(point);
}

bool ZrPointDDJig::update()
{
    m_pointer = m_mode == Line ? m_current : levelWith(m_current, m_base);
    m_result = constrained(m_pointer);
    moveEnd();
    updateDimData();
    return true;
}

void ZrPointDDJig::moveEnd()
{
    if (!m_curveTo)
        return moveRubberEnd(*m_segment, m_result);
    std::unique_ptr<ZrDbEntity> curve = m_curveTo(m_result);
    // The engine has to leave the old curve before the assignment below deletes it. Without a new
    // curve it drags the segment.
    if (ZrDragger* const engine = curDragger())
        engine->setDragEntity(curve ? curve.get() : m_segment.get());
    m_curve = std::move(curve);
}

bool ZrPointDDJig::goTo(const ZrGePoint3d& point)
{
    const ZrGePoint3d before = std::exchange(m_result, point);
    moveEnd();
    // No curve leads there: the second moveEnd builds the one for the earlier place again, and
    // m_current is left alone.
    if (m_curveTo && !m_curve) {
        m_result = before;
        moveEnd();
        return false;
    }
    m_current = point;
    return true;
}

ZrGePoint3d ZrPointDDJig::constrained(const ZrGePoint3d& pointer) const
{
    ZrGeVector3d way = pointer - m_base;
    // A typed length is measured in the plane, so the pointer's height is dropped, unless
    // saysHeight().
    if (m_heldLength && !saysHeight())
        way -= m_plane.normal * way.dotProduct(m_plane.normal);
    // With the pointer at (3, 4) from the base, a held length of 10 gives (6, 8), a held angle of
    // 0 gives (5, 0), and both give (10, 0).
    const double length = m_heldLength.value_or(way.length());
    if (m_heldAngle)
        return pointAtAngle(*m_heldAngle, length);
    return m_heldLength ? m_base + ZirDDJig::unitOr(way, m_plane.xAxis) * length : pointer;
}

ZrGePoint3d ZrPointDDJig::pointAtAngle(double angle, double length) const
{
    // The angle is in radians from the X axis towards the Y axis; a negative length goes the
    // opposite way.
    return m_base + (m_plane.xAxis * std::cos(angle) + m_plane.yAxis * std::sin(angle)) * length;
}

ZrDbEntity* ZrPointDDJig::entity() const
{
    return m_curve ? m_curve.get() : m_segment.get();
}

// Sizes

ZrArray<ZrDbDimData*>* ZrPointDDJig::dimData(double)
{
    return &m_sizes;
}

ZrDbDimData* ZrPointDDJig::size(long long which) const
{
    for (ZrDbDimData* const each : m_sizes)
        if (each->appData == which)
            return each;
    return nullptr;
}

// False: the segment doesn't begin in the user's plane, so its sizes would mislead.
bool ZrPointDDJig::addDimData()
{
    // Clears the records of an earlier drag, so that asking again doesn't double them.
    ZirDDJig::cleanDimData(m_sizes);
    if (!m_plane.contains(m_base))
        return false;
    addSizes(m_sizes);
    return true;
}

void ZrPointDDJig::addSizes(ZrArray<ZrDbDimData*>& sizes)
{
    if (m_showsLength) {
        sizes.append(
            ZirDDJig::makeAlnDimData(Length, m_base, m_current, m_current, m_plane, {.isFocal = true}));
        sizes.last()->set(DimDataFlag::WayToPointer, !m_span);
    }
    const ZrGePoint3d level = m_base + m_plane.xAxis * m_base.distanceTo(m_current);
    if (m_showsAngle)
        sizes.append(ZirDDJig::makeAngDimData(
            Angle, m_base, m_current, level, level, m_plane,
            {.isFocal = !m_showsLength, .suppressesExtension1 = true, .suppressesExtension2 = true}));
}

ZrGeVector3d ZrPointDDJig::direction() const
{
    return ZirDDJig::unitOr(m_result - m_base, m_plane.xAxis);
}

void ZrPointDDJig::updateDimData()
{
    const double scale = ZrDynamicDimManager::calcDimScale();
    for (ZrDbDimData* const each : m_sizes)
        placeSize(*each, scale);
}

ZirDDJig::ShownTurn ZrPointDDJig::turn() const
{
    return {m_plane.xAxis.angleTo(m_result - m_base, m_plane.normal)};
}

void ZrPointDDJig::placeSize(ZrDbDimData& size, double scale)
{
    if (size.appData == Angle) {
        auto& angle = static_cast<ZrDb3PointAngularDimension&>(*size.dimension);
        return m_showsLength ? ZirDDJig::layAngle(angle, m_base, m_result, m_plane, scale)
                             : ZirDDJig::layTurn(angle, m_base, m_result, m_plane, scale, turn());
    }
    const ShownLength shown = m_span ? m_span(m_result) : ShownLength{m_base, m_result};
    // In a dimension's text <> stands for the measured value, which has no minus of its own: a
    // length of 5 then reads as -5.
    size.dimension->setDimensionText(shown.isNegative ? L"-<>" : L"");
    ZirDDJig::layLength(static_cast<ZrDbAlignedDimension&>(*size.dimension), shown.from, shown.to, m_plane,
                        scale);
}

// A typed size holds while the pointer goes on to decide the other one.
Zorv::ErrorStatus ZrPointDDJig::setDimValue(const ZrDbDimData* dimData, double value)
{
    if (!dimData)
        return Zorv::eBadArgument;
    const bool isAngle = dimData->appData == Angle;
    if (dimData->has(DimDataFlag::Withdrawn)) {
        (isAngle ? m_heldAngle : m_heldLength).reset();
        // The place isn't recomputed here; the next update lets the pointer decide this size
        // again.
        markHeld(*dimData, false);
        return Zorv::eOk;
    }
    const bool isDirection =
        !m_showsLength || dimData->has(DimDataFlag::Bearing); // else on the pointer's side
    // With the pointer below the X axis, 30 degrees typed becomes -30; above it, or as a
    // direction, 30 stays 30.
    const bool isBelow = !isDirection && (m_pointer - m_base).dotProduct(m_plane.yAxis) < 0;
    const double angle = isBelow ? -std::fabs(value) : value; // a typed minus is one on both sides
    std::optional<double>& held = isAngle ? m_heldAngle : m_heldLength;
    // constrained reads the held sizes, so the new one is stored first and the old one put back if
    // no curve leads there.
    const std::optional<double> before = std::exchange(held, isAngle ? angle : value);
    if (!goTo(constrained(m_pointer))) {
        held = before;
        return Zorv::eBadArgument;
    }
    markHeld(*dimData, true);
    return Zorv::eOk;
}

void ZrPointDDJig::markHeld(const ZrDbDimData& dimData, bool isHeld)
{
    // The record passed in is const, so the jig's own one is found by appData; with no such size
    // nothing happens.
    if (ZrDbDimData* const own = size(dimData.appData))
        own->set(DimDataFlag::Held, isHeld);
}
