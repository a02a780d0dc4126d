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

// Else somebody only tries whether it can be done.
static bool isMeant()
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    return !globals || globals->messagesAreDisplayed();
}

void tellFailure(const ZrString& text)
{
    if (isMeant())
        noteMistake(text);
    printAloud(text);
}

void tellShortfall(const ZrString& text)
{
    if (isMeant())
        noteShortfall();
    printAloud(text);
}
