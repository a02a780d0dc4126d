// Locks the document of a drawing for the length of a scope.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

class ZrAxDocLock
{
public:
    explicit ZrAxDocLock(const ZrDbDatabase* database, const wchar_t* commandName = nullptr);
    ~ZrAxDocLock();
    ZrAxDocLock(const ZrAxDocLock&) = delete;
    ZrAxDocLock& operator=(const ZrAxDocLock&) = delete;

    Zorv::ErrorStatus lockStatus() const { return m_status; }

private:
    ZrApDocument* m_document = nullptr;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};
