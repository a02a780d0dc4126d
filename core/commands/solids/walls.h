// Walls that stand along a flat path: as wide and as high everywhere.
#pragma once

#include <memory>

class ZrDb3dSolid;
class ZrDbCurve;
class ZrDbPolyline;
class ZrDbRegion;

struct Wall {
    enum Side : short { Middle, Left, Right }; // that the path shows, as one walks along it

    double width = 0, height = 0;
    Side side = Middle;

    // Null: it would cross itself, or more.
    std::unique_ptr<ZrDbRegion> footprint(const ZrDbCurve& path) const;
    std::unique_ptr<ZrDb3dSolid> along(const ZrDbCurve& path) const;
    bool crossesItself(const ZrDbCurve& path) const;
};

double evenWidthOf(const ZrDbPolyline& line); // 0: it has none, or gets wider or narrower
