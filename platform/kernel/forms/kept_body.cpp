/*
 * Measures mass and area on first demand and keeps each result, so the returned references hold as
 * long as the KeptBody does.
 */
#include "kernel/forms/kept_body.h"

#include "kernel/bodies/areas.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{

const MassProperties& KeptBody::mass() const
{
    if (!m_mass)
        m_mass = std::make_unique<const MassProperties>(massOf(body()));
    return *m_mass;
}

const AreaProperties& KeptBody::area() const
{
    if (!m_area)
        m_area = std::make_unique<const AreaProperties>(areaOf(body()));
    return *m_area;
}

} // namespace zr::kernel
