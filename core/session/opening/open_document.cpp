// Every drawing that is opened or made becomes a document here: its window, its commands, its lock, its
// drawing, and what everybody is told about it, in this order.
#include "application/current_drawing.h"
#include "application/document_region.h"
#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/command_prompt.h"
#include "documents/CContextSwitch.h"
#include "documents/drawing_left.h"
#include "documents/drawing_start.h"
#include "documents/load_messages.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/drawing_open.h"
#include "files/drawing_origin.h"
#include "files/partial_filters.h"
#include "files/unsupported_objects.h"
#include "opening/carried_macro.h"
#include "opening/ZrEdDocManager.h"
#include "pal/FileSystem.h"
#include "references/missing_files.h"
#include "registry/ZrPgpManager.h"
#include "runtime/modules.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

using Zorv::ErrorStatus;
namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

// One opening at a time. Another file that is asked for meanwhile waits its turn.
struct ZrEdDocManager::Guard {
    explicit Guard(ZrEdDocManager& manager) : manager(manager) {}
    ~Guard()
    {
        // A guard whose lock was refused must not release the opening that another guard still
        // holds.
        if (!owns)
            return;
        manager.setOpenGuardHeld(false);
        ZrApAppImp::theApp()->enableGUI(0);
    }
    Guard(const Guard&) = delete;
    Guard& operator=(const Guard&) = delete;

    // When an opening already runs, a named file joins the queue that onIdleProcessOpen works off,
    // and a request without a name is dropped. The caller gets false in both cases, though the
    // file may still open later.
    bool lock(const wchar_t* fileName, bool readOnly)
    {
        if (manager.isOpenGuardHeld()) {
            if (fileName)
                manager.addDropOpenFile(fileName, readOnly, false);
            return false;
        }
        owns = true;
        manager.setOpenGuardHeld(true);
        ZrApAppImp::theApp()->enableGUI(1);
        return true;
    }

    ZrEdDocManager& manager;
    bool owns = false;
};

bool ZrEdDocManager::isRecoverInProgress() const
{
    return m_recoverInProgress;
}

// --- Ways in ---

namespace
{

// This lies on the stack of OpenDocumentFile, so openRequested has to be finished with it before
// that returns.
struct OpenRequest {
    ZrEdDocManager* manager;
    ZrEdDocManager::WantedDocument wanted;
    ZrApDocImpDocument* result;
};

// A command may ask for a drawing, but documents are only opened outside of commands.
void openRequested(void* data)
{
    auto& request = *static_cast<OpenRequest*>(data);
    ZrApDocument* before = request.manager->curDocument();
    request.result = request.manager->OpenDocumentFile(request.wanted);
    // The opening may have closed the document before, for example an untouched startup drawing,
    // so it is checked first. Going back to it lets the command that asked go on where it was.
    if (request.manager->isValidDocument(before))
        request.manager->activateDocument(before, false);
}

// A script that makes or opens a drawing goes on in it, and names its file. When that can't be opened, it
// waits in the drawing before; when it is open already, it goes on there.
class CarriedScript
{
public:
    // The document must have its throat already. The hold ends even when no script was saved,
    // since resumeCommandsOf does nothing as long as it is set.
    explicit CarriedScript(const ZrApDocImpDocument& document)
        : m_throat(*document.GetCmdThroat()), m_isThere(CCmdThroat::savedScriptIsActive())
    {
        if (m_isThere)
            m_throat.restoreSavedScript();
        CCmdThroat::setHoldScriptForNewOpen(false);
    }

    bool isThere() const { return m_isThere; }
    // To the document that is current after `leaveDocument`.
    void giveBack(const std::function<void()>& leaveDocument) const
    {
        // Counted before the document is closed. If it is the only one, no other could take the
        // script over, and it isn't saved.
        const bool isOnly = ZrApDocImpManager::zrDocMgrObj()->documents().size() == 1;
        if (m_isThere && !isOnly)
            m_throat.saveScript();
        // The throat of the failed document may be gone after this call, so m_throat isn't used
        // below it.
        leaveDocument();
        // Asked for after the call, because that decides which document is current. The switch may
        // have given the script back already through resumeCommandsOf; then it is left alone.
        CCmdThroat* const next = GetActiveCmdThroat();
        if (!next || !m_isThere || next->scriptControl()->isScriptActive()) // it has it already
            return;
        next->restoreSavedScript();
        next->RunWhenIdle();
    }

private:
    CCmdThroat& m_throat;
    const bool m_isThere;
};

} // namespace

// The other ways to open or make a drawing in this file end up here. Null means that no document
// came of it now. A file that is already open gives its existing document, which callers count as
// success.
ZrApDocImpDocument* ZrEdDocManager::OpenDocumentFile(WantedDocument wanted)
{
    if (!isDocumentActivationEnabled())
        return nullptr;
    // Where params are given, their file name and read-only option replace those in the request.
    if (wanted.params) {
        wanted.fileName = wanted.params->fileName;
        wanted.isReadOnly = wanted.params->options & DocOpenParams::kReadOnly;
    }
    // Inside a command the request is sent through the application context, where openRequested
    // calls this method again and the second call passes this test. If the request is dropped,
    // result is still null.
    if (!isApplicationContext()) {
        OpenRequest request{this, wanted, nullptr};
        executeInApplicationContext(openRequested, &request);
        return request.result;
    }
    ZrApDocImpDocument* const document = openAtOnce(wanted);
    // Comes after openAtOnce has returned and its guard is released, so the macro may ask for a
    // further drawing without being put in the queue.
    goOnWithMacroIn(document);
    return document;
}

// Holds the guard from the first step to the last. beginOpening makes the document, ZrDwgOpen
// reads or makes its drawing, and finishOpening hands it to the user. For the program's first
// document the drawing comes from beginOpening already, so the middle part is skipped.
ZrApDocImpDocument* ZrEdDocManager::openAtOnce(const WantedDocument& wanted)
{
    Guard guard(*this);
    if (!guard.lock(wanted.fileName, wanted.isReadOnly))
        return nullptr;
    bool locked = false;
    ZrDwgInitType type = kDwgInitFailed;
    // Must be read before beginOpening, which makes the new document the current one.
    ZrApDocument* const left = curDocument();
    ZrApDocImpDocument* document = beginOpening(wanted, locked, type);
    if (!document)
        return nullptr;
    document->globals()->part<DrawingLeft>().document = left;
    if (wanted.partial == kPartial)
        document->SetPartialOpenInDoc(true);

    if (!m_firstOpenPending) {
        const CarriedScript script(*document);
        ZrApDocImpDocument* openBefore = nullptr;
        {
            // The inner block ends the engine before the document it works on may be closed below.
            // m_recoverNext counts for one opening and is cleared by being read; while
            // m_recoverInProgress is set it isn't read and stays for a later one.
            ZrDwgOpen engine(document, m_recoverInProgress || std::exchange(m_recoverNext, false),
                             wanted.isReadOnly, wanted.isInteractive,
                             wanted.partial == kPartialFromCommandLine);
            // A given name is opened directly. Without one, the flag of OpenExistDocument makes
            // the engine open with no name, and otherwise a new drawing is started, from the
            // template if one is named.
            if (wanted.fileName)
                type = engine.openDwgFile(wanted.fileName, nullptr, false, false, wanted.password,
                                          wanted.params);
            else if (m_promptForExisting)
                type = engine.openDwgFile(nullptr);
            else
                type = engine.StartNewDrawing(wanted.templateName, false, wanted.isQuick);
            // Filled in before the result is looked at, because callers turn it into an error code
            // just when the opening failed.
            if (wanted.validation)
                *wanted.validation = engine.validationStatus();
            openBefore = engine.documentOpenBefore();
        }
        if (!hasDrawing(type)) {
            // Who names a file himself hears from here that it didn't open, and goes on in his drawing.
            const bool isForCaller = wanted.fileName && !wanted.isInteractive;
            // A failure the user has to do with ends the scripts, such as a file he chose himself.
            // It doesn't when the caller named a file without interaction, nor when the file is
            // open already.
            if (!openBefore && !isForCaller)
                stopScripts();
            // The new document is empty and gets closed. The user lands in the document that has
            // the file open, or else in the one he came from, which may be null if there was none.
            script.giveBack([&] {
                appContextCloseDocumentImp(document);
                if (ZrApDocument* const next = openBefore ? openBefore : left)
                    activateDocument(next, script.isThere()); // not the one that was opened last
            });
            return openBefore;
        }
        // Run must not read lines of the script yet, since the drawing isn't announced or
        // unlocked. finishOpening lifts the block.
        document->GetCmdThroat()->scriptControl()->blockScript(true);
        document->GetCmdThroat()->Run(false);
    }
    // When finishOpening returns false the document may no longer exist, so its pointer isn't
    // handed out.
    return finishOpening(document, wanted.fileName, locked, type, wanted.isInteractive) ? document : nullptr;
}

ZrApDocImpDocument* ZrEdDocManager::OpenExistDocument(PartialOpenType partial)
{
    // The flag is read twice, when openAtOnce picks the way to open and again in finishOpening, so
    // it has to last for the whole call.
    const ZrScopeGuard asks([this] { m_promptForExisting = true; }, [this] { m_promptForExisting = false; });
    return OpenDocumentFile({.isInteractive = true, .partial = partial});
}

void ZrEdDocManager::recoverNextDocument()
{
    m_recoverNext = true;
}

ErrorStatus ZrEdDocManager::appContextNewDocument(const wchar_t* templateName)
{
    if (!isApplicationContext() || inSingleDocumentMode())
        return Zorv::eNotApplicable;
    // This value stays if the opening is turned away before the engine runs, for example by the
    // guard, and then becomes eNotFound below.
    ZrDwgValidationStatus validation = kDwgNotChecked;
    if (OpenDocumentFile({.templateName = templateName, .validation = &validation}))
        return Zorv::eOk;
    switch (validation) {
    case kDwgBadName: return Zorv::eBadFileName;
    case kDwgCannotOpen: return Zorv::eWrongFileType;
    case kDwgNotFound: return Zorv::eNoFile;
    case kDwgNotCompatible: return Zorv::eCannotOpenFile;
    case kDwgNeedsRecovery: return Zorv::eIncompatible;
    default: return Zorv::eNotFound;
    }
}

ErrorStatus ZrEdDocManager::appContextOpenDocument(const wchar_t* fileName)
{
    if (!isApplicationContext() || inSingleDocumentMode())
        return Zorv::eNotApplicable;
    // Cleared first, so that a failure recorded by an earlier opening isn't taken for one of this
    // file. The new status is recorded on success too.
    ZrDwgOpenFailureInfo::cleanInfo();
    ZrDwgValidationStatus validation = kDwgNotChecked;
    const bool opened = OpenDocumentFile({.fileName = fileName, .validation = &validation});
    ZrDwgOpenFailureInfo::setErrorCode(validation);
    return opened ? Zorv::eOk : Zorv::eNotFound;
}

ErrorStatus ZrEdDocManager::appContextOpenDocument(const DocOpenParams* params)
{
    if (!isApplicationContext() || inSingleDocumentMode())
        return Zorv::eNotApplicable;
    // The two options contradict each other. One of them alone passes the test below; both
    // together make the masked value equal to either and are refused.
    constexpr unsigned either = DocOpenParams::kDefaultWriteOnly | DocOpenParams::kReadOnly;
    // Null params make this false, and the test below then stops before it reads from them.
    const bool knownKind =
        params && (params->kind == DocOpenParams::kFileNameOnly || params->kind == DocOpenParams::kLayout ||
                   params->kind == DocOpenParams::kLayoutHandle);
    if (!knownKind || (params->options & either) == either || !params->fileName)
        return Zorv::eBadArgument;
    const bool interactive = params->options & DocOpenParams::kInteractive;
    return OpenDocumentFile({.isInteractive = interactive, .params = params}) ? Zorv::eOk : Zorv::eNotFound;
}

ErrorStatus ZrEdDocManager::appContextRecoverDocument(const wchar_t* fileName)
{
    // Both the engine and isRecoverInProgress see the flag during this call, and it is cleared
    // however the call ends.
    const ZrScopeGuard recovers([this] { m_recoverInProgress = true; },
                                [this] { m_recoverInProgress = false; });
    return appContextOpenDocument(fileName);
}

// --- A document without a drawing yet ---

namespace
{

// Modules that are named at the program's start wait for a document to work in.
void loadStartupApps()
{
    for (const ZrString& name : ZrApAppImp::theApp()->initParamsImp()->startupApplications) {
        ZrString path;
        // A name not found along the search path is still passed on as it stands, with isFile
        // false, and the module loader gets to try it.
        const bool isFile = MainSearchPath::FindExactName(name, path, 0);
        zrrxLoadModule(isFile ? path : name, isFile); // a missing file is no fault, one that can't be used is
    }
}

} // namespace

// Returns the new current document, or null when it couldn't be made. The locked result tells
// finishOpening whether it has a lock to release. type is set here for the first document alone;
// for later ones openAtOnce sets it.
ZrApDocImpDocument* ZrEdDocManager::beginOpening(const WantedDocument& wanted, bool& locked,
                                                 ZrDwgInitType& type)
{
    sendDocumentBecomingNonCurrent(curDocumentImp());
    if (curDocumentImp()) {
        // The state of the document being left is saved before createDocView makes another one
        // current. If that fails, no new document is made.
        ZrContext context;
        if (context.SaveContext(curDocumentImp()) != Zorv::eOk)
            return nullptr;
        context.ClearDocumentGlobals();
    }
    if (createDocView(wanted.fileName) != Zorv::eOk)
        return nullptr;

    ZrApDocImpDocument* document = curDocumentImp();
    ZrApViewImp* view = document->viewImp();
    // With a host, the document needs a view that could be initialized. Without one it may do
    // without a view.
    if (hostImp() && (!view || view->finishInitialize() != Zorv::eOk)) {
        appContextCloseDocumentImp(document);
        return nullptr;
    }
    // Stays false until finishOpening is nearly done. onIdleProcessOpen looks at it and lets
    // waiting files wait that long.
    document->setDrawingOpened(false);
    if (m_firstOpenPending)
        ZrApAppImp::theApp()->setRunState(1);
    zrdbSetCurDwg(nullptr);
    // openAtOnce and CarriedScript use the throat without asking whether it exists, so it has to
    // be made here.
    document->CreateCmdThroat();
    document->SetProcessInputInMainUI();
    sendDocumentCreateStarted(document);
    locked = lockCurDocument(L"DOCINIT", ZrAp::kWrite, true, false) == Zorv::eOk;
    // Later documents are done here, and their drawing is read in openAtOnce. What follows is for
    // the program's first document.
    if (!m_firstOpenPending)
        return document;

    loadStartupApps();
    ZrApInitParamsImp& parameters = *ZrApAppImp::theApp()->initParamsImp();
    if (wanted.fileName)
        parameters.startupFile = wanted.fileName;
    if (wanted.templateName)
        parameters.templateFile = wanted.templateName;
    type = static_cast<ZrDwgInitType>(newEditStartup(wanted.isReadOnly, wanted.validation));
    // The name served just for newEditStartup. It is cleared before the result is tested, so it
    // doesn't stay behind after a failure either.
    if (wanted.fileName)
        parameters.startupFile.clear();
    if (!hasDrawing(type)) {
        appContextCloseDocumentImp(document);
        return nullptr;
    }
    document->GetCmdThroat()->Run(false);
    return document;
}

// --- A document that the user can work in ---

namespace
{

void startScript(CCmdThroat& throat, ZrString name)
{
    if (name.empty())
        return;
    // A startup script named "setup" is opened as "setup.scr".
    if (!name.ends_with(L".scr"))
        name += L".scr";
    throat.scriptControl()->openStartupScript(name);
}

} // namespace

// The document is announced and unlocked first, then untouched or outdated drawings are closed,
// and after that scripts and typed input may go on. A result of false means that the host refused
// the document or that it was closed again, and the caller must not use it.
bool ZrEdDocManager::finishOpening(ZrApDocImpDocument* document, const wchar_t* fileName, bool locked,
                                   ZrDwgInitType type, bool interactive)
{
    tellAllAppsAboutDrawing(document);
    CCmdThroat::CompleteAPIStartup(m_firstOpenPending);
    if (hasDrawing(type))
        ZrDwgOpen::checkForOldMaterialsAndLights(type);
    sendDocumentBecameCurrent(document);
    if (locked)
        unlockCurDocument();

    DisplayTrustedOrUntrustedDWGMessage(*document->globals());
    CCmdThroat* throat = document->GetCmdThroat();
    throat->Run(false);
    // Counts as an opened file if it was named or if the user was asked for one. A new drawing
    // doesn't push the startup drawing out.
    closeUntouchedStartupDocument(document, fileName || m_promptForExisting);
    if (interactive && document->isNamed())
        closeReadCopiesOf(*document);
    document->setDrawingOpened(true);
    // Ends the block set in openAtOnce. The carried script reads its next line when the throat
    // runs, which the following call asks for.
    throat->scriptControl()->blockScript(false);
    throat->RunWhenIdle();
    promptForCommand();
    disp_zombie_msg(getSysVarInt(L"PROXYNOTICE") != 0);
    // The document may be gone after this, so nothing below may touch it when the answer is false.
    if (!onDocInitialized(document, interactive, m_firstOpenPending))
        return false;

    if (m_firstOpenPending) {
        startScript(*throat, ZrApAppImp::theApp()->initParamsImp()->startupScript);
        ZrPgpManager::tellFaults();
        finishedOpenFirstDocument();
        m_firstOpenPending = false;
        ZrApAppImp::theApp()->endInitializing();
    }
    askForPartToOpen(*document);
    return true;
}

// The drawing that the program starts with only fills the window until the user opens a real one.
void ZrEdDocManager::closeUntouchedStartupDocument(const ZrApDocImpDocument* opened, bool openedFile)
{
    ZrApDocImpDocument* startup = GetStartupDoc();
    if (m_firstOpenPending || !openedFile || !startup || startup == opened ||
        !startup->IsUnmodifiedStartupDoc())
        return;
    closeIfQuiet(*startup);
}

// Who opens again what others work on wants to see what they have saved since, and one state of it.
void ZrEdDocManager::closeReadCopiesOf(ZrApDocImpDocument& opened)
{
    // Changes of these two kinds don't keep a copy open: one that differs just in its views may be
    // closed, while one with any other change stays.
    constexpr int seenOtherwise = DbMod::Windows | DbMod::Views;
    bool isAlone = true;
    // Closing changes the list, so the loop goes over a copy. The &= doesn't stop at the first
    // copy that stays open, so each further one is still tried.
    for (ZrApDocImpDocument* const each : std::vector(documents()))
        if (each != &opened && each->isNamed() && FileSystem::equivalent(each->fileName(), opened.fileName()))
            isAlone &= each->isReadOnly() && !(each->documentUndoController()->dbMod() & ~seenOtherwise) &&
                       closeIfQuiet(*each);
    // Also true when no other copy was found at all.
    if (isAlone) { // its title needs no number
        opened.setReadOnlyOpenCount(0);
        opened.updateTitle();
    }
}

// To be called while the guard is held, since it is set again without a look at how it was before.
// False means that the drawing is busy, has no throat or couldn't be closed, and it stays open.
bool ZrEdDocManager::closeIfQuiet(ZrApDocImpDocument& document)
{
    const CCmdThroat* const throat = document.GetCmdThroat();
    setOpenGuardHeld(false); // as long as one drawing opens, none counts as quiet
    const bool isQuiet = throat && throat->IsCmdThroatQuiescent();
    setOpenGuardHeld(true);
    return isQuiet && appContextCloseDocumentImp(&document) == Zorv::eOk;
}

// What was asked for while the drawing opened comes now; it may close the drawing again.
bool ZrEdDocManager::onDocInitialized(ZrApDocument* document, bool interactive, bool firstOpen)
{
    if (hostImp() && !hostImp()->onDocInitialized(document, interactive, firstOpen))
        return false;
    // Requests waiting in the session queue are worked off in the application context alone. One
    // of them may close this document, which is why the watcher is set first and asked before the
    // document is used again.
    if (isApplicationContext()) {
        DestroyedDocWatcher watcher;
        watcher.setDocToWatch(document, true);
        processSessionQueue();
        if (watcher.isDestroyed())
            return false;
    }
    if (document->isNamedDrawing())
        tellOfMissingFiles(interactive || firstOpen); // the first one was named at the start
    return true;
}
