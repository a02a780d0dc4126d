// Locks the current document for a change that a user makes.
#pragma once

#include "documents/ZrApDocImpManager.h"

class ChangeOfDocument
{
public:
    explicit ChangeOfDocument(const wchar_t* name) : m_documents(ZrApDocImpManager::zrDocMgrObj())
    {
        m_locked = m_documents && m_documents->lockCurDocument(name, ZrAp::kWrite, true, false) == Zorv::eOk;
    }
    ~ChangeOfDocument()
    {
        if (m_locked)
            m_documents->unlockCurDocument();
    }
    ChangeOfDocument(const ChangeOfDocument&) = delete;
    ChangeOfDocument& operator=(const ChangeOfDocument&) = delete;

    bool isLocked() const { return m_locked; }

private:
    ZrApDocImpManager* m_documents;
    bool m_locked;
};
