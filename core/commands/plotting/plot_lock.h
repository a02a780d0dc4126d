// One plot at a time: whoever plots holds this.
#pragma once

#include "runtime/status.h"

class ZrPlPlotPipelineLockImp
{
public:
    ZrPlPlotPipelineLockImp(); // holds it if it can be had
    ~ZrPlPlotPipelineLockImp();
    ZrPlPlotPipelineLockImp(const ZrPlPlotPipelineLockImp&) = delete;
    ZrPlPlotPipelineLockImp& operator=(const ZrPlPlotPipelineLockImp&) = delete;

    bool status() const;                // whether this one holds it
    static Zorv::ErrorStatus anyLock(); // why nobody can plot now: AnotherPlotRuns, BackgroundPlotRuns; eOk
};
