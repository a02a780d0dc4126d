// Titles tell at which scales their sheet shows the model: they follow when a viewport comes, goes, or gets
// another one, whoever brought that about.
#include <map>
#include <utility>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbViewport.h"
#include "documents/field_updates.h"
#include "notices/following.h"
#include "viewports/layout_viewports.h"

namespace
{
struct ToldScales {
    ZrDbObjectId sheet;
    std::map<ZrDbObjectId, std::pair<double, ZrDbObjectId>> scales; // of its viewports, and what names them
};

ToldScales scalesOnSheet()
{
    ToldScales now{curDwg->paperSpaceId(), {}};
    for (const ZrDbObjectId id : viewportsOfLayout())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport && !isSheetItself(viewport))
            now.scales[id] = {viewport->isOn() ? viewport->customScale() : 0, viewport->annotationScale()};
    return now;
}

void followScales()
{
    if (!curDwg || isTileModeOn())
        return;
    ToldScales& told = GetDocGlobals()->part<ToldScales>();
    const ToldScales before = std::exchange(told, scalesOnSheet());
    if (before.sheet == told.sheet && before.scales != told.scales)
        updateFields(curDwg, FieldContext::Regenerate);
}

[[maybe_unused]] const bool areFollowed = changesRest.follow([](const RestOfChanges&) { followScales(); });
} // namespace
