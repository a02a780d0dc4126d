// Saws and cutters read no normals, and would cut what lies on its back in the plan mirrored. It is written
// as seen from above, texts among it: they run backwards there.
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
