// Faces that drawn lines part, as if these were imprinted.
#pragma once

#include "solids/seen_faces.h"

// The part of a flat face round the place that was hit, as an area that looks outwards. Null: no line parts
// the face there.
zr::SharedShape partOfFace(const SeenFace& face, const ZrGeVector3d& outwards);
