/*
 * Renames records of symbol tables and entries of dictionaries, asking first for the old name and
 * then for the new one. Each question carries a check that answers why a name is refused, or an
 * empty FailureText. The check on the new name also does the renaming, so a name that passes has
 * already been given. Symbol tables also have a version without questions, for callers that know
 * both names.
 */
#include "properties/renaming.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "coordinates/status_line.h"
#include "database/reserved_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "hostui/command_dialogs.h"
#include "input/symbol_request.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "variables/system_variables.h"

using Record = ZrDbSymbolTableRecord;

// Compared by id, so the spelling of the typed name plays no part.
static bool isNeededByEveryDrawing(ZrDbObjectId id)
{
    return id == curDwg->layerZero() || id == curDwg->continuousLinetype() ||
           id == curDwg->byLayerLinetype() || id == curDwg->byBlockLinetype();
}

// Names that begin with a star are the program's own, and files of shapes have none that a user knows.
static bool isNamedByUsers(const Record& record)
{
    // The cast gives null for records of other tables, so only text styles are asked about shapes.
    const auto* const style = ZrDbTextStyleTableRecord::cast(&record);
    return !record.getName().empty() && record.getName().front() != L'*' && !(style && style->isShapeFile());
}

static FailureText whyItKeepsItsName(SymUtil::symEnumType kind, const ZrString& name, ZrDbObjectId& id)
{
    // Cleared first, so that a failed search leaves null and not the record of an earlier try. The
    // first reason that holds is the answer; `id` stays set even when the name must be kept.
    id = {};
    SymUtil::getSymbolId(kind, name, id, curDwg);
    const ZrDbObjectPointer<Record> record(id);
    return !record || !isNamedByUsers(*record) ? Message::NothingNamedSo
           : record->isDependent()             ? Message::IsOfReference
           : isNeededByEveryDrawing(id)        ? Message::MustKeepName
                                               : FailureText();
}

static bool giveName(ZrDbObjectId id, const ZrString& name)
{
    const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite);
    return record && record->setName(name) == Zorv::eOk;
}

using Refusal = std::function<FailureText(const ZrString& name)>;

static bool askOldName(ZrString& name, const Refusal& refusal)
{
    return askForName(Message::AskOldName, name, {.refusal = refusal}).isGiven();
}

static bool askNewName(ZrString& name, const Refusal& refusal)
{
    return askForName(Message::AskNewName, name, {.refusal = refusal}).isGiven();
}

FailureText renameSymbol(SymUtil::symEnumType kind, const ZrString& before, const ZrString& now)
{
    ZrDbObjectId id, other;
    if (const FailureText why = whyItKeepsItsName(kind, before, id); why != FailureText())
        return why;
    ZrDbObjectIdArray all{id};
    if (kind == SymUtil::kViewport) { // each window of the arrangement is a record of that name
        all.clear();
        for (SymUtil::Iterator each(kind, curDwg, 0, before); !each.done(); each.step())
            all.append(each.getRecordId());
    }
    // The record being renamed does not stand in its own way: "walls" can become "Walls". For
    // viewports that goes for each window of the arrangement.
    const bool isTaken = SymUtil::getSymbolId(kind, now, other, curDwg) == Zorv::eOk && !all.contains(other);
    // The names are given inside this condition, and only when the new one is free and allowed.
    // All three failures get the same answer.
    if (isTaken || !mayBeNewName(now) ||
        !std::ranges::all_of(all, [&](ZrDbObjectId each) { return giveName(each, now); }))
        return Message::NameIsTaken;
    // INSNAME holds the block that INSERT offers, so it follows the new name.
    if (kind == SymUtil::kBlock && getSysVarString(L"INSNAME").equalsNoCase(before))
        setSysVarString(L"INSNAME", now);
    return {};
}

void renameSymbol(SymUtil::symEnumType kind)
{
    ZrString before, now;
    ZrDbObjectId id;
    // The check on the old name fills `id` on its way, and the second call renames. If either is
    // left, && stops before modeline(), which is called only when the current layer was renamed.
    if (askOldName(before, [&](const ZrString& name) { return whyItKeepsItsName(kind, name, id); }) &&
        askNewName(now, [&](const ZrString& name) { return renameSymbol(kind, before, name); }) &&
        id == activeHeader()->clayer())
        modeline();
}

// --- Things that are known by their place in a dictionary

static bool isReserved(const ZrString& name, std::initializer_list<ZrDb::reservedStringEnumType> kinds)
{
    return std::ranges::any_of(kinds, [&](auto kind) { return zrdbIsReservedString(name, kind); });
}

static bool isStandard(const ZrString& name)
{
    return name.equalsNoCase(L"Standard");
}

// In the order of their keywords. Drawings whose colours choose the plot style lack the last one.
static constexpr struct DictionaryKind {
    const wchar_t* option;
    ZrDbObjectId (ZrDbDatabase::*dictionary)() const;
    // Tells which names may neither be changed nor given to something else.
    bool (*isReserved)(const ZrString& name);
} dictionaryKinds[] = {
    {L"Material", &ZrDbDatabase::materialDictionaryId,
     [](const ZrString& name) {
         return isReserved(name, {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kGlobalName});
     }},
    {L"MLeaderstyle", &ZrDbDatabase::mLeaderStyleDictionaryId, isStandard},
    {L"TAblestyle", &ZrDbDatabase::tableStyleDictionaryId, isStandard},
    {L"Plotstyle", &ZrDbDatabase::plotStyleNameDictionaryId, [](const ZrString& name) {
         return isReserved(name, {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kNormalName});
     }}};

static void renameEntry(const DictionaryKind& kind)
{
    ZrString before, now;
    const ZrDbObjectId dictionary = (curDwg->*kind.dictionary)();
    // The dictionary is closed again on return, so rename() can open it for writing afterwards.
    const auto has = [&](const ZrString& name) {
        const ZrDbObjectPointer<ZrDbDictionary> entries(dictionary);
        return entries && entries->has(name);
    };
    const auto whyItStays = [&](const ZrString& name) {
        return !has(name)              ? Message::NothingNamedSo
               : kind.isReserved(name) ? Message::MustKeepName
                                       : FailureText();
    };
    const auto rename = [&](const ZrString& name) {
        // The old name in other capitals passes although has() may find it: "oak" can become
        // "Oak".
        if (kind.isReserved(name) || !mayBeNewName(name) || (!name.equalsNoCase(before) && has(name)))
            return Message::NameIsTaken;
        const ZrDbObjectPointer<ZrDbDictionary> entries(dictionary, ZrDb::kForWrite);
        return entries && entries->setName(before, name) == Zorv::eOk ? FailureText() : Message::NameIsTaken;
    };
    if (askOldName(before, whyItStays))
        askNewName(now, rename);
}

void cchRENAME()
{
    constexpr std::pair<const wchar_t*, SymUtil::symEnumType> tables[] = {
        {L"Block", SymUtil::kBlock},         {L"LAyer", SymUtil::kLayer},      {L"LType", SymUtil::kLinetype},
        {L"textStyle", SymUtil::kTextStyle}, {L"View", SymUtil::kView},        {L"Ucs", SymUtil::kUcs},
        {L"VPort", SymUtil::kViewport},      {L"Dimstyle", SymUtil::kDimStyle}};
    // When colours choose the plot styles, the question without them is asked.
    const Answer kind =
        askWord(curDwg->plotStyleMode() ? Message::AskRenameKind : Message::AskRenameKindWithStyles);
    // A keyword is looked for among the tables first, then among the dictionaries; an answer in
    // neither ends the command.
    if (const auto* const table = kind.rowIn(tables))
        renameSymbol(table->second);
    else if (const auto* const dictionary = kind.rowIn(dictionaryKinds))
        renameEntry(*dictionary);
}

void ccRENAME()
{
    runInDialogOr<ZrApHostDialogRename>(cchRENAME);
}
