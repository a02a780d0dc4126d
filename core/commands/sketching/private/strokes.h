// What a pen draws while it isn't yet an object, and how the user guides the pen: with the pointer's button
// down, or from click to click.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "geometry/points.h"

#include "questions/questions.h"

class ZrDbEntity;
class ZrString;

using Stroke = std::vector<ZrGePoint3d>; // local

bool isPlaneOnEdge(); // as it is seen: nothing can be drawn there, and the user is told
double unitsPerPixel();

struct PenPlace {
    ZrGePoint3d point;
    bool isRelease = false; // of the button
    bool hasMoved = false;  // the pointer, since that request began; a typed point says nothing of it
    ZrGePoint3d pointer;
};
// Answers a UDStatus. The place is up to date whenever `show` is called.
Answer askPen(const Question& question, PenPlace& place,
              const std::function<std::unique_ptr<ZrDbEntity>()>& show);

std::unique_ptr<ZrDbEntity> shownStrokes(const std::vector<Stroke>& strokes, unsigned short colour);
