// What symbol tables and their records keep.
#pragma once

#include <unordered_map>
#include <vector>

#include "database/ZrDbImpObject.h"
#include "runtime/ZrString.h"

class ZrDbDictionary;
class ZrDbSymbolTable;
class ZrDbSymbolTableRecord;

namespace zr
{
// After a table was read: leaves out what is no record of it, and numbers the others.
void settleRecords(ZrDbSymbolTable& table);
// What is drawn looks for layer 0 there. Only before anybody knows the records by their numbers.
void putFirst(ZrDbSymbolTable& table, ZrDbStub* record);
std::vector<ZrDbStub*> recordsForFile(const ZrDbSymbolTable& table);
// Objects that are in the drawing already.
void enlist(ZrDbSymbolTable& table, ZrDbSymbolTableRecord& record, const ZrString& name);
void enlist(ZrDbDictionary& dictionary, ZrDbStub* object, const ZrString& key);
} // namespace zr

class ZrDbImpSymbolTableRecord : public ZrDbImpObject
{
public:
    void fields(zr::Fields& f) override;

    ZrString name;
    int index = -1;
};

class ZrDbImpSymbolTable : public ZrDbImpObject
{
public:
    std::vector<ZrDbStub*> records;
    ZrDbStub* currentTile = nullptr;

    // Places by folded name. Built anew after a record took another name, also by undo.
    std::unordered_multimap<std::uint64_t, int> places;
    std::size_t placed = 0; // records that places knows
    void forgetNames()
    {
        places.clear();
        placed = 0;
    }
};
