// Gaps in the lines of dimensions, where other objects cross them.
#pragma once

#include "database/dimensions/arrowheads.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbImpObject.h"

class ZrGePlane;

namespace zr
{

class BreakData : public ZrDbImpObject
{
public:
    static constexpr double usualSize = 0.125;

    void fields(Fields& f) override;

    ZrDbObjectId dimension;
    ZrDbObjectIdArray objects;
    double size = usualSize;
};
BreakData& dataOf(const ZrDbBreakData* breaks);

// Lines and arcs with their gaps, as they are seen upright on the plane; text and arrowheads stay.
Pieces withBreaks(const ZrDbEntity& entity, const ZrGePlane& plane, Pieces pieces, double scale);

} // namespace zr
