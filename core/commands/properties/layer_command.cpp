#include "properties/layer_command.h"

#include <algorithm>
#include <array>
#include <functional>
#include <tuple>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/extensions.h"
#include "database/plot_styles.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/xref_layer_overrides.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "input/refusals.h"
#include "input/symbol_request.h"
#include "layouts/plot_style_names.h"
#include "properties/layer_deletion.h"
#include "properties/layer_filters.h"
#include "properties/layer_names.h"
#include "properties/layer_states.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/renaming.h"
#include "properties/viewport_layers.h"
#include "properties/ZrDbModificationPE.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "regeneration/layer_colours.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "selection/refused_picks.h"
#include "selection/ZrEntitySelector.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrDbModificationPE, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(LayerCmdEvent, L"ZrEdCommandKeywordEventArgs", nullptr)

namespace
{
using Layer = ZrDbLayerTableRecord;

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

enum class Hidden { Shown, Stays }; // what becomes of layers that are off

// Why nothing can be drawn on it, if so.
FailureText makeCurrent(const ZrString& name, bool makes, Hidden hidden)
{
    ZrDbObjectId id = layerNamed(name);
    if (id.isNull() && makes && !mayBeNewName(name))
        return Message::NameIsInvalid;
    if (id.isNull() && makes) {
        id = makeLayer(name);
        tellIfNameHoldsOptions(name);
    }
    {
        const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite);
        if (!layer || layer->isFrozen())
            return layer ? Message::LayerIsFrozen : Message::NoSuchLayer;
        if (hidden == Hidden::Shown)
            layer->setIsOff(false);
    }
    return setSysVarString(L"CLAYER", name) ? FailureText() : Message::LayerIsOfReference;
}

void setCurrentByObject()
{
    EntityPick pick;
    while (pick.entry.entity.isNull()) {
        if (!askObject(Message::AskObjectOnLayer, pick, {.isChanged = false}).isGiven())
            return;
        if (pick.entry.entity.isNull())
            refuseEmptyPick(pick);
    }
    const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
    if (!entity)
        return;
    const ZrString name = ZrDbSymbolUtilities::getSymbolName(entity->layerId());
    if (const FailureText refusal = makeCurrent(name, false, Hidden::Stays))
        say(refusal, name);
    else
        say(Message::LayerIsCurrent, name);
}

void setCurrent(bool makes, Hidden hidden = Hidden::Shown)
{
    for (;;) {
        ZrString name;
        const Answer answer =
            makes ? askForName(Message::AskLayerToMake, name, {.byDefault = getSysVarString(L"CLAYER")})
                  : askForName(Message::AskLayerToSet, name);
        if (answer.isNothing())
            return setCurrentByObject();
        if (!answer.isGiven())
            return;
        const FailureText refusal = makeCurrent(name, makes, hidden);
        if (!refusal || !refuseAndAskAgain(refusal, name))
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
    if (isCurrent(layer) && getSysVarInt(L"EXPERT") == 0 &&
        !askYesNo({Message::TurnCurrentOff, layer.getName()}, false).is(L"Yes"))
        return;
    modify(layer, ZrDbModificationPE::Switching, true);
}

void turnOn(Layer& layer)
{
    if (layer.isFrozen())
        say(Message::StaysFrozen, layer.getName());
    modify(layer, ZrDbModificationPE::Switching, false);
}

void freeze(Layer& layer)
{
    if (isCurrent(layer))
        sayShortfall(Message::CurrentNotFrozen, layer.getName()); // programs freeze all others so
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
    ZrCmColor wanted = ZrCmEntityColor(ZrCm::kNone);
    if (!askColour(Message::AskLayerColour, wanted, {.takesLogical = false, .takesNegative = true}).isGiven())
        return;
    const bool hides = wanted.isByIndex() && wanted.colorIndex() < 0;
    if (hides)
        wanted.setColorIndex(static_cast<short>(-wanted.colorIndex()));
    int turnedOn = 0;
    const auto paint = [&](Layer& layer) {
        layer.setColor(wanted);
        if (hidden == Hidden::Stays || !wanted.isByIndex())
            return;
        if (hides)
            return turnOff(layer);
        turnedOn += layer.isOff();
        layer.setIsOff(false);
    };
    change(paint);
    if (turnedOn)
        say(Message::ColourTurnsOn, turnedOn);
}

void linetype()
{
    if (const auto wanted = askLinetype(Message::AskLayerLinetype, L"Continuous"))
        change([&](Layer& layer) { layer.setLinetypeObjectId(*wanted); });
}

void weight()
{
    if (const auto wanted = askLineWeight(Message::AskLayerWeight))
        change([&](Layer& layer) { layer.setLineWeight(*wanted); });
}

void transparency()
{
    if (const auto wanted = askTransparency(Message::AskTransparency))
        change([&](Layer& layer) { layer.setTransparency(*wanted); });
}

// Closed again before the answer changes it.
ZrDbObjectId ofCurrentLayer(ZrDbObjectId (Layer::*value)() const)
{
    const ZrDbObjectPointer<Layer> current(curDwg->clayer());
    return current ? (*current.*value)() : ZrDbObjectId();
}

void material()
{
    const ZrString now = materialName(ofCurrentLayer(&Layer::materialId), MaterialOf::Layer);
    ZrDbObjectId wanted;
    if (askMaterial(Message::AskLayerMaterial, now, wanted, MaterialOf::Layer))
        change([&](Layer& layer) { layer.setMaterialId(wanted); });
}

// Offered where drawings have named ones.
void plotStyle()
{
    ZrString name = plotStyleNameOf(ofCurrentLayer(&Layer::plotStyleNameId));
    if (plotStyleNamePrompt(name) != UDStatus::Value)
        return;
    const ZrDbObjectId style = zrdbPlotStyleNamed(*curDwg, name);
    if (style.isNull()) // ByLayer means nothing for a layer
        say(Message::LayerNeedsPlotStyle);
    else
        change([&](Layer& layer) { layer.setPlotStyleName(style); });
}

// A new layer that looks as another one does.
void createLike()
{
    ZrString source, name;
    const auto isMissing = [](const ZrString& typed) {
        return layerNamed(typed).isNull() ? Message::NoSuchLayer : FailureText();
    };
    const auto isUnfit = [](const ZrString& typed) {
        return !layerNamed(typed).isNull() ? Message::LayerExists
               : !mayBeNewName(typed)      ? Message::NameIsInvalid
                                           : FailureText();
    };
    if (!askForName(Message::AskLayerToCopy, source,
                    {.byDefault = getSysVarString(L"CLAYER"), .refusal = isMissing})
             .isGiven() ||
        !askForName(Message::AskLayerLike, name, {.refusal = isUnfit}).isGiven())
        return;
    const Answer hidden = askYesNo(Message::AskHiddenInViewports, false);
    if (hidden.isCancelled())
        return;
    const bool isHidden = hidden.is(L"Yes");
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
    if (isHidden)
        freezeInViewports(curDwg->getViewportArray(), {made->objectId()});
}

void plot()
{
    const Answer answer = askWord(Message::AskPlots, {.byDefault = L"Plot"});
    if (answer.isOption())
        change([&](Layer& layer) { layer.setIsPlottable(answer.is(L"Plot")); });
}

enum class Description { Replaced, GoesOn };

void describe(Description now)
{
    ZrString text;
    if (askText(now == Description::GoesOn ? Message::AskMoreDescription : Message::AskDescription, text)
            .isCancelled())
        return;
    const ZrDbObjectIdArray layers = askLayers(Message::AskLayers, getSysVarString(L"CLAYER"));
    const bool replaces = now == Description::Replaced && std::ranges::any_of(layers, [](ZrDbObjectId id) {
                              const ZrDbObjectPointer<Layer> layer(id);
                              return layer && !layer->description().empty();
                          });
    if (replaces && !askYesNo(Message::AskNewDescription, false).is(L"Yes"))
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
        say(Message::AllReconciled);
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
    constexpr std::pair<const wchar_t*, Override::Type> kinds[] = {{L"ON", Override::kOn},
                                                                   {L"Color", Override::kColor},
                                                                   {L"Ltype", Override::kLinetype},
                                                                   {L"LWeight", Override::kLineweight},
                                                                   {L"TRansparency", Override::kTransparency},
                                                                   {L"Plot", Override::kPlot},
                                                                   {L"PStyle", Override::kPlotStyle},
                                                                   {L"Freeze", Override::kFreeze},
                                                                   {L"LOck", Override::kLock},
                                                                   {L"Newfrz", Override::kNewViewportFreeze},
                                                                   {L"Description", Override::kDescription}};
    for (;;) {
        const Answer answer =
            askWord(curDwg->plotStyleMode() ? Message::AskOverridesNoStyles : Message::AskOverrides);
        if (!answer.isOption())
            return;
        const auto* const kind = answer.rowIn(kinds); // null: all
        int count = 0;
        for (const ZrDbObjectId id : askLayers(Message::AskReferenceLayers, L"*"))
            count += (kind ? Override::removeXRefLayerOverride(id, kind->second)
                           : Override::removeXRefLayerOverrides(id)) == Zorv::eOk;
        if (cancel())
            return;
        say(Message::LayersAreReset, count);
    }
}

// --- The rest

using Row = std::array<ZrString, 5>;

Row rowOf(const Layer& layer)
{
    const unsigned state = layer.isFrozen() ? Message::FrozenState
                           : layer.isOff()  ? Message::OffState
                                            : Message::OnState;
    return {ZrString::format(L"\"%s\"", layer.getName()),
            ZrString::format(L"%-6s %-1s %-1s", rcCoreMsg(state),
                             layer.isLocked() ? rcCoreMsg(Message::LockedState) : ZrString(),
                             layer.isPlottable() ? rcCoreMsg(Message::PlottedState) : ZrString()),
            BagVars::printColor(layer.color()),
            ZrString::format(L"\"%s\"", ZrDbSymbolUtilities::getSymbolName(layer.linetypeObjectId())),
            lineWeightText(layer.lineWeight()) + originOf(layer)};
}

// Each column is as wide as its longest text, unless that would push the others out of sight.
void print(const std::vector<Row>& rows)
{
    constexpr int widest = 60;
    std::array<int, std::tuple_size_v<Row> - 1> widths{};
    for (const Row& row : rows)
        for (std::size_t i = 0; i < widths.size(); ++i)
            widths[i] = std::max(widths[i], std::min(static_cast<int>(row[i].size()), widest));
    for (const Row& row : rows) {
        ZrString line;
        for (std::size_t i = 0; i < widths.size(); ++i)
            line += ZrString::format(L"%-*s  ", widths[i], row[i]);
        aprintf(L"%s%s\n", line, row.back());
    }
}

void list()
{
    const ZrDbObjectIdArray layers = askLayers(Message::AskLayersToList, L"*");
    if (layers.isEmpty())
        return;
    std::vector<Row> rows = {{rcCoreMsg(Message::LayerColumn), rcCoreMsg(Message::StateColumn),
                              rcCoreMsg(Message::ColorColumn), rcCoreMsg(Message::LinetypeColumn),
                              rcCoreMsg(Message::LineweightColumn)}};
    for (const ZrDbObjectId id : layers)
        if (const ZrDbObjectPointer<Layer> layer(id); layer)
            rows.push_back(rowOf(*layer));
    aprint(L"\n");
    print(rows);
    say(Message::CurrentLayer, getSysVarString(L"CLAYER"));
}

using Info = LayerCmdInfo;

const struct {
    const wchar_t* option;
    Info::Option told; // to who hears of these commands
    void (*run)();
} routines[] = {
    {L"?", Info::List, list},
    {L"Make", Info::Make, [] { setCurrent(true); }},
    {L"Set", Info::Set, [] { setCurrent(false); }},
    {L"New", Info::New, [] { askNewLayers(); }},
    {L"Rename", Info::Rename, [] { renameSymbol(SymUtil::kLayer); }},
    {L"ON", Info::On, [] { change(turnOn); }},
    {L"OFF", Info::Off, [] { show(turnOff); }},
    {L"Color", Info::Colour, [] { colour(Hidden::Shown); }},
    {L"Ltype", Info::Linetype, linetype},
    {L"LWeight", Info::Lineweight, weight},
    {L"TRansparency", Info::Transparency, transparency},
    {L"Plot", Info::Plot, plot},
    {L"Freeze", Info::Freeze, [] { show(freeze); }},
    {L"Thaw", Info::Thaw, [] { change(thaw); }},
    {L"LOck", Info::Lock, [] { show([](Layer& layer) { layer.setIsLocked(true); }); }},
    {L"Unlock", Info::Unlock, [] { show([](Layer& layer) { layer.setIsLocked(false); }); }},
    {L"Description", Info::Description, [] { describe(Description::Replaced); }},
    {L"DELete", Info::Delete, [] { deleteLayers(askLayersOrObjects(Message::AskLayersToDelete)); }},
    {L"ONLYSET", Info::SetAlone, [] { setCurrent(false, Hidden::Stays); }},
    {L"ONLYCOLOR", Info::ColourAlone, [] { colour(Hidden::Stays); }},
    {L"REConcile", Info::Reconcile, reconcile},
    {L"stAte", Info::State, layerStatesOption},
    {L"FILter", Info::Filter, layerFiltersOption},
    {L"MATerial", Info::Material, material},
    {L"PStyle", Info::PlotStyle, plotStyle},
    {L"CReate", Info::NewLike, createLike},
    {L"APpend", Info::MoreDescription, [] { describe(Description::GoesOn); }},
    {L"RESet", Info::ResetOverrides, resetReferences},
};

void runOption(const Answer& answer)
{
    const auto* const routine = answer.rowIn(routines);
    if (!routine)
        return;
    takeTypedLayers();
    routine->run();
    LayerCmdEvent event({takeTypedLayers(), getSysVarInt(L"SHOWLAYERUSAGE") == 1,
                         static_cast<int>(routine - routines) + 1, routine->told});
    zredSendCommandKeywordEvent(event);
}
} // namespace

void cchLAYER()
{
    if (!curDwg)
        return;
    say(Message::CurrentLayer, getSysVarString(L"CLAYER"));
    const OneRefresh refresh;
    for (;;) {
        const Answer answer =
            askWord(curDwg->plotStyleMode() ? Message::AskLayerOptionNoStyles : Message::AskLayerOption);
        if (!answer.isOption())
            return;
        runOption(answer);
        if (cancel())
            return;
    }
}

void ccLAYER()
{
    cchLAYER();
}
