/*
 * Stores what the headers of polylines and meshes hold: a fit type, closedness and the list of
 * vertices. Generic entity code reaches that list through parts(), and the flat kind adds widths,
 * elevation and an extrusion.
 */
#pragma once

#include "database/entity/parts.h"
#include "database/ZrDbImpEntity.h"

namespace zr
{

// What all headers with vertices keep.
struct VertexOwnerData : ZrDbImpEntity {
    int tcode() const override { return 19; }
    void fields(Fields& f) override;
    Parts* parts() override { return &vertices; }
    bool isComplex() const override { return true; }

    int type = 0;
    bool closed = false;
    Parts vertices;
};

struct FlatPolylineData : VertexOwnerData {
    const ZrDbExtrusion* extrusion() const override { return &extruded; }
    void fields(Fields& f) override;

    bool plinegen = false;
    double elevation = 0, startWidth = 0, endWidth = 0;
    ZrDbExtrusion extruded;
};

} // namespace zr
