/*
 * Keeps a rubber band, a line or a polyline of one segment, between a fixed start and the pointer.
 * In LineJig, sampler reads the point and stores it, update moves the end of the segment there,
 * and entity hands the segment out for drawing. The two free functions do the same work for
 * callers without the jig.
 */
#include "jigs/line_jig.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "requests/DocumentInput.h"

static std::unique_ptr<ZrDbPolyline> polylineFrom(const ZrGePoint3d& start)
{
    // Vertices of a polyline are flat, so the start is split into x and y for them and z for the
    // elevation.
    ZrGePoint3d local;
    cvwtl(start.data(), local.data());
    auto polyline = std::make_unique<ZrDbPolyline>(2);
    polyline->setNormal(inWorld(localUp));
    polyline->setElevation(local.z);
    const double width = activeHeader()->plinewid();
    // The width belongs to the segment that begins at a vertex, so only the first one needs it.
    polyline->addVertexAt(0, {local.x, local.y}, 0, width, width);
    polyline->addVertexAt(1, {local.x, local.y});
    return polyline;
}

std::unique_ptr<ZrDbCurve> makeRubberSegment(const ZrGePoint3d& start, bool drawsLine)
{
    std::unique_ptr<ZrDbCurve> segment;
    if (drawsLine)
        segment = std::make_unique<ZrDbLine>(start, start);
    else
        segment = polylineFrom(start);
    segment->setDatabaseDefaults(curDwg);
    return segment;
}

void moveRubberEnd(ZrDbCurve& segment, const ZrGePoint3d& end)
{
    if (auto* const line = ZrDbLine::cast(&segment)) {
        line->setEndPoint(end);
    } else if (auto* const polyline = ZrDbPolyline::cast(&segment)) {
        // The z of the end is dropped: the segment stays at the elevation of its start.
        ZrGePoint3d local;
        cvwtl(end.data(), local.data());
        polyline->setPointAt(1, {local.x, local.y});
    }
}

// The start is also the first current point, so a pointer that still rests there is reported as
// unchanged.
LineJig::LineJig(const ZrGePoint3d& start, int inputControls, bool drawsLine)
    : m_segment(makeRubberSegment(start, drawsLine)), m_current(start), m_inputControls(inputControls)
{
}

// Defined here because the header only declares ZrDbCurve, and deleting the segment needs the
// whole class.
LineJig::~LineJig() = default;

ZrEdJig::DragStatus LineJig::getPoint(ZrGePoint3d& point)
{
    const DragStatus status = drag();
    // The caller's point stays as it was unless the drag ended normally.
    if (status == Normal)
        point = m_current;
    return status;
}

void LineJig::setStartEndWidth(double start, double end)
{
    // A line has no widths, so nothing happens for it.
    if (auto* const polyline = ZrDbPolyline::cast(m_segment.get()))
        polyline->setWidthsAt(0, start, end);
}

ZrEdJig::DragStatus LineJig::sampler()
{
    setUserInputControls(m_inputControls);
    if (!m_keywords.empty())
        setKeywordList(m_keywords);
    ZrGePoint3d point;
    if (const DragStatus status = acquirePoint(point); status != Normal)
        return status;
    // Unchanged spares an update when the pointer hasn't moved since the last sample.
    if (point == m_current)
        return Unchanged;
    m_current = point;
    return Normal;
}

bool LineJig::update()
{
    moveRubberEnd(*m_segment, m_current);
    return true;
}

ZrDbEntity* LineJig::entity() const
{
    // The jig remains the owner.
    return m_segment.get();
}
