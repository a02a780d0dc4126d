// A drawing may be opened in part: what lies in a region and on certain layers of its model. The rest isn't
// seen and can't be changed, and is saved as it was. Indexes tell what that is without looking at every
// object.
#pragma once

#include <unordered_map>

#include "database/ZrDbExtents.h"
#include "database/ZrDbObject.h"
#include "gi/ZrGiClipBoundary.h"
#include "runtime/ZrStringArray.h"

class ZrDbBlockTableRecord;

class ZrDbLayerFilter
{
public:
    void add(const ZrString& layer);
    bool has(const ZrString& layer) const;
    int layerCount() const { return m_layers.length(); }
    const ZrStringArray& layers() const { return m_layers; }

private:
    ZrStringArray m_layers;
};

// Null: everywhere, or on all layers. The first call leaves out what doesn't pass; later ones bring more.
Zorv::ErrorStatus applyPartialOpenFilters(ZrDbDatabase* drawing, const ZrGiClipBoundary* region,
                                          const ZrDbLayerFilter* layers);
int zrdbCountLeftOut(const ZrDbDatabase* drawing); // objects of its model

// On which layer each object of a block lies.
class ZrDbLayerIndex : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbLayerIndex)

public:
    ZrDbLayerIndex();

    void build(const ZrDbBlockTableRecord& block);
    ZrDbObjectId layerOf(const ZrDbStub* entity) const; // null: it isn't known

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

// Where they lie.
class ZrDbSpatialIndex : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbSpatialIndex)

public:
    ZrDbSpatialIndex();

    void build(const ZrDbBlockTableRecord& block);
    const ZrDbExtents* extentsOf(const ZrDbStub* entity) const; // null: they aren't known

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

namespace ZrDbIndexFilterManager
{
ZrDbObjectId getIndex(const ZrDbBlockTableRecord* block, const ZrRxClass* indexClass); // null: there is none
// Those that INDEXCTL asks for are made anew, others go. Each save does that.
void updateIndexes(ZrDbDatabase* drawing);
} // namespace ZrDbIndexFilterManager

namespace zr
{
struct DrawingSource;

// While one lives, what was left out counts too: for saving, and for what the drawing needs.
class WholeDrawing
{
public:
    explicit WholeDrawing(ZrDbImpDatabase& drawing);
    ~WholeDrawing();
    WholeDrawing(const WholeDrawing&) = delete;
    WholeDrawing& operator=(const WholeDrawing&) = delete;

private:
    void hide(bool hidden) const;
    DrawingSource& m_source;
};

// While one lives, a single object that was left out can be read, as by fields that tell of it.
class ReadableObject
{
public:
    explicit ReadableObject(ZrDbObjectId object);
    ~ReadableObject();
    ReadableObject(const ReadableObject&) = delete;
    ReadableObject& operator=(const ReadableObject&) = delete;

private:
    ZrDbStub* m_leftOut = nullptr;
};
} // namespace zr
