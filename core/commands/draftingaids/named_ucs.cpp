/*
 * Saves, finds, deletes and lists the coordinate systems in the drawing's UCS table. Saving and
 * finding share askName, which shows the list on request and then asks again. Deleting and listing
 * go through the table by a pattern of names. The records count in the world, and the list
 * converts them to the system that the user has now.
 */
#include "draftingaids/named_ucs.h"

#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "coordinates/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbUCSTableRecord.h"
#include "input/symbol_request.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "variables/system_variables.h"

using Record = ZrDbUCSTableRecord;
using SymUtil::Iterator;

static bool askName(unsigned question, ZrString& name, ZrDbObjectId& id, unsigned wanted)
{
    for (;;) {
        const Answer answer = askRecord(question, SymUtil::kUcs, id, {.wanted = wanted, .name = &name});
        if (!answer.isOption())
            return answer.isGiven();
        // Giving up the list gives up the question too; otherwise the loop asks once more.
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
    // A valid id means that the name is taken. It is replaced without a question from EXPERT 4
    // upwards; below that, anything but Yes leaves the record alone.
    if (!id.isNull() && getSysVarInt(L"EXPERT") < replacesUnasked &&
        !askYesNo({Message::ReplaceUcs, name}, false).is(L"Yes"))
        return false;
    // A new record is added with its name alone. The block below then fills new and old ones in
    // the same way.
    if (id.isNull()) {
        ZrDbUCSTable* table = nullptr;
        if (curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
            return false;
        auto* const record = new Record;
        record->setName(name);
        // Once added, the record belongs to the table and need only be closed. If adding fails it
        // is still ours and has to be deleted.
        table->add(id, record) == Zorv::eOk ? static_cast<void>(record->close()) : delete record;
        table->close();
    }
    {
        // The braces close the record before the plane is tied to it by its id.
        const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite);
        if (!record || record->setUcs(plane.origin(), plane.xAxis(), plane.yAxis()) != Zorv::eOk)
            return false;
    }
    return plane.setUcs(id) == Zorv::eOk;
}

void deleteUcs()
{
    ZrString pattern;
    if (!askForName(Message::AskUcsToDelete, pattern).isGiven())
        return;
    int count = 0;
    // A pattern may fit several names. Records that can't be opened for writing, or refuse to be
    // erased, aren't counted.
    for (Iterator each(SymUtil::kUcs, curDwg, Iterator::kPattern, pattern); !each.done(); each.step())
        if (const ZrDbObjectPointer<Record> record(each.getRecordId(), ZrDb::kForWrite); record)
            count += record->erase() == Zorv::eOk;
    count > 0 ? say(Message::UcsDeleted, count) : sayShortfall(FailureText{Message::UcsDeleted}, count);
}

bool listUcs()
{
    ZrString pattern;
    if (!askText(Message::AskUcsToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return false;
    openTextWindow();
    const auto print = [](unsigned message, const double* value) {
        say(message, value[0], value[1], value[2]);
    };
    int count = 0;
    for (Iterator each(SymUtil::kUcs, curDwg, Iterator::kPattern, pattern); !each.done(); each.step()) {
        const ZrDbObjectPointer<Record> record(each.getRecordId());
        if (!record)
            continue;
        ++count;
        aprintf(L"\"%s\"\n", record->getName());
        ZrGePoint3d origin;
        ZrGeVector3d x, y, z;
        // The origin is converted as a point, the axes with cvwtuv as directions, which must not
        // be shifted by the origin of the user's system.
        cvwtu(record->origin().data(), origin.data());
        cvwtuv(record->xAxis().data(), x.data());
        cvwtuv(record->yAxis().data(), y.data());
        // Worked out from the converted x and y, as a right-handed system has it.
        z = x.crossProduct(y);
        print(Message::UcsOriginLine, origin.data());
        print(Message::UcsXLine, x.data());
        print(Message::UcsYLine, y.data());
        print(Message::UcsZLine, z.data());
    }
    if (count == 0)
        say(Message::NoNamedUcs);
    // True even if nothing fitted the pattern, so that askName goes on with its question.
    return true;
}
