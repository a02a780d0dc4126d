// Tells user interfaces when UNDO and REDO become possible or impossible, also inside a command.
#pragma once

#include "runtime/ZrRxClass.h"

class ZrUndoRedoReactor : public ZrRxObject
{
public:
    virtual void undoRedoStackChanged() = 0;
};

class ZrUndoRedoReactorManager
{
public:
    enum QueryType { OfDocument, OfRunningCommand };

    virtual ~ZrUndoRedoReactorManager() = default;
    virtual void addReactor(ZrUndoRedoReactor* reactor) = 0;
    virtual void removeReactor(ZrUndoRedoReactor* reactor) = 0;
    virtual void notifyUndoRedoStackChanged() = 0;
    virtual bool isCombinedUndoAvailable(QueryType query) const = 0;
    virtual bool isCombinedRedoAvailable() const = 0;
    virtual void startTrackingCommandUndoState() = 0;
};
