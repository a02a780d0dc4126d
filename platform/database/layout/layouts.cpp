/*
 * Sees to it that model space and paper space have a layout, and makes and names new ones.
 * completeLayouts opens each block's layout, has makeLayout supply one that is missing, then marks
 * the model's and sets the names anew. A layout is tied in three ways that must agree: the
 * dictionary holds it by name, it holds its block, and the block holds its id.
 */
#include "database/layout/layouts.h"

#include <algorithm>

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayoutManager.h"

namespace zr
{

// Numbers may leave places out. -1: there is none.
static int lastPlace(const ZrDbDictionary& layouts)
{
    int last = -1;
    for (ZrDbDictionaryIterator each(&layouts); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
            last = std::max(last, layout->getTabOrder());
    return last;
}

ZrDbObjectId makeLayout(ZrDbDatabase& database, const wchar_t* name, ZrDbObjectId block)
{
    // Both are opened before anything is made, so a failure here leaves the drawing as it was.
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId(), ZrDb::kForWrite);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
    if (!layouts || !record)
        return {};
    auto* const layout = new ZrDbLayout;
    layout->setLayoutName(name);
    layout->setBlock(block);
    // Behind the highest place, without filling gaps: after 0, 1 and 5 comes 6. In an empty
    // dictionary the first gets 0.
    layout->setTabOrder(lastPlace(*layouts) + 1);
    ZrDbImpPlotSettings& settings = *layout->impSettings();
    settings.modelType = block == database.modelSpaceId();
    if (!settings.modelType) { // a sheet is printed as it is
        settings.plotType = ZrDbPlotSettings::kLayout;
        settings.stdScaleType = ZrDbPlotSettings::kOneToOne;
        settings.stdScale = 1;
    }
    ZrDbObjectId id;
    // Until the dictionary has taken the layout it belongs to this function and must be deleted.
    // Afterwards it is only closed.
    if (layouts->setAt(name, layout, id) != Zorv::eOk) {
        delete layout;
        return {};
    }
    layout->close();
    // Comes last, so that the block never refers to a layout that the dictionary refused.
    record->setLayoutId(id);
    return id;
}

ZrString nextLayoutName(ZrDbDatabase& database)
{
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId());
    // With Layout1 and Layout3 there, this gives Layout2. If the dictionary can't be opened, it
    // gives Layout1.
    for (int number = 1;; ++number) {
        ZrString name(L"Layout");
        name += std::to_wstring(number).c_str();
        if (!layouts || !layouts->has(name))
            return name;
    }
}

// List programs used to write names into sheets by which no command found them then.
static void findByTheirNames(const ZrDbDatabase& database)
{
    // Each name is set to what it is already, for what the setter does besides. It is copied
    // first, so that the setter doesn't read the layout's own text while replacing it.
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(database))
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite); layout)
            layout->setLayoutName(ZrString(layout->getLayoutName()));
}

int completeLayouts(ZrDbDatabase& database)
{
    int made = 0;
    const auto need = [&](ZrDbObjectId block, const ZrString& name) {
        ZrDbObjectId layout;
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record)
            layout = record->getLayoutId();
        // An id that is null or doesn't open as a layout counts as missing. Only a layout that
        // could be made adds to the count.
        if (!ZrDbObjectPointer<ZrDbLayout>(layout)) // others may have given its handle twice
            made += !makeLayout(database, name, block).isNull();
    };
    need(database.modelSpaceId(), modelLayout);
    need(database.paperSpaceId(), nextLayoutName(database));
    // Older drawings don't tell.
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> model(database.modelSpaceId()); model)
        if (const ZrDbObjectPointer<ZrDbLayout> layout(model->getLayoutId()); layout)
            layout->impSettings()->modelType = true;
    findByTheirNames(database);
    return made;
}

} // namespace zr
