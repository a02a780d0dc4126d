/*
 * Forwards the choice of a view to the host's list, if one is set, through a single shared object.
 */
#include "viewports/ZrApViewStateImp.h"

ZrApViewStateImp* ZrApViewStateImp::current()
{
    static ZrApViewStateImp list;
    return &list;
}

void ZrApViewStateImp::select(const wchar_t* name)
{
    if (m_host)
        m_host->select(name);
}

void ZrApViewStateImp::select(int preset)
{
    if (m_host)
        m_host->select(preset);
}

void ZrApViewStateImp::clear()
{
    if (m_host)
        m_host->clear();
}
