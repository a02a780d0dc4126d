/*
 * Keeps named snapshots of a drawing's layer settings, puts them back, and carries them between
 * drawings and text files. A state is a flat chain of coded values in an Xrecord: a head, then a
 * run of values for each layer, begun by its name. Saving writes the runs through describe; the
 * readers skip the head and let takeLayer turn one run after another into a LayerState, which goes
 * into layer records or a viewport. A name stands right in front of its id, so that readers can
 * prefer the id and fall back on the name; states that leave their drawing lose the ids.
 */
#include "database/ZrDbLayerStateManager.h"

#include <charconv>
#include <optional>
#include <string>

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/plot_styles.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"
#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"

using Mask = ZrDbLayerStateManager::LayerStateMask;

namespace
{

constexpr const wchar_t* key = L"LayerStates";
constexpr std::string_view fileHead = "layer state 1 ";

// Group codes of a state: its mask, the layer that was current, then each layer, begun by its name. Ids find
// what has another name by now; files have names alone.
enum Code : short {
    // Has to be the first item: the readers look for the mask there and nowhere else, and
    // restoring takes kAll where they don't find it.
    MaskCode = 90,
    CurrentLayer = 302,
    LayerId = 330,
    // Splits the list. What comes before the first of these is the head, and a layer ends where
    // the next one begins, so no other item may use this code.
    LayerName = 8,
    Switches = 70,
    SeenThrough = 71 // a viewport, so that the switches tell of that as well; 2: looks, too
};

struct LookCodes {
    short color, colorName /* book, then color */, linetype, linetypeId, plotStyle, plotStyleId, lineWeight,
        transparency;
};
// The two sets share no code with each other or with the enum above. takeLayer relies on that when
// it offers each item to both looks.
constexpr LookCodes everywhere{420, 430, 6, 331, 1, 332, 370, 440},
    inViewport{421, 431, 7, 333, 2, 334, 371, 441};

// These overloads of add hide those of the base class, which is why calls to the base name
// ValueListBuilder outright.
class ListBuilder : public ValueListBuilder
{
public:
    void add(short code, int value)
    {
        zds_u_val& place = ValueListBuilder::add(code);
        // The member filled here must be the one read later: take gets a line weight from
        // shortValue but a color from longValue, and the export chooses by the same zrutValueKind.
        if (zrutValueKind(code) == ValueKind::Short)
            place.shortValue = static_cast<short>(value);
        else
            place.longValue = value;
    }
    void add(short code, const ZrString& text) { ValueListBuilder::add(code).stringValue = strsave(text); }
    void add(short code, ZrDbObjectId id)
    {
        // The id travels as the address of its stub, which means nothing in a file or in another
        // drawing.
        ValueListBuilder::add(code).nameValue[0] = reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(id));
    }
};

bool isId(const resbuf& item)
{
    // Works because the id codes run without a gap from 330 to 334. An id code outside that range
    // would pass for a plain value, and withoutIds would copy it.
    return item.restype >= LayerId && item.restype <= inViewport.plotStyleId;
}

bool isPlotStyle(const resbuf& item)
{
    return item.restype == everywhere.plotStyle || item.restype == inViewport.plotStyle;
}

// Null: it is gone.
ZrDbObjectId idIn(const resbuf& item)
{
    const ZrDbObjectId id = reinterpret_cast<ZrDbStub*>(item.value.nameValue[0]);
    return id.isErased() ? ZrDbObjectId() : id;
}

// The name in front of an id is what that is called now.
ValueList withoutIds(const resbuf* state)
{
    // Looks one item ahead. If a layer Old is now called New, then 8 Old, 330 id, 70 n becomes 8
    // New, 70 n: the name is written afresh because a live id follows, and the id itself is
    // dropped. If the id is gone, the stored name is copied as it stands. This needs a name in
    // front of each id, as describe and saveLayerState write them, for whatever stands there is
    // replaced.
    ListBuilder list;
    for (const resbuf* item = state; item; item = item->next) {
        const ZrDbObjectId named = item->next && isId(*item->next) ? idIn(*item->next) : ZrDbObjectId();
        if (!named.isNull()) {
            list.add(item->restype,
                     isPlotStyle(*item) ? zrdbKeyOf(named) : ZrDbSymbolUtilities::getSymbolName(named));
        } else if (!isId(*item)) {
            // Cut off from its chain, so that the copy is of this one item and not of what follows
            // it too.
            resbuf alone = *item;
            alone.next = nullptr;
            list.ValueListBuilder::add(zrutCopyRb(&alone));
        }
    }
    return list.take();
}

// What isn't there, the layer doesn't have for itself in that viewport.
struct Look {
    std::optional<ZrCmColor> color;
    ZrDbObjectId linetypeId, plotStyleId;
    ZrString linetype, plotStyle, book, colorName;
    std::optional<ZrDb::LineWeight> lineWeight;
    std::optional<ZrCmTransparency> transparency;
};

// One layer's run as takeLayer reads it. The id is null if the layer is gone or the list came
// without ids; the name has to do then. The second look holds what the layer had for itself in the
// viewport it was saved through.
struct LayerState {
    ZrString name;
    ZrDbObjectId layer;
    int switches = 0; // bits of the mask
    Look look, inViewport;
};

int switchesOf(const ZrDbLayerTableRecord& layer)
{
    using Manager = ZrDbLayerStateManager;
    // The layer knows whether it is off, the mask whether it is on, so this one is turned round
    // here and back again in apply.
    return (layer.isOff() ? 0 : Manager::kOn) | (layer.isFrozen() ? Manager::kFrozen : 0) |
           (layer.isLocked() ? Manager::kLocked : 0) | (layer.isPlottable() ? Manager::kPlot : 0) |
           (layer.VPDFLT() ? Manager::kNewViewport : 0);
}

ZrDbLayerOverride lookOf(const ZrDbLayerTableRecord& layer)
{
    ZrDbLayerOverride look{.viewport = {},
                           .color = layer.color(),
                           .linetype = layer.linetypeObjectId(),
                           .lineWeight = layer.lineWeight(),
                           .transparency = layer.transparency()};
    // With plotStyleMode set the field stays empty, describe writes nothing for it, and
    // plotStyleOf gives null on the way back.
    if (!layer.database()->plotStyleMode())
        look.plotStyle = layer.plotStyleNameId();
    return look;
}

void describe(const ZrDbLayerOverride& look, const LookCodes& codes, ListBuilder& list)
{
    // A field without a value leaves no item. That is how "no override here" is stored: the look
    // comes back with the field empty, and applyInViewport then clears the override if the mask
    // covers it.
    if (look.color) {
        list.add(codes.color, static_cast<int>(look.color->getRGBM()));
        // Both names go under one code, and take tells them apart by their order alone, so the
        // book has to come first.
        if (look.color->hasNames()) {
            list.add(codes.colorName, look.color->bookName());
            list.add(codes.colorName, look.color->colorName());
        }
    }
    if (look.linetype) {
        list.add(codes.linetype, ZrDbSymbolUtilities::getSymbolName(*look.linetype));
        list.add(codes.linetypeId, *look.linetype);
    }
    if (look.plotStyle) {
        const ZrString style = zrdbKeyOf(*look.plotStyle);
        list.add(codes.plotStyle, style.empty() ? ZrString(L"Normal") : style);
        list.add(codes.plotStyleId, *look.plotStyle);
    }
    if (look.lineWeight)
        list.add(codes.lineWeight, *look.lineWeight);
    if (look.transparency)
        list.add(codes.transparency, static_cast<int>(look.transparency->word()));
}

void describe(const ZrDbLayerTableRecord& layer, const ZrDbViewport* viewport, ListBuilder& list)
{
    // Freezing in the viewport gets its own bit beside the layer's kFrozen, so that showAsSaved
    // can tell the two apart. Without a viewport the bit stays clear and no overrides are written.
    const bool isFrozenThere = viewport && viewport->isLayerFrozenInViewport(layer.objectId());
    list.add(LayerName, layer.getName());
    list.add(LayerId, layer.objectId());
    list.add(Switches,
             switchesOf(layer) | (isFrozenThere ? int{ZrDbLayerStateManager::kCurrentViewport} : 0));
    describe(lookOf(layer), everywhere, list);
    for (const ZrDbLayerOverride& each : layer.overrides())
        if (viewport && each.viewport == viewport->objectId())
            describe(each, inViewport, list);
}

void take(const resbuf& item, const LookCodes& codes, Look& look)
{
    // Gets each item of a run after the first, once for each set of codes. One that isn't in the
    // set, such as the switches, stores nothing.
    const short code = item.restype;
    const zds_u_val& value = item.value;
    if (code == codes.color)
        look.color.emplace().setRGBM(static_cast<unsigned>(value.longValue));
    else if (code == codes.colorName)
        (look.book.empty() ? look.book : look.colorName) = value.stringValue;
    else if (code == codes.linetype)
        look.linetype = value.stringValue;
    else if (code == codes.linetypeId)
        look.linetypeId = idIn(item);
    else if (code == codes.plotStyle)
        look.plotStyle = value.stringValue;
    else if (code == codes.plotStyleId)
        look.plotStyleId = idIn(item);
    else if (code == codes.lineWeight)
        look.lineWeight = static_cast<ZrDb::LineWeight>(value.shortValue);
    else if (code == codes.transparency)
        look.transparency.emplace().setWord(static_cast<unsigned>(value.longValue));
    // Waits until the color and both names are there. With 420, 430 book, 430 color, the first two
    // items leave colorName empty; the third fills it, and the names go onto the color made by the
    // first.
    if (look.color && !look.colorName.empty())
        look.color->setNames(look.book, look.colorName);
}

// The layer that begins here; moves on to the next.
LayerState takeLayer(const resbuf*& item)
{
    // The item must stand on a LayerName. The loop stops at the next one or at null, so callers go
    // from layer to layer without a step of their own, and a continue in their loops still moves
    // on.
    LayerState state;
    state.name = item->value.stringValue;
    for (item = item->next; item && item->restype != LayerName; item = item->next) {
        if (item->restype == LayerId)
            state.layer = idIn(*item);
        else if (item->restype == Switches)
            state.switches = item->value.shortValue;
        take(*item, everywhere, state.look);
        take(*item, inViewport, state.inViewport);
    }
    return state;
}

bool isHidden(const LayerState& state)
{
    using Manager = ZrDbLayerStateManager;
    // One reason is enough: a layer that is on and not frozen itself still counts as hidden if it
    // was frozen in the viewport.
    return state.switches & (Manager::kFrozen | Manager::kCurrentViewport) ||
           !(state.switches & Manager::kOn);
}

// In a viewport that should show it. Null: it is gone.
bool staysHidden(const LayerState& state, const ZrDbLayerTableRecord* layer, ZrDbObjectId viewport)
{
    // Restoring into a viewport changes the freezing of that viewport and nothing on the layer. A
    // layer that is off or frozen as a whole therefore stays out of sight though the state shows
    // it, and restoreLayerState reports it through unseen.
    return layer && !viewport.isNull() && !isHidden(state) && (layer->isOff() || layer->isFrozen());
}

// Null: the drawing has no such linetype, or the look names none.
ZrDbObjectId linetypeOf(const Look& look, const ZrDbDatabase& drawing)
{
    // The id goes first because it still finds a linetype that was renamed, while the old name may
    // belong to another one by now. The name serves when the id is gone or the state was imported.
    ZrDbObjectId linetype = look.linetypeId;
    if (linetype.isNull() && !look.linetype.empty())
        SymUtil::getSymbolId(SymUtil::kLinetype, look.linetype, linetype, &drawing);
    return linetype;
}

// Null: the drawing has none with names, or the look tells none.
ZrDbObjectId plotStyleOf(const Look& look, ZrDbDatabase& drawing)
{
    // An empty name counts as no style, and the id isn't looked at then.
    if (look.plotStyle.empty() || drawing.plotStyleMode())
        return {};
    return look.plotStyleId.isNull() ? zrdbPlotStyleNamed(drawing, look.plotStyle) : look.plotStyleId;
}

Zorv::ErrorStatus apply(const LayerState& state, int mask, ZrDbLayerTableRecord& layer)
{
    using Manager = ZrDbLayerStateManager;
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto wanted = [&](int bit) { return (state.switches & bit) != 0; };
    const Look& look = state.look;
    if (mask & Manager::kOn)
        layer.setIsOff(!wanted(Manager::kOn));
    // The current layer stays thawed and the status tells of it, but the rest of the state still
    // goes onto the layer.
    if (mask & Manager::kFrozen && wanted(Manager::kFrozen) && layer.database()->clayer() == layer.objectId())
        status = Zorv::eCurrentLayerKept;
    else if (mask & Manager::kFrozen)
        layer.setIsFrozen(wanted(Manager::kFrozen));
    if (mask & Manager::kLocked)
        layer.setIsLocked(wanted(Manager::kLocked));
    if (mask & Manager::kPlot)
        layer.setIsPlottable(wanted(Manager::kPlot));
    if (mask & Manager::kNewViewport)
        layer.setVPDFLT(wanted(Manager::kNewViewport));
    if (mask & Manager::kColor && look.color)
        layer.setColor(*look.color);
    if (const ZrDbObjectId style = plotStyleOf(look, *layer.database());
        mask & Manager::kPlotStyle && !style.isNull())
        layer.setPlotStyleName(style);
    if (mask & Manager::kLineWeight && look.lineWeight)
        layer.setLineWeight(*look.lineWeight);
    if (mask & Manager::kTransparency && look.transparency)
        layer.setTransparency(*look.transparency);
    // Stands last because a linetype that can't be found ends the method; by now the other
    // settings are on the layer.
    if (mask & Manager::kLineType) {
        const ZrDbObjectId linetype = linetypeOf(look, *layer.database());
        if (linetype.isNull())
            return Zorv::eMissingLinetype;
        layer.setLinetypeObjectId(linetype);
    }
    return status;
}

// What the mask leaves out stays as it is there.
Zorv::ErrorStatus applyInViewport(const Look& look, int mask, ZrDbObjectId viewport,
                                  ZrDbLayerTableRecord& layer)
{
    using Manager = ZrDbLayerStateManager;
    // Starts from what the layer already has in this viewport, since setOverrides gets a whole
    // set. With kColor alone in the mask, the linetype override is handed back unchanged, while
    // the color is replaced, or cleared if the state has none there.
    ZrDbLayerOverride all{.viewport = viewport};
    for (const ZrDbLayerOverride& each : layer.overrides())
        if (each.viewport == viewport)
            all = each;
    const auto named = [](ZrDbObjectId id) { return id.isNull() ? std::nullopt : std::optional(id); };
    if (mask & Manager::kColor)
        all.color = look.color;
    if (mask & Manager::kLineType)
        all.linetype = named(linetypeOf(look, *layer.database()));
    if (mask & Manager::kLineWeight)
        all.lineWeight = look.lineWeight;
    if (mask & Manager::kPlotStyle)
        all.plotStyle = named(plotStyleOf(look, *layer.database()));
    if (mask & Manager::kTransparency)
        all.transparency = look.transparency;
    layer.setOverrides(all);
    // Having no linetype override is a valid state, not a failure. It fails when the state names a
    // linetype that the drawing doesn't have.
    const bool isMissing = mask & Manager::kLineType && !look.linetype.empty() && !all.linetype;
    return isMissing ? Zorv::eMissingLinetype : Zorv::eOk;
}

} // namespace

ZrDbObjectId ZrDbLayerStateManager::states(bool make) const
{
    // Null without a database, or when there is no dictionary yet and none is to be made. Those
    // who just look leave make false, so a question about states neither opens the named objects
    // for writing nor adds an empty dictionary.
    ZrDbObjectId id;
    if (!m_database)
        return id;
    const ZrDbObjectPointer<ZrDbDictionary> named(m_database->namedObjectsDictionaryId(),
                                                  make ? ZrDb::kForWrite : ZrDb::kForRead);
    if (!named || named->getAt(key, id) == Zorv::eOk || !make)
        return id;
    auto made = std::make_unique<ZrDbDictionary>();
    // Once setAt has taken the dictionary in, it belongs to the database, and release keeps the
    // unique_ptr from deleting it as well. If setAt fails, it is deleted here.
    if (named->setAt(key, made.get(), id) == Zorv::eOk)
        made.release()->close();
    return id;
}

Zorv::ErrorStatus ZrDbLayerStateManager::read(const wchar_t* name, resbuf*& list) const
{
    // The list is null unless the status is eOk. The chain belongs to the caller, who frees it
    // with zrutRelRb or hands it to a ValueList.
    list = nullptr;
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    ZrDbXrecord* record = nullptr;
    const Zorv::ErrorStatus status = all ? all->getAt(name, record, ZrDb::kForRead) : Zorv::eKeyNotFound;
    if (status == Zorv::eOk) {
        list = record->rbChain();
        record->close();
    }
    return status;
}

Zorv::ErrorStatus ZrDbLayerStateManager::write(const wchar_t* name, const resbuf* list)
{
    // The first state written makes the dictionary. Whether the name is taken isn't asked here:
    // saving and importing ask hasLayerState beforehand, while setLayerStateMask means to write
    // over its own state.
    const ZrDbObjectPointer<ZrDbDictionary> all(states(true), ZrDb::kForWrite);
    if (!all)
        return all.openStatus();
    auto record = std::make_unique<ZrDbXrecord>();
    record->setFromRbChain(list);
    ZrDbObjectId id;
    const Zorv::ErrorStatus status = all->setAt(name, record.get(), id);
    return status == Zorv::eOk ? record.release()->close() : status;
}

bool ZrDbLayerStateManager::hasLayerState(const wchar_t* name) const
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    return all && all->has(name);
}

bool ZrDbLayerStateManager::isDependentLayerState(const wchar_t* name) const
{
    // What comes from a reference has the reference's name and a bar in front, as in Plan|Day.
    // Layer names are built the same way, so restoreLayerState asks this about them too.
    return ZrString(name).find(L'|') != ZrString::npos;
}

Zorv::ErrorStatus ZrDbLayerStateManager::getLayerStateNames(ZrArray<ZrString>& names, bool includeHidden,
                                                            bool includeDependent) const
{
    names.clear();
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    if (!all)
        return Zorv::eOk; // there are none
    for (ZrDbDictionaryIterator state(all); !state.done(); state.next())
        if ((includeDependent || !isDependentLayerState(state.name())) &&
            (includeHidden || !ZrString(state.name()).starts_with(prefixOfViews)))
            names.append(state.name());
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbLayerStateManager::getLayerStateMask(const wchar_t* name, LayerStateMask& mask) const
{
    resbuf* list = nullptr;
    const Zorv::ErrorStatus status = read(name, list);
    // If the list doesn't begin with a mask, the caller's value stays as it was; the status tells
    // just whether the state could be read.
    if (list && list->restype == MaskCode)
        mask = static_cast<LayerStateMask>(list->value.longValue);
    zrutRelRb(list);
    return status;
}

Zorv::ErrorStatus ZrDbLayerStateManager::setLayerStateMask(const wchar_t* name, LayerStateMask mask)
{
    resbuf* list = nullptr;
    Zorv::ErrorStatus status = read(name, list);
    // The chain is written back whole with one value changed, so the layers in it keep what was
    // saved. A state without a mask isn't rewritten.
    if (list && list->restype == MaskCode) {
        list->value.longValue = mask;
        status = write(name, list);
    }
    zrutRelRb(list);
    return status;
}

Zorv::ErrorStatus ZrDbLayerStateManager::saveLayerState(const wchar_t* name, LayerStateMask mask,
                                                        ZrDbObjectId viewport)
{
    if (!m_database)
        return Zorv::eNoDatabase;
    if (hasLayerState(name))
        return Zorv::eKeyExists;
    const ZrDbObjectPointer<ZrDbViewport> seenThrough(viewport);
    ListBuilder list;
    // The order counts from here on: the mask first, the current layer's name with its id right
    // behind it, then the rest of the head, then the layers. A head item added after the first
    // layer would be read as part of that layer.
    list.add(MaskCode, mask);
    list.add(CurrentLayer, ZrDbSymbolUtilities::getSymbolName(m_database->clayer()));
    list.add(LayerId, m_database->clayer());
    // Without this item showAsSaved changes nothing.
    if (seenThrough)
        list.add(SeenThrough, 2);
    constexpr int all = SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo;
    for (SymUtil::Iterator layers(SymUtil::kLayer, m_database, all, L"*"); !layers.done(); layers.step()) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers.getRecordId());
        if (layer)
            describe(*layer, seenThrough, list);
    }
    return write(name, list.take().get());
}

// As it is called now, or the one that has its name. Null: it is gone.
static ZrDbObjectId layerOf(const ZrDbDatabase& drawing, ZrDbObjectId known, const ZrString& name)
{
    ZrDbObjectId layer = known;
    if (layer.isNull())
        SymUtil::getSymbolId(SymUtil::kLayer, name, layer, &drawing);
    return layer;
}

// Before others are frozen: the one that is current now couldn't be.
static void makeCurrent(ZrDbDatabase& drawing, ZrDbObjectId id, int mask)
{
    ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite);
    if (!layer || layer->isDependent())
        return;
    // Thaws ahead of the state's own value, because a frozen layer isn't made current below. If
    // the state freezes this very layer, apply meets it later as the current one and gives
    // eCurrentLayerKept. If the mask leaves freezing out, a frozen layer stays so and the current
    // layer doesn't change.
    if (mask & ZrDbLayerStateManager::kFrozen)
        layer->setIsFrozen(false);
    const bool isFrozen = layer->isFrozen();
    // Closed first, so that the layer is no longer open for writing when setClayer gets its id.
    layer.close();
    if (!isFrozen)
        drawing.setClayer(id);
}

static bool freezesCurrent(const ZrDbDatabase& drawing, const resbuf* item)
{
    // Skips the head, then looks for the run of the layer that is current in the drawing and
    // answers with its kFrozen bit. A state that doesn't list that layer gives false.
    while (item && item->restype != LayerName)
        item = item->next;
    while (item) {
        const LayerState state = takeLayer(item);
        if (layerOf(drawing, state.layer, state.name) == drawing.clayer())
            return state.switches & ZrDbLayerStateManager::kFrozen;
    }
    return false;
}

Zorv::ErrorStatus ZrDbLayerStateManager::restoreLayerState(const wchar_t* name, ZrDbObjectId viewport,
                                                           ZrArray<ZrString>* unseen)
{
    // There are two ways through. Without a viewport, the state goes into the layer records as far
    // as the mask allows. With one, the layers are merely sorted into hidden and seen, and the
    // viewport is changed at the end. Layers the state doesn't list aren't touched, and a layer
    // that is gone doesn't stop the others: the status is then a warning, not a sign that nothing
    // was done.
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = read(name, found); status != Zorv::eOk)
        return status;
    const ValueList list(found);
    const int mask = found && found->restype == MaskCode ? found->value.longValue : kAll;
    Zorv::ErrorStatus warning = Zorv::eOk;
    ZrDbObjectIdArray hidden, seen; // in the viewport
    const resbuf* item = found;
    // Who only looks at a view goes on drawing on his layer, as long as it is there.
    const bool bringsCurrent = viewport.isNull() && (!ZrString(name).starts_with(prefixOfViews) ||
                                                     freezesCurrent(*m_database, found));
    // Has to come before the layers. Say A is current, and the state makes B current and freezes
    // A: B takes over here, so A can be frozen below. The other way round, apply would still find
    // A current and keep it thawed. An imported state has no id behind the name, so the name
    // decides.
    for (; item && item->restype != LayerName; item = item->next)
        if (item->restype == CurrentLayer && bringsCurrent)
            makeCurrent(*m_database,
                        layerOf(*m_database,
                                item->next && isId(*item->next) ? idIn(*item->next) : ZrDbObjectId(),
                                item->value.stringValue),
                        mask);
    while (item) {
        const LayerState state = takeLayer(item);
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layerOf(*m_database, state.layer, state.name),
                                                            ZrDb::kForWrite);
        Zorv::ErrorStatus status = Zorv::eOk;
        if (layer && viewport.isNull())
            status = apply(state, mask, *layer);
        else if (layer)
            (isHidden(state) ? hidden : seen).append(layer->objectId());
        else if (viewport.isNull() && !isDependentLayerState(state.name)) // else its reference is gone
            status = Zorv::eMissingLayers;
        if (unseen && (status == Zorv::eMissingLayers || staysHidden(state, layer, viewport)))
            unseen->append(layer ? layer->getName() : state.name);
        // Among the other warnings the last one wins: a missing linetype followed by a missing
        // layer gives eMissingLayers. Once eCurrentLayerKept is set, it stays.
        if (status != Zorv::eOk && warning != Zorv::eCurrentLayerKept) // which no other one may hide
            warning = status;
    }
    if (const ZrDbObjectPointer<ZrDbViewport> changed(viewport, ZrDb::kForWrite); changed) {
        changed->thawLayersInViewport(seen);
        changed->freezeLayersInViewport(hidden);
    }
    return warning;
}

ZrArray<ZrString> ZrDbLayerStateManager::missingLinetypes(const wchar_t* name) const
{
    ZrArray<ZrString> missing;
    resbuf* found = nullptr;
    read(name, found);
    const ValueList list(found);
    // If the mask leaves linetypes out, restoring won't touch them and none can be missing. A list
    // without a mask is searched, as restoring takes kAll for it. If the state can't be read,
    // found is null and the answer is empty.
    const bool isLeftAlone = found && found->restype == MaskCode && !(found->value.longValue & kLineType);
    const resbuf* item = isLeftAlone ? nullptr : found;
    while (item && item->restype != LayerName)
        item = item->next;
    while (item) {
        const LayerState state = takeLayer(item);
        // Names a linetype once, however many layers use it, and passes over layers the drawing no
        // longer has, since restoring gives those no linetype.
        for (const Look* const look : {&state.look, &state.inViewport})
            if (!look->linetype.empty() && linetypeOf(*look, *m_database).isNull() &&
                !missing.contains(look->linetype) && !layerOf(*m_database, state.layer, state.name).isNull())
                missing.append(look->linetype);
    }
    return missing;
}

Zorv::ErrorStatus ZrDbLayerStateManager::showAsSaved(const wchar_t* name, ZrDbObjectId viewport)
{
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = read(name, found); status != Zorv::eOk)
        return status;
    const ValueList list(found);
    const int mask = found && found->restype == MaskCode ? found->value.longValue : kAll;
    // Stays 0 for a state that wasn't saved through a viewport; then the loop below doesn't run
    // and eOk comes back. With 1 the freezing alone is shown again, with 2 the overrides as well.
    int seenThrough = 0;
    Zorv::ErrorStatus warning = Zorv::eOk;
    ZrDbObjectIdArray frozen, seen;
    const resbuf* item = found;
    for (; item && item->restype != LayerName; item = item->next)
        if (item->restype == SeenThrough)
            seenThrough = item->value.shortValue;
    while (seenThrough && item) {
        const LayerState state = takeLayer(item);
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layerOf(*m_database, state.layer, state.name),
                                                            ZrDb::kForWrite);
        if (!layer)
            continue;
        (state.switches & kCurrentViewport ? frozen : seen).append(layer->objectId());
        if (seenThrough > 1 && applyInViewport(state.inViewport, mask, viewport, *layer) != Zorv::eOk)
            warning = Zorv::eMissingLinetype;
    }
    // If the mask leaves freezing out, a null id is opened instead and the viewport keeps its own.
    // The lists go by kCurrentViewport alone: a layer that was off or frozen as a whole lands in
    // seen, and its own switches aren't changed here.
    const bool freezes = seenThrough && mask & kFrozen;
    if (const ZrDbObjectPointer<ZrDbViewport> changed(freezes ? viewport : ZrDbObjectId(), ZrDb::kForWrite);
        changed) {
        changed->thawLayersInViewport(seen);
        changed->freezeLayersInViewport(frozen);
    }
    return warning;
}

Zorv::ErrorStatus ZrDbLayerStateManager::renameLayerState(const wchar_t* name, const wchar_t* newName)
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states(), ZrDb::kForWrite);
    return all ? all->setName(name, newName) : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus ZrDbLayerStateManager::deleteLayerState(const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    ZrDbXrecord* record = nullptr;
    const Zorv::ErrorStatus status = all ? all->getAt(name, record, ZrDb::kForWrite) : Zorv::eKeyNotFound;
    if (status != Zorv::eOk)
        return status;
    // The record is still open after this, so close has to follow, and its status is the result.
    record->erase();
    return record->close();
}

// Files: a head with the name, then a line for each value, its code in front.

Zorv::ErrorStatus ZrDbLayerStateManager::exportLayerState(const wchar_t* name, const wchar_t* file) const
{
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = read(name, found); status != Zorv::eOk)
        return status;
    // The file gets the names in use now in place of ids. Its lines then read, for instance, 8
    // Walls or 6 Continuous.
    const ValueList all(found), list = withoutIds(found);
    std::string text = std::string(fileHead) + zr::toUtf8(name) + '\n';
    for (const resbuf* item = list.get(); item; item = item->next) {
        text += std::to_string(item->restype) + ' ';
        switch (zrutValueKind(item->restype)) {
        case ValueKind::Text: text += zr::toUtf8(item->value.stringValue); break;
        case ValueKind::Short: text += std::to_string(item->value.shortValue); break;
        default: text += std::to_string(item->value.longValue);
        }
        text += '\n';
    }
    return zr::replaceFile(file, text) ? Zorv::eOk : Zorv::eNotSaved;
}

namespace
{

std::string_view takeLine(std::string_view& text)
{
    // Gives the line without its end and moves the text on behind it. A last line without a line
    // feed is taken whole and leaves the text empty, which ends the loop in listOf. A carriage
    // return at the end is dropped, so files with either kind of line end can be read.
    const std::size_t end = text.find('\n');
    std::string_view line = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    return line;
}

bool takeNumber(std::string_view& text, int& number)
{
    // From "70 5" it takes 70 and leaves the blank and the 5. Nothing is taken if the text doesn't
    // start with a number; leading blanks aren't skipped. A number too large for an int is an
    // error as well.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return error == std::errc();
}

ValueList listOf(std::string_view text)
{
    ListBuilder list;
    // One line that can't be read, even an empty one, makes the whole list null, so that
    // importLayerState writes no half state.
    while (!text.empty()) {
        std::string_view line = takeLine(text);
        int code = 0, value = 0;
        if (!takeNumber(line, code) || !line.starts_with(' '))
            return nullptr;
        line.remove_prefix(1);
        // The code decides how the rest of the line is read, by the same rule the export writes
        // it. A kind other than these three is refused.
        const ValueKind kind = zrutValueKind(code);
        if (kind == ValueKind::Text)
            list.add(static_cast<short>(code), zr::decodedText(line));
        else if ((kind == ValueKind::Short || kind == ValueKind::Long) && takeNumber(line, value))
            list.add(static_cast<short>(code), value);
        else
            return nullptr;
    }
    return list.take();
}

} // namespace

Zorv::ErrorStatus ZrDbLayerStateManager::importLayerState(const wchar_t* file, ZrString& name)
{
    std::string bytes;
    // Cleared first, so that it stays empty if the file can't be read or has no proper head. With
    // eKeyExists it holds the name from the file, and the caller can tell which state is in the
    // way.
    name.clear();
    if (!zr::readFile(file, bytes))
        return Zorv::eNoFile;
    // The mark has to go before the head is compared, as that must stand at the very start. From
    // the next line on, text points into bytes, which must then stay unchanged.
    bytes = zr::withoutEncodingMark(std::move(bytes));
    std::string_view text = bytes;
    if (!text.starts_with(fileHead))
        return Zorv::eBadLayerStateFile;
    // This also moves text on to the first value, so it must come before listOf. The line is known
    // to begin with fileHead, so substr can't run past its end.
    name = zr::decodedText(takeLine(text).substr(fileHead.size()));
    const ValueList list = listOf(text);
    if (!list || name.empty())
        return Zorv::eBadLayerStateFile;
    return hasLayerState(name) ? Zorv::eKeyExists : write(name, list.get());
}

// Of the drawing that the state lies in. Those of its references stay with these.
static ZrDbObjectIdArray linetypesLacking(const ZrDbDatabase& here, const resbuf* state)
{
    ZrDbObjectIdArray lacking;
    for (const resbuf* item = state; item; item = item->next) {
        const bool isLinetype =
            item->restype == everywhere.linetypeId || item->restype == inViewport.linetypeId;
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> linetype(isLinetype ? idIn(*item) : ZrDbObjectId());
        ZrDbObjectId ours;
        // Takes a linetype once, though many layers may use it, and leaves out those whose name
        // this drawing already has.
        if (linetype && !linetype->isDependent() && !lacking.contains(linetype->objectId()) &&
            SymUtil::getSymbolId(SymUtil::kLinetype, linetype->getName(), ours, &here) != Zorv::eOk)
            lacking.append(linetype->objectId());
    }
    return lacking;
}

Zorv::ErrorStatus ZrDbLayerStateManager::importLayerStateFromDb(const wchar_t* name, ZrDbDatabase* source)
{
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = ZrDbLayerStateManager(source).read(name, found); status != Zorv::eOk)
        return status;
    const ValueList list(found);
    if (hasLayerState(name))
        return Zorv::eKeyExists;
    // The state itself brings names alone, so the linetypes it needs are copied along with it.
    // Layers aren't: if one isn't here, restoring reports eMissingLayers.
    const ZrDbObjectIdArray linetypes = linetypesLacking(*m_database, found);
    ZrDbIdMapping copies;
    if (!linetypes.isEmpty())
        source->wblockCloneObjects(linetypes, m_database->tableId(SymbolKind::Linetype), copies,
                                   ZrDb::kDrcKeep);
    // The ids belong to the source drawing. With names alone, layerOf and linetypeOf find the
    // layers and linetypes of this one when the state is restored.
    return write(name, withoutIds(found).get());
}
