#include "application/say.h"

#include "application/alerts.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"

void tellFailure(const ZrString& text)
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || globals->messagesAreDisplayed()) // else somebody only tries whether it can be done
        noteMistake();
    const Aloud failure;
    aprint(text);
}
