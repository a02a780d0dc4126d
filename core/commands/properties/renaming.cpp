#include "properties/renaming.h"

#include <algorithm>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "coordinates/status_line.h"
#include "database/classic_print.h"
#include "database/reserved_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "hostui/command_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/symbol_request.h"
#include "properties/message_names.h"
#include "properties/property_values.h"

using Record = ZrDbSymbolTableRecord;

static bool isNeededByEveryDrawing(ZrDbObjectId id)
{
    return id == curDwg->layerZero() || id == curDwg->continuousLinetype() ||
           id == curDwg->byLayerLinetype() || id == curDwg->byBlockLinetype();
}

// Names that begin with a star are the program's own, and files of shapes have none that a user knows.
static bool isNamedByUsers(const Record& record)
{
    const auto* const style = ZrDbTextStyleTableRecord::cast(&record);
    return !record.getName().empty() && record.getName().front() != L'*' && !(style && style->isShapeFile());
}

// Null: the user has been told why not.
static ZrDbObjectId recordToRename(SymUtil::symEnumType kind, const ZrString& name)
{
    ZrDbObjectId id;
    SymUtil::getSymbolId(kind, name, id, curDwg);
    const ZrDbObjectPointer<Record> record(id);
    if (!record || !isNamedByUsers(*record))
        aprintf(rcCoreMsg(Message::NothingNamedSo), name);
    else if (record->isDependent())
        aprintf(rcCoreMsg(Message::IsOfReference), name);
    else if (isNeededByEveryDrawing(id))
        aprintf(rcCoreMsg(Message::MustKeepName), name);
    else
        return id;
    return {};
}

static bool giveName(ZrDbObjectId id, const ZrString& name)
{
    const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite);
    return record && record->setName(name) == Zorv::eOk;
}

void renameSymbol(SymUtil::symEnumType kind)
{
    ZrString before, now;
    if (!askSymbolName(Message::AskOldName, before) || before.empty())
        return;
    const ZrDbObjectId id = recordToRename(kind, before);
    if (id.isNull() || !askSymbolName(Message::AskNewName, now) || now.empty())
        return;
    ZrDbObjectIdArray all{id};
    if (kind == SymUtil::kViewport) { // each window of the arrangement is a record of that name
        all.clear();
        for (SymUtil::Iterator each(kind, curDwg, 0, before); !each.done(); each.step())
            all.append(each.getRecordId());
    }
    ZrDbObjectId other;
    const bool isTaken = SymUtil::getSymbolId(kind, now, other, curDwg) == Zorv::eOk && !all.contains(other);
    if (isTaken || !mayBeNewName(now) ||
        !std::ranges::all_of(all, [&](ZrDbObjectId each) { return giveName(each, now); }))
        aprintf(rcCoreMsg(Message::NameIsTaken), now);
    else if (id == activeHeader()->clayer())
        modeline();
}

// --- Things that are known by their place in a dictionary

static bool isReserved(const ZrString& name, std::initializer_list<ZrDb::reservedStringEnumType> kinds)
{
    return std::ranges::any_of(kinds, [&](auto kind) { return zrdbIsReservedString(name, kind); });
}

static void renameEntry(ZrDbObjectId dictionary, bool (*isReserved)(const ZrString& name))
{
    ZrString before, now;
    ZrDbObjectId entry;
    if (!askSymbolName(Message::AskOldName, before) || before.empty())
        return;
    const ZrDbObjectPointer<ZrDbDictionary> names(dictionary, ZrDb::kForWrite);
    if (!names || names->getAt(before, entry) != Zorv::eOk)
        aprintf(rcCoreMsg(Message::NothingNamedSo), before);
    else if (isReserved(before))
        aprintf(rcCoreMsg(Message::MustKeepName), before);
    else if (!askSymbolName(Message::AskNewName, now) || now.empty())
        return;
    else if (isReserved(now) || !mayBeNewName(now) ||
             (!now.equalsNoCase(before) && names->getAt(now, entry) == Zorv::eOk) ||
             names->setName(before, now) != Zorv::eOk)
        aprintf(rcCoreMsg(Message::NameIsTaken), now);
}

void cchRENAME()
{
    using namespace SymUtil;
    constexpr symEnumType kinds[] = {kBlock, kLayer, kLinetype, kTextStyle,
                                     kView,  kUcs,   kViewport, kDimStyle};
    constexpr int materials = std::size(kinds) + 1, leaderStyles = materials + 1,
                  plotStyles = leaderStyles + 1;
    const bool hasPlotStyles = !curDwg->plotStyleMode();
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(hasPlotStyles ? Message::RenameKindsWithStyles : Message::RenameKinds));
    input.prompt(rcCoreMsg(hasPlotStyles ? Message::AskRenameKindWithStyles : Message::AskRenameKind));
    const int kind = input.GetKeyword();
    if (kind == materials)
        renameEntry(curDwg->materialDictionaryId(), [](const ZrString& name) {
            return isReserved(name, {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kGlobalName});
        });
    else if (kind == leaderStyles)
        renameEntry(curDwg->mLeaderStyleDictionaryId(),
                    [](const ZrString& name) { return name.equalsNoCase(L"Standard"); });
    else if (kind == plotStyles)
        renameEntry(curDwg->plotStyleNameDictionaryId(), [](const ZrString& name) {
            return isReserved(name, {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kNormalName});
        });
    else if (kind > 0)
        renameSymbol(kinds[kind - 1]);
}

void ccRENAME()
{
    runInDialogOr<ZrApHostDialogRename>(cchRENAME);
}
