/*
 * Turns the program's grips into one ZrGrip for each object that claims them, and tells reactors
 * when a grip gets hot. The lists are built anew at each call from the grips that exist then. A
 * ZrGrip copies its claim but only points to the grip, so it must not be kept beyond that grip's
 * life.
 */
#include "grips/ZrGripActionManager.h"

#include <algorithm>

#include "grips/grip_edit.h"

bool ZrGrip::getGripPoint(ZrGePoint3d& point) const
{
    point = m_grip ? m_grip->pt : ZrGePoint3d();
    return m_grip;
}

ZrRxClass* ZrGrip::getGripEntityRxClass() const
{
    return m_claim.ent.isNull() ? nullptr : m_claim.ent.objectClass();
}

bool ZrGrip::heat()
{
    if (m_grip)
        heatGrip(*m_grip);
    return m_grip;
}

ZrGripActionManager* ZrGripActionManager::getZrGripActionManager()
{
    static ZrGripActionManager manager;
    return &manager;
}

void ZrGripActionManager::addReactor(IZrGripActionReactor* reactor)
{
    if (reactor)
        m_reactors.push_back(reactor);
}

void ZrGripActionManager::removeReactor(IZrGripActionReactor* reactor)
{
    // Takes out the first entry only; an unknown reactor is ignored.
    if (const auto found = std::ranges::find(m_reactors, reactor); found != m_reactors.end())
        m_reactors.erase(found);
}

void ZrGripActionManager::notifyOnHot(grip* place)
{
    // The loop runs over copies, so a reactor may add, remove or change claims in onHot(). One
    // removed meanwhile is skipped, one added waits for the next grip.
    const std::vector<IZrGripActionReactor*> told = m_reactors; // they may come and go meanwhile
    const std::vector<gripee> claims = place->gripees;
    for (const gripee& claim : claims)
        for (IZrGripActionReactor* const reactor : told)
            if (std::ranges::find(m_reactors, reactor) != m_reactors.end())
                reactor->onHot(ZrGrip(place, claim));
}

void ZrGripActionManager::getAllGrips(std::vector<ZrGrip>& grips) const
{
    grips.clear();
    for (grip* const each : allGrips())
        for (const gripee& claim : each->gripees)
            grips.emplace_back(each, claim);
}

void ZrGripActionManager::getGripsAtPoint(const ZrGePoint3d& at, std::vector<ZrGrip>& grips) const
{
    grips.clear();
    if (grip* const under = gripUnder(at))
        for (const gripee& claim : under->gripees)
            grips.emplace_back(under, claim);
}

void ZrGripActionManager::getAllGripPoints(std::vector<ZrGePoint3d>& points) const
{
    points.clear();
    // A grip shared by three objects gives its point three times, which keeps this list in step
    // with getAllGrips().
    for (const grip* const each : allGrips())
        points.insert(points.end(), each->gripees.size(), each->pt);
}

ZrGrip ZrGripActionManager::getCurrentGripEditorGrip() const
{
    grip* const held = heldGrip();
    // A shared grip is represented by its first claim.
    return held ? ZrGrip(held, held->gripees.front()) : ZrGrip();
}
