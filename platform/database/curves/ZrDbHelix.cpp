/*
 * Keeps a helix as a HelixShape together with the spline curve computed from it. Edits work on a
 * copy of the shape and finish in take(), which replaces shape and curve together so that they
 * don't drift apart; most pass through setShape(), which has tidy() judge the copy first. Filing
 * stores the shape and rebuilds the curve on reading.
 */
#include "database/ZrDbHelix.h"

#include "database/curve_joining.h"
#include "database/entity/setters.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpSpline.h"
#include "geometry/matrices.h"

ZR_RX_CLASS(ZrDbHelix, L"ZrDbSpline", zrrxInstantiateClass<ZrDbHelix>, 0, L"HELIX")

using Status = Zorv::ErrorStatus;

namespace
{
// The inherited curve serves the spline side, shape is what edits start from. Assigning one
// without the other would leave them in disagreement, so changes go through take().
struct ImpHelix : ZrDbImpSpline {
    HelixShape shape;

    void take(const HelixShape& changed)
    {
        shape = changed;
        curve = shape.curve();
        isNull = false;
    }
};

ImpHelix& data(const ZrDbHelix* helix)
{
    return static_cast<ImpHelix&>(*helix->impSpline());
}

// Removes the part of the way that runs along the axis and measures the rest. This needs a unit
// axis: from the origin along Z, the point (3,4,7) is at distance 5.
double fromAxis(const HelixShape& shape, const ZrGePoint3d& point)
{
    const ZrGeVector3d way = point - shape.base;
    return (way - shape.axis * shape.axis.dotProduct(way)).length();
}
} // namespace

ZrDbHelix::ZrDbHelix() : ZrDbSpline(new ImpHelix) {}
ZrDbHelix::ZrDbHelix(const HelixShape& shape) : ZrDbHelix()
{
    setShape(shape);
}

const HelixShape& ZrDbHelix::shape() const
{
    return data(this).shape;
}
// Taken by value because tidy() works on the shape itself; what it leaves behind is what gets
// stored.
Status ZrDbHelix::setShape(HelixShape shape)
{
    const bool isSound = shape.tidy();
    return zr::change(this, isSound, [&] { data(this).take(shape); });
}

Status ZrDbHelix::reverseCurve()
{
    HelixShape reversed = shape();
    reversed.reverse();
    return setShape(reversed);
}

// The curve follows from the shape.
void ZrDbHelix::dwgOutFields(ZrDbDwgFiler* filer) const
{
    // Calls the curve's method and passes over the spline's, whose data would repeat what the
    // shape already says. The order below must match dwgInFields().
    ZrDbCurve::dwgOutFields(filer);
    const HelixShape& helix = shape();
    filer->writeBool(isNull());
    filer->writeBool(showsHull());
    filer->writePoint(helix.base);
    filer->writeVector(helix.axis);
    filer->writeVector(helix.start);
    for (const double value : {helix.baseRadius, helix.topRadius, helix.height, helix.turns})
        filer->writeReal(value);
    filer->writeBool(helix.isClockwise);
}

Status ZrDbHelix::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbCurve::dwgInFields(filer);
    ImpHelix& own = data(this);
    own.isNull = filer->readBool();
    own.showsHull = filer->readBool();
    HelixShape helix;
    helix.base = filer->readPoint();
    helix.axis = filer->readVector();
    helix.start = filer->readVector();
    for (double* const value : {&helix.baseRadius, &helix.topRadius, &helix.height, &helix.turns})
        *value = filer->readReal();
    helix.isClockwise = filer->readBool();
    // Only this copy is tidied, to learn whether the values are usable. The untouched one is
    // stored, as tidying could alter them and a file would change by being read and written.
    HelixShape sound = helix;
    if (filer->filerStatus() == Zorv::eOk && !sound.tidy())
        filer->setFilerStatus(Zorv::eUnreadable);
    // After a failed read the helix counts as null and keeps its previous shape and curve.
    if (filer->filerStatus() != Zorv::eOk)
        own.isNull = true;
    else if (!own.isNull)
        own.take(helix); // to the last bit what was written
    return filer->filerStatus();
}

Status ZrDbHelix::subExplode(ZrArray<void*>& pieces) const
{
    ZrDbEntity* spline = nullptr;
    const Status status = zrdbConvertEntityToSpline(this, spline);
    // The new spline is handed over as a bare pointer, and nothing is appended on failure.
    if (status == Zorv::eOk)
        pieces.append(spline);
    return status;
}

Status ZrDbHelix::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // A copy is transformed, so a matrix the shape can't follow leaves the helix as it was.
    HelixShape moved = shape();
    if (!moved.transformBy(matrix))
        return Zorv::eNotApplicable;
    data(this).take(moved);
    return Zorv::eOk;
}

Status ZrDbHelix::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    const HelixShape& helix = shape();
    // The order has to agree with the grip constants used in subMoveGripPointsAt().
    for (const ZrGePoint3d& point :
         {helix.base, helix.startPoint(), helix.top(), helix.endPoint(), helix.afterATurn()})
        points.append(point);
    return Zorv::eOk;
}

Status ZrDbHelix::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (indices.contains(BaseGrip))
        return subTransformBy(ZrGeMatrix3d::translation(offset));
    const HelixShape before = shape();
    // Several grips may move at once, so new values are measured from the state before the move
    // and don't influence each other.
    HelixShape changed = before;
    const double rise = before.axis.dotProduct(offset);
    if (indices.contains(StartGrip))
        changed.baseRadius = fromAxis(before, before.startPoint() + offset);
    if (indices.contains(EndGrip))
        changed.topRadius = fromAxis(before, before.endPoint() + offset);
    if (indices.contains(TopGrip))
        changed.height += rise;
    else if (indices.contains(TurnGrip) && before.height > 0)
        changed.turns = before.height / (before.turnHeight() + rise);
    return setShape(changed);
}

Status ZrDbHelix::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(shape().base);
    points.append(shape().top());
    return Zorv::eOk;
}

// With one end of its axis it grows and leans.
Status ZrDbHelix::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const bool movesBase = indices.contains(0), movesTop = indices.contains(1);
    if (movesBase == movesTop)
        return movesBase ? subTransformBy(ZrGeMatrix3d::translation(offset)) : Zorv::eOk;
    HelixShape changed = shape();
    // The top has to be found before the base moves, because it would otherwise travel along
    // instead of staying in place.
    const ZrGePoint3d top = changed.top() + (movesTop ? offset : ZrGeVector3d());
    if (movesBase)
        changed.base += offset;
    const ZrGeVector3d way = top - changed.base;
    if (way.isZeroLength())
        return Zorv::eBadArgument;
    // The axis goes in at full length and setShape() runs tidy() on it. A top at (0,0,3) moved by
    // (4,0,0) gives the way (4,0,3) and the height 5.
    changed.axis = way;
    changed.height = way.length();
    return setShape(changed);
}
