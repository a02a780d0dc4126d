// How much a hatch covers: less than its area where texts stay legible in it.
#pragma once

#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"

inline double filledBy(ZrDbObjectId id)
{
    constexpr double apart = 0.005;
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    const std::unique_ptr<ZrDbHatch> lines(ZrDbHatch::cast(hatch->clone()));
    lines->setPatternScale(apart);
    lines->setPattern(ZrDbHatch::kUserDefined, L"_USER");
    double length = 0;
    lines->impHatch()->forEachLine([&](ZrGePoint2d from, ZrGePoint2d to) {
        length += from.distanceTo(to);
        return true;
    });
    return length * apart;
}
