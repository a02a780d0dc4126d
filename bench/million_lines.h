// A drawing of many short lines, each time the same.
#pragma once

#include "application/current_drawing.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "display/display_queue.h"

#include <cstdlib>
#include <random>

// Appends short random lines to the model space of the current drawing and then generates their
// graphics. A fixed seed, set anew in each call, makes the lines repeat; calling it twice
// therefore lays the same lines over each other.
inline void addLines(int count)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> x(0, 12), y(0, 9), step(-0.05, 0.05);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
    for (int i = 0; i < count; ++i) {
        const ZrGePoint3d from(x(random), y(random), 0), to(from.x + step(random), from.y + step(random), 0);
        auto* const line = new ZrDbLine(from, to);
        // A missing line would falsify the measurements, so a failure ends the program.
        if (space->appendZrDbEntity(line) != Zorv::eOk)
            std::abort();
        line->close();
    }
    generateQueuedGraphics(true);
}

inline void addMillionLines()
{
    addLines(1'000'000);
}
