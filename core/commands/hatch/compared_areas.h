// Outlines of hatches, compared by places: they may be made of other pieces, or lie a little off.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "database/ZrDbImpHatch.h"
#include "geometry/box_tree.h"
#include "hatch/IndexedOutline.h"

using Outline = std::vector<ZrGePoint2d>;

constexpr double outlineFineness = 1e-2; // of the hatch's size, to tell what lies inside
constexpr double outlineWidth = 1e-4;    // likewise: what lies on the outline

double sizeOf(const ZrDbImpHatch::Part& part);
zr::FlatBox boxOf(const ZrDbHatchLoop& loop);
Outline outlineOf(const ZrDbHatchLoop& loop);

// The outlines of a hatch. Texts are left out wherever they stand; of the others each second one is filled.
class FilledPlaces
{
public:
    FilledPlaces(const std::vector<ZrDbHatchLoop>& loops, double fineness);

    bool holds(ZrGePoint2d place) const;
    bool ends(ZrGePoint2d place, double width) const;

private:
    struct Ring {
        IndexedOutline outline;
        bool isText;
    };
    std::vector<Ring> m_rings;
    zr::BoxTree m_boxes{{}}; // of them: an area may have hundreds of islands
};

// Of what a hatch shows. Made once for several places: it may have thousands of islands.
FilledPlaces filledPlacesOf(const ZrDbImpHatch& hatch);

struct Sample {
    ZrGePoint2d place;
    ZrGeVector2d along; // the edge on which it lies
};

// Evenly spread; of them the first ones alone, if that many are enough.
std::vector<Sample> samplesAlong(const Outline& outline, int count, std::size_t most = SIZE_MAX);

double filledArea(std::vector<ZrDbHatchLoop> loops);
double areaInBoth(const std::vector<ZrDbHatchLoop>& some,
                  const std::vector<ZrDbHatchLoop>& others); // exactly
bool areSame(const Outline& one, const Outline& other, double width);
bool hasObject(const std::vector<ZrDbHatchLoop>& loops, ZrDbObjectId id);
// Where a side of it, or a piece of one, lies on their outlines.
void boundByThoseAlong(ZrDbHatchLoop& loop, const std::vector<ZrDbHatchLoop>& others);
bool isAmong(const ZrDbHatchLoop& hole, const std::vector<ZrDbHatchLoop>& loops); // its objects, together

bool coincide(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other);
// One of several areas, in which that place lies, follows nothing: no object is there that could be clicked
// in its stead. Answers which loops it has.
std::vector<std::size_t> lostAreaAt(const std::vector<ZrDbHatchLoop>& loops, ZrGePoint2d place);
