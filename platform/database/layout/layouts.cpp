#include "database/layout/layouts.h"

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"

namespace zr
{

ZrDbObjectId makeLayout(ZrDbDatabase& database, const wchar_t* name, ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId(), ZrDb::kForWrite);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
    if (!layouts || !record)
        return {};
    auto* const layout = new ZrDbLayout;
    layout->setLayoutName(name);
    layout->setBlock(block);
    layout->setTabOrder(layouts->numEntries());
    ZrDbObjectId id;
    if (layouts->setAt(name, layout, id) != Zorv::eOk) {
        delete layout;
        return {};
    }
    layout->close();
    record->setLayoutId(id);
    return id;
}

ZrString nextLayoutName(ZrDbDatabase& database)
{
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId());
    for (int number = 1;; ++number) {
        ZrString name(L"Layout");
        name += std::to_wstring(number).c_str();
        if (!layouts || !layouts->has(name))
            return name;
    }
}

int completeLayouts(ZrDbDatabase& database)
{
    int made = 0;
    const auto need = [&](ZrDbObjectId block, const ZrString& name) {
        ZrDbObjectId layout;
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record)
            layout = record->getLayoutId();
        if (layout.isErased())
            made += !makeLayout(database, name, block).isNull();
    };
    need(database.modelSpaceId(), modelLayout);
    need(database.paperSpaceId(), nextLayoutName(database));
    return made;
}

} // namespace zr
