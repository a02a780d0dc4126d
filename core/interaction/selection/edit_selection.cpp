#include "selection/ZrEidSelHandler.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbViewport.h"
#include "input/ZrEdCompletable.h"
#include "selected/document_selections.h"
#include "selected/private/set_state.h"
#include "selection/erase.h"
#include "throat/command_state.h"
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

// All others ask further, and need objects for it: what a script or a program has behind an empty selection
// would begin commands of its own, "C" CIRCLE.
static bool doesWithoutObjects()
{
    static constexpr const wchar_t* commands[] = {
        // that ask nothing more
        L"-BLOCK", L"BLOCK", L"BREP", L"CONVERT", L"CONVERTPOLY", L"CONVTONURBS", L"CONVTOSOLID",
        L"CONVTOSURFACE", L"COPYBASE", L"COPYCLIP", L"CUTBASE", L"CUTCLIP", L"CVSHOW", L"EXPLODE", L"-GROUP",
        L"GROUP", L"INTERSECT", L"JOIN", L"LGSCONVERT", L"LIST", L"MASSPROP", L"PLANESURF", L"REGION",
        L"REVERSE", L"SELECT", L"SPLINE", L"SURFPATCH", L"SURFSCULPT", L"SURFUNTRIM", L"UNION", L"-WBLOCK",
        L"WBLOCK", L"XEDGES", L"ZOOM",
        // that go on all the same
        L"BHATCH", L"-BHATCH", L"BOUNDARY", L"-BOUNDARY", L"BPOLY", L"DVIEW", L"HATCH", L"-HATCH", L"-LAYER",
        L"MVIEW", L"VPLAYER"};
    return std::ranges::any_of(commands, zredIsCommandActive);
}

int ZrEidSelHandler::MakeEntitySelection(int flags, int rejectMask, const ZrEntitySelectorPrompts& prompts,
                                         ZrSelectionPreview* preview)
{
    const ZrEdCompletable::CompletableSelectionScope canEnd;
    SSet selected;
    if (!(flags & SelectionFlag::MayFindNothing) && !doesWithoutObjects())
        flags |= SelectionFlag::NeedsObjects;
    const int count = MakeSelectionSet(selected, flags, rejectMask, prompts, preview);
    if (hasFoundNothing() && !(flags & SelectionFlag::MayFindNothing))
        noteShortfall(); // the command won't do anything
    if (hasFoundNothing() || hasRefused())
        missPrevious();
    ZrDocGlobals* const globals = GetDocGlobals();
    if (count > 0 && globals) {
        if ((flags & Editing) == Editing)
            completeViewports(selected);
        DocumentSelections& selections = *documentSelections();
        const bool isAsBefore = selections.leavesFrozen && selections.previous.ids() == selected.ids();
        selections.leavesFrozen = isAsBefore || hasLeftFrozen();
        oeidsel();
        selections.previous = std::move(selected);
        selections.hasMissed = false;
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
