/*
 * Links the watchers that have a document into one chain and, when a document ends, marks and
 * unlinks those that watch it.
 */
#include "application/document_region.h"

#include "application/ZrApAppImp.h"

static DestroyedDocWatcher* youngest = nullptr;

void DestroyedDocWatcher::join()
{
    m_next = youngest;
    // The address of the pointer that leads here lets leave() unlink without walking the chain.
    m_place = &youngest;
    if (m_next)
        m_next->m_place = &m_next;
    youngest = this;
}

void DestroyedDocWatcher::setDocToWatch(ZrApDocument* document, bool watchInSdi)
{
    m_destroyed = false;
    m_watchInSdi = watchInSdi;
    if (document && !watchInSdi && ZrApAppImp::theApp()->GetSDIMode())
        document = nullptr;
    // A watcher already in the chain just changes its document.
    if (document && !m_place)
        join();
    else if (!document && m_place)
        leave();
    m_document = document;
}

void DestroyedDocWatcher::tellOfEnd(const ZrApDocument* document)
{
    for (DestroyedDocWatcher *each = youngest, *next; each; each = next) {
        next = each->m_next;
        if (each->m_document != document)
            continue;
        // With a single document interface, a watcher that didn't ask for it lets go without
        // reporting an end.
        each->m_destroyed = each->m_watchInSdi || !ZrApAppImp::theApp()->GetSDIMode();
        each->m_document = nullptr;
        each->leave();
    }
}
