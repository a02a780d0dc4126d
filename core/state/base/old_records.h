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

// The polyline under edit (`pt`).
struct polyline_temp {
    short closed = 0;
    short ltypeGen = 0;
    double firstPoint[2] = {};
    double lastPoint[2] = {};
    ZrDbObjectId firstVertexId; // generated vertices of curves don't count
    ZrDbObjectId lastVertexId;
    ZrDbObjectId prevLastVertexId;
    ZrDbObjectId polylineId;
    ZrDbObjectId seqEndId;
};

// How a run that hides lines maps the drawing to its integer grid, and where its result goes (`hdhead`).
struct hide_run {
    short open = 0;
    void (*header)(VHEADTAIL_VALUES kind, int layer, int colour, long long id) = nullptr;
    int (*tailer)(VHEADTAIL_VALUES kind) = nullptr;
    void (*line)(int, int, int, int, int) = nullptr;

    double xScale = 0; // grid units per drawing unit
    double yScale = 0;
    double xOffset = 0;
    double yOffset = 0;
    double xMin = 0; // the view in drawing coordinates
    double yMin = 0;
    double xMax = 0;
    double yMax = 0;

    unsigned gridWidth = 0;
    unsigned gridHeight = 0;
    short xScaleCode = 0; // k > 0: a device unit is k grid units; k < 0: a grid unit is |k| device units
    short yScaleCode = 0;
    unsigned cellWidth = 0; // in grid units
    unsigned cellHeight = 0;
    short cellsAcross = 0;
    short cellsDown = 0;
    unsigned short cellCount = 0;
};
