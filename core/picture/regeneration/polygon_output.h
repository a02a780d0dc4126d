// Filled polygons on their way into all viewports that are being drawn.
#pragma once

#include <span>
#include <vector>

#include "geometry/points.h"
#include "graphics/words.h"

class ViewProjection;
class ZrViewport;
struct PixelsInPlace;
struct ShownFaces;

void fillPolygon(const std::vector<ZrGePoint3d>& world);

// In display coordinates, without what the view cuts off.
std::vector<ZrGePoint3d> seenOutline(const std::vector<ZrGePoint3d>& world, const ZrViewport& viewport);
// The same wherever it lies beside the view: only what is too near or too far is cut off. Empty: all of it.
std::vector<ZrGePoint3d> outlineInDepth(std::span<const ZrGePoint3d> world, const ViewProjection& projection);

// Where faces are filled already, some fills of flat drawings still have to hide lines that were drawn before
// them: all that are opaque.
bool coversLines(const ShownFaces& faces);
// To be laid there over what the open segment's viewport shows. The outline is in display coordinates.
void takeShown(const PixelsInPlace& shown, const std::vector<ZrGePoint3d>& outline, ZrViewport& viewport);

struct ShadedCorner {
    ZrGePoint3d point; // in the world
    ComplexColor colour;
};
void shadeTriangle(const ShadedCorner (&corners)[3]);
