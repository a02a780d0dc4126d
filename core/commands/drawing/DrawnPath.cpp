/*
 * Collects the vertices of a polyline while it is being drawn and builds the database object from
 * them at any stage. Each vertex holds the bulge, widths and end direction of the segment that
 * begins there, which add fills in when the next point comes. Hence the newest segment is found at
 * the second last vertex, or at the last one once close has dropped the repeated start. bulgeTo
 * lets arcs continue direction(), and remember passes the final direction on to later curves.
 */
#include "drawing/DrawnPath.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "drawing/arc_sweeps.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "snapping/DizuDive.h"
#include "transients/ShownMeanwhile.h"
#include "window/view_extents.h"

DrawnPath::~DrawnPath()
{
    // Both were set by showLastSegment; the extents function captures this object and mustn't
    // outlive it.
    countAnglesFrom(nullptr);
    if (ZrDocGlobals* const globals = GetDocGlobals()) // the drawing may have been closed
        globals->part<UnfinishedShape>() = {};
}

void DrawnPath::setWidths(double start, double end)
{
    m_width = start;
    m_endWidth = end;
}

double DrawnPath::direction() const
{
    if (m_vertices.size() > 1)
        return m_vertices[m_vertices.size() - 2].direction;
    const LastCurve* const before = lastCurve();
    if (!before || before->kind == LastCurveKind::None)
        return 0;
    return angleOf(LocalVector::fromWorld(before->direction));
}

double DrawnPath::bulgeTo(const LocalPoint& point, MayTurnOver turning) const
{
    if (!m_drawsArcs || point == last())
        return 0;
    // An arc turns by twice the angle between its start direction and its chord, and a bulge is
    // the tangent of a quarter of that turn. Going on at 0° to a point at 45° gives tan(22.5°),
    // about 0.414, a quarter circle. The remainder keeps the difference within half a turn, so the
    // sign tells the side.
    const double bulge = std::tan(std::remainder(angleOf(point - last()) - direction(), 2 * M_PI) / 2);
    return turning == MayTurnOver::Yes ? bulgeAsUserWants(bulge) : bulge;
}

// Who leaves straight away from a point never comes back to it in an arc. On a map rounding leaves him a way
// round the world, which hatches and clicks couldn't tell from a line.
static bool leadsSomewhere(double bulge)
{
    constexpr double endless = 1e6;
    return std::abs(bulge) < endless;
}

bool DrawnPath::add(const LocalPoint& point, double bulge)
{
    if (!leadsSomewhere(bulge)) {
        refuseAnswer(Message::NoSuchArc);
        return false;
    }
    // Has to be filled in before push_back, which may move the vertices and leave this reference
    // dangling.
    Vertex& from = m_vertices.back();
    from.bulge = bulge;
    from.startWidth = m_width;
    from.endWidth = m_endWidth;
    // A chord at 45° with bulge 0.414 adds 2·atan(0.414), another 45°, so the arc ends at 90°.
    from.direction = angleOf(point - from.point) + 2 * std::atan(bulge);
    m_width = m_endWidth;
    m_vertices.push_back({point});
    showLastSegment();
    return true;
}

// Polar tracking may count its angles from it, and ZOOM finds it.
void DrawnPath::showLastSegment() const
{
    const double angle = direction();
    const LocalPoint before = last() - directionAt(angle);
    countAnglesFrom(m_vertices.size() > 1 ? &before : nullptr);
    GetDocGlobals()->part<UnfinishedShape>().extents = [this] {
        ZrDbExtents seen;
        if (m_vertices.size() > 1)
            std::ignore = polyline()->getGeomExtents(seen);
        return seen;
    };
}

void DrawnPath::askLength()
{
    const ShownMeanwhile soFar(polyline());
    double length = 0;
    if (askDistance(Message::AskSegmentLength, length, {.notZero = true, .from = last()}).isGiven())
        add(last() + directionAt(direction()) * length, 0);
}

bool DrawnPath::undo()
{
    if (m_vertices.size() < 2) {
        refuseAnswer(Message::NothingToUndo);
        return false;
    }
    m_vertices.pop_back();
    // The vertex that is last again begins no segment, so its widths go back to the next one and
    // its bulge to 0.
    m_width = m_vertices.back().startWidth;
    m_endWidth = m_vertices.back().endWidth;
    m_vertices.back().bulge = 0;
    if (m_vertices.size() > 1) // goes on in the kind that is last now
        m_drawsArcs = m_vertices[m_vertices.size() - 2].bulge != 0;
    showLastSegment();
    return true;
}

bool DrawnPath::close()
{
    if (m_vertices.size() < 2) {
        refuseAnswer(Message::NothingToClose);
        return false;
    }
    // The closing segment is added first so that its bulge and widths land in the vertex where it
    // begins; the closed polyline then needs no repeated start. A square with three sides drawn
    // has 4 vertices, 5 after add and 4 again after the pop.
    if (!endsWhereItBegan(m_vertices.size(), first(), last()) &&
        !add(first(), bulgeTo(first(), MayTurnOver::No)))
        return false;
    m_vertices.pop_back();
    return m_isClosed = true;
}

std::unique_ptr<ZrDbPolyline> DrawnPath::polyline(const LocalPoint& next, double bulge) const
{
    std::unique_ptr<ZrDbPolyline> made = polyline();
    if (!leadsSomewhere(bulge))
        return made;
    const auto count = static_cast<unsigned>(m_vertices.size());
    made->setBulgeAt(count - 1, bulge);
    made->setWidthsAt(count - 1, m_width, m_endWidth);
    made->addVertexAt(count, {next.x, next.y});
    return made;
}

std::unique_ptr<ZrDbPolyline> DrawnPath::polyline(const LocalPoint* next) const
{
    if (next)
        return polyline(*next, bulgeTo(*next, MayTurnOver::Yes));
    return end(m_vertices.size());
}

std::unique_ptr<ZrDbPolyline> DrawnPath::end(std::size_t vertices) const
{
    const auto count = static_cast<unsigned>(std::min(vertices, m_vertices.size()));
    auto made = std::make_unique<ZrDbPolyline>(count + 1);
    made->setNormal(planeNormal());
    made->setElevation(first().z);
    made->setThickness(activeHeader()->thickness());
    for (unsigned i = 0; i < count; ++i) {
        // Counts from the back: of 5 vertices, an end of 2 takes those at 3 and 4.
        const Vertex& each = m_vertices[m_vertices.size() - count + i];
        made->addVertexAt(i, {each.point.x, each.point.y}, each.bulge, each.startWidth, each.endWidth);
    }
    if (!m_isClosed) // as wide as the line goes on, should it be closed later
        made->setWidthsAt(count - 1, m_width, m_endWidth);
    // Part of a closed path stays open, or it would gain a segment that nobody drew.
    made->setClosed(m_isClosed && count == m_vertices.size());
    return made;
}

void DrawnPath::remember() const
{
    if (m_vertices.size() < 2)
        return;
    const Vertex& before = m_isClosed ? m_vertices.back() : m_vertices[m_vertices.size() - 2];
    setLastCurve(before.bulge != 0 ? LastCurveKind::Arc : LastCurveKind::Line,
                 inWorld(m_isClosed ? first() : last()), inWorld(directionAt(before.direction)));
}
