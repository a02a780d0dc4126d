/*
 * Counts the living blockers of each kind in two static counters, so nested scopes add up and may
 * end in any order.
 */
#include "dragging/rollover_blocker.h"

int ZrRolloverBlocker::m_sBlocking = 0;
int ZrRolloverBlocker::m_sKeepAlives = 0;

ZrRolloverBlocker::ZrRolloverBlocker(ZrRolloverBlockerFlags kind) : m_kind(kind)
{
    ++(m_kind == kBlock ? m_sBlocking : m_sKeepAlives);
}

ZrRolloverBlocker::~ZrRolloverBlocker()
{
    --(m_kind == kBlock ? m_sBlocking : m_sKeepAlives);
}

bool ZrRolloverBlocker::isBlocking()
{
    return m_sBlocking > 0 && m_sKeepAlives == 0;
}
