#include "selection/level_ways.h"

#include <cmath>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "requests/input_records.h"
#include "requests/meant_places.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/message_names.h"

void LevelWay::begin()
{
    m_beginSaysHeight = saysHeight();
}

ZrGeVector3d LevelWay::to(const ZrGeVector3d& way)
{
    m_leftOut = 0;
    if (m_beginSaysHeight || saysHeight())
        return way;
    const ZrGeVector3d up = inWorld(localUp);
    const double rise = way.dotProduct(up);
    if (currentInputPointManager()->pointInfo().history & PointHistory::ObjectSnapped)
        m_leftOut = rise;
    return way - up * rise;
}

void LevelWay::tell() const
{
    struct Told {
        bool ofLevelWay = false;
    };
    constexpr double allowed = 1e-6;
    bool& isTold = GetDocGlobals()->part<Told>().ofLevelWay;
    if (isTold || std::abs(m_leftOut) < allowed)
        return;
    say(Message::WayIsLevel, m_leftOut);
    isTold = true;
}
