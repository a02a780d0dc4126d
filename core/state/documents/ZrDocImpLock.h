// The lock of one document. Databases that belong to the document are locked with it.
#pragma once

#include <vector>

#include "database/lock_modes.h"
#include "database/ZrDbImpLock.h"

struct AFILE;
class ZrApDocument;
class ZrDbImpDatabase;

class ZrDocImpLock : public ZrDbImpLock
{
public:
    explicit ZrDocImpLock(ZrApDocument* document) : m_document(document) {}
    ~ZrDocImpLock() override;

    ZrApDocument* document() const { return m_document; }
    void removeAutoLock(LockItem* item, ZrAp::DocLockMode mode); // and the undo group that it opened

    void addDatabase(ZrDbImpDatabase* database);
    void removeDatabase(ZrDbImpDatabase* database);

    // Where undo stood when the lock was taken: with nothing written since, its group is dropped.
    void setUndoFileInfo(AFILE* file, long long offset, int sequence);
    AFILE* getUndoFileObj() const { return m_undoFile; }
    long long getUndoFileOffs() const { return m_undoOffset; }
    int getUndoCtlrSeqNum() const { return m_undoSequence; }

private:
    ZrApDocument* m_document;
    std::vector<ZrDbImpDatabase*> m_databases;
    AFILE* m_undoFile = nullptr;
    long long m_undoOffset = -1;
    int m_undoSequence = 0;
};
