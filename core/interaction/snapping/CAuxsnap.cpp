/*
 * Turns one copy's offset, angle or factor into a raster and moves later points onto it. The three
 * setters reduce their input to a positive step and store it through begin(), in local
 * coordinates; auxsnap_pt then sends a local point through onRaster. umode runs before each
 * change, so that undo finds the former state.
 */
#include "snapping/CAuxsnap.h"

#include <cmath>
#include <numbers>

#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "documents/ZrApDocImpDocument.h"
#include "geometry/classic_vectors.h"
#include "requests/upacket.h"
#include "undo/undo_records.h"

namespace
{
constexpr double fullTurn = 2 * std::numbers::pi;

const UndoMemory mayBeUndone([](ZrApDocument* document) -> UndoMemory::Block {
    ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    return {&globals->part<CAuxsnap>(), sizeof(CAuxsnap)};
});

double multiple(double value, double step)
{
    // Rounds to the nearest multiple, halves away from zero. With step 5, 7 becomes trunc(9.5 / 5)
    // * 5 = 5 and -8 becomes trunc(-10.5 / 5) * 5 = -10. The step must not be zero.
    return std::trunc((value + std::copysign(step / 2, value)) / step) * step;
}
} // namespace

CAuxsnap& CAuxsnap::current()
{
    return GetDocGlobals()->part<CAuxsnap>();
}

void CAuxsnap::begin(Mode mode, const ZrGePoint3d& base, double step)
{
    umode(*this);
    m_mode = mode;
    cvwtl(base.data(), m_base.data());
    m_step = std::abs(step);
}

void CAuxsnap::auxsnap_none()
{
    if (m_mode == None)
        return;
    umode(*this);
    m_mode = None;
}

bool CAuxsnap::auxsnap_offset(const ZrGePoint3d& base, const ZrGePoint3d& through)
{
    ZrGeVector3d way = through - base;
    cvwtlv(way.data(), way.data());
    if (way.isZeroLength())
        return false;
    // The step is the length in the plane, so a way straight along Z gives step 0, which
    // auxsnap_pt turns down.
    begin(Offset, base, std::hypot(way.x, way.y));
    m_direction = way.normal();
    return true;
}

void CAuxsnap::auxsnap_rotate(const ZrGePoint3d& centre, double angle)
{
    // A copy turned by 350 degrees lies 10 degrees back, so remainder makes it -10 and begin()
    // stores 10.
    begin(Rotation, centre, std::remainder(angle, fullTurn));
}

void CAuxsnap::auxsnap_scale(const ZrGePoint3d& base, double step)
{
    begin(Scale, base, step);
}

ZrGeVector3d CAuxsnap::onRaster(const ZrGeVector3d& way) const
{
    // The X axis only stands in where a zero vector has no direction; its factor is 0 then.
    if (m_mode == Scale)
        return (way.isZeroLength() ? ZrGeVector3d::kXAxis : way.normal()) * multiple(way.length(), m_step);
    if (m_mode == Rotation) {
        const double angle = multiple(fixangle(std::atan2(way.y, way.x)), m_step);
        const double radius = std::hypot(way.x, way.y);
        return {radius * std::cos(angle), radius * std::sin(angle), way.z};
    }
    const double length = std::hypot(m_direction.x, m_direction.y);
    const double x = m_direction.x / length, y = m_direction.y / length;
    // The raster is square and turned with the offset. For an offset of 10 along X, the way (23,
    // 6) becomes (20, 10).
    const double along = multiple(way.x * x + way.y * y, m_step);
    const double across = multiple(way.y * x - way.x * y, m_step);
    return {along * x - across * y, along * y + across * x, way.z};
}

bool CAuxsnap::auxsnap_pt(const upacket* packet, double* local) const
{
    constexpr unsigned controlHeld = 0x30; // in upacket::resultBits
    constexpr double negligible = 1e-10;
    if (!packet || m_mode == None || m_step < negligible || !(packet->resultBits & controlHeld))
        return false;
    const ZrGePoint3d there = m_base + onRaster(ZrGePoint3d(local[0], local[1], local[2]) - m_base);
    std::copy_n(there.data(), 3, local);
    return true;
}
