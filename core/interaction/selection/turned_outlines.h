// Outlines whose corners leave their plane, as those of a roof that becomes steeper.
#pragma once

#include <optional>

#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "runtime/ZrArray.h"

class ZrDbEntity;

// These of its corners go where they are led, and its plane turns with them. False: it keeps its plane, where
// they slide or which lies level in the view, or it has arcs, or its corners would lie in none.
bool turnWithCorners(ZrDbEntity& object, const ZrArray<int>& moved, const ZrGeMatrix3d& matrix);

// Flat objects that can't turn, and so stay in their plane, where nobody sees it.
class HeldInPlane
{
public:
    void count(const std::optional<ZrGePlane>& before, const ZrDbEntity& now, const ZrGeVector3d& way);
    void tell() const; // once all is done

private:
    int m_count = 0;
};
