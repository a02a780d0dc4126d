/*
 * Brings along what copying an object's own fields leaves out, and mends what would still mean the
 * original's surroundings. Before the copying, partsBeside and symbolsMeantBy tell which further
 * objects should come. Afterwards completeCopy goes over the finished copy and corrects layer
 * overrides, handles and layer names in the data of programs, notes of leaders, styles and paths
 * of files. What became of an object is asked of the ZrDbIdMapping, so the mapping must be filled
 * before completeCopy runs. Part of the work is done just for copies in another drawing.
 */
#include "database/clone/belongings.h"

#include "database/cells/cell_fields.h"
#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/clone/definitions.h"
#include "database/exchange/others/originals.h"
#include "database/fields/field_code.h"
#include "database/group_lists.h"
#include "database/hatch_patterns.h"
#include "database/multileaders/mleader_data.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/text/style_fonts.h"
#include "database/text/used_style.h"
#include "database/xref/loader.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewport.h"

namespace zr
{
namespace
{

// Layers know the viewports in which they look otherwise: visit(layer, how it looks there).
template <class Visit> void forEachOverride(const ZrDbViewport& viewport, const Visit& visit)
{
    // The overrides are kept with the layers, so each layer record of the viewport's drawing is
    // opened and searched. Without a layer table the loop ends before its first round. The visitor
    // gets a copy of the override, which it may change.
    const ZrDbObjectPointer<ZrDbLayerTable> layers(viewport.database()->tableId(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i)); layer)
            for (const ZrDbLayerOverride& each : layer->overrides())
                if (each.viewport == viewport.objectId())
                    visit(layer->objectId(), ZrDbLayerOverride(each));
}

void copyLayerOverrides(const ZrDbViewport& from, const ZrDbViewport& to, const ZrDbIdMapping& map)
{
    // Within one drawing an id stands for itself. Between two it is looked up, and is null when
    // the object didn't come along.
    const auto here = [&](ZrDbObjectId id) { return from.database() == to.database() ? id : map.find(id); };
    // Gathered first and written afterwards: within one drawing the layers read here are the same
    // ones that are written, and writing meanwhile would change the list being walked.
    std::vector<std::pair<ZrDbObjectId, ZrDbLayerOverride>> all;
    forEachOverride(from, [&](ZrDbObjectId layer, ZrDbLayerOverride look) {
        look.viewport = to.objectId();
        // A linetype or plot style that didn't come along loses its override, so that no null id
        // is written. The rest of the look still holds.
        for (auto* const symbol : {&look.linetype, &look.plotStyle})
            if (*symbol && (*symbol = here(**symbol))->isNull())
                symbol->reset();
        all.emplace_back(here(layer), look);
    });
    // A layer that didn't come along has a null id by now, can't be opened and is passed over.
    for (const auto& [id, look] : all)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite); layer)
            layer->setOverrides(look);
}

// How the user wants to see what it shows.
void appendLayersOf(const ZrDbBlockTableRecord& reference, ZrDbObjectIdArray& symbols)
{
    // The bar belongs to what is compared: for the reference "site" the layer "site|walls" fits,
    // while "site2|walls" doesn't.
    const ZrString begin = reference.getName() + L"|";
    const ZrDbObjectPointer<ZrDbLayerTable> layers(reference.database()->tableId(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i));
            layer && layer->isDependent() && layer->getName().starts_with(begin))
            symbols.append(layer->objectId());
}

// They come with how the user wants to see them here.
void appendReferencesWithin(const ZrDbBlockTableRecord& reference, ZrDbObjectIdArray& symbols)
{
    ZrDbImpDatabase& drawing = *reference.database()->imp();
    // A carrier has no loaded drawing behind the reference, so the reference blocks of the whole
    // drawing are gone through instead. Either way the check in the loop lets just the nested ones
    // pass.
    const bool isCarrier = !reference.xrefDatabase() && !drawing.undoController(); // it loads nothing
    for (const ZrDbObjectId id :
         isCarrier ? referenceBlocks(*drawing.database()) : innerReferences(reference.objectId()))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); block && block->isNestedReference())
            symbols.append(id);
}

// Extended data are found by the names of their programs.
void registerPrograms(const ZrDbObject& owner)
{
    constexpr short programName = 1001;
    const ValueList data = zrdbDataOfPrograms(owner);
    for (const resbuf* item = data.get(); item; item = item->next)
        if (item->restype == programName)
            owner.database()->registerApp(item->value.stringValue);
}

// Binding gives layers another name. The same one: it stays.
ZrString layerInCopy(const ZrString& name, const ZrDbObject& original, const ZrDbObject& copy,
                     const ZrDbIdMapping& map)
{
    // The name is looked up in the drawing of the original, for there it has its meaning. A name
    // that no layer has there is returned unchanged.
    const ZrDbObjectPointer<ZrDbLayerTable> layers(original.database()->tableId(SymbolKind::Layer));
    ZrDbObjectId theirs;
    if (!layers || layers->getAt(name, theirs) != Zorv::eOk)
        return name;
    // The mapping comes first. A layer that it doesn't know may still be represented by another
    // record, as layers of a referenced drawing are by those of the host, and actual() leads
    // there.
    const ZrDbObjectId known = map.find(theirs),
                       now = known.isNull() ? ZrDbObjectId(static_cast<ZrDbStub*>(theirs)->actual()) : known;
    // A name counts just when the layer found lies in the copy's drawing. If "walls" was mapped to
    // "site|walls" there, the answer is "site|walls"; if it leads elsewhere, the old name stays.
    return now.database() == copy.database() ? ZrDbSymbolUtilities::getSymbolName(now) : name;
}

// Null: it stayed behind in another drawing, and has no number here.
std::optional<ZrDbObjectId> objectInCopy(const ZrString& number, const ZrDbObject& original,
                                         const ZrDbObject& copy, const ZrDbIdMapping& map)
{
    // There are three answers. No value means that the number stays as it is, a null id that it
    // has to be emptied, and any other id is the object to name instead.
    ZrDbObjectId named;
    if (original.database()->getZrDbObjectId(named, false, ZrDbHandle(number)) != Zorv::eOk)
        return {};
    const ZrDbObjectId now = map.find(named);
    // Within one drawing an object that wasn't copied is still the one meant, so its number is
    // kept. In another drawing the same number could belong to something else.
    return now.isNull() && original.database() == copy.database() ? std::nullopt : std::optional(now);
}

// Programs keep with an object which others belong to it, and on which layers. A copy means their copies.
// False: nothing in the copy's data had to be changed.
bool nameCopies(const resbuf* before, resbuf* data, const ZrDbObject& original, const ZrDbObject& copy,
                const ZrDbIdMapping& map)
{
    constexpr short layer = 1003, handle = 1005;
    bool hasChanged = false;
    // Both lists are walked in step, the original's values beside the copy's, and the shorter one
    // ends the walk.
    for (resbuf* item = data; item && before; item = item->next, before = before->next) {
        if (item->restype != layer && item->restype != handle)
            continue;
        const ZrString name = item->value.stringValue;
        // A value that differs from the original's has been changed for the copy already. Looking
        // it up again in the original's drawing could hit a wrong object.
        if (name != before->value.stringValue)
            continue;
        ZrString now = name;
        // Layers are renamed just between drawings; within one the name still means the same
        // layer. For a handle whose object stayed behind, the text of a null handle is written.
        if (item->restype == layer && original.database() != copy.database())
            now = layerInCopy(name, original, copy, map);
        else if (const auto object =
                     item->restype == handle ? objectInCopy(name, original, copy, map) : std::nullopt)
            now = (object->isNull() ? ZrDbHandle() : object->handle()).toString();
        if (now == name)
            continue;
        // The list owns its strings, so the old one is freed before a newly allocated one takes
        // its place.
        zrutDelString(item->value.stringValue);
        item->value.stringValue = strsave(now);
        hasChanged = true;
    }
    return hasChanged;
}

} // namespace

ZrDbObjectIdArray partsBeside(const ZrDbObject& object)
{
    const auto* const viewport = ZrDbViewport::cast(&object);
    const bool hasOutline = viewport && !viewport->nonRectClipEntityId().isErased();
    return hasOutline ? ZrDbObjectIdArray{viewport->nonRectClipEntityId()} : ZrDbObjectIdArray();
}

ZrDbObjectIdArray symbolsMeantBy(const ZrDbObject& object)
{
    // The same symbol may be in the list twice, as a layer that is both frozen and coloured
    // otherwise in one viewport. Whoever takes them has to pass over what came already.
    ZrDbObjectIdArray symbols = symbolsOfOriginal(object);
    if (const auto* const viewport = ZrDbViewport::cast(&object)) {
        symbols.append(viewport->getFrozenLayerList());
        // The layer is needed as well as its linetype and plot style, since the override is
        // written on the layer. Values that aren't overridden turn into null ids and are dropped.
        forEachOverride(*viewport, [&](ZrDbObjectId layer, const ZrDbLayerOverride& look) {
            for (const ZrDbObjectId id :
                 {layer, look.linetype.value_or(ZrDbObjectId()), look.plotStyle.value_or(ZrDbObjectId())})
                if (!id.isNull())
                    symbols.append(id);
        });
    }
    if (const auto* const block = ZrDbBlockTableRecord::cast(&object);
        block && block->isFromExternalReference()) {
        appendLayersOf(*block, symbols);
        appendReferencesWithin(*block, symbols);
    }
    // Without a style of their own they look like the one that every drawing has.
    const auto* const tolerance = ZrDbFcf::cast(&object);
    const auto* const leader = ZrDbLeader::cast(&object);
    const ZrDbObjectId style = tolerance ? tolerance->dimensionStyle()
                               : leader  ? leader->dimensionStyle()
                                         : ZrDbObjectId();
    if (!style.isNull())
        symbols.append(style);
    // keepStyleInUse later looks for this style in the mapping, and finds it just because it is
    // brought along here.
    const auto* const note = ZrDbMLeader::cast(&object);
    if (note && note->look().textStyle.isNull())
        symbols.append(standardTextStyle(object.database()));
    return symbols;
}

void nameFilesInFull(const ZrDbObject& original, ZrDbObject& copy)
{
    // Paths are resolved from the drawing of the original, where they were written. The copy must
    // be of the original's class, because the casts of the original rest on what the copy turns
    // out to be.
    const ZrDbDatabase& from = *original.database();
    auto* const block = ZrDbBlockTableRecord::cast(&copy);
    if (block && block->isFromExternalReference() && !block->isNestedReference()) {
        // If fileBeside finds nothing the path stays as written. The old path is what tellIfMoved
        // gets in both cases.
        const ZrString path = block->pathName(), file = fileBeside(from, path);
        if (!file.empty())
            block->setPathName(file);
        tellIfMoved(from, path, block->objectId());
    }
    if (auto* const picture = ZrDbImageDefinition::cast(&copy)) {
        const auto& theirs = static_cast<const ZrDbImageDefinition&>(original);
        picture->stayWith(theirs);
        tellIfMoved(from, theirs.getSourceFileName(), picture->objectId());
    }
    if (auto* const style = ZrDbTextStyleTableRecord::cast(&copy))
        takeFontFiles(static_cast<const ZrDbTextStyleTableRecord&>(original), *style);
    else
        takeFontFiles(original, copy);
}

// Without a style of their own they have the current one, which is another one in the drawing of the copy.
static void keepStyleInUse(const ZrDbObject& original, ZrDbObject& copy, const ZrDbIdMapping& map)
{
    // For an object of another class both casts give null, so `to` is touched just where `from`
    // exists. A style that didn't come along leaves the copy as it is.
    const auto keep = [&](const auto* from, auto* to) {
        if (const ZrDbObjectId style = from ? map.find(from->dimensionStyle()) : ZrDbObjectId();
            !style.isNull())
            to->setDimensionStyle(style);
    };
    keep(ZrDbLeader::cast(&original), ZrDbLeader::cast(&copy));
    keep(ZrDbFcf::cast(&original), ZrDbFcf::cast(&copy));
    if (auto* const note = ZrDbMLeader::cast(&copy))
        nameTextStyle(*note, map.find(standardTextStyle(original.database())));
}

// The original's note isn't theirs.
static void leaveNoteBehind(const ZrDbObject& original, ZrDbObject& copy, const ZrDbIdMapping& map)
{
    auto* const leader = ZrDbLeader::cast(&copy);
    const ZrDbObjectId note =
        leader ? static_cast<const ZrDbLeader&>(original).annotationObjId() : ZrDbObjectId();
    // This holds within one drawing too: a leader copied without its note would otherwise stay
    // tied to the note of the original.
    if (!note.isNull() && map.find(note).isNull())
        leader->detachAnnotation();
}

// Where their block was here already, it has other definitions.
static void keepBlockValues(const ZrDbObject& original, ZrDbObject& copy, const ZrDbIdMapping& map)
{
    if (const auto* const note = ZrDbMLeader::cast(&original)) {
        BlockValues& values = dataOf(ZrDbMLeader::cast(&copy)).attributes;
        // The copy's values are handed over and come back matched with the block that the mapping
        // gives for the original's one.
        values = valuesOfCopy(dataOf(note).attributes, std::move(values), map.find(note->look().block));
    } else if (const auto* const table = ZrDbTable::cast(&original)) {
        keepBlockValues(*table, *ZrDbTable::cast(&copy));
    }
}

void copyDataOfPrograms(const ZrDbObject& original, ZrDbObject& heir, const ZrDbIdMapping& map)
{
    constexpr short programName = 1001;
    const ValueList all = zrdbDataOfPrograms(original);
    // The complete list serves just to find the names of the programs; the data of each are then
    // fetched by themselves. Items that aren't names give an empty string and are skipped.
    for (const resbuf* item = all.get(); item; item = item->next) {
        const ZrString program = item->restype == programName ? item->value.stringValue : L"";
        if (program.empty() || isOfOurs(program))
            continue;
        // Fetched twice on purpose: nameCopies changes the second list and needs the first one
        // untouched to compare with.
        const ValueList theirs(original.xData(program)), data(original.xData(program));
        nameCopies(theirs.get(), data.get(), original, heir, map);
        // The program is registered before its data are set, so that the heir's drawing knows the
        // name under which they are kept.
        heir.database()->registerApp(program);
        heir.setXData(data.get());
    }
}

// The copy tells what it is: a million originals lie all over the memory, and hardly any is needed.
void completeCopy(const ZrDbStub* of, ZrDbObject& copy, const ZrDbIdMapping& map)
{
    // Taken as it lies in memory, without loading, so the original must have been loaded before.
    // The cloner has done so when it filled the copy.
    const ZrDbObject& original = *of->object;
    if (const auto* const viewport = ZrDbViewport::cast(&copy))
        copyLayerOverrides(static_cast<const ZrDbViewport&>(original), *viewport, map);
    const bool isElsewhere = of->database() != copy.imp()->database();
    // The objects are asked of the copy, not of the original, so it follows what its own fields
    // name now.
    if (const auto* const field = ZrDbField::cast(&copy))
        followObjects(copy.objectId(), field->objects());
    else if (const auto* const table = ZrDbTable::cast(&copy))
        followObjects(copy.objectId(), table->objectsOfFields());
    if (const auto* const ties = ZrDbDimAssoc::cast(&copy))
        ties->completeCopy(static_cast<const ZrDbDimAssoc&>(original), map);
    leaveNoteBehind(original, copy, map);
    const bool hasData = copy.imp()->extras() && !copy.imp()->extras()->xdata.empty();
    if (hasData) {
        // Data are packed again just when nameCopies changed something; otherwise the copied bytes
        // stay as they are.
        const ValueList theirs(original.xData()), data(copy.xData());
        if (nameCopies(theirs.get(), data.get(), original, copy, map))
            copy.imp()->needExtras().xdata = packedList(data.get());
    }
    // What follows deals with styles, block definitions, measurement, registered programs and
    // folders, which are the same for original and copy within one drawing.
    if (!isElsewhere)
        return;
    keepStyleInUse(original, copy, map);
    keepBlockValues(original, copy, map);
    if (auto* const hatch = ZrDbHatch::cast(&copy);
        hatch && original.database()->measurement() != copy.database()->measurement())
        useScaleOfMeasurement(*hatch);
    // Comes after nameCopies has put its data back, and reads the names of the programs from the
    // copy itself.
    if (hasData)
        registerPrograms(copy);
    nameFilesInFull(original, copy);
}

} // namespace zr
