// Edges of objects, as they bound areas in a plane.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "boundaries/traced_area.h"
#include "geometry/curve_net.h"
#include "regeneration/seen_parts.h"

bool isOf(ZrDbObjectId object, const ZrRxClass* family); // without building it
bool isBody(ZrDbObjectId object); // it may take the kernel seconds to tell where it ends

// Who picks an area means what the view shows. Later on that doesn't matter: only hidden layers and the like
// do.
enum class Depths { Shown, All };
void visitParts(ZrDbObjectId id, Depths depths, const LeftOut& isLeftOut,
                const std::function<bool(const SeenPart&)>& visit);

struct TracedPlace : zr::PlaceInPlane {
    double level; // of what is traced, where bodies without edges end
    Depths depths = Depths::All;
};

// In plans edges count at any height. Of a wall or a roof only those that lie in it: else what stands before
// it would cut it.
std::optional<double> heightOfEdges(const ZrGeVector3d& normal, const ZrGePoint3d& point);
TracedPlace placeIn(const ZrGeVector3d& normal, const ZrGePoint3d& point, double size,
                    std::optional<double> height = {}, Depths depths = Depths::All);

// As they are seen from above the plane: surveyed places have heights of their own.
void addCurvesOf(ZrDbObjectId id, std::size_t tag, const TracedPlace& plane, const zr::GivesUp& givesUp,
                 std::vector<zr::NetCurve>& curves, const LeftOut& isLeftOut = {});
std::vector<zr::NetCurve> curvesOf(const ZrDbObjectIdArray& objects, const TracedPlace& plane,
                                   const zr::GivesUp& givesUp,
                                   const LeftOut& isLeftOut); // tagged by their index
