/*
 * Gives viewports on the sheet an outline made from an existing object or a newly drawn polyline,
 * and replaces, removes or switches the outlines they have. Whatever way an outline comes in,
 * accept() has to approve it before it is used. A null id stands for a choice the user gave up,
 * and the functions that receive an outline then change nothing. selectViewports() also serves the
 * options of MVIEW, taking a picked outline for its viewport.
 */
#include "views/sheet_outlines.h"

#include <algorithm>

#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbViewport.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"
#include "selection/refused_picks.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrEntitySelector.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tile_sets.h"
#include "viewports/viewport_outlines.h"
#include "views/sheet_command.h"
#include "views/viewport_edits.h"

namespace
{
using Viewport = ZrDbObjectPointer<ZrDbViewport>;

void erase(ZrDbObjectId object)
{
    // An object that can't be opened is passed over, so replaceOutline() may call this for a
    // viewport that had no outline.
    if (const ZrDbObjectPointer<ZrDbEntity> entity(object, ZrDb::kForWrite); entity)
        entity->erase();
}

ZrDbObjectId outlineOf(ZrDbObjectId id)
{
    const Viewport viewport(id);
    return viewport ? viewport->nonRectClipEntityId() : ZrDbObjectId();
}

std::vector<ZrDbObjectId> select()
{
    ZrEidSelHandler selector;
    std::vector<ZrDbObjectId> picked;
    constexpr int allElse = RejectBit::ForEditing | RejectBit::NoViewport;
    if (selector.MakeEntitySelection(SelectionFlag::InSpace, allElse) > 0)
        for (const ent_id& each : documentSelections()->previous)
            picked.push_back(each.entity);
    return picked;
}

// What can't be an outline is told.
bool accept(ZrDbObjectId object)
{
    const FailureText reason = whyNoOutline(object);
    if (reason)
        sayLine(reason);
    return !reason;
}

// Asks until an object fits. Null: the user picked none.
ZrDbObjectId pickOutline()
{
    EntityPick pick;
    // Both an empty pick and an unsuitable object are told to the user, and the question comes
    // again. The loop ends with an accepted object or without a pick.
    while (askObject(Message::AskOutline, pick).isGiven())
        if (pick.entry.entity.isNull()) {
            refuseEmptyPick(pick);
        } else if (accept(pick.entry.entity)) {
            return pick.entry.entity;
        }
    return {};
}

void close(ZrDbObjectId polyline)
{
    // Handles both kinds of polyline. The older one is closed only if it is still open, and other
    // objects stay as they are.
    const ZrDbObjectPointer<ZrDbEntity> entity(polyline, ZrDb::kForWrite);
    if (ZrDbPolyline* const line = ZrDbPolyline::cast(entity))
        line->setClosed(true);
    else if (ZrDb2dPolyline* const old = ZrDb2dPolyline::cast(entity); old && !old->isClosed())
        old->makeClosed();
}

// Enter closes it. Null: it can't enclose anything, or the user gave it up.
ZrDbObjectId drawClosedOutline()
{
    const ZrDbObjectId drawn = drawOutline();
    if (drawn.isNull())
        return {};
    // Closed before accept() looks at it, so that the finished outline is judged. If it is refused
    // or the user cancelled, the polyline is erased and leaves no trace in the drawing.
    close(drawn);
    if (!cancel() && accept(drawn))
        return drawn;
    erase(drawn);
    return {};
}

void makeViewportIn(ZrDbObjectId outline)
{
    // No area, no viewport: this also covers the null id of a pick or drawing that was given up.
    if (const auto area = areaOf(outline))
        clipViewport(newSheetViewport(*area), outline);
}

// VPCLIP

void replaceOutline(ZrDbObjectId id, ZrDbObjectId outline)
{
    if (outline.isNull())
        return;
    // Read before clipViewport() links the new outline, after which the old one could no longer be
    // found from the viewport.
    const ZrDbObjectId before = outlineOf(id);
    clipViewport(id, outline);
    erase(before);
}

void removeOutline(ZrDbObjectId id)
{
    const ZrDbObjectId outline = outlineOf(id);
    if (outline.isNull())
        return sayLine(Message::ViewportHasNoOutline);
    // The viewport lets go of its outline first, and the block closes it again before the outline
    // is erased.
    if (const Viewport viewport(id, ZrDb::kForWrite); viewport) {
        viewport->setNonRectClipOff();
        viewport->setNonRectClipEntityId({});
    }
    erase(outline);
}

void switchOutline(ZrDbObjectId id, bool isOn)
{
    const Viewport viewport(id, ZrDb::kForWrite);
    if (!viewport)
        return;
    if (viewport->nonRectClipEntityId().isNull())
        return sayLine(Message::ViewportHasNoOutline);
    // If the outline is already in the wanted state, the user is told so and nothing is written.
    if (viewport->isNonRectClipOn() == isOn)
        return sayLine(isOn ? Message::OutlineIsOn : Message::OutlineIsOff);
    isOn ? viewport->setNonRectClipOn() : viewport->setNonRectClipOff();
}

void clip(ZrDbObjectId viewport)
{
    EntityPick pick;
    const Answer answer = askObject(Message::AskClip, pick);
    const ZrDbObjectId picked = answer.isGiven() ? ZrDbObjectId(pick.entry.entity) : ZrDbObjectId();
    // A suitable object picked at the first question is used at once. An unsuitable or empty pick
    // leads to the same question as the Object keyword, while Enter draws a polygon. Of the
    // options left at the end, ON switches the outline on and any other switches it off.
    if (!picked.isNull() && accept(picked))
        replaceOutline(viewport, picked);
    else if (answer.isGiven() || answer.is(L"Object"))
        replaceOutline(viewport, pickOutline());
    else if (answer.isNothing() || answer.is(L"Polygonal"))
        replaceOutline(viewport, drawClosedOutline());
    else if (answer.is(L"Delete"))
        removeOutline(viewport);
    else if (answer.isOption())
        switchOutline(viewport, answer.is(L"ON"));
}

// An outline stands for its viewport. Null: neither.
ZrDbObjectId viewportOf(ZrDbObjectId picked)
{
    // The layout manager knows which viewport an outline clips. If it names none, the picked
    // object itself is tried, and opening it as a viewport decides.
    const ZrDbObjectId clipped = zrdbLayoutManager()->getNonRectVPIdFromClipId(picked);
    const ZrDbObjectId id = clipped.isNull() ? picked : clipped;
    return Viewport(id) ? id : ZrDbObjectId();
}
} // namespace

SheetViewports selectViewports()
{
    SheetViewports viewports;
    for (const ZrDbObjectId picked : select()) {
        const ZrDbObjectId id = viewportOf(picked);
        // Someone who selects both a viewport and its outline means one viewport, so an id already
        // in the list is left out.
        if (!id.isNull() && std::ranges::find(viewports, id) == viewports.end())
            viewports.push_back(id);
    }
    return viewports;
}

void makeViewportFromObject()
{
    makeViewportIn(pickOutline());
}

void makePolygonalViewport()
{
    makeViewportIn(drawClosedOutline());
}

void vpclipCmd()
{
    if (sheetIsOutOfReach())
        return;
    const SheetScope sheet;
    EntityPick pick;
    while (askObject(Message::AskViewportToClip, pick).isGiven()) {
        const ZrDbObjectId picked = pick.entry.entity; // null: nothing lies there
        // One viewport is clipped per command. An empty pick or another object gets a message, and
        // the question is repeated.
        if (const ZrDbObjectId viewport = viewportOf(picked); !picked.isNull() && !viewport.isNull())
            return clip(viewport);
        sayLine(Message::NotAViewport);
    }
}
