/*
 * Counts the arcs whose ends have moved and whose radius is another one since, and tells the sum
 * once. The arcs are taken before an entity changes and counted against it afterwards, for as many
 * entities as the command changes.
 */
#include "selection/other_radii.h"

#include <cmath>

#include "application/say.h"
#include "database/dimensions/measured_arc.h"
#include "database/ZrDb2dPolyline.h"
#include "selection/message_names.h"

OtherRadii::Arcs OtherRadii::arcsOf(const ZrDbEntity& entity)
{
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    return old && old->polyType() != ZrDb2dPolyline::kNoFit ? Arcs() : zr::arcsOf(entity);
}

void OtherRadii::count(const Arcs& before, const ZrDbEntity& now)
{
    constexpr double little = 1e-6; // of a flat arc's radius, which comes of three points
    // Without arcs from before there is nothing to compare, so the entity isn't read again.
    const Arcs arcs = before.empty() ? Arcs() : arcsOf(now);
    // Arcs are matched by number, so entities that gained or lost some are passed over.
    for (std::size_t i = 0; arcs.size() == before.size() && i < arcs.size(); ++i) {
        if (!before[i] || !arcs[i])
            continue;
        const ZrGeCircArc3d &one = *before[i], &other = *arcs[i];
        const bool haveEndsMoved =
            !one.startPoint().isEqualTo(other.startPoint()) || !one.endPoint().isEqualTo(other.endPoint());
        // For a radius of 500 the change has to be more than 0.0005.
        m_count += haveEndsMoved && std::fabs(one.radius() - other.radius()) > little * one.radius();
    }
}

void OtherRadii::tell() const
{
    if (m_count > 0)
        sayLoss(Message::ArcsHaveOtherRadii, m_count);
}
