#include "curves/line_jig.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "commands/command_state.h"
#include "database/ZrDbLine.h"
#include "input/DocumentInput.h"

bool LineJig::isScriptOrLispActive()
{
    const ZrDocGlobals* globals = GetDocGlobals();
    return zredIsScriptActive() || (globals && globals->programInput() == ProgramInput::Supplies);
}

// Polylines can't be drawn yet: their segments are asked for without a rubber band.
LineJig::LineJig(const ZrGePoint3d& start, int inputControls, bool drawsLine, bool)
    : m_current(start), m_inputControls(inputControls)
{
    if (!drawsLine)
        return;
    m_line = std::make_unique<ZrDbLine>(start, start);
    m_line->setDatabaseDefaults(curDwg);
}

LineJig::~LineJig() = default;

ZrEdJig::DragStatus LineJig::getPoint(ZrGePoint3d& point)
{
    const DragStatus status = drag();
    if (status == Normal)
        point = m_current;
    return status;
}

void LineJig::setStartEndWidth(double start, double end)
{
    m_startWidth = start;
    m_endWidth = end;
}

ZrEdJig::DragStatus LineJig::sampler()
{
    setUserInputControls(m_inputControls);
    if (!m_keywords.empty())
        setKeywordList(m_keywords);
    ZrGePoint3d point;
    if (const DragStatus status = acquirePoint(point); status != Normal)
        return status;
    if (point == m_current)
        return Unchanged;
    m_current = point;
    return Normal;
}

bool LineJig::update()
{
    if (m_line)
        m_line->setEndPoint(m_current);
    return true;
}

ZrDbEntity* LineJig::entity() const
{
    return m_line.get();
}
