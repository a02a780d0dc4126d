/*
 * Turns lengths along a straight or round dimension line into points, directions and entities, and
 * points back into lengths. The figure is kept by reference, so it has to outlive the line.
 * LineParts collects stretches in the same lengths: add joins them, cut takes some away, and what
 * is left stays apart.
 */
#include "database/dimensions/dimension_line.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/dimensions/figure.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"

namespace zr
{

// Arcs are counted counter-clockwise, whichever end is the first.
DimensionLine::DimensionLine(const DimensionFigure& figure, const ZrGeVector3d& normal)
    : m_figure(figure), m_normal(normal),
      m_length(figure.isArc ? figure.radius * figure.sweep : figure.ends[0].distanceTo(figure.ends[1]))
{
}

ZrGePoint3d DimensionLine::at(double length) const
{
    if (!m_figure.isArc)
        return m_figure.ends[0] + m_figure.direction * length;
    // With no radius there is no angle to find, and every length gives the centre.
    const double angle = m_figure.radius > 0 ? length / m_figure.radius : 0;
    return m_figure.centre + ZrGeVector3d(m_figure.arcStart).rotateBy(angle, m_normal) * m_figure.radius;
}

ZrGeVector3d DimensionLine::along(double length) const
{
    if (!m_figure.isArc)
        return m_figure.direction;
    const ZrGeVector3d outwards = at(length) - m_figure.centre;
    return outwards.isZeroLength() ? m_figure.direction : m_normal.crossProduct(outwards.normal());
}

double DimensionLine::nearest(const ZrGePoint3d& point) const
{
    if (!m_figure.isArc)
        return m_figure.direction.dotProduct(point - m_figure.ends[0]);
    const ZrGeVector3d way = point - m_figure.centre;
    if (way.isZeroLength())
        return m_length / 2;
    double angle = m_figure.arcStart.angleTo(way, m_normal);
    // The part outside the arc is shared out at its middle: for a sweep of 90 degrees that is 225,
    // so a point at 350 counts as -10.
    const double opposite = std::numbers::pi + m_figure.sweep / 2; // from there on it is before the start
    if (angle > opposite)
        angle -= 2 * std::numbers::pi;
    return angle * m_figure.radius;
}

std::unique_ptr<ZrDbEntity> DimensionLine::piece(double from, double to) const
{
    if (!m_figure.isArc)
        return std::make_unique<ZrDbLine>(at(from), at(to));
    // The arc entity counts its angles from this axis, not from arcStart.
    const ZrGeVector3d x = m_normal.perpVector();
    const double start = x.angleTo(m_figure.arcStart, m_normal);
    return std::make_unique<ZrDbArc>(m_figure.centre, m_normal, m_figure.radius,
                                     start + from / m_figure.radius, start + to / m_figure.radius);
}

void LineParts::add(double from, double to)
{
    if (!(from < to))
        return;
    // Widens from and to while it scans, and touching counts: with 0-2 and 5-7 there, adding 1-5
    // leaves only 0-7.
    std::erase_if(m_parts, [&](const Part& part) {
        if (part.to < from || part.from > to)
            return false;
        from = std::min(from, part.from);
        to = std::max(to, part.to);
        return true;
    });
    m_parts.push_back({from, to});
}

void LineParts::cut(double from, double to)
{
    std::vector<Part> left;
    // A cut inside a part leaves two: 3-5 out of 0-10 gives 0-3 and 5-10. Rests without length are
    // dropped.
    for (const Part& part : m_parts) {
        if (part.from < std::min(part.to, from))
            left.push_back({part.from, std::min(part.to, from)});
        if (std::max(part.from, to) < part.to)
            left.push_back({std::max(part.from, to), part.to});
    }
    m_parts = std::move(left);
}

} // namespace zr
