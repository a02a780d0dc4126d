/*
 * Takes sky backgrounds away from viewports and later puts the same ones back. Calls for a layout
 * or for all layouts come down to the call for one viewport, and that to change(), which treats
 * tiles and layout viewports alike. The skies taken away are remembered by viewport id in the
 * document's globals, so a sky returns only where one was removed through here. Loops stop at the
 * first failure and leave the earlier changes in place.
 */
#include "modules/views/sky_backgrounds.h"

#include <map>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/scene_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "viewports/generation_list.h"
#include "viewports/viewport_settings.h"
#include "viewports/ZrViewport.h"

using Status = Zorv::ErrorStatus;

namespace
{
// An entry stays after its sky is back, and the next removal overwrites it.
struct HiddenSkies {
    std::map<ZrDbObjectId, ZrDbObjectId> skies; // by viewport
};

// Decided by whether the object opens as a ZrDbSkyBackground.
bool isSky(ZrDbObjectId background)
{
    return bool(ZrDbObjectPointer<ZrDbSkyBackground>(background));
}

ZrViewport* shownBy(ZrDbObjectId record) // null: it belongs to a layout that isn't open
{
    for (ZrViewport* const each : allViewports())
        if (each->recordId() == record)
            return each;
    return nullptr;
}

// A viewport that is open knows better than its record what it shows.
template <class View> Status change(View& record, bool skyOn)
{
    auto& hidden = GetDocGlobals()->part<HiddenSkies>().skies;
    const auto known = hidden.find(record.objectId());
    ZrViewport* const viewport = shownBy(record.objectId());
    const ZrDbObjectId before = viewport ? viewport->settings().view.background : record.background();
    // Nothing to do if the viewport is already as wanted, or if a sky is asked for but none is
    // remembered. A viewport with another background thus passes through both directions
    // untouched.
    if (isSky(before) == skyOn || (skyOn && (known == hidden.end() || !isSky(known->second))))
        return Zorv::eOk;
    ZrDbObjectId now = skyOn      ? known->second
                       : viewport ? viewport->settings().otherBackground // that SKYSTATUS shows, too
                                  : ZrDbObjectId();
    // A background that was erased meanwhile, or is of the wrong kind, is replaced by none.
    // Without this, removing a sky could put another sky in its place.
    if (now.isNull() || now.isErased() || isSky(now) != skyOn)
        now = {};
    if (viewport) {
        // The two backgrounds change places: with the sky back, the one it covers waits here, and
        // the next removal finds it again.
        viewport->settings().otherBackground = before;
        viewport->setBackground(now);
    } else if (const Status status = record.upgradeOpen(); status != Zorv::eOk) {
        // Leaves before the sky is remembered, so a failed change alters neither the record nor
        // the map.
        return status;
    } else {
        record.setBackground(now);
    }
    // Only removal writes the map; on the way back, before isn't a sky and would overwrite the one
    // to remember.
    if (!skyOn)
        hidden[record.objectId()] = before;
    return Zorv::eOk;
}

bool isInPerspective(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    return viewport && viewport->perspectiveEnabled();
}
} // namespace

Status ViewportBackground::updateViewportSkyBackground(bool skyOn, ZrDbObjectId id)
{
    if (id.isNull())
        return Zorv::eNullId;
    // The id may name either kind of object, so it is tried as a tile first; if it opens as
    // neither, the second attempt's status is returned.
    if (const ZrDbObjectPointer<ZrDbViewportTableRecord> tile(id); tile)
        return change(*tile, skyOn);
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    return viewport ? change(*viewport, skyOn) : viewport.openStatus();
}

Status ViewportBackground::updateViewportsOfLayout(bool skyOn, const ZrDbLayout& layout, bool perspectiveOnly)
{
    for (const ZrDbObjectId id : layout.getViewportArray())
        if (!perspectiveOnly || isInPerspective(id))
            if (const Status status = updateViewportSkyBackground(skyOn, id); status != Zorv::eOk)
                return status;
    return Zorv::eOk;
}

Status ViewportBackground::updateViewportsOfAllLayouts(bool skyOn, bool perspectiveOnly)
{
    // Without a drawing the id is null, no dictionary opens, and the result is eNullId.
    const ZrDbObjectPointer<ZrDbDictionary> layouts(curDwg ? curDwg->layoutDictionaryId() : ZrDbObjectId());
    if (!layouts)
        return Zorv::eNullId;
    for (ZrDbDictionaryIterator each(layouts); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
            if (const Status status = updateViewportsOfLayout(skyOn, *layout, perspectiveOnly);
                status != Zorv::eOk)
                return status;
    // perspectiveOnly isn't applied to tiles: they are changed in either case.
    const ZrDbObjectPointer<ZrDbViewportTable> tiles(curDwg->tableId(SymbolKind::Viewport));
    for (int i = 0; tiles && i < tiles->recordCount(); ++i)
        if (const Status status = updateViewportSkyBackground(skyOn, tiles->idAt(i)); status != Zorv::eOk)
            return status;
    return Zorv::eOk;
}

void zrediSyncSkyBackground(bool skyOn)
{
    // Views that aren't 3D are left out, and the status is dropped.
    if (GetCurVP() && GetCurVP()->is3dZrGsView())
        ViewportBackground::updateViewportSkyBackground(skyOn, GetCurVP()->recordId());
}
