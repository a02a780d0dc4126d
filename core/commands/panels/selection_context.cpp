/*
 * Lets panels read and change the looks of the picked objects, or the settings for new objects
 * when picked() returns null. Getters and setters ask picked() on each call which of the two is
 * meant. A change to objects passes through whenFree(), which may put it off until a running
 * command ends, and then changePicked(), which drops locked objects, locks the document and opens
 * the entities. One Watcher holds the context, clears its cached list of kinds and notifies its
 * listeners after selection, command, document and variable events, and starts a change that was
 * put off.
 */
#include "panels/selection_context.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "display/display_queue.h"
#include "documents/current_document.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrAxDocLock.h"
#include "grips/grips.h"
#include "modeler/solid.h"
#include "pal/tasks.h"
#include "panels/context_members.h"
#include "panels/layer_choices.h"
#include "panels/message_names.h"
#include "panels/value_types.h"
#include "panels/ZrDataItemHost.h"
#include "properties/layer_names.h"
#include "properties/shared_values.h"
#include "runtime/name_order.h"
#include "selected/document_selections.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_scope.h"
#include "variables/colour_text.h"

namespace
{
using Selection = ZrDiSelectionContext;
using Choices = std::vector<ZrDiChoice>;

// With a grip in the hand, or while he looks round, the user still sees them marked.
bool keepsPicked()
{
    // The depth must be exactly 1. A grip edit, pan or zoom that runs alone keeps the selection in
    // force, but with another command nested in it the depth is 2 and the selection no longer
    // counts.
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    return document && activity().commandDepth == 1 &&
           (document->isGripEditActive() || document->isCurrentCommandPanOrZoom());
}

// Null: new objects are meant. A click beside all objects has begun a window, but those that are picked stay
// so.
const SSet* picked()
{
    // The result points into the document's own selection, so it holds only until that changes. An
    // empty selection gives null as well, so callers that get a pointer can rely on at least one
    // entry.
    const DocumentSelections* const selections = documentSelections();
    const bool isAtPrompt = CCmdThroat::IsQuiescent() || activity().picksByWindow || keepsPicked();
    return selections && !selections->picked.is_empty() && isAtPrompt ? &selections->picked : nullptr;
}

// There is one slot: a second change put off before the first has run replaces it. The document is
// kept to make sure that the change isn't applied to what is picked in another drawing.
struct Postponed {
    std::function<void()> change;
    const ZrApDocument* document = nullptr;
} postponed;

// What runs with the picked objects ends first.
void whenFree(std::function<void()> change)
{
    if (!keepsPicked())
        return change();
    ZrApDocument* const document = currentDocument();
    // The slot must be filled before the string is sent, because the end of the running command is
    // what makes the Watcher look into it.
    postponed = {std::move(change), document};
    zrDocManagerPtr()->sendStringToExecute(document, L"\x3", true, false, false);
}

void doPostponed()
{
    // The slot is emptied before the change runs, so a command that ends meanwhile can't start the
    // same change twice. If the user has gone to another drawing or a command is running again,
    // the change is dropped and not tried later.
    const Postponed now = std::exchange(postponed, {});
    if (now.change && now.document == currentDocument() && CCmdThroat::IsQuiescent())
        now.change();
}

// One step for UNDO. Objects on locked layers stay as they are, and are picked no more.
void changePicked(const std::function<void(ZrDbEntity&, const ent_id&)>& change)
{
    // This may empty the selection, for instance when all that was picked is on locked layers, so
    // picked() has to be asked again afterwards. The argument true asks for the dialog that tells
    // how many were left out.
    ZrDataItemHost::GetDataItemHost()->getSelectionHost().removeNonEditableObjects(true);
    if (!picked())
        return;
    // A copy, so that the loop keeps valid iterators even if a change alters the live selection.
    // The document lock is taken before an entity is opened for writing and lasts to the end of
    // the function.
    const SSet objects = *picked();
    const ZrAxDocLock lock(curDwg, L"PROPERTIES");
    if (lock.lockStatus() != Zorv::eOk)
        return;
    // An entity that can't be opened is passed over and the rest still change. The pointer lives
    // for one round, so this loop holds none open when grips and display are renewed.
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity, ZrDb::kForWrite); entity)
            change(*entity, each);
    renewGrips();
    synchZorvDisplay(true);
    zredUpdateDataItems(true);
}

// Of what is picked, where it has one in common, or of new objects.
template <class Value, class OfEntity, class OfNew>
auto readsBoth(const Value& varied, const OfEntity& ofEntity, const OfNew& ofNew)
{
    // Captured by value, since the getter outlives the function that registers it. Objects on
    // layers A and B have no layer in common, so the Layer member yields its varied value, an
    // empty string.
    return [=]() -> Value {
        const SSet* const objects = picked();
        return objects ? sharedBy(*objects, ofEntity).value_or(varied) : ofNew();
    };
}

// Between commands a step of its own, too: U took it back together with the command before.
void changeForNewObjects(const std::function<void()>& change)
{
    // The optional is filled only between steps; then the scope lives until the return and
    // encloses the change. Otherwise the change runs without a scope of its own.
    std::optional<UndoScope> step;
    if (isBetweenSteps())
        step.emplace(L"PROPERTIES");
    change();
}

template <class Value, class ToNew>
auto writesBoth(const std::function<void(ZrDbEntity&, const Value&)>& toEntity, const ToNew& toNew)
{
    // The value is copied into the function given to whenFree(), because that may run after this
    // call has returned. The inner function and the branch for new objects run at once and can use
    // references.
    return [=](const Value& value) {
        if (picked())
            whenFree(
                [=] { changePicked([&](ZrDbEntity& entity, const ent_id&) { toEntity(entity, value); }); });
        else
            changeForNewObjects([&] { toNew(value); });
    };
}

ZrString nameOf(ZrDbObjectId record)
{
    return ZrDbSymbolUtilities::getSymbolName(record);
}

Choices namesOf(SymUtil::symEnumType kind)
{
    Choices choices;
    for (SymUtil::Iterator each(kind, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done(); each.step())
        choices.push_back({each.recordName(), each.recordName()});
    std::ranges::sort(choices, zr::comesBefore, &ZrDiChoice::text);
    return choices;
}

// Parts of a block keep what they have of their own.
bool isWhole(const ZrDbEntity& entity)
{
    // The setters of layer, colour and lineweight take this as their second argument: false for a
    // block reference, true for other entities.
    return !ZrDbBlockReference::cast(&entity);
}

void putOnLayer(const ZrString& name)
{
    const ZrDbObjectId layer = layerNamed(name);
    changePicked([=](ZrDbEntity& entity, const ent_id&) { entity.setLayer(layer, isWhole(entity)); });
    // Objects put on a layer that can't be seen vanish from the screen, so the user is told why.
    // The prompt is shown again because the message has come between.
    if (sightOf(layer) == LayerSight::Seen)
        return;
    tellIfHidden(layer);
    promptHooks.showPromptAgain();
}

// Refused: the list shows the one that is still in use.
void drawOnLayer(const ZrString& name)
{
    if (setSysVarString(L"CLAYER", name))
        return;
    // A frozen layer exists but can't be made current, so it gets a message of its own. Other
    // refusals, such as an unknown name, get the second one.
    sayLine(sightOf(layerNamed(name)) == LayerSight::Frozen ? Message::LayerIsFrozen
                                                            : Message::NoLayerToDrawOn,
            name);
    promptHooks.showPromptAgain();
    zredUpdateDataItems(true);
}

Choices lineWeights()
{
    // Three symbolic weights come first, then those with index 1 to 24, which makes 27 choices;
    // index 0 is left out. The values are ints because the LineWeight member is one.
    constexpr unsigned widths = 24;
    Choices choices;
    const auto add = [&](ZrDb::LineWeight weight) {
        choices.push_back({ZrDataItemFormatterHost().getLineWeightText(weight), static_cast<int>(weight)});
    };
    for (const ZrDb::LineWeight each : {ZrDb::kWidthByLayer, ZrDb::kWidthByBlock, ZrDb::kDefaultWidth})
        add(each);
    for (unsigned i = 1; i <= widths; ++i)
        add(ZrGiLineAttrUtils::zrgiIndexToLineWeight(i));
    return choices;
}

void addNames(ContextMembers<Selection>& members)
{
    members
        .add<ZrString>(L"Layer",
                       readsBoth(
                           ZrString(),
                           [](const ZrDbEntity& entity) { return std::optional(nameOf(entity.layerId())); },
                           ofVariable<ZrString>(L"CLAYER")),
                       [](const ZrString& name) {
                           // Not made with writesBoth(): moving objects looks the layer up once
                           // for all of them and may have to report a hidden layer, while CLAYER
                           // can refuse the name.
                           if (picked())
                               whenFree([=] { putOnLayer(name); });
                           else
                               changeForNewObjects([&] { drawOnLayer(name); });
                       })
        .called(Message::HatchLayer, 1)
        .from(layerChoices);
    members
        .add<ZrString>(
            L"Linetype",
            readsBoth(
                ZrString(),
                [](const ZrDbEntity& entity) { return std::optional(nameOf(entity.linetypeId())); },
                ofVariable<ZrString>(L"CELTYPE")),
            writesBoth<ZrString>(
                [](ZrDbEntity& entity, const ZrString& name) { entity.setLinetype(name.c_str()); },
                toVariable<ZrString>(L"CELTYPE")))
        .called(Message::ObjectLinetype, 3)
        .from([] { return namesOf(SymUtil::kLinetype); });
}

// Of a solid whose faces, edges or pieces are picked alone.
zr::PartLooks pickedLooks(const ZrDbEntity& entity, const ent_id& entry)
{
    // Null unless parts were picked and the entity is a solid. The result is then empty, which
    // callers take to mean the whole object. The list of parts is read only if hasParts() has
    // confirmed it.
    const ZrDb3dSolid* const solid = entry.hasParts() ? ZrDb3dSolid::cast(&entity) : nullptr;
    std::vector<ZrDbSubentId> parts;
    for (const subent_id& each : solid ? *entry.parts : std::vector<subent_id>())
        parts.push_back(each.id);
    return solid ? solid->looksOf(parts) : zr::PartLooks();
}

ZrCmColor colourOfPicked()
{
    // Call this only while picked() isn't null. One solid can contribute several colours, so they
    // are gathered here and not by readsBoth().
    const ZrCmColor varied(ZrCmEntityColor(ZrCm::kNone));
    std::optional<ZrCmColor> common;
    bool isCommon = true;
    const auto add = [&](const ZrCmColor& colour) {
        // Comparing with the previous colour is enough, as isCommon never becomes true again: red,
        // red, blue gives true, true, false. If no entity could be opened, common stays empty and
        // the varied colour is returned.
        isCommon &= !common || *common == colour;
        common = colour;
    };
    for (const ent_id& each : *picked())
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity) {
            const zr::PartLooks parts = pickedLooks(*entity, each);
            // A part whose colour is by layer shows the colour of its solid, so that one is
            // compared.
            for (const zr::PartLook& part : parts)
                add(part.colour.isByLayer() ? entity->color() : ZrCmColor(part.colour));
            if (parts.empty())
                add(entity->color());
        }
    return isCommon ? common.value_or(varied) : varied;
}

void colourPicked(const ZrCmColor& colour)
{
    changePicked([&](ZrDbEntity& entity, const ent_id& entry) {
        const zr::PartLooks parts = pickedLooks(entity, entry);
        if (parts.empty())
            return void(entity.setColor(colour, isWhole(entity)));
        // The cast holds because pickedLooks() returns parts for solids only. All looks of the
        // solid are copied, those of the picked parts changed and the whole set put back, so other
        // parts keep their colours.
        auto& solid = static_cast<ZrDb3dSolid&>(entity);
        zr::PartLooks looks = solid.partLooks();
        for (const zr::PartLook& part : parts)
            zr::lookFor(looks, part.kind, part.number).colour = colour.entityColor();
        solid.setPartLooks(looks);
    });
}

void addLooks(ContextMembers<Selection>& members)
{
    members
        .add<ZrCmColor>(
            L"Color", [] { return picked() ? colourOfPicked()
                                  : curDwg ? curDwg->cecolor()
                                           : ZrCmColor(); },
            [](const ZrCmColor& colour) {
                if (picked())
                    whenFree([=] { colourPicked(colour); });
                else
                    changeForNewObjects([&] { setSysVarString(L"CECOLOR", BagVars::printColor(colour)); });
            })
        .called(Message::HatchColour, 2);
    constexpr int varied = ZrDb::kWidthInPixels; // no object has it
    members
        .add<int>(
            L"LineWeight",
            readsBoth(
                varied,
                [](const ZrDbEntity& entity) { return std::optional(static_cast<int>(entity.lineWeight())); },
                ofVariable<int>(L"CELWEIGHT")),
            writesBoth<int>(
                [](ZrDbEntity& entity, int weight) {
                    entity.setLineWeight(static_cast<ZrDb::LineWeight>(weight), isWhole(entity));
                },
                toVariable<int>(L"CELWEIGHT")))
        .called(Message::ObjectLineWeight, 4)
        .from(lineWeights);
}

void selectionMembers(ZrRxMemberCollectionBuilder& builder, void*)
{
    ContextMembers<Selection> members(builder, L"General");
    addNames(members);
    addLooks(members);
}

ZrString kindOf(const ZrDbEntity& entity)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    // For anything but a block reference the id is null, no block is opened and the class name is
    // used. A reference to an ordinary block also gets its class name.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    return block && block->isFromExternalReference() ? ZrString(L"ZrDbXref") : ZrString(entity.isA()->name());
}

std::vector<ZrDiSelectedItem> selectedItems()
{
    std::vector<ZrDiSelectedItem> items;
    if (picked())
        for (const ent_id& each : *picked())
            if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity) {
                const ZrString kind = kindOf(*entity);
                // Kinds keep the order in which they first occur: line, circle, line gives line
                // with 2 and circle with 1. The cast to void gives both branches of the
                // conditional the same type.
                const auto known = std::ranges::find(items, kind, &ZrDiSelectedItem::typeName);
                known == items.end() ? items.push_back({kind, 1}) : void(++known->count);
            }
    return items;
}
} // namespace

ZR_RX_QUEUED_CLASS(ZrDiSelectionContext, L"ZrDiContext", nullptr, 0, nullptr, nullptr, selectionMembers)

bool ZrDiSelectionContext::subIsActive() const
{
    return picked();
}

const std::vector<ZrDiSelectedItem>& ZrDiSelectionContext::items() const
{
    // Built on the first question and kept until change() clears it. Whatever alters the selection
    // or the result of picked() must therefore lead to change(), or callers get the old kinds.
    if (!m_items)
        m_items = selectedItems();
    return *m_items;
}

void ZrDiSelectionContext::change()
{
    // The list is cleared before listeners are told, since they may ask for the items during
    // notify().
    m_items.reset();
    notify();
}

int ZrDiSelectionContext::selectedItemCount() const
{
    return static_cast<int>(items().size());
}

ZrDiSelectedItem ZrDiSelectionContext::selectedItem(int index) const
{
    // An index out of range throws. A negative one turns into a huge unsigned number and throws
    // too.
    return items().at(static_cast<std::size_t>(index));
}

namespace
{
class Watcher final : public ZrDiHostReactor
{
public:
    ZrDiSelectionContext selection;

private:
    void update(bool force) override
    {
        // Updates that aren't forced are ignored, so the cached list survives them.
        if (force)
            selection.change();
    }
    void pickfirstModified() override { selection.change(); }
    void commandEnded(const wchar_t*) override
    {
        selection.change();
        if (postponed.change)
            zr::callOnMainThread(doPostponed); // at the prompt
    }
    void documentActivated(ZrApDocument*) override { selection.change(); }
    void sysVarChanged(const wchar_t* name, bool) override
    {
        constexpr const wchar_t* shown[] = {L"CLAYER", L"CECOLOR", L"CELTYPE", L"CELWEIGHT", L"CVPORT"};
        // Turned into a ZrString so that the texts are compared and not two addresses.
        if (std::ranges::any_of(shown, [=](const wchar_t* each) { return ZrString(each) == name; }))
            selection.change();
    }
};

Watcher& watcher()
{
    static Watcher only;
    return only;
}
} // namespace

void addSelectionContext()
{
    ZrDataItemHost::GetDataItemHost()->addReactor(&watcher());
    ZrDiManager::getContextManager().addContext(L"SELECTION", &watcher().selection);
}

void removeSelectionContext()
{
    // The context goes first, so that it is never registered without the reactor that keeps it
    // current.
    ZrDiManager::getContextManager().removeContext(L"SELECTION");
    ZrDataItemHost::GetDataItemHost()->removeReactor(&watcher());
}
