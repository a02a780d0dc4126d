/*
 * Reads and writes the last answers as one block on the shown layout; without a layout, reading
 * gives fresh values and writing does nothing.
 */
#include "transform/last_values.h"

#include "database/ZrDbLayout.h"
#include "viewports/open_layouts.h"

ZrDbLayoutLastData lastValues()
{
    ZrDbLayoutLastData values;
    if (ZrDbLayout* const layout = openShownLayout(ZrDb::kForRead)) {
        values = layout->lastData();
        closeLayout(layout);
    }
    return values;
}

void changeLastValues(const ZrDbLayoutLastData& values)
{
    if (ZrDbLayout* const layout = openShownLayout(ZrDb::kForWrite)) {
        layout->setLastData(values);
        closeLayout(layout);
    }
}
