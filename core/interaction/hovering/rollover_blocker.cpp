#include "hovering/rollover_blocker.h"

#include "application/current_drawing.h"
#include "hovering/ZrRolloverHighlightingEngine.h"

ZrRolloverBlocker::ZrRolloverBlocker(ZrRolloverBlockerFlags kind) : m_kind(kind)
{
    ZrRolloverHighlightingEngine* const engine = currentRollover();
    if (!engine || (kind == kBlock && engine->isKeptAlive()))
        return;
    m_document = engine->document();
    kind == kBlock ? engine->block() : engine->keepAlive();
}

ZrRolloverBlocker::~ZrRolloverBlocker()
{
    ZrRolloverHighlightingEngine* const engine = rolloverOf(m_document);
    if (engine)
        m_kind == kBlock ? engine->unblock() : engine->endKeepAlive();
}

unsigned long zrediGetRolloverBlocker()
{
    return reinterpret_cast<unsigned long>(new ZrRolloverBlocker);
}

void zrediReleaseRolloverBlocker(unsigned long handle)
{
    delete reinterpret_cast<ZrRolloverBlocker*>(handle);
}
