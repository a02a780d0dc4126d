/*
 * Freezes, thaws, resets or restyles layers for chosen viewports instead of the whole drawing.
 * vplayerCmd asks for an option, runs the matching row of routines and asks again until no row
 * matches or the user cancels. Layers and viewports are collected first; then change opens the
 * viewports and edits what is frozen there, or override opens the layers and writes their look for
 * each viewport. An empty list at either question ends the routine with nothing changed.
 * freezeInViewports and zredVPLayer reach the same work without questions.
 */
#include "properties/viewport_layers.h"

#include <algorithm>
#include <functional>
#include <set>
#include <string>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "display/display_queue.h"
#include "layouts/plot_style_names.h"
#include "properties/layer_names.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/space_switch.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int kSheet = 1; // the number of a layout's own viewport

// --- Which viewports

ZrDbObjectId currentViewport()
{
    // Inside a viewport its entity is known at once. On the sheet the layout's viewports are
    // searched for the one numbered 1, and the result is null if none can be opened.
    if (!GetCurVP()->isPaperspace())
        return GetCurVP()->vportEntityId();
    const ZrDbObjectPointer<ZrDbLayout> layout(zrdbLayoutManager()->findActiveLayout(false, curDwg));
    if (layout)
        for (const ZrDbObjectId id : layout->getViewportArray())
            if (const ZrDbObjectPointer<ZrDbViewport> entity(id); entity && entity->number() == kSheet)
                return id;
    return {};
}

// On the sheet; afterwards the user is where he was. An outline stands for the viewport that it clips.
ZrDbObjectIdArray pickViewports()
{
    ZrDbObjectIdArray picked;
    const bool wasInside = !GetCurVP()->isPaperspace();
    if (wasInside && !enterSheetOfLayout())
        return picked;
    // Set up only after the sheet was entered, and run on every return below, so an empty
    // selection also brings the user back into the model.
    const ZrScopeGuard back([&] {
        if (wasInside)
            enterModel();
    });
    ZrEidSelHandler selector;
    constexpr int allElse = RejectBit::ForEditing | RejectBit::NoViewport;
    if (selector.MakeEntitySelection(SelectionFlag::InSpace, allElse) < 1)
        return picked;
    // The selector only gives a count here; the objects themselves are read from the document's
    // previous selection.
    for (const ent_id& each : documentSelections()->previous) {
        // A null id means that the object is no outline, so it is tried as a viewport itself. What
        // doesn't open as one is left out.
        const ZrDbObjectId clipped = zrdbLayoutManager()->getNonRectVPIdFromClipId(each.entity);
        const ZrDbObjectId id = clipped.isNull() ? ZrDbObjectId(each.entity) : clipped;
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport)
            picked.append(id);
    }
    return picked;
}

enum class Layouts { Current, All }; // of which "all" viewports are

bool isSheet(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    return viewport && viewport->number() == kSheet;
}

// "All" are those of the whole drawing, or of the sheet before the user, who may have thought of the others.
void tellOtherSheets(const ZrDbObjectIdArray& viewports, unsigned message)
{
    const ZrDbObjectId shown = zrdbLayoutManager()->findActiveLayout(true);
    // A layout with several viewports is named once, and the names come out sorted.
    std::set<std::wstring> others;
    for (const ZrDbObjectId id : viewports) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id);
        // The sheet's own viewport doesn't count, or a layout would be named that has no view of
        // the model among those given.
        if (!viewport || viewport->number() == kSheet)
            continue;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(viewport->ownerId());
        const ZrDbObjectPointer<ZrDbLayout> layout(space ? space->getLayoutId() : ZrDbObjectId());
        if (layout && layout->objectId() != shown)
            others.insert(layout->getLayoutName().c_str());
    }
    std::wstring names;
    // Two layouts A and B give "A, B": the comma comes only before a name that isn't the first.
    for (const std::wstring& each : others)
        names += (names.empty() ? L"" : L", ") + each;
    if (!others.empty() && muttering())
        say(message, names.c_str());
}

// "All" are those that show the model: frames and notes on the sheet itself stay as they are.
ZrDbObjectIdArray askViewports(Layouts layouts, bool withSheets = false)
{
    // If no word matches, as after a cancel, the list stays empty and callers do nothing.
    const Answer which = askWord(Message::AskViewports, {.byDefault = L"Current"});
    if (which.is(L"Select"))
        return pickViewports();
    ZrDbObjectIdArray chosen;
    const ZrDbObjectId current = currentViewport();
    const bool isAll = which.is(L"All") || which.is(L"eXcept");
    // The caller decides how far "all" reaches: the whole drawing or the layout that is shown.
    // Sheets themselves join only if withSheets is set, as for thawing.
    if (isAll)
        for (const ZrDbObjectId id :
             layouts == Layouts::All ? curDwg->getViewportArray() : viewportsOfLayout())
            if (withSheets || !isSheet(id))
                chosen.append(id);
    // On the sheet the current one is the sheet's own viewport, which may have been left out
    // above, hence the test before the index is used.
    if (which.is(L"eXcept") && chosen.contains(current))
        chosen.removeAt(chosen.indexOf(current));
    if (which.is(L"Current") && !current.isNull())
        chosen.append(current);
    // On the sheet "Current" means the sheet itself, not a view of the model, so this is pointed
    // out.
    if (which.is(L"Current") && GetCurVP()->isPaperspace())
        sayLoss(Message::SheetIsCurrent);
    if (isAll && layouts == Layouts::Current)
        tellOtherSheets(curDwg->getViewportArray(), Message::OtherSheetsStay);
    return chosen;
}

// --- What happens to layers there

void freeze(ZrDbViewport& viewport, const ZrDbObjectIdArray& layers)
{
    viewport.freezeLayersInViewport(layers);
}

void thaw(ZrDbViewport& viewport, const ZrDbObjectIdArray& layers)
{
    viewport.thawLayersInViewport(layers);
}

// As they are in new viewports.
void reset(ZrDbViewport& viewport, const ZrDbObjectIdArray& layers)
{
    // Each layer goes by its own default for new viewports: those frozen by default are hidden,
    // the others shown.
    ZrDbObjectIdArray hidden, seen;
    for (const ZrDbObjectId id : layers)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id); layer) {
            (layer->VPDFLT() ? hidden : seen).append(id);
            // The layer is open for reading only and is upgraded just when there is something to
            // remove. If the upgrade fails, its overrides stay, but it is still frozen or thawed.
            if (layer->hasOverrides(viewport.objectId()) && layer->upgradeOpen() == Zorv::eOk)
                layer->removeViewportOverrides(viewport.objectId());
        }
    freeze(viewport, hidden);
    thaw(viewport, seen);
}

using Change = void (*)(ZrDbViewport&, const ZrDbObjectIdArray&);

// On the sheet that is shown the ones on locked layers stay as they are; those of others follow all the same.
void change(const ZrDbObjectIdArray& viewports, const ZrDbObjectIdArray& layers, Change how)
{
    const ZrDbObjectIdArray shown = viewportsOfLayout();
    int locked = 0;
    for (const ZrDbObjectId id : viewports) {
        ZrDbViewport* viewport = nullptr;
        Zorv::ErrorStatus status = zrdbOpenObject(viewport, id, ZrDb::kForWrite);
        // Here the status stays a failure, so the viewport is counted and skipped below. In the
        // other branch the forced open replaces the status, and the change goes on if that
        // succeeds.
        if (status == Zorv::eOnLockedLayer && shown.contains(id) && !isTileModeOn())
            ++locked;
        else if (status == Zorv::eOnLockedLayer)
            status = zrdbForceOpenObjectOnLockedLayer(viewport, id);
        if (status != Zorv::eOk)
            continue;
        // The viewport was opened by hand, so it must be closed by hand once the change is made.
        how(*viewport, layers);
        viewport->close();
    }
    if (locked)
        sayLoss(Message::ViewportsAreLocked, locked);
}

// Says so of the first one only.
void warnOfHidden(const ZrDbObjectIdArray& layers)
{
    // An EXPERT of 2 or more silences the warning.
    constexpr int wantsNoWarnings = 2;
    if (getSysVarInt(L"EXPERT") >= wantsNoWarnings)
        return;
    // Thawing a layer in a viewport doesn't show it while it is frozen or off in the whole
    // drawing.
    for (const ZrDbObjectId id : layers)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
            layer && (layer->isFrozen() || layer->isOff())) {
            sayLoss(layer->isFrozen() ? Message::IsFrozenEverywhere : Message::IsOffEverywhere,
                    layer->getName());
            return;
        }
}

void changeLayers(Change how)
{
    // The routine itself selects the question, by comparing function pointers. A new Change would
    // fall into the last case and be asked for as a reset.
    const ZrDbObjectIdArray layers = how == freeze ? askLayersOrObjects(Message::AskLayersToFreeze)
                                     : how == thaw
                                         ? askLayers(Message::AskLayersToThaw, {}) // they aren't seen
                                         : askLayersOrObjects(Message::AskLayersToReset);
    // Without layers the viewports aren't asked for. Only thawing includes the sheets, so that a
    // layer frozen on a sheet can be brought back by "All".
    const ZrDbObjectIdArray viewports =
        layers.isEmpty() ? ZrDbObjectIdArray() : askViewports(Layouts::All, how == thaw);
    if (viewports.isEmpty())
        return;
    if (how == thaw)
        warnOfHidden(layers);
    change(viewports, layers, how);
    synchZorvDisplay(true); // what each view says there would push the next line out of sight
    tellOtherSheets(viewports, Message::OtherSheetsToo);
}

// --- What layers look like there

using Layer = ZrDbLayerTableRecord;
using Override = std::function<void(Layer& layer, ZrDbObjectId viewport)>;

// The value is asked for by the caller beforehand; this finds the layers and viewports and applies
// it to each pair. "All" covers only the layout that is shown, unlike in changeLayers.
void override(const Override& apply)
{
    const ZrDbObjectIdArray layers = askLayersOrObjects(Message::AskLayersOrPick);
    if (layers.isEmpty())
        return;
    const ZrDbObjectIdArray viewports = askViewports(Layouts::Current);
    // With no viewports the list of layers is emptied too, so that none is opened for writing in
    // vain.
    for (const ZrDbObjectId id : viewports.isEmpty() ? ZrDbObjectIdArray() : layers)
        if (const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite); layer)
            for (const ZrDbObjectId viewport : viewports)
                apply(*layer, viewport);
}

void overrideColour()
{
    ZrCmColor wanted = ZrCmEntityColor(ZrCm::kNone);
    if (!askColour(Message::AskLayerColour, wanted, {.takesLogical = false, .takesNegative = true}).isGiven())
        return;
    // A negative index is accepted, but only its size counts: -3 sets colour 3.
    if (wanted.isByIndex() && wanted.colorIndex() < 0)
        wanted.setColorIndex(static_cast<short>(-wanted.colorIndex()));
    override([&](Layer& layer, ZrDbObjectId viewport) { layer.setColor(wanted, viewport); });
}

void overrideLinetype()
{
    // An empty result means that no linetype was chosen, and then the layers aren't asked for
    // either.
    if (const auto wanted = askLinetype(Message::AskLayerLinetype, L"Continuous"))
        override([&](Layer& layer, ZrDbObjectId viewport) { layer.setLinetypeObjectId(*wanted, viewport); });
}

void overrideWeight()
{
    if (const auto wanted = askLineWeight(Message::AskLayerWeight))
        override([&](Layer& layer, ZrDbObjectId viewport) { layer.setLineWeight(*wanted, viewport); });
}

// Drawings that take plot styles from colours have none by name.
void overridePlotStyle()
{
    if (activeHeader()->plotStyleMode())
        return;
    ZrString name = L"Normal";
    if (plotStyleNamePrompt(name) < 0)
        return;
    // The name has to be in the dictionary before its id can be looked up there, and the layers
    // store the id.
    addUniqueToPlotStyleNameDictionary(name);
    const ZrDbObjectPointer<ZrDbDictionary> names(curDwg->plotStyleNameDictionaryId());
    ZrDbObjectId style;
    if (names && names->getAt(name, style) == Zorv::eOk)
        override([&](Layer& layer, ZrDbObjectId viewport) { layer.setPlotStyleName(style, viewport); });
}

void overrideTransparency()
{
    if (const auto wanted = askTransparency(Message::AskTransparency))
        override([&](Layer& layer, ZrDbObjectId viewport) { layer.setTransparency(*wanted, viewport); });
}

void removeOverrides()
{
    // Each word is paired with the member function that removes that override. All share one
    // signature, so a single call through the pointer serves every row.
    constexpr std::pair<const wchar_t*, Zorv::ErrorStatus (Layer::*)(ZrDbObjectId)> removals[] = {
        {L"Color", &Layer::removeColorOverride},
        {L"Ltype", &Layer::removeLinetypeOverride},
        {L"LWeight", &Layer::removeLineWeightOverride},
        {L"Pstyle", &Layer::removePlotStyleOverride},
        {L"TRansparency", &Layer::removeTransparencyOverride},
        {L"All", &Layer::removeViewportOverrides}};
    const Answer answer = askWord(Message::AskOverrideToRemove, {.isNeeded = true});
    if (const auto* const removal = answer.rowIn(removals))
        override([&](Layer& layer, ZrDbObjectId viewport) { (layer.*removal->second)(viewport); });
}

// --- The other options

// Hidden in all viewports, those to come included, until the user thaws them in one.
void makeFrozen()
{
    // The default only concerns viewports made later. Those that exist are therefore frozen one by
    // one, except the sheets' own, where the new layers stay visible.
    const ZrDbObjectIdArray layers = askNewLayers();
    for (const ZrDbObjectId id : layers)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite); layer)
            layer->setVPDFLT(true);
    change(curDwg->getViewportArray(), layers, [](ZrDbViewport& viewport, const ZrDbObjectIdArray& made) {
        if (viewport.number() != kSheet)
            freeze(viewport, made);
    });
}

void setDefault()
{
    // Changes only the default of the layers. Existing viewports keep what they show until Reset
    // applies it to them.
    const ZrDbObjectIdArray layers = askLayersOrObjects(Message::AskLayersOrPick);
    if (layers.isEmpty())
        return;
    const Answer answer = askWord(Message::AskNewDefault, {.byDefault = L"Thawed"});
    if (!answer.isOption())
        return;
    for (const ZrDbObjectId id : layers)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite); layer)
            layer->setVPDFLT(answer.is(L"Frozen"));
}

void list()
{
    // Only the viewports that the user picks are listed, each with its number and the names of the
    // layers frozen in it.
    for (const ZrDbObjectId id : pickViewports())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport) {
            say(Message::FrozenLayersOf, viewport->number());
            for (const ZrDbObjectId layer : viewport->getFrozenLayerList())
                aprintf(L"  %s\n", ZrDbSymbolUtilities::getSymbolName(layer));
        }
}

// The words must agree with the options that the questions offer: an answer without a row here
// ends the command. The lambdas bind the kind of change, since a routine takes no arguments.
constexpr std::pair<const wchar_t*, void (*)()> routines[] = {
    {L"Newfrz", makeFrozen},
    {L"Vpvisdflt", setDefault},
    {L"?", list},
    {L"Color", overrideColour},
    {L"Ltype", overrideLinetype},
    {L"LWeight", overrideWeight},
    {L"Pstyle", overridePlotStyle},
    {L"TRansparency", overrideTransparency},
    {L"Freeze", [] { changeLayers(freeze); }},
    {L"Thaw", [] { changeLayers(thaw); }},
    {L"Reset", [] { changeLayers(reset); }},
    {L"REMoveoverrides", removeOverrides},
};
} // namespace

void freezeInViewports(const ZrDbObjectIdArray& viewports, const ZrDbObjectIdArray& layers)
{
    change(viewports, layers, freeze);
}

void vplayerCmd()
{
    if (!curDwg)
        return;
    const bool isModel = isTileModeOn();
    // Three forms of one question: in the model the one for new layers, on a layout one with or
    // without plot styles, as the drawing uses them by name or not.
    const unsigned question = isModel                           ? Message::AskNewLayerOption
                              : activeHeader()->plotStyleMode() ? Message::AskViewportLayerOptionNoStyles
                                                                : Message::AskViewportLayerOption;
    if (!isModel)
        keepViewsOfViewports(); // the sheet gets its entity
    for (;;) {
        const Answer answer = askWord(question);
        const auto* const routine = answer.rowIn(routines);
        if (!routine)
            return;
        routine->second();
        // A cancel within a routine ends the whole command, not just that option.
        if (cancel())
            return;
        synchZorvDisplay(true); // what that says stands before the next question
    }
}

Zorv::ErrorStatus zredVPLayer(const ZrDbObjectId& id, const ZrArray<ZrDbObjectId>& layers,
                              ZrDb::VpFreezeOps operation)
{
    // Indexed by the operation, so the order must follow the enumeration: freeze, thaw, reset. The
    // range check below has to come before the index is used.
    constexpr Change changes[] = {freeze, thaw, reset};
    if (id.isNull() || id.database() != curDwg || operation < ZrDb::kVpFreeze || operation > ZrDb::kVpReset)
        return Zorv::eBadArgument;
    // Tested after the arguments, so bad ones are reported as such in the model, too.
    if (isTileModeOn())
        return Zorv::eNothingThere;
    const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
    // An object that is no viewport counts as a bad argument; other failures to open are passed on
    // as they are. Unlike in change, no locked layer is overridden.
    if (!viewport)
        return viewport.openStatus() == Zorv::eNotThatClass ? Zorv::eBadArgument : viewport.openStatus();
    changes[operation](*viewport, layers);
    return Zorv::eOk;
}
