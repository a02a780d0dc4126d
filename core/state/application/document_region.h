// Tells whether a document still lives after code that may have closed it.
#pragma once

#include "documents/ZrApDocManager.h"

// Watches one document: after every wait for input ask the watcher, not the pointer.
class DestroyedDocWatcher : public ZrApDocManagerReactor
{
public:
    DestroyedDocWatcher() = default;

    void setDocToWatch(ZrApDocument* document, bool watchInSdi);
    bool isDestroyed() const { return m_destroyed; }

    void documentToBeDestroyed(ZrApDocument* document) override;

private:
    ZrApDocument* m_document = nullptr;
    bool m_destroyed = false;
    bool m_watchInSdi = false;
};
