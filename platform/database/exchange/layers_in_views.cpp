/*
 * Turns the records that other programs keep in a layer's dictionary into the layer's own
 * overrides for single views, and makes such records' lists anew from the overrides. The table of
 * properties ties both ways together: the end of a record's key picks a property, which knows its
 * group code and how to read and write its value. Reading merges record after record into one
 * override for each view. Writing takes one property out of all overrides of the layer, and falls
 * back to the stored list where the record isn't such a one.
 */
#include "database/exchange/layers_in_views.h"

#include <algorithm>
#include <iterator>

#include "database/classic_lists.h"
#include "database/open_objects.h"
#include "database/symbol_kinds.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbXrecord.h"
#include "runtime/resbuf.h"

namespace zr
{

namespace
{

// 335 names the view that the next value is for; 102 opens and closes the block around them.
constexpr int viewCode = 335, frameCode = 102;

// In a list in memory an object's id is its stub's address, kept as an integer. The function name
// below is the reverse.
ZrDbStub* namedBy(const zds_u_val& value)
{
    return reinterpret_cast<ZrDbStub*>(value.nameValue[0]);
}

void name(zds_u_val& value, ZrDbObjectId object)
{
    value.nameValue[0] = reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(object));
}

// One kind of record. The code is that of the value in its list; read fills one member of the
// override and leaves the others, write tells whether the override has that member at all.
struct Property {
    const wchar_t* key; // behind the letters of the program
    int code;
    void (*read)(const zds_u_val& value, ZrDbLayerOverride& look);
    bool (*write)(const ZrDbLayerOverride& look, zds_u_val& value); // false: as everywhere
};

constexpr Property properties[] = {
    {L"_LAYER_COLOR_OVR", 420,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         look.color.emplace().setRGBM(static_cast<std::uint32_t>(value.longValue));
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.color)
             value.longValue = static_cast<std::int32_t>(look.color->getRGBM());
         return look.color.has_value();
     }},
    {L"_LAYER_ALPHA_OVR", 440,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         look.transparency.emplace().setWord(static_cast<std::uint32_t>(value.longValue));
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.transparency)
             value.longValue = static_cast<std::int32_t>(look.transparency->word());
         return look.transparency.has_value();
     }},
    {L"_LAYER_LINETYPE_OVR", 343,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         // A linetype that is null or erased sets no override, so the view goes on showing the
         // layer's own.
         if (ZrDbStub* const linetype = namedBy(value); linetype && !linetype->isErased())
             look.linetype = linetype;
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.linetype)
             name(value, *look.linetype);
         return look.linetype.has_value();
     }},
    {L"_LAYER_LINEWT_OVR", 91,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         look.lineWeight = static_cast<ZrDb::LineWeight>(value.longValue);
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.lineWeight)
             value.longValue = *look.lineWeight;
         return look.lineWeight.has_value();
     }},
};

// Compares only the end, as the letters in front vary: "XX_LAYER_COLOR_OVR" gives the colour
// entry. Null means that the record is about something else.
const Property* propertyOf(const ZrString& key)
{
    const auto* const found =
        std::ranges::find_if(properties, [&](const Property& each) { return key.ends_with(each.key); });
    return found == std::end(properties) ? nullptr : found;
}

// Walks the list and remembers the view named last; a value of the property's code is for that
// view. Values before any view, or for an erased one, are passed over.
void readProperty(const Property& property, const ZrDbXrecord& record, ZrDbLayerTableRecord& layer)
{
    const ValueList list(record.rbChain());
    ZrDbStub* view = nullptr;
    for (const resbuf* item = list.get(); item; item = item->next)
        if (item->restype == viewCode) {
            view = namedBy(item->value);
        } else if (item->restype == property.code && view && !view->isErased()) {
            const auto& known = layer.overrides();
            const auto own = std::ranges::find(known, ZrDbObjectId(view), &ZrDbLayerOverride::viewport);
            // Starts from a copy of what the layer already has for this view. A colour from one
            // record thus survives when the line weight comes from the next.
            ZrDbLayerOverride look = own == known.end() ? ZrDbLayerOverride{.viewport = view} : *own;
            property.read(item->value, look);
            layer.setOverrides(look);
        }
}

} // namespace

// Goes through the extension dictionaries of all layers. Views must be there by now, since values
// are stored under their stubs.
void readLayersInViews(ZrDbImpDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(drawing.table(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i), ZrDb::kForWrite);
        // A layer that didn't open yields a null id here, so that one test covers both it and a
        // missing dictionary.
        const ZrDbObjectPointer<ZrDbDictionary> kept(layer ? layer->extensionDictionary() : ZrDbObjectId());
        if (!kept)
            continue;
        for (ZrDbDictionaryIterator entries(kept.object()); !entries.done(); entries.next())
            if (const Property* const property = propertyOf(ZrString(entries.name())))
                if (const ZrDbObjectPointer<ZrDbXrecord> record(entries.objectId()); record)
                    readProperty(*property, *record, *layer);
    }
}

// Climbs from the record to its dictionary and on to the layer, and asks the dictionary for the
// record's key. If a step fails, the stored list goes out unchanged.
ValueList listInFile(const ZrDbXrecord& record)
{
    ValueList old(record.rbChain());
    const ZrDbObjectPointer<ZrDbDictionary> kept(record.ownerId());
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(kept ? kept->ownerId() : ZrDbObjectId());
    ZrString key;
    if (!layer || kept->nameAt(record.objectId(), key) != Zorv::eOk)
        return old;
    const Property* const property = propertyOf(key);
    // The text of the first item opens every new block, so a list that doesn't start with a 102
    // can't be rebuilt.
    if (!property || !old || old->restype != frameCode)
        return old;
    ValueListBuilder list;
    // Each view adds four items: opening 102, 335 with the view, the value, closing 102. Two views
    // with a colour of their own make eight items; with none the list is empty.
    for (const ZrDbLayerOverride& look : layer->overrides()) {
        zds_u_val value{};
        if (look.viewport.isEffectivelyErased() || !property->write(look, value))
            continue;
        // Each block gets a copy of its own, since the old list ends with this function.
        list.add(frameCode).stringValue = strsave(old->value.stringValue);
        name(list.add(viewCode), look.viewport);
        // Copies the whole union, as only the property knows which member it filled.
        list.add(property->code) = value;
        list.add(frameCode).stringValue = strsave(L"}");
    }
    return list.take();
}

} // namespace zr
