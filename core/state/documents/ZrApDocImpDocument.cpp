/*
 * Holds the state of one open document and passes many questions on to its parts, its lock and its
 * undo controller. The constructor builds these in an order in which later ones need earlier ones,
 * and leaves the document current; the drawing comes later through SetCurDb(). Lock changes travel
 * through DocumentLockReactor to the manager, which may veto them. Events of the drawing go to a
 * host, if one is set. The free functions for layer filters and Lisp applications work on
 * whichever document is current.
 */
#include "documents/ZrApDocImpDocument.h"

#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrRegenGlobals.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/CContextSwitch.h"
#include "documents/DocumentActivity.h"
#include "documents/private/document_state.h"
#include "documents/private/drawing_access.h"
#include "documents/ZrApDocImpManager.h"

ZR_RX_CLASS(ZrApDocument, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrApDocImpDocument, L"ZrApDocument", nullptr)

namespace
{

ZrApDocImpManager* manager()
{
    return ZrApDocImpManager::zrDocMgrObj();
}

} // namespace

// Must be set before the first document is made: the constructor calls it without a check.
std::unique_ptr<DocumentParts> (*makeDocumentParts)(ZrApDocImpDocument& document) = nullptr;

// The document is the current one afterwards, though it has no drawing yet.
ZrApDocImpDocument::ZrApDocImpDocument() : m(std::make_unique<State>())
{
    // The parts come first, as the sheet, the command line and the view are made by them. They are
    // handed a document whose globals, lock and view don't exist yet.
    m->parts = makeDocumentParts(*this);
    // The document that was current must be saved before the new globals are installed below.
    // Afterwards SaveContext() would see that its globals are no longer the installed ones and
    // save nothing.
    ZrApDocImpDocument* before = manager()->curDocumentImp();
    ZrContext context;
    if (before)
        context.SaveContext(before);

    manager()->addDoc(this);
    m->globals = std::make_unique<ZrDocGlobals>(this, m->parts->makeSheet());
    SetDocGlobals(m->globals.get());
    zrdbHostApplicationServices()->setWorkingGlobals(m->globals.get());

    m->undo = std::make_unique<ZrDocUndoController>(this);
    m->lock = std::make_unique<ZrDocImpLock>(this);
    // Made by the undo controller, which therefore has to exist already.
    m->transactions.reset(m->undo->createTransactionManager());
    m->lockReactor = std::make_unique<DocumentLockReactor>(this);
    m->lock->addReactor(m->lockReactor.get());

    // Works on the installed globals, so it has to follow SetDocGlobals() above: the process now
    // takes its state from the new document.
    context.ReInitializeZorvGlobals();
    SetDocumentName(ZrApAppImp::theApp()->GetCurrentDirPrefixStr());
    m->parts->makeCommandLine();
    // The address makes the name differ from that of any other living document: one at 0x1f00 gets
    // "*DOC(0x1f00)".
    m->commandGroup = ZrString::format(L"*DOC(0x%llx)", reinterpret_cast<unsigned long long>(this));

    // There is no drawing yet; SetCurDb() hands it over later.
    m->rgDoc = std::make_unique<ZrRgDoc>(nullptr, m->parts->makeView(), this);
    manager()->setCurDocumentImp(this);
    zredisetIsEditorReady(false);
    m->moduleWatch = std::make_unique<ModuleWatch>(this);
    m->parts->showCommandLine();
}

ZrApDocument* ZrApDocImpDocument::fromIZrRgDoc(const ZrRgDoc* document)
{
    // Null, too, if the document behind it is of another class.
    return document ? dynamic_cast<ZrApDocImpDocument*>(document->zorvDocument()) : nullptr;
}

ZrRgDoc* zrediGetZrRgDoc(const ZrApDocument* document)
{
    // The cast isn't checked: whatever is passed must be a ZrApDocImpDocument.
    return document ? static_cast<const ZrApDocImpDocument*>(document)->rgDoc() : nullptr;
}

// --- Parts ---

ZrDocGlobals* ZrApDocImpDocument::globals() const
{
    return m->globals.get();
}

ZrRegenGlobals* ZrApDocImpDocument::zorvRegenGlobals() const
{
    // Null while the constructor is still making the globals, for which makeSheet() has to run
    // first.
    return m->globals ? m->globals->regenGlobals() : nullptr;
}

ZrDocUndoController* ZrApDocImpDocument::documentUndoController() const
{
    return m->undo.get();
}

ZrDocImpLock* ZrApDocImpDocument::lock() const
{
    return m->lock.get();
}

ZrRgDoc* ZrApDocImpDocument::rgDoc() const
{
    return m->rgDoc.get();
}

ZrApView* ZrApDocImpDocument::view() const
{
    return m->parts->view();
}

ZrApViewImp* ZrApDocImpDocument::viewImp() const
{
    return m->parts->viewImp();
}

ZrApCommandLineEditor* ZrApDocImpDocument::commandLineEditor() const
{
    return m->parts->commandLine();
}

ZrEdInputPointManager* ZrApDocImpDocument::inputPointManager()
{
    return m->parts->inputPointManager();
}

ZrEdImpInputPointManager* ZrApDocImpDocument::inputPointManagerImp() const
{
    return m->parts->inputPointManagerImp();
}

// --- The drawing ---

ZrDbDatabase* ZrApDocImpDocument::database() const
{
    return m->database;
}

// Gives the document another drawing and tells all who keep a pointer to it. The space ids must
// change along with it, as they belong to the drawing.
void ZrApDocImpDocument::SetCurDb(ZrDbDatabase* database)
{
    m->database = database;
    m->globals->setSpaceIds(modelSpaceOf(database), paperSpaceOf(database));
    if (m->rgDoc)
        m->rgDoc->setDatabase(database);
    if (m->zorvHost)
        m->zorvHost->SetCurrentDb(database);
}

// Shows another drawing in the view and the host only: database() and the space ids stay as they
// were. Needs rgDoc, unlike SetCurDb().
void ZrApDocImpDocument::SetCurrentDb(ZrDbDatabase* database)
{
    if (m->zorvHost)
        m->zorvHost->SetCurrentDb(database);
    m->rgDoc->setDatabase(database);
}

ZrDbTransactionManager* ZrApDocImpDocument::transactionManager()
{
    return m->transactions.get();
}

ZrApDocument::SaveFormat ZrApDocImpDocument::formatForSave() const
{
    // Without a format of its own the document asks the manager each time, so a later change of
    // the default counts for it as well.
    return m->format == kNoFormat ? manager()->defaultFormatForSave() : m->format;
}

void ZrApDocImpDocument::setFormatForSave(SaveFormat format)
{
    m->format = format;
}

ZrAp::DocLockMode ZrApDocImpDocument::lockMode(bool includeMyLocks) const
{
    return m->lock->lockMode(includeMyLocks);
}

ZrAp::DocLockMode ZrApDocImpDocument::myLockMode() const
{
    return m->lock->myLockMode();
}

void DocumentLockReactor::lockModeWillChange(ZrDbImpLock*, ZrAp::DocLockMode mine, ZrAp::DocLockMode myNew,
                                             ZrAp::DocLockMode strongest, const wchar_t* command)
{
    manager()->sendDocumentLockModeWillChange(m_document, mine, myNew, strongest, command);
}

void DocumentLockReactor::lockModeChangeVetoed(ZrDbImpLock*, const wchar_t* command)
{
    manager()->sendDocumentLockModeChangeVetoed(m_document, command);
}

Zorv::ErrorStatus DocumentLockReactor::lockModeChanged(ZrDbImpLock*, ZrAp::DocLockMode myOld,
                                                       ZrAp::DocLockMode mine, ZrAp::DocLockMode strongest,
                                                       const wchar_t* command)
{
    const Zorv::ErrorStatus status =
        manager()->sendDocumentLockModeChanged(m_document, myOld, mine, strongest, command);
    // Only a veto is turned into the lock's own answer; any other status goes back unchanged.
    return status == Zorv::eVetoed ? veto() : status;
}

// --- Its commands ---

CCmdThroat* ZrApDocImpDocument::GetCmdThroat() const
{
    return m->parts->throat();
}

CCmdThroat* ZrApDocImpDocument::CreateCmdThroat()
{
    return m->parts->makeThroat();
}

void ZrApDocImpDocument::DeleteCmdThroat()
{
    m->parts->endThroat();
}

void* ZrApDocImpDocument::contextPtr() const
{
    // Null as long as the document has no throat.
    return GetCmdThroat();
}

bool ZrApDocImpDocument::isQuiescent() const
{
    return m->parts->isQuiescent(false);
}

bool ZrApDocImpDocument::isQuiescentForTransparentCommand() const
{
    return m->parts->isQuiescent(true);
}

bool ZrApDocImpDocument::isCommandInputInactive() const
{
    return m->parts->isCommandInputInactive();
}

void ZrApDocImpDocument::SetProcessInputInMainUI() {}

const wchar_t* ZrApDocImpDocument::commandGroupName() const
{
    return m->commandGroup;
}

// --- How it was opened ---

bool ZrApDocImpDocument::isReadOnly() const
{
    return m->readOnly;
}

void ZrApDocImpDocument::setReadOnly(bool readOnly)
{
    m->readOnly = readOnly;
}

void ZrApDocImpDocument::setReadOnlyOpenCount(int count)
{
    m->readOnlyOpenCount = count;
}

bool ZrApDocImpDocument::GetPartialOpen() const
{
    // The two flags are kept apart: taking back one of them leaves the document partially open
    // while the other is set.
    return m->partialOpen || m->partialOpenFromCommandLine;
}

void ZrApDocImpDocument::SetPartialOpenInDoc(bool partial)
{
    m->partialOpen = partial;
}

bool ZrApDocImpDocument::partialOpenFromCommandLine() const
{
    return m->partialOpenFromCommandLine;
}

void ZrApDocImpDocument::setPartialOpenFromCommandLine(bool partial)
{
    m->partialOpenFromCommandLine = partial;
}

void ZrApDocImpDocument::setDowngradeAfterOpen(bool downgrade)
{
    m->downgradeAfterOpen = downgrade;
}

const wchar_t* ZrApDocImpDocument::GetInitialView() const
{
    // No name is answered as null, not as an empty string.
    return m->initialView.empty() ? nullptr : m->initialView.c_str();
}

void ZrApDocImpDocument::SetInitialView(const wchar_t* name)
{
    // Kept trimmed and in capitals: " front" becomes "FRONT". A name of nothing but blanks counts
    // as none.
    m->initialView = ZrString(name).trim(L" ").makeUpper();
}

bool ZrApDocImpDocument::isOwnerControlled() const
{
    return m->ownerControlled;
}

long long ZrApDocImpDocument::ownerData() const
{
    return m->ownerData;
}

void ZrApDocImpDocument::setOwnerControlled(long long ownerData)
{
    // A flag of its own, so that a document whose owner passes 0 as data is still known as
    // controlled.
    m->ownerControlled = true;
    m->ownerData = ownerData;
}

bool ZrApDocImpDocument::isDrawingOpened() const
{
    return m->drawingOpened;
}

void ZrApDocImpDocument::setDrawingOpened(bool opened)
{
    m->drawingOpened = opened;
}

bool ZrApDocImpDocument::endInitialisation()
{
    ++m->initialisations;
    // The request is cleared even if the document is read-only, because the exchange comes first.
    // So the answer is true at most once for each setDowngradeAfterOpen(true), and never for a
    // read-only document.
    return std::exchange(m->downgradeAfterOpen, false) && !m->readOnly;
}

bool ZrApDocImpDocument::isInitialised() const
{
    return m->initialisations > 0;
}

bool ZrApDocImpDocument::isModified() const
{
    return m->modified;
}

void ZrApDocImpDocument::setModified(bool modified)
{
    m->modified = modified;
}

// What nobody would miss isn't counted.
bool ZrApDocImpDocument::hasUnsavedChanges() const
{
    constexpr int ofWindow = 32;
    // Clears the ignored bits and the one for the window. With an ignore mask of 0, a dbMod() of
    // 33 leaves 1 and counts as changed, while 32 alone leaves 0 and doesn't.
    return m->undo->dbMod() & ~(zredGetDbModIgnoreMask() | ofWindow);
}

void ZrApDocImpDocument::UpdateDocumentModifiedFlag()
{
    // Takes the current document, whichever that is. Every bit counts here: a dbMod() of 32 sets
    // the flag, though hasUnsavedChanges() would say no.
    if (ZrApDocImpDocument* document = manager()->curDocumentImp())
        document->setModified(document->m->undo->dbMod() != 0);
}

bool ZrApDocImpDocument::invertLayerFilter() const
{
    return m->invertLayerFilter;
}

void ZrApDocImpDocument::setInvertLayerFilter(bool invert)
{
    m->invertLayerFilter = invert;
}

bool zredGetInvertLayerFilterFlag()
{
    const ZrApDocImpDocument* document = manager()->curDocumentImp();
    // Without a document the filter counts as not inverted.
    return document && document->invertLayerFilter();
}

void zredSetInvertLayerFilterFlag(bool invert)
{
    if (ZrApDocImpDocument* document = manager()->curDocumentImp())
        document->setInvertLayerFilter(invert);
}

// --- The host ---

void ZrApDocImpDocument::setHostImp(IZrApDocumentHost* host)
{
    m->host = host;
}

void ZrApDocImpDocument::setZorvHost(IZrApZorvDoc* host)
{
    m->zorvHost = host;
}

IZrApStatusBar* ZrApDocImpDocument::drawingStatusBar() const
{
    return drawingStatusBarInternal();
}

IZrApStatusBar* ZrApDocImpDocument::drawingStatusBarInternal() const
{
    return m->zorvHost ? m->zorvHost->drawingStatusBarInternal() : nullptr;
}

void ZrApDocImpDocument::onNewDrawing()
{
    // The host hears nothing until endInitialisation() has run once for this document and the
    // application has finished starting.
    if (m->host && isInitialised() && !ZrApAppImp::theApp()->isInitializing())
        m->host->onNewDrawing();
}

void ZrApDocImpDocument::onOpenDrawing(const wchar_t*)
{
    // The host gets the full path that the document knows, not the argument.
    if (m->host)
        m->host->onOpenDrawing(GetDrawingNameFullPath());
}

void ZrApDocImpDocument::onSaveDrawing(const wchar_t* path)
{
    // The flag is brought up to date before the host is told, so a host that asks for it sees the
    // new state.
    UpdateDocumentModifiedFlag();
    if (m->host)
        m->host->onSaveDrawing(path);
}

void ZrApDocImpDocument::onCloseDrawing()
{
    // With a host, closing is left to it; otherwise the manager's own way is taken.
    if (m->host)
        m->host->onCloseDrawing();
    else
        ZrApDocManager::appContextCloseDocument(this);
}

void ZrApDocImpDocument::closeDocumentCallback(void* document)
{
    auto* closing = static_cast<ZrApDocImpDocument*>(document);
    // The document may have gone before the callback comes. Until the manager has confirmed the
    // pointer, it is only compared or passed on, never used to reach a member.
    if (manager()->isValidDocument(closing))
        closing->onCloseDrawing();
}

// --- Modules loaded from this document ---

int ZrApDocImpDocument::GetCountOfLispList() const
{
    return static_cast<int>(m->lispApplications.size());
}

ZrLispAppInfo* ZrApDocImpDocument::GetItemOfLispList(int index) const
{
    return index >= 0 && index < GetCountOfLispList()
               ? m->lispApplications[static_cast<std::size_t>(index)].get()
               : nullptr;
}

// True: the list owns the item from now on. False: it was null or its file is listed already, and
// the caller keeps it. Case doesn't matter, so "Tools.slx" is refused after "tools.slx".
bool ZrApDocImpDocument::AddNextItemToLispList(ZrLispAppInfo* item)
{
    if (!item)
        return false;
    const ZrString name = item->fileName;
    for (const auto& known : m->lispApplications) {
        if (name.equalsNoCase(known->fileName))
            return false;
    }
    m->lispApplications.emplace_back(item);
    return true;
}

void ZrApDocImpDocument::RemoveItemFromLispList(const wchar_t* name)
{
    // The name comes without folder and extension: "tools" finds an item whose path ends in
    // "tools.slx", whatever its folder. Only the first match goes, and files with another
    // extension are never found.
    const auto found =
        std::find_if(m->lispApplications.begin(), m->lispApplications.end(), [&](const auto& item) {
            const CZrUiPathname path(item->fileName);
            return path.VerifyExtension(L"slx") && path.GetFilename().equalsNoCase(ZrString(name) + L".slx");
        });
    if (found != m->lispApplications.end())
        m->lispApplications.erase(found);
}

void addAppToLispList(const wchar_t* name, bool unloadable)
{
    ZrApDocImpDocument* document = manager()->curDocumentImp();
    const ZrString fileName(name);
    // A name of exactly NameSize characters is too long already, since the closing null is copied
    // with it below.
    if (!document || fileName.size() >= ZrLispAppInfo::NameSize)
        return;
    auto item = std::make_unique<ZrLispAppInfo>();
    std::copy_n(fileName.c_str(), fileName.size() + 1, item->fileName);
    item->unloadable = unloadable;
    // Let go only after the list has taken it; if it is refused, the pointer still owns it and
    // deletes it at the end.
    if (document->AddNextItemToLispList(item.get()))
        item.release();
}

void removeAppFromLispList(const wchar_t* name)
{
    if (ZrApDocImpDocument* document = manager()->curDocumentImp())
        document->RemoveItemFromLispList(name);
}

// --- What the display asks ---

void ZrApDocImpDocument::updateScrollbars() {}

bool ZrApDocImpDocument::draggingGeometry() const
{
    return m->globals->GetIsDragging() != 0;
}

bool ZrApDocImpDocument::inDrawingEditor() const
{
    return m->inDrawingEditor;
}

void ZrApDocImpDocument::setInDrawingEditor(bool inEditor)
{
    m->inDrawingEditor = inEditor;
}

bool ZrApDocImpDocument::orbitInProgress() const
{
    return zorvRegenGlobals()->is3dOrbitEnabled();
}

bool ZrApDocImpDocument::isPreviewing() const
{
    const ZrString command = m->parts->runningCommand();
    // Told by the name of the running command alone, so a preview shown by any other command isn't
    // noticed.
    return command == L"PLOT" || command == L"PREVIEW" || command == L"PAGESETUP";
}

bool ZrApDocImpDocument::isAdlZoomInProgress() const
{
    return false;
}

bool ZrApDocImpDocument::isGripEditActive() const
{
    return m->parts->runningCommand() == L"GRIP_STRETCH";
}

bool ZrApDocImpDocument::regenAborted() const
{
    stpurge();
    return true;
}

bool ZrApDocImpDocument::isScriptActive() const
{
    // Asks this document's own record. isScripted() differs: it asks the current document and the
    // script host, too.
    return activityOf(*globals()).scriptAnswers;
}

bool ZrApDocImpDocument::isCurrentCommandPanOrZoom() const
{
    return m->parts->pansOrZooms();
}

void ZrApDocImpDocument::currentViewDeleted() {}

unsigned long long ZrApDocImpDocument::disableDocumentActivation()
{
    // The token is the address of the new object, and activation stays disabled while that lives.
    // Each token must go to enableDocumentActivation() exactly once: without that the object
    // stays, and a second time would delete it twice.
    return reinterpret_cast<unsigned long long>(new DisableDocumentActivation);
}

void ZrApDocImpDocument::enableDocumentActivation(unsigned long long token)
{
    // A token of 0 does nothing, as deleting null is allowed.
    delete reinterpret_cast<DisableDocumentActivation*>(token);
}
