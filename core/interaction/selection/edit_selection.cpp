#include "selection/ZrEidSelHandler.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbViewport.h"
#include "input/ZrEdCompletable.h"
#include "selected/document_selections.h"
#include "selected/private/set_state.h"
#include "selection/erase.h"
#include "viewports/layout_viewports.h"

// A viewport and the object that is its border are one to users.
static void completeViewports(SSet& objects)
{
    if (!workingInPaperSpace())
        return;
    for (const ZrDbObjectId id : viewportsOfLayout()) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id);
        const ZrDbObjectId outline = zr::outlineOfView(viewport.object());
        if (outline.isErased())
            continue;
        if (objects.find(outline) >= 0)
            objects.add(id);
        else if (objects.find(id) >= 0)
            objects.add(outline, true);
    }
}

int ZrEidSelHandler::MakeEntitySelection(int flags, int rejectMask, const ZrEntitySelectorPrompts& prompts,
                                         ZrSelectionPreview* preview)
{
    const ZrEdCompletable::CompletableSelectionScope canEnd;
    SSet selected;
    const int count = MakeSelectionSet(selected, flags, rejectMask, prompts, preview);
    ZrDocGlobals* const globals = GetDocGlobals();
    if (count > 0 && globals) {
        if ((flags & Editing) == Editing)
            completeViewports(selected);
        DocumentSelections& selections = *documentSelections();
        oeidsel();
        selections.previous = std::move(selected);
        if (flags & SelectionFlag::KeepsHighlight)
            documentSelections()->lit.push_back(documentSelections()->previous);
    }
    return count;
}

bool EditedObjects::select(const wchar_t* modeString, int flags)
{
    ZrEntitySelectorPrompts prompts;
    prompts.modeString = modeString;
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing | flags, RejectBit::ForEditing,
                                              prompts) < 1)
        return false;
    SSet::operator=(documentSelections()->previous);
    return true;
}
