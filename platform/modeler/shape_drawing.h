// How shapes are drawn and asked, the same for solids, surfaces and regions.
#pragma once

#include <memory>
#include <vector>

#include "modeler/part_looks.h"
#include "runtime/status.h"

class ZrGiCommonDraw;
class ZrGiViewportDraw;
class ZrGiWorldDraw;

namespace zr
{
class Mesh;

// Edges with their numbers from 1 on, then lines that show how faces are bent.
bool drawShape(ZrGiWorldDraw& draw, const SharedShape& shape, const PartLooks& looks = {});

// Without seams, which nobody sees.
std::vector<int> visibleEdges(const Shape& shape);

// Where bent faces turn away from the viewer: they have no edge there.
void drawOutline(ZrGiViewportDraw& draw, const SharedShape& shape);

// Planes of a view cut off what lies before or behind them, and its edges are drawn: ask for each viewport.
bool isCutInDepth(ZrGiCommonDraw& draw);
// Where these planes run through it.
void drawCuts(ZrGiViewportDraw& draw, const SharedShape& shape);
void drawCuts(ZrGiViewportDraw& draw, const Mesh& mesh, const ZrDbExtents& box);

// Moves, turns, scales and mirrors alike in all directions; eNotApplicable for anything else.
Zorv::ErrorStatus transformShape(SharedShape& shape, const ZrGeMatrix3d& matrix);

// As it lies once it is moved so, without what that costs. Invalid: only the kernel can tell, as of a ball.
ZrDbExtents boxOnceMoved(const Shape& shape, const ZrGeMatrix3d& matrix);

} // namespace zr
