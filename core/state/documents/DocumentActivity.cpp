/*
 * Finds the activity record of the current document, or one constant record if there is none.
 */
#include "documents/DocumentActivity.h"

#include "application/script_host.h"
#include "application/ZrDocGlobals.h"

const DocumentActivity& activity()
{
    // Without a document, isAutomatic() is therefore true and userAnswers() false.
    static const DocumentActivity nobody{.programAnswers = true};
    return GetDocGlobals() ? activityOf(*GetDocGlobals()) : nobody;
}

DocumentActivity& activityOf(ZrDocGlobals& document)
{
    return document.part<DocumentActivity>();
}

bool isScripted()
{
    return scriptHost() || activity().scriptAnswers;
}

bool isDragged()
{
    return GetDocGlobals() && GetDocGlobals()->GetIsDragging();
}
