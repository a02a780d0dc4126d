#include "application/say.h"

#include "application/alerts.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"

void tellLoss(const ZrString& text)
{
    const Aloud loss;
    aprint(text);
}

static void tellAloud(const ZrString& text, void (*note)())
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || globals->messagesAreDisplayed()) // else somebody only tries whether it can be done
        note();
    tellLoss(text);
}

void tellFailure(const ZrString& text)
{
    tellAloud(text, noteMistake);
}

void tellShortfall(const ZrString& text)
{
    tellAloud(text, noteShortfall);
}
