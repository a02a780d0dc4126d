/*
 * Draws a line from a point to a small square and lets the user drag that square to change a size,
 * or a direction along with it. Mouse messages come in through onDeviceInput(), dragTo() turns the
 * pixel into a length or a vector, and the callback decides which value is really taken. That
 * answer is stored and drawn, so the arrow shows what the command accepted and not where the
 * pointer is. On release the callback is asked once more with the final value. An arrow has either
 * a callback for the size or one for turning, and the latter wins wherever both could apply.
 */
#include "solidediting/size_arrow.h"

#include <cmath>

#include "application/current_drawing.h"
#include "display/pixel_conversions.h"
#include "gi/ZrGiWorldDraw.h"
#include "pal/messages.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace WindowMessage = zr::WindowMessage;

// Marks the square; the line is drawn with marker 0, so pressing on it doesn't start a drag.
static constexpr long long tip = 1;

SizeArrow::SizeArrow(ZrDbObjectId object, const zr::Sight& from, double size, Change change, Settled settled)
    : m_object(object), m_from(from), m_size(size), m_change(std::move(change)), m_settled(std::move(settled))
{
    if (!from.direction.isZeroLength())
        show();
}

SizeArrow::SizeArrow(ZrDbObjectId object, const ZrGePoint3d& from, const ZrGeVector3d& way,
                     const ZrGeVector3d& axis, Turn turn)
    : m_object(object), m_from{from, way.normal()}, m_size(way.length()), m_axis(axis),
      m_turn(std::move(turn))
{
    if (!way.isZeroLength())
        show();
}

bool SizeArrow::onDeviceInput(long long part, unsigned message, unsigned long long, long long place)
{
    // Remembered because releasing clears the flag before it is known whether there was a drag to
    // finish.
    const bool wasHeld = m_isHeld;
    switch (message) {
    // Without the capture, moves outside the window would be lost, so the drag doesn't begin if it
    // is refused.
    case WindowMessage::LeftDown: return m_isHeld = part == tip && setCapture();
    case WindowMessage::MouseMove:
        if (m_isHeld)
            dragTo(zr::pointerAt(place));
        return m_isHeld;
    case WindowMessage::LeftUp:
        m_isHeld = false;
        if (wasHeld) {
            releaseCapture();
            settle();
        }
        return wasHeld;
    default: return false;
    }
}

// While the pointer moves on, pictures are given up half-way.
void SizeArrow::settle()
{
    if (m_turn)
        return setWay(m_turn(m_from.direction * m_size));
    setSize(m_change(m_size));
    if (m_settled)
        m_settled(m_size);
}

void SizeArrow::setSize(double size)
{
    m_size = size;
    redraw(false);
}

void SizeArrow::setWay(const ZrGeVector3d& way)
{
    m_from.direction = way.normal();
    setSize(way.length());
}

// Where the arrow's line comes nearest to the line of sight, or that meets the plane in which it turns.
void SizeArrow::dragTo(const ZrPoint<int>& pixel)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    const ZrGePoint2d display =
        viewport->pixelToDisplay({pixel.x - left, WinNormalizeY(pixel.y) - bottom}); // rows go up there
    const ZrGePoint3d place = viewport->cvdtw({display.x, display.y, 0});
    const ZrGeVector3d sight = viewport->cvdtwv(ZrGeVector3d::kZAxis).normal(), along = m_from.direction;
    if (m_turn) {
        // Slides the point along the line of sight into the plane. With the axis (0, 0, 1), sight
        // (0, 0, -1) and way (3, 4, 5), the slope is -1 and the result (3, 4, 0).
        const double slope = sight.dotProduct(m_axis);
        const ZrGeVector3d way = place - m_from.point;
        if (std::abs(slope) > 1e-3) // else the plane is seen from its edge
            setWay(m_turn(way - sight * (way.dotProduct(m_axis) / slope)));
        return;
    }
    // The arrow's direction as it appears on the screen, without the part that points into it.
    const ZrGeVector3d across = along - sight * along.dotProduct(sight);
    if (across.lengthSqrd() < 1e-6) // it points at the eye
        return;
    // Dividing by the squared length makes up for the foreshortening: an arrow tilted by 45
    // degrees has 0.5 here, and a pointer 3 units off along it on the screen gives 3 * 0.707 / 0.5
    // = 4.24.
    const double size = (place - m_from.point).dotProduct(across) / across.lengthSqrd();
    // Behind the starting point the last size stays, so a size can't become zero or negative by
    // dragging.
    if (size > 0)
        setSize(m_change(size));
}

bool SizeArrow::worldDraw(ZrGiWorldDraw* draw)
{
    constexpr double halfSize = 5; // pixels
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return true;
    // Pixels become display units at the current zoom, so the square looks equally large at any
    // scale.
    const double half = halfSize * viewport->scale().displayPerPixel;
    const ZrGeVector3d x = viewport->cvdtwv(ZrGeVector3d::kXAxis) * half,
                       y = viewport->cvdtwv(ZrGeVector3d::kYAxis) * half;
    // Its sides follow the axes of the display, so it faces the viewer from wherever he looks.
    const ZrGePoint3d end = m_from.point + m_from.direction * m_size, line[] = {m_from.point, end},
                      square[] = {end - x - y, end + x - y, end + x + y, end - x + y};
    draw->subEntityTraits().setTrueColor(ZrCmEntityColor(80, 160, 255));
    draw->subEntityTraits().setSelectionMarker(0);
    draw->geometry().polyline(2, line);
    draw->subEntityTraits().setSelectionMarker(tip);
    draw->subEntityTraits().setFillType(kFilled);
    draw->geometry().polygon(4, square);
    return true;
}
