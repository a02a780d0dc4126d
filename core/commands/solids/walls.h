// Walls that stand along a flat path: as wide and as high everywhere.
#pragma once

#include <memory>

class ZrDb3dSolid;
class ZrDbCurve;

struct Wall {
    enum Side : short { Middle, Left, Right }; // that the path shows, as one walks along it

    double width = 0, height = 0;
    Side side = Middle;

    std::unique_ptr<ZrDb3dSolid> along(const ZrDbCurve& path) const; // null: it would cross itself, or more
};
