// Records of a drawing's tables by name or pattern, and the rules for names.
#pragma once

#include "database/open_objects.h"
#include "database/symbol_kinds.h"
#include "runtime/ZrString.h"

namespace SymUtil
{

enum symEnumType : int {
    kBlock = 1,
    kLayer = 2,
    kLinetype = 3,
    kTextStyle = 4,
    kView = 5,
    kViewport = 6,
    kDimStyle = 8,
    kUcs = 9
};

SymbolKind tableOf(symEnumType kind);
const wchar_t* tableTypeName(symEnumType kind); // "layer"; null: there is no such kind
// Reserved names and case don't matter. eKeyNotFound.
Zorv::ErrorStatus getSymbolId(symEnumType kind, const wchar_t* name, ZrDbObjectId& id,
                              const ZrDbDatabase* database);

// Living records in the order of their table, as they were when it was made.
class Iterator
{
public:
    static constexpr int kDependentsToo =
        0x40;                              // of referenced drawings; a pattern with "|" finds them anyway
    static constexpr int kPattern = 0x200; // else the name itself
    static constexpr int kNoShapeFiles = 0x2000;

    Iterator(symEnumType kind, const ZrDbDatabase* database, int options, const wchar_t* name);

    Zorv::ErrorStatus status() const { return m_status; }
    bool done() const { return m_at >= m_ids.length(); }
    void step() { ++m_at; }
    ZrDbObjectId getRecordId() const { return done() ? ZrDbObjectId() : m_ids[m_at]; }
    template <class T> Zorv::ErrorStatus getRecord(T*& record, ZrDb::OpenMode mode = ZrDb::kForRead) const
    {
        return zrdbOpenObject(record, getRecordId(), mode);
    }
    ZrString recordName() const;

private:
    ZrDbObjectIdArray m_ids;
    int m_at = 0;
    Zorv::ErrorStatus m_status;
};

} // namespace SymUtil

namespace ZrDbSymbolUtilities
{

bool isSameName(const wchar_t* a, const wchar_t* b);
// What of it can be a name: other characters become underscores. Empty when nothing is left.
ZrString repairedName(const wchar_t* name, bool allowVerticalBar = false);
// "/plans/a door.dwg" gives "a door".
ZrString getSymbolNameFromPathName(const wchar_t* path);

ZrString getSymbolName(ZrDbObjectId record); // empty when it is none
Zorv::ErrorStatus getBlockId(ZrDbObjectId& id, const wchar_t* name, const ZrDbDatabase* database);
bool hasBlock(const wchar_t* name, const ZrDbDatabase* database);
template <class T>
Zorv::ErrorStatus openSymbol(T*& record, const wchar_t* name, ZrDb::OpenMode mode, SymUtil::symEnumType kind,
                             const ZrDbDatabase* database)
{
    ZrDbObjectId id;
    record = nullptr;
    const Zorv::ErrorStatus status = SymUtil::getSymbolId(kind, name, id, database);
    return status == Zorv::eOk ? zrdbOpenObject(record, id, mode) : status;
}

} // namespace ZrDbSymbolUtilities
