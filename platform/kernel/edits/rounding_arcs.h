// A ball that rolls along an edge and touches the faces on both sides of it, and the rounding that the kernel
// makes there: arcs in planes square to the edge.
#pragma once

#include <optional>

#include "kernel/forms/surface_field.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
// Where the edge runs along that place. The ways are 1 long, and lead from it into the faces beside it.
struct SharpCorner {
    gp_Pnt place;
    gp_Vec intoOne, intoOther;

    double reach(double radius) const; // of the rounding, on both faces
};

// A face beside an edge, which goes on beyond its borders.
struct TouchedSide {
    explicit TouchedSide(const FaceBorder& border);
    gp_Pnt footOf(const gp_Pnt& point) const;

    SurfaceField field;
    double sense;
};

struct RoundingArc {
    gp_Pnt middle, onOne, onOther;
};

// Its middle lies that far above both. Nothing: there is no room for a ball, as between a wide bore and the
// side of a shaft.
std::optional<RoundingArc> arcIn(const SharpCorner& corner, const TouchedSide& one, const TouchedSide& other,
                                 double above);
} // namespace zr::kernel
