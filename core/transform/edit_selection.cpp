/*
 * Lets the user select objects and hands them to editing commands. MakeEntitySelection replaces
 * the document's selection set, from which EditedObjects::select then fills itself.
 */
#include "transform/ZrEidSelHandler.h"

#include "application/ZrDocGlobals.h"
#include "selection/erase.h"

int ZrEidSelHandler::MakeEntitySelection(int flags, int rejectMask, const ZrEntitySelectorPrompts& prompts,
                                         ZrSelectionPreview* preview)
{
    // Gathered apart first, so that an empty or failed selection doesn't replace the document's
    // set.
    SSet selected;
    const int count = MakeSelectionSet(selected, flags, rejectMask, prompts, preview);
    ZrDocGlobals* const globals = GetDocGlobals();
    if (count > 0 && globals) {
        oeidsel();
        *globals->GetEntitySelectionSetPtr() = std::move(selected);
    }
    return count;
}

bool EditedObjects::select(const wchar_t* modeString)
{
    ZrEntitySelectorPrompts prompts;
    prompts.modeString = modeString;
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) < 1)
        return false;
    SSet::operator=(*GetDocGlobals()->GetEntitySelectionSetPtr());
    return true;
}
