// Follows the commands of the editor and counts, for each that runs, the steps that it can take back itself.
#pragma once

#include <vector>

#include "base/listeners.h"
#include "notices/ZrEditorReactor.h"
#include "notices/ZrUndoRedoReactorManager.h"

// Is a listener to the editor and at the same time the manager where user interfaces register for
// undo and redo. The notices of the editor change m_running, and the questions read it. Copying is
// forbidden, since the editor is given the address of this object and a copy would not be
// registered.
class ZrUndoRedoReactorManagerImp : public ZrEditorReactor, public ZrUndoRedoReactorManager
{
public:
    ZrUndoRedoReactorManagerImp();
    ~ZrUndoRedoReactorManagerImp() override;
    ZrUndoRedoReactorManagerImp(const ZrUndoRedoReactorManagerImp&) = delete;
    ZrUndoRedoReactorManagerImp& operator=(const ZrUndoRedoReactorManagerImp&) = delete;

    void addReactor(ZrUndoRedoReactor* reactor) override;
    void removeReactor(ZrUndoRedoReactor* reactor) override;
    void notifyUndoRedoStackChanged() override;
    bool isCombinedUndoAvailable(QueryType query) const override;
    bool isCombinedRedoAvailable() const override;
    void startTrackingCommandUndoState() override;

    void commandWillStart(const wchar_t* name) override;
    void commandEnded(const wchar_t* name) override;
    void commandCancelled(const wchar_t* name) override;
    void commandFailed(const wchar_t* name) override;
    void undoWriteBoundary(int kind) override;
    void subcommandsWillBeUndone(int steps) override;

private:
    struct RunningCommand {
        // Stays 0 until the command is tracked, so an untracked command has nothing to undo.
        int steps = 0;
        bool tracked = false;
    };
    ListenerList<ZrUndoRedoReactor*> m_reactors;
    std::vector<RunningCommand> m_running; // innermost last

    // The shared end of commandEnded, commandCancelled and commandFailed.
    void endCommand();
};
