#include "transform/last_values.h"

#include "database/ZrDbLayout.h"
#include "layouts/CZrLayoutManager.h"

static ZrDbLayout* openLayout(ZrDb::OpenMode mode)
{
    CZrLayoutManager* const layouts = CZrLayoutManager::instance();
    return layouts->openLayout(layouts->getActiveLayoutBTRId(), mode);
}

ZrDbLayoutLastData lastValues()
{
    ZrDbLayoutLastData values;
    if (ZrDbLayout* const layout = openLayout(ZrDb::kForRead)) {
        values = layout->lastData();
        CZrLayoutManager::instance()->closeLayout(layout);
    }
    return values;
}

void changeLastValues(const ZrDbLayoutLastData& values)
{
    if (ZrDbLayout* const layout = openLayout(ZrDb::kForWrite)) {
        layout->setLastData(values);
        CZrLayoutManager::instance()->closeLayout(layout);
    }
}
