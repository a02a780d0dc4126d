/*
 * Moves the looks that layers have in single views between records in a layer's extension
 * dictionary and the layer's own overrides. Both directions go through one table of properties,
 * each with its group code, a reader and a writer. After a file is read, readLayersInViews turns
 * records into overrides; for writing, listInFile renews the list of a record that exists, and
 * WrittenLayersInViews adds records for properties without one. Its constructor learns key and
 * frame from a record that came and asks for handles, and writeObjects depends on both.
 */
#include "database/exchange/others/layers_in_views.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

#include "database/classic_lists.h"
#include "database/exchange/fields.h"
#include "database/exchange/scales/written_attachments.h"
#include "database/open_objects.h"
#include "database/symbol_kinds.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbXrecord.h"
#include "runtime/resbuf.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr int viewCode = 335, frameCode = 102;

// In memory the value holds the address of the stub as a number, not a handle; name() below is the
// reverse.
ZrDbStub* namedBy(const zds_u_val& value)
{
    return reinterpret_cast<ZrDbStub*>(value.nameValue[0]);
}

void name(zds_u_val& value, ZrDbObjectId object)
{
    value.nameValue[0] = reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(object));
}

} // namespace

// One row of the table. `read` gets an override that may already hold what other records said
// about the view, and sets one member of it; `write` leaves the value untouched when it answers
// false.
struct WrittenLayersInViews::Property {
    ZrString word; // in the record's key and frame
    int code;
    void (*read)(const zds_u_val& value, ZrDbLayerOverride& look);
    bool (*write)(const ZrDbLayerOverride& look, zds_u_val& value); // false: as everywhere
};

namespace
{

using Property = WrittenLayersInViews::Property;

const Property properties[] = {
    {L"COLOR", 420,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         // emplace comes first, as the optional may be empty. The cast keeps all bits of the
         // signed number: -1 becomes 0xFFFFFFFF.
         look.color.emplace().setRGBM(static_cast<std::uint32_t>(value.longValue));
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.color)
             value.longValue = static_cast<std::int32_t>(look.color->getRGBM());
         return look.color.has_value();
     }},
    {L"ALPHA", 440,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         look.transparency.emplace().setWord(static_cast<std::uint32_t>(value.longValue));
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.transparency)
             value.longValue = static_cast<std::int32_t>(look.transparency->word());
         return look.transparency.has_value();
     }},
    {L"LINETYPE", 343,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         // A linetype that is missing or erased leaves the member empty, so the view has the
         // layer's own.
         if (ZrDbStub* const linetype = namedBy(value); linetype && !linetype->isErased())
             look.linetype = linetype;
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.linetype)
             name(value, *look.linetype);
         return look.linetype.has_value();
     }},
    {L"LINEWT", 91,
     [](const zds_u_val& value, ZrDbLayerOverride& look) {
         look.lineWeight = static_cast<ZrDb::LineWeight>(value.longValue);
     },
     [](const ZrDbLayerOverride& look, zds_u_val& value) {
         if (look.lineWeight)
             value.longValue = *look.lineWeight;
         return look.lineWeight.has_value();
     }},
};

// "COLOR" gives "_LAYER_COLOR_OVR". That is only the end of a key: propertyOf lets any letters
// stand before it.
ZrString keyOf(const ZrString& word)
{
    return L"_LAYER_" + word + L"_OVR";
}

const Property* propertyOf(const ZrString& key)
{
    const auto* const found = std::ranges::find_if(
        properties, [&](const Property& each) { return key.ends_with(keyOf(each.word)); });
    return found == std::end(properties) ? nullptr : found;
}

// The list is read as a run: a view holds for the values behind it until the next view is named.
// Values before the first view, or behind an erased one, are passed over.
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
            // Starts from a copy of what the view has already, so that a colour from one record
            // and a linetype from another meet in the same override.
            ZrDbLayerOverride look = own == known.end() ? ZrDbLayerOverride{.viewport = view} : *own;
            property.read(item->value, look);
            layer.setOverrides(look);
        }
}

// Each view that has the property gives four items: the frame's opening, the view, the value and
// the closing brace. With three views of which two have a colour the list has eight items; with
// none it is empty.
ValueList listOf(const Property& property, const ZrDbLayerTableRecord& layer, const ZrString& frame)
{
    ValueListBuilder list;
    for (const ZrDbLayerOverride& look : layer.overrides()) {
        zds_u_val value{};
        if (look.viewport.isEffectivelyErased() || !property.write(look, value))
            continue;
        list.add(frameCode).stringValue = strsave(frame);
        name(list.add(viewCode), look.viewport);
        list.add(property.code) = value;
        list.add(frameCode).stringValue = strsave(L"}");
    }
    return list.take();
}

// Tests the same two conditions as listOf, with a value that is thrown away, so a record is made
// only if its list will hold something.
bool looksOtherwise(const ZrDbLayerTableRecord& layer, const Property& property)
{
    return std::ranges::any_of(layer.overrides(), [&](const ZrDbLayerOverride& look) {
        zds_u_val value{};
        return !look.viewport.isEffectivelyErased() && property.write(look, value);
    });
}

// "{ONE_COLOR_MARK" says how that of any property reads.
constexpr const wchar_t* mark = L"\1";

// The last occurrence counts, as the letters before may contain the word too. "{ONE_COLOR_MARK"
// keeps all but "COLOR", and withWord makes "{ONE_ALPHA_MARK" of it. Without the word the answer
// is empty, which for m_frame means not learnt yet.
ZrString withMark(ZrString text, const ZrString& word)
{
    const std::size_t at = text.rfind(word);
    return at == text.npos ? ZrString() : ZrString(text.replace(at, word.size(), mark));
}

// The text must contain the mark. The constructor sees to it: it drops all records when no frame
// was learnt, and a key that propertyOf knows contains its word.
ZrString withWord(ZrString text, const ZrString& word)
{
    return text.replace(text.find(mark), 1, word);
}

} // namespace

void readLayersInViews(ZrDbImpDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(drawing.table(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i), ZrDb::kForWrite);
        // A layer that didn't open gives a null id here, so the one test of `kept` covers both
        // cases.
        const ZrDbObjectPointer<ZrDbDictionary> kept(layer ? layer->extensionDictionary() : ZrDbObjectId());
        if (!kept)
            continue;
        for (ZrDbDictionaryIterator entries(kept.object()); !entries.done(); entries.next())
            if (const Property* const property = propertyOf(ZrString(entries.name())))
                if (const ZrDbObjectPointer<ZrDbXrecord> record(entries.objectId()); record)
                    readProperty(*property, *record, *layer);
    }
}

// Goes from the record to its dictionary and on to the layer by their owners. If one of these is
// of another kind, the key is of no property or the list has no frame, the old list goes out
// unchanged. Otherwise it is built anew from the overrides, in the frame it had.
ValueList listInFile(const ZrDbXrecord& record)
{
    ValueList old(record.rbChain());
    const ZrDbObjectPointer<ZrDbDictionary> kept(record.ownerId());
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(kept ? kept->ownerId() : ZrDbObjectId());
    ZrString key;
    if (!layer || kept->nameAt(record.objectId(), key) != Zorv::eOk)
        return old;
    const Property* const property = propertyOf(key);
    if (!property || !old || old->restype != frameCode)
        return old;
    return listOf(*property, *layer, old->value.stringValue);
}

// Answers which properties have a record.
std::set<const WrittenLayersInViews::Property*> WrittenLayersInViews::learnFrom(ZrDbObjectId dictionary)
{
    std::set<const Property*> known;
    const ZrDbObjectPointer<ZrDbDictionary> kept(dictionary);
    if (!kept)
        return known;
    for (ZrDbDictionaryIterator entries(kept.object()); !entries.done(); entries.next()) {
        const ZrString key(entries.name());
        const Property* const property = propertyOf(key);
        // Entries under other keys get a null id, and so are passed over like those that aren't
        // records.
        const ZrDbObjectPointer<ZrDbXrecord> record(property ? entries.objectId() : ZrDbObjectId());
        if (!record)
            continue;
        // Counts even without a frame: the property has its record, and the constructor must not
        // add a second one to the same dictionary.
        known.insert(property);
        const ValueList list(record->rbChain());
        // Key and frame come from the same record, the first that fits, and then serve all layers.
        // If its frame lacks the word, m_frame stays empty and the next record is tried.
        if (list && list->restype == frameCode && m_frame.empty()) {
            m_frame = withMark(list->value.stringValue, property->word);
            m_key = withMark(key, property->word);
        }
    }
    return known;
}

// The record that shows the frame may belong to the last layer, so all are looked through first.
// Records wait with handle 0 until the key is known.
WrittenLayersInViews::WrittenLayersInViews(ZrDbImpDatabase& drawing, WrittenAttachments& attachments)
    : m_attachments(attachments)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(drawing.table(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i));
        const std::set<const Property*> known =
            learnFrom(layer ? layer->extensionDictionary() : ZrDbObjectId());
        for (const Property& property : properties)
            if (layer && !known.contains(&property) && looksOtherwise(*layer, property))
                m_records.push_back({layers->idAt(i), &property, 0});
    }
    if (m_frame.empty()) {
        // Records were added layer by layer, so those of one layer are neighbours and unique
        // leaves one for each: A, A, B count as two layers.
        const auto others = std::ranges::unique(m_records, {}, &Record::layer);
        m_untold = static_cast<int>(others.begin() - m_records.begin());
        m_records.clear();
    }
    for (Record& record : m_records)
        record.handle = attachments.add(record.layer, toUtf8(withWord(m_key, record.property->word)), 0);
}

void WrittenLayersInViews::writeObjects(GroupWriter& out) const
{
    std::uint64_t dictionary = 0;
    const ZrDbStub* last = nullptr;
    for (const Record& record : m_records) {
        const auto& layer = static_cast<const ZrDbLayerTableRecord&>(*record.layer->slowObject());
        // True only when the layer changes, so its dictionary is written once, ahead of its
        // records, and its handle serves as their owner.
        if (std::exchange(last, record.layer) != record.layer)
            dictionary = m_attachments.writeDictionary(out, layer);
        out.text(0, "XRECORD");
        out.handle(5, record.handle);
        out.handle(330, dictionary);
        out.text(100, "ZrDbXrecord");
        out.integer(280, 1);
        writeList(out, listOf(*record.property, layer, withWord(m_frame, record.property->word)).get());
    }
}

} // namespace zr
