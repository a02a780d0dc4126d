#include "database/symbol_search.h"

#include <string>

#include "database/classic_print.h"
#include "database/meant_names.h"
#include "database/symbol_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "runtime/file_names.h"

namespace SymUtil
{

SymbolKind tableOf(symEnumType kind)
{
    switch (kind) {
    case kBlock: return SymbolKind::Block;
    case kLayer: return SymbolKind::Layer;
    case kLinetype: return SymbolKind::Linetype;
    case kTextStyle: return SymbolKind::TextStyle;
    case kView: return SymbolKind::View;
    case kViewport: return SymbolKind::Viewport;
    case kDimStyle: return SymbolKind::DimStyle;
    case kUcs: return SymbolKind::Ucs;
    }
    return SymbolKind{};
}

const wchar_t* tableTypeName(symEnumType kind)
{
    switch (kind) {
    case kBlock: return L"block";
    case kLayer: return L"layer";
    case kLinetype: return L"linetype";
    case kTextStyle: return L"text style";
    case kView: return L"view";
    case kViewport: return L"viewport configuration";
    case kDimStyle: return L"dimension style";
    case kUcs: return L"UCS";
    }
    return nullptr;
}

Zorv::ErrorStatus getSymbolId(symEnumType kind, const wchar_t* name, ZrDbObjectId& id,
                              const ZrDbDatabase* database)
{
    id = {};
    if (!database)
        return Zorv::eNoDatabase;
    const ZrDbObjectPointer<ZrDbSymbolTable> table(database->tableId(tableOf(kind)));
    return table ? table->getAt(name, id) : table.openStatus();
}

Iterator::Iterator(symEnumType kind, const ZrDbDatabase* database, int options, const wchar_t* name)
    : m_status(database ? Zorv::eOk : Zorv::eNoDatabase)
{
    if (!database)
        return;
    const ZrDbObjectPointer<ZrDbSymbolTable> table(database->tableId(tableOf(kind)));
    m_status = table.openStatus();
    if (!table)
        return;
    ZrString wanted = name ? name : L"*";
    if (options & kPattern)
        wanted = meantNames(wanted, namedIn(table->objectId()));
    const bool dependents = options & kDependentsToo || wanted.find(L'|') != ZrString::npos;
    for (ZrDbSymbolTableIterator records(table, true); !records.done(); records.step()) {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(records.getRecordId());
        if (!record || (record->isDependent() && !dependents))
            continue;
        const auto* const style = ZrDbTextStyleTableRecord::cast(record);
        if (options & kNoShapeFiles && style && style->isShapeFile())
            continue;
        if (options & kPattern ? wcmatch(record->getName(), wanted, true)
                               : wanted.equalsNoCase(record->getName()))
            m_ids.append(records.getRecordId());
    }
}

ZrString Iterator::recordName() const
{
    return ZrDbSymbolUtilities::getSymbolName(getRecordId());
}

} // namespace SymUtil

namespace ZrDbSymbolUtilities
{

bool isSameName(const wchar_t* a, const wchar_t* b)
{
    return ZrString(a).equalsNoCase(b);
}

ZrString repairedName(const wchar_t* name, bool allowVerticalBar)
{
    constexpr std::size_t longest = 255;
    std::wstring repaired(ZrString(name).substr(0, longest).c_str());
    for (wchar_t& c : repaired)
        if (const wchar_t one[] = {c, 0}; !zrdbIsValidSymbolName(one, allowVerticalBar))
            c = L'_';
    return repaired.c_str();
}

ZrString getSymbolNameFromPathName(const wchar_t* path)
{
    const ZrString file = zr::withoutFolder(path);
    return repairedName(ZrString(file.substr(0, file.rfind(L'.'))).trim()); // as names are typed
}

ZrString getSymbolName(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id, ZrDb::kForRead, true);
    return record ? record->getName() : ZrString();
}

Zorv::ErrorStatus getBlockId(ZrDbObjectId& id, const wchar_t* name, const ZrDbDatabase* database)
{
    return SymUtil::getSymbolId(SymUtil::kBlock, name, id, database);
}

bool hasBlock(const wchar_t* name, const ZrDbDatabase* database)
{
    ZrDbObjectId id;
    return getBlockId(id, name, database) == Zorv::eOk;
}

} // namespace ZrDbSymbolUtilities
