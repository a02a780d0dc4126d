// How shapes are drawn and asked, the same for solids, surfaces and regions.
#pragma once

#include <memory>
#include <vector>

#include "modeler/part_looks.h"
#include "runtime/status.h"

class ZrGiViewportDraw;
class ZrGiWorldDraw;

namespace zr
{

// Edges with their numbers from 1 on, then lines that show how faces are bent.
bool drawShape(ZrGiWorldDraw& draw, const SharedShape& shape, const PartLooks& looks = {});

// Without seams, which nobody sees.
std::vector<int> visibleEdges(const Shape& shape);

// Where bent faces turn away from the viewer: they have no edge there.
void drawOutline(ZrGiViewportDraw& draw, const SharedShape& shape);

// Moves, turns, scales and mirrors alike in all directions; eNotApplicable for anything else.
Zorv::ErrorStatus transformShape(SharedShape& shape, const ZrGeMatrix3d& matrix);

} // namespace zr
