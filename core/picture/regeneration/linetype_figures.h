// Texts and shapes that stand in the gaps of a linetype, and lines that a program draws in its place.
#pragma once

#include "database/ZrDbLinetypeTableRecord.h"
#include "regeneration/ZrEdLinetypeElaborationCallback.h"

// World coordinates. `along` is the way that the line takes there, `normal` looks out of its plane.
void drawLinetypeFigure(const ZrDbLinetypeTableRecord::Figure& figure, const ZrGePoint3d& at,
                        const ZrGeVector3d& along, const ZrGeVector3d& normal, double scale);

bool isLineWithFigures(ZrDbStub* entity); // as its own linetype, or that of its layer, has some
bool hasLinetypeWithFigures(const ZrDbDatabase& drawing); // else no line of it has to be asked

// Whether a program has to be asked; see ZrEdLinetypeElaborationCallback.
bool isDrawnByProgram(const ZrDbLinetypeTableRecord& linetype);
bool drawLineByProgram(const ZrDbLinetypeTableRecord& linetype, double length, ZrViewport& viewport);
bool drawPieceByProgram(const ZrDbLinetypeTableRecord& linetype, double length, const glineseg& piece,
                        double position, ZrViewport& viewport);
