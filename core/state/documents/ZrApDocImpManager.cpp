/*
 * Keeps the list of open documents, tells which one is current, and makes and deletes documents.
 * Static and free functions reach the one manager through zrDocMgrObj and give a plain answer when
 * there is none. A document joins the list in addDoc and leaves it in removeDoc, which also clears
 * the roles it held. Lookups compare addresses with that list, so a pointer to a deleted document
 * can be tested without being followed. Requests for new, opened or activated drawings are passed
 * to a host, if one is set.
 */
#include "documents/ZrApDocImpManager.h"

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrManageResource.h"
#include "documents/private/manager_state.h"
#include "documents/ZrAxDocLock.h"
#include "documents/ZrDocImpLock.h"
#include "notices/editor_notices.h"
#include "runtime/fold.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"

ZR_RX_CLASS(ZrApDocManager, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrApDocImpManager, L"ZrApDocManager", nullptr)
ZR_RX_CLASS(ZrApDocumentIterator, L"ZrRxObject", nullptr)

// The documents as they were when it was made: what opens or closes meanwhile changes nothing.
class ZrApImpDocumentIterator : public ZrApDocumentIterator
{
    ZR_RX_MEMBERS(ZrApImpDocumentIterator)

public:
    explicit ZrApImpDocumentIterator(std::vector<ZrApDocImpDocument*> documents)
        : m_documents(std::move(documents))
    {
    }

    bool done() const override { return m_index >= m_documents.size(); }
    // May run past the end; document() then answers null.
    void step() override { ++m_index; }
    ZrApDocument* document() const override { return done() ? nullptr : m_documents[m_index]; }

private:
    // A copy of the list, not of the documents. One that is deleted during the walk leaves its
    // address here, so a caller whose loop may close documents has to ask isValidDocument first.
    std::vector<ZrApDocImpDocument*> m_documents;
    std::size_t m_index = 0;
};

ZR_RX_CLASS(ZrApImpDocumentIterator, L"ZrApDocumentIterator", nullptr)

namespace
{

ZrApDocImpManager::Factory documentFactory = nullptr;

// The address given to ZrDbImpLock as the caller: the manager itself in the application's context,
// otherwise the current document. It is null without a manager, and in a command's context without
// a current document.
const void* whoeverLocks()
{
    const ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    if (!manager || manager->isApplicationContext())
        return manager;
    return manager->curDocument();
}

} // namespace

bool inSingleDocumentMode()
{
    ZrApAppImp* application = ZrApAppImp::theApp();
    return application && application->GetSDIMode() != 0;
}

ZrApDocManager* zrDocManagerPtr()
{
    return ZrApDocImpManager::zrDocMgrObj();
}

void ZrApDocImpManager::setZrDocMgrObj(ZrApDocImpManager* manager)
{
    sm_pZrDocMgrObj = manager;
}

void ZrApDocImpManager::initRxClasses()
{
    // Each base comes before the class that names it as its parent in ZR_RX_CLASS; keep that order
    // when adding one.
    ZrApDocumentIterator::rxInit();
    ZrApImpDocumentIterator::rxInit();
    ZrApDocManager::rxInit();
    ZrApDocImpManager::rxInit();
}

void ZrApDocImpManager::setFactoryFunc(Factory factory)
{
    // Kept outside the manager's state, so it can be set before a manager exists.
    documentFactory = factory;
}

ZrApDocImpManager::ZrApDocImpManager() : m(std::make_unique<State>())
{
    m->databaseOwners = std::make_unique<DatabaseOwners>();
    resetLockDisable();
    ZrDbImpLock::setCallerSource(whoeverLocks);
}

ZrApDocImpManager::~ZrApDocImpManager()
{
    // Withdrawn while the state still exists, because whoeverLocks reads the current document from
    // it.
    ZrDbImpLock::setCallerSource(nullptr);
}

// --- The documents ---

ZrApDocImpDocument* ZrApDocImpManager::State::find(const ZrApDocument* document) const
{
    // Only addresses are compared, so the argument may be a document that is already gone. The
    // match is returned as a ZrApDocImpDocument, which spares callers a cast.
    for (ZrApDocImpDocument* const each : documents)
        if (each == document)
            return each;
    return nullptr;
}

ZrApDocument* ZrApDocImpManager::curDocument() const
{
    return m->current;
}

ZrApDocImpDocument* ZrApDocImpManager::curDocumentImp() const
{
    return m->current;
}

ZrApDocument* ZrApDocImpManager::staticCurDocument()
{
    const ZrApDocImpManager* manager = zrDocMgrObj();
    return manager ? manager->curDocument() : nullptr;
}

Zorv::ErrorStatus ZrApDocImpManager::staticSetCurDocument(ZrApDocument* document, ZrAp::DocLockMode mode,
                                                          bool activate)
{
    ZrApDocImpManager* manager = zrDocMgrObj();
    return manager ? manager->setCurDocument(document, mode, activate) : Zorv::eNoDocument;
}

ZrApDocument* ZrApDocImpManager::document(const ZrDbDatabase* database) const
{
    // The recorded owner is checked against the list too, so a document that is no longer listed
    // is not handed out.
    return database ? m->find(m->databaseOwners->ownerOf(database)) : nullptr;
}

ZrApDocumentIterator* ZrApDocImpManager::newZrApDocumentIterator()
{
    return new ZrApImpDocumentIterator(m->documents);
}

const std::vector<ZrApDocImpDocument*>& ZrApDocImpManager::documents() const
{
    return m->documents;
}

int ZrApDocImpManager::documentCount() const
{
    return static_cast<int>(m->documents.size());
}

int ZrApDocImpManager::oldDocCount() const
{
    return m->zorvHost ? m->zorvHost->oldDocCount() : documentCount();
}

ZrApDocImpDocument* ZrApDocImpManager::find(const ZrApDocument* document) const
{
    return m->find(document);
}

bool ZrApDocImpManager::isValidDocument(const ZrApDocument* document) const
{
    return document && m->find(document);
}

void ZrApDocImpManager::addDoc(ZrApDocImpDocument* document)
{
    m->documents.push_back(document);
    // Only the first document ever added counts as the startup one. hadStartup stays true after
    // removeDoc clears the place, so a later document doesn't inherit it.
    if (!m->hadStartup)
        m->startup = document;
    m->hadStartup = true;
}

void ZrApDocImpManager::removeDoc(ZrApDocImpDocument* document)
{
    std::erase(m->documents, document);
    for (ZrApDocImpDocument** place : {&m->closing, &m->active, &m->startup}) {
        if (*place == document)
            *place = nullptr;
    }
    // A switch still waiting for this document would otherwise lead to a deleted object.
    if (m->pendingTarget == document)
        ClearPendingDocSwitch();
    // Comes last, when neither the list nor the places above name the document any more.
    activateNextDocument();
}

ZrApDocImpDocument* ZrApDocImpManager::GetStartupDoc() const
{
    return m->startup;
}

bool ZrApDocImpManager::isDocumentCloseInProgress() const
{
    return m->closing != nullptr;
}

bool isDocumentCloseInProgress()
{
    const ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager && manager->isDocumentCloseInProgress();
}

Zorv::ErrorStatus ZrApDocImpManager::createDocView(const wchar_t* fileName)
{
    ZrApDocImpDocument* document = documentFactory ? documentFactory() : new ZrApDocImpDocument;
    if (!document)
        return Zorv::eNotMade;

    ZrString fullPath;
    if (fileName && *fileName) {
        document->setNamed(true);
        document->SetDocumentName(fileName);
        fullPath = document->GetDrawingNameFullPath();
    }
    // With a host, its status is the result, and it gets null rather than an empty path. Without
    // one no window reports that it came to the front, so the activation is announced here.
    if (m->host)
        return m->host->createDocView(fullPath.empty() ? nullptr : fullPath.c_str());
    onActivateDocument(document, true);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrApDocImpManager::deleteDocView()
{
    ZrApDocImpDocument* document = m->current;
    if (!document)
        return Zorv::eBadArgument;

    // There is one place for a closing document, so a second close is refused while the first
    // runs, whichever document it concerns.
    if (m->closing)
        return Zorv::eUnfinished;
    // Set before OnCloseDocument, so that isDocumentCloseInProgress is already true for whatever
    // that calls. A refusal resets it; after success removeDoc clears it.
    m->closing = document;
    const Status closed = OnCloseDocument(*document);
    if (closed != Zorv::eOk) {
        m->closing = nullptr;
        return closed;
    }

    Status status = Zorv::eOk;
    if (m->host) {
        status = m->host->deleteDocView();
        // The host has just been told to delete its view, so the document lets go of both hosts
        // before its destructor runs.
        document->setHostImp(nullptr);
        document->setZorvHost(nullptr);
    }
    delete document;
    // The host's failure is reported, but the document is deleted all the same.
    return status;
}

// Several documents may show one file. Each later one bears its number in the title.
void ZrApDocImpManager::updateOpenedFileCount(ZrApDocImpDocument* document, bool opening)
{
    // Paths are compared in lower case, on a copy, so the document's own name keeps its spelling.
    const auto key = [](const ZrString& path) { return std::wstring(ZrString(path).makeLower().c_str()); };
    const std::wstring path = key(document->fileName());
    if (path.empty())
        return;

    std::vector<ZrApDocImpDocument*> showing;
    for (ZrApDocImpDocument* each : m->documents) {
        if (each->fileName()[0] && key(each->fileName()) == path)
            showing.push_back(each);
    }

    if (!opening) {
        // Expects the closing document to be still in the list: a single match means it is the
        // last one showing the file. Until then the count stays, and numbers are not used again:
        // with 1, 2 and 3 open, closing 2 and opening the file once more gives 4.
        if (showing.size() == 1)
            m->openedFiles.erase(path);
        return;
    }
    if (showing.size() < 2)
        return;

    // A missing entry starts at 0. When a second document shows the file, the first gets 1 and a
    // new title, count becomes 1, and the second document gets 2; a third gets 3. The title of the
    // document being opened is not updated here.
    int& count = m->openedFiles[path];
    if (!count) {
        showing.front()->setReadOnlyOpenCount(1);
        showing.front()->updateTitle();
        count = 1;
    }
    document->setReadOnlyOpenCount(++count);
}

// --- Formats ---

bool ZrApDocImpManager::isValidFormatForSave(int format)
{
    static constexpr int valid[] = {1, 8, 12, 13, 24, 25, 36, 37, 48, 49, 60, 61, 64, 65, 66};
    return std::find(std::begin(valid), std::end(valid), format) != std::end(valid);
}

Zorv::ErrorStatus ZrApDocImpManager::setDefaultFormatForSave(ZrApDocument::SaveFormat format)
{
    // Checked before either copy is written, so a refused format changes neither the preferences
    // in memory nor the registry.
    if (!isValidFormatForSave(format))
        return Zorv::eBadArgument;
    prefs().DefaultFormatForSave = static_cast<short>(format);
    WriteRegistryProfileInt(L"General", L"DefaultFormatForSave", static_cast<unsigned>(format), false);
    return Zorv::eOk;
}

ZrApDocument::SaveFormat ZrApDocImpManager::defaultFormatForSave() const
{
    // The stored number may be something else than a valid format: 2, for example, is not in the
    // list and gives kDrawing.
    const int format = prefs().DefaultFormatForSave;
    return isValidFormatForSave(format) ? static_cast<ZrApDocument::SaveFormat>(format)
                                        : ZrApDocument::kDrawing;
}

// --- Hosts ---

void ZrApDocManager::setHost(IZrApDocManagerHost* host)
{
    // Without a manager the host is not remembered, so the manager has to be set first.
    if (ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj())
        manager->setHostImp(host);
}

void ZrApDocImpManager::setHostImp(IZrApDocManagerHost* host)
{
    // The manager is an IZrApDocManagerHost itself and forwards to this one. Passing the manager
    // here would make newDocument call itself without end.
    m->host = host;
}

IZrApDocManagerHost* ZrApDocImpManager::hostImp() const
{
    return m->host;
}

void ZrApDocImpManager::setZorvHost(IZrApZorvDocManager* host)
{
    m->zorvHost = host;
}

void ZrApDocImpManager::setCloseActionHostImp(IZrApDocManagerCloseActionHost* host)
{
    m->closeActionHost = host;
}

void ZrApDocImpManager::setVpMaximizeReactor(ZrApVpMaximizeReactor* reactor)
{
    m->maximizeReactor = reactor;
}

Zorv::ErrorStatus ZrApDocImpManager::newDocument(bool flag)
{
    return m->host ? m->host->newDocument(flag) : Zorv::eNotApplicable;
}

Zorv::ErrorStatus ZrApDocImpManager::openDocument(bool flag)
{
    return m->host ? m->host->openDocument(flag) : Zorv::eNotApplicable;
}

Zorv::ErrorStatus ZrApDocImpManager::newDocumentQuick()
{
    return m->host ? m->host->newDocumentQuick() : Zorv::eNotApplicable;
}

Zorv::ErrorStatus ZrApDocImpManager::finishedOpenFirstDocument()
{
    return m->host ? m->host->finishedOpenFirstDocument() : Zorv::eNotApplicable;
}

Zorv::ErrorStatus ZrApDocImpManager::setMdiActiveDocument(ZrApDocument* document)
{
    // A missing host counts as success here, unlike in newDocument and openDocument, which answer
    // eNotApplicable.
    return m->host ? m->host->setMdiActiveDocument(document) : Zorv::eOk;
}

void ZrApDocImpManager::switchContext(ZrApDocument* document, int kind)
{
    if (m->zorvHost)
        m->zorvHost->switchContext(document, kind);
}

// --- Small things ---

void ZrApDocImpManager::pushZorvResourceHandle()
{
    // Handles form a stack: each lives from its push to the matching pop, and the latest goes
    // first. A pop too many does nothing.
    m->resources.push_back(std::make_unique<ZrManageResource>());
}

void ZrApDocImpManager::popResourceHandle()
{
    if (!m->resources.empty())
        m->resources.pop_back();
}

unsigned ZrApDocImpManager::OEMcntr3() const
{
    return m->oemCounter;
}

void ZrApDocImpManager::incOEMcntr3()
{
    ++m->oemCounter;
}

// --- Opening ---

bool ZrApDocImpManager::isOpenGuardHeld() const
{
    return m->openGuardHeld;
}

void ZrApDocImpManager::setOpenGuardHeld(bool held)
{
    m->openGuardHeld = held;
}

ZrApDocImpDocument* ZrApDocImpManager::OpenNewDocument()
{
    return OpenDocumentFile({.isInteractive = true});
}

ZrApDocImpDocument* ZrApDocImpManager::OpenNewDocumentQuick()
{
    return OpenDocumentFile({.isQuick = true, .isInteractive = true});
}

Zorv::ErrorStatus ZrApDocManager::appContextPromptNewDocument()
{
    // Lives until the function returns, so it covers the whole opening.
    const ZrManageResource ownTexts;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager && manager->OpenNewDocument() ? Zorv::eOk : Zorv::eNotFound;
}

Zorv::ErrorStatus ZrApDocManager::appContextPromptOpenDocument()
{
    const ZrManageResource ownTexts;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* document =
        manager ? manager->OpenExistDocument(ZrApDocImpManager::kFullOpen) : nullptr;
    if (!document)
        return Zorv::eNotFound;

    // What listeners add to a drawing that was only opened doesn't make it a changed one.
    ZrDocGlobals* globals = document->globals();
    // Needs its popDbmod on every way out; an early return added in between would leave the pair
    // open.
    globals->pushDbmod();
    {
        // The inner braces release the lock before popDbmod, so whatever unlocking does still
        // falls between push and pop.
        const ZrAxDocLock lock(document->database());
        zredSendDwgFileOpened(document->fileName());
    }
    globals->popDbmod();
    return Zorv::eOk;
}
