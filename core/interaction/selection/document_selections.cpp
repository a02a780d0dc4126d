#include "selection/document_selections.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"

DocumentSelections* documentSelections()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<DocumentSelections>() : nullptr;
}

// The entities end with their drawing.
[[maybe_unused]] static const bool forgets = onForgetDrawing([](ZrApDocImpDocument* document) {
    document->globals()->part<DocumentSelections>() = DocumentSelections();
});
