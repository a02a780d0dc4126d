/*
 * Remembers which objects cross a dimension, and cuts gaps into its lines where they do. The break
 * data lies in the extension dictionary of the dimension and listens to the objects added to it;
 * when one of them changes or is erased, an editor hook is told. While the picture is made, the
 * finished pieces pass through withBreaks, which finds the break data and lets a Breaker replace
 * each curve that is crossed by what is left of it.
 */
#include "database/dimensions/breaks.h"

#include "database/dimensions/dimension_line.h"
#include "database/dimensions/dimension_ties.h"
#include "database/editor_hooks.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "geometry/plane.h"

ZR_RX_CLASS(ZrDbBreakData, L"ZrDbObject", zrrxInstantiateClass<ZrDbBreakData>, 0, L"BREAKDATA")

using Status = Zorv::ErrorStatus;

zr::BreakData& zr::dataOf(const ZrDbBreakData* breaks)
{
    return static_cast<BreakData&>(*breaks->imp());
}
static zr::BreakData& data(const ZrDbBreakData* breaks)
{
    return zr::dataOf(breaks);
}

ZrDbBreakData::ZrDbBreakData() : ZrDbObject(new zr::BreakData) {}

ZrDbObjectId ZrDbBreakData::dimObjId() const
{
    return data(this).dimension;
}
const ZrDbObjectIdArray& ZrDbBreakData::objects() const
{
    return data(this).objects;
}
double ZrDbBreakData::size() const
{
    return data(this).size;
}
// An object that is already listed counts as success and changes nothing. Listening needs the id
// of this object, so it starts here only if the data is already in a drawing.
Status ZrDbBreakData::add(ZrDbObjectId object)
{
    if (data(this).objects.contains(object))
        return Zorv::eOk;
    const Status status = zr::change(this, !object.isNull(), [&] { data(this).objects.append(object); });
    if (status == Zorv::eOk && !objectId().isNull())
        zr::listenTo(object, objectId());
    return status;
}

// Dimensions must build their block anew, as the gaps are cut into its pieces. For other entities
// it is enough that their graphics are marked as modified.
void ZrDbBreakData::updateDimension() const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(dimObjId(), ZrDb::kForWrite);
    if (auto* const dimension = ZrDbDimension::cast(entity.object()))
        dimension->recomputeDimBlock();
    else if (entity)
        entity->recordGraphicsModified();
}

Status ZrDbBreakData::updateAssociativity(const ZrDbObjectIdArray& splitOff)
{
    // Stops at the first failure; the pieces added before it stay in the list.
    for (const ZrDbObjectId piece : splitOff)
        if (const Status status = add(piece); status != Zorv::eOk)
            return status;
    return Zorv::eOk;
}

void ZrDbBreakData::watchedModified(const ZrDbObject* object)
{
    if (const auto tell = zrdbEditorHooks().mustFollow)
        tell(objectId(), object->objectId());
}
// Erasing and bringing back are treated alike, as the flag is ignored: both count as a change.
void ZrDbBreakData::watchedErased(const ZrDbObject* object, bool)
{
    watchedModified(object);
}

void zr::BreakData::fields(Fields& f)
{
    f(watched(), dimension);
    f(0, size);
    f(watched(), objects);
}

// The picture

namespace zr
{

namespace
{
// Null: it has none.
ZrDbObjectId breaksOf(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(entity.extensionDictionary());
    ZrDbObjectId breaks;
    if (dictionary)
        dictionary->getAt(ZrDbBreakData::dictionaryKey, breaks);
    return breaks;
}

class Breaker
{
public:
    Breaker(const ZrDbBreakData& breaks, double size, const ZrGePlane& plane)
        : m_breaks(breaks), m_half(size / 2), m_plane(plane)
    {
    }

    // What isn't a curve never enters the loop, so it has no crossings and is passed on whole.
    void add(std::unique_ptr<ZrDbEntity> piece, Pieces& pieces) const
    {
        const auto* const curve = ZrDbCurve::cast(piece.get());
        ZrArray<ZrGePoint3d> crossings;
        for (int i = 0; curve && i < m_breaks.objects().length(); ++i)
            if (const ZrDbObjectPointer<ZrDbEntity> object(m_breaks.objects()[i]); object)
                piece->intersectWith(object.object(), ZrDb::kExtendNone, m_plane, crossings);
        if (crossings.isEmpty())
            return pieces.push_back(std::move(piece));
        LineParts parts;
        parts.add(0, lengthOf(*curve));
        for (const ZrGePoint3d& crossing : crossings)
            if (double param = 0, length = 0; curve->getParamAtPoint(crossing, param) == Zorv::eOk &&
                                              curve->lengthAt(param, length) == Zorv::eOk)
                parts.cut(length - m_half, length + m_half);
        for (const LineParts::Part& part : parts.all())
            if (double from = 0, to = 0; curve->paramAtLength(part.from, from) == Zorv::eOk &&
                                         curve->paramAtLength(part.to, to) == Zorv::eOk)
                if (std::unique_ptr<ZrDbEntity> rest(curve->part(from, to)); rest)
                    pieces.push_back(std::move(rest));
    }

private:
    const ZrDbBreakData& m_breaks;
    const double m_half;
    const ZrGePlane& m_plane;
};

// One for each thread, so that a drawing made in another thread at the same time still gets its
// gaps.
thread_local bool isBreaking = false;
} // namespace

// Dimensions that break one another cross each other's whole lines: none waits for the gaps of the other.
Pieces withBreaks(const ZrDbEntity& entity, const ZrGePlane& plane, Pieces pieces, double scale)
{
    if (isBreaking || entity.extensionDictionary().isNull())
        return pieces;
    const ZrDbObjectPointer<ZrDbBreakData> breaks(breaksOf(entity));
    if (!breaks)
        return pieces;
    // Set until all pieces are through, since intersectWith may ask another dimension for its
    // picture and come back here. A return added before the reset would leave this thread without
    // gaps from then on.
    isBreaking = true;
    const Breaker breaker(*breaks, breaks->size() * scale, plane);
    Pieces broken;
    for (std::unique_ptr<ZrDbEntity>& piece : pieces)
        breaker.add(std::move(piece), broken);
    isBreaking = false;
    return broken;
}

} // namespace zr
