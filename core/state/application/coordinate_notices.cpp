/*
 * Passes news of the pointer from whoever notices it to those who show it. One shared manager
 * hands each notice to its registered reactors, while the status line has a single follower, a
 * plain function that a later registration replaces.
 */
#include "application/coordinate_notices.h"

#include <utility>

ZrCoordinateSystemManager* ZrCoordinateSystemManager::instance()
{
    static ZrCoordinateSystemManager manager;
    return &manager;
}

void ZrCoordinateSystemManager::addReactor(ZrCoordinateSystemReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrCoordinateSystemManager::removeReactor(ZrCoordinateSystemReactor* reactor)
{
    m_reactors.remove(reactor);
}

void ZrCoordinateSystemManager::coordinateChanged(const ZrString& text)
{
    m_reactors.notify([&](ZrCoordinateSystemReactor* reactor) { reactor->coordinateChanged(text); });
}

void ZrCoordinateSystemManager::outsideOfActiveViewport(bool isOutside)
{
    // The new state is stored before the reactors hear of it, so a repeated value ends here.
    if (std::exchange(m_isOutside, isOutside) != isOutside)
        m_reactors.notify(
            [=](ZrCoordinateSystemReactor* reactor) { reactor->outsideOfActiveViewport(isOutside); });
}

void ZrCoordinateSystemManager::crosshairHidden(bool isHidden)
{
    m_reactors.notify([=](ZrCoordinateSystemReactor* reactor) { reactor->crosshairHidden(isHidden); });
}

// Starts with a function that does nothing, so notices before a registration need no null check.
static StatusLineFollower statusLine = [](StatusLinePart) {};

bool onStatusLineChange(StatusLineFollower follow)
{
    statusLine = follow;
    return true;
}

void statusLineChanges(StatusLinePart part)
{
    statusLine(part);
}
