#include "documents/DocumentCommands.h"
#include "application/ZrDocGlobals.h"

DocumentCommands* documentCommands()
{
    ZrDocGlobals* document = GetDocGlobals();
    return document ? &document->part<DocumentCommands>() : nullptr;
}
