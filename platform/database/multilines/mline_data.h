// What multilines keep, for those who file them in other forms.
#pragma once

#include "database/multilines/mline_shape.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "geometry/matrices.h"

namespace zr
{

struct MlineData : ZrDbImpEntity {
    const ZrDbExtrusion* extrusion() const override { return &extruded; }
    void fields(Fields& f) override;

    ZrDbStub* style = nullptr;
    ZrDbMline::Justification justification = ZrDbMline::Top;
    double scale = 1;
    double elevation = 0;
    ZrDbExtrusion extruded;
    std::vector<ZrGePoint2d> path;
    std::vector<MlineCut> cuts;
    bool isClosed = false;
    bool isCutAtStart = false, isCutAtEnd = false; // by another multiline: no ends are drawn there

    ZrGePoint3d inWorld(ZrGePoint2d point) const
    {
        return ZrGeMatrix3d::planeToWorld(extruded.normal()) * ZrGePoint3d(point.x, point.y, elevation);
    }
    ZrGePoint3d inPlane(const ZrGePoint3d& world) const
    {
        return ZrGeMatrix3d::worldToPlane(extruded.normal()) * world;
    }
    ZrGePoint2d flat(const ZrGePoint3d& world) const
    {
        const ZrGePoint3d point = inPlane(world);
        return {point.x, point.y};
    }
};
MlineData& dataOf(const ZrDbMline* mline);
ZrDbMlineStyle::Look usualLook();                    // two lines one unit apart
ZrDbMlineStyle::Look lookOf(const ZrDbMline* mline); // the usual one without a style
MlineGeometry geometryOf(const ZrDbMline* mline, const ZrDbMlineStyle::Look& look);

// Fill, joints and ends as files of styles and exchange files have them.
int flagsOf(const ZrDbMlineStyle::Look& look);
void takeFlags(ZrDbMlineStyle::Look& look, int flags);

} // namespace zr
