#include "documents/quit.h"

#include "application/clean_up.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/save_drawing.h"

void quitcmd() {}

void zorv_crash(bool) {}

// Runs only when the program ends in disorder.
void edexit()
{
    cleanup_remove_entry(edexit);
    zorv_crash(true);
}
