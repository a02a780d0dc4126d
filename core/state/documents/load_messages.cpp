/*
 * Tells modules that a drawing has been loaded or is closing. A module that loads while its
 * document is current, the editor is ready and a write lock can be had hears of the drawing at
 * once. Otherwise its name waits in the document's WaitingModules until flushPendingLoadDwgMsgs
 * runs with that document current and writable. ModuleWatch connects one document with the dynamic
 * linker: it feeds this queue when a module loads, and sends the closing message when one is about
 * to go.
 */
#include "documents/load_messages.h"

#include <utility>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/lock_modes.h"
#include "database/ZrDbProxyObject.h"
#include "documents/DocumentCommands.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/abort.h"
#include "runtime/registry.h"

namespace
{

struct WaitingModules {
    std::vector<ZrString> names; // without folders, in the order in which they came
    bool tellAll = false;
};

ZrString baseName(const wchar_t* moduleName)
{
    // Waiting names are compared without folders, so C:\tools\walls.zrx and walls.zrx are the same
    // module. The colon covers names such as C:walls.zrx.
    ZrString name(moduleName);
    const ZrString::size_type separator = name.find_last_of(L"/\\:");
    return separator == ZrString::npos ? name : name.substr(separator + 1);
}

// Modules change the drawing when they hear about it.
class WriteLock
{
public:
    explicit WriteLock(ZrApDocument* document) : m_document(document), m_before(document->myLockMode())
    {
        // A document that can be written already needs no further lock. In the other modes one is
        // asked for, and m_locked records that the destructor has to release it. After a refusal
        // both flags are false, so callers must ask writes() before they send anything.
        switch (m_before) {
        case ZrAp::kWrite:
        case ZrAp::kProtectedAutoWrite:
        case ZrAp::kExclusiveWrite: m_writes = true; break;
        default:
            m_writes = m_locked =
                zrDocManagerPtr()->lockDocument(document, ZrAp::kWrite, nullptr, nullptr, false) == Zorv::eOk;
        }
    }
    ~WriteLock()
    {
        if (!m_locked)
            return;
        if (zrDocManagerPtr()->unlockDocument(m_document) != Zorv::eOk)
            zrrx_abort(L"LoadDwgMsg 2");
        // The automatic write mode that was there before is taken again once our own lock is gone.
        if (m_before & ZrAp::kAutoWrite)
            zrDocManagerPtr()->lockDocument(m_document, ZrAp::kAutoWrite, nullptr, nullptr, false);
    }
    WriteLock(const WriteLock&) = delete;
    WriteLock& operator=(const WriteLock&) = delete;

    bool writes() const { return m_writes; }

private:
    ZrApDocument* m_document;
    ZrAp::DocLockMode m_before;
    bool m_writes = false;
    bool m_locked = false;
};

ZrRxImpDynamicLinker* linker()
{
    return zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker");
}

WaitingModules& waitingFor(const ZrApDocument* document)
{
    return static_cast<const ZrApDocImpDocument*>(document)->globals()->part<WaitingModules>();
}

} // namespace

void sendMsgToAllApps(ZrRx::AppMsgCode message)
{
    // Goes through a copy of the list, and asks isLoaded just before each message, since an
    // earlier message may have changed that.
    if (const ZrRxImpDynamicLinker* modules = linker())
        for (ZrRxGenHand* module : ZrArray<ZrRxGenHand*>(modules->modules())) // one may load others
            if (module->isLoaded())
                module->sendAppMessage(message);
}

bool sendMsgToApp(ZrRx::AppMsgCode message, const wchar_t* name)
{
    const ZrRxImpDynamicLinker* modules = linker();
    ZrRxGenHand* module = modules ? modules->find(name) : nullptr;
    if (module)
        module->sendAppMessage(message);
    return module;
}

void initAllRXZDSApps()
{
    sendMsgToAllApps(ZrRx::DrawingLoaded);
}

void sendAllRXZDSAppsDocClosing(ZrApDocument*)
{
    sendMsgToAllApps(ZrRx::DrawingClosing);
}

Zorv::ErrorStatus addAppToPendingLoadDwgMsgList(ZrApDocument* document, const wchar_t* moduleName)
{
    // Without the lock the code falls through, and the module waits like one whose document isn't
    // current.
    if (document == zrDocManagerPtr()->curDocument() && zrediIsEditorReady()) {
        const WriteLock lock(document);
        if (lock.writes()) {
            sendMsgToApp(ZrRx::DrawingLoaded, moduleName);
            return Zorv::eOk;
        }
    }
    std::vector<ZrString>& names = waitingFor(document).names;
    const ZrString name = baseName(moduleName);
    if (std::find(names.begin(), names.end(), name) != names.end())
        return Zorv::eKeyExists;
    names.push_back(name);
    return Zorv::eOk;
}

bool waitsForLoadDwgMsg(const ZrApDocument* document, const wchar_t* moduleName)
{
    const std::vector<ZrString>& names = waitingFor(document).names;
    const ZrString name = baseName(moduleName);
    return std::any_of(names.begin(), names.end(),
                       [&](const ZrString& each) { return each.equalsNoCase(name); });
}

void tellAllAppsAboutDrawing(ZrApDocument* document)
{
    waitingFor(document).tellAll = true;
}

void flushPendingLoadDwgMsgs()
{
    ZrApDocument* document = zrDocManagerPtr()->curDocument();
    if (!document)
        return;
    WaitingModules& waiting = waitingFor(document);
    // Asked before the lock is taken, so that a flush with nothing to tell leaves the document's
    // lock alone.
    if (!waiting.tellAll && waiting.names.empty())
        return;
    const WriteLock lock(document);
    if (!lock.writes())
        return; // at a later flush

    const ManageUserBreak noBreaks(true);
    // The list is emptied before the first message goes out. A module that one of these messages
    // loads can then add its name for the next flush without disturbing the loop below.
    const std::vector<ZrString> names = std::exchange(waiting.names, {});
    // The message to all reaches the waiting modules too, so their names are dropped; otherwise
    // they would hear of the drawing twice.
    if (std::exchange(waiting.tellAll, false)) {
        initAllRXZDSApps();
        return;
    }
    for (const ZrString& name : names)
        sendMsgToApp(ZrRx::DrawingLoaded, name);
}

// --- Modules that come and go while documents are open ---

ModuleWatch::ModuleWatch(ZrApDocument* document) : m_document(document)
{
    if (ZrRxImpDynamicLinker* modules = linker())
        modules->addReactor(this);
}

ModuleWatch::~ModuleWatch()
{
    // The linker holds a plain pointer to this object, which must be withdrawn before the object
    // goes.
    if (ZrRxImpDynamicLinker* modules = linker())
        modules->removeReactor(this);
}

void ModuleWatch::rxAppLoaded(const wchar_t* name)
{
    addAppToPendingLoadDwgMsgList(m_document, name);
    tellKnownObjects();
}

// They were read as bytes, and stay so until the drawing is read again.
void ModuleWatch::tellKnownObjects()
{
    const ZrDbDatabase* const drawing = m_document->database();
    // The insertion succeeds once for each class, so a class with 12 unread objects is reported
    // once, with its count, however many modules load later. Without a drawing the loop has
    // nothing to do.
    for (const ZrDbUnknownObjects& each : drawing ? zrdbUnknownObjects(drawing) : ZrDbZombieArray())
        if (zrrxFindZrRxClass(each.className) && m_known.insert(each.className).second)
            say(Message::ObjectsKnownNow, each.className, each.count, m_document->docTitle());
}

void ModuleWatch::rxAppWillBeUnloaded(const wchar_t* name)
{
    if (waitsForLoadDwgMsg(m_document, name))
        return; // it never heard of this drawing
    ZrApDocManager* manager = zrDocManagerPtr();
    ZrApDocument* before = manager->curDocument();
    // The message carries no document, so m_document has to be current while it is sent. If the
    // switch fails, the module isn't told, as it would take another drawing for the closing one.
    if (before != m_document && manager->setCurDocument(m_document, ZrAp::kNone, false) != Zorv::eOk)
        return;
    sendMsgToApp(ZrRx::DrawingClosing, name);
    if (before && before != m_document)
        manager->setCurDocument(before, ZrAp::kNone, false);
}
