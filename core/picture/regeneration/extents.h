// What objects cover, in the world and in the whole numbers of the spatial index.
#pragma once

#include "base/forward.h"
#include "database/stub.h"
#include "geometry/points.h"
#include "regeneration/index_region.h"

struct xtstruc {
    ZrGePoint3d min{1e20, 1e20, 1e20};
    ZrGePoint3d max{-1e20, -1e20, -1e20};

    bool isEmpty() const { return min.x > max.x; }
    void add(const ZrGePoint3d& point)
    {
        for (int axis = 0; axis < 3; ++axis) {
            if (point[axis] < min[axis])
                min[axis] = point[axis];
            if (point[axis] > max[axis])
                max[axis] = point[axis];
        }
    }
    bool contains(const xtstruc& other) const
    {
        return other.min.x >= min.x && other.min.y >= min.y && other.min.z >= min.z && other.max.x <= max.x &&
               other.max.y <= max.y && other.max.z <= max.z;
    }
};

// The whole numbers cover the drawing and as much again twice on each side, so that it can grow. What lies
// outside, or is not known, covers all of them.
inline constexpr iestruc invalid_ixt{{0, 0, 0}, {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF}};
void xtscale(bool paper, bool includeView); // sets them up anew: the index has to be built anew then
iestruc cvextoi(const xtstruc& world);      // in model space
iestruc pcvextoi(const xtstruc& world);     // on the sheet

// Makes the numbers cover that box, too. Answers what those that there are become.
struct ChangeOfIndex {
    double factor[3], shift[3];

    iestruc operator()(const iestruc& before) const;
};
ChangeOfIndex widenIndex(bool paper, const xtstruc& box);

// What of the index can be seen in a part of the current viewport: display coordinates.
void indexRegionOf(double xMin, double yMin, double xMax, double yMax, eregion& region);

// What lies over that box of the model or the sheet or under it, from wherever it is looked at.
eregion indexColumnOf(xtstruc box, bool paper);

// A window that shows the whole drawing, in display coordinates.
struct s_wnd {
    double height = 0;
    ZrGePoint2d centre;
    double width = 0;
};
// The aspect ratio is the least width for a height of 1; 0: any. False: part of it lies behind the eye.
bool windowOfAll(s_wnd& window, double aspectRatio, const ZrViewport& viewport,
                 bool withoutViewports = false);

// What the drawing covers; empty extents: nothing.
xtstruc spaceExtents(bool paper);
void setSpaceExtents(bool paper, const xtstruc& extents); // unseen by undo and listeners
