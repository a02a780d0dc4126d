// EXPLODE: takes objects apart that are made of others.
#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_commands.h"
#include "blocks/message_names.h"
#include "blocks/private/parts_told.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/exploded_blocks.h"
#include "database/exploded_pieces.h"
#include "database/external_references.h"
#include "database/heirs.h"
#include "database/wide_lines.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpatialFilter.h"
#include "geometry/classic_vectors.h"
#include "modeler/region.h"
#include "notices/succession.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "reporting/command_telemetry.h"
#include "selected/document_selections.h"
#include "selected/selection_codes.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/CommandSourceObject.h"
#include "throat/exported_lookup.h"
#include "throat/LongChange.h"
#include "throat/program_commands.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"
#include "viewports/viewport_outlines.h"

namespace
{
// The block may forbid it, and EXPLMODE 0 spares stretched ones.
bool mayBeTakenApart(const ZrDbEntity& entity)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    if (!reference)
        return true;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference->blockTableRecord());
    const ZrGeScale3d scale = reference->blockScale();
    const bool isStretched =
        !fuzzeq(std::abs(scale.sx), std::abs(scale.sy)) || !fuzzeq(std::abs(scale.sx), std::abs(scale.sz));
    return block && block->explodable() && (!isStretched || getSysVarInt(L"EXPLMODE") != 0);
}

struct LostLinks {
    int textsLeft = 0; // that told of what is taken apart
    int plain = 0;     // fields
    int frozen = 0;    // annotative ones, in their size at one scale
    int looks = 0;     // of parts that had those of their block
};

// Of what isn't a reference.
bool addPartsOf(const ZrDbEntity& whole, ZrDbObjectIdArray& parts, LostLinks& lost)
{
    ZrArray<void*> made;
    if (whole.explode(made) != Zorv::eOk)
        return false;
    lost.frozen += !zrdbHandScalesToPieces(whole, made);
    for (void* const each : made) {
        auto* const part = static_cast<ZrDbEntity*>(each);
        if (apndrZrDbEntity(part) == Zorv::eOk)
            parts.append(part->objectId());
    }
    if (made.isEmpty() || parts.length() != made.length())
        return false;
    lost.plain += zrdbHandFieldsToPieces(whole, parts);
    return true;
}

bool isClipped(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbSpatialFilter> filter(reference ? ZrDbIndexFilterManager::getFilter(reference)
                                                                : ZrDbObjectId());
    return filter && filter->isEnabled();
}

int attributesOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    return reference ? reference->numAttributes() : 0;
}

struct GivenLook {
    bool layer = false, color = false, linetype = false, lineWeight = false, transparency = false;
};

// What parts that leave it to their block lose with it. Loose ones are white, or black, as the ground wants
// it, with a solid line of the usual weight.
GivenLook lookGivenBy(const ZrDbBlockReference& whole)
{
    constexpr int foreground = 7;
    const ZrDbDatabase& drawing = *whole.database();
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(whole.layerId());
    if (!layer)
        return {};
    const auto shown = [](bool isByLayer, const auto& ofLayer, const auto& own) {
        return isByLayer ? ofLayer : own;
    };
    const ZrCmColor color = shown(whole.color().isByLayer(), layer->color(), whole.color());
    const ZrDbObjectId linetype =
        shown(whole.linetypeId() == drawing.byLayerLinetype(), layer->linetypeObjectId(), whole.linetypeId());
    const ZrDb::LineWeight weight =
        shown(whole.lineWeight() == ZrDb::kWidthByLayer, layer->lineWeight(), whole.lineWeight());
    const ZrCmTransparency transparency =
        shown(whole.transparency().isByLayer(), layer->transparency(), whole.transparency());
    return {whole.layerId() != drawing.layerZero(), !color.isByBlock() && color.colorIndex() != foreground,
            linetype != drawing.byBlockLinetype() && linetype != drawing.continuousLinetype(),
            weight != ZrDb::kWidthByBlock && weight != ZrDb::kDefaultWidth, !transparency.isOpaque()};
}

int countOwnLooks(const ZrDbBlockReference& whole, const ZrDbObjectIdArray& parts)
{
    const ZrDbDatabase& drawing = *whole.database();
    const GivenLook given = lookGivenBy(whole);
    return static_cast<int>(std::ranges::count_if(parts, [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbEntity> part(id);
        return part && ((given.layer && part->layerId() == drawing.layerZero()) ||
                        (given.color && part->color().isByBlock()) ||
                        (given.linetype && part->linetypeId() == drawing.byBlockLinetype()) ||
                        (given.lineWeight && part->lineWeight() == ZrDb::kWidthByBlock) ||
                        (given.transparency && part->transparency().isByBlock()));
    }));
}

bool addParts(ZrDbObjectId whole, ZrDbBlockParts& parts, LostLinks& lost)
{
    const CommandSourceObject source(whole);
    const ZrDbObjectPointer<ZrDbEntity> entity(whole);
    if (!entity || !mayBeTakenApart(*entity))
        return false;
    const auto* const reference = ZrDbBlockReference::cast(entity);
    if (!reference)
        return addPartsOf(*entity, parts.ids, lost);
    lost.frozen += zrdbIsAnnotative(reference);
    const Zorv::ErrorStatus status = zrdbCopyParts(*reference, workedSpaceId(), parts);
    lost.looks = countOwnLooks(*reference, parts.ids);
    return status == Zorv::eOk && !parts.ids.isEmpty();
}

bool takeApart(ZrDbObjectId whole, ZrDbBlockParts& all, std::vector<PartsOf>& covered,
               std::vector<Succession>& grouped, LostLinks& allLost)
{
    // As long as nobody has changed the order: the newest one may lie below others then.
    const bool isHighest =
        !ZrDbSpace::next(whole, true) && !openSortentsTable(static_cast<ZrDbStub*>(whole)->owner);
    ZrDbBlockParts parts;
    LostLinks lost;
    const bool isMade = addParts(whole, parts, lost),
               isNeeded = isMade && isNeededAsOutline(whole, parts.ids);
    if (isNeeded)
        say(Message::BorderKeepsForm);
    if (!isMade || isNeeded) {
        for (const ZrDbObjectId part : parts.ids)
            delent(part);
        return false;
    }
    if (!isHighest)
        covered.push_back({whole, parts.ids});
    all.hasUnstretchable |= parts.hasUnstretchable;
    all.loseWidth |= parts.loseWidth;
    all.separatedBlocks += parts.separatedBlocks;
    all.changedDimensions += parts.changedDimensions;
    all.ids.append(parts.ids);
    const bool isSame = parts.ids.length() == 1 && whole.objectClass() == ZrDbRegion::desc(); // as a curve
    allLost.textsLeft += isSame ? 0 : zrdbKeepValuesOf(whole);
    allLost.plain += lost.plain;
    allLost.frozen += lost.frozen;
    allLost.looks += lost.looks;
    if (!delent(whole))
        return false;
    succeed(whole, parts.ids, &grouped);
    return true;
}

// The parts are the previous selection afterwards.
void takeApart(const EditedObjects& objects)
{
    const LongChange all;
    ZrDbBlockParts parts;
    std::vector<PartsOf> covered; // by others
    std::vector<Succession> grouped;
    LostLinks lost;
    int refused = 0, lostValues = 0;
    bool isClipLost = false, isGrid = false, isAttached = false;
    for (const ent_id& each : objects) {
        const bool isWide = zrdbIsWide(each.entity), hidesParts = isClipped(each.entity);
        const int values = attributesOf(each.entity);
        const bool isDone = takeApart(each.entity, parts, covered, grouped, lost);
        if (zr::isStopped())
            return;
        refused += !isDone;
        isGrid |= !isDone && ZrDbObjectPointer<ZrDbMInsertBlock>(each.entity);
        isAttached |= !isDone && zrdbIsAttachedDrawing(each.entity);
        parts.loseWidth |= isDone && isWide;
        isClipLost |= isDone && hidesParts;
        lostValues += isDone ? values : 0;
    }
    for (const ZrDbObjectId id : parts.ids)
        dropNeedlessOutline(id);
    zrdbJoinGroups(grouped);
    drawInPlace(covered);
    if (isClipLost)
        sayLoss(Message::ClipIsLost);
    if (lostValues)
        sayLoss(Message::ValuesAreLost, lostValues);
    if (lost.looks)
        say(Message::PartsHaveOwnLooks, lost.looks);
    if (lost.textsLeft)
        sayLoss(Message::TextsKeepValues, lost.textsLeft);
    if (lost.plain)
        sayLoss(Message::FieldsLoseTheirPlace, lost.plain);
    if (lost.frozen)
        sayLoss(Message::PartsKeepOneScale, lost.frozen);
    receiveParts(parts);
    if (parts.separatedBlocks)
        sayLoss(Message::BlocksComeApart, parts.separatedBlocks);
    if (refused)
        sayOfRest(!parts.ids.isEmpty(), Message::CantBeExploded, refused);
    if (parts.hasUnstretchable)
        sayLoss(Message::UnstretchableStays);
    if (isGrid)
        sayLoss(Message::GridsStayWhole);
    if (isAttached)
        sayLoss(Message::AttachedStaysWhole);
    tellCommandDone(ZrTelemetryCommandEvent::Edit, L"EXPLODE");
    SSet& previous = documentSelections()->previous;
    previous.wipe(false);
    previous.addMultiple(parts.ids, false);
}
} // namespace

void receiveParts(const ZrDbBlockParts& parts)
{
    workAtScaleOfViewport();
    if (parts.loseWidth)
        sayLoss(Message::WidthIsLost);
    if (const int texts = zrdbCountOutdatedTexts(parts.ids))
        sayLoss(Message::TextsTellDrawing, texts);
    if (parts.changedDimensions)
        sayLoss(Message::DimensionsMeasureAnew, parts.changedDimensions);
}

void explodeCmd()
{
    constexpr int asksUntilEnter = 2;
    const bool isOfProgram =
        GetDocGlobals()->programInput() && zredGetCommandVersion() < asksUntilEnter && !programGivesObjects();
    EditedObjects objects;
    if (!objects.select(L"", isOfProgram ? SelectionFlag::Single : 0))
        return;
    tellThatWholesAreTaken(objects);
    takeApart(objects);
    if (isOfProgram) // some give an empty answer, others look for the parts at once: so it is waited for last
        skipProgramAnswer({L""});
}
