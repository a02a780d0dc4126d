/*
 * Leaves entities of model space out of a drawing that is opened in part, and brings them back
 * when later filters let them through. The list leftOut in the drawing's source remembers which
 * they are, and the flag Undone in their stubs is what hides them. A call that finds the list
 * empty fills it, while a later one only takes entities out. For work that needs them, one guard
 * lifts the flag from the whole list and another from a single object, and both put it back at
 * their end.
 */
#include "database/partial_opening.h"

#include <algorithm>

#include "database/base/changes.h"
#include "database/clone/cloner.h"
#include "database/file/source.h"
#include "database/presence.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"

namespace
{

// Decides by the indexes as far as there are any.
class Filter
{
public:
    // Keeps the pointers it gets, so region and layers have to outlive it. Either index may be
    // missing; then the entities themselves are asked.
    Filter(const ZrDbDatabase& drawing, const ZrGiClipBoundary* region, const ZrDbLayerFilter* layers)
        : m_region(region), m_layers(layers)
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing.modelSpaceId());
        m_layerIndex.open(ZrDbIndexFilterManager::getIndex(model, ZrDbLayerIndex::desc()));
        m_places.open(ZrDbIndexFilterManager::getIndex(model, ZrDbSpatialIndex::desc()));
        if (region) {
            // Only the box round the corners counts. With corners (0,0), (10,0) and (0,10) an
            // entity at (9,9) passes, though it is outside the triangle.
            for (const ZrGePoint2d& corner : region->corners())
                m_outline.grow({corner.x, corner.y, 0});
        }
    }

    bool passes(ZrDbStub* entity) const { return isOnLayer(entity) && isInRegion(entity); }

private:
    bool isOnLayer(ZrDbStub* id) const
    {
        if (!m_layers)
            return true;
        // A null layer means that the index is missing or doesn't know this entity, and only then
        // is the object needed.
        ZrDbObjectId layer = m_layerIndex ? m_layerIndex->layerOf(id) : ZrDbObjectId();
        if (const auto* const entity = layer.isNull() ? ZrDbEntity::cast(id->slowObject()) : nullptr)
            layer = entity->layerId();
        return m_layers->has(ZrDbSymbolUtilities::getSymbolName(layer));
    }

    bool isInRegion(ZrDbStub* id) const
    {
        if (!m_region)
            return true;
        ZrDbExtents extents;
        if (const ZrDbExtents* const known = m_places ? m_places->extentsOf(id) : nullptr)
            extents = *known;
        else if (const auto* const entity = ZrDbEntity::cast(id->slowObject()))
            entity->getGeomExtents(extents);
        // The box starts invalid and stays so if neither the index nor the entity fills it. Such
        // an entity passes, since nothing proves it to be outside.
        if (!extents.isValid())
            return true; // endless ones are everywhere
        // From here x and y are those of the region's plane, and z is the depth that front and
        // back are compared with.
        extents.transformBy(m_region->toPlane);
        const ZrGePoint3d &low = extents.minPoint(), &high = extents.maxPoint();
        const ZrGePoint3d &from = m_outline.minPoint(), &to = m_outline.maxPoint();
        // Boxes that merely touch overlap too: with an outline from x = 0 to 10, an entity from 10
        // to 12 passes. In depth it is out only if it lies wholly before the front or wholly
        // behind the back.
        return low.x <= to.x && high.x >= from.x && low.y <= to.y && high.y >= from.y &&
               !(m_region->hasFront && low.z > m_region->front) &&
               !(m_region->hasBack && high.z < m_region->back);
    }

    const ZrGiClipBoundary* m_region;
    const ZrDbLayerFilter* m_layers;
    ZrDbObjectPointer<ZrDbLayerIndex> m_layerIndex;
    ZrDbObjectPointer<ZrDbSpatialIndex> m_places;
    ZrDbExtents m_outline;
};

} // namespace

void ZrDbLayerFilter::add(const ZrString& layer)
{
    if (!has(layer))
        m_layers.append(layer);
}

bool ZrDbLayerFilter::has(const ZrString& layer) const
{
    return std::ranges::any_of(m_layers, [&](const ZrString& each) { return each.equalsNoCase(layer); });
}

// Null for region or layers means no limit of that sort. With both null an empty list stays empty,
// and a filled one is emptied, which opens the rest of the drawing.
Zorv::ErrorStatus applyPartialOpenFilters(ZrDbDatabase* drawing, const ZrGiClipBoundary* region,
                                          const ZrDbLayerFilter* layers)
{
    if (!drawing)
        return Zorv::eNoDatabase;
    zr::DrawingSource& source = drawing->imp()->source();
    const Filter filter(*drawing, region, layers);
    const ZrDbImpDatabase::PassingThrough passing(drawing->imp());
    if (source.leftOut.empty()) {
        for (const ZrDbObjectId entity : zr::entitiesOf(drawing->modelSpaceId()))
            if (!filter.passes(entity))
                source.leftOut.push_back(entity);
        // Flags change only when the walk through model space is over, so the walk doesn't hide
        // what it is still going through.
        for (ZrDbStub* const entity : source.leftOut)
            entity->flags |= ZrDbStubFlag::Undone;
        zr::notePresenceChange();
        return Zorv::eOk;
    }
    // Those that still fail move to the front, and the range returned is the tail that passes now.
    // From A, B, C, D with B and D passing come A, C, B, D, and wanted is B, D. An entity that is
    // already visible isn't tested, so narrower filters hide nothing more.
    const auto wanted = std::ranges::stable_partition(
        source.leftOut, [&](ZrDbStub* entity) { return !filter.passes(entity); });
    // Copied because erase() ends the range, and the entities have to be off the list before they
    // are shown.
    const std::vector<ZrDbStub*> brought(wanted.begin(), wanted.end());
    source.leftOut.erase(wanted.begin(), wanted.end());
    for (ZrDbStub* const entity : brought)
        ZrDbObjectOpener(entity->slowObject()).hide(false);
    return Zorv::eOk;
}

int zrdbCountLeftOut(const ZrDbDatabase* drawing)
{
    return static_cast<int>(drawing->imp()->source().leftOut.size());
}

zr::WholeDrawing::WholeDrawing(ZrDbImpDatabase& drawing) : m_source(drawing.source())
{
    hide(false);
}
zr::WholeDrawing::~WholeDrawing()
{
    hide(true);
}

// Changes the flags alone; the list stays, which is how the destructor knows what to hide again.
void zr::WholeDrawing::hide(bool hidden) const
{
    for (ZrDbStub* const entity : m_source.leftOut)
        entity->flags = hidden ? entity->flags | ZrDbStubFlag::Undone : entity->flags & ~ZrDbStubFlag::Undone;
    notePresenceChange();
}

zr::ReadableObject::ReadableObject(ZrDbObjectId object)
{
    ZrDbStub* const stub = object;
    if (!stub || !stub->has(ZrDbStubFlag::Undone))
        return;
    // Undone by itself isn't enough: a stub that has the flag but isn't on the list stays as it
    // is. Within a WholeDrawing the flag is already off, so this guard does nothing and its
    // destructor hides nothing too early.
    const std::vector<ZrDbStub*>& leftOut = stub->database()->source().leftOut;
    if (std::ranges::find(leftOut, stub) != leftOut.end())
        m_leftOut = stub;
    if (m_leftOut)
        m_leftOut->flags &= ~ZrDbStubFlag::Undone;
}
zr::ReadableObject::~ReadableObject()
{
    if (m_leftOut)
        m_leftOut->flags |= ZrDbStubFlag::Undone;
}
