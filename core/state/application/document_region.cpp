#include "application/document_region.h"

#include "application/ZrApAppImp.h"
#include "documents/ZrApDocImpManager.h"

void DestroyedDocWatcher::setDocToWatch(ZrApDocument* document, bool watchInSdi)
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    m_destroyed = false;
    m_watchInSdi = watchInSdi;
    if (!documents || (!watchInSdi && ZrApAppImp::theApp()->GetSDIMode()))
        document = nullptr;
    if (documents && document && !m_document)
        documents->addReactor(this);
    else if (documents && !document && m_document)
        documents->removeReactor(this);
    m_document = document;
}

void DestroyedDocWatcher::documentToBeDestroyed(ZrApDocument* document)
{
    if (!document || document != m_document)
        return;
    m_destroyed = m_watchInSdi || !ZrApAppImp::theApp()->GetSDIMode();
    m_document = nullptr;
    ZrApDocImpManager::zrDocMgrObj()->removeReactor(this);
}
