/*
 * Restores, toggles and deletes the sets of model-space tiles that the viewport table keeps under
 * names. toggle() goes from several tiles to one through single(), and from one to several through
 * restore(). When no records exist under lastSeveral, it splits the window into quarters and gives
 * three of them standard directions instead.
 */
#include "views/kept_tiles.h"

#include <set>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/meant_names.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewportTableRecord.h"
#include "regeneration/regenerate.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"
#include "views/view_directions.h"
#include "window/tile_mode.h"

using namespace mviews;

// One keeps the view, the others show the drawing from above, from the front and from the right.
static void lookAround()
{
    const OverrideCurrentVp current;
    for (ZrViewport* each = windlist; each; each = each->next()) {
        const ZrGePoint2d corner = each->settings().lowerLeft;
        const bool isRight = corner.x > 0, isUpper = corner.y > 0;
        if (isRight && isUpper)
            continue;
        setCurrentViewport(each);
        // A corner with x 0 and y 0.5 gives the view from above, 0.5 and 0 the one from the right,
        // and 0 and 0 the one from the front.
        lookFrom(isUpper   ? ZrGeVector3d(0, 0, 1)
                 : isRight ? ZrGeVector3d(1, 0, 0)
                           : ZrGeVector3d(0, -1, 0),
                 nullptr, ViewChange::Pace::AtOnce);
    }
}

// The tile that is current then shows what the single one did.
bool mviews::toggle()
{
    if (!isTileModeOn())
        return false;
    if (zredNumberOfViewports() > 1)
        return single();
    if (getVpRecsByName(lastSeveral).empty()) {
        if (split(quarters, false) != Refusal::None)
            return false;
        lookAround();
        return true;
    }
    // Copied before restore() replaces the tiles, since GetCurVP() may return another viewport
    // afterwards.
    const pview seen = GetCurVP()->to_pview();
    if (restore(lastSeveral) != Refusal::None)
        return false;
    GetCurVP()->SetupView(seen);
    regenerate(What::Viewport);
    return true;
}

Refusal mviews::restore(const wchar_t* name)
{
    if (getVpRecsByName(name).empty())
        return Refusal::NoSuchSet;
    changeTiles([&] {
        reloadViewports(name);
        applyViewportUcs();
    });
    return Refusal::None;
}

int mviews::deleteSets(const wchar_t* typed)
{
    const ZrString meant = meantNames(typed, namedIn(curDwg->tableId(SymbolKind::Viewport)));
    // A set of four tiles has four records of one name. The std::set keeps that name once, so the
    // result counts sets and not tiles, and deletion waits until the walk over the table is done.
    std::set<ZrString> names;
    const ZrDbObjectPointer<ZrDbViewportTable> table(curDwg->tableId(SymbolKind::Viewport));
    for (int i = 0; table && i < table->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbViewportTableRecord> record(table->idAt(i));
        if (record && !record->getName().equalsNoCase(activeTiles) && wcmatch(record->getName(), meant, true))
            names.insert(record->getName());
    }
    for (const ZrString& name : names)
        deleteTiles(name);
    return static_cast<int>(names.size());
}
