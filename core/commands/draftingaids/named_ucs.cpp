#include "draftingaids/named_ucs.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "commandline/text_window.h"
#include "coordinates/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbUCSTableRecord.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "variables/system_variables.h"

using Record = ZrDbUCSTableRecord;
using SymUtil::Iterator;

static bool askName(unsigned question, ZrString& name, ZrDbObjectId& id, unsigned wanted)
{
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, L"? _ ?");
        input.prompt(rcCoreMsg(question));
        const int status = getSymbol(input, SymUtil::kUcs, name, id, curDwg, wanted);
        if (status < 1)
            return status == UDStatus::Value;
        if (!listUcs())
            return false;
    }
}

bool askNamedUcs(unsigned question, ZrDbObjectId& id)
{
    ZrString name;
    return askName(question, name, id, SymbolWanted::Existing);
}

bool saveUcs(ZrDbUcsPlane& plane)
{
    constexpr int replacesUnasked = 4; // EXPERT
    ZrString name;
    ZrDbObjectId id;
    if (!askName(Message::AskUcsToSave, name, id, SymbolWanted::New))
        return false;
    if (!id.isNull() && getSysVarInt(L"EXPERT", 0) < replacesUnasked &&
        !yorn(ZrString::format(rcCoreMsg(Message::ReplaceUcs), name), 0))
        return false;
    if (id.isNull()) {
        ZrDbUCSTable* table = nullptr;
        if (curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
            return false;
        auto* const record = new Record;
        record->setName(name);
        table->add(id, record) == Zorv::eOk ? static_cast<void>(record->close()) : delete record;
        table->close();
    }
    {
        const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite);
        if (!record || record->setUcs(plane.origin(), plane.xAxis(), plane.yAxis()) != Zorv::eOk)
            return false;
    }
    return plane.setUcs(id) == Zorv::eOk;
}

static bool askPattern(unsigned question, ZrString& pattern)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question));
    input.GetSymbolString(pattern, true);
    return !cancel();
}

void deleteUcs()
{
    ZrString pattern;
    if (!askPattern(Message::AskUcsToDelete, pattern) || pattern.empty())
        return;
    int count = 0;
    for (Iterator each(SymUtil::kUcs, curDwg, Iterator::kPattern, pattern); !each.done(); each.step())
        if (const ZrDbObjectPointer<Record> record(each.getRecordId(), ZrDb::kForWrite); record)
            count += record->erase() == Zorv::eOk;
    aprintf(rcCoreMsg(Message::UcsDeleted), count);
}

bool listUcs()
{
    ZrString pattern;
    if (!askPattern(Message::AskUcsToList, pattern))
        return false;
    gotext();
    const auto print = [](unsigned message, const double* value) {
        aprintf(rcCoreMsg(message), value[0], value[1], value[2]);
    };
    int count = 0;
    for (Iterator each(SymUtil::kUcs, curDwg, Iterator::kPattern, pattern.empty() ? L"*" : pattern.c_str());
         !each.done(); each.step()) {
        const ZrDbObjectPointer<Record> record(each.getRecordId());
        if (!record)
            continue;
        ++count;
        aprintf(L"\"%s\"\n", record->getName());
        ZrGePoint3d origin;
        ZrGeVector3d x, y, z;
        cvwtu(record->origin().data(), origin.data());
        cvwtuv(record->xAxis().data(), x.data());
        cvwtuv(record->yAxis().data(), y.data());
        z = x.crossProduct(y);
        print(Message::UcsOriginLine, origin.data());
        print(Message::UcsXLine, x.data());
        print(Message::UcsYLine, y.data());
        print(Message::UcsZLine, z.data());
    }
    if (count == 0)
        aprint(rcCoreMsg(Message::NoNamedUcs));
    return true;
}
