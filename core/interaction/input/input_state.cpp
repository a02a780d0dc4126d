/*
 * Sets the input state of a document aside and puts it back, so that another request can run in
 * the middle of one. InputState copies values of the document and some global ones into Saved,
 * then resets most of them for the nested request; restore() reverses this, at the latest from the
 * destructor. CZrApplicationContextInputMgr adds a flag on the command in progress to the same
 * pair of steps. The two setter classes at the end guard a single value each in the same scoped
 * way, and LASTPOINT is tied to the last input point.
 */
#include "input/InputState.h"

#include "application/document_region.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "coordinates/status_line.h"
#include "database/coordinates.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/last_point.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "snapping/DizuDive.h"
#include "throat/CCmdThroat.h"
#include "variables/asymb.h"

namespace
{

// Prompts then don't show that they are nested.
constexpr short inputIsHeld = 0x80;

// Missing globals and a missing document both give nullptr, so save() and restore() need a single
// test.
CCmdThroat* throatOf(const ZrDocGlobals* globals)
{
    return globals && globals->document() ? globals->document()->GetCmdThroat() : nullptr;
}

} // namespace

// save() fills this by position, so a new field has to go in at the same place in both.
struct InputState::Saved {
    DestroyedDocWatcher watcher; // a document that was closed meanwhile needs nothing back
    ZrApDocImpDocument* document;
    bool nothingTyped;
    short invalid;
    // A full copy, because save() blanks the prompts in the document's own object and restore()
    // assigns the whole back.
    DocumentInput input;
    bool stringRead;
    bool orthoHot;
    ZrDbStub* entity;
    snap_point lastPoint;
    bool dragPushed;
};

InputState::InputState(bool saveNow)
{
    if (saveNow)
        save();
}

// After an explicit restore() nothing is held any more, so the state isn't put back twice.
InputState::~InputState()
{
    if (saved())
        InputState::restore();
}

// Each test that can fail comes before the first change, so an error leaves the input as it was. A
// second save is refused, as it would replace the held state with the already reset one.
Zorv::ErrorStatus InputState::save()
{
    if (saved())
        return Zorv::eAlreadyDone;
    ZrDocGlobals* globals = GetDocGlobals();
    if (!globals || !globals->document())
        return Zorv::eNoDocument;
    CCmdThroat* throat = throatOf(globals);
    if (!throat)
        return Zorv::eNothingThere;

    DocumentInput& input = *documentInput();
    DizuDive& snaps = globals->part<DizuDive>();
    ZrDragger* drag = globals->GetIsDragging() ? curDragger() : nullptr;
    // The copies must be taken before the resets below, which overwrite several of the same
    // values.
    m_saved.reset(new Saved{{},
                            globals->document(),
                            tbfr_eq_tbfnd(),
                            nvalid,
                            input,
                            throat->requestRecord().stringRead,
                            snaps.isOrthoHot(),
                            globals->GetCurrentEntityAddress(),
                            osnpoint,
                            drag != nullptr});
    m_saved->watcher.setDocToWatch(globals->document(), true);

    nvalid = 0;
    input.mainPrompt = input.secondaryPrompt = L"";
    osnpoint = {};
    snaps.ClearCtl(DizuDiveControl::Drew | DizuDiveControl::TrackingLines);
    snaps.SetOrthoHot(false);
    // The drag in progress is pushed, not ended; `dragPushed` records that restore() owes it a
    // dragpop().
    if (drag)
        drag->dragpush();
    return Zorv::eOk;
}

Zorv::ErrorStatus InputState::restore()
{
    if (!saved())
        return Zorv::eNothingYet;
    // Moving the state out first means that it counts as used up on whichever path this returns.
    const std::unique_ptr<Saved> held = std::move(m_saved);
    // The watcher is asked before `held->document` is followed, since that pointer dangles once
    // the document is gone.
    if (held->watcher.isDestroyed())
        return Zorv::eNoDocument;
    ZrDocGlobals* globals = held->document->globals();
    CCmdThroat* throat = throatOf(globals);
    if (!throat)
        return Zorv::eNothingThere;

    throat->requestRecord().stringRead = held->stringRead;
    globals->SetCurrentEntityAddress(held->entity);
    globals->part<DizuDive>().SetOrthoHot(held->orthoHot);
    globals->part<DocumentInput>() = held->input;
    // What was set so far belongs to the document. What follows is global and would disturb
    // another document that has become current.
    if (!globals->isCurrent())
        return Zorv::eOk;
    nvalid = held->invalid;
    osnpoint = held->lastPoint;
    if (ZrDragger* drag = held->dragPushed ? curDragger() : nullptr)
        drag->dragpop();
    // If nothing had been typed at the time of saving, leftovers of the nested request are dropped
    // here. Otherwise the buffer is left alone.
    if (held->nothingTyped)
        set_tbfr_empty();
    return Zorv::eOk;
}

// The base is told not to save, because saving has to go through saveInputState(), which also sets
// the flag.
CZrApplicationContextInputMgr::CZrApplicationContextInputMgr(bool enter) : InputState(false)
{
    if (enter && ZrFiber::IsSessionFiber())
        saveInputState();
}

// This runs before the base destructor, which would put the state back but leave the flag set.
CZrApplicationContextInputMgr::~CZrApplicationContextInputMgr()
{
    restoreInputState();
}

void CZrApplicationContextInputMgr::saveInputState()
{
    if (saved() || save() != Zorv::eOk)
        return;
    ZrDocGlobals* globals = GetDocGlobals();
    // Only this bit is added: 0x1 becomes 0x81, and restoring takes it back to 0x1.
    globals->setCommandInProgress(globals->commandInProgress() | inputIsHeld);
    dragret = 0;
}

void CZrApplicationContextInputMgr::restoreInputState()
{
    if (!saved() || restore() != Zorv::eOk)
        return;
    ZrDocGlobals* globals = GetDocGlobals();
    globals->setCommandInProgress(globals->commandInProgress() & ~inputIsHeld);
}

// `m_before` is read through `m_throat`, so `m_throat` must stay declared before it in the class.
InputRequestSetter::InputRequestSetter(bool paused)
    : m_throat(GetActiveCmdThroat()), m_before(m_throat && m_throat->inputRequest())
{
    if (m_throat)
        m_throat->setInputRequest(paused);
}

InputRequestSetter::~InputRequestSetter()
{
    // The stored pointer is only compared, and followed only if that throat is still the active
    // one.
    if (m_throat && GetActiveCmdThroat() == m_throat) {
        m_throat->setInputRequest(m_before);
        modelupd(0);
    }
}

CalledFromMainCmdLoopSetter::CalledFromMainCmdLoopSetter(int value)
    : m_document(GetDocGlobals() ? GetDocGlobals()->document() : nullptr)
{
    if (ZrEdImpInputPointManager* const manager = currentInputPointManager()) {
        m_before = manager->calledFromMainCmdLoop();
        manager->setCalledFromMainCmdLoop(value);
    }
}

CalledFromMainCmdLoopSetter::~CalledFromMainCmdLoopSetter()
{
    // The document may have been closed since the constructor ran, so the manager confirms the
    // pointer before it is used. It needn't be the current document.
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (documents && documents->isValidDocument(m_document))
        static_cast<ZrApDocImpDocument*>(m_document)
            ->inputPointManagerImp()
            ->setCalledFromMainCmdLoop(m_before);
}

namespace
{
// The last point is kept in local coordinates, so the value is converted in both directions.
// Without `csps` the access is refused.
bool b_lastpoint(bool set, const asymb&, SysvarValue& value)
{
    if (!csps)
        return false;
    ZrGePoint3d local = lastInputPoint();
    if (set) {
        cvutl(value.point.data(), local.data());
        setLastInputPoint(local);
    } else {
        cvltu(local.data(), value.point.data());
    }
    return true;
}
} // namespace

// The initializer does the work: it registers the handler during static initialization, and the
// constant itself isn't read.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"LASTPOINT", b_lastpoint}});
