/*
 * Passes on what hangs on an entity when others take its place: extended data, records of
 * programs, surfaces that follow it, the clipping of a viewport and its seat in groups. Followers
 * and viewports are found through the reactors of the old entity, so these must still be there
 * when it is asked. zrdbHandBelongingsOver deals with data, clipping and groups; surfaces are told
 * by calls of their own, for one heir, for parts joined into a whole, or for a curve that was
 * parted.
 */
#include "database/heirs.h"

#include <map>

#include "database/editor_hooks.h"
#include "database/group_lists.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFollowerPE.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"

// Data of a dimension tell how it measures, and what comes out of a block has its own.
static const ZrDbObject* ownerOfData(ZrDbStub* from)
{
    const ZrDbObject* const object = from ? from->slowObject() : nullptr;
    return ZrDbDimension::cast(object) || ZrDbBlockReference::cast(object) ? nullptr : object;
}

ZrDbObjectIdArray zrdbRecordsOfPrograms(const ZrDbObject& object)
{
    ZrDbObjectIdArray records;
    const ZrDbObjectPointer<ZrDbDictionary> attached(object.extensionDictionary(), ZrDb::kForRead, true);
    if (!attached)
        return records;
    // Nested dictionaries and entries of other classes are left out.
    for (ZrDbDictionaryIterator each(attached); !each.done(); each.next())
        if (each.objectId().objectClass() == ZrDbXrecord::desc())
            records.append(each.objectId());
    return records;
}

static void copyRecords(const ZrDbObjectIdArray& records, ZrDbEntity& heir)
{
    // Without records the heir gets no empty dictionary.
    if (records.isEmpty())
        return;
    heir.createExtensionDictionary();
    ZrDbIdMapping map;
    heir.database()->deepCloneObjects(records, heir.extensionDictionary(), map);
}

template <class Tell> static void forFollowersOf(ZrDbObjectId followed, const Tell& tell)
{
    ZrDbStub* const stub = followed;
    const ZrDbObject* const object = stub ? stub->slowObject() : nullptr;
    // The loop runs over a list of its own, so a follower may change the reactors while it is
    // told.
    for (const ZrDbObjectId id : object ? object->reactors() : ZrDbObjectIdArray())
        if (const auto* const own = ZrDbFollowerPE::cast(
                id.isErased() ? nullptr : id.objectClass()->queryX(ZrDbFollowerPE::desc())))
            tell(*own, id);
}

void zrdbHandSurfacesOver(ZrDbObjectId erased, ZrDbObjectId heir)
{
    forFollowersOf(erased, [=](const auto& own, ZrDbObjectId id) { own.handedOver(id, erased, heir); });
}

void zrdbJoinSurfaces(const ZrDbObjectIdArray& parts, ZrDbObjectId whole)
{
    ZrDbObjectIdArray joined;
    // Parts that still exist are left out with their followers. With A and B erased, C left and W
    // the whole, joined is A, B, W.
    for (const ZrDbObjectId part : parts)
        if (part.isErased())
            joined.append(part);
    if (joined.isEmpty())
        return;
    joined.append(whole);
    // A surface that follows several of them is asked once, as the map holds it by its id.
    std::map<ZrDbObjectId, const ZrDbFollowerPE*> followers;
    for (const ZrDbObjectId part : joined)
        forFollowersOf(part, [&](const auto& own, ZrDbObjectId id) { followers[id] = &own; });
    bool stays = false;
    for (const auto& [id, own] : followers)
        stays |= !own->joined(id, joined, whole);
    if (stays)
        zrdbTellLoss(zr::databaseText(Message::SurfacesStayBesideParts));
}

void zrdbKeepSurfacesWhole(ZrDbObjectId curve)
{
    forFollowersOf(curve, [=](const auto& own, ZrDbObjectId id) { own.parted(id, curve); });
}

ZrDbObjectId zrdbViewportCutBy(ZrDbObjectId outline)
{
    ZrDbStub* const stub = outline;
    const ZrDbObject* const object = stub ? stub->slowObject() : nullptr;
    // A reactor alone proves nothing, so the viewport must also name this outline as its own.
    for (const ZrDbObjectId id : object ? object->reactors() : ZrDbObjectIdArray())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id);
            viewport && viewport->nonRectClipEntityId() == outline)
            return id;
    return {};
}

void zrdbHandOutlineOver(ZrDbObjectId from, ZrDbObjectId outline)
{
    const ZrDbObjectId id = zrdbViewportCutBy(from);
    ZrDbEntity* heir = nullptr;
    if (id.isNull() || zrdbForceOpenObjectOnLockedLayer(heir, outline) != Zorv::eOk)
        return;
    const auto* const curve = ZrDbCurve::cast(heir);
    // While the old outline still exists, an open curve can't take its place; once that is erased,
    // an open one is taken too.
    const bool fits = from.isErased() || !curve || curve->isClosed();
    if (fits)
        heir->addPersistentReactor(id);
    heir->close();
    ZrDbViewport* viewport = nullptr;
    if (!fits || zrdbForceOpenObjectOnLockedLayer(viewport, id) != Zorv::eOk)
        return;
    viewport->setNonRectClipEntityId(outline);
    viewport->close();
    if (const auto tell = zrdbEditorHooks().mustFollow)
        tell(id, outline);
}

void zrdbHandBelongingsOver(const ZrDbObjectIdArray& from, const ZrDbObjectIdArray& heirs,
                            std::vector<Succession>* forGroups)
{
    if (from.isEmpty())
        return;
    // Only the first of the old ones gives data and clipping, while groups hear of them all. If A
    // is split into B and C, both get A's data, but B alone becomes the outline of the viewport.
    if (const ZrDbObject* const object = ownerOfData(from[0])) {
        const ValueList data(object->xData());
        const ZrDbObjectIdArray records = zrdbRecordsOfPrograms(*object);
        for (const ZrDbObjectId id : data || !records.isEmpty() ? heirs : ZrDbObjectIdArray()) {
            ZrDbEntity* heir = nullptr;
            if (zrdbForceOpenObjectOnLockedLayer(heir, id) != Zorv::eOk)
                continue;
            heir->setXData(data.get());
            copyRecords(records, *heir);
            heir->close();
        }
    }
    if (!heirs.isEmpty())
        zrdbHandOutlineOver(from[0], heirs[0]);
    // With forGroups the succession is only noted for the caller, and no group changes here.
    forGroups ? forGroups->push_back({from, heirs}) : zrdbJoinGroups(heirs, from);
}
