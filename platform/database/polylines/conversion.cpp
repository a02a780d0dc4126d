// Light polylines from old ones and back.
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbPolyline.h"

using Status = Zorv::ErrorStatus;

// Eaten by its successor; an object in no drawing has no place to give away.
static Status replace(ZrDbEntity* old, ZrDbEntity* made)
{
    // An old object outside a drawing takes the same path as one whose handover ended in
    // eDeleteOld. With another status it is not deleted here and still belongs to the caller.
    const Status status = old->database() ? old->handOverTo(made) : Zorv::eDeleteOld;
    if (status != Zorv::eDeleteOld)
        return status;
    delete old;
    return Zorv::eOk;
}

Status ZrDbPolyline::convertFrom(ZrDbEntity*& entity, bool transferId)
{
    const ZrDb2dPolyline* const old = ZrDb2dPolyline::cast(entity);
    if (!old)
        return entity ? Zorv::eWrongKind : Zorv::eNullObject;
    if (old->polyType() != ZrDb2dPolyline::kNoFit)
        return Zorv::eNotApplicable;
    // The copy comes before any handover, so a failure up to here leaves the old entity untouched.
    const auto drawn = old->drawnPolyline();
    if (const Status status = copyFrom(drawn.get()); status != Zorv::eOk)
        return status;
    if (!transferId)
        return Zorv::eOk;
    const Status status = replace(entity, this);
    // replace() has deleted the entity, so the caller's pointer must not keep its address.
    if (status == Zorv::eOk)
        entity = nullptr;
    return status;
}

Status ZrDbPolyline::convertTo(ZrDb2dPolyline*& polyline, bool transferId)
{
    auto made = std::make_unique<ZrDb2dPolyline>();
    made->setPropertiesFrom(this);
    made->setNormal(normal());
    made->setThickness(thickness());
    made->setElevation(elevation());
    if (isClosed())
        made->makeClosed();
    if (hasPlinegen())
        made->setLinetypeGenerationOn();
    if (double width = 0; getConstantWidth(width) == Zorv::eOk) {
        made->setNewStartWidth(width);
        made->setNewEndWidth(width);
    }
    const auto& own = static_cast<const ZrDbImpPolyline&>(*imp());
    for (std::size_t i = 0; i < own.count(); ++i) {
        const ZrDbImpPolyline::Widths widths = own.widthsAt(i);
        // z is 0 because the height is held once, as the elevation set above. Each vertex gets its
        // own widths, whether or not a constant width was found.
        made->appendVertex(new ZrDb2dVertex({own.points[i].x, own.points[i].y, 0}, own.bulges.at(i),
                                            widths.start, widths.end, 0, own.identifiers.at(i)));
    }
    // On success this object is deleted, so nothing after this may touch its members. On failure
    // the new polyline is freed by its unique_ptr and the caller's pointer stays as it was.
    if (transferId)
        if (const Status status = replace(this, made.get()); status != Zorv::eOk)
            return status;
    polyline = made.release();
    return Zorv::eOk;
}

Status ZrDbPolyline::minimizeMemory()
{
    auto& own = static_cast<ZrDbImpPolyline&>(*imp());
    own.points.shrink_to_fit();
    return Zorv::eOk;
}
