/*
 * Gives other code the dynamic input of the moment and ties it to system variables and snap tips.
 * The managers are looked up anew at each call and may be null, so callers have to check. Handlers
 * are registered by static initialisers, whose variables serve no other purpose.
 */
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "cursor/SnapMarker.h"
#include "documents/ZrApDocImpDocument.h"
#include "dynamicinput/CDynInputState.h"
#include "dynamicinput/CZrDimensionInput.h"
#include "dynamicinput/CZrPointerInput.h"
#include "pal/messages.h"
#include "requests/CZrUserInputDocumentData.h"
#include "requests/DrawingView.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/CCmdThroat.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

CZrDynInput* getPointerInputManager()
{
    return CZrPointerInput::current();
}

// Sizes take precedence; the boxes at the pointer are the fallback, and null means that neither is
// on.
CZrDynInput* zredGetCurDynInputManager()
{
    if (CZrDynInput* const sizes = CZrDimensionInput::current())
        return sizes;
    return CZrPointerInput::current();
}

void lookAgain()
{
    if (DrawingView* const view = currentWindow())
        view->fakeMouseMove();
}

bool sizesAnswer()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    // The order of the tests matters: the depth is checked before it serves as an index. Without a
    // throat or a level the answer is true.
    return !throat || calldepth >= CZrUserInputDocumentData::Levels ||
           !throat->inputData().levels[calldepth].isTakenApart;
}

bool zredCanDisplayDynInputContextMenu(ZrDynInput::DiCoordModifier& modifier)
{
    const CZrPointerInput* const boxes = CZrPointerInput::current();
    modifier = boxes ? boxes->offeredModifier() : ZrDynInput::NoModifier;
    return modifier != ZrDynInput::NoModifier;
}

DynInputPause::DynInputPause() : m_boxes(CZrPointerInput::current())
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    // The boxes belong to a document that may be closed during the pause; the destructor asks the
    // watcher before it touches the pointer.
    m_watcher.setDocToWatch(globals ? globals->document() : nullptr, true);
    if (m_boxes)
        m_boxes->saveState(&m_state);
}

DynInputPause::~DynInputPause()
{
    if (m_boxes && !m_watcher.isDestroyed())
        m_boxes->restoreState(&m_state);
}

[[maybe_unused]] static const bool followsMode = whenVariableChanges(L"DYNMODE", [] {
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || getSysVarInt(L"DYNMODE") > 0)
        return; // the pointer's next movement shows it
    // Goes to the parts directly, because current() gives null once DYNMODE has turned the boxes
    // off, and they would stay on the screen.
    globals->part<CZrPointerInput>().hide();
    globals->part<CZrDimensionInput>().hide();
});

[[maybe_unused]] static const bool makesRoom = snapTipIsDue.follow([] {
    if (CZrDynInput* const boxes = zredGetCurDynInputManager())
        boxes->refresh();
});
[[maybe_unused]] static const bool takesTips = snapTipIsDrawn.follow([](bool& standsAlone) {
    const CZrDynInput* const boxes = zredGetCurDynInputManager();
    // A tip is merged only if boxes exist, are enabled and TOOLTIPMERGE isn't 0.
    standsAlone = !boxes || !boxes->isEnabled() || !getSysVarInt(L"TOOLTIPMERGE");
});
