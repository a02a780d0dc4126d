/*
 * Keeps a clip boundary and a switch for it as a database object, and hangs that object on a block
 * reference. The way to it leads from the reference's extension dictionary to a dictionary under
 * ZORV_FILTER and there to the entry SPATIAL. Adding a filter makes what is missing on that way,
 * while asking for one only follows it and gives null where it breaks off. A reference outside a
 * drawing can borrow the clip of the one it was marked to be cut like.
 */
#include "database/ZrDbSpatialFilter.h"

#include <algorithm>

#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbSpatialFilter, L"ZrDbObject", zrrxInstantiateClass<ZrDbSpatialFilter>)

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
        f(0, isEnabled);
        f.packed(boundary.points);
        // Twelve numbers of each matrix, row by row: i = 7 is row 1, column 3. The fourth row
        // isn't visited.
        for (ZrGeMatrix3d* const matrix : {&boundary.toPlane, &boundary.toBlock})
            for (int i = 0; i < 12; ++i)
                f(0, (*matrix)(i / 4, i % 4));
        for (bool* const flag : {&boundary.hasFront, &boundary.hasBack, &boundary.isInverted})
            f(0, *flag);
        f(0, boundary.front);
        f(0, boundary.back);
    }

    ZrGiClipBoundary boundary;
    bool isEnabled = true;
};

// Gives changeable data even for a const filter, so whoever writes through it must have write
// access first, as setBoundary asks for.
Data& data(const ZrDbSpatialFilter* filter)
{
    return static_cast<Data&>(*filter->imp());
}

// Measures only the box round the points, so two opposite corners will do: (0, 0) and (4, 3) pass,
// while (0, 0) and (4, 0) have no height.
bool hasArea(const std::vector<ZrGePoint2d>& points)
{
    constexpr double leastSize = 1e-6;
    if (points.size() < 2)
        return false;
    const auto [left, right] = std::minmax_element(points.begin(), points.end(),
                                                   [](const auto& a, const auto& b) { return a.x < b.x; });
    const auto [low, high] = std::minmax_element(points.begin(), points.end(),
                                                 [](const auto& a, const auto& b) { return a.y < b.y; });
    return right->x - left->x >= leastSize && high->y - low->y >= leastSize;
}

} // namespace

ZrDbSpatialFilter::ZrDbSpatialFilter() : ZrDbObject(new Data) {}

const ZrGiClipBoundary& ZrDbSpatialFilter::boundary() const
{
    return data(this).boundary;
}

Status ZrDbSpatialFilter::setBoundary(const ZrGiClipBoundary& boundary)
{
    // Turned down before write access is asked for, so a bad boundary leaves the old one as it
    // was.
    if (!hasArea(boundary.points))
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).boundary = boundary;
    return status;
}

bool ZrDbSpatialFilter::isEnabled() const
{
    return data(this).isEnabled;
}

Status ZrDbSpatialFilter::setIsEnabled(bool enabled)
{
    return zr::changeField(this, data(this).isEnabled, enabled);
}

// Where filters hang

static constexpr wchar_t filtersKey[] = L"ZORV_FILTER", spatialKey[] = L"SPATIAL";

// Leaves the dictionary open for writing in `filters`. The owner is opened for writing only if the
// entry has to be made.
static Status openFilters(ZrDbObjectPointer<ZrDbDictionary>& filters, ZrDbObjectId owner)
{
    ZrDbObjectPointer<ZrDbDictionary> attached(owner);
    if (!attached)
        return attached.openStatus();
    ZrDbObjectId id;
    if (attached->getAt(filtersKey, id) == Zorv::eOk)
        return filters.open(id, ZrDb::kForWrite);
    attached.close();
    if (attached.open(owner, ZrDb::kForWrite) != Zorv::eOk)
        return attached.openStatus();
    auto made = std::make_unique<ZrDbDictionary>();
    if (const Status status = attached->setAt(filtersKey, made.get(), id); status != Zorv::eOk)
        return status;
    // The owner has taken it in, so it is closed and no longer deleted here; had setAt failed, the
    // unique_ptr would have freed it.
    made.release()->close();
    return filters.open(id, ZrDb::kForWrite);
}

Status ZrDbIndexFilterManager::addFilter(ZrDbBlockReference* reference, ZrDbSpatialFilter* filter)
{
    if (reference->extensionDictionary().isNull())
        if (const Status status = reference->createExtensionDictionary(); status != Zorv::eOk)
            return status;
    ZrDbObjectPointer<ZrDbDictionary> filters;
    const Status status = openFilters(filters, reference->extensionDictionary());
    ZrDbObjectId id;
    return status == Zorv::eOk ? filters->setAt(spatialKey, filter, id) : status;
}

ZrDbObjectId ZrDbIndexFilterManager::getFilter(const ZrDbBlockReference* reference)
{
    const ZrDbObjectId attached = reference->extensionDictionary();
    if (attached.isNull()) // nearly always
        return {};
    ZrDbObjectId id;
    const auto* const extensions = ZrDbDictionary::cast(static_cast<ZrDbStub*>(attached)->slowObject());
    if (!extensions || extensions->getAt(filtersKey, id) != Zorv::eOk || id.isErased())
        return {};
    const auto* const filters = ZrDbDictionary::cast(static_cast<ZrDbStub*>(id)->slowObject());
    // `id` first named the inner dictionary and now names the filter. An entry may still name an
    // erased object, hence the check at both steps.
    return filters && filters->getAt(spatialKey, id) == Zorv::eOk && !id.isErased() ? id : ZrDbObjectId();
}

Status ZrDbIndexFilterManager::removeFilter(ZrDbBlockReference* reference)
{
    const ZrDbObjectId id = getFilter(reference);
    if (id.isNull())
        return Zorv::eKeyNotFound;
    const ZrDbObjectPointer<ZrDbSpatialFilter> filter(id, ZrDb::kForWrite);
    if (!filter)
        return filter.openStatus();
    const ZrDbObjectPointer<ZrDbDictionary> filters(filter->ownerId(), ZrDb::kForWrite);
    // The entry goes first, then the filter, and the status is that of the erase. The dictionary
    // stays, even if it is now empty.
    return filters ? filters->remove(id), filter->erase() : filters.openStatus();
}

void zrdbCutLike(ZrDbEntity& copy, const ZrDbEntity& reference)
{
    if (!ZrDbBlockReference::cast(&copy) || !ZrDbBlockReference::cast(&reference))
        return;
    const ZrDbObjectId id = reference.objectId(); // null: it is such a copy itself
    // Copies of copies name the first reference: if B is cut like A and C like B, B has no id, so
    // C takes over A's. One step is then enough in cutLike.
    static_cast<ZrDbImpBlockReference*>(copy.imp())->isCutLike =
        id.isNull() ? static_cast<const ZrDbImpBlockReference*>(reference.imp())->isCutLike : id;
}

// The one whose clip it has.
static const ZrDbBlockReference* cutLike(const ZrDbBlockReference* reference)
{
    ZrDbStub* const other = reference->objectId().isNull()
                                ? static_cast<const ZrDbImpBlockReference*>(reference->imp())->isCutLike
                                : ZrDbObjectId();
    const auto* const found = other ? ZrDbBlockReference::cast(other->slowObject()) : nullptr;
    return found ? found : reference;
}

const ZrGiClipBoundary* getClipBoundaryFromBlockReference(const ZrDbBlockReference* reference)
{
    const ZrDbObjectId id = ZrDbIndexFilterManager::getFilter(cutLike(reference));
    const auto* const filter =
        id.isNull() ? nullptr : ZrDbSpatialFilter::cast(static_cast<ZrDbStub*>(id)->slowObject());
    // Points into the filter's own data, so the caller must neither free it nor keep it beyond the
    // filter.
    return filter && filter->isEnabled() ? &filter->boundary() : nullptr;
}
