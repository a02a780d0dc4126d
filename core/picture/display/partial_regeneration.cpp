/*
 * Finds the objects that look different after records of the drawing have changed, and queues
 * these or marks the whole display invalid. Changes are gathered for each document as they are
 * reported, and redrawForChangedRecords takes them out for the next picture. A ZrDbModPropList
 * then widens its records by those that depend on them and walks model space and the paper space,
 * following block references inwards. Changed blocks and hatches round texts have paths of their
 * own, since they are asked for at other times.
 */
#include "display/partial_regeneration.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <set>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/blocks/block_contents.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTableStyle.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "notices/following.h"
#include "regeneration/space_segments.h"
#include "settings/preference_block.h"

namespace
{
// Kept for each document. Records and styles hold the same ids but are emptied by different
// callers: redrawForChangedRecords takes the one, takeHatchesRoundRestyledTexts the other, and
// neither may rob the other.
struct ChangedRecords {
    std::optional<ZrDbModPropList> records; // for the next picture
    std::optional<ZrDbModPropList> styles;  // for the hatches round texts
    std::set<const ZrDbStub*> blocks;
    bool haveReferencesChanged = false;
};

constexpr auto kOtherDrawing = static_cast<Zorv::ErrorStatus>(35);

template <class Record> void forEachRecord(const ZrDbDatabase& database, SymbolKind kind, const auto& visit)
{
    // A table that doesn't open ends the loop before its first step, and records that don't open
    // are passed over.
    const ZrDbObjectPointer<ZrDbSymbolTable> table(database.tableId(kind));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (const ZrDbObjectPointer<Record> record(table->idAt(i)); record)
            visit(*record);
}

// The style that it looks like, and that of its letters; of a picture, its file.
std::array<ZrDbObjectId, 2> stylesOf(const ZrDbEntity& entity)
{
    // Places that stay unused hold null ids, which hasPropId never finds, so callers can test both
    // without looking.
    if (const auto* const text = ZrDbText::cast(&entity))
        return {text->textStyle()};
    if (const auto* const text = ZrDbMText::cast(&entity))
        return {text->textStyle()};
    if (const auto* const shape = ZrDbShape::cast(&entity))
        return {shape->styleId()};
    if (const auto* const lines = ZrDbMline::cast(&entity))
        return {lines->style()};
    if (const auto* const picture = ZrDbImage::cast(&entity))
        return {picture->definitionId()};
    if (const auto* const leader = ZrDbLeader::cast(&entity))
        return {leader->dimensionStyle()};
    const auto* const dimension = ZrDbDimension::cast(&entity);
    if (!dimension)
        return {};
    const ZrDbHeaderValue letters = dimension->variable(L"DIMTXSTY");
    // The variable may hold another type than an id; the second place is null then.
    const auto* const style = std::get_if<ZrDbObjectId>(&letters);
    return {dimension->dimensionStyle(), style ? *style : ZrDbObjectId()};
}

// Their styles and cells name further ones, or none where the drawing's "Standard" is meant.
bool hasStylesWithin(const ZrDbEntity& entity)
{
    return ZrDbTable::cast(&entity) || ZrDbMLeader::cast(&entity) || ZrDbFcf::cast(&entity);
}

// Its lines may have linetypes of their own.
bool hasLineOf(const ZrDbEntity& entity, const ZrDbModPropList& changed)
{
    const auto* const lines = ZrDbMline::cast(&entity);
    // For anything but an mline the id is null, so no style opens and the answer is false.
    const ZrDbObjectPointer<ZrDbMlineStyle> style(lines ? lines->style() : ZrDbObjectId());
    return style && std::ranges::any_of(style->look().elements, [&](const ZrDbMlineStyle::Element& each) {
               return changed.hasPropId(each.linetype);
           });
}

bool isStyle(const ZrDbObject& record)
{
    // Image definitions belong here because stylesOf names them for pictures: a changed one has to
    // reach its images the same way.
    return record.isKindOf(ZrDbTextStyleTableRecord::desc()) ||
           record.isKindOf(ZrDbDimStyleTableRecord::desc()) || record.isKindOf(ZrDbMLeaderStyle::desc()) ||
           record.isKindOf(ZrDbMlineStyle::desc()) || record.isKindOf(ZrDbTableStyle::desc()) ||
           record.isKindOf(ZrDbImageDefinition::desc());
}
} // namespace

static std::unordered_map<const ZrRxClass*, int>& unknownKindsOfClasses()
{
    // Made at the first call, so a module may register its classes however early it is loaded.
    static std::unordered_map<const ZrRxClass*, int> kinds;
    return kinds;
}

static constexpr int kAllKinds =
    PropertyKind::Layers | PropertyKind::Linetypes | PropertyKind::TextStyles | PropertyKind::Others;

Zorv::ErrorStatus zredPutPropChangeFlags(const ZrRxClass* aClass, int, int unknownKinds)
{
    if (!aClass)
        return Zorv::eNullObject;
    // Bits that are no known kind are cut off: 20 & 15 leaves 4, text styles. A second call for a
    // class replaces the first, and 0 is kept too: it says that the class depends on nothing
    // unseen.
    unknownKindsOfClasses()[aClass] = unknownKinds & kAllKinds;
    return Zorv::eOk;
}

static bool hasUnknownDependencies(const ZrDbEntity& entity, int kinds)
{
    const ZrRxClass* const aClass = entity.isA();
    const auto found = unknownKindsOfClasses().find(aClass);
    // Only the very class counts, not its bases. A class that told 4 is affected when asked for
    // linetypes and text styles, 4 & 6 being 4; one that told 1 is not.
    if (found != unknownKindsOfClasses().end())
        return found->second & kinds;
    // A module's class that told nothing is taken as affected whenever any kind is asked for, as
    // drawing too much beats a stale picture.
    return aClass->appName() && kinds; // of a module
}

ZrDbModPropList::ZrDbModPropList() : ZrDbModPropList(prefs().QUEUEDREGENMAX) {}
ZrDbModPropList::ZrDbModPropList(int most) : m_most(most) {}

Zorv::ErrorStatus ZrDbModPropList::addPropId(ZrDbObjectId record)
{
    if (!record.isValid())
        return Zorv::eNullId;
    // Nothing is taken, but this is no error. The list stays without a database, and regenEnts
    // then asks for the whole drawing.
    if (m_most == 0)
        return Zorv::eOk;
    if (m_database && m_database != record.database())
        return kOtherDrawing;
    // The first record decides which drawing the list is for. What goes into the set is actual(),
    // and hasPropId looks for the same, so both have to change together.
    m_database = record.database();
    m_records.insert(static_cast<ZrDbStub*>(record)->actual());
    return Zorv::eOk;
}

bool ZrDbModPropList::hasPropId(ZrDbObjectId record) const
{
    return !record.isNull() && m_records.contains(static_cast<ZrDbStub*>(record)->actual());
}

// Linetypes with texts or shapes of a changed style; then layers with a changed linetype.
void ZrDbModPropList::addDependentRecords()
{
    // The order matters: a changed text style brings in the linetypes that use it, and only then
    // can the layers with those linetypes be found. The other way round these layers would be
    // missed.
    forEachRecord<ZrDbLinetypeTableRecord>(
        *m_database, SymbolKind::Linetype, [&](const ZrDbLinetypeTableRecord& linetype) {
            for (int i = 0; i < linetype.dashCount(); ++i)
                if (const auto* const figure = linetype.figureAt(i); figure && hasPropId(figure->style))
                    addPropId(linetype.objectId());
        });
    forEachRecord<ZrDbLayerTableRecord>(*m_database, SymbolKind::Layer,
                                        [&](const ZrDbLayerTableRecord& layer) {
                                            if (hasPropId(layer.linetypeObjectId()))
                                                addPropId(layer.objectId());
                                        });
}

bool ZrDbModPropList::isBlockAffected(ZrDbObjectId block)
{
    const ZrDbStub* const key = block;
    // The answer is false for as long as the block is being walked, so a reference back to it
    // finds an entry and returns.
    const auto [known, isNew] = m_blocks.try_emplace(key, false); // also ends the walk where blocks nest
    if (!isNew)
        return known->second;
    bool found = false;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub() && !found; walk.nextStub())
        if (const ZrDbEntity* const entity = walk.impEntity())
            found = isAffected(*entity);
    // Looked up by key again: blocks nested in this one may have added entries meanwhile, and a
    // rehash makes the iterator from above invalid.
    return m_blocks[key] = found;
}

bool ZrDbModPropList::isAffected(const ZrDbEntity& entity)
{
    const ZrDbImpEntity& data = *entity.impEntity();
    // Tested whatever the kinds are, since addDependentRecords puts layers on the list for a
    // changed linetype too.
    if (data.layer && hasPropId(data.layer))
        return true;
    if (m_kinds & PropertyKind::Linetypes &&
        ((data.linetype && hasPropId(data.linetype)) || hasLineOf(entity, *this)))
        return true;
    // Tables, multileaders and tolerances count for any text style asked about, even if they don't
    // use a changed one, because their inner styles aren't looked through.
    if (m_kinds & PropertyKind::TextStyles &&
        (hasStylesWithin(entity) ||
         std::ranges::any_of(stylesOf(entity), [this](ZrDbObjectId style) { return hasPropId(style); })))
        return true;
    if (hasUnknownDependencies(entity, m_kinds))
        return true;
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    if (!reference)
        return false;
    // Attributes hang on the reference and not in its block, so the walk through the block
    // wouldn't meet them.
    for (int i = 0; i < reference->numAttributes(); ++i)
        if (const ZrDbAttribute* const attribute = reference->attributeAt(i);
            attribute && isAffected(*attribute))
            return true;
    return isBlockAffected(reference->blockTableRecord());
}

Zorv::ErrorStatus ZrDbModPropList::regenEnts(ZrDbObjectId space, int kinds, bool& regenAll)
{
    // Set first, so that each early return below, errors included, tells the caller to draw
    // everything. It becomes false only once the objects are queued.
    regenAll = true;
    if (m_most == 0 || !m_database)
        return Zorv::eOk;
    if (space.isNull() || space.database() != m_database)
        return kOtherDrawing;
    m_kinds = kinds;
    // The answers kept from an earlier call hold only for its kinds and records.
    m_blocks.clear();
    addDependentRecords();

    std::vector<ZrDbObjectId> affected;
    const ZrDbObjectId model = m_database->modelSpaceId();
    for (const ZrDbObjectId block : {model, space}) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block); walk.currentStub(); walk.nextStub()) {
            const ZrDbEntity* const entity = walk.impEntity();
            if (!entity || !isAffected(*entity))
                continue;
            affected.emplace_back(walk.currentStub());
            // With a limit of 50 the 51st object ends the search. Nothing has been queued by then,
            // so no object is drawn both singly and with the whole.
            if (affected.size() > static_cast<std::size_t>(m_most))
                return Zorv::eOk;
        }
        // If the given space is model space itself, a second walk would queue its objects twice.
        if (model == space)
            break;
    }
    queueGraphicsUpdate(affected.data(), static_cast<int>(affected.size()));
    regenAll = false;
    return Zorv::eOk;
}

ZrDbObjectIdArray ZrDbModPropList::hatchesRoundTexts()
{
    ZrDbObjectIdArray hatches;
    if (!m_database || m_database != curDwg)
        return hatches;
    // isAffected reads the kinds from here. Text styles are enough, as only the texts that hatches
    // leave room for are asked about.
    m_kinds = PropertyKind::TextStyles;
    m_blocks.clear();
    const auto isAffectedText = [this](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbEntity> text(id);
        return text && isAffected(*text);
    };
    const auto leavesRoom = [&](const ZrDbHatchLoop& loop) {
        return loop.isRoundText() && std::ranges::any_of(loop.sources, isAffectedText);
    };
    // All blocks are walked and not just the layouts, so hatches inside block definitions are
    // found as well.
    forEachRecord<ZrDbBlockTableRecord>(
        *m_database, SymbolKind::Block, [&](const ZrDbBlockTableRecord& block) {
            ZrDbQuickSpaceIterator walk;
            for (walk.setSpace(block.objectId()); walk.currentStub(); walk.nextStub())
                if (const auto* const hatch = ZrDbHatch::cast(walk.impEntity());
                    hatch && std::ranges::any_of(hatch->impHatch()->loops, leavesRoom))
                    hatches.append(walk.currentStub());
        });
    return hatches;
}

// What lies elsewhere now is drawn anew there.
static void drawOrderChanged(ZrDbSortentsTable& order)
{
    constexpr int worthSingly = 10'000;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    const auto [moved, haveOthersNewKeys] = order.takeMoved();
    // If others have new keys too, the list of moved ones doesn't tell all; an empty one makes the
    // display forget its places and read the order anew.
    display->drawOrderChanged(order, haveOthersNewKeys ? ZrDbObjectIdArray() : moved);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(order.blockId());
    // Above 10,000 objects one regeneration replaces the single updates. In a block that is no
    // layout the objects may show in many places through references, which queueing them by id
    // wouldn't cover.
    if (moved.length() > worthSingly || (block && !block->isLayout())) // references show it too
        display->invalidateGraphics();
    else
        queueGraphicsUpdate(moved.begin(), moved.length());
}

void recordChanged(ZrDbObjectId record)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    ZrDbObject* const object = static_cast<ZrDbStub*>(record)->slowObject();
    // Records of drawings other than the current one are left out.
    if (!globals || record.database() != curDwg)
        return;
    if (auto* const order = ZrDbSortentsTable::cast(object)) {
        drawOrderChanged(*order);
        return;
    }
    auto& [records, styles, blocks, haveReferencesChanged] = globals->part<ChangedRecords>();
    if (const auto* const block = ZrDbBlockTableRecord::cast(object);
        block && block->isFromExternalReference()) { // it was loaded, unloaded, or one of these was undone
        zrdbRegenXrefs(curDwg);
        haveReferencesChanged = true;
    }
    // An external reference ends here as well, being a block. Layers are not taken either; they
    // come in through their linetypes in addDependentRecords.
    if (!ZrDbLinetypeTableRecord::cast(object) && !isStyle(*object))
        return;
    // The limit is read from QUEUEDREGENMAX here, at the first change since the last picture, and
    // holds until the list is taken.
    if (!records)
        records.emplace();
    records->addPropId(record);
    // The setting must not count here: at 0 the list would take no styles, and hatches would keep
    // their old gaps.
    if (!styles)
        styles.emplace(std::numeric_limits<int>::max());
    styles->addPropId(record);
}

ZrDbObjectIdArray takeHatchesRoundRestyledTexts()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // The exchange leaves an empty list behind, so each change is answered once.
    auto styles = globals ? std::exchange(globals->part<ChangedRecords>().styles, {}) : std::nullopt;
    return styles ? styles->hatchesRoundTexts() : ZrDbObjectIdArray();
}

void blockHasChanged(ZrDbObjectId block)
{
    // A set, so a block that changes a hundred times before things rest is told once.
    if (ZrDocGlobals* const globals = GetDocGlobals(); globals && block.database() == curDwg)
        globals->part<ChangedRecords>().blocks.insert(static_cast<ZrDbStub*>(block));
}

// They are drawn anew, and hatches round them follow.
static void tellReferences()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !curDwg)
        return;
    // Taken out before anything is redrawn, so blocks reported during the work go into a new set
    // and wait for the next round.
    auto blocks = std::exchange(globals->part<ChangedRecords>().blocks, {});
    std::erase_if(blocks, [](const ZrDbStub* block) { return block->isErased(); }); // nothing shows these
    zr::redrawReferencesTo(std::move(blocks));
}

// Nobody reads the constant; its initialisation registers tellReferences when the program starts.
[[maybe_unused]] static const bool areReferencesTold = blocksRest.follow(tellReferences);

void redrawForChangedRecords()
{
    // Called here too, so that block changes which haven't come to rest yet are still in this
    // picture.
    tellReferences();
    ZrDocGlobals* const globals = GetDocGlobals();
    if (globals && curDwg && std::exchange(globals->part<ChangedRecords>().haveReferencesChanged, false))
        drawHatchesRoundReferencesAnew();
    auto records = globals ? std::exchange(globals->part<ChangedRecords>().records, {}) : std::nullopt;
    if (!records || !curDwg)
        return;
    bool regenAll = false;
    // Only the paper space is named because regenEnts walks model space in any case. The status
    // needn't be looked at: after an error regenAll is still true, and the display is marked
    // invalid.
    records->regenEnts(curDwg->paperSpaceId(), PropertyKind::Linetypes | PropertyKind::TextStyles, regenAll);
    if (ZrDisplay* const display = ZrDisplay::curDisplay(); regenAll && display)
        display->invalidateGraphics();
}
