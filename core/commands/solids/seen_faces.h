// Faces that the user sees at a place.
#pragma once

#include <optional>
#include <vector>

#include "modeler/shape_kernel.h"
#include "runtime/ZrDbObjectId.h"

struct SeenFace {
    ZrDbObjectId solid; // or surface
    zr::RayHit hit;
};

// The first one on the way, in the space that is worked in. World coordinates.
enum class FacesOf { Solids, SurfacesToo };
bool hasFaces(ZrDbObjectId id, FacesOf what);
std::optional<SeenFace> firstFace(const ZrGePoint3d& start, const ZrGeVector3d& way,
                                  FacesOf what = FacesOf::Solids);
// On which a place lies, or from which it lies no farther than `reach`, whatever hides it there. `into`
// leads into its solid.
std::optional<SeenFace> faceThrough(const ZrGePoint3d& place, FacesOf what, double reach,
                                    ZrGeVector3d* into = nullptr);
// Of these solids and surfaces.
std::optional<SeenFace> firstFaceOf(const std::vector<ZrDbObjectId>& objects, const ZrGePoint3d& start,
                                    const ZrGeVector3d& way);
