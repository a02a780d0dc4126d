/*
 * Takes one request for a drawing from the question about unsaved changes to a loaded and tidied
 * document. openDwgFile and StartNewDrawing settle the present drawing, unless they run at
 * start-up or with a fallback, then let open_dwg choose the new input, and reset the old drawing
 * when that has succeeded, just before InitEditor. They share the object's State and the
 * document's DrawingInput, which open_dwg sets aside and puts back when nothing comes of the
 * choice. Document activation stays disabled as long as the object lives. The reason of the last
 * failure outlives it in a static value.
 */
#include "files/drawing_open.h"

#include "application/host_hooks.h"
#include "application/ZrApApp.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandloop/drawing_upkeep.h"
#include "database/classic_print.h"
#include "database/exchange_files.h"
#include "database/ZrDbVisualStyle.h"
#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "documents/sheet_sets.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/CZrEditor.h"
#include "files/opened_drawing.h"
#include "files/private/drawing_opener.h"
#include "files/save_drawing.h"
#include "files/save_questions.h"
#include "input/short_questions.h"
#include "notices/editor_notices.h"
#include "properties/scale_list.h"
#include "references/newer_files.h"
#include "requests/prompts.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"
#include "undo/undo_scope.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"

ZrDwgOpen::ZrDwgOpen(ZrApDocImpDocument* document, bool recover, bool readOnly, bool interactive,
                     bool partialOpen)
    : m(std::make_unique<State>())
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    m->document = document ? document : manager->curDocumentImp();
    m->recover = recover;
    m->readOnly = readOnly;
    // The two differ in no-dialog mode: interactive turns false there, so no template is asked
    // for, while tells keeps what the caller wanted and messages still come.
    m->interactive = interactive && !zredNoDialogMode();
    m->tells = interactive;
    m->fileDialogs = static_cast<short>(getSysVarInt(L"FILEDIA"));
    if (partialOpen)
        m->document->setPartialOpenFromCommandLine(true);
    manager->disableDocumentActivation();
}

ZrDwgOpen::~ZrDwgOpen()
{
    // A change of FILEDIA while the object lived is undone here; the variable is written to just
    // when it differs.
    if (getSysVarInt(L"FILEDIA") != m->fileDialogs)
        setSysVarInt(L"FILEDIA", m->fileDialogs);
    ZrApDocImpManager::zrDocMgrObj()->enableDocumentActivation();
}

ZrDwgValidationStatus ZrDwgOpen::validationStatus() const
{
    return m->validation;
}

ZrApDocImpDocument* ZrDwgOpen::documentOpenBefore() const
{
    return m->openBefore;
}

OpeningAsks::OpeningAsks(const ZrApDocImpDocument& document)
    : m_throat(document.GetCmdThroat()), m_tookKeys(m_throat->editorReady())
{
    // The former state is kept, so that one such object inside another doesn't end the outer one's
    // turn early.
    m_throat->setEditorReady(true);
}

OpeningAsks::~OpeningAsks()
{
    m_throat->setEditorReady(m_tookKeys);
}

// A drawing with changes is never replaced unasked. The answer is a type without a drawing when it stays.
static ZrDwgInitType settleChanges(const ZrApDocImpDocument& document)
{
    if (!document.database())
        return kDwgInitOpen;
    pickedFirst().clear();
    switch (AskToSaveChg(false)) {
    case ZrSaveDlgAnswer::Cancel: return kDwgInitCancelled;
    case ZrSaveDlgAnswer::Save:
        if (!SaveDrawingCommands(kQuickSave, SaveCaller::Open))
            return kDwgInitCancelled;
        // A save that ran but left changes unsaved is no permission to replace the drawing: the
        // caller gets a type without a drawing and stops.
        return document.hasUnsavedChanges() ? kDwgInitFailed : kDwgInitOpen;
    default: return kDwgInitOpen;
    }
}

// Programs leave groups and scales behind, viewports their styles, until a drawing is full of them.
static void tidyUp(ZrApDocImpDocument& document)
{
    ZrDocUndoController& undo = *document.documentUndoController();
    undo.setForcedOff(); // empty groups are nobody's work
    zredPurgeEmptyAnonymousGroups(&document);
    if (ZrDbDatabase* const drawing = document.database()) {
        eraseLeftVisualStyles(*drawing);
        zrdbTakeScalesOfOthers(*drawing);
        workAtScaleOfViewport(); // files may keep annotations as they were last, not as they are seen now
    }
    undo.clearForcedOff();
    // Tidying alone must not make the drawing look changed. What is to count as a change, as in
    // openDwgFile, has to be noted after this line.
    undo.setDbMod(0);
    constexpr int manyScales = 100;
    zredCleanScaleList(manyScales, &document);
}

// What follows them does so each time until somebody saves the drawing.
static void followChangedFiles(ZrApDocImpDocument& document)
{
    if (ZrDbDatabase* const drawing = document.database())
        followNewerFiles(*drawing, *document.documentUndoController());
}

ZrDwgInitType ZrDwgOpen::openDwgFile(const wchar_t* fileName, const wchar_t* initialView, bool fallBackToNew,
                                     bool lockDocument, const wchar_t* password,
                                     const ZrApDocManager::DocOpenParams* params)
{
    using Params = ZrApDocManager::DocOpenParams;
    // Comes first because estname, reached through open_dwg, doesn't note the last folder and name
    // for such documents.
    if (params && (params->options & Params::kOwnerControlled))
        m->document->setOwnerControlled(params->ownerData);

    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    if (lockDocument && manager->lockCurDocument(L"_OPEN", ZrAp::kWrite, true, true) != Zorv::eOk)
        return kDwgInitCancelled;
    // Made after the lock was granted, so a refused lock isn't released.
    const ZrScopeGuard unlock([&] {
        if (lockDocument)
            manager->unlockCurDocument();
    });
    SetEnableFileMRUList(false);
    const ZrScopeGuard listRecentAgain([] { SetEnableFileMRUList(true); });
    if (const ZrDwgInitType settled = fallBackToNew ? kDwgInitOpen : settleChanges(*m->document);
        !hasDrawing(settled))
        return settled;

    // Set before open_dwg, since estname passes it to the document in there; the file dialog may
    // replace it meanwhile.
    m->initialView = initialView;
    ZrDwgInitType type = open_dwg(kDwgInitOpen, fileName);
    // A cancelled choice stays cancelled; a failure is what leads to a new drawing.
    if (type == kDwgInitFailed && fallBackToNew)
        type = open_dwg(kDwgInitNewStartup, nullptr);
    m->recover = false;
    if (!hasDrawing(type))
        return type;

    // Not earlier: until open_dwg has succeeded, the old drawing must remain usable.
    if (m->document->database())
        ResetDocForNextDrawing(*m->document);
    const auto begin = std::chrono::steady_clock::now();
    if (InitEditor(*m->document, type, password, params) != 0) {
        DrawingInput& input = m->document->globals()->part<DrawingInput>();
        // Taken out as it is read, so there is one more attempt, this time with recovery, and no
        // third. An empty path means that there is nothing to recover.
        const ZrString path = std::exchange(input.toRecover, {});
        if (path.empty() || input.open(path, m->readOnly, true) != Zorv::eOk ||
            InitEditor(*m->document, kDwgInitRecover, password, params) != 0)
            return kDwgInitFailed;
    }
    if (params && (params->options & Params::kOwnerControlled) && params->documentName)
        m->document->setDocTitle(params->documentName);
    tidyUp(*m->document);
    // After tidyUp, whose setDbMod(0) would make the rescued work look saved.
    if (m->isUnsavedWork)
        m->document->documentUndoController()->changedForGood(DbMod::Entities);
    DwgOpenLocal::checkForSheetSetHint();
    recordOpenedDrawing(*m->document, std::chrono::steady_clock::now() - begin);
    zredSendEndDwgOpen(m->document->fileName(), m->document->database());
    followChangedFiles(*m->document);
    return type;
}

// One attempt. The document keeps what it read from until a new file is open.
ZrDwgInitType ZrDwgOpen::open_dwg(ZrDwgInitType type, const wchar_t* fileName)
{
    if (const ZrApDocImpDocument& document = *m->document; document.database())
        m->document->setPreviousDrawingName(*document.fileName() ? document.fileName() : document.docTitle());
    DrawingInput& input = m->document->globals()->part<DrawingInput>();
    // The choice starts with an empty input while the old one, with whatever it holds open, waits
    // in State: put back if the choice fails, closed if it succeeds.
    m->previousInput = std::exchange(input, {});
    SelectDwgSession(m->recover, fileName, type);
    if (!hasDrawing(type)) {
        input = std::exchange(m->previousInput, {});
        return type;
    }
    m->previousInput.close();
    // m->recover may have been set during the choice, when the user agreed to a recovery. Exchange
    // files keep their own type.
    if (type == kDwgInitOpen || type == kDwgInitOpenSelected)
        return m->recover ? kDwgInitRecover : kDwgInitOpen;
    return type;
}

ZrDwgInitType ZrDwgOpen::StartNewDrawing(const wchar_t* templateName, bool startUp, bool quickNew)
{
    m->quickNew = quickNew;
    if (const ZrDwgInitType settled = startUp ? kDwgInitOpen : settleChanges(*m->document);
        !hasDrawing(settled))
        return settled;
    if (templateName && *templateName)
        useTemplate(templateName);
    const ZrDwgInitType type = open_dwg(startUp ? kDwgInitNewStartup : kDwgInitNew, nullptr);
    if (!hasDrawing(type))
        return type;

    ZrApDocImpManager::zrDocMgrObj()->sendNewDocument();
    if (m->document->database())
        ResetDocForNextDrawing(*m->document);
    // The old drawing has been reset by now, so a failure here doesn't bring it back.
    return InitEditor(*m->document, type, nullptr, nullptr) == 0 ? type : kDwgInitFailed;
}

ZrDwgInitType ZrDwgOpen::NewDrawing(const wchar_t* templateName)
{
    return StartNewDrawing(templateName, false, false);
}

void ZrDwgOpen::RefreshDisplay()
{
    synchZorvDisplay(false);
}

int ZrDwgOpen::msgalert(int kind, int, const wchar_t* text)
{
    const bool asks = kind != 0;
    if (activity().scriptAnswers) { // its lines are no answers to that
        aprint(L"\n" + ZrString(text) + L"\n");
        // 0 is a no, so a question that comes up under a script is declined.
        return 0;
    }
    if (!zredNoDialogMode())
        return msgbox(asks, text);
    if (asks)
        return yorn(text, -1);
    prompt_wait(text, 0);
    return 0;
}

void ZrDwgOpen::malert(const wchar_t* text)
{
    alert(text);
}

// --- Why the last drawing could not be opened ---

static ZrDwgOpenFailureInfo::Errors lastOpenError = ZrDwgOpenFailureInfo::kNoError;

void ZrDwgOpenFailureInfo::setErrorCode(Errors error)
{
    lastOpenError = error;
}

void ZrDwgOpenFailureInfo::setErrorCode(ZrDwgValidationStatus status)
{
    // Both enums share the numbers 1 to 5: kDwgNotFound, 3, becomes kFileNotFound, and getReason
    // gives "File does not exist". kDwgNotChecked, -1, and kDwgValid, 0, fall outside and keep the
    // old error; kFileHasPassword, 6, needs the other overload.
    if (status >= kDwgBadName && status <= kDwgNeedsRecovery)
        lastOpenError = static_cast<Errors>(status);
}

ZrDwgOpenFailureInfo::Errors ZrDwgOpenFailureInfo::getErrorCode()
{
    return lastOpenError;
}

const wchar_t* ZrDwgOpenFailureInfo::getReason()
{
    switch (lastOpenError) {
    case kInvalidFileName: return L"Invalid filename";
    case kCannotOpenType: return L"Can't open this type of file";
    case kFileNotFound: return L"File does not exist";
    case kFileNotCompatible: return L"File is not compatible";
    case kFileNeedsRecovery: return L"File need to be recovered";
    case kFileHasPassword: return L"File is password protected";
    default: return L"";
    }
}
