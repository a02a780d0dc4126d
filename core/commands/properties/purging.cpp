#include "properties/purging.h"

#include <array>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "reporting/activity_notices.h"
#include "selection/document_selections.h"

using Status = Zorv::ErrorStatus;
using Kind = SymUtil::symEnumType;

namespace
{
// Blocks first: they hold on to the others.
constexpr std::array kinds{SymUtil::kBlock, SymUtil::kLayer, SymUtil::kDimStyle, SymUtil::kTextStyle,
                           SymUtil::kLinetype};
constexpr std::array counters{&ZrPurgeData::blocks, &ZrPurgeData::layers, &ZrPurgeData::dimensionStyles,
                              &ZrPurgeData::textStyles, &ZrPurgeData::linetypes};

bool isForEver(Kind kind, ZrDbObjectId id, const ZrString& name)
{
    if (kind != SymUtil::kBlock)
        return name.equalsNoCase(L"Standard");
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return !block || block->isLayout() || block->isFromExternalReference();
}

Status eraseContents(const ZrDbBlockTableRecord& block)
{
    ZrDbBlockTableRecordIterator* walk = nullptr;
    const Status status = block.newIterator(walk);
    const std::unique_ptr<ZrDbBlockTableRecordIterator> owned(walk);
    for (; status == Zorv::eOk && !walk->done(); walk->step()) {
        ZrDbEntity* entity = nullptr;
        if (walk->getEntity(entity, ZrDb::kForWrite) == Zorv::eOk) {
            entity->erase();
            entity->close();
        }
    }
    return status;
}

ZrPurgeData purge(ZrDbDatabase& drawing, const std::array<bool, kinds.size()>& wanted,
                  const ZrString& pattern)
{
    ZrPurgeData erased;
    for (bool goesOn = true; goesOn;) {
        goesOn = false;
        for (std::size_t i = 0; i < kinds.size(); ++i) {
            const ZrDbObjectIdArray unused =
                wanted[i] ? unusedRecords(drawing, kinds[i], pattern) : ZrDbObjectIdArray();
            if (unused.isEmpty() || purgeObjectsFromDatabase(&drawing, unused) != Zorv::eOk)
                continue;
            erased.*counters[i] += unused.length();
            erased.items += unused.length();
            goesOn = true;
        }
    }
    return erased;
}
} // namespace

ZrDbObjectIdArray unusedRecords(ZrDbDatabase& drawing, Kind kind, const ZrString& pattern)
{
    ZrDbObjectIdArray records;
    for (SymUtil::Iterator each(kind, &drawing, SymUtil::Iterator::kPattern, pattern); !each.done();
         each.step())
        if (!isForEver(kind, each.getRecordId(), each.recordName()))
            records.append(each.getRecordId());
    drawing.purge(records);
    return records;
}

Status collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids, ZrDbObjectIdArray& unused)
{
    if (!drawing)
        return Zorv::eBadArgument;
    unused = ids;
    return drawing->purge(unused);
}

Status purgeObjectsFromDatabase(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids)
{
    if (!drawing || ids.isEmpty())
        return Zorv::eBadArgument;
    for (const ZrDbObjectId id : ids) {
        const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite);
        if (!object)
            continue;
        if (const auto* const block = ZrDbBlockTableRecord::cast(&*object))
            eraseContents(*block);
        if (const Status status = object->erase(); status != Zorv::eOk)
            return status;
    }
    return Zorv::eOk;
}

Status purgeDatabase(ZrDbDatabase* drawing)
{
    if (!drawing)
        return Zorv::eBadArgument;
    purge(*drawing, {true, true, true, true, true}, L"*");
    return Zorv::eOk;
}

void ClearOopsSSet()
{
    if (DocumentSelections* const selections = documentSelections())
        selections->erased = SSet();
}

void purgeCommand()
{
    constexpr int all = 6;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::PurgeKinds));
    input.prompt(rcCoreMsg(Message::AskPurgeKind));
    const int answer = input.GetKeyword();
    ZrString pattern;
    if ((answer < 1 && answer != UDStatus::Null) || !askText(Message::AskPurgeNames, pattern, L"*"))
        return;
    std::array<bool, kinds.size()> wanted{};
    for (std::size_t i = 0; i < kinds.size(); ++i)
        wanted[i] = answer == UDStatus::Null || answer == all || answer == static_cast<int>(i) + 1;
    ClearOopsSSet();
    const ZrPurgeData erased = purge(*curDwg, wanted, pattern);
    aprintf(rcCoreMsg(Message::Purged), erased.items);
    zredTrailwisePurgedNotification(curDwg, erased);
}
