#include "curves/line_jig.h"

// Segments are typed or picked without a rubber band until it can be drawn.
bool LineJig::isScriptOrLispActive()
{
    return true;
}

LineJig::LineJig(const ZrGePoint3d& start, int inputControls, bool, bool)
    : m_base(start), m_current(start), m_inputControls(inputControls)
{
}

LineJig::~LineJig() = default;

ZrEdJig::DragStatus LineJig::getPoint(ZrGePoint3d& point)
{
    setUserInputControls(m_inputControls);
    setKeywordList(m_keywords);
    return acquirePoint(point, m_base);
}

void LineJig::setStartEndWidth(double start, double end)
{
    m_startWidth = start;
    m_endWidth = end;
}

ZrEdJig::DragStatus LineJig::sampler()
{
    return getPoint(m_current);
}

bool LineJig::update()
{
    return false;
}

ZrDbEntity* LineJig::entity() const
{
    return nullptr;
}
