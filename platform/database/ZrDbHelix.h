// A spline that winds round an axis and knows how: its radii, height and turns shape it, not its points.
#pragma once

#include "database/HelixShape.h"
#include "database/ZrDbSpline.h"

class ZrDbHelix : public ZrDbSpline
{
    ZR_RX_MEMBERS(ZrDbHelix)

public:
    // In the order of their numbers. The last one lies a turn above the start.
    enum Grip { BaseGrip, StartGrip, TopGrip, EndGrip, TurnGrip };

    ZrDbHelix();
    explicit ZrDbHelix(const HelixShape& shape);

    const HelixShape& shape() const;
    Zorv::ErrorStatus setShape(HelixShape shape); // eBadArgument: no radius, or too many turns

    bool isFreeForm() const override { return false; }
    Zorv::ErrorStatus reverseCurve() override;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    void subList() const override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // a spline of any shape
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override; // of its axis
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
