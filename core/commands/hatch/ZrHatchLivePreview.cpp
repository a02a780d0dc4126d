/*
 * Builds a throwaway hatch for the pointer's place: the area is traced, its loops go into a new
 * hatch, and that is returned only if it can be evaluated.
 */
#include "hatch/ZrHatchLivePreview.h"

#include "database/ZrDbImpHatch.h"
#include "hatch/hatch_maker.h"
#include "variables/system_variables.h"

std::unique_ptr<ZrDbEntity> ZrHatchLivePreview::at(const ZrGePoint3d& point, const fb0data& settings,
                                                   const TraceChoice& choice)
{
    if (m_isTooSlow || getSysVarInt(L"HPQUICKPREVIEW") == 0)
        return nullptr;
    TraceChoice quick = choice;
    quick.followsPointer = true;
    TracedArea area = traceArea(point, quick);
    // One slow trace sets this for good, so later moves on this object return before tracing.
    m_isTooSlow = area.result == TraceResult::TooSlow;
    if (area.result != TraceResult::Found)
        return nullptr;
    std::unique_ptr<ZrDbHatch> hatch = newHatch();
    hatch->impHatch()->loops = hatchLoops(std::move(area.loops));
    ZrBoundaryHatchCmd::setHatchProperties(*hatch, settings);
    return hatch->evaluateHatch() == Zorv::eOk ? std::move(hatch) : nullptr;
}
