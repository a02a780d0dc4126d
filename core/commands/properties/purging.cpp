/*
 * Erases from a drawing what nothing in it refers to any more. Each row of a table ties a keyword
 * to a function that gathers the unused things of one kind and to the counter for them. The
 * gatherers pick candidates by name, then have the drawing strike out those still referred to;
 * only groups are judged by being empty. One loop runs through the chosen rows and erases what
 * they return, round after round, until a round erases nothing. The command and purgeDatabase()
 * both go through that loop, and pictures follow at the end of a full purge.
 */
#include "properties/purging.h"

#include <algorithm>
#include <array>
#include <functional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/meant_names.h"
#include "database/reserved_names.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbVisualStyle.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "reporting/activity_notices.h"
#include "selected/document_selections.h"
#include "throat/program_commands.h"

using Status = Zorv::ErrorStatus;
using Kind = SymUtil::symEnumType;

namespace
{
template <Kind kind> ZrDbObjectIdArray unused(ZrDbDatabase& drawing, const ZrString& pattern)
{
    return unusedRecords(drawing, kind, pattern);
}

bool isStandard(const ZrString& name)
{
    return name.equalsNoCase(L"Standard");
}
bool isUsualMaterial(const ZrString& name)
{
    return zrdbIsReservedString(name, ZrDb::kByLayerName) || zrdbIsReservedString(name, ZrDb::kByBlockName) ||
           zrdbIsReservedString(name, ZrDb::kGlobalName);
}
bool isUsualLook(const ZrString& name)
{
    return name.front() == L'*' || isUsualVisualStyle(name);
}

// The dictionary and the names to keep are fixed at compile time, so each instance has the plain
// signature the rows need. A name that isKept() accepts stays even if nothing refers to it.
template <ZrDbObjectId (ZrDbDatabase::*dictionary)() const, bool (*isKept)(const ZrString& name)>
ZrDbObjectIdArray unusedEntries(ZrDbDatabase& drawing, const ZrString& pattern)
{
    ZrDbObjectIdArray unused;
    const ZrDbObjectPointer<ZrDbDictionary> entries((drawing.*dictionary)());
    if (!entries)
        return unused;
    for (ZrDbDictionaryIterator each(entries); !each.done(); each.next())
        if (!isKept(each.name()) && wcmatch(each.name(), pattern, true))
            unused.append(each.objectId());
    drawing.purge(unused);
    return unused;
}

// Nobody sees their names.
ZrDbObjectIdArray unusedLinetypeParts(ZrDbDatabase& drawing, const ZrString& pattern)
{
    // Without names there is nothing to match, so they go only with the pattern that means all:
    // with "A*" the array stays empty.
    ZrDbObjectIdArray unused = pattern == L"*" ? linetypeParts(drawing) : ZrDbObjectIdArray();
    drawing.purge(unused);
    return unused;
}

// Does not ask the drawing for references: a group without members is reason enough, and one with
// members stays.
ZrDbObjectIdArray emptyGroups(ZrDbDatabase& drawing, const ZrString& pattern)
{
    ZrDbObjectIdArray empty;
    const ZrDbObjectPointer<ZrDbDictionary> groups(drawing.groupDictionaryId());
    if (!groups)
        return empty;
    for (ZrDbDictionaryIterator each(groups); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbGroup> group(each.objectId());
            group && group->numEntities() == 0 && wcmatch(each.name(), pattern, true))
            empty.append(each.objectId());
    return empty;
}

// Blocks first: they hold on to the others.
constexpr struct {
    // Two rows may share a keyword: LTypes takes both the linetypes and their parts, each with its
    // own counter.
    const wchar_t* option;
    ZrDbObjectIdArray (*unused)(ZrDbDatabase& drawing, const ZrString& pattern);
    unsigned ZrPurgeData::*counter;
} kinds[] = {
    {L"Blocks", unused<SymUtil::kBlock>, &ZrPurgeData::blocks},
    {L"LAyers", unused<SymUtil::kLayer>, &ZrPurgeData::layers},
    {L"Dimension", unused<SymUtil::kDimStyle>, &ZrPurgeData::dimensionStyles},
    {L"Text", unused<SymUtil::kTextStyle>, &ZrPurgeData::textStyles},
    {L"LTypes", unused<SymUtil::kLinetype>, &ZrPurgeData::linetypes},
    {L"LTypes", unusedLinetypeParts, &ZrPurgeData::orphanedData},
    {L"MLeader", unusedEntries<&ZrDbDatabase::mLeaderStyleDictionaryId, isStandard>,
     &ZrPurgeData::leaderStyles},
    {L"MUltiline", unusedEntries<&ZrDbDatabase::mLStyleDictionaryId, isStandard>,
     &ZrPurgeData::multilineStyles},
    {L"TAble", unusedEntries<&ZrDbDatabase::tableStyleDictionaryId, isStandard>, &ZrPurgeData::tableStyles},
    {L"MATerials", unusedEntries<&ZrDbDatabase::materialDictionaryId, isUsualMaterial>,
     &ZrPurgeData::materials},
    {L"Visual", unusedEntries<&ZrDbDatabase::visualStyleDictionaryId, isUsualLook>,
     &ZrPurgeData::visualStyles},
    {L"Groups", emptyGroups, &ZrPurgeData::groups}};
using Wanted = std::array<bool, std::size(kinds)>;

// Decides before references are looked at. A block that can't be opened counts as one to keep,
// like layouts and external references; in the other tables only Standard is kept here.
bool isForEver(Kind kind, ZrDbObjectId id, const ZrString& name)
{
    if (kind != SymUtil::kBlock)
        return isStandard(name);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return !block || block->isLayout() || block->isFromExternalReference();
}

// Their files stay where they are.
int purgePictures(ZrDbDatabase& drawing)
{
    // The count is given only when both steps succeed. With no unused pictures the erasing answers
    // eBadArgument, and 0 is right then too.
    ZrDbObjectIdArray unused = zr::imageDefinitions(drawing, ZrDbImageDefinition::desc());
    return drawing.purge(unused) == Zorv::eOk && purgeObjectsFromDatabase(&drawing, unused) == Zorv::eOk
               ? unused.length()
               : 0;
}

// Looks in five tables and six dictionaries, whichever kinds are to be purged. purge() needs it to
// tell names from patterns.
bool hasAny(const ZrDbDatabase& drawing, const ZrString& name)
{
    for (const Kind kind :
         {SymUtil::kBlock, SymUtil::kLayer, SymUtil::kDimStyle, SymUtil::kTextStyle, SymUtil::kLinetype})
        if (ZrDbObjectId id; SymUtil::getSymbolId(kind, name, id, &drawing) == Zorv::eOk)
            return true;
    for (const auto dictionary : {&ZrDbDatabase::mLeaderStyleDictionaryId, &ZrDbDatabase::mLStyleDictionaryId,
                                  &ZrDbDatabase::tableStyleDictionaryId, &ZrDbDatabase::materialDictionaryId,
                                  &ZrDbDatabase::visualStyleDictionaryId, &ZrDbDatabase::groupDictionaryId})
        if (const ZrDbObjectPointer<ZrDbDictionary> entries((drawing.*dictionary)());
            entries && entries->has(name))
            return true;
    return false;
}

ZrPurgeData purge(ZrDbDatabase& drawing, const Wanted& wanted, const ZrString& names)
{
    // Settled first: when "Typ [2]" is gone, it would be a pattern for others.
    const ZrString pattern = meantNames(names, [&](const ZrString& name) { return hasAny(drawing, name); });
    ZrPurgeData erased;
    // Erasing one thing can free another, so a round that erased something calls for one more. If
    // block A is unused and holds the last insert of B, round one erases A, round two B, and round
    // three finds nothing and ends it.
    for (bool goesOn = true; goesOn;) {
        goesOn = false;
        for (std::size_t i = 0; i < std::size(kinds); ++i) {
            const ZrDbObjectIdArray unused =
                wanted[i] ? kinds[i].unused(drawing, pattern) : ZrDbObjectIdArray();
            // A kind whose erasing fails does not set goesOn, so it can't keep the loop running
            // for ever.
            if (unused.isEmpty() || purgeObjectsFromDatabase(&drawing, unused) != Zorv::eOk)
                continue;
            erased.*kinds[i].counter += unused.length();
            erased.items += unused.length();
            goesOn = true;
        }
    }
    // Pictures have no keyword, so they go only when all kinds and all names are wanted. They come
    // after the loop, when unused blocks that showed them are gone, and count in the total alone.
    if (pattern == L"*" && std::ranges::all_of(wanted, std::identity()))
        erased.items += purgePictures(drawing);
    return erased;
}
} // namespace

Status eraseContents(const ZrDbBlockTableRecord& block)
{
    ZrDbBlockTableRecordIterator* walk = nullptr;
    const Status status = block.newIterator(walk);
    // The walk belongs to the caller and is deleted on return. It may be null after a failure, so
    // the loop looks at the status first.
    const std::unique_ptr<ZrDbBlockTableRecordIterator> owned(walk);
    for (; status == Zorv::eOk && !walk->done(); walk->step()) {
        ZrDbEntity* entity = nullptr;
        // An entity that can't be opened for writing is passed over; the status returned is that
        // of the walk alone.
        if (walk->getEntity(entity, ZrDb::kForWrite) == Zorv::eOk) {
            entity->erase();
            entity->close();
        }
    }
    return status;
}

ZrDbObjectIdArray linetypeParts(ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray all;
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId());
    if (!named || named->getAt(linetypePartsKey, id) != Zorv::eOk)
        return all;
    const ZrDbObjectPointer<ZrDbDictionary> parts(id);
    if (parts)
        for (ZrDbDictionaryIterator each(parts); !each.done(); each.next())
            all.append(each.objectId());
    return all;
}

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
        // The first refusal ends the run; what was erased before it stays erased.
        if (const Status status = object->erase(); status != Zorv::eOk)
            return status;
    }
    return Zorv::eOk;
}

Status purgeDatabase(ZrDbDatabase* drawing)
{
    if (!drawing)
        return Zorv::eBadArgument;
    Wanted all;
    all.fill(true);
    purge(*drawing, all, L"*");
    return Zorv::eOk;
}

void ClearOopsSSet()
{
    if (DocumentSelections* const selections = documentSelections())
        selections->erased = SSet();
}

void purgeCommand()
{
    const Answer answer = askWord(Message::AskPurgeKind, {.byDefault = L"All"});
    ZrString pattern;
    // Without a keyword or a pattern the command ends before anything is changed.
    if (!answer.isOption() || !askForName(Message::AskPurgeNames, pattern, {.byDefault = L"*"}).isGiven())
        return;
    skipProgramAnswer({L"N", L"_N", L"No", L"_No"}); // to the question whether each one is asked for
    Wanted wanted{};
    for (std::size_t i = 0; i < wanted.size(); ++i)
        wanted[i] = answer.is(L"All") || answer.is(kinds[i].option);
    ClearOopsSSet();
    const ZrPurgeData erased = purge(*curDwg, wanted, pattern);
    // A plain name that led to nothing is told to the user: "Door" gets NothingPurged, while
    // "Door*" gets Purged with a count of 0.
    if (erased.items == 0 && pattern.find_first_of(L"*?#@.~[`,") == ZrString::npos)
        sayShortfall(Message::NothingPurged, pattern);
    else
        say(Message::Purged, erased.items);
    zredTrailwisePurgedNotification(curDwg, erased);
}
