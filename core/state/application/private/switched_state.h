// State that stands in process-wide variables while its document is current, and here while it is not.
#pragma once

#include "database/coordinates.h"

#include "base/old_records.h"
#include "base/snap_records.h"
#include "geometry/classic_transforms.h"
#include "graphics/words.h"

struct SwitchedState {
    short dragging = 0;
    signed char dragret = 0;
    short nvalid = 0;
    unsigned short calldepth = 65535; // no point request has begun
    snap_point osnpoint;

    ZrDbStub* gCurEntAdr = nullptr;
    erstruc* gR12EStruct = nullptr;
    bage_struc* bage = nullptr;
    fb0data* box0data = nullptr;
    polyline_temp pt;

    ZrViewport* swinddata = nullptr;
    ZrViewport* windlist = nullptr;
    ZrViewport* genlist = nullptr;
    ZrViewport* wipelist = nullptr;
    short rgbrk = 0;
    ComplexColor color = ComplexColor::index(15);
    short bdepth = 0;
    block_item bx_item;
    short splinecp = 1;

    hide_run hdhead;
    facedef* faceptr = nullptr;

    void (*vheadp)(VHEADTAIL_VALUES, int, int, long long) = nullptr;
    int (*vtailp)(VHEADTAIL_VALUES) = nullptr;
    void (*pwseg)(glineseg*) = nullptr;

    double ix = 0;
    double iy = 0;
    transform mp;

    ClassicGeometryValues geometry;
    ZrDbSpaceState modelSpace, paperSpace; // the user's coordinate systems
    bool isOnSheet = false;

    void load(); // into the variables
    void save(); // out of them
};
