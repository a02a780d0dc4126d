/*
 * Adds and removes pieces while keeping account of what the volume must become. Each step changes
 * the body and the expected volume together, and the body is weighed against that sum when the
 * result is asked for. Two helpers gather shapes into one and compare the volumes of two bodies.
 */
#include "kernel/edits/weighed_body.h"

#include <algorithm>
#include <cmath>

#include <BRep_Builder.hxx>
#include <TopoDS_Compound.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
TopoDS_Shape asOne(const std::vector<TopoDS_Shape>& shapes)
{
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    for (const TopoDS_Shape& each : shapes)
        BRep_Builder().Add(all, each);
    return shapes.size() == 1 ? shapes.front() : all;
}

bool differBy(const TopoDS_Shape& part, const TopoDS_Shape& one, const TopoDS_Shape& other, double reach)
{
    constexpr double exact = 1e-3, little = 2e-3, measured = 1e-6; // of the part, a rounding and a body
    const double volume = massOf(part).volume, whole = massOf(one).volume,
                 missing = std::fabs(std::fabs(whole - massOf(other).volume) - volume);
    // Both limits must hold. A part of 100 taken from 1000 that leaves 900.05 misses 0.05, less
    // than a thousandth of the part. With a reach of 2 only 0.016 is allowed, so the answer is no.
    return missing < exact * volume && missing < std::max(little * std::pow(reach, 3), measured * whole);
}

WeighedBody::WeighedBody(const TopoDS_Shape& body) : m_body(body), m_expected(massOf(body).volume) {}

void WeighedBody::fill(const TopoDS_Shape& piece, double volume)
{
    m_body = combined(Combination::Unite, m_body, piece);
    m_expected += volume;
    m_changed += volume;
}

void WeighedBody::cut(const TopoDS_Shape& piece, double volume)
{
    m_body = combined(Combination::Subtract, m_body, piece);
    m_expected -= volume;
    m_changed += volume;
}

void WeighedBody::fill(const TopoDS_Shape& piece)
{
    // What lies in the body already adds nothing, so it is weighed before the piece goes in.
    fill(piece, massOf(combined(Combination::Subtract, piece, m_body)).volume);
}

void WeighedBody::cut(const TopoDS_Shape& piece)
{
    cut(piece, massOf(combined(Combination::Intersect, piece, m_body)).volume);
}

const TopoDS_Shape& WeighedBody::result() const
{
    constexpr double noticed = 1e-3;
    // The limit goes by what was changed, not by the whole body: a small piece lost from a large
    // one would else pass unseen. A body without any change is refused, too.
    if (m_changed == 0 || std::abs(massOf(m_body).volume - m_expected) > noticed * m_changed)
        throw Refusal(Zorv::eNoRoomForRounding);
    return m_body;
}
} // namespace zr::kernel
