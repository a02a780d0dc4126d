/*
 * Carries the rest of a menu macro from one drawing to the next in a single shared slot:
 * holdMacroOf takes it out of the old throat, goOnWithMacroIn starts it in the new one. Each hold
 * replaces the one before.
 */
#include "opening/carried_macro.h"

#include <string>
#include <utility>

#include "documents/ZrApDocImpDocument.h"
#include "requests/CZrMenuData.h"
#include "throat/CCmdThroat.h"

static struct {
    std::wstring text;
    bool echoes = true;
} held;

void holdMacroOf(CCmdThroat& throat)
{
    CZrMenuData& macro = throat.menuData();
    held = {};
    if (!macro.hasCharacters())
        return;
    held = {macro.rest(), macro.echoes()};
    macro.replaceRest({});
    if (held.text.starts_with(L'\\')) // there the user names the drawing
        held.text.erase(0, 1);
}

void goOnWithMacroIn(const ZrApDocImpDocument* document)
{
    // Empties the slot before any test, so a null document discards the macro.
    const auto macro = std::exchange(held, {});
    CCmdThroat* const throat = document ? document->GetCmdThroat() : nullptr;
    if (!throat || macro.text.empty())
        return;
    throat->menuData().start(macro.text, macro.echoes, 0);
    throat->RunWhenIdle();
}
