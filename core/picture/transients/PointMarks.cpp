/*
 * Draws marks that keep their size on the screen. mark replaces the whole state before it shows or
 * redraws, and viewportDraw turns pixels into world lengths for each viewport and point.
 */
#include "transients/PointMarks.h"

#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"

void PointMarks::mark(std::vector<ZrGePoint3d> points, int current, bool isFrame,
                      const std::optional<ZrGeVector3d>& direction)
{
    m_points = std::move(points);
    m_current = current;
    m_direction = direction;
    m_isFrame = isFrame;
    if (!show())
        redraw(true);
}

void PointMarks::viewportDraw(ZrGiViewportDraw* draw)
{
    constexpr unsigned short red = 1, cyan = 4, grey = 8;
    ZrGiViewportGeometry& geometry = draw->geometry();
    // The frame runs through the points in their order and isn't closed; a single point has none.
    if (m_isFrame && m_points.size() > 1) {
        draw->subEntityTraits().setColor(grey);
        geometry.polyline(static_cast<unsigned>(m_points.size()), m_points.data());
    }
    ZrGeVector3d up;
    draw->viewport().getCameraUpVector(up);
    up = up.normal();
    // right and up span the plane of the screen, so the squares face the viewer however the view
    // is turned.
    const ZrGeVector3d right = up.crossProduct(draw->viewport().viewDir()).normal();
    for (std::size_t i = 0; i < m_points.size(); ++i) {
        ZrGePoint2d perUnit;
        draw->viewport().getNumPixelsInUnitSquare(m_points[i], perUnit);
        // At 2 pixels per unit, 4 / 2 gives 2 units to each side of the point, a square 8 pixels
        // wide.
        const ZrGeVector3d x = right * (halfSize / perUnit.x), y = up * (halfSize / perUnit.x);
        const ZrGePoint3d& p = m_points[i];
        const ZrGePoint3d square[] = {p - x - y, p + x - y, p + x + y, p - x + y, p - x - y};
        const bool isCurrent = static_cast<int>(i) == m_current;
        draw->subEntityTraits().setColor(isCurrent ? red : cyan);
        geometry.polyline(5, square);
        if (!isCurrent)
            continue;
        // One line gives both diagonals by going back through the centre.
        const ZrGePoint3d cross[] = {square[0], square[2], p, square[1], square[3]};
        geometry.polyline(5, cross);
        if (!m_direction || m_direction->isZeroLength())
            continue;
        constexpr double length = 40, head = 8; // pixels
        // along is one pixel long in world units, so tip lies 40 pixels from the point and the
        // head reaches 8 pixels back.
        const ZrGeVector3d along = m_direction->normal() / perUnit.x,
                           aside = along.crossProduct(draw->viewport().viewDir().normal()) * (head / 2);
        const ZrGePoint3d tip = p + along * length, back = tip - along * head;
        const ZrGePoint3d arrow[] = {p, tip, back + aside, tip, back - aside};
        geometry.polyline(5, arrow);
    }
}
