/*
 * Carries editor events to listeners and brings back their vetoes. ZrEditorReactor listeners stand
 * in m_listeners, while other reactors are left to the base class, which has its own part in many
 * of the events. A round goes through executeNotify: tell goes on to the end, ask stops at the
 * first veto and returns its place, and tellFirst uses that place to call the event off for those
 * asked before. Such a place holds good only while a Walk lives, because removed listeners leave
 * null places that are squeezed out afterwards.
 */
#include "notices/ZrEditorImp.h"

#include "application/ZrDocGlobals.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/following.h"
#include "pal/Process.h"
#include "pal/Thread.h"
#include "runtime/registry.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

ZR_RX_CLASS(ZrEditorReactor, L"ZrRxEventReactor", nullptr)
ZR_RX_CLASS(ZrEditorReactorEx, L"ZrEditorReactor", nullptr)
ZR_RX_CLASS(ZrEditorReactor3ForScript, L"ZrEditorReactor", nullptr)
ZR_RX_CLASS(ZrEditor, L"ZrDbEventImp", nullptr)
ZR_RX_CLASS(ZrEditorImp, L"ZrEditor", zrrxInstantiateClass<ZrEditorImp>)

namespace
{

ZrMemLocker::Ptr<ZrEditorImp*> editorObject;

// Activities of a part of a reference command at which a listener may still stop it.
constexpr int Begins = 0, IsAsked = 2;
// Of the activities, AsksBefore accepts 0 only, and AsksBeforeAndAfter accepts 0 and 2. An
// activity such as 1 is merely reported, and no veto is asked for.
bool AsksBefore(int activity)
{
    return activity == Begins;
}
bool AsksBeforeAndAfter(int activity)
{
    return activity == Begins || activity == IsAsked;
}

} // namespace

ZrEditorImp* ZrEditorImp::zrEditorObj()
{
    return editorObject;
}

ZrEditorImp* zredGetEditorImp()
{
    return editorObject;
}

void ZrEditorImp::setZrEditorObj(ZrEditorImp* editor)
{
    editorObject = editor;
    // Events of the drawings go through the same object, so both pointers change together; null
    // takes both away.
    setZrDbEventObj(editor);
}

ZrEditorImp::ZrEditorImp() = default;

ZrEditorImp::~ZrEditorImp()
{
    // Another instance may have become the current one, and destroying this one must then leave it
    // registered.
    if (editorObject == this)
        setZrEditorObj(nullptr);
}

// ---- Listeners. Loops run inside each other, so places stay as they are until the outermost has ended.

void ZrEditorImp::addReactor(ZrRxEventReactor* reactor)
{
    ZrEditorReactor* listener = ZrEditorReactor::cast(reactor);
    // A reactor that isn't a ZrEditorReactor goes to the base class. removeReactor has to make the
    // same choice, or it would search the wrong list.
    if (!listener)
        ZrEditor::addReactor(reactor);
    else if (std::find(m_listeners.begin(), m_listeners.end(), listener) == m_listeners.end())
        m_listeners.push_back(listener);
}

void ZrEditorImp::takeOverReactors(ZrDbEventImp& other)
{
    // A copy, because removeReactor changes the other object's list during the loop. addReactor
    // then sorts each reactor into the list that fits it.
    const ZrArray<ZrRxEventReactor*> reactors = other.reactors();
    for (ZrRxEventReactor* reactor : reactors)
        if (reactor) {
            other.removeReactor(reactor);
            addReactor(reactor);
        }
}

void ZrEditorImp::removeReactor(ZrRxEventReactor* reactor)
{
    ZrEditorReactor* listener = ZrEditorReactor::cast(reactor);
    if (!listener) {
        ZrEditor::removeReactor(reactor);
        return;
    }
    // The place is emptied rather than erased, so that indexes held by a running round keep
    // meaning the same listeners. A listener that is added again goes to the end, where a running
    // round no longer reaches it.
    const auto place = std::find(m_listeners.begin(), m_listeners.end(), listener);
    if (place == m_listeners.end())
        return;
    *place = nullptr;
    ++m_removed;
    squishReactorArrayIfNeeded();
}

void ZrEditorImp::squishReactorArrayIfNeeded()
{
    constexpr int WorthIt = 4;
    // Up to three removals leave their empty places standing. The fourth outside a round erases
    // them together; removals during a round wait until m_depth is 0 again.
    if (m_depth > 0 || m_removed < WorthIt)
        return;
    std::erase(m_listeners, nullptr);
    m_removed = 0;
}

// While one lives, places in the list stay what they are.
class ZrEditorImp::Walk
{
public:
    explicit Walk(ZrEditorImp& editor) : m_editor(editor) { ++editor.m_depth; }
    ~Walk()
    {
        if (--m_editor.m_depth == 0) {
            // The class's own override tidies only m_listeners, so the base class needs this
            // qualified call. Only the outermost Walk gets here: when sendBeginQuit runs by
            // itself, m_depth is 1, goes to 2 inside ask and back to 1, and reaches 0 when the
            // function returns.
            m_editor.ZrEditor::squishReactorArrayIfNeeded();
            m_editor.squishReactorArrayIfNeeded();
        }
    }
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

private:
    ZrEditorImp& m_editor;
};

template <class Visit> int ZrEditorImp::executeNotify(const Visit& visit)
{
    const Walk walk(*this);
    const int count = static_cast<int>(m_listeners.size()); // those that come meanwhile hear the next notice
    for (int i = 0; i < count; ++i) {
        bool enough = false;
        // The entry is read by index for each call, since a listener may add others and make the
        // vector move its storage, or empty places further on. A listener that fails leaves
        // `enough` false, so it doesn't count as a veto and the round goes on.
        if (m_listeners[i] &&
            !Quenlark::Zorvexa::PAL::SEH::callWithSEH([&] { enough = visit(m_listeners[i]); }))
            m_listeners[i] = nullptr; // it failed, and would again
        if (enough)
            return i;
    }
    return -1;
}

template <class Notice> void ZrEditorImp::tell(const Notice& notice)
{
    executeNotify([&](ZrEditorReactor* listener) {
        notice(listener);
        return false;
    });
}

template <class Notice> void ZrEditorImp::tellFirst(int count, const Notice& notice)
{
    // A count of -1, which ask gives when nobody vetoes, makes the loop do nothing. A place may
    // have been emptied since its listener was asked, so null is skipped.
    for (int i = 0; i < count && i < static_cast<int>(m_listeners.size()); ++i)
        if (m_listeners[i])
            notice(m_listeners[i]);
}

// ---- Vetoes

template <class Notice> bool ZrEditorImp::isVetoed(ZrEditorReactor* listener, const Notice& notice)
{
    // What the notice itself returns isn't looked at here; the veto is what endAsking reports for
    // the time since beginAsking.
    listener->beginAsking();
    notice(listener);
    return listener->endAsking();
}

template <class Notice> int ZrEditorImp::ask(const Notice& notice)
{
    return executeNotify([&](ZrEditorReactor* listener) { return isVetoed(listener, notice); });
}

// ---- Plain notices

#define ZR_EVENT(name, notice, parameters, arguments)                                                        \
    void ZrEditorImp::send##name parameters                                                                  \
    {                                                                                                        \
        ZrEditor::send##name arguments;                                                                      \
        tell([&](ZrEditorReactor* listener) { listener->notice arguments; });                                \
    }
#define ZR_NOTICE(name, notice, parameters, arguments)                                                       \
    void ZrEditorImp::send##name parameters                                                                  \
    {                                                                                                        \
        tell([&](ZrEditorReactor* listener) { listener->notice arguments; });                                \
    }
#define ZR_SPECIAL(name, Listener, notice, parameters, arguments)                                            \
    void ZrEditorImp::send##name parameters                                                                  \
    {                                                                                                        \
        tell([&](ZrEditorReactor* listener) {                                                                \
            if (auto* special = Listener::cast(listener))                                                    \
                special->notice arguments;                                                                   \
        });                                                                                                  \
    }
// The base class goes first, and its status is returned unless a listener vetoes; listeners hear
// of the item even if that status is an error. Only an activity that `asks` accepts can be
// stopped, and then those after the vetoing listener hear nothing. With AsksBefore, activity 0 is
// asked and activity 2 is only told.
#define ZR_REFERENCE(name, notice, Item, asks)                                                               \
    Zorv::ErrorStatus ZrEditorImp::send##name(ZrDbDatabase* database, int activity, Item item)               \
    {                                                                                                        \
        const Zorv::ErrorStatus status = ZrEditor::send##name(database, activity, item);                     \
        const auto tellItem = [&](ZrEditorReactor* listener) {                                               \
            listener->notice(database, activity, item);                                                      \
        };                                                                                                   \
        if (!asks(activity)) {                                                                               \
            tell(tellItem);                                                                                  \
            return status;                                                                                   \
        }                                                                                                    \
        return ask(tellItem) < 0 ? status : Zorv::eVetoed;                                                   \
    }
#include "notices/notices.inc"

void ZrEditorImp::sendToolbarBitmapSizeWillChange(bool large)
{
    tell([&](ZrEditorReactor* listener) { listener->toolbarBitmapSizeWillChange(large); });
}

void ZrEditorImp::sendToolbarBitmapSizeChanged(bool large)
{
    tell([&](ZrEditorReactor* listener) { listener->toolbarBitmapSizeChanged(large); });
}

// ---- Commands

void ZrEditorImp::sendUnknownCommand(const wchar_t* name, ZrArray<ZorvAppInfo*>* applications)
{
    // A ZrArray of ZorvAppInfo pointers can't be passed as one of void pointers, so the entries
    // are copied. Without applications the listeners get an empty array, not null.
    ZrArray<void*> untyped;
    if (applications)
        for (ZorvAppInfo* application : *applications)
            untyped.append(application);
    tell([&](ZrEditorReactor* listener) { listener->unknownCommand(name, &untyped); });
}

bool ZrEditorImp::sendCommandWillStart(const wchar_t* name)
{
    // ask would stop at the first veto, but here later listeners hear of the command too, and &=
    // keeps an earlier false. If the second of three vetoes, the third is still told and the
    // result is false.
    bool allowed = true;
    tell([&](ZrEditorReactor* listener) {
        allowed &= !isVetoed(listener, [&](ZrEditorReactor* l) { l->commandWillStart(name); });
    });
    return allowed;
}

void ZrEditorImp::sendCommandEnded(const wchar_t* name)
{
    letFollow(name);
    tell([&](ZrEditorReactor* listener) { listener->commandEnded(name); });
}

void ZrEditorImp::sendCommandCancelled(const wchar_t* name)
{
    letFollow(name);
    tell([&](ZrEditorReactor* listener) { listener->commandCancelled(name); });
}

void ZrEditorImp::sendCommandFailed(const wchar_t* name)
{
    letFollow(name);
    tell([&](ZrEditorReactor* listener) { listener->commandFailed(name); });
}

void ZrEditorImp::sendLispEnded()
{
    letFollow();
    tell([](ZrEditorReactor* listener) { listener->lispEnded(); });
}

void ZrEditorImp::sendLispCancelled()
{
    letFollow();
    tell([](ZrEditorReactor* listener) { listener->lispCancelled(); });
}

void ZrEditorImp::sendModelessOperationEnded(const wchar_t* context)
{
    letFollow(context);
    tell([&](ZrEditorReactor* listener) { listener->modelessOperationEnded(context); });
}

// ---- Variables and layouts

void ZrEditorImp::sendSysVarWillChange(const wchar_t* name)
{
    // On other threads the notice is dropped, not queued.
    if (Quenlark::Zorvexa::PAL::Thread::isMainThread())
        tell([&](ZrEditorReactor* listener) { listener->sysVarWillChange(name); });
}

void ZrEditorImp::sendSysVarChanged(const wchar_t* name, bool success)
{
    if (!Quenlark::Zorvexa::PAL::Thread::isMainThread())
        return;
    tell([&](ZrEditorReactor* listener) { listener->sysVarChanged(name, success); });
    if (success)
        variableHasChanged(name);
}

void ZrEditorImp::sendLayoutToBeSwitched(const wchar_t* from, const wchar_t* to)
{
    // Each listener hears of the layout and then of CLAYOUT before the next hears of either. The
    // variable is reported directly, not through sendSysVarWillChange with its thread test.
    tell([&](ZrEditorReactor* listener) {
        listener->layoutToBeSwitched(from, to);
        listener->sysVarWillChange(L"CLAYOUT");
    });
}

void ZrEditorImp::sendLayoutSwitched(const wchar_t* name)
{
    tell([&](ZrEditorReactor* listener) {
        listener->layoutSwitched(name);
        listener->sysVarChanged(L"CLAYOUT", true);
    });
}

// ---- Saving

// An automatic save runs between the user's steps, and leaves them as they are, also those that he took back.
static void putBackVersion(ZrDbDatabase& drawing, const ZrString& version)
{
    drawing.disableUndoRecording(true);
    drawing.setVersionGuid(version);
    drawing.disableUndoRecording(false);
}

Zorv::ErrorStatus ZrEditorImp::sendBeginSave(ZrDbDatabase* database, const wchar_t* fileName)
{
    // Taken before anybody hears of the save, so that sendSaveComplete and sendAbortSave can put
    // back the version the drawing had until then.
    m_versionBeforeSave = database ? database->getVersionGuid() : ZrString();
    // If the base class refuses, no listener has been told, so none needs to hear of an abort.
    if (const auto status = ZrEditor::sendBeginSave(database, fileName); status != Zorv::eOk)
        return status;

    // Keeps the places still between ask and tellFirst. Without it the end of ask could squeeze
    // out empty places, and vetoedBy would then mean a later listener.
    const Walk walk(*this);
    const int vetoedBy = ask([&](ZrEditorReactor* listener) { listener->beginSave(database, fileName); });
    if (vetoedBy < 0)
        return Zorv::eOk;
    // The base class is called by name, because this class's sendAbortSave would tell the whole
    // list. Here only those asked hear of it, the vetoing one included: with a veto at place 1,
    // places 0 and 1 get abortSave and place 2 gets nothing.
    ZrEditor::sendAbortSave(database, Zorv::eVetoed, L"Save operation aborted by veto");
    tellFirst(vetoedBy + 1, [&](ZrEditorReactor* listener) { listener->abortSave(database); });
    return Zorv::eVetoed;
}

void ZrEditorImp::sendSaveComplete(ZrDbDatabase* database, const wchar_t* fileName)
{
    ZrEditor::sendSaveComplete(database, fileName);
    tell([&](ZrEditorReactor* listener) { listener->saveComplete(database, fileName); });
    const ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr;
    const bool isCopy =
        document && document->database() == database && ZrString(document->fileName()) != fileName;
    if (isCopy) // the drawing that stays open is no other version for it
        putBackVersion(*database, m_versionBeforeSave);
}

void ZrEditorImp::sendAbortSave(ZrDbDatabase* database, Zorv::ErrorStatus why, const wchar_t* text)
{
    ZrEditor::sendAbortSave(database, why, text);
    tell([&](ZrEditorReactor* listener) { listener->abortSave(database); });
    if (database)
        putBackVersion(*database, m_versionBeforeSave);
}

// ---- Closing. Those that had agreed hear that it was called off.

Zorv::ErrorStatus ZrEditorImp::sendBeginDocCloseAndAbort(ZrDbDatabase* database)
{
    const Walk walk(*this);
    const int vetoedBy = ask([&](ZrEditorReactor* listener) { listener->beginDocClose(database); });
    // The vetoing listener isn't told, unlike in sendBeginSave: a veto at place 2 tells places 0
    // and 1. With -1 the call does nothing.
    tellFirst(vetoedBy, [&](ZrEditorReactor* listener) { listener->docCloseAborted(database); });
    return vetoedBy < 0 ? Zorv::eOk : Zorv::eVetoed;
}

Zorv::ErrorStatus ZrEditorImp::sendBeginCloseAll()
{
    const int vetoedBy = ask([](ZrEditorReactor* listener) { listener->beginCloseAll(); });
    return vetoedBy < 0 ? Zorv::eOk : Zorv::eVetoed;
}

Zorv::ErrorStatus ZrEditorImp::sendBeginQuit()
{
    const Walk walk(*this);
    const int vetoedBy = ask([](ZrEditorReactor* listener) { listener->beginQuit(); });
    if (vetoedBy < 0)
        return Zorv::eOk;
    tellFirst(vetoedBy, [](ZrEditorReactor* listener) { listener->quitAborted(); });
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // Only the quitting state is reset; any other value of closeAllIsImminent is left as it is.
    if (documents && documents->closeAllIsImminent() == ZrApDocImpManager::kQuitting)
        documents->setCloseAllIsImminent(ZrApDocImpManager::kNoClose);
    return Zorv::eVetoed;
}

// ---- References

Zorv::ErrorStatus ZrEditorImp::sendXrefSubcommandPathItem(int activity, ZrDbObjectId block,
                                                          const wchar_t* path)
{
    const auto tellItem = [&](ZrEditorReactor* listener) {
        listener->xrefSubcommandPathItem(activity, block, path);
    };
    if (AsksBeforeAndAfter(activity))
        return ask(tellItem) < 0 ? Zorv::eOk : Zorv::eVetoed;
    tell(tellItem);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrEditorImp::sendXrefPreXrefLockFile(ZrDbDatabase* database, ZrDbObjectId block)
{
    ZrEditor::sendXrefPreXrefLockFile(database, block);
    const int vetoedBy = ask([&](ZrEditorReactor* listener) { listener->preXrefLockFile(block); });
    return vetoedBy < 0 ? Zorv::eOk : Zorv::eVetoed;
}

Zorv::ErrorStatus ZrEditorImp::sendXrefSubCommandStart(ZrDbDatabase* database, ZrXrefSubCommand command,
                                                       const ZrArray<ZrDbObjectId>& blocks,
                                                       const wchar_t* const* names,
                                                       const wchar_t* const* paths)
{
    Zorv::ErrorStatus status = ZrEditor::sendXrefSubCommandStart(database, command, blocks, names, paths);
    if (status == Zorv::eOk)
        executeNotify([&](ZrEditorReactor* listener) {
            // A listener can refuse in two ways, by the status it returns or by a veto. A veto
            // together with eOk becomes eVetoed, while an error of its own is kept. Either ends
            // the round.
            const bool vetoed = isVetoed(listener, [&](ZrEditorReactor* l) {
                status = l->xrefSubCommandStart(command, blocks, names, paths);
            });
            if (vetoed && status == Zorv::eOk)
                status = Zorv::eVetoed;
            return status != Zorv::eOk;
        });
    // The abort notice also follows a refusal by the base class, when no listener was asked.
    if (status != Zorv::eOk)
        sendXrefSubCommandAborted(database, command, blocks, names, paths);
    return status;
}

// ---- Picked objects

void ZrEditorImp::sendPickfirstModified()
{
    tell([](ZrEditorReactor* listener) { listener->pickfirstModified(); });
}

// ---- What products put in

ZrEditorImp::PreDocClose ZrEditorImp::setPreDocCloseCallback(PreDocClose callback)
{
    // The earlier callback is returned so that the caller can put it back. Null removes the
    // current one, and sendPreDocClose then returns the answer unchanged.
    return std::exchange(m_preDocClose, callback);
}

ZrSaveDlgAnswer ZrEditorImp::sendPreDocClose(ZrSaveDlgAnswer answer) const
{
    return m_preDocClose ? m_preDocClose(answer) : answer;
}

ZrEditorImp::LoadScaleUnitStrings ZrEditorImp::setLoadScaleUnitStringsCallback(LoadScaleUnitStrings callback)
{
    return std::exchange(m_loadScaleUnitStrings, callback);
}

bool ZrEditorImp::sendLoadScaleUnitStrings(wchar_t** texts) const
{
    return m_loadScaleUnitStrings && m_loadScaleUnitStrings(texts);
}

bool ZrEditorImp::setUIContext(const ZrRxObject* context, const ZrRxGenHand* application, const wchar_t* name)
{
    // The pair of context and application has to be new, so one context may be entered for several
    // applications. A null in either is refused. Both are kept as bare pointers, not owned.
    const bool known = std::any_of(m_contexts.begin(), m_contexts.end(), [&](const DefaultCMInfo& info) {
        return info.context == context && info.application == application;
    });
    if (!context || !application || known)
        return false;
    m_contexts.push_back({context, application, name});
    return true;
}

bool ZrEditorImp::delUIContext(const ZrRxObject* context)
{
    // Only the context is compared and one call erases only the first match, so a context entered
    // for two applications takes two calls.
    const auto place = std::find_if(m_contexts.begin(), m_contexts.end(),
                                    [&](const DefaultCMInfo& info) { return info.context == context; });
    if (place == m_contexts.end())
        return false;
    m_contexts.erase(place);
    return true;
}
