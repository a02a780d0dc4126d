// Tells whether a document still lives after code that may have closed it.
#pragma once

#include "base/forward.h"

// Watches one document: after every wait for input ask the watcher, not the pointer. Each key makes some, so
// they hear of documents by a way of their own.
class DestroyedDocWatcher
{
public:
    DestroyedDocWatcher() = default;
    ~DestroyedDocWatcher()
    {
        if (m_place)
            leave();
    }
    DestroyedDocWatcher(const DestroyedDocWatcher&) = delete;
    DestroyedDocWatcher& operator=(const DestroyedDocWatcher&) = delete;

    void setDocToWatch(ZrApDocument* document, bool watchInSdi);
    bool isDestroyed() const { return m_destroyed; }

    static void tellOfEnd(const ZrApDocument* document);

private:
    // All watchers are a chain, the youngest first.
    DestroyedDocWatcher* m_next = nullptr;
    DestroyedDocWatcher** m_place = nullptr; // what points at this one; null outside the chain
    ZrApDocument* m_document = nullptr;
    bool m_destroyed = false;
    bool m_watchInSdi = false;

    void join();
    void leave()
    {
        *m_place = m_next;
        if (m_next)
            m_next->m_place = m_place;
        m_place = nullptr;
    }
};
