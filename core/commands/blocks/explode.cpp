// EXPLODE: takes objects apart that are made of others.
#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_commands.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/exploded_blocks.h"
#include "database/exploded_pieces.h"
#include "database/heirs.h"
#include "database/wide_lines.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbSpace.h"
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

// Of what isn't a reference.
bool addPartsOf(const ZrDbEntity& whole, ZrDbObjectIdArray& parts)
{
    ZrArray<void*> made;
    if (whole.explode(made) != Zorv::eOk)
        return false;
    zrdbHandScalesToPieces(whole, made);
    for (void* const each : made) {
        auto* const part = static_cast<ZrDbEntity*>(each);
        if (apndrZrDbEntity(part) == Zorv::eOk)
            parts.append(part->objectId());
    }
    if (made.isEmpty() || parts.length() != made.length())
        return false;
    return true;
}

bool addParts(ZrDbObjectId whole, ZrDbBlockParts& parts)
{
    const CommandSourceObject source(whole);
    const ZrDbObjectPointer<ZrDbEntity> entity(whole);
    if (!entity || !mayBeTakenApart(*entity))
        return false;
    const auto* const reference = ZrDbBlockReference::cast(entity);
    if (!reference)
        return addPartsOf(*entity, parts.ids);
    return zrdbCopyParts(*reference, workedSpaceId(), parts) == Zorv::eOk && !parts.ids.isEmpty();
}

bool takeApart(ZrDbObjectId whole, ZrDbBlockParts& all, std::vector<PartsOf>& covered,
               std::vector<Succession>& grouped)
{
    // As long as nobody has changed the order: the newest one may lie below others then.
    const bool isHighest =
        !ZrDbSpace::next(whole, true) && !openSortentsTable(static_cast<ZrDbStub*>(whole)->owner);
    ZrDbBlockParts parts;
    const bool isMade = addParts(whole, parts), isNeeded = isMade && isNeededAsOutline(whole, parts.ids);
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
    all.ids.append(parts.ids);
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
    int refused = 0, lostFields = 0;
    for (const ent_id& each : objects) {
        const int fields = zrdbCountFields(each.entity);
        const bool isWide = zrdbIsWide(each.entity), isDone = takeApart(each.entity, parts, covered, grouped);
        if (zr::isStopped())
            return;
        refused += !isDone;
        lostFields += isDone ? fields : 0;
        parts.loseWidth |= isDone && isWide;
    }
    for (const ZrDbObjectId id : parts.ids)
        dropNeedlessOutline(id);
    zrdbJoinGroups(grouped);
    drawInPlace(covered);
    workAtScaleOfViewport();
    if (parts.loseWidth)
        sayLoss(Message::WidthIsLost);
    if (lostFields)
        sayLoss(Message::FieldsAreTexts, lostFields);
    refused += parts.hasUnstretchable; // they stay in a block
    if (refused)
        sayOfRest(!parts.ids.isEmpty(), Message::CantBeExploded, refused);
    tellCommandDone(ZrTelemetryCommandEvent::Edit, L"EXPLODE");
    SSet& previous = documentSelections()->previous;
    previous.wipe(false);
    previous.addMultiple(parts.ids, false);
}
} // namespace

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
