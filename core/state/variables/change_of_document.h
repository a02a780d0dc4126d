// Locks the current document for a change that a user makes.
#pragma once

#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"

class ChangeOfDocument
{
public:
    explicit ChangeOfDocument(const wchar_t* name)
        : m_documents(ZrApDocImpManager::zrDocMgrObj()),
          m_isOfApplication(m_documents && m_documents->isApplicationContext())
    {
        if (!m_documents)
            return;
        // Lists and buttons of the window change it while a command waits for the user: they do so for him.
        const ZrApDocImpDocument* const document = m_documents->curDocumentImp();
        if (m_isOfApplication && document && document->lockMode(false) != ZrAp::kNotLocked)
            m_documents->setApplicationContext(false);
        m_locked = m_documents->lockCurDocument(name, ZrAp::kWrite, true, false) == Zorv::eOk;
    }
    ~ChangeOfDocument()
    {
        if (m_locked)
            m_documents->unlockCurDocument();
        if (m_documents)
            m_documents->setApplicationContext(m_isOfApplication);
    }
    ChangeOfDocument(const ChangeOfDocument&) = delete;
    ChangeOfDocument& operator=(const ChangeOfDocument&) = delete;

    bool isLocked() const { return m_locked; }

private:
    ZrApDocImpManager* const m_documents;
    const bool m_isOfApplication;
    bool m_locked = false;
};
