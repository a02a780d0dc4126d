// The data of a viewport on a sheet.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "runtime/ZrArray.h"

// Keeps a viewport's values as public members, some written out and others generated from two
// field lists.
class ZrDbImpViewport : public ZrDbImpEntity
{
public:
    int tcode() const override { return 24; }
    void fields(zr::Fields& f) override;

    ZrGePoint3d centerPoint;
    double width = 1, height = 1;
    int number = -1;
// Each entry becomes a member named after its getter; the setter and further arguments go unused.
#define ZR_FIELD(type, getter, setter, initial, ...) type getter = initial;
#include "database/later_viewport_entity_fields.inc"
#include "database/viewport_entity_fields.inc"
#undef ZR_FIELD
    ZrDbObjectIdArray frozenLayers;
    int renderMode = 0;
    int shadePlot = 0;
    ZrDbObjectId shadePlotId;
};
