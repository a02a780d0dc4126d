/*
 * Ties databases to their document's lock and notes where undo stood; a database must be taken off
 * the list before it dies, because the destructor visits each one left.
 */
#include "documents/ZrDocImpLock.h"

#include "database/ZrDbImpDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "undo/ZrDocUndoController.h"

ZrDocImpLock::~ZrDocImpLock()
{
    for (ZrDbImpDatabase* database : m_databases)
        if (database->lock() == this)
            database->setLock(nullptr);
}

void ZrDocImpLock::removeAutoLock(LockItem* item, ZrAp::DocLockMode mode)
{
    ZrDbImpLock::removeAutoLock(item, mode);
    if (ZrDocUndoController* undo = static_cast<ZrApDocImpDocument*>(m_document)->documentUndoController())
        undo->commandScanEnd(false);
}

void ZrDocImpLock::addDatabase(ZrDbImpDatabase* database)
{
    // Adding twice leaves one entry.
    if (std::find(m_databases.begin(), m_databases.end(), database) == m_databases.end())
        m_databases.push_back(database);
}

void ZrDocImpLock::removeDatabase(ZrDbImpDatabase* database)
{
    std::erase(m_databases, database);
}

void ZrDocImpLock::setUndoFileInfo(AFILE* file, long long offset, int sequence)
{
    m_undoFile = file;
    m_undoOffset = offset;
    m_undoSequence = sequence;
}
