// SPELL in a dialog of the host, which goes through the drawing with a ZrTextSpellingSearch of its own; and
// what the user wants to have checked.
#pragma once

#include "requests/host_dialogs.h"
#include "spellcheck/ZrTextSpellingSearch.h"

ZR_HOST_DIALOG(ZrApHostDialogSpellChk)

class ZrApSpellDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrTextSpellingSearch::Scope, scope, setScope, ZrTextSpellingSearch::EntireDrawing)
};

void askSpellSettings(); // in the host's dialog, or at the command line
