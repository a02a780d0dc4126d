/*
 * Turns the pointer into a rectangle's corner by treating the plane's two axes apart: a typed side
 * fixes the corner along its own axis and leaves the other to the pointer. The base class runs the
 * drag and calls the overrides here: addSizes before it, then constrained and placeSize on
 * updates. Typed sides are kept here, not in the base class's held length and angle.
 */
#include "jigs/ZrCornerDDJig.h"

#include <cmath>

#include "database/ZrDbDimData.h"

ZrCornerDDJig::ZrCornerDDJig(const ZrGePoint3d& basePoint, From from)
    : ZrPointDDJig(basePoint, Line, true), m_share(from == From::Centre ? 0.5 : 1)
{
}

void ZrCornerDDJig::addSizes(ZrArray<ZrDbDimData*>& sizes)
{
    for (const Side side : {AlongX, AlongY})
        sizes.append(ZirDDJig::makeAlnDimData(side, base(), base(), base(), plane(), {.isFocal = true}));
}

// Outside of the rectangle: at the side of the corner, and to the left.
void ZrCornerDDJig::placeSize(ZrDbDimData& size, double scale)
{
    const ZrGeVector3d way = result() - base();
    const ZrGeVector3d x = plane().xAxis * way.dotProduct(plane().xAxis),
                       y = plane().yAxis * way.dotProduct(plane().yAxis);
    // Dividing by the share gives whole sides: with the first point at x 0 and the corner at 4,
    // opposite is at 0 for a share of 1 and at -4 for 0.5.
    const ZrGePoint3d corner = base() + x + y, opposite = corner - (x + y) / m_share;
    const bool isRight = way.dotProduct(plane().xAxis) > 0, isAbove = way.dotProduct(plane().yAxis) > 0;
    ZrGePoint3d from = corner, to = corner - x / m_share;
    if (size.appData == AlongY) {
        from = isRight ? opposite : corner;
        to = from + y / (isRight ? m_share : -m_share);
    } else if (isRight == isAbove) {
        std::swap(from, to); // dimensions stand to the left of their way
    }
    ZirDDJig::layLength(static_cast<ZrDbAlignedDimension&>(*size.dimension), from, to, plane(), scale);
}

// Each side goes where the pointer is, unless it has a minus.
ZrGePoint3d ZrCornerDDJig::constrained(const ZrGePoint3d& pointer) const
{
    ZrGePoint3d corner = pointer;
    // From a centre, 10 typed with the pointer at -3 aims at -5, so the corner moves by -2. A
    // typed -10 aims at -5 on either side.
    const auto hold = [&](const std::optional<double>& length, const ZrGeVector3d& axis) {
        const double shown = (pointer - base()).dotProduct(axis);
        if (length)
            corner += axis * ((*length < 0 ? *length : std::copysign(*length, shown)) * m_share - shown);
    };
    hold(m_heldX, plane().xAxis);
    hold(m_heldY, plane().yAxis);
    return corner;
}

Zorv::ErrorStatus ZrCornerDDJig::setDimValue(const ZrDbDimData* dimData, double value)
{
    if (!dimData)
        return Zorv::eBadArgument;
    std::optional<double>& held = dimData->appData == AlongX ? m_heldX : m_heldY;
    const bool isWithdrawn = dimData->has(DimDataFlag::Withdrawn);
    held = isWithdrawn ? std::nullopt : std::optional(value);
    markHeld(*dimData, !isWithdrawn);
    // Counts from the raw pointer, so that a side typed earlier is applied afresh.
    if (!isWithdrawn)
        goTo(constrained(pointer()));
    return Zorv::eOk;
}
