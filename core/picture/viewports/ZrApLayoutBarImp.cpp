/*
 * Passes calls on to the layout bar that the host has set, through one object shared by the whole
 * program, so that callers need not ask whether there is one.
 */
#include "viewports/ZrApLayoutBarImp.h"

ZrApLayoutBarImp* ZrApLayoutBarImp::current()
{
    static ZrApLayoutBarImp bar;
    return &bar;
}

void ZrApLayoutBarImp::enable(bool enabled)
{
    if (m_host)
        m_host->enable(enabled);
}

void ZrApLayoutBarImp::update()
{
    if (m_host)
        m_host->update();
}

void ZrApLayoutBarImp::deselectAllLayoutTabs()
{
    if (m_host)
        m_host->deselectAllLayoutTabs();
}

bool ZrApLayoutBarImp::switchToPreviousOrNextTab(bool next)
{
    return m_host && m_host->switchToPreviousOrNextTab(next);
}
