#include "application/say.h"

#include "application/alerts.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"

static void printAloud(const ZrString& text)
{
    const Aloud loss;
    aprint(text);
}

// In silence no question follows, which would begin a line of its own.
void tellLoss(const ZrString& text)
{
    printAloud(muttering() || text.ends_with(L"\n") ? text : text + L"\n");
}

static void tellAloud(const ZrString& text, void (*note)())
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || globals->messagesAreDisplayed()) // else somebody only tries whether it can be done
        note();
    printAloud(text);
}

void tellFailure(const ZrString& text)
{
    tellAloud(text, noteMistake);
}

void tellShortfall(const ZrString& text)
{
    tellAloud(text, noteShortfall);
}
