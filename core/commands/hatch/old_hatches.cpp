/*
 * Reads what old hatches, kept as block references, have stored in their extended data, and makes
 * hatches from it. remembered() accepts the data only if reference and boundary name each other,
 * and remade() builds the hatch, which asHatch() hands out and convertOldHatch() puts in the place
 * of the reference. For hatches not yet converted, watchOldHatches() attaches a reactor that
 * passes changes of the reference or its boundary on to followBoundaryLater().
 */
#include "hatch/old_hatches.h"

#include <algorithm>
#include <numbers>
#include <optional>

#include "boundaries/traced_area.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbObjectReactor.h"
#include "database/ZrDbSolid.h"
#include "hatch/hatch_following.h"
#include "hatch/hatch_maker.h"
#include "hatch/hatch_settings.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "runtime/resbuf.h"

namespace
{

constexpr wchar_t program[] = L"ZORV";
constexpr wchar_t boundarySection[] = L"ASC_BOUNDS";
// Compared with the restype of stored items, so the values are bound to the data in drawings.
enum : short {
    Text = 1000,
    Name = 1001,
    Control = 1002,
    Handle = 1005,
    Point = 1010,
    Place = 1011,
    Real = 1040,
    Short = 1070
};

ZrDbObjectId idOf(const resbuf& item, const ZrDbDatabase* drawing)
{
    ZrDbObjectId id;
    if (item.restype == Handle && item.value.stringValue)
        drawing->getZrDbObjectId(id, false, ZrDbHandle(item.value.stringValue));
    return id;
}

bool isText(const resbuf& item, const wchar_t* text)
{
    return item.restype == Text && ZrString(item.value.stringValue) == text;
}

// One after the other, as long as each is what the caller expects.
class Items
{
public:
    // Goes on behind the name of the section. If there is none, the end is reached and each take()
    // gives null.
    Items(const ZrDbObject& object, const wchar_t* section)
        : m_list(object.xData(program)), m_at(m_list.get())
    {
        while (m_at && !isText(*m_at, section))
            m_at = m_at->next;
        next();
    }
    const resbuf* next() { return m_at ? std::exchange(m_at, m_at->next) : nullptr; }
    // An item of another type stays where it is, so that callers can skip optional items by
    // ignoring the result.
    const resbuf* take(short type) { return m_at && m_at->restype == type ? next() : nullptr; }
    // A missing number reads as 0, which ends the counting loops of remembered() before they
    // start.
    short takeShort()
    {
        const resbuf* const item = take(Short);
        return item ? item->value.shortValue : 0;
    }

private:
    // Owns the items: what next() and take() return is valid only as long as this object. It must
    // be declared before m_at, which starts from it.
    ValueList m_list;
    const resbuf* m_at;
};

struct OldHatch {
    ZrString pattern;
    double scale = 1, angle = 0;
    bool isDouble = false;
    ZrDbObjectIdArray boundary;
    bool isTraced = false; // from the point; else the objects are closed
    ZrGePoint3d point;
};

bool isUserDefined(const ZrString& pattern)
{
    return pattern == L"_U" || pattern.substr(0, 3) == L"_U,";
}

// A boundary knows its hatches, too: copies of a hatch only look as if they had one.
bool isBoundaryOf(const ZrDbObject& boundary, ZrDbObjectId hatch)
{
    Items items(boundary, boundarySection);
    items.take(Control);
    items.take(Short);
    while (const resbuf* const item = items.take(Handle))
        if (idOf(*item, boundary.database()) == hatch)
            return true;
    return false;
}

// What it remembers: nothing unless all of its boundary is there.
std::optional<OldHatch> remembered(const ZrDbBlockReference& reference)
{
    constexpr short asItIs = 2;
    OldHatch hatch;
    Items items(reference, L"HATCH");
    if (!items.take(Control) || !items.take(Short))
        return {};
    const resbuf* const pattern = items.take(Text);
    const resbuf* const scale = items.take(Real);
    const resbuf* const angle = items.take(Real);
    if (!pattern || !scale || !angle)
        return {};
    hatch.pattern = pattern->value.stringValue;
    hatch.scale = scale->value.realValue;
    hatch.angle = angle->value.realValue;
    hatch.isDouble = items.takeShort() != 0;
    const resbuf* const section = items.take(Text);
    if (!section || !isText(*section, boundarySection))
        return {};
    // The number of loops, then for each a flag, the number of its objects and their handles: 1,
    // 2, 2, h1, h2 is one loop, taken as it is, of two objects.
    for (int loops = items.takeShort(); loops > 0; --loops) {
        hatch.isTraced = items.takeShort() != asItIs;
        for (int count = items.takeShort(); count > 0; --count) {
            // A missing or unknown handle gives a null id, which opens no object, and so the whole
            // hatch is refused.
            const resbuf* const item = items.take(Handle);
            const ZrDbObjectId id = item ? idOf(*item, reference.database()) : ZrDbObjectId();
            const ZrDbObjectPointer<ZrDbEntity> object(id);
            if (!object || object->ownerId() != reference.ownerId() ||
                !isBoundaryOf(*object, reference.objectId()))
                return {};
            // An object may bound several loops, but is listed once.
            if (!hatch.boundary.contains(id))
                hatch.boundary.append(id);
        }
    }
    // This text may be missing, and the point may come as either type.
    items.take(Text);
    const resbuf* point = items.take(Point);
    if (!point)
        point = items.take(Place);
    if (!point || hatch.boundary.isEmpty())
        return {};
    hatch.point = {point->value.pointValue[0], point->value.pointValue[1], point->value.pointValue[2]};
    return hatch;
}

std::unique_ptr<ZrDbHatch> remade(const ZrDbBlockReference& reference, const OldHatch& old)
{
    auto hatch = std::make_unique<ZrDbHatch>();
    hatch->setPropertiesFrom(&reference);
    hatch->setLinetype(L"Continuous");
    hatch->setNormal(reference.normal());
    // The normal is set by now, as the way into the plane depends on it. The height of the point
    // above that plane becomes the elevation.
    ZrDbImpHatch& data = *hatch->impHatch();
    const ZrGePoint3d point = data.toWorld().inverse() * old.point;
    hatch->setElevation(point.z);
    if (old.isTraced) {
        ZrDbExtents size;
        reference.getGeomExtents(size);
        data.loops = hatchLoops(
            traceAmong(old.boundary, hatch->normal(), point, size.minPoint().distanceTo(size.maxPoint()))
                .loops);
        // Only a traced hatch gets a seed point. Without one, areasBesideMovedOpenings() takes its
        // objects as selected and leaves it alone.
        data.seedPoints.emplace_back(point.x, point.y);
    } else {
        addLoopsOf(old.boundary, *hatch);
    }

    // The pattern starts where the block's own origin lies in the drawing, seen in the plane of
    // the hatch.
    const ZrGePoint3d origin = data.toWorld().inverse() * (reference.blockTransform() * ZrGePoint3d());
    const bool isPlain = isUserDefined(old.pattern);
    // Only the name is replaced, and what follows it stays: "_U,45" becomes "_USER,45".
    const ZrString pattern = isPlain ? ZrString(L"_USER") + old.pattern.substr(2) : old.pattern;
    hatch->setAssociative(true);
    hatch->setPatternScale(old.scale * std::abs(reference.blockScale().sx));
    // Mirrored if just one of the scales is negative; two make half a turn. For an angle of 30
    // degrees and no rotation, sx = -1 alone gives -30 + 180 = 150, sy = -1 alone gives -30, and
    // both give 210.
    const bool isMirrored = reference.blockScale().sx * reference.blockScale().sy < 0;
    hatch->setPatternAngle((isMirrored ? -old.angle : old.angle) + reference.rotation() +
                           (reference.blockScale().sx < 0 ? std::numbers::pi : 0));
    hatch->setPatternDouble(old.isDouble);
    hatch->setOriginPoint(origin.x, origin.y);
    if (isMirrored)
        willBeMirrored(*hatch, pattern);
    const int kind = ZrHatchPatternAcquisition::valid_hpname(pattern);
    if (data.loops.empty() || hatch->setPattern(PatternKind::typeOf(kind), pattern) != Zorv::eOk ||
        hatch->evaluateHatch() != Zorv::eOk)
        return nullptr;
    return hatch;
}

// Objects that bound old hatches, and these themselves.
class Watcher : public ZrDbObjectReactor
{
public:
    // The hatches are read from the changed object itself, so one that bounds several notifies
    // each of them. A reference counts as its own boundary.
    void modified(const ZrDbObject* object) override
    {
        if (ZrDbBlockReference::cast(object)) {
            followBoundaryLater(object->objectId(), object->objectId());
            return;
        }
        Items items(*object, boundarySection);
        items.take(Control);
        items.take(Short);
        while (const resbuf* const item = items.take(Handle))
            if (const ZrDbObjectId hatch = idOf(*item, object->database()); !hatch.isNull())
                followBoundaryLater(hatch, object->objectId());
    }
};

} // namespace

bool isOldHatch(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    return reference && remembered(*reference);
}

std::unique_ptr<ZrDbHatch> asHatch(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (const auto* const reference = ZrDbBlockReference::cast(entity)) {
        const std::optional<OldHatch> hatch = remembered(*reference);
        return hatch ? remade(*reference, *hatch) : nullptr;
    }
    const auto* const area = ZrDbSolid::cast(entity);
    if (!area)
        return nullptr;
    auto hatch = std::make_unique<ZrDbHatch>();
    hatch->setPropertiesFrom(area);
    hatch->setNormal(area->normal());
    hatch->setElevation(area->elevation());
    const ZrGeMatrix3d toPlane = hatch->impHatch()->toWorld().inverse();
    ZrArray<ZrGePoint2d> corners;
    // A solid stores its corners in zigzag, the last two swapped: for (0, 0), (1, 0), (0, 1), (1,
    // 1) this order goes round the square, while 0 to 3 would cross over.
    for (const int index : {0, 1, 3, 2}) {
        ZrGePoint3d corner;
        area->getVertexAt(index, corner);
        corner = toPlane * corner;
        // A triangle has its last two corners in one place, which would make an edge without
        // length.
        if (corners.isEmpty() || !corners.last().isEqualTo({corner.x, corner.y}))
            corners.append({corner.x, corner.y});
    }
    const bool isMade =
        hatch->appendLoop(ZrDbHatch::kExternal | ZrDbHatch::kPolyline, corners, {}) == Zorv::eOk &&
        hatch->setPattern(ZrDbHatch::kPreDefined, L"SOLID") == Zorv::eOk &&
        hatch->evaluateHatch() == Zorv::eOk;
    return isMade ? std::move(hatch) : nullptr;
}

bool convertOldHatch(ZrDbObjectId id)
{
    ZrDbBlockReference* old = nullptr;
    if (zrdbOpenObject(old, id, ZrDb::kForWrite) != Zorv::eOk)
        return false;
    const std::optional<OldHatch> hatch = remembered(*old);
    std::unique_ptr<ZrDbHatch> made = hatch ? remade(*old, *hatch) : nullptr;
    // Only with this result has the new hatch taken over the id. The old object is then ours to
    // delete, and the new one is closed and released, not destroyed. Otherwise the reference is
    // closed unchanged.
    if (!made || old->handOverTo(made.get(), false) != Zorv::eDeleteOld) {
        old->close();
        return false;
    }
    delete old;
    made.release()->close();
    zrdbWatchBoundary(id);
    return true;
}

void forgetBoundaryOf(ZrDbObjectId oldHatch)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(oldHatch, ZrDb::kForWrite);
    const ValueList list(reference ? reference->xData(program) : nullptr);
    resbuf* last = list.get(); // that stays
    while (last && last->next && !isText(*last->next, boundarySection))
        last = last->next;
    // Also covers a reference that couldn't be opened: its list is empty.
    if (!last || !last->next)
        return;
    // The section ends before the next control item, which stays. With A, B, S, T, } and S as the
    // name of the section, last is B and end is T.
    resbuf* end = last->next;
    while (end->next && end->next->restype != Control)
        end = end->next;
    // The inner exchange cuts the list behind end and hands the rest to last; the outer one gives
    // the cut-out section to its new owner, which frees it. Thus B goes on with }, and no item has
    // two owners.
    const ValueList forgotten(std::exchange(last->next, std::exchange(end->next, nullptr)));
    reference->setXData(list.get());
}

void watchOldHatches(const ZrDbDatabase* drawing)
{
    // Static, as the watched objects go on pointing to it after this function has returned.
    static Watcher watcher;
    // The reverse quote takes the first star literally: names that begin with *X.
    SymUtil::Iterator each(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"`*X*");
    for (; !each.done(); each.step()) {
        ZrDbObjectIdArray references;
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId()); block)
            block->getBlockReferenceIds(references);
        for (const ZrDbObjectId id : references) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            const std::optional<OldHatch> hatch = reference ? remembered(*reference) : std::nullopt;
            if (!hatch)
                continue;
            reference->addReactor(&watcher);
            for (const ZrDbObjectId bound : hatch->boundary)
                ZrDbObject::addReactor(bound, &watcher);
        }
    }
}
