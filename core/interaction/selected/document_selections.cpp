/*
 * Hands out the selections of the current document, empties them when its drawing is forgotten,
 * and takes the highlight off what a command selected.
 */
#include "selected/document_selections.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "regeneration/highlight.h"

DocumentSelections* documentSelections()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<DocumentSelections>() : nullptr;
}

// The entities end with their drawing.
[[maybe_unused]] static const bool forgets = onForgetDrawing([](ZrApDocImpDocument* document) {
    document->globals()->part<DocumentSelections>() = DocumentSelections();
});

void unmarkSelected()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections || selections->lit.empty())
        return;
    // The list is emptied before any drawing, so a second call finds nothing to do, even if this
    // one ends early.
    const std::vector<SSet> lit = std::exchange(selections->lit, {});
    if (!isAnythingHighlighted())
        return;
    // With nothing picked, whole sets can be drawn plain. Otherwise entries go one by one, since
    // those that are also picked must stay highlighted.
    if (selections->picked.is_empty()) {
        selections->previous.draw(false); // also single attributes
        for (const SSet& set : lit)
            set.draw(false);
        return;
    }
    for (const SSet& set : lit)
        for (const ent_id& each : set)
            if (selections->picked.find(each) < 0)
                highlightEntry(each, false);
}

constinit Notice<> pickedLookDifferent;
constinit Notice<const ZrDbObjectId&> objectIsLit;
