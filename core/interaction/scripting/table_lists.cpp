// Records of tables as lists.
#include <algorithm>
#include <map>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_lists.h"
#include "database/exchange/groups.h"
#include "database/exchange/object_writer.h"
#include "database/open_objects.h"
#include "database/symbol_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "scripting/object_lists.h"
#include "scripting/private/named_objects.h"

namespace
{
// Rows pair the name a program gives with the kind of table. tableNamed searches them without
// regard to case, so "layer" and "LAYER" find the same row, and a name without a row is refused.
constexpr struct {
    const wchar_t* name;
    SymbolKind kind;
} tables[] = {{L"LTYPE", SymbolKind::Linetype},   {L"LAYER", SymbolKind::Layer},
              {L"STYLE", SymbolKind::TextStyle},  {L"VIEW", SymbolKind::View},
              {L"BLOCK", SymbolKind::Block},      {L"UCS", SymbolKind::Ucs},
              {L"VPORT", SymbolKind::Viewport},   {L"APPID", SymbolKind::Application},
              {L"DIMSTYLE", SymbolKind::DimStyle}};

using TablePointer = ZrDbObjectPointer<ZrDbSymbolTable>;

// Callers need only test the pointer: an unknown name, a null name and a missing drawing all end
// in an empty one, and the refusal has been made here.
TablePointer tableNamed(const wchar_t* name)
{
    // The test of name stands before the ZrString is made, so a null name matches no row and the
    // search runs to the end.
    const auto* const row = std::ranges::find_if(
        tables, [&](const auto& table) { return name && ZrString(name).equalsNoCase(table.name); });
    // curDwg is tested before it is used, and row before it is read, as it may be the end of the
    // array. Otherwise a null id goes in.
    TablePointer table(curDwg && row != std::end(tables) ? curDwg->tableId(row->kind) : ZrDbObjectId());
    if (!table)
        refuse(ListError::NoEntry);
    return table;
}

struct TableCursors { // where the next request goes on, in one drawing
    // A kind that has not been asked for yet starts at 0, since the map makes a missing entry with
    // that value.
    std::map<SymbolKind, int> next;
};

// Gives a reference into the map, so callers move the cursor by assigning to it. It stays good
// when other kinds are added, as a std::map doesn't move its entries.
int& cursorOf(const ZrDbSymbolTable& table)
{
    return GetDocGlobals()->part<TableCursors>().next[table.symbolKind()];
}

// Users don't know of it.
bool isInternal(const ZrDbSymbolTableRecord& record)
{
    // The casts give null for records of other kinds, so each test applies to its own kind and the
    // name test to all of them.
    const auto* const layer = ZrDbLayerTableRecord::cast(&record);
    const auto* const block = ZrDbBlockTableRecord::cast(&record);
    return (layer && layer->isHidden()) || (block && block->isLayout()) ||
           record.getName().equalsNoCase(L"*Active");
}

// A block begins with its origin and the first of its objects.
resbuf* blockList(const ZrDbBlockTableRecord& block)
{
    const ZrGePoint3d origin = block.origin();
    const int flags = zr::blockFlags(block);
    resbuf* const list =
        zrutBuildList(0, L"BLOCK", 2, block.getName().c_str(), 70, flags, 10, origin.data(), 0);
    // The end is sought once. From then on last is kept at the end, so the optional groups come in
    // the order 4, 1, −2.
    resbuf* last = list;
    while (last->next)
        last = last->next;
    const auto add = [&](int code, const ZrString& text) {
        last->next = zrutBuildList(code, text.c_str(), 0);
        last = last->next;
    };
    if (!block.comments().empty())
        add(4, block.comments());
    if (flags & zr::BlockFlag::Reference)
        add(1, block.pathName());
    // A block without objects gets no −2 group at all.
    if (const ZrDbStub* const first = block.space()->first(true)) {
        last->next = zrutNewRb(-2);
        zrdbGetZdsName(last->next->value.nameValue, const_cast<ZrDbStub*>(first));
    }
    return list;
}

// Without what tells where the record stands in the drawing.
resbuf* recordList(const ZrDbSymbolTableRecord& record)
{
    // Blocks have a list of their own making, so the filter below doesn't touch them.
    if (const auto* const block = ZrDbBlockTableRecord::cast(&record))
        return blockList(*block);
    constexpr int left[] = {-1, 5, 100, 102, 105, 330, 360};
    resbuf* list = listOfObject(record.objectId());
    // Here place is the link that leads to the item, not the item itself, so the first item can go
    // like the others. After a removal it stays where it is: of 0, 5, 330, 2 the 5 goes, the same
    // link then leads to 330, which goes too, and 0, 2 are left.
    for (resbuf** place = &list; *place;)
        if (std::ranges::find(left, (*place)->restype) != std::end(left)) {
            // The item is cut off from its successor before it is released, so that the rest of
            // the list stays whole.
            resbuf* const item = *place;
            *place = std::exchange(item->next, nullptr);
            zrutRelRb(item);
        } else {
            place = &(*place)->next;
        }
    return list;
}
} // namespace

// Each call goes on where the last one for this kind of table ended. With three records of which
// the second is internal, the calls give the first, the third, and then null.
resbuf* zrdbTblNext(const wchar_t* name, int rewind)
{
    const TablePointer table = tableNamed(name);
    if (!table)
        return nullptr;
    int& next = cursorOf(*table);
    if (rewind)
        next = 0;
    // The cursor moves on before the record is opened. One that can't be opened or is internal is
    // therefore passed over and doesn't hold up the next call.
    while (next < table->recordCount())
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(table->idAt(next++));
            record && !isInternal(*record))
            return recordList(*record);
    return nullptr;
}

// Unlike the walk, this also finds internal records when they are asked for by name.
resbuf* zrdbTblSearch(const wchar_t* name, const wchar_t* symbol, int setNext)
{
    const TablePointer table = tableNamed(name);
    ZrDbObjectId id;
    if (!table || !symbol || table->getAt(symbol, id) != Zorv::eOk)
        return nullptr;
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id);
    if (!record)
        return nullptr;
    // With a record at index 3 the cursor becomes 4, so the next zrdbTblNext gives what follows
    // it. A search that fails has returned by now and leaves the cursor alone.
    if (setNext)
        cursorOf(*table) = record->tableIndex() + 1;
    return recordList(*record);
}

// The order of the tests matters: the pointers are checked before they are used, and record is
// written to only when the symbol has been found.
int zrdbTblObjName(const wchar_t* name, const wchar_t* symbol, zds_name* record)
{
    const TablePointer table = tableNamed(name);
    ZrDbObjectId id;
    return listStatus(table && symbol && record && table->getAt(symbol, id) == Zorv::eOk &&
                      zrdbGetZdsName(*record, id) == Zorv::eOk);
}

int zrdbSNValid(const wchar_t* name, int allowsVerticalBar)
{
    return name && zrdbIsValidSymbolName(name, allowsVerticalBar) ? ListStatus::Normal
                                                                  : refuse(ListError::NoSuchName);
}
