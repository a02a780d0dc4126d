/*
 * Writes the user's default scales to the roaming settings, a group of numbered values for each
 * scale, and loads scale lists through the shared filter function with both of its switches off.
 */
#include "modules/views/scale_lists.h"

#include "pal/Settings.h"
#include "viewports/listed_scales.h"

void zredSetDefaultScaleList(const ZrScaleEntry* list, int count, const ZrArray<int>& types)
{
    const auto settings = Quenlark::Zorvexa::PAL::Settings::write();
    // The old key goes first, or a shorter list would leave the last entries of a longer one
    // behind.
    settings.roaming(L"").removeKey(L"Scale List");
    auto stored = settings.roaming(L"Scale List");
    for (int i = 0; stored.good() && i < count; ++i) {
        // Padded to two places: entry 3 is stored under " 3.ScaleName", entry 12 under
        // "12.ScaleName".
        const ZrString prefix = ZrString::format(L"%2d", i);
        // Types may be shorter than the list; entries past its end count as 0, which is stored as
        // empty text.
        const int type = i < types.length() ? types[i] : 0;
        stored.setString(prefix + L".ScaleName", list[i].name);
        stored.setString(prefix + L".ScalePaperUnits", ZrString::format(L"%.8lf", list[i].paperUnits));
        stored.setString(prefix + L".ScaleDrawingUnits", ZrString::format(L"%.8lf", list[i].drawingUnits));
        stored.setString(prefix + L".ScaleType", type ? ZrString::format(L"%d", type) : ZrString());
    }
}

void zredLoadScaleList(ZrScaleEntry*& list, int& count, ZrDbDatabase* drawing)
{
    zredLoadAndFilterScaleList(list, count, false, false, drawing);
}
