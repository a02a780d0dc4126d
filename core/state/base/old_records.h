// Records behind old names. A document keeps a copy of each and gets it back when it is current again.
#pragma once

#include "base/old_globals.h"
#include "geometry/points.h"

// The innermost of the nested block references while entities are regenerated (`bx_item`).
struct block_item {
    ZrDbStub* resumeAt = nullptr;
    short resumeKind = 0; // 0 on the stub, 1 behind it, 2 at the owner's start
    short layer = 0;
    short colourLayer = 0;
    short linetype = 0;
    std::uint32_t colour = 0;
    short insertFlags = 0;
    bool colourFromLayer = false;
    ZrDbStub* firstEntity = nullptr;

    short columns = 0; // 0: a plain reference, no array
    short rows = 0;
    short column = 0; // the copy that is being generated
    short row = 0;
    ZrGeVector3d columnStep;
    ZrGeVector3d rowStep;

    int lineweight = 0;
    ZrDbObjectId plotStyle;
    ZrDbObjectId material;
};
