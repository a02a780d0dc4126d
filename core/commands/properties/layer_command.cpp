#include "properties/layer_command.h"

#include <functional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/extensions.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/xref_layer_overrides.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "layouts/plot_style_names.h"
#include "properties/layer_deletion.h"
#include "properties/layer_filters.h"
#include "properties/layer_names.h"
#include "properties/layer_states.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/renaming.h"
#include "properties/ZrDbModificationPE.h"
#include "regeneration/layer_colours.h"
#include "selection/ZrEntitySelector.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrDbModificationPE, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(LayerCmdEvent, L"ZrEdCommandKeywordEventArgs", nullptr)

namespace
{
using Layer = ZrDbLayerTableRecord;
constexpr int options = InputControl::AllowNull | InputControl::MatchKeywords;

// The display follows once, after all changes.
struct OneRefresh {
    OneRefresh() { lockLcolor(); }
    ~OneRefresh() { unlockLcolor(); }
};

bool isCurrent(const Layer& layer)
{
    return activeHeader()->clayer() == layer.objectId();
}

void change(const std::function<void(Layer&)>& to)
{
    for (const ZrDbObjectId id : askLayers(Message::AskLayers, getSysVarString(L"CLAYER")))
        if (const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite); layer)
            to(*layer);
}

// By names, or by objects on them.
void show(const std::function<void(Layer&)>& to)
{
    for (const ZrDbObjectId id : askLayersOrObjects(Message::AskLayersOrPick))
        if (const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite); layer)
            to(*layer);
}

// --- New ones, and the current one

void setCurrentByObject()
{
    EntityPick pick;
    do {
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskObjectOnLayer)) != UDStatus::Value)
            return;
    } while (pick.entry.entity.isNull());
    const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
    if (!entity)
        return;
    const ZrString name = ZrDbSymbolUtilities::getSymbolName(entity->layerId());
    setSysVarString(L"CLAYER", name);
    aprintf(rcCoreMsg(Message::LayerIsCurrent), name);
}

enum class Hidden { Shown, Stays }; // what becomes of layers that are off

// The message that says why nothing can be drawn on it, or 0.
unsigned makeCurrent(const ZrString& name, bool makes, Hidden hidden)
{
    ZrDbObjectId id = layerNamed(name);
    if (id.isNull() && makes && !mayBeNewName(name))
        return Message::NameIsInvalid;
    if (id.isNull() && makes)
        id = makeLayer(name);
    {
        const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite);
        if (!layer || layer->isFrozen())
            return layer ? Message::LayerIsFrozen : Message::NoSuchLayer;
        if (hidden == Hidden::Shown)
            layer->setIsOff(false);
    }
    setSysVarString(L"CLAYER", name);
    return 0;
}

void setCurrent(bool makes, Hidden hidden = Hidden::Shown)
{
    for (;;) {
        ZrString name;
        if (!askSymbolName(makes ? Message::AskLayerToMake : Message::AskLayerToSet, name,
                           makes ? getSysVarString(L"CLAYER") : ZrString()))
            return;
        if (name.empty())
            return setCurrentByObject();
        const unsigned refusal = makeCurrent(name, makes, hidden);
        if (!refusal || !refuseAndAskAgain(ZrString::format(rcCoreMsg(refusal), name)))
            return;
    }
}

// --- Whether a layer is seen and can be changed

// Listeners hear of it before and after.
void modify(Layer& layer, ZrDbModificationPE::What what, bool hides)
{
    auto* const listener = extensionOf<ZrDbModificationPE>(layer.objectId());
    if (listener)
        listener->willModify(layer, what);
    what == ZrDbModificationPE::Freezing ? layer.setIsFrozen(hides) : layer.setIsOff(hides);
    if (listener)
        listener->hasModified(layer, what);
}

void turnOff(Layer& layer)
{
    if (isCurrent(layer) && getSysVarInt(L"EXPERT", 0) == 0 &&
        !yorn(ZrString::format(rcCoreMsg(Message::TurnCurrentOff), layer.getName()), 0))
        return;
    modify(layer, ZrDbModificationPE::Switching, true);
}

void turnOn(Layer& layer)
{
    if (layer.isFrozen())
        aprintf(rcCoreMsg(Message::StaysFrozen), layer.getName());
    modify(layer, ZrDbModificationPE::Switching, false);
}

void freeze(Layer& layer)
{
    if (isCurrent(layer))
        aprintf(rcCoreMsg(Message::CurrentNotFrozen), layer.getName());
    else
        modify(layer, ZrDbModificationPE::Freezing, true);
}

void thaw(Layer& layer)
{
    modify(layer, ZrDbModificationPE::Freezing, false);
}

// --- How its objects look

// A colour's number below zero also turns the layers off, one above turns them on.
void colour(Hidden hidden)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.GetColorPromptHelper(rcCoreMsg(Message::AskLayerColour), nullptr);
    ZrCmColor wanted;
    if (input.GetColor(ColourChoice::Negative, wanted) != UDStatus::Value)
        return;
    const bool hides = wanted.isByIndex() && wanted.colorIndex() < 0;
    if (hides)
        wanted.setColorIndex(static_cast<short>(-wanted.colorIndex()));
    change([&](Layer& layer) {
        layer.setColor(wanted);
        if (hidden == Hidden::Stays)
            return;
        if (hides)
            turnOff(layer);
        else if (wanted.isByIndex())
            layer.setIsOff(false);
    });
}

void linetype()
{
    if (const auto wanted = askLinetype(Message::AskLayerLinetype, L"Continuous"))
        change([&](Layer& layer) { layer.setLinetypeObjectId(*wanted); });
}

void weight()
{
    if (const auto wanted = askLineWeight(Message::AskLayerWeight, LineWeights::OfLayers))
        change([&](Layer& layer) { layer.setLineWeight(*wanted); });
}

void transparency()
{
    if (const auto wanted = askTransparency(Message::AskTransparency))
        change([&](Layer& layer) { layer.setTransparency(*wanted); });
}

void material()
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskLayerMaterial));
    ZrString name;
    ZrDbObjectId wanted;
    if (getMaterial(input, name, wanted, curDwg) == UDStatus::Value)
        change([&](Layer& layer) { layer.setMaterialId(wanted); });
}

// Only where drawings have named ones.
void plotStyle()
{
    ZrString name;
    if (curDwg->plotStyleMode() || plotStyleNamePrompt(name) != UDStatus::Value)
        return;
    addUniqueToPlotStyleNameDictionary(name);
    ZrDbObjectId style;
    if (const ZrDbObjectPointer<ZrDbDictionary> names(curDwg->plotStyleNameDictionaryId()); names)
        names->getAt(name, style);
    if (!style.isNull())
        change([&](Layer& layer) { layer.setPlotStyleName(style); });
}

// A new layer that looks as another one does.
void createLike()
{
    ZrString source, name;
    const auto isMissing = [](const ZrString& typed) {
        return layerNamed(typed).isNull() ? Message::NoSuchLayer : 0;
    };
    const auto isUnfit = [](const ZrString& typed) {
        return !layerNamed(typed).isNull() ? Message::LayerExists
               : !mayBeNewName(typed)      ? Message::NameIsInvalid
                                           : 0;
    };
    if (!askFittingName(Message::AskLayerToCopy, source, isMissing, getSysVarString(L"CLAYER")) ||
        !askFittingName(Message::AskLayerLike, name, isUnfit))
        return;
    const bool isHidden = yorn(rcCoreMsg(Message::AskHiddenInViewports), 0);
    if (cancel())
        return;
    const ZrDbObjectPointer<Layer> from(layerNamed(source)), made(makeLayer(name), ZrDb::kForWrite);
    if (!from || !made)
        return;
    made->setColor(from->color());
    made->setLinetypeObjectId(from->linetypeObjectId());
    made->setLineWeight(from->lineWeight());
    made->setTransparency(from->transparency());
    made->setPlotStyleName(from->plotStyleNameId());
    made->setMaterialId(from->materialId());
    made->setDescription(from->description());
    made->setIsPlottable(from->isPlottable());
    made->setIsOff(from->isOff());
    made->setIsFrozen(from->isFrozen());
    made->setIsLocked(from->isLocked());
    made->setVPDFLT(isHidden || from->VPDFLT());
    for (ZrDbLayerOverride here : from->overrides())
        if (here.viewport == GetCurVP()->vportEntityId())
            made->setOverrides(here);
    for (const ZrDbObjectId id : isHidden ? curDwg->getViewportArray() : ZrDbObjectIdArray())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport)
            viewport->freezeLayersInViewport({made->objectId()});
}

void plot()
{
    CZrGetUserInput input(options, rcCoreMsg(Message::PlotKeywords));
    input.prompt(rcCoreMsg(Message::AskPlots));
    const int answer = input.GetKeyword();
    if (answer > 0 || answer == UDStatus::Null)
        change([&](Layer& layer) { layer.setIsPlottable(answer != 2); });
}

enum class Description { Replaced, GoesOn };

void describe(Description now)
{
    ZrString text;
    if (!askText(now == Description::GoesOn ? Message::AskMoreDescription : Message::AskDescription, text))
        return;
    const ZrDbObjectIdArray layers = askLayers(Message::AskLayers, getSysVarString(L"CLAYER"));
    const bool replaces = now == Description::Replaced && std::ranges::any_of(layers, [](ZrDbObjectId id) {
                              const ZrDbObjectPointer<Layer> layer(id);
                              return layer && !layer->description().empty();
                          });
    if (replaces && !yorn(rcCoreMsg(Message::AskNewDescription), 0))
        return;
    for (const ZrDbObjectId id : layers)
        if (const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite); layer)
            layer->setDescription(now == Description::GoesOn ? layer->description() + text : text);
}

// Layers that came with a file, and that nobody has looked at yet.
ZrDbObjectIdArray newToTheUser()
{
    ZrDbObjectIdArray layers;
    for (SymUtil::Iterator each(SymUtil::kLayer, curDwg,
                                SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo, L"*");
         !each.done(); each.step())
        if (const ZrDbObjectPointer<Layer> layer(each.getRecordId()); layer && !layer->isReconciled())
            layers.append(each.getRecordId());
    return layers;
}

void reconcile()
{
    const ZrDbObjectIdArray waiting = newToTheUser();
    if (waiting.isEmpty()) {
        aprint(rcCoreMsg(Message::AllReconciled));
        return;
    }
    for (const ZrDbObjectId id : waiting)
        aprintf(L"\"%s\"\n", ZrDbSymbolUtilities::getSymbolName(id));
    for (const ZrDbObjectId id : askLayers(Message::AskLayersToReconcile, L"*"))
        if (waiting.contains(id))
            if (const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite); layer)
                layer->setIsReconciled(true);
}

// Layers of referenced drawings, which the user has made to look otherwise.
void resetReferences()
{
    using Override = ZrXRefLayerPropertyOverride;
    constexpr Override::Type kinds[] = {Override::kOn,           Override::kColor,
                                        Override::kLinetype,     Override::kLineweight,
                                        Override::kTransparency, Override::kPlot,
                                        Override::kPlotStyle,    Override::kFreeze,
                                        Override::kLock,         Override::kNewViewportFreeze,
                                        Override::kDescription};
    for (;;) {
        CZrGetUserInput input(options, rcCoreMsg(Message::ReferenceLookKeywords));
        input.prompt(rcCoreMsg(Message::AskOverrides));
        const int kind = input.GetKeyword();
        if (kind < 1)
            return;
        int count = 0;
        for (const ZrDbObjectId id : askLayers(Message::AskReferenceLayers, L"*"))
            count += (kind <= static_cast<int>(std::size(kinds))
                          ? Override::removeXRefLayerOverride(id, kinds[kind - 1])
                          : Override::removeXRefLayerOverrides(id)) == Zorv::eOk;
        if (cancel())
            return;
        aprintf(rcCoreMsg(Message::LayersAreReset), count);
    }
}

// --- The rest

void list()
{
    const ZrDbObjectIdArray layers = askLayers(Message::AskLayersToList, L"*");
    if (layers.isEmpty())
        return;
    aprint(rcCoreMsg(Message::ListedLayers));
    for (const ZrDbObjectId id : layers) {
        const ZrDbObjectPointer<Layer> layer(id);
        if (!layer)
            continue;
        const unsigned state = layer->isFrozen() ? Message::FrozenState
                               : layer->isOff()  ? Message::OffState
                                                 : Message::OnState;
        aprintf(L"%-18s %-6s %-1s %-1s  %-15s %-15s %s\n", ZrString::format(L"\"%s\"", layer->getName()),
                rcCoreMsg(state), layer->isLocked() ? rcCoreMsg(Message::LockedState) : ZrString(),
                layer->isPlottable() ? rcCoreMsg(Message::PlottedState) : ZrString(),
                BagVars::printColor(layer->color()),
                ZrString::format(L"\"%s\"", ZrDbSymbolUtilities::getSymbolName(layer->linetypeObjectId())),
                lineWeightText(layer->lineWeight()));
    }
    aprintf(rcCoreMsg(Message::CurrentLayer), getSysVarString(L"CLAYER"));
}

using Info = LayerCmdInfo;

// In the order of their keywords.
const struct {
    Info::Option option;
    void (*run)();
} routines[] = {
    {Info::List, list},
    {Info::Make, [] { setCurrent(true); }},
    {Info::Set, [] { setCurrent(false); }},
    {Info::New, [] { askNewLayers(); }},
    {Info::Rename, [] { renameSymbol(SymUtil::kLayer); }},
    {Info::On, [] { change(turnOn); }},
    {Info::Off, [] { show(turnOff); }},
    {Info::Colour, [] { colour(Hidden::Shown); }},
    {Info::Linetype, linetype},
    {Info::Lineweight, weight},
    {Info::Transparency, transparency},
    {Info::Plot, plot},
    {Info::Freeze, [] { show(freeze); }},
    {Info::Thaw, [] { change(thaw); }},
    {Info::Lock, [] { show([](Layer& layer) { layer.setIsLocked(true); }); }},
    {Info::Unlock, [] { show([](Layer& layer) { layer.setIsLocked(false); }); }},
    {Info::Description, [] { describe(Description::Replaced); }},
    {Info::Delete, [] { deleteLayers(askLayers(Message::AskLayersToDelete, {})); }},
    {Info::SetAlone, [] { setCurrent(false, Hidden::Stays); }},
    {Info::ColourAlone, [] { colour(Hidden::Stays); }},
    {Info::Reconcile, reconcile},
    {Info::State, layerStatesOption},
    {Info::Filter, layerFiltersOption},
    {Info::Material, material},
    {Info::PlotStyle, plotStyle},
    {Info::NewLike, createLike},
    {Info::MoreDescription, [] { describe(Description::GoesOn); }},
    {Info::ResetOverrides, resetReferences},
};

void runOption(int keyword)
{
    const auto& [option, run] = routines[keyword - 1];
    takeTypedLayers();
    run();
    LayerCmdEvent event({takeTypedLayers(), getSysVarInt(L"SHOWLAYERUSAGE", 0) == 1, keyword, option});
    zredSendCommandKeywordEvent(event);
}
} // namespace

void cchLAYER()
{
    if (!curDwg)
        return;
    aprintf(rcCoreMsg(Message::CurrentLayer), getSysVarString(L"CLAYER"));
    const OneRefresh refresh;
    for (;;) {
        CZrGetUserInput input(options, rcCoreMsg(Message::LayerOptions));
        input.prompt(rcCoreMsg(Message::AskLayerOption));
        const int option = input.GetKeyword();
        if (option < 1)
            return;
        runOption(option);
        if (cancel())
            return;
    }
}

void ccLAYER()
{
    cchLAYER();
}
