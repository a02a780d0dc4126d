// Colours and lines of tables in drawings.
#pragma once

#include "database/held_fields.h"
#include "database/ZrDbTableStyle.h"

namespace zr
{

inline void fields(Fields& f, ZrCmEntityColor& color)
{
    std::uint32_t word = color.getRGBM();
    f.count(0, word);
    color.setRGBM(word);
}

inline void fields(Fields& f, TableRule& rule)
{
    fields(f, rule.color);
    f(0, rule.weight);
    f(0, rule.isVisible);
}

} // namespace zr
