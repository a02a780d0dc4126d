// Saws and cutters read no normals, and would cut what lies on its back in the plan mirrored. It is written
// as seen from above, where that says the same. Texts stay: they are seen mirrored.
#pragma once

#include "database/exchange/fields.h"

namespace zr
{

constexpr bool isNormal(int code)
{
    return code == 210 || code == 220 || code == 230;
}

class FacingUp
{
public:
    void turn(ObjectGroups& object); // in the order of the file: vertices turn with their polyline

private:
    bool m_isOnBack = false; // the last one that isn't a vertex
};

} // namespace zr
