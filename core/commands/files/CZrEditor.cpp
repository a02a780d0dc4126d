/*
 * Brings a document from its opening to a drawing that is ready for work, and takes the old
 * drawing away when another follows. InitEditor runs CZrEditor, which sets the starting values,
 * reads the file or creates an empty drawing, makes it current for the document, and then sets up
 * and shows the view. The parts work on the global curDwg and on parts of the document's globals,
 * such as DrawingInput with the opened file. Whether the file is being recovered is decided first,
 * in EditorSetEntryValues, and steers the later messages and checks. swapIn replaces the drawing
 * of a document that is already running.
 */
#include "files/CZrEditor.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/tray_items.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/blocks/block_contents.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDwgFileHandle.h"
#include "display/viewport_setup.h"
#include "documents/current_database.h"
#include "documents/drawing_input.h"
#include "documents/field_updates.h"
#include "documents/load_messages.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_origin.h"
#include "files/exchange_files.h"
#include "files/open_questions.h"
#include "files/partial_filters.h"
#include "files/private/drawing_setup.h"
#include "files/save_path.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "regeneration/header_tailer.h"
#include "reporting/activity_notices.h"
#include "reporting/crash_handler.h"
#include "scripting/selection_sets.h"
#include "settings/configuration_sections.h"
#include "settings/product_texts.h"
#include "throat/application_services.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "viewports/current_ucs.h"
#include "window/ZrApViewImp.h"

// --- One initialisation of a document ---

int InitEditor(ZrApDocImpDocument& document, ZrDwgInitType type, const wchar_t* password,
               const ZrApDocManager::DocOpenParams* params)
{
    // Set again only once the initialisation has worked, so after a failed one the editor stays
    // marked as not ready.
    zredisetIsEditorReady(false);
    if (!document.isInitialised() && document.viewImp())
        document.viewImp()->initialShowWindow();
    const int result = CZrEditor(&document).InitializeDwgEditor(type, password, params);
    if (result == 0) {
        // The initialisation writes to the drawing itself; after this only later work counts as a
        // change.
        document.globals()->SetModifiedEntityCount(0, 0);
        document.documentUndoController()->setDbMod(0);
        zredisetIsEditorReady(true);
    }
    // Called whatever the result is, so the document doesn't remain in its initialisation after a
    // failure.
    const bool downgrades = document.endInitialisation();
    if (result != 0 || (downgrades && document.downgradeDocOpen(false) != Zorv::eOk))
        return -1;

    constexpr int inDrawingEditor = 2;
    PerfLog_ListSysvars();
    ZrApAppImp::theApp()->setRunState(inDrawingEditor);
    document.afterOpenDocument();
    // The last step, after the run state and the document's own handling of the opening, and
    // reached only on success.
    ZrApDocImpManager::zrDocMgrObj()->sendDocumentToBeActivated(&document);
    return 0;
}

// Everybody is told while the drawing is still whole.
static void beginEndOfDrawing(const ZrApDocImpDocument& document)
{
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->sendDocCloseWillStart(curDwg);
    stpurge();
    if (const ZrDbDatabase* database = document.database())
        freeSelectionSets(*database);
}

// Modules may ask what the drawing is called that ends.
static void tellModulesOfEnd(ZrApDocImpDocument& document)
{
    // The document already bears the next drawing's name. It is copied here, as the next line
    // replaces it, and put back once the modules have been told.
    const ZrString next = document.fileName();
    document.SetDocumentName(document.previousDrawingName().c_str());
    sendAllRXZDSAppsDocClosing(&document);
    document.SetDocumentName(next.c_str());
}

// The order matters: notices go out while the drawing is there, then the document closes, the
// drawing is released and the document's pointer to it cleared. Only then do the globals and the
// change mark start afresh. An empty previous name means that no drawing is announced as ending.
void ResetDocForNextDrawing(ZrApDocImpDocument& document)
{
    if (ZrApViewImp* view = document.viewImp())
        view->RemoveActiveTool();
    beginEndOfDrawing(document);
    forgetDrawing(&document);
    const ZrString& previous = document.previousDrawingName();
    if (!previous.empty())
        tellModulesOfEnd(document);
    document.closeDocument();
    zrdbReleaseCurDwg();
    document.SetCurDb(nullptr);
    if (!previous.empty())
        ZrApDocImpManager::zrDocMgrObj()->sendDocumentDestroyed(&document, true, previous);
    document.globals()->resetForNextDrawing();
    RemoveDwgIconFromStatusBar(*document.globals());
    document.documentUndoController()->setDbMod(0);
    ZrApDocImpManager::zrDocMgrObj()->sendDocumentCreateStarted(&document);
}

// Null stands for the current document. m_globals is read through m_document, so m_document has to
// be declared first in the class, as members are initialised in the order of their declaration.
CZrEditor::CZrEditor(ZrApDocImpDocument* document)
    : m_document(document ? document : ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()),
      m_globals(m_document->globals())
{
}

int CZrEditor::InitializeDwgEditor(ZrDwgInitType type, const wchar_t* password,
                                   const ZrApDocManager::DocOpenParams* params)
{
    m_openCancelled = false;
    ZrDocUndoController& undo = *m_document->documentUndoController();
    undo.setForcedOff(); // nobody undoes how a drawing came to be
    // The guard switches recording on again on each way out, including the early return after a
    // failure.
    const ZrScopeGuard recordsAgain([&undo] { undo.clearForcedOff(); });
    return EditorInitializationEngine(type, password, params);
}

// --- The drawing ---

namespace
{

// A part of the document's globals: the seed of handles tells whether objects were added. 0: it began with
// some.
struct NewDrawing {
    std::uint64_t handseed = 0;
};

} // namespace

int CZrEditor::EditorInitializationEngine(ZrDwgInitType type, const wchar_t* password,
                                          const ZrApDocManager::DocOpenParams*)
{
    // Changes `type`: a recovery goes on as an ordinary opening, and m_announce alone remembers
    // it.
    EditorSetEntryValues(type);
    EditorTimeInit();
    if (isNewDrawing(type))
        m_document->onNewDrawing();
    else
        m_document->onOpenDrawing(m_document->fileName());

    const bool hasFile = m_globals->part<DrawingInput>().isOpen();
    // A failure of either way also drops whatever drawing has already become current.
    if (!(hasFile ? readDrawing(password) : zrdbCreateCurDwg())) {
        EditorInitializationFailure(1);
        return -1;
    }
    // From here on the document, the host services and curDwg all mean the same database; the
    // steps below rely on it.
    EditorSetDocDbGlobals(curDwg);
    if (hasFile)
        EdInit::tellMended(zrdbMendedWhileReading(curDwg));
    m_globals->SetHatchPatternName(usualPatternName(curDwg->measurement() != 0), 0);
    if (isNewDrawing(type)) {
        // A template brings its own settings, which these defaults would overwrite.
        if (!hasFile)
            EditorSetZorvDefaults(curDwg);
        markAsNew(curDwg);
    } else {
        updateFields(curDwg, FieldContext::Open);
    }
    useSavedUcs();
    // Who has saved a template on a sheet, or with several views, begins there.
    InitializeCurrentViewport(isNewDrawing(type) && hasFile ? kDwgInitNewFromTemplate : type);
    // Showing the drawing may find more errors, and only these are told: 3 before and 5 after
    // makes 2.
    const int known = curDwg->imp()->readErrors();
    showDrawing(curDwg);
    // Objects are read when they are drawn first.
    if (const int lost = curDwg->imp()->readErrors() - known; lost > 0) {
        EdInit::tellReadErrors(lost);
        m_globals->part<FileHoldsMore>().isDamaged = true;
    }
    if (!isNewDrawing(type))
        ZrApDocImpManager::zrDocMgrObj()->updateOpenedFileCount(m_document, true);
    m_document->updateTitle();
    const bool isEmpty = isNewDrawing(type) && !hasFile; // a template has sheets and layers
    // Taken last, as the steps before may add objects of their own.
    m_globals->part<NewDrawing>().handseed = isEmpty ? curDwg->imp()->handseed() : 0;
    return 0;
}

bool isUntouchedNewDrawing()
{
    // The two agree until something takes a new handle. The 0 of an opened or template drawing
    // matches no seed in use, so those don't count as untouched.
    return curDwg && GetDocGlobals()->part<NewDrawing>().handseed == curDwg->imp()->handseed();
}

// Other programs write the view of their template, far from what they have measured.
static void showExchangedModel()
{
    showIfOutOfSight(zr::extentsOfBlock(curDwg->modelSpaceId()));
}

void CZrEditor::swapIn(std::unique_ptr<ZrDbDatabase> database)
{
    ZrDocUndoController& undo = *m_document->documentUndoController();
    // Cleared by hand at the end, so a return added in between would have to clear it too.
    undo.setForcedOff();
    beginEndOfDrawing(*m_document);
    m_document->letGoOfDrawing();
    // Before the database becomes current, so the document's controller is already attached when
    // the steps below work on it.
    database->imp()->setUndoController(&undo);
    // The pointer gives up the database here; from now on it is reached through curDwg.
    EditorSetDocDbGlobals(database.release());
    zrdbResolveCurrentXRefs(curDwg);
    useSavedUcs();
    setupCurrentViewport(kDwgInitDxfIn);
    // Before the drawing is shown, so that it first appears with its contents in sight.
    showExchangedModel();
    showDrawing(curDwg);
    undo.clearForcedOff();
    curDwg->imp()->setModified(1); // it has no file of its own
}

// Takes over the database, so the caller must not delete it afterwards. With null nothing changes
// and the result is false.
bool zredSwapInDatabase(ZrDbDatabase* database)
{
    if (!database)
        return false;
    CZrEditor(nullptr).swapIn(std::unique_ptr<ZrDbDatabase>(database));
    return true;
}

// A drawing that can't be read, or lost too much on the way, may still be recovered: the user decides.
bool CZrEditor::readDrawing(const wchar_t* password)
{
    DrawingInput& input = m_globals->part<DrawingInput>();
    // An exchange file has been read into a database already. It only has to become current, and
    // the diagnosis and recovery below don't concern it.
    if (input.exchanged) {
        EdInit::showDxfVersionMsg(input.exchanged->originalFileVersion());
        input.exchanged->imp()->setUndoController(m_document->documentUndoController());
        zrdbMakeDatabaseCurrent(input.exchanged.release());
        zrdbResolveCurrentXRefs(curDwg);
        beginWithoutModel(*m_document, curDwg);
        return true;
    }
    if (!input.drawing)
        return false;
    const ZrString path = input.drawing->fileName();
    ZrDbDatabase* database = nullptr;
    // Handed to the reader only in a recovery. In an ordinary opening it stays empty, and the
    // errors counted by the database are used instead.
    ZrDbAuditInfo audit(nullptr, true);
    ZrDbImpAuditInfo::getImp(&audit)->printsToCommandLine = true;
    Zorv::ErrorStatus status =
        zrdbReadDrawing(database, *input.drawing, m_announce ? &audit : nullptr, password);
    if (status == Zorv::eOk) {
        // Current before the input is closed: if closing fails, the caller's clean-up finds the
        // database through curDwg and releases it.
        zrdbMakeDatabaseCurrent(database);
        status = database->closeInput(false);
    }
    // The database is asked only after a success, as its pointer may still be null otherwise.
    const int lost = status == Zorv::eOk && !m_announce ? database->imp()->readErrors() : 0;
    bool recovers = false;
    // Exactly one branch is taken: a failed reading is diagnosed, a recovery reports what it
    // mended, an ordinary opening asks about lost objects, and only one that isn't stopped there
    // asks about a foreign program.
    if (status != Zorv::eOk)
        recovers = EdInit::idldiag(path, status, m_announce);
    else if (m_announce) {
        if (audit.numErrors() > 0)
            EdInit::tellBackup(path);
        EdInit::tellRecovered(audit);
        zredTrailwiseAuditRecoverNotification(true, database, audit.numErrors(), audit.numFixes(),
                                              audit.numErased());
    } else if (lost && EdInit::reportReadErrors(lost)) {
        recovers = promptForRecovery(path);
        // The opening ends here even if the user declines the recovery.
        status = Zorv::eUnreadable;
    } else if (const ZrString& program = zrdbSavingApplication(database);
               !program.empty() && !isOfThisProduct(program) && !EdInit::mayOpenForeignDrawing())
        status = Zorv::eCancelled;
    // Noted before the return, as the path has to outlast this failed opening.
    if (recovers)
        input.toRecover = path;
    if (status != Zorv::eOk)
        return false;
    // `lost` is above 0 here only if reportReadErrors returned false and the opening went on. The
    // mark keeps in mind that the file held more than the drawing does.
    m_globals->part<FileHoldsMore>().isDamaged =
        lost > 0 || audit.numErased() > 0 || ZrDbImpAuditInfo::getImp(&audit)->misses;
    if (const KeptWork& kept = m_globals->part<KeptWork>(); kept.time)
        zrdbIsCopyOf(database, m_document->fileName(), contentsOfOriginal(kept.file));
    zrdbResolveCurrentXRefs(database);
    if (const ZrString& program = zrdbSavingApplication(database); !program.empty()) {
        noteWhoSavedDrawing(*m_globals, isOfThisProduct(program));
        if (!m_announce && isOfThisProduct(program))
            EdInit::showVersionMsg(database->originalFileVersion());
    }
    setUpPartialOpen(*m_document, database);
    // The reading went through the first handle, so the locked one takes its place only now.
    if (input.locked)
        input.drawing = std::move(input.locked);
    return zrdbPostInitialReadActions(database) == Zorv::eOk;
}

bool CZrEditor::EditorSetDocDbGlobals(ZrDbDatabase* database)
{
    zrdbMakeDatabaseCurrent(database);
    m_document->SetCurDb(curDwg);
    zrdbHostApplicationServices()->setWorkingDatabase(database);
    return true;
}

void CZrEditor::EditorInitializationFailure(int flags)
{
    constexpr int drawingToo = 1;
    closecfg();
    stpurge();
    m_document->CloseInputDrawingFile();
    // The flags are bits. Without this one only the settings and the input file are closed, and
    // the current drawing stays.
    if (flags & drawingToo) {
        forgetDrawing(m_document);
        // Cleared before the release, so that the document doesn't point to a drawing that is
        // gone.
        m_document->SetCurDb(nullptr);
        zrdbReleaseCurDwg();
    }
}

// --- What each drawing starts with ---

void CZrEditor::EditorSetEntryValues(ZrDwgInitType& type)
{
    // Set for each run, so it can't remain from an earlier recovery.
    m_announce = type == kDwgInitRecover;
    if (m_announce) {
        type = kDwgInitOpen;
        zrutPrintf(L"%s", rcCoreMsg(Message::RecoveryStarts));
    }
    if (CCmdThroat* throat = m_document->GetCmdThroat()) {
        constexpr int ordinaryPointer = 2;
        throat->set_sys_cursor_type(ordinaryPointer);
        throat->scriptControl()->reInit();
    }

    // Passed to every setter below. These values start afresh with each drawing, so nothing is
    // taken over from the one before.
    constexpr short silently = 0;
    m_globals->SetDefaultOffsetDistance(-1, silently);
    m_globals->SetDonutInsideDiameter(0.5, silently);
    m_globals->SetDonutOutsideDiameter(1, silently);
    m_globals->SetPolygonSides(4, silently);
    m_globals->SetDefaultCircleRadius(0, silently);
    m_globals->SetHatchPatternAngle(0, silently);
    m_globals->SetDoubleHatchPattern(0, silently);
    m_globals->SetHatchPatternScale(1, silently);
    m_globals->SetHatchPatternSpacing(1, silently);
    m_globals->SetTspacefac(1, silently);
    m_globals->SetBindType(0, silently);
    m_globals->SetDistance(0, silently);
    m_globals->SetPerimeter(0, silently);
    m_globals->SetTextQlty(50, silently);
    m_globals->setWmfbkgnd(0, silently);
    m_globals->setWmfforegnd(0, silently);
    m_globals->SetCmdecho(1, silently);
    m_globals->clearDefaultNames();
}

void CZrEditor::EditorTimeInit()
{
    if (m_announce)
        zrutPrintf(L"%s", rcCoreMsg(Message::RecoveryReads));
    closecfg();
}

void CZrEditor::InitializeCurrentViewport(ZrDwgInitType type)
{
    setupCurrentViewport(type);
    // A view that was asked for with the opening goes first, except in a recovery. Without one, an
    // exchanged drawing is moved into sight if its contents lie outside.
    if (m_document->GetInitialView() && !m_announce)
        EditorSetInitialView();
    else if (type == kDwgInitDxfIn)
        showExchangedModel();
}

// --- Errors while a file is read ---

static bool gbContinueOnFatalOpenError = false;
// Only set between push and pop, so an error at any other time leaves no mark for the next
// reading.
static bool gbFatalOpenErrorFound = false;

bool reportFatalOpenError(ZrDbObjectId, Zorv::ErrorStatus)
{
    if (gbContinueOnFatalOpenError)
        gbFatalOpenErrorFound = true;
    // The answer is the same in both cases; the difference shows in what
    // popAllowingFatalOpenErrors returns.
    return true;
}

void EdInit::pushAllowingFatalOpenErrors()
{
    // A plain switch without a depth: after two pushes the first pop already turns it off.
    gbContinueOnFatalOpenError = true;
}

bool EdInit::popAllowingFatalOpenErrors()
{
    gbContinueOnFatalOpenError = false;
    // Reads and clears the mark in one step, so the next push starts without an old error.
    return std::exchange(gbFatalOpenErrorFound, false);
}
