/*
 * Keeps a stack of the running commands, pushed by commandWillStart and popped by endCommand for
 * all three ways to end, and tells the registered listeners when an answer about undo or redo may
 * have changed. Write boundaries count as steps once startTrackingCommandUndoState has marked the
 * innermost command. With no command running, the answers come from the undo controller of the
 * current document.
 */
#include "notices/ZrUndoRedoReactorManagerImp.h"

#include "notices/ZrEditorImp.h"
#include "undo/ZrDocUndoController.h"

ZrUndoRedoReactorManagerImp::ZrUndoRedoReactorManagerImp()
{
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->addReactor(static_cast<ZrEditorReactor*>(this));
}

ZrUndoRedoReactorManagerImp::~ZrUndoRedoReactorManagerImp()
{
    // Asks for the editor again instead of keeping the pointer, as it may be gone by now.
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->removeReactor(static_cast<ZrEditorReactor*>(this));
}

void ZrUndoRedoReactorManagerImp::addReactor(ZrUndoRedoReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrUndoRedoReactorManagerImp::removeReactor(ZrUndoRedoReactor* reactor)
{
    m_reactors.remove(reactor);
}

void ZrUndoRedoReactorManagerImp::notifyUndoRedoStackChanged()
{
    m_reactors.notify([](ZrUndoRedoReactor* reactor) { reactor->undoRedoStackChanged(); });
}

bool ZrUndoRedoReactorManagerImp::isCombinedUndoAvailable(QueryType query) const
{
    // With no command running, this question too is answered for the document.
    if (query == OfRunningCommand && !m_running.empty())
        return m_running.back().steps > 0;
    const ZrDocUndoController* undo = curDocUndoController();
    return undo && undo->isUndoAvailable();
}

bool ZrUndoRedoReactorManagerImp::isCombinedRedoAvailable() const
{
    // Within a command there is no redo: the null pointer makes the answer false.
    const ZrDocUndoController* undo = m_running.empty() ? curDocUndoController() : nullptr;
    return undo && undo->isMultiRedoAvailable();
}

void ZrUndoRedoReactorManagerImp::startTrackingCommandUndoState()
{
    if (!m_running.empty())
        m_running.back().tracked = true;
}

// ---- What the editor tells

void ZrUndoRedoReactorManagerImp::commandWillStart(const wchar_t*)
{
    m_running.emplace_back();
    notifyUndoRedoStackChanged();
}

void ZrUndoRedoReactorManagerImp::endCommand()
{
    // An end whose start wasn't heard changes nothing; pop_back on an empty vector would be
    // undefined.
    if (m_running.empty())
        return;
    m_running.pop_back();
    notifyUndoRedoStackChanged();
}

void ZrUndoRedoReactorManagerImp::commandEnded(const wchar_t*)
{
    endCommand();
}

void ZrUndoRedoReactorManagerImp::commandCancelled(const wchar_t*)
{
    endCommand();
}

void ZrUndoRedoReactorManagerImp::commandFailed(const wchar_t*)
{
    endCommand();
}

void ZrUndoRedoReactorManagerImp::undoWriteBoundary(int)
{
    // Only the step from 0 to 1 changes the answer, so the second and later ones stay silent.
    if (!m_running.empty() && m_running.back().tracked && ++m_running.back().steps == 1)
        notifyUndoRedoStackChanged();
}

void ZrUndoRedoReactorManagerImp::subcommandsWillBeUndone(int steps)
{
    if (m_running.empty() || !m_running.back().tracked || m_running.back().steps == 0)
        return;
    // Stops at 0: with 2 steps counted and 3 undone, 0 remain and not -1.
    m_running.back().steps = std::max(m_running.back().steps - steps, 0);
    if (m_running.back().steps == 0)
        notifyUndoRedoStackChanged();
}
