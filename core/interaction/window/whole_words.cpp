/*
 * Passes a whole word to the command line's input buffer in one go, but only if the drawing window
 * has the focus and nothing could want the single keys.
 */
#include "window/whole_words.h"

#include "application/message_hooks.h"
#include "commandline/ZrApInputBufferImp.h"
#include "dynamicinput/CZrDynInput.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "input/text_editing.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/dynamic_input_mode.h"
#include "requests/ZrGiTransientInputRouter.h"
#include "selection/sub_selection.h"
#include "window/ZrApViewImp.h"

namespace
{

bool isAnyHeld()
{
    using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;
    // With one of these down, typed characters could mean something else than plain text.
    return isKeyPressed(zr::Key::Shift) || isKeyPressed(zr::Key::Control) || isKeyPressed(zr::Key::Alt) ||
           isKeyPressed(zr::Key::Space);
}

// Who sees keys before the command line does, and may take them.
bool areKeysHeard(const ZrApViewImp& view)
{
    // This and the rollover engine may be null; then they count as not listening.
    const ZrGiTransientInputRouter* const transients = ZrGiTransientInputRouter::current();
    const ZrRolloverHighlightingEngine* const rollover = rolloverOf(view.document());
    return view.activeTool() || (rollover && rollover->isCycling()) || TextEditingScope::isActive() ||
           dynamicInputMode() > 0 || (transients && transients->hasInputTransient()) || subSelectListens() ||
           doHooksSeeKeys();
}

} // namespace

bool typeWord(std::wstring_view word)
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    ZrApInputBufferImp* const line = ZrApInputBufferImp::getImp(ZrApViewImp::commandLineInputBuffer());
    // The tests stop at the first that fails, so the word is queued only if all hold. The buffer's
    // own answer decides the rest.
    return view && line && view->hasFocus() && !isAnyHeld() && !areKeysHeard(*view) &&
           line->onWordQueue(word);
}
