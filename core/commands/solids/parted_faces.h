// Faces that drawn lines part, as if these were imprinted.
#pragma once

#include <optional>

#include "solids/seen_faces.h"

// The part of a flat area round the place. Null: the lines don't part it.
zr::SharedShape partOfArea(const zr::SharedShape& area, const zr::FaceCurves& lines,
                           const ZrGePoint3d& place);
// The part of a flat face round the place that was hit, as an area that looks outwards. Null: no line parts
// the face there. None: the pointer would have to wait for it.
enum class PartFor { Click, Pointer };
std::optional<zr::SharedShape> partOfFace(const SeenFace& face, const ZrGeVector3d& outwards, PartFor use);
