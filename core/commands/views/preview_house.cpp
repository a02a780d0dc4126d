/*
 * Draws a fixed model of a house, scaled evenly to the longest side of a box and centred in it.
 * The walls table holds the model in a unit cube; drawHouse() turns each row into a temporary face
 * and hands it to the drawing context.
 */
#include "views/preview_house.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFace.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/matrices.h"

namespace
{
constexpr unsigned short red = 1, cyan = 4, white = 7;

// In a box of 1 by 1 by 1. Edge 1 runs from the first corner to the second.
struct Wall {
    unsigned short colour;
    // Bit i hides the edge that starts at corner i, counted from 0. The first piece of the front
    // has 0b1010: edge 2 is the seam to the next piece, and edge 4 lies on the floor's outline,
    // which the floor draws already.
    unsigned hiddenEdges; // bit 0: edge 1
    double corners[4][3];
};
// clang-format off
constexpr Wall walls[] = {
    // The floor, and the front with its door, which stands open
    {cyan, 0b0000, {{.1, .1, 0}, {.9, .1, 0}, {.9, .9, 0}, {.1, .9, 0}}},
    {cyan, 0b1010, {{.1, .1, 0}, {.1, .1, .595}, {.2, .1, .4}, {.2, .1, 0}}},
    {cyan, 0b0101, {{.2, .1, .4}, {.1, .1, .595}, {.9, .1, .595}, {.4, .1, .4}}},
    {cyan, 0b1110, {{.4, .1, 0}, {.4, .1, .4}, {.9, .1, .595}, {.9, .1, 0}}},
    {white, 0b0001, {{.2, .1, .005}, {.2, .1, .4}, {.34, .24, .4}, {.34, .24, .005}}},
    // The side with its window
    {cyan, 0b1100, {{.9, .1, 0}, {.9, .1, .595}, {.9, .5, .995}, {.9, .3, .4}}},
    {cyan, 0b0101, {{.9, .3, .4}, {.9, .5, .995}, {.9, .9, .595}, {.9, .7, .4}}},
    {cyan, 0b0111, {{.9, .7, .4}, {.9, .9, .595}, {.9, .9, 0}, {.9, .7, .2}}},
    {cyan, 0b0111, {{.9, .7, .2}, {.9, .9, 0}, {.9, .1, 0}, {.9, .3, .2}}},
    {cyan, 0b0111, {{.9, .3, .2}, {.9, .3, .2}, {.9, .1, 0}, {.9, .3, .4}}},
    // The back and the other side
    {cyan, 0b1100, {{.9, .9, 0}, {.9, .9, .595}, {.1, .9, .595}, {.1, .9, 0}}},
    {cyan, 0b1100, {{.1, .9, 0}, {.1, .9, .595}, {.1, .5, .995}, {.1, .5, 0}}},
    {cyan, 0b1101, {{.1, .5, 0}, {.1, .5, .995}, {.1, .1, .595}, {.1, .1, 0}}},
    // The chimney
    {red, 0b0100, {{.2, .6, .9}, {.2, .6, 1}, {.3, .6, 1}, {.3, .6, .9}}},
    {red, 0b0100, {{.3, .6, .9}, {.3, .6, 1}, {.3, .7, 1}, {.3, .7, .8}}},
    {red, 0b0100, {{.3, .7, .8}, {.3, .7, 1}, {.2, .7, 1}, {.2, .7, .8}}},
    {red, 0b0100, {{.2, .7, .8}, {.2, .7, 1}, {.2, .6, 1}, {.2, .6, .9}}},
    // The roof
    {cyan, 0b0000, {{0, 0, .5}, {1, 0, .5}, {1, .5, 1}, {0, .5, 1}}},
    {cyan, 0b0001, {{0, .5, 1}, {1, .5, 1}, {1, 1, .5}, {0, 1, .5}}},
};
// clang-format on
} // namespace

void drawHouse(const ZrDbExtents& box, ZrGiContextImp& context)
{
    const ZrGeVector3d sides = box.maxPoint() - box.minPoint();
    const double size = std::max({sides.x, sides.y, sides.z});
    // For a box of 4 by 2 by 2 the cube has sides of 4, so its corner lies 0, 1 and 1 below the
    // box's lowest point. The house can therefore reach beyond the shorter sides.
    const ZrGePoint3d corner = box.minPoint() + (sides - ZrGeVector3d(size, size, size)) / 2;
    for (const Wall& wall : walls) {
        ZrDbFace face;
        // The defaults come first, or they could replace the wall's own colour.
        face.setDatabaseDefaults(curDwg);
        face.setColorIndex(wall.colour);
        for (int i = 0; i < 4; ++i) {
            const auto& [x, y, z] = wall.corners[i];
            face.setVertexAt(i, corner + ZrGeVector3d(x, y, z) * size);
            face.showEdge(i, !(wall.hiddenEdges >> i & 1));
        }
        context.draw(&face);
    }
}
