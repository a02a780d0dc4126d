/*
 * Draws a segment from a fixed start to the pointer while a point is asked for. getPoint starts
 * the drag, in which sampler fetches the pointer's place into m_current, update moves the free end
 * there and entity supplies what is drawn. The segment is a line or a polyline, and the methods
 * tell them apart by casting.
 */
#include "curves/line_jig.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "commands/command_state.h"
#include "database/coordinates.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "input/DocumentInput.h"

bool LineJig::isScriptOrLispActive()
{
    const ZrDocGlobals* globals = GetDocGlobals();
    return zredIsScriptActive() || (globals && globals->programInput() == ProgramInput::Supplies);
}

namespace
{
// In the plane of the user, through the start.
std::unique_ptr<ZrDbPolyline> polylineFrom(const ZrGePoint3d& start)
{
    // A polyline stores flat vertices and one elevation, so the start is converted first and its z
    // becomes the elevation.
    ZrGePoint3d local;
    cvwtl(start.data(), local.data());
    auto polyline = std::make_unique<ZrDbPolyline>(2);
    polyline->setNormal(inWorld(ZrGeVector3d::kZAxis));
    polyline->setElevation(local.z);
    const double width = activeHeader()->plinewid();
    polyline->addVertexAt(0, {local.x, local.y}, 0, width, width);
    // The second vertex begins no segment and needs no width; it lies on the start until update
    // moves it.
    polyline->addVertexAt(1, {local.x, local.y});
    return polyline;
}
} // namespace

LineJig::LineJig(const ZrGePoint3d& start, int inputControls, bool drawsLine, bool)
    : m_current(start), m_inputControls(inputControls)
{
    if (drawsLine)
        m_segment = std::make_unique<ZrDbLine>(start, start);
    else
        m_segment = polylineFrom(start);
    m_segment->setDatabaseDefaults(curDwg);
}

LineJig::~LineJig() = default;

// The caller's point is written only when the drag ends normally.
ZrEdJig::DragStatus LineJig::getPoint(ZrGePoint3d& point)
{
    const DragStatus status = drag();
    if (status == Normal)
        point = m_current;
    return status;
}

void LineJig::setStartEndWidth(double start, double end)
{
    // A line has no width, so for one this does nothing.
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
    // Reporting no change for a resting pointer spares a needless redraw.
    if (point == m_current)
        return Unchanged;
    m_current = point;
    return Normal;
}

bool LineJig::update()
{
    if (auto* const line = ZrDbLine::cast(m_segment.get())) {
        line->setEndPoint(m_current);
    } else if (auto* const polyline = ZrDbPolyline::cast(m_segment.get())) {
        ZrGePoint3d local;
        cvwtl(m_current.data(), local.data());
        // The pointer's height is dropped here, but m_current keeps it, so getPoint may return a
        // point off the polyline's plane.
        polyline->setPointAt(1, {local.x, local.y});
    }
    return true;
}

ZrDbEntity* LineJig::entity() const
{
    return m_segment.get();
}
