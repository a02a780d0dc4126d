#include "start/quit.h"

#include "application/clean_up.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/crash_save.h"
#include "files/save_drawing.h"
#include "scripting/selection_sets.h"
#include "throat/CCmdThroat.h"
#include "throat/lisp_requests.h"
#include "winemu/clipboard.h"

void quitcmd()
{
    if (CCmdThroat* throat = GetActiveCmdThroat(); throat && enableLisp())
        throat->bag()->olrequest(ListRequest::Quit, true);
    freeSelectionSets();
}

// Runs only when the program ends in disorder.
void edexit()
{
    cleanup_remove_entry(edexit);
    zorv_crash(true);
    EmptyClipboard(); // its files go, also when a terminal is closed
}
