/*
 * Takes the height out of ways between clicked places, and finds a level for places that objects
 * are scaled about. begin belongs to the first place and to follows for the second, since a height
 * said at either leaves the way as it is. tell reports what the latest call of to left out, once
 * per document.
 */
#include "selection/level_ways.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "regeneration/shown_extents.h"
#include "requests/meant_places.h"
#include "selection/message_names.h"
#include "variables/system_variables.h"

static bool isLevel(double rise)
{
    constexpr double allowed = 1e-6;
    return std::abs(rise) < allowed;
}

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
    if (isSnappedAbove())
        m_leftOut = rise;
    // With up at (0, 0, 1) the way (3, 4, 5) rises by 5 and becomes (3, 4, 0).
    return way - up * rise;
}

void LevelWay::tell() const
{
    struct Told {
        bool ofLevelWay = false;
    };
    bool& isTold = GetDocGlobals()->part<Told>().ofLevelWay;
    if (isTold || isLevel(m_leftOut))
        return;
    say(Message::WayIsLevel, m_leftOut);
    isTold = true;
}

ZrGeVector3d wayFromOrigin(const LocalPoint& end)
{
    UserPoint way = inUserSystem(end);
    const bool isSaid = isHeightTyped() || isSnappedTo();
    if (!isSaid && isLevel(way.z - currentElevation())) // angles and @ lead from the origin itself
        way.z = 0;
    return inWorld(inUsersPlane(way) - inUsersPlane({}));
}

LocalPoint levelWith(const ZrDbObjectIdArray& objects, const LocalPoint& clicked)
{
    UserPoint level = inUserSystem(clicked);
    if (isLevel(level.z - currentElevation()))
        return clicked;
    // For objects that reach from 2 to 5, an elevation of 0 gives 2, and one of 3 stays 3.
    if (const ZrDbExtents all = extentsInUserSystem(objects); all.isValid())
        level.z = std::clamp(currentElevation(), all.minPoint().z, all.maxPoint().z);
    return inUsersPlane(level);
}
