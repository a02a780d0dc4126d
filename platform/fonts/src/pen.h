// Follows the codes of a shape with a pen.
#pragma once

#include <functional>
#include <string_view>

#include "fonts/stroke_font.h"

namespace zr
{

// Codes of other shapes that a shape draws in passing; empty when there is none.
using ShapeSource = std::function<std::string_view(int number)>;

struct PenRules {
    StrokeFont::Kind kind = StrokeFont::Shapes;
    double above = 0; // to which parts with a size of their own are fitted
    bool vertical = false;
};

PenGlyph drawShape(std::string_view codes, const PenRules& rules, const ShapeSource& others);

} // namespace zr
