// What a unit of a drawing is in the world.
#pragma once

namespace zr
{
double metresOfUnit(int insunits); // 0: none
}
