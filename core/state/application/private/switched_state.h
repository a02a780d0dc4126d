// State that stands in process-wide variables while its document is current, and here while it is not.
#pragma once

#include "database/coordinates.h"

#include "base/old_globals.h"
#include "base/snap_records.h"
#include "geometry/classic_transforms.h"
#include "graphics/words.h"

struct SwitchedState {
#define ZR_SWITCHED(name, first) decltype(::name) name = first;
#include "application/private/switched_state.inc"
#undef ZR_SWITCHED

    ClassicGeometryValues geometry;
    ZrDbSpaceState modelSpace, paperSpace; // the user's coordinate systems
    bool isOnSheet = false;

    void load(); // into the variables
    void save(); // out of them
};
