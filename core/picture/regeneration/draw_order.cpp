#include "regeneration/draw_order.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/wide_lines.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "notices/following.h"
#include "variables/system_variables.h"

ZrDbObjectPointer<ZrDbSortentsTable> openSortentsTable(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    ZrDbSortentsTable* table = nullptr;
    if (!block || block->openSortentsTable(table, ZrDb::kForRead, false) != Zorv::eOk)
        return {};
    const ZrDbObjectId found = table->objectId();
    table->close();
    return ZrDbObjectPointer<ZrDbSortentsTable>(found);
}

void sortByDrawOrder(ZrDbObjectId block, std::vector<ZrDbStub*>& entities)
{
    const auto table = openSortentsTable(block);
    if (table)
        return table->sort(entities);
    using Numbered = std::pair<std::uint32_t, ZrDbStub*>; // side by side: records lie all over the memory
    std::vector<Numbered> numbered;
    numbered.reserve(entities.size());
    for (ZrDbStub* const each : entities)
        numbered.emplace_back(each->sequenceNumber(), each);
    std::ranges::sort(numbered, {}, &Numbered::first);
    std::ranges::transform(numbered, entities.begin(), &Numbered::second);
}

DrawRanks::Rank DrawRanks::operator()(const ZrDbStub* entity) const
{
    if (!m_order)
        return {entity->sequenceNumber(), false, 0};
    const std::uint64_t key = m_order->getSortHandle(const_cast<ZrDbStub*>(entity));
    return {key, key != entity->handle, entity->handle}; // a moved one lies over that whose place it took
}

static ZrDbSortentsTable* orderAround(ZrDbObjectId entity) // null: it can't have one
{
    ZrDbSortentsTable* order = nullptr;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(static_cast<ZrDbStub*>(entity)->owner,
                                                        ZrDb::kForWrite);
    return space && space->openSortentsTable(order, ZrDb::kForWrite, true) == Zorv::eOk ? order : nullptr;
}

void drawInPlace(const std::vector<PartsOf>& all)
{
    ZrDbSortentsTable* const order = all.empty() ? nullptr : orderAround(all.front().whole);
    if (!order)
        return;
    order->layInPlace(all);
    order->close();
}

static bool isHeavy(const ZrDbEntity& entity)
{
    constexpr ZrDb::LineWeight thin = ZrDb::kWidth025;
    ZrDb::LineWeight weight = entity.lineWeight();
    if (weight == ZrDb::kWidthByLayer)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId()); layer)
            weight = layer->lineWeight();
    return weight > thin || (weight == ZrDb::kDefaultWidth && getSysVarInt(L"LWDEFAULT") > thin);
}

// Thin curves hide nothing: for them alone the drawing needs no order of its own, which costs time.
static bool coversOthers(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    return entity && (!ZrDbCurve::cast(entity) || zrdbIsWide(*entity) || isHeavy(*entity));
}

static void sortAs(ZrDbObjectId whole, const ZrDbObjectIdArray& parts)
{
    ZrDbSortentsTable* const order = orderAround(whole);
    if (!order)
        return;
    for (const ZrDbObjectId part : parts) // the newest highest, as after one parallel there comes another
        order->sortAs(part, order->getSortHandle(whole));
    order->close();
}

void drawInPlaceOf(ZrDbObjectId whole, const ZrDbObjectIdArray& parts)
{
    if (!parts.isEmpty() &&
        (coversOthers(parts.first()) || openSortentsTable(static_cast<ZrDbStub*>(whole)->owner)))
        sortAs(whole, parts);
}

namespace
{
// Those of a drawing, until the command has ended: TRIM cuts thousands of lines at once.
struct HidingObjects {
    struct Placed {
        const ZrDbStub* object;
        ZrDbExtents box;
    };
    ZrDbStub* space = nullptr;
    const ZrDbStub* newest = nullptr; // that was looked at
    std::vector<Placed> found;
    std::map<ZrDbObjectId, bool> blocks; // thousands of symbols have few
};
HidingObjects hiding;

[[maybe_unused]] const bool areForgotten = changesHaveRested.follow([] { hiding = {}; });
} // namespace

static bool hidesOthers(ZrDbObjectId id)
{
    const ZrRxClass& kind = *id.objectClass();
    if (kind.isDerivedFrom(ZrDbRasterImage::desc()) || kind.isDerivedFrom(ZrDbFilledArea::desc()))
        return true;
    if (kind.isDerivedFrom(ZrDbMText::desc()))
        return ZrDbObjectPointer<ZrDbMText>(id)->mask().kind != TextMask::None;
    if (kind.isDerivedFrom(ZrDbHatch::desc()))
        return ZrDbObjectPointer<ZrDbHatch>(id)->isSolidFill();
    if (!kind.isDerivedFrom(ZrDbBlockReference::desc()))
        return false;
    const ZrDbObjectId block = ZrDbObjectPointer<ZrDbBlockReference>(id)->blockTableRecord();
    const auto [known, isNew] = hiding.blocks.try_emplace(block, false);
    const ZrDbSpace* const parts = isNew ? zrdbSpaceOf(block) : nullptr;
    for (ZrDbStub* each = parts ? parts->first(true) : nullptr; each && !known->second;
         each = ZrDbSpace::next(each, true))
        known->second = hidesOthers(each);
    return known->second;
}

static std::optional<ZrDbExtents> boxOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents box;
    return entity && entity->getGeomExtents(box) == Zorv::eOk ? std::optional(box) : std::nullopt;
}

static void lookForHidingObjects(ZrDbStub* block)
{
    if (hiding.space != block)
        hiding = {};
    hiding.space = block;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    ZrDbStub* each = hiding.newest ? ZrDbSpace::next(hiding.newest, true)
                     : space       ? space->first(true)
                                   : nullptr;
    for (; each; each = ZrDbSpace::next(each, true)) {
        hiding.newest = each;
        if (hidesOthers(each))
            if (const std::optional<ZrDbExtents> box = boxOf(each))
                hiding.found.push_back({each, *box});
    }
}

static bool meet(const ZrDbExtents& one, const ZrDbExtents& other) // as seen from above
{
    return one.minPoint().x <= other.maxPoint().x && other.minPoint().x <= one.maxPoint().x &&
           one.minPoint().y <= other.maxPoint().y && other.minPoint().y <= one.maxPoint().y;
}

static bool isHidden(ZrDbObjectId part, const ZrDbStub* whole)
{
    lookForHidingObjects(whole->owner);
    const std::optional<ZrDbExtents> box = hiding.found.empty() ? std::nullopt : boxOf(part);
    return box && std::ranges::any_of(hiding.found, [&](const HidingObjects::Placed& each) {
               return each.object->sequenceNumber() > whole->sequenceNumber() && meet(*box, each.box);
           });
}

void drawPiecesInPlaceOf(ZrDbObjectId whole, const ZrDbObjectIdArray& pieces)
{
    const bool isOrdered = openSortentsTable(static_cast<ZrDbStub*>(whole)->owner);
    if (!isOrdered && std::ranges::any_of(pieces, [=](ZrDbObjectId each) { return isHidden(each, whole); }))
        sortAs(whole, pieces);
    else
        drawInPlaceOf(whole, pieces);
}

std::vector<ZrDbStub*> entitiesInDrawOrder(ZrDbObjectId block)
{
    std::vector<ZrDbStub*> entities;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
        entities.push_back(each);
    if (openSortentsTable(block))
        sortByDrawOrder(block, entities);
    return entities;
}

ZrDbObjectId ZrDrawOrderSortIdArray(ZrDbObjectIdArray& entities, bool last)
{
    if (entities.isEmpty())
        return {};
    std::vector<ZrDbStub*> sorted(entities.begin(), entities.end());
    sortByDrawOrder(sorted.front()->owner, sorted);
    std::ranges::copy(sorted, entities.begin());
    return last ? sorted.back() : sorted.front();
}

Zorv::ErrorStatus zredDrawOrderInherit(ZrDbObjectId reference, const ZrDbObjectIdArray& placed,
                                       DrawOrderPlace place)
{
    constexpr int inherits = 2;
    if (!activeHeader())
        return Zorv::eNoDatabase;
    if (place == DrawOrderPlace::Unchanged || !(activeHeader()->drawOrderCtl() & inherits))
        return Zorv::eOk;
    const bool isRelative = place == DrawOrderPlace::Below || place == DrawOrderPlace::Above;
    if (placed.isEmpty() || (isRelative && reference.isNull()))
        return placed.isEmpty() ? Zorv::eBadArgument : Zorv::eNullId;
    if (isRelative && reference.isErased())
        return Zorv::eErased;
    if (const ZrDbObjectPointer<ZrDbLongTransaction> edited(GetDocGlobals()->currentLongTransaction());
        edited && edited->disallowDrawOrder())
        return Zorv::eOk;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(static_cast<ZrDbStub*>(placed[0])->owner,
                                                        ZrDb::kForWrite);
    ZrDbSortentsTable* table = nullptr;
    Zorv::ErrorStatus status =
        block ? block->openSortentsTable(table, ZrDb::kForWrite, true) : block.openStatus();
    if (status != Zorv::eOk)
        return status;
    switch (place) {
    case DrawOrderPlace::Bottom: status = table->moveToBottom(placed); break;
    case DrawOrderPlace::Top: status = table->moveToTop(placed); break;
    case DrawOrderPlace::Below: status = table->moveBelow(placed, reference); break;
    case DrawOrderPlace::Above: status = table->moveAbove(placed, reference); break;
    case DrawOrderPlace::Unchanged: break;
    }
    table->close();
    return status == Zorv::eBadKey ? Zorv::eOk : status; // there was nothing to sort
}
