/*
 * Lets programs show the effect of a change in the drawing and take it back again. ZrEdLivePreview
 * is the handle that callers use; the work is done by an Engine, which is kept in the globals of
 * each document. Starting a preview puts the user's undo history, selection and DBMOD aside;
 * recordings then change the drawing, and the end undoes them and puts everything back. Actions
 * may be queued with a delay, and run when the program is idle or a timer fires. Reactors are told
 * of each stage and can refuse a start.
 */
#include "commandloop/live_preview.h"

#include <list>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/listeners.h"
#include "commandloop/live_preview_contexts.h"
#include "commandloop/program_input.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/display_queue.h"
#include "documents/current_document.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "grips/grips.h"
#include "pal/clock.h"
#include "requests/DocumentInput.h"
#include "requests/pointer_moves.h"
#include "selected/locked_layers.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "throat/application_services.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

using Quenlark::Zorvexa::PAL::TickCount::getTickCount;
using Status = Zorv::ErrorStatus;

namespace
{
using Reactor = ZrEdLivePreviewReactor;

ListenerList<Reactor*>& reactors()
{
    static ListenerList<Reactor*> list;
    return list;
}

class Engine
{
public:
    // The user's history is held here exactly while a preview runs, so it also serves as the mark
    // for that.
    bool isStarted() const { return m_history != nullptr; }
    // The flag belongs to the document's input and not to the engine, so that other code can see
    // it. The document must not be null, since it is dereferenced at once.
    static bool& isBusy(const ZrApDocument* document)
    {
        return static_cast<const ZrApDocImpDocument*>(document)->globals()->part<DocumentInput>().isTried;
    }
    bool isEnabled = true;

    // Starts the preview too if none runs yet, so one preview can hold several recordings one
    // after the other. Reactors may refuse before the document is marked as busy.
    Status startRecording(const ZrApDocument* document)
    {
        if (isBusy(document))
            return Zorv::eBusy;
        if (const Status status = start(document); status != Zorv::eOk)
            return status;
        if (const Status status = ask(&Reactor::onRecordingWillStart, document); status != Zorv::eOk)
            return status;
        isBusy(document) = m_isRecording = true;
        tell(&Reactor::onRecordingStarted, document);
        return Zorv::eOk;
    }

    Status endRecording(const ZrApDocument* document)
    {
        // Without a recording there is nothing to end, and reactors hear nothing.
        if (!m_isRecording)
            return Zorv::eOk;
        tell(&Reactor::onRecordingWillEnd, document);
        // The marks are cleared between the two notices: reactors still find the document busy at
        // the first, and no longer at the second.
        isBusy(document) = m_isRecording = false;
        tell(&Reactor::onRecordingEnded, document);
        synchZorvDisplay(true);
        return Zorv::eOk;
    }

    // All that was recorded is undone, and the history is what it was.
    Status end(const ZrApDocument* document)
    {
        // Waiting actions are dropped even if no preview has started.
        m_actions.clear();
        if (!isStarted())
            return Zorv::eOk;
        if (isBusy(document))
            return Zorv::eBusy;
        // Keeps reactors and the undo below from starting a recording or a second end, as both
        // answer eBusy while this is set.
        isBusy(document) = true;
        stopDrawingWhen(nullptr);
        tell(&Reactor::onPreviewWillEnd, document);
        ZrDocUndoController& undo = *curDocUndoController();
        {
            ZrLockDoc lock;
            lock.Lock(L"PREVIEW_END", nullptr, ZrAp::kWrite);
            constexpr int all = -1;
            undo.undoCommandInternal(UndoWalk::Steps, all);
        }
        undo.clearForcedOn();
        // The user's history may return only now, since the walk above had to go through the steps
        // of the preview. Handing it over also makes isStarted false.
        undo.giveState(std::move(m_history));
        undo.exchangeUnwritten(std::move(m_unwritten));
        // Undoing counts as work on the drawing too, so DBMOD is set back to what it was before
        // the preview.
        undo.setDbMod(m_changes);
        pickAgain();
        isBusy(document) = false;
        renewGrips();
        synchZorvDisplay(true);
        tell(&Reactor::onPreviewEnded, document);
        return Zorv::eOk;
    }

    // Nothing is queued while previews are disabled or something is dragged. A delay of 0 needs no
    // timer and waits for the next idle moment.
    void queue(ZrEdLivePreview::Action action, int delay)
    {
        if (!isEnabled || isDragged())
            return;
        m_actions.push_back({std::move(action), getTickCount() + static_cast<std::uint32_t>(delay)});
        // The program may be idle already, and would only hear of the user's next movement.
        if (ZrApViewImp* const view = delay > 0 ? ZrApViewImp::getImp(curView()) : nullptr)
            view->addTimer(delay, wake, nullptr, false);
    }
    void forgetActions() { m_actions.clear(); }

    // False: the preview is to end.
    void runDue(const ZrApDocument* document)
    {
        const std::uint32_t now = getTickCount();
        const auto isDue = [&](const Waiting& each) {
            // The signed difference stays right when the 32-bit counter starts again at 0. With
            // now at 0xFFFFFFFB and due at 5 it is -10, so the action still waits, though 5 is the
            // smaller number.
            return static_cast<std::int32_t>(now - each.due) >= 0;
        };
        if (isBusy(document) || std::ranges::none_of(m_actions, isDue))
            return;
        // If no recording can start, all waiting actions are given up, also those that aren't due
        // yet.
        if (startRecording(document) != Zorv::eOk)
            return forgetActions();
        bool ends = false;
        for (auto each = m_actions.begin(); each != m_actions.end() && !ends;) {
            if (!isDue(*each)) {
                ++each;
                continue;
            }
            // The action is taken out of the list before it runs, so that it isn't found there
            // again. An empty one is the mark that endPreview queues, and it stops the loop.
            const ZrEdLivePreview::Action action = std::move(each->action);
            each = m_actions.erase(each);
            ends = !action;
            if (action)
                action();
        }
        // The recording has to end first, because end refuses while the document is busy.
        endRecording(document);
        if (ends)
            end(document);
    }

private:
    static bool wake(void*, unsigned long long);

    struct Waiting {
        ZrEdLivePreview::Action action; // none: the preview ends
        std::uint32_t due = 0;
    };

    // Does nothing if a preview runs already. The order matters: reactors are asked before the
    // selection is touched, and the history is taken only when nothing can refuse any more.
    Status start(const ZrApDocument* document)
    {
        if (isStarted())
            return Zorv::eOk;
        ZrDocUndoController* const undo = curDocUndoController();
        if (!undo || !document->isQuiescent())
            return Zorv::eBusy;
        if (const Status status = ask(&Reactor::onPreviewWillStart, document); status != Zorv::eOk)
            return status;
        if (!pickOnlyEditable())
            return Zorv::eOnLockedLayer;
        // Lets a movement of the mouse break off drawing, if the user wants that. The end of the
        // preview removes this condition again.
        if (getSysVarInt(L"INTERRUPTPREVIEW"))
            stopDrawingWhen(mouseHasMovedInCurrentView);
        m_changes = undo->dbMod();
        // From here on undo records into a state of its own, which holds the steps of the preview
        // and none of the user's.
        m_history = undo->takeState();
        m_unwritten = undo->exchangeUnwritten({});
        undo->setForcedOn(); // also for those who want no UNDO
        tell(&Reactor::onPreviewStarted, document);
        return Zorv::eOk;
    }

    // What the user has picked stays as he left it, but marks would hide what the preview shows, and nothing
    // may happen to objects on locked layers. False: there are no others.
    bool pickOnlyEditable()
    {
        m_picked = SSet();
        m_picked = pickedFirst().objects();
        SSet editable = m_picked;
        for (SSet::Walk entry = editable.begin(); entry != editable.end(); ++entry) {
            const ZrDbObjectPointer<ZrDbEntity> entity(entry->entity);
            if (entity && isOnLockedLayer(*entity))
                editable.del_ind(entry.place(), false);
        }
        // If three objects are picked and one is locked, the preview goes on with two. If all
        // three are locked it is refused, but an empty selection is no obstacle.
        if (editable.is_empty() && !m_picked.is_empty())
            return false;
        m_wasShown = pickedFirst().areShown();
        pickedFirst().hide();
        if (editable.count() < m_picked.count())
            pickedFirst().replace(editable);
        return true;
    }
    void pickAgain()
    {
        SSet now = pickedFirst().objects();
        // The selection is replaced only if it differs from the remembered one.
        if (now.ids() != m_picked.ids())
            pickedFirst().replace(m_picked);
        if (m_wasShown)
            pickedFirst().show();
        m_picked = SSet();
    }

    // Asks the reactors in turn until one refuses, and returns its status. Without reactors the
    // answer is eOk.
    static Status ask(Status (Reactor::*question)(const ZrApDocument*), const ZrApDocument* document)
    {
        Status answer = Zorv::eOk;
        reactors().notifyUntil([&](Reactor* reactor) {
            answer = (reactor->*question)(document);
            return answer != Zorv::eOk;
        });
        return answer;
    }
    static void tell(void (Reactor::*notice)(const ZrApDocument*), const ZrApDocument* document)
    {
        reactors().notify([&](Reactor* reactor) { (reactor->*notice)(document); });
    }

    std::unique_ptr<ZrDbImpUndoController::History> m_history; // of the user, while a preview runs
    std::vector<ZrString> m_unwritten;                         // his steps without a change
    SSet m_picked;                                             // then
    bool m_wasShown = false;
    int m_changes = 0; // DBMOD then
    bool m_isRecording = false;
    // In the order of queuing, not of time: runDue passes over entries that must wait longer.
    std::list<Waiting> m_actions;
};

// Null: there is no such document.
Engine* engineOf(const ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    return &static_cast<const ZrApDocImpDocument*>(document)->globals()->part<Engine>();
}

// Programs may say that it is time.
class IdleUpdate : public ZrEdLivePreviewContextReactor
{
    Status onContextUpdate(ZrEdLivePreviewContextParameter& notice) override
    {
        if (Engine* const engine = engineOf(notice.document()))
            engine->runDue(notice.document());
        return Zorv::eOk;
    }
};

// Idleness and timers both lead here, and it is the current document whose actions are run.
void whenIdle()
{
    const ZrApDocument* const document = currentDocument();
    if (Engine* const engine = engineOf(document))
        engine->runDue(document);
}

bool Engine::wake(void*, unsigned long long)
{
    whenIdle();
    return false;
}

// A delay of 0 is a real value and differs from none, which stands for PREVIEWDELAY.
int delayOr(const std::optional<int>& delay)
{
    return delay ? *delay : getSysVarInt(L"PREVIEWDELAY");
}
} // namespace

Status zredAddLivePreviewReactor(Reactor* reactor)
{
    return !reactor ? Zorv::eBadArgument : reactors().add(reactor) ? Zorv::eOk : Zorv::eKeyExists;
}
Status zredRemoveLivePreviewReactor(Reactor* reactor)
{
    return !reactor ? Zorv::eBadArgument : reactors().remove(reactor) ? Zorv::eOk : Zorv::eKeyNotFound;
}

ZrEdLivePreview::ZrEdLivePreview(ZrApDocument* document, bool manual)
    : m_document(document ? document : currentDocument()), m_isManual(manual), m_status(Zorv::eNotApplicable)
{
    // Both statics are set up once, with the first preview, and the reactor has to outlive all
    // previews because the manager keeps hearing through it.
    static IdleUpdate update;
    [[maybe_unused]] static const bool hearsOfIdleness =
        zredRegisterOnIdleWinMsg(whenIdle) &&
        zredLivePreviewContextManager()->addReactor(LivePreviewContext::OnIdleUpdate, &update) == Zorv::eOk;
    if (!m_isManual)
        startRecording();
}

ZrEdLivePreview::~ZrEdLivePreview()
{
    // Only the recording ends with the object. What it has changed stays visible until the preview
    // itself is ended.
    if (!m_isManual && m_status == Zorv::eOk)
        endRecording();
}

Status ZrEdLivePreview::startRecording()
{
    // Only the current document will do, since the engine works with the undo controller,
    // selection and view of the current one.
    Engine* const engine = m_document == currentDocument() ? engineOf(m_document) : nullptr;
    return m_status = engine ? engine->startRecording(m_document) : Zorv::eNotApplicable;
}

Status ZrEdLivePreview::endRecording()
{
    Engine* const engine = engineOf(m_document);
    return m_status = engine ? engine->endRecording(m_document) : Zorv::eOk;
}

Status ZrEdLivePreview::queueAction(Action action, std::optional<int> delay)
{
    Engine* const engine = engineOf(m_document);
    if (!engine || !action)
        return m_status = Zorv::eBadArgument;
    const int milliseconds = delayOr(delay);
    // Inside a recording, an action without delay runs at once and becomes part of it. Outside one
    // it is queued even with a delay of 0, because runDue has to open a recording around it.
    if (milliseconds == 0 && Engine::isBusy(m_document))
        return m_status = action();
    engine->queue(std::move(action), milliseconds);
    return m_status = Zorv::eOk;
}

Status ZrEdLivePreview::queueCommand(const ZrString& text, std::optional<int> delay)
{
    return queueAction(
        [text] {
            do_cmd(text, false, true, true, true);
            return Zorv::eOk;
        },
        delay);
}

Status ZrEdLivePreview::endPreview(std::optional<int> delay)
{
    Engine* const engine = engineOf(m_document);
    if (!engine || !engine->isStarted())
        return m_status;
    // What still waits would be undone at once, so it is dropped before the end is arranged.
    engine->forgetActions();
    const int milliseconds = delayOr(delay);
    if (milliseconds == 0 && !Engine::isBusy(m_document))
        return m_status = engine->end(m_document);
    // An empty action stands for the end. It is also queued without a delay if the document is
    // busy, because the preview can't end then.
    engine->queue({}, milliseconds);
    return m_status = Zorv::eOk;
}

// Drops only what waits; a preview that is already visible stays.
Status ZrEdLivePreview::abortAll()
{
    if (Engine* const engine = engineOf(m_document))
        engine->forgetActions();
    return m_status = Zorv::eOk;
}

void endLivePreview()
{
    const ZrApDocument* const document = currentDocument();
    zredLivePreviewContextManager()->raiseContext(LivePreviewContext::Validate);
    if (Engine* const engine = engineOf(document); engine && !Engine::isBusy(document))
        engine->end(document);
}

bool zredIsLivePreviewStarted()
{
    return zredIsLivePreviewStarted(currentDocument());
}
bool zredIsLivePreviewStarted(const ZrApDocument* document)
{
    const Engine* const engine = engineOf(document);
    return engine && engine->isStarted();
}
bool zredIsLivePreviewRecording()
{
    return zredIsLivePreviewRecording(currentDocument());
}
bool zredIsLivePreviewRecording(const ZrApDocument* document)
{
    // The engine is looked up first because isBusy needs a valid document. The answer is also true
    // while a preview is being undone.
    return engineOf(document) && Engine::isBusy(document);
}
bool zredIsLivePreviewEnabled(const ZrApDocument* document)
{
    const Engine* const engine = engineOf(document);
    return engine && engine->isEnabled;
}
void zredSetLivePreviewEnabled(ZrApDocument* document, bool enabled)
{
    // Switching off keeps new actions from being queued, but leaves those that wait and a preview
    // that runs.
    if (Engine* const engine = engineOf(document))
        engine->isEnabled = enabled;
}
